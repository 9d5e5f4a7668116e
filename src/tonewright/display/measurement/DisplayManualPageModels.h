#pragma once

#include "colour/Patch.h"
#include "colour/XYZColorValue.h"

#include <QColor>
#include <QList>
#include <QObject>

class DisplayProfileOptionsInfo;
class PreCalBrightnessModel;
class PreCalConstrastModel;
class PreCalWhitePointModel;

// A control of the monitor that the user sets by its own buttons, while the page says how far it is from the target.
class DisplayManualPageModel : public QObject {
    Q_OBJECT

public:
    virtual QString title() const = 0;
    virtual QString instruction() const = 0;
    virtual void begin() {}                                       // the page has been shown
    virtual QList<QColor> patches() const { return {Qt::white}; } // read in turn
    virtual void take(int patch, const YKCT::XYZColorValue& value);
    virtual QString status() const = 0; // of the readings so far
    virtual bool isReached() const = 0;
    virtual void finish() {} // the user goes on

    int getDisplayIndex() const;

protected:
    explicit DisplayManualPageModel(DisplayProfileOptionsInfo& options);

    DisplayProfileOptionsInfo& _options;
    YKCT::XYZColorValue _white; // the last one; without coordinates before the first
};

// White and what comes next to it, to see whether the highlights are clipped
class DisplayHighlightsPageModel : public DisplayManualPageModel {
    Q_OBJECT

public:
    QList<QColor> patches() const override;
    void take(int patch, const YKCT::XYZColorValue& value) override;

protected:
    DisplayHighlightsPageModel(DisplayProfileOptionsInfo& options, PreCalConstrastModel* contrast);

    PreCalConstrastModel* const _contrast;
};

class DisplayContrastClipTestModel : public DisplayHighlightsPageModel {
    Q_OBJECT

public:
    DisplayContrastClipTestModel(DisplayProfileOptionsInfo& options, PreCalConstrastModel* contrast)
        : DisplayHighlightsPageModel(options, contrast) {}

    QString title() const override;
    QString instruction() const override;
    QString status() const override;
    bool isReached() const override { return true; }
    void finish() override;
};

class DisplayMaxContrastPageModel : public DisplayManualPageModel {
    Q_OBJECT

public:
    explicit DisplayMaxContrastPageModel(DisplayProfileOptionsInfo& options)
        : DisplayManualPageModel(options) {}

    QString title() const override;
    QString instruction() const override;
    void begin() override;
    QList<QColor> patches() const override { return {}; }
    QString status() const override { return {}; }
    bool isReached() const override { return true; }
};

class DisplayMeasurePreCalContrastModel : public DisplayHighlightsPageModel {
    Q_OBJECT

public:
    DisplayMeasurePreCalContrastModel(DisplayProfileOptionsInfo& options, PreCalConstrastModel* contrast)
        : DisplayHighlightsPageModel(options, contrast) {}

    QString title() const override;
    QString instruction() const override;
    QString status() const override;
    bool isReached() const override;
};

// Judges white as it will be: giving it the wanted colour costs light. The primaries, read once, tell how much.
class DisplayMeasurePreCalBrightnessModel : public DisplayManualPageModel {
    Q_OBJECT

public:
    DisplayMeasurePreCalBrightnessModel(DisplayProfileOptionsInfo& options, PreCalBrightnessModel* brightness);

    QString title() const override;
    QString instruction() const override;
    void begin() override;
    QList<QColor> patches() const override;
    void take(int patch, const YKCT::XYZColorValue& value) override;
    QString status() const override;
    bool isReached() const override;

private:
    double luminance() const;

    PreCalBrightnessModel* const _brightness;
    QList<YKCT::Patch> _primaries; // as long as they are being read
};

class DisplayWhitePointModel : public DisplayManualPageModel {
    Q_OBJECT

public:
    DisplayWhitePointModel(DisplayProfileOptionsInfo& options, PreCalWhitePointModel* whitePoint);

    QString title() const override;
    QString instruction() const override;
    QString status() const override; // a line for each channel
    bool isReached() const override;

private:
    PreCalWhitePointModel* const _whitePoint;
};

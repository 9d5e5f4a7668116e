#pragma once

#include "colour/MeasuredColorValue.h"
#include "colour/XYZColorValue.h"

#include <QObject>

#include <memory>
#include <vector>

class DisplayMeasurementInfo;
class DisplayProfileOptionsInfo;

// The pages that prepare a run: the light around the display, and the place of the instrument. Each takes readings and
// answers false to one that it can't use.

class DisplayInstructionPageModel : public QObject {
    Q_OBJECT

public:
    explicit DisplayInstructionPageModel(DisplayProfileOptionsInfo& options);

    virtual int getDisplayIndex() const; // of the display that is measured
    // Whether an instrument that sees these two lies on the screen. The white then counts as the display's.
    virtual bool setReadings(const YKCT::XYZColorValue& white, const YKCT::XYZColorValue& black);

protected:
    static bool isOnScreen(const YKCT::XYZColorValue& white, const YKCT::XYZColorValue& black);

private:
    DisplayProfileOptionsInfo& _options;
};

class DisplayAmbientPageModel : public QObject {
    Q_OBJECT

public:
    explicit DisplayAmbientPageModel(DisplayProfileOptionsInfo& options);

    bool setReading(const YKCT::MeasuredColorValue& value);
    double lux() const;

private:
    DisplayProfileOptionsInfo& _options;
};

// The light of the room that a black screen throws back
class DisplayFlarePageModel : public QObject {
    Q_OBJECT

public:
    DisplayFlarePageModel(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements);

    bool setReading(const YKCT::MeasuredColorValue& value);

private:
    DisplayMeasurementInfo& _measurements;
    std::vector<std::unique_ptr<YKCT::MeasuredColorValue>> _flares; // the record refers to one of them
};

// Where an instrument has to look at a projected picture: where that is brightest
class DisplayProjectorAngleFinderPageModel : public QObject {
    Q_OBJECT

public:
    explicit DisplayProjectorAngleFinderPageModel(DisplayProfileOptionsInfo& options);

    void start();
    bool setReading(const YKCT::XYZColorValue& white);
    double luminance() const { return _white.Y(); }
    double best() const { return _best; }
    bool isAimed() const; // the last reading comes near the best one
    void finish();        // the last reading counts as the projector's white

private:
    DisplayProfileOptionsInfo& _options;
    YKCT::XYZColorValue _white{0, 0, 0};
    double _best = 0;
};

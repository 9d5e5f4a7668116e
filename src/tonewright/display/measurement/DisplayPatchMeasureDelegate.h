#pragma once

#include <QObject>

namespace YKCT {
class MeasuredColorValue;
}

// What a page wants measured in a single reading, and the words that ask for it. Read when the widget that measures is
// made.
class DisplayPatchMeasureDelegate : public QObject {
    Q_OBJECT

public:
    DisplayPatchMeasureDelegate();

    static bool isWorkflowEasy(); // basic display profiling

    virtual bool isMeasureChromaticity() const = 0;       // a white point, not just a luminance
    virtual bool isMeasureBlack() const { return false; } // which has no chromaticity to speak of

    const QString& buttonText() const { return _buttonText; } // of the button that shows the patch
    void setButtonText(const QString& text) { _buttonText = text; }
    const QString& instructionText() const { return _instructionText; }
    void setInstructionText(const QString& text) { _instructionText = text; }
    QString patchColorText() const; // as a style sheet has it
    void setPatchColorText(const QString& text) { _patchColorText = text; }
    bool offersSave() const { return _offersSave; }
    void setOffersSave(bool offers) { _offersSave = offers; }

signals:
    void sgKeepMeasurement(YKCT::MeasuredColorValue& measurement);

private:
    QString _buttonText;
    QString _instructionText;
    QString _patchColorText; // empty for white
    bool _offersSave = true;
};

class WhitePatchMeasureDelegate : public DisplayPatchMeasureDelegate {
    Q_OBJECT

public:
    bool isMeasureChromaticity() const override { return true; }
};

class WhiteLuminanceMeasureDelegate : public DisplayPatchMeasureDelegate {
    Q_OBJECT

public:
    bool isMeasureChromaticity() const override { return false; }
};

class BlackLuminanceMeasureDelegate : public DisplayPatchMeasureDelegate {
    Q_OBJECT

public:
    bool isMeasureChromaticity() const override { return false; }
    bool isMeasureBlack() const override { return true; }
};

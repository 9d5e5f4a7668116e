#pragma once

#include "colour/XYZColorValue.h"
#include "display/measurement/DisplayStepView.h"

class DisplayAmbientPageModel;
class DisplayFlarePageModel;
class DisplayInstructionPageModel;
class DisplayProjectorAngleFinderPageModel;

// The pages that prepare a run.

// Has the user lay the instrument on the screen, and looks whether it is there.
class DisplayInstructionPageView : public DisplayStepView {
    Q_OBJECT

public:
    DisplayInstructionPageView(DisplayInstructionPageModel* model, ScreenPatchesPainter* painter);

protected:
    int displayIndex() const override;
    Instruction instruction() const override;
    void begin() override;
    bool readingTaken(const YKCT::MeasuredColorValue& value) override;
    void onNextPageClicked() override;

private:
    DisplayInstructionPageModel* const _model;
    YKCT::XYZColorValue _white{0, 0, 0}; // of the instrument's present place; 0 before it is measured
    bool _isMissing = false;
};

// Measures the light in the room.
class DisplayAmbientPageView : public DisplayStepView {
    Q_OBJECT

public:
    DisplayAmbientPageView(DisplayAmbientPageModel* model, DisplayInstructionPageModel* display,
                           ScreenPatchesPainter* painter);

protected:
    int displayIndex() const override;
    Instruction instruction() const override;
    void begin() override;
    bool readingTaken(const YKCT::MeasuredColorValue& value) override;
    void onNextPageClicked() override;

private:
    DisplayAmbientPageModel* const _model;
    DisplayInstructionPageModel* const _display;
    bool _isMeasured = false;
};

// Measures how much of that light the screen throws back.
class DisplayFlarePageView : public DisplayStepView {
    Q_OBJECT

public:
    DisplayFlarePageView(DisplayFlarePageModel* model, DisplayInstructionPageModel* display,
                         ScreenPatchesPainter* painter);

protected:
    int displayIndex() const override;
    Instruction instruction() const override;
    void begin() override;
    bool readingTaken(const YKCT::MeasuredColorValue& value) override;
    void onNextPageClicked() override;

private:
    DisplayFlarePageModel* const _model;
    DisplayInstructionPageModel* const _display;
};

// Helps to point either instrument at the brightest part of a projected picture.
class Lucern3DisplayProjectorAngleFinderPageView : public DisplayStepView {
    Q_OBJECT

public:
    // Of the colorimeter: projectors are none of the displays that it knows.
    static constexpr const char* PROJECTOR_DEFAULT_MATRIX = "Generic Type 22";

    Lucern3DisplayProjectorAngleFinderPageView(DisplayProjectorAngleFinderPageModel* model,
                                               DisplayInstructionPageModel* display, ScreenPatchesPainter* painter);

protected:
    int displayIndex() const override;
    Instruction instruction() const override;
    void begin() override;
    bool readingTaken(const YKCT::MeasuredColorValue& value) override;
    void onNextPageClicked() override;
    void paintEvent(QPaintEvent* event) override;

private:
    DisplayProjectorAngleFinderPageModel* const _model;
    DisplayInstructionPageModel* const _display;
    bool _isLeaving = false; // with the next reading that is good enough
};

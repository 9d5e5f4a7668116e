#pragma once

#include "colour/XYZColorValue.h"
#include "display/measurement/DisplaySetupPageModels.h"
#include "display/measurement/DisplayStepView.h"

class DisplayQAModel;
class QProgressBar;

// Finds the instrument on the display that is verified. The options of profiling learn nothing of it.
class DisplayQAInstructionPageModel : public DisplayInstructionPageModel {
public:
    DisplayQAInstructionPageModel(const DisplayQAModel& model, DisplayProfileOptionsInfo& options);

    int getDisplayIndex() const override;
    bool setReadings(const YKCT::XYZColorValue& white, const YKCT::XYZColorValue& black) override {
        return isOnScreen(white, black);
    }

private:
    const DisplayQAModel& _model;
};

// Shows the reference patches one after the other, through the display's own profile and curves, and measures them.
class DisplayMeasureQAPatchesView : public DisplayStepView {
    Q_OBJECT

public:
    DisplayMeasureQAPatchesView(DisplayQAModel& model, ScreenPatchesPainter* painter);

protected:
    int displayIndex() const override;
    Instruction instruction() const override;
    void begin() override;
    bool readingTaken(const YKCT::MeasuredColorValue& value) override;

private:
    int patchCount() const;
    void showNextPatch();
    void finish();

    DisplayQAModel& _model;
    QProgressBar* const _progress;
    QList<YKCT::XYZColorValue> _readings;
};

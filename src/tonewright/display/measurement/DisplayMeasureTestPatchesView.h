#pragma once

#include "colour/XYZColorValue.h"
#include "display/measurement/DisplayStepView.h"

class DisplayMeasureTestPatchesModel;
class QProgressBar;

// Shows and measures the test patches, one after the other, then has the profile built and measures what it achieves.
class DisplayMeasureTestPatchesView : public DisplayStepView {
    Q_OBJECT

public:
    DisplayMeasureTestPatchesView(DisplayMeasureTestPatchesModel* model, ScreenPatchesPainter* painter);
    ~DisplayMeasureTestPatchesView() override;

protected:
    int displayIndex() const override;
    Instruction instruction() const override;
    void begin() override;
    bool readingTaken(const YKCT::MeasuredColorValue& value) override;
    bool canStop() const override { return _phase != Phase::Building; }
    void stop() override;
    void onPreviousPageClicked() override;

private:
    enum class Phase { Measuring, Building, Checking };

    void showNextPatch();
    void build();
    void onProfileFinished(bool result);
    void leave();

    DisplayMeasureTestPatchesModel* const _model;
    QProgressBar* const _progress;
    Phase _phase = Phase::Measuring;
    YKCT::XYZColorValue _white{0, 0, 0}; // through the new curves
};

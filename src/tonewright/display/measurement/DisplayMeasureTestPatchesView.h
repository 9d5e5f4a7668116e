#pragma once

#include "colour/XYZColorValue.h"
#include "display/measurement/DisplayStepView.h"

#include <QElapsedTimer>

#include <memory>

class BaseDisplayController;
class DisplayMeasureTestPatchesModel;
class LuminanceCompletion;
class QProgressBar;

// Shows and measures the test patches, one after the other, then has the profile built and measures what it achieves.
class DisplayMeasureTestPatchesView : public DisplayStepView {
    Q_OBJECT

public:
    DisplayMeasureTestPatchesView(DisplayMeasureTestPatchesModel* model, ScreenPatchesPainter* painter);
    ~DisplayMeasureTestPatchesView() override;

    // A monitor whose uniformity has been corrected is darker than before. In the next run its controller first brings
    // it back to the luminance that is wanted.
    void restoreLuminance(BaseDisplayController* controller) { _controller = controller; }
    void continueAfterLuminance();

    void attachInstrument() override;
    void detachInstrument() override;

protected:
    int displayIndex() const override;
    Instruction instruction() const override;
    void begin() override;
    bool readingTaken(const YKCT::MeasuredColorValue& value) override;
    bool canStop() const override { return _phase != Phase::Building; }
    void stop() override;
    void onPreviousPageClicked() override;

private:
    enum class Phase { Luminance, Measuring, Building, Checking };

    int remainingSeconds() const; // -1 when nobody knows
    void showNextPatch();
    void endLuminance();
    void build();
    void onProfileFinished(bool result);
    void showFailure();
    void complain(); // of what the display shows through its new curves
    void leave();

    DisplayMeasureTestPatchesModel* const _model;
    QProgressBar* const _progress;
    Phase _phase = Phase::Measuring;
    QElapsedTimer _patchTime;  // since the present patch was shown
    double _measuringTime = 0; // of all patches so far, in milliseconds
    BaseDisplayController* _controller = nullptr;
    std::unique_ptr<LuminanceCompletion> _luminanceCompletion;
    YKCT::XYZColorValue _white{0, 0, 0}; // through the new curves
};

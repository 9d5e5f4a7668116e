#pragma once

#include "display/measurement/DisplayStepView.h"

class DisplayManualPageModel;

// Measures without end while the user turns a control of the monitor, and says how far it is from the target.
class DisplayManualPageView : public DisplayStepView {
    Q_OBJECT

public:
    DisplayManualPageView(DisplayManualPageModel* model, ScreenPatchesPainter* painter);

protected:
    int displayIndex() const override;
    Instruction instruction() const override;
    void begin() override;
    bool readingTaken(const YKCT::MeasuredColorValue& value) override;
    void onNextPageClicked() override;

private:
    void readNext();
    void showStatus();
    void leave();

    DisplayManualPageModel* const _model;
    QLabel* const _status;
    int _patch = 0;        // the one that is being read
    bool _isKnown = false; // every patch was read once
    bool _isLeaving = false;
};

#pragma once

#include "display/measurement/DisplayStepView.h"

class DisplayMeasureTestPatchesView;
class UniformityCorrectionModel;

// Covers the display while the monitor computes and stores its correction.
class UniformityCorrectionView : public DisplayStepView {
    Q_OBJECT

public:
    // The other page is where the display is measured afterwards.
    UniformityCorrectionView(UniformityCorrectionModel* model, DisplayMeasureTestPatchesView* next,
                             ScreenPatchesPainter* painter);

private:
    int displayIndex() const override;
    Instruction instruction() const override;
    void begin() override;
    bool canStop() const override { return false; }
    void apply();

    UniformityCorrectionModel* const _model;
    DisplayMeasureTestPatchesView* const _next;
};

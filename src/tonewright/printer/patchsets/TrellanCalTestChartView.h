#pragma once

#include "printer/patchsets/EasyModePrinterSelectView.h"

// The first page on which the printer maker's customers calibrate their printer. They choose the instrument, too.
class TrellanCalTestChartView : public EasyModePrinterSelectView {
    Q_OBJECT

public:
    TrellanCalTestChartView(PatchSetModel* patchSet, TestChartModel* chart);

protected:
    void showEvent(QShowEvent* event) override;
    void updateDeviceControls() override;
    eWorkflowType workflowType() const override { return WorkflowType_TrellanCalibration; }
};

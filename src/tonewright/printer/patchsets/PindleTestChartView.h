#pragma once

#include "printer/patchsets/EasyModePrinterSelectView.h"

class QLineEdit;

// Prints the two charts of the compact instrument, each in its turn. Their size and the instrument are settled; the
// paper has a name, which the profile remembers.
class PindleTestChartView : public EasyModePrinterSelectView {
    Q_OBJECT

public:
    PindleTestChartView(PatchSetModel* patchSet, TestChartModel* chart);

    void onUpdateView() override;

protected:
    void updateDeviceControls() override { reportDone(true); }
    eWorkflowType workflowType() const override;
    int patchCount() const override;

private:
    QLineEdit* const _paperName;
};

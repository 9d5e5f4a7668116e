#pragma once

#include "printer/charts/TestChartView.h"

class ReferenceQASettingsModel;

// The page of a control wedge's chart. Its layout is fixed: the user chooses an instrument and saves it.
class ControlWedgeView : public TestChartView {
    Q_OBJECT

public:
    ControlWedgeView(TestChartModel* model, ReferenceQASettingsModel* wedge);

    void onUpdateView() override;

protected:
    void deviceBecameOnline(DeviceController* controller) override;
    void adoptGeneration(DeviceController* controller) override;
    void initializeDeviceTypeComboBox() override;
    void updatePageControls() override;
    void refreshPixmap() override;
    bool saveTestChartImage(const QString& path, TestChartImageFileFormat format) override;
    QString getSaveAsFilters() override;

private:
    ReferenceQASettingsModel* const _wedge;
    // By the user, for that wedge
    std::pair<ControlWedgeType, MeasurementDevice> _chosen{ControlWedgeType_None, MeasurementDevice_None};
};

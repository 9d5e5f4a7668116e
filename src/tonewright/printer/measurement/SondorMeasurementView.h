#pragma once

#include "printer/measurement/SondorBaseMeasurementView.h"

// The first generation: one light, one stroke for a row. It also holds a second-generation instrument to that.
class SondorMeasurementView : public SondorBaseMeasurementView {
    Q_OBJECT

public:
    SondorMeasurementView();

    void deviceControllerDidChangeStep(Controller* sender, int step) override;

protected:
    void registerListeners() override;
    void initUI() override;
    void handleDeviceMeasurementMode(eMeasurementMode mode) override;
    std::string desiredMode() const override;
    QColor paddingPatch() const override { return Qt::white; }
    void deviceBecameOnline() override;
    bool processMeasurementsReceivedPerRow(Readings readings) override;

private:
    void onFocusChanged(QWidget* former, QWidget* next);

    bool _isInBackground = false;
};

#pragma once

#include "printer/measurement/SondorBaseMeasurementView.h"

// The second generation, which also measures under all three lights: a spot at once, a row in two strokes, forward and
// back. Its light tells the user what to do. Other instruments are ignored.
class SondorGen2MeasurementView : public SondorBaseMeasurementView {
    Q_OBJECT

public:
    SondorGen2MeasurementView();

    void deviceControllerDidChangeStep(Controller* sender, int step) override;
    void deviceControllerDidBeginMeasure(Controller* sender, bool startedByInstrumentButton) override;
    void deviceControllerDidChangeMode(Controller* sender, const std::string& mode) override;
    void deviceControllerDidReceiveError(Controller* sender, int code) override;
    void deviceControllerDidChangeAttributes(Controller* sender, const Attributes& changed) override;

protected:
    void initUI() override;
    void handleDeviceMeasurementMode(eMeasurementMode mode) override;
    bool servesInstrument() override;
    std::string desiredMode() const override;
    bool hasSeveralLights(eMeasurementMode mode) const override { return mode != MeasurementMode_SingleScan; }
    QColor paddingPatch() const override { return {210, 210, 210}; }
    void deviceBecameOnline() override;
    bool processMeasurementsReceivedPerRow(Readings readings) override;
    unsigned long beepDelay() const override;

private:
    static constexpr double SAME_ROW_THRESHOLD = 7; // of L*
    static bool checkForSameRow(const YKCT::MeasuredColor& color);

    bool isDualScan() const;
    bool isBackwardPass() const;
    void forceForwardScanning();

    bool _awaitingBackwardScan = false; // and the light doesn't say yet from which side
    bool _beginningMeasure = false;
};

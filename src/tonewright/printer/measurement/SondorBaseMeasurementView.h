#pragma once

#include "colour/MeasuredColor.h"
#include "foundation/OverrideCursor.h"
#include "instruments/SondorDeviceController.h"
#include "printer/measurement/DoubtedRow.h"
#include "printer/measurement/MeasurementViewBase.h"

#include <map>
#include <optional>

// The page of the hand-held spectrophotometer. The user reads patch by patch or row by row and starts each reading at
// the instrument; the page says which comes next, checks what arrives, and stores it.
class SondorBaseMeasurementView : public MeasurementViewBase, public CorvaneDevice::SondorDeviceControllerListener {
    Q_OBJECT
    // For whoever looks at the page: what is selected, and whether it is still to be measured.
    Q_PROPERTY(QList<int> placeToMeasure READ placeToMeasure)
    Q_PROPERTY(bool isAskingForPlace READ isAskingForPlace)

public:
    QList<int> placeToMeasure() const; // page, row and column, counted from 1; empty without a selection
    bool isAskingForPlace() const { return _isAsking && !_isTaking; }
    void deviceControllerDidChangeStep(Controller* sender, int step) override;
    void deviceControllerDidBeginMeasure(Controller* sender, bool startedByInstrumentButton) override;
    void deviceControllerDidReceiveMeasurement(Controller* sender, const Readings& readings) override;
    void deviceControllerDidBeginCalibration(Controller* sender) override;
    void deviceControllerDidFinishCalibration(Controller* sender, bool startedByInstrumentButton, int code) override;
    void deviceControllerDidChangeMode(Controller* sender, const std::string& mode) override;
    void deviceControllerDidChangeCalibrationStatus(Controller* sender, int status) override;
    void deviceControllerDidReceiveError(Controller* sender, int code) override;
    void deviceControllerDidChangeAttributes(Controller*, const Attributes&) override {}
    void deviceControllerDidDevicesChanged(Controller*) override {}

protected:
    using Colors = QList<YKCT::MeasuredColor>;

    // Its readings in the order of the columns; none, and the user has been told, when it isn't the selected row.
    using Row = std::optional<Colors>;

    explicit SondorBaseMeasurementView(DeviceStatusControlBase* status);

    CorvaneDevice::SondorGen2DeviceController* controller() const override;
    CorvaneDevice::IDeviceControllerListener* listener() override { return this; }
    void initUI() override;
    void handleDeviceMeasurementMode(eMeasurementMode mode) override;
    void registerListeners() override;
    void unRegisterListener() override;
    void chartWasLoaded() override;
    void onDrawPatchesAndUpdateUI() override;
    QString decodeError(int code) const override;

    // --- What differs between the generations
    virtual bool servesInstrument(); // the one that is connected; the panel may say why not
    virtual std::string desiredMode() const = 0;
    virtual QColor paddingPatch() const = 0; // printed where a row has no patch
    virtual void deviceBecameOnline();
    virtual bool processMeasurementsReceivedPerRow(Readings readings) = 0; // whether the row is done
    virtual unsigned long beepDelay() const { return 500; }                // until the lamp is ready

    // --- For that
    bool isScanning() const;
    static bool isHueDockChart(); // its rows begin with a patch that isn't the chart's
    int firstColumnOfRow() const;
    Row checkRow(const Readings& readings);
    void refuseRow(); // it isn't the selected one
    bool storeRow(const Colors& colors, int firstColumn);
    void refuse(const QString& message, CorvaneDevice::eLedStatus light);

private:
    void onColorPatchSelected();
    void onCalibrateDevice();

    void askForCalibration();
    void beginChart(int step);
    void sayChartIsEmpty();
    void deviceBecameOffline();
    void endCalibration();
    bool handleSpecialErrors(int code);

    bool processMeasurementReceivedPerSpot(const Readings& readings);
    int emptyPlacesOfRow() const;
    bool checkMeasurementSize(int count);
    static bool convertMeasurements(Readings readings, Colors& colors);
    QList<QColor> referenceColors(int count) const;
    bool isInDoubt(const QList<QColor>& measured);
    bool isPageFinished() const;
    bool mayKeepPage(bool wasGap);
    bool isGapSelected() const; // what is measured next has no reading yet
    void moveOn(bool wasDone, bool wasGap);
    void goOnAtNextGap();
    void sayPageIsCompleted(int page);

    std::optional<OverrideCursor> _calibrationInProgress;
    bool _hardwareErrorShown = false;
    bool _isAsking = false; // for what is selected
    bool _isTaking = false; // a reading, about which the user may be asked
    DoubtedRow _doubtedRow;
    // By place, what the page had where readings were taken since it was opened.
    std::map<std::pair<int, int>, YKCT::MeasuredColor> _replaced;
};

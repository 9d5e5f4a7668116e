/*
 * Measures charts with an instrument that can read a row in two strokes, a forward one that is
 * checked and a backward one that is stored. The controller holds the direction, and each row that
 * arrives is understood by it. A good forward stroke turns the direction round and leaves the row
 * open; the backward one stores or refuses the row, and the direction is forward again. A change
 * of mode also goes back to forward.
 */
#include "printer/measurement/SondorGen2MeasurementView.h"

#include "binding/DeviceControllerConstants.h"
#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "desktop/Utilities.h"
#include "foundation/ChromaforgeSettings.h"
#include "instruments/DeviceStatusControls.h"
#include "patches/PatchGridScene.h"
#include "records/TestChartInfo.h"
#include "ui_MeasurementForm.h"
#include "vocabulary/ActiveWorkflow.h"

#include <QScopedValueRollback>

using namespace CorvaneDevice;
using namespace CorvaneDevice::DeviceControllerConstants;

SondorGen2MeasurementView::SondorGen2MeasurementView()
    : SondorBaseMeasurementView(new Sondor2DeviceStatusControl) {
    ui->WidgetChkBox->hide();
    ui->spotMode->setText(tr("Spot (M0,M1,M2 and OBC)"));
}

bool SondorGen2MeasurementView::servesInstrument() {
    return controller()->isSondorGen2() && controller()->supportDualScan();
}

void SondorGen2MeasurementView::deviceBecameOnline() {
    // Read before the base class is called, which may change it. The settings below then go to the
    // instrument as it comes online, not with each further notice.
    const bool isNew = !_isDeviceOnline;
    SondorBaseMeasurementView::deviceBecameOnline();
    if (!isNew)
        return;
    const QSettings& settings = *ChromaforgeSettings::getInstance();
    if (settings.value(QString::fromStdString(DeviceAttributesSondorNeedsPrecisionCalibration), true).toBool())
        controller()->enablePrecisionCalibration();
    if (settings.value(QStringLiteral("SimulateLampRestore"), false).toBool())
        controller()->simulateLampRestore();
}

// --- Modes

void SondorGen2MeasurementView::initUI() {
    const eWorkflowType type = ActiveWorkflow::type;
    ui->dualScan->setVisible(type != WorkflowType_PrinterProfileLinearization);
    // Linearization asks for single scans and OBC for dual ones; other workflows keep a single
    // scan or single spot, and whatever else the chart says becomes a dual scan. Readings taken as
    // single spots stay so even for OBC, as hasSeveralLights() is true for them.
    eMeasurementMode mode = chart().measurementMode;
    if (type == WorkflowType_PrinterProfileLinearization)
        mode = MeasurementMode_SingleScan;
    else if (type == WorkflowType_PrinterProfileOBC ||
             (mode != MeasurementMode_SingleScan && mode != MeasurementMode_SingleSpot))
        mode = MeasurementMode_DualScan;
    // Readings that are there already keep the mode that they were taken in, unless brighteners can't be told by it.
    if (!chart().hasAtLeastOneMeasuredColor() || chart().measurementMode == MeasurementMode_DualSpot ||
        (type == WorkflowType_PrinterProfileOBC && !hasSeveralLights(chart().measurementMode)))
        chart().measurementMode = mode;
    SondorBaseMeasurementView::initUI();
}

std::string SondorGen2MeasurementView::desiredMode() const {
    switch (chart().measurementMode) {
    case MeasurementMode_SingleScan:
        return DeviceModeScanningReflectance;
    case MeasurementMode_SingleSpot:
        return DeviceModeSingleDual;
    default:
        return DeviceModeScanningDual;
    }
}

void SondorGen2MeasurementView::handleDeviceMeasurementMode(eMeasurementMode mode) {
    // Has to come before the base class, which may switch the controller: once that has left the
    // dual mode, forceForwardScanning() no longer sends a direction.
    if (mode != MeasurementMode_DualScan)
        forceForwardScanning();
    SondorBaseMeasurementView::handleDeviceMeasurementMode(mode);
}

void SondorGen2MeasurementView::deviceControllerDidChangeStep(Controller* sender, int step) {
    SondorBaseMeasurementView::deviceControllerDidChangeStep(sender, step);
    if (step != Step_MeasureRows || !servesInstrument() || !isScanning())
        return;
    // A step that changes while deviceControllerDidBeginMeasure() runs belongs to a stroke already
    // begun. Going forward here would make a backward stroke count as a forward one, and the row
    // would stay open.
    if (!_beginningMeasure)
        forceForwardScanning();
    controller()->setRecognitionToPosition();
    controller()->setRecognitionColumnNumbers(chart().getNumberColumns());
}

void SondorGen2MeasurementView::deviceControllerDidChangeMode(Controller* sender, const std::string& mode) {
    SondorBaseMeasurementView::deviceControllerDidChangeMode(sender, mode);
    forceForwardScanning();
}

// --- The two strokes of a dual scan

bool SondorGen2MeasurementView::isDualScan() const {
    return controller()->mode() == DeviceModeScanningDual;
}

bool SondorGen2MeasurementView::isBackwardPass() const {
    return isDualScan() && controller()->scanningDirection() == ScanningDirection_Backward;
}

void SondorGen2MeasurementView::forceForwardScanning() {
    _awaitingBackwardScan = false;
    if (isDualScan() && controller()->scanningDirection() != ScanningDirection_Forward)
        controller()->setOBCScanningDirection(ScanningDirection_Forward);
}

unsigned long SondorGen2MeasurementView::beepDelay() const {
    return isBackwardPass() ? 1 : SondorBaseMeasurementView::beepDelay();
}

void SondorGen2MeasurementView::deviceControllerDidBeginMeasure(Controller* sender, bool startedByInstrumentButton) {
    const QScopedValueRollback beginning(_beginningMeasure, true);
    SondorBaseMeasurementView::deviceControllerDidBeginMeasure(sender, startedByInstrumentButton);
}

void SondorGen2MeasurementView::deviceControllerDidReceiveError(Controller* sender, int code) {
    SondorBaseMeasurementView::deviceControllerDidReceiveError(sender, code);
    _awaitingBackwardScan = false;
}

// Brighteners hardly change how light a patch is. Where the lights differ more, each stroke went over another row.
bool SondorGen2MeasurementView::checkForSameRow(const YKCT::MeasuredColor& color) {
    YKCT::MeasuredColorValue *first = nullptr, *second = nullptr;
    YKCT::LabColorValue firstLab, secondLab;
    // A light that is missing or a value that can't be converted counts as a difference, too. The
    // limit itself is outside: L* of 52 and 58.9 agree, 52 and 59 don't.
    return color.measuredColorValue(IlluminationMode_M0, first) &&
           color.measuredColorValue(IlluminationMode_M2, second) && first->convertToDefaultLab(firstLab) &&
           second->convertToDefaultLab(secondLab) && std::abs(firstLab.L() - secondLab.L()) < SAME_ROW_THRESHOLD;
}

bool SondorGen2MeasurementView::processMeasurementsReceivedPerRow(Readings readings) {
    // Kept from the start, because forceForwardScanning() below changes what isBackwardPass()
    // would answer.
    const bool isBackward = isBackwardPass();
    // The extra patch comes first in a forward stroke and last in a backward one: with 20 patches
    // of the chart, index 0 or index 20 goes.
    if (isHueDockChart() && !readings.empty())
        readings.erase(isBackward ? readings.end() - 1 : readings.begin());
    const Row row = checkRow(readings);
    // The forward stroke only shows that the selected row was read; its colours are dropped, and
    // false keeps the row open for the way back.
    if (row && isDualScan() && !isBackward) {
        controller()->setOBCScanningDirection(ScanningDirection_Backward);
        _awaitingBackwardScan = true;
        showMessage(tr("Forward scan complete: Please scan the row again in the opposite direction to complete the "
                       "measurement"));
        Utilities::XSysBeep(1);
        return false;
    }
    // Reached by single scans, by rows that checkRow() turned down and by backward strokes. After
    // a backward stroke that is refused below, the row needs both strokes again.
    forceForwardScanning();
    constexpr int Lights = 3;
    if (row && isBackward && row->first().count() != Lights) {
        refuse(tr("Error: Incomplete dual measurement. Wait until the blue light on the device is flashing before "
                  "starting backward scanning. Please scan row %1 again.")
                   .arg(currentRowNumber()),
               LedStatus_Failed);
        return false;
    }
    // A patch or two may be damaged.
    if (row && isBackward && 4 * std::ranges::count_if(*row, std::not_fn(checkForSameRow)) > row->size()) {
        // It takes more than a quarter of the row: of 20 patches, five that differ give 20 > 20
        // and pass, six give 24 > 20 and end here.
        refuseRow();
        return false;
    }
    return row && storeRow(*row, firstColumnOfRow());
}

void SondorGen2MeasurementView::deviceControllerDidChangeAttributes(Controller*, const Attributes& changed) {
    // That of a chart before this one may have been on its way.
    if (changed.contains(DeviceSondorPatchesPerLine) && controller()->currentStep() == Step_MeasureRows)
        controller()->setRecognitionColumnNumbers(chart().getNumberColumns());
    // The first notice of a direction after a good forward stroke sets the light; the flag is then
    // cleared, so later ones leave it alone.
    if (!_awaitingBackwardScan || (!changed.contains(DeviceAttributesSondorLastScanningDirection) &&
                                   !changed.contains(DeviceSondorAttributeScanningDirection)))
        return;
    _awaitingBackwardScan = false;
    // A stroke that ran from left to right is followed by the light for the left scan, and the
    // other way round. Any other value leaves the light as it is.
    const std::string last = controller()->getLastScanDirection();
    if (last == DeviceAttributesSondorLastScanningDirectionLeftToRight)
        controller()->setLedStatus(LedStatus_WaitForLeftScan);
    else if (last == DeviceAttributesSondorLastScanningDirectionRightToLeft)
        controller()->setLedStatus(LedStatus_WaitForRightScan);
}

#include "moc_SondorGen2MeasurementView.cpp"

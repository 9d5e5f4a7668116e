/*
 * Walks the user through a chart column by column. The controller reports its steps to
 * deviceControllerDidChangeStep(), which answers them, from clearing the calibration through
 * setting the mode to beginChart(), where a column is asked for. A reading goes to storeColumn(),
 * which checks number, order and colors before it touches a patch, and then to moveOn(), which
 * picks the next column, page or chart. A dial turned to another mode starts the steps again
 * through restart().
 */
#include "printer/measurement/PindleMeasurementView.h"

#include "binding/DeviceControllerConstants.h"
#include "colour/MeasuredColorValue.h"
#include "colour/MeasurementOrder.h"
#include "desktop/Utilities.h"
#include "instruments/DeviceStatusControls.h"
#include "patches/PatchGridScene.h"
#include "printer/measurement/DeviceInstructions.h"
#include "printer/measurement/MeasurementModel.h"
#include "ui_MeasurementForm.h"

using namespace CorvaneDevice;
using namespace CorvaneDevice::DeviceControllerConstants;

namespace {

class Instructions : public DeviceInstructions {
public:
    Instructions(const QString& text, const QString& picture)
        : DeviceInstructions(text)
        , _path(picture) {}

private:
    QString picture() const override { return _path; }

    const QString _path;
};

class StatusPanel : public SondorDeviceStatusControl {
    QString notFoundTitle() const override { return PindleMeasurementView::tr("TrellanMeter not found"); }
    QPixmap devicePicture(Controller*) const override { return _firstGeneration; }
    void showDeviceInfo(Controller* controller) override {
        showMode(controller->mode(), {{DeviceModeScanningReflectance, _singleScan, _uvCut}});
        showCalibration(controller->calibrationStatus());
    }
};

} // namespace

PindleMeasurementView::PindleMeasurementView()
    : MeasurementViewBase(new StatusPanel, new PatchGridScene,
                          new Instructions(tr("Let the chart dry. Place the instrument on the paper above the first "
                                              "column, press its button and slide it down the column."),
                                           QStringLiteral(":/deviceimages/ScannerRefMeasure_sm.png")),
                          new Instructions(tr("Turn the dial of your instrument to the white tile and press its "
                                              "button. Then turn the dial back."),
                                           QStringLiteral(":/deviceimages/CompactCalibrating_sm.png"))) {
    for (QWidget* const unused : QList<QWidget*>{ui->measureBtn, ui->measureButton, ui->cancelButton, ui->calibrateBtn,
                                                 ui->calibrateButton, ui->spotMode, ui->dualSpotMode, ui->dualScan})
        unused->hide();
    showBarcode(false);
    showAveraging(false);
    showLowResolution(false);
    _scene->setPatchSelectable(true);
}

PindleDeviceController* PindleMeasurementView::controller() const {
    // Null when no controller of this type is shared under that name. registerListeners() tests
    // for that, while restart() needs a controller.
    return dynamic_cast<PindleDeviceController*>(DeviceController::sharedDeviceControllerWithName(DevicePindle));
}

void PindleMeasurementView::initUI() {
    nameSingleModes(true);
    updateMeasurementModeUI(MeasurementMode_SingleScan);
}

// --- Steps

void PindleMeasurementView::registerListeners() {
    // Offline is the starting point, so that a Step_Online during the registration is what sets
    // _isDeviceOnline. If it stays unset although the instrument is past Step_Offline, the steps
    // start over.
    deviceBecomeOffline();
    MeasurementViewBase::registerListeners();
    // Another page may have left the instrument at any step.
    if (controller() && !_isDeviceOnline && controller()->currentStep() != Step_Offline)
        restart();
}

// Until the instrument is ready again, no column is asked for.
void PindleMeasurementView::restart() {
    showMessage({});
    controller()->restartWorkflow();
}

void PindleMeasurementView::deviceControllerDidChangeStep(Controller* sender, int step) {
    switch (step) {
    case Step_Offline:
        showMessage({});
        return deviceBecomeOffline();
    case Step_Online:
        _isDeviceOnline = true;
        _status->deviceBecameReady(sender);
        return sender->runNextStep();
    case Step_ClearCalibration:
        return controller()->clearCalibration(false);
    case Step_SetMode: // a column that is read again after an error doesn't wait for it
        // In the right mode there is no change to ask for, so the next step has to be started from
        // here.
        return sender->mode() == DeviceModeScanningReflectance
                   ? sender->runNextStep()
                   : controller()->setMeasurementMode(DeviceModeScanningReflectance);
    case Step_CalibrationNeeded:
        showMessage({});
        // With no selection left, beginChart() picks the column anew after the calibration.
        _scene->unSelectItem();
        return deviceBecomeOnline(false);
    case Step_MeasureRows:
        return beginChart();
    default:
        return;
    }
}

void PindleMeasurementView::beginChart() {
    deviceBecomeOnline(true);
    _scene->setPatchSelectionMode(PatchGridScene::SelectColumns);
    if (!_scene->isItemSelected())
        selectItemToMeasure();
    showMessage(tr("Measuring column %1 on page %2").arg(currentColumn()).arg(currentPageNumber()));
}

QString PindleMeasurementView::currentColumn() const {
    // The scene counts columns from 1, the letters from 0: the selected column 3 gives
    // convertToLetter(2).
    return convertToLetter(_scene->columnSelectedIndex() - 1);
}

// The dial sets a mode itself whenever it is turned: on paper, that for spots.
void PindleMeasurementView::deviceControllerDidChangeMode(Controller* sender, const std::string& mode) {
    setMeasuring(false);
    _status->deviceDidChangeMode(sender);
    // An empty mode is let pass. Only a named mode other than reflectance scanning sends the
    // workflow back, so that Step_SetMode can set the right one.
    if (!mode.empty() && mode != DeviceModeScanningReflectance)
        restart();
}

void PindleMeasurementView::deviceControllerDidBeginCalibration(Controller* sender) {
    _status->deviceBeginCalibration(sender);
}

void PindleMeasurementView::deviceControllerDidFinishCalibration(Controller* sender, bool, int code) {
    _status->deviceFinishCalibration(sender, code);
}

void PindleMeasurementView::deviceControllerDidChangeCalibrationStatus(Controller* sender, int status) {
    _status->deviceChangeCalibration(sender, status);
}

void PindleMeasurementView::deviceControllerDidReceiveError(Controller*, int code) {
    setMeasuring(false);
    showMessage(decodeError(code));
    Utilities::XSysBeepError();
}

// --- Readings

void PindleMeasurementView::deviceControllerDidBeginMeasure(Controller* sender, bool) {
    // An error step is left first, because the test below needs the step that follows it.
    if (sender->currentStep() == Step_Error)
        sender->runNextStep();
    if (sender->currentStep() != Step_MeasureRows) // no readings would come
        return;
    deviceBeginMeasure();
    setMeasuring(true);
}

void PindleMeasurementView::deviceControllerDidReceiveMeasurement(Controller*, const Readings& readings) {
    setMeasuring(false);
    // Null, not empty, is the sign of success. The column's letter is filled in here, for either
    // text of refusal.
    if (const QString refusal = storeColumn(readings); !refusal.isNull()) {
        showMessage(refusal.arg(currentColumn()));
        return Utilities::XSysBeepError();
    }
    Utilities::XSysBeep(1);
    moveOn();
}

// The instrument doesn't say so, but its lamp has no ultraviolet light.
QString PindleMeasurementView::storeColumn(const Readings& readings) {
    const QString unreadable = tr("The column could not be read. Please try scanning column %1 again.");
    std::vector<YKCT::Patch*> column;
    // The page's map is sorted by place, row first, so the patches come from top to bottom. Places
    // count from 0, the scene from 1.
    for (const auto& [place, patch] : model().patchesOfPage(currentPageNumber()))
        if (place.second == _scene->columnSelectedIndex() - 1)
            column.push_back(patch);
    // Readings and patches are matched by position alone, so a single one too many or too few,
    // such as 14 for 15, spoils the whole column.
    if (readings.size() != column.size())
        return unreadable;
    std::vector<std::unique_ptr<YKCT::MeasuredColorValue>> colors;
    QList<QColor> targets, measured;
    for (std::size_t row = 0; row < column.size(); ++row) {
        targets += model().srgbOfTarget(*column[row]);
        colors.push_back(std::make_unique<YKCT::MeasuredColorValue>(IlluminationMode_M2, column[row]));
        // A reading without a usable spectrum ends the call before any patch has changed. The
        // unique pointers free the values made so far.
        if (!colors.back()->setColorValue(readings[row].representationForColorspace("Spectral")))
            return unreadable;
        measured += model().srgbOf(*colors.back());
    }
    const int order = model().checkMeasurementOrder(targets, measured);
    // A column slid from the bottom up arrives backwards. Both lists are turned, as colors is
    // stored by row and measured is compared with the targets below.
    if (order == MeasurementOrder::Reversed) {
        std::ranges::reverse(colors);
        std::ranges::reverse(measured);
    }
    if (order == MeasurementOrder::Invalid || (model().areOfOtherPatches(targets, measured) &&
                                               _doubtedColumn.refuses(_scene->columnSelectedIndex(), measured)))
        return tr("These are not the colors of column %1. Make sure that the chart printed last lies under the "
                  "instrument, and scan that column.");
    _doubtedColumn.clear();
    deviceReceiveMeasurement();
    // All checks are done by now. release() gives each value away, so it isn't freed with colors
    // at the end.
    for (std::size_t row = 0; row < column.size(); ++row) {
        column[row]->clearMeasurements(); // under another light they were of another print
        column[row]->setMeasuredColor(colors[row].release());
    }
    return {};
}

void PindleMeasurementView::moveOn() {
    if (model().isDoneMeasuringColors()) {
        finalizeMeasurement();
        _scene->selectFirstItem();
        // Asked a second time because finalizeMeasurement() may have put the second chart into the
        // record, whose unread patches make the answer false.
        if (model().isDoneMeasuringColors())
            showResult(tr("Measurement completed successfully."));
        else
            showMessage(tr("The first chart is done. Go back and print the second chart, then measure it here."));
    } else if (_scene->columnSelectedIndex() >= chart().getNumberColumns() && canIncreasePageNumber()) {
        // Reached from the last column of a page that has another behind it. beginChart() comes
        // after the jump, since its message names the new page and column.
        jumpToPageNumber(currentPageNumber() + 1);
        _scene->selectFirstItem();
        beginChart();
    } else {
        updateViewAndSelectNextItem();
        beginChart();
    }
}

#include "moc_PindleMeasurementView.cpp"

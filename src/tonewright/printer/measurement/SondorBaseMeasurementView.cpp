/*
 * Leads a chart through calibration and measuring, by rows or by spots. The controller's steps
 * arrive in deviceControllerDidChangeStep(), which gets mode and calibration in order before
 * beginChart() asks for a place. A reading is converted, checked and stored by storeRow(), then
 * mayKeepPage() judges the finished page, and moveOn() picks what comes next. _replaced holds what
 * the new readings of the page have pushed out, so that it can be put back, and _isAsking tells
 * whether a stroke is being asked for. servesInstrument() ends callbacks early for an instrument
 * that the workflow can't use.
 */
#include "printer/measurement/SondorBaseMeasurementView.h"

#include "binding/DeviceControllerConstants.h"
#include "colour/MeasuredColorValue.h"
#include "colour/MeasurementOrder.h"
#include "desktop/Utilities.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "instruments/DeviceStatusControlBase.h"
#include "patches/PatchGridScene.h"
#include "printer/measurement/DeviceInstructions.h"
#include "printer/measurement/MeasureReferenceChartWorkflow.h"
#include "printer/measurement/SheetReading.h"
#include "ui_MeasurementForm.h"
#include "vocabulary/ActiveWorkflow.h"

#include <QScopedValueRollback>

#include <limits>
#include <numeric>

using namespace CorvaneDevice;
using namespace CorvaneDevice::DeviceControllerConstants;

SondorBaseMeasurementView::SondorBaseMeasurementView(DeviceStatusControlBase* status)
    : MeasurementViewBase(status, new PatchGridScene, new SondorInstructions, new SondorCalibration) {
    using View = SondorBaseMeasurementView;
    for (QWidget* const unused : QList<QWidget*>{ui->measureBtn, ui->measureButton, ui->cancelButton, ui->dualSpotMode})
        unused->hide();
    showBarcode(false);
    showAveraging(false);
    _scene->setPatchSelectable(true);
    connect(_scene, &PatchGridScene::sgColorSelected, this, &View::onColorPatchSelected);
    connect(ui->calibrateButton, &QPushButton::clicked, this, &View::onCalibrateDevice);
    connect(ui->calibrateBtn, &QPushButton::clicked, this, &View::onCalibrateDevice);
}

SondorGen2DeviceController* SondorBaseMeasurementView::controller() const {
    return dynamic_cast<SondorGen2DeviceController*>(DeviceController::sharedDeviceControllerWithName(DeviceSondor));
}

void SondorBaseMeasurementView::initUI() {
    const eWorkflowType type = ActiveWorkflow::type;
    const bool hasSpots = !model().isWorkflowEZMode() && type != WorkflowType_PrinterProfileLinearization;
    ui->spotMode->setVisible(hasSpots);
    ui->singleScan->setVisible(type != WorkflowType_PrinterProfileOBC);
    if (!hasSpots && chart().measurementMode == MeasurementMode_SingleSpot)
        chart().measurementMode = MeasurementMode_SingleScan;
    updateMeasurementModeUI(chart().measurementMode);
}

// --- Listening

void SondorBaseMeasurementView::registerListeners() {
    // Nothing of an earlier visit may count: neither a row doubted then nor readings replaced
    // then, which mayKeepPage() might otherwise put back.
    _doubtedRow.clear();
    _replaced.clear();
    // Going offline first lets the registration show whether the instrument is there, as
    // Step_Online sets _isDeviceOnline. If that didn't come, the steps start over below.
    deviceBecameOffline();
    MeasurementViewBase::registerListeners();
    // Another page may have left the instrument at any step.
    if (controller() && !_isDeviceOnline && controller()->currentStep() != Step_Offline)
        controller()->restartWorkflow();
}

void SondorBaseMeasurementView::unRegisterListener() {
    MeasurementViewBase::unRegisterListener();
    // A calibration that is still running would leave its wait cursor behind, for its end may no
    // longer be reported to this page.
    endCalibration();
}

// Another page, or another chart
void SondorBaseMeasurementView::onDrawPatchesAndUpdateUI() {
    // The places in _replaced carry no page number, so readings of page 1 would be taken for those
    // of page 2 if they outlived the change.
    _replaced.clear();
    MeasurementViewBase::onDrawPatchesAndUpdateUI();
}

void SondorBaseMeasurementView::chartWasLoaded() {
    initUI();
    if (controller())
        controller()->restartWorkflow();
}

// True for every workflow but the OBC one, which needs a second generation instrument with dual
// scan. It is more than a question: when the answer is no, it also shows the error and locks the
// controls, each time it is asked.
bool SondorBaseMeasurementView::servesInstrument() {
    if (ActiveWorkflow::type != WorkflowType_PrinterProfileOBC ||
        (controller()->isSondorGen2() && controller()->supportDualScan()))
        return true;
    constexpr int NotSupported = 9999;
    _status->deviceErrorOcurred(controller(), NotSupported);
    _status->setDeviceStatusTitle(tr("Device not supported for OBC scanning"));
    ui->deviceInfoWidget->setEnabled(false);
    ui->calibrateButton->setEnabled(false);
    return false;
}

// --- Steps

void SondorBaseMeasurementView::deviceControllerDidChangeStep(Controller*, int step) {
    // Handled before servesInstrument(), which may ask the controller about an instrument that is
    // gone by now.
    if (step == Step_Offline)
        return deviceBecameOffline();
    if (!servesInstrument())
        return;
    SondorGen2DeviceController& instrument = *controller();
    const bool isInMode = instrument.mode() == desiredMode();
    switch (step) {
    case Step_Online:
        deviceBecameOnline();
        return instrument.runNextStep();
    case Step_ClearCalibration:
        return instrument.clearCalibration(false);
    case Step_SetMode:
        return handleDeviceMeasurementMode(chart().measurementMode);
    case Step_CalibrationNeeded:
        return isInMode ? askForCalibration() : instrument.restartWorkflow();
    case Step_MeasureSpots:
    case Step_MeasureRows:
        // Measuring starts only in the wanted mode and with calibration status 1. Otherwise the
        // steps begin again, so that mode and calibration can be put right.
        return isInMode && instrument.calibrationStatus() == 1 ? beginChart(step) : instrument.restartWorkflow();
    case Step_Error:
        if (!isInMode && instrument.isSupportedMode(desiredMode()))
            instrument.restartWorkflow();
        return;
    default:
        return;
    }
}

void SondorBaseMeasurementView::handleDeviceMeasurementMode(eMeasurementMode mode) {
    chart().measurementMode = mode;
    updateMeasurementModeUI(mode);
    if (controller()->mode() != desiredMode())
        controller()->setMeasurementMode(desiredMode());
    else
        controller()->runNextStep();
}

void SondorBaseMeasurementView::deviceControllerDidChangeMode(Controller* sender, const std::string&) {
    setMeasuring(false);
    if (servesInstrument())
        _status->deviceDidChangeMode(sender);
}

void SondorBaseMeasurementView::deviceBecameOnline() {
    _isDeviceOnline = true;
    _status->deviceBecameReady(controller());
    ui->deviceInfoWidget->setEnabled(true);
    ui->calibrateButton->setEnabled(true);
    findChild<SondorCalibration*>()->resizePage();
}

void SondorBaseMeasurementView::deviceBecameOffline() {
    // This must come before the button is disabled at the end, because ending a calibration
    // enables it.
    endCalibration();
    deviceBecomeOffline();
    // An instrument that is plugged in again may show its hardware error once more.
    _hardwareErrorShown = false;
    showMessage({});
    ui->calibrateButton->setEnabled(false);
}

void SondorBaseMeasurementView::beginChart(int step) {
    deviceBecomeOnline(true);
    if (step == Step_MeasureRows)
        emit sgShowPatchViewerPage(false);
    _scene->setPatchSelectionMode(step == Step_MeasureRows ? PatchGridScene::SelectRows
                                                           : PatchGridScene::SelectPatches);
    if (!_scene->isItemSelected() || !chart().hasAtLeastOneMeasuredColor())
        selectItemToMeasure();
    if (_scene->isItemSelected())
        onColorPatchSelected();
    else
        sayChartIsEmpty();
    // onColorPatchSelected() has just set the flag, so this has to come after it: a fully measured
    // chart shows its selected row but doesn't ask for a stroke.
    _isAsking = !model().isDoneMeasuringColors();
    _status->setDeviceStatusText(
        _isAsking && step == Step_MeasureRows
            ? tr("Place it on the white before a row and hold its button. After the beep, draw it to the white "
                 "behind the row and let go.")
            : QString());
}

QList<int> SondorBaseMeasurementView::placeToMeasure() const {
    if (!_scene->isItemSelected())
        return {};
    return {currentPageNumber(), _scene->rowSelectedIndex(), std::max(_scene->columnSelectedIndex(), 1)};
}

void SondorBaseMeasurementView::sayChartIsEmpty() {
    showMessage(tr("This chart has no patches to measure."));
}

void SondorBaseMeasurementView::onColorPatchSelected() {
    if (!_scene->isItemSelected())
        return;
    _isAsking = true;
    if (chart().measurementMode == MeasurementMode_SingleSpot)
        showMessage(tr("Measuring row %1 column %2 on page %3")
                        .arg(currentRowNumber())
                        .arg(convertToLetter(_scene->columnSelectedIndex() - 1))
                        .arg(currentPageNumber()));
    else
        showMessage(tr("Measuring row %1 on page %2").arg(currentRowNumber()).arg(currentPageNumber()));
}

// --- Calibration

void SondorBaseMeasurementView::askForCalibration() {
    showMessage({});
    _scene->unSelectItem();
    deviceBecomeOnline(false);
    _status->setDeviceStatusText(
        controller()->isSondorGen2()
            ? tr("Open the protective slider for the white reference tile and place the Sondor 2 device over it. Press "
                 "\"Calibrate\" to begin calibration")
            : tr("Please place the device on the white calibration plaque and press \"Calibrate\" to begin "
                 "calibration"));
}

void SondorBaseMeasurementView::onCalibrateDevice() {
    _status->deviceBeginCalibration(controller());
    controller()->calibrate();
}

void SondorBaseMeasurementView::deviceControllerDidBeginCalibration(Controller* sender) {
    if (!servesInstrument())
        return;
    _status->deviceBeginCalibration(sender);
    ui->calibrateButton->setEnabled(false);
    ui->deviceInfoWidget->setEnabled(false);
    _calibrationInProgress.emplace(Qt::WaitCursor);
}

void SondorBaseMeasurementView::deviceControllerDidFinishCalibration(Controller* sender, bool, int code) {
    // The controls are released first, because servesInstrument() may have to lock them again.
    // Code 0 is success, the only case in which the workflow goes on from here.
    endCalibration();
    if (!servesInstrument())
        return;
    _status->deviceFinishCalibration(sender, code);
    if (code == 0)
        sender->runNextStep();
}

void SondorBaseMeasurementView::endCalibration() {
    // Without a running calibration the controls stay as they are. deviceBecameOffline() and
    // unRegisterListener() come here at any time, and must not enable the button for an instrument
    // that isn't there.
    if (!_calibrationInProgress)
        return;
    _calibrationInProgress.reset();
    ui->calibrateButton->setEnabled(true);
    ui->deviceInfoWidget->setEnabled(true);
}

void SondorBaseMeasurementView::deviceControllerDidChangeCalibrationStatus(Controller* sender, int status) {
    if (servesInstrument())
        _status->deviceChangeCalibration(sender, status);
}

// --- Readings

bool SondorBaseMeasurementView::isScanning() const {
    // In both modes a reading holds a whole row; in others a single patch is expected. The
    // instrument is asked, not the chart, since its mode decides what it sends.
    const std::string mode = controller()->mode();
    return mode == DeviceModeScanningReflectance || mode == DeviceModeScanningDual;
}

void SondorBaseMeasurementView::deviceControllerDidBeginMeasure(Controller* sender, bool startedByInstrumentButton) {
    if (!servesInstrument())
        return;
    if (sender->calibrationStatus() == 1)
        deviceBeginMeasure();
    if (sender->currentStep() == Step_Error)
        sender->runNextStep();
    // At any other step the controller passes no readings on.
    setMeasuring(sender->currentStep() == Step_MeasureRows || sender->currentStep() == Step_MeasureSpots);
    if (startedByInstrumentButton) {
        Utilities::XSysSleep(beepDelay());
        Utilities::XSysBeep(1);
    }
}

void SondorBaseMeasurementView::deviceControllerDidReceiveMeasurement(Controller*, const Readings& readings) {
    setMeasuring(false);
    if (!servesInstrument())
        return;
    if (_isTaking) { // the user is still being asked about the last one
        controller()->setLedStatus(LedStatus_Failed);
        return Utilities::XSysBeepError();
    }
    // Questions asked further down may let events in, and with them the next reading, which the
    // test above turns away. The rollback clears the flag on each way out.
    const QScopedValueRollback taking(_isTaking, true);
    // A double click for the patch viewer has left the frame around one patch.
    _scene->setPatchSelectionMode(isScanning() ? PatchGridScene::SelectRows : PatchGridScene::SelectPatches);
    if (!_scene->isItemSelected())
        selectItemToMeasure();
    if (!_scene->isItemSelected())
        return sayChartIsEmpty();
    // Both are noted before storing, since the new reading may complete the chart and fill the
    // gap. moveOn() needs to know how things stood before.
    const bool wasDone = model().isDoneMeasuringColors(), wasGap = isGapSelected();
    if ((isScanning() ? processMeasurementsReceivedPerRow(readings) : processMeasurementReceivedPerSpot(readings)) &&
        mayKeepPage(wasGap))
        moveOn(wasDone, wasGap);
}

void SondorBaseMeasurementView::refuse(const QString& message, eLedStatus light) {
    showMessage(message);
    controller()->setLedStatus(light);
    Utilities::XSysBeepError();
}

// Appends one color per reading and stops at the first that can't be converted or comes out empty.
// That one is then left in colors, so callers have to go by the result.
bool SondorBaseMeasurementView::convertMeasurements(Readings readings, Colors& colors) {
    for (Measurement& reading : readings) {
        colors.append(YKCT::MeasuredColor());
        if (!colors.last().setMeasuredColorValues(reading) || colors.last().isEmpty())
            return Logger::measurement().fail(
                QStringLiteral("SondorBaseMeasurementView::convertMeasurements. Error converting YKD Measurements"));
    }
    return true;
}

bool SondorBaseMeasurementView::processMeasurementReceivedPerSpot(const Readings& readings) {
    const int column = _scene->columnSelectedIndex() - 1;
    Colors colors;
    if (readings.size() == 1 && convertMeasurements(readings, colors))
        return storeRow(colors, column);
    refuse(tr("Invalid measurement: Expected to find %1 patches but got %2. Please try scanning row %3 and column %4 "
              "again.")
               .arg(1)
               .arg(readings.size() == 1 ? 0 : readings.size())
               .arg(currentRowNumber())
               .arg(convertToLetter(column)),
           LedStatus_Failed);
    return false;
}

bool SondorBaseMeasurementView::isHueDockChart() {
    const MeasureReferenceChartWorkflow* const workflow = WorkFlow::getMeasureReferenceChartInstance();
    return workflow && workflow->getSondorHueDockTargetMode();
}

// The last row of an imported chart ends with its last patch; ours are filled up.
int SondorBaseMeasurementView::emptyPlacesOfRow() const {
    const QVector<int>& rowsPerPage = chart().rowsPerPage;
    // Rows of 10 and 5 on two pages with 12 columns make 180 places, and 175 patches leave 5 of
    // the last row empty. The other rows count as full, and more patches than places give 0.
    const int rows = std::accumulate(rowsPerPage.begin(), rowsPerPage.end(), 0);
    const bool isLastRow = currentPageNumber() == rowsPerPage.size() && !canIncreasePageNumber() &&
                           _scene->rowSelectedIndex() == rowsPerPage.last();
    return isLastRow ? std::max(rows * chart().getNumberColumns() - chart().getTotalNumberOfPatches(), 0) : 0;
}

// Such a row may stand at the right.
int SondorBaseMeasurementView::firstColumnOfRow() const {
    if (emptyPlacesOfRow() == 0)
        return 0;
    // The map is sorted by row, then column, so the first entry from column 0 on is the leftmost
    // patch of the row: with 7 patches in columns 5 to 11 the result is 5.
    const MeasurementModel::Page patches = model().patchesOfPage(currentPageNumber());
    const auto first = patches.lower_bound({_scene->rowSelectedIndex() - 1, 0});
    return first == patches.end() ? 0 : first->first.second;
}

bool SondorBaseMeasurementView::checkMeasurementSize(int count) {
    // For a full row of 12 that is 12, for a last row with 5 empty places 7. Only too few readings
    // bring the advice to scan more slowly.
    const int expected = chart().getNumberColumns() - emptyPlacesOfRow();
    if (count == expected)
        return true;
    const QString message =
        count < expected
            ? tr("Error: Expected to find %1 patches but got %2. Please try scanning row number %3 at a slower speed.")
            : tr("Error: Expected to find %1 patches but got %2. Please try scanning row number %3 again.");
    refuse(message.arg(expected).arg(count).arg(currentRowNumber()), LedStatus_Failed);
    return false;
}

// Of the selected row. One that can't be told is invalid.
QList<QColor> SondorBaseMeasurementView::referenceColors(int count) const {
    const MeasurementModel::Page patches = model().patchesOfPage(currentPageNumber());
    const int row = _scene->rowSelectedIndex() - 1;
    const int firstColumn = firstColumnOfRow();
    QList<QColor> colors;
    // The columns follow the readings: 7 of them from column 5 on are compared with columns 5 to
    // 11. A place without a patch, or a chart without targets, gets the padding color.
    for (int column = firstColumn; column < firstColumn + count; ++column) {
        const auto found = patches.find({row, column});
        const bool hasTarget = found != patches.end() && model().hasTargetValues();
        colors += hasTarget ? model().srgbOfTarget(*found->second) : paddingPatch();
    }
    return colors;
}

bool SondorBaseMeasurementView::isInDoubt(const QList<QColor>& measured) {
    // The order matters: refuses() is reached only with colors that fit another row, so other rows
    // leave _doubtedRow alone. A last row with empty places is exempt.
    return emptyPlacesOfRow() == 0 &&
           model().fitsAnotherRow(currentPageNumber(), _scene->rowSelectedIndex() - 1, measured) &&
           _doubtedRow.refuses(currentRowNumber(), measured);
}

// Gives the readings in the order of the columns, whichever way the row was drawn. An empty result
// means that the row was refused and the user has been told.
SondorBaseMeasurementView::Row SondorBaseMeasurementView::checkRow(const Readings& readings) {
    if (!checkMeasurementSize(int(readings.size())))
        return {};
    Colors colors;
    QList<QColor> measured;
    // If the conversion fails, measured stays empty and the test below refuses the row. The first
    // reading of each color stands for it; convertMeasurements() has made sure that there is one.
    if (convertMeasurements(readings, colors))
        for (const YKCT::MeasuredColor& color : std::as_const(colors))
            measured += model().srgbOf(**color.begin());
    const QList<QColor> reference = referenceColors(measured.size());
    // The empty list needs a test of its own, since all_of() is true for no elements.
    if (measured.isEmpty() || !std::ranges::all_of(reference + measured, &QColor::isValid)) {
        constexpr int InternalError = 27;
        refuse(decodeError(InternalError), LedStatus_Failed);
        return {};
    }
    // There are as many readings as places, so none of the orders with a reading to spare comes up.
    switch (isInDoubt(measured) ? MeasurementOrder::Invalid : model().checkMeasurementOrder(reference, measured)) {
    case MeasurementOrder::Reversed:
        // The row was drawn from the other end, so its last reading belongs to its first column.
        // Once turned, it is treated like one that came in order.
        std::reverse(colors.begin(), colors.end());
        [[fallthrough]];
    case MeasurementOrder::InOrder:
        return colors;
    default:
        refuseRow();
        return {};
    }
}

void SondorBaseMeasurementView::refuseRow() {
    refuse(tr("Error: Reference colors do not match measured values. Make sure you are scanning row %1 and try again ")
               .arg(currentRowNumber()),
           LedStatus_WrongRow);
}

bool SondorBaseMeasurementView::storeRow(const Colors& colors, int firstColumn) {
    MeasurementModel::Place place{_scene->rowSelectedIndex() - 1, firstColumn};
    std::set<MeasurementModel::Place> places;
    for (int i = 0; i < colors.size(); ++i)
        places.insert({place.first, firstColumn + i});
    QList<eIlluminationMode> lights;
    // The first color speaks for the whole row: its lights are taken to be those of the others.
    // colors must therefore not be empty.
    for (const auto& reading : colors.first())
        lights += reading->measurementCondition();
    if (!mayAddReadings(lights, places)) {
        controller()->setLedStatus(LedStatus_Failed);
        onColorPatchSelected(); // in place of the request for a second stroke
        _isAsking = false;      // or the same question would come again
        return false;
    }
    deviceReceiveMeasurement();
    _doubtedRow.clear();
    if (!chart().hasAtLeastOneMeasuredColor()) // they were given up
        _replaced.clear();
    const MeasurementModel::Page patches = model().patchesOfPage(currentPageNumber());
    for (const YKCT::MeasuredColor& color : colors) {
        const auto found = patches.find(place);
        // try_emplace() keeps the first entry. When a row is read twice, the record still has what
        // the place held before the first of these strokes, not the result of that stroke.
        if (found != patches.end())
            _replaced.try_emplace(place, found->second->measurements());
        // A place without a patch is passed over, but the column moves on all the same, so that
        // later readings keep to their places. If a patch doesn't take its color, the row ends
        // there with the earlier ones already stored.
        if (found != patches.end() && !found->second->setMeasuredColor(color)) {
            controller()->setLedStatus(LedStatus_Failed);
            return Logger::measurement().fail(QStringLiteral(
                "SondorBaseMeasurementView::updatePatchWithMeasurement(): Failed to set MeasuredColor."));
        }
        ++place.second;
    }
    controller()->setLedStatus(LedStatus_Succeeded);
    return true;
}

bool SondorBaseMeasurementView::isPageFinished() const {
    const MeasurementModel::Page patches = model().patchesOfPage(currentPageNumber());
    if (patches.empty())
        return false;
    // The last key of the sorted map is the last place of the page. It counts from 0 and the scene
    // from 1: with 10 rows lastRow is 9, and the selected row 10 is above it. A scan covers all
    // columns, while a spot has to reach the last one.
    const auto [lastRow, lastColumn] = patches.rbegin()->first;
    return _scene->rowSelectedIndex() > lastRow && (isScanning() || _scene->columnSelectedIndex() > lastColumn);
}

// Another sheet shows only when the page has been read to its end. Unless the user knows better, its rows go again.
bool SondorBaseMeasurementView::mayKeepPage(bool wasGap) {
    const int page = currentPageNumber();
    MeasurementModel::Page patches = model().patchesOfPage(page);
    const auto isGap = [](const auto& its) { return its.second->measurements().isEmpty(); };
    // The page is judged at two moments: when its last place has been read, or when the reading
    // has just filled its last gap.
    if (!isPageFinished() && (!wasGap || std::ranges::any_of(patches, isGap)))
        return true;
    std::erase_if(patches, [this](const auto& its) { return !_replaced.contains(its.first); });
    constexpr int FewestPatches = 48; // with fewer, chance decides
    if (patches.size() < FewestPatches)
        return true; // they are judged with the rows that were left out before them
    // Emptied before the verdict, so that the next pass over the page starts a record of its own.
    // The early return above leaves it filled instead, for later rows to add to.
    const SheetReading::Readings replaced = std::exchange(_replaced, {});
    if (!model().isOfAnotherSheet(patches))
        return true;
    const int row = _scene->rowSelectedIndex(), column = _scene->columnSelectedIndex();
    {
        // Holds the way back: when this block ends, its destructor puts the replaced readings into
        // the patches again, unless keep() was called. That has to happen before the page is shown
        // and selected below.
        SheetReading sheet(model(), page, replaced);
        if (confirmsPage()) {
            sheet.keep();
            jumpToPageNumber(page); // plugging the instrument in again may have turned it
            _scene->selectItem(row, column);
            return true;
        }
    }
    jumpToPageNumber(page);
    // At least 48 places are in replaced here, so begin() is valid. It is the topmost of them, and
    // adding 1 turns {0, 0} into row 1, column 1 of the scene.
    if (_scene->isItemSelected())
        _scene->selectItem(replaced.begin()->first.first + 1, replaced.begin()->first.second + 1);
    _isAsking = false; // or the same sheet would be read again
    emit sgReadingsChanged();
    return false;
}

bool SondorBaseMeasurementView::isGapSelected() const {
    const int row = _scene->rowSelectedIndex() - 1, column = _scene->columnSelectedIndex() - 1;
    // In a scan, one unread patch anywhere in the row makes it a gap; for a spot only the selected
    // place counts.
    return std::ranges::any_of(model().patchesOfPage(currentPageNumber()), [&](const auto& its) {
        return its.first.first == row && (isScanning() || its.first.second == column) &&
               its.second->measurements().isEmpty();
    });
}

void SondorBaseMeasurementView::sayPageIsCompleted(int page) {
    showMessage(tr("Page %1 of %2 completed. Continue with test chart page %3")
                    .arg(page)
                    .arg(chart().getPrintablePageCount())
                    .arg(page + 1));
}

// In a chart that is measured in order that is the next row. What was left out comes at the end.
void SondorBaseMeasurementView::goOnAtNextGap() {
    constexpr int LastColumn = std::numeric_limits<int>::max();
    const int page = currentPageNumber();
    // The highest column number puts the place behind every patch of the row, which was read as a
    // whole. A spot stands for its own column only.
    const MeasurementModel::Place place{_scene->rowSelectedIndex() - 1,
                                        isScanning() ? LastColumn : _scene->columnSelectedIndex() - 1};
    const auto gap = model().findGap({page, place});
    if (!gap) // but no light that all of them share
        return showResult(tr("Measurement completed with errors. Please verify all measurements and re-measure if "
                             "necessary"));
    _scene->update();
    selectItemToMeasure({page, place});
    // The gap decides the words: on the next page it means that this page is completed, at an
    // earlier place that the search has come round to something left out. Otherwise the request
    // for the new selection stands alone.
    if (gap->first == page + 1)
        sayPageIsCompleted(page);
    else if (*gap < MeasurementModel::PlaceOnPage{page, place})
        showMessage(tr("Some patches were left out.") + ' ' + ui->_messageLabel->text());
}

// A chart is also complete when the user has gone back for a row that was left out.
void SondorBaseMeasurementView::moveOn(bool wasDone, bool wasGap) {
    Utilities::XSysBeep(1);
    const bool isPageDone = isPageFinished();
    // The end is reached when this reading completed the chart, or when a complete chart was read
    // again up to the end of its last page. Reading row 3 of a finished chart of 10 rows again
    // does neither and goes on to the next item.
    if (model().isDoneMeasuringColors() && (!wasDone || (isPageDone && !canIncreasePageNumber()))) {
        finalizeMeasurement();
        _scene->selectFirstItem();
        // Cleared after the new selection, which may have set it through onColorPatchSelected().
        // The result is shown later still, or the request for a row could take its place.
        _isAsking = false;
        showResult(completedMessage());
        _status->setDeviceStatusText({});
        tellIfNoBrighteners();
    } else if (wasGap) {
        goOnAtNextGap();
    } else if (isPageDone && canIncreasePageNumber()) {
        const int page = currentPageNumber();
        jumpToPageNumber(page + 1);
        sayPageIsCompleted(page);
    } else {
        updateViewAndSelectNextItem();
    }
}

// --- Errors

void SondorBaseMeasurementView::deviceControllerDidReceiveError(Controller* sender, int code) {
    setMeasuring(false);
    if (sender->lastLaunchErrorCode()) { // what it can do, nobody knows yet
        showMessage(decodeError(code));
        return _status->deviceErrorOcurred(sender, code);
    }
    if (!servesInstrument())
        return;
    if (sender->currentStep() == Step_CalibrationNeeded) {
        _status->deviceErrorOcurred(sender, code);
    } else {
        showMessage(decodeError(code));
        // A hardware error returns here, before the lines that would enable the controls which it
        // has just locked.
        if (handleSpecialErrors(code))
            return;
        Utilities::XSysBeepError();
    }
    ui->deviceInfoWidget->setEnabled(true);
    ui->calibrateButton->setEnabled(_isDeviceOnline);
}

QString SondorBaseMeasurementView::decodeError(int code) const {
    const QString released = tr("Error: Incomplete measurement. Do not release the scan button until the entire row is "
                                "read. Please scan row %1 again.");
    // Codes 63, 64 and 67 share one text. Codes that aren't listed, and listed ones without a
    // selected row, get the text of the base class.
    const QMap<int, QString> texts{
        {20, tr("Error: The scan was started before the lamp was ready. Press the scan button and wait 2 seconds "
                "before reading the row. Please scan row %1 again")},
        {25, tr("Error reading strip. Make sure the printed target matches the number of columns expected to be "
                "measured. Please rescan row %1 again.")},
        {27, tr("Error: An internal error has occurred. Please rescan row %1 again.")},
        {63, released},
        {64, released},
        {66, tr("Error: Incomplete measurement. Please rescan row %1 at a slower speed.")},
        {67, released},
    };
    // An empty chart has no row to name.
    return texts.contains(code) && _scene->isItemSelected() ? texts[code].arg(currentRowNumber())
                                                            : MeasurementViewBase::decodeError(code);
}

bool SondorBaseMeasurementView::handleSpecialErrors(int code) {
    const QMap<int, QString> texts{
        {28, tr("The internal diagnostic of your Sondor 2 has discovered a problem with the instrument. Please launch "
                "z5Diagnostics to obtain more information")},
        {62, tr("The internal diagnostic of your Sondor 2 has discovered a problem with the power supply of your USB "
                "port. if you run the instrument on a self-powered USB hub check the hub`s power supply. If you run "
                "the instrument on a bus powered USB hub reduce the number of devices on the hub or switch to a "
                "self-powered USB hub.")},
        {65, tr("The internal diagnostic of your Sondor 2 has discovered a problem with the spectral sensor. Please "
                "launch z5Diagnostics to obtain more information")},
    };
    if (!texts.contains(code))
        return false;
    _status->deviceErrorOcurred(controller(), code);
    _status->setDeviceStatusTitle(tr("Hardware error"));
    for (QWidget* const control :
         QList<QWidget*>{ui->_pageForwardButton, ui->_pageBackButton, ui->deviceInfoWidget, ui->calibrateButton})
        control->setEnabled(false);
    // The flag is set before the box opens, so errors that arrive while it is open, or after it,
    // bring no second one. deviceBecameOffline() clears it.
    if (!std::exchange(_hardwareErrorShown, true))
        MessageBox::critical(window(), tr("Hardware Error"), texts[code]);
    return true;
}

#include "moc_SondorBaseMeasurementView.cpp"

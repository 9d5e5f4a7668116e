/*
 * Leads the user through measuring a printed chart on an automatic instrument, one sheet after
 * another. A click on a measure button checks that the page may be read, resets the marks of the
 * run and starts the page. As readings arrive, findPatches matches them to the page's patches by
 * row and column and opens a SheetReading. measurementCompleted then keeps or drops that sheet,
 * and asks for the next page or closes the chart with a verdict. _wasComplete must be taken before
 * new readings are kept, because it decides the order of the pages.
 */
#include "printer/measurement/AutomaticMeasurementView.h"

#include "instruments/DeviceStatusControlBase.h"
#include "patches/PatchGridScene.h"
#include "printer/measurement/SheetReading.h"
#include "ui_MeasurementForm.h"
#include "vocabulary/ActiveWorkflow.h"

#include <QShowEvent>

#include <limits>

AutomaticMeasurementView::AutomaticMeasurementView(DeviceStatusControlBase* status, PatchGridScene* scene,
                                                   QWidget* instructions)
    : MeasurementViewBase(status, scene, instructions) {
    ui->calibrateButton->hide();
    for (QPushButton* const button : {ui->measureButton, ui->measureBtn})
        connect(button, &QPushButton::clicked, this, &AutomaticMeasurementView::onMeasureButtonClicked);
    connect(ui->cancelButton, &QPushButton::clicked, this, &AutomaticMeasurementView::onCancelButtonClicked);
}

// Each way out of a run has to come here with false, or the controls stay disabled. Even then the
// device controls wait for an instrument that is online.
void AutomaticMeasurementView::updateUI(bool isBusy) {
    ui->deviceInfoWidget->setEnabled(!isBusy && _isDeviceOnline);
    ui->numberOfMeasurementPerPatch->setEnabled(!isBusy);
    ui->measureButton->setEnabled(!isBusy && _isDeviceOnline);
    ui->cancelButton->setEnabled(false); // until there are readings to come
    _scene->doubleClickSelection = !isBusy;
    if (!isBusy)
        _scene->unSelectItem();
    setMeasuring(isBusy);
}

// The frame tells where a run is. Between runs there is nothing to choose.
void AutomaticMeasurementView::onDrawPatchesAndUpdateUI() {
    drawPatches();
}

void AutomaticMeasurementView::deviceBecameOnline() {
    // Set before updateUI, which reads it to enable the measure button.
    _isDeviceOnline = true;
    deviceBecomeOnline(true);
    _status->deviceBecameReady(controller());
    updateUI(false);
}

void AutomaticMeasurementView::deviceBecameOffline() {
    deviceBecomeOffline();
    showMessage(tr("Device not connected"));
    updateUI(false);
}

// --- Which sheet

void AutomaticMeasurementView::askForChart() {
    if (!_isDeviceOnline)
        showMessage(tr("Device not connected"));
    else if (model().isDoneMeasuringColors())
        showResult(completedMessage());
    else
        askForPage();
}

void AutomaticMeasurementView::askForPage() {
    showMessage(pageRequest().arg(currentPageNumber()));
}

void AutomaticMeasurementView::showEvent(QShowEvent* event) {
    // A spontaneous event comes from the window system, as when a minimised window is restored. It
    // must neither clear the mark of a broken-off run nor ask for the page again.
    if (!event->spontaneous())
        _hasBrokenOff = false;
    MeasurementViewBase::showEvent(event);
    if (!event->spontaneous() && _isDeviceOnline && currentPageNumber() > 1)
        askForPage();
}

void AutomaticMeasurementView::chartWasLoaded() {
    _hasBrokenOff = false;
    onUpdateView();
    askForChart();
}

// Whoever measures a complete chart again takes its sheets in turn.
int AutomaticMeasurementView::nextPage() const {
    // No row or column reaches this value, so the search starts behind every patch of the current
    // page. On page 2 with a gap on page 4 the answer is 4. A gap on the current page itself is
    // not a next page. Pages count from 1, so 0 can stand for none.
    constexpr int last = std::numeric_limits<int>::max();
    const int page = currentPageNumber();
    if (_wasComplete)
        return canIncreasePageNumber() ? page + 1 : 0;
    const auto gap = model().findGap({page, {last, last}});
    return gap && gap->first != page ? gap->first : 0;
}

// --- A run

bool AutomaticMeasurementView::mayReadPage() {
    // Collects the places the run will fill, so that mayAddReadings can judge them together with
    // the lights. If it refuses, _wasComplete keeps its old value and no run starts.
    std::set<MeasurementModel::Place> places;
    for (const auto& [place, patch] : model().patchesOfPage(currentPageNumber()))
        places.insert(place);
    const QList<eIlluminationMode> lights = hasSeveralLights(chart().measurementMode)
                                                ? QList{IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2}
                                                : QList{singleLight()};
    if (!mayAddReadings(lights, places))
        return false;
    // Has to be noted before the run, since kept readings can complete the chart. nextPage would
    // then take a first measurement for a repeated one and go through the pages in turn.
    _wasComplete = model().isDoneMeasuringColors();
    return true;
}

void AutomaticMeasurementView::onMeasureButtonClicked() {
    if (!_isDeviceOnline)
        return showMessage(tr("Error initializing device. Please restart."));
    // An instrument that finds the page itself may be given another sheet than the current one, so
    // the current page is not checked here.
    if (!findsPageItself() && !mayReadPage())
        return;
    _stopRequested = false;
    _hasBrokenOff = true; // until the sheet has ended well
    // The answer holds for one sheet only, so each new run may ask again.
    _isPageConfirmed = false;
    deviceBeginMeasure();
    emit sgShowPatchViewerPage(false);
    // The run must count as under way before startPage, because findPatches drops readings that
    // arrive outside a run.
    updateUI(true);
    startPage();
}

// This only leaves a request. The other controls stay as they are until the run ends, and the
// button is disabled against a second click.
void AutomaticMeasurementView::onCancelButtonClicked() {
    showMessage(tr("Canceling measurements. Please wait..."));
    _stopRequested = true;
    ui->cancelButton->setEnabled(false);
}

AutomaticMeasurementView::Placed AutomaticMeasurementView::findPatches(const Readings& readings) {
    if (!isMeasuring()) // the run has ended for this page, and left nothing
        return {};
    // The sheet is opened with the first batch, for the page current at that moment. A run without
    // readings therefore has none, which measurementCompleted treats as a failure.
    if (!_sheet)
        _sheet = std::make_unique<SheetReading>(model(), currentPageNumber());
    const MeasurementModel::Page patches = model().patchesOfPage(currentPageNumber());
    Placed placed;
    for (const CorvaneDevice::Measurement& reading : readings) {
        const auto spectra = reading.representationsForColorspace("Spectral");
        if (spectra.empty())
            continue;
        // A reading marked Row 3, Column 5 goes to the patch at {3, 5}. Readings without a
        // spectrum or with a place not on this page are left out, so the result can be shorter
        // than the input.
        const auto found =
            patches.find({spectra.front().intAttributeForKey("Row"), spectra.front().intAttributeForKey("Column")});
        if (found != patches.end())
            placed.emplace_back(found->second, reading);
    }
    return placed;
}

// Only a yes is remembered. After a no, the next call asks again.
bool AutomaticMeasurementView::isCorrectPage() {
    if (_isPageConfirmed)
        return true;
    return _isPageConfirmed = confirmsPage();
}

bool AutomaticMeasurementView::measurementCompleted() {
    const auto sheet = std::move(_sheet); // it is complete, whatever becomes of the instrument while the user is asked
    // Without a sheet the user is not asked anything. A sheet that is turned down goes out of
    // scope without keep(), and false tells the caller that the page was not taken.
    if (!sheet || (model().isOfAnotherSheet(model().patchesOfPage(currentPageNumber())) && !isCorrectPage())) {
        if (_isDeviceOnline)
            askForPage();
        updateUI(false);
        return false;
    }
    // Comes before nextPage, which looks for gaps in the model and would otherwise still find
    // those that this sheet fills.
    sheet->keep();
    _hasBrokenOff = false;
    deviceReceiveMeasurement();
    if (const int page = nextPage()) {
        // The jump comes first because askForPage names the current page.
        jumpToPageNumber(page);
        onUpdateView(); // the conditions that there are by now
        askForPage();
        updateUI(false);
        return true;
    }
    finalizeMeasurement();
    const eIlluminationMode selected = chart().selectedMeasurementCondition;
    const eIlluminationMode condition = selected == IlluminationMode_Custom ? IlluminationMode_M0 : selected;
    // A custom condition is checked as M0. With none set there is no comparison, but the chart
    // must still be complete. A bad result changes only the message: the readings stay and the
    // answer is true.
    const bool isGood = (condition == IlluminationMode_Unset || verifyMeasurementsForMismatch(condition)) &&
                        model().isDoneMeasuringColors();
    if (_isDeviceOnline)
        _status->deviceBecameReady(controller());
    showResult(isGood ? completedMessage()
                      : tr("Measurement completed with errors. Please verify all measurements and re-measure if "
                           "necessary"));
    updateUI(false);
    return true;
}

#include "moc_AutomaticMeasurementView.cpp"

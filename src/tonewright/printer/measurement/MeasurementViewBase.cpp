/*
 * Runs the chart page shared by the measuring views: it draws one page of patches, keeps the
 * controls in step with the model, and follows an instrument while the page is shown. A show event
 * prepares the chart, turns to the page with the next gap, connects the model and last the
 * instrument; a hide event undoes this. Derived classes pass instrument events on to the device
 * methods and bracket a run with setMeasuring. Before readings of another kind are mixed in, the
 * user is asked and the old ones are cleared. The current page, the running flag and the open
 * sheet are shared state that most of these steps depend on.
 */
#include "printer/measurement/MeasurementViewBase.h"

#include "colour/IlluminationModes.h"
#include "colour/MeasurementOrder.h"
#include "desktop/Utilities.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "instruments/DeviceErrors.h"
#include "instruments/DeviceStatusControlBase.h"
#include "patches/PatchGridScene.h"
#include "printer/measurement/MeasurementModel.h"
#include "printer/measurement/SheetReading.h"
#include "printer/settings/OBCParametersModel.h"
#include "ui_MeasurementForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/ChromaforgeDialog.h"
#include "workflow/MismatchQuestion.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkFlow.h"

#include <QInputDialog>
#include <QShowEvent>
#include <QTimer>

namespace {

// findText answers -1 for a text that isn't listed, and max turns that into 0, so an unknown or
// empty text selects the first entry. An empty list stays without a selection.
void selectText(QComboBox* list, const QString& text) {
    list->setCurrentIndex(std::max(list->findText(text), 0));
}

// A name that came with a file is shown, too. Answers the one that is selected.
QString showNames(QComboBox* list, QWidget* removeButton, QStringList names, const QString& selection) {
    if (!selection.isEmpty() && !names.contains(selection))
        names += selection;
    list->clear();
    list->addItems(names);
    selectText(list, selection);
    removeButton->setEnabled(!names.isEmpty());
    return list->currentText();
}

} // namespace

MeasurementViewBase::MeasurementViewBase(DeviceStatusControlBase* status, PatchGridScene* scene, QWidget* instructions,
                                         QWidget* calibration)
    : ui(std::make_unique<Ui::MeasurementForm>())
    , _status(status)
    , _scene(scene) {
    ui->setupUi(this);
    setObjectName(QStringLiteral("_measurementViewBase"));
    setAcceptDrops(true);

    // The scene becomes a child of the view and is deleted with it. The status, instructions and
    // calibration widgets pass to the form in the same way through their layouts, so a caller must
    // not delete any of them.
    _scene->setParent(ui->_colorChartView);
    ui->_colorChartView->setScene(_scene);
    ui->_colorChartView->setEmptyText(tr("This chart has no patches yet."));
    ui->_colorChartView->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    ui->measurmentStatusWidget->layout()->addWidget(_status);
    ui->instructionsContent->layout()->addWidget(instructions);
    if (calibration)
        ui->calibrationContent->layout()->addWidget(calibration);

    ui->cbPrinterType->addItems(PrinterTypes::getPrinterTypeMap().values());
    ui->cbPaperType->addItems(PrinterTypes::getPaperTypeMap().values());
    ui->illuminationWidget->setMeasurementConditionChoices({});
    ui->measurementCondWidget->setEnabled(false);
    ui->deviceInfoWidget->setEnabled(false);
    connectControls();
    connectPrinterAndPaper();
    // Reading a sheet takes some instruments a quarter of an hour. A computer that falls asleep meanwhile ends the run.
    connect(this, &MeasurementViewBase::sgMeasurementInProgress, Utilities::getInstance(), &Utilities::keepAwake);
}

MeasurementViewBase::~MeasurementViewBase() {
    // This may run while the derived part is already gone. It works because unregistering uses the
    // stored pair and never calls controller() or listener(), which are pure virtual here. The
    // qualified name makes plain that no override is reached.
    MeasurementViewBase::unRegisterListener();
    unRegisterPrivateListeners();
}

MeasurementModel& MeasurementViewBase::model() {
    // The model is looked up at each call and not kept, so that a slot that fires later works on
    // the model that is current then.
    return MeasurementModel::current();
}

TestChartInfo& MeasurementViewBase::chart() {
    return model().testChartInfo();
}

void MeasurementViewBase::connectControls() {
    const std::pair<QPushButton*, QWidget*> sections[] = {
        {ui->instrumentButton, ui->measurementInstrumentWidget},
        {ui->btnMeasurementConditions, ui->measurementCondWidget},
        {ui->averagingButton, ui->averagingButtonWidget},
        {ui->printerButton, ui->printerWidget},
        {ui->paperButton, ui->paperWidget},
    };
    for (const auto& [header, panel] : sections)
        connect(header, &QPushButton::toggled, panel, &QWidget::setVisible);
    // This comes after the connections: toggled is emitted on a change, so a header that was open
    // in the form closes its panel along with it.
    ui->printerButton->setChecked(false);
    ui->paperButton->setChecked(false);

    // Listens to clicked and not to toggled, because updateMeasurementModeUI checks these buttons
    // from code. That emits no clicked, so showing a mode doesn't choose it again.
    for (const auto& [mode, button] : modeButtons())
        connect(button, &QAbstractButton::clicked, this, [this, mode = mode] { chooseMode(mode); });
    connect(ui->_pageForwardButton, &QPushButton::clicked, this, [this] { jumpToPageNumber(_currentPage + 1); });
    connect(ui->_pageBackButton, &QPushButton::clicked, this, [this] { jumpToPageNumber(_currentPage - 1); });
    connect(ui->_colorChartView, &ColorChartView::sgRedraw, this, &MeasurementViewBase::fitGrid);
    connect(_scene, &QGraphicsScene::sceneRectChanged, this, &MeasurementViewBase::fitGrid);

    connect(ui->illuminationWidget, &IlluminationConditionWidget::sgActiveIllumination, this,
            [](eIlluminationMode condition) {
                // The object has a name so that it lives until the end of the lambda and spans the
                // call below. An unnamed temporary would be gone before the model takes the
                // condition.
                const MismatchQuestion none;
                model().setSelectedMeasurementCondition(condition);
            });
}

void MeasurementViewBase::connectPrinterAndPaper() {
    using Take = void (MeasurementModel::*)(const QString&);
    const auto choose = [this](QComboBox* list, Take take) {
        // textActivated comes from a choice by the user, not from clear, addItems or
        // setCurrentIndex. Refilling a list in showNames therefore doesn't write passing
        // selections to the model.
        connect(list, &QComboBox::textActivated, this, [take](const QString& text) { (model().*take)(text); });
    };
    choose(ui->cbPrinter, &MeasurementModel::setPrinterSelection);
    choose(ui->cbPrinterType, &MeasurementModel::setPrinterType);
    choose(ui->cbPaper, &MeasurementModel::setPaperSelection);
    choose(ui->cbPaperType, &MeasurementModel::setPaperType);

    // The name is fetched when the button is clicked, not when it is connected. A cancelled
    // dialog, an empty entry and an empty list all give an empty text, which leaves the model as
    // it is.
    const auto edit = [this](QPushButton* button, Take take, std::function<QString()> name) {
        connect(button, &QPushButton::clicked, this, [take, name] {
            if (const QString text = name(); !text.isEmpty())
                (model().*take)(text);
        });
    };
    edit(ui->btnPrinterPlus, &MeasurementModel::addPrinter,
         [this] { return QInputDialog::getText(window(), tr("Add printer"), tr("Printer name:")); });
    edit(ui->btnPaperPlus, &MeasurementModel::addPaper,
         [this] { return QInputDialog::getText(window(), tr("Add paper"), tr("Paper name:")); });
    edit(ui->btnPrinterMinus, &MeasurementModel::removePrinter, [this] { return ui->cbPrinter->currentText(); });
    edit(ui->btnPaperMinus, &MeasurementModel::removePaper, [this] { return ui->cbPaper->currentText(); });
}

// --- Coming and going. A window that is minimised goes on measuring.

void MeasurementViewBase::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Spontaneous events come from the window system, as when a minimised window is restored.
    // Setting up again then would turn the page and register anew in the middle of a run.
    if (event->spontaneous())
        return;
    model().initializeTestChart();
    const ControlWedgeType wedge = model().controlWedgeType();
    model().updateData(wedge == ControlWedgeType_JapanColorProofGantrel ||
                       wedge == ControlWedgeType_JapanColorProofFeedra);
    // Needs the chart that was prepared above, and comes before onUpdateView, which draws the page
    // that is chosen here.
    turnToPageToMeasure();
    registerPrivateListeners();
    initUI();
    offerPatchViewer();
    onUpdateView();
    // Comes last because it can call the listener at once: without an instrument it reports the
    // offline step right here, and that changes controls which initUI and onUpdateView have to set
    // up first.
    registerListeners();
}

void MeasurementViewBase::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    if (event->spontaneous())
        return;
    _currentPage = 1;
    _scene->clearPatchControlItems();
    _scene->unSelectItem();
    // Both listeners go before the sheet is dropped, so that no report from the instrument finds
    // this page half cleared.
    unRegisterListener();
    unRegisterPrivateListeners();
    _sheet.reset();
    if (_isMeasuring) { // its end would go unheard
        // Set by hand and not by setMeasuring, so that the signal is sent just when a run was
        // really going on. It also reaches keepAwake, which would otherwise hold the computer
        // awake after the page is left.
        _isMeasuring = false;
        emit sgMeasurementInProgress(false);
    }
}

void MeasurementViewBase::registerListeners() {
    Controller* const instrument = controller();
    if (!instrument)
        return listener()->deviceControllerDidChangeStep(nullptr, CorvaneDevice::Step_Offline);
    // The pair is remembered so that unregistering reaches the same instrument and listener,
    // whatever the virtual methods would answer by then.
    _registration = {instrument, listener()};
    instrument->registerDeviceControllerObserver(listener());
}

void MeasurementViewBase::unRegisterListener() {
    // The exchange empties the pair first, so a second call finds null and does nothing. That
    // happens when a page is hidden and then destroyed.
    if (const auto [instrument, registered] = std::exchange(_registration, {}); instrument)
        instrument->unRegisterDeviceControllerObserver(registered);
}

void MeasurementViewBase::registerPrivateListeners() {
    // A filled list means that the connections stand. Connecting twice would run each slot twice
    // for one signal.
    if (!_privateListeners.isEmpty())
        return;
    using View = MeasurementViewBase;
    // The connections are stored as handles, so they can be cut later even if model() answers
    // another model by that time.
    const MeasurementModel* const sender = &model();
    _privateListeners = {
        connect(sender, &MeasurementModel::sgUpdatePrinterComboBox, this, &View::onUpdatePrinterComboBox),
        connect(sender, &MeasurementModel::sgUpdatePaperComboBox, this, &View::onUpdatePaperComboBox),
        connect(sender, &MeasurementModel::sgUpdateView, this, &View::onUpdateView),
        connect(sender, &MeasurementModel::sgTestChartUpdated, this, &View::onDrawPatchesAndUpdateUI),
        connect(WorkFlow::getInstance(), &WorkFlow::sgUpdateIllumination, this, &View::onUpdateIllumination),
    };
}

void MeasurementViewBase::unRegisterPrivateListeners() {
    for (const QMetaObject::Connection& connection : std::exchange(_privateListeners, {}))
        disconnect(connection);
}

// What is there isn't to be written over: a chart is gone on with where it was left, even after a break.
void MeasurementViewBase::turnToPageToMeasure() {
    // Without a gap the chart is complete and page 1 is shown.
    const auto gap = model().findGap();
    _currentPage = gap ? gap->first : 1;
}

void MeasurementViewBase::goOnWithChart() {
    // A hidden page needs nothing here, as its show event looks for the gap itself. During a run
    // the page must stay where it is, since readings are placed by _currentPage.
    if (!isVisible() || _isMeasuring)
        return;
    turnToPageToMeasure();
    chartWasLoaded();
}

// --- Modes

bool MeasurementViewBase::hasSeveralLights(eMeasurementMode mode) const {
    return mode == MeasurementMode_DualScan || mode == MeasurementMode_DualSpot;
}

void MeasurementViewBase::chooseMode(eMeasurementMode mode) {
    if (mayChangeLights(mode))
        handleDeviceMeasurementMode(mode);
    else
        updateMeasurementModeUI(chart().measurementMode);
}

bool MeasurementViewBase::mayChangeLights(eMeasurementMode mode) {
    // What counts is whether the number of lights changes. From single scan to single spot both
    // sides are false and nothing is asked; from single scan to dual scan they differ, and a chart
    // with readings has to be cleared first.
    if (hasSeveralLights(mode) == hasSeveralLights(chart().measurementMode) || !chart().hasAtLeastOneMeasuredColor())
        return true;
    if (!mayClearReadings(tr("Warning: All measured data will be lost. Change measurement mode?")))
        return false;
    jumpToPageNumber(1);
    // Needed even after the jump, which returns without drawing if page 1 is shown already. The
    // cleared patches would otherwise stay on screen.
    onUpdateView();
    return true;
}

// Looks for one patch that neither fits the new lights nor gets a new reading. If a chart was read
// under M0 and the instrument offers M2, a patch at {2, 3} of this page is no obstacle when {2, 3}
// is among the places, but one at {2, 4} that isn't leads to the question. The places refer to the
// current page, and lights must hold at least one entry, as the question names the first.
bool MeasurementViewBase::mayAddReadings(const QList<eIlluminationMode>& lights,
                                         const std::set<MeasurementModel::Place>& places) {
    const bool isOfOtherStandard = chart().measurementCalibration != CalibrationStandard_YKGA;
    const auto fits = [&](const YKCT::Patch& patch) {
        const YKCT::IlluminationModeList its = patch.mConditionList();
        // A patch without readings fits whatever comes. On a chart of another standard no patch
        // with readings fits, whichever lights it has; otherwise one light in common is enough.
        return its.isEmpty() || (!isOfOtherStandard && std::ranges::any_of(lights, [&its](eIlluminationMode light) {
                   return its.contains(light);
               }));
    };
    const auto stays = [&](const YKCT::Patch& patch) {
        const YKCT::PatchLocation& place = patch.location();
        return place.page != _currentPage || !places.contains({place.row, place.column});
    };
    const QList<YKCT::Patch>& patches = model().getPatchesInMeasureOrder();
    const auto other =
        std::ranges::find_if(patches, [&](const YKCT::Patch& patch) { return !fits(patch) && stays(patch); });
    if (other == patches.end()) {
        // Nothing has to be cleared, but the grays may still have a say. Where no such model is
        // provided, there is nothing to ask.
        const auto* const grays = provided<OBCParametersModel>();
        return !grays || grays->mayDropGrays();
    }
    if (isOfOtherStandard)
        return mayClearReadings(tr("This chart was measured by another calibration standard so far. No profile can be "
                                   "made of both.\n\nClear all measured data and begin again?"));
    const auto nameOf = [](eIlluminationMode light) {
        return IlluminationModes::getIlluminationString(light, IllumStringFormat_Long);
    };
    // The found patch has at least one condition, because a patch with an empty list counts as
    // fitting. So first() has something to answer.
    return mayClearReadings(tr("This chart was measured under %1 so far, but this instrument measures under %2. No "
                               "profile can be made of both.\n\nClear all measured data and begin again?")
                                .arg(nameOf(other->mConditionList().first()), nameOf(lights.first())));
}

bool MeasurementViewBase::mayClearReadings(const QString& question) {
    // No is the default button, and any answer but Yes leaves the readings alone. After a Yes the
    // step loses its green mark and the change is announced; the grid isn't redrawn here, which is
    // left to the caller.
    if (MessageBox::question(window(), tr("Clear measured data"), question, QMessageBox::Yes | QMessageBox::No,
                             QMessageBox::No) != QMessageBox::Yes)
        return false;
    chart().clearMeasuredColor();
    emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, false);
    emit sgReadingsChanged();
    return true;
}

// --- The controls

void MeasurementViewBase::onUpdateView() {
    const eWorkflowType type = ActiveWorkflow::type;
    const bool isFull = !model().isWorkflowEZMode() && type != WorkflowType_PrinterProfileLinearization;
    const bool hasPaperPrinter = WorkFlow::getInstance()->hasPaperPrinter();
    ui->_paperPrinterWidget->setVisible(isFull && hasPaperPrinter);
    if (hasPaperPrinter) {
        onUpdatePrinterComboBox();
        onUpdatePaperComboBox();
    }
    selectText(ui->cbPrinterType, model().getPrinterType());
    selectText(ui->cbPaperType, model().getPaperType());

    onUpdateIlluminationMode();
    ui->measurementConditionWidget->enableCalibrationMismatchMsg(type == WorkflowType_PrinterProfileOptimization ||
                                                                 type == WorkflowType_PrinterQA);
    ui->measurementConditionWidget->setCalibrationState(chart());
    emit sgEnableWorkflowButton(WorkflowButton_Load, true);
    emit sgEnableWorkflowButton(WorkflowButton_Save, true);

    const QString& title = chart().getTitleString();
    ui->label_4->setVisible(isFull);
    ui->_measurementTitleLabel->setText(!isFull           ? tr("Measure test chart patches")
                                        : title.isEmpty() ? tr("Default Measurement")
                                                          : title);
    drawPatches();
}

void MeasurementViewBase::onUpdatePrinterComboBox() {
    // The name that is really shown is written back. With the names A and B and an empty
    // selection, the list falls back to A, and the model then holds A as well, so both agree.
    model().setPrinterSelection(
        showNames(ui->cbPrinter, ui->btnPrinterMinus, model().getPrinterNames(), model().getPrinterSelection()));
}

void MeasurementViewBase::onUpdatePaperComboBox() {
    model().setPaperSelection(
        showNames(ui->cbPaper, ui->btnPaperMinus, model().getPaperNames(), model().getPaperSelection()));
}

void MeasurementViewBase::onUpdateIllumination(eIlluminationMode condition) {
    chart().selectedMeasurementCondition = condition;
    onUpdateIlluminationMode();
}

void MeasurementViewBase::onUpdateIlluminationMode() {
    YKCT::IlluminationModeList choices;
    chart().getAvailableMeasurementConditions(choices);
    // In this workflow any available conditions are replaced by the custom one. An empty list
    // stays empty, which disables the panel below and shows a question mark.
    if (!choices.isEmpty() && ActiveWorkflow::type == WorkflowType_PrinterProfileOBC)
        choices = {IlluminationMode_Custom};
    ui->illuminationWidget->setMeasurementConditionChoices(choices);
    ui->illuminationWidget->setMeasurementConditionSelection(chart().selectedMeasurementCondition);
    const WorkFlow& workflow = *WorkFlow::getInstance();
    ui->illuminationWidget->setWarning(workflow._mismatchText, workflow._labelA + ':', workflow._conditionNameA,
                                       workflow._labelB + ':', workflow._conditionNameB);
    ui->measurementCondWidget->setEnabled(!choices.isEmpty());
    ui->lblMeasGeo->setText(choices.isEmpty() ? tr("?") : StringsFactory::getInstance()->measurementConditionString);
}

void MeasurementViewBase::showMessage(const QString& text) {
    ui->_messageLabel->setText(text);
    // Every plain message ends the state of a result and drops what was kept for _beforeDoubt.
    // That is why showResult sets its mark after calling this and not before.
    _showsResult = false;
    _beforeDoubt.reset();
}

void MeasurementViewBase::showResult(const QString& text) {
    showMessage(text);
    _showsResult = true;
}

QList<std::pair<eMeasurementMode, QAbstractButton*>> MeasurementViewBase::modeButtons() const {
    return {{MeasurementMode_SingleScan, ui->singleScan},
            {MeasurementMode_DualScan, ui->dualScan},
            {MeasurementMode_SingleSpot, ui->spotMode},
            {MeasurementMode_DualSpot, ui->dualSpotMode}};
}

void MeasurementViewBase::updateMeasurementModeUI(eMeasurementMode mode) {
    for (const auto& [its, button] : modeButtons())
        if (its == mode)
            button->setChecked(true);
}

void MeasurementViewBase::nameSingleModes(bool hasUVCutFilter) {
    ui->spotMode->setText(hasUVCutFilter ? tr("Spot (M2)") : tr("Spot (M0)"));
    ui->singleScan->setText(hasUVCutFilter ? tr("Single scan (M2)") : tr("Single scan (M0)"));
}

void MeasurementViewBase::showLowResolution(bool show) {
    ui->lblLowResolutionTestChart->setVisible(show);
    ui->lowResolutionTestChartCheckBox->setVisible(show);
}

void MeasurementViewBase::showBarcode(bool show) {
    ui->lblBarcode->setVisible(show);
    ui->barcodeCheckBox->setVisible(show);
}

void MeasurementViewBase::showAveraging(bool show) {
    ui->_averageMeasurementLineFrame->setVisible(show);
    ui->AveraginBtnWidget->setVisible(show);
    // The panel returns only if its header is open, so showing the section again doesn't unfold
    // what the user had folded.
    ui->averagingButtonWidget->setVisible(show && ui->averagingButton->isChecked());
}

// The basic workflow opens none.
void MeasurementViewBase::offerPatchViewer() {
    _hasPatchViewer = ActiveWorkflow::type != WorkflowType_PrinterProfileEasy;
    ui->_colorChartView->setToolTip(_hasPatchViewer ? tr("Double Click to view Patch Data") : QString());
    ui->_colorChartView->setWhatsThis(_hasPatchViewer ? QStringLiteral("patchviewer") : QString());
}

QString MeasurementViewBase::completedMessage() const {
    return _hasPatchViewer ? tr("Measurement completed successfully. Double Click to view Patch Data.")
                           : tr("Measurement completed successfully.");
}

// --- The grid

void MeasurementViewBase::drawPatches() {
    const int pages = chart().getPrintablePageCount();
    // Another chart may have fewer pages than the one before. With no pages at all this also gives
    // 1, so _currentPage never falls below 1.
    if (_currentPage > pages)
        _currentPage = 1;
    // A result speaks of readings. Once they are cleared, the message has to go, and each redraw
    // checks for that.
    if (_showsResult && !chart().hasAtLeastOneMeasuredColor())
        askForChart();
    constexpr int Tile = PatchGridScene::DefaultPatchHeight, Border = 200;
    _scene->clear();
    const QSize grid(chart().getNumberColumns() * Tile + Border,
                     (chart().numberRowsForPage(_currentPage) + 1) * Tile + Border);
    // Each side is raised to its minimum on its own. A grid 900 wide gives a scene of 1300 that
    // starts at (900 - 1300) / 2 = -200 and ends at 1100, so its middle is 450, the same as that
    // of the grid. A grid 1500 wide keeps its width and starts at 0.
    const QSize seen = grid.expandedTo({1300, 1200});
    _scene->setSceneRect(
        {QPoint((grid.width() - seen.width()) / 2, 0), seen}); // a small grid at the top, in the middle
    _scene->drawPatches(&model(), _currentPage);
    // Called directly as well, since the scene reports a new rectangle only when it differs from
    // the last one, and two pages of equal size wouldn't be fitted again.
    fitGrid();
    ui->_pageLabel->setText(pages > 0 ? tr("Page %1/%2").arg(_currentPage).arg(pages) : QString());
    if (pages > 0)
        _status->setPageNumberStatus(_currentPage, pages);
    else
        _status->setPageNumberStatus(-1);
    updatePageButtons();
}

void MeasurementViewBase::fitGrid() {
    ui->_colorChartView->fitInView(_scene->sceneRect(), Qt::KeepAspectRatio);
}

void MeasurementViewBase::onDrawPatchesAndUpdateUI() {
    drawPatches();
    if (_isDeviceOnline)
        _scene->selectFirstItem();
}

void MeasurementViewBase::updatePageButtons() {
    // These buttons are the user's way to turn pages, so they are off during a run.
    // jumpToPageNumber doesn't look at the flag, which lets selectItemToMeasure turn the page by
    // itself while measuring.
    ui->_pageForwardButton->setEnabled(!_isMeasuring && canIncreasePageNumber());
    ui->_pageBackButton->setEnabled(!_isMeasuring && _currentPage > 1);
}

bool MeasurementViewBase::canIncreasePageNumber() const {
    return _currentPage < chart().getPrintablePageCount();
}

void MeasurementViewBase::jumpToPageNumber(int page) {
    // A page out of range or the one already shown is ignored without a redraw. Callers that have
    // changed readings must draw themselves.
    if (page < 1 || page > chart().getPrintablePageCount() || page == _currentPage)
        return;
    _currentPage = page;
    onDrawPatchesAndUpdateUI();
}

void MeasurementViewBase::selectItemToMeasure() {
    // A place before the first one, so that a gap at {0, 0} is found as well.
    selectItemToMeasure({_currentPage, {-1, -1}});
}

void MeasurementViewBase::selectItemToMeasure(const MeasurementModel::PlaceOnPage& after) {
    const auto [page, place] = model().findGap(after).value_or(MeasurementModel::PlaceOnPage{_currentPage, {0, 0}});
    // The page has to be turned before the item is selected, because drawing clears the scene and
    // a selection with it. The model counts places from 0 and the scene from 1: a gap at {2, {4,
    // 0}} turns to page 2 and selects row 5, column 1. Without a gap the first patch of the
    // current page is framed.
    jumpToPageNumber(page);
    _scene->selectItem(place.first + 1, place.second + 1);
}

int MeasurementViewBase::currentRowNumber() const {
    // With 20 rows to a page, the third row of page 2 is 3 + 20 * 1 = 23.
    return _scene->rowSelectedIndex() + chart().getNumberRows() * (_currentPage - 1);
}

QString MeasurementViewBase::convertToLetter(int column) {
    constexpr int Letters = 26;
    // Column 27 gives 27 / 26 + 1 = 2 and 27 % 26 = 1, thus 2B. The first 26 columns carry no
    // number. The column must not be negative.
    return (column < Letters ? QString() : QString::number(column / Letters + 1)) + QChar('A' + column % Letters);
}

void MeasurementViewBase::updateViewAndSelectNextItem() {
    _scene->update();
    _scene->selectNextItem();
}

// --- The instrument

QString MeasurementViewBase::decodeError(int code) const {
    return DeviceErrors::decodeError(code);
}

void MeasurementViewBase::deviceBecomeOffline() {
    _isDeviceOnline = false;
    _status->deviceBecameOffline();
    _scene->unSelectItem();
    ui->stackedWidget->setCurrentWidget(model().isWorkflowEZMode() ? ui->connectionPage : ui->measurementPage);
    ui->deviceInfoWidget->setEnabled(false);
    // A run can't go on without its instrument: this drops an unfinished sheet, frees the page
    // buttons and announces the end, even if no run was going on.
    setMeasuring(false);
}

void MeasurementViewBase::deviceBecomeOnline(bool isReady) {
    QWidget* page = ui->measurementPage;
    // Only basic workflows leave the measurement page: an instrument that isn't ready leads to
    // calibration, a ready one to the instructions while workflowTypeSet holds. deviceBeginMeasure
    // clears that flag, so an instrument that comes back later goes straight to measuring.
    if (model().isWorkflowEZMode() && !isReady)
        page = ui->calibrationPage;
    else if (model().isWorkflowEZMode() && model().workflowTypeSet)
        page = ui->instructionsPage;
    ui->stackedWidget->setCurrentWidget(page);
    ui->deviceInfoWidget->setEnabled(true);
    if (const int pages = chart().getPrintablePageCount(); pages > 0)
        _status->setPageNumberStatus(_currentPage, pages);
}

void MeasurementViewBase::deviceBeginMeasure() {
    model().workflowTypeSet = false;
    ui->stackedWidget->setCurrentWidget(ui->measurementPage);
}

void MeasurementViewBase::deviceReceiveMeasurement() {
    model().uponMeasurementTaken();
    emit sgMeasurementTaken(true);
    // The caller stores the reading after this method returns. The zero timer puts the signal off
    // until control is back in the event loop, so that its receivers find the new values in place.
    QTimer::singleShot(0, this, &MeasurementViewBase::sgReadingsChanged);
}

// --- A run

void MeasurementViewBase::setMeasuring(bool isMeasuring) {
    // Set before the buttons are updated, as they are enabled by this flag.
    _isMeasuring = isMeasuring;
    if (!isMeasuring)
        _sheet.reset();
    updatePageButtons();
    emit sgMeasurementInProgress(isMeasuring);
}

void MeasurementViewBase::finalizeMeasurement() {
    // There must be an instrument at this point, since controller() may be null. A serial number
    // that isn't purely numeric is stored as 0.
    chart().setMeasurementDeviceSerialNumber(QString::fromStdString(controller()->getSerialNumber()).toInt());
    model().finalizeMeasurement();
    if (ActiveWorkflow::type == WorkflowType_PrinterProfileLinearization)
        emit sgEnableIterativeWorkflow(true);
    emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, model().isDoneMeasuringColors());
}

bool MeasurementViewBase::verifyMeasurementsForMismatch(eIlluminationMode condition) {
    showMessage(tr("Verifying data please wait..."));
    // Painted at once and not queued, so that the text is on screen before the check begins. It
    // stays there afterwards until the caller shows another message.
    ui->_messageLabel->repaint();
    if (whileWaiting([&] { return model().checkMeasurementsForMismatch(condition); }) != MeasurementOrder::Invalid)
        return true;
    Utilities::XSysBeepError();
    ChromaforgeDialog(tr("Some readings on your test chart are questionable and might prevent Chromaforge from "
                         "successfully creating a profile."),
                      tr("Check if your test chart is damaged, dusty, or shows printing defects. Inspect the "
                         "measurements for faulty readings caused by bad alignment between instrument and test chart. "
                         "Re-measure questionable patches."),
                      window(), QMessageBox::Ok)
        .exec();
    return false;
}

bool MeasurementViewBase::confirmsPage() {
    ChromaforgeDialog box(QMessageBox::Information, QCoreApplication::applicationName(),
                          tr("The test chart colors differ significantly from the measurements."), window(),
                          QMessageBox::NoButton, tr("Are you sure you are measuring the correct test chart page?"));
    box.addButton(tr("Cancel"), QMessageBox::RejectRole);
    const QPushButton* const accepting = box.addButton(tr("Continue"), QMessageBox::AcceptRole);
    box.exec();
    // Only a click on Continue accepts. Closing the box in another way gives a different button or
    // none, and so counts as a refusal.
    return box.clickedButton() == accepting;
}

void MeasurementViewBase::tellIfNoBrighteners() {
    // The model is asked about brighteners only in this workflow. The message informs and changes
    // nothing, so the run's readings are kept.
    if (ActiveWorkflow::type == WorkflowType_PrinterProfileOBC && !model().isOpticalBrightenerPresent())
        MessageBox::information(window(), tr("No optical brighteners detected"),
                                tr("OBC is not necessary for this paper."));
}

#include "moc_MeasurementViewBase.cpp"

/*
 * Runs the page on which a display or projector is measured: it draws the patches with their
 * readings, offers the adjustments that may come first, and guards the way into a run. A run goes
 * from the start button through beginMeasuring() to the full-screen pages, which report back to
 * onMeasurementsPrepared() and onMeasurementsDone(). Files come in through load(). The model holds
 * options and measurements, and the page reads them afresh when it draws. Two flags, _isMeasuring
 * and _isListening, keep the end of a run and the instrument's connections from being handled
 * twice.
 */
#include "display/measurement/DisplayMeasurementView.h"

#include "binding/DeviceControllerConstants.h"
#include "colour/RgbColorValue.h"
#include "display/measurement/DeviceDisplayMeasurementBase.h"
#include "display/measurement/DisplayMeasurementModel.h"
#include "display/measurement/DisplayUtility.h"
#include "display/measurement/FullScreenStackedWidget.h"
#include "display/measurement/LutsErrorView.h"
#include "display/measurement/Readings.h"
#include "display/measurement/ShownWhite.h"
#include "display/othermonitors/EizoUtil.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "foundation/DeviceSettings.h"
#include "foundation/MessageBox.h"
#include "foundation/WorkflowSettings.h"
#include "instruments/SondorDeviceController.h"
#include "records/CalibrationMatrix.h"
#include "records/DDCBlockedDisplays.h"
#include "records/DeviceProfileRecordManager.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/DisplayProfileUtil.h"
#include "records/DisplaySelector.h"
#include "records/SharedConstants.h"
#include "ui_DisplayMeasurementForm.h"
#include "widgets/ColorChart.h"
#include "widgets/ColorSample.h"
#include "widgets/PageFiles.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>
#include <QShowEvent>

#include <cmath>

namespace {

constexpr QRectF ChartArea(0, 0, 10000, 10000);

bool isProjector() {
    return isProjectorWorkflow(WorkflowModel::getWorkflowType());
}

eWorkflowStep ownStep() {
    return isProjector() ? WorkflowStep_ProjectorMeasurement : WorkflowStep_DisplayMeasurement;
}

bool isOwnStep(eWorkflowStep step) {
    return step == WorkflowStep_DisplayMeasurement || step == WorkflowStep_ProjectorMeasurement;
}

QString measurementsFolder() {
    return isProjector() ? WorkspaceUtilities::getProjectorMeasurementsPath()
                         : WorkspaceUtilities::getDisplayMeasurementsPath();
}

bool canAdjustAutomatically(const DisplayProfileOptionsInfo& options) {
    Customization* const edition = Customization::instance();
    const QString maker = edition->displayMfgId();
    // An edition without a maker id takes displays of any maker; otherwise the ids must match, in
    // upper or lower case. Without a controller, or for a blocked display, only the manual
    // adjustment or none is left.
    return !options._displayName.isEmpty() &&
           (maker.isEmpty() || maker.compare(options._displayManufacturerId, Qt::CaseInsensitive) == 0) &&
           !DDCBlockedDisplays::isDisplayBlocked(options._displayName) && edition->getDDCController();
}

// The monitors that an automatic adjustment calibrates in their own tables.
bool hasOwnTables(const DisplayProfileOptionsInfo& options) {
    return Customization::instance()->hasRGBPrimaries() || EizoUtil::isEizoDisplay(options._displayId);
}

// Both halves are sent to the screen as the display was sent the patch. So they look alike unless the display was off,
// whatever profile it has by now.
ColorSample* newSample(YKCT::Patch patch, const std::function<QColor(const YKCT::XYZColorValue&)>& mixture, int side,
                       QWidget* page) {
    // Without a mixture or a reading, shown stays an invalid QColor. The reading has to be used
    // before clearMeasurements() takes it away. Without an RGB target setColors() isn't called at
    // all.
    YKCT::MeasuredColorValue* measurement = nullptr;
    const bool isMeasured = mixture && patch.measuredColor(IlluminationMode_Emissive, measurement);
    const YKCT::XYZColorValue* const reading = isMeasured ? Readings::xyz(*measurement) : nullptr;
    const QColor shown = reading ? mixture(*reading) : QColor();
    patch.clearMeasurements(); // which samples take for those of a print
    auto* const sample = new ColorSample(patch, side, page);
    YKCT::ColorValue* target = nullptr;
    YKCT::RgbColorValue* drive = nullptr;
    if (patch.targetColor(YK_RGB, target) && target->toRgb(drive))
        sample->setColors(drive->screenColor(), shown);
    return sample;
}

} // namespace

DisplayMeasurementView::DisplayMeasurementView(DisplayMeasurementModel* model, FullScreenStackedWidget* pages)
    : ui(std::make_unique<Ui::DisplayMeasurementForm>())
    , _model(model)
    , _pages(pages)
    , _chart(new ColorChart(this)) {
    initPage();
    connect(_pages, &FullScreenStackedWidget::sgPrepared, this, &DisplayMeasurementView::onMeasurementsPrepared);
    connect(_pages, &FullScreenStackedWidget::sgMeasurementsDone, this, &DisplayMeasurementView::onMeasurementsDone);
}

DisplayMeasurementView::~DisplayMeasurementView() = default;

void DisplayMeasurementView::initPage() {
    ui->setupUi(this);
    _chart->setSceneRect(ChartArea);
    ui->_colorChartView->setRenderHint(QPainter::Antialiasing);
    ui->_colorChartView->setAlignment(Qt::AlignCenter);
    ui->_colorChartView->setScene(_chart);
    configureWidgets(ui->measurementStatusWidget, ui->deviceCalibrationPage, false);

    connect(ui->instrumentButton, &QPushButton::toggled, ui->measurementInstrumentWidget, &QWidget::setVisible);
    connect(ui->adjustmentButton, &QPushButton::toggled, ui->adjustmentWidget, &QWidget::setVisible);
    // clicked comes from the user, not from setChecked(). updateAdjustment() ends in
    // showAdjustment(), which sets these buttons itself, so a signal such as toggled would call it
    // again from within.
    for (const QAbstractButton* const choice : QList<QAbstractButton*>{
             ui->rbAutomatic, ui->rbManual, ui->rbNone, ui->chbBrightness, ui->chbContrast, ui->chbRgbGains})
        connect(choice, &QAbstractButton::clicked, this, &DisplayMeasurementView::updateAdjustment);

    using Options = DisplayProfileOptionsInfo;
    ui->cbCalibrationPreset->addItem(tr("Calibration 1"), Options::DisplayPreset_Calibration1);
    ui->cbCalibrationPreset->addItem(tr("Calibration 2"), Options::DisplayPreset_Calibration2);
    connect(ui->cbCalibrationPreset, qOverload<int>(&QComboBox::activated), this, [this] {
        _model->options().setCalibrationPreset(Options::eDisplayPreset(ui->cbCalibrationPreset->currentData().toInt()));
    });
    connect(ui->chbUniformity, &QCheckBox::clicked, this,
            [](bool on) { ChromaforgeSettings::getInstance()->setUniformityCalibration(on); });
    QMap<eUniformityGrid, QString> grids{{UniformityGrid_None, tr("None")}};
    Customization::instance()->uniformityGridChoices(grids);
    for (const eUniformityGrid grid : grids.keys())
        ui->cbUniformityGrid->addItem(grids[grid], int(grid));
}

QPushButton* DisplayMeasurementView::getCalibrationButton() {
    return ui->btnRecalibrate;
}

// --- Showing

void DisplayMeasurementView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Spontaneous events come from the window system, for instance when a minimized window is
    // restored. The page hasn't been left then, and its listeners are still in place.
    if (event->spontaneous())
        return;
    ui->lblDisplayMeasurementIcon->setPixmap(picture());
    showInstrumentRows();
    onUpdateView();
    registerDeviceListeners();
    registerFocusChange();
    fireEnableSaveButton();
}

void DisplayMeasurementView::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    if (event->spontaneous())
        return;
    unregisterDeviceListeners();
    unregisterFocusChange();
    emit sgEnableSaveButton(false);
}

void DisplayMeasurementView::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    resizeView();
}

void DisplayMeasurementView::onUpdateView() {
    // With measurements present the title stays, as it may be the name of the file they came from.
    if (!_model->isMeasured())
        ui->displayMeasurementTitleLabel->setText(DisplayMeasurementModel::defaultTitle());
    CalibrationMatrix matrix;
    matrix.setInternalKeyName(DisplaySelector::getInstance()->getSelectedCalibrationMatrixForCurrentDisplay());
    ui->selectedCalibrationMatrix->setText(matrix.getDisplayName());
    showAdjustment();
    drawPatches();
}

void DisplayMeasurementView::onSetPageTitle(const QString& title) {
    ui->displayMeasurementTitleLabel->setText(title);
}

void DisplayMeasurementView::fireEnableSaveButton() {
    emit sgEnableSaveButton(_model->isMeasured());
}

void DisplayMeasurementView::showInstrumentRows() {
    const int device = DeviceSettings::getInstance()->getDefaultMeasurementDevice();
    ui->acceleratedModeWidget->setVisible(device == MeasurementDevice_Sondor);
    ui->selectCalibrationMatrixWidget->setVisible(device == MeasurementDevice_Lucern3 && !isProjector() &&
                                                  !Customization::isNorvik());
    if (device != MeasurementDevice_Sondor || !spectrophotometer())
        return;
    // The options hold the choice and the box follows. If that changes the box, its stateChanged
    // signal passes the mode on to the instrument as well.
    const bool accelerated = _model->options().deviceReadAcceleratedMode();
    ui->chbAcceleratedMode->setChecked(accelerated);
    deviceModeChanged(spectrophotometer()->mode(), accelerated);
}

// In rows of equal length, as near to a square as can be. Other pages announce each move of a slider: what nobody sees
// can wait until the page is shown.
void DisplayMeasurementView::drawPatches() {
    if (!isVisible())
        return;
    _chart->clear();
    QList<YKCT::Patch> patches;
    _model->measurements().getAllTypeDisplayPatches(patches);
    const auto mixture = Readings::mixture(patches);
    // One more than the whole part of the root, so there is at least one column and no division by
    // zero. 24 patches give 4 + 1 = 5 columns and a side of 2000, 25 give 6 columns and a side of
    // 1666. There are never more rows than columns, so the patches fit the square.
    const int columns = int(std::sqrt(patches.size())) + 1;
    const int side = int(ChartArea.width()) / columns;
    for (int i = 0; i < patches.size(); ++i) {
        ColorSample* const sample = newSample(patches[i], mixture, side, this);
        // Integer division picks the row: with 5 columns and a side of 2000, patch 7 lies at x
        // 4000 and y 2000.
        sample->setPos(i % columns * side, i / columns * side);
        _chart->addItem(sample);
    }
    ui->btnStartMeasurement->setText(_model->isMeasured() ? tr("Remeasure") : tr("Start Measurement..."));
    resizeView();
}

void DisplayMeasurementView::resizeView() {
    // The view doesn't keep the chart fitted by itself, so this has to be called again whenever
    // the room for it may have changed.
    ui->_colorChartView->fitInView(ChartArea, Qt::KeepAspectRatio);
}

// --- What is adjusted first

void DisplayMeasurementView::showAdjustment() {
    DisplayProfileOptionsInfo& options = _model->options();
    const bool isOffered = !isProjector() && WorkflowSettings::getInstance()->performCalibration();
    for (QWidget* const part : QList<QWidget*>{ui->adjustmentButton, ui->line_2})
        part->setVisible(isOffered);
    ui->adjustmentWidget->setVisible(isOffered && ui->adjustmentButton->isChecked());
    const bool hasDisplay = isOffered && !options._displayName.isEmpty(); // else the choice waits for it
    const bool hasAutomatic = isOffered && canAdjustAutomatically(options);
    // The name is compared and replaced in one go, but only when there is a display, so an empty
    // name doesn't pass for a change. Coming back to the same display afterwards leaves the user's
    // choice alone.
    const bool isNew = hasDisplay && std::exchange(_adjustedDisplay, options._displayName) != options._displayName;
    ui->rbAutomatic->setVisible(hasAutomatic);
    // A new display starts with the automatic adjustment if it can have one, else with the manual.
    // Later the manual steps in only where the present choice isn't possible: if Automatic is
    // checked but hasAutomatic is false, the hidden button must not stay chosen.
    if (isNew && hasAutomatic)
        ui->rbAutomatic->setChecked(true);
    else if (hasDisplay && (isNew || !(ui->rbNone->isChecked() || (hasAutomatic && ui->rbAutomatic->isChecked()))))
        ui->rbManual->setChecked(true);
    Customization* const edition = Customization::instance();
    ui->calibrationPresetWidget->setVisible(ui->rbAutomatic->isChecked() && edition->showCalibrationPreset());
    // findData() gives -1 for a preset that isn't in the list; the first entry is shown then.
    ui->cbCalibrationPreset->setCurrentIndex(
        std::max(0, ui->cbCalibrationPreset->findData(options.getCalibrationPreset())));
    ui->chbUniformity->setVisible(ui->rbAutomatic->isChecked() && edition->showUniformityOption());
    ui->chbUniformity->setChecked(ChromaforgeSettings::getInstance()->getUniformityCalibration());
    ui->uniformityGridWidget->setVisible(ui->rbAutomatic->isChecked() && edition->showUniformityCorrection());
    const DisplayColorSpace* const space = options.colorSpace();
    const bool losesPrimaries =
        hasAutomatic && !ui->rbAutomatic->isChecked() && edition->hasRGBPrimaries() && space && !space->isNative();
    // checkUSBConnection() writes to this label too. Its message lasts until this line hides the
    // label or the text below replaces it.
    ui->lblInstructions->setVisible(losesPrimaries);
    if (losesPrimaries)
        ui->lblInstructions->setText(HTM_CENTER_TXT.arg(tr("Only an automatic adjustment brings about the chosen RGB "
                                                           "primaries.<br/>Otherwise the display keeps its own.")));

    // The boxes are set from the options, so they have to wait for this call. Without the manual
    // adjustment they are hidden but still set.
    options.initPreCalOptions();
    ui->chbBrightness->setChecked(options._preCalBrightness);
    ui->chbContrast->setChecked(options._preCalContrast);
    ui->chbRgbGains->setChecked(options._preCalRgbGains);
    for (QWidget* const choice : QList<QWidget*>{ui->chbBrightness, ui->chbContrast, ui->chbRgbGains})
        choice->setVisible(ui->rbManual->isChecked());
}

// The display's record keeps the choice for the next time.
void DisplayMeasurementView::updateAdjustment() {
    const QString& display = _model->options()._displayName;
    const std::pair<const char*, const QAbstractButton*> choices[] = {
        {"Brightness", ui->chbBrightness}, {"Contrast", ui->chbContrast}, {"RGBGains", ui->chbRgbGains}};
    // One click stores all three states, whichever button it came from, as the radio buttons are
    // connected here too. Without a display name there is no record to keep them in.
    for (const auto& [key, box] : choices) {
        if (!display.isEmpty())
            DeviceProfileRecordManager::getInstance()->updateDisplaySpecificSetting(QLatin1String(key),
                                                                                    box->isChecked(), display);
    }
    showAdjustment();
}

bool DisplayMeasurementView::isChosen(const QAbstractButton* adjustment) const {
    // Where no adjustment is offered, showAdjustment() hides adjustmentButton, but the radio
    // buttons keep their checks, and those must not count. isHidden() asks about that button
    // alone, so the answer doesn't change while the page itself is out of view.
    return !ui->adjustmentButton->isHidden() && adjustment->isChecked();
}

bool DisplayMeasurementView::checkUSBConnection() {
    Customization* const edition = Customization::instance();
    Customization::eConnectStatus status = Customization::ConnectStatus_NoDisplayFound;
    const bool isReady = whileWaiting([&] { return edition->isDisplayReady(status); });
    ui->lblInstructions->setText(isReady ? QString() : HTM_CENTER_TXT.arg(edition->connectionMessage(status)));
    ui->lblInstructions->setVisible(!isReady);
    // Showing or hiding the label changes the room for the chart. The layout would otherwise
    // settle only later, and resizeView() would fit the chart to the old size.
    ui->ColorGridPage->layout()->activate();
    resizeView();
    return isReady;
}

// --- Measuring

void DisplayMeasurementView::on_btnStartMeasurement_clicked() {
    // Checks and questions come before the run changes anything: the display, objections to its
    // settings, the advice, unsaved work and, for an automatic adjustment, the connection. The
    // page is still listening to the instrument at each of these returns.
    const DisplayProfileOptionsInfo& options = _model->options();
    if (options._displayName.isEmpty() || !DisplaySelector::getInstance()->find(options._displayId)) {
        MessageBox::warning(this, Customization::instance()->productName(),
                            options._displayName.isEmpty() ? tr("No display is selected.")
                                                           : tr("The display is no longer connected."));
        return;
    }
    const bool usesOwnTables = isChosen(ui->rbAutomatic) && hasOwnTables(options);
    if (const QString objection = DisplayUtility::objectionTo(options, usesOwnTables); !objection.isEmpty()) {
        MessageBox::warning(this, Customization::instance()->productName(), objection);
        return;
    }
    if (!DisplayProfileUtil::hasVideoLuts(options._displayId) &&
        MessageBox::information(this, Customization::instance()->productName(),
                                DisplayUtility::adviceWithoutCurves(usesOwnTables),
                                QMessageBox::Ok | QMessageBox::Cancel, QMessageBox::Ok) != QMessageBox::Ok)
        return;
    if (!mayLoseUnsavedWork() || (isChosen(ui->rbAutomatic) && !checkUSBConnection()))
        return;
    unregisterDeviceListeners();
    // Must be set before beginMeasuring() can fail. Without it onMeasurementsDone() does nothing,
    // so the former measurements wouldn't return and keepDisplaysAwake(false) would be left out.
    _isMeasuring = true;
    keepDisplaysAwake(true);
    if (beginMeasuring())
        return _pages->showPage();
    LutsErrorView(this, tr("The look-up tables of the display could not be reset.")).exec();
    onMeasurementsDone(false);
}

// Everything that the last run left behind goes, though it may come back.
bool DisplayMeasurementView::beginMeasuring() {
    DisplayProfileOptionsInfo& options = _model->options();
    // Has to come before anything below writes to the options or the measurements, as it copies
    // what putBackFormer() restores.
    _model->keepFormer();
    _pages->setLoss({});
    // A monitor that changes its settings with its profile may get its former ones back right now.
    if (EizoUtil::getInstance().isCalibrated(options._displayId))
        onMeasurementsPrepared();
    // The connection outlasts the run, and each run gets here. UniqueConnection keeps the slot
    // from being called once for every run made so far.
    connect(WorkFlow::getInstance(), &QObject::destroyed, this, &DisplayMeasurementView::onMeasurementsGivenUp,
            Qt::UniqueConnection);
    if (!DisplayUtility::startMeasurement(options))
        return false;
    // The old readings go only after startMeasurement() has succeeded. If it fails, none of the
    // options below has been reset either.
    _model->measurements().clearMeasurements();
    emit sgBegun();
    options.initDisplayProfileObject();
    options._ddcCalibrationDone = false;
    options._useLinearVideoLuts = false;
    // Emptied so that a calibration found here after the run can only stem from that run. The
    // model relies on this when it decides which setting the readings hold for.
    options._monitorCalibration.clear();
    options._measuredFor.reset();
    options._clipTestResult = false;
    ShownWhite::begin(options);
    options._currentLuminance = -1;
    options._nativeLuminance = -1;
    options._performDDC = isChosen(ui->rbAutomatic);
    options._performPreCal = isChosen(ui->rbManual);
    // The list keeps its entry while another adjustment is chosen, so the grid counts only
    // together with the automatic one.
    options._uniformityCorrection =
        options._performDDC ? eUniformityGrid(ui->cbUniformityGrid->currentData().toInt()) : UniformityGrid_None;
    return true;
}

void DisplayMeasurementView::onMeasurementsPrepared() {
    // Reached by the signal or directly from beginMeasuring(). dropFormer() is true only once, and
    // only if the former measurement was complete, so a run with nothing to lose announces no
    // loss.
    if (_model->dropFormer())
        _pages->setLoss(tr("This page has already given up the former measurement. Saved files stay."));
}

void DisplayMeasurementView::onMeasurementsDone(bool success) {
    // Clears the flag while asking for it: a second report for the same run, or one without a run,
    // does nothing.
    if (!std::exchange(_isMeasuring, false))
        return;
    keepDisplaysAwake(false);
    // On success putBackFormer() isn't even called. After a failure it decides: if the former
    // measurement is back, the step's colour and the title still fit and stay as they are; if not,
    // the step loses its green and the title goes back to the default.
    if (success || !_model->putBackFormer()) {
        emit sgWorkflowStepSetGreen(ownStep(), success && _model->isMeasured());
        if (success)
            _model->announceMeasured();
        ui->displayMeasurementTitleLabel->setText(DisplayMeasurementModel::defaultTitle());
    }
    drawPatches();
    fireEnableSaveButton();
    // A page out of view takes up its listeners in showEvent() instead.
    if (!isVisible())
        return;
    registerDeviceListeners();
    restartWorkflowOnGotFocus();
}

void DisplayMeasurementView::onMeasurementsGivenUp() {
    DisplayUtility::leaveWorkflow();
}

// --- The instrument

void DisplayMeasurementView::registerDeviceListeners() {
    // The panel is tested first: without one, _isListening stays false and a later call can still
    // connect. A second call while listening stops here, which keeps signals from arriving twice.
    if (!panel() || std::exchange(_isListening, true))
        return;
    ui->colorGridStackWidget->setCurrentWidget(ui->deviceCalibrationPage);
    BaseDisplayMeasurementView::registerDeviceListeners();
    connect(panel(), &DeviceDisplayMeasurementBase::sgDeviceOnline, this, &DisplayMeasurementView::onDeviceOnline);
    connect(panel(), &DeviceDisplayMeasurementBase::sgDeviceCalibrationChanged, this,
            &DisplayMeasurementView::onDeviceCalibrationChanged);
    // Comes after the connections, so that a report made during this call already reaches the
    // page.
    panel()->registerListeners();
}

void DisplayMeasurementView::unregisterDeviceListeners() {
    // Here the flag is cleared first, even when there is no panel, so that registering can start
    // afresh later.
    if (!std::exchange(_isListening, false) || !panel())
        return;
    // Cuts every connection from the panel to this page at once, whichever function made it.
    panel()->disconnect(this);
    panel()->unRegisterListeners();
}

void DisplayMeasurementView::onDeviceOnline(bool) {
    showInstrumentRows();
}

void DisplayMeasurementView::onDeviceModeChanged(const QString& mode) {
    deviceModeChanged(mode.toStdString(), ui->chbAcceleratedMode->isChecked());
}

void DisplayMeasurementView::onDeviceCalibrationChanged(bool calibrated) {
    ui->colorGridStackWidget->setCurrentWidget(calibrated ? ui->ColorGridPage : ui->deviceCalibrationPage);
    resizeView();
}

void DisplayMeasurementView::on_chbAcceleratedMode_stateChanged(int) {
    // stateChanged also comes from setChecked(), so this runs when showInstrumentRows() alters the
    // box. With another kind of instrument, or none, the cast gives null and the options keep
    // their former mode.
    auto* const controller = dynamic_cast<CorvaneDevice::SondorGen2DeviceController*>(spectrophotometer());
    if (!controller)
        return;
    const bool accelerated = ui->chbAcceleratedMode->isChecked();
    controller->setAcceleratedMeasurementMode(accelerated);
    _model->options().setDeviceReadAcceleratedMode(accelerated);
}

void DisplayMeasurementView::on_btnRecalibrate_clicked() {
    panel()->reCalibrate();
    ui->colorGridStackWidget->setCurrentWidget(ui->deviceCalibrationPage);
}

// --- Files

bool DisplayMeasurementView::load(bool (DisplayMeasurementModel::*read)(const QString&), const QString& path,
                                  const QString& failure) {
    // Measurement files and profiles share these steps; read is the model's method for the kind at
    // hand. The question has to come before the reading, because the model reads straight into the
    // options and measurements in use.
    if (!mayLoseUnsavedWork())
        return false;
    const bool isLoaded = whileWaiting([&] { return (_model->*read)(path); });
    if (!isLoaded) {
        MessageBox::warning(this, Customization::instance()->productName(), failure);
        return false;
    }
    afterMeasurementLoaded(QFileInfo(path).completeBaseName());
    emit sgStoredIn(path);
    return true;
}

void DisplayMeasurementView::afterMeasurementLoaded(const QString& title) {
    _model->options()._ddcCalibrationDone = false; // whatever the monitor holds, these weren't measured with it
    ui->displayMeasurementTitleLabel->setText(title);
    drawPatches();
    emit sgWorkflowStepSetGreen(ownStep(), _model->isMeasured());
    fireEnableSaveButton();
}

void DisplayMeasurementView::onDisplayMeasurementsDropped(const QString& path) {
    if (!load(&DisplayMeasurementModel::loadMeasurements, path, tr("Cannot load display settings file.")))
        return;
    // The offer to copy comes after loading, so a file that can't be read doesn't get among the
    // assets this way.
    QString folder = measurementsFolder();
    if (WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

bool DisplayMeasurementView::onIccProfileDropped(const QString& path) {
    // A profile that doesn't suit the workflow ends here, before anybody is asked about unsaved
    // work.
    return RefraxSDKWrapper::getInstance()->isProfileValid(path, WorkflowModel::getColorSpace(),
                                                           WorkflowModel::getWorkflowType()) &&
           load(&DisplayMeasurementModel::loadMeasurementsFromProfile, path, tr("Cannot load profile"));
}

void DisplayMeasurementView::onDisplayPatchSetDropped(const QString&) {
    drawPatches();
    emit sgWorkflowStepSetGreen(ownStep(), _model->isMeasured()); // the patches may have been refused
    if (isVisible())
        fireEnableSaveButton();
}

void DisplayMeasurementView::onLoadInDisplayMeasurementPage(const QString& path) {
    // Lower case lets a suffix such as ICC through as well. Files of other kinds are ignored
    // without a message.
    const QString suffix = QFileInfo(path).suffix().toLower();
    if (suffix == QLatin1String("dmxf") || suffix == QLatin1String("pmxf"))
        onDisplayMeasurementsDropped(path);
    else if (suffix == QLatin1String("icc") || suffix == QLatin1String("icm"))
        onIccProfileDropped(path);
}

void DisplayMeasurementView::onImportButtonPressed(eWorkflowStep step) {
    if (!isOwnStep(step))
        return;
    const QString path = isProjector()
                             ? PageFiles::askToOpen(this, tr("Select projector measurements"), measurementsFolder(),
                                                    tr("Projector measurements (*.pmxf)"))
                             : PageFiles::askToOpen(this, tr("Select display measurements"), measurementsFolder(),
                                                    tr("Display measurements (*.dmxf)"));
    if (!path.isEmpty())
        onDisplayMeasurementsDropped(path);
}

void DisplayMeasurementView::onSaveButtonPressed(eWorkflowStep step) {
    if (!isOwnStep(step))
        return;
    const QString path = PageFiles::askToSave(
        this, tr("Save file"), measurementsFolder(), ui->displayMeasurementTitleLabel->text(),
        isProjector() ? tr("Projector measurements (*.pmxf)") : tr("Display measurements (*.dmxf)"));
    if (path.isEmpty())
        return;
    if (!whileWaiting([&] { return _model->saveMeasurementsToFile(path); })) {
        MessageBox::warning(this, Customization::instance()->productName(), tr("Unable to save display measurements."));
        return;
    }
    // From here on the measurement bears the file's name, and the next save proposes it, since the
    // dialog takes its suggestion from this label.
    ui->displayMeasurementTitleLabel->setText(QFileInfo(path).completeBaseName());
    emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
    emit sgStoredIn(path);
    emit sgWorkflowStepSetGreen(ownStep(), true);
}

#include "moc_DisplayMeasurementView.cpp"

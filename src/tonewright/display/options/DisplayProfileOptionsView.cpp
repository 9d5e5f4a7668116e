/*
 * Fills a settings page from its model and carries the user's changes back, so that the model
 * holds the targets and the widgets merely show them. A change goes through changeDisplay or
 * changeProfile, whose outcome note turns into dropped measurements or workflow steps that lose
 * their green mark. onUpdateView redraws the page from the model and is the common end of changes
 * to workflow, display and files. Showing the page applies the preset and then notes the targets;
 * hiding it stores the primaries and remembers the targets. While a target is being measured,
 * _measuring keeps refreshes away from its controls.
 */
#include "display/options/DisplayProfileOptionsView.h"

#include "display/measurement/DeviceDisplayMeasurementBase.h"
#include "display/options/DisplayProfileOptionsModel.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "ui_DisplayProfileOptionsForm.h"
#include "vocabulary/MainFrameEnums.h"
#include "widgets/FileLists.h"
#include "widgets/PageFiles.h"
#include "widgets/Pictures.h"
#include "widgets/QxtConfirmationMessage.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>
#include <QDropEvent>
#include <QMimeData>
#include <QTimer>

#include <algorithm>

namespace {

// The lists show measurement names without this suffix; takeSaved puts it back to get the file
// name.
const QLatin1String measurementSuffix(".cxf");

QString productName() {
    return Customization::instance()->productName();
}

bool isOwnStep(eWorkflowStep step) {
    return step == WorkflowStep_DisplayProfileOptions || step == WorkflowStep_ProjectorProfileOptions;
}

// Both basic workflows have a fixed title and no icon, and the save and import handlers turn them
// away.
bool isBasic(eWorkflowType type) {
    return type == WorkflowType_DisplayProfileEasy || type == WorkflowType_ProjectorProfileEasy;
}

} // namespace

// --- Life

DisplayProfileOptionsView::DisplayProfileOptionsView(DisplayProfileOptionsModel* model, QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::DisplayProfileOptionsForm>())
    , _model(model)
    , _title(tr("Default Display Settings")) {
    // The widgets exist from here on. initPage fills them before registerListeners connects the
    // model, so its signals can't reach a half-built page.
    ui->setupUi(this);
    setObjectName(QStringLiteral("_displayProfileOptionsView"));
    setAcceptDrops(true);
    initPage();
    initRequests();
    registerListeners();
}

DisplayProfileOptionsView::~DisplayProfileOptionsView() = default;

void DisplayProfileOptionsView::initPage() {
    const auto setUp = [](RowanStyleSliderWidget* slider, float lowest, float highest, int decimals) {
        slider->setLowerLimit(lowest);
        slider->setUpperLimit(highest);
        slider->setNumDecimal(decimals);
    };
    setUp(ui->colorTempSliderTss, 5000, 9300, 0);
    setUp(ui->xTss, 0, 1, 3);
    setUp(ui->yTss, 0, 1, 3);
    setUp(ui->uTss, 0, 0.6F, 3);
    setUp(ui->vTss, 0, 0.6F, 3);
    // The upper limit depends on the edition and is read again in each onUpdateView; the lower one
    // is fixed.
    setUp(ui->luminanceSliderTss, DisplayProfileOptionsInfo::MINIMUM_LUMINANCE,
          float(Customization::instance()->maximumLuminance()), 0);
    setUp(ui->contrastRatioTss, DisplayProfileOptionsInfo::MINIMUM_CONTRAST_RATIO, 1000, 0);
    setUp(ui->gammaTss, DisplayProfileOptionsInfo::MINIMUM_GAMMA, DisplayProfileOptionsInfo::MAXIMUM_GAMMA, 2);
    ui->luminanceSliderTss->setData(float(_model->getLuminanceCd()));
    ui->contrastRatioTss->setData(200);

    populateWhitePointComboBox(WorkflowModel::getWorkflowType());
    populateLuminanceComboBox();
    populateContrastRatioComboBox();
    populateGammaComboBox();
    populateAmbientFilenames();

    ui->lblDisplayProfileOptionsIcon->setPixmap(
        Pictures::load(Customization::instance()->resourceWorkflowPath() + "Display-Profiling-Opt-75x75.png"));
    // These stay hidden until something calls for them. The preset row, for one, returns in
    // populatePresetCombobox once there is a preset to list.
    for (QWidget* widget : std::initializer_list<QWidget*>{
             ui->whitePointStackedWidget, ui->luminanceStackedWidget, ui->deviceStatusForLuminance,
             ui->deviceStatusForWhitePoint, ui->luminanceWarningWidget, ui->warmupMessageWidget, ui->presetWidget})
        widget->hide();
}

void DisplayProfileOptionsView::registerListeners() {
    using Model = DisplayProfileOptionsModel;
    using View = DisplayProfileOptionsView;
    connect(_model, &Model::sgWorkflowChanged, this, &View::onWorkflowChanged);
    connect(_model, &Model::sgUpdateView, this, &View::onUpdateView);
    connect(_model, &Model::sgUpdateWhitePoints, this, &View::populateWhitePointComboBox);
    connect(_model, &Model::sgUpdateAmbientFilenames, this, &View::populateAmbientFilenames);
    connect(_model, &Model::sgWhitePointMeasured, this, &View::onDrawXyPlot);
    connect(_model, &Model::sgLuminanceMeasured, this, &View::onDrawXyPlot);
    connect(_model, &Model::sgUpdateLuminanceComboBox, this, &View::populateLuminanceComboBox);
    connect(ui->chromaticityWidget, &ChromaticityWidget::sgShoeSoleViewChanged, this, &View::onShoeSoleViewChanged);
    keepFileListsFilled(*this, [this] { fillFileLists(); });
    ui->multiDisplayWidget->waitsForDisplay = [this] { return _model->hasMeasuredColor(); };
}

// --- The page as a whole

void DisplayProfileOptionsView::onUpdateView() {
    // A choice of display that the model turned down is undone here, as the widget goes back to
    // the current one.
    ui->multiDisplayWidget->showCurrentDisplay();
    ui->luminanceSliderTss->setUpperLimit(float(Customization::instance()->maximumLuminance()));
    updateSections();
    showMeasurement();
    // The section of a target being measured is left alone, because redrawing it from the model
    // would replace the controls the user is measuring with. The other sections are still brought
    // up to date.
    if (_measuring != Target::WhitePoint)
        showWhitePoint();
    if (_measuring != Target::Luminance)
        showLuminance();
    // This writes to the model in the middle of a redraw, and has to come before showContrast for
    // the native ratio to be what is shown.
    if (WorkflowModel::getWorkflowType() == WorkflowType_DisplayProfileEasy) // it has no other, whatever was loaded
        _model->setNativeContrastRatio();
    showContrast();
    showGamma();
    ui->primariesWidget->updateView(_model->getRGBPrimaries());
    showGamut();
    ui->chkFlare->setChecked(_model->isGlarestopEnabled());
    ui->chkRoomsense->setChecked(_model->isAmbientLightControlEnabled());
    emit sgEnableWorkflowButton(WorkflowButton_Load, true);
    emit sgEnableWorkflowButton(WorkflowButton_Save, true);
}

// A section needs the consent of the edition and, for some, of the workflow too: the glare setting
// appears only for a display, outside the basic workflow, in an edition that has it.
void DisplayProfileOptionsView::updateSections() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    Customization* const edition = Customization::instance();
    const bool isDisplay = !isProjectorWorkflow(type);

    // _title isn't overwritten by the fixed texts, so a name given earlier is back as soon as a
    // workflow that isn't basic is shown.
    QString title = _title;
    if (isBasic(type))
        title = isDisplay ? tr("Choose your display's target white point and luminance")
                          : tr("Choose your projector's target white point");
    ui->displayProfileOptionsTitleLabel->setText(title);
    ui->lblDisplayProfileOptionsIcon->setVisible(!isBasic(type));
    ui->primariesWidget->setVisible(isDisplay && edition->hasRGBPrimaries());
    ui->whitePointWidget->setVisible(edition->showWhitepointWidget());
    ui->luminanceControlsWidget->setVisible(edition->showLuminanceWidget());
    ui->gammaWidget->setVisible(edition->showGammaWidget());
    ui->contrastRatioWidget->setVisible(edition->showContrastRatioWidget());
    ui->glarestopWidget->setVisible(isDisplay && !isBasic(type) && edition->showGlarestopWidget());
    ui->ambientLightControlWidget->setVisible(isDisplay && edition->showAmbientLightWidget());
    ui->chromaticityWidget->showColorSpaceChoice(edition->showChromaticityChoice());
}

// Pages of the stacked widgets are listed one by one, so a page added later must be added here as
// well. Gamma, primaries and presets aren't in the list and keep whatever state they have.
void DisplayProfileOptionsView::disableControls(bool disable) {
    for (QWidget* widget : std::initializer_list<QWidget*>{
             ui->multiDisplayWidget, ui->whitePointComboBox, ui->colorTempPage, ui->xyPage, ui->uvPrimePage,
             ui->measureWhitePage, ui->fromMeasurementPage, ui->luminanceComboBox, ui->manualLumPage,
             ui->fromMeasurementLumPage, ui->measureLumPage, ui->contrastRatioWidget, ui->lblFlare, ui->chkFlare,
             ui->lblRoomsense, ui->chkRoomsense})
        widget->setDisabled(disable);
}

// Ends every change made through apply. The model has already carried out or refused the change by
// then, since its outcome is the argument; what is left is to tell the other steps.
bool DisplayProfileOptionsView::note(const char* name, DisplayProfileOptionsModel::Outcome outcome) {
    using Outcome = DisplayProfileOptionsModel::Outcome;
    Logger::display().message(QStringLiteral("DisplayProfileOptionsView::%1 ====").arg(QLatin1String(name)));
    // Outdated readings take the profile with them, so the reset clears both steps. An outdated
    // profile leaves the measurements, and their step stays green.
    if (outcome == Outcome::ReadingsOutdated)
        resetDisplayMeasurementInfo();
    else if (outcome == Outcome::ProfileOutdated)
        emit sgWorkflowStepSetGreen(WorkflowStep_IccDisplayProfile, false);
    // Callers take false to mean that the targets are as they were.
    return outcome != Outcome::Refused;
}

void DisplayProfileOptionsView::resetDisplayMeasurementInfo() {
    // The model is reset before the signals go out, so that a receiver that asks it finds the
    // measurements already dropped.
    _model->resetDisplayMeasurementInfo();
    emit sgWorkflowStepSetGreen(WorkflowStep_DisplayMeasurement, false);
    emit sgWorkflowStepSetGreen(WorkflowStep_IccDisplayProfile, false);
}

void DisplayProfileOptionsView::onWorkflowChanged(eWorkflowType type) {
    // Measuring has to end first, as onUpdateView would otherwise skip the section of the target
    // still being measured.
    endMeasuring();
    // Only allows the preset to be applied again; that happens when the page is next shown, not
    // here.
    _presetApplied = false;
    populateMeasureModesCb();
    populateWhitePointComboBox(type);
    populateLuminanceComboBox();
    onUpdateView();
    resetDisplayMeasurementInfo();
}

void DisplayProfileOptionsView::onSetDisplaySettingsTitleString(const QString& title) {
    _title = title;
    // updateSections decides whether the title is seen: a basic workflow keeps its fixed text.
    updateSections();
}

void DisplayProfileOptionsView::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    ui->chromaticityWidget->forceResize();
}

void DisplayProfileOptionsView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Spontaneous events come from the window system, for instance when a minimized window is
    // restored. The user hasn't left the page then, so nothing is applied or noted again.
    if (event->spontaneous())
        return;
    populateMeasureModesCb();
    // The preset comes before onUpdateView, which then shows its targets, and before noteTargets,
    // which so finds them already in place.
    applyPreset();
    onUpdateView();
    _model->noteTargets();
    ui->chromaticityWidget->forceResize();
    // The flag is tested and set in one step. The first showing finds false and starts the timer;
    // a second one within the 350 ms finds true and starts none, so the notice appears once.
    if (_model->hasMeasuredColor() && !std::exchange(_isNoticeDue, true)) // an opened workflow shows the page twice
        QTimer::singleShot(350, this, &DisplayProfileOptionsView::showMeasuredDataNotice);
}

void DisplayProfileOptionsView::showMeasuredDataNotice() {
    // Cleared even if the page has been hidden meanwhile, or later showings would never give the
    // notice again.
    _isNoticeDue = false;
    if (!isVisible())
        return;
    QxtConfirmationMessage notice(
        tr("You currently have measured data."),
        tr("Any changes made to the display settings will result in invalidating the measurements."), window(),
        QMessageBox::Ok);
    notice.exec();
}

void DisplayProfileOptionsView::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    if (event->spontaneous())
        return;
    // The pointer is a QPointer and turns null when the guiding widget is deleted, so this also
    // holds after a measurement has gone.
    if (_measurement)
        _measurement->unRegisterListeners();
    // The primaries are stored first, so that remembering the targets comes after the last change
    // to them.
    storePrimaries();
    _model->rememberTargets();
}

// --- Display and presets

void DisplayProfileOptionsView::on_multiDisplayWidget_displaySelected(DisplayInfo display) {
    // A refused choice changes nothing in the model; redrawing the page puts the selector back.
    if (!_model->mayChoose(display))
        return onUpdateView();
    // On false the measurements stay. Only a display that was really taken costs them, and this
    // path drops them itself instead of going through changeDisplay.
    if (!_model->setDisplaySelected(display))
        return;
    resetDisplayMeasurementInfo();
    onUpdateView();
}

void DisplayProfileOptionsView::populatePresetCombobox() {
    // Clearing and refilling would otherwise announce selections that nobody made.
    const QSignalBlocker blocker(ui->presetCombobox);
    ui->presetCombobox->clear();
    // Elsewhere the list stays empty and its index is -1, which applyPreset and followPreset both
    // read as having no preset.
    if (WorkflowModel::getWorkflowType() == WorkflowType_DisplayProfileEasy && Customization::isNorvik()) {
        const QDir folder(WorkspaceUtilities::getDisplayProfileOptionsPath());
        // completeBaseName cuts only the last suffix: "Room.2.dpxf" is listed as "Room.2", and
        // adding ".dpxf" in on_presetCombobox_activated gives the same file again.
        for (const QFileInfo& file : folder.entryInfoList({QStringLiteral("*.dpxf")}, QDir::Files))
            ui->presetCombobox->addItem(file.completeBaseName());
    }
    ui->presetWidget->setVisible(ui->presetCombobox->count() > 0);

    WorkflowSettings* const settings = WorkflowSettings::getInstance();
    // The setting has to follow a renamed file before the lookup below, which would search for the
    // old name and select nothing.
    if (_preset.look() == RememberedFile::State::Renamed)
        settings->setSelectedPreset(QFileInfo(_preset.path()).completeBaseName());
    ui->presetCombobox->setCurrentIndex(ui->presetCombobox->findText(settings->getSelectedPreset()));
}

// The monitor maker's basic workflow begins with the set of targets that was chosen last. Whoever comes back to the
// page finds what they left there.
void DisplayProfileOptionsView::applyPreset() {
    // The flag is set even when the list is empty, so a preset that turns up later in the same
    // workflow isn't applied by itself.
    if (!std::exchange(_presetApplied, true) && ui->presetCombobox->currentIndex() >= 0)
        on_presetCombobox_activated(ui->presetCombobox->currentIndex());
}

void DisplayProfileOptionsView::on_presetCombobox_activated(int index) {
    const QString name = ui->presetCombobox->itemText(index);
    const QString path = WorkspaceUtilities::getDisplayProfileOptionsPath() + name + ".dpxf";
    // Loading can fail or be declined. The setting and the snapshot change only on success, and
    // the refill below then puts the list back to the preset that still holds.
    if (onDisplayProfileOptionsDropped(path)) {
        WorkflowSettings::getInstance()->setSelectedPreset(name);
        _preset = RememberedFile(path);
        _presetTargets = presetTargets();
    }
    populatePresetCombobox();
}

void DisplayProfileOptionsView::followPreset() {
    // fillFileLists refills the list before calling this, so the index already accounts for files
    // that were renamed or removed.
    const bool isChosen = _presetApplied && ui->presetCombobox->currentIndex() >= 0; // other workflows have none
    if (!isChosen || _model->hasMeasuredColor() || _preset.look() != RememberedFile::State::Changed)
        return;
    // Renewed before anything is loaded, so that the change just seen counts as known whatever
    // comes of it.
    _preset = RememberedFile(QString(_preset.path())); // one of no use is told of once
    // The snapshot dates from when the preset was loaded. A difference means the user has moved a
    // target since, and reloading would undo that.
    if (presetTargets() != _presetTargets)
        return;
    _model->rememberTargets(); // what the user has chosen, which the new ones aren't
    on_presetCombobox_activated(ui->presetCombobox->currentIndex());
    _model->noteTargets();
}

// A flat list of numbers that followPreset compares exactly, so both sides must be built here in
// the same order. The contrast ratio is left out: the workflow with presets always has the native
// one.
QList<double> DisplayProfileOptionsView::presetTargets() const {
    QList<double> targets = _model->getWhitePointYxy();
    // Native luminance is entered as 0 whatever figure the model holds, so a change of that figure
    // alone doesn't count as the user's. A chosen 120 is entered as 120.
    targets << (_model->isLuminanceNative() ? 0 : _model->getLuminanceCd()) << _model->getGammaType()
            << _model->getGammaValue() << ui->primariesWidget->rgbColorSpace();
    for (const auto& [x, y] : _model->getGamutCorners())
        targets << x << y;
    return targets;
}

void DisplayProfileOptionsView::on_chkWarmupMessage_clicked(bool checked) {
    ui->warmupMessageWidget->setVisible(!checked);
    ChromaforgeSettings::getInstance()->setValue(QStringLiteral("HideWarmupMessage"), checked);
}

// --- Saved measurements, of either quantity

void DisplayProfileOptionsView::fillFileLists() {
    // The model looks at the files first, because the lists below are filled from what it knows.
    _model->lookAtFiles();
    populatePresetCombobox();
    populateAmbientFilenames();
    ui->cbProfileContrastRatio->clear(); // filled once it is needed
    // During a measurement only the lists of names are renewed; following the preset or redrawing
    // could change targets under the user's hands.
    if (_measuring != Target::None)
        return;
    // Comes before the combo boxes are filled and the page is drawn, so that they show the targets
    // of a reloaded preset.
    followPreset();
    populateWhitePointComboBox(WorkflowModel::getWorkflowType());
    populateLuminanceComboBox();
    onUpdateView();
}

// The one that the list shows. Where it can't be read the former one stays, or the first that can be takes its place.
bool DisplayProfileOptionsView::takeSaved(const QComboBox& lights, bool hasOther,
                                          const std::function<bool(const QString& file)>& take) {
    const auto canTake = [&take](const QString& name) { return take(name + measurementSuffix); };
    const QString chosen = lights.currentText();
    // With nothing listed the answer is false and no warning appears, as there was no file to
    // fail.
    if (chosen.isEmpty() || canTake(chosen))
        return !chosen.isEmpty();
    MessageBox::warning(this, productName(), tr("Could not read the saved measurement: %1").arg(chosen));
    // With a former measurement to fall back on, none is tried and the answer is false. Otherwise
    // the names are tried in order up to the first that take accepts, which has then been taken.
    return !hasOther && std::ranges::any_of(_model->getAmbientMeasurementNames(), canTake);
}

void DisplayProfileOptionsView::populateAmbientFilenames() {
    const QStringList names = _model->getAmbientMeasurementNames();
    const auto fill = [&names](QComboBox* combo, const QString& selected) {
        combo->clear();
        combo->addItems(names);
        // A name that is no longer there gives -1, which becomes 0, the first entry. In an empty
        // list nothing gets selected, and takeSaved sees an empty text.
        combo->setCurrentIndex(std::max(0, combo->findText(selected)));
    };
    fill(ui->cbWhitePointMeasurements, _model->getIlluminantFileSelected());
    fill(ui->cbLuminanceMeasurements, _model->getLuminanceFileSelected());
}

// --- Files of options

void DisplayProfileOptionsView::onSaveButtonPressed(eWorkflowStep step) {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    if (!isOwnStep(step) || isBasic(type))
        return;
    const bool isProjector = isProjectorWorkflow(type);
    const QString path = PageFiles::askToSave(this, tr("Save file"),
                                              isProjector ? WorkspaceUtilities::getProjectorProfileOptionsPath()
                                                          : WorkspaceUtilities::getDisplayProfileOptionsPath(),
                                              ui->displayProfileOptionsTitleLabel->text(),
                                              isProjector ? tr("Projector settings files (*%1)").arg(".ppxf")
                                                          : tr("Display settings files (*%1)").arg(".dpxf"));
    // An empty path means that the user cancelled.
    if (path.isEmpty())
        return;
    if (!whileWaiting([&] { return _model->saveProfileOptionsToFile(path); })) {
        MessageBox::information(this, tr("Error"), tr("Unable to save display settings."));
        return;
    }
    // Saving "Studio.dpxf" makes "Studio" the title, on the page and in the model. A failed save
    // has returned above and leaves both titles alone.
    onSetDisplaySettingsTitleString(QFileInfo(path).completeBaseName());
    _model->setTitle(_title);
    emit sgRebuildAssetView(type);
}

void DisplayProfileOptionsView::onImportButtonPressed(eWorkflowStep step) {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    if (!isOwnStep(step) || isBasic(type))
        return;
    const QString path = isProjectorWorkflow(type)
                             ? PageFiles::askToOpen(this, tr("Select projector settings"),
                                                    WorkspaceUtilities::getProjectorProfileOptionsPath(),
                                                    tr("Projector settings (*.ppxf )"))
                             : PageFiles::askToOpen(this, tr("Select display settings"),
                                                    WorkspaceUtilities::getDisplayProfileOptionsPath(),
                                                    tr("Display settings (*.dpxf )"));
    // From here an imported file is treated like a dropped one, with the same checks and messages.
    if (!path.isEmpty())
        onDisplayProfileOptionsDropped(path);
}

bool DisplayProfileOptionsView::onDisplayProfileOptionsDropped(const QString& path) {
    if (!load(&DisplayProfileOptionsModel::loadProfileOptionsFromCxf, path, tr("Cannot load display settings file.")))
        return false;
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    QString folder = type == WorkflowType_ProjectorProfile ? WorkspaceUtilities::getProjectorProfileOptionsPath()
                                                           : WorkspaceUtilities::getDisplayProfileOptionsPath();
    // Asked only once the file has loaded. Declining the copy doesn't matter to the answer, which
    // says that the options are in use.
    if (WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(type);
    return true;
}

bool DisplayProfileOptionsView::onIccProfileDropped(const QString& path) {
    if (!RefraxSDKWrapper::getInstance()->isProfileValid(path, WorkflowModel::getColorSpace(),
                                                         WorkflowModel::getWorkflowType()))
        return false;
    // The result is ignored on purpose of the answer, which only says whether the profile suits
    // this workflow; load gives its own warning when reading fails.
    load(&DisplayProfileOptionsModel::loadProfileOptionsFromProfile, path, tr("Cannot load profile"));
    return true;
}

// False when the file can't be read or the user keeps their measurements.
bool DisplayProfileOptionsView::load(bool (DisplayProfileOptionsModel::*read)(const QString&), const QString& path,
                                     const QString& failure) {
    // changeProfile answers false for a failed read and for a refusal alike. The lambda records
    // the read separately, so a file that was read but not taken ends without the failure message.
    bool isLoaded = false;
    const bool isTaken =
        changeProfile("load", [&] { return isLoaded = whileWaiting([&] { return (_model->*read)(path); }); });
    if (!isLoaded)
        MessageBox::warning(this, productName(), failure);
    if (!isLoaded || !isTaken)
        return false;
    // The title would not show in this workflow, but it would be kept in _title and turn up in the
    // next one.
    if (WorkflowModel::getWorkflowType() != WorkflowType_DisplayProfileEasy)
        onSetDisplaySettingsTitleString(QFileInfo(path).completeBaseName());
    emit sgWorkflowStepSetGreen(WorkflowStep_DisplayProfileOptions, true);
    return true;
}

void DisplayProfileOptionsView::onLoadInDisplayProfileOptionsPage(const QString& path) {
    // Lower case lets "PANEL.ICC" through as "icc". A file with another suffix is passed over
    // without a message.
    const QString suffix = QFileInfo(path).suffix().toLower();
    if (suffix == QLatin1String("dpxf") || suffix == QLatin1String("ppxf"))
        onDisplayProfileOptionsDropped(path);
    else if (suffix == QLatin1String("icc") || suffix == QLatin1String("icm"))
        onIccProfileDropped(path);
}

void DisplayProfileOptionsView::dragEnterEvent(QDragEnterEvent* event) {
    // The kind of file isn't looked at until the drop, where the suffix decides.
    event->acceptProposedAction();
}

void DisplayProfileOptionsView::dropEvent(QDropEvent* event) {
    const QString path = FileUtility::getInstance()->takeFirstNameFromDroppedFileEvent(event);
    if (!path.isEmpty())
        onLoadInDisplayProfileOptionsPage(path);
}

#include "moc_DisplayProfileOptionsView.cpp"

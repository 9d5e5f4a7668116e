/*
 * Shows a profile's name, places, build and gamut, and passes what the user does on to an
 * IccProfileModel, whose signals bring changes back. One stacked widget moves from the page before
 * creation to that of the running build and on to the options page. The model compares its profile
 * with the disk only when told to, so followFiles comes before a build or the use of the profile's
 * path. _gamuts owns the gamuts that are drawn, _profileList has their rows and colour slots.
 * Compared profiles stand in both in the same order, and showGamuts has to follow when _gamuts
 * changes.
 */
#include "profile/IccProfileView.h"

#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "gamut/GamutDescription.h"
#include "profile/EditProfileList.h"
#include "profile/IccProfileModel.h"
#include "ui_IccProfileForm.h"
#include "vocabulary/BasicWorkflows.h"
#include "widgets/FileLists.h"
#include "widgets/Pictures.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>
#include <QHash>
#include <QShowEvent>
#include <QSignalBlocker>

#include <algorithm>
#include <utility>

namespace {

// Icon and content of a section that the user has folded or unfolded.
void setOpen(QPushButton* header, YKShrinkWidget* panel, bool open) {
    header->setIcon(QIcon(open ? QStringLiteral(":/Expert open.png") : QStringLiteral(":/Expert close.png")));
    if (open)
        panel->inflate();
    else
        panel->shrink();
}

// Whether the folder takes files. If not, the page says so and doesn't offer it.
void offerPlace(const QString& folder, QCheckBox* box, QWidget* warning) {
    const bool isWritable = FileUtility::getInstance()->canWriteToFolder(folder);
    box->setEnabled(isWritable);
    warning->setVisible(!isWritable);
    // Unticking also changes the stored choice, by way of the box's stateChanged slot, so a folder
    // that isn't writable no longer counts as a place.
    if (!isWritable)
        box->setChecked(false);
}

void reportMissingHotFolders() {
    Logger::general().error(sourceLocation(),
                            QStringLiteral("Derived class (using the hot folder needs to implement this.)"));
}

QString helpTopicOfName(eWorkflowType type) {
    switch (type) {
    case WorkflowType_DisplayProfile:
    case WorkflowType_ProjectorProfile:
    case WorkflowType_DisplayProfileEasy:
    case WorkflowType_ProjectorProfileEasy:
        return QStringLiteral("displayprofilename");
    case WorkflowType_ScannerProfile:
    case WorkflowType_ScannerProfileSecond:
        return QStringLiteral("scannerprofilename");
    default:
        return QStringLiteral("profilename");
    }
}

} // namespace

IccProfileView::IccProfileView(IccProfileModel* model, QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::IccProfileForm>())
    , _profileList(std::make_unique<EditProfileList>(this)) {
    ui->setupUi(this);
    setObjectName(QStringLiteral("_iccProfileView"));
    loadPictures();

    ui->gamutWidget->initGamutWindow();
    ui->gamutWidget->showLegend = true;
    ui->lutsWidget->initialize();
    // The order is that of the colour slots: button 0 is yellow, 1 magenta, 2 black, 3 cyan. The
    // slot number from _profileList is used as index here.
    _gamutButtons = {ui->_yellowButton, ui->_magentaButton, ui->_blackButton, ui->_cyanButton};
    for (QPushButton* const button : _gamutButtons)
        button->setChecked(true);
    setEnableStatusGamutDisplayButtons();
    setVisableGamutDisplayButtons(false);

    for (QWidget* const control : std::initializer_list<QWidget*>{
             ui->beforeButton, ui->afterButton, ui->cbPreviewImages, ui->btnLoadImage, ui->btnRestoreImage,
             ui->cancelProfileButton, ui->_openEditGamutListButton, ui->hotFolderWarning})
        control->hide();
    ui->compareProfileButton->setEnabled(false);
    on__enableCxfChk_clicked(true);
    ui->profileViewStackedWidget->setCurrentWidget(ui->profileNotGenPage);

    connect(ui->chromaticityWidget, &ChromaticityWidget::sgShoeSoleViewChanged, this,
            &IccProfileView::onChromaticityCoordinatesChanged);
    connect(ui->profileNameLineEdit, &QLineEdit::textChanged, this, &IccProfileView::checkName);
    // Named with the class because a derived part doesn't exist yet. Its own onUpdateView comes
    // into play when showEvent calls it.
    IccProfileView::setProfileModel(model);
    IccProfileView::onUpdateView();
    keepFileListsFilled(*this, [this] {
        followFiles();
        followGamuts();
    });
}

IccProfileView::~IccProfileView() = default;

// Labels don't look for pictures at the screen's density themselves.
void IccProfileView::loadPictures() {
    Customization* const edition = Customization::instance();
    const QString warning = QStringLiteral(":/z5g2style/LandingPage/Update-27x27 Kopie.png");
    const QString profile = edition->resourceWorkflowPath() + "Profile-icon-75x75.png";
    const std::pair<QLabel*, QString> pictures[] = {
        {ui->label, QStringLiteral(":/Profile-icon-16x16.png")},
        {ui->_disableCxfWarningIcn, warning},
        {ui->_disableCxfWarningIcn_2, warning},
        {ui->_disableCxfWarningIcn_3, warning},
        {ui->_disableCxfWarningIcn_4, warning},
        {ui->_disableCxfWarningIcn_5, warning},
        {ui->lblIccProfileNotYetGeneratedIcon, edition->resourceStylePath() + "Profile-icon-disabled-75x75.png"},
        {ui->lblIccProfileIcon, profile},
        {ui->lblSuccessImage, profile},
        {ui->label_14, QStringLiteral(":/z5g2style/Divider.png")},
        {ui->label_8, QStringLiteral(":/DropImageHint_144x39.png")},
    };
    for (const auto& [label, path] : pictures)
        label->setPixmap(Pictures::load(path));
}

void IccProfileView::setProfileModel(IccProfileModel* model) {
    // Cuts everything that the former model sends to this page, also what a derived class has
    // connected; that class must connect the new model itself.
    if (_model)
        disconnect(_model, nullptr, this, nullptr);
    _model = model;
    connect(model, &IccProfileModel::sgReadyToMakeProfile, this, &IccProfileView::onReadyToMakeProfile);
    connect(model, &IccProfileModel::sgBuilding, this,
            [this](bool builds) { ui->_controlWidget->setDisabled(builds); });
    connect(model, &IccProfileModel::sgUpdateGamutView, this, &IccProfileView::onUpdateGamutGraph);
    connect(model, &IccProfileModel::sgWorkFlowTypeChanged, this, &IccProfileView::onWorkFlowTypeChanged);
    connect(model, &IccProfileModel::sgResetView, this, &IccProfileView::onResetView);
    connect(model, &IccProfileModel::sgProfileRenamed, this, &IccProfileView::followName);
}

bool IccProfileView::isDataComplete() const {
    return _model->isDataComplete();
}

void IccProfileView::followFiles() {
    QLineEdit* const field = ui->profileNameLineEdit;
    // Noted before followProfile, which may reset the page and so put the model's name into the
    // field. If Glossy was being typed, Glossy comes back and is marked as modified again, so that
    // takeName can still hand it to the model.
    const QString former = _model->getLastProfileCreatedFileName(), typed = field->text();
    const bool isTyping = field->isModified();
    _model->followProfile();
    if (isTyping && !field->isModified()) { // the page was reset
        field->setText(typed);
        field->setModified(true);
    }
    // A reset leaves the path empty and needs no note; only a file under a new name does.
    if (const QString& path = _model->getLastProfileCreatedFileName(); !path.isEmpty() && path != former)
        showProfileName();
}

QString IccProfileView::profilePath() {
    // Comes first, so that a renamed file is found under its new name and a changed one isn't
    // handed out. The result is empty also for a profile that was taken from the hot folder.
    followFiles();
    return _model->profileFile();
}

// Unless it was made of files that are others by now.
void IccProfileView::recallProfile(const QString& path) {
    if (!_model->haveSourcesChanged())
        _model->takeProfile(path);
}

// Pictures take what room there is. Asked for the height they would like, the window would scroll.
int IccProfileView::heightForWidth(int) const {
    return layout()->totalMinimumSize().height();
}

void IccProfileView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Spontaneous events come from the window system, as when a minimised window returns; the page
    // needn't be filled again then.
    if (event->spontaneous())
        return;
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    ui->label->setVisible(type != WorkflowType_DisplayProfileEasy && type != WorkflowType_ProjectorProfileEasy &&
                          !isBasicPrinterWorkflow(type));
    ui->_titleLabel->setText(tr("Standard profile distribution"));
    for (QWidget* const named :
         std::initializer_list<QWidget*>{ui->labelProfileName, ui->profileNameLineEdit, ui->profileNameButton})
        named->setWhatsThis(helpTopicOfName(type));
    ui->chromaticityWidget->showColorSpaceChoice(Customization::instance()->showChromaticityChoice());
    // Before checkWriteAccess, which may take out a tick that is set here. Both are virtual, so a
    // derived page brings its own controls up to date in the same step.
    onUpdateView();
    checkWriteAccess();
}

// --- The controls

void IccProfileView::on_profileNameButton_clicked() {
    setOpen(ui->profileNameButton, ui->profileNameWidget, ui->profileNameWidget->isHidden());
}

void IccProfileView::on_profileVersionButton_clicked() {
    setOpen(ui->profileVersionButton, ui->profileVersionWidget, ui->profileVersionWidget->isHidden());
}

void IccProfileView::on_profileDistributionButton_clicked() {
    setOpen(ui->profileDistributionButton, ui->profileDistributionWidget, ui->profileDistributionWidget->isHidden());
}

QString IccProfileView::objectionTo(const QString& name) const {
    QString message;
    return WorkspaceUtilities::isLegalFileName(name, message) ? QString() : message;
}

// Runs at each change of the text, also one made by the program. std::exchange stores the new
// objection and gives back the former, so the button and its text are renewed only when the
// objection differs.
void IccProfileView::checkName(const QString& name) {
    if (const QString objection = objectionTo(name); objection != std::exchange(_objection, objection))
        showReadiness();
}

void IccProfileView::on_profileNameLineEdit_editingFinished() {
    takeName();
}

// Whether the name counts that the field shows. None is built under another.
bool IccProfileView::takeName() {
    // A false result stops the build in onCreateAndSaveProfile. Otherwise the model gets the name,
    // and the field, no longer marked as modified, shows what the model made of it.
    QLineEdit* const field = ui->profileNameLineEdit;
    if (!_objection.isEmpty()) {
        const QSignalBlocker once(field); // the message takes the focus, which ends the editing again
        WorkFlow::msgError(_objection);
        return false;
    }
    _model->setProfileName(field->text());
    field->setModified(false);
    if (const QString name = _model->getProfileName(); name != field->text())
        setNameText(name); // a proposal for an empty one
    return true;
}

void IccProfileView::on__enableCxfChk_clicked(bool checked) {
    ui->_disableCxfWarningIcn->setVisible(!checked);
    ui->_disableCxfWarningLbl->setVisible(!checked);
}

void IccProfileView::on_userLevelCheckBox_stateChanged(int state) {
    _model->saveToUserFolder(state);
}

void IccProfileView::on_systemLevelCheckBox_stateChanged(int state) {
    _model->saveToSystemFodler(state);
}

void IccProfileView::onUpdateView() {
    // Setting a box to what it already shows emits nothing; a real change writes the same value
    // back to the settings that it came from.
    ui->systemLevelCheckBox->setChecked(_model->loadToSystemFolder());
    ui->userLevelCheckBox->setChecked(_model->loadToUserFolder());
    const bool offersUserFolder = _model->showOptionToSaveToUserFolder();
    ui->userLevelCheckBox->setVisible(offersUserFolder);
    ui->userLevelLabel->setVisible(offersUserFolder);
    if (!offersUserFolder)
        ui->userLevelWarning->hide();
    // setText clears the field's modified mark, so a name not yet taken is replaced here.
    setNameText(_model->getProfileName());
    updateRemoveItemUI();
}

// The heading names the profile until the page is shown again.
void IccProfileView::followName(const QString& formerPath) {
    // The model already has the new path when its signal comes; the former one is passed along to
    // recognise the heading. With A.icc renamed to B.icc, a heading A.icc becomes B.icc and A
    // becomes B, while a different heading stays.
    const QFileInfo former(formerPath), profile(_model->getLastProfileCreatedFileName());
    const QString heading = ui->_titleLabel->text();
    if (heading == former.fileName())
        ui->_titleLabel->setText(profile.fileName());
    else if (heading == former.completeBaseName())
        ui->_titleLabel->setText(profile.completeBaseName());
    if (!ui->profileNameLineEdit->isModified())
        setNameText(_model->getProfileName());
}

// The field is shorter than many a name, of which the beginning tells most: the cursor stays there.
void IccProfileView::setNameText(const QString& name) {
    ui->profileNameLineEdit->setText(name);
    ui->profileNameLineEdit->setCursorPosition(0);
}

void IccProfileView::selectNameText() {
    const int length = ui->profileNameLineEdit->text().size();
    ui->profileNameLineEdit->setFocus();
    // Selects backwards from the end: for 12 characters it starts at 12 and runs to 0, so that the
    // cursor is at the beginning and the start of a long name is in view.
    ui->profileNameLineEdit->setSelection(length, -length);
}

void IccProfileView::checkWriteAccess() {
    offerPlace(WorkspaceUtilities::getSystemProfilePath(), ui->systemLevelCheckBox, ui->systemLevelWarning);
    offerPlace(WorkspaceUtilities::getUserProfilePath(), ui->userLevelCheckBox, ui->userLevelWarning);
    _model->notifyReadyToMakeProfile();
}

bool IccProfileView::canWriteToHotFolder() const {
    const QString folder = _model->getHotFolderSelection();
    return folder == StringsFactory::getInstance()->noneString || FileUtility::getInstance()->canWriteToFolder(folder);
}

// The reminder and the hot folder exclude each other: a display's page shows the first, other
// pages the second. If neither folder is ticked for a display, the system folder is preferred as
// long as its box is enabled, which offerPlace decides by write access; otherwise the user's box
// is ticked.
void IccProfileView::showDisplayControls(bool show) {
    ui->titleBarWidget->setVisible(show);
    if (show) {
        showProfileResults();
        // A display's profile always goes somewhere.
        if (!ui->systemLevelCheckBox->isChecked() && !ui->userLevelCheckBox->isChecked())
            (ui->systemLevelCheckBox->isEnabled() ? ui->systemLevelCheckBox : ui->userLevelCheckBox)->setChecked(true);
    } else {
        ui->viewStackedWidget->setCurrentWidget(ui->gamutPage);
    }
    ui->hotFolderWidget->setVisible(!show);
    ui->profileReminderWidget->setVisible(show);
    const bool monitorsLight = _model->isAmbientMonitoringControlVisible();
    ui->ambientLightButtonWidget->setVisible(monitorsLight);
    ui->ambientMonitoringWidget->setVisible(monitorsLight);
}

// --- Making a profile

void IccProfileView::onReadyToMakeProfile(bool ready) {
    // An objection to the typed name goes before what the model misses, since the model doesn't
    // know a name that it hasn't been given. The button therefore needs both, a ready model and no
    // objection.
    const QString missing = _objection.isEmpty() ? _model->missingStep() : _objection;
    ui->createProfileButton->setEnabled(ready && _objection.isEmpty());
    ui->createProfileButton->setToolTip(missing); // for when the page shows a former profile
    ui->label_5->setText(missing.isEmpty() ? tr("Click the button below to begin creating your new profile.")
                                           : missing);
}

void IccProfileView::showReadiness() {
    onReadyToMakeProfile(_model->isAllowedToMakeProfile());
}

void IccProfileView::onCreateAndSaveProfile() {
    followFiles();
    // followFiles may have taken away what the build needs, so this is asked after it. A modified
    // field means that its name hasn't reached the model yet, and a refused one stops here with a
    // message.
    if (!_model->isAllowedToMakeProfile() || (ui->profileNameLineEdit->isModified() && !takeName()))
        return;
    const auto mayOptimize = [this] {
        QString reason;
        const bool isAllowed = _model->isAllowedToOptimizeProfile(reason);
        if (!reason.isEmpty()) // else the user was asked
            MessageBox::critical(this, Customization::instance()->productName(), reason);
        if (!isAllowed)
            showReadiness(); // the profile to optimize may be given up by now
        return isAllowed;
    };
    // Asked before the name, so that nobody confirms an overwrite for a build that can't start.
    if (!mayOptimize())
        return;
    // Read before the question opens: the build goes under the name that was asked about, even if
    // the model's name follows a renamed file meanwhile.
    const QString name = _model->getProfileName();
    if (!confirmStart() || !mayOptimize()) // files may change while a question is open
        return;
    ui->cancelProfileButton->show();
    ui->cancelProfileButton->setEnabled(true);
    ui->createProfileButton->hide();
    ui->btnLoadImage->hide();
    ui->btnRestoreImage->hide();
    ui->profileViewStackedWidget->setCurrentWidget(ui->profileGenPage);
    emit sgRunProgressTimer(true);
    _model->createProfile(name);
    onRunProgressTimer(true);
    _profileStarted = true;
}

// Answers false for an empty name and for an overwrite that the user declines. A profile in use by
// another display gets a question of its own, as it counts as taken even if no chosen folder has
// such a file.
bool IccProfileView::confirmStart() {
    const QString title = Customization::instance()->productName();
    const QString name = _model->getProfileName();
    if (name.isEmpty()) {
        MessageBox::critical(this, title, tr("Profile file name is missing."));
        return false;
    }
    if (_model->isProfileNameTaken(name)) {
        const QString text = _model->isAnothersProfile(name)
                                 ? tr("<%1> is in use as the profile of a display, which would lose it.\nOverwrite?")
                                 : tr("<%1> already exists.\nOverwite?");
        QMessageBox question(QMessageBox::Question, title, text.arg(name), QMessageBox::Yes | QMessageBox::No, this);
        question.setDefaultButton(QMessageBox::No);
        question.setTextFormat(Qt::PlainText); // a name like "small" would be taken for a tag
        if (MessageBox::exec(question) != QMessageBox::Yes) {
            selectNameText();
            return false;
        }
    }
    return true;
}

// The status alone isn't enough: 53 with a true result is a profile without its calibration, with
// a false one a build that was stopped. Profiles that are missing in some place or come from an
// overexposed scan are left out as well.
bool IccProfileView::okToDisplay(bool result, int status) {
    return result && (status == IccProfileModel::CreationStatus_Saved ||
                      status == IccProfileModel::CreationStatus_CalibrationNotSaved);
}

void IccProfileView::onProfileCreationFinish(bool result, int status) {
    onUpdateGamutGraph();
    emit sgRunProgressTimer(false);
    emit sgUpdateProgressValue(-1);
    // Stricter than okToDisplay: with status 53 the profile is shown, but the iterative workflow
    // stays off.
    emit sgEnableIterativeWorkflow(result && status == IccProfileModel::CreationStatus_Saved);
    showStartButtons();
    if (okToDisplay(result, status)) {
        ui->compareProfileButton->setEnabled(true);
        ui->profileViewStackedWidget->setCurrentWidget(ui->optionsPage);
    } else {
        showReadiness();
        ui->profileViewStackedWidget->setCurrentWidget(ui->profileNotGenPage);
    }
}

void IccProfileView::giveErrorForStatus(const QString& lastError, int status, const QString& advice) {
    // The texts are only marked for translation here and translated when used, so the table can be
    // static. Status 129 gives the text about the missing white patch; a status without an entry
    // falls back to lastError.
    static const QHash<int, const char*> reasons{
        {127, QT_TR_NOOP("There is too much variation between identical patches.")},
        {128, QT_TR_NOOP("The gamut of this device is not supported.")},
        {129, QT_TR_NOOP("The test chart is missing the white patch.")},
        {130, QT_TR_NOOP("The test chart's white patch is darker than other patches.")},
        {131, QT_TR_NOOP("The test chart's white patch is darker than the target's black patch.")},
    };
    const QString reason = reasons.contains(status) ? tr(reasons[status]) : lastError;
    const QString text = tr("Error creating profile.\n\n%1").arg(reason).trimmed(); // there may be no reason
    WorkFlow::msgError(advice.isEmpty() ? text : text + "\n\n" + advice);
}

void IccProfileView::showStartButtons() {
    ui->createProfileButton->show();
    ui->cancelProfileButton->hide();
    ui->btnLoadImage->hide();
    ui->btnRestoreImage->hide();
}

void IccProfileView::onResetView() {
    // Gamuts that are still there for comparison need the options page, even without a profile of
    // the page's own.
    ui->profileViewStackedWidget->setCurrentWidget(_gamuts.empty() ? ui->profileNotGenPage : ui->optionsPage);
    showStartButtons();
    showReadiness();
    ui->_titleLabel->setText(_model->getProfileName());
    setNameText(_model->getProfileName());
}

void IccProfileView::onWorkFlowTypeChanged() {
    clearProfileSaved();
    // Has to come before onResetView, which would otherwise find gamuts and choose the options
    // page.
    clearGamuts();
    onResetView();
    emit sgEnableIterativeWorkflow(false);
}

void IccProfileView::onProfileLoaded() {
    onResetView();
    if (WorkflowModel::getWorkflowType() != WorkflowType_DeviceLinkProfile)
        ui->profileViewStackedWidget->setCurrentWidget(ui->optionsPage);
    // All colour slots are taken. The file stays the page's profile, it just isn't drawn beside
    // the others.
    if (_profileList->getAvailableColorID() < 0) {
        MessageBox::warning(this, tr("Add profile error"),
                            tr("At most 4 profiles are allowed to load: delete profiles before loading."));
        return;
    }
    if (const QString path = _model->profileFile(); !path.isEmpty() && loadNewProfile(path, true))
        ui->compareProfileButton->setEnabled(true);
    setEnableStatusGamutDisplayButtons();
}

// --- What only derived pages do

void IccProfileView::on_cancelProfileButton_clicked() {
    Logger::general().error(sourceLocation(),
                            QStringLiteral("Derived class (cancelling profiles needs to implement this.)"));
}

void IccProfileView::on_cbHotFolder_activated(int) {
    reportMissingHotFolders();
}

void IccProfileView::on_btnHotFolferPlus_clicked() {
    reportMissingHotFolders();
}

void IccProfileView::on_btnHotFolferMinus_clicked() {
    reportMissingHotFolders();
}

// --- Gamuts

// The gamut of the page's profile alone; before there is one, the measured colours.
void IccProfileView::onUpdateGamutGraph() {
    if (!isVisible())
        return;
    clearGamuts();
    const QString path = _model->profileFile();
    auto gamut = path.isEmpty() ? GamutDescription::ofCloud(_model->getVerticesFromMeasurements())
                                : GamutDescription::ofSurface(_model->get3DVerticesAndFaces(),
                                                              GamutDescription::Solid | GamutDescription::WireFrame);
    if (!gamut)
        return;
    gamut->name = QFileInfo(path).fileName();
    // Gets no row in _profileList, so no colour button belongs to it.
    _gamuts.push_back(std::move(gamut));
    ui->gamutWidget->showLegend = false;
    showGamuts();
}

// Loads nothing by itself, so onProfileLoaded enables the compare button only where a derived
// class overrides this.
bool IccProfileView::loadNewProfile(const QString&, bool) {
    return false;
}

bool IccProfileView::createNewGamut(const QList<YKCT::Patch>& patches, bool hasMeasurements, const QString& profilePath,
                                    bool reset) {
    // Made before anything is cleared: if the profile yields no gamut, those on show stay as they
    // are.
    auto gamut = GamutDescription::ofSurface(GamutWindow::get3DVerticesAndFaces(patches, hasMeasurements, profilePath));
    if (!gamut)
        return false;
    if (reset)
        clearGamuts();
    // Asked after the clearing, which empties the list; without a reset, a profile for which no
    // slot is left is refused here.
    const int slot = _profileList->getAvailableColorID();
    if (slot < 0)
        return false;

    const QString name = QFileInfo(profilePath).fileName();
    gamut->assignColorAndName(slot, name, profilePath);
    ui->gamutWidget->setGamutDepthTesting(false);
    ui->gamutWidget->showLegend = true;
    // Gamut and row must get the same place, as displayButtonToggled and followGamuts find one by
    // the other.
    _gamuts.insert(_gamuts.begin() + _profileList->getPosInList(slot), std::move(gamut));
    _profileList->insertOneRowToTable(slot, name, true);
    _gamutButtons[slot]->setToolTip(name);
    _gamutButtons[slot]->setChecked(true);
    showGamuts();
    return true;
}

// Compared profiles may have been made anew, or have another name by now.
void IccProfileView::followGamuts() {
    // From the last row to the first, so that taking one out doesn't shift those still to come.
    for (int row = int(_gamuts.size()) - 1; row >= 0; --row) {
        std::unique_ptr<GamutDescription>& gamut = _gamuts[row];
        const RememberedFile::State state = gamut->profile.look();
        // A missing file leaves its gamut on show, as it was read before.
        if (state == RememberedFile::State::Same || state == RememberedFile::State::Missing)
            continue;
        const QString path = gamut->profile.path();
        if (state == RememberedFile::State::Changed) {
            auto renewed = GamutDescription::ofSurface(GamutMesh::ofProfile(path));
            if (!renewed) {
                _profileList->remove(row);
                continue;
            }
            // The new description knows nothing of the button's state; without this a hidden gamut
            // could show again.
            renewed->visible = gamut->visible;
            gamut = std::move(renewed);
        }
        const QString name = QFileInfo(path).fileName();
        // Reached by renewed and by renamed profiles alike; the row keeps its slot and with it the
        // colour.
        gamut->assignColorAndName(_profileList->getButtonID(row), name, path);
        _profileList->setName(row, name);
    }
    showGamuts();
}

void IccProfileView::removeGamut(int position) {
    _gamuts.erase(_gamuts.begin() + position);
    showGamuts();
}

void IccProfileView::clearGamuts() {
    _gamuts.clear();
    _profileList->clearTableWidget();
    setEnableStatusGamutDisplayButtons();
    showGamuts();
}

// The widget gets bare pointers while _gamuts stays the owner. Once a gamut is deleted or
// replaced, this has to run before the widget paints again.
void IccProfileView::showGamuts() {
    QList<GamutDescription*> gamuts;
    for (const auto& gamut : _gamuts)
        gamuts.append(gamut.get());
    ui->gamutWidget->SetGamutList(gamuts);
    ui->gamutWidget->update();
}

void IccProfileView::displayButtonToggled(int slot, bool visible) {
    // An empty slot has no entry in _gamuts to look up.
    if (!_profileList->isOccupied(slot))
        return;
    _gamuts[_profileList->getPosInList(slot)]->visible = visible;
    _profileList->setShown(slot, visible);
    ui->gamutWidget->update();
}

void IccProfileView::setVisableGamutDisplayButtons(bool visible) {
    for (QPushButton* const button : _gamutButtons)
        button->setVisible(visible);
}

// Walks the buttons by slot number, so there must be at least SlotCount of them.
void IccProfileView::setEnableStatusGamutDisplayButtons() {
    for (int slot = 0; slot < EditProfileList::SlotCount; ++slot)
        _gamutButtons[slot]->setEnabled(_profileList->isOccupied(slot));
}

void IccProfileView::on__openEditGamutListButton_clicked() {
    _profileList->show();
}

/*
 * Has a display profile built on request, then lets the user judge it by its results, its gamut,
 * the curves given to the video card and pictures seen before and after. The model does the work
 * and holds the data; its two signals bring control back here, where name, curves and results are
 * taken from it anew. The picture looked at last lives in the workflow settings, so the handlers
 * store it before they ask for the page that depends on it. Signals to the outside tell whether
 * the profile step is done and whether verification may start.
 */
#include "display/options/DisplayIccProfileView.h"

#include "colour/ColorToolsLogger.h"
#include "desktop/Utilities.h"
#include "display/options/DisplayIccProfileModel.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3DisplayMeasurementFile.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "foundation/WorkflowSettings.h"
#include "profile/EditProfileList.h"
#include "profile/ui_IccProfileForm.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "widgets/PageFiles.h"
#include "widgets/ShownColors.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>
#include <QDropEvent>
#include <QFileInfo>
#include <QLayout>
#include <QSignalBlocker>

#include <array>
#include <numeric>

namespace {

// The picture that was looked at last: one of the application's, or the user's own.
struct LastImage {
    // Decides which of the two remembered paths is meant; the settings keep one for each kind.
    bool isCustom;
    QString path;

    static LastImage read() {
        const WorkflowSettings* const settings = WorkflowSettings::getInstance();
        const bool isCustom = settings->isLastImageTypeCustom();
        return {isCustom, isCustom ? settings->getLastLoadedCustomImageName() : settings->getLastLoadedImageName()};
    }
    // Writes the path of its own kind and leaves the other alone. So the user's own picture is
    // still remembered after a look at one of the application's, and "Custom..." brings it back.
    void store() const {
        WorkflowSettings* const settings = WorkflowSettings::getInstance();
        settings->setLastImageType(isCustom);
        if (isCustom)
            settings->setLastLoadedCustomImageName(path);
        else
            settings->setLastLoadedImageName(path);
    }
};

// The same text serves as item data in the list and as the stored path, so findData() can find the
// entry again by plain comparison.
QString previewImagePath(const QString& name) {
    return WorkspaceUtilities::getPreviewImagesPath() + '/' + name;
}

} // namespace

DisplayIccProfileView::DisplayIccProfileView(DisplayIccProfileModel* model, QWidget* parent)
    : IccProfileView(model, parent)
    , _model(model)
    , _imageLabel(new QLabel(this))
    , _usedNote(new QLabel(this))
    , _keptNote(new QLabel(this))
    , _trayNote(new QLabel(tr("There is no profile reminder and no ambient light monitoring: the %1 Tray application "
                              "isn't installed.")
                               .arg(Customization::instance()->productName()),
                           this)) {
    // Comes before any resize event can call placeLegend(), which counts on the column of results
    // built here.
    placeNotes();
    connect(model, &IccProfileModel::sgProfileCreationFinish, this, &DisplayIccProfileView::onProfileCreationFinish);
    connect(model, &IccProfileModel::sgProfileLoaded, this, &DisplayIccProfileView::onProfileLoaded);

    for (QWidget* const version :
         std::initializer_list<QWidget*>{ui->profileVersionButton, ui->versionLine, ui->profileVersionWidget})
        version->hide(); // it has a page of its own
    _imageLabel->setAlignment(Qt::AlignCenter);
    // From here on the container gives the label its room, and resizePage() asks it for that size.
    ui->_reflectionContainerWidgetImage->setWidgetToReflect(_imageLabel);
    ui->customImagePage->setAcceptDrops(true);
    ui->chromaticityWidget->hideLumAndWhitePoint();
    for (QWidget* const button : std::initializer_list<QWidget*>{ui->btnLoadImage, ui->btnRestoreImage})
        button->setMinimumWidth(0); // all four stand in one row
    for (QWidget* const button : std::initializer_list<QWidget*>{ui->beforeButton, ui->afterButton})
        button->setStyleSheet(QStringLiteral("QRadioButton:enabled { color: white; }"));
    populatePreviewImages();
    // Both callbacks look up the state when they are called: the picture may have changed since
    // the page was built, and so may the use of the profile.
    keepColorsTrue(*ui->baPage, [this] { showImage(LastImage::read().path); });
    keepColorsTrue(*ui->resultsPage, [this] { _usedNote->setVisible(_model->isInUse()); });

    ui->cbAmbientMonitorMode->clear();
    // The entries carry no data, only their text. Choosing and reading back therefore go by text,
    // through findText() and key().
    ui->cbAmbientMonitorMode->addItems(AmbientMonitoringModes::getModeTypeString().values());
    ui->cbMonitorInterval->clear();
    const auto periods = AmbientLightReminderPeriodState::getAmbientLightPeriodForProfiler();
    // The period itself travels as item data, so that a choice doesn't depend on the position of
    // its entry.
    for (auto period = periods.begin(); period != periods.end(); ++period)
        ui->cbMonitorInterval->addItem(period.value(), QVariant::fromValue(period.key()));
    // Shown once the section is folded, see on_ambientMonitoringButton_clicked().
    ui->lblAmbientMode->hide();
}

void DisplayIccProfileView::placeNotes() {
    // Gathers the results and both notes in one column of their own, so that they move as one when
    // resizeEvent() turns the direction of the outer layout.
    auto* const results = new QWidget(ui->graphAndResultsWidget);
    auto* const column = new QVBoxLayout(results);
    column->setContentsMargins(0, 0, 10, 0);
    // This stretch and the one at the end keep the column centred in height. It also takes index
    // 0, which is why placeLegend() inserts the legend at 1 to have it right above the results.
    column->addStretch();
    for (QWidget* const part : std::initializer_list<QWidget*>{ui->resultsWidget, _usedNote, _keptNote})
        column->addWidget(part);
    column->addStretch();
    // The form has to keep a box layout here: the cast isn't checked, and resizeEvent() relies on
    // the same.
    auto* const both = static_cast<QBoxLayout*>(ui->graphAndResultsWidget->layout());
    both->addWidget(results);
    both->setStretchFactor(ui->widget, 1); // the diagram takes what its results leave
    for (QLabel* const note : {_usedNote, _keptNote}) {
        note->setAlignment(Qt::AlignCenter);
        note->hide();
    }
    _usedNote->setStyleSheet(QStringLiteral("color: white; font: bold;"));
    _keptNote->setStyleSheet(QStringLiteral("color: white;"));

    auto* const sections = static_cast<QBoxLayout*>(ui->profileReminderWidget->parentWidget()->layout());
    // Inserting at the index of the reminder puts the note directly above it, where the hidden
    // sections would have been.
    sections->insertWidget(sections->indexOf(ui->profileReminderWidget), _trayNote);
    _trayNote->setWordWrap(true);
    _trayNote->setContentsMargins(20, 4, 0, 0);
}

// Above the results where the diagram is as wide as it may be, else beside the diagram. That stays in the middle.
void DisplayIccProfileView::placeLegend(bool isWide) {
    // The legend is taken out of the chromaticity widget, so it has to be given a place in one of
    // the two layouts below each time.
    QWidget* const legend = ui->chromaticityWidget->takeLegend(isWide ? Qt::Horizontal : Qt::Vertical);
    legend->setStyleSheet(QStringLiteral("QLabel, QRadioButton { color: white; }")); // on dark ground, as all of them
    auto* const diagram = static_cast<QBoxLayout*>(ui->widget->layout());
    diagram->setDirection(QBoxLayout::LeftToRight);
    diagram->setStretchFactor(ui->chromaticityWidget, 1);
    if (isWide)
        static_cast<QBoxLayout*>(ui->resultsWidget->parentWidget()->layout())->insertWidget(1, legend);
    else
        diagram->addWidget(legend);
    constexpr int edge = 12;
    // Balances the legend on the right with an empty margin on the left. With a legend 90 wide,
    // the left margin is 90 + 12 = 102, and on the right legend and edge make 102 as well, apart
    // from the layout's spacing. Above the results the legend takes no width here, so both margins
    // are 0.
    diagram->setContentsMargins(isWide ? 0 : legend->sizeHint().width() + edge, 0, isWide ? 0 : edge, 0);
}

// --- The page as a whole

void DisplayIccProfileView::onUpdateView() {
    IccProfileView::onUpdateView();
    // The title is kept in the shared options, where showProfileName() puts it, and is read again
    // because they may have changed while another page was up.
    ui->_titleLabel->setText(DisplayProfileOptionsInfo::getInstance()->_title);
    // The choice is offered just where no workflow type is set.
    ui->includecxfWidget->setVisible(WorkflowModel::getWorkflowType() == WorkflowType_Unknown);
    selectNameText();
}

void DisplayIccProfileView::showEvent(QShowEvent* event) {
    IccProfileView::showEvent(event);
    // Spontaneous events come from the window system, as when a minimised window is restored. The
    // page hasn't been entered anew then, and nothing has to be set up again.
    if (event->spontaneous())
        return;
    showDisplayControls(true);
    // Asks on each entry whether the tray application is installed, so the note follows a change
    // made in the meantime.
    showMonitoring();
    // A picture isn't scaled while its page is invisible, so this catches up with any change of
    // size since.
    resizePage();
    ui->chromaticityWidget->forceResize();
}

// Whoever leaves the page leaves with the new profile, whatever was looked at last.
void DisplayIccProfileView::hideEvent(QHideEvent* event) {
    IccProfileView::hideEvent(event);
    if (event->spontaneous() || ui->afterButton->isChecked())
        return;
    // The button's signal would run on_afterButton_toggled() and transform a picture for a page
    // that is just going away. Blocked, it leaves only the loading of the new profile, done by
    // hand below.
    const QSignalBlocker blocker(ui->afterButton);
    ui->afterButton->setChecked(true);
    _model->loadAfter();
}

void DisplayIccProfileView::resizeEvent(QResizeEvent* event) {
    IccProfileView::resizeEvent(event);
    // A wide window is low: the diagram stands beside its results then, else above them.
    const bool isWide = width() >= 1000;
    // A width of 1000 already puts the results beside the diagram; at 999 they go below it.
    static_cast<QBoxLayout*>(ui->graphAndResultsWidget->layout())
        ->setDirection(isWide ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
    ui->label_14->setHidden(isWide);
    placeLegend(isWide);
    // Last, since the steps above may have changed the room that the picture gets.
    resizePage();
}

void DisplayIccProfileView::on__enableCxfChk_clicked(bool checked) {
    IccProfileView::on__enableCxfChk_clicked(checked);
    // onProfileCreationFinish() asks the model for this choice when it decides whether to announce
    // the measurements.
    _model->setCxfDataEnabled(checked);
}

void DisplayIccProfileView::on_compareProfileButton_clicked() {
    profileList().raise();
    profileList().show();
}

// --- A new profile

// Of the display as it was measured, whatever was looked at last.
void DisplayIccProfileView::onCreateAndSaveProfile() {
    // Not blocked here: if the former profile was being looked at, the toggle runs
    // on_afterButton_toggled() and so loadAfter() before the build starts.
    ui->afterButton->setChecked(true);
    IccProfileView::onCreateAndSaveProfile();
}

// Ends a build in one of three ways: not made, made while the display is away, or made and done.
// Only the last turns the step green and allows verification; the second still shows its results.
void DisplayIccProfileView::onProfileCreationFinish(bool result, const QString& lastError, int status) {
    IccProfileView::onProfileCreationFinish(result, status);
    const bool isMade = okToDisplay(result, status);
    const bool isDone = isMade && !_model->isDisplayAway();
    emit sgWorkflowStepSetGreen(WorkflowStep_IccDisplayProfile, isDone);
    emit sgEnableDisplayQA(isDone);
    // Without a profile to show, the name, curves and results are not taken from the model.
    if (!isMade) {
        // The model has said where the profile couldn't be saved, or why there was nothing to build.
        const bool isTold = status == (result ? IccProfileModel::CreationStatus_NotSavedEverywhere
                                              : IccProfileModel::CreationStatus_CalibrationNotSaved);
        // Anything the model hasn't told itself gets its message here. Which status counts as told
        // depends on the result, so a status that belongs to the other outcome is still reported.
        if (!isTold)
            giveErrorForStatus(lastError, status);
        return;
    }

    // The name has to be that of the new profile by now, as the receivers get nothing else to find
    // the measurements by.
    if (_model->isCxfDataEnabled())
        emit sgMeasurementsStored(_model->getLastProfileCreatedFileName());
    _model->onProfileCreationFinished();
    updateLutsGraph();
    {
        // The toggle would load the profile once more and transform a picture, though the results
        // are about to be shown.
        const QSignalBlocker blocker(ui->afterButton);
        ui->afterButton->setChecked(true);
    }
    takeProfileName();
    showProfileResults();
    emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

// Whether the display still has the page's profile is seen on the results.
void DisplayIccProfileView::followFiles() {
    // Compares the name before and after the base class has looked at the files. Just the change
    // from a name to none counts: a page that had no profile sends nothing, and one that still has
    // its profile keeps its green step.
    const bool hadProfile = !_model->getLastProfileCreatedFileName().isEmpty();
    IccProfileView::followFiles();
    if (!hadProfile || !_model->getLastProfileCreatedFileName().isEmpty())
        return;
    emit sgWorkflowStepSetGreen(WorkflowStep_IccDisplayProfile, false);
    emit sgEnableDisplayQA(false);
}

void DisplayIccProfileView::onWorkFlowTypeChanged() {
    IccProfileView::onWorkFlowTypeChanged();
    // Verification stays off until a profile has been made or recalled.
    emit sgEnableDisplayQA(false);
}

void DisplayIccProfileView::onProfileLoaded() {
    IccProfileView::onProfileLoaded();
    takeProfileName();
    updateLutsGraph();
    showProfileResults();
    // showProfileResults() turns the inner stack to the results; this one turns the stack that
    // holds the options.
    ui->profileViewStackedWidget->setCurrentWidget(ui->optionsPage);
    ui->chromaticityWidget->forceResize();
    ui->chromaticityWidget->changeBackground();
}

// A display may have got another profile since. Then the one of the workflow is to be made again.
void DisplayIccProfileView::recallProfile(const QString& path) {
    // Returns before the base class does anything, so the step isn't turned green for a profile
    // that the display no longer has.
    if (!_model->isInstalled(path))
        return;
    IccProfileView::recallProfile(path);
    emit sgWorkflowStepSetGreen(WorkflowStep_IccDisplayProfile, true);
    emit sgEnableDisplayQA(true);
}

// The next one is to take its place, unless the user gives it another name.
void DisplayIccProfileView::takeProfileName() {
    // Cuts off the folder but keeps the suffix, unlike the title: for "Office.v2.icc" the model
    // gets "Office.v2.icc", while showProfileName() shows "Office.v2".
    _model->setProfileName(QFileInfo(_model->getLastProfileCreatedFileName()).fileName());
    // Filled from the model and not from the file name, so the field shows the name that the model
    // holds.
    setNameText(_model->getProfileName());
    showProfileName();
}

void DisplayIccProfileView::showProfileName() {
    const QFileInfo profile(_model->getLastProfileCreatedFileName());
    // Stored as well as shown, because onUpdateView() sets the label from the shared options
    // again.
    DisplayProfileOptionsInfo::getInstance()->_title = profile.completeBaseName();
    ui->_titleLabel->setText(profile.completeBaseName());
}

// Rebuilds the gamut from the measurements embedded in the profile. A profile that fails the SDK's
// check of its creator, or from which no measurements can be read, gives false and leaves the
// gamuts as they are.
bool DisplayIccProfileView::loadNewProfile(const QString& path, bool reset) {
    if (!RefraxSDKWrapper::getInstance()->isProfileCreatedByChromaforge(path))
        return false;
    constexpr int displayLog = 1;
    Cxf3DisplayMeasurementFile document(YKCT::ColorToolsLogger::getStream(displayLog));
    DisplayProfileOptionsInfo options; // those of the profile, not of the workflow
    DisplayMeasurementInfo measurements;
    if (!document.loadDisplayInfoFromProfile(path, options, measurements, WorkflowStep_DisplayMeasurement))
        return false;
    QList<YKCT::Patch> patches;
    measurements.getAllTypeDisplayPatches(patches);
    return createNewGamut(patches, true, path, reset);
}

// --- What the right-hand side shows

void DisplayIccProfileView::showView(QWidget* page, QAbstractButton* button) {
    // The controls of the pictures go with their page. Loading and restoring are further limited
    // to the user's own picture, as read from the settings, so callers have to store a new choice
    // before they come here.
    const bool hasImages = page == ui->baPage;
    for (QWidget* const control :
         std::initializer_list<QWidget*>{ui->cbPreviewImages, ui->beforeButton, ui->afterButton})
        control->setVisible(hasImages);
    const bool isCustom = hasImages && LastImage::read().isCustom;
    ui->btnLoadImage->setVisible(isCustom);
    ui->btnRestoreImage->setVisible(isCustom);
    setVisableGamutDisplayButtons(page == ui->gamutPage);
    ui->viewStackedWidget->setCurrentWidget(page);
    button->setChecked(true);
}

void DisplayIccProfileView::on_gamutButton_clicked() {
    showView(ui->gamutPage, ui->gamutButton);
}

void DisplayIccProfileView::on_lutsButton_clicked() {
    showView(ui->lutsPage, ui->lutsButton);
}

void DisplayIccProfileView::updateLutsGraph() {
    constexpr int count = 256;
    // Left unfilled on purpose: without curves the count below is 0, and the graph is told to take
    // no points from them.
    std::array<double, count> x, red, green, blue;
    // The inputs of the curves, 0 to 255.
    std::iota(x.begin(), x.end(), 0.0);
    // getLuts() isn't told the size, so it may write at most 256 values to each array.
    const int points = _model->getLuts(red.data(), green.data(), blue.data()) ? count : 0;
    ui->lutsWidget->updateRCurveData(x.data(), red.data(), points);
    ui->lutsWidget->updateGCurveData(x.data(), green.data(), points);
    ui->lutsWidget->updateBCurveData(x.data(), blue.data(), points);
}

// --- Results

void DisplayIccProfileView::showProfileResults() {
    showView(ui->resultsPage, ui->resultsButton);
    const DisplayIccProfileModel::Results& results = _model->results();
    // Fills the labels of white and black point, in the coordinates that the diagram is using at
    // the moment.
    onChromaticityCoordinatesChanged(ui->chromaticityWidget->isUPrimeVPrime());
    ui->lblTargetLuminance->setText(_model->getTargetLuminance());
    ui->lblAchievedLuminance->setText(results.luminance);
    ui->lblTargetContrastRatio->setText(_model->getTargetContrastRatio());
    ui->lblAchievedContrastRatio->setText(results.contrastRatio);

    _usedNote->setVisible(_model->isInUse());
    // The desktop comes first: where the profile is left to it, nothing is claimed about use, not
    // even for a projector.
    _usedNote->setText(_model->isLeftToDesktop() ? tr("The profile is saved. Please make sure that your\n"
                                                      "desktop's color settings have it for this display.")
                       : isProjectorWorkflow(WorkflowModel::getWorkflowType())
                           ? tr("The profile is saved. Your projector uses it now.")
                           : tr("The profile is saved. Your display uses it now."));
    _keptNote->setText(_model->keptByDisplay());
    // The model gives an empty text when there is nothing to say, and the note then takes no room.
    _keptNote->setVisible(!_keptNote->text().isEmpty());

    // Without a target of its own, the diagram marks the native white point instead.
    if (QList<double> target; _model->getTargetWhitePoint(target))
        ui->chromaticityWidget->setWhitePoint(target[0], target[1], Qt::black);
    else
        ui->chromaticityWidget->setNativeWhitePoint();
    // Anything but two coordinates means there is no achieved white point. The mark is removed
    // then, or that of an earlier profile would remain.
    if (const QList<double>& achieved = results.whitePointxy; achieved.size() == 2)
        ui->chromaticityWidget->setResultsWhitePoint(achieved[0], achieved[1], Qt::red);
    else
        ui->chromaticityWidget->removeResults();
}

// Reached from the diagram's switch and from showProfileResults(). Target and achieved value
// change together, so that the two can be compared; temperature and black luminance are the same
// in either system.
void DisplayIccProfileView::onChromaticityCoordinatesChanged(bool isUPrimeVPrime) {
    DisplayIccProfileModel::WhitePoint target;
    _model->getTargetWhitePoint(target);
    const DisplayIccProfileModel::WhitePoint& achieved = _model->results().whitePoint;
    ui->lblTargetWhitePoint->setText(target.temperature);
    ui->lblAchievedWhitePoint->setText(achieved.temperature);
    ui->lblTargetWhitexy->setText(isUPrimeVPrime ? target.uv : target.xy);
    ui->lblAchievedWhitexy->setText(isUPrimeVPrime ? achieved.uv : achieved.xy);
    ui->lblTargetBlackPoint->setText(_model->getTargetBlackLuminance());
    ui->lblAchievedBlackPoint->setText(_model->results().blackLuminance);
}

// --- Pictures, as the display shows them with its former profile and with the new one

void DisplayIccProfileView::populatePreviewImages() {
    ui->cbPreviewImages->clear();
    for (const QString& name : WorkspaceUtilities::getPreviewImagesList())
        ui->cbPreviewImages->addItem(name, previewImagePath(name));
    // The separator counts as an entry. Three pictures give 0 to 2, the separator 3 and
    // "Custom..." 4; without pictures "Custom..." stands alone at 0. The other methods rely on it
    // being last.
    if (ui->cbPreviewImages->count() > 0)
        ui->cbPreviewImages->insertSeparator(ui->cbPreviewImages->count());
    ui->cbPreviewImages->addItem(tr("Custom..."));
}

void DisplayIccProfileView::on_baButton_clicked() {
    // What was looked at last may be gone.
    LastImage image = LastImage::read();
    if (!QFileInfo(image.path).isFile()) {
        // A count of 1 means that there is only "Custom...", which has no data: the choice becomes
        // the user's own with an empty path. Otherwise the first picture is taken.
        image = {ui->cbPreviewImages->count() == 1, ui->cbPreviewImages->itemData(0).toString()};
        image.store();
    }
    const int last = ui->cbPreviewImages->count() - 1;
    // A picture that exists but is no longer in the list gives -1, and the box then shows no
    // choice.
    ui->cbPreviewImages->setCurrentIndex(image.isCustom ? last : ui->cbPreviewImages->findData(image.path));
    // Has to precede showImage(), which may replace the page by the one for choosing a picture.
    showView(ui->baPage, ui->baButton);
    showImage(image.path);
}

// True when the picture is there to be seen.
bool DisplayIccProfileView::showImage(const QString& path) {
    const bool after = ui->afterButton->isChecked();
    const bool exists = QFileInfo(path).isFile();
    // The last argument is true in one case: the former state is asked for and has no valid
    // profile. A missing file skips all this and leaves the old picture in _image, but its page
    // isn't shown then.
    if (exists)
        _image = whileWaiting(
            [&] { return _model->transformImage(path, after, !after && !_model->isBeforeProfileValid()); });
    const bool isShown = exists && !_image.isNull();
    ui->viewStackedWidget->setCurrentWidget(isShown ? ui->baPage : ui->customImagePage);
    // Before and after can be compared once there is both a picture and a made profile.
    for (QWidget* const control : std::initializer_list<QWidget*>{ui->beforeButton, ui->afterButton})
        control->setEnabled(isShown && _model->isMade());
    ui->btnRestoreImage->setEnabled(isShown);
    resizePage();
    // A missing file is no error, it just leads to the page for choosing one. The message is for a
    // file that is there but couldn't be transformed.
    if (exists && !isShown)
        MessageBox::critical(this, tr("Image error"),
                             tr("There was an error loading the specified image. Please make sure the image has an "
                                "embedded profile and it is an 8-bit image."));
    return isShown;
}

void DisplayIccProfileView::resizePage() {
    if (!_image.isNull() && ui->baPage->isVisible()) {
        // Scales in device pixels to stay sharp. For an area of 800 x 600 at a ratio of 1.5, a
        // picture of 3000 x 2000 becomes 1200 x 800 pixels and, with the ratio set on it, covers
        // 800 x 533. It starts from the full picture each time, so repeated resizing loses
        // nothing.
        const QSize size = ui->_reflectionContainerWidgetImage->getMainWidgetSize() * devicePixelRatioF();
        QPixmap shown = _image.scaled(size, Qt::KeepAspectRatio, Qt::SmoothTransformation);
        shown.setDevicePixelRatio(devicePixelRatioF());
        _imageLabel->setPixmap(shown);
    }
    ui->_reflectionContainerWidgetImage->refreshReflection();
}

void DisplayIccProfileView::on_afterButton_toggled(bool checked) {
    // One signal serves both ways, as unchecking this button means "before". If the model can't
    // load the profile, the picture stays as it is.
    if (checked ? _model->loadAfter() : _model->loadBefore())
        showImage(LastImage::read().path);
}

void DisplayIccProfileView::on_cbPreviewImages_activated(int index) {
    const bool isCustom = index == ui->cbPreviewImages->count() - 1;
    const QString path = isCustom ? WorkflowSettings::getInstance()->getLastLoadedCustomImageName()
                                  : ui->cbPreviewImages->itemData(index).toString();
    // Stored first, since showView() reads it to decide on the buttons for loading and restoring.
    LastImage{isCustom, path}.store();
    showView(ui->baPage, ui->baButton);
    showImage(path);
}

void DisplayIccProfileView::on_btnLoadImage_clicked() {
    const QString path = PageFiles::askToOpen(this, tr("Select Image"), QDir::homePath(), tr("Images (*.tif *.tiff)"));
    // An empty path means that the dialog was cancelled.
    if (!path.isEmpty())
        takeImage(path);
}

void DisplayIccProfileView::takeImage(const QString& path) {
    // Remembered only after it could be shown, so a file that fails doesn't replace the last good
    // one.
    if (showImage(path))
        LastImage{true, path}.store();
}

void DisplayIccProfileView::on_btnRestoreImage_clicked() {
    // Forgets the user's picture but stays with that kind. The empty path is no file, so
    // showImage() turns to the page for choosing one.
    LastImage{true, {}}.store();
    showImage({});
}

void DisplayIccProfileView::dragEnterEvent(QDragEnterEvent* event) {
    // Takes any drag; dropEvent() does the sorting, so that a wrong file gets a message.
    event->acceptProposedAction();
}

void DisplayIccProfileView::dropEvent(QDropEvent* event) {
    const QString path = FileUtility::getInstance()->takeFirstNameFromDroppedFileEvent(event);
    // A drop counts only while the page for choosing a picture is up.
    if (path.isEmpty() || !ui->customImagePage->isVisible())
        return;
    // Lower case lets "SCAN.TIF" pass as well.
    const QString suffix = QFileInfo(path).suffix().toLower();
    if (suffix == QLatin1String("tif") || suffix == QLatin1String("tiff"))
        takeImage(path);
    else
        MessageBox::critical(this, tr("Loading image"),
                             tr("There was an error loading the specified image. Only tiff images are supported."));
}

// --- Reminder and ambient light. The edition of the monitor maker has neither; elsewhere the tray application does
// them.

void DisplayIccProfileView::showMonitoring() {
    Customization* const edition = Customization::instance();
    const bool isOffered = edition->hasTrayApp() && edition->hasAmbientMonitoring();
    const bool isInstalled = Utilities::isTrayInstalled();
    // The note is for an edition that offers monitoring but lacks the installed application. Where
    // nothing is offered, the sections go without a word.
    _trayNote->setVisible(isOffered && !isInstalled);
    if (!isOffered || !isInstalled) {
        for (QWidget* const section : std::initializer_list<QWidget*>{
                 ui->profileReminderWidget, ui->ambientLightButtonWidget, ui->ambientMonitoringWidget})
            section->hide();
        return;
    }
    const DisplayIccProfileModel::MonitorProfile& choice = _model->monitoring();
    const QString mode = AmbientMonitoringModes::getModeTypeString().value(choice.ambientMode);
    ui->cbProfileReminder->setCurrentIndex(choice.reminder);
    ui->cbMonitorInterval->setCurrentIndex(ui->cbMonitorInterval->findData(QVariant::fromValue(choice.checkInterval)));
    ui->cbAmbientMonitorMode->setCurrentIndex(ui->cbAmbientMonitorMode->findText(mode));
    // Setting an index in code doesn't emit activated(), so the handler is called by hand to bring
    // the interval and the label in line.
    on_cbAmbientMonitorMode_activated(ui->cbAmbientMonitorMode->currentIndex());
}

void DisplayIccProfileView::on_cbProfileReminder_activated(int index) {
    _model->monitoring().reminder = index; // weeks
}

void DisplayIccProfileView::on_cbAmbientMonitorMode_activated(int index) {
    const QString text = ui->cbAmbientMonitorMode->itemText(index);
    // A text that isn't known, such as the empty one of index -1, counts as off.
    const eAmbientMonitoringMode mode =
        AmbientMonitoringModes::getModeTypeString().key(text, AmbientMonitoringMode_Off);
    _model->monitoring().ambientMode = mode;
    ui->checkIntervalWidget->setEnabled(mode != AmbientMonitoringMode_Off);
    ui->lblAmbientMode->setText(text);
}

void DisplayIccProfileView::on_cbMonitorInterval_activated(int index) {
    _model->monitoring().checkInterval = ui->cbMonitorInterval->itemData(index).value<AmbientLightReminderPeriod>();
}

void DisplayIccProfileView::on_ambientMonitoringButton_clicked(bool checked) {
    ui->ambientMonitoringWidget->setVisible(checked);
    ui->lblAmbientMode->setVisible(!checked); // says what is chosen in the folded section
}

#include "moc_DisplayIccProfileView.cpp"

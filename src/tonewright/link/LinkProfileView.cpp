/*
 * Runs the page that names a device link, shows the progress of its build and presents the
 * finished link. The model holds the link's name and file, and the workflow behind it holds the
 * two profiles and the settings. A finished build returns through onLinkFinished(), which clears
 * the old result before showing a new one. A dropped link goes the other way: its metadata is
 * checked in full, then its profiles are announced, and its settings are written into the record
 * last. The result page and the green step mark change together.
 */
#include "link/LinkProfileView.h"

#include "colour/PatchVec.h"
#include "engine/RefraxSDKWrapper.h"
#include "link/LinkProfileWorkflow.h"
#include "profile/ui_IccProfileForm.h"

#include <QFileInfo>

using namespace std::chrono_literals;

LinkProfileView::LinkProfileView(LinkProfileModel* model, QWidget* parent)
    : HotFolderProfileView(model, parent) {
    setObjectName(QStringLiteral("_linkProfileView"));
    // The version is among the link's settings, and a link carries no measurements.
    for (QWidget* const control :
         std::initializer_list<QWidget*>{ui->profileVersionButton, ui->profileVersionWidget, ui->versionLine,
                                         ui->includecxfWidget, ui->compareProfileButton})
        control->hide();
    showDisplayControls(false);
    // Connected once for the life of the page; onRunProgressTimer() decides when it ticks.
    connect(&_progressTimer, &QTimer::timeout, this, &LinkProfileView::showProgress);
}

void LinkProfileView::setProfileModel(IccProfileModel* model) {
    HotFolderProfileView::setProfileModel(model);
    // The cast isn't checked at run time, so a model of another class must not get here.
    auto* const links = static_cast<LinkProfileModel*>(model);
    connect(links, &LinkProfileModel::sgUpdateView, this, &LinkProfileView::onUpdateView);
    connect(links, &LinkProfileModel::sgProfileCreationFinish, this, &LinkProfileView::onLinkFinished);
    // The page starts without a result. onResetView() then refreshes it, and the model decides
    // whether it is ready to build.
    onClearLinkProfileResults();
    onResetView();
}

LinkProfileWorkflow* LinkProfileView::workflow() const {
    return static_cast<LinkProfileModel*>(profileModel())->workflow();
}

void LinkProfileView::showEvent(QShowEvent* event) {
    if (workflow()) // a saved workflow opens at its settings
        workflow()->setActiveWorkflowStep(WorkflowStep_DeviceLinkProfileSettings);
    HotFolderProfileView::showEvent(event);
    selectNameText();
}

void LinkProfileView::onResetView() {
    ui->createProfileButton->show();
    ui->cancelProfileButton->hide();
    // A link that the model still knows stays on show; only without one does the page go back to
    // its empty state.
    if (profileModel()->getLastProfileCreatedFileName().isEmpty())
        onClearLinkProfileResults();
    onUpdateView();
}

void LinkProfileView::followFiles() {
    HotFolderProfileView::followFiles();
    if (!workflow())
        return;
    // Has the workflow look at both profile files again and reload those that changed, before
    // their names are shown.
    workflow()->followProfiles();
    showProfileName();
}

// And those of the profiles that it links
void LinkProfileView::showProfileName() {
    if (!workflow())
        return;
    // Shows the file name without its folder. An empty path gives an empty name, so the label
    // keeps just its prefix.
    const auto name = [](const QString& path) { return QFileInfo(path).fileName(); };
    ui->lblSourceProfile->setText(tr("Source Profile: %1").arg(name(workflow()->profileName(LinkInput_Source))));
    ui->lblDestinationProfile->setText(
        tr("Destination Profile: %1").arg(name(workflow()->profileName(LinkInput_Destination))));
    ui->lblDeviceLinkProfile->setText(
        tr("Device Link Profile: %1").arg(name(profileModel()->getLastProfileCreatedFileName())));
}

void LinkProfileView::onUpdateView() {
    HotFolderProfileView::onUpdateView();
    profileModel()->notifyReadyToMakeProfile();
}

void LinkProfileView::onClearLinkProfileResults() {
    // The counterpart of showLink(): page and green mark must be reset together, or the step would
    // claim a link that isn't shown.
    ui->profileViewStackedWidget->setCurrentWidget(ui->profileNotGenPage);
    emit sgWorkflowStepSetGreen(WorkflowStep_DeviceLinkProfile, false);
}

// --- Building

QString LinkProfileView::objectionTo(const QString& name) const {
    // Only a blank name is judged here, and spaces alone count as blank. Other names go to the
    // base class.
    if (!name.trimmed().isEmpty() || !workflow())
        return HotFolderProfileView::objectionTo(name);
    return tr("The profile name can only be 60 characters long and can only contain the following characters: \n "
              "[a-z][A-Z][0-9]. _-+,\n Please remove all other characters from the name and try again.");
}

void LinkProfileView::on_cancelProfileButton_clicked() {
    if (workflow())
        workflow()->cancelProfile();
    onRunProgressTimer(false);
    // Disabled so that one build isn't cancelled twice.
    ui->cancelProfileButton->setEnabled(false);
}

void LinkProfileView::onRunProgressTimer(bool run) {
    if (run) {
        _progressTimer.start(1s);
        return;
    }
    _progressTimer.stop();
    // The empty text and -1 clear what showProgress() sent last; otherwise the last percentage
    // would remain.
    emit sgUpdateMetaInfo({});
    emit sgUpdateProgressValue(-1);
}

void LinkProfileView::showProgress() {
    // A negative value means that there is no progress to tell, and the display stays as it is
    // until the next tick.
    const int percent = workflow() ? workflow()->progress() : -1;
    if (percent < 0)
        return;
    emit sgUpdateProgressValue(percent);
    emit sgUpdateMetaInfo(QStringLiteral("%1%").arg(percent));
}

void LinkProfileView::onLinkFinished(bool result, const QString&, int status) {
    onProfileCreationFinish(result, status);
    onRunProgressTimer(false);
    // Goes first to the empty page, so without a link file nothing of an earlier result remains.
    // showLink() brings the result page back if there is one.
    onClearLinkProfileResults();
    const QString link = profileModel()->getLastProfileCreatedFileName();
    // Takes over the name that the file really got, with its suffix: a path ending in
    // links/press.icc names the profile press.icc.
    if (!link.isEmpty())
        profileModel()->setProfileName(QFileInfo(link).fileName());
    onUpdateView();
    if (!result)
        WorkFlow::msgError(tr("Error creating profile"));
    if (link.isEmpty())
        return;
    showLink();
    emit sgRebuildAssetView(WorkflowType_DeviceLinkProfile);

    // Tells whether the patches have spectral values under the condition that is selected for that
    // input; spectra under another condition don't count.
    const auto hasSpectra = [this](eLinkInput input) {
        TestChartInfo& chart = workflow()->testChartInfo(input);
        return YKCT::PatchVec(chart.getTestChartPatches())
            .hasMeasuredColor(YKCT::ByFirstColorSpace(YK_SPECTRAL), chart.selectedMeasurementCondition);
    };
    // Asks for the shown type, not the recorded one, which the present profiles may not allow. One
    // input without spectra is enough for the warning.
    if (workflow()->shownLinkType() == LinkType_Spectral &&
        !(hasSpectra(LinkInput_Source) && hasSpectra(LinkInput_Destination)))
        WorkFlow::msgWarning(tr("The link matches colors only: a spectral link needs two profiles that were made from "
                                "spectral measurements."));
}

// The page's link, which was made of the profiles and settings that there are now.
void LinkProfileView::showLink() {
    showProfileName();
    ui->_titleLabel->setText(QFileInfo(profileModel()->getLastProfileCreatedFileName()).fileName());
    ui->profileViewStackedWidget->setCurrentWidget(ui->linkResultsPage);
    emit sgWorkflowStepSetGreen(WorkflowStep_DeviceLinkProfile, true);
}

// --- Opening a link

void LinkProfileView::recallProfile(const QString& path) {
    HotFolderProfileView::recallProfile(path);
    // The base class may not have taken the file. Only when the model names this very path is
    // there a link to show.
    if (profileModel()->getLastProfileCreatedFileName() == path)
        showLink();
}

void LinkProfileView::onProfileDropped(const QString& path) {
    if (!workflow() || path.isEmpty())
        return;
    AttributeMap metadata;
    RefraxSDKWrapper::getAttachedMetadata(path, metadata);
    // This attribute marks a device link's metadata; without it the page and the workflow stay
    // untouched.
    if (!metadata.contains("LinkBlackGenerationType")) {
        WorkFlow::msgWarning(tr("This file is damaged, or it is no device link made by this program:\n%1").arg(path));
        return;
    }
    const struct {
        QString key;
        QString notThere;
        void (LinkProfileView::*load)(const QString&);
    } profiles[] = {
        {"DeviceLinkSourceProfileName", tr("Cannot load source profile:\n%1"),
         &LinkProfileView::sgSourceProfileDropped},
        {"DeviceLinkDestinationProfileName", tr("Cannot load destination profile:\n%1"),
         &LinkProfileView::sgDestinationProfileDropped},
    };
    // Both profiles are checked before either is announced. If the source is fine and the
    // destination is missing, the drop ends here and the source that was loaded before stays.
    for (const auto& profile : profiles) {
        if (!metadata.contains(profile.key))
            continue;
        RememberedFile file(metadata[profile.key], metadata.value(profile.key + LinkProfileInfo::sumSuffix));
        if (file.look() == RememberedFile::State::Missing || !LinkProfileWorkflow::canLoad(file.path())) {
            WorkFlow::msgWarning(profile.notThere.arg(file.path()));
            return;
        }
        // The path is read back after look() and replaces the stored one, so the signals and the
        // record below use the file that was checked.
        metadata[profile.key] = file.path();
    }
    for (const auto& profile : profiles)
        if (metadata.contains(profile.key))
            emit(this->*profile.load)(metadata[profile.key]);

    // What the link doesn't name gets its default.
    AttributeMap settings;
    LinkProfileInfo().getAttributeMap(settings);
    // Defaults go in first and the link's own values over them; the other way round, the defaults
    // would win.
    settings.insert(metadata);
    workflow()->info().updateFromAttributeMap(settings);
    emit workflow()->sgUpdateView();
}

#include "moc_LinkProfileView.cpp"

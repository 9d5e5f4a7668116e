/*
 * Fits the shared profile page to the printer workflows and reports their state to the rest of the
 * program. While a build runs, a timer polls the model for its percentage; at the end
 * onProfileCreationFinish stops it, lets the base class show the result, and either marks the
 * steps as done or explains the failure. Whether a profile exists decides both the green steps and
 * whether the user may go on to the next workflow. A finished file can also be loaded, and its
 * gamut is then read from its own table.
 */
#include "printer/settings/PrinterIccProfileView.h"

#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3MeasurementFile.h"
#include "foundation/MessageBox.h"
#include "printer/settings/SettingsPage.h"
#include "profile/EditProfileList.h"
#include "profile/ui_IccProfileForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/BasicWorkflows.h"

#include <QBoxLayout>

PrinterIccProfileView::PrinterIccProfileView(HotFolderProfileModel* model, QWidget* parent)
    : HotFolderProfileView(model, parent) {
    showDisplayControls(false);
    // The form is shared with other pages, so what this one doesn't use is hidden and not removed.
    for (QWidget* const unused : QList<QWidget*>{ui->profileVersionButton, ui->profileVersionWidget,
                                                 ui->versionLine, // the settings page has it
                                                 ui->gamutButton, ui->resultsButton, ui->lutsButton, ui->baButton})
        unused->hide();
    ui->titleBarWidget->show();
    ui->_openEditGamutListButton->show();
    setVisableGamutDisplayButtons(true);

    // The cast is unchecked: widget_3 must keep a box layout in the form.
    auto* const column = static_cast<QBoxLayout*>(ui->widget_3->layout());
    // The position is looked up from the gamut widget, so the note stays next to it if the form
    // gains other rows.
    placeSavedNote(column, column->indexOf(ui->gamutWidget));
    column->setSpacing(10); // the gamut keeps its room also on a low screen
    column->setContentsMargins(20, 10, 20, 10);

    // Four looks a second. The timer only starts with onRunProgressTimer(true).
    _progressTimer.setInterval(250);
    connect(&_progressTimer, &QTimer::timeout, this, &PrinterIccProfileView::onTimeout);
    connect(model, &IccProfileModel::sgProfileCreationFinish, this, &PrinterIccProfileView::onProfileCreationFinish);
    connect(model, &IccProfileModel::sgProfileLoaded, this, &PrinterIccProfileView::onProfileLoaded);
}

void PrinterIccProfileView::onUpdateView() {
    HotFolderProfileView::onUpdateView();
    ui->includecxfWidget->setVisible(!isBasicPrinterWorkflow(ActiveWorkflow::type));
    ui->_enableCxfChk->setChecked(profileModel()->isCxfDataEnabled());
    // Calls the base class's version on purpose. The override would also write the value back to
    // the model that it has just been read from.
    IccProfileView::on__enableCxfChk_clicked(profileModel()->isCxfDataEnabled());
}

void PrinterIccProfileView::on__enableCxfChk_clicked(bool checked) {
    IccProfileView::on__enableCxfChk_clicked(checked);
    profileModel()->setCxfDataEnabled(checked);
}

// Runs after the base class, whose reset would otherwise come on top of the note and the marks set
// here.
void PrinterIccProfileView::onResetView() {
    HotFolderProfileView::onResetView();
    showWhereToChooseIt();
    const bool isMade = !profileModel()->getLastProfileCreatedFileName().isEmpty();
    markSteps(isMade);
    if (!isMade && ActiveWorkflow::type != WorkflowType_PrinterProfileLinearization) // which goes on without a profile
        emit sgEnableIterativeWorkflow(false);
}

// A profile has its settings, also when nobody looked at them since the program began.
void PrinterIccProfileView::markSteps(bool isMade) {
    emit sgWorkflowStepSetGreen(WorkflowStep_IccProfile, isMade);
    if (isMade)
        emit sgWorkflowStepSetGreen(WorkflowStep_ProfileSettings, true);
}

void PrinterIccProfileView::onWorkFlowTypeChanged() {
    clearProfileSaved();
    ui->compareProfileButton->setEnabled(false);
    IccProfileView::onWorkFlowTypeChanged();
}

// --- Building

void PrinterIccProfileView::on_cancelProfileButton_clicked() {
    profileModel()->onCancelProfileCreation();
    // The disabled button is also the sign for onTimeout that the build was given up, so no
    // further percentages appear while it ends.
    ui->cancelProfileButton->setEnabled(false); // the build ends by itself a moment later
}

void PrinterIccProfileView::onRunProgressTimer(bool run) {
    if (run)
        return _progressTimer.start();
    _progressTimer.stop();
    // Empty text and -1 clear the display; -1 lies outside the range that onTimeout sends.
    emit sgUpdateMetaInfo({});
    emit sgUpdateProgressValue(-1);
}

void PrinterIccProfileView::onTimeout() {
    // A negative value means that there is no percentage to show yet.
    const int percent = profileModel()->printerProgress();
    if (percent < 0 || !ui->cancelProfileButton->isEnabled()) // or given up
        return;
    emit sgUpdateProgressValue(percent);
    emit sgUpdateMetaInfo(tr("%1%").arg(percent));
}

void PrinterIccProfileView::onProfileCreationFinish(bool result, const QString& error, int status) {
    // Stopped first, so no late tick can write a percentage over the result.
    onRunProgressTimer(false);
    IccProfileView::onProfileCreationFinish(result, status);
    showWhereToChooseIt();
    const bool isMade = okToDisplay(result, status);
    markSteps(isMade);
    if (isMade) {
        emit sgRebuildAssetView(ActiveWorkflow::type);
        return;
    }
    clearProfileSaved(); // whoever leaves now is asked
    // Neither case needs a message: the user cancelled the build, or the profile was made and the
    // trouble with saving it has been told already.
    const bool isCancelled = !result && status == YK_STOPPED;
    const bool isTold = result && status == IccProfileModel::CreationStatus_NotSavedEverywhere;
    if (!isCancelled && !isTold)
        explain(error, status);
}

// Most of what makes a chart useless is a page that was measured in place of another.
void PrinterIccProfileView::explain(const QString& error, int status) {
    switch (status) {
    case YK_TARGET_DATA_INVALID:
    case YK_PATCHES_VARY:
    case YK_WHITE_DARKER_THAN_PATCHES:
    case YK_WHITE_DARKER_THAN_BLACK:
        // The engine's own text is replaced here, because these states share one likely cause that
        // the user can put right.
        return giveErrorForStatus(tr("The measured colors don't fit the test chart."), status,
                                  tr("Perhaps a page was measured in place of another. Look on the measurement page "
                                     "for patches whose two colors differ, and measure their page again. If the "
                                     "measurements come from another program, its file may name the inks wrongly."));
    case YK_GAMUT_NOT_SUPPORTED:
        // Here the engine's text stays and the advice is added to it.
        return giveErrorForStatus(error, status,
                                  tr("A profile needs a chart on which every ink can be told from the others. Grays "
                                     "alone, or patches without black, are not enough."));
    default:
        return giveErrorForStatus(error, status);
    }
}

// --- The profile that is there

void PrinterIccProfileView::showWhereToChooseIt() {
    showSavedNote(tr("Choose it in your photo program or RIP when you print, and switch the printer driver's own color "
                     "management off."));
}

// Its own table tells the gamut. So profiles without their measurements can be shown, and no question is asked.
bool PrinterIccProfileView::loadNewProfile(const QString& path, bool reset) {
    const auto refuse = [this](const QString& text) {
        MessageBox::critical(this, tr("Profile loading error"), text);
        return false;
    };
    if (RefraxSDKWrapper::getProfileDeviceType(path) == ProfileDeviceType_None)
        return refuse(tr("Unsupported profile type."));
    QList<YKCT::Patch> patches;
    if (!SettingsPage::attempt(
            [&] { return Cxf3MeasurementFile::loadDataFromA2B(path, patches, IlluminationMode_M2); }))
        return refuse(tr("Error loading data from profile."));
    return createNewGamut(patches, true, path, reset);
}

// The counterpart to onResetView, which bars the way on while there is no profile.
void PrinterIccProfileView::onProfileLoaded() {
    IccProfileView::onProfileLoaded();
    emit sgEnableIterativeWorkflow(true);
}

void PrinterIccProfileView::on_compareProfileButton_clicked() {
    profileList().show();
    // show() alone leaves a list that is already open behind other windows.
    profileList().raise();
}

#include "moc_PrinterIccProfileView.cpp"

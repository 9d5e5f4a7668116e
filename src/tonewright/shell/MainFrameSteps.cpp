/*
 * Begins workflows and swaps the page in the scroll area. startWorkflow asks whether the current
 * workflow may end, then selectWorkflow has the pages made, creates the new workflow and gets its
 * models ready. That path and the navigator's step buttons both end in onWorkflowButtonPressed,
 * which looks up the row of the step and shows its page. The lookups go by _steps and _workflows,
 * which are filled from _pages, so makePages has to run before a step of a new type is shown.
 * onHomeButtonClicked leads back to the start page.
 */
#include "shell/MainFrame.h"

#include "assets/AssetsModel.h"
#include "display/measurement/DisplayUtility.h"
#include "foundation/Customization.h"
#include "foundation/OverrideCursor.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplaySelector.h"
#include "shell/LandingsView.h"
#include "shell/OutdatedProfiles.h"
#include "shell/WorkflowSelector.h"
#include "shell/pages/PageGroups.h"
#include "ui_MainFrameForm.h"
#include "vocabulary/BasicWorkflows.h"
#include "widgets/iPhotoButton.h"
#include "workflow/ModelFactory.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"

#include <QCoreApplication>

// How the main window begins a workflow and goes from step to step.

namespace {

// Whether there are workflow files of that type.
bool hasWorkflowFiles(eWorkflowType type) {
    // A type that isn't listed counts as having files, so a new one without them needs a case
    // here.
    switch (type) {
    case WorkflowType_DisplayQA:
    case WorkflowType_DisplayUniformity:
    case WorkflowType_ProjectorQA:
    case WorkflowType_SwatchbayProof:
    case WorkflowType_LightingTool:
    case WorkflowType_PatchSetEditor:
    case WorkflowType_LoadCalibration:
    case WorkflowType_AdvancedEditor:
        return false;
    default:
        return true;
    }
}

// Whatever joins a window comes last for the Tab key. A page belongs where it stands.
void orderByPlace(const QWidget* page, QWidget* last) {
    // Collected first and relinked afterwards, since setTabOrder changes the very chain that this
    // loop walks. The walk ends at the first widget outside the page; the chain is a ring, so at
    // the latest it ends at the page itself.
    QList<QWidget*> parts;
    for (QWidget* part = page->nextInFocusChain(); page->isAncestorOf(part); part = part->nextInFocusChain())
        if (part->focusPolicy() & Qt::TabFocus && part->parentWidget()->focusProxy() != part)
            parts += part;
    // The anchor moves along: with parts a, b and c the calls are (last, a), (a, b), (b, c).
    for (QWidget* const part : parts)
        QWidget::setTabOrder(std::exchange(last, part), part);
}

} // namespace

// --- A workflow begins

void MainFrame::startWorkflow(eWorkflowType type, TestChartColorSpace space) {
    if (!mayEndWorkflow())
        return;
    WorkflowSettings* const settings = WorkflowSettings::getInstance();
    // The flag is set only if easy mode was off, so onHomeButtonClicked ends a mode that was
    // switched on here but leaves alone one that was on before.
    if (type == WorkflowType_ScannerProfile && !settings->getUseEasyMode()) {
        settings->setUseEasyMode(true);
        _scannerEasyModeTemporary = true;
    }
    selectWorkflow(type, space);
}

// The result says whether the type has pages at all, not whether new ones were made. Tables and
// connections are renewed only when make() returns true.
bool MainFrame::makePages(eWorkflowType type) {
    if (_pages->make(type)) {
        _steps = _pages->steps();
        _workflows = _pages->workflows();
        connectWires();
    }
    return PageGroups::hasPagesFor(type);
}

void MainFrame::selectWorkflow(eWorkflowType type, TestChartColorSpace space) {
    forgetUnsavedWork();
    // Has to precede onWorkFlowTypeChanged, which takes the prepare functions and the first step
    // from these tables.
    makePages(type);
    DisplaySelector* const displays = DisplaySelector::getInstance();
    if (displays->getCurrentDisplayIndex() == absentDisplay) // which was the last workflow's
        displays->setCurrentDisplayIndex(-1);
    WorkFlow::newWorkFlow(type);
    onWorkFlowTypeChanged(type, space);
    const bool isLanding = _workflowModel->getActiveWorkflowStep() == WorkflowStep_LandingPage;
    ui->splitter->setStyleSheet(isLanding ? QStringLiteral("splitterHorWorkflow")
                                          : QStringLiteral("splitterHorAssets"));
    if (!isLanding)
        ui->_scrollArea->setFocus(); // the button that had it is gone; the Tab key leads into the page
    // Comes last, since a Yes to its question emits sgLoadCalibration, which can begin another
    // workflow from within this call.
    _outdatedProfiles->onWorkflowLeft();
}

void MainFrame::onWorkFlowTypeChanged(eWorkflowType type, TestChartColorSpace space) {
    const OverrideCursor wait(Qt::WaitCursor);
    const bool isEasy = WorkflowSettings::getInstance()->getUseEasyMode();
    _printerModels.beginWorkflow(type); // a file that announces its type has records of its own
    updateWorkflowType(type, space);
    updateButtonState(type);
    ui->_workflowFrame->turnEasyMode(isEasy);
    ui->_workflowFrame->goFirst(false);
    checkBackAndPreviousButtonStatus();
    _helpButton->setVisible(!isEasy);
    // Has to follow updateWorkflowType, which shows this button in either mode. The other way
    // round, it would stay visible in easy mode.
    _assetsButton->setVisible(!isEasy);
    showHelp(isEasy);
}

void MainFrame::updateWorkflowType(eWorkflowType type, TestChartColorSpace space) {
    if (type == WorkflowType_Unknown)
        return;
    WorkflowModel::setWorkflowType(type, space);
    _workflowModel->updateView();
    emit _assets->sgRebuildAssetView(type);

    // Points into _workflows, so no prepare function may have that table replaced before firstStep
    // is read below.
    const WorkflowStart* const workflow = findWorkflow(type);
    // A false holds for one workflow only: the flag is true again at once, so the next workflow
    // gets its data initialized.
    const bool initialize = std::exchange(_initializeData, true);
    // Unlike findWorkflow, which stops at the first match, this prepares each row that names the
    // type, and does so before the first page appears.
    for (const WorkflowStart& row : std::as_const(_workflows)) {
        if (row.types.contains(type) && row.prepare)
            row.prepare(type, space, initialize);
    }
    const eWorkflowStep withoutPage =
        type == WorkflowType_ProfileManagement ? WorkflowStep_ProfileManagement : WorkflowStep_Unknown;
    onWorkflowButtonPressed(workflow ? workflow->firstStep : withoutPage);
    _assetsButton->show();
    _homeButton->show();
}

const WorkflowStart* MainFrame::findWorkflow(eWorkflowType type) const {
    const auto found = std::find_if(_workflows.begin(), _workflows.end(),
                                    [type](const WorkflowStart& row) { return row.types.contains(type); });
    return found == _workflows.end() ? nullptr : &*found;
}

void MainFrame::updateButtonState(eWorkflowType type) {
    // Outside easy mode, data analysis shows Load but not Save, while display QA shows neither.
    const bool show = !WorkflowSettings::getInstance()->getUseEasyMode() && hasWorkflowFiles(type);
    _loadWorkflowButton->setVisible(show);
    _saveWorkflowButton->setVisible(show && type != WorkflowType_DataAnalysis); // which no file holds
}

void MainFrame::onIterativeDisplay() {
    startWorkflow(WorkflowType_DisplayProfile, TestChartColorSpace_Unset);
}

void MainFrame::onIterativeDisplayQA() {
    startWorkflow(WorkflowType_DisplayQA, TestChartColorSpace_Unset);
}

void MainFrame::onIterativeProjector() {
    startWorkflow(WorkflowType_ProjectorProfile, TestChartColorSpace_Unset);
}

void MainFrame::onIterativeProjectorQA() {
    startWorkflow(WorkflowType_ProjectorQA, TestChartColorSpace_Unset);
}

void MainFrame::onLoadCalibration() {
    startWorkflow(WorkflowType_LoadCalibration, TestChartColorSpace_Unset);
}

void MainFrame::onEnableDisplayQA(bool enable) {
    ui->_workflowFrame->onEnableDisplayQAButton(enable && PageGroups::hasPagesFor(WorkflowType_DisplayQA));
}

// --- The start page

void MainFrame::initLandingsPage() {
    _showHelp = false;
    ui->_assetView->deselect();
    ui->_infoDetails->onFileSelected({});
    ui->leftAssetStackWidget->setCurrentWidget(plainLeftPage());
    for (iPhotoButton* const button :
         {_loadWorkflowButton, _saveWorkflowButton, _assetsButton, _homeButton, _helpButton})
        button->hide();
    _selector->showSections();
}

// No way leads back to what there is. A basic workflow's profile is made first, where the user can see it.
void MainFrame::onHomeButtonClicked() {
    // Its page tells by itself, once the monitor is as it was.
    const bool isLoading = WorkflowModel::getWorkflowType() == WorkflowType_LoadCalibration;
    WorkflowView& navigator = *ui->_workflowFrame;
    // A pending profile has to be finalized; otherwise the loss of unsaved work has to be
    // accepted. A false from either one stops the way home.
    if (navigator.isProfilePending() ? !navigator.finalizeBasicWorkflow() : !mayLoseUnsavedWork())
        return;
    forgetUnsavedWork();
    ui->splitter->setStyleSheet(QStringLiteral("splitterHorWorkflow"));
    // Done ahead of the check for the start page, so that the borrowed easy mode ends even if that
    // page is already active.
    if (std::exchange(_scannerEasyModeTemporary, false))
        WorkflowSettings::getInstance()->setUseEasyMode(false);
    if (_workflowModel->getActiveWorkflowStep() == WorkflowStep_LandingPage)
        return;
    ui->_workflowFrame->turnEasyMode(false);
    onWorkflowButtonPressed(WorkflowStep_LandingPage);
    initLandingsPage();
    _selector->loadLastColorspace();
    if (!isLoading)
        DisplayUtility::leaveWorkflow();
    // The monitor's cable may have been plugged in since. First, since the next line may begin to speak with it.
    if (!_selector->hasAdvancedEditor() && !(isLoading && OutdatedProfiles::isMonitorChanging()))
        Customization::instance()->showAdvancedEditorWorkflow();
    if (!isLoading)
        _outdatedProfiles->onWorkflowLeft();
}

// --- Steps

const StepPage* MainFrame::findPage(eWorkflowStep step) const {
    // A row with an empty list of types never matches here, so the rows in _steps need theirs
    // filled in. Null means that the step has no page in this workflow.
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const auto found = std::find_if(_steps.begin(), _steps.end(), [&](const StepPage& row) {
        return row.steps.contains(step) && row.types.contains(type);
    });
    return found == _steps.end() ? nullptr : &*found;
}

void MainFrame::onWorkflowButtonPressed(eWorkflowStep step) {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const bool isLanding = step == WorkflowStep_LandingPage;
    // Points into _steps and is still read after onShow, which therefore must not have that table
    // replaced.
    const StepPage* const page = findPage(step);
    _workflowModel->setActiveWorkflowStep(step);
    // For a step without a page this becomes Unknown, while the model keeps the step that was
    // asked for.
    _currentStep = page || isLanding ? step : WorkflowStep_Unknown;

    ui->_titleWidget->setVisible(page);
    ui->_titleLabel->setText(page ? tr(page->title) : QString());
    ui->_resultsWidget->setVisible(page && page->showsResults);
    ui->_lblWriteProtect->hide();
    ui->_workflowFrame->setHidden(isLanding);
    ui->_workflowActionFrame->setHidden(isLanding);
    if (isLanding) {
        showPage(_landingsView.get());
        updateHelpForStep();
        return;
    }
    showPageData(page ? page->data : PageData::Usual);
    ui->_importButton->setText(page && page->loadText ? tr(page->loadText) : tr("Load"));
    checkAndHidePatchViewer(step);
    if (page && page->onShow)
        page->onShow();
    showPage(page ? page->page : nullptr);

    ui->_workflowFrame->buildWorkflowSteps();
    updateButtonState(type);
    ui->_workflowFrame->virtualClick(step);
    checkBackAndPreviousButtonStatus();
    const bool hasBack = type != WorkflowType_LightingTool && (!page || page->hasBack);
    ui->_backButton->setVisible(hasBack);
    ui->_backLabel->setVisible(hasBack);
    updateHelpForStep();
}

void MainFrame::showPage(QWidget* page) {
    // The former page gets its event while it is still in place. It is then taken out, because
    // setWidget deletes the widget it replaces, and the tables still point to that page.
    if (QWidget* const former = ui->_scrollArea->widget()) {
        QEvent left(PageLeftEvent);
        QCoreApplication::sendEvent(former, &left);
        ui->_scrollArea->takeWidget();
    }
    // Follows onShow, so a page that disables the button there is overruled. It has to do so when
    // it is shown, further down.
    ui->_saveButton->setEnabled(true); // unless the page has nothing to save and says so
    if (!page)
        return;
    ui->_scrollArea->setWidget(page);
    page->show();
    orderByPlace(page, ui->_scrollArea);
}

// Pages of basic workflows, and the tool that measures light, neither load nor save data.
bool MainFrame::hasPageData(eWorkflowType type) {
    switch (type) {
    case WorkflowType_DisplayProfileEasy:
    case WorkflowType_ProjectorProfileEasy:
    case WorkflowType_ScannerProfile:
    case WorkflowType_ScannerProfileSecond:
    case WorkflowType_LightingTool:
        return false;
    default:
        return !isBasicPrinterWorkflow(type) && !Customization::isTrellan();
    }
}

void MainFrame::showPageData(PageData data) {
    const bool isUsual = hasPageData(WorkflowModel::getWorkflowType());
    // LoadOnly in an easy display workflow, for example: isUsual is false, load is true and save
    // is false. Load then stands alone, and the buttons for workflow files are disabled.
    const bool load = data == PageData::Usual ? isUsual : data != PageData::None;
    const bool save = load && data != PageData::LoadOnly && data != PageData::Import;
    ui->_settingsLabel->setVisible(load && data != PageData::Import);
    ui->_importButton->setVisible(load);
    ui->_importButton->setStyleSheet(save ? QStringLiteral("mac_btn_left") : QStringLiteral("mac_btn_single"));
    ui->_saveButton->setVisible(save);
    _loadWorkflowButton->setEnabled(isUsual);
    _saveWorkflowButton->setEnabled(isUsual);
    // A step with the usual page data replaces the saved workflows on the left by the assets, and
    // brings back buttons that the start page had hidden.
    if (isUsual && ui->leftAssetStackWidget->currentWidget() == ui->myWorkflowPage) {
        showLeftPage(ui->assetsPage);
        for (iPhotoButton* const button : {_assetsButton, _homeButton, _helpButton})
            button->show();
    }
}

void MainFrame::checkBackAndPreviousButtonStatus() {
    // Sets only what the buttons look like and are called: where there is no further step they
    // read "Home", but a click still goes to the navigator.
    const bool canGoNext = ui->_workflowFrame->canGoNext();
    ui->_nextButton->setStyleSheet(canGoNext ? QStringLiteral("wizard_btn_next") : QStringLiteral("wizard_btn_home"));
    ui->_nextLabel->setText(canGoNext ? tr("Next") : tr("Home"));
    const bool canGoBack = ui->_workflowFrame->canGoPrevious();
    ui->_backButton->setStyleSheet(canGoBack ? QStringLiteral("wizard_btn_back") : QStringLiteral("wizard_btn_home"));
    ui->_backLabel->setText(canGoBack ? tr("Previous") : tr("Home"));
    ui->_nextButton->setAccessibleName(ui->_nextLabel->text());
    ui->_backButton->setAccessibleName(ui->_backLabel->text());
}

void MainFrame::on__nextButton_clicked() {
    ui->_workflowFrame->goNext();
    checkBackAndPreviousButtonStatus();
}

void MainFrame::on__backButton_clicked() {
    ui->_workflowFrame->goPrevious();
    checkBackAndPreviousButtonStatus();
}

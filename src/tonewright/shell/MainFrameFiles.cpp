/*
 * Brings files from dialogs, the asset tree and dropped profiles to the pages. Saving and loading
 * workflows only ask for a path and send it out by signal; whoever is connected does the reading
 * and writing. Folder, filter and suffix come from the entry for the current workflow type, with
 * the printers' entry as fallback. A dropped profile goes to the first collected workflow that
 * fits the type and can open profiles.
 */
#include "shell/MainFrame.h"

#include "assets/AssetTreeView.h"
#include "assets/AssetsModel.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Logger.h"
#include "shell/PageGroup.h"
#include "ui_MainFrameForm.h"
#include "vocabulary/Exception.h"
#include "widgets/PageFiles.h"
#include "widgets/iPhotoButton.h"
#include "workflow/StepFiles.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>

// How files come into the pages, and workflows into files.

namespace {

// The printers' for workflows without files of their own
const WorkflowFiles& filesOf(eWorkflowType type) {
    // The fallback is dereferenced unchecked, so PrinterProfilePro must always have an entry.
    const WorkflowFiles* const files = WorkflowFiles::of(type);
    return files ? *files : *WorkflowFiles::of(WorkflowType_PrinterProfilePro);
}

QString filterOf(const WorkflowFiles& files, const char* text) {
    // The text is translated at run time and has to be marked for the context MainFrame where it
    // is written. Its %1 takes the suffix: with .abc, "(*%1)" becomes "(*.abc)".
    return MainFrame::tr(text).arg(QLatin1String(files.suffix));
}

} // namespace

// --- Workflows

void MainFrame::onSaveWorkFlowButtonClicked() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const WorkflowFiles& files = filesOf(type);
    const bool isQuality = type == WorkflowType_PrinterQA; // whose workflows are saved for CMYK only
    const QString folder =
        isQuality ? WorkspaceUtilities::getPrinterQAWorkflowPath(TestChartColorSpace_CMYK) : files.folder();
    const char* const filter =
        isQuality ? QT_TRANSLATE_NOOP("MainFrame", "PrinterQA Workflow Files (*%1)") : files.filter;
    RememberedFile& file = WorkFlow::getInstance()->_file;
    file.look(); // it may have another name by now
    // Only the last suffix is cut off, so "chart.v2.abc" suggests "chart.v2". A workflow without a
    // file has an empty name and gets the default below.
    const QString name = QFileInfo(file.path()).completeBaseName();
    const QString path = PageFiles::askToSave(this, tr("Save Workflow File"), folder,
                                              name.isEmpty() ? tr("My workflow") : name, filterOf(files, filter));
    if (path.isEmpty())
        return;
    emit sgSaveWorkFlow(path);
    // Sent after the save signal, so that the tree can pick up the new file.
    emit _assets->sgRebuildAssetView(type);
}

void MainFrame::onLoadWorkFlowButtonClicked() {
    const WorkflowFiles& files = filesOf(WorkflowModel::getWorkflowType());
    const QString path =
        PageFiles::askToOpen(this, tr("Load Workflow File"), files.folder(), filterOf(files, files.filter));
    if (!path.isEmpty())
        emit sgLoadWorkFlow(path);
}

void MainFrame::onEnableWorkflowButton(eWorkflowButton button, bool enable) {
    if (button == WorkflowButton_Load)
        _loadWorkflowButton->setEnabled(enable);
    else if (button == WorkflowButton_Save)
        _saveWorkflowButton->setEnabled(enable);
    else
        Logger::general().error(sourceLocation(),
                                QStringLiteral("MainFrame::onEnableWorkflowButton(): Unknown button code."));
}

// --- The data of a page

void MainFrame::on__importButton_clicked() {
    emit sgImportButtonPressed(_currentStep);
}

void MainFrame::on__saveButton_clicked() {
    emit sgSaveButtonPressed(_currentStep);
}

// --- Assets

void MainFrame::on_assetsRefresh_clicked() {
    emit _assets->sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

void MainFrame::onFileSelectedForLoading(const QModelIndex& row) {
    // A row without a path is passed over.
    const QString path = ui->_assetView->pathOf(row);
    if (!path.isEmpty())
        ui->_workflowFrame->onFileOpened(path);
}

void MainFrame::onIccProfileDropped(const QString& path) {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    // The list holds only workflows whose pages were made. Where none fits the current type, or
    // the one that does can't open profiles, the drop has no effect.
    const auto workflow = std::ranges::find_if(
        _workflows, [type](const WorkflowStart& row) { return row.types.contains(type) && row.openProfile; });
    if (workflow == _workflows.end())
        return;
    // Slots are called from Qt's event loop, which exceptions must not cross. Whatever the check
    // or openProfile throws ends in the log, and the drop is abandoned.
    try {
        const bool isValid =
            RefraxSDKWrapper::getInstance()->isProfileValid(path, WorkflowModel::getColorSpace(), type);
        // A device link workflow opens the file even if the check turns it down.
        if (isValid || type == WorkflowType_DeviceLinkProfile) // the check has told the user why not
            workflow->openProfile(path);
    } catch (const Exception&) {
        Logger::general().error(sourceLocation(), QStringLiteral("CMD caught exception; command canceled."));
    } catch (...) {
        Logger::general().error(sourceLocation(), QStringLiteral("CMD caught unexpected exception; command canceled."));
    }
}

void MainFrame::offerToCopyProfile(const QString& path) {
    QString folder = WorkspaceUtilities::getSystemProfilePath();
    // The tree is rebuilt only when the prompt reports success; otherwise it stays as it is.
    if (WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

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
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

// How files come into the pages, and workflows into files.

namespace {

// Where workflows of a type are saved, and how such files are called.
struct WorkflowFiles {
    eWorkflowType type; // Unknown: all others
    const char* suffix;
    const char* filter; // %1 stands for the suffix
    QString (*folder)();
};

const WorkflowFiles workflowFiles[] = {
    {WorkflowType_DisplayProfile, ".dwxf", QT_TRANSLATE_NOOP("MainFrame", "Display Workflow Files (*%1)"),
     &WorkspaceUtilities::getDisplayWorkflowPath},
    {WorkflowType_ProjectorProfile, ".pjxf", QT_TRANSLATE_NOOP("MainFrame", "Projector Workflow Files (*%1)"),
     &WorkspaceUtilities::getProjectorWorkflowPath},
    {WorkflowType_MeasureChart, ".cwxf", QT_TRANSLATE_NOOP("MainFrame", "Measure Chart Workflow Files (*%1)"),
     [] { return WorkspaceUtilities::getMeasureChartWorkflowPath(WorkflowModel::getColorSpace()); }},
    {WorkflowType_MeasureReferenceChart, ".rwxf",
     QT_TRANSLATE_NOOP("MainFrame", "Measure Reference Workflow Files (*%1)"),
     [] { return WorkspaceUtilities::getMeasureReferenceWorkflowPath(WorkflowModel::getColorSpace()); }},
    {WorkflowType_DeviceLinkProfile, ".lwxf",
     QT_TRANSLATE_NOOP("MainFrame", "Device Link Profiling Workflow Files (*%1)"),
     &WorkspaceUtilities::getDeviceLinkProfileWorkflowPath},
    {WorkflowType_Unknown, ".pwxf", QT_TRANSLATE_NOOP("MainFrame", "Printer Workflow Files (*%1)"),
     [] {
         return WorkspaceUtilities::getPrinterWorkflowPath(WorkflowModel::getWorkflowType(),
                                                           WorkflowModel::getColorSpace());
     }},
};

// Quality workflows of printers are saved for CMYK only.
const WorkflowFiles savedQualityWorkflows{
    WorkflowType_PrinterQA, ".pwxf", QT_TRANSLATE_NOOP("MainFrame", "PrinterQA Workflow Files (*%1)"),
    [] { return WorkspaceUtilities::getPrinterQAWorkflowPath(TestChartColorSpace_CMYK); }};

const WorkflowFiles& filesOf(eWorkflowType type) {
    return *std::find_if(std::begin(workflowFiles), std::end(workflowFiles) - 1,
                         [type](const WorkflowFiles& row) { return row.type == type; });
}

QString filterOf(const WorkflowFiles& files) {
    return MainFrame::tr(files.filter).arg(QLatin1String(files.suffix));
}

} // namespace

// --- Workflows

void MainFrame::onSaveWorkFlowButtonClicked() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const WorkflowFiles& files = type == WorkflowType_PrinterQA ? savedQualityWorkflows : filesOf(type);
    const QString name = WorkFlow::getInstance()->_name;
    const QString path = PageFiles::askToSave(this, tr("Save Workflow File"), files.folder(),
                                              name.isEmpty() ? tr("My workflow") : name, filterOf(files));
    if (path.isEmpty())
        return;
    emit sgSaveWorkFlow(path);
    emit _assets->sgRebuildAssetView(type);
}

void MainFrame::onLoadWorkFlowButtonClicked() {
    const WorkflowFiles& files = filesOf(WorkflowModel::getWorkflowType());
    const QString path = PageFiles::askToOpen(this, tr("Load Workflow File"), files.folder(), filterOf(files));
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
    const QString path = ui->_assetView->pathOf(row);
    const auto isOneOf = [&path](const QStringList& suffixes) {
        return std::ranges::any_of(
            suffixes, [&path](const QString& suffix) { return path.endsWith(suffix, Qt::CaseInsensitive); });
    };
    if (isOneOf({".dwxf", ".pjxf", ".pwxf", ".cwxf", ".rwxf"}))
        return sgLoadWorkFlow(path);
    const eWorkflowStep step = _workflowModel->getActiveWorkflowStep();
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    for (const FileTarget& target : std::as_const(_files)) {
        const bool isAtStep = target.steps.isEmpty() || target.steps.contains(step);
        if (isAtStep && target.types.contains(type) && isOneOf(target.suffixes))
            return target.open(path);
    }
}

void MainFrame::onIccProfileDropped(const QString& path) {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const auto workflow = std::ranges::find_if(
        _workflows, [type](const WorkflowStart& row) { return row.types.contains(type) && row.openProfile; });
    if (workflow == _workflows.end())
        return;
    try {
        const bool isValid =
            RefraxSDKWrapper::getInstance()->isProfileValid(path, WorkflowModel::getColorSpace(), type);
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
    if (WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

#include "workflow/WorkflowButton.h"

#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDropEvent>
#include <QMimeData>
#include <QUrl>
#include <algorithm>

// What a step takes and how it tells. Further steps may have new data then, too.
struct WorkflowButton::DropRule {
    using Announce = void (WorkflowButton::*)(const QString&);

    QList<eWorkflowStep> steps;
    Announce profile = nullptr; // null: it takes none
    QStringList extensions = {};
    Announce file = nullptr; // null: measurements, which may be several
    QList<eWorkflowStep> alsoChangedByFile = {};
    QList<eWorkflowStep> alsoChangedByProfile = {};

    static const QList<DropRule>& all();
    static const DropRule* find(eWorkflowStep step);
    bool takes(const QString& path) const;
};

const QList<WorkflowButton::DropRule>& WorkflowButton::DropRule::all() {
    using B = WorkflowButton;
    static const QStringList dataSets{".mxf", ".txt", ".cmxf", ".rmxf"};
    static const QList<DropRule> rules{
        {{WorkflowStep_PatchSet, WorkflowStep_PatchSetEditor},
         &B::sgIccProfileDropped,
         {".pxf", ".txt", ".txf", ".mxf"},
         &B::sgPatchSetDropped},
        {{WorkflowStep_TestChart}, &B::sgIccProfileDropped, {".txf", ".cmxf", ".rmxf", ".mxf"}, &B::sgTestChartDropped},
        {{WorkflowStep_Measurement}, &B::sgIccProfileDropped, {".mxf", ".cmxf", ".rmxf", ".rxf", ".cxf", ".txt"}},
        {{WorkflowStep_PrinterQAReference, WorkflowStep_DisplayQAReference, WorkflowStep_ProjectorQAReference},
         nullptr,
         {".mxf"},
         &B::sgMeasurementDropped},
        {{WorkflowStep_Linearization}, nullptr, {".rxf"}, &B::sgLinearizationResultsDropped},
        {{WorkflowStep_OBC}, &B::sgIccProfileDropped, {".oxf"}, &B::sgMeasurementDropped},
        {{WorkflowStep_LightingParameters}, &B::sgIccProfileDropped, {".lxf"}, &B::sgLightingParametersDropped},
        {{WorkflowStep_ProfileSettings}, &B::sgIccProfileDropped, {".sxf"}, &B::sgProfileSettingsDropped},
        {{WorkflowStep_Swatchbay, WorkflowStep_IccProfile, WorkflowStep_IccDisplayProfile,
          WorkflowStep_DeviceLinkProfile},
         &B::sgIccProfileDropped},
        {{WorkflowStep_DisplayProfileOptions},
         &B::sgIccProfileDropped,
         {".dpxf", ".ppxf"},
         &B::sgDisplayProfileOptionsDropped},
        {{WorkflowStep_DisplayProfileSettings},
         &B::sgIccProfileDropped,
         {".dpsf", ".ppsf"},
         &B::sgDisplayProfileSettingsDropped},
        {{WorkflowStep_DisplayPatchSet}, &B::sgIccProfileDropped, {".dptf"}, &B::sgPatchSetDropped},
        {{WorkflowStep_DisplayMeasurement, WorkflowStep_ProjectorMeasurement},
         &B::sgIccProfileDropped,
         {".dmxf", ".pmxf"},
         &B::sgDisplayMeasurementsDropped,
         {WorkflowStep_DisplayProfileOptions},
         {WorkflowStep_DisplayProfileSettings, WorkflowStep_DisplayProfileOptions}},
        {{WorkflowStep_DataSetA}, &B::sgDataA_Dropped, dataSets, &B::sgDataA_Dropped},
        {{WorkflowStep_DataSetB}, &B::sgDataB_Dropped, dataSets, &B::sgDataB_Dropped},
        {{WorkflowStep_DeviceLinkProfileSettings}, nullptr, {".lsxf"}, &B::sgDeviceLinkProfileSettingsDropped},
        {{WorkflowStep_SelectDestinationProfile}, &B::sgDestinationProfileDropped},
        {{WorkflowStep_SelectSourceProfile}, &B::sgSourceProfileDropped},
        {{WorkflowStep_DefineChart}, nullptr, {".cmxf", ".rmxf"}, &B::sgDefineChartDropped},
    };
    return rules;
}

const WorkflowButton::DropRule* WorkflowButton::DropRule::find(eWorkflowStep step) {
    const auto rule =
        std::find_if(all().begin(), all().end(), [step](const DropRule& its) { return its.steps.contains(step); });
    return rule == all().end() ? nullptr : &*rule;
}

bool WorkflowButton::DropRule::takes(const QString& path) const {
    const bool hasExtension = std::any_of(extensions.begin(), extensions.end(), [&path](const QString& extension) {
        return path.endsWith(extension, Qt::CaseInsensitive);
    });
    if (file || !path.endsWith(QLatin1String(".txt"), Qt::CaseInsensitive))
        return hasExtension;
    // Measurements of other programs, as text
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    return hasExtension && (type == WorkflowType_PrinterProfilePro || type == WorkflowType_PrinterProfileLinearization);
}

namespace {

// The workflow files that fit the workflow at work, and where they are kept.
struct WorkflowFile {
    QList<eWorkflowType> types;
    const char* extension;
    eWorkflowStep lastStep;
    QString (*folder)();
};

const QList<WorkflowFile>& workflowFiles() {
    static const QList<WorkflowFile> files{
        {{WorkflowType_DisplayProfile},
         ".dwxf",
         WorkflowStep_IccDisplayProfile,
         WorkspaceUtilities::getDisplayWorkflowPath},
        {{WorkflowType_ProjectorProfile},
         ".pjxf",
         WorkflowStep_IccProjectorProfile,
         WorkspaceUtilities::getProjectorWorkflowPath},
        {{WorkflowType_PrinterProfilePro, WorkflowType_PrinterProfileOptimization, WorkflowType_PrinterProfileOBC,
          WorkflowType_PrinterProfileLinearization, WorkflowType_PrinterQA},
         ".pwxf",
         WorkflowStep_IccProfile,
         [] {
             return WorkspaceUtilities::getPrinterWorkflowPath(WorkflowModel::getWorkflowType(),
                                                               WorkflowModel::getColorSpace());
         }},
        {{WorkflowType_MeasureChart},
         ".cwxf",
         WorkflowStep_IccProfile,
         [] { return WorkspaceUtilities::getMeasureChartWorkflowPath(WorkflowModel::getColorSpace()); }},
        {{WorkflowType_MeasureReferenceChart},
         ".rwxf",
         WorkflowStep_IccProfile,
         [] { return WorkspaceUtilities::getMeasureReferenceWorkflowPath(WorkflowModel::getColorSpace()); }},
    };
    return files;
}

// Files from the desktop are addresses, those from the asset browser bare paths.
QString pathOf(const QUrl& address) {
    if (address.isLocalFile())
        return address.toLocalFile();
    return address.scheme().isEmpty() ? address.path(QUrl::FullyDecoded) : address.toString();
}

// Nothing is new in a step where the user would rather keep what is there than take what was dropped.
int timesKept() {
    const UnsavedWorkKeeper* const keeper = provided<UnsavedWorkKeeper>();
    return keeper ? keeper->timesKept() : 0;
}

} // namespace

WorkflowButton::WorkflowButton(QWidget* parent)
    : YKGlossyButton(parent) {
    setObjectName(QStringLiteral("_workflowButton"));
    setFixedSize(90, 90);
    setIconSize({75, 75});
    setCheckable(true);
    setAcceptDrops(true);
}

void WorkflowButton::dragEnterEvent(QDragEnterEvent* event) {
    event->acceptProposedAction();
}

void WorkflowButton::dropEvent(QDropEvent* event) {
    const QList<QUrl> addresses = event->mimeData()->urls();
    QStringList paths;
    std::transform(addresses.begin(), addresses.end(), std::back_inserter(paths), pathOf);
    if (paths.isEmpty() || paths.first().isEmpty())
        return;

    const bool isOneFromOutside = addresses.size() == 1 && addresses.first().isLocalFile();
    bool isTaken = dropWorkflow(paths.first(), isOneFromOutside);
    const DropRule* const rule = DropRule::find(_step);
    if (rule && !(isTaken && isOneFromOutside))
        isTaken |= dropFiles(paths, *rule);
    if (!isTaken)
        return;
    // Or the desktop believes that the drop failed. As a copy: it would delete what was moved.
    event->setDropAction(Qt::CopyAction);
    event->accept();
}

// A workflow of the kind at work may be dropped on any of its steps.
bool WorkflowButton::dropWorkflow(const QString& path, bool isFromOutside) {
    const QList<WorkflowFile>& files = workflowFiles();
    const auto file = std::find_if(files.begin(), files.end(), [&path](const WorkflowFile& its) {
        return its.types.contains(WorkflowModel::getWorkflowType()) &&
               path.endsWith(QLatin1String(its.extension), Qt::CaseInsensitive);
    });
    if (file == files.end())
        return false;

    const int kept = timesKept(), refused = WorkflowModel::timesRefused();
    emit sgWorkflowDropped(path);
    if (timesKept() != kept || WorkflowModel::timesRefused() != refused)
        return true;
    emit sgAnimateUpdate(file->lastStep);
    if (!isFromOutside)
        return true;
    QString folder = file->folder();
    if (WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
    return true;
}

// Answers whether they are something for the step.
bool WorkflowButton::dropFiles(const QStringList& paths, const DropRule& rule) {
    const QString& path = paths.first();
    const bool isProfile = rule.profile && WorkspaceUtilities::hasProfileExtension(path);
    if (!isProfile && !rule.takes(path))
        return false;
    const int kept = timesKept();
    if (isProfile)
        emit(this->*rule.profile)(path);
    else if (rule.file)
        emit(this->*rule.file)(path);
    else if (paths.size() == 1)
        emit sgMeasurementDropped(path);
    else
        emit sgMeasurementsDropped(paths);

    if (timesKept() != kept)
        return true;
    for (const eWorkflowStep step : isProfile ? rule.alsoChangedByProfile : rule.alsoChangedByFile)
        emit sgAnimateUpdate(step);
    emit sgAnimateUpdate(_step);
    return true;
}

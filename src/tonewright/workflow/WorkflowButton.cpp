/*
 * Turns files dropped on a step's button into signals that say what kind of data arrived. A drop
 * becomes a list of paths, whose first one decides whether the step takes it and whether it is a
 * workflow or data for the step; for data, the Teller table supplies the signal. Receivers answer
 * through counters rather than return values: if the count of kept work, or for workflows that of
 * refusals, has changed after the signal, no step is shown as updated.
 */
#include "workflow/WorkflowButton.h"

#include "workflow/StepFiles.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkflowLayouts.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDropEvent>
#include <QMimeData>
#include <QUrl>
#include <algorithm>

// How a step tells what it takes. Further steps may have new data then, too.
struct WorkflowButton::Teller {
    using Announce = void (WorkflowButton::*)(const QString&);

    QList<eWorkflowStep> steps;
    Announce profile = nullptr;
    Announce file = nullptr; // null: measurements, which may be several
    QList<eWorkflowStep> alsoChangedByFile = {};
    QList<eWorkflowStep> alsoChangedByProfile = {};

    static const Teller* find(eWorkflowStep step);
};

// Steps are compared after sharedStep(), so the table has to list its results. The pointer leads
// into a static list and stays valid. Null means that no row has the step; takeFiles()
// dereferences without a test, so each step that StepFiles::takes() lets through needs a row, with
// a profile signal if it takes profiles.
const WorkflowButton::Teller* WorkflowButton::Teller::find(eWorkflowStep step) {
    using B = WorkflowButton;
    static const QList<Teller> all{
        {{WorkflowStep_PatchSet, WorkflowStep_PatchSetEditor, WorkflowStep_DisplayPatchSet},
         &B::sgIccProfileDropped,
         &B::sgPatchSetDropped},
        {{WorkflowStep_TestChart}, &B::sgIccProfileDropped, &B::sgTestChartDropped},
        {{WorkflowStep_Measurement}, &B::sgIccProfileDropped},
        {{WorkflowStep_PrinterQAReference, WorkflowStep_DisplayQAReference, WorkflowStep_OBC},
         &B::sgIccProfileDropped,
         &B::sgMeasurementDropped},
        {{WorkflowStep_Linearization}, nullptr, &B::sgLinearizationResultsDropped},
        {{WorkflowStep_LightingParameters}, &B::sgIccProfileDropped, &B::sgLightingParametersDropped},
        {{WorkflowStep_ProfileSettings}, &B::sgIccProfileDropped, &B::sgProfileSettingsDropped},
        {{WorkflowStep_Swatchbay, WorkflowStep_IccProfile, WorkflowStep_IccDisplayProfile,
          WorkflowStep_DeviceLinkProfile},
         &B::sgIccProfileDropped},
        {{WorkflowStep_DisplayProfileOptions}, &B::sgIccProfileDropped, &B::sgDisplayProfileOptionsDropped},
        {{WorkflowStep_DisplayProfileSettings}, &B::sgIccProfileDropped, &B::sgDisplayProfileSettingsDropped},
        {{WorkflowStep_DisplayMeasurement},
         &B::sgIccProfileDropped,
         &B::sgDisplayMeasurementsDropped,
         {WorkflowStep_DisplayProfileOptions},
         {WorkflowStep_DisplayProfileSettings, WorkflowStep_DisplayProfileOptions}},
        {{WorkflowStep_DataSetA}, &B::sgDataA_Dropped, &B::sgDataA_Dropped},
        {{WorkflowStep_DataSetB}, &B::sgDataB_Dropped, &B::sgDataB_Dropped},
        {{WorkflowStep_DeviceLinkProfileSettings}, nullptr, &B::sgDeviceLinkProfileSettingsDropped},
        {{WorkflowStep_SelectDestinationProfile}, &B::sgDestinationProfileDropped},
        {{WorkflowStep_SelectSourceProfile}, &B::sgSourceProfileDropped},
        {{WorkflowStep_DefineChart}, nullptr, &B::sgDefineChartDropped},
    };
    const auto teller =
        std::ranges::find_if(all, [step](const Teller& its) { return its.steps.contains(sharedStep(step)); });
    return teller == all.end() ? nullptr : &*teller;
}

namespace {

// Files from the desktop are addresses, those from the asset browser bare paths.
QString pathOf(const QUrl& address) {
    if (address.isLocalFile())
        return address.toLocalFile();
    // Without a scheme only the path is wanted, with its escapes resolved: "charts/a%20b.txt"
    // becomes "charts/a b.txt". Any other address keeps its full text.
    return address.scheme().isEmpty() ? address.path(QUrl::FullyDecoded) : address.toString();
}

// Nothing is new in a step where the user would rather keep what is there than take what was dropped.
int timesKept() {
    // Without a keeper the count is 0 before and after a signal, which reads as nothing kept.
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
    // Qt delivers drag and drop events only to widgets that accept drops.
    setAcceptDrops(true);
}

void WorkflowButton::dragEnterEvent(QDragEnterEvent* event) {
    // Every drag is let in; whether the files suit the step is decided at the drop.
    event->acceptProposedAction();
}

void WorkflowButton::dropEvent(QDropEvent* event) {
    const QList<QUrl> addresses = event->mimeData()->urls();
    QStringList paths;
    std::transform(addresses.begin(), addresses.end(), std::back_inserter(paths), pathOf);
    if (paths.isEmpty() || paths.first().isEmpty())
        return;

    // Bare paths from the asset browser aren't local files in this sense, so a workflow that comes
    // from there isn't offered for copying into the assets.
    const bool isOneFromOutside = addresses.size() == 1 && addresses.first().isLocalFile();
    if (!take(paths, isOneFromOutside))
        return;
    // Or the desktop believes that the drop failed. As a copy: it would delete what was moved.
    event->setDropAction(Qt::CopyAction);
    event->accept();
}

bool WorkflowButton::takes(const QString& path) const {
    return StepFiles::takes(WorkflowModel::getWorkflowType(), _step, path);
}

// Needs at least one path, and judges by the first alone. True means that the drop was meant for
// this step, even if the user then chose to keep their work.
bool WorkflowButton::take(const QStringList& paths, bool isFromOutside) {
    if (!takes(paths.first()))
        return false;
    if (WorkflowFiles::areOf(WorkflowModel::getWorkflowType(), paths.first()))
        takeWorkflow(paths.first(), isFromOutside);
    else
        takeFiles(paths);
    return true;
}

void WorkflowButton::takeWorkflow(const QString& path, bool isFromOutside) {
    const WorkflowFiles& files = *WorkflowFiles::of(WorkflowModel::getWorkflowType());
    // The signal returns nothing, so the counters are compared around it. This works only if the
    // receivers run before emit returns. If 2 were kept before and 3 after, the user declined and
    // the rest is skipped.
    const int kept = timesKept(), refused = WorkflowModel::timesRefused();
    emit sgWorkflowDropped(path);
    if (timesKept() != kept || WorkflowModel::timesRefused() != refused)
        return;
    emit sgAnimateUpdate(files.lastStep);
    if (!isFromOutside)
        return;
    QString folder = files.folder();
    if (WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

void WorkflowButton::takeFiles(const QStringList& paths) {
    // Several paths matter only for measurements; a profile or a file with its own signal uses the
    // first and ignores the others.
    const QString& path = paths.first();
    const Teller& teller = *Teller::find(_step);
    const bool isProfile = WorkspaceUtilities::hasProfileExtension(path);
    const int kept = timesKept();
    if (isProfile)
        emit(this->*teller.profile)(path);
    else if (teller.file)
        emit(this->*teller.file)(path);
    else if (paths.size() == 1)
        emit sgMeasurementDropped(path);
    else
        emit sgMeasurementsDropped(paths);

    if (timesKept() != kept)
        return;
    // A profile dropped on the display measurement step also marks the profile settings and
    // options as updated, a measurement only the options. The step itself follows last.
    for (const eWorkflowStep step : isProfile ? teller.alsoChangedByProfile : teller.alsoChangedByFile)
        emit sgAnimateUpdate(step);
    emit sgAnimateUpdate(_step);
}

/*
 * Keeps track of the workflow at work and carries it to and from workflow files. The type and
 * colour space lie in ActiveWorkflow, while the active step and the printer QA data are held by
 * the model. A dropped file is matched to a FileKind by its extension, checked by canOpen(), read
 * by load() through the kind's own loader, and then made known by announceLoaded(); a failure
 * before that last stage counts as a refusal. Saving gathers the same attributes and hands them to
 * the display's files, the printer's files or WorkFlow, depending on the type.
 */
#include "workflow/WorkflowModel.h"

#include "files/Cxf3PatchSetFile.h"
#include "foundation/Guarded.h"
#include "foundation/LogStream.h"
#include "foundation/OverrideCursor.h"
#include "foundation/RememberedFile.h"
#include "records/ControlWedges.h"
#include "records/PrinterQAInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/Exception.h"
#include "workflow/PageModels.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowLayouts.h"

#include <QFileInfo>
#include <QScopeGuard>
#include <algorithm>

// One kind of workflow file. What the file itself says of its type comes later and counts.
struct WorkflowModel::FileKind {
    // In lower case and with the dot, as find() builds the extension it compares with.
    QStringList extensions;
    QList<eWorkflowType> types; // that it may say it is of; the first one's workflow loads it
    // Announced with sgAnimateUpdate before the file is read.
    QList<eWorkflowStep> changedSteps;
    // Fills the attributes and answers false if the file is of no use; load() applies the
    // attributes only after a true.
    bool (WorkflowModel::*load)(const QString& path, AttributeMap& attributes);
    bool announcesType = true; // the printer's pages follow the models that loaded the file

    static const FileKind* find(const QString& path);
};

const WorkflowModel::FileKind* WorkflowModel::FileKind::find(const QString& path) {
    // The first type of a row matters beyond the search: canOpen() makes its pages as well as
    // those of the file's own type. A kind with a single type can also do without a type in the
    // file.
    static const QList<FileKind> kinds{
        {{".dwxf", ".pjxf"},
         {WorkflowType_DisplayProfile, WorkflowType_ProjectorProfile},
         {},
         &WorkflowModel::loadDisplayFile},
        {{".pwxf"},
         {WorkflowType_PrinterProfilePro, WorkflowType_PrinterProfileEasy, WorkflowType_PrinterProfileOptimization,
          WorkflowType_PrinterProfileOBC, WorkflowType_PrinterProfileLinearization, WorkflowType_PrinterQA,
          WorkflowType_DataAnalysis},
         {WorkflowStep_PatchSet, WorkflowStep_TestChart, WorkflowStep_Measurement, WorkflowStep_OBC,
          WorkflowStep_PrinterQAReference, WorkflowStep_IccProfile},
         &WorkflowModel::loadPrinterFile,
         false},
        {{".cwxf"}, {WorkflowType_MeasureChart}, {WorkflowStep_Measurement}, &WorkflowModel::loadOwnFile},
        {{".rwxf"}, {WorkflowType_MeasureReferenceChart}, {WorkflowStep_Measurement}, &WorkflowModel::loadOwnFile},
        {{".lwxf"},
         {WorkflowType_DeviceLinkProfile},
         {WorkflowStep_DeviceLinkProfileSettings, WorkflowStep_SelectDestinationProfile,
          WorkflowStep_SelectSourceProfile},
         &WorkflowModel::loadOwnFile},
    };
    // Only what follows the last dot counts, in any case: "proof.v2.PWXF" gives ".pwxf". A name
    // without a suffix gives "." and finds nothing.
    const QString extension = '.' + QFileInfo(path).suffix().toLower();
    const auto kind = std::find_if(kinds.begin(), kinds.end(),
                                   [&](const FileKind& its) { return its.extensions.contains(extension); });
    return kind == kinds.end() ? nullptr : &*kind;
}

namespace {

// What a workflow file says of itself; nothing when it can't be read.
AttributeMap attributesOf(const QString& path) {
    LogStream quiet(QStringLiteral("WorkflowModel")); // whoever reads the file next tells what is wrong with it
    Cxf3PatchSetFile document(&quiet);
    AttributeMap attributes;
    // A failed read gives an empty map, so half-read attributes don't get out.
    return document.readFile(path) && document.loadCustomAttributes(attributes) ? attributes : AttributeMap();
}

bool hasStep(eWorkflowType type, eWorkflowStep step) {
    // A type without a layout has no steps, so the answer is no.
    const WorkflowLayout* const layout = WorkflowLayout::find(type);
    return layout && layout->has(step);
}

// Where a workflow makes its profile
struct ProfileStep {
    eWorkflowStep step;
    // Asked anew at each use, as the page may not be there; null then.
    ProfilePage* (*page)();
};
// No layout has more than one of these steps, so their order is free. Scanner workflows have none
// of them and so no profile to note.
constexpr ProfileStep profileSteps[] = {
    {WorkflowStep_IccDisplayProfile, provided<DisplayProfilePage>},
    {WorkflowStep_IccProfile, provided<PrinterProfilePage>},
    {WorkflowStep_DeviceLinkProfile, provided<LinkProfilePage>},
};

const ProfileStep* profileStepOf(eWorkflowType type) {
    const auto found =
        std::ranges::find_if(profileSteps, [type](const ProfileStep& its) { return hasStep(type, its.step); });
    // A step whose page is missing counts as not found. Callers can therefore use page() once they
    // have tested the result.
    return found != std::end(profileSteps) && found->page() ? found : nullptr;
}

// How a workflow's file names the profile that was made of the workflow: by its sum and its path. It counts for as long
// as it is still that one.
QString noteOf(const RememberedFile& profile) {
    // The sum goes first because a path may contain spaces: "ab12 /profiles/My Printer.icc" is
    // split at its first space by announceLoaded(). This needs a sum without spaces.
    return profile.sum().isEmpty() ? QString() : profile.sum() + ' ' + profile.path();
}

} // namespace

WorkflowModel::WorkflowModel(PrinterQAInfo& quality)
    : _quality(quality) {}

WorkflowModel::~WorkflowModel() = default;

// Sets the shared state without a signal; updateView() is what tells the views.
void WorkflowModel::setWorkflowType(eWorkflowType type, TestChartColorSpace space) {
    ActiveWorkflow::_type = type;
    ActiveWorkflow::_colorSpace = space;
}

QString WorkflowModel::workflowTypeString(eWorkflowType type) {
    return WorkflowEnums::workflowTypeString.value(type);
}

QString WorkflowModel::workflowStepString(eWorkflowStep step) {
    return WorkflowEnums::workflowStepString.value(step);
}

void WorkflowModel::updateView() {
    emit sgWorkFlowTypeChangedUpdateView(getWorkflowType(), getColorSpace());
}

// --- The workflow as attributes of a file

AttributeMap WorkflowModel::getAttributeMap() const {
    // The QA entries come first, so the type and step below win if a key is the same.
    AttributeMap attributes = _quality.getAttributeMap();
    attributes[WORKFLOW_TYPE] = workflowTypeString(getWorkflowType());
    attributes[WORKFLOW_STEP] = workflowStepString(_activeStep);
    return attributes;
}

void WorkflowModel::updateFromAttributeMap(const QMap<QString, QString>& attributes) {
    // An entry that the file lacks leaves the present value as it is, for the type and the step
    // alike.
    if (attributes.contains(WORKFLOW_TYPE))
        ActiveWorkflow::_type = WorkflowEnums::workflowType(attributes[WORKFLOW_TYPE]);
    if (attributes.contains(WORKFLOW_STEP))
        _activeStep = WorkflowEnums::workflowStep(attributes[WORKFLOW_STEP]);
    _quality.updateFromAttributeMap(attributes);
}

bool WorkflowModel::saveCustomAttributes(AttributeMap& attributes) {
    return WorkFlow::getInstance()->saveCustomAttributes(attributes);
}

TestChartInfo* WorkflowModel::blankChart() {
    return WorkFlow::getInstance()->blankChart();
}

void WorkflowModel::setAnchorCondition(eIlluminationMode condition) {
    WorkFlow* const workflow = WorkFlow::getInstance();
    // The former choice is dropped and the list narrowed to the one condition before that
    // condition is chosen.
    workflow->forgetMeasurementCondition(MConditionChoice_B);
    workflow->setMeasurementConditionChoices(MConditionChoice_B, {condition});
    workflow->setMeasurementCondition(MConditionChoice_B, condition);
}

// --- Saving

void WorkflowModel::onSaveWorkFlow(const QString& path) {
    bool isSaved = false;
    {
        // Ends with the block, so the signals below are sent without this wait cursor.
        const OverrideCursor wait(Qt::WaitCursor);
        isSaved = guarded([&] { return save(path); });
    }
    // After a failed save the workflow still belongs to its former file.
    if (isSaved)
        WorkFlow::getInstance()->_file = RememberedFile(path);
    emit sgRebuildWorkflowSelector(true);
    emit sgWorkflowSaved(isSaved);
}

// Empty when there is none, or when something has changed since it was made.
QString WorkflowModel::madeProfile() const {
    const ProfileStep* const its = profileStepOf(getWorkflowType());
    // The page is asked only if its step is done, so a profile that no longer fits the workflow
    // isn't noted.
    return its && _isDone(its->step) ? noteOf(RememberedFile(its->page()->profilePath())) : QString();
}

bool WorkflowModel::save(const QString& path) {
    AttributeMap attributes = getAttributeMap();
    attributes[MADE_PROFILE] = madeProfile();
    DisplayWorkflowFiles* const displayFiles = provided<DisplayWorkflowFiles>();
    PrinterWorkflowFiles* const printerFiles = provided<PrinterWorkflowFiles>();
    bool isSaved = false;
    // The cases that return at once skip sgRebuildAssetView; those that go on to the end send it
    // even if saving failed. Types not named here go to the printer's files.
    switch (getWorkflowType()) {
    case WorkflowType_PrinterQA:
        return printerFiles && printerFiles->savePrinterQAWorkflow(path, _quality, attributes);
    case WorkflowType_MeasureChart:
    case WorkflowType_MeasureReferenceChart:
    case WorkflowType_DeviceLinkProfile:
        return WorkFlow::getInstance()->saveWorkflow(path, attributes);
    case WorkflowType_DisplayProfile:
    case WorkflowType_ProjectorProfile:
        isSaved = displayFiles && displayFiles->saveWorkFlow(path, attributes);
        break;
    default:
        isSaved = printerFiles && printerFiles->saveWorkflow(path, attributes);
    }
    emit sgRebuildAssetView(getWorkflowType());
    return isSaved;
}

// --- Loading

void WorkflowModel::onWorkflowDropped(const QString& path) {
    // A file of an unknown kind is passed over without a signal and isn't counted as refused.
    const FileKind* const kind = FileKind::find(path);
    if (!kind)
        return;

    eWorkflowType type = WorkflowType_Unknown;
    QString madeProfile;
    const bool isUsable =
        whileWaiting([&] { return guarded([&] { return canOpen(path, *kind, type, madeProfile); }); });
    // Asked only about a file that can be opened, and before anything is changed. A no ends
    // quietly, without sgWorkflowLoaded.
    if (isUsable && !_mayEnd())
        return;
    bool isLoaded = false;
    {
        const OverrideCursor wait(Qt::WaitCursor);
        isLoaded = isUsable && guarded([&] { return load(path, *kind, type); });
        if (isLoaded) {
            // Set before the announcement, so that receivers already find the new file.
            WorkFlow::getInstance()->_file = RememberedFile(path);
            // The result is left aside on purpose of the flow: the workflow is already taken over
            // here, and trouble while announcing it doesn't make it a refused one.
            guarded([&] { return announceLoaded(*kind, madeProfile); });
        }
    }
    if (isLoaded)
        return;
    ++_timesRefused;
    emit sgWorkflowLoaded(false);
}

// Pages take over what a file holds while it is read. So a workflow that such a file can't hold, or that there are no
// pages for, must not reach them, nor one that was left at a step that it doesn't have. Where a file doesn't say its
// workflow, the present one goes on, unless only one has such files.
bool WorkflowModel::canOpen(const QString& path, const FileKind& kind, eWorkflowType& type,
                            QString& madeProfile) const {
    const AttributeMap attributes = attributesOf(path);
    madeProfile = attributes[MADE_PROFILE];
    // A ".cwxf" file without a type is taken as WorkflowType_MeasureChart. A ".dwxf" file without
    // one gets the present type, and if that is WorkflowType_PrinterQA, the test of the kind's
    // types below turns it down.
    type = attributes.contains(WORKFLOW_TYPE) ? WorkflowEnums::workflowType(attributes[WORKFLOW_TYPE])
           : kind.types.size() == 1           ? kind.types.first()
                                              : getWorkflowType();
    const eWorkflowStep step = WorkflowEnums::workflowStep(attributes[WORKFLOW_STEP]);
    // Pages are made last, only when type and step fit. The step is tested with shared numbers, so
    // a projector's file that names the display's measurement passes.
    return kind.types.contains(type) && (step <= WorkflowStep_LandingPage || hasStep(type, step)) &&
           _makePages(kind.types.first()) && _makePages(type);
}

// A file that is no use leaves everything as it was.
bool WorkflowModel::load(const QString& path, const FileKind& kind, eWorkflowType type) {
    // Which displays there are depends on whether it is a projector's.
    WorkFlow::Attempt attempt(isProjectorWorkflow(type) ? type : kind.types.first());
    const eWorkflowStep formerStep = _activeStep;
    const PrinterQAInfo formerQuality(_quality);
    // Runs on every way out before dismiss(), an exception included. Both copies must be taken
    // before the reset below.
    auto putBack = qScopeGuard([&] {
        _activeStep = formerStep;
        _quality = formerQuality;
    });
    // Otherwise QA data of the former workflow would remain wherever the file says nothing.
    _quality.reset();

    for (const eWorkflowStep step : kind.changedSteps)
        emit sgAnimateUpdate(step);
    AttributeMap attributes;
    if (!(this->*kind.load)(path, attributes))
        return false;
    updateFromAttributeMap(attributes);
    if (isProjectorWorkflow(getWorkflowType()) && _activeStep == WorkflowStep_DisplayMeasurement)
        _activeStep = WorkflowStep_ProjectorMeasurement; // both have the same name in files
    // Has to come after the loader, which sets the colour space from the chart.
    if (getWorkflowType() == WorkflowType_PrinterQA)
        ActiveWorkflow::_colorSpace = TestChartColorSpace_CMYK;
    // Tested again, because the type now comes from what the loader read, and the colour space is
    // known only by now.
    if (!kind.types.contains(getWorkflowType()) || getColorSpace() == TestChartColorSpace_Unset)
        return false;
    // From here on nothing may fail: the attempt is kept and the copies are given up together.
    attempt.keep();
    putBack.dismiss();
    return true;
}

bool WorkflowModel::loadDisplayFile(const QString& path, AttributeMap& attributes) {
    DisplayWorkflowFiles* const files = provided<DisplayWorkflowFiles>();
    if (!files || !files->workflowDropped(path, attributes))
        return false;
    // Set only after the file was taken.
    ActiveWorkflow::_colorSpace = TestChartColorSpace_RGB;
    return true;
}

bool WorkflowModel::loadPrinterFile(const QString& path, AttributeMap& attributes) {
    PrinterWorkflowFiles* const files = provided<PrinterWorkflowFiles>();
    if (!files || !files->workflowDropped(path, _quality, attributes))
        return false;
    // Read after workflowDropped(), so the colour space and page count are those of the loaded
    // chart. A chart with an unset colour space is turned down later in load().
    const TestChartInfo& chart = files->getTestChartInfo();
    ActiveWorkflow::_colorSpace = chart.colorSpace;
    emit sgUpdatePageNumInfo(QString::number(chart.getPageCount()));
    return true;
}

bool WorkflowModel::loadOwnFile(const QString& path, AttributeMap& attributes) {
    return WorkFlow::getInstance()->loadWorkflow(path, attributes);
}

bool WorkflowModel::announceLoaded(const FileKind& kind, const QString& madeProfile) {
    // Kept aside because receivers of the signals below may change the active step.
    const eWorkflowStep loadedStep = _activeStep;
    emit sgInitializePatches(false);
    if (kind.announcesType)
        emit sgWorkFlowTypeChanged(getWorkflowType(), getColorSpace());
    updateView();
    emit sgRebuildAssetView(getWorkflowType());
    emit sgWorkflowLoaded(true);
    emit sgInitializePatches(true);
    emit sgCheckForSaved();
    const ProfileStep* const its = profileStepOf(getWorkflowType());
    const QString formerPath = madeProfile.section(' ', 1);
    // An empty note gives an empty path and sum. The profile is recalled only if the workflow has
    // a profile step and the file is still the one noted.
    if (RememberedFile profile(formerPath, madeProfile.section(' ', 0, 0)); its && profile.isStillThere()) {
        its->page()->recallProfile(profile.path());
        its->page()->recallName(formerPath);
    }

    if (getWorkflowType() == WorkflowType_PrinterQA)
        initializePrinterQAWorkflow();

    if (loadedStep >= WorkflowStep_LandingPage) // else the pages chose one
        _activeStep = loadedStep;
    // Comes last, when the pages have been told of the workflow and filled.
    emit sgJumpToWorkflowStep(_activeStep);
    return true;
}

void WorkflowModel::initializePrinterQAWorkflow() {
    PrinterWorkflowFiles* const files = provided<PrinterWorkflowFiles>();
    if (!files)
        return;
    TestChartInfo& chart = files->getTestChartInfo();
    // Rows and columns follow from the kind of wedge, not from the number of patches measured.
    const ControlWedges::Grid grid = ControlWedges::grid(_quality.controlWedgeType);
    chart.colorSpace = TestChartColorSpace_CMYK;
    chart.setTestChartPatches(_quality.measuredPatches, YKCT::PatchCollection::PATCHES_CORE);
    chart.setNumberRows(grid.rows);
    chart.setNumberColumns(grid.columns);
    emit sgPrinterQAInfoChanged();
    emit sgReferenceFileSelected(QFileInfo(_quality.referenceFileName).fileName());

    // A copy, so that whatever the search does to the list doesn't reach the measured patches.
    QList<YKCT::Patch> wedge = _quality.measuredPatches;
    WedgeReference* const wedges = provided<WedgeReference>();
    // Without a match no reference is announced, and the measurement and reference steps aren't
    // set green here.
    if (wedges && wedges->containsTargetPatchList(wedge, _quality.referencePatches)) {
        TestChartInfo reference;
        reference.colorSpace = TestChartColorSpace_CMYK;
        reference.setTestChartPatches(wedge, YKCT::PatchCollection::PATCHES_CORE);
        emit sgQAReferenceFileSelected(reference);
        emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, true);
        emit sgWorkflowStepSetGreen(WorkflowStep_PrinterQAReference, true);
    }
    // Independent of the match above: the chart was already filled from the measured patches.
    emit sgWorkflowStepSetGreen(WorkflowStep_TestChart, true);
}

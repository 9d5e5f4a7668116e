/*
 * Holds the one workflow object at work, replaces it, and does what workflows have in common:
 * message boxes, checks on loaded charts, and the comparison of the conditions under which two
 * sets were measured. A replacement runs destroy() on the former object, then creates the next and
 * runs initPrivate() and init() on it; Attempt does likewise but holds the former one back so that
 * it can return. Conditions pass from setMeasurementCondition() into the mismatch texts and the
 * dialog, whose answer is written back and signalled. Shared state is the static _instance and the
 * statics of ActiveWorkflow, one of which changes as soon as a workflow is constructed.
 */
#include "workflow/WorkFlow.h"

#include "colour/IlluminationModes.h"
#include "colour/PatchVec.h"
#include "files/DocumentModels.h"
#include "foundation/Logger.h"
#include "foundation/OverrideCursor.h"
#include "foundation/UpperRooms.h"
#include "records/TestChartInfo.h"
#include "vocabulary/Exception.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "widgets/ChromaforgeDialog.h"
#include "workflow/DisplayWorkflow.h"
#include "workflow/LoadCalibrationWorkflow.h"
#include "workflow/PageModels.h"
#include "workflow/ResolveMismatchDialog.h"
#include "workflow/WorkflowModel.h"

#include <QApplication>
#include <QTimer>
#include <algorithm>
#include <chrono>

using namespace std::chrono_literals;

namespace {

int ask(QMessageBox::Icon icon, const QString& text, QMessageBox::StandardButtons buttons) {
    // Lives until the function returns, so the arrow lasts as long as the box is open, even when
    // the caller has set another cursor.
    const OverrideCursor arrow(Qt::ArrowCursor);
    return ChromaforgeDialog(icon, Customization::instance()->productName(), text, QApplication::activeWindow(),
                             buttons)
        .exec();
}

} // namespace

// Construction has an effect outside the object: the active object type changes at once, before
// the object becomes _instance. Whoever may need the former type has to save it first, as Attempt
// does. The labels name the two sets in the dialog and, in lower case, in the remedy; a printer
// profile optimization, for example, compares "Measurements" with "Profile".
WorkFlow::WorkFlow(eWorkflowType type) {
    ActiveWorkflow::_objectType = type;
    const bool comparesData = type == WorkflowType_DataAnalysis;
    _labelA = comparesData ? tr("Data set A") : tr("Measurements");
    _labelB = comparesData                                      ? tr("Data set B")
              : type == WorkflowType_PrinterProfileOptimization ? tr("Profile")
                                                                : tr("Reference");
}

WorkFlow::~WorkFlow() {
    // While an Attempt runs, two workflows exist. When the new one is kept, the former is deleted
    // after it, and must not clear the pointer that already leads to the new one.
    if (_instance == this)
        _instance = nullptr;
}

// --- The workflow at work

WorkFlow* WorkFlow::getInstance() {
    // Callers may use the result without a test for null, unlike that of the getters for one
    // class, which return null on a mismatch.
    if (!_instance)
        throw Exception(Exception::Failure, QStringLiteral("There is no workflow."));
    return _instance;
}

WorkFlow* WorkFlow::newWorkFlow(eWorkflowType type) {
    // The former workflow has to let go of the pages before init() of the next one connects them.
    end();
    return start(type);
}

// Overwrites _instance without deleting what it pointed to, so the caller must have ended the
// former workflow or taken ownership of it. The result is null when the factory supplies nothing;
// then no workflow is at work.
WorkFlow* WorkFlow::start(eWorkflowType type) {
    _instance = Customization::instance()->workflowFactory(type);
    if (_instance) {
        // Runs after _instance is set, so that an override can already reach its own object
        // through getInstance().
        _instance->initPrivate();
        _instance->init();
    }
    return _instance;
}

void WorkFlow::end() {
    // Called here rather than in the destructor, where a virtual call would no longer reach the
    // override of a derived class.
    if (_instance)
        _instance->destroy();
    // The destructor resets _instance to null, so a second end() does nothing.
    delete _instance;
}

// The initializers take over the former object and copy the types and the colour space before
// start() can change any of them. From here on the Attempt owns the former workflow, and _instance
// owns the new one.
WorkFlow::Attempt::Attempt(eWorkflowType type)
    : _former(_instance)
    , _formerObjectType(ActiveWorkflow::objectType)
    , _formerType(ActiveWorkflow::type)
    , _formerColorSpace(ActiveWorkflow::colorSpace) {
    if (_former)
        _former->destroy();
    start(type);
    if (_former && _instance)
        _instance->_file = _former->_file; // unless it is opened from another
}

WorkFlow::Attempt::~Attempt() {
    // The new workflow stays in _instance; the former is deleted with the _former member.
    if (_isKept)
        return;
    // The new object must be gone before _instance is overwritten, or nothing would lead to it any
    // more. With no former workflow, release() yields null and none is at work afterwards.
    end();
    _instance = _former.release();
    ActiveWorkflow::_objectType = _formerObjectType;
    ActiveWorkflow::_type = _formerType;
    ActiveWorkflow::_colorSpace = _formerColorSpace;
    // Reverses the destroy() in the constructor. The types are restored first, since init() may
    // depend on them. initPrivate() isn't repeated, because the object kept its state while it
    // waited.
    if (_instance)
        _instance->init();
}

std::unique_ptr<WorkFlow> WorkFlow::make(WorkflowClass which, eWorkflowType type) {
    switch (which) {
    case WorkflowClass::DisplayWorkflow:
        return std::make_unique<DisplayWorkflow>(type);
    case WorkflowClass::NorvikDisplayWorkflow:
        return std::make_unique<NorvikDisplayWorkflow>(type);
    case WorkflowClass::LoadCalibrationWorkflow:
        return std::make_unique<LoadCalibrationWorkflow>(type);
    default:
        return std::make_unique<WorkFlow>(type);
    }
}

void WorkFlow::logMissing(const char* errorText) {
    Logger::general().error(sourceLocation(), QLatin1String(errorText));
}

DisplayWorkflow* WorkFlow::getDisplayInstance() {
    return instanceOf<DisplayWorkflow>("DisplayWorkflow error.");
}

LoadCalibrationWorkflow* WorkFlow::getLoadCalibrationInstance() {
    return instanceOf<LoadCalibrationWorkflow>("LoadCalibrationWorkflow error.");
}

// --- Messages

bool WorkFlow::msgQuestion(const QString& text) {
    // Anything but a click on Yes counts as a no.
    return ask(QMessageBox::Question, text, QMessageBox::Yes | QMessageBox::No) == QMessageBox::Yes;
}

void WorkFlow::msgWarning(const QString& text) {
    ask(QMessageBox::Warning, text, QMessageBox::Ok);
}

void WorkFlow::msgInfo(const QString& text) {
    ask(QMessageBox::Information, text, QMessageBox::Ok);
}

void WorkFlow::msgError(const QString& text) {
    ask(QMessageBox::Critical, text, QMessageBox::Ok);
}

// --- What differs between workflows

// Most workflows keep nothing but shared records, which the workflow model saves. This object writes no file, so it
// can't say that it did.
bool WorkFlow::saveWorkflow(const QString&, AttributeMap) {
    return false;
}

bool WorkFlow::loadWorkflow(const QString&, AttributeMap&) {
    return false;
}

MeasurementDocumentModel* WorkFlow::measurementModel() {
    return provided<MeasurementDocumentModel>();
}

// The type at work decides which page is asked. The result is null for types not listed here and
// also when the page isn't provided, so callers have to test it.
IccProfileModel* WorkFlow::profileModel() const {
    const ProfilePage* page = nullptr;
    switch (ActiveWorkflow::objectType) {
    case WorkflowType_DisplayProfile:
    case WorkflowType_ProjectorProfile:
    case WorkflowType_DisplayProfileEasy:
    case WorkflowType_ProjectorProfileEasy:
        page = provided<DisplayProfilePage>();
        break;
    case WorkflowType_PrinterProfileEasy:
    case WorkflowType_TrellanCalibration:
    case WorkflowType_PindlePostScriptPrinter:
    case WorkflowType_PindlePrinter:
    case WorkflowType_PrinterProfilePro:
    case WorkflowType_PrinterProfileOBC:
        page = provided<PrinterProfilePage>();
        break;
    default:
        break;
    }
    return page ? page->profileModel() : nullptr;
}

void WorkFlow::useLegacyCharts(bool use) {
    if (MeasurementDocumentModel* model = measurementModel())
        model->testChartInfo().useLegacyTestChart = use;
    else
        Logger::general().message(
            QStringLiteral("%1: Internal error - MeasurementModel not defined in Workflow.").arg(sourceLocation()));
}

void WorkFlow::init() {
    if (ChartMeasurementPage* const page = provided<ChartMeasurementPage>())
        page->connectView();
}

// Counterpart of init(). Both do nothing without a chart page, and they may alternate several
// times on one object when an Attempt fails.
void WorkFlow::destroy() {
    if (ChartMeasurementPage* const page = provided<ChartMeasurementPage>())
        page->disconnectView();
}

// --- Charts

bool WorkFlow::validateForTestChart(const TestChartInfo& chart) {
    // The layout is checked only once the colour space has passed, so a chart that is turned down
    // brings up no message about its patch size.
    return validateColorSpace(chart) && validateChartLayout(chart);
}

bool WorkFlow::validateColorSpace(const TestChartInfo& chart) {
    return chart.validateColorSpace();
}

// Informs but doesn't refuse: the result is true in every case. One side below 0.01 mm is enough
// for the message, so a chart with a width of 8 and a height of 0 counts as having no patch size.
bool WorkFlow::validateChartLayout(const TestChartInfo& chart) {
    constexpr double smallest = 0.01; // mm
    const bool hasPatchSize = chart.getPatchSizeHeightValue() >= smallest && chart.getPatchSizeWidthValue() >= smallest;
    if (!hasPatchSize && ActiveWorkflow::objectType != WorkflowType_PatchSetEditor)
        msgInfo(tr("This file does not contain patch size information.\n\nDefault values for the patch size will be "
                   "applied.\nAll patches will be imported, but the layout on the page may change."));
    return true;
}

bool WorkFlow::promptConfirmColorSpace(TestChartColorSpace space) {
    return msgQuestion(tr("The colorspace of this workflow is set to %1.\nThe chart does not contain a colorspace "
                          "setting.\nDoes it contain measurements of %1 patches?")
                           .arg(TestChartColorSpaces::colorSpaces().value(space)));
}

// Looks for the chart's colour space in three places, each only if the one before gave none: its
// own setting, its patches, the user. On success the result is also written into the chart, so a
// chart without a setting has one afterwards. Failure leaves by an exception, not by false.
bool WorkFlow::isColorspaceOk(TestChartInfo& chart) {
    const TestChartColorSpace ours = WorkflowModel::getColorSpace();
    TestChartColorSpace its = chart.colorSpace;
    if (its == TestChartColorSpace_Unset)
        its = TestChartColorSpaces::convertFromYKColorSpace(
            YKCT::PatchVec(chart.getTestChartPatches()).targetColorSpace());
    if (its == TestChartColorSpace_Unset) {
        if (!promptConfirmColorSpace(ours))
            throw Exception(Exception::CancelledByUser, QStringLiteral("The chart's colour space is unknown."));
        its = ours;
    }
    if (its == ours) {
        chart.colorSpace = ours;
        return true;
    }

    const QMap<TestChartColorSpace, QString>& names = TestChartColorSpaces::colorSpaces();
    msgError(tr("Chart not loaded.\n\nChart colorspace (%1) does not match the current workflow colorspace (%2).")
                 .arg(names.value(its), names.value(ours)));
    // The user has just seen the message, so the exception is of the kind that stands for a
    // cancelled action.
    throw Exception(Exception::CancelledByUser, QStringLiteral("The chart has another colour space."));
}

// --- Conditions of measurement

void WorkFlow::setMeasurementConditionChoices(eMConditionChoice set, const YKCT::IlluminationModeList& choices) {
    _mconditionChoices[set] = choices;
}

void WorkFlow::measurementConditionChoices(eMConditionChoice set, YKCT::IlluminationModeList& choices) {
    choices = _mconditionChoices[set];
}

eIlluminationMode WorkFlow::measurementCondition(eMConditionChoice set) const {
    return _mconditions.value(set, IlluminationMode_Unset);
}

// The first condition recorded for a set stays; a later call for that set changes nothing until
// forgetMeasurementCondition() has removed it. Recording IlluminationMode_Unset leaves the set
// open. The comparison starts once both sets have a condition, whichever came first.
void WorkFlow::setMeasurementCondition(eMConditionChoice set, eIlluminationMode mode) {
    // Reset even when the call records nothing, so the flag tells only of an answer given since
    // the latest call.
    _mconditionChanged = false;
    if (measurementCondition(set) != IlluminationMode_Unset)
        return;
    _mconditions[set] = mode;

    const eIlluminationMode a = measurementCondition(MConditionChoice_A);
    const eIlluminationMode b = measurementCondition(MConditionChoice_B);
    if (a == IlluminationMode_Unset || b == IlluminationMode_Unset)
        return;
    if (a == b) {
        clearMeasurementConditionMismatch();
    } else {
        setMeasurementConditionMismatch();
        showResolveDialog();
    }
}

// Compares what could be chosen, not what is recorded. An empty list on either side gives false.
bool WorkFlow::hasCommonMeasurementCondition() const {
    const YKCT::IlluminationModeList a = _mconditionChoices.value(MConditionChoice_A);
    const YKCT::IlluminationModeList b = _mconditionChoices.value(MConditionChoice_B);
    return std::any_of(b.begin(), b.end(), [&](eIlluminationMode mode) { return a.contains(mode); });
}

// Builds the texts from the current conditions and choices, so it has to run again whenever a
// condition changes while the mismatch remains.
void WorkFlow::setMeasurementConditionMismatch() {
    _mismatchText = _mismatchProblem =
        tr("Measurement Condition Mismatch.\n\nThis can increase color deviations on papers that contain Optical "
           "Brightening Agents.\n");
    const auto shortName = [this](eMConditionChoice set) {
        return IlluminationModes::getIlluminationString(measurementCondition(set), IllumStringFormat_Short);
    };
    _conditionNameA = shortName(MConditionChoice_A);
    _conditionNameB = shortName(MConditionChoice_B);

    const QString a = _labelA.toLower();
    const QString b = _labelB.toLower();
    const bool canChooseA = _mconditionChoices.value(MConditionChoice_A).size() > 1;
    const bool canChooseB = _mconditionChoices.value(MConditionChoice_B).size() > 1;
    // The advice depends on what can still be changed. With X and Y to choose from in A and only Y
    // in B, there is a common condition and only A has a choice, so the user is told to match B.
    if (!hasCommonMeasurementCondition())
        _mismatchRemedy = tr("\nFor best results, either use %1 with a matching measurement condition, or select a %2 "
                             "with a matching measurement condition.")
                              .arg(a, b);
    else if (canChooseA && canChooseB)
        _mismatchRemedy = tr("\nFor best results, select a pair of measurement conditions that match.");
    else if (canChooseA)
        _mismatchRemedy = tr("\nFor best results, select the measurement condition that matches the %1.").arg(b);
    else if (canChooseB)
        _mismatchRemedy = tr("\nFor best results, select the matching %1 measurement condition.").arg(b);
}

void WorkFlow::showResolveDialog() {
    if (_resolveDialogBlocked || !_useResolveDialog)
        return;

    struct Line {
        eMConditionChoice set;
        eResolveChoice choice;
        const QString& label;
    };
    const Line lines[] = {{MConditionChoice_A, eResolveChoiceA, _labelA},
                          {MConditionChoice_B, eResolveChoiceB, _labelB}};

    ResolveMismatchDialog dialog(QApplication::activeWindow());
    dialog.loadProblem(_mismatchProblem);
    bool hasChoices = false;
    for (const Line& line : lines) {
        const YKCT::IlluminationModeList choices = _mconditionChoices.value(line.set);
        dialog.loadLabel(line.choice, line.label);
        dialog.loadChoices(line.choice, choices.toStringList(IllumStringFormat_Long));
        // A condition that isn't in the list gives the index -1, thus no entry.
        dialog.setChoice(line.choice, choices.indexOf(measurementCondition(line.set)));
        hasChoices |= !choices.isEmpty();
    }
    // With nothing to choose in either set the user couldn't resolve anything, so the mismatch is
    // dropped without a dialog.
    if (!hasChoices) {
        clearMeasurementConditionMismatch();
        return;
    }
    dialog.loadRemedy(_mismatchRemedy);

    const OverrideCursor arrow(Qt::ArrowCursor);
    if (dialog.exec() == QDialog::Accepted) {
        for (const Line& line : lines) {
            const eIlluminationMode recorded = measurementCondition(line.set);
            // An index outside the list falls back to the recorded condition, which then counts as
            // unchanged.
            const eIlluminationMode chosen =
                _mconditionChoices.value(line.set).value(dialog.getChoice(line.choice), recorded);
            if (chosen == recorded)
                continue;
            _mconditionChanged = true;
            // Written directly, since setMeasurementCondition() would ignore a set that already
            // has a condition. It precedes the signal so that receivers read the new value; when
            // both sets change, B still has its old one during the signal for A.
            _mconditions[line.set] = chosen;
            emit sgUpdateIllumination(chosen);
        }
        if (measurementCondition(MConditionChoice_A) == measurementCondition(MConditionChoice_B))
            clearMeasurementConditionMismatch();
        else
            setMeasurementConditionMismatch();
    }
    // Holds back further dialogs for two seconds, whether the user accepted or not, so that
    // conditions recorded shortly afterwards don't ask again. The timer is bound to this object
    // and doesn't fire once it is deleted.
    _resolveDialogBlocked = true;
    QTimer::singleShot(2s, this, &WorkFlow::onUnblockMconditionDialog);
}

void WorkFlow::useDialog(eWorkflowDialogType type, bool use) {
    if (type == WorkflowDialogType_ResolveMismatch)
        _useResolveDialog = use;
}

void WorkFlow::setCalibration(eCalibrationChoice set, eDeviceCalibrationStandard standard) {
    // Presence of an entry counts, not its value: a recorded CalibrationStandard_Unset also stays.
    if (!_calibrations.contains(set))
        _calibrations[set] = standard;
}

eDeviceCalibrationStandard WorkFlow::calibration(eCalibrationChoice set) const {
    return _calibrations.value(set, CalibrationStandard_Unset);
}

/*
 * Runs the build of a profile in a thread of its own. Each start function packs its arguments into
 * a function, launch() checks the workflow type, stores the function and starts the thread, and
 * run() calls it and reports by signal. _build and _error are shared with the thread without a
 * lock, so no start function may be called while a build is running, and _error is to be read
 * after the signal.
 */
#include "profile/CreateProfileThread.h"

#include "colour/Patch.h"
#include "engine/DisplayProfileWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Logger.h"
#include "records/TestChartInfo.h"
#include "vocabulary/BasicWorkflows.h"
#include "vocabulary/Exception.h"

#include <algorithm>
#include <utility>

namespace {

// What the caller may go on using while the thread reads its own.
QList<YKCT::Patch> deepCopy(QList<YKCT::Patch> patches) {
    // The parameter still shares its storage with the caller's list. Detaching separates the two
    // here, on the caller's thread, before the build begins.
    patches.detach();
    return patches;
}

bool makesPrinterProfile(eWorkflowType type) {
    // The range relies on the order of the enum: a type inserted between these two counts as a
    // printer profile as well.
    return isBasicPrinterWorkflow(type) ||
           (type >= WorkflowType_PrinterProfilePro && type <= WorkflowType_PrinterProfileOBC);
}

} // namespace

CreateProfileThread::CreateProfileThread(eWorkflowType type)
    : _type(type) {}

CreateProfileThread::~CreateProfileThread() {
    // A QThread must not be destroyed while it runs, and the build still uses _error and _build.
    // For a thread that was never started this returns at once.
    wait();
}

// --- What each kind of profile needs

void CreateProfileThread::startBuildingProfile(TestChartInfo& chart, ProfileSettingsInfo& settings,
                                               LightingInfo& lighting, const QString& path) {
    auto* const engine = RefraxSDKWrapper::getInstance();
    // Chart, settings and lighting are captured by reference and must outlive the build. Path is
    // copied, and the source profile and the patches are fetched now, not when the thread gets to
    // them.
    const auto build = [=, this, &chart, &settings, &lighting, source = chart.getOptimizeProfile(),
                        patches = deepCopy(chart.getTestChartPatches())](int& status) {
        if (_type == WorkflowType_PrinterProfileOptimization)
            return engine->optimizePrinterProfile(path, source, settings, chart, patches, _error,
                                                  chart.selectedMeasurementCondition, _type, status);
        return engine->createPrinterProfile(path, settings, lighting, chart, patches, status);
    };
    launch({WorkflowType_PrinterProfileEasy, WorkflowType_PrinterProfilePro, WorkflowType_PrinterProfileOptimization,
            WorkflowType_TrellanCalibration, WorkflowType_PindlePostScriptPrinter, WorkflowType_PindlePrinter},
           build);
}

void CreateProfileThread::startBuildingOBCProfile(TestChartInfo& chart, ProfileSettingsInfo& settings,
                                                  LightingInfo& lighting, OBCInfo& obc, const QString& path) {
    auto* const engine = RefraxSDKWrapper::getInstance();
    // Only the path is copied; the four records are used in place by the thread.
    const auto build = [=, &chart, &settings, &lighting, &obc](int& status) {
        return engine->createOBCPrinterProfile(path, chart, settings, lighting, obc, &status);
    };
    launch({WorkflowType_PrinterProfileOBC}, build);
}

void CreateProfileThread::startBuildingLinkProfile(Build build) {
    launch({WorkflowType_DeviceLinkProfile}, std::move(build));
}

void CreateProfileThread::startBuildingDisplayProfile(_YKDisplayProfileObject* object, const QString& text,
                                                      const QString& path, bool alreadyBuilt) {
    const auto build = [=, this](int& status) {
        const bool isBuilt = alreadyBuilt || DisplayProfileWrapper::buildDisplayProfile(object);
        // Saving is tried only after a successful build, or at once for an object that was built
        // before.
        const bool made = isBuilt && DisplayProfileWrapper::saveDisplayProfile(object, text, path);
        status = made ? 0 : 1;
        if (!made)
            _error = DisplayProfileWrapper::refusal(object); // also of settings that were changed since it was built
        // A reason given by the object has priority. The disk is named only when saving failed and
        // the object gave none.
        if (isBuilt && !made && _error.isEmpty())
            _error = tr("The profile can't be written to the disk. It may be full.");
        return made;
    };
    launch({WorkflowType_DisplayProfile, WorkflowType_ProjectorProfile, WorkflowType_DisplayProfileEasy,
            WorkflowType_ProjectorProfileEasy},
           build);
}

void CreateProfileThread::startBuildingScannerProfile(std::function<bool(int& status)> createScannerProfile) {
    const auto build = [=, this](int& status) {
        const bool made = createScannerProfile(status);
        // The status that the function has set picks the text. If it throws, this is skipped and
        // run() takes over.
        if (!made)
            _error = status == YK_TARGET_DATA_INVALID ? tr("Too few patches of the scan have a usable color.")
                                                      : tr("The log file tells the reason.");
        return made;
    };
    launch({WorkflowType_ScannerProfile, WorkflowType_ScannerProfileSecond}, build);
}

// --- The thread

void CreateProfileThread::launch(std::initializer_list<eWorkflowType> types, Build build) {
    _error.clear();
    _build = std::move(build);
    // An unsupported type is still sent through the thread, so the caller gets the finished signal
    // as usual, with false and status 1.
    if (std::find(types.begin(), types.end(), _type) == types.end())
        _build = [this](int& status) {
            Logger::general().error(sourceLocation(), QStringLiteral("Unsupported workflow type %1.").arg(_type));
            status = 1;
            return false;
        };
    QThread::start();
}

// No exception may leave a thread.
void CreateProfileThread::run() {
    bool result = false;
    int status = 0;
    // Keeps a status that the build had set before it threw, and otherwise makes it 1, so an
    // exception is never reported with status 0.
    const auto fail = [&](const QString& text) {
        Logger::general().error(sourceLocation(), text);
        result = false;
        if (status == 0)
            status = 1;
    };
    try {
        result = _build(status);
    } catch (const Exception& exception) {
        fail(exception.text());
    } catch (...) {
        fail(QStringLiteral("Unknown error while creating the profile."));
    }

    if (makesPrinterProfile(_type)) {
        // The optimization calls a stopped build a success.
        result = result && status != YK_STOPPED;
        // A stopped build gets no text, since the user doesn't need a reason. A text from the
        // build is kept; a failure with status 0 has no code to translate and points to the log.
        if (!result && status != YK_STOPPED && _error.isEmpty())
            _error = status == 0 ? tr("The log file tells the reason.") : RefraxSDKWrapper::statusCodeToQString(status);
    }
    // Sent from the worker thread, so with Qt's default connection a receiver in the GUI thread
    // gets it queued. The thread may still be ending then, which the wait in the destructor
    // covers.
    emit sgProfilingThreadFinished(result, status);
}

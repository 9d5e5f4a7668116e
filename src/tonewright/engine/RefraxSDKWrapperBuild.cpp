// Builds printer profiles, shows how far they are, and stops them.

#include "colour/LabColorValue.h"
#include "colour/Patch.h"
#include "engine/EngineCall.h"
#include "engine/PrinterProfileDocuments.h"
#include "engine/RefraxSDKWrapper.h"
#include "records/ProfileSettingsInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/BasicWorkflows.h"

namespace {

// The answer to a stop that was asked for; none when nothing ran.
bool reportStop(std::optional<RFStatus> status, const QString& succeeded, const QString& failed) {
    // With nothing to stop, the request counts as fulfilled and nothing is logged.
    if (!status)
        return true;
    Logger::general().error(sourceLocation(), *status == YK_OK ? succeeded : failed);
    return *status == YK_OK;
}

} // namespace

// --- Building

void RefraxSDKWrapper::startProgress(ProgressChannel& channel, RFStatus& status, const QString& notCreated) {
    // Profiling and optimization share this one floor. Without the reset, a new run would be
    // reported from the value at which the last one ended.
    _lastProgress = 0;
    switch (channel.renew(status)) {
    case ProgressChannel::Renewal::Renewed:
        return;
    case ProgressChannel::Renewal::OldNotStopped:
        throw EngineFailure(QStringLiteral("Failed calling YKProgressControlStopProcess()"));
    case ProgressChannel::Renewal::NotCreated:
        // The text must contain a %1, which takes the status that renew() left behind.
        throw EngineFailure(notCreated.arg(status));
    }
}

// Works on the finished profile at path, so it has to run after the save. A failure is reported
// through status alone, which buildPrinterProfile() tests at its end.
void RefraxSDKWrapper::writeChosenWhitePoint(const QString& path, const ProfileSettingsInfo& settings,
                                             eWorkflowType workflow, RFStatus& status) {
    if (isBasicPrinterWorkflow(workflow) || settings.profileWhitePointType == ProfileWhitePointType_Measurement)
        return; // the measured one stays
    if (!setProfileWhitePoint(path, settings.profileWhitePoint))
        status = YK_WHITE_POINT_ERROR;
}

// Common frame of both kinds of build; save does the actual work with the progress control it is
// given. Success takes three things: no exception, true from save, and a status still at YK_OK. A
// stopped build shows why: save may return true with another status, and then the white point is
// skipped and the result is false.
bool RefraxSDKWrapper::buildPrinterProfile(const QString& path, const ProfileSettingsInfo& settings, RFStatus& status,
                                           const QString& unknownFailure, const SaveDocument& save) {
    bool saved = false;
    const bool ended = completed(unknownFailure, [&] {
        startProgress(_profiling, status, QStringLiteral("Failed to create progress control. Error Code: %1"));
        saved = save(_profiling.control());
        // A build that the user stopped is no failure to the document, but there is no profile.
        if (saved && status == YK_OK)
            writeChosenWhitePoint(path, settings, ActiveWorkflow::type, status);
        // Comes after the white point, so the channel stays in place until the profile is
        // complete.
        _profiling.release();
    });
    return ended && saved && status == YK_OK;
}

// The patches are only tested for being there; what gets saved comes from the chart, the settings
// and the lighting. Without patches the status is YK_BAD_PARAMETER and no build starts. Where no
// PrinterProfileDocuments is provided it is YK_NOT_SUPPORTED.
bool RefraxSDKWrapper::createPrinterProfile(const QString& path, const ProfileSettingsInfo& settings,
                                            const LightingInfo& lighting, TestChartInfo& chart,
                                            const QList<YKCT::Patch>& patches, RFStatus& status) {
    Logger& log = Logger::general();
    log.message(QStringLiteral("START profile creation in createPrinterProfile()"));
    status = YK_OK;
    if (patches.isEmpty()) {
        status = YK_BAD_PARAMETER;
        return false;
    }
    const auto save = [&](_YKProgressControlHandle* progress) {
        if (PrinterProfileDocuments* const documents = provided<PrinterProfileDocuments>())
            return documents->saveProfile(path, chart, settings, lighting, progress, &status);
        status = YK_NOT_SUPPORTED;
        return false;
    };
    const bool built =
        buildPrinterProfile(path, settings, status, QStringLiteral("Unknown Error createPrinterProfile"), save);
    log.message(QStringLiteral("Done with createPrinterProfile()"));
    return built;
}

// Differs from createPrinterProfile() in the provider it asks and in passing on the brightener
// record. The status pointer is dereferenced without a test, so it must not be null.
bool RefraxSDKWrapper::createOBCPrinterProfile(const QString& path, TestChartInfo& chart,
                                               const ProfileSettingsInfo& settings, const LightingInfo& lighting,
                                               const OBCInfo& obc, RFStatus* status) {
    const auto save = [&](_YKProgressControlHandle* progress) {
        if (OBCProfileDocuments* const documents = provided<OBCProfileDocuments>())
            return documents->saveOBCProfile(path, chart, settings, lighting, obc, progress, status);
        *status = YK_NOT_SUPPORTED;
        return false;
    };
    return buildPrinterProfile(path, settings, *status, QStringLiteral("Unknown Error createOBCPrinterProfile"), save);
}

// --- Watching

int RefraxSDKWrapper::getPrinterProfilingProgress() const {
    return _profiling.progress(_lastProgress);
}

// For a control that the caller holds itself; the caller then also keeps the floor, and
// _lastProgress plays no part.
int RefraxSDKWrapper::getPrinterProfilingProgress(_YKProgressControlHandle* control, int floor) {
    return ProgressChannel::progress(control, floor);
}

// Each answer from zero up becomes the floor for the next query, which is why this method can't be
// const. A negative answer is passed on but not remembered: after 40, a -1 is returned as it is
// and the floor stays at 40.
int RefraxSDKWrapper::getPrinterOptimizationProgress() {
    const int progress = _optimization.progress(_lastProgress);
    if (progress >= 0)
        _lastProgress = progress;
    return progress;
}

// --- Stopping

bool RefraxSDKWrapper::cancelPrinterProfileCreation() {
    return reportStop(_profiling.stop(), tr("Sending <Cancel profile build> command successful"),
                      tr("Sending <Cancel profile build> command failed"));
}

// Stops the build behind the given control and leaves the wrapper's own _profiling channel alone.
bool RefraxSDKWrapper::cancelPrinterProfileCreation(_YKProgressControlHandle* control) {
    return reportStop(ProgressChannel::stop(control), tr("Sending <Cancel profile build> command successful"),
                      tr("Sending <Cancel profile build> command failed"));
}

bool RefraxSDKWrapper::cancelPrinterProfileOptimization() {
    return reportStop(_optimization.stop(), tr("Sending <Cancel profile optimization> command successful"),
                      tr("Sending <Cancel profile optimization> command failed"));
}

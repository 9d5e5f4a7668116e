/*
 * Holds the state of a device link: two profiles with their measurements, and the record of
 * settings that the pages edit. A profile is read into a temporary content and stored only when
 * every part of it could be read, so a refused file doesn't replace the present one. Settings
 * survive between sessions in a file that is written on leaving and read on starting. Opening a
 * saved workflow restores the record and then takes both profiles again, with a guard that puts
 * the old record back on failure. Building is split into a preparation and a function to be run
 * later.
 */
#include "link/LinkProfileWorkflow.h"

#include "colour/PatchVec.h"
#include "engine/CxfWrapper.h"
#include "engine/EngineCall.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3LinkProfileSettingsFile.h"
#include "files/Cxf3ProfileFile.h"
#include "foundation/OverrideCursor.h"
#include "gamut/GamutDescription.h"
#include "link/LinkProfileSettings.h"
#include "records/ProfileSettingsInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "workflow/WorkflowModel.h"

#include <QDir>
#include <QFileInfo>
#include <QScopeGuard>
#include <QStandardPaths>

namespace {

// One file for the settings that were used last: destroy() writes it and initPrivate() reads it.
// The folder is created first, since it may not exist yet.
QString stickySettingsPath() {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::CacheLocation);
    QDir().mkpath(folder);
    return folder + "/lastSettings.lsxf";
}

// Documents answer false or throw.
bool succeeds(const std::function<bool()>& operation) {
    // Starts as false, so an operation that is broken off before it answers counts as failed.
    bool result = false;
    return completed(
               QStringLiteral("Unknown error in a document."), [&] { result = operation(); }, Logger::link()) &&
           result;
}

// Shows the message and answers false, so a caller can refuse in a single return.
bool refuse(const QString& text) {
    WorkFlow::msgError(text);
    return false;
}

// Needs cxfText to be filled. A failure is reported but doesn't refuse the profile, which then
// keeps the saturation and contrast it had.
void readPerceptualSettings(LinkedProfile& profile) {
    ProfileSettingsInfo settings;
    if (!CxfWrapper::deSerializePrinterProfileParams(profile.cxfText, settings, false)) {
        WorkFlow::msgError(QStringLiteral("Cannot read printer profile parameters"));
        return;
    }
    profile.saturation = settings.getSaturation();
    profile.contrast = settings.getContrast();
}

} // namespace

LinkProfileWorkflow* WorkFlow::getLinkProfileInstance() {
    return instanceOf<LinkProfileWorkflow>("LinkProfileWorkflow error.");
}

LinkProfileWorkflow::LinkProfileWorkflow(eWorkflowType type)
    : WorkFlow(type)
    , _model(std::make_unique<LinkProfileModel>(this)) {
    _labelA = tr("Source");
    _labelB = tr("Destination");
}

LinkProfileWorkflow::~LinkProfileWorkflow() {
    // A build function reaches _progress through this object, so the build is cancelled before the
    // members go.
    cancelProfile();
}

// Only once: a workflow that is back at work after a file failed to open has its own settings still.
void LinkProfileWorkflow::initPrivate() {
    // On the first start there is no file and the defaults stay. The answer of loadSettings()
    // isn't needed, because a failure leaves the record alone.
    if (const QString path = stickySettingsPath(); QFileInfo::exists(path))
        loadSettings(path);
}

void LinkProfileWorkflow::init() {
    if (LinkWorkflowPages* const pages = provided<LinkWorkflowPages>())
        pages->setWorkflow(this);
}

void LinkProfileWorkflow::destroy() {
    // Saved while the record is still whole. The pages then let go of the workflow before the base
    // class takes it down, so none of them keeps a pointer to it.
    saveSettings(stickySettingsPath());
    if (LinkWorkflowPages* const pages = provided<LinkWorkflowPages>())
        pages->setWorkflow(nullptr);
    WorkFlow::destroy();
}

// --- The two profiles

bool LinkProfileWorkflow::isPrinterProfile(const QString& path) {
    const int type = RefraxSDKWrapper::getProfileDeviceType(path);
    // Relies on the enum's order: whatever lies between these two values counts as a printer, so a
    // new device type must be placed with that in mind.
    return type >= ProfileDeviceType_PrinterRGB && type <= ProfileDeviceType_PrinterCMYKPlus4;
}

bool LinkProfileWorkflow::loadProfile(eLinkInput input, const QString& path) {
    return takeProfile(input, path, IlluminationMode_Unset);
}

// What read() gathers from a file. It stands apart from the workflow's own members, so a file can
// be tried without changing them.
struct LinkProfileWorkflow::Content {
    LinkedProfile profile;
    YKColorSpace space = YK_UNDEFINED;
    YKCT::IlluminationModeList conditions;
};

// Answers what is wrong with it, or nothing.
QString LinkProfileWorkflow::read(const QString& path, eIlluminationMode knownCondition, Content& content) {
    // The order matters: the document is made first, then it loads the chart, and only a loaded
    // chart can tell its measurement conditions. The first step that fails ends the reading with
    // its message.
    const OverrideCursor wait(Qt::WaitCursor);
    eCxfReleasedVersion release = CxfRelease_None;
    std::unique_ptr<Cxf3ProfileFile> document;
    // The assignment is tested as well, so a factory that returns no document fails just like one
    // that throws.
    if (!succeeds([&] { return bool(document = Cxf3ProfileFile::readProfileFactory(path, release)); }))
        return tr("Unsupported profile type.\n\n%1").arg(path);
    // Has to be set before load(), which is where the measurements are read.
    document->knownCondition = knownCondition;

    auto& [profile, space, conditions] = content;
    TestChartInfo& chart = profile.chart;
    profile.isCorvaneProfile = document->isCorvaneProfile();
    if (!succeeds([&] {
            return profile.isCorvaneProfile ? document->load(chart, WorkflowType_DeviceLinkProfile)
                                            : document->load(chart);
        }))
        return tr("Error loading data from profile.\n\n%1").arg(path);
    if (!document->colorSpace(space))
        return tr("Error reading colorspace.\n\n%1").arg(path);
    if (!YKCT::PatchVec(chart.getTestChartPatches()).getMeasurementConditions(conditions) || conditions.isEmpty())
        return QStringLiteral("Cannot load this profile. No measurements found.");
    return {};
}

bool LinkProfileWorkflow::canLoad(const QString& path) {
    // Filled and thrown away; only the answer of read() counts.
    Content content;
    constexpr auto any = IlluminationMode_M0; // the user is asked when it is taken
    return isPrinterProfile(path) && read(path, any, content).isEmpty();
}

// Under the condition that was chosen before, if it has that, or else under its own.
bool LinkProfileWorkflow::takeProfile(eLinkInput input, const QString& path, eIlluminationMode chosen) {
    // Refused without a message, unlike the failures below, which go through refuse(). A caller
    // that wants to explain this must do so itself.
    if (!isPrinterProfile(path))
        return false;
    const RememberedFile file(QFileInfo(path).absoluteFilePath());
    // For a file other than the recorded one, the former condition isn't passed to the reading. It
    // is still preferred further down if the new profile has it.
    const bool isAnother = file != _info.inputs[input].profile; // of which nobody has said a condition
    Content content;
    if (const QString objection = read(path, isAnother ? IlluminationMode_Unset : chosen, content);
        !objection.isEmpty())
        return refuse(objection);
    const OverrideCursor wait(Qt::WaitCursor);
    auto& [profile, space, conditions] = content;
    TestChartInfo& chart = profile.chart;
    if (profile.isCorvaneProfile) {
        // Must come before readPerceptualSettings(), which parses this text.
        profile.cxfText = CxfWrapper::getCxfStringFromProfile(path);
        readPerceptualSettings(profile);
    }

    // From here on the input is replaced. All refusals lie above, so profile, file, colour space
    // and ink limit change together.
    _profiles[input] = profile;
    _info.inputs[input].profile = file;
    _info.inputs[input].colorSpace = space;
    _info.inputs[input].measuredInk = int(chart.mostInk());
    Logger::link().message(QStringLiteral("input %1 cs = %2").arg(input).arg(space));
    Logger::link().message(QStringLiteral("input %1 calibration = %2").arg(input).arg(chart.measurementCalibration));

    // First choice is the condition asked for, second the chart's own, and either must be among
    // those the profile really has.
    eIlluminationMode condition = conditions.contains(chosen) ? chosen : chart.selectedMeasurementCondition;
    if (!conditions.contains(condition)) {
        condition = conditions.last();
        // The loop doesn't stop at a match, so a later mode wins: M0 and M1 together give M1, and
        // M2 beats both. The last condition in the list stands only if none of the three is there.
        for (const eIlluminationMode mode : {IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2})
            if (conditions.contains(mode))
                condition = mode;
    }
    // The choices of the new profile go in before one of them is selected.
    setMeasurementConditionChoices(mconditionChoice(input), conditions);
    chooseMeasurementCondition(input, condition);
    emit sgUpdateView();
    emit sgClearLinkProfileResults();
    return true;
}

bool LinkProfileWorkflow::hasProfile(eLinkInput input) const {
    // An empty name is no file, so an input without a profile answers false, and so does a folder.
    return QFileInfo(profileName(input)).isFile();
}

// Answers whether the links' inputs are still what they were. A missing file refreshes the view
// but doesn't count as a change, so a profile that was read before stays in use.
bool LinkProfileWorkflow::followProfiles() {
    bool areSame = true;
    for (const eLinkInput input : {LinkInput_Source, LinkInput_Destination}) {
        if (profileName(input).isEmpty())
            continue;
        const RememberedFile::State state = _info.inputs[input].profile.look();
        if (state == RememberedFile::State::Same)
            continue;
        if (state == RememberedFile::State::Changed) {
            areSame = false;
            // The path is copied because takeProfile() overwrites the record that it comes from.
            if (!takeProfile(input, QString(profileName(input)), _info.inputs[input].condition)) {
                // A changed file that can't be taken leaves the input empty, since its old
                // measurements no longer belong to it.
                _profiles[input] = {};
                _info.inputs[input].profile = {};
            }
        }
        emit sgUpdateView();
    }
    if (!areSame)
        emit sgClearLinkProfileResults();
    return areSame;
}

void LinkProfileWorkflow::chooseMeasurementCondition(eLinkInput input, eIlluminationMode mode) {
    // The earlier choice is dropped first, so the new one doesn't meet a leftover from another
    // profile.
    forgetMeasurementCondition(mconditionChoice(input));
    setMeasurementCondition(mconditionChoice(input), mode);
}

void LinkProfileWorkflow::setMeasurementCondition(eMConditionChoice set, eIlluminationMode mode) {
    WorkFlow::setMeasurementCondition(set, mode);
    // Asked about a mismatch, the user may have changed either side.
    for (const eLinkInput input : {LinkInput_Source, LinkInput_Destination})
        _info.inputs[input].condition = testChartInfo(input).selectedMeasurementCondition =
            measurementCondition(mconditionChoice(input));
    Logger::link().message(QStringLiteral("input %1 meas. cond. = %2").arg(set).arg(measurementCondition(set)));
}

QMap<eLinkBlackGenerationType, QString> LinkProfileWorkflow::linkTypes() const {
    // Until a source is loaded the destination counts as RGB, even if it has black. That withholds
    // the four choices about black and leaves Color.
    const bool isSourceUnknown = _info.inputs[LinkInput_Source].colorSpace == YK_UNDEFINED;
    return LinkProfileSettings::buildLinkBlackGenerationStrings(
        !_info.hasBlack(LinkInput_Source), isSourceUnknown || !_info.hasBlack(LinkInput_Destination),
        _profiles[LinkInput_Source].isCorvaneProfile, _profiles[LinkInput_Destination].isCorvaneProfile);
}

eLinkBlackGenerationType LinkProfileWorkflow::shownLinkType() const {
    const auto types = linkTypes();
    // firstKey() needs a map that isn't empty, and linkTypes() ensures one. A recorded Custom
    // Black with an RGB destination, for example, shows the first type on offer while the record
    // stays.
    return types.contains(_info.linkBlackGenType) ? _info.linkBlackGenType : types.firstKey();
}

// --- Files

bool LinkProfileWorkflow::save(const QString& path, bool withWorkflowData, const AttributeMap& more) const {
    const auto document = Cxf3LinkProfileSettingsFile::factory(path);
    // The file is written only if the document accepted the settings first; a failure in either
    // step answers false.
    return succeeds(
        [&] { return document->saveProfileSettings(_info, withWorkflowData, more) && document->write(path); });
}

bool LinkProfileWorkflow::loadSettings(const QString& path) {
    // Any other document has attributes, too; these tell whether it had a link's.
    struct Settings : AttributeMap {
        // Carries the same two update methods that a record has, so the document can fill this map
        // instead. The attributes are then inspected before the record sees them.
        void updateFromAttributeMap(const AttributeMap& attributes) { insert(attributes); }
        // Profiles and other workflow data are left out on purpose: loading settings must not
        // exchange the inputs.
        void updateWorkFlowDataFromAttributeMap(const AttributeMap&) {}
    } settings;
    if (!succeeds([&] { return Cxf3LinkProfileSettingsFile::factory(path)->loadProfileSettings(settings, false); }) ||
        !settings.contains("LinkBlackGenerationType"))
        return false;
    // Reached only after the document was read and the attribute was found, so a failed load never
    // alters the record.
    _info.updateFromAttributeMap(settings);
    return true;
}

bool LinkProfileWorkflow::loadWorkflow(const QString& path, AttributeMap& attributes) {
    // The next link begins with the settings of this one, and a file that is refused has none to leave.
    auto putBack = qScopeGuard([this, former = _info] { _info = former; });
    // Here the record itself is filled, workflow data included, and the guard undoes that on each
    // early return.
    if (!succeeds([&] { return Cxf3LinkProfileSettingsFile::factory(path)->loadProfileSettings(_info, true); }) ||
        !areProfilesThere())
        return false;
    // Kept apart because taking the first profile sets the condition of both inputs in the record.
    // Without this copy, the destination would be taken under a condition that came from the
    // source.
    const auto saved = _info.inputs;
    for (const eLinkInput input : {LinkInput_Source, LinkInput_Destination}) {
        if (const QString path = profileName(input);
            !path.isEmpty() && !takeProfile(input, path, saved[input].condition))
            return false;
        // Notes that a file is no longer the one that was saved. Once set for the source, it isn't
        // cleared by a destination that matches.
        areProfilesOthers |= _info.inputs[input].profile != saved[input].profile;
    }
    // Only now is the new record kept; a refusal of either profile above ends with the former one.
    putBack.dismiss();
    if (ActiveWorkflow::colorSpace == TestChartColorSpace_Unset) // a link has two; the window wants to know one
        WorkflowModel::setWorkflowType(ActiveWorkflow::type, TestChartColorSpace_CMYK);
    _info.getWorkFlowDataAttributeMap(attributes);
    return true;
}

// Those that were chosen. Tells the user which aren't.
bool LinkProfileWorkflow::areProfilesThere() {
    const auto isMissing = [this](eLinkInput input) {
        RememberedFile& profile = _info.inputs[input].profile;
        // An input for which nothing was chosen isn't missing, so a workflow that was saved with
        // one profile or none can still open.
        return !profile.isEmpty() && profile.look() == RememberedFile::State::Missing;
    };
    // Gathers both names first, so the user gets one message even if both files are gone.
    QString missing;
    if (isMissing(LinkInput_Source))
        missing += tr("Source Profile not found: %1\n\n").arg(profileName(LinkInput_Source));
    if (isMissing(LinkInput_Destination))
        missing += tr("Destination Profile not found: %1").arg(profileName(LinkInput_Destination));
    if (!missing.isEmpty())
        msgInfo(missing);
    return missing.isEmpty();
}

// --- Building

std::function<bool(RFStatus&)> LinkProfileWorkflow::prepareBuild(const QString& path) {
    Logger::link().message(QStringLiteral("START profile creation in createDeviceLinkProfile()"));
    RFStatus renewed = YK_OK; // here, so that the build can be stopped before its thread runs
    const bool isReady = _progress.renew(renewed) == ProgressChannel::Renewal::Renewed;
    // Everything above runs at once in the caller, this part when the returned function is called.
    // The document is held by a shared pointer because std::function must be able to copy what it
    // captures.
    return [=, this, document = std::make_shared<Cxf3LinkProfileFile1_1>(_info, _profiles)](RFStatus& status) {
        Logger& log = Logger::link();
        // Passes on the outcome of the preparation, so a caller finds its error code even when no
        // build is started.
        status = renewed;
        if (!isReady)
            return log.fail(QStringLiteral("Failed to create progress control. Error Code: %1").arg(status));
        const bool result = document->buildLinkProfile(path, status, _progress.control());
        // Released whether the build succeeded, failed or was stopped, and before the outcome is
        // logged.
        _progress.release();
        // A stopped build is logged as a plain message, not as a failure; the caller tells the two
        // apart by the status.
        if (status == YK_STOPPED)
            log.message(QStringLiteral("Device link profile build canceled."));
        else if (!result)
            log.fail(QStringLiteral("error creating device link profile. Error Code: %1").arg(status));
        log.message(QStringLiteral("Done with LinkProfileWorkflow::createProfile()"));
        return result;
    };
}

#include "moc_LinkProfileWorkflow.cpp"

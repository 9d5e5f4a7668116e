/*
 * Turns a display's measurements and chosen aims into an ICC profile, gives it to the display and
 * words the outcome for the page. createProfile() checks that the display still shows what was
 * measured, notes the former profile and starts a thread; onProfileCreationFinished() later
 * installs the new file, works out the results and writes the display's records. Several members
 * tie these steps together: _former becomes part of _made once installation succeeds, _usedProfile
 * stays empty until the last loading step is through, and _madeFor keeps the aims that the results
 * belong to. Before and after views use _made, so they stay with the display that the profile was
 * built for, even if another is chosen meanwhile.
 */
#include "display/options/DisplayIccProfileModel.h"

#include "binding/MeasurementDevices.h"
#include "colour/ColorToolsLogger.h"
#include "colour/EngineHandles.h"
#include "colour/ProfilesDirectory.h"
#include "colour/UVPrimeColorValue.h"
#include "colour/YxyColorValue.h"
#include "desktop/Utilities.h"
#include "display/measurement/BaseDisplayController.h"
#include "display/measurement/DisplayMeasurementModel.h"
#include "display/measurement/DisplayUtility.h"
#include "display/measurement/LutsErrorView.h"
#include "display/measurement/Readings.h"
#include "display/othermonitors/EizoUtil.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3DisplayMeasurementFile.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "foundation/DeviceSettings.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/NumberText.h"
#include "profile/CreateProfileThread.h"
#include "records/CalibratedMonitors.h"
#include "records/DeviceProfileRecordManager.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/DisplayProfileUtil.h"
#include "records/DisplaySelector.h"
#include "widgets/QxtConfirmationMessage.h"
#include "workflow/CalibratedProfiles.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/display.h>

#include <QApplication>
#include <QFileInfo>
#include <QTemporaryFile>

#include <cmath>

namespace {

// The patch groups that getNumberOfPatches() adds up. A group missing here would be left out of
// the count that the page gets.
constexpr std::initializer_list<eDisplayPatchType> patchTypes{DisplayPatchType_Default, DisplayPatchType_Optimization,
                                                              DisplayPatchType_SpotColor,
                                                              DisplayPatchType_ImageExtracted};

const QString AMBIENT_MODE = QStringLiteral("Ambient Mode"); // its name, for displays that have none of their own

// Adds a half and rounds down, so 6503.5 becomes 6504 and 6503.4 stays 6503. A plain conversion to
// int would cut off the fraction and turn 6503.9 into 6503.
int rounded(double value) {
    return int(std::floor(value + 0.5));
}

QString notAvailable() {
    return DisplayIccProfileModel::tr("n/a");
}

QString native() {
    return DisplayIccProfileModel::tr("Native");
}

// --- Values as the page shows them, aimed at as well as achieved

QString fixed(double value) {
    return NumberText::fixed(value, 3);
}

QString blackText(double luminance) {
    return fixed(luminance) + QStringLiteral(" cd/m²");
}

QString temperatureText(int kelvin) {
    return QStringLiteral("CCT: %1K").arg(kelvin);
}

QString ratioText(int ratio) {
    return QStringLiteral("%1:1").arg(ratio);
}

// Stands for "nothing achieved yet": texts that read as not available, with whitePointxy left
// empty. The order of the values follows the members of Results: white point, its xy, black
// luminance, luminance, contrast ratio.
DisplayIccProfileModel::Results noResults() {
    return {{notAvailable(), {}, {}}, {}, notAvailable(), notAvailable(), notAvailable()};
}

// Takes the temperature as a finished text because it may be a word, such as the one for a native
// white point, rather than a number of kelvins. Aims and results both pass through here, which
// keeps their notation alike.
DisplayIccProfileModel::WhitePoint whitePointTexts(const QString& temperature, double x, double y, double u, double v) {
    return {temperature, QStringLiteral("x: %1, y: %2").arg(fixed(x), fixed(y)),
            QStringLiteral("u': %1, v': %2").arg(fixed(u), fixed(v))};
}

} // namespace

DisplayIccProfileModel::DisplayIccProfileModel(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements)
    : _options(options)
    , _measurements(measurements) {
    // A default-made Results would hold empty texts; this puts the "n/a" ones in before the page
    // can ask. The first connection below clears the results when a profile other than the one
    // made here gets loaded, since the measured figures don't describe that one.
    resetResults();
    connect(this, &IccProfileModel::sgProfileLoaded, this, [this] {
        if (getLastProfileCreatedFileName() != _made.profile.path())
            resetResults();
    });
    // The page has no profile any more: the display was measured anew, perhaps with other settings of its own.
    connect(this, &IccProfileModel::sgResetView, this, &DisplayIccProfileModel::resetResults);
}

// Forgets the pair of former and new profile first. From then on isMade() is false, and
// loadBefore() and loadAfter() succeed without touching a display until another profile has been
// installed.
void DisplayIccProfileModel::setWorkflowType() {
    _made = {};
    IccProfileModel::setWorkflowType();
}

// --- The name

void DisplayIccProfileModel::resetProfileName() {
    _options.setProfileName({});
}

void DisplayIccProfileModel::setProfileName(const QString& name) {
    _options.setProfileName(name);
}

QString DisplayIccProfileModel::getProfileName() {
    // The name is proposed on first demand, so resetProfileName() merely has to empty it. The
    // proposal goes through the check for taken names, hence the text returned may differ from the
    // initial one.
    if (_options._profileName.isEmpty())
        proposeProfileName(getInitialProfileName(_options._displayName));
    return _options._profileName;
}

// The display's own profile can be renewed. Whatever else has the name keeps it: of equal monitors each has a file.
void DisplayIccProfileModel::proposeProfileName(const QString& name) {
    // The file that the display uses now is exempt from the check below; making its profile again
    // under the same name is a renewal, not a clash.
    const QString own =
        QFileInfo(ProfilesDirectory::getInstance()->getCurrentProfilePath(_options._displayId)).fileName();
    const QString extension = WorkspaceUtilities::getProfileExtension();
    const bool isWhole = name.endsWith(extension);
    // The counter goes between the base and the extension, so the name has to be split first. A
    // name without the extension gets the counter at its end and stays without one.
    const QString base = isWhole ? name.chopped(extension.size()) : name;
    setProfileName(name);
    // Counting starts at 2 because the bare name counts as the first. If "Desk.icc" and
    // "Desk(2).icc" are taken by others, the result is "Desk(3).icc", built from the base and not
    // from the previous attempt. The loop also stops at the display's own file name, even though
    // that is taken.
    for (int count = 2; fileNameOf(_options._profileName) != own && isProfileNameTaken(_options._profileName); ++count)
        setProfileName(QStringLiteral("%1(%2)%3").arg(base).arg(count).arg(isWhole ? extension : QString()));
}

// While the display is away its own counts, too: it would lose that, and get no other.
bool DisplayIccProfileModel::isAnothersProfile(const QString& name) const {
    // With this number the display's own id isn't handed over, so its present profile is treated
    // like that of another display.
    constexpr int noDisplay = -1;
    return YKDisplayProfileIsAnothers(engineText(fileNameOf(name)).get(),
                                      isDisplayAway() ? noDisplay : _options._displayId);
}

bool DisplayIccProfileModel::isDisplayAway() const {
    DisplaySelector* const displays = DisplaySelector::getInstance();
    // The list is read anew before the search; a display that was unplugged since the last reading
    // would otherwise still be found.
    displays->readDisplays();
    return !displays->find(_options._displayId);
}

void DisplayIccProfileModel::onDisplayNameChanged(const QString& name) {
    if (!name.isEmpty())
        proposeProfileName(name + WorkspaceUtilities::getProfileExtension());
}

void DisplayIccProfileModel::onDisplayMeasurementsUpdated(const QString& name) {
    // The default title stands for measurements without a name of their own and would make a poor
    // file name, so the present name is kept then. The test chart is announced as changed in
    // either case.
    if (!name.isEmpty() && name != DisplayMeasurementModel::defaultTitle())
        proposeProfileName(name);
    onTestChartInfoUpdated();
}

// --- What is behind the profile

QString DisplayIccProfileModel::missingData() {
    // The first obstacle found is returned, so the order decides what the user is told. Settings
    // are compared with the measurements after it is known that there are some, and the flare
    // readings are looked at last, once the ambient light that the flare correction also needs is
    // known.
    const bool isProjector = isProjectorWorkflow(WorkflowModel::getWorkflowType());
    const bool needsLux = _options._flareCorrect || _options._ambientSmartControl;
    if (const QString objection = DisplayUtility::objectionTo(_options, _options._useLinearVideoLuts);
        !objection.isEmpty())
        return objection;
    if (!getHasMeasuredColor())
        return isProjector ? tr("Measure the projector first.") : tr("Measure the display first.");
    if (!_options.fitsMeasurements())
        return tr("The settings have changed since the display was measured.\nMeasure it again first.");
    // The default value of _lux serves as the mark for "not measured". It matters just when flare
    // correction or ambient control is on.
    if (needsLux && _options._lux == DisplayProfileOptionsInfo::DEFAULT_LUX)
        return tr("Measure your ambient light first.");
    if (_options._flareCorrect && !_measurements.hasFlareMeasurements())
        return tr("Measure again first, with the flare on your screen.");
    return {};
}

bool DisplayIccProfileModel::getHasMeasuredColor() {
    // Both groups must be there. Spot colours and patches taken from images are extras: they add
    // to getNumberOfPatches(), but without these two groups there is no profile, however high that
    // count is.
    return _measurements.hasMeasuredColor(DisplayPatchType_Default) &&
           _measurements.hasMeasuredColor(DisplayPatchType_Optimization);
}

QList<YKCT::Patch> DisplayIccProfileModel::getTestChartPatches() {
    QList<YKCT::Patch> patches;
    _measurements.getAllTypeDisplayPatches(patches);
    return patches;
}

int DisplayIccProfileModel::getNumberOfPatches() {
    int count = 0;
    for (const eDisplayPatchType type : patchTypes)
        count += _measurements.getDisplayPatches(type).size();
    return count;
}

bool DisplayIccProfileModel::isCxfDataEnabled() const {
    return _options._cxfDataEnabled;
}

void DisplayIccProfileModel::setCxfDataEnabled(bool enabled) {
    _options._cxfDataEnabled = enabled;
}

// --- Making it

// Measurements from a file may have been made with another setting of the display than it has now. Their profile would
// be wrong.
QString DisplayIccProfileModel::objection() const {
    const QString& calibration = _options._monitorCalibration;
    // Projectors, and measurements that name no calibration, have nothing to compare with, so
    // there is no objection to them.
    if (isProjectorWorkflow(WorkflowModel::getWorkflowType()) || calibration.isEmpty())
        return {};
    BaseDisplayController* const controller = Customization::instance()->getDDCController();
    const bool isFromFile = _options._areResultsOld;
    // Measurements made in this session need just the match of calibration. Those from a file must
    // also agree with the controls that the display has now. Without a controller, or when it
    // can't tell, value_or(true) lets them pass, so an unanswered question doesn't block the
    // build.
    if (CalibratedMonitors::mayShow(_options._displayHardwareId, calibration) &&
        (!isFromFile || !controller || controller->hasControlsOf(calibration).value_or(true)))
        return {};
    // A calibration that the controller has stored can be loaded again, which spares the user a
    // new measurement; the advice names it then. The leading blank line is there because
    // mayCreateProfile() appends this text to a sentence of its own.
    const QString stored = controller ? controller->storedCalibration(calibration) : QString();
    return "\n\n" + (stored.isEmpty() ? tr("Please measure it again.")
                                      : tr("Please load its calibration \"%1\" first, or measure it again.")
                                            .arg(CalibratedProfiles().nameOf(stored, calibration)));
}

bool DisplayIccProfileModel::mayCreateProfile() const {
    const QString advice = objection();
    if (advice.isEmpty())
        return true;
    QWidget* const window = QApplication::activeWindow();
    const QString product = Customization::instance()->productName();
    // Two degrees of certainty: while it is merely in doubt whether the display was changed, the
    // user may go on, with No as the default answer. Otherwise the mismatch is taken as a fact and
    // the build is refused.
    if (CalibratedMonitors::isInDoubt(_options._displayHardwareId))
        return MessageBox::question(window, product,
                                    tr("The display may have been set differently since it was measured.") + advice +
                                        "\n\n" + tr("Do you want to create the profile all the same?"),
                                    QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
    MessageBox::warning(window, product, tr("The display has been set differently since it was measured.") + advice);
    return false;
}

void DisplayIccProfileModel::createProfile(const QString& name) {
    // The base class goes first, so a refusal or a failure below has to end the build through
    // onProfilingThreadFinished(false, ...). Returning without it would leave that ending
    // unannounced.
    IccProfileModel::createProfile(name);
    if (!mayCreateProfile())
        return onProfilingThreadFinished(false, CreationStatus_CalibrationNotSaved);
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    constexpr int displayLog = 1;
    Cxf3DisplayMeasurementFile document(YKCT::ColorToolsLogger::getStream(displayLog));
    const EngineHandle<_YKProfileParams> params(_options.getProfileParamsRefCopy(type));
    QString text;
    // The thread gets the measurements and parameters as text, not as references to the live
    // objects. Without parameters the serialization isn't tried, as the handle is tested first.
    if (!params || !document.serializeDisplayInfo(_measurements, params.get(), text, true)) {
        Logger::display().error(sourceLocation(), QStringLiteral("Failed to serialize DisplayInfo"));
        MessageBox::critical(QApplication::activeWindow(), Customization::instance()->productName(),
                             QStringLiteral("Failed to create profile. Please try again."));
        onProfilingThreadFinished(false, CreationStatus_CalibrationNotSaved);
        return;
    }
    // Must be noted before the build begins, because afterwards the display's current profile may
    // be the new one. It waits in _former and doesn't replace the pair in _made yet, so a build
    // that fails leaves the former comparison usable.
    _former = DisplayUtility::profileOf(_options._displayId);
    _options._profileBeforeMeasurement = _former.path();
    // Keeps a copy of the present profile for the "before" view. The path alone wouldn't do: when
    // a profile is renewed under its own name, the new file takes the place of the old one.
    // beforeProfile() prefers this copy.
    RefraxSDKWrapper::getInstance()->cacheBeforeProfile(_options._displayId);
    profileThread()->startBuildingDisplayProfile(_options.getDisplayProfileObject(type), text, profileTempOutputPath(),
                                                 _options._profileBuilt);
}

void DisplayIccProfileModel::onProfileCreationFinished() {
    const QString path = getLastProfileCreatedFileName();
    if (!path.isEmpty()) {
        // Asked again here, since the display may have been unplugged while the thread was
        // working. If it was, the message is set beforehand and the installation is skipped.
        const bool isAway = isDisplayAway();
        QString error = isAway ? tr("The display is no longer connected.") : QString();
        if (isAway || !DisplayProfileUtil::installAndActivateProfile(path, _options._displayId, error)) {
            Logger::display().error(sourceLocation(), error);
            resetResults(); // those of a former profile say nothing about this one
            _usedProfile = {};
            LutsErrorView(QApplication::activeWindow(), error).exec();
            return;
        }
        _options._profileBuilt = true;
        // From here on before and after can be shown. _usedProfile is emptied at the same time and
        // filled again below, after the monitor has taken its tables; if loadIntoMonitor() fails,
        // isInUse() therefore says no although the file is installed.
        _made = {RememberedFile(path), _former, _options._displayId};
        _usedProfile = {};
        if (isSetByItsMaker() && !loadIntoMonitor(path))
            return resetResults();
        if (_options._ddcCalibrationDone && !_options._useLinearVideoLuts) // over DDC/CI: its maker's library couldn't
            EizoUtil::getInstance().forgetSettings();
        const QString& monitor = _options._displayHardwareId;
        // Notes under the monitor's shown preset which calibration it is taken to hold. An empty
        // setting, as for projectors, means that none is known.
        const auto hold = [&](const QString& setting) {
            CalibratedMonitors::hold(monitor, CalibratedMonitors::shownPreset(monitor), setting);
        };
        if (isProjectorWorkflow(WorkflowModel::getWorkflowType()))
            hold({}); // its light on a screen tells nothing of it
        else if (CalibratedMonitors::isInDoubt(monitor))
            hold(_options._monitorCalibration); // its user has decided
        CalibratedMonitors::setProfiled(monitor, path);
        _usedProfile = _made.profile;
    }
    // Pictures look different now.
    _before = {};
    _after = {};
    computeResults();
    updateRecord(DeviceProfileRecordManager::PROFILE_CREATION_DATE_KEY,
                 QDateTime::currentDateTime().toString(Qt::ISODate));
    updateReminderAndAmbientLightSettings();
    updateRecord(DeviceProfileRecordManager::PROFILE_FILENAME_KEY, QFileInfo(path).fileName());
}

void DisplayIccProfileModel::followProfile() {
    // Evaluated anew at each call, as the base class may choose another file in between. The
    // record is written just for a changed name whose file the display really uses; looking at
    // some other profile must not alter it.
    const auto name = [this] { return QFileInfo(getLastProfileCreatedFileName()).fileName(); };
    const QString former = name();
    IccProfileModel::followProfile();
    if (!name().isEmpty() && name() != former && isInstalled(getLastProfileCreatedFileName()))
        updateRecord(DeviceProfileRecordManager::PROFILE_FILENAME_KEY, name());
}

// Another program may have given the display another one since.
bool DisplayIccProfileModel::isInUse() {
    // Four things have to hold: the aims and measurements are still those of the last results, the
    // file given to the display is still there, the page shows that same file, and the system
    // still lists it for this display.
    return isOfPresentTargets() && _usedProfile.isStillThere() &&
           _usedProfile.path() == getLastProfileCreatedFileName() && isInstalled(_usedProfile.path());
}

bool DisplayIccProfileModel::isInstalled(const QString& path) const {
    return path == ProfilesDirectory::getInstance()->getCurrentProfilePath(_options._displayId);
}

// It loads the curves, too, then.
bool DisplayIccProfileModel::isLeftToDesktop() const {
    return !DisplayProfileUtil::hasVideoLuts(_options._displayId);
}

// By the library of another maker, which may not find it right now.
bool DisplayIccProfileModel::isSetByItsMaker() const {
    const QString& setting = _options._monitorCalibration;
    // Straight video tables alone don't prove it, since calibrations known to CalibratedMonitors
    // use them, too. Those are ruled out first; then either some other setting is named or the
    // display is recognised as an Eizo.
    return _options._useLinearVideoLuts && !CalibratedMonitors::isCalibration(setting) &&
           (!setting.isEmpty() || EizoUtil::isEizoDisplay(_options._displayId));
}

// Such a monitor has tables of its own. False when it doesn't take the profile's: nothing can be said about its colours
// then.
bool DisplayIccProfileModel::loadIntoMonitor(const QString& path) {
    EizoUtil& monitors = EizoUtil::getInstance();
    const int display = _options._displayId;
    const auto tell = [](const QString& failure) {
        Logger::display().fail(failure);
        MessageBox::information(QApplication::activeWindow(), tr("Error"), failure);
    };
    QString error = tr("Failed to restore the calibration settings.");
    // The measured state has to be restored before the profile's tables go in, because they were
    // worked out from it. The message prepared above stands if the first step fails; the second
    // gets the same variable to report in.
    if (!monitors.restoreMeasured(display) || !monitors.setDisplayLutsFromProfile(display, path, error)) {
        tell(error);
        return false;
    }
    // By now the monitor has taken the tables, so a failure to save is told to the user but
    // doesn't turn the result into false.
    if (!monitors.saveSettings(display, false))
        tell(tr("Failed to restore the saved settings."));
    return true;
}

void DisplayIccProfileModel::updateRecord(const QString& key, const QVariant& value) {
    DeviceProfileRecordManager::getInstance()->updateDisplaySpecificSetting(key, value, _options._displayName);
}

// --- Aims

bool DisplayIccProfileModel::getTargetWhitePoint(QList<double>& xy) const {
    // The list is Yxy; dropping its first value leaves x and y. From an empty list nothing is
    // left, which gives false.
    xy = _options.getWhitePointYxy().mid(1);
    return xy.size() == 2;
}

bool DisplayIccProfileModel::getTargetWhitePoint(WhitePoint& texts) const {
    const eWhitePointType type = _options._whitePointType;
    // Prepared for the ways out that have no temperature to add: a native white point keeps its
    // word, and others start with "n/a". The coordinates are filled in as soon as they are known.
    texts = {_options.isNativeWhitePoint() ? native() : notAvailable(), {}, {}};
    QList<double> xy;
    if (getTargetWhitePoint(xy)) {
        YKCT::UVPrimeColorValue uv;
        uv.fromxy(xy[0], xy[1]);
        const QList<double> entered = _options.getWhitePointUV(); // as it was, rather than back and forth
        const bool isuv = type == WhitePointType_uv && entered.size() == 2;
        texts =
            whitePointTexts(texts.temperature, xy[0], xy[1], isuv ? entered[0] : uv.u(), isuv ? entered[1] : uv.v());
    }

    // Temperatures and illuminants show what the user chose. Chosen coordinates, saved and
    // measured white points leave the switch to have a temperature computed for them.
    switch (type) {
    case WhitePointType_Temperature:
        texts.temperature = temperatureText(_options._colorTemperature);
        return true;
    case WhitePointType_CIEIlluminant:
        texts.temperature = WhitePointTypes::CIEIlluminantString().value(_options._cieIlluminant);
        return true;
    case WhitePointType_Native:
        return true;
    case WhitePointType_xy:
    case WhitePointType_uv:
    case WhitePointType_Saved:
    case WhitePointType_Measured:
        break;
    default:
        return false;
    }
    // Without coordinates there is nothing to compute from. This isn't an error: the page gets the
    // texts as they are, with "n/a" for the temperature.
    if (xy.size() != 2)
        return true;
    YKCT::XYZColorValue white;
    if (!YKCT::YxyColorValue(_options.getWhitePointYxy().toVector()).convertTo(white)) {
        Logger::display().error(sourceLocation(), QStringLiteral("Error converting Yxy white point to XYZ."));
        return false;
    }
    double kelvin = 0.0;
    if (!white.colorTemperature(kelvin)) {
        Logger::display().error(sourceLocation(),
                                QStringLiteral("Error computing color temperature of XYZ white point."));
        return false;
    }
    texts.temperature = temperatureText(rounded(kelvin));
    return true;
}

QString DisplayIccProfileModel::getTargetBlackLuminance() const {
    switch (_options._contrastRatioType) {
    case ContrastRatioType_Native:
        return native();
    case ContrastRatioType_IccPcs:
    case ContrastRatioType_PrinterProfile:
    case ContrastRatioType_Custom: {
        // The black aim follows from the white one: 160 cd/m² at a ratio of 800 gives 0.2 cd/m².
        // If either is zero or negative there is no sensible quotient, and "n/a" is shown.
        const double white = _options.targetLuminance();
        return white > 0 && _options._contrastRatio > 0 ? blackText(white / _options._contrastRatio) : notAvailable();
    }
    case ContrastRatioType_CustomBlackPoint:
        return blackText(_options._customBlackLuminance);
    case ContrastRatioType_MeasuredBlackPoint:
        return blackText(_options._measuredBlackLuminance);
    default:
        Logger::display().error(sourceLocation(), QStringLiteral("Unknown Contrast Ratio type."));
        return {};
    }
}

QString DisplayIccProfileModel::getTargetLuminance() const {
    const QString unit = QStringLiteral(" cd/m²");
    if (!_options.isNativeLuminance())
        return NumberText::plain(_options._luminance) + unit;
    if (isProjectorWorkflow(WorkflowModel::getWorkflowType()))
        return native();
    // A negative value means that the native luminance isn't known, so the word stands alone. Once
    // it is known the text reads like "Native (250 cd/m²)"; the unit brings its own leading space.
    return _options._nativeLuminance < 0
               ? native()
               : QStringLiteral("%1 (%2%3)").arg(native(), NumberText::plain(_options._nativeLuminance), unit);
}

QString DisplayIccProfileModel::getTargetContrastRatio() const {
    if (_options._contrastRatioType == ContrastRatioType_Native)
        return native();
    // Relies on the order of the enumeration: the types from Custom to MeasuredBlackPoint count as
    // having a ratio to show. A type added outside that range would read "n/a" here.
    const bool isKnown = _options._contrastRatioType >= ContrastRatioType_Custom &&
                         _options._contrastRatioType <= ContrastRatioType_MeasuredBlackPoint;
    return isKnown ? ratioText(_options._contrastRatio) : notAvailable();
}

// --- Results

// The video card can't change them.
bool DisplayIccProfileModel::keepsOwnPrimaries() const {
    // Tells when chosen primaries can't take effect: the display could set them in itself, but is
    // being calibrated through the video card instead. A native colour space asks for no change,
    // so there is nothing to report then.
    const DisplayColorSpace* const space = _options.colorSpace();
    return Customization::instance()->hasRGBPrimaries() && !isProjectorWorkflow(WorkflowModel::getWorkflowType()) &&
           !_options._useLinearVideoLuts && space && !space->isNative();
}

// A monitor that its maker's library has set gets straight tables from the profile, as does one whose curves no program
// can load.
QString DisplayIccProfileModel::keptByDisplay() const {
    QStringList kept;
    if (keepsOwnPrimaries())
        kept += tr("RGB primaries: the display has kept its own.");
    // Here the calibration would go through the video card, but the display's curves can't be
    // loaded there. The gamma named below is computed from the default patches, so they must have
    // been measured.
    const bool isAsItIs =
        !_options._useLinearVideoLuts && _measurements.hasMeasuredColor(DisplayPatchType_Default) && isLeftToDesktop();
    if (isSetByItsMaker() || isAsItIs)
        kept +=
            tr("Tone curve: the display has kept its own, gamma %1.")
                .arg(NumberText::fixed(Readings::gamma(_measurements.getDisplayPatches(DisplayPatchType_Default)), 1));
    return kept.join('\n');
}

// The last profile. A monitor that was calibrated in its own tables may have to be calibrated anew for others.
bool DisplayIccProfileModel::isOfPresentTargets() const {
    // Compares the aims noted by computeResults() with the present ones. Changing a setting hides
    // the results without deleting them, and changing it back brings them up again.
    return _madeFor == _options.profileAims() && _options.fitsMeasurements();
}

DisplayIccProfileModel::Results DisplayIccProfileModel::results() const {
    return isOfPresentTargets() ? _results : noResults();
}

void DisplayIccProfileModel::resetResults() {
    _results = noResults();
}

bool DisplayIccProfileModel::computeResults() {
    // Noted before the checks below, so that "n/a" after a failure belongs to the present aims as
    // well.
    _madeFor = _options.profileAims();
    YKCT::YxyColorValue white;
    double kelvin = 0.0;
    // The two conversions also fill white and kelvin, which are used further down. Results marked
    // as old are refused before that.
    if (_options._areResultsOld || !_options._measuredWhite.convertTo(white) ||
        !_options._measuredWhite.colorTemperature(kelvin)) {
        resetResults();
        return false;
    }
    YKCT::UVPrimeColorValue uv;
    if (!uv.fromxy(white.x(), white.y()))
        return false;

    _results.whitePoint = whitePointTexts(temperatureText(rounded(kelvin)), white.x(), white.y(), uv.u(), uv.v());
    _results.whitePointxy = {white.x(), white.y()};
    _results.luminance = QStringLiteral("%1 cd/m²").arg(rounded(white.Y()));
    const double black = _options._measuredBlack.Y();
    _results.blackLuminance = blackText(black);
    // The fraction is cut off, not rounded: 120 over 0.11 is 1090.9 and shows as "1090:1". A black
    // reading of zero would mean a division by zero, so it gives "n/a".
    _results.contrastRatio = black > 0 ? ratioText(int(white.Y() / black)) : notAvailable();

    Logger& log = Logger::display();
    log.message(QStringLiteral("White Point Result: CCT: %1K; x: %2, y: %3")
                    .arg(rounded(kelvin))
                    .arg(white.x(), 0, 'f', 3)
                    .arg(white.y(), 0, 'f', 3));
    log.message(QStringLiteral("Luminance Result: %1").arg(_results.luminance));
    log.message(QStringLiteral("Contrast Ratio Result: %1").arg(_results.contrastRatio));
    return true;
}

bool DisplayIccProfileModel::getLuts(double* red, double* green, double* blue) const {
    QVector<unsigned short> table;
    if (!DisplayProfileUtil::extractVideoLuts(getLastProfileCreatedFileName(), table) || table.isEmpty())
        return false;
    // The table holds the three curves one after the other, red first. With 768 entries each has
    // 256, and green starts at 256, blue at 512.
    const int size = table.size() / 3;
    int first = 0;
    for (double* const curve : {red, green, blue}) {
        // Keeps the upper eight of sixteen bits, so 65535 becomes 255 and 32768 becomes 128.
        for (int i = 0; i < size; ++i)
            curve[i] = table[first + i] >> 8;
        first += size;
    }
    return true;
}

// --- Before and after

bool DisplayIccProfileModel::isBeforeProfileValid() {
    return !beforeProfile().isEmpty();
}

bool DisplayIccProfileModel::loadAfter() {
    // Nothing made means nothing to switch, which counts as success. The same holds for
    // loadBefore().
    if (!isMade())
        return true;
    if (_made.profile.look() != RememberedFile::State::Missing)
        return load(_made.profile.path(), false);
    DisplayUtility::putBackProfile(); // whichever the display has instead
    return true;
}

bool DisplayIccProfileModel::loadBefore() {
    return !isMade() || load(beforeProfile(), true);
}

bool DisplayIccProfileModel::load(const QString& profile, bool before) const {
    QString error;
    // Goes to the display noted in _made, not to the one chosen on the page; otherwise the profile
    // of one monitor could land on another.
    if (DisplayUtility::installProfileAndSetDisplayLuts(profile, _made.display, before, error))
        return true;
    Logger::display().fail(error);
    MessageBox::information(nullptr, tr("Error"), error);
    return false;
}

// The file that the display had may be the one that the new profile was written to.
QString DisplayIccProfileModel::beforeProfile() {
    const QString copy = RefraxSDKWrapper::beforeProfilePath();
    return QFile::exists(copy) ? copy : _made.former.isStillThere() ? _made.former.path() : QString();
}

QPixmap DisplayIccProfileModel::transformImage(const QString& path, bool after, bool useLinearProfile) {
    const ProfilesDirectory* const profiles = ProfilesDirectory::getInstance();
    // The linear profile wins over the choice of before or after. For "after" it is the profile
    // that the display has now, which may differ from the one made here if another program has
    // replaced it.
    QString profile = useLinearProfile ? profiles->getLinearDisplayProfilePath()
                      : after          ? profiles->getCurrentProfilePath(isMade() ? _made.display : _options._displayId)
                                       : beforeProfile();
    if (profile.isEmpty()) // the display has lost it
        profile = profiles->getRGBProfilePath();
    PreviewImage& image = after ? _after : _before;
    // Remembers the files themselves along with the paths, for comparison with the last picture.
    // That is reused when both match; a failed one is null and so gets tried again at the next
    // call.
    const RememberedFile source(path), shownWith(profile);
    if (!image.picture.isNull() && image.source == source && image.profile == shownWith)
        return image.picture;
    // A name of its own: QPixmap would take one that it has just read from its cache.
    QTemporaryFile output(FileUtility::getTemporaryPath() + "transformed_image_XXXXXX." + QFileInfo(path).suffix());
    // The output file is deleted when this function ends, by which time the pixmap has been read.
    // If no temporary file can be opened, an empty pixmap is stored and reported below.
    image = {output.open() ? RefraxSDKWrapper::transformImage(path, output.fileName(), profile) : QPixmap(), source,
             shownWith};
    if (image.picture.isNull())
        Logger::display().error(
            sourceLocation(),
            QStringLiteral("Error transform %1 image from Refrax").arg(QLatin1String(after ? "AFTER" : "BEFORE")));
    return image.picture;
}

// --- Reminder and ambient light

DisplayIccProfileModel::MonitorProfile& DisplayIccProfileModel::monitoring() {
    // The record is read on the first call for a display name. Later calls return the entry in the
    // map, so changes that the page makes through the reference last until
    // updateReminderAndAmbientLightSettings() writes them.
    const auto known = _monitoring.find(_options._displayName);
    if (known != _monitoring.end())
        return *known;
    const DeviceProfileRecord record =
        DeviceProfileRecordManager::getInstance()->getDeviceProfileRecord(DeviceType_Display, _options._displayName);
    const auto period = AmbientLightReminderPeriod(record.ambientLightPeriod);
    // A recorded period that the page doesn't offer is replaced by 60 minutes. Likewise, a mode
    // below Off counts as not recorded, and the general setting is used, or Automatic if that has
    // no known name.
    const bool isOffered = AmbientLightReminderPeriodState::getAmbientLightPeriodForProfiler().contains(period);
    constexpr int daysOfWeek = 7;
    const bool hasMode = record.ambientMonitoringMode >= AmbientMonitoringMode_Off;
    const eAmbientMonitoringMode usual = AmbientMonitoringModes::getModeTypeString().key(
        ChromaforgeSettings::getInstance()->value(AMBIENT_MODE).toString(), AmbientMonitoringMode_Automatic);
    // Records count the reminder in days, the page in whole weeks: 14 days become 2, while 10
    // become 1. Writing multiplies by 7 again.
    return *_monitoring.insert(_options._displayName,
                               {isOffered ? period : AmbientLightReminderPeriod_60Minutes, record.reminder / daysOfWeek,
                                hasMode ? record.ambientMonitoringMode : usual});
}

void DisplayIccProfileModel::updateReminderAndAmbientLightSettings() {
    const MonitorProfile& choice = monitoring();
    const bool isOffered = Utilities::isTrayInstalled();
    // Without the tray application nobody would carry out the reminder or watch the light, so Off
    // and 0 are recorded then. The choice in the map stays as it was.
    const bool watchesLight =
        isOffered && isAmbientMonitoringControlVisible() && Customization::instance()->hasAmbientMonitoring();
    const int mode = watchesLight ? choice.ambientMode : AmbientMonitoringMode_Off;
    const int days = isOffered ? choice.reminder * 7 : 0;
    updateRecord(DeviceProfileRecordManager::REMINDER_KEY, days);
    updateRecord(DeviceProfileRecordManager::AMBIENT_MONITORING_MODE, mode);
    updateRecord(DeviceProfileRecordManager::PERFORM_AMBIENT_LIGHT_PERIOD, int(choice.checkInterval));

    const QString launchKey = QStringLiteral("LaunchTrayAtStartup");
    // With both functions off the tray needn't start with the system, and the user isn't asked
    // anything.
    if (mode == AmbientMonitoringMode_Off && days == 0) {
        ChromaforgeSettings::getInstance()->setValue(launchKey, false);
        return;
    }
    QxtConfirmationMessage question(
        tr("The Profile Reminder and Ambient Light Monitoring functions require the Chromaforge Tray application to "
           "run continuously in the background. Enabling either of these features will launch the Tray and configure "
           "it to launch automatically at system startup."),
        tr("If you are using Ambient Light Monitoring, the Chromaforge Tray application will keep a connection open to "
           "the Lucern Pro device. This may prevent third party applications from connecting to the Lucern Pro."),
        QApplication::activeWindow(), QMessageBox::Ok | QMessageBox::Cancel);
    // Cancelling leaves the startup setting as it was and doesn't launch the tray. The choices
    // have been written to the records by then.
    if (question.exec() == QMessageBox::Cancel)
        return;
    ChromaforgeSettings::getInstance()->setValue(launchKey, true);
    Utilities::getInstance()->ensureTrayRunning();
}

bool DisplayIccProfileModel::isAmbientMonitoringControlVisible() {
    // Needs this measuring device as the default one, and a display rather than a projector. The
    // same answer decides above whether an ambient mode other than Off gets recorded.
    return DeviceSettings::getInstance()->getDefaultMeasurementDevice() == MeasurementDevice_Lucern3 &&
           !isProjectorWorkflow(WorkflowModel::getWorkflowType());
}

#include "moc_DisplayIccProfileModel.cpp"

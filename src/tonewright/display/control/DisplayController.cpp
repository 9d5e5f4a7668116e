/*
 * Runs calibrations of a monitor by driving the one shared calibration library. A monitor is
 * opened and checked against the connected screens, the observers are attached, the targets are
 * handed over and the run is started. From then on the library asks for patches and readings
 * through the measure observer's signals, and each reading goes back through observerDone(). Every
 * end of a run, even one that never began, arrives in onCalibrationComplete(), which records what
 * the monitor now holds and tells the page.
 */
#include "display/control/DisplayController.h"

#include "colour/MeasuredColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "colour/UVPrimeColorValue.h"
#include "display/control/AdvancedEditorWorkflow.h"
#include "display/control/DisplayControllerThreads.h"
#include "display/measurement/LuminanceCompletion.h"
#include "display/measurement/Readings.h"
#include "foundation/Delay.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "records/CalibratedMonitors.h"
#include "records/DisplaySelector.h"

#include <calvera/exceptions.h>

#include <QThread>

#include <algorithm>

namespace {

using Code = IMeasureObserver::eCompletion;

// With its log files beside the application's, and its waits among them.
ColorCalibrator& preparedCalibrator() {
    // The static is initialised once, so however many controllers are made, the log observer is
    // attached and the waits are scaled a single time.
    static ColorCalibrator& calibrator = *[] {
        auto* const files = new FileObserver; // written to until the very end
        files->setLogDirectory(FileUtility::getInstance()->getLoggerPath());
        ColorCalibrator::setWaitScaling(Delay::scaled);
        ColorCalibrator::getInstance()->attach(files);
        return ColorCalibrator::getInstance();
    }();
    return calibrator;
}

// Both custom kinds, xy and uv, become the library's one custom space; setTargets() then sends
// their primaries separately. Primaries that aren't in the map give SPACE_UNKNOWN.
ColorCalibrator::eDisplayColorSpace ccColorSpace(eRGBPrimaries primaries) {
    static const QMap<eRGBPrimaries, ColorCalibrator::eDisplayColorSpace> spaces{
        {RGBPrimaries_AdobeRGB, ColorCalibrator::SPACE_ADOBE_RGB},
        {RGBPrimaries_sRGB, ColorCalibrator::SPACE_SRGB},
        {RGBPrimaries_Rec601, ColorCalibrator::SPACE_REC601},
        {RGBPrimaries_Rec709, ColorCalibrator::SPACE_REC709},
        {RGBPrimaries_DCI_P3, ColorCalibrator::SPACE_DCI_P3},
        {RGBPrimaries_SMPTE_C, ColorCalibrator::SPACE_SMPTE_C},
        {RGBPrimaries_Native, ColorCalibrator::SPACE_NATIVE},
        {RGBPrimaries_Custom_xy, ColorCalibrator::SPACE_CUSTOM},
        {RGBPrimaries_Custom_uv, ColorCalibrator::SPACE_CUSTOM},
        {RGBPrimaries_NTSC, ColorCalibrator::SPACE_NTSC},
        {RGBPrimaries_PAL_SECAM, ColorCalibrator::SPACE_PAL_SECAM},
    };
    return spaces.value(primaries, ColorCalibrator::SPACE_UNKNOWN);
}

// Only the two calibration presets have a counterpart. PRESET_NONE stands for all others, and
// callers test for it to find a preset that can't be calibrated.
ColorCalibrator::eDisplayPreset toDisplayPreset(DisplayProfileOptionsInfo::eDisplayPreset preset) {
    return preset == DisplayProfileOptionsInfo::DisplayPreset_Calibration1   ? ColorCalibrator::PRESET_CAL1
           : preset == DisplayProfileOptionsInfo::DisplayPreset_Calibration2 ? ColorCalibrator::PRESET_CAL2
                                                                             : ColorCalibrator::PRESET_NONE;
}

// Both count the axes alike.
bool sendAxis(bool (ColorCalibrator::*send)(ColorCalibrator::eAxisColor, unsigned char), int axis, float value) {
    if (axis < ColorCalibrator::AXIS_RED || axis > ColorCalibrator::AXIS_YELLOW)
        return Logger::display().fail(QStringLiteral("Unknown axis color %1.").arg(axis));
    // The member pointer lets hue and saturation share the check of the axis. The value loses its
    // fraction: 127.9 is sent as 127.
    return (ColorCalibrator::getInstance()->*send)(ColorCalibrator::eAxisColor(axis), static_cast<int>(value));
}

} // namespace

// The signals are connected once for the controller's life. The measure observer hears nothing
// from the library, though, until a run attaches it.
DisplayController::DisplayController(Options& options, const std::string& instrument)
    : BaseDisplayController(options, instrument)
    , _calibrator(preparedCalibrator()) {
    using Observer = ColorCalibratorMeasureObserver;
    connect(&_measureObserver, &Observer::sgMeasure, this, &DisplayController::onTakeMeasurement);
    connect(&_measureObserver, &Observer::sgLuminanceMissed, this, &DisplayController::onLuminanceMissed);
    connect(this, &DisplayController::sgWaiting, &_measureObserver, &Observer::sgRefreshMonitor); // no time runs out
    connect(&_measureObserver, &Observer::sgDisplayColor, this, &DisplayController::sgDisplayColor);
    connect(&_measureObserver, &Observer::sgCalibrationComplete, this, &DisplayController::onCalibrationComplete);
    connect(&_loadCalMeasureObserver, &LoadCalibrationMeasureObserver::sgSendComplete, this,
            &DisplayController::onSendCalibrationFinished);
}

// The library's calibrator outlives the controller, while the observers are members of it. They
// have to be detached here, or the library would go on calling destroyed objects.
DisplayController::~DisplayController() {
    _calibrator.detach(&_measureObserver);
    _calibrator.detach(&_precalMessageObserver);
    detachSendObservers();
}

// Turns only the library's own exception into false; any other passes through to the caller.
bool DisplayController::guarded(const std::function<bool()>& operation) {
    try {
        return operation();
    } catch (const CalException& failure) {
        return Logger::display().fail(failure.message);
    }
}

// --- The monitor

void DisplayController::noteConnectedDisplays() {
    _serialNumbers.clear();
    for (const DisplayInfo& display : DisplaySelector::getInstance()->getDisplayList())
        _serialNumbers += display.serialNumber;
}

// These monitors can't tell which screen they are, so only one may hang on the cable. It must not be another one of
// the screens.
bool DisplayController::openSelectedDisplay(Customization::eConnectStatus& status) {
    // Must stay ahead of all use of the calibrator below.
    FirmwareVersionThread::letFinish();
    // The list is read anew only in the controller's own thread. When opening from another one,
    // the numbers noted last are used, so noteConnectedDisplays() has to be called beforehand.
    if (QThread::currentThread() == thread())
        noteConnectedDisplays();
    const QString manufacturer = Customization::instance()->selectedDisplayMfgId();
    std::vector<unsigned short> indexes;
    bool isOpen = false;
    // Assumed until something better or more exact is known, so the branches that fail to open
    // needn't set it.
    status = Customization::ConnectStatus_OpenFailed;
    // Where several connections are supported, the serial number picks the monitor. Otherwise the
    // indexes found decide: exactly one is opened directly, none means no display, and two or more
    // are refused because nothing tells them apart.
    if (_calibrator.isMultipleConnectionSupported(manufacturer, indexes)) {
        const QString serialNumber = _options._displaySerialNumber;
        isOpen =
            guarded([&] { return _calibrator.setCurrentDisplay(manufacturer, serialNumber); }) ||
            Logger::display().fail(
                QStringLiteral("Failed to set the display in the calibrator. Serial Number: '%1'.").arg(serialNumber));
    } else if (indexes.size() == 1) {
        isOpen = setCurrentDisplayDirect(manufacturer, indexes.front()) ||
                 Logger::display().fail(
                     QStringLiteral("Failed to set the display in the calibrator. MFGID: '%1'.").arg(manufacturer));
    } else {
        status = indexes.empty() ? Customization::ConnectStatus_NoDisplayFound
                                 : Customization::ConnectStatus_SeveralDisplaysFound;
    }
    // The monitor did open, but is one of the other screens. It is let go again, since a
    // calibration would otherwise change the wrong one.
    if (isOpen && isOfAnotherScreen()) {
        _calibrator.shutDown();
        status = Customization::ConnectStatus_SeveralDisplaysFound;
        return false;
    }
    if (isOpen)
        status = Customization::ConnectStatus_Connected;
    return isOpen;
}

// The system may know a shorter or longer form of the number that the monitor gives, or none: then nobody can tell.
bool DisplayController::isOfAnotherScreen() const {
    QString found;
    // Without a number from the monitor there is nothing to compare, and it is taken for the
    // selected one.
    if (!_calibrator.getSerialNumber(found))
        return false;
    // Equal numbers match at any length, but must then agree in case. A part counts only from five
    // characters on and ignores case: "ab12345" matches "12345", while "1234" doesn't match
    // "AB1234". An empty entry never matches, though every text contains it.
    const auto isFound = [number = found.trimmed()](const QString& listed) {
        constexpr int telling = 5; // digits, below which one number is easily part of another
        const QString known = listed.trimmed();
        const bool isPart =
            std::min(known.size(), number.size()) >= telling &&
            (number.contains(known, Qt::CaseInsensitive) || known.contains(number, Qt::CaseInsensitive));
        return !known.isEmpty() && (known == number || isPart);
    };
    // Two things are needed to refuse: the number isn't that of the selected display, and it is
    // that of another connected one. A number that fits no screen at all is let through. The log's
    // fail() answers false, so its negation writes the line and keeps the result true.
    return !isFound(_options._displaySerialNumber) && std::ranges::any_of(_serialNumbers, isFound) &&
           !Logger::display().fail(QStringLiteral("The cable is that of the display '%1', not that of '%2'.")
                                       .arg(found, _options._displaySerialNumber));
}

bool DisplayController::closeSelectedDisplay() {
    _calibrator.closeCurrentDisplay();
    return true;
}

bool DisplayController::scanForDisplays(const QString& manufacturerId, std::vector<unsigned short>& connections) {
    return guarded([&] { return _calibrator.scan(manufacturerId, connections); });
}

bool DisplayController::setCurrentDisplayDirect(const QString& manufacturerId, int connection) {
    return guarded([&] { return _calibrator.setCurrentDisplayDirect(manufacturerId, connection); });
}

bool DisplayController::getHueSaturation(std::vector<unsigned char>& values) {
    const bool isRead = _calibrator.getHueSaturation(values);
    // Emptied even when reading fails, so that later edits aren't noted against values of an
    // earlier preset.
    _hueSaturation.clear();
    if (isRead)
        std::ranges::copy(values, std::back_inserter(_hueSaturation));
    return isRead;
}

// Whether it arrives or not.
void DisplayController::noteEdit(std::size_t place, float value) {
    // Taken before the change, because edit() needs the values from before and after. If nothing
    // was read, or the place is past the end, both texts are the same.
    const QByteArray former = _hueSaturation.toHex();
    if (qsizetype(place) < _hueSaturation.size())
        _hueSaturation[qsizetype(place)] = char(int(value));
    CalibratedMonitors::edit(_options._displayHardwareId, _options.getCalibrationPreset(), former,
                             _hueSaturation.toHex());
}

bool DisplayController::setHue(Options::eAxisColor axis, float value) {
    // Noted first, so the record shows an edit even if sending it fails.
    noteEdit(axis, value);
    return sendAxis(&ColorCalibrator::setHue, axis, value);
}

bool DisplayController::setSaturation(Options::eAxisColor axis, float value) {
    // The saturations follow the six hues: axis 2 has its hue at place 2 and its saturation at
    // place 8.
    noteEdit(AdvancedEditorWorkflow::AxisCount + axis, value);
    return sendAxis(&ColorCalibrator::setSaturation, axis, value);
}

bool DisplayController::firmwareVersion(unsigned& major, unsigned& minor) {
    unsigned char first = 0, second = 0;
    const bool isKnown = _calibrator.firmwareVersion(first, second);
    // Both are written even if the answer is false, so a caller has to look at the answer before
    // using them.
    major = first;
    minor = second;
    return isKnown;
}

// Choosing the preset and sending it are two steps of the library, in this order. The record of
// what the monitor shows changes only after both have worked. Unlike ccCalibrationPreset(), an
// unknown preset is refused here and not replaced.
bool DisplayController::sendCurrentPreset() {
    Logger& log = Logger::display();
    const Options::eDisplayPreset preset = _options.getCalibrationPreset();
    if (toDisplayPreset(preset) == ColorCalibrator::PRESET_NONE)
        return log.fail(QStringLiteral("Unknown preset %1.").arg(preset));
    if (!_calibrator.setCurrentPreset(toDisplayPreset(preset)))
        return log.fail(QStringLiteral("setCurrentPreset() failed."));
    if (!_calibrator.sendCurrentPreset())
        return log.fail(QStringLiteral("sendCurrentPreset() failed."));
    CalibratedMonitors::show(_options._displayHardwareId, preset);
    return true;
}

// A run needs one of the two calibration presets, so anything else becomes the first, with a
// warning in the log that tells a missing choice from an unknown one.
ColorCalibrator::eDisplayPreset DisplayController::ccCalibrationPreset() const {
    const Options::eDisplayPreset preset = _options.getCalibrationPreset();
    if (toDisplayPreset(preset) != ColorCalibrator::PRESET_NONE)
        return toDisplayPreset(preset);
    Logger::display().fail(
        preset == Options::DisplayPreset_None
            ? QStringLiteral("WARNING: Calibration preset has not been set. Defaulting to CAL1.")
            : QStringLiteral("WARNING: Unknown calibration preset %1. Defaulting to CAL1.").arg(preset));
    return ColorCalibrator::PRESET_CAL1;
}

// Worked out from the profile that the display uses at present, not from the preset selected in
// the options.
DisplayProfileOptionsInfo::eDisplayPreset
DisplayController::presetOfDisplaysProfile(const DisplayProfileOptions& display) {
    return CalibratedMonitors::presetOf(display._displayHardwareId,
                                        ProfilesDirectory::getInstance()->getCurrentProfilePath(display._displayId));
}

// May be PRESET_NONE, if the current profile belongs to neither calibration preset.
ColorCalibrator::eDisplayPreset DisplayController::formerPreset() const {
    return toDisplayPreset(presetOfDisplaysProfile(_options));
}

// Which a failed run has brought back, unless it ended before it showed its own.
void DisplayController::noteFormerPreset(const DisplayProfileOptions& display) {
    // If no preset was sent, the monitor still shows what it did before, and the record of it
    // stays as it is.
    if (_calibrator.isPresetSent())
        CalibratedMonitors::show(display._displayHardwareId, presetOfDisplaysProfile(display));
}

// After the monitor has got a whole one.
QString DisplayController::rememberCalibration(const DisplayProfileOptions& display, Options::eDisplayPreset preset) {
    QString calibration;
    // Without a fingerprint nothing is recorded for the preset, as there would be nothing to
    // recognise the calibration by.
    if (_calibrator.stateFingerprint(calibration))
        CalibratedMonitors::hold(display._displayHardwareId, preset, calibration);
    return calibration;
}

// --- Calibrating

bool DisplayController::initializeCalibration() {
    // Without the measure observer no patch would be shown and no reading taken, so its failure
    // ends the preparation before the message observer is attached.
    if (!_calibrator.attach(&_measureObserver))
        return Logger::display().fail(QStringLiteral("Failed to attach measure observer to the color calibrator"));
    return _calibrator.attach(&_precalMessageObserver);
}

// Whoever starts it waits for its end, so one that can't begin ends too.
void DisplayController::startCalibration() {
    _isLuminanceRefused.reset();
    // A copy for the end of the run: the calibration is recorded under this preset even if another
    // one is selected meanwhile.
    _options._calibratedPreset = _options.getCalibrationPreset();
    if (!setTargets())
        onCalibrationComplete(Code::INIT_MATCHING_FAILED);
    else if (!_calibrator.start())
        onCalibrationComplete(Code::NO_OBSERVER);
}

void DisplayController::calibrateLuminance(double luminance) {
    _isLuminanceRefused.reset();
    if (!_calibrator.attach(&_measureObserver) || !_calibrator.startLuminanceCalibration(luminance))
        QMetaObject::invokeMethod(this, [this] { onCalibrationComplete(Code::NO_OBSERVER); }, Qt::QueuedConnection);
}

// A chain that stops at the first target the library refuses; those after it are not set, and the
// run doesn't start.
bool DisplayController::setTargets() {
    ColorCalibrator& to = _calibrator;
    const DisplayColorSpace* const space = _options.colorSpace();
    const auto setPrimaries = [&] {
        const auto &red = _options.getRedPrimary(), &green = _options.getGreenPrimary(),
                   &blue = _options.getBluePrimary();
        return to.setRedPrimary(red.first, red.second) && to.setGreenPrimary(green.first, green.second) &&
               to.setBluePrimary(blue.first, blue.second);
    };
    // A ratio of zero or less can't be a target, so it counts as native whatever the type says.
    const bool isNativeContrast =
        _options._contrastRatioType == ContrastRatioType_Native || _options._contrastRatio <= 0;
    // The primaries come after the colour space and only for a custom one. Without any space in
    // the options, the monitor's native one is the target.
    return to.setCurrentPreset(ccCalibrationPreset()) && to.setFormerPreset(formerPreset()) &&
           to.setUniformity(Customization::instance()->uniformitySettingForCalibration()) &&
           to.setColorSpace(ccColorSpace(space ? space->primaries() : RGBPrimaries_Native)) && setWhitePoint() &&
           (_options._gammaType == GammaType_sRGB ? to.setGammaSrgb() : to.setGamma(_options._gammaValue)) &&
           (!space || !space->isCustom() || setPrimaries()) &&
           (_options.isNativeLuminance() ? to.setNativeLuminance() : to.setLuminance(_options.targetLuminance())) &&
           (isNativeContrast ? to.setContrastRatioNative() : to.setContrastRatio(_options._contrastRatio)) &&
           to.setConstantBrightness(_constantBrightness);
}

bool DisplayController::setWhitePoint() {
    switch (_options._whitePointType) {
    case WhitePointType_Native:
        return _calibrator.setWhitePointNative();
    case WhitePointType_Temperature:
        return _calibrator.setWhitePoint(double(_options._colorTemperature));
    case WhitePointType_CIEIlluminant: // both count them alike
        return _calibrator.setWhitePointIlluminant(ColorCalibrator::eCIEIlluminant(_options._cieIlluminant));
    case WhitePointType_uv: {
        double x = 0, y = 0;
        // The library takes x and y, so u' and v' are converted first. If that fails, no white
        // point is set and the answer is false.
        return YKCT::UVPrimeColorValue(_options.getWhitePointUV().toVector()).convertToxy(x, y) &&
               _calibrator.setWhitePoint(x, y);
    }
    default:
        // All other kinds are kept as Y, x and y. Index 0 is the luminance, which has its own
        // target, so only 1 and 2 are sent.
        return _calibrator.setWhitePoint(_options.getWhitePointYxy().value(1), _options.getWhitePointYxy().value(2));
    }
}

bool DisplayController::setConstantBrightness(bool constant) {
    // Only kept here. It reaches the library with the other targets in setTargets(), so a change
    // during a run counts from the next one.
    _constantBrightness = constant;
    return true;
}

void DisplayController::onCalibrationComplete(int code) {
    // A measurement may still be under way when a run is cancelled or fails. It is dropped first,
    // so that its reading doesn't come in after the end.
    dropMeasurement();
    _calibrator.detach(&_precalMessageObserver);
    // A run that only sets the luminance is finished by its own object. Nothing below applies to
    // it: no calibration is recorded and sgFinished isn't emitted from here.
    if (_luminanceCompletion)
        return _luminanceCompletion->execute(code);
    Logger::display().message(QStringLiteral("Calibration complete: code = %1").arg(code));
    _options._useLinearVideoLuts = code == Code::SUCCESS;
    // True only if the user was asked about the missed luminance and did not refuse. If nobody was
    // asked, the optional is empty, which doesn't equal false.
    const bool isAccepted = code == Code::SET_LUMINANCE_FAILED && _isLuminanceRefused == false;
    // In these three cases the monitor holds a whole calibration, so it is recorded and kept.
    // After any other end the former preset is noted again.
    if (code == Code::SUCCESS || code == Code::ENABLE_CONTROLS_FAILED || isAccepted) {
        _options._monitorCalibration = rememberCalibration(_options, _options._calibratedPreset);
        keepCalibration();
    } else {
        noteFormerPreset(_options);
    }
    // The first argument is true for everything but SUCCESS, even where the calibration was kept
    // above. Receivers need the code to tell these apart.
    emit sgFinished(code != Code::SUCCESS, code);
}

// --- The instrument

void DisplayController::handleDeviceError() {
    // An instrument that is offline gets a code of its own, so that the user can be told to
    // connect it.
    _measureObserver.cancel(_instrument.state() == DisplayInstrument::Offline ? Code::INSTRUMENT_NOT_CONNECTED
                                                                              : Code::INSTRUMENT_ERROR);
}

void DisplayController::measurementFailed() {
    _measureObserver.cancel(Code::INSTRUMENT_BAD_READING);
}

void DisplayController::measurementTaken(const YKCT::MeasuredColorValue& value) {
    YKCT::YxyColorValue measured(*Readings::yxy(value));
    observerDone(&measured);
}

// The application and the library each have their own type for Yxy, so the numbers are copied
// over. With null an untouched value is passed on, as the library waits for an answer either way.
void DisplayController::observerDone(YKCT::YxyColorValue* measured) {
    CVAL::YxyColorValue value;
    if (measured)
        value.setValue(measured->Y(), measured->x(), measured->y());
    else
        Logger::display().message(QStringLiteral("DisplayController::observerDone(): Yxy is NULL."));
    _measureObserver.done(value);
}

#include "moc_DisplayController.cpp"

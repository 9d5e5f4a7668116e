/*
 * Forwards the application's calls to the single monitor controller kept in CurrentDisplay and
 * hands the answers back. select() installs that controller; calls about the monitor then pass a
 * lambda to ask(), command(), their quiet forms or withTarget(), which supply the controller or
 * its colour target. Setters leave their values in the controller, its calibration state or its
 * target, where a run started later finds them. A run works in CalibrateThread and reports its end
 * through IMeasureObserver::complete(), so the monitor, the targets and a measure observer have to
 * be in place before start(). Message and file observers go to the Logger instead.
 */
#include <calvera/calibrator.h>

#include "CurrentDisplay.h"
#include "Pause.h"
#include "log/Logger.h"
#include "log/SystemVersion.h"
#include "state/CalibrationReader.h"

using namespace calvera;

namespace {

// The former monitor is closed first: it may be the same one.
template<class Address>
bool select(const QString& manufacturer, const Address& address) {
    CurrentDisplay& current = CurrentDisplay::instance();
    // Held across both steps, so that another thread which takes this mutex never finds the gap
    // between the old controller and the new one.
    const std::lock_guard lock(current.mutex);
    // Contrast ratio, matrix bounds, presets and demo patches are fields of the controller and go
    // with it. Settings therefore have to be made after the monitor has been chosen, and again
    // after another choice.
    current.controller.reset();
    // The type of the address picks the way of searching: a serial number or an index. If this
    // throws, the former controller is already gone, so no monitor is chosen afterwards.
    current.controller = DisplayController::factory(manufacturer, address);
    if (current.controller)
        return true;
    logError("Current display is not set.");
    logMessage("DisplayController::factory() failed.");
    return false;
}

// Writes y only after x has been taken. A coordinate that the value doesn't hold arrives as
// NOT_A_COORDINATE, -10000, and not as a failure, so callers can't rely on the result alone.
bool copy(const CVAL::xyColorValue& value, double& x, double& y) {
    return assign(x, value.x()) && assign(y, value.y());
}

bool setPrimary(eChannel channel, double x, double y) {
    return withTarget([=](auto& target) { return target.setPrimary(channel, x, y); });
}

// The outputs are captured by reference, unlike the inputs of setPrimary(), because the lambda has
// to write into the caller's variables. It has run by the time this returns, so the references
// don't outlive them.
bool primary(eChannel channel, double& x, double& y) {
    return withTarget([&](auto& target) { return copy(target.primaries[channel], x, y); });
}

// Only begins the run; true doesn't mean that it succeeded. How it ended arrives later as a
// completion code at IMeasureObserver::complete(). The luminance matters to
// startLuminanceCalibration() alone, and the other operations pass on the default of 0.
bool startRun(CalibrateThread::eOperation operation, double luminance = 0) {
    return ask([=](auto& display) { return display.start(operation, luminance); });
}

// What monitors of other makers could do, and none that the library knows.
bool refused(Where where = Where::current()) {
    // A default argument is evaluated for each call of refused(), so the place is that of the
    // public method which calls it. It is handed on to ask() explicitly, whose own default would
    // otherwise name this helper.
    return ask([=](auto&) { return DisplayController::notSupported(where); }, where);
}

} // namespace

ColorCalibrator* ColorCalibrator::getInstance() {
    // Built at the first call, and by one thread only if several arrive together. Every caller
    // shares this object, which must not be deleted.
    static ColorCalibrator instance;
    return &instance;
}

ColorCalibrator::ColorCalibrator() {
    // Brings the logger into being before the calibrator is complete. Statics are destroyed in the
    // reverse order of their completion, so a logger that is kept as one outlives the calibrator.
    Logger::getInstance();
}

void ColorCalibrator::setWaitScaling(int (*scaled)(int)) {
    // Needs no chosen monitor, so it can be set before the first scan. The function gets a number
    // of the wait and answers with the one to use instead.
    setPauseScaling(scaled);
}

// --- Finding and choosing a monitor

bool ColorCalibrator::scan(const QString& manufacturer, Indexes& indexes) {
    // Shares the mutex with choosing and shutting down, so a scan doesn't overlap with a change of
    // the current monitor. The current controller itself is left alone.
    const std::lock_guard lock(CurrentDisplay::instance().mutex);
    if (unsigned major = 0, minor = 0, patch = 0; MacOSVersion::fields(major, minor, patch))
        logMessage(text("Mac OSX version = %1.%2.%3", major, minor, patch));
    else
        logMessage("Could not get Mac OSX version.");
    // There may be no connection for this manufacturer. The scan then isn't an error but finds
    // nothing: the list is emptied, 0 devices are logged and the answer is false.
    const auto link = DisplayConnection::factory(manufacturer);
    indexes.clear();
    if (link)
        link->scan(indexes);
    logMessage(text("Scan complete. %1 device(s) available.\n", indexes.size()));
    return !indexes.empty();
}

// Fills the list of monitors as a by-product of its answer. It works with a controller of its own,
// which ends with the call, so the current choice stays as it is.
bool ColorCalibrator::isMultipleConnectionSupported(const QString& manufacturer, Indexes& indexes) {
    const std::lock_guard lock(CurrentDisplay::instance().mutex);
    indexes.clear();
    try {
        const auto controller = DisplayController::createController(manufacturer);
        require(controller->connection().scan(indexes), text("No matching displays for '%1'.", manufacturer));
        return controller->isMultipleConnectionSupported();
    } catch (const CalException& failure) {
        // Unlike in scan(), a CalException stops here and becomes a line of the log. The caller
        // can't tell from the answer whether the monitors lack the ability or the search failed;
        // an empty list hints at the latter.
        return logError(failure.message);
    }
}

bool ColorCalibrator::setCurrentDisplay(const QString& manufacturer, const QString& serialNumber) {
    return select(manufacturer, serialNumber);
}

bool ColorCalibrator::setCurrentDisplayDirect(const QString& manufacturer, int index) {
    return select(manufacturer, index);
}

bool ColorCalibrator::closeCurrentDisplay() {
    // Closes the monitor but keeps its controller, so displayIsSet() stays true. One that is
    // already closed gives false without a second close().
    return quietlyAsk([](auto& display) { return display.isOpen() && display.close(); });
}

bool ColorCalibrator::shutDown() {
    const std::lock_guard lock(CurrentDisplay::instance().mutex);
    // Drops the controller itself, after which displayIsSet() is false. The exchanged pointer is a
    // temporary that lives until the end of this expression, so it is let go while the mutex is
    // still held. A second call finds nothing and gives false.
    return std::exchange(CurrentDisplay::instance().controller, nullptr) != nullptr;
}

bool ColorCalibrator::displayIsSet() {
    const std::lock_guard lock(CurrentDisplay::instance().mutex);
    return CurrentDisplay::instance().controller != nullptr;
}

// --- Observers

bool ColorCalibrator::attach(IMessageObserver* observer) {
    return Logger::getInstance()->attach(observer);
}

bool ColorCalibrator::detach(IMessageObserver* observer) {
    return Logger::getInstance()->detach(observer);
}

// The pointer's declared type selects the overload. A FileObserver that is passed as an
// IMessageObserver* lands in the other one, whose update() and statusUpdate() do nothing in
// FileObserver.
bool ColorCalibrator::attach(FileObserver* observer) {
    return Logger::getInstance()->attach(observer);
}

bool ColorCalibrator::detach(FileObserver* observer) {
    return Logger::getInstance()->detach(observer);
}

bool ColorCalibrator::attach(IMeasureObserver* observer) {
    return ask([=](auto& display) { return display.attach(observer); });
}

bool ColorCalibrator::detach(IMeasureObserver* observer) {
    // An observer that isn't the attached one counts as detached already: the answer is true, and
    // the one in place stays. Only a match reaches detach().
    return ask([=](auto& display) { return display.observer() != observer || display.detach(); });
}

bool ColorCalibrator::attachLoopback(IMessageObserver* observer) {
    return command([=](auto& display) { return display.attachLoopback(observer); });
}

// The argument isn't looked at: whichever loopback observer is in place gets detached, and not
// only the one that is named here.
bool ColorCalibrator::detachLoopback(IMessageObserver*) {
    return command([](auto& display) { return display.detachLoopback(); });
}

// --- Targets

bool ColorCalibrator::setColorSpace(eDisplayColorSpace space) {
    return command([=](auto& display) {
        // The space is stored before the answer is known. If it has no target, the result is
        // false, but the new space stays in the state.
        display.state.setColorSpace(space);
        return display.target() != nullptr;
    });
}

ColorCalibrator::eDisplayColorSpace ColorCalibrator::colorSpace() {
    // Stays the answer when there is no target to ask, so SPACE_UNKNOWN also stands for "no
    // monitor" or "no target".
    eDisplayColorSpace space = SPACE_UNKNOWN;
    withTarget([&](auto& target) { return assign(space, target.colorSpace); });
    return space;
}

bool ColorCalibrator::colorSpaceName(QString& name) {
    return withTarget([&](auto& target) { return assign(name, target.name()); });
}

bool ColorCalibrator::standardLuminance(eDisplayColorSpace space, double& luminance) {
    // Relies on the order of the enumerators: everything from SPACE_CUSTOM to SPACE_NATIVE is
    // accepted, both ends included. A space added outside these two would be refused. The value
    // comes from a temporary DisplayColorSpace, so no monitor is needed and the current target
    // isn't read.
    if (space < SPACE_CUSTOM || space > SPACE_NATIVE)
        return logError(text("Unsupported colorspace %1.", space));
    return assign(luminance, DisplayColorSpace(space).luminance);
}

bool ColorCalibrator::setWhitePoint(double x, double y) {
    return withTarget([=](auto& target) { return target.setWhitePoint(x, y); });
}

bool ColorCalibrator::setWhitePoint(double kelvin) {
    CVAL::YxyColorValue daylight;
    // Takes the daylight colour, since false means no tungsten, and keeps only x and y; the
    // brightness Y is dropped. If the temperature can't be converted, the second half isn't
    // reached and the former white point remains.
    return daylight.fromTemperature(kelvin, false) && setWhitePoint(daylight.x(), daylight.y());
}

bool ColorCalibrator::setWhitePointIlluminant(eCIEIlluminant illuminant) {
    return withTarget([=](auto& target) { return target.setWhitePointIlluminant(illuminant); });
}

bool ColorCalibrator::setWhitePointNative() {
    return withTarget([](auto& target) { return target.setWhitePointNative(); });
}

bool ColorCalibrator::whitePoint(double& x, double& y) {
    return withTarget([&](auto& target) { return copy(target.whitePoint, x, y); });
}

bool ColorCalibrator::whitePointIlluminant(eCIEIlluminant& illuminant) {
    return withTarget([&](auto& target) {
        // The illuminant counts only while the white point was set by one. After a white point
        // given as x and y or as native, the output becomes CIE_UNKNOWN and the answer is false,
        // so a former illuminant isn't reported by mistake.
        const bool named = target.whitePointKind == DisplayColorSpace::WHITE_ILLUMINANT;
        illuminant = named ? target.whitePointIlluminant : CIE_UNKNOWN;
        return illuminant != CIE_UNKNOWN;
    });
}

bool ColorCalibrator::whitePointName(QString& name) {
    return withTarget([&](auto& target) { return target.whitePointName(name); });
}

bool ColorCalibrator::isWhitePointNative() {
    return withTarget([](auto& target) { return target.isWhitePointNative(); });
}

bool ColorCalibrator::setGamma(double gamma) {
    return withTarget([=](auto& target) { return target.setGamma(gamma); });
}

bool ColorCalibrator::setGammaSrgb() {
    return withTarget([](auto& target) { return target.setsRGBGamma(); });
}

bool ColorCalibrator::gamma(double& gamma) {
    return withTarget([&](auto& target) { return assign(gamma, target.gamma); });
}

bool ColorCalibrator::isGammaSrgb() {
    return withTarget([](auto& target) { return target.sRGBGamma; });
}

bool ColorCalibrator::setRedPrimary(double x, double y) {
    return setPrimary(RED, x, y);
}

bool ColorCalibrator::setGreenPrimary(double x, double y) {
    return setPrimary(GREEN, x, y);
}

bool ColorCalibrator::setBluePrimary(double x, double y) {
    return setPrimary(BLUE, x, y);
}

bool ColorCalibrator::redPrimary(double& x, double& y) {
    return primary(RED, x, y);
}

bool ColorCalibrator::greenPrimary(double& x, double& y) {
    return primary(GREEN, x, y);
}

bool ColorCalibrator::bluePrimary(double& x, double& y) {
    return primary(BLUE, x, y);
}

bool ColorCalibrator::setLuminance(double candelas) {
    return withTarget([=](auto& target) { return target.setLuminance(candelas); });
}

bool ColorCalibrator::setNativeLuminance() {
    return withTarget([](auto& target) { return target.setNativeLuminance(); });
}

bool ColorCalibrator::luminance(double& candelas) {
    return withTarget([&](auto& target) { return assign(candelas, target.luminance); });
}

bool ColorCalibrator::isNativeLuminance() {
    return withTarget([](auto& target) { return target.nativeLuminance; });
}

bool ColorCalibrator::setContrastRatio(double ratio) {
    // -1 is the caller's way to say native, and is compared exactly. setContrastRatio(-1) leaves
    // the optional empty, while setContrastRatio(1000) stores 1000.
    return ratio == -1 ? setContrastRatioNative()
                       : command([=](auto& display) { return assign(display.contrastRatio, ratio); });
}

bool ColorCalibrator::setContrastRatioNative() {
    // An empty optional stands for the monitor's native contrast, so no number has to be reserved
    // for it inside the controller.
    return command([](auto& display) { return assign(display.contrastRatio, std::nullopt); });
}

bool ColorCalibrator::setConstantBrightness(bool constant) {
    return quietlyCommand([=](auto& display) { return assign(display.constantBrightness, constant); });
}

bool ColorCalibrator::setUsingContrastAdjustment(bool use) {
    return quietlyCommand([=](auto& display) { return assign(display.usingContrastAdjustment, use); });
}

bool ColorCalibrator::isUsingContrastAdjustment() {
    return quietlyAsk([](auto& display) { return display.isUsingContrastAdjustment(); });
}

bool ColorCalibrator::isUsingNPC() {
    return quietlyAsk([](auto& display) { return display.usingNPC; });
}

bool ColorCalibrator::useCoefficientScaling() {
    return quietlyAsk([](auto& display) { return display.useCoefficientScaling(); });
}

void ColorCalibrator::setMinMatrixCoefficient(double bound) {
    // The setter has no result, so a failure doesn't reach the caller. Reading the bound back
    // shows whether it was taken.
    quietlyCommand([=](auto& display) { return assign(display.matrixBounds.min, bound); });
}

void ColorCalibrator::setMaxMatrixCoefficient(double bound) {
    quietlyCommand([=](auto& display) { return assign(display.matrixBounds.max, bound); });
}

double ColorCalibrator::minMatrixCoefficient() {
    return quietlyAsk([](auto& display) { return display.matrixBounds.min; });
}

double ColorCalibrator::maxMatrixCoefficient() {
    return quietlyAsk([](auto& display) { return display.matrixBounds.max; });
}

bool ColorCalibrator::enableLuminanceCalibration(bool enable) {
    // Hands back the former setting and not a success. If it was off, enabling it twice gives
    // false and then true.
    return command([=](auto& display) { return std::exchange(display.luminanceCalibrationEnabled, enable); });
}

bool ColorCalibrator::setDemoData(QList<CVAL::CalibrationPatch>& patches) {
    // An empty list is handed over as well and replaces the former patches, although the answer is
    // then false. The second condition judges the caller's list only after the assignment.
    return command([&](auto& display) { return assign(display.demoPatches, patches); }) && !patches.isEmpty();
}

// --- The monitor's presets and controls

bool ColorCalibrator::setCurrentPreset(eDisplayPreset preset) {
    // Only notes the preset in the controller. sendCurrentPreset() takes no argument and works
    // with what was noted, so this call comes first.
    return command([=](auto& display) { return assign(display.currentPreset, preset); });
}

bool ColorCalibrator::setFormerPreset(eDisplayPreset preset) {
    return command([=](auto& display) { return assign(display.formerPreset, preset); });
}

ColorCalibrator::eDisplayPreset ColorCalibrator::currentPreset() {
    // Remains the answer if the controller can't be asked; the caller can't tell this from a
    // preset that really is PRESET_NONE.
    eDisplayPreset preset = PRESET_NONE;
    command([&](auto& display) { return assign(preset, display.currentPreset); });
    return preset;
}

bool ColorCalibrator::sendCurrentPreset() {
    return command([](auto& display) { return display.sendCurrentPreset(); });
}

bool ColorCalibrator::setHue(eAxisColor axis, unsigned char value) {
    return command([=](auto& display) { return display.sendHue(axis, value); });
}

bool ColorCalibrator::setSaturation(eAxisColor axis, unsigned char value) {
    return command([=](auto& display) { return display.sendSaturation(axis, value); });
}

bool ColorCalibrator::getHueSaturation(Bytes& values) {
    return command([&](auto& display) { return display.getHueSaturation(values); });
}

bool ColorCalibrator::firmwareVersion(unsigned char& major, unsigned char& minor) {
    return command([&](auto& display) { return display.firmwareVersion(major, minor); });
}

bool ColorCalibrator::isFirmwareVersionSupported() {
    return ask([](auto& display) { return display.isFirmwareVersionSupported(); });
}

bool ColorCalibrator::getSerialNumber(QString& serialNumber) {
    // Emptied first, so that a failure before the number is read doesn't leave that of another
    // monitor in the caller's string.
    serialNumber.clear();
    return command([&](auto& display) { return display.getSerialNumber(serialNumber); });
}

bool ColorCalibrator::sendEnableOsdControls() {
    return command([](auto& display) { return display.sendEnableControls(); });
}

bool ColorCalibrator::sendDisableOsdControls() {
    return command([](auto& display) { return display.sendDisableControls(); });
}

bool ColorCalibrator::setBacklight(double value) {
    return command([=](auto& display) { return display.sendBrightnessAndVerify(value); });
}

bool ColorCalibrator::getBacklight(double& value) {
    return command([&](auto& display) { return display.receiveBrightnessAndRetry(value); });
}

bool ColorCalibrator::setContrast(double value) {
    return command([=](auto& display) { return display.sendContrastAndVerify(value); });
}

bool ColorCalibrator::contrast(double& value) {
    return command([&](auto& display) { return display.receiveContrastAndRetry(value); });
}

bool ColorCalibrator::setCommandDelay(eDelayTime kind, int milliseconds) {
    return command([=](auto& display) { return display.connection().setCommandDelay(kind, milliseconds); });
}

bool ColorCalibrator::commandDelay(eDelayTime kind, int& milliseconds) {
    return command([&](auto& display) { return display.connection().commandDelay(kind, milliseconds); });
}

void ColorCalibrator::enableReadCommands(bool enable) {
    quietlyCommand([=](auto& display) { return assign(display.readCommandsEnabled, enable); });
}

bool ColorCalibrator::readCommandsEnabled(bool& enabled) {
    return quietlyAsk([&](auto& display) { return assign(enabled, display.readCommandsEnabled); });
}

bool ColorCalibrator::sendLiteral(const Bytes& bytes) {
    return command([&](auto& display) { return display.connection().writeLiteral(bytes, "sendLiteral"); });
}

bool ColorCalibrator::sendFactoryScreen() {
    return ask([](auto&) { return logError("Not Yet Implemented."); });
}

bool ColorCalibrator::lutProgress(float& fraction) {
    return ask([&](auto& display) { return display.lutProgress(fraction); });
}

bool ColorCalibrator::setDestination(eScalarSelect) {
    return refused();
}

// --- Runs

bool ColorCalibrator::start() {
    logMessage("start calibration...");
    return startRun(CalibrateThread::CALIBRATION);
}

bool ColorCalibrator::startLuminanceCalibration(double candelas) {
    return startRun(CalibrateThread::LUMINANCE, candelas);
}

bool ColorCalibrator::contrastCalibration() {
    return startRun(CalibrateThread::CONTRAST);
}

bool ColorCalibrator::startSendCalibration() {
    // Sends what is already in the state, so a calibration must have been made or loaded before.
    // Without one no run begins, and complete() isn't called.
    return stateIsCalibrationLoaded() && startRun(CalibrateThread::SEND_CALIBRATION);
}

bool ColorCalibrator::achievedLuminance(double& candelas) {
    return ask([&](auto& display) { return display.calibrateThread().achievedLuminance(candelas); });
}

bool ColorCalibrator::desiredLuminance(double& candelas) {
    return ask([&](auto& display) { return display.calibrateThread().desiredLuminance(candelas); });
}

bool ColorCalibrator::isAsBefore() {
    return ask([](auto& display) { return display.calibrateThread().isAsBefore(); });
}

bool ColorCalibrator::isPresetSent() {
    return ask([](auto& display) { return display.calibrateThread().isPresetSent(); });
}

// --- The calibration and its file

bool ColorCalibrator::stateLoad(const QString& profileName, const QString& displayIdentifier) {
    return command([&](auto& display) { return display.stateLoad(profileName, displayIdentifier); });
}

bool ColorCalibrator::stateSave(const QString& profileName, const QString& displayIdentifier) {
    return command([&](auto& display) { return display.stateSave(profileName, displayIdentifier); });
}

bool ColorCalibrator::stateView(const QString& file, QString& text) {
    return ask([&](auto&) {
        // Refuses an empty name before a reader is chosen by it. The file is only turned into
        // text, and the current calibration isn't replaced.
        require(!file.isEmpty(), "Filename is empty.");
        return assign(text, CalibrationReader::factory(file, {})->readText());
    });
}

bool ColorCalibrator::readCalibrationHeader(const QString& file, QString& variant, QString& schema,
                                            QString& displayIdentifier) {
    return ask([&](auto&) {
        // The header is read as a whole before the first output is written, so a reading that
        // throws leaves all three strings as they were.
        const auto header = CalibrationReader::readHeader(file);
        return assign(variant, header.variant) && assign(schema, header.schema) &&
               assign(displayIdentifier, header.identifier);
    });
}

bool ColorCalibrator::stateFingerprint(QString& fingerprint) {
    // Asks for a loaded calibration first, so an incomplete state gives false and leaves the
    // string alone. The value comes from the same CalibrationState::fingerprint() as in
    // fingerprintOfFile(), which lets the two be compared.
    return stateIsCalibrationLoaded() &&
           quietlyCommand([&](auto& display) { return assign(fingerprint, display.state.fingerprint()); });
}

QString ColorCalibrator::fingerprintOfFile(const QString& file) {
    // A state of its own, so looking at a file doesn't disturb the calibration of the current
    // monitor. Neither a chosen monitor nor its mutex is involved, and an exception of the reader
    // goes straight to the caller.
    CalibrationState state;
    CalibrationReader::factory(file, {})->read(state);
    return state.fingerprint();
}

bool ColorCalibrator::isSaveCalibrationSupported() {
    return ask([](auto& display) { return display.isSaveCalibrationSupported(); });
}

// The last tables of a calibration are the last thing that it gets.
bool ColorCalibrator::stateIsCalibrationLoaded() {
    // startSendCalibration() and stateFingerprint() depend on this test. If the order in which a
    // calibration is filled changes, the table looked at here has to change too.
    return quietlyCommand([](auto& display) { return display.isFitToSend(display.state.tables[POST_LUT], POST_LUT); });
}

bool ColorCalibrator::stateProfileName(QString& name) {
    // The name is written before it is judged: a state without one empties the caller's string and
    // gives false.
    return quietlyAsk([&](auto& display) { return assign(name, display.state.profileName()); }) && !name.isEmpty();
}

bool ColorCalibrator::stateCalibrationPath(QString& path) {
    return quietlyAsk([&](auto& display) { return assign(path, display.state.calibrationPath()); }) && !path.isEmpty();
}

bool ColorCalibrator::stateSetCalibrationPath(const QString& path) {
    return quietlyAsk([&](auto& display) {
        display.state.setCalibrationPath(path);
        // True says only that the controller was reached. The path isn't checked here, and an
        // empty one makes stateCalibrationPath() answer false.
        return true;
    });
}

bool ColorCalibrator::stateSetColorMatrix(std::vector<double>& matrix) {
    return quietlyCommand([&](auto& display) { return display.state.setColorMatrix(matrix); });
}

bool ColorCalibrator::stateColorMatrix(std::vector<double>& matrix) {
    return quietlyCommand([&](auto& display) { return display.state.colorMatrix(matrix); });
}

// --- Uniformity

bool ColorCalibrator::setUniformity(bool on) {
    // Sets the switch in the calibration state, where getUniformity() reads it back.
    return command([=](auto& display) { return assign(display.state.uniformityEnabled, on); });
}

bool ColorCalibrator::getUniformity(bool& on) {
    return ask([&](auto& display) { return assign(on, display.state.uniformityEnabled); });
}

bool ColorCalibrator::resetUniformity() {
    return refused();
}

bool ColorCalibrator::uniformityStart() {
    return refused();
}

bool ColorCalibrator::uniformitySave() {
    return refused();
}

bool ColorCalibrator::uniformitySetGridSize(int rows, int columns) {
    // The grid, the measurements and the scaling all work on the controller's one uniformity
    // object. What is set here belongs to the current monitor and is gone with its controller.
    return ask([=](auto& display) { return display.uniformity.setGridSize(rows, columns); });
}

bool ColorCalibrator::uniformityDeviceGridSize(unsigned long& rows, unsigned long& columns) {
    return ask([&](auto& display) { return display.uniformity.deviceGridSize(rows, columns); });
}

bool ColorCalibrator::uniformitySetPrimaryMeasurements(QVector<_YKColor*>& targets, QVector<_YKColor*>& measured) {
    // PatchVec can fill such lists from calibration patches. The engine colours that it appends
    // remain the caller's to release.
    return quietlyAsk([&](auto& display) { return display.uniformity.setPrimaryMeasurements(targets, measured); });
}

bool ColorCalibrator::uniformitySetGridMeasurements(unsigned long row, unsigned long column,
                                                    QVector<_YKColor*>& targets, QVector<_YKColor*>& measured) {
    return quietlyAsk(
        [&](auto& display) { return display.uniformity.setGridMeasurements(row, column, targets, measured); });
}

bool ColorCalibrator::uniformityComputeScaling(Table& values) {
    return command([&](auto& display) {
        // Uses the current target, so the colour space and its values are to be set before.
        // computeScaling() gives no result that is looked at: a normal return counts as success,
        // and a failure has to come as a CalException.
        display.uniformity.computeScaling(display.target(), values);
        return true;
    });
}

bool ColorCalibrator::uniformityQuickScaling(Table&) {
    return false;
}

bool ColorCalibrator::uniformitySetScaling(Table&) {
    return refused();
}

/*
 * Carries the editor's requests to the monitor's controller and logs what fails. Single hues and
 * saturations are sent directly, whereas a whole set goes out step by step, with a pause after
 * each value in which events are handled. The position in that set is a member, so that another
 * call, or the destructor, can send what is left when the run is interrupted.
 */
#include "display/control/AdvancedEditorWorkflow.h"

#include "display/measurement/BaseDisplayController.h"
#include "foundation/Delay.h"
#include "foundation/Logger.h"

#include <QEventLoop>
#include <QPointer>
#include <QTimer>

namespace {

// Asks for the controller each time instead of keeping it; callers must be ready for null, which
// is logged here.
BaseDisplayController* monitor() {
    BaseDisplayController* const controller = Customization::instance()->getDDCController();
    if (!controller)
        Logger::display().fail(QStringLiteral("No display controller."));
    return controller;
}

// Hands the result through and logs only a failure, so it can stand in a chain of conditions.
bool checked(bool succeeded, const char* what) {
    return succeeded || Logger::display().fail(QStringLiteral("%1 failed.").arg(QLatin1String(what)));
}

constexpr int settling = 500; // ms that the monitor needs to take a value over

// Events are handled during the pause, so the window stays alive. It also means that the workflow
// may be gone when this returns.
void letSettle() {
    QEventLoop loop;
    QTimer::singleShot(Delay::scaled(settling), &loop, &QEventLoop::quit);
    loop.exec();
}

} // namespace

// Otherwise the monitor could be left with part of the new values and part of the old.
AdvancedEditorWorkflow::~AdvancedEditorWorkflow() {
    finishSending();
}

AdvancedEditorWorkflow* WorkFlow::getAdvancedEditorInstance() {
    return instanceOf<AdvancedEditorWorkflow>("AdvancedEditorWorkflow error.");
}

// Hue and saturation came with version 1.2.
bool AdvancedEditorWorkflow::supportsAdvancedEditor(BaseDisplayController* controller) {
    unsigned major = 0, minor = 0;
    if (!checked(controller && controller->firmwareVersion(major, minor), "firmwareVersion"))
        return false;
    // Pairs compare the major number first and the minor one as a number: 1.10 and 2.0 pass, 1.1
    // doesn't.
    if (std::pair(major, minor) < std::pair(1u, 2u))
        return Logger::display().fail(QStringLiteral("Firmware %1.%2: 1.2 or later is needed.").arg(major).arg(minor));
    Logger::display().message(QStringLiteral("Display firmware version = %1.%2. ").arg(major).arg(minor));
    return true;
}

void AdvancedEditorWorkflow::onSelectDisplay(const DisplayInfo& display) {
    // A calibration loaded for the display before doesn't count for this one.
    isCalibrationLoaded = false;
    selectedDisplay = display;
    Options::getInstance()->setDisplay(display);
}

// The calibration "Office.icc" is the file "Office.icc.xml".
bool AdvancedEditorWorkflow::onSelectFile(const QString& path) {
    BaseDisplayController* const controller = monitor();
    const QFileInfo file(path);
    // canonicalPath() is the folder without the file's name and with links resolved. The
    // calibration is loaded only if that folder was accepted.
    isCalibrationLoaded = controller && controller->setCalibrationPath(file.canonicalPath()) &&
                          controller->loadCalibration(file.completeBaseName());
    QString profile;
    return checked(isCalibrationLoaded && controller->profileName(profile), "loadCalibration");
}

bool AdvancedEditorWorkflow::onSelectPreset(Options::eDisplayPreset preset) {
    BaseDisplayController* const controller = monitor();
    Options::getInstance()->setCalibrationPreset(preset);
    // The values are read after the preset was sent, so that hueSaturation belongs to the new one.
    // It is of use only if this returns true.
    return controller && controller->sendCurrentPreset() &&
           checked(controller->getHueSaturation(hueSaturation), "getHueSaturation");
}

bool AdvancedEditorWorkflow::onSetHue(Options::eAxisColor axis, float value) {
    return monitor() && checked(monitor()->setHue(axis, value), "setHue");
}

bool AdvancedEditorWorkflow::onSetSaturation(Options::eAxisColor axis, float value) {
    return monitor() && checked(monitor()->setSaturation(axis, value), "setSaturation");
}

bool AdvancedEditorWorkflow::onSetHueSaturation(Values values) {
    if (!monitor() || !checked(values.size() >= 2 * AxisCount, "onSetHueSaturation"))
        return false;
    hueSaturation = values;
    _sent = 0;
    const QPointer<const QObject> alive(this);
    // If finishSending() ran during a pause, the counter is at its end and the loop stops without
    // sending anything twice.
    while (_sent < 2 * AxisCount) {
        if (!sendNext())
            return false;
        letSettle();
        // The counter is a member, so the loop must not look at it once the object is destroyed.
        if (!alive)
            return false;
    }
    return true;
}

// Even steps send a hue and odd ones the saturation of the same axis. With six axes, step 4 sends
// value 2 as the hue of axis 2, and step 5 sends value 6 + 2 = 8 as its saturation. The counter
// moves on to the next step only after success.
bool AdvancedEditorWorkflow::sendNext() {
    const int step = std::exchange(_sent, 2 * AxisCount); // after a failure the rest is of no use
    const auto axis = Options::eAxisColor(step / 2);
    const bool isSent =
        step % 2 ? onSetSaturation(axis, hueSaturation[AxisCount + axis]) : onSetHue(axis, hueSaturation[axis]);
    if (isSent)
        _sent = step + 1;
    return isSent;
}

// Sends the rest of an interrupted set with the same pause after each value. A failure ends it,
// because sendNext() then leaves the counter at the end.
void AdvancedEditorWorkflow::finishSending() {
    while (_sent < 2 * AxisCount && sendNext())
        Delay::sleep(settling);
}

void AdvancedEditorWorkflow::onEditingDone() {
    if (BaseDisplayController* const controller = monitor())
        controller->enableOsdControls();
}

#include "moc_AdvancedEditorWorkflow.cpp"

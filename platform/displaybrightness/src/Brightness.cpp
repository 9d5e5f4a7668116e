/*
 * Answers brightness calls from the simulated world's built-in display, which is looked up anew on
 * each call. A caller finds a service by a point on the desktop, then reads or sets brightness
 * with that number.
 */
#include <displaybrightness/brightness.h>
#include <refrax/qt_screens.h>
#include <simulation/world.h>

namespace {

constexpr unsigned simulatedService = 1;
constexpr int done = 0, noAnswer = -1;

simulation::OtherMonitor* answering(unsigned service) {
    simulation::OtherMonitor* const display = simulation::world().builtInDisplay.get();
    // A number found earlier stops answering once the display is gone or has no connection.
    return service == simulatedService && display && display->connection() ? display : nullptr;
}

} // namespace

unsigned DisplayBrightnessFindService(int x, int y) {
    const simulation::OtherMonitor* const display = simulation::world().builtInDisplay.get();
    const QScreen* const screen = display ? screenOfDisplay(display->screen()) : nullptr;
    return screen && screen->geometry().contains(x, y) ? simulatedService : 0;
}

int DisplayBrightnessGet(unsigned service, float* brightness) {
    const simulation::OtherMonitor* const display = answering(service);
    if (!display)
        return noAnswer;
    *brightness = float(display->controls().brightness);
    return done;
}

int DisplayBrightnessSet(unsigned service, float brightness) {
    simulation::OtherMonitor* const display = answering(service);
    if (!display)
        return noAnswer;
    // Brightness doesn't travel alone: the other two members are set to {1, 1, 1} and empty with
    // it.
    display->set({brightness, {1, 1, 1}, {}});
    return done;
}

/*
 * Offers the C functions of the header for one simulated monitor, the one that the simulated world
 * holds. Each call that names a point looks the monitor up with monitorAt(). The two that measure
 * go on through searching(), which runs steps on a fresh Search and turns a thrown status into the
 * result. They need TessaryDDCInit() first, whose two pointers are kept without owning them.
 */
#include "Search.h"

#include <refrax/qt_screens.h>
#include <simulation/world.h>

#include <QCoreApplication>
#include <QThread>

#include <functional>
#include <mutex>

namespace {

CCalTargetDisplayBase* screen = nullptr;
CGenericCalibrator* instrument = nullptr;

std::mutex mutex;
QRect place; // of the monitor on the desktop

// To be called with the mutex held. The old connection is dropped first, so that only one screen
// moves the place. Without a screen the place is empty and contains no point.
void followMonitor(const QScreen* playing) {
    static QMetaObject::Connection moves;
    QObject::disconnect(moves);
    place = playing ? playing->geometry() : QRect();
    if (playing)
        moves = QObject::connect(playing, &QScreen::geometryChanged, [](const QRect& now) {
            const std::lock_guard lock(mutex);
            place = now;
        });
}

// Null for a point on any other screen. Only the application's own thread may ask where screens are, and runs are on
// another one: the place is remembered.
simulation::OtherMonitor* monitorAt(int x, int y) {
    const std::lock_guard lock(mutex);
    simulation::OtherMonitor* const monitor = simulation::world().ddcMonitor.get();
    // Until a call has come from the application's thread, the place is empty and other threads
    // find no monitor.
    if (monitor && qGuiApp && QThread::currentThread() == qGuiApp->thread())
        followMonitor(screenOfDisplay(monitor->screen()));
    return monitor && monitor->connection() && place.contains(x, y) ? monitor : nullptr;
}

// No exception leaves the library.
TessaryDDC_Status_e searching(int x, int y, const std::function<void(Search&)>& steps) noexcept {
    simulation::OtherMonitor* const monitor = monitorAt(x, y);
    if (!monitor || !screen || !instrument)
        return TessaryDDC_NoMonitor;
    // Made before any step, because it notes the settings that putBack() returns to.
    Search search(*monitor, *screen, *instrument);
    // Steps may throw nothing but a status: another type would meet the noexcept and end the
    // program.
    try {
        steps(search);
        return TessaryDDC_Done;
    } catch (TessaryDDC_Status_e status) {
        search.putBack();
        return status;
    }
}

} // namespace

bool TessaryDDCInit(CCalTargetDisplayBase* newScreen, CGenericCalibrator* newInstrument) {
    screen = newScreen;
    instrument = newInstrument;
    return screen && instrument;
}

TessaryDDC_Status_e TessaryDDCCheckMonitor(int x, int y) {
    return monitorAt(x, y) ? TessaryDDC_Done : TessaryDDC_NoMonitor;
}

TessaryDDC_Status_e TessaryDDCIsMonitorSupported(int x, int y) {
    return TessaryDDCCheckMonitor(x, y);
}

bool TessaryDDCGetMonitorName(int x, int y, char* name) {
    const simulation::OtherMonitor* const monitor = monitorAt(x, y);
    // At most 63 characters are copied, and the closing zero goes right behind them, so 64 bytes
    // are enough. Without a monitor the buffer is left as it was.
    if (monitor)
        name[monitor->name().copy(name, 63)] = 0;
    return monitor;
}

bool TessaryDDCGetMonitorDirectDeviceID(int x, int y, unsigned long* id) {
    const simulation::OtherMonitor* const monitor = monitorAt(x, y);
    if (monitor)
        *id = monitor->screen();
    return monitor;
}

TessaryDDC_Status_e TessaryDiscoverMonitor(int x, int y, float, float) {
    return searching(x, y, [](Search& search) { search.findInstrument(); });
}

TessaryDDC_Status_e TessaryDoPrecalibration(int x, int y, float luminance, float whiteX, float whiteY) {
    return searching(x, y, [=](Search& search) {
        if (whiteX > 0 && whiteY > 0) // first: it costs light
            search.setWhite(whiteX, whiteY);
        // Changes the brightness alone and keeps the gains that setWhite() found.
        if (luminance > 0)
            search.setLuminance(luminance);
        search.findInstrument(); // it may have slipped, or repeat itself
    });
}

/*
 * Gives the bridge its platform side: bounds of screens from Qt, display identifiers from the
 * control library, sleeping, and log files in the user's state folder. The base class calls these,
 * and asks for the bounds again at each search for a point.
 */
#include "ControlLibrary.h"

#include <monbridge/bridge.h>
#include <refrax/qt_screens.h>

#include <QDir>

#include <thread>

Ckfr_EizoIF_mac* Ckfr_EizoIF_mac::m_instance = nullptr;

// A monitor whose screen the window system doesn't know has bounds that hold no point.
void Ckfr_EizoIF_mac::GetDisplayCoordinates() {
    for (YK_EIZO_MONITOR& monitor : _monitors) {
        const QScreen* const screen = screenOfDisplay(int(monitor.displayId));
        const QRectF bounds = screen ? screen->geometry() : QRectF(0, 0, -1, -1);
        // Bounds that haven't changed are neither printed nor stored again. A new monitor without
        // a screen already has the bounds that hold no point.
        if (bounds == QRectF(QPointF(monitor.left, monitor.top), QPointF(monitor.right, monitor.bottom)))
            continue;
        std::printf("Rect: <%lf> <%lf> <%lf> <%lf>\n", bounds.width(), bounds.height(), bounds.x(), bounds.y());
        monitor.left = int(bounds.left());
        monitor.right = int(bounds.right());
        monitor.top = int(bounds.top());
        monitor.bottom = int(bounds.bottom());
    }
}

int Ckfr_EizoIF_mac::GetEizoDisplayID(YK_EIZO_MONITOR* monitor) {
    return CONTROL(EM_GetDisplayIDForMac, monitor->device, &monitor->displayId);
}

void Ckfr_EizoIF_mac::MilliSecSleep(int milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

std::FILE* Ckfr_EizoIF_mac::OpenLogFile(const char* name) {
    QString state = qEnvironmentVariable("XDG_STATE_HOME");
    // An unset variable gives an empty path, which is not absolute either, so it gets the default
    // too.
    if (!QDir::isAbsolutePath(state))
        state = QDir::homePath() + "/.local/state";
    const QDir folder(state + "/Corvane/DDC-Logger");
    // If the folder can't be made, fopen fails and the caller gets null. Otherwise each opening
    // empties the earlier log.
    folder.mkpath(".");
    return std::fopen(QFile::encodeName(folder.filePath(name)).constData(), "wt");
}

#pragma once

#include <refrax/qt_screens.h>

#include <limits>

// By which the libraries that drive monitors find a display. One that is gone lies nowhere: no other monitor is to be
// set in its place.
inline QPoint monitorPoint(int display) {
    constexpr int nowhere = std::numeric_limits<int>::min();
    const QScreen* const found = screenOfDisplay(display);
    return found ? found->geometry().topLeft() + QPoint(10, 10) : QPoint(nowhere, nowhere);
}

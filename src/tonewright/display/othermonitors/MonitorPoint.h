#pragma once

#include <QGuiApplication>
#include <QScreen>

#include <limits>

// By which the libraries that drive monitors find the one on that screen. A screen that is gone lies nowhere: no other
// monitor is to be set in its place.
inline QPoint monitorPoint(int screen) {
    constexpr int nowhere = std::numeric_limits<int>::min();
    const QScreen* const found = QGuiApplication::screens().value(screen);
    return found ? found->geometry().topLeft() + QPoint(10, 10) : QPoint(nowhere, nowhere);
}

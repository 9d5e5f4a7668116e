#pragma once

#include <QGuiApplication>
#include <QScreen>

// By which the libraries that drive monitors find the one on that screen.
inline QPoint monitorPoint(int screen) {
    const QScreen* const found = QGuiApplication::screens().value(screen);
    return (found ? found->geometry().topLeft() : QPoint()) + QPoint(10, 10);
}

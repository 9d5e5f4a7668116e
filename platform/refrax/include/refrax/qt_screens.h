#pragma once

// For programs with Qt: which of its screens a display is. Engine and toolkit number them in ways of their own, and
// screens come and go.

#include <refrax/display.h>
#include <refrax/text.h>

#include <QGuiApplication>
#include <QScreen>

#include <algorithm>

inline QScreen* screenOfDisplay(int display) { // null when it isn't connected
    int left = 0, top = 0;
    _YKUniString* const text = YKDisplayGetScreen(display, &left, &top);
    if (!text)
        return nullptr;
    const QString name = QString::fromUtf8(YKUniStringToUtf8(text));
    YKUniStringRelease(text);
    const QList<QScreen*> screens = QGuiApplication::screens();
    auto place = std::find_if(screens.begin(), screens.end(), [&](const QScreen* one) { return one->name() == name; });
    if (place == screens.end()) // desktops make names up, and of two equal pictures the toolkit may know only one
        place = std::find_if(screens.begin(), screens.end(),
                             [&](const QScreen* one) { return one->geometry().topLeft() == QPoint(left, top); });
    return place == screens.end() ? nullptr : *place;
}

inline int displayOnScreen(const QScreen& screen) { // -1 when the engine knows none there
    const QPoint corner = screen.geometry().topLeft();
    return YKDisplayGetIndexOnScreen(screen.name().toUtf8().constData(), corner.x(), corner.y());
}

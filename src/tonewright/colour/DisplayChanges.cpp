#include "colour/DisplayChanges.h"

#include <refrax/display.h>

#include <QGuiApplication>
#include <QScreen>

DisplayChanges* DisplayChanges::instance() {
    static auto* const changes = new DisplayChanges;
    return changes;
}

DisplayChanges::DisplayChanges()
    : QObject(qGuiApp) {
    for (const auto change : {&QGuiApplication::screenAdded, &QGuiApplication::screenRemoved})
        connect(qGuiApp, change, this, &DisplayChanges::changed);
    _soon.setSingleShot(true);
    connect(&_soon, &QTimer::timeout, this, &DisplayChanges::changed);
    qGuiApp->installNativeEventFilter(this);
}

bool DisplayChanges::nativeEventFilter(const QByteArray& type, void* event, qintptr*) {
    if (type == "xcb_generic_event_t" && YKDisplayIsChange(event))
        _soon.start(0);
    return false;
}

#include "moc_DisplayChanges.cpp"

/*
 * Watches screens, native display events, window focus and the application's state, and turns them
 * into two signals. News about displays emits changed(), which in turn starts the timer that leads
 * to lookAtProfiles(). That compares the profile files with the remembered ones and, if they
 * differ, makes the colour code forget its displays, repaints the widgets and emits
 * colorsChanged(). A window that moves to another screen goes directly to the repaint.
 */
#include "colour/DisplayChanges.h"

#include "colour/ColorValue.h"
#include "colour/ProfilesDirectory.h"

#include <refrax/qt_screens.h>

#include <QApplication>
#include <QWidget>
#include <QWindow>

namespace {

// Screens without a display number, for which displayOnScreen() gives a negative value, are left
// out.
QMap<int, RememberedFile> profilesOfDisplays() {
    QMap<int, RememberedFile> profiles;
    for (const QScreen* const screen : QGuiApplication::screens())
        if (const int display = displayOnScreen(*screen); display >= 0)
            profiles[display] = RememberedFile(ProfilesDirectory::getInstance()->getCurrentProfilePath(display));
    return profiles;
}

} // namespace

DisplayChanges* DisplayChanges::instance() {
    // Allocated with new because the constructor makes qGuiApp its parent, which deletes it; the
    // application object must therefore exist before the first call.
    static auto* const changes = new DisplayChanges;
    return changes;
}

DisplayChanges::DisplayChanges()
    : QObject(qGuiApp)
    , _profiles(profilesOfDisplays()) {
    for (const auto change : {&QGuiApplication::screenAdded, &QGuiApplication::screenRemoved})
        connect(qGuiApp, change, this, &DisplayChanges::changed);
    _soon.setSingleShot(true);
    connect(&_soon, &QTimer::timeout, this, &DisplayChanges::changed);

    // Both timers have an interval of 0 and start over when started again, so a burst of events
    // handled in one go leads to one look at the profiles.
    _profilesSoon.setSingleShot(true);
    connect(&_profilesSoon, &QTimer::timeout, this, &DisplayChanges::lookAtProfiles);
    connect(this, &DisplayChanges::changed, &_profilesSoon, qOverload<>(&QTimer::start));
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        if (state == Qt::ApplicationActive) // not every desktop tells the X server
            _profilesSoon.start();
    });
    connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, [this](const QWindow* window) {
        // Focus comes back to the same window many times; UniqueConnection keeps that from adding
        // up to several repaints per move. It works with member functions but not with lambdas.
        if (window)
            connect(window, &QWindow::screenChanged, this, &DisplayChanges::showColorsAnew, Qt::UniqueConnection);
        if (const QWidget* const active = QApplication::activeWindow()) {
            // Drops windows that have been destroyed and the earlier entry of this one, so each
            // window is listed once: with A, B in the list and B activated, it becomes B, A.
            _activated.removeIf([&](const auto& former) { return !former || former == active; });
            _activated.prepend(active);
        }
    });
    qGuiApp->installNativeEventFilter(this);
}

const QWidget* DisplayChanges::currentWindow() const {
    if (const QWidget* const active = QApplication::activeWindow())
        return active;
    // The list can hold null pointers, since a window may be destroyed after it was last active.
    const auto isShown = [](const QWidget* window) { return window && window->isVisible(); };
    if (const auto last = std::ranges::find_if(_activated, isShown); last != _activated.end())
        return *last;
    const QWidgetList all = QApplication::topLevelWidgets();
    const auto any = std::ranges::find_if(all, isShown);
    return any == all.end() ? nullptr : *any;
}

bool DisplayChanges::nativeEventFilter(const QByteArray& type, void* event, qintptr*) {
    // The type tells what event points to, so it has to be checked before the event is handed on
    // as an X event.
    if (type != "xcb_generic_event_t")
        return false;
    if (YKDisplayIsChange(event))
        _soon.start(0);
    else if (YKDisplayIsProfileChange(event))
        _profilesSoon.start();
    // False lets Qt go on handling the event; this filter just listens.
    return false;
}

void DisplayChanges::lookAtProfiles() {
    const QMap<int, RememberedFile> profiles = profilesOfDisplays();
    if (profiles == _profiles)
        return;
    // Stored before anything is signalled, so a receiver that calls lookAtProfiles() again finds
    // no difference and the calls don't go round in circles.
    _profiles = profiles;
    YKCT::ColorValue::forgetDisplays();
    showColorsAnew();
}

void DisplayChanges::showColorsAnew() {
    for (QWidget* const widget : QApplication::allWidgets()) // one that covers its ground isn't painted with its parent
        widget->update();
    // update() only schedules painting, so directly connected receivers can set new colours before
    // the widgets are painted.
    emit colorsChanged();
}

#include "moc_DisplayChanges.cpp"

#pragma once

#include "foundation/RememberedFile.h"

#include <QAbstractNativeEventFilter>
#include <QMap>
#include <QObject>
#include <QPointer>
#include <QTimer>
#include <QWidget>

// Tells what cables, the desktop and other programs change about displays. The toolkit only knows screens: one stays
// when another monitor takes the place of the first, with a switch or while the machine sleeps.
class DisplayChanges : public QObject, private QAbstractNativeEventFilter {
    Q_OBJECT

public:
    static DisplayChanges* instance(); // the first time from the windows' thread

    // Whoever has given a display a profile says so. What others give is noticed, at the latest when the user comes
    // back.
    void lookAtProfiles();

    // Ours that is active, or was last while the user is in another program. Null where none is shown.
    const QWidget* currentWindow() const;

signals:
    void changed(); // displays have come, gone or changed places
    // A display has another profile, or a window another display. Whatever paints itself is painted anew; widgets that
    // were given colours need them again (widgets/ShownColors.h).
    void colorsChanged();

private:
    DisplayChanges();
    bool nativeEventFilter(const QByteArray& type, void* event, qintptr* result) override;
    void showColorsAnew();

    QTimer _soon, _profilesSoon; // one event seldom comes alone
    QMap<int, RememberedFile> _profiles;
    QList<QPointer<const QWidget>> _activated; // our windows, the last one first
};

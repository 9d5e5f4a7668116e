#pragma once

#include <QAbstractNativeEventFilter>
#include <QObject>
#include <QTimer>

// Tells that displays have come, gone or changed places. The toolkit only knows screens: one stays when another monitor
// takes the place of the first, with a switch or while the machine sleeps.
class DisplayChanges : public QObject, private QAbstractNativeEventFilter {
    Q_OBJECT

public:
    static DisplayChanges* instance();

signals:
    void changed();

private:
    DisplayChanges();
    bool nativeEventFilter(const QByteArray& type, void* event, qintptr* result) override;

    QTimer _soon; // one event seldom comes alone
};

#pragma once

#include <QDBusConnection>
#include <QHash>

// A question with two buttons, put by the desktop's notification service.
class UserNotification : public QObject {
    Q_OBJECT

public:
    void setDefaultButtonTitle(const QString& title) { _defaultButtonTitle = title; }
    void setAlternateButtonTitle(const QString& title) { _alternateButtonTitle = title; }
    void setTitle(const QString& title) { _title = title; }
    void setMessage(const QString& message) { _message = message; }
    void setIconPath(const QString& path) { _iconPath = path; }
    void setLocalizationPath(const QString& folder) { _localizationPath = folder; } // holds Localizable_LANGUAGE.qm

    // Waits for the answer, two minutes at most. True for the default button only.
    bool run(QDBusConnection bus = QDBusConnection::sessionBus());

private slots:
    void actionInvoked(uint notice, const QString& action);
    void notificationClosed(uint notice) { actionInvoked(notice, {}); }

private:
    QString _defaultButtonTitle = "OK", _alternateButtonTitle = "Cancel";
    QString _title = "Title", _message = "Message";
    QString _iconPath, _localizationPath;

    QHash<uint, QString> _answers; // one may come before its notice's number is known
};

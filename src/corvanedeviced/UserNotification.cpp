#include "UserNotification.h"

#include <QDBusReply>
#include <QEventLoop>
#include <QLocale>
#include <QTimer>
#include <QTranslator>
#include <QUrl>

#include <tuple>

namespace {

constexpr char service[] = "org.freedesktop.Notifications", object[] = "/org/freedesktop/Notifications";
constexpr int patience = 120'000; // ms

// Not "default": that is a click anywhere on the notice.
constexpr char defaultAction[] = "accept", alternateAction[] = "decline";

QDBusMessage request(const char* method, const QVariantList& arguments) {
    QDBusMessage message = QDBusMessage::createMethodCall(service, object, service, method);
    message.setArguments(arguments);
    return message;
}

} // namespace

bool UserNotification::run(QDBusConnection bus) {
    QTranslator translations;
    if (!_localizationPath.isEmpty()) // without texts in the user's language the notice is in English
        std::ignore = translations.load(QLocale(), "Localizable", "_", _localizationPath);
    const auto localized = [&](const QString& text) {
        const QString translation = translations.translate("", qUtf8Printable(text));
        return translation.isEmpty() ? text : translation;
    };

    _answers.clear();
    bus.connect(service, object, service, "ActionInvoked", this, SLOT(actionInvoked(uint, QString)));
    bus.connect(service, object, service, "NotificationClosed", this, SLOT(notificationClosed(uint)));
    constexpr uint replacesNone = 0;
    const QStringList buttons{defaultAction, localized(_defaultButtonTitle), alternateAction,
                              localized(_alternateButtonTitle)};
    const QDBusReply<uint> notice = bus.call(
        request("Notify", {"Corvane Device Services", replacesNone, QUrl::fromLocalFile(_iconPath).toString(),
                           localized(_title), localized(_message).toHtmlEscaped(), buttons, QVariantMap(), patience}),
        QDBus::BlockWithGui);
    if (!notice.isValid())
        return false;

    QTimer limit; // a desktop may keep a notice for ever
    limit.callOnTimeout([&] {
        bus.send(request("CloseNotification", {notice.value()}));
        notificationClosed(notice.value());
    });
    limit.start(patience);
    while (!_answers.contains(notice.value()))
        QEventLoop().processEvents(QEventLoop::WaitForMoreEvents);
    return _answers[notice.value()] == defaultAction;
}

// The notice is closed after a button too: the first word counts.
void UserNotification::actionInvoked(uint notice, const QString& action) {
    if (!_answers.contains(notice))
        _answers[notice] = action;
}

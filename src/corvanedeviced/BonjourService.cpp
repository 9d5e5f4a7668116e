#include "BonjourService.h"

#include <corvanedevice/log.h>

#include <QDBusConnection>
#include <QDBusMetaType>
#include <QDBusReply>

#include <net/if.h>

namespace {

QDBusMessage callAvahi(const QString& object, const QString& interface, const char* method,
                       const QVariantList& arguments = {}) {
    constexpr int patience = 5000; // ms
    const QString avahi = "org.freedesktop.Avahi";
    QDBusMessage message = QDBusMessage::createMethodCall(avahi, object, avahi + '.' + interface, method);
    message.setArguments(arguments);
    message.setAutoStartService(false);
    return QDBusConnection::systemBus().call(message, QDBus::Block, patience);
}

} // namespace

void BonjourService::start() {
    if (!_group.isEmpty())
        return;
    qDBusRegisterMetaType<QByteArrayList>();
    constexpr int ipv4 = 0;
    constexpr uint noFlags = 0;
    const QString localDomain, thisHost;
    const QVariantList service{int(if_nametoindex("lo")),
                               ipv4,
                               noFlags,
                               "Corvane Device Service",
                               _type,
                               localDomain,
                               thisHost,
                               QVariant::fromValue(_port),
                               QVariant::fromValue(QByteArrayList())};
    _group = QDBusReply<QDBusObjectPath>(callAvahi("/", "Server", "EntryGroupNew")).value().path();
    if (_group.isEmpty() ||
        callAvahi(_group, "EntryGroup", "AddService", service).type() != QDBusMessage::ReplyMessage ||
        callAvahi(_group, "EntryGroup", "Commit").type() != QDBusMessage::ReplyMessage)
        YKLogInfo("[BonjourService] - no service discovery here: %s is not advertised\n", qPrintable(_type));
}

void BonjourService::stop() {
    if (!_group.isEmpty())
        callAvahi(std::exchange(_group, {}), "EntryGroup", "Free");
}

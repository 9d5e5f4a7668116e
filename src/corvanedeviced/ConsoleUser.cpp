#include "ConsoleUser.h"

#include "LoginService.h"

#include <QDBusArgument>
#include <QDBusReply>

#include <climits>

#include <grp.h>
#include <pwd.h>

namespace {

QVariant property(const QString& object, const char* interface, const char* name) {
    const QDBusReply<QVariant> reply =
        LoginService::call(object, "org.freedesktop.DBus.Properties", "Get", {interface, name});
    return reply.isValid() ? reply.value() : QVariant();
}

QString nameAtTheScreen() {
    const auto active = property("/org/freedesktop/login1/seat/seat0", "org.freedesktop.login1.Seat", "ActiveSession")
                            .value<QDBusArgument>();
    if (active.currentType() != QDBusArgument::StructureType)
        return {};
    QString id;
    QDBusObjectPath session;
    active.beginStructure();
    active >> id >> session;
    active.endStructure();
    constexpr char interface[] = "org.freedesktop.login1.Session";
    const bool isPerson = property(session.path(), interface, "Class") == "user"; // the login screen has a session too
    return isPerson ? property(session.path(), interface, "Name").toString() : QString();
}

} // namespace

std::optional<ConsoleUser> ConsoleUser::find() {
    const passwd* account = getpwnam(qPrintable(nameAtTheScreen()));
    if (!account || account->pw_uid == 0)
        return {};
    ConsoleUser found{account->pw_name, account->pw_dir, account->pw_uid, account->pw_gid,
                      std::vector<gid_t>(NGROUPS_MAX)};
    int count = NGROUPS_MAX;
    if (getgrouplist(found.name.c_str(), found.group, found.groups.data(), &count) < 0)
        return {};
    found.groups.resize(count);
    return found;
}

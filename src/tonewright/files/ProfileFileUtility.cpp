/*
 * Finds the folders where profiles are kept, for one user or for the whole machine, and completes
 * and checks the names of profiles. Every lookup of a folder also tries to make it.
 */
#include "files/ProfileFileUtility.h"

#include <QDir>
#include <QStandardPaths>

namespace {

const QStringList ProfileExtensions{QStringLiteral(".icc"), QStringLiteral(".icm")};

bool hasProfileExtension(const QString& name) {
    // The suffix is what follows the last dot, in either case: "Paper.v2.ICC" passes, while a name
    // without a dot leaves just "." and doesn't.
    return ProfileExtensions.contains('.' + QFileInfo(name).suffix(), Qt::CaseInsensitive);
}

QString usersFolder() {
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    // Stays empty without a data folder, so that the caller's test for an empty path still works.
    return data.isEmpty() ? data : data + QStringLiteral("/icc/");
}

// The first folder of profiles that this machine has for all its users. Those of the user come first in the list.
QString machinesFolder() {
    const QString folder = QStringLiteral("color/icc");
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    for (const QString& place :
         QStandardPaths::locateAll(QStandardPaths::GenericDataLocation, folder, QStandardPaths::LocateDirectory)) {
        // The search also covers the user's own data folder, which is skipped here.
        if (!place.startsWith(data))
            return place + '/';
    }
    return QStringLiteral("/usr/local/share/color/icc/");
}

} // namespace

QString ProfileFileUtility::getProfileBasePath(bool user) {
    return getProfilePath_AppleFramework(user);
}

QString ProfileFileUtility::getProfilePath_AppleFramework(bool user) {
    QString folder = user ? usersFolder() : machinesFolder();
    // Only the user's folder can be empty; the machine's has a fixed path to fall back on.
    if (folder.isEmpty())
        folder = QStringLiteral("/Library/ColorSync/Profiles/");
    createDirIfDoesNotExist(folder);
    return folder;
}

QString ProfileFileUtility::getProfileFileExtension() {
    return ProfileExtensions.first();
}

QString ProfileFileUtility::appendProfileExtension(const QString& name) {
    // "Proof" becomes "Proof.icc", but "Proof.icm" stays.
    return hasProfileExtension(name) ? name : name + getProfileFileExtension();
}

bool ProfileFileUtility::createDirIfDoesNotExist(const QString& folder) {
    return QDir().mkpath(folder);
}

bool ProfileFileUtility::doesProfileExist(const QString& name) {
    // A name without an extension is never found, so it has to go through appendProfileExtension()
    // first.
    return hasProfileExtension(name) && QFile::exists(getProfilePath_AppleFramework(false) + name);
}

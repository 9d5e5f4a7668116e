#pragma once

#include <QString>

// The system's folders of ICC profiles, and the names that profiles have.
struct ProfileFileUtility {
    // The user's folder or the machine's, ending in "/"; made when it is missing.
    static QString getProfileBasePath(bool user);
    static QString getProfilePath_AppleFramework(bool user);

    static QString getProfileFileExtension(); // ".icc"
    static QString appendProfileExtension(const QString& name);

    static bool createDirIfDoesNotExist(const QString& folder);
    // Whether the machine's folder has a profile of that name.
    static bool doesProfileExist(const QString& name);
};

#pragma once

#include <QString>

namespace calvera {

// For the log: the version of the one system that keeps it in this file. False on all others.
struct MacOSVersion {
    static bool fields(unsigned& major, unsigned& minor, unsigned& patch,
                       const QString& file = "/System/Library/CoreServices/SystemVersion.plist");
};

} // namespace calvera

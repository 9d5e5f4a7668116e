#pragma once

#include "foundation/RememberedFile.h"

#include <QList>
#include <QObject>

#include <algorithm>
#include <utility>

// Remembers whether there are measurements that would be lost with the program. The wiring tells it.
class UnsavedWork : public QObject {
    Q_OBJECT

public:
    bool exists() const {
        const auto isGone = [](RememberedFile profile) { return !profile.isStillThere(); };
        return _exists || (!_profiles.isEmpty() && std::ranges::all_of(_profiles, isGone));
    }

public slots:
    void onMeasured(bool success) { _exists |= success; }
    void onSaved(bool success) {
        if (success)
            onStored();
    }
    void onStored() {
        _exists = false;
        _profiles.clear();
    }
    // Profiles are made anew under their names, and not always with the readings.
    void onStoredInProfile(const QString& path) {
        if (!_exists && _profiles.isEmpty()) // they are in a file of their own
            return;
        if (std::exchange(_exists, false))
            _profiles.clear();
        _profiles.prepend(RememberedFile(path));
    }

private:
    bool _exists = false;
    QList<RememberedFile> _profiles; // the only files with them
};

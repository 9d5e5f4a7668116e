#pragma once

#include "foundation/RememberedFile.h"

#include <QObject>

// Remembers whether there are measurements that would be lost with the program. The wiring tells it.
class UnsavedWork : public QObject {
    Q_OBJECT

public:
    bool exists() const {
        RememberedFile profile = _profile;
        return _exists || (!profile.isEmpty() && !profile.isStillThere());
    }

public slots:
    void onMeasured(bool success) { _exists |= success; }
    void onSaved(bool success) {
        if (success)
            onStored();
    }
    void onStored() {
        _exists = false;
        _profile = {};
    }
    // Profiles are made anew under their names, and not always with the readings.
    void onStoredInProfile(const QString& path) {
        if (!exists())
            return;
        _exists = false;
        _profile = RememberedFile(path);
    }

private:
    bool _exists = false;
    RememberedFile _profile; // the only file with them
};

#pragma once

#include "foundation/RememberedFile.h"
#include "foundation/SavedFiles.h"
#include "workflow/WorkFlow.h"

#include <QList>
#include <QObject>

#include <algorithm>
#include <utility>

// Remembers whether there are measurements that would be lost with the program. The wiring tells it.
class UnsavedWork : public QObject {
    Q_OBJECT

public:
    UnsavedWork() { connect(SavedFiles::instance(), &SavedFiles::copied, this, &UnsavedWork::onCopied); }

    bool exists() const {
        const auto isGone = [](RememberedFile file) { return !file.isStillThere(); };
        return _exists || (!_files.isEmpty() && std::ranges::all_of(_files, isGone));
    }

public slots:
    void onMeasured(bool success) { _exists |= success; }
    void onSaved(bool success) {
        if (success)
            onStored();
    }
    void onStored() {
        _exists = false;
        _files.clear();
    }
    // Said of each after onStored(). Files are deleted, and made anew without them.
    void onStoredIn(const QString& path) { _files += RememberedFile(path); }
    void onStoredOnlyIn(const QString& path) {
        onStored();
        onStoredIn(path);
    }
    void onWorkflowLoaded(bool success) {
        if (success)
            onStoredOnlyIn(WorkFlow::getInstance()->_file.path());
    }
    void onWorkflowSaved(bool success) {
        if (success)
            onStoredBesides(WorkFlow::getInstance()->_file.path());
    }
    // Profiles are made anew under their names, and not always with the readings.
    void onStoredBesides(const QString& path) {
        if (!_exists && _files.isEmpty()) // they are in a file of their own
            return;
        if (std::exchange(_exists, false))
            _files.clear();
        _files.prepend(RememberedFile(path));
    }
    void onCopied(const QString& file, const QString& copy) {
        if (_files.contains(RememberedFile(file)))
            onStoredIn(copy);
    }

private:
    bool _exists = false;
    QList<RememberedFile> _files; // the only files with them
};

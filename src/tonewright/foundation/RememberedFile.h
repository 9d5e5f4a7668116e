#pragma once

#include <QString>

// A file that something was taken from, and what it held then. Users rename files, make them anew and delete them, here
// and elsewhere: whoever keeps values of a file keeps this, and looks when they are shown and before they are used.
class RememberedFile {
public:
    enum class State {
        Same,
        Renamed, // in its folder
        Changed, // another one has its name
        Missing,
    };

    RememberedFile() = default;
    explicit RememberedFile(const QString& path) // as it is now
        : RememberedFile(path, {}) {}
    RememberedFile(QString path, const QString& sum); // as a document names it; to earlier ones it is what it was

    const QString& path() const { return _path; }
    const QString& sum() const { return _sum; }
    bool isEmpty() const { return _path.isEmpty(); }

    State look();        // a renamed one has its new path from then on
    bool isStillThere(); // the same file, under whatever name
    bool operator==(const RememberedFile&) const = default;

private:
    QString _path;
    QString _sum; // empty for one that wasn't there: whatever comes counts as the same
};

#include "foundation/RememberedFile.h"

#include "foundation/FileUtility.h"

#include <QDir>

#include <algorithm>
#include <utility>

RememberedFile::RememberedFile(QString path, const QString& sum)
    : _path(std::move(path))
    , _sum(sum.isEmpty() ? FileUtility::sumOf(_path) : sum) {}

RememberedFile::State RememberedFile::look() {
    const QFileInfo file(_path);
    const bool isThere = !_path.isEmpty() && file.isFile();
    if (_sum.isEmpty())
        return isThere ? State::Same : State::Missing;
    if (isThere) // a copy beside it, however like the former one, isn't what its name stands for
        return FileUtility::sumOf(_path) == _sum ? State::Same : State::Changed;
    if (_path.isEmpty())
        return State::Missing;
    // Renaming counts as a change of the file, though not of its content: copies beside it mostly are older.
    QFileInfoList others = file.dir().entryInfoList({"*." + file.suffix()}, QDir::Files);
    const auto changedLater = [](const QFileInfo& one, const QFileInfo& other) {
        return one.metadataChangeTime() > other.metadataChangeTime();
    };
    std::ranges::stable_sort(others, changedLater);
    qint64 readable = 500'000'000; // bytes: a page can't wait until a whole archive of pictures is read
    for (const QFileInfo& other : others) {
        if (other.size() > readable)
            continue;
        readable -= other.size();
        if (FileUtility::sumOf(other.filePath()) == _sum) {
            _path = other.filePath();
            return State::Renamed;
        }
    }
    return State::Missing;
}

bool RememberedFile::isStillThere() {
    const State state = look();
    return state == State::Same || state == State::Renamed;
}

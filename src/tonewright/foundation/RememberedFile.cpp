#include "foundation/RememberedFile.h"

#include "foundation/FileUtility.h"

#include <QDir>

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
    if (!_path.isEmpty())
        for (const QFileInfo& other : file.dir().entryInfoList({"*." + file.suffix()}, QDir::Files))
            if (FileUtility::sumOf(other.filePath()) == _sum) {
                _path = other.filePath();
                return State::Renamed;
            }
    return State::Missing;
}

bool RememberedFile::isStillThere() {
    const State state = look();
    return state == State::Same || state == State::Renamed;
}

/*
 * Appends each line to the log file of its topic. The files are named and prepared at the first
 * update(), under the lock that also guards the folder, so setLogDirectory() has to come before
 * that to decide where they go.
 */
#include <calvera/observers.h>

#include <QDateTime>
#include <QDir>
#include <QFile>

FileObserver::FileObserver()
    : _folder(QDir::currentPath()) {}

void FileObserver::setLogDirectory(const QString& folder) {
    const std::lock_guard lock(_mutex);
    _folder = folder.endsWith('/') ? folder.chopped(1) : folder;
}

QString FileObserver::logDirectory() const {
    const std::lock_guard lock(_mutex);
    return _folder;
}

// Opened and closed for every line, so that the files are whole however the program ends.
void FileObserver::update(int topic, const std::string& text) {
    const std::lock_guard lock(_mutex);
    if (_files.isEmpty())
        initializeFiles();
    if (topic < 0 || topic >= _files.size())
        return;
    if (QFile file(_files[topic]); file.open(QIODevice::Append))
        file.write(QByteArray::fromStdString(text + '\n'));
}

void FileObserver::initializeFiles() {
    if (_enhancedLogging)
        _folder += '/' + QDateTime::currentDateTime().toString("dd-MM-yy-hh-mm");
    QDir().mkpath(_folder);
    _folder += '/';
    // The order is that of eLog, whose values index this list: topic 1 is Connection.log.
    for (const char* name : {"Compression.log", "Connection.log", "RefraxData.log", "PreLUT.log", "PostLUT.log",
                             "Uniformity.log", "Default.log"}) {
        _files << _folder + name;
        // Opening for writing empties what an earlier run left. Enhanced logging has a folder
        // named by the minute instead, and keeps what it finds there.
        if (!_enhancedLogging)
            QFile(_files.last()).open(QIODevice::WriteOnly);
    }
}

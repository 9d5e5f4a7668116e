#include "foundation/FileUtility.h"

#include "foundation/Customization.h"

#include <QCryptographicHash>
#include <QDir>
#include <QDropEvent>
#include <QHash>
#include <QMimeData>
#include <QMutex>
#include <QRegularExpression>
#include <QSaveFile>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTemporaryFile>
#include <QUrl>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <ctime>
#include <optional>
#include <utility>

namespace {

// Another content leaves another one.
struct FileState {
    dev_t device;
    ino_t number;
    off_t size;
    timespec changed;

    bool operator==(const FileState& other) const {
        return device == other.device && number == other.number && size == other.size &&
               changed.tv_sec == other.changed.tv_sec && changed.tv_nsec == other.changed.tv_nsec;
    }
};

std::optional<FileState> stateOf(const QString& path) {
    struct stat state{};
    if (stat(QFile::encodeName(path).constData(), &state) != 0 || !S_ISREG(state.st_mode))
        return {};
    return FileState{state.st_dev, state.st_ino, state.st_size, state.st_ctim};
}

const QRegularExpression& illegalCharacters() {
    static const QRegularExpression expression(QStringLiteral(R"([<>:"/|?*\\])"));
    return expression;
}

// Systems clean their temporary folder while programs are open, and any user may then take a name that was in it.
class TemporaryFolder {
public:
    ~TemporaryFolder() { leave(); }

    QString path() {
        const QMutexLocker lock(&_mutex);
        if (!isThere()) {
            leave();
            _folder.emplace();
            lstat(name(), &_made);
        }
        utimensat(AT_FDCWD, name(), nullptr, 0); // only what is old is cleaned away, and a build takes a while
        return _folder->path() + '/';
    }

private:
    QByteArray name() const { return QFile::encodeName(_folder->path()); }
    bool isThere() const {
        struct stat now{};
        return _folder && lstat(name(), &now) == 0 && now.st_uid == _made.st_uid && now.st_mode == _made.st_mode;
    }
    void leave() {
        if (_folder)
            _folder->setAutoRemove(isThere()); // nothing of another user's
    }

    QMutex _mutex;
    std::optional<QTemporaryDir> _folder;
    struct stat _made{};
};

QString editionFolder() {
    const Customization* edition = Customization::instance();
    return edition->firmName() + '/' + edition->productName() + '/';
}

} // namespace

FileUtility* FileUtility::getInstance() {
    static FileUtility instance;
    return &instance;
}

QString FileUtility::getCommonAppDataPath() const {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    createDirIfDoesNotExist(folder);
    return folder + '/';
}

QString FileUtility::getCorvaneDataPath() const {
    return getCommonAppDataPath() + Customization::instance()->firmName() + '/';
}

QString FileUtility::getApplicationDataPath() const {
    return getCommonAppDataPath() + editionFolder();
}

// Desktops keep what outlives a program's run but is neither its data nor its settings in the state folder.
QString FileUtility::getLoggerPath() const {
    QString state = qEnvironmentVariable("XDG_STATE_HOME");
    if (!QDir::isAbsolutePath(state))
        state = QDir::homePath() + QStringLiteral("/.local/state");
    return state + '/' + editionFolder();
}

QString FileUtility::getUserPicturesPath() const {
    const QString pictures = QDir(QStandardPaths::writableLocation(QStandardPaths::PicturesLocation)).canonicalPath();
    return pictures.isEmpty() ? QDir::home().canonicalPath() : pictures;
}

QString FileUtility::getTemporaryPath() {
    static TemporaryFolder folder;
    return folder.path();
}

bool FileUtility::createDirIfDoesNotExist(const QString& folder) const {
    return QDir().mkpath(folder);
}

bool FileUtility::canWriteToFolder(const QString& folder) const {
    return QTemporaryFile(folder + QStringLiteral("/fhgufy.XXXXXX.txt")).open();
}

QByteArray FileUtility::contentOf(QFile& file) {
    constexpr qint64 tooLarge = qint64(1) << 31;
    return file.size() < tooLarge ? file.readAll() : QByteArray();
}

// Whoever looks for a renamed file asks for the sums of all in its folder, again and again: each is remembered with the
// state of its file. Two changes within a moment may leave the same state, so that nothing recent is remembered.
QString FileUtility::sumOf(const QString& path) {
    static QMutex mutex;
    static QHash<QString, std::pair<FileState, QString>> known;
    const std::optional<FileState> state = stateOf(path);
    if (!state)
        return {};
    {
        const QMutexLocker lock(&mutex);
        if (const auto found = known.constFind(path); found != known.constEnd() && found->first == *state)
            return found->second;
    }
    QFile file(path);
    QCryptographicHash hash(QCryptographicHash::Sha1);
    if (!file.open(QFile::ReadOnly) || !hash.addData(&file))
        return {};
    const QString sum = QString::fromLatin1(hash.result().toHex());
    constexpr int moment = 2; // seconds
    if (state->changed.tv_sec + moment < time(nullptr)) {
        const QMutexLocker lock(&mutex);
        known.insert(path, {*state, sum});
    }
    return sum;
}

bool FileUtility::isStored(QFileDevice& file) {
    return file.flush() && (fsync(file.handle()) == 0 || errno == EINVAL) && // not every file system can synchronise
           close(dup(file.handle())) == 0;
}

FileUtility::ReplaceResult FileUtility::replaceFile(const QString& path, const QByteArray& content) {
    if (const QFileInfo former(path); former.exists() && !former.isFile()) // a device or a pipe would be gone for good
        return NotOpened;
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        return NotOpened;
    if (file.write(content) != content.size() || !isStored(file)) { // commit() wouldn't notice
        file.cancelWriting();
        return NotWritten;
    }
    return file.commit() ? Replaced : NotWritten;
}

QString FileUtility::withSuffix(const QString& name, const QString& suffix) {
    const QString end = '.' + suffix;
    return name.endsWith(end, Qt::CaseInsensitive) ? name : name + end;
}

QString FileUtility::objectionTo(const QString& fileName) {
    // File systems take 255 bytes. The rest is for what is added while a file is written, or to the names of its pages.
    constexpr int longest = 235;
    if (fileName.contains('/'))
        return tr("A file name can't have a slash (/).");
    if (QFileInfo(fileName).completeBaseName().trimmed().isEmpty())
        return tr("A file name needs at least one letter or digit.");
    if (fileName.startsWith('.'))
        return tr("A file name can't begin with a dot: the file would be hidden.");
    if (QFile::encodeName(fileName).size() > longest)
        return tr("This file name is too long. It can have about 200 letters, or 100 with accents.");
    return {};
}

QString FileUtility::legalFileName(QString& name) const {
    static const QRegularExpression characters(QStringLiteral(R"([<>:"/|?*])"));
    return name.replace(characters, QStringLiteral("_"));
}

QString FileUtility::removeIllegalCharFromFileName(const QString& name) {
    return QString(name).remove(illegalCharacters());
}

QString FileUtility::takeFirstNameFromDroppedFileEvent(QDropEvent* event) const {
    const QList<QUrl> urls = event->mimeData()->urls();
    if (urls.isEmpty() || urls.first().isEmpty())
        return {};
    return urls.first().isLocalFile() ? urls.first().toLocalFile() : urls.first().toString();
}

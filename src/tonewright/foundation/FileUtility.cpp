#include "foundation/FileUtility.h"

#include "foundation/Customization.h"

#include <QCryptographicHash>
#include <QDir>
#include <QDropEvent>
#include <QMimeData>
#include <QRegularExpression>
#include <QSaveFile>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTemporaryFile>
#include <QUrl>

namespace {

const QRegularExpression& illegalCharacters() {
    static const QRegularExpression expression(QStringLiteral(R"([<>:"/|?*\\])"));
    return expression;
}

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
    static const QTemporaryDir folder;
    return folder.path() + '/';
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

QString FileUtility::sumOf(const QString& path) {
    QFile file(path);
    QCryptographicHash sum(QCryptographicHash::Sha1);
    return QFileInfo(path).isFile() && file.open(QFile::ReadOnly) && sum.addData(&file)
               ? QString::fromLatin1(sum.result().toHex())
               : QString();
}

FileUtility::ReplaceResult FileUtility::replaceFile(const QString& path, const QByteArray& content) {
    if (const QFileInfo former(path); former.exists() && !former.isFile()) // a device or a pipe would be gone for good
        return NotOpened;
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        return NotOpened;
    // commit() doesn't notice when the last buffer finds no room on the disk, but flush() does.
    if (file.write(content) != content.size() || !file.flush()) {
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

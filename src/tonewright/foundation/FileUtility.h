#pragma once

#include <QCoreApplication>
#include <QString>

class QDropEvent;
class QFile;
class QFileDevice;

// The folders that the application writes to, and names that files can have. Folders end in a separator.
class FileUtility {
    Q_DECLARE_TR_FUNCTIONS(FileUtility)

public:
    static FileUtility* getInstance();

    QString getCommonAppDataPath() const;
    QString getCorvaneDataPath() const;     // the firm's folder in it
    QString getApplicationDataPath() const; // the product's folder in that
    QString getLoggerPath() const;
    QString getUserPicturesPath() const; // without a separator at its end
    // This run's own folder for files that nobody needs afterwards. Other users can't see into it. Ask for it each
    // time: it may be another one by then, without the files of the former.
    static QString getTemporaryPath();

    bool createDirIfDoesNotExist(const QString& folder) const;
    bool canWriteToFolder(const QString& folder) const;

    // The rest of an open file. Nothing of one beyond 2 GB: no document of ours is as large, and memory ends.
    static QByteArray contentOf(QFile& file);
    // Tells a file's content from any other, whatever the file is called. Empty for none that can be read.
    static QString sumOf(const QString& path);

    // Whether all that was written to an open file has reached its disk. Many disks and servers tell only when they are
    // asked that they have no room for it, others when one of its descriptors is closed.
    static bool isStored(QFileDevice& file);
    // Puts a new file in the place of the old one, or leaves the old one alone when the new one can't be written in
    // full.
    enum ReplaceResult { Replaced, NotOpened, NotWritten };
    static ReplaceResult replaceFile(const QString& path, const QByteArray& content);

    // A name for a file of that kind. Whatever dots it has, it ends in the suffix.
    static QString withSuffix(const QString& name, const QString& suffix);
    // Why no file can have that name, or nobody would find it again; empty when there is nothing against it.
    static QString objectionTo(const QString& fileName);

    // Replaces the characters < > : " / | ? * in the caller's text by "_" and returns it.
    QString legalFileName(QString& name) const;
    // Without the same characters and without backslashes.
    static QString removeIllegalCharFromFileName(const QString& name);

    // The path of the first dropped file; null when the drop carries none.
    QString takeFirstNameFromDroppedFileEvent(QDropEvent* event) const;

private:
    FileUtility() = default;
};

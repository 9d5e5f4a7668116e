/*
 * Helpers shared by the engine tests: a reader for the application's log, a builder of small ICC
 * profiles, and a printer for QString. LogFile remembers how far it has read, so a test sees its
 * own lines and can ask again after each step. ProfileFolder writes into a temporary folder that
 * goes away with the object, so it has to outlive each use of the paths it returns.
 */
#pragma once

#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"

#include <QFile>
#include <QFileInfo>
#include <QMap>
#include <QStringList>
#include <QTemporaryDir>

#include <gmock/gmock.h>
#include <lcms2.h>

// Lies in the global namespace like QString, where GoogleTest finds it by argument-dependent
// lookup. Without it a failed comparison would not show readable text.
inline void PrintTo(const QString& text, std::ostream* out) {
    *out << '"' << text.toStdString() << '"';
}

// What the application logs while this lives, without time and source line: "INFO  text" and "ERROR  text".
class LogFile {
public:
    explicit LogFile(const char* name = "Logger.txt")
        : _path(FileUtility::getInstance()->getLoggerPath() + Customization::instance()->productName() + name) {
        Logger::getInstance(QFileInfo(_path).fileName()); // the program's first line empties what an earlier one left
        // Moves _read past the lines already there, so the first call in a test returns nothing
        // older.
        takeLines();
    }

    QStringList takeLines() {
        QFile file(_path);
        if (!file.open(QFile::ReadOnly))
            return {};
        file.seek(_read);
        QStringList lines = QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts);
        _read = file.pos();
        for (QString& line : lines) {
            // Both separators, "]  " and " : ", are three characters long and " -> " is four,
            // hence the offsets. "…]  ERROR  place : text" becomes "ERROR  text", and "…]  place
            // -> text" becomes "INFO  text".
            line = line.mid(line.indexOf("]  ") + 3);
            if (line.startsWith("ERROR  "))
                line = "ERROR  " + line.mid(line.indexOf(" : ") + 3);
            else if (const int arrow = line.indexOf(" -> "); arrow > 0)
                line = "INFO  " + line.mid(arrow + 4);
        }
        return lines;
    }

private:
    const QString _path;
    qint64 _read = 0;
};

// ICC profiles of any kind and origin, without tables.
class ProfileFolder {
public:
    struct Content {
        // The defaults describe a CMYK output profile made by the application, so a test names
        // just what differs. Empty metadata or an empty document leaves its tag out altogether.
        cmsProfileClassSignature profileClass = cmsSigOutputClass;
        cmsColorSpaceSignature space = cmsSigCmykData;
        QMap<QString, QString> metadata{{"CreatorApp", "Chromaforge"}};
        QByteArray document = "<cxf/>";
    };

    QString save(const QString& name, const Content& content) const {
        const QString path = _folder.filePath(name);
        cmsHPROFILE profile = cmsCreateProfilePlaceholder(nullptr);
        cmsSetProfileVersion(profile, 4.2);
        cmsSetDeviceClass(profile, content.profileClass);
        cmsSetColorSpace(profile, content.space);
        cmsSetPCS(profile, cmsSigLabData);
        cmsWriteTag(profile, cmsSigMediaWhitePointTag, cmsD50_XYZ());
        if (!content.metadata.isEmpty()) {
            cmsHANDLE entries = cmsDictAlloc(nullptr);
            for (auto entry = content.metadata.begin(); entry != content.metadata.end(); ++entry)
                cmsDictAddEntry(entries, entry.key().toStdWString().c_str(), entry.value().toStdWString().c_str(),
                                nullptr, nullptr);
            cmsWriteTag(profile, cmsSigMetaTag, entries);
            // cmsWriteTag() has stored a copy, so the dictionary is freed here.
            cmsDictFree(entries);
        }
        if (!content.document.isEmpty()) {
            // A raw tag is written as it stands, so its type header, "text" and four reserved zero
            // bytes, is made by hand. Without the length 8 the array would end at the first zero,
            // after four bytes.
            const QByteArray tag = QByteArray("text\0\0\0\0", 8) + content.document + '\0';
            cmsWriteRawTag(profile, cmsTagSignature(0x43784620), tag.constData(), cmsUInt32Number(tag.size()));
        }
        // EXPECT, since ASSERT can't return from a function with a result, and the profile still
        // has to be closed.
        EXPECT_TRUE(cmsSaveProfileToFile(profile, path.toUtf8()));
        cmsCloseProfile(profile);
        return path;
    }

    QString operator/(const QString& name) const { return _folder.filePath(name); }

private:
    const QTemporaryDir _folder;
};

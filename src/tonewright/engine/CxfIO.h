#pragma once

#include <refrax/types.h>

#include <QByteArray>
#include <QList>
#include <QString>

class LogStream;

// The release of our conventions that a document follows.
enum eCxfReleasedVersion : int {
    CxfRelease_None = 0,       // not ours, or of a version that we don't know
    CxfRelease_NoDocument = 1, // of a profile that holds none
    CxfRelease_1_0 = 2,        // other programs of the colour engine write it
    CxfRelease_1_1 = 3,        // ours
};

// One CxF3 document in the colour engine, and its way to and from files and texts. The base of all CxF3 document
// classes. Failures are logged and answered with false.
class CxfIO {
public:
    static constexpr QLatin1String _APP_REFRAX_CREATOR{"Corvane - Refrax"};
    static constexpr QLatin1String _APP_CHROMAFORGE_NAME{"Chromaforge"};
    static constexpr QLatin1String _APP_CURRENT_VERSION{"1.1.0"};

    explicit CxfIO(LogStream* log);
    virtual ~CxfIO();
    CxfIO(const CxfIO&) = delete;
    CxfIO& operator=(const CxfIO&) = delete;

    virtual bool read(const QString& path, QByteArray& bytes);
    virtual bool read(); // the file when there is a name, else the text
    virtual bool readFile(const QString& path);
    virtual bool readStream(const QString& text);
    // The old file stays when the new one can't be written in full.
    virtual bool write(const QString& path);
    virtual bool write();

    QString getCxfStream();

    static bool getVersionInfoFromCxf(const QString& text, QString& creator, QString& application, QString& version);
    static eCxfReleasedVersion getVersionInfoFromCxf(const QString& text);
    static eCxfReleasedVersion getCurrentVersionInfo(const QString& creator, const QString& application,
                                                     const QString& version);
    static bool openFile(const QString& path, QString& text, int length = 0); // so many bytes of it, or all

    bool getCustomAttributes(_YKNameValueMap* map);
    bool getDisplayProfileParameters(_YKProfileParams* params);
    // The colours belong to the document. With acceptMissing, a group that isn't there answers true and no colours.
    bool getColorObjects(const QString& group, YKColorSpace colorSpace, _YKColor**& colors, unsigned long& count,
                         bool acceptMissing);
    // Appends the groups that hold colours in any of the colour spaces.
    bool findColors(const QList<YKColorSpace>& colorSpaces, QList<QString>& groups);

private:
    bool readBytes(const QByteArray& text);
    QByteArray writtenBytes(); // as long as the document doesn't change
    bool groupHasAny(const QString& group, const QList<YKColorSpace>& colorSpaces) const;

protected:
    QString documentText() const { return QString::fromUtf8(_stream); }

    YKStreamHandle _handle = 0;
    LogStream* _log;
    QString _fileName;
    QByteArray _stream; // the document's text, as read last; a large one would take long to become a QString
};

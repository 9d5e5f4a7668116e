/*
 * Reads CxF3 documents into an engine stream and writes them out again. The constructor opens the
 * one stream that the object keeps to its end: a file or text is parsed into it, the colour and
 * attribute queries read from it, and writing serialises it. _stream keeps the bytes that were
 * taken in. Reported errors go to the log given at construction, and a handle of 0 marks a stream
 * that could not be opened.
 */
#include "engine/CxfIO.h"

#include "colour/EngineHandles.h"
#include "foundation/FileUtility.h"
#include "foundation/LogStream.h"
#include "foundation/Logger.h"

#include <refrax/colour.h>
#include <refrax/cxf3.h>
#include <refrax/display.h>
#include <refrax/text.h>

#include <QFile>

#include <algorithm>
#include <cstdlib>

namespace {

// An array of texts that the engine made; the texts are released with it.
QList<QString> takeTexts(_YKUniString** texts, int count) {
    QList<QString> result;
    // Each text is copied into a QString first; its temporary owner then releases it at the end of
    // the statement. The array itself is a separate allocation and goes afterwards.
    for (int i = 0; i < count; ++i)
        result += fromEngineText(EngineText(texts[i]).get());
    std::free(texts);
    return result;
}

} // namespace

CxfIO::CxfIO(LogStream* log)
    : _log(log) {
    RFStatus status = YK_OK;
    _handle = YKCxf3OpenStream(&status);
    // A constructor cannot answer with false, so the failure shows up later: reading and writing
    // test for 0 and log it.
    if (status != YK_OK)
        _handle = 0;
}

CxfIO::~CxfIO() {
    if (_handle)
        YKCxf3CloseStream(_handle);
}

// --- Documents from files and texts

bool CxfIO::read(const QString& path, QByteArray& bytes) {
    // Checked before the file is touched, since without a stream its contents could not be parsed
    // anyway.
    if (!_handle) {
        _log->error(sourceLocation(), QStringLiteral("CxF3 file must be opened first.\nfile: %1").arg(path));
        return false;
    }
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text)) {
        _log->error(sourceLocation(), QStringLiteral("CxF3 file open failed.\nfile: %1").arg(path));
        return false;
    }
    bytes = FileUtility::contentOf(file);
    return true;
}

bool CxfIO::read() {
    // A file name goes before bytes already held in _stream. With neither, the answer is false and
    // nothing is logged.
    if (!_fileName.isEmpty())
        return readFile(_fileName);
    return !_stream.isEmpty() && readBytes(_stream);
}

bool CxfIO::readFile(const QString& path) {
    if (!read(path, _stream))
        return false;
    // Cuts at the first zero byte, because the engine gets a pointer without a length and stops
    // there. Ten bytes made of "<CxF/>" and four zeros become six, so _stream matches what was
    // parsed.
    _stream.truncate(int(qstrlen(_stream.constData()))); // like the engine
    RFStatus status = YK_OK;
    if (YKCxf3ReadStream(_handle, _stream.constData(), &status))
        return true;
    _log->error(sourceLocation(), QStringLiteral("CxF3 parse failed.\nfile: %1\nerror: %2").arg(path).arg(status));
    return false;
}

bool CxfIO::readStream(const QString& text) {
    return readBytes(text.toUtf8());
}

bool CxfIO::readBytes(const QByteArray& text) {
    if (!_handle) {
        _log->error(sourceLocation(), QStringLiteral("CxF3 file must be opened first."));
        return false;
    }
    RFStatus status = YK_OK;
    if (!YKCxf3ReadStream(_handle, text.constData(), &status)) {
        _log->error(sourceLocation(), QStringLiteral("CxF3 parse failed. Error: %1").arg(status));
        return false;
    }
    // Kept only after a successful parse, so a bad text leaves the earlier bytes in place. read()
    // passes _stream itself, and assigning it to itself is harmless.
    _stream = text;
    return true;
}

bool CxfIO::openFile(const QString& path, QString& text, int length) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return false;
    // A length of 0 means the whole file. Other lengths count bytes, not characters, so the cut
    // may split a UTF-8 sequence and leave a replacement character at the end.
    text = QString::fromUtf8(length ? file.read(length) : file.readAll());
    return true;
}

// --- And back

QString CxfIO::getCxfStream() {
    return QString::fromUtf8(writtenBytes());
}

QByteArray CxfIO::writtenBytes() {
    char* text = nullptr; // the stream's own
    int length = 0;
    RFStatus status = YK_OK;
    // Wraps the engine's buffer without copying it. The bytes hold only while the stream keeps
    // that buffer, so use them at once or copy them, as getCxfStream() does by converting to a
    // QString.
    if (YKCxf3WriteStream(_handle, &text, &length, &status) && status == YK_OK)
        return QByteArray::fromRawData(text, length);
    _log->error(sourceLocation(), QStringLiteral("CxF3 write failed. error code: %1\n error message: %2")
                                      .arg(status)
                                      .arg(QString::fromUtf8(text)));
    return {};
}

bool CxfIO::write(const QString& path) {
    if (!_handle) {
        _log->error(sourceLocation(),
                    QStringLiteral("CxF3 file must be opened first.\nfile: %1\nerror: %2").arg(path).arg(0));
        return false;
    }
    const QByteArray text = writtenBytes();
    // writtenBytes() answers a failure with no bytes. Stopping here keeps an existing file from
    // being replaced by an empty one.
    if (text.isEmpty()) {
        _log->error(sourceLocation(), QStringLiteral("Could not get cxf stream"));
        return false;
    }
    switch (FileUtility::replaceFile(path, text)) {
    case FileUtility::Replaced:
        return true;
    case FileUtility::NotOpened:
        _log->error(sourceLocation(), QStringLiteral("CxF3 file open failed.\nfile: %1").arg(path));
        return false;
    // Whatever is neither Replaced nor NotOpened counts as a failed write.
    default:
        _log->error(sourceLocation(), QStringLiteral("CxF3 write failed.\nfile: %1").arg(path));
        return false;
    }
}

bool CxfIO::write() {
    return write(_fileName);
}

// --- What a document holds

bool CxfIO::getVersionInfoFromCxf(const QString& text, QString& creator, QString& application, QString& version) {
    _YKUniString* texts[3] = {};
    // The temporary UTF-8 bytes live until the call has returned, which is long enough for the
    // pointer. On failure the three output strings keep their old values.
    if (!YKCxf3GetFileVersionOnly(text.toUtf8().constData(), &texts[0], &texts[1], &texts[2]))
        return false;
    creator = fromEngineText(EngineText(texts[0]).get());
    application = fromEngineText(EngineText(texts[1]).get());
    version = fromEngineText(EngineText(texts[2]).get());
    return true;
}

bool CxfIO::getCustomAttributes(_YKNameValueMap* map) {
    RFStatus status = YK_OK;
    YKCxf3GetCustomAttributes(_handle, map, &status);
    if (status != YK_OK)
        _log->error(sourceLocation(), QStringLiteral("Error reading parameters.\n    Error: %1").arg(status));
    return status == YK_OK;
}

bool CxfIO::getDisplayProfileParameters(_YKProfileParams* params) {
    RFStatus status = YK_OK;
    YKCxf3GetDisplayProfileParams(_handle, params, &status);
    if (status != YK_OK) {
        _log->error(sourceLocation(), QStringLiteral("Error reading parameters.\n    Error: %1").arg(status));
        return false;
    }
    // The custom attributes are fetched separately and then put into params. The steps build on
    // each other, so a failure in a later one can leave params already partly filled.
    const EngineMap attributes(YKNameValueMapCreate());
    YKCxf3GetCustomAttributes(_handle, attributes.get(), &status);
    if (status != YK_OK) {
        _log->error(sourceLocation(), QStringLiteral("Error reading custom attributes.\n    Error: %1").arg(status));
        return false;
    }
    YKProfileDisplayParamsSetCustomAttributes(params, attributes.get(), &status);
    return status == YK_OK;
}

bool CxfIO::getColorObjects(const QString& group, YKColorSpace colorSpace, _YKColor**& colors, unsigned long& count,
                            bool acceptMissing) {
    colors = nullptr;
    count = 0;
    RFStatus status = YK_OK;
    YKCxf3GetColors(_handle, engineText(group).get(), &colors, &count, &status);
    // Missing colours are no error when acceptMissing is set: the answer is true with a count of
    // 0, so callers must go by the count before they touch colors.
    if (status != YK_OK || !colors || count == 0) {
        count = 0;
        if (!acceptMissing)
            _log->error(
                sourceLocation(),
                QStringLiteral("Error reading colors.\n    ObjectType: %1\n         Error: %2").arg(group).arg(status));
        return acceptMissing;
    }
    // acceptMissing does not reach this far: colours that are there but whose first one is in
    // another space are refused either way.
    if (YKColorGetColorSpace(colors[0], &status) == colorSpace && status == YK_OK)
        return true;
    _log->error(sourceLocation(),
                QStringLiteral("Error getting color space '%1'.\n    ObjectType: %2\n         Error: %3")
                    .arg(colorSpace)
                    .arg(group)
                    .arg(status));
    return false;
}

bool CxfIO::findColors(const QList<YKColorSpace>& colorSpaces, QList<QString>& groups) {
    _YKUniString** names = nullptr;
    int count = 0;
    RFStatus status = YK_OK;
    if (!YKCxf3GetRefraxColorGroupNames(_handle, &names, &count, &status)) {
        _log->error(sourceLocation(), QStringLiteral("CxF3 error getting object types. Error: %1").arg(status));
        return false;
    }
    // The names are taken over before any group is examined, so the engine's array is released
    // whatever the groups hold.
    for (const QString& group : takeTexts(names, count)) {
        if (groupHasAny(group, colorSpaces))
            groups += group;
    }
    if (groups.isEmpty())
        _log->error(sourceLocation(), QStringLiteral("CxF3: No colors found.\n"));
    return !groups.isEmpty();
}

bool CxfIO::groupHasAny(const QString& group, const QList<YKColorSpace>& colorSpaces) const {
    int* spaces = nullptr; // the engine's own
    int count = 0;
    // The array is looked at only if the call succeeded; the order of the two conditions matters.
    return YKCxf3GetColorSpacesForGroupID(_handle, engineText(group).get(), &spaces, &count) &&
           std::any_of(spaces, spaces + count, [&](int space) { return colorSpaces.contains(space); });
}

// --- Releases

eCxfReleasedVersion CxfIO::getCurrentVersionInfo(const QString& creator, const QString& application,
                                                 const QString& version) {
    if (creator != _APP_REFRAX_CREATOR)
        return CxfRelease_None;
    // Here the version plays no part: the right creator with any other application name is release
    // 1.0. With the matching application name, only the current version gives 1.1, and a different
    // one gives CxfRelease_None.
    if (application != _APP_CHROMAFORGE_NAME)
        return CxfRelease_1_0;
    return version == _APP_CURRENT_VERSION ? CxfRelease_1_1 : CxfRelease_None;
}

eCxfReleasedVersion CxfIO::getVersionInfoFromCxf(const QString& text) {
    QString creator, application, version;
    // A text whose version data cannot be read gets the same answer as one of an unknown release.
    return getVersionInfoFromCxf(text, creator, application, version)
               ? getCurrentVersionInfo(creator, application, version)
               : CxfRelease_None;
}

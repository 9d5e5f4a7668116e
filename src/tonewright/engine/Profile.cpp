/*
 * Opens an ICC profile through the engine and reads its metadata and its embedded CxF3 document
 * when they are first asked for. open() sets the path and the engine reference; the metadata needs
 * the reference, the document only the path. A flag for each of the two keeps a successful reading
 * from being repeated, while a failed one may be tried again. DisplayProfile adds the display
 * parameters, which createProfileParamsRef() must make before the ambient light can be asked for.
 */
#include "engine/Profile.h"

#include "colour/ColorToolsLogger.h"
#include "engine/CxfIO.h"
#include "engine/EngineMaps.h"
#include "foundation/LogStream.h"
#include "foundation/Logger.h"

#include <refrax/display.h>
#include <refrax/profile.h>

#include <utility>

namespace {

// A document always wants a log, also while the colour tools have none.
LogStream* profileLog() {
    YKCT::ColorToolsLogger::getInstance();
    LogStream* const log = YKCT::ColorToolsLogger::getStream(0);
    // Static, because a Profile and its CxfIO keep the bare pointer.
    static LogStream nobodyListens(QStringLiteral("Profile"));
    return log ? log : &nobodyListens;
}

} // namespace

Profile::Profile()
    : _log(profileLog())
    , _cxf(std::make_unique<CxfIO>(_log)) {}

// Defaulted here and not in the header, where CxfIO is incomplete and unique_ptr could not delete
// it.
Profile::~Profile() = default;

// The answer is false in every case, so that a caller can log and return in one statement.
bool Profile::fail(const QString& text, std::source_location where) const {
    _log->error(sourceLocation(where), text);
    return false;
}

bool Profile::open(const QString& path) {
    // Kept even if opening fails, since later messages name it.
    _path = path;
    releaseProfileReference();
    // Entries that appendToDictTag() put in while the flag was still down survive this.
    if (std::exchange(_metadataRead, false))
        _metadata.clear(); // of the former file
    RFStatus status = YK_OK;
    _profile.reset(YKProfileFromPathCreate(engineText(path).get(), &status));
    return _profile && status == YK_OK;
}

void Profile::releaseProfileReference() {
    _profile.reset();
    _params.reset();
    // A fresh object, so that the next document isn't parsed into the one of the former file.
    _cxf = std::make_unique<CxfIO>(_log);
    _cxfRead = false;
}

bool Profile::getColorSpace(YKColorSpace& space) {
    if (!_profile)
        return fail(QStringLiteral("Profile needs to be open before reading colorspace %1.").arg(_path));
    RFStatus status = YK_OK;
    const YKColorSpace found = YKProfileGetColorSpace(_profile.get(), &status);
    if (status != YK_OK)
        return fail(QStringLiteral("YKProfileGetColorSpace() failed. Error = %1.").arg(status));
    space = found;
    return true;
}

// --- Metadata

bool Profile::contains(const QString& key, const QString& value) {
    getAttachedMetadata();
    const auto entry = _metadata.constFind(key);
    return entry != _metadata.constEnd() && entry->compare(value, Qt::CaseInsensitive) == 0;
}

void Profile::appendToDictTag(const QMap<QString, QString>& entries) {
    for (auto entry = entries.begin(); entry != entries.end(); ++entry)
        _metadata.insert(entry.key(), entry.value());
}

void Profile::getAttachedMetadata() {
    if (_metadataRead)
        return;
    if (!_profile) {
        fail(QStringLiteral("Profile reference is NULL. Profile needs to be open'd first. Profilename: %1").arg(_path));
        return;
    }
    // Read into a map of its own first, so that the flag tells whether the profile itself gave
    // anything. If it gave nothing, the next call reads again. For a key that is in both maps, the
    // profile's value replaces the one in memory.
    QMap<QString, QString> entries;
    if (_YKNameValueMap* const map = YKProfileGetMetaDataMap(_profile.get())) // the profile's own
        EngineMaps::read(map, entries, [](const QString&) { return true; });
    appendToDictTag(entries);
    _metadataRead = !entries.isEmpty();
}

// --- The embedded document

bool Profile::readCxfStream() {
    if (_cxfRead)
        return true;
    if (_path.isEmpty())
        return fail(QStringLiteral("Profile reference is NULL: %1").arg(_path));
    RFStatus status = YK_OK;
    // Goes by the path and not by _profile, so it also works after releaseProfileReference().
    const EngineText document(YKProfileGetCxfDataBuffer(engineText(_path).get(), &status));
    if (!document || status != YK_OK)
        return fail(QStringLiteral("Failed to read Cxf from profile : %1").arg(_path));
    if (!_cxf->readStream(fromEngineText(document.get())))
        return fail(QStringLiteral("Could not parse cxf stream from profile : %1").arg(_path));
    return _cxfRead = true;
}

// --- Displays

bool DisplayProfile::getAmbient(double& lux) {
    lux = -1.0;
    if (!_params)
        return fail(QStringLiteral("updateProfileWithAmbient Displayobject or profile params is NULL!!!!"));
    RFStatus status = YK_OK;
    lux = YKProfileDisplayParamsGetAmbient(_params.get(), &status);
    // A negative value counts as a failure even under a good status.
    return (lux >= 0.0 && status == YK_OK) || fail(QStringLiteral("Could not get ambient Lux from current profile"));
}

bool DisplayProfile::hasAmbientLightSmartControl() {
    double lux = 0.0;
    if (!getAmbient(lux))
        return false;
    RFStatus status = YK_OK;
    const bool adapts = YKProfileDisplayParamsGetUseCIECAM02(_params.get(), &status);
    return status == YK_OK ? adapts : fail(QStringLiteral("Could not get CIECAM02 from current profile"));
}

// The argument only lends its storage to the engine call; its value isn't looked at afterwards.
// Without a readable document the answer is still true. It is false only when a document was read
// but its parameters could not be taken over.
bool DisplayProfile::createProfileParamsRef(RFStatus status) {
    _params.reset(YKProfileDisplayParamsCreate(&status));
    return !readCxfStream() || _cxf->getDisplayProfileParameters(_params.get());
}

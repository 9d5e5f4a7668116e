/*
 * Covers the wrapper's shared instance, the cached copy of a display's profile, the metadata
 * written into profiles and the release of colours. The public attach functions differ only in
 * their entries: each hands a list to attach(), which writes them in order through
 * addNameValueMapValue() and leaves the first failure in the status.
 */
#include "engine/RefraxSDKWrapper.h"

#include "colour/ProfilesDirectory.h"
#include "engine/DeviceMatrixSelector.h"
#include "engine/RefraxQString.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "records/SharedConstants.h"

#include <refrax/colour.h>
#include <refrax/text.h>

#include <QFile>

RefraxSDKWrapper* RefraxSDKWrapper::_instance = nullptr;

RefraxSDKWrapper* RefraxSDKWrapper::getInstance() {
    if (!_instance)
        _instance = new RefraxSDKWrapper;
    return _instance;
}

RefraxSDKWrapper::RefraxSDKWrapper()
    : _matrixSelector(Customization::instance()->getDeviceMatrixSelector()) {}

RefraxSDKWrapper::~RefraxSDKWrapper() {
    deleteBeforeProfile();
    // The constructor is public, so another object than the shared one may end here; that must not
    // clear the pointer.
    if (_instance == this)
        _instance = nullptr;
}

QString RefraxSDKWrapper::getProfileExtension() {
    return QStringLiteral(".icc");
}

// --- The profile that a display had before

QString RefraxSDKWrapper::beforeProfilePath() {
    // One fixed name for all displays, so there is at most one cached profile at a time.
    return FileUtility::getTemporaryPath() + "beforeProfile" + getProfileExtension();
}

void RefraxSDKWrapper::cacheBeforeProfile(int displayIndex) {
    // QFile::copy() doesn't overwrite, so the former copy has to go first. It is also gone when
    // the display has no profile now.
    deleteBeforeProfile();
    const QString path = ProfilesDirectory::getInstance()->getCurrentProfilePath(displayIndex);
    if (path.isEmpty() || !QFile::copy(path, beforeProfilePath()))
        Logger::display().message(QStringLiteral("No before profile to cache."));
}

void RefraxSDKWrapper::deleteBeforeProfile() {
    QFile::remove(beforeProfilePath());
}

// --- Metadata of profiles

void RefraxSDKWrapper::addNameValueMapValue(_YKNameValueMap* map, const char* key, RefraxQString& value,
                                            RFStatus* status) {
    const EngineText name(YKUniStringCreateFromMBCS(key));
    // The value converts itself to an engine text that it goes on owning, hence the reference that
    // isn't const. The name's text is released on return.
    YKNameValueMapAddValue(map, name.get(), value, status);
}

namespace {

struct Entry {
    const char* key;
    QString value;
};

// One after the other, as long as there is no failure.
void attach(_YKNameValueMap* map, std::initializer_list<Entry> entries, RFStatus& status) {
    // Overwrites whatever status the caller passed in. A null map fails here, and the loop then
    // returns before it touches the map.
    status = map ? YK_OK : YK_FAILURE;
    for (const Entry& entry : entries) {
        if (status != YK_OK)
            return;
        RefraxQString value(entry.value);
        RefraxSDKWrapper::addNameValueMapValue(map, entry.key, value, &status);
    }
}

} // namespace

void RefraxSDKWrapper::attachChromaforgeMetadata(_YKNameValueMap* map, RFStatus& status) {
    attach(map, {{CREATOR_NAME_STRING.data(), CREATOR_NAME_VALUE}}, status);
}

// If the creator's name can't be written, the type is left out as well.
void RefraxSDKWrapper::attachOBCPrinterMetadata(_YKNameValueMap* map, RFStatus& status) {
    attach(map,
           {{CREATOR_NAME_STRING.data(), CREATOR_NAME_VALUE}, {CREATOR_TYPE_STRING.data(), OBC_CREATOR_TYPE_STRING}},
           status);
}

void RefraxSDKWrapper::attachDeviceLinkMetadata(_YKNameValueMap* map, const QString& sourceName,
                                                const QString& destinationName, RFStatus& status) {
    attach(map, {{"DeviceLinkSourceProfileName", sourceName}, {"DeviceLinkDestinationProfileName", destinationName}},
           status);
}

// --- Colour arrays

void RefraxSDKWrapper::releaseColorChart(_YKColor** colors, int count) {
    // For arrays held as a bare pointer. One held by an EngineColorArray is released by its
    // destructor and must not be passed here too.
    YKReleaseChart(colors, count);
}

// Releases the colours but leaves their pointers in the list, which must not be used afterwards.
void RefraxSDKWrapper::releaseColorRefList(const QList<_YKColor*>& colors) {
    for (_YKColor* const color : colors)
        YKColorRelease(color);
}

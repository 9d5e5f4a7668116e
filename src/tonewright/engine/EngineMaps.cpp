/*
 * Moves entries between the engine's name/value maps and Qt texts. Reading first takes ownership
 * of the list of names, then fetches the values one at a time, so a value that fails costs only
 * its own entry unless the callback ends the loop. The returned status covers the listing alone;
 * failed values reach the caller only through the callback.
 */
#include "engine/EngineMaps.h"

#include "colour/EngineHandles.h"

#include <refrax/text.h>

#include <cstdlib>
#include <vector>

namespace {

// The names are separate texts in one block.
std::vector<EngineText> takeNames(_YKNameValueMap* map, RFStatus& status) {
    int count = 0;
    _YKUniString** const names = YKNameValueMapGetNames(map, &count, &status);
    if (!names)
        return {};
    // Each text gets an owner of its own here, which leaves only the block of pointers for free().
    std::vector<EngineText> owned(names, names + count);
    std::free(names);
    return owned;
}

} // namespace

bool EngineMaps::add(_YKNameValueMap* map, const QString& key, const QString& value) {
    RFStatus status = YK_OK;
    YKNameValueMapAddValue(map, engineText(key).get(), engineText(value).get(), &status);
    return status == YK_OK;
}

RFStatus EngineMaps::read(_YKNameValueMap* map, QMap<QString, QString>& entries, const OnUnreadable& goOn) {
    RFStatus listed = YK_OK;
    for (const EngineText& name : takeNames(map, listed)) {
        const QString key = fromEngineText(name.get());
        RFStatus status = YK_OK;
        const EngineText value(YKNameValueMapGetValue(map, name.get(), &status));
        // A null value under a good status counts as unreadable too.
        if (status == YK_OK && value)
            entries.insert(key, fromEngineText(value.get()));
        else if (!goOn(key))
            break;
    }
    return listed;
}

QString EngineMaps::namesNotRead() {
    return QStringLiteral("Error converting YKnameValueMap to QMap.");
}

QString EngineMaps::entryNotRead(const QString& key) {
    return QStringLiteral("Error converting YKnameValueMap entry to QMap entry. key: %1").arg(key);
}

QString EngineMaps::entryNotWritten(const QString& key) {
    return QStringLiteral("Error converting QMap entry to YKnameValueMap entry. key: %1").arg(key);
}

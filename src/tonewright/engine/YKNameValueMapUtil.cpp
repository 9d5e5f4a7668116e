/*
 * Wraps EngineMaps for callers that want the text of a failure instead of a log entry. Both
 * conversions return false at the first failure and set error only then, so its content means
 * nothing after a success.
 */
#include "engine/YKNameValueMapUtil.h"

#include "engine/EngineMaps.h"

bool YKNameValueMapUtil::addQStringValueToCustomAttributes(_YKNameValueMap* map, const QString& key,
                                                           const QString& value) {
    return EngineMaps::add(map, key, value);
}

bool YKNameValueMapUtil::convertYKNameValueMapToQMap(_YKNameValueMap* map, QMap<QString, QString>& entries,
                                                     QString& error) {
    bool complete = true;
    const RFStatus listed = EngineMaps::read(map, entries, [&](const QString& key) {
        error = EngineMaps::entryNotRead(key);
        // The assignment is also the callback's answer, which stops the reading. complete carries
        // the failure past a status of YK_OK, which only tells that the names were listed.
        return complete = false;
    });
    if (listed == YK_OK)
        return complete;
    error = EngineMaps::namesNotRead();
    return false;
}

bool YKNameValueMapUtil::convertQMapToYKNameValueMap(_YKNameValueMap* map, const QMap<QString, QString>& entries,
                                                     QString& error) {
    for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
        if (EngineMaps::add(map, entry.key(), entry.value()))
            continue;
        error = EngineMaps::entryNotWritten(entry.key());
        return false;
    }
    return true;
}

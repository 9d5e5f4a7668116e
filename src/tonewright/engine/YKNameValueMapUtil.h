#pragma once

#include <refrax/types.h>

#include <QMap>
#include <QString>

// Name/value maps of the colour engine for callers that report failures themselves: a conversion stops at the first
// one, says what it was, and leaves what it had converted.
struct YKNameValueMapUtil {
    static bool addQStringValueToCustomAttributes(_YKNameValueMap* map, const QString& key, const QString& value);
    static bool convertYKNameValueMapToQMap(_YKNameValueMap* map, QMap<QString, QString>& entries, QString& error);
    static bool convertQMapToYKNameValueMap(_YKNameValueMap* map, const QMap<QString, QString>& entries,
                                            QString& error);
};

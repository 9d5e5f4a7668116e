#pragma once

#include <refrax/types.h>

#include <QMap>
#include <QString>

#include <functional>

// The colour engine's name/value maps, entry by entry. What happens when one fails is the caller's business.
namespace EngineMaps {

bool add(_YKNameValueMap* map, const QString& key, const QString& value);

// Puts the map's entries into the given ones. For a value that can't be read it asks whether to go on. Answers the
// status of listing the names.
using OnUnreadable = std::function<bool(const QString& key)>;
RFStatus read(_YKNameValueMap* map, QMap<QString, QString>& entries, const OnUnreadable& goOn);

// What callers say about failures.
QString namesNotRead();
QString entryNotRead(const QString& key);
QString entryNotWritten(const QString& key);

} // namespace EngineMaps

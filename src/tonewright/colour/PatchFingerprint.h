#pragma once

#include "colour/Patch.h"

#include <QByteArray>

namespace YKCT {

// Of a chart's device values and readings. What was computed from these keeps it, and counts only while it fits.
QByteArray fingerprintOf(const QList<Patch>& patches);

} // namespace YKCT

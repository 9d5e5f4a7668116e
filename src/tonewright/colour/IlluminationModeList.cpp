/*
 * Turns a list of illumination modes into names and joins them with a slash, so M0 and M2 in the
 * short format give "M0/M2".
 */
#include "colour/IlluminationModeList.h"

#include "colour/IlluminationModes.h"

#include <QObject>

namespace YKCT {

QStringList IlluminationModeList::toStringList(eIllumStringFormat format) const {
    QStringList names;
    // A mode that has no name in this format keeps its place as "<error>".
    for (const eIlluminationMode mode : *this)
        names += IlluminationModes::getIlluminationString(mode, format, QObject::tr("<error>"));
    return names;
}

QString IlluminationModeList::toString(eIllumStringFormat format) const {
    return toStringList(format).join(IMODE_SEPARATOR);
}

} // namespace YKCT

#pragma once

#include "vocabulary/ColorTypes.h"

#include <QList>
#include <QStringList>

// How the name of an illumination mode is written.
enum eIllumStringFormat : int {
    IllumStringFormat_Long = 1,   // M0 (UV Included)
    IllumStringFormat_Short = 2,  // M0
    IllumStringFormat_Stored = 3, // UV included [M0]
};

namespace YKCT {

class IlluminationModeList : public QList<eIlluminationMode> {
public:
    static constexpr QLatin1String IMODE_SEPARATOR{"/"};

    using QList::QList;
    IlluminationModeList() = default;
    IlluminationModeList(const QList<eIlluminationMode>& modes)
        : QList(modes) {}

    QStringList toStringList(eIllumStringFormat format) const;
    QString toString(eIllumStringFormat format) const;
};

} // namespace YKCT

#pragma once

#include "colour/IlluminationModeList.h"

#include <QMap>

// The names of the illumination modes, on pages and in files, and their codes in the colour engine.
struct IlluminationModes {
    // Program's mode to the engine's; M0, M1 and M2 only.
    static const QMap<eIlluminationMode, int>& getIlluminationModeMap();
    static const QMap<eIlluminationMode, QString>& getIlluminationStringMap(eIllumStringFormat format);
    static eIlluminationMode getIlluminationValue(const QString& text, eIllumStringFormat format);
    static QString getIlluminationString(eIlluminationMode mode, eIllumStringFormat format,
                                         const QString& defaultText = {});
    // The modes that a measurement can have.
    static const YKCT::IlluminationModeList& getIlluminationModeList();
};

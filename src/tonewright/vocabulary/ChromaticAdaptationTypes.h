#pragma once

#include "vocabulary/ColorTypes.h"

#include <QMap>
#include <QString>

// The chromatic adaptations, their names, and their codes in the colour engine; -1 for what the other side doesn't
// know.
struct ChromaticAdaptationTypes {
    static const QMap<ChromaticAdaptationType, QString>& getChromaticAdaptationTypeString();
    static int convertToYKType(ChromaticAdaptationType type);
    static ChromaticAdaptationType convertFromYKType(int engineType);
};

#pragma once

#include "colour/SpectralColorValue.h"

#include <QList>
#include <QMap>

enum GlossLevel : int {
    GlossLevel_Unknown = -1,
    GlossLevel_HighGloss = 0,
    GlossLevel_Matte = 1,
};

// The gloss of papers, and greys that were measured on each kind without ultraviolet light. What brighteners add to a
// paper is judged against them.
struct GlossLevels {
    static const QMap<GlossLevel, QString>& GlossLevelNames();
    // From the lightest to the darkest; none for an unknown gloss.
    static const QList<YKCT::SpectralColorValue>& greys(GlossLevel level);
};

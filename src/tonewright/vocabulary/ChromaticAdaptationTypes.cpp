/*
 * Translates chromatic adaptations into names for the user and into the colour engine's codes and
 * back. Both conversions share one array indexed by the adaptation's number, so its order must
 * follow the enum.
 */
#include "vocabulary/ChromaticAdaptationTypes.h"

#include <refrax/science.h>

#include <QObject>

#include <algorithm>
#include <iterator>

namespace {

// By adaptation.
constexpr YKChromaticAdaptation engineTypes[] = {YK_ADAPT_BRADFORD, YK_ADAPT_CIECAT02, YK_ADAPT_SHARP,
                                                 YK_ADAPT_CMCCAT2000};

} // namespace

const QMap<ChromaticAdaptationType, QString>& ChromaticAdaptationTypes::getChromaticAdaptationTypeString() {
    // Built on the first call; a translator installed later no longer changes these names.
    static const QMap<ChromaticAdaptationType, QString> names{
        {ChromaticAdaptationType_Bradford, QObject::tr("Bradford (default)")},
        {ChromaticAdaptationType_CIECAT02, QObject::tr("CIECAT02")},
        {ChromaticAdaptationType_Sharp, QObject::tr("Sharp")},
        {ChromaticAdaptationType_CMCCAT2000, "CMCCAT2000"},
    };
    return names;
}

int ChromaticAdaptationTypes::convertToYKType(ChromaticAdaptationType type) {
    return type >= 0 && type < int(std::size(engineTypes)) ? engineTypes[type] : -1;
}

// The position found is the adaptation: YK_ADAPT_SHARP stands at index 2, which is
// ChromaticAdaptationType_Sharp. The -1 for an unknown code is no enumerator, so callers must test
// for it.
ChromaticAdaptationType ChromaticAdaptationTypes::convertFromYKType(int engineType) {
    const auto found = std::find(std::begin(engineTypes), std::end(engineTypes), engineType);
    return ChromaticAdaptationType(found == std::end(engineTypes) ? -1 : found - std::begin(engineTypes));
}

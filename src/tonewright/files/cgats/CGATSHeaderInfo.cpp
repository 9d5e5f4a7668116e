/*
 * Reads the header lines that belong to particular instruments into the header record. For Gantrel
 * it notes only whether the keyword is there. The Feedra line is split into name=value tokens,
 * AttributePair takes each apart, and tables of member pointers tell which field a name fills, so
 * that a further attribute of these kinds needs just a row.
 */
#include "files/cgats/CGATSHeaderInfo.h"

#include "foundation/Logger.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

namespace {

template<class Record, class Value>
struct Attribute {
    const char* name;
    // A pointer to a member, so one table serves any object of the record type.
    Value Record::* field;
};

using Layout = FeedraTestChartInfo;

constexpr Attribute<Layout, int> counts[] = {
    {"NumberOfRows", &Layout::numberOfRows},
    {"NumberOfColumns", &Layout::numberOfColumns},
};

constexpr Attribute<Layout, float> lengths[] = {
    {"ChartSizeX", &Layout::chartWidth},
    {"BarSizeX", &Layout::largeBarWidth},
    {"BarSizeY", &Layout::largeBarHeight},
    {"DistancePaperEdgeToBar", &Layout::distanceToLargeBar},
    {"DistBarToFirstLine", &Layout::distanceToFirstLine},
    {"MarkersDistance", &Layout::markerDistance},
    {"PatchSizeX", &Layout::patchWidth},
    {"PatchSizeY", &Layout::patchHeight},
    {"MarkerPatchDistance", &Layout::distanceToFirstField},
};

constexpr Attribute<CGATSHeaderInfo, QString> texts[] = {
    {"ColorSpace", &CGATSHeaderInfo::feedraColorSpace},
    {"DensityStandard", &CGATSHeaderInfo::feedraDensityStandard},
    {"Illumination", &CGATSHeaderInfo::feedraIllumination},
    {"Observer", &CGATSHeaderInfo::feedraObserver},
    {"Type", &CGATSHeaderInfo::feedraType},
};

template<class Record, class Value, std::size_t size>
void store(const Attribute<Record, Value> (&attributes)[size], const QString& name, Record& record,
           const Value& value) {
    // A name must match as a whole, in either case. An unknown name stores nothing, which lets the
    // caller offer each pair to all three tables.
    for (const auto& attribute : attributes) {
        if (name.compare(QLatin1String(attribute.name), Qt::CaseInsensitive) == 0)
            record.*attribute.field = value;
    }
}

QStringList::const_iterator findLine(const QStringList& lines, const char* keyword) {
    return std::find_if(lines.begin(), lines.end(),
                        [=](const QString& line) { return line.startsWith(QLatin1String(keyword)); });
}

} // namespace

// The ratio itself is not read; the line only sets the flag.
bool CGATSHeaderInfo::read_GantrelInfo(const QStringList& lines) {
    hasGapToPatchRatio = findLine(lines, "GAPTOPATCHRATIO") != lines.end();
    return hasGapToPatchRatio;
}

bool CGATSHeaderInfo::read_FeedraInfo(const QStringList& lines) {
    // Blanks, quotes and plus signs all separate tokens, so none of them can be part of a value.
    static const QRegularExpression whiteOrQuote(QStringLiteral("[\\s+\"]"));
    const auto line = findLine(lines, "Feedra_INFO");
    hasFeedraInfo = line != lines.end();
    if (!hasFeedraInfo)
        return false;
    // The first token is the keyword itself and has no equals sign, so parse would refuse it.
    for (const QString& token : line->split(whiteOrQuote, Qt::SkipEmptyParts).mid(1)) {
        AttributePair pair;
        // A malformed token is logged and passed over; the others are still read and the result
        // stays true.
        if (!pair.parse(token))
            continue;
        // Text that is no number gives 0, and infinities and NaN are turned into 0 below, so no
        // such length gets into the layout. PatchSizeX=8.5 also yields the integer 0, but no count
        // has that name, and only patchWidth is set, to 8.5.
        const float length = pair.attributeValue.toFloat();
        store(counts, pair.attributeName, feedraLayout, pair.attributeValue.toInt());
        store(lengths, pair.attributeName, feedraLayout, std::isfinite(length) ? length : 0.0f);
        store(texts, pair.attributeName, *this, pair.attributeValue);
    }
    return true;
}

bool AttributePair::parse(const QString& token) {
    const QStringList parts = token.split('=');
    // Exactly one equals sign is needed: "Type" and "Type=a=b" are refused and leave both members
    // unchanged, while "Type=" passes with an empty value.
    if (parts.size() != 2) {
        Logger::general().fail(QStringLiteral("Error parsing attribute '%1'.").arg(token));
        return false;
    }
    attributeName = parts[0];
    attributeValue = parts[1];
    return true;
}

/*
 * Carries a patch's position between PatchLocation and the name/value map attached to an engine
 * colour. Reading and writing share one set of key texts, so both sides agree on the names.
 * Numbers travel as decimal text, with -1 for unset.
 */
#include "colour/PatchLocation.h"

#include "colour/ColorToolsLogger.h"
#include "colour/EngineHandles.h"

#include <refrax/colour.h>
#include <refrax/text.h>

namespace YKCT {
namespace {

// The engine's texts for the map and its keys, made once: every conversion of a patch's colour needs them.
struct LocationTexts {
    EngineText locationName = engineText(QStringLiteral("Location"));
    EngineText rowName = engineText(QStringLiteral("Row"));
    EngineText colName = engineText(QStringLiteral("Column"));
    EngineText pageName = engineText(QStringLiteral("Page"));
    EngineText sampleIDName = engineText(QStringLiteral("SampleID"));
    EngineText sampleNameName = engineText(QStringLiteral("SampleName"));
};

const LocationTexts& texts() {
    // A local static is built on first use and lives on, so references to its texts stay valid.
    static const LocationTexts texts;
    return texts;
}

QString valueOf(_YKNameValueMap* map, const EngineText& key) {
    const EngineText value(YKNameValueMapGetValue(map, key.get()));
    return fromEngineText(value.get());
}

int numberOf(_YKNameValueMap* map, const EngineText& key) {
    const QString text = valueOf(map, key);
    // An empty text means unset. Text that is no number gives 0, as toInt() does on failure: "12"
    // gives 12, "" gives -1, "A" gives 0.
    return text.isEmpty() ? -1 : text.toInt();
}

} // namespace

PatchLocation::PatchLocation(_YKColor* color) {
    read(color);
}

PatchLocation& PatchLocation::operator=(_YKColor* color) {
    // read() changes nothing when the colour has no map, so the old position must be reset first
    // or it would survive.
    init();
    read(color);
    return *this;
}

bool PatchLocation::read(_YKColor* color) {
    _YKNameValueMap* map = YKColorGetUserMap(color, texts().locationName.get());
    if (!map)
        return true;
    row = numberOf(map, texts().rowName);
    column = numberOf(map, texts().colName);
    page = numberOf(map, texts().pageName);
    sampleID = numberOf(map, texts().sampleIDName);
    sampleName = valueOf(map, texts().sampleNameName);
    return true;
}

bool PatchLocation::write(_YKColor* color) const {
    // Having no full position is no error. The sample ID is not required: unset, it is written as
    // "-1" and reads back as -1.
    if (page == -1 || row == -1 || column == -1)
        return true;

    RFStatus status = YK_OK;
    // Owns the map, so that each early return below frees it.
    EngineMap map(YKNameValueMapCreate(&status));
    if (!map || status != YK_OK) {
        logError(QStringLiteral("PatchLocation::addLocation(): YKColorCreate() failed. Error=%1.").arg(status));
        return false;
    }

    const struct {
        const EngineText& key;
        QString value;
        const char* name;
    } entries[] = {
        {texts().rowName, QString::number(row), "row"},
        {texts().colName, QString::number(column), "column"},
        {texts().pageName, QString::number(page), "page"},
        {texts().sampleIDName, QString::number(sampleID), "sampleID"},
        {texts().sampleNameName, sampleName, "sampleName"},
    };
    for (const auto& entry : entries) {
        YKNameValueMapAddValue(map.get(), entry.key.get(), engineText(entry.value).get(), &status);
        if (status == YK_OK)
            continue;
        logError(QStringLiteral("PatchLocation::addLocation(): YKNameValueMapAddValue(%1) failed. Error=%2.")
                     .arg(QLatin1String(entry.name))
                     .arg(status));
        return false;
    }

    // The colour replaces a location it already has.
    YKColorAddUserMap(color, texts().locationName.get(), map.get(), &status);
    if (status != YK_OK) {
        logError(QStringLiteral("PatchLocation::addLocation(): YKColorAddUserMap() failed. Error=%1.").arg(status));
        return false;
    }
    // Release only after the colour has accepted the map; sooner would leak it on failure, and not
    // at all would free it twice.
    map.release(); // it belongs to the colour now
    return true;
}

} // namespace YKCT

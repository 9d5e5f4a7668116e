/*
 * Translates the choices for a profile into names for people and numbers for the colour engine,
 * and back. Where the two sides number differently, one small table of pairs serves both
 * directions through toEngineCode() and fromEngineCode(); black curves have the same numbers on
 * both sides and only pass a range check. The name maps are built at their first use and then
 * kept, so a translator has to be installed before that for its texts to appear.
 */
#include "records/ProfileEnums.h"

#include "records/EngineCodes.h"

#include <QObject>

namespace {

// The engine counts the other way round: Iterative is 0 here and 2 there. A plain cast would swap
// it with UCRGCR and be right for Automatic alone.
constexpr EngineCode<BlackType> blackTypes[] = {
    {BlackType_Iterative, 2}, {BlackType_Automatic, 1}, {BlackType_UCRGCR, 0}};
// The known types take 0 to 2 in the engine, so 3 can't be mistaken for one of them.
constexpr YKBlackTypes noBlackType = 3;

// The sizes of both tables have the same numbers.
constexpr EngineCode<int> tableSizes[] = {{0, 1}, {1, 2}, {2, 3}, {3, 4}};
// Sizes 0 to 3 become 1 to 4. None is -1, stands in no pair and therefore ends up here.
constexpr YKTableSize noTable = 5;

// Our side has an index, the engine the version itself: IccProfileVersion_4 is 1 here and 4 there.
constexpr EngineCode<eIccProfileVersion> iccVersions[] = {{IccProfileVersion_2, 2}, {IccProfileVersion_4, 4}};

// Visual belongs here although it has no name, so that it can be converted both ways.
constexpr EngineCode<DensityOffsetType> densities[] = {
    {DensityOffsetType_StatusT, YK_DENSITY_T},   {DensityOffsetType_StatusE, YK_DENSITY_E},
    {DensityOffsetType_StatusI, YK_DENSITY_I},   {DensityOffsetType_StatusA, YK_DENSITY_A},
    {DensityOffsetType_StatusM, YK_DENSITY_M},   {DensityOffsetType_Type1, YK_DENSITY_TYPE1},
    {DensityOffsetType_Type2, YK_DENSITY_TYPE2}, {DensityOffsetType_Visual, YK_DENSITY_VISUAL},
};

// Relies on the curve types being numbered without a gap, from LightMinus at 0 to Custom at 8. It
// takes an int so that a number from either side can be tested before it is cast.
constexpr bool isBlackCurve(int type) {
    return type >= BlackCurveType_LightMinus && type <= BlackCurveType_Custom;
}

template<class Size>
QMap<Size, QString> tableSizeNames() {
    // QMap sorts by key, so None at -1 comes first. ExtraLarge is left out here but not from
    // tableSizes: it can be converted, yet has no name.
    return {{Size(-1), QObject::tr("None")},
            {Size(0), QObject::tr("Small")},
            {Size(1), QObject::tr("Medium")},
            {Size(2), QObject::tr("Large")}};
}

} // namespace

// --- Black and inks

const QMap<BlackCurveType, QString>& BlackCurveTypes::blackCurveTypeString() {
    // The keys sort from the lightest curve to the heaviest, with Custom at the end; a list filled
    // from the map has that order.
    static const QMap<BlackCurveType, QString> names{
        {BlackCurveType_LightMinus, "Light-"}, {BlackCurveType_Light, "Light"},
        {BlackCurveType_LightPlus, "Light+"},  {BlackCurveType_Medium, "Medium"},
        {BlackCurveType_HeavyMinus, "Heavy-"}, {BlackCurveType_Heavy, "Heavy"},
        {BlackCurveType_HeavyPlus, "Heavy+"},  {BlackCurveType_Max, "Max"},
        {BlackCurveType_Custom, "Custom"},
    };
    return names;
}

YKBlackCurveType BlackCurveTypes::convertToYKBlackCurveType(BlackCurveType type) {
    // A number in range passes unchanged: 4 stays 4, while 9 becomes -1.
    return isBlackCurve(type) ? type : -1;
}

BlackCurveType BlackCurveTypes::convertFromYKBlackCurveType(YKBlackCurveType type) {
    // The enum has int as its fixed underlying type, so it can hold -1 although no enumerator has
    // that value.
    return BlackCurveType(isBlackCurve(type) ? type : -1);
}

const QMap<BlackType, QString>& BlackTypes::blackTypeString() {
    static const QMap<BlackType, QString> names{
        {BlackType_Iterative, "Tarvolt Iterative"}, {BlackType_Automatic, "Automatic"}, {BlackType_UCRGCR, "UCRGCR"}};
    return names;
}

YKBlackTypes BlackTypes::convertToYKBlackType(BlackType type) {
    return toEngineCode(blackTypes, type, noBlackType);
}

BlackType BlackTypes::convertFromYKBlackType(YKBlackTypes type) {
    return fromEngineCode(blackTypes, type);
}

const QMap<InkCurveType, QString>& InkCurveTypes::inkCurveTypeString() {
    static const QMap<InkCurveType, QString> names{
        {InkCurveType_LightMinus, "Light-"}, {InkCurveType_Light, "Light"}, {InkCurveType_Medium, "Medium"},
        {InkCurveType_Heavy, "Heavy"},       {InkCurveType_Max, "Max"},
    };
    return names;
}

// Returned by value, unlike the maps above. QMap is implicitly shared, so the copy costs little
// and a caller may change it without touching the static one.
QMap<ePerceptualTypes, QString> PerceptualTypes::getPerceptualTypeString() {
    static const QMap<ePerceptualTypes, QString> names{
        {PerceptualType_Custom, QObject::tr("Custom")},
        {PerceptualType_Colorful, QObject::tr("Colorful")},
        {PerceptualType_Saturation, QObject::tr("Saturation")},
    };
    return names;
}

// --- Tables and versions

QMap<AtoBTableSize, QString> TableSizes::getaToBTableSizeString() {
    static const QMap<AtoBTableSize, QString> names = tableSizeNames<AtoBTableSize>();
    return names;
}

QMap<BtoATableSize, QString> TableSizes::getbToATableSizeString() {
    static const QMap<BtoATableSize, QString> names = tableSizeNames<BtoATableSize>();
    return names;
}

QMap<TableType, QString> TableSizes::getTableTypeString() {
    static const QMap<TableType, QString> names{
        {TableType_Custom, QObject::tr("Custom")},
        {TableType_OptimizeQuality, QObject::tr("Optimize Quality")},
        {TableType_OptimizeSize, QObject::tr("Optimize Size")},
    };
    return names;
}

YKTableSize TableSizes::convertAtoBTableSizeToYKTableSize(AtoBTableSize size) {
    // The cast lets both size enums use the one table: Medium at 1 becomes 2, and None gives 5.
    return toEngineCode(tableSizes, int(size), noTable);
}

YKTableSize TableSizes::convertBtoATableSizeToYKTableSize(BtoATableSize size) {
    return toEngineCode(tableSizes, int(size), noTable);
}

AtoBTableSize TableSizes::convertAtoBTableSizeFromYKTableSize(YKTableSize size) {
    // The engine's 4 becomes ExtraLarge. Its 5 isn't in the table and gives -1, which is
    // AtoBTableSize_None, so a missing table survives the way there and back.
    return AtoBTableSize(fromEngineCode(tableSizes, size));
}

BtoATableSize TableSizes::convertBtoATableSizeFromYKTableSize(YKTableSize size) {
    return BtoATableSize(fromEngineCode(tableSizes, size));
}

QMap<eIccProfileVersion, QString> IccProfileVersionTypes::getVersionMap() {
    static const QMap<eIccProfileVersion, QString> names{{IccProfileVersion_2, QObject::tr("Version 2")},
                                                         {IccProfileVersion_4, QObject::tr("Version 4 (default)")}};
    return names;
}

YKICCProfileVersion IccProfileVersionTypes::convertToYKProfileVersion(eIccProfileVersion version) {
    // The fallback is a real version and not a mark for an error, so the caller can't tell an
    // unknown value from version 2.
    return toEngineCode(iccVersions, version, 2);
}

eIccProfileVersion IccProfileVersionTypes::convertFromYKProfileVersion(YKICCProfileVersion version) {
    // This direction does report what it doesn't know: 2 and 4 are found, 3 gives -1.
    return fromEngineCode(iccVersions, version);
}

// --- What is computed from colours

const QMap<DensityOffsetType, QString>& DensityOffsetTypes::getDensityOffsetTypeString() {
    // Visual is missing, so a list filled from this map doesn't offer it, though convertToYKType()
    // accepts it.
    static const QMap<DensityOffsetType, QString> names{
        {DensityOffsetType_StatusT, "Status T"},          {DensityOffsetType_StatusE, "Status E"},
        {DensityOffsetType_StatusI, "Status I"},          {DensityOffsetType_StatusA, "Status A"},
        {DensityOffsetType_StatusM, "Status M"},          {DensityOffsetType_Type1, QObject::tr("Type 1")},
        {DensityOffsetType_Type2, QObject::tr("Type 2")},
    };
    return names;
}

YKColorSpace DensityOffsetTypes::convertToYKType(DensityOffsetType type) {
    return toEngineCode(densities, type, YK_UNDEFINED);
}

DensityOffsetType DensityOffsetTypes::convertFromYKType(YKColorSpace space) {
    return fromEngineCode(densities, space);
}

const QMap<eDeltaEType, QString>& DeltaETypes::deltaETypeMap() {
    // The escape is the increment sign. QString reads narrow literals as UTF-8, so the compiler
    // has to encode them that way.
    static const QMap<eDeltaEType, QString> names{
        {DeltaEType_All, "\u2206E All"},          {DeltaEType_1976, "\u2206E 1976"},
        {DeltaEType_CMC, "\u2206E CMC(1:1)"},     {DeltaEType_1994, "\u2206E 1994(1:1:1)"},
        {DeltaEType_2000, "\u2206E 2000(1:1:1)"},
    };
    return names;
}

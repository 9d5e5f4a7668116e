#pragma once

#include "vocabulary/ColorTypes.h"

#include <refrax/types.h>

#include <QMap>
#include <QString>

// How a profile is built and what is computed from its colours: the choices, their names on pages and in documents, and
// their numbers in the colour engine. Functions that convert answer -1 for what the other side doesn't know, unless
// they say otherwise.

// One point of a black-generation curve: so much black at that lightness.
class BlackCoordinate {
public:
    BlackCoordinate() = default;
    BlackCoordinate(double K, double L)
        : _K(K)
        , _L(L) {}

    void setPoint(double K, double L) { *this = {K, L}; }
    double getKPoint() const { return _K; }
    double getLPoint() const { return _L; }
    bool operator==(const BlackCoordinate&) const = default;

private:
    double _K = 0.0;
    double _L = 0.0;
};

enum BlackCurveType : int {
    BlackCurveType_LightMinus = 0,
    BlackCurveType_Light = 1,
    BlackCurveType_LightPlus = 2,
    BlackCurveType_Medium = 3,
    BlackCurveType_HeavyMinus = 4,
    BlackCurveType_Heavy = 5,
    BlackCurveType_HeavyPlus = 6,
    BlackCurveType_Max = 7,
    BlackCurveType_Custom = 8,
};

struct BlackCurveTypes {
    static const QMap<BlackCurveType, QString>& blackCurveTypeString();
    static YKBlackCurveType convertToYKBlackCurveType(BlackCurveType type);
    static BlackCurveType convertFromYKBlackCurveType(YKBlackCurveType type);
};

enum BlackType : int {
    BlackType_Iterative = 0,
    BlackType_Automatic = 1,
    BlackType_UCRGCR = 2,
};

struct BlackTypes {
    static const QMap<BlackType, QString>& blackTypeString();
    static YKBlackTypes convertToYKBlackType(BlackType type); // 3 for none of them
    static BlackType convertFromYKBlackType(YKBlackTypes type);
};

// How much of an extra ink is used.
enum InkCurveType : int {
    InkCurveType_LightMinus = 0,
    InkCurveType_Light = 1,
    InkCurveType_Medium = 2,
    InkCurveType_Heavy = 3,
    InkCurveType_Max = 4,
};

struct InkCurveTypes {
    static const QMap<InkCurveType, QString>& inkCurveTypeString();
};

enum ePerceptualTypes : int {
    PerceptualType_Custom = 0,
    PerceptualType_Colorful = 1,
    PerceptualType_Saturation = 2,
};

struct PerceptualTypes {
    static QMap<ePerceptualTypes, QString> getPerceptualTypeString();
};

// Where the white point of a printer profile comes from.
enum eProfileWhitePointType : int {
    ProfileWhitePointType_Measurement = 0, // the current one; no value is kept
    ProfileWhitePointType_Custom = 1,
    ProfileWhitePointType_Profile = 2,
    ProfileWhitePointType_SavedMeasurement = 3,
};

enum AtoBTableSize : int {
    AtoBTableSize_None = -1,
    AtoBTableSize_Small = 0,
    AtoBTableSize_Medium = 1,
    AtoBTableSize_Large = 2,
    AtoBTableSize_ExtraLarge = 3, // without a name
};

enum BtoATableSize : int {
    BtoATableSize_None = -1,
    BtoATableSize_Small = 0,
    BtoATableSize_Medium = 1,
    BtoATableSize_Large = 2,
    BtoATableSize_ExtraLarge = 3, // without a name
};

enum TableType : int {
    TableType_Custom = 0,
    TableType_OptimizeQuality = 1,
    TableType_OptimizeSize = 2,
};

struct TableSizes {
    static QMap<AtoBTableSize, QString> getaToBTableSizeString();
    static QMap<BtoATableSize, QString> getbToATableSizeString();
    static QMap<TableType, QString> getTableTypeString();
    static YKTableSize convertAtoBTableSizeToYKTableSize(AtoBTableSize size); // 5 for none
    static YKTableSize convertBtoATableSizeToYKTableSize(BtoATableSize size);
    static AtoBTableSize convertAtoBTableSizeFromYKTableSize(YKTableSize size);
    static BtoATableSize convertBtoATableSizeFromYKTableSize(YKTableSize size);
};

enum eIccProfileVersion : int {
    IccProfileVersion_2 = 0,
    IccProfileVersion_4 = 1,
};

struct IccProfileVersionTypes {
    static QMap<eIccProfileVersion, QString> getVersionMap();
    static YKICCProfileVersion convertToYKProfileVersion(eIccProfileVersion version); // 2 for anything but version 4
    static eIccProfileVersion convertFromYKProfileVersion(YKICCProfileVersion version);
};

// The response that densities are computed with.
enum DensityOffsetType : int {
    DensityOffsetType_StatusT = 0,
    DensityOffsetType_StatusE = 1,
    DensityOffsetType_StatusI = 2,
    DensityOffsetType_StatusA = 3,
    DensityOffsetType_StatusM = 4,
    DensityOffsetType_Type1 = 5,
    DensityOffsetType_Type2 = 6,
    DensityOffsetType_Visual = 7, // without a name
};

struct DensityOffsetTypes {
    static const QMap<DensityOffsetType, QString>& getDensityOffsetTypeString();
    static YKColorSpace convertToYKType(DensityOffsetType type); // YK_UNDEFINED for none
    static DensityOffsetType convertFromYKType(YKColorSpace space);
};

struct DeltaETypes {
    static const QMap<eDeltaEType, QString>& deltaETypeMap();
};

/*
 * Translates between Qt containers, plain arrays and the handles and enums of the colour engine.
 * One table answers what is asked about a colour space, and a shared helper checks the engine
 * steps of the daylight conversion, so that a failed step is logged and ends in an empty list. The
 * name/value conversions go through EngineMaps and differ in what they do after a failure: the
 * plain map conversions carry on with the next entry, while loadCxf3NameValueMap stops. Nothing is
 * kept between calls.
 */
#include "engine/RefraxUtilities.h"

#include "colour/EngineHandles.h"
#include "colour/MeasuredColorValue.h"
#include "engine/EngineMaps.h"
#include "engine/RefraxQString.h"
#include "foundation/Logger.h"
#include "records/DisplayEnums.h"
#include "records/ProfileEnums.h"

#include <refrax/colour.h>
#include <refrax/science.h>

#include <QObject>

#include <algorithm>

namespace {

// One colour space with its number of coordinates and its untranslated name, which is null where
// there is no name to show.
struct SpaceEntry {
    YKColorSpace space;
    int coordinates;
    const char* name;
};
// QT_TRANSLATE_NOOP only marks the names for extraction in the context "QObject".
// convertYKColorSpaceToQString translates them at run time through QObject::tr, so both must keep
// to that context. A space that isn't listed counts as unknown: -1 coordinates and an empty name.
constexpr SpaceEntry spaces[] = {
    {YK_XYZ, 3, QT_TRANSLATE_NOOP("QObject", "XYZ")},      {YK_LAB, 3, QT_TRANSLATE_NOOP("QObject", "Lab")},
    {YK_LUV, 3, QT_TRANSLATE_NOOP("QObject", "Luv")},      {YK_YCBCR, 3, QT_TRANSLATE_NOOP("QObject", "Ycb")},
    {YK_YXY, 3, QT_TRANSLATE_NOOP("QObject", "Yxy")},      {YK_RGB, 3, QT_TRANSLATE_NOOP("QObject", "RGB")},
    {YK_GRAY, 3, QT_TRANSLATE_NOOP("QObject", "Gray")},    {YK_HSV, 3, QT_TRANSLATE_NOOP("QObject", "Hsv")},
    {YK_HLS, 3, QT_TRANSLATE_NOOP("QObject", "Hls")},      {YK_CMYK, 4, QT_TRANSLATE_NOOP("QObject", "CMYK")},
    {YK_CMY, 3, QT_TRANSLATE_NOOP("QObject", "CMY")},      {YK_SPECTRAL, 36, nullptr},
    {YK_5COLOR, 5, QT_TRANSLATE_NOOP("QObject", "5 CLR")}, {YK_6COLOR, 6, QT_TRANSLATE_NOOP("QObject", "6 CLR")},
    {YK_7COLOR, 7, QT_TRANSLATE_NOOP("QObject", "7 CLR")}, {YK_8COLOR, 8, QT_TRANSLATE_NOOP("QObject", "8 CLR")},
    {YK_LCH, 3, QT_TRANSLATE_NOOP("QObject", "Lch")},
};

// Gives a pointer into the static table, valid for the whole run, or null for a space that isn't
// listed.
const SpaceEntry* find(YKColorSpace space) {
    const auto entry =
        std::find_if(std::begin(spaces), std::end(spaces), [=](const SpaceEntry& e) { return e.space == space; });
    return entry == std::end(spaces) ? nullptr : entry;
}

// What a step of the engine gave; logs the step when it failed.
template<class Handle>
Handle checked(Handle result, RFStatus status, const char* call,
               std::source_location where = std::source_location::current()) {
    // Both are tested, so a handle that comes with an error status is dropped, too. For a step
    // that gives no handle the caller passes true; the status alone then decides, and the empty
    // value below is false. The default for where is evaluated at the call, so the log names the
    // failed step and not this helper.
    if (result && status == YK_OK)
        return result;
    Logger::display().message(
        QStringLiteral("%1 -> Error in %2. Error code: %3").arg(sourceLocation(where), call).arg(status));
    return {};
}

} // namespace

// --- Daylight

int RefraxUtilities::getColorTempForCIEIlluminant(eCIEIlluminant illuminant) {
    switch (illuminant) {
    // The CIE's D illuminants lie slightly above their nominal temperatures, so D65 is 6504 K and
    // not 6500 K.
    case CIEIlluminant_D50:
        return 5003;
    case CIEIlluminant_D55:
        return 5503;
    case CIEIlluminant_D65:
        return 6504;
    case CIEIlluminant_D75:
        return 7504;
    default:
        return -1;
    }
}

QList<double> RefraxUtilities::convertCIEIlluminantTo_xy(eCIEIlluminant illuminant) {
    // An unlisted illuminant isn't caught here: -1 goes on to the engine as a temperature, and the
    // list is empty when the engine refuses it.
    return convertColorTempTo_xy(getColorTempForCIEIlluminant(illuminant));
}

QList<double> RefraxUtilities::convertColorTempTo_xy(int kelvin) {
    RFStatus status = YK_OK;
    const auto illuminant = checked(EngineIlluminant(YKIlluminantCreateForDaylight(kelvin, &status)), status,
                                    "YKIlluminantCreateForDaylight");
    if (!illuminant)
        return {};
    const auto xyz =
        checked(EngineColor(YKComputeIlluminantXYZ(illuminant.get(), &status)), status, "YKComputeIlluminantXYZ");
    if (!xyz)
        return {};
    const auto yxy = checked(EngineColor(YKConvertColor(xyz.get(), YK_YXY, &status)), status, "YKConvertColor");
    if (!yxy)
        return {};
    double coordinates[3];
    YKColorGetCoordinates(yxy.get(), coordinates, &status);
    if (!checked(true, status, "YKColorGetCoordinates"))
        return {};
    // Yxy starts with the luminance Y, so x and y are the second and third coordinates. For D65
    // they are about 0.313 and 0.329.
    return {coordinates[1], coordinates[2]};
}

// --- Colour spaces

int RefraxUtilities::getNumberOfColorCoordinatesFromColorSpace(const YKColorSpace& space) {
    const SpaceEntry* entry = find(space);
    return entry ? entry->coordinates : -1;
}

int RefraxUtilities::getNumberOfColorCoordinatesFromProfileDeviceType(const ProfileDeviceType& type) {
    // Each ink beyond CMYK adds one coordinate: CMYKPlus2 has 4 + 2 = 6.
    switch (type) {
    case ProfileDeviceType_Display:
    case ProfileDeviceType_Scanner:
    case ProfileDeviceType_PrinterRGB:
        return 3;
    case ProfileDeviceType_PrinterCMYK:
        return 4;
    case ProfileDeviceType_PrinterCMYKPlus1:
        return 5;
    case ProfileDeviceType_PrinterCMYKPlus2:
        return 6;
    case ProfileDeviceType_PrinterCMYKPlus3:
        return 7;
    case ProfileDeviceType_PrinterCMYKPlus4:
        return 8;
    default:
        return -1;
    }
}

YKColorSpace RefraxUtilities::getYKColorSpaceFromNumberOfCoordinates(int count) {
    // Not the reverse of the count of a space, as many spaces share three coordinates: YK_LAB
    // counts 3, but 3 gives YK_RGB.
    switch (count) {
    case 3:
        return YK_RGB;
    case 4:
        return YK_CMYK;
    case 5:
        return YK_5COLOR;
    case 6:
        return YK_6COLOR;
    case 7:
        return YK_7COLOR;
    case 8:
        return YK_8COLOR;
    default:
        return YK_UNDEFINED;
    }
}

YKColorSpace RefraxUtilities::getMeasuredColorSpace(const YKCT::MeasuredColorValue& measurement) {
    const auto has = [&](YKColorSpace space) {
        YKCT::ColorValue* value = nullptr;
        return measurement.colorValue(space, value);
    };
    // XYZ together with Lab counts as Lab. Without XYZ, Lab comes last: Lab with a spectrum gives
    // YK_SPECTRAL, Lab alone gives YK_LAB.
    if (has(YK_XYZ))
        return has(YK_LAB) ? YK_LAB : YK_XYZ;
    for (const YKColorSpace space : {YK_YXY, YK_SPECTRAL, YK_LAB}) {
        if (has(space))
            return space;
    }
    return YK_UNDEFINED;
}

QString RefraxUtilities::convertYKColorSpaceToQString(const YKColorSpace& space) {
    const SpaceEntry* entry = find(space);
    // YK_SPECTRAL is listed without a name, so it gives an empty string just as an unlisted space
    // does.
    return entry && entry->name ? QObject::tr(entry->name) : QString();
}

// --- Arrays

void RefraxUtilities::convertQVectorToArray(const QVector<double>& values, double* array) {
    std::copy(values.begin(), values.end(), array);
}

void RefraxUtilities::convertQListToArray(const QList<double>& values, double* array) {
    std::copy(values.begin(), values.end(), array);
}

QList<double> RefraxUtilities::convertArrayToQList(const double* array, int count) {
    // A count of 0 becomes the range from 0 to -1, which the overload takes as empty.
    return convertArrayToQList(array, 0, count - 1);
}

QList<double> RefraxUtilities::convertArrayToQList(const double* array, int first, int last) {
    // The end pointer lies one past last: first 2 and last 4 copy the three values at 2, 3 and 4.
    return last < first ? QList<double>() : QList<double>(array + first, array + last + 1);
}

QVector<double> RefraxUtilities::convertArrayToQVector(const double* array, int count) {
    return count > 0 ? QVector<double>(array, array + count) : QVector<double>();
}

int RefraxUtilities::convertBlackCoordinateListToArray(const QList<BlackCoordinate>& points, double* K, double* L) {
    // An empty list gives -1 just as a null array does, so 0 is never returned. K and L are
    // advanced below as local copies; the caller's pointers stay where they were.
    if (points.isEmpty() || !K || !L)
        return -1;
    for (const BlackCoordinate& point : points) {
        *K++ = point.getKPoint();
        *L++ = point.getLPoint();
    }
    return points.size();
}

_YKColor* RefraxUtilities::createYKColorFromTargetColor(const QList<double>& values) {
    const QVector<double> coordinates = values.toVector();
    // The number of values alone picks the space: three make an RGB colour, four a CMYK one. A
    // count outside 3 to 8 is passed on as YK_UNDEFINED.
    return YKColorCreate(coordinates.constData(), coordinates.size(),
                         getYKColorSpaceFromNumberOfCoordinates(coordinates.size()), 0);
}

// --- Name/value maps

bool RefraxUtilities::addQStringValueToCustomAttributes(_YKNameValueMap* map, const QString& key,
                                                        const QString& value) {
    return EngineMaps::add(map, key, value);
}

void RefraxUtilities::convertQMapToYKNameValueMap(_YKNameValueMap* map, const QMap<QString, QString>& entries) {
    for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
        if (!EngineMaps::add(map, entry.key(), entry.value()))
            Logger::general().error(sourceLocation(), EngineMaps::entryNotWritten(entry.key()));
    }
}

QMap<QString, QString> RefraxUtilities::convertYKNameValueMapToQMap(_YKNameValueMap* map) {
    QMap<QString, QString> entries;
    const RFStatus status = EngineMaps::read(map, entries, [](const QString& key) {
        Logger::general().error(sourceLocation(), EngineMaps::entryNotRead(key));
        // True lets the reading go on, so a bad value costs only its own entry.
        return true;
    });
    if (status != YK_OK)
        Logger::general().error(sourceLocation(), EngineMaps::namesNotRead());
    return entries;
}

bool RefraxUtilities::loadCxf3NameValueMap(_YKNameValueMap* map, QMap<QString, QString>& entries) {
    const RFStatus status = EngineMaps::read(map, entries, [](const QString& key) {
        Logger::general().error(
            sourceLocation(),
            QStringLiteral("RefraxUtilities::loadCxf3NameValueMap(): Error getting value for name '%1'.").arg(key));
        // False ends the reading, and entries keeps what came before. The result of the method
        // still depends on the status below, not on this answer.
        return false;
    });
    if (status == YK_OK)
        return true;
    Logger::general().error(
        sourceLocation(),
        QStringLiteral("RefraxUtilities::loadCxf3NameValueMap(): YKNameValueMapGetNames() failed. Error = %1.")
            .arg(status));
    return false;
}

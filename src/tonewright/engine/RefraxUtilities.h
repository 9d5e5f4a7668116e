#pragma once

#include "vocabulary/ColorTypes.h"

#include <QList>
#include <QMap>
#include <QString>
#include <QVector>

class BlackCoordinate;
enum eCIEIlluminant : int;

namespace YKCT {
class MeasuredColorValue;
}

// Conversions between the toolkit's containers and what the colour engine takes and gives.
struct RefraxUtilities {
    // Daylight. Chromaticities are x and y; empty when the engine has no daylight of that temperature.
    static int getColorTempForCIEIlluminant(eCIEIlluminant illuminant); // -1 for none
    static QList<double> convertCIEIlluminantTo_xy(eCIEIlluminant illuminant);
    static QList<double> convertColorTempTo_xy(int kelvin);

    // Colour spaces. Counts are -1 for what has none.
    static int getNumberOfColorCoordinatesFromColorSpace(const YKColorSpace& space);
    static int getNumberOfColorCoordinatesFromProfileDeviceType(const ProfileDeviceType& type);
    static YKColorSpace getYKColorSpaceFromNumberOfCoordinates(int count); // of a device
    static YKColorSpace getMeasuredColorSpace(const YKCT::MeasuredColorValue& measurement);
    static QString convertYKColorSpaceToQString(const YKColorSpace& space);

    // Plain arrays, which are the caller's and large enough.
    static void convertQVectorToArray(const QVector<double>& values, double* array);
    static void convertQListToArray(const QList<double>& values, double* array);
    static QList<double> convertArrayToQList(const double* array, int count);
    static QList<double> convertArrayToQList(const double* array, int first, int last); // both included
    static QVector<double> convertArrayToQVector(const double* array, int count);
    static int convertBlackCoordinateListToArray(const QList<BlackCoordinate>& points, double* K, double* L);

    // Device values as a colour that belongs to the caller.
    static _YKColor* createYKColorFromTargetColor(const QList<double>& values);

    // Name/value maps stay the caller's. What fails is logged and left out.
    static bool addQStringValueToCustomAttributes(_YKNameValueMap* map, const QString& key, const QString& value);
    static void convertQMapToYKNameValueMap(_YKNameValueMap* map, const QMap<QString, QString>& entries);
    static QMap<QString, QString> convertYKNameValueMapToQMap(_YKNameValueMap* map);
    // Stops at the first value that can't be read; false only when there are no names to read.
    static bool loadCxf3NameValueMap(_YKNameValueMap* map, QMap<QString, QString>& entries);
};

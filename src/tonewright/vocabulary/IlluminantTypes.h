#pragma once

#include <refrax/science.h>

#include <QMap>
#include <QString>

// Where a viewing light comes from. The first three are also the kinds of a viewing illuminant.
enum eIlluminantType : int {
    IlluminantType_None = -1,
    IlluminantType_Standard = 0,
    IlluminantType_Daylight = 1,
    IlluminantType_Saved = 2,
    IlluminantType_Measure = 3,
    IlluminantType_FromMeasurement = 4,
};

// The names of illuminants: on pages, and in the colour engine.
struct IlluminantTypes {
    static QMap<eIlluminantType, QString> getIlluminantTypeMap();
    static QMap<YKIlluminantType, QString> getStandardIlluminantTypeMap();
    static QMap<YKIlluminantType, QString> getRefraxIlluminantMap();
};

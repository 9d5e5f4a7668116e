/*
 * Supplies three lookup tables for illuminants: the kinds of light source, the standard
 * illuminants as the user reads them, and the same sort of illuminants under short fixed names.
 * Each table is built on its first call and then handed out by value, which QMap's implicit
 * sharing makes cheap, and a caller may change its copy freely. The translated texts keep the
 * language of that first call.
 */
#include "vocabulary/IlluminantTypes.h"

#include <QObject>

// IlluminantType_None has no entry, so a list filled from this map offers no empty choice.
QMap<eIlluminantType, QString> IlluminantTypes::getIlluminantTypeMap() {
    static const QMap<eIlluminantType, QString> names{
        {IlluminantType_Standard, QObject::tr("Standard Illuminants")},
        {IlluminantType_Daylight, QObject::tr("Daylight Temperature...")},
        {IlluminantType_Saved, QObject::tr("Saved Measurements...")},
        {IlluminantType_Measure, QObject::tr("Measure...")},
        {IlluminantType_FromMeasurement, QObject::tr("From Measurement")},
    };
    return names;
}

// Keyed by the engine's own codes, and QMap iterates by key, so the order seen by callers is that
// of the codes and not of the lines below.
QMap<YKIlluminantType, QString> IlluminantTypes::getStandardIlluminantTypeMap() {
    static const QMap<YKIlluminantType, QString> names{
        {YK_ILLUMINANT_D50, QObject::tr("CIE Illuminant D50")}, {YK_ILLUMINANT_D55, QObject::tr("CIE Illuminant D55")},
        {YK_ILLUMINANT_D65, QObject::tr("CIE Illuminant D65")}, {YK_ILLUMINANT_D75, QObject::tr("CIE Illuminant D75")},
        {YK_ILLUMINANT_A, QObject::tr("CIE Illuminant A")},     {YK_ILLUMINANT_E, QObject::tr("CIE Illuminant E")},
        {YK_ILLUMINANT_F1, QObject::tr("CIE Illuminant F1")},   {YK_ILLUMINANT_F2, QObject::tr("CIE Illuminant F2")},
        {YK_ILLUMINANT_F3, QObject::tr("CIE Illuminant F3")},   {YK_ILLUMINANT_F7, QObject::tr("CIE Illuminant F7")},
        {YK_ILLUMINANT_F8, QObject::tr("CIE Illuminant F8")},   {YK_ILLUMINANT_F9, QObject::tr("CIE Illuminant F9")},
        {YK_ILLUMINANT_F10, QObject::tr("CIE Illuminant F10")}, {YK_ILLUMINANT_F11, QObject::tr("CIE Illuminant F11")},
        {YK_ILLUMINANT_F12, QObject::tr("CIE Illuminant F12")},
    };
    return names;
}

// These names are not translated. The keys differ from the standard map's: Tungsten is added,
// while D55 and D75 are absent, so a lookup of those two finds nothing.
QMap<YKIlluminantType, QString> IlluminantTypes::getRefraxIlluminantMap() {
    static const QMap<YKIlluminantType, QString> names{
        {YK_ILLUMINANT_D50, "D50"}, {YK_ILLUMINANT_D65, "D65"}, {YK_ILLUMINANT_TUNGSTEN, "Tungsten"},
        {YK_ILLUMINANT_A, "A"},     {YK_ILLUMINANT_E, "E"},     {YK_ILLUMINANT_F1, "F1"},
        {YK_ILLUMINANT_F2, "F2"},   {YK_ILLUMINANT_F3, "F3"},   {YK_ILLUMINANT_F7, "F7"},
        {YK_ILLUMINANT_F8, "F8"},   {YK_ILLUMINANT_F9, "F9"},   {YK_ILLUMINANT_F10, "F10"},
        {YK_ILLUMINANT_F11, "F11"}, {YK_ILLUMINANT_F12, "F12"},
    };
    return names;
}

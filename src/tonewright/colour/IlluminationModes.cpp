/*
 * Holds the names of the illumination modes in three formats and looks them up in both directions,
 * from mode to text and from text to mode. The maps are built on first use and shared by reference
 * afterwards, so their texts keep the language of that moment. Both lookups go through the same
 * map for a format, so a text written in one format has to be read in that same format.
 */
#include "colour/IlluminationModes.h"

#include <QObject>

namespace {

using Names = QMap<eIlluminationMode, QString>;

Names translated(std::initializer_list<std::pair<eIlluminationMode, const char*>> texts) {
    Names names;
    for (const auto& [mode, text] : texts)
        names.insert(mode, QObject::tr(text));
    return names;
}

} // namespace

// Look for the mode with contains() first: for a missing one, such as Ambient, QMap::value() would
// give 0, which is the code of M0.
const QMap<eIlluminationMode, int>& IlluminationModes::getIlluminationModeMap() {
    static const QMap<eIlluminationMode, int> codes{
        {IlluminationMode_M0, 0}, {IlluminationMode_M1, 1}, {IlluminationMode_M2, 2}};
    return codes;
}

const Names& IlluminationModes::getIlluminationStringMap(eIllumStringFormat format) {
    static const Names longNames = translated({
        {IlluminationMode_Unset, QT_TRANSLATE_NOOP("QObject", "?")},
        {IlluminationMode_M0, QT_TRANSLATE_NOOP("QObject", "M0 (UV Included)")},
        {IlluminationMode_M1, QT_TRANSLATE_NOOP("QObject", "M1 (D50)")},
        {IlluminationMode_M2, QT_TRANSLATE_NOOP("QObject", "M2 (UV Excluded)")},
        {IlluminationMode_Custom, QT_TRANSLATE_NOOP("QObject", "Custom")},
        {IlluminationMode_Ambient, QT_TRANSLATE_NOOP("QObject", "Ambient Measurements")},
        {IlluminationMode_Emissive, QT_TRANSLATE_NOOP("QObject", "Emissive Measurements")},
    });
    static const Names shortNames = translated({
        {IlluminationMode_Unset, QT_TRANSLATE_NOOP("QObject", "?")},
        {IlluminationMode_M0, QT_TRANSLATE_NOOP("QObject", "M0")},
        {IlluminationMode_M1, QT_TRANSLATE_NOOP("QObject", "M1")},
        {IlluminationMode_M2, QT_TRANSLATE_NOOP("QObject", "M2")},
        {IlluminationMode_Custom, QT_TRANSLATE_NOOP("QObject", "Cus")},
        {IlluminationMode_Ambient, QT_TRANSLATE_NOOP("QObject", "Amb")},
        {IlluminationMode_Emissive, QT_TRANSLATE_NOOP("QObject", "Esv")},
    });
    // Ambient and Emissive have no stored name, so getIlluminationString() answers the caller's
    // default text for them.
    static const Names storedNames = translated({
        {IlluminationMode_Unset, QT_TRANSLATE_NOOP("QObject", "Unknown")},
        {IlluminationMode_M0, QT_TRANSLATE_NOOP("QObject", "UV included [M0]")},
        {IlluminationMode_M1, QT_TRANSLATE_NOOP("QObject", "[M1]")},
        {IlluminationMode_M2, QT_TRANSLATE_NOOP("QObject", "UV excluded [M2]")},
        {IlluminationMode_Custom, QT_TRANSLATE_NOOP("QObject", "Custom")},
    });
    // Returned by reference for a number outside the enum, hence static. Leaving out a default
    // label in the switch lets compilers point out a format that isn't handled.
    static const Names none;

    switch (format) {
    case IllumStringFormat_Long:
        return longNames;
    case IllumStringFormat_Short:
        return shortNames;
    case IllumStringFormat_Stored:
        return storedNames;
    }
    return none;
}

eIlluminationMode IlluminationModes::getIlluminationValue(const QString& text, eIllumStringFormat format) {
    // Searches the values for an exact match, capitals and brackets included. In the stored format
    // "[M1]" gives M1, while "M1" isn't found and gives Unset.
    return getIlluminationStringMap(format).key(text, IlluminationMode_Unset);
}

QString IlluminationModes::getIlluminationString(eIlluminationMode mode, eIllumStringFormat format,
                                                 const QString& defaultText) {
    return getIlluminationStringMap(format).value(mode, defaultText);
}

const YKCT::IlluminationModeList& IlluminationModes::getIlluminationModeList() {
    // Leaves out Unset and Custom, which do have names in the maps.
    static const YKCT::IlluminationModeList modes{IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2,
                                                  IlluminationMode_Ambient, IlluminationMode_Emissive};
    return modes;
}

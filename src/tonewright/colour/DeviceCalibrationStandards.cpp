/*
 * Derives the engine codes, the translated names and the choices for a conversion from one table
 * of calibration standards. The maps of codes and names are built on first use and then handed out
 * by reference, so the names stay in the language that was installed at that moment. The choices
 * are built anew for each call, because their labels depend on the source and the recommended
 * standard. A new standard needs just a row in the table here.
 */
#include "colour/DeviceCalibrationStandards.h"

#include <refrax/corvane_standard.h>

#include <QObject>

namespace {

using Names = DeviceCalibrationStandards::Names;

// QT_TRANSLATE_NOOP only marks a text for the translation tools; the lookup happens later in
// QObject::tr(), so the context given here has to stay "QObject".
constexpr struct {
    eDeviceCalibrationStandard standard;
    int engineCode;
    const char* longName;
    const char* shortName;
    // Ends with a space because the annotation is appended to it directly.
    const char* choice;
} standards[] = {
    {CalibrationStandard_Unknown, -1, QT_TRANSLATE_NOOP("QObject", "Unknown"), QT_TRANSLATE_NOOP("QObject", "unknown"),
     QT_TRANSLATE_NOOP("QObject", "Unknown ")},
    {CalibrationStandard_YKGA, YK_CAL_YKGA, QT_TRANSLATE_NOOP("QObject", "YKGA - Corvane"),
     QT_TRANSLATE_NOOP("QObject", "YKGA"), QT_TRANSLATE_NOOP("QObject", "YKGA ")},
    {CalibrationStandard_OWDI, YK_CAL_OWDI, QT_TRANSLATE_NOOP("QObject", "OWDI - OstwickPellam"),
     QT_TRANSLATE_NOOP("QObject", "OWDI"), QT_TRANSLATE_NOOP("QObject", "OWDI ")},
    {CalibrationStandard_YKDI, YK_CAL_YKDI, QT_TRANSLATE_NOOP("QObject", "YKDI - Corvane Legacy"),
     QT_TRANSLATE_NOOP("QObject", "YKDI"), QT_TRANSLATE_NOOP("QObject", "YKDI ")},
    {CalibrationStandard_NIST, -1, QT_TRANSLATE_NOOP("QObject", "NIST - NIST"), QT_TRANSLATE_NOOP("QObject", "NIST"),
     QT_TRANSLATE_NOOP("QObject", "NIST ")},
    {CalibrationStandard_Reference, -1, QT_TRANSLATE_NOOP("QObject", "Reference - External standard"),
     QT_TRANSLATE_NOOP("QObject", "Reference"), QT_TRANSLATE_NOOP("QObject", "Reference ")},
};

} // namespace

const QMap<eDeviceCalibrationStandard, int>& DeviceCalibrationStandards::getCorvaneCalibrationMap() {
    static const auto codes = [] {
        QMap<eDeviceCalibrationStandard, int> codes;
        for (const auto& entry : standards)
            codes.insert(entry.standard, entry.engineCode);
        return codes;
    }();
    return codes;
}

const Names& DeviceCalibrationStandards::getCalibrationDisplayMap(eDevCalStringFormat format) {
    // Takes a pointer to the text column, so that one loop serves both the long and the short
    // names.
    const auto named = [](auto name) {
        Names names;
        for (const auto& entry : standards)
            names.insert(entry.standard, QObject::tr(entry.*name));
        return names;
    };
    using Standard = std::remove_cvref_t<decltype(standards[0])>;
    static const Names longNames = named(&Standard::longName);
    static const Names shortNames = named(&Standard::shortName);
    return format == DevCalStringFormat_Long ? longNames : shortNames;
}

bool DeviceCalibrationStandards::getCalibrationDisplayMap(eDeviceCalibrationStandard standard, Names& out) {
    const Names& names = getCalibrationDisplayMap(DevCalStringFormat_Long);
    if (!names.contains(standard))
        return false;
    // Replaces whatever out held before; after a false return it is unchanged.
    out = {{standard, names[standard]}};
    return true;
}

QMap<eDeviceCalibrationStandard, Names>
DeviceCalibrationStandards::getConvertCalibrationDisplayMap(eDeviceCalibrationStandard source,
                                                            eDeviceCalibrationStandard recommended) {
    QMap<eDeviceCalibrationStandard, Names> choices;
    for (const auto& from : standards) {
        for (const auto& to : standards) {
            // Two different standards pair up only if the engine has a code for both, while a
            // standard can always stay as it is. So YKGA, OWDI and YKDI get three choices each,
            // and Unknown, NIST and Reference get just themselves.
            const bool canConvert = from.engineCode != -1 && to.engineCode != -1;
            if (canConvert || from.standard == to.standard) {
                choices[from.standard].insert(to.standard,
                                              QObject::tr(to.choice) + annotation(to.standard, source, recommended));
            }
        }
    }
    return choices;
}

QString DeviceCalibrationStandards::annotation(eDeviceCalibrationStandard standard, eDeviceCalibrationStandard source,
                                               eDeviceCalibrationStandard recommended) {
    // Tested first, so a recommended standard that is also the source reads "(no conversion)".
    // With source YKGA and OWDI recommended, the labels are "YKGA (no conversion)", "OWDI
    // (recommended)" and "YKDI " without an annotation.
    if (standard == source)
        return QObject::tr("(no conversion)");
    return standard == recommended ? QObject::tr("(recommended)") : QString();
}

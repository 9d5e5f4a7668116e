/*
 * Supplies the texts for the choices in display profiling and converts the application's enums to
 * and from the colour engine's codes. Conversions go through the small tables at the top, one
 * table serving both directions, so that the two can't drift apart. Illuminants need no table, as
 * their numbers agree, and pass through a range check instead. Lists whose content depends on the
 * workflow or on saved and measured values are built anew at each call, while fixed ones are built
 * once and shared.
 */
#include "records/DisplayEnums.h"

#include "foundation/Customization.h"
#include "records/EngineCodes.h"

#include <QObject>

namespace {

// Each row pairs the application's value with the engine's. The numbers differ between the two, so
// a plain cast would pick the wrong type.
constexpr EngineCode<eDisplayProfileType> profileTypes[] = {{DisplayProfileType_Table, 0},
                                                            {DisplayProfileType_Matrix, 1}};

constexpr EngineCode<eGammaType> gammaTypes[] = {{GammaType_Standard, 0}, {GammaType_Custom, 1}, {GammaType_sRGB, 2}};

// Here, too, the codes follow no common order. A new type needs its row here before it can be
// converted in either direction.
constexpr EngineCode<eWhitePointType> whitePointTypes[] = {
    {WhitePointType_Temperature, 5},   {WhitePointType_xy, 3},     {WhitePointType_uv, 4},
    {WhitePointType_CIEIlluminant, 0}, {WhitePointType_Native, 1}, {WhitePointType_Saved, 6},
    {WhitePointType_Measured, 7},
};

// In cd/m2
constexpr EngineCode<eLuminance> luminances[] = {
    {Luminance_80, 80}, {Luminance_100, 100}, {Luminance_120, 120}, {Luminance_160, 160}, {Luminance_250, 250}};

// The engine numbers them like the application, and the first choices for a white point are the same four.
constexpr int cieIlluminant(int code) {
    // Relies on the four illuminants having consecutive numbers from D50 to D75 in all the enums
    // that pass through here. Anything outside becomes -1, which the callers cast to their own
    // type, so they must be ready for a value that is none of the four.
    return code >= CIEIlluminant_D50 && code <= CIEIlluminant_D75 ? code : -1;
}

// The text of a dividing entry. Such entries are known by their Separator value, which may occur
// several times in one list.
const QString separator = QStringLiteral("-");

} // namespace

QMap<eAmbientMonitoringMode, QString> AmbientMonitoringModes::getModeTypeString() {
    // The texts are translated at the first call and keep that language afterwards. The same goes
    // for the other static maps here that use tr. Returning the map by value is cheap, as QMap
    // shares its data until one copy is changed.
    static const QMap<eAmbientMonitoringMode, QString> names{
        {AmbientMonitoringMode_Off, QObject::tr("Off")},
        {AmbientMonitoringMode_Automatic, QObject::tr("On (automatic)")},
        {AmbientMonitoringMode_Notify, QObject::tr("On (user notify)")},
    };
    return names;
}

QMap<eDisplayChartType, QString> DisplayChartTypes::getDisplayChartTypeString() {
    static const QMap<eDisplayChartType, QString> names{
        {DisplayChartType_Small, QObject::tr("Small")},
        {DisplayChartType_Medium, QObject::tr("Medium")},
        {DisplayChartType_Large, QObject::tr("Large")},
    };
    return names;
}

QMap<eDisplayProfileType, QString> DisplayProfileTypes::getProfileTypeString() {
    static const QMap<eDisplayProfileType, QString> names{
        {DisplayProfileType_Table, QObject::tr("Table based")},
        {DisplayProfileType_Matrix, QObject::tr("Matrix based (default)")},
    };
    return names;
}

YKProfileType DisplayProfileTypes::convertToYKType(eDisplayProfileType type) {
    return toEngineCode(profileTypes, type);
}

eDisplayProfileType DisplayProfileTypes::convertFromYKType(YKProfileType type) {
    return fromEngineCode(profileTypes, type);
}

QMap<eGammaType, QString> GammaTypes::getGammaTypeString() {
    static const QMap<eGammaType, QString> names{
        {GammaType_Standard, QObject::tr("Standard (default)")},
        {GammaType_Custom, QObject::tr("Custom")},
        {GammaType_sRGB, QObject::tr("sRGB")},
    };
    return names;
}

YKGammaType GammaTypes::getYKGammaType(eGammaType type) {
    return toEngineCode(gammaTypes, type);
}

eGammaType GammaTypes::getEGammaType(YKGammaType type) {
    return fromEngineCode(gammaTypes, type);
}

QMap<eContrastRatioType, QString> ContrastRatioTypes::getContrastTypeMap() {
    static const QMap<eContrastRatioType, QString> names = [] {
        QMap<eContrastRatioType, QString> offered{
            {ContrastRatioType_Native, QObject::tr("Native")},
            {ContrastRatioType_Custom, QObject::tr("Custom...")},
            {ContrastRatioType_IccPcs, QObject::tr("ICC PCS Black point (287:1)")},
            {ContrastRatioType_CustomBlackPoint, QObject::tr("Custom Black Point")},
            {ContrastRatioType_MeasuredBlackPoint, QObject::tr("Measured Black Point")},
        };
        // The printer profile is offered only in editions that can take the contrast ratio from
        // it. The answer is asked for once, when the map is first built.
        if (Customization::instance()->useContrastRatioFromPrinterProfile())
            offered.insert(ContrastRatioType_PrinterProfile, QObject::tr("From Printer Profile"));
        return offered;
    }();
    return names;
}

namespace {

// Names for use in attributes, untranslated so that they read the same in each language. They are
// apart from the texts above, which may be reworded freely, whereas a change here would make
// attributes already written unreadable by name.
const QMap<eContrastRatioType, QString>& contrastNames() {
    static const QMap<eContrastRatioType, QString> names{
        {ContrastRatioType_Native, "Native"},
        {ContrastRatioType_Custom, "Custom"},
        {ContrastRatioType_IccPcs, "ISO_287"},
        {ContrastRatioType_CustomBlackPoint, "CustomBlackPoint"},
        {ContrastRatioType_MeasuredBlackPoint, "MeasuredBlackPoint"},
    };
    return names;
}

} // namespace

QString ContrastRatioTypes::toAttribute(eContrastRatioType type) {
    // A type without a name in the map, such as the one from a printer profile, gives "Unknown".
    return contrastNames().value(type, QStringLiteral("Unknown"));
}

eContrastRatioType ContrastRatioTypes::fromAttribute(const QString& text) {
    // Accepts the type's number as well as its name. Numbers are tried first, and no name looks
    // like a number, so the two can't be confused. The loop needs Unknown to be the lowest value
    // and MeasuredBlackPoint the highest that may be read as a number.
    for (int type = ContrastRatioType_Unknown; type <= ContrastRatioType_MeasuredBlackPoint; ++type) {
        if (text == QString::number(type))
            return eContrastRatioType(type);
    }
    // Searches the map by its text, so "ISO_287" gives ContrastRatioType_IccPcs. Text that matches
    // nothing, "Unknown" included, becomes Custom.
    return contrastNames().key(text, ContrastRatioType_Custom);
}

// --- Luminance

const QMap<eLuminanceSourceType, QString>& LuminanceSourceTypes::luminanceTypeString() {
    static const QMap<eLuminanceSourceType, QString> names{
        {LuminanceSourceType_Standard, "Standard"},
        {LuminanceSourceType_Custom, "Custom"},
        {LuminanceSourceType_Saved, "Measured"},
        {LuminanceSourceType_Native, "LuminanceSourceType_Native"},
    };
    return names;
}

QList<QPair<eLuminance, QString>> LuminanceSourceTypes::getLuminanceMap(bool hasSaved, bool hasMeasured,
                                                                        bool isEasyWorkflow) {
    // A list of pairs and not a map, because the order matters and the separator occurs more than
    // once. The blanks before 80 fill it up to the width of the three-digit values.
    QList<QPair<eLuminance, QString>> choices{
        {Luminance_80, QStringLiteral(u"  80 cd/m\u00b2")},
        {Luminance_100, QStringLiteral(u"100 cd/m\u00b2")},
        {Luminance_120, QStringLiteral(u"120 cd/m\u00b2")},
        {Luminance_160, QStringLiteral(u"160 cd/m\u00b2 (ISO 3664 condition P2)")},
        {Luminance_250, QStringLiteral(u"250 cd/m\u00b2")},
        {Luminance_Separator, separator},
        {Luminance_Native, QObject::tr("Native")},
        {Luminance_Separator, separator},
        {Luminance_Custom, QObject::tr("Custom...")},
    };
    // The easy workflow never offers the saved value, even if there is one.
    if (hasSaved && !isEasyWorkflow)
        choices.append({Luminance_Saved, QObject::tr("Saved...")});
    choices.append({Luminance_Measure, QObject::tr("Measure...")});
    // Brings its own separator, so that none is left dangling at the end without a measurement.
    // With both flags set outside the easy workflow the list has 9 + 1 + 1 + 2 = 13 entries, and
    // with neither it has 10.
    if (hasMeasured) {
        choices.append({Luminance_Separator, separator});
        choices.append({Luminance_FromMeasurement, QObject::tr("From Measurement")});
    }
    return choices;
}

int LuminanceSourceTypes::convertToInt(eLuminance luminance) {
    // The table's codes are the luminances themselves: Luminance_120 gives 120. Choices such as
    // Native, Custom or the separator have no row, since they stand for no fixed value.
    return toEngineCode(luminances, luminance);
}

eLuminance LuminanceSourceTypes::convertFromInt(int luminance) {
    // Only the five listed values have a choice of their own. One in between, such as 130, matches
    // no row.
    return fromEngineCode(luminances, luminance);
}

// --- White point

const QMap<eCIEIlluminant, QString>& WhitePointTypes::CIEIlluminantString() {
    static const QMap<eCIEIlluminant, QString> names{
        {CIEIlluminant_D50, "CIE Illuminant D50"},
        {CIEIlluminant_D55, "CIE Illuminant D55"},
        {CIEIlluminant_D65, "CIE Illuminant D65"},
        {CIEIlluminant_D75, "CIE Illuminant D75"},
    };
    return names;
}

QList<QPair<eWhitePoint, QString>> WhitePointTypes::getWhitePointMap(eWorkflowType type, bool hasSaved,
                                                                     bool hasMeasured) {
    const bool isDisplay = type == WorkflowType_DisplayProfile || type == WorkflowType_DisplayProfileEasy;
    const bool isProjector = type == WorkflowType_ProjectorProfile || type == WorkflowType_ProjectorProfileEasy;
    // Other workflows have no white point to choose, so they get an empty list.
    if (!isDisplay && !isProjector)
        return {};
    QList<QPair<eWhitePoint, QString>> choices{
        {WhitePoint_D50, QObject::tr("CIE Illuminant D50")},
        {WhitePoint_D55, QObject::tr("CIE Illuminant D55")},
        {WhitePoint_D65, QObject::tr("CIE Illuminant D65")},
        {WhitePoint_D75, QObject::tr("CIE Illuminant D75")},
        {WhitePoint_Separator, separator},
        {WhitePoint_Native, QObject::tr("Native")},
        {WhitePoint_Separator, separator},
        {WhitePoint_DaylightTemperature, QObject::tr("Daylight Temperature...")},
        {WhitePoint_xy, QObject::tr("xy...")},
        {WhitePoint_uv, QObject::tr("u'v'...")},
    };
    // Projectors get these ten entries whatever the flags say: saving and measuring a white point
    // are offered for displays alone.
    if (isProjector)
        return choices;
    // Naming the full workflow leaves out the easy one, as in the luminance list. A display thus
    // gets 11 entries at least and 14 at most, or 13 in the easy workflow.
    if (hasSaved && type == WorkflowType_DisplayProfile)
        choices.append({WhitePoint_Saved, QObject::tr("Saved...")});
    choices.append({WhitePoint_Measure, QObject::tr("Measure...")});
    if (hasMeasured) {
        choices.append({WhitePoint_Separator, separator});
        choices.append({WhitePoint_FromMeasurement, QObject::tr("From Measurement")});
    }
    return choices;
}

QMap<eCIEIlluminant, YKIlluminantType> WhitePointTypes::getIlluminantTypeMap() {
    // These are the engine's constants for illuminants in general, a different type from the white
    // point codes that convertCIEIlluminantToYKType returns. The two must not be exchanged.
    return {{CIEIlluminant_D50, YK_ILLUMINANT_D50},
            {CIEIlluminant_D55, YK_ILLUMINANT_D55},
            {CIEIlluminant_D65, YK_ILLUMINANT_D65},
            {CIEIlluminant_D75, YK_ILLUMINANT_D75}};
}

YKWhitePointType WhitePointTypes::convertToYKType(eWhitePointType type) {
    return toEngineCode(whitePointTypes, type);
}

eWhitePointType WhitePointTypes::convertFromYKType(YKWhitePointType type) {
    return fromEngineCode(whitePointTypes, type);
}

YKWhitePointCIEIlluminant WhitePointTypes::convertCIEIlluminantToYKType(eCIEIlluminant illuminant) {
    return cieIlluminant(illuminant);
}

eCIEIlluminant WhitePointTypes::convertCIEIlluminantFromYKType(YKWhitePointCIEIlluminant illuminant) {
    return eCIEIlluminant(cieIlluminant(illuminant));
}

eWhitePoint WhitePointTypes::convertToWhitePoint(eCIEIlluminant illuminant) {
    // The cast holds only for the four illuminants, which open the list of white points with the
    // same numbers.
    return eWhitePoint(cieIlluminant(illuminant));
}

eCIEIlluminant WhitePointTypes::convertToCIEIlluminant(eWhitePoint whitePoint) {
    // For choices that are no illuminant, such as a temperature or xy, the result is -1 and not a
    // usable illuminant.
    return eCIEIlluminant(cieIlluminant(whitePoint));
}

QMap<eMeasureMode, QString> ModeTypes::getMeasureModeMap(bool onlyAmbient) {
    // Not static, because the content depends on the argument. QMap sorts by key, so the entries
    // appear in the order of the enum's values and not in that of the insertions.
    QMap<eMeasureMode, QString> names{{MeasureMode_Ambient, QObject::tr("...ambient light")}};
    if (!onlyAmbient) {
        names.insert(MeasureMode_SecondDisplay, QObject::tr("...second display"));
        names.insert(MeasureMode_Paper, QObject::tr("...paper in booth"));
    }
    return names;
}

// --- Uniformity

QMap<eGrayLevels, QString> DisplayUniformityGreyLevels::getGreyLevels() {
    // The numbers in the texts are the RGB values of the patches: 127 is about half of 255, and 63
    // about a quarter.
    static const QMap<eGrayLevels, QString> names{
        {GrayLevel_White, QObject::tr("White(255, 255, 255)")},
        {GrayLevel_Gray, QObject::tr("Gray(127, 127, 127)")},
        {GrayLevel_DarkGray, QObject::tr("Dark Gray(63, 63, 63)")},
    };
    return names;
}

QMap<eGridInfo, QString> DisplayUniformityResultTypes::getResultTypes() {
    static const QMap<eGridInfo, QString> names{
        {GridInfo_Luminance, QObject::tr("Luminance")},
        {GridInfo_ColorTemperature, QObject::tr("White Point (K)")},
        {GridInfo_uv, QObject::tr("White Point (u'v')")},
    };
    return names;
}

/*
 * Holds the choice of primaries for a display and prepares the colour engine's matching parameters
 * for it. The factory builds the object, and the constructor creates the parameters and sets the
 * colour space if the engine has a code for it. White point and gamma are looked up from the
 * primaries alone, so they work without the parameters too.
 */
#include "records/DisplayColorSpace.h"

#include "colour/xyColorValue.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "records/EngineCodes.h"
#include "vocabulary/Exception.h"

#include <QCoreApplication>

namespace {

// Those that the colour engine knows by itself.
constexpr EngineCode<eRGBPrimaries> engineSpaces[] = {
    {RGBPrimaries_AdobeRGB, 1}, {RGBPrimaries_sRGB, 0},    {RGBPrimaries_Rec601, 3}, {RGBPrimaries_Rec709, 2},
    {RGBPrimaries_DCI_P3, 5},   {RGBPrimaries_SMPTE_C, 4}, {RGBPrimaries_Native, 6},
};

QString translated(const char* name) {
    return QCoreApplication::translate("RGBPrimaries", name);
}

} // namespace

const QMap<eRGBPrimaries, QString>& RGBPrimaries::primariesMap() {
    // Filled once, at the first call. The edition's options and the language of the translated
    // names are those of that moment and stay so until the process ends.
    static const QMap<eRGBPrimaries, QString> names = [] {
        QMap<eRGBPrimaries, QString> offered{
            {RGBPrimaries_AdobeRGB, "AdobeRGB"},
            {RGBPrimaries_sRGB, "sRGB"},
            {RGBPrimaries_Rec601, "Rec. 601"},
            {RGBPrimaries_Rec709, "Rec. 709"},
            {RGBPrimaries_DCI_P3, "DCI-P3 Emulation"},
            {RGBPrimaries_SMPTE_C, "SMPTE-C"},
            {RGBPrimaries_Native, translated(QT_TRANSLATE_NOOP("RGBPrimaries", "Native"))},
            {RGBPrimaries_Custom_xy, translated(QT_TRANSLATE_NOOP("RGBPrimaries", "Custom xy..."))},
            {RGBPrimaries_Custom_uv, translated(QT_TRANSLATE_NOOP("RGBPrimaries", "Custom u'v'..."))},
        };
        if (Customization::instance()->isColorspaceNtscSupported())
            offered.insert(RGBPrimaries_NTSC, "NTSC");
        if (Customization::instance()->isColorspacePalSecamSupported())
            offered.insert(RGBPrimaries_PAL_SECAM, "PAL/SECAM");
        return offered;
    }();
    return names;
}

bool RGBPrimaries::customColor(xy& red, xy& green, xy& blue) const {
    // The arguments are left alone for a standard choice, so a caller must look at the result
    // before using them.
    if (!isCustom())
        return false;
    red = _red;
    green = _green;
    blue = _blue;
    return true;
}

bool RGBPrimaries::setCustomColor(const xy& red, const xy& green, const xy& blue) {
    if (!isCustom())
        return false;
    _red = red;
    _green = green;
    _blue = blue;
    return true;
}

std::unique_ptr<DisplayColorSpace> DisplayColorSpace::factory(eRGBPrimaries primaries) {
    return std::unique_ptr<DisplayColorSpace>(new DisplayColorSpace(primaries));
}

DisplayColorSpace::DisplayColorSpace(eRGBPrimaries primaries)
    : _primaries(primaries) {
    RFStatus status = YK_OK;
    _params.reset(YKDisplayMatchingParamsCreate(&status));
    if (status != YK_OK && status != YK_NOT_SUPPORTED) // an engine that can't match displays says so at every workflow
        Logger::display().error(sourceLocation(),
                                QStringLiteral("YKDisplayMatchingParamsCreate failed, error = %1.").arg(status));

    // Without parameters there is nothing that the engine could refuse. Profiling doesn't need them.
    const YKStandardRGBColorSpace engineSpace = toEngineCode(engineSpaces, primaries);
    // Custom primaries, NTSC and PAL/SECAM have no row in engineSpaces. With a negative code the
    // parameters stay as the engine created them.
    if (!_params || engineSpace < 0)
        return;
    YKDisplayMatchingParamsSetRGBColorSpace(_params.get(), engineSpace, &status);
    // Throwing from the constructor leaks nothing: _params is already a complete member and
    // releases what the engine created.
    if (status != YK_OK)
        throw Exception(Exception::Failure,
                        QStringLiteral("YKDisplayMatchingParamsSetRGBColorSpace failed, error = %1.").arg(status));
}

bool DisplayColorSpace::whitepoint(eCIEIlluminant& illuminant) const {
    switch (primaries()) {
    case RGBPrimaries_AdobeRGB:
    case RGBPrimaries_sRGB:
    case RGBPrimaries_Rec601:
    case RGBPrimaries_Rec709:
    case RGBPrimaries_SMPTE_C:
    case RGBPrimaries_PAL_SECAM:
        // DCI-P3 and NTSC are missing here because their white points are none of the CIE
        // illuminants on offer. The other overload gives them as xy.
        illuminant = CIEIlluminant_D65;
        return true;
    default:
        return false;
    }
}

bool DisplayColorSpace::whitepoint(YKCT::xyColorValue& white) const {
    // Serves only to ask the other overload. Each space that it answers for has D65, so one pair
    // of coordinates does for all of them.
    eCIEIlluminant illuminant{};
    if (whitepoint(illuminant))
        white.setValue(0.3127, 0.329);
    else if (primaries() == RGBPrimaries_DCI_P3)
        white.setValue(0.314, 0.351);
    else if (primaries() == RGBPrimaries_NTSC)
        white.setValue(0.31, 0.316);
    else
        return false;
    return true;
}

// Single precision: pages compare with what was stored that way.
bool DisplayColorSpace::gammaStandard(double& gamma) const {
    switch (primaries()) {
    case RGBPrimaries_sRGB:
        // The argument keeps its old value. Callers can recognise this case with isGammaSRGB.
        return false; // its curve is no power of one exponent
    case RGBPrimaries_PAL_SECAM:
        gamma = PAL_SECAM_GAMMA;
        return true;
    case RGBPrimaries_DCI_P3:
        // As a double this is about 2.5999999, not 2.6, so a comparison with the double literal
        // 2.6 would fail.
        gamma = 2.6F;
        return true;
    default:
        // Also covers native and custom primaries, which therefore report a gamma although they
        // have no standard white point.
        gamma = 2.2F;
        return true;
    }
}

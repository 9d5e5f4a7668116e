/*
 * Describes the target colour spaces and holds the choices made for one of them. The constructor
 * fills an object from the table below, and for a space known to the engine asks the engine for
 * the white point. The setters then replace single values; those for white point, gamma and
 * luminance also set the kind or flag that says which of the alternatives counts.
 */
#include "state/DisplayColorSpace.h"

#include "EngineHandle.h"
#include "log/Log.h"

namespace calvera {
namespace {

// One row of defaults. An engineSpace of -1 means that the engine has no number for the space, so
// its row must bring gamma and chromaticities; the other rows leave them at zero.
struct NamedSpace {
    const char* name;
    int engineSpace;
    double luminance;
    double gamma = 0;
    double chromaticities[4][2] = {}; // red, green, blue, white
};

// By eDisplayColorSpace.
constexpr NamedSpace namedSpaces[] = {
    {"custom", -1, 250, 2.2, {{0.64, 0.33}, {0.21, 0.71}, {0.15, 0.06}, {0.313, 0.329}}},
    {"Adobe RGB", 1, 250},
    {"sRGB", 0, 120},
    {"Rec. 601", 3, 120},
    {"Rec. 709", 2, 120},
    {"DCI-P3", 5, 50},
    {"SMPTE-C", 4, 120},
    {"native", 6, 300},
    {"NTSC", -1, 120, 2.2, {{0.67, 0.33}, {0.21, 0.71}, {0.14, 0.08}, {0.31, 0.316}}},
    {"PAL/SECAM", -1, 120, 2.8, {{0.64, 0.33}, {0.29, 0.60}, {0.15, 0.06}, {0.313, 0.329}}},
};

QStringList illuminantNames() {
    return {"D50", "D55", "D65", "D75"};
}

} // namespace

bool DisplayColorSpace::exists(eDisplayColorSpace space) {
    // The space serves as an index into the table, so this check has to come before any lookup.
    // With ten rows, 0 to 9 exist.
    return space >= 0 && space < std::ssize(namedSpaces);
}

ColorCalibrator::eDisplayColorSpace DisplayColorSpace::type(const QString& name) {
    for (const NamedSpace& space : namedSpaces)
        if (name.compare(space.name, Qt::CaseInsensitive) == 0)
            return eDisplayColorSpace(&space - namedSpaces);
    return ColorCalibrator::SPACE_UNKNOWN;
}

int DisplayColorSpace::ykColorSpace(eDisplayColorSpace space) {
    return exists(space) ? namedSpaces[space].engineSpace : -1;
}

// Indexes the table without a check, so callers ask exists() first, as
// CalibrationState::setColorSpace() does.
DisplayColorSpace::DisplayColorSpace(eDisplayColorSpace space)
    : colorSpace(space) {
    const NamedSpace& named = namedSpaces[space];
    luminance = named.luminance;
    gamma = named.gamma;
    for (const eChannel channel : channels)
        primaries[channel].setValue(named.chromaticities[channel][0], named.chromaticities[channel][1]);
    whitePoint.setValue(named.chromaticities[3][0], named.chromaticities[3][1]);
    // Must follow the line above, which would otherwise overwrite the engine's white point with
    // the row's zeros. A failure is only logged, and the object is still constructed.
    if (named.engineSpace >= 0 && !initWhitePoint(named.engineSpace))
        logError(text("Failed to initialize whitepoint for color space %1.", named.engineSpace));
}

// Sets up temporary matching parameters for the space and reads the white chromaticity back from
// them. The white point changes only after all three calls have succeeded.
bool DisplayColorSpace::initWhitePoint(int engineSpace) {
    RFStatus status = YK_OK;
    // Captures the status by reference, so the message shows the error of the call that has just
    // failed.
    const auto failed = [&](const char* call) { return logError(text("%1() failed; error = %2.", call, status)); };
    const MatchingParams params(YKDisplayMatchingParamsCreate(&status));
    if (status != YK_OK || !params)
        return failed("YKDisplayMatchingParamsCreate");
    YKDisplayMatchingParamsSetRGBColorSpace(params.get(), engineSpace, &status);
    if (status != YK_OK)
        return failed("YKDisplayMatchingParamsSetRGBColorSpace");
    const EngineColor white(YKDisplayMatchingParamsGetWhiteChromaticity(params.get(), &status));
    if (status != YK_OK)
        return failed("YKDisplayMatchingParamsGetWhiteChromaticity");
    whitePoint = white.get();
    return true;
}

QString DisplayColorSpace::name() const {
    return namedSpaces[colorSpace].name;
}

bool DisplayColorSpace::setPrimary(eChannel channel, double x, double y) {
    logMessage(text("set%1Primary(%2, %3)", channelNames[channel], x, y));
    return primaries[channel].setValue(x, y);
}

bool DisplayColorSpace::setWhitePoint(double x, double y) {
    logMessage(text("setWhitePoint(%1, %2)", x, y));
    whitePointKind = WHITE_XY;
    return whitePoint.setValue(x, y);
}

bool DisplayColorSpace::setWhitePointIlluminant(eCIEIlluminant illuminant) {
    whitePointIlluminant = illuminant;
    whitePointKind = WHITE_ILLUMINANT;
    return true;
}

bool DisplayColorSpace::setWhitePointIlluminant(const QString& name) {
    // The position in the list is cast to the enum, so the order of illuminantNames() has to
    // follow eCIEIlluminant: "D65" gives 2. An unlisted name gives -1 and changes nothing.
    const int index = illuminantNames().indexOf(name);
    return index >= 0 && setWhitePointIlluminant(eCIEIlluminant(index));
}

bool DisplayColorSpace::setWhitePointNative() {
    whitePointKind = WHITE_NATIVE;
    return true;
}

bool DisplayColorSpace::whitePointName(QString& name) const {
    if (whitePointKind != WHITE_ILLUMINANT)
        return false;
    // value() gives an empty string for an index outside the list, where operator[] would not be
    // allowed.
    name = illuminantNames().value(whitePointIlluminant);
    return true;
}

bool DisplayColorSpace::setGamma(double exponent) {
    logMessage(text("gamma(%1)", exponent));
    // Setting an exponent ends the sRGB curve. The other way round, setsRGBGamma() leaves the old
    // exponent in place, so the flag has to be looked at first.
    sRGBGamma = false;
    gamma = exponent;
    return true;
}

bool DisplayColorSpace::setsRGBGamma() {
    sRGBGamma = true;
    return true;
}

bool DisplayColorSpace::setLuminance(double candelas) {
    logMessage(text("setLuminance(%1)", candelas));
    nativeLuminance = false;
    luminance = candelas;
    return true;
}

bool DisplayColorSpace::setNativeLuminance() {
    logMessage("set native luminance");
    nativeLuminance = true;
    // Native luminance goes with the control at its full setting. The figure in luminance stays
    // what it was and doesn't count while the flag is set.
    brightness = 100;
    return true;
}

bool DisplayColorSpace::setTransferFunction(double exponent) {
    transferValue = exponent;
    return true;
}

bool DisplayColorSpace::setTransferFunction(const std::vector<double>& curve) {
    constexpr std::size_t steps = 1024;
    // A curve of another length is logged and the earlier one kept.
    if (curve.size() != steps)
        return logError(text("Transfer function requires %1 data points.", steps));
    transferCurve = curve;
    return true;
}

bool DisplayColorSpace::typeNotCustom(std::source_location where) const {
    // logError() gives false, so the negation lets a predefined space return true after the entry
    // is logged. The location passed on is the caller's.
    return !isCustom() && !logError("Cannot alter predefined colorspace.", where);
}

} // namespace calvera

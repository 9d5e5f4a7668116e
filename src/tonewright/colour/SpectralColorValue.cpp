/*
 * Holds a spectrum as factors, together with its wavelength range and calibration standard, and
 * converts it to other colour values. Samples enter through normalizeCoordinates(), which brings
 * percentages down to factors, or directly from an engine colour, whose range init() then reads.
 * Conversions out follow two patterns: some hand the samples to the engine with their own
 * wavelengths, others first move them to the standard range through coordinates(), since the
 * engine otherwise infers wavelengths from the number of samples. The range and the samples must
 * therefore always change together.
 */
#include "colour/SpectralColorValue.h"

#include "colour/ColorToolsLogger.h"
#include "colour/CoordinateChecks.h"
#include "colour/DensityColorValue.h"
#include "colour/DeviceCalibrationStandards.h"
#include "colour/LabColorValue.h"
#include "colour/LabConversion.h"
#include "colour/RgbColorValue.h"
#include "colour/XYZColorValue.h"

#include "colour/ProfilesDirectory.h"
#include "vocabulary/IlluminantTypes.h"

#include <refrax/colour.h>
#include <refrax/corvane_standard.h>

#include <algorithm>

namespace YKCT {
namespace {

// The engine reads as many samples as these whole wavelengths promise.
struct EngineRange {
    // Fractions are cut off, since the engine calls take whole wavelengths.
    explicit EngineRange(const SpectralRange& range)
        : first(int(range.first))
        , last(int(range.last))
        , interval(int(range.interval)) {}
    bool isHeldBy(const QVector<double>& samples) const {
        // The engine gets a bare pointer without a length, so too few samples would make it read
        // past the end. From 400 to 700 by 10 it reads 300 / 10 + 1 = 31 samples. Testing the
        // interval first also prevents a division by zero.
        return interval > 0 && last >= first && (last - first) / interval + 1 <= samples.size();
    }
    int first, last, interval;
};

// The engine isn't told the wavelengths of a colour: it knows them by the number of samples.
bool isKnownToEngine(const SpectralRange& range) {
    // Each entry gives count, first wavelength and interval: 31 samples from 400 by 10 end at 700,
    // 41 from 380 by 10 end at 780.
    constexpr SpectralRange known[] = {{31, 400, 10}, standardRange, {41, 380, 10}};
    return std::find(std::begin(known), std::end(known), range) != std::end(known);
}

// The caller owns the definition and has to release it; kinds without one give null.
_YKColorSpaceDefinition* createDensityDefinition(YKColorSpace kind) {
    switch (kind) {
    case YK_DENSITY_VISUAL:
        return YKCreate_ISO_Density_Visual_ColorSpaceDefinition();
    case YK_DENSITY_TYPE1:
        return YKCreate_ISO_Density_Type1_ColorSpaceDefinition();
    case YK_DENSITY_TYPE2:
        return YKCreate_ISO_Density_Type2_ColorSpaceDefinition();
    case YK_DENSITY_A:
        return YKCreate_ISO_Density_Status_A_ColorSpaceDefinition();
    case YK_DENSITY_M:
        return YKCreate_ISO_Density_Status_M_ColorSpaceDefinition();
    case YK_DENSITY_T:
        return YKCreate_ISO_Density_Status_T_ColorSpaceDefinition();
    case YK_DENSITY_E:
        return YKCreate_ISO_Density_Status_E_ColorSpaceDefinition();
    case YK_DENSITY_I:
        return YKCreate_ISO_Density_Status_I_ColorSpaceDefinition();
    default:
        return nullptr;
    }
}

} // namespace

SpectralColorValue::SpectralColorValue()
    : ColorValue(YK_SPECTRAL) {}

SpectralColorValue::SpectralColorValue(const QVector<double>& samples, eDeviceCalibrationStandard standard)
    : SpectralColorValue(samples, standardRange, standard) {}

SpectralColorValue::SpectralColorValue(const QVector<double>& samples, const SpectralRange& range,
                                       eDeviceCalibrationStandard standard)
    : ColorValue(YK_SPECTRAL)
    , _range(range)
    , _calibrationStandard(standard) {
    normalizeCoordinates(samples);
    SpectralColorValue::checkCoordinates(coordinates()); // says so when the value stayed empty
}

// Null leaves the value unchanged. Otherwise the base takes the colour first, and init() then adds
// what only a spectrum has, its wavelengths.
SpectralColorValue& SpectralColorValue::operator=(_YKColor* color) {
    if (!color)
        return *this;
    ColorValue::operator=(color);
    init(color);
    return *this;
}

// Takes over the range and the standard but not the samples, which are kept by the base class.
void SpectralColorValue::copy(const SpectralColorValue& other) {
    _range = other._range;
    _calibrationStandard = other._calibrationStandard;
}

// Works on local variables and writes the members only at the end, so a colour that fails a check
// leaves the previous range and standard in place.
void SpectralColorValue::init(_YKColor* color) {
    if (!color || !checkColorSpace(color))
        return;
    RFStatus status = YK_OK;
    const int count = YKColorGetNumberOfCoordinates(color, &status);
    if (status != YK_OK)
        return logError({});
    double first = 0.0, last = 0.0, interval = 0.0;
    YKColorGetSpectralParams(color, &first, &last, &interval, &status);
    // The last wavelength follows from the other three numbers and must agree with the engine's:
    // 31 samples from 400 by 10 end at 700, so a reported end of 730 is refused.
    const SpectralRange range(count, first, interval);
    if (status != YK_OK || range.last != last)
        return logError({});
    _range = range;
    _calibrationStandard = CalibrationStandard_YKGA;
}

bool SpectralColorValue::normalizeCoordinates(const QVector<double>& samples) {
    constexpr double largestFactor = 2.0;
    // One sample above 2 marks the whole spectrum as percentages. Factors may exceed 1, as on
    // fluorescent paper, so the limit lies higher: {0.4, 1.3} stays as it is, while {45, 80}
    // becomes {0.45, 0.8}.
    const bool isPercent =
        std::any_of(samples.begin(), samples.end(), [](double sample) { return sample > largestFactor; });
    QVector<double> factors = samples;
    if (isPercent) {
        // All samples are scaled, the small ones too: in {1.5, 60} the first is 1.5 percent and
        // becomes 0.015.
        for (double& factor : factors)
            factor *= 0.01;
    }
    if (setCoordinates(factors))
        return true;
    logError(QStringLiteral("SpectralColorValue::setCoordinates() failed."));
    return false;
}

// The standard changes only once the samples are accepted, so that it keeps describing the samples
// held.
bool SpectralColorValue::setCoordinates(const QVector<double>& samples, eDeviceCalibrationStandard standard) {
    if (!normalizeCoordinates(samples))
        return false;
    _calibrationStandard = standard;
    return true;
}

bool SpectralColorValue::setCoordinates(const QVector<double>& samples, const SpectralRange& range,
                                        eDeviceCalibrationStandard standard) {
    // checkCoordinates() compares the number of samples with _range, so the new range has to be in
    // place before they arrive.
    _range = range;
    return setCoordinates(samples, standard);
}

// Moves the samples to another range with the same interval. Results are appended, so out has to
// be empty at the start if it is to match the wanted range.
bool SpectralColorValue::coordinates(const SpectralRange& wanted, QVector<double>& out) const {
    const QVector<double>& samples = coordinates();
    const int count = int(wanted.count);
    // The interval is a divisor further down, and the count is bounded before it decides how much
    // gets appended.
    if (count < 1 || count > 4096 || wanted.interval <= 0) {
        logError(QStringLiteral("SpectralColorValue::coordinates(): Bad range: count=%1.").arg(count));
        return false;
    }
    if (samples.isEmpty()) {
        logError(QStringLiteral("SpectralColorValue::coordinates(): No spectral data."));
        return false;
    }
    // The stored samples must cover at least 400 to 700, which limits how much of the result can
    // consist of repeated end values.
    if (_range.first < 0 || _range.first > 400 || _range.last < 700) {
        logError(QStringLiteral("SpectralColorValue::coordinates(): Bad spectral data: start=%1, end=%2")
                     .arg(_range.first)
                     .arg(_range.last));
        return false;
    }

    // Both sides have the same interval, so that samples only move; the end values stand in for what wasn't measured.
    const int wantedLast = int((count - 1) * wanted.interval + wanted.first);
    // Indices count from the first stored sample and may lie outside. With 31 samples from 400 to
    // 700 and 36 wanted from 380 to 730, begin is -2 and end is 31 + 3 = 34. That makes 36 steps,
    // of which two repeat the first sample and three the last.
    const int begin = int((wanted.first - _range.first) / wanted.interval);
    const int end = int(samples.size() + (wantedLast - _range.last) / wanted.interval);
    // A wanted range inside the stored one simply cuts: 41 samples from 380 to 780, wanted from
    // 400 to 700, run from index 2 to 32 and give 31.
    for (int i = begin; i < end; ++i)
        out.append(samples[std::clamp(i, 0, int(samples.size()) - 1)]);
    return true;
}

// Answers false and leaves the value alone when there is nothing to convert, which includes a
// target that equals the present standard. Callers that accept this case have to test for it
// themselves, as convertTo() does.
bool SpectralColorValue::convertCalibration(eDeviceCalibrationStandard target) {
    const auto hasNoConversion = [](eDeviceCalibrationStandard standard) {
        return standard == CalibrationStandard_Unset || standard == CalibrationStandard_Unknown ||
               standard == CalibrationStandard_NIST;
    };
    constexpr int neverATarget = 6;
    if (target == _calibrationStandard || hasNoConversion(_calibrationStandard) || hasNoConversion(target) ||
        target == neverATarget)
        return false;

    const auto& engineCodes = DeviceCalibrationStandards::getCorvaneCalibrationMap();
    // The transform reads and writes the same buffer. It is a copy, so a failed transform leaves
    // the samples of this value untouched.
    QVector<double> samples = coordinates();
    double* data = samples.data();
    if (!YKCalTransform(data, samples.size(), engineCodes.value(_calibrationStandard), engineCodes.value(target), 0,
                        data)) {
        logError(QStringLiteral("SpectralColorValue::convertCalibration(): Transform failed."));
        return false;
    }
    // The label follows the samples: it changes only when the converted ones were accepted.
    if (normalizeCoordinates(samples))
        _calibrationStandard = target;
    return true;
}

// Moves the samples to the wanted range first and converts the calibration second, working inside
// out. If only the second step fails, out holds the moved samples under their original standard.
bool SpectralColorValue::convertTo(SpectralColorValue& out, const SpectralRange& range,
                                   eDeviceCalibrationStandard standard) const {
    QVector<double> samples;
    if (!coordinates(range, samples))
        return false;
    // Set before the samples, because their number is judged by the range of out.
    out._range = range;
    if (!out.normalizeCoordinates(samples))
        return false;
    // convertCalibration() starts from the standard that out names, so the samples must first be
    // labelled with the one they come from.
    out._calibrationStandard = _calibrationStandard;
    return standard == _calibrationStandard || out.convertCalibration(standard);
}

bool SpectralColorValue::convertTo(XYZColorValue& xyz, YKMeasurementType type) const {
    RFStatus status = YK_OK;
    // Only the number of samples goes along, not their wavelengths, so the engine has to infer
    // these from the count.
    const EngineColor result(YKConvertSpectralToXyz(coordinates().constData(), 0, type, coordinates().size(), &status));
    if (!result || status != YK_OK)
        return failed("SpectralColorValue::convertTo(): YKConvertSpectralToXyz failed: %1", status);
    xyz = result.get();
    return true;
}

bool SpectralColorValue::convertTo(LabColorValue& lab, YKIlluminantType illuminant, YKObserverType observer) const {
    // Of the observer codes, 0 stands for the 2 degree observer and 1 for the 10 degree one, as
    // the engine call below translates them.
    if (observer != 0 && observer != 1) {
        logError(QStringLiteral("SpectralColorValue::convertTo(Lab): Unsupported observer %1.").arg(observer));
        return false;
    }
    // An illuminant missing from the map yields an empty name, which is how unsupported ones are
    // recognised.
    const QString name = IlluminantTypes::getRefraxIlluminantMap().value(illuminant);
    if (name.isEmpty()) {
        logError(QStringLiteral("SpectralColorValue::convertTo(Lab): Unsupported illuminant %1.").arg(illuminant));
        return false;
    }

    const EngineRange range(_range);
    // Starts as an error, so that a spectrum with too few samples, for which the engine is not
    // called, is reported like a failed conversion.
    RFStatus status = YK_BAD_PARAMETER;
    EngineColor result;
    if (range.isHeldBy(coordinates())) {
        result.reset(YKConvertSpectralToLabWithIlluminant(coordinates().constData(), name.toUtf8().constData(),
                                                          observer == 0 ? 2 : 10, range.first, range.last,
                                                          range.interval, &status));
    }
    if (!result || status != YK_OK) {
        return failed("SpectralColorValue::convertTo(Lab): YKConvertSpectralToLabWithIlluminant() failed. Error=%1.",
                      status);
    }
    lab = result.get();
    // Lab numbers mean nothing without their illuminant and observer, so the result carries those
    // it was computed for.
    lab.setConditions(illuminant, observer);
    return true;
}

// Gives the engine a colour whose wavelengths it can infer. Empty values and ranges it knows go
// the ordinary way; others are moved to the standard range first.
_YKColor* SpectralColorValue::ykUpdate() {
    if (!hasCoordinates() || isKnownToEngine(_range))
        return ColorValue::ykUpdate();
    QVector<double> samples;
    // Samples can only be moved between ranges of equal interval; with another one, the list stays
    // empty.
    if (_range.interval == standardRange.interval)
        coordinates(standardRange, samples);
    return makeEngineColor(samples); // empty when they don't reach the standard range
}

// Answers null when the samples cannot be brought to the standard range, so callers have to test
// the result.
EngineColor SpectralColorValue::standardColor() const {
    QVector<double> samples;
    // The count also exposes a different interval, which coordinates() does not check: samples at
    // a finer one come out too many.
    if (!coordinates(standardRange, samples) || samples.size() != standardRange.count)
        return {};
    return EngineColor(YKColorCreate(samples.constData(), samples.size(), YK_SPECTRAL, 0));
}

bool SpectralColorValue::convertTo(LabColorValue& lab, const ViewingLight& lighting,
                                   ChromaticAdaptationType adaptation) const {
    return convertToLab(standardColor(), lighting, adaptation, lab, "SpectralColorValue");
}

bool SpectralColorValue::convertTo(DensityColorValue& density) const {
    const YKColorSpace kind = density.colorSpace();
    // Counts on the density codes lying together between these two. A code in between that has no
    // definition is caught by the null test after createDensityDefinition().
    if (kind < YK_DENSITY_VISUAL || kind > YK_DENSITY_I) {
        logError(QStringLiteral("SpectralColorValue::convertTo(): Invalid density color space"));
        return false;
    }
    const EngineSpaceDefinition definition(createDensityDefinition(kind));
    if (!definition) {
        logError(QStringLiteral("SpectralColorValue::convertTo(): No definition of density %1.").arg(kind));
        return false;
    }
    const EngineColor color = standardColor();
    if (!color) {
        logError(QStringLiteral("SpectralColorValue::convertTo(): YKColorCreate() failed."));
        return false;
    }
    RFStatus status = YK_OK;
    // The engine converts lists of colours, so a single one is passed as the address of its
    // pointer and a count of 1.
    _YKColor* source = color.get();
    const EngineColor result =
        takeOnlyColor(YKConvertColorsWithColorSpaceDefinition(&source, 1, definition.get(), &status));
    if (!result || status != YK_OK) {
        logError(QStringLiteral("SpectralColorValue::convertTo(): YKConvertColorsWithColorSpaceDefinition() failed."));
        return false;
    }
    density = result.get();
    return true;
}

// Uses the spectrum with its own wavelengths under D50 and the 2 degree observer. convertToSRGB()
// takes another road, with D65 and a Bradford adaptation.
bool SpectralColorValue::convertToSrgb(RgbColorValue& rgb) {
    const EngineRange range(_range);
    // As in the conversion to Lab, the initial error stands when the engine call is skipped for
    // lack of samples.
    RFStatus status = YK_BAD_PARAMETER;
    EngineColor result;
    if (range.isHeldBy(coordinates())) {
        result.reset(YKConvertSpectralToSrgb(coordinates().constData(), "D50", 2, range.first, range.last,
                                             range.interval, &status));
    }
    if (!result || status != YK_OK)
        return failed("SpectralColorValue::convertTo(sRGB): YKConvertSpectralToSrgb() failed. Error=%1.", status);
    rgb = result.get();
    return true;
}

bool SpectralColorValue::convertToSRGB(QColor& color) {
    const EngineSpaceDefinition sRGB(YKCreate_sRGB_ColorSpaceDefinition());
    const EngineIlluminant illuminant(YKIlluminantCreateForStandard(YK_ILLUMINANT_D65));
    RFStatus status = YK_OK;
    // ykUpdate() supplies a colour in a range that the engine can recognise, since this call names
    // no wavelengths either.
    _YKColor* source = ykUpdate();
    const EngineColor result = takeOnlyColor(YKConvertColorsWithColorSpaceDefinitionAndChromaticAdaptation(
        &source, 1, illuminant.get(), sRGB.get(), YK_ADAPT_BRADFORD, &status));
    if (!result || status != YK_OK) {
        return failed("SpectralColorValue::convertToSRGB(); Error calling "
                      "YKConvertColorsWithColorSpaceDefinitionAndChromaticAdaptation(). ErrorCode [%1]",
                      status);
    }
    RgbColorValue rgb;
    rgb = result.get();
    // Passes through the conversion operator of RgbColorValue, which scales 0 to 255 down to 0 to
    // 1 and clamps what lies outside.
    color = rgb;
    return true;
}

bool SpectralColorValue::convertToDisplayRGB(int display, QColor& color) {
    LabColorValue lab;
    // A fresh Lab value brings its default illuminant and observer, and the spectrum is computed
    // for just these.
    if (!convertTo(lab, lab.illuminant(), lab.observer()))
        return false;
    color = lab.displayRGB(display);
    return true;
}

bool SpectralColorValue::convertToD50(LabColorValue& lab, XYZColorValue& luminance,
                                      const QVector<double>& adaptationMatrix) {
    const int count = coordinates().size();
    if (count != 31 && count != 36) {
        logError(QStringLiteral("This spectral has %1 coordinates. Conversion to Lab D50 is only supported for "
                                "emissive spectrals of 31 or 36 coordinates.")
                     .arg(count));
    }
    return convertDisplayMeasurementToLab(*this, luminance, adaptationMatrix, lab);
}

// The number is written even when the engine reports an error, so it only counts if the answer is
// true.
bool SpectralColorValue::colorTemperature(double& kelvin) {
    RFStatus status = YK_OK;
    kelvin = YKGetColorTempFromSpectralEmissive(ykUpdate(), &status);
    return status == YK_OK || failed("SpectralColorValue::colorTemperature. Failed to convert spectral to "
                                     "colorTemperature. ErrorCode [%1]",
                                     status);
}

// An engine error is logged but not visible in the result, which is the engine's number as it
// came.
double SpectralColorValue::lux() const {
    RFStatus status = YK_OK;
    const double lux = YKGetLUXFromEmissiveSpectral31Or36(coordinates().constData(), 1, coordinates().size(), &status);
    if (status != YK_OK)
        failed("SpectralColorValue::lux. Failed to convert spectral to LUX. ErrorCode [%1]", status);
    return lux;
}

// ProfilesDirectory has no profile for spectra, so the one for Lab is answered.
QString SpectralColorValue::inputProfile() const {
    return ProfilesDirectory::getInstance()->getLabProfilePath();
}

// Gives the caller something to paint in either case: white when the conversion fails, with false
// to tell the difference.
bool SpectralColorValue::setDisplayRGB(int display, QColor& color) {
    if (convertToDisplayRGB(display, color))
        return true;
    color = Qt::white;
    return false;
}

bool SpectralColorValue::checkColorSpace(YKColorSpace space) {
    return checkSpace(space == YK_SPECTRAL, "SpectralColorValue", "Spectral", space);
}

// Judges the number of samples alone, against the range set at that moment; their values are not
// looked at.
bool SpectralColorValue::checkCoordinates(const QVector<double>& samples) const {
    if (samples.size() == int(_range.count))
        return true;
    logError(QStringLiteral("SpectralColorValue: Expected %1 coordinates, got %2.")
                 .arg(int(_range.count))
                 .arg(samples.size()));
    return false;
}

} // namespace YKCT

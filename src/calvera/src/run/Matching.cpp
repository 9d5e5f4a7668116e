/*
 * Hands the target colour space and the measured patches to the colour engine and takes its
 * correction back as a pre table, a matrix and a post table. init() fills a parameter object and
 * makes from it the matching object that the later steps work on. Then come rounds of
 * getTargetPatches() and setMeasuredPatches(), next buildColorTransform(), and after it getLuts(),
 * getColorMatrix() and getDriveOfWhite(). Failures while the parameters are set are thrown as
 * CalException; init() turns them into false, which is how the later steps report theirs.
 */
#include "run/Matching.h"

#include "controller/DisplayController.h"
#include "log/Logger.h"

#include <QScopeGuard>
#include <algorithm>
#include <cmath>

namespace calvera {
namespace {

// For callers that report by return value: a bad status is logged with the call's name and gives
// false, where CHECKED throws.
bool succeeded(RFStatus status, const char* call) {
    return status == YK_OK || logError(text("%1() failed. Error = %2.", call, status));
}

// Calls an engine function that ends in a status; raises CalException when that isn't good.
#define CHECKED(function, ...)                                                                                         \
    do {                                                                                                               \
        RFStatus status = YK_OK;                                                                                       \
        function(__VA_ARGS__, &status);                                                                                \
        require(status == YK_OK, text("%1() failed. Error = %2.", #function, status));                                 \
    } while (false)

// A function's name, and itself.
#define NAMED(function) #function, function

// Full scale is held just under 1, and nothing beyond it may wrap around.
unsigned short tableEntry(double value) {
    // The product is cut off, not rounded: 0.5 gives 32767, and 1 or 1.7 gives 65528. A negative
    // value gives 0, and so does NaN, because it fails both comparisons.
    return (value >= 1 ? 0.9999 : value > 0 ? value : 0) * 65535;
}

} // namespace

bool Matching::init(DisplayController& controller) {
    try {
        initMatchingParameters(controller);
    } catch (const CalException& failure) {
        return logError(failure.message);
    }
    RFStatus status = YK_OK;
    // Made only now, since the engine builds it from the finished parameters.
    _object.reset(YKDisplayMatchingObjectRefCreate(_params.get(), &status));
    return succeeded(status, "YKDisplayMatchingObjectRefCreate");
}

void Matching::initMatchingParameters(DisplayController& controller) {
    require(controller.target(), "Cannot initialize color matching: no color space.");
    DisplayColorSpace target = *controller.target(); // making engine colours changes it
    RFStatus created = YK_OK;
    _params.reset(YKDisplayMatchingParamsCreate(&created));
    require(created == YK_OK, text("YKDisplayMatchingParamsCreate() failed. Error = %1.", created));
    auto* const params = _params.get();
    // getLuts() is later asked for tables of these same lengths, so both must come from
    // lutCount().
    CHECKED(YKDisplayMatchingParamsSetNumberOfPreLutSteps, params, controller.lutCount(PRE_LUT));
    CHECKED(YKDisplayMatchingParamsSetNumberOfPostLutSteps, params, controller.lutCount(POST_LUT));

    setPrimaries(target);
    // The do/while in CHECKED makes each call a single statement, which is why it can stand before
    // an else without braces.
    if (target.sRGBGamma)
        CHECKED(YKDisplayMatchingParamsSetSRGBGamma, params);
    else
        CHECKED(YKDisplayMatchingParamsSetGamma, params, target.gamma);
    setWhitePoint(target);
    if (controller.contrastRatio)
        CHECKED(YKDisplayMatchingParamsSetContrastRatio, params, *controller.contrastRatio);
    else
        CHECKED(YKDisplayMatchingParamsSetBlackPointToMinimumNeutral, params);
    // Reading the values back is a check as well: a getter that fails throws, and init() fails
    // with it.
    reportColorSpaceParameters();

    if (!controller.useCoefficientScaling())
        return;
    const auto& bounds = controller.matrixBounds;
    CHECKED(YKDisplayMatchingParamsSetMinimumMatrixDiagonalValue, params, bounds.minDiagonal);
    CHECKED(YKDisplayMatchingParamsSetMaximumMatrixDiagonalValue, params, bounds.maxDiagonal);
    CHECKED(YKDisplayMatchingParamsSetMinimumMatrixNonDiagonalValue, params, bounds.min);
    CHECKED(YKDisplayMatchingParamsSetMaximumMatrixNonDiagonalValue, params, bounds.max);
}

void Matching::setPrimaries(DisplayColorSpace& target) {
    if (!DisplayColorSpace::isNonRefrax(target.colorSpace)) {
        CHECKED(YKDisplayMatchingParamsSetRGBColorSpace, _params.get(),
                DisplayColorSpace::ykColorSpace(target.colorSpace));
        return;
    }
    // Indexed by channel below, so the order must stay red, green, blue.
    constexpr std::array setters{YKDisplayMatchingParamsSetRedChromaticity, YKDisplayMatchingParamsSetGreenChromaticity,
                                 YKDisplayMatchingParamsSetBlueChromaticity};
    for (const eChannel channel : channels) {
        RFStatus status = YK_OK;
        setters[channel](_params.get(), target.primaries[channel], &status);
        require(status == YK_OK, text("Failed to set %1 chromaticity for colorspace %2.",
                                      QString(channelNames[channel]).toLower(), target.colorSpace));
    }
}

void Matching::setWhitePoint(DisplayColorSpace& target) {
    // Starts as an error, so that an illuminant outside D50 to D75, for which no setter is called,
    // ends in the exception below.
    RFStatus status = YK_WHITE_POINT_ERROR;
    const auto illuminant = target.whitePointIlluminant; // the engine counts them from 1
    if (target.whitePointKind == DisplayColorSpace::WHITE_NATIVE)
        YKDisplayMatchingParamsSetWhiteChromaticityToNative(_params.get(), true, &status);
    else if (target.whitePointKind == DisplayColorSpace::WHITE_XY)
        YKDisplayMatchingParamsSetWhiteChromaticity(_params.get(), target.whitePoint, &status);
    else if (illuminant >= ColorCalibrator::CIE_D50 && illuminant <= ColorCalibrator::CIE_D75)
        YKDisplayMatchingParamsSetWhiteChromaticityToStandard(_params.get(), illuminant + 1, &status);
    require(status == YK_OK, text("Failed to set white point. Error Code: %1", status));
}

void Matching::reportColorSpaceParameters() const {
    struct Chromaticity {
        const char *label, *call;
        _YKColor* (*get)(_YKDisplayMatchingParams*, RFStatus*);
    };
    static constexpr Chromaticity chromaticities[] = {
        {"    red", NAMED(YKDisplayMatchingParamsGetRedChromaticity)},
        {"  green", NAMED(YKDisplayMatchingParamsGetGreenChromaticity)},
        {"   blue", NAMED(YKDisplayMatchingParamsGetBlueChromaticity)},
        {"  white", NAMED(YKDisplayMatchingParamsGetWhiteChromaticity)},
    };
    RFStatus status = YK_OK;
    // The getters share one status, so it is checked after each of them, before the result is
    // used.
    const auto check = [&](const char* call) {
        require(status == YK_OK || logError(text("%1 failed, error = %2.", call, status)),
                "reportColorspaceParameters() failed.");
    };
    logMessage("Calibrate to colorspace -----------------------------------------");
    for (const auto& [label, call, get] : chromaticities) {
        const EngineColor color(get(_params.get(), &status));
        check(call);
        CVAL::xyColorValue value;
        value = color.get();
        logMessage(text("%1: x=%2, y=%3", label, value.x(), value.y()));
    }
    const int kind = YKDisplayMatchingParamsGetWhiteChromaticityIlluminantType(_params.get(), &status);
    check("YKDisplayMatchingParamsGetWhiteChromaticityIlluminantType");
    const bool native = YKDisplayMatchingParamsGetWhiteChromaticityToNative(_params.get(), &status);
    check("YKDisplayMatchingParamsGetWhiteChromaticityToNative");
    // Indexed by the engine's own number, where D50 is 1, in line with the illuminant + 1 in
    // setWhitePoint(). A number beyond the list is shown as Other.
    const QStringList kinds{"Custom", "D50", "D55", "D65", "D75"};
    logMessage(text("    %1 whitepoint", native ? QString("Native") : kinds.value(kind, "Other")));
    logMessage("-----------------------------------------------------------------");
}

// Appends to the list and doesn't clear it: with 10 patches there and 5 new targets it ends with
// 15, and the next round measures the old ones again. A failed call leaves the list as it was.
bool Matching::getTargetPatches(Patches& patches) {
    RFStatus status = YK_OK;
    int count = 0;
    _YKColor** const targets = YKDisplayMatchingObjectGetNextTarget(_object.get(), &count, &status);
    if (!succeeded(status, "YKDisplayMatchingObjectGetNextTarget"))
        return false;
    for (int i = 0; i < count; ++i) {
        patches.append({CVAL::RgbColorValue(), CVAL::YxyColorValue()});
        patches.last().target = targets[i];
    }
    // Only after the loop, which still reads the colours from this array.
    YKReleaseChart(targets, count);
    return true;
}

bool Matching::setMeasuredPatches(const Patches& patches) {
    QVector<_YKColor*> targets, measurements;
    // Set up before the extraction, so that colours already taken out are released even when the
    // second extraction fails. The vectors are captured by reference and joined only when the
    // guard runs.
    const auto release = qScopeGuard([&] { std::ranges::for_each(targets + measurements, YKColorRelease); });
    if (const CVAL::PatchVec colors(patches); !colors.ykTargets(targets) || !colors.ykMeasurements(measurements))
        return logError("Error extracting YKColorRefs from patches.");
    return succeeded(
        YKDisplayMatchingObjectSetPatches(_object.get(), targets.data(), measurements.data(), targets.size()),
        "YKDisplayMatchingObjectSetPatches");
}

// Needs the measured patches to be set; the tables and the matrix are fetched from its result.
bool Matching::buildColorTransform() {
    logMessage("Build color transform...");
    return succeeded(YKDisplayMatchingObjectBuildMatchingTransforms(_object.get()),
                     "YKDiplayMatchingObjectBuildMatchingTransforms");
}

// Straight ramps whose ends stand in the ratio 245 : 250 : 255. With 256 entries the last ones are
// 62965, 64250 and 65535. The std::max keeps a count of 1 from dividing by zero; its only entry is
// 0.
ChannelTables Matching::testWhitePointGetPostLUT(int count) {
    constexpr std::array white{245, 250, 255};
    ChannelTables tables;
    for (const eChannel channel : channels)
        for (int i = 0; i < count; ++i)
            tables[channel].push_back(65535. * i / std::max(count - 1, 1) * white[channel] / 255);
    return tables;
}

bool Matching::getLuts(eLut stage, int count, ChannelTables& tables) const {
    const bool pre = stage == PRE_LUT;
    std::array<std::vector<double>, 3> curves;
    // The engine writes through bare pointers, so each curve must have its full length beforehand.
    curves.fill(std::vector<double>(count));
    const auto get = pre ? YKDisplayMatchingGetPreLuts : YKDisplayMatchingGetPostLuts;
    if (!succeeded(get(_object.get(), curves[RED].data(), curves[GREEN].data(), curves[BLUE].data(), count),
                   pre ? "YKDisplayMatchingGetPreLuts" : "YKDisplayMatchingGetPostLuts"))
        return false;
    Logger::getInstance()->message(LOG_REFRAX,
                                   text("\n%1 LUTs ---------------------------------", pre ? "Pre" : "Post"),
                                   curves[RED], curves[GREEN], curves[BLUE]);
    // Reached only after the engine has succeeded; until then the caller's tables are untouched.
    for (const eChannel channel : channels) {
        tables[channel].resize(count);
        std::ranges::transform(curves[channel], tables[channel].begin(), tableEntry);
    }
    return true;
}

// Nine values, three for each output channel in turn, as getDriveOfWhite() reads them. The former
// content is gone even when the call fails.
bool Matching::getColorMatrix(std::vector<double>& matrix) const {
    matrix.assign(9, 0);
    return succeeded(YKDisplayMatchingGetMatrix(_object.get(), matrix.data()), "YKDisplayMatchingGetMatrix");
}

// Follows white through the matrix and the post table to the drive that the panel will get, on a
// scale of 0 to 255. A row of 0.7, 0.2 and 0.05 mixes to 0.95, which is place 971.85 in a table of
// 1024. Between entries of 62000 and 62100 that gives 62085, and divided by 257 about 241.6.
bool Matching::getDriveOfWhite(int postLutCount, std::array<double, 3>& drive) const {
    std::vector<double> matrix;
    ChannelTables post;
    if (!getColorMatrix(matrix) || !getLuts(POST_LUT, postLutCount, post))
        return false;
    for (const eChannel channel : channels) {
        const double mixed = matrix[3 * channel] + matrix[3 * channel + 1] + matrix[3 * channel + 2];
        const double place = std::clamp(mixed, 0., 1.) * (postLutCount - 1);
        // At full scale the place is the last entry, 1023 of 1024. Starting from 1022 with a share
        // of 1 gives that entry without reading past the end. The table must have at least two
        // entries.
        const int below = std::min(int(place), postLutCount - 2);
        // 65535 / 257 is 255. The result keeps its fraction; rounding is left to the caller.
        drive[channel] = std::lerp(post[channel][below], post[channel][below + 1], place - below) / 257;
    }
    return true;
}

} // namespace calvera

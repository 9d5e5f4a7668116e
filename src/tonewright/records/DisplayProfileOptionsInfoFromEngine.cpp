// The display options out of parameters of the colour engine, as DisplayProfileOptionsInfoToEngine.cpp writes them.
#include "colour/EngineHandles.h"
#include "colour/SpectralColorValue.h"
#include "colour/YxyColorValue.h"
#include "engine/CxfWrapper.h"
#include "engine/RefraxUtilities.h"
#include "foundation/Logger.h"
#include "records/AttributeText.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "vocabulary/ChromaticAdaptationTypes.h"
#include "vocabulary/DisplayInfo.h"
#include "vocabulary/Exception.h"

#include <refrax/colour.h>

#include <algorithm>

using AttributeText::toInt;
using AttributeText::toNumber;

namespace {

using Options = DisplayProfileOptionsInfo;

// The counterpart of measureModeName() in DisplayProfileOptionsInfoToEngine.cpp. Both use the map
// made with false, so a name is looked up in the same table it was written from. Change one and
// the other has to follow.
eMeasureMode measureMode(const QString& name) {
    return AttributeText::named(ModeTypes::getMeasureModeMap(false), name);
}

// Gives an empty list for a null color, so callers may pass on whatever the engine left in their
// pointer. Otherwise the list has as many numbers as the engine counts, three for a Y, x, y
// colour.
QList<double> coordinates(_YKColor* color) {
    QVector<double> values(color ? YKColorGetNumberOfCoordinates(color) : 0);
    // The engine writes into the buffer without being told its size, so the buffer is sized from
    // the engine's own count first. With a count of zero there is nothing to point to and the call
    // is left out.
    if (!values.isEmpty())
        YKColorGetCoordinates(color, values.data());
    return values.toList();
}

// Fills options from one set of parameters. Reading stops at what can't be read, which the log names.
class ParamsReader {
public:
    // Keeps the bare pointer and the reference and owns neither, so both have to outlive the
    // reader. Nothing is called here, which lets readMonitorTargets() build a reader before it
    // tests the pointer for null.
    ParamsReader(_YKProfileParams* params, Options& options)
        : _params(params)
        , _options(options) {}

    bool readDisplaySettings();
    bool readProfileSettings();
    bool readPatchSetSettings();
    // Uses the attributes but doesn't load them. Call it after readDisplaySettings() or
    // readPatchSetSettings(), which do; readProfileSettings() doesn't touch them.
    void readDisplay();

private:
    bool readAttributes(const QString& purpose);
    bool readTargets();
    bool readMonitorTargets();
    bool readLuminance();
    bool readPrimaries();
    bool readWhitePoint();
    void readSavedWhitePoint(_YKColor* color);
    bool readGamma();
    void readContrast();
    bool readResult(const QString& key, YKCT::XYZColorValue& result) const;

    // An engine function that takes the parameters first and a status last; logs its name when it fails.
    template<class Value, class Function>
    bool get(const char* name, Function function, Value& value) {
        // The engine's return value is converted to the type of the target, such as an int code to
        // a bool. The target is assigned even when the call fails, which does no lasting harm
        // because updateFromProfileRef() lets the reader fill a copy and drops it on failure.
        value = Value(function(_params, &_status));
        return succeeded(name);
    }
    template<class Function, class... Outs>
    bool getAll(const char* name, Function function, Outs*... outs) {
        // The engine fills the outs through their pointers. Their order has to be that of the
        // engine function, since the template passes them on as they come.
        function(_params, outs..., &_status);
        return succeeded(name);
    }
    bool succeeded(const char* name) const {
        return _status == YK_OK || Logger::display().fail(QStringLiteral("Error calling %1()").arg(name));
    }
    // The same for those whose failure ends the command.
    template<class Function>
    auto require(const char* name, Function function, const char* code = "error") {
        // Unlike get(), this throws, so a void method such as readContrast() can use it. The
        // exception passes through updateFromProfileRef() before anything is copied back, so the
        // object being updated keeps its old values.
        const auto value = function(_params, &_status);
        if (_status != YK_OK)
            throw Exception(Exception::Failure, QStringLiteral("%1() failed, %2 = %3.").arg(name, code).arg(_status));
        return value;
    }

    _YKProfileParams* const _params;
    Options& _options;
    // Filled by readAttributes() and read by nearly every other step. The nested reader in
    // readMonitorTargets() has a map of its own, so the two sets of attributes don't mix.
    AttributeMap _attributes;
    RFStatus _status = YK_OK; // of the last call
};

// The function's name is what the log says.
#define GET(function, value) get(#function, function, value)
#define GET_ALL(function, ...) getAll(#function, function, __VA_ARGS__)
// __VA_OPT__ adds the comma just when there is a further argument, the word that stands before the
// number in the message. REQUIRE(f) says "error = 5" and REQUIRE(f, "status") says "status = 5".
#define REQUIRE(function, ...) require(#function, function __VA_OPT__(, ) __VA_ARGS__)

bool ParamsReader::readAttributes(const QString& purpose) {
    // The handle owns the map for the length of this call, while the names and values are loaded
    // into _attributes. Three things count as failure: a bad status, a null map, and a map that
    // can't be unpacked. In the last case the number logged is still that of the successful engine
    // call.
    const EngineMap map(YKProfileDisplayParamsGetCustomAttributes(_params, &_status));
    if (_status == YK_OK && map && RefraxUtilities::loadCxf3NameValueMap(map.get(), _attributes))
        return true;
    return Logger::display().fail(
        QStringLiteral("Error unmarshaling custom attributes in %1 options from cxf. Error code: %2")
            .arg(purpose, QString::number(_status)));
}

// --- What the display is aimed at

bool ParamsReader::readDisplaySettings() {
    // The order matters: luminance and primaries both look into the attributes, which have to be
    // loaded by then. The first step that fails ends the reading.
    if (!readAttributes(QStringLiteral("display")) || !readLuminance() || !readPrimaries())
        return false;
    _options._useLinearVideoLuts = REQUIRE(YKProfileDisplayParamsGetApplyLinearVideoLuts);
    _options._monitorCalibration = _attributes.value(Options::MONITOR_CALIBRATION);
    // With linear video tables the white point and gamma in these parameters are just the native
    // ones set by writeLinearTables(). The real targets are then in a second set of parameters,
    // kept as text in an attribute.
    return _options._useLinearVideoLuts ? readMonitorTargets() : readTargets();
}

// What the display's own tables were made for. Older files don't say.
bool ParamsReader::readMonitorTargets() {
    const QString settings = _attributes.value(Options::MONITOR_TARGETS);
    // Not a failure: the luminance read by readDisplaySettings() stands, and the other targets
    // stay as they were in the options.
    if (settings.isEmpty())
        return true;
    const EngineHandle<_YKProfileParams> params(CxfWrapper::deSerializeDisplayProfileParamsFromCxf(settings));
    // The nested reader fills the same options, so its luminance replaces the one read from the
    // outer parameters. It calls the steps singly and not readDisplaySettings(), so the primaries
    // and _useLinearVideoLuts keep their outer values and the reading can't nest any deeper.
    ParamsReader reader(params.get(), _options);
    // The handle is tested first, because every step after it hands the pointer to the engine.
    // Text that can't be turned into parameters makes the whole reading fail, unlike text that
    // isn't there.
    return params && reader.readAttributes(QStringLiteral("display")) && reader.readLuminance() && reader.readTargets();
}

bool ParamsReader::readTargets() {
    if (!readWhitePoint() || !readGamma())
        return false;
    readContrast();
    // Case doesn't count, but any text other than the true value switches the correction off.
    _options._flareCorrect = _attributes.value(Options::FLARE_CORRECT_ATTRIBUTE)
                                 .compare(Options::TRUE_ATTRIBUTE_VALUE, Qt::CaseInsensitive) == 0;
    return GET(YKProfileDisplayParamsGetUseCIECAM02, _options._ambientSmartControl);
}

// The ambient light and the type are read for every kind of luminance. The numbers in the switch
// are those of luminanceTypes in DisplayProfileOptionsInfoToEngine.cpp, apart from 3, which that
// table leaves out because a saved measurement is set through a call of its own.
bool ParamsReader::readLuminance() {
    int type = 0;
    if (!GET(YKProfileDisplayParamsGetAmbient, _options._lux) || !GET(YKProfileDisplayParamsGetLuminanceType, type))
        return false;
    const QString lux = _attributes.value(CxfWrapper::qsLux);
    const auto readTarget = [this](eLuminanceSourceType source) {
        _options._luminanceSourceType = source;
        return GET(YKProfileDisplayParamsGetTargetLuminosity, _options._luminance);
    };
    switch (type) {
    case 0:
        return readTarget(LuminanceSourceType_Standard);
    case 1:
        return readTarget(LuminanceSourceType_Custom);
    case 2:
        // The display's own luminance has no target, and the writer sets none, so _luminance keeps
        // the value it had.
        _options._luminanceSourceType = LuminanceSourceType_Native;
        return true;
    case 3: {
        _options._luminanceSourceType = LuminanceSourceType_Saved;
        _YKUniString* file = nullptr;
        _YKColor* color = nullptr;
        // The result is held back instead of returned at once. The file name and the colour first
        // have to get their owners below, also when the call failed after setting one of them.
        const bool isRead = GET_ALL(YKProfileDisplayParamsGetMeasuredLuminance, &file, &color, &_options._luminance);
        _options._luminanceFile =
            RememberedFile(fromEngineText(EngineText(file).get()), _attributes.value(Options::LUMINANCE_FILE_SUM));
        _options._luminanceFileValues = coordinates(EngineColor(color).get());
        return isRead;
    }
    case 4:
        // Just a positive number replaces the ambient light of the engine. If the engine says 64
        // and the attribute 120, _lux becomes 120; if the attribute says 0, it stays 64.
        if (toNumber(lux) > 0)
            _options._lux = toNumber(lux);
        return readTarget(LuminanceSourceType_FromWhite);
    case 5:
        if (_attributes.contains(CxfWrapper::qsLumMeasurementMode))
            _options._luminanceMeasureMode = measureMode(_attributes[CxfWrapper::qsLumMeasurementMode]);
        // Here the attribute counts in ambient mode alone, and there a zero is taken as well,
        // unlike for a luminance derived from the white.
        if (_options._luminanceMeasureMode == MeasureMode_Ambient && !lux.isEmpty())
            _options._lux = toNumber(lux);
        return readTarget(LuminanceSourceType_Measured);
    default:
        return Logger::display().fail(QStringLiteral("unknown luminance type"));
    }
}

// A code, and behind that of a custom colour space its primaries.
bool ParamsReader::readPrimaries() {
    const QString text = _attributes.value(Options::RGB_PRIMARIES);
    // Tested before the split, since splitting an empty text gives one empty part, which would
    // pass for a code. The numbers are the x and y of the sRGB primaries.
    if (text.isEmpty()) {
        _options.setRGBColorSpace(RGBPrimaries_sRGB);
        _options.setRedPrimary(0.64, 0.33);
        _options.setGreenPrimary(0.30, 0.60);
        _options.setBluePrimary(0.15, 0.06);
        return true;
    }
    const QStringList parts = text.split(Options::RESULTS_SEPARATOR);
    // One part is a code alone, seven are a code and the x and y of red, green and blue, as
    // primariesText() joins them. Any other count fails the reading.
    if (parts.size() != 1 && parts.size() != 7)
        return false;
    const DisplayColorSpace* space = _options.setRGBColorSpace(eRGBPrimaries(toInt(parts[0])));
    // Six coordinates behind the code of a space that isn't custom are ignored. A custom code
    // standing alone is accepted and leaves the primaries as setRGBColorSpace() left them.
    if (parts.size() == 7 && space->isCustom()) {
        _options.setRedPrimary(toNumber(parts[1]), toNumber(parts[2]));
        _options.setGreenPrimary(toNumber(parts[3]), toNumber(parts[4]));
        _options.setBluePrimary(toNumber(parts[5]), toNumber(parts[6]));
    }
    return true;
}

bool ParamsReader::readWhitePoint() {
    int type = 0;
    if (!GET(YKProfileDisplayParamsGetWhitePointType, type))
        return false;
    _options._whitePointType = WhitePointTypes::convertFromYKType(type);
    double Y = 0, first = 0, second = 0;
    // Shared by the typed-in and the measured white. The white point is set even if the call
    // fails, then perhaps to zeros, but a false result makes updateFromProfileRef() drop the copy.
    const auto readYxy = [&] {
        const bool isRead = GET_ALL(YKProfileDisplayParamsGetWhiteYxy, &Y, &first, &second);
        _options.setWhitePoint(Y, first, second);
        return isRead;
    };
    switch (_options._whitePointType) {
    case WhitePointType_CIEIlluminant: {
        int illuminant = 0;
        const bool isRead = GET(YKProfileDisplayParamsGetWhitePointCIEIlluminant, illuminant);
        _options._cieIlluminant = WhitePointTypes::convertCIEIlluminantFromYKType(illuminant);
        return isRead;
    }
    case WhitePointType_Native:
        return true;
    case WhitePointType_xy:
        return readYxy();
    case WhitePointType_uv: {
        if (!GET_ALL(YKProfileDisplayParamsGetWhiteYupvp, &Y, &first, &second))
            return false;
        // From u' and v' to x = 9u' / sum and y = 4v' / sum. For u' = 0.1978 and v' = 0.4683 the
        // sum is 1.1868 - 7.4928 + 12 = 5.694, which gives x = 0.3126 and y = 0.3290. The u' and
        // v' themselves are stored as read, so writing them again needs no conversion back.
        const double sum = 6 * first - 16 * second + 12;
        _options.setWhitePoint(first, second);
        _options.setWhitePoint(Y, 9 * first / sum, 4 * second / sum);
        return true;
    }
    case WhitePointType_Temperature:
        return GET(YKProfileDisplayParamsGetWhitePointDaylightTemp, _options._colorTemperature);
    case WhitePointType_Saved: {
        _YKUniString* file = nullptr;
        _YKColor* color = nullptr;
        // As for the saved luminance, the result waits until file and color have owners.
        const bool isRead = GET_ALL(YKProfileDisplayParamsGetMeasuredWhitePoint, &file, &color);
        _options._whitePointFile =
            RememberedFile(fromEngineText(EngineText(file).get()), _attributes.value(Options::WHITE_POINT_FILE_SUM));
        readSavedWhitePoint(EngineColor(color).get());
        return isRead;
    }
    case WhitePointType_Measured:
        if (_attributes.contains(CxfWrapper::qsWhiteMeasurementMode))
            _options._whiteMeasureMode = measureMode(_attributes[CxfWrapper::qsWhiteMeasurementMode]);
        return readYxy();
    }
    return Logger::display().fail(QStringLiteral("Unknown  YKWhitepoint type"));
}

void ParamsReader::readSavedWhitePoint(_YKColor* color) {
    _options._whitePointFileValues.clear(); // of another file
    // A null colour counts as undefined, so neither branch runs and the white point stays as it
    // was, with the old file's values gone.
    const YKColorSpace space = color ? YKColorGetColorSpace(color) : YKColorSpace(YK_UNDEFINED);
    if (space == YK_YXY) {
        // Just the white point is set and _whitePointFileValues stays empty. For writeFromFile()
        // that is the sign to write the white point's Y, x and y instead of a spectrum.
        _options._whitePointYxy = coordinates(color);
    } else if (space == YK_SPECTRAL) {
        // The spectrum is kept whole so that it can be written again, and is also converted to Y,
        // x and y for the white point. If either conversion fails, the spectrum stays and the
        // white point isn't changed.
        _options._whitePointFileValues = coordinates(color);
        YKCT::SpectralColorValue spectrum;
        spectrum = color;
        YKCT::XYZColorValue xyz;
        YKCT::YxyColorValue yxy;
        constexpr YKMeasurementType emissive = 0;
        if (spectrum.convertTo(xyz, emissive) && xyz.convertTo(yxy))
            _options.setWhitePoint(yxy.Y(), yxy.x(), yxy.y());
    }
}

bool ParamsReader::readGamma() {
    int type = 0;
    if (!GET(YKProfileDisplayParamsGetGammaType, type))
        return false;
    _options._gammaType = GammaTypes::getEGammaType(type);
    // An sRGB curve has no exponent to read, so _gammaValue keeps its earlier value.
    if (_options._gammaType == GammaType_sRGB)
        return true;
    if (_options._gammaType != GammaType_Custom)
        return GET(YKProfileDisplayParamsGetGamma, _options._gammaValue);
    double a = 0, b = 0, c = 0, d = 0; // always those of a plain exponent
    return GET_ALL(YKProfileDisplayParamsGetCustomGamma, &_options._gammaValue, &a, &b, &c, &d);
}

void ParamsReader::readContrast() {
    _options._contrastRatioType = ContrastRatioTypes::fromAttribute(_attributes.value(Options::CONTRAST_RATIO_TYPE));
    if (_options._contrastRatioType == ContrastRatioType_PrinterProfile) {
        RememberedFile profile(_attributes.value(Options::PROFILE_FOR_CONTRAST_RATIO),
                               _attributes.value(Options::PROFILE_FOR_CONTRAST_RATIO_SUM));
        // If the profile is gone the type becomes custom, and the ratio read below stands in for
        // what the profile would have given. The options then keep the profile they had before.
        if (profile.look() != RememberedFile::State::Missing)
            _options._contrastRatioProfile = profile;
        else
            _options._contrastRatioType = ContrastRatioType_Custom;
    }
    const double ratio = REQUIRE(YKProfileDisplayParamsGetContrastRatio);
    // Clamped before the cast, because casting a double that doesn't fit an int is undefined.
    // 2.5e10 becomes 1000000000, -7 becomes -1, and 1000.6 loses its fraction and becomes 1000.
    _options._contrastRatio = int(std::clamp(ratio, -1.0, 1e9));
    // Asked for with every type, so a failure throws even where the value isn't used. It is stored
    // just for the two types that are given by a black point, each in its own field.
    const double black = REQUIRE(YKProfileDisplayParamsGetBlackLuminance, "status");
    if (_options._contrastRatioType == ContrastRatioType_MeasuredBlackPoint)
        _options._measuredBlackLuminance = black;
    else if (_options._contrastRatioType == ContrastRatioType_CustomBlackPoint)
        _options._customBlackLuminance = black;
}

// --- The profile

bool ParamsReader::readProfileSettings() {
    int version = 0, adaptation = 0, type = 0;
    // All three codes are read before one is converted, so a failure leaves the three options
    // untouched.
    if (!GET(YKProfileDisplayParamsGetProfileVersion, version) ||
        !GET(YKProfileDisplayParamsGetChromaticAdaptation, adaptation) ||
        !GET(YKProfileDisplayParamsGetProfileType, type))
        return false;
    _options._profileVersion = IccProfileVersionTypes::convertFromYKProfileVersion(version);
    _options._chromaticAdaptation = ChromaticAdaptationTypes::convertFromYKType(adaptation);
    _options._profileType = DisplayProfileTypes::convertFromYKType(type);
    return true;
}

// --- The patches and what they showed

bool ParamsReader::readPatchSetSettings() {
    if (!readAttributes(QStringLiteral("patch set")))
        return false;
    _options._extractedImagePath = RememberedFile(_attributes.value(Options::EXTRACTED_IMAGE_FILE_PATH_ATTRIBUTE),
                                                  _attributes.value(Options::EXTRACTED_IMAGE_FILE_SUM));
    _options._displayChartType = eDisplayChartType(toInt(_attributes.value(Options::DISPLAY_STANDARD_CHART_TYPE)));
    YKCT::XYZColorValue white, black;
    // White and black count as a pair: if one of them isn't three numbers, both become the default
    // colour, and a white without its black is never kept. The reading still succeeds.
    if (!readResult(Options::MEASURED_WHITE, white) || !readResult(Options::MEASURED_BLACK, black))
        white = black = YKCT::XYZColorValue();
    _options.setResults(white, black);
    return true;
}

// Earlier files don't say which it was.
void ParamsReader::readDisplay() {
    const QString name = _attributes.value(Options::DISPLAY_NAME),
                  unit = _attributes.value(Options::DISPLAY_HARDWARE_ID);
    // One of the two is enough to name a display, and the other then becomes empty. With neither,
    // the options keep the display they had.
    if (name.isEmpty() && unit.isEmpty())
        return;
    _options._displayName = name;
    _options._displayHardwareId = unit;
    _options._displayId = absentDisplay; // until it is found
}

bool ParamsReader::readResult(const QString& key, YKCT::XYZColorValue& result) const {
    // A missing key gives a single empty part and so fails the count. The result isn't touched in
    // that case.
    const QStringList parts = _attributes.value(key).split(Options::RESULTS_SEPARATOR);
    if (parts.size() != 3)
        return false;
    result = YKCT::XYZColorValue(toNumber(parts[0]), toNumber(parts[1]), toNumber(parts[2]));
    return true;
}

} // namespace

// Fills the options from engine parameters, all or nothing. The reader works on a copy, and this
// object changes after the last check has passed. Returns false for null parameters, for a step
// that fails and for values out of range; the calls made through REQUIRE throw instead.
bool DisplayProfileOptionsInfo::updateFromProfileRef(_YKProfileParams* params, eWorkflowStep step) {
    if (!params)
        return false;
    DisplayProfileOptionsInfo options(*this);
    options._primaries = _primaries;
    ParamsReader reader(params, options);
    const auto read = [&] {
        switch (step) {
        case WorkflowStep_DisplayProfileOptions:
            return reader.readDisplaySettings();
        case WorkflowStep_DisplayProfileSettings:
            return reader.readProfileSettings();
        case WorkflowStep_DisplayPatchSet:
            return reader.readPatchSetSettings();
        default:
            // Any other step reads everything. readDisplay() comes last because it relies on the
            // attributes readPatchSetSettings() has loaded.
            if (!reader.readDisplaySettings() || !reader.readProfileSettings() || !reader.readPatchSetSettings())
                return false;
            reader.readDisplay();
            return true;
        }
    };
    if (!read())
        return false;
    if (!options.isWithinRanges())
        return Logger::display().fail(QStringLiteral("A display option is outside its range."));
    copyFromAnotherInstance(options);
    _primaries = options._primaries;
    // Moved, as the copy isn't needed any more. If the copy has no colour space, this object keeps
    // its own.
    if (options._colorSpace)
        _colorSpace = std::move(options._colorSpace);
    const bool isSettings = step == WorkflowStep_DisplayProfileOptions || step == WorkflowStep_DisplayProfileSettings ||
                            step == WorkflowStep_DisplayPatchSet;
    if (!isSettings) // they come with measurements
        setMeasured();
    return true;
}

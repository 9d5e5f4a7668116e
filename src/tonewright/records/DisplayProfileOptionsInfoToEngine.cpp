// The display options as parameters of the colour engine. Documents and profiles carry them, and
// DisplayProfileOptionsInfoFromEngine.cpp reads them back.
#include "colour/EngineHandles.h"
#include "engine/CxfWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Logger.h"
#include "records/AttributeText.h"
#include "records/CalibratedMonitors.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/EngineCodes.h"
#include "vocabulary/ChromaticAdaptationTypes.h"
#include "vocabulary/Exception.h"

#include <refrax/colour.h>
#include <refrax/text.h>

using AttributeText::general;

namespace {

using Options = DisplayProfileOptionsInfo;

// The numbers are written with YKProfileDisplayParamsSetLuminanceType and come back in the switch
// of readLuminance(), so both places have to agree. A saved luminance has no entry:
// writeFromFile() deals with it before the table is asked.
constexpr EngineCode<eLuminanceSourceType> luminanceTypes[] = {
    {LuminanceSourceType_Standard, 0},  {LuminanceSourceType_Custom, 1},   {LuminanceSourceType_Native, 2},
    {LuminanceSourceType_FromWhite, 4}, {LuminanceSourceType_Measured, 5},
};

// Typed-in and measured whites go through the same engine call with Y, x and y. This last argument
// tells them apart when they are read back.
constexpr int xyWhitePoint = 3;
constexpr int measuredWhitePoint = 7;

// The separator is the one the reader splits at, so the count of numbers matters: three for a
// measured colour, and six behind a code for primaries. Even joined({0, 0, 0}) has three parts and
// is read as a colour.
QString joined(std::initializer_list<double> numbers) {
    QStringList texts;
    for (const double number : numbers)
        texts += general(number);
    return texts.join(Options::RESULTS_SEPARATOR);
}

QString measureModeName(eMeasureMode mode) {
    return ModeTypes::getMeasureModeMap(false).value(mode);
}

// One set of parameters while it is made. The first step that fails throws, with what it says.
class ParamsWriter {
public:
    // The options are held by reference and have to outlive the writer. Both projector workflows
    // count as a projector, which decides the display type and one entry of the metadata.
    ParamsWriter(const Options& options, eWorkflowType type)
        : _options(options)
        , _type(type)
        , _isProjector(type == WorkflowType_ProjectorProfile || type == WorkflowType_ProjectorProfileEasy) {}

    // Good for one call, since it moves the parameters out of the writer.
    EngineHandle<_YKProfileParams> write();

private:
    void writeValues();
    void writeMetadata();
    void writeMonitor();
    void writeAttributes();
    void writeTargets();      // the display is adjusted through the video card
    void writeLinearTables(); // or has tables of its own
    void writeGamma();
    // These three return false instead of throwing, and writeTargets() turns that into an
    // exception with a message of its own.
    bool writeLuminance();
    bool writeWhitePoint();
    bool writeFromFile(bool isWhitePoint);

    QList<double> whitePoint() const;
    QString primariesText() const;

    // A call of the engine that takes the parameters first and a status last, see SET.
    struct Call {
        // The outcome of a call that has already been made, with the function's name for the
        // message. It carries no status, so a message has to be made before the next engine call
        // overwrites _status.
        const char* function;
        bool isDone;
    };
    template<class Function, class... Arguments>
    bool set(Function function, Arguments... arguments) {
        // The parameters go first and the status last, around whatever the caller gives. _params
        // has to be set by then, which write() sees to.
        function(_params.get(), arguments..., &_status);
        return _status == YK_OK;
    }
    // What a failed call means, and what the log says of it
    void require(bool isDone, const QString& failure) const {
        // The %1 in the text is filled with _status, which is the code of the last engine call. If
        // a step failed for another reason, such as an unknown type, the number is still that of
        // the call before it.
        if (!isDone)
            throw Exception(Exception::Failure, failure.arg(_status));
    }
    void require(const Call& call) const { require(call.isDone, QString(call.function) + "() failed, status = %1."); }
    void requireTarget(const Call& call) const {
        require(call.isDone, QStringLiteral("Failed to call ") + call.function + " with error code: %1");
    }
    // The default argument is evaluated where succeeded() is called, so the log names the line of
    // the failed call and not this one.
    static bool succeeded(const Call& call, std::source_location where = std::source_location::current()) {
        return call.isDone || Logger::display().fail(QStringLiteral("Error calling %1()").arg(call.function), where);
    }

    void add(const EngineMap& map, const QString& key, const QString& value);
    void addAttribute(const QString& key, const QString& value) { add(_attributes, key, value); }
    // Without a sum no attribute is written, and the reader then finds no text under that key.
    void addSum(const QString& key, const RememberedFile& file) {
        if (!file.sum().isEmpty())
            addAttribute(key, file.sum());
    }

    const Options& _options;
    const eWorkflowType _type;
    const bool _isProjector;
    EngineHandle<_YKProfileParams> _params;
    // Shared with _params once writeAttributes() has handed it over, so the write steps for the
    // targets can go on adding to it.
    EngineMap _attributes;
    RFStatus _status = YK_OK; // of the last call
};

// The engine is called while the argument is evaluated, before require(), requireTarget() or
// succeeded() begins. _status is therefore the one of this call when they read it.
#define SET(function, ...) Call(#function, set(function __VA_OPT__(, ) __VA_ARGS__))

// Creates the parameters, writes what every display needs, and then one of two kinds of targets.
// writeAttributes() has to come before the targets, because both kinds add to the map it sets up.
// An exception on the way frees the parameters through their handle.
EngineHandle<_YKProfileParams> ParamsWriter::write() {
    _params.reset(YKProfileDisplayParamsCreate(&_status));
    // Both the status and the handle have to be good, as everything after this uses the pointer.
    require(Call{"YKProfileDisplayParamsCreate", _status == YK_OK && _params});
    writeValues();
    writeMetadata();
    writeMonitor();
    writeAttributes();
    if (_options._useLinearVideoLuts)
        writeLinearTables();
    else
        writeTargets();
    // _params is a member and not a local variable, so it isn't moved on return unless told to.
    return std::move(_params);
}

void ParamsWriter::writeValues() {
    // Native contrast is written as 0. This value lasts for a display with linear tables;
    // otherwise writeTargets() sets the ratio once more, from _contrastRatio.
    const bool isNativeContrast = _options._contrastRatioType == ContrastRatioType_Native;
    require(SET(YKProfileDisplayParamsSetContrastRatio, isNativeContrast ? 0.0 : _options._contrastRatio));
    // Written for every kind of contrast, while readContrast() stores it just for the two that are
    // given by a black point.
    require(SET(YKProfileDisplayParamsSetBlackLuminance, _options.targetBlackLuminance()));
    require(SET(YKProfileDisplayParamsSetNumIterativeGridPoints, _options.getGridPointForDisplayChartType()));
    require(SET(YKProfileDisplayParamsSetNumInitialPatchSet, _options.getStepsForDisplayChartType()));
    // There are two outcomes: version 2 stays 2 and anything else is written as 4.
    require(SET(YKProfileDisplayParamsSetProfileVersion, _options._profileVersion == IccProfileVersion_2 ? 2 : 4));
    require(SET(YKProfileDisplayParamsSetChromaticAdaptation,
                ChromaticAdaptationTypes::convertToYKType(_options._chromaticAdaptation)));
    require(SET(YKProfileDisplayParamsSetProfileType, DisplayProfileTypes::convertToYKType(_options._profileType)));
    require(SET(YKProfileDisplayParamsSetDisplayType, _isProjector ? 0 : 1));
}

// This map is apart from the custom attributes and goes into the parameters under a different
// call. All its entries are added before it is handed over.
void ParamsWriter::writeMetadata() {
    const EngineMap metadata(YKNameValueMapCreate(&_status));
    require(Call{"YKNameValueMapCreate", _status == YK_OK && metadata});
    RefraxSDKWrapper::attachChromaforgeMetadata(metadata.get(), _status);
    require(Call{"attachChromaforgeMetadata", _status == YK_OK});
    add(metadata, Options::MEASURED_AMBIENT, general(_options._lux));
    add(metadata, Options::PROJECTOR_PROFILE, AttributeText::flag(_isProjector));
    // The calibration is named here if the display really runs on linear tables and the name is a
    // known calibration, otherwise the entry says "none". The custom attribute of the same key
    // takes any name that isn't empty, so the two can differ.
    const bool isCalibrated =
        _options._useLinearVideoLuts && CalibratedMonitors::isCalibration(_options._monitorCalibration);
    add(metadata, Options::MONITOR_CALIBRATION, isCalibrated ? _options._monitorCalibration : QStringLiteral("none"));
    require(SET(YKProfileDisplayParamsSetDictTagMap, metadata.get()));
}

// Which monitor the profile is made for.
void ParamsWriter::writeMonitor() {
    require(SET(YKProfileDisplayParamsSetWrite_mmod_Tag, true));
    int manufacturer = 0, model = 0, serial = 0, date = 0;
    // Looks up the four numbers for the display's id. If that fails, the writing ends and no
    // parameters come out, so an id the engine can't resolve is enough to stop it.
    YKGet_mmod_TagInfo(_options._displayId, &manufacturer, &model, &serial, &date, &_status);
    require(Call{"YKGet_mmod_TagInfo", _status == YK_OK});
    require(SET(YKProfileDisplayParamsSet_mmod_TagInfo, manufacturer, model, serial, date));
}

void ParamsWriter::add(const EngineMap& map, const QString& key, const QString& value) {
    // The two engine texts are temporaries that live until the call returns. A failure names the
    // key, since many entries go through here and the function's name alone wouldn't tell which
    // one it was.
    YKNameValueMapAddValue(map.get(), engineText(key).get(), engineText(value).get(), &_status);
    if (_status != YK_OK)
        throw Exception(
            Exception::Failure,
            QStringLiteral("YKNameValueMapAddValue(%1) failed, status = %2.").arg(key, QString::number(_status)));
}

QString ParamsWriter::primariesText() const {
    const DisplayColorSpace* space = _options.colorSpace();
    // No colour space and a space without primaries both end up as the native code, so
    // RGBPrimaries_None is never written.
    const eRGBPrimaries primaries = space ? space->primaries() : RGBPrimaries_None;
    const QString code = QString::number(primaries == RGBPrimaries_None ? RGBPrimaries_Native : primaries);
    if (!space || !space->isCustom())
        return code;
    const auto [redX, redY] = _options.getRedPrimary();
    const auto [greenX, greenY] = _options.getGreenPrimary();
    const auto [blueX, blueY] = _options.getBluePrimary();
    // Code and six coordinates make the seven parts readPrimaries() asks for. Other spaces are
    // written as the code alone, since the code is enough to find their primaries again.
    return code + Options::RESULTS_SEPARATOR + joined({redX, redY, greenX, greenY, blueX, blueY});
}

void ParamsWriter::writeAttributes() {
    _attributes.reset(YKProfileDisplayParamsGetCustomAttributes(_params.get(), &_status));
    // The map decides, not the status: if the parameters have none yet, a new one is made, and
    // that one has to succeed.
    if (!_attributes) {
        _attributes.reset(YKNameValueMapCreate(&_status));
        require(Call{"YKNameValueMapCreate", _status == YK_OK && _attributes});
    }
    // Results that don't hold are written as three zeros and not left out. The entry then still
    // has the three parts readResult() counts, and reading it gives a colour of zeros.
    const auto result = [isTrue = _options.areResultsTrue()](const YKCT::XYZColorValue& xyz) {
        return isTrue ? joined({xyz.X(), xyz.Y(), xyz.Z()}) : joined({0, 0, 0});
    };
    // This entry and the display's name, hardware id and calibration are written if they aren't
    // empty. readDisplay() takes two missing entries as a sign that the display isn't known.
    if (!_options._extractedImagePath.isEmpty()) {
        addAttribute(Options::EXTRACTED_IMAGE_FILE_PATH_ATTRIBUTE, _options._extractedImagePath.path());
        addSum(Options::EXTRACTED_IMAGE_FILE_SUM, _options._extractedImagePath);
    }
    if (!_options._displayName.isEmpty())
        addAttribute(Options::DISPLAY_NAME, _options._displayName);
    if (!_options._displayHardwareId.isEmpty())
        addAttribute(Options::DISPLAY_HARDWARE_ID, _options._displayHardwareId);
    if (!_options._monitorCalibration.isEmpty())
        addAttribute(Options::MONITOR_CALIBRATION, _options._monitorCalibration);
    addAttribute(Options::MEASURED_WHITE, result(_options._measuredWhite));
    addAttribute(Options::MEASURED_BLACK, result(_options._measuredBlack));
    addAttribute(Options::DISPLAY_STANDARD_CHART_TYPE, QString::number(_options._displayChartType));
    addAttribute(Options::RGB_PRIMARIES, primariesText());
    addAttribute(Options::CONTRAST_RATIO_TYPE, ContrastRatioTypes::toAttribute(_options._contrastRatioType));
    // The parameters keep the map itself: what is added below belongs to them, too.
    require(SET(YKProfileDisplayParamsSetCustomAttributes, _attributes.get()));
}

// --- The display's targets

void ParamsWriter::writeTargets() {
    // Writes the targets for a display that is adjusted by the video card. Each step throws when
    // it fails, so parameters with half their targets don't leave the writer.
    writeGamma();
    require(writeLuminance(),
            QStringLiteral("Failed to set luminance to the profile params. setLuminance() returned error code: %1"));
    // Replaces the ratio from writeValues(). The cast matters because set() passes each argument
    // on with the type it has.
    requireTarget(SET(YKProfileDisplayParamsSetContrastRatio, double(_options._contrastRatio)));
    // The number takes the place of the name, which not every kind of contrast has.
    addAttribute(Options::CONTRAST_RATIO_TYPE, QString::number(_options._contrastRatioType));
    if (_options._contrastRatioType == ContrastRatioType_PrinterProfile) {
        addAttribute(Options::PROFILE_FOR_CONTRAST_RATIO, _options._contrastRatioProfile.path());
        addSum(Options::PROFILE_FOR_CONTRAST_RATIO_SUM, _options._contrastRatioProfile);
    }
    requireTarget(SET(YKProfileDisplayParamsSetUseCIECAM02, _options._ambientSmartControl));
    require(writeWhitePoint(),
            QStringLiteral("Failed to set white point to the profile params. setWhitePoint() returned error code: %1"));
    // Read back in readTargets(), which compares the text with the true value.
    addAttribute(Options::FLARE_CORRECT_ATTRIBUTE, AttributeText::flag(_options._flareCorrect));
    requireTarget(SET(YKProfileDisplayParamsSetHasInternalLUTs, false));
}

// Sets the curve by its type, and fails as a whole with one message. A custom gamma gets 1, 0, 0,
// 0 beside its exponent, which leaves a plain power curve; readGamma() reads these four and drops
// them. Types without a case of their own are written as a simple exponent.
void ParamsWriter::writeGamma() {
    const auto isSet = [this] {
        switch (_options._gammaType) {
        case GammaType_Custom:
            return set(YKProfileDisplayParamsSetCustomGamma, _options._gammaValue, 1.0, 0.0, 0.0, 0.0);
        case GammaType_sRGB:
            return set(YKProfileDisplayParamsSetSRGBGamma);
        default:
            return set(YKProfileDisplayParamsSetGamma, _options._gammaValue);
        }
    };
    require(isSet(), QStringLiteral("Error setting gamma. Error code: %1"));
}

bool ParamsWriter::writeLuminance() {
    if (!set(YKProfileDisplayParamsSetAmbient, _options._lux))
        return false;
    const bool isNative = _options.isNativeLuminance();
    // No type is set in this branch. The call for a measured luminance stands for it, and the
    // parameters then read back as type 3.
    if (_options._luminanceSourceType == LuminanceSourceType_Saved) {
        if (!writeFromFile(false))
            return false;
    } else {
        const int type = toEngineCode(luminanceTypes, _options._luminanceSourceType);
        // toEngineCode() gives a negative number for a source the table doesn't have, which must
        // not reach the engine.
        if (type < 0)
            return Logger::display().fail(QStringLiteral("Unknown luminance source type"));
        if (!set(YKProfileDisplayParamsSetLuminanceType, type))
            return false;
        // A native luminance gets no target, which is why readLuminance() doesn't ask for one
        // either.
        if (!isNative && !succeeded(SET(YKProfileDisplayParamsSetTargetLuminosity, _options._luminance)))
            return false;
        if (_options._luminanceSourceType == LuminanceSourceType_Measured)
            addAttribute(CxfWrapper::qsLumMeasurementMode, measureModeName(_options._luminanceMeasureMode));
    }
    // Aiming at a luminance makes no sense without a target, so the wish is switched off for a
    // native luminance whatever the option says.
    return set(YKProfileDisplayParamsSetHitTargetLuminosity, _options._hitTargetLuminance && !isNative);
}

// Y, x, y, also for the display's own white, which has none.
QList<double> ParamsWriter::whitePoint() const {
    // Callers index the first three numbers without looking at the size, so a shorter list is
    // replaced as a whole by 1.0, 0.313, 0.329.
    const QList<double> white = _options.getWhitePointYxy();
    return white.size() < 3 ? QList<double>{1.0, 0.313, 0.329} : white;
}

bool ParamsWriter::writeWhitePoint() {
    const QList<double> yxy = whitePoint();
    switch (_options._whitePointType) {
    case WhitePointType_Temperature:
        return succeeded(SET(YKProfileDisplayParamsSetWhitePointDaylightTemp, double(_options._colorTemperature)));
    case WhitePointType_xy:
        return succeeded(SET(YKProfileDisplayParamsSetWhiteYxy, yxy[0], yxy[1], yxy[2], xyWhitePoint));
    case WhitePointType_uv:
        return succeeded(SET(YKProfileDisplayParamsSetWhiteYupvp, yxy[0], _options._whitePointUV.value(0),
                             _options._whitePointUV.value(1)));
    case WhitePointType_CIEIlluminant:
        return succeeded(SET(YKProfileDisplayParamsSetWhitePointCIEIlluminant,
                             WhitePointTypes::convertCIEIlluminantToYKType(_options._cieIlluminant)));
    case WhitePointType_Native:
        return succeeded(SET(YKProfileDisplayParamsSetNativeWhitePoint));
    case WhitePointType_Saved:
        return writeFromFile(true);
    case WhitePointType_Measured:
        // The mode goes into the attributes because the call below carries just the colour and the
        // code 7. readWhitePoint() picks it up again under the same key.
        addAttribute(CxfWrapper::qsWhiteMeasurementMode, measureModeName(_options._whiteMeasureMode));
        return succeeded(SET(YKProfileDisplayParamsSetWhiteYxy, yxy[0], yxy[1], yxy[2], measuredWhitePoint));
    }
    return Logger::display().fail(QStringLiteral("Unknown Whitepoint type"));
}

// From a saved measurement: its spectrum, or its Y, x and y.
bool ParamsWriter::writeFromFile(bool isWhitePoint) {
    const RememberedFile& light = isWhitePoint ? _options._whitePointFile : _options._luminanceFile;
    const EngineText file = engineText(light.path());
    addSum(isWhitePoint ? Options::WHITE_POINT_FILE_SUM : Options::LUMINANCE_FILE_SUM, light);
    QList<double> values = isWhitePoint ? _options._whitePointFileValues : _options._luminanceFileValues;
    // Empty when the file held Y, x and y and no spectrum, as readSavedWhitePoint() leaves it. The
    // white point is used then, and for a luminance its Y is replaced by the target: with 120 and
    // no white point of its own the colour is 120, 0.313, 0.329.
    if (values.isEmpty()) {
        values = whitePoint();
        if (!isWhitePoint)
            values[0] = _options._luminance;
    }
    const int count = values.size();
    // Three numbers are taken as Y, x and y, and 31 or 36 as a spectrum. Any other length is
    // refused here, because the colour space passed below is chosen from the count alone.
    if (count != 3 && count != 31 && count != 36)
        return Logger::display().fail(
            QStringLiteral("Unhandled number of cordinates for ambient measurements : %1").arg(count));
    // The vector is a temporary that lasts to the end of this statement, so the pointer into it is
    // good during the call and no longer.
    const EngineColor color(
        YKColorCreate(values.toVector().constData(), count, count == 3 ? YK_YXY : YK_SPECTRAL, 0, &_status));
    if (!color || _status != YK_OK)
        return Logger::display().fail(
            QStringLiteral("Error calling YKColorCreate() while trying to set measured luminance"));
    if (isWhitePoint)
        return succeeded(SET(YKProfileDisplayParamsSetMeasuredWhitePoint, file.get(), color.get()));
    // The target luminance is passed beside the colour, since a spectrum doesn't state it as a
    // number. readLuminance() gets it back as the third out of its call.
    return succeeded(SET(YKProfileDisplayParamsSetMeasuredLuminance, file.get(), color.get(), _options._luminance));
}

// --- A display with tables of its own: the video card stays linear, and the targets are the display's business.

void ParamsWriter::writeLinearTables() {
    requireTarget(SET(YKProfileDisplayParamsSetNativeWhitePoint));
    requireTarget(SET(YKProfileDisplayParamsSetNativeGamma));
    requireTarget(SET(YKProfileDisplayParamsSetUseCIECAM02, false));
    // For the luminance calls below: a failure is logged and the writing goes on. The calls made
    // through requireTarget() end it, as the parameters would otherwise claim the wrong kind of
    // tables.
    const auto tryTo = [this](const Call& call) {
        if (!call.isDone)
            Logger::display().fail(QStringLiteral("%1 return error, Error code: %2").arg(call.function).arg(_status));
    };
    tryTo(SET(YKProfileDisplayParamsSetHitTargetLuminosity, false));
    // Type 0 reads back as the standard source with the target set next. It is provisional,
    // because readMonitorTargets() reads the luminance again from the attribute added below.
    tryTo(SET(YKProfileDisplayParamsSetLuminanceType, 0));
    tryTo(SET(YKProfileDisplayParamsSetTargetLuminosity, _options._luminance));
    requireTarget(SET(YKProfileDisplayParamsSetHasInternalLUTs, true));
    // This is the flag readDisplaySettings() goes by when it chooses between the two kinds of
    // targets. writeTargets() doesn't set it.
    requireTarget(SET(YKProfileDisplayParamsSetApplyLinearVideoLuts, true));
    // Nor does the engine hear of them, but whoever opens the file wants to know what the display was set to.
    DisplayProfileOptionsInfo targets(_options);
    // A whole set of options as text inside an attribute, which readMonitorTargets() turns back
    // into parameters. It can be added this late because the map already belongs to the
    // parameters.
    addAttribute(Options::MONITOR_TARGETS, CxfWrapper::serializeDisplayOptionsToCxf(targets, _type));
}

} // namespace

// The caller owns the pointer it gets and has to free it, as release() gives up the handle. On an
// Exception the log gets the text and the result is null, so callers have to test for that.
_YKProfileParams* DisplayProfileOptionsInfo::getProfileParamsRefCopy(eWorkflowType type) const {
    try {
        return ParamsWriter(*this, type).write().release();
    } catch (const Exception& exception) {
        Logger::display().error(sourceLocation(), exception.text());
        return nullptr;
    }
}

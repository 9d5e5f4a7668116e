/*
 * Fills, copies and compares the record of what a display workflow aims at. A reset starts from
 * the defaults, lays the stored settings over them and drops the engine's object, which is made
 * again on request from the options of that moment. To tell whether earlier readings still count,
 * the options are reduced to plain lists of numbers, in which settings that have no effect become
 * 0; a snapshot of such a list is kept with the readings and compared later. Copies take over only
 * the options of the base struct, not the colour space, the primaries or the engine's object.
 */
#include "records/DisplayProfileOptionsInfo.h"

#include "engine/DisplayProfileWrapper.h"
#include "engine/RefraxUtilities.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/FileUtility.h"
#include "foundation/WorkflowSettings.h"
#include "records/DeviceProfileRecordManager.h"
#include "records/DisplayProfileUtil.h"
#include "vocabulary/ChromaticAdaptationTypes.h"
#include "vocabulary/DisplayInfo.h"

#include <algorithm>
#include <cmath>

namespace {

// The luminance that was chosen last; -1 for none.
double storedLuminance() {
    const WorkflowSettings* settings = WorkflowSettings::getInstance();
    const auto choice = eLuminance(settings->getLuminanceTypeSelected());
    // These choices name no fixed number, so the value that was saved beside them counts. The
    // others are converted; a choice without a number gives -1, which isChosenLuminance() refuses,
    // and reset() then stays at 120.
    const bool hasOwnValue = choice == Luminance_Native || choice == Luminance_Custom || choice == Luminance_Saved;
    return hasOwnValue ? settings->getLuminanceValueSelected() : LuminanceSourceTypes::convertToInt(choice);
}

template<class Names>
auto oneOf(Names names) {
    // The container is captured by value because callers pass temporaries. With a map, contains()
    // looks at the keys, so the names serve as the list of allowed enum values.
    return [names](auto value) { return names.contains(value); };
}

} // namespace

// --- Life

DisplayProfileOptionsInfo* DisplayProfileOptionsInfo::getInstance() {
    // Made at the first call. The constructor already reads the settings and the device records,
    // so these must be usable by then.
    static DisplayProfileOptionsInfo instance;
    return &instance;
}

DisplayProfileOptionsInfo::DisplayProfileOptionsInfo() {
    // Named with its class because a virtual call in a constructor can't reach an override of a
    // derived class anyway.
    DisplayProfileOptionsInfo::reset(WorkflowType_DisplayProfile);
}

// A QObject can't be copied, so that base starts afresh and no signal connections come along. The
// copy has no colour space until reset() or setRGBColorSpace() gives it one.
DisplayProfileOptionsInfo::DisplayProfileOptionsInfo(const DisplayProfileOptionsInfo& other)
    : QObject()
    , DisplayProfileOptions() {
    copyFromAnotherInstance(other);
}

DisplayProfileOptionsInfo::~DisplayProfileOptionsInfo() = default;

DisplayProfileOptionsInfo& DisplayProfileOptionsInfo::operator=(const DisplayProfileOptionsInfo& other) {
    copyFromAnotherInstance(other);
    return *this;
}

void DisplayProfileOptionsInfo::copyFromAnotherInstance(const DisplayProfileOptionsInfo& other) {
    // A white point that is given by a temperature or an illuminant arrives with its chromaticity, too.
    const QList<double> whitePoint = other.getWhitePointYxy();
    // This also copies the other's raw white point list, so the computed one has to be stored
    // afterwards. For a native white point that is an empty list.
    DisplayProfileOptions::operator=(other);
    _whitePointYxy = whitePoint;
    setProfileName(other._profileName);
}

void DisplayProfileOptionsInfo::reset(eWorkflowType type) {
    // Made before anything is changed: if the engine refuses and this throws, the record is still
    // as it was.
    std::unique_ptr<DisplayColorSpace> colorSpace = DisplayColorSpace::factory(RGBPrimaries_AdobeRGB);

    DisplayProfileOptions fresh;
    fresh._title = tr("Default Settings");
    if (const double luminance = storedLuminance(); isChosenLuminance(luminance))
        fresh._luminance = luminance;
    // A verification goes on with what the profiling aimed at.
    fresh._whitePointType = _whitePointType;
    fresh._cieIlluminant = _cieIlluminant;
    fresh._luminanceSourceType = _luminanceSourceType;
    fresh._performDDC = _performDDC;
    fresh._performPreCal = _performPreCal;
    DisplayProfileOptions::operator=(fresh);

    // Set before the settings are read, as it is the fallback for a missing entry there.
    _useDefaults = true;
    _colorSpace = std::move(colorSpace);
    // For displays and projectors this overwrites all five values that were carried over above.
    // For other workflow types it returns at once, and they survive.
    readStoredSettings(type);
    initPreCalOptions();
    initDisplayProfileObject();
}

// What the settings page and the options page wrote last.
void DisplayProfileOptionsInfo::readStoredSettings(eWorkflowType type) {
    const bool isDisplay = type == WorkflowType_DisplayProfile || type == WorkflowType_DisplayProfileEasy;
    const bool isProjector = type == WorkflowType_ProjectorProfile || type == WorkflowType_ProjectorProfileEasy;
    if (!isDisplay && !isProjector)
        return;

    const auto* store = ChromaforgeSettings::getInstance();
    const QString kind = isDisplay ? "Display" : "Projector";
    // Takes a stored number only if it can be used; otherwise the present value stays. The bound
    // of 1e6 comes before the conversion, because converting a double that the target type can't
    // hold is undefined; NaN fails it as well. A stored gamma of 3.5, for example, passes the
    // bound but not isGamma(), which ends at 3.0, so 2.2 remains.
    const auto stored = [&]<class Value>(const char* key, Value& value, const auto& isAllowed) {
        bool isNumber = false;
        const double number = store->value(kind + key, value).toDouble(&isNumber);
        if (isNumber && std::abs(number) < 1e6 && isAllowed(Value(number)))
            value = Value(number);
    };
    _useDefaults = store->value(kind + "UseDefaults", _useDefaults).toBool();
    stored("ChromaticAdaptation", _chromaticAdaptation,
           oneOf(ChromaticAdaptationTypes::getChromaticAdaptationTypeString()));
    stored("GammaType", _gammaType, oneOf(GammaTypes::getGammaTypeString()));
    stored("GammaValue", _gammaValue, isGamma);
    stored("ProfileVersion", _profileVersion, oneOf(QList{IccProfileVersion_2, IccProfileVersion_4}));
    stored("ProfileType", _profileType, oneOf(DisplayProfileTypes::getProfileTypeString()));

    _performDDC = false;
    _performPreCal = true;
    _hitTargetLuminance = isDisplay;
    // A projector is taken as it is: with both types native, the white point list is empty and the
    // luminance counts as 0 in the comparisons below.
    if (isProjector) {
        _cieIlluminant = CIEIlluminant_None;
        _whitePointType = WhitePointType_Native;
        _luminanceSourceType = LuminanceSourceType_Native;
        return;
    }
    // This key has no prefix for the kind of device. The four illuminants are numbered 0 to 3
    // without a gap, so a range check is enough; a stored -1 or 7 becomes D65.
    const int illuminant = store->value(QStringLiteral("White Point Index"), CIEIlluminant_D65).toInt();
    const bool isKnown = illuminant >= CIEIlluminant_D50 && illuminant <= CIEIlluminant_D75;
    _cieIlluminant = isKnown ? eCIEIlluminant(illuminant) : CIEIlluminant_D65;
    _whitePointType = WhitePointType_CIEIlluminant;
    const int source = WorkflowSettings::getInstance()->getLuminanceSourceSelected();
    const bool isSource = source >= LuminanceSourceType_Standard && source <= LuminanceSourceType_Measured;
    _luminanceSourceType = isSource ? eLuminanceSourceType(source) : LuminanceSourceType_Standard;
}

// --- What files and settings may claim

bool DisplayProfileOptionsInfo::isGamma(double gamma) {
    return gamma >= MINIMUM_GAMMA && gamma <= MAXIMUM_GAMMA;
}

// Wider than the slider: what was measured in a dim room may have become the chosen one, and other editions go higher.
bool DisplayProfileOptionsInfo::isChosenLuminance(double luminance) {
    return luminance >= 5 && luminance <= 10000;
}

bool DisplayProfileOptionsInfo::isWithinRanges() const {
    // The luminance is checked only where it was chosen as a number. For the other sources it is
    // either unused or measured, and a measured one may lie outside.
    const bool isChosen =
        _luminanceSourceType == LuminanceSourceType_Standard || _luminanceSourceType == LuminanceSourceType_Custom;
    // A ratio of 0 or less stands for the display's own contrast and passes; a custom ratio of 5
    // fails, since the least is 10.
    const bool hasOwnContrast = _contrastRatioType == ContrastRatioType_Custom && _contrastRatio > 0;
    return (_gammaType == GammaType_sRGB || isGamma(_gammaValue)) && (!isChosen || isChosenLuminance(_luminance)) &&
           (!hasOwnContrast || _contrastRatio >= MINIMUM_CONTRAST_RATIO) && _customBlackLuminance >= 0 &&
           _customBlackLuminance <= MAXIMUM_BLACK_LUMINANCE &&
           DisplayChartTypes::getDisplayChartTypeString().contains(_displayChartType);
}

// --- White point and primaries

QList<double> DisplayProfileOptionsInfo::getWhitePointYxy() const {
    // Temperature and illuminant are converted at each call, so changing either takes effect
    // without touching the stored list. All kinds in the default branch, uv included, rely on
    // _whitePointYxy; setWhitePoint(u, v) doesn't update it, so whoever sets u', v' must set Y, x,
    // y too.
    switch (_whitePointType) {
    case WhitePointType_Temperature:
        return QList<double>{1.0} + RefraxUtilities::convertColorTempTo_xy(_colorTemperature);
    case WhitePointType_CIEIlluminant:
        return QList<double>{1.0} + RefraxUtilities::convertCIEIlluminantTo_xy(_cieIlluminant);
    case WhitePointType_Native:
        return {};
    default:
        return _whitePointYxy;
    }
}

double DisplayProfileOptionsInfo::targetBlackLuminance() const {
    switch (_contrastRatioType) {
    case ContrastRatioType_CustomBlackPoint:
        return _customBlackLuminance;
    case ContrastRatioType_MeasuredBlackPoint:
        return _measuredBlackLuminance;
    default:
        return 0.0;
    }
}

DisplayProfileOptionsInfo::ProfileAims DisplayProfileOptionsInfo::profileAims() const {
    // The leading Y is dropped, and numbers that have no effect become 0, so records that differ
    // only in those compare equal. Gamma and black are narrowed to float because some sources hold
    // them in single precision: 2.2 and 2.2F differ as doubles but are the same float.
    return {getWhitePointYxy().mid(1),
            isNativeLuminance() ? 0.0 : _luminance,
            _gammaType,
            _gammaType == GammaType_sRGB ? 0.F : float(_gammaValue),
            _contrastRatioType,
            _contrastRatio,
            float(targetBlackLuminance()),
            _flareCorrect,
            _ambientSmartControl};
}

void DisplayProfileOptionsInfo::setResults(const YKCT::XYZColorValue& white, const YKCT::XYZColorValue& black) {
    _measuredWhite.setValue(white.X(), white.Y(), white.Z());
    _measuredBlack.setValue(black.X(), black.Y(), black.Z());
    // Stamps the readings with the aims of this moment, so the call must come before any aim is
    // changed. Going from 120 to 100 cd/m2 later makes areResultsTrue() false.
    _measuredAims = aims();
}

DisplayProfileOptions::Aims DisplayProfileOptionsInfo::aims() const {
    const bool isNativeContrast = _contrastRatioType == ContrastRatioType_Native;
    return {getWhitePointYxy(), isNativeLuminance() ? 0.0 : _luminance, isNativeContrast ? 0.0 : _contrastRatio,
            targetBlackLuminance()};
}

QList<double> DisplayProfileOptionsInfo::displayTargets() const {
    const bool isNativeContrast = _contrastRatioType == ContrastRatioType_Native || _contrastRatio <= 0;
    const QList<double> white = getWhitePointYxy();
    // Scaled so that one tolerance suits all entries: 120 cd/m2 becomes 0.12, so 0.0015 is 1.5
    // cd/m2, and contrasts of 1000 and 900 become 0.01 and 0.0111, which count as the same. A
    // native white point has an empty list, for which value() gives 0.
    QList<double> targets{isNativeLuminance() ? 0 : _luminance / 1000,
                          white.value(1),
                          white.value(2),
                          _gammaType == GammaType_sRGB ? 0 : _gammaValue,
                          isNativeContrast ? 0 : 10.0 / _contrastRatio,
                          double(_colorSpace ? _colorSpace->primaries() : RGBPrimaries_None)};
    // Custom primaries add six coordinates, so the list grows from 6 to 12 entries and can't equal
    // that of a predefined space.
    if (_colorSpace && _colorSpace->isCustom()) {
        targets[5] = RGBPrimaries_Custom_xy; // in whichever diagram they were set
        for (const auto& [x, y] : {_primaries.red, _primaries.green, _primaries.blue})
            targets += {x, y};
    }
    return targets;
}

// A display that was calibrated in its own tables is what was asked for then, and nothing else. Elsewhere the video
// card does the work, but it can only take light away.
bool DisplayProfileOptionsInfo::fitsMeasurements() const {
    // Without recorded targets there is nothing to contradict.
    if (!_measuredFor)
        return true;
    constexpr double sameAs = 0.0015;
    const QList<double> targets = displayTargets();
    if (_useLinearVideoLuts)
        return std::ranges::equal(targets, *_measuredFor,
                                  [](double one, double other) { return std::abs(one - other) < sameAs; });
    // The limit is the display's native luminance or the one it was set to for the measurement,
    // whichever is higher. With 250 native and 120 measured, an aim of 160 fits (0.16 < 0.2515)
    // and one of 300 doesn't. An unknown native luminance (-1) lets any aim pass, and a native aim
    // is 0 and so fits as well.
    const double brightest = std::max(_nativeLuminance / 1000.0, _measuredFor->first());
    return _nativeLuminance <= 0 || targets.first() < brightest + sameAs;
}

// The old colour space stays when the engine refuses the new one.
DisplayColorSpace* DisplayProfileOptionsInfo::setRGBColorSpace(eRGBPrimaries primaries) {
    _colorSpace = DisplayColorSpace::factory(primaries);
    // The record keeps ownership; the pointer is good until the next colour space is set or the
    // record is reset.
    return _colorSpace.get();
}

bool DisplayProfileOptionsInfo::setPrimary(QPair<double, double>& primary, double x, double y) {
    primary = {x, y};
    return true;
}

bool DisplayProfileOptionsInfo::getPrimary(const QPair<double, double>& primary, double& x, double& y) {
    x = primary.first;
    y = primary.second;
    return true;
}

// --- The profile and its patches

void DisplayProfileOptionsInfo::setProfileName(const QString& name) {
    _profileName = FileUtility::removeIllegalCharFromFileName(name);
}

int DisplayProfileOptionsInfo::getGridPointForDisplayChartType() const {
    // The chart type is the index, here and in the next method: a medium chart has 5 grid points
    // and 19 steps. value() answers 0 for a type outside the list.
    return QList<int>{4, 5, 7}.value(_displayChartType);
}

int DisplayProfileOptionsInfo::getStepsForDisplayChartType() const {
    return QList<int>{11, 19, 27}.value(_displayChartType);
}

// --- The engine's object

void DisplayProfileOptionsInfo::ObjectRelease::operator()(_YKDisplayProfileObject* object) const {
    DisplayProfileWrapper::releaseDisplayProfileObject(object);
}

_YKDisplayProfileObject* DisplayProfileOptionsInfo::getDisplayProfileObject(eWorkflowType type) {
    // Readings that were taken for other aims are wiped before the parameters are made, so they
    // can't get into them.
    if (!areResultsTrue())
        setResults({}, {});
    const EngineHandle<_YKProfileParams> params(getProfileParamsRefCopy(type));
    if (params && !DisplayProfileUtil::hasVideoLuts(_displayId)) // then only the display's own tone curve is to be had
        YKProfileDisplayParamsSetNativeGamma(params.get());
    // An existing object is kept and only gets the new parameters, so pointers handed out earlier
    // stay valid until initDisplayProfileObject() or the end of the record.
    if (_displayProfileObject)
        DisplayProfileWrapper::setDisplayParameters(_displayProfileObject.get(), params.get());
    else
        _displayProfileObject.reset(DisplayProfileWrapper::createDisplayProfileObject(params.get()));
    return _displayProfileObject.get();
}

void DisplayProfileOptionsInfo::initDisplayProfileObject() {
    _displayProfileObject.reset();
    // The flag speaks of the object that was just released, so the two must change together.
    _profileBuilt = false;
}

// --- The display and the instrument

void DisplayProfileOptionsInfo::setDisplay(const DisplayInfo& display) {
    // Only the display's identity and matrix change here. Aims, readings and the adjustment flags
    // stay; the flags follow when initPreCalOptions() is called.
    _displayName = display.displayName;
    _displayId = display.displayId;
    _displayHardwareId = display.hardwareId;
    _isAppleDisplay = display.isAppleDisplay;
    _displaySerialNumber = display.serialNumber;
    _displayManufacturerId = display.manufacturerId;
    if (!display.calibrationMatrix.isEmpty())
        _calibrationMatrix = display.calibrationMatrix;
}

void DisplayProfileOptionsInfo::initPreCalOptions() {
    // The record is looked up by name, so _displayName must already be that of the wanted display.
    const DeviceProfileRecord record =
        DeviceProfileRecordManager::getInstance()->getDeviceProfileRecord(DeviceType_Display, _displayName);
    _preCalBrightness = record.brightness;
    _preCalContrast = record.contrast;
    _preCalRgbGains = record.rgbGains;
}

DisplayProfileOptionsInfo::operator DisplaySpecificSettings() const {
    // The three flags go by position, so swapping two of them would still compile.
    return {_displayName, _calibrationMatrix, _preCalBrightness, _preCalContrast, _preCalRgbGains};
}

DisplayProfileOptionsInfo::eDisplayPreset DisplayProfileOptionsInfo::getCalibrationPreset() const {
    // The preset, like the fast mode below, lives in the workflow settings and not in the record:
    // all records share it, and neither copying nor reset() touches it.
    return eDisplayPreset(WorkflowSettings::getInstance()->getCalibrationPreset());
}

void DisplayProfileOptionsInfo::setCalibrationPreset(eDisplayPreset preset) {
    WorkflowSettings::getInstance()->setCalibrationPreset(preset);
}

bool DisplayProfileOptionsInfo::deviceReadAcceleratedMode() const {
    return WorkflowSettings::getInstance()->getUseFastMode();
}

void DisplayProfileOptionsInfo::setDeviceReadAcceleratedMode(bool accelerated) {
    WorkflowSettings::getInstance()->setUseFastMode(accelerated);
}

#include "moc_DisplayProfileOptionsInfo.cpp"

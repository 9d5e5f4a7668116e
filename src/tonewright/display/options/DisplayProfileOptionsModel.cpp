/*
 * Keeps what a display is to be profiled for: white point, luminance, contrast, tone curve and
 * primaries. The setters write into the shared options; change() runs them as one step, asks
 * before measurements are lost, and undoes the step when the user declines. Targets are also
 * stored as text per display name and once for any display, to be restored when a workflow starts
 * or another display is chosen. Compared with a noted text, they show whether the user has changed
 * something. Basic workflows drop some targets but hold them aside, so that storing doesn't lose
 * them.
 */
#include "display/options/DisplayProfileOptionsModel.h"

#include "colour/XYZColorValue.h"
#include "colour/YxyColorValue.h"
#include "colour/xyColorValue.h"
#include "engine/CxfWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/DisplaySelector.h"
#include "vocabulary/DisplayInfo.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkflowModel.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

#include <cmath>

using YKCT::MeasuredColorValue;
using YKCT::YxyColorValue;

namespace {

// Gamma values are compared and stored in single precision.
constexpr float standardGamma = 2.2F;

// Null if the measurement has no such value or it can't be converted, so each caller must test the
// result. Callers here read it at once and don't delete it.
YxyColorValue* yxyOf(const MeasuredColorValue& measurement) {
    YKCT::ColorValue* value = nullptr;
    YxyColorValue* yxy = nullptr;
    return measurement.colorValue(YK_YXY, value) && value->toYxy(yxy) ? yxy : nullptr;
}

// A measurement without an illuminance gets the default, which setSameAsWhiteLuminance later
// recognises by its value.
double luxOf(const MeasuredColorValue& measurement) {
    double lux = 0.0;
    return measurement.lux(lux) ? lux : DisplayProfileOptionsInfo::DEFAULT_LUX;
}

void logNoMeasurement() {
    Logger::display().error(sourceLocation(),
                            QStringLiteral("Selected From Measurement but no measurement available."));
}

// The next workflow of that type begins with it.
void remember(const char* key, const QVariant& value) {
    // The key GammaValue is stored as DisplayGammaValue or ProjectorGammaValue. Other workflows,
    // the basic one among them, store nothing here.
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    if (type == WorkflowType_DisplayProfile)
        ChromaforgeSettings::getInstance()->setValue(QLatin1String("Display") + QLatin1String(key), value);
    else if (type == WorkflowType_ProjectorProfile)
        ChromaforgeSettings::getInstance()->setValue(QLatin1String("Projector") + QLatin1String(key), value);
}

// Basic workflows go on with what advanced ones aimed at, and the other way round.
bool remembersTargets() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    return type == WorkflowType_DisplayProfile || type == WorkflowType_DisplayProfileEasy;
}

bool isBasicDisplay() {
    return WorkflowModel::getWorkflowType() == WorkflowType_DisplayProfileEasy;
}

constexpr QLatin1String lastDisplay("*"); // whichever it was

QString targetsKey(const QString& display) {
    // A slash in the name would add another level to the key, so A/B is stored under
    // DisplayTargets/A_B. The names A/B and A_B thus share one entry.
    return QStringLiteral("DisplayTargets/") + QString(display).replace('/', '_');
}

// The basic page has no controls for these, so its workflows do without them.
auto advancedTargets(DisplayProfileOptions& options) {
    // A tuple of references, so assigning to the result writes all six fields. It must not be kept
    // longer than the options it refers to.
    return std::tie(options._contrastRatioType, options._contrastRatio, options._contrastRatioProfile,
                    options._customBlackLuminance, options._measuredBlackLuminance, options._flareCorrect);
}

// Without what else stands in their text, and changes by itself: the time, and which unit has the display's name.
QString onlyTargets(QString text) {
    static const QRegularExpression others("<cc:CreationDate>[^<]*</cc:CreationDate>|"
                                           "<refrax:[^>]* Name=\"(DisplayHardwareId|mmod_TagInfo)\"[^>]*>");
    return text.remove(others);
}

} // namespace

DisplayProfileOptionsModel::DisplayProfileOptionsModel(DisplayProfileOptionsInfo& options,
                                                       DisplayMeasurementInfo& measurements)
    : _options(options)
    , _measurements(measurements) {}

DisplayProfileOptionsModel::~DisplayProfileOptionsModel() = default;

// --- White point

void DisplayProfileOptionsModel::setWhitePoint(int kelvin) {
    _options._whitePointType = WhitePointType_Temperature;
    _options._colorTemperature = kelvin;
}

void DisplayProfileOptionsModel::setWhitePoint(double x, double y) {
    _options._whitePointType = WhitePointType_xy;
    _options.setWhitePoint(1.0, x, y);
}

// Stores the colour twice, as it was entered and as x and y, so that getters of either kind find
// it. With u = 0.1978 and v = 0.4683 the sum is 5.694, which gives x = 0.3126 and y = 0.3290.
void DisplayProfileOptionsModel::setWhitePointFromUV(double u, double v) {
    _options._whitePointType = WhitePointType_uv;
    _options.setWhitePoint(u, v);
    // The same colour in the other diagram
    const double sum = 6 * u - 16 * v + 12;
    _options.setWhitePoint(1.0, 9 * u / sum, 4 * v / sum);
}

void DisplayProfileOptionsModel::setWhitePoint(eCIEIlluminant illuminant) {
    _options._whitePointType = WhitePointType_CIEIlluminant;
    _options._cieIlluminant = illuminant;
}

bool DisplayProfileOptionsModel::setWhitePoint(const QString& file) {
    // The type changes only after the file has been accepted. Otherwise the former white point
    // stays chosen.
    if (!setIlluminantFileSaveSelection(file, true, false))
        return false;
    _options._whitePointType = WhitePointType_Saved;
    emit sgUpdateView();
    return true;
}

void DisplayProfileOptionsModel::setNativeWhitePoint() {
    _options._whitePointType = WhitePointType_Native;
}

void DisplayProfileOptionsModel::setWhitePointFromMeasurement(double Y, double x, double y) {
    _options._whitePointType = WhitePointType_Measured;
    _options.setWhitePoint(Y, x, y);
}

// Choosing the measured type brings back the last measured white. Without one the type is still
// set, the stored values stay as they are, and the log has a message.
void DisplayProfileOptionsModel::setWhitePointType(eWhitePointType type) {
    _options._whitePointType = type;
    if (type != WhitePointType_Measured)
        return;
    if (const YxyColorValue* white = yxyOf(_lastWhiteMeasurement))
        _options.setWhitePoint(white->Y(), white->x(), white->y());
    else
        logNoMeasurement();
}

bool DisplayProfileOptionsModel::setLastWhitePointMeasurement(const MeasuredColorValue& measurement) {
    // Stored before the test, so the last measurement is replaced even if it doesn't become the
    // white point.
    _lastWhiteMeasurement = measurement;
    const YxyColorValue* white = yxyOf(_lastWhiteMeasurement);
    // Real colours have positive coordinates. Zero or less means that no usable white was read.
    if (!white || white->x() <= 0 || white->y() <= 0)
        return false;
    setWhitePointFromMeasurement(white->Y(), white->x(), white->y());
    emit sgUpdateWhitePoints(WorkflowModel::getWorkflowType());
    emit sgUpdateView();
    return true;
}

eWhitePointType DisplayProfileOptionsModel::getWhitePointType() const {
    return _options._whitePointType;
}

eCIEIlluminant DisplayProfileOptionsModel::getWhitePoint() const {
    return _options._cieIlluminant;
}

int DisplayProfileOptionsModel::getWhitePoint_Temp() const {
    return _options._colorTemperature;
}

QString DisplayProfileOptionsModel::getWhitePointFilename() const {
    return _options._whitePointFile.path();
}

QList<double> DisplayProfileOptionsModel::getWhitePointYxy() const {
    return _options.getWhitePointYxy();
}

QList<double> DisplayProfileOptionsModel::getWhitePointuv() const {
    return _options.getWhitePointUV();
}

bool DisplayProfileOptionsModel::isWhitepointNative() const {
    return _options.isNativeWhitePoint();
}

void DisplayProfileOptionsModel::setWhiteMeasureMode(eMeasureMode mode) {
    _options._whiteMeasureMode = mode;
}

eMeasureMode DisplayProfileOptionsModel::getWhiteMeasureMode() const {
    return _options._whiteMeasureMode;
}

// --- Luminance

void DisplayProfileOptionsModel::setLuminance(eLuminanceSourceType source, double luminance, double lux) {
    _options._luminanceSourceType = source;
    _options._luminance = luminance;
    _options._lux = lux;
    updateContrastRatio();
}

void DisplayProfileOptionsModel::setLuminance(eLuminance standard) {
    setLuminance(LuminanceSourceType_Standard, LuminanceSourceTypes::convertToInt(standard),
                 DisplayProfileOptionsInfo::DEFAULT_LUX);
}

void DisplayProfileOptionsModel::setLuminance(int luminance) {
    setLuminance(LuminanceSourceType_Custom, luminance, DisplayProfileOptionsInfo::DEFAULT_LUX);
}

bool DisplayProfileOptionsModel::setLuminance(const QString& file, eLuminanceSourceType type) {
    if (!setIlluminantFileSaveSelection(file, false, false))
        return false;
    _options._luminanceSourceType = type;
    if (type == LuminanceSourceType_Saved)
        emit sgUpdateView();
    return true;
}

void DisplayProfileOptionsModel::setNativeLuminance() {
    _options._luminanceSourceType = LuminanceSourceType_Native;
}

// Holds on to the number when its source, a file or a measurement, can't be used any more. A
// standard value survives the conversion to the enumeration and back; if 133 came back as 120, it
// would be stored as custom. The illuminance stays.
void DisplayProfileOptionsModel::keepLuminance() {
    const int luminance = getLuminanceCd();
    const bool isStandard =
        LuminanceSourceTypes::convertToInt(LuminanceSourceTypes::convertFromInt(luminance)) == luminance;
    setLuminance(isStandard ? LuminanceSourceType_Standard : LuminanceSourceType_Custom, luminance, _options._lux);
}

// Works like setWhitePointType: the measured type fetches the last measurement again, with its
// illuminance, and is merely logged if there is none.
void DisplayProfileOptionsModel::setLuminanceSourceType(eLuminanceSourceType type) {
    _options._luminanceSourceType = type;
    if (type != LuminanceSourceType_Measured)
        return;
    if (const YxyColorValue* white = yxyOf(_lastWhiteLuminanceMeasurement))
        setLuminance(type, white->Y(), luxOf(_lastWhiteLuminanceMeasurement));
    else
        logNoMeasurement();
}

void DisplayProfileOptionsModel::setLuxAndLum(double lux, int luminance) {
    // Zero and less are refused with a message, and the former luminance stays.
    if (luminance > 0)
        setLuminance(LuminanceSourceType_Measured, luminance, lux);
    else
        refuseLuminance();
}

void DisplayProfileOptionsModel::setLuminanceFromMeasurement(int luminance) {
    setLuxAndLum(DisplayProfileOptionsInfo::DEFAULT_LUX, luminance);
}

void DisplayProfileOptionsModel::refuseLuminance() const {
    MessageBox::warning(nullptr, Customization::instance()->productName(), tr("Invalid luminance measurement."));
}

bool DisplayProfileOptionsModel::setLastWhiteLuminanceMeasurement(const MeasuredColorValue& measurement) {
    const YxyColorValue* white = yxyOf(measurement);
    // The value is cut to a whole number, so 0.8 counts as 0 and isn't kept. A measurement without
    // a Yxy value is kept, however, and makes isLumMeasurementAvailable answer false.
    if (!white || int(white->Y()) > 0) // one that is refused now can't be chosen later either
        _lastWhiteLuminanceMeasurement = measurement;
    if (!white)
        return false;
    // May still refuse the luminance. True at the end only says that the measurement had a Yxy
    // value.
    setLuxAndLum(luxOf(measurement), int(white->Y()));
    emit sgUpdateLuminanceComboBox(true);
    emit sgUpdateView();
    return true;
}

// Takes the luminance from where the white point came from: its file, or its measurement. For the
// other white point types, or when no measurement can be read, nothing changes.
void DisplayProfileOptionsModel::setSameAsWhiteLuminance() {
    if (_options._whitePointType == WhitePointType_Saved) {
        setLuminance(_options._whitePointFile.path(), LuminanceSourceType_FromWhite);
        return;
    }
    const YxyColorValue* white = yxyOf(_lastWhiteMeasurement);
    if (_options._whitePointType != WhitePointType_Measured || !white)
        return;
    if (white->Y() <= 0) {
        refuseLuminance();
    } else {
        setLuminance(LuminanceSourceType_FromWhite, white->Y(), luxOf(_lastWhiteMeasurement));
        // luxOf answers the default if the measurement has none, so this value is taken as a sign
        // that it is missing.
        if (_options._lux == DisplayProfileOptionsInfo::DEFAULT_LUX)
            Logger::display().error(sourceLocation(), QStringLiteral("Failed to compute LUX values"));
    }
    emit sgUpdateView();
}

eLuminanceSourceType DisplayProfileOptionsModel::getLuminanceSourceType() const {
    return _options._luminanceSourceType;
}

int DisplayProfileOptionsModel::getLuminanceCd() const {
    // Cuts off the fraction: 119.9 is answered as 119.
    return int(_options._luminance);
}

double DisplayProfileOptionsModel::getLux() const {
    return _options._lux;
}

QString DisplayProfileOptionsModel::getLuminanceFilename() const {
    return _options._luminanceFile.path();
}

bool DisplayProfileOptionsModel::isLuminanceNative() const {
    return _options.isNativeLuminance();
}

bool DisplayProfileOptionsModel::isLumMeasurementAvailable() const {
    return yxyOf(_lastWhiteLuminanceMeasurement) != nullptr;
}

void DisplayProfileOptionsModel::setLumMeasureMode(eMeasureMode mode) {
    _options._luminanceMeasureMode = mode;
}

eMeasureMode DisplayProfileOptionsModel::getLumMeasureMode() const {
    return _options._luminanceMeasureMode;
}

// --- Contrast and black

void DisplayProfileOptionsModel::setNativeContrastRatio() {
    _options._contrastRatioType = ContrastRatioType_Native;
    _options._contrastRatio = -1;
}

void DisplayProfileOptionsModel::setContrastRatio(int ratio) {
    _options._contrastRatioType = ContrastRatioType_Custom;
    _options._contrastRatio = ratio;
}

void DisplayProfileOptionsModel::setISOBlackPoint() {
    constexpr int profileConnectionSpace = 287;
    _options._contrastRatioType = ContrastRatioType_IccPcs;
    _options._contrastRatio = profileConnectionSpace;
}

bool DisplayProfileOptionsModel::setContrastRatioFromProfile(const QString& path) {
    double ratio = -1.0;
    const bool isKnown = RefraxSDKWrapper::getContrastRationFromProfile(path, ratio);
    if (isKnown) {
        _options._contrastRatioProfile = RememberedFile(path);
        _options._contrastRatioType = ContrastRatioType_PrinterProfile;
        // Rounds to the nearest whole number: 287.4 becomes 287, and 287.5 becomes 288.
        _options._contrastRatio = int(std::floor(ratio + 0.5));
    }
    // Also sent after a failure, so that the page goes back to the former choice.
    emit sgUpdateView();
    return isKnown;
}

void DisplayProfileOptionsModel::setCustomBlackLuminance(double luminance) {
    setBlackLuminance(ContrastRatioType_CustomBlackPoint, _options._customBlackLuminance, luminance);
}

void DisplayProfileOptionsModel::setMeasuredBlackLuminance(double luminance) {
    setBlackLuminance(ContrastRatioType_MeasuredBlackPoint, _options._measuredBlackLuminance, luminance);
}

// The field is a reference to the custom or the measured black in the options. It must be above
// zero because updateContrastRatio divides by it; a refused value leaves type, field and ratio
// alone.
void DisplayProfileOptionsModel::setBlackLuminance(eContrastRatioType type, double& field, double luminance) {
    if (luminance <= 0)
        return Logger::display().error(sourceLocation(), QStringLiteral("Black luminance must be > 0."));
    _options._contrastRatioType = type;
    field = luminance;
    updateContrastRatio();
}

// A black that is given as a luminance makes another contrast with every white.
void DisplayProfileOptionsModel::updateContrastRatio() {
    if (!isFixedBlackPoint())
        return;
    const bool isMeasured = _options._contrastRatioType == ContrastRatioType_MeasuredBlackPoint;
    // A white of 120 over a black of 0.35 is 342.86, stored as 342. The fraction is cut off, not
    // rounded.
    _options._contrastRatio =
        int(_options._luminance / (isMeasured ? _options._measuredBlackLuminance : _options._customBlackLuminance));
}

int DisplayProfileOptionsModel::getContrastRatio() const {
    return _options._contrastRatio;
}

eContrastRatioType DisplayProfileOptionsModel::getContrastRatioType() const {
    return _options._contrastRatioType;
}

double DisplayProfileOptionsModel::customBlackLuminance() const {
    return _options._customBlackLuminance;
}

double DisplayProfileOptionsModel::measuredBlackLuminance() const {
    return _options._measuredBlackLuminance;
}

QString DisplayProfileOptionsModel::getLastSelectedProfileForContrastRatio() const {
    return _options._contrastRatioProfile.path();
}

bool DisplayProfileOptionsModel::isFixedBlackPoint() const {
    return _options._contrastRatioType == ContrastRatioType_CustomBlackPoint ||
           _options._contrastRatioType == ContrastRatioType_MeasuredBlackPoint;
}

// --- Tone curve, primaries, surroundings

void DisplayProfileOptionsModel::setGammaType(const QString& name) {
    // An unknown name becomes the standard type.
    _options._gammaType = GammaTypes::getGammaTypeString().key(name, GammaType_Standard);
    // The type is captured by value, since within change() this runs only after the user has
    // agreed. A declined choice is thus never remembered.
    onceChosen([type = int(_options._gammaType)] { remember("GammaType", type); });
}

void DisplayProfileOptionsModel::setGammaType(eGammaType type) {
    // The way through the name keeps one place that stores the type, and a type without a name
    // ends as the standard one.
    setGammaType(GammaTypes::getGammaTypeString().value(type));
}

void DisplayProfileOptionsModel::setGammaValue(double gamma) {
    _options._gammaValue = gamma;
    onceChosen([gamma] { remember("GammaValue", gamma); });
}

eGammaType DisplayProfileOptionsModel::getGammaType() const {
    return _options._gammaType;
}

double DisplayProfileOptionsModel::getGammaValue() const {
    return _options._gammaValue;
}

// Choosing a space also chooses what belongs to it: white point, and gamma where it is known. The
// space comes first, as the later steps read from it.
void DisplayProfileOptionsModel::setRGBColorSpace(eRGBPrimaries primaries) {
    const DisplayColorSpace& space = *_options.setRGBColorSpace(primaries);
    // These two keep their corners in the options, from where getGamutCorners reads them.
    if (primaries == RGBPrimaries_NTSC) {
        _options.setRedPrimary(0.67, 0.33);
        _options.setGreenPrimary(0.21, 0.71);
        _options.setBluePrimary(0.14, 0.08);
        setGammaType(GammaType_Standard);
        setGammaValue(standardGamma);
    } else if (primaries == RGBPrimaries_PAL_SECAM) {
        _options.setRedPrimary(0.64, 0.33);
        _options.setGreenPrimary(0.29, 0.60);
        _options.setBluePrimary(0.15, 0.06);
        setGammaType(GammaType_Custom);
        setGammaValue(DisplayColorSpace::PAL_SECAM_GAMMA);
    }

    eCIEIlluminant illuminant = CIEIlluminant_None;
    YKCT::xyColorValue white;
    // A named illuminant is preferred to plain coordinates. If the space has neither, the former
    // white point stays.
    if (space.whitepoint(illuminant))
        setWhitePoint(illuminant);
    else if (space.whitepoint(white))
        setWhitePoint(white.x(), white.y());
    else
        Logger::display().error(sourceLocation(),
                                QStringLiteral("Could not determine whitepoint for colorspace %1").arg(primaries));

    double gamma = 0.0;
    // The sRGB curve replaces any gamma type. Otherwise the gamma is set only if the type is
    // already the standard one, so a custom gamma stays. The cast is needed because 2.2 as a
    // double doesn't equal 2.2F widened to one.
    if (space.isGammaSRGB()) {
        setGammaType(GammaType_sRGB);
    } else if (_options._gammaType == GammaType_Standard && space.gammaStandard(gamma) &&
               float(gamma) == standardGamma) {
        setGammaType(GammaType_Standard);
        setGammaValue(gamma);
    }
}

RGBPrimaries* DisplayProfileOptionsModel::getRGBPrimaries() {
    RGBPrimaries& primaries = _options.colorSpace()->rgbPrimaries();
    // Done on each call, so that the custom corners in the result are those now in the options.
    // The colour space must exist.
    primaries.setCustomColor(_options.getRedPrimary(), _options.getGreenPrimary(), _options.getBluePrimary());
    return &primaries;
}

void DisplayProfileOptionsModel::setPrimaries(const RGBPrimaries::xy& red, const RGBPrimaries::xy& green,
                                              const RGBPrimaries::xy& blue) {
    _options.setRedPrimary(red.first, red.second);
    _options.setGreenPrimary(green.first, green.second);
    _options.setBluePrimary(blue.first, blue.second);
}

std::array<RGBPrimaries::xy, 3> DisplayProfileOptionsModel::getGamutCorners() const {
    switch (_options.colorSpace()->primaries()) {
    case RGBPrimaries_AdobeRGB:
        return {{{0.64, 0.33}, {0.21, 0.71}, {0.15, 0.06}}};
    case RGBPrimaries_DCI_P3:
        return {{{0.68, 0.32}, {0.265, 0.69}, {0.15, 0.06}}};
    case RGBPrimaries_Custom_xy:
    case RGBPrimaries_Custom_uv:
    case RGBPrimaries_NTSC:
    case RGBPrimaries_PAL_SECAM:
        return {{_options.getRedPrimary(), _options.getGreenPrimary(), _options.getBluePrimary()}};
    // Every space not named above gets the corners of sRGB.
    default:
        return {{{0.64, 0.33}, {0.30, 0.60}, {0.15, 0.06}}};
    }
}

void DisplayProfileOptionsModel::enableGlarestop(bool enable) {
    _options._flareCorrect = enable;
}

bool DisplayProfileOptionsModel::isGlarestopEnabled() const {
    return _options._flareCorrect;
}

void DisplayProfileOptionsModel::enableAmbientLightControl(bool enable) {
    _options._ambientSmartControl = enable;
}

bool DisplayProfileOptionsModel::isAmbientLightControlEnabled() const {
    return _options._ambientSmartControl;
}

// --- Workflow and display

void DisplayProfileOptionsModel::initiateWorkflow(bool reset) {
    if (reset) {
        Logger::display().message(
            QStringLiteral("DisplayProfileOptionsModel::initiateWorkflow(%1) ========").arg(reset));
        // From here the order counts: the reset empties the options, the last targets fill them,
        // and only then can the remembered luminance source be examined. The signals come last,
        // when listeners can read finished values.
        _options.reset(WorkflowModel::getWorkflowType());
        _hasLoadedTargets = false;
        _origin = Origin::User;
        restoreTargets(lastDisplay);
        renewTargets(true);
        const eLuminanceSourceType source = _options._luminanceSourceType; // remembered, the measurement isn't
        // A measurement from this session is used again. Without one, or with a file as the
        // source, only the number is kept, as a standard or custom value.
        if (source == LuminanceSourceType_Measured && isLumMeasurementAvailable())
            setLuminanceSourceType(source);
        else if (source == LuminanceSourceType_Measured || source == LuminanceSourceType_Saved)
            keepLuminance();
        _measurements.clearMeasurements();
        emit sgSetDisplaySettingsTitleString(tr("Default Display Settings"));
        emit sgSetDisplayProfileSettingsTitleString(tr("Default Profile Settings"));
        emit sgWorkflowChanged(WorkflowModel::getWorkflowType());
    }
    // Needed with and without a reset.
    WorkflowSettings::getInstance()->setNeedToClearCalibration(true);
}

void DisplayProfileOptionsModel::resetDisplayMeasurementInfo() {
    Logger::display().message(
        QStringLiteral("DisplayProfileOptionsModel::resetDisplayMeasurementInfo() =============="));
    _measurements.clearMeasurements();
    // The engine's object is set up anew along with the clearing, before the signal tells others
    // to reset the profile.
    _options.initDisplayProfileObject();
    emit sgResetProfile();
}

// A snapshot with which change() can compare and undo a step. It includes the last measurements,
// as the setters replace them too.
struct DisplayProfileOptionsModel::Targets {
    DisplayProfileOptions options;
    DisplayProfileOptionsInfo::ProfileAims aims;
    eRGBPrimaries space;
    std::array<RGBPrimaries::xy, 3> primaries;
    MeasuredColorValue lastWhite, lastLuminance;
};

DisplayProfileOptionsModel::Targets DisplayProfileOptionsModel::targets() const {
    const DisplayColorSpace* const space = _options.colorSpace();
    return {_options,
            _options.profileAims(),
            space ? space->primaries() : RGBPrimaries_None,
            {_options.getRedPrimary(), _options.getGreenPrimary(), _options.getBluePrimary()},
            _lastWhiteMeasurement,
            _lastWhiteLuminanceMeasurement};
}

void DisplayProfileOptionsModel::setTargets(const Targets& targets) {
    // Copies only the part with the options. What the derived record adds to it is not touched by
    // this assignment.
    static_cast<DisplayProfileOptions&>(_options) = targets.options;
    if (const DisplayColorSpace* const space = _options.colorSpace(); space && space->primaries() != targets.space)
        _options.setRGBColorSpace(targets.space);
    // Comes after the space, so that the snapshot's corners are the ones that remain.
    setPrimaries(targets.primaries[0], targets.primaries[1], targets.primaries[2]);
    _lastWhiteMeasurement = targets.lastWhite;
    _lastWhiteLuminanceMeasurement = targets.lastLuminance;
}

// For effects outside the options, which setTargets can't undo. During change() they are queued
// and run after the decision, otherwise at once.
void DisplayProfileOptionsModel::onceChosen(std::function<void()> act) {
    if (_waiting)
        _waiting->push_back(std::move(act));
    else
        act();
}

// Runs the setters in make on the real options and compares the result with a snapshot. If
// measurements would become useless, the former targets return until the user has answered. The
// answer tells the caller what is outdated: nothing, the profile, or the readings as well.
DisplayProfileOptionsModel::Outcome DisplayProfileOptionsModel::change(Readings readings,
                                                                       const std::function<bool()>& make) {
    // The outermost call compares, asks and runs the queued effects, so that a change made of
    // several asks once at most.
    if (_waiting) // a part of another change
        return make() ? Outcome::Same : Outcome::Refused;
    const Targets former = targets();
    std::vector<std::function<void()>> waiting;
    {
        // Ends with the block, so the effects below run outside the change. If one calls
        // onceChosen itself, it acts at once instead of adding to the list that is being walked
        // through.
        const QScopedValueRollback guard(_waiting, &waiting);
        // The queued effects are dropped with the list.
        if (!make())
            return Outcome::Refused;
    }
    const Targets chosen = targets();
    const bool isSame = former.aims == chosen.aims;
    // Where the caller says that the readings become outdated, any changed aim is enough.
    // Otherwise there must be measurements that the new options no longer fit.
    const bool isOutdated =
        readings == Readings::AreOutdated ? !isSame : hasMeasuredColor() && !_options.fitsMeasurements();
    if (isOutdated) {
        // While the question is open, the record must hold the targets that the measurements were
        // made with, not the new ones.
        setTargets(former);
        if (!mayLoseUnsavedWork()) {
            // The options are back already, but the page still shows the declined choice.
            emit sgUpdateView();
            return Outcome::Refused;
        }
        setTargets(chosen);
    } else if (hasMeasuredColor() && (former.options._flareCorrect || former.options._ambientSmartControl)) {
        // The luminance setters may have written the default illuminance over it. With flare
        // correction or ambient control in use, the measured value is still needed.
        _options._lux = former.options._lux; // the light around the display was measured with the patches
    }
    for (const std::function<void()>& act : waiting)
        act();
    return isOutdated ? Outcome::ReadingsOutdated : isSame ? Outcome::Same : Outcome::ProfileOutdated;
}

bool DisplayProfileOptionsModel::mayChoose(const DisplayInfo& display) {
    // Choosing the same display again asks nothing.
    if (display.displayId == _options._displayId || mayLoseUnsavedWork())
        return true;
    // The selector has already moved on, so it is set back to the display in the options.
    DisplaySelector::getInstance()->setCurrentDisplayIndex(_options._displayId);
    return false;
}

void DisplayProfileOptionsModel::updateDataAndView() {
    createFileIfMissing();
    lookAtFiles();
    // The options may come from a file, so the last white is rebuilt from them. Choosing the
    // measured type later then finds this white instead of one from earlier work.
    if (_options._whitePointType == WhitePointType_Measured) {
        const QList<double> white = _options.getWhitePointYxy();
        MeasuredColorValue measurement(IlluminationMode_Emissive, nullptr);
        // Y, x and y are all needed. With fewer, the last measurement is an empty one.
        if (white.size() == 3)
            measurement.addColorValue(new YxyColorValue(white[0], white[1], white[2]));
        _lastWhiteMeasurement = measurement;
    }
    // The next display isn't to shine like a projector, nor like what somebody else has aimed at.
    if (_origin != Origin::OtherFile && !isProjectorWorkflow(WorkflowModel::getWorkflowType()))
        WorkflowSettings::getInstance()->setLuminanceSourceSelected(_options._luminanceSourceType);
    emit sgUpdateView();
}

void DisplayProfileOptionsModel::onDisplayMeasurementsUpdated(const QString&) {
    if (_options._areResultsOld)
        _origin = Origin::OtherFile;
    updateDataAndView();
    // What has just been loaded becomes the basis for comparison, so it doesn't count as a change
    // by the user.
    noteTargets();
}

bool DisplayProfileOptionsModel::setDisplaySelected(const DisplayInfo& display) {
    const bool isAnother = display.displayId != _options._displayId;
    const bool hasOtherName = display.displayName != _options._displayName;
    if (hasOtherName)
        rememberTargets();
    _options.setDisplay(display);
    // Targets that were just loaded take precedence over the stored ones of the display, but only
    // once: the exchange clears the flag. It is reached only if the name differs, so choosing the
    // same name leaves the flag set.
    if (hasOtherName && !std::exchange(_hasLoadedTargets, false) && restoreTargets(display.displayName)) {
        _origin = Origin::User;
        renewTargets(true);
        updateDataAndView();
    }
    // Whatever the new display begins with is the basis for the next comparison.
    if (hasOtherName)
        noteTargets();
    if (isAnother || hasOtherName) // the profile of another display has another name
        emit sgDisplayNameChanged(display.displayName);
    Logger::display().message(QStringLiteral("Name of the display: %1").arg(display.displayName));
    Logger::display().message(QStringLiteral("Index of the display: %1").arg(display.displayId));
    // Tells whether the index changed. Another name alone isn't reported here, only by the signal.
    return isAnother;
}

bool DisplayProfileOptionsModel::hasMeasuredColor() const {
    // Both sets are needed; a measurement that stopped after the first doesn't count.
    return _measurements.hasMeasuredColor(DisplayPatchType_Default) &&
           _measurements.hasMeasuredColor(DisplayPatchType_Optimization);
}

bool DisplayProfileOptionsModel::fitsMeasurements() const {
    return _options.fitsMeasurements();
}

// --- What was last used comes back whole: for a display what it had, for a new one what any had. Only what the user
// has changed on the page or loaded as settings takes its place, not what came with other files or with the basic
// workflow.

void DisplayProfileOptionsModel::noteTargets() {
    // Later compared by rememberTargets. Time and unit are removed first, as they would make every
    // comparison fail.
    _notedTargets = onlyTargets(targetsText());
}

void DisplayProfileOptionsModel::rememberTargets() {
    // Without a name there is no entry to write to.
    if (!remembersTargets() || _options._displayName.isEmpty())
        return;
    const QString targets = targetsText();
    // Settings loaded from a file count as chosen even if nothing was changed afterwards.
    const bool isChosen = _origin == Origin::SettingsFile || onlyTargets(targets) != _notedTargets;
    if (isChosen)
        _origin = Origin::User;
    auto* const settings = ChromaforgeSettings::getInstance();
    // Written twice: under the name of this display, and under the asterisk for displays that have
    // no entry yet.
    for (const QString& display : {QString(lastDisplay), _options._displayName}) {
        // A choice replaces the entry. Without one, only a missing entry is filled, and not with
        // targets that came from another file.
        if (isChosen || (_origin == Origin::User && !settings->contains(targetsKey(display))))
            settings->setValue(targetsKey(display), targets);
    }
}

// Puts the targets held aside into the options for a moment, writes them as text and restores the
// options. Without this, storing from a basic workflow would overwrite the advanced targets with
// the dropped ones.
QString DisplayProfileOptionsModel::targetsText() {
    const DisplayProfileOptions present = _options;
    if (isBasicDisplay() && _advancedTargets) {
        advancedTargets(_options) = *_advancedTargets;
        // A fixed black needs a luminance to make a ratio with, and a native white gives none.
        if (isFixedBlackPoint() && isLuminanceNative())
            setNativeContrastRatio();
        // The luminance may have changed on the basic page since the targets were held aside.
        updateContrastRatio();
    }
    // The workflow type is the same for basic and advanced, so that either can read the other's
    // entry.
    const QString text = CxfWrapper::serializeDisplayOptionsToCxf(_options, WorkflowType_DisplayProfile);
    static_cast<DisplayProfileOptions&>(_options) = present;
    return text;
}

// False, with nothing held aside, if the workflow doesn't store targets, there is no entry, or its
// text can't be read.
bool DisplayProfileOptionsModel::restoreTargets(const QString& display) {
    const QString targets = ChromaforgeSettings::getInstance()->value(targetsKey(display)).toString();
    if (!remembersTargets() || targets.isEmpty() ||
        !readOptions(CxfWrapper::deSerializeDisplayProfileParamsFromCxf(targets)))
        return false;
    // Must come before the next line, which overwrites some of these fields in a basic workflow.
    _advancedTargets = advancedTargets(_options);
    dropAdvancedTargets();
    return true;
}

void DisplayProfileOptionsModel::dropAdvancedTargets() {
    if (!isBasicDisplay())
        return;
    setNativeContrastRatio();
    enableGlarestop(false);
}

void DisplayProfileOptionsModel::setTitle(const QString& title) {
    _options._title = title;
}

#include "moc_DisplayProfileOptionsModel.cpp"

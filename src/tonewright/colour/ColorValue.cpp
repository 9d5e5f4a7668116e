/*
 * Keeps a colour's space and coordinates and exchanges them with the colour engine. update() reads
 * the held engine colour into the coordinates, and ykUpdate() builds a new engine colour from
 * them. Setters and arithmetic change only the coordinates and call clearRGB(), so the engine
 * colour is out of date until ykUpdate() runs. The factories pick the class from the colour space
 * and hand the new object to the caller, who owns it.
 */
#include "colour/ColorValue.h"

#include "colour/ColorToolsLogger.h"
#include "colour/LabColorValue.h"
#include "colour/LchColorValue.h"
#include "colour/Patch.h"
#include "colour/PlusColorValues.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"
#include "colour/YxyColorValue.h"

#include <refrax/colour.h>
#include <refrax/science.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <typeinfo>

namespace YKCT {
namespace {

// Passes a class to a generic lambda as an argument, without building a colour of that class.
template<class T>
struct ClassOf {
    using Type = T;
};

// Calls make(ClassOf<...>) with the class that holds colours of a colour space; null when there is none.
template<class Make>
ColorValue* withClassOf(YKColorSpace space, Make make) {
    // The factories for engine colours, copies and bare colour spaces share this switch, so a new
    // class needs a case here.
    switch (space) {
    case YK_XYZ:
        return make(ClassOf<XYZColorValue>());
    case YK_LAB:
        return make(ClassOf<LabColorValue>());
    case YK_YXY:
        return make(ClassOf<YxyColorValue>());
    case YK_RGB:
        return make(ClassOf<RgbColorValue>());
    case YK_CMYK:
        return make(ClassOf<CmykColorValue>());
    case YK_SPECTRAL:
        return make(ClassOf<SpectralColorValue>());
    case YK_5COLOR:
        return make(ClassOf<FiveColorValue>());
    case YK_6COLOR:
        return make(ClassOf<SixColorValue>());
    case YK_7COLOR:
        return make(ClassOf<SevenColorValue>());
    case YK_8COLOR:
        return make(ClassOf<EightColorValue>());
    case YK_LCH:
        return make(ClassOf<LchColorValue>());
    default:
        return nullptr;
    }
}

// What can be read from an engine colour. A step that fails is named, and nothing more is read.
struct EngineColorContent {
    explicit EngineColorContent(_YKColor* color) {
        const YKColorSpace code = YKColorGetColorSpace(color, &status);
        if (failedIn("YKColorGetColorSpace"))
            return;
        // Set only after the first call has succeeded. A failure there leaves YK_UNDEFINED, by
        // which update() tells it from a later failure.
        space = code;
        const int count = YKColorGetNumberOfCoordinates(color, &status);
        if (failedIn("YKColorGetNumberOfCoordinates"))
            return;
        // The engine writes straight into this buffer, so it must have its full size before the
        // call.
        coordinates.fill(0.0, count);
        YKColorGetCoordinates(color, coordinates.data(), &status);
        failedIn("YKColorGetCoordinates");
    }

    bool failedIn(const char* call) {
        if (status != YK_OK)
            failedCall = call;
        // The pointer turns into true once a call has been named.
        return failedCall;
    }
    QString failureText(const char* operation) const {
        return QStringLiteral("%1: %2() failed. Error=%3.")
            .arg(QLatin1String(operation), QLatin1String(failedCall))
            .arg(status);
    }

    YKColorSpace space = YK_UNDEFINED;
    QVector<double> coordinates;
    RFStatus status = YK_OK;
    const char* failedCall = nullptr;
};

ColorValue* spectralValue(_YKColor* color, const QVector<double>& samples) {
    // Starting from the standard range keeps the three defined even if the engine leaves them
    // untouched. The last wavelength is fetched but not passed on: the range is built from the
    // number of samples, the start and the step.
    double first = standardRange.first;
    double last = standardRange.last;
    double interval = standardRange.interval;
    YKColorGetSpectralParams(color, &first, &last, &interval);
    return new SpectralColorValue(samples, SpectralRange(samples.size(), first, interval), CalibrationStandard_YKGA);
}

template<class T>
bool seenAs(ColorValue* value, T*& out) {
    // Sets the pointer to null when the class doesn't fit. An object of a class derived from T
    // fits as well.
    out = dynamic_cast<T*>(value);
    return out;
}

} // namespace

// patchLocation() returns a reference, so values without a patch need an object that lasts to
// refer to.
const PatchLocation ColorValue::_noLocation;

ColorValue::ColorValue(YKColorSpace space)
    : _colorSpace(space) {}

// Copies count numbers; the pointer isn't kept.
ColorValue::ColorValue(YKColorSpace space, const double* coordinates, unsigned long count)
    : _colorSpace(space)
    , _coordinates(coordinates, coordinates + count) {}

ColorValue::ColorValue(YKColorSpace space, const QVector<double>& coordinates)
    : _colorSpace(space)
    , _coordinates(coordinates) {}

ColorValue::ColorValue(_YKColor* color)
    : _colorSpace(YK_UNDEFINED)
    , _engineColor(color) {
    // Overrides of a derived class can't run while the base is being built, so the base's version
    // is named outright.
    ColorValue::update();
}

// The engine colour and the parent patch are not copied: ykUpdate() makes an engine colour when
// one is needed, and the new owner must set the patch.
ColorValue::ColorValue(const ColorValue& other)
    : QObject()
    , _colorSpace(other._colorSpace)
    , _coordinates(other._coordinates)
    , _displayColors(other._displayColors)
    , _displayAge(other._displayAge) {}

ColorValue::~ColorValue() = default;

void ColorValue::copy(const ColorValue& other) {
    _colorSpace = other._colorSpace;
    _coordinates = other._coordinates;
    _displayColors = other._displayColors;
    _displayAge = other._displayAge;
    // The engine colour belongs to the old coordinates and the patch to the old place, so both are
    // dropped. The display colours can stay because they were copied together with the coordinates
    // they belong to.
    _engineColor.reset();
    _parentPatch.clear();
}

ColorValue& ColorValue::operator=(const ColorValue& other) {
    copy(other);
    return *this;
}

void ColorValue::copy(_YKColor* color) {
    // Works on a duplicate, so the caller still owns its colour; init() itself takes over what it
    // is given. Null leaves an empty value of undefined space.
    init(color ? YKColorCopy(color) : nullptr);
}

ColorValue& ColorValue::operator=(_YKColor* color) {
    copy(color);
    return *this;
}

void ColorValue::init(_YKColor* color) {
    _engineColor.reset(color);
    _parentPatch.clear();
    update();
}

bool ColorValue::setCoordinates(const QVector<double>& coordinates) {
    // A refusal leaves the old coordinates in place.
    if (!checkCoordinates(coordinates))
        return false;
    replaceCoordinates(coordinates);
    return true;
}

void ColorValue::setCoordinate(int index, double value) {
    // An index past the end is ignored; a negative one isn't caught and must not be passed. The
    // value isn't checked against the range of the colour space.
    if (index >= _coordinates.size())
        return;
    _coordinates[index] = value;
    clearRGB();
}

// Stores without a check, for coordinates that were checked before or come from the engine.
void ColorValue::replaceCoordinates(const QVector<double>& coordinates) {
    _coordinates = coordinates;
    clearRGB();
}

// Placeholder text for classes that don't override this.
void ColorValue::description(QString& text) const {
    text = QStringLiteral("<Not yet implemented>");
}

// The other value must not be null. Different spaces or lengths are logged and count as no match.
bool ColorValue::withinTolerance(const ColorValue* other, double tolerance) const {
    const QVector<double>& mine = coordinates();
    const QVector<double>& theirs = other->coordinates();
    if (_colorSpace != other->_colorSpace || mine.size() != theirs.size()) {
        logError(QStringLiteral("ColorValue::withinTolerance(): Attempted to compare incompatible ColorValues "
                                "(colorspace1=%1, colorspace2=%2) (size1=%3, size2=%4).")
                     .arg(_colorSpace)
                     .arg(other->_colorSpace)
                     .arg(mine.size())
                     .arg(theirs.size()));
        return false;
    }
    // The limit itself is outside: 50 and 50.5 don't match with a tolerance of 0.5, and with a
    // tolerance of 0 even equal numbers fail.
    return std::equal(mine.begin(), mine.end(), theirs.begin(),
                      [tolerance](double a, double b) { return std::abs(a - b) < tolerance; });
}

bool ColorValue::match(_YKColor* color) {
    if (!checkColorSpace(color))
        return false;

    std::array<double, 100> theirs{};
    RFStatus status = YK_OK;
    const int count = YKColorGetNumberOfCoordinates(color, &status);
    // More than 100 coordinates would overrun the buffer, and more than this value has would
    // overrun the comparison. Fewer are accepted, and then only the leading ones are compared.
    if (status != YK_OK || count > int(theirs.size()) || count > _coordinates.size())
        return false;
    YKColorGetCoordinates(color, theirs.data(), &status);
    if (status != YK_OK)
        return false;
    // Compares four decimals after cutting off the rest, not the distance: 0.12345 and 0.12349
    // both give 1234 and match, while the closer 0.12339 and 0.12341 give 1233 and 1234 and don't.
    return std::equal(theirs.begin(), theirs.begin() + count, _coordinates.begin(),
                      [](double a, double b) { return std::trunc(a * 10000.0) == std::trunc(b * 10000.0); });
}

bool ColorValue::checkColorSpace(_YKColor* color) {
    // Null has no colour space that could be wrong, so it passes.
    if (!color)
        return true;
    RFStatus status = YK_OK;
    const YKColorSpace space = YKColorGetColorSpace(color, &status);
    if (status != YK_OK) {
        logError(QStringLiteral("ColorValue::checkColorSpace(): YKColorGetColorSpace() failed. Error=%1.").arg(status));
        return false;
    }
    // Ends in the overload that derived classes override, so each class decides which spaces it
    // accepts.
    return checkColorSpace(space);
}

bool ColorValue::convertToSrgb(RgbColorValue& rgb) {
    // Black is set first, so that a failed conversion doesn't leave the caller's earlier colour
    // behind.
    rgb.setCoordinates({0.0, 0.0, 0.0});
    RFStatus status = YK_OK;
    const EngineSpaceDefinition sRGB(YKCreate_sRGB_ColorSpaceDefinition());
    // ykUpdate() rebuilds the engine colour, so changes to the coordinates since the last build
    // are included.
    const EngineColor result(YKConvertColorWithColorSpaceDefinition(ykUpdate(), sRGB.get(), &status));
    if (!result || status != YK_OK) {
        logError(QStringLiteral("ColorValue::convertToSrgb(): YKTransformCreateHandleFromTwoProfiles() failed. "
                                "Error=%1.")
                     .arg(status));
        return false;
    }
    rgb = result.get();
    return true;
}

void ColorValue::update() {
    // Without an engine colour the value becomes empty, which also discards coordinates set by
    // hand.
    if (!_engineColor) {
        _colorSpace = YK_UNDEFINED;
        replaceCoordinates({});
        return;
    }
    const EngineColorContent content(_engineColor.get());
    if (content.failedCall) {
        // The space is reset only when it couldn't be read. If a later call failed, space and
        // coordinates both keep their old contents.
        if (content.space == YK_UNDEFINED)
            _colorSpace = YK_UNDEFINED;
        logError(content.failureText("ColorValue::update()"));
        return;
    }
    _colorSpace = content.space;
    replaceCoordinates(content.coordinates);
}

// The returned colour still belongs to this value and is valid until the next rebuild or change of
// the engine colour; null means that it couldn't be made.
_YKColor* ColorValue::ykUpdate() {
    return makeEngineColor(_coordinates);
}

_YKColor* ColorValue::makeEngineColor(const QVector<double>& coordinates) {
    RFStatus status = YK_OK;
    _engineColor.reset(); // first, so that the engine can use its memory again
    // Uses the value's own colour space, so the coordinates passed in must fit it.
    _engineColor.reset(YKColorCreate(coordinates.constData(), coordinates.size(), _colorSpace, 0, &status));
    if (status != YK_OK) {
        logError(QStringLiteral("ColorValue::ykUpdate(): YKColorCreate() failed. Error=%1.").arg(status));
        // Drops whatever came back along with an error, so that null is the only sign of failure
        // callers have to test.
        _engineColor.reset();
    }
    // A rebuilt colour knows nothing of its patch, so the location has to be written again each
    // time.
    if (_engineColor && _parentPatch)
        patchLocation().write(_engineColor.get());
    return _engineColor.get();
}

void ColorValue::setParentPatch(Patch* patch) {
    _parentPatch = patch;
}

Patch* ColorValue::parentPatch() const {
    return _parentPatch;
}

const PatchLocation& ColorValue::patchLocation() const {
    return _parentPatch ? std::as_const(*_parentPatch).location() : _noLocation;
}

bool ColorValue::canAdd(const ColorValue& other) const {
    if (_colorSpace != other._colorSpace) {
        logError(QStringLiteral("ColorValue::operator+=(): colorspace mismatch (%1, %2).")
                     .arg(_colorSpace)
                     .arg(other._colorSpace));
        return false;
    }
    // operator+=() reads the other value by this one's length, so unequal lengths would run past
    // the end.
    if (_coordinates.size() != other._coordinates.size()) {
        logError(QStringLiteral("ColorValue::operator+=(): coordinate length mismatch (%1, %2).")
                     .arg(_coordinates.size())
                     .arg(other._coordinates.size()));
        return false;
    }
    return true;
}

// On a mismatch the value stays unchanged and the caller gets no sign but the log. Used with
// operator/=(), this gives a mean: 10 += 20 += 30 in separate steps makes 60, and 60 / 3 is 20.
ColorValue& ColorValue::operator+=(const ColorValue& other) {
    if (!canAdd(other))
        return *this;
    for (int i = 0; i < _coordinates.size(); ++i)
        _coordinates[i] += other._coordinates[i];
    clearRGB();
    return *this;
}

ColorValue& ColorValue::operator/=(double divisor) {
    // Divisors near zero are refused too, on either side: 0.00005 leaves the value unchanged,
    // 0.001 divides.
    if (std::abs(divisor) < 1e-4) {
        logError(QStringLiteral("ColorValue::operator/=(): Attempted to divide by zero."));
        return *this;
    }
    for (double& coordinate : _coordinates)
        coordinate /= divisor;
    clearRGB();
    return *this;
}

// This and the methods below convert nothing. They hand out this same object when it already is of
// the wanted class, so the caller must not delete it; otherwise the pointer becomes null and the
// answer is false.
bool ColorValue::toXYZ(XYZColorValue*& value) {
    return seenAs(this, value);
}
bool ColorValue::toLab(LabColorValue*& value) {
    return seenAs(this, value);
}
bool ColorValue::toYxy(YxyColorValue*& value) {
    return seenAs(this, value);
}
bool ColorValue::toRgb(RgbColorValue*& value) {
    return seenAs(this, value);
}
bool ColorValue::toCmyk(CmykColorValue*& value) {
    return seenAs(this, value);
}
bool ColorValue::toSpectral(SpectralColorValue*& value) {
    return seenAs(this, value);
}
bool ColorValue::toDeviceDependent(DeviceDependentColorValue*& value) {
    return seenAs(this, value);
}

bool ColorValue::isDeviceDependentColorSpace() const {
    switch (_colorSpace) {
    case YK_RGB:
    case YK_CMYK:
    case YK_5COLOR:
    case YK_6COLOR:
    case YK_7COLOR:
    case YK_8COLOR:
        return true;
    case YK_XYZ:
    case YK_LAB:
    case YK_YXY:
    case YK_SPECTRAL:
    case YK_LCH:
        return false;
    default:
        // An empty value has an undefined space and ends here, so asking it writes an error to the
        // log.
        logError(QStringLiteral("ColorValue::isDeviceDependentColorSpace(): Unknown colorSpace %1.").arg(_colorSpace));
        return false;
    }
}

// Only reads the engine colour, which stays with the caller.
ColorValue* ColorValue::colorValueFactory(_YKColor* color) {
    if (!color)
        return nullptr;
    const EngineColorContent content(color);
    if (content.failedCall) {
        logError(content.failureText("ColorValue::colorValueFactory"));
        return nullptr;
    }
    ColorValue* value = withClassOf(content.space, [&]<class T>(ClassOf<T>) -> ColorValue* {
        // The wavelengths aren't among the coordinates, so spectral values need the engine colour
        // itself to get their range.
        if constexpr (std::is_same_v<T, SpectralColorValue>)
            return spectralValue(color, content.coordinates);
        else
            return new T(content.coordinates);
    });
    if (!value) {
        logError(
            QStringLiteral("ColorValue::colorValueFactory: Create class failed for colorspace %1.").arg(content.space));
    }
    return value;
}

ColorValue* ColorValue::colorValueFactory(const ColorValue* value) {
    // Null gives null without a log entry.
    return value ? factoryHelper(value->_colorSpace, value) : nullptr;
}

ColorValue* ColorValue::colorValueFactory(YKColorSpace space) {
    return factoryHelper(space, nullptr);
}

// Only RGB and CMYK can be made from a QColor; another space is logged and gives null.
ColorValue* ColorValue::colorValueFactory(const QColor& color, DevDependentColorSpace_e space) {
    switch (space) {
    case DevDependentColorSpace_CMYK:
        return new CmykColorValue(color);
    case DevDependentColorSpace_RGB:
        return new RgbColorValue(color);
    default:
        logError(QStringLiteral("ColorValue::colorValueFactory: Create class failed for colorspace %1.").arg(space));
        return nullptr;
    }
}

ColorValue* ColorValue::factoryHelper(YKColorSpace space, const ColorValue* source) {
    ColorValue* value = withClassOf(space, [source]<class T>(ClassOf<T>) -> ColorValue* {
        // Without a source, a default-constructed value of the class is made.
        if (!source)
            return new T;
        // The class must be exactly T. A derived object would lose its own part in the copy, and
        // one whose space no longer fits its class would be cast wrongly; both give null. So does
        // a value of undefined space, for which the switch has no class.
        return typeid(*source) == typeid(T) ? new T(static_cast<const T&>(*source)) : nullptr;
    });
    if (!value)
        logError(QStringLiteral("ColorValue::factoryHelper(): Create class failed for colorspace %1.").arg(space));
    return value;
}

int ColorValue::colorSpaceCoordinateCount(YKColorSpace space) {
    int count = 0;
    if (YKColorSpaceCoordinateCount(space, &count))
        return count;
    // Unsupported spaces give 0, so a caller must not take 0 for a valid length.
    logError(QStringLiteral("ColorValue::colorSpaceCoordinateCount(): Unsupported YK ColorSpace %1.").arg(space));
    return 0;
}

const QVector<YKColorSpace>& ColorValue::printMeasurementColorSpaces() {
    // Built at the first call and kept for the rest of the run, so the returned reference stays
    // valid; the two lists below work the same way.
    static const QVector<YKColorSpace> spaces{YK_SPECTRAL, YK_LAB};
    return spaces;
}

const QVector<YKColorSpace>& ColorValue::displayMeasurementColorSpaces() {
    static const QVector<YKColorSpace> spaces{YK_SPECTRAL, YK_XYZ};
    return spaces;
}

const QVector<YKColorSpace>& ColorValue::printAndDisplayMeasurementColorSpaces() {
    static const QVector<YKColorSpace> spaces{YK_SPECTRAL, YK_XYZ, YK_LAB};
    return spaces;
}

} // namespace YKCT

/*
 * Keeps an L*a*b* colour with its illuminant and observer, converts it to other spaces and
 * measures differences between colours. Conversions hand the engine the object from ykUpdate(),
 * hold the result in an owning handle and assign it to the caller's value only after the status
 * has been checked. Device colours go through a transform between the Lab profile and the device's
 * profile, in either direction. Differences are computed on engine colours made for the call from
 * plain coordinates.
 */
#include "colour/LabColorValue.h"

#include "colour/ColorToolsLogger.h"
#include "colour/CoordinateChecks.h"
#include "colour/LchColorValue.h"
#include "colour/XYZColorValue.h"

#include "colour/ProfilesDirectory.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <refrax/colour.h>
#include <refrax/profile.h>

namespace YKCT {
namespace {

// Fewer than three coordinates give null, because the engine is told to read three; further ones
// are ignored.
EngineColor labColor(const QVector<double>& coordinates) {
    return EngineColor(coordinates.size() < 3 ? nullptr : YKColorCreate(coordinates.constData(), 3, YK_LAB, 0));
}

// The difference that an engine call gives for two L*a*b* triples.
template<class Difference>
bool difference(const QVector<double>& first, const QVector<double>& second, double& out, Difference compute) {
    const EngineColor a = labColor(first);
    const EngineColor b = labColor(second);
    // Checked before the engine is called, so a triple that is too short ends here and out keeps
    // its value.
    if (!a || !b)
        return false;
    RFStatus status = YK_OK;
    const double result = compute(a.get(), b.get(), &status);
    if (status != YK_OK)
        return false;
    out = result;
    return true;
}

} // namespace

LabColorValue::LabColorValue()
    : ColorValue(YK_LAB, {0.0, 0.0, 0.0}) {}

LabColorValue::LabColorValue(double L, double a, double b, YKIlluminantType illuminant, YKObserverType observer)
    : LabColorValue(QVector<double>{L, a, b}, illuminant, observer) {}

// Copies count numbers, so coordinates must point to at least that many.
LabColorValue::LabColorValue(const double* coordinates, unsigned long count, YKIlluminantType illuminant,
                             YKObserverType observer)
    : LabColorValue(QVector<double>(coordinates, coordinates + count), illuminant, observer) {}

LabColorValue::LabColorValue(const QVector<double>& coordinates, YKIlluminantType illuminant, YKObserverType observer)
    : ColorValue(YK_LAB, coordinates)
    , _illuminant(illuminant)
    , _observer(observer) {
    // The result isn't used: a failed check doesn't stop the construction. During construction a
    // virtual call wouldn't reach a derived class anyway, which the qualified name makes plain.
    LabColorValue::checkCoordinates(coordinates);
}

// Also sets the conditions to D50 and observer 0 when the colour is accepted as Lab. Whoever needs
// other conditions has to call setConditions() after the assignment, as earlier ones are lost.
LabColorValue& LabColorValue::operator=(_YKColor* color) {
    ColorValue::operator=(color);
    init(color);
    return *this;
}

void LabColorValue::copy(const LabColorValue& other) {
    setConditions(other._illuminant, other._observer);
}

bool LabColorValue::init(_YKColor* color) {
    // A colour of another space leaves illuminant and observer as they were.
    if (!checkColorSpace(color))
        return false;
    setConditions(YK_ILLUMINANT_D50, 0);
    return true;
}

void LabColorValue::setConditions(YKIlluminantType illuminant, YKObserverType observer) {
    _illuminant = illuminant;
    _observer = observer;
}

bool LabColorValue::convertTo(XYZColorValue& xyz) {
    RFStatus status = YK_OK;
    const EngineColor result(YKConvertColor(ykUpdate(), YK_XYZ, &status));
    if (!result || status != YK_OK) {
        logError(QStringLiteral("LabColorValue::convertTo(XYZ) failed. Error=%1").arg(status));
        return false;
    }
    xyz = result.get();
    return true;
}

bool LabColorValue::convertTo(LchColorValue& lch) {
    RFStatus status = YK_OK;
    const EngineColor result(YKConvertLabToLch(ykUpdate(), &status));
    if (!result || status != YK_OK) {
        logError(QStringLiteral("LabColorValue::convertTo(Lch) failed. Error=%1").arg(status));
        return false;
    }
    lch = result.get();
    return true;
}

// Goes from the Lab profile to the device's. The class of the new value is chosen by
// colorValueFactory() from the engine's result, so the caller gets it as the base class.
bool LabColorValue::convertWithProfile(const QString& profilePath, ColorValue*& out) {
    RFStatus status = YK_OK;
    const EngineTransform transform(createHandleFromTwoProfiles(inputProfile(), profilePath, status));
    // A profile whose device type is None is refused even if the engine could make a transform for
    // it.
    if (!transform || status != YK_OK || getProfileDeviceType(profilePath) == ProfileDeviceType_None)
        return false;
    const EngineColor result(YKTransformDoTransform(transform.get(), ykUpdate(), &status));
    if (status != YK_OK)
        return false;
    ColorValue* value = colorValueFactory(result.get());
    if (!value)
        return false;
    // Set only on success, so after false the caller has nothing to delete.
    out = value;
    return true;
}

bool LabColorValue::convertWithProfile(const QString& profilePath, QVector<double>& out) {
    ColorValue* value = nullptr;
    if (!convertWithProfile(profilePath, value))
        return false;
    // The other overload leaves the new value to its caller, so it is owned here until its
    // coordinates have been copied.
    const std::unique_ptr<ColorValue> deviceValue(value);
    out = deviceValue->coordinates();
    return true;
}

// The way back: the same two profiles in the opposite order. On success this value takes the new
// coordinates along with D50 and observer 0, through operator=; on failure it is unchanged.
bool LabColorValue::importWithProfile(const QString& profilePath, const QVector<double>& deviceCoordinates) {
    RFStatus status = YK_OK;
    const EngineTransform transform(createHandleFromTwoProfiles(profilePath, inputProfile(), status));
    if (!transform || getProfileDeviceType(profilePath) == ProfileDeviceType_None)
        return false;
    // The profile's colour space decides which class the device coordinates are put into, so they
    // must come in the order and number of that space.
    const YKColorSpace space = TestChartColorSpaces::convertToYKColorSpace(getProfileColorSpace(profilePath));
    if (space == YK_UNDEFINED)
        return false;
    const std::unique_ptr<ColorValue> deviceValue(colorValueFactory(space));
    if (!deviceValue)
        return false;
    deviceValue->setCoordinates(deviceCoordinates);

    const EngineColor result(YKTransformDoTransform(transform.get(), *deviceValue, &status));
    if (!result || status != YK_OK)
        return false;
    *this = result.get();
    return true;
}

// A difference can't be negative, so callers can tell -1.0 from a result. other must not be null
// for the 1976 and 2000 formulas. If either colour has just two coordinates, labColor() gives
// null, the difference fails, and the answer is -1.0 with a line in the log.
double LabColorValue::deltaE(eDeltaEType type, const LabColorValue* other) const {
    double result = 0.0;
    QString fault;
    switch (type) {
    case DeltaEType_1976:
        if (getDeltaEAB(coordinates(), other->coordinates(), result))
            return result;
        fault = QStringLiteral("deltaE76 failed.");
        break;
    case DeltaEType_2000:
        // Factors of 1.0 leave lightness, chroma and hue unweighted.
        if (getDeltaE2000(coordinates(), other->coordinates(), 1.0, 1.0, 1.0, result))
            return result;
        fault = QStringLiteral("deltaE2000 failed.");
        break;
    case DeltaEType_CMC:
    case DeltaEType_1994:
        // Returns without a line in the log, unlike a failed computation or an unknown type.
        return -1.0; // the engine's facade computes these
    default:
        fault = QStringLiteral("%1: Unknown DeltaE type = %1.").arg(type);
    }
    logError(QStringLiteral("LabColorValue::deltaE(): %1").arg(fault));
    return -1.0;
}

bool LabColorValue::getDeltaEAB(const QVector<double>& first, const QVector<double>& second, double& out) {
    return difference(first, second, out, YKCalculateDeltaE);
}

bool LabColorValue::getDeltaE2000(const QVector<double>& first, const QVector<double>& second, double kL, double kC,
                                  double kH, double& out) {
    // Wraps the weights, so that the call has the two colours and a status that difference()
    // passes.
    return difference(first, second, out, [=](_YKColor* a, _YKColor* b, RFStatus* status) {
        return YKCalculateDeltaE2000(a, b, kL, kC, kH, status);
    });
}

void LabColorValue::description(QString& text) const {
    text = QStringLiteral("L : %1\t a : %2\t b : %3\n").arg(L()).arg(a()).arg(b());
}

QString LabColorValue::inputProfile() const {
    return ProfilesDirectory::getInstance()->getLabProfilePath();
}

bool LabColorValue::setDisplayRGB(_YKTransform* transform, RgbColorValue& rgb) {
    return transformTo(rgb, transform);
}

bool LabColorValue::checkColorSpace(YKColorSpace space) {
    return checkSpace(space == YK_LAB, "LabColorValue", "Lab", space);
}

bool LabColorValue::checkCoordinates(const QVector<double>& coordinates) const {
    // a and b run both ways from grey, so only L is held to a sign: 50, -20, 30 is fine.
    return checkTriple("LabColorValue", coordinates, {notNegative, anyNumber, anyNumber});
}

} // namespace YKCT

// How the readings of an instrument become colour values.
#include "colour/ColorToolsLogger.h"
#include "colour/MeasuredColor.h"
#include "colour/MeasuredColorValue.h"
#include "colour/Patch.h"
#include "colour/SpectralColorValue.h"
#include "colour/YxyColorValue.h"

#include "binding/DeviceControllerConstants.h"
#include "binding/Measurement.h"

namespace YKCT {
namespace {

namespace Constants = CorvaneDevice::DeviceControllerConstants;

// The readings are kept in a local vector so that begin and end belong to the same container while
// the QVector is filled.
QVector<double> numbersOf(const CorvaneDevice::MeasurementRep& representation) {
    const std::vector<double> values = representation.values();
    return QVector<double>(values.begin(), values.end());
}

// Any other text gives Unset without a log entry; setMeasuredColorValues then passes over that
// representation.
eIlluminationMode modeOfIllumination(const std::string& illumination) {
    if (illumination == Constants::DeviceIlluminationM0)
        return IlluminationMode_M0;
    if (illumination == Constants::DeviceIlluminationM1)
        return IlluminationMode_M1;
    if (illumination == Constants::DeviceIlluminationM2)
        return IlluminationMode_M2;
    return IlluminationMode_Unset;
}

} // namespace

ColorValue& ColorValue::operator=(const CorvaneDevice::MeasurementRep& representation) {
    take(representation);
    return *this;
}

void ColorValue::take(const CorvaneDevice::MeasurementRep& representation) {
    setCoordinates(numbersOf(representation));
}

// The reading comes in the order y, x, Y and is stored as Y, x, y: {0.33, 0.34, 80} becomes {80,
// 0.34, 0.33}. With any other number of values the coordinates stay as they were.
void YxyColorValue::take(const CorvaneDevice::MeasurementRep& representation) {
    const QVector<double> values = numbersOf(representation);
    if (values.size() == 3)
        replaceCoordinates({values[2], values[1], values[0]});
}

void SpectralColorValue::take(const CorvaneDevice::MeasurementRep& representation) {
    const CorvaneDevice::SpectralRange measured = representation.spectralRange();
    // The range is replaced before the numbers are stored, so it already describes this reading
    // when setCoordinates runs.
    _range = SpectralRange(int((measured.last - measured.first) / 10.0 + 1.0), measured.first, measured.interval);
    ColorValue::take(representation);
}

// Built once, at the first call. The names must match exactly, including case; setColorValue turns
// a name that is not listed into YK_UNDEFINED.
const QMap<std::string, YKColorSpace>& MeasuredColorValue::getColorSpaceMap() {
    static const QMap<std::string, YKColorSpace> spaces{
        {"XYZ", YK_XYZ}, {"Lab", YK_LAB}, {"Spectral", YK_SPECTRAL}, {"yxY", YK_YXY}};
    return spaces;
}

bool MeasuredColorValue::setColorValue(const CorvaneDevice::MeasurementRep& representation) {
    const std::string name = representation.colorspace();
    const YKColorSpace space = getColorSpaceMap().value(name, YK_UNDEFINED);
    // LUX is no colour space: its first number goes into _lux and no colour value is made. An
    // empty reading leaves _lux as it was and still counts as success.
    if (space == YK_UNDEFINED && name == "LUX") {
        const std::vector<double> values = representation.values();
        if (!values.empty())
            _lux = values.front();
        return true;
    }

    // The unique_ptr owns the new value through the checks below, so each early return deletes it.
    std::unique_ptr<ColorValue> value(ColorValue::colorValueFactory(space));
    if (!value) {
        logMessage(QStringLiteral("Unable to create color value from colorspace [%1]").arg(space));
        return false;
    }
    *value = representation;
    // A conversion reports nothing itself; whether the reading was accepted shows only in the
    // coordinates being there.
    if (!value->hasCoordinates()) {
        logMessage(QStringLiteral("Unable to create color value from CorvaneDevice::Measurement"));
        return false;
    }
    // The patch is set while the value is still held here; after release it belongs to _color.
    value->setParentPatch(_parentPatch);
    return _color.setColorValue(value.release());
}

// Stops at the first representation that fails; the values set before it remain.
bool MeasuredColorValue::addColorValues(const CorvaneDevice::Measurement& measurement) {
    for (const std::string& name : measurement.availableColorspaceRepresentations()) {
        if (!setColorValue(measurement.representationForColorspace(name)))
            return false;
    }
    return true;
}

// For reflective and OBC measurements the mode alone does not tell the lighting, so the
// illumination attribute of the representation decides between M0, M1 and M2. Emissive and ambient
// need no attribute. Only an unknown measurement mode is logged here.
eIlluminationMode
MeasuredColor::illuminationModeForRepresentation(const std::string& mode,
                                                 const CorvaneDevice::MeasurementRep& representation) {
    if (mode == "Reflective" || mode == "OBC")
        return modeOfIllumination(representation.attributeForKey(Constants::DeviceAttributeIllumination));
    if (mode == "Emissive")
        return IlluminationMode_Emissive;
    if (mode == "Ambient")
        return IlluminationMode_Ambient;
    logMessage(QStringLiteral("Unable to create MeasureColorValue from YKD Measurement for illumination mode [%1]")
                   .arg(QString::fromStdString(mode)));
    return IlluminationMode_Unset;
}

// Sorts the representations by illumination mode: XYZ and Lab, each read under M0 and M1, end up
// as two measured values with two colours each. A failure ends the loop, but what was stored
// before it stays.
bool MeasuredColor::setMeasuredColorValues(CorvaneDevice::Measurement& measurement) {
    const std::string mode = measurement.mode();
    for (const std::string& name : measurement.availableColorspaceRepresentations()) {
        for (const CorvaneDevice::MeasurementRep& representation : measurement.representationsForColorspace(name)) {
            const eIlluminationMode condition = illuminationModeForRepresentation(mode, representation);
            // Not an error: the representation is skipped, so the result can be true although
            // nothing was added.
            if (condition == IlluminationMode_Unset)
                continue;
            if (!setRepresentation(condition, representation)) {
                logError(QStringLiteral("MeasuredColor::setMeasuredColorValues: Unable to convert MeasurementRep into "
                                        "MeasureColorValue"));
                return false;
            }
        }
    }
    return true;
}

bool MeasuredColor::setRepresentation(eIlluminationMode condition,
                                      const CorvaneDevice::MeasurementRep& representation) {
    MeasuredColorValue* held = nullptr;
    // A mode that is already there takes in the further colour, so its earlier colour spaces are
    // kept.
    if (measuredColorValue(condition, held))
        return held->setColorValue(representation);
    auto value = std::make_unique<MeasuredColorValue>(condition, nullptr);
    // The conversion has to come first: only a filled value is released to the list, and after a
    // failure the unique_ptr deletes it. As no value of this mode is held, setMeasuredColorValue
    // appends it. It has no patch until setParentPatch is called.
    return value->setColorValue(representation) && setMeasuredColorValue(value.release());
}

} // namespace YKCT

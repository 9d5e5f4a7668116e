/*
 * Feeds made-up instrument readings to the measured colour classes and checks what they keep. A
 * helper builds each reading through the framework's own calls, with numbers and attributes passed
 * as text. The tests then hand it over and look values up by illumination mode and colour space.
 * They cover several lights in one reading, a later reading on top of an earlier one, lux beside a
 * colour, and a colour space that can't be converted.
 */
#include "ColorLog.h"

#include "binding/DeviceControllerConstants.h"
#include "binding/Measurement.h"
#include "colour/ColorValue.h"
#include "colour/MeasuredColor.h"
#include "colour/MeasuredColorValue.h"

#include <corvanedevice/measurement.h>
#include <corvanedevice/objects.h>

#include <gtest/gtest.h>

using namespace YKCT;
using Numbers = QVector<double>;

namespace {

// One colour of a reading. The attributes default to none, so that an entry can be just a space
// and its values.
struct Representation {
    const char* space;
    Numbers values;
    std::map<std::string, const char*> attributes = {};
};

YKStringRef constant(const std::string& text) {
    return YKConstStringCreateWithCString(text.c_str());
}

// What the framework hands over when an instrument has measured.
CorvaneDevice::Measurement reading(const char* mode, const std::vector<Representation>& representations) {
    const YKMeasurementRef measurement = YKMeasurementCreate();
    YKMeasurementSetMode(measurement, constant(mode));
    for (const Representation& representation : representations) {
        const YKArrayRef values = YKArrayCreate();
        // Numbers travel as text with six decimals: 0.36 becomes "0.360000" and reads back as the
        // same double.
        for (const double value : representation.values)
            YKArrayAppendValue(values, constant(std::to_string(value)));
        const YKMeasurementColorRef color = YKMeasurementColorCreate();
        YKMeasurementColorSetColorSpace(color, constant(representation.space));
        YKMeasurementColorSetValues(color, values);
        for (const auto& [key, value] : representation.attributes)
            YKMeasurementColorSetAttribute(color, constant(key), constant(value));
        YKMeasurementAddColor(measurement, color);
        // The measurement holds the colour and its values by now, so this function's own
        // references can go. The measurement isn't released here; it goes to the wrapper.
        YKRelease(color);
        YKRelease(values);
    }
    return CorvaneDevice::Measurement(measurement, true);
}

// Gives an empty vector when the mode or the space is missing. The second lookup runs only after
// the first has succeeded, so measurement is never used while null.
Numbers valueIn(const MeasuredColor& color, eIlluminationMode mode, YKColorSpace space) {
    MeasuredColorValue* measurement = nullptr;
    ColorValue* value = nullptr;
    return color.measuredColorValue(mode, measurement) && measurement->colorValue(space, value) ? value->coordinates()
                                                                                                : Numbers();
}

const std::string illumination = CorvaneDevice::DeviceControllerConstants::DeviceAttributeIllumination;

} // namespace

TEST(Instrument, OneReadingUnderSeveralLights) {
    CorvaneDevice::Measurement measurement =
        reading("Reflective", {
                                  {"Lab", {50, 1, 2}, {{illumination, "M0"}}},
                                  {"Lab", {51, 1, 2}, {{illumination, "M2"}}},
                                  {"Lab", {99, 9, 9}, {{illumination, "D65"}}}, // no mode of ours
                                  {"Spectral", Numbers(31, 0.5), {{illumination, "M0"}, {"Range", "400,700"}}},
                              });
    MeasuredColor color;
    ASSERT_TRUE(color.setMeasuredColorValues(measurement));
    // Four representations make two measurements: Lab and spectrum share M0, M2 is the second, and
    // the D65 one is skipped without making the call fail.
    EXPECT_EQ(color.count(), 2);
    EXPECT_EQ(valueIn(color, IlluminationMode_M0, YK_LAB), Numbers({50, 1, 2}));
    // 31 samples cover 400 to 700 in steps of 10, both ends included.
    EXPECT_EQ(valueIn(color, IlluminationMode_M0, YK_SPECTRAL), Numbers(31, 0.5));
    EXPECT_EQ(valueIn(color, IlluminationMode_M2, YK_LAB), Numbers({51, 1, 2}));

    // A second reading takes the place of the first.
    ASSERT_TRUE(
        color.setMeasuredColorValues(measurement = reading("OBC", {{"Lab", {60, 0, 0}, {{illumination, "M0"}}}})));
    EXPECT_EQ(valueIn(color, IlluminationMode_M0, YK_LAB), Numbers({60, 0, 0}));
    // The new reading has M0 alone, so M2 stays from the first one and the count is still 2.
    EXPECT_EQ(color.count(), 2);
}

TEST(Instrument, LightAndDisplays) {
    CorvaneDevice::Measurement ambient = reading("Ambient", {{"LUX", {512}}, {"yxY", {0.36, 0.35, 160}}});
    MeasuredColor color;
    ASSERT_TRUE(color.setMeasuredColorValues(ambient));
    // The instrument sends y, x, Y as 0.36, 0.35, 160, while the value keeps Y, x, y, so the order
    // is turned round.
    EXPECT_EQ(valueIn(color, IlluminationMode_Ambient, YK_YXY), Numbers({160, 0.35, 0.36}));
    MeasuredColorValue* measurement = nullptr;
    double lux = 0;
    ASSERT_TRUE(color.measuredColorValue(measurement));
    // LUX isn't a colour space of its own here; it becomes a number of the measurement that also
    // holds the Yxy value.
    EXPECT_TRUE(measurement->lux(lux));
    EXPECT_EQ(lux, 512);

    MeasuredColorValue display(IlluminationMode_Emissive, nullptr);
    EXPECT_TRUE(display.addColorValues(reading("Emissive", {{"XYZ", {95, 100, 108}}})));
    EXPECT_EQ(display.colorValueCount(YK_XYZ), 1);
}

TEST(Instrument, UnknownRepresentationsAreRefused) {
    ColorLog log;
    CorvaneDevice::Measurement measurement = reading("Emissive", {{"XYZ", {1, 2, 3}}, {"Luv", {1, 2, 3}}});
    MeasuredColor color;
    EXPECT_FALSE(color.setMeasuredColorValues(measurement));
    // Failure doesn't undo anything: XYZ was converted and stays, although the call returns false
    // because of Luv.
    EXPECT_EQ(valueIn(color, IlluminationMode_Emissive, YK_XYZ), Numbers({1, 2, 3}));
    // One failure is logged three times, from the inside out: by the factory, by its caller and by
    // MeasuredColor.
    EXPECT_EQ(log.lines, QStringList({"ColorValue::factoryHelper(): Create class failed for colorspace 29.",
                                      "Unable to create color value from colorspace [29]",
                                      "MeasuredColor::setMeasuredColorValues: Unable to convert MeasurementRep into "
                                      "MeasureColorValue"}));
}

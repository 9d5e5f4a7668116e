/*
 * Tests the C++ holders around YK objects: what they refuse, how commands and devices turn
 * attributes into text, numbers and truth values, and how a measurement finds its representations.
 * It also pins the numbers and names of the instruments offered for each workflow, and the words
 * for error codes. Refusals are turned into their messages by refusal(), so that they can be
 * compared like other values.
 */
#include "binding/DeviceCenter.h"
#include "binding/DeviceControllerConstants.h"
#include "binding/MeasurementDevices.h"
#include "instruments/DeviceErrors.h"
#include "vocabulary/WorkflowEnums.h"

#include <gmock/gmock.h>

using namespace CorvaneDevice;
using namespace testing;

// Other files make tables of these texts before main, too.
static const std::string readBeforeMain =
    DeviceControllerConstants::DeviceSondor + Command::CommandNamedMeasure + DeviceControllerConstants::DeviceLucern3;

TEST(Binding, VocabularyIsThereBeforeMain) {
    // C++ doesn't fix the order in which different files build their static objects, so the text
    // is whole only if the constants don't depend on that order.
    EXPECT_EQ(readBeforeMain, "SondorMeasurelucern3");
}

template<class Call>
static std::string refusal(Call call) {
    // Catches only DeviceException; anything else that is thrown fails the test. A call that goes
    // through gives "nothing", so that can be expected as well.
    try {
        call();
    } catch (const DeviceException& exception) {
        return exception.what();
    }
    return "nothing";
}

TEST(Binding, HoldersRefuseMissingObjects) {
    const Command command("Measure");
    Command empty(command), target(command);
    // From here on the holder has no object. Copying it, assigning to or from it, asking its name
    // and releasing it again must all throw.
    empty.deallocate();

    EXPECT_EQ(refusal([] { Type(nullptr, false); }), "NULL value");
    // The braces are needed: with round brackets this would declare a new variable called empty
    // instead of making a copy.
    EXPECT_EQ(refusal([&] { Command{empty}; }), "NULL YKTypeRef");
    EXPECT_EQ(refusal([&] { empty = command; }), "NULL YKTypeRef");
    EXPECT_EQ(refusal([&] { target = empty; }), "NULL YKTypeRef");
    EXPECT_EQ(refusal([&] { empty.name(); }), "NULL YKTypeRef");
    EXPECT_EQ(refusal([&] { empty.deallocate(); }), "NULL YKTypeRef");
    // The detour by the address keeps compilers from warning about self-assignment. The object
    // must survive it, and the refused assignment before it too, as the name in the next line
    // shows.
    EXPECT_EQ(refusal([&] { target = *&target; }), "nothing");
    EXPECT_EQ(target.name(), "Measure");
}

TEST(Binding, CommandsCarryNumbersAsPlainText) {
    Command command("Measure");
    command.setFloatArgumentForKey(0.5f, "x");
    command.setIntArgumentForKey(-3, "row");
    // Numbers are stored as text, with six decimals for a float, and floatAttributeForKey() reads
    // them back from it.
    EXPECT_EQ(command.argumentForKey("x"), "0.500000");
    EXPECT_EQ(command.argumentForKey("row"), "-3");
    EXPECT_EQ(command.floatAttributeForKey("x"), 0.5f);
    // A command gives 0 for a missing key, unlike a device, which gives -1 in the next test.
    EXPECT_EQ(command.floatAttributeForKey("absent"), 0);
}

TEST(Binding, AttributesReadByType) {
    const Owned<YKDeviceRef> record(YKDeviceCreate());
    const Owned<YKDictionaryRef> features(YKDictionaryCreate());
    YKDictionarySetValue(features.get(), constant("HasUVLed"), YKNumberWithInteger(1));
    YKDictionarySetValue(features.get(), constant("HasAmbientLight"), YKNumberWithInteger(0));
    YKDictionarySetValue(features.get(), constant("Name"), constant("text"));
    // Stores the value as it is, so the record holds texts, a number and a dictionary side by
    // side.
    const auto set = [&](const char* key, YKTypeRef value) {
        YKDeviceSetAttributeForKey(record.get(), constant(key), value);
    };
    set("text", constant("yes"));
    set("digits", constant("42.5 mm"));
    set("number", YKNumberWithInteger(7));
    set("Features", features.get());

    const Device device(record.get());
    struct {
        const char* key;
        std::string text;
        int whole;
        float real;
        bool truth;
    } const cases[] = {
        {"text", "yes", 0, 0, true},     {"digits", "42.5 mm", 42, 42.5, false}, {"number", "", 7, 7, true},
        {"Features", "", -1, -1, false}, {"absent", "", -1, -1, true},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.key);
        EXPECT_EQ(device.stringAttributeForKey(expected.key), expected.text);
        EXPECT_EQ(device.intAttributeForKey(expected.key), expected.whole);
        EXPECT_EQ(device.floatAttributeForKey(expected.key), expected.real);
        EXPECT_EQ(device.boolAttributeForKey(expected.key), expected.truth);
    }
    int value = 0;
    // This form tells a missing key from an unusable value. The missing key gives false and leaves
    // 14 in value; the dictionary is found, so the answer is true and value becomes -1.
    EXPECT_FALSE(device.intAttributeForKey("absent", value));
    EXPECT_EQ(value, 14);
    EXPECT_TRUE(device.intAttributeForKey("Features", value));
    EXPECT_EQ(value, -1);

    // Only numbers count as features, so the text under "Name" is left out. Likewise attributes()
    // lists only texts, without the number and the dictionary. Both come in the order of their
    // keys.
    EXPECT_THAT(device.features(), ElementsAre(Pair("HasAmbientLight", false), Pair("HasUVLed", true)));
    EXPECT_THAT(device.attributes(), ElementsAre(Pair("digits", "42.5 mm"), Pair("text", "yes")));
}

TEST(Binding, MeasurementsGiveTheirRepresentations) {
    const Owned<YKMeasurementRef> reading(YKMeasurementCreate());
    // "Spectral" occurs twice on purpose: it must be listed once as a colour space, yet give two
    // representations.
    for (const char* space : {"Spectral", "XYZ", "Spectral"}) {
        const Owned<YKMeasurementColorRef> color(YKMeasurementColorCreate());
        YKMeasurementColorSetColorSpace(color.get(), constant(space));
        YKMeasurementAddColor(reading.get(), color.get());
    }
    const Measurement measurement(reading.get());
    EXPECT_THAT(measurement.availableColorspaceRepresentations(), ElementsAre("Spectral", "XYZ"));
    EXPECT_THAT(measurement.representationsForColorspace("Spectral"), SizeIs(2));
    EXPECT_EQ(measurement.representationAtIndex(1).colorspace(), "XYZ");
    // Three colours have the indexes 0 to 2, so 3 is the first that is out of bounds.
    EXPECT_EQ(refusal([&] { measurement.representationAtIndex(3); }), "Out of bounds");
    EXPECT_EQ(refusal([&] { measurement.representationForColorspace("Lab"); }), "NULL value");
    // The colour was created without a spectral range, and asking for one must throw rather than
    // give an empty range.
    EXPECT_EQ(refusal([&] { measurement.representationAtIndex(0).spectralRange(); }), "NULL value");
}

// Saved charts and settings hold these numbers and names.
TEST(Binding, InstrumentsOfTheWorkflows) {
    // Turns the keys into plain numbers, so that a renumbered enumeration fails here even if its
    // names still fit together.
    const auto devices = [](const MeasurementDeviceMap_t& map) {
        QVector<int> numbers;
        for (const MeasurementDevice device : map.keys())
            numbers.append(device);
        return numbers;
    };
    EXPECT_EQ(devices(MeasurementDevices::getMeasurementDevicesForPrinter(WorkflowType_PrinterProfileOBC)),
              (QVector<int>{1, 3, 5, 6, 7, 8}));
    EXPECT_EQ(devices(MeasurementDevices::getMeasurementDevicesForPrinter(WorkflowType_MeasureChart)),
              (QVector<int>{0, 1, 2, 3}));
    // For an unknown workflow the numbers 0 to 8 are offered, more than for either of the
    // workflows above.
    EXPECT_EQ(devices(MeasurementDevices::getMeasurementDevicesForPrinter(WorkflowType_Unknown)),
              (QVector<int>{0, 1, 2, 3, 4, 5, 6, 7, 8}));
    EXPECT_EQ(devices(MeasurementDevices::getMeasurementDevicesForTrellanCal()),
              (QVector<int>{0, 1, 2, 3, 4, 5, 6, 7, 8, 10}));
    // This list and the next don't overlap, and number 4 is in neither.
    EXPECT_EQ(devices(MeasurementDevices::getFeedraDevicesForPrinter()), (QVector<int>{5, 6, 7, 8}));
    EXPECT_EQ(devices(MeasurementDevices::getNoFeedraDevicesForPrinter()), (QVector<int>{0, 1, 2, 3}));
    EXPECT_EQ(devices(MeasurementDevices::getMeasurementDevicesForDisplay()), (QVector<int>{0, 1, 9}));
    // The values follow the order of the keys, so the joined text shows a changed order as well as
    // a changed name.
    EXPECT_EQ(MeasurementDevices::getMeasurementDevices().values().join('|'),
              "unknown|Sondor|Sondor 2|Gantrel|Gantrel 2|Gantrel (Compatibility Mode)|Feedra|Feedra XL|Feedra 2|"
              "Feedra 2 XL|Lucern");
}

TEST(Binding, ErrorsInWords) {
    // Zero means no error and gives an empty text, not the general one.
    EXPECT_EQ(DeviceErrors::decodeError(0), "");
    EXPECT_EQ(DeviceErrors::decodeError(-1022), "Device is locked");
    EXPECT_EQ(DeviceErrors::decodeError(10001),
              "Ensure that device is positioned correctly\n and increase the display's brightness.");
    // Codes without a text of their own, such as 10002 right after 10001, must not borrow that of
    // a neighbour.
    for (const int unknown : {-1025, -2, 34, 68, 9998, 10002})
        EXPECT_EQ(DeviceErrors::decodeError(unknown), "An unknown device error has occurred") << unknown;
}

/*
 * Exercises the C interface of the device framework: constants, strings, containers, the coder and
 * measurement colours. Results of the Create and Copy calls are put into Held objects, except
 * where the test expects null, while those of Get calls are used as plain pointers. The coder
 * tests share one nested array, which one test encodes and decodes whole and another cuts short at
 * each possible length. The measurement test stores its numbers as text and reads them back as
 * numbers.
 */
#include "Client.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// Programs copy the framework's texts while their own statics are made. This one is made before any other.
struct Copy {
    // Priorities up to 100 are reserved for the implementation, so 101 is the earliest a program
    // can ask for. Objects without a priority are made later.
    std::string measure = YKStringGetCString(kYKDeviceCommandMeasure);
    std::string last = YKStringGetCString(kYKHardwareDeviceClassDisplay);
} copiedBeforeMain __attribute__((init_priority(101)));

TEST(Constants, AreReadableBeforeMain) {
    // The copies are compared, not the constants themselves: by now main is running, and reading
    // the constants here would show nothing about that early moment.
    EXPECT_EQ(copiedBeforeMain.measure, "Measure");
    EXPECT_EQ(copiedBeforeMain.last, "display");
}

TEST(Strings, ReadNumbersAndTruths) {
    // A number is read from the start of the text as far as it makes sense. "1e3" is 1 as a whole
    // number, since the digits stop at the e, but 1000 as a real one. "1e-400" is too small for a
    // double and becomes 0, and "nan" gives 0 too. Only words count as truths here: "true" and
    // "Yes" do, "1" and "on" do not.
    const struct {
        const char* text;
        int whole;
        double real;
        bool truth;
    } cases[] = {{"12.5 mm", 12, 12.5, false}, {" -3", -3, -3, false}, {"+7", 7, 7, false},    {"true", 0, 0, true},
                 {"Yes", 0, 0, true},          {"1", 1, 1, false},     {"on", 0, 0, false},    {"", 0, 0, false},
                 {"nan", 0, 0, false},         {".5", 0, .5, false},   {"1e3", 1, 1e3, false}, {"1e-400", 1, 0, false},
                 {"+-5", 0, 0, false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        const auto text = string(c.text);
        EXPECT_EQ(YKStringGetIntValue(text.get()), c.whole);
        EXPECT_EQ(YKStringGetDoubleValue(text.get()), c.real);
        EXPECT_EQ(YKStringGetBoolValue(text.get()), c.truth);
    }
    // The text must carry enough digits to give back exactly the same double. A third needs more
    // than 15 of them, and 5e-324 is the smallest number a double can hold.
    for (const double value : {0.1, 1 / 3., 6.02214076e23, -5e-324}) {
        const Held<YKStringRef> text(YKStringCreateWithDouble(value));
        EXPECT_EQ(YKStringGetDoubleValue(text.get()), value);
    }
    // With 1 as last argument the case of letters is ignored, with 0 it counts.
    EXPECT_EQ(YKStringCompare(string("Poll").get(), string("poLL").get(), 1), 0);
    EXPECT_NE(YKStringCompare(string("Poll").get(), string("poll").get(), 0), 0);
    // The value is above the largest signed 32-bit number, so the cast turns it into the negative
    // number with the same bits.
    EXPECT_EQ(YKHash(string("foobar").get()), std::int32_t(0xbf9cf968)); // published FNV-1a value
}

// An array with one of everything, a dictionary inside it.
Held<YKArrayRef> sample() {
    Held<YKArrayRef> array(YKArrayCreate());
    const Held<YKDictionaryRef> dictionary(YKDictionaryCreate());
    // The first byte is zero, so anything that took the data for a C string would find it empty.
    // The length is given for that reason.
    const Held<YKDataRef> data(YKDataCreateWithBytes("\0\1\2", 3));
    YKDictionarySetValue(dictionary.get(), string("key").get(), string("grün").get());
    // This number does not fit into 32 bits, so a coder that stored less would be found out.
    YKDictionarySetValue(dictionary.get(), string("number").get(), YKNumberWithInteger(-5'000'000'000));
    YKArrayAppendValue(array.get(), dictionary.get());
    YKArrayAppendValue(array.get(), data.get());
    YKArrayAppendValue(array.get(), YKNumberWithDouble(0.1));
    return array;
}

TEST(Coder, ReturnsWhatItWasGiven) {
    const auto array = sample();
    const Held<YKDataRef> data(YKCoderCopyEncodedDataWithRootObject(array.get()));
    const Held<YKTypeRef> decoded(YKCoderCopyDecodedObjectFromData(data.get()));
    EXPECT_TRUE(YKEqual(array.get(), decoded.get()));
    // Without this check a comparison that answers yes to everything would pass.
    EXPECT_FALSE(YKEqual(array.get(), data.get()));
}

TEST(Coder, RefusesDamage) {
    const Held<YKDataRef> whole(YKCoderCopyEncodedDataWithRootObject(sample().get()));
    // Tries each shorter length from 0 to one byte less than the whole. The full length is left
    // out because it decodes.
    for (YKIndex length = 0; length < YKDataGetLength(whole.get()); ++length) {
        const Held<YKDataRef> cut(YKDataCreateWithBytes(YKDataGetBytes(whole.get()), length));
        EXPECT_EQ(YKCoderCopyDecodedObjectFromData(cut.get()), nullptr) << length;
    }
    std::string deep = "\1";
    // Each round adds five bytes, so the text grows to 101 before the final N. The length 5 is
    // given because the literal contains zeros, at which a plain conversion would stop.
    for (int i = 0; i < 20; ++i)
        deep += std::string("A\0\0\0\1", 5);
    // The last text announces 5 after its S but has only three bytes left, and the one before it
    // announces four bytes of ff with nothing behind them. Neither number may be believed.
    const std::string damaged[] = {
        "\2N", "\1?", "\1NN", deep + "N", std::string("\1A\xff\xff\xff\xff", 6), std::string("\1S\0\0\0\5abc", 9)};
    for (const auto& bytes : damaged) {
        const Held<YKDataRef> data(YKDataCreateWithBytes(bytes.data(), YKIndex(bytes.size())));
        EXPECT_EQ(YKCoderCopyDecodedObjectFromData(data.get()), nullptr);
    }
}

TEST(Measurements, GiveTheirColors) {
    const Held<YKMeasurementRef> measurement(YKMeasurementCreate());
    // XYZ comes twice on purpose, so that the count at the end can tell a list with repetitions,
    // 3, from one without, 2.
    for (const char* space : {"Spectral", "XYZ", "XYZ"}) {
        const Held<YKMeasurementColorRef> color(YKMeasurementColorCreate());
        const Held<YKArrayRef> values(YKArrayCreate());
        YKArrayAppendValue(values.get(), string("0.25").get());
        YKMeasurementColorSetColorSpace(color.get(), string(space).get());
        YKMeasurementColorSetValues(color.get(), values.get());
        YKMeasurementAddColor(measurement.get(), color.get());
    }
    const auto* spectral = YKMeasurementGetColorForColorSpace(measurement.get(), string("Spectral").get());
    // Without a Range attribute there is no range, and the answer is null. Once the attribute is
    // set below, "380,730" is split at the comma into two strings.
    EXPECT_EQ(YKMeasurementColorCopySpectralRange(spectral), nullptr);
    YKMeasurementColorSetAttribute(spectral, string("Range").get(), string("380,730").get());
    const Held<YKArrayRef> range(YKMeasurementColorCopySpectralRange(spectral));
    ASSERT_EQ(YKArrayGetCount(range.get()), 2);
    EXPECT_EQ(YKStringGetIntValue(static_cast<YKStringRef>(YKArrayGetValueAtIndex(range.get(), 1))), 730);

    double value = 0;
    EXPECT_TRUE(YKMeasurementColorGetDoubleValues(spectral, &value, 1));
    EXPECT_EQ(value, 0.25);
    double two[2];
    // The colour has one value, so a request for two fails.
    EXPECT_FALSE(YKMeasurementColorGetDoubleValues(spectral, two, 2));
    const Held<YKArrayRef> spaces(YKMeasurementCopyColorSpaces(measurement.get()));
    EXPECT_EQ(YKArrayGetCount(spaces.get()), 3); // one name for each representation, repeated ones too
}

} // namespace

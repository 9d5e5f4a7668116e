/*
 * Sets the options of a display profile through the C functions, reads them back and checks what
 * is refused. Plain numbers run through one table, whose rows hide the differing types of setters
 * and getters behind common signatures. White gets a table of its own, because each way of setting
 * it also changes the white point type. The last tests are about ownership: strings, colours and
 * attribute maps that getters hand out belong to the caller, who must release them.
 */
#include "ProfileRoad.h"

#include "params/ProfileParams.h"

namespace {

using Getter = double (*)(YKProfileParamsRef, RFStatus*);

// Gives getters of different return types one signature, so that their pointers fit into Value.
// Small integers are exact as double, which allows the comparisons with ==.
template<auto get>
double number(YKProfileParamsRef params, RFStatus* status) {
    return double(get(params, status));
}

struct Value {
    const char* name;
    RFStatus (*set)(YKProfileParamsRef, double);
    Getter get;
    double usual; // of a new object
    double good;
    // Empty for switches, where there is no value to refuse.
    std::optional<double> bad;
};

// The counterpart of number(): the double is converted to whatever type the setter takes. A setter
// that doesn't write its status returns -1 here, which fails the test.
template<auto setter>
RFStatus set(YKProfileParamsRef params, double value) {
    RFStatus status = -1;
    setter(params, value, &status);
    return status;
}

// Builds the label and both function names from one word: VALUE(Gamma, 2.2, 1.8, 0) uses
// YKProfileDisplayParamsSetGamma and YKProfileDisplayParamsGetGamma. Setter and getter must
// therefore share their ending.
#define VALUE(name, usual, good, bad)                                                                                  \
    Value {                                                                                                            \
        #name, set<YKProfileDisplayParamsSet##name>, number<YKProfileDisplayParamsGet##name>, usual, good, bad         \
    }

// `good` differs from `usual` in each row, or a setter that does nothing would pass. NAN needs a
// check of its own in the library, as it compares false with any limit.
const Value values[] = {
    VALUE(Ambient, -1, 64.5, NAN),
    VALUE(UseCIECAM02, 0, 1, {}),
    VALUE(LuminanceType, 2, 5, 6),
    VALUE(TargetLuminosity, 0, 120, INFINITY),
    VALUE(ContrastRatio, 0, -1, NAN),
    VALUE(BlackLuminance, 0, 0.3, NAN),
    VALUE(WhitePointDaylightTemp, 6500, 5000, 3000),
    VALUE(WhitePointCIEIlluminant, 2, 3, 4),
    VALUE(Gamma, 2.2, 1.8, 0),
    VALUE(ProfileVersion, 4, 2, 3),
    VALUE(ChromaticAdaptation, 2, 5, -1),
    VALUE(ProfileType, 0, 1, 2),
    VALUE(ApplyLinearVideoLuts, 0, 1, {}),
};

} // namespace

TEST(DisplayParams, KeepWhatMakesSense) {
    for (const Value& value : values) {
        SCOPED_TRACE(value.name);
        // A new object for each row, so that no setting can disturb the usual value of another.
        const Params params = newParams();
        RFStatus status = -1;
        EXPECT_EQ(value.get(params.get(), &status), value.usual);
        EXPECT_EQ(status, YK_OK);
        EXPECT_EQ(value.set(params.get(), value.good), YK_OK);
        EXPECT_EQ(value.get(params.get(), &status), value.good);
        if (value.bad) {
            EXPECT_EQ(value.set(params.get(), *value.bad), YK_BAD_PARAMETER);
            // A refused value leaves the former one in place.
            EXPECT_EQ(value.get(params.get(), &status), value.good);
        }
        EXPECT_EQ(value.set(nullptr, value.good), YK_BAD_PARAMETER);
        // Without an object the getter gives 0, which can also be a proper value; only the status
        // tells them apart.
        EXPECT_EQ(value.get(nullptr, &status), 0);
        EXPECT_EQ(status, YK_BAD_PARAMETER);
    }
}

TEST(DisplayParams, KnowWhiteInEveryForm) {
    const auto yxy = colour(YK_YXY, {110, 0.31, 0.33});
    const auto light = Ref<_YKIlluminant>::share(_YKIlluminant::standard(YK_ILLUMINANT_D65).get());
    const auto spectrum = colour(YK_SPECTRAL, light->curve(400, 700, 10)); // 31 samples
    struct {
        // The type expected after `set`. The same type can occur twice, as with 6, for a measured
        // colour in coordinates and as a spectrum.
        int type;
        std::function<void(YKProfileParamsRef, RFStatus*)> set;
        std::vector<double> white; // Y, x, y; none: the display's own
    } const forms[] = {
        {0,
         [](auto params, auto* s) { YKProfileDisplayParamsSetWhitePointCIEIlluminant(params, 0, s); },
         {1, 0.3457, 0.3585}},
        {1, [](auto params, auto* s) { YKProfileDisplayParamsSetNativeWhitePoint(params, s); }, {}},
        {3,
         [](auto params, auto* s) { YKProfileDisplayParamsSetWhiteYxy(params, 80, 0.32, 0.34, 3, s); },
         {80, 0.32, 0.34}},
        {4,
         [](auto params, auto* s) { YKProfileDisplayParamsSetWhiteYupvp(params, 80, 0.1978, 0.4683, s); },
         {80, 0.3127, 0.329}},
        {5,
         [](auto params, auto* s) { YKProfileDisplayParamsSetWhitePointDaylightTemp(params, 6504, s); },
         {1, 0.3127, 0.329}},
        {6,
         [&](auto params, auto* s) {
             YKProfileDisplayParamsSetMeasuredWhitePoint(params, text("/a.cxf").get(), yxy.get(), s);
         },
         {110, 0.31, 0.33}},
        {6,
         [&](auto params, auto* s) {
             YKProfileDisplayParamsSetMeasuredWhitePoint(params, text("/b.cxf").get(), spectrum.get(), s);
         },
         {0, 0.3127, 0.329}},
        {7,
         [](auto params, auto* s) { YKProfileDisplayParamsSetWhiteYxy(params, 80, 0.3, 0.31, 7, s); },
         {80, 0.3, 0.31}},
    };
    for (const auto& form : forms) {
        SCOPED_TRACE(form.type);
        const Params params = newParams();
        RFStatus status = -1;
        form.set(params.get(), &status);
        EXPECT_EQ(status, YK_OK);
        EXPECT_EQ(YKProfileDisplayParamsGetWhitePointType(params.get()), form.type);
        Triple white{};
        YKProfileDisplayParamsGetWhiteYxy(params.get(), &white[0], &white[1], &white[2], &status);
        if (form.white.empty()) {
            // The display's own white isn't known before a measurement, so asking for its numbers
            // is an error, though choosing it was not.
            EXPECT_EQ(status, YK_WHITE_POINT_ERROR);
            continue;
        }
        EXPECT_EQ(status, YK_OK);
        // Y must come back unchanged, hence ==. An expected 0 means that Y isn't compared, as for
        // the spectrum.
        EXPECT_TRUE(form.white[0] == 0 || form.white[0] == white[0]);
        // The u'v' form shows the conversion: 0.1978, 0.4683 has the divisor 6 × 0.1978 - 16 ×
        // 0.4683 + 12 = 5.694, so x = 9 × 0.1978 / 5.694 = 0.3126 and y = 4 × 0.4683 / 5.694 =
        // 0.3290.
        EXPECT_NEAR(white[1], form.white[1], 1e-3);
        EXPECT_NEAR(white[2], form.white[2], 1e-3);
    }

    const Params params = newParams();
    RFStatus status = -1;
    // A y of 0 has no XYZ, since the conversion divides by it.
    YKProfileDisplayParamsSetWhiteYxy(params.get(), 1, 0.3, 0, 3, &status);
    EXPECT_EQ(status, YK_BAD_PARAMETER);
    // Thirty samples are refused, where 31 and 36 are taken.
    YKProfileDisplayParamsSetMeasuredWhitePoint(params.get(), text("").get(),
                                                colour(YK_SPECTRAL, std::vector<double>(30, 1)).get(), &status);
    EXPECT_EQ(status, YK_BAD_PARAMETER);
    // Both failures leave the type of a new object, 1, the display's own white.
    EXPECT_EQ(YKProfileDisplayParamsGetWhitePointType(params.get()), 1);
}

TEST(DisplayParams, GiveMeasuredColoursBack) {
    const Params params = newParams();
    const std::vector<double> samples(36, 0.002);
    YKProfileDisplayParamsSetMeasuredLuminance(params.get(), text("/Licht.cxf").get(),
                                               colour(YK_SPECTRAL, samples).get(), 160);
    _YKUniString* file = nullptr;
    _YKColor* light = nullptr;
    double luminance = 0;
    YKProfileDisplayParamsGetMeasuredLuminance(params.get(), &file, &light, &luminance);
    EXPECT_EQ(Ref<_YKUniString>::adopt(file)->utf8, "/Licht.cxf");
    // Equal to the last bit: the spectrum is kept as samples and not turned into coordinates.
    EXPECT_EQ(coordinates(Ref<_YKColor>::adopt(light)), samples);
    EXPECT_EQ(luminance, 160);
    // Giving a measured luminance also switches the luminance type.
    EXPECT_EQ(YKProfileDisplayParamsGetLuminanceType(params.get()), 3);

    RFStatus status = -1;
    YKProfileDisplayParamsGetMeasuredWhitePoint(params.get(), &file, &light, &status); // never set
    EXPECT_EQ(status, YK_OK);
    // A colour that was never set is no error, so callers have to test the pointer and not just
    // the status.
    EXPECT_EQ(light, nullptr);
    YKUniStringRelease(file);
}

TEST(DisplayParams, ShareTheirAttributes) {
    const Params params = newParams();
    // The layout is part of the contract: no field may be put before this one.
    EXPECT_EQ(*reinterpret_cast<const int*>(params.get()), 2) << "callers look at the first field";
    RFStatus status = -1;
    EXPECT_EQ(YKProfileDisplayParamsGetCustomAttributes(params.get(), &status), nullptr);
    EXPECT_EQ(status, YK_OK);
    _YKNameValueMap* map = YKNameValueMapCreate();
    YKProfileDisplayParamsSetCustomAttributes(params.get(), map);
    // Setting the same map again must not free it, as would happen if the old one were released
    // before the new one is retained.
    YKProfileDisplayParamsSetCustomAttributes(params.get(), map);
    // Added after the map was set and yet found below: the object shares the map and doesn't copy
    // it. It also keeps the map alive once the test has released its own reference.
    YKNameValueMapAddValue(map, text("Glarestop").get(), text("True").get());
    YKNameValueMapRelease(map);
    const auto kept = Ref<_YKNameValueMap>::adopt(YKProfileDisplayParamsGetCustomAttributes(params.get()));
    ASSERT_TRUE(kept);
    EXPECT_EQ(*kept->find("Glarestop"), "True");
}

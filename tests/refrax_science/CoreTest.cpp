/*
 * Exercises the basic objects of the engine through its public calls: texts, maps of names and
 * values, and colours with the maps attached to them. Much of it is about ownership, that is,
 * which handles a caller has to release, which are only lent, and what a colour does when a map it
 * holds goes away or moves. The helpers wrap new handles in Ref, which releases them, while the
 * bare calls are used where the ownership itself is tested. The last test goes through the calls
 * with null handles and expects a status instead of a crash.
 */
#include "Engine.h"

#include <cstring>
#include <functional>

namespace {

// A key that is missing gives no value but still counts as success, so both cases pass the check
// of the status. The text is copied into the result before the value is released.
std::string valueOf(const Ref<_YKNameValueMap>& map, const char* key) {
    RFStatus status = -1;
    const auto value = Ref<_YKUniString>::adopt(YKNameValueMapGetValue(map.get(), text(key).get(), &status));
    EXPECT_EQ(status, YK_OK);
    return value ? YKUniStringToUtf8(value.get()) : "(none)";
}

// Adopting takes over the reference that the call hands out, without adding another.
Ref<_YKNameValueMap> newMap() {
    return Ref<_YKNameValueMap>::adopt(YKNameValueMapCreate());
}

// The engine's strings made here live only until the call returns, so the map can't depend on the
// caller keeping them.
void add(const Ref<_YKNameValueMap>& map, const char* key, const char* value) {
    YKNameValueMapAddValue(map.get(), text(key).get(), text(value).get());
}

} // namespace

TEST(Texts, SurviveEveryForm) {
    // The last case needs two units where wchar_t has 16 bits and one where it has 32. The
    // compiler splits the wide literal to suit the platform, so the comparison holds on both.
    const std::pair<const char*, std::wstring> cases[] = {{"", L""},
                                                          {"Profile.icc", L"Profile.icc"},
                                                          {"Größe", L"Gr\u00F6\u00DFe"},
                                                          {"色彩", L"\u8272\u5F69"},
                                                          {"\U0001F3A8!", L"\U0001F3A8!"}};
    for (const auto& [utf8, wide] : cases) {
        const auto fromUtf8 = text(utf8);
        EXPECT_EQ(YKUniStringToWide(fromUtf8.get()), wide);
        const auto fromWide = Ref<_YKUniString>::adopt(YKUniStringCreateFromWide(wide.c_str()));
        EXPECT_STREQ(YKUniStringToUtf8(fromWide.get()), utf8);
        // This copy is the caller's and goes back through the engine's own release call.
        char* copy = YKUniStringCopyCStringData(fromWide.get());
        EXPECT_STREQ(copy, utf8);
        YKUniCStringRelease(copy);
    }
}

TEST(Texts, RepairWhatIsNoProperText) {
    // Each byte that is not part of proper UTF-8 is read as the Latin-1 character of the same
    // number: F6 becomes ö, and C0 80 becomes À and U+0080. The first literal is split because the
    // e would otherwise be read as another hexadecimal digit of DF.
    const std::pair<const char*, const char*> cases[] = {{"Gr\xF6\xDF"
                                                          "e",
                                                          "Größe"},
                                                         {"\xC0\x80", "À\u0080"},           // an overlong form
                                                         {"\xED\xA0\x80", "í\u00A0\u0080"}, // half a surrogate pair
                                                         {"\xE8\x89", "è\u0089"},           // cut off
                                                         {"\xF4\x90\x80\x80", "ô\u0090\u0080\u0080"}}; // beyond Unicode
    for (const auto& [bytes, expected] : cases)
        EXPECT_STREQ(YKUniStringToUtf8(text(bytes).get()), expected);

    // D83C and DFA8 join to 0x10000 + 0x3C * 0x400 + 0x3A8 = 0x1F3A8. They have to be joined even
    // where wchar_t could hold the character in one unit. The second D83C has no partner and
    // becomes the replacement character, while the x after it survives.
    const wchar_t units[] = {0xD83C, 0xDFA8, 0xD83C, 'x', 0}; // a pair in two units, then half of one
    EXPECT_STREQ(YKUniStringToUtf8(Ref<_YKUniString>::adopt(YKUniStringCreateFromWide(units)).get()),
                 "\U0001F3A8\uFFFDx");
}

TEST(NameValueMaps, KeepOrderAndReplaceInPlace) {
    const auto map = newMap(), later = newMap();
    add(map, "Row", "1");
    add(map, "Column", "2");
    add(later, "Row", "7");
    add(later, "Page", "3");
    // Row exists already and takes the new value in its old position; Page is new and goes to the
    // end. The map that is appended comes second and wins.
    YKNameValueMapAppend(map.get(), later.get());

    int count = 0;
    // The caller owns both the strings and the array: each name is released by itself, and then
    // the array is given to free().
    _YKUniString** names = YKNameValueMapGetNames(map.get(), &count);
    std::string order;
    for (int i = 0; i < count; ++i) {
        order += std::string(YKUniStringToUtf8(names[i])) + "=" + valueOf(map, YKUniStringToUtf8(names[i])) + " ";
        YKUniStringRelease(names[i]);
    }
    std::free(names);
    EXPECT_EQ(order, "Row=7 Column=2 Page=3 ");
    EXPECT_EQ(valueOf(map, "Missing"), "(none)"); // and status 0
}

TEST(Colours, RefuseCountsThatContradictTheirSpace) {
    // As many values as the largest count below, so that a call may read all it was promised.
    const std::vector<double> values(101);
    // Spaces with fixed channels take exactly their own count. Spectra take 36 or 72 values but
    // not 101, an undefined space takes five but not none, and numbers that name no space are
    // refused.
    const struct {
        int space, count;
        bool accepted;
    } cases[] = {{YK_LAB, 3, true},       {YK_LAB, 4, false},       {YK_CMYK, 4, true},      {YK_CMYK, 3, false},
                 {YK_8COLOR, 8, true},    {YK_SPECTRAL, 36, true},  {YK_SPECTRAL, 72, true}, {YK_SPECTRAL, 101, false},
                 {YK_UNDEFINED, 5, true}, {YK_UNDEFINED, 0, false}, {11, 3, false},          {-1, 3, false},
                 {30, 3, false},          {YK_DENSITY_T, 3, true}};
    for (const auto& [space, count, accepted] : cases) {
        RFStatus status = -1;
        // The status starts as -1, so it has to be set on success as well as on failure.
        const auto created = Ref<_YKColor>::adopt(YKColorCreate(values.data(), count, space, 0, &status));
        EXPECT_EQ(bool(created), accepted) << space << " with " << count;
        EXPECT_EQ(status, accepted ? YK_OK : YK_BAD_PARAMETER);
    }
    int count = 0;
    EXPECT_TRUE(YKColorSpaceCoordinateCount(YK_7COLOR, &count));
    EXPECT_EQ(count, 7);
    // An undefined space has no count of its own to tell.
    EXPECT_FALSE(YKColorSpaceCoordinateCount(YK_UNDEFINED, &count));
}

TEST(Colours, InferTheWavelengthsOfSpectra) {
    // The count alone decides the range, always in steps of 10: 31 values reach from 400 to 400 +
    // 30 * 10 = 700, 36 from 380 to 730 and 41 from 380 to 780.
    for (const auto& [count, from, to] : {std::tuple(31, 400., 700.), {36, 380., 730.}, {41, 380., 780.}}) {
        double first = 0, last = 0, interval = 0;
        YKColorGetSpectralParams(colour(YK_SPECTRAL, std::vector<double>(count)).get(), &first, &last, &interval);
        EXPECT_EQ(std::tuple(first, last, interval), std::tuple(from, to, 10.));
    }
    // For a colour that is no spectrum the call fails and leaves the three outputs as they were.
    double first = 1, last = 2, interval = 3;
    RFStatus status = 0;
    YKColorGetSpectralParams(colour(YK_LAB, {50, 0, 0}).get(), &first, &last, &interval, &status);
    EXPECT_NE(status, YK_OK);
    EXPECT_EQ(std::tuple(first, last, interval), std::tuple(1., 2., 3.));
}

// Charts release a colour's old place before they give it a new one.
TEST(Colours, LendTheirMapsSafely) {
    const auto patch = colour(YK_RGB, {1, 2, 3}), other = colour(YK_RGB, {4, 5, 6});
    const auto name = text("Location");
    auto place = newMap();
    add(place, "Row", "1");
    // detach() gives up this side's reference: from here on the map belongs to the colour.
    YKColorAddUserMap(patch.get(), name.get(), place.detach());

    const auto copy = Ref<_YKColor>::adopt(YKColorCopy(patch.get()));
    // Releases the map through the pointer the colour lends out, as the charts do. The colour must
    // notice and give null afterwards instead of a dead pointer. The copy made just before has a
    // map of its own and keeps it.
    YKNameValueMapRelease(YKColorGetUserMap(patch.get(), name.get()));
    EXPECT_EQ(YKColorGetUserMap(patch.get(), name.get()), nullptr);
    // Shared, not adopted, because the call only lends the map. The extra reference keeps it alive
    // while it moves between the colours.
    const auto copied = Ref<_YKNameValueMap>::share(YKColorGetUserMap(copy.get(), name.get()));
    EXPECT_EQ(valueOf(copied, "Row"), "1");

    // An empty map under the same name, so that the next call has something to replace.
    YKColorAddUserMap(patch.get(), name.get(), YKNameValueMapCreate());
    YKColorAddUserMap(patch.get(), name.get(), copied.get()); // takes the place of the first, and leaves the copy
    YKColorAddUserMap(patch.get(), name.get(), copied.get()); // once more changes nothing
    // A map sits in one colour at a time: adding it to the patch took it out of the copy, which
    // now has none under that name.
    EXPECT_EQ(YKColorGetUserMap(patch.get(), name.get()), copied.get());
    EXPECT_EQ(YKColorGetUserMap(copy.get(), name.get()), nullptr);
}

// Enough maps for the colour's storage to grow, with gaps made in between, and one more added
// after the gaps.
TEST(Colours, FindEachOfManyMaps) {
    const auto patch = colour(YK_LAB, {50, 0, 0});
    // The number serves as the name. The pointer that comes back is lent and may be null.
    const auto mapOf = [&](int number) {
        return YKColorGetUserMap(patch.get(), text(std::to_string(number).c_str()).get());
    };
    const auto addMap = [&](int number) {
        YKColorAddUserMap(patch.get(), text(std::to_string(number).c_str()).get(), YKNameValueMapCreate());
    };
    for (int number = 0; number < 18; ++number)
        addMap(number);
    // The first one and two from the middle, released through the lent pointer as above.
    for (const int gone : {0, 7, 9})
        YKNameValueMapRelease(mapOf(gone));
    addMap(18);
    // The gaps must stay empty, and the others, including the late 18, must still be found under
    // their own names.
    for (int number = 0; number <= 18; ++number)
        EXPECT_EQ(bool(mapOf(number)), number != 0 && number != 7 && number != 9) << number;
}

TEST(Colours, TravelAsBytes) {
    // Has a fraction among its values and gets a map with a name beyond ASCII, so that both have
    // to survive the way through the bytes.
    const auto patch = colour(YK_CMYK, {0, 50, 100, 3.5});
    auto place = newMap();
    add(place, "SampleName", "Ä1");
    YKColorAddUserMap(patch.get(), text("Location").get(), place.detach());
    const auto spectrum = colour(YK_SPECTRAL, std::vector<double>(31, 0.25));
    _YKColor* const colours[] = {patch.get(), spectrum.get()};

    std::size_t length = 0;
    char* bytes = static_cast<char*>(YKColorArrayCopyData(colours, 2, &length));
    ASSERT_NE(bytes, nullptr);
    int count = 0;
    _YKColor** read = YKColorArrayCreateWithData(bytes, length, &count);
    ASSERT_EQ(count, 2);
    // The array owns the colours that were read, and YKReleaseChart releases them with it. They
    // are therefore shared here; adopting them would release them twice.
    EXPECT_EQ(coordinates(Ref<_YKColor>::share(read[0])), coordinates(patch));
    EXPECT_EQ(valueOf(Ref<_YKNameValueMap>::share(YKColorGetUserMap(read[0], text("Location").get())), "SampleName"),
              "Ä1");
    EXPECT_EQ(read[1]->sampling, spectrum->sampling);
    YKReleaseChart(read, count);

    RFStatus status = 0;
    EXPECT_EQ(YKColorCreateWithData(bytes, length, &status), nullptr); // two aren't one
    EXPECT_NE(status, YK_OK);
    // Every shorter piece has to be refused, from no bytes at all to all but the last.
    for (std::size_t cut = 0; cut < length; ++cut) {
        const std::vector<char> truncated(bytes, bytes + cut); // of its own, so that reading beyond shows
        EXPECT_EQ(YKColorArrayCreateWithData(truncated.data(), cut, &count, &status), nullptr);
        EXPECT_NE(status, YK_OK);
    }
    // Puts FF in place of one byte after the other, which hits counts and lengths as well as
    // values. Either result is fine, colours or null, so releasing has to cope with both.
    for (std::size_t i = 0; i < length; ++i) { // whatever a wrong byte makes of it, it does no harm
        std::vector<char> damaged(bytes, bytes + length);
        damaged[i] = char(0xFF);
        _YKColor** survivors = YKColorArrayCreateWithData(damaged.data(), length, &count);
        YKReleaseChart(survivors, count);
    }
    // The two loops copy from these bytes, so they are freed only now.
    std::free(bytes);
}

TEST(Robustness, NullHandlesGiveAStatus) {
    // One entry for each call, all taking just the status, so that the loop below can treat them
    // alike. The other arguments are mostly sensible, which leaves the null handle as the reason
    // for the refusal.
    const std::function<void(RFStatus*)> calls[] = {
        [](RFStatus* s) { YKColorCreate(nullptr, 3, YK_LAB, 0, s); },
        [](RFStatus* s) { YKColorCopy(nullptr, s); },
        [](RFStatus* s) { YKColorGetColorSpace(nullptr, s); },
        [](RFStatus* s) { YKColorGetNumberOfCoordinates(nullptr, s); },
        [](RFStatus* s) { YKColorGetCoordinates(nullptr, nullptr, s); },
        [](RFStatus* s) { YKColorGetSpectralParams(nullptr, nullptr, nullptr, nullptr, s); },
        [](RFStatus* s) { YKColorAddUserMap(nullptr, nullptr, nullptr, s); },
        [](RFStatus* s) { YKColorGetUserMap(nullptr, nullptr, s); },
        [](RFStatus* s) { YKColorSetWhitePoint(nullptr, Triple{1, 1, 1}.data(), s); },
        [](RFStatus* s) { YKColorSetEmmisive(nullptr, true, s); },
        [](RFStatus* s) { YKColorCreateWithData(nullptr, 9, s); },
        [](RFStatus* s) { YKColorArrayCreateWithData(nullptr, 9, nullptr, s); },
        [](RFStatus* s) { YKColorArrayCopyData(nullptr, 1, nullptr, s); },
        [](RFStatus* s) { YKNameValueMapAddValue(nullptr, nullptr, nullptr, s); },
        [](RFStatus* s) { YKNameValueMapGetValue(nullptr, nullptr, s); },
        [](RFStatus* s) { YKNameValueMapGetNames(nullptr, nullptr, s); },
        [](RFStatus* s) { YKNameValueMapAppend(nullptr, nullptr, s); },
        [](RFStatus* s) { YKSetColorSpaceDefinitionIlluminant(nullptr, nullptr, s); },
        [](RFStatus* s) { YKSetColorSpaceDefinitionObserverCurve(nullptr, 0, s); },
        [](RFStatus* s) { YKIlluminantCreateForCustom(nullptr, s); },
        [](RFStatus* s) { YKIlluminantSetName(nullptr, nullptr, s); },
        [](RFStatus* s) { YKIlluminantGetName(nullptr, s); },
        [](RFStatus* s) { YKIlluminantGetType(nullptr, s); },
        [](RFStatus* s) { YKIlluminantGetCCT(nullptr, s); },
        [](RFStatus* s) { YKIlluminantGetIlluminantCurve(nullptr, s); },
        [](RFStatus* s) { YKComputeIlluminantCurve(nullptr, 380, 730, 10, s); },
        [](RFStatus* s) { YKComputeIlluminantXYZ(nullptr, s); },
        [](RFStatus* s) { YKComputeIlluminantYxy(nullptr, s); },
        [](RFStatus* s) { YKViewingEnvironmentCreateWithIlluminant(nullptr, s); },
        [](RFStatus* s) { YKViewingEnvironmentCreateIlluminantCopy(nullptr, s); },
        [](RFStatus* s) { YKConvertColor(nullptr, YK_LAB, s); },
        [](RFStatus* s) { YKConvertLabToLch(nullptr, s); },
        [](RFStatus* s) { YKConvertColorWithColorSpaceDefinition(nullptr, nullptr, s); },
        [](RFStatus* s) { YKConvertColorsWithColorSpaceDefinition(nullptr, 1, nullptr, s); },
        [](RFStatus* s) {
            YKConvertColorsWithColorSpaceDefinitionAndChromaticAdaptation(nullptr, 1, nullptr, nullptr, 2, s);
        },
        [](RFStatus* s) { YKConvertSpectralToXyz(nullptr, 0, 1, 36, s); },
        [](RFStatus* s) { YKConvertSpectralToLabWithIlluminant(nullptr, "D50", 2, 380, 730, 10, s); },
        [](RFStatus* s) { YKConvertSpectralToSrgb(nullptr, nullptr, 2, 380, 730, 10, s); },
        [](RFStatus* s) { YKConvertSpectralToLabWithChromaticAdaption(nullptr, 1, nullptr, nullptr, s); },
        [](RFStatus* s) { YKConvertDisplayMeasurmentsToD50Lab(nullptr, 1, nullptr, nullptr, s); },
        [](RFStatus* s) { YKCalculateDeltaE(nullptr, nullptr, s); },
        [](RFStatus* s) { YKCalculateDeltaECMC(nullptr, nullptr, 2, 1, s); },
        [](RFStatus* s) { YKCalculateDeltaE94WithLch(nullptr, nullptr, 1, 1, 1, s); },
        [](RFStatus* s) { YKCalculateDeltaE2000(nullptr, nullptr, 1, 1, 1, s); },
        [](RFStatus* s) { YKGetColorTempFromSpectralEmissive(nullptr, s); },
        [](RFStatus* s) { YKGetColorTempFromSpectralReflectance(nullptr, s); },
        [](RFStatus* s) { YKGetLUXFromSpectral(nullptr, s); },
        [](RFStatus* s) { YKGetLUXFromEmissiveSpectral31Or36(nullptr, 1, 36, s); },
        [](RFStatus* s) { YKGetCRIFromSpectral(nullptr, nullptr, nullptr, s); },
    };
    for (std::size_t i = 0; i < std::size(calls); ++i) {
        // Set anew for each call, so that one can't pass with the status of the one before.
        RFStatus status = -1;
        calls[i](&status);
        EXPECT_EQ(status, YK_BAD_PARAMETER) << "call " << i;
        // The same again without a status: the call has to refuse without writing through the null
        // pointer.
        calls[i](nullptr);
    }
    YKUniStringRelease(nullptr);
    YKColorRelease(nullptr);
    YKNameValueMapRelease(nullptr);
    // A count of five without an array: the null has to be noticed before the first element is
    // read.
    YKReleaseChart(nullptr, 5);
    YKIlluminantRelease(nullptr);
    YKColorSpaceDefinitionRelease(nullptr);
    YKViewingEnvironmentRelease(nullptr);
    // These calls have no status and can only show the refusal by giving null themselves.
    EXPECT_EQ(YKUniStringCreate(nullptr), nullptr);
    EXPECT_EQ(YKUniStringToWide(nullptr), nullptr);
    EXPECT_EQ(YKUniStringCopyCStringData(nullptr), nullptr);
}

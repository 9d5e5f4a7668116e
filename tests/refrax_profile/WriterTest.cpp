/*
 * Writes profiles with the engine's writer and judges the bytes in three ways: by the strict
 * checks of IccCheck, by the engine's own reading calls, and by Little CMS. The tests with a
 * parameter run once for profile version 2 and once for version 4, since the two store texts and
 * tables differently. A writer is filled through its setters first and then asked for its bytes or
 * told to save them. The last two tests look at what surrounds the content: size, repeatability
 * and the safe replacement of files.
 */
#include "Fixtures.h"
#include "IccCheck.h"

#include <refrax/refrax.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Picks entries that are easily lost: a name beyond ASCII, a character beyond 16 bits, and an
// empty value, which has to stay an entry. Their order matters, as the entries are compared by
// index later.
Ref<_YKNameValueMap> someMetadata() {
    auto map = Ref<_YKNameValueMap>::adopt(new _YKNameValueMap);
    map->set("CreatorApp", "Chromaforge");
    map->set("Größe", "A4 \U0001F3A8");
    map->set("Empty", "");
    return map;
}

} // namespace

// The parameter is the major version of the profile to write.
class ProfileWriterTest : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Versions, ProfileWriterTest, testing::Values(2, 4));

// Everything that is written is sound for a strict reader and comes back through the engine's own questions.
TEST_P(ProfileWriterTest, WritesWhatTheEngineReadsBack) {
    ProfileWriter writer = newWriter(ProfileClass::Display, YK_RGB, YK_XYZ, GetParam());
    const Matrix3 toD50 = adaptation(whiteD65, whiteD50);
    const auto metadata = someMetadata();
    writer.setCreationTime({2031, 12, 24, 18, 5, 59});
    writer.setAdaptation(toD50);
    // Colours in a profile are relative to D50, so the sRGB matrix, made for D65, is adapted
    // before it is written. The adaptation itself is stored beside it, which lets a reader get
    // back to the real white.
    writer.setPrimaries(toD50 * srgbToXyz);
    // One curve of each kind: a plain gamma, the sRGB formula and a sampled one. Curves,
    // primaries, video table and monitor are not asked for again below; only the check of the
    // whole profile covers them.
    writer.setToneCurves({ToneCurve::gamma(1.8), ToneCurve::srgb(), ToneCurve::sampled({0, 0.2, 1})});
    writer.setLuminance({114.05, 120, 130.68});
    writer.setBlackPoint({0.00241, 0.0025, 0.00206});
    writer.setVideoTable(std::vector<std::uint16_t>(768, 12345));
    writer.setMonitor({1, 2, 0xFFFFFFFF, 4});
    writer.setMetadata(*metadata);
    writer.setCxf("<cc:CxF>Grün</cc:CxF>");
    EXPECT_THAT(IccCheck::faults(writer.bytes()), IsEmpty());

    const TemporaryFolder folder;
    // The reading calls take the engine's string object. Some of them get the open profile, others
    // this path, so the file must stay in place until the end of the test.
    const auto path = text((folder / "display.icc").c_str());
    writer.save(path->utf8);
    RFStatus status = -1;
    const auto profile = Ref<_YKProfile>::adopt(YKProfileFromPathCreate(path.get(), &status));
    ASSERT_EQ(status, YK_OK);
    EXPECT_EQ(YKProfileGetColorSpace(profile.get()), YK_RGB);
    EXPECT_EQ(Ref<_YKUniString>::adopt(YKProfileGetDeviceClass(profile.get()))->utf8, "mntr");
    // The major version stands in the top byte and the minor one in the next half byte: 2.4 and
    // 4.3.
    EXPECT_EQ(YKProfileGetVersion(profile.get()), GetParam() == 2 ? 0x2400000u : 0x4300000u);
    EXPECT_EQ(Ref<_YKUniString>::adopt(YKProfileGetDescription(profile.get()))->utf8, "Prüfgerät");
    const auto& entries = YKProfileGetMetaDataMap(profile.get())->entries();
    // Has to stop the test if it fails, because the loop uses one index for both lists.
    ASSERT_EQ(entries.size(), metadata->entries().size());
    for (std::size_t i = 0; i < entries.size(); ++i) {
        EXPECT_EQ(entries[i].name, metadata->entries()[i].name);
        EXPECT_EQ(entries[i].value, metadata->entries()[i].value);
    }
    std::vector<double> matrix(9), white(3);
    YKProfileGetChromaticAdaptation(profile.get(), matrix.data());
    // The matrix is stored in steps of 1/65536. Rounding costs at most about 0.0000076, just below
    // this limit.
    expectNear(matrix, {toD50.m.begin(), toD50.m.end()}, 1e-5);
    YKProfileGetWhiteXYZ(path.get(), white.data());
    expectNear(white, {114.05, 120, 130.68}, 1e-4);
    double contrast = 0;
    EXPECT_TRUE(YKProfileGetContrastRatio(path.get(), &contrast, &status));
    // The black point is a share of white, so 1 / 0.0025 gives 400, whatever the luminance. Stored
    // in steps of 1/65536 it becomes 164/65536, which makes about 399.6; hence the tolerance.
    EXPECT_NEAR(contrast, 400, 2);
    EXPECT_EQ(Ref<_YKUniString>::adopt(YKProfileGetCxfDataBuffer(path.get()))->utf8, "<cc:CxF>Grün</cc:CxF>");
    EXPECT_NE(YKIsTagInProfile(path.get(), signature("lumi")), 0);
    // A display described by matrix and curves carries no table from colour to device.
    EXPECT_EQ(YKIsTagInProfile(path.get(), signature("B2A0")), 0);
    const auto [year, month, day, hours, minutes, seconds] = YKProfileGetCreationTime(path.get());
    EXPECT_THAT((std::array{year, month, day, hours, minutes, seconds}), ElementsAre(2031, 12, 24, 18, 5, 59));
}

// Only the form of the profiles is checked here, for every device space and both depths. Whether
// the tables give the right colours is the matter of TablesLeadWhereTheirNodesSay.
TEST_P(ProfileWriterTest, MakesSoundTableAndLinkProfiles) {
    for (const int space : deviceSpaces)
        for (const int bits : {8, 16})
            EXPECT_THAT(IccCheck::faults(tableProfile(space, GetParam(), bits)), IsEmpty()) << space << ", " << bits;
    EXPECT_THAT(IccCheck::faults(linkProfile(YK_RGB, YK_CMYK, GetParam())), IsEmpty());

    ProfileWriter writer = newWriter(ProfileClass::Scanner, YK_RGB, YK_LAB, GetParam());
    ProfileTable table = inventedForward(YK_RGB, 16);
    // One curve for each of the three input channels.
    table.inputCurves.assign(3, ToneCurve::gamma(2.2));
    writer.setDeviceToColour(0, table);
    // The second name has 41 letters, but a name in the table of inks has 32 bytes including its
    // closing zero. The profile has to stay sound all the same.
    writer.setInks(std::vector<std::string>{"Red", "A name that is far too long for its place"},
                   std::vector<Triple>{{50, 70, 40}, {80, 0, 0}});
    EXPECT_THAT(IccCheck::faults(writer.bytes()), IsEmpty());
}

// The table of inks, and the older version's descriptions, hold plain letters only.
TEST_P(ProfileWriterTest, NamesStayLegibleInPlainLetters) {
    ProfileWriter writer = newWriter(ProfileClass::Printer, YK_CMYK, YK_LAB, GetParam());
    writer.setDescription("Größe – Nº 5");
    // Four cases: letters with a single accent, letters such as ł that don't come apart into
    // letter and accent, an accent as a character of its own, and a script without any Latin
    // letters. The last one can't be rewritten and is named by its number, counted from one.
    writer.setInks(std::vector<std::string>{"Rötel", "Żółty", "O\xCC\x88l", "Красный"}, std::vector<Triple>(4));
    const std::string bytes = writer.bytes();
    cmsHPROFILE profile = cmsOpenProfileFromMem(bytes.data(), cmsUInt32Number(bytes.size()));
    // The list belongs to the profile, so it is not freed here and must not be used once the
    // profile is closed.
    const auto* const inks = static_cast<cmsNAMEDCOLORLIST*>(cmsReadTag(profile, cmsSigColorantTableTag));
    ASSERT_TRUE(inks);
    std::vector<std::string> names;
    for (cmsUInt32Number ink = 0; ink < cmsNamedColorCount(inks); ++ink) {
        // cmsNamedColorInfo isn't told the size of the buffer and expects room for cmsMAX_PATH
        // characters.
        char name[cmsMAX_PATH];
        cmsNamedColorInfo(inks, ink, name, nullptr, nullptr, nullptr, nullptr);
        names.emplace_back(name);
    }
    EXPECT_THAT(names, ElementsAre("Rotel", "Zolty", "Ol", "Ink 4"));
    char description[64];
    cmsGetProfileInfoASCII(profile, cmsInfoDescription, "en", "US", description, sizeof description);
    // Version 4 stores descriptions as Unicode, so only version 2 has to fall back on plain
    // letters: ß becomes ss, the long dash a hyphen and º an o.
    if (GetParam() == 2) {
        EXPECT_STREQ(description, "Grosse - No 5");
    }
    cmsCloseProfile(profile);
}

// Table values, grid and curves are kept in the right scale: the colours at the nodes are exactly those put in, neutral
// ones and white above all.
TEST_P(ProfileWriterTest, TablesLeadWhereTheirNodesSay) {
    for (const int space : deviceSpaces)
        for (const int bits : {8, 16}) {
            SCOPED_TRACE(testing::Message() << "space " << space << ", " << bits << " bits");
            const auto profile = _YKProfile::fromBytes(tableProfile(space, GetParam(), bits));
            // One step of a* or b* in 8 bits is a whole unit, so a node may be off by that much
            // and a little arithmetic. With 16 bits hardly anything is left.
            const double step = bits == 8 ? 1.01 : 0.01;
            const ProfileTable forward = inventedForward(space, bits), backward = inventedBackward(space, bits);
            // The relative intent leaves the colour of the paper out, so that the values of the
            // table show unchanged.
            const auto toLab = _YKTransform::toLab(profile, 1), fromLab = _YKTransform::fromLab(profile, 1);
            std::vector<double> device(forward.inputs);
            // Takes about twenty nodes spread over the table: 625 nodes give a stride of 31 and 21
            // visits. A table of fewer than 20 nodes would make the stride zero and the loop
            // endless.
            for (std::size_t node = 0; node < forward.size(); node += forward.size() / 20) {
                forward.colourAt(node, device.data());
                std::vector<double> lab(3);
                toLab->apply(device.data(), lab.data());
                const Triple expected = inventedLab(space, device.data());
                expectNear(lab, {expected.begin(), expected.end()}, step);
            }
            for (std::size_t node = 0; node < backward.size(); node += 31) {
                Triple lab;
                // Here the node's position is a Lab colour and its entry the device values, the
                // reverse of the loop above.
                backward.colourAt(node, lab.data());
                fromLab->apply(lab.data(), device.data());
                expectNear(device, {backward[node].begin(), backward[node].end()}, step);
            }
        }
}

TEST(ProfileWriter, SharesEqualTagsAndRepeatsItself) {
    const auto profile = [] {
        ProfileWriter writer = newWriter(ProfileClass::Printer, YK_CMYK, YK_LAB, 4);
        // A fixed time, so that the clock can't make the two runs differ.
        writer.setCreationTime({2024, 1, 1, 0, 0, 0});
        for (const int intent : {0, 1, 2})
            writer.setDeviceToColour(intent, inventedForward(YK_CMYK, 16));
        return writer.bytes();
    };
    const std::string once = profile();
    EXPECT_EQ(once, profile());
    // One table has 5 * 5 * 5 * 5 nodes with 3 values of 2 bytes, 3750 bytes in all. The limit is
    // two of them, so the three equal tables must be stored once.
    EXPECT_LT(once.size(), 2 * 5 * 5 * 5 * 5 * 3 * 2u);
}

TEST(ProfileWriter, KeepsTheOldFileUntilTheNewOneIsThere) {
    const TemporaryFolder folder;
    const std::string old = folder.save("old.icc", "old");
    {
        // Goes out of scope without being completed, as when writing breaks off halfway. The half
        // file must vanish and the old one stay.
        FileReplacement abandoned(old);
        replaceFile(abandoned.path(), "half");
    }
    EXPECT_EQ(readFile(old), "old");
    ProfileWriter writer = newWriter(ProfileClass::Display, YK_RGB, YK_XYZ, 4);
    // The folder doesn't exist, so saving has to fail with an exception.
    EXPECT_THROW(writer.save(folder / "missing/new.icc"), StatusError);
    writer.save(old);
    EXPECT_EQ(readFile(old), writer.bytes());
    // Only old.icc may be left: neither the abandoned, the failed nor the completed replacement
    // leaves a file behind.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / ""), {}), 1);
}

/*
 * Builds ICC profiles in memory and checks what the engine reads out of them: colour samples,
 * extra inks, contrast, descriptions and an embedded document, plus one edit of the white point.
 * Most tests save the bytes in a temporary folder and pass the path, or a profile opened from it,
 * to the YK functions; the description tests parse the bytes directly. Expected values are the
 * numbers that went into the profile, so a changed white point or name in the fixtures changes the
 * expectations here too. Results come back as return values, through output pointers and through
 * an RFStatus pointer.
 */
#include "Fixtures.h"
#include "IccCheck.h"

#include <refrax/refrax.h>

#include <set>

namespace {

// Two arrays of colours that belong together, as the engine hands them out.
struct ColourPairs {
    // A count of -1 cannot be mistaken for "no colours", so the cases that expect 0 extra inks
    // fail if the engine leaves the count unwritten.
    _YKColor **device = nullptr, **lab = nullptr;
    int count = -1;
    RFStatus status = -1;
    // A failed ASSERT returns from the test at once, so the release sits in the destructor. Both
    // arrays run in parallel and share the one count.
    ~ColourPairs() {
        YKReleaseChart(device, count);
        YKReleaseChart(lab, count);
    }
};

} // namespace

TEST(Inspection, SamplesWhatADeviceCanPrint) {
    const TemporaryFolder folder;
    // Lower bounds, not exact counts. As arithmetic, 729 is 9 to the third and also 3 to the
    // sixth, 625 is 5 to the fourth and 256 is 2 to the eighth.
    const std::pair<int, std::size_t> leastColours[] = {
        {YK_RGB, 729}, {YK_CMYK, 625}, {YK_6COLOR, 729}, {YK_8COLOR, 256}};
    for (const auto& [space, least] : leastColours) {
        SCOPED_TRACE(space);
        const auto path = text(folder.save("printer.icc", tableProfile(space)).c_str());
        // Declared inside the loop, so the arrays of one space are released and the start values
        // restored before the next space.
        ColourPairs pairs;
        YKProfileGetColorDataFromAtoB(path.get(), &pairs.device, &pairs.lab, &pairs.count, &pairs.status);
        ASSERT_EQ(pairs.status, YK_OK);
        EXPECT_GE(std::size_t(pairs.count), least);
        EXPECT_LE(pairs.count, 3000);
        // Equal colours collapse in the set, so its size matches the count only if no device
        // colour is handed out twice.
        std::set<std::vector<double>> different;
        for (int i = 0; i < pairs.count; ++i) {
            const auto device = pairs.device[i]->coordinates();
            different.insert({device.begin(), device.end()});
            for (const double value : device)
                EXPECT_EQ(value, std::round(value));
        }
        EXPECT_EQ(different.size(), std::size_t(pairs.count));
        // The paper's Y of 0.84 gives an L* of about 93.45. Values relative to the paper would
        // give 100 here, so this also pins the Lab colours to absolute ones.
        const Triple paper = xyzToLab({0.8, 0.84, 0.66}); // the first colour
        expectNear({(*pairs.lab[0])[0], (*pairs.lab[0])[1], (*pairs.lab[0])[2]}, {paper.begin(), paper.end()}, 0.02);
    }
}

TEST(Inspection, KnowsTheExtraInks) {
    const TemporaryFolder folder;
    for (const auto& [space, extraInks] : {std::pair(YK_RGB, 0), {YK_CMYK, 0}, {YK_5COLOR, 1}, {YK_8COLOR, 4}}) {
        const auto path = text(folder.save("printer.icc", tableProfile(space)).c_str());
        const auto profile = Ref<_YKProfile>::adopt(YKProfileFromPathCreate(path.get()));
        ColourPairs pairs;
        YKProfileGetExtraColorData(profile.get(), &pairs.device, &pairs.lab, &pairs.count, &pairs.status);
        EXPECT_EQ(pairs.status, YK_OK);
        // Has to stop the test on a mismatch, because the loop below indexes the array up to the
        // expected number.
        ASSERT_EQ(pairs.count, extraInks);
        for (int i = 0; i < extraInks; ++i) {
            // Extra inks follow the first four channels. For YK_8COLOR and i = 2 the expected
            // colour has eight entries, with 100 at index 6 and 0 elsewhere.
            std::vector<double> alone(4 + extraInks);
            alone[4 + i] = 100;
            // Shared, not adopted: pairs still owns the colour and releases it with the whole
            // array.
            EXPECT_EQ(coordinates(Ref<_YKColor>::share(pairs.device[i])), alone);
        }
    }
}

TEST(Inspection, TellsWhatIsMissing) {
    const TemporaryFolder folder;
    const auto path = text(folder.save("printer.icc", tableProfile(YK_CMYK)).c_str());
    const auto display = text(folder.save("display.icc", displayProfile(4, ToneCurve::srgb())).c_str());
    const auto profile = Ref<_YKProfile>::adopt(YKProfileFromPathCreate(path.get()));
    // Nine numbers are room for the largest result asked for below, the 3 by 3 adaptation matrix.
    double values[9];
    using Call = std::function<void(RFStatus*)>;
    const Call missing[] = {
        [&](RFStatus* s) { EXPECT_EQ(YKProfileGetMetaDataMap(profile.get(), s), nullptr); },
        [&](RFStatus* s) { EXPECT_EQ(YKProfileGetCxfDataBuffer(path.get(), s), nullptr); },
        [&](RFStatus* s) { YKProfileGetWhiteXYZ(path.get(), values, s); },
        [&](RFStatus* s) { EXPECT_FALSE(YKProfileGetContrastRatio(display.get(), values, s)); },
    };
    for (const Call& call : missing)
        EXPECT_EQ(statusOf(call), YK_MISSING_TAG);

    // Without a tag of its own, a profile adapts nothing.
    EXPECT_EQ(statusOf([&](RFStatus* s) { YKProfileGetChromaticAdaptation(profile.get(), values, s); }), YK_OK);
    // The test itself puts nothing into values, so a match shows that the call fills in the whole
    // matrix even when the tag is absent.
    EXPECT_TRUE(std::ranges::equal(values, Matrix3().m));

    const auto nowhere = text((folder / "missing.icc").c_str());
    // Only a status above YK_OK is asked for here, not a particular one, together with the neutral
    // result of the function: null, 0 or YK_UNDEFINED.
    const Call failing[] = {
        [&](RFStatus* s) { EXPECT_EQ(YKProfileFromPathCreate(nowhere.get(), s), nullptr); },
        [&](RFStatus* s) { EXPECT_EQ(YKProfileFromPathCreate(nullptr, s), nullptr); },
        [&](RFStatus* s) { EXPECT_EQ(YKProfileGetColorSpace(nullptr, s), YK_UNDEFINED); },
        [&](RFStatus* s) { EXPECT_EQ(YKProfileGetDeviceClass(nullptr, s), nullptr); },
        [&](RFStatus* s) { EXPECT_EQ(YKProfileGetVersion(nullptr, s), 0u); },
        [&](RFStatus* s) { EXPECT_EQ(YKIsTagInProfile(nowhere.get(), signature("lumi"), s), 0); },
        [&](RFStatus* s) { EXPECT_EQ(YKEditableICCProfileFromPathCreate(nowhere.get(), s), nullptr); },
    };
    for (const Call& call : failing)
        EXPECT_GT(statusOf(call), YK_OK);
}

// What a display can be set to when it shall match a print: paper against the most ink the printer lays down.
TEST(Inspection, FindsTheContrastOfPrints) {
    const TemporaryFolder folder;
    for (const int space : {YK_RGB, YK_CMYK, YK_6COLOR}) {
        SCOPED_TRACE(space);
        // Black ink, or no light at all, makes L* 10; the profile never uses any other ink for it.
        const int black = space == YK_RGB ? 0 : 3;
        ProfileTable forward(space, YK_LAB, 2), backward(YK_LAB, space, 2);
        // Used for both tables: first for device values, then for the three Lab numbers of the
        // backward table. That works because the spaces tried here have at least three channels.
        std::vector<double> device(forward.inputs);
        for (std::size_t node = 0; node < forward.size(); ++node) {
            forward.colourAt(node, device.data());
            const double light = space == YK_RGB ? device[black] / 255 : 1 - device[black] / 100;
            // Full cyan or magenta pushes L* to 0, below the 10 of black ink. A search for the
            // darkest node of the forward table would therefore find the wrong black; only the way
            // through the backward table leads to 10.
            const double otherInks = space == YK_RGB ? 0 : std::max(device[0], device[1]) / 100;
            forward[node][0] = float((10 + 90 * light) * (1 - otherInks));
        }
        for (std::size_t node = 0; node < backward.size(); ++node) {
            backward.colourAt(node, device.data());
            // device[0] is L* now. An L* of 0 asks for 100 of black ink, or for 0 in RGB, and the
            // forward table answers that with L* 10; an L* of 100 asks for no ink, or for 255.
            backward[node][black] = float(space == YK_RGB ? 2.55 * device[0] : 100 - device[0]);
        }
        ProfileWriter writer = newWriter(ProfileClass::Printer, space, YK_LAB, 2);
        writer.setWhitePoint({0.8, 0.84, 0.66});
        writer.setDeviceToColour(1, forward);
        writer.setColourToDevice(1, backward);
        double ratio = 0;
        const auto path = text(folder.save("printer.icc", writer.bytes()).c_str());
        EXPECT_TRUE(YKProfileGetContrastRatio(path.get(), &ratio, nullptr));
        // L* 10 is a Y of (26 / 116) cubed, about 0.01126, which makes a ratio of about 88.8. The
        // paper's own Y of 0.84 does not enter: the contrast is relative to the paper.
        EXPECT_NEAR(ratio, 1 / labToXyz({10, 0, 0})[1], 0.1);
    }
}

// A display's table profile knows its black without a tag for it.
TEST(Inspection, FindsTheContrastInTheTables) {
    ProfileWriter writer = newWriter(ProfileClass::Display, YK_RGB, YK_LAB, 2);
    ProfileTable table(YK_RGB, YK_LAB, 2);
    // A five-hundredth of the white has a Y of 0.002, in the linear part of the Lab formula, so L*
    // is about 1.8.
    const double blackLightness = xyzToLab(1.0 / 500 * whiteD50)[0];
    // Only the first node is dark and the others have the L* of white, so the ratio can come from
    // that one node alone: 1 / 0.002 = 500.
    for (std::size_t node = 0; node < table.size(); ++node)
        table[node][0] = float(node == 0 ? blackLightness : 100);
    writer.setDeviceToColour(0, table);
    const TemporaryFolder folder;
    const auto path = text(folder.save("display.icc", writer.bytes()).c_str());
    double ratio = 0;
    EXPECT_TRUE(YKProfileGetContrastRatio(path.get(), &ratio, nullptr));
    EXPECT_NEAR(ratio, 500, 5);
}

TEST(EditableProfile, ChangesTheWhitePointAndNothingElse) {
    for (const int version : {2, 4}) {
        const TemporaryFolder folder;
        const std::string before = tableProfile(YK_CMYK, version);
        const auto path = text(folder.save("printer.icc", before).c_str());
        const auto profile = std::unique_ptr<_YKEditableICCProfile, decltype(&YKEditableICCProfileRelease)>(
            YKEditableICCProfileFromPathCreate(path.get()), YKEditableICCProfileRelease);
        _YKColor** white = nullptr;
        int count = 0;
        YKEditableICCProfileGetXYZTagValues(profile.get(), signature("wtpt"), &white, &count);
        // Checked before the array is read, since firstOf needs an element.
        ASSERT_EQ(count, 1);
        // XYZ tags store steps of 1/65536, so rounding costs at most about 0.0000076, which just
        // fits the tolerance.
        expectNear(coordinates(firstOf(white)), {0.8, 0.84, 0.66}, 1e-5);

        const auto cream = colour(YK_XYZ, {0.85, 0.88, 0.6});
        _YKColor* const colours[] = {cream.get()};
        EXPECT_EQ(statusOf([&](RFStatus* s) {
                      YKEditableICCProfileSetXYZTagValues(profile.get(), signature("wtpt"), colours, 1, s);
                  }),
                  YK_OK);
        // Saves over the file that the profile was opened from, so reading and writing the same
        // path has to work.
        EXPECT_EQ(statusOf([&](RFStatus* s) { YKEditableICCProfileSaveToPath(profile.get(), path.get(), s); }), YK_OK);
        const std::string after = readFile(path->utf8);
        EXPECT_THAT(IccCheck::faults(after), testing::IsEmpty());
        const TagFile old = TagFile::parse(before), changed = TagFile::parse(after);
        ASSERT_EQ(old.tags.size(), changed.tags.size());
        // One comparison covers both directions: the content must differ for the white point and
        // be equal for the other tags. It goes by index, so saving has to keep the order of the
        // tags.
        for (std::size_t i = 0; i < old.tags.size(); ++i)
            EXPECT_EQ(old.tags[i].content == changed.tags[i].content, old.tags[i].signature != signature("wtpt"));
        expectNear(fixedNumbers(*changed.find(signature("wtpt")), signature("XYZ ")), {0.85, 0.88, 0.6}, 1e-5);
    }
}

// Whoever wrote the document into the profile: its text has to be one.
TEST(Inspection, RepairsEmbeddedDocuments) {
    ProfileWriter writer = newWriter(ProfileClass::Display, YK_RGB, YK_XYZ, 2);
    TagFile file = TagFile::parse(writer.bytes());
    // The byte FC is ü in Latin-1, but followed by an n it is not valid UTF-8, so the engine has
    // to convert the text instead of passing it on.
    file.set(signature("CxF "), newTag(signature("text")) + "<a>Gr\xFCn</a>");
    const TemporaryFolder folder;
    const auto path = text(folder.save("display.icc", file.bytes()).c_str());
    const auto document = Ref<_YKUniString>::adopt(YKProfileGetCxfDataBuffer(path.get()));
    EXPECT_EQ(std::wstring(YKUniStringToWide(document.get())), L"<a>Gr\u00FCn</a>");
}

TEST(Inspection, ReadsDescriptionsInTheUsersLanguage) {
    const std::pair<const char*, std::u16string> texts[] = {
        {"enUS", u"\U0001F3A8 Paint"}, {"deAT", u"Farbe (A)"}, {"deDE", u"Farbe"}, {"frFR", u"Couleur"}};
    std::string tag = newTag(signature("mluc")), letters;
    putNumber(tag, std::size(texts), 4);
    putNumber(tag, 12, 4);
    // Offsets count from the start of the tag. Eight bytes of head, two numbers of four bytes and
    // four records of twelve put the first text at 64. The size has to be taken before the records
    // are appended.
    const std::size_t lettersBegin = tag.size() + 12 * std::size(texts);
    for (const auto& [language, text] : texts) {
        tag += language;
        // Length in bytes, not letters: the first text has 8 UTF-16 units, as its picture sign
        // takes two, so it is 16 bytes long and the next one starts at 80.
        putNumber(tag, 2 * text.size(), 4);
        putNumber(tag, lettersBegin + letters.size(), 4);
        for (const char16_t unit : text)
            putNumber(letters, unit, 2);
    }
    TagFile file = TagFile::parse(displayProfile(4, ToneCurve::srgb()));
    file.set(signature("desc"), tag + letters);
    const auto profile = _YKProfile::fromBytes(file.bytes());

    const char* before = std::getenv("LC_ALL");
    // Copied because setenv may invalidate what getenv returned; afterwards the pointer only tells
    // whether the variable existed.
    const std::string former = before ? before : "";
    // An exact region wins, although deAT stands before deDE. Swiss German has no text of its own
    // and gets the first German one; Italian and the C locale get the enUS text.
    for (const auto& [language, expected] : {std::pair("de_DE.UTF-8", "Farbe"),
                                             {"de_CH", "Farbe (A)"},
                                             {"fr_FR.UTF-8", "Couleur"},
                                             {"it_IT", "\U0001F3A8 Paint"},
                                             {"C", "\U0001F3A8 Paint"}}) {
        // The same profile object is asked again after each change, so the language has to be
        // looked up at the call and not when the profile is parsed.
        setenv("LC_ALL", language, true);
        EXPECT_EQ(profile->description(), expected) << language;
    }
    before ? setenv("LC_ALL", former.c_str(), true) : unsetenv("LC_ALL");
}

// Version 2 knows only plain letters where other programs look first; the full text stands behind them.
TEST(Inspection, ReadsDescriptionsOfBothKinds) {
    const std::string profile = displayProfile(2, ToneCurve::srgb());
    const TagFile file = TagFile::parse(profile);
    // The plain part of the tag holds the name with ü and ä reduced to u and a.
    EXPECT_NE(file.find(signature("desc"))->find("Prufgerat"), std::string::npos);
    EXPECT_EQ(_YKProfile::fromBytes(profile)->description(), "Prüfgerät");

    EXPECT_EQ(_YKProfile::fromBytes(displayProfile(4, ToneCurve::srgb()))->description(), "Prüfgerät");

    TagFile plain = file; // as other programs write it: no second text, letters of the old days
    std::string tag = newTag(signature("desc"));
    // The count includes the closing zero: K, ö, n and the zero make 4.
    putNumber(tag, 4, 4);
    // The explicit length keeps the zero inside the string. The 78 zero bytes are the empty
    // Unicode part, 4 + 4, and the empty Macintosh part, 2 + 1 + 67.
    tag += std::string("K\xF6n\0", 4) + std::string(78, '\0');
    plain.set(signature("desc"), tag);
    EXPECT_EQ(_YKProfile::fromBytes(plain.bytes())->description(), "Kön");
}

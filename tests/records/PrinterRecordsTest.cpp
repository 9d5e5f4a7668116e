/*
 * Checks the records kept with a print job: extra inks, profile settings, viewing light, paper
 * brighteners and print quality. Most tests send values through a round trip, from an object to a
 * delimited string or attribute map and back, and then feed in damaged text to pin down which
 * fallback each field takes. The ink colours also go through the shared ChromaforgeSettings
 * instance, so a later object sees what an earlier one stored. The viewing light tests also read
 * the log and the files written to a temporary folder. Within a test, later expectations often
 * rest on state left by earlier calls, so the order of the lines matters.
 */
#include "engine/Fixtures.h"

#include "colour/MeasuredColorValue.h"
#include "engine/CxfWrapper.h"
#include "foundation/ChromaforgeSettings.h"
#include "records/LightingInfo.h"
#include "records/OBCInfo.h"
#include "records/PrinterQAInfo.h"
#include "records/ProfileSettingsInfo.h"

#include <QDir>

using namespace testing;

// --- Extra inks

TEST(ExtraInks, SetLastAreTheNextRunsDefaults) {
    PlusNColorInfo inks(TestChartColorSpace_CMYKPlus2);
    const PlusNColor green = inks.getPlusNColor(2);
    EXPECT_EQ(green.colorName, "Green");
    // Index 2 is written under the key "3+2", so the key counts inks from one. The Lab numbers are
    // joined by underscores there, but by pipes in the attribute string below.
    inks.setPlusNColor(2, PlusNColor(2, "Mint", 80, -30.5, 10));
    // This call must leave the entry for ink 2 alone, which the next line confirms.
    inks.setPlusNColor(5, PlusNColor(5, "none", 1, 1, 1));
    EXPECT_EQ(ChromaforgeSettings::getInstance()->value("3+2"), "Mint|80_-30.5_10");

    // A fresh object has only the settings to read from, so this proves that the colour was stored
    // and not merely kept in inks.
    const PlusNColor stored = PlusNColorInfo(TestChartColorSpace_CMYKPlus2).getPlusNColor(2);
    EXPECT_EQ(PlusNColorInfo::buildPlusNAttributeString(stored), "Mint|80|-30.5|10|1|2|50|50|2");
    // Other colour spaces keep their colours, but names are the program's.
    const PlusNColor other = PlusNColorInfo(TestChartColorSpace_CMYKPlus4).getPlusNColor(2);
    EXPECT_EQ(PlusNColorInfo::buildPlusNAttributeString(other), "Mint|87.82|-81.04|71.47|1|2|50|50|2");

    // The comparison allows a small difference: 0.05 in L still counts as the original, 0.2 does
    // not.
    EXPECT_TRUE(inks.isOriginal(2, PlusNColor(2, "Mint", 80.05, -30.5, 10)));
    EXPECT_FALSE(inks.isOriginal(2, PlusNColor(2, "Mint", 80.2, -30.5, 10)));
    // The reference is the colour set last, not the green that the object started with.
    EXPECT_FALSE(inks.isOriginal(2, green));

    // Somebody edited the settings.
    ChromaforgeSettings::getInstance()->setValue("3+2", "Mint");
    // With no Lab part after the name, the lightness falls back to the built-in 87.82, the same
    // value the four-ink space gave above.
    EXPECT_EQ(PlusNColorInfo(TestChartColorSpace_CMYKPlus2).getPlusNColor(2).labValue.L(), 87.82);
    // The settings instance is shared, so the green goes back in place of the broken entry.
    inks.setPlusNColor(2, green);
}

TEST(ExtraInks, AreReadFromDocuments) {
    // The fields are name, L, a, b, intelligent ink, curve type, a further number, hue likeness
    // and ink index. A curve type of 7 is read as 3 and -5 as 2, and the unreadable number x
    // becomes 0. The name may itself contain pipes, so the eight fixed fields have to be counted
    // from the end. With only eight fields in all, the whole text is dropped for a default ink
    // with index -1.
    const struct {
        const char *text, *read;
    } cases[] = {
        {"Violet|30|40|-50|0|4|12.5|99|3", "Violet|30|40|-50|0|4|12.5|99|3"},
        {"Violet|30|40|-50|0|7|12.5|99|3", "Violet|30|40|-50|0|3|12.5|99|3"},
        {"Violet|30|40|-50|0|-5|x|99|3", "Violet|30|40|-50|0|2|0|99|3"},
        {"A|B||30|40|-50|0|4|12.5|99|3", "A|B||30|40|-50|0|4|12.5|99|3"}, // typed so
        {"30|40|-50|0|4|12.5|99|3", "|0|0|0|1|2|50|50|-1"},
    };
    for (const auto& ink : cases)
        EXPECT_EQ(PlusNColorInfo::buildPlusNAttributeString(PlusNColorInfo::parsePlusNAttributeString(ink.text)),
                  ink.read);
    // Ten values are given, and the eighth must still be found at index 7.
    EXPECT_EQ(YKNColor(QVector<double>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10}).channelValues[7], 8);
}

// --- Profile settings

TEST(ProfileSettings, KeepInkLimitsThatThePrinterStands) {
    ProfileSettingsInfo settings;
    // Returns what the setter kept, which can differ from the limit passed in.
    const auto stored = [&](double limit) {
        settings.setInkLimit(limit);
        return settings.getInkLimit();
    };
    // No colour space has been set yet, so even 900 passes.
    EXPECT_EQ(stored(900), 900);
    settings.setColorSpace(TestChartColorSpace_CMYK);
    // Choosing CMYK cuts the limit already stored, 900, down to 400, which is 100 for each of the
    // four inks.
    EXPECT_EQ(settings.getInkLimit(), 400);
    EXPECT_EQ(stored(450), 400);
    // There is a lower bound too: 100 is raised to 120.
    EXPECT_EQ(stored(100), 120);
    settings.setColorSpace(TestChartColorSpace_CMYK); // the same
    // Setting the same space again must not replace the user's limit with a default.
    EXPECT_EQ(settings.getInkLimit(), 120);
    settings.setColorSpace(TestChartColorSpace_Unset);
    // A real change of space does not keep the 120.
    EXPECT_EQ(settings.getInkLimit(), 200);
    settings.reset(true);
    EXPECT_EQ(settings.getInkLimit(), 300);
}

TEST(ProfileSettings, GoThroughTheirAttributesUnchanged) {
    ProfileSettingsInfo settings;
    // The Lab coordinates of the white point are left out of the map while its type is 0.
    EXPECT_EQ(settings.getAttributeMap(),
              (AttributeMap{{"TableType", "Custom"}, {"PerceptualType", "Custom"}, {"ProfileWhitePointType", "0"}}));
    settings.updateFromAttributeMap({{"ProfileWhitePoint_a", "1"}}, true); // of no use without a source
    // -999 marks a coordinate that has not been set.
    EXPECT_EQ(settings.profileWhitePoint.a(), -999);

    // The coordinates are written with four decimals, so the texts use the same form; "95.1" would
    // be read but would not compare equal afterwards.
    const AttributeMap texts{{"TableType", "Optimize Size"},     {"PerceptualType", "Colorful"},
                             {"ProfileWhitePointType", "2"},     {"ProfileWhitePoint_L", "95.1000"},
                             {"ProfileWhitePoint_a", "-0.1234"}, {"ProfileWhitePoint_b", "2.0000"}};
    settings.updateFromAttributeMap(texts, false);
    EXPECT_EQ(settings.profileWhitePointType, ProfileWhitePointType_Measurement);
    settings.updateFromAttributeMap(texts, true);
    EXPECT_EQ(settings.getAttributeMap(), texts);

    // The two bad values behave differently: an unknown table type resets the field to Custom,
    // while an unreadable number leaves the 95.1 from the update above.
    settings.updateFromAttributeMap({{"TableType", "Tiny"}, {"ProfileWhitePoint_L", "x"}, {"ProfileFilename", "a"}},
                                    true);
    EXPECT_EQ(settings.getTableType(), TableType_Custom);
    EXPECT_EQ(settings.profileWhitePoint.L(), 95.1);
    EXPECT_EQ(settings.profileFileName, "a");
    settings.reset(false);
    EXPECT_EQ(settings.profileWhitePointType, ProfileWhitePointType_Profile);
    // The coordinates are checked only after a reset with true; after false, just the white point
    // type is.
    settings.reset(true);
    EXPECT_EQ(settings.profileWhitePoint.L(), -999);
}

TEST(ProfileSettings, HoldABlackCurve) {
    ProfileSettingsInfo settings;
    EXPECT_GE(settings.getBlackCoordinates().size(), 2); // the preset
    settings.setBlackCoordinates({{10, 90}, {20, 80}});
    // The text starts with the number of points and two colons, then lists x,y pairs with two
    // decimals, separated by pipes.
    EXPECT_EQ(settings.buildBlackCoordinatesString(), "2::10.00,90.00|20.00,80.00");
    EXPECT_EQ(ProfileSettingsInfo::parseBlackCoordinatesString("2::10.00,90.00|20.00,80.00"),
              settings.getBlackCoordinates());
    // A count that disagrees with the points, as in 3 for two pairs, voids the whole curve instead
    // of yielding part of it. A missing count does the same.
    for (const char* text : {"3::1,2|3,4", "0", "", "1,2"})
        EXPECT_TRUE(ProfileSettingsInfo::parseBlackCoordinatesString(text).isEmpty()) << text;
    settings.setBlackCoordinates({});
    EXPECT_EQ(settings.buildBlackCoordinatesString(), "0");
}

TEST(ProfileSettings, ChangeTheUseOfEachInk) {
    ProfileSettingsInfo settings;
    // Curve types outside the range are moved to its nearest end: -1 becomes 2 and 9 becomes 4.
    for (const auto& [given, kept] : {std::pair(-1, 2), std::pair(4, 4), std::pair(9, 4)}) {
        settings.setInkCurveType(3, InkCurveType(given));
        EXPECT_EQ(settings.getInkCurveType(3), kept);
    }
    settings.setHueLikeness(3, 12.5);
    settings.setIntelligentInk(3, false);
    // The 4 is left over from the last pass of the loop; the 0 comes from setIntelligentInk and
    // the 12.5 from setHueLikeness.
    EXPECT_EQ(settings.buildPlusNAttributeString(settings.getPlusNColor(3)), "Red|54.28|78.98|64.91|0|4|50|12.5|3");
}

// --- Light

TEST(ViewingLight, IsWrittenInOneLine) {
    QVector<double> samples(36, 0.5);
    // One sample differs from the rest, so a shifted or reversed spectrum would show in the text.
    samples[1] = 0.25;
    ViewingIlluminant measured(YKCT::SpectralColorValue(samples, CalibrationStandard_YKGA));
    measured.setName("Booth");
    ViewingIlluminant daylight(6500.0);
    daylight.setName("Studio");
    // Each kind of light fills the third part differently: the name of the illuminant, the
    // temperature or the list of samples. The last row has 2 + 34 = 36 samples.
    const struct {
        ViewingIlluminant light;
        QString text;
    } cases[] = {
        {ViewingIlluminant(YK_ILLUMINANT_D50), "CIE Illuminant D50 | Standard Illuminants | CIE Illuminant D50"},
        {daylight, "Studio | Daylight Temperature... | 6500.0000"},
        {measured, "Booth | Saved Measurements... | 0.5000,0.2500" + QString(",0.5000").repeated(34)},
    };
    for (const auto& expected : cases) {
        LightingInfo lighting;
        lighting.viewingIlluminant = expected.light;
        const QString text = lighting.buildViewingIlluminantString();
        EXPECT_EQ(text, expected.text);
        ViewingIlluminant read;
        ASSERT_TRUE(LightingInfo::parseViewingIlluminantString(text, read));
        EXPECT_EQ(read.getName(), expected.light.getName());
        EXPECT_EQ(read.getType(), expected.light.getType());
        EXPECT_EQ(read.getStandardIlluminant(), expected.light.getStandardIlluminant());
        EXPECT_EQ(read.getColorTempDayLight(), expected.light.getColorTempDayLight());
        EXPECT_EQ(read.spectrum().coordinates(), expected.light.spectrum().coordinates());
    }
    EXPECT_EQ(ViewingIlluminant(YK_ILLUMINANT_TUNGSTEN).getName(), "Unknown");
}

TEST(ViewingLight, StaysWhenALineCantBeRead) {
    // The rows fail at successive stages: too few parts, a middle part that is no known kind so
    // that c is tried as a standard illuminant, and a known kind that cannot be read from text.
    const struct {
        const char *text, *logged;
    } cases[] = {
        {"D50 | Standard Illuminants",
         "ERROR  Failed to parse: Invalid view illuminant string - D50 | Standard Illuminants"},
        {"a | b | c", "ERROR  Failed to parse standard illum type from - c"},
        {"a | Measure... | c", "ERROR  Unexpected illuminant type"},
    };
    // Starts from a recognisable light, so that any partial overwrite by a failed parse would show
    // in its name.
    ViewingIlluminant light(YK_ILLUMINANT_A);
    for (const auto& expected : cases) {
        LogFile log;
        EXPECT_FALSE(LightingInfo::parseViewingIlluminantString(expected.text, light));
        EXPECT_THAT(log.takeLines(), ElementsAre(QString(expected.logged)));
        EXPECT_EQ(light.getName(), "CIE Illuminant A");
    }
    LogFile log;
    // A default light has no kind that can be written, so the separators stand alone and an error
    // is logged.
    EXPECT_EQ(LightingInfo().buildViewingIlluminantString(), " |  | ");
    EXPECT_THAT(log.takeLines(), ElementsAre(QString("ERROR  Unexpected illuminant type")));
}

// A document names the light, but not where its file goes.
TEST(ViewingLight, IsSavedInsideItsFolder) {
    const QTemporaryDir home;
    // The folder lies two levels down, so "../../x" taken literally would land directly in home,
    // where the test can look for it.
    QDir(home.path()).mkpath("a/lights");
    const QString folder = home.filePath("a/lights/");
    LightingInfo lighting;
    lighting.reset(YK_ILLUMINANT_D65);
    // Slashes are removed from the name, which turns "../../x" into "....x". The last two names
    // have nothing left after that; they write no file and leave Booth in place.
    for (const char* name : {"../../x", "Booth", "", "/"})
        EXPECT_TRUE(lighting.updateFromAttributeMap({{"ViewingIlluminant", name}}, folder));
    EXPECT_EQ(lighting.viewingIlluminant.getName(), "Booth");
    EXPECT_EQ(lighting.viewingIlluminant.getStandardIlluminant(), YK_ILLUMINANT_D65);
    // The Hidden filter is needed because "....x.cxf" starts with a dot.
    EXPECT_EQ(QDir(folder).entryList(QDir::Files | QDir::Hidden), (QStringList{"....x.cxf", "Booth.cxf"}));
    EXPECT_EQ(QDir(home.path()).entryList(QDir::Files), QStringList());

    QFile file(folder + "Booth.cxf");
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    YKCT::MeasuredColorValue saved(IlluminationMode_Ambient, nullptr);
    double luminance = 0;
    // Reads the file back through the wrapper, so this checks its content and not just its name.
    ASSERT_TRUE(CxfWrapper::deSerializeAmbientMeasurementFromCxf(QString::fromUtf8(file.readAll()), saved, luminance));
    YKCT::ColorValue* spectrum = nullptr;
    ASSERT_TRUE(saved.colorValue(YK_SPECTRAL, spectrum));
    EXPECT_EQ(spectrum->coordinates().size(), 36);
}

// --- Optical brighteners

TEST(BrightenedPaper, GoesThroughItsAttributesUnchanged) {
    OBCInfo obc;
    EXPECT_EQ(obc.getAttributeMap(), (AttributeMap{{"TitleString", ""},
                                                   {"GlossLevel", "High Gloss"},
                                                   {"GrayChartType", "0"},
                                                   {"N8Index", "-1"},
                                                   {"N65Index", "-1"},
                                                   {"N5Index", "-1"},
                                                   {"N35Index", "-1"}}));
    const AttributeMap texts{{"TitleString", "Papier"}, {"GlossLevel", "Matte"}, {"GrayChartType", "1"},
                             {"N8Index", "3"},          {"N65Index", "7"},       {"N5Index", "12"},
                             {"N35Index", "20"}};
    EXPECT_TRUE(obc.updateFromAttributeMap(texts));
    // Declared first and assigned afterwards, so that the assignment operator is tested rather
    // than the copy constructor.
    OBCInfo copy;
    copy = obc;
    EXPECT_EQ(copy.getAttributeMap(), texts);
    // The order is N8, N65, N5, N35, from the lightest grey to the darkest.
    EXPECT_EQ(copy.getChosenMunsellIndices(), (QVector<int>{3, 7, 12, 20}));

    // Indices point into the chart, so a new chart makes the chosen ones invalid and puts the grey
    // chart type back to the standards.
    copy.onTestChartUpdated();
    EXPECT_FALSE(copy.isMunsellIndexValid());
    EXPECT_EQ(copy.grayChartType, OBCGrayChartType_Standards);
    copy.updateFromAttributeMap({{"N8Index", "x"}, {"GlossLevel", "Unknown"}});
    EXPECT_TRUE(copy.isMunsellIndexValid());
    EXPECT_EQ(copy.getGlossLevel(), GlossLevel_Unknown);
}

TEST(BrightenedPaper, IsComparedWithGreysOfItsGloss) {
    // First and last sample of each grey, from the lightest to the darkest
    const struct {
        GlossLevel level;
        QVector<QPair<double, double>> ends;
    } cases[] = {
        {GlossLevel_HighGloss, {{0.1054, 0.5766}, {0.0914, 0.3256}, {0.0705, 0.1682}, {0.0447, 0.0749}}},
        {GlossLevel_Matte, {{0.1283, 0.5617}, {0.1186, 0.3234}, {0.0916, 0.1803}, {0.0647, 0.0852}}},
        {GlossLevel_Unknown, {}},
    };
    OBCInfo obc;
    for (const auto& expected : cases) {
        obc.setGlossLevel(expected.level);
        // Stays empty for the unknown gloss level, which has no patches to compare with.
        QVector<QPair<double, double>> ends;
        for (const YKCT::Patch& patch : obc.getStandardGrayPatches()) {
            YKCT::MeasuredColorValue* measured = nullptr;
            YKCT::ColorValue* spectrum = nullptr;
            // The pointers are filled by these calls and used right below, so a failure has to end
            // the test here.
            ASSERT_TRUE(patch.measuredColor(IlluminationMode_M2, measured) &&
                        measured->colorValue(YK_SPECTRAL, spectrum));
            ASSERT_EQ(spectrum->coordinates().size(), 36);
            ends.append({spectrum->coordinates().first(), spectrum->coordinates().last()});
        }
        EXPECT_EQ(ends, expected.ends);
    }
}

// --- Print quality

TEST(PrintQuality, GoesThroughItsAttributesUnchanged) {
    PrinterQAInfo quality;
    EXPECT_EQ(quality.getAttributeMap(), (AttributeMap{{"ControlWedgeType", ""}, {"ReferenceFileName", ""}}));
    // The umlaut in the file name shows that text outside ASCII survives.
    const AttributeMap texts{{"ControlWedgeType", "P2P25Xa Color Control Wedge: Feedra"},
                             {"ReferenceFileName", "Büro.txt"}};
    quality.updateFromAttributeMap(texts);
    // Patches are not part of the attribute map, so the copy has to be checked for them
    // separately.
    quality.measuredPatches += YKCT::Patch();
    const PrinterQAInfo copy(quality);
    EXPECT_EQ(copy.getAttributeMap(), texts);
    EXPECT_EQ(copy.measuredPatches.size(), 1);
    // A wedge name in lower case must still lead to the same type.
    quality.updateFromAttributeMap({{"ControlWedgeType", "p2p25xa color control wedge: feedra"}});
    EXPECT_EQ(quality.controlWedgeType, ControlWedgeType_IDEAlliance2009);
    quality.reset();
    EXPECT_EQ(quality.controlWedgeType, ControlWedgeType_None);
}

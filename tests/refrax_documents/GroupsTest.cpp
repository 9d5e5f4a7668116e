/*
 * Writes colour groups, measurement conditions, custom attributes and the origin of a document
 * through the YKCxf3 calls, and checks what comes back. Most tests fill one OpenDocument, take its
 * text with written(), open a second one from that text and compare, so that nothing can pass
 * merely because it is still in memory. Conditions hang on groups: colours are added together with
 * the id of a condition, and later calls reach the condition by that id or by the name of the
 * group. The remaining tests watch the borders, such as missing groups, colours that can't be
 * written, handles that are closed, and a read that fails halfway.
 */
#include "Support.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

// The array belongs to the caller and is freed here, after each name has gone through taken.
std::vector<std::string> groupNames(OpenDocument& document) {
    _YKUniString** names = nullptr;
    int count = 0;
    EXPECT_TRUE(YKCxf3GetRefraxColorGroupNames(document, &names, &count, &document.status));
    std::vector<std::string> all;
    for (int i = 0; i < count; ++i)
        all.push_back(taken(names[i]));
    std::free(names);
    return all;
}

// Begins with null, so a group that can't be found shows up as "(null)" in the comparisons.
std::string standardOf(OpenDocument& document, const char* group) {
    _YKUniString* name = nullptr;
    YKCxf3GetCalibrationStandard(document, text(group).get(), &name, &document.status);
    return taken(name);
}

} // namespace

// Every kind of colour that the application saves comes back as it was, in order.
TEST(Groups, KeepTheirColors) {
    // Each group stresses something else: the ends of the range, fractions, extra inks, values
    // slightly below zero, several colour spaces side by side, spectra of different length, and a
    // name beyond ASCII.
    const std::pair<const char*, Colors> groups[] = {
        {"Target", {{YK_RGB, {0, 128, 255}}, {YK_RGB, {255, 255, 255}}}},
        {"Fine", {{YK_RGB, {12.5, 0.01, 254.99}}, {YK_RGB, {1, 2, 3}}}},
        {"Inks", {{YK_CMYK, {0, 33.333333333, 100, 5}}}},
        {"SpotPatch", {{YK_6COLOR, {0, 10, 20, 30, 40, 50.5}}, {YK_8COLOR, {1, 2, 3, 4, 5, 6, 7, 8}}}},
        {"Lab", {{YK_LAB, {-0.0123, -12.25, 0.5}}, {YK_LCH, {50, 20, 359}}, {YK_LUV, {50, -3, 4}}}},
        {"Lights", {{YK_XYZ, {95.04, 100, -0.002}}, {YK_YXY, {120.5, 0.3127, 0.329}}}},
        {"Spectra", {{YK_SPECTRAL, spectrum(1)}, {YK_SPECTRAL, spectrum(2, 31)}}},
        {"Grün 緑", {{YK_LAB, {1, 2, 3}}}},
    };
    OpenDocument written;
    std::vector<std::string> names;
    // The names are gathered in the order of writing, since groupNames is compared with the whole
    // list and a changed order would fail.
    for (const auto& [name, colors] : groups) {
        EXPECT_EQ(written.add(name, colors), YK_OK) << name;
        names.push_back(name);
    }

    OpenDocument read(written.written());
    EXPECT_EQ(groupNames(read), names);
    for (const auto& [name, colors] : groups) {
        SCOPED_TRACE(name);
        const auto [found, count] = read.colors(name);
        expectEqual(found, count, colors);
    }
}

TEST(Groups, KeepTheWavelengthsOfSpectra) {
    Colors colors;
    // The number of values follows from the range: one for each step and one for the start, with
    // another half so that the cut to int rounds. From 390.5 to 720.5 in steps of 5.5 that is 60 +
    // 1.5 = 61.5, hence 61, even if the division comes out a little below 60.
    for (const SpectralSampling& sampling : {SpectralSampling{380, 730, 10},
                                             {400, 700, 10},
                                             {360, 740, 20},
                                             {350, 740, 10},
                                             {380, 780, 5},
                                             {390.5, 720.5, 5.5}})
        colors.add(YK_SPECTRAL, spectrum(3, int((sampling.last - sampling.first) / sampling.interval + 1.5))).sampling =
            sampling;
    // One group of light holds two samplings, one as spectrum makes it and one with 81 values,
    // which is (780 - 380) / 5 + 1. Both have to come back as emissive, where the group above must
    // not.
    Colors light;
    light.add(YK_SPECTRAL, spectrum(4)).emissive = true;
    _YKColor& fine = light.add(YK_SPECTRAL, spectrum(4, 81));
    fine.emissive = true;
    fine.sampling = {380, 780, 5};

    OpenDocument written;
    written.add("Spectra", colors);
    written.add("Light", light);
    OpenDocument read(written.written());
    const auto [found, count] = read.colors("Spectra");
    expectEqual(found, count, colors);
    for (int i = 0; i < colors.size(); ++i) {
        double first = 0, last = 0, interval = 0;
        YKColorGetSpectralParams(found[i], &first, &last, &interval);
        EXPECT_NEAR(first, colors[i].sampling.first, 1e-9);
        EXPECT_NEAR(interval, colors[i].sampling.interval, 1e-9);
        // Compared without tolerance, unlike the two before: the last wavelength has to be exactly
        // what start, count and step give, as in 380 + 35 * 10 = 730.
        EXPECT_EQ(first + (colors[i].count - 1) * interval, last);
        EXPECT_FALSE(found[i]->emissive);
    }
    const auto [lights, lightCount] = read.colors("Light");
    expectEqual(lights, lightCount, light);
    for (int i = 0; i < light.size(); ++i)
        EXPECT_TRUE(lights[i]->emissive);
}

TEST(Groups, KeepThePlaceOnTheChart) {
    Colors colors{{YK_RGB, {1, 2, 3}}};
    // The keys are given in another order than they are expected in further down. The sample name
    // has a letter beyond ASCII, as it also ends up in an XML attribute.
    const Map location =
        map({{"Row", "4"}, {"Column", "17"}, {"Page", "2"}, {"SampleID", "88"}, {"SampleName", "Blau ß"}});
    // The place travels as a map under the name Location on the colour itself, so it must be
    // attached before the colour is added to the document.
    YKColorAddUserMap(colors.data()[0], text("Location").get(), location.copy());

    OpenDocument written;
    written.add("Target", colors);
    const std::string document = written.written();
    // The sample name becomes the Name of the object in the document, where other programs can see
    // it too.
    EXPECT_THAT(document, HasSubstr("Name=\"Blau ß\" Id=\"c1\""));
    OpenDocument read(document);
    const _YKNameValueMap* found = YKColorGetUserMap(read.colors("Target").first[0], text("Location").get());
    EXPECT_THAT(entries(found), ElementsAre("Column=17", "Page=2", "Row=4", "SampleID=88", "SampleName=Blau ß"));
}

// An empty success would let every document pass for one that has no patches yet.
TEST(Groups, AreMissingWithAStatus) {
    // One group with a colour and one without are written, and both succeed. Only the reading side
    // tells them apart: a group without colours counts as missing there, just like one that was
    // never written.
    OpenDocument document;
    EXPECT_EQ(document.add("CorePatch", {{YK_RGB, {1, 2, 3}}}), YK_OK);
    EXPECT_EQ(document.add("SpotPatch", {}), YK_OK);
    YKCxf3AddSpotColorNames(document, text("SpotPatch").get(), Params::adopt(YKProfilePrinterParamsCreate()).get(),
                            &document.status);
    EXPECT_EQ(document.status, YK_OK);

    OpenDocument read(document.written());
    // For each of these names all three ways of asking have to fail with a status: the colours,
    // the calibration standard and the colour spaces.
    for (const char* group : {"SpotPatch", "Target", ""}) {
        EXPECT_EQ(read.colors(group).first, nullptr);
        EXPECT_NE(read.status, YK_OK) << group;
        EXPECT_EQ(standardOf(read, group), "(null)");
        EXPECT_NE(read.status, YK_OK) << group;
        int* spaces = nullptr;
        int count = 0;
        EXPECT_FALSE(YKCxf3GetColorSpacesForGroupID(read, text(group).get(), &spaces, &count, &read.status));
        EXPECT_NE(read.status, YK_OK) << group;
    }
    // The empty group isn't listed either, so a caller who goes through the names never meets a
    // group that can't be read.
    EXPECT_THAT(groupNames(read), ElementsAre("CorePatch"));
}

TEST(Groups, GiveWayToANewerOneOfTheirName) {
    OpenDocument document;
    document.add("Target", {{YK_RGB, {1, 1, 1}}, {YK_RGB, {2, 2, 2}}});
    document.add("Other", {{YK_RGB, {3, 3, 3}}});
    // Holds one colour where the older group has two, so colours that are appended or left over
    // would show in the count.
    const Colors newer{{YK_RGB, {4, 4, 4}}};
    document.add("Target", newer);
    auto [found, count] = document.colors("Target");
    expectEqual(found, count, newer);

    // What can't be written changes nothing, and says why.
    EXPECT_NE(document.add("Target", {{YK_RGB, {5, 5, 5}}, {YK_DENSITY_T, {1, 1, 1}}}), YK_OK);
    // NaN has no place in a document. Like the density colour before it, it makes the whole call
    // fail, and the group keeps the colours it had.
    EXPECT_NE(document.add("Target", {{YK_LAB, {std::nan(""), 0, 0}}}), YK_OK);
    std::tie(found, count) = document.colors("Target");
    expectEqual(found, count, newer);
}

// Names of inks can arrive in two ways: along with the colours, or afterwards for a group that is
// already there.
TEST(Groups, NameTheirInks) {
    const Params params = Params::adopt(YKProfilePrinterParamsCreate());
    _YKUniString* names[] = {YKUniStringCreate("Orange"), YKUniStringCreate("Violett ü")};
    YKProfilePrinterParamsSetExtraColorNames(params.get(), names, 2);
    // The names are released here, before anything is written, so the parameters must have their
    // own hold on them.
    for (_YKUniString* name : names)
        YKUniStringRelease(name);

    OpenDocument document;
    const Colors inks{{YK_6COLOR, {1, 2, 3, 4, 5, 6}}};
    document.add("Target", inks, params);
    document.add("Plain", inks);
    EXPECT_THAT(document.written(), HasSubstr("<cc:Name>Violett ü</cc:Name>"));
    // Plain was added without parameters. Once it has got its names as well, no ink name that
    // begins with Ink may be left in the document.
    YKCxf3AddSpotColorNames(document, text("Plain").get(), params.get(), &document.status);
    EXPECT_EQ(document.status, YK_OK);
    EXPECT_THAT(document.written(), Not(HasSubstr("<cc:Name>Ink")));
}

// --- Conditions

TEST(Conditions, TellHowAGroupWasMeasured) {
    // One row is one measured group. The numbers differ from row to row, so a value stored with
    // the wrong condition is noticed.
    struct Case {
        const char* group;
        int illumination, filter, device;
        Colors colors;
    };
    const Case cases[] = {
        {"M0_Measurement", 0, 1, 0, {{YK_SPECTRAL, spectrum(1)}}},
        {"M1_Measurement", 1, 5, 1, {{YK_SPECTRAL, spectrum(2)}}},
        {"M2_Measurement", 2, 2, 2, {{YK_LAB, {50, 1, -1}}}},
    };
    OpenDocument written;
    // This group is there for the end of the test, as one whose colours were never measured.
    written.add("Target", {{YK_RGB, {1, 2, 3}}});
    for (const Case& one : cases) {
        const Text group = text(one.group), condition = text((std::string(one.group) + "_spec").c_str());
        _YKUniString* message = nullptr;
        // The condition comes first, then the colours that refer to it by its id. The
        // illumination, type and filter that follow are set on the condition, not on the group.
        YKCxf3AddMeasurementCondition(written, condition.get());
        YKCxf3AddMeasuredColors(written, group.get(), condition.get(), one.colors.data(), one.colors.size(), &message,
                                &written.status);
        EXPECT_EQ(written.status, YK_OK);
        YKCxf3SetMeasurementIllumination(written, condition.get(), one.illumination, &written.status);
        EXPECT_EQ(written.status, YK_OK);
        YKCxf3SetMeasurementType(written, condition.get(), 1, one.device, &written.status);
        EXPECT_EQ(written.status, YK_OK);
        YKCxf3SetMeasurementFilterType(written, condition.get(), one.filter, &written.status);
        EXPECT_EQ(written.status, YK_OK);
    }

    OpenDocument read(written.written());
    for (const Case& one : cases) {
        SCOPED_TRACE(one.group);
        const std::string id = std::string(one.group) + "_spec";
        _YKUniString *condition = nullptr, *group = nullptr;
        // Goes the way in both directions: from the group to the id of its condition, and from
        // that id back to the group. The colours are then fetched by the id as well.
        YKCxf3GetMeasurementID(read, text(one.group).get(), &condition);
        EXPECT_EQ(taken(condition), id);
        EXPECT_TRUE(YKCxf3GetColorGroupForMeasurement(read, text(id.c_str()).get(), &group));
        EXPECT_EQ(taken(group), one.group);
        int illumination = -1, filter = -1;
        EXPECT_TRUE(YKCxf3GetMeasurementIllumination(read, text(id.c_str()).get(), &illumination));
        EXPECT_TRUE(YKCxf3GetMeasurementFilterType(read, text(id.c_str()).get(), &filter));
        EXPECT_EQ(illumination, one.illumination);
        EXPECT_EQ(filter, one.filter);
        _YKColor** colors = nullptr;
        unsigned long count = 0;
        EXPECT_TRUE(YKCxf3GetColorsByMeasurementID(read, text(id.c_str()).get(), &colors, &count));
        expectEqual(colors, count, one.colors);
    }

    // Colours that nobody measured have a condition without any of this.
    _YKUniString* condition = nullptr;
    YKCxf3GetMeasurementID(read, text("Target").get(), &condition, &read.status);
    const Text unknown = Text::adopt(condition);
    int value = -1;
    // Target does have a condition, but it tells nothing about a measurement; "no_spec" doesn't
    // exist at all. Both must fail, and neither may touch the value that was passed in, which is
    // still -1 at the end.
    EXPECT_FALSE(YKCxf3GetMeasurementIllumination(read, unknown.get(), &value, &read.status));
    EXPECT_NE(read.status, YK_OK);
    EXPECT_FALSE(YKCxf3GetMeasurementFilterType(read, text("no_spec").get(), &value, &read.status));
    EXPECT_NE(read.status, YK_OK);
    EXPECT_EQ(value, -1);
}

// The second argument chooses the kind of standard: 1 needs no name and comes back as "YKGA", 2
// takes the name that is given, and 0 removes it again.
TEST(Conditions, KeepTheCalibrationStandardOfAGroup) {
    OpenDocument written;
    written.add("Measurement", {{YK_SPECTRAL, spectrum(1)}});
    written.add("Old", {{YK_SPECTRAL, spectrum(2)}});
    written.add("Nobody's", {{YK_SPECTRAL, spectrum(3)}});
    YKCxf3SetCalibrationStandard(written, text("Measurement").get(), 1, nullptr, &written.status);
    EXPECT_EQ(written.status, YK_OK);
    // A condition of the name that the group would get stays as it was measured.
    YKCxf3AddMeasurementCondition(written, text("Old_spec").get());
    // Gives the existing condition something to lose. If setting the standard of Old replaced it,
    // the illumination read further down would no longer be 1.
    YKCxf3SetMeasurementIllumination(written, text("Old_spec").get(), 1);
    YKCxf3SetCalibrationStandard(written, text("Old").get(), 2, text("OWDI").get(), &written.status);
    EXPECT_EQ(written.status, YK_OK);
    // A standard can't be set for a group that isn't there; no group is made for it.
    YKCxf3SetCalibrationStandard(written, text("Missing").get(), 1, nullptr, &written.status);
    EXPECT_NE(written.status, YK_OK);

    OpenDocument read(written.written());
    EXPECT_EQ(standardOf(read, "Measurement"), "YKGA");
    EXPECT_EQ(standardOf(read, "Measurements"), "YKGA"); // whichever group holds them
    // The same call works for a name of the caller's own, here given with the number 2.
    EXPECT_EQ(standardOf(read, "Old"), "OWDI");
    int illumination = -1;
    YKCxf3GetMeasurementIllumination(read, text("Old_spec").get(), &illumination);
    EXPECT_EQ(illumination, 1);
    EXPECT_EQ(standardOf(read, "Nobody's"), "");
    // A group without a standard is no error, other than one that is missing.
    EXPECT_EQ(read.status, YK_OK);
    // Removing is done on the document that was read, which shows that it can be changed like a
    // new one.
    YKCxf3SetCalibrationStandard(read, text("Old").get(), 0, nullptr, &read.status);
    EXPECT_EQ(standardOf(read, "Old"), "");
}

// --- Attributes, application, handles

TEST(Attributes, MergeOverSeveralWritesAndKeepEveryLetter) {
    // The first write sets two attributes, the second changes one of them and adds others. A
    // changed attribute keeps its place, so TitleString stays in front with its new value.
    OpenDocument written;
    YKCxf3AddCustomAttributes(written, map({{"TitleString", "alt"}, {"Ink|Name", "a\tb\nc <&\"'> "}}).get());
    YKCxf3AddCustomAttributes(written,
                              map({{"Papier", "Büttenpapier 和紙 🎨"}, {"TitleString", "neu"}, {"", ""}}).get());
    // The same list is expected three times: in memory, after one trip through the text, and after
    // a second one. The second trip would show letters that are escaped twice, or tabs, line
    // breaks and closing blanks that get lost.
    const auto expected =
        ElementsAre("TitleString=neu", "Ink|Name=a\tb\nc <&\"'> ", "Papier=Büttenpapier 和紙 🎨", "=");
    EXPECT_THAT(written.attributes(), expected);
    OpenDocument read(written.written());
    EXPECT_THAT(read.attributes(), expected);
    OpenDocument again(read.written());
    EXPECT_THAT(again.attributes(), expected);
}

TEST(Origin, TellsTheReleasesApart) {
    // Works on the bare text and needs no open stream. The three parts are joined with slashes, so
    // one comparison covers them all.
    const auto originOf = [](const std::string& document) {
        _YKUniString *creator = nullptr, *application = nullptr, *version = nullptr;
        if (!YKCxf3GetFileVersionOnly(document.c_str(), &creator, &application, &version))
            return std::string("unreadable");
        return taken(creator) + "/" + taken(application) + "/" + taken(version);
    };
    OpenDocument document;
    // Without YKCxf3SetAppVersion a document names Refrax 1.0. Setting it changes application and
    // version, while the creator stays.
    EXPECT_EQ(originOf(document.written()), "Corvane - Refrax/Refrax/1.0");
    YKCxf3SetAppVersion(document, text("Chromaforge").get(), text("1.1.0").get(), &document.status);
    EXPECT_EQ(originOf(document.written()), "Corvane - Refrax/Chromaforge/1.1.0");
    // A document that tells nothing of its origin is still readable, and only the slashes remain.
    // CGATS is a plain text format and no XML, so it is turned down.
    EXPECT_EQ(originOf("<CxF xmlns=\"http://colorexchangeformat.com/CxF3-core\"/>"), "//");
    EXPECT_EQ(originOf("CGATS.17"), "unreadable");
}

// Closing works once. After that the handle is as unknown as 0, and both reading and closing
// answer YK_BAD_PARAMETER.
TEST(Streams, RefuseHandlesThatAreNotOpen) {
    const YKStreamHandle closed = YKCxf3OpenStream();
    RFStatus status = YK_OK;
    YKCxf3CloseStream(closed, &status);
    EXPECT_EQ(status, YK_OK);
    for (const YKStreamHandle handle : {closed, YKStreamHandle(0)}) {
        EXPECT_FALSE(YKCxf3ReadStream(handle, "<CxF/>", &status));
        EXPECT_EQ(status, YK_BAD_PARAMETER);
        YKCxf3CloseStream(handle, &status);
        EXPECT_EQ(status, YK_BAD_PARAMETER);
    }
}

TEST(Streams, HoldTheLastTextThatCouldBeRead) {
    OpenDocument other, document;
    YKCxf3AddCustomAttributes(other, map({{"InkLimit", "300"}}).get());
    document.add("Target", {{YK_RGB, {1, 2, 3}}});
    YKCxf3AddCustomAttributes(document, map({{"InkLimit", "240"}, {"TitleString", "old"}}).get());
    // A pointer into the document that is kept across the reads below, to check at the end how
    // long it stays valid.
    const _YKColor* lent = document.colors("Target").first[0];
    // The text breaks off within its first tag. The failed read has to leave group and attributes
    // as they were.
    EXPECT_FALSE(YKCxf3ReadStream(document, "<cc:CxF", &document.status));
    EXPECT_NE(document.status, YK_OK);
    EXPECT_EQ(document.colors("Target").second, 1u);
    EXPECT_THAT(document.attributes(), ElementsAre("InkLimit=240", "TitleString=old"));
    // A read that succeeds replaces everything instead of merging: the group is gone, and so is
    // TitleString, which the other document doesn't have.
    EXPECT_TRUE(YKCxf3ReadStream(document, other.written().c_str(), &document.status));
    EXPECT_EQ(document.colors("Target").first, nullptr);
    EXPECT_THAT(document.attributes(), ElementsAre("InkLimit=300"));
    // A document without any content is valid, and empties the stream in the same way.
    EXPECT_TRUE(
        YKCxf3ReadStream(document, "<CxF xmlns='http://colorexchangeformat.com/CxF3-core'/>", &document.status));
    EXPECT_THAT(document.attributes(), testing::IsEmpty());
    EXPECT_EQ((*lent)[0], 1); // until the stream is closed
}

/*
 * Writes documents through the engine's whole-document calls, reads the text back and compares
 * colours, attributes, parameters and status with what went in. A typical test fills one handle,
 * takes its text and reads that into a second handle, so nothing can be carried over in memory.
 * The constants below are shared: targets pairs by index with m0 and m2, and greys with greyM0 and
 * greyM2. Other tests check which documents a reader must refuse, documents embedded in profiles,
 * and a chart as the simulated instruments see it.
 */
#include "Support.h"

#include "documents/ProcessFileParams.h"
#include "profile/ProfileWriter.h"
#include "system/Files.h"

#include <simulation/sheet.h>

using testing::ElementsAre;

// What the application saves in one call, it gets back in one call.

namespace {

const Colors targets{{YK_CMYK, {0, 0, 0, 0}}, {YK_CMYK, {100, 0, 0, 0}}, {YK_CMYK, {0, 0, 0, 100}}};
// Each measured set in this block takes seeds of its own, 1 to 10 without a repeat, so a reader
// that swaps two groups or two patches fails the comparison.
const Colors m0{{YK_SPECTRAL, spectrum(1)}, {YK_SPECTRAL, spectrum(2)}, {YK_SPECTRAL, spectrum(3)}};
const Colors m2{{YK_SPECTRAL, spectrum(4)}, {YK_SPECTRAL, spectrum(5)}, {YK_SPECTRAL, spectrum(6)}};
// Two greys against three targets, so that mixed-up counts show as well.
const Colors greys{{YK_CMYK, {0, 0, 0, 20}}, {YK_CMYK, {0, 0, 0, 60}}};
const Colors greyM0{{YK_SPECTRAL, spectrum(7)}, {YK_SPECTRAL, spectrum(8)}};
const Colors greyM2{{YK_SPECTRAL, spectrum(9)}, {YK_SPECTRAL, spectrum(10)}};

// Parameters with one custom attribute and a black generation, the two things the workflow tests
// look for after reading. The attribute's umlaut also sends a non-ASCII character through the
// document.
Params printer() {
    auto params = Params::adopt(YKProfilePrinterParamsCreate());
    YKProfilePrinterParamsSetCustomAttributes(params.get(), map({{"PaperType", "Bütten"}}).get());
    // This reference is dropped on return; from then on the black generation is reached through
    // the parameters alone.
    const auto black =
        Ref<_YKBlackGeneration>::adopt(YKBlackGenerationCreate(false, true, 60, nullptr, nullptr, -1, 5));
    YKProfilePrinterParamsSetBlackGeneration(params.get(), black.get());
    return params;
}

// Goes from the group's name to its measurement ID and from there to the illumination. The result
// is preset to -1, the value expected of a group that wasn't measured, such as "Target".
int illuminationOf(OpenDocument& document, const char* group) {
    _YKUniString* id = nullptr;
    YKCxf3GetMeasurementID(document, text(group).get(), &id);
    int illumination = -1;
    YKCxf3GetMeasurementIllumination(document, Text::adopt(id).get(), &illumination);
    return illumination;
}

} // namespace

TEST(MeasurementDocument, ComesBackWithTargetsAndAttributes) {
    OpenDocument written;
    _YKUniString* message = nullptr;
    YKCxf3AddMeasurementDataWithCustomAttributes(written, 3, m2.data(), targets.data(), printer().get(),
                                                 map({{"TitleString", "Prüfdruck"}}).get(), &message, &written.status);
    ASSERT_EQ(written.status, YK_OK);
    const Text document = text(written.written().c_str());

    OpenDocument stream;
    const Map attributes = map();
    _YKColor **measured = nullptr, **read = nullptr;
    int count = 0;
    YKMeasurementDataWithCustomAttributesUnmarshalFromCxf3(stream, document.get(), attributes.get(), &measured, &read,
                                                           &count, &message, nullptr, &stream.status);
    // The streamed part is evaluated only if the check fails, so taken() leaves the message alone
    // on success.
    ASSERT_EQ(stream.status, YK_OK) << taken(message);
    expectEqual(read, count, targets);
    expectEqual(measured, count, m2);
    // The first attribute was set on the printer's parameters, the second was passed to the call
    // itself; reading joins both in one map.
    EXPECT_THAT(entries(attributes.get()), ElementsAre("PaperType=Bütten", "TitleString=Prüfdruck"));
    EXPECT_EQ(illuminationOf(stream, "Measurement"), 2);

    // Starts out non-null on purpose: the check for null at the end then proves that the call
    // cleared it.
    void* reserved = &stream;
    // The handle already holds this document from the read before. Reading again must replace its
    // content: the count has to be 3 again, not 6.
    YKPatchDataWithCustomAttributesUnmarshalFromCxf3(stream, document.get(), &read, &count, &reserved, map().get(),
                                                     &message, &stream.status);
    ASSERT_EQ(stream.status, YK_OK);
    expectEqual(read, count, targets);
    EXPECT_EQ(reserved, nullptr);
}

TEST(UltravioletPair, ComesBackInItsGroups) {
    OpenDocument written;
    _YKUniString* message = nullptr;
    EXPECT_TRUE(YKCxf3AddUvInclUvExclData(written, 3, targets.data(), m0.data(), m2.data(), printer().get(),
                                          map().get(), &message, &written.status));
    OpenDocument read(written.written());
    // Only the first entry names the tuple type, which settles it for the braced entries after it.
    // The colours are held by reference, so no set is copied. The last value is the expected
    // illumination, -1 for the unmeasured targets.
    for (const auto& [group, colors, illumination] :
         {std::tuple<const char*, const Colors&, int>{"Target", targets, -1},
          {"UVMeasurement", m0, 0},
          {"VISMeasurement", m2, 2}}) {
        const auto [found, count] = read.colors(group);
        expectEqual(found, count, colors);
        EXPECT_EQ(illuminationOf(read, group), illumination);
    }
}

TEST(PrinterWorkflow, ComesBackWithItsParameters) {
    // The second round passes null for the measurements: a workflow that hasn't been measured yet
    // is still a valid document, and its measured array must come back null rather than empty.
    for (const bool isMeasured : {true, false}) {
        OpenDocument written;
        _YKUniString* message = nullptr;
        EXPECT_TRUE(YKCxf3AddData(written, 3, isMeasured ? m2.data() : nullptr, targets.data(), printer().get(),
                                  &message, &written.status));
        OpenDocument stream;
        _YKColor **measured = nullptr, **read = nullptr;
        int count = 0;
        _YKProfileParams* found = nullptr;
        YKDataUnmarshalFromCxf3(stream, text(written.written().c_str()).get(), &measured, &read, &count, &found,
                                &message, nullptr, &stream.status);
        ASSERT_EQ(stream.status, YK_OK) << taken(message);
        // Adopted inside the loop, so each round releases the parameters it was given.
        const Params params = Params::adopt(found);
        expectEqual(read, count, targets);
        EXPECT_EQ(measured != nullptr, isMeasured);
        EXPECT_TRUE(YKProfilePrinterParamsHasBlackGeneration(params.get()));
        // No grey patches were written and no group names are passed to the reader, so no
        // brightener parameters may appear.
        EXPECT_EQ(YKProfilePrinterParamsGetOBCParams(params.get()), nullptr);
        const Map attributes = Map::adopt(YKProfilePrinterParamsGetCustomAttributes(params.get()));
        EXPECT_THAT(entries(attributes.get()), ElementsAre("PaperType=Bütten"));
    }
}

// Newer documents keep the brighteners' colours as groups, and say which ones.
TEST(PrinterWorkflow, FindsBrightenersByTheirRoles) {
    OpenDocument written;
    const std::pair<const char*, const Colors&> groups[] = {{"M0_Measurement", m0}, {"M2_Measurement", m2},
                                                            {"M0_Gray", greyM0},    {"M2_Gray", greyM2},
                                                            {"GrayTarget", greys},  {"Target", targets}};
    // Each group goes in by itself under a name of its own; the reader learns what a group is for
    // only from the role map below.
    for (const auto& [group, colors] : groups)
        written.add(group, colors);
    YKCxf3AddProfileParams(written, printer().get());

    const auto process = Ref<_YKCxf3ProcessFileParams>::adopt(YKCxf3ProcessFileParamsCreate());
    // Keys are roles, values are names of groups in the document. Two roles may share a group, as
    // "M0_Measurement" shows.
    YKCxf3ProcessFileParamsSetColorGroupNames(process.get(), map({{"M0MeasurementsObjectType", "M0_Measurement"},
                                                                  {"UVMeasurementsObjectType", "M0_Measurement"},
                                                                  {"VisMeasurementsObjectType", "M2_Measurement"},
                                                                  {"OBCGrayValuesObjectType", "GrayTarget"},
                                                                  {"GrayUVIncludeObjectType", "M0_Gray"},
                                                                  {"OBCGrayUVExcludeObjectType", "M2_Gray"}})
                                                                 .get());
    // The handle belongs to the caller, so it is still open when the measured colours are compared
    // after the return.
    const auto read = [&](OpenDocument& stream, const std::string& document, _YKColor**& measured) {
        _YKColor** targets = nullptr;
        int count = 0;
        _YKProfileParams* params = nullptr;
        _YKUniString* message = nullptr;
        YKDataUnmarshalFromCxf3(stream, text(document.c_str()).get(), &measured, &targets, &count, &params, &message,
                                process.get(), &stream.status);
        EXPECT_EQ(stream.status, YK_OK) << taken(message);
        return Params::adopt(params);
    };

    OpenDocument stream;
    _YKColor** measured = nullptr;
    const Params params = read(stream, written.written(), measured);
    // With no role selected, the measured colours are those of the "VisMeasurementsObjectType"
    // group, m2.
    expectEqual(measured, 3, m2);
    _YKProfileOBCParams* obc = YKProfilePrinterParamsGetOBCParams(params.get());
    ASSERT_NE(obc, nullptr);
    _YKColor **readGreys = nullptr, **readM0 = nullptr, **readM2 = nullptr;
    int count = 0;
    // One count serves all three arrays, since greys and their two measurements pair by index. The
    // arrays are released below with that same count.
    YKProfileOBCParamsGetGrayPatches(obc, &readGreys, &readM0, &readM2, &count);
    expectEqual(readGreys, count, greys);
    expectEqual(readM0, count, greyM0);
    expectEqual(readM2, count, greyM2);
    for (_YKColor** array : {readGreys, readM0, readM2})
        YKReleaseChart(array, count);

    // The selection takes the role's key, not the group's name. It moves the measured colours from
    // m2 to m0, as the last check shows.
    YKCxf3ProcessFileParamsSetSelectedColorGroupName(process.get(), text("M0MeasurementsObjectType").get());
    // Adding under a name in use replaces the group, so an empty list takes the grey targets away.
    // The two measured grey groups remain, but without targets they no longer make brightener
    // parameters.
    written.add("GrayTarget", {}); // a usual profile
    EXPECT_EQ(YKProfilePrinterParamsGetOBCParams(read(stream, written.written(), measured).get()), nullptr);
    expectEqual(measured, 3, m0);
}

// Six groups are written in one call and must be read as a unit: first all of them, then with one
// group that no longer fits.
TEST(BrightenerDocument, NeedsAllOfItsGroups) {
    OpenDocument written;
    _YKUniString* message = nullptr;
    EXPECT_TRUE(YKCxf3AddOBCData(written, 3, targets.data(), m0.data(), m2.data(), 2, greys.data(), greyM0.data(),
                                 greyM2.data(), printer().get(), map({{"GlossLevel", "1"}}).get(), &message,
                                 &written.status));
    const auto read = [&](OpenDocument& stream, std::vector<_YKColor**>& arrays) {
        // Cleared before each read, so that pointers from an earlier read can't pass for results
        // of this one.
        arrays.assign(6, nullptr);
        int count = 0, greyCount = 0;
        YKOBCDataUnMarshalFromCxf3(stream, text(written.written().c_str()).get(), &count, &arrays[0], &arrays[1],
                                   &arrays[2], &greyCount, &arrays[3], &arrays[4], &arrays[5], map().get(), &message,
                                   &stream.status);
        YKUniStringRelease(message);
        return std::pair(count, greyCount);
    };
    OpenDocument stream;
    std::vector<_YKColor**> arrays;
    ASSERT_EQ(read(stream, arrays), std::pair(3, 2));
    // In the order in which the reader fills its arrays: targets, M0, M2, then the same three for
    // the greys.
    const Colors* expected[] = {&targets, &m0, &m2, &greys, &greyM0, &greyM2};
    for (std::size_t i = 0; i < arrays.size(); ++i)
        expectEqual(arrays[i], expected[i]->size(), *expected[i]);

    // The new group replaces the old one, leaving one M0 spectrum for two grey targets.
    written.add("M0_Gray", Colors{{YK_SPECTRAL, spectrum(7)}}); // one is missing
    // One mismatch fails the whole read: the count of the intact targets is 0 too, not 3.
    EXPECT_EQ(read(stream, arrays), std::pair(0, 0));
    EXPECT_NE(stream.status, YK_OK);
    // The last array belongs to "M2_Gray", which is still complete in the document, yet it isn't
    // handed out either.
    EXPECT_EQ(arrays.back(), nullptr);
}

// Both readers are tried on the same text, one after the other.
TEST(QualityDocument, IsNoPrinterWorkflow) {
    _YKUniString* message = nullptr;
    RFStatus status = YK_OK;
    // The second set, the reference, is optional: a count of 0 with null arrays leaves it out.
    const Text quality = Text::adopt(YKPrinterQAWorkflowMarshalToCxf3(
        3, targets.data(), m2.data(), 0, nullptr, nullptr, map({{"ControlWedgeType", "3"}}).get(), &message, &status));
    ASSERT_EQ(status, YK_OK);
    OpenDocument workflow;
    YKCxf3AddData(workflow, 3, m2.data(), targets.data(), printer().get(), &message);

    // Tells whether the workflow reader accepts the text. Each try opens a new handle, so the
    // outcome can't depend on the text tried before.
    const auto isWorkflow = [&](const Text& document) {
        OpenDocument stream;
        _YKColor **measured = nullptr, **read = nullptr;
        int count = 0;
        _YKProfileParams* params = nullptr;
        YKDataUnmarshalFromCxf3(stream, document.get(), &measured, &read, &count, &params, &message, nullptr,
                                &stream.status);
        // Callers may go by either sign: a message is there exactly when the status reports a
        // failure.
        EXPECT_EQ(message == nullptr, stream.status == YK_OK);
        YKUniStringRelease(message);
        YKProfilePrinterParamsRelease(params);
        return stream.status == YK_OK;
    };
    const auto isQuality = [&](const Text& document) {
        OpenDocument stream;
        _YKColor **wedge = nullptr, **wedgeM2 = nullptr, **reference = nullptr, **referenceM2 = nullptr;
        // The reference count starts at -1, so the 0 expected below must have been written by the
        // reader.
        int count = 0, referenceCount = -1;
        const Map attributes = map();
        YKPrinterQAWorkflowUnMarshalFromCxf3(stream, document.get(), &count, &wedge, &wedgeM2, &referenceCount,
                                             &reference, &referenceM2, attributes.get(), &message, &stream.status);
        YKUniStringRelease(message);
        // The content is compared only after a successful read; a refusal is an answer here, not a
        // failure of the test.
        if (stream.status == YK_OK) {
            expectEqual(wedge, count, targets);
            expectEqual(wedgeM2, count, m2);
            EXPECT_EQ(referenceCount, 0);
            EXPECT_THAT(entries(attributes.get()), ElementsAre("ControlWedgeType=3"));
        }
        return stream.status == YK_OK;
    };
    const Text workflowText = text(workflow.written().c_str());
    // Checked crosswise: each reader must accept its own kind and refuse the other.
    EXPECT_TRUE(isWorkflow(workflowText));
    EXPECT_FALSE(isWorkflow(quality));
    EXPECT_TRUE(isQuality(quality));
    EXPECT_FALSE(isQuality(workflowText));
}

TEST(AmbientDocument, HoldsOneLightAndItsFigures) {
    const Params params = Params::adopt(YKProfileDisplayParamsCreate());
    YKProfileDisplayParamsSetCustomAttributes(params.get(), map({{"Lux", "512.5"}}).get());
    const Colors light{{YK_YXY, {163.1, 0.3457, 0.3585}}};
    _YKUniString* message = nullptr;
    RFStatus status = YK_OK;
    const Text document = Text::adopt(YKAmbientDataMarshalToCxf3(1, light.data()[0], params.get(), &message, &status));
    ASSERT_EQ(status, YK_OK);

    // Reads through the caller's handle and replaces the caller's parameters, releasing those of
    // the read before. If the document has none, params ends up null, which the last check relies
    // on.
    const auto read = [&](OpenDocument& stream, const Text& document, Params& params) {
        _YKColor** colors = nullptr;
        int count = 0;
        _YKProfileParams* found = nullptr;
        YKAmbientDataUnmarshalFromCxf3(stream, document.get(), &colors, &count, &found, &message, &stream.status);
        YKUniStringRelease(message);
        params = Params::adopt(found);
        return std::pair(colors, count);
    };
    OpenDocument stream;
    Params readParams;
    const auto [colors, count] = read(stream, document, readParams);
    expectEqual(colors, count, light);
    const Map attributes = Map::adopt(YKProfileDisplayParamsGetCustomAttributes(readParams.get()));
    EXPECT_THAT(entries(attributes.get()), ElementsAre("Lux=512.5"));

    // Other programs would take a lamp's spectrum for a nearly black print if it were called a reflectance.
    const Colors lamp{{YK_SPECTRAL, spectrum(3)}};
    const Text spectral = Text::adopt(YKAmbientDataMarshalToCxf3(1, lamp.data()[0], params.get(), &message, &status));
    // The element, the measurement's name and the unit must all say that the light was emitted.
    for (const char* part : {"<cc:EmissiveSpectrum", ">Spectrum_Emissive<", ">cd/m2<"})
        EXPECT_THAT(YKUniStringToUtf8(spectral.get()), testing::HasSubstr(part));
    // The marking belongs to the document: the caller's colour must not be changed by writing it.
    EXPECT_FALSE(lamp[0].emissive);
    const auto [lamps, lampCount] = read(stream, spectral, readParams);
    // What was written as emissive comes back as an ordinary spectrum with the same values.
    expectEqual(lamps, lampCount, lamp);

    // Any document with a measured colour will do; one with nothing but ink won't.
    OpenDocument other;
    other.add("Target", targets);
    // CMYK targets alone are no measurement, so the reader gives no colours and reports a failure.
    EXPECT_EQ(read(stream, text(other.written().c_str()), readParams).first, nullptr);
    EXPECT_NE(stream.status, YK_OK);
    // The group's name doesn't matter, only that its colour is measured. The count is then 1: the
    // three ink patches next to it aren't counted.
    other.add("Lamp", {{YK_SPECTRAL, spectrum(3)}});
    EXPECT_EQ(read(stream, text(other.written().c_str()), readParams).second, 1);
    // This document was put together group by group without parameters, so none are found,
    // although the earlier reads returned some.
    EXPECT_EQ(readParams.get(), nullptr);
}

TEST(DisplayDocument, MarksWhatCameOffTheScreen) {
    const Colors rgb{{YK_RGB, {255, 255, 255}}}, xyz{{YK_XYZ, {114, 120, 131}}};
    const Params params = Params::adopt(YKProfileDisplayParamsCreate());
    _YKUniString* message = nullptr;
    RFStatus status = YK_OK;
    // Measured colours come before the device colours here. The zero and the two nulls leave out
    // the optional second set.
    const Text document = Text::adopt(
        YKDisplayDataMarshalToCxf3(1, xyz.data(), rgb.data(), 0, nullptr, nullptr, params.get(), &message, &status));
    ASSERT_EQ(status, YK_OK);
    for (const char* part : {"<cc:ColorEmissiveCIEXYZ", ">Colorimetric_Emissive<", ">cd/m2<"})
        EXPECT_THAT(YKUniStringToUtf8(document.get()), testing::HasSubstr(part));
    EXPECT_FALSE(xyz[0].emissive); // the caller's stays as it is
    OpenDocument read(YKUniStringToUtf8(document.get()));
    const auto [found, count] = read.colors("Measurement");
    expectEqual(found, count, xyz);
    // An optional set that was left out must not leave an empty group behind.
    EXPECT_EQ(read.colors("OptTarget").first, nullptr);
}

TEST(ProfileDocument, IsReadOutOfTheProfile) {
    const std::string path = testing::TempDir() + "refrax_documents.icc";
    // Saves a small display profile, with the document embedded unless it is empty, and opens the
    // document through the profile. Each call overwrites the same file, and the caller has to
    // close the handle it gets.
    const auto open = [&](const std::string& document) {
        ProfileWriter profile(ProfileClass::Display, YK_RGB, YK_XYZ, 4);
        profile.setWhitePoint(whiteD50);
        // Read from right to left: linear sRGB goes to XYZ under D65, then is adapted to D50, the
        // white point set above.
        profile.setPrimaries(adaptation(whiteD65, whiteD50) * srgbToXyz);
        profile.setToneCurves({ToneCurve::srgb(), ToneCurve::srgb(), ToneCurve::srgb()});
        if (!document.empty())
            profile.setCxf(document);
        profile.save(path);
        return YKCxf3ProfileOpenStream(text(path.c_str()).get());
    };
    // Joins creator, application and version with slashes, so one comparison covers all three;
    // taken() releases each string.
    const auto versionOf = [](YKStreamHandle stream) {
        _YKUniString *creator = nullptr, *application = nullptr, *version = nullptr;
        YKCxf3ProfileGetVersionInfo(stream, &creator, &application, &version);
        return taken(creator) + "/" + taken(application) + "/" + taken(version);
    };
    OpenDocument document;
    document.add("Target", targets);
    YKCxf3SetAppVersion(document, text("Chromaforge").get(), text("1.1.0").get());
    const std::string written = document.written();
    YKStreamHandle stream = open(written);
    EXPECT_EQ(versionOf(stream), "Corvane - Refrax/Chromaforge/1.1.0");
    // The embedded text must come back unchanged, character for character.
    EXPECT_EQ(taken(YKCxf3ProfileGetCxfData(stream)), written);
    // A bare handle, unlike OpenDocument, has to be closed by hand, here before the variable is
    // used again.
    YKCxf3CloseStream(stream);

    // A profile without a document has an empty one of the engine's own.
    stream = open("");
    EXPECT_EQ(versionOf(stream), "Corvane - Refrax/Refrax/1.0");
    // Null tells a profile without a document from one that has it, although the handle opens in
    // both cases.
    EXPECT_EQ(YKCxf3ProfileGetCxfData(stream), nullptr);
    YKCxf3CloseStream(stream);
    // With the file gone, the same path serves for the failure case: handle 0 and a status other
    // than YK_OK.
    std::remove(path.c_str());
    RFStatus status = YK_OK;
    EXPECT_EQ(YKCxf3ProfileOpenStream(text(path.c_str()).get(), &status), 0u);
    EXPECT_NE(status, YK_OK);
}

// The simulated instruments measure what a chart's document says was printed.
TEST(ChartDocument, IsUnderstoodByInstruments) {
    Colors inks{{YK_CMYK, {10, 20, 30, 40}}, {YK_6COLOR, {0, 0, 0, 0, 50, 100}}};
    // The inks differ only in their column: the first lies at page 1, row 3, column 0, the second
    // at column 1.
    for (int i = 0; i < inks.size(); ++i)
        YKColorAddUserMap(inks.data()[i], text("Location").get(),
                          map({{"Row", "3"}, {"Column", i ? "1" : "0"}, {"Page", "1"}}).copy());
    OpenDocument document;
    document.add("Target", inks);
    YKCxf3AddCustomAttributes(document, map({{"PatchSizeWidthValue", "8.5"}}).get());
    const std::string path = testing::TempDir() + "refrax_chart.cxf";
    replaceFile(path, document.written());
    // The file can be deleted right after this line, because the sheet has read what it needs
    // while being built.
    const simulation::Sheet sheet(path, simulation::Order::Pages);
    std::remove(path.c_str());
    EXPECT_EQ(sheet.patchWidth, 8.5);
    // Positions are given as page, row, column, so {1, 3, 1} is the six-colour patch.
    ASSERT_NE(sheet.inks({1, 3, 1}), nullptr);
    // The document holds percentages, the sheet fractions: 10 becomes 0.1 and 100 becomes 1. The
    // number of inks is kept, four here and six for the next patch.
    EXPECT_THAT(*sheet.inks({1, 3, 0}), ElementsAre(0.1, 0.2, 0.3, 0.4));
    EXPECT_THAT(*sheet.inks({1, 3, 1}), ElementsAre(0, 0, 0, 0, 0.5, 1));
}

/*
 * Checks how CGATS text becomes patches, for charts as well as for the references of scanner
 * targets. Most samples are one valid text with a single thing altered, written to a file and
 * loaded. The fixture holds what the load leaves behind: the chart, the header, the log and the
 * number of questions put to the user. These carry over from case to case within a test, so loops
 * clear or read them before the next load where it matters. The cases cover encodings, dialects,
 * errors, units, lights and layouts.
 */
#include "exchange/Samples.h"

#include "files/cgats/CGATSWrapper.h"

#include <QStringEncoder>

using testing::HasSubstr;

namespace {

using CGATSReading = Exchange;

// FILTER "D50" is also the reason why the readings are looked up under M1 in the tests below.
const QByteArray known = "CGATS.17\nFILTER \"D50\"\nDEVCALSTD \"YKGA\""; // nothing to ask
// The finished text also holds the counts, 8 fields and 2 sets. Many cases search for pieces of
// it, such as "SETS 2", "Rot" or "50.5", so a change here has to keep them findable.
const QByteArray plain = cgats(known, "SAMPLE_ID SAMPLE_NAME RGB_R RGB_G RGB_B LAB_L LAB_A LAB_B",
                               {"1 Weiß 255 255 255 95 1 -2", "2 Rot 255 0 0 50.5 70 60.25"});

// Replaces every occurrence in a copy. The check for the old text matters: without it, a case
// whose pattern is gone would quietly test the unaltered file.
QByteArray with(QByteArray text, const QByteArray& before, const QByteArray& after) {
    EXPECT_TRUE(text.contains(before)) << before.constData();
    return text.replace(before, after);
}

TEST_F(CGATSReading, AwkwardFilesReadAsThePlainOne) {
    // The text is decoded as UTF-8 and encoded anew. Latin-1 has no byte order mark, so that file
    // gives no hint of its encoding and the ß of the first name shows whether it was recognised.
    const auto in = [](QStringConverter::Encoding encoding) -> QByteArray {
        return QStringEncoder(encoding, QStringEncoder::Flag::WriteBom)(QString(plain));
    };
    // Keywords inside comments must not count, and "#Rot" within a data line is a value, not a
    // comment. Quoted text may hold blanks, doubled quotes and a #. In the reordered file names
    // differ in case and spelling, and numbers may have a sign, an exponent or a decimal comma:
    // "6.025e1 +50,5" is b = 60.25 and L = 50.5. The unknown column X has to be skipped with its
    // value 7, or all later values would move by one. \x1a is the end mark of old DOS files.
    const std::pair<const char*, QByteArray> files[] = {
        {"plain", plain},
        {"CR LF", with(plain, "\n", "\r\n")},
        {"CR", with(plain, "\n", "\r")},
        {"UTF-8 with a mark", "\xef\xbb\xbf" + plain},
        {"UTF-16", in(QStringConverter::Utf16)},
        {"Latin-1", in(QStringConverter::Latin1)},
        {"blanks", with(with(plain, " ", " \t  "), "\n", "  \n\n\t")},
        {"comments", with(with(plain, "\n", " # BEGIN_DATA\n# NUMBER_OF_SETS 9\n"), "Rot", "#Rot")},
        {"quotes",
         with(with(with(plain, "Rot", "\"Rot \"\"2\"\" # hell\""), "Weiß", "\"Weiß\""), "SETS 2", "SETS \"2\"")},
        {"keywords in another order", "NUMBER_OF_SETS 2\n" + with(with(plain, known, ""), "NUMBER_OF_SETS 2", known)},
        {"fields on two lines", with(plain, " LAB_L", "\nLAB_L")},
        {"fields in another order", cgats(known, "lab_b LAB_L RGB_B RGB_G RGB_R LAB_A SAMPLE_NAME SampleID",
                                          {"-2 95 255 255 255 1 Weiß 1", "6.025e1 +50,5 0 0 255 70 Rot 2"})},
        {"a field that we don't know, uncounted",
         with(with(with(with(plain, "NUMBER_OF_FIELDS 8", ""), "RGB_R", "X RGB_R"), "Weiß", "Weiß 7"), "Rot", "Rot 7")},
        {"no last keyword", with(plain, "END_DATA\n", "")},
        {"from DOS", plain + '\x1a'},
    };
    for (const auto& [name, content] : files) {
        SCOPED_TRACE(name);
        // Without this the patches of the previous case could stand in for those of a failed load.
        loaded.clearPatches();
        ASSERT_EQ(loadText(content), CGATSLoad_Loaded);
        ASSERT_EQ(loaded.getTotalNumberOfPatches(), 2);
        EXPECT_EQ(patch(0).location().sampleName, "Weiß");
        EXPECT_EQ(patch(1).location().sampleID, 2);
        EXPECT_EQ(target(patch(1), YK_RGB), (Numbers{255, 0, 0}));
        EXPECT_EQ(measured(patch(1), IlluminationMode_M1, YK_LAB), (Numbers{50.5, 70, 60.25}));
    }
    EXPECT_EQ(conditionQuestions + otherQuestions, 0);
}

// The first sign before the data decides. As a chart, a file isn't taken for the reference of a scanner target.
TEST_F(CGATSReading, EveryFileIsReadInItsDialect) {
    constexpr CGATSVersion own = CGATSVersion_ChromaforgeSpectral, older = CGATSVersion_Gamutsmith5Spectral;
    // The first value is what the reader's factory recognises, the second what the wrapper takes
    // the file for as a chart. With "IT8.7/2" followed by VQZROWLENGTH the factory stops at the
    // first sign and gives 5, while the chart goes by the second and is the older dialect. A
    // VQZROWLENGTH after the data changes nothing.
    const struct {
        QByteArray content;
        CGATSVersion version, chart;
    } files[] = {
        {plain, own, own},
        {plain + "VQZROWLENGTH 2", own, own},
        {"VQZROWLENGTH 2\n" + plain, older, older},
        {"CGATS.5\n# a comment\nvoqz\n" + plain, older, older},
        {"IT8.7/2 target, printed\n" + plain, CGATSVersion(5), own},
        {"IT8.7/2\nVQZROWLENGTH 2\n" + plain, CGATSVersion(5), older},
        {"HCT\n" + plain, CGATSVersion(6), own},
        {"nothing of the kind", CGATSVersion_ChromaforgeCustom, own},
    };
    for (const auto& [content, version, chart] : files) {
        // Each text is tried with carriage returns as well, since the search for signs goes by
        // lines. The content is const, so a copy is altered.
        for (const QByteArray& text : {content, QByteArray(content).replace('\n', '\r')}) {
            SCOPED_TRACE(text.constData());
            CGATSOptionsInfo options;
            EXPECT_TRUE(CGATSFile::readFactory(write(text), &options));
            EXPECT_EQ(options.selectedCGATSVersion, version);
            EXPECT_EQ(CGATSWrapper::findCGATSFileType(write(text)), chart);
        }
    }
}

TEST_F(CGATSReading, WhatDoesNotFitLeavesTheChartAsItWas) {
    const char *const inHeader = "Error reading CGATS header.", *const inBody = "Error reading CGATS body.";
    const char* const inLayout = "error in paginate() or rotate()";
    // The body errors cover counts that disagree with the lines, values out of range (RGB above
    // 255, CMYK above 100), values too many or too few, and numbers that aren't finite, too large
    // or written with a thousands comma. A spectral field at 555 breaks the steps of 10. The older
    // dialect insists on NUMBER_OF_FIELDS, which the other one can do without. Huge strip lengths
    // and counts have to end as layout errors.
    std::vector<std::pair<QByteArray, const char*>> files = {
        {"", inHeader},
        {"DESCRIPTOR CREATED INSTRUMENTATION\r", inHeader},
        {with(plain, "BEGIN_DATA_FORMAT", ""), inHeader},
        {with(plain, "NUMBER_OF_SETS 2", ""), "CGATS file does not contain patch data."},
        {with(plain, "SETS 2", "SETS 1000000000"), inBody},
        {with(plain, "SETS 2", "SETS 1"), inBody},
        {with(cgats(known, "SAMPLE_ID", {"1"}), "SETS 1", "SETS 2"), inBody},
        {with(plain, "FIELDS 8", "FIELDS 7"), inBody},
        {with(plain, "Rot 255", "Rot 65535"), inBody},
        {cgats(known, "CMYK_C CMYK_M CMYK_Y CMYK_K", {"0 255 0 0"}), inBody},
        {with(plain, "Rot", "Rot 2"), inBody},
        {with(plain, "Rot ", ""), inBody},
        {with(plain, "50.5", "NaN"), inBody},
        {with(plain, "50.5", "1e300"), inBody},
        {with(plain, "50.5", "1,050.5"), inBody},
        {cgats(known, with(spectralFields(400, 700), "550", "555"), {QByteArray(" 0.5").repeated(31)}), inBody},
        {"VQZROWLENGTH 2\n" + with(plain, "NUMBER_OF_FIELDS 8", ""), inBody},
        {"VQZROWLENGTH 2000000000\n" + plain, inLayout},
        {"NumberOfStrips 2000000000\n" + plain, inLayout},
        {"Feedra_INFO \"NumberOfRows=x\" \"NumberOfColumns=2\"\n" + plain, inLayout},
    };
    // Cuts the text at each position before the end of the last data line. The longest piece ends
    // in 60.2 instead of 60.25, which looks like a good number, so a last line without a line end
    // or END_DATA can't be accepted. The message is the part that header and body errors share.
    for (int size = 0; size < plain.lastIndexOf("\nEND_DATA"); ++size)
        files.emplace_back(plain.left(size), "Error reading CGATS");

    // The chart holds seven patches beforehand. None of the failures below may change them or the
    // attributes, which is checked once at the end.
    loaded.setCorePatches(rgbPatches(7));
    const AttributeMap before = loaded.getAttributeMap();
    for (const auto& [content, message] : files) {
        SCOPED_TRACE(content.constData());
        // Called to empty the log, so that the check below sees only the messages of this load.
        logged();
        // Compares pointers, not text. This works as long as the layout cases name the variable
        // inLayout and don't repeat its text.
        EXPECT_EQ(loadText(content), message == inLayout ? CGATSLoad_LayoutError : CGATSLoad_ReadError);
        EXPECT_THAT(logged(), HasSubstr(message));
    }
    // From here on the user cancels each dialog. The unknown standard "?" leads to a question, and
    // cancelling it is reported as a refusal, not as a read error.
    answer = [](QDialog&) { return QDialog::Rejected; };
    EXPECT_EQ(loadText(with(plain, "YKGA", "?")), CGATSLoad_Refused);
    EXPECT_EQ(CGATSWrapper::loadCGATSFile(folder.filePath("missing.txt"), &loaded), CGATSLoad_ReadError);
    EXPECT_EQ(loaded.getAttributeMap(), before);
    EXPECT_TRUE(samePatches(loaded.getTestChartPatches(), rgbPatches(7)));
}

TEST_F(CGATSReading, AListIsReadWithoutTouchingFileOrList) {
    CGATSOptionsInfo options;
    const auto reader = CGATSFile::createFileType(&options);
    // One patch is in the list from the start. The two failed loads must add nothing and the good
    // one appends its two, so three at the end proves all of it.
    QList<YKCT::Patch> patches = rgbPatches(1);
    EXPECT_EQ(reader->load(folder.filePath("missing.txt"), header, patches), CGATSLoad_ReadError);
    EXPECT_FALSE(QFile::exists(folder.filePath("missing.txt")));
    EXPECT_EQ(reader->load(write(with(plain, "50.5", "x")), header, patches), CGATSLoad_ReadError);
    EXPECT_EQ(reader->load(write(plain), header, patches), CGATSLoad_Loaded);
    EXPECT_EQ(patches.size(), 3);
}

TEST_F(CGATSReading, CarriageReturnsAreConvertedInACopy) {
    // The result is the text split at carriage returns, without empty pieces, and joined by line
    // feeds: "A", "B" and "\nC" give "A\nB\n\nC". The extra empty line after B does no harm, as
    // blank lines are skipped in reading.
    EXPECT_EQ(contentOf(CGATSFile::upgrade2_CRLF_LineEndings(write("A\r\rB\r\nC\r"))), "A\nB\n\nC");
    const QString copy = CGATSFile::upgrade2_CRLF_LineEndings(write("A\rB\r"));
    // A file without carriage returns comes back under its own path, so converting twice makes no
    // second copy.
    EXPECT_EQ(CGATSFile::upgrade2_CRLF_LineEndings(copy), copy);
    EXPECT_EQ(contentOf(copy), "A\nB");
    EXPECT_EQ(CGATSWrapper::loadCGATSFile(write(with(plain, "\n", "\r")), &loaded), CGATSLoad_Loaded);
    EXPECT_EQ(loadText(with(plain, "\n", " ")), CGATSLoad_ReadError) << "and not once more, for ever";
}

TEST_F(CGATSReading, PercentIsRecognisedInAnyLineForAll) {
    // 36 bands of 1.5 percent. The middle line swaps its first three values, 12 characters, for
    // others and so keeps 36. All three lines have to be divided by 100, also the one that comes
    // before the larger values.
    const QByteArray dark = QByteArray(" 1.5").repeated(36);
    ASSERT_EQ(loadText(cgats(known, spectralFields(380, 730), {dark, " 1.5 1.8 2.5" + dark.mid(12), dark})), 0);
    EXPECT_THAT(measured(patch(0), IlluminationMode_M1), isNear(Numbers(36, 0.015), 1e-12)); // a black that comes first
    EXPECT_THAT(measured(patch(1), IlluminationMode_M1).mid(0, 4), isNear({0.015, 0.018, 0.025, 0.015}, 1e-12));
    EXPECT_THAT(measured(patch(2), IlluminationMode_M1), isNear(Numbers(36, 0.015), 1e-12));

    // The first line shows that the file is in percent, so the second, with Y = 1, is 1 percent
    // and not white: L = 116 * 0.01^(1/3) - 16 = 8.99.
    ASSERT_EQ(loadText(cgats("DEVCALSTD YKGA", "XYZ_X XYZ_Y XYZ_Z", {"96.42 100 82.52", "0.9642 1 0.8252"})), 0);
    EXPECT_THAT(measured(patch(0), IlluminationMode_M1, YK_LAB), isNear({100, 0, 0}, 0.05));
    EXPECT_THAT(measured(patch(1), IlluminationMode_M1, YK_LAB), isNear({8.99, 0, 0}, 0.05));
    // The same two lines the other way round: the unit can't be settled until the whole file has
    // been read.
    ASSERT_EQ(loadText(cgats("DEVCALSTD YKGA", "XYZ_X XYZ_Y XYZ_Z", {"0.9642 1 0.8252", "96.42 100 82.52"})), 0);
    EXPECT_THAT(measured(patch(0), IlluminationMode_M1, YK_LAB), isNear({8.99, 0, 0}, 0.05));
    // A white slightly above 1 isn't percent yet. Taken as such, it would become nearly black.
    ASSERT_EQ(loadText(cgats("DEVCALSTD YKGA", "XYZ_X XYZ_Y XYZ_Z", {"0.9643 1.0001 0.8253"})), 0);
    EXPECT_THAT(measured(patch(0), IlluminationMode_M1, YK_LAB), isNear({100, 0, 0}, 0.05));
}

TEST_F(CGATSReading, OneWrongReadingDoesNotMakeTheOthersPercent) {
    // Makes four spectra of 35 equal values and a last one of 0.5, then puts the value under test
    // in place of the 0.5 in the final line. With a scale of 100 the same reflectances are written
    // as percent.
    const auto load = [&](double scale, const QByteArray& last) {
        QByteArrayList lines;
        for (const double reflectance : {0.004, 0.9, 0.02, 0.3})
            lines += QByteArray(' ' + QByteArray::number(reflectance * scale)).repeated(35) + " 0.5";
        lines.last().replace("0.5", last);
        logged();
        return loadText(cgats(known, spectralFields(380, 730), lines));
    };
    // Readings somewhat above full reflectance are allowed in either unit, 1.2 as well as 120
    // percent.
    EXPECT_EQ(load(1, "1.2"), CGATSLoad_Loaded);
    EXPECT_EQ(load(100, "120"), CGATSLoad_Loaded);
    // The other values settle the unit. A single 40 among fractions must not turn the file into
    // percent, which would make all the other readings a hundred times too dark. 4000 percent is
    // 40 as a fraction and fails likewise.
    for (const auto& [scale, wrong] : {std::pair{1, "2.5"}, {1, "40"}, {1, "-0.5"}, {100, "4000"}}) {
        EXPECT_EQ(load(scale, wrong), CGATSLoad_ReadError);
        EXPECT_THAT(logged(), HasSubstr(wrong + std::string(" can't be a reading.")));
    }
    const QByteArray white = "0.9642 1 0.8252";
    EXPECT_EQ(loadText(cgats(known, "XYZ_X XYZ_Y XYZ_Z", {white, white, "0.9642 10 0.8252"})), CGATSLoad_ReadError);
}

TEST_F(CGATSReading, TheDialectsDifferInWhatTheyKeep) {
    const QByteArray lch = cgats(known, "LAB_L LAB_C LAB_H", {"50 10 90"});
    // Chroma 10 at a hue of 90 degrees is a = 0 and b = 10. This dialect converts to Lab, while
    // the one chosen by VOQZ keeps Lab and LCh side by side as the file gives them.
    ASSERT_EQ(loadText(lch), 0);
    EXPECT_THAT(measured(patch(0), IlluminationMode_M1, YK_LAB), isNear({50, 0, 10}, 1e-9));
    ASSERT_EQ(loadText(cgats("VOQZ\n" + known, "LAB_L LAB_A LAB_B LAB_C LAB_H", {"50 0 10 10 90"})), 0);
    EXPECT_EQ(measured(patch(0), IlluminationMode_M1, YK_LAB), (Numbers{50, 0, 10}));
    EXPECT_EQ(measured(patch(0), IlluminationMode_M1, YK_LCH), (Numbers{50, 10, 90}));

    // 400 to 700 in steps of 10 are 31 values. This dialect widens them to the 36 bands from 380
    // to 730; the older one leaves them as they are.
    const QByteArray narrow = cgats(known, spectralFields(400, 700), {QByteArray(" 0.5").repeated(31)});
    ASSERT_EQ(loadText(narrow), 0);
    EXPECT_EQ(measured(patch(0), IlluminationMode_M1).size(), 36);
    ASSERT_EQ(loadText("VOQZ\n" + narrow), 0);
    EXPECT_EQ(measured(patch(0), IlluminationMode_M1).size(), 31);
}

// Nothing else makes a profile or a comparison of a print.
TEST_F(CGATSReading, EveryColourIsLabToo) {
    // The same white is given as a fraction and in percent, each time followed by black. For xyY
    // black is the edge case: X is x * Y / y, and with y = 0 that division has no result, yet Lab
    // 0, 0, 0 is expected.
    const std::pair<const char*, QByteArrayList> files[] = {
        {"XYZ_X XYZ_Y XYZ_Z", {"0.9642 1 0.8249", "0 0 0"}},
        {"XYZ_X XYZ_Y XYZ_Z", {"96.42 100 82.49", "0 0 0"}},
        {"XYY_CAPY XYY_X XYY_Y", {"1 0.3457 0.3585", "0 0 0"}},
        {"XYY_CAPY XYY_X XYY_Y", {"100 0.3457 0.3585", "0 0 0"}},
        {"LAB_L LAB_C LAB_H", {"100 0 0", "0 0 0"}},
    };
    // The dialect goes in front of everything, because the first sign before the data decides. An
    // empty one leaves the default.
    for (const QByteArray dialect : {"", "VOQZ\n"}) {
        for (const auto& [fields, lines] : files) {
            SCOPED_TRACE((dialect + fields + lines.first()).toStdString());
            const QByteArrayList patches{"255 255 255 " + lines[0], "0 0 0 " + lines[1]};
            ASSERT_EQ(loadText(cgats(dialect + known, "RGB_R RGB_G RGB_B " + QByteArray(fields), patches)), 0);
            EXPECT_TRUE(loaded.hasMeasuredColor());
            EXPECT_THAT(measured(patch(0), IlluminationMode_M1, YK_LAB), isNear({100, 0, 0}, 0.1));
            EXPECT_THAT(measured(patch(1), IlluminationMode_M1, YK_LAB), isNear({0, 0, 0}, 0.1));
        }
    }
}

TEST_F(CGATSReading, ColoursForAnotherLightAreNotTakenForOurs) {
    // The second value is what the question has to name, or null if the light is D50 with 2
    // degrees and nothing is asked. What a file leaves out is filled in from that default: D65
    // alone is "D65 and 2", an angle of 10 alone is "D50 and 10". "unknown" counts as left out,
    // and a keyword inside a DESCRIPTOR text is ignored. In MEASUREMENT_SOURCE, Illumination
    // counts and Filter doesn't.
    const std::pair<QByteArray, const char*> files[] = {
        {"ILLUMINATION_NAME \"D50\"\nOBSERVER_ANGLE \"2\"", nullptr},
        {"WEIGHTING_FUNCTION \"ILLUMINANT, D50\"\nWEIGHTING_FUNCTION \"OBSERVER, 2 degree\"", nullptr},
        {"ILLUMINATION_NAME \"unknown\"\nDESCRIPTOR \"ILLUMINATION_NAME D65\"", nullptr},
        {"ILLUMINATION_NAME D65", "D65 and 2"},
        {"ILLUMINATION_NAME \"D60\"", "D60 and 2"},
        {"WEIGHTING_FUNCTION \"ILLUMINANT, TL84\"", "TL84 and 2"},
        {"OBSERVER_ANGLE\t\"10\"", "D50 and 10"},
        {"WEIGHTING_FUNCTION \"ILLUMINANT, F11\"\nWEIGHTING_FUNCTION \"OBSERVER, 10 degree\"", "F11 and 10"},
        {"MEASUREMENT_SOURCE \"Illumination=A\tObserverAngle=10\xc2\xb0\tWhiteBase=Abs\tFilter=D50\"", "A and 10"},
    };
    for (const QByteArray dialect : {"", "VOQZ\n"}) {
        for (const QByteArray colors :
             {"LAB_L LAB_A LAB_B", "LAB_L LAB_C LAB_H", "XYZ_X XYZ_Y XYZ_Z", "XYY_CAPY XYY_X XYY_Y"}) {
            for (const auto& [keywords, light] : files) {
                SCOPED_TRACE((dialect + keywords + colors).toStdString());
                QString asked;
                // Answers the question with Yes and notes its text. Yes means loading without the
                // colours, so the patches keep their RGB targets and have no measurements.
                const MessageBox::ScopedAnswer user([&](QMessageBox& box) {
                    asked = box.text();
                    return QMessageBox::Yes;
                });
                const QByteArray text =
                    cgats(dialect + known + '\n' + keywords, "RGB_R RGB_G RGB_B " + colors, {"255 0 0 0.5 0.3 0.2"});
                ASSERT_EQ(loadText(text), CGATSLoad_Loaded);
                EXPECT_EQ(patch(0).measurements().isEmpty(), light != nullptr);
                // An empty substring matches any text, so for files with the usual light it is the
                // next line that shows that nothing was asked.
                EXPECT_THAT(asked.toStdString(), HasSubstr(light ? light : ""));
                EXPECT_EQ(asked.isEmpty(), !light);
                // Without the RGB columns nothing is left once the colours are dropped, so the
                // load is refused even though the user says Yes.
                const QByteArray reference = cgats(dialect + known + '\n' + keywords, colors, {"0.5 0.3 0.2"});
                EXPECT_EQ(loadText(reference), light ? CGATSLoad_Refused : CGATSLoad_Loaded);
            }
        }
    }
}

TEST_F(CGATSReading, ChromaticitiesGoByTheirNamesButInOurEarlierFiles) {
    const QByteArray ours = "ORIGINATOR \"Chromaforge - Corvane, Inc.\"\n";
    // All three mean Y = 0.18, x = 0.3 and y = 0.4. The second comes from our ORIGINATOR and has
    // its values in the order Y, x, y under headings that say x, y, Y, so there the position
    // counts and not the name. In the third both agree.
    for (const QByteArray& text : {cgats(known, "XYY_X XYY_Y XYY_CAPY", {"0.3 0.4 0.18"}),
                                   cgats(ours + known, "XYY_X XYY_Y XYY_CAPY", {"0.18 0.3 0.4"}),
                                   cgats(ours + known, "XYY_CAPY XYY_X XYY_Y", {"0.18 0.3 0.4"})}) {
        ASSERT_EQ(loadText(text), 0);
        EXPECT_EQ(measured(patch(0), IlluminationMode_M1, YK_YXY), (Numbers{0.18, 0.3, 0.4})) << text.data();
    }
}

TEST_F(CGATSReading, AnUnknownFilterIsAskedFor) {
    ASSERT_EQ(loadText(with(plain, "FILTER \"D50\"", "FILTER \"Unknown\"")), 0);
    // Asked once for the file, not once for each of its two patches.
    EXPECT_EQ(conditionQuestions, 1);
}

TEST_F(CGATSReading, SpectraKeepTheStandardThatTheyAreIn) {
    ASSERT_EQ(loadText(cgats("DEVCALSTD \"owdi\"\nMEASUREMENT_SOURCE \"Filter=UVcut\"\nFILTER no\n"
                             "INSTRUMENTATION \"Gantrel 2 ; Serial number 77\"\nGAPTOPATCHRATIO 0.1",
                             spectralFields(380, 730), {QByteArray(" 0.5").repeated(36)})),
              0);
    EXPECT_EQ(otherQuestions, 1);
    // "UVcut" in MEASUREMENT_SOURCE makes the readings M2, although FILTER says no. The standard
    // is recognised in lower case and kept both in the patch and in the chart.
    EXPECT_EQ(standardOf(patch(0), IlluminationMode_M2), CalibrationStandard_OWDI);
    EXPECT_EQ(loaded.measurementCalibration, CalibrationStandard_OWDI);
    EXPECT_EQ(header.measurementDevice, MeasurementDevice_Gantrel2);
    EXPECT_EQ(header.deviceSerialNumber, 77);
    EXPECT_TRUE(header.hasGapToPatchRatio);
}

// With the keywords, columns and line ends of the files that the makers of printing conditions give out.
TEST_F(CGATSReading, PublishedPrintingConditions) {
    // The headings are parted by tabs and the data lines by runs of blanks. The lone byte \xb2 in
    // the first set of keywords isn't valid UTF-8, so the text has to be taken as an 8-bit
    // encoding.
    const QByteArray fields = "SAMPLE_ID\tCMYK_C\tCMYK_M\tCMYK_Y\tCMYK_K\tXYZ_X\tXYZ_Y\tXYZ_Z\tLAB_L\tLAB_A\tLAB_B";
    for (const char* const keywords :
         {"ISO12642-2\nORIGINATOR \"Fogra, www.fogra.org\"\nDESCRIPTOR \"FOGRA39L\"\nCREATED \"December 2006\"\n"
          "INSTRUMENTATION \"D50, 2 degree, geometry 45/0, no polarisation filter, white backing\"\n"
          "PRINT_CONDITIONS \"Offset printing, according to ISO 12647-2, 115 g/m\xb2\"",
          "ISO28178\nFILE_DESCRIPTOR\t\"FOGRA51\"\nFILTER\t\"M1\"\nTARGET_TYPE\t\"ISO12642-2\"",
          "CGATS.17\n# Characterization data, IT8.7/4\nKEYWORD \"SAMPLE_BACKING\"\nSAMPLE_BACKING \"White\""}) {
        const QByteArray text = cgats(keywords, fields,
                                      {"1       0     0     0     0   84.48   87.62   74.57   95.00    0.00   -2.00",
                                       "2       0    10     0     0   77.89   77.75   68.26   90.67    5.90   -3.86"});
        // The counter runs on over the loop, and each file is expected to ask exactly once, even
        // the one with FILTER "M1".
        conditionQuestions = 0;
        ASSERT_EQ(loadText(with(text, "\n", "\r\n")), CGATSLoad_Loaded) << keywords;
        EXPECT_EQ(conditionQuestions, 1);
        EXPECT_EQ(loaded.getTestChartType(), TestChartType_CMYKVariable);
        EXPECT_EQ(target(patch(1), YK_CMYK), (Numbers{0, 10, 0, 0}));
        // The Lab columns are taken as they stand. Colours worked out from the rounded XYZ columns
        // wouldn't be exactly equal.
        EXPECT_EQ(measured(patch(1), IlluminationMode_M1, YK_LAB), (Numbers{90.67, 5.90, -3.86}));
    }
}

// --- Layout

TEST_F(CGATSReading, PatchesFindTheirPlaces) {
    const QByteArray reader = "NumberOfStrips 2\nFeedra_INFO \"numberofrows=10\"+\"NumberOfColumns=12\" \"a=b=c\" "
                              "\"PatchSizeX=6.5\"";
    // A place is page, row and column, each from 1; the grid is the number of each. In a code the
    // letter is the column and the number the row. With three strips A7 goes to page 3, row 1, as
    // rows 1 to 3 and 4 to 6 fill the first two pages. VQZROWLENGTH 20 with two strips cuts each
    // column of 20 in half, so patch 11 starts page 2. Without codes 241 patches spill onto a
    // third page; with codes they are an error, as are 12 coded rows where the keywords allow 10.
    const struct {
        QByteArray keywords;
        int count;
        int codedRows; // 0: the patches have no codes
        Place grid;
        std::map<int, Place> places;
    } cases[] = {
        {"", 9, 3, {1, 3, 3}, {{4, {1, 1, 2}}}},
        {"NumberOfStrips 3", 27, 9, {3, 3, 3}, {{7, {3, 1, 1}}}},
        {"", 100, 0, {1, 10, 10}, {{11, {1, 1, 2}}}},
        {"VQZROWLENGTH 20\nNumberOfStrips 2", 100, 0, {2, 10, 5}, {{10, {1, 10, 1}}, {11, {2, 1, 1}}, {21, {1, 1, 2}}}},
        {"VQZROWLENGTH 6", 24, 0, {1, 4, 6}, {{5, {1, 1, 2}}}},
        {"VQZROWLENGTH 4", 40, 0, {1, 4, 10}, {{1, {1, 4, 1}}, {2, {1, 4, 2}}, {11, {1, 3, 1}}}},
        {reader, 240, 10, {2, 10, 12}, {{121, {2, 1, 1}}}},
        {reader, 241, 0, {3, 10, 12}, {{240, {2, 10, 12}}, {241, {3, 1, 1}}}},
        {reader, 241, 10, {}, {}},
        {reader, 240, 12, {}, {}},
    };
    for (const auto& [keywords, count, codedRows, grid, places] : cases) {
        SCOPED_TRACE(testing::Message() << keywords.constData() << ", " << count);
        QByteArrayList lines;
        for (int i = 0; i < count; ++i) {
            // Counts down the rows and then takes the next letter: with 10 rows, patch 121 is M1,
            // the thirteenth column and so the first of page 2. No case gets beyond the letter Y.
            const QByteArray code = codedRows ? char('A' + i / codedRows) + QByteArray::number(i % codedRows + 1) : "-";
            lines += QByteArray::number(i + 1) + ' ' + code;
        }
        if (keywords.startsWith("VQZ") && !keywords.contains("Strips"))
            std::reverse(lines.begin(), lines.end()); // strips go by the patches' numbers
        // An empty list of places marks a case that must fail, for which the loop below then
        // checks nothing.
        ASSERT_EQ(loadText(cgats(keywords, "SAMPLE_ID SAMPLE_LOC", lines)),
                  places.empty() ? CGATSLoad_LayoutError : CGATSLoad_Loaded);
        for (const auto& [number, place] : places) {
            EXPECT_EQ(gridOf(loaded), grid);
            // The patches are in the order of their numbers, even where the lines were reversed
            // above.
            EXPECT_EQ(patch(number - 1).location().sampleID, number);
            EXPECT_EQ(placeOf(patch(number - 1)), place) << number;
        }
    }
    EXPECT_EQ(header.feedraLayout.patchWidth, 6.5f);
}

TEST_F(CGATSReading, NamesThatOnlyLookLikeCodesMakeNoLayout) {
    // C100, M100 and Y100 could pass for codes, but one name that doesn't fit, or a row of 0 or of
    // two thousand million, rules out codes for the whole chart. The four patches then get the
    // plain 2 by 2 grid.
    for (const char* const last : {"Paper", "A2000000000", "A0"}) {
        ASSERT_EQ(loadText(cgats("", "SAMPLE_NAME", {"C100", "M100", "Y100", last})), 0);
        EXPECT_EQ(gridOf(loaded), Place(1, 2, 2)) << last;
    }
    // A number before the letter counts rounds through the alphabet: 2B is 26 + 2 = column 28, and
    // the 5 is the row.
    ASSERT_EQ(loadText(cgats("", "SAMPLE_NAME", {"2B5", "A1"})), 0);
    EXPECT_EQ(placeOf(patch(0)), Place(1, 5, 28)) << "on the first page, though before its first patch";
}

// --- References of scanner targets

TEST_F(CGATSReading, ReferencesTellTheirTarget) {
    // A comment line, yet it matters: the IT8 references with these headings are expected to give
    // other formats than the one without them.
    const QByteArray headings = "#ID X Y Z L A B\n\n";
    const QByteArray dated = "IT8.7/2\nMANUFACTURER \"Harlo VENN\"\nPROD_DATE \"2004-11\"";
    // A date made of DAY, MONTH and YEAR puts the month first, 11/3/2005, and stays empty if the
    // year is missing. References are stricter than charts: the decimal comma in "19,2" is refused
    // here. So are an unknown originator, a missing value, a quoted MEDIA_TYPE and a count of
    // ACTIVE that doesn't fit.
    const struct {
        QByteArray content;
        int format; // -1: refused
        QString date = {};
    } files[] = {
        {it8Reference("IT8.7/2\nDESCRIPTOR \"Q60R1, IT8.7/2 Data Files\"", headings), 6},
        {it8Reference("IT8.7/1\nDESCRIPTOR \"5x7, Q60E3 IT8.7/1\"", headings), 8},
        {it8Reference("IT8.7/1\nDESCRIPTOR \"IT8.7/1\""), 5}, // without headings
        {it8Reference("IT8.7/2\nDESCRIPTOR \"IT8.7/2\"").replace("BEGIN_DATA\n", headings + "BEGIN_DATA\n"), 4},
        {it8Reference(dated), 9, "2004-11"},
        {it8Reference(dated).replace('\n', '\r'), 9, "2004-11"},
        {it8Reference("IT8.7/2\nIT8.7/1\nORIGINATOR \"LaserSoft\"\nMANUFACTURER Venn"), 14},
        {it8Reference("IT8.7/2\nORIGINATOR \"Somebody\""), -1},
        {with(it8Reference(dated), "19.2", "19,2"), -1},
        {with(it8Reference(dated), " 0.4", ""), -1},
        {hctReference("MEDIA_TYPE REFLECTION\nDAY 3\nMONTH 11\nYEAR 2005"), 15, "11/3/2005"},
        {hctReference("MEDIA_TYPE TRANSMISSION\nMEDIA_SIZE 4x5\nDAY 3\nMONTH 11"), 16},
        {hctReference("MEDIA_TYPE TRANSMISSION\nMEDIA_SIZE 35mm"), 17},
        {hctReference("MEDIA_TYPE \"REFLECTION\""), -1},
        {with(hctReference("MEDIA_TYPE REFLECTION"), "ACTIVE 2", "ACTIVE 3"), -1},
        {cgats("VOQZ\nORIGINATOR \"SwatchbaySG\"", "SampleID LAB_L LAB_A LAB_B", {"1 19.2 7.5 3.25", "2 9 0 0"}), 3},
    };
    for (const auto& [content, format, date] : files) {
        SCOPED_TRACE(content.constData());
        const QString path = write(content);
        CGATSOptionsInfo options;
        const auto reader = CGATSFile::readFactory(path, &options);
        QList<YKCT::Patch> patches;
        // The list starts out empty and must still be so after a refusal.
        ASSERT_EQ(reader->load(path, patches), format < 0 ? CGATSLoad_ReadError : CGATSLoad_Loaded);
        ASSERT_EQ(patches.size(), format < 0 ? 0 : 2);
        if (format < 0)
            continue;
        EXPECT_EQ(reader->format(), format);
        EXPECT_EQ(reader->productionDate(), date);
        // A reference names no measurement condition, so its colours are stored under Unset.
        EXPECT_EQ(measured(patches[0], IlluminationMode_Unset, YK_LAB), (Numbers{19.2, 7.5, 3.25}));
        // Only the HCT references, formats 15 and up, give their patches places. For the others -1
        // stands for no place.
        EXPECT_EQ(placeOf(patches[1]), format >= 15 ? Place(1, 2, 12) : Place(-1, -1, -1));
    }
    EXPECT_EQ(conditionQuestions + otherQuestions, 0);
}

} // namespace

/*
 * Writes charts with computed measurements to CGATS files and checks the result through two
 * independent readers, the program's own loader and Little CMS. A test shapes the fixture's chart
 * with makeChart(), alters single patches through original(), calls save(), and then reads the
 * file with load(), which fills loaded, or with a Judge. Expected colours come from spectrumOf()
 * and labOf() or from figures worked out by hand, so a mistake in the writer cannot confirm
 * itself. The remaining tests compare the exact text, provoke failed saves and drive the options
 * dialog through the answer callback.
 */
#include "exchange/Exchange.h"
#include "foundation/FullDisk.h"

#include "colour/PrintedTarget.h"
#include "colour/ProfilesDirectory.h"
#include "files/DeviceColour.h"
#include "files/cgats/CGATSOptionsDialog.h"
#include "files/cgats/CGATSWrapper.h"
#include "foundation/ChromaforgeSettings.h"

#include <lcms2.h>

#include <QAbstractButton>
#include <QComboBox>
#include <QDir>
#include <QLabel>

using testing::HasSubstr;

namespace {

// A file as Little CMS reads it.
class Judge {
public:
    // A failed load leaves a null handle, for which unique_ptr never calls cmsIT8Free. Test the
    // object as a bool before asking it for data, because the other methods hand the handle on
    // unchecked.
    explicit Judge(const QString& path)
        : _file(cmsIT8LoadFromFile(nullptr, path.toUtf8().constData()), cmsIT8Free) {}
    explicit operator bool() const { return bool(_file); }

    QString keyword(const char* name) const { return cmsIT8GetProperty(_file.get(), name); }
    QString text(int row, const char* field) const { return cmsIT8GetDataRowCol(_file.get(), row, columnOf(field)); }
    // Looks up the first field alone and takes the following columns as they stand, so the fields
    // asked for must be neighbours in the file. An unknown field gives an empty list, which then
    // fails a comparison by its length.
    Numbers numbers(int row, const char* firstField, int count) const {
        Numbers values;
        const int first = columnOf(firstField);
        for (int i = 0; i < count && first >= 0; ++i)
            values += cmsIT8GetDataRowColDbl(_file.get(), row, first + i);
        return values;
    }

private:
    // Some of its releases put the word before in front of a name that begins with a digit.
    int columnOf(const char* field) const {
        // Little CMS keeps ownership of these names; they belong to the loaded table and must not
        // be freed here.
        char** names = nullptr;
        const int count = cmsIT8EnumDataFormat(_file.get(), &names);
        // Comparing the ends copes with a prefixed name, but takes the leftmost column that ends
        // this way. A short field name could therefore hit a different column.
        const auto found = std::find_if(names, names + count, [=](QByteArray name) { return name.endsWith(field); });
        return found == names + count ? -1 : int(found - names);
    }

    // The deleter is a plain function pointer, which is why the constructor has to pass cmsIT8Free
    // along with the handle.
    std::unique_ptr<void, void (*)(cmsHANDLE)> _file;
};

// Gives each test a fresh chart of twelve CMYK patches on one page of 3 rows and 4 columns. Tests
// that need another shape call makeChart() again, which replaces the patches and the grid.
class CGATSWriting : public Exchange {
protected:
    CGATSWriting() { makeChart(12, 3, 4); }

    // Pages of so many rows and columns, measured under M0 and M1.
    void makeChart(int count, int rows, int columns, int channels = 4) {
        // The patches arrive with readings for both conditions; the loop below swaps their targets
        // for device colours and puts them in their places on the pages.
        QList<YKCT::Patch> patches = rgbPatches(count, {IlluminationMode_M0, IlluminationMode_M1});
        for (int i = 0; i < count; ++i) {
            patches[i].clearTargets();
            // Every channel of a patch gets the same value, in steps of 1.25 that need no more
            // than two decimals. The remainder keeps it below 100: patch 79 has 98.75, and patch
            // 80 starts again at 0.
            patches[i].addTargetColor(makeDeviceColour(Numbers(channels, i % 80 * 1.25)).release());
            patches[i].setMeasuredColor(IlluminationMode_M1, new YKCT::LabColorValue(labOf(i))); // as all readings
            // Pages count from 1, rows and columns from 0. With 2 rows of 15 columns, patch 44
            // lands on page 44 / 30 + 1 = 2, row 44 / 15 % 2 = 0, column 14.
            patches[i].location().page = i / (rows * columns) + 1;
            patches[i].location().row = i / columns % rows;
            patches[i].location().column = i % columns;
        }
        // Relies on the order of the enumeration, in which three channels are RGB at 0, four are
        // CMYK at 1, and so on upwards.
        chart.colorSpace = TestChartColorSpace(channels - 3);
        chart.setCorePatches(patches);
        chart.setNumberRows(rows);
        chart.setNumberColumns(columns);
        chart.setMeasurementCalibration(CalibrationStandard_YKGA, WorkflowType_PrinterProfilePro);
        chart.setMeasurementDeviceSerialNumber(1234);
    }

    // Takes the options by value, so that forcing M1 does not alter the caller's copy. The writer
    // gets a pointer to that copy, which outlives it here. The condition becomes part of the name:
    // saving to path produces file, with _M1 at its end.
    bool save(CGATSOptionsInfo options) {
        options.selectedMeasurementCondition = IlluminationMode_M1;
        const auto writer = CGATSFile::factory(path, &options);
        return writer && writer->saveCGATSMeasurements(path, chart, IlluminationMode_M1);
    }
    // Refers to the patch inside chart, so changes made through it show up in the next save().
    YKCT::Patch& original(int index) { return chart.getTestChartPatches()[index]; }

    // Works out the expected Lab from the M1 spectrum of the patch, without going through a file.
    // Observer 0 is the one of 2 degrees, and 1 that of 10 degrees.
    static Numbers labOf(int patch, YKIlluminantType light = YK_ILLUMINANT_D50, YKObserverType observer = 0) {
        YKCT::LabColorValue lab;
        YKCT::SpectralColorValue(spectrumOf(patch, IlluminationMode_M1), CalibrationStandard_YKGA)
            .convertTo(lab, light, observer);
        return lab.coordinates();
    }

    TestChartInfo chart;
    // The umlaut makes every save and load cope with a path beyond ASCII as well; the title is
    // later expected to carry it too.
    const QString path = folder.filePath("Prüfung.txt");
    const QString file = folder.filePath("Prüfung_M1.txt");
};

constexpr CGATSVersion Custom = CGATSVersion_ChromaforgeCustom;

TEST_F(CGATSWriting, EveryDialectComesBackAndOthersReadTheSameNumbers) {
    // The second entry names the column of the first wavelength. It is null for the dialects that
    // hold Lab values instead of spectra, and the checks below choose their columns by it.
    const std::pair<CGATSVersion, const char*> dialects[] = {{CGATSVersion_ChromaforgeSpectral, "SPECTRAL_NM380"},
                                                             {CGATSVersion_ChromaforgeLab, nullptr},
                                                             {Custom, "SPECTRAL_NM380"},
                                                             {CGATSVersion_Gamutsmith5Spectral, "nm380"},
                                                             {CGATSVersion_Gamutsmith5Lab, nullptr}};
    // Each grid lists pages, rows and columns for the same 88 patches. 3 rows of 30 hold them on
    // one page, while 2 rows of 15 or 10 rows of 3 take 30 to a page and leave 28 for the third.
    const std::tuple<int, const char*, Place> charts[] = {
        {3, "RGB_R", {1, 3, 30}}, {4, "CMYK_C", {3, 2, 15}}, {7, "7CLR_1", {3, 10, 3}}};
    for (const auto& [version, firstWavelength] : dialects) {
        for (const auto& [channels, firstChannel, grid] : charts) {
            SCOPED_TRACE(testing::Message() << "dialect " << version << ", " << firstChannel);
            makeChart(88, std::get<1>(grid), std::get<2>(grid), channels);
            ASSERT_TRUE(save({.selectedCGATSVersion = version}));
            ASSERT_EQ(load(file), CGATSLoad_Loaded);
            const Judge judge(file);
            ASSERT_TRUE(judge);

            EXPECT_EQ(gridOf(loaded), grid);
            EXPECT_EQ(loaded.colorSpace, chart.colorSpace);
            EXPECT_EQ(loaded.selectedMeasurementCondition, IlluminationMode_M1);
            EXPECT_EQ(loaded.getMeasurementDeviceSerialNumber(), 1234);
            EXPECT_EQ(loaded.getTitleString(), "Prüfung_M1");
            // The originals count rows and columns from 0, so the loaded places have to be shifted
            // before placeOf() can compare them.
            YKCT::PatchVec(loaded.getTestChartPatches()).convertToZeroOrigin();
            ASSERT_EQ(loaded.getTotalNumberOfPatches(), 88);
            for (int i = 0; i < 88; ++i) {
                const YKColorSpace space = YKCT::PatchVec(chart.getTestChartPatches()).targetColorSpace();
                ASSERT_EQ(placeOf(patch(i)), placeOf(original(i))) << i;
                ASSERT_EQ(target(patch(i), space), target(original(i), space));
                // The inks must match almost exactly, because multiples of 1.25 lose nothing when
                // written with two decimals.
                ASSERT_THAT(judge.numbers(i, firstChannel, channels), isNear(target(original(i), space), 1e-9));
                // The tolerances are half a unit of the fourth decimal for reflectances and of the
                // second for Lab, which is as much as rounding in the text may cost.
                const Numbers back = measured(patch(i), IlluminationMode_M1, firstWavelength ? YK_SPECTRAL : YK_LAB);
                ASSERT_THAT(back, firstWavelength ? isNear(spectrumOf(i, IlluminationMode_M1), 5e-5)
                                                  : isNear(labOf(i), 0.005));
                // Both readers parse the same digits, so here no allowance for rounding is needed.
                ASSERT_THAT(judge.numbers(i, firstWavelength ? firstWavelength : "LAB_L", back.size()),
                            isNear(back, 1e-9));
            }
        }
    }
    EXPECT_EQ(conditionQuestions, 0);
}

// Patches that are to improve a profile name the colour first that was aimed at.
TEST_F(CGATSWriting, TheColumnsOfInksHoldInks) {
    const YKCT::LabColorValue aim(50, 60, 70);
    const YKCT::SpectralColorValue spot(Numbers(36, 0.3), CalibrationStandard_YKGA);
    for (const CGATSVersion version : {CGATSVersion_ChromaforgeSpectral, CGATSVersion_Gamutsmith5Lab}) {
        for (const int channels : {3, 4}) {
            makeChart(12, 3, 4, channels);
            for (const auto& [index, first] : {std::pair<int, const YKCT::ColorValue*>{0, &aim}, {5, &spot}}) {
                // This copy of the inks has to be made before clearTargets(), which removes them
                // from the patch.
                const auto inks =
                    makeDeviceColour(target(original(index), YKCT::printedTarget(original(index))->colorSpace()));
                original(index).clearTargets();
                original(index).addTargetColor(*first);
                original(index).addTargetColor(*inks);
            }
            ASSERT_TRUE(save({.selectedCGATSVersion = version}));
            ASSERT_EQ(load(file), CGATSLoad_Loaded);
            for (int i = 0; i < 12; ++i)
                EXPECT_EQ(YKCT::printedInks(patch(i)), Numbers(channels, i * 1.25)) << i;
        }
    }
    // With the aim as its sole target, the patch has nothing to put in the ink columns, and the
    // whole save is refused.
    original(0).clearTargets();
    original(0).addTargetColor(aim);
    EXPECT_FALSE(save({})) << "that patch has no inks";
}

TEST_F(CGATSWriting, TheTextIsLaidOutAsOlderProgramsExpect) {
    makeChart(2, 1, 1, 3);
    // Replaces dates and times by @, as they differ from run to run. The T goes with the date, so
    // a joined stamp turns into @@, while a date and a time apart give one @ each.
    const auto withoutTime = [](const QString& text) {
        return QString(text).replace(QRegularExpression(R"(\d{4}-\d\d-\d\dT|\d\d/\d\d/\d{4}|\d\d:\d\d:\d\d)"), "@");
    };
    // Both dialects share this table except for the name of the first column, which %1 stands for.
    // Each page holds a single patch, and names start afresh on every page, hence A1 twice.
    const QString table = "\nNUMBER_OF_FIELDS\t5\nBEGIN_DATA_FORMAT\n%1\tSAMPLE_NAME\tRGB_R\tRGB_G\tRGB_B\t\n"
                          "END_DATA_FORMAT\n\nNUMBER_OF_SETS\t2\nBEGIN_DATA\n1\tA1\t    0.00\t    0.00\t    0.00\t\n"
                          "2\tA1\t    1.25\t    1.25\t    1.25\t\nEND_DATA\n";
    // The filter text picks the dialect. A test chart is written to path itself, without the
    // suffix that save() brings about.
    ASSERT_TRUE(CGATSWrapper::saveCGATSTestChart(path, chart, "Chromaforge CGATS(*.txt)"));
    EXPECT_EQ(withoutTime(contentOf(path)).toStdString(),
              ("CGATS.17\n\nORIGINATOR\t\"Chromaforge - Corvane, Inc.\"\n"
               "INSTRUMENTATION\t\"Sondor 2 ; Serial number 1234\"\nDESCRIPTOR\t\"Prüfung\"\nFILTER\t\"\"\n"
               "KEYWORD\t\"DEVCALSTD\"\nDEVCALSTD\t\"YKGA\"\nCREATED\t\t\"@@\"\n" +
               table.arg("SAMPLE_ID"))
                  .toStdString());

    chart.setMeasurementDevice(MeasurementDevice_Feedra2);
    ASSERT_TRUE(CGATSWrapper::saveCGATSTestChart(path, chart, "Gamutsmith5 CGATS(*.txt)"));
    EXPECT_EQ(withoutTime(contentOf(path)).toStdString(),
              ("VQZROWLENGTH\t1\nCREATED\t\"@\t#Time:\t@\"\nNumberOfStrips\t2\n"
               "INSTRUMENTATION\t\"Oculon Feedra ; Serial number 1234\"\nILLUMINATION_NAME\t\"D50\"\n"
               "OBSERVER_ANGLE\t\"2\"\nKEYWORD\t\"SampleID\"\nKEYWORD\t\"SAMPLE_NAME\"\n" +
               table.arg("SampleID"))
                  .toStdString());
    // The repeated name A1 must not trouble the loader, nor make it ask anything.
    EXPECT_EQ(CGATSWrapper::loadCGATSFile(path, &loaded), CGATSLoad_Loaded);
    EXPECT_EQ(otherQuestions, 0);

    makeChart(27, 1, 27, 3); // more columns than letters
    ASSERT_TRUE(CGATSWrapper::saveCGATSTestChart(path, chart, "Chromaforge CGATS(*.txt)"));
    // A name is the column's letter and then the row's number. The 27th column comes after Z and
    // is called 2A, so its patch in row 1 is 2A1.
    EXPECT_TRUE(contentOf(path).contains("\t2A1\t")) << qPrintable(contentOf(path).right(200));
}

TEST_F(CGATSWriting, NamesOfPatchesAndInksShiftNoColumn) {
    // Given names and what the file should hold. Outer blanks go, inner runs of them become one
    // underscore, a blank name becomes a dash and a double quote an apostrophe. The others must
    // stay text as they are: 007 must not shrink to 7, 2E1 must not become 20, and END_DATA must
    // not end the table.
    const std::pair<QString, QString> names[] = {{" Deep Red  2 ", "Deep_Red_2"},
                                                 {"Grün,藍", "Grün,藍"},
                                                 {" ", "-"},
                                                 {"#12", "#12"},
                                                 {"3\"", "3'"},
                                                 {"1.50", "1.50"},
                                                 {"007", "007"},
                                                 {"-3b", "-3b"},
                                                 {"2E1", "2E1"},
                                                 {"END_DATA", "END_DATA"}};
    makeChart(std::size(names), 3, 4, 6);
    for (int i = 0; i < int(std::size(names)); ++i)
        original(i).location().sampleName = names[i].first;
    // Six channels are CMYK and two further inks, numbered from 1, whose names and Lab values have
    // to travel in the file too.
    chart.setPlusNColor(1, PlusNColor(1, "Orange", 60, 50, 70));
    chart.setPlusNColor(2, PlusNColor(2, "Grün hell", 55.5, -70, 10));
    // Without the location code, SAMPLE_NAME holds the patch's own name rather than a place such
    // as A1.
    ASSERT_TRUE(save({.selectedCGATSVersion = Custom, .writeSampleID = false, .writeSAMPLE_NAMELocationCode = false}));
    ASSERT_EQ(load(file), CGATSLoad_Loaded);
    const Judge judge(file);
    ASSERT_TRUE(judge);
    for (int i = 0; i < int(std::size(names)); ++i) {
        EXPECT_EQ(patch(i).location().sampleName, names[i].second);
        EXPECT_EQ(judge.text(i, "SAMPLE_NAME"), names[i].second);
        // A name that split into two fields or vanished would move the inks that follow it, and
        // these values would no longer match.
        EXPECT_EQ(target(patch(i), YK_6COLOR), Numbers(6, i * 1.25));
    }
    EXPECT_EQ(loaded.getPlusNColor(1).getName(), "Orange");
    EXPECT_EQ(loaded.getPlusNColor(2).getName(), "Grün hell");
    EXPECT_EQ(loaded.getPlusNColor(2).labValue.coordinates(), (Numbers{55.5, -70, 10}));
}

TEST_F(CGATSWriting, CustomFieldsHoldWhatTheirNamesSay) {
    // A grey of 18 % and paper of 90 %
    for (const auto& [index, reflectance] : {std::pair(0, 0.9), std::pair(1, 0.18)})
        original(index).addMeasuredColor(
            IlluminationMode_M1, new YKCT::SpectralColorValue(Numbers(36, reflectance), CalibrationStandard_YKGA));
    // Three steps over 36 samples from 380 nm in steps of 10 nm: 0.01 up to 490, 0.1 from 500 to
    // 570 and 1.0 from 580 to 730. As density is the negative logarithm, blue should be near 2,
    // green near 1 and red near 0.
    const Numbers red = Numbers(12, 0.01) + Numbers(8, 0.1) + Numbers(16, 1.0);
    original(2).addMeasuredColor(IlluminationMode_M1, new YKCT::SpectralColorValue(red, CalibrationStandard_YKGA));
    CGATSOptionsInfo options{.selectedCGATSVersion = Custom};
    options.writeXYZ = options.writexyY = options.writeLab = options.writeLch = options.writeDensity = true;
    ASSERT_TRUE(save(options));
    const Judge all(file);
    ASSERT_TRUE(all);
    // A flat reflectance scales the white of the light: 0.18 × 0.96422 = 0.17356 for X and 0.18 ×
    // 0.82521 = 0.14854 for Z.
    EXPECT_THAT(all.numbers(1, "XYZ_X", 3), isNear({0.17356, 0.18, 0.14854}, 2e-4));
    EXPECT_THAT(all.numbers(1, "XYY_X", 1) + all.numbers(1, "XYY_Y", 1) + all.numbers(1, "XYY_CAPY", 1),
                isNear({0.3457, 0.3585, 0.18}, 2e-4));
    // L is 116 × cbrt(0.18) - 16, about 49.5. The fourth number is the column after b, the chroma,
    // which is 0 for a grey like a and b.
    EXPECT_THAT(all.numbers(1, "LAB_L", 4), isNear({49.5, 0, 0, 0}, 0.021));
    // -log10(0.18) is 0.7447, written as 0.74. A flat spectrum has the same density through every
    // filter, so four neighbouring columns agree.
    EXPECT_THAT(all.numbers(1, "D_VIS", 4), isNear(Numbers(4, 0.74), 1e-9));
    // The tolerance is wide because the filters overlap the edges between the steps.
    EXPECT_THAT(all.numbers(2, "D_RED", 3), isNear({0, 1, 2}, 0.3));
    EXPECT_EQ(load(file), CGATSLoad_Loaded);

    // The type of density is a shared setting and not one of the options. It has to be in place
    // while save() runs, and it is set to Status T afterwards so that later tests do not inherit
    // this one. The column is named after it.
    ChromaforgeSettings::getInstance()->setSelectedDensityType("Type 2");
    options.writeMinusPaper = true;
    // Although Lab is switched off, its L is still read below, because Lch remains on and needs
    // that column as well.
    options.use0_1Scale = options.writeLab = false;
    options.illuminant = YK_ILLUMINANT_A;
    options.observer = 1;
    ASSERT_TRUE(save(options));
    ChromaforgeSettings::getInstance()->setSelectedDensityType("Status T");
    const Judge other(file);
    // The paper is patch 0 with a reflectance of 0.9, a density of 0.0458. 0.7447 - 0.0458 = 0.699
    // gives 0.70; subtracting the rounded values, 0.74 - 0.05, would give 0.69.
    EXPECT_NEAR(other.numbers(1, "D_TYPE_2", 1)[0], 0.70, 1e-9);
    // Y of a flat reflectance does not depend on light or observer, so what shows here is the
    // change of scale from 0.18 to 18.
    EXPECT_NEAR(other.numbers(1, "XYZ_Y", 1)[0], 18.0, 0.002);
    EXPECT_NEAR(other.numbers(3, "LAB_L", 1)[0], labOf(3, YK_ILLUMINANT_A, 1)[0], 1e-4);
    EXPECT_THAT(contentOf(file).toStdString(), HasSubstr("\"ILLUMINANT,\tA\"\nWEIGHTING_FUNCTION\t\"OBSERVER,\t10 "));
    EXPECT_EQ(load(file), CGATSLoad_Loaded);
}

// The whites are those that ASTM E308 publishes for 10 nm.
TEST_F(CGATSWriting, ColoursAreThoseOfTheLightThatTheFileNames) {
    const struct {
        YKIlluminantType illuminant;
        YKObserverType observer;
        const char *name, *degrees;
        Numbers white;
    } lights[] = {{YK_ILLUMINANT_D50, 0, "D50", "2", {0.96422, 1, 0.82521}},
                  {YK_ILLUMINANT_D50, 1, "D50", "10", {0.96720, 1, 0.81427}},
                  {YK_ILLUMINANT_D65, 0, "D65", "2", {0.95047, 1, 1.08883}},
                  {YK_ILLUMINANT_A, 0, "A", "2", {1.09850, 1, 0.35585}},
                  {YK_ILLUMINANT_F11, 1, "F11", "10", {1.03863, 1, 0.65607}}};
    // Computes Lab from XYZ and a white by the cube root alone, without the straight part that CIE
    // defines for ratios up to about 0.0089, so the colours tested must be lighter than that. XYZ
    // equal to the white gives 100, 0, 0.
    const auto labAgainst = [](const Numbers& white, const Numbers& XYZ) {
        const auto root = [&](int i) { return std::cbrt(XYZ[i] / white[i]); };
        return Numbers{116 * root(1) - 16, 500 * (root(0) - root(1)), 200 * (root(1) - root(2))};
    };
    for (const int channels : {3, 4, 6}) {
        for (const auto& light : lights) {
            SCOPED_TRACE(testing::Message() << light.name << ", " << light.degrees << ", inks: " << channels);
            makeChart(20, 4, 5, channels);
            Numbers yellow(36, 0.8);
            // Lowers the first 13 samples, 380 to 500 nm, to make a strong yellow whose Lab shifts
            // noticeably with the light.
            std::fill_n(yellow.begin(), 13, 0.15);
            const YKCT::SpectralColorValue spectrum(yellow, CalibrationStandard_YKGA);
            // Patch 7 gets a new spectrum, so its stored Lab is renewed as well, for D50 and 2
            // degrees. The comparison after loading takes its truth from there when the file has
            // no spectra.
            auto* const usual = new YKCT::LabColorValue;
            spectrum.convertTo(*usual, YK_ILLUMINANT_D50, 0);
            original(7).addMeasuredColor(IlluminationMode_M1, new YKCT::SpectralColorValue(spectrum));
            original(7).setMeasuredColor(IlluminationMode_M1, usual);
            CGATSOptionsInfo options{
                .selectedCGATSVersion = Custom, .illuminant = light.illuminant, .observer = light.observer};
            options.writeXYZ = options.writexyY = options.writeLab = options.writeLch = true;
            for (const bool withSpectra : {true, false}) {
                options.writeSpectrum = withSpectra;
                ASSERT_TRUE(save(options));
                const Judge judge(file);
                EXPECT_EQ(judge.keyword("ILLUMINATION_NAME"), light.name);
                EXPECT_EQ(judge.keyword("OBSERVER_ANGLE"), light.degrees);
                for (int i = 0; i < 20; ++i) {
                    YKCT::LabColorValue truth(labOf(i, light.illuminant, light.observer));
                    if (i == 7)
                        spectrum.convertTo(truth, light.illuminant, light.observer);
                    const Numbers XYZ = judge.numbers(i, "XYZ_X", 3);
                    ASSERT_THAT(judge.numbers(i, "LAB_L", 3), isNear(truth.coordinates(), 0.006)) << i;
                    ASSERT_NEAR(judge.numbers(i, "LAB_C", 1)[0], std::hypot(truth.a(), truth.b()), 0.006);
                    // Ties XYZ to the published white. Lab and XYZ computed with the same wrong
                    // white would agree with each other, but not with this.
                    ASSERT_THAT(labAgainst(light.white, XYZ), isNear(truth.coordinates(), 0.05)) << i;
                    ASSERT_NEAR(judge.numbers(i, "XYY_X", 1)[0], XYZ[0] / (XYZ[0] + XYZ[1] + XYZ[2]), 2e-5);
                }

                // Only spectra tell the colours under the light that everything else is for.
                const bool isOfUse = withSpectra || (light.illuminant == YK_ILLUMINANT_D50 && light.observer == 0);
                // A file without spectra under another light or observer leads to one question. No
                // refuses the file; Yes loads its inks and leaves out the colours.
                for (const auto reply : {QMessageBox::No, QMessageBox::Yes}) {
                    QStringList asked;
                    // Answers message boxes while it is in scope and records their text, so the
                    // number of questions can be checked too.
                    const MessageBox::ScopedAnswer user([&](QMessageBox& box) {
                        asked += box.text();
                        return reply;
                    });
                    // Removes the patches of the previous round, so that the loop below does not
                    // compare leftovers after a refused load.
                    loaded.clearPatches();
                    ASSERT_EQ(load(file), isOfUse || reply == QMessageBox::Yes ? CGATSLoad_Loaded : CGATSLoad_Refused);
                    ASSERT_EQ(asked.size(), isOfUse ? 0 : 1);
                    EXPECT_THAT(asked.join(' ').toStdString(),
                                HasSubstr(isOfUse ? "" : std::string(light.name) + " and " + light.degrees));
                    for (int i = 0; i < loaded.getTotalNumberOfPatches(); ++i) {
                        const YKColorSpace space = withSpectra ? YK_SPECTRAL : YK_LAB;
                        const Numbers truth = measured(original(i), IlluminationMode_M1, space);
                        const YKColorSpace inks = YKCT::PatchVec(chart.getTestChartPatches()).targetColorSpace();
                        ASSERT_EQ(target(patch(i), inks), target(original(i), inks));
                        // Colours for a light that the program cannot use must be absent after
                        // loading, not converted or taken as D50, hence the empty expectation.
                        ASSERT_THAT(measured(patch(i), IlluminationMode_M1, space),
                                    isNear(isOfUse ? truth : Numbers(), withSpectra ? 5e-5 : 0.006));
                    }
                }
            }
        }
    }
}

TEST_F(CGATSWriting, CommasPercentAndTheShortRangeComeBack) {
    ASSERT_TRUE(save(
        {.selectedCGATSVersion = Custom, .usePeriodSeparator = false, .use0_1Scale = false, .use380_730Range = false}));
    // Patch 1 has 1.25 in its last ink column. The first sample of the short range follows as a
    // percentage, so 11,1200 stands for a reflectance of 0.1112.
    EXPECT_THAT(contentOf(file).toStdString(), HasSubstr("\t    1,25\t   11,1200\t"));
    ASSERT_EQ(load(file), CGATSLoad_Loaded);
    Numbers expected = spectrumOf(1, IlluminationMode_M1);
    // The file runs from 400 to 700 nm, which are samples 2 to 32 of the 36. The loader fills 380
    // and 390 with the value at 400, and 710 to 730 with that at 700.
    expected[0] = expected[1] = expected[2];
    expected[35] = expected[34] = expected[33] = expected[32];
    EXPECT_THAT(measured(patch(1), IlluminationMode_M1), isNear(expected, 1e-9));

    // Spectra that were read with 31 samples fill 36 columns.
    makeChart(1, 1, 1);
    // Takes the same 31 samples, so the writer has to extend them to the result that the loader
    // gave above.
    original(0).addMeasuredColor(IlluminationMode_M1, new YKCT::SpectralColorValue(expected.mid(2, 31), CGATSShortRange,
                                                                                   CalibrationStandard_YKGA));
    ASSERT_TRUE(save({.selectedCGATSVersion = CGATSVersion_Gamutsmith5Spectral}));
    EXPECT_THAT(Judge(file).numbers(0, "nm380", 36), isNear(expected, 1e-9));
}

TEST_F(CGATSWriting, AFailedSaveLeavesTheOldFileAndNoOther) {
    write("old", "Prüfung_M1.txt");
    {
        // Limits the disk just for this block; the saves that follow have to fail for reasons of
        // their own.
        const FullDisk disk(100);
        EXPECT_FALSE(save({}));
    }
    original(7).clearMeasurements();
    // Takes out the messages logged so far, so that the next check cannot be met by those of the
    // full disk.
    logged();
    EXPECT_FALSE(save({}));
    EXPECT_THAT(logged(), HasSubstr("no measured spectrum"));
    chart.clearPatches();
    EXPECT_FALSE(save({.selectedCGATSVersion = CGATSVersion_Gamutsmith5Lab}));
    EXPECT_EQ(contentOf(file), "old");
    CGATSOptionsInfo options;
    // Creating a writer succeeds but must not leave a file behind, which the listing of the folder
    // then confirms together with the absence of remains from the failed saves.
    EXPECT_TRUE(CGATSFile::factory(path, &options));
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{"Prüfung_M1.txt"});

    makeChart(1, 1, 1);
    // The folder does not exist, so nothing can be created there. The factory already reports this
    // by returning no writer.
    const QString nowhere = folder.filePath("missing/chart.txt");
    EXPECT_FALSE(CGATSFile::factory(nowhere, &options));
    for (const char* const filter : {"Chromaforge CGATS", "Gamutsmith5 CGATS"})
        EXPECT_FALSE(CGATSWrapper::saveCGATSTestChart(nowhere, chart, filter));
    EXPECT_THAT(logged(), HasSubstr("Unable to write to file: "));
}

// --- The custom options

TEST_F(CGATSWriting, ChoicesAreKeptButForLightAndObserver) {
    CGATSOptionsInfo read;
    CGATSWrapper::readCGATSOptions(read);
    // With nothing stored yet, reading has to yield the defaults with the custom dialect.
    EXPECT_EQ(read, CGATSOptionsInfo{.selectedCGATSVersion = Custom});
    CGATSOptionsInfo chosen{.selectedMeasurementCondition = IlluminationMode_M2,
                            .observer = 1,
                            .writeSampleID = false,
                            .writeLch = true,
                            .use0_1Scale = false};
    CGATSWrapper::saveCGATSOptions(chosen);
    CGATSWrapper::readCGATSOptions(read);
    // The observer falls back to 0 when read again, while the condition and the other choices come
    // back as saved.
    chosen.observer = 0;
    EXPECT_EQ(read, chosen);
}

template<class Widget = QAbstractButton>
Widget& part(QDialog& dialog, const char* name) {
    return *dialog.findChild<Widget*>(name);
}

TEST_F(CGATSWriting, TheDialogsChoicesReachTheFile) {
    answer = [](QDialog&) { return QDialog::Rejected; };
    // Cancelling counts as success: true comes back although no file was written.
    EXPECT_TRUE(CGATSWrapper::saveCGATSTestChart(path, chart, "Custom CGATS(*.txt)"));
    EXPECT_FALSE(QFile::exists(path));
    answer = [](QDialog& dialog) {
        for (const char* const name : {"_idCheckBox", "_commaRadioButton", "_400To700RadioButton"})
            part(dialog, name).click();
        // The pairs of radio buttons must be independent groups. If they shared one, the click on
        // the range would have released the comma and the scale.
        EXPECT_TRUE(part(dialog, "_commaRadioButton").isChecked() && part(dialog, "_zeroToOneRadioButton").isChecked());
        return QDialog::Accepted;
    };
    EXPECT_TRUE(CGATSWrapper::saveCGATSTestChart(path, chart, "Custom CGATS(*.txt)"));
    // With the ID switched off, the line starts with the name. B1 is patch 1, in the second column
    // of the first row, and its first ink is 1.25 with a comma.
    EXPECT_THAT(contentOf(path).toStdString(), HasSubstr("\nB1\t    1,25\t"));
}

TEST_F(CGATSWriting, TheDialogOffersWhatThePatchesHave) {
    // The chart was measured under M0 and M1, so the M2 asked for gives way to the default
    // condition, while density stays on because there are spectra.
    CGATSOptionsDialog spectral(chart, {.selectedMeasurementCondition = IlluminationMode_M2, .writeDensity = true});
    EXPECT_EQ(spectral.options, (CGATSOptionsInfo{.selectedCGATSVersion = Custom, .writeDensity = true}));
    // isHidden() is used because the dialog is never shown: isVisible() would be false for all of
    // its parts.
    EXPECT_TRUE(part(spectral, "_generateTargetColorsButton").isHidden());
    part<QComboBox>(spectral, "_measurementConditionComboBox").setCurrentText("M1 (D50)");
    EXPECT_EQ(spectral.options.selectedMeasurementCondition, IlluminationMode_M1);

    YKCT::Patch red;
    red.addMeasuredColor(IlluminationMode_M1, new YKCT::LabColorValue(54.29, 80.81, 69.89));
    chart.setCorePatches({red});
    // The sole patch has a Lab value, neither inks nor spectrum. Options that need those are
    // switched off and their boxes disabled, even where the caller asked for them.
    CGATSOptionsDialog lab(chart, {.writeInkColorValues = false, .writeLab = true, .writeDensity = true});
    EXPECT_TRUE(lab.options.writeLab && !lab.options.writeSpectrum && !lab.options.writeDensity);
    for (const char* const name : {"_inkColorsCheckBox", "_xyzCheckBox", "_spectrumCheckBox", "_densityCheckBox"})
        EXPECT_FALSE(part(lab, name).isEnabled()) << name;
    // A file that is no profile must be turned down, and the attempt must not prevent the proper
    // one after it.
    EXPECT_FALSE(lab.generateTargetColors(write("no profile")));
    ASSERT_TRUE(lab.generateTargetColors(ProfilesDirectory::getInstance()->getRGBProfilePath()));
    // The Lab value of the patch is that of the sRGB red for D50, so the profile should lead back
    // to about 255, 0, 0.
    EXPECT_THAT(target(original(0), YK_RGB), isNear({255, 0, 0}, 2));
    // The dialog works on the caller's chart, which now has inks and a colour space; the box for
    // inks and the label follow at once.
    EXPECT_EQ(chart.colorSpace, TestChartColorSpace_RGB);
    EXPECT_TRUE(part(lab, "_inkColorsCheckBox").isEnabled());
    EXPECT_EQ(part<QLabel>(lab, "lblColorSpace").text(), "RGB");
}

} // namespace

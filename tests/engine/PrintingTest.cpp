/*
 * Drives the engine wrapper through the jobs of the printer pages and judges most results by
 * colour distance. Patches go in with ink percentages or Lab values, come back through small
 * helpers as ink lists, spectra or Lab, and are compared by way of a press profile. Pictures are
 * drawn here and readings come from a simulated printer, so no device is needed. The engine is one
 * shared instance: a preview picture given to it serves later updates until it is replaced or
 * released. The profile test saves measurements, builds a profile from them and then optimises
 * that with newer readings.
 */
#include "Fixtures.h"

#include "colour/CmykColorValue.h"
#include "colour/EngineHandles.h"
#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "colour/ProfilesDirectory.h"
#include "colour/SpectralColorValue.h"
#include "engine/CxfWrapper.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/GamutChecker.h"
#include "engine/RefraxQString.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3MeasurementFile.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"

#include <refrax/printer.h>
#include <refrax/text.h>

#include <QColorSpace>
#include <QImage>
#include <QSet>

#include <simulation/ink.h>
#include <tiffio.h>

// What the printer pages get of the colour engine: patches, previews, corrected measurements and better profiles.

using YKCT::CmykColorValue;
using YKCT::ColorValue;
using YKCT::LabColorValue;
using YKCT::Patch;

namespace {

using Inks = QVector<double>;

// Ink amounts are in percent. A patch without a CMYK target gives an empty list, and the null
// pointer isn't followed.
Inks inksOf(const Patch& patch) {
    ColorValue* target = nullptr;
    return patch.targetColor(YK_CMYK, target) ? target->coordinates() : Inks();
}

LabColorValue printed(const QString& profile, const Inks& inks) {
    LabColorValue lab;
    EXPECT_TRUE(lab.importWithProfile(profile, inks));
    return lab;
}

// The start value of 1000 stands if the engine writes no result, and then breaks the upper limits
// used below.
double distance(const LabColorValue& first, const LabColorValue& second) {
    double result = 1000;
    RefraxSDKWrapper::getDeltaEAB(first.coordinates(), second.coordinates(), result);
    return result;
}

// The engine is a singleton and keeps its state from test to test, while googletest builds a new
// fixture object, with its own folder member, for each test.
class Printing : public testing::Test {
protected:
    RefraxSDKWrapper* const engine = RefraxSDKWrapper::getInstance();
    const QString press = ProfilesDirectory::getInstance()->getCMYKProfilePath();
    const ProfileFolder folder;
};

} // namespace

// --- Patches

TEST_F(Printing, SurroundsSpotColours) {
    const Inks green{60, 10, 70, 0};
    Patch spot;
    spot.addTargetColor(CmykColorValue(green));
    TestChartInfo chart;
    chart.setOptimizeProfile(press);
    chart.setSpotColorPatches({spot});
    // The count includes the spot itself: size 5 means the spot at index 0 and four neighbours.
    const std::pair<SpotColorCorrectionSize, int> sizes[] = {
        {SpotColorCorrectionSize_5, 5}, {SpotColorCorrectionSize_17, 17}, {SpotColorCorrectionSize_25, 25}};
    for (const auto& [size, count] : sizes) {
        chart.setAmountOfColorCorrectionPatches(size);
        const QList<Patch>& patches = chart.getSpotPatches();
        ASSERT_EQ(patches.size(), count);
        EXPECT_EQ(chart.getTotalNumberOfPatches(), count);
        EXPECT_LT(distance(printed(press, inksOf(patches[0])), printed(press, green)), 1.5); // the spot itself
        // A neighbour has to differ from the spot by more than 1 but stay within 15. The distance
        // is taken between printed colours, so a change of ink that the press hardly shows would
        // fail.
        for (int i = 1; i < count; ++i) {
            const double away = distance(printed(press, inksOf(patches[i])), printed(press, green));
            EXPECT_TRUE(away > 1 && away < 15) << i << ": " << away;
        }
    }
    EXPECT_EQ(chart.getBaseSpotPatches().size(), 1);
}

TEST_F(Printing, FindsPatchesWhereAProfileIsInDoubt) {
    RefraxQString profile(press);
    // The list starts with one empty patch to show that the engine appends: 1 + 60 gives 61, and
    // the new ones begin at index 1.
    QList<Patch> patches{Patch()};
    ASSERT_TRUE(engine->generateOptimizationPatchesFromProfile(profile, 60, patches));
    ASSERT_EQ(patches.size(), 61);
    // Each mixture becomes a text such as "25 0 50 10 " so that a set can count the different
    // ones. More than 55 of 60 allows at most four repetitions.
    QSet<QString> distinct;
    for (int i = 1; i < patches.size(); ++i) {
        QString text;
        for (const double ink : inksOf(patches[i]))
            text += QString::number(ink) + ' ';
        distinct.insert(text);
    }
    EXPECT_GT(distinct.size(), 55);
}

TEST_F(Printing, TakesColoursFromAPicture) {
    QImage picture(60, 40, QImage::Format_RGB888);
    picture.fill(Qt::red);
    for (int y = 0; y < 10; ++y) {
        for (int x = 0; x < 60; ++x)
            picture.setPixelColor(x, y, Qt::blue);
    }
    // Ties the pixel values to sRGB. The Lab values expected below are those of sRGB red and blue,
    // adapted to D50.
    picture.setColorSpace(QColorSpace::SRgb);
    const QString path = folder / "Bild rot & blau.png";
    ASSERT_TRUE(picture.save(path));
    QList<Patch> patches{Patch()};
    ASSERT_TRUE(engine->extractColorsFromImage(patches, path, 2));
    ASSERT_EQ(patches.size(), 3);
    const LabColorValue expected[] = {{54.3, 80.8, 69.9}, {29.6, 68.3, -112.0}}; // the larger area first
    for (int i = 0; i < 2; ++i) {
        ColorValue* target = nullptr;
        LabColorValue* lab = nullptr;
        ASSERT_TRUE(patches[i + 1].targetColor(YK_LAB, target) && target->toLab(lab));
        EXPECT_LT(distance(*lab, expected[i]), 2) << i;
    }
}

// A printer with an orange ink: its default profile shows the orange that was measured.
TEST_F(Printing, KnowsAPrinterByItsInks) {
    // Lab values of paper, cyan, magenta, yellow, black and orange. The order matters, as the
    // patches carry no ink amounts: orange comes after the four process inks and is asked for
    // below as the fifth channel.
    const double inks[][3] = {{95, 0, -2}, {55, -37, -50}, {48, 74, -3}, {89, -5, 93}, {16, 0, 0}, {65, 58, 88}};
    QList<Patch> patches;
    for (const auto& [L, a, b] : inks) {
        patches.append(Patch());
        patches.last().addTargetColor(LabColorValue(L, a, b));
    }
    QString error;
    ASSERT_TRUE(engine->updateCmykPlusNProfile(patches, error)) << error.toStdString();
    LabColorValue orange;
    ASSERT_TRUE(engine->convertTargetColorToEstimatedLab({0, 0, 0, 0, 100}, orange));
    EXPECT_LT(distance(orange, {65, 58, 88}), 8); // seen from paper white
}

TEST_F(Printing, TellsWhatAPressCannotPrint) {
    GamutChecker gamut;
    ASSERT_TRUE(gamut.setProfile(press));
    LabColorValue grey(60, 0, 0), neon(60, 110, 100);
    EXPECT_FALSE(gamut.isOutOfGamut(grey));
    EXPECT_TRUE(gamut.isOutOfGamut(neon));
    // A profile that can't be opened also ends the use of the former one: neon is out of gamut
    // before this call and no longer after it.
    EXPECT_FALSE(gamut.setProfile(folder / "none.icc"));
    EXPECT_FALSE(gamut.isOutOfGamut(neon));
}

// --- Previews

namespace {

// White, cyan and black, each a third of the picture
QString savedCmykPicture(const QString& path, const QString& profile) {
    constexpr int width = 30, height = 10;
    QFile file(profile);
    EXPECT_TRUE(file.open(QFile::ReadOnly));
    const QByteArray icc = file.readAll();
    TIFF* const tiff = TIFFOpen(path.toUtf8(), "w");
    TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, width);
    TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, height);
    TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, 4);
    TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, 8);
    // Separated means ink amounts: 0 is bare paper and 255 full ink. The zeroed row below is
    // therefore white to begin with.
    TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_SEPARATED);
    TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    TIFFSetField(tiff, TIFFTAG_ROWSPERSTRIP, height);
    TIFFSetField(tiff, TIFFTAG_ICCPROFILE, icc.size(), icc.constData());
    // The four inks of a pixel lie side by side: 30 pixels take 120 bytes, and the cyan of pixel
    // 15 is byte 60.
    QByteArray row(4 * width, '\0');
    for (int x = 10; x < 20; ++x)
        row[4 * x] = '\xff';
    for (int x = 20; x < 30; ++x)
        row[4 * x] = row[4 * x + 1] = row[4 * x + 2] = row[4 * x + 3] = '\xff';
    for (int y = 0; y < height; ++y)
        TIFFWriteScanline(tiff, row.data(), y);
    // Closing writes the directory and what is still buffered, so the file can be read only
    // afterwards.
    TIFFClose(tiff);
    return path;
}

QString savedRgbPicture(const QString& path) {
    QImage picture(30, 10, QImage::Format_RGB888);
    for (int x = 0; x < 30; ++x) {
        for (int y = 0; y < 10; ++y)
            picture.setPixelColor(x, y, x < 10 ? Qt::white : x < 20 ? Qt::cyan : Qt::black);
    }
    picture.setColorSpace(QColorSpace::SRgb);
    EXPECT_TRUE(picture.save(path));
    return path;
}

} // namespace

TEST_F(Printing, ShowsAPictureAsTheSettingsWouldPrintIt) {
    ProfileSettingsInfo settings;
    settings.setColorSpace(TestChartColorSpace_CMYK);
    for (const QString& path : {savedRgbPicture(folder / "rgb.tif"), savedCmykPicture(folder / "cmyk.tif", press)}) {
        SCOPED_TRACE(path.toStdString());
        ASSERT_TRUE(engine->initializeProfileSettingsPreview(path));
        // Channel 0 asks for the whole print, 1 and 4 for the cyan and the black ink alone.
        const auto preview = [&](int channel) {
            QImage picture(path);
            engine->updateProfileSettingsPreview(settings, picture, channel);
            EXPECT_EQ(picture.size(), QSize(30, 10));
            return picture;
        };
        const QImage print = preview(0);
        EXPECT_GT(qGray(print.pixel(5, 5)), 240);
        EXPECT_LT(qGray(print.pixel(25, 5)), 70);
        const QColor cyan = print.pixelColor(15, 5);
        EXPECT_TRUE(cyan.blue() > cyan.red() + 60) << cyan.name().toStdString();

        // The white gives way where an ink stands.
        const QImage cyanInk = preview(1), blackInk = preview(4);
        // An ink's preview is opaque where the ink is absent. At x = 15 cyan falls below 160 while
        // black stays above 200; at x = 25 black falls below 100.
        EXPECT_GT(qAlpha(cyanInk.pixel(5, 5)), 250);
        EXPECT_LT(qAlpha(cyanInk.pixel(15, 5)), 160);
        EXPECT_GT(qAlpha(blackInk.pixel(15, 5)), 200);
        EXPECT_LT(qAlpha(blackInk.pixel(25, 5)), 100);
    }
    // Without black beyond the curve's start the print's shadows are made of colours.
    settings.setBlackCoordinates({{0, 100}, {0, 1}, {5, 0}});
    // The engine still holds the CMYK picture from the last pass of the loop. This image has
    // uninitialised pixels, so the result can't come from them. The alpha at x = 25 was below 100
    // and must now exceed 200.
    QImage picture(30, 10, QImage::Format_RGB32);
    engine->updateProfileSettingsPreview(settings, picture, 4);
    EXPECT_GT(qAlpha(picture.pixel(25, 5)), 200);

    // The longer side is limited to 1000 pixels and the ratio kept: 1600 by 400 shrinks by 0.625
    // to 1000 by 250.
    QImage large(1600, 400, QImage::Format_RGB888);
    large.fill(Qt::white);
    large.setColorSpace(QColorSpace::SRgb);
    ASSERT_TRUE(large.save(folder / "large.png") && engine->initializeProfileSettingsPreview(folder / "large.png"));
    engine->updateProfileSettingsPreview(settings, large, 0);
    EXPECT_EQ(large.size(), QSize(1000, 250));
    engine->releaseProfileSettingsPreview();
}

// --- Measurements

namespace {

// A printer that was measured with and without ultraviolet light
Patch measured(const simulation::Printer& printer, const Inks& inks) {
    // The simulated printer takes fractions, so 50 percent becomes 0.5, while the target keeps
    // percent. The same inks are read twice, with ultraviolet light as M0 and without it as M2.
    Patch patch;
    patch.addTargetColor(CmykColorValue(inks));
    QVector<double> amounts;
    for (const double ink : inks)
        amounts += ink / 100;
    for (const eIlluminationMode condition : {IlluminationMode_M0, IlluminationMode_M2}) {
        const auto spectrum =
            printer.reflectance({amounts.constData(), std::size_t(amounts.size())}, condition == IlluminationMode_M0);
        patch.addMeasuredColor(
            condition,
            new YKCT::SpectralColorValue(QVector<double>(spectrum.begin(), spectrum.end()), CalibrationStandard_YKGA));
    }
    return patch;
}

QVector<double> spectrum(const Patch& patch, eIlluminationMode condition) {
    YKCT::MeasuredColorValue* measurement = nullptr;
    ColorValue* value = nullptr;
    return patch.measuredColor(condition, measurement) && measurement->colorValue(YK_SPECTRAL, value)
               ? value->coordinates()
               : QVector<double>();
}

// Every mixture of five steps of each ink, as far as a press takes it
QList<Patch> chartOf(const simulation::Printer& printer) {
    QList<Patch> patches;
    // The number is read in base five, one digit for each ink: 138 has the digits 3, 2, 0, 1 from
    // the lowest up, which gives 75, 50, 0 and 25 percent.
    for (int number = 0; number < 625; ++number) {
        const Inks inks{25.0 * (number % 5), 25.0 * (number / 5 % 5), 25.0 * (number / 25 % 5), 25.0 * (number / 125)};
        // Mixtures with black stay only if their number is a multiple of three. 138 passes, with
        // 150 percent ink in all. The choice doesn't depend on the printer, so the charts of two
        // printers match index by index.
        if (inks[0] + inks[1] + inks[2] + inks[3] <= 300 && (inks[3] == 0 || number % 3 == 0))
            patches.append(measured(printer, inks));
    }
    return patches;
}

} // namespace

TEST_F(Printing, TakesBrightenersOutOfMeasurements) {
    const simulation::Printer printer;
    QList<Patch> patches{measured(printer, {0, 0, 0, 0}), measured(printer, {50, 0, 0, 0})};
    QList<Patch> greys{measured(printer, {0, 0, 0, 50})};
    const QVector<double> m2 = spectrum(patches[0], IlluminationMode_M2);
    QList<Patch> corrected;
    constexpr int none[] = {-1, -1, -1, -1}; // no grey was chosen: the instrument's light counts
    ASSERT_TRUE(engine->getOBCCorrectedMeasurements(patches, greys, none, 4, corrected));
    ASSERT_EQ(corrected.size(), 2);
    const QVector<double> result = spectrum(corrected[0], IlluminationMode_M2);
    const QVector<double> m0 = spectrum(patches[0], IlluminationMode_M0);
    ASSERT_EQ(result.size(), 36);
    // Makes sure that the brightener shows in this band at all. Otherwise the next check, that the
    // corrected M2 takes over the M0 value, would prove nothing.
    EXPECT_GT(m0[6], m2[6] + 0.02);
    EXPECT_NEAR(result[6], m0[6], 1e-6);
    EXPECT_EQ(inksOf(corrected[1]), inksOf(patches[1]));
    EXPECT_EQ(spectrum(patches[0], IlluminationMode_M2), m2); // the chart keeps what was measured
}

// The press has changed since its profile was made. Measurements of a small chart put it right.
TEST_F(Printing, MakesAProfileTrueAgain) {
    const simulation::Printer before, now{.dotGain = 0.24};
    TestChartInfo chart;
    chart.colorSpace = TestChartColorSpace_CMYK;
    chart.measurementCalibration = CalibrationStandard_YKGA;
    chart.setCorePatches(chartOf(before));
    // M2 has to be the condition throughout: the builder, the optimiser and the final comparison
    // use it too.
    chart.selectedMeasurementCondition = IlluminationMode_M2;
    ProfileSettingsInfo settings;
    settings.setColorSpace(TestChartColorSpace_CMYK);
    settings.setAToBTableSize(AtoBTableSize_Small);
    settings.setBToATableSize(BtoATableSize_Small);

    // A profile with its measurements inside, as the printer pages make it
    const QString source = folder / "press.icc", better = folder / "better.icc";
    eCxfReleasedVersion release = CxfRelease_1_1;
    const auto document = Cxf3MeasurementFile::factory(folder / "press.mxf", true, release);
    // The cast is unchecked and relies on the release asked for above. Saving has to come before
    // the stream is opened on the same file.
    ASSERT_TRUE(static_cast<Cxf3MeasurementFile1_1&>(*document).save(chart, {}));
    const CxfStream stream(CxfWrapper::openReadCxfStream(folder / "press.mxf"));
    const EngineHandle<_YKProfileParams> params(engine->createPrinterProfileParams(settings));
    const EngineMap metadata(YKNameValueMapCreate());
    RFStatus status = YK_OK;
    engine->attachChromaforgeMetadata(metadata.get(), status);
    // The arrays run in parallel, with the inks and the reading of a patch at the same index. The
    // builder gets one count, targets.size(), for both.
    QVector<_YKColor*> targets, colors;
    YKCT::PatchVec all(chart.getTestChartPatches());
    ASSERT_TRUE(all.ykTargets(YK_CMYK, targets) && all.ykMeasurements(IlluminationMode_M2, YK_SPECTRAL, colors));
    const EngineObject<_YKDeviceProfile> built(
        YKCxf3CreateProfileAdv(stream.handle(), targets.constData(), colors.constData(), engineText(source).get(),
                               targets.size(), params.get(), metadata.get(), nullptr, &status));
    ASSERT_EQ(status, YK_OK);
    EXPECT_TRUE(engine->isProfileValid(source, TestChartColorSpace_CMYK, WorkflowType_PrinterProfileOptimization));

    // Patches 0, 3, 6 and so on go into the optimisation. The error further down is taken at 1, 4,
    // 7, so the new profile is judged by mixtures that it wasn't given.
    QList<Patch> fresh;
    const QList<Patch> chartNow = chartOf(now);
    for (int i = 0; i < chartNow.size(); i += 3)
        fresh.append(chartNow[i]);
    QString error;
    ASSERT_TRUE(engine->optimizePrinterProfile(better, source, settings, chart, fresh, error, IlluminationMode_M2,
                                               WorkflowType_PrinterProfileOptimization, status))
        << error.toStdString();
    EXPECT_EQ(status, YK_OK);
    EXPECT_TRUE(engine->isProfileCreatedByChromaforge(better));
    // -1 means that no optimisation is running any more.
    EXPECT_EQ(engine->getPrinterOptimizationProgress(), -1);

    // Both profiles against what the press prints now
    const auto meanError = [&](const QString& profile) {
        double sum = 0;
        for (int i = 1; i < chartNow.size(); i += 3) {
            // What the press prints now is its simulated M2 spectrum as Lab under D50, held
            // against the profile's forecast for the same inks.
            YKCT::SpectralColorValue truth(spectrum(chartNow[i], IlluminationMode_M2), CalibrationStandard_YKGA);
            LabColorValue lab;
            EXPECT_TRUE(truth.convertTo(lab, YK_ILLUMINANT_D50, 0));
            sum += distance(lab, printed(profile, inksOf(chartNow[i])));
        }
        return sum / (chartNow.size() / 3);
    };
    const double former = meanError(source), present = meanError(better);
    EXPECT_LT(present, former / 2) << former;
}

/*
 * Checks that colours, settings and lighting survive the way into a CxF document and back, and
 * that documents that don't fit are refused. The documents come from the wrapper's own serialize
 * functions or from the Document helper, which adds groups one by one through the engine. The
 * fixture accepts dialogs and message boxes, counts them in asked and warned, and collects the
 * log, which takeLines empties. Refusals show in the return value and, depending on the case, in a
 * logged message or in results that stay as they were.
 */
#include "engine/Fixtures.h"
#include "files/Charts.h"

#include "colour/CmykColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "colour/YxyColorValue.h"
#include "engine/CxfFile.h"
#include "engine/CxfWrapper.h"
#include "engine/CxfWrapperSupport.h"
#include "foundation/MessageBox.h"
#include "records/LightingInfo.h"
#include "records/OBCInfo.h"
#include "records/PrinterQAInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/Exception.h"
#include "widgets/ImportDeclareAndConvertDialog.h"

#include <refrax/colour.h>
#include <refrax/science.h>
#include <refrax/text.h>

using testing::Contains;
using testing::EndsWith;
using YKCT::MeasuredColorValue;
using YKCT::Patch;

namespace {

// A document put together group by group.
class Document : public CxfStream {
public:
    // Without a condition the target colours go in, with one the readings taken under it. If the
    // conversion fails, the assertion leaves before the group is added, and the document stays
    // without it.
    void add(const char* group, QList<Patch> patches, eIlluminationMode condition = IlluminationMode_Unset) {
        QVector<_YKColor*> colors;
        YKCT::PatchVec list(patches);
        ASSERT_TRUE(condition == IlluminationMode_Unset ? list.ykTargets(colors)
                                                        : list.ykMeasurements(condition, YKCT::AnyValue(), colors));
        YKCxf3AddColors(handle(), engineText(group).get(), colors.constData(), colors.size(), nullptr, nullptr);
    }
    void save(const QString& path) {
        RFStatus status = YK_OK;
        QFile file(path);
        // The file is closed on return, so the caller can read the path at once.
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(text(status).toUtf8());
    }
};

class CxfDocuments : public testing::Test {
protected:
    CxfDocuments() {
        CxfWrapper::runDialog = [this](QDialog&) {
            ++asked;
            return QDialog::Accepted;
        };
    }

    const CurrentWorkflow workflow{WorkflowType_PrinterProfilePro};
    const QTemporaryDir folder;
    const QString path = folder.filePath("Farben.cxf");
    LogFile log;
    int asked = 0;
    int warned = 0;
    // Message boxes have their own count, since they don't pass through runDialog.
    const MessageBox::ScopedAnswer warnings{[this](QMessageBox&) {
        ++warned;
        return QMessageBox::Ok;
    }};
};

Patch targetOf(YKCT::ColorValue* value) {
    Patch patch;
    patch.addTargetColor(value);
    return patch;
}

} // namespace

// --- Measurements

TEST_F(CxfDocuments, KeepALightWithItsBrightness) {
    const Numbers spectrum = spectrumOf(3, IlluminationMode_Ambient);
    // A spectrum is preferred to Yxy, whose Y of 120.5 is kept as the luminance, and the lux are
    // written beside it. Yxy alone with lux at -1 writes no illuminance. The light given as XYZ
    // comes back as Yxy, and neither brightness is written, not even the 500 lux.
    struct {
        std::vector<YKCT::ColorValue*> values;
        double lux;
        YKColorSpace kept;
        double luminance, illuminance; // -1: not written
    } cases[] = {
        {{new YKCT::YxyColorValue(Numbers{120.5, 0.31, 0.33}),
          new YKCT::SpectralColorValue(spectrum, CalibrationStandard_YKGA)},
         378.25,
         YK_SPECTRAL,
         120.5,
         378.25},
        {{new YKCT::YxyColorValue(Numbers{80, 0.34, 0.35})}, -1, YK_YXY, 80, -1},
        {{new YKCT::XYZColorValue(96, 100, 82)}, 500, YK_YXY, -1, -1},
    };
    for (const auto& test : cases) {
        MeasuredColorValue light(IlluminationMode_Ambient, nullptr), loaded(IlluminationMode_Ambient, nullptr);
        for (YKCT::ColorValue* value : test.values)
            light.addColorValue(value);
        light.setLux(test.lux);
        QString text = "old";
        ASSERT_TRUE(CxfWrapper::serializeAmbientMeasurementToCxf(light, text));
        // Unless the document names them, both stay at -1, which is no possible brightness.
        double luminance = -1, lux = -1;
        ASSERT_TRUE(CxfWrapper::deSerializeAmbientMeasurementFromCxf(text, loaded, luminance));
        YKCT::ColorValue *before = nullptr, *after = nullptr;
        ASSERT_TRUE(loaded.colorValue(test.kept, after));
        // The XYZ light may have no Yxy to compare with; for it the check above, that one was
        // loaded, has to do.
        if (light.colorValue(test.kept, before)) {
            EXPECT_TRUE(sameNumbers(after->coordinates(), before->coordinates()));
        }
        loaded.lux(lux);
        EXPECT_EQ(luminance, test.luminance);
        EXPECT_EQ(lux, test.illuminance);
    }

    QString text = "old";
    MeasuredColorValue none(IlluminationMode_Ambient, nullptr);
    double luminance = 0;
    // A light without colours is refused, and the text that stood there is cleared, so nothing old
    // can be taken for the result.
    EXPECT_FALSE(CxfWrapper::serializeAmbientMeasurementToCxf(none, text));
    EXPECT_TRUE(text.isEmpty());
    EXPECT_FALSE(CxfWrapper::deSerializeAmbientMeasurementFromCxf("<cxf", none, luminance));
}

TEST_F(CxfDocuments, RefuseReadingsThatDoNotFit) {
    const QList<Patch> patches = rgbPatches(3, {IlluminationMode_M0});
    const auto read = [](const Document& document, QList<Patch>& into) {
        AttributeMap attributes;
        eDeviceCalibrationStandard declared = CalibrationStandard_Unset;
        return CxfWrapper::deSerializeMeasurementsFromCxf(document.handle(), into, attributes, declared, false,
                                                          CalibrationStandard_Unset, WorkflowType_DisplayQA);
    };
    QList<Patch> loaded;
    Document document;
    // Three refusals in a row: nothing in the document, targets without readings, then readings in
    // two groups of different size.
    EXPECT_FALSE(read(document, loaded));
    document.add("Target", patches);
    EXPECT_FALSE(read(document, loaded));
    document.add("UVMeasurement", patches, IlluminationMode_M0);
    // mid(1) leaves out one of the three patches, hence 3 against 2 in the message.
    document.add("VISMeasurement", patches.mid(1), IlluminationMode_M0);
    log.takeLines();
    EXPECT_FALSE(read(document, loaded));
    EXPECT_THAT(log.takeLines(),
                Contains(QString("ERROR  UV-include measurement count 3 differs from UV-exclude measurement count 2")));
}

// Nothing is ever called by a standard that it wasn't measured in.
TEST_F(CxfDocuments, NameTheStandardOfTheirMeasurements) {
    // Both results have to be the standard in the document, even where a dialog was accepted. NIST
    // in a printer check with YKGA as import brings one question and no warning; YKDI in a profile
    // workflow brings one of each and still stays YKDI.
    struct {
        eDeviceCalibrationStandard measured;
        eWorkflowType workflow;
        eDeviceCalibrationStandard import;
        int questions, warnings;
    } constexpr cases[] = {
        {CalibrationStandard_OWDI, WorkflowType_DisplayQA, CalibrationStandard_Unset, 0, 0},
        {CalibrationStandard_NIST, WorkflowType_PrinterQA, CalibrationStandard_YKGA, 1, 0},
        {CalibrationStandard_YKGA, WorkflowType_PrinterProfilePro, CalibrationStandard_Unset, 0, 0},
        {CalibrationStandard_YKDI, WorkflowType_PrinterProfilePro, CalibrationStandard_Unset, 1, 1},
    };
    // Inside the loop, measured is the standard and hides the function of that name, and workflow
    // hides the fixture's member.
    for (const auto& [measured, workflow, import, questions, warnings] : cases) {
        asked = warned = 0;
        Document document;
        document.add("Target", rgbPatches(4));
        document.add("Measurement", rgbPatches(4, {IlluminationMode_M2}), IlluminationMode_M2);
        // The spectra were made as YKGA, the default of rgbPatches. The standard named on the
        // group afterwards is what decides, as standardOf shows below.
        ASSERT_TRUE(CxfWrapper::setCalibrationStandard(document.handle(), "Measurement", measured));
        QList<Patch> loaded;
        AttributeMap attributes;
        eDeviceCalibrationStandard declared = CalibrationStandard_Unset;
        ASSERT_TRUE(CxfWrapper::deSerializeMeasurementsFromCxf(document.handle(), loaded, attributes, declared, false,
                                                               import, workflow));
        EXPECT_EQ(declared, measured);
        EXPECT_EQ(standardOf(loaded.first(), IlluminationMode_M2), measured);
        EXPECT_EQ(asked, questions);
        EXPECT_EQ(warned, warnings) << "about a conversion that nobody has figures for";
    }
}

TEST_F(CxfDocuments, AskForAStandardThatNobodyNamed) {
    Document document;
    QList<Patch> patches{Patch()};
    // A Lab value carries no standard, so the document cannot answer the question by itself.
    patches.first().addMeasuredColor(IlluminationMode_M2, new YKCT::LabColorValue(50, 0, 0));
    document.add("Measurement", patches, IlluminationMode_M2);
    // Replaces the fixture's handler: it declares OWDI each time but accepts only the first
    // dialog. The cast to a reference throws if another kind of dialog turns up.
    CxfWrapper::runDialog = [&](QDialog& dialog) {
        ++asked;
        dynamic_cast<ImportDeclareAndConvertDialog&>(dialog).setDeclareAsCalibration(CalibrationStandard_OWDI);
        return asked == 1 ? QDialog::Accepted : QDialog::Rejected;
    };
    auto import = CalibrationStandard_Unset, declared = CalibrationStandard_Unset;
    const auto ask = [&](bool isAnchor) {
        return CxfWrapper::getCalibrationStandard(document.handle(), "Measurement", import, declared, isAnchor,
                                                  WorkflowType_PrinterProfilePro);
    };
    EXPECT_TRUE(ask(false));
    EXPECT_EQ(import, CalibrationStandard_OWDI);
    EXPECT_EQ(declared, CalibrationStandard_Unknown);
    // Turning the dialog down ends in an exception, not in false. The question comes again
    // although import already holds OWDI.
    EXPECT_THROW(ask(false), Exception);

    // What others have to match keeps the standard it names.
    CxfWrapper::setCalibrationStandard(document.handle(), "Measurement", CalibrationStandard_NIST);
    // Here import changes from OWDI to the NIST in the document, with no third dialog.
    EXPECT_TRUE(ask(true));
    EXPECT_EQ(import, CalibrationStandard_NIST);
    EXPECT_EQ(asked, 2);
}

// --- Documents of other programs

TEST_F(CxfDocuments, GiveColorsToWhoeverWantsThem) {
    Document document;
    document.add("Ink", {targetOf(new YKCT::CmykColorValue(Numbers{0, 100, 50, 0}))});
    // Lab, spectrum, Lab: a group need not keep to one colour space, and checks below depend on
    // the mixture.
    document.add("Library", {targetOf(new YKCT::LabColorValue(60, 30, -20)),
                             targetOf(new YKCT::SpectralColorValue(Numbers(36, 0.5), CalibrationStandard_YKGA)),
                             targetOf(new YKCT::LabColorValue(30, 0, 0))});
    document.add("Spectra", {targetOf(new YKCT::SpectralColorValue(Numbers(36, 0.18), CalibrationStandard_YKGA))});
    document.save(path);

    QList<Patch> patches;
    const QString profile = ProfilesDirectory::getInstance()->getRGBProfilePath();
    ASSERT_TRUE(CxfWrapper::colorsToDeviceFromCxf(profile, path, patches));
    // Three from Library and one from Spectra; the CMYK ink is left out.
    ASSERT_EQ(patches.size(), 4);
    EXPECT_EQ(target(patches[0], YK_LAB), (Numbers{60, 30, -20}));
    EXPECT_EQ(target(patches[0], YK_RGB).size(), 3);
    EXPECT_EQ(target(patches[1], YK_SPECTRAL).size(), 36);
    EXPECT_EQ(target(patches[2], YK_LAB), (Numbers{30, 0, 0}));
    EXPECT_EQ(target(patches[3], YK_SPECTRAL).size(), 36);
    // 116 times the cube root of 0.18, minus 16, is 49.5.
    EXPECT_NEAR(target(patches[3], YK_LAB)[0], 49.5, 0.1); // 18 % grey
    const Numbers grey = target(patches[3], YK_RGB);
    EXPECT_NEAR(grey[0], grey[1], 1.5);
    // With the sRGB curve 0.18 becomes 0.461, and times 255 that is about 118.
    EXPECT_NEAR(grey[1], 118, 2);

    CxfFile file;
    ASSERT_TRUE(file.open(path) && file.read());
    QStringList groups;
    EXPECT_TRUE(file.findColors({YK_LAB, YK_SPECTRAL}, groups));
    EXPECT_EQ(groups, (QStringList{"Library", "Spectra"}));
    const QList<Patch> before = rgbPatches(2);
    patches = before;
    // Library has a spectrum among its Lab colours, so a request for Lab fails as a whole rather
    // than returning two of three.
    EXPECT_FALSE(file.getTargetColors("Library", YK_LAB, patches));
    EXPECT_FALSE(file.getMeasuredColors("Ink", patches));
    log.takeLines();
    // The values are spectra, but the group was added as colours and not as readings, so it cannot
    // be taken for measurements.
    EXPECT_FALSE(file.getMeasuredColors("Spectra", patches));
    EXPECT_THAT(log.takeLines(), Contains(QString("ERROR  Cannot import measurements from ObjectType (Spectra).")));
    // None of the three refusals may touch the list that was passed in. The next call succeeds,
    // and then the ink comes first.
    EXPECT_TRUE(samePatches(patches, before));
    EXPECT_TRUE(file.getTargetColors("Ink", YK_CMYK, patches));
    EXPECT_EQ(target(patches.first(), YK_CMYK), (Numbers{0, 100, 50, 0}));
    EXPECT_TRUE(file.close());
    // Closing works once; the second call has no open document and says so. An object that never
    // opened a file refuses to read.
    EXPECT_FALSE(file.close());
    EXPECT_FALSE(CxfFile().read());
}

TEST_F(CxfDocuments, SayUnderWhichLightTheyWereMeasured) {
    // Illumination 1 means M1 whatever the filter: 1 with 5 and 1 with 2 both give it. Otherwise
    // the filter decides, 1 for M0 and 2 for M2, also when the document names no illumination.
    struct {
        int illumination, filter; // -1: the document is silent
        eIlluminationMode condition;
    } constexpr cases[] = {
        {0, 1, IlluminationMode_M0}, {1, 5, IlluminationMode_M1},  {2, 2, IlluminationMode_M2},
        {2, 1, IlluminationMode_M0}, {-1, 2, IlluminationMode_M2}, {1, 2, IlluminationMode_M1},
    };
    for (const auto& [illumination, filter, condition] : cases) {
        Document document;
        // The readings start as M0 in all cases, so another condition can come only from what the
        // document says about them.
        QList<Patch> patches = rgbPatches(2, {IlluminationMode_M0});
        QVector<_YKColor*> colors;
        YKCT::PatchVec(patches).ykMeasurements(IlluminationMode_M0, YK_SPECTRAL, colors);
        const EngineText id = engineText(QStringLiteral("how"));
        // The identifier ties the group to the condition; illumination and filter are set on the
        // condition later, through the same identifier.
        YKCxf3AddMeasurementCondition(document.handle(), id.get());
        YKCxf3AddMeasuredColors(document.handle(), engineText(QStringLiteral("Reading")).get(), id.get(),
                                colors.constData(), colors.size(), nullptr);
        if (illumination >= 0)
            YKCxf3SetMeasurementIllumination(document.handle(), id.get(), illumination);
        YKCxf3SetMeasurementFilterType(document.handle(), id.get(), filter);
        document.save(path);

        CxfFile file;
        ASSERT_TRUE(file.open(path) && file.read());
        QList<Patch> read;
        ASSERT_TRUE(file.getMeasuredColors("Reading", read));
        EXPECT_FALSE(measured(read.first(), condition).isEmpty()) << illumination << " " << filter;
    }
    // Matching ignores case and accepts more text after the name, as "owdi 2" shows. An empty or
    // unknown name gives 0.
    for (const auto& [name, standard] : std::initializer_list<std::pair<const char*, int>>{
             {"YKGA", 1}, {"owdi 2", 2}, {"YKDI", 3}, {"NIST", 4}, {"external reference", 5}, {"", 0}, {"unknown", 0}})
        EXPECT_EQ(CxfFile::findCalibrationStandard(name), standard) << name;
}

// --- Charts and printer workflows

TEST_F(CxfDocuments, CarryMeasurementsOnlyWhereTheyBelong) {
    TestChartInfo chart;
    chart.colorSpace = TestChartColorSpace_RGB;
    // Without patches there is nothing to write: the result is an empty text and an error in the
    // log.
    EXPECT_TRUE(CxfWrapper::serializeTestChartInfoToCxf(chart, CxFileType_TestChart).isEmpty());
    EXPECT_THAT(log.takeLines(), Contains(QString("ERROR  no target patches available")));

    chart.setTitleString("Grün 色票");
    chart.measurementCalibration = CalibrationStandard_YKGA;
    // Three kinds by three sets of readings give nine documents. Readings go into a measurement
    // document alone: two conditions as UVMeasurement, one as Measurement, and with none both
    // groups are absent.
    for (const auto type : {CxFileType_PatchSet, CxFileType_TestChart, CxFileType_Measurement}) {
        for (const auto& conditions : {std::vector{IlluminationMode_M0, IlluminationMode_M2},
                                       std::vector{IlluminationMode_M2}, std::vector<eIlluminationMode>{}}) {
            QList<Patch> patches = rgbPatches(6);
            for (Patch& patch : patches) {
                for (const auto condition : conditions)
                    patch.addMeasuredColor(condition, new YKCT::LabColorValue(patch.index(), condition, 1));
            }
            chart.setTestChartPatches(patches, YKCT::PatchCollection::PATCHES_ALL);
            const QString text = CxfWrapper::serializeTestChartInfoToCxf(chart, type);
            const bool isMeasured = type == CxFileType_Measurement && !conditions.empty();
            // The quotes belong to the search: without them Measurement would also be found in
            // UVMeasurement.
            EXPECT_EQ(text.contains("\"UVMeasurement\""), isMeasured && conditions.size() == 2);
            EXPECT_EQ(text.contains("\"Measurement\""), isMeasured && conditions.size() == 1);

            TestChartInfo loaded;
            ASSERT_TRUE(CxfWrapper::deSerializeTestChartInfoFromCxf(text, loaded, ActiveWorkflow::type,
                                                                    WorkflowStep_TestChart));
            // The expected patches have no readings, so the chart must come back without them even
            // from a measurement document. What remains of them is the standard, checked below.
            EXPECT_TRUE(samePatches(loaded.getTestChartPatches(), rgbPatches(6)));
            EXPECT_EQ(loaded.getTitleString(), chart.getTitleString());
            EXPECT_EQ(loaded.measurementCalibration, isMeasured ? CalibrationStandard_YKGA : CalibrationStandard_Unset);
        }
    }
    // A later patch without the reading that the first one has
    chart.getTestChartPatches().first().addMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(1, 2, 3));
    EXPECT_TRUE(CxfWrapper::serializeTestChartInfoToCxf(chart, CxFileType_Measurement).isEmpty());
}

TEST_F(CxfDocuments, BringAPrinterWorkflowBack) {
    const QList<Patch> patches = rgbPatches(20, {IlluminationMode_M0, IlluminationMode_M2});
    const QList<Patch> grays = rgbPatches(5, {IlluminationMode_M0, IlluminationMode_M2});
    TestChartInfo chart;
    chart.colorSpace = TestChartColorSpace_RGB;
    chart.setTitleString("Straße");
    chart.measurementCalibration = CalibrationStandard_YKGA;
    chart.setTestChartPatches(patches, YKCT::PatchCollection::PATCHES_ALL);
    OBCInfo obc;
    obc.setGrayPatches(grays);
    obc.setGlossLevel(GlossLevel_Matte);
    obc.setN8Index(3);
    ProfileSettingsInfo settings;
    settings.setColorSpace(TestChartColorSpace_RGB);
    settings.setSaturation(40);
    settings.setIccVersion(2);
    LightingInfo lighting;
    lighting.reset(YK_ILLUMINANT_D65);
    const QString text =
        CxfWrapper::serializePrinterWorkflowToCxf(chart, obc, settings, lighting, {{"ProfileFilename", "Büro"}});
    ASSERT_FALSE(text.isEmpty());

    TestChartInfo loadedChart;
    OBCInfo loadedObc;
    ProfileSettingsInfo loadedSettings;
    LightingInfo loadedLighting;
    AttributeMap attributes;
    // Loads into the same objects each time, which lets the refusal below be checked for side
    // effects.
    const auto load = [&](const QString& document) {
        return CxfWrapper::deserializePrinterWorkflowFromCxf(document, loadedChart, loadedObc, loadedSettings,
                                                             loadedLighting, ActiveWorkflow::type, attributes);
    };
    ASSERT_TRUE(load(text));
    EXPECT_TRUE(samePatches(loadedChart.getTestChartPatches(), patches));
    EXPECT_EQ(loadedChart.getTitleString(), "Straße");
    EXPECT_EQ(loadedChart.measurementCalibration, CalibrationStandard_YKGA);
    EXPECT_TRUE(samePatches(loadedObc.getGrayPatches(), grays));
    EXPECT_EQ(loadedObc.getGlossLevel(), GlossLevel_Matte);
    EXPECT_EQ(loadedObc.getN8Index(), 3);
    EXPECT_EQ(loadedSettings.getSaturation(), 40);
    EXPECT_EQ(loadedSettings.getIccVersion(), 2);
    EXPECT_EQ(loadedLighting.viewingIlluminant.getStandardIlluminant(), YK_ILLUMINANT_D65);
    EXPECT_EQ(attributes.value("ProfileFilename"), "Büro");

    // The reader of print quality gets its turn only when this one refuses.
    PrinterQAInfo quality;
    quality.measuredPatches = rgbPatches(3, {IlluminationMode_M2});
    // Each reader refuses the other's document. After that, loadedChart still has to hold the
    // twenty patches from before.
    EXPECT_FALSE(load(CxfWrapper::serializePrinterQAWorkflowToCxf(quality, {})));
    EXPECT_FALSE(CxfWrapper::deSerializePrinterQAWorkflowFromCxf(text, quality, attributes));
    EXPECT_TRUE(samePatches(loadedChart.getTestChartPatches(), patches));
}

TEST_F(CxfDocuments, KeepChartsOfPapersWithBrighteners) {
    const QList<Patch> patches = rgbPatches(30, {IlluminationMode_M0, IlluminationMode_M2});
    const QList<Patch> grays = rgbPatches(12, {IlluminationMode_M0, IlluminationMode_M2});
    TestChartInfo chart;
    chart.colorSpace = TestChartColorSpace_RGB;
    // The spectra themselves say YKGA. The chart's standard wins in the document: after loading,
    // the spectra name OWDI.
    chart.measurementCalibration = CalibrationStandard_OWDI;
    chart.setTestChartPatches(patches, YKCT::PatchCollection::PATCHES_ALL);
    const QString text = CxfWrapper::serializeOBCDataToCxf(chart, chart.plusNColorInfo(), grays, {{"N8Index", "4"}});

    QList<Patch> loaded, loadedGrays;
    AttributeMap attributes;
    auto declared = CalibrationStandard_Unset;
    ASSERT_TRUE(CxfWrapper::deSerializeOBCDataFromCxf(text, loaded, loadedGrays, attributes, declared, false,
                                                      WorkflowType_PrinterProfileOBC));
    // One question and one warning for chart and grays together.
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(warned, 1);
    EXPECT_TRUE(samePatches(loaded, patches));
    EXPECT_TRUE(samePatches(loadedGrays, grays));
    EXPECT_EQ(attributes.value("N8Index"), "4");
    EXPECT_EQ(declared, CalibrationStandard_OWDI);
    // samePatches does not look at the standard, so it needs a check of its own.
    EXPECT_EQ(standardOf(loaded.first(), IlluminationMode_M0), CalibrationStandard_OWDI);

    log.takeLines();
    EXPECT_TRUE(CxfWrapper::serializeOBCDataToCxf(chart, chart.plusNColorInfo(), {}, {}).isEmpty());
    EXPECT_THAT(log.takeLines(), Contains(QString("ERROR  No OBC gray colors.")));
    // Now M0 is there without M2, and both are needed: the text is empty again rather than half a
    // document.
    chart.setTestChartPatches(rgbPatches(3, {IlluminationMode_M0}), YKCT::PatchCollection::PATCHES_ALL);
    EXPECT_TRUE(CxfWrapper::serializeOBCDataToCxf(chart, chart.plusNColorInfo(), grays, {}).isEmpty());
    EXPECT_THAT(log.takeLines(), Contains(QString("ERROR  Error converting M2 Patch Info to YKColor Array")));
}

TEST_F(CxfDocuments, KeepPrintQualityAsFarAsItIsThere) {
    PrinterQAInfo saved;
    saved.controlWedgeType = ControlWedgeType_UgraFograV3ED;
    saved.measuredPatches = rgbPatches(8, {IlluminationMode_M2});
    const QList<Patch> former = rgbPatches(2, {IlluminationMode_M2});
    const auto reload = [&] {
        PrinterQAInfo loaded;
        // Two patches stand in both lists before loading, so a list that the document doesn't fill
        // can be told from one it does.
        loaded.referencePatches = loaded.measuredPatches = former;
        AttributeMap attributes;
        EXPECT_TRUE(CxfWrapper::deSerializePrinterQAWorkflowFromCxf(
            CxfWrapper::serializePrinterQAWorkflowToCxf(saved, saved.getAttributeMap()), loaded, attributes));
        EXPECT_EQ(loaded.controlWedgeType, saved.controlWedgeType);
        return loaded;
    };
    EXPECT_TRUE(samePatches(reload().measuredPatches, saved.measuredPatches));
    // There is no reference in saved yet, so the earlier two remain.
    EXPECT_TRUE(samePatches(reload().referencePatches, former));
    saved.referencePatches = rgbPatches(5, {IlluminationMode_M2});
    EXPECT_TRUE(samePatches(reload().referencePatches, saved.referencePatches));
    // One reference patch without its reading is enough to lose all five; the two from before
    // remain.
    saved.referencePatches.last().clearMeasurements();
    EXPECT_TRUE(samePatches(reload().referencePatches, former));
}

// --- Parameters

TEST_F(CxfDocuments, KeepSettingsAndLightsApart) {
    ProfileSettingsInfo settings, loadedSettings;
    settings.setColorSpace(TestChartColorSpace_CMYK);
    settings.setInkLimit(280);
    ASSERT_TRUE(CxfWrapper::deSerializePrinterProfileParams(CxfWrapper::serializePrinterProfileParams(settings),
                                                            loadedSettings, true));
    EXPECT_EQ(loadedSettings.getColorSpace(), TestChartColorSpace_CMYK);
    EXPECT_NEAR(loadedSettings.getInkLimit(), 280, 1e-9);

    LightingInfo lighting, loadedLighting;
    lighting.reset(YK_ILLUMINANT_F11);
    const QString text = CxfWrapper::serializePrinterProfileParams(lighting);
    // The type of the argument picks what is read: settings above, lighting here.
    ASSERT_TRUE(CxfWrapper::deSerializePrinterProfileParams(text, loadedLighting));
    EXPECT_EQ(loadedLighting.viewingIlluminant.getStandardIlluminant(), YK_ILLUMINANT_F11);

    log.takeLines();
    // Broken text gives a null pointer, which a caller has to check for; the log names the call
    // that failed.
    EXPECT_EQ(CxfWrapper::unmarshalProfileParamsRef("<cxf"), nullptr);
    EXPECT_THAT(log.takeLines(),
                Contains(testing::ResultOf(
                    [](const QString& line) { return line.contains("YKUnmarshalProfileParams"); }, true)));
}

TEST_F(CxfDocuments, AreMissedInProfilesOfOthers) {
    const ProfileFolder profiles;
    const QString profile = profiles.save("fremd.icc", {.document = {}});
    int boxes = 0;
    // Takes over from the fixture's answer until the test ends, so the message is checked and
    // counted here.
    const MessageBox::ScopedAnswer answer([&](QMessageBox& box) {
        ++boxes;
        EXPECT_EQ(box.text(), "This profile lacks CxF data\nand cannot be modified or optimized further.");
        return QMessageBox::Ok;
    });
    // A missing document is told to the user and also returned as false.
    EXPECT_FALSE(CxfWrapper::profileHasCxfData(profile));
    EXPECT_EQ(boxes, 1);
    EXPECT_EQ(CxfWrapper::deSerializeDisplayProfileParamsFromProfile(profile), nullptr);
}

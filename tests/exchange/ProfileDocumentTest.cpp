/*
 * Builds an ICC printer profile from a measured chart and checks it twice: for colour, by running
 * the inks through Little CMS, and for content, by reading chart and settings back from the
 * document inside it. Other cases cover a build that cannot start, a profile without such a
 * document, and the use of a chart as an anchor for other measurements. The fixture holds the
 * inputs of build(), so a test fills loaded and settings first. Documents reach models without
 * being handed it when they load an anchor, so some results are read from there.
 */
#include "exchange/Exchange.h"

#include "colour/ProfilesDirectory.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3ProfileFile.h"
#include "records/LightingInfo.h"
#include "records/ProfileSettingsInfo.h"

#include <lcms2.h>

namespace {

class ProfileDocument : public Exchange {
protected:
    bool build(const QString& path) {
        // The lighting is D50 for each build, whatever a test put there before.
        lighting.reset(YK_ILLUMINANT_D50);
        return RefraxSDKWrapper::getInstance()->createPrinterProfile(path, settings, lighting, loaded,
                                                                     loaded.getTestChartPatches(), status);
    }

    Cxf3ProfileDocuments documents;
    Models models;
    ProfileSettingsInfo settings;
    LightingInfo lighting;
    RFStatus status = YK_OK;
    eCxfReleasedVersion release = CxfRelease_None;
    const QString profile = folder.filePath("Gestrichen ä.icc");
};

// Mean difference between the chart's measurements and what Little CMS makes of its inks with the profile.
double meanError(const QString& path, const QList<YKCT::Patch>& patches) {
    using Handle = std::unique_ptr<void, std::function<void(void*)>>;
    // Little CMS returns bare pointers. The handles free them in reverse order, so the transform
    // goes before its profiles.
    const Handle printer(cmsOpenProfileFromFile(path.toUtf8().constData(), "r"), cmsCloseProfile);
    const Handle lab(cmsCreateLab4Profile(nullptr), cmsCloseProfile);
    // Absolute colorimetric keeps the colour of the paper in the result, as in the measurements; a
    // relative intent would map paper to white and add that difference to the error. Inks go in as
    // percentages.
    const Handle transform(
        cmsCreateTransform(printer.get(), TYPE_CMYK_DBL, lab.get(), TYPE_Lab_DBL, INTENT_ABSOLUTE_COLORIMETRIC, 0),
        cmsDeleteTransform);
    double sum = 0;
    for (const YKCT::Patch& patch : patches) {
        // Relies on an M1 reading in each patch, because the list is empty without one and the
        // next line takes three numbers from it.
        const Numbers truth = measured(patch, IlluminationMode_M1, YK_LAB);
        const cmsCIELab wanted{truth[0], truth[1], truth[2]};
        cmsCIELab found;
        cmsDoTransform(transform.get(), target(patch, YK_CMYK).constData(), &found, 1);
        sum += cmsDeltaE(&wanted, &found);
    }
    // An empty list would give 0/0, which is not a number and fails the comparison in the test.
    return sum / patches.size();
}

TEST_F(ProfileDocument, AMeasuredChartBecomesAProfileAndComesBackOutOfIt) {
    // The table is comma-separated with a heading line. Trimming first drops the final line break,
    // which would otherwise become an empty line and be counted as a set; mid(1) drops the
    // heading.
    const QByteArray table = contentOf(PRINTING_CONDITION);
    ASSERT_EQ(loadText(cgats("DEVCALSTD YKGA", "SAMPLE_ID CMYK_C CMYK_M CMYK_Y CMYK_K LAB_L LAB_A LAB_B",
                             table.trimmed().replace(',', ' ').split('\n').mid(1))),
              CGATSLoad_Loaded);
    loaded.paper = "Bilderdruck weiß";
    settings.setColorSpace(TestChartColorSpace_CMYK);
    settings.setInkLimit(280);
    settings.setBlackStart(25);
    settings.setIccVersion(2);
    settings.setAToBTableSize(AtoBTableSize_Small);
    settings.setBToATableSize(BtoATableSize_Small);
    ASSERT_TRUE(build(profile)) << logged();
    const QList<YKCT::Patch> patches = loaded.getTestChartPatches();
    const double error = meanError(profile, patches);
    RecordProperty("meanError", std::to_string(error));
    EXPECT_LT(error, 0.5);
    EXPECT_TRUE(RefraxSDKWrapper::isProfileCreatedByChromaforge(profile));

    const auto document = Cxf3ProfileFile::readProfileFactory(profile, release);
    ASSERT_EQ(release, CxfRelease_1_1);
    TestChartInfo chart;
    ASSERT_TRUE(document->load(chart, WorkflowType_PrinterProfilePro));
    EXPECT_TRUE(samePatches(chart.getTestChartPatches(), patches));
    EXPECT_EQ(chart.paper, loaded.paper);
    // The profile's file name without its suffix.
    EXPECT_EQ(chart.getTitleString(), "Gestrichen ä");
    EXPECT_EQ(chart.selectedMeasurementCondition, IlluminationMode_M1);
    // Starts with the wrong space, so a call that leaves it alone fails.
    YKColorSpace space = YK_RGB;
    EXPECT_TRUE(document->isCorvaneProfile() && document->colorSpace(space) && space == YK_CMYK);
    ProfileSettingsInfo back;
    ASSERT_TRUE(CxfWrapper::deSerializePrinterProfileParams(document->cxfText(), back, true));
    EXPECT_EQ(back.getAttributeMap(), settings.getAttributeMap());
    EXPECT_EQ(back.getInkLimit(), 280);
    EXPECT_EQ(back.getIccVersion(), 2);

    QList<YKCT::Patch> inside;
    ASSERT_TRUE(Cxf3MeasurementFile::loadCxfMeasurement(profile, inside, YK_CMYK, IlluminationMode_M1));
    EXPECT_TRUE(samePatches(inside, patches));

    // As the profile to optimise
    const CurrentWorkflow optimising(WorkflowType_PrinterProfileOptimization);
    TestChartInfo anchor;
    // Besides filling anchor, this sets the standard on the model's chart and selects the
    // condition there.
    ASSERT_TRUE(Cxf3MeasurementFile::readProfileFactory(profile, release)->loadAnchor(anchor));
    EXPECT_TRUE(samePatches(anchor.getTestChartPatches(), patches));
    EXPECT_EQ(anchor.anchorCalibration, CalibrationStandard_YKGA);
    EXPECT_EQ(models.chart.anchorCalibration, CalibrationStandard_YKGA);
    EXPECT_THAT(models.conditions, testing::ElementsAre(IlluminationMode_M1));
}

TEST_F(ProfileDocument, ABuildThatCannotBeginSaysSo) {
    loaded.colorSpace = TestChartColorSpace_RGB;
    loaded.setCorePatches(rgbPatches(60, {IlluminationMode_M0}));
    // The patches carry M0 readings alone, so the selected M2 has nothing to build from.
    loaded.selectedMeasurementCondition = IlluminationMode_M2;
    EXPECT_FALSE(build(profile));
    EXPECT_NE(status, YK_OK);
    EXPECT_FALSE(Cxf3ProfileFile::factory(profile, CxfRelease_1_0)
                     ->saveOBCProfile(loaded, settings, lighting, nullptr, &status));
    // A failed build must not leave a file behind.
    EXPECT_FALSE(QFile::exists(profile));
    EXPECT_FALSE(Cxf3ProfileFile::readProfileFactory(write("no profile"), release));
}

TEST_F(ProfileDocument, AForeignProfileGivesTheColoursOfItsTable) {
    const QString foreign = ProfilesDirectory::getInstance()->getRGBProfilePath();
    const auto document = Cxf3ProfileFile::readProfileFactory(foreign, release);
    EXPECT_EQ(release, CxfRelease_NoDocument);
    EXPECT_FALSE(document->isCorvaneProfile());
    // The document object exists but has no chart to give. The load without a workflow, below,
    // makes patches from the profile's own table instead.
    EXPECT_FALSE(document->load(loaded, WorkflowType_PrinterProfilePro));
    EXPECT_FALSE(Cxf3MeasurementFile::loadCxfMeasurement(foreign, loaded.getTestChartPatches(), YK_RGB, {}));

    ASSERT_TRUE(document->load(loaded));
    EXPECT_EQ(loaded.selectedMeasurementCondition, IlluminationMode_M1);
    YKCT::RgbColorValue red(255, 0, 0);
    const int index = YKCT::PatchVec(loaded.getTestChartPatches()).indexOfTarget(&red, 0);
    ASSERT_GE(index, 0);
    EXPECT_THAT(measured(patch(index), IlluminationMode_M1, YK_LAB), isNear({54.3, 80.8, 69.9}, 0.3));
}

TEST_F(ProfileDocument, AnAnchorNeedsAStandardThatTheWorkflowsMeasurementsCanFollow) {
    const QString path = folder.filePath("anchor.mxf");
    const auto saved = [&](eDeviceCalibrationStandard standard, eCxfReleasedVersion wanted) {
        loaded.colorSpace = TestChartColorSpace_RGB;
        loaded.setCorePatches(rgbPatches(5, {IlluminationMode_M2}, standard));
        loaded.measurementCalibration = standard;
        models.chart = loaded;
        EXPECT_TRUE(Cxf3MeasurementFile::factory(path, true, wanted)->save(models, {}));
        // Changed after saving: the file keeps its own standard while the workflow's measurements
        // now count as YKGA, and that is what the anchor has to go with.
        models.chart.measurementCalibration = CalibrationStandard_YKGA;
        return Cxf3MeasurementFile::readFactory(path, release);
    };
    TestChartInfo anchor;
    EXPECT_FALSE(saved(CalibrationStandard_Unknown, CxfRelease_1_1)->loadAnchor(anchor));
    // OWDI against YKGA is refused in a 1.1 document and accepted below in a 1.0 one. Neither
    // refusal may leave patches in the anchor.
    EXPECT_FALSE(saved(CalibrationStandard_OWDI, CxfRelease_1_1)->loadAnchor(anchor));
    EXPECT_EQ(anchor.getTotalNumberOfPatches(), 0);

    const auto older = saved(CalibrationStandard_OWDI, CxfRelease_1_0);
    ASSERT_TRUE(older->loadAnchor(anchor));
    EXPECT_EQ(anchor.anchorCalibration, CalibrationStandard_OWDI);
    EXPECT_THAT(models.conditions, testing::ElementsAre(IlluminationMode_M2));

    ASSERT_TRUE(older->finishLoad(models, CalibrationStandard_OWDI));
    EXPECT_EQ(models.reference.getTitleString(), "anchor.mxf");
    EXPECT_TRUE(samePatches(models.reference.getTestChartPatches(), loaded.getTestChartPatches()));
    EXPECT_EQ(models.chart.anchorCalibration, CalibrationStandard_OWDI);
}

} // namespace

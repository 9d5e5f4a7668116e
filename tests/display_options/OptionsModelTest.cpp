/*
 * Checks the model that turns a user's choices into the targets for a display: white point,
 * luminance, contrast and tone curve. The tests call its setters and read the outcome from its
 * getters or from the options that the fixture shares with it. Targets may rest on saved
 * measurements, which lie in two folders, one of them for the Lucern instrument, and the model has
 * to keep up when such files are renamed, replaced or deleted. The folders outlive a test, so
 * OptionsFiles empties them before and after each one.
 */
#include "Program.h"

#include "colour/ProfilesDirectory.h"
#include "colour/YxyColorValue.h"
#include "display/options/DisplayProfileOptionsModel.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/WorkflowSettings.h"
#include "records/LightingUtilities.h"
#include "vocabulary/DisplayInfo.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDateTime>
#include <QDir>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <gmock/gmock.h>

using testing::ElementsAre;
using YKCT::MeasuredColorValue;

namespace {

// The float is widened to a double and isn't equal to 2.2 written as a double. The tone curve test
// compares exactly, so it needs this value.
constexpr double Gamma22 = 2.2F;

// A lux of -1 stands for a reading that has no illuminance.
MeasuredColorValue light(double Y, double x, double y, double lux = -1) {
    MeasuredColorValue value(IlluminationMode_Emissive, nullptr);
    value.addColorValue(new YKCT::YxyColorValue(Y, x, y));
    value.setLux(lux);
    return value;
}

class OptionsModel : public DisplayWorkflowTest {
protected:
    DisplayProfileOptionsModel model{options, measurements};
};

// --- White point

TEST_F(OptionsModel, TheTwoDiagramsAgreeOnTheWhitePoint) {
    model.setWhitePointFromUV(0.2092, 0.4881);
    const QList<double> white = model.getWhitePointYxy();
    ASSERT_EQ(white.size(), 3);
    // From u' and v' the divisor is 6 * 0.2092 - 16 * 0.4881 + 12 = 5.4456, so x is 9 * 0.2092 /
    // 5.4456 = 0.3458 and y is 4 * 0.4881 / 5.4456 = 0.3585.
    EXPECT_NEAR(white[1], 0.346, 5e-4);
    EXPECT_NEAR(white[2], 0.359, 5e-4);
}

TEST_F(OptionsModel, AWhitePointIsTakenFromAMeasurement) {
    QSignalSpy updated(&model, &DisplayProfileOptionsModel::sgUpdateView);
    ASSERT_TRUE(model.setLastWhitePointMeasurement(light(95, 0.34, 0.35)));
    EXPECT_EQ(model.getWhitePointType(), WhitePointType_Measured);
    EXPECT_THAT(model.getWhitePointYxy(), ElementsAre(95, 0.34, 0.35));
    EXPECT_EQ(updated.size(), 1);

    // One without a colour leaves the target alone, but is the last measurement from now on.
    model.setWhitePoint(CIEIlluminant_D50);
    // An x of 0 counts as having no colour. The call returns false and sends no update, but the
    // reading is stored all the same, as the switch to the measured type shows below.
    EXPECT_FALSE(model.setLastWhitePointMeasurement(light(80, 0, 0.3)));
    EXPECT_EQ(model.getWhitePointType(), WhitePointType_CIEIlluminant);
    EXPECT_EQ(updated.size(), 1);
    model.setWhitePointType(WhitePointType_Measured);
    EXPECT_THAT(model.getWhitePointYxy(), ElementsAre(80, 0, 0.3));
}

// --- Luminance, contrast and black

TEST_F(OptionsModel, ALuminanceIsTakenFromAMeasurement) {
    ASSERT_TRUE(model.setLastWhiteLuminanceMeasurement(light(143.9, 0.34, 0.35, 500)));
    EXPECT_EQ(model.getLuminanceSourceType(), LuminanceSourceType_Measured);
    // The fraction is cut off and not rounded: 143.9 becomes 143.
    EXPECT_EQ(options._luminance, 143);
    EXPECT_EQ(model.getLux(), 500);

    QSignalSpy filled(&model, &DisplayProfileOptionsModel::sgUpdateLuminanceComboBox);
    // The refusal of 0.7 shows in the message and not in the return value, which is true here as
    // well. The former 143 stays, and the combo box is told to fill itself again.
    EXPECT_TRUE(model.setLastWhiteLuminanceMeasurement(light(0.7, 0.34, 0.35)));
    EXPECT_THAT(messages, ElementsAre("Invalid luminance measurement."));
    EXPECT_EQ(options._luminance, 143);
    EXPECT_EQ(filled.size(), 1);
    model.setLuminanceSourceType(LuminanceSourceType_Measured); // the refused one can't be chosen
    EXPECT_EQ(model.getLuminanceCd(), 143);
}

TEST_F(OptionsModel, AProjectorLeavesTheTargetsOfDisplaysAlone) {
    model.updateDataAndView();
    WorkflowModel::setWorkflowType(WorkflowType_ProjectorProfile, TestChartColorSpace_Unset);
    model.initiateWorkflow(true);
    ASSERT_TRUE(model.isLuminanceNative());
    // Comes while the projector's workflow is still set, so whatever it stores must not reach the
    // targets of displays. Those are expected to be the standard 120 afterwards.
    model.onDisplayMeasurementsUpdated({}); // as after measuring
    WorkflowModel::setWorkflowType(WorkflowType_DisplayProfile, TestChartColorSpace_Unset);
    model.initiateWorkflow(true);
    EXPECT_EQ(model.getLuminanceSourceType(), LuminanceSourceType_Standard);
    EXPECT_EQ(model.getLuminanceCd(), 120);
}

TEST_F(OptionsModel, AMeasuredLuminanceIsForgottenWithItsMeasurement) {
    model.setLastWhiteLuminanceMeasurement(light(143.9, 0.34, 0.35, 500));
    model.updateDataAndView();
    model.initiateWorkflow(true);
    EXPECT_EQ(model.getLuminanceSourceType(), LuminanceSourceType_Measured);
    EXPECT_EQ(model.getLuminanceCd(), 143);

    // A second model on the same options acts as the restarted program. The measurement lived in
    // the first model, so this one can't offer it and falls back to the standard luminance.
    DisplayProfileOptionsModel afterRestart(options, measurements);
    afterRestart.initiateWorkflow(true);
    EXPECT_EQ(afterRestart.getLuminanceSourceType(), LuminanceSourceType_Standard);
    EXPECT_EQ(afterRestart.getLuminanceCd(), 120);
}

TEST_F(OptionsModel, TheLuminanceFollowsAMeasuredWhitePoint) {
    model.setSameAsWhiteLuminance(); // the white point is an illuminant: nothing to follow
    EXPECT_EQ(model.getLuminanceSourceType(), LuminanceSourceType_Standard);

    model.setLastWhitePointMeasurement(light(87.5, 0.34, 0.35));
    model.setSameAsWhiteLuminance();
    EXPECT_EQ(model.getLuminanceSourceType(), LuminanceSourceType_FromWhite);
    // Taken over from the white point with its fraction, unlike a luminance that was measured for
    // itself, which is cut to a whole number.
    EXPECT_EQ(options._luminance, 87.5);
    EXPECT_EQ(model.getLux(), -1);
}

// The ratio is the luminance divided by the black, as a whole number: 100 / 0.3 = 333.3 gives 333.
TEST_F(OptionsModel, ABlackLuminanceGivesTheContrast) {
    struct {
        int luminance;
        double black;
        int ratio;
    } const cases[] = {{120, 0.5, 240}, {100, 0.3, 333}, {120, 0.3, 400}};
    for (const auto& its : cases) {
        model.setLuminance(its.luminance);
        model.setCustomBlackLuminance(its.black);
        EXPECT_EQ(model.getContrastRatioType(), ContrastRatioType_CustomBlackPoint);
        EXPECT_EQ(model.getContrastRatio(), its.ratio);
    }
    // A black of 0 can't be divided by and is ignored. The last case still holds, so the ratio
    // stays 120 / 0.3 = 400, and with a luminance of 240 it becomes 240 / 0.3 = 800.
    model.setCustomBlackLuminance(0);
    EXPECT_EQ(model.getContrastRatio(), 400);
    model.setLuminance(240); // with the same black
    EXPECT_EQ(model.getContrastRatio(), 800);

    model.setISOBlackPoint();
    EXPECT_EQ(model.getContrastRatio(), 287);
    model.setNativeContrastRatio();
    // A native contrast has no number. Another luminance must not bring one back, so the ratio
    // stays at -1.
    model.setLuminance(80);
    EXPECT_EQ(model.getContrastRatio(), -1);
}

// --- Tone curve and primaries

TEST_F(OptionsModel, AColourSpaceBringsItsWhitePointAndToneCurve) {
    // Each case gives the tone curve type before the colour space is set, then the type and value
    // expected after it. DCI-P3 leaves the custom 1.9 as it was, sRGB changes only the type, and
    // PAL/SECAM changes both, to a custom 2.8.
    struct {
        eRGBPrimaries primaries;
        eWhitePointType whitePoint;
        double x;
        eGammaType before, gammaType;
        double gamma;
    } const cases[] = {
        {RGBPrimaries_sRGB, WhitePointType_CIEIlluminant, 0.3127, GammaType_Custom, GammaType_sRGB, 1.9},
        {RGBPrimaries_DCI_P3, WhitePointType_xy, 0.314, GammaType_Custom, GammaType_Custom, 1.9},
        {RGBPrimaries_AdobeRGB, WhitePointType_CIEIlluminant, 0.3127, GammaType_Standard, GammaType_Standard, Gamma22},
        {RGBPrimaries_NTSC, WhitePointType_xy, 0.31, GammaType_Custom, GammaType_Standard, Gamma22},
        {RGBPrimaries_PAL_SECAM, WhitePointType_CIEIlluminant, 0.3127, GammaType_Standard, GammaType_Custom, 2.8F},
    };
    for (const auto& its : cases) {
        SCOPED_TRACE(its.primaries);
        options._gammaType = its.before;
        options._gammaValue = 1.9;
        // Puts the white point back to native, so that one left by the previous case can't pass
        // for the one this case has to bring.
        model.setNativeWhitePoint();
        model.setRGBColorSpace(its.primaries);
        EXPECT_EQ(model.getWhitePointType(), its.whitePoint);
        EXPECT_NEAR(model.getWhitePointYxy().value(1), its.x, 2e-4);
        EXPECT_EQ(model.getGammaType(), its.gammaType);
        EXPECT_EQ(model.getGammaValue(), its.gamma);
    }
    // The white point that PAL/SECAM brought in the last case is still there afterwards.
    model.setRGBColorSpace(RGBPrimaries_Native); // has none of its own
    EXPECT_EQ(model.getWhitePointType(), WhitePointType_CIEIlluminant);
}

TEST_F(OptionsModel, TheToneCurveIsRememberedForEachKindOfWorkflow) {
    const auto stored = [](const char* key) { return ChromaforgeSettings::getInstance()->value(key); };
    begin(WorkflowType_ProjectorProfile);
    model.setGammaType("Custom");
    model.setGammaValue(2.4);
    EXPECT_EQ(stored("ProjectorGammaValue").toDouble(), 2.4);
    EXPECT_EQ(stored("ProjectorGammaType").toInt(), GammaType_Custom);

    // From here on the tone curve belongs to another kind of workflow, so 1.8 must not replace the
    // 2.4 that is stored for projectors.
    WorkflowModel::setWorkflowType(WorkflowType_DisplayQA, TestChartColorSpace_Unset);
    model.setGammaValue(1.8);
    EXPECT_EQ(stored("ProjectorGammaValue").toDouble(), 2.4);
    // A name that isn't known ends in the standard curve.
    model.setGammaType("no such curve");
    EXPECT_EQ(model.getGammaType(), GammaType_Standard);
}

// --- Workflow and display

TEST_F(OptionsModel, AWorkflowBeginsAnewOnlyWhenAsked) {
    model.setLastWhitePointMeasurement(light(95, 0.34, 0.35));
    // Switched off first, so that the check below can tell that initiateWorkflow switches it on,
    // even when the targets are kept.
    WorkflowSettings::getInstance()->setNeedToClearCalibration(false);
    model.initiateWorkflow(false);
    EXPECT_EQ(model.getWhitePointType(), WhitePointType_Measured);
    EXPECT_TRUE(WorkflowSettings::getInstance()->getNeedToClearCalibration());

    QSignalSpy changed(&model, &DisplayProfileOptionsModel::sgWorkflowChanged);
    model.initiateWorkflow(true);
    EXPECT_EQ(changed.size(), 1);
    EXPECT_EQ(model.getWhitePointType(), WhitePointType_CIEIlluminant);
    model.setWhitePointType(WhitePointType_Measured); // the measurement is still there
    EXPECT_THAT(model.getWhitePointYxy(), ElementsAre(95, 0.34, 0.35));
}

TEST_F(OptionsModel, AnotherDisplayIsNoticed) {
    DisplayInfo display;
    display.displayName = "Studio";
    display.displayId = 1;
    display.calibrationMatrix = "Generic Type 9";
    EXPECT_TRUE(model.setDisplaySelected(display));
    display.calibrationMatrix.clear(); // none is known: the former one stays
    // The same display without a matrix counts as no change, hence false.
    EXPECT_FALSE(model.setDisplaySelected(display));
    EXPECT_EQ(options._calibrationMatrix, "Generic Type 9");
    EXPECT_EQ(options._displayName, "Studio");
}

// --- Saved measurements and files of options

class OptionsFiles : public OptionsModel {
protected:
    const QString folder = WorkspaceUtilities::getAmbientMeasurementsPath();
    const QString otherFolder = WorkspaceUtilities::getLucernAmbientMeasurementsPath();
    const QTemporaryDir elsewhere;

    OptionsFiles() { clear(); }
    ~OptionsFiles() override { clear(); }

    // The names are appended to the folders as they are, which relies on both paths ending with a
    // separator.
    void clear() {
        for (const QString& path : {folder, otherFolder})
            for (const QString& name : QDir(path).entryList(QDir::Files))
                QFile::remove(path + name);
    }
    // The assertion leaves only this function when it fails; the test that called it records the
    // failure and goes on.
    static void save(const QString& path, const MeasuredColorValue& value) {
        ASSERT_TRUE(LightingUtilities::createIllumiantFileFromPatchMeasurement(value, path));
    }
};

TEST_F(OptionsFiles, ASavedMeasurementBecomesATarget) {
    save(otherFolder + "Office.cxf", light(90, 0.31, 0.33));
    save(folder + "Office.cxf", light(160, 0.34, 0.35, 500));
    EXPECT_THAT(model.getAmbientMeasurementNames(), ElementsAre("Office", "Office"));

    // Only the file's name matters: the folder doesn't have to exist, and the case of the
    // extension is ignored.
    model.setWhitePoint(QString("/anywhere/Office.CXF"));
    EXPECT_EQ(model.getWhitePointType(), WhitePointType_Saved);
    EXPECT_NEAR(model.getWhitePointYxy().value(1), 0.34, 1e-6);
    EXPECT_EQ(model.getWhitePointFilename(), folder + "Office.cxf");

    model.setLuminance(QString("Office.cxf"), LuminanceSourceType_Saved);
    EXPECT_EQ(options._luminance, 160);
    EXPECT_EQ(model.getLux(), 500);

    // Each call removes one file of that name. The first takes the one with 160, so the luminance
    // falls to the 90 of the file in the other folder; the second takes that one too.
    model.removeMeasurementFile("Office", false); // the other one of that name takes its place
    EXPECT_NEAR(options._luminance, 90, 1e-6);
    EXPECT_EQ(model.getLux(), 500); // that one has none of its own
    model.removeMeasurementFile("Office", false);
    EXPECT_TRUE(model.getAmbientMeasurementNames().isEmpty());
}

// Whichever instrument it was made with
TEST_F(OptionsFiles, OfTwoLightsWithOneNameTheNewerCounts) {
    // Sets the time of the file explicitly. Files written in quick succession could otherwise
    // carry the same time, and which one is newer would be left to chance.
    const auto measured = [&](const QString& place, double x, int minutesAgo) {
        save(place + "Booth.cxf", light(160, x, 0.35));
        QFile file(place + "Booth.cxf");
        ASSERT_TRUE(file.open(QFile::ReadWrite));
        file.setFileTime(QDateTime::currentDateTime().addSecs(-60 * minutesAgo), QFile::FileModificationTime);
    };
    measured(folder, 0.34, 5);
    measured(otherFolder, 0.31, 3);
    ASSERT_TRUE(model.setWhitePoint(QString("Booth.cxf")));
    EXPECT_NEAR(model.getWhitePointYxy().value(1), 0.31, 1e-6);
    measured(folder, 0.33, 1);
    // The newer file is noticed only when the model looks. The folder that lost before, with 5
    // minutes against 3, now wins with 1 minute, and x goes from 0.31 to 0.33.
    model.lookAtFiles();
    EXPECT_NEAR(model.getWhitePointYxy().value(1), 0.33, 1e-6);
    EXPECT_EQ(model.getWhitePointFilename(), folder + "Booth.cxf");
}

// Users rename what targets were taken from, make it anew and delete it.
TEST_F(OptionsFiles, TargetsFollowTheirFiles) {
    const QString press = elsewhere.filePath("Press.icc");
    const ProfilesDirectory& profiles = *ProfilesDirectory::getInstance();
    // QFile::copy doesn't overwrite, so the old file has to go first.
    const auto replace = [](const QString& path, const QString& by) {
        QFile::remove(path);
        ASSERT_TRUE(QFile::copy(by, path));
    };
    // The x of the white point is compared in whole thousandths, so that small deviations from
    // writing and reading don't count: 0.34 becomes 340.
    const auto targets = [this] {
        return std::tuple(qRound(model.getWhitePointYxy().value(1) * 1000), model.getLuminanceCd(),
                          model.getContrastRatio());
    };
    // Writes the three files anew and takes the white point, luminance and contrast from them, so
    // each part of the test begins from the same state whatever the one before did to the files.
    const auto choose = [&] {
        save(folder + "Booth.cxf", light(160, 0.34, 0.35));
        save(folder + "Desk.cxf", light(90, 0.34, 0.35));
        replace(press, profiles.getCMYKProfilePath());
        ASSERT_TRUE(model.setWhitePoint(QString("Booth.cxf")) &&
                    model.setLuminance(QString("Desk.cxf"), LuminanceSourceType_Saved) &&
                    model.setContrastRatioFromProfile(press));
    };
    choose();
    const auto chosen = targets();

    ASSERT_TRUE(QFile::rename(folder + "Booth.cxf", folder + "Cellar.cxf") && QFile::rename(press, press + ".icc"));
    // Both files are under new names with the same content. The targets keep their values, and the
    // remembered paths move to the new names.
    model.lookAtFiles();
    EXPECT_EQ(targets(), chosen);
    EXPECT_EQ(model.getWhitePointFilename(), folder + "Cellar.cxf");
    EXPECT_EQ(model.getLastSelectedProfileForContrastRatio(), press + ".icc");

    clear();
    QFile::remove(press + ".icc");
    // With the files deleted there is nothing to follow, and the targets keep the values they had.
    model.lookAtFiles();
    EXPECT_EQ(targets(), chosen) << "nobody knows better";

    // A display that was set for the former light is to become what the other one is that is set for the new light.
    choose();
    DisplayInfo display;
    display.displayName = "Left";
    // Left is selected while the targets rest on the former light. The files are replaced only
    // after that, so selecting it again at the end shows whether its targets have followed too.
    model.setDisplaySelected(display);
    choose();
    model.rememberTargets();
    save(folder + "Booth.cxf", light(160, 0.31, 0.33));
    save(folder + "Desk.cxf", light(110, 0.31, 0.33));
    replace(press, profiles.getCMYKPlus4ProfilePath());
    // Beginning the workflow has to find the replaced files by itself; lookAtFiles isn't called
    // here.
    model.initiateWorkflow(true);
    EXPECT_EQ(std::get<0>(targets()), 310);
    EXPECT_EQ(std::get<1>(targets()), 110);
    EXPECT_NE(std::get<2>(targets()), std::get<2>(chosen));
    model.setDisplaySelected(display);
    EXPECT_EQ(std::get<0>(targets()), 310);
    EXPECT_EQ(std::get<1>(targets()), 110);

    // The former light may have been kept.
    choose();
    // Now two files could be the right one: the old content under a new name, or new content under
    // the old name. The old name wins, so x becomes 310 and not the former 340.
    ASSERT_TRUE(QFile::rename(folder + "Booth.cxf", folder + "Booth in summer.cxf"));
    save(folder + "Booth.cxf", light(160, 0.31, 0.33));
    model.lookAtFiles();
    EXPECT_EQ(std::get<0>(targets()), 310);
    EXPECT_EQ(model.getWhitePointFilename(), folder + "Booth.cxf");
}

TEST_F(OptionsFiles, ALightThatCantBeReadIsNoTarget) {
    QFile damaged(folder + "Booth.cxf");
    // The content breaks off within the first tag, so the file exists but can't be parsed.
    ASSERT_TRUE(damaged.open(QFile::WriteOnly) && damaged.write("<CxF") > 0);
    damaged.close();
    model.setWhitePoint(0.32, 0.33);
    EXPECT_FALSE(model.setWhitePoint(QString("Booth.cxf")));
    EXPECT_FALSE(model.setLuminance(QString("Booth.cxf"), LuminanceSourceType_Saved));
    // Both setters have refused, and the targets from before the calls are still in place.
    EXPECT_EQ(model.getWhitePointType(), WhitePointType_xy);
    EXPECT_EQ(model.getLuminanceSourceType(), LuminanceSourceType_Standard);
}

// Options from another computer name a file that this one doesn't have.
TEST_F(OptionsFiles, AMissingMeasurementIsWrittenWhereItBelongs) {
    const QString foreign = elsewhere.filePath("Office.cxf");
    options._whitePointType = WhitePointType_Saved;
    options.setWhitePoint(95, 0.345, 0.358);
    options._whitePointFile = RememberedFile(foreign);
    options._luminanceSourceType = LuminanceSourceType_Saved;
    options._luminance = 77;
    // The folders in front of the name must be dropped. The file is expected among the ambient
    // measurements as Booth and not two levels above.
    options._luminanceFile = RememberedFile("../../Booth.cxf");
    model.createFileIfMissing();
    EXPECT_FALSE(QFile::exists(foreign));
    EXPECT_EQ(options._whitePointFile.path(), folder + "Office.cxf");
    EXPECT_THAT(model.getAmbientMeasurementNames(), testing::UnorderedElementsAre("Office", "Booth"));

    // Clears the targets, so that the values below can come only from the files that were just
    // written.
    options.reset(WorkflowType_DisplayProfile);
    model.setWhitePoint(QString("Office.cxf"));
    EXPECT_NEAR(model.getWhitePointYxy().value(1), 0.345, 1e-6);
    EXPECT_NEAR(model.getWhitePointYxy().value(2), 0.358, 1e-6);
    model.setLuminance(QString("Booth.cxf"), LuminanceSourceType_Saved);
    EXPECT_NEAR(options._luminance, 77, 1e-6);

    options._whitePointFile = RememberedFile(elsewhere.filePath(".cxf")); // no name, no file
    model.createFileIfMissing();
    EXPECT_EQ(model.getAmbientMeasurementNames().size(), 2);
}

TEST_F(OptionsFiles, OptionsSurviveSavingAndLoading) {
    const QString path = elsewhere.filePath("Studio.dpxf");
    model.setWhitePoint(0.345, 0.358);
    model.setLuminance(137);
    model.setGammaType(GammaType_Custom);
    model.setGammaValue(1.9);
    model.setCustomBlackLuminance(0.5);
    ASSERT_TRUE(model.saveProfileOptionsToFile(path));

    // Without this the checks would find the values still in the options even if loading did
    // nothing.
    options.reset(WorkflowType_DisplayProfile);
    QSignalSpy updated(&model, &DisplayProfileOptionsModel::sgUpdateView);
    ASSERT_TRUE(model.loadProfileOptionsFromCxf(path));
    EXPECT_EQ(updated.size(), 1);
    EXPECT_NEAR(model.getWhitePointYxy().value(1), 0.345, 1e-6);
    EXPECT_EQ(options._luminance, 137);
    EXPECT_NEAR(model.getGammaValue(), 1.9, 1e-6);
    EXPECT_EQ(model.getContrastRatioType(), ContrastRatioType_CustomBlackPoint);

    // Neither damaged files nor ones that can't be written do any harm.
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::ReadWrite));
    const QByteArray saved = file.readAll();
    // Cuts the file in half, so that it begins correctly and ends too early. The luminance of 137
    // has to survive this and the two failures after it.
    file.resize(saved.size() / 2);
    file.close();
    EXPECT_FALSE(model.loadProfileOptionsFromCxf(path));
    EXPECT_FALSE(model.loadProfileOptionsFromCxf(elsewhere.filePath("none.dpxf")));
    EXPECT_FALSE(model.saveProfileOptionsToFile(elsewhere.filePath("no/folder.dpxf")));
    EXPECT_EQ(options._luminance, 137);
}

TEST_F(OptionsFiles, EveryKindOfTargetSurvives) {
    const QString path = elsewhere.filePath("Target.dpxf");
    save(folder + "Office.cxf", light(160, 0.34, 0.35));
    const std::function<void()> targets[] = {
        [this] { model.setWhitePoint(5800); },
        [this] { model.setWhitePointFromUV(0.2092, 0.4881); },
        [this] { model.setWhitePoint(CIEIlluminant_D55); },
        [this] { model.setNativeWhitePoint(); },
        [this] { model.setWhitePoint(QString("Office.cxf")); },
        [this] { model.setLastWhitePointMeasurement(light(95, 0.34, 0.35)); },
        [this] { model.setNativeLuminance(); },
        [this] { model.setLuminance(QString("Office.cxf"), LuminanceSourceType_Saved); },
        [this] { model.setLastWhiteLuminanceMeasurement(light(143, 0.34, 0.35, 500)); },
        [this] { model.setISOBlackPoint(); },
        [this] { model.setMeasuredBlackLuminance(0.4); },
    };
    const auto aims = [this] {
        return std::tuple(model.getWhitePointType(), model.getLuminanceSourceType(), model.getLuminanceCd(),
                          model.getContrastRatioType(), model.getContrastRatio());
    };
    for (const auto& set : targets) {
        // The loop variable refers to the element itself, so the difference of the addresses is
        // its index in the array and tells which target failed.
        SCOPED_TRACE(&set - targets);
        options.reset(WorkflowType_DisplayProfile);
        set();
        const auto saved = aims();
        const QList<double> white = model.getWhitePointYxy();
        ASSERT_TRUE(model.saveProfileOptionsToFile(path));
        options.reset(WorkflowType_DisplayProfile);
        ASSERT_TRUE(model.loadProfileOptionsFromCxf(path));
        EXPECT_EQ(aims(), saved);
        // Leaves out the first value, the luminance, and compares only x and y. Pointwise also
        // demands lists of equal length, so a white point without values has to come back without
        // any.
        EXPECT_THAT(model.getWhitePointYxy().mid(1), testing::Pointwise(testing::DoubleNear(1e-4), white.mid(1)));
    }
}

} // namespace

/*
 * Checks how displays are remembered, how measured patches are stored with their targets, and how
 * display profiles reach the tables of the video card. The selector, the record manager and the
 * profiles directory are shared instances, so what one call stores is what a later one reads, and
 * a test that expects a blank start depends on what ran before it in the same process. The helpers
 * at the top build displays and patches, and a simulated monitor is installed while the globals
 * are initialised, ahead of the tests.
 */
#include "engine/Fixtures.h"
#include "foundation/NextRun.h"
#include "support/SimulatedInstruments.h"

#include "colour/MeasuredColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "colour/RgbColorValue.h"
#include "colour/XYZColorValue.h"
#include "engine/DeviceMatrixSelector.h"
#include "engine/RefraxSDKWrapper.h"
#include "records/CalibrationMatrix.h"
#include "records/DeviceProfileRecordManager.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/DisplayProfileUtil.h"
#include "records/DisplaySelector.h"
#include "records/DisplayUniformityInfo.h"
#include "support/PlainRooms.h"

#include <refrax/display.h>

using namespace testing;
using YKCT::Patch;

namespace {

const auto* const monitor = SimulatedInstruments::install("[Monitor]\n");

// A rate that is left out becomes 60, so a 0 read back from the selector cannot come from a
// display built that way.
DisplayInfo display(int id, const char* name, int refreshRate = 60) {
    DisplayInfo info;
    info.displayId = id;
    info.displayName = name;
    info.refreshRate = refreshRate;
    return info;
}

// Each display has the matrix that was chosen for it, as in the general edition.
struct Rooms : PlainRooms {
    DeviceMatrixSelector* makeRGPhosphorMatrixSelector() const override { return new DeviceMatrixSelector; }
};

// The rooms are static: they are built on the first call, before the wrapper is asked for its
// displays, and stay alive for whatever uses them afterwards.
QList<DisplayInfo> connectedDisplays() {
    static Rooms rooms;
    return RefraxSDKWrapper::getInstance()->getDisplayList();
}

// An emissive value is what the display targets below need; passing the ambient mode makes a patch
// that does not count as measured for them.
Patch measured(eIlluminationMode mode = IlluminationMode_Emissive) {
    Patch patch;
    patch.addMeasuredColor(mode, new YKCT::XYZColorValue(95, 100, 108));
    return patch;
}

// QVector's constructor repeats the one patch count times, and toList gives the type that the
// setters take.
QList<Patch> targets(int count) {
    Patch patch;
    patch.addTargetColor(YKCT::RgbColorValue(1, 2, 3));
    return QVector<Patch>(count, patch).toList();
}

} // namespace

// --- What is remembered of displays

TEST(DisplaysDeathTest, KeepTheirMatricesWhileOthersAreConnected) {
    // The three blocks build on each other: this one stores, the next connects a different
    // display, and the last reads back what the first stored.
    run([] {
        auto* selector = DisplaySelector::getInstance();
        const QList<DisplayInfo> connected = connectedDisplays();
        // ASSERT leaves only this lambda, but that is enough to keep connected[0] from being read
        // on an empty list.
        ASSERT_EQ(connected.size(), 1);
        selector->setDisplayList({connected[0], display(1, "Büro")});
        selector->setSelectedCalibrationMatrix(0, "Generic Type 12");
        selector->setSelectedCalibrationMatrix(1, "Generic Type 3");
        selector->setSelectedCalibrationMatrix(1, "");
        // Only indexes 0 and 1 are in the list, so this call has no display to apply to and must
        // do no harm.
        selector->setSelectedCalibrationMatrix(2, "Generic Type 4");
        DisplayProfileOptionsInfo options;
        options._displayName = "Büro";
        options._calibrationMatrix = "Generic Type 3";
        options._preCalContrast = false;
        DeviceProfileRecordManager::getInstance()->updateDisplayProfileRecord(options);
    });
    // Another display at index 0 gets no matrix, which shows that the choice belongs to the
    // display and not to its place in the list.
    run([] {
        DisplaySelector::getInstance()->setDisplayList({display(0, "Laptop")});
        EXPECT_EQ(DisplaySelector::getInstance()->getSelectedCalibrationMatrixForIndex(0), "");
    });
    run([] {
        auto* selector = DisplaySelector::getInstance();
        selector->setDisplayList(connectedDisplays());
        EXPECT_EQ(selector->getSelectedCalibrationMatrixForIndex(0), "Generic Type 12");
        EXPECT_TRUE(DeviceProfileRecordManager::getInstance()->getDisplayNames().contains("Laptop"));
        DisplayProfileOptionsInfo options;
        // The default is checked first, so the false found after initPreCalOptions can only come
        // from the record stored under this display name.
        EXPECT_TRUE(options._preCalContrast);
        options._displayName = "Büro";
        options.initPreCalOptions();
        EXPECT_TRUE(options._preCalBrightness && !options._preCalContrast && !options._preCalRgbGains);
    });
}

// The first two checks need a selector without a current display: the answers are then 0 and an
// empty name.
TEST(DisplaySelection, KnowsTheCurrentDisplay) {
    auto* selector = DisplaySelector::getInstance();
    EXPECT_EQ(selector->getRefreshFrequencyForCurrentDisplay(), 0);
    EXPECT_EQ(selector->getSelectedCalibrationMatrixForCurrentDisplay(), "");
    selector->setDisplayList({display(0, "A", 60), display(1, "B", 75)});
    selector->setSelectedCalibrationMatrix(1, "Generic Type 2");
    selector->setCurrentDisplayIndex(1);
    EXPECT_EQ(selector->getRefreshFrequencyForCurrentDisplay(), 75);
    EXPECT_EQ(selector->getSelectedCalibrationMatrixForCurrentDisplay(), "Generic Type 2");
    // The current index was 1 and the list now ends at 0. The answer is 0, neither the old 75 nor
    // the 60 of the display that is left.
    selector->setDisplayList({display(0, "A")});
    EXPECT_EQ(selector->getRefreshFrequencyForCurrentDisplay(), 0);
}

// Keys must match exactly: another case, a trailing blank or an unknown number gives code 0 and an
// empty name. Searching the list is looser, as it ignores case and accepts a part of the key, so
// "generic type 2" finds "Generic Type 20" at index 1.
TEST(CalibrationMatrices, HaveReadableNames) {
    const struct {
        const char* key;
        int code;
        const char* name;
    } cases[] = {
        {"Generic Type 1", 1, "Custom"},      {"Generic Type 20", 20, "Projector (RGBW Filter Wheel"},
        {"Generic Type 22", 22, "Projector"}, {"__Generic CMF__", 23, "Generic"},
        {"Generic Type 23", 0, ""},           {"generic type 1", 0, ""},
        {"Generic Type 1 ", 0, ""},
    };
    CalibrationMatrixList list;
    for (const auto& expected : cases) {
        CalibrationMatrix matrix;
        matrix.setInternalKeyName(expected.key);
        EXPECT_EQ(matrix.getTypeCode(), expected.code) << expected.key;
        EXPECT_EQ(matrix.getDisplayName(), expected.name);
        list.addMatrix(matrix);
    }
    EXPECT_EQ(list.findIndexFromName("generic type 2"), 1); // the first that contains it
    EXPECT_EQ(list.findIndexFromName("Plasma"), -1);
    EXPECT_TRUE(list.containCalibrationWithName("cmf"));
}

// --- What was measured on a display

TEST(DisplayMeasurements, BelongToTheirTargets) {
    DisplayMeasurementInfo info;
    EXPECT_FALSE(info.hasMeasuredColor(DisplayPatchType_Default));
    info.setDisplayPatches(DisplayPatchType_Default, targets(3));
    info.setDisplayPatches(DisplayPatchType_ImageExtracted, targets(1));

    const QList<Patch> twoGood{measured(), measured(), measured(IlluminationMode_Ambient)};
    // Two measurements for three targets are refused as a whole, and the first target stays
    // unmeasured.
    EXPECT_FALSE(info.setDisplayMeasurements(DisplayPatchType_Default, twoGood.mid(0, 2)));
    YKCT::MeasuredColorValue* value = nullptr;
    EXPECT_FALSE(info.getDisplayPatches(DisplayPatchType_Default)[0].measuredColor(IlluminationMode_Emissive, value));
    // The count fits now, but the third patch is ambient. The result is false although the good
    // values are kept, so false does not mean that nothing changed.
    EXPECT_FALSE(info.setDisplayMeasurements(DisplayPatchType_Default, twoGood));
    EXPECT_TRUE(info.getDisplayPatches(DisplayPatchType_Default)[1].measuredColor(IlluminationMode_Emissive, value));
    EXPECT_FALSE(info.hasMeasuredColor(DisplayPatchType_Default));
    EXPECT_TRUE(info.setDisplayMeasurements(DisplayPatchType_Default, {measured(), measured(), measured()}));
    EXPECT_TRUE(info.hasMeasuredColor(DisplayPatchType_Default));

    EXPECT_TRUE(info.setUniformityMeasurements({measured()}));
    // Clearing drops the measured values and keeps the targets, 3 + 1 = 4. Only reset removes the
    // patches, and even that leaves the uniformity measurements.
    info.clearMeasurements();
    EXPECT_FALSE(info.hasMeasuredColor(DisplayPatchType_Default));
    QList<Patch> all;
    info.getAllTypeDisplayPatches(all);
    EXPECT_EQ(all.size(), 4);
    info.reset();
    EXPECT_TRUE(info.getDisplayPatches(DisplayPatchType_Default).isEmpty());
    EXPECT_EQ(info.getUniformityMeasurements().size(), 1);
}

TEST(Uniformity, IsMeasuredOnAGrid) {
    DisplayUniformityInfo info;
    EXPECT_EQ(info.uniformityPatches.size(), 9);
    EXPECT_EQ(info.uniformityPatches[0].size(), 3);
    info.setGridType(UniformityGrid_5x5);
    // The cells are laid out anew for the grid type set before, so the type has to come first: 5 x
    // 5 gives 25 cells.
    EXPECT_TRUE(info.resetUniformityPatches(DisplayUniformityInfo::UniformityPatchSet_White));
    ASSERT_EQ(info.uniformityPatches.size(), 25);
    // Rows and columns count from 0 and pages from 1, so cell 24 = 4 * 5 + 4 is row 4, column 4.
    const YKCT::PatchLocation& last = info.uniformityPatches[24][GrayLevel_White].location();
    EXPECT_TRUE(last.page == 1 && last.row == 4 && last.column == 4);
    EXPECT_FALSE(info.hasMeasuredColor());
    // Only the white level of each cell is filled, which is enough after a reset for the white
    // set.
    for (auto& cell : info.uniformityPatches)
        cell[GrayLevel_White].addMeasuredColor(IlluminationMode_Emissive, new YKCT::XYZColorValue(95, 100, 108));
    EXPECT_TRUE(info.hasMeasuredColor());

    info.setGridType(UniformityGrid_None);
    EXPECT_EQ(info.gridType, UniformityGrid_3x3);
    EXPECT_FALSE(info.resetUniformityPatches(DisplayUniformityInfo::eUniformityPatchSet(2)));
    EXPECT_FALSE(info.hasMeasuredColor());
}

// --- Profiles and video cards

TEST(DisplayProfiles, AreInstalledWithTheirTables) {
    QString error;
    // An empty path counts as success, with nothing to install.
    EXPECT_TRUE(DisplayProfileUtil::installAndActivateProfile("", 0, error));
    EXPECT_FALSE(DisplayProfileUtil::installAndActivateProfile("/none.icc", 0, error));
    EXPECT_EQ(error, "Error trying to install profile /none.icc. File does not exist.");

    const QString linear = ProfilesDirectory::getInstance()->getLinearDisplayProfilePath();
    EXPECT_FALSE(DisplayProfileUtil::installAndActivateProfile(linear, 9, error));
    // The code at the end comes from the system, so only the text before it is compared.
    EXPECT_TRUE(error.startsWith("Failed to install profile: " + linear + " on display index: 9. Error Code: "));
    EXPECT_TRUE(DisplayProfileUtil::setLinearLUTs(0));
    EXPECT_EQ(QFileInfo(ProfilesDirectory::getInstance()->getCurrentProfilePath(0)).fileName(),
              ProfilesDirectory::LINEAR_DISPLAY_PROFILE);

    QVector<unsigned short> table;
    EXPECT_TRUE(DisplayProfileUtil::extractVideoLuts(linear, table));
    // Three channels of 256 entries follow one another: 255 is the end of the first, 256 the start
    // of the second.
    ASSERT_EQ(table.size(), 768);
    EXPECT_TRUE(table[0] == 0 && table[255] == 65535 && table[256] == 0);
    EXPECT_FALSE(DisplayProfileUtil::extractVideoLuts("/none.icc", table));
    EXPECT_EQ(table.size(), 768);
    QVector<unsigned short> displayTable;
    EXPECT_TRUE(DisplayProfileUtil::extractDisplayLuts(linear, displayTable));
}

// Only the application's own profiles may change the video card.
TEST(DisplayProfiles, OfOthersLeaveTheVideoCardAlone) {
    QVector<unsigned short> dark(768, 1000);
    YKSetLUTs(0, dark.constData(), dark.size());
    // Reads the last entry of the first channel back from the card.
    const auto firstWhite = [] {
        QVector<unsigned short> table(768);
        int count = table.size();
        YKGetLUTs(0, table.data(), &count);
        return table[255];
    };
    const ProfileFolder profiles;
    ProfileFolder::Content content{cmsSigDisplayClass, cmsSigRgbData, {{"CreatorApp", "Somebody"}}};
    EXPECT_TRUE(DisplayProfileUtil::applyLutsFromProfile(profiles.save("theirs.icc", content), 0));
    // Success is also reported when a profile is skipped or absent, so only the card itself tells
    // whether the tables changed.
    EXPECT_TRUE(DisplayProfileUtil::applyLutsFromProfile("/none.icc", 0));
    EXPECT_EQ(firstWhite(), 1000);
    content.metadata = {{"CreatorApp", "chromaforge"}};
    EXPECT_TRUE(DisplayProfileUtil::applyLutsFromProfile(profiles.save("ours.icc", content), 0));
    EXPECT_EQ(firstWhite(), 65535);
}

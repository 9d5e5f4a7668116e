/*
 * Checks how displays are listed and named, how a display's former profile is kept, and how a
 * colorimeter matrix is chosen. A simulated monitor stands in for the hardware and is display 0
 * throughout. The profile test installs a profile through the engine first, because the cache
 * copies whatever is active at that moment.
 */
#include "Fixtures.h"

#include "colour/EngineHandles.h"
#include "engine/DeviceMatrixSelector.h"
#include "engine/RefraxSDKWrapper.h"
#include "records/DeviceProfileRecord.h"
#include "support/SimulatedInstruments.h"
#include "vocabulary/DisplayInfo.h"

#include <refrax/display.h>

namespace {

// Runs during static initialisation, so the monitor is in place before a test asks for the engine.
const auto* const monitor = SimulatedInstruments::install("[Monitor]\n");

} // namespace

TEST(Displays, AreListedWithWhatTheySayOfThemselves) {
    RefraxSDKWrapper* const engine = RefraxSDKWrapper::getInstance();
    LogFile log("DisplayLogger.txt");
    const QList<DisplayInfo> displays = engine->getDisplayList();
    ASSERT_EQ(displays.size(), 1);
    EXPECT_NE(displays[0].displayName, "");
    EXPECT_NE(displays[0].hardwareId, "");
    EXPECT_EQ(displays[0].displayId, 0);
    EXPECT_EQ(log.takeLines().filter("Display refresh rate for display name: [" + displays[0].displayName).size(), 1);

    // A display without a name takes the next number, and a named one uses none up: "", "Named",
    // "" give Display 1, Named, Display 2.
    EXPECT_EQ(engine->correctYKDisplayName(""), "Display 1");
    EXPECT_EQ(engine->correctYKDisplayName("Named"), "Named");
    EXPECT_EQ(engine->correctYKDisplayName(""), "Display 2");
    EXPECT_EQ(engine->getNumberOfDisplays(), 1);
    EXPECT_EQ(engine->correctYKDisplayName(""), "Display 1"); // each list counts anew
}

TEST(Displays, KeepTheirFormerProfileForComparison) {
    LogFile log("DisplayLogger.txt");
    RefraxSDKWrapper::cacheBeforeProfile(77);
    EXPECT_FALSE(QFile::exists(RefraxSDKWrapper::beforeProfilePath()));
    EXPECT_TRUE(log.takeLines().contains("INFO  No before profile to cache."));

    const ProfileFolder folder;
    const QString profile = folder.save("former.icc", {cmsSigDisplayClass, cmsSigRgbData});
    // Starts as a failure, so a call that never sets it can't pass for a success.
    RFStatus status = YK_FAILURE;
    YKInstallActivateDisplayProfile(engineText(profile).get(), 0, &status);
    ASSERT_EQ(status, YK_OK);
    RefraxSDKWrapper::cacheBeforeProfile(0);
    // The copy still has the CreatorApp entry that ProfileFolder writes, which shows that the
    // installed profile was cached.
    EXPECT_TRUE(RefraxSDKWrapper::isProfileCreatedByChromaforge(RefraxSDKWrapper::beforeProfilePath()));
    RefraxSDKWrapper::deleteBeforeProfile();
    EXPECT_FALSE(QFile::exists(RefraxSDKWrapper::beforeProfilePath()));
}

TEST(Displays, HaveAMatrixForTheColorimeter) {
    DeviceProfileRecord chosen;
    chosen.calibrationMatrix = "Generic Type 12";
    DeviceMatrixSelector usual;
    RGPhosphorMatrixSelector phosphor;
    // A matrix in the record wins for both selectors. Without one each falls back to its own
    // default, 9 or 18.
    EXPECT_EQ(usual.getSelectMatrix(chosen, "A"), "Generic Type 12");
    EXPECT_EQ(phosphor.getSelectMatrix(chosen, "A"), "Generic Type 12");
    EXPECT_EQ(usual.getSelectMatrix({}, "A"), "Generic Type 9");
    EXPECT_EQ(phosphor.getSelectMatrix({}, "A"), "Generic Type 18");

    const FileUtility* files = FileUtility::getInstance();
    files->createDirIfDoesNotExist(files->getApplicationDataPath());
    // The text breaks off inside the fourth element, yet the entries before it count. NVK-01
    // stands there twice and its answer comes from the one with a Type. For NVK-02 the InternalKey
    // goes before Type 4. Keys match in any case.
    files->replaceFile(files->getApplicationDataPath() + "displayTechTypes.xml",
                       "<Displays><Display Key='NVK-01'/><Display Key='NVK-01' Type='3'/>"
                       "<Display Key='NVK-02' Type='4' InternalKey='Own'/><Displ");
    EXPECT_EQ(usual.getSelectMatrix({}, "nvk-01"), "Generic Type 3");
    EXPECT_EQ(usual.getSelectMatrix({}, "NVK-02"), "Own");
    EXPECT_EQ(usual.getSelectMatrix({}, "NVK-03"), "Generic Type 9");
}

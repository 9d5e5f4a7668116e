/*
 * Builds, optimises and labels printer profiles through the engine wrapper while the test itself
 * plays the part that writes the profile. The fixture registers itself as the provider of printer
 * profile documents, so createPrinterProfile comes back to saveProfile, which hands over to the
 * function a test has put into save. What the engine makes of its answer is then read from the
 * return value, the status, the progress, the log and the written file. Progress is -1 whenever no
 * build is running.
 */
#include "Fixtures.h"
#include "support/TestedWorkflow.h"

#include "colour/LabColorValue.h"
#include "colour/SpectralColorValue.h"
#include "engine/PrinterProfileDocuments.h"
#include "engine/RefraxQString.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "records/LightingInfo.h"
#include "records/OBCInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/Exception.h"

#include <refrax/system.h>
#include <refrax/text.h>

#include <QImage>

#include <thread>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using YKCT::Patch;

// A document that writes a plain profile and answers as the test wants.
class Build : public testing::Test, public PrinterProfileDocuments {
protected:
    Build() {
        settings.profileWhitePointType = ProfileWhitePointType_Custom;
        settings.profileWhitePoint = {90, 2, 3};
    }
    // The workflow type is global, so a test that sets it would otherwise change the tests after
    // it.
    ~Build() override { TestedWorkflow::type = WorkflowType_Unknown; }

    bool saveProfile(const QString& target, TestChartInfo&, const ProfileSettingsInfo&, const LightingInfo&,
                     _YKProgressControlHandle* progress, RFStatus* result) override {
        return save(target, progress, result);
    }
    // Registers this object for as long as the optional holds a value. A test can reset it to see
    // the engine without a provider.
    std::optional<Provision<PrinterProfileDocuments>> documents{std::in_place, *this};

    // One empty patch is enough to pass the check for an empty chart. The status of the last build
    // stays in the fixture for the test to compare.
    bool build(const QList<Patch>& patches = {Patch()}) {
        return engine->createPrinterProfile(path, settings, lighting, chart, patches, status);
    }
    // Reads the white point back from the file, so it shows what was really written. Rounding
    // takes away the small loss of the profile's number format.
    double whiteL() const {
        YKCT::LabColorValue white;
        engine->getProfileWhitePoint(path, white);
        return std::round(white.L());
    }

    // By default a profile is written and the result left untouched, so a status of YK_OK after
    // the build was set by the engine.
    std::function<bool(const QString&, _YKProgressControlHandle*, RFStatus*)> save =
        [this](const QString&, _YKProgressControlHandle*, RFStatus*) {
            folder.save("built.icc", {});
            return true;
        };

    const ProfileFolder folder;
    const QString path = folder / "built.icc";
    RefraxSDKWrapper* const engine = RefraxSDKWrapper::getInstance();
    ProfileSettingsInfo settings;
    LightingInfo lighting;
    TestChartInfo chart;
    // Starts as a failure, so that a build which forgets to set the status does not pass for a
    // good one.
    RFStatus status = YK_FAILURE;
    LogFile log;
};

} // namespace

TEST_F(Build, GivesTheProfileItsWhitePoint) {
    EXPECT_TRUE(build());
    EXPECT_EQ(status, YK_OK);
    EXPECT_EQ(whiteL(), 90);
    EXPECT_THAT(log.takeLines(), ElementsAre("INFO  START profile creation in createPrinterProfile()",
                                             "INFO  Done with createPrinterProfile()"));
    // In this workflow the custom white point in the settings is ignored, and the lightness is 100
    // instead of 90.
    TestedWorkflow::type = WorkflowType_PrinterProfileEasy;
    EXPECT_TRUE(build());
    EXPECT_EQ(whiteL(), 100);
}

TEST_F(Build, FailsWhenTheWhitePointCannotBeWritten) {
    // The provider claims success, but the white point is written into the finished file
    // afterwards, and there is none.
    save = [](const QString&, _YKProgressControlHandle*, RFStatus*) { return true; }; // no file
    EXPECT_FALSE(build());
    EXPECT_EQ(status, 11);
}

TEST_F(Build, RefusesAnEmptyChart) {
    // The comma records a failure and still returns a value: an empty chart must be refused before
    // the provider is called at all.
    save = [](const QString&, _YKProgressControlHandle*, RFStatus*) { return ADD_FAILURE(), true; };
    EXPECT_FALSE(build({}));
    EXPECT_EQ(status, YK_BAD_PARAMETER);
    EXPECT_EQ(engine->getPrinterProfilingProgress(), -1);
}

TEST_F(Build, IsWatchedAndStoppedFromOutside) {
    // Stopping when nothing runs counts as success and leaves no line in the log.
    EXPECT_TRUE(engine->cancelPrinterProfileCreation());
    EXPECT_THAT(log.takeLines(), IsEmpty());
    save = [this](const QString&, _YKProgressControlHandle* progress, RFStatus* result) {
        EXPECT_EQ(engine->getPrinterProfilingProgress(), 0);
        // The call with a handle stores the new value and returns it, whereas the one without
        // arguments only asks.
        EXPECT_EQ(engine->getPrinterProfilingProgress(progress, 5), 5);
        // The request comes from another thread, as from a user interface during a build. Joining
        // it makes sure that it has arrived before the provider answers.
        std::thread([this] { EXPECT_TRUE(engine->cancelPrinterProfileCreation()); }).join();
        *result = YK_STOPPED;
        return true; // as documents answer
    };
    // The provider returned true, so it is the status that has to turn the stopped build into a
    // failure.
    EXPECT_FALSE(build());
    EXPECT_EQ(status, YK_STOPPED);
    EXPECT_EQ(engine->getPrinterProfilingProgress(), -1);
    EXPECT_THAT(log.takeLines(), Contains("ERROR  Sending <Cancel profile build> command successful"));
}

TEST_F(Build, LetsNothingOut) {
    // The program's own exceptions are logged with their text, others with a general line. Neither
    // kind may reach the caller.
    save = [](const QString&, _YKProgressControlHandle*, RFStatus*) -> bool {
        throw Exception(Exception::Failure, "no targets");
    };
    EXPECT_FALSE(build());
    EXPECT_THAT(log.takeLines(), Contains("INFO  no targets"));
    save = [](const QString&, _YKProgressControlHandle*, RFStatus*) -> bool { throw std::bad_alloc(); };
    EXPECT_FALSE(build());
    EXPECT_THAT(log.takeLines(), Contains("ERROR  Unknown Error createPrinterProfile"));

    // Takes the provider away. Both kinds of build then report that they are not supported, and no
    // progress is left behind.
    documents.reset();
    EXPECT_FALSE(build());
    EXPECT_EQ(status, YK_NOT_SUPPORTED);
    EXPECT_FALSE(engine->createOBCPrinterProfile(path, chart, settings, lighting, OBCInfo(), &status));
    EXPECT_EQ(status, YK_NOT_SUPPORTED);
    EXPECT_EQ(engine->getPrinterProfilingProgress(), -1);
}

// --- Optimisation

TEST_F(Build, OptimisesOnlyWithTheRightMeasurements) {
    Patch patch;
    patch.addMeasuredColor(IlluminationMode_M1, new YKCT::LabColorValue(50, 0, 0));
    // Runs an optimisation that has to fail, checks that no progress is left, and returns the
    // error text. The measurements are asked for in M2, while the patch holds M1 only.
    const auto optimize = [&](const QString& source, const QList<Patch>& patches) {
        QString error;
        EXPECT_FALSE(engine->optimizePrinterProfile(path, source, settings, chart, patches, error, IlluminationMode_M2,
                                                    WorkflowType_PrinterProfileOptimization, status));
        EXPECT_EQ(engine->getPrinterOptimizationProgress(), -1);
        return error;
    };
    // No patches at all is a fault of the call, so it shows in the status and not in a text for
    // the user.
    EXPECT_EQ(optimize(folder.save("own.icc", {}), {}), "");
    EXPECT_EQ(status, YK_BAD_PARAMETER);
    EXPECT_THAT(optimize(folder.save("own.icc", {}), {patch}).toStdString(),
                testing::StartsWith("The profile's measurement condition does not match"));
    // These entries mark the source as an OBC profile. It needs M0 and M2 together, so the same
    // patch is refused for another reason than above.
    const QMap<QString, QString> ofBrightPaper{{"CreatorApp", "Chromaforge"}, {"CreatorType", "OBCPrinter"}};
    EXPECT_THAT(optimize(folder.save("obc.icc", {.metadata = ofBrightPaper}), {patch}).toStdString(),
                testing::StartsWith("The measured data does not contain M0 and M2"));
}

// --- Metadata

TEST_F(Build, MarksProfilesAsOurs) {
    RFStatus result = YK_OK;
    // Without a map the earlier YK_OK has to be overwritten by a failure.
    engine->attachOBCPrinterMetadata(nullptr, result);
    EXPECT_EQ(result, YK_FAILURE);
    const EngineMap map(YKNameValueMapCreate());
    engine->attachOBCPrinterMetadata(map.get(), result);
    EXPECT_EQ(result, YK_OK);
    // Goes into the same map, so the expected entries are those of both calls. The umlaut checks
    // that names survive the way through the engine's text.
    engine->attachDeviceLinkMetadata(map.get(), "Gerät A", "B", result);
    const QMap<QString, QString> expected{{"CreatorApp", "Chromaforge"},
                                          {"CreatorType", "OBCPrinter"},
                                          {"DeviceLinkSourceProfileName", "Gerät A"},
                                          {"DeviceLinkDestinationProfileName", "B"}};
    EXPECT_EQ(RefraxUtilities::convertYKNameValueMapToQMap(map.get()), expected);
}

// --- Patches and previews

TEST_F(Build, LeavesPatchesAndPicturesAloneWithoutReason) {
    QList<Patch> patches{Patch()};
    QString error;
    // No colours wanted, a missing picture and an empty profile name are refused in turn, and the
    // list still holds its one patch afterwards.
    EXPECT_FALSE(engine->extractColorsFromImage(patches, "any.png", 0));
    EXPECT_FALSE(engine->extractColorsFromImage(patches, "missing.png", 3));
    EXPECT_FALSE(engine->generateSpotColorCorrection("", SpotColorCorrectionSize_5, {}, patches));
    EXPECT_EQ(patches.size(), 1);
    EXPECT_FALSE(engine->updateCmykPlusNProfile(patches, error));
    EXPECT_EQ(error, "");
    EXPECT_FALSE(engine->processForOBC(folder.save("own.icc", {.document = {}}), *std::make_unique<OBCInfo>()));

    // Drops what the calls above have logged, so that the line found below belongs to the preview.
    log.takeLines();
    EXPECT_FALSE(engine->initializeProfileSettingsPreview(folder / "missing.png"));
    QImage picture(3, 2, QImage::Format_RGB32);
    engine->updateProfileSettingsPreview(settings, picture, 0);
    EXPECT_EQ(picture.size(), QSize(3, 2));
    EXPECT_THAT(log.takeLines(),
                Contains("ERROR  Invalid parameter for RefraxSDKWrapper::updateProfileSettingsPreview()"));
}

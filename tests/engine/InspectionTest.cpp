/*
 * Checks what the engine wrapper reads from ICC profiles and pictures, and what it decides about
 * them. A test builds a profile with ProfileFolder, hands over its path and compares the answer.
 * The wrapper is a single instance shared by the tests, so the state of its error dialogs carries
 * over and is reset where a test counts on it. Message boxes are answered by a callback that also
 * records them. Profile and DisplayProfile are used directly, to show that opening a second file
 * leaves nothing of the first behind.
 */
#include "Fixtures.h"

#include "colour/LabColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "engine/GamutChecker.h"
#include "engine/Profile.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Delay.h"
#include "foundation/MessageBox.h"

#include <refrax/cxf3.h>
#include <refrax/display.h>

#include <QColorSpace>
#include <QTest>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Differs from ProfileFolder's default in the creator alone.
const QMap<QString, QString> foreign{{"CreatorApp", "Somebody"}};

// Each test gets a new folder but the same engine, so what one test changes in the engine is still
// there for the next.
class Inspection : public testing::Test {
protected:
    const ProfileFolder folder;
    RefraxSDKWrapper* const engine = RefraxSDKWrapper::getInstance();
};

} // namespace

TEST_F(Inspection, KnowsWhatAProfileIsFor) {
    // The class decides first, then for output profiles the colour space: five channels are CMYK
    // plus 1, eight are CMYK plus 4. Input profiles and gray output have no device type.
    const struct {
        cmsProfileClassSignature profileClass;
        cmsColorSpaceSignature space;
        int type;
    } cases[] = {
        {cmsSigDisplayClass, cmsSigRgbData, ProfileDeviceType_Display},
        {cmsSigInputClass, cmsSigRgbData, ProfileDeviceType_None},
        {cmsSigOutputClass, cmsSigRgbData, ProfileDeviceType_PrinterRGB},
        {cmsSigOutputClass, cmsSigCmykData, ProfileDeviceType_PrinterCMYK},
        {cmsSigOutputClass, cmsSig5colorData, ProfileDeviceType_PrinterCMYKPlus1},
        {cmsSigOutputClass, cmsSig8colorData, ProfileDeviceType_PrinterCMYKPlus4},
        {cmsSigOutputClass, cmsSigGrayData, ProfileDeviceType_None},
        {cmsSigLinkClass, cmsSigCmykData, ProfileDeviceType_DeviceLink},
    };
    // Each round overwrites any.icc, so the answer has to come from the file as it is now and not
    // from one remembered by path.
    for (const auto& [profileClass, space, type] : cases)
        EXPECT_EQ(engine->getProfileDeviceType(folder.save("any.icc", {profileClass, space})), type);
}

TEST_F(Inspection, KnowsTheApplicationsProfiles) {
    const auto isOwn = [&](const QMap<QString, QString>& metadata) {
        return engine->isProfileCreatedByChromaforge(folder.save("any.icc", {.metadata = metadata}));
    };
    // The value may be in any case but the key may not. For CreatorType, below, the case of the
    // value counts too.
    EXPECT_TRUE(isOwn({{"CreatorApp", "chromaforge"}}));
    EXPECT_FALSE(isOwn({{"creatorapp", "Chromaforge"}}));
    EXPECT_FALSE(isOwn({}));
    EXPECT_TRUE(engine->isOBCProfile(folder.save("obc.icc", {.metadata = {{"CreatorType", "OBCPrinter"}}})));
    EXPECT_FALSE(engine->isOBCProfile(folder.save("obc.icc", {.metadata = {{"CreatorType", "obcprinter"}}})));
}

TEST_F(Inspection, AnswersForFilesThatAreNoProfiles) {
    LogFile log;
    const QString path = folder / "missing.icc";
    EXPECT_EQ(engine->getProfileVersion(path), "0x0");
    EXPECT_EQ(engine->getProfileDeviceType(path), 0);
    // One line each from the version and the device type. The filter leaves open what error text
    // follows.
    EXPECT_EQ(log.takeLines().filter("ERROR  Failed to open profile: " + path + "; error: ").size(), 2);
    EXPECT_TRUE(engine->getProfileCreationTime(path).isNull());
    EXPECT_EQ(engine->getProfileDescFromProfile(path), "");
    EXPECT_EQ(engine->getProfileHandle(path, path), nullptr);
    // Holds a value already, so it shows that a failed read leaves the caller's list as it was.
    // The white point below does the same with its 1.
    QList<double> numbers{1};
    EXPECT_FALSE(engine->getChromaticAdaptationMatrixFromProfile(path, numbers));
    EXPECT_FALSE(engine->getLumiTagFromProfile(path, numbers));
    EXPECT_EQ(numbers, QList<double>{1});
    YKCT::LabColorValue white(1, 2, 3);
    EXPECT_FALSE(engine->getProfileWhitePoint(path, white));
    EXPECT_EQ(white.L(), 1);
    // Just one line since the last takeLines(): the queries between that call and
    // getProfileWhitePoint() fail without a word in this log.
    EXPECT_THAT(log.takeLines(), ElementsAre("INFO  Error calling YKEditableICCProfileFromPathCreate() in "
                                             "RefraxSDKWrapper::getProfileWhitePoint()"));
    EXPECT_FALSE(engine->setProfileWhitePoint(path, white));
    GamutChecker gamut;
    EXPECT_FALSE(gamut.setProfile(path));
    // False means "inside" as well as "no profile", so a caller has to go by the result of
    // setProfile().
    EXPECT_FALSE(gamut.isOutOfGamut(white));
}

TEST_F(Inspection, ReadsHeaderAndTags) {
    const QString profile = folder.save("any.icc", {});
    // ProfileFolder sets version 4.2, which the header holds as 0x04200000. The text drops the
    // leading zero.
    EXPECT_EQ(engine->getProfileVersion(profile), "0x4200000");
    EXPECT_FALSE(engine->containsLumiTag(profile));

    const QString sRGB = ProfilesDirectory::getInstance()->getRGBProfilePath();
    EXPECT_NE(engine->getProfileDescFromProfile(sRGB), "");
    QList<double> matrix;
    EXPECT_TRUE(engine->getChromaticAdaptationMatrixFromProfile(sRGB, matrix));
    // Three rows of three, as one flat list.
    EXPECT_EQ(matrix.size(), 9);
    QVector<YKCT::LabColorValue> inks;
    // An RGB profile has no inks beyond CMYK, so the answer is false and the list stays empty.
    EXPECT_FALSE(engine->getPlusNColorDataFromProfile(sRGB, inks));
    EXPECT_TRUE(inks.isEmpty());
}

// As a clock on the wall shows it, nine hours from Greenwich.
TEST_F(Inspection, TellsWhenAProfileWasMade) {
    // Kept to be put back at the end, because the time zone belongs to the whole process and later
    // tests would run in it.
    const QByteArray zone = qgetenv("TZ");
    // In a POSIX zone the sign is reversed: -9 means nine hours ahead of Greenwich.
    qputenv("TZ", "JST-9");
    // The C library keeps the zone it has read, so it must be told after each change of TZ.
    tzset();
    const QDateTime made = engine->getProfileCreationTime(folder.save("any.icc", {}));
    // The header holds UTC. Taken for local time it would be off by 9 * 3600 = 32400 seconds, far
    // beyond the 60 allowed for a slow run.
    EXPECT_LT(std::abs(made.secsTo(QDateTime::currentDateTime())), 60);
    EXPECT_EQ(made.timeSpec(), Qt::LocalTime);
    // A null array means TZ was not set at all, which is not the same as set but empty, so it is
    // removed again instead of set to "".
    zone.isNull() ? qunsetenv("TZ") : qputenv("TZ", zone);
    tzset();
}

TEST_F(Inspection, WritesTheWhitePoint) {
    const QString profile = folder.save("any.icc", {});
    YKCT::LabColorValue white;
    ASSERT_TRUE(engine->setProfileWhitePoint(profile, {95, 1, -4}));
    ASSERT_TRUE(engine->getProfileWhitePoint(profile, white));
    // Within 0.01, as the point has gone through the file and may come back rounded.
    EXPECT_NEAR(white.L(), 95, 0.01);
    EXPECT_NEAR(white.a(), 1, 0.01);
    EXPECT_NEAR(white.b(), -4, 0.01);
    EXPECT_TRUE(engine->isProfileCreatedByChromaforge(profile)); // the rest stays
}

// --- Whether a profile may be used

TEST_F(Inspection, SaysWhyAProfileDoesNotFit) {
    // Each of these differs from an acceptable profile in as little as possible, so the reason
    // given can only come from that difference.
    const QString rgb = folder.save("rgb.icc", {.space = cmsSigRgbData});
    const QString cmyk = folder.save("cmyk.icc", {});
    const QString bare = folder.save("bare.icc", {.document = {}});
    const QString display = folder.save("display.icc", {cmsSigDisplayClass, cmsSigRgbData, foreign});
    const QString ownDisplay = folder.save("own.icc", {.profileClass = cmsSigDisplayClass, .space = cmsSigRgbData});

    // For data analysis the colour space is not compared: rgb passes although CMYK is asked for,
    // while bare is refused for its missing CxF document. The OBC workflow refuses cmyk, which has
    // no CreatorType entry.
    const struct {
        QString profile;
        TestChartColorSpace space;
        eWorkflowType workflow;
        bool valid;
        const char* reason;
    } cases[] = {
        {cmyk, TestChartColorSpace_CMYK, WorkflowType_PrinterProfilePro, true, ""},
        {rgb, TestChartColorSpace_CMYK, WorkflowType_PrinterProfilePro, false,
         "Profile's color space is RGB, but CMYK was expected."},
        {cmyk, TestChartColorSpace_RGB, WorkflowType_PrinterQA, false,
         "Profile's color space is CMYK, but RGB was expected."},
        {rgb, TestChartColorSpace_CMYK, WorkflowType_DataAnalysis, true, ""},
        {bare, TestChartColorSpace_CMYK, WorkflowType_DataAnalysis, false,
         "This profile lacks CxF data\nand cannot be modified or optimized further."},
        {ownDisplay, TestChartColorSpace_Unset, WorkflowType_DisplayProfile, true, ""},
        {cmyk, TestChartColorSpace_CMYK, WorkflowType_PrinterProfileOBC, false,
         "This profile is not an OBC profile. Hence, cannot be used in this workflow."},
        {display, TestChartColorSpace_Unset, WorkflowType_DisplayProfile, false,
         "This profile was not created by Corvane\nand cannot be modified or optimized further."},
    };
    for (const auto& [profile, space, workflow, valid, reason] : cases) {
        // Without this a refusal in one case could hold back the box of the next, and shown would
        // stay empty.
        engine->onEnableProfileErrorDialogs();
        QString shown;
        // Answers in place of the user while it lives. Texts are appended, so a second box for the
        // same profile would make the comparison fail, and an empty text means that no box came
        // up.
        const MessageBox::ScopedAnswer user([&](QMessageBox& box) {
            shown += box.text();
            return QMessageBox::Ok;
        });
        EXPECT_EQ(engine->isProfileValid(profile, space, workflow), valid) << profile.toStdString() << workflow;
        EXPECT_EQ(shown, reason);
    }
}

TEST_F(Inspection, WarnsOnceAboutManyForeignProfiles) {
    // Shortens the application's delays to a tenth, since the last check below has to sit out the
    // quiet time after a box.
    const Delay::ScopedScale quick(0.1);
    const QString profile = folder.save("foreign.icc", {.metadata = foreign});
    int boxes = 0;
    const MessageBox::ScopedAnswer user([&](QMessageBox&) { return ++boxes, QMessageBox::Ok; });
    const auto drop = [&] {
        EXPECT_FALSE(engine->isProfileValid(profile, TestChartColorSpace_CMYK, WorkflowType_PrinterProfilePro));
        return boxes;
    };
    engine->onEnableProfileErrorDialogs();
    EXPECT_EQ(drop(), 1);
    EXPECT_EQ(drop(), 1); // refused all the same
    // Tries the profile again at each poll until a second box comes up. qWaitFor() handles events
    // in between, which timers need in order to fire.
    EXPECT_TRUE(QTest::qWaitFor([&] { return drop() == 2; }));
}

// --- An open profile

TEST_F(Inspection, OpensOneProfileAfterTheOther) {
    // Before anything is open the questions are answered with false.
    Profile profile;
    EXPECT_FALSE(profile.contains("CreatorApp", "Chromaforge"));
    YKColorSpace space = YK_UNDEFINED;
    EXPECT_FALSE(profile.getColorSpace(space));

    ASSERT_TRUE(profile.open(folder.save("own.icc", {})));
    EXPECT_TRUE(profile.contains("CreatorApp", "CHROMAFORGE"));
    EXPECT_FALSE(profile.contains("CREATORAPP", "Chromaforge"));
    EXPECT_TRUE(profile.getColorSpace(space));
    EXPECT_EQ(space, YK_CMYK);
    // Joins the CreatorApp entry already there, hence two.
    profile.appendToDictTag({{"Note", "kept"}});
    EXPECT_EQ(profile.dictionaryTag().size(), 2);

    ASSERT_TRUE(profile.open(folder.save("other.icc", {.metadata = foreign})));
    EXPECT_FALSE(profile.contains("CreatorApp", "Chromaforge"));
    // The whole dictionary is compared, so neither the first profile's creator nor the appended
    // Note may be left over.
    EXPECT_EQ(profile.dictionaryTag(), foreign);
    EXPECT_FALSE(profile.open(folder / "missing.icc"));
}

TEST_F(Inspection, ReadsTheAmbientLightOfADisplayProfile) {
    // The engine writes the document itself, so the profile carries parameters in the form the
    // engine reads.
    const EngineHandle<_YKProfileParams> params(YKProfileDisplayParamsCreate());
    YKProfileDisplayParamsSetAmbient(params.get(), 80);
    YKProfileDisplayParamsSetUseCIECAM02(params.get(), true);
    const EngineText document(YKMarshalProfileParamsToCxf3(params.get(), nullptr));
    const QString path = folder.save("display.icc", {.profileClass = cmsSigDisplayClass,
                                                     .space = cmsSigRgbData,
                                                     .document = fromEngineText(document.get()).toUtf8()});
    DisplayProfile profile;
    double lux = 0;
    ASSERT_TRUE(profile.open(path));
    // open() alone doesn't read the parameters. Until createProfileParamsRef() has run the answer
    // is false, and lux is set to -1 instead of keeping its 0.
    EXPECT_FALSE(profile.getAmbient(lux)); // not asked for yet
    EXPECT_EQ(lux, -1);
    ASSERT_TRUE(profile.createProfileParamsRef());
    EXPECT_TRUE(profile.getAmbient(lux));
    EXPECT_EQ(lux, 80);
    EXPECT_TRUE(profile.hasAmbientLightSmartControl());

    // Opening another file drops the parameters of the one before, so they have to be created
    // again.
    ASSERT_TRUE(profile.open(folder.save("bare.icc", {.document = {}})));
    EXPECT_EQ(profile.getProfileParamsRef(), nullptr);
    EXPECT_TRUE(profile.createProfileParamsRef()); // the engine's defaults
    // The ambient light and CIECAM02 set above are not among the defaults, so the control is off
    // here.
    EXPECT_FALSE(profile.hasAmbientLightSmartControl());
}

// --- Pictures

TEST_F(Inspection, ShowsAPictureAsAProfileWouldPrintIt) {
    LogFile log("DisplayLogger.txt");
    const QString profile = ProfilesDirectory::getInstance()->getRGBProfilePath();
    QImage image(4, 3, QImage::Format_RGB888);
    image.fill(QColor(200, 100, 50));
    ASSERT_TRUE(image.save(folder / "plain.tif"));
    EXPECT_TRUE(engine->transformImage(folder / "plain.tif", folder / "out.tif", profile).isNull());
    EXPECT_THAT(log.takeLines(), ElementsAre("ERROR  The image selected does not have an embedded profile.",
                                             "ERROR  Transform image failure params: Image [" + folder / "plain.tif" +
                                                 "] To profile [" + profile + "]"));
    EXPECT_FALSE(engine->extractProfileFromImage(folder / "plain.tif", folder / "out.icc"));

    // With a colour space set, Qt embeds its profile when it saves. That is all that tells this
    // picture from the refused one.
    image.setColorSpace(QColorSpace::SRgb);
    ASSERT_TRUE(image.save(folder / "tagged.tif"));
    const QPixmap shown = engine->transformImage(folder / "tagged.tif", folder / "out.tif", profile);
    // ASSERT, because a failed transform gives a null pixmap with no pixel to read.
    ASSERT_EQ(shown.size(), image.size());
    // From sRGB to the application's RGB profile and on to the screen the colour should hardly
    // move: red stays between 198 and 202.
    EXPECT_NEAR(shown.toImage().pixelColor(1, 1).red(), 200, 2);
    EXPECT_TRUE(engine->extractProfileFromImage(folder / "out.tif", folder / "out.icc"));
    // The picture written by transformImage() carries the profile it was converted to, not the one
    // it came with.
    EXPECT_EQ(engine->getProfileDescFromProfile(folder / "out.icc"), engine->getProfileDescFromProfile(profile));
}

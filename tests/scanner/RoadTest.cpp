// From a simulated scan to a saved profile, through the real window.

#include "shell/Memory.h"
#include "shell/Window.h"
#include "support/ScannerJudge.h"

#include "colour/ColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "foundation/SavedFiles.h"
#include "scanner/ScannerIccProfileView.h"
#include "scanner/ScannerLoadTargetView.h"
#include "scanner/ScannerProfileWorkflow.h"
#include "scanner/ScannerReferenceView.h"
#include "scanner/ScannerTargetView.h"
#include "scanner/TargetImage.h"
#include "widgets/HeadsUpHelpWidget.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QGraphicsView>
#include <QLabel>
#include <QMimeData>
#include <QSlider>
#include <QTemporaryDir>
#include <zlib.h>

namespace {

using simulation::Placement;
using simulation::Scanner;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Target = simulation::ScannerTarget;

// Indexed by Target::Kind, so the order must follow that enumeration.
constexpr eScannerTargetType types[] = {ScannerTargetType_CorvaneReflective, ScannerTargetType_QuintColorReflective,
                                        ScannerTargetType_Swatchbay24, ScannerTargetType_SwatchbaySG};

// Walks the scanner workflow as a user does: load a scan, crop it if needed, refer to a reference
// file, build the profile. Message boxes are answered at once and their texts gathered in
// messages. A test calls told() before a step to drop older messages, and after it to see just
// what that step said.
class ScannerRoad : public WindowTest {
protected:
    // A reference is remembered in the settings per target type, so those left by an earlier test
    // are removed before the window shows the scanner pages.
    ScannerRoad() {
        for (const ScannerTarget& target : ScannerTarget::allTargetTypes())
            ChromaforgeSettings::getInstance()->remove(target.referenceKey);
        QSettings().setValue("ShowScannerGuiHint", false);
        WorkflowSettings::getInstance()->setSaveToUserFodler(true);
        WorkflowSettings::getInstance()->setSaveToSystemFodler(false);
        // Begins in a CMYK printer workflow, so that the click below has to switch to RGB, which
        // the first test checks.
        WorkflowModel::setWorkflowType(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
        click("btnScannerProfiling");
    }

    // Events are processed before the page is looked up, so that it has reacted to being shown.
    // The result is null if the window has no such page.
    template<class Page>
    Page* pageAt(eWorkflowStep step) {
        window->onWorkflowButtonPressed(step);
        QCoreApplication::processEvents();
        return window->findChild<Page*>();
    }
    static ScannerProfileWorkflow& workflow() { return *WorkFlow::getScannerProfileInstance(); }
    // Both are needed: the patches have been read, and the page shows no complaint about the crop.
    bool isCropped() { return workflow().hasTargetColor() && !isShown("messageWidget"); }
    // Empties the list as it returns it, so a second call gives just what came in between.
    std::vector<std::string> told() { return std::exchange(messages, {}); }

    // Qt emits activated only for a user's choice, so it is emitted by hand. What the choice of
    // type said is dropped, while messages about the scan itself stay for the caller. A failed
    // ASSERT leaves this function but not the test that called it.
    void load(const simulation::Scan& scan, eScannerTargetType type) {
        auto* const page = pageAt<ScannerLoadTargetView>(WorkflowStep_ScannerLoadTarget);
        auto* const chooser = part<QComboBox>("cbTargetType");
        emit chooser->activated(chooser->findData(int(type)));
        told();
        ASSERT_TRUE(scan.saveTiff(scanPath.toStdString()));
        page->loadImage(scanPath);
        QCoreApplication::processEvents();
    }

    void cropByHand(const simulation::Scan& scan) {
        click("btnEraseCrop");
        click("btnManualCrop");
        auto* const view = part<QGraphicsView>("imgGraphicsView");
        // Corners count left before right and top before bottom: 0 is top left, 1 top right, 2
        // bottom left, 3 bottom right. They are in scan pixels, which mapFromScene turns into
        // places in the viewport at the present zoom.
        for (const int corner : {2, 0, 3, 1})
            QTest::mouseClick(view->viewport(), Qt::LeftButton, {},
                              view->mapFromScene(scan.corners[corner][0], scan.corners[corner][1]));
        // The fourth click completes the marks, so no cursor of the cropping may be left behind.
        EXPECT_EQ(QGuiApplication::overrideCursor(), nullptr);
    }

    // The page is opened before the file is written, because C++17 evaluates the called expression
    // before its arguments. A reference that gets overwritten here is therefore still the old one
    // when its page appears.
    void refer(const Target& target, const QString& name = "reference.txt") {
        pageAt<ScannerReferenceView>(WorkflowStep_ScannerReference)->loadReference(writeReference(target, name));
    }
    // A name ending in .txt gives plain text, since zlib's mode T writes without compressing;
    // another ending, as in batch.2009.mrf, gives a gzip file. A file of the same name is
    // overwritten, which some tests use to change a reference already loaded.
    QString writeReference(const Target& target, const QString& name = "reference.txt") const {
        const QString path = folder.filePath(name);
        const std::string text = target.reference();
        const gzFile file = gzopen(path.toUtf8().constData(), name.endsWith(".txt") ? "wbT" : "wb");
        EXPECT_GT(gzwrite(file, text.data(), unsigned(text.size())), 0);
        gzclose(file);
        return path;
    }

    // The saved profile
    std::string build() {
        // Opens the last page, starts the build and handles events until the model is done, for at
        // most two minutes. The tests take an empty name to mean that no profile was made.
        IccProfileModel* const model = pageAt<ScannerIccProfileView>(WorkflowStep_IccScannerProfile)->profileModel();
        click("createProfileButton");
        EXPECT_FALSE(isShown("cancelProfileButton")) << "such a build runs to its end";
        EXPECT_TRUE(QTest::qWaitFor([&] { return !model->isProfileCreationInProgress(); }, 120000));
        // A test may build several times under one name. The question about overwriting is
        // answered with Yes and dropped here, so that told() returns just the messages that
        // matter.
        std::erase_if(messages, [](const std::string& text) { return text.find("already exists") != text.npos; });
        return model->getLastProfileCreatedFileName().toStdString();
    }

    // Must stay ahead of scanPath, whose initializer uses it: members are initialized in the order
    // of their declaration.
    const QTemporaryDir folder;
    const QString scanPath = folder.filePath("scan.tif");
    std::vector<std::string> messages;

private:
    // Says Yes wherever a box offers it and Ok otherwise, so no box waits for a user. Declared
    // after messages, it is destroyed before them, and no late box can write into a list that is
    // gone.
    const MessageBox::ScopedAnswer _answer{[this](QMessageBox& box) {
        messages.push_back(box.text().toStdString());
        return box.standardButtons() & QMessageBox::Yes ? QMessageBox::Yes : QMessageBox::Ok;
    }};
};

// Each kind of target comes twice, once found automatically despite dust and a slight or large
// turn, once marked by hand, and with 8 bits in one case and 16 in the other. The automatic case
// must come first, because the second one relies on the reference it leaves behind.
TEST_F(ScannerRoad, LeadsFromEveryKindOfScanToATrueProfile) {
    EXPECT_EQ(WorkflowModel::getColorSpace(), TestChartColorSpace_RGB);
    const struct {
        Target::Kind kind;
        Placement placement;
        int bits;
        bool byHand;
    } cases[] = {
        {Target::IT8, {.degrees = 0.3, .dust = 100}, 8, false},
        {Target::IT8, {.scale = 0.6}, 16, true},
        {Target::HCT, {.degrees = -0.3, .dust = 100}, 16, false},
        {Target::HCT, {.scale = 0.6}, 8, true},
        {Target::Chart24, {.scale = 0.5, .degrees = 93, .dust = 100}, 8, false},
        {Target::Chart24, {.scale = 0.5, .degrees = -4}, 16, true},
        {Target::Chart140, {.scale = 0.5, .degrees = 177, .dust = 100}, 16, false},
        {Target::Chart140, {.scale = 0.5, .degrees = 270}, 8, true},
    };
    for (const auto& [kind, placement, bits, byHand] : cases) {
        SCOPED_TRACE(testing::Message() << kind << (byHand ? " by hand" : ""));
        const Scanner scanner{.bits = bits};
        const Target target(kind);
        const simulation::Scan scan = scanner.scan(target, placement);
        load(scan, types[kind]);
        // What the automatic search said about this scan is dropped, as here the clicks have to
        // succeed.
        if (byHand) {
            told();
            cropByHand(scan);
        }
        ASSERT_TRUE(isCropped());
        // IT8 and HCT references are remembered.
        EXPECT_EQ(workflow().referenceModel().isLoaded(), byHand && kind <= Target::HCT);
        // Skipped in the second case of IT8 and of HCT, which still has the reference loaded in
        // the first. The other two kinds need theirs chosen again.
        if (!workflow().referenceModel().isLoaded()) {
            refer(target);
            EXPECT_TRUE(isShown("btnSelectReference")) << "it may have been the wrong one";
        }
        const std::string profile = build();
        ASSERT_THAT(told(), IsEmpty());
        EXPECT_TRUE(isShown("lblDeltaEAll") && !isShown("scanResultsWidget"));
        const auto* const note = window->findChild<ScannerIccProfileView*>()->findChild<QLabel*>("savedNote");
        EXPECT_TRUE(note->isVisible() && note->text().contains("Assign it"));
        EXPECT_EQ(text("lblInGamut"), "100.00%");
        EXPECT_TRUE(RefraxSDKWrapper::isProfileCreatedByChromaforge(QString::fromStdString(profile)));

        const ScannerJudge judge(profile);
        const double onChart = judge.meanDeltaE2000(scanner, target);
        // Another batch of the HCT target, whose patches the profile was not built from. It shows
        // how well the profile does between the colours it has met.
        const double unseen = judge.meanDeltaE2000(scanner, Target(Target::HCT, 1));
        // Keeps the errors in the test report. Kind and depth together make a distinct key for
        // each case; a repeated key would replace the value recorded before.
        RecordProperty(std::to_string(kind) + '_' + std::to_string(bits),
                       std::to_string(onChart) + ' ' + std::to_string(unseen));
        EXPECT_LE(onChart, 1);
        // The smallest chart leaves more of the colour space to interpolation, hence its wider
        // limit.
        EXPECT_LE(unseen, kind == Target::Chart24 ? 2.5 : 1.5);
        EXPECT_EQ(judge.version, 4);
    }

    QFile log(FileUtility::getInstance()->getLoggerPath() + Customization::instance()->productName() +
              "ScannerLogger.txt");
    ASSERT_TRUE(log.open(QIODevice::ReadOnly));
    EXPECT_FALSE(log.readAll().contains("reference file: ")) << "none is missed before it was chosen";

    // The page must notice that its workflow is gone, and not go on offering the data of the
    // former one.
    WorkFlow::newWorkFlow(WorkflowType_DisplayProfile); // while the profile's page is shown
    auto* const page = window->findChild<ScannerIccProfileView*>();
    EXPECT_FALSE(page->isDataComplete());
    page->hide();
}

// A faulty scan has to fail twice: the automatic search shows the message widget, and marks set by
// hand at the right corners are refused with exactly one message that names the cause.
TEST_F(ScannerRoad, SaysWhatIsWrongWithAScan) {
    const Target it8(Target::IT8);
    const struct {
        Target::Kind kind;
        Scanner scanner;
        Placement placement;
        const char* message;
    } cases[] = {
        {Target::IT8, {}, {.isMirrored = true}, "may be reversed"},
        {Target::IT8, {}, {.scale = 3, .isMirrored = true}, "may be reversed"},
        {Target::IT8, {}, {.degrees = 180}, "upside down"},
        {Target::IT8, {.exposure = 0.4}, {}, "gamma"},
        {Target::HCT, {}, {.degrees = 180}, "Please rotate"},
        {Target::Chart24, {}, {.scale = 0.4, .degrees = 90, .isMirrored = true}, "Please rotate"},
        {Target::Chart24, {}, {.scale = 0.4, .isMirrored = true}, "Please rotate"},
        {Target::Chart140, {}, {.scale = 0.4, .degrees = 180, .isMirrored = true}, "Please rotate"},
    };
    for (const auto& [kind, scanner, placement, message] : cases) {
        SCOPED_TRACE(message);
        simulation::Scan scan = scanner.scan(Target(kind), placement);
        scan.pixelsPerInch = 200;
        load(scan, types[kind]);
        EXPECT_TRUE(isShown("messageWidget"));
        // Drops what loading said, so that the list compared below holds only the answer to the
        // marks.
        told();
        cropByHand(scan);
        EXPECT_FALSE(workflow().hasTargetColor());
        EXPECT_THAT(told(), ElementsAre(HasSubstr(message)));
    }
    // The last scan above was refused, so the profile page has to name the crop marks as what is
    // missing.
    const auto* const lastPage = pageAt<ScannerIccProfileView>(WorkflowStep_IccScannerProfile);
    EXPECT_THAT(lastPage->profileModel()->missingStep().toStdString(), HasSubstr("crop marks"));

    // Charts loaded as the wrong type: 140 patches taken for 24, then 24 taken for an IT8 target.
    // The latter message names 80 ppi, which is the 200 ppi of scale 1 times 0.4.
    load(Scanner().scan(Target(Target::Chart140), {.scale = 0.4}), ScannerTargetType_Swatchbay24);
    EXPECT_TRUE(isShown("messageWidget"));
    load(Scanner().scan(Target(Target::Chart24), {.scale = 0.4}), types[Target::IT8]);
    EXPECT_TRUE(isShown("messageWidget"));
    EXPECT_THAT(told(), testing::Contains(HasSubstr("resolution of 80 ppi")));

    // An IT8 target lying on its side is not found at first. One turn by the button must be enough
    // for it to be cropped without a click.
    load(Scanner().scan(it8, {.degrees = 90}), types[Target::IT8]);
    EXPECT_FALSE(isCropped());
    click("btnRotateAntiClockwise");
    EXPECT_TRUE(isCropped());
    told();

    const QString damaged = folder.filePath("damaged.tif");
    // Cut down to 9000 bytes, the copy ends long before its pixels do. It is loaded directly,
    // since load() would write a new scan first.
    ASSERT_TRUE(QFile::copy(scanPath, damaged) && QFile::resize(damaged, 9000));
    window->findChild<ScannerLoadTargetView*>()->loadImage(damaged);
    EXPECT_THAT(told(), ElementsAre(HasSubstr("Failed to create target image")));
    EXPECT_TRUE(isCropped()) << "the scan before it is still there";
    EXPECT_EQ(text("lblFilename"), "scan.tif");
}

// Cameras and photo programs write what they like.
TEST_F(ScannerRoad, FindsThePatchesWhateverTheFileSaysOfItsResolution) {
    const struct {
        Target::Kind kind;
        double scale, told;
    } cases[] = {{Target::IT8, 3, 72}, {Target::IT8, 3, 0}, {Target::IT8, 1, 96}, {Target::HCT, 1, 30000}};
    // The name told hides the fixture's told() inside this loop.
    for (const auto& [kind, scale, told] : cases) {
        SCOPED_TRACE(told);
        simulation::Scan scan = Scanner().scan(Target(kind), {.scale = scale});
        // Loads the same pixels with another resolution written into the file, and returns the
        // scanned green of the patches that have a colour.
        const auto greensAt = [&](double resolution) {
            scan.pixelsPerInch = resolution;
            load(scan, types[kind]);
            std::vector<double> greens;
            for (const YKCT::Patch& patch : workflow().patches())
                if (YKCT::ColorValue* rgb = nullptr; patch.targetColor(rgb))
                    greens.push_back(rgb->coordinates()[1]);
            return greens;
        };
        // Has to come first, because greensAt overwrites the resolution that the scan came with.
        const std::vector<double> right = greensAt(scan.pixelsPerInch);
        // Without this, two empty lists would agree below and the test would pass with no patch
        // found.
        ASSERT_FALSE(right.empty());
        EXPECT_THAT(greensAt(told), testing::Pointwise(testing::DoubleNear(2), right));
    }
}

// Its ramp lies as near to the crop marks, in pixels, as that of others.
TEST_F(ScannerRoad, FindsTheGreysOfALargerTarget) {
    // Sets the scale so that the marks lie 1520 or 2000 pixels apart, and lays out the grey ramp
    // anew at distances fixed in pixels. Dividing by scale turns those pixels back into the
    // target's own units.
    for (const double betweenMarks : {1520, 2000}) {
        SCOPED_TRACE(betweenMarks);
        Target target(Target::IT8);
        const auto [left, bottom] = target.corners[2];
        const double width = target.corners[3][0] - left, scale = betweenMarks / width;
        // At 1520 pixels a step is (1520 + 90) / 25 = 64.4 pixels. The first grey is then centred
        // 64.4 - 45 = 19.4 pixels right of the left mark, and the last one as far left of the
        // right mark.
        const double step = (width + 90 / scale) / 25;
        // The 24 greys follow the 264 colour patches, so they have the indexes 264 to 287.
        for (int i = 0; i < 24; ++i) {
            Target::Patch& grey = target.patches[264 + i];
            grey.centre = {left - 45 / scale + (i + 1) * step, bottom + 60 / scale};
            grey.size = {step, 70 / scale};
        }
        for (const bool isMirrored : {false, true}) {
            simulation::Scan scan = Scanner().scan(target, {.scale = scale, .isMirrored = isMirrored});
            scan.pixelsPerInch = 200;
            load(scan, types[Target::IT8]);
            told();
            cropByHand(scan);
            EXPECT_EQ(isCropped(), !isMirrored);
            const QList<YKCT::Patch> greys = workflow().patches().mid(264);
            // Bounded by the patches found, so a mirrored scan that was refused and has none is
            // passed over.
            for (int i = 0; i < greys.size(); ++i) {
                YKCT::ColorValue* rgb = nullptr;
                ASSERT_TRUE(greys[i].targetColor(rgb));
                EXPECT_NEAR(rgb->coordinates()[1], Scanner().rgb(target.patches[264 + i].reflectance)[1], 2);
            }
        }
        // The mirrored scan comes last and its load emptied the list, so this is what its marks
        // brought up.
        EXPECT_THAT(told(), ElementsAre(HasSubstr("may be reversed")));
    }
}

TEST_F(ScannerRoad, FindsATurnedChartAlsoWhenTheSystemHasCleanedItsTemporaryFolder) {
    load(Scanner().scan(Target(Target::Chart24), {.scale = 0.4}), types[Target::Chart24]);
    // Turning makes the image in use differ from the file on disk, so the search cannot simply
    // start from that file again.
    click("btnRotateAntiClockwise");
    TargetImage& scan = *workflow().targetImage();
    const QList<QPoint> found = scan.cropPoints();
    ASSERT_EQ(found.size(), 4);
    // Removes the whole temporary folder. The search that follows must find the same four points
    // without anything that was stored there.
    ASSERT_TRUE(QDir(FileUtility::getTemporaryPath()).removeRecursively());
    EXPECT_TRUE(scan.autoCrop());
    EXPECT_EQ(scan.cropPoints(), found);
}

// Changes the file behind the program's back in two ways: first it is overwritten with a 16-bit
// scan before cropping, then it is replaced by an equal file before the build.
TEST_F(ScannerRoad, NoticesThatTheFileIsAnotherScanByNow) {
    const Target chart(Target::Chart24);
    const simulation::Scan scan = Scanner().scan(chart, {.scale = 0.4});
    load(scan, types[Target::Chart24]);
    ASSERT_TRUE(isCropped());
    ASSERT_TRUE(Scanner{.bits = 16}.scan(chart, {.scale = 0.4}).saveTiff(scanPath.toStdString()));
    told();
    cropByHand(scan);
    EXPECT_THAT(told(), ElementsAre(HasSubstr("has changed")));
    EXPECT_FALSE(isCropped());

    load(scan, types[Target::Chart24]);
    refer(chart);
    pageAt<ScannerIccProfileView>(WorkflowStep_IccScannerProfile);
    EXPECT_TRUE(part<QAbstractButton>("createProfileButton")->isEnabled());
    const std::string another = folder.filePath("another.tif").toStdString(); // which then takes its place
    ASSERT_TRUE(scan.saveTiff(another));
    // On POSIX systems rename puts the new file in the place of the old one. The pixels are the
    // same, yet the program must treat it as changed and refuse to build.
    ASSERT_EQ(std::rename(another.c_str(), scanPath.toStdString().c_str()), 0);
    click("createProfileButton");
    EXPECT_THAT(text("label_5"), HasSubstr("has changed"));
    EXPECT_FALSE(part<QAbstractButton>("createProfileButton")->isEnabled());
}

// Marks that are off by a whole patch, or by half of one, still enclose a regular grid, but its
// fields then meet the wrong patches or the borders between them. Such a grid must be refused,
// even on a noisy, dusty and unevenly lit scan.
TEST_F(ScannerRoad, RefusesAGridThatIsOffThePatches) {
    // Distance between neighbouring patches in pixels at scale 1, indexed by Target::Kind.
    constexpr double pitches[] = {50, 36, 140, 60};
    // In patches: how far the left, top, right and bottom marks are moved
    constexpr std::array<double, 4> slips[] = {{1, 0, 1, 0}, {-1, 0, -1, 0}, {0, 1, 0, 1}, {0, -1, 0, -1},
                                               {1, 0, 0, 0}, {0, -1, 0, 0},  {0, 0, 1, 0}, {0.5, 0, 0.5, 0}};
    constexpr std::pair<Target::Kind, double> scans[] = {
        {Target::IT8, 0.6}, {Target::IT8, 2}, {Target::HCT, 0.6}, {Target::Chart24, 0.6}, {Target::Chart140, 0.6}};
    for (const auto& [kind, scale] : scans) {
        simulation::Scan scan =
            Scanner{.noise = 6}.scan(Target(kind), {.scale = scale, .border = 100, .dust = 1000, .unevenness = 0.1});
        // Leaves the file without a resolution that could help to judge the grid.
        scan.pixelsPerInch = 0;
        load(scan, types[kind]);
        const auto isTaken = [&](const std::array<double, 4>& slip) {
            simulation::Scan marked = scan;
            for (int corner = 0; corner < 4; ++corner) {
                // Corner 1, top right, takes slip[2] for x and slip[1] for y. An IT8 scan at scale
                // 0.6 moves by 0.6 * 50 = 30 pixels for a slip of 1.
                marked.corners[corner][0] += scale * pitches[kind] * slip[corner % 2 * 2];
                marked.corners[corner][1] += scale * pitches[kind] * slip[corner / 2 * 2 + 1];
            }
            told();
            cropByHand(marked);
            // A refusal has to be explained, and a grid that is taken must raise no message.
            EXPECT_EQ(told().empty(), isCropped());
            return isCropped();
        };
        // A tenth of a patch, 3 pixels for IT8 at scale 0.6, is what an unsteady hand may miss by
        // and must be accepted.
        EXPECT_TRUE(isTaken({0.1, -0.1, 0.1, 0.1})) << kind;
        for (const auto& slip : slips)
            EXPECT_FALSE(isTaken(slip)) << kind << testing::PrintToString(slip);
    }
}

// An overexposed scan still gives a profile, with advice beside it. A reference from another batch
// gives none, until the right one is loaded, and then the advice has to disappear too.
TEST_F(ScannerRoad, AdvisesOnClippingAndOnAnotherBatchsReference) {
    const Target target(Target::IT8);
    const simulation::Scan bright = Scanner{.exposure = 2.2}.scan(target);
    load(bright, types[Target::IT8]);
    cropByHand(bright);
    refer(target);
    EXPECT_NE(build(), "");
    EXPECT_THAT(text("lblScanResults"), HasSubstr("highlight areas"));

    load(Scanner().scan(target), types[Target::IT8]);
    refer(Target(Target::IT8, 1));
    told();
    EXPECT_EQ(build(), "");
    EXPECT_THAT(told(), ElementsAre(HasSubstr("don't match the reference file")));
    refer(target);
    EXPECT_NE(build(), "");
    EXPECT_FALSE(isShown("lblScanResults"));
}

TEST_F(ScannerRoad, FilesAreUsedAsTheyAreByNow) {
    const Target target(Target::IT8);
    Target paler = target;
    // Lifts dark patches more than light ones: 0 becomes 0.08, 0.5 becomes 0.53 and 1 becomes
    // 0.98. A profile built with this reference therefore shows a different grey.
    for (Target::Patch& patch : paler.patches)
        for (double& share : patch.reflectance)
            share = 0.9 * share + 0.08;
    const auto saveScan = [&](const QString& path, const Scanner& scanner) {
        EXPECT_TRUE(scanner.scan(target).saveTiff(path.toStdString()));
        return path;
    };
    const QString anywhere = folder.path() + "/chosen/";
    QDir().mkpath(anywhere);
    // Sums up a build in one text that differs between the two files: the rounded lightness of
    // middle grey, or the page's message if the button has been disabled.
    const auto grey = [&] {
        const std::string profile = build();
        return part("createProfileButton")->isEnabled()
                   ? std::to_string(std::lround(ScannerJudge(profile).lab({128, 128, 128}).L))
                   : text("label_5");
    };
    const Memory memories[] = {
        {.name = "the reference",
         .files = {writeReference(target, "one.txt"), writeReference(paler, "other.txt")},
         .folder = anywhere,
         .choose =
             [&](const QString& path) {
                 // Loads the scan anew each time, so that the reference is the only thing that
                 // differs between the builds.
                 load(Scanner().scan(target), types[Target::IT8]);
                 pageAt<ScannerReferenceView>(WorkflowStep_ScannerReference)->loadReference(path);
             },
         .use = grey},
        {.name = "the scan",
         .files = {saveScan(folder.filePath("one.tif"), {}), saveScan(folder.filePath("other.tif"), {.gamma = 1.8})},
         .folder = anywhere,
         .choose =
             [&](const QString& path) {
                 // Unlike load(), this neither writes a scan nor picks a target type; the file at
                 // path is read as it stands.
                 pageAt<ScannerLoadTargetView>(WorkflowStep_ScannerLoadTarget)->loadImage(path);
                 refer(target);
             },
         .use = grey,
         .whenMadeAnew = "has changed"},
    };
    for (const Memory& memory : memories)
        memory.expectTheRightContent(messages);
}

// A reference renamed after the build must be found again under its new name. As its content is
// the same, the profile step stays green.
TEST_F(ScannerRoad, ShowsARenamedReferenceByItsName) {
    const Target target(Target::IT8);
    load(Scanner().scan(target), types[Target::IT8]);
    refer(target);
    ASSERT_NE(build(), "");
    ASSERT_TRUE(QFile::rename(folder.filePath("reference.txt"), folder.filePath("2505.txt")));
    const auto* const page = pageAt<ScannerReferenceView>(WorkflowStep_ScannerReference);
    EXPECT_EQ(page->findChild<QLabel*>("lblReferenceFileName")->text(), "2505.txt");
    EXPECT_TRUE(part<WorkflowButton>("_iccScannerProfileButton")->property("isGreen").toBool());
}

// The green mark and the shown results must vanish as soon as the reference or a setting no longer
// matches the profile. The steps build on each other, since reference.txt is overwritten again and
// again under the same name.
TEST_F(ScannerRoad, AProfileIsOfWhatThePagesShow) {
    const Target target(Target::IT8), other(Target::IT8, 1);
    const auto isDone = [this](const char* step) {
        return window->findChild<WorkflowButton*>(step)->property("isGreen").toBool();
    };
    load(Scanner().scan(target), types[Target::IT8]);
    refer(other);
    told();
    EXPECT_EQ(build(), "");
    // Nothing is loaded again here, so the build itself has to read the new content.
    writeReference(target); // the right batch, saved under the name of the wrong one
    EXPECT_NE(build(), "");
    EXPECT_FALSE(isShown("lblScanResults"));
    EXPECT_TRUE(isDone("_iccScannerProfileButton"));

    auto* const version = part<QComboBox>("versionComboBox");
    emit version->activated(version->currentIndex());
    EXPECT_TRUE(isDone("_iccScannerProfileButton")) << "a look into the list changes nothing";
    // Switches between the entries 0 and 1 of the list.
    const int former = version->currentIndex(), another = 1 - former;
    version->setCurrentIndex(another);
    // setCurrentIndex alone does not emit activated, so the user's choice has to be signalled as
    // well.
    emit version->activated(another);
    EXPECT_FALSE(isDone("_iccScannerProfileButton"));
    EXPECT_FALSE(isShown("lblDeltaEAll"));
    EXPECT_NE(build(), "");

    writeReference(other);
    // Announces the changed file while the profile page stays open; the page must drop its results
    // without being entered again.
    emit SavedFiles::instance()->changed();
    EXPECT_FALSE(isDone("_iccScannerProfileButton")) << "while the page is open";
    EXPECT_FALSE(isShown("lblDeltaEAll"));
    told();

    // Now the file holds a reference for another type of target. Opening its page must report this
    // and forget the measured colours, not keep those of the former content.
    writeReference(Target(Target::HCT));
    pageAt<ScannerReferenceView>(WorkflowStep_ScannerReference);
    EXPECT_THAT(told(), ElementsAre(AllOf(HasSubstr("reference.txt has changed"), HasSubstr("must agree"))));
    EXPECT_EQ(text("lblReferenceFileName"), "?");
    EXPECT_FALSE(isDone("_scannerReferenceButton"));
    EXPECT_FALSE(workflow().hasMeasuredColor());
    emit version->activated(former); // the next test begins with it
}

// The dropped file has an ending in capitals and a letter outside ASCII in its name, and both must
// survive the way to the page.
TEST_F(ScannerRoad, TakesADroppedScanAndLetsAMarkBeDraggedWhileZoomed) {
    load(Scanner().scan(Target(Target::Chart24), {.scale = 0.4, .border = 80}), types[Target::Chart24]);
    const QString capitals = folder.filePath("Scan ü.TIF");
    ASSERT_TRUE(QFile::rename(scanPath, capitals));
    QMimeData data;
    data.setUrls({QUrl::fromLocalFile(capitals)});
    QDragEnterEvent enter({}, Qt::CopyAction, &data, Qt::LeftButton, {});
    QDropEvent drop({}, Qt::CopyAction, &data, Qt::LeftButton, {});
    // The drag has to enter before it can drop. sendEvent delivers at once, so the events and
    // their data may live on the stack.
    for (QEvent* const event : std::initializer_list<QEvent*>{&enter, &drop})
        QCoreApplication::sendEvent(window->findChild<ScannerLoadTargetView*>(), event);
    EXPECT_EQ(text("lblFilename"), "Scan ü.TIF");
    ASSERT_TRUE(isCropped());

    auto* const view = part<QGraphicsView>("imgGraphicsView");
    const double fitted = view->transform().m11();
    // Each step of the slider enlarges by 1.05, so 3 steps give about 1.158 times the fitted
    // scale.
    part<QSlider>("zoomSlider")->setValue(3);
    EXPECT_NEAR(view->transform().m11() / fitted, 1.05 * 1.05 * 1.05, 1e-6);

    const QPoint before = workflow().targetImage()->cropPoints()[0];
    const QPoint from = view->mapFromScene(before), to = view->mapFromScene(before + QPoint(3, 0));
    QTest::mousePress(view->viewport(), Qt::LeftButton, {}, from);
    // QTest::mouseMove cannot hold a button down, so the move is made by hand with the left button
    // pressed.
    QMouseEvent move(QEvent::MouseMove, to, view->viewport()->mapToGlobal(to), Qt::NoButton, Qt::LeftButton, {});
    QCoreApplication::sendEvent(view->viewport(), &move);
    QTest::mouseRelease(view->viewport(), Qt::LeftButton, {}, to);
    ASSERT_TRUE(isCropped());
    // Positions are rounded to whole viewport pixels, hence the tolerance. It stays below the 3
    // pixels dragged, so a mark that did not move would fail.
    EXPECT_NEAR(workflow().targetImage()->cropPoints()[0].x(), before.x() + 3, 2);
}

TEST_F(ScannerRoad, EveryCornerHasItsExample) {
    for (const ScannerTarget& target : ScannerTarget::allTargetTypes())
        for (const auto corner : {CropMark_TopLeft, CropMark_TopRight, CropMark_BottomLeft, CropMark_BottomRight})
            EXPECT_TRUE(QFile::exists(target.getIT8CropMarkImage(corner))) << target.typeName << corner;
}

TEST_F(ScannerRoad, ThePageOfTheCropMarksShowsTheirPixels) {
    load(Scanner().scan(Target(Target::Chart24), {.scale = 0.4}), types[Target::Chart24]);
    auto* const page = pageAt<ScannerTargetView>(WorkflowStep_ScannerTarget);
    auto* const view = page->findChild<QGraphicsView*>();
    const QTransform fitted = view->transform();
    // The first click shows one scan pixel per screen pixel, the second returns to the fitted
    // view.
    for (const QTransform& expected : {QTransform(), fitted}) {
        page->findChild<QAbstractButton*>("zoomButton")->click();
        EXPECT_EQ(view->transform(), expected);
    }
    // Choosing to move the picture must end manual cropping and take its cursor away.
    page->findChild<QAbstractButton*>("manualCropButton")->click();
    page->findChild<QAbstractButton*>("moveButton")->click();
    EXPECT_EQ(page->cursor().shape(), Qt::ArrowCursor);
}

// Scanned green and reference lightness of each patch
QList<QPointF> pairsOf(const QList<YKCT::Patch>& patches) {
    // Patches that lack either colour are left out, so the size of the list also tells how many
    // were matched. The conditions must keep their order, since measured is filled by the second
    // and used by the third.
    QList<QPointF> pairs;
    for (const YKCT::Patch& patch : patches) {
        YKCT::ColorValue *rgb = nullptr, *lab = nullptr;
        YKCT::MeasuredColorValue* measured = nullptr;
        if (patch.targetColor(rgb) && patch.measuredColorByIndex(0, measured) && measured->colorValue(YK_LAB, lab))
            pairs += {rgb->coordinates()[1], lab->coordinates()[0]};
    }
    return pairs;
}

TEST_F(ScannerRoad, MeetsEveryReferenceWithThePatchesAsScanned) {
    const Target hct(Target::HCT), it8(Target::IT8);
    load(Scanner().scan(hct), types[Target::HCT]);
    refer(hct);
    const QList<QPointF> first = pairsOf(workflow().patches());
    EXPECT_EQ(first.size(), 540);
    // Loading the same reference twice must neither add to the pairs nor change them.
    refer(hct);
    EXPECT_EQ(pairsOf(workflow().patches()), first);

    load(Scanner().scan(it8), types[Target::IT8]);
    Target older = it8, tooShort = it8;
    // Takes the last 3 of 22 patches from each of the first 8 rows, which leaves 288 - 24 = 264.
    // It goes from the last row up, so that the indexes of the rows still to come stay valid.
    for (int row = 7; row >= 0; --row)
        older.patches.erase(older.patches.begin() + 22 * row + 19, older.patches.begin() + 22 * (row + 1));
    tooShort.patches.resize(240);
    refer(older);
    const QList<QPointF> few = pairsOf(workflow().patches());
    refer(it8, "A.txt");
    const QList<QPointF> all = pairsOf(workflow().patches());
    ASSERT_EQ(few.size(), 264);
    ASSERT_EQ(all.size(), 288);
    // The patches missing from the older reference must not shift the others: each of its pairs
    // has to turn up among the full set.
    EXPECT_TRUE(std::ranges::all_of(few, [&](const QPointF& pair) { return all.contains(pair); }));
    EXPECT_THAT(told(), IsEmpty());

    // Two references that do not fit, one too short and one for another target. Both must be
    // refused with a message, while A.txt stays loaded, shown and remembered.
    refer(tooShort, "B.txt");
    EXPECT_THAT(told(), ElementsAre(HasSubstr("240 colors.\nTarget scan specifies 288")));
    refer(hct, "C.txt");
    EXPECT_THAT(told(), ElementsAre(HasSubstr("must agree with the target type")));
    EXPECT_EQ(text("lblReferenceFileName"), "A.txt");
    EXPECT_EQ(text("_scannerReferenceTitleLabel"), "A");
    EXPECT_TRUE(window->findChild<WorkflowButton*>("_scannerReferenceButton")->property("isGreen").toBool());
    EXPECT_EQ(pairsOf(workflow().patches()), all);
    EXPECT_EQ(ChromaforgeSettings::getInstance()->getYKReflectiveReference({}), folder.filePath("A.txt"));

    // Neither name ends in .txt, so writeReference compresses both. The label must keep the inner
    // dot and the capitals.
    for (const char* name : {"batch.2009.mrf", "BATCH.MRF"}) {
        refer(it8, name);
        EXPECT_EQ(text("lblReferenceFileName"), name);
    }
    load(Scanner().scan(it8), ScannerTargetType_KodakReflective);
    EXPECT_EQ(workflow().patches().size(), 264);
}

// As on a laptop
TEST_F(WindowTest, TheHintAboutScansIsWholeInALowWindow) {
    // Uses WindowTest directly, because the constructor of ScannerRoad turns this hint off and has
    // already clicked the button.
    QSettings().setValue("ShowScannerGuiHint", true);
    window->showNormal();
    window->resize(1085, 700);
    click("btnScannerProfiling");
    const auto* const hint = window->findChild<HeadsUpHelpWidget*>();
    // The hint may appear some time after the click, so events are handled until it does or the
    // wait runs out.
    ASSERT_TRUE(QTest::qWaitFor([&] { return hint && hint->isVisible(); }));
    // A visible line must be at least as tall as its text needs at the width it was given;
    // otherwise words would be cut off.
    for (const QLabel* const line : hint->findChildren<QLabel*>())
        EXPECT_TRUE(!line->isVisible() || line->height() >= line->heightForWidth(line->width()))
            << line->text().toStdString();
}

} // namespace

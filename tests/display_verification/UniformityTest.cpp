/*
 * Drives the display uniformity pages from the choice of a grid to the result, with a simulated
 * instrument and simulated light in the corners of the screen. A test calls chooseGrid, then
 * startRun, then goOn or single key presses, and afterwards compares the cells of the grid, the
 * saved files, the message boxes and the step marks. The corners belong to the simulated world and
 * the files to the workspace, so both outlive a test: the constructor deletes the files and the
 * destructor makes the light even again. The last three tests ask the model and the surface
 * directly.
 */
#include "Verifying.h"

#include "colour/PatchVec.h"
#include "colour/XYZColorValue.h"
#include "display/options/MultipleDisplaySelectorWidget.h"
#include "display/verification/DisplayUniformityMeasurementView.h"
#include "display/verification/DisplayUniformityModel.h"
#include "display/verification/DisplayUniformitySelectView.h"
#include "display/verification/UniformitySurface.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/EngineCall.h"
#include "files/Cxf3MeasurementFile.h"
#include "foundation/SavedFiles.h"
#include "records/DisplaySelector.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/cxf3.h>
#include <refrax/display.h>
#include <simulation/world.h>

#include <QDialog>
#include <QDir>
#include <QLabel>
#include <QTest>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class Uniformity : public Verifying {
protected:
    Uniformity() {
        QDir(WorkspaceUtilities::getDisplayUniformityMeasurementsPath()).removeRecursively();
        window->makePages(WorkflowType_DisplayUniformity);
        measuringPage = pageOf<DisplayUniformityMeasurementView>();
        // Adds one entry per signal, so a test can compare the number and order of the marks as
        // well as their values.
        QObject::connect(measuringPage, &VerificationMeasurementView::sgWorkflowStepSetGreen,
                         [this](eWorkflowStep, bool isDone) { marks += isDone; });
    }
    ~Uniformity() override { corners = {1, 1, 1, 1}; }

    // Index 0 of the box is the 3x3 grid and index 1 the 5x5 grid, so the comparison with 5 serves
    // as the index. The display's name has to be there before the page is left. A failed assertion
    // ends this helper but not the test that called it.
    void chooseGrid(int size) {
        part<QAbstractButton>("btnDisplayUniformity")->click();
        ASSERT_TRUE(waitFor([this] { return !text("displayNameTitleLabel").empty(); }));
        choose("cbGridType", size == 5);
        click("_nextButton");
    }

    static QDir folder(int size) { return WorkspaceUtilities::getDisplayUniformityMeasurementsPath(size); }
    static QStringList files(int size) { return folder(size).entryList(QDir::Files); }
    QList<QLabel*> cells() const { return part("_dataGrid")->findChildren<QLabel*>(); }

    // A reference into the simulation: an assignment changes what the instrument reads from then
    // on, also between two runs of one test.
    std::array<double, 4>& corners = simulation::world().settings.corners;
    DisplayUniformityMeasurementView* measuringPage = nullptr;
    QList<bool> marks;
};

TEST_F(Uniformity, ADarkCornerIsFoundWhereItIs) {
    // Cells are counted row by row from the top left. Corner 1 is the top right, cell 2 of a 3x3
    // grid; corner 2 is the bottom left, cell 4 * 5 = 20 of a 5x5 grid; corner 0 is cell 0.
    for (const auto& [size, corner, cell] : {std::tuple{3, 1, 2}, {5, 2, 20}, {3, 0, 0}}) {
        SCOPED_TRACE(cell);
        // The 3x3 grid comes twice, and its second run would otherwise find the file of the first
        // and count two.
        folder(size).removeRecursively();
        corners = {1, 1, 1, 1};
        corners[corner] = 0.88;
        chooseGrid(size);
        startRun();
        ASSERT_TRUE(goOn());
        ASSERT_EQ(files(size).size(), 1);
        click("_nextButton");
        for (const int level : {2, 1, 0}) {
            choose("_cbGreyLevels", level);
            ASSERT_EQ(cells().size(), size * size);
            // Red must mark the dark cell and no other. A corner with 0.88 of the light is 12%
            // below the rest, at all three grey levels.
            for (int i = 0; i < size * size; ++i)
                EXPECT_EQ(cells()[i]->styleSheet().contains("255, 0, 0"), i == cell) << i;
            EXPECT_THAT(cells()[cell]->text().toStdString(), HasSubstr("∆: 12%"));
        }
    }
    EXPECT_THAT(marks, ElementsAre(true, true, true));
    EXPECT_THAT(boxes, ElementsAre());
}

TEST_F(Uniformity, ALookAtTheFirstPageCostsNothing) {
    chooseGrid(3);
    startRun();
    ASSERT_TRUE(goOn());
    // The measurement page is the visible one at this moment, so the first page is looked up among
    // all widgets. Its signal tells whether a choice made there takes back the finished
    // measurement.
    QObject::connect(pageOf<DisplayUniformitySelectView>(), &DisplayUniformitySelectView::sgWorkflowStepSetGreen,
                     [this](eWorkflowStep step, bool isDone) {
                         if (step == WorkflowStep_DisplayUniformityMeasurement)
                             marks += isDone;
                     });
    click("_backButton");
    // This is the grid that was measured. Neither choosing it again nor renaming the profile may
    // add a mark; the 5x5 grid further down does add one, because the measurement does not fit it.
    choose("cbGridType", 0);
    QTest::qWait(1); // the page looks for its display
    const QString renamed = QFileInfo(profile()).path() + "/Renamed.icc";
    ASSERT_TRUE(QFile::rename(profile(), renamed));
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(shown("displayProfileLabel")->property("text"), "Renamed.icc");
    EXPECT_THAT(marks, ElementsAre(true));
    choose("cbGridType", 1);
    EXPECT_THAT(marks, ElementsAre(true, false));
    EXPECT_THAT(boxes, ElementsAre()) << "they are in a file";
    choose("cbGridType", 0);
}

TEST_F(Uniformity, ARunThatIsNotCompletedLeavesNothing) {
    chooseGrid(3);
    // Four ways to end a run early: Escape, going back twice, a measurement that fails, and an
    // instrument that is pulled out. Unplugging stands last because the endings before it need the
    // instrument.
    const std::function<void()> endings[] = {
        [] { press(Qt::Key_Escape); },
        [] {
            press(Qt::Key_Left);
            press(Qt::Key_Left);
        },
        [] {
            operate("lucern3", "fail Measure 63 times=3");
            press(Qt::Key_Space);
        },
        [] { operate("lucern3", "unplug"); },
    };
    for (const auto& end : endings) {
        startRun();
        press(Qt::Key_Space);
        // The first measurement has to be finished before the run is broken off, so that there are
        // readings which could wrongly be saved.
        ASSERT_TRUE(waitFor([] { return isButtonEnabled("nextButton"); }));
        end();
        ASSERT_TRUE(waitFor([] { return !page(); }));
    }
    operate("lucern3", "plug");
    // One mark per ending, and none of them reports the step as done.
    EXPECT_THAT(marks, ElementsAre(false, false, false, false));
    EXPECT_THAT(files(3), ElementsAre());
}

TEST_F(Uniformity, AnotherMonitorIsNotMeasuredInItsPlace) {
    chooseGrid(3);
    DisplaySelector* const selector = DisplaySelector::getInstance();
    const QList<DisplayInfo> connected = selector->getDisplayList();
    QList<DisplayInfo> exchanged = connected;
    // Only the number of the display changes while the rest of its entry stays, so the page has to
    // notice the exchange by that number.
    exchanged[0].displayId = 1;
    selector->setDisplayList(exchanged);
    ASSERT_TRUE(waitFor([this] { return shown("btnStartMeasurement") != nullptr; }));
    shown<QAbstractButton>("btnStartMeasurement")->click();
    // The selector is shared by the whole program, so the real list is put back before anything is
    // checked.
    selector->setDisplayList(connected);
    EXPECT_FALSE(page());
    EXPECT_THAT(boxes, ElementsAre("The display is no longer connected."));
}

TEST_F(Uniformity, AnInstrumentThatIsLiftedDoesNotMakeAnEvenScreen) {
    chooseGrid(3);
    startRun();
    // The instrument now reads one fixed colour whatever the screen shows, as if it did not lie on
    // the screen. The command with "probe" further down lets it follow the screen again.
    operate("lucern3", "screen 30 30 30");
    press(Qt::Key_Space);
    ASSERT_TRUE(waitFor([this] { return !boxes.isEmpty(); }));
    EXPECT_THAT(boxes.first().toStdString(), HasSubstr("look the same"));
    operate("lucern3", "screen probe");
    ASSERT_TRUE(goOn());
    // The repeated measurement goes through without a second message.
    EXPECT_EQ(boxes.size(), 1);
    click("_nextButton");
    // The readings from before the message must have been replaced. Comparing the end of the text
    // keeps a value such as 250, which also begins with 2, from being taken for 2.
    for (const QLabel* const cell : cells())
        EXPECT_FALSE(cell->text().endsWith("Luminance: 2")) << "that of the room, not of the screen";
}

// The folder has no room, or belongs to somebody else.
TEST_F(Uniformity, ReadingsThatCouldNotBeSavedAreShownAndKept) {
    chooseGrid(3);
    startRun();
    ASSERT_TRUE(goOn()); // an even screen, in a file
    // The second run differs from the saved one in cell 2, which later tells whether the grid
    // shows the readings in memory or those in the file.
    corners[1] = 0.88;
    const QString path = folder(3).path();
    const QString aside = path + ".aside";
    ASSERT_TRUE(QDir().rename(path, aside) && QFile(path).open(QFile::WriteOnly)); // also root can't write there
    startRun();
    ASSERT_TRUE(goOn());
    // Emptying the list here keeps this message out of what is counted later.
    EXPECT_THAT(std::exchange(boxes, {}), ElementsAre("Unable to save the measurements."));
    // From here on saving is possible again, and the file of the even screen is back in its place.
    ASSERT_TRUE(QFile::remove(path) && QDir().rename(aside, path));

    const auto corner = [&] {
        choose("_cbGreyLevels", 0);
        return cells()[2]->text().toStdString();
    };
    // The user refuses to give up the readings, so each change tried below has to be undone or
    // left out.
    answer = [](const QMessageBox&) { return QMessageBox::No; };
    click("_backButton");
    // Makes one change and returns how many questions about unsaved readings it raised: 1 means
    // that the user was asked once, 0 that nothing was at stake.
    const auto asked = [this](const auto& change) {
        boxes.clear();
        change();
        return boxes.filter("have not been saved").size();
    };
    EXPECT_EQ(asked([&] { choose("cbGridType", 1); }), 1);
    EXPECT_EQ(shown<QComboBox>("cbGridType")->currentIndex(), 0);
    DisplayInfo other = DisplaySelector::getInstance()->getDisplayList().first();
    // The old number is kept as the expected one, since after the refusal the measured display
    // must still be the current one.
    const int measured = std::exchange(other.displayId, 1);
    EXPECT_EQ(
        asked([&] { emit shown<MultipleDisplaySelectorWidget>("multipleDisplayWidget")->displaySelected(other); }), 1);
    EXPECT_EQ(DisplaySelector::getInstance()->getCurrentDisplayIndex(), measured);
    click("_nextButton");
    EXPECT_EQ(asked([&] { shown<QAbstractButton>("btnStartMeasurement")->click(); }), 1);
    EXPECT_FALSE(page());
    // The import opens a modal dialog and does not return before it is closed. The timer fires
    // inside the dialog's own event loop, enters the file of the even screen and accepts.
    QTimer::singleShot(0, window.get(), [even = folder(3).filePath(files(3).first())] {
        auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        ASSERT_TRUE(dialog);
        dialog->findChild<QWidget*>("fileNameEdit")->setProperty("text", even);
        dialog->accept();
    });
    EXPECT_EQ(asked([this] { measuringPage->onImportButtonPressed(WorkflowStep_DisplayUniformityMeasurement); }), 1);
    click("_nextButton");
    // Had one of the refused changes, or the file, replaced the readings, cell 2 would no longer
    // show 12%.
    EXPECT_THAT(corner(), HasSubstr("∆: 12%"));
    EXPECT_EQ(asked([this] { window->onHomeButtonClicked(); }), 0) << "there was room for them by now";
}

TEST_F(Uniformity, SaysAtOnceThatTheDiffuserIsInTheWay) {
    chooseGrid(3);
    startRun();
    operate("lucern3", "diffuser on");
    // No key has been pressed yet: the hint comes from the position of the diffuser alone, and the
    // next button stays locked until it is turned away.
    ASSERT_TRUE(says("Please turn the diffuser away"));
    EXPECT_FALSE(isButtonEnabled("nextButton"));
    operate("lucern3", "diffuser off");
    ASSERT_TRUE(says("orange ring"));
    ASSERT_TRUE(goOn());
    EXPECT_EQ(files(3).size(), 1);
}

TEST_F(Uniformity, TheInstrumentsButtonCountsAsNext) {
    chooseInstrument(DeviceSettings::SONDOR_DEVICE_NAME);
    chooseGrid(3);
    operate("Sondor", "tile");
    // The condition is polled, so it also does the work: it clicks the calibration button while
    // that is shown, until the start button takes its place.
    ASSERT_TRUE(waitFor([this] {
        if (auto* const calibrate = shown<QAbstractButton>("btnCalibrate"))
            calibrate->click();
        return shown("btnStartMeasurement") != nullptr;
    }));
    startRun();
    // A picture from before the press is the measure: once the page looks different, the
    // instrument's button has been taken as a step forward.
    const QImage waiting = page()->grab().toImage();
    operate("Sondor", "sheet"); // off its tile
    operate("Sondor", "press");
    ASSERT_TRUE(waitFor([&] { return page()->grab().toImage() != waiting; }));
    ASSERT_TRUE(goOn());
    click("_nextButton");
    for (const int level : {0, 1, 2}) {
        choose("_cbGreyLevels", level);
        // Cell 4 is the centre of the 3x3 grid, with which the others are compared, so it carries
        // no difference of its own.
        for (int i = 0; i < 9; ++i)
            EXPECT_EQ(cells()[i]->text().contains("∆: 0%"), i != 4) << i;
    }
}

TEST_F(Uniformity, IsSavedAlsoWhileTheWindowIsMinimised) {
    chooseGrid(3);
    startRun();
    QHideEvent minimised;
    QSpontaneKeyEvent::setSpontaneous(&minimised);
    // A hide event from the window system is spontaneous, unlike one caused by a change of page.
    // It goes through notify because sendEvent would clear that flag.
    qApp->notify(measuringPage, &minimised);
    ASSERT_TRUE(goOn());
    ASSERT_EQ(files(3).size(), 1);

    // Neither a file of another grid nor a damaged one shows as a result.
    const QString path = folder(3).filePath(files(3).first());
    DisplayUniformityModel other;
    other.setGridType(UniformityGrid_5x5);
    EXPECT_FALSE(other.loadAssetFile(path));
    // The result page reads the file again, so cutting it in half after the run is enough to make
    // loading fail.
    ASSERT_TRUE(QFile::resize(path, QFileInfo(path).size() / 2));
    click("_nextButton");
    EXPECT_THAT(boxes, ElementsAre("Unable to load the measurements."));
}

TEST_F(Uniformity, ReadsAlsoFilesThatHoldWhiteOnly) {
    // Derives from the file class to reach its handle and its write method, and builds a file with
    // a single set of colours, without any grey levels.
    class WhiteFile : public Cxf3MeasurementFile {
    public:
        WhiteFile()
            : Cxf3MeasurementFile(defaultLog()) {}
        bool saveWhite(const QString& path, int count) {
            QVector<_YKColor*> colors;
            QList<YKCT::Patch> patches;
            for (int i = 0; i < count; ++i) {
                patches += YKCT::Patch();
                // The luminance falls by one from patch to patch, 100, 99, 98 and so on, so a
                // value tells which cell it belongs to.
                patches.last().addMeasuredColor(IlluminationMode_Emissive, new YKCT::XYZColorValue(95, 100. - i, 108));
            }
            RFStatus status = YK_OK;
            const EngineHandle<_YKProfileParams> params(YKProfileDisplayParamsCreate(&status));
            CxfMessage message;
            YKCT::PatchVec(patches).ykMeasurements(IlluminationMode_Emissive, YK_XYZ, colors);
            YKCxf3AddColors(_handle, engineText("UniformityMeasurement").get(), colors.constData(), colors.size(),
                            params.get(), message.out(), &status);
            return status == YK_OK && write(path);
        }
    };
    const QString path = folder(3).filePath("old.duxf");
    DisplayUniformityModel model;
    model.setGridType(UniformityGrid_5x5);
    // A fresh object per file keeps the 25 colours of this one out of the next.
    ASSERT_TRUE(WhiteFile().saveWhite(path, 25));
    EXPECT_FALSE(model.loadWhiteFile(path));
    // A refused file leaves the model's grid as it was, while the accepted one with 9 colours
    // turns the 5x5 model into a 3x3 one.
    EXPECT_EQ(model.cellCount(), 25);
    ASSERT_TRUE(WhiteFile().saveWhite(path, 9));
    EXPECT_TRUE(model.loadWhiteFile(path));
    ASSERT_EQ(model.cellCount(), 9);
    // Cell 8 was written with 100 - 8 = 92.
    EXPECT_NEAR(model.light(8, GrayLevel_White)->luminance, 92, 0.01);
    EXPECT_FALSE(model.light(8, GrayLevel_Gray));
}

TEST_F(Uniformity, EqualMonitorsKeepTheirFilesApart) {
    // The files are empty, so the choice cannot rest on their contents. Studio must get neither
    // the files of Studio(2) and Studio Pro nor the one ending in "old".
    for (const char* const name :
         {"uni_Studio_20120301_090000", "uni_Studio_20120302_140509", "uni_Studio(2)_20130101_000000",
          "uni_Studio Pro_20140101_000000", "uni_A_B_20120302_140509", "My Desk", "uni_Studio_old",
          "uni_Studio_99990101_000000", "uni_Ahead_99990101_000000"}) // made while the clock was wrong
        ASSERT_TRUE(QFile(folder(3).filePath(name) + ".duxf").open(QFile::WriteOnly));
    DisplayUniformityModel model;
    // A date in the future loses against a plausible one, as for Studio, but is taken when there
    // is no other, as for Ahead. The slash of A/B stands as an underscore in the file name. Pro
    // finds nothing, although Studio Pro contains it.
    for (const auto& [display, file] : {std::pair{"Studio", "uni_Studio_20120302_140509"},
                                        {"Studio(2)", "uni_Studio(2)_20130101_000000"},
                                        {"A/B", "uni_A_B_20120302_140509"},
                                        {"Desk", "My Desk"},
                                        {"Ahead", "uni_Ahead_99990101_000000"},
                                        {"Pro", ""}}) {
        model.setDisplaySelected(display, 0);
        EXPECT_EQ(QFileInfo(model.newestFile()).completeBaseName().toStdString(), file);
    }
}

TEST(UniformitySurface, GoesThroughItsNodes) {
    const UniformitySurface surface({100, 100, 88, 100, 100, 100, 106, 100, 100}, 3);
    // Neighbouring nodes lie 41 steps apart, so three of them need 2 * 41 + 1 = 83 points, and the
    // centre is at 41.
    ASSERT_EQ(surface.size(), 83);
    EXPECT_EQ(surface.height(41, 41), 0);
    // Heights are measured from the centre value, and the largest deviation gets 50. Here 88 is 12
    // below 100 and becomes -50, and 106 is 6 above and becomes 6 / 12 * 50 = 25.
    EXPECT_NEAR(surface.height(0, 82), -50, 1e-9);
    EXPECT_NEAR(surface.height(82, 0), 25, 1e-9);
    EXPECT_EQ(surface.valueAt(-50), 88);
    QVector<double> even(25, 6500);
    // Scaling by the largest deviation would blow this rounding noise up to the full height. Value
    // 3 is the node at 3 * 41 = 123 in the first row.
    even[3] += 1e-9;
    EXPECT_EQ(UniformitySurface(even, 5).height(0, 123), 0) << "an even display is flat";
}

} // namespace

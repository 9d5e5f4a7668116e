/*
 * Checks the quality test of a display, from the choice of a reference to the verdict and its
 * trend, on a simulated monitor and instrument. Most tests first make a profile with
 * profileTheDisplay, which ends on the reference page; verdict then measures and ends on the
 * report, and backToReference returns. The record of the reference page's model holds the
 * reference and the measured patches, and the tests read it after each step. Files are changed
 * behind the program's back and SavedFiles then signals it. Choices and message answers are
 * played, and a timer accepts modal dialogs.
 */
#include "Verifying.h"

#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "display/options/MultipleDisplaySelectorWidget.h"
#include "display/verification/DisplayQAMeasurementView.h"
#include "display/verification/DisplayQAModel.h"
#include "display/verification/DisplayQAReferenceView.h"
#include "display/verification/DisplayQATrendingFile.h"
#include "display/verification/TrendingCurvePlot.h"
#include "files/Cxf3MeasurementFile.h"
#include "foundation/FileUtility.h"
#include "foundation/FullDisk.h"
#include "foundation/SavedFiles.h"
#include "records/DisplayProfileUtil.h"
#include "records/DisplaySelector.h"
#include "records/PrintingConditions.h"
#include "records/TestChartInfo.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/display.h>
#include <simulation/world.h>

#include <QDialog>
#include <QDir>
#include <QLabel>
#include <QScopeGuard>
#include <QTest>
#include <QToolTip>
#include <lcms2.h>

#include <cmath>

using testing::ElementsAre;
using testing::HasSubstr;
using Trend = DisplayQATrendingFile;

namespace {

class Quality : public Verifying {
protected:
    // Trends are files that outlast a test, and a test that counts points has to start with none.
    Quality() { QDir(WorkspaceUtilities::getDisplayQATrendingPath()).removeRecursively(); }

    // Ends on the reference page with 24 patches. A failed ASSERT leaves just this function, so
    // callers wrap it in ASSERT_NO_FATAL_FAILURE to stop as well.
    void profileTheDisplay() {
        goToMeasurement("btnDisplayProfiling");
        start();
        ASSERT_TRUE(goOn());
        makeProfileAndVerify();
    }
    void makeProfileAndVerify() {
        click("_nextButton");
        // The new profile is known by its path differing from this one. The button has to be
        // enabled too, or the click on it would do nothing.
        const QString former = profile();
        click("createProfileButton");
        ASSERT_TRUE(waitFor([&] { return profile() != former && part("_displayQAButton")->isEnabled(); }));
        click("_displayQAButton");
        ASSERT_TRUE(waitFor([this] { return record().referencePatches.size() == 24; }))
            << boxes.join('\n').toStdString();
        // Messages from the profiling don't belong to what the tests count.
        boxes.clear();
    }

    // From the reference page to the report
    std::string verdict() {
        // Has to start on the reference page and ends two pages further, on the report. A second
        // verdict therefore needs backToReference in between.
        click("_nextButton");
        startRun();
        EXPECT_TRUE(goOn());
        click("_nextButton");
        return shown("_resultsPassFailValLabel")->property("text").toString().toStdString();
    }
    void backToReference() const {
        click("_backButton");
        click("_backButton");
    }

    const DisplayQAReferenceInfo& record() const { return pageOf<DisplayQAReferenceView>()->model().record(); }

    // Gives three zeros if the patch has no first measurement or no Lab value. The order of the
    // conditions matters, since the measurement is used only after the first call has found it.
    static QVector<double> lab(const YKCT::Patch& patch) {
        YKCT::MeasuredColorValue* measurement = nullptr;
        YKCT::ColorValue* value = nullptr;
        return patch.measuredColorByIndex(0, measurement) && measurement->colorValue(YK_LAB, value)
                   ? value->coordinates()
                   : QVector<double>(3);
    }

    // What the monitor's light is by the simulation itself, adapted to D50 by another library.
    static cmsCIELab trueLab(const YKCT::Patch& patch) {
        // The curves of the graphics card: 256 entries of 16 bits for one channel after the other.
        // Level 128 of green is entry 256 + 128 = 384, and dividing by 257 brings 65535 to 255,
        // the scale that drive expects.
        std::array<unsigned short, 3 * 256> table;
        int count = table.size();
        YKGetLUTs(0, table.data(), &count);
        const auto light = [&](const QVector<double>& rgb) {
            simulation::Triple levels;
            for (int channel = 0; channel < 3; ++channel)
                levels[channel] = table[256 * channel + qRound(rgb[channel])] / 257.;
            const simulation::PanelDrive panel = simulation::world().monitor->drive(levels);
            const auto [X, Y, Z] = simulation::xyz(
                simulation::Display(simulation::world().settings.display).emission(panel.rgb, panel.backlight));
            return cmsCIEXYZ{X, Y, Z};
        };
        YKCT::ColorValue* target = nullptr;
        patch.targetColor(YK_RGB, target);
        // White goes through the same curves as the color, so a white point made by the curves is
        // part of the comparison.
        const cmsCIEXYZ white = light({255, 255, 255}), color = light(target->coordinates());
        cmsCIEXYZ adapted;
        // Adapting from the display's white to D50 also scales the luminance: the white becomes
        // D50 itself with Y 1, whatever its cd/m2, and so gets L 100.
        cmsAdaptToIlluminant(&adapted, &white, cmsD50_XYZ(), &color);
        cmsCIELab result;
        // Without a white point given, lcms2 refers to D50, which is what the color was adapted
        // to.
        cmsXYZ2Lab(nullptr, &result, &adapted);
        return result;
    }

    // Works on the curves as they are, so changes add up from call to call. The entries are
    // visited in order, channel by channel. The result has to stay between 0 and 1 to fit into 16
    // bits.
    static void changeCurves(const std::function<double(int channel, double level)>& change) {
        std::array<unsigned short, 3 * 256> table;
        int count = table.size();
        YKGetLUTs(0, table.data(), &count);
        for (int i = 0; i < count; ++i)
            table[i] = qRound(65535 * change(i / 256, table[i] / 65535.));
        YKSetLUTs(0, table.data(), count);
    }
};

TEST_F(Quality, AFreshProfilePassesAndADriftedDisplayFails) {
    ASSERT_NO_FATAL_FAILURE(profileTheDisplay());
    EXPECT_EQ(verdict(), "PASS");
    ASSERT_EQ(record().measuredPatches.size(), 24);
    double sum = 0;
    for (int i = 0; i < 24; ++i) {
        // Three colors are compared for each patch: what the instrument read, what the reference
        // wants, and what the simulation says is shown.
        const QVector<double> read = lab(record().measuredPatches[i]), wanted = lab(record().referencePatches[i]);
        const cmsCIELab truth = trueLab(record().referencePatches[i]), measured{read[0], read[1], read[2]},
                        reference{wanted[0], wanted[1], wanted[2]};
        // The reading agrees with the simulation, so the verdict rests on the display and not on
        // errors of the instrument.
        EXPECT_LT(cmsDeltaE(&truth, &measured), 0.2) << i;
        sum += cmsDeltaE(&truth, &reference);
    }
    shown<QAbstractButton>("btnAddToTrending")->click();
    click("_nextButton");
    const auto points = window->findChild<TrendingCurvePlot*>()->points();
    ASSERT_EQ(points.size(), 1);
    // The average in the trend is that of the simulation's colors against the reference, worked
    // out by the other library.
    EXPECT_NEAR(points.first().averageDeltaE, sum / 24, 0.03);
    // From the trend back to the report, where backToReference expects to start.
    click("_backButton");

    backToReference();
    // A level of 0.5 becomes 0.567, which takes a display from gamma 2.2 to 1.8.
    changeCurves([](int, double level) { return std::pow(level, 1.8 / 2.2); });
    EXPECT_EQ(verdict(), "FAIL") << "gamma 1.8 in place of 2.2";
    backToReference();
    changeCurves([](int channel, double level) {
        constexpr double warmer[] = {1, 0.94, 0.84};
        // The exponent undoes the change before, 1.8 / 2.2 times 2.2 / 1.8 being 1. What remains
        // is less green and still less blue, so the white alone is wrong.
        return std::pow(level, 2.2 / 1.8) * warmer[channel];
    });
    EXPECT_EQ(verdict(), "FAIL") << "a white of about 5000 K in place of 6500 K";
    backToReference();
    // Ignores its arguments and counts instead: level runs through 0 to 767, and the remainder by
    // 256 gives a straight line in each channel. This relies on the order in which changeCurves
    // visits the entries.
    changeCurves([level = 0](int, double) mutable { return level++ % 256 / 255.; });
    EXPECT_EQ(verdict(), "PASS") << "straight curves are lost ones, which the display gets back";
}

// The profile is of the display in the room's light, which doesn't reach the instrument on the glass.
TEST_F(Quality, AProfileThatCorrectsFlarePassesToo) {
    goToMeasurement("btnDisplayProfiling");
    options._flareCorrect = true;
    // The options outlast the test, and the guard puts this one back even if an ASSERT ends the
    // test early.
    const auto putBack = qScopeGuard([this] { options._flareCorrect = false; });
    start();
    ASSERT_TRUE(says("Light in the Room"));
    operate("lucern3", "diffuser on");
    // The light of the room is measured with the diffuser on, and the run waits until it is turned
    // away before it goes on to the display.
    ASSERT_TRUE(goOn([] { return page() && instruction().contains("Please turn the diffuser away from the lens."); }));
    operate("lucern3", "diffuser off");
    ASSERT_TRUE(goOn());
    makeProfileAndVerify();
    EXPECT_EQ(verdict(), "PASS");
}

TEST_F(Quality, ItsReadingsAreNotDroppedWithoutAQuestion) {
    ASSERT_NO_FATAL_FAILURE(profileTheDisplay());
    // The verdict itself doesn't matter here. It leaves readings that have been neither saved nor
    // added to the trends.
    verdict();
    backToReference();
    const QString reference = record().referenceFile;
    // Picks an entry and counts the questions about unsaved readings that this raised.
    const auto asked = [this](int choice) {
        boxes.clear();
        choose("_patchSetTypeComboBox", choice);
        return boxes.filter("have not been saved").size();
    };
    // The user declines, so the changes below must leave everything as it was.
    answer = [](const QMessageBox&) { return QMessageBox::No; };
    EXPECT_EQ(asked(0), 0) << "as it was";
    auto* const referencePage = pageOf<DisplayQAReferenceView>();
    const QString file = WorkspaceUtilities::getDisplayQAReferenceMeasurementPath() + "Kept.mxf";
    // Saves the reference for a change below, where it is dropped on the page. The question still
    // comes afterwards, so this doesn't count as saving the readings.
    ASSERT_TRUE(referencePage->model().saveMeasurements(file));
    // What the user sees and what the program holds in one list: the record, the current display,
    // and the names and properties of the visible widgets. A refused change may not leave even a
    // combo box at the new entry.
    const auto state = [&] {
        QStringList all{record().referenceFile, record().displayName, QString::number(record().measuredPatches.size()),
                        QString::number(record().referencePatches.size()),
                        QString::number(DisplaySelector::getInstance()->getCurrentDisplayIndex())};
        for (const QWidget* const widget : window->findChildren<QWidget*>())
            if (widget->isVisible())
                all += widget->objectName() + widget->property("text").toString() +
                       widget->property("currentText").toString() + widget->property("isGreen").toString();
        return all;
    };
    // Four ways to lose the readings: other patches, another standard, a dropped file and another
    // display.
    const std::function<void()> changes[] = {
        [&] { choose("_patchSetTypeComboBox", 1); },
        [&] { choose("_standardComboBox", 1); },
        [&] { referencePage->onMeasurementDropped(file); },
        [&] {
            DisplayInfo other = DisplaySelector::getInstance()->getDisplayList().first();
            other.displayId = 1;
            // The index is changed before the signal, as though the user had already picked the
            // second display. A refusal has to take this back too, which state would show.
            DisplaySelector::getInstance()->setCurrentDisplayIndex(1);
            emit referencePage->findChild<MultipleDisplaySelectorWidget*>()->displaySelected(other);
        },
    };
    for (const auto& change : changes) {
        // The difference of the pointers is the index of the change, 0 to 3, and names it if
        // something fails.
        SCOPED_TRACE(&change - changes);
        const QStringList before = state();
        boxes.clear();
        change();
        EXPECT_EQ(boxes.filter("have not been saved").size(), 1) << boxes.join('\n').toStdString();
        EXPECT_EQ(state(), before);
    }
    EXPECT_EQ(record().measuredPatches.size(), 24);
    EXPECT_EQ(record().referenceFile, reference);

    click("_nextButton");
    const QStringList measured = state();
    boxes.clear();
    // Measuring again would replace the readings, so it asks too. After a no, the measurement
    // doesn't open its page.
    shown<QAbstractButton>("btnStartMeasurement")->click();
    EXPECT_EQ(boxes.filter("have not been saved").size(), 1);
    EXPECT_FALSE(page());
    EXPECT_EQ(state(), measured);
    click("_nextButton");
    shown<QAbstractButton>("btnAddToTrending")->click();
    backToReference();
    // With the result added to the trends nothing is lost, so the same choice goes through without
    // a question and the readings are dropped.
    EXPECT_EQ(asked(1), 0) << "the result is among the trends";
    EXPECT_TRUE(record().measuredPatches.isEmpty());
}

TEST_F(Quality, TakesStandardsAndFilesAsReferences) {
    ASSERT_NO_FATAL_FAILURE(profileTheDisplay());
    auto* const referencePage = pageOf<DisplayQAReferenceView>();
    const QString path = WorkspaceUtilities::getDisplayQAReferenceMeasurementPath() + "Mine.mxf";
    // The color of the first patch, kept to recognize the reference when it comes back from the
    // file.
    const QVector<double> skin = lab(record().referencePatches.first());
    ASSERT_TRUE(referencePage->model().saveMeasurements(path));

    // The entry 1 comes last, since the steps below go on with its 72 patches.
    for (const auto& [chart, count] : {std::pair{2, 1617}, {3, 928}, {1, 72}}) {
        choose("_standardComboBox", chart);
        EXPECT_EQ(record().referencePatches.size(), count) << chart;
    }
    // An empty file with the name of a condition that the program has itself. It must not take
    // that condition's place.
    QFile own(WorkspaceUtilities::getReferenceMeasurementPath(TestChartColorSpace_CMYK) + "FOGRA39L.mxf");
    ASSERT_TRUE(own.open(QFile::WriteOnly)); // it only has the name
    own.close();
    choose("_referencesComboBox", 11);
    own.remove();
    EXPECT_EQ(record().referenceFile, "FOGRA39L");
    EXPECT_THAT(lab(record().referencePatches.first()), ElementsAre(55, -37, -50)) << "solid cyan";
    // Pass or fail is of no interest here, but there has to be a result.
    EXPECT_NE(verdict(), "N/A");
    backToReference();
    choose("_referencesComboBox", 5);
    // A condition without data leaves the former one in use, and the combo box goes back to it.
    EXPECT_EQ(record().referenceFile, "FOGRA39L") << "FOGRA33L is not to be had";
    // exchange takes the messages and empties the list at once, so the count after the next choice
    // starts at zero.
    EXPECT_THAT(std::exchange(boxes, {}).join('\n').toStdString(),
                HasSubstr("still compared with: Ugra/Fogra Media Wedge"));
    EXPECT_EQ(shown<QComboBox>("_referencesComboBox")->currentText(), "FOGRA39L");
    choose("_standardComboBox", 0); // whose patches aren't to be had either
    EXPECT_EQ(boxes.size(), 1);
    boxes.clear();
    EXPECT_EQ(shown<QComboBox>("_standardComboBox")->currentText(), "Ugra/Fogra Media Wedge CMYK v3");
    EXPECT_EQ(shown<QComboBox>("_referencesComboBox")->currentText(), "FOGRA39L");

    // A modal dialog would hold the test until it is closed. The timer fires in the dialog's own
    // event loop and accepts it within about 10 ms.
    QTimer user; // is asked for the calibration standard, which such a file doesn't name
    int accepted = 0;
    QObject::connect(&user, &QTimer::timeout, [&accepted] {
        if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget())) {
            ++accepted;
            dialog->accept();
        }
    });
    user.start(10);
    referencePage->onMeasurementDropped(path);
    ASSERT_EQ(record().referencePatches.size(), 24);
    // The file gives back the color that was saved into it.
    EXPECT_NEAR(lab(record().referencePatches.first())[0], skin[0], 0.01);
    const QString former = FileUtility::sumOf(path);
    QTest::qWait(1000);                                                  // it holds the time
    referencePage->onSaveButtonPressed(WorkflowStep_DisplayQAReference); // under its name
    // The content differs by its time, which shows that the file was really written anew.
    EXPECT_NE(FileUtility::sumOf(path), former);
    accepted = 0;
    // The page wrote this change itself, so it must not read the file again and ask for the
    // calibration standard once more.
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(accepted, 0) << "the page has what the file holds";
    EXPECT_EQ(verdict(), "PASS");

    EXPECT_EQ(shown("_referenceFileLbl")->property("text"), "Mine");
    // Cut to 200 bytes the file can't be read. The page keeps the reference that it has and says
    // that this is from before the change.
    ASSERT_TRUE(QFile::resize(path, 200));
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(shown("_referenceFileLbl")->property("text"), "Mine (before its file was changed)");
    // Dropping the damaged file is refused, and neither the reference nor the readings are lost by
    // it.
    referencePage->onMeasurementDropped(path);
    EXPECT_EQ(boxes.last(), "Invalid measurement file");
    EXPECT_EQ(record().measuredPatches.size(), 24) << "nothing has changed";
}

TEST_F(Quality, AReferenceIsFollowedUnderWhateverName) {
    ASSERT_NO_FATAL_FAILURE(profileTheDisplay());
    auto* const referencePage = pageOf<DisplayQAReferenceView>();
    const QString folder = WorkspaceUtilities::getDisplayQAReferenceMeasurementPath(), path = folder + "Wall.mxf",
                  other = folder + "Other.mxf", copy = folder + "Copy.mxf", renamed = folder + "Desk.mxf";
    // The files lie in the folder where the program looks for references, so they would turn up in
    // other tests. The guard removes them under each name that they had.
    const auto removeAll = qScopeGuard([&] {
        for (const QString& file : {path, other, copy, renamed})
            QFile::remove(file);
    });
    ASSERT_TRUE(referencePage->model().saveMeasurements(path));
    choose("_standardComboBox", 1);
    ASSERT_TRUE(referencePage->model().saveMeasurements(other));
    QTimer user; // names the copy, and is asked for the calibration standard
    QObject::connect(&user, &QTimer::timeout, [&copy] {
        auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        if (!dialog)
            return;
        // One timer serves two dialogs. The one for saving has a field for the name, which gets
        // the copy's path; the other is simply accepted.
        if (auto* const name = dialog->findChild<QWidget*>("fileNameEdit"))
            name->setProperty("text", copy);
        dialog->accept();
    });
    user.start(10);
    referencePage->onMeasurementDropped(path);
    ASSERT_EQ(record().referencePatches.size(), 24);
    referencePage->onSaveButtonPressed(WorkflowStep_DisplayQAReference);
    ASSERT_TRUE(QFile::exists(copy));

    // Another reference takes the chosen name: Wall.mxf now has 72 patches, while the 24 from
    // before are still in Copy.mxf. The name that was chosen counts, not the content.
    ASSERT_TRUE(QFile::remove(path) && QFile::rename(other, path));
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(record().referencePatches.size(), 72) << "the copy isn't what was chosen";
    // Now nothing has the old name, and the same content is found under the new one.
    ASSERT_TRUE(QFile::rename(path, renamed));
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(record().referenceFile, "Desk");
    verdict();
    EXPECT_EQ(text("_referenceFileLbl"), "Desk");
    // Renamed once more while the report is shown. The name follows there too, and the 72 readings
    // stay, since the content is the same.
    ASSERT_TRUE(QFile::rename(renamed, path));
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(text("_referenceFileLbl"), "Wall");
    EXPECT_EQ(record().measuredPatches.size(), 72);
}

// A condition that doesn't come with the program
TEST_F(Quality, AConditionOfTheUsersOwnIsFollowed) {
    ASSERT_NO_FATAL_FAILURE(profileTheDisplay());
    const QString path = WorkspaceUtilities::getReferenceMeasurementPath(TestChartColorSpace_CMYK) + "FOGRA33L.mxf";
    const auto remove = qScopeGuard([&] { QFile::remove(path); });
    // Writes the colors of a condition that the program knows into a file with the name of one
    // that it doesn't have. The file can thus change its content and keep its name.
    const auto make = [&](const char* like) {
        QList<YKCT::Patch> patches = PrintingConditions::patches(like);
        for (YKCT::Patch& patch : patches) {
            // Read before the measurements are cleared, for it comes from them. The patch then
            // holds this one color, as a measurement under M2.
            const QVector<double> color = lab(patch);
            patch.clearMeasurements();
            patch.addMeasuredColor(IlluminationMode_M2, new YKCT::LabColorValue(color));
        }
        TestChartInfo chart;
        chart.colorSpace = TestChartColorSpace_CMYK;
        chart.setTestChartPatches(patches, YKCT::PatchCollection::PATCHES_CORE);
        EXPECT_TRUE(Cxf3MeasurementFile::factory(path, true, CxfRelease_1_1)->save(chart));
    };
    QTimer user; // is asked for the calibration standard
    QObject::connect(&user, &QTimer::timeout, [] {
        if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget()))
            dialog->accept();
    });
    user.start(10);
    const auto cyan = [this] { return lab(record().referencePatches.first()); };
    make("FOGRA39L (Fogra)");
    choose("_standardComboBox", 1);
    choose("_referencesComboBox", 5);
    ASSERT_EQ(record().referenceFile, "FOGRA33L");
    const QVector<double> former = cyan();
    // Nothing has been measured yet, so the new content is taken over at once under the same name.
    make("FOGRA42L (Fogra)");
    emit SavedFiles::instance()->changed();
    EXPECT_NE(cyan(), former);
    EXPECT_EQ(record().referenceFile, "FOGRA33L");
    verdict();
    EXPECT_EQ(text("_referenceFileLbl"), "FOGRA33L");
    // This time there are readings, which were judged by the former content. The reference stays
    // as it was and the label says so.
    make("FOGRA39L (Fogra)");
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(text("_referenceFileLbl"), "FOGRA33L (before its file was changed)");
    EXPECT_EQ(record().measuredPatches.size(), 72);
}

TEST_F(Quality, TakesThePicturesColorsAsAReference) {
    ASSERT_NO_FATAL_FAILURE(profileTheDisplay());
    choose("_patchSetTypeComboBox", 2);
    // A picture is the source now, and as long as there is none the reference is empty.
    EXPECT_TRUE(record().referencePatches.isEmpty());
    QImage picture(64, 64, QImage::Format_RGB32);
    // Red rises from 60 to 186 across the picture and green does so downwards, with blue fixed at
    // 120, so there are many colors to choose patches from.
    for (int i = 0; i < 64 * 64; ++i)
        picture.setPixel(i % 64, i / 64, qRgb(60 + 2 * (i % 64), 60 + 2 * (i / 64), 120));
    QStringList files{WorkspaceUtilities::getDisplayQATrendingPath() + "picture.png"};
    ASSERT_TRUE(picture.save(files.first()));
    auto* const view = pageOf<DisplayQAReferenceView>()->findChild<ImagePatchSetView*>();
    view->on__imgDropAreaWidget_filesDropped(files);
    ASSERT_TRUE(waitFor([this] { return !record().referencePatches.isEmpty(); }));
    EXPECT_EQ(verdict(), "PASS");

    backToReference();
    // The user declines to lose the readings, so the second picture must not be taken.
    answer = [](const QMessageBox&) { return QMessageBox::No; };
    files = {WorkspaceUtilities::getDisplayQATrendingPath() + "other.png"};
    ASSERT_TRUE(picture.mirrored().save(files.first()));
    view->on__imgDropAreaWidget_filesDropped(files);
    EXPECT_EQ(view->findChild<QLabel*>("_imgFilenameLbl")->text(), "picture.png") << "whose colors were measured";

    auto* const tiles = view->findChild<QWidget*>("_imgPatchView");
    // The tiles as they are drawn for the measured picture, to be compared after the picture's
    // file has changed.
    const QImage measured = tiles->grab().toImage();
    // The picture is written over with red and blue exchanged, and the profile gets a new name.
    // The page has to follow the name and yet keep the tiles, since their colors are the measured
    // ones.
    ASSERT_TRUE(picture.rgbSwapped().save(WorkspaceUtilities::getDisplayQATrendingPath() + "picture.png"));
    ASSERT_TRUE(QFile::rename(profile(), QFileInfo(profile()).path() + "/Renamed.icc"));
    emit SavedFiles::instance()->changed();
    ASSERT_EQ(shown("displayProfileLabel")->property("text"), "Renamed.icc");
    EXPECT_EQ(tiles->grab().toImage(), measured);
}

TEST_F(Quality, ARunThatIsNotCompletedHasNoResult) {
    ASSERT_NO_FATAL_FAILURE(profileTheDisplay());
    window->selectWorkflow(WorkflowType_ProjectorQA, TestChartColorSpace_Unset);
    ASSERT_TRUE(waitFor([this] { return record().referencePatches.size() == 24; }));
    ASSERT_EQ(verdict(), "PASS");
    click("_backButton");
    // Collects whether the measurement page marks its step as done. It is connected after the
    // successful run, so just the two failed ones are in it.
    QList<bool> marks;
    QObject::connect(pageOf<DisplayQAMeasurementView>(), &VerificationMeasurementView::sgWorkflowStepSetGreen,
                     [&](eWorkflowStep, bool isDone) { marks += isDone; });

    startRun();
    ASSERT_TRUE(says("projected picture"));
    // The first run is stopped by the user.
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));

    startRun();
    // The second run is led to its end, but its profile is cut to 100 bytes meanwhile and can't be
    // used for the result.
    ASSERT_TRUE(QFile::resize(record().displayProfile.path(), 100));
    ASSERT_TRUE(goOn());
    EXPECT_THAT(boxes.last().toStdString(), HasSubstr("Failed to read the Luminance tag"));
    // One mark for each run, and both say not done. The readings of the successful run before are
    // gone as well.
    EXPECT_THAT(marks, ElementsAre(false, false));
    EXPECT_TRUE(record().measuredPatches.isEmpty());
    click("_nextButton");
    EXPECT_EQ(shown("_resultsPassFailValLabel")->property("text"), "N/A");
}

TEST_F(Quality, NeverJudgesAProfileThatTheDisplayNoLongerHas) {
    ASSERT_NO_FATAL_FAILURE(profileTheDisplay());
    click("_nextButton");
    startRun();
    QString error;
    const QString other = ProfilesDirectory::getInstance()->getRGBProfilePath();
    // Another profile becomes active while the run is under way, so the readings belong to neither
    // of the two for certain.
    ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(other, 0, error));
    ASSERT_TRUE(goOn());
    EXPECT_TRUE(record().measuredPatches.isEmpty());
    shown<QAbstractButton>("btnStartMeasurement")->click();
    EXPECT_FALSE(page());
    // Exactly two messages with the same text: one at the end of the run and one when another is
    // started, which doesn't open its page.
    EXPECT_THAT(boxes, ElementsAre(boxes.first(), boxes.first()));
    EXPECT_THAT(boxes.first().toStdString(), HasSubstr("or its profile has changed"));
}

// By the other edition, say
TEST_F(Quality, GoesOnWithAProfileThatWasMadeAnewUnderItsName) {
    ASSERT_NO_FATAL_FAILURE(profileTheDisplay());
    ASSERT_EQ(verdict(), "PASS");
    QFile file(profile());
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    QByteArray content = file.readAll();
    // In the header of an ICC profile the bytes 24 to 35 are the date and time, and the last one
    // is the low byte of the seconds. Flipping its lowest bit makes 30 into 31, and the profile
    // differs in nothing else.
    content[35] = char(content[35] ^ 1); // the second that it was made in
    ASSERT_EQ(FileUtility::replaceFile(file.fileName(), content), FileUtility::Replaced);
    QString error;
    ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(file.fileName(), 0, error)) << error.toStdString();
    boxes.clear();
    // From the report to the measurement, which still has the profile as it was and therefore
    // refuses to start.
    click("_backButton");
    shown<QAbstractButton>("btnStartMeasurement")->click();
    EXPECT_FALSE(page());
    ASSERT_EQ(boxes.size(), 1);
    EXPECT_THAT(boxes.first().toStdString(), HasSubstr("Please choose the display again."));
    // The reference page takes up the new profile and drops the readings made with the former one.
    // Measuring is then possible again.
    click("_backButton");
    ASSERT_TRUE(waitFor([this] { return record().measuredPatches.isEmpty(); }));
    EXPECT_EQ(record().displayProfile, RememberedFile(profile()));
    EXPECT_EQ(verdict(), "PASS");
}

TEST_F(Quality, AProfileMayGetAnotherName) {
    ASSERT_NO_FATAL_FAILURE(profileTheDisplay());
    ASSERT_EQ(verdict(), "PASS");
    const QString renamed = QFileInfo(profile()).path() + "/Renamed.icc";
    ASSERT_TRUE(QFile::rename(profile(), renamed));
    // The display's profile is found under its new name although nothing has signalled the change.
    ASSERT_EQ(profile(), renamed);
    boxes.clear();
    backToReference();
    ASSERT_TRUE(waitFor([this] { return shown("displayProfileLabel")->property("text") == "Renamed.icc"; }));
    // The second renaming happens while the page is shown, and the signal alone has to bring the
    // name up to date.
    ASSERT_TRUE(QFile::rename(renamed, QFileInfo(renamed).path() + "/Once more.icc"));
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(shown("displayProfileLabel")->property("text"), "Once more.icc");
    EXPECT_EQ(text("displayQAReferenceTitleLabel"), "Once more");
    // The content is the same under each name, so the readings stay and no question comes.
    EXPECT_EQ(record().measuredPatches.size(), 24);
    EXPECT_TRUE(boxes.isEmpty()) << boxes.join('\n').toStdString();
    EXPECT_EQ(verdict(), "PASS");
}

TEST_F(Quality, RefusesAProfileFromElsewhere) {
    // Nothing has been profiled in this test, so the display has a profile that the program didn't
    // make. The page can still be opened, but measuring is disabled.
    click("btnDisplayQA");
    ASSERT_TRUE(waitFor([this] { return !boxes.isEmpty(); }));
    EXPECT_THAT(boxes.first().toStdString(), HasSubstr("does not meet the criteria for Display QA"));
    click("_nextButton");
    ASSERT_TRUE(waitFor([this] { return shown("btnStartMeasurement") != nullptr; }));
    EXPECT_FALSE(shown("btnStartMeasurement")->isEnabled());
}

TEST_F(Quality, ATrendIsNeverLost) {
    // The name has a slash in it, which must not be taken for a folder.
    QFile file(Trend::getFilePath("a/b"));
    const auto write = [&](const QByteArray& bytes) {
        return file.open(QFile::WriteOnly) && file.write(bytes) > 0 && (file.close(), true);
    };
    // The first entry has a decimal comma. 1000 more follow, two for each of 500 days, one second
    // apart: for i = 1 it is 2020 01 01 at 09:00:01 with 0.3.
    QByteArray history = R"(<Trending><Measurement MeasurementTime="2019 12 31 - 09:00:00" AverageDeltaE="1,2"/>)";
    for (int i = 0; i < 1000; ++i)
        history += QDate(2020, 1, 1)
                       .addDays(i / 2)
                       .toString("'<Measurement MeasurementTime=\"'yyyy MM dd' - 09:00:0%1\" AverageDeltaE=\"%2\"/>'")
                       .arg(i % 2)
                       .arg(i % 7 * 0.3)
                       .toLatin1();
    ASSERT_TRUE(write(history + "</Trending>"));
    {
        // While this exists the disk counts as full. Adding and removing both have to report
        // failure and leave the old file as it is. The block ends it before the writes that are to
        // succeed.
        const FullDisk full(1000);
        EXPECT_FALSE(Trend::addToTrendFile("a/b", {1}));
        EXPECT_FALSE(Trend::removeFromTrendFile("a/b", "2020 01 01"));
    }
    // The 1000 entries of the loop; the one with the comma isn't among the results.
    EXPECT_EQ(Trend::readTrendFile("a/b").size(), 1000);
    EXPECT_TRUE(Trend::removeFromTrendFile("a/b", "2020 01 02"));
    EXPECT_TRUE(Trend::addToTrendFile("a/b", {0.456, DeltaEType_2000}));
    const Trend::Trend trend = Trend::readTrendFile("a/b");
    // A day has two entries, so 1000 - 2 + 1 = 999.
    EXPECT_EQ(trend.size(), 999);
    // 0.456 is kept with two decimals.
    EXPECT_EQ(trend.last().averageDeltaE, 0.46);
    TrendingCurvePlot plot;
    plot.updateTrendData(trend, 1);
    // One point for each day: 499 days are left of the 500, and the new result adds its own.
    EXPECT_EQ(plot.points().size(), 500);
    EXPECT_EQ(plot.points().first().averageDeltaE, 0.3) << "the last of its day";
    EXPECT_EQ(plot.plot().left.title, "∆E / ∆E 2000(1:1:1)") << "earlier results don't say which";

    // Without the closing tag the file can't be read as a whole. Adding to it is refused, and its
    // size shows that nothing was written over it.
    ASSERT_TRUE(write(history));
    EXPECT_FALSE(Trend::addToTrendFile("a/b", {1})) << "it is damaged";
    EXPECT_EQ(file.size(), history.size());
}

TEST(TrendingPlot, OneDayAfterTheOtherLeavesIt) {
    // Two results on consecutive days, of which only the first names its formula.
    Trend::Trend trend{{"2024 01 01 - 09:00:00", {0.5, DeltaEType_1976}}, {"2024 01 02 - 09:00:00", {0.5}}};
    TrendingCurvePlot plot;
    plot.resize(600, 400);
    plot.show();
    plot.updateTrendData(trend, 1);
    QList<QDate> removed;
    // Plays the owner of the trend: it takes the first entry out and hands the rest to the plot
    // while the key is still being handled.
    QObject::connect(&plot, &TrendingCurvePlot::sgRemoveDate, [&](const QDate& day) {
        removed += day;
        trend.erase(trend.begin());
        plot.updateTrendData(trend, 1);
    });
    // Sends a mouse move to the plot and tells whether a tooltip is shown there.
    const auto moveTo = [&](int x, int y) {
        QMouseEvent move(QEvent::MouseMove, QPointF(x, y), plot.mapToGlobal(QPointF(x, y)), Qt::NoButton, Qt::NoButton,
                         Qt::NoModifier);
        QApplication::sendEvent(&plot, &move);
        return !QToolTip::text().isEmpty();
    };
    int x = 0, y = 0;
    // Searches in steps of 10, column by column from the left, so the first hit is the earlier
    // day. At a height of 400, y goes from 390 to 0, and x then moves on by 10.
    while (!moveTo(x, y) && x < plot.width()) {
        y = (y + 10) % plot.height();
        x += y < 10 ? 10 : 0;
    }
    moveTo(x + 20, y); // from the first point's left edge to its middle
    EXPECT_THAT(QToolTip::text().toStdString(), HasSubstr("2024 : ∆E 1976 "));
    // One key press more than there are points. After the first removal the next day is taken
    // without another mouse move, and the third press finds nothing to remove.
    for (int i = 0; i < 3; ++i)
        QTest::keyClick(&plot, Qt::Key_Delete);
    EXPECT_THAT(removed, ElementsAre(QDate(2024, 1, 1), QDate(2024, 1, 2)));
}

} // namespace

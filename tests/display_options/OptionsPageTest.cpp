/*
 * Drives the options page as a user would, by choosing from lists, typing numbers and pressing
 * buttons, and checks what arrives in the record, the model, the settings and the page's own
 * widgets. A choice goes from a widget through the model into the record that both share with the
 * measurements, and the page then shows what the record holds. Settings, the list of displays and
 * saved files are reached through singletons and common folders, so many tests end by choosing the
 * usual targets again and removing what they wrote. A workflow is mostly begun while the page is
 * hidden, and after showing it the event loop has to run once before the display is picked. Tests
 * with an instrument build on a second fixture, which sets up a simulated one.
 */
#include "Program.h"

#include "colour/ProfilesDirectory.h"
#include "colour/YxyColorValue.h"
#include "display/options/DisplayPatchSetModel.h"
#include "display/options/DisplayProfileOptionsModel.h"
#include "display/options/DisplayProfileOptionsView.h"
#include "display/options/MultipleDisplaySelectorWidget.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "foundation/Delay.h"
#include "foundation/DeviceSettings.h"
#include "foundation/SavedFiles.h"
#include "foundation/WorkflowSettings.h"
#include "gamut/ChromaticityWidget.h"
#include "records/DisplaySelector.h"
#include "records/LightingUtilities.h"
#include "support/SimulatedInstruments.h"
#include "widgets/RowanStyleSliderWidget.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QCheckBox>
#include <QInputDialog>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalSpy>
#include <QStackedWidget>
#include <QTemporaryDir>
#include <QTest>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// The base class supplies the record, the measurements and the message list. On top of these come
// a model and a page, made anew for each test, so what one test leaves to the next sits in
// settings and files rather than in these objects.
class OptionsPage : public DisplayWorkflowTest {
protected:
    OptionsPage() {
        model.initiateWorkflow(true);
        page.resize(1000, 1000);
        page.show();
        QCoreApplication::processEvents(); // the chooser picks the display
    }

    QString chosen(const char* combo) { return find<QComboBox>(page, combo)->currentText(); }
    // The leading colons reach the free helper that takes a widget. Without them the member, which
    // takes a name, would hide it and the call would not compile.
    void choose(const char* combo, const QString& text) { ::choose(find<QComboBox>(page, combo), text); }
    // Replaces the number in a slider's field and confirms it with Return. The old text is
    // selected first, because keys would otherwise be inserted into it: typing 95 at the end of
    // 120 would give 12095. The field is looked up inside the named slider, since other sliders
    // have a "lineEdit" too.
    void type(const char* slider, const QString& number) {
        auto* const field = find<QLineEdit>(*find<RowanStyleSliderWidget>(page, slider), "lineEdit");
        field->selectAll();
        QTest::keyClicks(field, number);
        QTest::keyClick(field, Qt::Key_Return);
    }
    // Gives null when the stack itself was hidden. isHidden is asked rather than isVisible, so the
    // answer doesn't change while the page around the stack is out of sight.
    QWidget* shownPage(const char* stack) {
        auto* const pages = find<QStackedWidget>(page, stack);
        return pages->isHidden() ? nullptr : pages->currentWidget();
    }

    // Makes an emissive reading with a single colour. Y serves as the luminance in cd/m²:
    // light(160, 0.345, 0.358), saved and chosen as white point, gives a target with x at 0.345
    // and, once the luminance is linked to it, 160 cd/m².
    static YKCT::MeasuredColorValue light(double Y, double x, double y) {
        YKCT::MeasuredColorValue value(IlluminationMode_Emissive, nullptr);
        value.addColorValue(new YKCT::YxyColorValue(Y, x, y));
        return value;
    }

    // The order of these members counts. The page keeps a pointer to the model, so the model is
    // made before it and destroyed after it.
    DisplayProfileOptionsModel model{options, measurements};
    DisplayProfileOptionsView page{&model};
    // The directory goes with everything in it when the test ends, so files written here need no
    // removal, unlike those put into the user's folders.
    const QTemporaryDir folder;
};

// These are the targets that the other tests start from and put back at their end: D65, 120 cd/m²,
// standard gamma and native contrast.
TEST_F(OptionsPage, ShowsSensibleTargetsForTheDisplayAtHand) {
    EXPECT_FALSE(options._displayName.isEmpty());
    EXPECT_EQ(chosen("whitePointComboBox"), "CIE Illuminant D65");
    EXPECT_EQ(chosen("luminanceComboBox"), "120 cd/m²");
    EXPECT_EQ(chosen("gammaComboBox"), "Standard (default)");
    EXPECT_EQ(chosen("cbContrastRatio"), "Native");
    // An illuminant from the list has no numbers to enter, so the stack with the fields for x, y,
    // u', v' and the temperature is hidden.
    EXPECT_EQ(shownPage("whitePointStackedWidget"), nullptr);
    EXPECT_TRUE(messages.isEmpty());
}

// --- White point

TEST_F(OptionsPage, EveryKindOfWhitePointReachesTheRecord) {
    StepMarks marks(page);
    choose("whitePointComboBox", "CIE Illuminant D50");
    EXPECT_EQ(options._cieIlluminant, CIEIlluminant_D50);
    // A new white point outdates the measurement as well as the profile. ElementsAre demands
    // exactly these two marks in this order, so a step marked twice would fail here.
    EXPECT_THAT(marks, ElementsAre(QPair(WorkflowStep_DisplayMeasurement, false),
                                   QPair(WorkflowStep_IccDisplayProfile, false)));

    choose("whitePointComboBox", "xy...");
    EXPECT_EQ(shownPage("whitePointStackedWidget")->objectName(), "xyPage");
    type("xTss", "0.34");
    type("yTss", "0.355");
    EXPECT_EQ(options._whitePointType, WhitePointType_xy);
    EXPECT_NEAR(options._whitePointYxy[1], 0.34, 1e-6);
    EXPECT_NEAR(options._whitePointYxy[2], 0.355, 1e-6);

    choose("whitePointComboBox", "u'v'...");
    type("uTss", "0.209");
    type("vTss", "0.488");
    EXPECT_EQ(options._whitePointType, WhitePointType_uv);
    EXPECT_NEAR(options.getWhitePointUV()[0], 0.209, 1e-6);
    // The record holds x and y whichever way the white was entered. From u' = 0.209 and v' = 0.488
    // follows x = 9u' / (6u' - 16v' + 12) = 1.881 / 5.446 = 0.3454, which lies within the
    // tolerance around 0.3455.
    EXPECT_NEAR(options._whitePointYxy[1], 0.3455, 5e-4);

    choose("whitePointComboBox", "Native");
    EXPECT_TRUE(options.isNativeWhitePoint());
}

// The record gets the chromaticity; the page goes on showing what the user set.
TEST_F(OptionsPage, ADaylightTemperatureStaysOne) {
    choose("whitePointComboBox", "Daylight Temperature...");
    EXPECT_EQ(options._whitePointType, WhitePointType_Temperature);
    type("colorTempSliderTss", "5800");
    // Typing a temperature changes the type in the record from Temperature to xy, so from here on
    // the record alone no longer tells that the white was set as a temperature.
    EXPECT_EQ(options._whitePointType, WhitePointType_xy);
    // The CIE daylight formula gives x = 0.3258 for 5800 K, which is within 0.001 of the expected
    // value.
    EXPECT_NEAR(options._whitePointYxy[1], 0.326, 1e-3);
    // The page is filled again from a record that says xy. The list must still name the
    // temperature, and the slider must still show 5800 rather than a value worked back from x and
    // y.
    page.onUpdateView();
    EXPECT_EQ(chosen("whitePointComboBox"), "Daylight Temperature...");
    EXPECT_EQ(find<RowanStyleSliderWidget>(page, "colorTempSliderTss")->data(), 5800);
}

// In part they would be nobody's choice.
TEST_F(OptionsPage, WhatWasLastUsedComesBackWhole) {
    choose("primariesComboBox", "sRGB");
    choose("whitePointComboBox", "CIE Illuminant D50");
    choose("luminanceComboBox", "100 cd/m²");
    choose("cbContrastRatio", ContrastRatioTypes::getContrastTypeMap().value(ContrastRatioType_IccPcs));
    // Reads the record anew at each call, so the same lambda gives the targets of whichever
    // display is selected at that moment. Comparing them as one tuple catches a set that came back
    // in part.
    const auto targets = [this] {
        return std::tuple(options.colorSpace()->primaries(), options.getWhitePointYxy(), options._luminance,
                          options._contrastRatio, options._gammaType);
    };
    // From here on this variable hides the fixture's function of the same name, so list texts
    // can't be read with chosen() in the rest of the test.
    const auto chosen = targets();
    const DisplayInfo first = DisplaySelector::getInstance()->getDisplayList().first();
    page.hide();

    // With the record emptied, equal targets afterwards must come from what was remembered outside
    // it. The second model plays the program after a restart and works on the same record.
    options.reset(WorkflowType_DisplayProfile);
    DisplayProfileOptionsModel afterRestart(options, measurements);
    afterRestart.initiateWorkflow(true);
    EXPECT_EQ(targets(), chosen);
    afterRestart.setDisplaySelected(first);
    EXPECT_EQ(targets(), chosen);

    // A new display begins with them, too. From then on it has its own.
    DisplayInfo second = first;
    // A copy with another name and number counts as another display. Its targets are kept apart
    // from those of the first, under its own name in the settings.
    second.displayName = "Second";
    second.displayId = 1;
    afterRestart.setDisplaySelected(second);
    EXPECT_EQ(targets(), chosen);
    // Changes the white point of the second display alone. Going back to the first and then to the
    // second again shows that neither set has overwritten the other.
    afterRestart.setWhitePoint(CIEIlluminant_D75);
    const auto ofSecond = targets();
    afterRestart.setDisplaySelected(first);
    EXPECT_EQ(targets(), chosen);
    afterRestart.setDisplaySelected(second);
    EXPECT_EQ(targets(), ofSecond);
}

TEST_F(OptionsPage, BasicAndAdvancedWorkflowsGoOnWithTheSameTargets) {
    // Leaves the page, changes the kind of workflow and enters again. The type is set before the
    // workflow begins, because the start decides by it which targets are taken over, and events
    // are processed at the end so that the display has been picked when the checks run.
    const auto beginAgain = [this](eWorkflowType type) {
        page.hide();
        WorkflowModel::setWorkflowType(type, TestChartColorSpace_Unset);
        model.initiateWorkflow(true);
        page.show();
        QCoreApplication::processEvents();
    };
    choose("whitePointComboBox", "CIE Illuminant D50");
    choose("luminanceComboBox", "100 cd/m²");
    choose("cbContrastRatio", "Custom Black Point");
    model.enableGlarestop(true);
    beginAgain(WorkflowType_DisplayProfileEasy);
    EXPECT_EQ(chosen("whitePointComboBox"), "CIE Illuminant D50");
    EXPECT_EQ(chosen("luminanceComboBox"), "100 cd/m²");
    // The basic workflow shows neither flare correction nor contrast. Both are therefore off or
    // native while it runs, although the advanced workflow had set them and gets them back further
    // down.
    EXPECT_FALSE(options._flareCorrect) << "nobody could switch it off";
    EXPECT_EQ(options._contrastRatioType, ContrastRatioType_Native);

    choose("whitePointComboBox", "Native");
    choose("luminanceComboBox", "160 cd/m² (ISO 3664 condition P2)");
    // The new white and luminance are checked in a second basic workflow first and then in the
    // advanced one, so they have to survive a restart of the same kind as well as a change of
    // kind.
    for (const eWorkflowType type : {WorkflowType_DisplayProfileEasy, WorkflowType_DisplayProfile}) {
        beginAgain(type);
        EXPECT_TRUE(options.isNativeWhitePoint()) << type;
        EXPECT_EQ(options._luminance, 160) << type;
    }
    EXPECT_TRUE(options._flareCorrect) << "basic workflows leave alone what they don't offer";
    EXPECT_EQ(chosen("cbContrastRatio"), "Custom Black Point");
    // The black stays at 0.3 cd/m² and the ratio follows the white. At 100 cd/m² it was about 333,
    // and with 160 it becomes 160 / 0.3 = 533.3, held as the whole number 533.
    EXPECT_EQ(options._contrastRatio, 533) << "160 to 0.3";

    beginAgain(WorkflowType_DisplayProfileEasy);
    // Native luminance has no number to set against the fixed black that the advanced workflow
    // remembers, so the contrast falls back to native when that workflow begins.
    choose("luminanceComboBox", "Native");
    beginAgain(WorkflowType_DisplayProfile);
    EXPECT_EQ(chosen("cbContrastRatio"), "Native") << "a fixed black needs a fixed white";
    choose("whitePointComboBox", "CIE Illuminant D65");
    choose("luminanceComboBox", "120 cd/m²");
}

// Its targets belong to its readings. People look at them for longer than a test, and files tell the second.
TEST_F(OptionsPage, AnOpenedWorkflowLeavesTheUsersTargetsAlone) {
    const DisplayInfo display = DisplaySelector::getInstance()->getDisplayList().first();
    // In the first case the display still has its stored targets. In the second its entry is
    // deleted, so the 100 has to come from what was used last on whichever display.
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"a display with targets of its own", [] {}},
        {"a new display", [&] { ChromaforgeSettings::getInstance()->remove("DisplayTargets/" + display.displayName); }},
    };
    choose("luminanceComboBox", "100 cd/m²");
    for (const auto& [name, happens] : cases) {
        page.hide();
        options._luminance = 80; // of a file
        options._areResultsOld = true;
        model.onDisplayMeasurementsUpdated("Old");
        page.show();
        // The time is counted in whole seconds, so the wait ends with the next full one: noted at
        // 12.9 s it takes a tenth of a second, noted at 12.0 s nearly a whole one.
        const qint64 shown = QDateTime::currentSecsSinceEpoch();
        ASSERT_TRUE(QTest::qWaitFor([&] { return QDateTime::currentSecsSinceEpoch() > shown; }));
        happens();
        // If the 80 of the opened workflow were stored while it is shown or when it is hidden, the
        // workflow begun next would come up with 80 instead of 100.
        page.hide();
        model.initiateWorkflow(true);
        page.show();
        QCoreApplication::processEvents(); // the chooser picks the display
        EXPECT_EQ(options._luminance, 100) << name;
    }
    choose("luminanceComboBox", "120 cd/m²");
}

// Whichever page is shown while they are loaded.
TEST_F(OptionsPage, SettingsThatTheUserLoadsAreRemembered) {
    const QString path = folder.filePath("Studio.dpxf");
    model.setLuminance(90);
    ASSERT_TRUE(model.saveProfileOptionsToFile(path));
    // The record now differs from the file, so the 90 expected at the end can only come from
    // loading it and not from the call that prepared it.
    model.setLuminance(120);
    page.hide();
    answer = QMessageBox::No; // not into the assets
    page.onDisplayProfileOptionsDropped(path);
    page.show();
    page.hide();
    model.initiateWorkflow(true);
    EXPECT_EQ(options._luminance, 90);
    page.show();
    choose("luminanceComboBox", "120 cd/m²");
}

// Of three choices the first comes back: neither the later D50 nor the D55 of the projector
// workflow replaces D75. The page stays shown between the workflows here. In
// WhatWasLastUsedComesBackWhole, where it is hidden before the next start, a chosen D50 does
// return.
TEST_F(OptionsPage, TheIlluminantIsRememberedForTheNextWorkflow) {
    choose("whitePointComboBox", "CIE Illuminant D75");
    choose("whitePointComboBox", "CIE Illuminant D50"); // never that one
    WorkflowModel::setWorkflowType(WorkflowType_ProjectorProfile, TestChartColorSpace_Unset);
    model.initiateWorkflow(true);
    choose("whitePointComboBox", "CIE Illuminant D55"); // a projector's own
    WorkflowModel::setWorkflowType(WorkflowType_DisplayProfile, TestChartColorSpace_Unset);
    model.initiateWorkflow(true);
    EXPECT_EQ(chosen("whitePointComboBox"), "CIE Illuminant D75");
    choose("whitePointComboBox", "CIE Illuminant D65");
}

// --- Measurements and profile

TEST_F(OptionsPage, AnotherToneOrContrastOutdatesTheProfileOnly) {
    choose("luminanceComboBox", "Custom...");
    // The usual way in these tests to get measured patches. The temporary model resets the
    // measurement info in the shared objects, and the readings are put in after that.
    DisplayPatchSetModel(options, measurements).resetDisplayMeasurementInfo();
    measure(measurements);
    // Each change works on what the one before it left, so the order matters. A gamma is typed
    // before sRGB is chosen, because sRGB disables that slider, and Custom contrast is chosen
    // before a ratio is typed.
    const std::function<void()> changes[] = {
        [this] { type("luminanceSliderTss", "95"); }, [this] { type("gammaTss", "1.8"); },
        [this] { choose("gammaComboBox", "sRGB"); },  [this] { choose("cbContrastRatio", "Custom..."); },
        [this] { type("contrastRatioTss", "150"); },
    };
    for (const auto& change : changes) {
        // The loop variable refers to the element in the array itself, so the difference of the
        // two addresses is its index, 0 to 4, and names the failing change.
        SCOPED_TRACE(&change - changes);
        // Made anew in each round, so that a mark left by an earlier change can't satisfy the
        // check of this one.
        StepMarks marks(page);
        change();
        EXPECT_THAT(marks, testing::Contains(QPair(WorkflowStep_IccDisplayProfile, false)));
        EXPECT_THAT(marks, testing::Not(testing::Contains(QPair(WorkflowStep_DisplayMeasurement, false))));
        EXPECT_TRUE(model.hasMeasuredColor());
    }
    choose("luminanceComboBox", "120 cd/m²");
    // How the luminance is changed makes the difference: typing 95 kept the readings and outdated
    // just the profile, while going from 95 to the standard 120 discards them.
    EXPECT_FALSE(model.hasMeasuredColor());
}

TEST_F(OptionsPage, RemovingTheLightOfAProfilesLuminanceOutdatesIt) {
    const QString lights = WorkspaceUtilities::getAmbientMeasurementsPath();
    // The first element settles the type of the pairs, and the braces of the second are converted
    // to it.
    for (const auto& [name, luminance] : {std::pair("Booth", 90), {"Desk", 80}})
        ASSERT_TRUE(LightingUtilities::createIllumiantFileFromPatchMeasurement(light(luminance, 0.345, 0.358),
                                                                               lights + name + ".cxf"));
    // The files were written past the page. This signal tells it to read the folder again, so that
    // Booth and Desk can be chosen below.
    emit SavedFiles::instance()->changed();
    choose("luminanceComboBox", "Saved...");
    choose("cbLuminanceMeasurements", "Booth");
    DisplayPatchSetModel(options, measurements).resetDisplayMeasurementInfo();
    measure(measurements);
    StepMarks marks(page);
    QTest::mousePress(find<QWidget>(page, "rmLumMeasureButton"), Qt::LeftButton);
    // With Booth at 90 cd/m² removed, the remaining light, Desk, takes its place and brings its
    // 80. The target has really changed, which is why the profile is outdated while the readings
    // stay.
    EXPECT_EQ(options._luminance, 80);
    EXPECT_THAT(marks, ElementsAre(QPair(WorkflowStep_IccDisplayProfile, false)));
    EXPECT_TRUE(model.hasMeasuredColor());
    QFile::remove(lights + "Desk.cxf");
    choose("luminanceComboBox", "120 cd/m²");
}

TEST_F(OptionsPage, ChoosingTheSameAgainKeepsTheMeasurements) {
    // After this the record holds x and y, while the page shows a daylight temperature. Choosing
    // that entry again must not be taken for a change from xy to something else.
    type("colorTempSliderTss", "6000");
    DisplayPatchSetModel(options, measurements).resetDisplayMeasurementInfo();
    measure(measurements);
    StepMarks marks(page);
    choose("whitePointComboBox", "Daylight Temperature...");
    // Custom... starts from the number that was there, so going from 120 to Custom... and back
    // never alters the luminance and the readings stay valid.
    for (const char* const same : {"120 cd/m²", "Custom...", "120 cd/m²"})
        choose("luminanceComboBox", same);
    choose("gammaComboBox", "Standard (default)");
    EXPECT_TRUE(model.hasMeasuredColor());
    EXPECT_TRUE(marks.isEmpty());
    choose("whitePointComboBox", "CIE Illuminant D65");
}

TEST_F(OptionsPage, TheLightThatWasMeasuredAroundTheDisplayGoesWithThePatches) {
    DisplayPatchSetModel(options, measurements).resetDisplayMeasurementInfo();
    measure(measurements);
    // Flare correction and 250 lux are written straight into the record, as if the light had been
    // measured along with the patches. From then on they should last exactly as long as the
    // patches do.
    options._flareCorrect = true;
    options._lux = 250;
    choose("luminanceComboBox", "120 cd/m²");
    EXPECT_EQ(options._lux, 250);
    choose("luminanceComboBox", "Custom...");
    type("luminanceSliderTss", "95");
    EXPECT_EQ(options._lux, 250);
    EXPECT_TRUE(model.hasMeasuredColor());

    choose("luminanceComboBox", "120 cd/m²");
    // Going from 95 to the standard 120 drops the patches, and the ambient light falls back to its
    // default with them. The steps before kept the patches and therefore the 250 lux.
    EXPECT_FALSE(model.hasMeasuredColor());
    EXPECT_EQ(options._lux, DisplayProfileOptionsInfo::DEFAULT_LUX);
}

// Whoever wants to keep measurements that are in no file has everything as it was, whatever they changed.
TEST_F(OptionsPage, NoChangesNothing) {
    const QString lights = WorkspaceUtilities::getAmbientMeasurementsPath();
    // Dividing by 260 gives the lights different chromaticities too: x is 90 / 260 = 0.346 for
    // Booth and 110 / 260 = 0.423 for Desk. Changing from one to the other is thus a real change
    // for the white point as well as for the luminance.
    for (const auto& [name, luminance] : {std::pair("Booth", 90), {"Desk", 110}})
        ASSERT_TRUE(LightingUtilities::createIllumiantFileFromPatchMeasurement(
            light(luminance, luminance / 260.0, 0.35), lights + name + ".cxf"));
    const QString press = WorkspaceUtilities::getUserProfilePath() + "Press.icc";
    ASSERT_TRUE(QFile::copy(ProfilesDirectory::getInstance()->getCMYKProfilePath(), press));
    const QString file = folder.filePath("Bright.dpxf");
    model.setLuminance(160);
    ASSERT_TRUE(model.saveProfileOptionsToFile(file));
    page.hide();
    page.show();
    QCoreApplication::processEvents();

    // Turns everything that a change could touch into lines of text, so that a failure names the
    // line that differs. The record is saved to the temporary folder, outside the folder listed
    // below, and so the check leaves no trace in its own result.
    const auto state = [&] { // of record, settings, files and page
        QStringList all;
        const QString path = folder.filePath("record.dpxf");
        EXPECT_TRUE(model.saveProfileOptionsToFile(path));
        all += linesOf(path);
        const ChromaforgeSettings& settings = *ChromaforgeSettings::getInstance();
        for (const QString& key : settings.allKeys())
            all += key + ' ' + settings.value(key).toString();
        const WorkflowSettings& last = *WorkflowSettings::getInstance();
        all += {last.getIlluminantFileSelected(),
                last.getLuminanceFileSelected(),
                last.getSelectedPreset(),
                QString::number(last.getLuminanceValueSelected()),
                QString::number(last.getLuminanceTypeSelected()),
                QString::number(last.getLuminanceSourceSelected())};
        all += QDir(lights).entryList(QDir::Files);
        all += QString::number(DisplaySelector::getInstance()->getCurrentDisplayIndex());
        all += QString::number(model.hasMeasuredColor());
        return all + textsOn(page);
    };

    // None of these values is what a case using them goes on to choose, so each choice is a real
    // change: 100 becomes 120, 140 or the 160 of the file, and a contrast of 200 becomes 300, for
    // example.
    const auto custom = [this] {
        model.setWhitePoint(0.32, 0.33);
        model.setLuminance(100);
        model.setContrastRatio(200);
    };
    // White and luminance both come from Booth. That lets the cases pick Desk or press minus, and
    // the black of 0.4 can be replaced by 0.7.
    const auto saved = [this] {
        model.setWhitePoint(QString("Booth.cxf"));
        model.setLuminance(QString("Booth.cxf"), LuminanceSourceType_Saved);
        model.setCustomBlackLuminance(0.4);
    };
    const auto click = [this](const char* name) { find<QAbstractButton>(page, name)->click(); };
    // Each case has a name, a preparation that leads to a known state and the change that the user
    // then refuses. A new control on the page that can cost measurements needs a case of its own
    // here.
    const std::tuple<const char*, std::function<void()>, std::function<void()>> cases[] = {
        {"illuminant", custom, [&] { choose("whitePointComboBox", "CIE Illuminant D75"); }},
        {"native white", custom, [&] { choose("whitePointComboBox", "Native"); }},
        {"daylight", custom, [&] { choose("whitePointComboBox", "Daylight Temperature..."); }},
        {"u'v'", custom, [&] { choose("whitePointComboBox", "u'v'..."); }},
        {"saved white", custom, [&] { choose("whitePointComboBox", "Saved..."); }},
        {"x", custom, [&] { type("xTss", "0.35"); }},
        {"another saved white", saved, [&] { choose("cbWhitePointMeasurements", "Desk"); }},
        {"minus at a saved white", saved,
         [&] { QTest::mousePress(find<QWidget>(page, "rmWhiteMeasureButton"), Qt::LeftButton); }},
        {"standard luminance", custom, [&] { choose("luminanceComboBox", "120 cd/m²"); }},
        {"saved luminance", custom, [&] { choose("luminanceComboBox", "Saved..."); }},
        {"luminance", custom, [&] { type("luminanceSliderTss", "140"); }},
        {"another saved luminance", saved, [&] { choose("cbLuminanceMeasurements", "Desk"); }},
        {"minus at a saved luminance", saved,
         [&] { QTest::mousePress(find<QWidget>(page, "rmLumMeasureButton"), Qt::LeftButton); }},
        {"same as white",
         [&] {
             // Booth has 90 cd/m², so the luminance already equals that of the white after
             // saved(). Setting it to 100 first makes the link a change from 100 to 90, about
             // which the user has to be asked.
             saved();
             model.setLuminance(100);
         },
         [&] { click("chkSameAsWhite"); }},
        {"contrast of its own", custom, [&] { choose("cbContrastRatio", "Native"); }},
        {"fixed black", custom, [&] { choose("cbContrastRatio", "Custom Black Point"); }},
        {"contrast of a press", custom,
         [&] {
             // The entry is added by hand with its path as data. Adding or selecting in code
             // doesn't emit activated, which Qt sends when a user picks an entry, so the signal is
             // emitted here.
             auto* const list = find<QComboBox>(page, "cbProfileContrastRatio");
             list->addItem("Press.icc", press);
             emit list->activated(list->count() - 1);
         }},
        {"contrast", custom, [&] { type("contrastRatioTss", "300"); }},
        {"black", saved,
         [&] {
             // Setting the text alone confirms nothing. The Return that follows makes the page
             // take the number over.
             find<QLineEdit>(page, "edCustomBlackPointLum")->setText("0.7");
             QTest::keyClick(find<QLineEdit>(page, "edCustomBlackPointLum"), Qt::Key_Return);
         }},
        {"tone curve", custom, [&] { choose("gammaComboBox", "sRGB"); }},
        {"gamma", custom, [&] { type("gammaTss", "1.8"); }},
        {"flare", custom, [&] { click("chkFlare"); }},
        {"ambient light", custom, [&] { click("chkRoomsense"); }},
        {"display", custom,
         [&] {
             // The current index is changed before the signal goes out, so the refusal has to put
             // it back as well. The state includes that index and would show if it stayed at 1.
             DisplayInfo other = DisplaySelector::getInstance()->getDisplayList().first();
             other.displayId = 1;
             DisplaySelector::getInstance()->setCurrentDisplayIndex(1);
             emit find<MultipleDisplaySelectorWidget>(page, "multiDisplayWidget")->displaySelected(other);
         }},
        {"settings from a file", custom, [&] { page.onDisplayProfileOptionsDropped(file); }},
    };
    for (const auto& [name, prepare, change] : cases) {
        SCOPED_TRACE(name);
        prepare();
        page.onUpdateView();
        DisplayPatchSetModel(options, measurements).resetDisplayMeasurementInfo();
        ::measure(measurements);
        options._useLinearVideoLuts = true; // such a display serves its own targets only
        options.setMeasured();
        // The one who says no is put in place after the preparation, so its count covers the
        // change alone. The messages are cleared and the state is taken at this point for the same
        // reason.
        const KeepsWork user;
        messages.clear();
        const QStringList before = state();
        change();
        // One change gives one question, even where it touches several targets, as the settings
        // from a file do. After the refusal the two states must agree line for line.
        EXPECT_EQ(user.timesAsked, 1);
        EXPECT_THAT(difference(before, state()), ElementsAre());
        EXPECT_TRUE(messages.isEmpty()) << messages.join('\n').toStdString();
    }
    options._useLinearVideoLuts = false;
    // Both lights and the profile are still there to be removed, because pressing minus was
    // refused as well.
    for (const QString& path : {lights + "Booth.cxf", lights + "Desk.cxf", press})
        QFile::remove(path);
}

// Opening a workflow may show the page twice.
TEST_F(OptionsPage, TellsOnceWhatAChangeWouldCost) {
    DisplayPatchSetModel(options, measurements).resetDisplayMeasurementInfo();
    ::measure(measurements);
    // The event loop isn't entered between the two visits, so a notice put off by the first hasn't
    // appeared when the second begins. Both together may lead to a single message.
    for (int time = 0; time < 2; ++time) {
        page.hide();
        page.show();
    }
    QTest::qWait(500); // longer than the notice
    EXPECT_EQ(messages, QStringList("You currently have measured data."));
    page.hide();
    page.show();
    QTest::qWait(500);
    EXPECT_EQ(messages.size(), 2) << "and on every visit";
}

// --- Luminance and black

TEST_F(OptionsPage, TheLuminanceIsRememberedForTheNextWorkflow) {
    choose("luminanceComboBox", "Custom...");
    type("luminanceSliderTss", "95");
    EXPECT_EQ(options._luminance, 95);
    model.initiateWorkflow(true);
    EXPECT_EQ(options._luminance, 95);
    EXPECT_EQ(chosen("luminanceComboBox"), "Custom...");
    choose("luminanceComboBox", "120 cd/m²");
}

// A contrast ratio needs two luminances, so a fixed black and a native white exclude each other.
// Whichever comes second is refused with a message, and its list returns to the entry it had.
TEST_F(OptionsPage, AFixedBlackNeedsAFixedWhite) {
    choose("cbContrastRatio", "Custom Black Point");
    EXPECT_EQ(options._contrastRatioType, ContrastRatioType_CustomBlackPoint);
    choose("luminanceComboBox", "Native");
    // An assertion that ends the test, because the next line reads the first message and there
    // would be none to read if the count were wrong.
    ASSERT_EQ(messages.size(), 1);
    EXPECT_TRUE(messages[0].startsWith("To select Native luminance"));
    EXPECT_EQ(chosen("luminanceComboBox"), "120 cd/m²");
    EXPECT_FALSE(options.isNativeLuminance());

    choose("cbContrastRatio", "Native");
    choose("luminanceComboBox", "Native");
    EXPECT_TRUE(options.isNativeLuminance());
    choose("cbContrastRatio", "Custom Black Point");
    // The messages aren't cleared in between, so this refusal is the second in the list.
    ASSERT_EQ(messages.size(), 2);
    EXPECT_TRUE(messages[1].startsWith("To select a fixed black point"));
    EXPECT_EQ(chosen("cbContrastRatio"), "Native");
    choose("luminanceComboBox", "120 cd/m²");
}

TEST_F(OptionsPage, TheBlackLuminanceIsCheckedOnce) {
    choose("cbContrastRatio", "Custom Black Point");
    auto* const field = find<QLineEdit>(page, "edCustomBlackPointLum");
    const QString outside = "Black luminance must be between 0.3 and 10.";
    // The cases build on each other: "accepted" is the value that holds after the input, and a
    // refused one leaves the value before it. After 0.3, the input 0.29999 leaves 0.3. At the
    // upper end 10.00005 still passes, while 10.0001 is refused and leaves 10.00005.
    struct {
        const char* text;
        double accepted;
        QString message;
    } const cases[] = {{"0.5", 0.5, {}},
                       {"0.3", 0.3, {}},
                       {"0.29999", 0.3, outside},
                       {"10.00005", 10.00005, {}},
                       {"10.0001", 10.00005, outside},
                       {"abc", 10.00005, "Input is not a valid floating-point number: abc"},
                       {"", 10.00005, {}}};
    for (const auto& its : cases) {
        SCOPED_TRACE(its.text);
        messages.clear();
        field->setText(its.text);
        QTest::keyClick(field, Qt::Key_Return);
        EXPECT_NEAR(options._customBlackLuminance, its.accepted, 1e-9);
        // The whole list is compared, so a second message for the same input fails too. An empty
        // field is no error: nothing is said, and the last value comes back.
        EXPECT_EQ(messages, its.message.isEmpty() ? QStringList() : QStringList(its.message));
        // The field shows three decimals even where the record holds more: 10.00005 is kept, and
        // "10.000" is what the user sees.
        EXPECT_EQ(field->text(), QString::number(its.accepted, 'f', 3));
    }
}

TEST_F(OptionsPage, SpeaksTheNumbersOfTheCountry) {
    // A default QLocale is a copy of the one in force, kept here so that it can be put back at the
    // end. A failed EXPECT doesn't leave the test, so that line is reached in such a case too.
    const QLocale former;
    QLocale::setDefault(QLocale(QLocale::German, QLocale::Germany));
    // German writes a comma before the decimals. The slider and the field for the black must both
    // read it so, and the field must write it back as "0,500".
    type("gammaTss", "1,8");
    EXPECT_NEAR(options._gammaValue, 1.8, 1e-6);
    choose("cbContrastRatio", "Custom Black Point");
    auto* const black = find<QLineEdit>(page, "edCustomBlackPointLum");
    black->setText("0,5");
    QTest::keyClick(black, Qt::Key_Return);
    EXPECT_NEAR(options._customBlackLuminance, 0.5, 1e-9);
    EXPECT_EQ(black->text(), "0,500");
    choose("luminanceComboBox", "100 cd/m²");
    EXPECT_EQ(find<QLabel>(page, "lblLuminance")->text(), "Luminance: 100 cd/m²");
    EXPECT_THAT(messages, testing::IsEmpty());
    QLocale::setDefault(former);
}

// The chosen one is shown, whatever else has its name, also when a file brings it.
TEST_F(OptionsPage, NamesTheProfileThatTheContrastIsOf) {
    const ProfileFolder made;
    const QString profiles = WorkspaceUtilities::getUserProfilePath();
    // Two profiles with the same file name lie in different folders, so the name alone can't tell
    // which one the contrast is taken from. The list adds the folder, as in "Photo.icc (Coated)".
    for (const char* const place : {"Coated/", "Matte/"}) {
        ASSERT_TRUE(QDir(profiles).mkpath(place));
        ASSERT_TRUE(QFile::copy(made.save("Photo.icc", {}), profiles + place + "Photo.icc"));
    }
    options._contrastRatioType = ContrastRatioType_PrinterProfile;
    for (const char* const place : {"Coated", "Matte"}) {
        options._contrastRatioProfile = RememberedFile(profiles + place + "/Photo.icc");
        const QString path = folder.filePath("targets.dpxf");
        ASSERT_TRUE(model.saveProfileOptionsToFile(path));
        // Forgotten before loading, so the right entry in the list must come from the path in the
        // file.
        options._contrastRatioProfile = {};
        ASSERT_TRUE(model.loadProfileOptionsFromCxf(path));
        EXPECT_EQ(chosen("cbProfileContrastRatio"), QStringLiteral("Photo.icc (%1)").arg(place));
    }
    // Loading a file that names a listed profile must select the entry that is there, not add a
    // third one.
    EXPECT_EQ(find<QComboBox>(page, "cbProfileContrastRatio")->count(), 2);
    for (const char* const place : {"Coated", "Matte"})
        QDir(profiles + place).removeRecursively();
}

TEST_F(OptionsPage, AsksNoProfileThatIsGoneForItsContrast) {
    if (!Customization::instance()->useContrastRatioFromPrinterProfile())
        GTEST_SKIP() << "Nor any other in this edition.";
    const QString profiles = WorkspaceUtilities::getUserProfilePath();
    ASSERT_TRUE(QFile::copy(ProfilesDirectory::getInstance()->getCMYKProfilePath(), profiles + "Press.icc"));
    ASSERT_TRUE(model.setContrastRatioFromProfile(profiles + "Press.icc"));
    // Native leaves the profile unused but remembered. Choosing the printer profile again later
    // shows whether it is still found.
    choose("cbContrastRatio", "Native");

    ASSERT_TRUE(QFile::rename(profiles + "Press.icc", profiles + "Matte.icc"));
    // The profile was renamed outside the page. After this signal the remembered one must be found
    // again as Matte.icc.
    emit SavedFiles::instance()->changed();
    choose("cbContrastRatio", "From Printer Profile");
    EXPECT_EQ(options._contrastRatioType, ContrastRatioType_PrinterProfile);
    EXPECT_EQ(options._contrastRatioProfile.path(), profiles + "Matte.icc");

    choose("cbContrastRatio", "Native");
    // No signal follows this time, so the choice itself has to notice that the file is gone. It
    // falls back to native without a message.
    QFile::remove(profiles + "Matte.icc");
    choose("cbContrastRatio", "From Printer Profile");
    EXPECT_EQ(options._contrastRatioType, ContrastRatioType_Native); // there is no other
    EXPECT_TRUE(messages.isEmpty()) << messages.join('\n').toStdString();
}

// --- Gamma and primaries

TEST_F(OptionsPage, GammaAndItsKindGoTogether) {
    type("gammaTss", "1.8");
    EXPECT_EQ(chosen("gammaComboBox"), "Custom");
    EXPECT_NEAR(options._gammaValue, 1.8, 1e-6);
    // The number decides the kind: 2.2 is the standard gamma and selects that entry, while 1.8
    // counts as Custom. The other way round, sRGB has a curve of its own, and the slider is
    // disabled.
    type("gammaTss", "2.2");
    EXPECT_EQ(chosen("gammaComboBox"), "Standard (default)");
    choose("gammaComboBox", "sRGB");
    EXPECT_FALSE(find<QWidget>(page, "gammaTss")->isEnabled());
    EXPECT_EQ(options._gammaType, GammaType_sRGB);
    choose("gammaComboBox", "Standard (default)");
}

TEST_F(OptionsPage, AColourSpaceBringsItsTargets) {
    if (!Customization::isNorvik())
        GTEST_SKIP() << "Colour spaces are chosen in the monitor maker's edition.";
    // A colour space sets more than the primaries. This one brings its white as x and y, while
    // sRGB brings D65 and its own tone curve.
    choose("primariesComboBox", "DCI-P3 Emulation");
    EXPECT_EQ(chosen("whitePointComboBox"), "xy...");
    choose("primariesComboBox", "sRGB");
    EXPECT_EQ(chosen("whitePointComboBox"), "CIE Illuminant D65");
    EXPECT_EQ(chosen("gammaComboBox"), "sRGB");

    choose("primariesComboBox", "Custom xy...");
    type("redXTss", "0.7");
    EXPECT_NEAR(options.getRedPrimary().first, 0.7, 1e-6);
    EXPECT_EQ(options.colorSpace()->primaries(), RGBPrimaries_Custom_xy);
    choose("primariesComboBox", "AdobeRGB");
    // Gamma comes after the primaries, because a colour space can bring a tone curve, as sRGB does
    // above, and would overrule an earlier choice.
    choose("gammaComboBox", "Standard (default)");
}

// --- A saved measurement as white point

TEST_F(OptionsPage, TheLuminanceCanFollowASavedWhitePoint) {
    const QString saved = WorkspaceUtilities::getAmbientMeasurementsPath() + "Booth.cxf";
    ASSERT_TRUE(LightingUtilities::createIllumiantFileFromPatchMeasurement(light(160, 0.345, 0.358), saved));
    page.hide();
    model.initiateWorkflow(true);
    page.show();

    // The box can be ticked while the white point has a luminance to offer. An illuminant such as
    // D65 has none, so it is disabled at first and enabled once the saved light is chosen.
    auto* const link = find<QCheckBox>(page, "chkSameAsWhite");
    EXPECT_FALSE(link->isEnabled());
    choose("whitePointComboBox", "Saved...");
    EXPECT_EQ(model.getWhitePointType(), WhitePointType_Saved);
    EXPECT_NEAR(options.getWhitePointYxy()[1], 0.345, 1e-6);
    ASSERT_TRUE(link->isEnabled());
    link->click();
    EXPECT_EQ(model.getLuminanceSourceType(), LuminanceSourceType_FromWhite);
    EXPECT_EQ(options._luminance, 160);
    // While the link holds, the luminance comes from the light, and choosing another from the list
    // is blocked.
    EXPECT_FALSE(find<QComboBox>(page, "luminanceComboBox")->isEnabled());

    choose("whitePointComboBox", "CIE Illuminant D65");
    // An illuminant ends the link, and the 120 that the user had before it returns.
    EXPECT_EQ(options._luminance, 120);
    EXPECT_TRUE(find<QComboBox>(page, "luminanceComboBox")->isEnabled());

    if (Customization::isNorvik()) { // where colour spaces are chosen
        choose("whitePointComboBox", "Saved...");
        link->click();
        // These two bring no white point of their own, so the saved light stays and the link with
        // it. AdobeRGB further down does bring one, and that undoes the link.
        for (const char* const withoutWhite : {"Native", "Custom xy..."}) {
            choose("primariesComboBox", withoutWhite);
            EXPECT_EQ(options._luminance, 160) << withoutWhite;
            EXPECT_TRUE(link->isChecked()) << withoutWhite;
        }
        choose("primariesComboBox", "AdobeRGB");
        EXPECT_EQ(options._luminance, 120);
        EXPECT_FALSE(link->isChecked());
        EXPECT_TRUE(find<QComboBox>(page, "luminanceComboBox")->isEnabled());
    }

    choose("whitePointComboBox", "Saved...");
    QTest::mousePress(find<QWidget>(page, "rmWhiteMeasureButton"), Qt::LeftButton);
    EXPECT_FALSE(QFile::exists(saved));
    EXPECT_NEAR(options.getWhitePointYxy()[1], 0.345, 1e-6); // the target stays
    // Without the file there is no name left to show, so the same target is listed by its x and y.
    EXPECT_EQ(chosen("whitePointComboBox"), "xy...");
}

// The user's own choice may not be possible any more.
TEST_F(OptionsPage, ALinkedLuminanceComesLooseInAnyCase) {
    const QString saved = WorkspaceUtilities::getAmbientMeasurementsPath() + "Booth.cxf";
    ASSERT_TRUE(LightingUtilities::createIllumiantFileFromPatchMeasurement(light(160, 0.345, 0.358), saved));
    emit SavedFiles::instance()->changed();
    // The order is forced by the page: the luminance is chosen first, because its list is disabled
    // once linked, and the box can be clicked only after a saved white is chosen. A failed
    // assertion in here leaves the lambda, not the test.
    const auto link = [this](const QString& luminance) {
        choose("luminanceComboBox", luminance);
        choose("whitePointComboBox", "Saved...");
        find<QCheckBox>(page, "chkSameAsWhite")->click();
        ASSERT_EQ(model.getLuminanceSourceType(), LuminanceSourceType_FromWhite);
    };
    link("Native");
    // Allowed although the user's own luminance is native, because the linked one is fixed at 160.
    // When the link ends, native would contradict this black, so the 160 stays as a standard
    // luminance.
    choose("cbContrastRatio", "Custom Black Point");
    choose("whitePointComboBox", "CIE Illuminant D65");
    EXPECT_EQ(options._luminanceSourceType, LuminanceSourceType_Standard);
    EXPECT_EQ(options._luminance, 160);
    choose("cbContrastRatio", "Native");

    link("Saved...");
    // Here the user's own luminance came from the very light that this removes. It can't return
    // either, so the number 160 stays and no longer refers to a file.
    QTest::mousePress(find<QWidget>(page, "rmWhiteMeasureButton"), Qt::LeftButton);
    EXPECT_EQ(options._luminanceSourceType, LuminanceSourceType_Standard);
    EXPECT_EQ(options._luminance, 160);
    // The record still has the values of the removed light. One more update shows that the file
    // isn't written again from them.
    model.updateDataAndView();
    EXPECT_FALSE(QFile::exists(saved)) << "it has come back";
    EXPECT_TRUE(messages.isEmpty()) << messages.join('\n').toStdString();
    choose("whitePointComboBox", "CIE Illuminant D65");
    choose("luminanceComboBox", "120 cd/m²");
}

TEST_F(OptionsPage, ALightThatIsRenamedMeanwhileIsShownByItsNewName) {
    const QString lights = WorkspaceUtilities::getAmbientMeasurementsPath();
    // The two lights differ in x, so falling back to the wrong one after renaming would show:
    // Attic has 0.31 where 0.345 is expected.
    for (const auto& [name, x] : {std::pair("Booth", 0.345), {"Attic", 0.31}})
        ASSERT_TRUE(
            LightingUtilities::createIllumiantFileFromPatchMeasurement(light(160, x, 0.358), lights + name + ".cxf"));
    emit SavedFiles::instance()->changed();
    choose("whitePointComboBox", "Saved...");
    choose("cbWhitePointMeasurements", "Booth");
    ASSERT_TRUE(QFile::rename(lights + "Booth.cxf", lights + "Cellar.cxf"));
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(chosen("cbWhitePointMeasurements"), "Cellar");
    EXPECT_NEAR(options.getWhitePointYxy()[1], 0.345, 1e-6);
    for (const char* const name : {"Cellar.cxf", "Attic.cxf"})
        QFile::remove(lights + name);
    emit SavedFiles::instance()->changed();
    choose("whitePointComboBox", "CIE Illuminant D65");
}

TEST_F(OptionsPage, ListsAWhitePointFileThatCameAlong) {
    // The record names a light in a folder that isn't the user's. Its values are in the record,
    // which is enough for the call below to make the file, and after that the list can name it.
    options._whitePointType = WhitePointType_Saved;
    options.setWhitePoint(95, 0.345, 0.358);
    options._whitePointFile = RememberedFile("/elsewhere/Office.cxf");
    model.createFileIfMissing();
    EXPECT_EQ(chosen("cbWhitePointMeasurements"), "Office");
    QFile::remove(options._whitePointFile.path());
}

// A loaded workflow changes the record behind the model's back.
TEST_F(OptionsPage, AWorkflowBringsItsMeasuredWhitePointAlong) {
    // An older reading of 200 cd/m² is still in the model. If it won over the record, linking the
    // luminance at the end would give 200 instead of 95.
    model.setLastWhitePointMeasurement(light(200, 0.31, 0.33)); // of before
    options.setWhitePoint(95, 0.345, 0.358);
    model.onDisplayMeasurementsUpdated("Office");
    EXPECT_EQ(chosen("whitePointComboBox"), "From Measurement");
    find<QCheckBox>(page, "chkSameAsWhite")->click();
    EXPECT_EQ(options._luminance, 95);
}

// --- Targets that are measured

class Measuring : public OptionsPage {
protected:
    Measuring() {
        DeviceSettings::getInstance()->setDefaultDisplayDeviceName(DeviceSettings::Lucern3_DEVICE_NAME);
        operate("lucern3", "diffuser off");
    }
    // That of the newest measurement: former ones live until the event loop ends.
    QPushButton* button(const char* name) { return page.findChildren<QPushButton*>(name).last(); }
    // Runs one measurement on the page and returns false if it doesn't get ready. It waits for the
    // button before clicking, then until it can be clicked again and the result can be kept. Its
    // name hides the free function, so tests in this class write ::measure to put readings in
    // directly.
    bool measure() {
        const auto isReady = [this] { return button("btnMeasure")->isEnabled(); };
        if (!waitFor(isReady))
            return false;
        button("btnMeasure")->click();
        return waitFor([&] { return isReady() && button("btnKeep")->isEnabled(); });
    }

    // As a member it holds for the whole test, so delays scaled by it take no time.
    const Delay::ScopedScale noWaiting{0};
};

TEST_F(Measuring, TheWhiteOfAnotherDisplayBecomesTheTarget) {
    // Set up before the measuring begins, so it catches the start as well as the end. One true and
    // one false are expected, which also rules out a repeated signal.
    QSignalSpy busy(&page, &DisplayProfileOptionsView::sgMeasurementInProgress);
    choose("whitePointComboBox", "Measure...");
    choose("cbMeasureModes", "...second display");
    // The measured white will bring a luminance along, so the list is disabled until the result is
    // kept.
    EXPECT_FALSE(find<QWidget>(page, "luminanceComboBox")->isEnabled());
    button("btnPatch")->click();
    ASSERT_TRUE(measure());
    button("btnKeep")->click();
    EXPECT_EQ(model.getWhitePointType(), WhitePointType_Measured);
    EXPECT_EQ(chosen("whitePointComboBox"), "From Measurement");
    EXPECT_NEAR(options.getWhitePointYxy()[1], 0.313, 0.02);
    EXPECT_TRUE(find<QWidget>(page, "luminanceComboBox")->isEnabled());
    EXPECT_THAT(busy, ElementsAre(QVariantList{true}, QVariantList{false}));
}

// The luminance follows the white point, also where that stays.
TEST_F(Measuring, AWhiteThatIsRefusedLeavesTheLuminanceAlone) {
    model.setLastWhitePointMeasurement(light(95, 0.345, 0.358));
    model.setSameAsWhiteLuminance();
    DisplayPatchSetModel(options, measurements).resetDisplayMeasurementInfo();
    ::measure(measurements);
    choose("whitePointComboBox", "Measure...");
    choose("cbMeasureModes", "...second display");
    button("btnPatch")->click();
    ASSERT_TRUE(measure());
    // Created after the new white has been measured, so the question counted is the one that
    // keeping it raises. Refusing must leave Y, x and y as well as the linked luminance at the old
    // reading.
    const KeepsWork user;
    button("btnKeep")->click();
    EXPECT_EQ(user.timesAsked, 1);
    EXPECT_EQ(options._luminance, 95);
    EXPECT_THAT(options.getWhitePointYxy(), ElementsAre(95, 0.345, 0.358));
    EXPECT_TRUE(model.hasMeasuredColor());
}

TEST_F(Measuring, TheLightAtTheDeskIsKeptInAFile) {
    choose("luminanceComboBox", "Measure...");
    operate("lucern3", "diffuser on");
    ASSERT_TRUE(measure());
    // The click below opens a dialog that runs its own event loop and returns when it is closed.
    // The answer is therefore queued beforehand and carried out inside that loop.
    QTimer::singleShot(0, [] {
        auto* const dialog = qobject_cast<QInputDialog*>(QApplication::activeModalWidget());
        dialog->setTextValue("Desk");
        dialog->accept();
    });
    button("btnSave")->click();
    EXPECT_EQ(model.getLuminanceSourceType(), LuminanceSourceType_Saved);
    EXPECT_EQ(chosen("luminanceComboBox"), "Saved...");
    EXPECT_EQ(chosen("cbLuminanceMeasurements"), "Desk");
    // Paper that reflects all light evenly has a luminance of lux / π, and 200 / π is 63.7, within
    // the tolerance around 64.
    EXPECT_NEAR(options._luminance, 64, 4); // white paper under 200 lux
}

TEST_F(Measuring, ACancelledMeasurementChangesNothing) {
    choose("cbContrastRatio", "Measured Black Point");
    button("btnCancel")->click();
    EXPECT_EQ(options._contrastRatioType, ContrastRatioType_Native);
    EXPECT_EQ(chosen("cbContrastRatio"), "Native");
    EXPECT_EQ(chosen("luminanceComboBox"), "120 cd/m²");

    // Chosen a second time after the cancelling, now with a black screen in front of the
    // instrument. This shows that a cancelled attempt doesn't stand in the way of the next.
    choose("cbContrastRatio", "Measured Black Point");
    operate("lucern3", "screen 0 0 0");
    ASSERT_TRUE(measure());
    button("btnKeep")->click();
    EXPECT_EQ(options._contrastRatioType, ContrastRatioType_MeasuredBlackPoint);
    EXPECT_NEAR(options._measuredBlackLuminance, 0.25, 0.01);
}

// --- Files

TEST_F(OptionsPage, LoadedOptionsReachTheRecordUnchanged) {
    const QString path = folder.filePath("My Studio.dpxf");
    model.setWhitePoint(0.34, 0.355);
    model.setLuminance(200);
    ASSERT_TRUE(model.saveProfileOptionsToFile(path));
    // A new workflow brings back 120, so the record no longer holds what was saved and the 200
    // below must come from the dropped file.
    model.initiateWorkflow(true);
    EXPECT_EQ(chosen("luminanceComboBox"), "120 cd/m²");

    answer = QMessageBox::No; // not into the assets
    // The scheme is written in capitals here and in small letters below, and both have to be
    // understood. The title then shows the file name without its extension.
    drop(page, "FILE://" + path);
    EXPECT_EQ(model.getLuminanceSourceType(), LuminanceSourceType_Custom);
    EXPECT_EQ(options._luminance, 200);
    EXPECT_NEAR(options._whitePointYxy[1], 0.34, 1e-6);
    EXPECT_EQ(find<QLabel>(page, "displayProfileOptionsTitleLabel")->text(), "My Studio");

    messages.clear();
    // Neither this file nor the next exists, so the extension makes the difference: a text file is
    // ignored without a word, while missing display settings are reported.
    drop(page, "file://" + folder.filePath("notes.txt"));
    EXPECT_TRUE(messages.isEmpty());
    drop(page, "file://" + folder.filePath("none.dpxf"));
    EXPECT_EQ(messages.last(), "Cannot load display settings file.");
}

// --- Which sections there are

TEST_F(OptionsPage, EveryWorkflowShowsWhatItNeeds) {
    struct {
        eWorkflowType type;
        QStringList sections;
    } const cases[] = {
        {WorkflowType_DisplayProfile,
         {"primariesWidget", "whitePointWidget", "luminanceControlsWidget", "gammaWidget", "contrastRatioWidget"}},
        {WorkflowType_DisplayProfileEasy,
         {"primariesWidget", "whitePointWidget", "luminanceControlsWidget", "gammaWidget"}},
        {WorkflowType_ProjectorProfile, {"whitePointWidget", "gammaWidget"}},
        {WorkflowType_ProjectorProfileEasy, {"whitePointWidget", "gammaWidget"}},
    };
    for (const auto& its : cases) {
        SCOPED_TRACE(its.type);
        begin(its.type);
        model.initiateWorkflow(true);
        QStringList expected = its.sections;
        if (!Customization::isNorvik())
            expected.removeOne("primariesWidget");
        QStringList shown;
        // The first case lists all the sections and so serves as the full set to look through.
        // Those shown are collected in its order, and the lists of the other cases have to keep
        // that order.
        for (const QString& section : cases[0].sections)
            if (!find<QWidget>(page, section.toLatin1())->isHidden())
                shown += section;
        EXPECT_EQ(shown, expected);

        const QImage diagram = find<ChromaticityWidget>(page, "chromaticityWidget")->getXYPixmap().toImage();
        int white = 0;
        // Counts the white pixels of the diagram, as each comparison adds 0 or 1. More than 100
        // are taken as the drawn gamut, so a few stray ones don't matter.
        for (int y = 0; y < diagram.height(); ++y)
            for (int x = 0; x < diagram.width(); ++x)
                white += diagram.pixelColor(x, y) == QColor(Qt::white);
        EXPECT_EQ(white > 100, expected.contains("primariesWidget")) << "the gamut is a target there only: " << white;
    }
}

// The monitor maker's basic workflow begins with the preset chosen last, and then leaves the user's targets alone.
// Its lists are shorter, and a link that isn't shown can't be loosened.
TEST_F(OptionsPage, TheBasicWorkflowShowsTargetsOfTheAdvancedOne) {
    const QString path = folder.filePath("Booth.dpxf");
    model.setWhitePoint(0.34, 0.355);
    model.setLuminance(95);
    // Written past the model, because no light of that name has to exist for it. The saved file
    // then holds a linked luminance and a saved white, which the basic workflow has to turn into
    // plain numbers.
    options._whitePointType = WhitePointType_Saved;
    options._whitePointFile = RememberedFile("Booth.cxf");
    options._luminanceSourceType = LuminanceSourceType_FromWhite;
    model.setContrastRatio(150);
    ASSERT_TRUE(model.saveProfileOptionsToFile(path));

    begin(WorkflowType_DisplayProfileEasy);
    model.initiateWorkflow(true);
    answer = QMessageBox::No; // not into the assets
    page.onLoadInDisplayProfileOptionsPage(path);
    EXPECT_EQ(chosen("whitePointComboBox"), "xy...");
    EXPECT_NEAR(options._whitePointYxy[1], 0.34, 1e-4);
    EXPECT_EQ(chosen("luminanceComboBox"), "Custom...");
    // The link can't be loosened here, so it must not survive loading, or the list would stay
    // disabled with no way to free it.
    EXPECT_TRUE(find<QWidget>(page, "luminanceComboBox")->isEnabled());
    EXPECT_EQ(options._luminance, 95);
    EXPECT_EQ(options._contrastRatioType, ContrastRatioType_Native);
    QFile::remove(options._whitePointFile.path());
}

TEST_F(OptionsPage, APresetIsAppliedOnce) {
    if (!Customization::isNorvik())
        GTEST_SKIP() << "There are no presets in the general edition.";
    const QString preset = WorkspaceUtilities::getDisplayProfileOptionsPath() + "Custom.dpxf";
    page.hide();
    begin(WorkflowType_DisplayProfileEasy);
    model.initiateWorkflow(true);
    page.show();
    EXPECT_TRUE(find<QWidget>(page, "presetWidget")->isHidden());
    EXPECT_TRUE(messages.isEmpty());

    model.setLuminance(90);
    ASSERT_TRUE(model.saveProfileOptionsToFile(preset));
    QCoreApplication::processEvents();
    // The record differs from the preset's 90 now. Finding 90 after the new start shows that the
    // preset was applied and the old target wasn't merely left.
    model.setLuminance(110);
    page.hide();
    model.initiateWorkflow(true);
    page.show();
    QCoreApplication::processEvents(); // the display has targets of its own
    EXPECT_EQ(chosen("presetCombobox"), "Custom");
    EXPECT_EQ(options._luminance, 90);
    // Writes the preset anew with another luminance, puts the present one back, announces the
    // change and returns the target after that. With 90 in force and 140 written, the result is
    // 140 if the preset still applies and 90 if it doesn't.
    const auto aimedAtAfterMakingItFor = [&](int luminance) {
        const double present = options._luminance;
        model.setLuminance(luminance);
        EXPECT_TRUE(model.saveProfileOptionsToFile(preset));
        model.setLuminance(present);
        emit SavedFiles::instance()->changed();
        return options._luminance;
    };
    EXPECT_EQ(aimedAtAfterMakingItFor(140), 140);
    // Puts 90 back into the file as well, so the steps further down can rely on it.
    EXPECT_EQ(aimedAtAfterMakingItFor(90), 90);
    {
        const QString other = WorkspaceUtilities::getDisplayProfileOptionsPath() + "Other.dpxf";
        ASSERT_TRUE(QFile::copy(preset, other));
        // The copy was made without a signal, so the entry is added to the list by hand. Its
        // settings equal those of the first preset, with 90 cd/m² against the 95 that is set
        // below.
        find<QComboBox>(page, "presetCombobox")->addItem("Other");
        DisplayPatchSetModel(options, measurements).resetDisplayMeasurementInfo();
        ::measure(measurements);
        options._useLinearVideoLuts = true;
        options.setMeasured();
        model.setLuminance(95); // from now on the preset is another target
        options.setMeasured();
        const KeepsWork user;
        choose("presetCombobox", "Other");
        EXPECT_EQ(user.timesAsked, 1);
        EXPECT_EQ(chosen("presetCombobox"), "Custom");
        EXPECT_EQ(options._luminance, 95);
        options._useLinearVideoLuts = false;
        QFile::remove(other);
    }
    choose("luminanceComboBox", "100 cd/m²");
    page.hide();
    page.show();
    EXPECT_EQ(options._luminance, 100);
    EXPECT_EQ(aimedAtAfterMakingItFor(140), 100) << "the user has chosen that since";
    // The target stays at 100 again, but the file returns to 90, which is what choosing it under
    // its new name has to bring.
    EXPECT_EQ(aimedAtAfterMakingItFor(90), 100);

    const QString renamed = WorkspaceUtilities::getDisplayProfileOptionsPath() + "Renamed.dpxf";
    ASSERT_TRUE(QFile::rename(preset, renamed));
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(chosen("presetCombobox"), "Renamed");
    // Choosing the entry that is already shown applies the preset once more and replaces the 100
    // chosen since.
    choose("presetCombobox", "Renamed");
    EXPECT_EQ(options._luminance, 90);
    EXPECT_TRUE(messages.isEmpty()) << messages.join('\n').toStdString();
    ASSERT_TRUE(QFile::rename(renamed, preset));
    choose("luminanceComboBox", "100 cd/m²");

    page.hide();
    model.initiateWorkflow(true);
    page.show();
    QCoreApplication::processEvents();
    // A new basic workflow starts from the preset again, even though the user had chosen 100 in
    // the former one. The advanced workflow below goes back to that 100.
    EXPECT_EQ(options._luminance, 90);
    EXPECT_EQ(aimedAtAfterMakingItFor(140), 140);
    page.hide();
    WorkflowModel::setWorkflowType(WorkflowType_DisplayProfile, TestChartColorSpace_Unset);
    model.initiateWorkflow(true);
    EXPECT_EQ(options._luminance, 100) << "nobody has chosen the preset's";
    QFile::remove(preset);
    page.show();
    choose("luminanceComboBox", "120 cd/m²");
}

// Neither when the page appears again nor when its file is made anew meanwhile.
TEST_F(OptionsPage, APresetTakesNoChoiceAway) {
    if (!Customization::isNorvik())
        GTEST_SKIP() << "There are no presets in the general edition.";
    const QString preset = WorkspaceUtilities::getDisplayProfileOptionsPath() + "Photo.dpxf";
    // Saves the settings for a luminance once and afterwards copies that file. In the loop below
    // the preset can so be replaced without touching the model, whose target is being tested. The
    // old preset is removed first, because QFile::copy doesn't overwrite.
    const auto makeFor = [&](int luminance) {
        const QString file = folder.filePath(QString::number(luminance));
        if (!QFile::exists(file)) {
            model.setLuminance(luminance);
            EXPECT_TRUE(model.saveProfileOptionsToFile(file));
        }
        QFile::remove(preset);
        EXPECT_TRUE(QFile::copy(file, preset));
    };
    // Both files are prepared before the basic workflow begins. The second call leaves the preset
    // at 90, which is what the first round starts from.
    makeFor(140);
    makeFor(90);
    page.hide();
    begin(WorkflowType_DisplayProfileEasy);
    model.initiateWorkflow(true);
    page.show();
    QCoreApplication::processEvents();
    EXPECT_EQ(chosen("presetCombobox"), "") << "the one that was chosen last isn't there";
    const std::pair<const char*, const char*> choices[] = {{"luminanceComboBox", "100 cd/m²"},
                                                           {"luminanceComboBox", "Native"},
                                                           {"gammaComboBox", "sRGB"},
                                                           {"primariesComboBox", "Rec. 709"}};
    for (const auto& [list, choice] : choices) {
        SCOPED_TRACE(choice);
        choose("presetCombobox", "Photo");
        choose(list, choice);
        page.hide();
        page.show();
        EXPECT_EQ(chosen(list), choice);
        // The file changes to 140 after the user's own choice. The preset still has its name in
        // the list, but its new content must not replace what was chosen.
        makeFor(140);
        emit SavedFiles::instance()->changed();
        EXPECT_EQ(chosen(list), choice);
        // The next round chooses the preset again and is to find the 90 there, as the first one
        // did.
        makeFor(90);
    }
    makeFor(120); // as the next test expects it
    choose("presetCombobox", "Photo");
    // The name of the last preset is a setting that outlasts the test, so it is put back by hand.
    WorkflowSettings::getInstance()->setSelectedPreset("Custom");
    QFile::remove(preset);
}

// Where presets are made. It offers none itself.
TEST_F(OptionsPage, TheAdvancedWorkflowMakesAPresetAnew) {
    if (!Customization::isNorvik())
        GTEST_SKIP() << "There are no presets in the general edition.";
    const QString preset = WorkspaceUtilities::getDisplayProfileOptionsPath() + "Studio.dpxf";
    ASSERT_TRUE(model.saveProfileOptionsToFile(preset));
    page.hide();
    begin(WorkflowType_DisplayProfileEasy);
    model.initiateWorkflow(true);
    page.show();
    // Makes Studio the preset chosen last. The advanced workflow that follows must not apply it by
    // itself when the file changes.
    choose("presetCombobox", "Studio");
    page.hide();
    begin(WorkflowType_DisplayProfile);
    model.initiateWorkflow(true);
    page.show();
    page.onLoadInDisplayProfileOptionsPage(preset);
    model.setContrastRatio(150);
    ASSERT_TRUE(model.saveProfileOptionsToFile(preset));
    // The file that was loaded has just been written again from this page. Announcing that must
    // neither raise a message nor load it over the 150 set here.
    emit SavedFiles::instance()->changed();
    EXPECT_TRUE(messages.isEmpty()) << messages.join('\n').toStdString();
    EXPECT_EQ(options._contrastRatio, 150);
    model.setNativeContrastRatio(); // as the next test expects it
    WorkflowSettings::getInstance()->setSelectedPreset("Custom");
    QFile::remove(preset);
}

} // namespace

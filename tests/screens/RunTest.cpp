/*
 * Plays runs of display measurement on an X server whose outputs are plugged, moved and unplugged
 * while a simulated instrument reads. Desk lays out two outputs, Screens adds a foreign colour
 * table to each and the steps of a run, and Colors compares pictures of the window. A run goes
 * through goToMeasurementOf(), start(), goOn() and, for a profile, create(), in this order, since
 * each step needs what the one before has opened. What came of it is read from the server's
 * tables, the message boxes and the options. Simulated vendor and DDC monitors live in a world
 * that tests share, so their tests remove them at the end.
 */
#include "display_measurement/Run.h"
#include "support/MonitorEdid.h"
#include "support/PluggedMonitors.h"

#include "binding/DeviceControllerConstants.h"
#include "colour/LabColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "display/control/DisplayDDCPageView.h"
#include "display/measurement/BaseDisplayController.h"
#include "display/measurement/DisplayUtility.h"
#include "display/options/MultipleDisplaySelectorWidget.h"
#include "display/othermonitors/EizoUtil.h"
#include "display/verification/DisplayQAModel.h"
#include "display/verification/DisplayQAReferenceView.h"
#include "foundation/Logger.h"
#include "records/CalibratedMonitors.h"
#include "records/DisplayProfileUtil.h"
#include "records/DisplaySelector.h"
#include "widgets/ScreenPatchesPainter.h"
#include "widgets/ShownColors.h"

#include <refrax/qt_screens.h>
#include <simulation/world.h>

#include <QAbstractButton>
#include <QDialog>
#include <QDir>
#include <QFileInfo>
#include <QLabel>
#include <QProgressBar>
#include <QTemporaryDir>
#include <lcms2.h>
#include <xcb/xcb.h>

// Several displays, of which one is measured while others come and go and other programs do what they like.

namespace {

using Table = std::vector<std::uint16_t>;

// Of colours that are warmer, the less blue there is.
Table warm(double blue) {
    Table table;
    // Red stays whole, green gets half of the loss and blue all of it, each as 256 entries in a
    // row. With blue = 0.6 the last entries are 65535, about 52428 and about 39321.
    for (const double share : {1.0, (1 + blue) / 2, blue})
        for (int i = 0; i < 256; ++i)
            table.push_back(std::uint16_t(share * i * 257));
    return table;
}

// The straight ramp is what a display is measured with; the slightly warm one is there before a
// run. As they differ, a test can tell a table that was given back from one that was merely reset.
const Table straight = warm(1), others = warm(0.95);

// Nothing about them has an order that all agree on: the server's first output is not the toolkit's, none is primary.
class Desk {
protected:
    Desk() {
        simulation::world().monitor.reset(); // the server's will do
        monitors.setPrimary(-1);
        // Output 1 is plugged before output 0 goes, so a screen remains, and 0 comes back last.
        // The toolkit then lists DUMMY1 at 0 and DUMMY0 at 1024, the reverse of the server's
        // numbers. Each wait lets the toolkit take in a change before the next one.
        monitors.plug(1, 0, left);
        monitors.unplug(0);
        EXPECT_TRUE(waitFor([] { return screens() == "DUMMY1"; }));
        monitors.setPrimary(1); // or newer toolkits put each new one first
        monitors.plug(0, 1024, monitorEdid("KMN", 0x2502, 0, "Right", "R1"));
        EXPECT_TRUE(waitFor([] { return screens() == "DUMMY1 DUMMY0"; }));
        monitors.setPrimary(-1);
    }
    ~Desk() { monitors.unplug(2); }

    static QString screens() {
        QStringList names;
        for (const QScreen* const screen : QGuiApplication::screens())
            names += screen->name();
        return names.join(' ');
    }

    PluggedMonitors monitors;
    const std::string left = monitorEdid("KMN", 0x2501, 0, "Left", "L1");
};

// Desk comes first among the bases, so the outputs are laid out before RunTest is constructed and
// are still there when it is destroyed.
class Screens : public Desk, public RunTest {
protected:
    Screens() {
        // Both outputs begin with a table of another program, so a run that doesn't give it back,
        // or touches the wrong display, shows in the comparison.
        for (const int output : {0, 1})
            monitors.loadTable(output, others);
    }

    static QScreen* screen(int output) {
        const QList<QScreen*> all = QGuiApplication::screens();
        return *std::ranges::find(all, QStringLiteral("DUMMY%1").arg(output), &QScreen::name);
    }
    void goToMeasurementOf(int output) {
        const int display = displayOnScreen(*screen(output));
        DisplaySelector::getInstance()->setCurrentDisplayIndex(display);
        // Without a name in the options the page is expected to take the display just selected,
        // which the assertion below confirms. A failed assertion leaves only this method, not the
        // test.
        options._displayName.clear();
        goToMeasurement("btnDisplayProfiling");
        ASSERT_EQ(options._displayId, display);
        part<QAbstractButton>("rbNone")->click();
    }
    bool comesToTheInstrument() {
        // Stops where the page asks for the instrument. That is the moment in which several tests
        // move monitors or load tables.
        return goOn([] { return page() && instruction().contains("Place the Instrument"); });
    }
    void create() {
        const QString former = profile();
        click("_nextButton");
        click("createProfileButton");
        ASSERT_TRUE(waitFor([&] { return profile() != former && isShown("resultsButton"); }))
            << boxes.join('\n').toStdString();
    }
    static Table tableOf(const QString& profile) {
        QVector<unsigned short> table;
        EXPECT_TRUE(DisplayProfileUtil::extractVideoLuts(profile, table)) << profile.toStdString();
        // Has the layout that loadTable() and table() use, 256 entries each for red, green and
        // blue, so it can be compared with an output's table directly.
        return {table.begin(), table.end()};
    }
    void expectDaylight(int output) const {
        const Table table = monitors.table(output);
        // The last entry of each third is what white becomes, here brought from at most 65535 to
        // at most 255. The simulated display turns it into light, whose x and y must be those of
        // D65. So the check rests on the loaded table and not on what the profile says of itself.
        const simulation::Triple white{table[255] / 257.0, table[511] / 257.0, table[767] / 257.0};
        const simulation::Triple xyz =
            simulation::xyz(simulation::Display(simulation::world().settings.display).emission(white, 1));
        EXPECT_NEAR(xyz[0] / (xyz[0] + xyz[1] + xyz[2]), 0.3127, 0.002);
        EXPECT_NEAR(xyz[1] / (xyz[0] + xyz[1] + xyz[2]), 0.3290, 0.002);
    }
};

TEST_F(Screens, OnlyTheMeasuredOneChanges) {
    goToMeasurementOf(1);
    start();
    ASSERT_TRUE(comesToTheInstrument());
    EXPECT_EQ(page()->geometry(), QRect(0, 0, 1024, 768));
    EXPECT_EQ(monitors.table(1), straight);

    // A new one takes its place on the desktop.
    monitors.plug(1, 2048, left);
    // The measured display moves from 0 to 2048 and the new one gets both its place and the role
    // of the primary one. A run that knew its display by position or by primacy would go on with
    // the wrong one.
    monitors.plug(2, 0, monitorEdid("KMN", 0x2503, 0, "New", "N1"));
    monitors.setPrimary(2);
    monitors.loadTable(2, others);
    EXPECT_TRUE(waitFor([] { return DisplaySelector::getInstance()->getDisplayList().size() == 3; }));
    EXPECT_EQ(page()->geometry(), QRect(2048, 0, 1024, 768));
    ASSERT_TRUE(goOn()) << instruction().toStdString();
    create();
    EXPECT_EQ(boxes.join('\n').toStdString(), "");
    EXPECT_EQ(monitors.table(1), tableOf(profile()));
    expectDaylight(1);
    EXPECT_EQ(monitors.table(0), others);
    EXPECT_EQ(monitors.table(2), others);
}

TEST_F(Screens, AnotherProgramsColoursDoNotSpoilTheRun) {
    goToMeasurementOf(0);
    start();
    ASSERT_TRUE(comesToTheInstrument());
    // Comes once, while the straight table is loaded. Readings taken through it would make white
    // too blue in the finished profile, which expectDaylight() would show; a single change must
    // not lead to a question either.
    monitors.loadTable(0, warm(0.6));
    ASSERT_TRUE(goOn()) << instruction().toStdString();
    EXPECT_EQ(boxes.join('\n').toStdString(), "");
    create();
    expectDaylight(0);
}

TEST_F(Screens, ARunThatCannotBeTrueSaysWhy) {
    goToMeasurementOf(1);
    start();
    ASSERT_TRUE(comesToTheInstrument());
    QTimer fading;
    QObject::connect(&fading, &QTimer::timeout, [this] { monitors.loadTable(1, warm(0.8)); });
    fading.start(1);
    // The box is already in boxes when this is asked. The first one ends the disturbance and tries
    // again; a second one would cancel, so a run that doesn't recover ends instead of asking for
    // ever.
    answer = [&](const QMessageBox&) {
        fading.stop();
        return boxes.size() == 1 ? QMessageBox::Retry : QMessageBox::Cancel;
    };
    ASSERT_TRUE(goOn()) << instruction().toStdString();
    EXPECT_EQ(boxes.size(), 1);
    EXPECT_THAT(boxes.join('\n').toStdString(), testing::StartsWith("Another program changes the colors"));
    create();
    expectDaylight(1);
}

// Night colours are often loaded anew every few seconds, also over those of the new profile.
TEST_F(Screens, ColoursThatKeepComingBackAreNoChance) {
    goToMeasurementOf(1);
    start();
    QString disturbed;
    answer = [](const QMessageBox&) { return QMessageBox::Cancel; };
    ASSERT_TRUE(goOn([&] {
        // Takes the number between "Patch " and the next space; without a page it is empty and
        // counts as 0. goOn() asks again and again, so the exchange lets a patch load the table
        // only once: at 1, 6, 11 and so on. Patches in between are left alone, yet the run must
        // give up in the end.
        const QString patch = page() ? instruction().section("Patch ", 1).section(' ', 0, 0) : QString();
        if (patch.toInt() % 5 == 1 && patch != std::exchange(disturbed, patch))
            monitors.loadTable(1, warm(0.8));
        return !page();
    }));
    EXPECT_THAT(boxes.join('\n').toStdString(), testing::StartsWith("Another program changes the colors"));
    EXPECT_EQ(boxes.size(), 1);
    EXPECT_FALSE(options._profileBuilt);
}

// Likewise where a controller of the display measures in the page's place.
TEST_F(Screens, ColoursThatKeepComingBackDisturbAnAdjustment) {
    // Takes readings without the page: each one that arrives asks for the next until the twelfth
    // ends the adjustment as a success. Another program's table comes after the odd ones.
    // Cancelling goes through the same end(), which drops the measurement before it reports.
    class Controller : public BaseDisplayController {
    public:
        Controller(DisplayProfileOptionsInfo& options, PluggedMonitors& monitors)
            : BaseDisplayController(options, CorvaneDevice::DeviceControllerConstants::DeviceLucern3)
            , _monitors(monitors) {}
        bool initializeCalibration() override { return true; }
        void startCalibration() override { onTakeMeasurement(); }
        void cancelCalibration() override { end(true); }
        int readings = 0;

    private:
        void measurementTaken(const YKCT::MeasuredColorValue&) override {
            if (++readings == 12)
                return end(false);
            emit sgDisplayPatchForDDC(readings, 0, 0);
            if (readings % 2) // not at every reading
                _monitors.loadTable(1, warm(0.8));
            onTakeMeasurement();
        }
        void end(bool failed) {
            dropMeasurement();
            emit sgFinished(failed);
        }
        PluggedMonitors& _monitors;
    };
    goToMeasurementOf(1);
    // The table is spoiled after readings 1, 3, 5, 7, 9 and 11, and the numbers fit a question at
    // every third time. Cancel at the first question leaves 5 readings; Retry goes on after 5 and
    // after 11 and reaches 12 with two boxes.
    constexpr struct {
        QMessageBox::StandardButton choice;
        int readings, boxes;
    } cases[] = {{QMessageBox::Cancel, 5, 1}, {QMessageBox::Retry, 12, 2}};
    for (const auto& expected : cases) {
        answer = [&](const QMessageBox&) { return expected.choice; };
        boxes.clear();
        ASSERT_TRUE(DisplayUtility::startMeasurement(options));
        Controller controller(options, monitors);
        DisplayDDCPageModel model(options);
        model.setDDCController(&controller);
        const std::unique_ptr<ScreenPatchesPainter> painter(ScreenPatchesPainter::factory(&Logger::display()));
        DisplayDDCPageView adjustment(&model, painter.get());
        adjustment.setInstrumentName(CorvaneDevice::DeviceControllerConstants::DeviceLucern3);
        adjustment.showPage(PageAction_Forward);
        adjustment.attachInstrument();
        // The start has to be awaited first: as long as the adjustment isn't running yet, the
        // second wait alone would be over before anything has happened.
        ASSERT_TRUE(waitFor([&] { return model.isRunning(); }));
        ASSERT_TRUE(waitFor([&] { return !model.isRunning(); }));
        EXPECT_EQ(controller.readings, expected.readings);
        ASSERT_EQ(boxes.size(), expected.boxes);
        EXPECT_THAT(boxes[0].toStdString(), testing::StartsWith("Another program changes the colors"));
        adjustment.hidePage();
    }
}

TEST_F(Screens, OneWithoutItsProfileIsSpokenOfOnce) {
    goToMeasurementOf(0);
    start();
    ASSERT_TRUE(goOn());
    create();
    CalibratedMonitors::hold(options._displayHardwareId, DisplayProfileOptionsInfo::DisplayPreset_None,
                             "50.0 0.3127 0.3290");
    window->onHomeButtonClicked();
    EXPECT_THAT(boxes.join('\n').toStdString(), testing::HasSubstr("\"Right\" has new settings"));
    boxes.clear();
    goToMeasurementOf(1);
    start();
    ASSERT_TRUE(goOn([] { return page()->inherits("DisplayMeasureTestPatchesView"); }));
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    window->onHomeButtonClicked();
    EXPECT_EQ(boxes.join('\n').toStdString(), "Stop measuring?");
}

TEST_F(Screens, TheRunEndsWithItsScreen) {
    goToMeasurementOf(1);
    start();
    ASSERT_TRUE(comesToTheInstrument());
    monitors.unplug(1);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    start();
    EXPECT_FALSE(page());
    EXPECT_EQ(monitors.table(0), others);
    const QString gone = "The display is no longer connected.";
    EXPECT_EQ(boxes, QStringList({gone, gone}));
}

TEST_F(Screens, AreGivenBackWithTheMeasurements) {
    // Two ways out of a measurement: home, or back to the settings and over to another display.
    // After either the table from before the run must be there at once, as nothing waits for it
    // here.
    const std::function<void()> ends[] = {
        [&] { window->onHomeButtonClicked(); },
        [&] {
            while (text("_titleLabel") != "Display Settings")
                click("_backButton");
            part<MultipleDisplaySelectorWidget>("multiDisplayWidget")->setDisplayIndex(displayOnScreen(*screen(0)));
        },
    };
    for (const auto& end : ends) {
        goToMeasurementOf(1);
        start();
        ASSERT_TRUE(goOn());
        EXPECT_NE(monitors.table(1), others);
        end();
        EXPECT_EQ(monitors.table(1), others);
        window->onHomeButtonClicked();
    }
}

// With a switch, or while the machine sleeps: the toolkit's screen stays.
TEST_F(Screens, AnotherMonitorTakesThePlace) {
    goToMeasurementOf(1);
    start();
    ASSERT_TRUE(comesToTheInstrument());
    // The same output with another monitor behind it, so the screen's name stays and only the
    // identity from the EDID tells them apart.
    monitors.plug(1, 1024, monitorEdid("KMN", 0x2503, 0, "New", "N1"));
    ASSERT_TRUE(waitFor([] { return !page(); }));
    EXPECT_EQ(boxes, QStringList("The display is no longer connected."));
    // The table kept for Left isn't given to New, since it belonged to the monitor that has gone.
    EXPECT_EQ(monitors.table(1), straight);
    goToMeasurementOf(1);
    EXPECT_EQ(options._displayName, "New");
    start();
    EXPECT_TRUE(comesToTheInstrument());
}

TEST_F(Screens, ComesBackWithItsProfileThoughBeforeWasShown) {
    goToMeasurementOf(1);
    start();
    ASSERT_TRUE(goOn());
    create();
    const Table table = tableOf(profile());
    click("baButton");
    // Shows the display without its new profile. The monitor goes away in this state, and when it
    // returns the profile's table must be loaded, not the one from the comparison.
    click("beforeButton");
    EXPECT_NE(monitors.table(1), table);
    monitors.unplug(1);
    ASSERT_TRUE(waitFor([] { return DisplaySelector::getInstance()->getDisplayList().size() == 1; }));
    click("_backButton");
    monitors.plug(1, 0, left);
    EXPECT_TRUE(waitFor([&] { return monitors.table(1) == table; }));
    EXPECT_EQ(boxes.join('\n').toStdString(), "");
}

// Its cable, its power button or its sleep: nobody has chosen another one by that.
TEST_F(Screens, ReadingsWaitForTheirDisplay) {
    // Unplugs and plugs the display and asks both times whether the readings are still there; 1 +
    // isThere is the number of displays to wait for, 1 and then 2. The further 100 ms leave time
    // for a late reaction that would discard them. No box may speak of unsaved readings, as
    // nothing was given up.
    const auto goesAndComesBack = [this](const auto& hasReadings) {
        QTest::qWait(1); // the page looks for its display
        boxes.clear();
        for (const bool isThere : {false, true}) {
            if (isThere)
                monitors.plug(1, 0, left);
            else
                monitors.unplug(1);
            EXPECT_TRUE(
                waitFor([&] { return DisplaySelector::getInstance()->getDisplayList().size() == 1 + isThere; }));
            QTest::qWait(100);
            EXPECT_TRUE(hasReadings()) << isThere;
        }
        EXPECT_EQ(boxes.filter("have not been saved").size(), 0);
    };
    goToMeasurementOf(1);
    start();
    ASSERT_TRUE(goOn());
    const int display = options._displayId;
    while (text("_titleLabel") != "Display Settings")
        click("_backButton");
    const auto isMeasured = [&] {
        return options._displayId == display &&
               services->displayMeasurements.hasMeasuredColor(DisplayPatchType_Default);
    };
    goesAndComesBack(isMeasured);
    // Saved readings could be discarded without a question, so they are tried separately from
    // unsaved ones.
    emit window->sgSaveWorkFlow(QDir::home().filePath("Left.dwxf"));
    goesAndComesBack(isMeasured);

    window->onWorkflowButtonPressed(WorkflowStep_IccDisplayProfile);
    click("createProfileButton");
    ASSERT_TRUE(waitFor([&] { return part("_displayQAButton")->isEnabled(); })) << boxes.join('\n').toStdString();
    click("_displayQAButton");
    DisplayQAReferenceView* page = nullptr;
    // Looks the view up by its type among all widgets and keeps the first one found. The local
    // variable hides the fixture's page() from here on.
    for (QWidget* const widget : QApplication::allWidgets())
        page = page ? page : qobject_cast<DisplayQAReferenceView*>(widget);
    const DisplayQAReferenceInfo& record = page->model().record();
    ASSERT_TRUE(waitFor([&] { return record.referencePatches.size() == 24; })) << boxes.join('\n').toStdString();
    click("_nextButton");
    ASSERT_TRUE(waitFor([&] {
        for (auto* const button : window->findChildren<QAbstractButton*>("btnStartMeasurement"))
            if (button->isVisible())
                return button->click(), true;
        return false;
    }));
    ASSERT_TRUE(goOn());
    click("_backButton");
    goesAndComesBack([&] { return record.displayIndex == display && record.measuredPatches.size() == 24; });
    window->onHomeButtonClicked();
}

// The user may make it all the same, but it isn't the display's before that is there again.
TEST_F(Screens, AnAbsentOneGetsItsProfileLater) {
    goToMeasurementOf(1);
    start();
    ASSERT_TRUE(goOn());
    create();
    const QAbstractButton* const step = part<QAbstractButton>("_iccDisplayProfileButton");
    // Creates the profile once more and returns whether that went without an explanation. The
    // explanation is modal and would block click(), so a timer that looks every 10 ms accepts it
    // from within its event loop. The step has to be green exactly if nothing was explained, that
    // is, if the display was there to take the profile.
    const auto createAgain = [&](const char* question) {
        bool isTold = false;
        QTimer user;
        QObject::connect(&user, &QTimer::timeout, [&isTold] {
            if (auto* const explanation = qobject_cast<QDialog*>(QApplication::activeModalWidget())) {
                explanation->accept();
                isTold = true;
            }
        });
        user.start(10);
        boxes.clear();
        click("createProfileButton");
        EXPECT_THAT(boxes.join('\n').toStdString(), testing::HasSubstr(question));
        EXPECT_TRUE(waitFor([this] { return isShown("createProfileButton"); }));
        EXPECT_NE(step->property("isGreen").toBool(), isTold);
        return !isTold;
    };
    monitors.unplug(1);
    EXPECT_TRUE(waitFor([] { return DisplaySelector::getInstance()->getDisplayList().size() == 1; }));
    EXPECT_FALSE(createAgain("in use as the profile of a display, which would lose it"));
    monitors.plug(1, 0, left);
    EXPECT_TRUE(waitFor([] { return DisplaySelector::getInstance()->getDisplayList().size() == 2; }));
    EXPECT_TRUE(createAgain("already exists"));
    EXPECT_EQ(monitors.table(1), tableOf(profile()));
}

// Its maker's library knows the desktop as it was when it looked for monitors.
TEST_F(Screens, AMonitorThatItsMakersLibrarySetsMayChangePlaces) {
    const int display = displayOnScreen(*screen(1)), other = displayOnScreen(*screen(0));
    simulation::OtherMonitorSettings settings{"VEN", "VEN", "1"};
    settings.screen = display;
    simulation::world().vendorMonitor = std::make_unique<simulation::OtherMonitor>(settings);
    // From here on the library has its picture of the desktop, with Left at 0. Later New stands at
    // 0 and Left at 2048; a lookup by present position would take New for the library's monitor,
    // where -1 is expected.
    ASSERT_TRUE(EizoUtil::bridge().EizoIF_Init());
    monitors.plug(1, 2048, left);
    monitors.plug(2, 0, monitorEdid("KMN", 0x2503, 0, "New", "N1"));
    ASSERT_TRUE(waitFor([&] { return screen(1)->geometry().left() == 2048; }));
    EXPECT_EQ(EizoUtil::getEizoDisplayIndex(display), 0);
    EXPECT_EQ(EizoUtil::getEizoDisplayIndex(displayOnScreen(*screen(2))), -1);
    monitors.unplug(1);
    monitors.plug(0, 2048, monitorEdid("KMN", 0x2502, 0, "Right", "R1"));
    ASSERT_TRUE(waitFor([&] { return screen(0)->geometry().left() == 2048; }));
    EXPECT_EQ(EizoUtil::getEizoDisplayIndex(other), -1) << "where the other one was";
    simulation::world().vendorMonitor.reset();
}

// As the desktop's own settings do.
void publishProfile(const QByteArray& profile) {
    // A connection of its own makes this another client to the server, as a settings program would
    // be. The order of the two owners matters: the reply is freed before the connection is closed.
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> server(xcb_connect(nullptr, nullptr),
                                                                              xcb_disconnect);
    const QByteArray name = "_ICC_PROFILE"; // of the first output
    const auto request = xcb_intern_atom(server.get(), false, std::uint16_t(name.size()), name.constData());
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> atom(
        xcb_intern_atom_reply(server.get(), request, nullptr), std::free);
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(server.get())).data->root;
    const xcb_void_cookie_t change =
        xcb_change_property_checked(server.get(), XCB_PROP_MODE_REPLACE, root, atom->atom, XCB_ATOM_CARDINAL, 8,
                                    std::uint32_t(profile.size()), profile.constData());
    EXPECT_FALSE(xcb_request_check(server.get(), change)); // waits: a server may forget what a closed connection sent
}

// Of a display that shows grays lighter than usual.
QString lightProfile() {
    const QString path = QDir::home().filePath("Light.icc");
    const cmsCIExyY white{0.3127, 0.3290, 1};
    const cmsCIExyYTRIPLE primaries{{0.64, 0.33, 1}, {0.30, 0.60, 1}, {0.15, 0.06, 1}};
    // With gamma 1.5 a grey needs a lower number than with 2.2. Lab lightness 50 has 0.184 of
    // white's luminance: to the power of 1 / 1.5 that is 0.32, about 82 of 255, against 0.46 or
    // 118 with 2.2.
    cmsToneCurve* const curve = cmsBuildGamma(nullptr, 1.5);
    cmsToneCurve* curves[] = {curve, curve, curve};
    const cmsHPROFILE profile = cmsCreateRGBProfile(&white, &primaries, curves);
    cmsSaveProfileToFile(profile, path.toUtf8().constData());
    cmsCloseProfile(profile);
    // Freed once though it stands for all three channels; the profile has copies of its own.
    cmsFreeToneCurve(curve);
    return path;
}

TEST_F(Screens, ColorsFollowTheProfileWhoeverGaveIt) {
    // Output 0, since publishProfile() writes the property of the server's first output.
    const int display = displayOnScreen(*screen(0));
    YKCT::LabColorValue grey(50, 0, 0);
    QString error;
    const ProfilesDirectory& profiles = *ProfilesDirectory::getInstance();
    ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(profiles.getRGBProfilePath(), display, error));
    const QColor usual = grey.displayRGB(display);
    int given = 0;
    QWidget page;
    // The page is hidden at first, so the change to the light profile isn't reported until it is
    // shown, and then once. The count must then rise to 2 through a profile set by another client.
    keepColorsTrue(page, [&] { ++given; });

    ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(lightProfile(), display, error));
    EXPECT_LT(grey.displayRGB(display).lightness(), usual.lightness());
    EXPECT_EQ(given, 0);
    page.show();
    EXPECT_EQ(given, 1);

    QFile file(profiles.getRGBProfilePath());
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    publishProfile(file.readAll());
    EXPECT_TRUE(waitFor([&] { return given == 2; }));
    EXPECT_EQ(grey.displayRGB(display), usual);
}

// While the user is in another program, whatever the desktop calls the primary display.
TEST_F(Screens, ColorsGoByTheWindowThatWasActiveLast) {
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> server(xcb_connect(nullptr, nullptr),
                                                                              xcb_disconnect);
    QWidget second;
    second.move(1100, 100);
    second.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&second));
    ASSERT_NE(second.screen(), window->screen());
    // Sets the focus directly at the server; XCB_NONE takes it from every window, as if the user
    // had gone to another program. The target has to be visible, or the server refuses, hence the
    // wait for exposure above.
    const auto focus = [&](xcb_window_t its) {
        xcb_set_input_focus(server.get(), XCB_INPUT_FOCUS_NONE, its, XCB_CURRENT_TIME);
        xcb_flush(server.get());
    };
    for (QWidget* const last : {static_cast<QWidget*>(window.get()), &second}) {
        focus(xcb_window_t(last->winId()));
        ASSERT_TRUE(waitFor([&] { return last->isActiveWindow(); }));
        focus(XCB_NONE);
        ASSERT_TRUE(waitFor([] { return !QApplication::activeWindow(); }));
        for (const int primary : {0, 1}) {
            monitors.setPrimary(primary);
            EXPECT_TRUE(waitFor([&] { return QGuiApplication::primaryScreen() == screen(primary); }));
            EXPECT_EQ(YKCT::ColorValue::currentDisplay(), displayOnScreen(*last->screen()));
        }
    }
    second.hide();
    EXPECT_EQ(YKCT::ColorValue::currentDisplay(), displayOnScreen(*window->screen()));
}

// How a chart looks while the display's profile changes
class Colors : public Screens {
protected:
    Colors() { hideHints(); }

    // Once nothing moves any more
    static QImage settled(const std::function<QImage()>& look) {
        // Two pictures 300 ms apart have to be equal. exchange() keeps the newer one in last, so
        // it is compared with the next and finally returned.
        QImage last = look();
        EXPECT_TRUE(waitFor([&] {
            QTest::qWait(300);
            const QImage former = std::exchange(last, look());
            return former == last;
        }));
        return last;
    }
    static int differing(const QImage& a, const QImage& b) {
        int count = 0;
        // Goes by the size of a, so b has to be at least as large; the test that builds the window
        // anew checks the sizes first.
        for (int y = 0; y < a.height(); ++y)
            for (int x = 0; x < a.width(); ++x)
                count += a.pixel(x, y) != b.pixel(x, y);
        return count;
    }
    void beginChart() const { window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK); }

    static constexpr eWorkflowStep steps[] = {WorkflowStep_PatchSet, WorkflowStep_TestChart, WorkflowStep_Measurement};
    static constexpr int many = 10000; // pixels
};

TEST_F(Colors, ChangeWhileTheyAreLookedAt) {
    const auto look = [this] {
        // Taken from the screen as the user sees it. window->grab() would have the widgets painted
        // for the picture and could hide a repaint that never came.
        return settled([this] { return window->screen()->grabWindow(window->winId()).toImage(); });
    };
    const auto install = [](const QString& path) {
        QString error;
        for (const int display : YKCT::ColorValue::displays())
            ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(path, display, error)) << error.toStdString();
    };
    beginChart();
    for (const eWorkflowStep step : steps) {
        SCOPED_TRACE(step);
        install(ProfilesDirectory::getInstance()->getRGBProfilePath());
        window->onWorkflowButtonPressed(step);
        const QImage before = look();
        install(lightProfile());
        const QImage after = look();
        EXPECT_GT(differing(before, after), many);
        // Goes to another step and back, which must not alter the colours: the change in place has
        // to be as thorough as opening the step again.
        window->onWorkflowButtonPressed(WorkflowStep_LightingParameters);
        window->onWorkflowButtonPressed(step);
        EXPECT_EQ(differing(after, look()), 0);
    }
}

// A chart that was looked at before looks as in a program that begins after that.
TEST_F(Colors, AreThoseOfTheDisplaysNewProfile) {
    const auto lookAtAll = [this] {
        QList<QImage> pages;
        beginChart();
        for (const eWorkflowStep step : steps) {
            window->onWorkflowButtonPressed(step);
            pages += settled([this] { return window->grab().toImage(); });
        }
        return pages;
    };
    const QList<QImage> before = lookAtAll();
    window->onHomeButtonClicked();
    goToMeasurementOf(1); // which the window is on
    start();
    ASSERT_TRUE(goOn()) << instruction().toStdString();
    create();
    const auto saysThatItIsUsed = [this] {
        const QList<QLabel*> labels = window->findChildren<QLabel*>();
        return std::ranges::any_of(labels, [](const QLabel* label) {
            return label->isVisible() && label->text().contains("Your display uses it now");
        });
    };
    EXPECT_TRUE(saysThatItIsUsed());
    const QString made = profile();
    QString error;
    // The order counts: the run's own profile comes last, so that it is in use again when the
    // charts are looked at below.
    for (const QString& given : {lightProfile(), made}) { // by another program
        ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(given, options._displayId, error));
        EXPECT_EQ(saysThatItIsUsed(), given == made);
    }
    window->onHomeButtonClicked();
    const QList<QImage> after = lookAtAll();

    // The old window is gone before the new one is made, and forgetDisplays() drops what is known
    // of the displays, so lookAtAll() begins like a fresh program.
    window = nullptr;
    window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
    window->show();
    YKCT::ColorValue::forgetDisplays();
    const QList<QImage> anew = lookAtAll();
    for (int i = 0; i < before.size(); ++i) {
        SCOPED_TRACE(i);
        EXPECT_GT(differing(before[i], after[i]), many);
        ASSERT_EQ(after[i].size(), anew[i].size());
        EXPECT_EQ(differing(after[i], anew[i]), 0);
    }
}

// The library for DDC/CI knows it by a point of the desktop.
TEST_F(Screens, AMonitorMayChangePlacesWhileItIsAdjusted) {
    simulation::OtherMonitorSettings settings{"DDC", "DDC", "1"};
    settings.screen = displayOnScreen(*screen(1));
    simulation::world().ddcMonitor = std::make_unique<simulation::OtherMonitor>(settings);
    DisplaySelector::getInstance()->setDisplayList({});
    goToMeasurementOf(1);
    adjustsByHand = false;
    part<QAbstractButton>("rbAutomatic")->click();
    start();
    // The move comes only after the adjustment page has opened, so a point taken at its beginning
    // is out of date from then on: Left goes from 0 to 2048 and New stands at 0.
    ASSERT_TRUE(goOn([] { return page() && page()->inherits("DisplayDDCPageView"); }));
    monitors.plug(1, 2048, left);
    monitors.plug(2, 0, monitorEdid("KMN", 0x2503, 0, "New", "N1"));
    ASSERT_TRUE(goOn([] { return !page() || page()->inherits("DisplayMeasureTestPatchesView"); }));
    EXPECT_EQ(screen(1)->geometry().left(), 2048);
    EXPECT_EQ(boxes.join('\n').toStdString(), "");
    EXPECT_NE(simulation::world().ddcMonitor->controls().brightness, 1);
    ASSERT_TRUE(goOn());
    window->onHomeButtonClicked();
    simulation::world().ddcMonitor.reset();
}

// Some desktops put a window that covers a display on the wrong one. Whoever reads there, the monitor's own controller
// or the page, waits until the user has moved it.
TEST_F(Screens, NothingIsReadWhileThePageIsOnAnotherOne) {
    simulation::OtherMonitorSettings settings{"DDC", "DDC", "1"};
    settings.screen = displayOnScreen(*screen(1));
    simulation::world().ddcMonitor = std::make_unique<simulation::OtherMonitor>(settings);
    DisplaySelector::getInstance()->setDisplayList({});
    const std::function<bool()> moments[] = {[] { return page() && page()->inherits("DisplayDDCPageView"); },
                                             [] { return page() && instruction().contains("Patch 5 "); }};
    const auto movePage = [](std::uint32_t left) {
        // Moves the window from outside the program and waits for the server's answer, so the
        // request has been carried out when this returns. 1024 is the place of Right, 0 that of
        // the measured display.
        const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> server(xcb_connect(nullptr, nullptr),
                                                                                  xcb_disconnect);
        const xcb_void_cookie_t request =
            xcb_configure_window_checked(server.get(), xcb_window_t(page()->winId()), XCB_CONFIG_WINDOW_X, &left);
        EXPECT_FALSE(xcb_request_check(server.get(), request));
    };
    goToMeasurementOf(1);
    adjustsByHand = false;
    part<QAbstractButton>("rbAutomatic")->click();
    start();
    for (const std::function<bool()>& moment : moments) {
        ASSERT_TRUE(goOn(moment)) << (page() ? instruction().toStdString() : "");
        const DisplayStepView* const strayed = page();
        movePage(1024);
        ASSERT_TRUE(says("This page belongs on the display that is measured")) << instruction().toStdString();
        // Gives the instrument a fixed grey to see, so a reading taken now would spoil the white
        // that is checked at the end. The command after the checks undoes that before the page
        // returns, since reading may go on at once.
        operate("lucern3", "screen 180 180 180");
        const double brightness = simulation::world().ddcMonitor->controls().brightness;
        const int patch = page()->findChild<QProgressBar*>()->value();
        QTest::qWait(500);
        EXPECT_EQ(page(), strayed);
        EXPECT_EQ(simulation::world().ddcMonitor->controls().brightness, brightness);
        EXPECT_EQ(page()->findChild<QProgressBar*>()->value(), patch);
        EXPECT_FALSE(isButtonEnabled("nextButton"));
        operate("lucern3", "screen probe");
        movePage(0);
    }
    ASSERT_TRUE(goOn()) << instruction().toStdString();
    create();
    EXPECT_EQ(boxes.join('\n').toStdString(), "");
    EXPECT_NEAR(options._measuredWhite.Y(), 120, 1);
    // For x = 0.3127 and y = 0.3290, Z / Y is (1 - 0.3127 - 0.3290) / 0.3290 = 1.089.
    EXPECT_NEAR(options._measuredWhite.Z() / options._measuredWhite.Y(), 1.089, 0.005); // daylight's
    window->onHomeButtonClicked();
    simulation::world().ddcMonitor.reset();
}

// Profiled one after the other, under the names that are proposed.
TEST_F(Screens, EqualOnesDoNotShareAFile) {
    // Same maker, product and name and an empty serial number, so nothing in the EDID tells the
    // two apart; only their outputs do.
    const std::string edid = monitorEdid("KMN", 0x2504, 0, "Twin", "");
    monitors.plug(2, 2048, edid);
    monitors.plug(3, 3072, edid);
    EXPECT_TRUE(waitFor([] { return screens().endsWith("DUMMY2 DUMMY3"); }));
    QStringList profiles;
    for (const int output : {2, 3}) {
        goToMeasurementOf(output);
        start();
        ASSERT_TRUE(goOn());
        create();
        profiles += profile();
        window->onHomeButtonClicked();
    }
    EXPECT_EQ(boxes.join('\n').toStdString(), "");
    EXPECT_NE(profiles[0].toStdString(), profiles[1].toStdString());
    // Compared only after both runs: the second must have left the table and the file of the first
    // in agreement.
    for (const int i : {0, 1})
        EXPECT_EQ(monitors.table(2 + i), tableOf(profiles[i]));
    monitors.unplug(3);
}

// A colleague's workflow for the same model is opened, and goes on with the own display. New ones have the own targets.
TEST_F(Screens, AnEqualOnesTargetsAreNotTakenOver) {
    goToMeasurementOf(1);
    const double own = options._luminance;
    options._luminance = 250;
    const QTemporaryDir folder;
    QFile file(folder.filePath("Colleague.dwxf"));
    emit window->sgSaveWorkFlow(file.fileName());
    ASSERT_TRUE(file.open(QFile::ReadWrite));
    // Only the serial number changes, L1 to L9, so the display is of the same model but not the
    // one connected. Both have the same length, which leaves the rest of the file in place.
    const QByteArray foreign = file.readAll().replace("KMN-2501-L1", "KMN-2501-L9");
    ASSERT_TRUE(file.resize(0) && file.seek(0) && file.write(foreign) == foreign.size());
    file.close();
    window->onHomeButtonClicked();

    emit window->sgLoadWorkFlow(file.fileName());
    while (text("_titleLabel") != "Display Settings")
        click("_backButton");
    QTest::qWait(1); // the page looks for its display
    EXPECT_EQ(options._displayId, absentDisplay);
    part<MultipleDisplaySelectorWidget>("multiDisplayWidget")->setDisplayIndex(displayOnScreen(*screen(1)));
    // The opened workflow keeps its 250 when the own display is chosen; the one begun anew below
    // has the value from before.
    EXPECT_EQ(options._luminance, 250);
    window->onHomeButtonClicked();
    goToMeasurementOf(1);
    EXPECT_EQ(options._luminance, own);
}

} // namespace

/*
 * Prepares the simulated instruments and the application for the suite and carries out what a user
 * does with mouse and keyboard. The constructor resets what earlier tests left on disk and in
 * settings, goToMeasurement() leads to the start button, start() begins the run, and goOn() leads
 * through it by pressing Space. The functions that read the full-screen page go through page(),
 * which is null without a run, so callers have to ask it first.
 */
#include "Run.h"

#include "colour/ProfilesDirectory.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/SettingsFormat.h"
#include "records/DisplayProfileUtil.h"
#include "workflow/WorkspaceUtilities.h"

#include <QAbstractButton>
#include <QDir>
#include <QLabel>

namespace {

// Set up once before the first test. If dress() fails, GoogleTest runs no tests.
class Application : public testing::Environment {
    void SetUp() override {
        Program::installUpperRooms();
        ASSERT_TRUE(Program::dress());
    }
};

// Initialised before main(), so the simulation stands before a test can look for an instrument.
const auto* const instruments =
    SimulatedInstruments::install("[lucern3]\nSerial=4000001\n[Sondor]\nSerial=1000001\n[Monitor]\n"
                                  "[Display]\nReflection=0.001\n");
// GoogleTest owns and deletes the environment; the variable is there to have the call made.
const auto* const application = testing::AddGlobalTestEnvironment(new Application);

} // namespace

RunTest::RunTest(bool isBasic)
    : WindowTest(isBasic) {
    chooseInstrument(DeviceSettings::Lucern3_DEVICE_NAME);
    for (const char* const chosen : {"DisplayTargets", "White Point Index"}) // in earlier tests
        ChromaforgeSettings::getInstance()->remove(QLatin1String(chosen));
    QDir(WorkspaceUtilities::getUserProfilePath()).removeRecursively();
    QSettings(settingsFormat(), QSettings::UserScope, QStringLiteral("Corvane"), QStringLiteral("Monitors")).clear();
    QString error;
    // Gives the tests a known profile to start from, which a new one must differ from. A
    // constructor can't use ASSERT_TRUE, since that returns.
    EXPECT_TRUE(
        DisplayProfileUtil::installAndActivateProfile(ProfilesDirectory::getInstance()->getRGBProfilePath(), 0, error))
        << error.toStdString();
}

void RunTest::goToMeasurement(const char* workflowButton) {
    click(workflowButton);
    ASSERT_TRUE(waitFor([this] { return !options._displayName.isEmpty(); })); // the page chooses the display by itself
    // Also stops when the button no longer says "Next", so it can't press on into another action.
    while (text("_titleLabel") != "Measurement" && text("_nextLabel") == "Next")
        click("_nextButton");
    ASSERT_TRUE(waitFor([this] { return isShown("btnCalibrate") || isShown("btnStartMeasurement"); }));
    if (isShown("btnCalibrate")) {
        operate("Sondor", "tile");
        click("btnCalibrate");
    }
    ASSERT_TRUE(waitFor([this] { return isShown("btnStartMeasurement"); }));
    chooseAdjustment();
}

// Called on arrival and again by start(), as a test may have changed adjustsByHand or the choice
// in between.
void RunTest::chooseAdjustment() {
    if (adjustsByHand && part<QAbstractButton>("rbAutomatic")->isChecked())
        part<QAbstractButton>("rbManual")->click();
}

void RunTest::start() {
    chooseAdjustment();
    click("btnStartMeasurement");
}

DisplayStepView* RunTest::page() {
    return DisplayStepView::current();
}

QString RunTest::instruction() {
    QStringList texts;
    for (const QLabel* const label : page()->findChildren<QLabel*>()) {
        // Hidden labels may hold the text of other steps.
        if (label->isVisible())
            texts += label->text();
    }
    return texts.join('\n');
}

bool RunTest::says(const QString& text) {
    return waitFor([&] { return page() && instruction().contains(text); });
}

// Needs a page that has a button of this name.
bool RunTest::isButtonEnabled(const char* name) {
    return page()->findChild<QAbstractButton*>(QLatin1String(name))->isEnabled();
}

bool RunTest::goOn(const std::function<bool()>& until) {
    return waitFor([&] {
        // Asked before the key is pressed, so nothing is pressed once the goal is reached. False
        // means that the time ran out.
        if (until())
            return true;
        if (page() && isButtonEnabled("nextButton"))
            press(Qt::Key_Space);
        return false;
    });
}

// Asked anew at each call, for the display that the options name at that moment.
QString RunTest::profile() const {
    return ProfilesDirectory::getInstance()->getCurrentProfilePath(options._displayId);
}

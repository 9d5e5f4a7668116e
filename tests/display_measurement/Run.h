#pragma once

#include "display/measurement/DisplayStepView.h"
#include "foundation/Delay.h"
#include "foundation/DeviceSettings.h"
#include "foundation/MessageBox.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "shell/Window.h"
#include "support/SimulatedInstruments.h"

#include <QStringList>

// A user in front of the whole application, with both display instruments and a monitor, measures it. Nobody waits for
// a patch to settle. What boxes say is in a list.
class RunTest : public WindowTest {
protected:
    RunTest()
        : RunTest(false) {}
    explicit RunTest(bool isBasic);

    // --- The main window
    void chooseInstrument(const QString& name) { DeviceSettings::getInstance()->setDefaultDisplayDeviceName(name); }
    void goToMeasurement(const char* workflowButton); // from the start page, with the instrument ready
    void start();
    bool adjustsByHand = true; // though the monitor could do it itself

    // --- The full-screen pages
    static DisplayStepView* page(); // null without a run
    static QString instruction();   // all that the page's panel says
    static bool says(const QString& text);
    static bool isButtonEnabled(const char* name);
    static void press(Qt::Key key) { QTest::keyClick(page(), key); }
    // Goes on whenever the page lets the user, until the run ends or the condition holds.
    static bool goOn(const std::function<bool()>& until = [] { return !page(); });

    QString profile() const; // that the display has

    QStringList boxes;
    // What the user answers, unless it is Yes or OK.
    std::function<int(const QMessageBox&)> answer = [](const QMessageBox& box) {
        return box.standardButtons() & QMessageBox::Yes ? QMessageBox::Yes : QMessageBox::Ok;
    };
    DisplayProfileOptionsInfo& options = *DisplayProfileOptionsInfo::getInstance();

private:
    void chooseAdjustment();

    const Delay::ScopedScale _noWaiting{0};
    const MessageBox::ScopedAnswer _answers{[this](QMessageBox& box) {
        boxes += box.text();
        return answer(box);
    }};
};

// scratch: the window with a sheet of paper for every step
#include "shell/MainFrame.h"
#include "shell/PageGroup.h"
#include "shell/Program.h"
#include "foundation/WorkflowSettings.h"
#include "foundation/SlidingStackedWidget.h"
#include <QTest>
#include <gtest/gtest.h>
#include <QApplication>
#include <QLabel>
#include <QPushButton>
// Stands in for the real pages: each step gets a page with a label that shows its number, and no
// wires join them. With these the window can be looked at without the contents of its workflows.
struct Papers : PageGroup {
    QList<StepPage> steps() const override {
        QList<StepPage> all;
        // Steps 3 to 58, one page for each. The first steps in the table below have to lie within
        // this range, or a workflow would begin at a step without a page.
        for (int s = 3; s < 59; ++s) {
            auto* l = new QLabel(QString("step %1").arg(s)); l->setStyleSheet("setuppage");
            all.append(StepPage{.steps = {eWorkflowStep(s)}, .title = "Display Settings", .page = l});
        }
        return all;
    }
    QList<WorkflowStart> workflows() const override {
        QList<WorkflowStart> all;
        // From the number of a workflow to that of its first step: workflow 10 begins at step 26.
        const QMap<int,int> first{{1,16},{2,16},{3,16},{4,16},{5,5},{10,26},{11,29},{12,34},{13,6},{14,4},{15,36},{16,53},{18,57},{19,57},{20,45},{25,12},{26,58},{27,32},{28,33},{6,6},{7,6},{8,6},{9,6}};
        for (auto i = first.begin(); i != first.end(); ++i) all.append({{eWorkflowType(i.key())}, eWorkflowStep(i.value())});
        return all;
    }
    QList<Wire> wires(const WindowParts&) const override { return {}; }
};
std::vector<std::unique_ptr<PageGroup>> makePageGroups(const WindowParts&) { std::vector<std::unique_ptr<PageGroup>> g; g.push_back(std::make_unique<Papers>()); return g; }
// Waits so that a sliding page has come to rest in the picture. TAG goes before the name, so
// "new-" and "help" give new-help.png. The folder has to be there already, as save() makes none.
static void shoot(QWidget& w, const char* n) { QTest::qWait(700); w.grab().save(QString("/tmp/shell/pics/%1%2.png").arg(qgetenv("TAG").constData(), n)); }
TEST(Look, takes) {
    Program::installUpperRooms();
    ASSERT_TRUE(Program::dress());
    Program::Services services;
    MainFrame window(services.printerModels, nullptr);
    // SIZE is given as "1280x800"; anything that doesn't split into two parts leaves the window at
    // its own size.
    const auto size = QString(qgetenv("SIZE")).split('x');
    if (size.size() == 2) window.resize(size[0].toInt(), size[1].toInt());
    window.show();
    shoot(window, "basic");
    auto button = [&](const char* n) { return window.findChild<QPushButton*>(n); };
    button("_displayProfilingButton")->click(); shoot(window, "basic-display");
    window.onHomeButtonClicked();
    WorkflowSettings::getInstance()->setUseEasyMode(false);
    QTest::qWait(600);
    window.onProModeButtonToggled(true);
    shoot(window, "selector");
    button("btnSwitchToSavedWorkflow")->click(); shoot(window, "saved");
    button("btnSwitchToPresetWorkflow")->click(); QTest::qWait(700);
    button("btnDisplayProfiling")->click(); shoot(window, "display");
    window.onHelpButtonClicked(); shoot(window, "help");
    window.onWorkflowButtonPressed(WorkflowStep_IccDisplayProfile); shoot(window, "last");
}

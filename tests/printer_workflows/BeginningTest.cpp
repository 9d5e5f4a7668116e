/*
 * Checks that a workflow begins the same whatever was done before it, and that a finished profile
 * stops counting as done once something it depends on changes. The first test records the state of
 * each workflow in a fresh program, then goes through every ordered pair of workflows in one
 * running program and compares. The light of the Lighting tool is the one thing that may cross
 * over, and the second test follows it. The tests rely on start, use and state of SharedRecords.
 */
#include "SharedRecords.h"

#include "printer/settings/LightingParametersView.h"

#include <QLabel>

using namespace testing;

namespace {

constexpr eWorkflowType workflows[] = {
    WorkflowType_DisplayProfile,
    WorkflowType_ProjectorProfile,
    WorkflowType_PrinterProfileEasy,
    WorkflowType_PrinterProfilePro,
    WorkflowType_PrinterProfileOptimization,
    WorkflowType_PrinterProfileOBC,
    WorkflowType_PrinterProfileLinearization,
    WorkflowType_PrinterQA,
    WorkflowType_SwatchbayProof,
    WorkflowType_DataAnalysis,
    WorkflowType_MeasureChart,
    WorkflowType_MeasureReferenceChart,
    WorkflowType_DeviceLinkProfile,
    WorkflowType_LightingTool,
    WorkflowType_PatchSetEditor,
};

// The shortest way round on which each follows on each, itself included.
std::vector<eWorkflowType> everyoneAfterEveryOther() {
    // For workflows A, B and C the way is A, A B, A C, B, B C, C, A: ten entries whose neighbours
    // are the nine ordered pairs, each once. The 15 workflows above give 226 entries. The last
    // entry leads back to the first and supplies the pair C, A.
    std::vector<eWorkflowType> way;
    for (std::size_t i = 0; i < std::size(workflows); ++i) {
        way.push_back(workflows[i]);
        for (std::size_t j = i + 1; j < std::size(workflows); ++j)
            way.insert(way.end(), {workflows[i], workflows[j]});
    }
    way.push_back(workflows[0]);
    return way;
}

using Beginning = SharedRecords;

} // namespace

TEST_F(Beginning, NothingCrossesOverFromOneWorkflowToTheNext) {
    std::map<eWorkflowType, std::map<std::string, std::string>> first;
    for (const eWorkflowType type : workflows) {
        runAgain();
        start(type);
        first[type] = state();
    }
    // Whatever the Lighting tool was left with is for the next workflow that has a step to show it.
    const auto hasLightingStep = [](eWorkflowType type) {
        return type == WorkflowType_PrinterProfileEasy || type == WorkflowType_PrinterProfilePro ||
               type == WorkflowType_PrinterProfileOBC || type == WorkflowType_LightingTool;
    };
    bool isLightHandedOn = false;
    start(workflows[0]);
    for (const eWorkflowType next : everyoneAfterEveryOther()) {
        // Read before start, which makes the next workflow the active one.
        const eWorkflowType former = ActiveWorkflow::type;
        SCOPED_TRACE(WorkflowModel::workflowTypeString(former).toStdString() + ", then " +
                     WorkflowModel::workflowTypeString(next).toStdString());
        use();
        start(next);
        std::map<std::string, std::string> expected = first[next], left;
        isLightHandedOn |= former == WorkflowType_LightingTool;
        // The flag is tested second, so a workflow without the step leaves it set. After the
        // tool's first turn come Display, PatchSetEditor and Projector twice, and then
        // PrinterProfileEasy takes the light and clears it.
        if (hasLightingStep(next) && std::exchange(isLightHandedOn, false))
            expected["light"] = "CIE Illuminant A | Standard Illuminants | CIE Illuminant A";
        // expected is a copy, so the lookup may add an empty entry for an unknown name without
        // changing the record in first.
        for (const auto& [name, value] : state())
            if (expected[name] != value)
                left[name] = value + " in place of " + expected[name];
        EXPECT_THAT(left, IsEmpty());
    }
}

TEST_F(Beginning, TheToolsLightIsShownOnTheStepThatTakesIt) {
    start(WorkflowType_LightingTool);
    chooseText("cbCieIlluminant", "CIE Illuminant A");
    start(WorkflowType_PrinterProfilePro);
    EXPECT_EQ(light().getStandardIlluminant(), YK_ILLUMINANT_A);
    go(WorkflowStep_LightingParameters);
    // Kept over the following starts: the same label has to show the new light each time.
    const auto* const heading = window->findChild<LightingParametersView*>()->findChild<QLabel*>("_titleLabel");
    EXPECT_EQ(heading->text(), "CIE Illuminant A");

    start(WorkflowType_LightingTool);
    slide("tssDaylight", 5500);
    start(WorkflowType_PrinterProfilePro);
    EXPECT_EQ(heading->text(), "Daylight, 5500 K");
    // The light is handed on once; a second start without the tool in between is back at D50.
    start(WorkflowType_PrinterProfilePro);
    EXPECT_EQ(light().getStandardIlluminant(), YK_ILLUMINANT_D50);
}

// Displays do the same.
TEST_F(Beginning, AProfileIsDoneAsLongAsItIsOfWhatThePagesShow) {
    const auto isDone = [&] { return navigator().getIccProfileButton()->property("isGreen").toBool(); };
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB, 400);
    measure();
    // Each change is made once and stays, so the next round builds with it. The patches come last,
    // because a round begins with a build and nothing measures the 500 new patches.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"light",
         [&] {
             go(WorkflowStep_LightingParameters);
             chooseText("cbCieIlluminant", "CIE Illuminant A");
         }},
        {"settings",
         [&] {
             go(WorkflowStep_ProfileSettings);
             slide("tssSaturation", 70);
         }},
        {"readings", [&] { measure({{.dotGain = 0.2}}); }},
        {"patches",
         [&] {
             go(WorkflowStep_PatchSet);
             slide("_numberPatchesTss", 500);
         }},
    };
    for (const auto& [what, change] : changes) {
        SCOPED_TRACE(what);
        ASSERT_FALSE(buildSmall().isEmpty());
        // Visiting the pages must not count as a change, even though each shows its settings anew.
        for (const eWorkflowStep step : {WorkflowStep_PatchSet, WorkflowStep_TestChart, WorkflowStep_Measurement,
                                         WorkflowStep_LightingParameters, WorkflowStep_ProfileSettings})
            go(step);
        EXPECT_TRUE(isDone()) << "nothing has changed";
        change();
        EXPECT_FALSE(isDone());
    }
}

#include "Window.h"

#include "shell/PageGroup.h"
#include "workflow/WorkflowLayouts.h"
#include "workflow/WorkflowView.h"

namespace {

// The navigator alone leads to a page: in one of the page's workflows its step needs a button.
TEST_F(WindowTest, HasAButtonForEveryPage) {
    makeAllPages(*window);
    const WorkflowView& navigator = *window->findChild<WorkflowView*>();
    const auto isReached = [&](const StepPage& page, eWorkflowStep step) {
        return std::ranges::any_of(page.types, [&](eWorkflowType type) {
            const WorkflowLayout* const layout = WorkflowLayout::find(type);
            return layout && layout->has(step) && navigator.button(sharedStep(step), type);
        });
    };
    std::set<std::string> unreachable;
    for (const StepPage& page : window->pages()) {
        for (const eWorkflowStep step : page.steps) {
            if (!isReached(page, step))
                unreachable.insert(page.title);
        }
    }
    // The page that loads a scan crops it, too.
    EXPECT_THAT(unreachable, testing::ElementsAre("Crop Target"));
}

} // namespace

#include "foundation/WorkflowSettings.h"
#include "shell/Program.h"

#include <gtest/gtest.h>

namespace {

// What the program does before it makes its window.
class Setup : public testing::Environment {
    void SetUp() override {
        Program::installUpperRooms();
        ASSERT_TRUE(Program::dress());
    }
};

const auto* const setup = testing::AddGlobalTestEnvironment(new Setup);

} // namespace

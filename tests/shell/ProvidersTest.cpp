#include "Window.h"

#include "vocabulary/Provided.h"

namespace {

using Providing = WindowTest;

// Whatever a lower room asks for is there once the window has its pages. The exceptions belong to rooms that are still
// to come, and leave this list with them.
TEST_F(Providing, NothingThatIsAskedForIsLeftEmpty) {
    makeAllPages(*window);
    EXPECT_THAT(Providers::missing(), testing::UnorderedElementsAreArray<std::string>({

                                      }));
}

} // namespace

#include "Window.h"

#include "vocabulary/Provided.h"

namespace {

using Providing = WindowTest;

// Whatever a lower room asks for is there once the window stands. The exceptions belong to rooms that are still to
// come, and leave this list with them.
TEST_F(Providing, NothingThatIsAskedForIsLeftEmpty) {
    EXPECT_THAT(Providers::missing(), testing::UnorderedElementsAreArray<std::string>({

                                          "DisplayQAResults",       // display verification
                                          "UniformityColorSources", // display verification

                                          "ReferenceDocumentModel", // printer quality
                                          "WedgeReference",         // printer quality
                                      }));
}

} // namespace

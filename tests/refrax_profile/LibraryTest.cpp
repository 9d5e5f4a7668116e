/*
 * Checks two properties of the engine as a library: that it can be used while static objects are
 * still being constructed, and that it exports only names beginning with YK.
 */
#include "Fixtures.h"

#include <refrax/refrax.h>

#include <cstdio>

namespace {

std::vector<double> whiteThroughTheEngine() {
    const auto white = colour(YK_LAB, {100, 0, 0});
    const _YKTransform transform(
        std::array{_YKProfile::lab(), _YKProfile::fromBytes(displayProfile(4, ToneCurve::srgb()))}, 3);
    std::vector<double> rgb(3);
    transform.apply(white->coordinates().data(), rgb.data());
    return rgb;
}

// Constants of the application are made with the engine before the program begins.
const std::vector<double> madeBeforeMain = whiteThroughTheEngine();

} // namespace

TEST(Library, WorksBeforeMain) {
    EXPECT_EQ(madeBeforeMain, (std::vector<double>{255, 255, 255}));
}

TEST(Library, ExportsNothingButItsFunctions) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> names(
        popen("nm -D --defined-only -P '" ENGINE_LIBRARY "'", "r"), pclose);
    ASSERT_TRUE(names);
    int count = 0;
    for (char line[1024]; std::fgets(line, sizeof line, names.get()); ++count)
        EXPECT_TRUE(std::string_view(line).starts_with("YK")) << line;
    // If nm printed nothing, the loop would not run and no name would be tested; the lower limit
    // makes that a failure.
    EXPECT_GT(count, 300);
}

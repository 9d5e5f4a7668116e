/*
 * Feeds small RSS texts to newestRelease and checks which version, page and notes come out.
 * Releases without an acceptable link count as absent, and neither damage nor deep nesting may
 * stop the reading.
 */
#include "Feed.h"

#include <gtest/gtest.h>

namespace {

// Without a release both parts are empty, and a single space is left.
QString newest(const QByteArray& items) {
    const Release release = newestRelease("<rss><channel><title>News</title>" + items + "</channel></rss>");
    return release.version.toString() + ' ' + release.page.toString();
}

} // namespace

TEST(Feed, NamesTheNewestRelease) {
    // Versions compare number by number, so 1.10 is newer than 1.9. Spaces around the version and
    // the order of the elements do not matter.
    EXPECT_EQ(newest("<item><version>1.9</version><link>https://a.example/1.9</link></item>"
                     "<item><title>Ten</title><link>https://a.example/1.10</link><version> 1.10 </version></item>"
                     "<item><version>1.2.3</version><link>https://a.example/old</link></item>"),
              "1.10 https://a.example/1.10");
}

// Nobody may lead the user elsewhere, and a damaged feed has no news.
TEST(Feed, LeavesOutWhatMustNotBeOpened) {
    EXPECT_EQ(newest("<item><version>3</version><link>http://a.example</link></item>"), " ");
    EXPECT_EQ(newest("<item><version>3</version><link>file:///etc/passwd</link></item>"), " ");
    EXPECT_EQ(newest("<item><version>3</version></item><item>"), " ");
}

// Or who serves the feed could end the program.
TEST(Feed, BearsAnyDepth) {
    // A reader that calls itself once per level would run out of stack here.
    constexpr int levels = 100000;
    const QByteArray deep = QByteArray("<b>").repeated(levels) + "bold" + QByteArray("</b>").repeated(levels);
    for (const char* const element : {"description", "title"}) {
        const QByteArray begin = '<' + QByteArray(element) + '>', end = "</" + QByteArray(element) + '>';
        const Release release = newestRelease("<rss><item>" + begin + "The " + deep + " one" + end +
                                              "<version>2</version><link>https://a.example</link></item></rss>");
        EXPECT_EQ(release.version.toString(), "2");
        // The text inside nested elements is joined to the notes, while a title adds nothing to
        // them.
        EXPECT_EQ(release.notes, element == QLatin1String("description") ? "The bold one" : "");
    }
}

/*
 * Walks through the window's pages in both modes and measures what a user would have trouble with:
 * cut texts, parts that reach out of their form, faint captions, controls without a name or help,
 * and empty charts that say nothing. Each check collects what it finds in a set and compares that
 * once after the walk, so one run lists every place instead of stopping at the first. The helpers
 * above the tests work out the room of a text, the part of a widget that can be seen, and contrast
 * from rendered pixels.
 */
#include "PageWalk.h"

#include "analysis/IDEAllianceOptionsDialog.h"
#include "widgets/ColorChartView.h"
#include "widgets/HelpView.h"

#include <QCheckBox>
#include <QComboBox>
#include <QHeaderView>
#include <QLabel>
#include <QLayout>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollArea>
#include <QStyleOption>
#include <QTableView>
#include <cmath>
#include <map>
#include <set>

namespace {

using testing::IsEmpty;

struct Looks : PageWalk {};

// The room that a widget's text has and the room that it needs.
struct Rooms {
    // A needed height of 0 asks for nothing, as for boxes where the width alone matters.
    QSize given, needed;
};

Rooms roomsOf(const QWidget& widget) {
    // A wrapped label can trade width for height, so it needs its smallest width and the height
    // that its lines take at the width it has now.
    if (const auto* const label = qobject_cast<const QLabel*>(&widget))
        return {label->size(), label->wordWrap()
                                   ? QSize(label->minimumSizeHint().width(), label->heightForWidth(label->width()))
                                   : label->sizeHint()};
    if (const auto* const box = qobject_cast<const QComboBox*>(&widget)) {
        QStyleOptionComboBox option;
        option.initFrom(box);
        // The part of the box for the text, without the arrow and the frame.
        const QRect field =
            box->style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, box);
        int widest = 0; // of all that can be chosen
        for (int i = 0; i < box->count(); ++i)
            widest = std::max(widest, box->fontMetrics().horizontalAdvance(box->itemText(i)));
        return {field.size(), {widest, 0}};
    }
    if (widget.inherits("QCheckBox") || widget.inherits("QRadioButton"))
        return {widget.size(), {widget.sizeHint().width(), 0}};
    // Other widgets get two invalid sizes of -1 each. Shown in full they pass, as -1 isn't more
    // than -1, but with 80 of 100 pixels in sight the room is -1 - 100 + 80 = -21 and they are
    // listed.
    const auto* const button = qobject_cast<const QPushButton*>(&widget);
    if (!button)
        return {};
    QStyleOptionButton option;
    option.initFrom(button);
    const QRect contents = button->style()->subElementRect(QStyle::SE_PushButtonContents, &option, button);
    // An icon takes its width and a gap of 4 from the text: 16 + 4 = 20 pixels more are needed.
    const int icon = button->icon().isNull() ? 0 : button->iconSize().width() + 4;
    return {contents.size(), button->fontMetrics().size(Qt::TextShowMnemonic, button->text()) + QSize(icon, 0)};
}

std::string textOf(const QWidget& widget) {
    if (!(widget.inherits("QLabel") || widget.inherits("QAbstractButton") || widget.inherits("QComboBox")))
        return {};
    // Labels, buttons and boxes share no base class that has the text, so it is read as a property
    // by name.
    const char* const property = widget.inherits("QComboBox") ? "currentText" : "text";
    return widget.property(property).toString().simplified().left(60).toStdString();
}

// What lies outside of its parents can't be seen, except where it can be scrolled to.
QSize seenPartOf(const QWidget& widget) {
    QRect seen = widget.rect();
    const QWidget* part = &widget;
    for (; !part->isWindow() && !part->parentWidget()->inherits("QAbstractScrollArea"); part = part->parentWidget())
        seen = seen.translated(part->pos()) & part->parentWidget()->rect();
    return seen.size();
}

// Relative luminance as the accessibility guidelines define it, from 0 for black to 1 for white.
// The channels are made linear first, as the weights hold for light and not for stored values.
double luminance(const QColor& color) {
    const auto linear = [](double value) {
        return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
}

double contrast(const QColor& a, const QColor& b) {
    // The braces matter: with a list minmax() returns values, while with two plain arguments it
    // would return references to temporaries that are gone by the next line.
    const auto [darker, lighter] = std::minmax({luminance(a), luminance(b)});
    // White on black gives 1.05 / 0.05 = 21, two equal colours give 1.
    return (lighter + 0.05) / (darker + 0.05);
}

// The commonest colour where a text stands, other than its own.
QColor groundOf(const QImage& picture, const QRect& place, const QColor& ink) {
    std::map<QRgb, int> counts;
    for (int y = place.top(); y <= place.bottom(); ++y)
        for (int x = place.left(); x <= place.right(); ++x)
            if (picture.rect().contains(x, y) && contrast(picture.pixelColor(x, y), ink) > 1.1)
                ++counts[picture.pixel(x, y)];
    const auto most = std::max_element(counts.begin(), counts.end(),
                                       [](const auto& a, const auto& b) { return a.second < b.second; });
    // With no pixel but ink the ink itself is returned. Its contrast of 1 is below both limits, so
    // an invisible text is reported and not passed over.
    return most == counts.end() ? ink : QColor(most->first);
}

} // namespace

// Runs each test of the suite twice, with true for the basic mode and false for the advanced one.
INSTANTIATE_TEST_SUITE_P(, Looks, testing::Bool());

TEST_P(Looks, EveryTextHasTheRoomItNeeds) {
    std::set<std::string> cut;
    forEachPage([&](const std::string& page) {
        for (QWidget* const widget : window->findChildren<QWidget*>()) {
            const std::string text = textOf(*widget);
            if (text.empty())
                continue;
            // A widget that hasn't been shown yet may still lack its style, and its font would be
            // measured wrongly.
            widget->ensurePolished();
            const auto [given, needed] = roomsOf(*widget);
            // Takes the frame and padding off the part in sight: a button 100 wide with 80 for its
            // contents and 90 in sight has 80 - 100 + 90 = 70 for its text.
            const QSize seen = given - widget->size() + seenPartOf(*widget);
            // What is hidden by now may come, but never be wider than its form allows.
            const int widest = given.width() - widget->width() + widget->maximumWidth();
            if (widget->isVisible() ? needed.width() > seen.width() || needed.height() > seen.height()
                                    : needed.width() > widest)
                cut.insert(page + ": " + widget->objectName().toStdString() + " \"" + text + '"');
        }
    });
    EXPECT_THAT(cut, IsEmpty());
}

// A form whose parts want more room than it has lets the last ones reach out of it, where nobody sees them.
TEST_P(Looks, EveryPartStaysWithinItsForm) {
    std::set<std::string> outside;
    forEachPage([&](const std::string& page) {
        for (const QWidget* const widget : window->findChildren<QWidget*>()) {
            const QWidget* const form = widget->parentWidget();
            // Looks only at widgets that the form's own layout places; others may be put anywhere
            // on purpose.
            if (!widget->isVisible() || !form || !form->layout() || form->layout()->indexOf(widget) < 0 ||
                form->inherits("QStackedWidget")) // whose pages slide in
                continue;
            // Both right edges are the last pixel inside: in a form 200 wide that is 199, so a
            // part of 50 at x = 150 fits and one of 51 doesn't. Height isn't checked.
            if (widget->x() < 0 || widget->geometry().right() > form->rect().right())
                outside.insert(page + ": " + form->objectName().toStdString() + '/' +
                               widget->objectName().toStdString());
        }
    });
    EXPECT_THAT(outside, IsEmpty());
}

// As the accessibility guidelines ask for it. What can't be used now may be fainter.
TEST_P(Looks, EveryCaptionStandsOutFromItsGround) {
    std::set<std::string> faint;
    forEachPage([&](const std::string& page) {
        // Brings the picture to one pixel for each unit of the window's coordinates, as the places
        // of the widgets are looked up in it.
        const QImage picture = window->grab().toImage().scaled(window->size()); // also on a finer screen
        for (const QWidget* const widget : window->findChildren<QWidget*>()) {
            const std::string text = textOf(*widget);
            const bool isField = widget->inherits("QTextEdit") || widget->inherits("QPlainTextEdit");
            if (!widget->isVisible() || (text.empty() && !isField) ||
                widget->inherits("iPhotoButton")) // whose label has the text
                continue;
            // The ink comes from the palette and not from the picture, where thin letters are
            // blended with their ground.
            const QColor ink = widget->palette().color(isField ? QPalette::Text : widget->foregroundRole());
            const bool hasMark = widget->inherits("QCheckBox") || widget->inherits("QRadioButton");
            // Skips the box or circle at the left, which would be taken for ground.
            const QRect all = widget->rect().adjusted(hasMark ? 20 : 0, 0, 0, 0);
            // A label of 120 x 20 has a margin of 5, which leaves 110 x 10 in its middle.
            const int margin = std::min(all.width(), all.height()) / 4; // frames and corners are no ground
            const QRect place =
                all.adjusted(margin, margin, -margin, -margin).translated(widget->mapTo(window.get(), QPoint()));
            const double found = contrast(ink, groundOf(picture, place, ink));
            if (found < (widget->isEnabled() ? 4.5 : 2.7))
                faint.insert(page + ": " + widget->objectName().toStdString() + " \"" + text + "\" " +
                             std::to_string(found));
        }
    });
    EXPECT_THAT(faint, IsEmpty());
}

// Whoever can't see the picture or the words beside a button is told its name, and the help pane explains each field by
// itself. What a button does it tells with its page.
TEST_P(Looks, EveryControlIsExplained) {
    // Fields that may lack a topic of their own. A new field belongs here only if the help of its
    // page covers it.
    const std::set<std::string> explainedWithTheirPage{"_cbGreyLevels", "_cbResultsType", "_displayNamesComboBox",
                                                       "cbPreviewImages"};
    const auto isField = [](const QWidget& widget) {
        return widget.inherits("QComboBox") || widget.inherits("QLineEdit") || widget.inherits("QCheckBox") ||
               widget.inherits("QAbstractSlider");
    };
    std::set<std::string> nameless, unexplained;
    forEachPage([&](const std::string& page) {
        for (const QWidget* const widget : window->findChildren<QWidget*>()) {
            const std::string name = widget->objectName().toStdString();
            if (!widget->isVisible() || !(widget->focusPolicy() & Qt::TabFocus))
                continue;
            const auto* const button = qobject_cast<const QAbstractButton*>(widget);
            // One of the three is enough for a button to have a name.
            if (button && (button->text() + button->accessibleName() + button->toolTip()).isEmpty())
                nameless.insert(page + ": " + name);
            if (isField(*widget) && isShown("_titleWidget") && part("_scrollArea")->isAncestorOf(widget) &&
                HelpView::topicOf(widget).isEmpty() && !explainedWithTheirPage.contains(name))
                unexplained.insert(page + ": " + name);
        }
    });
    // An empty set prints as {}, so a failure shows the names that were found.
    EXPECT_EQ(testing::PrintToString(nameless), "{}");
    EXPECT_EQ(testing::PrintToString(unexplained), "{}");
}

// One of 1920 x 1080 pixels at 200 %, without what the desktop and the window's frame take
TEST_P(Looks, ASmallScreenHasRoomForTheWindow) {
    // Half of 1920 is 960; half of 1080 is 540, of which 28 are taken off.
    const QSize room(960, 512);
    window->resize(room);
    const auto* const selector = part<QScrollArea>("selectorScrollArea");
    std::set<std::string> cut;
    forEachPage([&](const std::string& page) {
        const QWidget* const next = part("_nextButton");
        // A page that needs more than this makes the window grow, so its size is compared again on
        // each page.
        if (window->size() != room || (next->isVisible() && seenPartOf(*next) != next->size()) ||
            (selector->isVisible() && selector->widget()->width() > selector->viewport()->width()))
            cut.insert(page);
    });
    EXPECT_THAT(cut, IsEmpty());
}

// Also a panel that waits for a file or a choice.
TEST_P(Looks, EveryEmptyChartSaysWhatIsMissing) {
    std::set<std::string> silent;
    forEachPage([&](const std::string& page) {
        for (const ColorChartView* const chart : window->findChildren<ColorChartView*>())
            if (chart->isVisible() && chart->isEmpty() && chart->emptyText().isEmpty())
                silent.insert(page + ": " + chart->objectName().toStdString());
    });
    EXPECT_THAT(silent, IsEmpty());
}

// The toolkit's calendar reckons with rows that are lower than the style has them.
TEST_F(WindowTest, CalendarsShowTheirLastWeek) {
    IDEAllianceOptionsDialog dialog({}, window.get());
    dialog.show();
    auto* const date = dialog.findChild<QWidget*>("dateEditPrintedOn");
    // Clicks 12 pixels inside the right edge, at the arrow that opens the calendar.
    QTest::mouseClick(date, Qt::LeftButton, {}, date->rect().center() + QPoint(date->width() / 2 - 12, 0));
    QWidget* const calendar = QApplication::activePopupWidget();
    ASSERT_TRUE(calendar);
    const auto* const days = calendar->findChild<QTableView*>();
    // The header's length is the height of all rows together; if it were more than the viewport's,
    // the last week would be cut off.
    EXPECT_LE(days->verticalHeader()->length(), days->viewport()->height());
    calendar->close();
}

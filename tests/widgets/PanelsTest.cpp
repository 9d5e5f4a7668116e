/*
 * Checks five independent widgets by their geometry or by comparing rendered pictures. No fixture
 * is shared: each test builds its own widgets, and where a plain Qt widget or an untouched picture
 * can serve as the measure, the result is compared with that instead of with fixed colours.
 */
#include "Painting.h"

#include "widgets/ElidedLabel.h"
#include "widgets/ReflectionContainerWidget.h"
#include "widgets/ReflectionWidget.h"
#include "widgets/YKShrinkWidget.h"
#include "widgets/YKSplitter.h"

#include <QLabel>
#include <gtest/gtest.h>

namespace {

TEST(ShrinkWidget, ComesBackAtItsLargestSize) {
    QWidget page;
    page.resize(500, 500);
    YKShrinkWidget panel(&page);
    page.show();
    panel.setGeometry(20, 30, 200, 100);
    // Wider before, higher now: the panel must keep 200 from the first size and 120 from the
    // second, but the position of the last call.
    panel.setGeometry(20, 40, 150, 120);

    panel.shrink();
    EXPECT_FALSE(panel.isVisible());
    EXPECT_EQ(QRect(20, 40, 200, 0), panel.geometry());
    panel.inflate();
    EXPECT_TRUE(panel.isVisible());
    EXPECT_EQ(QRect(20, 40, 200, 120), panel.geometry());
}

TEST(ElidedLabel, LeavesNothingOutWhereItMayWrap) {
    const QString text = QStringLiteral("A headline that is far too long for one line");
    ElidedLabel elided(text);
    QLabel plain(text);
    for (QLabel* const label : std::initializer_list<QLabel*>{&elided, &plain}) {
        label->setWordWrap(true);
        // Two thirds of the text's width force a wrap, and three line heights leave room for it,
        // so nothing needs eliding.
        label->resize(2 * label->fontMetrics().horizontalAdvance(text) / 3, 3 * label->fontMetrics().height());
    }
    EXPECT_EQ(painted(elided), painted(plain));
    // With room for one line only, QLabel just clips the wrapped text, so the pictures must
    // differ.
    for (QLabel* const label : std::initializer_list<QLabel*>{&elided, &plain})
        label->resize(label->width(), label->fontMetrics().height());
    EXPECT_NE(painted(elided), painted(plain));
}

TEST(Splitter, SlidesItsFirstPane) {
    YKSplitter splitter;
    splitter.addWidget(new QWidget);
    splitter.addWidget(new QWidget);
    splitter.resize(600, 100);
    splitter.show();
    // The handle takes its share of the 600, and the panes divide the rest.
    const int panes = 600 - splitter.handleWidth();

    splitter.setRatio(120.9);
    EXPECT_EQ(120, splitter.sizes().first());
    splitter.setSizes({300, 7});
    EXPECT_EQ(120, splitter.sizes().first()); // not at once
    // The 7 asked for doesn't fill the splitter, so the second pane gets what the first leaves.
    const QList<int> wanted = {300, panes - 300};
    EXPECT_TRUE(QTest::qWaitFor([&] { return splitter.sizes() == wanted; }));
}

TEST(ReflectionContainer, ShowsTheWidgetGivenLast) {
    ReflectionContainerWidget container;
    container.resize(200, 100);
    auto* first = new QLabel;
    auto* second = new QLabel;
    container.setWidgetToReflect(first);
    container.setWidgetToReflect(second);
    container.show();
    EXPECT_EQ(QSize(200, 100), container.getMainWidgetSize());
    EXPECT_EQ(QSize(200, 100), second->size());
    // Replacing a widget neither deletes the old one nor takes it out of its parent.
    EXPECT_EQ(second->parent(), first->parent()); // it lives on
}

TEST(Reflection, IsUpsideDownAndFades) {
    QWidget original;
    original.resize(100, 100);
    original.setStyleSheet("background: white");
    ReflectionWidget reflection;
    reflection.setStyleSheet("background: black");
    reflection.resize(100, 100);
    // Taken before there is anything to reflect, this is the bare ground that the reflection must
    // have faded to by row 60.
    const QColor ground = painted(reflection).pixelColor(50, 99);
    reflection.setWidgetToReflect(&original);
    const QImage image = painted(reflection);
    EXPECT_GT(image.pixelColor(50, 0).lightness(), image.pixelColor(50, 20).lightness());
    EXPECT_EQ(ground, image.pixelColor(50, 60));
}

} // namespace

/*
 * Builds the gallery pages for containers, help overlays and the mask, all laid over plain
 * coloured content. Each function makes an Exhibits page, starts a row, adds widgets with their
 * captions and sizes, and returns what finish() gives. An overlay is made as a child of a ground
 * that is already on the page, then gets its place and is shown last.
 */
#include "Exhibits.h"
#include "Pages.h"

#include "widgets/DragIntroWidget.h"
#include "widgets/HeadsUpHelpWidget.h"
#include "widgets/ReflectionContainerWidget.h"
#include "widgets/ReflectionWidget.h"
#include "widgets/WidgetMask.h"
#include "widgets/WidgetTopLabel.h"
#include "widgets/YKShrinkWidget.h"
#include "widgets/YKSplitter.h"

namespace {

// The gradient runs from top to bottom, so a picture turned upside down can be told from the
// original.
QLabel* picture() {
    auto* label = new QLabel;
    label->setStyleSheet(
        QStringLiteral("background: qlineargradient(x1:0, y1:0, x2:0, y2:1, stop:0 #2f9fc4, stop:1 #e4c034);"));
    return label;
}

// Something to lie under an overlay.
QWidget* ground() {
    auto* result = new QWidget;
    auto* layout = new QVBoxLayout(result);
    // The layout stretches the picture over the whole ground. An overlay is a child too, but stays
    // out of the layout and so can lie on top.
    layout->addWidget(picture());
    return result;
}

} // namespace

QWidget* panelsPage() {
    auto* page = new Exhibits;
    page->startRow(QStringLiteral("ReflectionContainerWidget, ReflectionWidget, WidgetTopLabel"));
    constexpr QSize size(220, 150);
    for (const char* role : {"", "miniframe"}) {
        auto* frame = new ReflectionContainerWidget;
        frame->setStyleSheet(QLatin1String(role));
        frame->setWidgetToReflect(new QLabel(QStringLiteral("Content")));
        page->add(frame, *role ? QLatin1String(role) : QLatin1String("frame"), size);
    }
    // add() hands back the widget it was given, so this label can be the source of the reflection
    // next to it.
    auto* original = page->add(picture(), QStringLiteral("original"), size);
    page->add(new ReflectionWidget, QStringLiteral("reflection"), size)->setWidgetToReflect(original);
    page->add(new WidgetTopLabel, QStringLiteral("guide of the basic mode"));

    page->startRow(QStringLiteral("YKShrinkWidget, YKSplitter"));
    auto* panel = new YKShrinkWidget;
    auto* rows = new QVBoxLayout(panel);
    rows->addWidget(new QLabel(QStringLiteral("Name:")));
    panel->backgroundPicture = QStringLiteral(":/z5g2style/LandingPage/Basic_Workflow_icon_idle-185x86.png");
    panel->showBackgroundPicture = true;
    page->add(panel, QStringLiteral("panel with a picture"), size);
    auto* splitter = new YKSplitter;
    splitter->addWidget(picture());
    splitter->addWidget(picture());
    // Set once both pictures are in the splitter. The number is a width in pixels, not a fraction.
    page->add(splitter, QStringLiteral("120 pixels left"), size)->setRatio(120);
    return page->finish();
}

QWidget* overlaysPage() {
    auto* page = new Exhibits;
    page->startRow(QStringLiteral("DragIntroWidget"));
    auto* navigator = page->add(ground(), {}, {900, 150});
    auto* drag = new DragIntroWidget(navigator);
    // The layout of the ground doesn't size the overlay, so the rectangle repeats the 900 by 150
    // given above. Change both together.
    drag->setGeometry(0, 0, 900, 150);
    drag->showIntro();
    page->startRow(QStringLiteral("HeadsUpHelpWidget"));
    auto* patchSet = page->add(ground(), {}, {747, 445});
    auto* headsUp = new HeadsUpHelpWidget(patchSet);
    headsUp->setGeometry(0, 0, 747, 445);
    headsUp->showIntro();
    return page->finish();
}

QWidget* maskPage() {
    auto* page = new Exhibits;
    page->startRow(QStringLiteral("WidgetMask"));
    for (const bool wheel : {false, true}) {
        auto* covered = page->add(ground(), wheel ? QStringLiteral("wheel") : QStringLiteral("mask"), {300, 200});
        auto* mask = new WidgetMask(covered);
        mask->setShowWaitCursor(wheel);
        // Leaves a rim of 20 pixels of the 300 by 200 ground uncovered: 20 + 260 + 20 across and
        // 20 + 160 + 20 down.
        mask->showMask({20, 20, 260, 160});
    }
    return page->finish();
}

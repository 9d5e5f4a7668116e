/*
 * Builds two gallery pages of buttons, showing their states side by side without anyone touching
 * them. Helpers make a widget, Exhibits::add() places it with a caption and hands it back in its
 * own type, and the state is often set on that result in the same line. Each row helper calls
 * startRow() first, since add() needs a row to insert into. Buttons with a running timer or
 * animation have a page of their own, so the other one stands still.
 */
#include "Exhibits.h"
#include "Pages.h"

#include "widgets/DemoWorkflowButton.h"
#include "widgets/LockLabel.h"
#include "widgets/QRowanCheckableButton.h"
#include "widgets/YKGlossyButton.h"
#include "widgets/iPhotoButton.h"

#include <QIcon>

namespace {

// The size of most glossy buttons here, so that their states can be compared directly.
constexpr QSize Tile(90, 90);

// Checkable in every case, because Qt ignores setChecked(true) on a button that is not.
YKGlossyButton* glossyButton(const QString& text, const QColor& color = Qt::black) {
    auto* button = new YKGlossyButton;
    button->setText(text);
    button->setColor(color);
    button->setCheckable(true);
    return button;
}

// Without a text the picture stands alone. The icon size equals the size in the picture's file
// name, so it is not scaled.
YKGlossyButton* iconButton(const QString& text = {}) {
    auto* button = glossyButton(text);
    button->setIcon(QIcon(QStringLiteral(":/z5g2style/LandingPage/Display-icon-39x30.png")));
    button->setIconSize({39, 30});
    return button;
}

void addGlossyButtons(Exhibits& page) {
    page.startRow(QStringLiteral("YKGlossyButton"));
    page.add(glossyButton(QStringLiteral("Profile")), QStringLiteral("text"), Tile);
    page.add(glossyButton(QStringLiteral("Profile"), QColor(220, 220, 120)), QStringLiteral("light colour"), Tile);
    page.add(glossyButton(QStringLiteral("Profile")), QStringLiteral("checked"), Tile)->setChecked(true);
    // The hover look is set directly through its colour limit, with no pointer involved.
    page.add(glossyButton(QStringLiteral("Profile")), QStringLiteral("hover"), Tile)->setBackColorLimit(1);
    page.add(glossyButton(QStringLiteral("Profile")), QStringLiteral("disabled"), Tile)->setEnabled(false);
    page.add(iconButton(), QStringLiteral("icon"), Tile);
    page.add(iconButton(QStringLiteral("Display")), QStringLiteral("icon, text"), {130, 90});
    page.add(iconButton(), QStringLiteral("icon, disabled"), Tile)->setEnabled(false);
    page.add(glossyButton(QStringLiteral("+")), QStringLiteral("small"), {45, 45})->setColor(QColor(101, 101, 101));
}

void addGlossyFeedback(Exhibits& page) {
    page.startRow(QStringLiteral("YKGlossyButton: feedback"));
    // The check alone means that the step is still to be done; setIsGreen() on top of it, as on
    // the next button, marks it as done.
    page.add(iconButton(), QStringLiteral("to be done"), Tile)->setUseCheck(true);
    auto* done = page.add(iconButton(), QStringLiteral("done"), Tile);
    done->setUseCheck(true);
    done->setIsGreen(true);
    // Both ends and a value between them. The slot is called directly, so no job has to run. In
    // the caption only %1 is replaced, giving "45 %".
    for (const int percent : {0, 45, 100})
        page.add(iconButton(), QStringLiteral("%1 %").arg(percent), Tile)->onUpdateProgressValue(percent);
    auto* badge = page.add(iconButton(), QStringLiteral("badge"), Tile);
    badge->setShowMetaInfo(true);
    badge->onUpdateMetaInfo(QStringLiteral("2 / 14"));
}

void addSwitches(Exhibits& page) {
    page.startRow(QStringLiteral("QRowanCheckableButton, LockLabel"));
    for (const bool lock : {true, false}) {
        // Gives four buttons: lock off, lock on, switch off, switch on.
        for (const bool checked : {false, true}) {
            auto* button = new QRowanCheckableButton;
            button->setUseLockIcon(lock);
            button->setChecked(checked);
            page.add(button, QStringLiteral("%1 %2").arg(lock ? "lock" : "switch", checked ? "on" : "off"), {35, 16});
        }
    }
    auto* hovered = new QRowanCheckableButton;
    page.add(hovered, QStringLiteral("hover"), {35, 16});
    // Only sets the attribute behind underMouse(); no enter event is sent.
    hover(hovered);
    for (const bool locked : {false, true}) {
        auto* label = new LockLabel;
        label->setObjectName(QStringLiteral("lblM"));
        label->setStyleSheet(QStringLiteral("n_color_flat"));
        // Text and lock state are plain fields, so setting them repaints nothing. They are filled
        // in before the page is shown, in time for the first paint.
        label->text = QStringLiteral("M");
        label->locked = locked;
        page.add(label, locked ? QStringLiteral("locked") : QStringLiteral("free"), {45, 45});
    }
}

void addPictureButtons(Exhibits& page) {
    page.startRow(QStringLiteral("iPhotoButton, DemoWorkflowButton"));
    // Returns the button, so that a caller can go on to change its state.
    const auto add = [&page](const QString& state) {
        auto* button = new iPhotoButton(nullptr, QStringLiteral(":/z5g2style/LandingPage/WWW_Icon_23x23.png"),
                                        QStringLiteral(":/z5g2style/LandingPage/Video_Icon_25x17.png"),
                                        QStringLiteral("Assets"), true);
        return page.add(button, state, {60, 50});
    };
    add(QStringLiteral("normal"));
    // Reaches the toggled state by way of a mouse release, as a click would, instead of setting
    // it.
    add(QStringLiteral("toggled"))->fireMouseReleaseEvent();

    for (const bool enabled : {true, false}) {
        auto* button = new DemoWorkflowButton;
        button->setStyleSheet(QStringLiteral("advanced_mode_button"));
        button->setButtonText(QStringLiteral("Load Calibration"));
        button->setEnabled(enabled);
        // Added without a size, so only the width is fixed and the height is left to the layout.
        page.add(button, enabled ? QStringLiteral("normal") : QStringLiteral("disabled"))->setFixedWidth(218);
    }
}

} // namespace

// The page has no parent and belongs to the caller. finish() comes last, as it puts the stretch
// below the rows.
QWidget* buttonsPage() {
    auto* page = new Exhibits;
    addGlossyButtons(*page);
    addGlossyFeedback(*page);
    addSwitches(*page);
    addPictureButtons(*page);
    return page->finish();
}

// These buttons keep changing while the page is open, so two pictures of it may differ.
QWidget* workPage() {
    auto* page = new Exhibits;
    page->startRow(QStringLiteral("YKGlossyButton at work"));
    page->add(iconButton(), QStringLiteral("busy"), Tile)->onRunProgressTimer(true);
    page->add(iconButton(), QStringLiteral("changed"), Tile)->showUpdateAnimation(3600 * 1000);
    return page->finish();
}

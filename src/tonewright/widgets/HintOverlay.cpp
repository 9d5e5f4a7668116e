/*
 * Fades a dark cover with white text in and out by animating the opacity property, which drives
 * the alpha of both. A subclass builds its form and then calls connectForm(), on which showIntro()
 * depends. At the end of a fade, or at once in vanish(), fadeFinished() tells the subclass whether
 * the hint is showing.
 */
#include "widgets/HintOverlay.h"

#include "foundation/ChromaforgeSettings.h"

#include <QCheckBox>
#include <QPaintEvent>
#include <QPainter>
#include <QPushButton>

constexpr int FullOpacity = 255; // nobody reads text that lies over other text

HintOverlay::HintOverlay(QWidget* parent)
    : QWidget(parent)
    , _fade(this, "opacity") {
    _fade.setDuration(350);
    _fade.setEasingCurve(QEasingCurve::OutCubic);
    connect(&_fade, &QPropertyAnimation::finished, this, [this] {
        // Once faded out the widget is hidden, because a transparent one would still take the
        // clicks meant for what lies below.
        setVisible(_opacity > 0);
        fadeFinished(_opacity > 0);
    });
}

void HintOverlay::connectForm(QPushButton* closeButton, QCheckBox* startupCheckBox) {
    _startupCheckBox = startupCheckBox;
    connect(closeButton, &QPushButton::clicked, this, &HintOverlay::hideIntro);
    connect(startupCheckBox, &QCheckBox::toggled, this, &HintOverlay::setHintSetting);
    setOpacity(0);
}

void HintOverlay::showIntro() {
    // Needs the check box from connectForm(). If this changes its state, setHintSetting() writes
    // back the value just read, so the setting stays the same.
    _startupCheckBox->setChecked(getHintSetting());
    fade(0, FullOpacity);
}

void HintOverlay::hideIntro() {
    fade(FullOpacity, 0);
}

void HintOverlay::vanish() {
    // A stopped animation doesn't emit finished, so hiding and fadeFinished() have to follow here
    // by hand.
    _fade.stop();
    setOpacity(0);
    hide();
    fadeFinished(false);
}

void HintOverlay::fade(int from, int to) {
    _fade.stop();
    // The animation has no start value and begins at what the property holds when it starts, so
    // the opacity has to be set before start().
    setOpacity(from);
    _fade.setEndValue(to);
    _fade.start();
}

void HintOverlay::setOpacity(int opacity) {
    _opacity = opacity;
    // An alpha of 1 means "opaque" in a style sheet.
    setStyleSheet(QStringLiteral("color: rgba( 255, 255, 255, %1)").arg(opacity == 1 ? 0 : opacity));
    update();
}

bool HintOverlay::getHintSetting() const {
    // A hint whose setting was never stored counts as wanted.
    return settingsKey.isEmpty() || ChromaforgeSettings::getInstance()->value(settingsKey, true).toBool();
}

void HintOverlay::setHintSetting(bool show) {
    if (!settingsKey.isEmpty())
        ChromaforgeSettings::getInstance()->setValue(settingsKey, show);
}

void HintOverlay::fadeFinished(bool) {}

void HintOverlay::paintEvent(QPaintEvent* event) {
    QPainter(this).fillRect(event->rect(), QColor(43, 43, 43, _opacity));
}

/*
 * Paints a two-state button from pictures alone: a well, and on it a knob whose place shows the
 * checked state and whose picture shows hover or keyboard focus. The base class's painting isn't
 * called, so a text set on the button doesn't appear.
 */
#include "widgets/QRowanCheckableButton.h"

#include "widgets/Pictures.h"

#include <QPainter>

QRowanCheckableButton::QRowanCheckableButton(QWidget* parent)
    : QPushButton(parent) {
    setCheckable(true);
    // Makes Qt repaint when the pointer enters or leaves, without which the knob would keep its
    // old picture.
    setAttribute(Qt::WA_Hover);
}

void QRowanCheckableButton::setUseLockIcon(bool use) {
    _useLockIcon = use;
    update();
}

void QRowanCheckableButton::paintEvent(QPaintEvent*) {
    // Whoever goes from widget to widget by keyboard sees where they are, as with the mouse.
    const bool isChosen = underMouse() || (hasFocus() && window()->testAttribute(Qt::WA_KeyboardFocusChange));
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter.drawPixmap(0, 0,
                       Pictures::load(_useLockIcon
                                          ? QStringLiteral(":/z5g2style/rowancheckablebutton/Lock-state-well-35x16.png")
                                          : QStringLiteral(":/z5g2style/rowancheckablebutton/Switch-well.png")));
    // Drawn second, to lie upon the well: at x = 3 when off, at 19 when on.
    painter.drawPixmap(
        isChecked() ? 19 : 3, 1,
        Pictures::load(isChosen ? QStringLiteral(":/z5g2style/rowancheckablebutton/Lock-state-button-pushed-14x14.png")
                                : QStringLiteral(":/z5g2style/rowancheckablebutton/Lock-state-button-14x14.png")));
}

#include "widgets/FocusMark.h"

#include <QApplication>
#include <QFocusFrame>
#include <QPainter>

namespace {

// Light and dark side by side: one of them can be seen on any ground.
constexpr QColor Light(150, 205, 255), Dark(0, 40, 90);

class Frame : public QFocusFrame {
    void paintEvent(QPaintEvent*) override {
        const QRect seen = visibleRegion().boundingRect(); // narrow parents cut off what stands out
        QPainter painter(this);
        painter.setPen(Light);
        painter.drawRect(seen.adjusted(0, 0, -1, -1));
        painter.setPen(Dark);
        painter.drawRect(seen.adjusted(1, 1, -2, -2));
    }

    bool eventFilter(QObject* watched, QEvent* event) override {
        const bool isTaken = QFocusFrame::eventFilter(watched, event);
        if (event->type() == QEvent::StyleChange && watched == widget())
            setVisible(widget()->isVisible()); // that one has hidden it
        return isTaken;
    }
};

} // namespace

FocusMark::FocusMark(QApplication* application)
    : QObject(application) {
    connect(application, &QApplication::focusChanged, this, [this](QWidget*, QWidget* widget) { follow(widget); });
}

void FocusMark::follow(QWidget* widget) {
    if (widget && widget->window() != _window) {
        if (_window && _window->testAttribute(Qt::WA_KeyboardFocusChange)) // whoever opens a dialog by a key goes on so
            widget->window()->setAttribute(Qt::WA_KeyboardFocusChange);
        _window = widget->window();
    }
    if (widget && QGuiApplication::mouseButtons() != Qt::NoButton)
        widget->window()->setAttribute(Qt::WA_KeyboardFocusChange, false);
    const bool isWanted = widget && widget->window()->testAttribute(Qt::WA_KeyboardFocusChange);
    if (!_frame && isWanted)
        _frame = new Frame;
    if (_frame)
        _frame->setWidget(isWanted ? widget : nullptr);
}

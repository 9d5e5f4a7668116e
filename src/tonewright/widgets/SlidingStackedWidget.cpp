/*
 * Moves the current page out and another one in beside it, then makes the new page current. The
 * public slots lead through slideInIdx(), which settles the index, to slideInWgt(), which starts
 * the animation; animationDoneSlot() finishes the change. _active is set for the whole time
 * between and turns other requests away. _now, _next and _position carry what the end needs to
 * know.
 */
#include "widgets/SlidingStackedWidget.h"

#include <QParallelAnimationGroup>
#include <QPropertyAnimation>

SlidingStackedWidget::SlidingStackedWidget(QWidget* parent)
    : QStackedWidget(parent) {}

void SlidingStackedWidget::setSpeed(int milliseconds) {
    _speed = milliseconds;
}

void SlidingStackedWidget::setAnimation(QEasingCurve::Type type) {
    _animation = type;
}

void SlidingStackedWidget::setVerticalMode(bool vertical) {
    _vertical = vertical;
}

void SlidingStackedWidget::setVerticalMode() {
    setVerticalMode(true);
}

void SlidingStackedWidget::setWrap(bool wrap) {
    _wrap = wrap;
}

void SlidingStackedWidget::slideInNext() {
    if (_wrap || currentIndex() < count() - 1)
        slideInIdx(currentIndex() + 1);
}

void SlidingStackedWidget::slideInPrev() {
    if (_wrap || currentIndex() > 0)
        slideInIdx(currentIndex() - 1);
}

void SlidingStackedWidget::slideInIdx(int index) {
    slideInIdx(index, AUTOMATIC);
}

void SlidingStackedWidget::slideInIdx(int index, t_direction direction) {
    if (count() == 0)
        return;
    // Going past an end keeps the sense of the movement: of three pages, index 3 means page 0 and
    // still slides to the left, where AUTOMATIC would slide right. Index -1 means page 2.
    if (index >= count()) {
        direction = _vertical ? TOP2BOTTOM : RIGHT2LEFT;
        index %= count();
    } else if (index < 0) {
        direction = _vertical ? BOTTOM2TOP : LEFT2RIGHT;
        index = (index % count() + count()) % count();
    }
    slideInWgt(widget(index), direction);
}

void SlidingStackedWidget::slideInWgt(QWidget* page, t_direction direction) {
    // No slide also means no animationFinished() for this request.
    if (_active || page == currentWidget())
        return;
    _active = true;
    _now = currentIndex();
    _next = indexOf(page);

    if (direction == AUTOMATIC) {
        const bool forward = _now < _next;
        direction = _vertical ? (forward ? TOP2BOTTOM : BOTTOM2TOP) : (forward ? RIGHT2LEFT : LEFT2RIGHT);
    }
    const QSize area = frameRect().size();
    // How far both pages travel. At a width of 400, RIGHT2LEFT starts the new page at x = 400 and
    // ends the old one at -400.
    const QPoint offset = direction == BOTTOM2TOP   ? QPoint(0, -area.height())
                          : direction == TOP2BOTTOM ? QPoint(0, area.height())
                          : direction == RIGHT2LEFT ? QPoint(-area.width(), 0)
                                                    : QPoint(area.width(), 0);

    QWidget* current = currentWidget();
    _position = current->pos();
    current->setAttribute(Qt::WA_TransparentForMouseEvents); // a late click isn't meant for what is leaving
    // The stack sizes only its current page, so this one may still have an old size.
    page->setGeometry(QRect(QPoint(0, 0), area));
    const QPoint place = page->pos();
    page->move(place - offset);
    page->show();
    page->raise();

    const auto slides = new QParallelAnimationGroup(this);
    const auto addSlide = [&](QWidget* moved, const QPoint& from, const QPoint& to) {
        const auto slide = new QPropertyAnimation(moved, "pos");
        slide->setDuration(_speed);
        slide->setEasingCurve(_animation);
        slide->setStartValue(from);
        slide->setEndValue(to);
        slides->addAnimation(slide);
    };
    addSlide(current, _position, _position + offset);
    addSlide(page, place - offset, place);
    connect(slides, &QParallelAnimationGroup::finished, this, &SlidingStackedWidget::animationDoneSlot);
    slides->start(QAbstractAnimation::DeleteWhenStopped);
}

void SlidingStackedWidget::animationDoneSlot() {
    setCurrentIndex(_next);
    if (QWidget* former = widget(_now)) {
        former->hide();
        former->move(_position);
        former->setAttribute(Qt::WA_TransparentForMouseEvents, false);
    }
    // Cleared before the signal, so that a listener can start the next slide.
    _active = false;
    emit animationFinished();
}

#include "moc_SlidingStackedWidget.cpp"

#pragma once

#include <QEasingCurve>
#include <QStackedWidget>

// A stack of pages that slide in. The current page changes when the slide ends; requests until then are ignored.
class SlidingStackedWidget : public QStackedWidget {
    Q_OBJECT

public:
    enum t_direction { LEFT2RIGHT, RIGHT2LEFT, TOP2BOTTOM, BOTTOM2TOP, AUTOMATIC };

    explicit SlidingStackedWidget(QWidget* parent = nullptr);

public slots:
    void setSpeed(int milliseconds);
    void setAnimation(QEasingCurve::Type type);
    void setVerticalMode(bool vertical);
    void setVerticalMode();
    void setWrap(bool wrap);

    void slideInNext();
    void slideInPrev();
    // Indexes beyond either end wrap around.
    void slideInIdx(int index, SlidingStackedWidget::t_direction direction);
    void slideInIdx(int index);

signals:
    void animationFinished();

protected slots:
    void animationDoneSlot();

private:
    void slideInWgt(QWidget* page, t_direction direction);

    bool _vertical = false;
    int _speed = 500;
    QEasingCurve::Type _animation = QEasingCurve::OutBack;
    int _now = 0;
    int _next = 0;
    bool _wrap = false;
    QPoint _position; // of the current page, before it slides out
    bool _active = false;
};

#pragma once

#include <QApplication>
#include <QEvent>
#include <QImage>
#include <QTest>
#include <QWidget>

// What a widget looks like, one pixel for each unit.
inline QImage painted(QWidget& widget) {
    return widget.grab().toImage();
}

// How often a widget, or anything on it, is painted in that time.
inline int paintsWithin(QWidget& widget, int milliseconds) {
    class Counter : public QObject {
    public:
        explicit Counter(QWidget& widget)
            : _widget(widget) {
            qApp->installEventFilter(this);
        }
        bool eventFilter(QObject* object, QEvent* event) override {
            auto* painted = qobject_cast<QWidget*>(object);
            if (event->type() == QEvent::Paint && painted && (painted == &_widget || _widget.isAncestorOf(painted)))
                ++count;
            return false;
        }
        int count = 0;

    private:
        QWidget& _widget;
    };
    Counter counter(widget);
    QTest::qWait(milliseconds);
    return counter.count;
}

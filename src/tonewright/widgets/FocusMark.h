#pragma once

#include <QObject>
#include <QPointer>

class QApplication;
class QFocusFrame;
class QWidget;

// The frame around whatever has the focus, for those who work by keyboard. It lies over the widget, so none has to draw
// one, and no picture that a widget holds covers it.
class FocusMark : public QObject {
public:
    explicit FocusMark(QApplication* application);

private:
    void follow(QWidget* widget);

    QPointer<QWidget> _window;    // that had the focus last
    QPointer<QFocusFrame> _frame; // goes with the window that it is in
};

#pragma once

#include <QObject>
#include <QPointer>

class QApplication;
class QFocusFrame;

// The frame around whatever has the focus, for those who work by keyboard. It lies over the widget, so none has to draw
// one, and no picture that a widget holds covers it.
class FocusMark : public QObject {
public:
    explicit FocusMark(QApplication* application);

private:
    void follow(QWidget* widget);

    QPointer<QFocusFrame> _frame; // goes with the window that it is in
};

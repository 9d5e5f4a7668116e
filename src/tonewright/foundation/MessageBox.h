#pragma once

#include <QMessageBox>
#include <functional>

// The one way by which the application shows a message or asks a question. Every box ends in exec(), so a test that
// answers there answers for the whole program.
namespace MessageBox {

using Button = QMessageBox::StandardButton;
using Buttons = QMessageBox::StandardButtons;

Button information(QWidget* parent, const QString& title, const QString& text, Buttons buttons = QMessageBox::Ok,
                   Button defaultButton = QMessageBox::NoButton);
Button warning(QWidget* parent, const QString& title, const QString& text, Buttons buttons = QMessageBox::Ok,
               Button defaultButton = QMessageBox::NoButton);
Button critical(QWidget* parent, const QString& title, const QString& text, Buttons buttons = QMessageBox::Ok,
                Button defaultButton = QMessageBox::NoButton);
Button question(QWidget* parent, const QString& title, const QString& text,
                Buttons buttons = QMessageBox::Yes | QMessageBox::No, Button defaultButton = QMessageBox::NoButton);

// Runs a box that the caller has built and returns what the box's own exec() would.
int exec(QMessageBox& box);

// Answers boxes in place of the user for as long as it lives; the one made last answers. The function may look at the
// box and returns the standard button to press. To press a button of the caller's own, click it and return
// box.result().
class ScopedAnswer {
public:
    using Answer = std::function<int(QMessageBox&)>;

    explicit ScopedAnswer(Answer answer);
    explicit ScopedAnswer(Button button);
    ~ScopedAnswer();
    Q_DISABLE_COPY_MOVE(ScopedAnswer)

private:
    Answer _previous;
};

} // namespace MessageBox

/*
 * Shows message boxes, or lets a function answer them. The four kinds build their box in show()
 * and run it through exec(), which looks at currentAnswer(): when that is empty the user is asked,
 * otherwise the function installed by a ScopedAnswer decides.
 */
#include "foundation/MessageBox.h"

#include <QAbstractButton>
#include <utility>

namespace MessageBox {
namespace {

ScopedAnswer::Answer& currentAnswer() {
    static ScopedAnswer::Answer answer;
    return answer;
}

Button show(QMessageBox::Icon icon, QWidget* parent, const QString& title, const QString& text, Buttons buttons,
            Button defaultButton) {
    QMessageBox box(icon, title, text, buttons, parent);
    box.setDefaultButton(defaultButton);
    return static_cast<Button>(exec(box));
}

} // namespace

Button information(QWidget* parent, const QString& title, const QString& text, Buttons buttons, Button defaultButton) {
    return show(QMessageBox::Information, parent, title, text, buttons, defaultButton);
}

Button warning(QWidget* parent, const QString& title, const QString& text, Buttons buttons, Button defaultButton) {
    return show(QMessageBox::Warning, parent, title, text, buttons, defaultButton);
}

Button critical(QWidget* parent, const QString& title, const QString& text, Buttons buttons, Button defaultButton) {
    return show(QMessageBox::Critical, parent, title, text, buttons, defaultButton);
}

Button question(QWidget* parent, const QString& title, const QString& text, Buttons buttons, Button defaultButton) {
    return show(QMessageBox::Question, parent, title, text, buttons, defaultButton);
}

int exec(QMessageBox& box) {
    if (!currentAnswer())
        return box.QDialog::exec();

    bool isFinished = false;
    // Declared after the flag and so destroyed before it. Its end cuts the connection, so a box
    // that finishes again later can't write to a dead local.
    const QObject context;
    QObject::connect(&box, &QDialog::finished, &context, [&] { isFinished = true; });
    const int answer = currentAnswer()(box);

    // Really press the button, so that the box's signals and clickedButton() are those of a user's click.
    QAbstractButton* button = box.button(static_cast<Button>(answer));
    // A function that clicked one of the caller's own buttons has finished the box already, and
    // another click would send its signals twice. An answer for which the box has no button is
    // just returned.
    if (button && !isFinished)
        button->click();
    return answer;
}

ScopedAnswer::ScopedAnswer(Answer answer)
    : _previous(std::exchange(currentAnswer(), std::move(answer))) {}

ScopedAnswer::ScopedAnswer(Button button)
    : ScopedAnswer([button](QMessageBox&) { return button; }) {}

ScopedAnswer::~ScopedAnswer() {
    // Scopes must end in reverse order: with A made before B, B holds A's answer and puts it back
    // here.
    currentAnswer() = std::move(_previous);
}

} // namespace MessageBox

/*
 * Builds a window-modal message box in three ways: two constructors delegate to the third, which
 * joins the texts and sets the modality, and then add a warning picture. Running it goes through
 * MessageBox::exec(), after which exec() turns a press on one of the caller's own buttons into its
 * position in the list.
 */
#include "widgets/ChromaforgeDialog.h"

#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "widgets/Pictures.h"

#include <QCoreApplication>

ChromaforgeDialog::ChromaforgeDialog(const QString& text, const QString& informativeText, QWidget* parent,
                                     StandardButtons buttons, const QString& detail, Qt::WindowFlags flags)
    : ChromaforgeDialog(NoIcon, QCoreApplication::applicationName(), text, parent, buttons, informativeText, detail,
                        flags) {
    setIconPixmap(Pictures::load(Customization::instance()->resourcePath() + QLatin1String("Warning-Icon-60x54.png")));
}

ChromaforgeDialog::ChromaforgeDialog(Icon icon, const QString& title, const QString& text, QWidget* parent,
                                     StandardButtons buttons, const QString& informativeText, const QString& detail,
                                     Qt::WindowFlags flags)
    : QMessageBox(icon, title, text, buttons, parent, flags) {
    setWindowModality(Qt::WindowModal);
    setInformativeText(detail.isEmpty() ? informativeText : informativeText + QLatin1Char('\n') + detail);
}

ChromaforgeDialog::ChromaforgeDialog(const QString& text, const QString& informativeText,
                                     const QList<QAbstractButton*>& buttons, const QList<ButtonRole>& roles,
                                     QWidget* parent, const QString& detail, Qt::WindowFlags flags)
    : ChromaforgeDialog(NoIcon, QCoreApplication::applicationName(), text, parent, NoButton, informativeText, detail,
                        flags) {
    setIconPixmap(Pictures::load(QStringLiteral(":/Warning-Icon-60x54.png")));
    // Buttons and roles are matched by position. With lists of different lengths no button is
    // added and _callersButtons stays empty, so exec() then returns the plain answer.
    if (buttons.size() != roles.size())
        return;
    for (int i = 0; i < buttons.size(); ++i)
        addButton(buttons[i], roles[i]);
    // Kept in the caller's order, because exec() returns positions in this list.
    _callersButtons = buttons;
}

int ChromaforgeDialog::exec() {
    // Right after a file dialog no window is active yet that could be the parent. Such a box would block nothing.
    if (!parentWidget())
        setWindowModality(Qt::ApplicationModal);
    const int answer = MessageBox::exec(*this);
    // What the toolkit returns for a caller's own button differs from version to version.
    const auto index = _callersButtons.indexOf(clickedButton());
    // With the caller's buttons Save and Discard, a press on Discard gives 1. Standard buttons, or
    // no clicked button at all, aren't in the list, so indexOf() gives -1 and the answer is passed
    // on.
    return index < 0 ? answer : int(index);
}

#pragma once

#include <QMessageBox>

// The application's own message box: it blocks only the window it belongs to, and carries the application's name and
// warning picture unless the caller chooses a title and an icon. A detail follows the informative text on a new line.
class ChromaforgeDialog : public QMessageBox {
    Q_OBJECT

public:
    ChromaforgeDialog(const QString& text, const QString& informativeText, QWidget* parent, StandardButtons buttons,
                      const QString& detail = {}, Qt::WindowFlags flags = Qt::Dialog);
    ChromaforgeDialog(Icon icon, const QString& title, const QString& text, QWidget* parent, StandardButtons buttons,
                      const QString& informativeText = {}, const QString& detail = {},
                      Qt::WindowFlags flags = Qt::Dialog);

    // Buttons of the caller's own, each with the role at its position; exec() returns the index of the pressed one.
    ChromaforgeDialog(const QString& text, const QString& informativeText, const QList<QAbstractButton*>& buttons,
                      const QList<ButtonRole>& roles, QWidget* parent, const QString& detail = {},
                      Qt::WindowFlags flags = Qt::Dialog);

    int exec() override;

private:
    QList<QAbstractButton*> _callersButtons;
};

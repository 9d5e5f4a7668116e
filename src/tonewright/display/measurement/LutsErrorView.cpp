/*
 * Puts a word-wrapped text that can be selected by mouse or keyboard above a single OK button,
 * which closes the dialog as accepted. The dialog owns its label, buttons and layout as children.
 */
#include "display/measurement/LutsErrorView.h"

#include <QDialogButtonBox>
#include <QLabel>
#include <QVBoxLayout>

LutsErrorView::LutsErrorView(QWidget* parent, const QString& text)
    : QDialog(parent) {
    auto* const label = new QLabel(text, this);
    label->setWordWrap(true);
    label->setMinimumWidth(400);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok, this);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);

    auto* const layout = new QVBoxLayout(this);
    layout->addWidget(label);
    layout->addWidget(buttons);
}

#include "moc_LutsErrorView.cpp"

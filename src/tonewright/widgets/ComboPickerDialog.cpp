/*
 * Wraps a form with a prompt and a combo box: the caller loads the choices, runs the dialog and
 * then asks for the index, which counts through the entries of all loadChoices() calls.
 */
#include "widgets/ComboPickerDialog.h"

#include "ui_ComboPickerDlg.h"

// The flags passed in have no effect; the window gets only a title and a system menu.
ComboPickerDialog::ComboPickerDialog(QWidget* parent, Qt::WindowFlags)
    : QDialog(parent, Qt::WindowTitleHint | Qt::WindowSystemMenuHint)
    , ui(std::make_unique<Ui::ComboPickerDlg>()) {
    ui->setupUi(this);
}

ComboPickerDialog::~ComboPickerDialog() = default;

void ComboPickerDialog::setPrompt(const QString& prompt) {
    ui->_promptLbl->setText(prompt);
}

void ComboPickerDialog::loadChoices(const QStringList& choices) {
    ui->_choiceCbx->addItems(choices);
}

int ComboPickerDialog::getChoice() const {
    return ui->_choiceCbx->currentIndex();
}

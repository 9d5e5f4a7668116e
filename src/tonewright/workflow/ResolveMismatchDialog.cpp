/*
 * Runs a dialog of two lines, each with a label, a plain text for a lone choice and a combo box
 * for several. loadChoices() stores the count that setChoice() and getChoice() go by, so it has to
 * come before them.
 */
#include "workflow/ResolveMismatchDialog.h"

#include "foundation/Logger.h"
#include "ui_ResolveMismatchDlg.h"

#include <QPushButton>

ResolveMismatchDialog::ResolveMismatchDialog(QWidget* parent)
    : QDialog(parent, Qt::WindowTitleHint | Qt::WindowSystemMenuHint)
    , ui(std::make_unique<Ui::ResolveMismatchDlg>()) {
    ui->setupUi(this);
    ui->buttonBox->button(QDialogButtonBox::Cancel)->hide();
    _lines = {{{ui->labelA, ui->singleChoiceA, ui->multiChoiceA}, {ui->labelB, ui->singleChoiceB, ui->multiChoiceB}}};
}

ResolveMismatchDialog::~ResolveMismatchDialog() = default;

ResolveMismatchDialog::Line* ResolveMismatchDialog::line(eResolveChoice set) {
    return set == eResolveChoiceA ? &_lines[0] : set == eResolveChoiceB ? &_lines[1] : nullptr;
}

void ResolveMismatchDialog::loadProblem(const QString& text) {
    ui->problemDescription->setText(text);
}

void ResolveMismatchDialog::loadRemedy(const QString& text) {
    ui->remedyDescription->setText(text);
}

void ResolveMismatchDialog::loadLabel(eResolveChoice set, const QString& text) {
    if (Line* const its = line(set))
        its->label->setText(text + ':');
}

void ResolveMismatchDialog::loadChoices(eResolveChoice set, const QStringList& choices) {
    Line* const its = line(set);
    if (!its)
        return;
    // An empty list has no first() to show, so it is logged and the line stays as it was.
    if (choices.isEmpty()) {
        Logger::general().error(sourceLocation(), QStringLiteral("ResolveMismatchDialog::loadChoices(): no choices."));
        return;
    }
    its->count = choices.size();
    const bool canChoose = its->count > 1;
    if (canChoose) {
        its->choices->addItems(choices);
        its->choices->setCurrentIndex(0);
    } else {
        its->only->setText(choices.first());
    }
    its->choices->setVisible(canChoose);
    its->only->setVisible(!canChoose);
}

void ResolveMismatchDialog::setChoice(eResolveChoice set, int position) {
    const Line* const its = line(set);
    // With three choices, position 2 is selected and 3 is ignored. An ignored call also leaves
    // Cancel hidden.
    if (!its || its->count < 2 || position >= its->count)
        return;
    its->choices->setCurrentIndex(position);
    ui->buttonBox->button(QDialogButtonBox::Cancel)->show();
}

int ResolveMismatchDialog::getChoice(eResolveChoice set) const {
    const Line* const its = line(set);
    // A lone choice was never put into the combo box, so its position is given as 0 directly.
    // Before any choices are loaded the box itself answers, with -1 if it is empty.
    return its && its->count != 1 ? its->choices->currentIndex() : 0;
}

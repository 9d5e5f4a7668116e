/*
 * Takes a white point as a colour temperature or as x and y, and reports it on accept() through
 * the signal's overload for one number or for two.
 */
#include "display/options/CustomWhitePointDialog.h"

#include "foundation/NumberText.h"

#include "ui_CustomWhitePointDialogForm.h"

#include <QButtonGroup>

CustomWhitePointDialog::CustomWhitePointDialog(QWidget* parent)
    : QDialog(parent)
    , ui(std::make_unique<Ui::CustomWhitePointDialogForm>()) {
    ui->setupUi(this);
    setObjectName(QStringLiteral("_customWhitePointDialog"));
    setMinimumSize(640, 480);
    setWindowTitle(tr("Custom White Point"));
    ui->chromaticityWidget->hideLumAndWhitePoint();
    ui->chromaticityWidget->showColorSpaceChoice(false);
    // The group lets only one of the two kinds be checked, wherever the form has placed the
    // buttons.
    auto* const kinds = new QButtonGroup(this);
    kinds->addButton(ui->rbColorTemp);
    kinds->addButton(ui->rbXy);
}

CustomWhitePointDialog::~CustomWhitePointDialog() = default;

// A field that can't be read as a number counts as 0.
QPointF CustomWhitePointDialog::enteredxy() const {
    return {NumberText::read(ui->lEditX->text()).value_or(0), NumberText::read(ui->lEditY->text()).value_or(0)};
}

void CustomWhitePointDialog::updateTheMark() {
    ui->chromaticityWidget->setWhitePoint(enteredxy().x(), enteredxy().y(), Qt::black);
}

void CustomWhitePointDialog::accept() {
    if (ui->rbColorTemp->isChecked())
        emit sgSetCustomWhitePoint(ui->lEditColorTemp->text().toInt());
    else
        emit sgSetCustomWhitePoint(enteredxy().x(), enteredxy().y());
    // This is the value of QDialog::Rejected: the choice is told by the signal, not by the
    // dialog's result.
    done(0);
}

#include "moc_CustomWhitePointDialog.cpp"

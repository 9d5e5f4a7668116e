/*
 * A push button that shows its text in a label of its form.
 */
#include "widgets/DemoWorkflowButton.h"

#include "ui_DemoWorkflowButton.h"

DemoWorkflowButton::DemoWorkflowButton(QWidget* parent)
    : QPushButton(parent)
    , ui(std::make_unique<Ui::DemoWorkflowButton>()) {
    ui->setupUi(this);
}

DemoWorkflowButton::~DemoWorkflowButton() = default;

void DemoWorkflowButton::setButtonText(const QString& text) {
    ui->label->setText(text);
    // The button's own text isn't set here, so assistive tools need the name from this call.
    setAccessibleName(text);
}

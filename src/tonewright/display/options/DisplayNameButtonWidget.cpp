/*
 * Passes clicks of the inner push button on as clicks of the whole widget, and puts the stored
 * name into the label when it paints.
 */
#include "display/options/DisplayNameButtonWidget.h"

#include "ui_DisplayNameButtonWidget.h"

DisplayNameButtonWidget::DisplayNameButtonWidget(QWidget* parent)
    : QAbstractButton(parent)
    , ui(std::make_unique<Ui::DisplayNameButtonWidget>()) {
    ui->setupUi(this);
    connect(ui->displayButton, &QPushButton::clicked, this, &QAbstractButton::click);
}

DisplayNameButtonWidget::~DisplayNameButtonWidget() = default;

void DisplayNameButtonWidget::setDisplayName(const QString& name) {
    _name = name;
    // The label gets the name in paintEvent, so a repaint is requested.
    update();
}

void DisplayNameButtonWidget::paintEvent(QPaintEvent*) {
    ui->displayNameLabel->setText(_name);
}

#include "moc_DisplayNameButtonWidget.cpp"

#include "widgets/ReflectionContainerWidget.h"

#include "ui_ReflectionContainerWidget.h"

ReflectionContainerWidget::ReflectionContainerWidget(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::ReflectionContainerWidget>()) {
    ui->setupUi(this);
    setAttribute(Qt::WA_StyledBackground); // pages give it a ground that suits its content
}

ReflectionContainerWidget::~ReflectionContainerWidget() = default;

void ReflectionContainerWidget::setWidgetToReflect(QWidget* widget) {
    delete ui->mainLayout->takeAt(0); // the layout's item, not the widget
    ui->mainLayout->addWidget(widget);
}

QSize ReflectionContainerWidget::getMainWidgetSize() const {
    return ui->mainWidget->size();
}

void ReflectionContainerWidget::refreshReflection() {
    ui->reflectionWidget->repaint();
}

/*
 * Puts the form about dragging into a HintOverlay, with the product's name in front of its title,
 * and reports through a signal when the hint begins to appear and when it has come or gone.
 */
#include "widgets/DragIntroWidget.h"

#include "foundation/Customization.h"
#include "ui_DragIntroForm.h"
#include "widgets/Pictures.h"

DragIntroWidget::DragIntroWidget(QWidget* parent)
    : HintOverlay(parent)
    , ui(std::make_unique<Ui::DragIntroForm>()) {
    // Has to be set before the check box is used, since without a key setHintSetting() stores
    // nothing.
    settingsKey = QStringLiteral("Show Drag Intro");
    ui->setupUi(this);
    ui->_titleLabel->setText(Customization::instance()->productName() + ui->_titleLabel->text());
    ui->_imageLabel->setPixmap(Pictures::load(QStringLiteral(":/DragIntro-icon-30x48.png")));
    connectForm(ui->_closeButton, ui->_showAtStartupCheckBox);
}

DragIntroWidget::~DragIntroWidget() = default;

// Listeners hear true before the fade starts and once more from fadeFinished() at its end.
void DragIntroWidget::showIntro() {
    emit sgDragIntroWidgetUpdate(true);
    HintOverlay::showIntro();
}

void DragIntroWidget::fadeFinished(bool isShowing) {
    emit sgDragIntroWidgetUpdate(isShowing);
}

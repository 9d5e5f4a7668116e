/*
 * Builds a HintOverlay from a form, with the product's name in its title and pictures in four of
 * its labels. No settings key is set here, so until the page provides one getHintSetting() gives
 * true and the check box has no lasting effect.
 */
#include "widgets/HeadsUpHelpWidget.h"

#include "foundation/Customization.h"
#include "ui_OptimizeGuiHintForm.h"
#include "widgets/Pictures.h"

HeadsUpHelpWidget::HeadsUpHelpWidget(QWidget* parent)
    : HintOverlay(parent)
    , ui(std::make_unique<Ui::OptimizeGuiHintForm>()) {
    ui->setupUi(this);
    // The name goes where the form's title has its place marker, such as %1.
    ui->_titleLabel->setText(ui->_titleLabel->text().arg(Customization::instance()->productName()));
    for (const auto& [label, picture] :
         {std::pair(ui->label_4, ":/IconAllPatches_20x11.png"), std::pair(ui->label_5, ":/IconGenPatches_15x11.png"),
          std::pair(ui->label_6, ":/IconSpotColors_9x13.png"), std::pair(ui->label_7, ":/Icon_Image.png")})
        label->setPixmap(Pictures::load(QString::fromLatin1(picture)));
    // Comes after setupUi(), which creates the button and the check box.
    connectForm(ui->_closeButton, ui->_showAtStartupCheckBox);
}

HeadsUpHelpWidget::~HeadsUpHelpWidget() = default;

void HeadsUpHelpWidget::setTexts(const QString& title, const QString& line1, const QString& line2,
                                 const QString& line3) {
    // This isn't _titleLabel, so the title with the product's name stays as it is.
    ui->lblTitle->setText(title);
    ui->lblLine1->setText(line1);
    ui->lblLine2->setText(line2);
    ui->lblLine3->setText(line3);
}

void HeadsUpHelpWidget::showLegend(bool show) {
    ui->legendWidget->setVisible(show);
}

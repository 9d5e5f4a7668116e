#include "analysis/CriteriaPassFailWidget.h"

#include "analysis/StandardCriteria.h"
#include "ui_CriteriaPassFailForm.h"
#include "widgets/Pictures.h"

CriteriaPassFailWidget::CriteriaPassFailWidget(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::CriteriaPassFailForm>()) {
    ui->setupUi(this);
}

CriteriaPassFailWidget::~CriteriaPassFailWidget() = default;

void CriteriaPassFailWidget::onSetCriteriaResult(Verdict verdict) {
    if (verdict == Verdict::None) {
        ui->_resultsPassFailValLabel->setText(tr("N/A"));
        ui->_resultsPassFailTestLbl->clear();
        return;
    }
    const bool passed = verdict == Verdict::Pass;
    ui->_resultsPassFailValLabel->setText(passed ? tr("PASS") : tr("FAIL"));
    ui->_resultsPassFailTestLbl->setPixmap(Pictures::load(passed
                                                              ? ":/z5g2style/printerqa/Passed-Icon-Large-29x29.png"
                                                              : ":/z5g2style/printerqa/Failed-Icon-Large-29x29.png"));
}

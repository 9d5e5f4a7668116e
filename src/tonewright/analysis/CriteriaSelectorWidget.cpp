#include "analysis/CriteriaSelectorWidget.h"

#include "records/ProfileEnums.h"
#include "ui_CriteriaSelectorForm.h"

#include <utility>

CriteriaSelectorWidget::CriteriaSelectorWidget(QWidget* parent)
    : QWidget(parent) {
    Ui::CriteriaSelectorForm ui;
    ui.setupUi(this);
    for (const eDeltaEType type : {DeltaEType_1976, DeltaEType_CMC, DeltaEType_1994, DeltaEType_2000})
        ui._deltaECbx->addItem(DeltaETypes::deltaETypeMap().value(type), int(type));
    for (const int angle : {2, 10})
        ui._observerComboBox->addItem(QString::number(angle), angle);
    ui._illuminantComboBox->addItem(QStringLiteral("D50"), int(CIEIlluminant_D50));
    ui._illuminantComboBox->addItem(QStringLiteral("D65"), int(CIEIlluminant_D65));

    const auto tell = [this]<class Choice>(QComboBox* box, void (CriteriaSelectorWidget::*signal)(Choice)) {
        connect(box, qOverload<int>(&QComboBox::currentIndexChanged), this,
                [=, this] { emit(this->*signal)(Choice(box->currentData().toInt())); });
    };
    tell(ui._deltaECbx, &CriteriaSelectorWidget::sgSetDeltaEType);
    tell(ui._observerComboBox, &CriteriaSelectorWidget::sgSetObserverAngle);
    tell(ui._illuminantComboBox, &CriteriaSelectorWidget::sgSetIlluminant);
    connect(ui._dataAnalysisButton, &QPushButton::toggled, ui._criteriaWidget, &QWidget::setVisible);
}

// The comparison sees to it by itself: the lists only show it.
void CriteriaSelectorWidget::bindToD50(bool isBound) {
    if (std::exchange(_isBound, isBound) == isBound)
        return;
    for (const auto& [list, hidden] :
         {std::pair("_observerComboBox", &_hiddenObserver), std::pair("_illuminantComboBox", &_hiddenIlluminant)}) {
        auto* const choice = findChild<QComboBox*>(list);
        const QSignalBlocker untold(choice);
        choice->setCurrentIndex(std::exchange(*hidden, choice->currentIndex()));
        choice->setEnabled(!isBound);
    }
}

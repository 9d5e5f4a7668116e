/*
 * Adapts the basic print page by rebuilding its form in the constructor, where a text field takes
 * the place of the size list. What the user types goes straight into the chart's paper name, and
 * each update writes it back to the field. The overrides supply the workflow type and patch count.
 */
#include "printer/patchsets/PindleTestChartView.h"

#include "desktop/PrinterListUtil.h"
#include "printer/charts/ui_TestChartForm.h"
#include "printer/patchsets/PatchSetModel.h"

#include <QLineEdit>

PindleTestChartView::PindleTestChartView(PatchSetModel* patchSet, TestChartModel* chart)
    : EasyModePrinterSelectView(patchSet, chart)
    , _paperName(new QLineEdit(this)) {
    setObjectName(QStringLiteral("PindleTestChartForm"));
    ui->_deviceLabel->setText(
        MeasurementDevices::getMeasurementDevicesForTrellanCal().value(MeasurementDevice_TrellanMeter));
    // The name stands where the basic workflow asks for the size.
    ui->label_7->setText(tr("Enter name for paper type:"));
    ui->label_7->setWhatsThis(QStringLiteral("papername"));
    _paperName->setWhatsThis(QStringLiteral("papername"));
    _paperName->setObjectName(QStringLiteral("txtPaperType"));
    _paperName->setFixedSize(ui->_testChartSizeComboBox->maximumSize());
    // replaceWidget hands back the old layout item, which the caller must delete. The combo box
    // itself lives on, hidden.
    delete ui->_easyModePrinterSelectWidget->layout()->replaceWidget(ui->_testChartSizeComboBox, _paperName);
    ui->_testChartSizeComboBox->hide();
    // textEdited is silent on setText, so onUpdateView doesn't write back to the chart.
    connect(_paperName, &QLineEdit::textEdited, this,
            [this](const QString& name) { _model->testChartInfo().paper = name; });
}

void PindleTestChartView::onUpdateView() {
    // The base goes first, so that the texts set here stand.
    EasyModePrinterSelectView::onUpdateView();
    ui->_testChartLabel->setText(tr("Print profiling test chart: %1").arg(_model->getTitleString()));
    _paperName->setText(_model->testChartInfo().paper);
}

eWorkflowType PindleTestChartView::workflowType() const {
    // Both conditions are needed; a listed printer outside CMYK remains a PindlePrinter.
    return colorSpace() == TestChartColorSpace_CMYK &&
                   PrinterListUtil::getInstance()->getTrellanPrinterNames().contains(printerName())
               ? WorkflowType_PindlePostScriptPrinter
               : WorkflowType_PindlePrinter;
}

int PindleTestChartView::patchCount() const {
    return _patchSet->getNumberOfTotalPatches();
}

#include "moc_PindleTestChartView.cpp"

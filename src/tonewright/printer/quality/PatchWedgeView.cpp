/*
 * Lets the user pick a control wedge and shows its colours and the references that can judge it.
 * The settings model holds the chosen wedge: select() loads another into it and signals the state
 * of the workflow's steps, while onUpdateView() draws the page from it. A choice that is refused
 * or called off also ends in onUpdateView(), which puts the list back on the model's wedge.
 */
#include "printer/quality/PatchWedgeView.h"

#include "analysis/SampleChart.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "printer/quality/ReferenceQASettingsModel.h"
#include "records/ControlWedges.h"
#include "ui_PatchWedgeForm.h"
#include "widgets/ColorSample.h"
#include "workflow/UnsavedWorkKeeper.h"

PatchWedgeView::PatchWedgeView(ReferenceQASettingsModel* model)
    : ui(std::make_unique<Ui::PatchWedgeForm>())
    , _model(model) {
    ui->setupUi(this);
    _chart = new SampleChart(ui->_reflectionContainerWidget);
    const auto& wedges = ControlWedgeTypes::getControlWedges();
    // The type goes along as the entry's data, so that neither the text nor the position of an
    // entry has a meaning in code.
    for (const ControlWedgeType type : wedges.keys())
        ui->_controlWedgeComboBox->addItem(wedges[type], int(type));
    // The signal comes from the user's choice alone. Setting the index in onUpdateView() doesn't
    // raise it and so can't start another selection.
    connect(ui->_controlWedgeComboBox, qOverload<int>(&QComboBox::activated), this, &PatchWedgeView::onWedgeChosen);
    connect(ui->_referenceDataButton, &QPushButton::toggled, ui->_qaReferenceWidget, &QWidget::setVisible);
}

PatchWedgeView::~PatchWedgeView() = default;

void PatchWedgeView::initializeControlWedgeType() {
    select(ControlWedgeType_UgraFograV3AED, true); // every supplied reference can judge it
}

void PatchWedgeView::onWedgeChosen() {
    const auto type = ControlWedgeType(ui->_controlWedgeComboBox->currentData().toInt());
    // Picking the current wedge again must not load it anew, since select() marks the measurement
    // as not done.
    if (type == _model->controlWedgeType())
        return;
    // Unsaved work is asked about only when the wedge can really be loaded.
    if (ControlWedges::isAvailable(type))
        return mayLoseUnsavedWork() ? select(type, false) : onUpdateView();
    MessageBox::information(
        this, Customization::instance()->productName(),
        tr("The colors of this control wedge are not included:\n\n%1").arg(ui->_controlWedgeComboBox->currentText()));
    onUpdateView();
}

void PatchWedgeView::select(ControlWedgeType type, bool keepInstrument) {
    whileWaiting([&] { _model->selectReferencePatchSet(type, keepInstrument); });
    emit sgWorkflowStepSetGreen(WorkflowStep_TestChart, true);
    emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, false);
}

// A chart that was refused on the next page leaves none.
void PatchWedgeView::showEvent(QShowEvent*) {
    // The patch counts tell whether the chart still holds the wedge: a chart of 0 patches against
    // a wedge of 72 means that it has to be loaded again, with the instrument kept.
    if (_model->testChartInfo().getTotalNumberOfPatches() != _model->wedgePatches().size())
        select(_model->controlWedgeType(), true);
    onUpdateView();
}

void PatchWedgeView::onUpdateView() {
    emit sgUpdateMetaInfo(QString::number(_model->wedgePatches().size()));
    emit sgUpdatePageNumInfo(QString::number(ControlWedges::grid(_model->controlWedgeType()).pages));
    // The numbers above are sent from a hidden page, too. The drawing can wait, because
    // showEvent() calls this method again.
    if (!isVisible())
        return;
    ui->_controlWedgeComboBox->setCurrentIndex(ui->_controlWedgeComboBox->findData(int(_model->controlWedgeType())));
    ui->_patchWedgeTitleLabel->setText(_model->getControlWedgeText());
    QStringList references = ReferenceQASettingsModel::conditionsFor(_model->controlWedgeType());
    // Cuts at the first opening bracket after a space: "Name (Origin)" becomes "Name", and a name
    // without one stays whole.
    for (QString& name : references)
        name = name.section(QStringLiteral(" ("), 0, 0); // without its originator
    ui->_referencesLabel->setText(
        references.isEmpty() ? tr("a reference that you measure. No supplied one has all colors of this wedge.")
                             : references.join(QStringLiteral(" · ")));
    _chart->draw(_model->wedgePatches(), [](ColorSample& sample) { sample.drawMode = ColorSample::TargetOnly; });
}

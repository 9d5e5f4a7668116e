/*
 * Shows one data set of the comparison and passes the user's choices on. A picked file leaves as a
 * signal with its path, and a picked illumination goes straight to the model. The model's update
 * signal for this set, or a refill of the file lists, leads to onUpdateView, which reads
 * everything afresh from the model and draws it. The page keeps no copy of the patches, and the
 * set given at construction decides its step, its texts and which model signal it follows.
 */
#include "analysis/DataSetView.h"

#include "analysis/DataAnalysisModel.h"
#include "analysis/SampleChart.h"
#include "ui_DataSetForm.h"
#include "widgets/ColorSample.h"
#include "widgets/FileLists.h"
#include "widgets/PageFiles.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>

DataSetView::DataSetView(DataAnalysisModel* model, DataSetType set)
    : ui(std::make_unique<Ui::DataSetForm>())
    , _model(model)
    , _set(set) {
    ui->setupUi(this);
    // Needs the container that setupUi has just made, so it cannot move above that call.
    _chart = new SampleChart(ui->_reflectionContainerWidget);
    ui->_dataSetButton->setText(set == DataSet_A ? tr("Data Set A") : tr("Data Set B"));
    for (QWidget* const widget : std::initializer_list<QWidget*>{ui->_dataSetButton, ui->dataSetWidget})
        widget->setWhatsThis(WorkflowModel::workflowStepString(step()));
    ui->measurementConditionWidget->enableCalibrationMismatchMsg(false);

    connect(ui->_dataSetButton, &QPushButton::toggled, ui->dataSetWidget, &QWidget::setVisible);
    connect(model, set == DataSet_A ? &DataAnalysisModel::sgUpdateDataSetA : &DataAnalysisModel::sgUpdateDataSetB, this,
            &DataSetView::onUpdateView);
    connect(ui->illuminationConditionWidget, &IlluminationConditionWidget::sgActiveIllumination, this,
            [this](eIlluminationMode mode) { _model->selectWithoutAsking(_set, mode); });
    // The signal goes out first, so that directly connected receivers can bring the model up to
    // date before onUpdateView reads it.
    keepFileListsFilled(*this, [this] {
        emit sgFollowFiles();
        onUpdateView();
    });
}

DataSetView::~DataSetView() = default;

// Ignores presses that belong to another step, so the same signal can be connected to the pages of
// both sets.
void DataSetView::onImportButtonPressed(eWorkflowStep pressedAt) {
    if (pressedAt != step())
        return;
    // The endings are put in by arg, which keeps them out of the translated text. All seven are
    // replaced in one call, in the order of their numbers.
    const QString filters = tr("Measurement files (*%1);;CGATS files (*%2);;CxF files (*%3);;ICC Profiles (*%4);;"
                               "ICC Profiles (*%5);;Measurement files (*%6);;Measurement files (*%7)")
                                .arg(".mxf", ".txt", ".cxf", ".icc", ".icm", ".cmxf", ".rmxf");
    const QString path =
        PageFiles::askToOpen(this, tr("Select measurement data"),
                             WorkspaceUtilities::getMeasurementPath(WorkflowModel::getColorSpace()), filters);
    // The path is empty when the user cancels, and nothing is sent then.
    if (!path.isEmpty())
        emit sgLoadInDataSetPage(path);
}

void DataSetView::onUpdateView() {
    const QList<YKCT::Patch>& patches = _model->getDataSet(_set);
    // Sent before the visibility test, so the patch count stays current even while the page is
    // hidden. The costlier drawing below is left out in that case.
    emit sgUpdateMetaInfo(QString::number(patches.size()));
    if (!isVisible())
        return;
    const QFileInfo file(_model->getDataSetName(_set));
    ui->_dataSetFileNameLabel->setText(file.fileName());
    // Only the last ending is dropped: "chart.v2.txt" is titled "chart.v2".
    ui->_dataSetTitleLabel->setText(patches.isEmpty() ? tr("Please select a measurement file or profile")
                                                      : file.completeBaseName());
    showConditions();
    _chart->setEmptyText(_set == DataSet_B && _model->getDataSet(DataSet_A).isEmpty()
                             ? tr("Load data set A first.")
                             : tr("Load a measurement file or a profile, or drop it on the step."));
    // The first patch speaks for the whole set. The test for an empty list must come first, as
    // first() may not be called on one.
    const bool hasTargets = patches.isEmpty() || !patches.first().targets().isEmpty();
    // The flag is captured by value, so the function stays valid if the chart keeps it after this
    // call returns.
    _chart->draw(patches, [=](ColorSample& sample) {
        sample.drawMode = hasTargets ? ColorSample::TargetAndMeasured : ColorSample::MeasuredElseTarget;
    });
}

void DataSetView::showConditions() {
    IlluminationConditionWidget* const conditions = ui->illuminationConditionWidget;
    if (_model->getDataSet(_set).isEmpty()) {
        conditions->reset();
        ui->measurementConditionWidget->reset();
        return;
    }
    ui->measurementConditionWidget->setMeasurementCalibration(_model->getMeasurementCalibration(_set));
    // The choices go in before the selection, which has to be one of them.
    conditions->setMeasurementConditionChoices(_model->getIlluminationChoices(_set));
    conditions->setMeasurementConditionSelection(_model->getSelectedMeasurementCondition(_set));
    // The warning's texts come from the shared WorkFlow object and not from this set, so they do
    // not depend on which page asks.
    const WorkFlow& workflow = *WorkFlow::getInstance();
    conditions->setWarning(workflow._mismatchText, workflow._labelA + ':', workflow._conditionNameA,
                           workflow._labelB + ':', workflow._conditionNameB);
}

/*
 * Runs the page that compares two sets of patches, either as a free analysis or as a verification
 * with tolerances and a verdict; the format is fixed at construction. The results live in
 * _comparison: compareMeasurements() builds it and hands it to the patch scene and the detail
 * table, and dropComparison() takes it from them before destroying it. A finished comparison and a
 * dropped one both end in onUpdateStats(), which derives verdict, buttons and highlighting anew.
 * When the program shows the page, the files are looked at before anything is judged.
 */
#include "analysis/DataAnalysisView.h"

#include "analysis/CriteriaPassFailWidget.h"
#include "analysis/CriteriaSelectorWidget.h"
#include "analysis/DataAnalysisModel.h"
#include "analysis/MeasurementDetailModel.h"
#include "analysis/QualityStandards.h"
#include "foundation/Customization.h"
#include "foundation/Delay.h"
#include "foundation/MessageBox.h"
#include "foundation/NumberText.h"
#include "foundation/OverrideCursor.h"
#include "foundation/SavedFiles.h"
#include "records/DisplayQAReferenceInfo.h"
#include "records/PrinterQAInfo.h"
#include "records/ProfileEnums.h"
#include "ui_DataAnalysisForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/Pictures.h"
#include "widgets/ShownColors.h"

#include <QShowEvent>
#include <QTimer>

DataAnalysisView::DataAnalysisView(DataAnalysisModel* model, eDataReportFormat format)
    : ui(std::make_unique<Ui::DataAnalysisForm>())
    , _model(model)
    , _reportFormat(format)
    , _patchScene(new PatchCompareScene(this))
    , _currentCriteria(QualityStandards::forDisplays()) {
    ui->setupUi(this);
    const bool judges = format == DataReportFormat_QA;
    ui->lblDataAnalysisIcon->setPixmap(
        Pictures::loadScaled(Customization::instance()->resourceWorkflowPath() + "IconQAReport.png", {20, 20}));
    ui->_dataCompareSelectorWidget->setHidden(judges);
    ui->_AnalyzeButton->setHidden(judges);
    ui->_refMeasurementWidget->setVisible(judges);
    ui->deltaESelectorWidget->setVisible(judges);
    ui->btnIDEAlliance->hide();
    ui->_statistics->showTolerances(judges);
    ui->_graphicsView->setScene(_patchScene);
    ui->_graphicsView->viewport()->installEventFilter(this);
    // Filled before registerListeners() connects the box: the first addItem() moves the current
    // index from -1 to 0, which would otherwise run onDeltaESelectionChanged() during
    // construction. DeltaEType_1976 comes first and so agrees with the initial _deltaEType.
    for (const eDeltaEType type : {DeltaEType_1976, DeltaEType_2000})
        ui->_cbxQADeltaE->addItem(DeltaETypes::deltaETypeMap().value(type), int(type));
    // The criteria widget has to exist and be connected before onClearResults(), whose signals
    // give it its first state.
    initCriteriaWidget();
    registerListeners();
    onClearResults();
}

// The scene is a child of the page and outlives the members, _comparison among them. It is emptied
// here while the comparison it was drawn from still exists.
DataAnalysisView::~DataAnalysisView() {
    _patchScene->clear();
}

void DataAnalysisView::initCriteriaWidget() {
    if (_reportFormat == DataReportFormat_QA) {
        auto* const result = new CriteriaPassFailWidget(this);
        connect(this, &DataAnalysisView::sgSetCriteriaResult, result, &CriteriaPassFailWidget::onSetCriteriaResult);
        _criteriaControl = result;
    } else {
        using Selector = CriteriaSelectorWidget;
        auto* const selector = new Selector(this);
        connect(selector, &Selector::sgSetDeltaEType, this, [this](eDeltaEType type) { _deltaEType = type; });
        connect(selector, &Selector::sgSetIlluminant, _model, &DataAnalysisModel::setIlluminant);
        connect(selector, &Selector::sgSetObserverAngle, _model, &DataAnalysisModel::setObserverAngle);
        // Results made under the former settings are dropped, not recomputed, which enables the
        // Analyze button again. Qt calls slots in the order of their connection, so the new value
        // is already stored when the results go.
        connect(selector, &Selector::sgSetDeltaEType, this, &DataAnalysisView::onClearResults);
        connect(selector, &Selector::sgSetIlluminant, this, &DataAnalysisView::onClearResults);
        connect(selector, &Selector::sgSetObserverAngle, this, &DataAnalysisView::onClearResults);
        connect(this, &DataAnalysisView::sgBindToD50, selector, &Selector::bindToD50);
        _criteriaControl = selector;
    }
    ui->_criteriaWidgetContainer->layout()->addWidget(_criteriaControl);
}

void DataAnalysisView::registerListeners() {
    using View = DataAnalysisView;
    keepColorsTrue(*this, [this] { _patchScene->forgetColors(); });
    // A hidden page ignores the change, because showEvent() looks at the files anyway.
    connect(SavedFiles::instance(), &SavedFiles::changed, this, [this] {
        if (isVisible())
            followFiles();
    });
    connect(_patchScene, &PatchCompareScene::sgPatchMouseHover, this, &View::onPatchMouseHover);
    connect(_patchScene, &PatchCompareScene::sgPatchMouseExit, this, &View::onPatchMouseExit);
    // One method serves both sliders: bind_front fixes which tolerance is meant, and the slider
    // supplies the threshold.
    connect(ui->_aveargeDeltaEThresholdSlider, &RowanStyleSliderWidget::dataChanged, this,
            std::bind_front(&View::setThreshold, this, AverageDeltaE));
    connect(ui->_maxDeltaEThresholdSlider, &RowanStyleSliderWidget::dataChanged, this,
            std::bind_front(&View::setThreshold, this, MaximumDeltaE));
    connect(ui->_cbxQADeltaE, qOverload<int>(&QComboBox::currentIndexChanged), this, &View::onDeltaESelectionChanged);
    connect(ui->_AnalyzeButton, &QPushButton::clicked, this, &View::onPerformDataAnalysis);
    connect(ui->btnSaveReport, &QPushButton::clicked, this, &View::saveReport);
    connect(ui->btnAddToTrending, &QPushButton::clicked, this, &View::addToTrending);
    connect(ui->btnIDEAlliance, &QPushButton::clicked, this, &View::exportIDEAllianceReport);
}

// --- Workflows

bool DataAnalysisView::judgesDisplay() const {
    // The answer depends on the workflow at work as well as on the format, so it can change while
    // the page lives. In the analysis format both this and judgesPrint() are false whatever the
    // workflow.
    return _reportFormat == DataReportFormat_QA &&
           (ActiveWorkflow::type == WorkflowType_DisplayQA || ActiveWorkflow::type == WorkflowType_ProjectorQA);
}

bool DataAnalysisView::judgesPrint() const {
    return _reportFormat == DataReportFormat_QA && ActiveWorkflow::type == WorkflowType_PrinterQA;
}

void DataAnalysisView::setWorkflowType(eWorkflowType type) {
    if (_reportFormat == DataReportFormat_QA)
        setHelpTopics(type);
    // Each verification resets the record it does not judge by, while a plain data analysis leaves
    // both records alone.
    if (type == WorkflowType_PrinterQA) {
        _model->getDisplayQAReferenceInfo().reset();
    } else if (type != WorkflowType_DataAnalysis) {
        _model->getPrinterQAInfo().reset();
        showDisplayStats();
    }
    // The uncut copy of A goes together with the model's set. Every B is matched against that
    // copy, so the two must come from the same file.
    _dataSetAAsLoaded.clear();
    _model->clearDataSet(DataSet_A);
    _model->clearDataSet(DataSet_B);
    ui->_datasetALabel->clear();
    ui->_datasetBLabel->clear();
    onClearResults();
}

void DataAnalysisView::setHelpTopics(eWorkflowType type) {
    const bool isPrint = type == WorkflowType_PrinterQA;
    _criteriaControl->setWhatsThis(isPrint ? "qaresultforprinter" : "dispqaresultfordisplayqa");
    // The list's type is spelt out because a bare brace list in a range-based for is deduced only
    // from elements of one and the same type.
    for (QLabel* const label : std::initializer_list<QLabel*>{ui->refLbl, ui->_referenceFileLbl})
        label->setWhatsThis(isPrint ? "referencedataanalysis" : "dispreferencedataanalysis");
    for (QLabel* const label : {ui->measLbl, ui->_measurementCompleteLbl})
        label->setWhatsThis(isPrint ? "measurementdataanalysis" : "dispmeasurementdataanalysis");
}

// The criteria are replaced before the sliders are set from them, so a slider that reports its new
// value to setThreshold() finds the right ones in place. Both tolerances must come with a
// threshold, since the sliders take it directly.
void DataAnalysisView::showDisplayStats() {
    _currentCriteria = QualityStandards::forDisplays();
    ui->_aveargeDeltaEThresholdSlider->setData(*_currentCriteria.getTolerance(AverageDeltaE)->threshold);
    ui->_maxDeltaEThresholdSlider->setData(*_currentCriteria.getTolerance(MaximumDeltaE)->threshold);
}

// The criteria get what keepDisplayThreshold() returns, not the slider's own value. The comparison
// itself stays, since a threshold changes only how it is judged.
void DataAnalysisView::setThreshold(eStandardTolerance kind, double threshold) {
    if (!judgesDisplay())
        return;
    _currentCriteria.setTolerance(kind, QualityStandards::keepDisplayThreshold(kind, threshold));
    onUpdateStats();
}

// --- Showing

void DataAnalysisView::showEvent(QShowEvent* event) {
    // Spontaneous events come from the window system, for instance when a minimized window is
    // restored. They must not read files and compare again.
    if (event->spontaneous())
        return;
    ui->_pageTitleLbl->setText(_model->getTitleString());
    ui->_deltaESettingsWidget->setVisible(judgesDisplay());
    ui->btnAddToTrending->setVisible(judgesDisplay());
    // The result is not needed here, as judge() follows whether or not a file has changed.
    lookAtFiles();
    judge(); // other pages may have changed a condition, or measured the print again
    // judge() may return before it reaches the check in canCompareData(), and does nothing for a
    // display, so the warning is brought up to date separately.
    checkCalibration();
    // Still pending only where judge() did nothing, as for a display that was judged while the
    // page was hidden. For prints and data analysis judge() has just run onUpdateStats(), which
    // resets the flag.
    if (std::exchange(_deltaEWarningPending, false))
        QTimer::singleShot(Delay::scaled(500), this, &DataAnalysisView::onShowDeltaEWarning);
}

// Installed on the viewport of the patch view. Returning false lets the viewport handle the event
// as well; Leave empties the patch texts even if the pointer goes from a patch straight out of the
// view.
bool DataAnalysisView::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Resize)
        fitPatches();
    else if (event->type() == QEvent::Leave)
        onPatchMouseExit();
    return false;
}

void DataAnalysisView::fitPatches() {
    ui->_graphicsView->fitInView(_patchScene->sceneRect(), Qt::KeepAspectRatio);
}

void DataAnalysisView::setButtonState() {
    // This concerns the model's two sets, which hold the files of a data analysis. Prints and
    // displays are compared from their own records, so their hints are chosen before hasData is
    // asked.
    const bool hasData = !_model->getDataSet(DataSet_A).isEmpty() && !_model->getDataSet(DataSet_B).isEmpty();
    ui->_AnalyzeButton->setEnabled(hasData && !_comparison);
    ui->btnSaveReport->setEnabled(_comparison && _targetsComparable);
    ui->btnIDEAlliance->setEnabled(_comparison && _targetsComparable);
    ui->btnAddToTrending->setEnabled(_verdict != Verdict::None);
    ui->_graphicsView->setEmptyText(judgesPrint()     ? tr("Measure the control wedge and choose its reference first.")
                                    : judgesDisplay() ? tr("Measure the reference colors first.")
                                    : hasData         ? tr("Press Analyze to compare the data sets.")
                                                      : tr("Load data sets A and B first."));
}

// --- Results

void DataAnalysisView::onClearResults() {
    // Without a reference judgePrint() stops early, so a print stays unjudged until
    // onQAReferenceFileSelected() brings another. Where the reference must survive,
    // dropComparison() is called alone.
    _wedgeReference.clear();
    ui->_referenceFileLbl->setText(tr("N/A"));
    dropComparison();
}

void DataAnalysisView::dropComparison() {
    // Scene and table let go first, because reset() destroys the comparison they show.
    // onUpdateStats() comes last, since it takes the null pointer to mean that there are no
    // results.
    _patchScene->clear();
    ui->_measurementDetailControl->setModel(nullptr);
    _comparison.reset();
    emit sgBindToD50(false);
    ui->_measurementCompleteLbl->setText(tr("N/A"));
    onPatchMouseExit();
    onUpdateStats();
}

// Callers have dropped the former comparison by now, so an early return leaves a page without
// results. The converters come from the model's sets A and B even when the patches do not, which
// is why the order of the arguments decides under which condition each side is read.
void DataAnalysisView::compareMeasurements(const Patches& a, const Patches& b, ePatchLayoutType layout) {
    const OverrideCursor wait(Qt::WaitCursor);
    auto comparison = std::make_unique<MeasurementDetailModel>(
        MeasurementDetailModel::Side{a, _model->getLabConverter(DataSet_A)},
        MeasurementDetailModel::Side{b, _model->getLabConverter(DataSet_B)}, _deltaEType);
    if (!comparison->deltaE(0)) {
        const OverrideCursor arrow(Qt::ArrowCursor);
        MessageBox::critical(window(), Customization::instance()->productName(),
                             tr("Internal error: measurement data is empty."));
        return;
    }
    // Whatever this makes the selector emit runs onClearResults(), which at this point cannot
    // touch the new comparison.
    emit sgBindToD50(comparison->isBoundToD50());
    comparison->showMappedData(true, MeasurementDetailModel::DeltaH);
    comparison->showMappedData(true, MeasurementDetailModel::Device);
    _patchScene->drawPatches(*comparison, layout);
    ui->_measurementDetailControl->setModel(comparison.get());
    // Moving the unique_ptr leaves the object where it is, so the pointer given to the table stays
    // valid. The member must be set before onUpdateStats(), which judges it.
    _comparison = std::move(comparison);
    ui->_measurementCompleteLbl->setText(tr("Completed"));
    fitPatches();
    onUpdateStats();
}

// An existing comparison changes its formula in place and is judged again. Without one the choice
// is kept for the next.
void DataAnalysisView::onDeltaESelectionChanged() {
    _deltaEType = eDeltaEType(ui->_cbxQADeltaE->currentData().toInt());
    if (_comparison)
        _comparison->setDeltaE(_deltaEType);
    onUpdateStats();
}

void DataAnalysisView::onUpdateStats() {
    _verdict = _comparison ? _currentCriteria.judge(*_comparison) : Verdict::None;
    _deltaEWarningPending = false;
    emit sgSetCriteriaResult(_verdict);
    setButtonState();
    if (!_comparison)
        return ui->_statistics->showStandard(_currentCriteria);

    ui->_statistics->showResults(_currentCriteria);
    // This method runs again with each change of threshold or formula, so earlier marks are
    // removed before new ones are set.
    _comparison->clearPatchAnnotations();
    // Ties can make the highest 10% larger than 10%: of 50 patches 5 should be marked, but if all
    // have the same DeltaE the limit takes in all 50. Then the warning follows, at once on a
    // visible page and otherwise from showEvent().
    if (_currentCriteria.onLine(AverageLowest90) && !_comparison->addPatchAnnotations()) {
        if (isVisible())
            QTimer::singleShot(Delay::scaled(500), this, &DataAnalysisView::onShowDeltaEWarning);
        else
            _deltaEWarningPending = true;
    }
    _patchScene->onModelAnnotationsChanged();
}

void DataAnalysisView::onShowDeltaEWarning() {
    // The timer fires later, when the comparison may be gone. Below 10 rows the warning would say
    // nothing: 10% of 9 is 0.9, so a single marked patch already exceeds it.
    if (!_comparison || _comparison->rowCount() < 10)
        return;
    MessageBox::warning(window(), Customization::instance()->productName(),
                        tr("The highest 10% of DeltaE values\nselected more than 10% of the data set measurements.\n\n"
                           "DeltaE highlighting is therefore disabled for this analysis.\n\nThis can occur if the "
                           "datasets contain multiple measurements\nwith the same DeltaE value (e.g., if all DeltaE "
                           "values equal 0.00)."));
}

// --- The patch under the pointer

void DataAnalysisView::onPatchMouseHover(int row) {
    // Needs a living comparison, which holds because dropComparison() empties the scene before it
    // resets the pointer.
    if (!_comparison->deltaE(row)) {
        ui->_currentPatchDataLeft->setText(tr("No Lab data."));
        ui->_currentPatchDataRight->clear();
        return;
    }
    const auto labRow = [&](const QString& name, DataSetType set) {
        QString text =
            QStringLiteral("<tr><td>%1</td><td>L: <b>%2</b></td><td>a: <b>%3</b></td><td>b: <b>%4</b></td></tr>")
                .arg(name);
        // Each arg() fills the lowest place marker left. The name has taken %1, so the values must
        // come in the order L, a, b to land in %2 to %4. The width of -9 pads on the right: a text
        // of five characters gets four blanks.
        for (const double value : _comparison->lab(row, set))
            text = text.arg(NumberText::fixed(value, 2), -9);
        return text;
    };
    const QString table = QStringLiteral("<table cellpadding=\"2\">%1%2</table>");
    const QString reference = labRow(tr("Reference "), judgesPrint() ? DataSet_A : DataSet_B);
    const QString measurement = labRow(tr("Measurement "), judgesPrint() ? DataSet_B : DataSet_A);
    ui->_currentPatchDataLeft->setText(
        _reportFormat == DataReportFormat_QA
            ? table.arg(reference, measurement)
            : table.arg(labRow(tr("Data Set A "), DataSet_A), labRow(tr("Data Set B "), DataSet_B)));

    const QString fact = QStringLiteral("<tr><td>%1:</td><td><b>%2</b></td></tr>");
    const YKCT::PatchLocation& place = _comparison->patch(row, DataSet_A).location();
    // A -1 in any part means that the place is unknown. Rows and columns count from 0 and pages
    // are shown as stored: row 0, column 4, page 1 reads "Row 1, column 5, page 1".
    const bool isPlaced = !judgesDisplay() && place.page != -1 && place.row != -1 && place.column != -1;
    const QString location = tr("Row %1, column %2, page %3").arg(place.row + 1).arg(place.column + 1).arg(place.page);
    ui->_currentPatchDataRight->setText(
        table.arg(fact.arg(tr("DeltaE"), NumberText::fixed(*_comparison->deltaE(row), 3)),
                  isPlaced ? fact.arg(tr("Location"), location) : QString()));
}

void DataAnalysisView::onPatchMouseExit() {
    ui->_currentPatchDataLeft->clear();
    ui->_currentPatchDataRight->clear();
}

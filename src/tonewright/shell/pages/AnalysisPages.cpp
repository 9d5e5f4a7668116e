/*
 * Puts together the pages that compare two measurement files and the report page that verifying
 * groups borrow. One model feeds the report view; a second feeds the comparison view and both data
 * set pages. steps(), workflows() and wires() only return tables for the caller to act on. Once
 * wired, a file goes from a navigator button or a data set page to the comparison view, which
 * sends meta info back to the buttons.
 */
#include "shell/pages/AnalysisPages.h"

#include "analysis/DataAnalysisModel.h"
#include "analysis/DataAnalysisView.h"
#include "analysis/DataSetView.h"
#include "assets/AssetView.h"
#include "shell/MainFrame.h"
#include "workflow/ModelFactory.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkflowView.h"

// Members are initialised in the order the header declares them, not in the order of this list.
// The two records come first because the models take them, and the models precede the views, which
// get plain pointers to them.
AnalysisPages::AnalysisPages(const WindowParts& parts)
    : _qaReportModel(std::make_unique<DataAnalysisModel>(parts.printerModels.testChart(),
                                                         parts.printerModels.printerQA(), _displayQA))
    , _dataAnalysisModel(
          std::make_unique<DataAnalysisModel>(_comparedFiles, parts.printerModels.printerQA(), _displayQA))
    , _qaReportView(std::make_unique<DataAnalysisView>(_qaReportModel.get(), DataReportFormat_QA))
    , _dataAnalysisView(std::make_unique<DataAnalysisView>(_dataAnalysisModel.get(), DataReportFormat_DataAnalysis))
    , _dataSetViewA(std::make_unique<DataSetView>(_dataAnalysisModel.get(), DataSet_A))
    , _dataSetViewB(std::make_unique<DataSetView>(_dataAnalysisModel.get(), DataSet_B)) {
    // Translated once, at construction, while the step titles below stay source text until someone
    // looks them up.
    _comparedFiles.setTitleString(MainFrame::tr("Data Analysis"));
}

AnalysisPages::~AnalysisPages() = default;

QList<StepPage> AnalysisPages::steps() const {
    // The macro only marks the text for translation in the MainFrame context and yields the plain
    // literal, so one pointer can serve three steps.
    const char* const title = QT_TRANSLATE_NOOP("MainFrame", "Measurement Data Analysis");
    return {
        {{WorkflowStep_DataSetA}, title, _dataSetViewA.get(), PageData::LoadOnly},
        {{WorkflowStep_DataSetB}, title, _dataSetViewB.get(), PageData::LoadOnly},
        {.steps = {WorkflowStep_Comparison},
         .title = title,
         .page = _dataAnalysisView.get(),
         .data = PageData::None,
         .showsResults = true},
        {.steps = {WorkflowStep_QAReport},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Report"),
         .page = _qaReportView.get(),
         .data = PageData::None,
         .showsResults = true},
    };
}

QList<WorkflowStart> AnalysisPages::workflows() const {
    // The lambda captures this, so the returned table must not be used after the group is gone.
    const auto prepare = [this](eWorkflowType type, TestChartColorSpace, bool) {
        _dataAnalysisView->setWorkflowType(type);
        _dataSetViewA->reset();
        _dataSetViewB->reset();
    };
    return {{{WorkflowType_DataAnalysis}, WorkflowStep_DataSetA, prepare}};
}

// Each side has two ways in that end in the same slot: a file dropped on button A and one loaded
// in page A both reach onDataset_A_Dropped, and likewise for B.
QList<Wire> AnalysisPages::wires(const WindowParts& parts) {
    auto* const buttonA = parts.navigator->getDataSetAButton();
    auto* const buttonB = parts.navigator->getDataSetBButton();
    // A reference, because a unique_ptr can't be copied.
    const auto& compare = _dataAnalysisView;
    return {
        {FROM(sgWorkflowStepSetGreen, compare, _dataSetViewA, _dataSetViewB),
         TO(onWorkflowStepSetGreen, parts.navigator)},
        {FROM(sgAnimateUpdate, compare), TO(onAnimateUpdate, parts.navigator)},
        {FROM(sgRebuildAssetView, compare, _qaReportView), TO(onRebuildAssetView, parts.assetView)},
        {FROM(sgUpdateMetaInfoA, compare), TO(onUpdateMetaInfo, buttonA)},
        {FROM(sgUpdateMetaInfoB, compare), TO(onUpdateMetaInfo, buttonB)},
        {FROM(sgUpdateMetaInfo, _dataSetViewA), TO(onUpdateMetaInfo, buttonA)},
        {FROM(sgUpdateMetaInfo, _dataSetViewB), TO(onUpdateMetaInfo, buttonB)},

        {FROM(sgImportButtonPressed, parts.window), TO(onImportButtonPressed, _dataSetViewA, _dataSetViewB)},
        {FROM(sgFollowFiles, _dataSetViewA, _dataSetViewB), TO(followFiles, compare)},
        {FROM(sgLoadInDataSetPage, _dataSetViewA), TO(onDataset_A_Dropped, compare)},
        {FROM(sgLoadInDataSetPage, _dataSetViewB), TO(onDataset_B_Dropped, compare)},
        {FROM(sgDataA_Dropped, buttonA), TO(onDataset_A_Dropped, compare)},
        {FROM(sgDataB_Dropped, buttonB), TO(onDataset_B_Dropped, compare)},

        {FROM(sgQAReferenceFileSelected, parts.workflow), TO(onQAReferenceFileSelected, _qaReportView)},
        {FROM(sgReferenceFileSelected, parts.workflow), TO(onReferenceFileSelected, _qaReportView)},
    };
}

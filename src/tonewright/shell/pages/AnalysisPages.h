#pragma once

#include "records/DisplayQAReferenceInfo.h"
#include "records/TestChartInfo.h"
#include "shell/PageGroup.h"

class DataAnalysisModel;
class DataAnalysisView;
class DataSetView;

// The pages that compare two files, and the report that ends the verification of a printer, a display or a projector.
class AnalysisPages : public PageGroup {
public:
    explicit AnalysisPages(const WindowParts& parts);
    ~AnalysisPages() override;

    // For the groups that verify. They tell it when their workflow begins, and wire their pages to it.
    DataAnalysisView& qaReport() const { return *_qaReportView; }

    QList<StepPage> steps() const override;
    QList<WorkflowStart> workflows() const override;
    QList<Wire> wires(const WindowParts& parts) override;

private:
    DisplayQAReferenceInfo _displayQA;
    TestChartInfo _comparedFiles; // their title and calibration standards
    const std::unique_ptr<DataAnalysisModel> _qaReportModel;
    const std::unique_ptr<DataAnalysisModel> _dataAnalysisModel;
    const std::unique_ptr<DataAnalysisView> _qaReportView;
    const std::unique_ptr<DataAnalysisView> _dataAnalysisView;
    const std::unique_ptr<DataSetView> _dataSetViewA;
    const std::unique_ptr<DataSetView> _dataSetViewB;
};

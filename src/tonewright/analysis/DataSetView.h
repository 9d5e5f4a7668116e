#pragma once

#include "analysis/LabDataMapper.h"
#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class DataAnalysisModel;
class SampleChart;
namespace Ui {
class DataSetForm;
}

// The page of one of the two data sets that are compared: its file, its patches, and the choice of its measurement
// condition. It asks for a file, but reads none.
class DataSetView : public QWidget {
    Q_OBJECT

public:
    DataSetView(DataAnalysisModel* model, DataSetType set);
    ~DataSetView() override;

    void reset() { emit sgWorkflowStepSetGreen(step(), false); }

public slots:
    void onImportButtonPressed(eWorkflowStep pressedAt);

signals:
    void sgFollowFiles(); // before they are shown
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgUpdateMetaInfo(const QString& patchCount);
    void sgLoadInDataSetPage(const QString& path);

private:
    eWorkflowStep step() const { return _set == DataSet_A ? WorkflowStep_DataSetA : WorkflowStep_DataSetB; }
    void onUpdateView();
    void showConditions();

    const std::unique_ptr<Ui::DataSetForm> ui;
    DataAnalysisModel* const _model;
    const DataSetType _set;
    SampleChart* _chart = nullptr;
};

#pragma once

#include "records/ControlWedgeTypes.h"
#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class ReferenceQASettingsModel;
class SampleChart;
namespace Ui {
class PatchWedgeForm;
}

// The first page of printer verification: which control wedge is printed.
class PatchWedgeView : public QWidget {
    Q_OBJECT

public:
    explicit PatchWedgeView(ReferenceQASettingsModel* model);
    ~PatchWedgeView() override;

    void initializeControlWedgeType(); // a workflow begins, with a wedge that can be judged at once

public slots:
    void onUpdateView();

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgUpdateMetaInfo(const QString& patchCount);
    void sgUpdatePageNumInfo(const QString& pageCount);

protected:
    void showEvent(QShowEvent*) override;

private:
    void onWedgeChosen();
    void select(ControlWedgeType type, bool keepInstrument);

    const std::unique_ptr<Ui::PatchWedgeForm> ui;
    ReferenceQASettingsModel* const _model;
    SampleChart* _chart = nullptr;
};

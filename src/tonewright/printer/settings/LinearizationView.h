#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class LinearizationModel;

namespace Ui {
class LinearizationForm;
}

// The last page of the linearization workflow: the measured ramps get a name, and a profiling workflow may follow.
class LinearizationView : public QWidget {
    Q_OBJECT

public:
    explicit LinearizationView(LinearizationModel* model, QWidget* parent = nullptr);
    ~LinearizationView() override;

signals:
    void sgEnableIterativeWorkflow(bool enable);
    void sgMeasurementsStored(const QString& file);
    void sgRebuildAssetView(eWorkflowType type);
    void sgStartIterativeProfileWithProfileName(const QString& path, eWorkflowType type);
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);

public slots:
    void onCreateButtonClicked();
    void onLinearizationMeasurementDropped(const QString& path);
    void onIterativeLinearizationClicked();
    void onClearLinearizationMessage(); // the chart may have changed: what was made of the former one is no result
    void onWorkflowBegun();
    void onWorkflowOpened();

protected:
    void showEvent(QShowEvent* event) override;

private:
    void proposeName();
    void takeResult();
    void showResult();

    const std::unique_ptr<Ui::LinearizationForm> ui;
    LinearizationModel* const _model;
};

#pragma once

#include "display/verification/VerificationMeasurementView.h"

class DisplayUniformityModel;
class GridWidget;
class QComboBox;

// Starts the run over the grid, shows what it found, and saves every complete one.
class DisplayUniformityMeasurementView : public VerificationMeasurementView {
    Q_OBJECT

public:
    DisplayUniformityMeasurementView(DisplayUniformityModel& model, FullScreenStackedWidget& run);

    void onImportButtonPressed(eWorkflowStep step); // for files that hold white only; the window has no button for it

signals:
    void sgRebuildAssetView(eWorkflowType type);

protected:
    void onUpdateView() override;
    QString objection() const override;
    void preStartMeasurement() override;
    void onMeasurementsDone(bool success) override;

private:
    DisplayUniformityModel& _model;
    QComboBox* const _greyLevels;
    GridWidget* const _grid;
};

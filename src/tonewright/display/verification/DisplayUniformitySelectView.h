/*
 * Declares the page that chooses display and grid for a uniformity measurement and stores both in
 * a model it doesn't own.
 */
#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class DisplayUniformityModel;
class SampleChart;

namespace Ui {
class DisplayUniformitySelectForm;
}

// Which display is measured for uniformity, and on which grid.
class DisplayUniformitySelectView : public QWidget {
    Q_OBJECT

public:
    explicit DisplayUniformitySelectView(DisplayUniformityModel& model);
    // Defined in the .cpp, where the form is a complete type, as unique_ptr needs to delete it.
    ~DisplayUniformitySelectView() override;

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool isDone);

private:
    void dropMeasurements();
    void showChoice();
    void drawPatchView();

    const std::unique_ptr<Ui::DisplayUniformitySelectForm> ui;
    DisplayUniformityModel& _model;
    int _grid = 0; // the chosen row
    SampleChart* _chart = nullptr;
};

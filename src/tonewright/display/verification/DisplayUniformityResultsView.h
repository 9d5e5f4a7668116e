#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class DisplayUniformityModel;

namespace Ui {
class DisplayUniformityResultsForm;
}

// The display's last uniformity measurement, judged by the user's tolerances: as numbers or as a relief.
class DisplayUniformityResultsView : public QWidget {
    Q_OBJECT

public:
    explicit DisplayUniformityResultsView(DisplayUniformityModel& model);
    ~DisplayUniformityResultsView() override;

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool isDone);
    void sgRebuildAssetView(eWorkflowType type);

protected:
    void showEvent(QShowEvent* event) override;

private:
    void initTolerances();
    void loadUniformityFile();
    void updateResultValues();

    const std::unique_ptr<Ui::DisplayUniformityResultsForm> ui;
    DisplayUniformityModel& _model;
};

#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QGraphicsScene>
#include <QWidget>

#include <memory>

namespace Ui {
class DefinePatchChartForm;
}

// The first page of the workflows that only measure: the instrument, and the chart's rows and columns, which the user
// states or a file brings. The chart is that of the workflow at work.
class DefinePatchChartView : public QWidget {
    Q_OBJECT

public:
    DefinePatchChartView();
    ~DefinePatchChartView() override;

public slots:
    void onUpdateView();
    void onDefineChartDropped(const QString& path);
    void onImportButtonPressed(eWorkflowStep step);

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool isGreen);
    void sgMeasurementsStored(const QString& file);
    void sgRebuildAssetView(eWorkflowType type);
    void sgUpdateDeviceView(); // an imported chart may be one for another instrument

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    void setReadOnlyDimensions(bool isReadOnly);
    void onGridChanged();
    void updateFeedraSettings();
    void resizeGrid();

    const std::unique_ptr<Ui::DefinePatchChartForm> ui;
    QGraphicsScene _scene;
    QRectF _fit; // what the view shows of it
};

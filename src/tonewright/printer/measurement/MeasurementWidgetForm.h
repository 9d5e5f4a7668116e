#pragma once

#include "binding/MeasurementDevices.h"
#include "vocabulary/MainFrameEnums.h"
#include "vocabulary/WorkflowEnums.h"
#include "workflow/PageModels.h"

#include <QWidget>

class MeasurementViewBase;

// Knows which view measures a chart. The views are made when first needed and belong to whoever shows them.
class DeviceControllerFactory {
public:
    explicit DeviceControllerFactory(const TestChartInfo& printerChart)
        : _printerChart(printerChart) {}

    MeasurementViewBase* pageForSelectedDevice(); // null for an instrument that measures no charts

private:
    static MeasurementDevice viewedDevice(const TestChartInfo& chart);
    MeasurementViewBase* createView(MeasurementDevice device) const;

    const TestChartInfo& _printerChart;
    QMap<MeasurementDevice, MeasurementViewBase*> _views;
};

// The page of the step "Measurement". It shows the view of the chart's instrument and passes everything on.
class MeasurementWidgetForm : public QWidget, public ChartMeasurementPage {
    Q_OBJECT

public:
    explicit MeasurementWidgetForm(const TestChartInfo& printerChart);

    bool isReadingSheet() const;
    void connectView() override;
    void disconnectView() override;

public slots:
    void onUpdateDeviceView(); // before the page appears, and when the chart may have another instrument
    void onUpdateView();
    void onWorkflowLoaded();

    void onImportButtonPressed(eWorkflowStep step);
    void onSaveButtonPressed(eWorkflowStep step);
    void onMeasurementDropped(const QString& path);
    void onMeasurementsDropped(const QStringList& paths);
    void onProfileDropped(const QString& path);
    void onLoadInMeasurementPage(const QString& path);

signals: // those of the view
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool isGreen);
    void sgRebuildAssetView(eWorkflowType type);
    void sgEnableIterativeWorkflow(bool enable);
    void sgMeasurementInProgress(bool isMeasuring);
    void sgEnableWorkflowButton(eWorkflowButton button, bool enable);
    void sgShowPatchViewerPage(bool show);
    void sgMeasurementTaken(bool success);
    void sgReadingsChanged();
    void sgMeasurementsStored();
    void sgStoredIn(const QString& file);

private:
    void adopt(MeasurementViewBase* view);
    MeasurementViewBase* view(); // also while the page isn't shown; may be null

    DeviceControllerFactory _factory;
    MeasurementViewBase* _view = nullptr;
};

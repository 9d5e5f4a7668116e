#pragma once

#include "instruments/DeviceControllerListeners.h"
#include "printer/charts/TestChartModel.h"
#include "printer/charts/TestChartPrint.h"
#include "vocabulary/MainFrameEnums.h"

#include <QWidget>

class QLabel;
class RowanStyleSliderWidget;

namespace Ui {
class TestChartForm;
}

// The page on which a chart is laid out, printed and saved. It follows its model and the instruments only while it is
// shown. Pages that lay out other charts derive from it and share its form.
class TestChartView : public QWidget, public CorvaneDevice::IDeviceControllerListener {
    Q_OBJECT

public:
    explicit TestChartView(TestChartModel* model, QWidget* parent = nullptr);
    ~TestChartView() override;

    QStringList paginatedTestChartFileNames(const QString& path) const;
    bool testChartTiffExists(const QString& path) const; // any of those

    // While that page is shown in place of this one: a chart whose own instrument isn't there is for one that is.
    void adoptInstrumentsFor(QWidget* page);

public slots:
    virtual void onUpdateView();
    void onUpdateColorPatchesView();

    void onTestChartDropped(const QString& path);
    void onProfileDropped(const QString& path);
    void onLoadInTestChartPage(const QString& path);
    void onImportButtonPressed(eWorkflowStep step);
    void onSaveButtonPressed(eWorkflowStep step);
    virtual void onSaveAsImageButtonPressed();
    void onPrintButton_clicked();
    void onPageSetupButton_clicked();

signals:
    void sgRebuildAssetView(eWorkflowType type);
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool green);
    void sgUpdatePageNumInfo(const QString& pageCount);
    void sgEnableWorkflowButton(eWorkflowButton button, bool enabled);
    void sgUpdatePatchWedgeView();

protected:
    using DeviceController = CorvaneDevice::DeviceController;

    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

    // --- Instruments
    virtual void registerListeners();
    virtual void unRegisterListeners();
    virtual void deviceBecameOnline(DeviceController* controller);
    virtual void deviceBecameOffline(DeviceController* controller);
    virtual void adoptGeneration(DeviceController*) {} // for the other page: the chart's kind of instrument is there
    virtual void updateDeviceControls();
    virtual MeasurementDevice measurementDevice(DeviceController* controller);

    void deviceControllerDidChangeStep(DeviceController* controller, int step) override;
    void deviceControllerDidReceiveMeasurement(DeviceController*,
                                               const std::vector<CorvaneDevice::Measurement>&) override {}
    void deviceControllerDidBeginCalibration(DeviceController*) override {}
    void deviceControllerDidFinishCalibration(DeviceController*, bool, int) override {}
    void deviceControllerDidChangeMode(DeviceController*, const std::string&) override {}
    void deviceControllerDidChangeCalibrationStatus(DeviceController*, int) override {}
    void deviceControllerDidReceiveError(DeviceController*, int) override {}
    void deviceControllerDidChangeAttributes(DeviceController*, const std::map<std::string, std::string>&) override {}
    void deviceControllerDidDevicesChanged(DeviceController*) override {}

    // --- Controls
    virtual void initializeDeviceTypeComboBox();
    virtual void initializePaperFormatComboBox();
    virtual void updatePageControls();
    virtual void refreshPixmap();
    void updateShowLegacyMode(MeasurementDevice device);
    void showCustomPaperControls(bool show);
    void updateWidthWarningLabel(double width);
    void updateHeightWarningLabel(double height);
    void updateWarningLabels(); // for the sizes that the model has

    // --- Image files
    virtual bool saveTestChartImage(const QString& path, TestChartImageFileFormat format);
    virtual QString getSaveAsFilters();

    const std::unique_ptr<Ui::TestChartForm> ui;
    TestChartModel* const _model;
    QList<MeasurementDevice> _connectedDevices; // as they came while the page listened
    QLabel* const _previewLabel;
    bool _deviceConnected = false;
    bool _listensForOther = false;
    MeasurementDevice _currentDevice = MeasurementDevice_None; // that the page gave the model last

private:
    void adoptNoMore(QObject* page);
    void initPage();
    void connectInstrumentControls();
    void connectPaperControls();
    void connectPatchControls();

    // A setting of the layout by the user, who may rather keep the chart as it is on paper.
    template<class Change>
    void changeLayout(Change change) {
        _model->mayChangeLayout() ? change() : onUpdateView();
    }
    void chooseDevice(const QString& name);
    void chooseMeasurementMode(eMeasurementMode mode);
    void applyModeOffset();

    void updateInstrumentControls();
    void updateLightsWarning();
    void updateBarcodeWarning();
    void updatePaperControls();
    bool updatePatchControls();
    void updateUnitControls();
    void showLength(RowanStyleSliderWidget* slider, double value, double least, double most);
    QString unitName() const;

    void print();
    QString askForImageFile();
    void finishLoading();

    TestChartPrint _testChartPrint;
    bool _isPrinting = false;
    QList<std::pair<DeviceController*, int>> _stepsWhilePrinting; // which count afterwards
};

#pragma once

#include "display/measurement/BaseDisplayMeasurementView.h"
#include "vocabulary/WorkflowEnums.h"

#include <memory>

class ColorChart;
class DisplayMeasurementModel;
class FullScreenStackedWidget;
class QAbstractButton;

namespace Ui {
class DisplayMeasurementForm;
}

// The page from which a display is measured. It helps the user to get the instrument ready, lets him choose what is
// adjusted on the monitor first, starts the run, and shows the patches with what was measured.
class DisplayMeasurementView : public BaseDisplayMeasurementView {
    Q_OBJECT

public:
    // The model and the full-screen pages stay the caller's.
    DisplayMeasurementView(DisplayMeasurementModel* model, FullScreenStackedWidget* pages);
    ~DisplayMeasurementView() override;

    void registerDeviceListeners() override;
    void unregisterDeviceListeners() override;
    QPushButton* getCalibrationButton() override;

    void fireEnableSaveButton();
    void afterMeasurementLoaded(const QString& title);

signals:
    void sgBegun(); // a run: what was measured before binds nobody any more
    void sgEnableSaveButton(bool isEnabled);
    void sgRebuildAssetView(eWorkflowType type);
    void sgStoredIn(const QString& file); // what was measured is there, too
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);

public slots:
    void onUpdateView();
    void onSetPageTitle(const QString& title); // a workflow's
    void onMeasurementsPrepared();             // from now on the run replaces what was measured
    void onMeasurementsDone(bool success);     // of any page's run
    void onMeasurementsGivenUp();              // the display gets its own curves back

    // --- Files
    void onDisplayMeasurementsDropped(const QString& path);
    bool onIccProfileDropped(const QString& path);      // false when it can't be used here
    void onDisplayPatchSetDropped(const QString& path); // the record has other patches now
    void onLoadInDisplayMeasurementPage(const QString& path);
    void onImportButtonPressed(eWorkflowStep step);
    void onSaveButtonPressed(eWorkflowStep step);

    // --- The instrument
    void onDeviceOnline(bool online);
    void onDeviceModeChanged(const QString& mode) override;
    void onDeviceCalibrationChanged(bool calibrated);

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private slots:
    void on_chbAcceleratedMode_stateChanged(int state);
    void on_btnRecalibrate_clicked();
    void on_btnStartMeasurement_clicked();

private:
    void initPage();
    void showInstrumentRows();
    void showAdjustment();
    void updateAdjustment(); // when the user has chosen something else
    bool isChosen(const QAbstractButton* adjustment) const;
    bool checkUSBConnection();
    void drawPatches();
    void resizeView();
    bool beginMeasuring();
    bool load(bool (DisplayMeasurementModel::*read)(const QString&), const QString& path, const QString& failure);

    const std::unique_ptr<Ui::DisplayMeasurementForm> ui;
    DisplayMeasurementModel* const _model;
    FullScreenStackedWidget* const _pages;
    ColorChart* const _chart;
    QString _adjustedDisplay; // that the choice of adjustments is for
    bool _isListening = false;
    bool _isMeasuring = false; // a run that was started here
};

#pragma once

#include "vocabulary/DisplayInfo.h"
#include "workflow/LoadCalibrationWorkflow.h"

#include <QWidget>

#include <memory>
#include <optional>

class BaseDisplayController;

namespace Ui {
class LoadCalibrationForm;
}

// Sends a calibration that was stored with a profile back into the monitor. Its model is the LoadCalibrationWorkflow.
class LoadCalibrationView : public QWidget {
    Q_OBJECT

public:
    LoadCalibrationView();
    ~LoadCalibrationView() override;

    void endLoading(); // for good: the signal doesn't come any more

signals:
    void sgLoadingEnded(); // well or not; the profile that was found is in place

protected:
    void hideEvent(QHideEvent* event) override;

private slots:
    void on_displaySelectorWidget_displaySelected(const DisplayInfo& display);
    void on_cbxCalPreset_activated(int index);
    void on_cbxCalFile_activated(int index);
    void on_btnLoadCalibration_clicked();

private:
    void clearView();
    void enableUserControls(bool enable);
    void onConnectionFinished(bool succeeded);
    void loadCalibrationFiles();
    void loadCalibrationStart();
    void loadCalibrationCancel();
    void onLoadCalibrationFinished(bool succeeded, const QString& message);

    const std::unique_ptr<Ui::LoadCalibrationForm> ui;
    BaseDisplayController* _sending = nullptr; // until it has reported the end
    LoadedCalibration _sent;                   // last
    bool _isCanceling = false;
    std::optional<DisplayInfo> _chosenMeanwhile;
};

/*
 * Extends the shared profile page by overriding its steps, and passes the state of the build on
 * through signals. Progress is polled between onRunProgressTimer(true) and the end of the build,
 * and the finish handler then marks the steps or explains what went wrong. The calibration
 * standard is only kept here for others to read.
 */
#pragma once

#include "profile/HotFolderProfilePage.h"

#include <QTimer>

// The last page of the printer workflows: builds the profile, shows its gamut beside others, and leads on to its
// optimisation or its proof.
class PrinterIccProfileView : public HotFolderProfileView {
    Q_OBJECT

public:
    explicit PrinterIccProfileView(HotFolderProfileModel* model, QWidget* parent = nullptr);

    bool loadNewProfile(const QString& path, bool reset) override;
    eDeviceCalibrationStandard measurementCalibration() const { return _measurementCalibration; } // of what is built

    void onUpdateView() override;
    void onResetView() override;
    void onWorkFlowTypeChanged() override;
    void onProfileLoaded() override;
    void onRunProgressTimer(bool run) override;
    void on_cancelProfileButton_clicked() override;
    void on_compareProfileButton_clicked() override;
    void on__enableCxfChk_clicked(bool checked) override;

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgRebuildAssetView(eWorkflowType type);

public slots:
    void onHoleySwatchClicked() { goOnWith(WorkflowType_SwatchbayProof); }
    // Until this is called, measurementCalibration() returns CalibrationStandard_Unset.
    void onSetMeasurementCalibration(eDeviceCalibrationStandard standard) { _measurementCalibration = standard; }

private:
    // Takes the error text as well, unlike the base class's method of this name, which it calls.
    void onProfileCreationFinish(bool result, const QString& error, int status);
    static void explain(const QString& error, int status);
    void showWhereToChooseIt();
    void markSteps(bool isMade);
    void onTimeout();

    QTimer _progressTimer;
    eDeviceCalibrationStandard _measurementCalibration = CalibrationStandard_Unset;
};

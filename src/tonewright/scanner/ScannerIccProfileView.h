#pragma once

#include "scanner/ScannerIccProfileModel.h"

// Has the scanner's profile made, and shows how well it fits the target and what looks wrong with the scan.
class ScannerIccProfileView : public HotFolderProfileView {
    Q_OBJECT

public:
    explicit ScannerIccProfileView(ScannerIccProfileModel* model);

    void setProfileModel(IccProfileModel* model) override; // throws for one that isn't a scanner's

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool isGreen);

public slots:
    void onUpdateView() override;
    void onResetView() override;
    void on_createProfileButton_clicked() override;
    void on_cancelProfileButton_clicked() override {} // the build runs to its end

protected:
    void showEvent(QShowEvent* event) override;
    void showProfileResults() override;
    void followFiles() override;

private:
    void onBuildFinished(bool result, const QString& lastError, int status);
    void showStatistics();
};

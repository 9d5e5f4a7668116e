#pragma once

#include "profile/IccProfileView.h"

#include <QPixmap>

class DisplayIccProfileModel;
class QAbstractButton;
class QLabel;

// The last page of the display workflows: have the profile made, then see what was achieved, the curves that the video
// card got, and pictures as they looked before and look now.
class DisplayIccProfileView : public IccProfileView {
    Q_OBJECT

public:
    explicit DisplayIccProfileView(DisplayIccProfileModel* model, QWidget* parent = nullptr);

    bool loadNewProfile(const QString& path, bool reset) override;
    void recallProfile(const QString& path) override;

signals:
    void sgEnableDisplayQA(bool enable); // there is a new profile to verify
    void sgMeasurementsStored(const QString& profile);
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgRebuildAssetView(eWorkflowType type);

public slots:
    void onCreateAndSaveProfile() override;
    void onProfileCreationFinish(bool result, const QString& lastError, int status);
    void onWorkFlowTypeChanged() override;
    void onProfileLoaded() override;
    void onUpdateView() override;
    void onChromaticityCoordinatesChanged(bool isUPrimeVPrime) override;

    void on_cancelProfileButton_clicked() override {} // the build of a display profile runs to its end
    void on_compareProfileButton_clicked() override;
    void on__enableCxfChk_clicked(bool checked) override;

    // --- What the right-hand side shows
    void on_gamutButton_clicked() override;
    void on_lutsButton_clicked() override;
    void on_baButton_clicked() override;
    void on_resultsButton_clicked() override { showProfileResults(); }

    // --- Pictures before and after
    void on_afterButton_toggled(bool checked) override;
    void on_cbPreviewImages_activated(int index) override;
    void on_btnLoadImage_clicked() override;
    void on_btnRestoreImage_clicked() override;

    // --- Reminder and ambient light
    void on_cbProfileReminder_activated(int index) override;
    void on_cbAmbientMonitorMode_activated(int index) override;
    void on_cbMonitorInterval_activated(int index) override;
    void on_ambientMonitoringButton_clicked(bool checked) override;

protected:
    void resizeEvent(QResizeEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void showProfileResults() override;

private:
    void showView(QWidget* page, QAbstractButton* button);
    void updateLutsGraph();
    void followFiles() override;
    void takeProfileName();
    void showProfileName() override;
    void showMonitoring();

    void populatePreviewImages();
    bool showImage(const QString& path);
    void takeImage(const QString& path); // of the user's own
    void placeNotes();
    void placeLegend(bool isWide);
    void resizePage();

    DisplayIccProfileModel* const _model;
    QPixmap _image;
    QLabel* const _imageLabel;
    QLabel* const _usedNote;
    QLabel* const _keptNote;
    QLabel* const _trayNote;
};

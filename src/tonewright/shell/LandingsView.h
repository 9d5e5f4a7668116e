#pragma once

#include "shell/AutoUpdater.h"

#include <QMap>
#include <QWidget>

#include <memory>

namespace Ui {
class LandingsViewForm;
}

// Whether new versions can be looked for.
enum eUpdateStatus : int { UpdateStatus_Failed = 0, UpdateStatus_Initialized = 1 };

// The start page. Here the user chooses between basic and advanced mode and the instrument that displays are measured
// with, looks for updates and finds help.
class LandingsView : public QWidget {
    Q_OBJECT

public:
    explicit LandingsView(QWidget* parent = nullptr);
    ~LandingsView() override;

    void setUpdateStatus(eUpdateStatus status);

signals:
    void sgEasyModeButtonToggled(bool checked);
    void sgProModeButtonToggled(bool checked);

public slots:
    // The first instrument that is connected becomes the default, unless the user has chosen one.
    void onDisplayDeviceConnected(const QString& deviceName); // the device framework's name

    void onEasyModeButtonToggled(bool checked);
    void onProModeButtonToggled(bool checked);
    void on_cboDefaultDisplayDevice_currentIndexChanged(int deviceIndex);
    void on__deviceApplicationSettings_clicked(bool checked);
    void on__appInfoButton_clicked(bool checked);
    void on__checkForUpdatesCkb_clicked(bool checked);
    void on__btnCheckUpdate_clicked(bool);
    void on__preferencesButton_clicked();
    void on__trainingVideoBtn_clicked(bool);
    void on__onlineInfoBtn_clicked(bool);

protected:
    void showEvent(QShowEvent* event) override;

private:
    struct Instruments;

    void initPictures();
    void initPanels();
    void setupHelpVideos();

    void loadDeviceChoices();
    void setDefaultDisplayDeviceFromSettings();
    void setDeviceIcon(int deviceIndex);

    QString pickVideo(const QStringList& titles);
    void launchVideo(const QString& video);

    const std::unique_ptr<Ui::LandingsViewForm> ui;
    AutoUpdater _updater;
    eUpdateStatus _updateStatus = UpdateStatus_Failed;
    bool _checkForUpdates = false;  // at every start
    QMap<QString, QString> _videos; // by title
    bool _choicesLoaded = false;
    std::unique_ptr<Instruments> _instruments;
};

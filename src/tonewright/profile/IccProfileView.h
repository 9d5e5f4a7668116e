#pragma once

#include "colour/Patch.h"
#include "profile/IccProfileModel.h"
#include "workflow/PageModels.h"

#include <QList>
#include <QPointer>
#include <QString>
#include <QWidget>

#include <array>
#include <memory>
#include <vector>

class EditProfileList;
class GamutDescription;
class QPushButton;

namespace Ui {
class IccProfileForm;
}

// The last page of every profiling workflow: name the profile, choose where it goes, have it made, look at its gamut
// beside others. Derived pages add what their kind of profile needs; for the widgets they include
// "profile/ui_IccProfileForm.h".
//
// The form's signals are bound by name when this class is made. So a derived page overrides the slots below and
// declares no on_..._... slots of its own.
class IccProfileView : public QWidget, public ProfilePage {
    Q_OBJECT

public:
    // The model must outlive the page.
    explicit IccProfileView(IccProfileModel* model, QWidget* parent = nullptr);
    ~IccProfileView() override;

    IccProfileModel* profileModel() const override { return _model; }
    virtual void setProfileModel(IccProfileModel* model); // another one from now on
    int heightForWidth(int width) const override;

    // --- For whoever leaves the workflow
    bool isDataComplete() const override;
    bool isProfileSaved() const override { return _profileStarted; } // a build was started here
    void clearProfileSaved() { _profileStarted = false; }
    QString profilePath() override;
    void recallProfile(const QString& path) override;
    void recallName(const QString& formerPath) override { _model->followName(formerPath); }

    // --- Compared profiles. Their places, 0 to 3, are kept by the list dialog.
    virtual bool loadNewProfile(const QString& path, bool reset); // false when it can't be shown
    void removeGamut(int position);                               // counted in places taken
    void setEnableStatusGamutDisplayButtons();
    QPushButton* gamutButton(int slot) const { return _gamutButtons[slot]; }

signals:
    void sgUpdateProgressValue(int value); // -1 ends the progress
    void sgRunProgressTimer(bool run);     // the main window locks itself meanwhile
    void sgUpdateMetaInfo(QString info);
    void sgEnableIterativeWorkflow(bool enable); // what follows on a new profile

public slots:
    void onCreateAndSaveProfile() override;
    virtual void onProfileLoaded();
    virtual void onWorkFlowTypeChanged();
    virtual void onResetView();
    virtual void onReadyToMakeProfile(bool ready);
    virtual void onRunProgressTimer(bool) {}
    virtual void onChromaticityCoordinatesChanged(bool) {}
    void onUpdateGamutGraph();
    virtual void onUpdateView();

    // Bound to the form. Those that do nothing belong to controls that only some pages show.
    virtual void on_createProfileButton_clicked() { onCreateAndSaveProfile(); }
    virtual void on_cancelProfileButton_clicked();
    virtual void on_compareProfileButton_clicked() {}
    virtual void on_gamutButton_clicked() {}
    virtual void on_lutsButton_clicked() {}
    virtual void on_baButton_clicked() {}
    virtual void on_resultsButton_clicked() {}
    virtual void on_btnLoadImage_clicked() {}
    virtual void on_btnRestoreImage_clicked() {}
    virtual void on_afterButton_toggled(bool) {}
    virtual void on_cbPreviewImages_activated(int) {}
    virtual void on__enableCxfChk_clicked(bool checked);
    virtual void on_cbHotFolder_activated(int index);
    virtual void on_btnHotFolferPlus_clicked();
    virtual void on_btnHotFolferMinus_clicked();
    virtual void on_cbAmbientMonitorMode_activated(int) {}
    virtual void on_cbProfileReminder_activated(int) {}
    virtual void on_ambientMonitoringButton_clicked(bool) {}
    virtual void on_cbMonitorInterval_activated(int) {}
    void on_profileNameLineEdit_editingFinished();
    void on_profileNameButton_clicked();
    void on_profileVersionButton_clicked();
    void on_profileDistributionButton_clicked();
    void on_userLevelCheckBox_stateChanged(int state);
    void on_systemLevelCheckBox_stateChanged(int state);
    void on__yellowButton_toggled(bool checked) { displayButtonToggled(0, checked); }
    void on__magentaButton_toggled(bool checked) { displayButtonToggled(1, checked); }
    void on__blackButton_toggled(bool checked) { displayButtonToggled(2, checked); }
    void on__cyanButton_toggled(bool checked) { displayButtonToggled(3, checked); }
    void on__openEditGamutListButton_clicked();

protected:
    void showEvent(QShowEvent* event) override;

    virtual void followFiles();          // the page's profile, and those that it was made from, as they are by now
    virtual void showProfileName() {}    // which has changed
    void showDisplayControls(bool show); // what only display profiles have
    virtual QString objectionTo(const QString& name) const; // why no profile can have it; empty for none
    void setNameText(const QString& name);
    void selectNameText();
    virtual void showProfileResults() {}
    virtual void updateRemoveItemUI() {} // the button that removes a hot folder
    virtual void checkWriteAccess();
    bool canWriteToHotFolder() const;

    // --- After a build. Derived pages connect the model's sgProfileCreationFinish to a slot of their own, which calls
    // the first and, when okToDisplay() is false, the last.
    void onProfileCreationFinish(bool result, int status);
    static bool okToDisplay(bool result, int status); // there is a profile
    static void giveErrorForStatus(const QString& lastError, int status, const QString& advice = {});

    // Adds a profile's gamut in the first free place; after a reset that is the first one. False without a gamut.
    bool createNewGamut(const QList<YKCT::Patch>& patches, bool hasMeasurements, const QString& profilePath,
                        bool reset);
    void setVisableGamutDisplayButtons(bool visible);
    EditProfileList& profileList() { return *_profileList; }

    const std::unique_ptr<Ui::IccProfileForm> ui;

private:
    void loadPictures();
    bool confirmStart();
    void showReadiness();
    void checkName(const QString& name);
    bool takeName();
    void showStartButtons();
    void followName(const QString& formerPath);
    void showGamuts();
    void followGamuts();
    void clearGamuts();
    void displayButtonToggled(int slot, bool visible);

    QPointer<IccProfileModel> _model; // a workflow's own model goes with it
    std::unique_ptr<EditProfileList> _profileList;
    std::array<QPushButton*, 4> _gamutButtons{};
    std::vector<std::unique_ptr<GamutDescription>> _gamuts; // in the order of the places taken, then the page's own
    QString _objection;                                     // to the name that the field shows
    bool _profileStarted = false;
};

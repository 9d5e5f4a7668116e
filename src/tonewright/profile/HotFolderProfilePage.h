#pragma once

#include "profile/IccProfileView.h"

class QBoxLayout;
class QLabel;

// A profile page whose profile also goes into a folder that another program watches, a RIP for instance. All such pages
// share one list of folders.
class HotFolderProfileModel : public IccProfileModel {
    Q_OBJECT

public:
    QStringList getHotFolder() const; // the first entry is "None"
    QString getHotFolderSelection() const override;
    bool shouldAllowToRemoveHotFolderSelection() override;
    void setHotFolderSelection(const QString& folder);
    void addNewHotFolder(const QString& folder);
    void removeNewHotFolder(const QString& folder);

    bool isAmbientMonitoringControlVisible() override { return false; }

signals:
    void sgUpdateView();
};

class HotFolderProfileView : public IccProfileView {
    Q_OBJECT

public:
    explicit HotFolderProfileView(HotFolderProfileModel* model, QWidget* parent = nullptr);

    void onUpdateView() override;
    void on_cbHotFolder_activated(int index) override;
    void on_btnHotFolferPlus_clicked() override;
    void on_btnHotFolferMinus_clicked() override;

public slots:
    void onIterativeProfileClicked() { goOnWith(WorkflowType_PrinterProfileOptimization); }

signals:
    void sgStartIterativeProfileWithProfileName(const QString& path, eWorkflowType type);

protected:
    void showProfileName() override { showSavedNote(_advice); }
    void goOnWith(eWorkflowType type); // with the profile that was made last
    // Says under which name the page's profile is saved, and what to do with it. Gone while there is none.
    void placeSavedNote(QBoxLayout* column, int place);
    void showSavedNote(const QString& advice);
    void updateRemoveItemUI() override;
    void checkWriteAccess() override;

private:
    HotFolderProfileModel& folders() const;

    QLabel* const _savedNote;
    QString _advice;
};

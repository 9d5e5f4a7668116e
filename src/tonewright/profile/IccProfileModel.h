#pragma once

#include "colour/Patch.h"
#include "foundation/RememberedFile.h"
#include "gamut/GamutMesh.h"
#include "vocabulary/WorkflowEnums.h"

#include <QList>
#include <QObject>
#include <QStringList>
#include <QTimer>

#include <memory>

class CreateProfileThread;

// Saves the state of a calibrated monitor beside its profile. The controllers of monitors do it.
class CalibrationSaver {
public:
    virtual bool isSaveCalibrationSupported() = 0;
    virtual bool setCalibrationPath(const QString& folder) = 0;
    virtual bool saveCalibration(const QString& profilePath) = 0;

protected:
    ~CalibrationSaver() = default;
};

class CalibrationSaverSource {
public:
    virtual CalibrationSaver* ofCurrentDisplay() = 0; // may be null

protected:
    ~CalibrationSaverSource() = default;
};

// The last page of every profiling workflow, without its widgets: the profile's name and where it goes, its build on a
// thread of its own, and the gamut of the result. What is built, and from what, is the derived model's.
class IccProfileModel : public QObject {
    Q_OBJECT

public:
    // What sgProfileCreationFinish reports beside the colour engine's statuses.
    enum CreationStatus : int {
        CreationStatus_Saved = 0,
        CreationStatus_NotSavedEverywhere = 1,
        CreationStatus_CalibrationNotSaved = 53, // but the profile. Without a profile: the user stopped the build
        CreationStatus_Overexposed = 79,         // the scan was; the profile is saved, but counts as not made
    };

    IccProfileModel();
    ~IccProfileModel() override; // waits for a build

    // --- The name
    virtual void resetProfileName() = 0;
    virtual void setProfileName(const QString& name) = 0;
    virtual QString getProfileName() = 0;
    QString getInitialProfileName(const QString& name) const;  // what to propose
    bool isProfileNameTaken(const QString& name);              // in one of the chosen folders, or by another display
    virtual bool isAnothersProfile(const QString& name) const; // of a display that it isn't made for

    // --- Where the profile goes. The states are those of check boxes.
    void saveToSystemFodler(int state);
    void saveToUserFolder(int state);
    bool loadToSystemFolder() const;
    bool loadToUserFolder() const;
    virtual bool showOptionToSaveToUserFolder() { return true; }
    virtual QString getHotFolderSelection() const = 0;        // the "None" entry stands for no folder
    virtual bool shouldAllowToRemoveHotFolderSelection() = 0; // whether there is one

    // --- Building
    virtual void setWorkflowType(); // a workflow of this page's kind begins
    // What the user has to do before there is all that the profile is made of; empty for nothing. The page says it.
    virtual QString missingData() = 0;
    bool isDataComplete() { return missingData().isEmpty(); }
    QString missingStep(); // that, or a place for the profile
    bool isAllowedToMakeProfile();
    virtual bool isAllowedToOptimizeProfile(QString& /*reason*/) { return true; }
    virtual void notifyReadyToMakeProfile();
    // Prepares the build. Derived models call this first, then start profileThread() with profileTempOutputPath().
    virtual void createProfile(const QString& name);
    void onCancelProfileCreation(); // printer profiles only; others run to their end
    bool isProfileCreationInProgress() const { return _inProgress; }
    int printerProgress() const; // in percent; -1 while the engine builds none
    const QString& profileTempOutputPath() const { return _temporaryPath; }

    // --- The page's profile: the last one made or opened; empty for none
    const QString& getLastProfileCreatedFileName() const { return _profile.path(); }
    QString profileFile() const;                    // to open it; empty when it isn't there
    bool mayBeTaken() const { return _mayBeTaken; } // by the program that watches its folder
    // It may have another name by now. One that was deleted or made anew is the page's no more, nor is one of files
    // that were made anew. One that was taken from its hot folder still is.
    virtual void followProfile();
    // Also the name for the next one follows, unless another was typed. The path is the one that it had.
    void followName(const QString& formerPath);
    virtual bool haveSourcesChanged() { return false; }
    void loadProfile(const QString& path);
    void takeProfile(const QString& path); // which belongs to all that the pages show

    // --- What is behind the profile
    virtual int getNumberOfPatches() = 0;
    virtual bool getHasMeasuredColor() = 0;
    virtual QList<YKCT::Patch> getTestChartPatches() = 0;
    virtual bool isCxfDataEnabled() const { return false; } // the profile carries the measurements
    virtual void setCxfDataEnabled(bool) {}
    virtual bool isAmbientMonitoringControlVisible() = 0;

    // --- The gamut of the page's profile, or the measured colours as points.
    GamutMesh get3DVerticesAndFaces();
    GamutMesh getVerticesFromMeasurements();

signals:
    void sgBuilding(bool builds); // what the profile is made of, its name and its places are settled meanwhile
    void sgProfileCreationFinish(bool result, QString lastError, int ykStatus);
    void sgReadyToMakeProfile(bool ready);
    void sgWorkFlowTypeChanged();
    void sgUpdateGamutView();
    void sgResetView(); // back to the page before creation
    void sgProfileLoaded();
    void sgProfileRenamed(QString formerPath);
    void sgAnimateUpdate(eWorkflowStep step);
    void sgUpdateIndependentTitleString(QString title);

public slots:
    void onProfilingThreadFinished(bool result, int status);
    virtual void onTestChartInfoUpdated();

protected:
    static QString fileNameOf(const QString& name);                      // which may come from a document
    CreateProfileThread* profileThread() const { return _thread.get(); } // of the current build

private:
    QStringList chosenPlaces(const QString& fileName);
    void setProfile(const RememberedFile& profile);
    int keepProfile(int status);
    void setBuilding(bool builds);
    bool saveCalibration() const;

    RememberedFile _profile;
    bool _mayBeTaken = false;
    QString _temporaryPath;
    QStringList _places; // where the profile that is being built goes
    bool _inProgress = false;
    QTimer _cancelling; // a build that has yet to begin
    std::unique_ptr<CreateProfileThread> _thread;
};

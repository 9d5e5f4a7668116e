#pragma once

#include "foundation/RememberedFile.h"
#include "profile/IccProfileModel.h"
#include "records/AmbientLightReminderPeriod.h"
#include "records/DisplayEnums.h"
#include "records/DisplayProfileOptionsInfo.h"

#include <QMap>
#include <QPixmap>

class DisplayMeasurementInfo;

// Makes the profile of a display, installs it, and says what was achieved.
class DisplayIccProfileModel : public IccProfileModel {
    Q_OBJECT

public:
    // As texts for the page
    struct WhitePoint {
        QString temperature;
        QString xy;
        QString uv;
    };
    struct Results {
        WhitePoint whitePoint;
        QList<double> whitePointxy; // empty without a result
        QString blackLuminance;
        QString luminance;
        QString contrastRatio; // to 1
    };

    DisplayIccProfileModel(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements);

    // --- The name and the build
    void setWorkflowType() override;
    void resetProfileName() override;
    void setProfileName(const QString& name) override;
    QString getProfileName() override;
    bool isAnothersProfile(const QString& name) const override;
    QString missingData() override;
    void createProfile(const QString& name) override;
    void followProfile() override;
    bool isInUse(); // the display has the page's profile, made here for the present targets
    bool isInstalled(const QString& path) const;
    bool isLeftToDesktop() const; // which profile the display uses
    bool isDisplayAway() const;
    void onProfileCreationFinished(); // once there is a profile: installs it and works out the results
    QString getHotFolderSelection() const override { return {}; } // there is none for displays
    bool shouldAllowToRemoveHotFolderSelection() override { return false; }
    int getNumberOfPatches() override;
    bool getHasMeasuredColor() override;
    QList<YKCT::Patch> getTestChartPatches() override;
    bool isCxfDataEnabled() const override;
    void setCxfDataEnabled(bool enabled) override;

    // --- What was aimed at and what was achieved
    bool getTargetWhitePoint(WhitePoint& texts) const;
    bool getTargetWhitePoint(QList<double>& xy) const; // false for the display's own
    QString getTargetBlackLuminance() const;
    QString getTargetLuminance() const;
    QString getTargetContrastRatio() const;
    QString keptByDisplay() const; // whatever was chosen; empty for nothing
    bool computeResults();
    void resetResults();
    Results results() const;
    bool getLuts(double* red, double* green, double* blue) const; // 256 values each, 0 to 255

    // --- Before and after: the former profile of the display that one was made for, and the new one. Whichever display
    // is chosen by now, and whatever profile is looked at, they go onto no other.
    bool isMade() const { return !_made.profile.isEmpty(); }
    bool loadBefore();
    bool loadAfter();
    bool isBeforeProfileValid();
    // A picture as the display's profile, or the linear one, shows it.
    QPixmap transformImage(const QString& path, bool after, bool useLinearProfile);

    // --- Watching the light around the display, and when to profile it again: the user's choice for each display. It
    // is written with the next profile.
    struct MonitorProfile {
        AmbientLightReminderPeriod checkInterval;
        int reminder; // weeks
        eAmbientMonitoringMode ambientMode;
    };
    MonitorProfile& monitoring();
    bool isAmbientMonitoringControlVisible() override;

public slots:
    void onDisplayNameChanged(const QString& name);
    void onDisplayMeasurementsUpdated(const QString& name);

private:
    void proposeProfileName(const QString& name); // or one like it that is free
    QString objection() const;                    // to making the profile: what to do first; empty for none
    bool mayCreateProfile() const;
    bool keepsOwnPrimaries() const; // though others were chosen
    QString beforeProfile();        // empty for none
    bool load(const QString& profile, bool before) const;
    bool isOfPresentTargets() const;
    struct Made {
        RememberedFile profile, former;
        int display = 0;
    };
    struct PreviewImage { // what a picture became through a profile
        QPixmap picture;
        RememberedFile source, profile;
    };

    void updateReminderAndAmbientLightSettings();
    bool isSetByItsMaker() const;
    bool loadIntoMonitor(const QString& path);
    void updateRecord(const QString& key, const QVariant& value);

    DisplayProfileOptionsInfo& _options;
    DisplayMeasurementInfo& _measurements;
    Results _results;
    DisplayProfileOptionsInfo::ProfileAims _madeFor;
    RememberedFile _former; // that the display had when the last build began
    Made _made;             // last, in this workflow
    PreviewImage _before;
    PreviewImage _after;
    QMap<QString, MonitorProfile> _monitoring; // by the display's name
    RememberedFile _usedProfile;               // that the display was given last; empty after a failure
};

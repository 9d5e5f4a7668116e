#pragma once

#include "profile/HotFolderProfilePage.h"
#include "records/ProfileEnums.h"

// The last page of the scanner workflow. Its data are the workflow's; without one there are none.
class ScannerIccProfileModel : public HotFolderProfileModel {
    Q_OBJECT

public:
    void resetProfileName() override { setProfileName({}); }
    void setProfileName(const QString& name) override;
    QString getProfileName() override;

    static eIccProfileVersion storedProfileVersion(); // the user's last choice
    void setProfileVersion(eIccProfileVersion version);

    QString missingData() override;
    void createProfile(const QString& name) override;

    int getNumberOfPatches() override { return getTestChartPatches().size(); }
    bool getHasMeasuredColor() override;
    QList<YKCT::Patch> getTestChartPatches() override;
};

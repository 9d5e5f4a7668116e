#pragma once

#include "files/Cxf3OBCProfileFile.h"
#include "profile/HotFolderProfilePage.h"

// When a printer's profile can be built, what it is called, and the start of its build.
class PrinterIccProfileModel : public HotFolderProfileModel {
    Q_OBJECT

public:
    explicit PrinterIccProfileModel(const PrinterRecords& records);

    using IccProfileModel::setWorkflowType;
    void setWorkflowType(eWorkflowType type, TestChartColorSpace space);

    void resetProfileName() override;
    void setProfileName(const QString& name) override;
    QString getProfileName() override; // or a proposal

    QString missingData() override;
    bool haveSourcesChanged() override;
    bool isAllowedToOptimizeProfile(QString& reason) override;
    void createProfile(const QString& name) override;

    int getNumberOfPatches() override;
    bool getHasMeasuredColor() override;
    QList<YKCT::Patch> getTestChartPatches() override;
    bool isCxfDataEnabled() const override;
    void setCxfDataEnabled(bool enabled) override;

public slots:
    void onTestChartInfoUpdated() override;
    void onInputChanged(); // or maybe not

private:
    bool hasProfileToOptimizeChanged() const;
    QByteArray fingerprint() const;
    bool isOutdated() const;
    void setEasyDefaults(TestChartColorSpace space);

    const PrinterRecords _records;
    QByteArray _madeFrom; // all that the page's profile follows from
    const Cxf3OBCProfileDocuments _obcDocuments;
};

#pragma once

#include "engine/PrinterProfileDocuments.h"
#include "files/Cxf3OBCParametersFile.h"
#include "records/PrinterRecords.h"

class PrinterQAInfo;

// A whole printer workflow: chart, greys, settings and light. It is a workflow's file, or lies inside the profile that
// it builds for a brightened paper. This class is for release 1.0, which builds none.
class Cxf3OBCProfileFile : public Cxf3OBCParametersFile1_1 {
public:
    using Cxf3OBCParametersFile1_1::Cxf3OBCParametersFile1_1;

    // Null for a release that isn't ours.
    static std::unique_ptr<Cxf3OBCProfileFile> readFactory(const QString& path, eCxfReleasedVersion& release);
    static std::unique_ptr<Cxf3OBCProfileFile> factory(const QString& path, eCxfReleasedVersion release);

    using Cxf3OBCParametersFile1_1::loadWorkflow;
    using Cxf3OBCParametersFile1_1::saveWorkflow;
    virtual bool loadWorkflow(const PrinterRecords& records, AttributeMap& attributes, PrinterQAInfo& quality);
    virtual bool saveWorkflow(const PrinterRecords& records, const AttributeMap& attributes);

    // From the chart's M2 spectra with as much of the brighteners' shine as the chosen greys tell; the chart itself
    // stays as it is. True also when the user stopped the build, which the status tells.
    virtual bool saveProfile(const TestChartInfo& chart, const ProfileSettingsInfo& settings,
                             const LightingInfo& lighting, const OBCInfo& obc, _YKProgressControlHandle* progress,
                             RFStatus* status);
};

class Cxf3OBCProfileFile1_1 : public Cxf3OBCProfileFile {
public:
    using Cxf3OBCProfileFile::Cxf3OBCProfileFile;

    using Cxf3OBCProfileFile::loadWorkflow;
    using Cxf3OBCProfileFile::saveWorkflow;
    // The records change only when all could be read.
    bool loadWorkflow(const PrinterRecords& records, AttributeMap& attributes, PrinterQAInfo& quality) override;
    bool saveWorkflow(const PrinterRecords& records, const AttributeMap& attributes) override;
    bool saveProfile(const TestChartInfo& chart, const ProfileSettingsInfo& settings, const LightingInfo& lighting,
                     const OBCInfo& obc, _YKProgressControlHandle* progress, RFStatus* status) override;

private:
    bool saveWorkflowData(TestChartInfo& chart, const OBCInfo& obc, const ProfileSettingsInfo& settings,
                          const AttributeMap& attributes, const LightingInfo& lighting);
    bool correct(QList<YKCT::Patch>& patches, const OBCInfo& obc) const;
};

// While one lives, the colour engine's facade can build profiles for brightened papers.
class Cxf3OBCProfileDocuments final : OBCProfileDocuments {
    bool saveOBCProfile(const QString& path, TestChartInfo& chart, const ProfileSettingsInfo& settings,
                        const LightingInfo& lighting, const OBCInfo& obc, _YKProgressControlHandle* progress,
                        RFStatus* status) override;

    const Provision<OBCProfileDocuments> _provision{*this};
};

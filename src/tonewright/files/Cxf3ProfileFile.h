#pragma once

#include "engine/PrinterProfileDocuments.h"
#include "files/Cxf3MeasurementFile.h"

// The document inside a printer profile: the chart that it was built from, and the settings. This class reads those of
// release 1.0; it is also what the program handles such documents by.
class Cxf3ProfileFile : public Cxf3MeasurementFile1_1 {
public:
    using Cxf3MeasurementFile1_1::Cxf3MeasurementFile1_1;

    // To build the profile at that path; null for a release that isn't ours.
    static std::unique_ptr<Cxf3ProfileFile> factory(const QString& profile, eCxfReleasedVersion release);
    // Of any profile, ours or not; null for a file that is none.
    static std::unique_ptr<Cxf3ProfileFile> readProfileFactory(const QString& profile, eCxfReleasedVersion& release);

    using Cxf3MeasurementFile1_1::load;
    bool load(TestChartInfo& chart, eWorkflowType workflow) override;

    // Builds the profile from the measurements of the chart's selected condition: an ordinary one, whatever the name
    // says. Those corrected for brighteners are Cxf3OBCProfileFile's. True also when the user stopped the build, which
    // the status tells.
    virtual bool saveOBCProfile(TestChartInfo& chart, const ProfileSettingsInfo& settings, const LightingInfo& lighting,
                                _YKProgressControlHandle* progress, RFStatus* status);

    // --- Of a profile that was opened
    bool colorSpace(YKColorSpace& space) const;
    virtual bool isCorvaneProfile() const { return true; }
    QString cxfText() const { return documentText(); } // CxfWrapper reads settings and lighting from it
    // Under which light it was measured, where it doesn't say. Unless that is known, loading asks the user.
    eIlluminationMode knownCondition = IlluminationMode_Unset;

protected:
    QString _profilePath;

private:
    static std::unique_ptr<Cxf3ProfileFile> documentOf(eCxfReleasedVersion release);
    bool open(const QString& profile, const QString& text);

    EngineProfile _profile;
};

class Cxf3ProfileFile1_1 : public Cxf3ProfileFile {
public:
    using Cxf3ProfileFile::Cxf3ProfileFile;

    using Cxf3ProfileFile::load;
    bool load(TestChartInfo& chart, eWorkflowType workflow) override;
    bool saveOBCProfile(TestChartInfo& chart, const ProfileSettingsInfo& settings, const LightingInfo& lighting,
                        _YKProgressControlHandle* progress, RFStatus* status) override;

private:
    bool describe(const TestChartInfo& chart, const ProfileSettingsInfo& settings, const LightingInfo& lighting);
};

// A profile of another program: it has no document, or none that we know.
class Cxf3ExternalProfileFile : public Cxf3ProfileFile {
public:
    using Cxf3ProfileFile::Cxf3ProfileFile;

    using Cxf3ProfileFile::load;
    // The colours of the profile's own table stand in for measurements.
    bool load(TestChartInfo& chart) override;
    bool isCorvaneProfile() const override { return false; }
};

// While one lives, the colour engine's facade can build printer profiles.
class Cxf3ProfileDocuments final : PrinterProfileDocuments {
    bool saveProfile(const QString& path, TestChartInfo& chart, const ProfileSettingsInfo& settings,
                     const LightingInfo& lighting, _YKProgressControlHandle* progress, RFStatus* status) override;

    const Provision<PrinterProfileDocuments> _provision{*this};
};

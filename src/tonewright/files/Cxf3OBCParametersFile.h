#pragma once

#include "files/Cxf3MeasurementFile.h"
#include "files/DocumentIdentifiers.h"

class OBCInfo;

// What a paper's optical brighteners are corrected with: a chart measured in M0 and M2, the greys computed from it, and
// which of them the user chose. It is an .oxf file, or lies inside a profile. This class is for release 1.0.
class Cxf3OBCParametersFile : public Cxf3MeasurementFile1_1, public OBCDocumentIdentifiers {
public:
    using Cxf3MeasurementFile1_1::Cxf3MeasurementFile1_1;

    // Null for a release that isn't ours, and for a profile without a document.
    static std::unique_ptr<Cxf3OBCParametersFile> readFactory(const QString& path, eCxfReleasedVersion& release);
    static std::unique_ptr<Cxf3OBCParametersFile> readProfileFactory(const QString& profile,
                                                                     eCxfReleasedVersion& release);
    static std::unique_ptr<Cxf3OBCParametersFile> factory(const QString& path, eCxfReleasedVersion release);

    using Cxf3MeasurementFile1_1::load;
    using Cxf3MeasurementFile1_1::save;
    bool load(TestChartInfo& chart, OBCInfo& obc); // the records change only when all could be read
    virtual bool save(TestChartInfo& chart, const OBCInfo& obc);

protected:
    virtual bool loadOBCData(const TestChartInfo& chart);
    // After the chart, whose new patches empty the record.
    void fillGrays(OBCInfo& obc, const TestChartInfo& chart) const;

    QList<YKCT::Patch> _grays;

private:
    static std::unique_ptr<Cxf3OBCParametersFile> documentOf(eCxfReleasedVersion release);
    void finishLoad(TestChartInfo& chart, OBCInfo& obc);
};

class Cxf3OBCParametersFile1_1 : public Cxf3OBCParametersFile {
public:
    using Cxf3OBCParametersFile::Cxf3OBCParametersFile;

    using Cxf3OBCParametersFile::save;
    bool save(TestChartInfo& chart, const OBCInfo& obc) override;

protected:
    bool loadOBCData(const TestChartInfo& chart) override;
    bool loadGrays();                                                   // all with M0 and M2, or none
    bool hasGrays() const;                                              // also damaged ones
    bool saveOBCMeasurements(TestChartInfo& chart, const OBCInfo& obc); // fills the document

private:
    bool saveGrays(const TestChartInfo& chart, const OBCInfo& obc);
    bool saveChoices(const OBCInfo& obc);
};

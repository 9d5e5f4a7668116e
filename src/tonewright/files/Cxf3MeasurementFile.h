#pragma once

#include "binding/MeasurementDevices.h"
#include "engine/CxfFile.h"
#include "files/Cxf3PatchSetFile.h"
#include "widgets/SpectralType.h"

#include <optional>

class MeasurementDocumentModel;
class ReferenceDocumentModel;

// Measurements that are compared with others.
struct MeasuredDataSet {
    QList<YKCT::Patch> patches;
    eDeviceCalibrationStandard calibration = CalibrationStandard_Unset;
    YKCT::IlluminationModeList conditions;
    eIlluminationMode selectedCondition = IlluminationMode_Unset; // to begin with
};

// The measurements of a chart: its targets, what was measured under each light, and how. This class reads documents of
// release 1.0; it is also what the program handles measurement documents by.
class Cxf3MeasurementFile : public Cxf3PatchSetFile1_1 {
public:
    static constexpr QLatin1String _measurementIDStr{"Measurement"};
    static constexpr QLatin1String _measurementSpecIDStr{"Measurement_spec"}; // how release 1.0 was measured

    using Cxf3PatchSetFile1_1::Cxf3PatchSetFile1_1;

    // Documents to read, by their release; null for none of ours. A profile's has no file name.
    static std::unique_ptr<Cxf3MeasurementFile> readFactory(const QString& path, eCxfReleasedVersion& release);
    static std::unique_ptr<Cxf3MeasurementFile> readProfileFactory(const QString& profile,
                                                                   eCxfReleasedVersion& release);
    // A document to write. Release 1.0 has none without targets: an Exception is thrown.
    static std::unique_ptr<Cxf3MeasurementFile> factory(const QString& path, bool withTargets,
                                                        eCxfReleasedVersion release);

    using Cxf3PatchSetFile1_1::load;
    virtual bool load(TestChartInfo& chart, eWorkflowType workflow);
    virtual bool load(QList<YKCT::Patch>& patches, AttributeMap& attributes);
    virtual bool load(MeasuredDataSet& set);
    virtual bool save(MeasurementDocumentModel& model, const AttributeMap& attributes);
    // With M0 and M2 or M2 alone, as other programs of the colour engine read it.
    virtual bool save(TestChartInfo& chart);

    // The file of a workflow whose chart this is
    using Cxf3PatchSetFile1_1::loadWorkflow;
    virtual bool saveWorkflow(MeasurementDocumentModel& model, const AttributeMap& attributes);
    virtual bool loadWorkflow(MeasurementDocumentModel& model, AttributeMap& attributes);

    // --- Measurements that the workflow's own are held against, and whose calibration standard they have to follow
    virtual bool loadAnchor(TestChartInfo& chart);    // those inside a profile that is to be optimised
    virtual bool load(ReferenceDocumentModel& model); // those that a print is judged by
    bool finishLoad(ReferenceDocumentModel& model, eDeviceCalibrationStandard standard); // with what was loaded

    // --- Targets and measurements from a profile of whatever program. The patches change only on success.
    // Of the document inside it, in place of the patches.
    static bool loadCxfMeasurement(const QString& profile, QList<YKCT::Patch>& patches, YKColorSpace space,
                                   eIlluminationMode condition);
    // Of its table from device values to colours, appended.
    static bool loadDataFromA2B(const QString& profile, QList<YKCT::Patch>& patches, eIlluminationMode condition);

    // --- Of a document that was loaded
    QList<YKCT::Patch>* getMeasuredPatches() { return &_patches; }
    int getMeasuredPatchCount() const { return _patches.size(); }
    bool getMeasurementCalibration(eDeviceCalibrationStandard& standard) const;
    virtual bool getSelectedMCondition(eIlluminationMode& condition) const; // the one to show first
    const QString& getTitle() const { return _title; }                      // the file's name
    void setTitle(const QString& title) { _title = title; }

    // Without all data only targets and attributes are loaded.
    bool allDataEnabled() const { return _allDataEnabled; }
    void setAllDataEnabled(bool enabled) { _allDataEnabled = enabled; }

    _YKProfileParams* getProfileParams() const { return _params.get(); } // the document's own; may be null

    // --- Plain groups of measured colours; M2 is written
    virtual bool addMeasuredColors(const QString& group, QList<YKCT::Patch>& patches, _YKProfileParams* params);
    bool getMeasuredColors(const QString& group, YKColorSpace space, eIlluminationMode condition,
                           QList<YKCT::Patch>& patches);

protected:
    void bind(const QString& path); // file name and title
    void fillChart(TestChartInfo& chart, eWorkflowType workflow, eWorkflowStep step) override;
    void rememberAsLastMeasurement() const;
    // One colour per patch, a spectrum where there is one, else L*a*b*. They belong to the patches.
    static bool measuredColors(const QList<YKCT::Patch>& patches, eIlluminationMode condition,
                               QVector<_YKColor*>& colors);
    // A printer profile, with this document inside it, at the file's path. True also when the user stopped the build,
    // which the status tells.
    bool buildPrinterProfile(const QVector<_YKColor*>& targets, const QVector<_YKColor*>& measured,
                             _YKNameValueMap* metadata, _YKProgressControlHandle* progress, RFStatus* status);

    QString _title;
    eDeviceCalibrationStandard _calibration = CalibrationStandard_Unset; // of the measurements, as soon as it is known
    bool _allDataEnabled = true;
    EngineHandle<_YKProfileParams> _params; // the chart's inks
};

class Cxf3MeasurementFile1_1 : public Cxf3MeasurementFile {
public:
    static constexpr QLatin1String _placeholderMeasurementIDStr{"MeasurementNotYetDefined"};
    // Readings under a light that not all patches were measured under. An attribute of the same name says which
    // patches they are of.
    static constexpr QLatin1String _unfinishedIDStr{"Unfinished"};
    // A profile for brightened paper holds corrected spectra as its M2, and the instrument's under this name.
    static constexpr QLatin1String _uncorrectedIDStr{"Uncorrected"};

    using Cxf3MeasurementFile::Cxf3MeasurementFile;

    using Cxf3MeasurementFile::load;
    using Cxf3MeasurementFile::loadWorkflow;
    using Cxf3MeasurementFile::save;
    bool load(TestChartInfo& chart, eWorkflowType workflow) override;
    bool load(QList<YKCT::Patch>& patches, AttributeMap& attributes) override;
    bool load(MeasuredDataSet& set) override;
    bool load(ReferenceDocumentModel& model) override;
    bool save(MeasurementDocumentModel& model, const AttributeMap& attributes) override;
    bool save(TestChartInfo& chart, const AttributeMap& attributes);
    bool saveWorkflow(MeasurementDocumentModel& model, const AttributeMap& attributes) override;
    bool loadWorkflow(MeasurementDocumentModel& model, AttributeMap& attributes) override;
    bool loadAnchor(TestChartInfo& chart) override;
    bool getSelectedMCondition(eIlluminationMode& condition) const override;

    // Fills the document; writing the file is the caller's. Throws where the engine refuses something.
    bool saveMeasurements(TestChartInfo& chart, const AttributeMap& attributes);
    virtual bool saveMeasurementConditions(TestChartInfo& chart);
    bool savePlaceholderMeasurement();
    bool hasMeasurements() const;
    bool loadUnfinished(QList<YKCT::Patch>& patches); // false when there are none

    // How the measurements were taken, for kinds of documents that tell it apart from their chart
    void setMeasurementCondition(eIlluminationMode condition) { _condition = condition; }
    void setMeasurementDeviceType(SpectralType type, MeasurementDevice device) {
        _spectralType = type;
        _device = device;
    }
    void setMeasurementFilterType(eDeviceFilterType filter) { _filter = filter; }

    // Every condition that the document holds, into the patches, or as new ones when there are none.
    bool loadAllMeasurements(QList<YKCT::Patch>& patches, YKCT::IlluminationModeList& conditions,
                             QStringList& conditionIds);

    // The names of a condition's colours, of which a document may have several kinds, and of how they were measured
    static bool getMeasurementColorID(eIlluminationMode condition, const QString& kind, QString& id);
    static QString getMeasurementConditionID(const QString& colorId) { return colorId + QStringLiteral("_spec"); }

protected:
    void fillChart(TestChartInfo& chart, eWorkflowType workflow, eWorkflowStep step) override;
    bool readFor(const TestChartInfo& chart, eWorkflowType workflow); // all that fillChart needs
    bool saveMeasurements(eIlluminationMode condition, const QString& kind, const QList<YKCT::Patch>& patches,
                          const TestChartInfo& chart);
    bool loadMeasurements(eIlluminationMode condition, const QString& kind, QList<YKCT::Patch>& patches,
                          QString& conditionId);
    void setProfileParams(EngineHandle<_YKProfileParams> params); // puts them into the document, or throws

    SpectralType _spectralType = eSpectralReflectance;
    std::optional<MeasurementDevice> _device;
    std::optional<eDeviceFilterType> _filter;
    eIlluminationMode _condition = IlluminationMode_Unset;
    bool _hasMisfits = false; // measurements that don't fit the patches, of which some must have got lost

    // All readings of the patches; the lights that all share come under that name.
    bool saveReadings(const QList<YKCT::Patch>& patches, const TestChartInfo& chart,
                      const QString& whole = _measurementIDStr);

private:
    bool loadAsAnchor(TestChartInfo& chart, bool mustBeFollowed);
    bool loadMeasurements(const TestChartInfo& chart, eWorkflowType workflow);
    // The standard of a condition's measurements: as the document names it, and as the workflow wants it
    bool getCalibrationStandardOnly(const QString& conditionId);
    bool loadMeasurementCalibration(const QString& conditionId, const TestChartInfo& chart, eWorkflowType workflow);

    eDeviceCalibrationStandard _import = CalibrationStandard_Unset; // what they are to become, where somebody said so
};

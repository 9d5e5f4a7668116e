#pragma once

#include "colour/Patch.h"
#include "records/AttributeText.h"
#include "vocabulary/Provided.h"

class IccProfileModel;
class MeasurementDocumentModel;
class PrinterQAInfo;
class TestChartInfo;
enum ControlWedgeType : int;
enum MeasurementDevice : int;

// The pages of the workflows stand in rooms that include this one. Here is what the framework asks of them.

// Saves and loads the files of display and projector workflows.
class DisplayWorkflowFiles {
public:
    virtual bool saveWorkFlow(const QString& path, const AttributeMap& attributes) = 0;
    virtual bool workflowDropped(const QString& path, AttributeMap& attributes) = 0;

protected:
    ~DisplayWorkflowFiles() = default;
};

// Saves and loads the files of printer workflows, and holds their chart.
class PrinterWorkflowFiles {
public:
    virtual bool saveWorkflow(const QString& path, const AttributeMap& attributes) = 0;
    virtual bool savePrinterQAWorkflow(const QString& path, PrinterQAInfo& quality, const AttributeMap& attributes) = 0;
    virtual bool workflowDropped(const QString& path, PrinterQAInfo& quality, AttributeMap& attributes) = 0;
    virtual TestChartInfo& getTestChartInfo() = 0;

protected:
    ~PrinterWorkflowFiles() = default;
};

// The last page of a profiling workflow, where the profile is made.
class ProfilePage {
public:
    virtual IccProfileModel* profileModel() const = 0;
    virtual bool isDataComplete() const = 0; // everything that the profile needs was measured
    virtual bool isProfileSaved() const = 0;
    virtual void onCreateAndSaveProfile() = 0;
    virtual QString profilePath() = 0; // of the profile made or opened last; empty for none
    // The workflow's file has been opened, and the profile was made of it.
    virtual void recallProfile(const QString& path) = 0;
    virtual void recallName(const QString& formerPath) = 0; // by which that file knows the profile

protected:
    ~ProfilePage() = default;
};

struct DisplayProfilePage : Role<ProfilePage> {};
struct PrinterProfilePage : Role<ProfilePage> {};
struct LinkProfilePage : Role<ProfilePage> {};

// The page that measures printed charts. It listens to the instrument for the workflow at work.
class ChartMeasurementPage {
public:
    virtual void connectView() = 0;
    virtual void disconnectView() = 0;

protected:
    ~ChartMeasurementPage() = default;
};

// The reference that a printed control wedge is compared with.
class WedgeReference {
public:
    // Whether it has every target of the wedge, whose patches then become those of the reference.
    virtual bool containsTargetPatchList(QList<YKCT::Patch>& wedge, const QList<YKCT::Patch>& reference) = 0;
    virtual ControlWedgeType detectControlWedgeType(QList<YKCT::Patch>& patches, MeasurementDevice device) = 0;

protected:
    ~WedgeReference() = default;
};

// Calibrations that were stored for a monitor, as its controller takes them.
class MonitorCalibrations {
public:
    virtual bool setCalibrationPath(const QString& folder) = 0;
    virtual bool loadCalibration(const QString& name) = 0;
    virtual bool profileName(QString& path) = 0; // of the profile that belongs to the one loaded last
    virtual QString fingerprintOf(const QString& file) = 0;

protected:
    ~MonitorCalibrations() = default;
};

// Knows the controller of the selected display.
class MonitorCalibrationsSource {
public:
    virtual MonitorCalibrations* ofSelectedDisplay() = 0; // may be null

protected:
    ~MonitorCalibrationsSource() = default;
};

#pragma once

#include "records/ProfileSettingsInfo.h"
#include "vocabulary/WorkflowEnums.h"

#include <QObject>

class LightingInfo;
class TestChartInfo;

namespace YKCT {
class Patch;
}

// How a printer's profile is to be computed. Keeps the record in step with the chart, derives the black curve, finds
// white points, and reads and writes the settings' files.
class PrinterProfileSettingsModel : public QObject {
    Q_OBJECT

public:
    enum LoadResult { Loaded, NotLoaded, OtherPrinter }; // of the last the user has been told

    PrinterProfileSettingsModel(ProfileSettingsInfo& settings, TestChartInfo& chart, const LightingInfo& lighting);

    ProfileSettingsInfo& getProfileSettingsInfo() { return _settings; }
    TestChartInfo& chart() { return _chart; }
    void setWorkflowType(eWorkflowType type, TestChartColorSpace space);

    // --- Choices that bring others with them
    void setPerceptualType(ePerceptualTypes type);
    void setTableType(TableType type);
    void updateCurve(); // after its type, start or maximum has changed: the build reads the points
    QList<BlackCoordinate> plotPoints() const;

    // --- The profile's white, under the viewing light
    bool getMeasuredWhitePoint(YKCT::LabColorValue& white) const;
    bool getSavedWhitePoint(const QString& measurementFile, YKCT::LabColorValue& white) const;
    void setWhitePoint(eProfileWhitePointType source, const YKCT::LabColorValue& white);

    // --- Documents. What isn't loaded leaves the record as it is.
    LoadResult deSerializeAndUpdate(const QString& text, bool withWhitePoint);
    LoadResult loadProfileSettingsFromProfile(const QString& path);
    LoadResult loadProfileSettings(const QString& path, bool withWhitePoint);
    static bool hasWhitePoint(const QString& path);
    bool saveProfileSettings(const QString& path) const;

public slots:
    void onTestChartInfoUpdated();

signals:
    void sgAnimateUpdate(eWorkflowStep step);
    void sgUpdateMetaInfo(const QString& colorSpace);
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgUpdateView();
    void sgSettingsChanged(); // or chosen again

private:
    void alignColorSpace(TestChartColorSpace space);
    bool paperWhite(QList<YKCT::Patch> patches, YKCT::LabColorValue& white) const;

    ProfileSettingsInfo& _settings;
    TestChartInfo& _chart;
    const LightingInfo& _lighting;
};

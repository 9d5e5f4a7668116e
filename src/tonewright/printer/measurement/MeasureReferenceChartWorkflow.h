/*
 * Adds to the ordinary chart measurement a chart that is read from a file. Measurements enter
 * through the import calls, which hand a private reader to importChart(), while a chart definition
 * enters through loadDefineChart(). Both end in the chart and model shared with the base class.
 */
#pragma once

#include "printer/measurement/MeasurePrintChartWorkflow.h"

#include <functional>

struct CGATSHeaderInfo;

// Measures a printed chart that was made elsewhere. Its patches, their places and its instrument come from a file; one
// that is refused leaves the chart as it was.
class MeasureReferenceChartWorkflow : public MeasurePrintChartWorkflow {
    Q_OBJECT

public:
    // Only Imported means that the chart was replaced. WrongDimensions marks a patch count that
    // doesn't fit the layout.
    enum ImportResult { Imported = 0, Declined = 1, Failed = 2, WrongDimensions = 3 };

    explicit MeasureReferenceChartWorkflow(eWorkflowType type)
        : MeasurePrintChartWorkflow(type, true) {}

    bool saveWorkflow(const QString& path, AttributeMap attributes) override;
    bool loadWorkflow(const QString& path, AttributeMap& attributes) override;
    bool showImportButton(eWorkflowStep step) const override;
    void drawPatchScene(QGraphicsScene& scene, QGraphicsView* view, QRectF& fit) override;
    QString whatisthis() const override { return QStringLiteral("DefineReference"); }
    bool validateForTestChart(const TestChartInfo& chart) override { return validateColorSpace(chart); }
    // Reads the document with its readings switched off, and sends none of the signals of
    // importChart().
    bool loadDefineChart(const QString& path) override { return openDocument(path, false) == Imported; }
    MeasurementDeviceMap_t deviceChoices() const override;

    bool getSondorHueDockTargetMode() const { return _isHueDockChart; }

    void onImportButtonPressed(eWorkflowStep step);
    ImportResult loadMeasurementFile(const QString& path); // by its suffix
    ImportResult importTabDelimitedTextMeasurement(const QString& path);

protected:
    void initPrivate() override {} // there is no chart yet

private:
    ImportResult importChart(const QString& path, const std::function<ImportResult()>& read);
    ImportResult loadCGATSFile(const QString& path);
    ImportResult acceptCGATSChart(const QString& path, CGATSFormat format, const CGATSHeaderInfo& header);
    bool updateCGATSPatchLocations();
    ImportResult openDocument(const QString& path, bool withReadings);
    bool loadDocument(const QString& path, bool withReadings);
    bool loadHueDockTestChart(const QString& path);

    // Set by the HueDock reader and cleared by every other import; it is saved among the
    // workflow's attributes.
    bool _isHueDockChart = false;
};

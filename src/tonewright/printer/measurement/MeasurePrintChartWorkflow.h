#pragma once

#include "printer/measurement/NoTestChartMeasurementModel.h"
#include "workflow/WorkFlow.h"

// Measures a printed chart that nobody has a file of: a plain grid of patches, whose rows and columns the user states.
class MeasurePrintChartWorkflow : public WorkFlow {
    Q_OBJECT

public:
    explicit MeasurePrintChartWorkflow(eWorkflowType type)
        : MeasurePrintChartWorkflow(type, false) {}

    bool saveWorkflow(const QString& path, AttributeMap attributes) override;
    bool saveCustomAttributes(AttributeMap& attributes) override;
    bool loadWorkflow(const QString& path, AttributeMap& attributes) override;
    bool loadCustomAttributes(const AttributeMap& attributes) override;
    NoTestChartMeasurementModel* measurementModel() override { return &_measurementModel; }
    TestChartInfo* blankChart() override;
    void drawPatchScene(QGraphicsScene& scene, QGraphicsView* view, QRectF& fit) override;
    QString whatisthis() const override { return QStringLiteral("DefineChart"); }

    virtual bool loadDefineChart(const QString& path); // without its readings; tells the user when it can't
    virtual MeasurementDeviceMap_t deviceChoices() const;
    void updateDeviceChoices() { emit sgUpdateView(); }

    // --- The grid. After a change of rows or columns it is made anew only on request.
    void setPatchRows(int rows) { _testChartInfo.setNumberRows(rows); }
    int patchRows() const { return _testChartInfo.getNumberRows(); }
    void setPatchColumns(int columns) { _testChartInfo.setNumberColumns(columns); }
    int patchColumns() const { return _testChartInfo.getNumberColumns(); }
    void setPatchPages(int pages) { _testChartInfo.setPrintablePageCount(pages); }
    int patchPages() const { return _testChartInfo.getPageCount(); } // that the patches need
    void resizePatches();

    TestChartInfo _testChartInfo;

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool isGreen);
    void sgMeasurementsStored(const QString& file); // that they are from
    void sgUpdateView();

protected:
    static constexpr int PreviewPatch = 10; // its side in the scene

    MeasurePrintChartWorkflow(eWorkflowType type, bool hasTargets);

    void initPrivate() override;
    void init() override;
    void destroy() override;

    void beginLoading() const; // documents ask which workflow is at work
    void finishLoading();
    static void addToScene(QGraphicsScene& scene, const YKCT::Patch& patch, const QPointF& place);

    NoTestChartMeasurementModel _measurementModel;

private:
    static constexpr int _defaultRowCount = 18;
    static constexpr int _defaultColumnCount = 28;

    bool hasSoundGrid() const;

    const eWorkflowType _type;
    YKCT::Patch _templatePatch;
};

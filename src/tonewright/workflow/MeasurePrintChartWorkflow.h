#pragma once

#include "files/DocumentModels.h"
#include "records/TestChartInfo.h"
#include "workflow/WorkFlow.h"

// Measures a printed chart that nobody has a file of: a plain grid of patches, whose rows and columns the user states.
// The pages that lay the grid out and measure it come with the printer workflows.
class MeasurePrintChartWorkflow : public WorkFlow, protected MeasurementDocumentModel {
    Q_OBJECT

public:
    explicit MeasurePrintChartWorkflow(eWorkflowType type);

    bool saveWorkflow(const QString& path, AttributeMap attributes) override;
    bool saveCustomAttributes(AttributeMap& attributes) override;
    bool loadWorkflow(const QString& path, AttributeMap& attributes) override;
    bool loadCustomAttributes(const AttributeMap& attributes) override;
    MeasurementDocumentModel* measurementModel() override { return this; }
    QString whatisthis() const override { return QStringLiteral("DefineChart"); }

    // --- The grid. After a change of rows or columns it is made anew only on request.
    virtual void setPatchRows(int rows) { _testChartInfo.setNumberRows(rows); }
    virtual int patchRows() const { return _testChartInfo.getNumberRows(); }
    virtual void setPatchColumns(int columns) { _testChartInfo.setNumberColumns(columns); }
    virtual int patchColumns() const { return _testChartInfo.getNumberColumns(); }
    virtual void setPatchPages(int pages) { _testChartInfo.setPrintablePageCount(pages); }
    virtual int patchPages() const { return _testChartInfo.getPageCount(); } // that the patches need
    virtual void resizePatches();
    virtual void clearPatches() { _testChartInfo.clearPatches(); }
    virtual void clearMeasurements();

    TestChartInfo _testChartInfo;

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool isGreen);
    void sgSetDeviceChoices(const MeasurementDeviceMap_t& devices);
    void sgUpdateView();

protected:
    void initPrivate() override;

    TestChartInfo& testChartInfo() override { return _testChartInfo; }
    bool getCustomAttributes(AttributeMap&) override { return true; }
    void updateFromAttributeMap(const AttributeMap&) override {}

private:
    YKCT::Patch _templatePatch;
};

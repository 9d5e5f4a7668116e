#pragma once

#include "files/Cxf3OBCProfileFile.h"
#include "workflow/PageModels.h"

#include <QObject>

// Saves and opens the files of printer workflows. What their documents throw is for the caller to catch.
class CreateProfileWorkflowModel : public QObject, public PrinterWorkflowFiles {
    Q_OBJECT

public:
    explicit CreateProfileWorkflowModel(const PrinterRecords& records)
        : _records(records) {}

    bool workflowDropped(const QString& path, PrinterQAInfo& quality, AttributeMap& attributes) override;
    bool saveWorkflow(const QString& path, const AttributeMap& attributes) override;
    bool savePrinterQAWorkflow(const QString& path, PrinterQAInfo& quality, const AttributeMap& attributes) override;

    TestChartInfo& getTestChartInfo() override { return _records.chart; }

signals:
    // A file was opened
    void sgUpdateIndependentTitleString(const QString& title);
    void sgUpdateView();

private:
    const PrinterRecords _records;
};

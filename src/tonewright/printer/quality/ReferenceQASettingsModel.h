#pragma once

#include "binding/FeedraTestChartInfo.h"
#include "files/DocumentModels.h"
#include "records/PrinterQAInfo.h"
#include "records/TestChartInfo.h"
#include "workflow/PageModels.h"

class Cxf3MeasurementFile;
class DataAnalysisModel;

// The control wedge that a print is verified by, and the reference that says how it should look.
class ReferenceQASettingsModel : public QObject, public WedgeReference, public ReferenceDocumentModel {
    Q_OBJECT

public:
    // All stay the caller's. The chart is the one that is printed and measured.
    ReferenceQASettingsModel(TestChartInfo& chart, PrinterQAInfo& quality, DataAnalysisModel& report);

    // --- The wedge
    ControlWedgeType controlWedgeType() const { return _printerQAInfo.controlWedgeType; }
    QString getControlWedgeText() const { return ControlWedgeTypes::getControlWedges().value(controlWedgeType()); }
    const QList<YKCT::Patch>& wedgePatches() { return _wedgeChartInfo.getTestChartPatches(); }
    TestChartInfo& testChartInfo() override { return _testChartInfo; }
    // Lays it out on the chart. What was measured and the reference are gone.
    void selectReferencePatchSet(ControlWedgeType type, bool keepInstrument);
    bool keepLayout() const; // among the assets, as a record of what went to print
    static QList<MeasurementDevice> instrumentsFor(ControlWedgeType type); // as they are offered

    ControlWedgeType detectControlWedgeType(QList<YKCT::Patch>& patches, MeasurementDevice device) override;
    bool containsTargetPatchList(QList<YKCT::Patch>& wedge, const QList<YKCT::Patch>& reference) override;

    // --- The reference
    TestChartInfo& referenceChart() override { return _referenceChartInfo; }
    const QString& referenceFileName() const { return _printerQAInfo.referenceFileName; } // empty without one
    const QList<YKCT::Patch>& referencePatches() const { return _printerQAInfo.referencePatches; }
    QString getPrinterType() const;
    QString getPaperType() const;

    // Only a reference with every colour of the wedge takes the former one's place.
    enum LoadResult { Loaded, NoMeasurement, LacksColors };
    LoadResult loadReference(Cxf3MeasurementFile& document, const QString& path);
    // Its name follows that of its file. One that was measured anew under its name is to be loaded again: its path.
    QString followReference();
    void resetReference();
    void setSelectedMeasurementCondition(eIlluminationMode condition); // without a question
    void selectReportConditions(eIlluminationMode reference, eIlluminationMode print) override;

    // --- The references among the assets. A published printing condition gets its file there when it is first wanted.
    // One of the user's own that has its name goes on under another, which the caller is told.
    static QString referenceFolder();
    static QStringList referenceNames();
    static QString pathOfReference(const QString& name, QString* ownName = nullptr); // empty when there is no place
    static QStringList conditionsFor(ControlWedgeType type); // those with all colours of the wedge

public slots:
    void onControlWedgeMeasurementDropped(ControlWedgeType type, YKCT::PatchList_t& patches); // or its layout
    void onMeasurementChanged();
    void onMeasurementFileLoaded();
    void onPrinterQAInfoChanged(); // by a workflow's file

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgQAReferenceFileSelected(const TestChartInfo& wedge); // with the reference's measurements
    void sgResetReferenceChart();
    void sgChartReaderLayoutChanged(const FeedraTestChartInfo& layout);
    void sgUpdateView();

private:
    void layOutChart(const QList<YKCT::Patch>& patches);
    bool acceptMeasurementFileAsReference(const QString& path); // the one in its record, if it has every colour
    void forgetReferenceCondition();
    void recordCondition(bool mayAsk);

    TestChartInfo& _testChartInfo;
    PrinterQAInfo& _printerQAInfo;
    DataAnalysisModel& _report;
    TestChartInfo _wedgeChartInfo;
    TestChartInfo _referenceChartInfo;
};

#pragma once

#include "binding/FeedraTestChartInfo.h"
#include "files/DocumentModels.h"
#include "patches/PatchGridModel.h"
#include "records/ControlWedgeTypes.h"
#include "records/InksOnTrial.h"
#include "records/TestChartInfo.h"

#include <QFileInfo>
#include <QSignalBlocker>

#include <map>
#include <optional>

class Cxf3MeasurementFile;
class PrinterQAInfo;
class TestChartWrapper;
struct CGATSOptionsInfo;

// The measurement of a printed chart. The readings live in the patches of the chart's record; this class puts the
// patches where the instrument meets them, checks and closes a run, and loads and saves what was measured.
class MeasurementModel : public QObject, public MeasurementDocumentModel, public PatchGridModel {
    Q_OBJECT

public:
    enum CGATSStatus { Loaded = 0, Cancelled = 1, NotReadable = 2, NoLayout = 3, NotOpened = 5 };

    // Row and column within a page, from 0.
    using Place = std::pair<int, int>;
    using PlaceOnPage = std::pair<int, Place>; // the page counts from 1
    using Page = std::map<Place, YKCT::Patch*>;

    // Puts the chart back as it was, unless what was loaded meanwhile is kept. Until then nobody hears of it: other
    // records follow the chart, and pages forget what they made of the former one.
    class Attempt {
    public:
        explicit Attempt(MeasurementModel& model);
        ~Attempt();
        void keep();
        Q_DISABLE_COPY_MOVE(Attempt)

    private:
        MeasurementModel& _model;
        const TestChartInfo _chart;
        const int _inkLimit; // a copy of a chart may have another
        const FeedraTestChartInfo _layout;
        const TestChartColorSpace _workflowSpace;
        bool _isKept = false;
        QSignalBlocker _silence;
        const InksOnTrial _inks;
    };

    // All stay the caller's. The record of printer quality names the control wedge.
    MeasurementModel(TestChartWrapper* wrapper, TestChartInfo& chart, const PrinterQAInfo* quality = nullptr);

    static MeasurementModel& current(); // of the workflow at work

    TestChartInfo& testChartInfo() final { return _testChartInfo; }
    bool showsMeasuredColorsOnly() const override { return false; }
    virtual bool hasTargetValues() const;
    bool isChartReader() const;
    ControlWedgeType controlWedgeType() const; // none outside printer quality

    // --- The workflow
    bool workflowTypeSet = false; // one was begun, and its instructions weren't shown yet
    void setWorkflowType() { workflowTypeSet = true; }
    static bool isWorkflowEZMode();
    void initializeWorkflow(bool reset);
    virtual void notifyLoadWorkflow();
    void recallAnchor(); // the light and the standard of the profile that is optimised

    // --- Printer and paper. Names are the user's own and kept in the settings; types come from tables.
    QString getPrinterSelection() const { return _testChartInfo.printerName; }
    void setPrinterSelection(const QString& name);
    static QStringList getPrinterNames();
    void addPrinter(const QString& name);
    void removePrinter(const QString& name);
    QString getPrinterType() const;
    void setPrinterType(const QString& text);

    QString getPaperSelection() const { return _testChartInfo.paper; }
    void setPaperSelection(const QString& name);
    static QStringList getPaperNames();
    void addPaper(const QString& name);
    void removePaper(const QString& name);
    QString getPaperType() const;
    void setPaperType(const QString& text);

    // --- Where the patches are. The list keeps its order: find a patch by its place, never by its index.
    virtual void initializeTestChart();
    virtual void updateData(bool force); // a control wedge keeps its own places unless forced
    void setUpPatchesInMeasureOrder();
    void initializeMeasurementDevice(); // a mode that the instrument has
    QList<YKCT::Patch>& getPatchesInMeasureOrder() override { return _testChartInfo.getTestChartPatches(); }
    Page patchesOfPage(int page); // good until the list is changed or copied
    // The next patch without a reading after that place, or else the chart's first one.
    std::optional<PlaceOnPage> findGap(const PlaceOnPage& after = {});

    // --- A run
    void uponMeasurementTaken(); // before a new reading is stored: those of another standard go
    void setMeasurementCalibration(eDeviceCalibrationStandard standard);
    void setSelectedMeasurementCondition(eIlluminationMode condition);
    bool isDoneMeasuringColors() const { return _testChartInfo.hasMeasuredColor(); }
    virtual bool hasIncompleteMeasuredColor() const { return _testChartInfo.hasIncompleteMeasuredColor(); }
    virtual void finalizeMeasurement();
    virtual TestChartInfo& chartForProfile() { return _testChartInfo; } // good until the next call
    bool isOpticalBrightenerPresent(); // or can't be ruled out: that takes the paper's M0 and M2
    // These answer a MeasurementOrder::Order.
    virtual int checkMeasurementsForMismatch(eIlluminationMode condition);
    virtual int checkMeasurementOrder(const QList<QColor>& targets, const QList<QColor>& measured) const;
    bool fitsAnotherRow(int page, int row, const QList<QColor>& measured); // far better than that row, from 0
    bool isOfAnotherSheet(const Page& patches) const;                      // what was measured there
    static bool areOfOtherPatches(const QList<QColor>& targets, const QList<QColor>& measured);
    // The colours that these checks compare; invalid where there is none.
    static QColor srgbOfTarget(const YKCT::Patch& patch);
    static QColor srgbOf(YKCT::MeasuredColorValue& reading);

    // --- The chart reader
    virtual bool getUseBarcodeToIdentifyTestChart() const { return _useBarcodeToIdentifyTestChart; }
    void setUseBarcodeToIdentifyTestChart(bool use) { _useBarcodeToIdentifyTestChart = use; }
    bool generateFeedraTestChartInfo(FeedraTestChartInfo& layout) const;
    virtual bool getFeedraTestChartInfo(FeedraTestChartInfo& layout); // whether there is a usable one
    void setFeedraTestChartInfo(const FeedraTestChartInfo& layout) { _feedraTestChartInfo = layout; }
    // Bars and marks around so many patches of that size, as our charts print them.
    static void setFeedraLengths(FeedraTestChartInfo& layout, int columns, float patchWidth, float patchHeight);

    // --- The chart that a bar code names
    static QString testChartFolder();
    static QFileInfo findReferenceTestChartFile(const QString& name);
    bool isChartAlreadyLoaded(const QFileInfo& file) const;
    bool loadTestChartFile(const QFileInfo& file);

    // --- Loading. What is refused or damaged leaves the chart and its readings as they were.
    CGATSStatus loadCGATSMeasurement(const QString& path);
    bool loadTabDelimitedMeasurement(const QString& path, QString& error);
    bool loadMultipleMeasurements(const QStringList& paths, QString& error); // averages them
    // Throws an Exception for a chart of other inks, of which the user has been told.
    virtual bool loadMeasurement(Cxf3MeasurementFile& document, QString& error);
    bool loadMeasurementsFromProfile(const QString& path);

    // --- Saving
    bool saveMeasurements(const QString& path);
    // A file for each light. The chart is that of the page, maybe with device values that are for these files only.
    virtual bool saveCGATSMeasurements(const QString& path, CGATSOptionsInfo options, const TestChartInfo& chart);
    QList<eIlluminationMode> lightsForCGATS(const CGATSOptionsInfo& options) const;
    QList<eIlluminationMode> lightsOfSomePatches() const;        // which only documents have room for
    bool findsReadingsIn(const QStringList& files) const;        // all of them, as this workflow opens files
    bool getCustomAttributes(AttributeMap& attributes) override; // the chart reader's layout
    void updateFromAttributeMap(const AttributeMap& attributes) override;

public slots:
    void onTestChartInfoUpdated();
    void onUpdateViewAndControls() { updateData(false); }
    void recordConditionAndChoices(); // of the readings, which the workflow compares with its reference

signals:
    void sgUpdateView();
    void sgUpdatePrinterComboBox();
    void sgUpdatePaperComboBox();
    void sgTestChartUpdated();     // the record has other patches
    void sgTestChartInfoUpdated(); // for the other pages
    void sgWorkflowLoaded();
    void sgMeasurementFileLoaded();
    void sgSetMeasurementCalibration(eDeviceCalibrationStandard standard);
    void sgControlWedgeMeasurementDropped(ControlWedgeType type, YKCT::PatchList_t& patches);
    void sgUpdateColorGroupsView(bool showSpotColors, bool showImageColors);
    void sgAnimateUpdate(eWorkflowStep step);

protected:
    void numberPatches();
    bool writeCGATSFiles(const QString& path, CGATSOptionsInfo options, const TestChartInfo& chart) const;

    TestChartInfo& _testChartInfo;
    FeedraTestChartInfo _feedraTestChartInfo;

private:
    void recordCondition();
    ControlWedgeType detectControlWedgeType();
    void announceControlWedge();
    bool isOfThisWorkflow(QString& error); // else the file that was read is no use
    const YKCT::Patch* paperByTarget() const;

    static bool resolveColorSpaceMismatch(const QString& name);
    void takeOverDocument();
    void takeOverOptimization();
    void announceLoaded();

    TestChartWrapper* const _testChartWrapper;
    const PrinterQAInfo* const _quality;
    bool _useBarcodeToIdentifyTestChart = false;
};

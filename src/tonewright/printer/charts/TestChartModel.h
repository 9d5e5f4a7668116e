#pragma once

#include "colour/Patch.h"
#include "printer/charts/TestChartWrapper.h"
#include "records/ControlWedgeTypes.h"
#include "records/TestChartInfo.h"

// The chart's layout as the user chooses it, and its files. It works on the record that all printer pages share. Every
// length, in or out, is in the record's unit. Most setters change the record only: the next drawing lays it out.
class TestChartModel : public QObject {
    Q_OBJECT

public:
    enum LoadResult { Loaded = 0, NotLoaded = 1, InstrumentNotAllowed = 2, NoControlWedge = 3 };

    TestChartModel(TestChartWrapper* wrapper, TestChartInfo& chart);

    bool blockPatchesViewUpdate = false; // holds sgUpdateColorPatchesView back
    bool testChartSaved = false;         // the file that a barcode names is there

    TestChartInfo& testChartInfo() { return _testChartInfo; }
    const QString& getTitleString() const { return _testChartInfo.getTitleString(); }
    int getTotalNumberOfPatches() const { return _testChartInfo.getTotalNumberOfPatches(); }
    void setPrinterSelection(const QString& name);
    void setWorkflowType(); // after the active workflow has changed
    bool createDefaultTestChart();

    // --- A chart on paper keeps its layout. The setters below change any chart: ask one of these first.
    // Whether the program may change it by itself, as instruments and defaults want it.
    bool mayAdaptLayout() const { return !_testChartInfo.isOnPaper(); }
    // Whether the user may: asks once whoever may have the sheets. From then on it is another chart.
    bool mayChangeLayout();

    // --- Pages, counted from 1
    void init() { _currentPageNumber = 1; }
    int getCurrentPageNumber() const { return _currentPageNumber; }
    int getNumberOfPages() const { return _testChartInfo.getPrintablePageCount(); }
    bool canDecreasePageNumber() const { return _currentPageNumber > 1; }
    bool canIncreasePageNumber() const { return _currentPageNumber < getNumberOfPages(); }
    void decreaseCurrentPageNumber();
    void increaseCurrentPageNumber();
    void setCurrentPageNumber(int page);

    // --- The instrument
    MeasurementDevice getMeasurementDevice() const { return _testChartInfo.getMeasurementDevice(); }
    void setMeasurementDevice(MeasurementDevice device);
    void updateMeasurementDevice() { setMeasurementDevice(getMeasurementDevice()); }
    bool isChartReader() const;
    bool isDSCABarcodeEnabled() const { return _testChartInfo.isBarCodeEnabled(); }
    void setDSCABarcodeEnabled(bool enabled);
    bool isDSCATightMarginsEnabled() const { return _testChartInfo.isFeedraTightMarginsEnabled(); }
    void setDSCATightMarginsEnabled(bool enabled); // switches the barcode off
    bool getUseSondorLegacyTestChart() const { return _testChartInfo.useLegacyTestChart; }
    void setUseSondorLegacyTestChart(bool legacy, bool update);

    // --- The paper
    DimensionUnit getPageDimensionsUnit() const { return _testChartInfo.getDimensionUnit(); }
    void setPageDimensionsUnit(DimensionUnit unit);
    int getDecimals() const { return isInch() ? 3 : 1; } // that lengths are shown with
    PaperFormat getPaperFormat() const { return _testChartInfo.getPaperFormat(); }
    void setPaperFormat(PaperFormat format);
    void setPaperFormatAndOrientation(PaperFormat format); // as suits the instrument; no signal
    PaperOrientation getPaperOrientation() const { return _testChartInfo.getPaperOrientation(); }
    void setPageOrientation(PaperOrientation orientation);
    static DimensionUnit getEasyModeDefaultDimensionUnits();
    static PaperFormat getEasyModeDefaultPaperSize();

    double getCustomPageWidth() const { return asShown(_testChartInfo.getPageWidth()); }
    double getCustomPageHeight() const { return asShown(_testChartInfo.getPageHeight()); }
    double getMinimumCustomPageHeight() const { return fromMm(127); }
    double getMaximumCustomPageHeight() const { return fromMm(1270); }
    void setCustomPageDimensions(double width, double height, bool update);
    double getAbsolutePaperWidth() const { return fromCm(_testChartWrapper->getAbsolutePaperWidth()); }
    double getAbsolutePaperHeight() const { return fromCm(_testChartWrapper->getAbsolutePaperHeight()); }
    double getPrintablePaperWidth() const { return fromCm(_testChartWrapper->getPrintablePaperWidth()); }
    double getPrintablePaperHeight() const { return fromCm(_testChartWrapper->getPrintablePaperHeight()); }

    double getTopPrintMargin() const { return _testChartInfo.getPrintMarginTop(); }
    double getBottomPrintMargin() const { return _testChartInfo.getPrintMarginBottom(); }
    double getLeftPrintMargin() const { return _testChartInfo.getPrintMarginLeft(); }
    double getRightPrintMargin() const { return _testChartInfo.getPrintMarginRight(); }
    double getPageMaxMargin() const { return fromMm(100); }
    void setPrintMargins(double top, double bottom, double left, double right);

    // --- Patches and header. The record keeps them as percentages of the range that the instrument's layout has.
    bool getUsePatchLayoutDefaults() const { return _testChartInfo.usePatchSettingDefaults; }
    void setUsePatchLayoutDefaults(bool on, bool update);
    double getDefaultPatchWidthInMM() const;
    double getDefaultPatchHeightInMM() const;

    double getMinimumPatchWidth() const { return fromCm(_testChartWrapper->getMinimumPatchWidth()); }
    double getMaximumPatchWidth() const { return fromCm(_testChartWrapper->getMaximumPatchWidth()); }
    double getMinimumPatchHeight() const { return fromCm(_testChartWrapper->getMinimumPatchHeight()); }
    double getMaximumPatchHeight() const { return fromCm(_testChartWrapper->getMaximumPatchHeight()); }
    double getMinimumHeaderEdgeSize() const { return fromCm(_testChartWrapper->getMinimumHeaderEdgeSize()); }
    double getMaximumHeaderEdgeSize() const { return fromCm(_testChartWrapper->getMaximumHeaderEdgeSize()); }
    // What a dual scan on the table needs beyond the minimum
    double getMinimumPatchWidthOffset() const { return needsDualScanRoom() ? fromMm(2) : 0; }
    double getMinimumPatchHeightOffset() const { return needsDualScanRoom() ? fromMm(0.5) : 0; }

    double getPatchWidthAbsolute() const; // as laid out
    double getPatchHeightAbsolute() const;
    double getHeaderEdgeSizeAbsolute() const;
    double getPatchSizeWidthValue() const; // as the record remembers it
    double getPatchSizeHeightValue() const;
    void setPatchWidthAbsolute(double width); // these three end the defaults
    void setPatchHeightAbsolute(double height);
    void setHeaderEdgeSizeAbsolute(double size);
    void processPatchWidthAbsolute(double width); // these three only store the percentage
    void processPatchHeightAbsolute(double height);
    void processHeaderEdgeSizeAbsolute(double size);

    // Whether the instrument wants more. The minimum is left alone for one that has no such wish.
    bool doWeNeedThePatchWidthWarning(double width, double& minimum) const;
    bool doWeNeedThePatchHeightWarning(double height, double& minimum) const;
    static double roundDigitToPrecision(double value, double decimals);

    // --- Pictures
    QSize getTestChartPixMapSize(int width, int height); // the paper's shape within that many pixels
    QPixmap getTestChartPixMap(int page, int width, int height);
    int saveTestChartImages(const QString& path, TestChartImageFileFormat format); // the number of files
    int drawTestChartImages(const QString& path, TestChartImageFileFormat format); // the same, to be printed
    void notePrinted();                                                            // under its name of the moment

    // --- Documents. What isn't loaded leaves the chart as it was.
    bool saveTestChart(const QString& path, const QString& filter); // the file dialog's filter names the format
    bool wasSaveGivenUp() const { return _wasSaveGivenUp; } // the last one: not saved, and nothing to tell the user
    bool isChartAsSaved(); // what would be printed is what the file of its barcode describes
    LoadResult loadTestChartFile(const QString& path);
    LoadResult loadTestChartInfoFromProfile(const QString& path);
    LoadResult deSerializeAndUpdate(const QString& text, const QString& title);
    static bool removeTestChart(const QString& path);

public slots:
    void onTestChartInfoUpdated();
    void onUpdateViewAndControls();
    void onCheckForSaved();

signals:
    void sgUpdateView();             // the controls
    void sgUpdateColorPatchesView(); // the preview
    void sgTestChartInfoUpdated();
    void sgUpdateColorGroupsView(bool showSpotColors, bool showImageColors);
    void sgOptimizeProfileLoaded(); // the one that a loaded chart was made for, if it names one
    void sgControlWedgeLayoutDropped(ControlWedgeType type, YKCT::PatchList_t& patches);
    void sgAnimateUpdate(eWorkflowStep step);

private:
    // In millimetres; 0 where the instrument has no wish of its own.
    struct PatchWishes {
        double defaultWidth = 0, defaultHeight = 0, leastWidth = 0, leastHeight = 0;
    };
    PatchWishes patchWishes() const;
    bool needsDualScanRoom() const;
    double defaultPatchWidth() const;
    bool isBelow(double value, double leastMm, double& minimum) const;

    bool isInch() const { return getPageDimensionsUnit() == DimensionUnit_Inch; }
    double fromMm(double mm) const { return isInch() ? mm / 25.4 : mm; }
    double fromCm(double cm) const { return fromMm(10 * cm); }
    double asShown(double length) const;

    void storeMargins(double top, double bottom, double left, double right);
    void leaveDefaults();
    void updatePreview();
    bool layOut();
    QByteArray fingerprint();
    void noteSaved();
    bool writeChart(const QString& path, const QString& filter);
    bool isChartOfThisWorkflow(const QString& text) const;
    static ControlWedgeType detectControlWedgeType(TestChartInfo& chart);
    bool isControlWedge(const QString& text) const;

    TestChartWrapper* const _testChartWrapper;
    TestChartInfo& _testChartInfo;
    int _currentPageNumber = 1;
    QByteArray _savedFingerprint;
    bool _wasSaveGivenUp = false;
};

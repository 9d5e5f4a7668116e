#pragma once

#include "binding/MeasurementDevices.h"
#include "foundation/Customization.h"
#include "foundation/RememberedFile.h"
#include "records/AttributeText.h"
#include "records/ChartEnums.h"
#include "records/PatchCollection.h"
#include "records/PlusNColor.h"

#include <QObject>
#include <QVector>

// Which grey patches a chart for brightened papers has; the instrument decides.
enum OBCGrayChartType : int {
    OBCGrayChartType_Reference = 0,
    OBCGrayChartType_Standards = 1,
};

// What pages read and write of a chart as it is.
struct TestChartOptions {
    TestChartColorSpace colorSpace = TestChartColorSpace_Unset;
    eIlluminationMode selectedMeasurementCondition = IlluminationMode_Unset;
    eDeviceCalibrationStandard measurementCalibration = CalibrationStandard_Unset;
    eDeviceCalibrationStandard anchorCalibration = CalibrationStandard_Unset; // what later measurements must match
    int darkLightRatio = 50;
    bool lowTestChartResolution = false;
    int measurementPerPatch = 0;
    eMeasurementMode measurementMode = MeasurementMode_DualScan;
    ePrinterType printerType = PrinterType_NotSpecified;
    QString printerName;
    ePaperType paperType = PaperType_NotSpecified;
    QString paper;
    bool usePatchSettingDefaults = true; // patches as large as the instrument wants them
    bool useLegacyTestChart = false;
    RememberedFile image; // the picture that the group Image was taken from
    bool controlWedgeSelected = false;
};

// The chart of a printer workflow: its patches and their measurements, its layout, its ink limit. All printer pages
// share one; others make short-lived copies. Lengths are kept in millimetres and handed out in the chart's unit.
class TestChartInfo : public QObject, public TestChartOptions {
    Q_OBJECT

public:
    static constexpr double DEFAULT_MARGINS = 5.0; // mm

    // Keys of the attribute map
    static constexpr QLatin1String TITLE_STRING{"TitleString"};
    static constexpr QLatin1String PAPER_FORMAT{"PaperFormat"};
    static constexpr QLatin1String PAPER_ORIENTATION{"PaperOrientation"};
    static constexpr QLatin1String MEASUREMENT_DEVICE{"MeasurementDevice"};
    static constexpr QLatin1String MEASUREMENT_DEVICE_SERIAL_NUMBER{"MeasurementDeviceSerialNumber"};
    static constexpr QLatin1String MEASUREMENT_PER_PATCH{"MeasurementPerPatch"};
    static constexpr QLatin1String MEASUREMENT_MODE{"MeasurementMode"};
    static constexpr QLatin1String LOW_TEST_CHART_RESOLUTION{"LowTestChartResolution"};
    static constexpr QLatin1String TESTCHART_TYPE{"TestChartType"};
    static constexpr QLatin1String DIMENSION_UNIT{"DimensionUnit"};
    static constexpr QLatin1String COLORSPACE{"ColorSpace"};
    static constexpr QLatin1String INK_LIMIT{"InkLimit"};
    static constexpr QLatin1String PRINT_MARGIN_TOP{"PrintMarginTop"};
    static constexpr QLatin1String PRINT_MARGIN_BOTTOM{"PrintMarginBottom"};
    static constexpr QLatin1String PRINT_MARGIN_LEFT{"PrintMarginLeft"};
    static constexpr QLatin1String PRINT_MARGIN_RIGHT{"PrintMarginRight"};
    static constexpr QLatin1String HEADER_EDGE_SIZE_PERCENT{"HeaderEdgeSizePercent"};
    static constexpr QLatin1String PATCH_SIZE_WIDTH_PERCENT{"PatchSizeWidthPercent"};
    static constexpr QLatin1String PATCH_SIZE_HEIGHT_PERCENT{"PatchSizeHeightPercent"};
    static constexpr QLatin1String PATCH_SIZE_WIDTH_VALUE{"PatchSizeWidthValue"};
    static constexpr QLatin1String PATCH_SIZE_HEIGHT_VALUE{"PatchSizeHeightValue"};
    static constexpr QLatin1String USE_PATCH_SETTING_DEFAULTS{"UsePatchSettingDefaults"};
    static constexpr QLatin1String USE_LEGACY_TEST_CHART{"UseLegacyTestChart"};
    static constexpr QLatin1String DARK_LIGHT_RATIO{"DarkLightRatio"};
    static constexpr QLatin1String PAGE_WIDTH{"PageWidth"};
    static constexpr QLatin1String PAGE_HEIGHT{"PageHeight"};
    static constexpr QLatin1String NUMBER_PATCH_PAGES{"NumberPatchPages"};
    static constexpr QLatin1String NUMBER_PATCH_ROWS{"NumberPatchRows"};
    static constexpr QLatin1String NUMBER_PATCH_COLUMNS{"NumberPatchColumns"};
    static constexpr QLatin1String LOCK_WRITE_PROTECTION{"LockWriteProtection"};
    static constexpr QLatin1String WRITE_PROTECTED{"WriteProtected"};
    static constexpr QLatin1String BAR_CODE_ENABLED{"BarCodeEnabled"};
    static constexpr QLatin1String FEEDRA_TIGHT_MARGIN_ENABLED{"TightMarginsEnabled"};
    static constexpr QLatin1String SCRAMBLE_PATCHES{"ScramblePatches"};
    static constexpr QLatin1String OPTIMIZE_PROFILE{"OptimizeProfile"};
    static constexpr QLatin1String OPTIMIZE_PROFILE_SUM{"OptimizeProfileSum"};
    static constexpr QLatin1String IMAGE_PATH{"ImagePath"};
    static constexpr QLatin1String IMAGE_SUM{"ImageSum"};
    static constexpr QLatin1String COLOR_CORRECTION_PATCH_COUNT{"ColorCorrectionPatchCount"};
    static constexpr QLatin1String NUMBER_CORE_PATCHES{"numberCorePatches"};
    static constexpr QLatin1String NUMBER_IMAGE_EXTRACT_PATCHES{"numberImagePatches"};
    static constexpr QLatin1String NUMBER_SPOT_EXTRACT_PATCHES{"numberSpotPatches"};
    static constexpr QLatin1String LINEAR_STEP_COUNT{"numLinearSteps"};
    static constexpr QLatin1String LINEAR_MEASUREMENTS{"linearMeasurements"};
    static constexpr QLatin1String LINEAR_MEASUREMENTS_SUM{"linearMeasurementsSum"};
    static constexpr QLatin1String PLUS_1_COLOR{"PLUS_1_COLOR"};
    static constexpr QLatin1String PLUS_2_COLOR{"PLUS_2_COLOR"};
    static constexpr QLatin1String PLUS_3_COLOR{"PLUS_3_COLOR"};
    static constexpr QLatin1String PLUS_4_COLOR{"PLUS_4_COLOR"};
    static constexpr QLatin1String PRINTER_NAME{"PrinterName"};
    static constexpr QLatin1String PRINTER_TYPE{"PrinterType"};
    static constexpr QLatin1String PAPER{"Paper"};
    static constexpr QLatin1String PAPER_TYPE{"PaperType"};
    static constexpr QLatin1String SELECTED_MEASUREMENT_CONDITION{"SelectedMeasurementCondition"};
    static constexpr QLatin1String ROWS_PER_PAGE{"RowsPerPage"};
    static constexpr QLatin1String ON_PAPER{"OnPaper"};
    static constexpr QLatin1String LAYOUT_MODE{"LayoutMode"};
    static constexpr QLatin1String PRINTED_TITLE{"PrintedTitle"};
    static constexpr QLatin1String PATCHES_GENERATED{"PatchesGenerated"}; // in workflow files only

    TestChartInfo();
    TestChartInfo(const TestChartInfo& other);
    ~TestChartInfo() override;
    TestChartInfo& operator=(const TestChartInfo& other);
    // A copy has extra inks of its own, and an ink limit of 200 at least.
    void copyFromAnotherInstance(const TestChartInfo& other);
    virtual void reset(); // leaves the extra inks and the chosen spot colours

    // --- As text, for documents. The step that loads a document decides what is taken from it.
    AttributeMap getAttributeMap() const;
    void updateFromAttributeMap(AttributeMap attributes, eWorkflowType type, eWorkflowStep step);

    // --- The chart
    const QString& getTitleString() const { return _chart.title; }
    void setTitleString(const QString& title) { _chart.title = title; }
    TestChartType getTestChartType() const { return _chart.type; }
    void setTestChartType(TestChartType type) { _chart.type = type; }
    int getInkLimit() const { return _chart.inkLimit; } // percent
    void setInkLimit(int limit);                        // 140 at least
    double mostInk() const; // that its patches have, in percent, whatever limit it names; of no meaning in RGB
    const QString& getOptimizeProfile() const { // path of the printer's profile, whatever it is called by now
        lookAtOptimizeProfile();
        return _chart.optimizeProfile.path();
    }
    RememberedFile::State lookAtOptimizeProfile() const { return _chart.optimizeProfile.look(); }
    void setOptimizeProfile(const QString& path) { _chart.optimizeProfile = RememberedFile(path); }
    bool isWriteProtectionLocked() const { return _chart.writeProtectionLocked; }
    void lockWriteProtection(bool lock) { _chart.writeProtectionLocked = lock; }
    bool isWriteProtected() const { return _chart.writeProtected; }
    void setWriteProtected(bool isProtected) { _chart.writeProtected = isProtected; }
    bool getScramblePatches() const { return _chart.scramblePatches; }
    void setScramblePatches(bool scramble) { _chart.scramblePatches = scramble; }
    int getNumLinearSteps() const { return _chart.linearSteps; }
    void setNumLinearSteps(int steps) { _chart.linearSteps = steps; }
    const QString& getLinearMeasurementsFileName() const { return _chart.linearMeasurements; }
    const QString& getLinearMeasurementsSum() const { return _chart.linearMeasurementsSum; } // of the file's content
    void setLinearMeasurements(const QString& name, const QString& sum) {
        _chart.linearMeasurements = name;
        _chart.linearMeasurementsSum = sum;
    }

    // --- The instrument
    MeasurementDevice getMeasurementDevice() const { return _chart.device; }
    void setMeasurementDevice(MeasurementDevice device);
    QString measurementDeviceString() const;
    int getMeasurementDeviceSerialNumber() const { return _chart.deviceSerialNumber; }
    void setMeasurementDeviceSerialNumber(int number) { _chart.deviceSerialNumber = number; }
    bool isBarCodeEnabled() const { return _chart.barCode; }
    void setBarCodeEnabled(bool enabled) { _chart.barCode = enabled; }
    bool isFeedraTightMarginsEnabled() const { return _chart.tightMargins; }
    void setFeedraTightMarginsEnabled(bool enabled) { _chart.tightMargins = enabled; }
    // The standard that the measurements follow. In workflows that measure more than one chart only the first one says
    // what the others must match.
    void setMeasurementCalibration(eDeviceCalibrationStandard standard, eWorkflowType type);
    void setAnchorCalibration(eDeviceCalibrationStandard standard) { anchorCalibration = standard; }

    // --- The page. Plain lengths are in the chart's unit, except the size of patches, which is handed out in mm.
    DimensionUnit getDimensionUnit() const { return _chart.unit; }
    void setDimensionUnit(DimensionUnit unit) { _chart.unit = unit; }
    PaperFormat getPaperFormat() const { return _chart.paperFormat; }
    void setPaperFormat(PaperFormat format) { _chart.paperFormat = format; }
    PaperOrientation getPaperOrientation() const { return _chart.orientation; }
    void setPaperOrientation(PaperOrientation orientation) { _chart.orientation = orientation; }
    bool getUseDefaultPageDimensions() const { return _chart.defaultPageDimensions; }
    void setUseDefaultPageDimensions(bool use) { _chart.defaultPageDimensions = use; }

    double getPrintMarginTop() const { return fromMm(_chart.marginTop); }
    double getPrintMarginBottom() const { return fromMm(_chart.marginBottom); }
    double getPrintMarginLeft() const { return fromMm(_chart.marginLeft); }
    double getPrintMarginRight() const { return fromMm(_chart.marginRight); }
    void setPrintMarginTop(double length) { _chart.marginTop = toMm(length); }
    void setPrintMarginBottom(double length) { _chart.marginBottom = toMm(length); }
    void setPrintMarginLeft(double length) { _chart.marginLeft = toMm(length); }
    void setPrintMarginRight(double length) { _chart.marginRight = toMm(length); }
    double getPrintMarginTopInCm() const { return _chart.marginTop / 10; }
    double getPrintMarginBottomInCm() const { return _chart.marginBottom / 10; }
    double getPrintMarginLeftInCm() const { return _chart.marginLeft / 10; }
    double getPrintMarginRightInCm() const { return _chart.marginRight / 10; }

    double getPageWidth() const { return fromMm(_chart.pageWidth); }
    double getPageHeight() const { return fromMm(_chart.pageHeight); }
    void setPageWidth(double length) { _chart.pageWidth = toMm(length); }
    void setPageHeight(double length) { _chart.pageHeight = toMm(length); }
    double getPageWidthInCm() const { return _chart.pageWidth / 10; }
    double getPageHeightInCm() const { return _chart.pageHeight / 10; }
    void setPageWidthInCm(double length) { _chart.pageWidth = length * 10; }
    void setPageHeightInCm(double length) { _chart.pageHeight = length * 10; }

    double getPatchSizeWidthValue() const { return _chart.patchWidth; }
    double getPatchSizeHeightValue() const { return _chart.patchHeight; }
    void setPatchSizeWidthValue(double length) { _chart.patchWidth = toMm(length); }
    void setPatchSizeHeightValue(double length) { _chart.patchHeight = toMm(length); }
    double getPatchSizeWidthValueInCm() const { return _chart.patchWidth / 10; }
    void setPatchSizeWidthValueInCm(double length) { _chart.patchWidth = length * 10; }
    void setPatchSizeHeightValueInCm(double length) { _chart.patchHeight = length * 10; }
    double getPatchSizeWidthPercent() const { return _chart.patchWidthPercent; }
    double getPatchSizeHeightPercent() const { return _chart.patchHeightPercent; }
    void setPatchSizeWidthPercent(double percent) { _chart.patchWidthPercent = percent; }
    void setPatchSizeHeightPercent(double percent) { _chart.patchHeightPercent = percent; }
    int getHeaderEdgePercent() const { return _chart.headerEdgePercent; }
    void setHeaderEdgePercent(int percent) { _chart.headerEdgePercent = percent; }

    // --- Pages, rows and columns. Pages count from 1.
    int getPrintablePageCount() const { return _chart.pages; }
    void setPrintablePageCount(int pages) { _chart.pages = pages; }
    int getNumberRows() const { return _chart.rows; }
    void setNumberRows(int rows) { _chart.rows = rows; }
    int getNumberColumns() const { return _chart.columns; }
    void setNumberColumns(int columns) { _chart.columns = columns; }
    int getPageCount() const;                          // that the patches need
    int numberRowsForPage(int page) const;             // -1 for an instrument that measures no charts
    int numberRowsForPageForOculonPro(int page) const; // of a hand-held instrument
    int numberColumnsForPage(int page) const;
    QVector<int> rowsPerPage; // of an imported chart whose pages differ

    // --- On paper. Once a chart was saved, printed or measured, somebody may have its sheets: whoever would change the
    // layout without being asked to leaves it alone then. Other patches make another chart, which nobody has yet.
    bool isOnPaper() const { return _chart.isOnPaper; }
    void putOnPaper();   // as it is laid out now; one that is there already stays as it is
    void takeOffPaper(); // the user wants another layout
    // The name that the sheets bear, and their bar codes. The title follows the names of files.
    const QString& getPrintedTitle() const {
        return isOnPaper() && !_chart.printedTitle.isEmpty() ? _chart.printedTitle : _chart.title;
    }
    void setPrintedTitle(const QString& title) { _chart.printedTitle = title; }
    // The measuring mode that the patches have room for. The chart may be measured in another one.
    eMeasurementMode getLayoutMode() const { return isOnPaper() ? _chart.layoutMode : measurementMode; }
    void noteLayoutMode() { _chart.layoutMode = getLayoutMode(); } // whenever the grid was made

    // --- Questions about a chart that was read; they tell the user what is wrong.
    bool validateChartLayout() const; // true whatever it finds
    bool validateColorSpace() const;

    // --- Patches. Measurements are kept in the list of the whole chart and are lost when a group changes.
    QList<YKCT::Patch>& getTestChartPatches() { return _testChartPatches; }
    QList<YKCT::Patch> getTestChartPatches() const { return _testChartPatches; }
    void getTestChartPatches(QList<YKCT::Patch>& patches) const { patches = _testChartPatches; }
    int getTotalNumberOfPatches() const { return _testChartPatches.size(); }
    QList<YKCT::Patch>& getPatchCollection(const QString& group);
    void setTestChartPatches(const QList<YKCT::Patch>& patches, const QString& group);
    void clearPatches();

    // What the user has brought stays his: only patches that were generated here are generated anew unasked. Whatever
    // was in a document is brought, unless that was a workflow's file and says otherwise.
    bool arePatchesBrought() const { return _chart.arePatchesBrought; }
    void setPatchesBrought(bool brought) { _chart.arePatchesBrought = brought; }
    void setGeneratedPatches(const QList<YKCT::Patch>& patches); // as core patches

    QList<YKCT::Patch>& getCorePatches() { return _patchCollection.getPatches(YKCT::PatchCollection::PATCHES_CORE); }
    void setCorePatches(const QList<YKCT::Patch>& patches);
    void clearCorePatches() { setCorePatches({}); }
    int getNumberOfCorePatches() const;

    QList<YKCT::Patch>& getImagePatches() { return _patchCollection.getPatches(YKCT::PatchCollection::PATCHES_IMAGE); }
    void setImagePatches(const QList<YKCT::Patch>& patches);
    void clearImagePatches() { setImagePatches({}); }
    int getNumberImageExtractPatches() const;

    // --- Spot colours: as they were chosen, and with patches around them that show where the profile errs. Those of a
    // document, which holds no choice, stay as they are beside them.
    QList<YKCT::Patch>& getBaseSpotPatches() {
        return _baseSpotCollection.getPatches(YKCT::PatchCollection::PATCHES_SPOT);
    }
    QList<YKCT::Patch>& getSpotPatches() { return _patchCollection.getPatches(YKCT::PatchCollection::PATCHES_SPOT); }
    int getNumberOfSpotColorPatches() const;
    void setSpotColorPatches(const QList<YKCT::Patch>& patches);
    void appendSpotColors(const QList<YKCT::Patch>& patches);
    bool appendSpotColors(const QVector<_YKColor*>& colors); // the colours stay the caller's
    void clearSpotColorPatches();
    SpotColorCorrectionSize getAmountOfColorCorrectionPatches() const { return _chart.correctionSize; }
    void setAmountOfColorCorrectionPatches(SpotColorCorrectionSize size);
    void updateSpotColorsWithProfile(); // after another profile was chosen
    void updateSpotColorPatches();
    void generateSpotColorCorrectionPatches();
    // Patches around each spot colour, made by the colour engine through the printer's profile.
    static bool generateSpotColorCorrection(QString profilePath, SpotColorCorrectionSize size,
                                            const QList<YKCT::Patch>& spotColors, QList<YKCT::Patch>& corrections);

    // --- Measurements
    // Those that all measured patches share: no profile can be made of others, and no file holds them.
    void getAvailableMeasurementConditions(QList<eIlluminationMode>& conditions) const;
    bool hasUVMeasuredColor() const;
    bool hasAtLeastOneMeasuredColor() const;
    bool hasMeasuredColor() const;
    bool hasMeasuredColor(eIlluminationMode condition) const;
    bool hasIncompleteMeasuredColor() const;
    void clearMeasuredColor();
    void updateIlluminationMode(); // the selected condition is one that was measured

    // --- Extra inks, 1 to 4
    PlusNColorInfo* plusNColorInfo() const { return _plusNColorInfo.get(); }
    void loadPlusNColorInfo(PlusNColorInfo* inks, bool owned) { _plusNColorInfo.load(inks, owned); }
    PlusNColor getPlusNColor(int ink) const { return _plusNColorInfo->getPlusNColor(ink); }
    void setPlusNColor(int ink, const PlusNColor& color) { _plusNColorInfo->setPlusNColor(ink, color); }
    void resetPlusNColor() { _plusNColorInfo->reset(); }
    void resetPlusNColor(int ink) { _plusNColorInfo->reset(ink); }
    static QString buildPlusNAttributeString(const PlusNColor& ink) {
        return PlusNColorInfo::buildPlusNAttributeString(ink);
    }
    static PlusNColor parsePlusNAttributeString(const QString& text) {
        return PlusNColorInfo::parsePlusNAttributeString(text);
    }

signals:
    void sgTestChartUpdated(); // other patches
    void sgGrayChartTypeUpdated(OBCGrayChartType type);
    void sgInkLimitUpdated(int limit);

private:
    static constexpr int MinimumInkLimit = 140; // percent

    struct Attributes;

    struct Chart {
        QString title;
        TestChartType type = TestChartType_None;
        int inkLimit = 300;
        mutable RememberedFile optimizeProfile; // as it was when the chart was made for it
        SpotColorCorrectionSize correctionSize = SpotColorCorrectionSize_None;
        bool writeProtectionLocked = false;
        bool writeProtected = false;
        bool scramblePatches = false;
        bool arePatchesBrought = false;
        int linearSteps = 28;
        QString linearMeasurements, linearMeasurementsSum;

        MeasurementDevice device =
            Customization::isTrellan() ? MeasurementDevice_TrellanMeter : MeasurementDevice_Sondor2;
        int deviceSerialNumber = 0;
        bool barCode = false;
        bool tightMargins = false;

        DimensionUnit unit = DimensionUnit_Millimeter;
        PaperFormat paperFormat = PaperFormats::usual();
        PaperOrientation orientation = PaperOrientation_Landscape;
        bool defaultPageDimensions = true;
        double marginTop = DEFAULT_MARGINS;
        double marginBottom = DEFAULT_MARGINS;
        double marginLeft = DEFAULT_MARGINS;
        double marginRight = DEFAULT_MARGINS;
        double pageWidth = 50.0;
        double pageHeight = 50.0;
        double patchWidth = 0.0;
        double patchHeight = 0.0;
        double patchWidthPercent = 0.0;
        double patchHeightPercent = 0.0;
        int headerEdgePercent = 0;
        int pages = 0;
        int rows = 0;
        int columns = 0;

        bool isOnPaper = false;
        QString printedTitle;
        eMeasurementMode layoutMode = MeasurementMode_DualScan;
    };

    double fromMm(double mm) const { return _chart.unit == DimensionUnit_Millimeter ? mm : mm / 25.4; }
    double toMm(double length) const { return _chart.unit == DimensionUnit_Millimeter ? length : length * 25.4; }
    void takeChartFromGroups();
    void keepLoadedSpotColors();

    Chart _chart;
    QList<YKCT::Patch> _testChartPatches;
    YKCT::PatchCollection _patchCollection;
    YKCT::PatchCollection _baseSpotCollection; // only its group Spot: the spot colours as chosen
    QList<YKCT::Patch> _loadedSpotColors;      // a document's, with the patches around them
    ExtraInks _plusNColorInfo;
    bool _updatingFromAttributes = false;
};

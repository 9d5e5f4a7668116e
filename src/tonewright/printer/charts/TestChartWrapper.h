#pragma once

#include "binding/FeedraTestChartInfo.h"
#include "colour/EngineHandles.h"
#include "records/ChartEnums.h"
#include "vocabulary/ColorTypes.h"

#include <QPixmap>
#include <QVector>

#include <span>

class EngineColorArray;
class OBCInfo;
class TestChartInfo;
enum OBCGrayChartType : int;

// The application's way to the engine's chart generator and patch sets. It holds one generator at a time, for whoever
// initialised it last: initialise first, then read. Failures are logged; counts and lengths are -1 then.
class TestChartWrapper {
public:
    TestChartWrapper();
    virtual ~TestChartWrapper();

    // --- Laying out
    int initializeTestChart(TestChartInfo& chart); // answers the number of patches, whatever became of them
    bool initializeTestChartData(TestChartInfo& chart);
    bool setUseSondorLegacyTestChart(bool legacy);
    bool setExtraInks(const TestChartInfo& chart);
    // Pages, rows, columns and the sizes of patch and page go into the record. False, and nothing changed, when not
    // even one patch fits the page.
    bool storeLayout(TestChartInfo& chart);

    // --- Pictures. Pages count from 1.
    QPixmap render(int page, int width, int height) const;                                 // as it is laid out
    QPixmap generateTestChartImage(TestChartInfo& chart, int page, int width, int height); // lays out and stores
    QPixmap createTestChartImage(int width, int height);                                   // page 1, which is kept
    virtual int saveTestChart(const QString& path, TestChartImageFileFormat format);       // the number of files
    virtual bool printTestChart(const QString&) { return false; }
    // The files that saving so many pages under a name makes.
    static QStringList pageFileNames(const QString& path, int pages);

    // --- The layout, in centimetres
    int getNumberColumns() const;
    int getNumberRows() const;
    int getMaxNumberRows() const;
    int getNumberOfPages() const;
    double getAbsolutePaperWidth() const;
    double getAbsolutePaperHeight() const;
    double getPrintablePaperWidth() const;
    double getPrintablePaperHeight() const;
    double getTopPrintMargin() const { return printMargin(0, "Error getting top margin: %1"); }
    double getLeftPrintMargin() const { return printMargin(1, "Error getting left margin: %1"); }
    double getBottomPrintMargin() const { return printMargin(2, "Error getting bottom margin: %1"); }
    double getRightPrintMargin() const { return printMargin(3, "Error getting right margin: %1"); }
    DimensionUnit getDimensionUnit() const;
    PaperOrientation getPaperOrientation() const;
    double getMaximumPatchWidth() const;
    double getMinimumPatchWidth() const;
    double getMaximumPatchHeight() const;
    double getMinimumPatchHeight() const;
    double getMaximumHeaderEdgeSize() const;
    double getMinimumHeaderEdgeSize() const;
    double getHeaderEdgeSizeAbsolute() const;
    int getHeaderEdgePercent() const;
    double getPatchWidthPercent() const;
    double getPatchHeightPercent() const;
    double getPatchWidthAbsolute() const;
    double getPatchHeightAbsolute() const;
    bool getFeedraTestChartInfo(FeedraTestChartInfo& layout) const; // in millimetres

    // --- Patch sets. They become the chart's core patches; the answer is their number, 0 when nothing has changed.
    int generatePatchSet(TestChartType type, int darkLightRatio, int patchCount, TestChartInfo* chart);
    int getLinearizationPatchSet(int steps, TestChartInfo& chart);
    static bool targetTypeSupportsInkLimiting(TestChartColorSpace space, TestChartType type);
    static bool inkLimitIsValid(TestChartColorSpace space, int limit);
    static YKColorSpace getColorSpaceFromChartType(YKTargetType type);

    // --- The page of greys for papers with optical brighteners
    bool initializeOBCChart(const OBCInfo& info);
    bool setOBCInstrumentLayout(OBCGrayChartType type);
    bool setOBCFixedPaperFormat(OBCGrayChartType type);
    // Replaces the record's greys, or changes nothing. It takes seconds and may run on any thread.
    static bool generateOBCGrayValues(const TestChartInfo& chart, OBCInfo& info);

protected:
    bool createGenerator(std::span<_YKColor* const> colors); // in place of the one before

    // Calls a setter of the generator. The failure's text gets the status.
    template<class Setter, class... Values>
    bool set(const char* failure, Setter setter, Values... values) {
        RFStatus status = YK_OK;
        setter(_generator.get(), values..., &status);
        return succeeded(status, failure);
    }
    static bool succeeded(RFStatus status, const char* failure);

    struct ReleaseGenerator {
        void operator()(_YKTestChartGenerator* generator) const;
    };
    std::unique_ptr<_YKTestChartGenerator, ReleaseGenerator> _generator;
    const EngineText _infoFormat;
    QPixmap _pixmap; // of the last createTestChartImage

private:
    // A printed and measured linearization chart. The colours belong to its patches.
    struct Linearization;

    bool isInitialized() const;
    template<class Value>
    Value get(Value (*getter)(_YKTestChartGenerator*, RFStatus*), const char* failure) const;
    double printMargin(int side, const char* failure) const;

    static void createPatchSet(YKTargetType type, _YKInkLimit* limit, int darkLightRatio, int patchCount,
                               const Linearization& linearization, const TestChartInfo& chart,
                               EngineColorArray& colors);
};

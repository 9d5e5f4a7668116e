/*
 * Lays out a TestChartInfo with the refrax engine and delivers its pictures, image files and
 * measures. initializeTestChart replaces the one generator that the other methods work on, so a
 * chart has to be laid out before it is drawn, saved or measured. Settings go from the record into
 * the engine, and storeLayout brings back what the engine made of them. Engine calls report by a
 * status, which succeeded() checks and logs; the getters then answer -1, so callers have to tell
 * that from a real measure.
 */
#include "printer/charts/TestChartWrapper.h"

#include "engine/EngineMaps.h"
#include "foundation/Logger.h"
#include "records/TestChartInfo.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <refrax/chart.h>
#include <refrax/colour.h>

namespace {

// The engine's layouts that a setting chooses between
enum : YKInstrumentLayoutTypes {
    // These numbers are the engine's own and go to it unchanged, so they can't be renumbered here.
    Layout_HandHeldLegacy = 3,
    Layout_HandHeld = 4,
    Layout_Table = 6,
    Layout_TableDual = 7
};

// The instrument gives the layout, and two settings may alter it: a hand-held's 4 becomes 3 for
// legacy charts, and a table's 7 becomes 6 for a single scan. Other layouts pass unchanged,
// whatever these settings say.
YKInstrumentLayoutTypes layoutFor(const TestChartInfo& chart) {
    const int layout = MeasurementDevices::convertToYKInstrumentLayout(chart.getMeasurementDevice());
    if (layout == Layout_HandHeld && chart.useLegacyTestChart)
        return Layout_HandHeldLegacy;
    if (layout == Layout_TableDual && chart.getLayoutMode() == MeasurementMode_SingleScan)
        return Layout_Table;
    return layout;
}

// A missing key leaves the value as the caller had it. Text that is no number gives 0, and for a
// whole number the fraction is cut off, so "12.7" becomes 12.
template<class Number>
void valueFromMap(const QMap<QString, QString>& map, const char* key, Number& value) {
    if (const auto text = map.constFind(QLatin1String(key)); text != map.cend())
        value = Number(text->toDouble());
}

} // namespace

// Held as a member, as the engine is given it for each chart laid out. The placeholders are in
// printf style: a translation has to keep their order and types, two whole numbers, two sizes and
// a text.
TestChartWrapper::TestChartWrapper()
    : _infoFormat(engineText(QObject::tr("Chromaforge Test Chart Page: %d of %d; Size: %.3lg x %.3lg %s"))) {}

TestChartWrapper::~TestChartWrapper() = default;

void TestChartWrapper::ReleaseGenerator::operator()(_YKTestChartGenerator* generator) const {
    YKTestChartGeneratorRelease(generator);
}

// The message needs a %1 for the status. Nothing is logged for YK_OK, as the right side is then
// not evaluated.
bool TestChartWrapper::succeeded(RFStatus status, const char* failure) {
    return status == YK_OK || Logger::general().fail(QString::fromLatin1(failure).arg(status));
}

// Not a silent test: without a generator it writes to the log. Code that may rightly run before a
// chart exists should look at _generator itself, as getNumberOfPages does.
bool TestChartWrapper::isInitialized() const {
    return succeeded(_generator ? YK_OK : YK_NOT_INITIALISED, "Test chart not initialized: %1");
}

// --- Laying out

bool TestChartWrapper::createGenerator(std::span<_YKColor* const> colors) {
    RFStatus status = YK_OK;
    _generator.reset(YKTestChartGeneratorCreate(colors.data(), int(colors.size()), &status));
    return succeeded(status, "Error occurred instantiating the test chart generator: %1");
}

// The result is the number of patches, even when the layout failed, so it says nothing about
// success. An empty patch list leaves no generator.
int TestChartWrapper::initializeTestChart(TestChartInfo& chart) {
    // The old chart goes first, so a return halfway can't leave it to be drawn or saved for the
    // new record.
    _generator.reset();
    const QList<YKCT::Patch>& patches = chart.getTestChartPatches();
    const YKColorSpace space = TestChartColorSpaces::convertToYKColorSpace(chart.colorSpace);
    // Bare colours: the patches' own carry their locations, which takes longer than drawing the page.
    std::vector<EngineColor> owned;
    std::vector<_YKColor*> colors;
    for (const YKCT::Patch& patch : patches) {
        YKCT::ColorValue* target = nullptr;
        // A single patch without a colour in this space gives up the whole chart, since one laid
        // out without it would no longer match the patch list.
        if (!patch.targetColor(space, target)) {
            Logger::general().fail(
                QStringLiteral("Error getting target colors from patch list with colorspace [%1]").arg(space));
            return patches.size();
        }
        // The vector of bare pointers is what the engine takes, while owned releases the colours
        // at the end of the function. It has to live until createGenerator has returned.
        colors.push_back(YKColorCreate(target->coordinates().constData(), target->coordinates().size(), space, 0));
        owned.emplace_back(colors.back());
    }
    // What was set only in part would be printed as another chart than the record's.
    if (!colors.empty() && createGenerator(colors) && !initializeTestChartData(chart))
        _generator.reset();
    return patches.size();
}

bool TestChartWrapper::initializeTestChartData(TestChartInfo& chart) {
    // Either a named format or free dimensions, never both. As a lambda it runs only when its turn
    // in the chain below comes.
    const auto setPaper = [&] {
        return chart.getUseDefaultPageDimensions()
                   ? set("Error setting the paper type: %1", YKTestChartGeneratorSetPaperFormat,
                         PaperFormats::convertToYKPaperFormat(chart.getPaperFormat()))
                   : set("Error setting the paper dimensions: %1", YKTestChartGeneratorSetPageDimensions,
                         chart.getPageWidthInCm(), chart.getPageHeightInCm());
    };
    // The chain stops at the first setting that is refused, and the caller then drops the
    // generator. The texts made by engineText are temporaries that last until the whole expression
    // is done, so their pointers hold during the calls.
    return set("Error occurred setting Chart name: %1", YKTestChartGeneratorSetTestChartName,
               engineText(chart.getTitleString()).get()) &&
           set("Error occurred setting Chart Info string: %1", YKTestChartGeneratorSetInfoFormat, _infoFormat.get()) &&
           set("Error occurred setting the copyright notice: %1", YKTestChartGeneratorSetCopyrightString,
               engineText(Customization::instance()->copyrightString()).get()) &&
           set("Error setting the device: %1", YKTestChartGeneratorSetInstrumentLayoutType, layoutFor(chart)) &&
           set("Error setting the paper orientation: %1", YKTestChartGeneratorSetPaperOrientation,
               PaperOrientations::convertToYKPaperOrientation(chart.getPaperOrientation())) &&
           setPaper() &&
           set("Error setting the print margins: %1", YKTestChartGeneratorSetPrintMargins,
               chart.getPrintMarginTopInCm(), chart.getPrintMarginBottomInCm(), chart.getPrintMarginLeftInCm(),
               chart.getPrintMarginRightInCm()) &&
           set("Error enabling/disabling the DSCA tight margins: %1", YKTestChartGeneratorSetDSCATightMargins,
               chart.isFeedraTightMarginsEnabled()) &&
           set("Error enabling/disabling the DSCA bar code: %1", YKTestChartGeneratorSetDSCABarcode,
               chart.isBarCodeEnabled()) &&
           set("Error setting patch width percent: %1", YKTestChartGeneratorSetPatchWidthPercent,
               chart.getPatchSizeWidthPercent()) &&
           set("Error setting patch height percent: %1", YKTestChartGeneratorSetPatchHeightPercent,
               chart.getPatchSizeHeightPercent()) &&
           set("Error setting header Edge percent: %1", YKChartGeneratorSetHeaderEdgePercent,
               chart.getHeaderEdgePercent()) &&
           setExtraInks(chart);
}

// Where the engine refuses them it names the plates itself, and the chart is as good.
bool TestChartWrapper::setExtraInks(const TestChartInfo& chart) {
    // The spaces with extra inks have to follow CMYK one by one in the enum: the second after it
    // gives a count of 2. CMYK itself gives 0, and what stands before it a negative count, and
    // neither has inks to name.
    const int count = chart.colorSpace - TestChartColorSpace_CMYK;
    if (count <= 0)
        return true;
    // These arrays own what the two vectors only point to, so they have to outlive the engine
    // call. Their size is fixed, and at() throws if a space has more inks than InkCount.
    std::array<PlusNColor, PlusNColorInfo::InkCount> inks;
    std::array<EngineText, PlusNColorInfo::InkCount> ownedNames;
    std::vector<_YKUniString*> names;
    std::vector<_YKColor*> colors;
    for (int ink = 0; ink < count; ++ink) {
        // The record numbers the extra inks from 1, the arrays from 0.
        inks.at(ink) = chart.getPlusNColor(ink + 1);
        ownedNames[ink] = engineText(inks[ink].getName());
        names.push_back(ownedNames[ink].get());
        colors.push_back(inks[ink].labValue);
    }
    set("Error setting target N Channels names and values: %1", YKChartGenerationSetNChannelsColorValues, names.data(),
        colors.data(), count);
    return true;
}

// Changes the layout of the generator in place, without building it anew from a record. It knows
// only the two hand-held layouts, so it would replace a table's as well.
bool TestChartWrapper::setUseSondorLegacyTestChart(bool legacy) {
    return set("Error calling setting YKTestChartGeneratorSetInstrumentLayoutType(): %1",
               YKTestChartGeneratorSetInstrumentLayoutType, legacy ? Layout_HandHeldLegacy : Layout_HandHeld);
}

// Writes the engine's figures into the record, so that sizes in percent and in centimetres, rows,
// columns and pages belong to the same layout. Without a page the record isn't touched.
bool TestChartWrapper::storeLayout(TestChartInfo& chart) {
    const int pages = getNumberOfPages();
    if (pages <= 0)
        return false;
    chart.setPatchSizeHeightPercent(getPatchHeightPercent());
    chart.setPatchSizeHeightValueInCm(getPatchHeightAbsolute());
    chart.setPatchSizeWidthPercent(getPatchWidthPercent());
    chart.setPatchSizeWidthValueInCm(getPatchWidthAbsolute());
    chart.setPageHeightInCm(getAbsolutePaperHeight());
    chart.setPageWidthInCm(getAbsolutePaperWidth());
    chart.setPrintablePageCount(pages);
    chart.setNumberColumns(getNumberColumns());
    chart.setNumberRows(getNumberRows());
    chart.noteLayoutMode();
    return true;
}

// --- Pictures

QPixmap TestChartWrapper::render(int page, int width, int height) const {
    RFStatus status = YK_OK;
    // The engine's image is released when the function ends, on the early return as well.
    const std::unique_ptr<YKTestChartImage, decltype(&YKTestChartHBITMAPRelease)> image(
        YKTestChartHBITMAPCreate(_generator.get(), page, width, height, &status), YKTestChartHBITMAPRelease);
    if (!succeeded(status, "Error creating image from test chart: %1") || !image)
        return {};
    // This QImage only borrows the engine's pixels, which are gone after the return. The copy has
    // memory of its own, so the pixmap doesn't depend on them.
    const QImage lent(reinterpret_cast<const uchar*>(image->pixels), image->width, image->height, image->bytesPerLine,
                      QImage::Format_RGB32);
    return QPixmap::fromImage(lent.copy());
}

// Lays out the chart anew for each call, then draws the page. The record gets the measures only if
// a picture came out, so a failed drawing leaves its former layout standing.
QPixmap TestChartWrapper::generateTestChartImage(TestChartInfo& chart, int page, int width, int height) {
    initializeTestChart(chart);
    const QPixmap picture = render(page, width, height);
    if (!picture.isNull())
        storeLayout(chart);
    return picture;
}

// Draws the first page of the chart as it is laid out now; pages count from 1. If that fails, the
// caller gets a null picture, but _pixmap keeps the last good one.
QPixmap TestChartWrapper::createTestChartImage(int width, int height) {
    const QPixmap picture = render(1, width, height);
    if (!picture.isNull())
        _pixmap = picture;
    return picture;
}

// Gives the number of files written, and 0 both without a chart and when the engine fails, so a
// test for more than 0 is enough.
int TestChartWrapper::saveTestChart(const QString& path, TestChartImageFileFormat format) {
    if (!isInitialized())
        return 0;
    RFStatus status = YK_OK;
    const int files =
        YKTestChartSaveBitmapFilesAs(_generator.get(), engineText(path).get(),
                                     TestChartImageFileFormats::convertToYKImageFileOuputType(format), &status);
    return succeeded(status, "Error Saving Test Chart: %1") ? files : 0;
}

// A single page keeps the path as it is. Three pages of "/x/chart.tif" become /x/chart_1_3.tif to
// /x/chart_3_3.tif. TestChartView looks for existing pages and prints by these names, so they have
// to match the files written.
QStringList TestChartWrapper::pageFileNames(const QString& path, int pages) {
    if (pages <= 1)
        return {path};
    const int dot = path.lastIndexOf('.');
    // A dot counts only after the last slash: in "/a.b/chart" it belongs to the folder, and the
    // page numbers go at the end of the path.
    const int end = dot > path.lastIndexOf('/') ? dot : path.size();
    QStringList names;
    // The three texts are put in by one call of arg(), so a "%2" that happens to be in the path
    // isn't taken for a placeholder.
    for (int page = 1; page <= pages; ++page)
        names += QStringLiteral("%1_%2_%3").arg(path.left(end), QString::number(page), QString::number(pages)) +
                 path.mid(end);
    return names;
}

// --- The layout

template<class Value>
Value TestChartWrapper::get(Value (*getter)(_YKTestChartGenerator*, RFStatus*), const char* failure) const {
    // The common way of the getters below: -1 stands for no chart as well as for a failed call,
    // and both are logged. Value therefore has to be a type that can hold -1.
    if (!isInitialized())
        return -1;
    RFStatus status = YK_OK;
    const Value value = getter(_generator.get(), &status);
    return succeeded(status, failure) ? value : -1;
}

// The engine gives the four margins only together, so one is picked here. side is an index from 0
// to 3 in the order of the call and isn't checked.
double TestChartWrapper::printMargin(int side, const char* failure) const {
    if (!isInitialized())
        return -1;
    double margins[4] = {};
    RFStatus status = YK_OK;
    YKTestChartGeneratorGetPrintMargins(_generator.get(), &margins[0], &margins[1], &margins[2], &margins[3], &status);
    return succeeded(status, failure) ? margins[side] : -1;
}

// Tests the generator itself, so asking before a chart is laid out gives -1 without a log entry.
int TestChartWrapper::getNumberOfPages() const {
    return _generator ? get(YKTestChartGeneratorGetNumberOfPages, "Error getting number of pages. Error: %1") : -1;
}

DimensionUnit TestChartWrapper::getDimensionUnit() const {
    // A failure isn't held back here: the conversion is then given -1. The same goes for
    // getPaperOrientation.
    return DimensionUnits::convertFromYKDimensionUnit(
        get(YKTestChartGeneratorGetDimensionsUnit, "Error getting dimension units: %1"));
}

PaperOrientation TestChartWrapper::getPaperOrientation() const {
    return PaperOrientations::convertFromYKPaperOrientation(
        get(YKTestChartGeneratorGetPaperOrientation, "Error getting paper orientation: %1"));
}

// Like the getters that follow, asks the engine each time and keeps nothing, so the figure belongs
// to the chart laid out at that moment and is out of date after the next initializeTestChart.
int TestChartWrapper::getNumberColumns() const {
    return get(YKTestChartGeneratorGetNumberPatchColumns, "Error getting number of columns: %1");
}

int TestChartWrapper::getNumberRows() const {
    return get(YKTestChartGeneratorGetNumberPatchRows, "Error getting number of rows: %1");
}

int TestChartWrapper::getMaxNumberRows() const {
    return get(YKTestChartGeneratorGetMaximumNumberPatchRows, "Error getting maximum number of rows: %1");
}

double TestChartWrapper::getAbsolutePaperWidth() const {
    return get(YKTestChartGeneratorGetAbsolutePaperWidth, "Error getting absolute paper width: %1");
}

double TestChartWrapper::getAbsolutePaperHeight() const {
    return get(YKTestChartGeneratorGetAbsolutePaperHeight, "Error getting absolute paper height: %1");
}

double TestChartWrapper::getPrintablePaperWidth() const {
    return get(YKTestChartGeneratorGetPrintablePaperWidth, "Error getting printable paper width: %1");
}

double TestChartWrapper::getPrintablePaperHeight() const {
    return get(YKTestChartGeneratorGetPrintablePaperHeight, "Error getting printable paper height: %1");
}

double TestChartWrapper::getMaximumPatchWidth() const {
    return get(YKTestChartGeneratorGetMaximumPatchWidth, "Unable to retrieve Maximum patch width. ykStatus: %1");
}

double TestChartWrapper::getMinimumPatchWidth() const {
    return get(YKTestChartGeneratorGetMinimalPatchWidth, "Unable to retrieve minimum patch width. ykStatus: %1");
}

double TestChartWrapper::getMaximumPatchHeight() const {
    return get(YKTestChartGeneratorGetMaximumPatchHeight, "Unable to retrieve Maximum patch height. ykStatus: %1");
}

double TestChartWrapper::getMinimumPatchHeight() const {
    return get(YKTestChartGeneratorGetMinimalPatchHeight, "Unable to retrieve minimum patch height. ykStatus: %1");
}

double TestChartWrapper::getMaximumHeaderEdgeSize() const {
    return get(YKTestChartGeneratorGetMaximumHeaderEdgeSize, "Error getting maximum header edge size: %1");
}

double TestChartWrapper::getMinimumHeaderEdgeSize() const {
    return get(YKTestChartGeneratorGetMinimumHeaderEdgeSize, "Error getting minimum header edge size: %1");
}

double TestChartWrapper::getHeaderEdgeSizeAbsolute() const {
    return get(YKTestChartGeneratorGetHeaderEdgeAbsolute, "Error getting absolute header edge size: %1");
}

int TestChartWrapper::getHeaderEdgePercent() const {
    return get(YKChartGeneratorGetHeaderEdgePercent, "Error getting percent header edge: %1");
}

double TestChartWrapper::getPatchWidthPercent() const {
    return get(YKTestChartGeneratorGetPatchWidthPercent, "Error getting percent patch width: %1");
}

double TestChartWrapper::getPatchHeightPercent() const {
    return get(YKTestChartGeneratorGetPatchHeightPercent, "Error getting percent patch height: %1");
}

double TestChartWrapper::getPatchWidthAbsolute() const {
    return get(YKTestChartGeneratorGetPatchWidthAbsolute, "Error getting Absolute patch width: %1");
}

double TestChartWrapper::getPatchHeightAbsolute() const {
    return get(YKTestChartGeneratorGetPatchHeightAbsolute, "Error getting Absolute patch height: %1");
}

// False means that layout is untouched. True doesn't promise that all fields were filled: one
// whose key the engine left out keeps the caller's value, so the caller should start with sensible
// ones.
bool TestChartWrapper::getFeedraTestChartInfo(FeedraTestChartInfo& layout) const {
    if (!isInitialized())
        return false;
    RFStatus status = YK_OK;
    const EngineMap map(YKChartGenerationGetFeedraTestChartInfo(_generator.get(), &status));
    if (!succeeded(status, "Unable to get feedra test chart info : %1"))
        return false;
    QMap<QString, QString> values;
    // The filter lets all keys through; the choice is made by the names looked up below.
    EngineMaps::read(map.get(), values, [](const QString&) { return true; });
    // The keys are the engine's spelling and have to match it exactly. A mistyped one wouldn't
    // fail but leave its field unset without a word.
    valueFromMap(values, "NumberOfRows", layout.numberOfRows);
    valueFromMap(values, "NumberOfColumns", layout.numberOfColumns);
    valueFromMap(values, "ChartSizeX", layout.chartWidth);
    valueFromMap(values, "BarSizeX", layout.largeBarWidth);
    valueFromMap(values, "BarSizeY", layout.largeBarHeight);
    valueFromMap(values, "DistancePaperEdgeToBar", layout.distanceToLargeBar);
    valueFromMap(values, "DistanceBarToFirstLine", layout.distanceToFirstLine);
    valueFromMap(values, "MarkerDistance", layout.markerDistance);
    valueFromMap(values, "PatchSizeX", layout.patchWidth);
    valueFromMap(values, "PatchSizeY", layout.patchHeight);
    valueFromMap(values, "MarkerPatchDistance", layout.distanceToFirstField);
    return true;
}

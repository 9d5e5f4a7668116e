/*
 * Keeps the shared chart record and the layout computed from it in step, and tells the views when
 * to draw again. A change goes into the record; the wrapper then lays the record out and supplies
 * the sizes and limits that the getters convert to the record's unit. Patch and header sizes
 * travel as percentages between those limits, so the limits of the right instrument must be laid
 * out before a length is turned into a percentage. Pictures and image files start with a fresh
 * layout, which is also written back to the record.
 */
#include "printer/charts/TestChartModel.h"

#include "desktop/Utilities.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "printer/charts/MeasuringOrder.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/BasicWorkflows.h"

#include <QApplication>

#include <cmath>
#include <optional>

namespace {

// Lengths come through centimetres, inches and percentages: what is cut to a whole number may lack a hair of it.
constexpr double hair = 1e-6;

bool isPrinterQA() {
    return ActiveWorkflow::type == WorkflowType_PrinterQA;
}

// Not held to 0 to 100. None for a layout whose size is fixed, or for no layout at all.
std::optional<double> percentOf(double value, double least, double most) {
    if (least == most)
        return std::nullopt;
    // A range of 6 to 16 turns 8 into 20 percent and 5 into -10. Only a length below zero is taken
    // as 0 percent.
    return value < 0 ? 0 : (value - least) / (most - least) * 100;
}

} // namespace

TestChartModel::TestChartModel(TestChartWrapper* wrapper, TestChartInfo& chart)
    : _testChartWrapper(wrapper)
    , _testChartInfo(chart) {}

void TestChartModel::updatePreview() {
    // A signal held back is dropped and not sent later, so whoever clears the flag has to ask for
    // the drawing.
    if (!blockPatchesViewUpdate)
        emit sgUpdateColorPatchesView();
}

void TestChartModel::onUpdateViewAndControls() {
    updatePreview();
    emit sgUpdateView();
}

void TestChartModel::onTestChartInfoUpdated() {
    onUpdateViewAndControls();
    emit sgTestChartInfoUpdated();
}

void TestChartModel::onCheckForSaved() {
    if (isChartReader())
        noteSaved();
}

void TestChartModel::setPrinterSelection(const QString& name) {
    // A null name leaves the printer as it is, while an empty one that isn't null replaces it.
    if (!name.isNull())
        _testChartInfo.printerName = name;
}

bool TestChartModel::createDefaultTestChart() {
    return _testChartWrapper->initializeTestChart(_testChartInfo) > 0;
}

void TestChartModel::setWorkflowType() {
    _testChartInfo.colorSpace = ActiveWorkflow::colorSpace;
    // Makes isChartAsSaved() answer no until noteSaved() has run again, whatever fingerprint is
    // still kept.
    testChartSaved = false;
    createDefaultTestChart();
    // A chart on paper takes the new ink colour space but keeps its device, paper and patch sizes.
    if (!mayAdaptLayout())
        return;
    // With the defaults on, this renews the stored percentages. No signal is sent, since more
    // settings may follow.
    setUsePatchLayoutDefaults(getUsePatchLayoutDefaults(), false);
    if (isBasicPrinterWorkflow(ActiveWorkflow::type)) {
        _testChartInfo.setUseDefaultPageDimensions(true);
        const double margin = fromMm(TestChartInfo::DEFAULT_MARGINS);
        storeMargins(margin, margin, margin, margin);
        setUsePatchLayoutDefaults(true, true);
        _testChartInfo.setDimensionUnit(getEasyModeDefaultDimensionUnits());
        setPaperFormatAndOrientation(getEasyModeDefaultPaperSize());
    } else if (ActiveWorkflow::type == WorkflowType_PrinterProfileOBC) {
        _testChartInfo.setMeasurementDevice(MeasurementDevice_Feedra);
        _testChartInfo.useLegacyTestChart = false;
    }
}

// --- A chart on paper

bool TestChartModel::mayChangeLayout() {
    if (mayAdaptLayout() || isPrinterQA()) // a wedge has a layout of its own
        return true;
    // Whoever calls may have set a wait cursor; the user gets an arrow for as long as the question
    // is open.
    const OverrideCursor notWaiting(Qt::ArrowCursor);
    if (MessageBox::question(QApplication::activeWindow(), QCoreApplication::applicationName(),
                             tr("This chart has been saved, printed or measured already. Sheets that were printed so "
                                "far don't fit another layout and can no longer be measured.\n\nChange the layout?"),
                             QMessageBox::Yes | QMessageBox::No, QMessageBox::No) != QMessageBox::Yes)
        return false;
    // From here on mayAdaptLayout() is true, so the question doesn't come back until the chart is
    // put on paper again.
    _testChartInfo.takeOffPaper();
    return true;
}

void TestChartModel::notePrinted() {
    _testChartInfo.putOnPaper();
    _testChartInfo.setPrintedTitle(getTitleString());
}

// --- Pages

void TestChartModel::setCurrentPageNumber(int page) {
    // Only the lower end is held here. A page past the last one is brought back to 1 by
    // getTestChartPixMap(), when the new page count is known.
    _currentPageNumber = std::max(page, 1);
    updatePreview();
}

void TestChartModel::decreaseCurrentPageNumber() {
    if (canDecreasePageNumber())
        setCurrentPageNumber(_currentPageNumber - 1);
}

void TestChartModel::increaseCurrentPageNumber() {
    if (canIncreasePageNumber())
        setCurrentPageNumber(_currentPageNumber + 1);
}

// --- The instrument

bool TestChartModel::isChartReader() const {
    // This depends on the order of the enum: a device placed between these two counts as a chart
    // reader too.
    return getMeasurementDevice() >= MeasurementDevice_Feedra && getMeasurementDevice() <= MeasurementDevice_Feedra2XL;
}

void TestChartModel::setMeasurementDevice(MeasurementDevice device) {
    _testChartInfo.setMeasurementDevice(device);
    if (device == MeasurementDevice_Gantrel2 && isPrinterQA())
        _testChartInfo.measurementMode = MeasurementMode_SingleScan;
    // The limits have to be those of the new device before the calls below turn lengths into
    // percentages of them.
    createDefaultTestChart();
    processPatchWidthAbsolute(getPatchSizeWidthValue());
    processPatchHeightAbsolute(getPatchHeightAbsolute());
    onUpdateViewAndControls();
}

void TestChartModel::setDSCABarcodeEnabled(bool enabled) {
    _testChartInfo.setBarCodeEnabled(enabled);
    onUpdateViewAndControls();
}

// The barcode goes off whichever way the margins are switched. The call that does it also sends
// the signals for both changes.
void TestChartModel::setDSCATightMarginsEnabled(bool enabled) {
    _testChartInfo.setFeedraTightMarginsEnabled(enabled);
    setDSCABarcodeEnabled(false);
}

// setUsePatchLayoutDefaults() lays the chart out only when the defaults are on. With sizes of the
// user's own, the explicit layout here is the one that takes up the change.
void TestChartModel::setUseSondorLegacyTestChart(bool legacy, bool update) {
    _testChartInfo.useLegacyTestChart = legacy;
    createDefaultTestChart(); // the layout of whichever instrument the chart is for
    setUsePatchLayoutDefaults(getUsePatchLayoutDefaults(), update);
}

// --- The paper

void TestChartModel::setPageDimensionsUnit(DimensionUnit unit) {
    _testChartInfo.setDimensionUnit(unit);
    emit sgUpdateView();
}

void TestChartModel::setPaperFormat(PaperFormat format) {
    setPaperFormatAndOrientation(format);
    // A custom format keeps the width and height of the user; any other format takes the page size
    // that belongs to it.
    _testChartInfo.setUseDefaultPageDimensions(format != PaperFormat_Custom);
    onUpdateViewAndControls();
}

void TestChartModel::setPaperFormatAndOrientation(PaperFormat format) {
    const bool hasRuler =
        getMeasurementDevice() == MeasurementDevice_Sondor || getMeasurementDevice() == MeasurementDevice_Sondor2;
    // A format that suits the ruler lies in landscape for the two Sondor devices. Any other
    // pairing gets portrait, even if landscape was chosen before.
    _testChartInfo.setPaperOrientation(hasRuler && PaperFormats::fitsRulerInLandscapeMode(format)
                                           ? PaperOrientation_Landscape
                                           : PaperOrientation_Portrait);
    _testChartInfo.setPaperFormat(format);
}

void TestChartModel::setPageOrientation(PaperOrientation orientation) {
    _testChartInfo.setPaperOrientation(orientation);
    updatePreview();
}

DimensionUnit TestChartModel::getEasyModeDefaultDimensionUnits() {
    return Utilities::isMetricLocale() ? DimensionUnit_Millimeter : DimensionUnit_Inch;
}

PaperFormat TestChartModel::getEasyModeDefaultPaperSize() {
    return PaperFormats::usual();
}

double TestChartModel::asShown(double length) const {
    return roundDigitToPrecision(length, getDecimals());
}

void TestChartModel::setCustomPageDimensions(double width, double height, bool update) {
    _testChartInfo.setPageWidth(width);
    _testChartInfo.setPageHeight(height);
    // Giving a size of one's own is enough to end the default dimensions, even if the numbers
    // equal those of a known format.
    _testChartInfo.setUseDefaultPageDimensions(false);
    if (update)
        updatePreview();
}

void TestChartModel::storeMargins(double top, double bottom, double left, double right) {
    _testChartInfo.setPrintMarginTop(top);
    _testChartInfo.setPrintMarginBottom(bottom);
    _testChartInfo.setPrintMarginLeft(left);
    _testChartInfo.setPrintMarginRight(right);
}

void TestChartModel::setPrintMargins(double top, double bottom, double left, double right) {
    storeMargins(top, bottom, left, right);
    updatePreview();
}

// --- Patches and header

TestChartModel::PatchWishes TestChartModel::patchWishes() const {
    // The four numbers are default width, default height, least width and least height. {10, 0,
    // 10, 0} thus asks for patches 10 mm wide, leaves the height to the layout's minimum, and
    // warns about widths under 10 mm but about no height.
    switch (getMeasurementDevice()) {
    case MeasurementDevice_Sondor:
        return {10, 0, 10, 0};
    case MeasurementDevice_Sondor2:
        return getUseSondorLegacyTestChart() ? PatchWishes{10, 0, 10, 8} : PatchWishes{8, 0, 7, 8};
    case MeasurementDevice_Gantrel:
        return {7.5, 7, 6, 7};
    case MeasurementDevice_Gantrel2:
        // Dual scan has the same numbers as default and as least size, so its default patch just
        // escapes the warning. In the other mode the default height of 7 mm is also the least, but
        // the width may shrink from 7 to 6 mm.
        return _testChartInfo.getLayoutMode() == MeasurementMode_DualScan ? PatchWishes{8, 7.5, 8, 7.5}
                                                                          : PatchWishes{7, 7, 6, 7};
    default:
        // All zeros: both defaults become the layout's minimum, and neither size brings a warning.
        return {};
    }
}

bool TestChartModel::needsDualScanRoom() const {
    return getMeasurementDevice() == MeasurementDevice_Gantrel2 &&
           _testChartInfo.getLayoutMode() == MeasurementMode_DualScan && !isPrinterQA();
}

double TestChartModel::getDefaultPatchWidthInMM() const {
    const double wish = patchWishes().defaultWidth;
    // The wrapper counts in centimetres, so a minimum of 0.8 becomes 8 mm here.
    return wish > 0 ? wish : Utilities::Cm2Mm(_testChartWrapper->getMinimumPatchWidth());
}

double TestChartModel::getDefaultPatchHeightInMM() const {
    const double wish = patchWishes().defaultHeight;
    return wish > 0 ? wish : Utilities::Cm2Mm(_testChartWrapper->getMinimumPatchHeight());
}

// A control wedge is to take little room beside the job.
double TestChartModel::defaultPatchWidth() const {
    return isPrinterQA() ? getMinimumPatchWidth() : fromMm(getDefaultPatchWidthInMM());
}

// With the defaults on, the answer comes from the device's wishes and not from the layout.
// setUsePatchLayoutDefaults() needs that, as it reads the size here to store the matching
// percentage.
double TestChartModel::getPatchWidthAbsolute() const {
    return getUsePatchLayoutDefaults() ? defaultPatchWidth() : fromCm(_testChartWrapper->getPatchWidthAbsolute());
}

double TestChartModel::getPatchHeightAbsolute() const {
    return getUsePatchLayoutDefaults() ? fromMm(getDefaultPatchHeightInMM())
                                       : fromCm(_testChartWrapper->getPatchHeightAbsolute());
}

double TestChartModel::getHeaderEdgeSizeAbsolute() const {
    // The default header is the smallest one, which is stored as 0 percent.
    return getUsePatchLayoutDefaults() ? getMinimumHeaderEdgeSize()
                                       : fromCm(_testChartWrapper->getHeaderEdgeSizeAbsolute());
}

double TestChartModel::getPatchSizeWidthValue() const {
    return getUsePatchLayoutDefaults() ? defaultPatchWidth() : fromMm(_testChartInfo.getPatchSizeWidthValue());
}

double TestChartModel::getPatchSizeHeightValue() const {
    return fromMm(getUsePatchLayoutDefaults() ? getDefaultPatchHeightInMM() : _testChartInfo.getPatchSizeHeightValue());
}

void TestChartModel::setUsePatchLayoutDefaults(bool on, bool update) {
    // Set before the getters below are called, because they look at this flag to choose between
    // default sizes and those laid out.
    _testChartInfo.usePatchSettingDefaults = on;
    // Sizes of the user's own are in the record already.
    if (on) {
        // Brings the limits up to date first. The three percentages stored after it show in the
        // wrapper with the next layout.
        createDefaultTestChart();
        processPatchHeightAbsolute(getPatchHeightAbsolute());
        processPatchWidthAbsolute(getPatchWidthAbsolute());
        processHeaderEdgeSizeAbsolute(getHeaderEdgeSizeAbsolute());
    }
    if (update)
        onUpdateViewAndControls();
}

void TestChartModel::processPatchWidthAbsolute(double width) {
    // If the least and greatest width are equal there is no percentage, and the record keeps the
    // one it had.
    if (const auto percent = percentOf(width, getMinimumPatchWidth(), getMaximumPatchWidth()))
        _testChartInfo.setPatchSizeWidthPercent(*percent);
}

void TestChartModel::processPatchHeightAbsolute(double height) {
    if (const auto percent = percentOf(height, getMinimumPatchHeight(), getMaximumPatchHeight()))
        _testChartInfo.setPatchSizeHeightPercent(*percent);
}

void TestChartModel::processHeaderEdgeSizeAbsolute(double size) {
    // The header is stored in whole percent. A quotient of 0.29 times 100 comes out just under 29
    // in floating point and would be cut to 28 without the hair added.
    if (const auto percent = percentOf(size, getMinimumHeaderEdgeSize(), getMaximumHeaderEdgeSize()))
        _testChartInfo.setHeaderEdgePercent(int(*percent + hair));
}

void TestChartModel::leaveDefaults() {
    _testChartInfo.usePatchSettingDefaults = false;
    updatePreview();
}

void TestChartModel::setPatchWidthAbsolute(double width) {
    processPatchWidthAbsolute(width);
    _testChartInfo.setPatchSizeWidthValue(width); // also where no page can be drawn with it
    leaveDefaults();
}

void TestChartModel::setPatchHeightAbsolute(double height) {
    processPatchHeightAbsolute(height);
    _testChartInfo.setPatchSizeHeightValue(height);
    leaveDefaults();
}

// No length is remembered for the header as it is for the patches, only the whole percentage. A
// size one third of the way through the range is kept as 33, so it may read back slightly
// different.
void TestChartModel::setHeaderEdgeSizeAbsolute(double size) {
    processHeaderEdgeSizeAbsolute(size);
    leaveDefaults();
}

double TestChartModel::roundDigitToPrecision(double value, double decimals) {
    const double scale = std::pow(10, decimals);
    // Rounds to the nearest step with halves going up: 0.25 at one decimal gives 2.5, less
    // 0.4999999999999 is just over 2, and ceil makes it 3, hence 0.3. Taking off a full 0.5 would
    // send that half down to 0.2.
    return std::ceil(value * scale - 0.4999999999999) / scale;
}

bool TestChartModel::isBelow(double value, double leastMm, double& minimum) const {
    if (leastMm <= 0)
        return false;
    // Both sides are compared as the user sees them. 6 mm are 0.23622 inch and show as 0.236; a
    // typed 0.236 would otherwise count as too small. The minimum is filled in even when the
    // answer is no.
    minimum = asShown(fromMm(leastMm));
    return asShown(value) < minimum;
}

bool TestChartModel::doWeNeedThePatchWidthWarning(double width, double& minimum) const {
    return isBelow(width, patchWishes().leastWidth, minimum);
}

bool TestChartModel::doWeNeedThePatchHeightWarning(double height, double& minimum) const {
    return isBelow(height, patchWishes().leastHeight, minimum);
}

// --- Pictures

// Whatever leaves the program is laid out from the record first, and the record learns where its patches stand.
bool TestChartModel::layOut() {
    // If either step fails, no patch is placed and drawTestChartImages() reports 0 files.
    if (!createDefaultTestChart() || !_testChartWrapper->storeLayout(_testChartInfo))
        return false;
    if (!isPrinterQA()) // a wedge has places of its own
        MeasuringOrder::placePatches(_testChartInfo);
    return true;
}

QSize TestChartModel::getTestChartPixMapSize(int width, int height) {
    if (!createDefaultTestChart())
        return {};
    // Paper goes in as whole millimetres, so 21 by 29.7 cm become 210 and 297. Without a layout
    // the size returned is an invalid one.
    return Utilities::getTestChartSize(width, height,
                                       qRound(Utilities::Cm2Mm(_testChartWrapper->getAbsolutePaperWidth())),
                                       qRound(Utilities::Cm2Mm(_testChartWrapper->getAbsolutePaperHeight())));
}

QPixmap TestChartModel::getTestChartPixMap(int page, int width, int height) {
    // The page that was shown may be gone with the change that is being drawn.
    if (createDefaultTestChart() && _testChartWrapper->storeLayout(_testChartInfo)) {
        // The page count is read from the record, so it is checked only after storeLayout(). The
        // current page and the requested one are corrected separately, as they needn't be the
        // same, and no signal is sent because this runs during drawing.
        if (_currentPageNumber > getNumberOfPages())
            _currentPageNumber = 1;
        if (page > getNumberOfPages())
            page = 1;
    }
    return _testChartWrapper->render(page, width, height);
}

// Leaves the chart off paper: whoever prints these images calls notePrinted() afterwards.
int TestChartModel::drawTestChartImages(const QString& path, TestChartImageFileFormat format) {
    return layOut() ? _testChartWrapper->saveTestChart(path, format) : 0;
}

int TestChartModel::saveTestChartImages(const QString& path, TestChartImageFileFormat format) {
    const int files = drawTestChartImages(path, format);
    // When no file came out there are no sheets to protect, and the layout stays free to change.
    if (files > 0)
        notePrinted();
    return files;
}

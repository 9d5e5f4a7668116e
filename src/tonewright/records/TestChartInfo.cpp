/*
 * Keeps a test chart together: its layout, its patches with their measurements, and the settings
 * that depend on them. The patches stand by group in _patchCollection and once more as one list in
 * _testChartPatches, which the measurement queries read. Setting a group ends in
 * takeChartFromGroups(), which rebuilds that list, takes the chart off paper and selects a
 * measurement condition that the patches have. Pages, rows and columns aren't stored for that but
 * worked out from the layout and the number of patches when asked for.
 */
#include "records/TestChartInfo.h"

#include "colour/PatchVec.h"
#include "foundation/MessageBox.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <QApplication>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

using YKCT::ByFirstColorSpace;
using YKCT::ColorValue;
using YKCT::PatchCollection;
using YKCT::PatchVec;

namespace {

// Applies only when a chart is copied; setInkLimit() has a lower bound of its own.
constexpr int MinimumInkLimitOfCopies = 200;

ByFirstColorSpace printValues() {
    return ByFirstColorSpace(ColorValue::printMeasurementColorSpaces());
}

ByFirstColorSpace printAndDisplayValues() {
    return ByFirstColorSpace(ColorValue::printAndDisplayMeasurementColorSpaces());
}

void tell(const QString& text) {
    MessageBox::critical(QApplication::activeWindow(), QApplication::applicationName(), text);
}

// So many that all patches find room.
int groupsOf(int size, int patches) {
    // Division rounded up: 450 patches in groups of 200 give 649 / 200 = 3. The size must be above
    // 0, which both callers make sure of.
    return (patches + size - 1) / size;
}

} // namespace

// --- Life

TestChartInfo::TestChartInfo() = default;

// A QObject can't be copied, so that base starts afresh, without parent or connections. The extra
// inks must exist before the body runs, because copyFromAnotherInstance() writes into them.
TestChartInfo::TestChartInfo(const TestChartInfo& other)
    : QObject()
    , TestChartOptions()
    , _plusNColorInfo(other._plusNColorInfo) {
    copyFromAnotherInstance(other);
}

TestChartInfo::~TestChartInfo() = default;

TestChartInfo& TestChartInfo::operator=(const TestChartInfo& other) {
    // Without this test, a chart assigned to itself could have its ink limit raised by the copy.
    if (this != &other)
        copyFromAnotherInstance(other);
    return *this;
}

void TestChartInfo::copyFromAnotherInstance(const TestChartInfo& other) {
    TestChartOptions::operator=(other);
    _chart = other._chart;
    // A limit of 150 arrives as 200, one of 320 stays. It is set directly and not by
    // setInkLimit(), so no signal goes out.
    _chart.inkLimit = std::max(other._chart.inkLimit, MinimumInkLimitOfCopies);
    rowsPerPage = other.rowsPerPage;
    _patchCollection = other._patchCollection;
    _baseSpotCollection = other._baseSpotCollection;
    _loadedSpotColors = other._loadedSpotColors;
    _testChartPatches = other._testChartPatches;
    _plusNColorInfo->copyPlusNColorInfo(other.plusNColorInfo()); // in place: the profile settings may share them
}

void TestChartInfo::reset() {
    // Options and layout go back to their defaults without a signal. The extra inks aren't
    // touched.
    TestChartOptions::operator=({});
    _chart = {};
    rowsPerPage.clear();
    clearPatches();
    // setInkLimit() tells nobody while this is on, so it must not stay on after a reset.
    _updatingFromAttributes = false;
}

// Patches of pictures and spot colours lie scattered, and tell little of the inks between them.
double TestChartInfo::mostInk() const {
    const QList<YKCT::Patch> core = _patchCollection.getPatches(PatchCollection::PATCHES_CORE);
    double most = 0;
    // A chart without core patches is judged by all it has. Patches without a value in the chart's
    // colour space don't count; if there are none with one, the result is 0, which
    // setMeasuredInk() takes for no chart.
    for (const YKCT::Patch& patch : core.isEmpty() ? _testChartPatches : core) {
        ColorValue* value = nullptr;
        if (patch.targetColor(TestChartColorSpaces::convertToYKColorSpace(colorSpace), value))
            most = std::max(most, std::accumulate(value->coordinates().begin(), value->coordinates().end(), 0.0));
    }
    // Whole percent, like the chart's own ink limit: a sum of doubles such as 319.9999 becomes 320
    // and can be compared with a chosen limit.
    return std::round(most);
}

// --- Settings that others follow

void TestChartInfo::setInkLimit(int limit) {
    _chart.inkLimit = std::max(limit, MinimumInkLimit);
    // While attributes are being read the limit is stored silently.
    if (!_updatingFromAttributes)
        emit sgInkLimitUpdated(_chart.inkLimit);
}

void TestChartInfo::setMeasurementDevice(MeasurementDevice device) {
    _chart.device = device;
    // These two get the gray chart of standards; the others, None included, get the reference. The
    // signal goes out even if the device stays the same.
    const bool isSecondGeneration = device == MeasurementDevice_Sondor2 || device == MeasurementDevice_Gantrel2;
    emit sgGrayChartTypeUpdated(isSecondGeneration ? OBCGrayChartType_Standards : OBCGrayChartType_Reference);
}

QString TestChartInfo::measurementDeviceString() const {
    return MeasurementDevices::getMeasurementDevices().value(_chart.device);
}

void TestChartInfo::setMeasurementCalibration(eDeviceCalibrationStandard standard, eWorkflowType type) {
    measurementCalibration = standard;
    // In these three workflows only the current standard changes, and the anchor keeps its former
    // value.
    if (type != WorkflowType_PrinterProfileOptimization && type != WorkflowType_PrinterQA &&
        type != WorkflowType_DataAnalysis)
        anchorCalibration = standard;
}

// --- Pages

int TestChartInfo::getPageCount() const {
    const int cells = _chart.rows * _chart.columns;
    // A layout without cells counts as one page, which also avoids a division by zero. With 10
    // rows and 20 columns, 450 patches take 3 pages.
    return cells <= 0 ? 1 : groupsOf(cells, getTotalNumberOfPatches());
}

// Pages count from 1. With 30, 28 and 12 in the table, pages 1 and 2 have 30 and 28 rows, and page
// 3 is worked out by device.
int TestChartInfo::numberRowsForPage(int page) const {
    // The last page is never taken from the table.
    if (page > 0 && rowsPerPage.size() >= 2 && page < rowsPerPage.size())
        return rowsPerPage[page - 1];
    switch (_chart.device) {
    case MeasurementDevice_Sondor:
    case MeasurementDevice_Sondor2:
        return numberRowsForPageForOculonPro(page);
    case MeasurementDevice_None:
    case MeasurementDevice_Lucern:
    case MeasurementDevice_Lucern3:
        // Tells these devices apart from a page that has 0 rows.
        return -1;
    default:
        return _chart.rows;
    }
}

// A hand-held instrument isn't led over rows without patches at the chart's end.
int TestChartInfo::numberRowsForPageForOculonPro(int page) const {
    const int pages = getPageCount();
    if (page < pages)
        return _chart.rows;
    // groupsOf() divides by the columns.
    if (_chart.columns <= 0)
        return 0;
    const int onFullPages = _chart.rows * _chart.columns * (pages - 1);
    // With 10 rows, 20 columns and 450 patches, two full pages take 400; the 50 left need 3 rows.
    return groupsOf(_chart.columns, getTotalNumberOfPatches() - onFullPages);
}

int TestChartInfo::numberColumnsForPage(int page) const {
    const int cells = _chart.rows * _chart.columns;
    const int pages = getPageCount();
    // Cells above 0 also mean that the rows aren't 0, so the division below can be done.
    if (_chart.device != MeasurementDevice_GantrelCompatibility || cells <= 0 || page != pages)
        return _chart.columns;
    // Takes away the columns that are wholly empty: 3 pages of 200 cells for 450 patches leave 150
    // cells, or 15 columns of 10 rows, so 5 of 20 remain. The division rounds down, which keeps a
    // column that is partly filled.
    return _chart.columns - (pages * cells - getTotalNumberOfPatches()) / _chart.rows;
}

// --- On paper

void TestChartInfo::putOnPaper() {
    // Only the step onto paper takes the title. Renaming the chart later, or calling this again,
    // leaves the title that stands on the print.
    if (!std::exchange(_chart.isOnPaper, true))
        _chart.printedTitle = _chart.title;
}

// The patches keep their room, unless that is what the user changes.
void TestChartInfo::takeOffPaper() {
    // The mode that the layout was made for becomes the current one. This has to be asked before
    // the flag is cleared.
    if (isOnPaper() && _chart.device == MeasurementDevice_Gantrel2)
        measurementMode = _chart.layoutMode;
    _chart.isOnPaper = false;
}

// --- Checks

bool TestChartInfo::validateChartLayout() const {
    // A missing size is taken to be anything below this, which avoids comparing a double with
    // exactly 0.
    constexpr double smallest = 0.01; // mm
    if (_chart.patchHeight < smallest || _chart.patchWidth < smallest)
        tell(tr("This file does not contain patch size information.\n\n"
                "Default values for the patch size will be applied.\n"
                "All patches will be imported, but the layout on the page may change."));
    // A missing size is no reason to refuse the file, so the message is all that happens here.
    return true;
}

bool TestChartInfo::validateColorSpace() const {
    // A colour space is supported if it has a name in this map.
    if (TestChartColorSpaces::getColorSpaceStrings().contains(colorSpace))
        return true;
    tell(tr("Cannot import this file.\n\nColorspace setting not found or not supported."));
    return false;
}

// --- Patches

void TestChartInfo::takeChartFromGroups() {
    // Changed patches no longer match the printed sheet. setTestChartPatches() puts the flag back
    // when a document brings the whole chart.
    _chart.isOnPaper = false;
    _testChartPatches = _patchCollection.getTotalPatchList();
    // Reads _testChartPatches, so the list has to be rebuilt first.
    updateIlluminationMode();
}

QList<YKCT::Patch>& TestChartInfo::getPatchCollection(const QString& group) {
    // This refers into the collection: patches added or removed through it don't reach
    // _testChartPatches until takeChartFromGroups() runs.
    return group == PatchCollection::PATCHES_ALL ? _patchCollection.getTotalPatchList()
                                                 : _patchCollection.getPatches(group);
}

void TestChartInfo::setTestChartPatches(const QList<YKCT::Patch>& patches, const QString& group) {
    // Remembered here because takeChartFromGroups() clears the flag further down.
    const bool isOnPaper = _chart.isOnPaper && group == PatchCollection::PATCHES_ALL; // as their document says
    if (group == PatchCollection::PATCHES_ALL) {
        // Documents hold their patches before their attributes: the counts may still be those of the former chart.
        if (_patchCollection.expectedCounts().total() != patches.size())
            _patchCollection.expectedCounts() = {};
        _patchCollection.createPatchesByGroupID(patches);
    } else {
        _patchCollection.setPatchesByGroupID(group, patches);
    }
    // Spot and image patches are additions and say nothing about where the chart itself comes
    // from.
    if (group == PatchCollection::PATCHES_ALL || group == PatchCollection::PATCHES_CORE)
        _chart.arePatchesBrought = !patches.isEmpty();
    if (group == PatchCollection::PATCHES_ALL || getSpotPatches().isEmpty())
        keepLoadedSpotColors();
    takeChartFromGroups();
    _chart.isOnPaper = isOnPaper;
    // Sent last, when groups, list, flags and condition agree again, because a slot may read them
    // at once.
    emit sgTestChartUpdated();
}

void TestChartInfo::setGeneratedPatches(const QList<YKCT::Patch>& patches) {
    setCorePatches(patches);
    // Has to follow setCorePatches(), which marks a list that isn't empty as brought.
    _chart.arePatchesBrought = false;
}

void TestChartInfo::clearPatches() {
    // Groups and list are emptied together so that neither outlives the other. No signal is sent;
    // that is left to the caller.
    _chart.isOnPaper = _chart.arePatchesBrought = _chart.scramblePatches = false;
    _loadedSpotColors.clear();
    _patchCollection.clearAllPatches();
    _testChartPatches.clear();
    selectedMeasurementCondition = IlluminationMode_Unset;
}

void TestChartInfo::setCorePatches(const QList<YKCT::Patch>& patches) {
    setTestChartPatches(patches, PatchCollection::PATCHES_CORE);
}

void TestChartInfo::setImagePatches(const QList<YKCT::Patch>& patches) {
    // Unlike setTestChartPatches(), this sends no signal and leaves arePatchesBrought as it is,
    // but the chart still comes off paper.
    _patchCollection.setPatchesByGroupID(PatchCollection::PATCHES_IMAGE, patches);
    takeChartFromGroups();
}

int TestChartInfo::getNumberOfCorePatches() const {
    return _patchCollection.getNumberOfPatches(PatchCollection::PATCHES_CORE);
}

int TestChartInfo::getNumberImageExtractPatches() const {
    return _patchCollection.getNumberOfPatches(PatchCollection::PATCHES_IMAGE);
}

int TestChartInfo::getNumberOfSpotColorPatches() const {
    return _patchCollection.getNumberOfPatches(PatchCollection::PATCHES_SPOT);
}

// --- Measurements. The copies of the list are shared, not deep: nothing changes them.

void TestChartInfo::getAvailableMeasurementConditions(QList<eIlluminationMode>& conditions) const {
    QList<YKCT::Patch> patches = _testChartPatches;
    YKCT::IlluminationModeList measured;
    PatchVec(patches).getMeasurementConditions(measured);
    // Appends, so whatever the caller's list already holds stays in it.
    conditions += measured;
}

bool TestChartInfo::hasUVMeasuredColor() const {
    QList<YKCT::Patch> patches = _testChartPatches;
    // Asks for M0 alone; measurements under another mode don't count.
    return PatchVec(patches).hasMeasurementCondition(IlluminationMode_M0);
}

bool TestChartInfo::hasAtLeastOneMeasuredColor() const {
    QList<YKCT::Patch> patches = _testChartPatches;
    // Asks for print values only, while hasMeasuredColor() accepts those of displays too.
    return PatchVec(patches).hasAtLeastOneMeasuredColor(printValues());
}

bool TestChartInfo::hasMeasuredColor() const {
    QList<YKCT::Patch> patches = _testChartPatches;
    QList<eIlluminationMode> shared;
    getAvailableMeasurementConditions(shared);
    // Without any measurement condition the answer is no, and the colours aren't looked at.
    return !shared.isEmpty() && PatchVec(patches).hasMeasuredColor(printAndDisplayValues());
}

bool TestChartInfo::hasMeasuredColor(eIlluminationMode condition) const {
    QList<YKCT::Patch> patches = _testChartPatches;
    return PatchVec(patches).hasMeasuredColor(printAndDisplayValues(), condition);
}

bool TestChartInfo::hasIncompleteMeasuredColor() const {
    // An empty chart isn't incomplete, but one without a single measurement is, just like one that
    // is partly measured.
    return !_testChartPatches.isEmpty() && !hasMeasuredColor();
}

void TestChartInfo::clearMeasuredColor() {
    // Works on the member itself, not on a copy as the queries above do, because here the patches
    // are meant to change.
    PatchVec(_testChartPatches).clearMeasurements();
    selectedMeasurementCondition = IlluminationMode_Unset;
}

void TestChartInfo::updateIlluminationMode() {
    QList<eIlluminationMode> measured;
    // Without a measured print colour the list stays empty, and the condition becomes Unset below.
    if (hasAtLeastOneMeasuredColor())
        getAvailableMeasurementConditions(measured);
    // The selection stays as long as the patches have it. With M1 selected and M0 and M2 measured,
    // in that order, it becomes M0.
    if (!measured.contains(selectedMeasurementCondition))
        selectedMeasurementCondition = measured.value(0, IlluminationMode_Unset);
}

#include "moc_TestChartInfo.cpp"

/*
 * Looks after a chart while it is measured: it places and numbers the patches, keeps the
 * calibration and the measurement condition in step with the workflow, and judges whether readings
 * belong to the patches they were taken for. updateData() prepares the patches,
 * uponMeasurementTaken() keeps readings of different standards apart during a run, and
 * finalizeMeasurement() converts and completes them at its end. The chart belongs to someone else
 * and is held by reference, so changes made here are seen wherever it is used. Many decisions
 * depend on the type and colour space of the active workflow, which must be set beforehand.
 */
#include "printer/measurement/MeasurementModel.h"

#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/MeasurementOrder.h"
#include "colour/PrintedTarget.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "engine/CxfFile.h"
#include "foundation/Logger.h"
#include "foundation/WorkflowSettings.h"
#include "printer/charts/MeasuringOrder.h"
#include "printer/charts/TestChartWrapper.h"
#include "printer/patchsets/PatchSetModel.h"
#include "records/PrinterQAInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/Exception.h"
#include "workflow/PageModels.h"
#include "workflow/WorkFlow.h"

#include <QVector3D>

#include <cmath>
#include <numeric>

using namespace YKCT;

namespace {

bool isPrinterQA() {
    return ActiveWorkflow::type == WorkflowType_PrinterQA;
}

// Control wedges and references come with a layout; all other charts get theirs from the generator.
bool hasOwnLayout() {
    return isPrinterQA() || ActiveWorkflow::type == WorkflowType_MeasureReferenceChart;
}

// Gives an invalid QColor if the conversion fails, which callers test with isValid(). Channels are
// rounded and then clamped, so -3.2 becomes 0 and 256.7 becomes 255; QColor would treat a channel
// outside 0 to 255 as invalid.
template<class Value>
QColor srgb(Value& value) {
    RgbColorValue rgb;
    if (!value.convertToSrgb(rgb))
        return {};
    const auto channel = [&](int index) { return std::clamp(qRound(rgb.coordinates().value(index)), 0, 255); };
    return {channel(0), channel(1), channel(2)};
}

// Gives a Lab value to readings that have only a spectrum. A reading that already has one is left
// as it is, so Lab values are never recomputed here, even if the spectrum has changed since.
void addLabToSpectra(Patch& patch) {
    for (const auto& reading : patch.measurements()) {
        ColorValue* value = nullptr;
        SpectralColorValue* spectrum = nullptr;
        if (reading->colorValue(YK_LAB, value) || !reading->colorValue(YK_SPECTRAL, value) ||
            !value->toSpectral(spectrum))
            continue;
        // The reading takes the value over only if the conversion succeeds; otherwise the
        // unique_ptr deletes it.
        auto lab = std::make_unique<LabColorValue>();
        if (spectrum->convertTo(*lab, YK_ILLUMINANT_D50, 0))
            reading->addColorValue(lab.release());
    }
}

} // namespace

MeasurementModel::MeasurementModel(TestChartWrapper* wrapper, TestChartInfo& chart, const PrinterQAInfo* quality)
    : _testChartInfo(chart)
    , _testChartWrapper(wrapper)
    , _quality(quality) {
    // Passes the chart's own signal on, so that listeners need to know only the model.
    connect(&chart, &TestChartInfo::sgTestChartUpdated, this, &MeasurementModel::sgTestChartUpdated);
}

MeasurementModel& MeasurementModel::current() {
    // The cast also gives null when the workflow has no measurement model at all, so callers get
    // either a usable model or an exception.
    auto* const model = dynamic_cast<MeasurementModel*>(WorkFlow::getInstance()->measurementModel());
    if (!model)
        throw Exception(Exception::Failure, QStringLiteral("The workflow measures no charts."));
    return *model;
}

// The first patch stands for all of them; an empty chart has no target values.
bool MeasurementModel::hasTargetValues() const {
    const QList<Patch>& patches = _testChartInfo.getTestChartPatches();
    return !patches.isEmpty() && patches.first().deviceDependentCount() > 0;
}

// Relies on the order of the enumeration: a device listed between these two counts as a chart
// reader.
bool MeasurementModel::isChartReader() const {
    const MeasurementDevice device = _testChartInfo.getMeasurementDevice();
    return device >= MeasurementDevice_Feedra && device <= MeasurementDevice_Feedra2XL;
}

// Wedges matter only in the printer QA workflow, and _quality may be null.
ControlWedgeType MeasurementModel::controlWedgeType() const {
    return _quality && isPrinterQA() ? _quality->controlWedgeType : ControlWedgeType_None;
}

// --- The workflow

bool MeasurementModel::isWorkflowEZMode() {
    const eWorkflowType type = ActiveWorkflow::type;
    return type == WorkflowType_PrinterProfileEasy || type == WorkflowType_PindlePostScriptPrinter ||
           type == WorkflowType_PindlePrinter;
}

void MeasurementModel::initializeWorkflow(bool reset) {
    if (!reset)
        return;
    _testChartInfo.setAnchorCalibration(CalibrationStandard_Unset);
    setMeasurementCalibration(CalibrationStandard_Unset);
    _feedraTestChartInfo = {};
    _useBarcodeToIdentifyTestChart = false;
}

// Neither a workflow's file nor a text names the light and the standard that the profile to optimise was made for.
void MeasurementModel::recallAnchor() {
    if (ActiveWorkflow::type == WorkflowType_PrinterProfileOptimization &&
        required<PatchSetModel>().recallOptimizeProfile())
        recordConditionAndChoices();
}

// The anchor is recalled first, so that listeners already find the recorded condition and choices.
void MeasurementModel::notifyLoadWorkflow() {
    recallAnchor();
    emit sgTestChartInfoUpdated();
    emit sgWorkflowLoaded();
}

void MeasurementModel::onTestChartInfoUpdated() {
    updateData(false);
    emit sgTestChartInfoUpdated();
}

// --- Printer and paper

void MeasurementModel::setPrinterSelection(const QString& name) {
    // A null string means no choice and changes nothing, while an empty but non-null one is
    // stored.
    if (!name.isNull())
        _testChartInfo.printerName = name;
}

QStringList MeasurementModel::getPrinterNames() {
    return WorkflowSettings::getInstance()->getPrinterNames();
}

void MeasurementModel::addPrinter(const QString& name) {
    setPrinterSelection(name);
    WorkflowSettings::getInstance()->setPrinterNames(getPrinterNames() << name);
    emit sgUpdatePrinterComboBox();
}

void MeasurementModel::removePrinter(const QString& name) {
    QStringList names = getPrinterNames();
    names.removeOne(name);
    WorkflowSettings::getInstance()->setPrinterNames(names);
    // The first remaining name becomes the selection. When none remains, value(0) is a null
    // string, which setPrinterSelection() ignores.
    setPrinterSelection(names.value(0));
    emit sgUpdatePrinterComboBox();
}

QString MeasurementModel::getPrinterType() const {
    return PrinterTypes::getPrinterTypeMap().value(_testChartInfo.printerType);
}

void MeasurementModel::setPrinterType(const QString& text) {
    // A text that isn't in the map is stored as -1, for which getPrinterType() finds no text.
    _testChartInfo.printerType = PrinterTypes::getPrinterTypeMap().key(text, ePrinterType(-1));
}

void MeasurementModel::setPaperSelection(const QString& name) {
    if (!name.isNull())
        _testChartInfo.paper = name;
}

QStringList MeasurementModel::getPaperNames() {
    return WorkflowSettings::getInstance()->getPaperNames();
}

void MeasurementModel::addPaper(const QString& name) {
    setPaperSelection(name);
    WorkflowSettings::getInstance()->setPaperNames(getPaperNames() << name);
    emit sgUpdatePaperComboBox();
}

void MeasurementModel::removePaper(const QString& name) {
    QStringList names = getPaperNames();
    names.removeOne(name);
    WorkflowSettings::getInstance()->setPaperNames(names);
    setPaperSelection(names.value(0));
    emit sgUpdatePaperComboBox();
}

QString MeasurementModel::getPaperType() const {
    return PrinterTypes::getPaperTypeMap().value(_testChartInfo.paperType);
}

void MeasurementModel::setPaperType(const QString& text) {
    _testChartInfo.paperType = PrinterTypes::getPaperTypeMap().key(text, PaperType_NotSpecified);
}

// --- Where the patches are

void MeasurementModel::initializeTestChart() {
    _testChartWrapper->initializeTestChart(_testChartInfo);
    if (!hasOwnLayout())
        _testChartWrapper->storeLayout(_testChartInfo);
}

// In the printer QA workflow the patches keep the places that came with the wedge unless force is
// set. They are numbered in either case.
void MeasurementModel::updateData(bool force) {
    if (force || !isPrinterQA())
        setUpPatchesInMeasureOrder();
    numberPatches();
    emit sgUpdateView();
}

// The scan mode is settled first, because placePatches() is given the chart with that mode in it.
void MeasurementModel::setUpPatchesInMeasureOrder() {
    initializeMeasurementDevice();
    MeasuringOrder::placePatches(_testChartInfo);
}

// Makes the mode fit the device. A Gantrel2 keeps its mode if it is among the listed ones and
// otherwise gets the dual scan. The two Sondors and the chart readers keep whatever is set, and
// the remaining devices scan once.
void MeasurementModel::initializeMeasurementDevice() {
    const MeasurementDevice device = _testChartInfo.getMeasurementDevice();
    eMeasurementMode& mode = _testChartInfo.measurementMode;
    if (device == MeasurementDevice_Gantrel2) {
        if (!MeasurementModes::getMeasurementModes().contains(mode))
            mode = MeasurementMode_DualScan;
    } else if (device != MeasurementDevice_Sondor && device != MeasurementDevice_Sondor2 && !isChartReader()) {
        mode = MeasurementMode_SingleScan;
    }
}

// A patch asks for the viewer by its number.
void MeasurementModel::numberPatches() {
    int index = 0;
    for (Patch& patch : _testChartInfo.getTestChartPatches())
        patch.setIndex(index++);
}

// Collects the patches of a page by row and column. If two claim the same place, the first in
// measuring order stays, since try_emplace() doesn't overwrite. The pointers lead into the chart's
// own patches and last only as long as that list isn't changed.
MeasurementModel::Page MeasurementModel::patchesOfPage(int page) {
    Page found;
    for (Patch& patch : getPatchesInMeasureOrder())
        if (const PatchLocation& place = patch.location(); place.page == page)
            found.try_emplace({place.row, place.column}, &patch);
    return found;
}

// Finds the next placed patch without a reading, starting over at the front when none follows.
// With gaps at page 1, row 2, column 3 and at page 2, row 0, column 0, a search after page 1, row
// 5 gives the second, and one after page 2, row 4 gives the first again. The result is empty when
// nothing is missing.
std::optional<MeasurementModel::PlaceOnPage> MeasurementModel::findGap(const PlaceOnPage& after) {
    std::optional<PlaceOnPage> first, next;
    for (const Patch& patch : std::as_const(getPatchesInMeasureOrder())) {
        const PatchLocation& location = patch.location();
        if (!patch.measurements().isEmpty() || location.page < 1)
            continue;
        // Places compare by page, then row, then column. The patches needn't come in that order,
        // hence the minimum over all of them.
        const PlaceOnPage place{location.page, {location.row, location.column}};
        first = std::min(first.value_or(place), place);
        if (place > after)
            next = std::min(next.value_or(place), place);
    }
    return next ? next : first;
}

// --- A run

void MeasurementModel::setMeasurementCalibration(eDeviceCalibrationStandard standard) {
    _testChartInfo.setMeasurementCalibration(standard, ActiveWorkflow::type);
    emit sgSetMeasurementCalibration(standard);
}

// Readings in another standard mustn't be mixed with new ones. The first call of a run clears them
// and records YKGA; later calls find that standard and leave the readings alone.
void MeasurementModel::uponMeasurementTaken() {
    _testChartInfo.putOnPaper();
    if (_testChartInfo.measurementCalibration == CalibrationStandard_YKGA)
        return;
    _testChartInfo.clearMeasuredColor();
    setMeasurementCalibration(CalibrationStandard_YKGA);
    emit sgUpdateView();
}

// The workflow holds the condition against that of its reference, and may ask the user to choose others.
void MeasurementModel::recordCondition() {
    WorkFlow* const workflow = WorkFlow::getInstance();
    // A reference into the chart: the assignment further down changes the chart's condition, not a
    // copy.
    eIlluminationMode& condition = _testChartInfo.selectedMeasurementCondition;
    workflow->forgetMeasurementCondition(MConditionChoice_A);
    workflow->setMeasurementCondition(MConditionChoice_A, condition);
    if (!workflow->_mconditionChanged)
        return;
    condition = workflow->measurementCondition(MConditionChoice_A);
    if (ReferenceDocumentModel* const reference = isPrinterQA() ? provided<ReferenceDocumentModel>() : nullptr)
        reference->referenceChart().selectedMeasurementCondition = workflow->measurementCondition(MConditionChoice_B);
}

// The choices are handed over before the condition, because recording it may lead to a question
// about them. A chart without patches leaves the workflow's choices as they are.
void MeasurementModel::recordConditionAndChoices() {
    IlluminationModeList measured;
    _testChartInfo.getAvailableMeasurementConditions(measured);
    if (_testChartInfo.getTotalNumberOfPatches() > 0)
        WorkFlow::getInstance()->setMeasurementConditionChoices(MConditionChoice_A, measured);
    recordCondition();
}

// Not every workflow provides a wedge reference, and without one there is no wedge to detect.
ControlWedgeType MeasurementModel::detectControlWedgeType() {
    WedgeReference* const reference = provided<WedgeReference>();
    return reference ? reference->detectControlWedgeType(_testChartInfo.getTestChartPatches(),
                                                         _testChartInfo.getMeasurementDevice())
                     : ControlWedgeType_None;
}

void MeasurementModel::announceControlWedge() {
    const ControlWedgeType type = detectControlWedgeType();
    if (type == ControlWedgeType_None)
        return;
    QList<Patch> patches = _testChartInfo.getTestChartPatches();
    patches.detach(); // the page's tiles look at the chart's own
    emit sgControlWedgeMeasurementDropped(type, patches);
}

// The chart is changed first, since recordCondition() takes the condition from there. It may come
// back with another one, so the wedge is announced only afterwards.
void MeasurementModel::setSelectedMeasurementCondition(eIlluminationMode condition) {
    _testChartInfo.selectedMeasurementCondition = condition;
    recordCondition();
    if (isPrinterQA())
        announceControlWedge();
    emit sgUpdateView();
}

// Completes the readings at the end of a run. The order matters: the spectra are converted to the
// anchor's standard first, and the Lab values are added after that, because addLabToSpectra()
// doesn't touch a Lab value that is already there.
void MeasurementModel::finalizeMeasurement() {
    const eDeviceCalibrationStandard source = _testChartInfo.measurementCalibration;
    const eDeviceCalibrationStandard target = _testChartInfo.anchorCalibration;
    // Only printer QA without an anchor skips the conversion and keeps the standard of the
    // measurement. A failed conversion is logged but doesn't end the method.
    if (target != CalibrationStandard_Unset || !isPrinterQA()) {
        if (!CxfFile::convertCalibration(_testChartInfo.getTestChartPatches(), source, target))
            Logger::general().fail(
                QStringLiteral("MeasurementModel::finalizeMeasurement(): convertCalibration from %1 to %2 failed.")
                    .arg(source)
                    .arg(target));
        // Spectra that weren't converted keep the name of the standard that they were measured in.
        setMeasurementCalibration(CxfFile::calibrationOf(_testChartInfo.getTestChartPatches(), target));
    }
    _testChartInfo.updateIlluminationMode();
    recordConditionAndChoices();
    numberPatches();
    for (Patch& patch : _testChartInfo.getTestChartPatches())
        addLabToSpectra(patch);
    if (isPrinterQA())
        announceControlWedge();
    emit sgUpdateView();
}

// --- Checks

// The first one with the least ink.
const Patch* MeasurementModel::paperByTarget() const {
    // RGB paper has the highest sum of its channels, ink paper the lowest, so the search runs in
    // opposite directions. Both comparisons are strict: of the RGB sums 300, 765 and 765 the
    // second patch is chosen, and a chart of zeros alone gives none. A single patch without a
    // target ends the search with null.
    const bool isRgb = ActiveWorkflow::colorSpace == TestChartColorSpace_RGB;
    const Patch* paper = nullptr;
    double extreme = isRgb ? 0 : 1020;
    for (const Patch& patch : std::as_const(_testChartInfo.getTestChartPatches())) {
        const ColorValue* const target = printedTarget(patch, _testChartInfo.colorSpace);
        if (!target)
            return nullptr;
        const double sum = std::accumulate(target->coordinates().begin(), target->coordinates().end(), 0.0);
        if (isRgb ? sum > extreme : sum < extreme) {
            extreme = std::trunc(sum);
            paper = &patch;
        }
    }
    return paper;
}

// Compares the paper under M0, whose light contains UV, with M2, where UV is cut out; brighteners
// show as a difference between the two. The answer is also true whenever it can't be worked out:
// without a colour space, a paper patch or either reading.
bool MeasurementModel::isOpticalBrightenerPresent() {
    const Patch* const paper = ActiveWorkflow::colorSpace == TestChartColorSpace_Unset ? nullptr : paperByTarget();
    if (!paper)
        return true;
    const auto labUnder = [paper](eIlluminationMode condition, LabColorValue& lab) {
        MeasuredColorValue* reading = nullptr;
        return paper->measuredColor(condition, reading) && reading->convertToDefaultLab(lab);
    };
    LabColorValue withUV, withoutUV;
    // If the two Lab values differ only by 1.5 in b*, the difference is 1.5 and brighteners are
    // reported; at 1.0 or less they aren't.
    return !labUnder(IlluminationMode_M0, withUV) || !labUnder(IlluminationMode_M2, withoutUV) ||
           withUV.deltaE(DeltaEType_1976, &withoutUV) > 1.0;
}

QColor MeasurementModel::srgbOfTarget(const Patch& patch) {
    ColorValue* target = nullptr;
    return patch.targetColor(target) ? srgb(*target) : QColor();
}

QColor MeasurementModel::srgbOf(MeasuredColorValue& reading) {
    return srgb(reading);
}

// Builds two lists in measuring order in which the same index means the same patch. One patch
// without a reading under this condition, or with a colour that can't be converted, makes the
// whole check Invalid, so it suits only a completely measured chart.
int MeasurementModel::checkMeasurementsForMismatch(eIlluminationMode condition) {
    const auto invalid = [](const char* reason) {
        Logger::general().fail(QLatin1String(reason));
        return MeasurementOrder::Invalid;
    };
    QList<QColor> targets, measured;
    for (const Patch& patch : std::as_const(getPatchesInMeasureOrder())) {
        MeasuredColorValue* reading = nullptr;
        if (!patch.measuredColor(condition, reading))
            return invalid("Could not find the illumination mode for measure color");
        measured += srgbOf(*reading);
        if (!measured.last().isValid())
            return invalid("Could not convert measure color to sRGB");
        targets += srgbOfTarget(patch);
        if (!targets.last().isValid())
            return invalid("Could not convert target color to sRGB");
    }
    return checkMeasurementOrder(targets, measured);
}

int MeasurementModel::checkMeasurementOrder(const QList<QColor>& targets, const QList<QColor>& measured) const {
    const WorkflowSettings* const settings = WorkflowSettings::getInstance();
    const bool isRgb = ActiveWorkflow::colorSpace == TestChartColorSpace_RGB;
    // RGB charts have a tolerance of their own; all other colour spaces share one.
    return MeasurementOrder::checkMeasurementOrder(
        targets, measured, isRgb ? settings->getRGBMismatchTolerance() : settings->getMismatchTolerance());
}

// The tolerance of the order check is so wide that with inks no row ever fails it. A slip of the ruler or the wrong
// sheet shows by comparison: however a printer differs from the usual, it hardly prints the colours of another row.
bool MeasurementModel::fitsAnotherRow(int page, int row, const QList<QColor>& measured) {
    // Sums up how far the strip lies from a row's targets, read from its start and from its end.
    // mean() takes the better direction for the row as a whole, so a strip that was measured
    // backwards isn't taken for a wrong one.
    struct Distance {
        double forward = 0, backward = 0;
        int count = 0;
        double mean() const { return count ? std::min(forward, backward) / count : 0; }
    };
    using Row = std::pair<int, int>; // page and row
    // Compares the strip either with its own row or with all the others, grouped by page and row.
    // Columns beyond the strip's length are left out, so a shorter strip is compared only as far
    // as it goes.
    const auto distances = [&](bool ofOthers) {
        std::map<Row, Distance> rows;
        for (const Patch& patch : std::as_const(getPatchesInMeasureOrder())) {
            const PatchLocation& place = patch.location();
            const Row its{place.page, place.row};
            if ((its != Row{page, row}) != ofOthers || place.column < 0 || place.column >= measured.size())
                continue;
            const QColor target = srgbOfTarget(patch);
            Distance& distance = rows[its];
            distance.forward += MeasurementOrder::getDelta(target, measured[place.column]);
            // In a strip of 10 readings, column 0 is held against reading 9 and column 3 against
            // reading 6.
            distance.backward += MeasurementOrder::getDelta(target, measured[measured.size() - 1 - place.column]);
            ++distance.count;
        }
        return rows;
    };
    constexpr int FewestPatches = 6; // with fewer, chance decides
    constexpr double Margin = 40;    // of 255: more than dot gain usually moves a colour
    // Without target values this stays 0, and so the row is never reported.
    const double own = hasTargetValues() ? distances(false)[{page, row}].mean() : 0;
    // The own row has to be off by more than 60, and another one must be both less than half as
    // far and nearer by more than 40. At 70 the limit is min(35, 30) = 30, at 100 it is min(50,
    // 60) = 50. The other rows are worked out only if the first condition holds.
    return own > 1.5 * Margin && std::ranges::any_of(distances(true), [own](const auto& other) {
               const Distance& its = other.second;
               return its.count >= FewestPatches && its.mean() < std::min(own / 2, own - Margin);
           });
}

// However a printer differs from the usual, a patch comes nearer to its own target than to those of the other patches.
// What it does to all of them alike doesn't count: they may surround a single colour.
bool MeasurementModel::areOfOtherPatches(const QList<QColor>& targets, const QList<QColor>& measured) {
    constexpr int FewestPatches = 24; // with fewer, chance decides
    // Also guarantees that the shifts below are at least 1. Beyond this point both lists must have
    // the same length, since they are read by the same index.
    if (targets.size() < FewestPatches)
        return false;
    const auto difference = [&](int patch, int other) {
        const QColor &one = targets[patch], &its = measured[other];
        return QVector3D(its.red() - one.red(), its.green() - one.green(), its.blue() - one.blue());
    };
    // The average way from a target to its reading, such as the tint of the paper or a general
    // darkening. It is taken off every distance below.
    QVector3D common;
    for (int i = 0; i < targets.size(); ++i)
        common += difference(i, i) / targets.size();
    // Adds up the distances when each target is held against the reading so many places further
    // on, going round at the end. A shift of 0 is the pairing as measured.
    const auto distance = [&](int shift) {
        double sum = 0;
        for (int i = 0; i < targets.size(); ++i)
            sum += (difference(i, (i + shift) % measured.size()) - common).length();
        return sum;
    };
    // The average of 23 wrong pairings, spread evenly over the chart: 240 patches are shifted by
    // 10, 20 and so on up to 230. None of the shifts brings a patch back to its own reading.
    double others = 0;
    for (int part = 1; part < FewestPatches; ++part)
        others += distance(int(measured.size()) * part / FewestPatches) / (FewestPatches - 1);
    constexpr double LeastSpread = 8; // of 255: equal patches differ by chance alone
    // For 240 patches whose wrong pairings add up to 24000, or 100 each, the sheet is reported if
    // the real pairing exceeds 18000, or 75 each. With 1920 or less for the wrong pairings the
    // colours are too alike to judge.
    return others > LeastSpread * double(targets.size()) && distance(0) > 0.75 * others; // a third is usual
}

// Collects targets and readings in step, skipping patches not yet measured, so a partly measured
// page can be judged too. One reading per patch is enough. Without target values both lists stay
// empty and the answer is false.
bool MeasurementModel::isOfAnotherSheet(const Page& patches) const {
    QList<QColor> targets, measured;
    for (const auto& [place, patch] : patches) {
        if (!hasTargetValues() || patch->measurements().isEmpty())
            continue;
        targets += srgbOfTarget(*patch);
        measured += srgbOf(**patch->measurements().begin());
    }
    return areOfOtherPatches(targets, measured);
}

// --- The chart reader

void MeasurementModel::setFeedraLengths(FeedraTestChartInfo& layout, int columns, float patchWidth, float patchHeight) {
    layout.patchWidth = patchWidth;
    layout.patchHeight = patchHeight;
    layout.largeBarWidth = float(columns) * patchWidth;
    layout.largeBarHeight = 6;
    layout.chartWidth = layout.largeBarWidth + 28;
    layout.distanceToLargeBar = 35;
    layout.distanceToFirstLine = patchHeight / 2 + 9;
    layout.markerDistance = layout.largeBarWidth + 14;
    layout.distanceToFirstField = 10.5;
}

// Works a layout out from the chart's own measures, for chart readers only. A patch narrower or
// lower than 6 mm gives none, and the layout passed in then stays as it was.
bool MeasurementModel::generateFeedraTestChartInfo(FeedraTestChartInfo& layout) const {
    constexpr double smallest = 6; // mm
    const double width = _testChartInfo.getPatchSizeWidthValue(), height = _testChartInfo.getPatchSizeHeightValue();
    if (!isChartReader() || width < smallest || height < smallest)
        return false;
    layout.numberOfRows = _testChartInfo.getNumberRows();
    layout.numberOfColumns = _testChartInfo.getNumberColumns();
    setFeedraLengths(layout, layout.numberOfColumns, float(width), float(height));
    return true;
}

// A chart that came with its layout uses the stored one. For others the wrapper's layout comes
// first and the computed one is the fallback; the one found is stored for later. A layout without
// rows or columns counts as none.
bool MeasurementModel::getFeedraTestChartInfo(FeedraTestChartInfo& layout) {
    if (hasOwnLayout())
        layout = _feedraTestChartInfo;
    else if (_testChartWrapper->getFeedraTestChartInfo(layout) || generateFeedraTestChartInfo(layout))
        _feedraTestChartInfo = layout;
    return _feedraTestChartInfo.numberOfRows != 0 && _feedraTestChartInfo.numberOfColumns != 0;
}

#include "moc_MeasurementModel.cpp"

/*
 * Keeps the wedge that a print is verified by and the reference it is judged against, and writes
 * both into the chart and quality records it was given. Each way to a wedge fills the wedge's
 * patch list first, because a reference is then tested against that list. A reference is read into
 * a record of its own and goes through acceptMeasurementFileAsReference, which stores its name and
 * patches and tells the pages; resetReference takes them away again. The measurement conditions of
 * both sides live in the shared WorkFlow, whose answer is copied back into the records. The static
 * functions at the end look after the folder of references, where a published condition becomes a
 * file on demand.
 */
#include "printer/quality/ReferenceQASettingsModel.h"

#include "analysis/DataAnalysisModel.h"
#include "colour/CmykTargetIndex.h"
#include "colour/PatchVec.h"
#include "engine/CxfFile.h"
#include "engine/CxfWrapper.h"
#include "files/Cxf3MeasurementFile.h"
#include "foundation/FileUtility.h"
#include "printer/quality/WedgeChart.h"
#include "records/ControlWedges.h"
#include "records/PrintingConditions.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/Exception.h"
#include "workflow/MismatchQuestion.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>
#include <QScopeGuard>

#include <algorithm>

using YKCT::Patch;

namespace {

// The workflow's record of conditions
constexpr eMConditionChoice OfPrint = MConditionChoice_A, OfReference = MConditionChoice_B;

// Used as the filter for the folder and as the ending that turns a condition's name into a file
// name, so both have to agree on it.
constexpr QLatin1String Ending{".mxf"};

// The default is the lowest enumerator among those offered, whatever their order in the list. The
// iterator is dereferenced unchecked, so instrumentsFor must not return an empty list for any
// type.
MeasurementDevice usualInstrument(ControlWedgeType type) {
    const auto instruments = ReferenceQASettingsModel::instrumentsFor(type);
    return *std::min_element(instruments.begin(), instruments.end());
}

YKCT::IlluminationModeList conditionsOf(QList<Patch> patches) {
    YKCT::IlluminationModeList measured;
    YKCT::PatchVec(patches).getMeasurementConditions(measured);
    return measured;
}

// Only the first measured colour is looked at. Null when there is none or when it has no Lab
// value, so callers have to test the result.
const YKCT::ColorValue* labOf(const Patch& patch) {
    YKCT::MeasuredColorValue* color = nullptr;
    YKCT::ColorValue* value = nullptr;
    return patch.measuredColorByIndex(0, color) && color->colorValue(YK_LAB, value) ? value : nullptr;
}

// Files round both a little.
bool isAlike(const Patch& one, const Patch& other) {
    // Lab values may differ by this much. A patch without Lab is like no other, not even like one
    // that lacks it too. The index is built from one patch alone, so position 0 is the only
    // possible hit and means that the CMYK targets agree as well.
    constexpr double rounding = 0.05;
    const YKCT::ColorValue *const lab = labOf(one), *const otherLab = labOf(other);
    return lab && otherLab && lab->withinTolerance(otherLab, rounding) &&
           YKCT::CmykTargetIndex(QList{one}).indexOf(other) == 0;
}

// Patches are compared pairwise in their order, and the counts must match: a file with the same
// patches in another order, or with one more at the end, doesn't hold them. One that can't be read
// counts as different content, not as an error.
bool holds(const QString& path, const QList<Patch>& patches) try {
    eCxfReleasedVersion release{};
    MeasuredDataSet its;
    const auto document = Cxf3MeasurementFile::readFactory(path, release);
    return document && document->load(its) && std::ranges::equal(its.patches, patches, isAlike);
} catch (const Exception&) { // it is damaged
    return false;
}

// The published condition of that file's name, if there is one
TestChartInfo publishedAs(const QString& path) {
    // The complete base name runs up to the last dot, so a condition whose own name has a dot in
    // it is still found. Callers tell an unknown name by a chart with no patches.
    TestChartInfo condition;
    condition.colorSpace = TestChartColorSpace_CMYK;
    condition.measurementCalibration = CalibrationStandard_Reference;
    condition.setCorePatches(PrintingConditions::patches(QFileInfo(path).completeBaseName()));
    return condition;
}

// The user's own file is given another name when the published condition of its name is chosen, which isn't that file
// made anew.
bool hasMadeRoom(RememberedFile& file) {
    // Two things must be true before the search: the name is that of a published condition, and
    // the file now there has exactly its patches. Otherwise the file was simply changed, and the
    // caller has it loaded again.
    TestChartInfo condition = publishedAs(file.path());
    if (condition.getTotalNumberOfPatches() == 0 || !holds(file.path(), condition.getTestChartPatches()))
        return false;
    // This path has only the folder and the ending, with no name between them; the sum of the
    // former content is what identifies the file. The caller's record is replaced only on success,
    // and followReference then takes the new name from its path.
    RememberedFile own(QFileInfo(file.path()).path() + '/' + Ending, file.sum()); // under whatever name
    if (own.look() != RememberedFile::State::Renamed)
        return false;
    file = own;
    return true;
}

// Its new path; empty when it can't have another name.
QString giveAnotherName(const QString& path) {
    // Numbers start at 2: "Press.mxf" becomes "Press (2).mxf", or "Press (3).mxf" if that is
    // taken. Only the first free name is tried, so a failing rename ends the search instead of
    // going on forever.
    const QFileInfo file(path);
    for (int number = 2;; ++number) {
        // All four texts go into a single arg() call. With a chain of calls, a "%1" within a
        // folder or file name would be taken for a placeholder.
        const QString other = QStringLiteral("%1/%2 (%3).%4")
                                  .arg(file.path(), file.completeBaseName(), QString::number(number), file.suffix());
        if (!QFileInfo::exists(other))
            return QFile::rename(path, other) ? other : QString();
    }
}

// The wanted condition if the patches were measured under it, else their first.
eIlluminationMode conditionOf(const QList<Patch>& patches, eIlluminationMode wanted) {
    // If the patches were measured under M0 and M2 and M1 is wanted, the result is M0. Without
    // patches, or without any condition, it is Unset.
    const YKCT::IlluminationModeList measured = conditionsOf(patches);
    return measured.contains(wanted) ? wanted : measured.value(0, IlluminationMode_Unset);
}

} // namespace

ReferenceQASettingsModel::ReferenceQASettingsModel(TestChartInfo& chart, PrinterQAInfo& quality,
                                                   DataAnalysisModel& report)
    : _testChartInfo(chart)
    , _printerQAInfo(quality)
    , _report(report) {
    // Set once is enough: in this class the wedge's record only gets new patches and isn't reset,
    // unlike that of the reference.
    _wedgeChartInfo.colorSpace = TestChartColorSpace_CMYK;
}

// --- The wedge

QList<MeasurementDevice> ReferenceQASettingsModel::instrumentsFor(ControlWedgeType type) {
    // The order is that of the offer and not a preference, as usualInstrument picks by enumerator.
    // A change here also decides which instrument is kept in selectReferencePatchSet and which
    // wedge wins in detectControlWedgeType.
    const QList<MeasurementDevice> handHeld{MeasurementDevice_Sondor, MeasurementDevice_Sondor2};
    const QList<MeasurementDevice> tables{MeasurementDevice_Gantrel, MeasurementDevice_Gantrel2,
                                          MeasurementDevice_GantrelCompatibility};
    // This comes first, so a wedge with a reader layout gets the Feedra family alone, whatever the
    // tests below would say of its type.
    if (WedgeChart::readerLayout(type))
        return {MeasurementDevice_Feedra2XL, MeasurementDevice_Feedra2, MeasurementDevice_FeedraXL,
                MeasurementDevice_Feedra};
    if (type ==
        ControlWedgeType_JapanColorProofGantrel) // in compatibility mode its two pages are read in another order
        return {MeasurementDevice_Gantrel, MeasurementDevice_Gantrel2};
    if (type == ControlWedgeType_JapanColorStripGantrel)
        return tables;
    return type == ControlWedgeType_JapanColorStripSondor ? handHeld : handHeld + tables;
}

// The type is stored before the layout, since layOutChart reads grid, title and reader layout from
// it. The reference goes last, so the update it signals finds the new wedge complete.
void ReferenceQASettingsModel::selectReferencePatchSet(ControlWedgeType type, bool keepInstrument) {
    WorkFlow::getInstance()->forgetMeasurementCondition(OfPrint);
    _printerQAInfo.controlWedgeType = type;
    _printerQAInfo.measuredPatches.clear();

    TestChartInfo& chart = _testChartInfo;
    chart.setPaperOrientation(PaperOrientation_Landscape);
    for (const auto setMargin : {&TestChartInfo::setPrintMarginTop, &TestChartInfo::setPrintMarginBottom,
                                 &TestChartInfo::setPrintMarginLeft, &TestChartInfo::setPrintMarginRight})
        (chart.*setMargin)(0);
    chart.setMeasurementCalibration(CalibrationStandard_YKGA, WorkflowType_PrinterQA);
    // The former instrument survives only if the caller wants it and the new wedge can be read
    // with it. The legacy flag belongs to that instrument and is left alone when it stays.
    if (!keepInstrument || !instrumentsFor(type).contains(chart.getMeasurementDevice())) {
        chart.setMeasurementDevice(usualInstrument(type));
        chart.useLegacyTestChart = false;
    }
    if (type == ControlWedgeType_JapanColorProofFeedra)
        chart.measurementMode = MeasurementMode_DualScan;
    layOutChart(ControlWedges::patches(type));
    resetReference();
}

// Takes the grid from the current type, which must be set by now, and the patches from the caller:
// either the plain wedge or one already measured. An empty list leaves the chart marked as having
// no wedge selected.
void ReferenceQASettingsModel::layOutChart(const QList<Patch>& patches) {
    const ControlWedges::Grid grid = ControlWedges::grid(controlWedgeType());
    _wedgeChartInfo.setCorePatches(patches);
    _testChartInfo.setNumberRows(grid.rows);
    _testChartInfo.setNumberColumns(grid.columns);
    _testChartInfo.setPrintablePageCount(grid.pages);
    _testChartInfo.setCorePatches(patches);
    _testChartInfo.setTitleString(getControlWedgeText());
    if (_testChartInfo.hasAtLeastOneMeasuredColor()) // a wedge from a workflow file
        _testChartInfo.putOnPaper();
    _testChartInfo.controlWedgeSelected = !patches.isEmpty();
    if (const auto layout = WedgeChart::readerLayout(controlWedgeType()))
        emit sgChartReaderLayoutChanged(*layout);
}

// Works on a copy with the wedge's own patches, so neither the live chart nor its readings are
// touched or written. False means that the text came out empty or that the file wasn't replaced.
bool ReferenceQASettingsModel::keepLayout() const {
    TestChartInfo layout = _testChartInfo;
    layout.setCorePatches(ControlWedges::patches(controlWedgeType()));
    const QSizeF patch = WedgeChart::patchSize(controlWedgeType());
    // The chart wants centimetres and the wedge's size is ten times that number: 6 by 8 becomes
    // 0.6 by 0.8.
    layout.setPatchSizeWidthValueInCm(patch.width() / 10);
    layout.setPatchSizeHeightValueInCm(patch.height() / 10);
    QString name = getControlWedgeText();
    const QString path = WorkspaceUtilities::getWedgeLayoutPath(TestChartColorSpace_CMYK) +
                         FileUtility::getInstance()->legalFileName(name) + ".txf";
    const QString text = CxfWrapper::serializeTestChartInfoToCxf(layout, CxFileType_TestChart);
    return !text.isEmpty() && FileUtility::replaceFile(path, text.toUtf8()) == FileUtility::Replaced;
}

// The wedge that the user chose stays the one, unless the patches or the instrument speak for another.
ControlWedgeType ReferenceQASettingsModel::detectControlWedgeType(QList<Patch>& patches, MeasurementDevice device) {
    // The choice can win only if nothing was found, or if V3AED was found while V3ED is chosen.
    // Even then the device must be offered for it and the patches must have its colours. With the
    // Sondor strip chosen and a Gantrel as device, the found type is returned, even if that is
    // None.
    const ControlWedgeType chosen = controlWedgeType();
    const ControlWedgeType found = ControlWedges::detectControlWedgeType(patches, device);
    const bool isOpen = found == ControlWedgeType_None ||
                        (found == ControlWedgeType_UgraFograV3AED && chosen == ControlWedgeType_UgraFograV3ED);
    return isOpen && instrumentsFor(chosen).contains(device) && ControlWedges::hasColorsOf(patches, chosen) ? chosen
                                                                                                            : found;
}

// Rows on the ignore list of the current type needn't be matched, so the result depends on the
// type as well as on both lists. The wedge is passed on by reference, and
// acceptMeasurementFileAsReference keeps the list as it comes back.
bool ReferenceQASettingsModel::containsTargetPatchList(QList<Patch>& wedge, const QList<Patch>& reference) {
    return ControlWedges::containsTargetPatchList(wedge, reference,
                                                  ControlWedges::ignoreRowList(controlWedgeType(), IgnoreRowList_All));
}

// The former type is fetched in the same step that stores the new one, since the last test needs
// to know whether the wedge is another.
void ReferenceQASettingsModel::onControlWedgeMeasurementDropped(ControlWedgeType type, YKCT::PatchList_t& patches) {
    const bool isAnother = std::exchange(_printerQAInfo.controlWedgeType, type) != type;
    // A text names no instrument, and not every text has places.
    if (!instrumentsFor(type).contains(_testChartInfo.getMeasurementDevice()))
        _testChartInfo.setMeasurementDevice(usualInstrument(type));
    if (const auto [rows, columns, pages] = ControlWedges::grid(type);
        (rows != _testChartInfo.getNumberRows() || columns != _testChartInfo.getNumberColumns()) &&
        ControlWedges::hasOrderOf(patches, type)) {
        // Places are handed out by index, the third patch getting the place of the wedge's third,
        // which is right only because hasOrderOf was tested first. Both the dropped list and the
        // chart's own are changed, so they still agree when the list is stored as measured below.
        const QList<Patch> places = ControlWedges::patches(type);
        for (QList<Patch>* const its : {&patches, &_testChartInfo.getTestChartPatches()})
            for (int i = 0; i < its->size(); ++i)
                (*its)[i].setLocation(places[i].location());
        _testChartInfo.setNumberRows(rows);
        _testChartInfo.setNumberColumns(columns);
        _testChartInfo.setPrintablePageCount(pages);
    }
    _printerQAInfo.measuredPatches = patches;
    _wedgeChartInfo.setCorePatches(patches);
    _testChartInfo.setTitleString(getControlWedgeText());
    _testChartInfo.controlWedgeSelected = true;
    if (const auto layout = WedgeChart::readerLayout(type))
        emit sgChartReaderLayoutChanged(*layout);
    // A reference chosen for another wedge is dropped without a test. For the same wedge it is
    // tested again with the new patches, which therefore had to be stored above. The stored name
    // has no folder, so taking its file name again leaves it as it is.
    if (isAnother || referenceFileName().isEmpty() || !acceptMeasurementFileAsReference(referenceFileName()))
        resetReference();
}

// What is judged follows the chart: a row may be measured again, and readings may be given up.
void ReferenceQASettingsModel::onMeasurementChanged() {
    // An empty list means that nothing is judged, and this slot leaves it so: once the readings
    // are given up, it is for a newly dropped or loaded wedge to fill the list again.
    QList<Patch>& measured = _printerQAInfo.measuredPatches;
    if (ActiveWorkflow::type != WorkflowType_PrinterQA || measured.isEmpty())
        return;
    measured = _testChartInfo.hasMeasuredColor() ? _testChartInfo.getTestChartPatches() : QList<Patch>();
    measured.detach(); // the measuring page writes into the chart's own
}

// The chart may be another now. If it is a wedge, it is announced next.
void ReferenceQASettingsModel::onMeasurementFileLoaded() {
    if (ActiveWorkflow::type == WorkflowType_PrinterQA)
        _printerQAInfo.measuredPatches.clear();
}

void ReferenceQASettingsModel::onPrinterQAInfoChanged() {
    // A copy, because the record's list may be cleared below while the conditions are still taken
    // from these patches.
    const QList<Patch> measured = _printerQAInfo.measuredPatches;
    // Settled before the chart is laid out anew and written back afterwards, so that the layout
    // has no say in it.
    const eIlluminationMode ofPrint = conditionOf(measured, _testChartInfo.selectedMeasurementCondition);
    layOutChart(measured.isEmpty() ? ControlWedges::patches(controlWedgeType()) : measured);
    if (!_testChartInfo.hasMeasuredColor()) // to be finished before it is judged
        _printerQAInfo.measuredPatches.clear();
    _testChartInfo.selectedMeasurementCondition = ofPrint;
    WorkFlow* const workflow = WorkFlow::getInstance();
    workflow->setMeasurementConditionChoices(OfPrint, conditionsOf(measured));
    workflow->recordMeasurementCondition(OfPrint, ofPrint);

    // The workflow's file brings only the reference's patches, so its record is rebuilt from them.
    // It follows the print's condition where it was measured under it and else takes its own
    // first.
    _referenceChartInfo.reset();
    _referenceChartInfo.setCorePatches(referencePatches());
    _referenceChartInfo.selectedMeasurementCondition = conditionOf(referencePatches(), ofPrint);
    _referenceChartInfo.measurementCalibration =
        CxfFile::calibrationOf(referencePatches(), CalibrationStandard_Reference); // the aims of a printing condition
    // Recorded before the reference is accepted: acceptance records a condition only if there is
    // none yet, and that way the user may be asked, which opening a workflow shouldn't do.
    recordCondition(false);
    if (referencePatches().isEmpty() || !acceptMeasurementFileAsReference(referenceFileName()))
        resetReference();
}

// --- The reference

QString ReferenceQASettingsModel::getPrinterType() const {
    // A type that isn't in the map gives an empty text, which the page shows as N/A. The same goes
    // for the paper.
    return PrinterTypes::getPrinterTypeMap().value(_referenceChartInfo.printerType);
}

QString ReferenceQASettingsModel::getPaperType() const {
    return PrinterTypes::getPaperTypeMap().value(_referenceChartInfo.paperType);
}

// Documents fill the reference's record, and tell the chart what its readings have to match. Both come back when the
// file is no use.
ReferenceQASettingsModel::LoadResult ReferenceQASettingsModel::loadReference(Cxf3MeasurementFile& document,
                                                                             const QString& path) {
    // The guard works on every way out until it is dismissed, including an exception thrown while
    // the document loads.
    auto putBack = qScopeGuard([this, reference = _referenceChartInfo, its = _testChartInfo.measurementCalibration,
                                anchor = _testChartInfo.anchorCalibration] {
        _referenceChartInfo = reference;
        _testChartInfo.measurementCalibration = its;
        _testChartInfo.anchorCalibration = anchor;
    });
    const RememberedFile file(path);
    // Saved before the reset, to be restored further down if the same file is loaded again.
    const eIlluminationMode chosen = _referenceChartInfo.selectedMeasurementCondition;
    _referenceChartInfo.reset();
    _testChartInfo.setAnchorCalibration(CalibrationStandard_Unset);
    if (!document.load(*this))
        return NoMeasurement;
    // A copy, because the test takes a list it may write to, and a rejected file must leave the
    // wedge as it was.
    QList<Patch> wedge = wedgePatches();
    if (!containsTargetPatchList(wedge, _referenceChartInfo.getTestChartPatches()))
        return LacksColors;
    putBack.dismiss();
    // This has to come before the new file is stored, as it compares with the former path. For the
    // same file the workflow's condition stays too, so acceptance finds one and doesn't ask again.
    // Any other file has it forgotten, which makes acceptance record the new one.
    if (path == _printerQAInfo.referenceFile.path() &&
        conditionsOf(_referenceChartInfo.getTestChartPatches()).contains(chosen))
        _referenceChartInfo.selectedMeasurementCondition = chosen; // for that file
    else
        forgetReferenceCondition();
    emit sgResetReferenceChart();
    _printerQAInfo.referenceFile = file;
    if (!acceptMeasurementFileAsReference(path))
        return LacksColors;
    return Loaded;
}

// Three outcomes: a renamed file only changes the name shown, a changed one gives its path for the
// caller to load, and in any other state nothing happens. A changed file whose name was taken over
// by a published condition is turned into the renamed case first.
QString ReferenceQASettingsModel::followReference() {
    RememberedFile& file = _printerQAInfo.referenceFile;
    RememberedFile::State state = file.look();
    if (state == RememberedFile::State::Changed && hasMadeRoom(file))
        state = RememberedFile::State::Renamed;
    if (state == RememberedFile::State::Renamed)
        _printerQAInfo.referenceFileName = QFileInfo(file.path()).fileName();
    return state == RememberedFile::State::Changed ? file.path() : QString();
}

// The test comes before any write, so false leaves name, patches and condition of the former
// reference in place. The reference's record must have been filled by the caller; the path gives
// only the name.
bool ReferenceQASettingsModel::acceptMeasurementFileAsReference(const QString& path) {
    const QList<Patch> reference = _referenceChartInfo.getTestChartPatches();
    QList<Patch> wedge = wedgePatches();
    if (!containsTargetPatchList(wedge, reference))
        return false;
    _wedgeChartInfo.setCorePatches(wedge);
    _printerQAInfo.referenceFileName = QFileInfo(path).fileName();
    _printerQAInfo.referencePatches = reference;

    WorkFlow* const workflow = WorkFlow::getInstance();
    // The choices are set before a condition is recorded. One that is already known stays, which
    // spares the user a second question.
    workflow->setMeasurementConditionChoices(OfReference, conditionsOf(reference));
    if (workflow->measurementCondition(OfReference) == IlluminationMode_Unset)
        recordCondition(true);
    // Signals come after all records are written, since the pages read the model again when they
    // get them.
    emit sgWorkflowStepSetGreen(WorkflowStep_PrinterQAReference, true);
    emit sgUpdateView();
    emit sgQAReferenceFileSelected(_wedgeChartInfo);
    return true;
}

// A mismatch is one between print and reference, so it goes together with the reference's
// condition.
void ReferenceQASettingsModel::forgetReferenceCondition() {
    WorkFlow* const workflow = WorkFlow::getInstance();
    workflow->forgetMeasurementCondition(OfReference);
    workflow->clearMeasurementConditionMismatch();
}

// The wedge and its readings stay; only what came with the reference goes. The records are emptied
// before the signals, so listeners find no trace of it.
void ReferenceQASettingsModel::resetReference() {
    forgetReferenceCondition();
    _referenceChartInfo.reset();
    _printerQAInfo.referenceFileName.clear();
    _printerQAInfo.referenceFile = {};
    _printerQAInfo.referencePatches.clear();
    _testChartInfo.setAnchorCalibration(CalibrationStandard_Unset);
    emit sgWorkflowStepSetGreen(WorkflowStep_PrinterQAReference, false);
    emit sgResetReferenceChart();
    emit sgUpdateView();
}

// --- The conditions

void ReferenceQASettingsModel::recordCondition(bool mayAsk) {
    WorkFlow* const workflow = WorkFlow::getInstance();
    {
        // The block bounds the question's lifetime to these two calls; it is gone before the
        // result is read below.
        const MismatchQuestion question(mayAsk);
        workflow->forgetMeasurementCondition(OfReference);
        workflow->setMeasurementCondition(OfReference, _referenceChartInfo.selectedMeasurementCondition);
    }
    if (!workflow->_mconditionChanged)
        return;
    // The workflow may have settled on other conditions than the one handed in, for the print as
    // well as for the reference, so both records are brought in line with it.
    _referenceChartInfo.selectedMeasurementCondition = workflow->measurementCondition(OfReference);
    _testChartInfo.selectedMeasurementCondition = workflow->measurementCondition(OfPrint);
}

// The page is updated after recording, as the workflow may have changed the condition again.
// Without a reference there is nothing to announce to the others.
void ReferenceQASettingsModel::setSelectedMeasurementCondition(eIlluminationMode condition) {
    _referenceChartInfo.selectedMeasurementCondition = condition;
    recordCondition(false);
    emit sgUpdateView();
    if (!referencePatches().isEmpty())
        emit sgQAReferenceFileSelected(_wedgeChartInfo);
}

void ReferenceQASettingsModel::selectReportConditions(eIlluminationMode reference, eIlluminationMode print) {
    // Mind the letters: in the report the reference is A and the print B, while the workflow's
    // record has the print as A and the reference as B.
    _report.setSelectedMeasurementCondition(DataSet_A, reference);
    _report.setSelectedMeasurementCondition(DataSet_B, print);
}

// --- Among the assets

QString ReferenceQASettingsModel::referenceFolder() {
    return WorkspaceUtilities::getReferenceMeasurementPath(TestChartColorSpace_CMYK);
}

// A published condition is listed whether or not its file exists yet. Once it does, its name comes
// from both sources, and removing duplicates leaves one entry.
QStringList ReferenceQASettingsModel::referenceNames() {
    QStringList names = QDir(referenceFolder()).entryList({'*' + Ending}, QDir::Files);
    for (const QString& condition : PrintingConditions::names())
        names += condition + Ending;
    names.removeDuplicates();
    names.sort(Qt::CaseInsensitive);
    return names;
}

QStringList ReferenceQASettingsModel::conditionsFor(ControlWedgeType type) {
    static QMap<ControlWedgeType, QStringList> known; // the tables never change, and take a moment
    if (known.contains(type))
        return known[type];
    const QList<Patch> wedge = ControlWedges::patches(type);
    const QSet<int> ignored = ControlWedges::ignoreRowList(type, IgnoreRowList_All);
    // A reference into the cache: filtering the list in place also filters what later calls for
    // this type get.
    QStringList& names = known[type] = PrintingConditions::names();
    names.removeIf([&](const QString& condition) {
        // Each condition is tested with a fresh copy, because the test may write into the list and
        // would pass that on to the next condition.
        QList<Patch> judged = wedge;
        return !ControlWedges::containsTargetPatchList(judged, PrintingConditions::patches(condition), ignored);
    });
    return names;
}

// A name that isn't a published condition's gives its path at once, whether or not there is a
// file. For a published one, a file with the right patches is used as it is, a different one is
// renamed out of the way, and then the condition is written.
QString ReferenceQASettingsModel::pathOfReference(const QString& name, QString* ownName) {
    // Joined without a separator, so the folder's path has to end with one.
    const QString path = referenceFolder() + name;
    TestChartInfo condition = publishedAs(path);
    if (condition.getTotalNumberOfPatches() == 0)
        return path;
    if (QFileInfo::exists(path)) {
        if (holds(path, condition.getTestChartPatches()))
            return path;
        const QString own = giveAnotherName(path);
        // The user's file couldn't be moved, so nothing is written over it.
        if (own.isEmpty())
            return {};
        if (ownName)
            *ownName = QFileInfo(own).fileName();
    }
    // The release asked for here is what makes the cast below valid; the two must be changed
    // together.
    const auto document = Cxf3MeasurementFile::factory(path, true, CxfRelease_1_1);
    auto& current = static_cast<Cxf3MeasurementFile1_1&>(*document);
    if (current.saveMeasurements(condition, {}))
        current.write();
    return path;
}

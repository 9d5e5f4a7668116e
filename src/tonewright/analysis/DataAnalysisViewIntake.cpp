// How data reach the page, and whether they can be compared.

#include "analysis/DataAnalysisView.h"

#include "analysis/DataAnalysisModel.h"
#include "analysis/DisplayQAResults.h"
#include "analysis/MeasurementDetailModel.h"
#include "analysis/QualityStandards.h"
#include "colour/PrintedTarget.h"
#include "files/Cxf3MeasurementFile.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "records/ControlWedges.h"
#include "records/DisplayQAReferenceInfo.h"
#include "records/PrinterQAInfo.h"
#include "records/TestChartInfo.h"
#include "ui_DataAnalysisForm.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>
#include <QScopedValueRollback>

#include <algorithm>
#include <array>

using YKCT::ColorValue;
using YKCT::Patch;

namespace {

// Ties a file's ending to the way it is loaded. The failure text is stored untranslated and goes
// through tr() when it is shown; a null assetFolder means that no copy is offered.
struct FileKind {
    const char* ending;
    bool (DataAnalysisModel::*load)(const QString& path, DataSetType set, MeasuredDataSet& loaded);
    const char* failure;
    QString (*assetFolder)(TestChartColorSpace) = nullptr; // that a copy is offered for
};

// The macro only marks the text for translation and leaves a plain literal, which a constexpr
// table can hold. Its context must be the class name, because that is where tr() in loadDataSet()
// looks it up.
constexpr const char* CxfFailure = QT_TRANSLATE_NOOP("DataAnalysisView", "Error loading CxF measurement file: \n\n%1");
constexpr const char* ProfileFailure = QT_TRANSLATE_NOOP("DataAnalysisView", "Error loading profile file: \n\n%1");
// The dot belongs to the ending. "chart.rmxf" ends with "mxf" but not with ".mxf", so no entry
// catches the files of another and their order does not matter.
constexpr FileKind FileKinds[] = {
    {".mxf", &DataAnalysisModel::loadMeasurementsFromCxf, CxfFailure, WorkspaceUtilities::getMeasurementPath},
    {".cxf", &DataAnalysisModel::loadMeasurementsFromCxf, CxfFailure},
    {".rmxf", &DataAnalysisModel::loadMeasurementsFromCxf, CxfFailure,
     WorkspaceUtilities::getMeasureReferenceMeasurementPath},
    {".cmxf", &DataAnalysisModel::loadMeasurementsOnlyFromCxf,
     QT_TRANSLATE_NOOP("DataAnalysisView", "Error loading CxF measurements-only file: \n\n%1"),
     WorkspaceUtilities::getMeasureChartMeasurementPath},
    {".icc", &DataAnalysisModel::loadMeasurementsFromProfile, ProfileFailure},
    {".icm", &DataAnalysisModel::loadMeasurementsFromProfile, ProfileFailure},
    {".txt", &DataAnalysisModel::loadCGATSMeasurement,
     QT_TRANSLATE_NOOP("DataAnalysisView", "Error loading CGATS measurement file: \n\n%1")},
};

// The name alone decides, not the content, and case is ignored: "Wedge.ICC" finds the entry for
// ".icc". The pointer leads into the constant table and stays valid.
const FileKind* kindOf(const QString& path) { // null for none that can be compared
    const auto kind = std::ranges::find_if(
        FileKinds, [&](const FileKind& its) { return path.endsWith(QLatin1String(its.ending), Qt::CaseInsensitive); });
    return kind == std::end(FileKinds) ? nullptr : kind;
}

QString fileName(const QString& path) {
    return QFileInfo(path).fileName();
}

// Null stands for a patch without a target; callers test for it before they read coordinates or a
// colour space.
const ColorValue* targetOf(const Patch& patch) {
    return printedTarget(patch);
}

// CMYK and the spaces of five to eight colours count as one, so a CMYK set and a six-colour set
// pass the check in canCompareData(). Whatever is neither RGB nor inks becomes None, and two such
// spaces count as equal too. The range test relies on the enumerators from YK_5COLOR to YK_8COLOR
// following each other.
YKCT::DevDependentColorSpace_e dependentColorSpace(YKColorSpace space) {
    if (space == YK_RGB)
        return YKCT::DevDependentColorSpace_RGB;
    const bool isInks = space == YK_CMYK || (space >= YK_5COLOR && space <= YK_8COLOR);
    return isInks ? YKCT::DevDependentColorSpace_CMYK : YKCT::DevDependentColorSpace_None;
}

// Two readings of one print always differ a little. Both sides are read under the same condition: a file with several
// would else differ from itself.
bool isOneMeasurement(const QList<Patch>& a, const QList<Patch>& b, const LabDataMapper& converter) {
    const MeasurementDetailModel comparison({a, converter}, {b, converter}, DeltaEType_1976);
    // The -1 stays if no row has a DeltaE, and such lists are not taken for one measurement. A row
    // without a value cannot raise the maximum.
    double largest = -1;
    for (int row = 0; row < comparison.rowCount(); ++row)
        largest = std::max(largest, comparison.deltaE(row).value_or(-1));
    // A largest difference of 0.004 gives true, one of 0.006 gives false, and so does a single
    // larger row among many that are equal.
    return largest >= 0 && largest < 0.005; // all would read 0.00
}

// The box gets the ordinary pointer, even if a wait cursor is in force around the call.
void warn(QWidget* page, const QString& text) {
    const OverrideCursor arrow(Qt::ArrowCursor);
    MessageBox::warning(page->window(), Customization::instance()->productName(), text);
}

} // namespace

// --- Files

void DataAnalysisView::onDataset_A_Dropped(const QString& path) {
    emit sgAnimateUpdate(WorkflowStep_DataSetA);
    datasetDropped(path, DataSet_A);
}

void DataAnalysisView::onDataset_B_Dropped(const QString& path) {
    // B is accepted only beside an A, so without one the file takes the place of A.
    if (_model->getDataSet(DataSet_A).isEmpty())
        return onDataset_A_Dropped(path);
    emit sgAnimateUpdate(WorkflowStep_DataSetB);
    datasetDropped(path, DataSet_B);
}

// A file that is refused changes nothing.
void DataAnalysisView::datasetDropped(const QString& path, DataSetType set) try {
    if (!QFileInfo::exists(path))
        return WorkFlow::msgError(tr("Could not open file: \n\n%1").arg(path));
    // Noted before the file is read, so that one written again during loading still counts as
    // changed at the next look.
    const RememberedFile file(path);
    // Loading and checking work on this local set. The model's own is replaced by take(), once
    // nothing speaks against the file.
    MeasuredDataSet loaded;
    if (!loadDataSet(path, set, loaded))
        return;
    if (!DataAnalysisModel::isMeasured(loaded.patches))
        return warn(this, (set == DataSet_A ? tr("Cannot accept data set A\n%1\ndoes not contain any measurements")
                                            : tr("Cannot accept data set B\n%1\ndoes not contain any measurements"))
                              .arg(fileName(path)));
    if (set == DataSet_A) {
        // When files are followed B is kept, because followDataSets() still needs its path to read
        // it again beside the new A.
        if (!_isFollowing)
            forgetDataSet(DataSet_B); // it was accepted beside the former one
        _dataSetAAsLoaded = loaded.patches;
    } else {
        // Matching starts from A as it was loaded, since an earlier B may have cut the model's A
        // down. If A has 100 patches and the first B held 40 of them, the model's A is left with
        // 40, yet the next B is again matched against all 100.
        Patches a = _dataSetAAsLoaded;
        if (!validateDataSets(a, loaded.patches, path))
            return;
        _model->getDataSet(DataSet_A) = a;
    }
    if (!_isFollowing)
        offerToCopy(path, loaded.patches); // only now: one that is refused must not take the place of one of its name
    _model->take(loaded, file, set);

    // Comes after take(), because the state of the Analyze button depends on the data the model
    // holds by then.
    onClearResults();
    (set == DataSet_A ? ui->_datasetALabel : ui->_datasetBLabel)->setText(fileName(path));
    emit sgWorkflowStepSetGreen(set == DataSet_A ? WorkflowStep_DataSetA : WorkflowStep_DataSetB, true);
    // Both counts are sent for either set: a new B can shorten A, and a new A removes B.
    emit sgUpdateMetaInfoA(QString::number(_model->getDataSet(DataSet_A).size()));
    emit sgUpdateMetaInfoB(QString::number(_model->getDataSet(DataSet_B).size()));
    if (isVisible())
        checkCalibration();
} catch (const std::exception&) {
    Logger::general().fail(QStringLiteral("CMD caught exception; command canceled."));
}

// The selected condition belonged to the file that goes, so it is unset too, by the call that does
// not ask the user.
void DataAnalysisView::forgetDataSet(DataSetType set) {
    _model->selectWithoutAsking(set, IlluminationMode_Unset);
    _model->clearDataSet(set);
    (set == DataSet_A ? ui->_datasetALabel : ui->_datasetBLabel)->clear();
    emit sgWorkflowStepSetGreen(set == DataSet_A ? WorkflowStep_DataSetA : WorkflowStep_DataSetB, false);
}

// A hidden page is not judged here, as showEvent() does that when it appears.
void DataAnalysisView::followFiles() {
    if (lookAtFiles() && isVisible())
        judge();
}

bool DataAnalysisView::hasComparison() {
    // Following may drop or replace the comparison, so the pointer is tested only afterwards.
    followFiles();
    return _comparison != nullptr;
}

// Whether anything has changed, if only a name.
bool DataAnalysisView::lookAtFiles() {
    // Returns copies, which following cannot alter. A print has one file to watch; it is listed
    // twice so that both branches yield an array of the same type.
    const auto files = [this] {
        const RememberedFile& reference = _model->getPrinterQAInfo().referenceFile;
        return judgesPrint() ? std::array{reference, reference}
                             : std::array{_model->getDataSetFile(DataSet_A), _model->getDataSetFile(DataSet_B)};
    };
    const auto before = files();
    // While this is set, datasetDropped() keeps B and offers no copy, and
    // onQAReferenceFileSelected() leaves the judging to the caller. The rollback restores the flag
    // on every way out, an exception included.
    const QScopedValueRollback following(_isFollowing, true);
    // The reference is read by whoever is connected. The comparison at the end sees only what has
    // been done when emit returns, so this relies on a direct connection.
    if (judgesPrint())
        emit sgFollowReference();
    else if (_reportFormat == DataReportFormat_DataAnalysis)
        followDataSets();
    else if (const auto* const pages = provided<DisplayQAResults>(); pages && _comparison) // which keep its readings
        ui->_referenceFileLbl->setText(pages->referenceName());
    return files() != before;
}

// B was accepted beside A, and is read again with it. The user is told what speaks against either.
void DataAnalysisView::followDataSets() {
    // Carries over from A to B on purpose: a changed A has both read again, a changed B only
    // itself. The |= still calls look() for B when A has changed.
    bool hasChanged = false;
    for (const DataSetType set : {DataSet_A, DataSet_B}) {
        hasChanged |= _model->getDataSetFile(set).look() == RememberedFile::State::Changed;
        const QString path = _model->getDataSetName(set);
        (set == DataSet_A ? ui->_datasetALabel : ui->_datasetBLabel)->setText(fileName(path));
        if (!hasChanged || path.isEmpty())
            continue;
        // datasetDropped() reports no result, so the emptied list serves as the test: if it is
        // still empty afterwards, the file was refused. B is not even tried when A has been lost.
        _model->getDataSet(set).clear();
        if (!_model->getDataSet(DataSet_A).isEmpty() || set == DataSet_A)
            datasetDropped(path, set);
        if (!_model->getDataSet(set).isEmpty())
            continue;
        // If A is lost, its uncut copy goes too and the count sent is 0. If B is lost, A gets back
        // the patches that matching had removed, and its full count is sent.
        forgetDataSet(set);
        if (set == DataSet_A)
            _dataSetAAsLoaded.clear();
        else
            _model->getDataSet(DataSet_A) = _dataSetAAsLoaded;
        emit sgUpdateMetaInfoA(QString::number(_dataSetAAsLoaded.size()));
    }
}

bool DataAnalysisView::loadDataSet(const QString& path, DataSetType set, MeasuredDataSet& loaded) {
    const FileKind* const kind = kindOf(path);
    if (!kind) {
        WorkFlow::msgError(tr("Invalid file type: \n\n%1").arg(fileName(path)));
        return false;
    }
    // The loader is chosen by the table through a pointer to member. One that returns false is
    // reported here; an exception passes on to datasetDropped(), which logs it.
    if (!whileWaiting([&] { return (_model->*kind->load)(path, set, loaded); })) {
        WorkFlow::msgError(tr(kind->failure).arg(fileName(path)));
        return false;
    }
    return true;
}

// Beside the others of its inks, whichever the workflow began with.
void DataAnalysisView::offerToCopy(const QString& path, const Patches& patches) {
    // The kind needs no test for null, since loadDataSet() has already found one for this path. If
    // the patches do not tell their inks, the workflow's colour space chooses the folder; without
    // a folder nobody is asked.
    const auto assetFolder = kindOf(path)->assetFolder;
    const TestChartColorSpace its = DataAnalysisModel::inksOf(patches);
    const TestChartColorSpace space = its == TestChartColorSpace_Unset ? WorkflowModel::getColorSpace() : its;
    QString folder = assetFolder ? assetFolder(space) : QString();
    if (!folder.isEmpty() && WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

// Both lists may come back shortened and reordered, even with an objection, so callers pass copies
// and keep them only on success. The message appears after the waiting has ended.
bool DataAnalysisView::validateDataSets(Patches& a, Patches& b, const QString& nameB) {
    const QString objection = whileWaiting([&] { return objectionToDataSets(a, b, nameB); });
    if (!objection.isEmpty())
        warn(this, objection);
    return objection.isEmpty();
}

// Empty when there is none; both then have the same targets in the same order.
QString DataAnalysisView::objectionToDataSets(Patches& a, Patches& b, const QString& nameB) const {
    const QString nameA = _model->getDataSetName(DataSet_A);
    // Canonical paths resolve links and relative parts, so two names of one file are recognized.
    // The path is empty for a missing file, but B's existence has been checked, so an A that has
    // vanished is not mistaken for it.
    if (QFileInfo(nameA).canonicalFilePath() == QFileInfo(nameB).canonicalFilePath())
        return tr("Cannot accept data set.\nPlease select two different files to compare");

    // Charts without targets are compared place by place.
    if (!a.isEmpty() && !targetOf(a.first()) && !targetOf(b.first())) {
        // With no targets to match, the number of patches is all that can be checked. If only one
        // side has targets, this branch is passed by and the comparison of targets below fails.
        if (a.size() == b.size())
            return {};
        return tr("Data Set A has %1 patches.\nData Set B has %2 patches.\nData sets must have the same number of "
                  "patches.")
            .arg(a.size())
            .arg(b.size());
    }
    // Sets that agree place by place stay as they are. Only otherwise is an attempt made to cut
    // one down to the other and bring both into one order.
    if (!compareTargetPatches(a, b) && !DataAnalysisModel::acceptDataSetForComparison(a, b))
        return tr(
            "Cannot accept file for comparison because\nData Set A and Data set B\nare not subsets of each other");

    const int channels = targetOf(a.first())->coordinates().size();
    if (channels == targetOf(b.first())->coordinates().size())
        return {};
    // The index is the number of channels less 3: 3 gives RGB, 4 CMYK and 8 CMYK+4. Outside the
    // list value() returns an empty string, as for 1 or 9 channels, and that leads to the message
    // about an invalid colour space.
    const QString setup = QStringList{"RGB", "CMYK", "CMYK+1", "CMYK+2", "CMYK+3", "CMYK+4"}.value(channels - 3);
    if (setup.isEmpty())
        return tr("Invalid color space in Data Set A");
    return tr("Cannot accept data set B\n%1 should contain\n%2 target patches").arg(fileName(nameB), setup);
}

// Order and length count: the same targets in another order, or one patch more, give false. A
// patch without a target equals nothing, not even another without one.
bool DataAnalysisView::compareTargetPatches(const Patches& a, const Patches& b) {
    const auto isSame = [](const ColorValue* one, const ColorValue* other) {
        return one && other && one->withinTolerance(other, 0.1);
    };
    return std::ranges::equal(a, b, isSame, targetOf, targetOf);
}

void DataAnalysisView::onPerformDataAnalysis() {
    // Dropped first, so that sets which are then refused leave no earlier results on the page.
    dropComparison();
    const Patches &a = _model->getDataSet(DataSet_A), &b = _model->getDataSet(DataSet_B);
    if (canCompareData(a, tr("Data set A"), b, tr("Data set B")))
        compareMeasurements(a, b, ePatchLayoutChartPages);
}

// --- Verification

void DataAnalysisView::onQAReferenceFileSelected(const TestChartInfo& wedge) {
    _wedgeReference = wedge.getTestChartPatches();
    if (isVisible() && !_isFollowing) // else when the page appears: what speaks against it is said once
        judgePrint();
    else
        dropComparison();
}

// A display has no branch here, because onDisplayQAMeasurements() compares it when its
// measurements arrive.
void DataAnalysisView::judge() {
    if (judgesPrint())
        judgePrint();
    else if (_reportFormat == DataReportFormat_DataAnalysis)
        onPerformDataAnalysis();
}

void DataAnalysisView::judgePrint() {
    const PrinterQAInfo& print = _model->getPrinterQAInfo();
    const auto standard = QualityStandards::forWedge(print.controlWedgeType);
    if (standard)
        _currentCriteria = *standard;
    // Done after the criteria are chosen, so that a page left without results already lists the
    // tolerances of this wedge.
    dropComparison();
    if (!standard || _wedgeReference.isEmpty())
        return;
    onReferenceFileSelected(print.referenceFileName);
    // Must precede the comparisons below, which read both sides through converters that depend on
    // the selected conditions.
    _model->takeRecordedConditions();

    // A print not yet measured is no error, and the page stays empty without a message.
    if (!DataAnalysisModel::isMeasured(print.measuredPatches) ||
        !canCompareData(print.measuredPatches, tr("Device measurement"), _wedgeReference, tr("Reference measurement")))
        return;
    // A damaged workflow file may lack patches, and those may be the worst.
    if (!compareTargetPatches(_wedgeReference, print.measuredPatches) ||
        !ControlWedges::hasColorsOf(print.measuredPatches, print.controlWedgeType))
        return warn(this, tr("The measurement is not one of the selected control wedge."));
    // Compares row by row, so it has to wait until the targets are known to agree.
    if (isOneMeasurement(_wedgeReference, print.measuredPatches, _model->getLabConverter(DataSet_B)))
        return warn(this, tr("The readings of the print are the very ones of the reference. Please choose another "
                             "reference, or measure the print again."));
    const bool hasOnePage = ControlWedges::grid(print.controlWedgeType).pages == 1;
    compareMeasurements(_wedgeReference, print.measuredPatches,
                        hasOnePage ? ePatchLayoutReferenceChart : ePatchLayoutChartPages);
}

// The mirror image of judgePrint(): here the measurement is side A and the reference side B. The
// reference's name is set after onClearResults(), which puts "N/A" in its place.
void DataAnalysisView::onDisplayQAMeasurements(const DisplayQAReferenceInfo& display) {
    showDisplayStats();
    onClearResults();
    if (!canCompareData(display.measuredPatches, tr("Display measurement"), display.referencePatches,
                        tr("Reference measurement")))
        return;
    ui->_referenceFileLbl->setText(display.referenceFile);
    compareMeasurements(display.measuredPatches, display.referencePatches, ePatchLayoutReferenceChart);
}

// A new reference makes a display's results obsolete at once. For a print onClearResults() must
// not run, since judgePrint() calls this method and would lose the very reference it is about to
// compare. An empty name leaves the label as it is.
void DataAnalysisView::onReferenceFileSelected(const QString& name) {
    if (judgesDisplay())
        onClearResults();
    if (!name.isEmpty())
        ui->_referenceFileLbl->setText(name);
}

// --- Before every comparison

bool DataAnalysisView::canCompareData(const Patches& first, const QString& firstLabel, const Patches& second,
                                      const QString& secondLabel) {
    // The two numbers are patch counts in one case and the numeric values of the colour spaces in
    // the other.
    const auto refuse = [&](const QString& reason, int ofFirst, int ofSecond) {
        WorkFlow::msgError(
            tr("Can't compare data sets:\n%1.\n\n%2:\t%3\n%4:\t%5\n")
                .arg(reason, firstLabel, QString::number(ofFirst), secondLabel, QString::number(ofSecond)));
        return false;
    };
    // Missing data end the attempt without a message; the page's hint already tells what to do
    // first.
    if (first.isEmpty() || second.isEmpty())
        return false;
    if (first.size() != second.size())
        return refuse(tr("Sizes must be equal"), first.size(), second.size());
    const ColorValue *const one = targetOf(first.first()), *const other = targetOf(second.first());
    // True if both first patches have a target or neither has. A mixed pair is still compared, but
    // setButtonState() then keeps the report and its IDEAlliance export disabled.
    _targetsComparable = !one == !other;
    if (one && other && dependentColorSpace(one->colorSpace()) != dependentColorSpace(other->colorSpace()))
        return refuse(tr("Colorspaces must be equal"), one->colorSpace(), other->colorSpace());
    checkCalibration();
    return true;
}

void DataAnalysisView::checkCalibration() {
    const eDeviceCalibrationStandard a = _model->getMeasurementCalibration(DataSet_A);
    const eDeviceCalibrationStandard b = _model->getMeasurementCalibration(DataSet_B);
    // The reference of a print is kept by the page and not in the model's set B, hence the two
    // tests.
    const bool hasBoth = judgesPrint() ? !_wedgeReference.isEmpty() : !_model->getDataSet(DataSet_B).isEmpty();
    // An unset standard on either side hides the warning, because an unknown one is not taken for
    // a different one. The warning does not prevent the comparison.
    ui->calibrationWarningWidget->setVisible(hasBoth && a != CalibrationStandard_Unset &&
                                             b != CalibrationStandard_Unset && a != b);
    ui->_YKGAwarningLabel->setText(
        (judgesPrint() ? tr("The control wedge and the reference measurement use different calibration standards. ")
                       : tr("The measurement sets use different calibration standards. ")) +
        tr("Reported differences will be slightly higher because of this. For best results, all measurements must use "
           "the same standard."));
}

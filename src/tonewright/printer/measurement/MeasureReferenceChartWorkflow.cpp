/*
 * Takes over a printed reference chart from a CGATS, CxF, HueDock XML or tab-delimited file, and
 * draws, saves and reloads it. The chosen filter or the file's suffix leads to a reader, which
 * runs as a callback inside importChart(). That wrapper clears what belongs to the former chart,
 * checks the new one and tells the views only once it is accepted. The readers write to the chart
 * and model shared with the base class, so they rely on the wrapper to undo a half-finished read.
 * Defining a chart goes past the wrapper, so loadDocument() fills a local chart before it touches
 * the shared one.
 */
#include "printer/measurement/MeasureReferenceChartWorkflow.h"

#include "colour/PatchVec.h"
#include "files/Cxf3MeasurementFile.h"
#include "files/XMLHueDockFile.h"
#include "files/cgats/CGATSFile.h"
#include "foundation/Guarded.h"
#include "foundation/WorkflowSettings.h"
#include "printer/charts/TabDelimitedFileDialog.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/PageFiles.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkspaceUtilities.h"

#include <QApplication>
#include <QGraphicsScene>
#include <QScopeGuard>

using ImportResult = MeasureReferenceChartWorkflow::ImportResult;

namespace {

// Among the attributes of a workflow file
constexpr QLatin1String hueDockChartKey{"HueDockChart"};

// Shows the text and hands back the result, so that a reader can refuse a file in a single return
// statement.
ImportResult refuse(const QString& text, ImportResult result = MeasureReferenceChartWorkflow::Failed) {
    WorkFlow::msgError(text);
    return result;
}

QString notAccepted(const QString& path) {
    return MeasureReferenceChartWorkflow::tr("Cannot accept CGATS file: \n\n%1 \n\n").arg(path);
}

} // namespace

MeasureReferenceChartWorkflow* WorkFlow::getMeasureReferenceChartInstance() {
    return instanceOf<MeasureReferenceChartWorkflow>();
}

bool MeasureReferenceChartWorkflow::showImportButton(eWorkflowStep step) const {
    return step == WorkflowStep_Measurement || step == WorkflowStep_DefineChart;
}

// Only the chart reader reads its charts, and no others.
MeasurementDeviceMap_t MeasureReferenceChartWorkflow::deviceChoices() const {
    // Without patches nothing ties the user to an instrument, so the base class offers its usual
    // choices. Once a chart is there, the device that came with it decides which of the two kinds
    // can be chosen.
    if (_testChartInfo.getTotalNumberOfPatches() == 0)
        return MeasurePrintChartWorkflow::deviceChoices();
    return _measurementModel.isChartReader() ? MeasurementDevices::getFeedraDevicesForPrinter()
                                             : MeasurementDevices::getNoFeedraDevicesForPrinter();
}

// Wide pages lie below each other, tall ones side by side.
void MeasureReferenceChartWorkflow::drawPatchScene(QGraphicsScene& scene, QGraphicsView*, QRectF& fit) {
    scene.clear();
    const QPointF page = QPointF(patchColumns(), patchRows()) * PreviewPatch;
    // A page of 10 columns and 5 rows is wider than tall, so the next one starts 5 + 1 patches
    // further down; with 5 columns and 10 rows it starts 5 + 1 patches to the right. The extra
    // patch is the gap between pages.
    const QPointF step =
        page.x() > page.y() ? QPointF(0, page.y() + PreviewPatch) : QPointF(page.x() + PreviewPatch, 0);
    // The far corner of the last page: three pages of 10 by 5 reach 10 patches across and 5 + 2 *
    // 6 = 17 down. Without max() a chart of no pages would move the corner back by a step.
    const QPointF corner = page + step * std::max(patchPages() - 1, 0);
    fit.setSize({corner.x(), corner.y()});
    scene.setSceneRect(fit);
    // Rows and columns count from 0 but pages from 1, so page 1 gets no offset. Patches with a
    // negative row or column have no place and aren't drawn.
    for (const YKCT::Patch& patch : std::as_const(_testChartInfo.getTestChartPatches()))
        if (const YKCT::PatchLocation& place = patch.location(); place.row >= 0 && place.column >= 0)
            addToScene(scene, patch, QPointF(place.column, place.row) * PreviewPatch + step * (place.page - 1));
}

// --- The workflow's own file

bool MeasureReferenceChartWorkflow::saveWorkflow(const QString& path, AttributeMap attributes) {
    // The map is a copy, so the flag reaches the file without turning up in the caller's
    // attributes.
    attributes[hueDockChartKey] = AttributeText::flag(_isHueDockChart);
    const auto document = Cxf3MeasurementFile::factory(path, true, CxfRelease_1_1);
    return document && document->saveWorkflow(_measurementModel, attributes);
}

bool MeasureReferenceChartWorkflow::loadWorkflow(const QString& path, AttributeMap& attributes) {
    beginLoading();
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3MeasurementFile::readFactory(path, release);
    if (!document || !document->loadWorkflow(_measurementModel, attributes))
        return false;
    // The flag isn't part of the model. It travels among the attributes and can be read only after
    // the document has filled them.
    _isHueDockChart = AttributeText::toFlag(attributes.value(hueDockChartKey));
    finishLoading();
    return true;
}

// --- Importing

void MeasureReferenceChartWorkflow::onImportButtonPressed(eWorkflowStep step) {
    if (!showImportButton(step))
        return;
    const bool isChart = step == WorkflowStep_DefineChart;
    QStringList filters{tr("Gamutsmith5 CGATS files (*%1)").arg(".txt"),
                        tr("Reference Measurement files (*%1)").arg(".rmxf")};
    if (isChart)
        filters += tr("HueDock XML files (*%1)").arg(".xml");
    filters << tr("CxF files (*%1)").arg(".cxf") << tr("Tab Delimited Text files (TDT) (*.txt)");

    WorkflowSettings* const settings = WorkflowSettings::getInstance();
    const TestChartColorSpace space = ActiveWorkflow::colorSpace;
    // The remembered filter is passed on only for measurements. The list for a patch set has one
    // filter more, and its dialog is given none to begin with.
    const PageFiles::Choice file = PageFiles::askToOpenAs(
        QApplication::activeWindow(), isChart ? tr("Select reference patch set") : tr("Select reference measurement"),
        isChart ? WorkspaceUtilities::getPatchSetPath(space)
                : WorkspaceUtilities::getMeasureReferenceMeasurementPath(space),
        filters.join(";;"), isChart ? QString() : settings->getLastSelectedFilter());
    settings->setLastSelectedFilter(file.filter);
    // The unsaved work is asked about second, so a cancelled dialog doesn't raise the question.
    if (file.path.isEmpty() || !mayLoseUnsavedWork())
        return;
    // CGATS and tab-delimited files both end in .txt, so only the chosen filter can tell them
    // apart. The test looks for "(TDT)" in the filter's text, which a translation therefore has to
    // keep.
    if (file.filter.contains(QLatin1String("(TDT)"), Qt::CaseInsensitive))
        importTabDelimitedTextMeasurement(file.path);
    else
        loadMeasurementFile(file.path);
}

// Runs a reader as an attempt that is either kept whole or undone. What the reader changes has to
// be changed inside read(), since the attempt doesn't cover anything written before. Declined and
// WrongDimensions pass through as they are, so a caller can tell them from a plain failure.
ImportResult MeasureReferenceChartWorkflow::importChart(const QString& path,
                                                        const std::function<ImportResult()>& read) {
    // Stays Failed unless read() comes back with another answer, so a read that breaks off counts
    // as a failure.
    ImportResult result = Failed;
    guarded([&] {
        const OverrideCursor wait(Qt::WaitCursor);
        MeasurementModel::Attempt attempt(_measurementModel);
        // The attempt is made on the measurement model, while this flag belongs to the workflow
        // and needs a guard of its own. The guard restores it on every way out of the lambda until
        // it is dismissed.
        const bool wasHueDockChart = std::exchange(_isHueDockChart, false);
        auto putBack = qScopeGuard([&] { _isHueDockChart = wasHueDockChart; });
        // A file needn't bring these, and those of the former chart would then be applied to the
        // new patches. They are cleared only once the attempt has begun.
        _testChartInfo.rowsPerPage.clear();
        _measurementModel.setFeedraTestChartInfo({});
        const ImportResult itsResult = read();
        // A reader's success isn't enough: a chart whose colour space doesn't validate turns
        // Imported into Failed.
        result = itsResult == Imported && !validateForTestChart(_testChartInfo) ? Failed : itsResult;
        if (result != Imported)
            return false;
        attempt.keep();
        putBack.dismiss();
        return true;
    });
    if (result == Imported) {
        // Done after the guarded part, when the attempt is settled and the wait cursor is gone, so
        // that listeners meet the final chart with its patches placed and numbered.
        _measurementModel.updateData(false);
        emit sgMeasurementsStored(path);
        // A file may hold patches without readings, so the chart itself is asked whether the step
        // is done.
        emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, _testChartInfo.hasMeasuredColor());
        emit sgUpdateView();
    }
    return result;
}

// Goes by the suffix alone, in capitals or not. A .txt file is therefore read as CGATS here, and
// tab-delimited text has to come through importTabDelimitedTextMeasurement().
ImportResult MeasureReferenceChartWorkflow::loadMeasurementFile(const QString& path) {
    return importChart(path, [&] {
        if (path.endsWith(QLatin1String(".txt"), Qt::CaseInsensitive))
            return loadCGATSFile(path);
        if (path.endsWith(QLatin1String(".rmxf"), Qt::CaseInsensitive) ||
            path.endsWith(QLatin1String(".cxf"), Qt::CaseInsensitive))
            return openDocument(path, true);
        if (path.endsWith(QLatin1String("xml"), Qt::CaseInsensitive))
            return loadHueDockTestChart(path) ? Imported
                                              : refuse(tr("Error opening HueDock XML file: \n\n%1.").arg(path));
        return refuse(QStringLiteral("Unrecognized file extension:\n\n%1").arg(path));
    });
}

ImportResult MeasureReferenceChartWorkflow::importTabDelimitedTextMeasurement(const QString& path) {
    return importChart(path, [&] {
        // Opened just to choose between the two warnings below. The temporary QFile closes the
        // file again at the end of this statement, before the model reads it.
        const bool isThere = QFile(path).open(QFile::ReadOnly);
        _testChartInfo.colorSpace = ActiveWorkflow::colorSpace;
        if (QString error; isThere && _measurementModel.loadTabDelimitedMeasurement(path, error)) {
            if (_measurementModel.isChartReader()) // which has to be told where the patches are
                _testChartInfo.setMeasurementDevice(MeasurementDevice_Sondor);
            return Imported;
        }
        msgWarning(isThere ? tr("Invalid Tab Delimited Text measurement file.")
                           : tr("Unable to load Tab Delimited Text measurement"));
        return Failed;
    });
}

ImportResult MeasureReferenceChartWorkflow::loadCGATSFile(const QString& path) {
    CGATSOptionsInfo options;
    const auto reader = CGATSFile::readFactory(path, &options);
    if (!reader)
        return refuse(tr("Error opening CGATS file: \n\n%1.").arg(path));
    CGATSHeaderInfo header;
    // The chart and the header are filled by the same call. The header matters even when the load
    // fails, because its numbers go into the message about the layout.
    switch (reader->load(path, &_testChartInfo, &header)) {
    case CGATSLoad_Loaded:
        return acceptCGATSChart(path, reader->format(), header);
    case CGATSLoad_Refused:
        return Declined;
    case CGATSLoad_LayoutError: {
        // With a rowLength of 10, 95 sets and no strips, pages becomes 1 and columns 95 / 10 = 9,
        // so the message tells of 90 patches per page, 90 in total and 95 declared. The max() in
        // the divisor keeps a row length of 0 from dividing by zero.
        const qint64 rows = header.hasFeedraInfo ? header.feedraLayout.numberOfRows : header.rowLength;
        const qint64 pages = std::max(header.numberOfStrips, 1);
        const qint64 columns = header.hasFeedraInfo ? header.feedraLayout.numberOfColumns
                                                    : header.numberOfSets / std::max<qint64>(rows * pages, 1);
        // The arg() calls belong to the second text only, so a percent sign in the path isn't
        // taken for a placeholder. The total is multiplied as double, since three large numbers
        // from a header could overflow an integer.
        return refuse(notAccepted(path) +
                          tr("File data has inconsistent patch count.\n\nChart dimensions:\t%2 rows, %3 columns, %4 "
                             "pages.\nPatches implied:\t%5 per page (%6 total).\nPatches declared:\t%7 total.")
                              .arg(rows)
                              .arg(columns)
                              .arg(pages)
                              .arg(rows * columns)
                              .arg(double(rows * columns) * double(pages), 0, 'f', 0)
                              .arg(header.numberOfSets),
                      WrongDimensions);
    }
    case CGATSLoad_LegacyLineEndings:
        msgWarning(tr("Cannot load CGATS file %1").arg(QFileInfo(path).completeBaseName() + ".txt"));
        return Failed;
    default:
        return refuse(tr("Error reading CGATS file: \n\n%1.").arg(path));
    }
}

ImportResult MeasureReferenceChartWorkflow::acceptCGATSChart(const QString& path, CGATSFormat format,
                                                             const CGATSHeaderInfo& header) {
    if (format != CGATSFormat_Chromaforge && format != CGATSFormat_Gamutsmith5)
        return refuse(notAccepted(path) + tr("It is not in the format generated by Gamutsmith5 CGATS."));
    if (!isColorspaceOk(_testChartInfo))
        return Failed;
    if (!updateCGATSPatchLocations())
        return refuse(notAccepted(path) + tr("File does not contain layout (i.e., row, column) information."));
    if (header.hasFeedraInfo)
        _measurementModel.setFeedraTestChartInfo(header.feedraLayout);
    // A Feedra layout outranks a gap-to-patch ratio, and a file with neither is taken to be for
    // the Sondor. deviceChoices() then keeps to the kind of device set here.
    _testChartInfo.setMeasurementDevice(header.hasFeedraInfo        ? MeasurementDevice_Feedra
                                        : header.hasGapToPatchRatio ? MeasurementDevice_Gantrel
                                                                    : MeasurementDevice_Sondor);
    _testChartInfo.selectedMeasurementCondition = header.measurementCondition;
    _testChartInfo.setTitleString(QFileInfo(path).completeBaseName());
    return Imported;
}

// Such files count rows and columns from 1.
bool MeasureReferenceChartWorkflow::updateCGATSPatchLocations() {
    YKCT::PatchVec patches(_testChartInfo.getTestChartPatches());
    if (patches.rowCount() <= 0 || patches.columnCount() <= 0)
        return false;
    // A patch in row 1, column 1 then lies at 0, 0, which is how drawPatchScene() and the model's
    // row check count.
    patches.convertToZeroOrigin();
    setPatchPages(patchPages());
    return true;
}

ImportResult MeasureReferenceChartWorkflow::openDocument(const QString& path, bool withReadings) {
    return loadDocument(path, withReadings) ? Imported
                                            : refuse(tr("Error opening reference measurement file: \n\n%1.").arg(path));
}

// Hands the chart over only when every check has passed, so a refusal leaves the current one alone
// even when loadDefineChart() comes here without importChart().
bool MeasureReferenceChartWorkflow::loadDocument(const QString& path, bool withReadings) {
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3MeasurementFile::readFactory(path, release);
    if (!document)
        return false;
    document->setAllDataEnabled(withReadings);
    TestChartInfo chart;
    AttributeMap attributes;
    // value(0) gives a default patch if the document holds none, where first() would read past the
    // end. The first patch stands for the whole chart when it is asked for targets.
    if (!document->load(chart, WorkflowType_MeasureReferenceChart) || !document->getCustomAttributes(attributes) ||
        !isColorspaceOk(chart) || chart.getTestChartPatches().value(0).targets().isEmpty()) // a plain grid's readings
        return false;
    _testChartInfo = chart;
    _isHueDockChart = false;
    loadCustomAttributes(attributes);
    _measurementModel.updateFromAttributeMap(attributes);
    // importChart() does this again, but a chart that is being defined doesn't pass through there.
    _measurementModel.updateData(false);
    return true;
}

bool MeasureReferenceChartWorkflow::loadHueDockTestChart(const QString& path) {
    XMLHueDockFile reader(_testChartInfo, &Logger::general());
    if (!reader.readFile(path))
        return Logger::general().fail(QStringLiteral("Error reading HueDock XML file"));
    _testChartInfo = reader.getTestChartInfo();
    // A file without such a layout leaves the empty one that importChart() has set.
    if (reader.hasFeedraTestChartInfo)
        _measurementModel.setFeedraTestChartInfo(reader.feedraTestChartInfo);
    // importChart() has cleared the flag beforehand, and its guard puts the former value back if
    // the chart then fails the validation.
    _isHueDockChart = true;
    return true;
}

#include "moc_MeasureReferenceChartWorkflow.cpp"

/*
 * Prints the chart, saves it as images or as a chart file, and loads charts from chart files and
 * profiles. Import, drop and load requests for chart files meet in onTestChartDropped; it and
 * onProfileDropped end in finishLoading, which brings the page and the workflow steps in line with
 * the model. The model draws, saves and loads, while the page asks for paths, guards unsaved work
 * and tells of failures. Instrument steps that arrive during printing wait in _stepsWhilePrinting
 * until the print is over. Folders and dialog titles follow ActiveWorkflow as it stands at the
 * moment of the call.
 */
#include "printer/charts/TestChartView.h"
#include "ui_TestChartForm.h"

#include "engine/RefraxSDKWrapper.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "instruments/DeviceController.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/PageFiles.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>
#include <QDropEvent>
#include <QScopedValueRollback>

namespace {

constexpr QLatin1String chartExtension{".txf"};

// Worked out anew at each use, because the page outlives a change of workflow or colour space. A
// workflow without a case of its own shares the folder of the plain test charts.
QString chartFolder() {
    switch (ActiveWorkflow::type) {
    case WorkflowType_PrinterProfileOptimization:
        return WorkspaceUtilities::getOptTestChartPath(ActiveWorkflow::colorSpace);
    case WorkflowType_PrinterQA:
        return WorkspaceUtilities::getWedgeLayoutPath(ActiveWorkflow::colorSpace);
    case WorkflowType_PrinterProfileLinearization:
        return WorkspaceUtilities::getLinearizationTestChartPath(ActiveWorkflow::colorSpace);
    default:
        return WorkspaceUtilities::getTestChartPath(ActiveWorkflow::colorSpace);
    }
}

void tellImagesNotSaved(QWidget* page, const QString& path) {
    MessageBox::information(page, TestChartView::tr("Error"),
                            TestChartView::tr("Unable to save images to %1.").arg(path));
}

// Expects a result other than Loaded. Whatever is neither a missing control wedge nor a refused
// instrument falls to the general text, so a new kind of failure would still be reported.
void tellNotLoaded(QWidget* page, TestChartModel::LoadResult result) {
    if (result == TestChartModel::NoControlWedge) {
        MessageBox::information(page, TestChartView::tr("Cannot load control wedge"),
                                TestChartView::tr("No valid control wedge patches detected"));
        return;
    }
    MessageBox::warning(
        page, Customization::instance()->productName(),
        result == TestChartModel::InstrumentNotAllowed
            ? TestChartView::tr(
                  "Cannot load test chart for any other device than Feedra, FeedraXL or Sondor 2 in OBC Workflow.")
            : TestChartView::tr("Cannot load test chart file"));
}

} // namespace

// --- Printing

// What is printed has been drawn already: an instrument that comes meanwhile must not change the layout.
void TestChartView::onPrintButton_clicked() {
    {
        // The guard ends with the inner block, so _isPrinting is reset before the kept steps are
        // handled. Were it still true, deviceControllerDidChangeStep would only put them back into
        // the list.
        const QScopedValueRollback guard(_isPrinting, true);
        print();
    }
    // Going offline counts in any case, another step only if the instrument is still there. One
    // that came and went during the print has left two entries: the first is passed over, the
    // second removes it from the connected ones.
    for (const auto& [controller, step] : std::exchange(_stepsWhilePrinting, {}))
        if (step == CorvaneDevice::Step_Offline || controller->currentStep() != CorvaneDevice::Step_Offline)
            deviceControllerDidChangeStep(controller, step);
}

void TestChartView::print() {
    const QString path = QDir(FileUtility::getTemporaryPath()).filePath(QStringLiteral("z5chart_XXXXXX.tif"));
    // The number of pages drawn decides which files go to the printer, not a number asked from the
    // model later. With zero or less there is nothing to print.
    const int pages = whileWaiting([&] { return _model->drawTestChartImages(path, TestChartImageFileFormat_TIFF); });
    if (pages <= 0)
        return tellImagesNotSaved(this, path);
    // The chart is noted as printed only when the print reports success; otherwise the model goes
    // on as before.
    if (_testChartPrint.print(TestChartWrapper::pageFileNames(path, pages), ActiveWorkflow::colorSpace,
                              _model->getPaperOrientation(), _model->testChartInfo().printerName))
        _model->notePrinted();
}

void TestChartView::onPageSetupButton_clicked() {
    _testChartPrint.pageSetup(ActiveWorkflow::colorSpace, _model->getPaperOrientation(),
                              _model->testChartInfo().printerName, this);
}

// --- Image files

QString TestChartView::getSaveAsFilters() {
    return TestChartImageFileFormats::nameFiltersForColorspace(ActiveWorkflow::colorSpace).join('\n');
}

QStringList TestChartView::paginatedTestChartFileNames(const QString& path) const {
    return TestChartWrapper::pageFileNames(path, _model->getNumberOfPages());
}

// One existing page is enough. For "a.tif" and three pages it looks for a_1_3.tif, a_2_3.tif and
// a_3_3.tif, so pages left by a chart of two pages don't count.
bool TestChartView::testChartTiffExists(const QString& path) const {
    return std::ranges::any_of(paginatedTestChartFileNames(path),
                               [](const QString& page) { return QFile::exists(page); });
}

bool TestChartView::saveTestChartImage(const QString& path, TestChartImageFileFormat format) {
    return _model->saveTestChartImages(path, format) > 0;
}

// Empty when the user gives up. The dialog knows only the name that was typed, not those of the pages.
QString TestChartView::askForImageFile() {
    QString folder = ChromaforgeSettings::getInstance()->value(ImageFolder::key).toString();
    if (folder.isEmpty())
        folder = WorkspaceUtilities::getTestChartPath(ActiveWorkflow::colorSpace);
    QString name = _model->getTitleString().isEmpty() ? tr("My test chart image") : _model->getTitleString();
    FileUtility::getInstance()->legalFileName(name);
    while (true) {
        const QString path =
            PageFiles::askToSaveAs(this, tr("Save test chart image as"), folder, name, getSaveAsFilters()).path;
        // A "no" leads back to the dialog instead of ending the save. The question is put only for
        // several pages: a single page is written under the typed name itself, which the dialog
        // already knows.
        if (path.isEmpty() || _model->getNumberOfPages() <= 1 || !testChartTiffExists(path) ||
            MessageBox::question(this, QCoreApplication::applicationName(),
                                 tr("%1 already exists; over-write?").arg(path)) == QMessageBox::Yes)
            return path;
    }
}

void TestChartView::onSaveAsImageButtonPressed() {
    const QString path = askForImageFile();
    if (path.isEmpty())
        return;
    // The folder is kept for the next time only after a successful save, so one that can't be
    // written to isn't offered again on account of this attempt.
    if (whileWaiting([&] { return saveTestChartImage(path, TestChartImageFileFormats::formatOfFile(path)); }))
        ImageFolder::keepThatOf(path);
    else
        tellImagesNotSaved(this, path);
}

// --- Chart files

void TestChartView::onSaveButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_TestChart)
        return;
    QString name = _model->getTitleString().isEmpty() ? tr("My test chart") : _model->getTitleString();
    // The chosen filter is needed along with the path: three of the formats share the extension
    // .txt, so the file name alone can't tell which of them is meant.
    const PageFiles::Choice file = PageFiles::askToSaveAs(
        this, tr("Save test chart"), chartFolder(), FileUtility::getInstance()->legalFileName(name),
        tr("Test chart files (*.txf);;CxF files (*.cxf);;Chromaforge CGATS(*.txt);;Custom CGATS(*.txt);;Gamutsmith5 "
           "CGATS(*.txt)"));
    if (file.path.isEmpty())
        return;
    if (!whileWaiting([&] { return _model->saveTestChart(file.path, file.filter); })) {
        // A save that the user broke off inside the model also counts as failed here, but needs no
        // error message.
        if (!_model->wasSaveGivenUp())
            MessageBox::information(this, tr("Error"), tr("Unable to save test chart"));
        return;
    }
    // Reached only after a successful save; a failed one leaves the label, the workflow step and
    // the asset view as they were.
    ui->_testChartLabel->setText(_model->getTitleString());
    emit sgWorkflowStepSetGreen(WorkflowStep_TestChart, true);
    emit sgRebuildAssetView(ActiveWorkflow::type);
}

void TestChartView::onImportButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_TestChart)
        return;
    const bool isWedge = ActiveWorkflow::type == WorkflowType_PrinterQA;
    const bool optimizes = ActiveWorkflow::type == WorkflowType_PrinterProfileOptimization;
    const QString title = isWedge     ? tr("Select Wedge Layout")
                          : optimizes ? tr("Select Optimization Test Chart")
                                      : tr("Select Test Chart");
    const QString path = PageFiles::askToOpen(this, title, chartFolder(),
                                              isWedge ? tr("Wedge Layouts (*.txf )") : tr("Test Charts (*.txf )"));
    // The extension is checked here as well and not left to the dialog's filter. Upper and lower
    // case are alike, so "CHART.TXF" passes.
    if (QFile::exists(path) && path.endsWith(chartExtension, Qt::CaseInsensitive))
        onTestChartDropped(path);
}

// Accepts a drag whatever it carries. The file name is looked at only in dropEvent, which passes
// over what has no chart extension.
void TestChartView::dragEnterEvent(QDragEnterEvent* event) {
    event->acceptProposedAction();
}

void TestChartView::dropEvent(QDropEvent* event) {
    const QString path = FileUtility::getInstance()->takeFirstNameFromDroppedFileEvent(event);
    if (path.endsWith(chartExtension, Qt::CaseInsensitive))
        onTestChartDropped(path);
}

// Only profiles are told by their extension. Anything else is tried as a chart, so a wrong file is
// reported by the loading.
void TestChartView::onLoadInTestChartPage(const QString& path) {
    if (WorkspaceUtilities::hasProfileExtension(path))
        onProfileDropped(path);
    else
        onTestChartDropped(path);
}

void TestChartView::onTestChartDropped(const QString& path) {
    // Asked before the model is touched, since loading replaces the chart it holds.
    if (!mayLoseUnsavedWork())
        return;
    const TestChartModel::LoadResult result = whileWaiting([&] { return _model->loadTestChartFile(path); });
    if (result != TestChartModel::Loaded)
        return tellNotLoaded(this, result);
    // Only now: a file that is no chart must not take the place of one of its name.
    QString folder = chartFolder();
    if (WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(ActiveWorkflow::type);
    if (ActiveWorkflow::type == WorkflowType_PrinterQA)
        emit sgUpdatePatchWedgeView();
    finishLoading();
}

void TestChartView::onProfileDropped(const QString& path) {
    // An invalid profile is passed over without a message. The check stands before the question
    // about unsaved work, so nobody is asked to give up work for a file that can't be loaded.
    if (!RefraxSDKWrapper::getInstance()->isProfileValid(path, ActiveWorkflow::colorSpace, ActiveWorkflow::type) ||
        !mayLoseUnsavedWork())
        return;
    if (whileWaiting([&] { return _model->loadTestChartInfoFromProfile(path); }) == TestChartModel::Loaded)
        finishLoading();
    else
        tellNotLoaded(this, TestChartModel::NotLoaded);
}

// A chart brings its patch set along.
void TestChartView::finishLoading() {
    // Makes the page's idea of the instrument equal to the chart's. When a known instrument
    // reports again, deviceBecameOnline finds both equal and leaves the chart's instrument alone;
    // with the old value it would take the chart for one still to be adapted.
    _currentDevice = _model->getMeasurementDevice();
    ui->_testChartLabel->setText(_model->getTitleString());
    emit sgWorkflowStepSetGreen(WorkflowStep_PatchSet, true);
    emit sgWorkflowStepSetGreen(WorkflowStep_TestChart, true);
    updateWarningLabels();
}

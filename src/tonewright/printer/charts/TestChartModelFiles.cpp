/*
 * Writes the chart to a file, reads one back from a file or a profile, and remembers what was last
 * saved. Saving puts title and paper state into the record before writing, and takes them back if
 * no file results. Loading first reads the text into a trial record and fills the shared one only
 * when that has passed. Both paths end in noteSaved(), directly or for chart readers only, whose
 * fingerprint later shows whether the chart still matches its file.
 */
#include "printer/charts/TestChartModel.h"

#include "colour/PrintedTarget.h"
#include "engine/CxfWrapper.h"
#include "files/cgats/CGATSWrapper.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "records/InksOnTrial.h"
#include "vocabulary/ActiveWorkflow.h"
#include "workflow/PageModels.h"

#include <QDataStream>
#include <QDir>

// --- Saving

bool TestChartModel::saveTestChart(const QString& path, const QString& filter) {
    // Cleared at the start, so that a save given up earlier doesn't make this one look given up
    // too.
    _wasSaveGivenUp = false;
    if (path.isEmpty())
        return Logger::general().fail(QStringLiteral("Empty test chart path"));
    const QString formerTitle = getTitleString();
    const bool wasOnPaper = _testChartInfo.isOnPaper();
    // Drops the last suffix only: "job.v2.txf" gives the title "job.v2". It is set before the
    // layout and the file are made, so both are made under the new name.
    _testChartInfo.setTitleString(QFileInfo(path).completeBaseName());
    const bool isLaidOut = layOut();
    if (isLaidOut)
        _testChartInfo.putOnPaper(); // the file says so
    // The flag is asked beside the result because giving up needn't count as a failed write:
    // saveTabDelimitedFile() returns true for it.
    if (!isLaidOut || !writeChart(path, filter) || _wasSaveGivenUp) {
        _testChartInfo.setTitleString(formerTitle); // a barcode names the chart's file by it
        // A chart that was on paper before stays there, since a failed save doesn't undo earlier
        // sheets.
        if (!wasOnPaper)
            _testChartInfo.takeOffPaper();
        return false;
    }
    Logger::general().message(QLatin1String("Saved Test Chart: ") + path);
    noteSaved();
    onUpdateViewAndControls();
    return true;
}

bool TestChartModel::writeChart(const QString& path, const QString& filter) {
    const auto names = [&](const char* format) { return filter.contains(QLatin1String(format), Qt::CaseInsensitive); };
    if (names("*.txf") || names("*.cxf")) {
        const QString text = CxfWrapper::serializeTestChartInfoToCxf(_testChartInfo, CxFileType_TestChart);
        if (text.isEmpty())
            return Logger::general().fail(
                QStringLiteral("Could not save file, error serializing to cxf. filename: %1").arg(path));
        // A file that can't be replaced falls through to the message at the end, where a filter
        // naming no known format also arrives.
        if (FileUtility::replaceFile(path, text.toUtf8()) == FileUtility::Replaced)
            return true;
    } else if (names("CGATS")) {
        return CGATSWrapper::saveCGATSTestChart(path, _testChartInfo, filter, &_wasSaveGivenUp);
    }
    return Logger::general().fail(QStringLiteral("Could not save file, error opening file. filename: %1").arg(path));
}

// What a reader takes from the file: its name, the grid, and which patch stands where on it.
QByteArray TestChartModel::fingerprint() {
    // The sizes below come from the wrapper, so it must hold the layout of the record as it is
    // now.
    createDefaultTestChart();
    const TestChartWrapper& layout = *_testChartWrapper;
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << getTitleString() << int(getMeasurementDevice()) << layout.getNumberRows() << layout.getNumberColumns();
    // Lengths arrive in centimetres: 0.8 becomes 800. Rounding to whole steps keeps tiny
    // floating-point differences from making a chart look changed.
    constexpr double hundredthsOfMm = 1000;
    for (const double cm : {layout.getPatchWidthAbsolute(), layout.getPatchHeightAbsolute(),
                            layout.getHeaderEdgeSizeAbsolute(), layout.getAbsolutePaperWidth()})
        stream << qRound(cm * hundredthsOfMm);
    // The order counts: the same patches in other places give other bytes.
    for (const YKCT::Patch& patch : std::as_const(_testChartInfo.getTestChartPatches()))
        stream << printedInks(patch, _testChartInfo.colorSpace);
    return bytes;
}

void TestChartModel::noteSaved() {
    if (!isDSCABarcodeEnabled())
        return;
    testChartSaved = true;
    _savedFingerprint = fingerprint();
}

bool TestChartModel::isChartAsSaved() {
    // Without a saved chart the fingerprint isn't computed, which also spares a new layout.
    return testChartSaved && fingerprint() == _savedFingerprint;
}

bool TestChartModel::removeTestChart(const QString& path) {
    if (path.isEmpty())
        return true;
    const QFileInfo file(path);
    QFile::remove(path);
    return QFile::remove(file.dir().filePath(file.baseName() + QLatin1String(".txt")));
}

// --- Loading

TestChartModel::LoadResult TestChartModel::loadTestChartFile(const QString& path) {
    QString text;
    if (!QFileInfo(path).isFile() || !CxfWrapper::readCxfString(path, text)) {
        Logger::general().fail(QStringLiteral("Unable to load file: %1").arg(path));
        return NotLoaded;
    }
    return deSerializeAndUpdate(text, QFileInfo(path).completeBaseName());
}

TestChartModel::LoadResult TestChartModel::loadTestChartInfoFromProfile(const QString& path) {
    const QString text = CxfWrapper::getCxfStringFromProfile(path);
    // The title keeps the suffix of the profile's name, unlike that of a chart file.
    return text.isEmpty() ? NotLoaded : deSerializeAndUpdate(text, QFileInfo(path).fileName());
}

// Read on trial: a document of other inks, or of no device values at all, would take the place of a good chart.
bool TestChartModel::isChartOfThisWorkflow(const QString& text) const {
    const InksOnTrial inks;
    TestChartInfo trial;
    trial.colorSpace = _testChartInfo.colorSpace;
    if (!CxfWrapper::deSerializeTestChartInfoFromCxf(text, trial, ActiveWorkflow::type, WorkflowStep_TestChart))
        return false;
    // A workflow with no colour space set accepts charts of any.
    if (ActiveWorkflow::colorSpace != TestChartColorSpace_Unset && trial.colorSpace != ActiveWorkflow::colorSpace)
        return Logger::general().fail(QStringLiteral("The test chart uses a different color setup."));
    // A wrapper of its own keeps the layout on show untouched. A chart that yields no page is
    // refused.
    TestChartWrapper layout;
    layout.initializeTestChart(trial);
    return layout.getNumberOfPages() > 0;
}

TestChartModel::LoadResult TestChartModel::deSerializeAndUpdate(const QString& text, const QString& title) {
    const eWorkflowType workflow = ActiveWorkflow::type;
    if (workflow == WorkflowType_PrinterProfileOBC &&
        !MeasurementDevices::getMeasurementDevicesForPrinter(workflow).values().contains(
            CxfWrapper::getCustomAttribute(text, TestChartInfo::MEASUREMENT_DEVICE)))
        return InstrumentNotAllowed;
    if (workflow == WorkflowType_PrinterQA && !isControlWedge(text))
        return NoControlWedge;
    // The order matters: the second reading writes into the shared record and is reached only if
    // the trial went well.
    if (!isChartOfThisWorkflow(text) ||
        !CxfWrapper::deSerializeTestChartInfoFromCxf(text, _testChartInfo, workflow, WorkflowStep_TestChart))
        return NotLoaded;
    emit sgAnimateUpdate(WorkflowStep_PatchSet);
    emit sgAnimateUpdate(WorkflowStep_TestChart);

    _testChartInfo.setTitleString(title);
    // Sheets of a loaded chart may exist already, so the program must not adapt its layout from
    // here on.
    _testChartInfo.putOnPaper();
    if (workflow == WorkflowType_PrinterProfileOptimization) {
        emit sgUpdateColorGroupsView(_testChartInfo.getNumberOfSpotColorPatches() > 0,
                                     _testChartInfo.getNumberImageExtractPatches() > 0);
        emit sgOptimizeProfileLoaded();
    } else if (workflow == WorkflowType_PrinterQA) {
        // The patches go out by reference, so a directly connected slot can change the chart's own
        // list before it is laid out below.
        emit sgControlWedgeLayoutDropped(detectControlWedgeType(_testChartInfo), _testChartInfo.getTestChartPatches());
    }
    createDefaultTestChart();
    // The title is part of the fingerprint and has been set by now. Listeners are told last, when
    // layout and saved state are settled.
    onCheckForSaved();
    onTestChartInfoUpdated();
    Logger::general().message(QStringLiteral("Done Calling _cxfWrapper->deSerializeFromCxf on %1").arg(title));
    return Loaded;
}

ControlWedgeType TestChartModel::detectControlWedgeType(TestChartInfo& chart) {
    WedgeReference* const reference = provided<WedgeReference>();
    // With no reference provided no wedge is recognised, so isControlWedge() says no and a printer
    // QA workflow refuses the chart.
    return reference ? reference->detectControlWedgeType(chart.getTestChartPatches(), chart.getMeasurementDevice())
                     : ControlWedgeType_None;
}

bool TestChartModel::isControlWedge(const QString& text) const {
    const InksOnTrial inks;
    TestChartInfo trial;
    return CxfWrapper::deSerializeTestChartInfoFromCxf(text, trial, ActiveWorkflow::type, WorkflowStep_TestChart) &&
           detectControlWedgeType(trial) != ControlWedgeType_None;
}

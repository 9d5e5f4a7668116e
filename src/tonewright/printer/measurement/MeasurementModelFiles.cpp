#include "printer/measurement/MeasurementModel.h"

#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "colour/PrintedTarget.h"
#include "engine/CxfWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3MeasurementFile.h"
#include "files/ReadBack.h"
#include "files/cgats/CGATSFile.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "foundation/WorkflowSettings.h"
#include "printer/charts/TabDelimitedFileDialog.h"
#include "printer/patchsets/PatchSetModel.h"
#include "records/DocumentChart.h"
#include "records/InksOnTrial.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "widgets/ChromaforgeDialog.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QApplication>
#include <QDir>
#include <QPushButton>

// How measurements come from files and go into them.

using namespace YKCT;

namespace {

// The chart reader's layout among the attributes of a document.
constexpr std::pair<const char*, int FeedraTestChartInfo::*> LayoutCounts[] = {
    {"NumberOfRows", &FeedraTestChartInfo::numberOfRows},
    {"NumberOfColumns", &FeedraTestChartInfo::numberOfColumns},
};
constexpr std::pair<const char*, float FeedraTestChartInfo::*> LayoutLengths[] = {
    {"ChartSizeX", &FeedraTestChartInfo::chartWidth},
    {"BarSizeX", &FeedraTestChartInfo::largeBarWidth},
    {"BarSizeY", &FeedraTestChartInfo::largeBarHeight},
    {"DistancePaperEdgeToBar", &FeedraTestChartInfo::distanceToLargeBar},
    {"DistBarToFirstLine", &FeedraTestChartInfo::distanceToFirstLine},
    {"MarkersDistance", &FeedraTestChartInfo::markerDistance},
    {"PatchSizeX", &FeedraTestChartInfo::patchWidth},
    {"PatchSizeY", &FeedraTestChartInfo::patchHeight},
    {"MarkerPatchDistance", &FeedraTestChartInfo::distanceToFirstField},
};

// What is left of a name in a bar code.
QByteArray barcodeForm(const QString& name) {
    QByteArray form = name.toUtf8();
    for (char& letter : form) {
        if (letter >= 'a' && letter <= 'z')
            letter += 'A' - 'a';
        const bool isKept = (letter >= 'A' && letter <= 'Z') || (letter >= '0' && letter <= '9') || letter == ' ' ||
                            letter == '-' || letter == '.';
        letter = isKept ? letter : '*';
    }
    return form;
}

// Files round them.
bool haveSameTargets(const QList<Patch>& some, const QList<Patch>& others) {
    return std::ranges::equal(some, others, [](const Patch& one, const Patch& other) {
        const ColorValue *const its = printedTarget(one), *const theirs = printedTarget(other);
        return its && theirs && its->withinTolerance(theirs, 0.1);
    });
}

QString baseName(const QString& path) {
    return QFileInfo(path).completeBaseName();
}

void keepSharedLights(TestChartInfo& chart) {
    IlluminationModeList shared;
    chart.getAvailableMeasurementConditions(shared);
    for (Patch& patch : chart.getTestChartPatches()) {
        MeasuredColor kept;
        for (const auto& reading : patch.measurements())
            if (shared.contains(reading->measurementCondition()))
                kept = reading.get();
        patch.setMeasuredColor(kept);
    }
}

// The sum of several measurements of one chart.
struct Average {
    Q_DECLARE_TR_FUNCTIONS(MeasurementModel)

public:
    static QString refusal() { return tr("Cannot average measurement files.\n"); }

    // Answers what is in the way, or nothing.
    QString add(const QString& path) {
        eCxfReleasedVersion release = CxfRelease_None;
        const auto document = Cxf3MeasurementFile::readFactory(path, release);
        if (!document)
            return tr("Error opening CxF file: \n\n%1").arg(path);
        TestChartInfo chart;
        if (!document->load(chart, ActiveWorkflow::type))
            return tr("Error reading CxF file: \n\n%1").arg(path);
        keepSharedLights(chart);
        if (attributes.isEmpty())
            document->getCustomAttributes(attributes);

        if (count++ == 0) {
            WorkFlow::getInstance()->isColorspaceOk(chart);
            patches = chart.getTestChartPatches();
            space = chart.colorSpace;
            firstName = baseName(path);
        } else if (const QString reason = addNext(chart); !reason.isEmpty()) {
            return refusal() + reason + "\n\n" + tr("File1: %1\nFile2: %2").arg(firstName, baseName(path));
        }
        if (standard == CalibrationStandard_Unknown)
            standard = chart.measurementCalibration;
        return {};
    }

    QString addNext(TestChartInfo& chart) {
        const QList<Patch>& next = chart.getTestChartPatches();
        if (next.size() != patches.size())
            return tr("All files must have the same number of patches.") + "\n\n" +
                   tr("Expected: %1\nFound: %2").arg(patches.size()).arg(next.size());
        if (!PatchVec(patches).hasEqualTargets(next, TestChartColorSpaces::convertToYKColorSpace(space), 0.1))
            return tr("All files must have the same target values in the same order.");
        if (standard != CalibrationStandard_Unknown && chart.measurementCalibration != standard)
            return tr("All files must use the same calibration.");
        QString reason;
        if (PatchVec(patches).sumMeasurements(next, reason))
            return {};
        return reason.isEmpty() ? tr("The files hold different kinds of measurements.") : reason;
    }

    QList<Patch> patches;
    int count = 0;
    TestChartColorSpace space = TestChartColorSpace_Unset;
    eDeviceCalibrationStandard standard = CalibrationStandard_Unknown;
    AttributeMap attributes;
    QString firstName;
};

} // namespace

MeasurementModel::Attempt::Attempt(MeasurementModel& model)
    : _model(model)
    , _chart(model._testChartInfo)
    , _inkLimit(model._testChartInfo.getInkLimit())
    , _layout(model._feedraTestChartInfo)
    , _workflowSpace(ActiveWorkflow::colorSpace)
    , _silence(model._testChartInfo) {}

void MeasurementModel::Attempt::keep() {
    if (std::exchange(_isKept, true))
        return;
    _silence.unblock();
    TestChartInfo& chart = _model._testChartInfo;
    chart.plusNColorInfo()->serializeColors();
    chart.setMeasurementDevice(chart.getMeasurementDevice()); // tells the records that follow it
    emit chart.sgTestChartUpdated();
}

MeasurementModel::Attempt::~Attempt() {
    if (_isKept)
        return;
    TestChartInfo& chart = _model._testChartInfo;
    chart = _chart;
    chart.setInkLimit(_inkLimit);
    _model._feedraTestChartInfo = _layout;
    WorkflowModel::setWorkflowType(ActiveWorkflow::type, _workflowSpace);
    emit _model.sgUpdateView();
}

void MeasurementModel::announceLoaded() {
    _testChartInfo.putOnPaper();
    numberPatches();
    emit sgSetMeasurementCalibration(_testChartInfo.measurementCalibration);
    emit sgMeasurementFileLoaded();
    emit sgUpdateView();
    emit sgTestChartInfoUpdated();
}

// --- The chart that a bar code names

QString MeasurementModel::testChartFolder() {
    switch (const TestChartColorSpace space = ActiveWorkflow::colorSpace; ActiveWorkflow::type) {
    case WorkflowType_PrinterProfileOptimization:
        return WorkspaceUtilities::getOptTestChartPath(space);
    case WorkflowType_PrinterProfileLinearization:
        return WorkspaceUtilities::getLinearizationTestChartPath(space);
    case WorkflowType_PrinterQA:
        return WorkspaceUtilities::getWedgeLayoutPath(space);
    default:
        return WorkspaceUtilities::getTestChartPath(space);
    }
}

QFileInfo MeasurementModel::findReferenceTestChartFile(const QString& name) {
    const QString wanted = name.contains(".txf", Qt::CaseInsensitive) ? name : name + ".txf";
    Logger::measurement().message(QStringLiteral("Looking for test chart with name : %1").arg(wanted));
    const QDir folder(testChartFolder());
    for (const QFileInfo& file :
         folder.entryInfoList(QDir::Files | QDir::Hidden | QDir::NoSymLinks, QDir::Name | QDir::IgnoreCase)) {
        Logger::measurement().message(QStringLiteral("File name on disl : %1").arg(file.fileName()));
        if (barcodeForm(file.fileName()) != barcodeForm(wanted))
            continue;
        Logger::measurement().message(QStringLiteral("FOUND test chart from barcode on disk: %1").arg(file.fileName()));
        return file;
    }
    return {};
}

// By the name on its sheets; or under another one, when some were printed again after the chart had got a new name. One
// that has changed since has no sheets, whatever it is called.
bool MeasurementModel::isChartAlreadyLoaded(const QFileInfo& file) const {
    if (_testChartInfo.isOnPaper() &&
        file.completeBaseName().compare(_testChartInfo.getPrintedTitle(), Qt::CaseInsensitive) == 0)
        return true;
    const InksOnTrial inks;
    TestChartInfo its;
    QString text;
    return CxfWrapper::readCxfString(file.filePath(), text) &&
           CxfWrapper::deSerializeTestChartInfoFromCxf(text, its, ActiveWorkflow::type, WorkflowStep_TestChart) &&
           its.colorSpace == _testChartInfo.colorSpace && its.getNumberRows() == _testChartInfo.getNumberRows() &&
           its.getNumberColumns() == _testChartInfo.getNumberColumns() &&
           haveSameTargets(std::as_const(its).getTestChartPatches(), _testChartInfo.getTestChartPatches());
}

bool MeasurementModel::loadTestChartFile(const QFileInfo& file) {
    QString text;
    if (!file.isFile() || !CxfWrapper::readCxfString(file.filePath(), text))
        return Logger::general().fail(QStringLiteral("Unable to load file: %1").arg(file.filePath()));
    Attempt attempt(*this);
    if (!CxfWrapper::deSerializeTestChartInfoFromCxf(text, _testChartInfo, ActiveWorkflow::type,
                                                     WorkflowStep_TestChart) ||
        _testChartInfo.colorSpace != ActiveWorkflow::colorSpace)
        return false;
    attempt.keep();
    _testChartInfo.setTitleString(file.completeBaseName());
    _testChartInfo.putOnPaper();
    _testChartInfo.setPrintedTitle(file.completeBaseName());
    initializeTestChart();
    updateData(true);
    emit sgTestChartInfoUpdated();
    return true;
}

// --- Text files

bool MeasurementModel::resolveColorSpaceMismatch(const QString& name) {
    const OverrideCursor arrow(Qt::ArrowCursor);
    ChromaforgeDialog box(
        tr("The document %1 could not be loaded into this workflow. The data uses a different color setup.").arg(name),
        tr("Change to the appropriate workflow to load the document."), QApplication::activeWindow(),
        QMessageBox::NoButton);
    box.addButton(tr("Cancel"), QMessageBox::RejectRole);
    const QPushButton* const change = box.addButton(tr("Change Workflow"), QMessageBox::AcceptRole);
    box.exec();
    return box.clickedButton() == change;
}

MeasurementModel::CGATSStatus MeasurementModel::loadCGATSMeasurement(const QString& path) {
    Logger& log = Logger::general();
    CGATSOptionsInfo options;
    const auto reader = CGATSFile::readFactory(path, &options);
    if (!reader) {
        WorkFlow::msgError(tr("Error opening CGATS file: \n\n%1.").arg(path));
        return NotOpened;
    }
    Attempt attempt(*this);
    CGATSHeaderInfo header;
    const CGATSLoadResult result = reader->load(path, &_testChartInfo, &header);
    if (result == CGATSLoad_LegacyLineEndings) {
        WorkFlow::msgWarning(tr("Cannot load CGATS file %1").arg(baseName(path) + ".txt"));
        return NotReadable;
    }
    if (result == CGATSLoad_Refused) {
        log.message(QStringLiteral("user canceled declaring measurements in CGATS file: %1").arg(path));
        return Cancelled;
    }
    // Without device values the readings belong to no chart that a profile could be made of.
    const bool lacksTargets = header.colorSpace == TestChartColorSpace_Unset && !showsMeasuredColorsOnly();
    if (result != CGATSLoad_Loaded || lacksTargets) {
        log.fail(QStringLiteral("Error reading CGATS file: %1").arg(path));
        return result == CGATSLoad_LayoutError ? NoLayout : NotReadable;
    }
    log.message(QStringLiteral("loaded cgats file: %1").arg(path));
    if (header.colorSpace != TestChartColorSpace_Unset && header.colorSpace != ActiveWorkflow::colorSpace) {
        if (!resolveColorSpaceMismatch(baseName(path))) {
            log.fail(QStringLiteral("Cancelled reading CGATS file: %1").arg(path));
            return Cancelled;
        }
        WorkflowModel::setWorkflowType(ActiveWorkflow::type, header.colorSpace);
    }
    if (QString error; !isOfThisWorkflow(error)) {
        WorkFlow::msgError(error);
        return Cancelled;
    }
    attempt.keep();
    if (PatchVec patches(_testChartInfo.getTestChartPatches()); patches.rowCount() > 0)
        patches.convertToZeroOrigin(); // such files count from 1
    _testChartInfo.colorSpace = ActiveWorkflow::colorSpace;
    _testChartInfo.setTitleString(baseName(path));
    initializeTestChart();
    if (ActiveWorkflow::type != WorkflowType_PrinterQA)
        setUpPatchesInMeasureOrder();
    recallAnchor();
    announceLoaded();
    return Loaded;
}

bool MeasurementModel::loadTabDelimitedMeasurement(const QString& path, QString& error) {
    Attempt attempt(*this);
    TabDelimitedFileDialog dialog(_testChartInfo, {.inkColorSpace = _testChartInfo.colorSpace},
                                  QApplication::activeWindow());
    if (dialog.loadTabDelimitedFile(path, _testChartInfo, true) != TabDelimitedFileDialog::Loaded ||
        !isOfThisWorkflow(error))
        return false;
    attempt.keep();
    _testChartInfo.setMeasurementCalibration(CalibrationStandard_YKGA, ActiveWorkflow::type); // as its spectra
    _testChartInfo.setTitleString(baseName(path));
    _testChartInfo.updateIlluminationMode();
    initializeTestChart();
    updateData(false);
    recallAnchor();
    announceLoaded();
    return true;
}

// --- Documents

bool MeasurementModel::loadMultipleMeasurements(const QStringList& paths, QString& error) {
    Attempt attempt(*this);
    Average average;
    for (const QString& path : paths)
        if (error = average.add(path); !error.isEmpty())
            return false;
    if (paths.isEmpty() || !PatchVec(average.patches).divideMeasurements(average.count)) {
        error = Average::refusal();
        return false;
    }
    takeDocumentChart(_testChartInfo, average.patches, average.attributes, ActiveWorkflow::type,
                      WorkflowStep_Measurement);
    if (!isOfThisWorkflow(error))
        return false;
    attempt.keep();
    _testChartInfo.colorSpace = average.space;
    _testChartInfo.setMeasurementCalibration(average.standard, ActiveWorkflow::type);
    _testChartInfo.setTitleString(tr("MultipleFilesAveraged"));
    updateFromAttributeMap(average.attributes);
    initializeTestChart();
    updateData(true);
    recallAnchor();
    announceLoaded();
    return true;
}

bool MeasurementModel::loadMeasurement(Cxf3MeasurementFile& document, QString& error) {
    Attempt attempt(*this);
    AttributeMap attributes;
    if (!document.load(_testChartInfo, ActiveWorkflow::type) || !document.getCustomAttributes(attributes) ||
        !WorkFlow::getInstance()->isColorspaceOk(_testChartInfo) || !isOfThisWorkflow(error))
        return false;
    updateFromAttributeMap(attributes);
    takeOverDocument();
    attempt.keep();

    for (const eWorkflowStep step : {WorkflowStep_PatchSet, WorkflowStep_TestChart, WorkflowStep_Measurement})
        emit sgAnimateUpdate(step);
    announceLoaded();
    if (ActiveWorkflow::type == WorkflowType_PrinterQA)
        announceControlWedge();
    return true;
}

bool MeasurementModel::isOfThisWorkflow(QString& error) {
    const bool mayBeUnmeasured = ActiveWorkflow::type == WorkflowType_MeasureReferenceChart; // and define a chart
    if (!mayBeUnmeasured && !_testChartInfo.hasAtLeastOneMeasuredColor()) {
        error = tr("The file contains no measurements.");
        return false;
    }
    // Readings without device values belong to no chart that anything could be made of.
    if (!showsMeasuredColorsOnly() && _testChartInfo.getTestChartPatches().value(0).targets().isEmpty()) {
        error = tr("The file contains no device values.");
        return false;
    }
    if (ActiveWorkflow::type != WorkflowType_PrinterQA || detectControlWedgeType() != ControlWedgeType_None)
        return true;
    error = tr("The patch count and target color values do not match those of a supported control wedge.");
    return false;
}

void MeasurementModel::takeOverDocument() {
    WorkFlow::getInstance()->forgetMeasurementCondition(MConditionChoice_A);
    const eWorkflowType type = ActiveWorkflow::type;
    if (type == WorkflowType_MeasureReferenceChart)
        return;
    initializeTestChart();
    if (type == WorkflowType_PrinterQA)
        return recordConditionAndChoices();
    setUpPatchesInMeasureOrder();
    if (type == WorkflowType_PrinterProfileOptimization)
        takeOverOptimization();
}

// The device values of such a chart are those that its profile has for the colours that were aimed at. Whatever has
// become of the profile since, the readings stay readable.
void MeasurementModel::takeOverOptimization() {
    const bool hasProfile = required<PatchSetModel>().recallOptimizeProfile();
    const QString profile = _testChartInfo.getOptimizeProfile();
    emit sgUpdateColorGroupsView(_testChartInfo.getNumberOfSpotColorPatches() > 0,
                                 _testChartInfo.getNumberImageExtractPatches() > 0);
    recordConditionAndChoices();
    if (!hasProfile)
        return;
    for (Patch& patch : _testChartInfo.getTestChartPatches()) {
        ColorValue *aim = nullptr, *converted = nullptr;
        LabColorValue* lab = nullptr;
        if (!patch.targetColor(YK_LAB, aim) || !aim->toLab(lab))
            break;
        if (!lab->convertWithProfile(profile, converted)) {
            Logger::general().fail(
                QStringLiteral("Could not convert Labs to the colorspace using profile %1").arg(profile));
            break;
        }
        patch.setTargetColor(std::unique_ptr<ColorValue>(converted).get());
    }
}

bool MeasurementModel::loadMeasurementsFromProfile(const QString& path) {
    const QString name = QFileInfo(path).fileName();
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3MeasurementFile::readProfileFactory(path, release);
    if (!document)
        return Logger::general().fail(QStringLiteral("Unsupported version of CxF data in profile %1.").arg(name));
    QString error;
    return loadMeasurement(*document, error) ||
           Logger::general().fail(QStringLiteral("Failed to deSerialize and update from profile %1.").arg(name));
}

// --- Saving

bool MeasurementModel::saveMeasurements(const QString& path) {
    const auto document = Cxf3MeasurementFile::factory(path, hasTargetValues(), CxfRelease_1_1);
    AttributeMap attributes;
    return document && getCustomAttributes(attributes) && document->save(*this, attributes);
}

bool MeasurementModel::saveCGATSMeasurements(const QString& path, CGATSOptionsInfo options,
                                             const TestChartInfo& chart) {
    if (!writeCGATSFiles(path, options, chart))
        return false;
    WorkflowSettings::getInstance()->setLastMeasurementName(ActiveWorkflow::objectType, path);
    return true;
}

QList<eIlluminationMode> MeasurementModel::lightsForCGATS(const CGATSOptionsInfo& options) const {
    QList<eIlluminationMode> shared;
    _testChartInfo.getAvailableMeasurementConditions(shared);
    const eIlluminationMode chosen = options.selectedMeasurementCondition;
    return chosen == IlluminationMode_Unset ? shared : QList{chosen};
}

QList<eIlluminationMode> MeasurementModel::lightsOfSomePatches() const {
    QList<eIlluminationMode> shared, others;
    _testChartInfo.getAvailableMeasurementConditions(shared);
    for (const Patch& patch : std::as_const(_testChartInfo.getTestChartPatches()))
        for (const eIlluminationMode light : patch.mConditionList())
            if (!shared.contains(light) && !others.contains(light))
                others += light;
    return others;
}

// A correction of brighteners compares two lights; any other profile is made of one.
bool MeasurementModel::findsReadingsIn(const QStringList& files) const {
    const bool needsTwo = ActiveWorkflow::type == WorkflowType_PrinterProfileOBC ||
                          (ActiveWorkflow::type == WorkflowType_PrinterProfileOptimization &&
                           RefraxSDKWrapper::isOBCProfile(_testChartInfo.getOptimizeProfile()));
    const TestChartColorSpace inks = showsMeasuredColorsOnly() ? TestChartColorSpace_Unset : _testChartInfo.colorSpace;
    return ReadBack::findsAll(_testChartInfo.getTestChartPatches(), inks, files, needsTwo);
}

bool MeasurementModel::writeCGATSFiles(const QString& path, CGATSOptionsInfo options,
                                       const TestChartInfo& chart) const {
    if (chart.getTotalNumberOfPatches() == 0)
        return Logger::general().fail(QStringLiteral("No patches available"));
    const QList<eIlluminationMode> conditions = lightsForCGATS(options);
    for (const eIlluminationMode condition : conditions) {
        options.selectedMeasurementCondition = condition;
        const auto writer = CGATSFile::factory(path, &options);
        if (!writer)
            return Logger::general().fail(QStringLiteral("Factory error on: %1").arg(path));
        if (!writer->saveCGATSMeasurements(path, chart, condition))
            return Logger::general().fail(QStringLiteral("Error creating CGATS file: %1").arg(path));
    }
    return !conditions.isEmpty();
}

bool MeasurementModel::getCustomAttributes(AttributeMap& attributes) {
    if (!isChartReader())
        return true;
    FeedraTestChartInfo layout;
    if (!getFeedraTestChartInfo(layout))
        return false;
    for (const auto& [key, count] : LayoutCounts)
        attributes[key] = QString::number(layout.*count);
    for (const auto& [key, length] : LayoutLengths)
        attributes[key] = QStringLiteral("%1").arg(layout.*length, 4, 'f', 1);
    return true;
}

void MeasurementModel::updateFromAttributeMap(const AttributeMap& attributes) {
    for (const auto& [key, count] : LayoutCounts)
        _feedraTestChartInfo.*count = attributes.value(key).toInt();
    for (const auto& [key, length] : LayoutLengths)
        _feedraTestChartInfo.*length = attributes.value(key).toFloat();
}

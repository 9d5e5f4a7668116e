#include "analysis/DataAnalysisModel.h"

#include "colour/CmykTargetIndex.h"
#include "colour/PrintedTarget.h"
#include "files/Cxf3MeasurementOnlyFile.h"
#include "files/XMLIDEAllianceFile.h"
#include "files/cgats/CGATSFile.h"
#include "foundation/Logger.h"
#include "foundation/OverrideCursor.h"
#include "records/DisplayQAReferenceInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "widgets/ChromaforgeDialog.h"
#include "workflow/MismatchQuestion.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"

#include <QApplication>
#include <QFileInfo>

#include <algorithm>

using YKCT::Patch;

namespace {

bool verifiesPrint() {
    return WorkflowModel::getWorkflowType() == WorkflowType_PrinterQA;
}

// Where a print is verified, the workflow counts the print first and the reference second.
eMConditionChoice slotOf(DataSetType set) {
    return (set == DataSet_A) != verifiesPrint() ? MConditionChoice_A : MConditionChoice_B;
}

// For each of the wanted patches the first equivalent one; none unless all are there.
std::optional<QList<Patch>> equivalents(const QList<Patch>& wanted, const QList<Patch>& among) {
    const YKCT::CmykTargetIndex index(among);
    QList<Patch> found;
    for (const Patch& patch : wanted) {
        const int at = index.indexOf(patch);
        if (at < 0)
            return {};
        found += among[at];
    }
    return found;
}

} // namespace

DataAnalysisModel::DataAnalysisModel(TestChartInfo& chart, PrinterQAInfo& printerQA, DisplayQAReferenceInfo& displayQA)
    : _testChartInfo(chart)
    , _printerQAInfo(printerQA)
    , _displayQAReferenceInfo(displayQA) {}

QString DataAnalysisModel::getTitleString() const {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    if (type != WorkflowType_DisplayQA && type != WorkflowType_ProjectorQA)
        return _testChartInfo.getTitleString();
    const QString profile = _displayQAReferenceInfo.displayProfilePath();
    return profile.isEmpty() ? tr("(No active profile)") : QFileInfo(profile).completeBaseName();
}

bool DataAnalysisModel::saveIDEAllianceXMLFile(const QString& path, const IDEAllianceOptionsInfo& options) const {
    return XMLIDEAllianceFile(_printerQAInfo, _dataSetA.converter.measurementCondition(),
                              _dataSetB.converter.measurementCondition())
        .saveFile(path, _testChartInfo, options);
}

// --- The data sets

eDeviceCalibrationStandard DataAnalysisModel::getMeasurementCalibration(DataSetType set) const {
    return set == DataSet_A ? _testChartInfo.measurementCalibration : _testChartInfo.anchorCalibration;
}

void DataAnalysisModel::clearDataSet(DataSetType set) {
    of(set) = {};
    announce(set);
}

void DataAnalysisModel::announce(DataSetType set) {
    if (set == DataSet_A)
        emit sgUpdateDataSetA();
    else
        emit sgUpdateDataSetB();
}

TestChartColorSpace DataAnalysisModel::inksOf(const QList<Patch>& patches) {
    const YKCT::ColorValue* const target = patches.isEmpty() ? nullptr : printedTarget(patches.first());
    return target ? TestChartColorSpaces::convertFromYKColorSpace(target->colorSpace()) : TestChartColorSpace_Unset;
}

bool DataAnalysisModel::isMeasured(const QList<Patch>& patches) {
    return std::ranges::any_of(patches, [](const Patch& patch) { return !patch.measurements().isEmpty(); });
}

bool DataAnalysisModel::acceptDataSetForComparison(QList<Patch>& a, QList<Patch>& b) {
    if (auto subset = equivalents(b, a)) {
        for (int i = 0; i < subset->size(); ++i)
            (*subset)[i].setLocation(b.at(i).location());
        a = *subset;
        return true;
    }
    const auto subset = equivalents(a, b);
    if (subset)
        b = *subset;
    return subset.has_value();
}

// --- Loading

void DataAnalysisModel::take(const MeasuredDataSet& loaded, const RememberedFile& file, DataSetType set) {
    const eIlluminationMode chosen = getSelectedMeasurementCondition(set);
    const bool isKept = file.path() == of(set).file.path() && loaded.conditions.contains(chosen);
    of(set).patches = loaded.patches;
    of(set).file = file;
    (set == DataSet_A ? _testChartInfo.measurementCalibration : _testChartInfo.anchorCalibration) = loaded.calibration;
    setMeasurementConditionChoices(set, loaded.conditions);
    if (isKept) // as the user chose it for that file
        selectWithoutAsking(set, chosen);
    else
        setSelectedMeasurementCondition(set, loaded.selectedCondition);
}

bool DataAnalysisModel::loadMeasurementsFromCxf(const QString& path, DataSetType, MeasuredDataSet& loaded) {
    eCxfReleasedVersion release{};
    const auto document = Cxf3MeasurementFile::readFactory(path, release);
    return document && document->load(loaded);
}

bool DataAnalysisModel::loadMeasurementsOnlyFromCxf(const QString& path, DataSetType, MeasuredDataSet& loaded) {
    eCxfReleasedVersion release{};
    const auto document = Cxf3MeasurementOnlyFile1_1::readFactory(path, release);
    return document && document->load(loaded);
}

bool DataAnalysisModel::loadMeasurementsFromProfile(const QString& path, DataSetType, MeasuredDataSet& loaded) {
    eCxfReleasedVersion release{};
    const auto document = Cxf3MeasurementFile::readProfileFactory(path, release);
    const QString failure =
        QStringLiteral("Failed to deSerialize and update from profile: ") + QFileInfo(path).fileName();
    if (!document)
        return Logger::general().fail(QStringLiteral("Unsupported version of profile. ") + failure);
    return document->load(loaded) || Logger::general().fail(failure);
}

bool DataAnalysisModel::loadCGATSMeasurement(const QString& path, DataSetType set, MeasuredDataSet& loaded) {
    Logger& log = Logger::general();
    CGATSOptionsInfo options;
    const auto reader = CGATSFile::readFactory(path, &options);
    if (!reader) {
        WorkFlow::msgError(tr("Error opening CGATS file: \n\n%1.").arg(path));
        return false;
    }
    CGATSHeaderInfo header;
    const CGATSLoadResult result = reader->load(path, header, loaded.patches);
    if (result == CGATSLoad_Refused) {
        log.message(QStringLiteral("user canceled declaring measurements in CGATS file: %1").arg(path));
        return false;
    }
    if (result != CGATSLoad_Loaded)
        return log.fail(QStringLiteral("Error reading CGATS file: %1").arg(path));
    log.message(QStringLiteral("loaded cgats file: %1").arg(path));

    if (set == DataSet_B && !suitsDataSetA(path, header.colorSpace))
        return log.fail(QStringLiteral("Tried loading CGATS file with incorrect color space: %1").arg(path));
    if (set == DataSet_A && header.colorSpace != TestChartColorSpace_Unset && isMeasured(loaded.patches))
        WorkflowModel::setWorkflowType(WorkflowType_DataAnalysis, header.colorSpace);
    loaded.calibration = header.calibrationStandard;
    loaded.selectedCondition = header.measurementCondition;
    if (header.measurementCondition != IlluminationMode_Unset)
        loaded.conditions = {header.measurementCondition};
    return true;
}

bool DataAnalysisModel::suitsDataSetA(const QString& path, TestChartColorSpace space) {
    const TestChartColorSpace wanted = inksOf(_dataSetA.patches);
    if (space == wanted || wanted == TestChartColorSpace_Unset)
        return true;

    const OverrideCursor arrow(Qt::ArrowCursor);
    ChromaforgeDialog(
        tr("The document %1 cannot be loaded into this workflow. The data uses a different color setup.")
            .arg(QFileInfo(path).completeBaseName()),
        tr("Please load a %1 CGATS document instead.").arg(TestChartColorSpaces::colorSpaces().value(wanted)),
        QApplication::activeWindow(), QMessageBox::Ok)
        .exec();
    return false;
}

// --- The conditions

// The record of printer verification is kept by the pages that measure and choose the reference.
void DataAnalysisModel::setSelectedMeasurementCondition(DataSetType set, eIlluminationMode mode) {
    WorkFlow* const workflow = WorkFlow::getInstance();
    of(set).converter.setMeasurementCondition(mode);
    if (!verifiesPrint()) {
        workflow->forgetMeasurementCondition(slotOf(set));
        workflow->setMeasurementCondition(slotOf(set), mode);
        if (workflow->_mconditionChanged && WorkflowModel::getWorkflowType() == WorkflowType_DataAnalysis)
            return takeRecordedConditions();
    }
    announce(set);
}

void DataAnalysisModel::selectWithoutAsking(DataSetType set, eIlluminationMode mode) {
    const MismatchQuestion none;
    if (mode == IlluminationMode_Unset)
        WorkFlow::getInstance()->clearMeasurementConditionMismatch();
    setSelectedMeasurementCondition(set, mode);
}

void DataAnalysisModel::takeRecordedConditions() {
    for (const DataSetType set : {DataSet_A, DataSet_B}) {
        const eIlluminationMode recorded = WorkFlow::getInstance()->measurementCondition(slotOf(set));
        if (recorded != IlluminationMode_Unset)
            of(set).converter.setMeasurementCondition(recorded);
        announce(set);
    }
}

void DataAnalysisModel::setMeasurementConditionChoices(DataSetType set, const YKCT::IlluminationModeList& choices) {
    of(set).choices = choices;
    WorkFlow::getInstance()->setMeasurementConditionChoices(slotOf(set), choices);
}

LabDataMapper DataAnalysisModel::getLabConverter(DataSetType set) {
    LabDataMapper converter = of(set).converter;
    converter.setIlluminant(WhitePointTypes::getIlluminantTypeMap().value(_cieIlluminant));
    converter.setObserver(_observerAngle == 2 ? 0 : 1);
    return converter;
}

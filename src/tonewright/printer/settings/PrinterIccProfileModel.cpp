#include "printer/settings/PrinterIccProfileModel.h"

#include "colour/PatchVec.h"
#include "foundation/FileUtility.h"
#include "printer/measurement/MeasurementModel.h"
#include "profile/CreateProfileThread.h"
#include "records/OBCInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/BasicWorkflows.h"

#include <QFileInfo>

void PrinterIccProfileModel::setWorkflowType(eWorkflowType type, TestChartColorSpace space) {
    resetProfileName();
    if (isBasicPrinterWorkflow(type))
        setEasyDefaults(space);
    IccProfileModel::setWorkflowType();
}

void PrinterIccProfileModel::setEasyDefaults(TestChartColorSpace space) {
    ProfileSettingsInfo& settings = _records.settings;
    settings.setColorSpace(space);
    settings.useMaximumBlack = false;
    settings.setIntelligentBlack(true);
    settings.setInkLimit(300);
    settings.setCxfDataEnabled(true);
}

// --- The name

void PrinterIccProfileModel::resetProfileName() {
    _records.settings.profileFileName.clear();
}

void PrinterIccProfileModel::setProfileName(const QString& name) {
    _records.settings.profileFileName = name;
}

// It may come from a workflow's file, and becomes part of a path.
QString PrinterIccProfileModel::getProfileName() {
    QString name = _records.settings.profileFileName;
    if (name.isEmpty())
        name = getInitialProfileName(ActiveWorkflow::type == WorkflowType_PrinterProfileOptimization
                                         ? QFileInfo(_records.chart.getOptimizeProfile()).completeBaseName()
                                         : _records.chart.getTitleString());
    return FileUtility::removeIllegalCharFromFileName(name);
}

// --- Building

bool PrinterIccProfileModel::isDataComplete() {
    TestChartInfo& chart = _records.chart;
    if (ActiveWorkflow::type != WorkflowType_PrinterProfileOBC)
        return chart.hasMeasuredColor(chart.selectedMeasurementCondition);
    const QVector<eIlluminationMode> both{IlluminationMode_M0, IlluminationMode_M2};
    return YKCT::PatchVec(chart.getTestChartPatches()).hasMeasurementConditions(both) &&
           YKCT::PatchVec(_records.obc.getGrayPatches()).hasMeasurementConditions(both) &&
           _records.obc.isMunsellIndexValid();
}

bool PrinterIccProfileModel::isAllowedToOptimizeProfile(QString& reason) {
    const QString& source = _records.chart.getOptimizeProfile();
    if (ActiveWorkflow::type != WorkflowType_PrinterProfileOptimization || QFileInfo::exists(source))
        return true;
    reason = tr("The profile to optimize was not found:\n%1").arg(source);
    return false;
}

void PrinterIccProfileModel::createProfile(const QString& name) {
    auto& [chart, obc, settings, lighting] = _records;
    // Basic workflows learn their colour space from the printer, after they have begun.
    if (isBasicPrinterWorkflow(ActiveWorkflow::type)) {
        setEasyDefaults(chart.colorSpace);
    } else if (settings.getColorSpace() != chart.colorSpace) {
        settings.setColorSpace(chart.colorSpace);
        settings.setInkLimit(chart.getInkLimit());
    }

    IccProfileModel::createProfile(name);
    if (ActiveWorkflow::type == WorkflowType_PrinterProfileOBC)
        profileThread()->startBuildingOBCProfile(chart, settings, lighting, obc, profileTempOutputPath());
    else
        profileThread()->startBuildingProfile(MeasurementModel::current().chartForProfile(), settings, lighting,
                                              profileTempOutputPath());
}

// --- What is behind the profile

int PrinterIccProfileModel::getNumberOfPatches() {
    return _records.chart.getTotalNumberOfPatches();
}

bool PrinterIccProfileModel::getHasMeasuredColor() {
    return _records.chart.hasMeasuredColor();
}

QList<YKCT::Patch> PrinterIccProfileModel::getTestChartPatches() {
    return _records.chart.getTestChartPatches();
}

bool PrinterIccProfileModel::isCxfDataEnabled() const {
    return _records.settings.isCxfDataEnabled();
}

void PrinterIccProfileModel::setCxfDataEnabled(bool enabled) {
    _records.settings.setCxfDataEnabled(enabled);
}

#include "moc_PrinterIccProfileModel.cpp"

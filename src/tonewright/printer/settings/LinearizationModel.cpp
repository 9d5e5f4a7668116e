#include "printer/settings/LinearizationModel.h"

#include "colour/PatchVec.h"
#include "files/Cxf3MeasurementFile.h"
#include "records/TestChartInfo.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>

QString LinearizationModel::proposedName() const {
    return _chart.getTitleString();
}

QString LinearizationModel::folder() const {
    return WorkspaceUtilities::getLinearizationResultsPath(_chart.colorSpace);
}

QString LinearizationModel::pathOf(const QString& name) const {
    return folder() + name + ".rxf";
}

bool LinearizationModel::isMeasured() const {
    return _chart.hasMeasuredColor();
}

QString LinearizationModel::obstacle(const QString& name) const {
    if (!isMeasured())
        return tr("Measure the linearization chart first.");
    if (!YKCT::PatchVec(_chart.getTestChartPatches()).hasMeasuredColor(YKCT::ByFirstColorSpace(YK_SPECTRAL)))
        return tr("The linearization needs spectral measurements.");
    if (name.isEmpty())
        return tr("Enter a name for the linearization.");
    QString message;
    return WorkspaceUtilities::isLegalFileName(name, message) ? QString() : message;
}

bool LinearizationModel::create(const QString& name) {
    const auto document = Cxf3MeasurementFile::factory(pathOf(name), true, CxfRelease_1_1);
    if (!static_cast<Cxf3MeasurementFile1_1&>(*document).save(_chart, {}))
        return false;
    _result = pathOf(name);
    return true;
}

bool LinearizationModel::isLinearization(const QString& path) {
    QList<YKCT::Patch> patches;
    AttributeMap attributes;
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3MeasurementFile::readFactory(path, release);
    return document && document->load(patches, attributes) && !patches.isEmpty() &&
           attributes.value(TestChartInfo::LINEAR_STEP_COUNT).toInt() > 0;
}

// Another linearization may have that name there.
bool LinearizationModel::adopt(const QString& path) {
    QFile dropped(path), kept(folder() + QFileInfo(path).fileName());
    if (!dropped.open(QFile::ReadOnly) || !kept.open(QFile::ReadOnly) || dropped.readAll() != kept.readAll())
        return false;
    _result = kept.fileName();
    return true;
}

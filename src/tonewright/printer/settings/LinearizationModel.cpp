/*
 * Keeps the measured chart as a file in the linearization folder and remembers which file is the
 * present result. Whether a result still belongs to the chart is judged by numbers, not by names:
 * keepResult() notes the chart's device values and spectra, and later checks compare them with
 * those of the moment. A result comes about by creating, recalling or adopting a file, and all
 * three end in keepResult().
 */
#include "printer/settings/LinearizationModel.h"

#include "colour/PatchVec.h"
#include "files/Cxf3MeasurementFile.h"
#include "foundation/Guarded.h"
#include "records/TestChartInfo.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>
#include <QFileInfo>

#include <algorithm>
#include <cmath>

namespace {

// Device values and spectra
QVector<double> numbersOf(const QList<YKCT::Patch>& patches) {
    // Patch by patch, the target comes first and its spectral readings follow, in one flat list.
    // The order matters, as lists are compared position by position.
    QVector<double> numbers;
    for (const YKCT::Patch& patch : patches) {
        YKCT::ColorValue* value = nullptr;
        if (patch.targetColor(value))
            numbers += value->coordinates();
        for (const auto& reading : patch.measurements())
            if (reading->colorValue(YK_SPECTRAL, value))
                numbers += value->coordinates();
    }
    return numbers;
}

// Lists of different length are never the same. Of equal ones, 0.5 and 0.5004 match, while 0.5 and
// 0.502 don't.
bool isSame(const QVector<double>& one, const QVector<double>& other) {
    constexpr double Rounding = 1e-3; // by files
    return std::ranges::equal(one, other, [](double a, double b) { return std::abs(a - b) <= Rounding; });
}

} // namespace

QString LinearizationModel::proposedName() const {
    return _chart.getTitleString();
}

QString LinearizationModel::folder() const {
    return WorkspaceUtilities::getLinearizationResultsPath(_chart.colorSpace);
}

QString LinearizationModel::pathOf(const QString& name) const {
    // The name is appended as it is, so the folder's path has to end with a separator.
    return folder() + name + ".rxf";
}

bool LinearizationModel::isMeasured() const {
    return _chart.hasMeasuredColor();
}

QString LinearizationModel::obstacle(const QString& name) const {
    // The checks go from the chart to the name, and only the first obstacle is told.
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
    // The cast counts on the release asked for above. If saving fails, the former result stays.
    if (!static_cast<Cxf3MeasurementFile1_1&>(*document).save(_chart, {}))
        return false;
    keepResult(pathOf(name));
    return true;
}

void LinearizationModel::keepResult(const QString& path) {
    _result = RememberedFile(path);
    _madeFrom = numbersOf(_chart.getTestChartPatches());
}

// One that was deleted, or made anew of another chart, is none of this one.
const QString& LinearizationModel::result() {
    if (!_result.isStillThere())
        forgetResult();
    return _result.path();
}

void LinearizationModel::forgetOutdatedResult() {
    if (!_result.isEmpty() && !isSame(_madeFrom, numbersOf(_chart.getTestChartPatches())))
        forgetResult();
}

void LinearizationModel::recallResult() {
    forgetResult();
    if (!isMeasured())
        return;
    const QVector<double> numbers = numbersOf(_chart.getTestChartPatches());
    // Sorted by time, newest first, so of several files with the same numbers the latest is taken.
    // One that can't be read is passed over.
    for (const QFileInfo& file : QDir(folder()).entryInfoList({"*.rxf"}, QDir::Files, QDir::Time)) {
        QList<YKCT::Patch> patches;
        AttributeMap attributes;
        eCxfReleasedVersion release = CxfRelease_None;
        const auto document = Cxf3MeasurementFile::readFactory(file.filePath(), release);
        if (document && guarded([&] { return document->load(patches, attributes); }) &&
            isSame(numbers, numbersOf(patches)))
            return keepResult(file.filePath());
    }
}

bool LinearizationModel::isLinearization(const QString& path) {
    QList<YKCT::Patch> patches;
    AttributeMap attributes;
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3MeasurementFile::readFactory(path, release);
    // A chart without the step count gives 0 and is none.
    return document && document->load(patches, attributes) && !patches.isEmpty() &&
           attributes.value(TestChartInfo::LINEAR_STEP_COUNT).toInt() > 0;
}

// Another linearization may have that name there.
bool LinearizationModel::adopt(const QString& path) {
    // Compared byte for byte. A file that already lies in the folder is compared with itself and
    // passes.
    QFile dropped(path), kept(folder() + QFileInfo(path).fileName());
    if (!dropped.open(QFile::ReadOnly) || !kept.open(QFile::ReadOnly) || dropped.readAll() != kept.readAll())
        return false;
    // The numbers noted are the chart's, not the file's, so an adopted file stays the result until
    // the chart changes.
    keepResult(kept.fileName());
    return true;
}

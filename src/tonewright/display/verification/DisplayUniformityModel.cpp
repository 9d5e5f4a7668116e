/*
 * Holds the grey-level readings of one display over a grid and passes them between measuring,
 * results and files. Cells come in through storeCell, light turns one stored reading into
 * luminance, colour temperature and u'v', and values gathers one quantity of the whole grid from
 * light. Another display or a new grid type empties the patches, so both have to be set before
 * cells are stored. One flag tells whether the record is in a file: a reset clears it, and a save
 * or load sets it to its own outcome.
 */
#include "display/verification/DisplayUniformityModel.h"

#include "colour/MeasuredColorValue.h"
#include "colour/UVPrimeColorValue.h"
#include "display/measurement/DisplayUtility.h"
#include "display/measurement/Readings.h"
#include "files/Cxf3UniformityFile.h"
#include "foundation/Logger.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDateTime>
#include <QDir>
#include <QLineF>
#include <QRegularExpression>

namespace {

// Fixed width and the C locale make these stamps sort as text in order of time, which newestFile
// relies on: of one day, _090000 comes before _140507.
QString timeInFiles() {
    return QLocale::c().toString(QDateTime::currentDateTime(), QStringLiteral("yyyyMMdd_hhmmss"));
}

} // namespace

bool DisplayUniformityModel::isOther(const QString& name, int index) const {
    return _record.displayName != name || _record.displayIndex != index ||
           _record.displayProfile.sum() != DisplayUtility::profileOf(index).sum();
}

bool DisplayUniformityModel::setDisplaySelected(const QString& name, int index) {
    // Asked before the record is overwritten; afterwards it would be compared with itself, and the
    // readings of the former display would stay.
    const bool wasOther = isOther(name, index);
    _record.displayName = name;
    _record.displayIndex = index;
    _record.displayProfile = DisplayUtility::profileOf(index);
    if (wasOther)
        resetUniformityPatches();
    return wasOther;
}

void DisplayUniformityModel::setGridType(eUniformityGrid type) {
    _record.setGridType(type);
    resetUniformityPatches();
}

void DisplayUniformityModel::resetUniformityPatches() {
    _record.resetUniformityPatches(_levels);
    _isSaved = false;
}

// --- What was measured

void DisplayUniformityModel::storeCell(int index, const Cell& cell) {
    _record.uniformityPatches[index] = cell;
    for (const YKCT::Patch& patch : cell) {
        YKCT::ColorValue* target = nullptr;
        YKCT::MeasuredColorValue* measurement = nullptr;
        if (!patch.targetColor(YK_RGB, target) || !patch.measuredColor(IlluminationMode_Emissive, measurement) ||
            !Readings::xyz(*measurement))
            continue;
        // Row and column, both from 0: with three cells in a row, index 5 becomes [1, 2].
        QString line = QStringLiteral("[%1, %2] RGB:\t %3\t %4\t %5\t XYZ:\t %6\t %7\t %8")
                           .arg(index / gridSize())
                           .arg(index % gridSize());
        // arg fills the lowest marker that is left, so the target has to come before the measured
        // XYZ.
        for (const double number : target->coordinates() + Readings::xyz(*measurement)->coordinates())
            line = line.arg(number, 8, 'f', 4);
        Logger::display().message(line);
    }
}

std::optional<DisplayUniformityModel::Light> DisplayUniformityModel::light(int index, eGrayLevels level) const {
    const YKCT::Patch patch = _record.uniformityPatches.value(index).value(level);
    YKCT::MeasuredColorValue* measurement = nullptr;
    double kelvin = 0;
    if (!patch.measuredColor(IlluminationMode_Emissive, measurement) || !Readings::xyz(*measurement) ||
        !measurement->colorTemperature(kelvin))
        return {};
    YKCT::XYZColorValue xyz(*Readings::xyz(*measurement));
    YKCT::UVPrimeColorValue uv;
    if (!xyz.convertTo(uv))
        return {};
    return Light{xyz.Y(), kelvin, {uv.u(), uv.v()}};
}

// All or nothing, since a value's place in the list is its cell: leaving one out would shift those
// after it. In a grid of 3 x 3 the centre is index 4; a cell 0.003 in u' and 0.004 in v' away from
// it gets 0.005.
QVector<double> DisplayUniformityModel::values(eGridInfo quantity, eGrayLevels level) const {
    const std::optional<Light> reference = light(centre(), level);
    QVector<double> values;
    for (int i = 0; i < cellCount(); ++i) {
        const std::optional<Light> here = light(i, level);
        if (!here || !reference)
            return {};
        values += quantity == GridInfo_Luminance          ? here->luminance
                  : quantity == GridInfo_ColorTemperature ? here->kelvin
                                                          : QLineF(here->uv, reference->uv).length();
    }
    return values;
}

// --- Files

// The name comes from the monitor.
QString DisplayUniformityModel::nameInFiles() const {
    return QString(_record.displayName).replace('/', '_').replace('\\', '_');
}

bool DisplayUniformityModel::saveAssetFile() {
    const QString path =
        QStringLiteral("%1uni_%2_%3.duxf")
            .arg(WorkspaceUtilities::getDisplayUniformityMeasurementsPath(gridSize()), nameInFiles(), timeInFiles());
    // After a failed save the record still counts as unsaved, so it can be tried again.
    return _isSaved = Cxf3UniformityFile().saveAssetFile(path, _record);
}

// "Studio(2)" is another monitor than "Studio". Only in names that the user gave is a part enough; those say nothing
// about the time, so they never hide a later measurement. Nor does a file from a time when the clock was ahead.
QString DisplayUniformityModel::newestFile() const {
    // The stamp is tied to the end, so the display's name may hold underscores itself.
    static const QRegularExpression automatic(QStringLiteral(R"(^uni_(.*)_(\d{8}_\d{6})\.duxf$)"));
    const QDir folder(WorkspaceUtilities::getDisplayUniformityMeasurementsPath(gridSize()));
    const QString display = nameInFiles(), now = timeInFiles();
    QString named, ahead;
    // In reverse order the latest stamp of a display comes first, so the first match that isn't
    // ahead of the clock is the newest.
    for (const QString& name : folder.entryList({QStringLiteral("*.duxf")}, QDir::Files, QDir::Name | QDir::Reversed)) {
        const QRegularExpressionMatch match = automatic.match(name);
        const bool isOfDisplay = match.hasMatch() && (display.isEmpty() || match.captured(1) == display);
        if (isOfDisplay && match.captured(2) <= now)
            return folder.filePath(name);
        if (isOfDisplay && ahead.isEmpty())
            ahead = folder.filePath(name);
        if (!match.hasMatch() && named.isEmpty() && name.contains(display))
            named = folder.filePath(name);
    }
    // A file ahead of the clock still goes before one that the user named.
    return ahead.isEmpty() ? named : ahead;
}

bool DisplayUniformityModel::loadAssetFile(const QString& path) {
    return _isSaved = Cxf3UniformityFile().loadAssetFile(path, _record);
}

bool DisplayUniformityModel::loadWhiteFile(const QString& path) {
    return _isSaved = Cxf3UniformityFile().loadWhiteFile(path, _record);
}

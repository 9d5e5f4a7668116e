/*
 * Writes and reads the XYZ values measured over a display's grid, one colour group for each grey
 * level. Saving and loading get the group's name from the same helper, so that a level is found
 * again under the name it was saved by. Patches are matched to the cells of the grid by their
 * order alone. Loading fills a copy of the cells, with a colour temperature worked out for each
 * patch, and the record takes that copy only when all of it succeeded.
 */
#include "files/Cxf3UniformityFile.h"

#include "colour/PatchVec.h"
#include "colour/XYZColorValue.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/EngineCall.h"
#include "files/DocumentIdentifiers.h"
#include "records/DisplayUniformityInfo.h"

#include <refrax/cxf3.h>
#include <refrax/display.h>

using YKCT::Patch;

namespace {

QString groupName(eGrayLevels level) {
    using Names = UniformityDocumentIdentifiers;
    // The first arg() fills in the kind of measurement, the second the level's number: a level
    // numbered 2 would give "UniformityMeasurement_Gray2".
    return QString(Names::GRAY_OBJECT_ID).arg(Names::_uniformityIDStr).arg(level);
}

// Null when the patch has no colour temperature.
YKCT::MeasuredColorValue* withTemperature(const Patch& patch) {
    YKCT::MeasuredColorValue* measurement = nullptr;
    YKCT::ColorValue* value = nullptr;
    YKCT::XYZColorValue* xyz = nullptr;
    double kelvin = 0;
    // The order matters: each call sets the pointer that the next one uses, and the first failure
    // ends the chain.
    if (!patch.measuredColor(IlluminationMode_Emissive, measurement) || !measurement->colorValue(YK_XYZ, value) ||
        !value->toXYZ(xyz) || !xyz->colorTemperature(kelvin))
        return nullptr;
    measurement->setColorTemperature(kelvin);
    return measurement;
}

} // namespace

bool Cxf3UniformityFile::saveAssetFile(const QString& path, const DisplayUniformityInfo& record) {
    // The file is written only after all groups and the version are in the document; a failure in
    // between skips write().
    return completed(QStringLiteral("Unexpected exception."),
                     [&] {
                         const EngineHandle<_YKProfileParams> params(ENGINE_CALL(YKProfileDisplayParamsCreate));
                         for (const eGrayLevels level : DisplayUniformityGreyLevels::getGreyLevels().keys()) {
                             QList<Patch> patches;
                             // A cell without this level adds an empty patch, which keeps the
                             // patches in step with the cells. The list is therefore empty only
                             // for a grid without cells.
                             for (const auto& cell : record.uniformityPatches)
                                 patches += cell.value(level);
                             QVector<_YKColor*> colors;
                             if (patches.isEmpty() ||
                                 !YKCT::PatchVec(patches).ykMeasurements(IlluminationMode_Emissive, YK_XYZ, colors))
                                 failHard(QStringLiteral(
                                     "Cxf3UniformityFile::addMeasuredColors(): ykMeasurements() failed."));
                             CxfMessage message;
                             ENGINE_CALL(YKCxf3AddColors, _handle, engineText(groupName(level)).get(),
                                         colors.constData(), colors.size(), params.get(), message.out());
                         }
                         // loadAssetFile() refuses any other release, so without this the file
                         // couldn't be read back.
                         addCurrentVersionInfo();
                     }) &&
           write(path);
}

bool Cxf3UniformityFile::loadAssetFile(const QString& path, DisplayUniformityInfo& record) {
    if (!readFile(path) || getVersionInfoFromCxf(documentText()) != CxfRelease_1_1)
        return fail(QStringLiteral("Cxf3UniformityFile::loadAssetFile(): readFile(). FilePath: %1").arg(path));
    // Copied for its size as well: the record's present grid decides how many patches each group
    // must have.
    Cells cells = record.uniformityPatches;
    for (const eGrayLevels level : DisplayUniformityGreyLevels::getGreyLevels().keys()) {
        if (!loadLevel(groupName(level), level, cells))
            return false;
    }
    record.uniformityPatches = cells;
    return true;
}

bool Cxf3UniformityFile::loadWhiteFile(const QString& path, DisplayUniformityInfo& record) {
    // The cells of a fresh record set the number of patches expected, whatever grid the given
    // record has.
    Cells cells = DisplayUniformityInfo().uniformityPatches;
    // The group has the plain name here, without the suffix for a grey level, and the release
    // isn't checked.
    if (!readFile(path) || !loadLevel(UniformityDocumentIdentifiers::_uniformityIDStr, GrayLevel_White, cells))
        return false;
    // The grid type goes first, so that the loaded cells are what stays, whatever a change of grid
    // does to the old ones.
    record.setGridType(UniformityGrid_3x3);
    record.uniformityPatches = cells;
    return true;
}

bool Cxf3UniformityFile::loadLevel(const QString& group, eGrayLevels level, Cells& cells) {
    QList<Patch> patches;
    if (!getMeasuredColors(group, YK_XYZ, IlluminationMode_Emissive, patches))
        return false;
    // The loop below indexes the patches by cell, so the numbers must agree: 25 patches for a grid
    // of 9 cells are refused. On false some cells may already be filled, which is why callers pass
    // a copy.
    if (patches.size() != cells.size()) {
        return fail(
            QStringLiteral("Cxf3UniformityFile::loadAssetFile(): Number of patches expected: %1 but read from file: %2")
                .arg(cells.size())
                .arg(patches.size()));
    }
    for (int i = 0; i < cells.size(); ++i) {
        const YKCT::MeasuredColorValue* const measurement = withTemperature(patches[i]);
        if (!measurement)
            return fail(QStringLiteral("Cxf3UniformityFile::loadAssetFile(): converting patch to colorTemperature"));
        // The patches go when this method ends, so the cell gets a copy of its own, with the
        // temperature just set.
        cells[i][level].setMeasuredColor(new YKCT::MeasuredColorValue(*measurement));
    }
    return true;
}

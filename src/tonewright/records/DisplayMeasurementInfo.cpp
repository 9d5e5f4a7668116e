/*
 * Keeps the patches of a profiling run in four sets and joins their measurements to them. A set
 * gets its patches first; setDisplayMeasurements() then pairs a measured list with it by position,
 * so the order of the set must not change in between. Flare and uniformity readings are stored
 * apart from the sets: clearing everything drops the former and leaves the latter.
 */
#include "records/DisplayMeasurementInfo.h"

#include "colour/PatchVec.h"
#include "foundation/Logger.h"

using YKCT::Patch;

// All four keys exist from the start, so loops over the map meet each set, even an empty one, in
// the order of the enum's numbers.
DisplayMeasurementInfo::DisplayMeasurementInfo()
    : _patchSets{{DisplayPatchType_Default, {}},
                 {DisplayPatchType_Optimization, {}},
                 {DisplayPatchType_SpotColor, {}},
                 {DisplayPatchType_ImageExtracted, {}}} {}

void DisplayMeasurementInfo::reset() {
    _flareMeasurements.clear();
    for (QList<Patch>& patches : _patchSets)
        patches.clear();
}

void DisplayMeasurementInfo::getAllTypeDisplayPatches(QList<Patch>& patches) const {
    for (const QList<Patch>& set : _patchSets)
        patches += set;
}

bool DisplayMeasurementInfo::hasMeasuredColor(eDisplayPatchType type) const {
    QList<Patch> patches = _patchSets.value(type);
    return YKCT::PatchVec(patches).hasMeasuredColor(
        YKCT::ByFirstColorSpace(QVector<YKColorSpace>{YK_XYZ, YK_LAB, YK_SPECTRAL}), IlluminationMode_Emissive);
}

bool DisplayMeasurementInfo::setDisplayMeasurements(eDisplayPatchType type, const QList<Patch>& measured) {
    Logger& log = Logger::display();
    log.message(QStringLiteral("DisplayMeasurementInfo::setDisplayMeasurements() ----"));
    QList<Patch>& patches = _patchSets[type];
    // A list of another length is refused before anything is stored; two empty lists succeed.
    if (measured.size() != patches.size())
        return false;
    for (int i = 0; i < patches.size(); ++i) {
        YKCT::MeasuredColorValue* measurement = nullptr;
        if (!measured[i].measuredColor(IlluminationMode_Emissive, measurement))
            return false;
        // A copy, as the measured list keeps its own value.
        patches[i].addMeasuredColor(new YKCT::MeasuredColorValue(*measurement));
    }
    log.message(QStringLiteral("DisplayMeasurementInfo::setDisplayMeasurements() success: type = %1, patches = %2.")
                    .arg(type)
                    .arg(patches.size()));
    return true;
}

void DisplayMeasurementInfo::clearMeasurements(eDisplayPatchType type) {
    Logger::display().message(
        QStringLiteral("DisplayMeasurementInfo::clearMeasurements(%1) ------------------------").arg(type));
    YKCT::PatchVec(_patchSets[type]).clearMeasurements();
}

void DisplayMeasurementInfo::clearMeasurements() {
    _flareMeasurements.clear();
    for (const eDisplayPatchType type : _patchSets.keys())
        clearMeasurements(type);
}

bool DisplayMeasurementInfo::setUniformityMeasurements(const QList<Patch>& patches) {
    // An empty list is stored too: it replaces the old readings and answers false.
    _uniformityMeasurements = patches;
    return !patches.isEmpty();
}

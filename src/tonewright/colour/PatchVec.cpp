/*
 * Fills, exports and questions the caller's list of patches, which is held by reference. Engine
 * colours come in through ColorValue::colorValueFactory(), whose values the patches take over, and
 * go out through appendColors(), one pointer per patch. An import that fails partway keeps what it
 * has done so far, whereas updateTargetsWithProfile() replaces the list only after every patch has
 * succeeded. Tests that must hold for the whole list go through allOf().
 */
#include "colour/PatchVec.h"

#include "colour/ColorToolsLogger.h"
#include "colour/LabColorValue.h"
#include "colour/PrintedTarget.h"
#include "colour/SpectralColorValue.h"

#include <refrax/colour.h>

#include <algorithm>
#include <utility>

namespace YKCT {
namespace {

// The index is the caller's count, not necessarily the position in the list. The reference holds
// only until the list next grows or is copied and detached.
Patch& appendPatch(QList<Patch>& patches, unsigned long index) {
    patches.append(Patch());
    patches.last().setIndex(int(index));
    return patches.last();
}

// Every spectrum that was measured.
template<class Change>
void forEachSpectrum(QList<Patch>& patches, Change change) {
    // Looping over the non-const list detaches it first, so the spectra changed belong to this
    // list and not to copies that shared its patches.
    for (Patch& patch : patches) {
        for (const auto& measurement : patch.measurements()) {
            ColorValue* value = nullptr;
            SpectralColorValue* spectrum = nullptr;
            if (measurement->colorValue(YK_SPECTRAL, value) && value->toSpectral(spectrum))
                change(*spectrum);
        }
    }
}

// Whether there are patches, and the test holds for all of them.
template<class Test>
bool allOf(const QList<Patch>& patches, Test test) {
    // std::all_of() is true for an empty range, hence the separate test.
    return !patches.isEmpty() && std::all_of(patches.begin(), patches.end(), test);
}

// Looks at the measurement at index 0 alone; a match in a later one does not count, and a patch
// without measurements fails.
bool firstMeasurementHolds(const Patch& patch, const ByFirstColorSpace& filter) {
    MeasuredColorValue* measurement = nullptr;
    ColorValue* value = nullptr;
    return patch.measuredColorByIndex(0, measurement) && measurement->colorValue(filter, value);
}

// The colour that a patch was chosen for, whatever prints it.
bool findAim(const Patch& patch, LabColorValue& aim) {
    ColorValue* target = nullptr;
    SpectralColorValue* spectrum = nullptr;
    // A spectrum goes before L*a*b*. If its conversion fails, that is the result; there is no
    // fallback to the L*a*b* target.
    if (patch.targetColor(YK_SPECTRAL, target) && target->toSpectral(spectrum))
        return spectrum->convertTo(aim, YK_ILLUMINANT_D50, 0);
    LabColorValue* lab = nullptr;
    if (!patch.targetColor(YK_LAB, target) || !target->toLab(lab))
        return false;
    aim = *lab;
    return true;
}

// The engine's optical-brightener computation delivers two spectra as one colour: M2, then M0.
constexpr int combinedCount = 72;

bool readCombined(_YKColor* color, QVector<double>& samples) {
    RFStatus status = YK_OK;
    const int count = YKColorGetNumberOfCoordinates(color, &status);
    // The count is checked before the coordinates are fetched, because the buffer has room for
    // exactly 72.
    if (status != YK_OK || count != combinedCount) {
        logError(QStringLiteral("PatchVec::ykAddCombinedMeasurements(): Unsupported coordinate count (%1); error %2.")
                     .arg(count)
                     .arg(status));
        return false;
    }
    samples.fill(0.0, combinedCount);
    YKColorGetCoordinates(color, samples.data(), &status);
    if (status == YK_OK)
        return true;
    logError(
        QStringLiteral("PatchVec::ykAddCombinedMeasurements(): YKColorGetCoordinates() failed; error %1.").arg(status));
    return false;
}

// A spectrum that has lost a sample would be read shifted.
bool areSampledAlike(_YKColor* const* colors, unsigned long count) {
    // Stays 0 until the first spectrum sets it, and is captured by reference so that later calls
    // compare with it. Lengths 36, 36, 35 fail at the third; colours that are not spectra are
    // passed over.
    int usual = 0;
    const auto differs = [&usual](_YKColor* color) {
        if (YKColorGetColorSpace(color) != YK_SPECTRAL)
            return false;
        const int samples = YKColorGetNumberOfCoordinates(color);
        usual = usual ? usual : samples;
        return samples != usual;
    };
    if (std::none_of(colors, colors + count, differs))
        return true;
    logError(QStringLiteral("Spectra of different lengths."));
    return false;
}

} // namespace

PatchVec::PatchVec(QList<Patch>& patches)
    : _patches(patches) {}

// --- From engine colours

bool PatchVec::ykAddTargets(_YKColor* const* colors, unsigned long count) {
    for (unsigned long i = 0; i < count; ++i) {
        Patch& patch = appendPatch(_patches, i);
        // The patch is already in the list when its target is added, so a failure leaves it there
        // without one.
        if (!addDrawnTarget(patch, ColorValue::colorValueFactory(colors[i])))
            return false;
        patch.location().read(colors[i]);
    }
    return true;
}

bool PatchVec::addTargets(const QList<QColor>& colors, DevDependentColorSpace_e space) {
    // Starts from an empty list, unlike ykAddTargets(), which appends to what is there.
    _patches.clear();
    for (const QColor& color : colors) {
        // The size is taken before the patch is appended, so it equals the new patch's position:
        // 0, 1, 2 and so on.
        Patch& patch = appendPatch(_patches, std::size_t(_patches.size()));
        if (!addDrawnTarget(patch, ColorValue::colorValueFactory(color, space)))
            return false;
    }
    return true;
}

bool PatchVec::addDrawnTarget(Patch& patch, ColorValue* value) {
    if (!patch.addTargetColor(value)) {
        logError(QStringLiteral("addTargetColor() failed."));
        return false;
    }
    // The patch owns the value by now, but the pointer stays good. It must not be used when adding
    // has failed.
    value->createAllRGB();
    return true;
}

bool PatchVec::ykAddMeasurements(eIlluminationMode condition, _YKColor* const* colors, unsigned long count) {
    // Checked before the first patch is appended, so spectra of unequal length leave the list as
    // it was.
    if (!areSampledAlike(colors, count))
        return false;
    for (unsigned long i = 0; i < count; ++i) {
        Patch& patch = appendPatch(_patches, i);
        if (!patch.addMeasuredColor(condition, ColorValue::colorValueFactory(colors[i]))) {
            logError(QStringLiteral("addMeasuredColor() failed."));
            return false;
        }
        patch.location().read(colors[i]);
    }
    return true;
}

bool PatchVec::ykAddCombinedMeasurements(_YKColor* const* colors, unsigned long count) {
    if (count == 0) {
        logError(QStringLiteral("PatchVec::ykAddCombinedMeasurements(): Empty measurements."));
        return false;
    }
    for (unsigned long i = 0; i < count; ++i) {
        QVector<double> samples;
        if (!readCombined(colors[i], samples))
            return false;
        // 72 / 2 = 36: samples 0 to 35 become the M2 spectrum, 36 to 71 the M0 spectrum. Two modes
        // make two measurements, so neither replaces the other.
        constexpr int half = combinedCount / 2;
        Patch& patch = appendPatch(_patches, i);
        patch.addMeasuredColor(IlluminationMode_M2,
                               new SpectralColorValue(samples.mid(0, half), CalibrationStandard_YKGA));
        patch.addMeasuredColor(IlluminationMode_M0,
                               new SpectralColorValue(samples.mid(half), CalibrationStandard_YKGA));
    }
    return true;
}

bool PatchVec::ykSetTargets(_YKColor* const* colors, unsigned long count) {
    // The loop below takes one colour per patch without looking at the count again, so a shorter
    // array would be read past its end.
    if (count != std::size_t(_patches.size())) {
        logError(QStringLiteral("Size mismatch (patches=%1, targets=%2).").arg(_patches.size()).arg(count));
        return false;
    }
    for (Patch& patch : _patches) {
        _YKColor* color = *colors++;
        if (!patch.addTargetColor(ColorValue::colorValueFactory(color))) {
            logError(QStringLiteral("setTargetColor() failed."));
            return false;
        }
        patch.location().read(color);
    }
    return true;
}

bool PatchVec::ykSetMeasurements(eIlluminationMode condition, _YKColor* const* colors, unsigned long count) {
    if (count != std::size_t(_patches.size())) {
        logError(QStringLiteral("PatchVec::ykSetMeasurements(): Size mismatch (patches=%1, targets=%2).")
                     .arg(_patches.size())
                     .arg(count));
        return false;
    }
    // Both checks come before the first change. A failure inside the loop, however, leaves the
    // earlier patches with their new measurements.
    if (!areSampledAlike(colors, count))
        return false;
    for (Patch& patch : _patches) {
        _YKColor* color = *colors++;
        if (!patch.addMeasuredColor(condition, ColorValue::colorValueFactory(color))) {
            logError(QStringLiteral("PatchVec::ykSetMeasurements(): setMeasuredColor() failed."));
            return false;
        }
        patch.location().read(color);
    }
    return true;
}

bool PatchVec::setMeasurements(QVector<MeasuredColorValue*>& values) {
    // On a mismatch nothing has been taken over, and the values are still the caller's to free.
    if (values.size() != _patches.size()) {
        logError(QStringLiteral("PatchVec::setMeasurements(): patch length mismatch (%1, %2).")
                     .arg(values.size())
                     .arg(_patches.size()));
        return false;
    }
    for (int i = 0; i < values.size(); ++i)
        _patches[i].setMeasuredColor(values[i]);
    return true;
}

bool PatchVec::newPatches(unsigned long count) {
    _patches.clear();
    for (unsigned long i = 0; i < count; ++i)
        appendPatch(_patches, i);
    return true;
}

bool PatchVec::copyPatches(const QList<Patch>& patches) {
    _patches = patches;
    return true;
}

// --- To engine colours

bool PatchVec::ykTargets(QVector<_YKColor*>& colors) {
    // The assigned pointer is also the answer: null stops appendColors(). Colours appended before
    // that stay in the caller's vector.
    if (appendColors(colors, [](const Patch& patch, ColorValue*& value) { return (value = printedTarget(patch)); }))
        return true;
    logError(QStringLiteral("PatchVec::ykTargets(): targetColor() failed."));
    return false;
}

bool PatchVec::ykTargets(YKColorSpace space, QVector<_YKColor*>& colors) {
    if (appendColors(colors,
                     [space](const Patch& patch, ColorValue*& value) { return patch.targetColor(space, value); }))
        return true;
    logError(QStringLiteral("PatchVec::ykTargets(): targetColor() failed."));
    return false;
}

bool PatchVec::ykMeasurements(eIlluminationMode condition, YKColorSpace space, QVector<_YKColor*>& colors) {
    // The measurement of the mode is sought first, then the colour space within it, so the log
    // tells which of the two was lacking.
    return appendColors(colors, [&](const Patch& patch, ColorValue*& value) {
        MeasuredColorValue* measurement = nullptr;
        if (!patch.measuredColor(condition, measurement)) {
            logError(QStringLiteral("PatchVec::ykMeasurements(): measuredColor() failed."));
            return false;
        }
        if (!measurement->colorValue(space, value)) {
            logError(QStringLiteral("PatchVec::ykMeasurements(): colorValue() failed."));
            return false;
        }
        return true;
    });
}

// --- Changes of the whole list

void PatchVec::clearTargets() {
    for (Patch& patch : _patches)
        patch.clearTargets();
}

void PatchVec::clearMeasurements() {
    for (Patch& patch : _patches)
        patch.clearMeasurements();
}

void PatchVec::convertToZeroOrigin() {
    for (Patch& patch : _patches) {
        // Subtracts without looking at the present origin, so run it once only: row 1 becomes 0,
        // and a second run would make it -1, which PatchLocation takes as unset.
        --patch.location().row;
        --patch.location().column;
    }
}

bool PatchVec::updateTargetRgbDisplay() {
    for (Patch& patch : _patches) {
        for (const auto& target : patch.targets()) {
            // Clearing comes first, so that no screen colour computed earlier is left. Measured
            // values are not touched.
            target->clearRGB();
            target->createAllRGB();
        }
    }
    return true;
}

bool PatchVec::updateTargetsWithProfile(const QString& profilePath) {
    // Works on a copy, so that a patch without an aim, or a failed conversion, leaves the caller's
    // list unchanged.
    QList<Patch> updated = _patches;
    for (Patch& patch : updated) {
        LabColorValue aim;
        ColorValue* converted = nullptr;
        if (!findAim(patch, aim) || !aim.convertWithProfile(profilePath, converted))
            return false;
        // setTargetColor() stores a copy, so the converted value is still owned here and freed at
        // the end of each round.
        const std::unique_ptr<ColorValue> deviceValue(converted);
        patch.setTargetColor(deviceValue.get());
    }
    _patches = updated;
    return true;
}

bool PatchVec::declareCalibration(eDeviceCalibrationStandard standard) {
    // Measurements without a spectrum are passed over, and the result is true even if there was
    // none to change.
    forEachSpectrum(_patches, [standard](SpectralColorValue& spectrum) { spectrum.setCalibrationStandard(standard); });
    return true;
}

bool PatchVec::convertCalibration(eDeviceCalibrationStandard standard) {
    forEachSpectrum(_patches, [standard](SpectralColorValue& spectrum) { spectrum.convertCalibration(standard); });
    return true;
}

// --- Questions

YKColorSpace PatchVec::targetColorSpace() const {
    ColorValue* target = nullptr;
    // The first patch answers for the whole list. A const method does not make the referenced list
    // const; std::as_const() does, and so keeps a mere question from detaching it and copying its
    // patches.
    const bool hasTarget = !_patches.isEmpty() && std::as_const(_patches).first().targetColor(target);
    return hasTarget ? target->colorSpace() : YKColorSpace(YK_UNDEFINED);
}

int PatchVec::rowCount() const {
    // Gives the highest row number, which is the number of rows only while they count from 1: rows
    // 1 to 5 give 5, but 4 after convertToZeroOrigin(). Unset rows, at -1, leave it at 0.
    int rows = 0;
    for (const Patch& patch : std::as_const(_patches))
        rows = std::max(rows, patch.location().row);
    return rows;
}

int PatchVec::columnCount() const {
    int columns = 0;
    for (const Patch& patch : std::as_const(_patches))
        columns = std::max(columns, patch.location().column);
    return columns;
}

bool PatchVec::getMeasurementConditions(IlluminationModeList& conditions) const {
    conditions.clear();
    bool isFirst = true;
    for (const Patch& patch : std::as_const(_patches)) {
        if (patch.measurements().isEmpty())
            continue;
        // True once only: the first measured patch supplies the list, and each later one strikes
        // out the modes it lacks. M0, M1, M2 followed by M0, M2 leaves M0, M2. Unmeasured patches
        // have no say.
        if (std::exchange(isFirst, false)) {
            conditions = patch.mConditionList();
            continue;
        }
        MeasuredColorValue* reading = nullptr;
        conditions.removeIf([&](eIlluminationMode condition) { return !patch.measuredColor(condition, reading); });
    }
    return !conditions.isEmpty();
}

bool PatchVec::hasTargetColor(YKColorSpace space) const {
    return allOf(_patches, [space](const Patch& patch) {
        ColorValue* value = nullptr;
        return patch.targetColor(space, value);
    });
}

bool PatchVec::hasMeasurementCondition(eIlluminationMode condition) const {
    return hasMeasurementConditions({condition});
}

bool PatchVec::hasMeasurementConditions(const QVector<eIlluminationMode>& conditions) const {
    return allOf(_patches, [&conditions](const Patch& patch) {
        // With no conditions asked for, each patch passes, so a list that is not empty gives true.
        return std::all_of(conditions.begin(), conditions.end(), [&patch](eIlluminationMode condition) {
            MeasuredColorValue* measurement = nullptr;
            return patch.measuredColor(condition, measurement);
        });
    });
}

bool PatchVec::hasMeasuredColor(const ByFirstColorSpace& filter, eIlluminationMode condition) const {
    return allOf(_patches, [&](const Patch& patch) {
        MeasuredColorValue* measurement = nullptr;
        ColorValue* value = nullptr;
        return patch.measuredColor(condition, measurement) && measurement->colorValue(filter, value);
    });
}

bool PatchVec::hasMeasuredColor(const ByFirstColorSpace& filter) const {
    return allOf(_patches, [&filter](const Patch& patch) { return firstMeasurementHolds(patch, filter); });
}

bool PatchVec::hasAtLeastOneMeasuredColor(const ByFirstColorSpace& filter) const {
    return std::any_of(_patches.cbegin(), _patches.cend(),
                       [&filter](const Patch& patch) { return firstMeasurementHolds(patch, filter); });
}

bool PatchVec::hasIncompleteMeasuredColor(const ByFirstColorSpace& filter) const {
    // Also true when nothing has been measured at all. The first test is needed because
    // hasMeasuredColor() is false for an empty list, which counts as having nothing missing.
    return !_patches.isEmpty() && !hasMeasuredColor(filter);
}

bool PatchVec::hasTargetWhitePatch(Patch* out) const {
    for (const Patch& patch : std::as_const(_patches)) {
        ColorValue* target = nullptr;
        // A patch without a target ends the search, even if a white one follows. The output patch
        // is written only on success.
        if (!patch.targetColor(target)) {
            logError(QStringLiteral("PatchVec::hasTargetWhitePatch(): targetColor() failed."));
            return false;
        }
        if (!target->isWhite())
            continue;
        if (out)
            *out = patch;
        return true;
    }
    return false;
}

int PatchVec::indexOfTarget(const ColorValue* value, int start) const {
    // To find further matches, pass the last result plus one; a negative start would index before
    // the list. Targets are compared in the colour space of the value sought.
    if (start < 0)
        return -1;
    for (int i = start; i < _patches.size(); ++i) {
        ColorValue* target = nullptr;
        if (std::as_const(_patches)[i].targetColor(value->colorSpace(), target) && target->withinTolerance(value, 0.1))
            return i;
    }
    return -1;
}

bool PatchVec::hasEqualTargets(const QList<Patch>& other, YKColorSpace space, double tolerance) const {
    // Only as many patches as this list has are compared: 3 here against 5 there can be equal, but
    // not the other way round. An empty list here equals any other.
    if (other.size() < _patches.size())
        return false;
    for (int i = 0; i < _patches.size(); ++i) {
        ColorValue* mine = nullptr;
        ColorValue* theirs = nullptr;
        if (!std::as_const(_patches)[i].targetColor(space, mine) || !other[i].targetColor(space, theirs)) {
            logError(QStringLiteral("PatchVec::hasEqualTargets(): ColorValue not found for colorspace %1.").arg(space));
            return false;
        }
        if (!mine->withinTolerance(theirs, tolerance)) {
            logError(QStringLiteral("PatchVec::hasEqualTargets(): Target [%1] not equal.").arg(i));
            return false;
        }
    }
    return true;
}

} // namespace YKCT

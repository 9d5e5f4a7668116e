#pragma once

#include "colour/ColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/Patch.h"

#include <QObject>

namespace YKCT {

// Operations over a whole list of patches, which stays the caller's and is changed in place. Engine colours handed out
// belong to the values inside the patches: convert or draw nothing until they have been used, and don't release them.
class PatchVec : public QObject {
    Q_OBJECT

public:
    explicit PatchVec(QList<Patch>& patches);
    Patch& operator[](unsigned long index) { return _patches[int(index)]; }

    // From engine colours, which stay the caller's. "Add" appends patches, "set" fills the existing ones in order.
    bool ykAddTargets(_YKColor* const* colors, unsigned long count);
    bool ykAddMeasurements(eIlluminationMode condition, _YKColor* const* colors, unsigned long count);
    bool ykAddCombinedMeasurements(_YKColor* const* colors, unsigned long count); // M2 and M0 spectra in one colour
    bool ykSetTargets(_YKColor* const* colors, unsigned long count);
    bool ykSetMeasurements(eIlluminationMode condition, _YKColor* const* colors, unsigned long count);
    bool setMeasurements(QVector<MeasuredColorValue*>& values); // takes the values over

    bool newPatches(unsigned long count);
    bool copyPatches(const QList<Patch>& patches);
    bool addTargets(const QList<QColor>& colors, DevDependentColorSpace_e space);

    // To engine colours, one per patch, appended in list order.
    bool ykTargets(QVector<_YKColor*>& colors);
    bool ykTargets(YKColorSpace space, QVector<_YKColor*>& colors);
    bool ykMeasurements(eIlluminationMode condition, YKColorSpace space, QVector<_YKColor*>& colors);
    template<std::predicate<const ColorValue*> Filter>
    bool ykMeasurements(eIlluminationMode condition, Filter filter, QVector<_YKColor*>& colors) {
        return appendColors(colors, [&](const Patch& patch, ColorValue*& value) {
            MeasuredColorValue* measurement = nullptr;
            return patch.measuredColor(condition, measurement) && measurement->colorValue(filter, value);
        });
    }
    template<std::predicate<const ColorValue*> Filter>
    bool ykMeasurementsByIndex(int index, Filter filter, QVector<_YKColor*>& colors) {
        return appendColors(colors, [&](const Patch& patch, ColorValue*& value) {
            MeasuredColorValue* measurement = nullptr;
            return patch.measuredColorByIndex(index, measurement) && measurement->colorValue(filter, value);
        });
    }

    void clearTargets();
    void clearMeasurements();
    void convertToZeroOrigin(); // rows and columns
    bool updateTargetRgbDisplay();
    // Device targets from the spectra or L*a*b* that were aimed at; none when one of the patches has no such aim.
    bool updateTargetsWithProfile(const QString& profilePath);

    bool declareCalibration(eDeviceCalibrationStandard standard);
    bool convertCalibration(eDeviceCalibrationStandard standard);

    // Averaging of several files of one chart.
    bool sumMeasurements(const QList<Patch>& other, QString& message);
    bool divideMeasurements(int count);
    bool averageWhitePoint(Patch& out, YKColorSpace space);

    YKColorSpace targetColorSpace() const;
    int rowCount() const;
    int columnCount() const;
    bool getMeasurementConditions(IlluminationModeList& conditions) const; // that all measured patches share

    // Whether all patches have it; false for an empty list.
    bool hasTargetColor(YKColorSpace space) const;
    bool hasMeasurementCondition(eIlluminationMode condition) const;
    bool hasMeasurementConditions(const QVector<eIlluminationMode>& conditions) const;
    bool hasMeasuredColor(const ByFirstColorSpace& filter, eIlluminationMode condition) const;
    bool hasMeasuredColor(const ByFirstColorSpace& filter) const; // in the patch's first measurement

    bool hasAtLeastOneMeasuredColor(const ByFirstColorSpace& filter) const;
    bool hasIncompleteMeasuredColor(const ByFirstColorSpace& filter) const;
    bool hasTargetWhitePatch(Patch* out) const;
    int indexOfTarget(const ColorValue* value, int start) const; // -1: none
    bool hasEqualTargets(const QList<Patch>& other, YKColorSpace space, double tolerance) const;

private:
    // One engine colour per patch, of the value that find(patch, value) gives; stops at the first patch without one.
    template<class Find>
    bool appendColors(QVector<_YKColor*>& colors, Find find) {
        for (const Patch& patch : std::as_const(_patches)) {
            ColorValue* value = nullptr;
            if (!find(patch, value))
                return false;
            colors.append(*value);
        }
        return true;
    }

    // Takes the value over, its screen colours ready.
    static bool addDrawnTarget(Patch& patch, ColorValue* value);

    QList<Patch>& _patches;
};

} // namespace YKCT

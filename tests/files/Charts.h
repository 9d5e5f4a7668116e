/*
 * Makes patches with predictable colours and compares lists of them. rgbPatches gives each patch
 * an RGB target and, per condition, a spectrum from spectrumOf; target and measured read
 * coordinates back, and samePatches compares them through sameNumbers. A colour that isn't there
 * reads as an empty list, so absence on both sides counts as equal and on one side as a
 * difference. CurrentWorkflow changes global state for as long as it lives.
 */
#pragma once

#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"
#include "support/TestedWorkflow.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include <cmath>
#include <utility>

// Patches whose values tell which patch and which reading they are.

using Numbers = QVector<double>;

// The workflow at work, until the test ends.
struct CurrentWorkflow {
    // std::exchange puts the new value in place and hands back the old one. Nested objects work as
    // long as they end in reverse order, which scopes see to.
    explicit CurrentWorkflow(eWorkflowType type, TestChartColorSpace colorSpace = TestChartColorSpace_RGB)
        : _type(std::exchange(TestedWorkflow::type, type))
        , _colorSpace(std::exchange(TestedWorkflow::colorSpace, colorSpace)) {}
    ~CurrentWorkflow() {
        TestedWorkflow::type = _type;
        TestedWorkflow::colorSpace = _colorSpace;
    }

private:
    const eWorkflowType _type;
    const TestChartColorSpace _colorSpace;
};

// Sample 5 of patch 3 is 0.1 + 0.03 + 0.001 times the condition + 0.0005. Patch 60 has the
// spectrum of patch 0 again.
inline Numbers spectrumOf(int patch, eIlluminationMode condition) {
    Numbers samples(36);
    for (int i = 0; i < samples.size(); ++i)
        samples[i] = 0.1 + 0.01 * (patch % 60) + 0.001 * condition + 0.0001 * i;
    return samples;
}

inline QList<YKCT::Patch> rgbPatches(int count, std::initializer_list<eIlluminationMode> conditions = {},
                                     eDeviceCalibrationStandard standard = CalibrationStandard_YKGA) {
    QList<YKCT::Patch> patches;
    for (int i = 0; i < count; ++i) {
        patches.append(YKCT::Patch());
        YKCT::Patch& patch = patches.last();
        patch.setIndex(i);
        patch.location().page = 1;
        // Five to a row, counted from 0: patch 7 stands in row 1, column 2.
        patch.location().row = i / 5;
        patch.location().column = i % 5;
        // Patch 7 gets 7, 248, 17; the targets repeat after 256 patches.
        patch.addTargetColor(new YKCT::RgbColorValue(i % 256, 255 - i % 256, 17));
        for (const eIlluminationMode condition : conditions)
            patch.setMeasuredColor(condition, new YKCT::SpectralColorValue(spectrumOf(i, condition), standard));
    }
    return patches;
}

inline Numbers target(const YKCT::Patch& patch, YKColorSpace space) {
    YKCT::ColorValue* value = nullptr;
    return patch.targetColor(space, value) ? value->coordinates() : Numbers();
}

inline Numbers measured(const YKCT::Patch& patch, eIlluminationMode condition, YKColorSpace space = YK_SPECTRAL) {
    YKCT::MeasuredColorValue* measurement = nullptr;
    YKCT::ColorValue* value = nullptr;
    // The order matters: measurement stays null until the patch has found the condition, and &&
    // stops there if it has none.
    return patch.measuredColor(condition, measurement) && measurement->colorValue(space, value) ? value->coordinates()
                                                                                                : Numbers();
}

inline eDeviceCalibrationStandard standardOf(const YKCT::Patch& patch, eIlluminationMode condition) {
    YKCT::MeasuredColorValue* measurement = nullptr;
    YKCT::ColorValue* value = nullptr;
    YKCT::SpectralColorValue* spectrum = nullptr;
    // The standard sits on the spectrum, so a reading without one yields Unset.
    return patch.measuredColor(condition, measurement) && measurement->colorValue(YK_SPECTRAL, value) &&
                   value->toSpectral(spectrum)
               ? spectrum->calibrationStandard()
               : CalibrationStandard_Unset;
}

inline testing::AssertionResult sameNumbers(const Numbers& found, const Numbers& expected) {
    if (found.size() != expected.size())
        return testing::AssertionFailure() << found.size() << " numbers instead of " << expected.size();
    for (int i = 0; i < found.size(); ++i) {
        // Absolute up to 1 and relative above: 0.5 may be off by 1e-11, 100 by 1e-9.
        if (std::abs(found[i] - expected[i]) > 1e-11 * std::max(1.0, std::abs(expected[i])))
            return testing::AssertionFailure() << "number " << i << ": " << found[i] << " instead of " << expected[i];
    }
    return testing::AssertionSuccess();
}

// Whether two lists hold the same colours at the same places.
inline testing::AssertionResult samePatches(const QList<YKCT::Patch>& found, const QList<YKCT::Patch>& expected) {
    if (found.size() != expected.size())
        return testing::AssertionFailure() << found.size() << " patches instead of " << expected.size();
    for (int i = 0; i < found.size(); ++i) {
        for (const YKColorSpace space : {YK_RGB, YK_CMYK, YK_6COLOR, YK_LAB, YK_SPECTRAL}) {
            if (const auto same = sameNumbers(target(found[i], space), target(expected[i], space)); !same)
                return testing::AssertionFailure()
                       << "patch " << i << ", target in " << space << ": " << same.message();
        }
        for (const eIlluminationMode condition :
             {IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2, IlluminationMode_Emissive}) {
            for (const YKColorSpace space : {YK_SPECTRAL, YK_LAB, YK_XYZ}) {
                const auto same =
                    sameNumbers(measured(found[i], condition, space), measured(expected[i], condition, space));
                if (!same)
                    return testing::AssertionFailure()
                           << "patch " << i << ", condition " << condition << " in " << space << ": " << same.message();
            }
        }
        // An expected patch on page -1 has no place to compare, so any place will do. The found
        // patch isn't asked, which makes the order of the arguments matter.
        if (expected[i].location().page != -1 && !(found[i].location() == expected[i].location()))
            return testing::AssertionFailure() << "patch " << i << " stands elsewhere";
    }
    return testing::AssertionSuccess();
}

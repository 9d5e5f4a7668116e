/*
 * Makes the second chart in two calls to the engine. The first fetches the Lab colours that
 * matter, and the second turns them into device colours, guided by what the first chart was
 * printed with and how it read. PatchVec translates between the patches and the engine's arrays on
 * both sides. Every failure is logged and ends the work.
 */
#include "printer/charts/PindleChartGenerator.h"

#include "colour/PatchVec.h"
#include "engine/EngineObjects.h"
#include "foundation/Logger.h"

#include <refrax/chart.h>
#include <refrax/printer.h>

bool PindleChartGenerator::generateOptimizedTestChart(TestChartColorSpace space, QList<YKCT::Patch> firstChart,
                                                      QList<YKCT::Patch>& patches) {
    // The text needs %1 for the count and %2 for the status, in that order.
    const auto fail = [](const char* text, int count, RFStatus status) {
        return Logger::general().fail(QString::fromLatin1(text).arg(count).arg(status));
    };
    RFStatus status = YK_OK;
    EngineColorArray wanted;
    wanted.colors = YKColorCorrectionValuesLabCreate(&wanted.count, &status);
    if (!wanted || status != YK_OK)
        return fail("Failed to generate pindle correction values. Num Values: %1, Error Code: %2", wanted.count,
                    status);

    // Both lists are passed on with the single count firstChart.size(), so they need one entry for
    // each patch, in the same order.
    QVector<_YKColor*> targets, spectra;
    YKCT::PatchVec measured(firstChart);
    if (!measured.ykTargets(targets))
        return Logger::general().fail(
            QStringLiteral("PindleChartGenerator::generateOptimizedTestChart(): ykTargets() failed."));
    if (!measured.ykMeasurements(IlluminationMode_M2, YK_SPECTRAL, spectra))
        return Logger::general().fail(
            QStringLiteral("PindleChartGenerator::generateOptimizedTestChart(): ykMeasurements() failed."));

    // Every space but RGB gets a black generation. For RGB it stays null, as there is no black ink
    // to control.
    const bool isRgb = space == TestChartColorSpace_RGB;
    constexpr int Preset = -1; // of the engine: width, points and type of the black curve
    const EngineObject<_YKBlackGeneration> black(
        isRgb ? nullptr : YKBlackGenerationCreate(false, true, Preset, nullptr, nullptr, Preset, Preset));
    EngineColorArray colors;
    colors.colors =
        YKOptimizedTargetCreate(isRgb, wanted.colors, wanted.count, targets.constData(), spectra.constData(),
                                firstChart.size(), &colors.count, black.get(), &status);
    if (!colors || status != YK_OK)
        return fail("Failed to generate pindle opt target. Num Values: %1, Error Code: %2", colors.count, status);
    // Up to here patches is untouched, so any earlier failure leaves the caller's list as it was.
    return YKCT::PatchVec(patches).ykAddTargets(colors.colors, colors.count);
}

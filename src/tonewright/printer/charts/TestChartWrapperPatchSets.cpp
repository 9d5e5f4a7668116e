/*
 * Has the engine generate sets of target colours and makes them the core patches of a chart
 * record. generatePatchSet picks the route: a linear chart goes to getLinearizationPatchSet, a
 * variable type to createPatchSet, and another type to one of the engine's fixed sets. Each route
 * fills an EngineColorArray, which storeAsCorePatches converts and hands to the chart. The
 * wrapper's generator takes no part, so no chart has to be initialised first. The ink limit and,
 * if asked for, the linearization must be ready before the engine is called.
 */
#include "printer/charts/TestChartWrapper.h"

#include "colour/PatchVec.h"
#include "engine/EngineCall.h"
#include "engine/EngineObjects.h"
#include "files/Cxf3MeasurementFile.h"
#include "foundation/Logger.h"
#include "records/TestChartInfo.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/chart.h>
#include <refrax/printer.h>

// Targets and spectra only point into patches, so that list must stay unchanged while they are in
// use. A default one has no targets, which createPatchSet takes to mean that there is no
// linearization.
struct TestChartWrapper::Linearization {
    // Charts outside CMYK never use a linearization, even with a file name in the record. The name
    // is compared with the word None as translated for the current language.
    static bool isAskedFor(const TestChartInfo& chart) {
        const QString& name = chart.getLinearMeasurementsFileName();
        return chart.colorSpace == TestChartColorSpace_CMYK && !name.isEmpty() && name != QObject::tr("None");
    }

    // The suffix is added before fileName() cuts off the folders, so "../other/run1" becomes
    // "run1.rxf" in the results folder.
    bool load(const TestChartInfo& chart) {
        // The name may come from a document: it names a file of that folder and no other.
        const QString path = WorkspaceUtilities::getLinearizationResultsPath(chart.colorSpace) +
                             QFileInfo(chart.getLinearMeasurementsFileName() + QLatin1String(".rxf")).fileName();
        AttributeMap attributes;
        // Starts as false and is set only after the reader has been made and has loaded, so work
        // that ends early counts as a failure.
        bool loaded = false;
        completed(QStringLiteral("Unable to load file: %1").arg(path), [&] {
            eCxfReleasedVersion release = CxfRelease_None;
            const auto file = Cxf3MeasurementFile::readFactory(path, release);
            loaded = file && file->load(patches, attributes);
        });
        if (!loaded)
            return Logger::general().fail(QStringLiteral("TestChartWrapper::generatePatchSet(): CxF load() failed."));
        YKCT::PatchVec list(patches);
        // A file without a step count reads as 0 steps and is refused. Targets and spectra must
        // come out equally long, because createPatchSet passes both to the engine under one count.
        return attributes.value(TestChartInfo::LINEAR_STEP_COUNT).toInt() > 0 && !patches.isEmpty() &&
               list.ykTargets(TestChartColorSpaces::convertToYKColorSpace(chart.colorSpace), targets) &&
               list.ykMeasurementsByIndex(0, YKCT::ByFirstColorSpace(YK_SPECTRAL), spectra);
    }

    QList<YKCT::Patch> patches;
    QVector<_YKColor*> targets, spectra;
};

namespace {

// The engine's kinds of patch sets
enum : YKTargetType {
    // The code below calculates with these numbers and compares them. Target_CMYKPlus1 to
    // Target_CMYKPlus4 run from 13 to 16 without a gap, so the distance from 13 gives the number
    // of extra inks.
    Target_CMYK50 = 0,
    Target_LastFixedRGB = 4,
    Target_CMYKPlus1 = 13,
    Target_CMYKPlus4 = 16,
    Target_RGBVariable = 18,
};

// Conversion goes into a local list first, so colours that cannot be converted leave the chart's
// patches alone. A failure answers 0, and success answers the number of generated colours, not the
// chart's total.
int storeAsCorePatches(const EngineColorArray& colors, TestChartInfo& chart, const char* failure) {
    QList<YKCT::Patch> patches;
    if (!YKCT::PatchVec(patches).ykAddTargets(colors.colors, colors.count))
        return Logger::general().fail(QLatin1String(failure));
    chart.setGeneratedPatches(patches);
    if (chart.getTotalNumberOfPatches() == 0)
        return Logger::general().fail(QStringLiteral("Failed to convert YKColorRefs generated to PatchInfo"));
    return colors.count;
}

} // namespace

int TestChartWrapper::generatePatchSet(TestChartType type, int darkLightRatio, int patchCount, TestChartInfo* chart) {
    // The chart's own type decides here, not the type argument. For a linear chart the ratio and
    // patch count are ignored too, and the steps come from the record. The range test relies on
    // the linear types being neighbours in the enum.
    if (chart->getTestChartType() >= TestChartType_LinearRGB &&
        chart->getTestChartType() <= TestChartType_LinearCMYKPlus4)
        return getLinearizationPatchSet(chart->getNumLinearSteps(), *chart);

    RFStatus status = YK_OK;
    const EngineObject<_YKInkLimit> limit(YKInkLimitCreate(
        TestChartColorSpaces::convertToYKColorSpace(chart->colorSpace), chart->getInkLimit(), &status));
    if (!succeeded(status, "Error creating ink limit while generating target patches: %1"))
        return 0;
    Linearization linearization;
    const bool linearized = Linearization::isAskedFor(*chart);
    // A linearization that was asked for but cannot be loaded ends the call; the set is not
    // generated without it.
    if (linearized && !linearization.load(*chart))
        return 0;

    const YKTargetType target = TestChartTypes::convertToYKTargetType(type);
    EngineColorArray colors;
    // Only variable types take a ratio, a patch count and a linearization. For a fixed type with a
    // linearization asked for, no engine call is made, and the empty array ends in the failure
    // below.
    if (type >= TestChartType_RGBVariable && type <= TestChartType_CMYKPlus4)
        createPatchSet(target, limit.get(), darkLightRatio, patchCount, linearization, *chart, colors);
    else if (!linearized)
        colors.colors = YKChartCreate(target, limit.get(), &colors.count, &status);
    if (!colors)
        return Logger::general().fail(QStringLiteral("Error generating target patches: %1").arg(status));
    return storeAsCorePatches(colors, *chart, "Error setting target patches.");
}

void TestChartWrapper::createPatchSet(YKTargetType type, _YKInkLimit* limit, int darkLightRatio, int patchCount,
                                      const Linearization& linearization, const TestChartInfo& chart,
                                      EngineColorArray& colors) {
    // Type 15 gives 15 - 13 + 1 = 3 extra inks, and types above 16 give 0. Types below 13 must not
    // come here, since the result could be negative.
    const int extraInks = type <= Target_CMYKPlus4 ? type - Target_CMYKPlus1 + 1 : 0;
    // The engine gets bare pointers to the Lab values, so this array has to keep the inks alive
    // until the call is over. The record counts its inks from 1.
    std::array<PlusNColor, PlusNColorInfo::InkCount> inks;
    std::vector<_YKColor*> inkColors;
    for (int ink = 0; ink < extraInks; ++ink) {
        inks[ink] = chart.getPlusNColor(ink + 1);
        inkColors.push_back(inks[ink].labValue);
    }
    constexpr int leastStepsOfAnInk = 7, reserved = 3;
    const int channels = type == Target_RGBVariable ? 3 : 4 + extraInks;
    RFStatus status = YK_OK;
    // The linearization is used only with more than 7 targets per channel: four channels need at
    // least 29. A smaller or empty one is passed over and the plain call is made.
    if (linearization.targets.size() > leastStepsOfAnInk * channels)
        colors.colors =
            YKChartCreateAdvWithLinearization(type, limit, inkColors.data(), extraInks, darkLightRatio, patchCount,
                                              &colors.count, linearization.targets.constData(),
                                              linearization.spectra.constData(), linearization.targets.size(), &status);
    else
        colors.colors = YKChartCreateAdv(type, limit, inkColors.data(), extraInks, reserved, darkLightRatio, patchCount,
                                         &colors.count, &status);
    // The status is only logged here. The caller tells failure by the array being empty.
    succeeded(status, "Error in YKChartCreateAdv-WithLinearization-() : %1");
}

int TestChartWrapper::getLinearizationPatchSet(int steps, TestChartInfo& chart) {
    RFStatus status = YK_OK;
    EngineColorArray colors;
    colors.colors = YKLinearizationPatchesCreate(TestChartColorSpaces::convertToYKColorSpace(chart.colorSpace), steps,
                                                 &colors.count, &status);
    if (!colors)
        return Logger::general().fail(QStringLiteral("Error generating linear test chart patches: %1").arg(status));
    return storeAsCorePatches(colors, chart, "TestChartWrapper::getLinearizationPatchSet(): ykAddTargets() failed.");
}

bool TestChartWrapper::targetTypeSupportsInkLimiting(TestChartColorSpace space, TestChartType type) {
    return space != TestChartColorSpace_RGB && type != TestChartType_None;
}

// The engine itself is the judge: the limit is valid if an object can be made from it, and that
// object is released at once.
bool TestChartWrapper::inkLimitIsValid(TestChartColorSpace space, int limit) {
    return bool(EngineObject<_YKInkLimit>(YKInkLimitCreate(TestChartColorSpaces::convertToYKColorSpace(space), limit)));
}

// Types 1 to 4 are RGB, while 0 and 5 to 12 are CMYK. From 13 on each step adds a colour, so 13
// gives YK_5COLOR and 16 the value three above it. The other numbers are undefined.
YKColorSpace TestChartWrapper::getColorSpaceFromChartType(YKTargetType type) {
    if (type < Target_CMYK50 || type > Target_CMYKPlus4)
        return YK_UNDEFINED;
    if (type >= Target_CMYKPlus1)
        return YK_5COLOR + type - Target_CMYKPlus1;
    return type > Target_CMYK50 && type <= Target_LastFixedRGB ? YK_RGB : YK_CMYK;
}

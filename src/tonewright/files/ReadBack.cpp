/*
 * Reads saved files of measurements again and tells whether the readings of given patches can be
 * found in them. findsAll() gathers the lights that the patches were read under, reads one file
 * after the other, passes over those of another chart, and ticks off each light whose readings
 * agree. A file that can't be read gives an empty list, which matches no chart that has patches.
 */
#include "files/ReadBack.h"

#include "colour/MeasuredColorValue.h"
#include "colour/PrintedTarget.h"
#include "files/Cxf3MeasurementOnlyFile.h"
#include "files/cgats/CGATSFile.h"
#include "vocabulary/Exception.h"

#include <algorithm>
#include <cmath>
#include <set>

using YKCT::Patch;
using YKCT::PatchList_t;

namespace {

using Lights = std::set<eIlluminationMode>;

// Texts round their numbers.
bool isSame(const QVector<double>& one, const QVector<double>& other, double rounding) {
    // Lists of different length are never the same. With a rounding of 0.01, 52.344 and 52.34
    // agree, but 52.36 and 52.34 don't.
    return std::ranges::equal(one, other, [=](double a, double b) { return std::abs(a - b) <= rounding; });
}

// Its spectrum, or what there is in place of one; nothing for a patch that wasn't read under that light.
const YKCT::ColorValue* readingOf(const Patch& patch, eIlluminationMode light) {
    YKCT::MeasuredColorValue* reading = nullptr;
    YKCT::ColorValue* value = nullptr;
    return patch.measuredColor(light, reading) &&
                   (reading->colorValue(YK_SPECTRAL, value) || reading->colorValue(YK_LAB, value))
               ? value
               : nullptr;
}

bool hasSameReading(const Patch& patch, const Patch& found, eIlluminationMode light) {
    const YKCT::ColorValue *const reading = readingOf(patch, light), *const its = readingOf(found, light);
    // Without a reading on our side there is nothing to find, which counts as the same; a reading
    // that the file lacks doesn't.
    if (!reading || !its)
        return !reading;
    // A spectrum is never compared with Lab values. Each has its own tolerance: 1e-4 for spectra,
    // 0.01 for Lab.
    return reading->colorSpace() == its->colorSpace() &&
           isSame(reading->coordinates(), its->coordinates(), reading->colorSpace() == YK_SPECTRAL ? 1e-4 : 0.01);
}

} // namespace

PatchList_t ReadBack::patchesIn(const QString& path) try {
    if (path.endsWith(QLatin1String(".txt"), Qt::CaseInsensitive))
        return CGATSFile::patchesIn(path);
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = path.endsWith(QLatin1String(".cmxf"), Qt::CaseInsensitive)
                              ? Cxf3MeasurementOnlyFile1_1::readFactory(path, release)
                              : Cxf3MeasurementFile::readFactory(path, release);
    PatchList_t patches;
    AttributeMap attributes;
    // Patches of a load that failed halfway are dropped, not compared.
    return document && document->load(patches, attributes) ? patches : PatchList_t();
} catch (const Exception&) { // which the log has by now
    return {};
}

bool ReadBack::findsAll(const PatchList_t& patches, TestChartColorSpace inks, const QStringList& files,
                        bool inOneFile) {
    // When no patch has a reading, wanted stays empty and the first file of the same chart is
    // enough for true.
    Lights wanted, found;
    for (const Patch& patch : patches)
        for (const eIlluminationMode light : patch.mConditionList())
            wanted.insert(light);
    for (const QString& file : files) {
        const PatchList_t its = patchesIn(file);
        // Compares pairwise, so the file must have as many patches in the same order. With the
        // inks unset, only the number counts.
        const bool isOfChart = std::ranges::equal(patches, its, [=](const Patch& one, const Patch& other) {
            constexpr double rounding = 0.1;
            return inks == TestChartColorSpace_Unset ||
                   isSame(printedInks(one, inks), printedInks(other, inks), rounding);
        });
        if (!isOfChart)
            continue;
        // For one file, the lights found in earlier ones are forgotten. Otherwise they add up: M0
        // in one file and M1 in the next will do.
        if (inOneFile)
            found.clear();
        for (const eIlluminationMode light : wanted)
            if (std::ranges::equal(patches, its, [=](const Patch& one, const Patch& other) {
                    return hasSameReading(one, other, light);
                }))
                found.insert(light);
        // Only wanted lights ever get into found, so equal sets mean that none is missing.
        if (found == wanted)
            return true;
    }
    return false;
}

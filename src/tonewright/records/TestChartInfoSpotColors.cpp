// Spot colours of a chart, and the patches around them that show where the printer's profile errs.
#include "colour/EngineHandles.h"
#include "colour/PatchVec.h"
#include "colour/ProfilesDirectory.h"
#include "foundation/Logger.h"
#include "records/TestChartInfo.h"
#include "vocabulary/Exception.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <refrax/chart.h>
#include <refrax/colour.h>

#include <vector>

using YKCT::PatchCollection;
using YKCT::PatchVec;

namespace {

// Where the caller stands, then what it was doing.
Exception failure(const QString& text = {}, std::source_location where = std::source_location::current()) {
    return Exception(
        Exception::Failure,
        QStringLiteral("[%1]: RefraxSDKWrapper::generateSpotColorCorrection(): %2").arg(sourceLocation(where), text));
}

// The colour that the printer shows for the patch.
EngineColor printedColor(const YKCT::Patch& patch, YKColorSpace deviceSpace, const QString& profilePath) {
    YKCT::ColorValue* target = nullptr;
    YKCT::LabColorValue lab;
    // The || stops at the first failure, so target is read only after targetColor has reported
    // success. Its device coordinates then go through the profile to give the Lab colour.
    if (!patch.targetColor(deviceSpace, target) || !lab.importWithProfile(profilePath, target->coordinates()))
        throw failure();
    RFStatus status = YK_OK;
    // lab ends with this function, so the caller gets a copy of its own.
    EngineColor copy(YKColorCopy(lab, &status));
    if (status != YK_OK)
        throw failure();
    return copy;
}

// What the engine returns for the spot colours.
class SpotCluster {
public:
    SpotCluster(const QString& profilePath, const std::vector<EngineColor>& spots, SpotColorCorrectionSize size) {
        // These are borrowed pointers: spots keeps the colours and must outlive the engine call
        // below.
        std::vector<_YKColor*> colors;
        for (const EngineColor& spot : spots)
            colors.push_back(spot.get());
        RFStatus status = YK_OK;
        // The text handles are temporaries, which last until the end of this whole statement, so
        // their pointers hold for the length of the call. The engine writes the number of colours
        // into _count.
        _colors = YKSpotClusterCreateSpecifiedCount(
            engineText(profilePath).get(), engineText(ProfilesDirectory::getInstance()->getLabProfilePath()).get(),
            colors.data(), int(colors.size()), &_count,
            SpotColorCorrectionSizes::convertToYKSpotColorCorrectionSize(size), &status);
        // A good status without an array counts as a failure too, since appendTo would have
        // nothing to read.
        if (status == YK_OK && _colors)
            return;
        // The exception below carries no text, so the engine's status is told here.
        Logger::general().error(sourceLocation(),
                                QStringLiteral("Error generating spot cluster patches. Error: %1").arg(status));
        throw failure();
    }
    // The array goes back together with its count. Two objects with the same array would release
    // it twice, which is why copying and moving are disabled.
    ~SpotCluster() { YKReleaseChart(_colors, _count); }
    Q_DISABLE_COPY_MOVE(SpotCluster)

    void appendTo(QList<YKCT::Patch>& patches) const {
        if (!PatchVec(patches).ykAddTargets(_colors, std::size_t(_count)))
            throw failure();
    }

private:
    _YKColor** _colors = nullptr;
    int _count = 0;
};

} // namespace

// Turns each spot colour into the Lab colour that the profile predicts, has the engine build a
// cluster around them and hands back the result as patches. Failures end here as a log entry and
// false, so callers need no try block; an empty profile path gives false without an entry.
bool TestChartInfo::generateSpotColorCorrection(QString profilePath, SpotColorCorrectionSize size,
                                                const QList<YKCT::Patch>& spotColors, QList<YKCT::Patch>& corrections) {
    if (profilePath.isEmpty())
        return false;
    try {
        const YKColorSpace deviceSpace =
            TestChartColorSpaces::convertToYKColorSpace(YKCT::ColorValue::getProfileColorSpace(profilePath));
        if (deviceSpace == YK_UNDEFINED)
            throw failure(QStringLiteral("unknown profile colorspace. [%1]").arg(profilePath));
        std::vector<EngineColor> spots;
        for (const YKCT::Patch& spot : spotColors)
            spots.push_back(printedColor(spot, deviceSpace, profilePath));
        const SpotCluster cluster(profilePath, spots, size);
        // The old corrections are dropped only once the cluster exists, so a bad profile or an
        // engine error leaves the caller's list as it was.
        corrections.clear();
        cluster.appendTo(corrections);
        return true;
    } catch (const Exception& exception) {
        Logger::general().message(exception.text());
    } catch (...) {
        Logger::general().fail(QStringLiteral("Unexpected excpetion."));
    }
    return false;
}

void TestChartInfo::generateSpotColorCorrectionPatches() {
    if (_chart.correctionSize <= SpotColorCorrectionSize_None || getBaseSpotPatches().isEmpty())
        return;
    QList<YKCT::Patch> corrections;
    // The group is replaced as a whole, so repeated runs don't pile up: with 2 loaded colours and
    // 3 corrections it holds 5, and a later run with 6 corrections makes it 8.
    if (generateSpotColorCorrection(getOptimizeProfile(), _chart.correctionSize, getBaseSpotPatches(), corrections))
        _patchCollection.setPatchesByGroupID(PatchCollection::PATCHES_SPOT, _loadedSpotColors + corrections);
    if (getSpotPatches().isEmpty())
        Logger::general().fail(QStringLiteral("Spot color correction patch generation failed."));
}

void TestChartInfo::updateSpotColorPatches() {
    // This is the same condition as in generateSpotColorCorrectionPatches and must stay so. A case
    // that passed here but returned early there would leave the group with its old patches.
    if (_chart.correctionSize <= SpotColorCorrectionSize_None || getBaseSpotPatches().isEmpty())
        _patchCollection.setPatchesByGroupID(PatchCollection::PATCHES_SPOT, _loadedSpotColors + getBaseSpotPatches());
    else
        generateSpotColorCorrectionPatches();
    // Both branches have written the group by now, and the chart is taken from it.
    takeChartFromGroups();
}

// Colours that were chosen for another chart must not come back on this one.
void TestChartInfo::keepLoadedSpotColors() {
    // The present group must be saved before the base colours are cleared. From then on an update
    // without new base colours yields just the loaded ones.
    _loadedSpotColors = getSpotPatches();
    getBaseSpotPatches().clear();
}

void TestChartInfo::setAmountOfColorCorrectionPatches(SpotColorCorrectionSize size) {
    // updateSpotColorPatches reads this size to choose its branch, so it is stored first.
    _chart.correctionSize = size;
    updateSpotColorPatches();
}

void TestChartInfo::setSpotColorPatches(const QList<YKCT::Patch>& patches) {
    // Setting replaces the loaded colours as well, whereas appending keeps them.
    _loadedSpotColors.clear();
    _baseSpotCollection.setPatchesByGroupID(PatchCollection::PATCHES_SPOT, patches);
    updateSpotColorPatches();
}

void TestChartInfo::appendSpotColors(const QList<YKCT::Patch>& patches) {
    _baseSpotCollection.appendPatchesByGroupID(PatchCollection::PATCHES_SPOT, patches);
    updateSpotColorPatches();
}

bool TestChartInfo::appendSpotColors(const QVector<_YKColor*>& colors) {
    // The colours are gathered and converted in a local list, so a failure in either step leaves
    // the chart's own colours untouched.
    QList<YKCT::Patch> patches;
    if (!PatchVec(patches).ykAddTargets(colors.constData(), std::size_t(colors.size()))) {
        Logger::general().fail(QStringLiteral("Could not append YKColorRefs into list of patches"));
        return false;
    }
    if (!PatchVec(patches).updateTargetsWithProfile(getOptimizeProfile())) {
        Logger::general().fail(
            QStringLiteral("Failed to convert spectral color to lab or lab to profile color space. [%1]")
                .arg(getOptimizeProfile()));
        return false;
    }
    appendSpotColors(patches);
    return true;
}

void TestChartInfo::clearSpotColorPatches() {
    // With both sources empty, the update below takes its first branch and writes an empty group.
    _loadedSpotColors.clear();
    _baseSpotCollection.clearPatchForGroupID(PatchCollection::PATCHES_SPOT);
    _patchCollection.clearPatchForGroupID(PatchCollection::PATCHES_SPOT);
    updateSpotColorPatches();
}

void TestChartInfo::updateSpotColorsWithProfile() {
    // The base colours must be converted before the corrections are built from them. When that
    // fails, the group isn't rebuilt. Loaded colours aren't converted here.
    if (PatchVec(getBaseSpotPatches()).updateTargetsWithProfile(getOptimizeProfile()))
        updateSpotColorPatches();
    else
        Logger::general().fail(
            QStringLiteral("Failed to convert target colors with profile [%1]").arg(getOptimizeProfile()));
}

// Patches made with a profile or from a picture, and the profile made from the patches of single inks.

#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "colour/ProfilesDirectory.h"
#include "engine/RefraxQString.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Logger.h"
#include "records/TestChartInfo.h"

#include <refrax/chart.h>
#include <refrax/printer.h>

#include <vector>

namespace {

using YKCT::LabColorValue;
using YKCT::Patch;
using YKCT::PatchVec;

// Paper, four inks, and the extra ones
QString defaultProfile(int patchCount) {
    const ProfilesDirectory* profiles = ProfilesDirectory::getInstance();
    // The count less five is the number of extra inks: 8 patches are paper, four inks and 3 more,
    // hence the Plus3 profile. Outside 6 to 9 the path is empty, which updateCmykPlusNProfile()
    // takes as a refusal.
    switch (patchCount) {
    case 6:
        return profiles->getCMYKPlus1ProfilePath();
    case 7:
        return profiles->getCMYKPlus2ProfilePath();
    case 8:
        return profiles->getCMYKPlus3ProfilePath();
    case 9:
        return profiles->getCMYKPlus4ProfilePath();
    default:
        return {};
    }
}

} // namespace

bool RefraxSDKWrapper::generateSpotColorCorrection(const QString& profile, SpotColorCorrectionSize size,
                                                   const QList<Patch>& spots, QList<Patch>& patches) {
    return TestChartInfo::generateSpotColorCorrection(profile, size, spots, patches);
}

bool RefraxSDKWrapper::extractColorsFromImage(QList<Patch>& patches, const QString& picture, int count) {
    static const QString place = QStringLiteral("RefraxSDKWrapper::extractColorsFromImage(): ");
    // Keeps negative counts away from the conversion to std::size_t below, where -1 would become a
    // huge size.
    if (count <= 0) {
        Logger::general().message(place + "Attempted to extract 0 colors from image. Ignored.");
        return false;
    }
    // The extraction call takes no count, only a bare pointer, so this maximum has to be set
    // before it and has to match the buffer.
    YKSetMaximumColorCountForImageExtraction(count);
    // Three doubles, L, a and b, for each colour: a count of 5 gives 15. Converting before
    // multiplying keeps the product out of int range limits.
    std::vector<double> lab(3 * std::size_t(count));
    RFStatus status = YK_OK;
    YKExtractColorsFromImage(engineText(picture).get(), lab.data(), &status);
    if (status != YK_OK)
        return Logger::general().fail(
            QStringLiteral("Error extracting colors from the image: %1; error: %2").arg(picture).arg(status));
    // The length is a multiple of 3, so the steps land exactly on end(). Patches are appended to
    // those already in the list, and a failure midway leaves the ones added so far.
    for (auto color = lab.begin(); color != lab.end(); color += 3) {
        Patch patch;
        if (!patch.addTargetColor(LabColorValue(color[0], color[1], color[2])))
            return Logger::general().fail(place + "addTargetColor() failed.");
        patches.append(patch);
    }
    return true;
}

bool RefraxSDKWrapper::generateOptimizationPatchesFromProfile(RefraxQString& profile, int count,
                                                              QList<Patch>& patches) {
    static const QString place = QStringLiteral("RefraxSDKWrapper::generateOptimizationPatchesFromProfile(): ");
    RFStatus status = YK_OK;
    EngineColorArray targets;
    targets.colors = YKOptimizedTargetCreateFromProfile(profile, count, &status);
    if (!targets.colors || status != YK_OK)
        return Logger::general().fail(
            place + QStringLiteral("YKOptimizedTargetCreateFromProfile() failed. Error=%1.").arg(status));
    targets.count = count;
    // The message is logged only if ykAddTargets() gives false, since || stops at a true left
    // side.
    return PatchVec(patches).ykAddTargets(targets.colors, targets.count) ||
           Logger::general().fail(place + "convertYKColorToPatchInfo() failed.");
}

// The number of patches alone chooses the profile. The error text is set only when the engine call
// fails; a count without a profile, such as 5, or a failed conversion returns false and leaves it
// unchanged.
bool RefraxSDKWrapper::updateCmykPlusNProfile(QList<Patch>& inks, QString& error) {
    const QString path = defaultProfile(inks.size());
    QVector<_YKColor*> colors;
    // The path is tested first, so no colours are made for a count that has no profile.
    if (path.isEmpty() || !PatchVec(inks).ykTargets(YK_LAB, colors))
        return false;
    RFStatus status = YK_OK;
    YKProfileCmykPlusNCreate(colors.constData(), colors.size(), engineText(path).get(), &status);
    if (status != YK_OK)
        error = tr("Error in YKProfileCmykPlusNCreate()");
    return status == YK_OK;
}

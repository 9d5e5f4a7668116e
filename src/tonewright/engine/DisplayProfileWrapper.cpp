/*
 * Takes the engine's display-profile object through its life: creation, targets, patch and flare
 * readings, building, saving and release. The functions keep no state of their own; what was
 * handed over stays in the engine object, so readings have to be set before a build. Patch lists
 * are turned into arrays of colour pointers for the engine, and arrays that the engine makes are
 * turned into patches and released by EngineColors. Bad arguments end a call early with false,
 * null or an empty list.
 */
#include "engine/DisplayProfileWrapper.h"

#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "colour/SpectralColorValue.h"
#include "foundation/Logger.h"

#include <refrax/colour.h>

#include <vector>

namespace {

using YKCT::ByFirstColorSpace;
using YKCT::ColorValue;
using YKCT::Patch;

// Logs a call's non-zero status under the text, which ends in "%1".
bool succeeded(RFStatus status, const char* text, std::source_location where = std::source_location::current()) {
    // fail answers false, which is why it can stand after || here and behind return elsewhere. The
    // place is taken at the call of succeeded, so the log names that line.
    return status == YK_OK || Logger::display().fail(QString(text).arg(status), where);
}

// Patches and flare both choose their readings by this rule, so the engine gets them on the same
// terms.
ByFirstColorSpace displayValues() {
    return ByFirstColorSpace(ColorValue::displayMeasurementColorSpaces());
}

// An array of colours that the engine made.
struct EngineColors {
    ~EngineColors() { YKReleaseChart(colors, count); }

    _YKColor** colors = nullptr;
    // Marks a count that the engine hasn't filled in; getDisplayTargetPreview treats a negative
    // one as a failure.
    int count = -1;
};

// The colour that a patch is to show, as the engine wants it for a better target.
YKCT::LabColorValue wantedLab(const Patch& patch) {
    YKCT::LabColorValue lab;
    ColorValue* value = nullptr;
    YKCT::SpectralColorValue* spectrum = nullptr;
    // A spectrum is preferred and converted for the illuminant and observer that a new Lab value
    // starts with. If there is none, or it won't yield a spectral value, the Lab target is taken
    // by its coordinates. A failed conversion is logged without trying Lab.
    if (patch.targetColor(YK_SPECTRAL, value) && value->toSpectral(spectrum)) {
        if (!spectrum->convertTo(lab, lab.illuminant(), lab.observer()))
            Logger::display().fail(QStringLiteral("Error converting spectral to labs"));
    } else if (patch.targetColor(YK_LAB, value)) {
        lab = YKCT::LabColorValue(value->coordinates());
    } else {
        Logger::display().fail(QStringLiteral("No Measurement data available in measurement patches"));
    }
    // Even a patch without a usable target gives a value, so the caller's list keeps one entry for
    // each patch.
    return lab;
}

} // namespace

// The caller owns the object and gives it back through releaseDisplayProfileObject.
_YKDisplayProfileObject* DisplayProfileWrapper::createDisplayProfileObject(_YKProfileParams* params) {
    if (!params) {
        Logger::display().fail(QStringLiteral("Cannot init display profile object with NULL params reference."));
        return nullptr;
    }
    RFStatus error = YK_OK;
    _YKDisplayProfileObject* object = YKDisplayProfileObjectRefCreate(params, &error);
    if (object && error == YK_OK)
        return object;
    Logger::display().fail(QStringLiteral("Failed to init display profile object. Error Code: %1").arg(error));
    // The engine may return an object along with an error. The caller only sees null, so it has to
    // be released here.
    releaseDisplayProfileObject(object);
    return nullptr;
}

void DisplayProfileWrapper::releaseDisplayProfileObject(_YKDisplayProfileObject* object) {
    YKDisplayProfileObjectRefRelease(object);
}

bool DisplayProfileWrapper::setDisplayParameters(_YKDisplayProfileObject* object, _YKProfileParams* params) {
    if (!object || !params)
        return Logger::display().fail(QStringLiteral("Bad Parameters."));
    return YKDisplayProfileObjectModifyParameters(object, params) == YK_OK;
}

// --- Targets

bool DisplayProfileWrapper::getDisplayTargetPreview(_YKDisplayProfileObject* object, bool second,
                                                    QList<Patch>& targets) {
    if (!object)
        return Logger::display().fail(QStringLiteral("Bad Parameters."));
    EngineColors preview;
    RFStatus error = YK_OK;
    preview.colors = YKDisplayProfileObjectGetTargetPreview(object, &preview.count, second, &error);
    // Checked before the pointer, so that an engine error is logged with its code. A null array
    // without an error just answers false below.
    if (preview.count < 0 || error != YK_OK)
        return Logger::display().fail(QStringLiteral("Failed to get display target. Error Code: %1").arg(error));
    if (!preview.colors)
        return false;
    return YKCT::PatchVec(targets).ykAddTargets(preview.colors, preview.count) ||
           Logger::display().fail(QStringLiteral("Failed append display target"));
}

bool DisplayProfileWrapper::getTargetLuminance(_YKDisplayProfileObject* object, double value, double* luminance) {
    if (!object)
        return Logger::display().fail(QStringLiteral("Bad Parameters."));
    return YKDisplayProfileObjectGetTargetLuminance(object, value, luminance) == YK_OK;
}

// Sends one wanted colour for each patch and expects one better target for each in return, in an
// array that comes without a count.
QList<Patch> DisplayProfileWrapper::getOptimizedTargetForMeasuredColors(_YKDisplayProfileObject* object,
                                                                        QList<Patch>& patches) {
    if (!object) {
        Logger::display().fail(QStringLiteral("Bad Parameters."));
        return {};
    }
    std::vector<YKCT::LabColorValue> labs; // own the engine colours below
    for (const Patch& patch : std::as_const(patches))
        labs.push_back(wantedLab(patch));
    // Made only once labs is complete, because growing that vector could move the values whose
    // engine colours are collected here. From here on labs must stay unchanged until the engine
    // has answered.
    const std::vector<_YKColor*> wanted(labs.begin(), labs.end());

    EngineColors optimized;
    RFStatus error = YK_OK;
    optimized.colors = YKDisplayProfileObjectGetTargetForColors(object, wanted.data(), int(wanted.size()), &error);
    // 30 patches give 30 wanted colours, so a returned array is taken to hold 30. Set before the
    // status check because EngineColors needs the count to release the array on the early return
    // too.
    optimized.count = optimized.colors ? int(wanted.size()) : 0;
    if (!succeeded(error, "Failed to get optimized display target. Error Code: %1"))
        return {};

    QList<Patch> targets;
    // A failure here is logged but the list is still returned, so the caller has to compare its
    // size with that of the patches.
    if (optimized.colors && !YKCT::PatchVec(targets).ykAddTargets(optimized.colors, optimized.count))
        Logger::display().fail(QStringLiteral("Error adding optimize display target colors"));
    return targets;
}

// --- Measurements

bool DisplayProfileWrapper::setDisplayMeasurements(_YKDisplayProfileObject* object, _YKProfileParams*,
                                                   QList<Patch>& patches) {
    if (!object || patches.isEmpty())
        return Logger::display().fail(QStringLiteral("Bad Parameters."));
    YKCT::PatchVec all(patches);
    QVector<_YKColor*> targets;
    // The engine pairs the RGB target of a patch with its reading by index. Both arrays are sent
    // with the one count patches.size(), so each needs an entry for every patch.
    if (!all.ykTargets(YK_RGB, targets))
        return Logger::display().fail(QStringLiteral("No RGB data available in patch list patches"));
    QVector<_YKColor*> measurements;
    // Emissive readings only: a patch measured in another mode doesn't count as measured here.
    if (!all.ykMeasurements(IlluminationMode_Emissive, displayValues(), measurements))
        return Logger::display().fail(QStringLiteral("No XYZ or Spectral data available in measurement patches"));
    return succeeded(
        YKDiplayProfileObjectSetPatches(object, targets.constData(), measurements.constData(), patches.size()),
        "YKDiplayProfileObjectSetPatches returned error code: %1");
}

bool DisplayProfileWrapper::setFlareMeasurements(_YKDisplayProfileObject* object, _YKProfileParams*,
                                                 QVector<YKCT::MeasuredColorValue*> values, double ambientLux) {
    if (!object || values.isEmpty())
        return Logger::display().fail(QStringLiteral("Bad Parameters."));
    QVector<_YKColor*> colors;
    for (const YKCT::MeasuredColorValue* measured : std::as_const(values)) {
        ColorValue* value = nullptr;
        // One flare value in neither form ends the call before the engine has received any of
        // them.
        if (!measured->colorValue(displayValues(), value))
            return Logger::display().fail(QStringLiteral(
                "YKDiplayProfileObjectAddFlareMeasurements: Not XYZ or Spectral flare measurement found"));
        // Adds an engine colour pointer, by way of the value's own conversion, so the measured
        // values have to last until the call below.
        colors.append(*value);
    }
    return succeeded(YKDiplayProfileObjectAddFlareMeasurements(object, colors.constData(), colors.size(), ambientLux),
                     "YKDiplayProfileObjectAddFlareMeasurements returned error code: %1");
}

// --- The profile

bool DisplayProfileWrapper::buildDisplayProfile(_YKDisplayProfileObject* object) {
    if (!object)
        return Logger::display().fail(QStringLiteral("Bad Parameters."));
    return succeeded(YKDiplayProfileObjectBuildProfile(object),
                     "YKDiplayProfileObjectBuildProfile returned Error Code: %1");
}

// Runs a real build and translates its status, so it has the cost and the effects of
// buildDisplayProfile but leaves the log alone.
QString DisplayProfileWrapper::refusal(_YKDisplayProfileObject* object) {
    switch (YKDiplayProfileObjectBuildProfile(object)) {
    // These three codes share one text because the remedy is the same: measure again.
    case YK_TARGET_DATA_INVALID:
    case YK_PATCHES_VARY:
    case YK_WHITE_DARKER_THAN_PATCHES:
        return tr("The readings contradict each other: no one display can have shown them. The instrument may have "
                  "slipped, or the display went dark or changed its brightness. Please measure again.");
    case YK_NO_WHITE_PATCH:
        return tr("White is not among the patches. Please choose another patch set and measure again.");
    case YK_NOT_SUPPORTED:
        return tr("A matrix can't describe the colors of this display. Please choose a table-based profile in the "
                  "profile settings.");
    case YK_WHITE_POINT_ERROR:
        return tr("The display can't show the chosen white point.");
    // YK_OK ends up here, and so does a code that has no text above. To learn whether the build
    // worked, use the answer of buildDisplayProfile.
    default:
        return {};
    }
}

bool DisplayProfileWrapper::saveDisplayProfile(_YKDisplayProfileObject* object, const QString& text,
                                               const QString& path) {
    if (!object)
        return Logger::display().fail(QStringLiteral("Bad Parameters. NULL Display profile object."));
    // Both converted strings are kept in named handles because they are tested first and then have
    // to last through the saving.
    const EngineText engineDocument = engineText(text);
    const EngineText enginePath = engineText(path);
    if (!engineDocument || !enginePath)
        return Logger::display().fail(QStringLiteral("Bad Parameters"));
    return succeeded(YKDisplayProfileObjectSaveProfile(object, engineDocument.get(), enginePath.get()),
                     "YKDisplayProfileObjectSaveProfile returned Error Code: %1");
}

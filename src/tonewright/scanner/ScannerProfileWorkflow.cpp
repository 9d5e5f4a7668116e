/*
 * Keeps the colours of one scan, pairs them with those of a reference and has the refrax engine
 * build a scanner profile from the pairs. setScannedColors fills the list of scanned patches,
 * setMeasurements puts a paired list beside it, and createScannerProfile hands the paired one to
 * the engine. The scanned list stays free of measurements, so that another reference can start
 * afresh or the present one be dropped. A build leaves behind statistics, advice and a mark for
 * overexposure, which are read once it has ended.
 */
#include "scanner/ScannerProfileWorkflow.h"

#include "colour/EngineHandles.h"
#include "colour/PatchVec.h"
#include "colour/RgbColorValue.h"
#include "engine/EngineCall.h"
#include "foundation/ChromaforgeSettings.h"
#include "scanner/TargetImage.h"
#include "vocabulary/Provided.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/colour.h>
#include <refrax/scanner.h>

#include <QFile>

using YKCT::Patch;

namespace {

// The first finding above its limit gives the advice.
constexpr struct {
    double (*finding)(_YKProfileInputParams*, RFStatus*);
    // Must be exceeded: a highlight figure of exactly 10 passes, 10.1 doesn't.
    double limit;
    // Only marked for translation here; showScanResults translates it and puts the program's name
    // in for %1. The context must stay the name of that class, or tr won't find the text.
    const char* text;
} advice[] = {
    {YKProfileInputParamsGetHighlightClipPercent, 10,
     QT_TRANSLATE_NOOP("ScannerProfileWorkflow",
                       "%1 has detected a problem in your scan's highlight areas. Please verify that the scan was done "
                       "with no automatic color or exposure correction and rescan.")},
    {YKProfileInputParamsGetShadowClipPercent, 17,
     QT_TRANSLATE_NOOP("ScannerProfileWorkflow",
                       "%1 has detected a problem in your scan's shadow areas. Please verify that the scan was done "
                       "with no automatic color or exposure correction and rescan.")},
    {YKProfileInputParamsGetNeutralRampBumps, 6,
     QT_TRANSLATE_NOOP(
         "ScannerProfileWorkflow",
         "%1 has detected a problem in your scan. Please check the orientation of your scan and make sure the entire "
         "IT8 target, including the gray scale at the bottom, is part of your scanned image.")},
    {YKProfileInputParamsGetInitialDeltaE, 6,
     QT_TRANSLATE_NOOP("ScannerProfileWorkflow",
                       "%1 has detected a problem with your scan's color accuracy. Please verify that the scan was "
                       "with color management and automatic color correction turned off and that you selected the "
                       "correct reference file for your IT8 target.")},
    {YKProfileInputParamsGetMaximumInitialDeltaE, 45,
     QT_TRANSLATE_NOOP("ScannerProfileWorkflow",
                       "%1 has detected a color accuracy problem with one or more of your IT8 patches. Please verify "
                       "that the scan was done with color management and automatic color correction turned off.  Also, "
                       "examine your IT8 target for scratches, fingerprints, or damage.")},
};

// No scanner is so far from curves and a matrix: these patches are not the ones that the reference describes.
constexpr double mismatchDeltaE = 15;
constexpr const char* mismatchAdvice =
    QT_TRANSLATE_NOOP("ScannerProfileWorkflow",
                      "%1 has detected that the scanned patches don't match the reference file. Please check the crop "
                      "marks, that the scan is neither mirrored nor upside down, and that the reference file is the "
                      "one for your target.");

// Rows are tried from the top, so their order is their rank: with highlights at 12 and an initial
// delta E of 8, the advice is about the highlights. Null means that no finding is above its limit.
const char* adviceFor(_YKProfileInputParams* params) {
    const auto found =
        std::ranges::find_if(advice, [=](const auto& row) { return row.finding(params, nullptr) > row.limit; });
    return found == std::end(advice) ? nullptr : found->text;
}

ScannerProfileWorkflow::Statistics statisticsOf(_YKInputProfile* profile) {
    ScannerProfileWorkflow::Statistics figures;
    ENGINE_CALL(YKInputProfileGetAverageDeltaEAll, profile, &figures.averageDeltaE);
    ENGINE_CALL(YKInputProfileGetAverageDeltaECMC, profile, &figures.averageCmcDeltaE);
    ENGINE_CALL(YKInputProfileGetAverageDeltaEInGamut, profile, &figures.averageGamutDeltaE);
    ENGINE_CALL(YKInputProfileGetAverageDeltaECMCInGamut, profile, &figures.averageGamutDeltaECMC);
    double inside = 0, outside = 0;
    ENGINE_CALL(YKInputProfileGetPercentInAndOutGamut, profile, &inside, &outside);
    // Divided by the sum of both, so it is a percentage whatever the unit of the two figures: 180
    // inside and 60 outside give 100 * 180 / 240 = 75.
    figures.percentageInGamut = 100 * inside / (inside + outside);
    return figures;
}

// The three lists must belong together: one colour in rgb and lab for each patch, and two numbers
// in places, row before column. Patch 3 finds its own at places[6] and places[7].
void logPatches(const QVector<_YKColor*>& rgb, const QVector<_YKColor*>& lab, const QVector<int>& places) {
    const auto textOf = [](_YKColor* color) {
        double values[3] = {};
        YKColorGetCoordinates(color, values);
        return QStringLiteral("%1\t%2\t%3").arg(values[0]).arg(values[1]).arg(values[2]);
    };
    Logger::scanner().message(QStringLiteral("ID\tR\tG\tB\t\tL\ta\tb\t\tRow\tColumn"));
    for (int i = 0; i < rgb.size(); ++i)
        Logger::scanner().message(QStringLiteral("(%1)\t%2\t\t%3\t\t%4\t%5")
                                      .arg(i)
                                      .arg(textOf(rgb[i]), textOf(lab[i]))
                                      .arg(places[2 * i])
                                      .arg(places[2 * i + 1]));
}

} // namespace

ScannerProfileWorkflow* WorkFlow::getScannerProfileInstance() {
    return instanceOf<ScannerProfileWorkflow>();
}

ScannerProfileWorkflow::ScannerProfileWorkflow(eWorkflowType type)
    : WorkFlow(type) {}

// The body runs before any member is destroyed, so the pages can still let go of a living model.
// There may be no pages at all, here as in initPrivate.
ScannerProfileWorkflow::~ScannerProfileWorkflow() {
    if (ScannerWorkflowPages* const pages = provided<ScannerWorkflowPages>())
        pages->workflowEnds(*_profileModel);
}

void ScannerProfileWorkflow::initPrivate() {
    // Read before the pages are told, so that they find the stored version when they show the new
    // workflow.
    profileVersion = ScannerIccProfileModel::storedProfileVersion();
    if (ScannerWorkflowPages* const pages = provided<ScannerWorkflowPages>())
        pages->workflowBegins(*_profileModel);
}

void ScannerProfileWorkflow::setTargetImage(std::unique_ptr<TargetImage> image) {
    _targetImage = std::move(image);
}

TargetImage* ScannerProfileWorkflow::currentImage() {
    const ScannerProfileWorkflow* const workflow = getScannerProfileInstance();
    return workflow ? workflow->targetImage() : nullptr;
}

// --- Patches

// Not rounded to 8 bits: in the shadows of a linear scan one such step is several units of lightness.
void ScannerProfileWorkflow::setScannedColors(const QList<QColor>& colors) {
    _scannedPatches.clear();
    for (const QColor& color : colors) {
        Patch patch;
        // The size before the patch is appended, which numbers the patches 0, 1, 2 and so on in
        // the order of the colours.
        patch.setIndex(_scannedPatches.size());
        // A red of 0.002 becomes 0.51 here, where whole steps would make it 0 or 1.
        patch.addTargetColor(YKCT::RgbColorValue(255 * color.redF(), 255 * color.greenF(), 255 * color.blueF()));
        _scannedPatches += patch;
    }
    // Replaces the paired list too. Measurements from an earlier reference are gone with it, and
    // the reference has to be applied again.
    _patches = _scannedPatches;
    _profileModel->onTestChartInfoUpdated();
}

// Both lists, or forgetMeasurements would bring the cleared colours back.
void ScannerProfileWorkflow::clearTargetColors() {
    YKCT::PatchVec(_scannedPatches).clearTargets();
    YKCT::PatchVec(_patches).clearTargets();
}

bool ScannerProfileWorkflow::setMeasurements(QList<Patch> scanned, const QList<Patch>& reference) {
    if (scanned.size() != reference.size()) {
        msgError(
            QStringLiteral("Reference file specifies %1 colors.\nTarget scan specifies %2 colors.\n\nSizes must agree.")
                .arg(reference.size())
                .arg(scanned.size()));
        return false;
    }
    // Works on the caller's copy. Should the tenth reference patch lack a colour, the first nine
    // have been written to that copy only, and _patches is still the old list.
    for (int i = 0; i < scanned.size(); ++i) {
        if (YKCT::MeasuredColorValue* color = nullptr; !reference[i].measuredColorByIndex(0, color)) {
            msgError(QStringLiteral("Measured color not found in reference file."));
            return false;
        }
        // Takes over all measurements of the reference patch, while the scanned patch keeps its
        // own colour, index and place.
        scanned[i].setMeasuredColor(reference[i].measurements());
    }
    _patches = scanned;
    _profileModel->onTestChartInfoUpdated();
    return true;
}

void ScannerProfileWorkflow::forgetMeasurements() {
    // Restores count and order as well, in case the reference had left patches out.
    _patches = _scannedPatches;
    _profileModel->onTestChartInfoUpdated();
}

void ScannerProfileWorkflow::loadLastReferenceFileBasedOnTarget(eScannerTargetType type) {
    // The type must be a known one, as the result of the lookup is used unchecked.
    const ScannerTarget& target = *ScannerTarget::find(type);
    // Stays empty for targets outside the Swatchbay family, so without a stored choice their path
    // is empty and the reference is reset.
    QString installed;
    if (target.family == ScannerTarget::Swatchbay)
        installed = WorkspaceUtilities::getScannerReferenceFilesPath(type) +
                    (type == ScannerTargetType_Swatchbay24 ? "/Swatchbay24.txt" : "/SwatchbaySG.txt");
    const QString path = ChromaforgeSettings::getInstance()->value(target.referenceKey, installed).toString();
    // A missing installed file is passed over quietly. A file that the user chose and that has
    // since gone is still tried, so that the log tells why there is no reference.
    if (path.isEmpty() || (path == installed && !QFile::exists(path))) // none was chosen yet
        return _referenceModel.reset();
    if (QString error; !_referenceModel.setReferenceFile(path, error)) {
        Logger::scanner().fail(error);
        _referenceModel.reset();
    }
}

bool ScannerProfileWorkflow::hasTargetColor() {
    return YKCT::PatchVec(_patches).hasTargetColor(YK_RGB);
}

bool ScannerProfileWorkflow::hasMeasuredColor() {
    const YKCT::PatchVec patches(_patches);
    return patches.hasMeasuredColor(YKCT::ByFirstColorSpace(YK_SPECTRAL)) ||
           patches.hasMeasuredColor(YKCT::ByFirstColorSpace(YK_LAB));
}

// --- The profile

bool ScannerProfileWorkflow::createScannerProfile(const QString& path, int& status) {
    // Cleared before anything can fail, so that a failed build doesn't show the figures or advice
    // of the one before.
    _statistics.reset();
    _advice = nullptr;
    _isOverexposed = false;
    QList<Patch> own = _patches;
    own.detach(); // the engine's colours belong to these, which no page draws meanwhile
    YKCT::PatchVec patches(own);
    QVector<_YKColor*> lab, rgb;
    if (!patches.ykMeasurementsByIndex(0, YKCT::ByFirstColorSpace(YK_LAB), lab) || !patches.ykTargets(rgb))
        return Logger::scanner().fail(QStringLiteral("The patches lack their RGB or L*a*b* values."));
    QVector<int> places;
    for (const Patch& patch : std::as_const(own))
        places << patch.location().row - 1 << patch.location().column - 1;
    logPatches(rgb, lab, places);

    // Gives up by throwing EngineFailure; the unique_ptrs release the engine's objects on that way
    // out too.
    const auto build = [&] {
        const std::unique_ptr<_YKProfileInputParams, decltype(&YKProfileInputParamsRelease)> params(
            ENGINE_CALL(YKProfileInputParamsCreate), YKProfileInputParamsRelease);
        ENGINE_CALL(YKProfileInputParamsSetProfileVersion, params.get(),
                    IccProfileVersionTypes::convertToYKProfileVersion(profileVersion));
        const EngineText file = engineText(path);
        // The type depends on the number of patches, because a reference may have left fewer than
        // were scanned.
        const int count = own.size(), type = _targetImage->target().ykTargetType(count);
        const std::unique_ptr<_YKInputProfile, decltype(&YKInputProfileRelease)> profile(
            type == ScannerTarget::GenericEngineType
                ? YKProfileScannerGenericCreate(lab.data(), rgb.data(), count, count, places.data(), places.data(),
                                                params.get(), file.get(), &status)
                : YKProfileScannerCreate(type, lab.data(), rgb.data(), count, count, params.get(), file.get(), &status),
            YKInputProfileRelease);
        // Read before the status is judged, so that a failed build can still tell the user what is
        // wrong with the scan. The findings lie in params, which is released when the lambda ends.
        _advice = adviceFor(params.get());
        // Overexposure isn't a failure: the profile is kept, and showScanResults warns later.
        if (!profile || (status != YK_OK && status != YK_SCAN_OVEREXPOSED))
            throw EngineFailure(QStringLiteral("Failed to create profile. Error = %1").arg(status));
        // Stricter than the advice above, which leaves the profile in place. An initial delta E of
        // 12 passes here; 16 removes the file, replaces the advice by the one about a mismatch and
        // makes the build fail.
        if (const double error = YKProfileInputParamsGetInitialDeltaE(params.get(), nullptr); error > mismatchDeltaE) {
            QFile::remove(path);
            _advice = mismatchAdvice;
            status = YK_TARGET_DATA_INVALID;
            throw EngineFailure(QStringLiteral("Scan and reference differ by %1 delta E.").arg(error));
        }
        _isOverexposed = status == YK_SCAN_OVEREXPOSED;
        _statistics = statisticsOf(profile.get());
    };
    return completed(QStringLiteral("Failed to create profile."), build, Logger::scanner());
}

QString ScannerProfileWorkflow::showScanResults() const {
    const QString program = QCoreApplication::applicationName();
    // Advice takes precedence: if there is any, the warning about overexposure isn't shown.
    if (_advice)
        return tr(_advice).arg(program);
    if (_isOverexposed)
        msgWarning(tr("%1 has detected that the scanned target might be overexposed. To improve results, please rescan "
                      "the target under improved lighting conditions.")
                       .arg(program));
    return {};
}

/*
 * Keeps the record of a display check and decides whether the display can be checked at all.
 * Choosing another display resets the patches, and new reference patches clear the readings, so
 * that results don't stand beside something they weren't measured for. setReadings() turns the
 * instrument's XYZ into L*a*b* with the luminance and the adaptation matrix of the display's
 * profile. The profile can change at any time, so objection() compares it again with the one that
 * was chosen.
 */
#include "display/verification/DisplayQAModel.h"

#include "colour/ColorToolsLogger.h"
#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/XYZColorValue.h"
#include "display/measurement/DisplayUtility.h"
#include "display/measurement/Readings.h"
#include "engine/EngineCall.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3DisplayMeasurementFile.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/DisplaySelector.h"
#include "records/TestChartInfo.h"
#include "vocabulary/DisplayInfo.h"

#include <QFileInfo>

#include <cmath>

using namespace YKCT;

namespace {

// A profile may be of the display as it looks in the room's light, which an instrument on the glass doesn't see.
XYZColorValue veilIn(const QString& profile) {
    constexpr int displayLog = 1;
    DisplayProfileOptionsInfo options;
    DisplayMeasurementInfo measurements;
    // A profile from which no measurements can be read gets a veil of zero, which leaves the
    // readings as they are.
    const bool isRead =
        Cxf3DisplayMeasurementFile(ColorToolsLogger::getStream(displayLog))
            .loadDisplayInfoFromProfile(profile, options, measurements, WorkflowStep_DisplayMeasurement);
    return isRead ? Readings::veil(measurements) : XYZColorValue(0, 0, 0);
}

} // namespace

void DisplayQAModel::initiateWorkflow() {
    _record.reset();
    WorkflowSettings::getInstance()->setNeedToClearCalibration(true);
}

// --- The display

bool DisplayQAModel::isOther(const DisplayInfo& display) const {
    // The profile is compared by its sum() and not by its path: another one under the same name
    // makes the display a different one.
    return _record.displayName != display.displayName || _record.displayIndex != display.displayId ||
           _record.displayProfile.sum() != DisplayUtility::profileOf(display.displayId).sum() ||
           _record.displayHardwareId != display.hardwareId;
}

bool DisplayQAModel::setDisplaySelected(const DisplayInfo& display) {
    // Has to be asked before the record is overwritten, or it would compare the display with
    // itself.
    const bool wasOther = isOther(display);
    _record.displayName = display.displayName;
    _record.displayIndex = display.displayId;
    _record.displayHardwareId = display.hardwareId;
    _record.displaySerialNumber = display.serialNumber;
    _record.displayManufacturerId = display.manufacturerId;
    _record.displayProfile = DisplayUtility::profileOf(display.displayId);
    const QString& profile = _record.displayProfile.path();
    // setReadings() needs both tags later. Finding out now saves the user a run that couldn't be
    // evaluated.
    _record.canQA = !profile.isEmpty() && RefraxSDKWrapper::containsLumiTag(profile) &&
                    RefraxSDKWrapper::containsChadTag(profile) &&
                    RefraxSDKWrapper::isProfileCreatedByChromaforge(profile);
    // Choosing the same display with the same profile again keeps the patches and readings.
    if (wasOther)
        _record.resetPatches();
    return wasOther;
}

// Monitors are exchanged and profiles assigned at any time.
QString DisplayQAModel::objection() const {
    const int index = _record.displayIndex;
    // An empty text means no objection. A display that qualified is looked up again here, for its
    // presence and its profile; one that didn't gets the reason from what was recorded when it was
    // chosen.
    if (_record.canQA) {
        const bool isAsChosen = DisplaySelector::getInstance()->find(index) &&
                                DisplayUtility::profileOf(index).sum() == _record.displayProfile.sum();
        return isAsChosen ? QString() : tr("The display or its profile has changed. Please choose the display again.");
    }
    if (_record.displayProfile.isEmpty())
        return tr("No active profile was found for the display selected. Please profile your display and try again.");
    return tr("The active profile (%1) does not meet the criteria for Display QA. Please create a new profile in order "
              "to QA your display.")
        .arg(_record.displayProfilePath());
}

QString DisplayQAModel::profileTitle() const {
    return _record.displayProfile.isEmpty() ? tr("(No active profile)")
                                            : QFileInfo(_record.displayProfilePath()).completeBaseName();
}

// --- The reference

void DisplayQAModel::setReferencePatches(const QString& name, const QList<Patch>& patches) {
    _record.referenceFile = name;
    _record.referencePatches = patches;
    // Readings belong to the patches by index, and would be set beside the wrong ones.
    clearReadings();
}

// Such a file knows device values of one kind, and colours as those of a print.
bool DisplayQAModel::saveMeasurements(const QString& path) const {
    QList<Patch> patches;
    for (const Patch& reference : std::as_const(_record.referencePatches)) {
        ColorValue* target = nullptr;
        MeasuredColorValue* color = nullptr;
        // What is saved is the reference's own colour, not a reading of the display. One patch
        // without RGB values or without a colour ends it before a file is opened.
        if (!reference.targetColor(YK_RGB, target) || !reference.measuredColorByIndex(0, color))
            return Logger::general().fail(QStringLiteral("No measurement patches available: %1").arg(path));
        auto* const printed = new MeasuredColorValue(*color); // becomes the patch's
        // Changed on the copy, so that the record's patch keeps its own condition.
        printed->setMeasurementCondition(IlluminationMode_M2);
        patches += Patch();
        patches.last().addTargetColor(*target);
        patches.last().addMeasuredColor(printed);
    }
    TestChartInfo chart;
    chart.colorSpace = TestChartColorSpace_RGB;
    chart.setTestChartPatches(patches, PatchCollection::PATCHES_CORE);
    bool isSaved = false;
    // Two things can fail: the call as a whole, and save(), which reports by its result. The order
    // matters, as isSaved is set inside the call.
    return completed(QStringLiteral("Could not save file, error opening file: %1").arg(path),
                     [&] { isSaved = Cxf3MeasurementFile::factory(path, true, CxfRelease_1_1)->save(chart); }) &&
           isSaved;
}

// --- Measuring

// Whoever starts a run for a profile that has changed meanwhile is told so, see objection().
bool DisplayQAModel::canMeasure() const {
    return _record.canQA && !_record.referencePatches.isEmpty();
}

// Returns the reason for a refusal, or an empty text. There must be at least as many readings as
// reference patches, in the same order.
QString DisplayQAModel::setReadings(const QList<XYZColorValue>& readings) {
    const QString profile = _record.displayProfilePath();
    QList<double> luminance, adaptation;
    if (!RefraxSDKWrapper::getLumiTagFromProfile(profile, luminance))
        return tr("Failed to read the Luminance tag from the display profile - %1.").arg(profile);
    if (!RefraxSDKWrapper::getChromaticAdaptationMatrixFromProfile(profile, adaptation))
        return tr("Failed to read the chromatic adaptation matrix from the display profile - %1.").arg(profile);
    // Asked after both tags have been read and before the record is touched: a profile changed
    // during the run is refused with the record as it was.
    if (const QString reason = objection(); !reason.isEmpty())
        return reason;
    _record.luminanceXYZ = luminance.toVector();
    _record.chromaticAdaptationMatrix = adaptation.toVector();

    XYZColorValue white(_record.luminanceXYZ);
    const XYZColorValue veil = veilIn(profile);
    // A copy, so that the targets and the order of the reference are kept. It goes into the record
    // only when every reading has been converted; one that can't be used leaves the former
    // measured patches.
    QList<Patch> measured = _record.referencePatches;
    for (int i = 0; i < measured.size(); ++i) {
        const XYZColorValue& reading = readings.at(i);
        // The veil counts for the L*a*b* only: a reading with Y = 0.3 and a veil of 0.5 are
        // converted as 0.8, while the XYZ stored below stays at 0.3.
        XYZColorValue seen(reading.X() + veil.X(), reading.Y() + veil.Y(), reading.Z() + veil.Z());
        LabColorValue lab;
        // One test for three values: a NaN or an infinity in one of them makes the sum not finite.
        if (!seen.convertToD50(lab, white, _record.chromaticAdaptationMatrix) ||
            !std::isfinite(lab.L() + lab.a() + lab.b()))
            return tr("The reading cannot be used.");
        // The copy still carries the reference's colours, which would otherwise pass for readings.
        measured[i].clearMeasurements();
        // L* ends at 100: a patch that comes out at 100.8 is stored as 100, with a* and b*
        // unchanged.
        measured[i].addMeasuredColor(IlluminationMode_Emissive,
                                     new LabColorValue(std::min(lab.L(), 100.), lab.a(), lab.b()));
        measured[i].setMeasuredColor(IlluminationMode_Emissive, new XYZColorValue(reading));
    }
    _record.measuredPatches = measured;
    return {};
}

/*
 * Keeps a display's measurements in step with the options that describe it, through loading,
 * saving and measuring. A load writes straight into both, then afterLoading() settles the display
 * and the monitor's setting, the engine takes the data, and signals tell the pages. A run is
 * framed by keepFormer() and then dropFormer() or putBackFormer(); announceMeasured() closes a
 * successful one and notes which monitor setting its readings hold for. Options and measurements
 * are references that must outlive the model.
 */
#include "display/measurement/DisplayMeasurementModel.h"

#include "colour/ColorToolsLogger.h"
#include "colour/PatchVec.h"
#include "colour/ProfilesDirectory.h"
#include "display/measurement/BaseDisplayController.h"
#include "display/measurement/Readings.h"
#include "display/measurement/ShownWhite.h"
#include "engine/DisplayProfileWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3DisplayMeasurementFile.h"
#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "records/CalibratedMonitors.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/DisplayProfileUtil.h"
#include "records/DisplaySelector.h"
#include "workflow/WorkflowModel.h"

#include <QFileInfo>

#include <algorithm>
#include <cmath>

namespace {

constexpr int DisplayLog = 1;

LogStream* displayLog() {
    return YKCT::ColorToolsLogger::getStream(DisplayLog);
}

// Measurements hold for the display that they were made on, and for no other. Of two equal ones either may have the
// name by now. Null when it isn't connected.
const DisplayInfo* measuredDisplay(const DisplayProfileOptionsInfo& options, const QList<DisplayInfo>& displays) {
    // The hardware id decides if the options have one, and the name only if they don't. A known id
    // that isn't connected gives null, even with a display of the same name present.
    const bool isUnitKnown = !options._displayHardwareId.isEmpty();
    const auto place = std::find_if(displays.cbegin(), displays.cend(), [&](const DisplayInfo& display) {
        return isUnitKnown ? display.hardwareId == options._displayHardwareId
                           : display.displayName == options._displayName;
    });
    return place == displays.cend() ? nullptr : &*place;
}

// Where the monitor can't be asked: the profile that goes with the calibration knows its white.
bool contradictsProfile(const YKCT::XYZColorValue* white, int display, const QString& calibration) {
    constexpr double tolerance = 0.1; // for another instrument, and for lamps that are still warming up
    const QString profile = ProfilesDirectory::getInstance()->getCurrentProfilePath(display);
    QList<double> own;
    // Each condition guards the next: the profile counts only if it names this very calibration,
    // and own[1], its Y, is read only when there are three values. With 120 in the profile the
    // limit is 12, so a reading of 131 agrees and one of 133 contradicts. A missing white or tag
    // contradicts nothing.
    return white && DisplayProfileUtil::monitorCalibration(profile) == calibration &&
           RefraxSDKWrapper::getLumiTagFromProfile(profile, own) && own.size() == 3 &&
           std::abs(white->Y() - own[1]) > tolerance * own[1];
}

} // namespace

DisplayMeasurementModel::DisplayMeasurementModel(DisplayProfileOptionsInfo& options,
                                                 DisplayMeasurementInfo& measurements)
    : _options(options)
    , _measurements(measurements) {}

DisplayMeasurementModel::~DisplayMeasurementModel() = default;

bool DisplayMeasurementModel::isMeasured() const {
    return _measurements.hasMeasuredColor(DisplayPatchType_Default) &&
           _measurements.hasMeasuredColor(DisplayPatchType_Optimization);
}

bool DisplayMeasurementModel::saveMeasurementsToFile(const QString& path) {
    return Cxf3DisplayMeasurementFile(displayLog()).saveDisplayInfo(_options, _measurements, path, true);
}

bool DisplayMeasurementModel::loadMeasurements(const QString& path) {
    return Cxf3DisplayMeasurementFile(displayLog())
               .loadDisplayInfo(path, _options, _measurements, WorkflowStep_DisplayMeasurement) &&
           takeLoaded(path);
}

bool DisplayMeasurementModel::loadMeasurementsFromProfile(const QString& path) {
    return Cxf3DisplayMeasurementFile(displayLog())
               .loadDisplayInfoFromProfile(path, _options, _measurements, WorkflowStep_DisplayMeasurement) &&
           takeLoaded(path);
}

// What putBackFormer() needs to undo a run. The options are of the base type, so only that part of
// DisplayProfileOptionsInfo is copied and later assigned back.
struct DisplayMeasurementModel::Former {
    DisplayProfileOptions options;
    bool isMeasured;
    QVector<YKCT::MeasuredColorValue*> flare;
    QMap<eDisplayPatchType, QList<YKCT::Patch>> patches = {};
};

void DisplayMeasurementModel::keepFormer() {
    _former = std::make_unique<Former>(Former{_options, isMeasured(), _measurements.getFlareMeasurements()});
    // Counts through the enum, so a patch type is kept only if its value lies between these two.
    for (int set = DisplayPatchType_Default; set <= DisplayPatchType_ImageExtracted; ++set)
        _former->patches[eDisplayPatchType(set)] = _measurements.getDisplayPatches(eDisplayPatchType(set));
}

bool DisplayMeasurementModel::dropFormer() {
    // Moving the pointer out empties _former: a second call returns false, and a later
    // putBackFormer() finds nothing to restore.
    const std::unique_ptr<Former> former = std::move(_former);
    return former && former->isMeasured;
}

bool DisplayMeasurementModel::putBackFormer() {
    const std::unique_ptr<Former> former = std::move(_former);
    // Readings of one display must not come back under the id of another. The former state is used
    // up even then.
    if (!former || former->options._displayId != _options._displayId)
        return false;
    static_cast<DisplayProfileOptions&>(_options) = former->options;
    _measurements.setFlareMeasurements(former->flare);
    for (const eDisplayPatchType set : former->patches.keys())
        _measurements.setDisplayPatches(set, former->patches[set]);
    // Follows the restored values, so it has to wait until options, flare and patches are in
    // place. The engine gets data only if the former measurement was complete.
    _options.initDisplayProfileObject();
    if (former->isMeasured)
        DisplayProfileWrapper::loadData(_options, _measurements, WorkflowModel::getWorkflowType());
    return true;
}

void DisplayMeasurementModel::findDisplay() {
    DisplaySelector* const selector = DisplaySelector::getInstance();
    if (_options._displayId != absentDisplay) // an earlier file doesn't say which it was
        return;
    const QList<DisplayInfo>& displays = selector->getDisplayList();
    if (const DisplayInfo* const display = measuredDisplay(_options, displays)) {
        selector->setCurrentDisplayIndex(display->displayId);
        return _options.setDisplay(*display);
    }
    selector->setCurrentDisplayIndex(absentDisplay);
    const OverrideCursor arrow(Qt::ArrowCursor);
    MessageBox::warning(
        nullptr, Customization::instance()->productName(),
        tr("The display \"%1\", which was measured, is not connected. A profile can be made, but none is "
           "installed.\n\nConnect the display and open the file again, or choose another display and "
           "measure that one.")
            .arg(_options._displayName));
}

// The display may be set differently by now than when this was measured.
void DisplayMeasurementModel::afterLoading() {
    findDisplay();
    QList<YKCT::Patch> patches;
    _measurements.getAllTypeDisplayPatches(patches);
    const YKCT::XYZColorValue* const white = Readings::ofGrey(patches, 255);
    // The reading of grey 255 serves as the white, and its rounded Y as the native luminance:
    // 119.6 gives 120. With no such reading it is -1.
    _options._nativeLuminance = white ? qRound(white->Y()) : -1;
    _options._areResultsOld = true;
    _options._ddcCalibrationDone = false;
    if (white && _options._monitorCalibration.isEmpty() && !_options._useLinearVideoLuts) // an earlier file
        _options._monitorCalibration = CalibratedMonitors::settingOf(*white);
}

bool DisplayMeasurementModel::takeLoaded(const QString& path) {
    // Comes first because it fills in options, such as the display and its calibration, that
    // loadData() is then given. The signals wait until the engine has accepted the data.
    afterLoading();
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    if (!DisplayProfileWrapper::loadData(_options, _measurements, type))
        return false;
    emit sgAnimateUpdate(isProjectorWorkflow(type) ? WorkflowStep_ProjectorMeasurement
                                                   : WorkflowStep_DisplayMeasurement);
    updateViewAndData(QFileInfo(path).completeBaseName());
    return true;
}

void DisplayMeasurementModel::updateViewAndData(const QString& title) {
    emit sgUpdateView();
    emit sgUpdateIndependentTitleString(title);
    emit sgDisplayMeasurementsUpdated(title);
}

void DisplayMeasurementModel::announceMeasured() {
    // Noted before the signal, so that whoever reacts to it already finds the setting in the
    // options.
    noteSetting();
    emit sgDisplayMeasurementsUpdated(defaultTitle());
}

// Which the readings are true for.
void DisplayMeasurementModel::noteSetting() {
    if (isProjectorWorkflow(WorkflowModel::getWorkflowType()))
        return;
    QList<YKCT::Patch> patches;
    _measurements.getAllTypeDisplayPatches(patches);
    const YKCT::XYZColorValue* const white = Readings::ofGrey(patches, 255);
    // Asked even without a white, since isAsCalibrated() also updates the setting and deals with a
    // display that looks turned. If it says no, the white itself yields the setting, which is then
    // held for this monitor and the preset it shows.
    if (isAsCalibrated(white) || !white)
        return;
    const QString& monitor = _options._displayHardwareId;
    _options._monitorCalibration = CalibratedMonitors::settingOf(*white);
    CalibratedMonitors::hold(monitor, CalibratedMonitors::shownPreset(monitor), _options._monitorCalibration);
}

// In tables of its own, by this run or by a former one. Its light drifts without anybody's doing, but such a monitor
// can tell how its controls are set.
bool DisplayMeasurementModel::isAsCalibrated(const YKCT::XYZColorValue* white) {
    QString& setting = _options._monitorCalibration;
    const QString& monitor = _options._displayHardwareId;
    const bool looksTurned =
        _options._isTurned && CalibratedMonitors::shownPreset(monitor) != DisplayProfileOptionsInfo::DisplayPreset_None;
    // Stands before the early return, so it applies even after a calibration by this very run.
    // lose() follows only when no calibration could be confirmed.
    if (looksTurned)
        ShownWhite::mistrust(_options);
    // The page empties the setting when a run begins, so a calibration found here comes from the
    // run itself.
    if (CalibratedMonitors::isCalibration(setting))
        return true;
    setting = CalibratedMonitors::shownSetting(monitor); // unless it has been changed
    BaseDisplayController* const controller = Customization::instance()->getDDCController();
    // The controller's answer counts if it has one, whichever way it goes. Without a controller,
    // or when it can't tell, the earlier calibration is believed only if nothing looks turned and
    // the profile's white doesn't contradict the reading.
    if (CalibratedMonitors::isCalibration(setting) &&
        (controller ? controller->hasControlsOf(setting) : std::nullopt)
            .value_or(!looksTurned && !contradictsProfile(white, _options._displayId, setting)))
        return true;
    if (looksTurned)
        ShownWhite::lose(_options);
    return false;
}

bool DisplayMeasurementModel::getUniformityPrimaryMeasurements(QVector<_YKColor*>& targets,
                                                               QVector<_YKColor*>& measured) {
    // The patches go into the member first, because the colours handed out must outlast the local
    // PatchVec. If the targets can't be had, measured isn't filled.
    _uniformityPatches = _measurements.getUniformityMeasurements();
    YKCT::PatchVec patches(_uniformityPatches);
    return !_uniformityPatches.isEmpty() && patches.ykTargets(YK_RGB, targets) &&
           patches.ykMeasurements(IlluminationMode_Emissive, YK_XYZ, measured);
}

#include "moc_DisplayMeasurementModel.cpp"

/*
 * Chooses the patches to measure for a display profile, stores their readings and turns them into
 * a profile. After start(), the caller alternates next() and take() until next() returns false; at
 * the end of the first list the engine builds a profile from it, which shapes the second list.
 * createProfile() then builds the final profile on a thread, and its end loads the new curves and
 * remembers the white they should give. setResults() compares later readings of the display with
 * that white. The settings and measurement records are held by reference, so changes made here are
 * seen by their other users.
 */
#include "display/measurement/DisplayMeasureTestPatchesModel.h"

#include "colour/ColorToolsLogger.h"
#include "colour/MeasuredColorValue.h"
#include "colour/RgbColorValue.h"
#include "colour/UVPrimeColorValue.h"
#include "desktop/Utilities.h"
#include "display/measurement/DisplayUtility.h"
#include "display/measurement/Readings.h"
#include "display/measurement/ShownWhite.h"
#include "engine/DisplayProfileWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3DisplayMeasurementFile.h"
#include "foundation/Logger.h"
#include "profile/CreateProfileThread.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/DisplayProfileUtil.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QScopedValueRollback>

#include <algorithm>
#include <cmath>

namespace {

// The second list joins the sets in this order, and setIterativeMeasurements() cuts it apart in
// the same order.
constexpr eDisplayPatchType IterativeSets[] = {DisplayPatchType_Optimization, DisplayPatchType_SpotColor,
                                               DisplayPatchType_ImageExtracted};

} // namespace

DisplayMeasureTestPatchesModel::DisplayMeasureTestPatchesModel(DisplayProfileOptionsInfo& options,
                                                               DisplayMeasurementInfo& measurements)
    : _options(options)
    , _measurements(measurements) {}

DisplayMeasureTestPatchesModel::~DisplayMeasureTestPatchesModel() = default;

int DisplayMeasureTestPatchesModel::getDisplayIndex() const {
    return _options._displayId;
}

bool DisplayMeasureTestPatchesModel::needsLuminance() const {
    return _options._useLinearVideoLuts && !_options.isNativeLuminance();
}

double DisplayMeasureTestPatchesModel::targetLuminance() const {
    return _options.targetLuminance();
}

// Where a matrix can't describe the display, this run's own profile has tables, which take longer. What the user wants
// is a question for the page that makes the profile.
_YKDisplayProfileObject* DisplayMeasureTestPatchesModel::profileObject() const {
    // The record's type is changed only for the length of this call; the rollback restores the
    // user's choice on return.
    const QScopedValueRollback<eDisplayProfileType> type(_options._profileType, _needsTables ? DisplayProfileType_Table
                                                                                             : _options._profileType);
    return _options.getDisplayProfileObject(WorkflowModel::getWorkflowType());
}

// --- The patches

void DisplayMeasureTestPatchesModel::start() {
    for (int set = DisplayPatchType_Default; set <= DisplayPatchType_ImageExtracted; ++set)
        _measurements.clearMeasurements(eDisplayPatchType(set));
    _options.initDisplayProfileObject();
    _options.setMeasured();
    _isSecondList = false;
    _needsTables = false;
    _hasFailed = false;
    _wasTurned = _options._isTurned;
    _error.clear();
    _measured = 0;
    prepareFirstList();
    // A preliminary total for the progress display, which prepareSecondList() replaces once the
    // second list is final.
    _count = _patches.size();
    for (const eDisplayPatchType set : IterativeSets)
        _count += _measurements.getDisplayPatches(set).size();
}

void DisplayMeasureTestPatchesModel::beginList(const QList<YKCT::Patch>& patches) {
    _patches = patches;
    _next = 0;
}

void DisplayMeasureTestPatchesModel::prepareFirstList() {
    QList<YKCT::Patch>& defaults = _measurements.getDisplayPatches(DisplayPatchType_Default);
    // A default set that is already in the record is measured as it is. Otherwise the engine
    // proposes both lists, the second one only as a forecast until the first has been read.
    if (defaults.isEmpty()) {
        DisplayProfileWrapper::getDisplayTargetPreview(profileObject(), false, defaults);
        QList<YKCT::Patch>& second = _measurements.getDisplayPatches(DisplayPatchType_Optimization);
        second.clear();
        DisplayProfileWrapper::getDisplayTargetPreview(profileObject(), true, second);
    }
    beginList(defaults);
}

// The engine knows the display by now, and what is worth measuring on it. A patch set of the user's own stays.
void DisplayMeasureTestPatchesModel::prepareSecondList() {
    QList<YKCT::Patch> chosen;
    QList<YKCT::Patch>& optimization = _measurements.getDisplayPatches(DisplayPatchType_Optimization);
    // The size decides whether the set counts as the engine's own: a set of 50 patches stays when
    // the engine proposes 40, while an empty set or one of 40 is replaced.
    if (DisplayProfileWrapper::getDisplayTargetPreview(profileObject(), true, chosen) &&
        (optimization.isEmpty() || chosen.size() == optimization.size()))
        optimization = chosen;
    improveTargets(DisplayPatchType_SpotColor);
    improveTargets(DisplayPatchType_ImageExtracted);

    QList<YKCT::Patch> patches;
    for (const eDisplayPatchType set : IterativeSets)
        patches += _measurements.getDisplayPatches(set);
    // What was read plus what is still to come: after 100 readings, a second list of 40 makes 140,
    // whatever the forecast was.
    _count = _measured + patches.size();
    beginList(patches);
    _isSecondList = true;
}

// What the display has to be sent to show these colours
void DisplayMeasureTestPatchesModel::improveTargets(eDisplayPatchType set) {
    QList<YKCT::Patch>& patches = _measurements.getDisplayPatches(set);
    if (patches.isEmpty())
        return;
    const QList<YKCT::Patch> better =
        DisplayProfileWrapper::getOptimizedTargetForMeasuredColors(profileObject(), patches);
    // Old and new targets are matched by position, so an answer of another length can't be used
    // and the old targets stay.
    if (better.size() != patches.size())
        return;
    for (int i = 0; i < patches.size(); ++i) {
        YKCT::ColorValue* rgb = nullptr;
        if (better[i].targetColor(YK_RGB, rgb))
            patches[i].setTargetColor(rgb);
    }
}

bool DisplayMeasureTestPatchesModel::next(YKCT::Patch& patch) {
    // At the end of the first list, finishList() may put the second one in its place and set _next
    // back to 0, so the patch below is then the first of the new list. The place moves on only in
    // take(); asking again before that gives the same patch.
    if (_next == _patches.size() && !finishList())
        return false;
    patch = _patches[_next];
    return true;
}

// Whether there are patches in another one.
bool DisplayMeasureTestPatchesModel::finishList() {
    // An empty list is a failure, as is one that can't be stored. The end of the second list also
    // returns false, but leaves _hasFailed unset, which is how the caller tells a finished run
    // from a failed one.
    _hasFailed = _patches.isEmpty() || !storeList();
    if (_hasFailed || _isSecondList)
        return false;
    // This has to be settled before the refusal is asked for, because profileObject() goes by
    // _needsTables: if the build isn't supported with the present type, the next line already asks
    // about a profile with tables.
    _needsTables = YKDiplayProfileObjectBuildProfile(profileObject()) == YK_NOT_SUPPORTED;
    _error = DisplayProfileWrapper::refusal(profileObject()); // nobody shall wait for a second list in vain
    _hasFailed = !_error.isEmpty();
    // _wasTurned dates from start(), before any reading of this run could change the record, so a
    // display that was already turned then isn't mistrusted here.
    if (_hasFailed && !_wasTurned)
        ShownWhite::mistrust(_options);
    if (_hasFailed)
        return false;
    prepareSecondList();
    // A second list without any patches ends the run as a failure too.
    _hasFailed = _patches.isEmpty();
    return !_hasFailed;
}

void DisplayMeasureTestPatchesModel::take(const YKCT::MeasuredColorValue& value) {
    _patches[_next].setMeasuredColor(new YKCT::MeasuredColorValue(value)); // becomes the patch's
    ++_next;
    ++_measured;
    if (_isSecondList || isProjectorWorkflow(WorkflowModel::getWorkflowType())) // or with new curves
        return;
    const QList<YKCT::Patch> last{_patches[_next - 1]}; // lives as long as its reading is needed
    // Only a reading that is found for grey level 255 settles the white; after other patches
    // nothing happens here.
    if (const YKCT::XYZColorValue* const white = Readings::ofGrey(last, 255))
        ShownWhite::settle(_options, *white);
}

bool DisplayMeasureTestPatchesModel::storeList() {
    return _isSecondList ? setIterativeMeasurements() : setDisplayMeasurements();
}

bool DisplayMeasureTestPatchesModel::setDisplayMeasurements() {
    // The record takes the readings before the engine does, and a refusal by either fails the
    // list.
    if (!_measurements.setDisplayMeasurements(DisplayPatchType_Default, _patches))
        return false;
    // Kept in whole units, so 249.6 becomes 250. It is set before the parameters and the engine
    // object are fetched from the same record.
    if (const YKCT::XYZColorValue* const white = Readings::ofGrey(_patches, 255))
        _options._nativeLuminance = qRound(white->Y());
    const EngineHandle<_YKProfileParams> params(_options.getProfileParamsRefCopy(WorkflowModel::getWorkflowType()));
    return DisplayProfileWrapper::setDisplayMeasurements(profileObject(), params.get(), _patches);
}

bool DisplayMeasureTestPatchesModel::setIterativeMeasurements() {
    int first = 0;
    for (const eDisplayPatchType set : IterativeSets) {
        // The sizes of the sets are the only marks in the joined list: with sizes 40, 0 and 10,
        // the sets get positions 0 to 39, nothing, and 40 to 49. So no set may change its size
        // between prepareSecondList() and here.
        const int size = _measurements.getDisplayPatches(set).size();
        if (size > 0 && !_measurements.setDisplayMeasurements(set, _patches.mid(first, size))) {
            Logger::display().error(sourceLocation(),
                                    QStringLiteral(" DisplayMeasureTestPatchesModel::setDisplayMeasurements(): Error "
                                                   "setting Display Iterative patch set."));
            return false;
        }
        first += size;
    }
    return true;
}

bool DisplayMeasureTestPatchesModel::takePrimaries() {
    if (_options._uniformityCorrection == UniformityGrid_None)
        return false;
    QList<YKCT::Patch> all, primaries;
    _measurements.getAllTypeDisplayPatches(all);
    for (const Qt::GlobalColor color : {Qt::white, Qt::red, Qt::green, Qt::blue}) {
        // The first patch with exactly this target is taken. A colour that isn't among the patches
        // is left out, so fewer than four may be stored.
        const auto found = std::ranges::find_if(all, [&](const YKCT::Patch& patch) {
            YKCT::ColorValue* value = nullptr;
            YKCT::RgbColorValue* rgb = nullptr;
            return patch.targetColor(YK_RGB, value) && value->toRgb(rgb) && rgb->screenColor() == QColor(color);
        });
        if (found != all.end())
            primaries += *found;
    }
    _measurements.setUniformityMeasurements(primaries);
    return true;
}

// --- The profile

void DisplayMeasureTestPatchesModel::createProfile() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    // Set before anything can fail, because onProfilingThreadFinished() ignores a result while
    // this is false.
    _isBuilding = true;
    _thread.reset();
    _error.clear();
    Cxf3DisplayMeasurementFile document(YKCT::ColorToolsLogger::getStream(0));
    const EngineHandle<_YKProfileParams> params(_options.getProfileParamsRefCopy(type));
    QString text;
    if (!DisplayProfileWrapper::loadData(_options, _measurements, type) || !params ||
        !document.serializeDisplayInfo(_measurements, params.get(), text, true)) {
        // Queued, so that this failure also arrives after createProfile() has returned, as one
        // from the thread would. No thread exists then, which leaves the error text empty.
        QMetaObject::invokeMethod(this, [this] { onProfilingThreadFinished(false); }, Qt::QueuedConnection);
        return;
    }
    _profilePath = Utilities::getInstance()->getProfileTempPath(
        _options._displayId, WorkspaceUtilities::removeIllegalCharFromFileName(_options._displayName));
    _thread = std::make_unique<CreateProfileThread>(type);
    // Connected before the start, so that even a quick end is noticed.
    connect(_thread.get(), &CreateProfileThread::sgProfilingThreadFinished, this,
            &DisplayMeasureTestPatchesModel::onProfilingThreadFinished);
    _thread->startBuildingDisplayProfile(profileObject(), text, _profilePath, false);
}

void DisplayMeasureTestPatchesModel::cancelProfile() {
    // Clearing the flag makes a finish signal that is still under way harmless:
    // onProfilingThreadFinished() finds it false and returns.
    if (!std::exchange(_isBuilding, false))
        return;
    _thread.reset(); // it works with the record's engine object, which others use from now on
    Utilities::getInstance()->deleteTempProfile(_profilePath);
}

// The display shows the new curves from now on, but keeps its profile until the user has saved the new one.
void DisplayMeasureTestPatchesModel::onProfilingThreadFinished(bool result) {
    if (!std::exchange(_isBuilding, false))
        return;
    _options.setResults({}, {}); // nobody has seen the new curves yet
    if (result) {
        _options._profileBuilt = true;
        // Curves that can't be loaded are only logged. The result still counts as built, and the
        // comparison in setResults() follows later.
        if (!DisplayProfileUtil::applyLutsFromProfile(_profilePath, _options._displayId))
            Logger::display().error(sourceLocation(), QStringLiteral("The display did not take the new curves."));
        // Reads the temporary profile, so it must come before the file is deleted.
        rememberWhite();
        chooseTable();
        Utilities::getInstance()->deleteTempProfile(_profilePath);
    } else {
        DisplayUtility::putBackProfile();
        _error = _thread ? _thread->getLastError() : QString();
    }
    emit sgProfileFinished(result);
}

// Basic workflows have no page to choose it on.
void DisplayMeasureTestPatchesModel::chooseTable() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const bool isBasic = type == WorkflowType_DisplayProfileEasy || type == WorkflowType_ProjectorProfileEasy;
    // Asks with the type that the record holds. profileObject() would already have switched to
    // tables and so couldn't show that the engine refuses the present type.
    if (isBasic && _needsTables && !DisplayProfileWrapper::refusal(_options.getDisplayProfileObject(type)).isEmpty())
        _options._profileType = DisplayProfileType_Table;
}

// What the profile says of white, without the room's light, from which the instrument is kept.
void DisplayMeasureTestPatchesModel::rememberWhite() {
    QList<double> white;
    // Zero stands for an unknown white, with which isAsExpected() accepts whatever was read. It
    // also clears the value of an earlier build.
    _expectedWhite.setValue(0, 0, 0);
    if (!RefraxSDKWrapper::getLumiTagFromProfile(_profilePath, white) || white.size() != 3)
        return;
    const YKCT::XYZColorValue veil = Readings::veil(_measurements);
    // The veil is taken off each coordinate: a Y of 120 in the profile and a veil of 2 give an
    // expected 118.
    _expectedWhite.setValue(white[0] - veil.X(), white[1] - veil.Y(), white[2] - veil.Z());
}

// Wide enough for noise, for panels that dim and for backlights that are still warming up.
bool DisplayMeasureTestPatchesModel::isAsExpected(YKCT::XYZColorValue white, const YKCT::XYZColorValue& black) {
    constexpr double brighter = 1.25, colourShift = 0.01; // in u'v'
    const double luminance = _expectedWhite.Y();
    YKCT::UVPrimeColorValue shown, expected;
    if (luminance <= 0 || !_expectedWhite.convertTo(expected))
        return true;
    // With 100 cd/m2 expected, white passes from 80 to 125, as long as its colour is no more than
    // 0.01 away.
    if (white.Y() < luminance / brighter || white.Y() > luminance * brighter || !white.convertTo(shown) ||
        std::hypot(shown.u() - expected.u(), shown.v() - expected.v()) > colourShift)
        return false;
    QList<YKCT::Patch> patches;
    _measurements.getAllTypeDisplayPatches(patches);
    const YKCT::XYZColorValue* const native = Readings::ofGrey(patches, 0);
    const bool hasRatio = _options._contrastRatioType != ContrastRatioType_Native && _options._contrastRatio > 0;
    const double aimed = std::max(_options.targetBlackLuminance(), hasRatio ? luminance / _options._contrastRatio : 0);
    // The limit follows the higher of native and aimed black. With white at 100, native black at
    // 0.1, a ratio of 500 and no black target, the aim is 0.2 and black must stay below 1.5 * 0.2
    // + 0.01 * 100 = 1.3. Without a native reading there is nothing to compare, and black passes.
    return !native || black.Y() < 1.5 * std::max(native->Y(), aimed) + 0.01 * luminance;
}

bool DisplayMeasureTestPatchesModel::setResults(const YKCT::XYZColorValue& white, const YKCT::XYZColorValue& black) {
    if (!isAsExpected(white, black)) {
        Logger::display().fail(QStringLiteral("White %1 and black %2 cd/m2 where the profile says %3.")
                                   .arg(white.Y())
                                   .arg(black.Y())
                                   .arg(_expectedWhite.Y()));
        // A rejected pair leaves the record's results as they were, so the caller may read both
        // again.
        return false;
    }
    _options.setResults(white, black);
    _options._areResultsOld = false;
    YKCT::XYZColorValue::setWhitePoint(&white, _options._displayId);
    return true;
}

void DisplayMeasureTestPatchesModel::dropRun() {
    _measurements.clearMeasurements();
    _options.initDisplayProfileObject();
}

#include "moc_DisplayMeasureTestPatchesModel.cpp"

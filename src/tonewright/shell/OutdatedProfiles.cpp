/*
 * Warns about displays whose current profile no longer fits their settings, and offers a stored
 * calibration if there is one. A run goes from onPrepared to onMeasurementsDone, with _isChanging
 * set in between; the ways to a message all end in tell(). What was said is kept in _told by
 * hardware id, so that a display is mentioned again only when its state is worse or was forgotten
 * in between.
 */
#include "shell/OutdatedProfiles.h"

#include "colour/DisplayChanges.h"
#include "colour/ProfilesDirectory.h"
#include "display/measurement/BaseDisplayController.h"
#include "display/measurement/DisplayStepView.h"
#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/DisplayProfileUtil.h"
#include "records/DisplaySelector.h"
#include "workflow/CalibratedProfiles.h"

#include <QWidget>

#include <algorithm>
#include <utility>

namespace {

using Fit = CalibratedMonitors::Fit;

// Its name; empty for none.
QString storedCalibration(const QString& profile) {
    Customization* const edition = Customization::instance();
    BaseDisplayController* const monitor =
        edition->showLoadCalibrationWorkflow() ? edition->getDDCController() : nullptr;
    const QString calibration = DisplayProfileUtil::monitorCalibration(profile);
    const QString file = monitor ? monitor->storedCalibration(calibration) : QString();
    return file.isEmpty() ? QString() : CalibratedProfiles().nameOf(file, calibration);
}

} // namespace

OutdatedProfiles::OutdatedProfiles(QWidget& window)
    : _window(window) {
    // After the list of displays, which hears of it, too.
    connect(
        DisplayChanges::instance(), &DisplayChanges::changed, this,
        [this] {
            // A message held back here isn't lost: _told stays as it is, so the next tell() brings
            // it.
            if (!DisplayStepView::current()) // no box where an instrument lies on a screen
                tell();
        },
        Qt::QueuedConnection);
}

void OutdatedProfiles::onPrepared() {
    // Forgotten, so that a failed run is reported even if it leaves the display in a state already
    // told.
    _told.remove(DisplayProfileOptionsInfo::getInstance()->_displayHardwareId);
    _isChanging = true;
}

void OutdatedProfiles::onMeasurementsDone(bool success) {
    // The exchange stands first, so the flag is cleared after a success, too.
    if (!std::exchange(_isChanging, false) || success) // nothing has changed, or the profile is still to come
        return;
    CalibratedMonitors::endRun();
    tell();
}

void OutdatedProfiles::onLoadingEnded() {
    // Loading counts as a run without a new profile: success would end onMeasurementsDone before
    // tell().
    onPrepared();
    onMeasurementsDone(false);
}

bool OutdatedProfiles::onWorkflowLeft() {
    CalibratedMonitors::endWorkflow();
    return tell();
}

bool OutdatedProfiles::isMonitorChanging() {
    return std::ranges::any_of(DisplaySelector::getInstance()->getDisplayList(), [](const DisplayInfo& display) {
        const QString profile = ProfilesDirectory::getInstance()->getCurrentProfilePath(display.displayId);
        return CalibratedMonitors::fitOf(display.hardwareId, profile) == Fit::Changing;
    });
}

bool OutdatedProfiles::tell() {
    // A list of its own, since the boxes below run an event loop in which the displays may change.
    const QList<DisplayInfo> displays = DisplaySelector::getInstance()->getDisplayList();
    for (const DisplayInfo& display : displays) {
        const QString profile = ProfilesDirectory::getInstance()->getCurrentProfilePath(display.displayId);
        const Fit fit = CalibratedMonitors::fitOf(display.hardwareId, profile);
        if (fit == Fit::True)
            _told.remove(display.hardwareId);
        // Relies on the order of Fit: without an entry, only what is above Changing is told. Once
        // Outdated was told, Outdated again is skipped.
        if (fit <= _told.value(display.hardwareId, Fit::Changing))
            continue;
        // Noted before the box opens, or a change of displays meanwhile could bring the same
        // message twice.
        _told[display.hardwareId] = fit;
        const QString text =
            (fit == Fit::Outdated
                 ? tr("The display \"%1\" has new settings but no profile for them: its former one no longer fits.")
                 : tr("The calibration of the display \"%1\" was interrupted: its former profile may no longer fit."))
                .arg(display.displayName) +
            ' ';
        const QString calibration = storedCalibration(profile);
        const QString product = Customization::instance()->productName();
        if (calibration.isEmpty())
            MessageBox::warning(&_window, product, text + tr("Please measure it again."));
        else if (MessageBox::question(&_window, product,
                                      text + tr("You can measure it again, or load its former calibration "
                                                "\"%1\".\n\nDo you want to load a stored calibration now?")
                                                 .arg(calibration),
                                      QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes) {
            // Displays further down the list have no new entry in _told, so a later call still
            // tells of them.
            emit sgLoadCalibration();
            return true;
        }
    }
    return false;
}

#include "moc_OutdatedProfiles.cpp"

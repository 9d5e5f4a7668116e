/*
 * Sends a stored calibration file to the selected display through the controller that
 * Customization hands out. A chosen display goes to the connection page first; when that reports
 * success, the preset and file lists are filled and the load page comes up. What the user picks is
 * written to the LoadCalibrationWorkflow. From a successful start until
 * onLoadCalibrationFinished(), _sending is set: the button then cancels, and a display that is
 * chosen meanwhile waits in _chosenMeanwhile.
 */
#include "display/control/LoadCalibrationView.h"

#include "display/control/CalibrationReport.h"
#include "display/measurement/BaseDisplayController.h"
#include "foundation/Logger.h"
#include "foundation/OverrideCursor.h"
#include "ui_LoadCalibrationForm.h"
#include "workflow/CalibratedProfiles.h"
#include "workflow/WorkspaceUtilities.h"

#include <QHideEvent>

namespace {

using Options = DisplayProfileOptionsInfo;

// Asked anew at each use. Only a sending holds on to the pointer, in _sending, so that cancelling
// and ending reach the controller that was started.
BaseDisplayController* monitor() {
    return Customization::instance()->getDDCController();
}

} // namespace

LoadCalibrationView::LoadCalibrationView()
    : ui(std::make_unique<Ui::LoadCalibrationForm>()) {
    ui->setupUi(this);
    ui->cbxCalPreset->addItem(tr("Calibration 1"), Options::DisplayPreset_Calibration1);
    ui->cbxCalPreset->addItem(tr("Calibration 2"), Options::DisplayPreset_Calibration2);
    connect(ui->connectionPage, &MonitorConnectionWidget::sgConnecting, this, [this] {
        clearView();
        // Must follow clearView(), which ends by enabling the selector. onConnectionFinished()
        // enables it again, whether the attempt succeeded or not.
        ui->displaySelectorWidget->setEnabled(false);
    });
    connect(ui->connectionPage, &MonitorConnectionWidget::sgConnectionFinished, this,
            &LoadCalibrationView::onConnectionFinished);
    clearView();
}

// Defined here because the header only declares Ui::LoadCalibrationForm, and the unique_ptr needs
// the whole type to delete it.
LoadCalibrationView::~LoadCalibrationView() = default;

// A window that is only minimized goes on. Whoever leaves the page gives the calibration up, unless the monitor has it.
void LoadCalibrationView::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    if (event->spontaneous())
        return;
    if (_sending)
        loadCalibrationCancel();
    ui->connectionPage->release();
    clearView();
}

void LoadCalibrationView::clearView() {
    ui->stackedWidget->setCurrentWidget(ui->connectionPage);
    ui->cbxCalFile->clear();
    ui->txtSelectedFileData->clear();
    ui->lblLoadingStatusMessage->clear();
    ui->loadingProgressBar->hide();
    ui->btnLoadCalibration->setEnabled(false);
    enableUserControls(false);
    // enableUserControls(false) has just locked the selector as well, and without it no display
    // could be chosen on the connection page.
    ui->displaySelectorWidget->setEnabled(true);
}

// Leaves btnLoadCalibration out, since that must stay usable as Cancel while these controls are
// locked.
void LoadCalibrationView::enableUserControls(bool enable) {
    for (QWidget* const control : QList<QWidget*>{ui->cbxCalPreset, ui->cbxCalFile, ui->displaySelectorWidget})
        control->setEnabled(enable);
}

// --- The monitor

// The selector chooses one by itself, also whenever a screen comes or goes; among several, the user must.
void LoadCalibrationView::on_displaySelectorWidget_displaySelected(const DisplayInfo& display) {
    LoadCalibrationWorkflow* const workflow = WorkFlow::getLoadCalibrationInstance();
    if (!workflow)
        return;
    // Only the latest choice counts, so one that still waits is dropped before the new one is
    // looked at.
    _chosenMeanwhile.reset();
    if (_sending) { // whoever comes or goes meanwhile takes nothing away from it
        _chosenMeanwhile = display;
        return;
    }
    // Holds on the load page only: while the connection page is in front, choosing the same
    // display connects again.
    if (ui->stackedWidget->currentWidget() == ui->loadPage && workflow->selectedDisplay &&
        workflow->selectedDisplay->displayId == display.displayId)
        return; // other screens have come or gone
    // Reading the flag clears it. With two displays the first selection stops here and asks, and
    // the next one connects; with a single display the first connects at once.
    if (std::exchange(workflow->isFirstSelection, false) && ui->displaySelectorWidget->getNumberDisplays() > 1)
        return ui->connectionPage->askForDisplay();
    // The order matters: an attempt under way reads the options, so it must be over before
    // onSelectDisplay() changes them, and connectTo() needs them changed.
    ui->connectionPage->letFinish();
    workflow->onSelectDisplay(display);
    ui->connectionPage->connectTo(display);
}

void LoadCalibrationView::onConnectionFinished(bool succeeded) {
    ui->displaySelectorWidget->setEnabled(true);
    if (!succeeded)
        return;
    // The controller sends into the preset that was chosen last, anywhere.
    ui->cbxCalPreset->setCurrentIndex(
        std::max(0, ui->cbxCalPreset->findData(Options::getInstance()->getCalibrationPreset())));
    // findData() gives -1 for a preset that isn't in the box, which max() turns into the first
    // entry. QComboBox emits activated only for the user's own choice, so the slot is called by
    // hand to bring the preset into the workflow.
    on_cbxCalPreset_activated(ui->cbxCalPreset->currentIndex());
    loadCalibrationFiles();
    enableUserControls(true);
    ui->edConnectedDisplay->setText(ui->connectionPage->connectedDisplayName());
    ui->stackedWidget->setCurrentWidget(ui->loadPage);
}

// --- The choices

void LoadCalibrationView::loadCalibrationFiles() {
    // Entries are only appended here; the box is empty because sgConnecting has run clearView()
    // before.
    QList<QFileInfo> files;
    const bool hasFiles = monitor()->scanForCalibrations(Options::getInstance()->_displaySerialNumber,
                                                         WorkspaceUtilities::getDisplayCalibrationPath(), files);
    // This prompt takes index 0, so files start at 1. The tests for an index above 0 elsewhere
    // rely on it.
    ui->cbxCalFile->addItem(hasFiles ? tr("-- Select calibration file --") : tr("-- No calibrations available --"));
    const CalibratedProfiles profiles;
    for (const QFileInfo& file : std::as_const(files)) {
        const QString path = file.canonicalFilePath();
        ui->cbxCalFile->addItem(profiles.nameOf(path, monitor()->fingerprintOf(path)), path);
    }
}

void LoadCalibrationView::on_cbxCalPreset_activated(int index) {
    if (LoadCalibrationWorkflow* const workflow = WorkFlow::getLoadCalibrationInstance())
        workflow->onSelectPreset(Options::eDisplayPreset(ui->cbxCalPreset->itemData(index).toInt()));
}

void LoadCalibrationView::on_cbxCalFile_activated(int index) {
    const OverrideCursor wait(Qt::WaitCursor);
    LoadCalibrationWorkflow* const workflow = WorkFlow::getLoadCalibrationInstance();
    QString report;
    bool isUsable = false;
    if (workflow && index > 0) {
        const QString path = ui->cbxCalFile->itemData(index).toString();
        workflow->onSelectFile(path);
        isUsable = workflow->isCalibrationLoaded;
        report =
            isUsable ? CalibrationReport::formatCalibrationData(*monitor()) : CalibrationReport::formatFailData(path);
        // A missing profile only adds to the report. The calibration can be sent without it, so
        // isUsable stays true.
        if (isUsable && !workflow->profileExists)
            report += CalibrationReport::formatFailProfile(workflow->profilePath);
    }
    ui->lblLoadingStatusMessage->clear();
    ui->txtSelectedFileData->setHtml(report);
    ui->btnLoadCalibration->setEnabled(isUsable);
}

// --- Sending

void LoadCalibrationView::on_btnLoadCalibration_clicked() {
    _sending ? loadCalibrationCancel() : loadCalibrationStart();
}

// The monitor is opened anew for each try, since its cable may have been out since the last one.
void LoadCalibrationView::loadCalibrationStart() {
    BaseDisplayController* const controller = monitor();
    Customization::eConnectStatus status{};
    // If the monitor doesn't open, the connection page tries again in the background. Its
    // sgConnecting runs clearView(), so the file must then be chosen anew.
    if (const OverrideCursor wait(Qt::WaitCursor); !controller->openSelectedDisplay(status))
        return ui->connectionPage->onConnectToSelectedDisplay();
    on_cbxCalFile_activated(ui->cbxCalFile->currentIndex());
    // A failed start leaves _sending null and no signal connected, so the next click simply starts
    // again.
    if (!controller->sendCalibration()) {
        Logger::display().fail(QStringLiteral("The calibration failed to start."));
        return ui->lblLoadingStatusMessage->setText(tr("Load failed to start."));
    }
    _sending = controller;
    // The end works on this copy and needs no workflow instance, which may be null by then.
    _sent = *WorkFlow::getLoadCalibrationInstance();
    _isCanceling = false;
    connect(controller, &BaseDisplayController::sgSendComplete, this, &LoadCalibrationView::onLoadCalibrationFinished);
    // Multiplied before it is cut to an int, so thirds of a percent still move the bar: 33.4 gives
    // 100, not 99.
    connect(controller, &BaseDisplayController::sgSendProgress, this,
            [this](float percent) { ui->loadingProgressBar->setValue(percent * 3); });
    connect(controller, &BaseDisplayController::sgSendMessage, this, [this](const QString& message) {
        // A message that comes in after the cancel would overwrite "Canceling...".
        if (!_isCanceling)
            ui->lblLoadingStatusMessage->setText(message);
    });
    ui->loadingProgressBar->setValue(0);
    ui->loadingProgressBar->show();
    ui->btnLoadCalibration->setText(tr("Cancel"));
    ui->lblLoadingStatusMessage->setText(tr("Loading..."));
    enableUserControls(false);
}

// Needs _sending, which both callers check. This only asks: _sending stays set until the
// controller reports the end.
void LoadCalibrationView::loadCalibrationCancel() {
    _isCanceling = true;
    _sending->sendCalibrationCancel();
    ui->loadingProgressBar->hide();
    ui->lblLoadingStatusMessage->setText(tr("Canceling..."));
    ui->btnLoadCalibration->setEnabled(false);
}

void LoadCalibrationView::endLoading() {
    // Blocks what this view emits, not what it receives: onLoadCalibrationFinished() can still
    // tidy up, but sgLoadingEnded is no longer heard. It comes first in case endSending() reports
    // the end at once.
    blockSignals(true);
    if (_sending)
        _sending->endSending();
}

void LoadCalibrationView::onLoadCalibrationFinished(bool succeeded, const QString& message) {
    // Cleared before anything else, or the choice that is replayed below would only be put back to
    // wait.
    std::exchange(_sending, nullptr)->disconnect(this);
    ui->loadingProgressBar->hide();
    ui->btnLoadCalibration->setText(tr("Load Calibration"));
    if (ui->cbxCalFile->currentIndex() > 0) { // else the page was left meanwhile
        ui->lblLoadingStatusMessage->setText(message);
        ui->btnLoadCalibration->setEnabled(true);
        enableUserControls(true);
    }
    // Comes before the signal, whose listeners may count on the profile being in place.
    _sent.onLoadCalibrationFinished(succeeded);
    emit sgLoadingEnded();
    // The waiting choice is taken out in any case, but followed only if the page is still shown; a
    // hidden page drops it.
    if (const std::optional<DisplayInfo> chosen = std::exchange(_chosenMeanwhile, {}); chosen && isVisible())
        on_displaySelectorWidget_displaySelected(*chosen);
}

#include "moc_LoadCalibrationView.cpp"

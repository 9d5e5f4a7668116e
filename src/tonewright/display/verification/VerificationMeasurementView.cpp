/*
 * Passes the instrument back and forth between the page's panel and a full-screen run. Showing the
 * page attaches its listeners and hiding it detaches them; start() detaches them before the run's
 * page opens, and the run's closing signal leads through finish() back to attached ones.
 * _isListening remembers which state holds, so both register calls may come repeatedly. Derived
 * pages take part through the hooks for objections, preparation and results.
 */
#include "display/verification/VerificationMeasurementView.h"

#include "display/measurement/DeviceDisplayMeasurementBase.h"
#include "display/measurement/FullScreenStackedWidget.h"
#include "foundation/Customization.h"
#include "foundation/DeviceSettings.h"
#include "foundation/MessageBox.h"
#include "foundation/WorkflowSettings.h"
#include "instruments/SondorDeviceController.h"
#include "records/CalibrationMatrix.h"
#include "records/DisplaySelector.h"
#include "ui_VerificationMeasurementForm.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkflowModel.h"

#include <QShowEvent>

VerificationMeasurementView::VerificationMeasurementView(FullScreenStackedWidget& run)
    : ui(std::make_unique<Ui::VerificationMeasurementForm>())
    , _run(run) {
    ui->setupUi(this);
    configureWidgets(ui->measurementStatusWidget, ui->deviceCalibrationPage, false);

    connect(ui->instrumentButton, &QPushButton::toggled, ui->measurementInstrumentWidget, &QWidget::setVisible);
    // Listens to clicked, not toggled: the setChecked() in showInstrumentRows() must not come back
    // here as if the user had switched the mode.
    connect(ui->chbAcceleratedMode, &QCheckBox::clicked, this, &VerificationMeasurementView::setAccelerated);
    connect(ui->btnStartMeasurement, &QPushButton::clicked, this, &VerificationMeasurementView::start);
    connect(ui->btnRecalibrate, &QPushButton::clicked, this, [this] {
        ui->colorGridStackWidget->setCurrentWidget(ui->deviceCalibrationPage);
        panel()->reCalibrate();
    });
    connect(&_run, &FullScreenStackedWidget::sgMeasurementsDone, this, &VerificationMeasurementView::finish);
}

// Defined here because the header only declares the form's class, and the unique_ptr needs the
// complete type to delete it.
VerificationMeasurementView::~VerificationMeasurementView() = default;

// --- The page

void VerificationMeasurementView::addContent(QWidget* widget, int stretch) {
    ui->contentLayout->addWidget(widget, stretch);
}

void VerificationMeasurementView::setTitle(const QString& title) {
    ui->displayMeasurementTitleLabel->setText(title);
}

void VerificationMeasurementView::setStart(bool isPossible, bool isRepetition) {
    ui->btnStartMeasurement->setEnabled(isPossible);
    ui->btnStartMeasurement->setText(isRepetition ? tr("Remeasure") : tr("Start Measurement..."));
}

// The main window may be minimised and restored during a run on another display.
void VerificationMeasurementView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // start() has let go of the panel for the run; a mere restore by the window system would
    // attach it again while the run goes on.
    if (event->spontaneous())
        return;
    ui->lblMeasurementIcon->setPixmap(picture());
    showInstrumentRows();
    onUpdateView();
    registerDeviceListeners();
}

void VerificationMeasurementView::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    if (!event->spontaneous())
        unregisterDeviceListeners();
}

// --- The run

void VerificationMeasurementView::start() {
    if (_run.currentPage())
        return;
    // The questions come before the first side effect, so a refusal leaves listeners, display
    // sleep and the derived page as they were.
    if (const QString reason = objection(); !reason.isEmpty()) {
        MessageBox::warning(this, Customization::instance()->productName(), reason);
        return;
    }
    if (!mayLoseUnsavedWork())
        return;
    unregisterDeviceListeners();
    keepDisplaysAwake(true);
    preStartMeasurement();
    _run.showPage();
}

void VerificationMeasurementView::finish(bool success) {
    keepDisplaysAwake(false);
    onMeasurementsDone(success);
    onUpdateView();
    // A page hidden by now stays detached; its next showEvent() attaches it.
    if (!isVisible())
        return;
    registerDeviceListeners();
    restartWorkflowOnGotFocus();
}

// --- The instrument

QPushButton* VerificationMeasurementView::getCalibrationButton() {
    return ui->btnRecalibrate;
}

void VerificationMeasurementView::registerDeviceListeners() {
    // The panel is tested first, so that without one the flag stays false and a later call can
    // still succeed. With the flag set, a second call returns before it could double the
    // connections.
    if (!panel() || std::exchange(_isListening, true))
        return;
    // The calibration page stays in front until the panel reports that it is ready. The
    // connections are made before the panel starts to listen, so a signal sent during that step
    // arrives.
    ui->colorGridStackWidget->setCurrentWidget(ui->deviceCalibrationPage);
    BaseDisplayMeasurementView::registerDeviceListeners();
    connect(panel(), &DeviceDisplayMeasurementBase::sgDeviceOnline, this,
            &VerificationMeasurementView::showInstrumentRows);
    connect(panel(), &DeviceDisplayMeasurementBase::sgDeviceCalibrationChanged, this, [this](bool isReady) {
        ui->colorGridStackWidget->setCurrentWidget(isReady ? ui->ColorGridPage : ui->deviceCalibrationPage);
    });
    panel()->registerListeners();
}

void VerificationMeasurementView::unregisterDeviceListeners() {
    if (!std::exchange(_isListening, false) || !panel())
        return;
    // Drops whatever connects the panel to this page, the lambda included, since it was connected
    // with this page as its context.
    panel()->disconnect(this);
    panel()->unRegisterListeners();
}

void VerificationMeasurementView::showInstrumentRows() {
    const int device = DeviceSettings::getInstance()->getDefaultMeasurementDevice();
    CalibrationMatrix matrix;
    matrix.setInternalKeyName(DisplaySelector::getInstance()->getSelectedCalibrationMatrixForCurrentDisplay());
    ui->selectedCalibrationMatrix->setText(matrix.getDisplayName());
    ui->selectCalibrationMatrixWidget->setVisible(device == MeasurementDevice_Lucern3 && !Customization::isNorvik() &&
                                                  WorkflowModel::getWorkflowType() == WorkflowType_DisplayQA);
    ui->acceleratedModeWidget->setVisible(device == MeasurementDevice_Sondor);
    ui->chbAcceleratedMode->setChecked(WorkflowSettings::getInstance()->getUseFastMode());
    if (device == MeasurementDevice_Sondor && spectrophotometer())
        deviceModeChanged(spectrophotometer()->mode(), ui->chbAcceleratedMode->isChecked());
}

void VerificationMeasurementView::onDeviceModeChanged(const QString& mode) {
    deviceModeChanged(mode.toStdString(), ui->chbAcceleratedMode->isChecked());
}

void VerificationMeasurementView::setAccelerated(bool accelerated) {
    // The setting is stored only when a controller of this type took the mode. Otherwise the cast
    // gives null, and the next showInstrumentRows() sets the box back to the stored value.
    if (auto* const controller = dynamic_cast<CorvaneDevice::SondorGen2DeviceController*>(spectrophotometer())) {
        controller->setAcceleratedMeasurementMode(accelerated);
        WorkflowSettings::getInstance()->setUseFastMode(accelerated);
    }
}

#include "moc_VerificationMeasurementView.cpp"

/*
 * Connects to the chosen display on a background thread and passes the outcome on through
 * sgConnectionFinished. Each attempt sets _isConnecting and goes through the timer _start, which
 * gives the page time to be drawn before the thread begins. A failure shows its reason and offers
 * a retry of the same display.
 */
#include "display/control/MonitorConnectionWidget.h"

#include "display/measurement/BaseDisplayController.h"
#include "foundation/Delay.h"
#include "records/SharedConstants.h"
#include "ui_MonitorConnectionForm.h"
#include "vocabulary/DisplayInfo.h"
#include "widgets/Pictures.h"

MonitorConnectionWidget::MonitorConnectionWidget(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::MonitorConnectionForm>()) {
    ui->setupUi(this);
    ui->lblConnectUsb->setPixmap(Pictures::load(QStringLiteral(":/Norvik/USB-connect.png")));
    _start.setSingleShot(true);
    connect(&_start, &QTimer::timeout, this, [this] {
        _thread.wait(); // it has reported, but may not have ended
        _thread.startWith(Customization::instance()->getDDCController());
    });
    connect(&_thread, &ConnectionThread::sgConnectFinished, this, &MonitorConnectionWidget::onConnectionFinished);
    connect(ui->btnConnectRetry, &QPushButton::clicked, this, &MonitorConnectionWidget::onConnectToSelectedDisplay);
    askForDisplay();
}

MonitorConnectionWidget::~MonitorConnectionWidget() = default;

void MonitorConnectionWidget::showConnectionView(const QString& prompt) {
    ui->lblConnectingToDisplay->setText(prompt);
    ui->edSelectedDisplay->setText(_displayName);
    ui->edSelectedDisplay->setVisible(!_displayName.isEmpty());
    ui->connectErrorWidget->hide();
    ui->btnConnectRetry->setText(tr("Connect"));
    ui->btnConnectRetry->setEnabled(false);
}

void MonitorConnectionWidget::askForDisplay() {
    // An empty name stands for no display: its field is hidden then, and release() closes nothing.
    _displayName.clear();
    showConnectionView(tr("Select a display to load."));
}

void MonitorConnectionWidget::connectTo(const DisplayInfo& display) {
    _displayName = QStringLiteral("%1 [ %2 ]").arg(display.displayName, display.serialNumber);
    onConnectToSelectedDisplay();
}

void MonitorConnectionWidget::onConnectToSelectedDisplay() {
    showConnectionView(tr("Connecting to display:"));
    _isConnecting = true;
    emit sgConnecting();
    // Starting a running timer begins its time anew, so two quick choices lead to one attempt, for
    // the later one.
    _start.start(Delay::scaled(300));
}

void MonitorConnectionWidget::onConnectionFinished(bool succeeded) {
    // If display A's attempt reports while the timer for B still runs, the result is dropped and
    // _isConnecting stays true for B, because the exchange isn't reached.
    if (_start.isActive() || !std::exchange(_isConnecting, false))
        return; // of an attempt that nobody waits for any more
    if (!succeeded) {
        ui->txtErrorHelp->setText(HTM_CENTER_TXT.arg(Customization::instance()->connectionMessage(_thread.status())));
        ui->connectErrorWidget->show();
        ui->btnConnectRetry->setText(tr("Retry"));
        ui->btnConnectRetry->setEnabled(true);
    }
    emit sgConnectionFinished(succeeded);
}

void MonitorConnectionWidget::release() {
    // The timer stops first, so that no attempt can begin after the wait. The thread must be over
    // before the controller is closed, and its late report finds _isConnecting false.
    _start.stop();
    _isConnecting = false;
    _thread.wait();
    if (_displayName.isEmpty())
        return;
    if (BaseDisplayController* const controller = Customization::instance()->getDDCController())
        controller->closeSelectedDisplay();
    askForDisplay();
}

#include "moc_MonitorConnectionWidget.cpp"

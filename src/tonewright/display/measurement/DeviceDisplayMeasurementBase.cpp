/*
 * Shows how a display instrument stands, tells the user what to do next and, if made with a
 * request, takes a reading that can be kept or saved. Calls from the instrument go on to the
 * status control and to DisplayInstrument, whose states come back through showState and redraw the
 * page. A reading passes through accept, which replaces the stored value only if the new one is
 * usable. Listening begins with init, and keeping, cancelling or saving stops it through end
 * before the outcome is reported. The subclasses choose the instrument, its status control and the
 * folder for saved readings.
 */
#include "display/measurement/DeviceDisplayMeasurementBase.h"

#include "binding/DeviceControllerConstants.h"
#include "binding/Measurement.h"
#include "colour/MeasuredColorValue.h"
#include "display/measurement/Readings.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/NumberText.h"
#include "foundation/WorkflowSettings.h"
#include "instruments/DeviceErrors.h"
#include "instruments/DeviceStatusControls.h"
#include "instruments/Lucern3DeviceController.h"
#include "instruments/SondorDeviceController.h"
#include "records/LightingUtilities.h"
#include "ui_DeviceDisplayMeasurementForm.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFile>
#include <QGuiApplication>
#include <QInputDialog>
#include <QMouseEvent>
#include <QWindow>

using namespace CorvaneDevice;

// The colour to be measured. The user drags it to the display in question.
class DeviceDisplayMeasurementBase::PatchWindow : public QWidget {
public:
    explicit PatchWindow(const QString& color)
        : QWidget(nullptr, Qt::Window | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint) {
        setObjectName(QStringLiteral("DisplayPatchWindow"));
        // Has the widget paint the background that its style sheet sets.
        setAttribute(Qt::WA_StyledBackground);
        setStyleSheet(QStringLiteral("background-color: %1;").arg(color));
        setFixedSize(400, 400);
        setCursor(Qt::SizeAllCursor);
    }

protected:
    void mousePressEvent(QMouseEvent* event) override {
        // Keeps the distance from the window's corner to the pointer, so that the window doesn't
        // jump. Pressed at 530, 340 with the window at 500, 300, the grip is 30, 40; moving the
        // pointer to 600, 400 then puts the window at 570, 360.
        _grip = event->globalPosition().toPoint() - pos();
        if (QGuiApplication::platformName().startsWith("wayland")) // there only the desktop moves windows
            windowHandle()->startSystemMove();
    }
    void mouseMoveEvent(QMouseEvent* event) override { move(event->globalPosition().toPoint() - _grip); }

private:
    QPoint _grip;
};

// --- Making it

DeviceDisplayMeasurementBase* DeviceDisplayMeasurementBase::factory(DisplayPatchMeasureDelegate* request,
                                                                    MeasurementDevice device, eMeasureMode mode) {
    // Relies on Ambient and Paper being the first and last of the modes. Another value gives null,
    // which the caller has to expect.
    if (mode < MeasureMode_Ambient || mode > MeasureMode_Paper) {
        Logger::display().error(sourceLocation(), QStringLiteral("Unknown eMeasureMode %1.").arg(mode));
        return nullptr;
    }
    if (device == MeasurementDevice_Lucern3)
        return new Lucern3DisplayMeasurement(request, mode);
    // Any device other than the Lucern3 gets this panel, so callers have to sort out unsupported
    // ones beforehand.
    return new SondorDisplayMeasurement(request, mode);
}

DeviceDisplayMeasurementBase::DeviceDisplayMeasurementBase(DisplayPatchMeasureDelegate* request, eMeasureMode mode,
                                                           const std::string& instrument,
                                                           DeviceStatusControlBase* statusControl)
    : _instrument(instrument, [this](DisplayInstrument::eState state) { showState(state); })
    , _request(request)
    , _mode(mode)
    , _statusControl(statusControl)
    , ui(std::make_unique<Ui::DeviceDisplayMeasurementForm>()) {
    // Has to come before initPage, which already draws the page and chooses the diffuser's text
    // and picture by this setting.
    _instrument.setAmbient(mode == MeasureMode_Ambient);
    initPage();
}

DeviceDisplayMeasurementBase::~DeviceDisplayMeasurementBase() {
    // Comes first, since the instrument's calls use the status control that is deleted next. That
    // one may sit in another part of the page, so it isn't left to the panel's own children.
    unRegisterListeners();
    delete _statusControl;
}

void DeviceDisplayMeasurementBase::initPage() {
    ui->setupUi(this);
    // Without a request there is nobody to take a reading for, so what belongs to measuring is
    // hidden. Later code may use the request behind these buttons without checking it.
    for (QWidget* const button : QList<QWidget*>{ui->btnMeasure, ui->btnKeep, ui->btnCancel, ui->valueLabel})
        button->setVisible(_request);
    ui->btnSave->setVisible(_request && _request->offersSave());
    ui->btnPatch->setVisible(_request && _mode == MeasureMode_SecondDisplay);
    if (_request)
        ui->btnPatch->setText(_request->buttonText());

    connect(ui->btnPatch, &QPushButton::clicked, this, &DeviceDisplayMeasurementBase::togglePatchWindow);
    connect(ui->btnCalibrate, &QPushButton::clicked, this, [this] { _instrument.calibrate(); });
    connect(ui->btnMeasure, &QPushButton::clicked, this, &DeviceDisplayMeasurementBase::measure);
    connect(ui->btnKeep, &QPushButton::clicked, this, &DeviceDisplayMeasurementBase::keep);
    connect(ui->btnSave, &QPushButton::clicked, this, &DeviceDisplayMeasurementBase::save);
    connect(ui->btnCancel, &QPushButton::clicked, this, &DeviceDisplayMeasurementBase::cancel);
    showPage();
}

void DeviceDisplayMeasurementBase::setCanCancelDeviceMeasurement(bool canCancel) {
    ui->btnCancel->setVisible(_request && canCancel);
}

// Asking for a chromaticity counts as measuring white. Without a request the answer is false.
bool DeviceDisplayMeasurementBase::isWhite() const {
    return _request && _request->isMeasureChromaticity();
}

// --- The instrument

void DeviceDisplayMeasurementBase::init() {
    // From now on the panel also listens again whenever it is shown after end() has stopped it.
    // Before this call, showing it has no such effect.
    _listensWhenShown = true;
    registerListeners();
}

void DeviceDisplayMeasurementBase::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Spontaneous events come from the window system, for example when a minimized window is
    // restored, and say nothing about the page being changed.
    if (_listensWhenShown && !event->spontaneous())
        registerListeners();
}

// The patch stays on top of everything, also of a display that another page measures.
void DeviceDisplayMeasurementBase::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    if (!event->spontaneous())
        _patchWindow.reset();
}

void DeviceDisplayMeasurementBase::registerListeners() {
    Controller* const controller = _instrument.controller();
    // init and showEvent may both come here for the same showing, and the observer must be
    // registered only once.
    if (!controller || _isListening)
        return;
    _isListening = true;
    prepareInstrument();
    controller->registerDeviceControllerObserver(this);
}

void DeviceDisplayMeasurementBase::unRegisterListeners() {
    // end(), retire() and the destructor may follow one another, and only the first of them has
    // something to undo. The controller needs no check below, because the flag is set only when
    // there is one.
    if (!std::exchange(_isListening, false))
        return;
    _instrument.controller()->unRegisterDeviceControllerObserver(this);
    _instrument.forget();
    // Forgets what was last reported, so that the next registration reports online or offline
    // again even if it is the same.
    _isOnline.reset();
}

void DeviceDisplayMeasurementBase::retire(QObject* owner) {
    // Cuts the panel's signals to the owner at once, because the panel itself lives on until the
    // event loop deletes it. That delay also allows a call from within one of its own signals.
    disconnect(owner);
    unRegisterListeners();
    _statusControl->hide();
    hide();
    deleteLater();
}

void DeviceDisplayMeasurementBase::deviceControllerDidChangeStep(Controller* controller, int step) {
    // An error step is neither offline nor ready, so the status control isn't told of it here; the
    // error call that carries the code does that. DisplayInstrument follows every step.
    if (step == Step_Offline)
        _statusControl->deviceBecameOffline();
    else if (step != Step_Error)
        _statusControl->deviceBecameReady(controller);
    _instrument.follow(step);
}

void DeviceDisplayMeasurementBase::deviceControllerDidChangeMode(Controller* controller, const std::string& mode) {
    _statusControl->deviceDidChangeMode(controller);
    _instrument.followMode();
    emit sgDeviceModeChanged(QString::fromStdString(mode));
}

void DeviceDisplayMeasurementBase::deviceControllerDidBeginCalibration(Controller* controller) {
    _complaint.clear();
    _statusControl->deviceBeginCalibration(controller);
}

void DeviceDisplayMeasurementBase::deviceControllerDidFinishCalibration(Controller* controller, bool, int errorCode) {
    _statusControl->deviceFinishCalibration(controller, errorCode);
    // Only a code of 0 means success and moves on to the next step. After a failure the instrument
    // stays where it is.
    if (!errorCode)
        controller->runNextStep();
}

void DeviceDisplayMeasurementBase::deviceControllerDidChangeCalibrationStatus(Controller* controller, int status) {
    _statusControl->deviceChangeCalibration(controller, status);
}

void DeviceDisplayMeasurementBase::deviceControllerDidBeginMeasure(Controller* controller, bool) {
    _statusControl->deviceStartMeasuring(controller);
}

void DeviceDisplayMeasurementBase::deviceControllerDidReceiveError(Controller* controller, int errorCode) {
    _statusControl->deviceErrorOcurred(controller, errorCode);
    // The complaint has to be set before the retry, since states that follow redraw the page and
    // would otherwise show it without the reason.
    _complaint = DeviceErrors::decodeError(errorCode);
    showPage();
    _instrument.retry();
}

void DeviceDisplayMeasurementBase::showState(DisplayInstrument::eState state) {
    // With a request the complaint stays, because it may be about a rejected reading, after which
    // the instrument can be ready again. There the next measurement or calibration clears it.
    if (!_request && state == DisplayInstrument::Ready)
        _complaint.clear(); // it was about getting there
    showPage();
    const bool isOnline = state != DisplayInstrument::Offline;
    // While nothing has been reported yet, the empty value differs from both true and false, so
    // the first state is announced too. After that only a change is, whereas the calibration
    // signal below goes out with each state.
    if (std::exchange(_isOnline, isOnline) != isOnline)
        emit sgDeviceOnline(isOnline);
    emit sgDeviceCalibrationChanged(state == DisplayInstrument::Ready);
}

// --- The page

QString DeviceDisplayMeasurementBase::stateText() const {
    // Only Ready leaves the switch without a text, since what to do then depends on the request
    // and the mode.
    switch (_instrument.state()) {
    case DisplayInstrument::Offline:
        return tr("Connect your measurement instrument.");
    case DisplayInstrument::Calibrate:
        return tr("Put the instrument on its white tile and press Calibrate.");
    case DisplayInstrument::WrongPosition:
        return _instrument.isAmbient() ? tr("Turn the diffuser in front of the lens.")
                                       : tr("Turn the diffuser away from the lens.");
    case DisplayInstrument::Ready:
        break;
    default:
        return tr("Please wait...");
    }
    if (!_request)
        return tr("The instrument is ready.");
    if (_mode == MeasureMode_Ambient)
        return tr("Hold the instrument where you judge your prints, facing the light, and click Measure.");
    if (_mode == MeasureMode_Paper)
        return tr("Point the instrument at the white paper in the booth and click Measure.");
    return _request->instructionText();
}

// Null: the last one will do.
const char* DeviceDisplayMeasurementBase::picture() const {
    switch (_instrument.state()) {
    case DisplayInstrument::Offline:
        return "Connect-320x240.png";
    case DisplayInstrument::Calibrate:
        return "Calibrate-320x240.png";
    case DisplayInstrument::WrongPosition:
        return _instrument.isAmbient() ? "DiffuserOn-320x240.png" : "DiffuserOff-320x240.png";
    case DisplayInstrument::Ready:
        return _mode == MeasureMode_Ambient ? "Ambient-320x240.png"
               : _mode == MeasureMode_Paper ? "Paper-320x240.png"
                                            : "OnScreen-320x240.png";
    default:
        return nullptr;
    }
}

void DeviceDisplayMeasurementBase::showPage() {
    const DisplayInstrument::eState state = _instrument.state();
    const bool isReady = state == DisplayInstrument::Ready;
    if (picture())
        ui->pictureLabel->setPixmap(_instrument.picture(picture()));
    ui->textLabel->setText(_complaint.isEmpty() ? stateText() : _complaint + "\n\n" + stateText());
    // The height is worked out anew for each text at the label's greatest width, because a
    // complaint above the instruction needs more lines than the instruction alone.
    ui->textLabel->setFixedHeight(ui->textLabel->heightForWidth(ui->textLabel->maximumWidth()));
    ui->btnCalibrate->setVisible(state == DisplayInstrument::Calibrate);
    ui->btnMeasure->setEnabled(isReady);
    ui->btnPatch->setEnabled(isReady);
    // Keep and Save depend on the stored value and not on the instrument, so a reading can still
    // be used after it has been unplugged.
    ui->btnKeep->setEnabled(_value != nullptr);
    ui->btnSave->setEnabled(_value != nullptr);
}

void DeviceDisplayMeasurementBase::togglePatchWindow() {
    // The same button opens and closes the patch. hideEvent and end() close it as well, so the
    // pointer alone tells whether it is there.
    if (_patchWindow) {
        _patchWindow.reset();
        return;
    }
    _patchWindow = std::make_unique<PatchWindow>(_request->patchColorText());
    _patchWindow->move(window()->pos()); // not over the buttons here, which are on the other side
    _patchWindow->show();
}

// --- Measuring

void DeviceDisplayMeasurementBase::measure() {
    _complaint.clear();
    // Blocks a second click while the reading is under way. showPage enables the button again once
    // the instrument is ready.
    ui->btnMeasure->setEnabled(false);
    _instrument.measure();
}

void DeviceDisplayMeasurementBase::deviceControllerDidReceiveMeasurement(Controller*,
                                                                         const Measurements& measurements) {
    // The instrument can also deliver a reading that nobody here asked for, and accept needs the
    // request.
    if (!_request)
        return;
    // After a rejected reading the earlier value stays, is shown again below the complaint and can
    // still be kept.
    _complaint = accept(measurements) ? QString() : tr("The reading cannot be used. Please try again.");
    showValue();
    showPage();
}

bool DeviceDisplayMeasurementBase::accept(const Measurements& measurements) {
    const eIlluminationMode condition = _instrument.isAmbient() ? IlluminationMode_Ambient : IlluminationMode_Emissive;
    auto value = std::make_unique<YKCT::MeasuredColorValue>(condition, nullptr);
    if (measurements.empty() || !Readings::add(measurements.front(), *value))
        return false;
    // The pointer leads into the value, so it may be used only as long as that object lives.
    const YKCT::YxyColorValue* const Yxy = Readings::complete(*value) ? Readings::yxy(*value) : nullptr;
    // White needs x and y above 0: 0.313 and 0.329 pass, 0 and 0 don't. For other colours it is
    // enough that Yxy exists.
    const bool hasColor = Yxy && (!isWhite() || (Yxy->x() > 0 && Yxy->y() > 0));
    // Black is content with XYZ. At X = Y = Z = 0 the chromaticity would be 0 divided by 0, so Yxy
    // can't be demanded of it.
    if (_request->isMeasureBlack() ? !Readings::xyz(*value) : !hasColor)
        return false;
    if (_mode == MeasureMode_Ambient)
        value->setLux(Readings::illuminance(*value));
    // Comes after all the checks, so a failed reading never touches the value that the user
    // already has.
    _value = std::move(value);
    return true;
}

void DeviceDisplayMeasurementBase::showValue() {
    if (!_value)
        return;
    QStringList parts;
    double lux = 0;
    // Dark readings get two decimals and others one: 0.25 is shown as 0.25, and 120.46 with one
    // decimal only.
    if (const YKCT::XYZColorValue* const xyz = Readings::xyz(*_value))
        parts += tr("%1 cd/m²").arg(NumberText::fixed(xyz->Y(), xyz->Y() < 10 ? 2 : 1));
    if (const YKCT::YxyColorValue* const Yxy = Readings::yxy(*_value))
        parts += tr("x: %1, y: %2").arg(NumberText::fixed(Yxy->x(), 3), NumberText::fixed(Yxy->y(), 3));
    if (_value->lux(lux))
        parts += tr("%1 lux").arg(qRound(lux));
    ui->valueLabel->setText(parts.join(QStringLiteral("    ")));
}

// --- The end

void DeviceDisplayMeasurementBase::end() {
    _patchWindow.reset();
    unRegisterListeners();
    // The cast holds as long as isColorimeter is true just for instruments that a
    // Lucern3DeviceController drives.
    if (_instrument.isColorimeter())
        static_cast<Lucern3DeviceController*>(_instrument.controller())->setLEDIdle();
}

void DeviceDisplayMeasurementBase::keep() {
    // Listening ends before the signal, so whoever receives it may use the instrument or retire
    // this panel. The button is enabled only with a value, which the panel goes on owning.
    end();
    emit _request->sgKeepMeasurement(*_value);
}

void DeviceDisplayMeasurementBase::cancel() {
    end();
    emit sgCancelled(isWhite());
}

void DeviceDisplayMeasurementBase::save() {
    const QString title = Customization::instance()->productName();
    // A cancelled dialog gives an empty text, and so may a name of nothing but blanks or illegal
    // characters. All of them end quietly at the check below.
    const QString name = WorkspaceUtilities::removeIllegalCharFromFileName(
        QInputDialog::getText(this, title, tr("Name of the measurement:")).trimmed());
    if (name.isEmpty())
        return;
    const QString file = name + QStringLiteral(".cxf");
    // The check covers the full file name with its extension: "Booth " is trimmed to "Booth" and
    // tested as "Booth.cxf".
    if (const QString objection = FileUtility::objectionTo(file); !objection.isEmpty()) {
        MessageBox::warning(this, title, objection);
        return;
    }
    const QString path = savedMeasurementsPath() + file;
    // The question comes only for an existing file, and any answer but Yes, also closing the box,
    // keeps it. This and the other early returns leave the panel listening with its value, so the
    // user can try again.
    if (QFile::exists(path) &&
        MessageBox::question(this, title, tr("%1 already exists. Do you want to replace it?").arg(name)) !=
            QMessageBox::Yes)
        return;
    if (!LightingUtilities::createIllumiantFileFromPatchMeasurement(*_value, path)) {
        MessageBox::warning(this, title, tr("Unable to save the measurement."));
        return;
    }
    // Only a file that was written ends the measurement. The signal carries the file's name
    // without its folder.
    end();
    emit sgSavedMeasurements(file, isWhite());
}

// --- The instruments

SondorDisplayMeasurement::SondorDisplayMeasurement(DisplayPatchMeasureDelegate* request, eMeasureMode mode)
    : DeviceDisplayMeasurementBase(request, mode, DeviceControllerConstants::DeviceSondor,
                                   new SondorDeviceStatusControl) {}

// Setting the mark alone would take effect only at the next registration. Calling
// prepareInstrument directly makes the steps begin anew at once, which needs a controller to be
// there.
void SondorDisplayMeasurement::reCalibrate() {
    WorkflowSettings::getInstance()->setNeedToClearCalibration(true);
    prepareInstrument();
}

// The steps clear the calibration when they begin anew.
void SondorDisplayMeasurement::prepareInstrument() {
    if (WorkflowSettings::getInstance()->getNeedToClearCalibration())
        static_cast<SondorDeviceController*>(_instrument.controller())->restartWorkflow();
}

QString SondorDisplayMeasurement::savedMeasurementsPath() const {
    return WorkspaceUtilities::getAmbientMeasurementsPath();
}

// The status control made here passes to the base class, whose destructor deletes it.
Lucern3DisplayMeasurement::Lucern3DisplayMeasurement(DisplayPatchMeasureDelegate* request, eMeasureMode mode)
    : DeviceDisplayMeasurementBase(request, mode, DeviceControllerConstants::DeviceLucern3,
                                   new Lucern3DeviceStatusControl) {}

QString Lucern3DisplayMeasurement::savedMeasurementsPath() const {
    return WorkspaceUtilities::getLucernAmbientMeasurementsPath();
}

#include "moc_DeviceDisplayMeasurementBase.cpp"

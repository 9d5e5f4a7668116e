#include "instruments/DeviceStatusControlBase.h"

#include "ui_DeviceStatusBaseWidget.h"

#include "foundation/Logger.h"
#include "instruments/DeviceController.h"
#include "instruments/DeviceErrors.h"
#include "vocabulary/ColorTypes.h"
#include "widgets/Pictures.h"

DeviceStatusControlBase::DeviceStatusControlBase(QWidget* parent)
    : QWidget(parent)
    , _ui(std::make_unique<Ui::DeviceStatusBaseWidget>()) {
    _ui->setupUi(this);
    _ui->lblBackground->setPixmap(Pictures::load(QStringLiteral(":/z5g2style/Devices/Device-Status-Disp-332x92.png")));
    _ui->lblPageIcon->setPixmap(load("Page"));
    setPageNumberStatus(-1); // until the page knows its chart
}

DeviceStatusControlBase::~DeviceStatusControlBase() = default;

QPixmap DeviceStatusControlBase::load(const char* name) {
    return Pictures::load(QStringLiteral(":/z5g2style/Devices/DSD-%1-332x92.png").arg(QLatin1String(name)));
}

// --- The instrument's events

void DeviceStatusControlBase::deviceBecameOffline() {
    setDevicePixmap(_noDevice);
    _ui->lblName->clear();
    setCalibration(notFoundTitle(), {});
    setDeviceStatusText(tr("please connect your measurement instrument to your computer."));
    setFilterModePixmap({}, {});
    setScanningModePixmap({});
    setErrorPixmap({});
    setYKGAPixmap({});
}

void DeviceStatusControlBase::deviceBecameReady(Controller* controller) {
    setDevicePixmap(devicePicture(controller));
    _ui->lblName->setText(QString::fromStdString(controller->getDisplayName()));
    setYKGAPixmap(_ykga);
    clearError();
    showDeviceInfo(controller);
}

void DeviceStatusControlBase::deviceDidChangeMode(Controller* controller) {
    showDeviceInfo(controller);
}

void DeviceStatusControlBase::deviceErrorOcurred(Controller* controller, int errorCode) {
    if (!errorCode)
        return;
    if (controller->lastLaunchErrorCode()) // then nothing is known of it
        setCalibration(tr("Device not available"), {});
    else
        showDeviceInfo(controller);
    setError(errorCode);
}

void DeviceStatusControlBase::deviceBeginCalibration(Controller*) {
    setDeviceStatusText(tr("Calibrating device..."));
}

void DeviceStatusControlBase::deviceFinishCalibration(Controller* controller, int errorCode) {
    if (errorCode > 0)
        return setDeviceStatusText(calibrationFailure(controller));
    if (errorCode < 0) // the service's, which say why
        return setDeviceStatusText(DeviceErrors::decodeError(errorCode));
    clearError();
    showCalibration(controller->calibrationStatus());
}

void DeviceStatusControlBase::deviceChangeCalibration(Controller* controller, int) {
    showCalibration(controller->calibrationStatus());
}

QString DeviceStatusControlBase::calibrationFailure(Controller*) const {
    return tr("...error with calibration");
}

// --- What several panels show alike

bool DeviceStatusControlBase::showMode(const std::string& mode, std::initializer_list<ModeSigns> modes) {
    const auto* signs =
        std::find_if(modes.begin(), modes.end(), [&](const ModeSigns& candidate) { return candidate.mode == mode; });
    const bool known = signs != modes.end();
    setScanningModePixmap(known ? signs->scan : QPixmap());
    if (known && signs->filter)
        setFilterModePixmap({}, *signs->filter);
    return known;
}

void DeviceStatusControlBase::showCalibration(int status) {
    if (status == 1)
        setCalibration(tr("Device ready"), _calibrated);
    else if (status == 0 || status == -1)
        setCalibration(tr("Device not calibrated"), _notCalibrated);
}

void DeviceStatusControlBase::showIllumination(Controller* controller, const char* panel) {
    const int illumination = controller->getIlluminationMode();
    if (illumination == IlluminationMode_M2)
        return setFilterModePixmap({}, _uvCut);
    if (illumination == IlluminationMode_M0)
        return setFilterModePixmap({}, _uvIncluded);
    setFilterModePixmap({}, {});
    Logger::general().error(sourceLocation(),
                            QStringLiteral("%1::deviceBecameReady(): Unsupported illumination mode %2.")
                                .arg(QLatin1String(panel))
                                .arg(illumination));
}

// --- The layers

void DeviceStatusControlBase::setDevicePixmap(const QPixmap& picture) {
    _ui->lblDevice->setPixmap(picture);
}

void DeviceStatusControlBase::setCalibration(const QString& title, const QPixmap& picture) {
    _ui->lblCalibrationStatus->setPixmap(picture);
    setDeviceStatusTitle(title);
}

void DeviceStatusControlBase::setFilterModePixmap(const QPixmap& lower, const QPixmap& upper) {
    _ui->lblNoFilter->setPixmap(lower);
    _ui->lblUVCut->setPixmap(upper);
}

void DeviceStatusControlBase::setBarcodeModePixmap(const QPixmap& picture) {
    _ui->lblBarCode->setPixmap(picture);
}

void DeviceStatusControlBase::setScanningModePixmap(const QPixmap& picture) {
    _ui->lblScanMode->setPixmap(picture);
}

void DeviceStatusControlBase::setYKGAPixmap(const QPixmap& picture) {
    _ui->lblYKGA->setPixmap(picture);
}

void DeviceStatusControlBase::setErrorPixmap(const QPixmap& picture) {
    _ui->lblWarning->setPixmap(picture);
}

void DeviceStatusControlBase::setError(int errorCode) {
    setErrorPixmap(_error);
    setDeviceStatusText(DeviceErrors::decodeError(errorCode));
}

void DeviceStatusControlBase::clearError() {
    setErrorPixmap({});
    setDeviceStatusText({});
}

void DeviceStatusControlBase::setDeviceStatusTitle(const QString& title) {
    _ui->lblTitle->setText(title);
}

void DeviceStatusControlBase::setDeviceStatusText(const QString& text) {
    _ui->lblStatusMessage->setText(text);
}

void DeviceStatusControlBase::setPageNumberStatus(int page) {
    showPageNumber(page == -1 ? QString() : QString::number(page));
}

void DeviceStatusControlBase::setPageNumberStatus(int page, int count) {
    showPageNumber(QStringLiteral("%1/%2").arg(page).arg(count));
}

void DeviceStatusControlBase::showPageNumber(const QString& text) {
    _ui->lblPageNumber->setText(text);
    _ui->lblPageNumber->setVisible(!text.isEmpty());
    _ui->lblPageIcon->setVisible(!text.isEmpty());
}

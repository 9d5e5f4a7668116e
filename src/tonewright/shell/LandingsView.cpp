/*
 * Fills the start page and ties its controls to the settings. The constructor sets up the form,
 * then the mode buttons, pictures and panels, and begins to watch for instruments last. Whenever
 * the page is shown, the instrument box is refilled and the stored default selected. A user's
 * choice or a newly connected instrument goes to DeviceSettings and shows up as selection and
 * icon. The update state runs through setUpdateStatus(), which rewrites the title line and stores
 * whether to check at startup.
 */
#include "shell/LandingsView.h"

#include "binding/DeviceCenter.h"
#include "binding/DeviceControllerConstants.h"
#include "desktop/Utilities.h"
#include "desktop/VideoLink.h"
#include "foundation/Customization.h"
#include "foundation/DeviceSettings.h"
#include "foundation/WorkflowSettings.h"
#include "shell/MainFrame.h"
#include "ui_LandingsViewForm.h"
#include "widgets/AppPreferencesDialog.h"
#include "widgets/ComboPickerDialog.h"
#include "widgets/HelpView.h"
#include "widgets/Pictures.h"
#include "workflow/WorkspaceUtilities.h"

#include <corvanedevice/devicecenter.h>

#include <functional>

namespace DeviceNames = CorvaneDevice::DeviceControllerConstants;

namespace {

// Tells when an instrument of one kind is there.
class InstrumentWatch : public CorvaneDevice::IDeviceObserver {
public:
    InstrumentWatch(const std::string& name, std::function<void(const QString&)> tell)
        : _name(name)
        , _tell(std::move(tell)) {
        // Done in the body, when _name and _tell are already set, because a report uses both.
        CorvaneDevice::DeviceCenter::sharedDeviceCenter().registerDeviceObserver(this, _name);
    }
    ~InstrumentWatch() { CorvaneDevice::DeviceCenter::sharedDeviceCenter().unregisterDeviceObserver(this, _name); }
    // The device centre knows this object by its address, so a copy would be an observer that was
    // never registered.
    Q_DISABLE_COPY_MOVE(InstrumentWatch)

    void didReceiveDeviceChange(const CorvaneDevice::Device& device, unsigned) override {
        // A disconnection is ignored, so the default instrument stays when its device is
        // unplugged.
        if (device.connected())
            _tell(QString::fromStdString(_name));
    }

private:
    const std::string _name;
    const std::function<void(const QString&)> _tell;
};

} // namespace

// The watches call the page directly through its bare pointer, not through a queued signal: the
// slot runs in whatever thread reports the device, and the page's form must exist as long as they
// do.
struct LandingsView::Instruments {
    explicit Instruments(LandingsView* page)
        : colorimeter(DeviceNames::DeviceLucern3, std::bind_front(&LandingsView::onDisplayDeviceConnected, page))
        , spectrophotometer(DeviceNames::DeviceSondor, std::bind_front(&LandingsView::onDisplayDeviceConnected, page)) {
    }

    InstrumentWatch colorimeter;
    InstrumentWatch spectrophotometer;
};

LandingsView::LandingsView(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::LandingsViewForm>()) {
    // This also connects the on_<object>_<signal> slots by name, so renaming a widget in the form
    // or one of these slots silently cuts the connection.
    ui->setupUi(this);
    setObjectName(QStringLiteral("_landingsView"));
    ui->label_4->setText(ui->label_4->text().arg(Customization::instance()->productName()));

    // Slots run in the order of their connection: the mode is already stored when
    // sgEasyModeButtonToggled goes out.
    connect(ui->_proModeButton, &QRadioButton::toggled, this, &LandingsView::onProModeButtonToggled);
    connect(ui->_easyModeButton, &QRadioButton::toggled, this, &LandingsView::onEasyModeButtonToggled);
    connect(ui->_proModeButton, &QRadioButton::toggled, this, &LandingsView::sgProModeButtonToggled);
    connect(ui->_easyModeButton, &QRadioButton::toggled, this, &LandingsView::sgEasyModeButtonToggled);
    // The Trellan edition starts in basic mode whatever the settings say. The buttons are set
    // after the connections, so a change here runs the slots too, but the page's creator can't
    // have connected to the sg signals yet.
    const bool isEasy = Customization::isTrellan() || WorkflowSettings::getInstance()->getUseEasyMode();
    ui->_easyModeButton->setChecked(isEasy);
    ui->_proModeButton->setChecked(!isEasy);

    ui->_helpLabel->setText(HelpView::textOf(QStringLiteral("LandingsPage")));

    initPictures();
    initPanels();
    setupHelpVideos();
    // Comes last because a report from an instrument uses the instrument box and the icon label.
    _instruments = std::make_unique<Instruments>(this);
}

// Defined here, where Instruments and the form are complete types, as their unique_ptr members
// need. _instruments is the last member and so goes first, which ends the watching while the form
// still exists.
LandingsView::~LandingsView() = default;

void LandingsView::initPictures() {
    ui->lblChromaforgeLogo->setPixmap(Pictures::load(Customization::instance()->resourceLandingPath() +
                                                     QLatin1String("Chromaforge-Logo-275x60.png")));

    for (QLabel* const line : {ui->_labelLineLeft, ui->_labelLineLeft_2, ui->_labelLineLeft_3, ui->_labelLineLeft_4})
        line->setPixmap(Pictures::load(QStringLiteral(":/z5g2style/Spacer-left-20x2.png")));
    for (QLabel* const line : {ui->_labelLineCenter, ui->_labelLineCenter_2, ui->_labelLineCenter_3,
                               ui->_labelLineCenter_10, ui->_labelLineCenter_6, ui->_labelLineCenter_4})
        line->setPixmap(Pictures::load(QStringLiteral(":/z5g2style/Spacer-center-20x2.png")));
    for (QLabel* const line :
         {ui->_labelLineRight, ui->_labelLineRight_2, ui->_labelLineRight_3, ui->_labelLineRight_4})
        line->setPixmap(Pictures::load(QStringLiteral(":/z5g2style/Spacer-right-20x2.png")));
}

void LandingsView::initPanels() {
    WorkflowSettings* const settings = WorkflowSettings::getInstance();
    ui->widgetApplicationInfo->hide();
    ui->widgetApplicationHelp->setVisible(Customization::instance()->showApplicationHelp());

    // Has to be read before setUpdateStatus() below, which writes _checkForUpdates back to the
    // settings and would otherwise store the initial false.
    _checkForUpdates = settings->getUpdateAtStartup();
    ui->_checkForUpdatesCkb->setChecked(_checkForUpdates);

    const bool isOpen = settings->isAppSettingsNodeExpanded();
    // setChecked() doesn't emit clicked, so the slot that shows the panel won't run and the panel
    // is set here as well.
    ui->_deviceApplicationSettings->setChecked(isOpen);
    ui->widgetApplicationSettings->setVisible(isOpen);
    ui->_labelLineCenter_10->hide(); // nothing is between it and the line above
    ui->_preferencesButton->hide();  // what it sets belongs to a program that this product comes without

    setUpdateStatus(_updater.init() ? UpdateStatus_Initialized : UpdateStatus_Failed);
}

// The box is filled before the default is looked up, since refilling loses the selection.
void LandingsView::showEvent(QShowEvent*) {
    loadDeviceChoices();
    setDefaultDisplayDeviceFromSettings();
    ui->lblCopyright->setText(Customization::instance()->copyrightString());
}

// --- Basic and advanced mode

void LandingsView::onEasyModeButtonToggled(bool checked) {
    // The two slots call each other through setChecked(), which ends because toggled is emitted
    // only on a change. Only this one stores the mode: turning advanced mode on unchecks the basic
    // button, whose toggled(false) then stores false.
    ui->_proModeButton->setChecked(!checked);
    WorkflowSettings::getInstance()->setUseEasyMode(checked);
}

void LandingsView::onProModeButtonToggled(bool checked) {
    ui->_easyModeButton->setChecked(!checked);
}

// --- The instrument

void LandingsView::loadDeviceChoices() {
    Customization* const edition = Customization::instance();
    // Clearing the box and adding the first entry change the current index, to -1 and then to 0.
    // Without this flag the slot would take that for a choice and overwrite the stored default
    // with the first instrument.
    _choicesLoaded = false;
    ui->cboDefaultDisplayDevice->clear();
    // The user sees the edition's name, while the settings' name is kept as data for lookup and
    // storing. setDeviceIcon() relies on this order: 0 is the Lucern3, 1 the Sondor.
    for (const QString& name : {DeviceSettings::Lucern3_DEVICE_NAME, DeviceSettings::SONDOR_DEVICE_NAME})
        ui->cboDefaultDisplayDevice->addItem(edition->activeDeviceName(name), name);
    _choicesLoaded = true;
}

void LandingsView::setDefaultDisplayDeviceFromSettings() {
    const QString name = DeviceSettings::getInstance()->getDefaultDisplayDeviceName();
    // MatchFixedString alone ignores case; the second flag makes the comparison exact.
    const int index =
        ui->cboDefaultDisplayDevice->findData(name, Qt::UserRole, Qt::MatchFixedString | Qt::MatchCaseSensitive);
    if (index >= 0)
        ui->cboDefaultDisplayDevice->setCurrentIndex(index);
    // Needed besides the slot, which stays silent when the index doesn't change: after a refill
    // entry 0 is already current, so selecting 0 emits nothing. An unknown name gives -1, which
    // leaves the selection alone and shows the icon of entry 0.
    setDeviceIcon(std::max(index, 0));
}

void LandingsView::on_cboDefaultDisplayDevice_currentIndexChanged(int deviceIndex) {
    if (!_choicesLoaded)
        return;
    DeviceSettings::getInstance()->setDefaultDisplayDeviceName(
        ui->cboDefaultDisplayDevice->itemData(deviceIndex).toString());
    setDeviceIcon(deviceIndex);
}

void LandingsView::setDeviceIcon(int deviceIndex) {
    // Stays for an index other than 0 and 1, such as the -1 of an empty selection.
    QString picture = QStringLiteral(":/z5g2style/Devices/Device-Status-not-connected-64x52.png");
    if (deviceIndex == 0)
        picture = Customization::instance()->resourceDevicesPath() + QLatin1String("DSD-Lucern3-74x50.png");
    else if (deviceIndex == 1)
        picture = QStringLiteral(":/deviceimages/SondorGen2/LandingsDevices.png");
    ui->deviceLabel->setPixmap(Pictures::load(picture));
}

void LandingsView::onDisplayDeviceConnected(const QString& deviceName) {
    if (DeviceSettings::getInstance()->hasUserSpecifiedDefaultDisplayDeviceName())
        return;
    // The framework's name is not what the box holds as data, so it goes through the settings and
    // is read back from there in their spelling.
    DeviceSettings::getInstance()->setDefaultDisplayDeviceNameFromInternalName(deviceName);
    setDefaultDisplayDeviceFromSettings();
}

// --- Panels

void LandingsView::on__deviceApplicationSettings_clicked(bool checked) {
    ui->widgetApplicationSettings->setVisible(checked);
    WorkflowSettings::getInstance()->setAppSettingsNodeExpanded(checked);
}

void LandingsView::on__appInfoButton_clicked(bool checked) {
    // Not stored, unlike the settings panel: this one starts hidden whenever the page is created.
    ui->widgetApplicationInfo->setVisible(checked);
}

void LandingsView::on__preferencesButton_clicked() {
    AppPreferencesDialog dialog(this);
    dialog.setModal(true);
    dialog.exec();
}

// --- Version and updates

void LandingsView::setUpdateStatus(eUpdateStatus status) {
    _updateStatus = status;
    // The condition is evaluated first, so the version is read only after setApplicationVersion()
    // has succeeded.
    const QString version =
        tr("v") +
        (WorkspaceUtilities::setApplicationVersion() ? QCoreApplication::applicationVersion() : tr("<unknown>"));
    const QString framework =
        QString::fromUtf8(YKStringGetCString(YKDeviceCenterGetVersion(YKDeviceCenterGetDistributedCenter())));
    // A failed start of the updater outranks the check box: it shows ERROR even when checking is
    // on, yet the user's choice is still stored below.
    const QString check = status == UpdateStatus_Failed ? tr("ERROR") : _checkForUpdates ? tr("ON") : tr("OFF");
    ui->_lblApplicationInfoTitle->setText(
        tr("%1 | YKD Version: %2 | Check for update: %3").arg(version, framework, check));
    WorkflowSettings::getInstance()->setUpdateAtStartup(_checkForUpdates);
}

void LandingsView::on__checkForUpdatesCkb_clicked(bool checked) {
    _checkForUpdates = checked;
    // Passes the last status again, so that only the ON or OFF in the title and the stored setting
    // change.
    setUpdateStatus(_updateStatus);
}

void LandingsView::on__btnCheckUpdate_clicked(bool) {
    _updater.checkForUpdate(true);
}

// --- Help

void LandingsView::setupHelpVideos() {
    // The map sorts by translated title, so the picker lists the videos alphabetically and not in
    // this order. Titles must stay distinct in each translation, or the later entry replaces the
    // earlier one.
    _videos = {
        {tr("About Chromaforge"), QStringLiteral("v1")},
        {tr("Display Profiling with Chromaforge (Basic Mode)"), QStringLiteral("v2")},
        {tr("Display Profiling with Chromaforge (Advanced Mode)"), QStringLiteral("v3")},
        {tr("Display Quality with Chromaforge (Advanced Mode)"), QStringLiteral("v4")},
        {tr("Display Quality Trending with Chromaforge"), QStringLiteral("v5")},
        {tr("Display Uniformity with Chromaforge"), QStringLiteral("v6")},
        {tr("Printer Profiling with Chromaforge (Basic Mode)"), QStringLiteral("v7")},
        {tr("Printer Profiling with Chromaforge (Advanced Mode)"), QStringLiteral("v8")},
        {tr("Printer Options with Chromaforge (Advanced Mode)"), QStringLiteral("v9")},
        {tr("Projector Profiling with Chromaforge (Advanced Mode)"), QStringLiteral("v10")},
        {tr("Printer Quality with Chromaforge (Advanced Mode)"), QStringLiteral("v11")},
        {tr("Data Analysis with Chromaforge (Advanced Mode)"), QStringLiteral("v12")},
    };
}

void LandingsView::on__trainingVideoBtn_clicked(bool) {
    const QString title = pickVideo(_videos.keys());
    if (!title.isEmpty())
        launchVideo(_videos.value(title));
}

QString LandingsView::pickVideo(const QStringList& titles) {
    ComboPickerDialog dialog(this);
    dialog.setModal(true);
    dialog.setWindowTitle(QObject::tr("Play Video"));
    dialog.setPrompt(QObject::tr("Select a video title to play:\n"));
    dialog.loadChoices(titles);
    // Cancelling and an index outside the list both give an empty title, which the caller takes as
    // nothing to play.
    return dialog.exec() == QDialog::Accepted ? titles.value(dialog.getChoice()) : QString();
}

void LandingsView::launchVideo(const QString& video) {
    VideoLink::getInstance(MainFrame::_mainFrame)->launchURLWithMovieName(video);
}

void LandingsView::on__onlineInfoBtn_clicked(bool) {
    Utilities::getInstance()->launchBrowserWithUrl(Customization::instance()->helpUrl());
}

#include "moc_LandingsView.cpp"

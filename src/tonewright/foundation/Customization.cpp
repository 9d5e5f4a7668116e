/*
 * Registers the process-wide switchboard and gives its default answers, drawn from constants, the
 * ActiveWorkflow globals, ChromaforgeSettings, and interfaces fetched through required() and
 * provided(). Workflows and display controllers are made in two steps: a virtual hook picks the
 * class, then an interface builds the object, so an edition can change the choice alone.
 * Controllers are cached by display number for the current instrument; DeviceSettings calls
 * onDefaultDisplayDeviceChanged() to retire them when the instrument is set.
 */
#include "foundation/Customization.h"

#include "foundation/ChromaforgeSettings.h"
#include "foundation/DeviceSettings.h"
#include "foundation/Edition.h"
#include "foundation/Logger.h"
#include "foundation/MakerSite.h"
#include "foundation/UpperRooms.h"
#include "foundation/YKLocale.h"
#include "vocabulary/ActiveWorkflow.h"

#include <QCoreApplication>

Customization* Customization::_instance = nullptr;
QMap<Customization::eConnectStatus, QString> Customization::_connectMsg;

// The first switchboard is the program's own, from its first moment on: what its constructor calls may ask for it.
Customization::Customization()
    : _productName(tr("Chromaforge"))
    , _firmName(QStringLiteral("Corvane")) {
    // Without this, a call of instance() during construction would find no object and start to
    // create a second one. Such an early caller gets the answers of this base class, as the
    // derived part doesn't exist yet.
    if (!_instance)
        _instance = this;

    // Each name stands for itself until setActiveDeviceName() gives it another. The names are
    // global objects of another source file, so no Customization may be built during static
    // initialisation.
    for (const QString& name : {DeviceSettings::OLD_SONDOR_DEVICE_NAME, DeviceSettings::SONDOR_DEVICE_NAME,
                                DeviceSettings::Lucern3_DEVICE_NAME})
        _knownDeviceNames.insert(name, name);
    // An edition's constructor runs after this one and can set its own address. Setting it again
    // invalidates pointers that appcastPath() gave out before.
    setAppcastPath(MakerSite::feedAddress(QStringLiteral("/Downloads/Autoupdate/chromaforge_mac_appcast.xml")));
}

Customization::~Customization() {
    // A further object that was never registered must not take the registered one away when it
    // dies.
    if (_instance == this)
        _instance = nullptr;
}

Customization* Customization::instance() {
    if (!_instance)
        _instance = Edition::create();
    return _instance;
}

bool Customization::isNorvik() {
    return Edition::isNorvik();
}

bool Customization::isTrellan() {
    return Edition::isTrellan();
}

// --- Objects that an edition chooses

WorkFlow* Customization::workflowFactory(eWorkflowType type) {
    // The type goes along with the class because several types share one class.
    return required<UpperRooms>().makeWorkFlow(workflowClass(type), type);
}

WorkflowClass Customization::workflowClass(eWorkflowType type) const {
    switch (type) {
    case WorkflowType_DisplayProfile:
    case WorkflowType_ProjectorProfile:
    case WorkflowType_DisplayProfileEasy:
    case WorkflowType_ProjectorProfileEasy:
    case WorkflowType_DisplayQA:
    case WorkflowType_DisplayUniformity:
    case WorkflowType_ProjectorQA:
        return WorkflowClass::DisplayWorkflow;
    case WorkflowType_ScannerProfile:
    case WorkflowType_ScannerProfileSecond:
        return WorkflowClass::ScannerProfileWorkflow;
    case WorkflowType_MeasureChart:
        return WorkflowClass::MeasurePrintChartWorkflow;
    case WorkflowType_MeasureReferenceChart:
        return WorkflowClass::MeasureReferenceChartWorkflow;
    case WorkflowType_DeviceLinkProfile:
        return WorkflowClass::LinkProfileWorkflow;
    // A type without a case of its own gets the plain base class, without any notice.
    default:
        return WorkflowClass::WorkFlow;
    }
}

UniformityColorSource* Customization::uniformityColorSourceFactory() {
    // Null tells the caller that no source is available.
    const UniformityColorSources* const sources = provided<UniformityColorSources>();
    return sources ? sources->makeUniformityColorSource() : nullptr;
}

DeviceMatrixSelector* Customization::getDeviceMatrixSelector() {
    return required<UpperRooms>().makeMatrixSelector();
}

BaseDisplayController* Customization::getDDCController() {
    const std::string instrument = DeviceSettings::getInstance()->getInternalDefaultDisplayDeviceName();
    // For a display not seen before, operator[] adds an empty entry, which the assignment below
    // fills in place through the reference. If nothing gets made, the entry stays null and the
    // next call tries again.
    std::shared_ptr<BaseDisplayController>& controller =
        _controllers[required<UpperRooms>().selectedDisplay().displayId];
    // A cached controller keeps the instrument it was built with, whatever name was fetched above;
    // hence the cache must be emptied when the instrument changes.
    if (const MonitorControl* const control = provided<MonitorControl>(); control && !controller)
        controller = control->makeController(controllerClass(), instrument);
    return controller.get();
}

ControllerClass Customization::controllerClass() const {
    if (required<UpperRooms>().selectedDisplay().isAppleDisplay) {
        Logger::display().message(QStringLiteral("Apple Display - will try Dispatrol"));
        return ControllerClass::AppleDisplayController;
    }
    Logger::display().message(QStringLiteral("NOT an Apple Display - will try Tessary DDC"));
    return ControllerClass::TessaryDisplayController;
}

// Pages may still hold the controllers made for the former instrument, so these live on.
void Customization::onDefaultDisplayDeviceChanged() {
    // The copies must be taken before the clear, which could otherwise drop the last owner of a
    // controller that a page holds as a bare pointer. The list grows with every change and is
    // released with this object.
    _formerControllers += _controllers.values();
    _controllers.clear();
}

// --- Instruments

void Customization::setActiveDeviceName(const QString& name, const QString& shownName) {
    _activeDeviceNames.insert(name, shownName);
}

void Customization::setActiveDeviceName(const QString& name) {
    // Goes through the virtual overload, so an edition that overrides it sees this call too. For
    // an unknown name the placeholder text is stored as its shown name.
    setActiveDeviceName(name, knownDeviceName(name));
}

QString Customization::activeDeviceName(const QString& name) const {
    // A shown name that was set wins even if it is empty.
    return _activeDeviceNames.contains(name) ? _activeDeviceNames.value(name) : knownDeviceName(name);
}

QString Customization::knownDeviceName(const QString& name) const {
    return _knownDeviceNames.value(name, tr("<unknown device type>"));
}

// --- Displays

bool Customization::isDisplayReady(eConnectStatus&) {
    return true;
}

bool Customization::isDisplayConnectedWithUSB(eConnectStatus& status) {
    BaseDisplayController* controller = getDDCController();
    // Without a controller the answer is false and status keeps the caller's value, so the caller
    // should set it beforehand.
    return controller && required<MonitorControl>().tryConnection(controller, status);
}

void Customization::initConnectionStatus() {
    // The texts are translated here, once, and stay in the language in force at that moment.
    _connectMsg = {
        {ConnectStatus_Connected, tr("Display connection succeeded.")},
        {ConnectStatus_NoDisplayFound, tr("No matching displays found.<br/>Please verify that the display is connected "
                                          "to the computer<br/>with a USB "
                                          "cable.<br/>")},
        {ConnectStatus_SeveralDisplaysFound,
         tr("Found more than one matching display.<br/>Please connect the USB cable only to the display you want to "
            "calibrate.<br/>")},
        {ConnectStatus_OpenFailed,
         tr("A matching display was found, but it could not be opened.<br/>Possible cause: installation or system "
            "problem.<br/>")},
    };
    _connectionHelp =
        tr("%1<br/>If the display is connected to USB, try the following procedure:<br/>Disconnect the display from AC "
           "power<br/>Wait a moment<br/>Reconnect the AC power<br/><br/>If the display still can't connect,<br/> there "
           "may be a compatibility issue with the USB 3.0 cable.<br/> Try using a USB 2.0 cable instead.");
}

QString Customization::connectionMessage(eConnectStatus status) {
    // The messages are shared by all objects but the help text belongs to one, so a second object
    // finds the first filled and the second empty; both need the test.
    if (_connectMsg.isEmpty() || _connectionHelp.isEmpty())
        initConnectionStatus();
    // arg() returns a new string, so the %1 in the stored help text remains for the next message.
    return _connectionHelp.arg(_connectMsg.value(status, tr("Connection error.")));
}

bool Customization::getSupportedDisplays(QList<DisplayInfo>& displays) {
    // Replaces whatever the caller's list held.
    displays = required<UpperRooms>().displays();
    return !displays.isEmpty();
}

QString Customization::noDisplayFoundStr() {
    return tr("No displays were found.");
}

QString Customization::selectedDisplayName() {
    const UpperRooms& rooms = required<UpperRooms>();
    // The display numbers are compared, not positions in the list; without a match the name is
    // empty.
    for (const DisplayInfo& display : rooms.displays())
        if (display.displayId == rooms.currentDisplayIndex())
            return display.displayName;
    return {};
}

QString Customization::selectedDisplayMfgId() {
    return required<UpperRooms>().selectedDisplay().manufacturerId;
}

// --- Calibration

bool Customization::showCalMatrix(const QString&) {
    return true;
}

bool Customization::useCalibrationMatrix() {
    // Looks at ActiveWorkflow::type, whereas the page options below look at objectType.
    return !isProjectorWorkflow(ActiveWorkflow::type);
}

bool Customization::getCalibrationMatrix(QString&) {
    // False means that there is no matrix, and the caller's string is left as it was.
    return false;
}

QString Customization::handleSetLuminanceFailed() {
    return tr("Internal error.");
}

bool Customization::uniformityGridChoices(QMap<eUniformityGrid, QString>& choices) {
    // Adds to the caller's map without clearing it. The text is translated in the context of
    // QObject, so a plain tr() would look it up elsewhere.
    choices.insert(eUniformityGrid(1), QObject::tr("3x3 Grid"));
    return true;
}

// --- Options of the display pages, by the workflow at work

bool Customization::showLuminanceWidget() {
    return ActiveWorkflow::objectType == WorkflowType_DisplayProfile ||
           ActiveWorkflow::objectType == WorkflowType_DisplayProfileEasy;
}

bool Customization::showAmbientLightWidget() {
    return ActiveWorkflow::objectType == WorkflowType_DisplayProfile ||
           ActiveWorkflow::objectType == WorkflowType_DisplayProfileEasy;
}

bool Customization::showContrastRatioWidget() {
    // The easy variant is left out here, though it does get the luminance and ambient light
    // widgets.
    return ActiveWorkflow::objectType == WorkflowType_DisplayProfile;
}

bool Customization::showGlarestopWidget() {
    return ActiveWorkflow::objectType == WorkflowType_DisplayProfile;
}

// --- Sections that the user has folded out

bool Customization::showDisplayWorkflows() {
    // Read afresh at each call, so folding a section takes effect the next time someone asks.
    return ChromaforgeSettings::getInstance()->getDisplayProfilingMenu();
}

bool Customization::showProjectorWorkflows() {
    return ChromaforgeSettings::getInstance()->getProjectorProfilingMenu();
}

bool Customization::showPrinterWorkflows() {
    return ChromaforgeSettings::getInstance()->getPrinterProfilingMenu();
}

bool Customization::showScannerWorkflows() {
    return ChromaforgeSettings::getInstance()->getScannerProfilingMenu();
}

bool Customization::showToolsWorkflows() {
    return ChromaforgeSettings::getInstance()->getToolsMenu();
}

// --- Help and the notice of rights

void Customization::getHelpSearchPath(QStringList& folders) {
    folders = helpFolders(QStringLiteral("Help"));
}

QStringList Customization::helpFolders(const QString& folderName) {
    const QString folder = QCoreApplication::applicationDirPath() + '/' + folderName + '/';
    // Order is priority: with the short name "de" this gives Help/de/, then Help/en/, then Help/
    // itself.
    return {folder + YKLocale::shortName() + '/', folder + QStringLiteral("en/"), folder};
}

bool Customization::shouldShowHelpTopic(const QString&) {
    return true;
}

QString Customization::helpUrl() {
    return QStringLiteral("http://%1/support/Chromaforge").arg(MakerSite::host());
}

int Customization::copyrightCurrentDate() {
    // __DATE__ reads "Mmm dd yyyy" and pads a one-digit day with a space. simplified() removes the
    // double space; otherwise the split would yield an extra empty part and index 2 would be the
    // day instead of the year.
    return QByteArray(__DATE__).simplified().split(' ').at(2).toInt();
}

QString Customization::copyrightString() {
    return tr("Copyright © %1 - %2 %3. All rights reserved.")
        .arg(copyrightStartDate())
        .arg(copyrightCurrentDate())
        .arg(_firmName);
}

#include "moc_Customization.cpp"

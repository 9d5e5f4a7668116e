/*
 * Answers what the Norvik edition offers: its names, update feed, workflow classes, supported
 * displays, texts and page markup. The constructor fills fields of the base class and creates the
 * trigger file, which the destructor removes. Several methods take the base class's answer and
 * change one part of it. Displays and monitor control come from objects that the program provides,
 * and the code allows for a missing MonitorControl. The class's own state is the firmware thread,
 * which showAdvancedEditorWorkflow() makes and starts and the destructor waits for.
 */
#include "foundation/NorvikCustomization.h"

#include "foundation/ChromaforgeSettings.h"
#include "foundation/Logger.h"
#include "foundation/MakerSite.h"
#include "foundation/NumberText.h"
#include "foundation/UpperRooms.h"
#include "foundation/WorkflowSettings.h"
#include "vocabulary/ActiveWorkflow.h"

#include <QFile>
#include <QThread>

namespace {

constexpr QLatin1String MFGID_NORVIK("NVQ");
constexpr QLatin1String SUPPORTED_MODELS[] = {QLatin1String("Norvik KM2505"), QLatin1String("Norvik KL330")};
constexpr QLatin1String USER_NORVIK_HELP_PATH("Norvik-Help");

// As long as this file exists, the maker's background program knows that the application runs.
constexpr QLatin1String DAEMON_TRIGGER("/tmp/example.norvik.tonewright.trigger");

// Everybody can write to that folder: a link left there must not lead to another file.
void createDaemonTrigger() {
    QFile::remove(DAEMON_TRIGGER);
    // NewOnly lets open() fail when anything already has this name, so a file left by a run that
    // ended abnormally has to be removed first. The temporary QFile closes the new file at once,
    // still empty.
    if (!QFile(DAEMON_TRIGGER).open(QIODevice::WriteOnly | QIODevice::NewOnly))
        Logger::display().message(QStringLiteral("Could not create daemon trigger file at %1").arg(DAEMON_TRIGGER));
}

bool isSupportedModel(const DisplayInfo& display) {
    // Only the beginning has to match, with case: "Norvik KL330 (2)" is supported, "norvik KL330"
    // isn't.
    return std::any_of(std::begin(SUPPORTED_MODELS), std::end(SUPPORTED_MODELS),
                       [&](QLatin1String model) { return display.displayName.startsWith(model); });
}

} // namespace

NorvikCustomization::NorvikCustomization() {
    _productName = QStringLiteral("Tonewright");
    _firmName = QStringLiteral("Norvik");
    _displayMfgId = MFGID_NORVIK;
    setAppcastPath(
        MakerSite::feedAddress(QStringLiteral("/Downloads/Autoupdate/Tonewright/tonewright_mac_appcast.xml")));
    createDaemonTrigger();
}

NorvikCustomization::~NorvikCustomization() {
    if (_firmwareVersionThread) {
        // Cut off first, so that a result arriving during the wait isn't sent to an object that is
        // being destroyed. The wait is needed because Qt aborts the program when a running QThread
        // is destroyed, and the member goes right after this body.
        _firmwareVersionThread->disconnect(this);
        _firmwareVersionThread->wait();
    }
    QFile::remove(DAEMON_TRIGGER);
}

WorkflowClass NorvikCustomization::workflowClass(eWorkflowType type) const {
    if (type == WorkflowType_LoadCalibration)
        return WorkflowClass::LoadCalibrationWorkflow;
    if (type == WorkflowType_AdvancedEditor)
        return WorkflowClass::AdvancedEditorWorkflow;
    // Only DisplayWorkflow is exchanged; a type that the base class maps to
    // ScannerProfileWorkflow, say, keeps it.
    const WorkflowClass general = Customization::workflowClass(type);
    return general == WorkflowClass::DisplayWorkflow ? WorkflowClass::NorvikDisplayWorkflow : general;
}

ControllerClass NorvikCustomization::controllerClass() const {
    return ControllerClass::DisplayController;
}

DeviceMatrixSelector* NorvikCustomization::getDeviceMatrixSelector() {
    return required<UpperRooms>().makeRGPhosphorMatrixSelector();
}

bool NorvikCustomization::isDisplayReady(eConnectStatus& status) {
    // In a projector workflow the USB check is skipped, and status stays as the caller set it.
    return isProjectorWorkflow(ActiveWorkflow::objectType) || isDisplayConnectedWithUSB(status);
}

// Appends without clearing, and the result looks at the whole list: one that comes in filled gives
// true even if no display was added.
bool NorvikCustomization::getSupportedDisplays(QList<DisplayInfo>& displays) {
    const bool takeAll =
        isProjectorWorkflow(ActiveWorkflow::objectType) || WorkflowSettings::getInstance()->ignoreDisplayCheck();
    for (const DisplayInfo& display : required<UpperRooms>().displays()) {
        if (takeAll || isSupportedModel(display))
            displays.append(display);
    }
    return !displays.isEmpty();
}

QString NorvikCustomization::noDisplayFoundStr() {
    return tr("Failed to find any of the supported Norvik displays.");
}

bool NorvikCustomization::showCalMatrix(const QString& manufacturerId) {
    return manufacturerId.compare(MFGID_NORVIK, Qt::CaseInsensitive) != 0;
}

QString NorvikCustomization::handleSetLuminanceFailed() {
    double desired = 0;
    double achieved = 0;
    const MonitorControl* const control = provided<MonitorControl>();
    // Without a provided MonitorControl, or when no monitor is selected, the two numbers stay
    // unused and the text says "Internal error."
    const bool known = control && control->calibratedLuminance(desired, achieved);
    return tr("Could not achieve the desired luminance.\n\n") +
           (known ? tr("Target Luminance:    %1\nLuminance Achieved:  %2")
                        .arg(NumberText::plain(desired), NumberText::plain(achieved))
                  : tr("Internal error.")) +
           tr("\n\nClick OK to proceed, or Cancel to try the calibration again.");
}

bool NorvikCustomization::uniformitySettingForCalibration() {
    return ChromaforgeSettings::getInstance()->getUniformityCalibration();
}

bool NorvikCustomization::uniformityGridChoices(QMap<eUniformityGrid, QString>& choices) {
    choices.insert(eUniformityGrid(2), QObject::tr("5x5 Grid"));
    return Customization::uniformityGridChoices(choices);
}

bool NorvikCustomization::showAdvancedEditorWorkflow() {
    const MonitorControl* const control = provided<MonitorControl>();
    // Made and connected once, then reused: a second connection would report each outcome twice.
    // If no thread could be made, the next call tries again. The connection goes by name, as
    // QThread itself doesn't declare sgConnectFinished.
    if (control && !_firmwareVersionThread && (_firmwareVersionThread = control->makeFirmwareVersionThread()))
        connect(_firmwareVersionThread.get(), SIGNAL(sgConnectFinished(bool)), this, SLOT(onConnectFinished(bool)));
    if (control && _firmwareVersionThread)
        control->startFirmwareVersionThread(_firmwareVersionThread.get(), getDDCController());
    return true;
}

void NorvikCustomization::onConnectFinished(bool hasAdvancedEditor) {
    emit sgShowAdvancedEditorWorkflow(hasAdvancedEditor);
}

void NorvikCustomization::getHelpSearchPath(QStringList& folders) {
    Customization::getHelpSearchPath(folders);
    folders += helpFolders(USER_NORVIK_HELP_PATH);
}

QString NorvikCustomization::openPage() {
    return QStringLiteral("<html>\n<head>\n<meta http-equiv='Content-Type' content='text/html; charset=UTF-8' />\n"
                          "<title>Tonewright %1</title>\n%2\n</head>\n");
}

QString NorvikCustomization::headerRow() {
    // The first row has three cells and the second spans three, so this belongs into a table of
    // three columns.
    return QStringLiteral(
        "<tr>    <th class='title' style='font-size: 18pt; font-weight: bold; text-align: left;'>Tonewright</th>"
        "    <th class='title'></th>"
        "    <th class='title' style='font-size: 18pt; font-weight: bold; text-align: right;'>%1</th></tr>"
        "<tr>    <th class='top' colspan='3'>&ensp;%2</th></tr>");
}

#include "moc_NorvikCustomization.cpp"

/*
 * Gathers helpers that share little but one object, made on first use: chart sizes and measuring
 * times, processes and windows, keeping displays awake, web pages, videos and names for temporary
 * profiles. Many are static and keep nothing. The object itself holds the timer that runs while
 * displays are kept awake, and the movie and address of a video search, whose answer comes later
 * through a slot. When the page of a video isn't found, the copy in the program's folder is opened
 * instead.
 */
#include "desktop/Utilities.h"

#include "binding/MeasurementDevices.h"
#include "colour/ColorValue.h"
#include "desktop/NetworkLaunchManager.h"
#include "desktop/PowerAwareApplication.h"
#include "desktop/ScreenSaver.h"
#include "foundation/Delay.h"
#include "foundation/DeviceSettings.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/MakerSite.h"
#include "foundation/MessageBox.h"
#include "foundation/UpperRooms.h"
#include "foundation/YKLocale.h"

#include <corvanedevice/devicecenter.h>

#include <QApplication>
#include <QDesktopServices>
#include <QDir>
#include <QHostInfo>
#include <QProcess>
#include <QRegularExpression>
#include <QScreen>
#include <QTimer>
#include <QUrl>
#include <QWidget>

const QString Utilities::VIDEO_DIRECTORY = QStringLiteral("/Video/");

Utilities* Utilities::getInstance() {
    static Utilities* const instance = new Utilities;
    return instance;
}

// Compares the two proportions to see which side limits the chart. An area of 400 x 300 is wider
// than paper of 210 x 297 (1.33 against 0.71), so the height stays 300 and the width becomes 300 *
// 210 / 297 = 212. In an area of 200 x 300 the width limits it, which gives 200 x 282. The integer
// division rounds down, so the chart doesn't outgrow the area. If both paper sides are 0, the
// result is a square.
QSize Utilities::getTestChartSize(int areaWidth, int areaHeight, int paperWidth, int paperHeight) {
    const double areaRatio = areaHeight > 0 ? double(areaWidth) / areaHeight : 1.0;
    const double paperRatio = paperHeight > 0 ? double(paperWidth) / paperHeight : 1.0;
    if (areaRatio > paperRatio)
        return {paperHeight > 0 ? areaHeight * paperWidth / paperHeight : areaHeight, areaHeight};
    return {areaWidth, paperWidth > 0 ? areaWidth * paperHeight / paperWidth : areaWidth};
}

// --- Measurements

YKMeasurementType Utilities::toMeasurementType(eIlluminationMode mode) {
    // Modes that read light itself share one type, and the M conditions share the other with the
    // custom mode. A mode added to the enumeration yields -1 until it gets a case here.
    switch (mode) {
    case IlluminationMode_Ambient:
    case IlluminationMode_Emissive:
        return 0;
    case IlluminationMode_M0:
    case IlluminationMode_M1:
    case IlluminationMode_M2:
    case IlluminationMode_Custom:
        return 1;
    default:
        return -1;
    }
}

double Utilities::getDisplayEstimationTime(int patchCount) const {
    double perPatch = 0;
    // The times are per patch and depend on the instrument chosen in the settings: 100 patches
    // take 90000 ms with the first one, and 325000 or 230000 ms with the second, depending on its
    // generation and mode. Callers must check for -1 before they add or show the result.
    switch (DeviceSettings::getInstance()->getDefaultMeasurementDevice()) {
    case MeasurementDevice_Lucern3:
        perPatch = 900;
        break;
    case MeasurementDevice_Sondor:
        perPatch = required<UpperRooms>().isSondorGen2InNormalMode() ? 3250 : 2300;
        break;
    default:
        Logger::general().error(sourceLocation(),
                                QStringLiteral("Device is not supported for display estimation time"));
        return -1;
    }
    return perPatch * patchCount;
}

// Turns the device centre's run loop a single time, so a loop that waits for an instrument has to
// call this on each round.
void Utilities::processAllEvents() {
    YKDeviceCenterRunLoopOnce(YKDeviceCenterGetDistributedCenter());
}

// --- The system

int Utilities::numInstancesOfProcessRunning(const QString& name) {
    const QDir processes(QStringLiteral("/proc"));
    // Folders in /proc whose names begin with a digit belong to processes.
    const QStringList ids = processes.entryList({QStringLiteral("[0-9]*")}, QDir::Dirs);
    return std::count_if(ids.cbegin(), ids.cend(), [&](const QString& id) {
        QFile arguments(processes.filePath(id + QStringLiteral("/cmdline")));
        if (!arguments.open(QIODevice::ReadOnly))
            return false; // it has just ended
        // The arguments are separated by zero bytes, and the first is the program as it was
        // started: "/opt/bin/SomeTray" followed by options compares as "SomeTray". Without a
        // slash, lastIndexOf() gives -1 and the whole text is compared. Kernel threads have an
        // empty command line, which still splits into one empty part, so first() has something to
        // return.
        const QString program = QString::fromLocal8Bit(arguments.readAll().split('\0').first());
        return program.mid(program.lastIndexOf('/') + 1) == name;
    });
}

// The tray program is expected in the same folder and named after this one: "Chromaforge" leads to
// "ChromaforgeTray".
static QFileInfo trayApplication() {
    const QFileInfo program(QCoreApplication::applicationFilePath());
    return QFileInfo(program.absolutePath() + '/' + program.completeBaseName() + QStringLiteral("Tray"));
}

bool Utilities::isTrayInstalled() {
    return trayApplication().isExecutable();
}

// Goes by the file name of running processes, so a tray started from another folder counts too.
// The new process is detached and outlives this program.
void Utilities::ensureTrayRunning() {
    const QString tray = trayApplication().fileName();
    if (numInstancesOfProcessRunning(tray) > 0)
        return;
    if (!QProcess::startDetached(trayApplication().filePath(), {}))
        MessageBox::warning(nullptr, tray, tr("Unable to launch %1. Please reinstall Chromaforge.").arg(tray));
}

QString Utilities::getUserName() const {
    const QStringList environment = QProcess::systemEnvironment();
    for (const char* variable : {"USERNAME", "USERDOMAIN", "HOSTNAME", "DOMAINNAME", "COMPUTERNAME", "USER"}) {
        const auto entry = std::find_if(environment.cbegin(), environment.cend(),
                                        [&](const QString& text) { return text.startsWith(QLatin1String(variable)); });
        if (entry == environment.cend())
            continue;
        // A value that itself contains an equals sign splits into more than two parts, and the
        // search goes on with the next variable.
        const QStringList parts = entry->split('=');
        if (parts.size() == 2)
            return parts[1];
    }
    return {};
}

// The timer's existence is the state: while there is one, further calls change nothing. The first
// report is made at once, because the timer's own first one comes 30 seconds later.
void Utilities::deactivateScreenSaver() {
    if (_keepAwake)
        return;
    _keepAwake = new QTimer(this);
    connect(_keepAwake, &QTimer::timeout, ScreenSaver::reportActivity);
    _keepAwake->start(30000);
    ScreenSaver::reportActivity();
}

// Deleting the timer also ends its connection. The pointer must become null, or the next
// deactivateScreenSaver() would take the displays for being kept awake already. Without a timer
// the call does nothing.
void Utilities::activateScreenSaver() {
    delete _keepAwake;
    _keepAwake = nullptr;
}

void Utilities::keepAwake(bool keep) {
    keep ? deactivateScreenSaver() : activateScreenSaver();
    // If there is no such application object, only the displays are kept awake.
    if (PowerAwareApplication* const application = PowerAwareApplication::instance())
        keep ? application->disableSleep() : application->enableSleep();
}

void Utilities::XSysSleep(unsigned long milliseconds) {
    Delay::sleep(milliseconds);
}

void Utilities::XSysBeep(int) {
    QApplication::beep();
}

// The pause comes before each beep, so the first one is delayed as well.
void Utilities::XSysBeepError() {
    for (int i = 0; i < 3; ++i) {
        XSysSleep(250);
        XSysBeep(1);
    }
}

// The loop runs to the end of Qt's list, so the last window that isn't hidden wins. The result is
// null when there is no such window and none is active.
QWidget* Utilities::getTopWidget() {
    QWidget* top = nullptr;
    for (QWidget* widget : QApplication::topLevelWidgets()) {
        if (widget->isWindow() && !widget->isHidden())
            top = widget;
    }
    return top ? top : QApplication::activeWindow();
}

int Utilities::currentDisplay() {
    return YKCT::ColorValue::currentDisplay();
}

// --- Language

bool Utilities::isMetricLocale() {
    // Goes by the territory set in the system, whatever language the program speaks.
    return QLocale::system().territory() != QLocale::UnitedStates;
}

QString Utilities::getShortLocalName() {
    return YKLocale::shortName();
}

// --- Web pages and training videos

bool Utilities::pingCorvaneServer() {
    // Only looks the host's name up, and blocks the caller until that is done. Success means that
    // the name was resolved, not that the server answers.
    return !QHostInfo::fromName(MakerSite::host()).addresses().isEmpty();
}

void Utilities::launchBrowserWithUrl(const QString& address) {
    const QUrl url(address, QUrl::StrictMode);
    // An address without a scheme counts as relative and is dropped silently, as is a malformed
    // one.
    if (url.isValid() && !url.isRelative())
        QDesktopServices::openUrl(url);
}

void Utilities::openFile(const QString& path) {
    if (QFile::exists(path))
        QDesktopServices::openUrl(QUrl::fromLocalFile(path));
}

void Utilities::launchLocalVideo() {
    openFile(QCoreApplication::applicationDirPath() + VIDEO_DIRECTORY + _movie + QStringLiteral(".mov"));
}

void Utilities::launchVideo(const QString& name) {
    _movie = name;
    launchLocalVideo();
}

void Utilities::onVideoRequestFinished(bool found) {
    if (found)
        launchBrowserWithUrl(_videoAddress);
    else
        launchLocalVideo();
}

void Utilities::onVideoRequestFinishedWithCountry(bool found) {
    if (found) {
        launchBrowserWithUrl(_videoAddress);
    } else if (pingCorvaneServer()) {
        // All three places are filled by one arg() call, so a percent sign with a digit in the
        // movie's name isn't taken for a place. Of a locale such as "de_DE" only "de" is sent. The
        // answer arrives in onVideoRequestFinished(), which is found by its text and must
        // therefore stay a slot with that signature.
        _videoAddress = QStringLiteral("https://%1/Chromaforge/Video/%2?lang=%3")
                            .arg(MakerSite::host(), _movie, QLocale::system().name().left(2));
        NetworkLaunchManager::getInstance().isFilePresent(_videoAddress, this, SLOT(onVideoRequestFinished(bool)));
    } else {
        launchLocalVideo();
    }
}

// --- Temporary profiles

QString Utilities::getProfileTempPath(const QString& name, QString& suffix, int number) {
    // This changes the caller's text as well: a suffix "2.2" comes back as "2_2". With the name
    // "Office" and the number 3 the file is "Office_2_2_3.icc".
    suffix.replace('.', '_');
    return FileUtility::getTemporaryPath() + QStringLiteral("%1_%2_%3.icc").arg(name, suffix).arg(number);
}

QString Utilities::getProfileTempPath(int number, QString name) const {
    return FileUtility::getTemporaryPath() + QStringLiteral("%1_%2.icc").arg(name).arg(number);
}

void Utilities::deleteTempProfile(const QString& path) {
    QFile::remove(path);
}

#include "moc_Utilities.cpp"

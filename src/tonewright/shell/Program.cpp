#include "shell/Program.h"

#include "Resources.h"
#include "colour/ColorToolsLogger.h"
#include "desktop/PowerAwareApplication.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "foundation/MakerSite.h"
#include "foundation/MessageBox.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "shell/AutoUpdater.h"
#include "shell/CrossLibraryLinker.h"
#include "shell/MainFrame.h"
#include "shell/PathHandler.h"
#include "widgets/FocusMark.h"
#include "widgets/Pictures.h"
#include "widgets/QOcProxyStyle.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>
#include <QFile>
#include <QHostInfo>
#include <QImageReader>
#include <QSplashScreen>
#include <QTimer>
#include <QTranslator>

#include <clocale>
#include <optional>

namespace {

QString besideProgram(const char* folder) {
    return QCoreApplication::applicationDirPath() + '/' + QLatin1String(folder);
}

// The application's texts and the toolkit's own, in the user's language. A language without texts shows English, which
// is no failure.
class Translations {
public:
    Translations() {
        install(_texts, Customization::instance()->localizationFileName(), "localization file");
        install(_toolkitTexts, QStringLiteral("qt_"), "Qt localization file");
    }

private:
    static void install(QTranslator& translator, const QString& name, const char* kind) {
        const QString folder = besideProgram("Translations"), language = QLocale::system().name();
        const QString file = name + language;
        const bool isThere = !QDir(folder).entryList({name + language.section('_', 0, 0) + '*'}).isEmpty();
        if (!translator.load(file, folder) && isThere)
            Logger::general().error(
                sourceLocation(), QStringLiteral("Could not load %1 '%2/%3'.").arg(QLatin1String(kind), folder, file));
        QCoreApplication::installTranslator(&translator);
    }

    QTranslator _texts;
    QTranslator _toolkitTexts;
};

// Under Wayland nobody is asked before log-out, and a message can fall behind the window that it blocks. Not so with
// the X server of these desktops. Others put an X window that covers a display on whichever they like.
bool prefersXServer() {
    const QList<QByteArray> desktops = qgetenv("XDG_CURRENT_DESKTOP").split(':');
    return qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY") || desktops.contains("GNOME") || desktops.contains("KDE") ||
           desktops.contains("X-Cinnamon");
}

// Shown until the window is there.
class Splash : public QSplashScreen {
public:
    Splash()
        : QSplashScreen(Pictures::load(Customization::instance()->resourceStylePath() +
                                       QLatin1String("Chromaforge_Splash.png"))) {
        show();
    }

    void tell(const char* message) {
        const bool isNorvik = Customization::isNorvik();
        showMessage(QObject::tr(message),
                    isNorvik ? Qt::AlignHCenter | Qt::AlignBottom : Qt::AlignLeft | Qt::AlignBottom,
                    isNorvik ? Qt::black : Qt::white);
        QCoreApplication::processEvents();
    }
};

// Without a network it can take many seconds to learn that the maker can't be reached, so nobody waits for that.
void checkForUpdates(Splash& splash) {
    if (!WorkflowSettings::getInstance()->getUpdateAtStartup())
        return;
    QHostInfo::lookupHost(MakerSite::host(), qApp, [splash = QPointer<Splash>(&splash)](const QHostInfo& host) {
        if (host.addresses().isEmpty())
            return;
        if (splash)
            splash->tell("Check for updates...");
        AutoUpdater updater;
        updater.init();
        updater.checkForUpdate(false);
    });
}

void work(PowerAwareApplication& application, Splash& splash) {
    Program::Services services;
    checkForUpdates(splash);

    splash.tell("Loading user interface...");
    MainFrame window(services.printerModels, services.displayModels);
    window.setWindowTitle(Customization::instance()->productName());
    application.setActivationWindow(&window);
    window.show();
    splash.finish(&window);
    PowerAwareApplication::exec();
}

// The code to end with when another instance has taken this start. It may also be busy, above all when its window was
// closed during a calibration: then this one begins as soon as the other has ended, and says what it waits for.
std::optional<int> leaveItToTheOther(PowerAwareApplication& application) {
    constexpr int patience = 1000, interval = 250; // ms
    if (!application.isRunning())
        return {};
    if (application.sendMessage({}, patience)) // its window comes to the front
        return 0;

    const QString name = Customization::instance()->productName();
    QMessageBox box(
        QMessageBox::Information, name,
        QObject::tr("%1 is still busy with its last task.\nIt will be back as soon as that has ended.").arg(name),
        QMessageBox::Cancel);
    QTimer timer;
    bool isTaken = false;
    QObject::connect(&timer, &QTimer::timeout, &box, [&] {
        isTaken = application.isRunning() && application.sendMessage({}, interval);
        if (isTaken || !application.isRunning())
            box.accept();
    });
    timer.start(interval);
    if (MessageBox::exec(box) == QMessageBox::Cancel)
        return 1;
    return isTaken ? std::optional(0) : std::nullopt;
}

} // namespace

void Program::setAttributes() {
    QImageReader::setAllocationLimit(2048); // MB: a scan of a chart is larger than the toolkit expects of a picture
    // Whole factors keep pictures sharp. Rounded up, the 1.5 of many laptops makes the window wider than their screen.
    QGuiApplication::setHighDpiScaleFactorRoundingPolicy(Qt::HighDpiScaleFactorRoundingPolicy::RoundPreferFloor);
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) {
        qputenv("QT_QPA_PLATFORM", prefersXServer() ? "xcb;wayland" : "wayland;xcb");
        // Read by then. Programs that are started from here choose for themselves.
        qAddPreRoutine([] { qunsetenv("QT_QPA_PLATFORM"); });
    }
}

bool Program::dress() {
    initResources();
    const Customization* const edition = Customization::instance();
    QCoreApplication::setOrganizationName(edition->firmName());
    QCoreApplication::setApplicationName(edition->productName());
    QGuiApplication::setWindowIcon(programIcon(QFileInfo(QCoreApplication::applicationFilePath()).fileName()));

    // The style sheet was made for this style and its own colours. What the user's desktop prefers wouldn't go with it.
    auto* const style = new QOcProxyStyle(QStringLiteral("fusion"));
    QApplication::setStyle(style);
    new FocusMark(qApp);
    QPalette colors = style->standardPalette();
    colors.setColor(QPalette::Link, QGuiApplication::palette().color(QPalette::Link));
    QApplication::setPalette(colors);
    QFont font = QApplication::font();
    font.setPixelSize(12);
    QApplication::setFont(font);

    QFile sheet(QStringLiteral(":/stylesheet.qss"));
    if (!sheet.open(QIODevice::ReadOnly))
        return false;
    qApp->setStyleSheet(QString::fromLatin1(sheet.readAll()));
    return true;
}

Program::Services::Services()
    : displayModels(*DisplayProfileOptionsInfo::getInstance(), displayMeasurements) {
    StringsFactory::getInstance()->initStrings();
    instruments.initializeDriver();
}

int Program::run(int argc, char** argv) {
    setAttributes();
    PowerAwareApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C"); // files hold numbers with a point, whatever the user's language
    if (const std::optional<int> code = leaveItToTheOther(application))
        return *code;

    YKCT::ColorToolsLogger::getInstance(); // before anybody else asks for a log channel
    installUpperRooms();
    if (!dress())
        return -1;
    Splash splash;
    CrossLibraryLinker::initialize();
    PathHandler::setPath("IMAGES", besideProgram("Images"));
    WorkspaceUtilities::constructSpotColorsFolder();
    const Translations translations;
    splash.tell("Starting application...");
    QCoreApplication::setLibraryPaths({besideProgram("plugins")});

    try {
        work(application, splash);
        return 0;
    } catch (const std::exception& exception) {
        Logger::general().error(sourceLocation(), QString::fromUtf8(exception.what()));
    } catch (...) {
        Logger::general().error(sourceLocation(), QStringLiteral("Unknown exception"));
    }
    return 2;
}

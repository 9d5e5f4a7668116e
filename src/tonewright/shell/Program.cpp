#include "shell/Program.h"

#include "Resources.h"
#include "colour/ColorToolsLogger.h"
#include "desktop/PowerAwareApplication.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "foundation/MakerSite.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "shell/AutoUpdater.h"
#include "shell/CrossLibraryLinker.h"
#include "shell/MainFrame.h"
#include "shell/PathHandler.h"
#include "widgets/Pictures.h"
#include "widgets/QOcProxyStyle.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFile>
#include <QHostInfo>
#include <QSplashScreen>
#include <QTranslator>

#include <clocale>

namespace {

QString besideProgram(const char* folder) {
    return QCoreApplication::applicationDirPath() + '/' + QLatin1String(folder);
}

// The application's texts and the toolkit's own, in the user's language. A language without texts shows English.
class Translations {
public:
    Translations() {
        const QString language = QLocale::system().name();
        install(_texts, Customization::instance()->localizationFileName() + language, "localization file");
        install(_toolkitTexts, QStringLiteral("qt_") + language, "Qt localization file");
    }

private:
    static void install(QTranslator& translator, const QString& file, const char* kind) {
        const QString folder = besideProgram("Translations");
        if (!translator.load(file, folder))
            Logger::general().error(
                sourceLocation(), QStringLiteral("Could not load %1 '%2/%3'.").arg(QLatin1String(kind), folder, file));
        QCoreApplication::installTranslator(&translator);
    }

    QTranslator _texts;
    QTranslator _toolkitTexts;
};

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

} // namespace

void Program::setAttributes() {
    // Whole factors keep pictures sharp. Rounded up, the 1.5 of many laptops makes the window wider than their screen.
    QGuiApplication::setHighDpiScaleFactorRoundingPolicy(Qt::HighDpiScaleFactorRoundingPolicy::RoundPreferFloor);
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
    if (application.isRunning()) {
        application.sendMessage({}); // brings the running program's window to the front
        return 0;
    }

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

/*
 * Runs the gallery under the application's own style and style sheet, either as tabs to click
 * through or, with --pictures, as a check without a user. The check opens all pages at once, saves
 * a picture of each, and reports labels that are cut off and windows that go on painting while
 * idle; the number of faults becomes the exit code. One flag, set from the arguments before the
 * customization is asked for its names, decides the edition.
 */
#include "Pages.h"

#include "Resources.h"
#include "foundation/Edition.h"
#include "foundation/NorvikCustomization.h"
#include "widgets/QOcProxyStyle.h"

#include <QApplication>
#include <QDialog>
#include <QDir>
#include <QHash>
#include <QLabel>
#include <QTabWidget>
#include <QTemporaryDir>
#include <QTextStream>
#include <QTimer>
#include <memory>
#include <vector>

static bool isGeneralEdition = false;

// These definitions make the edition a matter of the command line. Each call gives a new object.
Customization* Edition::create() {
    return isGeneralEdition ? new Customization : new NorvikCustomization;
}
bool Edition::isNorvik() {
    return !isGeneralEdition;
}
bool Edition::isTrellan() {
    return false;
}

namespace {

// Long enough for fades and marks to come to rest.
constexpr int SettlingMilliseconds = 700;
// Length of one round of watching. With five rounds a page has about five seconds to come to rest.
constexpr int IdleMilliseconds = 1000;

void wait(int milliseconds) {
    // A local event loop instead of a sleep: timers, animations and paint events must go on during
    // the wait.
    QEventLoop loop;
    QTimer::singleShot(milliseconds, &loop, &QEventLoop::quit);
    loop.exec();
}

// Counts how often anything is painted, by window.
class PaintCounter : public QObject {
public:
    // A filter on the application sees the events of all widgets. Qt drops it when the counter is
    // destroyed, so each counter starts from zero and counts only during its own life.
    PaintCounter() { qApp->installEventFilter(this); }
    bool eventFilter(QObject* object, QEvent* event) override {
        if (event->type() == QEvent::Paint && object->isWidgetType())
            ++counts[static_cast<QWidget*>(object)->window()];
        // The base class answers false, so the event still reaches its widget and counting changes
        // nothing.
        return QObject::eventFilter(object, event);
    }
    QHash<const QWidget*, int> counts;
};

QStringList clippedTexts(const QWidget& page) {
    QStringList clipped;
    for (const QLabel* label : page.findChildren<QLabel*>()) {
        // A label is visible only once its window has been shown, so this must run after show().
        // Labels on hidden parts of a page aren't judged.
        if (!label->isVisible() || label->text().isEmpty())
            continue;
        // A label that wraps needs the height that belongs to its present width; any other is held
        // against its size hint both ways. With a hint of 120 by 16, a label of 100 by 16 is
        // clipped.
        const int height = label->wordWrap() ? label->heightForWidth(label->width()) : label->sizeHint().height();
        const bool fits =
            label->height() >= height && (label->wordWrap() || label->width() >= label->sizeHint().width());
        if (!fits && !label->hasScaledContents())
            clipped += label->text();
    }
    return clipped;
}

// Saves a picture of each page and answers how many faults there are.
int takePictures(const QDir& folder) {
    QTextStream out(stdout);
    int faults = 0;
    const auto report = [&](const GalleryPage& page, const QString& fault) {
        out << page.name << ": " << fault << Qt::endl;
        ++faults;
    };

    // Owns the pages until the function returns. The references point into the static table and so
    // outlast it.
    std::vector<std::pair<const GalleryPage&, std::unique_ptr<QWidget>>> windows;
    for (const GalleryPage& page : galleryPages())
        windows.emplace_back(page, page.make());
    for (const auto& [page, window] : windows) {
        if (!qobject_cast<QDialog*>(window.get())) // they know their size
            window->resize(window->sizeHint());
        window->show();
    }
    // All windows are open by now, so a single wait serves them all.
    wait(SettlingMilliseconds);

    for (const auto& [page, window] : windows) {
        if (!window->grab().save(folder.filePath(page.name + QLatin1String(".png"))))
            report(page, QStringLiteral("can't save the picture in %1").arg(folder.path()));
        for (const QString& text : clippedTexts(*window))
            report(page, QStringLiteral("clipped: %1").arg(text));
    }

    // Taking the pictures has asked for more, and a busy machine is slow to come to rest. What never does is a fault.
    constexpr int attempts = 5;
    for (int attempt = 1; attempt <= attempts; ++attempt) {
        // Made anew in each round, so painting from an earlier one isn't held against a page. Only
        // the last round reports: a page that paints in rounds one to four and rests in the fifth
        // has no fault.
        const PaintCounter paints;
        wait(IdleMilliseconds);
        bool isAtRest = true;
        for (const auto& [page, window] : windows) {
            const int count = paints.counts.value(window.get());
            if (count == 0 || page.moves)
                continue;
            isAtRest = false;
            if (attempt == attempts)
                report(page, QStringLiteral("painted %1 times while idle").arg(count));
        }
        if (isAtRest)
            break;
    }
    return faults;
}

int showGallery() {
    QTabWidget window;
    window.setWindowTitle(QStringLiteral("Gallery"));
    // The tab widget becomes the parent of each page and deletes it at the end.
    for (const GalleryPage& page : galleryPages())
        window.addTab(page.make(), page.name);
    window.show();
    return QApplication::exec();
}

} // namespace

// gallery [tonewright-general] [--pictures <folder>]
int main(int argc, char** argv) {
    const QTemporaryDir home; // what is clicked here must not change the user's settings, nor replace their logs
    // Set before the application exists, so that nothing has looked up these paths yet.
    for (const char* variable : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"})
        qputenv(variable, home.path().toUtf8());

    QApplication application(argc, argv);
    initResources();
    const QStringList arguments = QApplication::arguments();
    isGeneralEdition = arguments.contains(QLatin1String("tonewright-general"));
    QApplication::setApplicationName(Customization::instance()->productName());
    QApplication::setOrganizationName(Customization::instance()->firmName());

    // A blinking text cursor would repaint its field for ever, and the page would never count as
    // being at rest.
    QApplication::setCursorFlashTime(0);
    QApplication::setStyle(new QOcProxyStyle);
    QFile styleSheet(QStringLiteral(":/stylesheet.qss"));
    if (!styleSheet.open(QIODevice::ReadOnly))
        return -1;
    application.setStyleSheet(QString::fromLatin1(styleSheet.readAll()));

    const int pictures = arguments.indexOf(QLatin1String("--pictures"));
    if (pictures < 0)
        return showGallery();
    // A folder that another user has made takes no pictures, but they can be judged all the same.
    const QString folder = arguments.value(pictures + 1);
    // Otherwise the pictures go to the temporary folder and vanish with it at the end, while the
    // faults still count.
    const bool isOpen = QDir().mkpath(folder) && QFileInfo(folder).isWritable();
    return takePictures(QDir(isOpen ? folder : home.path()));
}

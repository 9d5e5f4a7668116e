#include "Resources.h"

#include <QApplication>
#include <QDirIterator>
#include <QImage>
#include <QRegularExpression>
#include <QWidget>
#include <gmock/gmock.h>
#include <set>

using testing::IsEmpty;

namespace {

QString contentOf(const QString& fileName) {
    QFile file(fileName);
    EXPECT_TRUE(file.open(QFile::ReadOnly)) << fileName.toStdString();
    return QString::fromUtf8(file.readAll());
}

/// Our own pictures; the toolkit has some of its own among the resources.
QStringList allPictures() {
    QStringList pictures;
    for (QDirIterator files(":/", {"*.png"}, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
        pictures << files.next();
    return pictures.filter(QRegularExpression("^:/(?!qt-project\\.org)"));
}

QString doubled(const QString& picture) {
    return QString(picture).replace(".png", "@2x.png");
}

/// Whether a path as it stands in a source leads to a picture at both densities. Code completes some paths at run time:
/// "%1" may be anything, an ending may be missing. A folder alone says nothing yet.
bool leadsToPicture(const QString& path, const QStringList& pictures) {
    if (path.endsWith('/') || QRegularExpression("\\.(qss|txt|cxf|ps|icc|htm|jpg)$").match(path).hasMatch())
        return true;
    if (path.contains("@2x"))
        return pictures.contains(path);

    QString pattern = QRegularExpression::escape(path).replace(QRegularExpression("\\\\%\\d"), ".+");
    if (!path.endsWith(".png"))
        pattern += ".*\\.png";
    const QStringList found = pictures.filter(QRegularExpression("^" + pattern + "$"));
    return !found.isEmpty() && std::all_of(found.begin(), found.end(), [&pictures](const QString& picture) {
        return picture.contains("@2x") || pictures.contains(doubled(picture));
    });
}

/// The resource paths in a text. Behind the folder of the current edition stand the paths of both editions.
QStringList resourcePaths(const QString& text) {
    static const QRegularExpression whole("(?:\"|>|url\\(\"?)(:/[^\"<)]*)");
    static const QRegularExpression behindFolder("resource(\\w*)Path\\(\\)\\s*\\+\\s*(?:\\w+\\()?\"([^\"]+)\"");
    static const QMap<QString, QString> generalFolders{{"", ":/"},
                                                       {"Style", ":/z5g2style/"},
                                                       {"Landing", ":/z5g2style/LandingPage/"},
                                                       {"Workflow", ":/z5g2style/workflowbuttons/"},
                                                       {"Devices", ":/z5g2style/Devices/"}};
    QStringList paths;
    for (auto match = whole.globalMatch(text); match.hasNext();)
        paths << match.next().captured(1).replace("&amp;", "&");
    for (auto match = behindFolder.globalMatch(text); match.hasNext();) {
        const auto found = match.next();
        const QString folder = found.captured(1), name = found.captured(2);
        if (generalFolders.contains(folder))
            paths << generalFolders[folder] + name << ":/Norvik/" + name;
    }
    return paths;
}

/// "file: path" for every path in a file that leads nowhere.
QStringList missingPictures(const QString& fileName, const QStringList& pictures) {
    QStringList missing;
    for (const QString& path : resourcePaths(contentOf(fileName)))
        if (!leadsToPicture(path, pictures))
            missing << fileName + ": " + path;
    return missing;
}

/// For the tests that draw; the others only read files.
QApplication& application() {
    static int count = 1;
    static char name[] = "test_resources";
    static char* arguments[] = {name, nullptr};
    static QApplication application(count, arguments);
    return application;
}

std::vector<std::string> plain(const QStringList& texts) {
    std::vector<std::string> result;
    for (const QString& text : texts)
        result.push_back(text.toStdString());
    return result;
}

} // namespace

TEST(Pictures, everyPathInTheStyleSheetExists) {
    initResources();
    EXPECT_THAT(plain(missingPictures(":/stylesheet.qss", allPictures())), IsEmpty());
}

TEST(Pictures, everyPathInTheApplicationExists) {
    initResources();
    const QStringList pictures = allPictures();
    QStringList missing;
    int files = 0;
    for (QDirIterator sources(APPLICATION_SOURCES, {"*.cpp", "*.h", "*.ui"}, QDir::Files, QDirIterator::Subdirectories);
         sources.hasNext(); ++files)
        missing << missingPictures(sources.next(), pictures);
    EXPECT_GT(files, 0);
    EXPECT_THAT(plain(missing), IsEmpty());
}

TEST(Pictures, areAsLargeAsTheirNamesSayAndTwiceAsLargeWhenDoubled) {
    initResources();
    static const QRegularExpression sizeInName("(\\d+)x(\\d+)\\D*$");
    for (const QString& path : allPictures()) {
        if (path.contains("@2x"))
            continue;
        const QSize size = QImage(path).size();
        EXPECT_EQ(QImage(doubled(path)).size(), 2 * size) << path.toStdString();
        const auto named = sizeInName.match(path);
        // The edition's warning picture keeps the name of the general one, but is wider.
        if (named.hasMatch() && path != ":/Norvik/Warning-Icon-60x54.png") {
            EXPECT_EQ(size, QSize(named.captured(1).toInt(), named.captured(2).toInt())) << path.toStdString();
        }
    }
}

/// An icon whose frame has another shape or is larger than its picture grows and shrinks with the screen's density.
/// Headings that fold are another matter: their frame says where the words begin.
TEST(Pictures, fillTheIconSizesOfTheirButtons) {
    initResources();
    static const QRegularExpression button("<widget class=\"QPushButton\".*?</widget>",
                                           QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression icon("<normaloff>([^<]+)</normaloff>");
    static const QRegularExpression iconSize("\"iconSize\">\\s*<size>\\s*<width>(\\d+)</width>\\s*<height>(\\d+)<");
    int icons = 0;
    for (QDirIterator forms(APPLICATION_SOURCES, {"*.ui"}, QDir::Files, QDirIterator::Subdirectories);
         forms.hasNext();) {
        const QString form = forms.next(), text = contentOf(form);
        for (auto buttons = button.globalMatch(text); buttons.hasNext();) {
            const QString description = buttons.next().captured();
            const auto path = icon.match(description);
            if (!path.hasMatch() || description.contains("expandablebutton"))
                continue;
            const auto given = iconSize.match(description);
            const QSize frame =
                given.hasMatch() ? QSize(given.captured(1).toInt(), given.captured(2).toInt()) : QSize(16, 16);
            const QSize picture = QImage(path.captured(1)).size();
            const QSize shown = picture.scaled(frame, Qt::KeepAspectRatio).boundedTo(picture);
            EXPECT_LE(std::max(frame.width() - shown.width(), frame.height() - shown.height()), 1)
                << form.toStdString() << ": " << path.captured(1).toStdString();
            ++icons;
        }
    }
    EXPECT_GT(icons, 0);
}

/// The layers of the instrument panel lie over each other and over its words.
TEST(Pictures, panelLayersLeaveTheRestOfThePanelFree) {
    initResources();
    for (const QFileInfo& layer : QDir(":/z5g2style/Devices").entryInfoList({"DSD-*-332x92.png"})) {
        const QImage image(layer.filePath());
        int covered = 0;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                covered += qAlpha(image.pixel(x, y)) > 0;
        EXPECT_GT(covered, 0) << layer.fileName().toStdString();
        EXPECT_LT(covered, 72 * 92) << layer.fileName().toStdString();
        for (int y = 12; y < 67; ++y)
            for (int x = 75; x < 332; ++x)
                ASSERT_EQ(qAlpha(image.pixel(x, y)), 0) << layer.fileName().toStdString() << " covers the words";
    }
}

/// Widgets compute where a chromaticity lies in the pictures: the picture must put it there too.
TEST(Pictures, diagramsAgreeWithTheMarkersDrawnOverThem) {
    initResources();
    const auto near = [](QRgb a, QRgb b) {
        return std::abs(qRed(a) - qRed(b)) + std::abs(qGreen(a) - qGreen(b)) + std::abs(qBlue(a) - qBlue(b)) < 24;
    };

    const QImage xy(":/ShoeSole.png");
    const auto atXy = [&xy](double x, double y) {
        return xy.pixel(int(xy.width() * (0.062 + x * 14 / 15)), int(xy.height() * (0.9671875 - y * 557 / 576)));
    };
    const QRgb white = atXy(0.3127, 0.3290);
    EXPECT_TRUE(near(white, qRgb(qRed(white), qRed(white), qRed(white)))) << "daylight is neutral";
    const QRgb ground = xy.pixel(xy.width() - 5, 5);
    // Just inside and outside the spectral locus at 530 nm (0.1547, 0.8059) and at 590 nm (0.5752, 0.4242).
    EXPECT_FALSE(near(atXy(0.150, 0.797), ground));
    EXPECT_TRUE(near(atXy(0.162, 0.817), ground));
    EXPECT_FALSE(near(atXy(0.570, 0.418), ground));
    EXPECT_TRUE(near(atXy(0.583, 0.432), ground));

    const QImage uv(":/uprimevprime.png");
    const auto atUv = [&uv](double u, double v) {
        return uv.pixel(int((u * 550 + 18) * uv.width() / 365), int((333 - v * 527) * uv.height() / 350));
    };
    const QRgb whiteUv = atUv(0.1978, 0.4683);
    EXPECT_TRUE(near(whiteUv, qRgb(qRed(whiteUv), qRed(whiteUv), qRed(whiteUv)))) << "daylight is neutral";
    EXPECT_EQ(qAlpha(atUv(0.4035, 0.535)), 255); // 600 nm lies at (0.4035, 0.5393)
    EXPECT_EQ(qAlpha(atUv(0.4035, 0.553)), 0);
}

TEST(StyleSheet, isAcceptedAndFindsWidgetsByTheirRole) {
    initResources();
    application().setStyleSheet(QString::fromLatin1(contentOf(":/stylesheet.qss").toLatin1()));

    QWidget page;
    page.setStyleSheet("setuppage");
    page.resize(20, 20);
    EXPECT_EQ(page.grab().toImage().pixelColor(10, 10), QColor(80, 80, 80));
}

TEST(ProgramIcons, comeInTheSizesOfADesktop) {
    initResources();
    application();
    for (const char* program : {"tonewright", "tonewright-general"}) {
        std::set<int> widths;
        for (const QSize& size : programIcon(program).availableSizes())
            widths.insert(size.width());
        EXPECT_THAT(widths, testing::IsSupersetOf({16, 24, 32, 48, 64, 128, 256})) << program;
    }
}

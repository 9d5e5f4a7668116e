/*
 * Renders a table of pictures to PNG files and lists them in a Qt resource collection. The loop in
 * drawAll takes each picture through both densities: drawDiagram gets the first try, and drawSvg
 * steps in when it returns nothing. Sources are looked up in the pictures folder beside the table,
 * while results go to the one beside the collection. Failures travel as std::runtime_error up to
 * main, which turns them into an exit code.
 */
#include "Diagram.h"
#include "PictureTable.h"
#include "SvgSource.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QPainter>
#include <QSaveFile>
#include <QSvgRenderer>
#include <QXmlStreamWriter>
#include <iostream>
#include <stdexcept>

namespace {

QImage drawSvg(const Picture& picture, const SvgSource& sources, int density) {
    QSvgRenderer renderer(sources.fill(picture.source, picture.values));
    if (!renderer.isValid())
        throw std::runtime_error("no valid SVG");
    // The table's size decides, not the SVG's own: render() without a target rectangle stretches
    // the drawing over the whole image. A size of 16 by 16 at density 2 gives 32 by 32 pixels.
    QImage image(picture.size * density, QImage::Format_ARGB32_Premultiplied);
    // A new QImage holds uninitialised memory, which would show wherever the SVG paints nothing.
    image.fill(Qt::transparent);
    QPainter painter(&image);
    renderer.render(&painter);
    return image;
}

/// "folder/name.png" is "folder/name@2x.png" at doubled density, where Qt looks for it.
QString pathAtDensity(const QString& path, int density) {
    if (density == 1)
        return path;
    const int dot = path.lastIndexOf(QLatin1Char('.'));
    return path.left(dot) + QStringLiteral("@%1x").arg(density) + path.mid(dot);
}

void save(const QImage& image, const QString& fileName) {
    // QImage::save creates no folders, and the table's paths may contain some.
    QDir().mkpath(QFileInfo(fileName).path());
    if (!image.save(fileName, "PNG"))
        throw std::runtime_error("cannot write " + fileName.toStdString());
}

void writeCollection(const QString& fileName, const QStringList& paths) {
    // QSaveFile replaces the target only in commit(), so an existing collection survives a failure
    // before that.
    QSaveFile file(fileName);
    if (!file.open(QFile::WriteOnly))
        throw std::runtime_error("cannot write " + fileName.toStdString());
    QXmlStreamWriter xml(&file);
    xml.setAutoFormatting(true);
    xml.writeStartElement(QStringLiteral("RCC"));
    xml.writeStartElement(QStringLiteral("qresource"));
    xml.writeAttribute(QStringLiteral("prefix"), QStringLiteral("/"));
    for (const QString& path : paths) {
        xml.writeStartElement(QStringLiteral("file"));
        // The alias keeps "pictures/" out of the resource name: the program asks for ":/" plus the
        // path, while the element's text locates the file relative to the collection.
        xml.writeAttribute(QStringLiteral("alias"), path);
        xml.writeCharacters(QStringLiteral("pictures/") + path);
        xml.writeEndElement();
    }
    xml.writeEndDocument();
    if (!file.commit())
        throw std::runtime_error("cannot write " + fileName.toStdString());
}

void drawAll(const QString& table, const QString& collection) {
    const SvgSource sources(QFileInfo(table).dir().filePath(QStringLiteral("pictures")));
    const QDir output(QFileInfo(collection).dir().filePath(QStringLiteral("pictures")));
    QStringList paths;
    for (const Picture& picture : readPictureTable(table)) {
        for (const int density : {1, 2}) {
            const QString path = pathAtDensity(picture.path, density);
            try {
                const std::optional<QImage> diagram = drawDiagram(picture, sources, density);
                save(diagram ? *diagram : drawSvg(picture, sources, density), output.filePath(path));
            } catch (const std::runtime_error& fault) {
                throw std::runtime_error(picture.path.toStdString() + ", source " + picture.source.toStdString() +
                                         ": " + fault.what());
            }
            if (paths.contains(path))
                throw std::runtime_error(path.toStdString() + " stands twice in the table");
            paths << path;
        }
    }
    writeCollection(collection, paths);
}

} // namespace

/// drawpictures <table> <collection>: draws every picture of the table at normal and doubled density and writes the
/// Qt resource collection that holds them.
int main(int argc, char** argv) {
    const QCoreApplication application(argc, argv);
    if (argc != 3) {
        std::cerr << "usage: drawpictures <table> <collection.qrc>\n";
        return 2;
    }
    try {
        drawAll(QString::fromLocal8Bit(argv[1]), QString::fromLocal8Bit(argv[2]));
    } catch (const std::runtime_error& fault) {
        std::cerr << fault.what() << '\n';
        return 1;
    }
    return 0;
}

/*
 * Turns a drop into one of two signals, one with files and one with colours of the engine.
 * dropEvent sorts the data by kind; colours, whether dragged directly or read from a file that the
 * dropped text names, end in onMacColorsDropped, which owns them until the receivers have
 * returned.
 */
#include "patches/DropAreaWidget.h"

#include "foundation/FileUtility.h"
#include "foundation/Logger.h"

#include <refrax/colour.h>

#include <QDir>
#include <QDropEvent>
#include <QFile>
#include <QFileInfo>
#include <QMimeData>
#include <QUrl>

#include <cstdlib>

DropAreaWidget::DropAreaWidget(QWidget* parent)
    : QWidget(parent) {
    setAcceptDrops(true);
}

void DropAreaWidget::onMacFilesDropped(QStringList& files) {
    emit filesDropped(files);
}

void DropAreaWidget::onMacColorsDropped(QVector<_YKColor*>& colors) {
    // A receiver may change the list that it is given, yet each colour must be released exactly
    // once; hence the copy.
    const QVector<_YKColor*> owned = colors;
    emit colorsDropped(colors);
    for (_YKColor* const color : owned)
        YKColorRelease(color);
}

void DropAreaWidget::dragEnterEvent(QDragEnterEvent* event) {
    event->acceptProposedAction();
}

void DropAreaWidget::dropEvent(QDropEvent* event) {
    const QMimeData* const data = event->mimeData();
    QVector<_YKColor*> colors;
    // A drag may offer several formats at once and the first match wins, so colours go before
    // addresses and addresses before text.
    if (data->hasFormat(CocoaDrag::COLOR_MIME_TYPE)) {
        if (CocoaDrag::getRefraxColors(data, colors))
            onMacColorsDropped(colors);
    } else if (data->hasUrls()) {
        QStringList files;
        for (const QUrl& address : data->urls()) {
            if (address.isLocalFile())
                files += address.toLocalFile();
        }
        onMacFilesDropped(files);
    } else if (data->hasText()) {
        // Leaves the list empty when the text names no readable colour file; the signal goes out
        // all the same.
        convertColorDataFromFile(data->text(), colors);
        onMacColorsDropped(colors);
    }
    event->acceptProposedAction();
}

// A colour manager may leave its colours in a temporary file and drop the file's path. Any other program may drop any
// text: devices and pipes, which never end, aren't read.
void DropAreaWidget::convertColorDataFromFile(const QString& path, QVector<_YKColor*>& colors) {
    const QFileInfo info(path);
    QFile file(path);
    if (!info.isFile() || !file.open(QFile::ReadOnly))
        return;
    const QByteArray bytes = FileUtility::contentOf(file);
    file.close();
    int count = 0;
    RFStatus status = YK_OK;
    _YKColor** const read = YKColorArrayCreateWithData(bytes.constData(), bytes.size(), &count, &status);
    if (status != YK_OK || !read) {
        Logger::general().error(sourceLocation(), QStringLiteral("%1: Error converting dropped color; status=%2.")
                                                      .arg("convertColorDataFromFile")
                                                      .arg(status));
        return;
    }
    std::copy_n(read, count, std::back_inserter(colors));
    // Frees the array alone. The colours in it now belong to the caller's list.
    std::free(read);

    // Nobody needs it any more. A file from elsewhere is the user's own.
    const QString temporary = QFileInfo(QDir::tempPath()).canonicalFilePath() + '/';
    // Both paths have their symbolic links resolved, or a temporary folder reached through one
    // would never match. The closing slash keeps a neighbour such as /tmpfiles from passing for
    // /tmp.
    if (count > 0 && info.canonicalFilePath().startsWith(temporary))
        QFile::remove(path);
}

#include "moc_DropAreaWidget.cpp"

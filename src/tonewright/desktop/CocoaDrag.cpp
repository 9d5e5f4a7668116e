/*
 * Turns drags over a widget into calls to a receiver. The view accepts a drag that carries engine
 * colours or at least one local file. On a drop the colours win: files are looked at only when the
 * colour format is absent. The view passes what it found to its helper, which forwards it to the
 * receiver, if one is set.
 */
#include "desktop/CocoaDrag.h"

#include <refrax/colour.h>

#include <QDebug>
#include <QDropEvent>
#include <QMimeData>
#include <QUrl>

#include <cstdlib>

const QString CocoaDrag::COLOR_MIME_TYPE = QStringLiteral("application/x-corvane-refrax-colors");

namespace {

// Web addresses among them are no files.
QStringList filesIn(const QMimeData* data) {
    QStringList files;
    for (const QUrl& url : data->urls()) {
        if (url.isLocalFile())
            files += url.toLocalFile();
    }
    return files;
}

} // namespace

QWidget* CocoaDrag::getCocoaView() {
    // The QPointer turns null when the view's parent deletes it, so the next call makes a new view
    // instead of returning a dangling one.
    if (!_view)
        _view = new myView(this);
    return _view;
}

void CocoaDrag::dropFiles(QStringList files) {
    // The list is this method's own copy, so the receiver may change it through its reference.
    if (_receiver)
        _receiver->onMacFilesDropped(files);
}

void CocoaDrag::dropColors(QVector<_YKColor*>& colors) {
    if (_receiver)
        _receiver->onMacColorsDropped(colors);
}

bool CocoaDrag::getRefraxColors(const QMimeData* data, QVector<_YKColor*>& colors) {
    const QByteArray bytes = data->data(COLOR_MIME_TYPE);
    int count = 0;
    RFStatus status = YK_OK;
    _YKColor** const dropped = YKColorArrayCreateWithData(bytes.constData(), bytes.size(), &count, &status);
    if (status != YK_OK || !dropped)
        return false;
    // Appends, so colours that were already in the caller's list stay.
    for (int i = 0; i < count; ++i)
        colors.append(dropped[i]);
    std::free(dropped); // the colours themselves go to the caller
    return true;
}

myView::myView(CocoaDrag* helper)
    : _helper(helper) {
    setAcceptDrops(true);
}

bool myView::containsReceivableObject(const QMimeData* data) {
    return data->hasFormat(CocoaDrag::COLOR_MIME_TYPE) || !filesIn(data).isEmpty();
}

void myView::dragEnterEvent(QDragEnterEvent* event) {
    event->setAccepted(containsReceivableObject(event->mimeData()));
}

void myView::dragMoveEvent(QDragMoveEvent* event) {
    event->setAccepted(containsReceivableObject(event->mimeData()));
}

void myView::dropEvent(QDropEvent* event) {
    const QMimeData* data = event->mimeData();
    if (data->hasFormat(CocoaDrag::COLOR_MIME_TYPE)) {
        QVector<_YKColor*> colors;
        const bool readable = CocoaDrag::getRefraxColors(data, colors);
        event->setAccepted(readable);
        // Unreadable colours refuse the whole drop, even if the same drag also holds files.
        if (!readable)
            return;
        qInfo() << "Colors dropped:" << colors.size();
        _helper->dropColors(colors);
        return;
    }
    const QStringList files = filesIn(data);
    qInfo() << "Files dropped:" << files;
    event->acceptProposedAction();
    if (!files.isEmpty())
        _helper->dropFiles(files);
}

#include "moc_CocoaDrag.cpp"

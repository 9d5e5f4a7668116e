#pragma once

#include "vocabulary/ColorTypes.h"

#include <QPointer>
#include <QStringList>
#include <QWidget>

class CocoaDrag;
class QMimeData;

// Gets what is dropped on a drop area.
class IDropReceiver {
public:
    virtual void onMacFilesDropped(QStringList& files) = 0;
    // The receiver releases the colours.
    virtual void onMacColorsDropped(QVector<_YKColor*>& colors) = 0;

protected:
    ~IDropReceiver() = default;
};

// The part of a drop area that accepts drags: colours of the colour engine, or else files.
class myView : public QWidget {
    Q_OBJECT

public:
    explicit myView(CocoaDrag* helper);

    static bool containsReceivableObject(const QMimeData* data);

protected:
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    CocoaDrag* _helper;
};

// Takes files and colours that are dragged in from elsewhere and hands them to its owner, the receiver.
class CocoaDrag {
public:
    // Holds an array of engine colours as bytes.
    static const QString COLOR_MIME_TYPE;

    CocoaDrag() = default;
    virtual ~CocoaDrag() = default;

    void setReceiver(IDropReceiver* receiver) { _receiver = receiver; }
    // The view to put into the drop area, made on the first call. Its parent owns it.
    QWidget* getCocoaView();

    void dropFiles(QStringList files);
    void dropColors(QVector<_YKColor*>& colors);

    // The colours in a drag; false, and none, when there are none or one can't be read. The caller releases them.
    static bool getRefraxColors(const QMimeData* data, QVector<_YKColor*>& colors);

private:
    IDropReceiver* _receiver = nullptr;
    QPointer<myView> _view;
};

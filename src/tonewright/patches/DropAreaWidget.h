#pragma once

#include "desktop/CocoaDrag.h"

#include <QVector>
#include <QWidget>

struct _YKColor;

// Takes files, and colours of the colour engine, that are dragged here from elsewhere.
class DropAreaWidget : public QWidget, public IDropReceiver {
    Q_OBJECT

public:
    explicit DropAreaWidget(QWidget* parent = nullptr);

    void onMacFilesDropped(QStringList& files) override;
    // Releases the colours once the receivers of the signal are done with them.
    void onMacColorsDropped(QVector<_YKColor*>& colors) override;

signals:
    void filesDropped(QStringList& flist);
    void colorsDropped(QVector<_YKColor*>& clist); // copy what you keep

protected:
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    static void convertColorDataFromFile(const QString& path, QVector<_YKColor*>& colors);
};

#pragma once

#include <QCoreApplication>
#include <QDropEvent>
#include <QMimeData>
#include <QUrl>
#include <QWidget>
#include <gtest/gtest.h>
#include <memory>

// Files on their way to a widget: from the desktop, or out of the asset browser, which names them by their bare paths.
class DroppedFiles {
public:
    static DroppedFiles fromDesktop(const QStringList& paths) { return DroppedFiles(paths, QUrl::fromLocalFile); }
    static DroppedFiles fromAssets(const QStringList& paths) {
        return DroppedFiles(paths, [](const QString& path) {
            QUrl address;
            address.setPath(path, QUrl::DecodedMode);
            return address;
        });
    }

    // As the window system delivers them, from someone who would delete what was moved. Answers whether it was taken.
    bool dropOn(QWidget* widget, const QPoint& position = {1, 1}) const {
        QDragEnterEvent enter(position, Qt::CopyAction | Qt::MoveAction, _data.get(), Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(widget, &enter);
        EXPECT_TRUE(enter.isAccepted());
        QDropEvent drop(position, Qt::CopyAction | Qt::MoveAction, _data.get(), Qt::LeftButton, Qt::NoModifier);
        drop.setDropAction(Qt::MoveAction);
        QCoreApplication::sendEvent(widget, &drop);
        EXPECT_TRUE(!drop.isAccepted() || drop.dropAction() == Qt::CopyAction);
        return drop.isAccepted();
    }

private:
    template<class MakeAddress>
    DroppedFiles(const QStringList& paths, MakeAddress makeAddress)
        : _data(std::make_unique<QMimeData>()) {
        QList<QUrl> addresses;
        for (const QString& path : paths)
            addresses.append(makeAddress(path));
        _data->setUrls(addresses);
    }

    std::unique_ptr<QMimeData> _data;
};

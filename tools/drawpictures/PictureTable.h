#pragma once

#include <QHash>
#include <QSize>
#include <QString>
#include <QVector>

using Values = QHash<QString, QString>;

/// One row of the picture table.
struct Picture {
    QString path;   ///< below the resource root
    QSize size;     ///< at normal density
    QString source; ///< name of the SVG source or of a computed diagram
    Values values;  ///< what the placeholders of the source stand for
};

/// Reads the picture table. Its form is told at the head of the table itself.
QVector<Picture> readPictureTable(const QString& fileName);

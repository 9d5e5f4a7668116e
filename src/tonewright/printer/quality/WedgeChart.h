#pragma once

#include "binding/FeedraTestChartInfo.h"
#include "colour/CmykTargetIndex.h"
#include "records/ChartEnums.h"
#include "records/ControlWedgeTypes.h"

#include <QImage>
#include <QPolygonF>

// One page of a control wedge as it is printed: its patches, its name, and what a chart reader finds its way by.
// Lengths are millimetres.
class WedgeChart {
public:
    WedgeChart(ControlWedgeType type, int page);

    static std::optional<FeedraTestChartInfo> readerLayout(ControlWedgeType type); // of those made for chart readers
    static QSizeF patchSize(ControlWedgeType type);

    QImage preview(const QSize& room) const;
    // In device values, in its true size. A failure leaves the old file.
    bool save(const QString& path, TestChartImageFileFormat format) const;

private:
    struct Field {
        QRectF place;
        YKCT::Patch patch;
    };

    void addReaderMarks(const FeedraTestChartInfo& layout, const QRectF& grid);
    QImage blackPrint(double pixelsPerMm) const; // marks and name, black on white
    bool writeTiff(const QString& path) const;
    QByteArray eps() const;

    QSizeF _size;
    QList<Field> _fields;
    QList<QPolygonF> _marks;
    QString _name;
    QPointF _nameStart; // on the base line
};

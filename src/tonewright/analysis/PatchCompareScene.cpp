/*
 * Draws each pair of patches as a tile split along its diagonal, set A below right and set B above
 * left. drawPatches replaces the tiles and places them where the patches lie on the chart, or else
 * in lines. Tiles read from the comparison while they are painted, so it has to outlive them. They
 * keep the colours until forgetColors, but look up their marks at each painting. Mouse moves are
 * reported with the row under the cursor.
 */
#include "analysis/PatchCompareScene.h"

#include "analysis/MeasurementDetailModel.h"
#include "patches/PatchGridScene.h"
#include "workflow/WorkflowModel.h"

#include <QGraphicsItem>
#include <QGraphicsSceneMouseEvent>
#include <QPainter>
#include <QStyleOptionGraphicsItem>

#include <cmath>
#include <map>

namespace {

constexpr double Side = PatchGridScene::PATCH_SIZE;

class PatchCompareItem : public QGraphicsItem {
public:
    PatchCompareItem(const MeasurementDetailModel& comparison, int row)
        : _comparison(comparison)
        , _row(row) {
        setAcceptHoverEvents(true);
    }

    int row() const { return _row; }
    void forgetColors() { _a = _b = QColor(); }
    QRectF boundingRect() const override { return {0, 0, Side, Side}; }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget*) override {
        if (!_a.isValid()) { // not before: most of the time goes into these
            _a = _comparison.displayColor(_row, DataSet_A);
            _b = _comparison.displayColor(_row, DataSet_B);
        }
        // With a Side of 100, far is 87 and near is 7.5, which leaves room at the border for the
        // frame of a marked tile.
        constexpr double far = 0.87 * Side, near = (Side + 2 - far) / 2;
        painter->setRenderHint(QPainter::Antialiasing);
        // One pixel wide, but of many small tiles not much more would be left than their outlines.
        const double pixel = 1 / QStyleOptionGraphicsItem::levelOfDetailFromTransform(painter->worldTransform());
        // At a scale of 0.1 a pixel is 10 units; with a Side of 100 the pen is held to 4.
        painter->setPen(QPen(Qt::black, std::min(pixel, Side / 25)));
        painter->setBrush(_a);
        painter->drawPolygon(QPolygonF({{near, far}, {far, near}, {far, far}}));
        painter->setBrush(_b);
        painter->drawPolygon(QPolygonF({{near, near}, {near, far}, {far, near}}));

        const AnnotationData& mark = _comparison.annotation(_row);
        if (option->state & QStyle::State_MouseOver)
            frame(*painter, 0.81 * Side, 4, mark.highlighted ? mark.color : Qt::white);
        if (mark.highlighted)
            frame(*painter, 0.93 * Side, 2, mark.color);
    }

private:
    static void frame(QPainter& painter, double size, double width, const QColor& color) {
        painter.setBrush(Qt::NoBrush);
        painter.setPen(QPen(color, width, Qt::SolidLine, Qt::SquareCap, Qt::RoundJoin));
        painter.drawRect(QRectF((Side - size) / 2, (Side - size) / 2, size, size));
    }

    const MeasurementDetailModel& _comparison;
    const int _row;
    QColor _a, _b;
};

// None unless every patch has a place of its own.
QVector<QPointF> placesOnChart(const MeasurementDetailModel& comparison, bool onOnePage) {
    std::map<int, double> widths; // of the pages
    for (int row = 0; row < comparison.rowCount(); ++row) {
        const YKCT::PatchLocation& place = comparison.patch(row, DataSet_A).location();
        if (place.page <= 0 || place.row < 0 || place.column < 0)
            return {};
        widths[place.page] = std::max(widths[place.page], (place.column + 1.0) * Side);
    }
    std::map<int, double> lefts;
    double left = 0;
    // The map yields the pages in order of their numbers. With widths of 300 and 200 and an offset
    // of 50 they start at 0 and 350.
    for (const auto& [page, width] : widths)
        lefts[page] = onOnePage ? 0 : std::exchange(left, left + width + PatchGridScene::PAGE_OFFSET);

    QVector<QPointF> places;
    for (int row = 0; row < comparison.rowCount(); ++row) {
        const YKCT::PatchLocation& place = comparison.patch(row, DataSet_A).location();
        places += QPointF(lefts[place.page] + place.column * Side, place.row * Side);
    }
    return places;
}

QVector<QPointF> placesInLines(int count, Qt::Orientation direction, int tilesPerLine) {
    // For 10 tiles without a given length the root is cut to 3, so rows get 4 tiles and columns 3.
    // A count of 0 can give a length of 0, but then the loop that divides by it doesn't run.
    const int length = tilesPerLine > 0 ? tilesPerLine : int(std::sqrt(count)) + (direction == Qt::Horizontal);
    QVector<QPointF> places;
    for (int i = 0; i < count; ++i) {
        // The integer division must come before the factor Side. With a length of 4, tile 5 stands
        // in column 1 of row 1, both counted from 0.
        const QPointF inRows(i % length * Side, i / length * Side);
        places += direction == Qt::Horizontal ? inRows : inRows.transposed();
    }
    return places;
}

} // namespace

void PatchCompareScene::drawPatches(const MeasurementDetailModel& comparison, ePatchLayoutType layout,
                                    int tilesPerLine) {
    clear();
    if (layout == ePatchLayoutReferenceChart && WorkflowModel::getWorkflowType() != WorkflowType_PrinterQA)
        layout = ePatchLayoutRows;
    QVector<QPointF> places;
    if (layout == ePatchLayoutChartPages || layout == ePatchLayoutReferenceChart)
        places = placesOnChart(comparison, layout == ePatchLayoutReferenceChart);
    // A chart layout falls back to lines when a patch has no place. As it isn't ePatchLayoutRows,
    // these lines run downwards.
    if (places.isEmpty())
        places = placesInLines(comparison.rowCount(), layout == ePatchLayoutRows ? Qt::Horizontal : Qt::Vertical,
                               tilesPerLine);
    for (int row = 0; row < places.size(); ++row) {
        auto* const tile = new PatchCompareItem(comparison, row);
        tile->setPos(places[row]);
        addItem(tile);
    }
    // Left unset, the scene's rectangle would grow with its items but never shrink for a smaller
    // comparison.
    setSceneRect(itemsBoundingRect());
}

void PatchCompareScene::forgetColors() {
    for (QGraphicsItem* const item : items())
        if (auto* const tile = dynamic_cast<PatchCompareItem*>(item))
            tile->forgetColors();
}

bool PatchCompareScene::event(QEvent* event) {
    if (event->type() == QEvent::GraphicsSceneMouseMove) {
        const QPointF place = static_cast<QGraphicsSceneMouseEvent*>(event)->scenePos();
        if (const auto* const tile = dynamic_cast<PatchCompareItem*>(itemAt(place, {})))
            emit sgPatchMouseHover(tile->row());
        else
            emit sgPatchMouseExit();
    }
    // The base class still needs the event: it keeps track of the hovered tile, which paint sees
    // as State_MouseOver.
    return QGraphicsScene::event(event);
}

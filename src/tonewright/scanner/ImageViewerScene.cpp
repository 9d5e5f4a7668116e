/*
 * Draws the scan in scene coordinates that equal its pixels, and lays crop marks, a patch grid and
 * a frame over it. The scene holds its items in unique_ptrs, and the methods that add items or
 * change the mode end in updateItems, which shows what the mode needs. In crop mode a press adds a
 * mark or picks one up, and the release reports once there are four. A new scan clears all the
 * rest, so the image has to be set before marks and grid.
 */
#include "scanner/ImageViewerScene.h"

#include "foundation/Logger.h"

#include <QCursor>
#include <QGraphicsItem>
#include <QGraphicsSceneMouseEvent>
#include <QPainter>

#include <cmath>

namespace {

enum Layer { Layer_Image, Layer_Grid, Layer_Marks, Layer_Rectangle };

QPen screenPen(Qt::GlobalColor color, int width) {
    QPen pen(color, width, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin);
    // The width counts in screen pixels, so the lines stay equally thin at any zoom.
    pen.setCosmetic(true);
    return pen;
}

// An L with its corner on the crop point and its arms away from the target, of one size at any zoom.
class CropMarkItem : public QGraphicsItem {
public:
    explicit CropMarkItem(const QRectF& scan)
        : _scan(scan) {
        // Without ItemSendsGeometryChanges Qt wouldn't call itemChange for a move, and a mark
        // could be dragged off the scan.
        setFlags(ItemIsMovable | ItemIgnoresTransformations | ItemSendsGeometryChanges);
        setZValue(Layer_Marks);
        setCursor(Qt::SizeAllCursor);
    }

    QRectF boundingRect() const override { return {-10, -10, 20, 20}; }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) override {
        // In a scan 800 wide, a mark at x = 100 gets its level arm to the left and one at x = 700
        // to the right, so a mark turns over when it is dragged across the middle.
        const QPointF arms[] = {
            {x() < _scan.center().x() ? -8.0 : 8.0, 0}, {}, {0, y() < _scan.center().y() ? -8.0 : 8.0}};
        painter->setPen(screenPen(Qt::green, 2));
        painter->drawPolyline(arms, 3);
    }

private:
    QVariant itemChange(GraphicsItemChange change, const QVariant& value) override {
        if (change != ItemPositionChange)
            return value;
        const QPointF to = value.toPointF();
        // Kept within the scan and put on a whole number: 12.7 becomes 12, and -3 becomes 0. So
        // toPoint in getCropPoints has nothing left to round.
        return QPointF(std::floor(qBound(0.0, to.x(), _scan.right())), std::floor(qBound(0.0, to.y(), _scan.bottom())));
    }

    const QRectF _scan;
};

} // namespace

ImageViewerScene::ImageViewerScene() {
    clearScene();
}

// The members go before the base class, and an item leaves its scene when it is deleted. So
// QGraphicsScene doesn't find these items and delete them a second time.
ImageViewerScene::~ImageViewerScene() = default;

void ImageViewerScene::setSceneAvatar(eSceneAvatar avatar) {
    _sceneAvatar = avatar;
    updateItems();
}

void ImageViewerScene::updateItems() {
    const bool crops = _sceneAvatar == SceneAvatar_Crop;
    for (QGraphicsItem* const item : items())
        if (item != _imageItem.get())
            item->setVisible(item == _rectangleItem.get() ? _sceneAvatar == SceneAvatar_Reference : crops);
    if (_imageItem)
        _imageItem->setCursor(crops && !haveAllCropMarks() ? Qt::CrossCursor : Qt::ArrowCursor);
}

void ImageViewerScene::setImageItem(const QPixmap& scan) {
    clearScene();
    QGraphicsPixmapItem* const item = addPixmap(scan);
    item->setShapeMode(QGraphicsPixmapItem::BoundingRectShape);
    item->setTransformationMode(Qt::SmoothTransformation);
    _imageItem.reset(item);
    // The limits of the marks and the test in mousePressEvent take the scene's rectangle for the
    // scan's.
    setSceneRect(scan.rect());
    updateItems();
}

void ImageViewerScene::clearScene() {
    _imageItem.reset();
    clearCropPoints();
    setSceneRect(0, 0, 10000, 10000);
}

// --- What is drawn on the scan

void ImageViewerScene::addCropPoint(const QPointF& point) {
    if (haveAllCropMarks())
        return;
    _marks.push_back(std::make_unique<CropMarkItem>(sceneRect()));
    _marks.back()->setPos(point);
    addItem(_marks.back().get());
    updateItems();
}

QList<QPoint> ImageViewerScene::getCropPoints() const {
    QList<QPoint> points;
    // In the order in which the marks were placed, whatever corner each is on.
    for (const auto& mark : _marks)
        points += mark->pos().toPoint();
    return points;
}

void ImageViewerScene::clearCropPoints() {
    _marks.clear();
    _gridItem.reset();
    _rectangleItem.reset();
    updateItems();
}

void ImageViewerScene::setGrid(const QList<QPolygonF>& outlines) {
    QPainterPath grid;
    for (const QPolygonF& outline : outlines) {
        grid.addPolygon(outline);
        grid.closeSubpath();
    }
    _gridItem.reset(addPath(grid, screenPen(Qt::green, 1)));
    _gridItem->setZValue(Layer_Grid);
    updateItems();
}

void ImageViewerScene::addRectangle(const QPoint& origin) {
    _rectangleItem.reset(addRect(0, 0, 300, 100, screenPen(Qt::yellow, 4)));
    _rectangleItem->setFlag(QGraphicsItem::ItemIsMovable);
    _rectangleItem->setZValue(Layer_Rectangle);
    _rectangleItem->setPos(origin);
    updateItems();
}

// --- The mouse

void ImageViewerScene::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    QGraphicsScene::mousePressEvent(event); // picks a mark up
    // A grabber means that a mark took the press in the base class: it is to be dragged, and no
    // second one set on top of it.
    if (_sceneAvatar != SceneAvatar_Crop || mouseGrabberItem())
        return;
    const QPointF point = event->scenePos();
    if (hasImage() && sceneRect().contains(point))
        addCropPoint(point);
    else
        Logger::scanner().fail(QStringLiteral("Point (%1, %2) not added.").arg(point.x()).arg(point.y()));
    event->accept();
}

// Not before the button is up: the answer may be a message box.
void ImageViewerScene::mouseReleaseEvent(QGraphicsSceneMouseEvent* event) {
    QGraphicsScene::mouseReleaseEvent(event);
    if (_sceneAvatar != SceneAvatar_Crop || !haveAllCropMarks())
        return;
    // The grid was drawn for the former marks. It goes before the signal, or a new grid set by a
    // receiver would be deleted here.
    _gridItem.reset();
    emit sgCropPointAdded();
}

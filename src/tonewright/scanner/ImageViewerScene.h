#pragma once

#include <QGraphicsScene>

// The scan with its crop marks and the grid of its patches, or with a frame around its batch number. The scanner pages
// share one.
class ImageViewerScene : public QGraphicsScene {
    Q_OBJECT

public:
    enum eSceneAvatar { SceneAvatar_None, SceneAvatar_Reference, SceneAvatar_Crop };

    ImageViewerScene();
    ~ImageViewerScene() override;

    void setSceneAvatar(eSceneAvatar avatar); // which page it serves
    void setImageItem(const QPixmap& scan);   // all else goes
    bool hasImage() const { return bool(_imageItem); }
    void clearScene();

    void addCropPoint(const QPointF& point); // four at most
    QList<QPoint> getCropPoints() const;
    bool haveAllCropMarks() const { return _marks.size() == 4; }
    void clearCropPoints(); // with grid and frame
    void setGrid(const QList<QPolygonF>& outlines);
    void addRectangle(const QPoint& origin); // the frame, in place of the former one

signals:
    void sgCropPointAdded(); // the user has set or moved a mark, and there are four

protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent* event) override;

private:
    void updateItems();

    eSceneAvatar _sceneAvatar = SceneAvatar_None;
    std::unique_ptr<QGraphicsItem> _imageItem, _gridItem, _rectangleItem;
    std::vector<std::unique_ptr<QGraphicsItem>> _marks;
};

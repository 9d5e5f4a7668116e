#pragma once

#include <QGraphicsScene>

class MeasurementDetailModel;

enum ePatchLayoutType : int {
    ePatchLayoutChartPages, // as on the chart of set A, its pages side by side
    // The same all on one page where a print is verified, whose set A is the reference; elsewhere in rows.
    ePatchLayoutReferenceChart,
    ePatchLayoutRows,
    ePatchLayoutColumns,
};

// A comparison as tiles: data set A in the lower right half of each, B in the upper left, and a frame around those that
// are marked. Patches that don't know their places stand in columns.
class PatchCompareScene : public QGraphicsScene {
    Q_OBJECT

public:
    using QGraphicsScene::QGraphicsScene;

    // In place of the tiles before. Clear the scene before the comparison goes. Rows and columns have so many tiles; 0:
    // about the square root of their number.
    void drawPatches(const MeasurementDetailModel& comparison, ePatchLayoutType layout, int tilesPerLine = 0);
    void forgetColors(); // tiles keep theirs

public slots:
    void onModelAnnotationsChanged() { update(); }

signals:
    void sgPatchMouseHover(int row); // of the comparison
    void sgPatchMouseExit();

protected:
    bool event(QEvent* event) override;
};

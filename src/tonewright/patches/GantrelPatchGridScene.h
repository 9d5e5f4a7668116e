#pragma once

#include "patches/GantrelIndicatorItem.h"
#include "patches/PatchGridScene.h"

// The grid of the scanning table. Before a page is measured it shows, one after the other, the three corners that the
// user points the arm at.
class GantrelPatchGridScene : public PatchGridScene {
    Q_OBJECT

public:
    using Corner = GantrelIndicatorItem::GantrelIndicatorItemPosition;

    void drawPatches(PatchGridModel* model, int page) override;

    void showArmPosition1() { showArmPosition(1, 1, GantrelIndicatorItem::TopLeft); }
    void showArmPosition2() { showArmPosition(rowCount(), 1, GantrelIndicatorItem::BottomLeft); }
    void showArmPosition3() { showArmPosition(rowCount(), columnCount(), GantrelIndicatorItem::BottomRight); }
    void hideArmPosition();
    void selectArmPositionAtPatchLocation(int row, int column, Corner corner);

private:
    // An object, so that the scene learns when clearing has taken it away.
    struct Veil : QObject, QGraphicsRectItem {};

    void showArmPosition(int row, int column, Corner corner);

    QRectF _gridRect; // what is seen while no corner is shown
    QPointer<Veil> _veil;
    std::array<QPointer<GantrelIndicatorItem>, 3> _indicators; // by corner; there with the veil
};

/*
 * Lays a half-transparent veil and three corner hints over the patch grid and shows one hint at a
 * time. drawPatches makes them for the page and leaves them hidden; showArmPosition then brings up
 * the veil with one hint, moves the hint to its tile and widens the scene's rectangle to hold it.
 * The scene owns these items, and the pointers to them turn null when it deletes them, so showing
 * or hiding without a drawn page does nothing.
 */
#include "patches/GantrelPatchGridScene.h"

#include "desktop/Utilities.h"
#include "patches/PatchControlItem.h"

void GantrelPatchGridScene::drawPatches(PatchGridModel* model, int page) {
    PatchGridScene::drawPatches(model, page);
    // Taken before the veil and hints are added, since hideArmPosition goes back to it.
    _gridRect = sceneRect();
    _veil = new Veil;
    _veil->setRect(DefaultIndicatorOffset, DefaultIndicatorOffset, DefaultPatchWidth * columnCount(),
                   DefaultPatchHeight * rowCount());
    _veil->setBrush(Qt::white);
    _veil->setOpacity(0.5);
    addItem(_veil);

    const QString text = tr("Target the cross hairs on the Gantrel arm\nto this patch and press the measure\n"
                            "button of the Sondor device.\n");
    const auto addIndicator = [&](Corner corner, const char* picture) {
        // The corner's value, 0 to 2, is the index; a further corner needs a longer array.
        _indicators[corner] = new GantrelIndicatorItem(QPixmap(picture), text, corner);
        addItem(_indicators[corner]);
    };
    addIndicator(GantrelIndicatorItem::TopLeft, ":/z5g2style/Devices/Gantrel-Positioning-helper-topleft-8x.png");
    addIndicator(GantrelIndicatorItem::BottomLeft, ":/z5g2style/Devices/Gantrel-Positioning-helper-bottomleft-8x.png");
    addIndicator(GantrelIndicatorItem::BottomRight,
                 ":/z5g2style/Devices/Gantrel-Positioning-helper-bottomright-8x.png");
    hideArmPosition();
}

void GantrelPatchGridScene::hideArmPosition() {
    if (!_veil)
        return;
    setSceneRect(_gridRect);
    _veil->hide();
    for (GantrelIndicatorItem* const indicator : _indicators)
        indicator->hide();
}

void GantrelPatchGridScene::showArmPosition(int row, int column, Corner corner) {
    if (!_veil)
        return;
    hideArmPosition();
    _veil->show();
    _indicators[corner]->show();
    // Must come before the rectangle is worked out, which depends on where the hint now lies.
    selectArmPositionAtPatchLocation(row, column, corner);
    setSceneRect(_gridRect | _indicators[corner]->sceneBoundingRect()); // the hint is wider than a small grid
    Utilities::processAllEvents();
}

void GantrelPatchGridScene::selectArmPositionAtPatchLocation(int row, int column, Corner corner) {
    const auto tileIn = [&](int wanted) {
        return findTile([=](const auto& tile) { return tile.row() == row && tile.column() == wanted; });
    };
    const PatchControlItem* const exact = tileIn(column);
    const PatchControlItem* const tile = exact ? exact : tileIn(column - 1); // the last row may be a patch short
    GantrelIndicatorItem* const indicator = _indicators[corner];
    if (!tile || !indicator)
        return;
    // Where the picture has its patch
    const double width = indicator->boundingRect().width();
    // If the neighbour had to serve, the hint goes 120 units further right, towards the place of
    // the absent patch: a picture 1000 wide starts 850 left of an exact tile, but 730 left of its
    // neighbour.
    const double x = corner != GantrelIndicatorItem::BottomRight ? 50 : width - (exact ? 150 : 270);
    indicator->setPos(tile->pos() - QPointF(x, corner == GantrelIndicatorItem::TopLeft ? 120 : 310));
}

#include "moc_GantrelPatchGridScene.cpp"

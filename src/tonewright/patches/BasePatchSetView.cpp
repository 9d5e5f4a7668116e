/*
 * Draws a patch list as coloured squares in a scene of fixed size, which the view then scales to
 * its widget, so a change of size needs a new fit but no new tiles. GenericPatchSetView ties this
 * to a model: sgPatchesChanged leads to onUpdateView, which draws, fits and passes the patches on
 * in a signal of its own. A view must have been through setColorScene before drawTiles, which
 * draws into the view's scene.
 */
#include "patches/BasePatchSetView.h"

#include "colour/ColorValue.h"
#include "foundation/Logger.h"
#include "patches/BasePatchSetModel.h"
#include "widgets/ColorChartView.h"
#include "widgets/ColorSample.h"

#include <QGraphicsScene>
#include <QTimer>
#include <QVBoxLayout>

#include <cmath>

BasePatchSetView::BasePatchSetView(QWidget* parent)
    : QWidget(parent) {}

void BasePatchSetView::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    resizeView();
}

// What is inside gets its size only now.
void BasePatchSetView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    resizeView();
}

void BasePatchSetView::setColorScene(QGraphicsScene* scene, QGraphicsView* view) {
    scene->setSceneRect(0, 0, SceneSize, SceneSize);
    scene->setBackgroundBrush(Qt::transparent);
    view->setAlignment(Qt::AlignCenter);
    view->setFrameStyle(QFrame::NoFrame);
    view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff); // it always fits
    view->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    view->setBackgroundBrush(Qt::transparent);
    view->setRenderHint(QPainter::Antialiasing);
    view->setScene(scene);
}

void BasePatchSetView::fitScene(QGraphicsView* view) {
    view->fitInView(0, 0, SceneSize, SceneSize, Qt::KeepAspectRatio);
}

void BasePatchSetView::drawTiles(const YKCT::PatchList_t& patches, QGraphicsView* view, Tiles tiles) {
    view->scene()->clear();
    // The one added keeps the divisor above zero for an empty list and makes the square large
    // enough for any number: 9 patches get 4 columns of side 2500 and fill three rows.
    const int columns = int(std::sqrt(patches.size())) + 1;
    const int side = SceneSize / columns;
    // Counts apart from i, so that a patch without a usable target leaves no gap. With 4 columns
    // of 2500, place 5 lands at 2500, 2500.
    int place = 0;
    for (int i = 0; i < patches.size(); ++i) {
        YKCT::ColorValue* target = nullptr;
        YKCT::Patch tile; // without what was measured
        if (!patches[i].targetColor(target) || !tile.setTargetColor(target)) {
            Logger::general().error(
                sourceLocation(),
                QStringLiteral("BasePatchSetView::drawPatches(): Couldn't set target color %1.").arg(i));
            continue;
        }
        auto* const sample = new ColorSample(tiles == Tiles::Measured ? patches[i] : tile, side, view);
        if (tiles == Tiles::Measured)
            sample->drawMode = ColorSample::MeasuredElseTarget;
        sample->setPos(place % columns * side, place / columns * side);
        // The scene owns the tile from here on; clear() deletes it at the next drawing.
        view->scene()->addItem(sample);
        ++place;
    }
}

GenericPatchSetView::GenericPatchSetView(BasePatchSetModel* model, QWidget* parent, Tiles tiles)
    : BasePatchSetView(parent)
    , _model(model)
    , _view(new ColorChartView(this))
    , _tiles(tiles) {
    // The widget is made the scene's parent because a view doesn't own the scene that it shows.
    setColorScene(new QGraphicsScene(this), _view);
    auto* const layout = new QVBoxLayout(this);
    layout->addWidget(_view);
    connect(_model, &BasePatchSetModel::sgPatchesChanged, this, &GenericPatchSetView::onUpdateView);
}

YKCT::PatchList_t& GenericPatchSetView::getTestChartPatches() {
    return _model->getPatches();
}

void GenericPatchSetView::resizeView() {
    fitScene(_view);
}

void GenericPatchSetView::onUpdateView() {
    drawPatches(_view, _tiles);
    QTimer::singleShot(200, this, &GenericPatchSetView::resizeView); // once the layout has settled
    emit sgViewPatchesChanged(_model->name(), _model->getPatches());
}

#include "moc_BasePatchSetView.cpp"

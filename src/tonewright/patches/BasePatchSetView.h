#pragma once

#include "colour/Patch.h"

#include <QWidget>

class BasePatchSetModel;
class QGraphicsScene;
class QGraphicsView;

// Shows patches as a grid of square tiles that fills the view.
class BasePatchSetView : public QWidget {
    Q_OBJECT

public:
    explicit BasePatchSetView(QWidget* parent = nullptr);

    virtual YKCT::PatchList_t& getTestChartPatches() = 0;

    // Also for pages with views of their own
    static void setColorScene(QGraphicsScene* scene, QGraphicsView* view);
    enum class Tiles { Targets, Measured }; // what a display was told, or the colour that it is to show
    static void drawTiles(const YKCT::PatchList_t& patches, QGraphicsView* view, Tiles tiles = Tiles::Targets);

signals:
    void sgViewPatchesChanged(QString patchSetName, YKCT::PatchList_t& patches);

public slots:
    virtual void resizeView() = 0;
    virtual void onUpdateView() = 0;

protected:
    static constexpr int SceneSize = 10000; // a square; its unit is nobody's business

    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;

    void drawPatches(QGraphicsView* view, Tiles tiles = Tiles::Targets) {
        drawTiles(getTestChartPatches(), view, tiles);
    }
    static void fitScene(QGraphicsView* view);
};

// The plain view of any patch set.
class GenericPatchSetView : public BasePatchSetView {
    Q_OBJECT

public:
    // The model must outlive the view.
    explicit GenericPatchSetView(BasePatchSetModel* model, QWidget* parent = nullptr, Tiles tiles = Tiles::Targets);

    YKCT::PatchList_t& getTestChartPatches() override;

public slots:
    void resizeView() override;
    void onUpdateView() override;

private:
    BasePatchSetModel* const _model;
    QGraphicsView* const _view;
    const Tiles _tiles;
};

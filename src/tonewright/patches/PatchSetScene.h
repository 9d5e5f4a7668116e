#pragma once

#include "colour/Patch.h"

#include <QGraphicsScene>

// A few patches as large samples in columns.
class PatchSetScene : public QGraphicsScene {
public:
    using QGraphicsScene::QGraphicsScene;

    // Without patches the scene keeps what it shows.
    void drawPatchesByColumn(const QList<YKCT::Patch>& patches, int perColumn);
};

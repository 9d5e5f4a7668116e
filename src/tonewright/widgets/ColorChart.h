#pragma once

#include "colour/Patch.h"

#include <QGraphicsScene>

// A scene of colour samples that tells which one was pressed.
class ColorChart : public QGraphicsScene {
    Q_OBJECT

public:
    explicit ColorChart(QObject* parent = nullptr);

signals:
    void sgShowPatch(YKCT::Patch& patch);

protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
};

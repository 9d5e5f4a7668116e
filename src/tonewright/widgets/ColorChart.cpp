/*
 * Emits the patch of the sample that lies topmost under a press, then hands the press on to
 * QGraphicsScene, which needs it for selection and focus.
 */
#include "widgets/ColorChart.h"

#include "widgets/ColorSample.h"

#include <QGraphicsSceneMouseEvent>

ColorChart::ColorChart(QObject* parent)
    : QGraphicsScene(parent) {}

void ColorChart::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    if (const auto* sample = dynamic_cast<ColorSample*>(itemAt(event->scenePos(), QTransform()))) {
        // The signal takes a reference that isn't const, and patch() returns a const one, hence
        // the copy.
        YKCT::Patch patch = sample->patch();
        emit sgShowPatch(patch);
    }
    QGraphicsScene::mousePressEvent(event);
}

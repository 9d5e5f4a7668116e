/*
 * Paints one patch of a chart page as a tile and passes double clicks on to that patch. The
 * colours are looked up anew at each painting, while row and column are copied at construction, so
 * a tile can outlive its patch.
 */
#include "patches/PatchControlItem.h"

#include "colour/ColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/PrintedTarget.h"
#include "foundation/Logger.h"
#include "vocabulary/Exception.h"

#include <QPainter>

namespace {

using YKCT::ColorValue;

// White stands for a missing value, and so also fills the tile of a patch that is gone.
QColor onScreen(ColorValue* value) {
    return value ? value->displayRGB(ColorValue::currentDisplay()) : QColor(Qt::white);
}

} // namespace

PatchControlItem::PatchControlItem(YKCT::Patch* patch, int width, int height)
    : _patch(patch)
    , _row(patch->location().row + 1)
    , _column(patch->location().column + 1)
    , _rectangle(0, 0, width, height) {}

void PatchControlItem::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    // Qt can't carry exceptions through its event handling, so none may leave here.
    try {
        paintColors(*painter);
    } catch (const Exception& exception) {
        Logger::general().fail(exception.text());
    } catch (...) {
        Logger::general().fail(QStringLiteral("Unknown exception in PatchControlItem::paint()"));
    }
}

void PatchControlItem::paintColors(QPainter& painter) const {
    static const QPen outlinePen(Qt::black, 0); // one pixel at any zoom
    ColorValue *target = nullptr, *measuredValue = nullptr;
    YKCT::MeasuredColorValue* measured = nullptr;
    if (_patch) {
        target = YKCT::printedTarget(*_patch);
        if (_patch->measuredColor(YKCT::ByMeasuredColorSpace(ColorValue::printMeasurementColorSpaces()), measured))
            measured->colorValueByIndex(0, measuredValue);
    }
    painter.setPen(outlinePen);
    // With measuredOnly set, a patch that isn't measured yet still shows its target.
    painter.setBrush(onScreen(measured && measuredOnly ? measuredValue : target));
    painter.drawRect(_rectangle);
    if (!measured || measuredOnly)
        return;
    painter.setBrush(onScreen(measuredValue));
    // Covers the lower right half and leaves the target visible in the upper left.
    painter.drawPolygon(QPolygonF({_rectangle.bottomLeft(), _rectangle.topRight(), _rectangle.bottomRight()}));
}

void PatchControlItem::mouseDoubleClickEvent(QGraphicsSceneMouseEvent*) {
    if (_patch)
        _patch->triggerPatchViewerDialog();
}

/*
 * Paints a patch as a square, in colours that paint() chooses by drawMode. Colours given with
 * setColors() go before those worked out from the patch, and where neither yields one the square
 * is white. The patch is a member of the sample, which also opens the viewer for it on a double
 * click.
 */
#include "widgets/ColorSample.h"

#include "colour/ColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/PrintedTarget.h"

#include <QCursor>
#include <QPainter>
#include <optional>

namespace {

// As seen on the screen where the user works.
constexpr int ActiveScreen = -1;

// Empty when the patch has no printed target, which lets paint() fall back to white.
std::optional<QColor> targetColor(const YKCT::Patch& patch) {
    YKCT::ColorValue* const target = printedTarget(patch);
    return target ? std::optional(target->displayRGB(ActiveScreen)) : std::nullopt;
}

// White when there is a measurement without a colour that can be shown.
std::optional<QColor> measuredColor(const YKCT::Patch& patch) {
    YKCT::MeasuredColorValue* measured = nullptr;
    const YKCT::ByMeasuredColorSpace shown(YKCT::ColorValue::printAndDisplayMeasurementColorSpaces());
    if (!patch.measuredColor(shown, measured))
        return {};
    YKCT::ColorValue* color = nullptr;
    return measured->colorValueByIndex(0, color) ? color->displayRGB(ActiveScreen) : QColor(Qt::white);
}

} // namespace

ColorSample::ColorSample(const YKCT::Patch& patch, int side, QWidget*)
    : _patch(patch)
    , _side(side) {
    _patch.createAllRGB();
    setFlags(ItemIsSelectable | ItemIsFocusable);
    setCursor(Qt::ArrowCursor);
}

QRectF ColorSample::boundingRect() const {
    // Half of the pen's width lies outside the square, 2.5 for the default width of 5, and the
    // margin of 5 takes that in. With a side of 40 the rectangle reaches from -5 to 45. A pen
    // wider than 10 would paint beyond it and leave traces when the sample is redrawn.
    return {-5.0, -5.0, _side + 10.0, _side + 10.0};
}

void ColorSample::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    std::optional<QColor> fill;
    std::optional<QColor> second;
    // The patch is asked only when setColors() has given no valid measured colour.
    const auto measured = [this] { return _measured.isValid() ? _measured : measuredColor(_patch); };
    if (drawMode == TargetAndMeasured)
        second = measured();
    if (drawMode == MeasuredElseTarget)
        fill = measured();
    // Reached with an empty fill in the first two modes, and in MeasuredElseTarget when there is
    // no measurement. As drawMode is a plain int, it can hold other values; they skip this and
    // give a white square.
    if (!fill && drawMode >= TargetAndMeasured && drawMode <= MeasuredElseTarget)
        fill = _target.isValid() ? _target : targetColor(_patch);

    painter->setOpacity(fadeUnhighlighted && !highlighted ? 0.1 : 1.0);
    painter->setPen(_pen);
    painter->setBrush(fill.value_or(Qt::white));
    // The target takes the upper left triangle and the measurement the lower right one. Without a
    // measurement second is empty, and TargetAndMeasured paints a single shape like the other
    // modes.
    if (second) {
        const QPoint bottomLeft(0, _side), topRight(_side, 0);
        painter->drawPolygon(QPolygon({QPoint(0, 0), bottomLeft, topRight}));
        painter->setBrush(*second);
        painter->drawPolygon(QPolygon({bottomLeft, topRight, QPoint(_side, _side)}));
    } else if (_rounded) {
        painter->drawRoundedRect(0, 0, _side, _side, 10, 10, Qt::RelativeSize);
    } else {
        painter->drawRect(0, 0, _side, _side);
    }
}

// Keys pressed while a sample has the focus are not for the view.
void ColorSample::keyPressEvent(QKeyEvent*) {}

void ColorSample::mouseDoubleClickEvent(QGraphicsSceneMouseEvent*) {
    _patch.triggerPatchViewerDialog();
}

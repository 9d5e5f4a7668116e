/*
 * Paints a chart from a flat list of colors that fills one column after the other. The constructor
 * derives the number of columns and the fixed size from it. setColumnMeasured() only changes a
 * flag and asks for a repaint, in which paintEvent() chooses between pale and full color.
 */
#include "printer/measurement/PindlePatchesWidget.h"

#include <QPainter>

namespace {

constexpr int Margin = 10;
constexpr int PatchWidth = 54, PatchHeight = 26;
constexpr int Tip = 10; // how far a patch reaches into the next
constexpr int Gap = 10; // by which every other column stands higher
constexpr int PaleAlpha = 100;

} // namespace

PindlePatchesWidget::PindlePatchesWidget(int patchesPerColumn, const QList<QColor>& colors, bool compact,
                                         QWidget* parent)
    : QWidget(parent)
    , _patchesPerColumn(std::max(patchesPerColumn, 1))
    , _colors(colors)
    , _border(compact ? 2 : 0) {
    // One flag per column, a short last one included: 10 colors at 4 per column start at 0, 4 and
    // 8, which gives three. The step is at least 1, or the loop would not end.
    for (int first = 0; first < colors.size(); first += _patchesPerColumn)
        _isMeasured += false;
    setFixedSize(_isMeasured.size() * columnWidth() + 2 * Margin, columnHeight() + 2 * Margin);
}

void PindlePatchesWidget::setColumnMeasured(int column, bool measured) {
    // The column must be below the number of columns counted in the constructor.
    _isMeasured[column] = measured;
    update();
}

int PindlePatchesWidget::columnWidth() const {
    return PatchWidth + _border + 1; // neighbours share their border
}

int PindlePatchesWidget::labelHeight() const {
    return _border ? 0 : fontMetrics().height() + 2;
}

int PindlePatchesWidget::columnHeight() const {
    return _patchesPerColumn * PatchHeight + Tip + Gap + labelHeight() + 2 * _border;
}

void PindlePatchesWidget::paintEvent(QPaintEvent*) {
    // The lower edge repeats the upper one PatchHeight further down: its middle is at (27, 26),
    // just where the next patch, moved by 26, has its tip.
    const QPolygon chevron({{1, Tip},
                            {PatchWidth / 2, 0},
                            {PatchWidth - 1, Tip},
                            {PatchWidth - 1, PatchHeight + Tip},
                            {PatchWidth / 2, PatchHeight},
                            {1, PatchHeight + Tip}});
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    for (int index = 0; index < _colors.size(); ++index) {
        const int column = index / _patchesPerColumn, row = index % _patchesPerColumn;
        const int left = Margin + column * columnWidth() + _border;
        const int top = Margin + _border + (column % 2 ? 0 : Gap);
        QColor color = _colors[index];
        if (!_isMeasured[column])
            color.setAlpha(PaleAlpha);
        painter.setPen(Qt::NoPen);
        painter.setBrush(color);
        painter.drawPolygon(chevron.translated(left, top + row * PatchHeight));
        if (row == 0 && labelHeight() > 0) {
            painter.setPen(palette().color(QPalette::WindowText));
            // The number is placed from the bottom of the widget, so the stagger of the columns
            // doesn't move it.
            painter.drawText(left, Margin + columnHeight() - labelHeight(), PatchWidth, labelHeight(), Qt::AlignCenter,
                             QString::number(column + 1));
        }
    }
}

#include "moc_PindlePatchesWidget.cpp"

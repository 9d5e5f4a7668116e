/*
 * Sets up the axes and three coloured curves once, then replaces a curve's points by channel
 * number; points that come before the setup are dropped.
 */
#include "profile/LutsPlot.h"

LutsPlot::LutsPlot(QWidget* parent)
    : PlotWidget(parent) {
    setObjectName(QStringLiteral("_LutsPlot"));
}

void LutsPlot::initialize() {
    // A repeated call leaves the curves and their points as they are.
    if (!_plot.curves.isEmpty())
        return;
    _plot.bottom.setScale(0, 255, 50);
    _plot.left.setScale(0, 255, 50);
    _plot.addsLight = true; // where the three curves run together, they are white
    constexpr struct {
        const char* name;
        Qt::GlobalColor color;
    } channels[] = {{"CurveR", Qt::red}, {"CurveG", Qt::green}, {"CurveB", Qt::blue}};
    // The order here fixes the index that updateCurve() takes: 0 red, 1 green, 2 blue.
    for (const auto& channel : channels) {
        PlotCurve curve;
        curve.title = QString::fromLatin1(channel.name);
        curve.pen = QPen(channel.color, 2);
        _plot.curves.append(curve);
    }
    update();
}

void LutsPlot::updateCurve(int channel, const double* x, const double* y, int count) {
    if (_plot.curves.isEmpty())
        return;
    _plot.curves[channel].setPoints(x, y, count);
    update();
}

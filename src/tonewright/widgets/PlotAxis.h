#pragma once

#include <qwt_plot.h>
#include <qwt_text.h>

// An axis's title as large as its numbers: the plot library's own is larger than anything else on a page.
inline void setPlotAxisTitle(QwtPlot& plot, int axis, const QString& title) {
    QwtText text(title);
    QFont font = plot.axisFont(axis);
    font.setBold(true);
    text.setFont(font);
    plot.setAxisTitle(axis, text);
}

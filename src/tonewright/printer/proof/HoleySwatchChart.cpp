/*
 * Lays a list of colours out as patches on a page through the chart engine and renders it for the
 * screen. create() comes first: it makes the generator and then sets the layout. If either fails
 * it drops the generator, which getChartPixmap() takes as having no chart.
 */
#include "printer/proof/HoleySwatchChart.h"

#include <refrax/chart.h>

#include <algorithm>

bool HoleySwatchChart::create(const std::vector<EngineColor>& colors) {
    std::vector<_YKColor*> lent;
    for (const EngineColor& color : colors)
        lent.push_back(color.get());
    // The order counts: an empty list or a null colour is turned away before the engine gets it,
    // and the parameters need the generator that createGenerator() makes.
    if (!lent.empty() && std::ranges::count(lent, nullptr) == 0 && createGenerator(lent) && initChartParameters())
        return true;
    _generator.reset();
    return false;
}

bool HoleySwatchChart::initChartParameters() {
    constexpr YKInstrumentLayoutTypes perforatedTarget = 14;
    // The chain stops at the first setting that fails, and create() then discards the
    // half-configured generator.
    return set("Error occurred setting Chart Info string: %1", YKTestChartGeneratorSetInfoFormat, _infoFormat.get()) &&
           set("Error setting the Swatchbay chart layout: %1", YKTestChartGeneratorSetInstrumentLayoutType,
               perforatedTarget) &&
           set("Error setting the paper orientation: %1", YKTestChartGeneratorSetPaperOrientation,
               PaperOrientations::convertToYKPaperOrientation(PaperOrientation_Portrait)) &&
           set("Error setting the paper type: %1", YKTestChartGeneratorSetPaperFormat,
               PaperFormats::convertToYKPaperFormat(PaperFormats::usual())) &&
           set("Error setting the print margins: %1", YKTestChartGeneratorSetPrintMargins, 0.0, 0.0, 0.0, 0.0);
}

void HoleySwatchChart::setPatchGamutWarning(const QVector<int>& styles) {
    YKChartGeneratorSetGamutWarning(_generator.get(), styles.isEmpty() ? nullptr : styles.constData(), styles.size());
}

QPixmap HoleySwatchChart::getChartPixmap(int width, int height) const {
    if (!_generator)
        return {};
    // Keeps the page's proportions: a page of 210 by 297 asked for in 1400 by 1400 is rendered as
    // 990 by 1400.
    const QSize size =
        QSizeF(getAbsolutePaperWidth(), getAbsolutePaperHeight()).scaled(width, height, Qt::KeepAspectRatio).toSize();
    return render(1, size.width(), size.height());
}

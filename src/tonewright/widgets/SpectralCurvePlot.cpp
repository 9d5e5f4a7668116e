/*
 * Turns arrays of 36 values into curves, axes and markers in the inherited _plot.
 * initializeCurvePlot() decides by the kind of spectrum how curves look and how the value axis is
 * scaled: spectra of light follow their largest value, reflectance starts with a fixed scale.
 * Marker values are kept apart from the curves, so a marker gets its value only after
 * setMarkerValues() and a wavelength have come.
 */
#include "widgets/SpectralCurvePlot.h"

#include "foundation/NumberText.h"

#include <algorithm>
#include <array>
#include <utility>

namespace {

// The four belong together: (730 - 380) / 10 + 1 = 36.
constexpr int Samples = 36;
constexpr int FirstWavelength = 380;
constexpr int LastWavelength = 730;
constexpr int WavelengthStep = 10;

// By the order in which the curves come.
constexpr std::array CurveColors = {Qt::white,       Qt::red,        Qt::green,    Qt::blue,
                                    Qt::cyan,        Qt::magenta,    Qt::yellow,   Qt::lightGray,
                                    Qt::darkRed,     Qt::darkGreen,  Qt::darkBlue, Qt::darkCyan,
                                    Qt::darkMagenta, Qt::darkYellow, Qt::darkGray, Qt::gray};

// Measurement conditions have colours of their own, wherever their curves are.
constexpr std::pair<const char*, Qt::GlobalColor> ConditionColors[] = {
    {"M0", Qt::red}, {"M1", Qt::magenta}, {"M2", Qt::green}};

// Major step of the value axis for maxima above the bound.
constexpr std::pair<double, double> ValueSteps[] = {{100, 20}, {50, 10}, {25, 5}, {10, 2}, {5, 1}, {2, 0.5}};
constexpr double SmallestValueStep = 0.2;

QColor curveColor(const QString& title, qsizetype index) {
    // The name may stand anywhere in the title. Other curves go by their index, and the
    // seventeenth is white again.
    for (const auto& [condition, color] : ConditionColors)
        if (title.contains(QLatin1String(condition)))
            return color;
    return CurveColors[index % CurveColors.size()];
}

double valueStep(double maximum) {
    // The first bound below the maximum counts, so the bounds have to fall: 120 gives 20, exactly
    // 100 gives 10, and 1.2 gives 0.2.
    for (const auto& [bound, step] : ValueSteps)
        if (maximum > bound)
            return step;
    return SmallestValueStep;
}

QVector<double> copySamples(const double* values) {
    return values ? QVector<double>(values, values + Samples) : QVector<double>();
}

PlotMarker markerAt(int wavelength, const QVector<double>& values, const QColor& color) {
    // Takes the sample at or below: 456 nm shows the value at 450 but keeps 456 as position and
    // label. Wavelengths beyond the ends take the end sample.
    const int sample = std::clamp((wavelength - FirstWavelength) / WavelengthStep, 0, Samples - 1);
    return {QPointF(wavelength, values[sample]), color,
            QStringLiteral("%1[nm]: %2").arg(wavelength).arg(NumberText::fixed(values[sample], 3))};
}

QBrush spectrum() {
    QLinearGradient colors(0, 0, 1, 0);
    colors.setCoordinateMode(QGradient::ObjectMode);
    colors.setStops(
        {{0, Qt::black}, {0.3, Qt::blue}, {0.4, Qt::green}, {0.6, Qt::yellow}, {0.75, Qt::red}, {1, Qt::black}});
    return colors;
}

} // namespace

void SpectralCurvePlot::initializeCurvePlot(SpectralType type, bool showValueAxis) {
    // Comes first, since showsLight() depends on it.
    _type = type;
    clearCurves();
    _plot.canvas = spectrumBackground ? spectrum() : plainBackground;
    _plot.grid = QPen(Qt::darkGray, 0, Qt::DotLine);
    _plot.minorGrid = QPen(Qt::lightGray, 0, Qt::DotLine);
    _plot.bottom.setScale(FirstWavelength, LastWavelength, 100);
    _plot.bottom.title = QStringLiteral("nm");
    // A fresh axis drops the bar colours of an earlier call; a scale set before this would be
    // lost.
    _plot.left = PlotAxis(Qt::Vertical);
    _plot.left.isVisible = showValueAxis;
    _plot.left.labelAngle = -90;
    _scalesItself = showsLight();
    if (!showsLight())
        setScale(1.2);
    if (spectrumBackground && !showsLight()) {
        _plot.left.barStart = Qt::black;
        _plot.left.barEnd = Qt::white;
    }
    setContextMenuPolicy(Qt::NoContextMenu);
    update();
}

void SpectralCurvePlot::addSpectralCurve(const double* values, const QString& title) {
    PlotCurve curve;
    curve.title = title;
    curve.pen = QPen(curveColor(title, _plot.curves.size()), 2);
    curve.shape = showsLight() ? PlotCurve::Steps : PlotCurve::Spline;
    for (int i = 0; i < Samples; ++i)
        curve.points.append(QPointF(FirstWavelength + i * WavelengthStep, values[i]));
    _plot.curves.append(curve);
    // The first curve sets the scale and later ones only raise it: maxima of 3, 7 and 4 end at 7.
    // After clearCurves() the next one counts as the first.
    if (_scalesItself)
        setScale(std::max(_plot.curves.size() > 1 ? _plot.left.to() : 0, *std::max_element(values, values + Samples)));
    update();
}

void SpectralCurvePlot::setMarkerValues(const double* values, const double* uvValues) {
    _markerValues = copySamples(values);
    _uvMarkerValues = copySamples(uvValues);
}

void SpectralCurvePlot::setMaxSpectralValue(double maximum) {
    // Holds until initializeCurvePlot() is called again.
    _scalesItself = false;
    setScale(maximum);
    update();
}

void SpectralCurvePlot::setScale(double maximum) {
    _plot.left.setScale(0, maximum, valueStep(maximum));
}

void SpectralCurvePlot::clearCurves() {
    _plot.curves.clear();
    update();
}

void SpectralCurvePlot::showUVData(bool show) {
    _showsUV = show;
    updateMarkers();
}

void SpectralCurvePlot::drawMarker(int wavelength) {
    if (_markerValues.isEmpty())
        return;
    _markedWavelength = wavelength;
    updateMarkers();
}

void SpectralCurvePlot::updateMarkers() {
    _plot.markers.clear();
    // While switched on, the ultraviolet marker is the first entry, with an empty point and text
    // if it has no value.
    if (_showsUV)
        _plot.markers.append(_markedWavelength && !_uvMarkerValues.isEmpty()
                                 ? markerAt(*_markedWavelength, _uvMarkerValues, Qt::magenta)
                                 : PlotMarker{{}, Qt::magenta, {}});
    if (_markedWavelength && !_markerValues.isEmpty())
        _plot.markers.append(markerAt(*_markedWavelength, _markerValues, Qt::white));
    update();
}

void SpectralCurvePlot::onMoved(const QPoint& pos) {
    drawMarker(static_cast<int>(toPixels().inverted().map(QPointF(pos)).x()));
}

void SpectralCurvePlot::onShowCurve(int curve, bool on) {
    // The index has to be that of a curve added since the last clearing.
    _plot.curves[curve].isVisible = on;
    update();
}

/*
 * Builds the gallery pages for the chromaticity diagram and the spectral plots. Two helpers create
 * a widget with its basic settings, and the page functions add curves, markers or hidden controls
 * after placing it. The spectra are computed hills, so nothing has to be measured and the pictures
 * can be repeated.
 */
#include "Exhibits.h"
#include "Pages.h"

#include "gamut/ChromaticityWidget.h"
#include "widgets/SpectralCurvePlot.h"

#include <array>
#include <cmath>

namespace {

// The white points are passed as x, y in both modes, but the corners in the coordinates on show.
// Both sets of corners describe one triangle: x 0.64, y 0.33 gives u' = 4x / (-2x + 12y + 3) =
// 2.56 / 5.68 = 0.451 and v' = 9y / 5.68 = 0.523. Change one set and the other has to follow.
ChromaticityWidget* chromaticity(bool uv, bool results) {
    auto* widget = new ChromaticityWidget;
    widget->on_btnUPrimeVPrime_toggled(uv);
    widget->setWhitePoint(0.3127, 0.3290, Qt::black);
    if (results)
        widget->setResultsWhitePoint(0.3457, 0.3585, Qt::red);
    if (uv)
        widget->setGamutCorners(0.451, 0.523, 0.125, 0.563, 0.175, 0.158);
    else
        widget->setGamutCorners(0.64, 0.33, 0.30, 0.60, 0.15, 0.06);
    widget->setLuminance(120);
    return widget;
}

using Spectrum = std::array<double, 36>;

// A hill of that height around a wavelength.
Spectrum hill(double center, double height) {
    Spectrum values;
    for (size_t i = 0; i < values.size(); ++i) {
        // The 36 values run from 380 to 730 nm in steps of 10. At 60 nm from the centre the hill
        // has fallen to 1/e, about 37 % of its height.
        const double distance = (380 + 10.0 * i - center) / 60;
        values[i] = 0.05 + height * std::exp(-distance * distance);
    }
    return values;
}

// The maximum has to leave room for the floor under a hill: 120 suits the light, which peaks at
// 110.05.
SpectralCurvePlot* spectra(SpectralType type, double maximum, bool background) {
    auto* plot = new SpectralCurvePlot;
    plot->spectrumBackground = background;
    plot->initializeCurvePlot(type, true);
    plot->setMaxSpectralValue(maximum);
    return plot;
}

} // namespace

QWidget* chromaticityPage() {
    auto* page = new Exhibits;
    page->startRow(QStringLiteral("ChromaticityWidget"));
    constexpr QSize size(440, 400);
    page->add(chromaticity(false, true), QStringLiteral("xy, target and achieved"), size);
    page->add(chromaticity(true, true), QStringLiteral("u'v', ground of the profile page"), size)->changeBackground();
    page->startRow();
    auto* plain = page->add(chromaticity(true, false), QStringLiteral("u'v', no result"), {300, 250});
    plain->setNativeLuminance();
    auto* viewer = page->add(chromaticity(false, false), QStringLiteral("xy in the patch viewer"), {300, 250});
    // Called after adding, on the widget that add() returns.
    viewer->hideLumAndWhitePoint();
    viewer->hideAllRadioButtons();
    return page->finish();
}

QWidget* spectraPage() {
    auto* page = new Exhibits;
    page->startRow(QStringLiteral("SpectralCurvePlot"));
    constexpr QSize size(440, 260);
    auto* patch = page->add(spectra(eSpectralReflectance, 1, false), QStringLiteral("patch, M0 to M2"), size);
    // The array behind data() is a temporary that lives until the call has returned. The peaks lie
    // at 520, 540 and 560, which keeps the three curves apart.
    for (const int condition : {0, 1, 2})
        patch->addSpectralCurve(hill(520 + 20 * condition, 0.7).data(), QStringLiteral("M%1").arg(condition));
    auto* scale = page->add(spectra(eSpectralReflectance, 1, true), QStringLiteral("with spectrum"), size);
    scale->addSpectralCurve(hill(600, 0.8).data(), QStringLiteral("Paper"));

    page->startRow();
    auto* light = page->add(spectra(eSpectralAmbient, 120, true), QStringLiteral("light"), size);
    light->addSpectralCurve(hill(560, 110).data(), QStringLiteral("D50"));
    auto* marked = page->add(spectra(eSpectralReflectance, 1, false), QStringLiteral("value and UV markers"), size);
    // Kept in variables because the ink values are needed twice, for the curve and for the marker.
    const Spectrum values = hill(480, 0.6), uv = hill(420, 0.3);
    marked->addSpectralCurve(values.data(), QStringLiteral("Ink"));
    marked->showUVData(true);
    marked->setMarkerValues(values.data(), uv.data());
    // The ink curve peaks here: entry 10 of the array, with 0.65.
    marked->drawMarker(480);
    return page->finish();
}

#pragma once

#include "widgets/PlotWidget.h"
#include "widgets/SpectralType.h"

#include <optional>

// Draws spectra of 36 values, 380 nm to 730 nm in steps of 10 nm.
class SpectralCurvePlot : public PlotWidget {
    Q_OBJECT

public:
    using PlotWidget::PlotWidget;

    // Comes before the first curve, and again whenever another kind of spectrum is to be shown.
    void initializeCurvePlot(SpectralType type, bool showValueAxis);

    // Copies the 36 values.
    void addSpectralCurve(const double* values, const QString& title);
    void setMaxSpectralValue(double maximum);
    void clearCurves();

    // A marker that tells the value at a wavelength, and another one for the light's ultraviolet part.
    void setMarkerValues(const double* values, const double* uvValues = nullptr);
    void showUVData(bool show);
    void drawMarker(int wavelength);

    // Set before initializeCurvePlot().
    bool spectrumBackground = false; // the colours of the spectrum behind the curves
    QColor plainBackground = Qt::black;

public slots:
    // Moves the marker to the wavelength at a position in the plot.
    void onMoved(const QPoint& pos);
    void onShowCurve(int curve, bool on); // by the order in which they came

private:
    bool showsLight() const { return _type == eSpectralEmission || _type == eSpectralAmbient; }
    void setScale(double maximum);
    void updateMarkers();

    QVector<double> _markerValues;
    QVector<double> _uvMarkerValues;
    std::optional<int> _markedWavelength;
    bool _showsUV = false;
    bool _scalesItself = false; // to the curves
    SpectralType _type = eSpectralReflectance;
};

#pragma once

#include "widgets/SpectralType.h"

#include <QFrame>
#include <QList>
#include <QVector>

class QwtPlot;
class QwtPlotItem;
class QwtPlotMarker;
class SpectralCurve;

// Draws spectra of 36 values, 380 nm to 730 nm in steps of 10 nm. The plot library stays behind this header.
class SpectralCurvePlot : public QFrame {
    Q_OBJECT

public:
    explicit SpectralCurvePlot(QWidget* parent = nullptr);
    ~SpectralCurvePlot() override;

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

    // The colours of the spectrum behind the curves; set before initializeCurvePlot().
    bool spectrumBackground = false;

public slots:
    // Moves the marker to the wavelength at a position in the plot.
    void onMoved(const QPoint& pos);
    void onShowCurve(QwtPlotItem* item, bool on);

private:
    bool showsLight() const { return _type == eSpectralEmission || _type == eSpectralAmbient; }
    void setColorBar(double maximum);

    QwtPlot* _plot;
    QList<SpectralCurve*> _curves;
    QwtPlotMarker* _marker = nullptr;
    QwtPlotMarker* _uvMarker = nullptr;
    QVector<double> _markerValues;
    QVector<double> _uvMarkerValues;
    SpectralType _type = eSpectralReflectance;
};

#pragma once

#include <QColor>
#include <QPointF>
#include <QWidget>
#include <array>
#include <memory>

class QLabel;
class ReflectionContainerWidget;

namespace Ui {
class ChromaticityWidget;
}

// A white point, and the one that was achieved, on the CIE 1931 xy or the CIE 1976 u'v' diagram; with an optional
// gamut triangle and lines of text for white point and luminance.
class ChromaticityWidget : public QWidget {
    Q_OBJECT

public:
    explicit ChromaticityWidget(QWidget* parent = nullptr);
    ~ChromaticityWidget() override;

    void setWhitePoint(double x, double y, QColor color);
    void setxy(double x, double y, QColor color) { setWhitePoint(x, y, color); }
    void setResultsWhitePoint(double x, double y, QColor color);
    void removeResults();
    void setNativeWhitePoint(); // which has no place in the diagram

    // Three corners in the coordinates of the diagram that is shown (see isUPrimeVPrime).
    void setGamutCorners(double x1, double y1, double x2, double y2, double x3, double y3);
    void removeGamut();

    void setLuminance(double luminance);
    void setLuminance(double illuminance, double luminance);
    void setNativeLuminance();
    static QString formatLuminance(double luminance);
    static QString formatLuminance(double illuminance, double luminance);

    void showLuminanceOnly();
    void showWhitePointOnly();
    void hideLumAndWhitePoint();
    void hideAllRadioButtons();
    void showColorSpaceChoice(bool show);
    // The legend and the choice of the diagram as a row or a column, for a page that has a place for it. The diagram is
    // larger then.
    QWidget* takeLegend(Qt::Orientation orientation);

    // Whether the u'v' diagram is chosen, not the xy diagram.
    bool isUPrimeVPrime() const;

    void changeBackground();
    void forceResize() { plot(); }
    void plot();
    QPixmap getXYPixmap() const;
    QPixmap getUVPixmap() const;
    void updateWhitePointLabel();

public slots:
    void on_btnXYZ_toggled(bool isXYZ);
    void on_btnUPrimeVPrime_toggled(bool isUPrimeVPrime);

signals:
    // The user or a page chose the other diagram; pages answer by handing over their values again.
    void sgShoeSoleViewChanged(bool isUPrimeVPrime);

protected:
    // The frames of the two diagrams get their size only when they are shown.
    bool eventFilter(QObject* container, QEvent* event) override;

private:
    struct WhitePoint {
        QPointF xy{-1.0, -1.0};
        QPointF uv{-1.0, -1.0};
        QColor color;
    };

    // Where a point lies in a picture of that size.
    using Position = QPoint (*)(const QPointF& point, const QSize& picture);

    QPixmap drawDiagram(const QString& picture, const ReflectionContainerWidget& container,
                        QPointF WhitePoint::* coordinates, Position position) const;
    void showDiagram(bool isUPrimeVPrime);

    std::unique_ptr<Ui::ChromaticityWidget> ui;
    WhitePoint _target;
    WhitePoint _achieved;
    bool _hasResults = false;
    bool _hasGamut = false;
    std::array<QPointF, 3> _gamutCorners;
    QLabel* _xyImage;
    QLabel* _uvImage;
};

#pragma once

#include "display/verification/UniformitySurface.h"
#include "gamut/GamutWindow.h"
#include "records/DisplayEnums.h"

#include <QVector3D>

// One quantity of a uniformity grid as a relief over the outline of the screen, coloured where it is out of tolerance.
class DisplayUniformityResult3DView : public GamutWindow {
    Q_OBJECT

public:
    explicit DisplayUniformityResult3DView(QWidget* parent = nullptr);

    void setSurface(const UniformitySurface& surface, eGridInfo quantity, double tolerance); // in the quantity's unit

protected:
    void paintGL() override;

private:
    QColor getColor(double height) const;
    void draw3DModel();
    void drawAxis();
    void drawLabel(const QVector3D& place, const QString& text, const QColor& color);
    void drawColorMap();

    UniformitySurface _surface;
    QVector<QColor> _colorMap; // from the lowest height; the middle one is for what is within tolerance
    double _threshold = 0;     // as a height
};

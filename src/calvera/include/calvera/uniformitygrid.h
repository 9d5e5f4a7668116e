#pragma once

#include <calvera/calibrator.h>

#include <array>

class CALVERA_EXPORT InterpolateLinear {
public:
    void setDeltaX(float x0, float x1);
    int interpolate(float y0, float y1, float x) const; // cut towards zero

private:
    float _x0 = 0, _dx = 0;
};

// Scaling values of rows x columns points, at twice the horizontal resolution, in two halves that share the middle
// column.
class CALVERA_EXPORT UniformityGrid {
public:
    enum eScalingComponent : int { RED, GREEN, BLUE };

    static constexpr unsigned short valueRange() { return 8191; }

    void setScalar(ColorCalibrator::eScalarSelect half) { _scalar = half; }
    void setSize(unsigned long rows, unsigned long columns);
    // Row by row, red, green and blue of each point.
    bool load(const std::vector<unsigned short>& values);
    // Of the chosen half; valueRange() outside the grid.
    unsigned short at(unsigned long row, unsigned long column, eScalingComponent component) const;
    bool toVector(std::vector<unsigned short>&) const { return false; }

private:
    ColorCalibrator::eScalarSelect _scalar = ColorCalibrator::SCALAR_FIRST;
    unsigned long _rows = 0, _columns = 0;
    std::array<std::vector<unsigned short>, 3> _channels;
};

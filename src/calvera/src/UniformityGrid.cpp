/*
 * Widens a measured grid of three-channel values by interpolation and looks up single values in
 * it. Each stored row has twice the measured columns: a left half that at() reads when _scalar is
 * set, and a right half for the other case. setSize() must come before load(), and load() before
 * at().
 */
#include <calvera/uniformitygrid.h>

#include "log/Log.h"

using namespace calvera;

void InterpolateLinear::setDeltaX(float x0, float x1) {
    _x0 = x0;
    _dx = x1 - x0;
}

// A zero width means that setDeltaX() wasn't called or got two equal ends. The result loses its
// fraction: halfway between 100 and 201 gives 150.
int InterpolateLinear::interpolate(float y0, float y1, float x) const {
    if (_dx == 0) {
        logError("Interpolate: must setDeltaX() first.");
        return 0;
    }
    return static_cast<int>((x - _x0) / _dx * (y1 - y0) + y0);
}

void UniformityGrid::setSize(unsigned long rows, unsigned long columns) {
    _rows = rows;
    _columns = columns;
}

// Even columns repeat the measured ones, odd ones lie halfway between two.
bool UniformityGrid::load(const std::vector<unsigned short>& values) {
    if (values.empty())
        return logError("No data.");
    if (_rows == 0 || _columns == 0)
        return logError("Must set grid size before loading values.");
    if (values.size() != _rows * _columns * 3)
        return logError(text("Number of measurements (%1) is inconsistent with grid size (r=%2 x c=%3 x %4).",
                             values.size(), _rows, _columns, 3));
    // Cleared only after the checks, so a refused load keeps the former values.
    _channels = {};
    InterpolateLinear interpolator;
    for (unsigned long row = 0; row < _rows; ++row) {
        for (unsigned long place = 0; place < 2 * _columns; ++place) {
            // With 3 columns the places 0 to 5 map to the columns 0, 1, 2, 2, 3, 4, so both halves
            // contain the middle.
            const unsigned long column = place < _columns ? place : place - 1; // the middle one twice
            const unsigned short* left = &values[(row * _columns + column / 2) * 3];
            // On even columns right equals left, which also keeps the last column from reading
            // past the end.
            const unsigned short* right = left + (column % 2) * 3;
            interpolator.setDeltaX(column - column % 2, column - column % 2 + 2);
            for (int channel = 0; channel < 3; ++channel)
                _channels[channel].push_back(interpolator.interpolate(left[channel], right[channel], column));
        }
    }
    return true;
}

unsigned short UniformityGrid::at(unsigned long row, unsigned long column, eScalingComponent component) const {
    // The column needs its own check below, because one too large could still give a valid index,
    // in the other half or the next row.
    const unsigned long index = row * 2 * _columns + column + (_scalar ? 0 : _columns);
    if (component < RED || component > BLUE || column >= _columns || index >= _channels[component].size()) {
        logError("This should never happen.");
        return valueRange();
    }
    return _channels[component][index];
}

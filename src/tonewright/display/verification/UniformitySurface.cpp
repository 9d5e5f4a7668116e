/*
 * Makes a smooth relief from a square grid of measured values. The constructor turns each value's
 * deviation from the middle one into a node height, has cellPolynomial() fit a bicubic to each
 * cell between four nodes, and samples it into _heights. Neighbouring cells use the same values
 * and slopes at shared corners, so the surface has no kinks between them. Values that don't fit
 * the grid size, or a grid below 2 x 2, leave it without heights.
 */
#include "display/verification/UniformitySurface.h"

#include <algorithm>
#include <array>
#include <cmath>

// Bicubic Hermite interpolation, the slopes by central differences (one-sided at the edges).

namespace {

using Coefficients = std::array<std::array<double, 4>, 4>; // of y^i x^j

// From the values and slopes at both ends to the coefficients of a cubic
constexpr double Hermite[4][4] = {{1, 0, 0, 0}, {0, 0, 1, 0}, {-3, 3, -2, -1}, {2, -2, 1, 1}};

template<class Function>
double valueOrSlope(bool isSlope, int at, int count, Function f) {
    // Nodes are 1 apart. For 0, 3, 8 the slopes are 3, (8 - 0) / 2 = 4 and 5. With a count of 1
    // this would divide by zero, which the constructor rules out.
    const int before = std::max(at - 1, 0), after = std::min(at + 1, count - 1);
    return isSlope ? (f(after) - f(before)) / (after - before) : f(at);
}

Coefficients cellPolynomial(const QVector<double>& nodes, int count, int top, int left) {
    Coefficients corners{}, polynomial{};
    for (int i = 0; i < 4; ++i) {
        for (int j = 0; j < 4; ++j) {
            // Indices 0 and 1 stand for the values at both ends, 2 and 3 for the slopes there. So
            // corners[3][0] is the slope in y at the bottom left node, and the last four are mixed
            // slopes.
            corners[i][j] = valueOrSlope(i >= 2, top + i % 2, count, [&](int row) {
                return valueOrSlope(j >= 2, left + j % 2, count,
                                    [&](int column) { return nodes[row * count + column]; });
            });
        }
    }
    for (int i = 0; i < 4; ++i) {
        for (int j = 0; j < 4; ++j) {
            double sum = 0;
            // The matrix product Hermite * corners * transposed Hermite in one loop, with k / 4 as
            // row and k % 4 as column of corners.
            for (int k = 0; k < 16; ++k)
                sum += Hermite[i][k / 4] * corners[k / 4][k % 4] * Hermite[j][k % 4];
            polynomial[i][j] = sum;
        }
    }
    return polynomial;
}

double evaluate(const Coefficients& polynomial, double x, double y) {
    double sum = 0;
    for (int i = 3; i >= 0; --i)
        sum = sum * y + ((polynomial[i][3] * x + polynomial[i][2]) * x + polynomial[i][1]) * x + polynomial[i][0];
    return sum;
}

} // namespace

UniformitySurface::UniformitySurface(const QVector<double>& values, int gridSize) {
    if (gridSize < 2 || values.size() != gridSize * gridSize)
        return;
    _reference = values[values.size() / 2];
    for (const double value : values)
        _range = std::max(_range, std::abs(value - _reference));
    // A flat measurement stays flat: with a reference of 200, deviations below 0.0002 count as
    // none and all nodes get height 0.
    if (_range < 1e-6 * std::max(std::abs(_reference), 1.)) // what rounding leaves
        _range = 0;
    QVector<double> nodes;
    for (const double value : values)
        nodes += _range > 0 ? heightOfDeviation(value - _reference) : 0;

    const int cells = gridSize - 1;
    _size = cells * StepsPerCell + 1;
    _heights.resize(_size * _size);
    for (int cell = 0; cell < cells * cells; ++cell) {
        const int top = cell / cells, left = cell % cells;
        const Coefficients polynomial = cellPolynomial(nodes, gridSize, top, left);
        // Runs to StepsPerCell inclusive, so that the last row and column are filled. Edges
        // between cells are written twice, with the same heights but for rounding.
        for (int i = 0; i <= StepsPerCell; ++i) {
            for (int j = 0; j <= StepsPerCell; ++j) {
                _heights[(top * StepsPerCell + i) * _size + left * StepsPerCell + j] =
                    evaluate(polynomial, double(j) / StepsPerCell, double(i) / StepsPerCell);
            }
        }
    }
}

#pragma once

#include <QVector>

// A smooth relief through the values of a square grid. The centre lies at height 0, the value farthest from it at 50 or
// -50.
class UniformitySurface {
public:
    static constexpr double HalfHeight = 50;
    static constexpr int StepsPerCell = 41;

    UniformitySurface() = default;
    UniformitySurface(const QVector<double>& values, int gridSize); // row by row; without values it has no points

    int size() const { return _size; } // points of a side
    double height(int row, int column) const { return _heights[row * _size + column]; }
    double valueAt(double height) const { return _reference + height / HalfHeight * _range; }
    double heightOfDeviation(double deviation) const {
        return _range > 0 ? deviation / _range * HalfHeight : HalfHeight;
    }

private:
    QVector<double> _heights;
    int _size = 0;
    double _reference = 0;
    double _range = 0;
};

/*
 * Feeds pairs of shown and measured colours to the uniformity engine and reads back scaling
 * factors for the points of the monitor's grid. The grid size has to come first, because positions
 * are computed from it; then the primary and the cell measurements, and computeScaling() at the
 * end. These steps share one engine object, which prepareFor() creates when it is first needed.
 * Two flags record whether the latest attempt at each kind of measurement succeeded, and
 * computeScaling() raises an exception unless both are set.
 */
#include "controller/UniformityScaling.h"

#include "log/Log.h"

#include <calvera/uniformitygrid.h>

#include <algorithm>

namespace calvera {
namespace {

constexpr int mostCells = 1000; // in one direction

// Of a point of the monitor's grid, 0 to 1.
float position(unsigned long point, int cells) {
    // Points lie on the edges and centres of cells, so there are two steps to a cell. With 4
    // cells, point 3 is at 3 / 8 = 0.375, the centre of the second cell. The 2.0 also keeps this
    // from being an integer division.
    return point / (2.0 * cells);
}

QString pairText(_YKColor* shown, _YKColor* measured) {
    CVAL::RgbColorValue rgb;
    CVAL::XYZColorValue xyz;
    rgb = shown;
    xyz = measured;
    // Cuts the fraction off, so 254.9 is logged as 254; the measurements themselves are not
    // changed.
    const auto i4arg = [](double value) { return QString("%1").arg(int(value), 4); };
    const auto f4arg = [](double value) { return QString("%1").arg(value, 8, 'f', 4); };
    return text("R %1,  G %2,  B %3\t\t X %4,  Y %5,  Z %6", i4arg(rgb.R()), i4arg(rgb.G()), i4arg(rgb.B()),
                f4arg(xyz.X()), f4arg(xyz.Y()), f4arg(xyz.Z()));
}

} // namespace

bool UniformityScaling::setGridSize(int rows, int columns) {
    // The limits apply to cells, not points. A refused size leaves the former one in force.
    if (std::min(rows, columns) < 1 || std::max(rows, columns) > mostCells)
        return logError(text("Bad uniformity grid size %1 x %2.", rows, columns));
    _rows = rows;
    _columns = columns;
    return true;
}

bool UniformityScaling::deviceGridSize(unsigned long& rows, unsigned long& columns) const {
    // Zero marks a size that was not set, as setGridSize() accepts nothing below 1.
    if (_rows == 0)
        return logError("Uniformity grid size has not been set.");
    // A row of n cells has n + 1 edges and n centres: 4 cells make 9 points.
    rows = 2 * _rows + 1;
    columns = 2 * _columns + 1;
    return true;
}

bool UniformityScaling::prepareFor(const Colors& rgb, const Colors& xyz) {
    // The engine is given one count for both arrays, so they must be equally long.
    if (rgb.size() != xyz.size())
        return logError(text("Target size (%1) does not match measurement size (%2).", rgb.size(), xyz.size()));
    // Stays YK_OK when the object already exists, which makes repeated calls succeed without
    // creating another.
    RFStatus status = YK_OK;
    if (!_object)
        _object.reset(YKDisplayUniformObjectRefCreate(&status));
    return status == YK_OK || logError(text("YKDisplayUniformObjectRefCreate failed, err = %1.", status));
}

bool UniformityScaling::setPrimaryMeasurements(const Colors& rgb, const Colors& xyz) {
    // Cleared before anything can fail, so a failed repeat doesn't leave an earlier success
    // standing.
    _primaryMeasurementsSet = false;
    if (!prepareFor(rgb, xyz))
        return false;
    // The halves are whole numbers and pick the middle cell, counted from 0: 5 rows give 2, and so
    // do 4.
    if (const RFStatus status = YKDisplayUniformityObjectSetPrimaryTarget(_object.get(), rgb.data(), xyz.data(),
                                                                          xyz.size(), _rows / 2, _columns / 2)) {
        const QString failure = text("YKDisplayUniformityObjectSetPrimaryTarget failed, err = %1.", status);
        logTopic(LOG_UNIFORMITY, failure);
        return logError(failure);
    }
    for (int i = 0; i < rgb.size(); ++i)
        logTopic(LOG_UNIFORMITY, text("primary: [%1]\t %2", i, pairText(rgb[i], xyz[i])));
    return _primaryMeasurementsSet = true;
}

bool UniformityScaling::setGridMeasurements(unsigned long row, unsigned long column, const Colors& rgb,
                                            const Colors& xyz) {
    // Tells of the latest cell alone: one that fails clears the flag even if others went through
    // before.
    _gridMeasurementsSet = false;
    // The two sizes are not used further; the call is there to make sure that a grid is set before
    // position() divides by its cells.
    if (unsigned long rows, columns; !deviceGridSize(rows, columns) || !prepareFor(rgb, xyz))
        return false;
    // Cell centres are the odd points: column 1 of 4 is point 3, at 0.375. The horizontal position
    // goes before the vertical one.
    if (const RFStatus status = YKDisplayUniformityObjectSetSecondaryPatches(
            _object.get(), rgb.data(), xyz.data(), xyz.size(), position(2 * column + 1, _columns),
            position(2 * row + 1, _rows)))
        return logError(text("YKDisplayUniformityObjectSetSecondaryPatches failed, err = %1.", status));
    logTopic(LOG_UNIFORMITY, text("grid: [%1, %2]\t %3", row, column, pairText(rgb.value(0), xyz.value(0))));
    return _gridMeasurementsSet = true;
}

void UniformityScaling::setWhitePoint(DisplayColorSpace* target) {
    require(target, "Uniformity colorspace has not been set.");
    const bool custom = !target->isWhitePointNative();
    logTopic(LOG_UNIFORMITY, custom ? "\nWhitepoint = CUSTOM" : "\nWhitepoint = NATIVE");
    RFStatus status = YK_OK;
    if (custom) {
        CVAL::xyColorValue white = target->whitePoint;
        YKDisplayUniformityObjectSetWhiteChromaticity(_object.get(), white, &status);
        require(status == YK_OK, text("YKDisplayUniformityObjectSetWhiteChromaticity failed. err = %1.", status));
        logTopic(LOG_UNIFORMITY, text("Whitepoint chromaticity: x %1,  y %2\n", white.x(), white.y()));
    }
    // Sent for a native white point too, because the engine object is reused and may still hold
    // the type of an earlier run. A custom chromaticity has been handed over by now.
    YKDisplayUniformityObjectSetWhitePointType(_object.get(), custom, &status);
    require(status == YK_OK, text("YKDisplayUniformityObjectSetWhitePointType failed. err = %1.", status));
}

void UniformityScaling::computeScaling(DisplayColorSpace* target, Table& scaling) {
    require(_primaryMeasurementsSet, "Primary measurements for uniformity have not been set.");
    require(_gridMeasurementsSet, "Grid measurements for uniformity have not been set.");
    // The flags are set only after prepareFor() has made the engine object, so setWhitePoint() can
    // count on it.
    setWhitePoint(target);
    logTopic(LOG_UNIFORMITY, "Uniformity scaling factors:");
    // The bounds are inclusive because there are 2n + 1 points: 2 rows and 3 columns make 5 x 7
    // points and append 105 values.
    for (int row = 0; row <= 2 * _rows; ++row) {
        QString line;
        for (int column = 0; column <= 2 * _columns; ++column) {
            RFStatus status = YK_OK;
            const EngineColor color(YKDisplayUniformityObjectGetScalingValues(_object.get(), position(column, _columns),
                                                                              position(row, _rows), &status));
            // Raising here leaves the values of earlier points in the caller's table.
            require(status == YK_OK,
                    text("YKDisplayUniformityObjectGetScalingValues(%1, %2) failed. err = %3.", row, column, status));
            CVAL::RgbColorValue factors;
            factors = color.get();
            // The table gets clamped factors, the log the raw ones: 1.2 is stored as the full
            // valueRange() but logged as 1.2.
            for (const double factor : {factors.R(), factors.G(), factors.B()})
                scaling.push_back(std::clamp(factor, 0., 1.) * UniformityGrid::valueRange());
            line += text("(%1, %2, %3)\t ", factors.R(), factors.G(), factors.B());
        }
        logTopic(LOG_UNIFORMITY, line);
    }
}

} // namespace calvera

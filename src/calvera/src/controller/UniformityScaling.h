#pragma once

#include "EngineHandle.h"
#include "state/CalibrationState.h"

namespace calvera {

// From measurements in the cells of a grid over the screen to the factors that make it even. The monitor's own grid has
// a point on every corner, edge and centre of a cell.
class UniformityScaling {
public:
    using Colors = QVector<_YKColor*>;

    bool setGridSize(int rows, int columns);
    bool deviceGridSize(unsigned long& rows, unsigned long& columns) const;
    // What was shown (RGB) and what was measured (XYZ), pair by pair: in the centre of the screen, and in one cell.
    bool setPrimaryMeasurements(const Colors& rgb, const Colors& xyz);
    bool setGridMeasurements(unsigned long row, unsigned long column, const Colors& rgb, const Colors& xyz);
    // Appends red, green and blue of each point, row by row. Raises CalException.
    void computeScaling(DisplayColorSpace* target, Table& scaling);

private:
    bool prepareFor(const Colors& rgb, const Colors& xyz);
    void setWhitePoint(DisplayColorSpace* target);

    EngineHandle<_YKDisplayUniformObject, YKDisplayUniformObjectRefRelease> _object;
    int _rows = 0, _columns = 0;
    bool _primaryMeasurementsSet = false, _gridMeasurementsSet = false;
};

} // namespace calvera

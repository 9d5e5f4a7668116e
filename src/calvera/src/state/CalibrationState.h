#pragma once

#include "state/DisplayColorSpace.h"

#include <optional>

namespace calvera {

// The tables before the matrix, and those after it.
enum eLut : int { PRE_LUT, POST_LUT };
inline constexpr std::array stages{PRE_LUT, POST_LUT};

using Table = ColorCalibrator::Table; // 0 to 65535
using ChannelTables = std::array<Table, 3>;

// One hardware calibration: what was aimed at, and all that a monitor needs to show it again.
class CalibrationState {
public:
    void setColorSpace(ColorCalibrator::eDisplayColorSpace space); // from its defaults; none for an unknown one
    void setProfileName(const QString& name) { _profileName = name.trimmed(); }
    QString profileName() const { return _profileName; }
    void setCalibrationPath(const QString& folder);
    QString calibrationPath() const { return _calibrationPath; } // ends with a slash, once it is set

    bool setColorMatrix(const std::vector<double>& matrix); // nine values, row by row
    bool colorMatrix(std::vector<double>& matrix) const;
    bool setOptimumContrast(double contrast);
    std::optional<int> optimumContrast() const { return _optimumContrast; }
    // Tells calibrations apart by what a monitor gets of them: a digest of tables and matrix, brightness, contrast. It
    // is the same after a way through a file.
    QString fingerprint() const;

    QString displayIdentifier;
    std::optional<DisplayColorSpace> colorSpace;
    bool uniformityEnabled = false;
    std::array<ChannelTables, 2> tables; // by eLut

private:
    QString _profileName, _calibrationPath;
    std::vector<double> _matrixValues;
    std::optional<int> _optimumContrast;
};

} // namespace calvera

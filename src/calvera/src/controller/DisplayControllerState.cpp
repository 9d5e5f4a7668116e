// The calibration that the controller holds, and its file.
#include "controller/DisplayController.h"

#include "state/CalibrationFormat.h"
#include "state/CalibrationReader.h"
#include "state/CalibrationWriter.h"

#include <QFileInfo>
#include <algorithm>
#include <cmath>

namespace calvera {

DisplayColorSpace* DisplayController::target(std::source_location where) {
    if (!state.colorSpace)
        logError("Display color space must set first.", where);
    return state.colorSpace ? &*state.colorSpace : nullptr;
}

QString DisplayController::calibrationFileForProfile(const QString& profile) const {
    return state.calibrationPath() + QFileInfo(profile).fileName() + CALIBRATION_FILE_EXTENSION;
}

bool DisplayController::stateSave(const QString& profile, const QString& identifier) {
    require(!profile.isEmpty(), "Profile filename is empty.");
    state.setProfileName(profile);
    state.displayIdentifier = identifier;
    CalibrationWriter::factory(state, CAL_VAL_SCHEMA_10)->write(calibrationFileForProfile(profile));
    return true;
}

// Into an empty state, so that what a file lacks isn't made up from the one before it.
bool DisplayController::stateLoad(const QString& profile, const QString& identifier) {
    require(!profile.isEmpty(), "Profile filename is empty.");
    CalibrationState loaded;
    if (!state.calibrationPath().isEmpty())
        loaded.setCalibrationPath(state.calibrationPath());
    CalibrationReader::factory(calibrationFileForProfile(profile), identifier)->read(loaded);
    requireComplete(loaded);
    state = loaded;
    return true;
}

// A tone curve rises. The allowance is for its last entry, which is held just under full scale.
bool DisplayController::isFitToSend(const ChannelTables& tables, eLut stage) const {
    constexpr int allowance = 16;
    return std::ranges::all_of(tables, [&](const Table& table) {
        const auto falls = [](int one, int next) { return next < one - allowance; };
        return std::ssize(table) == lutCount(stage) && table.front() < table.back() &&
               std::ranges::adjacent_find(table, falls) == table.end();
    });
}

void DisplayController::requireComplete(const CalibrationState& loaded) const {
    const auto check = [](bool fit, const char* what) {
        require(fit, text("Calibration file has no usable %1.", what));
    };
    const double brightness = loaded.colorSpace ? loaded.colorSpace->brightness : -1;
    check(brightness >= 0 && brightness <= 100 && brightness == std::floor(brightness), "brightness");
    check(loaded.optimumContrast() > 0, "contrast");
    std::vector<double> matrix;
    check(loaded.colorMatrix(matrix) && std::ranges::all_of(matrix, [](double value) { return std::abs(value) < 4; }),
          "matrix");
    for (const eLut stage : stages)
        check(isFitToSend(loaded.tables[stage], stage), "tables");
}

} // namespace calvera

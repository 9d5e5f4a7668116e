// A correction for an uneven screen, from measurements all over it. The library computes it; no monitor of this edition
// takes one, and so the edition doesn't offer it.
#include "display/control/DisplayController.h"
#include "display/control/Step.h"

bool DisplayController::resetUniformity() {
    Customization::eConnectStatus status{};
    if (!openSelectedDisplay(status))
        return false;
    // The result is kept until the monitor is closed again, which happens whether or not the reset
    // worked.
    const bool isReset = _calibrator.resetUniformity();
    closeSelectedDisplay();
    return isReset;
}

// Targets and measurements belong together by position, so lists of unequal length are refused
// before the library sees them. Empty ones are refused too.
bool DisplayController::setUniformityPrimaryMeasurements(QVector<_YKColor*>& targets, QVector<_YKColor*>& measured) {
    return step(!targets.isEmpty() && targets.size() == measured.size(), "Size error in primary measurements.") &&
           step(_calibrator.uniformitySetPrimaryMeasurements(targets, measured),
                "Could not set primary measurements for uniformity correction.");
}

bool DisplayController::setUniformityGridMeasurements(unsigned long rows, unsigned long columns,
                                                      QVector<_YKColor*>& targets, QVector<_YKColor*>& measured) {
    if (!step(targets.size() == measured.size(), "Target count does not equal Measurement count."))
        return false;
    // This also covers a grid of zero columns: it passes with no targets alone, and then the loop
    // below, which divides by columns, doesn't run.
    if (rows * columns != ulong(targets.size()))
        return Logger::display().fail(QStringLiteral("Incorrect number of measurements. Expected %1, got %2.")
                                          .arg(rows * columns)
                                          .arg(targets.size()));
    // The library gets the size before any cell. The first step that fails ends the loop, and the
    // cells already handed over stay there.
    bool isSet = step(_calibrator.uniformitySetGridSize(rows, columns), "uniformitySetGridSize failed.");
    for (int cell = 0; isSet && cell < targets.size(); ++cell) {
        QVector<_YKColor*> target{targets[cell]}, measurement{measured[cell]};
        // Cells are expected row by row. With 4 columns, cell 7 is in row 7 / 4 = 1 and column 7 %
        // 4 = 3, both counted from 0.
        isSet = step(_calibrator.uniformitySetGridMeasurements(cell / columns, cell % columns, target, measurement),
                     "Could not set grid measurements for uniformity correction.");
    }
    return isSet;
}

bool DisplayController::applyUniformityCorrection() {
    ColorCalibrator::Table scaling;
    // Remains off if getUniformity leaves it alone, and off is then what a failure goes back to.
    bool wasOn = false;
    _calibrator.getUniformity(wasOn);
    // The order matters: the correction is switched off before the scaling is computed, and on
    // again once the new one is set and saved. The first failure skips the remaining steps.
    const bool isApplied = step(_calibrator.setUniformity(false), "setUniformity failed.") &&
                           step(_calibrator.uniformityStart(), "uniformityStart failed.") &&
                           step(guarded([&] { return _calibrator.uniformityComputeScaling(scaling); }),
                                "uniformityComputeScaling failed.") &&
                           step(_calibrator.uniformitySetScaling(scaling), "uniformitySetScaling failed.") &&
                           step(_calibrator.uniformitySave(), "uniformitySave failed.") &&
                           step(_calibrator.setUniformity(true), "setUniformity failed.");
    if (!isApplied)
        _calibrator.setUniformity(wasOn); // as the monitor still is, and its stored calibration must say
    Logger::display().message(isApplied ? QStringLiteral("Uniformity correction succeeded.")
                                        : QStringLiteral("Uniformity correction failed."));
    return isApplied;
}

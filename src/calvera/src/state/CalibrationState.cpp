/*
 * Keeps the parts of a calibration that need a check or a fixed form on their way in. The setters
 * refuse bad input with a log entry and false, and leave the earlier value in place;
 * setColorSpace() instead drops the old space first. fingerprint() condenses what was stored into
 * one string for comparison.
 */
#include "state/CalibrationState.h"

#include "log/Log.h"

#include <QCryptographicHash>

namespace calvera {
namespace {

bool isMatrix(const std::vector<double>& values) {
    return values.size() == 9 || logError(text("Color matrix size error: expected %1, got %2.", 9, values.size()));
}

} // namespace

void CalibrationState::setColorSpace(ColorCalibrator::eDisplayColorSpace space) {
    colorSpace.reset();
    if (DisplayColorSpace::exists(space))
        colorSpace.emplace(space);
    else if (space != ColorCalibrator::SPACE_UNKNOWN)
        logError(text("Unsupported colorspace %1.", space));
}

void CalibrationState::setCalibrationPath(const QString& folder) {
    _calibrationPath = folder.trimmed();
    if (!_calibrationPath.endsWith('/'))
        _calibrationPath += '/';
}

bool CalibrationState::setColorMatrix(const std::vector<double>& matrix) {
    // A matrix of another size than nine is logged and the stored one stays.
    if (!isMatrix(matrix))
        return false;
    _matrixValues = matrix;
    return true;
}

bool CalibrationState::colorMatrix(std::vector<double>& matrix) const {
    // Also fails, with a log entry, while no matrix has been set; the caller's vector is then left
    // alone.
    if (!isMatrix(_matrixValues))
        return false;
    matrix = _matrixValues;
    return true;
}

bool CalibrationState::setOptimumContrast(double contrast) {
    // Written as a negated range so that NaN, for which both comparisons are false, is refused
    // too.
    if (!(contrast >= 0 && contrast <= 100))
        return logError(text("Contrast setting %1 is out-of-range.", contrast));
    // Drops the fraction: 79.9 is kept as 79.
    _optimumContrast = static_cast<int>(contrast);
    return true;
}

QString CalibrationState::fingerprint() const {
    QCryptographicHash hash(QCryptographicHash::Sha1);
    // The space after each number keeps neighbours apart; without it 1, 23 and 12, 3 would give
    // the same digest.
    const auto add = [&](const auto& number) { hash.addData(asText(number).toLatin1() + ' '); };
    std::ranges::for_each(_matrixValues, add);
    for (const ChannelTables& stage : tables)
        for (const Table& table : stage)
            std::ranges::for_each(table, add);
    return text("%1:%2:%3", QString::fromLatin1(hash.result().toHex()), colorSpace ? colorSpace->brightness : 0,
                _optimumContrast.value_or(0));
}

} // namespace calvera

/*
 * Counts how often similar readings for one row were turned away, and starts again when the row or
 * its colours change.
 */
#include "printer/measurement/DoubtedRow.h"

#include "colour/MeasurementOrder.h"

namespace {

// Whether two strokes went over the same patches, from either side.
bool isSameRow(const QList<QColor>& one, const QList<QColor>& other) {
    constexpr double Scatter = 10; // of 255
    double forward = 0, backward = 0;
    for (int i = 0; i < std::min(one.size(), other.size()); ++i) {
        forward += MeasurementOrder::getDelta(one[i], other[i]);
        backward += MeasurementOrder::getDelta(one[i], other[other.size() - 1 - i]);
    }
    // The loop stops at the shorter list, and unequal lengths never match. For 20 patches the
    // summed difference may reach 200.
    return one.size() == other.size() && std::min(forward, backward) <= Scatter * one.size();
}

} // namespace

bool DoubtedRow::refuses(int row, const QList<QColor>& measured) {
    if (_row != row || !isSameRow(_measured, measured))
        _refusals = 0;
    _row = row;
    _measured = measured;
    // The count goes 0 to 1 and 1 to 2, both refused; the third call finds 2 and returns false.
    return _refusals < 2 && ++_refusals;
}

/*
 * Compares the target colours of a row with the readings and decides which way of assigning them
 * fits best. One pass tests each patch against a limit and adds up the differences for every
 * possible order; the sums are then tested and the smallest one gives the answer. A row can thus
 * fail at a single patch or as a whole, and both end in reject.
 */
#include "colour/MeasurementOrder.h"

#include "foundation/Logger.h"

#include <algorithm>
#include <cmath>

namespace {

// Differences summed up over a row. A way to read the row is good when its sum stays below the limit.
struct Sums {
    double forward = 0;
    double backward = 0;
    double shiftedForward = 0;
    double shiftedBackward = 0;
    double limit = 0;
};

// The default argument is evaluated where reject is called, so the log names the check that failed
// and not this function. Returning Invalid lets callers log and leave in one statement.
int reject(const QString& text, std::source_location where = std::source_location::current()) {
    Logger::general().error(sourceLocation(where), text);
    return MeasurementOrder::Invalid;
}

// A difference equal to the limit still passes.
bool allAbove(double limit, double first, double second) {
    return first > limit && second > limit;
}

} // namespace

int MeasurementOrder::checkMeasurementOrder(const QList<QColor>& targets, const QList<QColor>& measured,
                                            double tolerance) {
    const int count = targets.size();
    const bool hasExtra = measured.size() == count + 1;
    if (measured.size() != count && !hasExtra)
        return reject(QStringLiteral("Data set does not match."));
    // With fewer than two targets both directions coincide, so no colours are compared.
    if (count <= 1)
        return InOrder;

    // The limit for one patch: a tolerance of 0.1 allows a colour distance of 38.4.
    const double limit = tolerance * 384;
    Sums sums;
    for (int i = 0; i < count; ++i) {
        const double forward = getDelta(targets[i], measured[i]);
        // For three targets and i = 0 this is reading 2, the last one. With a fourth reading the
        // shifted pairs below are readings 1 and 3, so reading 0 is left out.
        const double backward = getDelta(targets[i], measured[count - 1 - i]);
        sums.forward += forward;
        sums.backward += backward;
        // Grows to the number of patches times the limit, 192 for five patches at 38.4.
        sums.limit += limit;
        if (hasExtra) {
            const double shiftedForward = getDelta(targets[i], measured[i + 1]);
            const double shiftedBackward = getDelta(targets[i], measured[count - i]);
            // With an extra reading a single patch is judged by the shifted orders only; the plain
            // ones count through their sums.
            if (allAbove(limit, shiftedForward, shiftedBackward)) {
                logPatches(targets[i], measured[i + 1]);
                return reject(QStringLiteral("MeasureOrder_Invalid at PatchIndex[%1]: deltaForward_shifted:[%2] - "
                                             "deltaBackward_shifted[%3] - magicNumber[%4]")
                                  .arg(i)
                                  .arg(shiftedForward)
                                  .arg(shiftedBackward)
                                  .arg(limit));
            }
            sums.shiftedForward += shiftedForward;
            sums.shiftedBackward += shiftedBackward;
        } else if (allAbove(limit, forward, backward)) {
            logPatches(targets[i], measured[i]);
            return reject(QStringLiteral("MeasureOrder_Invalid at PatchIndex[%1]: deltaForward:[%2] - "
                                         "deltaBackward[%3] - magicNumber[%4]")
                              .arg(i)
                              .arg(forward)
                              .arg(backward)
                              .arg(limit));
        }
    }

    const bool plainFails = allAbove(sums.limit, sums.forward, sums.backward);
    if (!hasExtra) {
        if (plainFails)
            return reject(QStringLiteral("MeasureOrder_Invalid: deltaForward_sum:[%1] - deltaBackward_sum[%2] - "
                                         "list_overLimit_sum[%3]")
                              .arg(sums.forward)
                              .arg(sums.backward)
                              .arg(sums.limit));
        // Equal sums, as in a row that is the same from both ends, count as InOrder.
        return sums.backward < sums.forward ? Reversed : InOrder;
    }
    // With an extra reading the row is refused only if all four sums exceed the limit.
    if (plainFails && allAbove(sums.limit, sums.shiftedForward, sums.shiftedBackward))
        return reject(QStringLiteral("MeasureOrder_Invalid: deltaForwardShift_sum:[%1] - deltaBackwardShift_sum[%2] - "
                                     "list_overLimit_sum[%3]")
                          .arg(sums.shiftedForward)
                          .arg(sums.shiftedBackward)
                          .arg(sums.limit));
    // In the order of the answers; the first one wins a tie.
    const double all[] = {sums.forward, sums.backward, sums.shiftedForward, sums.shiftedBackward};
    // The position in the array is the Order value: sums of 120, 90, 10 and 95 give 2,
    // ShiftedInOrder.
    return std::min_element(std::begin(all), std::end(all)) - std::begin(all);
}

// The straight-line distance in 8-bit RGB: (200, 100, 50) and (197, 104, 50) differ by 3, 4 and 0,
// which gives 5. Black against white gives about 441.7, the largest possible value.
double MeasurementOrder::getDelta(const QColor& a, const QColor& b) {
    return std::hypot(a.red() - b.red(), a.green() - b.green(), a.blue() - b.blue());
}

void MeasurementOrder::logPatches(const QColor& target, const QColor& measured) {
    Logger::general().debug(sourceLocation(),
                            QStringLiteral("Target : R[%1]\tG[%2]\tB[%3] --- Measured : R[%4]\tG[%5]\tB[%6]")
                                .arg(target.red())
                                .arg(target.green())
                                .arg(target.blue())
                                .arg(measured.red())
                                .arg(measured.green())
                                .arg(measured.blue()));
}

#pragma once

#include <QColor>
#include <QList>

// Finds out in which direction a row of patches was scanned, and whether there is one reading too many at its start.
struct MeasurementOrder {
    enum Order : int {
        InOrder = 0,         // reading i belongs to target i
        Reversed = 1,        // reading n-1-i
        ShiftedInOrder = 2,  // reading i+1; the first one is dropped
        ShiftedReversed = 3, // reading n-i; the first one is dropped
        Invalid = 4,
    };

    static int checkMeasurementOrder(const QList<QColor>& targets, const QList<QColor>& measured, double tolerance);
    static double getDelta(const QColor& a, const QColor& b);
    static void logPatches(const QColor& target, const QColor& measured);
};

#pragma once

#include <QCoreApplication>

// Says in words what an instrument's error code means.
class DeviceErrors {
    Q_DECLARE_TR_FUNCTIONS(DeviceErrors)

public:
    static constexpr int MeasureFrequencyError = 10001;

    static QString decodeError(int code); // empty for 0
};

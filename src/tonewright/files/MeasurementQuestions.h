#pragma once

#include "vocabulary/ColorTypes.h"

#include <QString>

// Asks the user under which light the colours of a file were measured that doesn't say: M0, M1 or M2.
eIlluminationMode askMeasurementCondition();

// Tells that a file's colours are for a light that they can't be used under. Its device values may still be wanted.
bool mayLeaveOutColors(const QString& light, bool hasDeviceValues);

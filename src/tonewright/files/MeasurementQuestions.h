#pragma once

#include "vocabulary/ColorTypes.h"

// Asks the user under which light the colours of a file were measured that doesn't say: M0, M1 or M2.
eIlluminationMode askMeasurementCondition();

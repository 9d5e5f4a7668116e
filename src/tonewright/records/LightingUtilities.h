#pragma once

class QString;

namespace YKCT {
class MeasuredColorValue;
}

// Lights that were measured and saved; pages offer them by name.
struct LightingUtilities {
    static bool createIllumiantFileFromPatchMeasurement(const YKCT::MeasuredColorValue& light, const QString& path);
};

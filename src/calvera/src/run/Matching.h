#pragma once

#include "EngineHandle.h"
#include "state/CalibrationState.h"

namespace calvera {

class DisplayController;

// The colour engine's share of one calibration: it names the colours to measure, and makes tables and matrix of them.
class Matching {
public:
    using Patches = QList<CVAL::CalibrationPatch>;

    bool init(DisplayController& controller); // for its target
    bool getTargetPatches(Patches& patches);  // appends
    bool setMeasuredPatches(const Patches& patches);
    bool buildColorTransform();
    bool getLuts(eLut stage, int count, ChannelTables& tables) const;
    bool getColorMatrix(std::vector<double>& matrix) const;
    static ChannelTables testWhitePointGetPostLUT(int count); // ramps with a bluish white, to try a monitor with
    bool getDriveOfWhite(int postLutCount, std::array<double, 3>& drive) const; // of the panel, from 0 to 255

private:
    // These raise CalException.
    void initMatchingParameters(DisplayController& controller);
    void setPrimaries(DisplayColorSpace& target);
    void setWhitePoint(DisplayColorSpace& target);
    void reportColorSpaceParameters() const;

    MatchingParams _params;
    EngineHandle<_YKDisplayMatchingObject, YKDisplayMatchingObjectRefRelease> _object;
};

} // namespace calvera

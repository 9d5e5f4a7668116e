// Black generation, as the settings pages draw it.

#include "engine/RefraxSDKWrapper.h"
#include "foundation/Logger.h"
#include "records/ProfileEnums.h"

#include <refrax/printer.h>

// Black curves arrive from the engine as two parallel arrays, K and L, which are paired here index
// by index into points for drawing. Interpolation over a plot is left to the engine and works on
// raw arrays that the caller supplies. A failed preset is logged and gives an empty list.
QList<BlackCoordinate> RefraxSDKWrapper::getCurvePoints(int maximumBlack, double blackStart, BlackCurveType type) {
    const double *K = nullptr, *L = nullptr; // the engine's own
    int count = 0;
    const RFStatus status = YKBlackGenerationGetPresetBlackCurve(
        blackStart, maximumBlack, BlackCurveTypes::convertToYKBlackCurveType(type), &K, &L, &count);
    QList<BlackCoordinate> points;
    for (int i = 0; status == YK_OK && i < count; ++i)
        points.append({K[i], L[i]});
    if (points.isEmpty())
        Logger::general().error(sourceLocation(), QStringLiteral("Failed to obtain black curve points"));
    return points;
}

void RefraxSDKWrapper::getCurvePlotPoints(const double* K, const double* L, int count, double* plotL, double* plotK,
                                          int plotCount) {
    YKBlackGenerationGetCurveInterpolation(K, L, count, plotL, plotK, plotCount);
}

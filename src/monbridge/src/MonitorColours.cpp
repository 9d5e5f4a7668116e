// A monitor's primaries as XYZ, as matrices and as the numbers of an ICC profile.

#include "Truncated.h"

#include <monbridge/colourmaths.h>

namespace {

// The Y of this white is 1 and needs no constant.
constexpr double pcsWhiteX = 0xF6D6 / 65536.0, pcsWhiteZ = 0xD32D / 65536.0;
// Set by ICCCalcMediaWhiteXYZ and read by MakeICCXYZRelativeData, so the former has to run first,
// and again for another monitor. Until then it holds zeros, which can't serve as divisors.
double m_MediaWhitePoint[3];

// Fixed point with 16 bits after the point: 1.0 becomes 65536 and 0.5 becomes 32768.
void toFixedPoint(const double* XYZ, std::int32_t* X, std::int32_t* Y, std::int32_t* Z) {
    *X = truncated<std::int32_t>(XYZ[0] * 65536);
    *Y = truncated<std::int32_t>(XYZ[1] * 65536);
    *Z = truncated<std::int32_t>(XYZ[2] * 65536);
}

void fillZ(dYxy& colour) {
    colour.z = 1 - colour.x - colour.y;
}

} // namespace

void ICCCalcMediaWhiteXYZ(std::int32_t* X, std::int32_t* Y, std::int32_t* Z, const dMonitorColors* monitor) {
    // The calculation fills in fields of the monitor that it is given, and the caller's must stay
    // as it is.
    dMonitorColors copy = *monitor;
    const double* sum = CalcMonitorXYZfromYxyDefaults(&copy)->sumXYZ;
    for (int i = 0; i < 3; ++i)
        m_MediaWhitePoint[i] = sum[i] / sum[1];
    toFixedPoint(m_MediaWhitePoint, X, Y, Z);
}

// Scales each component on its own, so that the media white itself lands on the white of the
// profile's connection space.
void MakeICCXYZRelativeData(double* XYZ) {
    XYZ[0] = XYZ[0] * pcsWhiteX / m_MediaWhitePoint[0];
    XYZ[1] = XYZ[1] / m_MediaWhitePoint[1];
    XYZ[2] = XYZ[2] * pcsWhiteZ / m_MediaWhitePoint[2];
}

double* MakeICCXYZ_PCSRelativeData(double* XYZ) {
    XYZ[0] /= pcsWhiteX;
    XYZ[2] /= pcsWhiteZ;
    return XYZ;
}

void MakeICCXYZRelativeFromYxy(std::int32_t* X, std::int32_t* Y, std::int32_t* Z, dYxy colour, double whiteLuminance) {
    // The colour came by value, so the caller's luminance isn't changed.
    colour.Y /= whiteLuminance;
    MakeICCXYZFromYxy(X, Y, Z, colour);
}

void MakeICCXYZFromYxy(std::int32_t* X, std::int32_t* Y, std::int32_t* Z, dYxy colour) {
    double XYZ[3];
    Yxy2XYZ(&colour, XYZ);
    MakeICCXYZRelativeData(XYZ);
    toFixedPoint(XYZ, X, Y, Z);
}

dMonitorColors* CalcMonitorXYZfromYxyDefaults(dMonitorColors* monitor) {
    for (dYxy* primary : {&monitor->red, &monitor->green, &monitor->blue})
        fillZ(*primary);
    Yxy2XYZ(&monitor->red, monitor->redXYZ);
    Yxy2XYZ(&monitor->green, monitor->greenXYZ);
    Yxy2XYZ(&monitor->blue, monitor->blueXYZ);
    for (int i = 0; i < 3; ++i)
        monitor->sumXYZ[i] = monitor->redXYZ[i] + monitor->greenXYZ[i] + monitor->blueXYZ[i];
    monitor->kelvin = Pxy2Kelvin(monitor->white.x, monitor->white.y);
    return monitor;
}

// The luminances at which the primaries add up to the white.
dMonitorColors* FindMonitorXYZFromDefaults(dMonitorColors* monitor) {
    fillZ(monitor->white);
    // With a white of luminance 1, the luminances found below are shares that add up to 1.
    monitor->white.Y = 1;
    Yxy2XYZ(&monitor->white, monitor->whiteXYZ);

    dYxy* const primaries[] = {&monitor->blue, &monitor->green, &monitor->red};
    double columns[9], matrix[9], luminances[3];
    for (int i = 0; i < 3; ++i) {
        // At luminance 1, the factor by which a primary has to be multiplied is its luminance.
        primaries[i]->Y = 1;
        Yxy2XYZ(primaries[i], columns + 3 * i);
    }
    // The XYZ values were written as rows, but the equation needs one primary in each column.
    Trans(columns, 3, 3, matrix);
    Invert(matrix, 3);
    MatMult(matrix, 3, 3, monitor->whiteXYZ, 3, 1, luminances);
    for (int i = 0; i < 3; ++i)
        primaries[i]->Y = luminances[i];
    return CalcMonitorXYZfromYxyDefaults(monitor);
}

// The XYZ of the white and of the primaries must be there already. FindMonitorXYZFromDefaults
// fills in all four; CalcMonitorXYZfromYxyDefaults leaves the white's alone.
void FindControlXYZ2ControlMatrix(dMonitorColors* monitor) {
    constexpr double controls[] = {1, 1, 0, 0, 1, 0, 1, 0, 1, 0, 0, 1}; // columns: white, red, green, blue
    const double* const colours[] = {monitor->whiteXYZ, monitor->redXYZ, monitor->greenXYZ, monitor->blueXYZ};
    double columns[12], measured[12];
    for (int i = 0; i < 4; ++i)
        std::copy_n(colours[i], 3, columns + 3 * i);
    Trans(columns, 4, 3, measured);
    // Four colours give twelve equations for nine unknowns, so a measured white that isn't the
    // exact sum of the primaries is balanced out over all of them.
    A_solve(measured, 3, 4, controls, 3, 4, monitor->controlToXYZ);
    std::copy_n(monitor->controlToXYZ, 9, monitor->xyzToControl);
    Invert(monitor->xyzToControl, 3);
}

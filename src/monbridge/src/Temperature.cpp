/*
 * Goes from a colour temperature to a chromaticity and back. Kelvin2xy computes x from the
 * temperature and lets find_yd put y on the daylight curve, while Pxy2Kelvin searches a table of
 * isotemperature lines. The two aren't exact inverses, because the lines belong to black bodies
 * and not to daylight.
 */
#include <monbridge/colourmaths.h>

#include <cmath>
#include <iterator>

namespace {

// A point on the black body curve in u and v, and the slope of the line through it. Mired is a
// million divided by kelvin; the table has to rise in it, as neighbours are interpolated.
struct Isotherm {
    double mired, u, v, slope;
};

// The first stands for an infinite temperature.
constexpr Isotherm isotherms[] = {
    {0.01, 0.18006, 0.26352, -0.24341}, {10, 0.18066, 0.26589, -0.25479},  {20, 0.18133, 0.26846, -0.26876},
    {30, 0.18208, 0.27119, -0.28539},   {40, 0.18293, 0.27407, -0.30470},  {50, 0.18388, 0.27709, -0.32675},
    {60, 0.18494, 0.28021, -0.35156},   {70, 0.18611, 0.28342, -0.37915},  {80, 0.18740, 0.28668, -0.40955},
    {90, 0.18880, 0.28997, -0.44278},   {100, 0.19032, 0.29326, -0.47888}, {125, 0.19462, 0.30141, -0.58204},
    {150, 0.19962, 0.30921, -0.70471},  {175, 0.20525, 0.31647, -0.84901}, {200, 0.21142, 0.32312, -1.0182},
    {225, 0.21807, 0.32909, -1.2168},   {250, 0.22511, 0.33439, -1.4512},  {275, 0.23247, 0.33904, -1.7298},
    {300, 0.24010, 0.34308, -2.0637},   {325, 0.24792, 0.34655, -2.4681},  {350, 0.25591, 0.34951, -2.9641},
    {375, 0.26400, 0.35200, -3.5814},   {400, 0.27218, 0.35407, -4.3633},  {425, 0.28039, 0.35577, -5.3762},
    {450, 0.28863, 0.35714, -6.7262},   {475, 0.29685, 0.35823, -8.5955},  {500, 0.30505, 0.35907, -11.324},
    {525, 0.31320, 0.35968, -15.628},   {550, 0.32129, 0.36011, -23.325},  {575, 0.32931, 0.36038, -40.770},
    {600, 0.33724, 0.36051, -116.45},
};

} // namespace

int find_yd(double x, double* y) {
    *y = -3 * x * x + 2.87 * x - 0.275;
    return 0;
}

// The CIE daylight locus.
short Kelvin2xy(double kelvin, double* x, double* y) {
    // Written as a negation so that NaN is refused as well; x and y then stay unset. For 6500 the
    // result is about 0.3128 and 0.3292.
    if (!(kelvin >= 4000 && kelvin < 25000))
        return -1;
    *x = kelvin < 7000 ? ((-4.607e9 / kelvin + 2967800) / kelvin + 99.11) / kelvin + 0.244063
                       : ((-2006400000 / kelvin + 1901800) / kelvin + 247.48) / kelvin + 0.23704;
    find_yd(*x, y);
    return 0;
}

// Robertson's method: interpolation between the two isotemperature lines that enclose the colour in CIE 1960 UCS.
double Pxy2Kelvin(double x, double y) {
    const double u = 2 * x / (-x + 6 * y + 1.5), v = 3 * y / (-x + 6 * y + 1.5);
    const auto distance = [&](const Isotherm& line) {
        // The distance has a sign that tells the side of the line.
        return (v - line.v - line.slope * (u - line.u)) / std::hypot(1, line.slope);
    };
    for (std::size_t i = 0; i + 1 < std::size(isotherms); ++i) {
        const double here = distance(isotherms[i]), next = distance(isotherms[i + 1]);
        // Different signs mean that the colour lies between the two lines. A next of 0 is asked
        // about first, since it can't be a divisor.
        if (next == 0 || here / next <= 0) {
            // Distances of 1 and -3 give a weight of 1 / 4, a quarter of the way to the next line.
            const double mired = std::lerp(isotherms[i].mired, isotherms[i + 1].mired, here / (here - next));
            // Cut down to a multiple of 5: 6504 becomes 6500.
            return 5 * std::trunc(1e6 / mired / 5);
        }
    }
    // No pair of lines encloses the colour.
    return 0;
}

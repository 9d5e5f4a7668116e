#pragma once

// Colorimetry in doubles. XYZ, RGB, Lab and LHC are arrays of three; matrices lie row by row. A division by zero is not
// reported: it gives infinities or NaN.

#include <calibrator/genericcalibrator.h>

#include <cstdint>

struct dMonitorColors {
    std::int32_t reserved;
    dYxy red, green, blue, white;
    double kelvin;
    double unused;
    double redXYZ[3], greenXYZ[3], blueXYZ[3];
    double whiteXYZ[3]; // at Y = 1
    double sumXYZ[3];
    double xyzToControl[9], controlToXYZ[9];
};

inline constexpr int spectrum5Samples = 81; // 380 to 780 nm

#pragma GCC visibility push(default)
extern "C" {
extern const double x_cmf5[spectrum5Samples], y_cmf5[spectrum5Samples], z_cmf5[spectrum5Samples];
extern const double r_sens[spectrum5Samples], g_sens[spectrum5Samples], b_sens[spectrum5Samples];
extern const double dXYZ2sRGBMatrix[9];
extern const double d65XYZ[3];

// --- Bytes
void SwapLongWords(unsigned char* bytes, unsigned short count);
void SwapShortWords(unsigned char* bytes, unsigned short count);
std::int16_t sToBigEndian(std::int16_t value);
std::int32_t lToBigEndian(std::int32_t value);
int MakeMod4(int value);

// --- ICC numbers (s15Fixed16). ICCCalcMediaWhiteXYZ comes first: it sets the white that the others are relative to.
void ICCCalcMediaWhiteXYZ(std::int32_t* X, std::int32_t* Y, std::int32_t* Z, const dMonitorColors* monitor);
void MakeICCXYZRelativeData(double* XYZ);
double* MakeICCXYZ_PCSRelativeData(double* XYZ);
void MakeICCXYZRelativeFromYxy(std::int32_t* X, std::int32_t* Y, std::int32_t* Z, dYxy colour, double whiteLuminance);
void MakeICCXYZFromYxy(std::int32_t* X, std::int32_t* Y, std::int32_t* Z, dYxy colour);

// --- Conversions
int Spec5_2XYZ(const double* spectrum, double* XYZ); // plain sums, not normalised
int Spec5_2ChromaRGB(const double* spectrum, double* RGB);
void Yxy2XYZ(const dYxy* colour, double* XYZ);
dYxy* XYZ2Yxy(const double* XYZ, dYxy* colour);
double* XYZ2RGBNoScale(const double* XYZ, double* RGB); // sRGB primaries, exponent 0.45
void XYZ2RGB(const double* XYZ, double* RGB);           // and at most 1
// The cube serves throughout: this undoes Yxy2LAB only for greys and where X, Y and Z exceed 0.9 % of the white's.
double* LAB2XYZ(const double* Lab, double* XYZ, const double* white);
double* Yxy2LAB(const dYxy* sample, const dYxy* white, double* Lab); // all -1 for a white without light
void Lab2sRGB(const double* Lab, double* RGB);
double* CalcLHC(const double* Lab, double* LHC); // hue in radians
double* LHC2XYZ(const double* LHC, double* XYZ, const double* white);
double CalcDeltaE(const dYxy* first, const dYxy* second, const dYxy* white); // CIE 1976
double CalcDeltaC(const dYxy* first, const dYxy* second, const dYxy* white); // distance in a and b

// --- Colour temperature
int find_yd(double x, double* y);
short Kelvin2xy(double kelvin, double* x, double* y); // daylight; -1 outside 4000 to 25000 K
double Pxy2Kelvin(double x, double y);                // cut to steps of 5 K; 0 when there is none

// --- A monitor's record
dMonitorColors* CalcMonitorXYZfromYxyDefaults(dMonitorColors* monitor);
dMonitorColors* FindMonitorXYZFromDefaults(dMonitorColors* monitor); // from chromaticities alone
void FindControlXYZ2ControlMatrix(dMonitorColors* monitor);

// --- Matrices
int MatMult(const double* A, int rowsA, int columnsA, const double* B, int rowsB, int columnsB, double* C); // 0 or -1
void Trans(const double* A, int rows, int columns, double* transposed);
void Invert(double* A, int size);
// The X for which X B comes nearest to A; 0 or -1.
int A_solve(const double* A, int rowsA, int columnsA, const double* B, int rowsB, int columnsB, double* X);
}
#pragma GCC visibility pop

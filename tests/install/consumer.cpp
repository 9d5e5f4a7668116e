// A program of somebody else's, made with what is installed.
#include <calvera/calibrator.h>
#include <monbridge/colourmaths.h>

#include <cstdio>

int main() {
    ColorCalibrator::Indexes monitors;
    const bool found = ColorCalibrator::getInstance()->scan("NVQ", monitors);
    std::printf("%d monitors; D65 has %.3f %.3f %.3f\n", found ? int(monitors.size()) : 0, d65XYZ[0], d65XYZ[1],
                d65XYZ[2]);
}

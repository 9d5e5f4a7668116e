/*
 * Plays a display colorimeter behind a C interface. The vendor and product ids are set first,
 * opening then looks for an attached instrument with them, and both kinds of measurement go
 * through measure, which turns a spectrum into Yxy. The state is global: opened holds the one
 * instrument in use, and calls that need one fail while it is empty.
 */
#include <quib/quib.h>

#include <corvanedevice/devicecenter.h>
#include <simulation/scene.h>
#include <simulation/world.h>

#include <cmath>
#include <cstdio>
#include <numbers>
#include <thread>

using namespace simulation;

int gVendorID = 0, gProductID = 0;

namespace {

constexpr int done = 0, failed = 1;
constexpr int lastCalibration = 22;
constexpr int productWithDiffuser = 0x2003;

// Built afresh at each opening, so calibration and integration time return to these defaults.
struct Colorimeter {
    InstrumentSettings settings;
    Scene scene{world().settings};
    int calibration = 0;
    double integrationTime = 0.4;
};
std::optional<Colorimeter> opened;

// Needs an open instrument; the callers check that.
int measure(const Spectrum& light, double scale, double Yxy[3]) {
    // With 0.4 s and a speed of 0.5 this waits 0.2 s. The instrument is looked for afterwards, so
    // pulling it out during the wait fails the measurement.
    std::this_thread::sleep_for(std::chrono::duration<double>(opened->integrationTime * opened->scene.settings.speed));
    if (!isAttached(opened->settings))
        return failed;
    const auto [X, Y, Z] = xyz(light);
    const double sum = X + Y + Z;
    Yxy[0] = scale * Y;
    Yxy[1] = sum > 0 ? X / sum : 1. / 3; // darkness has no colour
    Yxy[2] = sum > 0 ? Y / sum : 1. / 3;
    return done;
}

} // namespace

int quibSetVendorProduct(int vendorId, int productId) {
    gVendorID = vendorId;
    gProductID = productId;
    return done;
}

int quibOpenUSBChromaPW(char*) {
    // The first match wins and replaces an instrument already open. Without a match, that one
    // stays open.
    for (const InstrumentSettings& instrument : attachedInstruments())
        if (instrument.vendorId == gVendorID && instrument.productId == gProductID) {
            opened.emplace(instrument);
            return done;
        }
    return failed;
}

int quibCloseCalibrator() {
    opened.reset();
    return done;
}

int quibGetDevicePath(char* path, int size) {
    if (!opened || size <= 0)
        return failed;
    // Cuts a path that is too long and still reports success.
    std::snprintf(path, size, "%s", opened->settings.path().c_str());
    return done;
}

unsigned long quibGetCalibratorSerialNumber() {
    // A serial number that doesn't begin with digits gives 0, just as no instrument does.
    return opened ? std::strtoul(opened->settings.serialNumber.c_str(), nullptr, 10) : 0;
}

int quibGetCustomerSerialNumber(char* text) {
    if (!opened)
        return failed;
    std::snprintf(text, 1024, "%s", opened->settings.serialNumber.c_str());
    return done;
}

int quibSupportsFunction(int function) {
    return opened && function == quibFunctionAmbient && opened->settings.productId == productWithDiffuser;
}

int quibAutoMeasureYxy(short, double Yxy[3]) {
    double panel[4] = {0, 0, 0, 1};
    YKSimulationGetScreenColor(panel);
    return opened ? measure(opened->scene.screen({{panel[0], panel[1], panel[2]}, panel[3]}), 1, Yxy) : failed;
}

int quibMeasureAmbient(short, double Yxy[3]) {
    // Pi turns the luminance of an evenly lit diffuse surface into illuminance: 100 cd/m2 become
    // about 314 lux. Only Y is scaled, not x and y.
    return quibSupportsFunction(quibFunctionAmbient) ? measure(opened->scene.ambient(), std::numbers::pi, Yxy) : failed;
}

int quibReturnActiveCalibration(int* index) {
    if (!opened)
        return failed;
    *index = opened->calibration;
    return done;
}

int quibSelectCalibration(int index) {
    if (!opened || index < 0 || index > lastCalibration)
        return failed;
    // Merely remembered; measure doesn't use it.
    opened->calibration = index;
    return done;
}

int quibGetIntegrationTime(double* seconds) {
    if (!opened)
        return failed;
    *seconds = opened->integrationTime;
    return done;
}

int quibSetIntegrationTime(double seconds) {
    // NaN would pass the comparison with 0, and an infinite time would never let measure wake up.
    if (!opened || !std::isfinite(seconds) || seconds <= 0)
        return failed;
    opened->integrationTime = seconds;
    return done;
}

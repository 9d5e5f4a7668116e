/*
 * Builds small ICC profiles for tests from invented but repeatable colours, and offers a temporary
 * folder to save them in. The profile functions start from newWriter, add tables or curves, and
 * return the finished bytes, which a test can then alter, parse or save. The forward and backward
 * tables are calculated independently and aren't inverses, so a colour sent through both doesn't
 * come back as it was.
 */
#pragma once

#include "core/Guard.h"
#include "profile/ProfileWriter.h"
#include "profile/Transform.h"
#include "refrax_science/Engine.h"
#include "system/Files.h"

#include <gmock/gmock.h>

#include <cmath>
#include <filesystem>

// A folder of its own for one test, gone afterwards.
class TemporaryFolder {
public:
    TemporaryFolder() {
        // mkdtemp writes the unique name over the six X, so it needs a string that it may change.
        std::string pattern = (std::filesystem::temp_directory_path() / "refrax-profile-XXXXXX").string();
        folder = mkdtemp(pattern.data());
    }
    ~TemporaryFolder() { std::filesystem::remove_all(folder); }
    // A copy would delete the folder while the other object still uses it.
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    std::string operator/(const std::string& name) const { return folder + "/" + name; }
    std::string save(const std::string& name, std::string_view content) const {
        replaceFile(*this / name, content);
        return *this / name;
    }

private:
    std::string folder;
};

inline const std::vector<int> deviceSpaces{YK_RGB, YK_CMYK, YK_5COLOR, YK_6COLOR, YK_7COLOR, YK_8COLOR};

// What the device of the table profiles here makes of its colours: smooth, and different for each channel.
inline Triple inventedLab(int space, const double* device) {
    const int channels = fixedCoordinateCount(space);
    Triple lab{100, 0, 0};
    for (int i = 0; i < channels; ++i) {
        // RGB is light at its full value, so there the missing share counts as ink. Solid first
        // ink of CMYK gives L* 100 * 0.8 = 80 and a* 70 / 2 = 35.
        const double share = device[i] / fullValue(space), ink = space == YK_RGB ? 1 - share : share;
        lab[0] *= 1 - ink * (0.2 + 0.05 * i);
        lab[1] += 70 * ink * std::cos(i * 2.2) / std::sqrt(channels);
        lab[2] += 70 * ink * std::sin(i * 2.2) / std::sqrt(channels);
    }
    return lab;
}

inline ProfileTable inventedForward(int space, int bits) {
    // Fewer points for more channels keep the tables small: 9^3 = 729 nodes for RGB, 5^4 = 625 for
    // CMYK, 3^8 = 6561 for eight colours.
    ProfileTable table(space, YK_LAB, space == YK_RGB ? 9 : space == YK_CMYK ? 5 : 3, bits);
    std::vector<double> device(table.inputs);
    for (std::size_t node = 0; node < table.size(); ++node) {
        table.colourAt(node, device.data());
        std::ranges::copy(inventedLab(space, device.data()), table[node].begin());
    }
    return table;
}

inline ProfileTable inventedBackward(int space, int bits) {
    ProfileTable table(YK_LAB, space, 9, bits);
    for (std::size_t node = 0; node < table.size(); ++node) {
        Triple lab;
        table.colourAt(node, lab.data());
        // Even channels follow a* and odd ones b*. Lab 50, 0, 0 gives 50 / 150, a third of the
        // full value, in channel 0 and 65 / 150 in channel 3; the clamp catches dark or strongly
        // coloured nodes that would fall below 0.
        for (int i = 0; i < table.outputs; ++i)
            table[node][i] =
                float(fullValue(space) * std::clamp((lab[0] + lab[1 + i % 2] * 0.3 + 5 * i) / 150, 0.0, 1.0));
    }
    return table;
}

inline ProfileWriter newWriter(ProfileClass profileClass, int space, int connection, int version) {
    ProfileWriter writer(profileClass, space, connection, version);
    // The umlaut is beyond ASCII, which IccCheck doesn't accept in the plain text of a version 2
    // description.
    writer.setDescription("Prüfgerät");
    writer.setCopyright("Nobody's");
    writer.setWhitePoint(whiteD50);
    return writer;
}

inline std::string tableProfile(int space, int version = 2, int bits = 16) {
    ProfileWriter writer = newWriter(ProfileClass::Printer, space, YK_LAB, version);
    writer.setWhitePoint({0.8, 0.84, 0.66});
    for (const int intent : {0, 1, 2}) {
        writer.setDeviceToColour(intent, inventedForward(space, bits));
        writer.setColourToDevice(intent, inventedBackward(space, bits));
    }
    // IccCheck also wants a gamut table in printer profiles; two points a side make 8 nodes.
    ProfileTable gamut(YK_LAB, YK_GRAY, 2);
    writer.setGamut(gamut);
    return writer.bytes();
}

inline std::string displayProfile(int version, const ToneCurve& curve, const Matrix3& rgbToXyz = srgbToXyz) {
    ProfileWriter writer = newWriter(ProfileClass::Display, YK_RGB, YK_XYZ, version);
    writer.setAdaptation(adaptation(whiteD65, whiteD50));
    // rgbToXyz has to be relative to D65, since the adaptation to D50 is applied on top of it.
    writer.setPrimaries(adaptation(whiteD65, whiteD50) * rgbToXyz);
    writer.setToneCurves({curve, curve, curve});
    writer.setLuminance({114.05, 120, 130.68});
    return writer.bytes();
}

inline std::string linkProfile(int inputSpace, int outputSpace, int version) {
    // Each output rises from 0 towards 100 once more often than the one before. With 27 nodes for
    // RGB, node 20 gives output 1 the value 20 * 2 / 27 = 1.48, of which the fraction remains: 48.
    ProfileTable table(inputSpace, outputSpace, 3);
    for (std::size_t node = 0; node < table.size(); ++node)
        for (int i = 0; i < table.outputs; ++i)
            table[node][i] = float(100 * std::fmod(double(node) * (i + 1) / double(table.size()), 1));
    ProfileWriter writer = newWriter(ProfileClass::Link, inputSpace, outputSpace, version);
    writer.setDeviceToColour(0, table);
    writer.setSequence(std::vector<std::string>{"From", "Zu"});
    return writer.bytes();
}

// The status of a call that must not succeed with a result.
template<class Call>
RFStatus statusOf(Call call) {
    // Starts at -1, so that a call which writes no status can't pass for a success.
    RFStatus status = -1;
    call(&status);
    return status;
}

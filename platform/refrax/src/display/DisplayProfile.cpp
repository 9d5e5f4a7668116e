#include "display/DisplayProfile.h"

#include "core/Guard.h"
#include "display/AmbientLight.h"
#include "system/Files.h"

#include <algorithm>
#include <filesystem>

namespace {

constexpr int perceptual = 0, colorimetric = 1;

// The matrix of a table from XYZ, which leads to the light of the channels. It follows the type and the sizes.
void setMatrix(std::string& table, const Matrix3& lightOfXyz) {
    constexpr std::size_t place = typeSize + 4;
    constexpr double largestXyz = 1 + 32767.0 / 32768; // what the table takes for 1
    Matrix3 matrix = lightOfXyz;
    for (double& number : matrix.m)
        number *= largestXyz;
    const std::string numbers = fixedTag(0, matrix.m).substr(typeSize);
    table.replace(place, numbers.size(), numbers);
}

// What pictures need beyond true colours: they keep their shadows, since their black becomes the display's, and look as
// they would in a usually lit room. None when that changes nothing.
ColourView pictureView(const ColourView& view, const DisplayParams& params, double whiteLuminance) {
    // From version 4 on, programs themselves lead one black to the other.
    const Triple black = params.profileVersion == 2 ? view({0, 0, 0}) : Triple{};
    const auto ambient = params.adaptToAmbient ? AmbientLight::around(params, whiteLuminance) : std::nullopt;
    if (black[1] <= 0 && !ambient)
        return nullptr;
    return [=](const Triple& rgb) {
        Triple xyz = view(rgb);
        for (int axis = 0; axis < 3; ++axis)
            xyz[axis] = (xyz[axis] - black[axis]) * whiteD50[axis] / (whiteD50[axis] - black[axis]);
        return ambient && xyz[1] > 0 ? ambient->intended(xyz[1]) / xyz[1] * xyz : xyz;
    };
}

// Curves and a matrix can't tell of light that is more, or less, than the sum of the channels': white segments of
// projectors, panels that dim.
void requireMatrixSuffices(const ChannelPath& path, const ColourView& view) {
    constexpr int steps = 5;
    constexpr double plainlyWrong = 4; // on average, in CIEDE2000. What usual displays lack is below 2.5
    double sum = 0;
    for (int i = 0; i < steps * steps * steps; ++i) {
        const Triple rgb =
            1.0 / (steps - 1) * Triple{double(i % steps), double(i / steps % steps), double(i / steps / steps)};
        Triple light;
        for (int channel = 0; channel < 3; ++channel)
            light[channel] = path.curves[channel](rgb[channel]);
        sum += deltaE2000(xyzToLab(path.primaries * light), xyzToLab(view(rgb)));
    }
    require(sum / (steps * steps * steps) < plainlyWrong, YK_NOT_SUPPORTED);
}

} // namespace

DisplayProfile::DisplayProfile(const CalibratedDisplay& display, const DisplayParams& params, const Triple& veil)
    : writer(ProfileClass::Display, YK_RGB, YK_XYZ, params.profileVersion) {
    const auto seen = [&](const Triple& rgb) {
        Triple xyz = display.xyz(rgb);
        std::ranges::transform(xyz, veil, xyz.begin(), std::plus());
        return xyz;
    };
    const Triple white = seen({1, 1, 1});
    const Matrix3 toD50 = adaptation(white, whiteD50, YKChromaticAdaptation(params.adaptation));
    const ColourView view = [&](const Triple& rgb) { return toD50 * (1 / white[1] * seen(rgb)); };

    writer.setCopyright("Free to use and copy");
    writer.setWhitePoint(params.profileVersion == 2 ? 1 / white[1] * white : whiteD50);
    writer.setAdaptation(toD50);
    writer.setLuminance(white);
    writer.setVideoTable(display.videoTable());
    if (params.writesMonitor) {
        std::array<std::uint32_t, 4> identity;
        std::ranges::copy(params.monitor, identity.begin());
        writer.setMonitor(identity);
    }
    // Programs that know no tables find their way with these.
    const ChannelPath path(view);
    writer.setPrimaries(path.primaries);
    writer.setToneCurves(path.curves);
    constexpr int withTables = 0;
    if (params.profileType != withTables) {
        requireMatrixSuffices(path, view);
        return;
    }
    if (const ColourView pictures = pictureView(view, params, white[1])) {
        addTables({perceptual}, pictures);
        addTables({colorimetric}, view);
    } else {
        addTables({perceptual, colorimetric}, view);
    }
}

void DisplayProfile::addTables(std::initializer_list<int> intents, const ColourView& view) {
    const ChannelPath path(view);
    const ProfileTable toColour = tableToColour(view, path), toDevice = tableToDevice(view, path);
    for (const int intent : intents) {
        writer.setDeviceToColour(intent, toColour);
        writer.setColourToDevice(intent, toDevice);
        lightMatrices[intent] = path.primaries.inverse();
    }
}

void DisplayProfile::save(const std::string& path, const _YKNameValueMap* metadata, std::string_view cxf) const {
    ProfileWriter complete = writer;
    complete.setDescription(std::filesystem::path(path).stem().string());
    if (metadata && !metadata->entries().empty())
        complete.setMetadata(*metadata);
    if (!cxf.empty())
        complete.setCxf(cxf);

    TagFile file = TagFile::parse(complete.bytes());
    constexpr std::uint32_t toDevice[] = {signature("B2A0"), signature("B2A1")};
    for (const int intent : {perceptual, colorimetric})
        if (lightMatrices[intent]) {
            std::string table = *file.find(toDevice[intent]);
            setMatrix(table, *lightMatrices[intent]);
            file.set(toDevice[intent], std::move(table));
        }
    replaceFile(path, file.bytes());
}

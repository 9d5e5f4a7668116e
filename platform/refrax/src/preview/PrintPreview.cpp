#include "preview/PrintPreview.h"

#include "core/Guard.h"
#include "preview/Image.h"
#include "printer/Parallel.h"
#include "printer/PictureMapping.h"
#include "system/Files.h"

#include <refrax/preview.h>

#include <algorithm>
#include <cmath>
#include <filesystem>

namespace {

using Result = _YKPrintPreviewTransform::Result;

// A few hundred colours of its profile show what a press does.
ForwardModel modelOf(const Ref<_YKProfile>& press) {
    constexpr int steps = 4, inks = 4;
    require(press->colorSpace() == YK_CMYK, spaceMismatch);
    const auto toLab = _YKTransform::toLab(press, INTENT_ABSOLUTE_COLORIMETRIC);
    std::vector<ChartPatch> chart;
    for (int number = 0; number < steps * steps * steps * steps; ++number) {
        ChartPatch patch{};
        for (int ink = 0, rest = number; ink < inks; ++ink, rest /= steps)
            patch.device[ink] = 100.0 * (rest % steps) / (steps - 1);
        toLab->apply(patch.device.data(), patch.lab.data());
        chart.push_back(patch);
    }
    return {YK_CMYK, chart};
}

Ref<_YKProfile> profileOf(const Picture& picture) {
    require(!picture.profile.empty(), YK_IMAGE_WITHOUT_PROFILE);
    auto profile = _YKProfile::fromBytes(picture.profile);
    require(profile->colorSpace() == picture.space, spaceMismatch);
    return profile;
}

// --- Colours on their way

// The paper is the white of the screen.
Triple onScreen(const Triple& labOnPaper) {
    static const Matrix3 toScreen = adaptation(whiteD50, whiteD65);
    return xyzToSrgb(toScreen * labToXyz(labOnPaper));
}

// A few thousand colours in all, whatever the picture is made of.
int gridPoints(int channels) {
    switch (channels) {
    case 1:
        return 65;
    case 3:
        return 17;
    default:
        return 9;
    }
}

// --- Pixels on their way

cmsUInt32Number pixelFormat(int space, int samples) {
    const int channels = fixedCoordinateCount(space);
    return COLORSPACE_SH(_cmsLCMScolorSpace(iccSpace(space))) | CHANNELS_SH(channels) | EXTRA_SH(samples - channels) |
           BYTES_SH(1);
}

// Without a second profile the first one is a link.
Picture converted(const Picture& picture, cmsHPROFILE from, cmsHPROFILE to, int space) {
    Picture result;
    result.width = picture.width;
    result.height = picture.height;
    result.space = space;
    result.samples = fixedCoordinateCount(space);
    result.pixels.resize(result.rowSize() * result.height);
    const LcmsTransform transform(cmsCreateTransform(from, pixelFormat(picture.space, picture.samples), to,
                                                     pixelFormat(space, result.samples), INTENT_RELATIVE_COLORIMETRIC,
                                                     cmsFLAGS_NOCACHE)); // threads may share it
    require(bool(transform), iccError);
    inParallel(picture.height, [&](std::size_t row) {
        cmsDoTransform(transform.get(), &picture.pixels[row * picture.rowSize()],
                       &result.pixels[row * result.rowSize()], cmsUInt32Number(picture.width));
    });
    return result;
}

PrinterParams paramsFor(double inkLimit, double saturation, double contrast, double neutralizeGray) {
    const auto control = [](double value) { return int(std::lround(std::clamp(value, 0.0, 100.0))); };
    PrinterParams params;
    params.profileVersion = 2; // whose black is no light at all
    if (const InkLimit limit{YK_CMYK, inkLimit}; limit.fitsTogether())
        params.inkLimit = limit;
    params.saturation = control(saturation);
    params.contrast = control(contrast);
    params.neutralizeGray = control(neutralizeGray);
    return params;
}

} // namespace

_YKPrintPreviewTransform::_YKPrintPreviewTransform(const Picture& picture, const std::string& labProfile,
                                                   const std::string& pressProfile, Result result)
    : result(result)
    , press(readFile(pressProfile))
    , pictureToLab(std::array{profileOf(picture), _YKProfile::open(labProfile)}, INTENT_RELATIVE_COLORIMETRIC)
    , model(modelOf(_YKProfile::fromBytes(press))) {
    require(pictureToLab.outputSpace == YK_LAB, spaceMismatch);
}

// From the picture's own colours straight to the result: what lies between is worked out at the grid points only.
ProfileTable _YKPrintPreviewTransform::tableFor(const PrinterParams& params) const {
    ProfileTable table(pictureToLab.inputSpace, result == Result::Inks ? YK_CMYK : YK_RGB,
                       gridPoints(pictureToLab.inputs));
    std::vector<Triple> lab(table.size());
    for (std::size_t node = 0; node < lab.size(); ++node) {
        std::array<double, 4> device;
        table.colourAt(node, device.data());
        pictureToLab.apply(device.data(), lab[node].data());
    }
    // Black of the picture is the darkest that there is, whatever its own press made of it.
    const double black = std::ranges::min(lab)[0];
    const Separator separator(model, params);
    const PictureMapping mapping(separator, params);
    inParallel(lab.size(), [&](std::size_t node) {
        const DeviceValues inks = separator.deviceFor(mapping(withOtherBlack(lab[node], black, 0)));
        if (result == Result::Inks)
            std::ranges::copy_n(inks.begin(), table.outputs, table[node].begin());
        else
            std::ranges::copy(onScreen(model.labOnPaper(inks)), table[node].begin());
    });
    return table;
}

Picture _YKPrintPreviewTransform::apply(const Picture& picture, const PrinterParams& params) const {
    require(picture.space == pictureToLab.inputSpace, spaceMismatch);
    const ProfileTable table = tableFor(params);
    ProfileWriter writer(ProfileClass::Link, table.inputSpace, table.outputSpace, 2);
    writer.setDeviceToColour(0, table);
    const auto link = _YKProfile::fromBytes(writer.bytes());
    Picture preview = converted(picture, link->handle.get(), nullptr, table.outputSpace);
    if (result == Result::Inks)
        preview.profile = press; // what else could tell their colours?
    return preview;
}

_YKPrintPreviewTransform* YKGetPrintPreviewTransformPerceptualCMYKWithRefraxImage(_YKUniString* labProfile,
                                                                                  _YKUniString* cmykProfile,
                                                                                  _YKRefraxImage* picture,
                                                                                  RFStatus* status) {
    return guarded<_YKPrintPreviewTransform*>(status, nullptr, [&] {
        require(labProfile && cmykProfile && picture);
        return new _YKPrintPreviewTransform(picture->picture, labProfile->utf8, cmykProfile->utf8, Result::Inks);
    });
}

// The press is the one whose profile lies beside the Lab profile.
_YKPrintPreviewTransform* YKGetPrintPreviewTransformPerceptualLabWithRefraxImage(_YKUniString* labProfile,
                                                                                 _YKRefraxImage* picture,
                                                                                 RFStatus* status) {
    return guarded<_YKPrintPreviewTransform*>(status, nullptr, [&] {
        require(labProfile && picture);
        const auto press = std::filesystem::path(labProfile->utf8).replace_filename("cmykPreview.icc");
        return new _YKPrintPreviewTransform(picture->picture, labProfile->utf8, press.string(), Result::ScreenColours);
    });
}

// The output takes the shape of the result: inks have four samples, whatever the picture is made of. There is one kind
// of black generation only, and it goes by the curve.
void YKApplyPrintPreviewWithRefraxImage(_YKPrintPreviewTransform* transform, _YKRefraxImage* picture,
                                        _YKRefraxImage* output, int, int blackCurveType, int, double inkLimit,
                                        double saturation, double contrast, double neutralizeGray, double blackWidth,
                                        int count, const double* K, const double* L, RFStatus* status) {
    guarded(status, [&] {
        require(transform && picture && output && count >= 0 && (count == 0 || (K && L)));
        PrinterParams params = paramsFor(inkLimit, saturation, contrast, neutralizeGray);
        BlackGeneration black;
        black.intelligentBlack = true;
        black.width = std::clamp(blackWidth, 0.0, 100.0);
        black.K.assign(K, K + count);
        black.L.assign(L, L + count);
        if (count == 0) {
            black.curveType = blackCurveType;
            setPresetCurve(black, 0, 100);
        }
        params.black = black;
        output->picture = transform->apply(picture->picture, params);
    });
}

void YKPrintPreviewTransformRelease(_YKPrintPreviewTransform* transform) {
    releaseHandle(transform);
}

// Those who open the file know no profiles: inks are written as they look on the screen.
void YKRefraxImageSaveAsTiff(_YKRefraxImage* image, _YKUniString* path, RFStatus* status) {
    guarded(status, [&] {
        require(image && path);
        const Picture& picture = image->picture;
        if (picture.space != YK_CMYK)
            return picture.saveTiff(path->utf8);
        const LcmsProfile screen(cmsCreate_sRGBProfile());
        converted(picture, profileOf(picture)->handle.get(), screen.get(), YK_RGB).saveTiff(path->utf8);
    });
}

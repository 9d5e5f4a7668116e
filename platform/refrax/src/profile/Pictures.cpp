// Pictures between profiles.

#include "core/Colour.h"
#include "core/Guard.h"
#include "profile/IccProfile.h"
#include "profile/Picture.h"
#include "system/Files.h"

namespace {

// Little CMS's name for the picture's samples in memory.
cmsUInt32Number sampleFormat(const Picture& picture) {
    const int channels = fixedCoordinateCount(picture.space);
    // Samples beyond the colour count as extra channels, which Little CMS steps over: an RGB
    // picture with 4 samples gives 3 channels and 1 extra, so each pixel still takes 4 bytes.
    return COLORSPACE_SH(_cmsLCMScolorSpace(iccSpace(picture.space))) | CHANNELS_SH(channels) |
           EXTRA_SH(picture.samples - channels) | BYTES_SH(1);
}

Picture converted(const Picture& source, const std::string& profile) {
    const auto from = _YKProfile::fromBytes(source.profile), to = _YKProfile::fromBytes(profile);
    // Pixels and profile must speak of the same space, or the transform would read the samples
    // with the wrong channel count or meaning.
    require(from->colorSpace() == source.space, spaceMismatch);
    Picture result;
    result.width = source.width;
    result.height = source.height;
    result.profile = profile;
    result.space = to->colorSpace();
    result.samples = fixedCoordinateCount(result.space);
    // Spaces without a fixed number of coordinates count 0 and are refused, as are Lab and XYZ,
    // which are no device's samples.
    require(result.samples && result.space != YK_LAB && result.space != YK_XYZ);
    // The transform writes into this buffer without growing it. It has room for colour only, so
    // transparency is dropped here.
    result.pixels.resize(result.rowSize() * result.height);
    const LcmsTransform transform(cmsCreateTransform(from->handle.get(), sampleFormat(source), to->handle.get(),
                                                     sampleFormat(result), INTENT_PERCEPTUAL, 0));
    require(bool(transform), iccError);
    // Little CMS counts pixels here, not bytes.
    cmsDoTransform(transform.get(), source.pixels.data(), result.pixels.data(), cmsUInt32Number(source.pixelCount()));
    return result;
}

} // namespace

void YKImageTransform(_YKUniString* source, _YKUniString* profile, _YKUniString* output, RFStatus* status) {
    guarded(status, [&] {
        require(source && profile && output);
        const Picture picture = Picture::readTiff(source->utf8);
        require(!picture.profile.empty(), YK_IMAGE_WITHOUT_PROFILE);
        converted(picture, readFile(profile->utf8)).saveTiff(output->utf8);
    });
}

void YKPixelMapExtractProfileFromImage(_YKUniString* image, _YKUniString* profile, RFStatus* status) {
    guarded(status, [&] {
        require(image && profile);
        const std::string content = embeddedProfile(image->utf8);
        // Checked before anything is written, so a picture without a profile leaves an existing
        // file at the target as it was.
        require(!content.empty(), YK_IMAGE_WITHOUT_PROFILE);
        replaceFile(profile->utf8, content);
    });
}

void YKImageEmbedProfile(_YKUniString* image, _YKUniString* profile, _YKUniString* output, RFStatus* status) {
    guarded(status, [&] {
        require(image && profile && output);
        const std::string content = readFile(profile->utf8);
        TagFile::parse(content); // nothing but a profile goes into the picture
        embedProfile(image->utf8, content, output->utf8);
    });
}

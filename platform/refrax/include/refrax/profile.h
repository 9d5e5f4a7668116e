/*
 * Reads ICC profiles, changes their XYZ tags, moves them in and out of pictures and converts
 * colours through them. Some questions go to an open profile handle, others take a path and need
 * no handle. Editing has a handle type of its own: open, set tags, then save. Transforms are
 * created from a chain of profiles or from two paths, then applied one colour at a time.
 */
#pragma once

#include <refrax/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- ICC profiles, read only
struct YKProfileCreationTime {
    // Returned by value across the C interface, so the number and order of these fields are part
    // of the binary contract; callers must be rebuilt when they change.
    int year, month, day, hours, minutes, seconds;
};
YKProfileRef YKProfileFromPathCreate(_YKUniString* path, RFStatus* status = nullptr);
void YKProfileRelease(YKProfileRef profile);
int YKProfileGetColorSpace(YKProfileRef profile, RFStatus* status = nullptr);
_YKUniString* YKProfileGetDeviceClass(YKProfileRef profile, RFStatus* status = nullptr);
unsigned int YKProfileGetVersion(YKProfileRef profile, RFStatus* status = nullptr);
_YKUniString* YKProfileGetDescription(YKProfileRef profile, RFStatus* status = nullptr);
_YKNameValueMap* YKProfileGetMetaDataMap(YKProfileRef profile, RFStatus* status = nullptr); // borrowed
void YKProfileGetChromaticAdaptation(YKProfileRef profile, double matrix[9], RFStatus* status = nullptr);
// deviceColors[i] and labColors[i] describe the same ink; one count serves both.
void YKProfileGetExtraColorData(YKProfileRef profile, _YKColor*** deviceColors, _YKColor*** labColors, int* count,
                                RFStatus* status = nullptr);
YKProfileCreationTime YKProfileGetCreationTime(_YKUniString* path, RFStatus* status = nullptr);
void YKProfileGetWhiteXYZ(_YKUniString* path, double xyz[3], RFStatus* status = nullptr); // luminance tag, cd/m2
// Of a display, or of a printer: its paper against its deepest black.
bool YKProfileGetContrastRatio(_YKUniString* path, double* ratio, RFStatus* status = nullptr);
_YKUniString* YKProfileGetCxfDataBuffer(_YKUniString* path, RFStatus* status = nullptr);
void YKProfileGetColorDataFromAtoB(_YKUniString* path, _YKColor*** deviceColors, _YKColor*** labColors, int* count,
                                   RFStatus* status = nullptr);
// A signature is four ASCII characters packed with the first in the highest byte: wtpt is
// 0x77747074.
int YKIsTagInProfile(_YKUniString* path, unsigned int signature, RFStatus* status = nullptr);
void YKDeviceProfileRelease(_YKDeviceProfile* profile);

// --- ICC profiles whose tags may be changed
_YKEditableICCProfile* YKEditableICCProfileFromPathCreate(_YKUniString* path, RFStatus* status = nullptr);
void YKEditableICCProfileRelease(_YKEditableICCProfile* profile);
// An XYZ tag may hold more than one triple, hence the array and its count.
void YKEditableICCProfileGetXYZTagValues(_YKEditableICCProfile* profile, unsigned int signature, _YKColor*** colors,
                                         int* count, RFStatus* status = nullptr);
void YKEditableICCProfileSetXYZTagValues(_YKEditableICCProfile* profile, unsigned int signature,
                                         _YKColor* const* colors, int count, RFStatus* status = nullptr);
// Saving takes its own path, so the edited profile can go to a new file beside the one it was
// opened from.
void YKEditableICCProfileSaveToPath(_YKEditableICCProfile* profile, _YKUniString* path, RFStatus* status = nullptr);

// --- Pictures and their profiles
void YKImageTransform(_YKUniString* source, _YKUniString* profile, _YKUniString* output, RFStatus* status = nullptr);
// Here the profile path is where the result goes; in YKImageEmbedProfile the same second place is
// an input.
void YKPixelMapExtractProfileFromImage(_YKUniString* image, _YKUniString* profile, RFStatus* status = nullptr);
void YKImageEmbedProfile(_YKUniString* image, _YKUniString* profile, _YKUniString* output, RFStatus* status = nullptr);

// --- Transforms. Intents as ICC numbers them: 0 perceptual, 1 relative, 2 saturation, 3 absolute colorimetric.
_YKTransform* YKTransformCreateHandleFromTwoProfiles(const char* sourcePath, const char* destinationPath, int intent,
                                                     RFStatus* status = nullptr);
// Don't pass a YKLinkGamutMapping as the intent: 0 is perceptual here but absolute there, and 3 is
// absolute here but perceptual there. Only 1, relative, means the same in both.
_YKTransform* YKTransformCreate(const YKProfileRef* profiles, int count, int intent, RFStatus* status = nullptr);
_YKColor* YKTransformDoTransform(_YKTransform* transform, _YKColor* color, RFStatus* status = nullptr);
void YKTransformRelease(_YKTransform* transform);
}
#pragma GCC visibility pop

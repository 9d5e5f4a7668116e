#pragma once

#include <refrax/types.h>

// How a link fits the colours of its source to its destination.
enum YKLinkGamutMapping {
    YK_LINK_ABSOLUTE = 0,
    YK_LINK_RELATIVE = 1,
    YK_LINK_BLACK_POINT = 2, // relative, with black-point compensation
    YK_LINK_PERCEPTUAL = 3,
};

// What decides between mixtures of the same colour.
enum YKLinkType {
    YK_LINK_NEW_BLACK = 0, // the black generation
    YK_LINK_KEEP_BLACK = 1,
    YK_LINK_SPECTRAL = 2,
};

// What becomes of the solid of a preserved ink.
enum YKSolidMapping {
    YK_SOLID_MANAGED = 1, // its tone follows the colour
    YK_SOLID_FULL = 2,
    YK_SOLID_TEXT = 3, // black only: its tints stay as they are, too, down to the tone range
};

#pragma GCC visibility push(default)
extern "C" {

// --- Device links. The "Target" setters of saturation, contrast and smoothing mean input 0, the source profile, the
// "Source" setters input 1; the data setters mean what they say.
YKProfileParamsRef YKLinkProfileParamsCreate(int destinationSpace, int sourceSpace, RFStatus* status = nullptr);
void YKLinkProfileParamsRelease(YKProfileParamsRef params);
void YKLinkProfileParamsSetProfileVersion(YKProfileParamsRef params, int version, RFStatus* status = nullptr);
void YKLinkProfileParamsSetGamutMapping(YKProfileParamsRef params, int mapping, RFStatus* status = nullptr);
void YKLinkProfileParamsSetTargetPerceptualSaturation(YKProfileParamsRef params, int value, RFStatus* status = nullptr);
void YKLinkProfileParamsSetTargetPerceptualContrast(YKProfileParamsRef params, int value, RFStatus* status = nullptr);
void YKLinkProfileParamsSetSourcePerceptualSaturation(YKProfileParamsRef params, int value, RFStatus* status = nullptr);
void YKLinkProfileParamsSetSourcePerceptualContrast(YKProfileParamsRef params, int value, RFStatus* status = nullptr);
void YKLinkProfileParamsSetSourceSmoothing(YKProfileParamsRef params, int value, RFStatus* status = nullptr);
void YKLinkProfileParamsSetTargetSmoothing(YKProfileParamsRef params, int value, RFStatus* status = nullptr);
void YKLinkProfileParamsSetInkLimit(YKProfileParamsRef params, double percent, RFStatus* status = nullptr);
void YKLinkProfileParamsSetPreserveColorWithSpreadAndMappingSettings(YKProfileParamsRef params, int component,
                                                                     double colorRange, double toneRange,
                                                                     int solidMapping, RFStatus* status = nullptr);
void YKLinkProfileParamsSetTableDimensions(YKProfileParamsRef params, int gridPoints, RFStatus* status = nullptr);
void YKLinkProfileParamsSetLinkType(YKProfileParamsRef params, int type, RFStatus* status = nullptr);
void YKLinkProfileParamsSetBlackGeneration(YKProfileParamsRef params, _YKBlackGeneration* black,
                                           RFStatus* status = nullptr);
void YKLinkProfileParamsSetSourceData(YKProfileParamsRef params, _YKColor* const* targets, _YKColor* const* measured,
                                      int count, RFStatus* status = nullptr);
void YKLinkProfileParamsSetTargetData(YKProfileParamsRef params, _YKColor* const* targets, _YKColor* const* measured,
                                      int count, RFStatus* status = nullptr);
_YKDeviceProfile* YKLinkProfileCreateAdv(YKProfileParamsRef params, _YKUniString* path, _YKNameValueMap* metadata,
                                         _YKProgressControlHandle* progress, RFStatus* status = nullptr);

_YKLink* YKLinkOpen(_YKUniString* path, RFStatus* status = nullptr);
void YKLinkClose(_YKLink* link, RFStatus* status = nullptr);
int YKGetLinkInputColorSpace(_YKLink* link);
int YKGetLinkOutputColorSpace(_YKLink* link);
bool YKGetLinkInputCurve(_YKLink* link, const double** values, int* length, RFStatus* status = nullptr);
bool YKGetLinkRenderedData(_YKLink* link, const double** values, int* length, int* gridPoints,
                           RFStatus* status = nullptr);
}
#pragma GCC visibility pop

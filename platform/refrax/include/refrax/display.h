#pragma once

#include <refrax/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- Displays. The display id, which other functions call its index, is the index in the first list, 0 for the primary
// one. It stays the same display's as long as the process lives: one that comes later gets a number that none has had.
_YKDisplayInfo** YKGetDisplayList(int* count, RFStatus* status, int reserved);
void YKDisplayInfoListRelease(_YKDisplayInfo** displays, int count);
_YKUniString* YKDisplayInfoGetDisplayName(_YKDisplayInfo* display, RFStatus* status = nullptr);
int YKDisplayInfoGetDisplayId(_YKDisplayInfo* display, RFStatus* status = nullptr);
_YKUniString* YKDisplayInfoGetSerialNumberCopy(_YKDisplayInfo* display, RFStatus* status = nullptr);
_YKUniString* YKDisplayInfoGetManufacturerId(_YKDisplayInfo* display, RFStatus* status = nullptr);
_YKUniString* YKDisplayInfoGetDisplayHardwareId(_YKDisplayInfo* display, RFStatus* status = nullptr);
bool YKDisplayInfoGetIsPrimary(_YKDisplayInfo* display, RFStatus* status = nullptr);
bool YKDisplayInfoGetIsAppleDisplay(_YKDisplayInfo* display, RFStatus* status = nullptr);
int YKDisplayInfoGetFrequency(_YKDisplayInfo* display, RFStatus* status = nullptr);
// The window system's name of the screen that a display is, and where the screen begins on the desktop.
_YKUniString* YKDisplayGetScreen(int displayIndex, int* left, int* top, RFStatus* status = nullptr);
// The other way round: by the name; where desktops make names up, by the place. -1 for none.
int YKDisplayGetIndexOnScreen(const char* name, int left, int top, RFStatus* status = nullptr);
// Whether an event of the X server, of any kind, tells that outputs or what hangs on them have changed.
bool YKDisplayIsChange(const void* event);
// Whether it tells that somebody has published another profile for a display.
bool YKDisplayIsProfileChange(const void* event);
_YKUniString* YKDisplayProfileGetPathWithMonitorIndex(int displayIndex, RFStatus* status = nullptr);
void YKInstallActivateDisplayProfile(_YKUniString* profilePath, int displayIndex, RFStatus* status = nullptr);
// Whether a profile of that file name, once installed, would replace that of another display, connected or not. A
// negative index stands for a profile that no display gets.
bool YKDisplayProfileIsAnothers(_YKUniString* profilePath, int displayIndex, RFStatus* status = nullptr);
// Three ramps of 256 values: red, green, blue.
void YKSetLUTs(int displayIndex, const unsigned short* values, int count, RFStatus* status = nullptr);
void YKGetLUTs(int displayIndex, unsigned short* values, int* count, RFStatus* status = nullptr);
// Loads the table of a display's profile again if something has straightened it. Any other one stays, and so does that
// of a display that is being measured.
void YKLoadLostLUTs(int displayIndex, RFStatus* status = nullptr);
// For measuring: the display gets a linear table and keeps the profile that is assigned to it. The table that it had
// comes back on request, unless a profile was installed since. If the program is killed or the display is switched off
// before that, it comes back with the next list of displays.
void YKSetLUTsAside(int displayIndex, RFStatus* status = nullptr);
void YKPutBackLUTs(RFStatus* status = nullptr);
// Whether a display that is being measured still has the table that it was given last. If another program has loaded
// one of its own, it is loaded again.
bool YKKeepLUTs(int displayIndex, RFStatus* status = nullptr);
void YKProfileExtractLutData(_YKUniString* profilePath, unsigned short* values, int* count, RFStatus* status = nullptr);
void YKProfileExtractDisplayLutData(_YKUniString* profilePath, unsigned short* values, int* count,
                                    RFStatus* status = nullptr);
void* YKDisplayProfileMatchDisplaysCreate(_YKUniString* source, _YKUniString* const* displays, int count,
                                          _YKUniString* output, RFStatus* status = nullptr);

// --- Display profile parameters
YKProfileParamsRef YKProfileDisplayParamsCreate(RFStatus* status = nullptr);
void YKProfileDisplayParamsRelease(YKProfileParamsRef params);
void YKProfileDisplayParamsSetAmbient(YKProfileParamsRef params, double lux, RFStatus* status = nullptr);
double YKProfileDisplayParamsGetAmbient(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetUseCIECAM02(YKProfileParamsRef params, bool use, RFStatus* status = nullptr);
bool YKProfileDisplayParamsGetUseCIECAM02(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetLuminanceType(YKProfileParamsRef params, int type, RFStatus* status = nullptr);
int YKProfileDisplayParamsGetLuminanceType(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetTargetLuminosity(YKProfileParamsRef params, double luminance, RFStatus* status = nullptr);
double YKProfileDisplayParamsGetTargetLuminosity(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetHitTargetLuminosity(YKProfileParamsRef params, bool hit, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetMeasuredLuminance(YKProfileParamsRef params, _YKUniString* file, _YKColor* color,
                                                double luminance, RFStatus* status = nullptr);
void YKProfileDisplayParamsGetMeasuredLuminance(YKProfileParamsRef params, _YKUniString** file, _YKColor** color,
                                                double* luminance, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetContrastRatio(YKProfileParamsRef params, double ratio, RFStatus* status = nullptr);
double YKProfileDisplayParamsGetContrastRatio(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetBlackLuminance(YKProfileParamsRef params, double luminance, RFStatus* status = nullptr);
double YKProfileDisplayParamsGetBlackLuminance(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetWhitePointDaylightTemp(YKProfileParamsRef params, double kelvin,
                                                     RFStatus* status = nullptr);
double YKProfileDisplayParamsGetWhitePointDaylightTemp(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetWhiteYxy(YKProfileParamsRef params, double Y, double x, double y, int type,
                                       RFStatus* status = nullptr);
void YKProfileDisplayParamsGetWhiteYxy(YKProfileParamsRef params, double* Y, double* x, double* y,
                                       RFStatus* status = nullptr);
void YKProfileDisplayParamsSetWhiteYupvp(YKProfileParamsRef params, double Y, double u, double v,
                                         RFStatus* status = nullptr);
void YKProfileDisplayParamsGetWhiteYupvp(YKProfileParamsRef params, double* Y, double* u, double* v,
                                         RFStatus* status = nullptr);
void YKProfileDisplayParamsSetWhitePointCIEIlluminant(YKProfileParamsRef params, int illuminant,
                                                      RFStatus* status = nullptr);
int YKProfileDisplayParamsGetWhitePointCIEIlluminant(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetNativeWhitePoint(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetMeasuredWhitePoint(YKProfileParamsRef params, _YKUniString* file, _YKColor* color,
                                                 RFStatus* status = nullptr);
void YKProfileDisplayParamsGetMeasuredWhitePoint(YKProfileParamsRef params, _YKUniString** file, _YKColor** color,
                                                 RFStatus* status = nullptr);
int YKProfileDisplayParamsGetWhitePointType(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetGamma(YKProfileParamsRef params, double gamma, RFStatus* status = nullptr);
double YKProfileDisplayParamsGetGamma(YKProfileParamsRef params, RFStatus* status = nullptr);
// (a x + b)^g + c for x >= d
void YKProfileDisplayParamsSetCustomGamma(YKProfileParamsRef params, double g, double a, double b, double c, double d,
                                          RFStatus* status = nullptr);
void YKProfileDisplayParamsGetCustomGamma(YKProfileParamsRef params, double* g, double* a, double* b, double* c,
                                          double* d, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetSRGBGamma(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetNativeGamma(YKProfileParamsRef params, RFStatus* status = nullptr);
int YKProfileDisplayParamsGetGammaType(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetNumInitialPatchSet(YKProfileParamsRef params, int steps, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetNumIterativeGridPoints(YKProfileParamsRef params, int points, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetProfileVersion(YKProfileParamsRef params, int version, RFStatus* status = nullptr);
int YKProfileDisplayParamsGetProfileVersion(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetChromaticAdaptation(YKProfileParamsRef params, int adaptation,
                                                  RFStatus* status = nullptr);
int YKProfileDisplayParamsGetChromaticAdaptation(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetProfileType(YKProfileParamsRef params, int type, RFStatus* status = nullptr);
int YKProfileDisplayParamsGetProfileType(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetDisplayType(YKProfileParamsRef params, int type, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetHasInternalLUTs(YKProfileParamsRef params, bool has, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetApplyLinearVideoLuts(YKProfileParamsRef params, bool linear, RFStatus* status = nullptr);
bool YKProfileDisplayParamsGetApplyLinearVideoLuts(YKProfileParamsRef params, RFStatus* status = nullptr);
// The parameters keep the map itself: entries added later are seen.
void YKProfileDisplayParamsSetCustomAttributes(YKProfileParamsRef params, _YKNameValueMap* map,
                                               RFStatus* status = nullptr);
_YKNameValueMap* YKProfileDisplayParamsGetCustomAttributes(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetDictTagMap(YKProfileParamsRef params, _YKNameValueMap* map, RFStatus* status = nullptr);
void YKProfileDisplayParamsSetWrite_mmod_Tag(YKProfileParamsRef params, bool write, RFStatus* status = nullptr);
void YKGet_mmod_TagInfo(int displayIndex, int* manufacturer, int* model, int* serial, int* date,
                        RFStatus* status = nullptr);
void YKProfileDisplayParamsSet_mmod_TagInfo(YKProfileParamsRef params, int manufacturer, int model, int serial,
                                            int date, RFStatus* status = nullptr);

// --- Profiling a display. Most functions answer their status.
_YKDisplayProfileObject* YKDisplayProfileObjectRefCreate(YKProfileParamsRef params, RFStatus* error);
RFStatus YKDisplayProfileObjectModifyParameters(_YKDisplayProfileObject* object, YKProfileParamsRef params);
_YKColor** YKDisplayProfileObjectGetTargetPreview(_YKDisplayProfileObject* object, int* count, bool secondSet,
                                                  RFStatus* error);
_YKColor** YKDisplayProfileObjectGetTargetForColors(_YKDisplayProfileObject* object, _YKColor* const* labColors,
                                                    int count, RFStatus* error);
RFStatus YKDisplayProfileObjectGetTargetLuminance(_YKDisplayProfileObject* object, double wanted, double* reachable);
RFStatus YKDiplayProfileObjectSetPatches(_YKDisplayProfileObject* object, _YKColor* const* targets,
                                         _YKColor* const* measurements, int count);
RFStatus YKDiplayProfileObjectAddFlareMeasurements(_YKDisplayProfileObject* object, _YKColor* const* measurements,
                                                   int count, double ambientLux);
// A few wrong readings are passed by. What no one display can have shown is refused: status 80, or 127 to 130 for
// white.
RFStatus YKDiplayProfileObjectBuildProfile(_YKDisplayProfileObject* object);
RFStatus YKDisplayProfileObjectSaveProfile(_YKDisplayProfileObject* object, _YKUniString* cxfText, _YKUniString* path);
void YKDisplayProfileObjectRefRelease(_YKDisplayProfileObject* object);
}
#pragma GCC visibility pop

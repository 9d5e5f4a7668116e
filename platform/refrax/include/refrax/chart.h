/*
 * Declares a C interface for laying out pages of colour patches and for creating the sets of
 * patches to put on them. The first part centres on a generator: it is created from colours,
 * adjusted through setters, asked for the resulting layout, drawn or saved page by page, and
 * released. The second part needs no generator and returns arrays of colours, mostly with their
 * length in an out parameter. Nearly all functions take an optional status as their last argument.
 * The default arguments make this a header for C++ callers, though the exported names are plain C.
 */
#pragma once

#include <refrax/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- Pages of patches. Lengths are centimetres, pages count from 1.
_YKTestChartGenerator* YKTestChartGeneratorCreate(_YKColor* const* colors, int count, RFStatus* status = nullptr);
// Ends the life of what YKTestChartGeneratorCreate returned. Drawing and saving pages take the
// generator too, so release it after the last of them. There is no status to tell of a failure.
void YKTestChartGeneratorRelease(_YKTestChartGenerator* generator);
void YKTestChartGeneratorSetTestChartName(_YKTestChartGenerator* generator, _YKUniString* name,
                                          RFStatus* status = nullptr);
void YKTestChartGeneratorSetCopyrightString(_YKTestChartGenerator* generator, _YKUniString* text,
                                            RFStatus* status = nullptr);
void YKTestChartGeneratorSetInfoFormat(_YKTestChartGenerator* generator, _YKUniString* format,
                                       RFStatus* status = nullptr);
void YKTestChartGeneratorSetInstrumentLayoutType(_YKTestChartGenerator* generator, int type,
                                                 RFStatus* status = nullptr);
void YKTestChartGeneratorSetPaperOrientation(_YKTestChartGenerator* generator, int orientation,
                                             RFStatus* status = nullptr);
void YKTestChartGeneratorSetPaperFormat(_YKTestChartGenerator* generator, int format, RFStatus* status = nullptr);
// Centimetres here as well: an upright A4 sheet is 21.0 by 29.7, whereas 210 by 297 would be more
// than two metres wide.
void YKTestChartGeneratorSetPageDimensions(_YKTestChartGenerator* generator, double width, double height,
                                           RFStatus* status = nullptr);
// Mind the order: top, bottom, left, right. The matching getter has left in second place, and as
// all four are doubles, the compiler won't notice a mix-up.
void YKTestChartGeneratorSetPrintMargins(_YKTestChartGenerator* generator, double top, double bottom, double left,
                                         double right, RFStatus* status = nullptr);
void YKTestChartGeneratorSetDSCATightMargins(_YKTestChartGenerator* generator, bool tight, RFStatus* status = nullptr);
void YKTestChartGeneratorSetDSCABarcode(_YKTestChartGenerator* generator, bool barcode, RFStatus* status = nullptr);
void YKTestChartGeneratorSetPatchWidthPercent(_YKTestChartGenerator* generator, double percent,
                                              RFStatus* status = nullptr);
void YKTestChartGeneratorSetPatchHeightPercent(_YKTestChartGenerator* generator, double percent,
                                               RFStatus* status = nullptr);
// Whole percents, unlike the patch width and height: 12.5 would arrive as 12. The name lacks the
// "Test" of its neighbours, and callers link to it as it stands.
void YKChartGeneratorSetHeaderEdgePercent(_YKTestChartGenerator* generator, int percent, RFStatus* status = nullptr);
// One count serves both arrays, so they must be equally long, with the name and the Lab colour of
// an ink at the same index.
void YKChartGenerationSetNChannelsColorValues(_YKTestChartGenerator* generator, _YKUniString* const* inkNames,
                                              _YKColor* const* labColors, int count, RFStatus* status = nullptr);
void YKChartGeneratorSetGamutWarning(_YKTestChartGenerator* generator, const int* warnings, int count,
                                     RFStatus* status = nullptr);
// In this and the following getters the result takes up the return value, so a status is the only
// separate place for an error. Pass one wherever a plain number could be mistaken for a valid
// layout.
int YKTestChartGeneratorGetNumberPatchColumns(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
int YKTestChartGeneratorGetNumberPatchRows(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
int YKTestChartGeneratorGetMaximumNumberPatchRows(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
int YKTestChartGeneratorGetNumberOfPages(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetAbsolutePaperWidth(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetAbsolutePaperHeight(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetPrintablePaperWidth(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetPrintablePaperHeight(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
// Fills top, left, bottom, right, which isn't the order of the setter. Margins set as 1, 2, 3, 4
// belong to top, bottom, left, right, so a caller who names the variables in that order here swaps
// bottom and left.
void YKTestChartGeneratorGetPrintMargins(_YKTestChartGenerator* generator, double* top, double* left, double* bottom,
                                         double* right, RFStatus* status = nullptr);
// An int code, unlike the lengths around it, which are doubles in centimetres.
int YKTestChartGeneratorGetDimensionsUnit(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
int YKTestChartGeneratorGetPaperOrientation(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetMaximumPatchWidth(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetMinimalPatchWidth(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetMaximumPatchHeight(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetMinimalPatchHeight(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetPatchWidthPercent(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetPatchHeightPercent(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetPatchWidthAbsolute(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetPatchHeightAbsolute(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetMaximumHeaderEdgeSize(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetMinimumHeaderEdgeSize(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
double YKTestChartGeneratorGetHeaderEdgeAbsolute(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
int YKChartGeneratorGetHeaderEdgePercent(_YKTestChartGenerator* generator, RFStatus* status = nullptr);
_YKNameValueMap* YKChartGenerationGetFeedraTestChartInfo(_YKTestChartGenerator* generator, RFStatus* status = nullptr);

// A page as pixels: 0xffRRGGBB in sRGB
struct YKTestChartImage {
    // Step from row to row by bytesPerLine, not by width: pixel x of row y lies y * bytesPerLine +
    // 4 * x bytes from the start. With 416 bytes per line, pixel 10 of row 2 is at byte 872.
    int width, height, bytesPerLine;
    unsigned int* pixels;
};
// Pages count from 1, so a loop over them runs up to and including the number of pages. Despite
// its name, the result is the struct above and no Windows handle; give it back through
// YKTestChartHBITMAPRelease.
YKTestChartImage* YKTestChartHBITMAPCreate(_YKTestChartGenerator* generator, int page, int width, int height,
                                           RFStatus* status = nullptr);
void YKTestChartHBITMAPRelease(YKTestChartImage* image);
// type: 0 TIFF, 1 PDF, 2 EPS. The number of files written.
int YKTestChartSaveBitmapFilesAs(_YKTestChartGenerator* generator, _YKUniString* path, int type,
                                 RFStatus* status = nullptr);

// --- Sets of patches. RGB values and ink percentages are whole numbers, and the same call gives the same set.
// Target types: 0 and 5 to 9 CMYK of fixed sizes, 1 to 4 RGB of fixed sizes, 10 ECI 2002, 11 IT8.7/3, 12 IT8.7/4; of
// any size from 50 to 6000: 13 to 16 CMYK and one to four more inks, 17 CMYK, 18 RGB. The ink limit binds neither RGB
// nor the published charts. Dark/light ratio: 0 favours the darks, 50 neither, 100 the lights.
_YKColor** YKChartCreate(int targetType, _YKInkLimit* limit, int* count, RFStatus* status = nullptr);
// wantedCount goes in and count comes out. The wish matters for types 13 to 18, whose size is
// free: type 18 with 500 asks for 500 RGB patches. The other types have a size of their own.
// YKChartCreate has no such parameter.
_YKColor** YKChartCreateAdv(int targetType, _YKInkLimit* limit, _YKColor* const* extraInks, int extraCount,
                            int reserved, double darkLightRatio, int wantedCount, int* count,
                            RFStatus* status = nullptr);
// Not just the previous call with more at its end: reserved is missing, so darkLightRatio follows
// extraCount directly. targets and spectra share measuredCount, one spectrum to each target.
_YKColor** YKChartCreateAdvWithLinearization(int targetType, _YKInkLimit* limit, _YKColor* const* extraInks,
                                             int extraCount, double darkLightRatio, int wantedCount, int* count,
                                             _YKColor* const* targets, _YKColor* const* spectra, int measuredCount,
                                             RFStatus* status = nullptr);
_YKColor** YKLinearizationPatchesCreate(int colorSpace, int steps, int* count, RFStatus* status = nullptr);
// Takes no choices, so by the rule above it gives the same set every time.
_YKColor** YKColorCorrectionValuesLabCreate(int* count, RFStatus* status = nullptr);
// rgb: 1 for RGB, 0 for CMYK
_YKColor** YKOptimizedTargetCreate(int rgb, _YKColor* const* labColors, int labCount, _YKColor* const* targets,
                                   _YKColor* const* spectra, int measuredCount, int* count, _YKBlackGeneration* black,
                                   RFStatus* status = nullptr);
// Here count is passed by value and only goes in, whereas its neighbours report their number
// through a pointer of that name.
_YKColor** YKOptimizedTargetCreateFromProfile(_YKUniString* profile, int count, RFStatus* status = nullptr);
// labCount belongs to labColors, while count is written by the call.
_YKColor** YKSpotClusterCreateSpecifiedCount(_YKUniString* profile, _YKUniString* labProfile,
                                             _YKColor* const* labColors, int labCount, int* count, int size,
                                             RFStatus* status = nullptr);
// Takes no handle, so the limit isn't tied to one image or caller. Set it before extracting.
void YKSetMaximumColorCountForImageExtraction(int count);
// lab comes without a length, so the function can't learn from its arguments how much room there
// is. The caller has to provide enough.
void YKExtractColorsFromImage(_YKUniString* image, double* lab, RFStatus* status = nullptr);
}
#pragma GCC visibility pop

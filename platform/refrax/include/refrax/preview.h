/*
 * Keeps pictures as bytes, shows how they would print, and describes the gamut of a profile as a
 * triangle mesh. A preview transform is created from profiles and a picture; applying it takes the
 * separation settings and a separate output picture, so one transform can serve several settings.
 * The gamut boundary stands apart from the pictures: it is extracted from a profile, then read by
 * index or asked about single colours.
 */
#pragma once

#include <refrax/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- Pictures in memory, one byte per sample
_YKRefraxImage* YKRefraxImageCreateFromFile(_YKUniString* path, int reserved, RFStatus* status = nullptr);
_YKRefraxImage* YKRefraxImageCreateAndSetup(int width, int height, int samplesPerPixel, int colorSpace, int reserved,
                                            RFStatus* status = nullptr);
void YKRefraxImageClear(_YKRefraxImage* image);
int YKRefraxImageGetWidth(_YKRefraxImage* image);
int YKRefraxImageGetHeight(_YKRefraxImage* image);
int YKRefraxImageGetSamplesPerPixel(_YKRefraxImage* image);
int YKRefraxImageGetColorSpace(_YKRefraxImage* image);
int YKRefraxImageGetICCProfileSize(_YKRefraxImage* image);
// Height comes before width, the reverse of YKRefraxImageCreateAndSetup, and both are int, so a
// swap compiles. A picture 640 wide and 480 high is asked for as reserved, 480, 640.
void YKRefraxImageResize(_YKRefraxImage* image, int reserved, int height, int width);
// A row 640 pixels wide with 4 samples per pixel holds 2560 bytes of samples. Ask for the pointer
// of each row rather than stepping on from the last, since no distance between rows is promised
// here.
unsigned char* YKRefraxImageGetRowPointer(_YKRefraxImage* image, int row);
void YKRefraxImageSaveAsTiff(_YKRefraxImage* image, _YKUniString* path, RFStatus* status = nullptr);

// --- How a picture will print under given separation settings
_YKPrintPreviewTransform* YKGetPrintPreviewTransformPerceptualCMYKWithRefraxImage(_YKUniString* labProfile,
                                                                                  _YKUniString* cmykProfile,
                                                                                  _YKRefraxImage* picture,
                                                                                  RFStatus* status = nullptr);
_YKPrintPreviewTransform* YKGetPrintPreviewTransformPerceptualLabWithRefraxImage(_YKUniString* labProfile,
                                                                                 _YKRefraxImage* picture,
                                                                                 RFStatus* status = nullptr);
// The one count covers both K and L, which together are the points of a black curve.
void YKApplyPrintPreviewWithRefraxImage(_YKPrintPreviewTransform* transform, _YKRefraxImage* picture,
                                        _YKRefraxImage* output, int blackType, int blackCurveType, int reserved,
                                        double inkLimit, double saturation, double contrast, double neutralizeGray,
                                        double blackWidth, int count, const double* K, const double* L,
                                        RFStatus* status = nullptr);
void YKPrintPreviewTransformRelease(_YKPrintPreviewTransform* transform);

// --- Gamut boundaries: closed triangle meshes in Lab, wound clockwise as seen from outside
_YKGamutBoundary3D* YKExtractGamutBoundary3DFromProfile(_YKUniString* path, int intent, int mesh,
                                                        RFStatus* status = nullptr);
int YKGetNumberOfGamutBoundaryVertices(_YKGamutBoundary3D* boundary);
// Being closed, the mesh has three edges per face, each shared by two faces. For a single surface
// without handles that makes 2 * vertices - 4 faces: 8 vertices go with 12 faces.
int YKGetNumberOfGamutBoundaryFaces(_YKGamutBoundary3D* boundary);
bool YKGetGamutBoundaryVertex(_YKGamutBoundary3D* boundary, int index, _YKColor** color);
// The three numbers are vertex indices for YKGetGamutBoundaryVertex. Because of the winding, the
// cross product (b - a) x (c - a) points inwards in right-handed axes; swap two indices for a
// renderer that expects outward normals.
bool YKGetGamutBoundaryFaceIDs(_YKGamutBoundary3D* boundary, int index, int vertices[3]);
bool YKColorInGamut(_YKGamutBoundary3D* boundary, _YKColor* lab);
void YKGamutBoundary3DRelease(_YKGamutBoundary3D* boundary);
}
#pragma GCC visibility pop

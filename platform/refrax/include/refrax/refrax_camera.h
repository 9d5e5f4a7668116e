#pragma once

#include <refrax/types.h>

// Finding a colour target in a picture: the library RefraxDigitalCamera.

struct _YKCropMarkCoordinates;

#pragma GCC visibility push(default)
extern "C" {
// The outer corners of the patches, named as on the upright chart however it lies in the picture.
// Status 14: no target found, 79: overexposed, 80: picture unusable
_YKCropMarkCoordinates* YKTargetRecognitionAutoCropping(_YKUniString* image, _YKCropMarkCoordinates* reference,
                                                        RFStatus* status = nullptr);
// Four corners as pairs (x, y), in any order
_YKCropMarkCoordinates* YKCoordinatesCreate(const double* corner1, const double* corner2, const double* corner3,
                                            const double* corner4);
const double* YKCoordinatesGetTopLeft(_YKCropMarkCoordinates* coordinates, RFStatus* status = nullptr);
const double* YKCoordinatesGetTopRight(_YKCropMarkCoordinates* coordinates, RFStatus* status = nullptr);
const double* YKCoordinatesGetBottomRight(_YKCropMarkCoordinates* coordinates, RFStatus* status = nullptr);
const double* YKCoordinatesGetBottomLeft(_YKCropMarkCoordinates* coordinates, RFStatus* status = nullptr);
void YKCoordinatesRelease(_YKCropMarkCoordinates* coordinates);
}
#pragma GCC visibility pop

#pragma once

#include <refrax/types.h>

#include <cstddef>

#pragma GCC visibility push(default)
extern "C" {

// Colours. A spectral colour of 36 values runs from 380 to 730 nm, one of 31 from 400 to 700, one of 41 from 380 to
// 780.
_YKColor* YKColorCreate(const double* coordinates, int count, int colorSpace, int reserved, RFStatus* status = nullptr);
_YKColor* YKColorCopy(_YKColor* color, RFStatus* status = nullptr);
void YKColorRelease(_YKColor* color);
int YKColorGetColorSpace(_YKColor* color, RFStatus* status = nullptr);
int YKColorGetNumberOfCoordinates(_YKColor* color, RFStatus* status = nullptr);
void YKColorGetCoordinates(_YKColor* color, double* coordinates, RFStatus* status = nullptr);
// Leaves the outs alone when the colour is no spectrum.
void YKColorGetSpectralParams(_YKColor* color, double* first, double* last, double* interval,
                              RFStatus* status = nullptr);
bool YKColorSpaceCoordinateCount(int colorSpace, int* count);
// The colour takes the map over. Releasing an attached map detaches it.
void YKColorAddUserMap(_YKColor* color, _YKUniString* name, _YKNameValueMap* map, RFStatus* status = nullptr);
_YKNameValueMap* YKColorGetUserMap(_YKColor* color, _YKUniString* name, RFStatus* status = nullptr); // borrowed
void YKColorSetWhitePoint(_YKColor* color, const double xyz[3], RFStatus* status = nullptr);
void YKColorSetEmmisive(_YKColor* color, bool emissive, RFStatus* status = nullptr);

// Colours as bytes, for drag and drop. The lengths inside are checked against the buffer.
_YKColor* YKColorCreateWithData(const void* bytes, std::size_t length, RFStatus* status = nullptr);
_YKColor** YKColorArrayCreateWithData(const void* bytes, std::size_t length, int* count, RFStatus* status = nullptr);
// A malloc'ed block of *length bytes, which the caller frees.
void* YKColorArrayCopyData(_YKColor* const* colors, int count, std::size_t* length, RFStatus* status = nullptr);

// An array of colours is one malloc'ed block of separate colours: release it here, or release each and free it.
void YKReleaseChart(_YKColor** colors, int count);
}

#pragma GCC visibility pop

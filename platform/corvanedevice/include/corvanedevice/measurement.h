#pragma once

#include <corvanedevice/types.h>

#pragma GCC visibility push(default)
extern "C" {

// A set holds measurements, a measurement the representations of one colour: "XYZ", "Lab", "yxY", "Spectral", "LUX".
YKMeasurementSetRef YKMeasurementSetCreate();
void YKMeasurementSetAddMeasurement(YKMeasurementSetRef set, YKMeasurementRef measurement);
YKIndex YKMeasurementSetGetCount(YKMeasurementSetRef set);
YKMeasurementRef YKMeasurementSetGetMeasurementAtIndex(YKMeasurementSetRef set, YKIndex index);

YKMeasurementRef YKMeasurementCreate();
void YKMeasurementSetMode(YKMeasurementRef measurement, YKStringRef mode);
YKStringRef YKMeasurementGetMode(YKMeasurementRef measurement); // Reflective, OBC, Emissive, Ambient or Unknown
void YKMeasurementAddColor(YKMeasurementRef measurement, YKMeasurementColorRef color);
YKIndex YKMeasurementGetColorCount(YKMeasurementRef measurement);
YKMeasurementColorRef YKMeasurementGetColorAtIndex(YKMeasurementRef measurement, YKIndex index);
YKMeasurementColorRef YKMeasurementGetColorForColorSpace(YKMeasurementRef measurement, YKStringRef colorSpace);
YKArrayRef YKMeasurementCopyColorSpaces(YKMeasurementRef measurement); // one name per representation
YKArrayRef YKMeasurementCopyColorValuesForColorSpace(YKMeasurementRef measurement, YKStringRef colorSpace);

YKMeasurementColorRef YKMeasurementColorCreate();
void YKMeasurementColorSetColorSpace(YKMeasurementColorRef color, YKStringRef colorSpace);
YKStringRef YKMeasurementColorGetColorSpace(YKMeasurementColorRef color);
void YKMeasurementColorSetValues(YKMeasurementColorRef color, YKArrayRef values); // numeric texts
YKArrayRef YKMeasurementColorCopyValues(YKMeasurementColorRef color);
YKIndex YKMeasurementColorGetNumberOfValues(YKMeasurementColorRef color);
bool YKMeasurementColorGetDoubleValues(YKMeasurementColorRef color, double* values, YKIndex count);
void YKMeasurementColorSetAttribute(YKMeasurementColorRef color, YKStringRef key, YKStringRef value);
YKStringRef YKMeasurementColorGetAttribute(YKMeasurementColorRef color, YKStringRef key);
// First and last wavelength as texts; null for a representation without "Range".
YKArrayRef YKMeasurementColorCopySpectralRange(YKMeasurementColorRef color);
}
#pragma GCC visibility pop

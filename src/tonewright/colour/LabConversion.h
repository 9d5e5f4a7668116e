#pragma once

#include "colour/EngineHandles.h"
#include "vocabulary/ColorTypes.h"

#include <refrax/science.h>

struct ViewingLight;

// The engine's ways from a colour to L*a*b* that several colour values share. Failures are logged in the name of the
// class; without a name they are silent.
namespace YKCT {

class ColorValue;
class LabColorValue;
class XYZColorValue;

// Against the white of an illuminant.
bool convertToLab(_YKColor* color, YKIlluminantType illuminant, YKObserverType observer, LabColorValue& lab,
                  const char* className);
// A sample seen under the user's viewing light, adapted to D50.
bool convertToLab(const EngineColor& color, const ViewingLight& lighting, ChromaticAdaptationType adaptation,
                  LabColorValue& lab, const char* className);
// A display measurement against the luminance and the adaptation matrix of the display's profile.
bool convertDisplayMeasurementToLab(ColorValue& measurement, XYZColorValue& white,
                                    const QVector<double>& adaptationMatrix, LabColorValue& lab);

} // namespace YKCT

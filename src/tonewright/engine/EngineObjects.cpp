/*
 * Gives each kind of engine object its matching release function, chosen by overload on the
 * pointer's type, so that one deleter serves every EngineObject<T>. unique_ptr calls a deleter
 * only for a pointer that isn't null, so the overloads make no test.
 */
#include "engine/EngineObjects.h"

#include <refrax/colour.h>
#include <refrax/cxf3.h>
#include <refrax/preview.h>
#include <refrax/printer.h>
#include <refrax/profile.h>

void EngineObjectRelease::operator()(_YKInkLimit* limit) const {
    YKInkLimitRelease(limit);
}
void EngineObjectRelease::operator()(_YKBlackGeneration* black) const {
    YKBlackGenerationRelease(black);
}
void EngineObjectRelease::operator()(_YKInkGeneration* ink) const {
    YKInkGenerationRelease(ink);
}
void EngineObjectRelease::operator()(_YKProfileOBCParams* obc) const {
    YKProfileOBCParamsRelease(obc);
}
void EngineObjectRelease::operator()(_YKCxf3ProcessFileParams* process) const {
    YKCxf3ProcessFileParamsRelease(process);
}
void EngineObjectRelease::operator()(_YKDeviceProfile* profile) const {
    YKDeviceProfileRelease(profile);
}
void EngineObjectRelease::operator()(_YKGamutBoundary3D* boundary) const {
    YKGamutBoundary3DRelease(boundary);
}
void EngineObjectRelease::operator()(_YKRefraxImage* image) const {
    YKRefraxImageClear(image);
}
void EngineObjectRelease::operator()(_YKPrintPreviewTransform* transform) const {
    YKPrintPreviewTransformRelease(transform);
}

// Runs for an array that was never filled as well, with null and 0.
EngineColorArray::~EngineColorArray() {
    YKReleaseChart(colors, count);
}

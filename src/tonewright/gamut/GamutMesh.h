#pragma once

#include "gamut/UT.h"

#include <QList>

namespace YKCT {
class Patch;
}

// Points, with or without triangles between them. Empty where there is nothing to show.
struct GamutMesh {
    std::vector<UT::FLOAT_XYZ> vertices;
    std::vector<UT::tagTRIANGLE> triangles;

    // The surface of all colours that the profile's device can show.
    static GamutMesh ofProfile(const QString& path);
    // The colours measured in condition M2. Nothing when one is missing.
    static GamutMesh ofMeasurements(const QList<YKCT::Patch>& patches);
};

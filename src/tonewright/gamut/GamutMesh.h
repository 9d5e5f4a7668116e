#pragma once

#include "colour/Patch.h"
#include "gamut/UT.h"

#include <QList>

#include <memory>

class QString;

// Points, with or without triangles, on their way into a GamutDescription. Without a result the counts are -1.
struct GamutMesh {
    std::unique_ptr<UT::FLOAT_XYZ[]> vertices;
    int vertexCount = -1;
    std::unique_ptr<UT::tagTRIANGLE[]> triangles;
    int triangleCount = -1;

    // The surface of all colours that the profile's device can show.
    static GamutMesh ofProfile(const QString& path);
    // The colours measured in condition M2. Nothing when one is missing.
    static GamutMesh ofMeasurements(const QList<YKCT::Patch>& patches);

    // The arrays belong to the caller from then on.
    void handOut(UT::FLOAT_XYZ** vertexArray, int* vertexArrayCount);
    void handOut(UT::FLOAT_XYZ** vertexArray, UT::tagTRIANGLE** triangleArray, int* vertexArrayCount,
                 int* triangleArrayCount);
};

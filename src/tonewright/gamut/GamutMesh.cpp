/*
 * Fetches the geometry of a gamut, either from the colour engine's boundary of a profile or from
 * the measured colours of patches. Both ways place colours through pointOf and give up the whole
 * mesh at the first failure, so callers get no partial body.
 */
#include "gamut/GamutMesh.h"

#include "colour/EngineHandles.h"
#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/Patch.h"
#include "engine/EngineObjects.h"

#include <refrax/colour.h>
#include <refrax/preview.h>

#include <algorithm>

namespace {

constexpr int WithMesh = 1;

// a* becomes x, b* becomes y and L* becomes z: L* 50, a* 10, b* -20 lies at (10, -20, 50). The
// painting relies on this order.
UT::FLOAT_XYZ pointOf(double L, double a, double b) {
    return {float(a), float(b), float(L)};
}

} // namespace

GamutMesh GamutMesh::ofProfile(const QString& path) {
    RFStatus status = YK_OK;
    const EngineObject<_YKGamutBoundary3D> boundary(
        YKExtractGamutBoundary3DFromProfile(engineText(path).get(), YK_INTENT_ABSOLUTE, WithMesh, &status));
    if (!boundary || status != YK_OK)
        return {};

    GamutMesh mesh;
    const int vertexCount = YKGetNumberOfGamutBoundaryVertices(boundary.get());
    for (int i = 0; i < vertexCount; ++i) {
        _YKColor* color = nullptr;
        if (!YKGetGamutBoundaryVertex(boundary.get(), i, &color))
            return {};
        const EngineColor owner(color);
        double lab[3] = {};
        YKColorGetCoordinates(color, lab);
        mesh.vertices.push_back(pointOf(lab[0], lab[1], lab[2]));
    }

    // A negative count would turn into a huge size in resize, so it is taken as 0.
    mesh.triangles.resize(std::max(YKGetNumberOfGamutBoundaryFaces(boundary.get()), 0));
    for (int i = 0; i < int(mesh.triangles.size()); ++i)
        if (!YKGetGamutBoundaryFaceIDs(boundary.get(), i, mesh.triangles[i].vertices.data()))
            return {};
    return mesh;
}

GamutMesh GamutMesh::ofMeasurements(const QList<YKCT::Patch>& patches) {
    GamutMesh mesh;
    for (const YKCT::Patch& patch : patches) {
        YKCT::MeasuredColorValue* measured = nullptr;
        YKCT::LabColorValue lab;
        // One patch without a usable value discards the points gathered so far.
        if (!patch.measuredColor(IlluminationMode_M2, measured) || !measured->convertToDefaultLab(lab))
            return {};
        mesh.vertices.push_back(pointOf(lab.L(), lab.a(), lab.b()));
    }
    return mesh;
}

#include "gamut/GamutMesh.h"

#include "colour/EngineHandles.h"
#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "engine/EngineObjects.h"

#include <refrax/colour.h>
#include <refrax/preview.h>

#include <algorithm>

namespace {

constexpr int WithMesh = 1;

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
    mesh.vertexCount = YKGetNumberOfGamutBoundaryVertices(boundary.get());
    mesh.vertices = std::make_unique<UT::FLOAT_XYZ[]>(std::max(mesh.vertexCount, 0));
    for (int i = 0; i < mesh.vertexCount; ++i) {
        _YKColor* color = nullptr;
        if (!YKGetGamutBoundaryVertex(boundary.get(), i, &color))
            return {};
        const EngineColor owner(color);
        double lab[3] = {};
        YKColorGetCoordinates(color, lab);
        mesh.vertices[i] = pointOf(lab[0], lab[1], lab[2]);
    }

    mesh.triangleCount = YKGetNumberOfGamutBoundaryFaces(boundary.get());
    mesh.triangles = std::make_unique<UT::tagTRIANGLE[]>(std::max(mesh.triangleCount, 0));
    for (int i = 0; i < mesh.triangleCount; ++i)
        if (!YKGetGamutBoundaryFaceIDs(boundary.get(), i, mesh.triangles[i].vertices))
            return {};
    return mesh;
}

GamutMesh GamutMesh::ofMeasurements(const QList<YKCT::Patch>& patches) {
    GamutMesh mesh;
    mesh.vertices = std::make_unique<UT::FLOAT_XYZ[]>(patches.size());
    for (int i = 0; i < patches.size(); ++i) {
        YKCT::MeasuredColorValue* measured = nullptr;
        YKCT::LabColorValue lab;
        if (!patches[i].measuredColor(IlluminationMode_M2, measured) || !measured->convertToDefaultLab(lab))
            return {};
        mesh.vertices[i] = pointOf(lab.L(), lab.a(), lab.b());
    }
    mesh.vertexCount = patches.size();
    return mesh;
}

void GamutMesh::handOut(UT::FLOAT_XYZ** vertexArray, int* vertexArrayCount) {
    *vertexArray = vertices.release();
    *vertexArrayCount = vertexCount;
}

void GamutMesh::handOut(UT::FLOAT_XYZ** vertexArray, UT::tagTRIANGLE** triangleArray, int* vertexArrayCount,
                        int* triangleArrayCount) {
    handOut(vertexArray, vertexArrayCount);
    *triangleArray = triangles.release();
    *triangleArrayCount = triangleCount;
}

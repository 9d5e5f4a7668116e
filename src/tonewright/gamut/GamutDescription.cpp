#include "gamut/GamutDescription.h"

#include "gamut/GamutWindow.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

UT::FLOAT_XYZ operator+(const UT::FLOAT_XYZ& a, const UT::FLOAT_XYZ& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}

UT::FLOAT_XYZ operator-(const UT::FLOAT_XYZ& a, const UT::FLOAT_XYZ& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}

float dot(const UT::FLOAT_XYZ& a, const UT::FLOAT_XYZ& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

UT::FLOAT_XYZ cross(const UT::FLOAT_XYZ& a, const UT::FLOAT_XYZ& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// How near the viewer a point is, in the units of the scene.
float depthOf(const UT::FLOAT_XYZ& p, const float* m) {
    const double z = double(m[2]) * p.x + double(m[6]) * p.y + double(m[10]) * p.z + m[14];
    const double w = double(m[3]) * p.x + double(m[7]) * p.y + double(m[11]) * p.z + m[15];
    return float(w != 1 ? z / w : z);
}

} // namespace

GamutDescription::GamutDescription(UT::FLOAT_XYZ* vertices, int vertexCount, UT::tagTRIANGLE* triangles,
                                   int triangleCount)
    : vertices(vertices)
    , vertexCount(vertexCount)
    , triangles(triangles)
    , triangleCount(triangleCount)
    , ownsGeometry(false) {
    PreprocessFaces();
}

GamutDescription::~GamutDescription() {
    FreeBuffers();
}

std::unique_ptr<GamutDescription> GamutDescription::ofSurface(UT::FLOAT_XYZ* vertices, int vertexCount,
                                                              UT::tagTRIANGLE* triangles, int triangleCount,
                                                              int drawMode) {
    std::unique_ptr<UT::FLOAT_XYZ[]> vertexOwner(vertices);
    std::unique_ptr<UT::tagTRIANGLE[]> triangleOwner(triangles);
    if (!vertices || !triangles || vertexCount <= 0 || triangleCount <= 0)
        return nullptr;
    auto gamut = std::make_unique<GamutDescription>(vertices, vertexCount, triangles, triangleCount);
    vertexOwner.release();
    triangleOwner.release();
    gamut->ownsGeometry = true;
    gamut->drawMode = drawMode;
    return gamut;
}

std::unique_ptr<GamutDescription> GamutDescription::ofCloud(UT::FLOAT_XYZ* vertices, int vertexCount) {
    std::unique_ptr<UT::FLOAT_XYZ[]> owner(vertices);
    if (!vertices || vertexCount <= 0)
        return nullptr;
    auto gamut = std::make_unique<GamutDescription>(vertices, vertexCount, nullptr, 0);
    owner.release();
    gamut->ownsGeometry = true;
    gamut->drawMode = Cloud;
    return gamut;
}

void GamutDescription::assignColorAndName(int index, const QString& newName, const QString& newProfilePath) {
    name = newName;
    profilePath = newProfilePath;
    if (index < 0 || index >= std::min(GamutWindow::gamutColors.size(), GamutWindow::gamutFrameColors.size()))
        return;
    color = GamutWindow::gamutColors[index];
    frameColor = GamutWindow::gamutFrameColors[index];
    drawMode = Solid | Transparent | WireFrame;
}

void GamutDescription::SortFaces(const float* modelView) {
    if (triangleCount <= 0) { // the middle of a* and b* stands for a cloud
        minDepth = maxDepth = depthOf({}, modelView);
        return;
    }
    for (FaceWithDepthAndCenter* face = faces; face != faces + triangleCount; ++face)
        face->depth = depthOf(face->center, modelView);
    std::sort(faces, faces + triangleCount, [](const auto& a, const auto& b) { return a.depth < b.depth; });
    minDepth = faces[0].depth;
    maxDepth = faces[triangleCount - 1].depth;
}

void GamutDescription::TransformGamutForDebugging(const double* m) {
    for (UT::FLOAT_XYZ* p = vertices; p != vertices + vertexCount; ++p) {
        const auto along = [&](int i) { return float(m[i] * p->x + m[4 + i] * p->y + m[8 + i] * p->z + m[12 + i]); };
        *p = {along(0), along(1), along(2)};
    }
    InitSortedFaceList();
}

bool GamutDescription::ReadGamutFromFile(const QString& path) {
    auto newVertices = std::make_unique<UT::FLOAT_XYZ[]>(maxVertices);
    auto newTriangles = std::make_unique<UT::tagTRIANGLE[]>(maxTriangles);
    int newVertexCount = -1;
    int newTriangleCount = 0;
    const bool isRead = UT::ReadTrianglesFromFile(path, newVertices.get(), &newVertexCount, newTriangles.get(),
                                                  &newTriangleCount, maxVertices, maxTriangles);
    if (newVertexCount < 0) // not even opened
        return false;
    FreeBuffers();
    vertices = newVertices.release();
    vertexCount = newVertexCount;
    triangles = newTriangles.release();
    triangleCount = newTriangleCount;
    ownsGeometry = true;
    return isRead;
}

bool GamutDescription::PreprocessFaces() {
    InitSortedFaceList();
    MakeFacesPointOut(faces, vertices, vertexCount, triangles, triangleCount, Clockwise);
    delete[] std::exchange(vertexNormals, nullptr);
    return CalculateVertexNormals(vertices, vertexCount, triangles, triangleCount, &vertexNormals);
}

void GamutDescription::InitSortedFaceList() {
    if (triangleCount <= 0)
        return;
    if (!faces)
        faces = new FaceWithDepthAndCenter[triangleCount];
    for (int i = 0; i < triangleCount; ++i) {
        const auto& [a, b, c] = triangles[i].vertices;
        const UT::FLOAT_XYZ &p = vertices[a], &q = vertices[b], &r = vertices[c];
        faces[i] = {{a, b, c}, 0, {(p.x + q.x + r.x) / 3, (p.y + q.y + r.y) / 3, (p.z + q.z + r.z) / 3}};
    }
}

void GamutDescription::FreeBuffers() {
    if (ownsGeometry) {
        delete[] std::exchange(vertices, nullptr);
        delete[] std::exchange(triangles, nullptr);
    }
    delete[] std::exchange(vertexNormals, nullptr);
    delete[] std::exchange(faces, nullptr);
    vertexCount = 0;
    triangleCount = 0;
}

// The mean of the triangles around each vertex.
bool GamutDescription::CalculateVertexNormals(const UT::FLOAT_XYZ* vertices, int vertexCount,
                                              const UT::tagTRIANGLE* triangles, int triangleCount,
                                              UT::FLOAT_XYZ** normals) {
    auto sums = std::make_unique<UT::FLOAT_XYZ[]>(vertexCount);
    const auto counts = std::make_unique<int[]>(vertexCount);
    for (int i = 0; i < triangleCount; ++i) {
        const auto& [a, b, c] = triangles[i].vertices;
        UT::FLOAT_XYZ normal;
        if (!UT::CalculateTriangleNormal(&vertices[a], &vertices[b], &vertices[c], &normal))
            continue;
        for (const int vertex : {a, b, c}) {
            sums[vertex] = sums[vertex] + normal;
            ++counts[vertex];
        }
    }
    for (int i = 0; i < vertexCount; ++i)
        if (const float count = float(counts[i]); count > 0)
            sums[i] = {sums[i].x / count, sums[i].y / count, sums[i].z / count};
    *normals = sums.release();
    return true;
}

// No single face tells: one that lies far out can still look back at the middle, as with many printers' gamuts. So the
// volumes count that the faces enclose with the middle. They are positive where a face runs counter-clockwise.
void GamutDescription::MakeFacesPointOut(FaceWithDepthAndCenter* faces, const UT::FLOAT_XYZ* vertices, int vertexCount,
                                         const UT::tagTRIANGLE* triangles, int triangleCount, int orientation) {
    UT::FLOAT_XYZ middle;
    for (int i = 0; i < vertexCount; ++i)
        middle = middle + vertices[i];
    const float share = vertexCount > 0 ? 1.0f / float(vertexCount) : 0;
    middle = {middle.x * share, middle.y * share, middle.z * share};

    double volume = 0;
    for (int i = 0; i < triangleCount; ++i) {
        const auto& [a, b, c] = triangles[i].vertices;
        volume += dot(vertices[a] - middle, cross(vertices[b] - middle, vertices[c] - middle));
    }
    if (orientation == Clockwise ? volume > 0 : volume < 0)
        for (FaceWithDepthAndCenter* face = faces; face != faces + triangleCount; ++face)
            std::swap(face->vertices[0], face->vertices[2]);
}

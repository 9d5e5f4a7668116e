/*
 * Makes points and triangles ready for drawing: a list of faces with their centres, one winding
 * for the body and a normal for each vertex. The constructor and ReadGamutFromFile fill vertices
 * and triangles and then call PreprocessFaces, which derives the rest. The view calls SortFaces
 * before it draws, as the order of the faces depends on the camera. Code that changes the vertices
 * has to bring the derived lists up to date itself.
 */
#include "gamut/GamutDescription.h"

#include "gamut/GamutWindow.h"

#include <algorithm>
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
float depthOf(const UT::FLOAT_XYZ& p, const std::array<float, 16>& m) {
    // The third and fourth rows of a matrix that is stored column by column, hence the steps of
    // four. OpenGL's viewer looks along the negative z axis, so a greater result is nearer.
    const double z = double(m[2]) * p.x + double(m[6]) * p.y + double(m[10]) * p.z + m[14];
    const double w = double(m[3]) * p.x + double(m[7]) * p.y + double(m[11]) * p.z + m[15];
    return float(w != 1 ? z / w : z);
}

} // namespace

GamutDescription::GamutDescription(GamutMesh mesh)
    : vertices(std::move(mesh.vertices))
    , triangles(std::move(mesh.triangles)) {
    PreprocessFaces();
}

std::unique_ptr<GamutDescription> GamutDescription::ofSurface(GamutMesh mesh, int drawMode) {
    if (mesh.vertices.empty() || mesh.triangles.empty())
        return nullptr;
    auto gamut = std::make_unique<GamutDescription>(std::move(mesh));
    gamut->drawMode = drawMode;
    return gamut;
}

std::unique_ptr<GamutDescription> GamutDescription::ofCloud(GamutMesh mesh) {
    if (mesh.vertices.empty())
        return nullptr;
    auto gamut = std::make_unique<GamutDescription>(std::move(mesh));
    gamut->drawMode = Cloud;
    return gamut;
}

void GamutDescription::assignColorAndName(int index, const QString& newName, const QString& profilePath) {
    name = newName;
    profile = RememberedFile(profilePath);
    // An index without a colour, such as 4 or -1, leaves colours and draw mode as they are,
    // although name and profile have already changed.
    if (index < 0 || index >= int(GamutWindow::gamutColors.size()))
        return;
    color = GamutWindow::gamutColors[index];
    frameColor = GamutWindow::gamutFrameColors[index];
    drawMode = Solid | Transparent | WireFrame;
}

void GamutDescription::SortFaces(const std::array<float, 16>& modelView) {
    if (faces.empty()) { // the middle of a* and b* stands for a cloud
        minDepth = maxDepth = depthOf({}, modelView);
        return;
    }
    for (FaceWithDepthAndCenter& face : faces)
        face.depth = depthOf(face.center, modelView);
    std::ranges::sort(faces, {}, &FaceWithDepthAndCenter::depth);
    minDepth = faces.front().depth;
    maxDepth = faces.back().depth;
}

void GamutDescription::TransformGamutForDebugging(const std::array<double, 16>& m) {
    for (UT::FLOAT_XYZ& p : vertices) {
        // The three sums are finished before p is overwritten, which matters because the lambda
        // reads p by reference. Elements 12 to 14 are the shift.
        const auto along = [&](int i) { return float(m[i] * p.x + m[4 + i] * p.y + m[8 + i] * p.z + m[12 + i]); };
        p = {along(0), along(1), along(2)};
    }
    InitSortedFaceList();
}

bool GamutDescription::ReadGamutFromFile(const QString& path) {
    GamutMesh mesh;
    if (!UT::ReadTrianglesFromFile(path, mesh.vertices, mesh.triangles))
        return false;
    vertices = std::move(mesh.vertices);
    triangles = std::move(mesh.triangles);
    PreprocessFaces();
    return true;
}

void GamutDescription::PreprocessFaces() {
    // Has to precede MakeFacesPointOut: it builds faces anew from triangles and would undo the
    // turn. Clockwise matches the front face that the painting sets.
    InitSortedFaceList();
    MakeFacesPointOut(Clockwise);
    CalculateVertexNormals();
}

void GamutDescription::InitSortedFaceList() {
    faces.clear();
    for (const UT::tagTRIANGLE& triangle : triangles) {
        const auto& [a, b, c] = triangle.vertices;
        const UT::FLOAT_XYZ sum = vertices[a] + vertices[b] + vertices[c];
        // The depth stays 0 until SortFaces fills it in; the centre, the mean of the corners,
        // stands for the whole face there. The indices are used unchecked and must lie within
        // vertices.
        faces.push_back({triangle.vertices, 0, {sum.x / 3, sum.y / 3, sum.z / 3}});
    }
}

// The mean of the triangles around each vertex.
void GamutDescription::CalculateVertexNormals() {
    vertexNormals.assign(vertices.size(), {});
    std::vector<int> counts(vertices.size());
    for (const UT::tagTRIANGLE& triangle : triangles) {
        const auto& [a, b, c] = triangle.vertices;
        const auto normal = UT::CalculateTriangleNormal(vertices[a], vertices[b], vertices[c]);
        // A triangle without a normal enters neither the sum nor the count, so it doesn't shorten
        // the mean.
        if (!normal)
            continue;
        for (const int vertex : triangle.vertices) {
            vertexNormals[vertex] = vertexNormals[vertex] + *normal;
            ++counts[vertex];
        }
    }
    // A vertex that no usable triangle touches keeps its zero normal, and nothing is divided by
    // zero.
    for (size_t i = 0; i < counts.size(); ++i)
        if (const float count = float(counts[i]); count > 0)
            vertexNormals[i] = {vertexNormals[i].x / count, vertexNormals[i].y / count, vertexNormals[i].z / count};
}

// No single face tells: one that lies far out can still look back at the middle, as with many printers' gamuts. So the
// volumes count that the faces enclose with the middle. They are positive where a face runs counter-clockwise.
void GamutDescription::MakeFacesPointOut(Orientation orientation) {
    UT::FLOAT_XYZ middle;
    for (const UT::FLOAT_XYZ& vertex : vertices)
        middle = middle + vertex;
    const float share = vertices.empty() ? 0 : 1.0f / float(vertices.size());
    middle = {middle.x * share, middle.y * share, middle.z * share};

    double volume = 0;
    for (const UT::tagTRIANGLE& triangle : triangles) {
        const auto& [a, b, c] = triangle.vertices;
        // Six times the signed volume of the tetrahedron between face and middle; the factor may
        // stay, as the sign of the sum decides. Around a middle at the origin, (1,0,0), (0,1,0),
        // (0,0,1) give +1.
        volume += dot(vertices[a] - middle, cross(vertices[b] - middle, vertices[c] - middle));
    }
    // Exchanging the first and the last corner reverses the winding. A sum of 0, as for a flat or
    // an empty body, turns nothing.
    if (orientation == Clockwise ? volume > 0 : volume < 0)
        for (FaceWithDepthAndCenter& face : faces)
            std::swap(face.vertices[0], face.vertices[2]);
}

#include "preview/GamutBoundary.h"

#include "core/Colour.h"
#include "core/Guard.h"

#include <refrax/preview.h>

#include <algorithm>

namespace {

// A cube of points that is blown up to a ball. Each point of the cube's outside then goes straight out to the skin of
// the body.
constexpr int cells = 24;        // along an edge of the cube
constexpr double flatness = 0.6; // bodies of colours are wider than high

using Node = std::array<int, 3>;

Triple directionOf(const Node& node) {
    Triple direction;
    for (int axis = 0; axis < 3; ++axis)
        direction[axis] = std::tan(std::numbers::pi / 4 * (2.0 * node[axis] / cells - 1));
    direction[0] *= flatness;
    return direction;
}

// The same backwards: most directions lead between the nodes.
Triple placeOf(Triple direction) {
    direction[0] /= flatness;
    const double size = std::max({std::abs(direction[0]), std::abs(direction[1]), std::abs(direction[2])});
    for (double& coordinate : direction)
        coordinate = cells * (std::atan(coordinate / size) * 2 / std::numbers::pi + 0.5);
    return direction;
}

class Mesh {
public:
    explicit Mesh(const ColourSolid& solid)
        : solid(solid)
        , numbers((cells + 1) * (cells + 1) * (cells + 1), -1) {
        for (int side = 0; side < 6; ++side)
            for (int i = 0; i <= cells; ++i)
                for (int j = 0; j <= cells; ++j) {
                    const Node node = nodeOn(side, i, j);
                    if (int& number = numberOf(node); number < 0) {
                        number = int(ways.size());
                        ways.push_back(solid.skin(directionOf(node)));
                    }
                }
    }

    // Corners and ridges would be cut off between the vertices: those that lie near move onto them.
    void sharpen() {
        std::vector<double> distances(ways.size(), 1);
        for (std::size_t i = 0; i < solid.edges().size(); ++i) {
            const Triple& edge = solid.edges()[i];
            constexpr double onSkin = 0.3;
            if (deltaE76(solid.skin(edge), edge) > onSkin)
                continue;
            const Triple place = placeOf(edge);
            const Node node{int(std::lround(place[0])), int(std::lround(place[1])), int(std::lround(place[2]))};
            const int vertex = numberOf(node);
            const bool isCorner = i < solid.cornerCount();
            const double distance =
                isCorner ? 0 : std::hypot(place[0] - node[0], place[1] - node[1], place[2] - node[2]);
            if (distance < distances[vertex]) {
                distances[vertex] = distance;
                ways[vertex] = edge;
            }
        }
    }

    std::vector<std::array<int, 3>> faces() const {
        std::vector<std::array<int, 3>> faces;
        for (int side = 0; side < 6; ++side)
            for (int i = 0; i < cells; ++i)
                for (int j = 0; j < cells; ++j) {
                    // Clockwise from outside
                    int a = numberOf(nodeOn(side, i, j)), b = numberOf(nodeOn(side, i, j + 1));
                    int c = numberOf(nodeOn(side, i + 1, j + 1)), d = numberOf(nodeOn(side, i + 1, j));
                    if (side % 2)
                        std::swap(b, d);
                    if (cutsWell(a, b, c, d)) {
                        faces.push_back({a, b, c});
                        faces.push_back({a, c, d});
                    } else {
                        faces.push_back({a, b, d});
                        faces.push_back({b, c, d});
                    }
                }
        return faces;
    }

    std::vector<Triple> ways; // from the middle to the vertices

private:
    static Node nodeOn(int side, int first, int second) {
        Node node;
        node[side / 2] = side % 2 ? 0 : cells;
        node[(side / 2 + 1) % 3] = first;
        node[(side / 2 + 2) % 3] = second;
        return node;
    }

    static std::size_t placeInCube(const Node& node) {
        return (node[0] * (cells + 1) + node[1]) * (cells + 1) + node[2];
    }
    int& numberOf(const Node& node) { return numbers[placeInCube(node)]; }
    int numberOf(const Node& node) const { return numbers[placeInCube(node)]; }

    // A square bends along the line that cuts it. All are cut from a to c, unless the other line keeps clearly more of
    // the body, as a ridge does.
    bool cutsWell(int a, int b, int c, int d) const {
        constexpr double clear = 1.002;
        return volume(a, b, d) + volume(b, c, d) < clear * (volume(a, b, c) + volume(a, c, d));
    }

    // Between the middle and a face.
    double volume(int a, int b, int c) const {
        Matrix3 corners;
        for (int axis = 0; axis < 3; ++axis) {
            corners.m[axis] = ways[c][axis];
            corners.m[3 + axis] = ways[b][axis];
            corners.m[6 + axis] = ways[a][axis];
        }
        return corners.determinant();
    }

    const ColourSolid& solid;
    std::vector<int> numbers;
};

} // namespace

_YKGamutBoundary3D::_YKGamutBoundary3D(const Ref<_YKProfile>& profile)
    : solid(profile) {
    Mesh mesh(solid);
    mesh.sharpen();
    faces = mesh.faces();
    for (const Triple& way : mesh.ways)
        vertices.push_back({solid.middle()[0] + way[0], solid.middle()[1] + way[1], solid.middle()[2] + way[2]});
}

// Callers pass the intent and what they need the boundary for; there is one boundary for all.
_YKGamutBoundary3D* YKExtractGamutBoundary3DFromProfile(_YKUniString* path, int, int, RFStatus* status) {
    return guarded<_YKGamutBoundary3D*>(status, nullptr, [&] {
        require(path);
        return new _YKGamutBoundary3D(_YKProfile::open(path->utf8));
    });
}

int YKGetNumberOfGamutBoundaryVertices(_YKGamutBoundary3D* boundary) {
    return boundary ? int(boundary->vertices.size()) : 0;
}

int YKGetNumberOfGamutBoundaryFaces(_YKGamutBoundary3D* boundary) {
    return boundary ? int(boundary->faces.size()) : 0;
}

bool YKGetGamutBoundaryVertex(_YKGamutBoundary3D* boundary, int index, _YKColor** color) {
    if (color)
        *color = nullptr;
    return guarded(nullptr, false, [&] {
        require(color && index >= 0 && index < YKGetNumberOfGamutBoundaryVertices(boundary));
        *color = newColour(YK_LAB, boundary->vertices[index]);
        return true;
    });
}

bool YKGetGamutBoundaryFaceIDs(_YKGamutBoundary3D* boundary, int index, int vertices[3]) {
    if (!vertices || index < 0 || index >= YKGetNumberOfGamutBoundaryFaces(boundary))
        return false;
    std::ranges::copy(boundary->faces[index], vertices);
    return true;
}

bool YKColorInGamut(_YKGamutBoundary3D* boundary, _YKColor* lab) {
    constexpr double tolerance = 0.5;
    return guarded(nullptr, false, [&] {
        require(boundary && lab && lab->space == YK_LAB);
        return boundary->solid.contains(lab->triple(), tolerance);
    });
}

void YKGamutBoundary3DRelease(_YKGamutBoundary3D* boundary) {
    releaseHandle(boundary);
}

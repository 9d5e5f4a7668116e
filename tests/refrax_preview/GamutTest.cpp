/*
 * Extracts the gamut body of ICC profiles and tests it in two ways: as a mesh whose edges and
 * volume are worked out here, and by asking whether single Lab colours lie inside. boundaryOf
 * opens a profile and checks status and result together; tests hand its result to Mesh, which
 * copies the geometry out, or to isInside. Expected values come from colour arithmetic and fixed
 * Lab colours, not from a stored mesh.
 */
#include "refrax_profile/Fixtures.h"

#include <map>

namespace {

struct Release {
    // unique_ptr skips its deleter for a null pointer, so a refused profile never leads to a
    // release call.
    void operator()(_YKGamutBoundary3D* boundary) const { YKGamutBoundary3DRelease(boundary); }
};
using Boundary = std::unique_ptr<_YKGamutBoundary3D, Release>;

Boundary boundaryOf(const std::string& path, RFStatus expected = YK_OK) {
    RFStatus status = -1;
    Boundary boundary(YKExtractGamutBoundary3DFromProfile(text(path.c_str()).get(), 3, 1, &status));
    EXPECT_EQ(status, expected) << path;
    EXPECT_EQ(bool(boundary), expected == YK_OK) << path;
    return boundary;
}

// The constructor copies vertices and faces, so a mesh stays usable after its boundary is
// released, as happens where a test passes a temporary.
struct Mesh {
    explicit Mesh(const Boundary& boundary) {
        for (int i = 0; i < YKGetNumberOfGamutBoundaryVertices(boundary.get()); ++i) {
            _YKColor* colour = nullptr;
            EXPECT_TRUE(YKGetGamutBoundaryVertex(boundary.get(), i, &colour));
            vertices.push_back(Ref<_YKColor>::adopt(colour)->triple());
        }
        faces.resize(YKGetNumberOfGamutBoundaryFaces(boundary.get()));
        for (std::size_t i = 0; i < faces.size(); ++i)
            EXPECT_TRUE(YKGetGamutBoundaryFaceIDs(boundary.get(), int(i), faces[i].data()));
    }

    // Positive when the faces run clockwise as seen from outside.
    double volume() const {
        // Each face spans a tetrahedron with the Lab origin, with a sixth of the determinant as
        // signed volume. On a closed mesh the parts outside the body cancel, so the origin needn't
        // lie inside. Corners go in as c, b, a to make clockwise faces positive: a = (0, 0, 1), b
        // = (0, 1, 0), c = (1, 0, 0) gives the unit matrix and 1/6.
        double sum = 0;
        for (const auto& [a, b, c] : faces) {
            Matrix3 corners;
            for (int axis = 0; axis < 3; ++axis) {
                corners.m[axis] = vertices[c][axis];
                corners.m[3 + axis] = vertices[b][axis];
                corners.m[6 + axis] = vertices[a][axis];
            }
            sum += corners.determinant() / 6;
        }
        return sum;
    }

    std::vector<Triple> vertices;
    std::vector<std::array<int, 3>> faces;
};

bool isInside(const Boundary& boundary, const std::vector<double>& lab) {
    return YKColorInGamut(boundary.get(), colour(YK_LAB, lab).get());
}

} // namespace

TEST(Gamut, IsAClosedBodyForEveryDevice) {
    for (const char* name :
         {"sRGB-Profile.icc", "CMYK-Profile.icc", "CMYK_1-Profile.icc", "CMYK_2-Profile.icc", "CMYK_4-Profile.icc"}) {
        SCOPED_TRACE(name);
        const Mesh mesh(boundaryOf(std::string(OWN_PROFILES) + name));
        EXPECT_GT(mesh.faces.size(), 4000u);
        EXPECT_LT(mesh.faces.size(), 30000u); // as much as the viewer draws
        // Counts directed edges. In a closed, evenly oriented mesh the face (1, 2, 3) gives 1→2,
        // and exactly one neighbour runs along the same edge as 2→1. A hole lacks the reverse
        // edge, a flipped face gives a count of 2.
        std::map<std::pair<int, int>, int> edges;
        for (const auto& [a, b, c] : mesh.faces)
            for (const auto& edge : {std::pair(a, b), {b, c}, {c, a}})
                ++edges[edge];
        for (const auto& [edge, count] : edges)
            ASSERT_TRUE(count == 1 && edges.contains({edge.second, edge.first}));
        EXPECT_GT(mesh.volume(), 0);
    }
}

TEST(Gamut, OfSrgbIsKnown) {
    const Boundary boundary = boundaryOf(OWN_PROFILES "sRGB-Profile.icc");
    const std::vector<double> corners[] = {
        {100, 0, 0},           {0, 0, 0}, {54.29, 80.81, 69.89}, {87.82, -79.27, 80.99}, {29.57, 68.3, -112.03},
        {97.61, -15.75, 93.39}};
    for (const std::vector<double>& corner : corners) {
        EXPECT_TRUE(isInside(boundary, corner));
        // A point 3% further from the middle grey (50, 0, 0) than the corner: white moves from
        // lightness 100 to 101.5, black from 0 to -1.5.
        std::vector<double> beyond = corner;
        for (int i = 0; i < 3; ++i)
            beyond[i] += (corner[i] - (i ? 0 : 50)) * 0.03;
        EXPECT_FALSE(isInside(boundary, beyond)) << corner[0];
    }
    EXPECT_TRUE(isInside(boundary, {50, 0, 0}));
    EXPECT_FALSE(isInside(boundary, {50, 100, -100}));

    // Counted colour by colour
    const Matrix3 toRgb = (adaptation(whiteD65, whiteD50) * srgbToXyz).inverse();
    constexpr double step = 2;
    double volume = 0;
    // Lightness is sampled at cell centres 1, 3, ... 99, and a hit counts as a cell of 2 × 2 × 2 =
    // 8.
    for (double lightness = step / 2; lightness < 100; lightness += step)
        for (double a = -130; a < 130; a += step)
            for (double b = -130; b < 130; b += step) {
                // These are linear values. The sRGB curve rises steadily and keeps 0 and 1, so the
                // range test needs no encoding.
                const Triple rgb = toRgb * labToXyz({lightness, a, b});
                const auto [least, most] = std::ranges::minmax(rgb);
                volume += least >= 0 && most <= 1 ? step * step * step : 0;
            }
    EXPECT_NEAR(Mesh(boundary).volume(), volume, 0.01 * volume);
}

// What a press can print lies inside, what its profile never lets it print outside.
TEST(Gamut, OfAPressEndsWithItsInks) {
    const Boundary boundary = boundaryOf(OWN_PROFILES "CMYK-Profile.icc");
    for (const std::vector<double>& lab : {std::vector<double>{95, 1.5, -6},
                                           {56.12, -34.9, -52.52},
                                           {88.94, -4.04, 92.37},
                                           {48.06, 75.29, -5.18},
                                           {40, 0, 0},
                                           {20, 0, 0}})
        EXPECT_TRUE(isInside(boundary, lab)) << lab[0];
    for (const std::vector<double>& lab :
         {std::vector<double>{97, 1.5, -6}, {56, -38, -56}, {48, 79, -5}, {30, 68, -112}, {5, 0, 0}})
        EXPECT_FALSE(isInside(boundary, lab)) << lab[0];
}

TEST(Gamut, IsRefusedWhereThereIsNone) {
    const TemporaryFolder folder;
    boundaryOf(OWN_PROFILES "Lab-Profile.icm", YK_GAMUT_NOT_SUPPORTED);
    boundaryOf(folder / "missing.icc", fileOpenError);
    boundaryOf(folder.save("broken.icc", "no profile"), notAProfile);
    EXPECT_EQ(statusOf([](RFStatus* s) { EXPECT_FALSE(YKExtractGamutBoundary3DFromProfile(nullptr, 3, 0, s)); }),
              YK_BAD_PARAMETER);

    const Boundary boundary = boundaryOf(OWN_PROFILES "sRGB-Profile.icc");
    _YKColor* none = nullptr;
    // Indices start at 0, so the count itself is the first one out of range.
    EXPECT_FALSE(YKGetGamutBoundaryVertex(boundary.get(), YKGetNumberOfGamutBoundaryVertices(boundary.get()), &none));
    EXPECT_FALSE(YKColorInGamut(boundary.get(), colour(YK_RGB, {1, 2, 3}).get()));
    EXPECT_FALSE(YKColorInGamut(nullptr, colour(YK_LAB, {50, 0, 0}).get()));
}

/*
 * Tests the geometry of gamuts without opening a window: which way faces run, how they are sorted
 * by depth and moved, and how they are read from text. The first tests use a pyramid small enough
 * to work out by hand. The later ones write text to a temporary file and look at what the reader
 * returns, including what it had collected before it failed.
 */
#include "gamut/GamutDescription.h"

#include <QFile>
#include <QTemporaryDir>

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// A pyramid whose faces all run in one direction.
GamutMesh pyramid(bool clockwise = true) {
    // The face 0, 1, 2 lies on the ground and runs anticlockwise seen from above, which is
    // clockwise from below, its outer side.
    GamutMesh mesh{{{0, 0, 0}, {10, 0, 0}, {0, 10, 0}, {0, 0, 10}},
                   {{{0, 1, 2}}, {{0, 3, 1}}, {{0, 2, 3}}, {{1, 3, 2}}}};
    // Exchanging two corners turns a face round: 0, 1, 2 becomes 2, 1, 0.
    if (!clockwise)
        for (auto& triangle : mesh.triangles)
            std::swap(triangle.vertices[0], triangle.vertices[2]);
    return mesh;
}

struct Reading : GamutMesh {
    bool result = false;
};

Reading read(const QByteArray& text) {
    const QTemporaryDir folder;
    QFile file(folder.filePath("gamut.txt"));
    EXPECT_TRUE(file.open(QFile::WriteOnly) && file.write(text) == text.size());
    // Closed first, so that the whole text is on disk when the reader opens the file by name.
    file.close();
    Reading reading;
    reading.result = UT::ReadTrianglesFromFile(file.fileName(), reading.vertices, reading.triangles);
    return reading;
}

} // namespace

TEST(GamutDescription, DrawsEveryBodyClockwiseFromOutside) {
    for (const bool clockwise : {true, false}) {
        const GamutDescription gamut(pyramid(clockwise));
        for (const FaceWithDepthAndCenter& face : gamut.faces) {
            const auto& [a, b, c] = face.vertices;
            const auto normal = UT::CalculateTriangleNormal(gamut.vertices[a], gamut.vertices[b], gamut.vertices[c]);
            ASSERT_TRUE(normal);
            // The point (2.5, 2.5, 2.5) is the mean of the four corners and lies inside. From
            // there the way to the centre of a face leads outwards, and the normal of a clockwise
            // face points against it, hence a negative product.
            const UT::FLOAT_XYZ outwards{face.center.x - 2.5f, face.center.y - 2.5f, face.center.z - 2.5f};
            EXPECT_LT(normal->x * outwards.x + normal->y * outwards.y + normal->z * outwards.z, 0)
                << a << b << clockwise;
        }
    }
}

TEST(GamutDescription, PutsTheFarthestFaceFirst) {
    GamutDescription gamut(pyramid());
    // The last column lowers everything by 100. The centre of the ground goes from 0 to -100,
    // those of the three other faces from 10 / 3 to about -96.7, and the smallest depth is the
    // farthest.
    const std::array<float, 16> fromAbove{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, -100, 1}; // column by column
    gamut.SortFaces(fromAbove);
    EXPECT_FLOAT_EQ(gamut.minDepth, -100); // the ground
    EXPECT_FLOAT_EQ(gamut.maxDepth, -100 + 10 / 3.0f);
    EXPECT_FLOAT_EQ(gamut.faces[0].center.z, 0);
}

TEST(GamutDescription, MovesItsFacesWithItsVertices) {
    GamutDescription gamut(pyramid());
    // Takes (x, y, z) to (-y, x, z + 50), so vertex 1 goes from (10, 0, 0) to (0, 10, 50).
    const std::array<double, 16> turnedAndRaised{0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 50, 1};
    gamut.TransformGamutForDebugging(turnedAndRaised);
    const auto [x, y, z] = gamut.vertices[1];
    EXPECT_THAT((std::array{x, y, z}), ElementsAre(0, 10, 50));
    EXPECT_FLOAT_EQ(gamut.faces[0].center.x, -10 / 3.0f);
}

TEST(GamutFile, HoldsVerticesEdgesAndFaces) {
    // In a vertex line the third number becomes z and the last two x and y. In a face line the
    // last three are the corners, and one may occur twice.
    const Reading reading = read("Vertices\n0,0,50,10,20\r\n1,0,60,-5,3\nEdges\n0,1\nFaces\n0,0,0,0,1,1\n");
    EXPECT_TRUE(reading.result);
    ASSERT_EQ(reading.vertices.size(), 2u);
    EXPECT_EQ(reading.vertices[1].x, -5);
    EXPECT_EQ(reading.vertices[1].y, 3);
    EXPECT_EQ(reading.vertices[1].z, 60);
    ASSERT_EQ(reading.triangles.size(), 1u);
    EXPECT_THAT(reading.triangles[0].vertices, ElementsAre(0, 1, 1));
}

TEST(GamutFile, EndsWhereItIsDamaged) {
    const QByteArray two = "0,0,50,10,20\n1,0,60,-5,3\n", faces = two + "Edges\nFaces\n";
    const struct {
        const char* fault;
        QByteArray text;
        bool result;
        size_t vertexCount, triangleCount;
    } cases[] = {
        {"vertex out of turn", two + "5,0,1,2,3\n", false, 2, 0},
        {"blank line", two + "\n", false, 2, 0},
        {"no edges", two, true, 2, 0},
        {"short face", faces + "0,0,0,0,1\n", false, 2, 0},
        {"vertex that isn't there", faces + "0,0,0,0,1,2\n", false, 2, 0},
        {"vertex below zero", faces + "0,0,0,0,1,1\n1,0,0,-1,0,1\n", false, 2, 1},
    };
    // A damaged line ends the reading with false, but what came before it stays: the last case
    // keeps its first face. A text that stops before the edges is not damaged.
    for (const auto& [fault, text, result, vertexCount, triangleCount] : cases) {
        const Reading reading = read(text);
        EXPECT_EQ(reading.result, result) << fault;
        EXPECT_EQ(reading.vertices.size(), vertexCount) << fault;
        EXPECT_EQ(reading.triangles.size(), triangleCount) << fault;
    }
}

TEST(GamutFile, TakesThePlaceOfAGamutOnlyWhenItIsThere) {
    const QTemporaryDir folder;
    QFile file(folder.filePath("gamut.txt"));
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    file.write("0,0,0,0,0\n1,0,0,10,0\n2,0,0,0,10\nEdges\nFaces\n0,0,0,0,1,2\n");
    file.close();
    GamutDescription gamut;
    ASSERT_TRUE(gamut.ReadGamutFromFile(file.fileName()));
    // A failed reading must leave the three vertices of the earlier one in place.
    EXPECT_FALSE(gamut.ReadGamutFromFile(folder.filePath("missing.txt")));
    EXPECT_EQ(gamut.vertices.size(), 3u);
    // All three vertices have z = 0, so the normal they share points straight along z.
    EXPECT_EQ(gamut.vertexNormals[0].z, 1);
}

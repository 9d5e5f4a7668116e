#include "gamut/GamutDescription.h"

#include <QFile>
#include <QTemporaryDir>

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// A pyramid whose faces all run in one direction.
struct Pyramid {
    std::array<UT::FLOAT_XYZ, 4> points{{{0, 0, 0}, {10, 0, 0}, {0, 10, 0}, {0, 0, 10}}};
    std::array<UT::tagTRIANGLE, 4> triangles;

    explicit Pyramid(bool clockwise)
        : triangles{{{{0, 1, 2}}, {{0, 3, 1}}, {{0, 2, 3}}, {{1, 3, 2}}}} {
        if (!clockwise)
            for (auto& triangle : triangles)
                std::swap(triangle.vertices[0], triangle.vertices[2]);
    }

    std::unique_ptr<GamutDescription> describe() {
        return std::make_unique<GamutDescription>(points.data(), 4, triangles.data(), 4);
    }
};

struct Reading {
    bool result;
    int vertexCount = -1;
    int triangleCount = -1;
    std::array<UT::FLOAT_XYZ, 4> vertices;
    std::array<UT::tagTRIANGLE, 4> triangles;
};

Reading read(const QByteArray& text) {
    const QTemporaryDir folder;
    QFile file(folder.filePath("gamut.txt"));
    EXPECT_TRUE(file.open(QFile::WriteOnly) && file.write(text) == text.size());
    file.close();
    Reading reading;
    reading.result = UT::ReadTrianglesFromFile(file.fileName(), reading.vertices.data(), &reading.vertexCount,
                                               reading.triangles.data(), &reading.triangleCount, 4, 4);
    return reading;
}

} // namespace

TEST(GamutDescription, DrawsEveryBodyClockwiseFromOutside) {
    for (const bool clockwise : {true, false}) {
        Pyramid pyramid(clockwise);
        const auto gamut = pyramid.describe();
        for (int i = 0; i < gamut->triangleCount; ++i) {
            const auto& face = gamut->faces[i];
            UT::FLOAT_XYZ normal;
            ASSERT_TRUE(UT::CalculateTriangleNormal(&gamut->vertices[face.vertices[0]],
                                                    &gamut->vertices[face.vertices[1]],
                                                    &gamut->vertices[face.vertices[2]], &normal));
            const UT::FLOAT_XYZ outwards{face.center.x - 2.5f, face.center.y - 2.5f, face.center.z - 2.5f};
            EXPECT_LT(normal.x * outwards.x + normal.y * outwards.y + normal.z * outwards.z, 0) << i << clockwise;
        }
    }
}

TEST(GamutDescription, PutsTheFarthestFaceFirst) {
    Pyramid pyramid(true);
    const auto gamut = pyramid.describe();
    const float fromAbove[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, -100, 1}; // column by column
    gamut->SortFaces(fromAbove);
    EXPECT_FLOAT_EQ(gamut->minDepth, -100); // the ground
    EXPECT_FLOAT_EQ(gamut->maxDepth, -100 + 10 / 3.0f);
    EXPECT_FLOAT_EQ(gamut->faces[0].center.z, 0);
}

TEST(GamutDescription, MovesItsFacesWithItsVertices) {
    Pyramid pyramid(true);
    const auto gamut = pyramid.describe();
    const double turnedAndRaised[16] = {0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 50, 1};
    gamut->TransformGamutForDebugging(turnedAndRaised);
    const auto [x, y, z] = gamut->vertices[1];
    EXPECT_THAT((std::array{x, y, z}), ElementsAre(0, 10, 50));
    EXPECT_FLOAT_EQ(gamut->faces[0].center.x, -10 / 3.0f);
}

TEST(GamutFile, HoldsVerticesEdgesAndFaces) {
    const Reading reading = read("Vertices\n0,0,50,10,20\r\n1,0,60,-5,3\nEdges\n0,1\nFaces\n0,0,0,0,1,1\n");
    EXPECT_TRUE(reading.result);
    ASSERT_EQ(reading.vertexCount, 2);
    EXPECT_EQ(reading.vertices[1].x, -5);
    EXPECT_EQ(reading.vertices[1].y, 3);
    EXPECT_EQ(reading.vertices[1].z, 60);
    ASSERT_EQ(reading.triangleCount, 1);
    EXPECT_THAT(reading.triangles[0].vertices, ElementsAre(0, 1, 1));
}

TEST(GamutFile, EndsWhereItIsDamaged) {
    const QByteArray two = "0,0,50,10,20\n1,0,60,-5,3\n", faces = two + "Edges\nFaces\n";
    const struct {
        const char* fault;
        QByteArray text;
        bool result;
        int vertexCount, triangleCount;
    } cases[] = {
        {"vertex out of turn", two + "5,0,1,2,3\n", false, 2, -1},
        {"blank line", two + "\n", false, 2, -1},
        {"more vertices than there is room", two + "2,0,1,2,3\n3,0,1,2,3\n4,0,1,2,3\n", false, 4, -1},
        {"no edges", two, true, 2, -1},
        {"short face", faces + "0,0,0,0,1\n", false, 2, 0},
        {"vertex that isn't there", faces + "0,0,0,0,1,2\n", false, 2, 0},
        {"vertex below zero", faces + "0,0,0,0,1,1\n1,0,0,-1,0,1\n", false, 2, 1},
    };
    for (const auto& [fault, text, result, vertexCount, triangleCount] : cases) {
        const Reading reading = read(text);
        EXPECT_EQ(reading.result, result) << fault;
        EXPECT_EQ(reading.vertexCount, vertexCount) << fault;
        EXPECT_EQ(reading.triangleCount, triangleCount) << fault;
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
    ASSERT_TRUE(gamut.PreprocessFaces());
    EXPECT_FALSE(gamut.ReadGamutFromFile(folder.filePath("missing.txt")));
    EXPECT_EQ(gamut.vertexCount, 3);
    EXPECT_EQ(gamut.vertexNormals[0].z, 1);
}

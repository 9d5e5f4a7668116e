#pragma once

#include "gamut/UT.h"

#include <QColor>
#include <QString>

#include <memory>

// A triangle in the order of drawing.
struct FaceWithDepthAndCenter {
    int vertices[3];
    float depth; // after the last sort, as seen by the viewer
    UT::FLOAT_XYZ center;
};

// One gamut of the 3-D view: a closed surface, or a cloud of points when it has no triangles.
class GamutDescription {
public:
    enum DrawMode : int {
        Solid = 1,
        Transparent = 2,
        WireFrame = 4,
        Cloud = 8,
    };
    enum Orientation : int { // OpenGL's values
        Clockwise = 0x0900,
        CounterClockwise = 0x0901,
    };

    GamutDescription() = default;
    // The arrays stay the caller's unless it sets ownsGeometry.
    GamutDescription(UT::FLOAT_XYZ* vertices, int vertexCount, UT::tagTRIANGLE* triangles, int triangleCount);
    virtual ~GamutDescription();
    // Takes the arrays over; null when they hold nothing to show.
    static std::unique_ptr<GamutDescription> ofSurface(UT::FLOAT_XYZ* vertices, int vertexCount,
                                                       UT::tagTRIANGLE* triangles, int triangleCount,
                                                       int drawMode = Solid | Transparent | WireFrame);
    static std::unique_ptr<GamutDescription> ofCloud(UT::FLOAT_XYZ* vertices, int vertexCount);
    Q_DISABLE_COPY_MOVE(GamutDescription)

    // The colours of one of the view's places for compared profiles.
    void assignColorAndName(int index, const QString& name, const QString& profilePath);

    // Puts the farthest face first. The matrix is OpenGL's, column by column.
    void SortFaces(const float* modelView);

    // Moves the vertices by such a matrix, without perspective. The normals stay as they are.
    void TransformGamutForDebugging(const double* matrix);

    // Reads a text file into buffers of the description's own. PreprocessFaces() makes it ready for drawing.
    bool ReadGamutFromFile(const QString& path);
    bool PreprocessFaces();
    void InitSortedFaceList();
    void FreeBuffers();

    // One normal for each vertex, in an array that belongs to the caller.
    static bool CalculateVertexNormals(const UT::FLOAT_XYZ* vertices, int vertexCount, const UT::tagTRIANGLE* triangles,
                                       int triangleCount, UT::FLOAT_XYZ** normals);
    // Turns all faces over when the body has the other orientation, seen from outside.
    static void MakeFacesPointOut(FaceWithDepthAndCenter* faces, const UT::FLOAT_XYZ* vertices, int vertexCount,
                                  const UT::tagTRIANGLE* triangles, int triangleCount, int orientation);

    UT::FLOAT_XYZ* vertices = nullptr;
    int vertexCount = 0;
    UT::tagTRIANGLE* triangles = nullptr;
    int triangleCount = 0;
    UT::FLOAT_XYZ* vertexNormals = nullptr;
    FaceWithDepthAndCenter* faces = nullptr;
    int maxVertices = 20000; // room for a file's
    int maxTriangles = 30000;
    QString name; // in the legend
    QString profilePath;
    QColor color = QColor(0, 255, 0);
    QColor frameColor = Qt::white;
    bool visible = true;
    int drawMode = Solid; // DrawMode
    int opacity = 100;    // of 255, when transparent
    float minDepth = 0;
    float maxDepth = 0;
    bool ownsGeometry = true;
};

#pragma once

#include "foundation/RememberedFile.h"
#include "gamut/GamutMesh.h"

#include <QColor>
#include <QString>

#include <memory>

// A triangle in the order of drawing.
struct FaceWithDepthAndCenter {
    std::array<int, 3> vertices;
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
    explicit GamutDescription(GamutMesh mesh);
    virtual ~GamutDescription() = default;
    // Null when the mesh holds nothing to show.
    static std::unique_ptr<GamutDescription> ofSurface(GamutMesh mesh, int drawMode = Solid | Transparent | WireFrame);
    static std::unique_ptr<GamutDescription> ofCloud(GamutMesh mesh);
    Q_DISABLE_COPY_MOVE(GamutDescription)

    // The colours of one of the view's places for compared profiles.
    void assignColorAndName(int index, const QString& name, const QString& profilePath);

    // Puts the farthest face first. The matrix is OpenGL's, column by column.
    void SortFaces(const std::array<float, 16>& modelView);

    // Moves the vertices by such a matrix, without perspective. The normals stay as they are.
    void TransformGamutForDebugging(const std::array<double, 16>& matrix);

    // Takes the geometry from a text file; a failure changes nothing.
    bool ReadGamutFromFile(const QString& path);
    void PreprocessFaces(); // makes the geometry ready for drawing
    void InitSortedFaceList();
    void CalculateVertexNormals();
    // Turns all faces over when the body has the other orientation, seen from outside.
    void MakeFacesPointOut(Orientation orientation);

    std::vector<UT::FLOAT_XYZ> vertices;
    std::vector<UT::tagTRIANGLE> triangles;
    std::vector<UT::FLOAT_XYZ> vertexNormals; // one for each vertex
    std::vector<FaceWithDepthAndCenter> faces;
    QString name; // in the legend
    RememberedFile profile;
    QColor color = QColor(0, 255, 0);
    QColor frameColor = Qt::white;
    bool visible = true;
    int drawMode = Solid; // DrawMode
    int opacity = 100;    // of 255, when transparent
    float minDepth = 0;
    float maxDepth = 0;
};

#pragma once

#include "colour/Patch.h"
#include "gamut/GLView.h"
#include "gamut/UT.h"

#include <QColor>
#include <QImage>
#include <QList>
#include <QPoint>
#include <QVector>

class GamutDescription;

// Shows gamuts in L*a*b* as bodies that the mouse turns, moves and zooms. Other 3-D views derive from it for its
// camera.
class GamutWindow : public GLView {
    Q_OBJECT

public:
    explicit GamutWindow(QWidget* parent = nullptr);
    ~GamutWindow() override;

    QSize sizeHint() const override { return {1000, 300}; }

    // The colours of compared profiles, by their places. Filled by the first window.
    static inline QVector<QColor> gamutColors;
    static inline QVector<QColor> gamutFrameColors;
    static inline bool _colorInitialized = false;
    static const QColor _sourceGamutColor;
    static const QColor _sourceGamutFrameColor;
    static const QColor _destinationGamutColor;
    static const QColor _destinationGamutFrameColor;

    void initGamutWindow(); // colours and point size of the profile pages

    // The gamuts stay their holder's, who takes them out of the list before deleting them. At most 20 are drawn.
    void SetGamutList(const QList<GamutDescription*>& gamuts) { gamutList = gamuts; }
    void ResetGamutList() { gamutList.clear(); }
    void release3DObjectAndClear(); // for a holder who has no list of its own

    void SetupViewPort(int width, int height);

    // The surface of a profile's gamut, and the measured colours of patches as points. The arrays belong to the caller;
    // without a result they are null and the counts -1.
    static void get3DVerticesAndFaces(UT::FLOAT_XYZ** vertices, UT::tagTRIANGLE** triangles, int* vertexCount,
                                      int* triangleCount, const QList<YKCT::Patch>& patches, bool hasMeasurements,
                                      const QString& profilePath);
    static void getVerticesFromMeasurements(UT::FLOAT_XYZ** vertices, int* vertexCount,
                                            const QList<YKCT::Patch>& patches, bool hasMeasurements);

    QColor GetBackgroundColor() const { return backgroundColor; }

    bool showLegend = false;
    float chipSize = 1; // of a measured colour
    float zoom = 0;     // how much more is visible

public slots:
    void setGamutSorting(bool gamutSortingON);
    void setGamutDepthTesting(bool depthTestingForGamutObjectsON);
    void EnableImprovedShadingMode(bool enable);
    void SetAxisColor(QColor color);
    void SetBackgroundColor(QColor color);
    void setZAxisValue(int zValue); // height of the a*b* disc
    void setTilt(int angle);
    void setRotation(int angle);

    // Shows a source and a destination beside each other; replaces one of them. Both belong to the caller.
    void onUpdateGamutGraph(QString profileName, QList<YKCT::Patch> patches, bool hasMeasurements, bool updateSource,
                            GamutDescription** sourceGamut, GamutDescription** destinationGamut, bool showSource,
                            bool showDestination);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void initializeGL() override;
    void resizeGL(int width, int height) override;
    void paintGL() override;

    // The camera: degrees about the axes of the screen, and the place of the scene
    double tilt = 40;
    double rotation = 20;
    double roll = 0;
    double panX = 0;
    double panY = 0;
    double offsetX = 0;
    double offsetY = -10;
    double offsetZ = 0;

    double axisWidth = 256;
    double axisHeight = 100;
    QColor backgroundColor = QColor(100, 100, 100);
    QColor axisColor = Qt::white;
    bool showDisc = false;    // the plane of a* and b* in its colours
    bool showTopAxes = false; // a second cross of a* and b* above

private:
    static void initGamutColors();

    void drawAxes();
    void drawAxisNames();
    void drawGamuts();
    void drawSolid(const GamutDescription& gamut) const;
    void drawWireFrame(const GamutDescription& gamut) const;
    void drawCloud(const GamutDescription& gamut) const;
    void drawDisc();
    void drawLegend();

    static constexpr double ViewExtent = 320; // what is visible from below to above, without zoom
    static constexpr double MinViewExtent = 10;

    QPoint lastMousePos;
    double discZ = -50;
    QImage discPicture;          // made when first shown
    bool improvedShading = true; // smooth where the surface bends a little, sharp at edges
    bool gamutSorting = true;
    bool depthTesting = true; // of transparent bodies
    QList<GamutDescription*> gamutList;
};

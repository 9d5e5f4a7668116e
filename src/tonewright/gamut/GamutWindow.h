#pragma once

#include "colour/Patch.h"
#include "gamut/GLView.h"
#include "gamut/GamutMesh.h"

#include <QColor>
#include <QImage>
#include <QList>
#include <QPoint>

#include <memory>

class GamutDescription;

// Shows gamuts in L*a*b* as bodies that the mouse turns, moves and zooms. Other 3-D views derive from it for its
// camera.
class GamutWindow : public GLView {
    Q_OBJECT

public:
    explicit GamutWindow(QWidget* parent = nullptr);
    ~GamutWindow() override;

    QSize sizeHint() const override { return {1000, 300}; }

    static constexpr QColor _sourceGamutColor{49, 130, 189};
    static constexpr QColor _sourceGamutFrameColor{8, 81, 156};
    static constexpr QColor _destinationGamutColor{244, 109, 67};
    static constexpr QColor _destinationGamutFrameColor{215, 48, 39};
    // The colours of compared profiles, by their places.
    static constexpr std::array gamutColors{_sourceGamutColor, _destinationGamutColor, QColor(35, 139, 69),
                                            QColor(106, 81, 163)};
    static constexpr std::array gamutFrameColors{_sourceGamutFrameColor, _destinationGamutFrameColor, QColor(0, 88, 36),
                                                 QColor(74, 20, 134)};

    void initGamutWindow(); // colours and point size of the profile pages

    // The gamuts stay their holder's, who takes them out of the list before deleting them. At most 20 are drawn.
    void SetGamutList(const QList<GamutDescription*>& gamuts) { gamutList = gamuts; }
    void ResetGamutList() { gamutList.clear(); }
    void release3DObjectAndClear(); // for a holder who has no list of its own

    void SetupViewPort(int width, int height);

    // The surface of a profile's gamut, and the measured colours of patches as points.
    static GamutMesh get3DVerticesAndFaces(const QList<YKCT::Patch>& patches, bool hasMeasurements,
                                           const QString& profilePath);
    static GamutMesh getVerticesFromMeasurements(const QList<YKCT::Patch>& patches, bool hasMeasurements);

    // Shows a source and a destination beside each other; replaces one of them.
    void onUpdateGamutGraph(const QString& profileName, const QList<YKCT::Patch>& patches, bool hasMeasurements,
                            bool updateSource, std::unique_ptr<GamutDescription>& sourceGamut,
                            std::unique_ptr<GamutDescription>& destinationGamut, bool showSource, bool showDestination);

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

#include "gamut/GamutWindow.h"

#include "gamut/GamutDescription.h"
#include "gamut/GamutMesh.h"

#include <QFileInfo>
#include <QMouseEvent>
#include <QWheelEvent>

#include <algorithm>
#include <utility>

namespace {

int turned(double angle, double pixels) {
    return (int(angle + 0.5 * pixels) + 360) % 360;
}

} // namespace

const QColor GamutWindow::_sourceGamutColor(49, 130, 189);
const QColor GamutWindow::_sourceGamutFrameColor(8, 81, 156);
const QColor GamutWindow::_destinationGamutColor(244, 109, 67);
const QColor GamutWindow::_destinationGamutFrameColor(215, 48, 39);

GamutWindow::GamutWindow(QWidget* parent)
    : GLView(parent) {
    if (!_colorInitialized)
        initGamutColors();
}

GamutWindow::~GamutWindow() = default;

void GamutWindow::initGamutColors() {
    gamutColors = {_sourceGamutColor, _destinationGamutColor, QColor(35, 139, 69), QColor(106, 81, 163)};
    gamutFrameColors = {_sourceGamutFrameColor, _destinationGamutFrameColor, QColor(0, 88, 36), QColor(74, 20, 134)};
    _colorInitialized = true;
}

void GamutWindow::initGamutWindow() {
    SetBackgroundColor(QColor(128, 128, 128));
    SetAxisColor(Qt::white);
    chipSize = 2;
}

void GamutWindow::release3DObjectAndClear() {
    qDeleteAll(gamutList);
    gamutList.clear();
}

// --- Where gamuts come from

void GamutWindow::get3DVerticesAndFaces(UT::FLOAT_XYZ** vertices, UT::tagTRIANGLE** triangles, int* vertexCount,
                                        int* triangleCount, const QList<YKCT::Patch>& patches, bool hasMeasurements,
                                        const QString& profilePath) {
    GamutMesh mesh;
    if (!patches.isEmpty() && hasMeasurements && !profilePath.isEmpty())
        mesh = GamutMesh::ofProfile(profilePath);
    mesh.handOut(vertices, triangles, vertexCount, triangleCount);
}

void GamutWindow::getVerticesFromMeasurements(UT::FLOAT_XYZ** vertices, int* vertexCount,
                                              const QList<YKCT::Patch>& patches, bool hasMeasurements) {
    GamutMesh mesh;
    if (!patches.isEmpty() && hasMeasurements)
        mesh = GamutMesh::ofMeasurements(patches);
    mesh.handOut(vertices, vertexCount);
}

void GamutWindow::onUpdateGamutGraph(QString profileName, QList<YKCT::Patch> patches, bool hasMeasurements,
                                     bool updateSource, GamutDescription** sourceGamut,
                                     GamutDescription** destinationGamut, bool showSource, bool showDestination) {
    UT::FLOAT_XYZ* vertices = nullptr;
    UT::tagTRIANGLE* triangles = nullptr;
    int vertexCount = -1, triangleCount = -1;
    std::unique_ptr<GamutDescription> gamut;
    if (profileName.isEmpty()) {
        getVerticesFromMeasurements(&vertices, &vertexCount, patches, hasMeasurements);
        gamut = GamutDescription::ofCloud(vertices, vertexCount);
    } else {
        get3DVerticesAndFaces(&vertices, &triangles, &vertexCount, &triangleCount, patches, hasMeasurements,
                              profileName);
        gamut = GamutDescription::ofSurface(vertices, vertexCount, triangles, triangleCount);
    }
    if (!gamut)
        return;

    gamut->profilePath = profileName;
    gamut->color = updateSource ? _sourceGamutColor : _destinationGamutColor;
    gamut->frameColor = updateSource ? _sourceGamutFrameColor : _destinationGamutFrameColor;
    gamut->name = (updateSource ? tr("Source:  ") : tr("Destination:  ")) + QFileInfo(profileName).fileName();
    delete std::exchange(*(updateSource ? sourceGamut : destinationGamut), gamut.release());

    gamutList.clear();
    for (const auto& [shown, visible] : {std::pair(*sourceGamut, showSource), {*destinationGamut, showDestination}}) {
        if (!shown)
            continue;
        shown->visible = visible;
        gamutList.append(shown);
    }
    depthTesting = false;
    update();
}

// --- How they are shown

void GamutWindow::setGamutSorting(bool gamutSortingON) {
    gamutSorting = gamutSortingON;
    update();
}

void GamutWindow::setGamutDepthTesting(bool depthTestingForGamutObjectsON) {
    depthTesting = depthTestingForGamutObjectsON;
    update();
}

void GamutWindow::EnableImprovedShadingMode(bool enable) {
    improvedShading = enable;
    update();
}

void GamutWindow::SetAxisColor(QColor color) {
    axisColor = color;
    update();
}

void GamutWindow::SetBackgroundColor(QColor color) {
    backgroundColor = color;
    update();
}

void GamutWindow::setZAxisValue(int zValue) {
    discZ = std::clamp(zValue, -50, 50);
    update();
}

void GamutWindow::setTilt(int angle) {
    tilt = (angle + 360) % 360;
}

void GamutWindow::setRotation(int angle) {
    rotation = (angle + 360) % 360;
}

// --- The camera

void GamutWindow::mousePressEvent(QMouseEvent* event) {
    lastMousePos = event->pos();
}

void GamutWindow::mouseMoveEvent(QMouseEvent* event) {
    const QPoint way = event->pos() - lastMousePos;
    lastMousePos = event->pos();
    if (event->buttons() & Qt::LeftButton) {
        tilt = turned(tilt, way.y());
        rotation = turned(rotation, way.x());
    } else if (event->buttons() & Qt::RightButton) {
        panX += 0.1 * way.x();
        panY -= 0.1 * way.y();
    }
    update();
}

void GamutWindow::wheelEvent(QWheelEvent* event) {
    const float zoomed = zoom + 0.04f * event->angleDelta().y();
    if (zoomed + ViewExtent > MinViewExtent)
        zoom = zoomed;
    update();
}

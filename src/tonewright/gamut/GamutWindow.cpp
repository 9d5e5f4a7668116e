/*
 * Keeps what the view shows and how: the list of gamuts, the display options and the camera that
 * the mouse moves. The methods here change this state and mostly ask for a repaint with update();
 * the drawing itself reads it later, in paintGL. The list holds bare pointers, so a gamut must
 * leave it before its owner deletes it.
 */
#include "gamut/GamutWindow.h"

#include "colour/Patch.h"
#include "gamut/GamutDescription.h"

#include <QFileInfo>
#include <QMouseEvent>
#include <QWheelEvent>

#include <algorithm>
#include <utility>

namespace {

// Half a degree for each pixel, cut to whole degrees and brought into 0 to 359. From 350, 40
// pixels give 370 and so 10; from 10, -30 pixels give -5 and so 355. Adding 360 once suffices for
// movements up to 720 pixels.
int turned(double angle, double pixels) {
    return (int(angle + 0.5 * pixels) + 360) % 360;
}

} // namespace

GamutWindow::GamutWindow(QWidget* parent)
    : GLView(parent) {}

GamutWindow::~GamutWindow() = default;

void GamutWindow::initGamutWindow() {
    SetBackgroundColor(QColor(128, 128, 128));
    SetAxisColor(Qt::white);
    chipSize = 2;
}

void GamutWindow::release3DObjectAndClear() {
    // Fits gamuts that nobody else owns. Those listed by onUpdateGamutGraph belong to unique_ptrs,
    // which would delete them a second time.
    qDeleteAll(gamutList);
    gamutList.clear();
}

// --- Where gamuts come from

GamutMesh GamutWindow::get3DVerticesAndFaces(const QList<YKCT::Patch>& patches, bool hasMeasurements,
                                             const QString& profilePath) {
    // Patches and measurements merely decide whether there is a surface; its shape comes from the
    // profile alone.
    const bool isThere = !patches.isEmpty() && hasMeasurements && !profilePath.isEmpty();
    return isThere ? GamutMesh::ofProfile(profilePath) : GamutMesh();
}

GamutMesh GamutWindow::getVerticesFromMeasurements(const QList<YKCT::Patch>& patches, bool hasMeasurements) {
    return hasMeasurements ? GamutMesh::ofMeasurements(patches) : GamutMesh();
}

void GamutWindow::onUpdateGamutGraph(const QString& profileName, const QList<YKCT::Patch>& patches,
                                     bool hasMeasurements, bool updateSource,
                                     std::unique_ptr<GamutDescription>& sourceGamut,
                                     std::unique_ptr<GamutDescription>& destinationGamut, bool showSource,
                                     bool showDestination) {
    auto gamut = profileName.isEmpty()
                     ? GamutDescription::ofCloud(getVerticesFromMeasurements(patches, hasMeasurements))
                     : GamutDescription::ofSurface(get3DVerticesAndFaces(patches, hasMeasurements, profileName));
    // Without anything to show, the former gamut, the list and the depth setting stay as they
    // were.
    if (!gamut)
        return;

    gamut->profile = RememberedFile(profileName);
    gamut->color = updateSource ? _sourceGamutColor : _destinationGamutColor;
    gamut->frameColor = updateSource ? _sourceGamutFrameColor : _destinationGamutFrameColor;
    gamut->name = (updateSource ? tr("Source:  ") : tr("Destination:  ")) + QFileInfo(profileName).fileName();
    (updateSource ? sourceGamut : destinationGamut) = std::move(gamut);

    // The assignment above may have deleted a gamut that is still listed, so the list is rebuilt
    // before anything paints.
    gamutList.clear();
    for (const auto& [shown, visible] :
         {std::pair(sourceGamut.get(), showSource), {destinationGamut.get(), showDestination}}) {
        if (!shown)
            continue;
        shown->visible = visible;
        gamutList.append(shown);
    }
    // Two transparent bodies would otherwise hide parts of each other by their depths instead of
    // shining through.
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
    // In the scene, height 0 is L* 50, so the range from -50 to 50 covers L* 0 to 100.
    discZ = std::clamp(zValue, -50, 50);
    update();
}

void GamutWindow::setTilt(int angle) {
    // Brings angles from -360 upwards into 0 to 359: -30 becomes 330.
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
        // Widget coordinates grow downwards and the scene's upwards, hence the minus.
        panY -= 0.1 * way.y();
    }
    update();
}

void GamutWindow::wheelEvent(QWheelEvent* event) {
    // A usual wheel step of 120 changes the visible height by 4.8 units. A step that would leave
    // 10 or less is dropped: from a zoom of -307, -4.8 would leave 8.2.
    const float zoomed = zoom + 0.04f * event->angleDelta().y();
    if (zoomed + ViewExtent > MinViewExtent)
        zoom = zoomed;
    update();
}

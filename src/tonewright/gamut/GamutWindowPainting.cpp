/*
 * Draws a frame with OpenGL's fixed pipeline: the axes, the gamuts, the disc and the names under
 * the camera's matrices, then the legend in pixels of the view. Texts are merely noted through
 * write; GLView paints them over the finished picture. OpenGL's settings outlast each method and
 * even the frame, so a method sets those it depends on and puts back the ones that would disturb
 * others. SortFaces has to run before the faces are drawn, which drawGamuts sees to.
 */
#include "gamut/GamutDescription.h"
#include "gamut/GamutWindow.h"

#include <QOpenGLTexture>
#include <QVector3D>

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

constexpr int MaxGamuts = 20;
constexpr int WireOpacity = 60;       // on a solid, whose shape it hints at
constexpr float MiddleLightness = 50; // lies in the origin of the scene

// Puts the matrix back at the end of a block.
class SavedMatrix {
public:
    // Acts on the stack of the current matrix mode, so that mode must be the same again when the
    // object goes out of scope.
    SavedMatrix() { glPushMatrix(); }
    ~SavedMatrix() { glPopMatrix(); }
    Q_DISABLE_COPY_MOVE(SavedMatrix)
};

void turn(GLenum capability, bool on) {
    if (on)
        glEnable(capability);
    else
        glDisable(capability);
}

void setColor(const QColor& color, int alpha = 255) {
    glColor4ub(GLubyte(color.red()), GLubyte(color.green()), GLubyte(color.blue()), GLubyte(alpha));
}

void addVertex(const UT::FLOAT_XYZ& point) {
    glVertex3f(point.x, point.y, point.z);
}

// A light that stands still while the bodies turn. Their normals point inwards, as their triangles run clockwise; so it
// stands behind the scene.
void setLighting() {
    const auto grey = [](float level) { return std::array{level, level, level, 1.0f}; };
    constexpr std::array<GLfloat, 4> position{0.2f, -0.2f, -0.5f, 0};
    const SavedMatrix saved;
    // OpenGL transforms a light's position by the matrix in force at this call. With the identity
    // the light stays fixed to the screen; with the camera's matrix it would turn with the bodies.
    glLoadIdentity();
    glEnable(GL_DEPTH_TEST);
    // Goes with the clockwise faces from PreprocessFaces. With the other setting, culling would
    // remove the near side and show the far one.
    glFrontFace(GL_CW);
    glEnable(GL_CULL_FACE);
    glEnable(GL_LIGHTING);
    glLightfv(GL_LIGHT0, GL_AMBIENT, grey(0.14f).data());
    glLightfv(GL_LIGHT0, GL_DIFFUSE, grey(0.5f).data());
    glLightfv(GL_LIGHT0, GL_SPECULAR, grey(0.13f).data());
    // The last element, 0, makes this a direction, not a place. A face turned to the viewer has an
    // inward normal near (0, 0, -1); its product with the direction is +0.5, so it is lit.
    glLightfv(GL_LIGHT0, GL_POSITION, position.data());
    glEnable(GL_LIGHT0);
    // Lets setColor determine the lit material. The alpha of a lit vertex comes from the diffuse
    // material, so the opacity of transparent bodies depends on this too.
    glColorMaterial(GL_FRONT, GL_AMBIENT_AND_DIFFUSE);
    glEnable(GL_COLOR_MATERIAL);
    glMaterialfv(GL_FRONT, GL_SPECULAR, grey(1).data());
    glMaterialf(GL_FRONT, GL_SHININESS, 80);
}

// How much of a face's own normal a vertex gets, by how far the surface bends there.
float edgeSharpness(const UT::FLOAT_XYZ& vertexNormal, const UT::FLOAT_XYZ& faceNormal) {
    const float bend =
        3 * std::hypot(vertexNormal.x - faceNormal.x, vertexNormal.y - faceNormal.y, vertexNormal.z - faceNormal.z);
    // Normals up to 0.1 apart give 0, a smooth surface; from about 0.17 they give 1, a sharp edge.
    // In between it rises evenly: 0.13 gives a bend of 0.39 and so 0.45.
    return std::clamp((bend - 0.3f) * 5, 0.0f, 1.0f);
}

void drawFace(const GamutDescription& gamut, const FaceWithDepthAndCenter& face, bool sharpensEdges) {
    const auto& [a, b, c] = face.vertices;
    const auto normal = UT::CalculateTriangleNormal(gamut.vertices[a], gamut.vertices[b], gamut.vertices[c]);
    // Runs between glBegin and glEnd. Leaving before the first corner keeps the corners of the
    // following triangles in their groups of three.
    if (!normal)
        return;
    for (const int vertex : face.vertices) {
        const UT::FLOAT_XYZ& smooth = gamut.vertexNormals[vertex];
        const float f = sharpensEdges ? edgeSharpness(smooth, *normal) : 0;
        // Moves from the vertex's mean normal, at f = 0, to the face's own, at f = 1.
        glNormal3f(smooth.x + f * (normal->x - smooth.x), smooth.y + f * (normal->y - smooth.y),
                   smooth.z + f * (normal->z - smooth.z));
        addVertex(gamut.vertices[vertex]);
    }
}

// D65, as screens have it.
QColor colorOf(const UT::FLOAT_XYZ& lab) {
    // Undoes the cube root of L*a*b*, with its straight part for dark colours. L* 50 without a*
    // and b* gives f = 0.569 and Y = 0.184, which ends as the grey 118, 118, 118.
    const auto linear = [](double f) { return f * f * f > 0.008856 ? f * f * f : (f - 16.0 / 116) / 7.787; };
    const double fy = (lab.z + 16) / 116;
    const double X = 0.95047 * linear(fy + lab.x / 500);
    const double Y = linear(fy);
    const double Z = 1.08883 * linear(fy - lab.y / 200);
    const auto encoded = [](double c) {
        // Many L*a*b* colours lie outside what a screen shows. Cutting each channel keeps the
        // result within the 0 to 255 that QColor accepts.
        c = std::clamp(c, 0.0, 1.0);
        return int(255 * (c <= 0.0031308 ? 12.92 * c : 1.055 * std::pow(c, 1 / 2.4) - 0.055));
    };
    return {encoded(3.2406 * X - 1.5372 * Y - 0.4986 * Z), encoded(-0.9689 * X + 1.8758 * Y + 0.0415 * Z),
            encoded(0.0557 * X - 0.2040 * Y + 1.0570 * Z)};
}

} // namespace

void GamutWindow::initializeGL() {
    glShadeModel(GL_SMOOTH);
    glEnable(GL_DEPTH_TEST);
}

void GamutWindow::resizeGL(int, int) {
    // The canvas's own measures are passed over: SetupViewPort takes the view's size and applies
    // the pixel density itself.
    SetupViewPort(width(), height());
}

void GamutWindow::SetupViewPort(int width, int height) {
    // canvas() is null until the view has been shown, so this mustn't be called earlier.
    canvas()->makeCurrent();
    const double density = devicePixelRatioF();
    glViewport(0, 0, qRound(width * density), qRound(height * density));
    const double halfHeight = std::max<double>(ViewExtent + zoom, MinViewExtent) / 2;
    // Units are equally long in both directions, so a wide view sees more at its sides: 1000 by
    // 300 pixels show 320 units in height and about 1067 in width. The lower bound of 1 guards the
    // division for a view without height.
    const double halfWidth = halfHeight * width / std::max(height, 1);
    glMatrixMode(GL_PROJECTION);
    glLoadIdentity();
    glOrtho(-halfWidth, halfWidth, -halfHeight, halfHeight, -1000, 1000);
    // Callers rely on being left in this mode with an identity matrix; paintGL puts the camera on
    // top of it.
    glMatrixMode(GL_MODELVIEW);
    glLoadIdentity();
}

void GamutWindow::paintGL() {
    {
        const SavedMatrix saved;
        // Needed in each frame, as drawLegend leaves its own projection behind.
        SetupViewPort(width(), height());
        glClearColor(GLclampf(backgroundColor.redF()), GLclampf(backgroundColor.greenF()),
                     GLclampf(backgroundColor.blueF()), 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        // The calls take effect on a point in reverse order: L* is set upright first, then the
        // scene turns about it, tilts towards the viewer and moves last. Another order would tilt
        // about an axis of the body instead of the screen's.
        glTranslated(offsetX + panX, offsetY + panY, offsetZ);
        glRotated(tilt, 1, 0, 0);
        glRotated(rotation, 0, 1, 0);
        glRotated(roll, 0, 0, 1);
        glRotated(-90, 1, 0, 0); // L* upwards
        drawAxes();
        drawGamuts();
        if (showDisc)
            drawDisc();
        // Has to stay within this block, since placeOf reads the camera's matrices as they are
        // now.
        drawAxisNames();
    }
    drawLegend();
}

// --- The bodies

void GamutWindow::drawGamuts() {
    const SavedMatrix saved;
    // Moves L* 50 to the origin, so that bodies turn about their middle. The matrix is read after
    // this, as the depths must include the shift.
    glTranslatef(0, 0, -MiddleLightness);
    std::array<float, 16> modelView{};
    glGetFloatv(GL_MODELVIEW_MATRIX, modelView.data());

    // A copy, so that sorting for the frame leaves the order of gamutList, and with it the legend,
    // alone.
    std::vector<GamutDescription*> gamuts(gamutList.begin(),
                                          gamutList.begin() + std::min<qsizetype>(gamutList.size(), MaxGamuts));
    for (GamutDescription* const gamut : gamuts)
        gamut->SortFaces(modelView);
    if (gamutSorting) {
        // What shines through comes last, the rest from the back to the front.
        constexpr int shining = GamutDescription::Solid | GamutDescription::Transparent;
        const auto place = [](const GamutDescription* gamut) {
            const bool isShining = (gamut->drawMode & shining) == shining;
            // False sorts before true, so shining bodies follow the others. They share the key 0,
            // and the stable sort keeps them in the order of the list.
            return std::pair(isShining, isShining ? 0 : gamut->maxDepth);
        };
        std::stable_sort(gamuts.begin(), gamuts.end(),
                         [place](const auto* a, const auto* b) { return place(a) < place(b); });
    }
    for (GamutDescription* const gamut : gamuts) {
        if (!gamut->visible)
            continue;
        if (gamut->drawMode & GamutDescription::Solid)
            drawSolid(*gamut);
        if (gamut->drawMode & GamutDescription::WireFrame)
            drawWireFrame(*gamut);
        if (gamut->drawMode & GamutDescription::Cloud)
            drawCloud(*gamut);
    }
}

void GamutWindow::drawSolid(const GamutDescription& gamut) const {
    setLighting();
    const bool isTransparent = gamut.drawMode & GamutDescription::Transparent;
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    glPolygonMode(GL_FRONT, GL_FILL);
    // Must come after setLighting, which turns the test on. While it is off no depths are written
    // either, and the look depends on SortFaces having put the farthest face first.
    turn(GL_DEPTH_TEST, depthTesting || !isTransparent);
    setColor(gamut.color, isTransparent ? gamut.opacity : 255);
    glBegin(GL_TRIANGLES);
    for (const FaceWithDepthAndCenter& face : gamut.faces)
        drawFace(gamut, face, improvedShading);
    glEnd();
}

void GamutWindow::drawWireFrame(const GamutDescription& gamut) const {
    const bool isOnSolid = gamut.drawMode & GamutDescription::Solid;
    setLighting();
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    glPolygonMode(GL_FRONT, GL_LINE);
    glLineWidth(1);
    // The lines are still tested against the depths but leave none of their own, so they don't cut
    // into bodies drawn later.
    glDepthMask(GL_FALSE);
    setColor(isOnSolid ? gamut.frameColor : gamut.color, isOnSolid ? WireOpacity : 255);
    glBegin(GL_TRIANGLES);
    for (const FaceWithDepthAndCenter& face : gamut.faces) {
        const auto& corners = face.vertices;
        for (int corner = 0; corner < 3; ++corner) {
            // Two neighbours run through their common edge in opposite directions, so the flag is
            // set in one of them: edge 3 to 7 is drawn by the triangle that goes from 3 to 7. The
            // flag belongs to the edge that starts at the next vertex and has to precede it.
            glEdgeFlag(corners[corner] < corners[(corner + 1) % 3]); // the neighbour draws the others
            const UT::FLOAT_XYZ& normal = gamut.vertexNormals[corners[corner]];
            glNormal3f(normal.x, normal.y, normal.z);
            addVertex(gamut.vertices[corners[corner]]);
        }
    }
    glEnd();
    glEdgeFlag(GL_TRUE);
    // While the mask is off, even glClear leaves the depth buffer untouched, so the next frame
    // would start with old depths.
    glDepthMask(GL_TRUE);
    glPolygonMode(GL_FRONT, GL_FILL);
}

// Each colour as itself, whatever the light.
void GamutWindow::drawCloud(const GamutDescription& gamut) const {
    glDisable(GL_LIGHTING);
    glEnable(GL_DEPTH_TEST);
    glFrontFace(GL_CW);
    const float s = chipSize / 2;
    for (const UT::FLOAT_XYZ& vertex : gamut.vertices) {
        const auto& [x, y, z] = vertex;
        const std::array<UT::FLOAT_XYZ, 4> corners{
            {{x - s, y - s, z - s}, {x + s, y - s, z - s}, {x, y + s, z - s}, {x, y, z + s}}};
        setColor(colorOf(vertex));
        glBegin(GL_TRIANGLE_STRIP);
        // A small tetrahedron about the point. The strip yields the faces 012, 213, 230 and 031,
        // each clockwise from outside, so they show whether or not an earlier body left culling
        // on; the last corner repeats the first face.
        for (const int corner : {0, 1, 2, 3, 0, 1, 2})
            addVertex(corners[corner]);
        glEnd();
    }
}

// --- What stands around them

void GamutWindow::drawAxes() {
    glEnable(GL_DEPTH_TEST);
    glLineWidth(2);
    // Lighting and blending may still be on from the bodies of the previous frame and would change
    // the colour of the lines.
    glDisable(GL_LIGHTING);
    glDisable(GL_BLEND);
    setColor(axisColor);
    const double w = axisWidth / 2, h = axisHeight / 2;
    // Without the upper cross, the L* axis reaches 5 units beyond L* 100.
    const double top = showTopAxes ? h : h + 5;
    glBegin(GL_LINES);
    for (const double z : {-h, h}) {
        if (z == h && !showTopAxes)
            continue;
        glVertex3d(-w, 0, z), glVertex3d(w, 0, z);
        glVertex3d(0, -w, z), glVertex3d(0, w, z);
    }
    glVertex3d(0, 0, top), glVertex3d(0, 0, -h);
    glEnd();
}

// Readable in front of every body. They keep clear of the lines from every side.
void GamutWindow::drawAxisNames() {
    const double w = axisWidth / 2, h = axisHeight / 2;
    const double top = showTopAxes ? h : h + 5;
    // Texts run to the right from their place, so the name on the left needs more room. With half
    // the angle, that room passes from one end to the other within half a turn: at rotation 0,
    // "-a" gets 15 units more and "+a" none; at 180 it is the reverse.
    const double angle = UT::DegreesToRadians(rotation) / 2, end = w + 5;
    const double awayB = std::abs(15 * std::sin(angle + M_PI_4));
    const auto name = [this](double a, double b, double height, const QString& text) {
        write(placeOf(QVector3D(float(a), float(b), float(height))), text, axisColor);
    };
    name(-std::abs(int(15 * std::cos(angle))) - end, 0, -h, QStringLiteral("-a"));
    name(std::abs(int(15 * std::sin(angle))) + end, 0, -h, QStringLiteral("+a"));
    name(0, -std::abs(15 * std::cos(angle + M_PI_4)) - end, -h, QStringLiteral("-b"));
    name(0, awayB + end, -h, QStringLiteral("+b"));
    name(0, awayB - 8, top + 5, QStringLiteral("L*"));
}

// The colours of a* and b* at a middling lightness.
void GamutWindow::drawDisc() {
    const double radius = axisWidth / 2;
    if (discPicture.isNull()) {
        constexpr int side = 256;
        constexpr float lightness = 70;
        discPicture = QImage(side, side, QImage::Format_RGB32);
        for (int row = 0; row < side; ++row)
            for (int column = 0; column < side; ++column) {
                // Maps the picture onto the square around the disc: with a radius of 128, column 0
                // is a* -128, column 128 is 0 and column 255 is 127. Rows do the same for b*.
                const double a = (2.0 * column / side - 1) * radius, b = (2.0 * row / side - 1) * radius;
                discPicture.setPixelColor(column, row, colorOf({float(a), float(b), lightness}));
            }
    }
    QOpenGLTexture texture(discPicture); // freed while its context is at hand
    texture.setMinMagFilters(QOpenGLTexture::LinearMipMapNearest, QOpenGLTexture::Linear);
    glDisable(GL_LIGHTING);
    // The disc can be seen from below as well, where culling could remove it.
    glDisable(GL_CULL_FACE);
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_TEXTURE_2D);
    texture.bind();
    // The texture is multiplied by the current colour, so anything but white would tint it.
    setColor(Qt::white);
    constexpr int corners = 50;
    glBegin(GL_TRIANGLE_FAN);
    for (int i = 0; i < corners; ++i) {
        const double angle = 2 * M_PI * i / corners;
        // The same angle serves picture and place: at 0 both lie in the middle of the right edge,
        // at a* = radius. This keeps the colours at their own a* and b*.
        glTexCoord2d((1 + std::cos(angle)) / 2, (1 + std::sin(angle)) / 2);
        glVertex3d(radius * std::cos(angle), radius * std::sin(angle), discZ);
    }
    glEnd();
    // Left on, it would colour whatever is drawn next by the texture.
    glDisable(GL_TEXTURE_2D);
}

void GamutWindow::drawLegend() {
    if (!showLegend)
        return;
    glMatrixMode(GL_PROJECTION);
    glLoadIdentity();
    // One unit is one pixel of the view, with y growing downwards from the top. The places given
    // to write are counted in the same way, so boxes and names fit together.
    glOrtho(0, width(), height(), 0, -1, 1);
    glMatrixMode(GL_MODELVIEW);
    const SavedMatrix saved;
    glLoadIdentity();
    glDisable(GL_LIGHTING);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_BLEND);
    // With y turned over, the winding of the boxes is reversed too, so culling could drop them.
    glDisable(GL_CULL_FACE);
    int y = 10;
    for (const GamutDescription* const gamut : gamutList) {
        setColor(gamut->color);
        glRecti(10, y, 20, y + 10);
        setColor(gamut->frameColor);
        glBegin(GL_LINE_LOOP);
        glVertex2i(10, y), glVertex2i(20, y), glVertex2i(20, y + 10), glVertex2i(10, y + 10);
        glEnd();
        // The baseline lies 8 pixels below the top of the box. For the second gamut, y is 24: its
        // box reaches from 24 to 34 and its name stands on 32.
        write(QPointF(24, y + 8), gamut->name, Qt::black);
        y += 14;
    }
}

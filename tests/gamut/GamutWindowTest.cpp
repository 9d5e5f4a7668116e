/*
 * Tests the gamut window by really showing it and comparing whole pictures or single pixels. The
 * fixture's load() turns profiles into descriptions, keeps them in gamuts and gives the window
 * plain pointers, so a test can change a description and see the effect in the next picture. Other
 * tests send mouse events or replace gamuts through the window's own methods. The last test does
 * without the fixture, since that one demands a working canvas.
 */
#include "gamut/GamutWindow.h"
#include "colour/ProfilesDirectory.h"
#include "gamut/GamutDescription.h"

#include <QFileInfo>
#include <QLabel>
#include <QWheelEvent>
#include <QtTest>

#include <gtest/gtest.h>

namespace {

class Window : public GamutWindow {
public:
    Window() {
        // The pixel positions in the tests below are measured in a window of this size.
        resize(400, 300);
        show();
    }
    using GamutWindow::rotation;
    using GamutWindow::showDisc;
    using GamutWindow::tilt;

    // Draws the window afresh on each call, so changes show without waiting for a paint event.
    QImage picture() { return grab().toImage(); }
};

struct GamutWindowTest : testing::Test {
    // If either assertion fails, the body of the test is skipped; its pictures would say nothing
    // about the drawing.
    void SetUp() override {
        ASSERT_TRUE(window.canvas()->isValid());
        ASSERT_TRUE(QTest::qWaitFor([this] { return window.windowHandle()->isExposed(); }));
    }

    // The application's own profiles; all show a wide range of colours.
    void load(const QStringList& names, int drawMode) {
        // Serves only to find the folder: the named profiles are looked up beside this one.
        const QFileInfo own(ProfilesDirectory::getInstance()->getRGBProfilePath());
        const QList<YKCT::Patch> patches{YKCT::Patch()};
        QList<GamutDescription*> shown;
        for (const QString& name : names) {
            gamuts.push_back(GamutDescription::ofSurface(
                GamutWindow::get3DVerticesAndFaces(patches, true, own.path() + '/' + name)));
            ASSERT_TRUE(gamuts.back()) << name.toStdString();
            // The description isn't in the list yet, so the indexes run 0, 1, 2 within one call.
            gamuts.back()->assignColorAndName(shown.size(), name, name);
            gamuts.back()->drawMode = drawMode;
            shown.append(gamuts.back().get());
        }
        window.SetGamutList(shown);
    }

    Window window;
    // Owns what the window merely points to. A description must stay here for as long as it is in
    // the window's list.
    std::vector<std::unique_ptr<GamutDescription>> gamuts;
};

} // namespace

// A body whose normals point the wrong way is nearly black, one without common normals has facets.
TEST_F(GamutWindowTest, ShowsASmoothBodyInItsLight) {
    load({"sRGB-Profile.icc"}, GamutDescription::Solid);
    const QImage picture = window.picture();
    // Each pixel is compared with its left neighbour, not with the first. A slow change of light
    // across the 70 pixels is allowed, but a jump of more than 4, as at the edge of a facet, is
    // not.
    int brightness = picture.pixelColor(205, 175).blue();
    for (int x = 205; x < 275; ++x) { // on the side that faces the viewer
        const int next = picture.pixelColor(x, 175).blue();
        EXPECT_GT(next, gamuts[0]->color.blue() / 2) << x;
        EXPECT_NEAR(next, brightness, 4) << x;
        brightness = next;
    }
}

// Otherwise the far walls of the body appear instead of the near ones. Printers' gamuts have dents that deceive.
TEST_F(GamutWindowTest, DrawsEveryProfileClockwiseFromOutside) {
    load({"sRGB-Profile.icc", "CMYK-Profile.icc", "CMYK_1-Profile.icc", "CMYK_4-Profile.icc"}, GamutDescription::Solid);
    for (const auto& gamut : gamuts) {
        double volume = 0; // negative for faces that run clockwise
        for (const FaceWithDepthAndCenter& face : gamut->faces) {
            const auto& [a, b, c] = face.vertices;
            const UT::FLOAT_XYZ &p = gamut->vertices[a], &q = gamut->vertices[b], &r = gamut->vertices[c];
            // Adds p · (q × r), six times the signed volume of the tetrahedron between the face
            // and the origin. The corners (1,0,0), (0,1,0), (0,0,1) run anticlockwise seen from
            // outside and give 1; with two of them swapped they give -1. Over a closed body the
            // sum doesn't depend on where the origin lies.
            volume += p.x * (q.y * r.z - q.z * r.y) + p.y * (q.z * r.x - q.x * r.z) + p.z * (q.x * r.y - q.y * r.x);
        }
        // Asks for more than the right sign: the body must hold over 1e5 / 6, about 16,667 cubic
        // units, so a few odd faces can't decide the result.
        EXPECT_LT(volume, -1e5) << gamut->name.toStdString();
    }
}

TEST_F(GamutWindowTest, ShowsFiveProfilesThroughEachOther) {
    load({"sRGB-Profile.icc", "CMYK-Profile.icc", "CMYK_1-Profile.icc", "CMYK_4-Profile.icc",
          "Corvane_LinearProfile.icc"},
         GamutDescription::Solid | GamutDescription::Transparent | GamutDescription::WireFrame);
    // With depth testing a body inside another could be lost altogether. Without it, each of the
    // five has to leave its mark on the picture.
    window.setGamutDepthTesting(false);
    const QImage all = window.picture();
    for (const auto& gamut : gamuts) {
        gamut->visible = false;
        EXPECT_NE(window.picture(), all) << gamut->name.toStdString();
        gamut->visible = true;
    }
    // Hiding and showing the bodies again must leave nothing behind.
    EXPECT_EQ(window.picture(), all);
}

TEST_F(GamutWindowTest, ShowsMeasuredColoursAsTheyAreWhateverStandsBesideThem) {
    load({"CMYK-Profile.icc"}, GamutDescription::Solid);
    gamuts[0]->visible = false;
    // The coordinates are a*, b*, L*, with the lightness last.
    gamuts.push_back(GamutDescription::ofCloud({{{80.1f, 67.2f, 53.2f}}, {}})); // sRGB's red
    // load() gave the window the profile alone, so the list is set again with the measured colour
    // in it.
    window.SetGamutList({gamuts[0].get(), gamuts[1].get()});
    window.chipSize = 60;
    // One pixel that is almost pure red is enough. The margins are 2 steps for red and 8 for green
    // and blue.
    const auto hasRed = [this] {
        const QImage picture = window.picture();
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                if (const QColor c = picture.pixelColor(x, y); c.red() >= 253 && c.green() <= 8 && c.blue() <= 8)
                    return true;
        return false;
    };
    EXPECT_TRUE(hasRed());
    gamuts[0]->visible = true;
    // With the body visible, its light must not tint the measured colour.
    EXPECT_TRUE(hasRed());
}

TEST_F(GamutWindowTest, ShowsThePlaneOfColoursAtAHeight) {
    window.showDisc = true;
    window.setTilt(90);
    window.setRotation(0);
    const QImage picture = window.picture(); // from above: a* to the right, b* upwards
    // These lie left and right of the middle of the 400 pixels, at negative and positive a*. The
    // pair further down lies below and above the middle, where blue belongs to negative b*.
    const QColor green = picture.pixelColor(100, 155), red = picture.pixelColor(300, 155);
    EXPECT_GT(red.red(), red.green() + 50);
    EXPECT_GT(green.green(), green.red() + 50);
    EXPECT_GT(picture.pixelColor(205, 255).blue(), picture.pixelColor(205, 60).blue() + 50);
    window.setTilt(40);
    window.setZAxisValue(-70);
    const QImage lowest = window.picture();
    window.setZAxisValue(-50);
    // The height has a lower bound: -70 gives the same plane as -50, whereas 0 gives another.
    EXPECT_EQ(window.picture(), lowest);
    window.setZAxisValue(0);
    EXPECT_NE(window.picture(), lowest);
}

// Also where a unit of the window is more than one pixel: see CMakeLists.txt.
TEST_F(GamutWindowTest, NamesTheAxesWhereTheyEnd) {
    window.setTilt(0);
    window.setRotation(0);
    // Brought back to 400 by 300, because a grab has more pixels than that on a dense screen and
    // the places below would miss the letters.
    const QImage picture = window.picture().scaled(400, 300); // from the front
    const QColor background = picture.pixelColor(0, 0);
    // Finds out whether there is anything but background, not which letters they are. The empty
    // image takes size and format from the part, so that only the contents are compared.
    const auto isWrittenIn = [&](const QRect& place) {
        const QImage part = picture.copy(place);
        QImage empty(part.size(), part.format());
        empty.fill(background);
        return part != empty;
    };
    EXPECT_TRUE(isWrittenIn({58, 195, 18, 12})) << "-a";
    EXPECT_TRUE(isWrittenIn({324, 195, 22, 12})) << "+a";
    EXPECT_TRUE(isWrittenIn({198, 92, 20, 12})) << "L*";
}

TEST_F(GamutWindowTest, DrawsTwentyGamutsAndNoMore) {
    load({"sRGB-Profile.icc"}, GamutDescription::Solid);
    GamutDescription empty;
    // Twenty descriptions without a body use up all the places.
    QList<GamutDescription*> shown = QVector<GamutDescription*>(20, &empty).toList();
    window.SetGamutList(shown);
    const QImage none = window.picture();
    // This appends to the list itself, so the real body is number 21 and must not appear. Once the
    // first entry is removed it is number 20 and must.
    window.SetGamutList(shown << gamuts[0].get());
    EXPECT_EQ(window.picture(), none);
    shown.removeFirst();
    window.SetGamutList(shown);
    EXPECT_NE(window.picture(), none);
}

TEST_F(GamutWindowTest, TurnsAndZoomsWithTheMouse) {
    // Each drag is a new press at the same place and one move, so way is the whole distance. What
    // it returns is the state after all drags so far.
    const auto drag = [this](const QPoint& way) {
        const QPointF start(200, 150);
        QMouseEvent press(QEvent::MouseButtonPress, start, window.mapToGlobal(start), Qt::LeftButton, Qt::LeftButton,
                          Qt::NoModifier);
        QMouseEvent move(QEvent::MouseMove, start + way, window.mapToGlobal(start + way), Qt::NoButton, Qt::LeftButton,
                         Qt::NoModifier);
        QCoreApplication::sendEvent(&window, &press);
        QCoreApplication::sendEvent(&window, &move);
        return std::pair(window.tilt, window.rotation);
    };
    EXPECT_EQ(drag({0, 2}), std::pair(41.0, 20.0));
    // Half a degree for each pixel: 50 pixels to the left take the rotation from 20 to -5, which
    // is kept as 355.
    EXPECT_EQ(drag({-50, 0}), std::pair(41.0, 355.0));
    window.setTilt(-30);
    // A drag of no length changes nothing, but shows that -30 is kept as 330.
    EXPECT_EQ(drag({0, 0}).first, 330);

    const auto turnWheel = [this](int notches) {
        const QPointF place(200, 150);
        // Qt reports 120 for one notch of an ordinary wheel.
        QWheelEvent event(place, window.mapToGlobal(place.toPoint()), {}, {0, 120 * notches}, Qt::NoButton,
                          Qt::NoModifier, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(&window, &event);
        return window.picture();
    };
    const QImage before = window.picture();
    const QImage nearest = turnWheel(-64);
    EXPECT_NE(nearest, before);
    EXPECT_EQ(turnWheel(-1), nearest); // there is an end to it
    // The notch beyond the end must not be stored up, or the way back would stop short of the
    // first picture.
    EXPECT_EQ(turnWheel(64), before);
}

TEST_F(GamutWindowTest, ReplacesTheSourceOrTheDestination) {
    const QString path = ProfilesDirectory::getInstance()->getCMYKProfilePath();
    std::unique_ptr<GamutDescription> source, destination;
    const auto update = [&](const QString& profile, bool isSource) {
        // Both pointers are passed each time; isSource decides which of them is replaced.
        window.onUpdateGamutGraph(profile, {YKCT::Patch()}, true, isSource, source, destination, true, false);
    };
    update(path, true);
    update(path, false);
    ASSERT_TRUE(source && destination);
    EXPECT_EQ(source->name, "Source:  CMYK-Profile.icc");
    EXPECT_EQ(destination->color, GamutWindow::_destinationGamutColor);
    EXPECT_TRUE(source->visible && !destination->visible);
    // Comparing addresses shows that the old object itself was kept, not rebuilt with the same
    // contents.
    const GamutDescription* const former = source.get();
    update("/no/profile.icc", true);
    update({}, true); // patches without measurements
    EXPECT_EQ(source.get(), former);
    // Source and destination are destroyed before the fixture's window, so the window has to let
    // go of them first.
    window.ResetGamutList();
}

TEST(WithoutOpenGL, TheWindowSaysSo) {
    Window window;
    const auto* notice = window.findChild<QLabel*>();
    // Holds on either kind of machine: the notice is there exactly when the canvas isn't valid.
    EXPECT_EQ(notice != nullptr, !window.canvas()->isValid());
    if (notice) {
        EXPECT_TRUE(notice->isVisible());
    }
}

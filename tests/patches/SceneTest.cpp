/*
 * Draws small charts into the grid scenes and checks what is selected, shown and painted. Chart
 * stands in for the model and gives each patch its page, row and column; a scene gets it through
 * drawPatches and is then driven by calls or by mouse events. The helpers read the outcome back
 * from the scene's selection, its visible items or a rendered image. Patch locations count rows
 * and columns from 0, while the scene's selection counts them from 1.
 */
#include "colour/LabColorValue.h"
#include "colour/PatchViewer.h"
#include "colour/RgbColorValue.h"
#include "patches/GantrelPatchGridScene.h"
#include "patches/PatchGridModel.h"
#include "patches/PatchSetScene.h"
#include "patches/PixmapItem.h"
#include "records/TestChartInfo.h"
#include "support/ApplicationSetup.h"

#include <QGraphicsView>
#include <QSignalSpy>
#include <QTest>
#include <gmock/gmock.h>

using testing::ElementsAre;
using Place = std::pair<int, int>;

namespace {

// Registered while statics are initialised, so it is in place before the tests run. GoogleTest
// owns the object and deletes it.
const auto* const setup = testing::AddGlobalTestEnvironment(new ApplicationSetup<PlainRooms>);

YKCT::Patch redPatch() {
    YKCT::Patch patch;
    patch.addTargetColor(YKCT::RgbColorValue(255, 0, 0));
    return patch;
}

// Red patches, row after row, as for a hand-held instrument.
struct Chart : PatchGridModel {
    Chart(int rows, int columns, int count) {
        QList<YKCT::Patch> patches;
        for (int i = 0; i < count; ++i) {
            patches += redPatch();
            patches[i].setIndex(i);
            // Pages count from 1. With 8 rows of 2 columns, patch 16 is the first on page 2, at
            // row 0 and column 0.
            patches[i].location().page = i / (rows * columns) + 1;
            patches[i].location().row = i / columns % rows;
            patches[i].location().column = i % columns;
        }
        info.setCorePatches(patches);
        info.setNumberRows(rows);
        info.setNumberColumns(columns);
    }
    TestChartInfo& testChartInfo() override { return info; }
    // Returns the list itself and not a copy, so a test can move or measure patches in place
    // before it draws.
    QList<YKCT::Patch>& getPatchesInMeasureOrder() override { return info.getTestChartPatches(); }
    bool showsMeasuredColorsOnly() const override { return measuredOnly; }

    TestChartInfo info;
    // Counts at the time of drawing: a scene drawn before the change keeps both colours.
    bool measuredOnly = false;
};

class Viewer : public PatchViewer {
public:
    std::vector<int> viewed;

private:
    void onShowPatchViewerDialog(int index) override { viewed.push_back(index); }

    // Declared after viewed, so it is gone before the list that onShowPatchViewerDialog writes to.
    const Provision<PatchViewer> _provision{*this};
};

// A direction that the selection mode does not use is -1, as in {5, -1} for a whole row.
Place selection(const PatchGridScene& scene) {
    return {scene.rowSelectedIndex(), scene.columnSelectedIndex()};
}

// Also finds types derived from Item, so asking for QGraphicsItem gives whatever is visible.
// Ascending order puts the lowest item first, which the tests rely on when they compare positions
// in sequence.
template<class Item>
std::vector<Item*> shown(const QGraphicsScene& scene) {
    std::vector<Item*> found;
    for (QGraphicsItem* const item : scene.items(Qt::AscendingOrder))
        if (item->isVisible() && dynamic_cast<Item*>(item))
            found.push_back(dynamic_cast<Item*>(item));
    return found;
}

QImage painted(QGraphicsScene& scene, const QRectF& area) {
    // The image has the size of the area, so one pixel is one scene unit and pixel (20, 20) of an
    // area at 90 is scene point (110, 110).
    QImage image(area.size().toSize(), QImage::Format_RGB32);
    // A new QImage has undefined pixels until it is filled.
    image.fill(Qt::gray);
    QPainter painter(&image);
    scene.render(&painter, image.rect(), area);
    return image;
}

} // namespace

TEST(PatchGrid, StepsOverThePageAndBeginsAgain) {
    Chart chart(5, 3, 13); // one patch in the last row
    // Thirteen patches in three columns fill four rows and leave one patch in the fifth. Row pairs
    // therefore begin at rows 1, 3 and 5, two steps apart in all, and the thirteenth patch is
    // twelve steps from the first, at row 5 and column 1.
    const struct {
        PatchGridScene::PatchSelectionMode mode;
        int steps;
        Place last, first;
        int signalsOnTheWayBack;
    } cases[] = {{PatchGridScene::SelectRows, 4, {5, -1}, {1, -1}, 1},
                 {PatchGridScene::SelectRowPairs, 2, {5, -1}, {1, -1}, 1},
                 {PatchGridScene::SelectColumns, 2, {-1, 3}, {-1, 1}, 1},
                 {PatchGridScene::SelectPatches, 12, {5, 1}, {1, 1}, 3}};
    for (const auto& expected : cases) {
        PatchGridScene scene;
        scene.drawPatches(&chart, 1);
        scene.setPatchSelectionMode(expected.mode);
        // Choosing a mode alone selects nothing, so there is no frame yet.
        EXPECT_TRUE(shown<PixmapItem>(scene).empty());
        scene.selectCurrentItem();
        for (int step = 0; step < expected.steps; ++step)
            scene.selectNextItem();
        EXPECT_EQ(selection(scene), expected.last);
        // Made only after the steps, so it counts just the signals of the one step that returns to
        // the beginning.
        const QSignalSpy told(&scene, &PatchGridScene::sgColorSelected);
        scene.selectNextItem();
        EXPECT_EQ(selection(scene), expected.first);
        EXPECT_EQ(told.size(), expected.signalsOnTheWayBack);
        // The frame of the last place must not stay behind beside the new one.
        EXPECT_EQ(shown<PixmapItem>(scene).size(), 1u);
    }
}

TEST(PatchGrid, KeepsItsSelectionWhereTheNextPageHasThePlace) {
    Chart chart(8, 2, 26); // five rows on the second page
    // Page 1 takes 16 patches and leaves 10 for page 2. Row 4 exists there and stays selected; row
    // 7 does not, so the selection falls back to row 1.
    for (const auto& [before, after] : {Place{4, 4}, {7, 1}}) {
        PatchGridScene scene;
        scene.drawPatches(&chart, 1);
        scene.selectRow(before);
        scene.clearPatchControlItems();
        scene.selectNextItem(); // there is nothing to step over
        scene.drawPatches(&chart, 2);
        EXPECT_EQ(scene.rowSelectedIndex(), after);
        // Row n begins at 100 * n and its frame 10 above that, so row 4 has its frame at 390.
        EXPECT_EQ(shown<PixmapItem>(scene).at(0)->pos(), QPointF(0, 100 * after - 10));
        scene.setPatchSelectionMode(PatchGridScene::SelectPatches);
        EXPECT_EQ(selection(scene), Place(after, 1));
    }
}

// Laid out for a scanning table: its last column is short, not its last row.
TEST(PatchGrid, ReachesTheLastRowBesideAShortColumn) {
    Chart chart(3, 2, 4);
    // Replaces the row by row layout of Chart: column 0 gets patches 0 to 2, column 1 only patch
    // 3. The last patch is then in the first row, so the number of rows cannot be read from it.
    for (YKCT::Patch& patch : chart.getPatchesInMeasureOrder()) {
        patch.location().row = patch.index() % 3;
        patch.location().column = patch.index() / 3;
        patch.location().page = 1;
    }
    PatchGridScene scene;
    scene.drawPatches(&chart, 1);
    scene.selectFirstItem();
    scene.selectNextItem();
    scene.selectNextItem();
    EXPECT_EQ(scene.rowSelectedIndex(), 3);
}

TEST(PatchGrid, TakesClicksOnlyWhenAllowed) {
    Chart chart(2, 2, 4);
    PatchGridScene scene;
    scene.drawPatches(&chart, 1);
    Viewer viewer;
    QGraphicsView view(&scene);
    view.show();
    // Points in the view can be mapped and clicked only once the window is up.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&view));
    // Tiles are 100 apart and begin at 100, so (240, 240) lies in the tile at row 2 and column 2,
    // which is patch index 3.
    const QPoint lastTile = view.mapFromScene(240, 240);
    // With double clicks off as well, neither kind of click may select a patch or open the viewer.
    scene.doubleClickSelection = false;
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, lastTile);
    QTest::mouseDClick(view.viewport(), Qt::LeftButton, {}, lastTile);
    EXPECT_FALSE(scene.isItemSelected());
    EXPECT_THAT(viewer.viewed, ElementsAre());

    scene.setPatchSelectable(true);
    scene.doubleClickSelection = true;
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, lastTile);
    QTest::mouseDClick(view.viewport(), Qt::LeftButton, {}, lastTile); // through the frame that is there now
    EXPECT_EQ(selection(scene), Place(2, 2));
    EXPECT_THAT(viewer.viewed, ElementsAre(3));

    // The viewer takes room, and the grid moves under the mouse.
    QMouseEvent second(QEvent::MouseButtonDblClick, lastTile, view.viewport()->mapToGlobal(lastTile), Qt::LeftButton,
                       Qt::LeftButton, {});
    QApplication::sendEvent(view.viewport(), &second);
    // The double click was sent alone because QTest::mouseDClick would release at the same spot.
    // This release falls on the first tile, at row 1 and column 1, and must not select it.
    QTest::mouseRelease(view.viewport(), Qt::LeftButton, {}, view.mapFromScene(140, 140));
    EXPECT_EQ(selection(scene), Place(2, 2));
}

TEST(PatchGrid, ShowsTargetAndMeasurementAndOutlivesItsPatches) {
    Chart chart(1, 1, 1);
    chart.getPatchesInMeasureOrder()[0].setMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(60, -60, 50));
    // Samples a tile near its upper left and lower right corners, at scene points (110, 110) and
    // (170, 170). A tile divided between target and measurement gives two different names.
    const auto corners = [](QGraphicsScene& scene) {
        const QImage tile = painted(scene, {90, 90, 100, 100});
        const auto name = [](QColor color) {
            return color == Qt::white ? "white" : color.red() > color.green() ? "red" : "green";
        };
        return std::vector<std::string>{name(tile.pixelColor(20, 20)), name(tile.pixelColor(80, 80))};
    };
    PatchGridScene both, measured;
    both.drawPatches(&chart, 1);
    chart.measuredOnly = true;
    measured.drawPatches(&chart, 1);
    EXPECT_THAT(corners(both), ElementsAre("red", "green"));
    EXPECT_THAT(corners(measured), ElementsAre("green", "green"));
    // The scene is still there while its patches are gone. Painting must then give white tiles and
    // not reach for the old colours.
    chart.info.clearPatches();
    EXPECT_THAT(corners(both), ElementsAre("white", "white"));
}

TEST(ScanningTableGrid, PointsAtOneCornerAtATime) {
    Chart chart(4, 6, 23); // the last row is a patch short
    GantrelPatchGridScene scene;
    const auto pointers = [&] {
        std::vector<QPointF> places;
        for (const QGraphicsItem* const indicator : shown<GantrelIndicatorItem>(scene))
            places.push_back(indicator->pos());
        return places;
    };
    const QRectF grid(0, 0, 800, 600);
    const auto showsAll = [&] {
        return scene.sceneRect().contains(shown<GantrelIndicatorItem>(scene).front()->sceneBoundingRect());
    };
    // Must neither fail without a page nor leave a pointer that appears with the first one.
    scene.showArmPosition1(); // before there is a page
    scene.setSceneRect(grid);
    scene.drawPatches(&chart, 1);
    EXPECT_THAT(pointers(), ElementsAre());
    scene.showArmPosition1();
    EXPECT_THAT(pointers(), ElementsAre(QPointF(40, -30)));
    // The pointer begins at -30, above the grid, so the scene has to grow to show it. Hiding the
    // pointer must bring back the old rectangle.
    EXPECT_TRUE(showsAll());
    scene.showArmPosition2();
    EXPECT_THAT(pointers(), ElementsAre(QPointF(40, 390 - 310)));
    scene.showArmPosition3();
    // The last row holds 23 - 18 = 5 patches, so the corner is at column 5 and not 6: 490 is ten
    // left of where that column begins, 390 ten above row 4.
    EXPECT_THAT(pointers(), ElementsAre(QPointF(490 - 1610, 390 - 310)));
    EXPECT_TRUE(showsAll());
    scene.hideArmPosition();
    EXPECT_EQ(scene.sceneRect(), grid);
    // Clearing deletes the pointer with the other items, so the calls after it must not touch the
    // old one.
    scene.clear();
    scene.hideArmPosition();
    scene.showArmPosition2();
    EXPECT_TRUE(scene.items().isEmpty());
}

TEST(PatchSetScene, StacksSamplesInColumns) {
    PatchSetScene scene;
    const auto places = [&] {
        std::vector<QPointF> all;
        // Samples are 3000 units apart, so dividing turns positions into column and row numbers.
        for (const QGraphicsItem* const sample : shown<QGraphicsItem>(scene))
            all.push_back(sample->pos() / 3000);
        return all;
    };
    scene.drawPatchesByColumn({redPatch(), redPatch(), redPatch()}, 2);
    // An empty list leaves the earlier drawing as it is.
    scene.drawPatchesByColumn({}, 2);
    EXPECT_THAT(places(), ElementsAre(QPointF(0, 0), QPointF(0, 1), QPointF(1, 0)));
    // Drawing ends at the first patch without a colour, so the red one behind it is not shown
    // either.
    scene.drawPatchesByColumn({redPatch(), YKCT::Patch(), redPatch()}, 2);
    EXPECT_THAT(places(), ElementsAre(QPointF(0, 0)));
}

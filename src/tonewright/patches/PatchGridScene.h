#pragma once

#include <QGraphicsScene>
#include <QPointer>

#include <array>
#include <functional>

class PatchControlItem;
class PatchGridModel;
class PixmapItem;

// One page of a chart as a grid of tiles, with a frame that the user or the instrument steps over it. Pages, rows and
// columns count from 1; -1 is no selection. Clearing the scene takes tiles and frames away; the selection stays and
// comes back with the next page that has such a place.
class PatchGridScene : public QGraphicsScene {
    Q_OBJECT

public:
    static constexpr int DefaultPatchWidth = 100;
    static constexpr int DefaultPatchHeight = 100;
    static constexpr int DefaultIndicatorOffset = 90; // of the grid, on both axes
    // Where two charts are compared
    static constexpr int PATCH_SIZE = 25;
    static constexpr int PAGE_OFFSET = 50;

    enum PatchSelectionMode : int { SelectRows = 0, SelectRowPairs = 1, SelectColumns = 2, SelectPatches = 3 };

    explicit PatchGridScene(QObject* parent = nullptr);

    // Into a scene that the caller has cleared.
    virtual void drawPatches(PatchGridModel* model, int page);
    void clearPatchControlItems() { clear(); }
    void setPatchSize(int width, int height) { _patchSize = {width, height}; }

    void setPatchSelectionMode(PatchSelectionMode mode);
    void setPatchSelectable(bool selectable) { _isPatchSelectable = selectable; } // by a click
    bool doubleClickSelection = true; // a double click goes over to single patches and opens the patch viewer

    bool isItemSelected() const;
    int rowSelectedIndex() const { return _row; }
    int columnSelectedIndex() const { return _column; }

    // These change nothing where there is no tile, and tell nobody.
    void selectRow(int row);
    void selectColumn(int column);
    bool selectPatch(int row, int column);

    void selectItem(int row, int column); // whichever of the two the mode heeds
    void selectFirstItem() { selectItem(1, 1); }
    void selectCurrentItem(); // the first, unless a row is selected
    void selectNextItem();    // after the last comes the first
    void unSelectItem();

signals:
    void sgColorSelected(int rowIndex, int columnIndex);

protected:
    int rowCount() const { return _rowCount; }
    int columnCount() const { return _columnCount; }
    // Of several the one that was added last.
    PatchControlItem* findTile(const std::function<bool(const PatchControlItem&)>& fits) const;

    void mouseReleaseEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) override;

private:
    void initializeSelectionPixmaps();
    void restoreSelection();
    void selectWithItem(const PatchControlItem& tile);
    void selectTileAt(const QPointF& place);
    int selectNextPatch();
    void hideFrames();

    int _rowCount = -1;
    int _columnCount = -1;
    QSize _patchSize{DefaultPatchWidth, DefaultPatchHeight};
    std::array<QPointer<PixmapItem>, 4> _frames; // by mode
    PatchSelectionMode _mode = SelectRows;
    bool _isPatchSelectable = false;
    bool _isDoubleClick = false;
    int _row = -1;
    int _column = -1;
};

/*
 * Lays out the patches of one page as tiles and moves a selection over them by row, pair of rows,
 * column or single patch. Drawing a page adds the tiles first, then one frame per mode, and then
 * puts the selection back. To select, the scene looks for a tile at the wanted place; only if
 * there is one does it store the place and move the frame of the present mode there. Steps and
 * clicks that hit a tile are announced by sgColorSelected, while a change of mode is silent.
 */
#include "patches/PatchGridScene.h"

#include "patches/PatchControlItem.h"
#include "patches/PatchGridModel.h"
#include "patches/PixmapItem.h"
#include "records/TestChartInfo.h"

#include <QGraphicsSceneMouseEvent>

PatchGridScene::PatchGridScene(QObject* parent)
    : QGraphicsScene(parent) {}

// --- Drawing

void PatchGridScene::drawPatches(PatchGridModel* model, int page) {
    _rowCount = model->testChartInfo().numberRowsForPage(page);
    _columnCount = model->testChartInfo().getNumberColumns();
    for (YKCT::Patch& patch : model->getPatchesInMeasureOrder()) {
        const YKCT::PatchLocation& place = patch.location();
        if (place.page != page)
            continue;
        _rowCount = std::max(_rowCount, place.row + 1); // a chart laid out for another instrument may have more
        auto* const tile = new PatchControlItem(&patch, _patchSize.width(), _patchSize.height());
        tile->measuredOnly = model->showsMeasuredColorsOnly();
        // Places count from 0 here: column 2 at a width of 100 lies at x = 290.
        tile->setPos(_patchSize.width() * place.column + DefaultIndicatorOffset,
                     _patchSize.height() * place.row + DefaultIndicatorOffset);
        addItem(tile);
    }
    // Comes after the tiles, because the column frame needs the final row count and items added
    // later lie on top.
    initializeSelectionPixmaps();
    restoreSelection();
}

void PatchGridScene::initializeSelectionPixmaps() {
    // Stretched where it is shown: a file may claim any number of rows and columns.
    const auto makeFrame = [this](PatchSelectionMode mode, const char* path, const QSizeF& size) {
        const QPixmap picture(path);
        // Null if the scene was cleared since the last page: clearing deletes the frames, and
        // QPointer notices.
        delete _frames[mode];
        _frames[mode] = new PixmapItem(picture);
        _frames[mode]->setTransform(
            QTransform::fromScale(size.width() / picture.width(), size.height() / picture.height()));
        addItem(_frames[mode]);
    };
    const char* const bar = ":/z5g2style/Monster-slider-1000-80.png";
    const double length = (_columnCount + 2) * DefaultPatchWidth;
    makeFrame(SelectRows, bar, {length, 105});
    makeFrame(SelectRowPairs, bar, {length, 210});
    makeFrame(SelectPatches, ":/z5g2style/Patch-frame-100x100.png", _patchSize);
    makeFrame(SelectColumns, ":/z5g2style/Vertical-slider-1000-80.png",
              QSize(_patchSize.width() + 5, (_rowCount + 2) * _patchSize.height()));
}

// A selection right behind the end of the page waits there: the row before it was the last to be measured.
void PatchGridScene::restoreSelection() {
    if (!isItemSelected())
        return;
    // With 10 rows, row 11 is kept, though no frame appears as it has no tile; row 12 falls back
    // to the first item, which also sends the signal.
    const bool isRowGone = _mode != SelectColumns && _row - 1 > _rowCount;
    const bool isColumnGone = _mode >= SelectColumns && _column - 1 > _columnCount;
    if (isRowGone || isColumnGone)
        selectFirstItem();
    else if (_mode == SelectPatches)
        selectPatch(_row, _column);
    else if (_mode == SelectColumns)
        selectColumn(_column);
    else
        selectRow(_row);
}

// --- The selection

PatchControlItem* PatchGridScene::findTile(const std::function<bool(const PatchControlItem&)>& fits) const {
    for (QGraphicsItem* const item : items())
        if (auto* const tile = dynamic_cast<PatchControlItem*>(item); tile && fits(*tile))
            return tile;
    return nullptr;
}

// Relies on the order of the modes, in which both row modes come before SelectColumns. Rows need
// only a row, columns only a column, single patches both.
bool PatchGridScene::isItemSelected() const {
    return (_mode == SelectColumns || _row > 0) && (_mode < SelectColumns || _column > 0);
}

void PatchGridScene::selectWithItem(const PatchControlItem& tile) {
    // A row frame starts at the left edge of the scene and a column frame at its top, outside the
    // grid; only the patch frame takes both coordinates of the tile.
    if (PixmapItem* const frame = _frames[_mode])
        frame->moveTo({_mode < SelectColumns ? 0 : tile.x(), _mode == SelectColumns ? 0 : tile.y()});
}

void PatchGridScene::selectRow(int row) {
    if (const PatchControlItem* const found = findTile([=](const auto& tile) { return tile.row() == row; })) {
        _row = row;
        selectWithItem(*found);
    }
}

void PatchGridScene::selectColumn(int column) {
    if (const PatchControlItem* const found = findTile([=](const auto& tile) { return tile.column() == column; })) {
        _column = column;
        selectWithItem(*found);
    }
}

bool PatchGridScene::selectPatch(int row, int column) {
    const PatchControlItem* const found =
        findTile([=](const auto& tile) { return tile.row() == row && tile.column() == column; });
    if (!found)
        return false;
    _row = row;
    _column = column;
    selectWithItem(*found);
    return true;
}

void PatchGridScene::hideFrames() {
    for (PixmapItem* const frame : _frames)
        if (frame)
            frame->hide();
}

void PatchGridScene::setPatchSelectionMode(PatchSelectionMode mode) {
    if (mode == _mode)
        return;
    _mode = mode;
    hideFrames(); // the new one appears where there is something to select
    if (mode == SelectPatches)
        selectPatch(_row, 1);
    else if (mode == SelectColumns)
        selectColumn(_column);
    else
        selectRow(_row);
}

void PatchGridScene::selectItem(int row, int column) {
    if (_mode == SelectPatches)
        selectPatch(row, column);
    else if (_mode == SelectColumns)
        selectColumn(column);
    else
        selectRow(row);
    // Sent even if no tile was found, then with the selection as it was.
    emit sgColorSelected(_row, _column);
}

void PatchGridScene::selectCurrentItem() {
    if (_row < 0)
        selectFirstItem();
}

void PatchGridScene::selectNextItem() {
    // In pairs over 10 rows, 7 goes to 9, and 9 goes to 1 because 11 is too far. No selection (-1)
    // goes to 1, too.
    const auto next = [](int now, int step, int count) { return now > 0 && now + step <= count ? now + step : 1; };
    int tried = 1;
    if (_mode == SelectPatches)
        tried = selectNextPatch();
    else if (_mode == SelectColumns)
        selectColumn(next(_column, 1, _columnCount));
    else
        selectRow(next(_row, _mode == SelectRowPairs ? 2 : 1, _rowCount));
    // One signal for each place tried, all after the selection has moved: passing two empty places
    // makes three signals.
    while (tried-- > 0)
        emit sgColorSelected(_row, _column);
}

// Passes by places without a patch. The number of places tried.
int PatchGridScene::selectNextPatch() {
    if (_rowCount <= 0 || _columnCount <= 0)
        return 1;
    const int places = _rowCount * _columnCount;
    // Places count from 0 along the rows: row 2, column 3 of 10 columns is place 12. A selection
    // behind the page is cut to the last place, so that the search goes on at the first; -1 starts
    // there as well.
    const int now = isItemSelected() ? std::min((_row - 1) * _columnCount + _column, places) - 1 : -1;
    // With a patch selected, the last try is that patch itself, so a lone one is found again after
    // a full round.
    for (int tried = 1; tried <= places; ++tried) {
        const int place = (now + tried) % places;
        if (selectPatch(place / _columnCount + 1, place % _columnCount + 1))
            return tried;
    }
    return places;
}

void PatchGridScene::unSelectItem() {
    _row = _column = -1;
    hideFrames();
}

// --- The mouse

void PatchGridScene::selectTileAt(const QPointF& place) {
    if (!_isPatchSelectable)
        return;
    const PatchControlItem* const found =
        findTile([&](const auto& tile) { return tile.sceneBoundingRect().contains(place); });
    if (!found)
        return;
    // Both are stored in any mode, so that a later change to rows or columns finds the place that
    // was clicked.
    _row = found->row();
    _column = found->column();
    selectWithItem(*found);
    emit sgColorSelected(_row, _column);
}

void PatchGridScene::mouseReleaseEvent(QGraphicsSceneMouseEvent* event) {
    // The patch viewer may have moved another patch under the mouse.
    if (!std::exchange(_isDoubleClick, false))
        selectTileAt(event->scenePos());
    QGraphicsScene::mouseReleaseEvent(event);
}

void PatchGridScene::mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) {
    // Set before the return below, since the release that follows a double click must not select
    // in either case.
    _isDoubleClick = true;
    if (!doubleClickSelection)
        return;
    setPatchSelectionMode(SelectPatches);
    selectTileAt(event->scenePos());
    // Hands the event to the tile under the mouse, which opens the patch viewer. The return above
    // keeps it from the tile.
    QGraphicsScene::mouseDoubleClickEvent(event);
}

#include "moc_PatchGridScene.cpp"

/*
 * Builds the grey chart out of graphics items, one for each patch, with red frames over the chosen
 * ones. showGrays sets up the whole scene and ends with showChoices, which moves or hides the
 * existing frames. A click is only reported by signal; the frames move when showChoices is called
 * with the new choice.
 */
#include "printer/settings/GrayChartScene.h"

#include "colour/MeasuredColorValue.h"
#include "records/OBCInfo.h"

#include <QGraphicsSceneMouseEvent>
#include <QPainter>

namespace {

constexpr int patchWidth = 93, patchHeight = 28;

// Without an M2 measurement that has a spectrum, the answer is an invalid QColor.
QColor screenColor(const YKCT::Patch& patch) {
    YKCT::MeasuredColorValue* measurement = nullptr;
    YKCT::ColorValue* spectrum = nullptr;
    return patch.measuredColor(IlluminationMode_M2, measurement) && measurement->colorValue(YK_SPECTRAL, spectrum)
               ? spectrum->displayRGB(-1)
               : QColor();
}

} // namespace

void LabelWithoutPatch::drawLetter(QPainter* painter, const QColor& color) const {
    QFont font;
    font.setWeight(QFont::Normal);
    font.setPixelSize(10);
    painter->setFont(font);
    painter->setPen(color);
    // The text's y is its base line: 19 in a cell 28 high, which roughly centres a letter of 10
    // pixels.
    painter->drawText(isOnTheRight() ? _size.width() - 15 : 10, _size.height() / 2 + 5, _letter);
}

void LabelWithoutPatch::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    painter->setPen(Qt::darkGray);
    // The line divides a row from the next, so the last row has none.
    if (_letter != GrayChartScene::letterOf(OBCInfo::RowCount - 1))
        painter->drawLine(0, _size.height(), _size.width(), _size.height());
    drawLetter(painter, Qt::black);
}

void PatchWithLabel::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    painter->setBrush(_color);
    painter->setPen(Qt::white);
    painter->drawRect(boundingRect());
    drawLetter(painter, isOnTheRight() ? Qt::white : Qt::black);
}

void GrayChartScene::showGrays(const OBCInfo& obc) {
    // clear() deletes the items that the frames point to, so the list must be emptied along with
    // it.
    _frames.clear();
    clear();
    // The grey standards are laid over a page with wide margins.
    const int margin = obc.grayChartType == OBCGrayChartType_Reference ? 0 : 2 * patchWidth;
    const int right = margin + OBCInfo::ColumnCount * patchWidth;
    setSceneRect(0, 0, right + margin, OBCInfo::RowCount * patchHeight);
    addRect(sceneRect(), Qt::NoPen, Qt::white);
    const auto place = [this](QGraphicsItem* item, int x, int row) {
        item->setPos(x, row * patchHeight);
        addItem(item);
    };

    const QList<YKCT::Patch> grays = obc.getGrayPatches();
    // Patches run down a column before the next one starts: with 20 rows, index 23 would be column
    // 1, row 3. Greys beyond the last cell are left out, and missing ones leave white page.
    for (int index = 0; index < std::min<qsizetype>(grays.size(), OBCInfo::ColumnCount * OBCInfo::RowCount); ++index) {
        const int column = index / OBCInfo::RowCount, row = index % OBCInfo::RowCount;
        place(new PatchWithLabel(patchWidth, patchHeight, screenColor(grays[index]), letterOf(row),
                                 OBCColumnIndex(column)),
              margin + column * patchWidth, row);
    }
    for (int row = 0; margin > 0 && row < OBCInfo::RowCount; ++row) {
        // The column here just picks the side on which the letter stands: 10 from the left edge,
        // or 15 from the right one.
        place(new LabelWithoutPatch(margin, patchHeight, letterOf(row), OBCColumnIndex_First), 0, row);
        place(new LabelWithoutPatch(margin, patchHeight, letterOf(row), OBCColumnIndex_Fourth), right, row);
    }
    // Added last, the frames lie above the patches. A pen 2 wide on a rectangle inset by 1 stays
    // within the cell.
    for (int column = 0; column < OBCInfo::ColumnCount; ++column)
        _frames += addRect(margin + column * patchWidth + 1, 1, patchWidth - 2, patchHeight - 2, QPen(Qt::red, 2));
    showChoices(obc);
}

void GrayChartScene::showChoices(const OBCInfo& obc) {
    for (int column = 0; column < _frames.size(); ++column) {
        // A frame was created in row 0, so its y is the plain offset: row 3 gives 84. A negative
        // row means that nothing is chosen in the column.
        _frames[column]->setY(obc.chosenRow(column) * patchHeight);
        _frames[column]->setVisible(obc.chosenRow(column) >= 0);
    }
}

void GrayChartScene::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    // The topmost item may be a red frame, so the search goes down to the patch beneath it. Labels
    // in the margin aren't patches, and a click on them does nothing.
    for (const QGraphicsItem* const item : items(event->scenePos())) {
        if (const auto* const patch = dynamic_cast<const PatchWithLabel*>(item)) {
            emit sgGrayPatchLetterClicked(patch->getLetter(), patch->getColumnIndex());
            return;
        }
    }
}

#include "moc_GrayChartScene.cpp"

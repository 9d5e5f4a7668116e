/*
 * Declares the scene of the grey chart and its two kinds of cells. A patch is a label that also
 * fills its cell with colour, so both share the letter, the column and the placing of the letter,
 * while the scene tells them apart by type when it is clicked.
 */
#pragma once

#include "records/ChartEnums.h"

#include <QGraphicsItem>
#include <QGraphicsScene>

class OBCInfo;

// The letter of a row, in a cell beside the patches.
class LabelWithoutPatch : public QGraphicsItem {
public:
    LabelWithoutPatch(int width, int height, const QString& letter, OBCColumnIndex column)
        : _size(width, height)
        , _letter(letter)
        , _column(column) {}

    const QString& getLetter() const { return _letter; }
    OBCColumnIndex getColumnIndex() const { return _column; }

    QRectF boundingRect() const override { return {QPointF(), _size}; }
    void paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) override;

protected:
    // Decides at which edge the letter stands, and in a patch also whether it is white or black.
    bool isOnTheRight() const { return _column > OBCColumnIndex_Second; }
    void drawLetter(QPainter* painter, const QColor& color) const;

private:
    const QSize _size;
    const QString _letter;
    const OBCColumnIndex _column;
};

class PatchWithLabel : public LabelWithoutPatch {
public:
    PatchWithLabel(int width, int height, const QColor& color, const QString& letter, OBCColumnIndex column)
        : LabelWithoutPatch(width, height, letter, column)
        , _color(color) {}

    void paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) override;

private:
    const QColor _color;
};

// The greys as they stand on the printed page, to choose from. Those that are chosen have a red frame.
class GrayChartScene : public QGraphicsScene {
    Q_OBJECT

public:
    using QGraphicsScene::QGraphicsScene;

    // Rows count from 0, so row 2 is C, and rowOf turns C back into 2. rowOf reads the first
    // character and needs a text that isn't empty.
    static QString letterOf(int row) { return QChar('A' + row); }
    static int rowOf(const QString& letter) { return letter.front().unicode() - 'A'; }

    void showGrays(const OBCInfo& obc);
    // Needs the frames that showGrays made; before that it has nothing to move.
    void showChoices(const OBCInfo& obc);

signals:
    void sgGrayPatchLetterClicked(const QString& letter, OBCColumnIndex column);

protected:
    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;

private:
    QList<QGraphicsRectItem*> _frames; // one for each column
};

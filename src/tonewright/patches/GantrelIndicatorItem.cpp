/*
 * Paints a picture with a hint written over it, both in the item's own coordinates.
 */
#include "patches/GantrelIndicatorItem.h"

#include "patches/PatchGridScene.h"

#include <QPainter>

GantrelIndicatorItem::GantrelIndicatorItem(const QPixmap& picture, const QString& text,
                                           GantrelIndicatorItemPosition position)
    : _picture(picture)
    , _text(text)
    , _position(position) {}

void GantrelIndicatorItem::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    constexpr int top = 50, besideCorner = 3 * PatchGridScene::DefaultPatchWidth + 50;
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    painter->drawPixmap(0, 0, _picture);
    QFont font;
    font.setPixelSize(72); // units of the scene, whatever the screen's density
    painter->setFont(font);
    painter->setPen(Qt::white);
    const bool isRight = _position == BottomRight;
    // The margin lies on the side where the picture has its patch. BottomRight keeps the right
    // side free and sets the text against it; both other corners do so on the left.
    painter->drawText(boundingRect().adjusted(isRight ? 0 : besideCorner, top, isRight ? -besideCorner : 0, 0),
                      isRight ? Qt::AlignRight : Qt::AlignLeft, _text);
}

#include "widgets/QOcProxyStyle.h"

#include <QAbstractItemView>
#include <QPainter>
#include <QStyleOption>

void QOcProxyStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                                  const QWidget* widget) const {
    // The platform's own frame can't be seen on dark buttons. Like that one it is for those who work by keyboard.
    const bool isSeen = option->state & State_KeyboardFocusChange && !qobject_cast<const QAbstractItemView*>(widget);
    if (element != PE_FrameFocusRect || !isSeen)
        return QProxyStyle::drawPrimitive(element, option, painter, widget);
    painter->save();
    painter->setPen(QColor(111, 168, 220));
    painter->setBrush(Qt::NoBrush);
    painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
    painter->restore();
}

int QOcProxyStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                             QStyleHintReturn* returnData) const {
    switch (hint) {
    case SH_Menu_SubMenuPopupDelay:
    case SH_Menu_SloppySubMenus:
    case SH_ComboBox_Popup:               // a list below the box, not a menu over it
    case SH_ComboBox_AllowWheelScrolling: // who scrolls the page must not change a target and lose the measurements
    case SH_UnderlineShortcut:
        return 0;
    default:
        return QProxyStyle::styleHint(hint, option, widget, returnData);
    }
}

#include "widgets/QOcProxyStyle.h"

int QOcProxyStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                             QStyleHintReturn* returnData) const {
    switch (hint) {
    case SH_Menu_SubMenuPopupDelay:
    case SH_Menu_SloppySubMenus:
    case SH_ComboBox_Popup: // a list below the box, not a menu over it
    case SH_UnderlineShortcut:
        return 0;
    default:
        return QProxyStyle::styleHint(hint, option, widget, returnData);
    }
}

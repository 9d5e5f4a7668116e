#include "widgets/QOcProxyStyle.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QEvent>
#include <QFileDialog>
#include <QLineEdit>
#include <QPainter>
#include <QRegularExpression>
#include <QStyleOption>
#include <QValidator>

namespace {

// What is copied from a table or a letter brings line breaks, tabs and worse along, which no name can hold.
class OneLine : public QValidator {
    using QValidator::QValidator;

    State validate(QString& text, int& cursor) const override {
        static const QRegularExpression outerBreaks(QStringLiteral(R"(^[\t\v]+|[\t\v]+\z)"));
        static const QRegularExpression breaks(QStringLiteral(R"([\t\v]+)"));
        static const QRegularExpression unprintable(QStringLiteral(R"([\p{Cc}\x{FFFE}\x{FFFF}])"));
        const qsizetype length = text.size();
        text.remove(outerBreaks).replace(breaks, QStringLiteral(" ")).remove(unprintable);
        cursor -= int(length - text.size());
        return Acceptable;
    }
};

} // namespace

// FocusMark shows where the focus is. Only within lists it takes a frame of their own.
void QOcProxyStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                                  const QWidget* widget) const {
    if (element != PE_FrameFocusRect)
        return QProxyStyle::drawPrimitive(element, option, painter, widget);
    if (!(option->state & State_KeyboardFocusChange) || !qobject_cast<const QAbstractItemView*>(widget))
        return;
    painter->save();
    painter->setPen(QPen(widget->palette().color(QPalette::Text), 1, Qt::DotLine));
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
    case SH_FocusFrame_AboveWidget:
        return 1;
    default:
        return QProxyStyle::styleHint(hint, option, widget, returnData);
    }
}

void QOcProxyStyle::polish(QWidget* widget) {
    QProxyStyle::polish(widget);
    if (widget->isWindow() && qobject_cast<QComboBox*>(widget->parentWidget()))
        widget->installEventFilter(this);
    auto* const field = qobject_cast<QLineEdit*>(widget);
    const bool isFree = field && !field->validator();
    if (isFree && !qobject_cast<QFileDialog*>(widget->window())) // which opens files under whatever name they have
        field->setValidator(new OneLine(field));
}

// The list takes the pointer, of which the toolkit doesn't tell the box: it would look as if the pointer were still
// there long after the list has gone.
bool QOcProxyStyle::eventFilter(QObject* list, QEvent* event) {
    if (event->type() == QEvent::Show)
        static_cast<QWidget*>(list)->parentWidget()->setAttribute(Qt::WA_UnderMouse, false);
    return QProxyStyle::eventFilter(list, event);
}

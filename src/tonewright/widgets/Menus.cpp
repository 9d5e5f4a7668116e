#include "widgets/Menus.h"

#include <QComboBox>
#include <QFocusEvent>

#include <utility>

namespace {

class Filler : public QObject {
public:
    Filler(QComboBox& menu, std::function<void()> fill)
        : QObject(&menu)
        , _fill(std::move(fill)) {
        menu.installEventFilter(this);
    }

private:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::MouseButtonPress ||
            (event->type() == QEvent::FocusIn && isByKey(*static_cast<const QFocusEvent*>(event))))
            _fill();
        return false;
    }
    // A mouse presses next, and asking twice takes twice as long. The focus also comes back when the open list closes,
    // before the menu takes what was chosen in it.
    static bool isByKey(const QFocusEvent& focus) {
        return focus.reason() != Qt::MouseFocusReason && focus.reason() != Qt::PopupFocusReason;
    }

    const std::function<void()> _fill;
};

} // namespace

void fillBeforeOpening(QComboBox& menu, std::function<void()> fill) {
    new Filler(menu, std::move(fill));
}

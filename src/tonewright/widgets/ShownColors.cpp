/*
 * Calls a function again after the display colours have changed: at once if the widget is visible,
 * otherwise at its next show event, once however many changes came meanwhile. The first colours
 * are up to the caller. The helper object is a child of the widget and goes with it.
 */
#include "widgets/ShownColors.h"

#include "colour/DisplayChanges.h"

#include <QEvent>
#include <QWidget>

#include <utility>

namespace {

class Keeper : public QObject {
public:
    Keeper(QWidget& widget, std::function<void()> give)
        : QObject(&widget)
        , _give(std::move(give)) {
        widget.installEventFilter(this);
        connect(DisplayChanges::instance(), &DisplayChanges::colorsChanged, this, [this, &widget] {
            _isDue = !widget.isVisible();
            if (!_isDue)
                _give();
        });
    }

private:
    bool eventFilter(QObject*, QEvent* event) override {
        // Cleared before the call, so a show event without a new change gives nothing.
        if (event->type() == QEvent::Show && std::exchange(_isDue, false))
            _give();
        return false;
    }

    const std::function<void()> _give;
    bool _isDue = false;
};

} // namespace

void keepColorsTrue(QWidget& widget, std::function<void()> give) {
    new Keeper(widget, std::move(give));
}

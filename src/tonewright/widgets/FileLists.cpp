/*
 * Ties a fill function to a page with a helper object that calls it at each Show event of the page
 * and, while the page is visible, at each change of the saved files.
 */
#include "widgets/FileLists.h"

#include "foundation/SavedFiles.h"

#include <QEvent>
#include <QWidget>

#include <utility>

namespace {

// Has the page as its parent and goes with it, which also ends the connection to SavedFiles.
class Filler : public QObject {
public:
    Filler(QWidget& page, std::function<void()> fill)
        : QObject(&page)
        , _fill(std::move(fill)) {
        page.installEventFilter(this);
        // A hidden page can be skipped, because its next Show event fills it anyway.
        connect(SavedFiles::instance(), &SavedFiles::changed, this, [this, &page] {
            if (page.isVisible())
                _fill();
        });
    }

private:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::Show)
            _fill();
        return false;
    }

    const std::function<void()> _fill;
};

} // namespace

void keepFileListsFilled(QWidget& page, std::function<void()> fill) {
    new Filler(page, std::move(fill));
}

/*
 * Turns a change of sizes into an animation of the "ratio" property, whose setter lays out both
 * panes at each step.
 */
#include "widgets/YKSplitter.h"

#include "desktop/Utilities.h"

YKSplitter::YKSplitter(QWidget* parent)
    : YKSplitter(Qt::Horizontal, parent) {}

YKSplitter::YKSplitter(Qt::Orientation orientation, QWidget* parent)
    : QSplitter(orientation, parent)
    , _slide(this, "ratio") {
    _slide.setDuration(800);
    _slide.setEasingCurve(QEasingCurve::InOutCubic);
}

// The list must not be empty, as first() is read from it.
void YKSplitter::setSizes(const QList<int>& sizes) {
    _slide.stop();
    _slide.setStartValue(static_cast<double>(this->sizes().first()));
    _slide.setEndValue(static_cast<double>(sizes.first()));
    _slide.start();
}

void YKSplitter::setRatio(double firstPane) {
    _ratio = firstPane;
    const int first = static_cast<int>(firstPane);
    const int whole = orientation() == Qt::Horizontal ? width() : height();
    // The second pane gets the rest: 500 pixels with a handle of 4 and a first pane of 200 leave
    // 296.
    QSplitter::setSizes({first, whole - handleWidth() - first});
    Utilities::processAllEvents(); // instruments must not wait for the slide
}

/*
 * Pushes a cursor onto QApplication's stack and pops it on destruction, so objects can nest.
 */
#include "foundation/OverrideCursor.h"

#include <QApplication>

OverrideCursor::OverrideCursor(Qt::CursorShape shape) {
    QApplication::setOverrideCursor(shape);
}

OverrideCursor::~OverrideCursor() {
    QApplication::restoreOverrideCursor();
}

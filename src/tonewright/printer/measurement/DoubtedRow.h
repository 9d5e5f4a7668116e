#pragma once

#include <QColor>
#include <QList>

// Readings that look like those of another row. An odd printer must still be measurable: whoever insists on them a
// third time is believed. Somebody who tries one row after the other isn't.
class DoubtedRow {
public:
    bool refuses(int row, const QList<QColor>& measured);
    void clear() { _refusals = 0; }

private:
    int _row = 0;
    QList<QColor> _measured;
    int _refusals = 0;
};

#pragma once

#include <QColor>
#include <QList>
#include <QWidget>

// The compact instrument's chart as its columns are read: chevrons that nest in each other, pale until their column is
// measured. The compact form has a frame around each column, and no numbers.
class PindlePatchesWidget : public QWidget {
    Q_OBJECT

public:
    PindlePatchesWidget(int patchesPerColumn, const QList<QColor>& colors, bool compact, QWidget* parent = nullptr);

    void setColumnMeasured(int column, bool measured); // from 0

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    int columnWidth() const;
    int columnHeight() const;
    int labelHeight() const;

    const int _patchesPerColumn;
    const QList<QColor> _colors;
    const int _border;
    QList<bool> _isMeasured; // of each column
};

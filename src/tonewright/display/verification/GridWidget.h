#pragma once

#include "records/DisplayEnums.h"

#include <QWidget>

class DisplayUniformityModel;
class QGridLayout;

// A box of numbers for each cell of a uniformity grid. Where it shows a difference from the centre, its colour is the
// verdict.
class GridWidget : public QWidget {
    Q_OBJECT

public:
    struct Tolerances {
        double luminance = -1; // percent
        double kelvin = -1;
        double uv = -1;
    };

    explicit GridWidget(QWidget* parent = nullptr);

    void fill(const DisplayUniformityModel& model, eGrayLevels level, const QList<eGridInfo>& lines,
              const Tolerances& tolerances);

private:
    QGridLayout* const _layout;
};

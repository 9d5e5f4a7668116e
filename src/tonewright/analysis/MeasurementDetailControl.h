#pragma once

#include <QTreeView>

// Shows a comparison as a table, every number with three significant digits.
class MeasurementDetailControl : public QTreeView {
    Q_OBJECT

public:
    explicit MeasurementDetailControl(QWidget* parent = nullptr);
};

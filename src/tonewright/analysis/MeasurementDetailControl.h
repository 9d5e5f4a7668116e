#pragma once

#include <QTreeView>

// Shows a comparison as a table, every number with three significant digits.
class MeasurementDetailControl : public QTreeView {
    Q_OBJECT

public:
    explicit MeasurementDetailControl(QWidget* parent = nullptr);

    void setModel(QAbstractItemModel* model) override; // its current row stays so when columns come or go

private:
    int _currentRow = -1; // while the model is reset
};

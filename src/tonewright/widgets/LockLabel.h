#pragma once

#include <QLabel>

// An ink's letter, with a lock behind it while the ink can't be changed.
class LockLabel : public QLabel {
    Q_OBJECT

public:
    explicit LockLabel(QWidget* parent = nullptr);

    // The owner calls update() after a change.
    QString text;
    bool locked = false;

protected:
    void paintEvent(QPaintEvent* event) override;
};

#pragma once

#include <QLabel>

// Shows a plain text that would not fit into the label in smaller letters.
class FittingLabel : public QLabel {
    Q_OBJECT

public:
    using QLabel::QLabel;

protected:
    void paintEvent(QPaintEvent* event) override;
};

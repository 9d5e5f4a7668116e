#pragma once

#include <QLabel>

// One line of plain text, such as a file's name, or more where it may wrap. Where it is too long its middle is left
// out, and a tool tip has it all.
class ElidedLabel : public QLabel {
public:
    using QLabel::QLabel;

    QSize minimumSizeHint() const override { return {0, QLabel::minimumSizeHint().height()}; }

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QString shownText() const;
};

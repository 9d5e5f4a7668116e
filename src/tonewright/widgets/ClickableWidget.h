#pragma once

#include <QWidget>

// A plain area that tells when and where it was clicked, with whatever button.
class ClickableWidget : public QWidget {
    Q_OBJECT

public:
    explicit ClickableWidget(QWidget* parent = nullptr);

signals:
    void sgClicked(const QPoint& position);

protected:
    void mouseReleaseEvent(QMouseEvent* event) override;
};

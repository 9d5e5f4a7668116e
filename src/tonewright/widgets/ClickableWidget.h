#pragma once

#include <QWidget>

// A plain area that tells when it was clicked, with whatever button.
class ClickableWidget : public QWidget {
    Q_OBJECT

public:
    explicit ClickableWidget(QWidget* parent = nullptr);

signals:
    void sgClicked();

protected:
    void mouseReleaseEvent(QMouseEvent* event) override;
};

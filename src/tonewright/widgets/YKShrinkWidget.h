#pragma once

#include <QWidget>

// A panel that a page can fold away and bring back at the largest size it ever had.
class YKShrinkWidget : public QWidget {
    Q_OBJECT

public:
    explicit YKShrinkWidget(QWidget* parent = nullptr);

    void shrink();
    void inflate();
    void triggerShow();
    void triggerHide();

    // A picture over the whole panel, behind its content.
    QString backgroundPicture;
    bool showBackgroundPicture = false;

public slots:
    void onShow() { show(); }
    void onHide() { hide(); }

protected:
    void moveEvent(QMoveEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QPoint _position;
    QSize _largestSize{0, 0};
};

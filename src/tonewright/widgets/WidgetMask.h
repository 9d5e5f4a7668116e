#pragma once

#include <QPropertyAnimation>
#include <QTimer>
#include <QWidget>

// Darkens what must not be dropped on while an asset is dragged, with a turning wheel if wanted, and hands drops to its
// owner. While hidden it takes no room.
class WidgetMask : public QWidget {
    Q_OBJECT
    Q_PROPERTY(int opacity MEMBER _opacity WRITE setOpacity)
    Q_PROPERTY(bool showWaitCursor MEMBER _showWaitCursor WRITE setShowWaitCursor)

public:
    explicit WidgetMask(QWidget* parent = nullptr);

    void showMask(const QRect& area);
    void hideMask();
    void setOpacity(int opacity);
    void setShowWaitCursor(bool show) { _showWaitCursor = show; }
    QColor colorBaseOnTick(int bar) const;

public slots:
    void finishAnimation();
    void timesup();

signals:
    void sgDropFile(QDropEvent* event);

protected:
    void paintEvent(QPaintEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    void fadeTo(int opacity);

    int _opacity = 0;
    bool _showWaitCursor = false;
    bool _wheelIsPainted = false;
    int _tick = 0;
    QTimer _timer;
    QPropertyAnimation _fade;
};

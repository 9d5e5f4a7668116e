#pragma once

#include <QLabel>

// The guide picture at the top of the navigator in basic mode. Files may be dropped on it.
class WidgetTopLabel : public QLabel {
    Q_OBJECT

public:
    explicit WidgetTopLabel(QWidget* parent = nullptr);

signals:
    void sgDropFile(QDropEvent* event);

protected:
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
};

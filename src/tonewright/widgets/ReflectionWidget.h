#pragma once

#include <QPointer>
#include <QWidget>

// Paints another widget upside down and fading, as if it stood on a polished table.
class ReflectionWidget : public QWidget {
    Q_OBJECT

public:
    explicit ReflectionWidget(QWidget* parent = nullptr);

    void setWidgetToReflect(QWidget* widget);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QPointer<QWidget> _reflected;
};

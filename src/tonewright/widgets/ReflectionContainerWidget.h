#pragma once

#include <QWidget>
#include <memory>

namespace Ui {
class ReflectionContainerWidget;
}

// The frame in which a page shows its main picture, above a strip for the reflection.
class ReflectionContainerWidget : public QWidget {
    Q_OBJECT

public:
    explicit ReflectionContainerWidget(QWidget* parent = nullptr);
    ~ReflectionContainerWidget() override;

    // Takes the place of the widget shown so far, which lives on as a child of the frame.
    void setWidgetToReflect(QWidget* widget);

    // The room that the picture has.
    virtual QSize getMainWidgetSize() const;

    // The picture has changed.
    virtual void refreshReflection();

private:
    std::unique_ptr<Ui::ReflectionContainerWidget> ui;
};

#pragma once

#include <QPixmap>
#include <QWidget>
#include <memory>

namespace Ui {
class iPhotoButton;
}

// A picture with a caption that can be clicked, and that can stay highlighted until the next click.
class iPhotoButton : public QWidget {
    Q_OBJECT

public:
    explicit iPhotoButton(QWidget* parent = nullptr);
    iPhotoButton(QWidget* parent, const QString& image, const QString& pressedImage, const QString& caption,
                 bool toggle);
    ~iPhotoButton() override;

    void setImage(const QString& path);
    void setPressed(const QString& path);
    void setCaption(const QString& caption);
    void setToggle(bool toggle);
    void setToggled(bool toggled);

    // A click that comes from a key or a menu.
    void fireMouseReleaseEvent();

signals:
    void sgClicked();

protected:
    void changeEvent(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    void showImage();
    void showToggled(bool toggled);

    std::unique_ptr<Ui::iPhotoButton> ui;
    QPixmap _pressedImage;
    QPixmap _image;
    bool _toggle = false;
    bool _toggled = false;
};

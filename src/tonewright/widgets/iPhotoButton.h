#pragma once

#include <QAbstractButton>
#include <QPixmap>
#include <memory>

namespace Ui {
class iPhotoButton;
}

// A picture with a caption that can be clicked, and that can stay highlighted until the next click.
class iPhotoButton : public QAbstractButton {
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

    // A click that comes from a key of the window; also while the button can't be clicked.
    void fireMouseReleaseEvent();

signals:
    void sgClicked();

protected:
    void changeEvent(QEvent* event) override;
    void paintEvent(QPaintEvent*) override {} // its labels show everything

private:
    void showImage();
    void showToggled(bool toggled);

    std::unique_ptr<Ui::iPhotoButton> ui;
    QPixmap _pressedImage;
    QPixmap _image;
    bool _toggle = false;
    bool _toggled = false;
};

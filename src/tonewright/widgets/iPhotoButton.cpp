/*
 * Shows a picture and a caption in the labels of a form and leaves the clicking to
 * QAbstractButton. Pressing swaps in the second picture, releasing brings back the first, and the
 * click that follows updates the toggle state before it is passed on as sgClicked().
 */
#include "widgets/iPhotoButton.h"

#include "ui_iPhotoButton.h"
#include "widgets/Pictures.h"

#include <QEvent>
#include <QPainter>

iPhotoButton::iPhotoButton(QWidget* parent)
    : QAbstractButton(parent)
    , ui(std::make_unique<Ui::iPhotoButton>()) {
    ui->setupUi(this);
    connect(this, &iPhotoButton::pressed, this, [this] { ui->lblImg->setPixmap(_pressedImage); });
    connect(this, &iPhotoButton::released, this, &iPhotoButton::showImage);
    connect(this, &iPhotoButton::clicked, this, &iPhotoButton::fireMouseReleaseEvent);
}

iPhotoButton::iPhotoButton(QWidget* parent, const QString& image, const QString& pressedImage, const QString& caption,
                           bool toggle)
    : iPhotoButton(parent) {
    setImage(image);
    setPressed(pressedImage);
    setCaption(caption);
    setToggle(toggle);
    showToggled(false);
}

// Defined here because the unique_ptr needs the complete form class to delete it, and the header
// only declares that.
iPhotoButton::~iPhotoButton() = default;

void iPhotoButton::setImage(const QString& path) {
    _image = Pictures::load(path);
    showImage();
}

// Faint while it can't be clicked
void iPhotoButton::showImage() {
    QPixmap image = _image;
    // Painting on a null pixmap would fail, so an image that didn't load goes to the label as it
    // is.
    if (!isEnabled() && !image.isNull()) {
        // Only the copy is cleared; _image stays whole and is the source for the faint drawing.
        image.fill(Qt::transparent);
        QPainter painter(&image);
        painter.setOpacity(0.4);
        painter.drawPixmap(0, 0, _image);
    }
    ui->lblImg->setPixmap(image);
}

void iPhotoButton::setPressed(const QString& path) {
    _pressedImage = Pictures::load(path);
}

void iPhotoButton::setCaption(const QString& caption) {
    ui->lblTxt->setText(caption);
    setText(caption); // for those who can't see the label
}

void iPhotoButton::setToggle(bool toggle) {
    _toggle = toggle;
}

void iPhotoButton::setToggled(bool toggled) {
    _toggled = toggled; // a highlight comes with the next click only
    if (toggled)
        return;
    ui->lblTxt->setStyleSheet(QStringLiteral("font: 9px;"));
    ui->lblImg->setStyleSheet({});
}

void iPhotoButton::showToggled(bool toggled) {
    _toggled = toggled;
    ui->lblImg->setStyleSheet(toggled ? QStringLiteral("imgReleased") : QString());
    ui->lblTxt->setStyleSheet(toggled ? QStringLiteral("txtReleased") : QStringLiteral("font: 10px;"));
}

void iPhotoButton::fireMouseReleaseEvent() {
    // Without _toggle the state always ends up false. It is settled before the signal, so a
    // receiver that calls setToggled() has the last word.
    showToggled(_toggle && !_toggled);
    emit sgClicked();
}

void iPhotoButton::changeEvent(QEvent* event) {
    QAbstractButton::changeEvent(event);
    // The faint look is part of the pixmap, so it must be made again whenever the button is
    // enabled or disabled.
    if (event->type() == QEvent::EnabledChange)
        showImage();
}

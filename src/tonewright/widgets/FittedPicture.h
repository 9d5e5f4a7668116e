#pragma once

#include <QPixmap>
#include <QWidget>

// A picture in the middle of whatever room there is, as large as fits; without one, a text. It asks for no room itself.
class FittedPicture : public QWidget {
public:
    using QWidget::QWidget;

    const QPixmap& picture() const { return _picture; }
    void setPicture(const QPixmap& picture, const QString& otherwise = {});

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QPixmap _picture;
    QString _text;
};

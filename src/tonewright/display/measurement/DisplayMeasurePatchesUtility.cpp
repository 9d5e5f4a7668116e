/*
 * Provides the task strip, the uniformity picture and the window position for full-screen pages,
 * through one stateless instance that is made on first use.
 */
#include "display/measurement/DisplayMeasurePatchesUtility.h"

#include "widgets/Pictures.h"

#include <QApplication>
#include <QPainter>
#include <QWidget>

DisplayMeasurePatchesUtility* DisplayMeasurePatchesUtility::getInstance() {
    static DisplayMeasurePatchesUtility instance;
    return &instance;
}

QPixmap DisplayMeasurePatchesUtility::setCurrentTask(const QString& text) const {
    constexpr QSize size(400, 28);
    // The pixmap is sized in device pixels and then told its ratio, so that painting goes on in
    // logical units: at a ratio of 2 it holds 800 x 56 pixels, while the text is still laid out in
    // 400 x 28.
    QPixmap strip(size * qApp->devicePixelRatio());
    strip.setDevicePixelRatio(qApp->devicePixelRatio());
    strip.fill(QColor(40, 40, 40));
    QPainter painter(&strip);
    QFont font = QApplication::font();
    font.setBold(true);
    painter.setFont(font);
    painter.setPen(Qt::white);
    painter.drawText(QRect(QPoint(14, 0), size), Qt::AlignLeft | Qt::AlignVCenter, text);
    return strip;
}

QPixmap DisplayMeasurePatchesUtility::getMonitorUniformityImage() const {
    return Pictures::load(QStringLiteral(":/LCD_MonitorUniformity.png"));
}

void DisplayMeasurePatchesUtility::setWindowPosition(QWidget* window, int, bool home) const {
    if (home)
        window->move(0, 0);
}

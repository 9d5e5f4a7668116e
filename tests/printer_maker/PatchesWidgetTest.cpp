/*
 * Draws 120 patches in columns of 50 and checks single pixels of the picture.
 */
#include "printer/measurement/PindlePatchesWidget.h"

#include <gtest/gtest.h>

TEST(PatchesWidget, DrawsItsColumnsAndShowsWhichAreMeasured) {
    PindlePatchesWidget widget(50, QList<QColor>::fromVector(QVector<QColor>(120, Qt::red)), false);
    EXPECT_EQ(widget.width(), 185);
    widget.setColumnMeasured(1, true);
    const QImage picture = widget.grab().toImage();
    // The columns have 50, 50 and 20 patches. The probes at x = 37, 92 and 147 are 55 pixels
    // apart, one to a column.
    const QColor ground = picture.pixelColor(2, 2), pale = picture.pixelColor(37, 40);
    EXPECT_EQ(picture.pixelColor(92, 12), QColor(Qt::red)); // a tip: every other column stands higher
    EXPECT_EQ(picture.pixelColor(37, 12), ground);
    EXPECT_NE(pale, ground);
    EXPECT_NE(pale, QColor(Qt::red));
    EXPECT_EQ(picture.pixelColor(147, 40 + 20 * 26), ground); // its last column has 20 patches
}

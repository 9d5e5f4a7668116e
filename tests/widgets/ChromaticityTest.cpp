/*
 * Checks the chromaticity widget through the texts of its labels, the pixels of its xy and u'v'
 * diagrams and the signal that announces a change between the two. Expected positions are computed
 * from the size of the diagram at hand, so they hold at whatever size it was scaled to. The
 * fixture shows the widget at a fixed size, and the radio button for u'v' is the switch most tests
 * use. One test changes the shared display profile options and puts them back.
 */
#include "Painting.h"

#include "gamut/ChromaticityWidget.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "widgets/Pictures.h"

#include <QLabel>
#include <QRadioButton>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace {

class Chromaticity : public testing::Test {
protected:
    Chromaticity() {
        widget.resize(570, 451);
        widget.show();
    }

    QString text(const char* label) const { return widget.findChild<QLabel*>(label)->text(); }

    ChromaticityWidget widget;
    // This is looked up in the widget, so it has to be declared after it: members are initialized
    // in the order of their declaration.
    QRadioButton* uv = widget.findChild<QRadioButton*>("btnUPrimeVPrime");
};

TEST_F(Chromaticity, WritesTheWhitePointInTheCoordinatesShown) {
    widget.setWhitePoint(0.3127, 0.3290, Qt::black);
    EXPECT_EQ("White Point: x: 0.313  y: 0.329", text("lblWhitePoint"));
    uv->click();
    // The divisor is -2x + 12y + 3 = 6.3226, so u' = 4x / 6.3226 = 0.198 and v' = 9y / 6.3226 =
    // 0.468.
    widget.setWhitePoint(0.3127, 0.3290, Qt::black);
    EXPECT_EQ("White Point: u': 0.198, v': 0.468", text("lblWhitePoint"));
    // Here the divisor is -3 + 0 + 3 = 0. The label keeps its former text instead of showing a
    // division by zero.
    widget.setWhitePoint(1.5, 0, Qt::black); // has no u'v'
    EXPECT_EQ("White Point: u': 0.198, v': 0.468", text("lblWhitePoint"));

    DisplayProfileOptionsInfo& options = *DisplayProfileOptionsInfo::getInstance();
    // The options are a single shared object, so the former type is kept and restored below; other
    // tests would otherwise start with the native white point.
    const auto chosen = std::exchange(options._whitePointType, WhitePointType_Native);
    widget.setNativeWhitePoint();
    EXPECT_EQ("White Point: Native", text("lblWhitePoint"));
    options._whitePointType = chosen;
}

TEST_F(Chromaticity, WritesLuminanceWithIlluminanceWhenThereIsOne) {
    // A negative illuminance means that there is none, while 0 is a value and gets written.
    // Numbers keep six significant digits, hence 1.23457e+06.
    EXPECT_EQ("Luminance: 120 cd/m²", ChromaticityWidget::formatLuminance(-1, 120));
    EXPECT_EQ("Illuminance:  0 lx  =>  Luminance:  120 cd/m²", ChromaticityWidget::formatLuminance(0, 120));
    EXPECT_EQ("Illuminance:  2.5 lx  =>  Luminance:  1.23457e+06 cd/m²",
              ChromaticityWidget::formatLuminance(2.5, 1234567.8));
}

TEST_F(Chromaticity, MarksPointsWhereTheDiagramHasThem) {
    const QSize size = widget.getXYPixmap().size();
    // The mark lies at about 6.2 % + 28 % of the width, and at 96.7 % - 38.7 % = 58 % of the
    // height, since y grows downwards in the picture. Each term is cut to whole pixels by itself;
    // cutting the sum instead could give the neighbouring pixel.
    const QPoint white(int(size.width() * 0.062F) + int(0.3 * 14 / 15 * size.width()),
                       int(size.height() * 0.9671875F) - int(0.4 * 557 / 576 * size.height()));
    widget.setWhitePoint(0.3, 0.4, Qt::black);
    EXPECT_EQ(QColor(Qt::black), widget.getXYPixmap().toImage().pixelColor(white));
    EXPECT_TRUE(widget.findChild<QWidget*>("legendWidget")->isHidden());
    // The result lies on the same spot as the white point, so red there shows that it is painted
    // on top.
    widget.setResultsWhitePoint(0.3, 0.4, Qt::red);
    EXPECT_EQ(QColor(Qt::red), widget.getXYPixmap().toImage().pixelColor(white));
    EXPECT_FALSE(widget.findChild<QWidget*>("legendWidget")->isHidden());
}

TEST_F(Chromaticity, MarksTheTargetInEitherDiagramUnlessItIsNative) {
    // The pixmap passed in has to keep its mark while setNativeWhitePoint takes it off the
    // widget's own diagram; the two pictures would be equal otherwise.
    const auto markAt = [this](const QPixmap& diagram) { // where it differs from the one without a mark
        widget.setNativeWhitePoint();
        const QImage marked = diagram.toImage();
        const QImage plain = (widget.isUPrimeVPrime() ? widget.getUVPixmap() : widget.getXYPixmap()).toImage();
        QRect mark;
        for (int y = 0; y < plain.height(); ++y)
            for (int x = 0; x < plain.width(); ++x)
                if (plain.pixel(x, y) != marked.pixel(x, y))
                    mark |= QRect(x, y, 1, 1);
        // The rectangle encloses the differing pixels, so its centre is the mark's position,
        // whatever the mark's shape.
        return mark.center();
    };
    widget.setWhitePoint(0.3127, 0.3290, Qt::black);
    const QSize xy = widget.getXYPixmap().size();
    EXPECT_NEAR(markAt(widget.getXYPixmap()).x(), (0.062 + 0.3127 * 14 / 15) * xy.width(), 3);
    // markAt has left the widget with the native white point, so the coordinates must be set again
    // before the diagram changes.
    widget.setWhitePoint(0.3127, 0.3290, Qt::black);
    uv->click();
    QTest::qWait(50);
    EXPECT_EQ("White Point: u': 0.198, v': 0.468", text("lblWhitePoint"));
    const QSize size = widget.getUVPixmap().size();
    const QPoint mark = markAt(widget.getUVPixmap());
    // That is (108.8 + 18) / 365 = 34.7 % of the width and (333 - 246.8) / 350 = 24.6 % of the
    // height.
    EXPECT_NEAR(mark.x(), (0.1978 * 550 + 18) * size.width() / 365, 3);
    EXPECT_NEAR(mark.y(), (333 - 0.4683 * 527) * size.height() / 350, 3);
}

TEST_F(Chromaticity, MovesTheMarkOnTheScreenToo) {
    widget.hideLumAndWhitePoint(); // only the diagram may differ
    widget.setWhitePoint(0.3127, 0.3290, Qt::black);
    const QImage before = widget.grab().toImage();
    widget.setWhitePoint(0.3457, 0.3585, Qt::black);
    EXPECT_NE(before, widget.grab().toImage());
}

TEST_F(Chromaticity, AnnouncesAnotherDiagramOnceAndFillsItsFrame) {
    QSignalSpy changed(&widget, &ChromaticityWidget::sgShoeSoleViewChanged);
    const QList<QVariantList> toUV = {{true}}, back = {{true}, {false}};
    uv->click();
    // Comparing the whole list checks the number of signals, their order and their argument
    // together.
    EXPECT_EQ(toUV, changed);
    EXPECT_TRUE(widget.isUPrimeVPrime());
    QTest::qWait(50);
    const QSize frame = widget.findChild<QWidget*>("reflectionContainerWidgetImageUV")->size();
    const QSize diagram = widget.getUVPixmap().size();
    // The diagram keeps its proportions, so it need touch the frame in one direction only.
    EXPECT_TRUE(diagram.width() == frame.width() || diagram.height() == frame.height());

    widget.on_btnUPrimeVPrime_toggled(false); // as pages do
    EXPECT_FALSE(widget.isUPrimeVPrime());
    widget.on_btnXYZ_toggled(true);
    EXPECT_EQ(back, changed);
}

// Preparing the large pictures takes long.
TEST_F(Chromaticity, HasItsDiagramPreparedOnceAndRests) {
    const QTemporaryDir folder;
    const QString path = folder.filePath("Diagram.png");
    // The picture is copied out of the resources so that it can be deleted. The second load has no
    // file to read and must return what the first one prepared.
    ASSERT_TRUE(QFile::copy(":/ShoeSole.png", path));
    const auto diagram = [&] { return Pictures::loadScaled(path, widget.size()).toImage(); };
    const QImage first = diagram();
    ASSERT_TRUE(!first.isNull() && QFile::remove(path));
    EXPECT_EQ(first, diagram());
    // A repaint can still follow when a picture is ready, so this waits up to a minute for 300 ms
    // without one.
    EXPECT_TRUE(QTest::qWaitFor([this] { return paintsWithin(widget, 300) == 0; }, 60000));
}

} // namespace

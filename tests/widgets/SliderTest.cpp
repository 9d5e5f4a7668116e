/*
 * Drives a slider with a text field and two step buttons as a user would, by typing, clicking,
 * dragging and keys, and checks the reported value against the shown text. The fixture finds the
 * inner controls by object name and records dataChanged in a spy. Changes made by the program are
 * expected to stay silent, so a report always stands for something the user did or for notify().
 */
#include "widgets/RowanStyleSliderWidget.h"

#include <QLineEdit>
#include <QLocale>
#include <QPushButton>
#include <QSignalSpy>
#include <QSlider>
#include <QTest>
#include <QWheelEvent>
#include <gtest/gtest.h>

namespace {

class ValueSlider : public testing::Test {
protected:
    void limit(float lower, float upper, int decimals = 0) {
        widget.setNumDecimal(decimals);
        widget.setUpperLimit(upper);
        widget.setLowerLimit(lower);
    }
    // An empty text types nothing, and Return then confirms what stood there before.
    void type(const QString& text) {
        edit->selectAll();
        QTest::keyClicks(edit, text);
        QTest::keyClick(edit, Qt::Key_Return);
    }
    // Takes the newest report off the spy, or gives -1 if there is none. Older reports stay and
    // would answer the next call.
    float reported() { return changes.isEmpty() ? -1 : changes.takeLast().first().toFloat(); }

    RowanStyleSliderWidget widget;
    // These members are initialized in order, so the widget must be declared before the pointers
    // and the spy that use it.
    QSlider* slider = widget.findChild<QSlider*>("horizontalSlider");
    QLineEdit* edit = widget.findChild<QLineEdit*>("lineEdit");
    QPushButton* up = widget.findChild<QPushButton*>("btnUp");
    QPushButton* down = widget.findChild<QPushButton*>("btnDown");
    QSignalSpy changes{&widget, &RowanStyleSliderWidget::dataChanged};
};

TEST_F(ValueSlider, TakesTypedNumbers) {
    struct Case {
        float lower, upper;
        bool zeroFirst;
        QString typed;
        float reported;
        QString shown;
    };
    // Where zero comes first, the lower limit stands for it: with 5 to 100, "0" gives 5 and "3"
    // gives 6, the first value above. Too large numbers are cut to the upper limit, and what isn't
    // a finite number changes nothing.
    const Case cases[] = {
        {20, 100, false, "42", 42, "42"},     {20, 400, false, "300%", 300, "300"},
        {20, 100, false, "1000", 100, "100"}, {5, 100, true, "3", 6, "6"},
        {5, 100, true, "0", 5, "0"},          {20, 9000, false, "6.500 K", 6500, "6500"},
        {20, 100, false, "", -1, "50"},       {20, 100, false, "none", -1, "50"},
        {20, 100, false, "inf", -1, "50"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.typed.toStdString());
        limit(c.lower, c.upper);
        widget.setUseZeroValueAsFirstValue(c.zeroFirst);
        widget.setData(50);
        type(c.typed);
        EXPECT_EQ(c.reported, reported());
        EXPECT_EQ(c.shown, edit->text());
        EXPECT_EQ(c.shown.toFloat(), widget.property("data").toFloat());
    }
}

TEST_F(ValueSlider, TakesNoLengthForAnother) {
    limit(1, 60);
    widget.setLengthUnit("mm");
    // Another unit is refused, not converted: "2 cm" leaves the 14 and gives neither 20 nor 2.
    for (const auto& [typed, expected] :
         {std::pair("12 mm", 12), {"13mm", 13}, {"14", 14}, {"2 cm", 14}, {"1 in", 14}}) {
        type(typed);
        EXPECT_EQ(widget.data(), expected) << typed;
    }
}

TEST_F(ValueSlider, StepsByItsLastDecimal) {
    limit(20, 100, 1);
    widget.setData(99);
    // Ten steps of 0.1 lead from 99 to 100; rounding errors on the way must not keep the limit
    // from being reached.
    for (int i = 0; i < 10; ++i)
        up->click();
    EXPECT_NEAR(100, reported(), 1e-3);
    EXPECT_FALSE(up->isEnabled());
    EXPECT_EQ(QString("100") + QLocale::system().decimalPoint() + '0', edit->text());
    // The slider counts in units of the last decimal, so 100.0 is 1000.
    EXPECT_EQ(1000, slider->value());

    down->click();
    EXPECT_NEAR(99.9, reported(), 1e-3);
    QTest::keyClick(edit, Qt::Key_Up);
    EXPECT_NEAR(100, reported(), 1e-3);
    QTest::keyClick(edit, Qt::Key_Down);
    EXPECT_NEAR(99.9, reported(), 1e-3);

    limit(-5, 5, 1);
    widget.setData(1);
    for (int i = 0; i < 10; ++i)
        down->click();
    EXPECT_EQ(QString("0") + QLocale::system().decimalPoint() + '0', edit->text()); // not "-0.0"
}

TEST_F(ValueSlider, TakesPointAndCommaInEveryLocale) {
    limit(0, 1, 3);
    for (const char* const text : {"0.355", "0,355"}) {
        type(text);
        EXPECT_NEAR(0.355, reported(), 1e-6) << text;
    }
    limit(5000, 9300);
    // With no decimals and a range from 5000, the mark must separate thousands: 6.5 would lie
    // below the range, 6500 lies in it.
    for (const char* const text : {"6.500", "6,500", "6500.0"}) {
        type(text);
        EXPECT_EQ(6500, reported()) << text;
    }
}

TEST_F(ValueSlider, ReportsADragOnceAndKeysAtOnce) {
    slider->setSliderDown(true);
    slider->setSliderPosition(70);
    EXPECT_EQ("70", edit->text());
    // The text follows the drag, but the value is reported only on release.
    EXPECT_TRUE(changes.isEmpty());
    slider->setSliderDown(false);
    EXPECT_EQ(70, reported());

    slider->triggerAction(QAbstractSlider::SliderPageStepAdd);
    EXPECT_EQ(71, reported());
    QTest::keyClick(slider, Qt::Key_End);
    EXPECT_EQ(100, reported());
    // One notch of the wheel must leave the value alone and stay unaccepted, so that the page can
    // scroll.
    QWheelEvent wheel({}, {}, {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(slider, &wheel);
    EXPECT_FALSE(wheel.isAccepted()) << "is for the page";
    EXPECT_EQ("100", edit->text());

    widget.setData(100);
    slider->triggerAction(QAbstractSlider::SliderPageStepAdd); // goes nowhere
    changes.clear();
    // A key press without effect must not linger and make this change by the program look like the
    // user's.
    widget.setData(50);
    EXPECT_TRUE(changes.isEmpty());
}

TEST_F(ValueSlider, IsSilentAboutTheProgramsChanges) {
    limit(-10, 10, 2);
    widget.setData(3.25F);
    type({}); // Return without a change
    EXPECT_TRUE(changes.isEmpty());
    widget.notify();
    // 3.25 has an exact binary form, so comparing for equality holds.
    EXPECT_EQ(3.25F, reported());
}

TEST_F(ValueSlider, ShowsTexts) {
    widget.setUseText(true);
    widget.setTextList({"None", "Medium", "High"});
    limit(0, 3);
    // Three texts cover the values 0 to 2; the value is 3 here, as one step down leads to "High".
    EXPECT_EQ("invalid", edit->text());
    down->click();
    EXPECT_EQ("High", edit->text());
    slider->setSliderDown(true);
    slider->setSliderPosition(1);
    slider->setSliderDown(false);
    EXPECT_EQ(1, reported());
    EXPECT_EQ("Medium", edit->text());
}

} // namespace

/*
 * Checks how numbers and moments are written for the default locale and how typed numbers are
 * read. The fixture makes each locale of the list the default in turn and puts the former one
 * back; expected texts are written with a point, which local() turns into the mark of the locale.
 */
#include "foundation/NumberText.h"

#include <QDateTime>
#include <QLocale>
#include <gtest/gtest.h>

namespace {

// Countries that group thousands with what marks the decimals elsewhere.
class NumberTextTest : public testing::TestWithParam<const char*> {
protected:
    // _former is initialised before this body runs, so it still gets the old default.
    NumberTextTest() { QLocale::setDefault(QLocale(GetParam())); }
    ~NumberTextTest() override { QLocale::setDefault(_former); }

    // As a user of the locale would write it
    static QString local(const char* text) { return QString(text).replace('.', QLocale().decimalPoint()); }

private:
    const QLocale _former;
};

} // namespace

INSTANTIATE_TEST_SUITE_P(, NumberTextTest, testing::Values("en_US", "de_DE", "de_CH", "fr_FR"));

TEST_P(NumberTextTest, HasTheLocalesDecimalMarkAndNoGroups) {
    EXPECT_EQ(NumberText::fixed(120, 3), local("120.000"));
    EXPECT_EQ(NumberText::fixed(1234567.891, 2), local("1234567.89"));
    // Rounds to zero, which is written without its minus.
    EXPECT_EQ(NumberText::fixed(-0.004, 2), local("0.00"));
    EXPECT_EQ(NumberText::plain(2.2), local("2.2"));
    EXPECT_EQ(NumberText::plain(10000), "10000");
}

TEST_P(NumberTextTest, ReadsWhatPeopleTypeAnywhere) {
    // A lone comma or point marks decimals in whatever locale, so 2,200 is 2.2 and not 2200.
    for (const char* const text : {"2.2", "2,2", " 2,200 ", "2.200"})
        EXPECT_EQ(NumberText::read(text), 2.2) << text;
    EXPECT_EQ(NumberText::read(NumberText::fixed(-1234.5, 1)), -1234.5);
    for (const char* const text : {"120 cd/m²", "120,0cd", "120%", " 120 % ", "120 nits"})
        EXPECT_EQ(NumberText::read(text), 120) << text;
    for (const char* const text : {"", "x", "%", "2,2,2", "1.234,5", "nan", "inf", "300 or 400", "10 20", "3 m 5"})
        EXPECT_EQ(NumberText::read(text), std::nullopt) << text;
}

TEST(MomentText, HasTheOrderOfTheCountry) {
    const QLocale former;
    const QDateTime time(QDate(2026, 3, 14), QTime(15, 9));
    for (const auto& [country, expected] : {std::pair("en_US", "3/14/26"), std::pair("de_DE", "14.03.26")}) {
        QLocale::setDefault(QLocale(country));
        EXPECT_EQ(NumberText::moment(time).left(int(qstrlen(expected))), expected);
    }
    QLocale::setDefault(former);
    // An invalid moment gives an empty text.
    EXPECT_EQ(NumberText::moment({}), "");
}

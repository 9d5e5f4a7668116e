/*
 * Checks the translation between Qt's types and the engine's own: strings, name-value maps,
 * illuminants, colour spaces and coordinate arrays. Some cases go there and back and compare,
 * others pass null or out-of-range input and expect a neutral answer such as an empty list, false
 * or -1. What fails silently for the caller is looked up in the log, where each takeLines()
 * returns just the lines since the one before.
 */
#include "Fixtures.h"

#include "colour/EngineHandles.h"
#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"
#include "engine/RefraxQString.h"
#include "engine/RefraxUtilities.h"
#include "engine/YKNameValueMapUtil.h"
#include "records/DisplayEnums.h"
#include "records/ProfileEnums.h"

#include <refrax/colour.h>
#include <refrax/text.h>

using testing::ElementsAre;
using testing::IsEmpty;

TEST(EngineText, LendsWhatItHolds) {
    // The emoji lies outside the Basic Multilingual Plane and takes two UTF-16 units, so a
    // conversion that takes units for characters would show here.
    RefraxQString text(QStringLiteral("Grün 色票 \U0001F3A8.ICC"));
    EXPECT_EQ(fromEngineText(text), text.text());
    EXPECT_STREQ(text, "Grün 色票 \U0001F3A8.ICC");
    EXPECT_STREQ(text, L"Grün 色票 \U0001F3A8.ICC");
    EXPECT_TRUE(text.ext(".icc"));
    EXPECT_TRUE(RefraxQString(QStringLiteral("Target")).iequal("TARGET"));

    // The lent pointer still belongs to text. Assigning it back would read a freed string if the
    // assignment let go of the old one before copying the new.
    _YKUniString* const lent = text;
    text = lent; // its own
    EXPECT_EQ(text.text(), "Grün 色票 \U0001F3A8.ICC");

    RefraxQString copy(text), other(static_cast<_YKUniString*>(nullptr));
    EXPECT_EQ(other.text(), "");
    other = copy;
    text = QStringLiteral("changed");
    EXPECT_EQ(fromEngineText(other), copy.text());
    EXPECT_EQ(fromEngineText(text), "changed");
}

TEST(EngineMaps, KeepEveryEntryBothWays) {
    const QMap<QString, QString> entries{{"Paper", "Büttenpapier"}, {"Empty", ""}, {"Zähler", "3"}};
    const EngineMap map(YKNameValueMapCreate());
    RefraxUtilities::convertQMapToYKNameValueMap(map.get(), entries);
    EXPECT_EQ(RefraxUtilities::convertYKNameValueMapToQMap(map.get()), entries);

    // What the caller has stays, what both have is the map's.
    QMap<QString, QString> loaded{{"Own", "1"}, {"Paper", "old"}}, read;
    // Two entries of its own and three from the map, with Paper in both, make 2 + 3 - 1 = 4.
    EXPECT_TRUE(RefraxUtilities::loadCxf3NameValueMap(map.get(), loaded));
    EXPECT_EQ(loaded.size(), 4);
    EXPECT_EQ(loaded["Paper"], "Büttenpapier");
    QString error;
    EXPECT_TRUE(YKNameValueMapUtil::convertYKNameValueMapToQMap(map.get(), read, error));
    EXPECT_EQ(read, entries);
    EXPECT_EQ(error, "");
}

TEST(EngineMaps, SayWhatFailed) {
    LogFile log;
    QMap<QString, QString> entries{{"a", "1"}, {"b", "2"}};
    EXPECT_THAT(RefraxUtilities::convertYKNameValueMapToQMap(nullptr), IsEmpty());
    EXPECT_FALSE(RefraxUtilities::loadCxf3NameValueMap(nullptr, entries));
    RefraxUtilities::convertQMapToYKNameValueMap(nullptr, entries); // goes on after the first
    // One null map gives a line for each entry here, a before b because QMap is sorted by key.
    EXPECT_THAT(
        log.takeLines(),
        ElementsAre("ERROR  Error converting YKnameValueMap to QMap.",
                    "ERROR  RefraxUtilities::loadCxf3NameValueMap(): YKNameValueMapGetNames() failed. Error = 27.",
                    "ERROR  Error converting QMap entry to YKnameValueMap entry. key: a",
                    "ERROR  Error converting QMap entry to YKnameValueMap entry. key: b"));
    // These versions report through error and log nothing. The message names the first key that
    // failed, a, and not b.
    QString error;
    EXPECT_FALSE(YKNameValueMapUtil::convertQMapToYKNameValueMap(nullptr, entries, error));
    EXPECT_EQ(error, "Error converting QMap entry to YKnameValueMap entry. key: a");
    EXPECT_FALSE(YKNameValueMapUtil::convertYKNameValueMapToQMap(nullptr, entries, error));
    EXPECT_EQ(error, "Error converting YKnameValueMap to QMap.");
    EXPECT_THAT(log.takeLines(), IsEmpty());
}

TEST(Daylight, HasItsChromaticity) {
    LogFile log("DisplayLogger.txt");
    const struct {
        eCIEIlluminant illuminant;
        int kelvin;
        double x, y;
    } cases[] = {{CIEIlluminant_D50, 5003, 0.3457, 0.3585}, {CIEIlluminant_D65, 6504, 0.3127, 0.3290}};
    for (const auto& [illuminant, kelvin, x, y] : cases) {
        EXPECT_EQ(RefraxUtilities::getColorTempForCIEIlluminant(illuminant), kelvin);
        const QList<double> xy = RefraxUtilities::convertCIEIlluminantTo_xy(illuminant);
        // ASSERT, because the next lines index the list and an empty one would be read out of
        // range.
        ASSERT_EQ(xy.size(), 2);
        EXPECT_NEAR(xy[0], x, 5e-4);
        EXPECT_NEAR(xy[1], y, 5e-4);
    }
    EXPECT_THAT(RefraxUtilities::convertCIEIlluminantTo_xy(CIEIlluminant_None), IsEmpty());
    // Exactly one line is expected, so the two lookups that worked logged nothing. The line is
    // turned into a std::string because StartsWith can't take a QString.
    EXPECT_THAT(log.takeLines(),
                ElementsAre(testing::ResultOf([](const QString& line) { return line.toStdString(); },
                                              testing::StartsWith("INFO  Error in YKIlluminantCreateForDaylight. "))));
}

TEST(Conversion, KnowsColourSpaces) {
    const EngineColor color(RefraxUtilities::createYKColorFromTargetColor({10, 20, 30, 40, 50, 60}));
    EXPECT_EQ(YKColorGetColorSpace(color.get()), YK_6COLOR);
    EXPECT_EQ(RefraxUtilities::getNumberOfColorCoordinatesFromColorSpace(YK_GRAY), 3);
    // A caller has to look for -1 before it sizes an array with this count.
    EXPECT_EQ(RefraxUtilities::getNumberOfColorCoordinatesFromColorSpace(11), -1);
    EXPECT_EQ(RefraxUtilities::convertYKColorSpaceToQString(YK_8COLOR), "8 CLR");
    EXPECT_EQ(RefraxUtilities::convertYKColorSpaceToQString(YK_SPECTRAL), "");

    YKCT::MeasuredColorValue measured;
    EXPECT_EQ(RefraxUtilities::getMeasuredColorSpace(measured), YK_UNDEFINED);
    measured.addColorValue(new YKCT::LabColorValue(50, 0, 0));
    EXPECT_EQ(RefraxUtilities::getMeasuredColorSpace(measured), YK_LAB);
    measured.addColorValue(new YKCT::SpectralColorValue(QVector<double>(36, 0.5), CalibrationStandard_YKGA));
    EXPECT_EQ(RefraxUtilities::getMeasuredColorSpace(measured), YK_SPECTRAL);
    // The spectrum wins over Lab alone, but with XYZ added the answer is Lab again. The result
    // depends on the whole set of values, not just on whether a spectrum is among them.
    measured.addColorValue(new YKCT::XYZColorValue(0.3, 0.3, 0.3));
    EXPECT_EQ(RefraxUtilities::getMeasuredColorSpace(measured), YK_LAB);
}

TEST(Conversion, CutsArrays) {
    const double values[] = {0, 1, 2, 3, 4, 5};
    // Both indexes are inclusive, so 2 to 4 gives three values, and a reversed range gives none.
    EXPECT_EQ(RefraxUtilities::convertArrayToQList(values, 2, 4), QList<double>({2, 3, 4}));
    EXPECT_THAT(RefraxUtilities::convertArrayToQList(values, 4, 2), IsEmpty());
    // Here the second argument is a count: 2 gives the values at 0 and 1.
    EXPECT_EQ(RefraxUtilities::convertArrayToQVector(values, 2), QVector<double>({0, 1}));
    double untouched = 7;
    // Both outputs may point to one variable, since an empty list must write to neither.
    EXPECT_EQ(RefraxUtilities::convertBlackCoordinateListToArray({}, &untouched, &untouched), -1);
    EXPECT_EQ(untouched, 7);
}

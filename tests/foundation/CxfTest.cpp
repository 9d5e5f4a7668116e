/*
 * Tests CxfIO by itself: colours and attributes are put into a document in memory, written to a
 * temporary folder, read by another object and compared. The small subclass passes them straight
 * to the engine through the handle it inherits. The fixture listens to the log stream that the
 * documents are given, so a test can ask after a failed call whether exactly one message came, and
 * which. Asking empties the log, so each question covers the calls since the one before.
 */
#include "FullDisk.h"
#include "colour/EngineHandles.h"
#include "colour/PatchVec.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "engine/CxfIO.h"
#include "foundation/LogStream.h"

#include <refrax/colour.h>
#include <refrax/cxf3.h>
#include <refrax/text.h>

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

namespace {

class Document : public CxfIO {
public:
    using CxfIO::CxfIO;

    // Adds a single colour made from plain numbers. The array holds a bare pointer, while the
    // EngineColor above it keeps the colour alive until the engine call is over.
    void addColors(const QString& group, YKColorSpace space, const QVector<double>& coordinates) {
        const EngineColor color(YKColorCreate(coordinates.constData(), coordinates.size(), space, 0));
        _YKColor* colors[] = {color.get()};
        YKCxf3AddColors(_handle, engineText(group).get(), colors, 1, nullptr, nullptr);
    }
    void addColors(const QString& group, const YKColorVec_t& colors) {
        YKCxf3AddColors(_handle, engineText(group).get(), colors.constData(), colors.size(), nullptr, nullptr);
    }
    void addAttribute(const QString& key, const QString& value) {
        const EngineMap map(YKNameValueMapCreate());
        YKNameValueMapAddValue(map.get(), engineText(key).get(), engineText(value).get());
        YKCxf3AddCustomAttributes(_handle, map.get());
    }
    QString attribute(const QString& key) {
        const EngineMap map(YKNameValueMapCreate());
        EXPECT_TRUE(getCustomAttributes(map.get()));
        // The inner EngineText holds the engine's text until the end of the full expression, so
        // the conversion to QString has to take place within it.
        return fromEngineText(EngineText(YKNameValueMapGetValue(map.get(), engineText(key).get())).get());
    }
};

class CxfDocument : public testing::Test, protected ILogMessageObserver {
protected:
    CxfDocument() { stream.attach(this); }

    void update(const std::string& text) override { log += QString::fromStdString(text); }
    void statusUpdate(int) override {}

    // Whether exactly one line was logged since the last question, with this text in it.
    bool logged(const QString& text) {
        // The lines are copied and the log is cleared before the check, so that a message which
        // does not match cannot spoil the next question.
        const QStringList lines = log;
        log.clear();
        return lines.size() == 1 && lines.first().contains(text);
    }

    const QTemporaryDir folder;
    LogStream stream{"test"};
    QStringList log;
};

} // namespace

TEST_F(CxfDocument, KeepsItsTextsThroughFilesAndBack) {
    const QString path = folder.filePath("Größe.mxf");
    // Letters outside ASCII test the encoding, the ampersand and angle brackets the escaping in
    // XML.
    const QString text = "Hahnemühle ∆ 日本 & <b>";
    Document first(&stream);
    first.addColors("Target", YK_RGB, {255, 0, 0});
    first.addColors("Measurement", YK_LAB, {50, 1, 2});
    first.addAttribute("TitleString", text);
    ASSERT_TRUE(first.write(path));

    Document second(&stream);
    ASSERT_TRUE(second.readFile(path));
    EXPECT_EQ(second.attribute("TitleString"), text);
    // Written from the object that has read the file, so the text passes through two rounds of
    // encoding before the third document sees it.
    ASSERT_TRUE(second.write(path)); // saving again changes nothing
    Document third(&stream);
    QString content;
    // The third document takes the other way in: openFile() fetches the text and readStream()
    // parses it, where the second used readFile().
    ASSERT_TRUE(CxfIO::openFile(path, content));
    ASSERT_TRUE(third.readStream(content));
    EXPECT_EQ(third.attribute("TitleString"), text);

    _YKColor** colors = nullptr;
    unsigned long count = 0;
    EXPECT_TRUE(third.getColorObjects("Target", YK_RGB, colors, count, false));
    EXPECT_EQ(count, 1u);
    // With true as the last argument a missing group is no error and gives a count of 0; with
    // false it is logged. A group that exists in another colour space is an error in both cases,
    // as the Measurement call below shows.
    EXPECT_TRUE(third.getColorObjects("Missing", YK_RGB, colors, count, true));
    EXPECT_EQ(count, 0u);
    EXPECT_TRUE(log.isEmpty()) << qPrintable(log.join('\n'));
    EXPECT_FALSE(third.getColorObjects("Missing", YK_RGB, colors, count, false));
    EXPECT_TRUE(logged("Error reading colors.\n    ObjectType: Missing\n"));
    EXPECT_FALSE(third.getColorObjects("Measurement", YK_RGB, colors, count, true));
    EXPECT_TRUE(logged("Error getting color space '5'.\n    ObjectType: Measurement\n"));

    QList<QString> groups;
    EXPECT_TRUE(third.findColors({YK_CMYK, YK_LAB, YK_RGB}, groups));
    // Target comes first although YK_LAB was asked for before YK_RGB: the result does not follow
    // the order of the colour spaces.
    EXPECT_EQ(groups, (QList<QString>{"Target", "Measurement"}));
    groups.clear();
    EXPECT_FALSE(third.findColors({YK_CMYK}, groups));
    EXPECT_TRUE(logged("CxF3: No colors found."));

    QString creator, application, version;
    EXPECT_TRUE(CxfIO::getVersionInfoFromCxf(content, creator, application, version));
    EXPECT_EQ(creator, "Corvane - Refrax");
    EXPECT_FALSE(CxfIO::getVersionInfoFromCxf("no document", creator, application, version));
    // The failed call has left the earlier creator in place.
    EXPECT_EQ(creator, "Corvane - Refrax");
}

// A chart that is saved and opened again has its numbers and places to the last digit.
TEST_F(CxfDocument, BringsBackPatchesUnchanged) {
    QList<YKCT::Patch> patches;
    for (int i = 0; i < 3; ++i) {
        YKCT::Patch patch;
        patch.setIndex(i);
        patch.location().page = 1;
        patch.location().row = i;
        patch.location().column = 26;
        patch.location().sampleID = 100 + i;
        patch.location().sampleName = QStringLiteral("Weiß %1 & <b>").arg(i);
        patch.addTargetColor(YKCT::RgbColorValue(i, 127.5, 200.25));
        QVector<double> samples;
        // Gives samples with nine decimals. For i = 1 and k = 2 the sum is 123456789 + 10000000 +
        // 2000000 = 135456789, which becomes 0.135456789. A writer that rounds to fewer digits
        // would fail the exact comparison at the end.
        for (int k = 0; k < 36; ++k)
            samples += (123456789 + 10000000 * i + 1000000 * k) / 1e9;
        patch.addMeasuredColor(IlluminationMode_M1, new YKCT::SpectralColorValue(samples, CalibrationStandard_YKGA));
        patches += patch;
    }
    const QString path = folder.filePath("chart.mxf");
    {
        Document document(&stream);
        YKCT::PatchVec list(patches);
        YKColorVec_t targets, readings;
        ASSERT_TRUE(list.ykTargets(targets));
        document.addColors("Target", targets);
        ASSERT_TRUE(list.ykMeasurements(IlluminationMode_M1, YK_SPECTRAL, readings));
        document.addColors("Measurement", readings);
        ASSERT_TRUE(document.write(path));
    }
    Document document(&stream);
    ASSERT_TRUE(document.readFile(path));
    _YKColor** colors = nullptr;
    unsigned long count = 0;
    QList<YKCT::Patch> back;
    ASSERT_TRUE(document.getColorObjects("Target", YK_RGB, colors, count, false));
    // The list starts empty, and adding the targets creates its patches. The measurements are then
    // set on these, so the two calls cannot change places.
    ASSERT_TRUE(YKCT::PatchVec(back).ykAddTargets(colors, count));
    ASSERT_TRUE(document.getColorObjects("Measurement", YK_SPECTRAL, colors, count, false));
    ASSERT_TRUE(YKCT::PatchVec(back).ykSetMeasurements(IlluminationMode_M1, colors, count));

    // Joins 3 target coordinates and 36 samples into 39 numbers. If a colour is missing the result
    // is empty, which does not equal the list of a complete patch.
    const auto numbers = [](const YKCT::Patch& patch) {
        YKCT::ColorValue* target = nullptr;
        YKCT::MeasuredColorValue* measured = nullptr;
        YKCT::ColorValue* spectrum = nullptr;
        const bool complete = patch.targetColor(YK_RGB, target) && patch.measuredColor(IlluminationMode_M1, measured) &&
                              measured->colorValue(YK_SPECTRAL, spectrum);
        return complete ? target->coordinates() + spectrum->coordinates() : QVector<double>();
    };
    ASSERT_EQ(back.size(), patches.size());
    for (int i = 0; i < patches.size(); ++i) {
        EXPECT_EQ(back[i].index(), i);
        EXPECT_EQ(back[i].location(), patches[i].location());
        // Compares the doubles without a tolerance, as nothing may be lost on the way through the
        // file.
        EXPECT_EQ(numbers(back[i]), numbers(patches[i]));
    }
}

TEST_F(CxfDocument, StaysWholeOnAFullDisk) {
    const QString path = folder.filePath("a.mxf");
    Document document(&stream);
    document.addAttribute("TitleString", "old");
    ASSERT_TRUE(document.write(path));
    // Makes the document much larger than the room allowed below, so that the second write cannot
    // succeed.
    document.addAttribute("Comment", QString(5000, 'x'));
    {
        // Held in a block of its own, so the limit is gone before the file is read again.
        const FullDisk disk(1000);
        EXPECT_FALSE(document.write(path));
    }
    EXPECT_TRUE(logged("CxF3 write failed.\nfile: " + path));
    Document reader(&stream);
    ASSERT_TRUE(reader.readFile(path));
    // The earlier document must still be there in full: a failed write neither truncates nor
    // replaces it.
    EXPECT_EQ(reader.attribute("TitleString"), "old");
}

TEST_F(CxfDocument, TellsWhatItCannotRead) {
    Document document(&stream);
    // Having nothing to read is a plain false without a message, whereas the failures below each
    // log one line.
    EXPECT_FALSE(document.read()); // neither a name nor a text
    EXPECT_TRUE(log.isEmpty());
    EXPECT_FALSE(document.readFile(folder.filePath("missing.mxf")));
    EXPECT_TRUE(logged("CxF3 file open failed.\nfile: "));
    EXPECT_FALSE(document.readStream("<broken"));
    EXPECT_TRUE(logged("CxF3 parse failed. Error: "));
    // The subfolder does not exist, and write() is expected to report that instead of creating it.
    EXPECT_FALSE(document.write(folder.filePath("no/folder.mxf")));
    EXPECT_TRUE(logged("CxF3 file open failed.\nfile: "));
}

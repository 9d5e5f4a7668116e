/*
 * Tests the readers of gzip, whitespace tables and HueDock XML, then throws damaged input at these
 * and at the CGATS readers. For each case a sample is built as bytes, written to the fixture's
 * folder and read back by path. The cyan of an XML patch is its number in the file, so order()
 * shows how the reader sorted them. The last test changes samples at random with damaged() and
 * expects each reader to survive, to accept some and to refuse others.
 */
#include "exchange/Samples.h"

#include "files/ParseTabFile.h"
#include "files/XMLHueDockFile.h"
#include "files/ZipStream.h"

#include <zlib.h>

#include <QRandomGenerator>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class OtherFormats : public Exchange {
protected:
    QByteArray gzipped(const QByteArray& text) const {
        const QString path = folder.filePath("packed");
        gzFile file = gzopen(path.toUtf8().constData(), "wb");
        gzwrite(file, text.constData(), text.size());
        gzclose(file);
        return contentOf(path);
    }

    bool readChart(const QByteArray& content) {
        const bool isRead = reader.readFile(write(content));
        loaded = reader.getTestChartInfo();
        return isRead;
    }

    std::vector<int> order() {
        std::vector<int> numbers;
        for (const YKCT::Patch& patch : loaded.getTestChartPatches())
            numbers.push_back(int(target(patch, YK_CMYK).value(0)));
        return numbers;
    }

    // One reader serves all the charts of a test, so whatever a read leaves behind would show in
    // the next.
    XMLHueDockFile reader{loaded, &Logger::general()};
};

TEST_F(OtherFormats, GzipGivesAtMostOneMiBAndNothingOfADamagedFile) {
    const QByteArray packed = gzipped("Gr\xfcn 12345");
    // The text is ten bytes, with ü as one Latin-1 byte. 30 MiB of x are cut to 1 << 20 = 1048576
    // characters and still count as success. A gzip file ends in four bytes of checksum and four
    // of length: chopping 11 removes them and some of the data, and the last case swaps just the
    // checksum.
    const std::pair<QByteArray, QString> files[] = {
        {packed, "Grün 12345"},
        {"not packed", "not packed"},
        {gzipped(QByteArray(30 << 20, 'x')), QString(1 << 20, 'x')},
        {gzipped(""), ""},
        {packed.chopped(11), ""},
        {packed.chopped(8) + "\1\2\3\4" + packed.right(4), ""},
    };
    for (const auto& [content, expected] : files) {
        // Not empty, so a failed read has to clear the text to pass.
        QString text = "before";
        EXPECT_EQ(ZipStream::UnCompressFile(write(content), text), !expected.isEmpty());
        // Not EXPECT_EQ, which would print a million characters on a mismatch.
        EXPECT_TRUE(text == expected) << text.left(20).toStdString();
    }
}

TEST_F(OtherFormats, ColumnsAreCountedOnTheFirstLine) {
    // Runs of blanks separate once and a carriage return ends the line, so the first case has 3. A
    // # after the values cuts off the rest, but at the front "# a b" still gives 3. An empty first
    // line gives 0 whatever follows, and 2500 columns are reported as 2047.
    const std::pair<QByteArray, int> files[] = {{"1\t2  3\r4 5", 3}, {"1 2 3# x y\n", 3},
                                                {" # a b\n1", 3},    {"<a b>", 0},
                                                {"\n1 2", 0},        {QByteArray("1 ").repeated(2500), 2047}};
    for (const auto& [content, columns] : files)
        EXPECT_EQ(parseTabFile::getColumns(write(content).toUtf8().constData()), columns)
            << content.left(9).constData();
}

TEST_F(OtherFormats, XmlChartsComeInTheOrderOfMeasuring) {
    Models models;
    ASSERT_TRUE(readChart(hueDockChart(inRowOrder)));
    EXPECT_EQ(models.colorSpace, TestChartColorSpace_CMYK);
    // In rows of four this reads 1 4 7 9, 2 5 8 10 and 3 6: the file counts down the columns,
    // measuring goes along the rows, and the last row is two short because 10 patches don't fill
    // 12 cells.
    EXPECT_THAT(order(), ElementsAre(1, 4, 7, 9, 2, 5, 8, 10, 3, 6));
    EXPECT_EQ(gridOf(loaded), Place(1, 3, 4));
    EXPECT_EQ(patch(3).location().sampleID, 109);
    EXPECT_EQ(loaded.getTitleString(), "Prüfung");
    EXPECT_EQ(loaded.colorSpace, TestChartColorSpace_CMYK);
    EXPECT_EQ(loaded.getInkLimit(), 320);
    EXPECT_EQ(loaded.getPrintMarginTop(), 7.5);
    EXPECT_EQ(loaded.getPaperOrientation(), PaperOrientation_Portrait);
    EXPECT_EQ(loaded.getPatchSizeHeightValue(), 8);

    ASSERT_TRUE(readChart(hueDockChart("Priority='Column' Rows='4' Columns='3'", "Oculon iO")));
    // Runs of four, each backwards, then the remaining two as 10 9.
    EXPECT_THAT(order(), ElementsAre(4, 3, 2, 1, 8, 7, 6, 5, 10, 9));
    EXPECT_EQ(placeOf(patch(8)), Place(1, 2, 2));
    EXPECT_EQ(loaded.getMeasurementDevice(), MeasurementDevice_Gantrel);

    ASSERT_TRUE(readChart(hueDockChart(inRowOrder).replace("'A4'", "'A3 xl'")));
    EXPECT_THAT(order(), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10));
    EXPECT_EQ(loaded.getMeasurementDevice(), MeasurementDevice_FeedraXL);
    EXPECT_TRUE(reader.hasFeedraTestChartInfo);
    EXPECT_EQ(reader.feedraTestChartInfo, (FeedraTestChartInfo{3, 4, 64, 24, 5, 34, 9.5, 44, 6, 8, 13}));

    // A reader that recurses into elements would need 200000 nested calls here. The target is A4
    // again, so the Feedra data of the previous read must be gone as well.
    const QByteArray deep = QByteArray("<a>").repeated(200000) + QByteArray("</a>").repeated(200000);
    ASSERT_TRUE(readChart(hueDockChart(inRowOrder).replace("<TargetConf", deep + "<TargetConf")));
    EXPECT_FALSE(reader.hasFeedraTestChartInfo);
}

TEST_F(OtherFormats, DamagedXmlChartsAreRefused) {
    // replace() changes every occurrence, so "pages>" becomes "page>" in both tags and the XML
    // stays well-formed. 2000000000 rows of 4 columns exceed a 32-bit int. Comments in place of
    // line breaks add nodes between the patches, and the count no longer matches.
    const std::tuple<const char*, const char*, const char*> damages[] = {
        {"</root>", "", "XML file content error"},
        {"CMYK", "Lab", "Unsupported color space"},
        {"CMYK", "RGB", "Unsupported color space in parseChartPage()"},
        {"pages>", "page>", "Error calling parseHeader()"},
        {"Rows='3'", "Rows='2000000000'", "Error converting -Rows- in parseChartPage()"},
        {"Patches='10'", "Patches='1000000000'", "Unequal patch count in parseChartPage()"},
        {"50.5'/>\n", "50.5'/><!-- -->", "Unequal patch count in parseChartPage()"},
        {"50.5", "nan", "Error parsing HueDock XML page"},
        {"Columns='4'", "Columns='0'", "Error calling setUpPatchesInMeasureOrder()"},
        {"index='1'", "index='0'", "Error calling setUpPatchesInMeasureOrder()"},
    };
    for (const auto& [before, after, message] : damages) {
        logged();
        EXPECT_FALSE(readChart(hueDockChart(inRowOrder).replace(before, after))) << after;
        EXPECT_THAT(logged(), HasSubstr(message));
    }
}

// --- Random damage. TW_FUZZ_ROUNDS asks for more of it, best with sanitizers.

QByteArray damaged(QByteArray text, QRandomGenerator& random) {
    // The nine numbers must stay in front: the digit case below draws from the first nine pieces.
    static const QByteArrayList pieces =
        QByteArray("0|-1|1|2|9999|2147483647|99999999999|nan|1e308|,|.|\"|'|#|<|>|&|\r|\n|\t| |\xff\xfe|\xc3|A1|9Z9|"
                   "END_DATA|BEGIN_DATA\n|LAB_C LAB_H|8CLR_1|\nNumberOfStrips 2\n|\nVQZROWLENGTH 3\n")
            .split('|');
    // One to three changes. It stops once nothing is left, since bounded() needs a positive limit
    // to choose a position.
    for (int count = random.bounded(1, 4); count > 0 && !text.isEmpty(); --count) {
        int at = random.bounded(text.size());
        const QByteArray& piece = pieces[random.bounded(pieces.size())];
        switch (random.bounded(6)) {
        case 0:
            text[at] = char(random.bounded(256));
            break;
        case 1:
            // Three times in four up to 11 bytes go, otherwise everything from this position on,
            // as in a file cut short.
            text.remove(at, random.bounded(4) ? random.bounded(12) : text.size());
            break;
        case 2:
            text.insert(at, text.mid(random.bounded(text.size()), random.bounded(60)));
            break;
        case 3:
            text.insert(at, piece);
            break;
        // Takes 4 and 5, so a third of the changes aim at numbers. Without a digit from here on,
        // the number goes to the end of the text.
        default: // in place of a digit
            while (at < text.size() && !QChar(text.at(at)).isDigit())
                ++at;
            text.replace(at, 1, pieces[random.bounded(9)]);
        }
    }
    return text;
}

TEST_F(OtherFormats, NoDamageUpsetsAReader) {
    const int rounds = std::max(qEnvironmentVariableIntValue("TW_FUZZ_ROUNDS"), 300);
    const QByteArray samples = QByteArray(" 0.5").repeated(31);
    const QByteArray spectral =
        cgats("FILTER UV\nDEVCALSTD YKGA\nPLUS_1_COLOR Orange|60|50|70|1|2|50|50|1\nNumberOfStrips 2\n"
              "Feedra_INFO NumberOfRows=1 NumberOfColumns=1",
              "SampleID SAMPLE_NAME RGB_R RGB_G RGB_B" + spectralFields(400, 700),
              {"1 A1 1 2 3" + samples, "2 B1 4 5 6" + samples});
    const QByteArray colorimetric = cgats("DEVCALSTD YKGA", "SAMPLE_ID XYZ_X XYZ_Y XYZ_Z", {"2 1 2 3", "1 4 5 6"});

    const auto asChart = [&](const QString& path) {
        if (load(path) != CGATSLoad_Loaded)
            return false;
        const auto [pages, rows, columns] = gridOf(loaded);
        // What loads must lie on its own grid, with pages, rows and columns counted from 1.
        for (const YKCT::Patch& patch : loaded.getTestChartPatches()) {
            const auto [page, row, column] = placeOf(patch);
            EXPECT_TRUE(page >= 1 && page <= pages && row >= 1 && row <= rows && column >= 1 && column <= columns)
                << contentOf(path).constData();
        }
        return true;
    };
    const auto asReference = [](const QString& path) {
        CGATSOptionsInfo options;
        QList<YKCT::Patch> patches;
        return CGATSFile::readFactory(path, &options)->load(path, patches) == CGATSLoad_Loaded;
    };
    const auto asPacked = [](const QString& path) {
        QString text;
        return ZipStream::UnCompressFile(path, text);
    };
    const auto asXml = [&](const QString& path) { return reader.readFile(path); };
    const auto asTable = [](const QString& path) { return parseTabFile::getColumns(path.toUtf8().constData()) == 3; };
    const struct {
        const char* name;
        QByteArrayList seeds;
        std::function<bool(const QString&)> read;
    } readers[] = {
        {"own", {spectral, colorimetric}, asChart},
        {"older", {"VQZROWLENGTH 1\n" + spectral, "VQZROWLENGTH 2\n" + colorimetric}, asChart},
        {"IT8", {it8Reference("IT8.7/2\nORIGINATOR Venn"), it8Reference("DESCRIPTOR IT8.7/1", "#ID\n")}, asReference},
        {"HCT", {hctReference("MEDIA_TYPE REFLECTION")}, asReference},
        {"XML", {hueDockChart(inRowOrder), hueDockChart("Rows='4' Columns='3'")}, asXml},
        {"gzip", {gzipped(spectral)}, asPacked},
        {"table", {"1\t2 3 # 4\n5"}, asTable},
    };
    // A fixed seed makes a failure repeatable. All readers draw from the one sequence, so a change
    // in rounds or order alters the damage for those that follow.
    QRandomGenerator random(20);
    for (const auto& [name, seeds, read] : readers) {
        int accepted = 0;
        for (int round = 0; round < rounds && !HasFailure(); ++round)
            accepted += read(write(damaged(seeds[round % seeds.size()], random)));
        RecordProperty(name, accepted);
        // A reader that took or refused everything would not have been tested by this damage.
        EXPECT_TRUE(accepted > 0 && accepted < rounds) << name << " accepted " << accepted;
    }
}

} // namespace

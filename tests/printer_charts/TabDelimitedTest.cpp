/*
 * Loads tab-delimited text into a chart and saves charts as such text, then compares the patches,
 * the returned status and the bytes on disk. load() puts its content into a file first and returns
 * 0 when the chart took it over, 2 when it was refused. save() returns true also when the user
 * gives up the dialog, so the tests read the file back to learn whether it was written. Until a
 * load succeeds the chart has the 400 patches that it starts with.
 */
#include "Charts.h"

#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/PrintedTarget.h"
#include "printer/charts/TabDelimitedFileDialog.h"

#include <QCheckBox>

namespace {

class TabDelimited : public ChartTest {
protected:
    int load(const QByteArray& content, bool askForCondition = false) {
        return TabDelimitedFileDialog(chart, {}).loadTabDelimitedFile(write("in.txt", content), chart, askForCondition);
    }
    bool save(const QString& path) {
        return TabDelimitedFileDialog(chart, {chart.colorSpace}).saveTabDelimitedFile(path);
    }
};

TEST_F(TabDelimited, ReadsAnyWhiteSpaceAndLineEnds) {
    for (const auto& [content, patches] : {std::pair{"1 2 3 4", 1},
                                           {"1\t2\t3\t4\t\n  5  6\t7 8\n", 2},
                                           {"\xEF\xBB\xBF"
                                            "1 2 3 4\r\n5 6 7 8\r\n",
                                            2},
                                           {"1 2 3 4\r\r5 6 7 8\r9 10 11 12\r", 3}}) {
        ASSERT_EQ(load(content), 0) << content;
        EXPECT_EQ(chart.getTotalNumberOfPatches(), patches);
        EXPECT_EQ(targetOf(chart.getTestChartPatches().first()), QVector<double>({1, 2, 3, 4}));
    }
    // Ten patches make 4 columns and 3 rows, filled row by row and counted from zero: the last one
    // has index 9, so row 9 / 4 = 2 and column 9 % 4 = 1.
    ASSERT_EQ(load(QByteArray("1 2 3 4\n").repeated(10)), 0);
    const YKCT::PatchLocation& last = chart.getTestChartPatches().last().location();
    EXPECT_EQ((std::vector{chart.getNumberColumns(), chart.getNumberRows(), last.row, last.column}),
              (std::vector{4, 3, 2, 1}));
}

TEST_F(TabDelimited, ABlackInPercentStaysBlack) {
    // A reading of 1.5 alone could pass for a fraction a little above one. The 85 in the other row
    // shows that the file is in percent, so both are divided by 100.
    ASSERT_EQ(load("0 0 0 100" + QByteArray(" 1.5").repeated(36) + "\n0 0 0 0" + QByteArray(" 85").repeated(36)), 0);
    for (const auto& [patch, fraction] : {std::pair{0, 0.015}, {1, 0.85}}) {
        YKCT::MeasuredColorValue* measurement = nullptr;
        YKCT::ColorValue* spectrum = nullptr;
        ASSERT_TRUE(chart.getTestChartPatches()[patch].measuredColorByIndex(0, measurement));
        ASSERT_TRUE(measurement->colorValue(YK_SPECTRAL, spectrum));
        EXPECT_NEAR(spectrum->coordinates().first(), fraction, 1e-9);
    }
    const QByteArray white = "0 0 0 0" + QByteArray(" 0.85").repeated(36) + '\n';
    // Offset 8 is the first reading, behind seven characters of inks and a space. A single 2.50
    // among fractions has the file refused, not read as percent.
    EXPECT_EQ(load(white + QByteArray(white).replace(8, 4, "2.50")), 2) << "one wrong reading makes no other scale";
}

TEST_F(TabDelimited, AWrongFileLeavesTheChart) {
    // A refusal must come before the chart is touched, even if good rows precede the bad one. A
    // blank line at the end is refused too, though one line end there is fine.
    for (const char* content :
         {"", "\n", "1 2 3\n", "1 2 3 4 5\n", "1 2 3 4\n1 2 3 4\n1 2 3\n1 2 3 4\n", "1 2 3 4\n\n", "this is no chart\n",
          "255 128 0 0\n", "1 2 3 4,5\n", "1 2 3 nan\n", "C M Y K\n1 2 3 4\n"}) {
        EXPECT_EQ(load(content), 2) << content;
        ASSERT_EQ(chart.getTotalNumberOfPatches(), 400);
    }
}

TEST_F(TabDelimited, WritesWhatTheUserLeavesTicked) {
    bool wantsSpectrum = true, givesUp = false;
    const AtDialog<QDialog> user([&](QDialog& dialog) {
        if (auto* box = dialog.findChild<QCheckBox*>("_spectrumCheckBox"))
            box->setChecked(wantsSpectrum);
        dialog.done(givesUp ? QDialog::Rejected : QDialog::Accepted);
    });
    ASSERT_EQ(load("48.27 0 100 5 1 1 1" + QByteArray(" 50").repeated(36), true), 0);
    EXPECT_EQ(chart.selectedMeasurementCondition, IlluminationMode_M0);
    const QString path = folder.filePath("out.txt");
    ASSERT_TRUE(save(path));
    // The fifth field is the lightness of the spectrum and not the 1 that was loaded: a flat 50
    // percent gives 116 * cbrt(0.5) - 16 = 76.07.
    EXPECT_TRUE(read(path).startsWith("   48.27\t    0.00\t  100.00\t    5.00\t   76.07\t")) << read(path).data();
    EXPECT_TRUE(read(path).endsWith(QByteArray("    0.5000\t").repeated(36) + '\n'));
    wantsSpectrum = false;
    ASSERT_TRUE(save(path));
    // Each field ends with a tab, so four inks and three colour values make 7.
    EXPECT_EQ(read(path).count('\t'), 7);
    // Of several lights it is the one that the page shows.
    for (YKCT::Patch& patch : chart.getTestChartPatches())
        patch.addMeasuredColor(IlluminationMode_M2, new YKCT::LabColorValue(40, 1, 2));
    chart.selectedMeasurementCondition = IlluminationMode_M2;
    ASSERT_TRUE(save(path));
    EXPECT_TRUE(read(path).endsWith("\t   40.00\t    1.00\t    2.00\t\n")) << read(path).data();
    givesUp = true;
    EXPECT_TRUE(save(write("out.txt", "old")));
    EXPECT_EQ(read(path), "old");
}

TEST_F(TabDelimited, APatchThatAimsAtAColourHasItsInks) {
    ASSERT_EQ(load("1 2 3 4\n5 6 7 8\n"), 0);
    for (YKCT::Patch& patch : chart.getTestChartPatches()) {
        // The inks are taken as a value of their own before clearTargets() empties the patch. They
        // come back behind the Lab target, so save() can't just write the first target.
        const std::unique_ptr<YKCT::ColorValue> inks(YKCT::ColorValue::colorValueFactory(printedTarget(patch)));
        patch.clearTargets();
        patch.addTargetColor(YKCT::LabColorValue(50, 10, 20));
        patch.addTargetColor(*inks);
    }
    ASSERT_TRUE(save(folder.filePath("out.txt")));
    EXPECT_EQ(read(folder.filePath("out.txt")).simplified(), "1.00 2.00 3.00 4.00 5.00 6.00 7.00 8.00");
}

TEST_F(TabDelimited, NothingToWriteLeavesTheFile) {
    const QString path = write("out.txt", "old");
    // One patch without a target is enough to refuse the whole chart.
    chart.getTestChartPatches().last().clearTargets();
    EXPECT_FALSE(save(path));
    chart.getTestChartPatches().first().clearTargets();
    EXPECT_FALSE(save(path));
    EXPECT_EQ(read(path), "old");
}

} // namespace

/*
 * Checks the comparison of two patch lists, from the calculated figures up to the widgets that
 * show them. The judging tests pair two lists in a MeasurementDetailModel, through compare or
 * differingBy, and StandardCriteria::judge then fills in the measured value and count of its
 * tolerances, from which the verdicts follow. The same model feeds the tests of marked patches,
 * table columns and compare tiles. Patches are paired by position, so both lists must be built in
 * the same order.
 */
#include "Measurements.h"

#include "analysis/MeasurementDetailView.h"
#include "analysis/PatchCompareScene.h"
#include "analysis/QualityStandards.h"
#include "analysis/StatisticsWidget.h"
#include "records/ControlWedges.h"
#include "support/TestedWorkflow.h"

#include <QAbstractButton>
#include <QScopedValueRollback>
#include <QSignalSpy>
#include <QTreeView>

namespace {

using YKCT::Cmyk;

// Reads both sides under M0, the condition under which patchOf stores its Lab values and Press
// prints by default.
MeasurementDetailModel compare(const Patches& a, const Patches& b, eDeltaEType formula = DeltaEType_1976) {
    LabDataMapper underM0;
    underM0.setMeasurementCondition(IlluminationMode_M0);
    return {{a, underM0}, {b, underM0}, formula};
}

// Patches without a name in any standard, which differ by so much in lightness.
MeasurementDetailModel differingBy(const std::vector<double>& differences) {
    Patches a, b;
    for (const double difference : differences) {
        // Only the lightness differs, so under the 1976 formula the color difference is the given
        // number itself: 1.5 sets 10 against 11.5.
        a += patchOf({1, 2, 3, 4}, {10, 0, 0});
        b += patchOf({1, 2, 3, 4}, {10 + difference, 0, 0});
    }
    return compare(a, b);
}

// data/recalculate.py has the same comparison, and the expected figures come from there.
TEST(Statistics, EveryLineOfEveryStandardEqualsAnotherCalculation) {
    std::vector<Cmyk> inks;
    std::vector<QVector<double>> labs;
    for (const auto& row : readTable("../../refrax_printer/data/fogra51_cmyk_lab.csv")) {
        inks.push_back({row[1], row[2], row[3], row[4]});
        labs.push_back(row.mid(5, 3));
    }
    // Paper, solids, grays and an overprint, for the lines that look at such patches alone. In 63
    // rounds the first eight occur six times and the last three five times, each time with another
    // Lab value.
    const Cmyk more[] = {{0, 0, 0, 0},    {100, 0, 0, 0},  {0, 100, 0, 0},    {0, 0, 100, 0},
                         {0, 0, 0, 100},  {8, 6, 6, 0},    {15, 11, 11, 0},   {23, 18, 17, 0},
                         {32, 25, 25, 0}, {60, 52, 52, 0}, {100, 100, 100, 0}};
    for (int i = 0; i < 63; ++i) {
        inks.push_back(more[i % std::size(more)]);
        labs.push_back({20.0 + i, 30.0 - i, i - 20.0});
    }
    const auto pairs = readTable("../../refrax_science/data/ciede2000_pairs.csv");
    // Patches 100 to 133 take both Lab values from row i - 100 of the pairs, except 109 and 113,
    // which keep the calculated ones like the rest.
    const auto isPublished = [](int i) { return i >= 100 && i < 134 && i != 109 && i != 113; };
    Patches a, b;
    for (int i = 0; i < int(inks.size()); ++i) {
        const QVector<double>& lab = labs[i];
        // The offsets depend on the index alone and stay within 1.5 in L* and 2 in a* and b*. The
        // figures in statistics.csv rest on them, so a change here needs new figures there.
        const QVector<double> other{lab[0] + 1.5 * std::sin(i), lab[1] + 2 * std::sin(2.3 * i + 1),
                                    lab[2] + 2 * std::cos(1.7 * i)};
        a += patchOf(inks[i], isPublished(i) ? pairs[i - 100].mid(1, 3) : lab);
        b += patchOf(inks[i], isPublished(i) ? pairs[i - 100].mid(4, 3) : other);
    }

    MeasurementDetailModel comparison = compare(a, b);
    const auto expected = readTable("statistics.csv");
    for (const eDeltaEType formula : {DeltaEType_1976, DeltaEType_CMC, DeltaEType_1994, DeltaEType_2000}) {
        comparison.setDeltaE(formula);
        for (const int wedge : {-1, 0, 8, 11, 13, 14}) {
            // A wedge for which there is no standard is judged by the criteria for displays.
            StandardCriteria criteria =
                QualityStandards::forWedge(ControlWedgeType(wedge)).value_or(QualityStandards::forDisplays());
            criteria.judge(comparison);
            size_t checked = 0;
            for (const auto& line : expected) {
                // The columns are formula, wedge, tolerance, value and count.
                if (line[0] != int(formula) || line[1] != wedge)
                    continue;
                SCOPED_TRACE(testing::PrintToString(line));
                const Tolerance* const tolerance = criteria.getTolerance(eStandardTolerance(int(line[2])));
                ASSERT_TRUE(tolerance);
                EXPECT_NEAR(tolerance->measured.value, line[3], 1e-6);
                EXPECT_EQ(tolerance->measured.count, line[4]);
                ++checked;
            }
            // Without this, a tolerance that has no line in the table would go unnoticed.
            EXPECT_EQ(checked, criteria.tolerances.size());
        }
    }
    // The model still has the last formula of the loop above, so DeltaEType_2000 must stay last
    // there. Column 7 holds the expected difference of the pair.
    for (int i = 100; i < 134; ++i)
        EXPECT_TRUE(!isPublished(i) || std::abs(*comparison.deltaE(i) - pairs[i - 100][7]) < 1e-4) << i;
}

TEST(Statistics, ValuesAreRoundedAsTheirStandardSays) {
    struct Case {
        Tolerance::Rounding rounding;
        double threshold, passes, fails;
    };
    // Each case has a value just inside and one just outside. To whole numbers, 5.49 becomes 5 and
    // 5.5 becomes 6. Like a threshold of 2.5, 2.54 becomes 2.5 and 2.55 becomes 2.6, whereas at
    // 3.05 the border lies between 3.4 and 3.5, as with whole numbers. As shown means two
    // decimals: 1.0049 is 1.00 and 1.0051 is 1.01.
    for (const Case& each : {Case{Tolerance::Exact, 1.5, 1.5, 1.5001},
                             {Tolerance::ToWhole, 5, 5.49, 5.5},
                             {Tolerance::LikeThreshold, 3.05, 3.4, 3.5},
                             {Tolerance::LikeThreshold, 2.5, 2.54, 2.55},
                             {Tolerance::AsShown, 1, 1.0049, 1.0051}}) {
        Tolerance tolerance{AverageLine1, AverageDeltaE, {}, {}, each.threshold, each.rounding};
        tolerance.measured = {each.passes, 1};
        EXPECT_EQ(tolerance.verdict(), Verdict::Pass) << each.passes;
        tolerance.measured = {each.fails, 1};
        EXPECT_EQ(tolerance.verdict(), Verdict::Fail) << each.fails;
    }
    // Two more digits take away four spaces, nine after 3.14 but five after 123.46. The decimal
    // sign may be a comma, hence the replacement.
    EXPECT_EQ(StatisticsWidget::formatDoubleAndSubsetValue(3.14159, 7).replace(',', '.'), "3.14         (7)");
    EXPECT_EQ(StatisticsWidget::formatDoubleAndSubsetValue(123.456, 3).replace(',', '.'), "123.46     (3)");
}

// The trend draws the same threshold as a line.
TEST(Statistics, ADisplayBeyondItsThresholdFailsWithoutRounding) {
    StandardCriteria displays = QualityStandards::forDisplays();
    // An average of exactly 1.0 passes. Rounding to whole numbers would let the 1.1 below pass as
    // well.
    EXPECT_EQ(displays.judge(differingBy({0.5, 1.5})), Verdict::Pass);
    EXPECT_EQ(displays.judge(differingBy({0.5, 1.7})), Verdict::Fail) << "an average of 1.10";
}

TEST(Statistics, WhatWasNotComparedHasNotPassed) {
    StandardCriteria iso = *QualityStandards::forWedge(ControlWedgeType_UgraFograV3AED);
    // A line that finds no patches does not keep the others from passing: these inks include no
    // paper, yet the whole is a Pass.
    EXPECT_EQ(iso.judge(differingBy({1, 2})), Verdict::Pass);
    EXPECT_EQ(iso.getTolerance(PaperDeltaE)->verdict(), Verdict::None) << "no paper among them";
    EXPECT_EQ(iso.judge(differingBy({})), Verdict::None);

    const Patches whole{patchOf({}, {90, 0, 0}), patchOf({}, {90, 0, 0})};
    for (const QVector<double>& broken : {QVector<double>(), {NAN, 0, 0}}) {
        // One of two pairs lacks a usable color, having either none at all or a NAN. The average
        // counts the other pair alone, and although that one is equal, the whole gets no verdict.
        EXPECT_EQ(iso.judge(compare(whole, {whole[0], patchOf({}, broken)})), Verdict::None);
        EXPECT_EQ(iso.getTolerance(AverageDeltaE)->measured.count, 1);
    }
    // Both sides hold the same zeros, so a plain comparison would find no difference and pass.
    Patches unlit = whole;
    unlit[1].clearMeasurements();
    unlit[1].addMeasuredColor(IlluminationMode_M0,
                              new YKCT::SpectralColorValue(QVector<double>(36, 0.0), CalibrationStandard_YKGA));
    EXPECT_EQ(iso.judge(compare(unlit, unlit)), Verdict::None) << "nothing was read there";
    // A solid may miss 100 by a little: 99.95 of magenta still counts as a primary, and the 6
    // units in a* make it fail. Were it not counted, the verdict would be None.
    const Patches almostSolid{patchOf({0, 99.95, 0, 0}, {50, 70, 0})}, weak{patchOf({0, 99.95, 0, 0}, {50, 64, 0})};
    iso.judge(compare(almostSolid, weak));
    EXPECT_EQ(iso.getTolerance(MaximumDeltaEPrimaries)->verdict(), Verdict::Fail);

    StandardCriteria onlyPaper{"", {*iso.getTolerance(PaperDeltaE)}};
    EXPECT_EQ(onlyPaper.judge(differingBy({1, 2})), Verdict::None) << "no line was judged";
}

TEST(Statistics, ACastThatOnlyTheGraysHaveFails) {
    for (const auto& [wedge, count] : {std::pair{ControlWedgeType_UgraFograV3AED, 11},
                                       {ControlWedgeType_IDEAlliance2009, 6},
                                       {ControlWedgeType_IDEAlliance2013Sondor, 7}}) {
        Patches reference, print;
        for (const YKCT::Patch& patch : ControlWedges::patches(wedge)) {
            const Cmyk inks = *YKCT::cmykTarget(patch);
            // Gray here means magenta equal to yellow, no black, and cyan from equal to less than
            // 20 above them. 60, 52, 52, 0 is one.
            const bool isGray =
                inks[1] > 0 && inks[1] == inks[2] && inks[3] == 0 && inks[0] >= inks[1] && inks[0] < inks[1] + 20;
            reference += patchOf(inks, {50, 4, 0});
            // Turns the hue alone: 3.2 and 2.4 have the same chroma of 4 as 4 and 0. The
            // difference is the root of 0.64 + 5.76, about 2.5, which the maximum allows but the
            // average hue difference of the grays does not.
            print += patchOf(inks, isGray ? QVector<double>{50, 3.2, 2.4} : QVector<double>{50, 4, 0});
        }
        StandardCriteria standard = *QualityStandards::forWedge(wedge);
        EXPECT_EQ(standard.judge(compare(reference, print)), Verdict::Fail);
        EXPECT_EQ(standard.getTolerance(AverageDeltaHGrays)->verdict(), Verdict::Fail);
        // The count shows that the standard found the grays of this wedge and no other patches.
        EXPECT_EQ(standard.getTolerance(AverageDeltaHGrays)->measured.count, count);
        EXPECT_EQ(standard.getTolerance(MaximumDeltaE)->verdict(), Verdict::Pass);
    }
}

TEST(Statistics, TheHighestTenthIsMarkedUnlessTiesMakeItMore) {
    std::vector<double> differences(20);
    // Filled from the back, so the list falls from 20 at the front to 1 at the end.
    std::iota(differences.rbegin(), differences.rend(), 1);
    MeasurementDetailModel distinct = differingBy(differences);
    ASSERT_TRUE(distinct.addPatchAnnotations());
    // A tenth of 20 patches is two: the largest is red and the next yellow.
    EXPECT_EQ(distinct.annotation(0).color, Qt::red);
    EXPECT_EQ(distinct.annotation(1).color, Qt::yellow);
    EXPECT_FALSE(distinct.annotation(2).highlighted);

    // Now 20, 19, 19 lead. The tie would make it three patches, more than a tenth, so nothing is
    // marked and the call returns false.
    differences[2] = differences[1];
    MeasurementDetailModel tied = differingBy(differences);
    EXPECT_FALSE(tied.addPatchAnnotations());
    EXPECT_FALSE(tied.annotation(0).highlighted);
}

TEST(PatchSubsets, GraysAreOfAllInksAlikeOrTintsOfBlack) {
    const PatchFilter isGray = PatchSubsets::grays();
    // Bare paper counts as four equal zeros, and black alone counts as long as it is below 100.
    for (const Cmyk& gray : {Cmyk{20, 20, 20, 20}, {0, 0, 0, 0}, {0, 0, 0, 99.9}})
        EXPECT_TRUE(isGray(0, patchOf(gray, {}))) << testing::PrintToString(gray);
    // 30, 20, 20, 0 is gray to the hue test above but not to this filter, and neither are three
    // equal inks without black.
    for (const Cmyk& other : {Cmyk{0, 0, 0, 100}, {30, 20, 20, 0}, {20, 20, 20, 0}})
        EXPECT_FALSE(isGray(0, patchOf(other, {}))) << testing::PrintToString(other);
}

TEST(Statistics, AnotherLightIsTakenFromTheSpectrumEvenWhereTheFileHasLab) {
    YKCT::Patch patch = Press().print({patchOf({0, 0, 100, 0})}).first();
    LabDataMapper d50, d65;
    d50.setMeasurementCondition(IlluminationMode_M0);
    d65 = d50;
    ASSERT_TRUE(d65.setIlluminant(YK_ILLUMINANT_D65));
    const QVector<double> inDaylight = d65.lab(patch);
    EXPECT_GT(std::abs(inDaylight[1] - d50.lab(patch)[1]), 2);
    // The Lab value stored here was calculated for the other light. If d65 returned it instead of
    // using the spectrum, a* would be off by more than 2.
    patch.setMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(d50.lab(patch)));
    EXPECT_EQ(d65.lab(patch), inDaylight);

    const Patches withoutSpectrum{patchOf({}, d50.lab(patch))};
    const MeasurementDetailModel comparison({{patch}, d65}, {withoutSpectrum, d65}, DeltaEType_1976);
    EXPECT_EQ(comparison.deltaE(0), 0) << "both are seen under the only light that both are known for";
}

TEST(DetailTable, GroupsOfColumnsComeAndGo) {
    MeasurementDetailModel table = compare(Press().print(chartOf(3)), Press{.paper = 0.8}.print(chartOf(3)));
    // Switched on in another order than they appear: the hue difference comes first, then the
    // inks, then the spectrum.
    for (const auto group :
         {MeasurementDetailModel::Spectral, MeasurementDetailModel::DeltaH, MeasurementDetailModel::Device})
        table.showMappedData(true, group);
    table.setDeltaE(DeltaEType_2000);
    const auto heading = [&](int column) {
        return table.headerData(column, Qt::Horizontal, Qt::DisplayRole).toString();
    };
    // Three fixed columns, one for the hue difference, four inks and 36 samples make 44, so column
    // 43 is the last wavelength.
    ASSERT_EQ(table.columnCount(), 3 + 1 + 4 + 36);
    EXPECT_EQ(heading(2) + heading(3) + heading(4) + heading(43), "DeltaE(2000)DeltaH C 730 nm");
    table.showMappedData(false, MeasurementDetailModel::DeltaH);
    // Without the hue difference, column 3 is cyan. The third patch of the chart has 2 * 5 = 10 of
    // it.
    EXPECT_EQ(table.index(2, 3).data(), 10.0);
}

TEST(DetailTable, TellsItsLargestValueAndItsRows) {
    const MeasurementDetailModel table = differingBy({1, 3, 2});
    const auto difference = [&](int row) { return *table.deltaE(row); };
    EXPECT_EQ(MaxDataMapper::result(difference, table), 3);
    // The search starts at 0, so values that are all negative give 0 and not the largest of them,
    // -1.
    EXPECT_EQ(MaxDataMapper::result([](int row) { return -1.0 - row; }, table), 0);

    testing::internal::CaptureStderr();
    dumpRows(2, table);
    // The rows go to the error stream. Row 1 has the difference 3, and targ[3] is the black ink, 4
    // in differingBy.
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::AllOf(testing::HasSubstr("row[1] = 3"), testing::HasSubstr("    targ[3] = 4")));
}

TEST(CompareTiles, StandInLinesOfTheLengthAskedFor) {
    const MeasurementDetailModel comparison = differingBy(std::vector<double>(10, 1));
    PatchCompareScene scene;
    // Tiles measure 25 by 25. Ten of them, four to a line, need three lines: 100 by 75 in rows and
    // 75 by 100 in columns. With 0 the scene chooses the number itself and arrives at 100 by 75
    // for both layouts.
    for (const auto& [layout, tilesPerLine, size] : {std::tuple(ePatchLayoutRows, 4, QSizeF(100, 75)),
                                                     {ePatchLayoutColumns, 4, {75, 100}},
                                                     {ePatchLayoutRows, 0, {100, 75}},
                                                     {ePatchLayoutColumns, 0, {100, 75}}}) {
        scene.drawPatches(comparison, layout, tilesPerLine);
        EXPECT_EQ(scene.sceneRect().size(), size) << layout << tilesPerLine;
    }
}

TEST(CompareTiles, StandAsOnTheChart) {
    Patches patches = Press().print(chartOf(2));
    // The two patches lie on different pages and rows but in the same column.
    for (int i = 0; i < 2; ++i) {
        YKCT::PatchLocation place;
        place.page = i + 1;
        place.row = i;
        place.column = 3;
        patches[i].setLocation(place);
    }
    const MeasurementDetailModel comparison = compare(patches, patches);
    PatchCompareScene scene;
    // For a printer the reference chart is one column of two tiles, for a display one row of two.
    for (const auto& [workflow, layout, size] :
         {std::tuple(WorkflowType_PrinterQA, ePatchLayoutChartPages, QSizeF(175, 50)),
          {WorkflowType_PrinterQA, ePatchLayoutReferenceChart, {25, 50}},
          {WorkflowType_DisplayQA, ePatchLayoutReferenceChart, {50, 25}}}) {
        // The workflow type is shared by the whole program, so it is put back after each round;
        // otherwise later tests would run under the last one.
        const QScopedValueRollback verifying(TestedWorkflow::type, workflow);
        scene.drawPatches(comparison, layout);
        EXPECT_EQ(scene.sceneRect().size(), size) << workflow << layout;
    }
}

TEST(DetailTable, StandsAloneWithAButtonForEachGroup) {
    // Declared before the panel, which is given its address, so that it outlives the panel.
    MeasurementDetailModel table = compare(Press().print(chartOf(3)), Press{.paper = 0.8}.print(chartOf(3)));
    MeasurementDetailView panel;
    const auto button = [&](const char* name) { return panel.findChild<QAbstractButton*>(name); };
    EXPECT_TRUE(button("_btn_LAB")->isHidden()) << "there is nothing to show yet";
    panel.setComparison(&table);
    EXPECT_EQ(button("_btn_devColor")->text(), "CMYK(+N)");

    auto* const rows = panel.findChild<QTreeView*>();
    // Selected before any group is switched, to see whether the row survives the changes below.
    rows->setCurrentIndex(table.index(1, 0));
    button("_btn_LAB")->click();
    button("_btn_devColor")->click();
    // The inks stand before the Lab columns although their button was pressed second: three fixed
    // columns, four inks, then L* in column 7.
    ASSERT_EQ(table.columnCount(), 3 + 4 + 3);
    EXPECT_EQ(table.headerData(7, Qt::Horizontal, Qt::DisplayRole).toString(), " L*");
    table.setDeltaE(DeltaEType_2000);
    EXPECT_EQ(rows->currentIndex().row(), 1) << "it stays while columns come and go";
    button("_btn_LAB")->click();
    EXPECT_EQ(table.columnCount(), 3 + 4);

    const QSignalSpy closed(&panel, &MeasurementDetailView::sgCloseMeasurementDetailView);
    button("_btn_Done")->click();
    EXPECT_EQ(closed.size(), 1);
}

TEST(CmykTargetIndex, FindsTheFirstTargetThatIsLessThanATenthAway) {
    // The first entry has no target and is never found, but it still takes up position 0.
    const YKCT::CmykTargetIndex index(
        {YKCT::Patch(), patchOf({10.55, 0, 0, 0}), patchOf({10.45, 0, 0, 0}), patchOf({})});
    // The first match wins, not the nearest: 10.55 is 0.08 away and 10.45 only 0.02, yet the
    // answer is 1. For 10.4 the first is 0.15 away, too far, which leaves 2.
    EXPECT_EQ(index.indexOf(patchOf({10.47, 0, 0, 0})), 1) << "across the border of a cell";
    EXPECT_EQ(index.indexOf(patchOf({10.4, 0, 0, 0})), 2);
    EXPECT_EQ(index.indexOf(patchOf({0, 0, 0, 0.099})), 3);
    // The limit itself is outside: 0.099 still matches, 0.1 does not.
    EXPECT_EQ(index.indexOf(patchOf({0, 0, 0, 0.1})), -1);
    EXPECT_EQ(index.indexOf(YKCT::Patch()), -1);
}

} // namespace

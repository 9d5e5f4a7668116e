#include "Pages.h"

#include "analysis/DataAnalysisModel.h"
#include "analysis/DataAnalysisView.h"
#include "analysis/DisplayQAResults.h"
#include "colour/DisplayChanges.h"
#include "colour/RgbColorValue.h"
#include "colour/XYZColorValue.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/FullDisk.h"
#include "foundation/SavedFiles.h"
#include "records/DisplayQAReferenceInfo.h"
#include "records/PrinterQAInfo.h"
#include "support/TestedWorkflow.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowView.h"
#include "workflow/WorkspaceUtilities.h"

#include <QLabel>
#include <QScopedValueRollback>

#include <optional>

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class Comparing : public AnalysisPagesTest {
protected:
    Comparing() { window->selectWorkflow(WorkflowType_DataAnalysis, TestChartColorSpace_RGB); }

    void dropA(const QString& path) const { emit navigator()->getDataSetAButton()->sgDataA_Dropped(path); }
    void dropB(const QString& path) const { emit navigator()->getDataSetBButton()->sgDataB_Dropped(path); }
    WorkflowView* navigator() const { return window->findChild<WorkflowView*>(); }
    void compare() const {
        go(WorkflowStep_DataSetB);
        go(WorkflowStep_Comparison);
    }

    const Patches good = Press().print(chartOf(100), {IlluminationMode_M0, IlluminationMode_M2});
    const Patches weak = Press{.magenta = 0.7, .paper = 0.88}.print(chartOf(100));
};

TEST_F(Comparing, TwoFilesComeToAReport) {
    pressAndName("_importButton", save("<b>%2 & more.mxf", good));
    go(WorkflowStep_DataSetB);
    Patches reversed = weak;
    std::ranges::reverse(reversed);
    pressAndName("_importButton", save("weak.mxf", reversed));
    go(WorkflowStep_Comparison);
    EXPECT_EQ(text("_datasetBLabel"), "weak.mxf");
    EXPECT_EQ(count(AverageLine1), 100);
    const double by1976 = value(AverageLine1);
    EXPECT_THAT(by1976, AllOf(testing::Gt(1), testing::Lt(6))) << "the patches were matched";

    choose("_deltaECbx", 3);
    EXPECT_EQ(cell(AverageLine1, "Value"), "N/A");
    EXPECT_FALSE(part("btnSaveReport")->isEnabled());
    choose("_illuminantComboBox", 1);
    press("_AnalyzeButton");
    EXPECT_LT(value(AverageLine1), by1976);

    const std::string html = report("Report.html");
    EXPECT_THAT(html, HasSubstr("&lt;b&gt;%2 &amp; more.mxf"));
    EXPECT_THAT(html, AllOf(HasSubstr("D65"), HasSubstr("DeltaE(2000)"), HasSubstr("<td>100</td>"),
                            HasSubstr("L* a* b* (M0)")));
    EXPECT_THAT(report("Report.pdf", "PDF"),
                AllOf(HasSubstr("<b>%2 & more.mxf"), testing::ContainsRegex("\f[^\f]*Index[^\f]*\n +100 ")))
        << "the last page has headings and the last patch";
    EXPECT_TRUE(QFile::exists(folder.filePath("Report.html")));
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(Comparing, AReportThatCannotBeWrittenSaysSo) {
    dropA(save("a.mxf", good));
    dropB(save("b.mxf", weak));
    compare();
    ChromaforgeSettings::getInstance()->setValue("DataComparePath", QDir::tempPath());
    {
        const FullDisk full(5000);
        EXPECT_EQ(report("large.html"), "") << "no part of it stays";
    }
    EXPECT_THAT(messages, ElementsAre(HasSubstr("Could not save file")));
    EXPECT_EQ(ChromaforgeSettings::getInstance()->value("DataComparePath"), QDir::tempPath());
}

TEST_F(Comparing, SetAOutlivesEverySubset) {
    dropA(save("a.mxf", good));
    for (const auto& [name, patches] :
         {std::pair{"first.mxf", weak.mid(0, 20)}, {"last.mxf", weak.mid(80)}, {"all.mxf", weak}}) {
        messages.clear();
        dropB(save(name, patches));
        compare();
        EXPECT_EQ(count(AverageLine1), patches.size()) << name;
        EXPECT_GT(value(AverageLine1), 0.5);
        EXPECT_THAT(messages, IsEmpty());
    }
}

TEST_F(Comparing, WhatIsRefusedChangesNothing) {
    dropA(save("a.mxf", good));
    dropB(save("b.mxf", weak.mid(0, 20)));
    compare();
    const double before = value(AverageLine1);
    const WorkflowButton* const marks[] = {navigator()->getDataSetAButton(), navigator()->getDataSetBButton()};
    const QString damaged = write("damaged.txt", "CGATS.17\nBEGIN_DATA\n1");
    const QString unmeasured =
        write("inks.txt", "CGATS.17\nNUMBER_OF_FIELDS 5\nBEGIN_DATA_FORMAT\nSAMPLE_ID CMYK_C CMYK_M CMYK_Y CMYK_K\n"
                          "END_DATA_FORMAT\nNUMBER_OF_SETS 1\nBEGIN_DATA\n1 5 0 0 0\nEND_DATA\n");
    const struct {
        bool isForA;
        QString path;
        const char* reason;
    } refusals[] = {
        {true, write("x.pdf", "x"), "Invalid file type"},
        {true, damaged, "Error loading CGATS"},
        {true, unmeasured, "inks.txt\ndoes not contain any measurements"},
        {false, unmeasured, "inks.txt\ndoes not contain any measurements"},
        {true, write("damaged.mxf", "<CxF>"), "Error reading CxF"},
        {false, damaged, "Error loading CGATS"},
        {false, save("others.mxf", Press().print(chartOf(100, 50), {IlluminationMode_M2})), "not subsets"},
        {false, folder.filePath("a.mxf"), "two different files"},
    };
    for (const auto& [isForA, path, reason] : refusals) {
        SCOPED_TRACE(path.toStdString());
        messages.clear();
        isForA ? dropA(path) : dropB(path);
        EXPECT_THAT(messages, testing::Contains(HasSubstr(reason)));
        compare();
        EXPECT_EQ(text("_datasetALabel") + text("_datasetBLabel"), "a.mxfb.mxf");
        EXPECT_TRUE(marks[0]->isGreen() && marks[1]->isGreen());
        EXPECT_EQ(count(AverageLine1), 20);
        EXPECT_EQ(value(AverageLine1), before);
    }
}

TEST_F(Comparing, FilesAreComparedAsTheyAreByNow) {
    dropA(save("a.mxf", good));
    const Patches alike =
        Press{.magenta = 0.99, .paper = 0.895}.print(chartOf(100), {IlluminationMode_M0, IlluminationMode_M2});
    dropB(save("b.mxf", alike.mid(0, 20)));
    compare();
    const double small = value(AverageLine1);
    const std::pair<const char*, std::function<double()>> looks[] = {
        {"on the page",
         [&] {
             compare();
             return value(AverageLine1);
         }},
        {"while it is open",
         [&] {
             emit SavedFiles::instance()->changed();
             return value(AverageLine1);
         }},
        {"in the report",
         [&] {
             QFile::remove(folder.filePath("report.html"));
             report("report.html");
             return value(AverageLine1);
         }},
    };
    for (const auto& [where, look] : looks) {
        SCOPED_TRACE(where);
        save("b.mxf", weak);
        EXPECT_GT(look(), 2 * small + 0.5);
        EXPECT_EQ(count(AverageLine1), 100) << "all that both have";
        save("a.mxf", weak.mid(0, 50));
        save("b.mxf", alike);
        EXPECT_GT(look(), 0.5);
        EXPECT_EQ(count(AverageLine1), 50);
        save("a.mxf", good);
        save("b.mxf", alike.mid(0, 20));
        EXPECT_EQ(look(), small);
    }
    EXPECT_THAT(messages, IsEmpty());

    save("b.mxf", Press().print(chartOf(100, 50), {IlluminationMode_M2}));
    QString patchesOfA; // on the step
    const QObject listener;
    for (const auto* const page : window->findChildren<DataAnalysisView*>())
        QObject::connect(page, &DataAnalysisView::sgUpdateMetaInfoA, &listener,
                         [&](const QString& count) { patchesOfA = count; });
    compare();
    EXPECT_EQ(patchesOfA, "100");
    EXPECT_EQ(cell(AverageLine1, "Value"), "N/A");
    EXPECT_THAT(messages, ElementsAre(HasSubstr("not subsets")));
    EXPECT_EQ(text("_datasetBLabel"), "");
    dropB(save("c.mxf", alike));
    compare();
    EXPECT_EQ(count(AverageLine1), 100);
}

TEST_F(Comparing, TextIsHeldAgainstTheInksOfSetA) {
    const auto cgats = [](const char* device, int fields, const char* data) {
        return QString("CGATS.17\nMEASUREMENT_SOURCE \"Filter=no\"\nDEVCALSTD \"YKGA\"\nNUMBER_OF_FIELDS %1\n"
                       "BEGIN_DATA_FORMAT\nSAMPLE_ID %2 LAB_L LAB_A LAB_B\nEND_DATA_FORMAT\nNUMBER_OF_SETS "
                       "1\nBEGIN_DATA\n1 %3\nEND_DATA\n")
            .arg(fields)
            .arg(device, data)
            .toUtf8();
    };
    dropA(save("good.mxf", good));
    dropB(save("weak.mxf", weak));
    compare();
    choose("_illuminantComboBox", 1);

    dropA(save("a.mxf", {patchOf({5, 0, 0, 0}, {80, 0, 0}), patchOf({}, {90, 0, 0})}));
    dropB(write("inks.txt", cgats("CMYK_C CMYK_M CMYK_Y CMYK_K", 8, "0 0 0 0 90 3 4")));
    dropB(write("lights.txt", cgats("RGB_R RGB_G RGB_B", 7, "255 255 255 90 0 0")));
    EXPECT_THAT(messages, ElementsAre(HasSubstr("different color setup"), HasSubstr("Error loading CGATS")));
    compare();
    EXPECT_EQ(value(AverageLine1), 5);
    EXPECT_THAT(report("text.html"), AllOf(HasSubstr("D50"), Not(HasSubstr("D65")))) << "there are no spectra";
    const auto light = [this] {
        std::string shown;
        for (const char* const list : {"_illuminantComboBox", "_observerComboBox"})
            shown += part<QComboBox>(list)->currentText().toStdString() + (part(list)->isEnabled() ? "? " : ". ");
        return shown;
    };
    EXPECT_EQ(light(), "D50. 2. ");

    dropA(folder.filePath("good.mxf"));
    dropB(folder.filePath("weak.mxf"));
    EXPECT_EQ(light(), "D65? 2? ");
    compare();
    EXPECT_EQ(light(), "D65? 2? ");
    EXPECT_THAT(report("spectra.html"), AllOf(HasSubstr("D65"), Not(HasSubstr("D50"))));
}

TEST_F(Comparing, TextsWithoutInksAndExportsAreTakenToo) {
    const auto bare = [](const char* lab) {
        return QByteArray("CGATS.17\nFILTER \"no\"\nDEVCALSTD \"YKGA\"\nNUMBER_OF_FIELDS 4\nBEGIN_DATA_FORMAT\n"
                          "SAMPLE_ID LAB_L LAB_A LAB_B\nEND_DATA_FORMAT\nNUMBER_OF_SETS 1\nBEGIN_DATA\n1 ") +
               lab + "\nEND_DATA\n";
    };
    dropA(write("one.txt", bare("90 0 0")));
    dropB(write("other.txt", bare("90 3 4")));
    EXPECT_THAT(messages, IsEmpty());
    compare();
    EXPECT_EQ(value(AverageLine1), 5);
    EXPECT_TRUE(navigator()->getDataSetAButton()->take({save("a.cxf", good)}, true));
    EXPECT_TRUE(navigator()->getDataSetBButton()->take({save("b.cxf", weak)}, true));
    EXPECT_THAT(messages, IsEmpty());
    compare();
    EXPECT_EQ(count(AverageLine1), 100);
}

// The workflow began with RGB.
TEST_F(Comparing, ACopyGoesToTheOthersOfItsInks) {
    const MessageBox::ScopedAnswer yes{QMessageBox::Yes};
    dropA(save("Kopie.mxf", good));
    EXPECT_TRUE(QFile::exists(WorkspaceUtilities::getMeasurementPath(TestChartColorSpace_CMYK) + "Kopie.mxf"));
    EXPECT_FALSE(QFile::exists(WorkspaceUtilities::getMeasurementPath(TestChartColorSpace_RGB) + "Kopie.mxf"));
}

TEST_F(Comparing, ChartsWithoutTargetsAreComparedPlaceByPlace) {
    const auto saveBare = [this](const char* name, Patches patches) {
        for (YKCT::Patch& patch : patches)
            patch.clearTargets();
        const QScopedValueRollback measuring(TestedWorkflow::type, WorkflowType_MeasureChart);
        return save(name, patches);
    };
    dropA(saveBare("a.cmxf", good));
    dropB(saveBare("short.cmxf", weak.mid(1)));
    dropB(save("targets.mxf", weak));
    EXPECT_THAT(messages, ElementsAre(HasSubstr("Data Set B has 99 patches"), HasSubstr("not subsets")));
    dropB(saveBare("b.cmxf", weak));
    compare();
    EXPECT_EQ(count(AverageLine1), 100);
    EXPECT_THAT(report("bare.html"), AllOf(HasSubstr("<td>100</td>"), Not(HasSubstr("C M Y K"))));

    emit window->findChild<PatchCompareScene*>()->sgPatchMouseHover(0);
    EXPECT_THAT(text("_currentPatchDataLeft"),
                testing::ContainsRegex("Data Set A .*L: <b>9[0-9][.,][0-9]{2} .*Data Set B"));
    EXPECT_THAT(text("_currentPatchDataRight"), testing::ContainsRegex("DeltaE:.*[0-9][.,][0-9]{3}"));
}

TEST_F(Comparing, PatchesKeepTheirColorsWhenTheDisplayHasChanged) {
    dropA(save("a.mxf", good));
    dropB(save("b.mxf", weak));
    compare();
    const auto picture = [this] { return part("_graphicsView")->grab().toImage(); };
    const QImage before = picture();
    const QColor patch = before.pixelColor(before.width() / 2 + 5, before.height() / 2 + 5);
    emit DisplayChanges::instance()->colorsChanged();
    EXPECT_EQ(picture(), before);
    EXPECT_GT(patch.saturation(), 0);
}

TEST_F(Comparing, TheAnswerToAMismatchIsWhatIsCompared) {
    dropA(save("a.mxf", good)); // read as M0
    QTimer answer;
    QObject::connect(&answer, &QTimer::timeout, [] {
        auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        if (!dialog)
            return;
        for (QComboBox* const box : dialog->findChildren<QComboBox*>())
            box->setCurrentIndex(box->count() - 1);
        dialog->accept();
    });
    answer.start(0);
    dropB(save("b.mxf", Press().print(chartOf(100), {IlluminationMode_M2})));
    compare();
    EXPECT_EQ(value(MaximumLine1), 0);
    EXPECT_EQ(WorkFlow::getInstance()->_mismatchText, "");

    go(WorkflowStep_DataSetA);
    choose("_dualConditionCbx", 0);
    EXPECT_NE(WorkFlow::getInstance()->_mismatchText, "");
    compare();
    EXPECT_GT(value(MaximumLine1), 1);
}

// --- The report page, as the verification of displays uses it

class JudgingADisplay : public AnalysisPagesTest, public DisplayQAResults {
protected:
    JudgingADisplay() {
        window->selectWorkflow(WorkflowType_DisplayQA, TestChartColorSpace_RGB);
        inPlaceOfThePages.emplace(*this);
        go(WorkflowStep_QAReport);
        page = window->findChild<DataAnalysisView*>();
        page->setWorkflowType(WorkflowType_DisplayQA);
        page->model().setSelectedMeasurementCondition(DataSet_A, IlluminationMode_Emissive);
        page->model().setSelectedMeasurementCondition(DataSet_B, IlluminationMode_M0);
        display().displayName = "<script>";
        for (int i = 1; i <= 8; ++i) {
            YKCT::Patch patch;
            patch.addTargetColor(YKCT::RgbColorValue(i, i, i));
            YKCT::Patch measured = patch;
            patch.addMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(50, 0, 0));
            measured.addMeasuredColor(IlluminationMode_Emissive, new YKCT::LabColorValue(50 + i, 0, 0));
            measured.setMeasuredColor(IlluminationMode_Emissive, new YKCT::XYZColorValue(20, 20, 20));
            display().referencePatches += patch;
            display().measuredPatches += measured;
        }
    }
    ~JudgingADisplay() override {
        for (const char* const threshold : {"DisplayQAAverageDeltaEThreshold", "DisplayQAMaxDeltaEThreshold"})
            ChromaforgeSettings::getInstance()->remove(threshold);
    }

    DisplayQAReferenceInfo& display() const { return page->model().getDisplayQAReferenceInfo(); }
    std::string verdict() const { return text("_resultsPassFailValLabel"); }

    QString standardName() const override { return "Greys"; }
    QString referenceName() const override { return "Eight"; }
    bool addToTrendFile(const QString&, double average, eDeltaEType formula) override {
        trend = {average, formula};
        return true;
    }

    DataAnalysisView* page = nullptr;
    std::pair<double, eDeltaEType> trend;
    std::optional<Provision<DisplayQAResults>> inPlaceOfThePages;
};

TEST_F(JudgingADisplay, TheUsersThresholdsDecide) {
    page->onDisplayQAMeasurements(display());
    EXPECT_EQ(verdict(), "FAIL") << "nobody has said that such an average will do";
    slide("_aveargeDeltaEThresholdSlider", 5);
    EXPECT_EQ(verdict(), "PASS");
    slide("_maxDeltaEThresholdSlider", 7.4F);
    EXPECT_EQ(cell(MaximumLine1, "Threshold"), "7") << "as the slider shows it";
    EXPECT_EQ(verdict(), "FAIL");
    page->onDisplayQAMeasurements(display());
    EXPECT_EQ(verdict(), "FAIL") << "the threshold is kept";

    slide("_maxDeltaEThresholdSlider", 0);
    const std::string html = report("display.html");
    for (const char* const part : {"Failed.", "&ensp;Fail<", "&lt;script&gt;", "Greys", "u'v'", "R G B"})
        EXPECT_THAT(html, HasSubstr(part));
    EXPECT_THAT(html, HasSubstr(asShown("0.211")));
    press("btnAddToTrending");
    EXPECT_EQ(trend, std::pair(4.5, DeltaEType_1976));
}

TEST_F(JudgingADisplay, NothingPassesWithoutAComparison) {
    page->onDisplayQAMeasurements(display());
    page->onReferenceFileSelected("Another");
    choose("_cbxQADeltaE", 1);
    slide("_maxDeltaEThresholdSlider", 60);
    EXPECT_EQ(verdict(), "N/A") << "the results were cleared";
    EXPECT_FALSE(part("btnSaveReport")->isEnabled() || part("btnAddToTrending")->isEnabled());

    display().measuredPatches[5].clearMeasurements();
    page->onDisplayQAMeasurements(display());
    EXPECT_EQ(verdict(), "N/A");
    EXPECT_EQ(report("holes.html"), "");

    page->model().setSelectedMeasurementCondition(DataSet_B, IlluminationMode_M2);
    page->onDisplayQAMeasurements(display());
    EXPECT_EQ(verdict(), "N/A");
    EXPECT_THAT(messages, ElementsAre(HasSubstr("patch 6 has no color"), HasSubstr("measurement data is empty")));
}

} // namespace

#include "Measuring.h"

#include "colour/MeasuredColorValue.h"
#include "files/cgats/CGATSOptionsInfo.h"
#include "printer/measurement/DefinePatchChartView.h"
#include "printer/measurement/MeasureReferenceChartWorkflow.h"
#include "vocabulary/ActiveWorkflow.h"

namespace {

using enum eIlluminationMode;

const QList<eIlluminationMode> bothLights{IlluminationMode_M0, IlluminationMode_M2};

class MeasurementFiles : public MeasuringTest {
protected:
    MeasurementFiles() {
        _acceptor.callOnTimeout([] {
            auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            if (dialog && !qobject_cast<QFileDialog*>(dialog))
                dialog->accept();
        });
        _acceptor.start(5);
    }

    void beginMeasured(int patches = 60, TestChartColorSpace space = TestChartColorSpace_CMYK,
                       MeasurementDevice device = MeasurementDevice_Sondor2) {
        begin(device, MeasurementMode_DualScan, patches, space);
        measureWithoutInstrument();
    }
    QString saved(const QString& name) {
        const QString path = folder.filePath(name);
        EXPECT_TRUE(name.endsWith(".txt") ? model().saveCGATSMeasurements(path, {}) : model().saveMeasurements(path));
        return name.endsWith(".txt") ? path.chopped(4) + "_M0.txt" : path;
    }
    static QByteArray contentOf(const QString& path) {
        QFile file(path);
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }

private:
    QTimer _acceptor; // of the dialogs with options
};

TEST_F(MeasurementFiles, ComeBackInEveryFormat) {
    const struct {
        const char *filter, *typed, *file;
        QList<eIlluminationMode> lights; // none: no spectra
    } formats[] = {
        {"(*.mxf)", "a", "a.mxf", bothLights},
        {"(*.rmxf)", "b", "b.rmxf", bothLights},
        {"(*.cxf)", "c", "c.cxf", bothLights},
        {"Chromaforge CGATS Spectral", "d", "d_M2.txt", {IlluminationMode_M2}},
        {"Gamutsmith5 CGATS Spectral", "e", "e_M0.txt", {IlluminationMode_M0}},
        {"Custom", "f", "f_M0.txt", {IlluminationMode_M0}},
        {"(TDT)", "g", "g.txt", {}},
        {"Chromaforge CGATS CIELab", "h", "h_M0.txt", {}},
        {"Gamutsmith5 CGATS CIELab", "i", "i_M0.txt", {}},
    };
    for (const auto& format : formats) {
        SCOPED_TRACE(format.filter);
        beginMeasured();
        QTimer::singleShot(0, window.get(), [&] { // as the user chooses a filter
            auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
            emit dialog->filterSelected(dialog->nameFilters().filter(format.filter).value(0));
        });
        pressAndName("_saveButton", folder.filePath(format.typed), format.filter);
        begin(MeasurementDevice_Gantrel2, MeasurementMode_SingleScan, 70, TestChartColorSpace_CMYK);
        view()->onMeasurementDropped(folder.filePath(format.file));
        EXPECT_EQ(measuredCount(), 60);
        EXPECT_EQ(chart().getTotalNumberOfPatches(), 60);
        EXPECT_TRUE(format.lights.isEmpty() || isMeasuredTruly(format.lights, 0.0002));
    }
    pressAndName("_importButton", folder.filePath("d_M0.txt"), "CGATS");
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
    pressAndName("_importButton", folder.filePath("a.mxf"));
    EXPECT_TRUE(isMeasuredTruly(bothLights));
    EXPECT_STREQ(view()->metaObject()->className(), "SondorGen2MeasurementView");
}

TEST_F(MeasurementFiles, ThatAreRefusedCostNothing) {
    beginMeasured(70, TestChartColorSpace_RGB);
    const QString otherDocument = saved("rgb.mxf"), otherText = saved("rgb.txt");
    beginMeasured(80);
    const QByteArray document = contentOf(saved("whole.mxf")), text = contentOf(saved("whole.txt"));
    beginMeasured();
    chart().setInkLimit(150);
    buttonsToPress = QStringList{"Cancel"};
    for (const QString& file : {otherDocument, otherText, write("half.mxf", document.left(document.size() / 2)),
                                write("half.txt", text.left(text.size() / 2)), write("words.txt", "no numbers"),
                                write("empty.cmxf", ""), folder.filePath("missing.mxf")}) {
        messages.clear();
        view()->onMeasurementDropped(file);
        EXPECT_FALSE(messages.empty()) << file.toStdString();
        EXPECT_EQ(measuredCount(), 60) << file.toStdString();
        EXPECT_TRUE(isMeasuredTruly(bothLights));
        EXPECT_EQ(chart().colorSpace, TestChartColorSpace_CMYK);
        EXPECT_EQ(chart().getInkLimit(), 150);
    }
    buttonsToPress = QStringList{"Change Workflow"};
    view()->onMeasurementDropped(otherText);
    EXPECT_EQ(ActiveWorkflow::colorSpace, TestChartColorSpace_RGB);
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
}

TEST_F(MeasurementFiles, OfOneChartAreAveraged) {
    beginMeasured(70);
    const QString longer = saved("longer.mxf");
    beginMeasured();
    measureWithoutInstrument(0.9);
    const QString dark = saved("dark.mxf");
    measureWithoutInstrument(1.1);
    const QString light = saved("light.mxf");

    view()->onMeasurementsDropped({dark, light});
    EXPECT_TRUE(isMeasuredTruly(bothLights, 0.0001));
    YKCT::MeasuredColorValue* reading = nullptr;
    EXPECT_TRUE(chart().getTestChartPatches().first().measuredColor(chart().selectedMeasurementCondition, reading));
    view()->onMeasurementsDropped({dark, longer});
    EXPECT_THAT(messages.back(), HasSubstr("Expected: 60\nFound: 70"));
    EXPECT_TRUE(isMeasuredTruly(bothLights, 0.0001));
}

TEST_F(MeasurementFiles, OfAnIncompleteChartAreNotWritten) {
    beginMeasured();
    chart().getTestChartPatches().last().clearMeasurements();
    pressAndName("_saveButton", folder.filePath("part.mxf"), "(*.mxf)");
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("incomplete")));
    EXPECT_FALSE(QFile::exists(folder.filePath("part.mxf")));
}

TEST_F(MeasurementFiles, ReadingsThatCannotBeConvertedKeepTheirStandard) {
    beginMeasured();
    ActiveWorkflow::type = WorkflowType_PrinterProfileOptimization;
    chart().setAnchorCalibration(CalibrationStandard_NIST);
    model().finalizeMeasurement();
    EXPECT_EQ(chart().measurementCalibration, CalibrationStandard_YKGA);
}

// --- The workflows that only measure

using MeasuringOnly = MeasurementFiles;

TEST_F(MeasuringOnly, APlainGridIsMeasuredSavedAndOpenedAgain) {
    begin(MeasurementDevice_Sondor2, MeasurementMode_SingleScan, 70);
    const int rows = chart().getNumberRows(), columns = chart().getNumberColumns();
    window->selectWorkflow(WorkflowType_MeasureChart, TestChartColorSpace_CMYK);
    EXPECT_EQ(text("_patchGridCount"), "504");
    look("define-chart");
    slide("_tssRowCount", rows);
    slide("_tssColCount", columns);
    const QString unmeasured = folder.filePath("grid.cwxf"), measured = folder.filePath("Größe #2.cwxf");
    emit window->sgSaveWorkFlow(unmeasured);

    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    push("singleScan");
    calibrateHandHeld();
    for (int row = 1; row <= rows; ++row)
        stroke("page=1 row=" + QByteArray::number(row));
    EXPECT_THAT(message(), HasSubstr("completed successfully"));
    look("plain-grid");
    const auto readings = [] {
        std::map<MeasurementModel::Place, int> permille;
        for (const auto& [place, patch] : model().patchesOfPage(1))
            for (const auto& reading : patch->measurements())
                if (YKCT::ColorValue* spectrum = nullptr; reading->colorValue(YK_SPECTRAL, spectrum))
                    permille[place] = qRound(20 * spectrum->coordinates()[18]);
        return permille;
    };
    const auto truth = readings();
    ASSERT_EQ(int(truth.size()), rows * columns);
    const QString document = saved("grid.cmxf");
    EXPECT_FALSE(contentOf(saved("grid.txt")).contains("RGB_R"));
    emit window->sgSaveWorkFlow(measured);

    emit window->sgLoadWorkFlow(write("text.pwxf", "no document"));
    view()->onMeasurementDropped(write("half.cmxf", contentOf(document).left(3000)));
    EXPECT_EQ(readings(), truth);

    emit window->sgLoadWorkFlow(unmeasured);
    EXPECT_EQ(chart().getTotalNumberOfPatches(), rows * columns);
    EXPECT_EQ(chart().getPageCount(), 1);
    EXPECT_EQ(measuredCount(), 0);

    window->selectWorkflow(WorkflowType_DisplayProfile, TestChartColorSpace_Unset);
    emit window->sgLoadWorkFlow(measured);
    EXPECT_EQ(ActiveWorkflow::type, WorkflowType_MeasureChart);
    EXPECT_EQ(readings(), truth);

    window->selectWorkflow(WorkflowType_MeasureChart, TestChartColorSpace_CMYK);
    window->findChild<DefinePatchChartView*>()->onDefineChartDropped(document);
    EXPECT_EQ(chart().getTotalNumberOfPatches(), rows * columns);
    slide("_tssRowCount", 9);
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    view()->onMeasurementDropped(document);
    EXPECT_EQ(readings(), truth);
}

TEST_F(MeasuringOnly, AReferenceBringsItsChartAndItsInstrument) {
    beginMeasured(700, TestChartColorSpace_CMYK, MeasurementDevice_Feedra2);
    const QString forReader = saved("reader.rmxf");
    beginMeasured(70, TestChartColorSpace_RGB);
    const QString otherInks = saved("rgb.txt");
    beginMeasured(70);
    const QString byHand = saved("hand.rmxf");

    window->selectWorkflow(WorkflowType_MeasureReferenceChart, TestChartColorSpace_CMYK);
    look("define-nothing");
    pressAndName("_importButton", forReader, "rmxf");
    EXPECT_EQ(chart().getMeasurementDevice(), MeasurementDevice_Feedra2);
    EXPECT_EQ(part<QComboBox>("_cbxDeviceType")->count(), 4);
    EXPECT_EQ(part<QComboBox>("_cbxDeviceType")->currentText(), "Feedra 2");
    EXPECT_EQ(text("_patchGridCount"), "700");
    look("define-reference");
    EXPECT_EQ(WorkFlow::getMeasureReferenceChartInstance()->loadMeasurementFile(otherInks),
              MeasureReferenceChartWorkflow::Failed);
    EXPECT_TRUE(isMeasuredTruly(bothLights));

    const QString file = folder.filePath("reference.rwxf");
    emit window->sgSaveWorkFlow(file);
    window->selectWorkflow(WorkflowType_MeasureChart, TestChartColorSpace_RGB);
    emit window->sgLoadWorkFlow(file);
    EXPECT_EQ(ActiveWorkflow::colorSpace, TestChartColorSpace_CMYK);
    EXPECT_TRUE(isMeasuredTruly(bothLights));
    FeedraTestChartInfo layout;
    model().getFeedraTestChartInfo(layout);
    EXPECT_EQ(layout.numberOfRows, chart().getNumberRows());

    // The chart that was printed last, without its readings.
    window->findChild<DefinePatchChartView*>()->onDefineChartDropped(byHand);
    EXPECT_EQ(measuredCount(), 0);
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    push("singleScan");
    calibrateHandHeld();
    for (int row = 1; row <= chart().numberRowsForPage(1); ++row)
        stroke("page=1 row=" + QByteArray::number(row));
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
}

TEST_F(MeasuringOnly, ACGATSReferencePutsPatchesWhereItsNamesSay) {
    window->selectWorkflow(WorkflowType_MeasureReferenceChart, TestChartColorSpace_RGB);
    const QString file = write("four.txt", "VQZROWLENGTH 2\nNUMBER_OF_FIELDS 5\nBEGIN_DATA_FORMAT\n"
                                           "SampleID\tSAMPLE_NAME\tRGB_R\tRGB_G\tRGB_B\nEND_DATA_FORMAT\n"
                                           "NUMBER_OF_SETS 4\nBEGIN_DATA\n1\tA1\t1\t0\t0\n2\tA2\t2\t0\t0\n"
                                           "3\tB1\t3\t0\t0\n4\tB2\t4\t0\t0\nEND_DATA\n");
    ASSERT_EQ(WorkFlow::getMeasureReferenceChartInstance()->loadMeasurementFile(file),
              MeasureReferenceChartWorkflow::Imported);
    const MeasurementModel::Page page = model().patchesOfPage(1);
    ASSERT_EQ(page.size(), 4u);
    EXPECT_EQ(valuesOf({*page.at({1, 0})}).front().first(), 2);
    EXPECT_EQ(valuesOf({*page.at({0, 1})}).front().first(), 3);
}

} // namespace

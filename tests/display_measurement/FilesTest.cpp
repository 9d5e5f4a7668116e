#include "Run.h"

#include "display/measurement/DisplayMeasurementModel.h"
#include "display/measurement/DisplayWorkflowModel.h"
#include "workflow/WorkflowModel.h"

#include <QFile>
#include <QSignalSpy>
#include <QTemporaryDir>

// Measurements and whole workflows, saved and opened again.

namespace {

class MeasuredFiles : public RunTest {
protected:
    // One run is enough for all tests.
    static void SetUpTestSuite() {
        static const QTemporaryDir home;
        folder = home.path() + '/';
        struct Run : MeasuredFiles {
            void TestBody() override {}
        } run;
        run.goToMeasurement("btnDisplayProfiling");
        run.start();
        ASSERT_TRUE(goOn());
        ASSERT_TRUE(run.model->isMeasured());
        ASSERT_TRUE(run.model->saveMeasurementsToFile(folder + "Monday.dmxf"));
        ASSERT_TRUE(run.workflow->saveWorkFlow(folder + "Studio.dwxf", {}));
    }

    DisplayMeasurementInfo& measurements = services->displayMeasurements;
    const std::unique_ptr<DisplayMeasurementModel> model{services->displayModels.createDisplayMeasurePatchesModel()};
    const std::unique_ptr<DisplayWorkflowModel> workflow{
        services->displayModels.createDisplayWorkflowModel(model.get())};
    static inline QString folder;
};

TEST_F(MeasuredFiles, BringMeasurementsBack) {
    WorkflowModel::setWorkflowType(WorkflowType_ProjectorProfile, TestChartColorSpace_RGB);
    eWorkflowStep step = WorkflowStep_Unknown;
    QObject::connect(model.get(), &DisplayMeasurementModel::sgAnimateUpdate, [&](eWorkflowStep its) { step = its; });
    QSignalSpy title(model.get(), &DisplayMeasurementModel::sgDisplayMeasurementsUpdated);
    ASSERT_TRUE(model->loadMeasurements(folder + "Monday.dmxf"));
    EXPECT_TRUE(model->isMeasured());
    EXPECT_FALSE(options._profileBuilt) << "to be built by the profile's page";
    EXPECT_EQ(step, WorkflowStep_ProjectorMeasurement);
    EXPECT_EQ(title.first().first(), "Monday");

    const QList<YKCT::Patch> before = measurements.getDisplayPatches(DisplayPatchType_Optimization);
    QFile damaged(folder + "Damaged.dmxf");
    ASSERT_TRUE(damaged.open(QFile::WriteOnly) && damaged.write("<CxF>") > 0);
    damaged.close();
    EXPECT_FALSE(model->loadMeasurements(damaged.fileName()));
    EXPECT_EQ(measurements.getDisplayPatches(DisplayPatchType_Optimization).size(), before.size());
    EXPECT_TRUE(model->isMeasured()) << "the former ones are still there";
}

TEST_F(MeasuredFiles, BringWorkflowsBack) {
    options._luminance = 80;
    QSignalSpy dropped(workflow.get(), &DisplayWorkflowModel::sgWorkflowDropped);
    AttributeMap attributes;
    ASSERT_TRUE(workflow->workflowDropped(folder + "Studio.dwxf", attributes));
    EXPECT_EQ(dropped.size(), 1);
    EXPECT_TRUE(model->isMeasured());
    EXPECT_EQ(options._luminance, 120);
    EXPECT_FALSE(workflow->workflowDropped(folder + "None.dwxf", attributes));
}

// A profile is made of loaded measurements, without the instrument.
TEST_F(MeasuredFiles, MakeAProfile) {
    goToMeasurement("btnDisplayProfiling");
    const QString former = profile();
    answer = [](const QMessageBox& box) { // whether the file is to be kept among the assets
        return box.standardButtons() & QMessageBox::No ? QMessageBox::No : QMessageBox::Ok;
    };
    QMetaObject::invokeMethod(part("DisplayMeasurementForm"), "onLoadInDisplayMeasurementPage",
                              Q_ARG(QString, folder + "Monday.dmxf"));
    EXPECT_EQ(text("displayMeasurementTitleLabel"), "Monday");
    EXPECT_EQ(text("btnStartMeasurement"), "Remeasure");
    click("_nextButton");
    click("createProfileButton");
    EXPECT_TRUE(waitFor([&] { return profile() != former; })) << boxes.join('\n').toStdString();
}

} // namespace

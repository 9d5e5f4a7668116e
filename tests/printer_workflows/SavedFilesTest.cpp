/*
 * Saves files through the pages of the running window, then brings them into one workflow after
 * another and compares the kinds that arrive with an expected set. The helpers that make files
 * feed each other: the profile built from the profiling chart goes on to optimization and device
 * links, and the reference readings saved beside it are dropped into a later workflow. They share
 * the folder, the file name and the list of messages, so their order in the first test matters.
 * The second test drops files from outside and looks for their copies in the asset tree.
 */
#include "SharedRecords.h"
#include "shell/EveryWay.h"

#include "files/cgats/CGATSWrapper.h"
#include "foundation/FileUtility.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>

using namespace testing;
using W = WorkspaceUtilities;

namespace {

constexpr auto CMYK = TestChartColorSpace_CMYK;
using Kinds = std::set<std::string>;

// One file of every kind that printers' workflows and device links save, made by their own pages.
class SavedFiles : public SharedRecords {
protected:
    SavedFiles() { // without those of earlier tests
        // Kept from before the removal, so that the folder can be made anew and compared with a
        // second lookup.
        const QString machines = W::getSystemProfilePath();
        for (const QString& earlier :
             {FileUtility::getInstance()->getApplicationDataPath(), W::getUserProfilePath(), machines})
            QDir(earlier).removeRecursively();
        QDir().mkpath(machines);
        EXPECT_EQ(W::getSystemProfilePath(), machines) << "the next test would remove the real machine's profiles";
    }

    // The step is entered before its button is pressed, and all steps save under the one name.
    // Messages are checked once after the last step and then cleared, so that a complaint is
    // reported here and not again by the next call.
    void save(const QList<eWorkflowStep>& steps) {
        for (const eWorkflowStep step : steps) {
            go(step);
            pressAndName("_saveButton", name);
        }
        EXPECT_THAT(messages, IsEmpty());
        messages.clear();
    }
    void saveWorkflow() const {
        const WorkflowFiles& files = *WorkflowFiles::of(ActiveWorkflow::type);
        emit window->sgSaveWorkFlow(files.folder() + name + files.suffix);
    }
    // Numbers made from a patch's place serve as its inks: patch 1 gets 1 and 0, patch 2 gets 2
    // and 1, patch 100 gets 0 and 50. A pair comes again only after 200 patches. The braces fix
    // the order of evaluation, so ink is raised before it is halved.
    void readAll(TestChartInfo& chart) const {
        int ink = 0;
        for (YKCT::Patch& patch : chart.getTestChartPatches())
            read(patch, {}, {double(++ink % 100), double(ink / 2 % 100), 0, 0});
        // The test looks for this standard on the measurement page of the linearization workflow.
        chart.setMeasurementCalibration(CalibrationStandard_YKGA, ActiveWorkflow::type);
        MeasurementModel::current().finalizeMeasurement();
    }

    // The readings in all kinds of files that have device values, too. Hardly any workflow lists them all.
    QStringList bring(const QString& name) const {
        // The paths come back in the order of the suffixes, including one that couldn't be saved,
        // which has been reported by then.
        QStringList files;
        for (const char* const suffix : {"mxf", "oxf", "rmxf", "rxf", "cxf"}) {
            files += folder.filePath(name + '.' + suffix);
            EXPECT_TRUE(MeasurementModel::current().saveMeasurements(files.last())) << suffix;
        }
        return files;
    }

    // All but those of other workflows, and the profile's path
    QString makeProfilingFiles(eWorkflowType type) {
        begin(type, CMYK, 400);
        save({WorkflowStep_PatchSet, WorkflowStep_TestChart});
        measure();
        save({WorkflowStep_Measurement, WorkflowStep_LightingParameters, WorkflowStep_ProfileSettings});
        // makeChartFiles drops this very file later, so the name mustn't change between the two
        // calls.
        EXPECT_TRUE(
            MeasurementModel::current().saveMeasurements(W::getMeasureReferenceMeasurementPath(CMYK) + name + ".rmxf"));
        if (type == WorkflowType_PrinterProfileOBC) {
            createGrays();
            chooseText("_N8ComboBox", "E");
            save({WorkflowStep_OBC});
        }
        saveWorkflow();
        brought = bring("Brought");
        EXPECT_TRUE(MeasurementModel::current().saveCGATSMeasurements(folder.filePath("Brought.txt"), {}, chart()));
        // The list takes the file for M2, not the path that was passed for saving. The lighting
        // file stays last, because the test picks it with brought.last().
        brought += {folder.filePath("Brought_M2.txt"), W::getLightingParametersPath() + name + ".lxf"};
        return buildSmall();
    }
    // Linearization needs its readings before _btnCreate is pressed. Optimization starts from a
    // profile dropped on its patch set, so that one must have been built already.
    void makeFilesOfOtherCharts(const QString& profile) {
        begin(WorkflowType_PrinterProfileLinearization, CMYK, 30);
        save({WorkflowStep_PatchSet, WorkflowStep_TestChart});
        readAll(chart());
        save({WorkflowStep_Measurement});
        go(WorkflowStep_Linearization);
        press("_btnCreate");
        saveWorkflow();

        begin(WorkflowType_PrinterProfileOptimization, CMYK);
        emit navigator().getPatchSetButton()->sgIccProfileDropped(profile);
        slide("_numberPatchesTss", 60);
        save({WorkflowStep_PatchSet, WorkflowStep_TestChart});
        readAll(chart());
        save({WorkflowStep_Measurement});
        saveWorkflow();
    }
    // The entry is found by the wedge's type and not by its place in the list. The patch set page
    // stays open afterwards, so a caller that needs another page must go there itself.
    void chooseWedge() const { // another than the first
        go(WorkflowStep_PatchSet);
        choose("_controlWedgeComboBox",
               part<QComboBox>("_controlWedgeComboBox")->findData(int(ControlWedgeType_UgraFograV3AED)));
    }
    // Measures twice: first with a dot gain of 0.2 for the reference, then without it for the
    // readings to compare. The order matters, since bring and the last save take what was measured
    // last.
    void makeQualityFiles() {
        start(WorkflowType_PrinterQA);
        chooseWedge();
        measure({{.dotGain = 0.2}});
        EXPECT_TRUE(MeasurementModel::current().saveMeasurements(W::getReferenceMeasurementPath(CMYK) + name + ".mxf"));
        measure();
        broughtWedge = bring("Brought wedge");
        go(WorkflowStep_TestChart);
        pressAndName("_btnSaveAs", folder.filePath("Wedge.tif"));
        save({WorkflowStep_Measurement});
        saveWorkflow();
    }
    // The first workflow may keep a chart of its own, hence shownChart() and not chart().
    void makeChartFiles() {
        start(WorkflowType_MeasureChart);
        readAll(shownChart());
        save({WorkflowStep_Measurement});
        saveWorkflow();
        start(WorkflowType_MeasureReferenceChart);
        emit navigator().getDefineChartButton()->sgDefineChartDropped(W::getMeasureReferenceMeasurementPath(CMYK) +
                                                                      name + ".rmxf");
        saveWorkflow();
    }
    // One profile is both source and destination, which spares building a second.
    void makeLinkFiles(const QString& profile) {
        start(WorkflowType_DeviceLinkProfile);
        emit navigator().getSourceProfileButton()->sgSourceProfileDropped(profile);
        emit navigator().getDestinationProfileButton()->sgDestinationProfileDropped(profile);
        go(WorkflowStep_DeviceLinkProfileSettings);
        choose("cbTableSize", 0);
        save({WorkflowStep_DeviceLinkProfileSettings});
        go(WorkflowStep_DeviceLinkProfile);
        control<QAbstractButton>("createProfileButton")->click();
        const LinkProfileModel& links = WorkFlow::getLinkProfileInstance()->linkProfileModel();
        // Creation goes on after the click. The wait keeps events running meanwhile, and the
        // workflow is saved only after it.
        EXPECT_TRUE(QTest::qWaitFor([&] { return !links.isProfileCreationInProgress(); }, patience));
        saveWorkflow();
    }

    // The test changes it before the second round, so that the new files get names of their own.
    QString name = "First"; // of all files
    QStringList brought, broughtWedge;
    const MismatchAcceptor acceptor;
};

} // namespace

TEST_F(SavedFiles, ComeToTheirPagesByEveryWay) {
    EveryWay user(*window, messages);
    const QString corrected = makeProfilingFiles(WorkflowType_PrinterProfileOBC);
    // The sets must be equal, so a kind that is missing fails as well as one too many.
    EXPECT_EQ(user.go(WorkflowType_PrinterProfileOBC, CMYK, {{WorkflowStep_OBC, {WorkflowStep_OBC, "\nE\n"}}}),
              (Kinds{"pxf", "txf", "mxf", "rmxf", "lxf", "sxf", "oxf", "icc", "pwxf"}));
    ASSERT_TRUE(QFile::remove(corrected)); // a workflow for brighteners takes no others

    name = "Second";
    const QString profile = makeProfilingFiles(WorkflowType_PrinterProfilePro);
    makeFilesOfOtherCharts(profile);
    makeQualityFiles();
    makeChartFiles();
    makeLinkFiles(profile);
    // In front, so that the lighting file remains the last one.
    brought.prepend(profile);
    EXPECT_THAT(messages, IsEmpty());
    messages.clear();

    const QString wedge = ControlWedgeTypes::getControlWedges()[ControlWedgeType_UgraFograV3AED];
    const EveryWay::Marks linearizationMarks{{WorkflowStep_Measurement, {WorkflowStep_Measurement, "YKGA"}}};
    const EveryWay::Marks qualityMarks{{WorkflowStep_TestChart, {WorkflowStep_TestChart, wedge}},
                                       {WorkflowStep_Measurement, {WorkflowStep_Measurement, wedge}}};
    const EveryWay::Marks linkMarks{
        {WorkflowStep_DeviceLinkProfileSettings, {WorkflowStep_DeviceLinkProfileSettings, "Small"}},
        {WorkflowStep_DeviceLinkProfile, {WorkflowStep_SelectSourceProfile, QFileInfo(profile).completeBaseName()}}};
    // Looks at the whole path, so a folder with this word in its name counts as well as a file.
    const auto forReference = [&](const QString& path, eWorkflowStep step) { // which must be one for the wedge
        if (step == WorkflowStep_PrinterQAReference || path.contains("Reference"))
            chooseWedge();
    };
    // QFile::copy doesn't overwrite, hence the former copy goes first. The suffix is kept:
    // Second.mxf becomes Copy.mxf.
    const auto besideCopy = [&](const QString& path, eWorkflowStep) { // else there is nothing to compare B with
        const QString copy = folder.filePath("Copy." + QFileInfo(path).suffix());
        QFile::remove(copy);
        ASSERT_TRUE(QFile::copy(path, copy));
        emit navigator().getDataSetAButton()->sgDataA_Dropped(copy);
    };
    // Each row names the kinds a workflow must take, and leaves marks and preparation empty where
    // it needs none. The lighting tool's set is empty, so whatever arrives there fails.
    const struct {
        eWorkflowType type;
        Kinds kinds;
        EveryWay::Marks marks = {};
        EveryWay::Prepare prepare = {};
    } all[] = {
        {WorkflowType_PrinterProfilePro, {"pxf", "txf", "mxf", "rmxf", "lxf", "sxf", "icc", "pwxf"}},
        {WorkflowType_PrinterProfileOptimization, {"pxf", "txf", "mxf", "optimized icc", "pwxf"}},
        {WorkflowType_PrinterProfileLinearization, {"pxf", "txf", "mxf", "rxf", "pwxf"}, linearizationMarks},
        {WorkflowType_PrinterQA, {"txf", "mxf", "reference mxf", "pwxf"}, qualityMarks, forReference},
        {WorkflowType_SwatchbayProof, {"icc"}},
        {WorkflowType_MeasureChart, {"cmxf", "cwxf"}},
        {WorkflowType_MeasureReferenceChart, {"rmxf", "rwxf"}},
        {WorkflowType_DeviceLinkProfile, {"icc", "lsxf", "link icc", "lwxf"}, linkMarks},
        {WorkflowType_DataAnalysis, {"mxf", "cmxf", "rmxf", "icc"}, {}, besideCopy},
        {WorkflowType_PatchSetEditor, {"pxf", "txf", "mxf", "icc"}},
        {WorkflowType_LightingTool, {}},
    };
    for (const auto& [type, kinds, marks, prepare] : all) {
        // Quality control gets the readings of the wedge, the others those of the profiling chart.
        user.fromDesktop = type == WorkflowType_PrinterQA ? broughtWedge : brought;
        EXPECT_EQ(user.go(type, CMYK, marks, prepare), kinds) << type;
    }

    constexpr auto RGB = TestChartColorSpace_RGB; // which the basic workflow is for
    begin(WorkflowType_PrinterProfilePro, RGB);
    measure();
    // The last of the brought files is the lighting file of the second round. It joins the new
    // readings and a profile built from them.
    user.fromDesktop = bring("Photo") + QStringList{brought.last(), buildSmall()};
    user.go(WorkflowType_PrinterProfileEasy, RGB, linearizationMarks);
}

// The check before each drop matters as much as the one after it: in the second round it shows
// that the copy made for the first workflow isn't listed in the other.
TEST_F(SavedFiles, CopiesAreListedWhereTheirWorkflowsLook) {
    const MessageBox::ScopedAnswer agrees(QMessageBox::Yes);
    const auto isListed = [this](const QString& file) {
        // Fetched on each call, as another workflow may have been selected since the last one.
        const auto* const assets = window->findChild<AssetTreeView*>()->model();
        // Entries below the top level count too, but only under exactly this name. One hit is
        // enough.
        return !assets->match(assets->index(0, 0), Qt::DisplayRole, file, 1, Qt::MatchExactly | Qt::MatchRecursive)
                    .isEmpty();
    };
    begin(WorkflowType_PrinterProfilePro, CMYK);
    measure();
    const QString chart = folder.filePath("Brought.txf"), readings = folder.filePath("Brought.mxf");
    go(WorkflowStep_TestChart);
    pressAndName("_saveButton", chart);
    ASSERT_TRUE(MeasurementModel::current().saveMeasurements(readings));

    for (const eWorkflowType type : {WorkflowType_PrinterProfilePro, WorkflowType_PrinterProfileOptimization}) {
        window->selectWorkflow(type, CMYK);
        EXPECT_FALSE(isListed("Brought.txf"));
        emit navigator().getTestChartButton()->sgTestChartDropped(chart);
        EXPECT_TRUE(isListed("Brought.txf"));
    }

    // Data analysis is opened for RGB although the readings are of a CMYK chart. The loop then
    // expects them under CMYK only, so the file's own colour space decides where its copy goes,
    // not that of the open workflow.
    window->selectWorkflow(WorkflowType_DataAnalysis, TestChartColorSpace_RGB);
    emit navigator().getDataSetAButton()->sgDataA_Dropped(readings);
    for (const TestChartColorSpace space : {CMYK, TestChartColorSpace_RGB}) {
        window->selectWorkflow(WorkflowType_PrinterProfilePro, space);
        EXPECT_EQ(isListed("Brought.mxf"), space == CMYK);
    }
}

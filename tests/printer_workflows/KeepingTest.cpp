/*
 * Each test describes a workflow as a list of stops, each a page with the work done there, and
 * travel() saves and reopens the workflow at every one of them. The state is collected as named
 * texts before saving, and compared right after opening and once more after all pages have been
 * shown. Between saving and opening, a different workflow is started and used, so that what is
 * found afterwards has to come from the file. A separate test opens a damaged file.
 */
#include "SharedRecords.h"

#include "colour/CmykColorValue.h"
#include "printer/measurement/MeasurementWidgetForm.h"

using namespace testing;

namespace {

constexpr auto CMYK = TestChartColorSpace_CMYK;

// A workflow that is saved at every step, and opened again after something else.
class Keeping : public SharedRecords {
protected:
    struct Stop {
        eWorkflowStep step;
        std::function<void()> work;
    };
    using State = std::map<std::string, std::string>;

    // Adds to the shared state what the user sees around the chart: the mismatch warning, which
    // steps are marked green, and whether the link to a further iteration can be used. Only
    // visible step buttons are taken, so a step that disappears shows up as a difference.
    State stateWithMarks() const {
        // The local variable hides the method of the same name, hence the explicit this.
        State state = this->state();
        for (const char* const named : {"chart TitleString", "brighteners TitleString"}) // after the file
            state.erase(named);
        state["warning"] = WorkFlow::getInstance()->_mismatchText.toStdString();
        if (WorkFlow::getMeasurePrintChartInstance()) // whose patches have no colours to print
            for (const char* const target : {"patches", "chart numberCorePatches"})
                state.erase(target);
        for (const WorkflowButton* const button : navigator().findChildren<WorkflowButton*>())
            if (button->isVisible())
                state["done: " + WorkflowModel::workflowStepString(button->step()).toStdString()] =
                    button->property("isGreen").toString().toStdString();
        const QWidget* const link = navigator().findChild<QWidget*>("_iterativeProcessButton");
        state["leads on"] = std::to_string(link->isVisible() && link->isEnabled());
        return state;
    }
    // Goes through the entries of the earlier state only, so a name that is new in the later one
    // is not reported. The later state is taken by value because looking up a missing name inserts
    // an empty text; a missing entry therefore equals an empty one.
    static std::vector<std::string> differences(const State& before, State after) {
        std::vector<std::string> all;
        for (const auto& [name, value] : before)
            if (after[name] != value)
                all.push_back(name + ": " + after[name] + " in place of " + value);
        return all;
    }
    // Fills in only the patches that have no readings yet, between the model's calls for the
    // beginning and the end of a measurement, and then tells the window. The counter moves only
    // for patches that are filled: the first gets inks (1, 0), the second (2, 1), the third (3,
    // 1).
    void readAll(TestChartInfo& chart) const {
        MeasurementModel::current().uponMeasurementTaken();
        int ink = 0;
        for (YKCT::Patch& patch : chart.getTestChartPatches())
            if (patch.measurements().isEmpty())
                read(patch, {}, {double(++ink % 100), double(ink / 2 % 100), 0, 0});
        MeasurementModel::current().finalizeMeasurement();
        tellMeasured();
    }
    void tellMeasured() const { // as the measuring page does
        auto* const page = window->findChild<MeasurementWidgetForm*>();
        emit page->sgWorkflowStepSetGreen(WorkflowStep_Measurement, true);
        // Only a linearization also announces that an iteration can follow, which stateWithMarks()
        // records under "leads on".
        if (ActiveWorkflow::type == WorkflowType_PrinterProfileLinearization)
            emit page->sgEnableIterativeWorkflow(true);
    }

    void lookAtAll(const std::vector<Stop>& stops) const {
        for (const Stop& page : stops)
            go(page.step);
    }

    // Takes one workflow through all its stops. The work adds up: after each stop the workflow
    // goes on from the file just opened, so something lost at one stop is also missing at the
    // later ones.
    void travel(eWorkflowType type, const std::vector<Stop>& stops) {
        SCOPED_TRACE(WorkflowModel::workflowTypeString(type).toStdString());
        const std::map<eWorkflowType, const char*> endings{{WorkflowType_MeasureChart, ".cwxf"},
                                                           {WorkflowType_MeasureReferenceChart, ".rwxf"},
                                                           {WorkflowType_DeviceLinkProfile, ".lwxf"}};
        const QString file = folder.filePath(QString("saved") + (endings.contains(type) ? endings.at(type) : ".pwxf"));
        // This has to differ from the type under test, or opening the file would not have to
        // change the workflow.
        const eWorkflowType other =
            type == WorkflowType_PrinterQA ? WorkflowType_PrinterProfilePro : WorkflowType_PrinterQA;
        start(type);
        for (const Stop& stop : stops) {
            SCOPED_TRACE(WorkflowModel::workflowStepString(stop.step).toStdString());
            go(stop.step);
            stop.work();
            // Showing a page may itself change something. All pages, including those of later
            // stops, are therefore shown before the state is taken, and the stop is returned to so
            // that both states are taken on the same page.
            lookAtAll(stops);
            go(stop.step);
            const State before = stateWithMarks();
            emit window->sgSaveWorkFlow(file);
            start(other);
            use();
            emit window->sgLoadWorkFlow(file);
            // The comparisons below make no sense in another workflow, so the journey ends here if
            // the file did not bring back its own.
            ASSERT_EQ(ActiveWorkflow::type, type);
            EXPECT_THAT(differences(before, stateWithMarks()), IsEmpty()) << "right after opening";
            lookAtAll(stops);
            go(stop.step);
            EXPECT_THAT(differences(before, stateWithMarks()), IsEmpty()) << "after a look at each page";
        }
        // Checked once for the whole journey, so a message at any stop counts.
        EXPECT_THAT(messages, IsEmpty());
    }

private:
    const MismatchAcceptor _acceptor;
};

} // namespace

TEST_F(Keeping, AProfileOnItsWay) {
    travel(WorkflowType_PrinterProfilePro,
           {{WorkflowStep_PatchSet,
             [&] {
                 slide("_numberPatchesTss", 420);
                 slide("_darkLightRatioTss", 10);
                 slide("_inkLimitingTss", 280);
             }},
            {WorkflowStep_TestChart, [&] { slide("_leftMarginSlider", 12); }},
            {WorkflowStep_Measurement,
             [&] {
                 measure();
                 // The test measures without the page's buttons, so the page's signals are sent by
                 // hand for the step to be marked.
                 tellMeasured();
             }},
            {WorkflowStep_LightingParameters, [&] { chooseText("cbCieIlluminant", "CIE Illuminant A"); }},
            {WorkflowStep_ProfileSettings, [&] { slide("tssSaturation", 70); }},
            {WorkflowStep_IccProfile, [&] { buildSmall(); }}});
}

TEST_F(Keeping, ACorrectionOfBrighteners) {
    travel(WorkflowType_PrinterProfileOBC, {{WorkflowStep_PatchSet, [&] { slide("_numberPatchesTss", 1400); }},
                                            {WorkflowStep_OBC, [&] { chooseText("_glossComboBox", "Matte"); }},
                                            {WorkflowStep_Measurement, [&] { readAll(chart()); }}});
}

TEST_F(Keeping, ADamagedGreyIsNoReasonToForgetTheOthers) {
    start(WorkflowType_PrinterProfileOBC);
    measure();
    QList<YKCT::Patch> grays;
    // One grey for each cell of the grid, with only black rising from 0 in steps of 1, so that no
    // two of them are alike.
    for (int i = 0; i < OBCInfo::ColumnCount * OBCInfo::RowCount; ++i) {
        grays += YKCT::Patch();
        grays.last().addTargetColor(YKCT::CmykColorValue(QVector<double>{0, 0, 0, double(i)}));
        read(grays.last(), {}, {0, 0, 0, double(i)});
    }
    obc().setGrayPatches(grays);
    const QString file = folder.filePath("whole.pwxf");
    emit window->sgSaveWorkFlow(file);
    // Leaves the workflow, so that the greys counted below have been read from the file.
    start(WorkflowType_PrinterQA);
    emit window->sgLoadWorkFlow(file);
    EXPECT_EQ(obc().getGrayPatches().size(), grays.size());

    QFile whole(file);
    ASSERT_TRUE(whole.open(QFile::ReadOnly));
    QByteArray text = whole.readAll();
    const int end = text.lastIndexOf("</cc:ReflectanceSpectrum>"); // the greys come last
    // Cuts the last number out of the last spectrum: "0.1 0.2 0.3" would become "0.1 0.2". The
    // closing tag stays, so the XML is still well formed and only that spectrum is one value
    // short.
    text.remove(text.lastIndexOf(' ', end), end - text.lastIndexOf(' ', end));
    emit window->sgLoadWorkFlow(write("damaged.pwxf", text));
    // Opening the damaged file must produce exactly this one message, and the number of greys must
    // still be the full one.
    EXPECT_THAT(messages, ElementsAre("Error loading workflow"));
    EXPECT_EQ(obc().getGrayPatches().size(), grays.size());
}

TEST_F(Keeping, ALinearization) {
    travel(WorkflowType_PrinterProfileLinearization, {{WorkflowStep_PatchSet, [&] { slide("_numberPatchesTss", 30); }},
                                                      {WorkflowStep_TestChart, [] {}},
                                                      {WorkflowStep_Measurement, [&] { readAll(chart()); }},
                                                      {WorkflowStep_Linearization, [&] { press("_btnCreate"); }}});
}

TEST_F(Keeping, AnOptimisation) {
    begin(WorkflowType_PrinterProfilePro, CMYK, 400);
    measure();
    // Built before the journey, as travel() starts a new workflow; the profile's file stays for
    // the first stop to drop.
    const QString profile = buildSmall();
    travel(WorkflowType_PrinterProfileOptimization,
           {{WorkflowStep_PatchSet,
             [&] {
                 emit navigator().getPatchSetButton()->sgIccProfileDropped(profile);
                 slide("_numberPatchesTss", 60);
             }},
            {WorkflowStep_TestChart, [] {}},
            {WorkflowStep_Measurement, [&] { readAll(chart()); }}});
    // Also shows that the warning compared at the stops was not just an empty text on both sides.
    EXPECT_THAT(WorkFlow::getInstance()->_mismatchText.toStdString(), HasSubstr("Mismatch")) << "M0 for an M2 profile";
}

TEST_F(Keeping, AVerification) {
    travel(WorkflowType_PrinterQA,
           {{WorkflowStep_PatchSet,
             [&] {
                 choose("_controlWedgeComboBox",
                        part<QComboBox>("_controlWedgeComboBox")->findData(int(ControlWedgeType_IDEAlliance2009)));
             }},
            {WorkflowStep_Measurement, [&] { readAll(chart()); }}});
}

TEST_F(Keeping, AMeasuredChart) {
    travel(WorkflowType_MeasureChart, {{WorkflowStep_DefineChart,
                                        [&] {
                                            slide("_tssRowCount", 5);
                                            slide("_tssColCount", 6);
                                            press("_ckbUseLegacyCharts");
                                            shownChart().lowTestChartResolution = true;
                                        }},
                                       {WorkflowStep_Measurement, [&] { readAll(shownChart()); }}});
}

TEST_F(Keeping, AMeasuredReferenceChart) {
    begin(WorkflowType_PrinterProfilePro, CMYK, 400);
    const QString reference = folder.filePath("reference.rmxf");
    measure();
    go(WorkflowStep_Measurement);
    // The reference is an ordinary measured chart from another workflow, and has to be on disk
    // before travel() leaves that one.
    ASSERT_TRUE(MeasurementModel::current().saveMeasurements(reference));
    travel(
        WorkflowType_MeasureReferenceChart,
        {{WorkflowStep_DefineChart, [&] { emit navigator().getDefineChartButton()->sgDefineChartDropped(reference); }},
         {WorkflowStep_Measurement, [&] { readAll(shownChart()); }}});
}

TEST_F(Keeping, ADeviceLink) {
    begin(WorkflowType_PrinterProfilePro, CMYK, 400);
    QStringList profiles;
    // Two different dot gains give two different profiles, so source and destination are not
    // interchangeable.
    for (const double dotGain : {0.1, 0.2}) {
        measure({{.dotGain = dotGain}});
        profiles += buildSmall();
    }
    travel(WorkflowType_DeviceLinkProfile,
           {{WorkflowStep_SelectSourceProfile,
             [&] { emit navigator().getSourceProfileButton()->sgSourceProfileDropped(profiles[0]); }},
            {WorkflowStep_SelectDestinationProfile,
             [&] { emit navigator().getDestinationProfileButton()->sgDestinationProfileDropped(profiles[1]); }},
            {WorkflowStep_DeviceLinkProfileSettings,
             [&] {
                 choose("cbColorMapping", 2);
                 choose("cbTableSize", 0);
             }},
            {WorkflowStep_DeviceLinkProfile, [&] {
                 control<QAbstractButton>("createProfileButton")->click();
                 const LinkProfileModel& links = WorkFlow::getLinkProfileInstance()->linkProfileModel();
                 // The link is still being made when the click returns. The wait keeps the event
                 // loop running, and only afterwards can the green mark be checked and the state
                 // be saved by travel().
                 EXPECT_TRUE(QTest::qWaitFor([&] { return !links.isProfileCreationInProgress(); }, patience));
                 EXPECT_TRUE(navigator().getDeviceLinkProfileButton()->isGreen());
             }}});
}

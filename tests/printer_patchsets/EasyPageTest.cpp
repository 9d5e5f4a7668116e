/*
 * Checks how the printer, chart size, paper and instrument picked in easy mode shape the chart,
 * and when a chart with readings or one already put out must stay as it is. Tests add queues to a
 * simulated print server, plug simulated instruments in and out, use the combo boxes and then
 * compare the chart. Queues are cleared after each test of the fixture, but the instruments stay
 * as the last test left them, so a test that needs a certain one has to plug it in or wait for it.
 * Questions count as answered with No unless a ScopedAnswer says otherwise.
 */
#include "Pages.h"

#include "colour/LabColorValue.h"
#include "desktop/PrinterListUtil.h"
#include "files/Cxf3MeasurementFile.h"
#include "instruments/DeviceController.h"
#include "printer/measurement/MeasurementWidgetForm.h"
#include "printer_charts/PrintServer.h"
#include "support/SimulatedInstruments.h"
#include "workflow/WorkflowModel.h"

#include <QAbstractItemView>
#include <QPrintDialog>
#include <QTest>

namespace {

// Initialised at namespace scope, so that the simulated instruments are installed before the tests
// of the program run.
const auto* const instruments = SimulatedInstruments::install("[Sondor]\nSerial=1000001\n[Feedra]\nSerial=3000001\n");

class EasyPage : public PrinterPagesTest {
protected:
    EasyPage()
        : PrinterPagesTest(true) {}
    // The queues and the printer list live in shared instances that outlast the fixture. A queue
    // left behind would turn up in the next test and decide its colour space.
    ~EasyPage() override {
        PrintServer::instance.removeQueues();
        PrinterListUtil::getInstance()->resetPrinterList();
    }

    // Asks for CMYK, but that is only a request: with an RGB printer or with none the chart gets
    // three channels.
    void start() { window->selectWorkflow(WorkflowType_PrinterProfileEasy, TestChartColorSpace_CMYK); }
    // Takes the channels from the first patch, so the chart must not be empty.
    std::pair<int, int> patchesAndChannels() const { return {patches().size(), patches().at(0).size()}; }
};

} // namespace

TEST_F(EasyPage, ThePrinterDecidesTheColourSpace) {
    PrintServer::instance.addQueue("A_Press", PrintServer::RasterCmyk);
    PrintServer::instance.addQueue("B_Photo", PrintServer::RasterRgb);
    start();
    // With two queues and no earlier choice the first one, A_Press, is taken, hence four channels.
    EXPECT_EQ(patchesAndChannels(), std::pair(800, 4));
    choose("_testChartSizeComboBox", 0);
    choose("_printerComboBox", 1);
    EXPECT_EQ(patchesAndChannels(), std::pair(400, 3));
    EXPECT_EQ(chart().printerName, "B_Photo");
    choose("_paperComboBox", 0);
    EXPECT_EQ(chart().getPaperFormat(), PaperFormat_A5);

    // Size and printer have to outlast a trip home: start() asks for CMYK again, yet the
    // remembered B_Photo makes it RGB with 400 patches.
    window->onHomeButtonClicked();
    start();
    EXPECT_EQ(patchesAndChannels(), std::pair(400, 3));
    EXPECT_EQ(WorkflowModel::getColorSpace(), TestChartColorSpace_RGB);

    PrintServer::instance.addQueue("B_Photo", PrintServer::RasterCmyk); // somebody has set it so
    window->onHomeButtonClicked();
    start();
    // The name is remembered, but its colour space has to be asked for anew: still 400 patches,
    // now with four channels.
    EXPECT_EQ(patchesAndChannels(), std::pair(400, 4));
}

TEST_F(EasyPage, WithoutAPrinterItMakesAnRgbChartAndKeepsItsMeasurements) {
    start();
    EXPECT_EQ(part<QComboBox>("_printerComboBox")->currentText(), "No Printer connected");
    EXPECT_EQ(patchesAndChannels(), std::pair(800, 3));
    // A single reading is enough to tell whether the way to the measuring page and back has
    // rebuilt the chart, since a new one would have none.
    chart().getTestChartPatches()[0].setMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(50, 0, 0));
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    window->onWorkflowButtonPressed(WorkflowStep_EasyModePrinterSelect);
    EXPECT_TRUE(chart().hasAtLeastOneMeasuredColor());
}

// It may have been made anywhere.
TEST_F(EasyPage, ALookBackLeavesTheChartOfDroppedReadings) {
    start();
    // 100 is a count that the page doesn't make in these tests, where it makes 800 or 400, so the
    // chart from the file can be told from one made here.
    QList<YKCT::Patch> few = chart().getTestChartPatches().mid(0, 100);
    for (YKCT::Patch& patch : few)
        patch.setMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(50, 0, 0));
    TestChartInfo measured(chart());
    measured.setCorePatches({});
    measured.setCorePatches(few);
    // Unscrambled on purpose: when the last check finds a scrambled chart, it can't be this one.
    measured.setScramblePatches(false);
    measured.setMeasurementCalibration(CalibrationStandard_YKGA, WorkflowType_PrinterProfileEasy);
    const auto document = Cxf3MeasurementFile::factory(folder.filePath("Few.mxf"), true, CxfRelease_1_1);
    // The cast is unchecked and relies on the factory returning this class for CxfRelease_1_1.
    auto& current = static_cast<Cxf3MeasurementFile1_1&>(*document);
    // The file is written only if the measurements went in, as && stops at the first failure.
    ASSERT_TRUE(current.saveMeasurements(measured, {}) && current.write());

    start();
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    window->findChild<MeasurementWidgetForm*>()->onMeasurementDropped(folder.filePath("Few.mxf"));
    // The dropped file replaces the chart of 800 patches that start() has made. If this fails the
    // rest has no meaning, hence ASSERT.
    ASSERT_EQ(patchesAndChannels(), std::pair(100, 3));
    window->onWorkflowButtonPressed(WorkflowStep_EasyModePrinterSelect);
    EXPECT_EQ(patchesAndChannels(), std::pair(100, 3));
    EXPECT_TRUE(chart().hasMeasuredColor());
    choose("_testChartSizeComboBox", 0); // and No to the question
    EXPECT_EQ(patchesAndChannels(), std::pair(100, 3));
    // Answers Yes until the end of the test, so the choice refused just above now goes through and
    // a new chart of 400 patches takes the place of the readings.
    const MessageBox::ScopedAnswer willing{[](QMessageBox&) { return QMessageBox::Yes; }};
    choose("_testChartSizeComboBox", 0);
    EXPECT_EQ(patchesAndChannels(), std::pair(400, 3));
    EXPECT_TRUE(chart().getScramblePatches()) << "like every chart from here";
}

TEST_F(EasyPage, IsDoneOnceTheChartIsOnPaper) {
    PrintServer::instance.addQueue("A_Press", PrintServer::RasterCmyk);
    start();
    // Instruments are found in the background. Without the wait one could arrive between the steps
    // below and change the chart in the middle of the test.
    ASSERT_TRUE(waitFor([&] { return !text("_deviceLabel").starts_with("No instrument"); }));
    // The step's button carries its state as a property, which is read anew on each call.
    const auto isDone = [this] { return part("_easyModePrinterSelectButton")->property("isGreen").toBool(); };
    EXPECT_FALSE(isDone());
    // Saving the chart as an image counts as putting it on paper, just as printing does.
    pressAndName("_btnSaveAs", folder.filePath("chart.tif"));
    EXPECT_TRUE(isDone());
    // Another size makes another chart, and that one hasn't been put out yet.
    choose("_testChartSizeComboBox", 0);
    EXPECT_FALSE(isDone());
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    emit window->findChild<MeasurementWidgetForm*>()->sgMeasurementTaken(true); // from sheets printed before
    EXPECT_TRUE(isDone());
}

// The user says No to every question.
TEST_F(EasyPage, APrintedChartKeepsItsLayout) {
    PrintServer::instance.addQueue("A_Press", PrintServer::RasterCmyk);
    start();
    ASSERT_TRUE(waitFor([&] { return !text("_deviceLabel").starts_with("No instrument"); }));
    pressAndName("_btnSaveAs", folder.filePath("chart.tif"));
    // Everything that decides where a patch lies on the sheet. If one of these changed, sheets
    // already printed would no longer match the chart.
    const auto layout = [this] {
        return std::tuple(chart().getMeasurementDevice(), chart().getPaperFormat(), chart().getPaperOrientation(),
                          chart().getNumberRows(), chart().getNumberColumns(), chart().getPrintablePageCount());
    };
    const auto printed = layout();
    // The events run in this order and build on each other: the Sondor can come back only after it
    // was unplugged. The lambdas return nothing because ASSERT_TRUE needs that; a failed one
    // leaves only its lambda, and the loop goes on.
    const std::pair<const char*, std::function<void()>> events[] = {
        {"another instrument",
         [&] {
             operate("Sondor", "unplug");
             ASSERT_TRUE(waitFor([&] { return text("_deviceLabel").starts_with("Feedra"); }));
         }},
        {"back again",
         [&] {
             operate("Sondor", "plug");
             ASSERT_TRUE(waitFor([&] { return text("_deviceLabel").starts_with("Sondor"); }));
         }},
        {"another paper", [&] { choose("_paperComboBox", 0); }},
        {"a look at the other pages",
         [&] {
             // The round ends on the page where it began, so each way of leaving and entering it
             // is taken once before the layout is compared.
             for (const eWorkflowStep step : {WorkflowStep_Measurement, WorkflowStep_LightingParameters,
                                              WorkflowStep_IccProfile, WorkflowStep_EasyModePrinterSelect})
                 window->onWorkflowButtonPressed(step);
         }},
    };
    for (const auto& [what, happens] : events) {
        happens();
        EXPECT_EQ(layout(), printed) << what;
    }
}

TEST_F(EasyPage, AnotherPrinterOrSizeTakesReadingsOnlyAfterAQuestion) {
    PrintServer::instance.addQueue("A_Press", PrintServer::RasterCmyk);
    PrintServer::instance.addQueue("B_Photo", PrintServer::RasterRgb);
    start();
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    // Looked up after a visit to the measuring page; its signals stand in for an instrument
    // further down.
    auto* const measuringPage = window->findChild<MeasurementWidgetForm*>();
    window->onWorkflowButtonPressed(WorkflowStep_EasyModePrinterSelect);
    // Each list with an entry other than its current one. The second round goes on with the chart
    // that the first has left.
    const std::pair<const char*, int> choices[] = {{"_testChartSizeComboBox", 0}, {"_printerComboBox", 1}};
    for (const auto& [list, other] : choices) {
        SCOPED_TRACE(list);
        const DeviceColors printed = patches();
        const int former = part<QComboBox>(list)->currentIndex();
        // Needed in each round, as the round before ends with a new chart that has no readings.
        chart().getTestChartPatches()[0].setMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(50, 0, 0));
        // Reports readings that aren't stored yet. From here on another choice has to ask first.
        emit measuringPage->sgMeasurementTaken(true);
        {
            // Turns a question into a failure. The block ends before the next choice, which is
            // meant to ask.
            const MessageBox::ScopedAnswer unasked{[](QMessageBox& box) {
                ADD_FAILURE() << box.text().toStdString();
                return QMessageBox::No;
            }};
            choose(list, former); // a look into it
        }
        choose(list, other); // and No to the question
        // After a No the list has to go back as well, or it would name a printer or size that the
        // chart isn't made for.
        EXPECT_EQ(part<QComboBox>(list)->currentIndex(), former);
        EXPECT_EQ(patches(), printed);
        EXPECT_TRUE(chart().hasAtLeastOneMeasuredColor());
        // Once the readings are stored, the same choice has to go through although a question
        // would still be answered with No.
        emit measuringPage->sgMeasurementsStored();
        choose(list, other);
        EXPECT_NE(patches(), printed);
        EXPECT_FALSE(chart().hasAtLeastOneMeasuredColor());
    }
}

// One that was made without a printer goes on, though a printer comes.
TEST_F(EasyPage, APrinterThatComesLaterLeavesThePrintedChart) {
    start();
    pressAndName("_btnSaveAs", folder.filePath("chart.tif"));
    const DeviceColors printed = patches();
    PrintServer::instance.addQueue("A_Press", PrintServer::RasterCmyk);
    // Makes the list forget what it knows, so that the new queue can be noticed at all.
    PrinterListUtil::getInstance()->resetPrinterList();
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    window->onWorkflowButtonPressed(WorkflowStep_EasyModePrinterSelect);
    EXPECT_EQ(patches(), printed);
    // Only a new workflow takes up the printer: from three channels without one to four with
    // A_Press.
    start();
    EXPECT_EQ(patchesAndChannels(), std::pair(800, 4));
}

// The printer may be one of several where the file is opened, or none of them.
TEST_F(EasyPage, AWorkflowsFileBringsItsPrinterAndChart) {
    using Printers = std::map<QString, PrintServer::Language>;
    const Printers one{{"A_Press", PrintServer::RasterCmyk}};
    const Printers all{*one.begin(), {"B_Photo", PrintServer::RasterRgb}, {"C_Proof", PrintServer::RasterCmyk}};
    // The same names as in all, but B_Photo and C_Proof have swapped their colour spaces. A load
    // that trusted the name alone would end up with the wrong number of channels.
    const Printers others{*one.begin(), {"B_Photo", PrintServer::RasterCmyk}, {"C_Proof", PrintServer::RasterRgb}};
    // Takes the old queues away first, so that the server has exactly the printers given.
    const auto install = [](const Printers& printers) {
        PrintServer::instance.removeQueues();
        for (const auto& [name, language] : printers)
            PrintServer::instance.addQueue(name, language);
    };
    // What a load has to restore, in one value. Callers compare it with == inside EXPECT_TRUE,
    // which keeps a failure from printing all the patches.
    const auto state = [this] {
        return std::tuple(part<QComboBox>("_printerComboBox")->currentText(), chart().printerName,
                          part<QComboBox>("_testChartSizeComboBox")->currentIndex(), WorkflowModel::getColorSpace(),
                          patches(), chart().hasAtLeastOneMeasuredColor());
    };
    install(all);
    start();
    // The state of a fresh workflow, before any file was loaded. Each start() after a load has to
    // lead back to it.
    const auto own = state();
    // Four files, two printers with and without a reading, each opened with four sets of printers:
    // 16 loads in all.
    for (const auto& [printer, isMeasured] : {std::pair{1, false}, {1, true}, {2, false}, {2, true}}) {
        install(all);
        start();
        choose("_printerComboBox", printer);
        choose("_testChartSizeComboBox", 2);
        if (isMeasured)
            chart().getTestChartPatches()[0].setMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(50, 0, 0));
        const auto saved = state();
        emit window->sgSaveWorkFlow(folder.filePath("saved.pwxf"));
        // Moves both lists away from what was saved. Otherwise a load that did nothing would pass
        // the comparison below.
        choose("_printerComboBox", 0);
        choose("_testChartSizeComboBox", 1);
        for (const Printers& there : {all, others, one, Printers()}) {
            SCOPED_TRACE(testing::Message()
                         << "printer " << printer << ", measured " << isMeasured << ", of " << there.size());
            install(there);
            emit window->sgLoadWorkFlow(folder.filePath("saved.pwxf"));
            EXPECT_TRUE(state() == saved);
            // Entering the page again is a second chance to swap the printer or rebuild the chart,
            // so the state is compared once more.
            window->onWorkflowButtonPressed(WorkflowStep_Measurement);
            window->onWorkflowButtonPressed(WorkflowStep_EasyModePrinterSelect);
            EXPECT_TRUE(state() == saved) << "after a look at the next page";
            // What came from the file belongs to that workflow only and must not become the choice
            // for the next.
            start();
            EXPECT_TRUE(state() == own) << "in a new workflow";
        }
    }
}

TEST_F(EasyPage, APrintedChartFromAFileGetsNoPrinterThatItIsNotFor) {
    start();
    // The chart is put out while there is no printer, so the file holds a chart on paper with an
    // empty printer name.
    pressAndName("_btnSaveAs", folder.filePath("chart.tif"));
    const DeviceColors printed = patches();
    emit window->sgSaveWorkFlow(folder.filePath("saved.pwxf"));
    PrintServer::instance.addQueue("A_Press", PrintServer::RasterCmyk);
    start();
    // Makes sure that the new printer really was in use before the load; otherwise the check for
    // none below would prove nothing.
    ASSERT_EQ(chart().printerName, "A_Press");
    emit window->sgLoadWorkFlow(folder.filePath("saved.pwxf"));
    EXPECT_EQ(part<QComboBox>("_printerComboBox")->currentText(), "No Printer connected");
    choose("_printerComboBox", 0); // which is no printer's name
    EXPECT_EQ(chart().printerName, "");
    EXPECT_EQ(patches(), printed);
    // That the chart is on paper has to come back with the file, since it is what protects the
    // layout.
    EXPECT_TRUE(chart().isOnPaper());
}

TEST_F(EasyPage, OffersThePrintersThatThereAreByNow) {
    // Lists only entries with an underscore. The test queues have one, while an entry such as "No
    // Printer connected" falls out, so an empty string means that no queue is offered.
    const auto names = [&](const char* list) {
        QStringList names;
        for (int row = 0; row < part<QComboBox>(list)->count(); ++row)
            names += part<QComboBox>(list)->itemText(row);
        return names.filter("_").join(' ').toStdString();
    };
    // Sends the focus event straight to the list, which is when it asks for the printers again. No
    // real focus or active window is needed.
    const auto openMenu = [&](const char* menu = "cbColorSpace") {
        QFocusEvent focus(QEvent::FocusIn);
        QApplication::sendEvent(part(menu), &focus);
    };
    start();
    EXPECT_EQ(names("_printerComboBox"), "");
    PrintServer::instance.addQueue("B_Photo", PrintServer::RasterRgb);
    openMenu("_printerComboBox");
    EXPECT_EQ(names("_printerComboBox"), "B_Photo");
    EXPECT_EQ(chart().printerName, "B_Photo");
    PrintServer::instance.addQueue("A_Press", PrintServer::RasterCmyk);
    window->onHomeButtonClicked();
    openMenu();
    // Sorted by name: B_Photo was there first but comes second.
    EXPECT_EQ(names("cbColorSpace"), "A_Press B_Photo");
    start();
    EXPECT_EQ(names("_printerComboBox"), "A_Press B_Photo");
    // A_Press now stands in the first row, yet the choice has to follow the name and not the row.
    EXPECT_EQ(part<QComboBox>("_printerComboBox")->currentText(), "B_Photo");
    PrintServer::instance.removeQueues();
    openMenu();
    EXPECT_EQ(names("cbColorSpace"), "");
}

TEST_F(EasyPage, APrinterThatComesWhileTheMenuIsOpenChangesNoChoice) {
    window->activateWindow();
    // The popup and the key press need a window that is really active, unlike the focus events
    // sent by hand in other tests.
    ASSERT_TRUE(QTest::qWaitForWindowActive(window.get()));
    auto* const menu = part<QComboBox>("cbColorSpace");
    menu->setFocus();
    menu->showPopup();
    // Marks the entry before the queue is added. If the new printer were put into the open list,
    // Return could pick another row than the one marked.
    menu->view()->setCurrentIndex(menu->model()->index(TestChartColorSpace_CMYKPlus1, 0));
    PrintServer::instance.addQueue("A_Press", PrintServer::RasterRgb);
    QTest::keyClick(menu->view(), Qt::Key_Return);
    EXPECT_EQ(menu->currentText(), "CMYK+1 Printer");
    EXPECT_EQ(WorkflowModel::getColorSpace(), TestChartColorSpace_CMYKPlus1);
}

TEST_F(EasyPage, APrintServerThatIsBusyCostsNoChoice) {
    PrintServer::instance.addQueue("A_Press", PrintServer::RasterCmyk);
    auto* const menu = part<QComboBox>("cbColorSpace");
    const auto openMenu = [&] {
        QFocusEvent focus(QEvent::FocusIn);
        QApplication::sendEvent(menu, &focus);
    };
    openMenu();
    choose("cbColorSpace", menu->findText("A_Press"));
    {
        // The server is held up as long as this object lives, that is to the end of the block. The
        // list is opened and used meanwhile and must keep the printer it already knew.
        const auto pause = PrintServer::instance.pause();
        openMenu();
        EXPECT_EQ(menu->currentText(), "A_Press");
        choose("cbColorSpace", menu->findText("A_Press"));
        EXPECT_EQ(WorkflowModel::getColorSpace(), TestChartColorSpace_CMYK);
    }
    // Opened once more after the pause, to see that the choice also survives the next regular
    // answer.
    openMenu();
    EXPECT_EQ(menu->currentText(), "A_Press");
}

TEST_F(EasyPage, TheInstrumentThatCameLastDecidesTheLayout) {
    start();
    const auto shows = [&](const char* name) {
        return waitFor([&] { return text("_deviceLabel").starts_with(name); });
    };
    operate("Sondor", "unplug");
    ASSERT_TRUE(shows("Feedra"));
    // Compares by the order of the enum: the Feedra kinds are those from MeasurementDevice_Feedra
    // on.
    EXPECT_GE(chart().getMeasurementDevice(), MeasurementDevice_Feedra);
    operate("Sondor", "plug");
    ASSERT_TRUE(shows("Sondor"));
    EXPECT_EQ(chart().getMeasurementDevice(), MeasurementDevice_Sondor2);
    // Leaves both instruments unplugged for the tests that follow.
    operate("Sondor", "unplug");
    operate("Feedra", "unplug");
    EXPECT_TRUE(shows("No instrument detected"));
}

// The user says No to every question.
TEST_F(EasyPage, AnInstrumentThatComesDuringThePrintDialogLeavesTheDrawnLayout) {
    PrintServer::instance.addQueue("A_Press", PrintServer::RasterCmyk);
    start();
    for (const char* const instrument : {"Sondor", "Feedra"})
        operate(instrument, "unplug");
    ASSERT_TRUE(waitFor([&] { return text("_deviceLabel").starts_with("No instrument"); }));
    const auto* const reader = CorvaneDevice::DeviceController::sharedDeviceControllerWithName("Feedra");
    const MeasurementDevice drawn = chart().getMeasurementDevice();
    // Has to be queued before the button is pressed: press() returns only when the dialog is
    // closed, and the timer fires inside the dialog's own event loop. The lambda plugs in the
    // instrument, compares the layout and then accepts the dialog, which lets press() go on.
    QTimer::singleShot(0, window.get(), [&] {
        operate("Feedra", "plug");
        EXPECT_TRUE(waitFor([&] { return reader->currentStep() != CorvaneDevice::Step_Offline; }));
        EXPECT_EQ(chart().getMeasurementDevice(), drawn);
        qobject_cast<QPrintDialog*>(QApplication::activeModalWidget())->accept();
    });
    press("_btnPrint");
    EXPECT_TRUE(chart().isOnPaper());
    // The label may name the new instrument, but the chart keeps the layout that was drawn for the
    // sheets.
    EXPECT_EQ(chart().getMeasurementDevice(), drawn);
    EXPECT_TRUE(text("_deviceLabel").starts_with("Feedra")) << text("_deviceLabel");
}

TEST_F(EasyPage, OfSeveralInstrumentsTheUserChoosesHis) {
    for (const char* const instrument : {"Sondor", "Feedra"}) // the last tests have put them away
        operate(instrument, "plug");
    start();
    auto* const page = part("_easyModePrinterSelectView");
    auto* const list = page->findChild<QComboBox*>("deviceTypeComboBox");
    ASSERT_TRUE(waitFor([&] { return list->count() == 2; }));
    // Setting the index from code doesn't emit textActivated, which stands for a choice by the
    // user, so it is emitted by hand. The text is read again afterwards: false means that the page
    // has put the list back.
    const auto chooses = [&](const char* name) {
        list->setCurrentIndex(list->findText(name, Qt::MatchStartsWith));
        emit list->textActivated(list->currentText());
        return list->currentText().startsWith(name);
    };
    // Ends with the Sondor, so that the chart saved below is laid out for it.
    for (const auto& [name, isReader] : {std::pair{"Sondor", false}, {"Feedra", true}, {"Sondor", false}}) {
        EXPECT_TRUE(chooses(name));
        // Looks at the chart on both pages, because entering a page could bring back the
        // instrument that came last.
        for (const eWorkflowStep step : {WorkflowStep_Measurement, WorkflowStep_EasyModePrinterSelect}) {
            window->onWorkflowButtonPressed(step);
            EXPECT_EQ(chart().getMeasurementDevice() >= MeasurementDevice_Feedra, isReader) << name << step;
        }
        EXPECT_TRUE(list->isVisible() && list->currentText().startsWith(name));
    }

    pressAndName("_btnSaveAs", folder.filePath("chart.tif"));
    EXPECT_FALSE(chooses("Feedra")) << "the user would rather keep the sheets";
    EXPECT_EQ(chart().getMeasurementDevice(), MeasurementDevice_Sondor2);

    start();
    operate("Sondor", "unplug");
    // With one instrument left there is nothing to choose: the label takes the place of the list
    // until a second one is back.
    ASSERT_TRUE(waitFor([&] { return list->isHidden(); }));
    EXPECT_TRUE(isShown("_deviceLabel"));
    EXPECT_GE(chart().getMeasurementDevice(), MeasurementDevice_Feedra);
    operate("Sondor", "plug");
    EXPECT_TRUE(waitFor([&] { return list->isVisible(); }));
}

TEST_F(PrinterPagesTest, ANewWorkflowGoesOnWithTheInstrumentOfTheLast) {
    for (const char* const instrument : {"Sondor", "Feedra"})
        operate(instrument, "plug");
    // Starts a new workflow and goes to its chart page, then tells which instrument the chart was
    // made for.
    const auto begin = [&] {
        window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
        window->onWorkflowButtonPressed(WorkflowStep_TestChart);
        return chart().getMeasurementDevice();
    };
    begin();
    // Both must be ready before one is chosen, or a late arrival could change the layout
    // afterwards.
    for (const char* const name : {"Sondor", "Feedra"})
        ASSERT_TRUE(waitFor([&] {
            return CorvaneDevice::DeviceController::sharedDeviceControllerWithName(name)->currentStep() !=
                   CorvaneDevice::Step_Offline;
        }));
    // Two rounds with different instruments, so that at least one differs from what a new workflow
    // would take by itself.
    for (const MeasurementDevice device : {MeasurementDevice_Feedra2, MeasurementDevice_Sondor2}) {
        auto* const list = part("_testChartView")->findChild<QComboBox*>("deviceTypeComboBox");
        list->setCurrentText(MeasurementDevices::getMeasurementDevices()[device]);
        emit list->textActivated(list->currentText());
        EXPECT_EQ(begin(), device);
        // The second new workflow shows that the choice isn't used up by the first.
        EXPECT_EQ(begin(), device);
    }
}

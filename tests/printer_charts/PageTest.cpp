/*
 * Drives the chart page through its real widgets and checks what becomes of the chart behind it.
 * ChartPage shows a page on the model that ChartTest supplies and waits for the simulated
 * instrument, so a test begins with one connected. The tests then pick list entries, move sliders,
 * drop files, answer dialogs, and plug or unplug the instrument, and compare the chart's
 * attributes, the widgets' state and the collected messages. Questions get the reply in answer,
 * which a test sets beforehand. What an instrument does arrives with a delay, so its effects are
 * waited for before they are checked.
 */
#include "Charts.h"
#include "PrintServer.h"
#include "support/SimulatedInstruments.h"

#include "instruments/DeviceController.h"
#include "printer/charts/TestChartView.h"
#include "printer/charts/ui_TestChartForm.h"

#include <QDir>
#include <QDropEvent>
#include <QFileDialog>
#include <QLineEdit>
#include <QMimeData>
#include <QPrintDialog>

namespace {

// Lifts protected members of the view into public reach, so that the tests can read its state and
// call its drop handler directly.
struct Page : TestChartView {
    using TestChartView::_connectedDevices;
    using TestChartView::_previewLabel;
    using TestChartView::dropEvent;
    using TestChartView::TestChartView;
    using TestChartView::ui;
};

class ChartPage : public ChartTest {
protected:
    void SetUp() override {
        QObject::connect(&page, &Page::sgWorkflowStepSetGreen, [this](eWorkflowStep step) { green += step; });
        page.resize(1000, 640);
        page.show();
        // The tests begin by unplugging the instrument or by relying on it, so none may run before
        // the page has noticed it.
        ASSERT_TRUE(waitFor([&] { return !page._connectedDevices.isEmpty(); }));
    }

    // Takes the first entry that starts with the text, so "Feedra" may stand for a longer name.
    // Without a match the index is -1 and the box ends up with no selection.
    static void choose(QComboBox* box, const QString& text) {
        box->setCurrentIndex(box->findText(text, Qt::MatchStartsWith));
        // Qt emits textActivated only for a choice by the user, not for setCurrentIndex(), so the
        // signal is sent by hand. It goes out even if the entry was current before, as when a user
        // picks the same one again.
        emit box->textActivated(box->currentText());
    }
    // The value counts in the unit that the page shows at the moment, so inches once "in" was
    // chosen.
    static void slide(RowanStyleSliderWidget* slider, float value) {
        slider->setData(value);
        slider->notify();
    }
    // Types the names into one file dialog after the other, and then gives up.
    static AtDialog<QFileDialog> typing(QStringList names) {
        // The list sits behind a shared pointer because the lambda isn't mutable and may be
        // copied: the copies then use up the same names.
        return AtDialog<QFileDialog>([left = std::make_shared<QStringList>(names)](QFileDialog& dialog) {
            // A page that asks again after the last name gets a cancelled dialog instead of one
            // that stays open and blocks the test.
            if (left->isEmpty())
                return dialog.reject();
            dialog.findChild<QLineEdit*>("fileNameEdit")->setText(left->takeFirst());
            // QFileDialog declares accept() protected but QDialog has it public. The call is
            // virtual, so the file dialog's own handling of the typed name still runs.
            static_cast<QDialog&>(dialog).accept();
        });
    }
    // Calls the handler without a drag before it. The event holds a mere pointer to the data,
    // which therefore has to live until the handler returns.
    void drop(const QString& path) {
        QMimeData data;
        data.setUrls({QUrl::fromLocalFile(path)});
        QDropEvent event({}, Qt::CopyAction, &data, {}, {});
        page.dropEvent(&event);
    }

    Page page{&model};
    // Bound to the page's form, so it must stay declared after page.
    const Ui::TestChartForm& ui = *page.ui;
    QList<eWorkflowStep> green;
};

// The chart may be printed by then.
TEST_F(ChartPage, LookingAtItAgainChangesNoLayout) {
    choose(ui.deviceTypeComboBox, "Feedra XL");
    choose(ui.paperDimensionUnitsComboBox, "in");
    choose(ui.paperFormatComboBox, "Custom");
    slide(ui._paperWidthSlider, 8.25);
    // 0.333 inches are 8.4582 mm, so a value that went through rounded millimetres and back would
    // show up below.
    slide(ui._patchWidthSlider, 0.333f);
    slide(ui.headerLengthTss, 0.6f);
    const AttributeMap before = chart.getAttributeMap();
    // 8.25 inches times 25.4 are 209.55 mm: the chart keeps millimetres whatever unit is shown.
    EXPECT_EQ(before.value(TestChartInfo::PAGE_WIDTH), "209.55");
    page.hide();
    page.show();
    EXPECT_EQ(chart.getAttributeMap(), before);
    EXPECT_FLOAT_EQ(ui._patchWidthSlider->data(), 0.333f);
    EXPECT_THAT(messages, testing::IsEmpty());
}

// A layout follows the instrument that is plugged in as long as the chart is new. Once it was
// saved and loaded again it may exist on paper, and the same event has to leave it alone.
TEST_F(ChartPage, AnInstrumentThatComesChoosesTheLayout) {
    choose(ui.deviceTypeComboBox, "Gantrel");
    // The instrument is already there from SetUp(), so it has to go before it can come.
    operate("Sondor", "unplug");
    ASSERT_TRUE(waitFor([&] { return page._connectedDevices.isEmpty(); }));
    operate("Sondor", "plug");
    ASSERT_TRUE(waitFor([&] { return ui.deviceTypeComboBox->currentText() == "Sondor 2"; }));

    // Only a chart that nobody can have printed.
    choose(ui.deviceTypeComboBox, "Gantrel");
    ASSERT_TRUE(model.saveTestChart(folder.filePath("printed.txf"), "*.txf"));
    ASSERT_EQ(model.loadTestChartFile(folder.filePath("printed.txf")), TestChartModel::Loaded);
    operate("Sondor", "unplug");
    ASSERT_TRUE(waitFor([&] { return page._connectedDevices.isEmpty(); }));
    operate("Sondor", "plug");
    const auto* const sondor = CorvaneDevice::DeviceController::sharedDeviceControllerWithName("Sondor");
    // Nothing on the page is expected to change, so the wait is for the controller. Without it the
    // check below could pass before the instrument had arrived.
    ASSERT_TRUE(waitFor([&] { return sondor->currentStep() != CorvaneDevice::Step_Offline; }));
    EXPECT_EQ(ui.deviceTypeComboBox->currentText(), "Gantrel");
}

// The layout sent to the printer must be the one drawn when the dialog opened. The cancelled round
// comes first, because after a printed one the chart is on paper and choosing "Gantrel" again
// would raise a question.
TEST_F(ChartPage, AnInstrumentThatComesDuringThePrintDialogLeavesTheDrawnLayout) {
    PrintServer::instance.addQueue("Desk", PrintServer::PostScript);
    const auto* const sondor = CorvaneDevice::DeviceController::sharedDeviceControllerWithName("Sondor");
    for (const bool isPrinted : {false, true}) {
        operate("Sondor", "unplug");
        ASSERT_TRUE(waitFor([&] { return page._connectedDevices.isEmpty(); }));
        choose(ui.deviceTypeComboBox, "Gantrel");
        const AttributeMap drawn = chart.getAttributeMap();
        bool isPlugged = false;
        const AtDialog<QPrintDialog> user([&](QPrintDialog& dialog) {
            // The callback runs repeatedly while the dialog is open, and the exchange lets just
            // the first run plug the instrument in.
            if (!std::exchange(isPlugged, true))
                operate("Sondor", "plug");
            // Leaves the dialog open, so that a later run looks again once the instrument is
            // ready.
            if (sondor->currentStep() == CorvaneDevice::Step_Offline)
                return;
            EXPECT_EQ(chart.getAttributeMap(), drawn);
            isPrinted ? dialog.accept() : dialog.reject();
        });
        ui._btnPrint->click();
        // After a cancelled dialog the layout catches up with the instrument that came meanwhile;
        // after printing it stays as it was drawn.
        EXPECT_EQ(ui.deviceTypeComboBox->currentText(), isPrinted ? "Gantrel" : "Sondor 2");
        EXPECT_EQ(chart.isOnPaper(), isPrinted) << qPrintable(messages.join('\n'));
    }
    PrintServer::instance.removeQueues();
}

TEST_F(ChartPage, SaysWhatBrightenersNeedBeforeTheChartIsPrinted) {
    TestedWorkflow::type = WorkflowType_PrinterProfileOBC;
    // The workflow type is a static that changes without a signal here, so the page is told to
    // look at it again.
    page.onUpdateView();
    EXPECT_TRUE(ui._lightsWarningLabel->isHidden());
    operate("Sondor", "unplug");
    EXPECT_TRUE(waitFor([&] { return ui._lightsWarningLabel->isVisible(); }));
    TestedWorkflow::type = WorkflowType_PrinterProfilePro;
    page.onUpdateView();
    // The instrument is still unplugged, so it is the workflow alone that hides the warning.
    EXPECT_TRUE(ui._lightsWarningLabel->isHidden());
    // Ends with the instrument plugged in, the state that SetUp() waits for.
    operate("Sondor", "plug");
    EXPECT_TRUE(waitFor([&] { return !page._connectedDevices.isEmpty(); }));
}

// Whoever has the sheets is asked before they become useless, once.
TEST_F(ChartPage, AChartOnPaperChangesOnlyWhenTheUserWants) {
    choose(ui.deviceTypeComboBox, "Gantrel 2");
    const QString image = folder.filePath("printed.tif");
    // Each of these is made twice, first refused and then allowed, so it must differ from the
    // layout that the changes before it left behind.
    const std::function<void()> changes[] = {
        [&] { choose(ui.deviceTypeComboBox, "Feedra XL"); },
        [&] { choose(ui.paperFormatComboBox, "A3"); },
        [&] { slide(ui._leftMarginSlider, 20); },
        [&] { slide(ui._patchWidthSlider, 12); },
        [&] { ui._landscapeButton->click(); },
        [&] { ui.singleScan->click(); },
        [&] { ui.patchLayoutDefaultCheckBox->click(); },
    };
    for (const auto& change : changes) {
        // The distance from the start of the array is the index, so a failure with the A3 entry is
        // traced as 1.
        SCOPED_TRACE(&change - changes);
        // Saving images puts the chart on paper. An allowed change takes that back, so it is done
        // anew in each round.
        ASSERT_GT(model.saveTestChartImages(image, TestChartImageFileFormat_TIFF), 0);
        page.onUpdateView();
        const AttributeMap printed = chart.getAttributeMap();
        messages.clear();
        choose(ui.paperFormatComboBox, ui.paperFormatComboBox->currentText()); // a look into the list
        change();
        // One message, not two: choosing the current format again was no change and raised no
        // question.
        EXPECT_EQ(messages.size(), 1);
        EXPECT_EQ(chart.getAttributeMap(), printed);
        answer = QMessageBox::Yes;
        change();
        EXPECT_EQ(messages.size(), 2);
        EXPECT_NE(chart.getAttributeMap(), printed);
        // After the Yes the sheets are given up, so a further change passes without another
        // question.
        slide(ui._topMarginSlider, ui._topMarginSlider->data() + 1);
        EXPECT_EQ(messages.size(), 2);
        answer = QMessageBox::No;
    }

    // By themselves, neither the measuring page nor an instrument change it.
    choose(ui.deviceTypeComboBox, "Gantrel 2");
    ASSERT_GT(model.saveTestChartImages(image, TestChartImageFileFormat_TIFF), 0);
    const int columns = chart.getNumberColumns();
    // Set straight on the chart, as happens outside this page, to see that showing the page again
    // doesn't lay out the chart anew.
    chart.measurementMode = MeasurementMode_SingleScan;
    const auto* const sondor = CorvaneDevice::DeviceController::sharedDeviceControllerWithName("Sondor");
    page.hide();
    operate("Sondor", "unplug");
    ASSERT_TRUE(waitFor([&] { return sondor->currentStep() == CorvaneDevice::Step_Offline; }));
    page.show();
    operate("Sondor", "plug");
    ASSERT_TRUE(waitFor([&] { return sondor->currentStep() != CorvaneDevice::Step_Offline; }));
    EXPECT_EQ(ui.deviceTypeComboBox->currentText(), "Gantrel 2");
    EXPECT_EQ(chart.getNumberColumns(), columns);
}

TEST_F(ChartPage, PatchesGrowToWhatTheInstrumentNeeds) {
    slide(ui._patchWidthSlider, 7);
    choose(ui.deviceTypeComboBox, "Gantrel 2");
    EXPECT_THAT(messages,
                testing::ElementsAre(testing::Truly([](const QString& text) { return text.contains("too small"); })));
    // The 7 asked for was raised to 8, with the single message above to say so.
    EXPECT_NEAR(chart.getPatchSizeWidthValue(), 8, 1e-6);
    ui.spotMode->click();
    EXPECT_FLOAT_EQ(ui._patchWidthSlider->data(), 6);
}

TEST_F(ChartPage, ThePreviewFollowsPaperAndPages) {
    slide(ui._patchWidthSlider, 30);
    // Patches 30 wide need more than one page. With 8 they fit on one, so the page number has to
    // fall back from 2 instead of pointing past the end.
    ui.pageForwardButton->click();
    EXPECT_TRUE(ui._pageLabel->text().startsWith("Page 2 of"));
    slide(ui._patchWidthSlider, 8);
    EXPECT_EQ(ui._pageLabel->text(), "Page 1 of 1");
    ui._portraitButton->click();
    const QSizeF size = page._previewLabel->pixmap(Qt::ReturnByValue).size();
    // The preview has whole pixels, so its proportions meet those of the paper only approximately.
    EXPECT_NEAR(size.width() / size.height(), model.getAbsolutePaperWidth() / model.getAbsolutePaperHeight(), 0.005);
    EXPECT_LT(size.width(), size.height());
}

TEST_F(ChartPage, APageTooSmallEndsInAMessage) {
    slide(ui._topMarginSlider, 100);
    slide(ui._bottomMarginSlider, 100);
    EXPECT_TRUE(page._previewLabel->text().startsWith("No patch fits"));
    ui._btnPrint->click();
    // value(0) gives an empty string if no message came, so the test fails here instead of reading
    // past the list.
    EXPECT_TRUE(messages.value(0).startsWith("Unable to save images to"));
    slide(ui._bottomMarginSlider, 5);
    // A label holds either text or a picture, so a picture means that the message is gone.
    EXPECT_FALSE(page._previewLabel->pixmap(Qt::ReturnByValue).isNull());
}

TEST_F(ChartPage, ABarcodeChartIsSavedBeforeItIsPrinted) {
    choose(ui.deviceTypeComboBox, "Feedra");
    ui.dscaBarCodeEnabledCheckBox->click();
    EXPECT_FALSE(ui._btnPrint->isEnabled());
    // The percent sign and the hash would suffer if the name were used as a format or a URL. The
    // suffix is left out and added on saving, as the file dropped below shows.
    const auto user = typing({folder.filePath("100% #1")});
    page.onSaveButtonPressed(WorkflowStep_TestChart);
    EXPECT_TRUE(ui._btnPrint->isEnabled());

    // The reader would measure another chart by that file.
    chart.getTestChartPatches().swapItemsAt(0, 1);
    page.onUpdateView();
    EXPECT_FALSE(ui._btnPrint->isEnabled());
    // Swapping back is enough to allow printing again: what counts is whether the chart equals the
    // saved one, not whether it was touched.
    chart.getTestChartPatches().swapItemsAt(0, 1);
    page.onUpdateView();
    EXPECT_TRUE(ui._btnPrint->isEnabled());
    answer = QMessageBox::Yes; // the saved chart is to be another
    slide(ui._patchWidthSlider, 12);
    EXPECT_FALSE(ui._btnPrint->isEnabled() || ui._btnSaveAs->isEnabled());
    messages.clear();

    // Another chart of 60 patches takes the place of the saved one, so the 400 counted below can
    // only come from the dropped file.
    start(TestChartColorSpace_CMYK, 60);
    green.clear();
    drop(write("x.txf", "abc"));
    EXPECT_EQ(messages, QStringList{"Cannot load test chart file"});
    // A file that can't be read must not mark a step as done.
    EXPECT_THAT(green, testing::IsEmpty());
    drop(folder.filePath("100% #1.txf"));
    EXPECT_EQ(ui._testChartLabel->text(), "100% #1");
    EXPECT_EQ(chart.getTotalNumberOfPatches(), 400);
    EXPECT_THAT(green, testing::ElementsAre(WorkflowStep_PatchSet, WorkflowStep_TestChart));
    EXPECT_TRUE(ui._btnPrint->isEnabled());
}

TEST_F(ChartPage, ImagesAreOverwrittenOnlyAfterAQuestion) {
    slide(ui._patchWidthSlider, 20);
    const QString old = write("a_2_2.tif", "old");
    // The first name meets an existing second page and the question is answered with No, so the
    // dialog returns and takes the second name.
    const auto user = typing({folder.filePath("a"), folder.filePath("b.PDF")});
    ui._btnSaveAs->click();
    // The existing file is a_2_2.tif, but the question names the file as the user typed it, with
    // the suffix added.
    EXPECT_EQ(messages, QStringList{folder.filePath("a.tif") + " already exists; over-write?"});
    EXPECT_EQ(read(old), "old");
    // The suffix selects the format in capitals too, and keeps its spelling in the page names.
    EXPECT_TRUE(read(folder.filePath("b_2_2.PDF")).startsWith("%PDF"));
}

} // namespace

/*
 * Random clicks are fired at a workflow with a measured but unsaved chart, and a snapshot of the
 * chart is compared before and after each. A click that raised no Yes/No question must leave
 * workflow and snapshot as they were. After a question any outcome is allowed, so the chart is
 * simply set up again.
 */
#include "SharedRecords.h"

#include "printer/measurement/MeasurementWidgetForm.h"

#include <random>

using namespace testing;

namespace {

// Somebody who tries every control, and answers questions now with Yes and now with No.
class Clicking : public SharedRecords, public WithParamInterface<eWorkflowType> {
protected:
    Clicking() {
        // A modal dialog runs its own event loop, in which this timer still fires, so a dialog
        // that a click opens cannot hold up the test.
        _closer.callOnTimeout([] {
            if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget()))
                dialog->reject();
        });
        _closer.start(3);
    }

    // A chart that was printed and measured, in no file.
    void beginAnew() {
        if (ActiveWorkflow::type != GetParam())
            window->selectWorkflow(GetParam(), TestChartColorSpace_CMYK);
        go(WorkflowStep_TestChart);
        go(WorkflowStep_Measurement);
        measure();
        chart().putOnPaper();
        emit window->findChild<MeasurementWidgetForm*>()->sgMeasurementTaken(true);
    }
    auto whatThereIs() const {
        const TestChartInfo& its = chart();
        return std::tuple(readings(its), patches(), int(its.getLayoutMode()), int(its.getPaperFormat()),
                          int(its.getPaperOrientation()), its.getNumberRows(), its.getNumberColumns(),
                          its.getPrintablePageCount(), its.getPrintMarginLeftInCm(), its.getPatchSizeWidthValue());
    }

    std::mt19937 random{11};
    int questions = 0;
    // Boxes without a No button get Ok and are not counted. Otherwise a remainder of 0 means Yes
    // and 1 or 2 mean No, so about one question in three is agreed to.
    const MessageBox::ScopedAnswer undecided{[this](QMessageBox& box) {
        if (!(box.standardButtons() & QMessageBox::No))
            return QMessageBox::Ok;
        ++questions;
        return random() % 3 ? QMessageBox::No : QMessageBox::Yes;
    }};

private:
    QTimer _closer; // of the dialogs with files
};

} // namespace

TEST_P(Clicking, LosesAndChangesNothingThatIsOnPaperWithoutAQuestion) {
    window->selectWorkflow(GetParam(), TestChartColorSpace_CMYK);
    beginAnew();
    for (int clicks = 0; clicks < 100; ++clicks) {
        const auto before = whatThereIs();
        const std::vector<QWidget*> all = controls(*window);
        QWidget* const control = all[random() % all.size()];
        // Put together before the click, which may change the page and its title.
        const std::string name = text("_titleLabel") + ", " + control->objectName().toStdString();
        questions = 0;
        use(control, random());
        if (questions == 0) {
            ASSERT_EQ(ActiveWorkflow::type, GetParam()) << name;
            ASSERT_EQ(whatThereIs(), before) << name;
        } else {
            beginAnew();
        }
    }
}

INSTANTIATE_TEST_SUITE_P(, Clicking,
                         Values(WorkflowType_PrinterProfilePro, WorkflowType_PrinterProfileOBC,
                                WorkflowType_PrinterProfileLinearization));

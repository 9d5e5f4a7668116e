#include "SharedRecords.h"

#include "printer/measurement/MeasurementWidgetForm.h"

#include <random>

using namespace testing;

namespace {

// Somebody who tries every control, and answers questions now with Yes and now with No.
class Clicking : public SharedRecords, public WithParamInterface<eWorkflowType> {
protected:
    Clicking() {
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

    std::vector<QWidget*> controls() const {
        // They make or save something, or end the test.
        const QStringList spared{"createProfileButton", "_btnCreateGrayChart", "_btnCreate",
                                 "_btnPrint",           "_homeButton",         "_iterativeProcessButton"};
        std::vector<QWidget*> all;
        for (QWidget* const control : window->findChildren<QWidget*>())
            if (control->isVisible() && control->isEnabled() && !spared.contains(control->objectName()) &&
                (qobject_cast<QAbstractButton*>(control) || qobject_cast<QComboBox*>(control) ||
                 qobject_cast<RowanStyleSliderWidget*>(control)))
                all.push_back(control);
        return all;
    }
    void use(QWidget* control) {
        if (auto* const button = qobject_cast<QAbstractButton*>(control)) {
            button->click();
        } else if (auto* const list = qobject_cast<QComboBox*>(control); list && list->count() > 0) {
            list->setCurrentIndex(int(random() % list->count()));
            emit list->activated(list->currentIndex());
            emit list->textActivated(list->currentText());
        } else if (auto* const slider = qobject_cast<RowanStyleSliderWidget*>(control)) {
            const float range = slider->upperLimit() - slider->lowerLimit();
            slider->setData(slider->lowerLimit() + range * float(random() % 100) / 100);
            slider->notify();
        }
        QCoreApplication::processEvents();
    }

    std::mt19937 random{11};
    int questions = 0;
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
        const std::vector<QWidget*> all = controls();
        QWidget* const control = all[random() % all.size()];
        const std::string name = text("_titleLabel") + ", " + control->objectName().toStdString();
        questions = 0;
        use(control);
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

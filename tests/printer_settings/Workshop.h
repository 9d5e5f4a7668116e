/*
 * Gives tests a window with a chart, readings computed by Press instead of an instrument, and a
 * way to build profiles from them. The usual order is begin, which picks the workflow and the
 * number of patches, then measure, which writes readings straight into the chart's patches, then
 * build. All helpers work on the same window and services, so what one sets stays for the next
 * until runAgain replaces both.
 */
#pragma once

#include "Press.h"
#include "colour/SpectralColorValue.h"
#include "foundation/WorkflowSettings.h"
#include "printer/measurement/MeasurementModel.h"
#include "printer/settings/PrinterIccProfileView.h"
#include "printer_patchsets/Pages.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkflowView.h"

#include <QLineEdit>

// The window with a chart that a perfect instrument has read, and the hands that go on from there.
class Workshop : public PrinterPagesTest {
protected:
    explicit Workshop(bool isEasy = false)
        : PrinterPagesTest(isEasy) {
        window->showNormal();
        window->resize(1085, 828); // its first size, on a screen that is large enough
    }

    ProfileSettingsInfo& settings() const { return services->printerModels.profileSettings(); }
    OBCInfo& obc() const { return services->printerModels.obc(); }
    // A reference to the live value: copy what is to be compared before the light changes.
    const ViewingIlluminant& light() const { return services->printerModels.lighting().viewingIlluminant; }
    WorkflowView& navigator() const { return *part<WorkflowView>("_workflowFrame"); }
    IccProfileModel& profiles() const { return *provided<PrinterProfilePage>()->profileModel(); }

    // Of the page that is shown: most pages have a title, and several a button to print.
    template<class Part = QWidget>
    Part* control(const char* name) const {
        for (Part* const found : window->findChildren<Part*>(QString::fromLatin1(name))) {
            if (found->isVisible())
                return found;
        }
        // Callers use the result without a null check, so a missing control has to end the test
        // here.
        throw std::runtime_error(std::string("no visible ") + name);
    }
    void chooseText(const char* list, const QString& text) const {
        // Matches the end of an entry, with case, and takes the first that fits: "Optimize Size"
        // also finds an entry with words before it.
        const int index = part<QComboBox>(list)->findText(text, Qt::MatchEndsWith | Qt::MatchCaseSensitive);
        ASSERT_GE(index, 0) << qPrintable(text);
        choose(list, index);
    }
    void go(eWorkflowStep step) const { window->onWorkflowButtonPressed(step); }

    // For whoever wants to look: TW_PICTURES names a folder.
    void photograph(const QString& name) const {
        if (const QString pictures = qEnvironmentVariable("TW_PICTURES"); !pictures.isEmpty()) {
            navigator().onHideIntroWidget();
            QTest::qWait(900);
            window->grab().save(pictures + '/' + name + ".png");
        }
    }

    void runAgain() {
        // The window was built on models that belong to the services, so it goes first. The old
        // services go before new ones are made, so that two never exist side by side.
        window.reset();
        services.reset();
        services = std::make_unique<Program::Services>();
        window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
        window->show();
    }

    void begin(eWorkflowType type, TestChartColorSpace space, int patchCount = 200) const {
        window->selectWorkflow(type, space);
        slide("_numberPatchesTss", float(patchCount));
    }

    // Each patch gets two readings of the same inks: M0 with shine 1 and M2 with shine 0.
    static void read(YKCT::Patch& patch, const Press& press, const Inks& inks) {
        for (const auto& [condition, shine] : {std::pair{IlluminationMode_M0, 1}, {IlluminationMode_M2, 0}})
            patch.addMeasuredColor(condition,
                                   new YKCT::SpectralColorValue(press.spectrum(inks, shine), CalibrationStandard_YKGA));
    }
    // Reading i is made from the inks of patch i, so the order of patches() has to be that of the
    // chart. Calibration and condition are set before finalizeMeasurement. Another press, such as
    // one with a dotGain of 0.2, gives other readings for the same chart.
    void measure(const Press& press = {}) const {
        const DeviceColors inks = patches();
        for (std::size_t i = 0; i < inks.size(); ++i)
            read(chart().getTestChartPatches()[int(i)], press, inks[i]);
        chart().setMeasurementCalibration(CalibrationStandard_YKGA, WorkflowModel::getWorkflowType());
        chart().selectedMeasurementCondition = IlluminationMode_M2;
        MeasurementModel::current().finalizeMeasurement();
    }

    void createGrays() const {
        go(WorkflowStep_OBC);
        press("_btnCreateGrayChart");
        // While the grays are computed the window must refuse to close; the navigator is enabled
        // again when they are done.
        EXPECT_FALSE(window->close());
        EXPECT_TRUE(QTest::qWaitFor([&] { return navigator().isEnabled(); }, patience));
    }

    void startBuild() const {
        static int count = 0;
        go(WorkflowStep_IccProfile);
        auto* const name = control<QLineEdit>("profileNameLineEdit");
        WorkflowSettings::getInstance()->setSaveToUserFodler(true); // whatever another test has chosen
        name->setText(QStringLiteral("Profile %1").arg(++count));
        // setText doesn't emit editingFinished, which a user causes by leaving the field. The
        // counter gives each build in this process a name of its own.
        emit name->editingFinished();
        control<QAbstractButton>("createProfileButton")->click();
        EXPECT_TRUE(profiles().isProfileCreationInProgress());
    }
    // The profile's path; empty when none was saved.
    QString finishBuild() const {
        // EXPECT rather than ASSERT, which can't be used in a function that returns a value. The
        // wait handles events, so the build can report its end.
        EXPECT_TRUE(QTest::qWaitFor([&] { return !profiles().isProfileCreationInProgress(); }, patience));
        EXPECT_TRUE(navigator().isEnabled());
        return profiles().getLastProfileCreatedFileName();
    }
    QString build() const {
        startBuild();
        return finishBuild();
    }
    // The small table sizes stay set for later builds too.
    QString buildSmall() const {
        settings().setAToBTableSize(AtoBTableSize_Small);
        settings().setBToATableSize(BtoATableSize_Small);
        return build();
    }

    static constexpr int patience = 600'000; // ms
};

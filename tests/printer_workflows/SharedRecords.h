/*
 * Gives tests a way to fill the records that workflows share, to operate the controls of a page,
 * and to write the records down as text. A test can call state() before and after some action and
 * compare the two maps, whose keys name what differs. The use() without arguments puts unusual
 * values into the records, while controls() and the other use() work through the widgets. All of
 * it acts on the one window and the services of the fixture, so effects add up within a test.
 */
#pragma once

#include "printer_settings/Workshop.h"

#include "colour/MeasuredColorValue.h"
#include "link/LinkProfileWorkflow.h"
#include "printer/measurement/MeasurePrintChartWorkflow.h"
#include "records/PrinterQAInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "workflow/ResolveMismatchDialog.h"

// Answers the question about readings and profiles for different lights.
class MismatchAcceptor : public QTimer {
public:
    // A modal dialog blocks the code that opened it, but its own event loop still runs timers.
    // Thus the answer comes from a timeout, every 5 milliseconds, and a timeout without such a
    // dialog does nothing.
    MismatchAcceptor() {
        callOnTimeout([] {
            if (auto* const dialog = qobject_cast<ResolveMismatchDialog*>(QApplication::activeModalWidget()))
                dialog->accept();
        });
        start(5);
    }
};

// What workflows share, and might leave behind for each other.
class SharedRecords : public Workshop {
protected:
    // Throws when the workflow isn't active afterwards, because the steps that follow would
    // otherwise work on the former one.
    void start(eWorkflowType type) const {
        window->startWorkflow(type, TestChartColorSpace_CMYK);
        if (ActiveWorkflow::type != type)
            throw std::runtime_error("it doesn't begin");
    }

    // Workflows that only measure have one of their own.
    TestChartInfo& shownChart() const {
        // Null unless such a workflow exists, and then the common chart is the one shown.
        WorkFlow* const workflow = WorkFlow::getMeasurePrintChartInstance();
        return workflow ? workflow->measurementModel()->testChartInfo() : chart();
    }
    // How many there are under each light, and how bright they are on average: files round them.
    static std::string readings(const TestChartInfo& chart) {
        // Sorted by light, so the text doesn't depend on the order in which a patch holds its
        // readings.
        std::map<int, std::pair<int, double>> lights;
        int place = 0;
        for (const YKCT::Patch& patch : chart.getTestChartPatches()) {
            ++place; // so that no two may change places
            for (const auto& reading : patch.measurements())
                if (YKCT::ColorValue* value = nullptr; reading->colorValue(YK_SPECTRAL, value)) {
                    // A reading without a spectrum never gets here and isn't counted. The others
                    // add one of their values times the patch's place: 0.2 and 0.5 on the first
                    // two patches give 0.2 + 1.0 = 1.2, but 0.9 when swapped.
                    auto& [count, sum] = lights[reading->measurementCondition()];
                    ++count;
                    sum += place * value->coordinates().value(16);
                }
        }
        std::string text;
        // Four significant digits absorb the rounding in files. The two readings above, under
        // light 0, become "M0: 2, 1.2 ".
        for (const auto& [light, its] : lights)
            text += QStringLiteral("M%1: %2, %3 ").arg(light).arg(its.first).arg(its.second, 0, 'g', 4).toStdString();
        return text;
    }

    // All that workflows share, by name.
    std::map<std::string, std::string> state() const {
        std::map<std::string, std::string> state;
        // The record's name goes in front of each key, so that equal attributes of two records
        // don't overwrite each other.
        const auto add = [&](const char* record, const AttributeMap& attributes) {
            for (auto each = attributes.begin(); each != attributes.end(); ++each)
                state[std::string(record) + each.key().toStdString()] = each.value().toStdString();
        };
        TestChartInfo& chart = shownChart();
        add("chart ", chart.getAttributeMap());
        add("brighteners ", obc().getAttributeMap());
        add("quality ", services->printerModels.printerQA().getAttributeMap());
        // A hash keeps the text short when maps are printed. It is fit for comparing within one
        // run only, as std::hash promises nothing beyond that.
        state["patches"] =
            std::to_string(std::hash<std::string>()(testing::PrintToString(valuesOf(chart.getTestChartPatches()))));
        if (ActiveWorkflow::type != WorkflowType_MeasureChart) // which generates none
            state["patches are brought"] = std::to_string(chart.arePatchesBrought());
        state["readings"] = readings(chart);
        state["standards"] = testing::PrintToString(std::pair(chart.measurementCalibration, chart.anchorCalibration));
        add("settings ", settings().getAttributeMap());
        state["saturation"] = std::to_string(settings().getSaturation());
        state["ink limit"] = std::to_string(settings().getInkLimit());
        state["black"] = settings().buildBlackCoordinatesString().toStdString();
        state["embeds readings"] = std::to_string(settings().isCxfDataEnabled());
        state["light"] = services->printerModels.lighting().buildViewingIlluminantString().toStdString();
        // The cast gives null in other workflows, whose maps then have no link entries at all.
        if (const auto* const link = dynamic_cast<LinkProfileWorkflow*>(WorkFlow::getInstance())) {
            AttributeMap attributes;
            const LinkProfileInfo& info = const_cast<LinkProfileWorkflow*>(link)->info();
            info.getAttributeMap(attributes);
            info.getWorkFlowDataAttributeMap(attributes);
            add("link ", attributes);
        }
        return state;
    }

    // --- What a user can operate

    static std::vector<QWidget*> controls(const QWidget& part) {
        // They make or save something, or end the test.
        const QStringList spared{"createProfileButton", "_btnCreateGrayChart", "_btnCreate",
                                 "_btnPrint",           "_homeButton",         "_iterativeProcessButton"};
        std::vector<QWidget*> all;
        // Searches at all depths. Hidden and disabled controls are left out, since a user couldn't
        // reach them at this moment, so the list holds only until the page changes. The widgets
        // still belong to their parents.
        for (QWidget* const control : part.findChildren<QWidget*>())
            if (control->isVisible() && control->isEnabled() && !spared.contains(control->objectName()) &&
                (qobject_cast<QAbstractButton*>(control) || qobject_cast<QComboBox*>(control) ||
                 qobject_cast<RowanStyleSliderWidget*>(control)))
                all.push_back(control);
        return all;
    }
    // Any number will do as a choice, because it is wrapped to what the control offers. An empty
    // list and widgets of other kinds are left alone.
    static void use(QWidget* control, unsigned choice) {
        if (auto* const button = qobject_cast<QAbstractButton*>(control)) {
            button->click();
        } else if (auto* const list = qobject_cast<QComboBox*>(control); list && list->count() > 0) {
            // With three entries a choice of 7 selects entry 1.
            list->setCurrentIndex(int(choice % list->count()));
            // Qt emits these two signals only when a user chooses, not for setCurrentIndex, so
            // slots connected to them would miss the change.
            emit list->activated(list->currentIndex());
            emit list->textActivated(list->currentText());
        } else if (auto* const slider = qobject_cast<RowanStyleSliderWidget*>(control)) {
            const float range = slider->upperLimit() - slider->lowerLimit();
            // A choice of 250 counts as 50 and lands halfway, at 40 between limits of 20 and 60.
            // The upper limit itself is never reached, as the wrapped choice ends at 99.
            slider->setData(slider->lowerLimit() + range * float(choice % 100) / 100);
            slider->notify();
        }
        // Lets queued slots and events take effect before the next control is used.
        QCoreApplication::processEvents();
    }

    // Whatever a user can leave behind.
    void use() const {
        TestChartInfo& its = chart();
        // Replaces the options as a whole: those not named here fall back to their defaults, and
        // only the colour space is carried over. It comes before the setters, so it can't undo
        // them.
        static_cast<TestChartOptions&>(its) = {.colorSpace = its.colorSpace,
                                               .darkLightRatio = 80,
                                               .lowTestChartResolution = true,
                                               .measurementPerPatch = 3,
                                               .measurementMode = MeasurementMode_SingleSpot,
                                               .printerName = "Last printer",
                                               .paper = "Last paper",
                                               .usePatchSettingDefaults = false,
                                               .useLegacyTestChart = true,
                                               .image = RememberedFile("last.jpg")};
        its.rowsPerPage = {3, 4};
        its.setPaperFormat(PaperFormat_A3);
        its.setPrintMarginLeft(33);
        its.setMeasurementDevice(MeasurementDevice_Gantrel2);
        its.setBarCodeEnabled(true);
        its.setInkLimit(222);
        // Turned round instead of set, so that it differs from whatever it was.
        its.setScramblePatches(!its.getScramblePatches());
        its.setLinearMeasurements("Ramps", "5be1");
        obc().setGlossLevel(GlossLevel_Matte);
        settings().setSaturation(12);
        settings().setBlackStart(5);
        settings().setCxfDataEnabled(false);
        services->printerModels.printerQA().referenceFileName = "last.mxf";
        services->printerModels.lighting().reset(YK_ILLUMINANT_A);
    }
};

/*
 * Sets up the program that the display option tests run in and gives them helpers to work a page
 * as a user would. Static objects install a simulated instrument and register the application
 * environment before main runs. A test then begins a workflow with clean settings, fills the
 * patches with computed readings, and compares texts or documents as lists of lines.
 */
#include "Program.h"

#include "colour/XYZColorValue.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplaySelector.h"
#include "support/ApplicationSetup.h"
#include "support/SimulatedInstruments.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"

#include <QApplication>
#include <QDropEvent>
#include <QFile>
#include <QRegularExpression>
#include <QUrl>
#include <algorithm>
#include <cmath>

namespace {

// Answers from the shared DisplaySelector, so a test that changes the display list there changes
// what is reported here too.
struct Bridge : PlainRooms {
    QList<DisplayInfo> displays() const override { return DisplaySelector::getInstance()->getDisplayList(); }
    int currentDisplayIndex() const override { return DisplaySelector::getInstance()->getCurrentDisplayIndex(); }
    WorkFlow* makeWorkFlow(WorkflowClass which, eWorkflowType type) const override {
        // release() gives up ownership, so the caller has to delete the workflow.
        return WorkFlow::make(which, type).release();
    }
};

// Within a file, static objects are built from top to bottom, so the instrument is there before
// the environment is created. GoogleTest owns the environment and deletes it.
const auto* const monitor = SimulatedInstruments::install("[lucern3]\nSerial=4000001\n[Monitor]\n");
const auto* const program = testing::AddGlobalTestEnvironment(new ApplicationSetup<Bridge>);

} // namespace

DisplayWorkflowTest::~DisplayWorkflowTest() {
    WorkFlow::end();
}

// The settings objects are shared and outlive a test, so they are emptied before the options are
// reset. Whatever a test had set in the options is lost here.
void DisplayWorkflowTest::begin(eWorkflowType type) {
    WorkFlow::newWorkFlow(type);
    WorkflowModel::setWorkflowType(type, TestChartColorSpace_Unset);
    // Nothing from earlier tests
    ChromaforgeSettings::getInstance()->clear();
    WorkflowSettings* const settings = WorkflowSettings::getInstance();
    settings->setLuminanceSourceSelected(-1);
    settings->setLuminanceTypeSelected(-1);
    settings->setLuminanceValueSelected(-1);
    options.reset(type);
}

// Gives one line for each visible widget. A property that a widget lacks adds an empty string, so
// the lines can be searched with a plain filter. The page must be shown, since children of a
// hidden one are not visible.
QStringList textsOn(const QWidget& page) {
    QStringList texts;
    for (const QWidget* const widget : page.findChildren<QWidget*>()) {
        if (widget->isVisible())
            texts += QStringList{widget->objectName(), widget->property("text").toString(),
                                 widget->property("currentText").toString(), widget->property("checked").toString()}
                         .join(' ');
    }
    return texts;
}

QStringList linesOf(const QString& document) {
    QFile file(document);
    EXPECT_TRUE(file.open(QFile::ReadOnly));
    // A document without line breaks would be a single line, so neighbouring tags are parted:
    // <a><b/></a> becomes three lines. The creation date differs from run to run and is left out.
    QStringList lines = QString(file.readAll()).replace("><", ">\n<").split('\n');
    lines.erase(
        std::remove_if(lines.begin(), lines.end(), [](const QString& line) { return line.contains("CreationDate"); }),
        lines.end());
    return lines;
}

QStringList difference(QStringList former, QStringList present) {
    // Goes through a copy because present shrinks meanwhile. One occurrence is removed for each
    // match, so duplicates count: a, a, b against a, c gives "- a", "- b" and "+ c".
    for (const QString& line : QStringList(present))
        if (former.removeOne(line))
            present.removeOne(line);
    return former.replaceInStrings(QRegularExpression("^"), "- ") +
           present.replaceInStrings(QRegularExpression("^"), "+ ");
}

void choose(QComboBox* combo, const QString& text) {
    const int index = combo->findText(text);
    ASSERT_GE(index, 0) << text.toStdString();
    combo->setCurrentIndex(index);
    // setCurrentIndex does not emit activated, so slots that wait for a user's choice would not
    // run without this.
    emit combo->activated(index);
}

void drop(QWidget& page, const std::function<void(QMimeData&)>& fill) {
    QMimeData data;
    fill(data);
    QDragEnterEvent enter({5, 5}, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(&page, &enter);
    // Qt sends a drop only to a widget that accepted the drag, so a page that refuses it ends the
    // helper here.
    ASSERT_TRUE(enter.isAccepted());
    QDropEvent event({5, 5}, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(&page, &event);
}

void drop(QWidget& page, const QString& address) {
    drop(page, [&address](QMimeData& data) { data.setUrls({QUrl(address)}); });
}

void measure(DisplayMeasurementInfo& measurements) {
    constexpr double primaries[3][3] = {{49.5, 25.5, 2.3}, {42.9, 85.8, 14.3}, {21.7, 8.7, 114.0}};
    for (const eDisplayPatchType type : {DisplayPatchType_Default, DisplayPatchType_Optimization}) {
        for (YKCT::Patch& patch : measurements.getDisplayPatches(type)) {
            YKCT::ColorValue* rgb = nullptr;
            ASSERT_TRUE(patch.targetColor(YK_RGB, rgb));
            // Starts from a small black level, so unlit patches are not zero. Each channel adds
            // its primary times (drive / 255) to the power of 2.2: white reaches a luminance of
            // 25.5 + 85.8 + 8.7 + 0.2 = 120.2.
            double xyz[3] = {0.2, 0.2, 0.25};
            for (int channel = 0; channel < 3; ++channel)
                for (int i = 0; i < 3; ++i)
                    xyz[i] += primaries[channel][i] * std::pow(rgb->coordinates()[channel] / 255.0, 2.2);
            patch.addMeasuredColor(IlluminationMode_Emissive, new YKCT::XYZColorValue(xyz[0], xyz[1], xyz[2]));
        }
    }
}

/*
 * Gives the chart tests a fixture with an engine wrapper, a chart and a model that share one
 * state. The constructor fills the chart with 400 CMYK patches, and a test calls start again for
 * another colour space or count. Message boxes are answered without a user and their texts kept in
 * messages.
 */
#pragma once

#include "foundation/MessageBox.h"
#include "printer/charts/TestChartModel.h"
#include "support/TestedWorkflow.h"

#include <QApplication>
#include <QTemporaryDir>
#include <QTimer>
#include <gmock/gmock.h>

// A chart of the engine's patches in a printer workflow. Messages are collected and answered with No or OK,
// unless the test says otherwise.
class ChartTest : public testing::Test {
protected:
    ChartTest() { start(TestChartColorSpace_CMYK, 400); }

    // The workflow is set first, since the model is told to take it up at the end. A failed
    // assertion leaves only this function, not the test.
    void start(TestChartColorSpace space, int patches) {
        TestedWorkflow::type = WorkflowType_PrinterProfilePro;
        TestedWorkflow::colorSpace = space;
        chart.reset();
        chart.colorSpace = space;
        // Relies on the variable chart types following in the same order as the colour spaces.
        chart.setTestChartType(TestChartType(TestChartType_RGBVariable + int(space)));
        ASSERT_EQ(wrapper.generatePatchSet(chart.getTestChartType(), 50, patches, &chart), patches);
        model.setWorkflowType();
    }

    QString write(const QString& name, const QByteArray& content) const {
        QFile file(folder.filePath(name));
        file.open(QFile::WriteOnly);
        file.write(content);
        return file.fileName();
    }
    // A file that cannot be opened reads like an empty one.
    static QByteArray read(const QString& path) {
        QFile file(path);
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }

    const QTemporaryDir folder;
    TestChartWrapper wrapper;
    TestChartInfo chart;
    // Refers to wrapper and chart, so it must be declared after them.
    TestChartModel model{&wrapper, chart};
    QStringList messages;
    // Looked up when a box appears, so a test may change it at any time. Boxes without a No button
    // get OK.
    QMessageBox::StandardButton answer = QMessageBox::No;

private:
    const MessageBox::ScopedAnswer _answers{[this](QMessageBox& box) {
        messages += box.text();
        return box.standardButtons() & QMessageBox::No ? answer : QMessageBox::Ok;
    }};
};

// The user at the modal dialogs of one kind, for as long as this lives.
template<class Dialog>
class AtDialog {
public:
    explicit AtDialog(std::function<void(Dialog&)> act) {
        QObject::connect(&_timer, &QTimer::timeout, [act] {
            if (auto* dialog = qobject_cast<Dialog*>(QApplication::activeModalWidget()))
                act(*dialog);
        });
        // A modal dialog runs its own event loop, in which the timer goes on firing. act is called
        // again every millisecond until it closes the dialog.
        _timer.start(1);
    }

private:
    QTimer _timer;
};

inline QVector<double> targetOf(const YKCT::Patch& patch) {
    YKCT::ColorValue* target = nullptr;
    return patch.targetColor(target) ? target->coordinates() : QVector<double>();
}

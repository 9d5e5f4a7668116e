#pragma once

#include "engine/Fixtures.h"
#include "foundation/MessageBox.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "vocabulary/WorkflowEnums.h"
#include "workflow/UnsavedWorkKeeper.h"

#include <QComboBox>
#include <QMimeData>
#include <QStringList>
#include <QWidget>
#include <functional>
#include <gtest/gtest.h>

// A display workflow as it begins, over the program's options. Nobody sees its messages: they are in a list.
class DisplayWorkflowTest : public testing::Test {
protected:
    explicit DisplayWorkflowTest(eWorkflowType type = WorkflowType_DisplayProfile) { begin(type); }
    ~DisplayWorkflowTest() override;

    void begin(eWorkflowType type);

    template<class Widget>
    static Widget* find(const QWidget& page, const char* name) {
        auto* const widget = page.findChild<Widget*>(name);
        EXPECT_TRUE(widget) << name;
        return widget;
    }

    QStringList messages;
    QMessageBox::StandardButton answer = QMessageBox::Ok;

    DisplayProfileOptionsInfo& options = *DisplayProfileOptionsInfo::getInstance();
    DisplayMeasurementInfo measurements;

private:
    MessageBox::ScopedAnswer _answers{[this](QMessageBox& box) {
        messages += box.text();
        return answer;
    }};
};

// The steps that a page marks as done or not, in order
class StepMarks : public QList<QPair<eWorkflowStep, bool>> {
public:
    template<class Page>
    explicit StepMarks(const Page& page) {
        QObject::connect(&page, &Page::sgWorkflowStepSetGreen, &_receiver,
                         [this](eWorkflowStep step, bool isDone) { append({step, isDone}); });
    }

private:
    QObject _receiver;
};

// A user with measurements that are in no file, who doesn't want to lose them
class KeepsWork : public UnsavedWorkKeeper {
public:
    bool mayLoseUnsavedWork() override { return ++timesAsked, false; }

    int timesAsked = 0;

private:
    const Provision<UnsavedWorkKeeper> _provision{*this};
};

// All that can be read on a page, and what is checked
QStringList textsOn(const QWidget& page);
QStringList linesOf(const QString& document); // but for its date
QStringList difference(QStringList former, QStringList present);

// As a user picks an entry
void choose(QComboBox* combo, const QString& text);

// As the window system delivers it
void drop(QWidget& page, const std::function<void(QMimeData&)>& fill);
void drop(QWidget& page, const QString& address);

// Every patch of the first two sets, as a display of gamma 2.2 shows them
void measure(DisplayMeasurementInfo& measurements);

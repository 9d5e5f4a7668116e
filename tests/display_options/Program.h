#pragma once

#include "foundation/WorkflowEnums.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "widgets/MessageBox.h"

#include <QComboBox>
#include <QStringList>
#include <QWidget>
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

// As a user picks an entry
void choose(QComboBox* combo, const QString& text);

// Every patch of the first two sets, as a display of gamma 2.2 shows them
void measure(DisplayMeasurementInfo& measurements);

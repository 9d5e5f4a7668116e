/*
 * Drives the options dialog through its own buttons and checks that adding or removing a client
 * changes both the chosen name and, on removal, the list kept in the settings.
 */
#include "analysis/IDEAllianceOptionsDialog.h"
#include "foundation/WorkflowSettings.h"

#include <QApplication>
#include <QComboBox>
#include <QDate>
#include <QInputDialog>
#include <QPushButton>
#include <QTimer>
#include <gtest/gtest.h>

TEST(JobOptions, NamesAreKeptAndTheChosenOneIsTheJobs) {
    WorkflowSettings& settings = *WorkflowSettings::getInstance();
    settings.setClientNames({"First", "Second"});
    IDEAllianceOptionsDialog dialog({}, nullptr);
    EXPECT_EQ(dialog.options().client, "First");
    EXPECT_EQ(dialog.options().printedOn, QDate::currentDate().toString());
    EXPECT_FALSE(dialog.findChild<QPushButton*>("btnBrandMinus")->isEnabled());

    // The click below returns only after the modal prompt is closed, so the answer is queued
    // beforehand and runs in the prompt's own event loop.
    QTimer::singleShot(0, [] {
        auto* const prompt = qobject_cast<QInputDialog*>(QApplication::activeModalWidget());
        prompt->setTextValue("Third");
        prompt->accept();
    });
    dialog.findChild<QPushButton*>("btnClientPlus")->click();
    EXPECT_EQ(dialog.options().client, "Third");

    dialog.findChild<QComboBox*>("cbClient")->setCurrentText("First");
    dialog.findChild<QPushButton*>("btnClientMinus")->click();
    EXPECT_EQ(settings.getClientNames(), (QStringList{"Second", "Third"}));
    EXPECT_EQ(dialog.options().client, "Second");
}

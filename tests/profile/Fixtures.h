/*
 * Prepares folders, settings and a small model for each test of profiles, and collects what
 * message boxes say. Files are written and read through the fixture, so that tests can compare
 * contents.
 */
#pragma once

#include "SmallPage.h"
#include "support/TestedWorkflow.h"

#include "foundation/Delay.h"
#include "foundation/MessageBox.h"
#include "foundation/WorkflowSettings.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <gmock/gmock.h>

// Googletest finds this by the argument's type, so it must stay in QString's namespace.
inline void PrintTo(const QString& text, std::ostream* out) {
    *out << '"' << text.toStdString() << '"';
}

// Presses the button in every message box and keeps what the boxes said.
class Messages {
public:
    explicit Messages(MessageBox::Button button = QMessageBox::Ok)
        : _answer([this, button](QMessageBox& box) {
            _texts += box.text();
            return button;
        }) {}

    // Empties the list, so each call returns only what was said since the last one.
    QStringList take() { return std::exchange(_texts, {}); }

private:
    // Must be declared before the answer, whose callback writes to it.
    QStringList _texts;
    const MessageBox::ScopedAnswer _answer;
};

// Profiles of the user are chosen, those of the machine aren't. The machine's folder is a temporary one.
class ProfileTest : public testing::Test {
    const QTemporaryDir _machine;

protected:
    ProfileTest() {
        // The members below, the model included, are already constructed at this point.
        qputenv("XDG_DATA_DIRS", _machine.path().toUtf8());
        QDir(_machine.path()).mkpath("color/icc");
        QDir(userFolder).removeRecursively();
        QDir().mkpath(userFolder);
        TestedWorkflow::type = WorkflowType_PrinterProfilePro;
        WorkflowSettings::getInstance()->setSaveToUserFodler(true);
        WorkflowSettings::getInstance()->setSaveToSystemFodler(false);
    }

    // A failed assertion leaves only this function, and the test goes on.
    static void write(const QString& path, const QByteArray& content) {
        QFile file(path);
        ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write(content) == content.size()) << path.toStdString();
    }
    static QByteArray read(const QString& path) {
        QFile file(path);
        // Makes a missing file differ from an empty one.
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray("no file");
    }

    const QString userFolder = WorkspaceUtilities::getUserProfilePath();
    const QString machineFolder = _machine.path() + "/color/icc/";
    SmallModel model;
    const Delay::ScopedScale hurry{0}; // between the beeps
};

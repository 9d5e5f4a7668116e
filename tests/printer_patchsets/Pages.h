/*
 * Drives the printer pages the way a user would: the helpers find widgets by object name, set them
 * and send the signals that a real hand would cause, while chart() and patches() read the outcome
 * from the services' model. File dialogs are answered by a timer that must be set before the
 * button is pressed. Message boxes are answered by a handler that lives as long as the fixture and
 * notes the texts for the tests to compare.
 */
#pragma once

#include "colour/ColorValue.h"
#include "foundation/MessageBox.h"
#include "shell/Window.h"
#include "widgets/RowanStyleSliderWidget.h"
#include "workflow/ModelFactory.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QFileDialog>
#include <QTemporaryDir>
#include <QTimer>

using DeviceColors = std::vector<QVector<double>>;

inline DeviceColors valuesOf(const QList<YKCT::Patch>& patches) {
    DeviceColors values;
    // A patch without a target colour is left out, so the result can be shorter than the list and
    // its positions shift.
    for (const YKCT::Patch& patch : patches)
        if (YKCT::ColorValue* target = nullptr; patch.targetColor(target))
            values.push_back(target->coordinates());
    return values;
}

// The window of the general edition, and a user who confirms every message but keeps no copies of files.
class PrinterPagesTest : public WindowTest {
protected:
    using WindowTest::WindowTest;

    TestChartInfo& chart() const { return services->printerModels.testChart(); }
    DeviceColors patches() const { return valuesOf(chart().getTestChartPatches()); }

    void slide(const char* name, float value) const {
        part<RowanStyleSliderWidget>(name)->setData(value);
        part<RowanStyleSliderWidget>(name)->notify();
    }
    void press(const char* button) const { part<QAbstractButton>(button)->click(); }
    void choose(const char* name, int index) const {
        auto* const list = part<QComboBox>(name);
        // Setting the index in code makes Qt emit currentIndexChanged at most; activated and
        // textActivated belong to a user's choice, so they are emitted by hand, also for the entry
        // already chosen.
        list->setCurrentIndex(index);
        emit list->activated(index);
        emit list->textActivated(list->currentText());
    }

    QString write(const QString& name, const QByteArray& content) const {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QFile::WriteOnly) && file.write(content) == content.size());
        return file.fileName();
    }
    // In the dialog that comes next.
    void nameFile(const QString& path, const QString& filterWord = {}) const {
        QTimer::singleShot(0, window.get(), [=] {
            auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            dialog->selectNameFilter(dialog->nameFilters().filter(filterWord).value(0));
            dialog->findChild<QWidget*>("fileNameEdit")->setProperty("text", path);
            // accept() is protected in QFileDialog but public in QDialog.
            static_cast<QDialog*>(dialog)->accept();
        });
    }
    // Presses a button that asks for a file.
    void pressAndName(const char* button, const QString& path, const QString& filterWord = {}) const {
        nameFile(path, filterWord);
        press(button);
    }

    const QTemporaryDir folder;
    std::vector<std::string> messages;
    const MessageBox::ScopedAnswer user{[this](QMessageBox& box) {
        // Questions are declined and leave no trace in messages.
        if (box.standardButtons() & QMessageBox::No)
            return QMessageBox::No;
        messages.push_back(box.text().toStdString());
        return QMessageBox::Ok;
    }};
};

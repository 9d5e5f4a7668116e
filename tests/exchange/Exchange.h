/*
 * Gives tests that read and write chart files a place to work and a user who needs no screen. A
 * test writes bytes into a temporary folder and loads them, which fills loaded and header; dialogs
 * on the way land in the handler set by the constructor and are counted there. Models serves as
 * the application's document models and records what documents set on it. The free functions build
 * CGATS text and turn places and numbers into values that gtest can compare.
 */
#pragma once

#include "engine/Fixtures.h"
#include "files/Charts.h"

#include "engine/CxfWrapper.h"
#include "files/DocumentModels.h"
#include "files/cgats/CGATSFile.h"
#include "foundation/MessageBox.h"
#include "records/TestChartInfo.h"
#include "widgets/SelectMeasurementConditionDialog.h"

#include <gmock/gmock.h>

// A folder for files, and a user who says M1 when asked for the condition and accepts whatever else is proposed.
class Exchange : public testing::Test {
protected:
    Exchange() {
        CxfWrapper::runDialog = [this](QDialog& dialog) {
            if (auto* const question = qobject_cast<SelectMeasurementConditionDialog*>(&dialog)) {
                ++conditionQuestions;
                question->selectedCondition = IlluminationMode_M1;
                return int(QDialog::Accepted);
            }
            ++otherQuestions;
            return answer(dialog);
        };
    }
    // The handler holds a pointer to this fixture, so it must be gone before the fixture is.
    ~Exchange() override { CxfWrapper::runDialog = _runDialog; }

    // Writing again under the same name replaces the earlier file, so a returned path is good
    // until the next write to it. The data reaches the disk when file goes out of scope.
    QString write(const QByteArray& content, const QString& name = "file.txt") const {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QFile::WriteOnly));
        file.write(content);
        return file.fileName();
    }

    static QByteArray contentOf(const QString& path) {
        QFile file(path);
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }

    // As the pages do it.
    CGATSLoadResult load(const QString& path) {
        CGATSOptionsInfo options;
        return CGATSFile::readFactory(path, &options)->load(path, &loaded, &header);
    }
    CGATSLoadResult loadText(const QByteArray& content) { return load(write(content)); }
    const YKCT::Patch& patch(int index) { return loaded.getTestChartPatches().at(index); }

    // What the main log got since the last call.
    std::string logged() { return _log.takeLines().join('\n').toStdString(); }

    const CurrentWorkflow workflow{WorkflowType_PrinterProfilePro};
    const QTemporaryDir folder;
    TestChartInfo loaded;
    CGATSHeaderInfo header;
    int conditionQuestions = 0;
    int otherQuestions = 0;
    std::function<int(QDialog&)> answer = [](QDialog&) { return QDialog::Accepted; };
    const MessageBox::ScopedAnswer messages{QMessageBox::Ok};

private:
    // Copied before the constructor body runs, because member initialisers come first. At that
    // moment runDialog is still the previous handler, which the destructor puts back.
    const std::function<int(QDialog&)> _runDialog = CxfWrapper::runDialog;
    LogFile _log;
};

// The models that documents reach for.
struct Models : WorkflowDocumentModel, MeasurementDocumentModel, ReferenceDocumentModel {
    bool saveCustomAttributes(AttributeMap&) override { return true; }
    bool getCustomAttributes(AttributeMap&) override { return true; }
    void updateFromAttributeMap(const AttributeMap&) override {}
    TestChartInfo* blankChart() override { return nullptr; }
    void setColorSpace(TestChartColorSpace space) override { colorSpace = space; }
    void setAnchorCondition(eIlluminationMode condition) override { conditions = {condition}; }
    TestChartInfo& testChartInfo() override { return chart; }
    TestChartInfo& referenceChart() override { return reference; }
    void selectReportConditions(eIlluminationMode a, eIlluminationMode b) override { conditions = {a, b}; }

    TestChartInfo chart, reference;
    TestChartColorSpace colorSpace = TestChartColorSpace_Unset;
    // One entry after setAnchorCondition, two after selectReportConditions; each call replaces the
    // list.
    std::vector<eIlluminationMode> conditions;
    const Provision<WorkflowDocumentModel> asWorkflow{*this};
    const Provision<MeasurementDocumentModel> asMeasurement{*this};
};

using Place = std::tuple<int, int, int>; // page, row, column

inline Place placeOf(const YKCT::Patch& patch) {
    return {patch.location().page, patch.location().row, patch.location().column};
}

inline Place gridOf(const TestChartInfo& chart) {
    return {chart.getPrintablePageCount(), chart.getNumberRows(), chart.getNumberColumns()};
}

// The numbers are copied into a vector, so a temporary may be passed. The tolerance is absolute
// and applies to each number, and a different count fails too.
inline auto isNear(const Numbers& expected, double tolerance) {
    return testing::Pointwise(testing::DoubleNear(tolerance), std::vector(expected.begin(), expected.end()));
}

// Keywords, then a table whose counts are right.
inline QByteArray cgats(const QByteArray& keywords, const QByteArray& fields, const QByteArrayList& lines) {
    // Spaces in the simplified field list plus one: SAMPLE_ID XYZ_X XYZ_Y XYZ_Z has three, which
    // gives 4. The number of entries becomes the number of sets, so an entry has to hold exactly
    // one set.
    return keywords + "\nNUMBER_OF_FIELDS " + QByteArray::number(fields.simplified().count(' ') + 1) +
           "\nBEGIN_DATA_FORMAT\n" + fields + "\nEND_DATA_FORMAT\nNUMBER_OF_SETS " + QByteArray::number(lines.size()) +
           "\nBEGIN_DATA\n" + lines.join('\n') + "\nEND_DATA\n";
}

inline QByteArray spectralFields(int first, int last) {
    QByteArray names;
    for (int nm = first; nm <= last; nm += 10)
        names += " SPECTRAL_" + QByteArray::number(nm);
    return names;
}

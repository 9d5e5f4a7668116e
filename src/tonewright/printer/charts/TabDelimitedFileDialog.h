#pragma once

#include "printer/charts/TabDelimitedFile.h"

#include <QDialog>

#include <memory>

class TestChartInfo;

namespace Ui {
class TabDelimitedFileForm;
}

// Loads or saves one tab-delimited file for a chart, and asks the user what the file doesn't say or needn't hold.
class TabDelimitedFileDialog : public QDialog {
    Q_OBJECT

public:
    enum LoadResult { Loaded = 0, NotLoaded = 2 };

    TabDelimitedFileDialog(TestChartInfo& chart, const TabDelimitedInfo& options, QWidget* parent = nullptr);
    ~TabDelimitedFileDialog() override;

    // The inks are those of the second argument. A file that isn't loaded changes nothing.
    LoadResult loadTabDelimitedFile(const QString& path, const TestChartInfo& inksOf, bool askForCondition);
    // True also when the user gives up, which sets isGivenUp.
    bool saveTabDelimitedFile(const QString& path, bool* isGivenUp = nullptr);

private:
    const std::unique_ptr<Ui::TabDelimitedFileForm> ui;
    TestChartInfo& _chart;
    TabDelimitedInfo _options;
};

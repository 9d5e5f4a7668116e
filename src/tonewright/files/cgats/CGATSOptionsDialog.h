#pragma once

#include "files/cgats/CGATSOptionsInfo.h"

#include <QDialog>

#include <memory>

class TestChartInfo;

namespace Ui {
class CGATSOptionsForm;
}

// The choices of a custom CGATS export, as far as the chart's first patch can supply them. The choices about density
// go into the settings at once, and generated targets into the chart, however the dialog ends.
class CGATSOptionsDialog : public QDialog {
    Q_OBJECT

public:
    CGATSOptionsDialog(TestChartInfo& chart, const CGATSOptionsInfo& options, QWidget* parent = nullptr);
    ~CGATSOptionsDialog() override;

    // Gives each patch the device values that the profile has for its measured colour; none when one of them fails.
    bool generateTargetColors(const QString& profile);

    CGATSOptionsInfo options; // as the user leaves them

private:
    void offerWhatThePatchesHave();
    void populateDataSetBox();
    void applyOptions();
    void populateDensityBox();
    void populateIlluminantBox();
    void setTargetColorSpaceLabel();

    const std::unique_ptr<Ui::CGATSOptionsForm> _ui;
    TestChartInfo& _chartInfo;
};

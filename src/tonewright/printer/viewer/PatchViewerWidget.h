#pragma once

#include "printer/viewer/PatchValues.h"

#include <QWidget>

#include <memory>

class QLabel;
class QPushButton;
class TestChartInfo;

namespace Ui {
class PatchViewerWidgetForm;
}

// One patch in depth: its device values, and for each light that it was measured under its colour, spectrum, L*a*b*,
// XYZ and densities. It shows a copy and tells nobody anything.
class PatchViewerWidget : public QWidget {
    Q_OBJECT

public:
    explicit PatchViewerWidget(QWidget* parent = nullptr);
    ~PatchViewerWidget() override;

    void setSelectedPatch(const YKCT::Patch& patch, TestChartInfo& chart); // the chart has its paper and its inks

private:
    struct Section {
        QPushButton* header;
        QWidget* body;
        QList<QWidget*> others;
    };

    void initSubPages(int channels);
    void showSection(const Section& section, bool isThere);
    bool has(YKColorSpace space) const;

    void updateTargetValues(const TestChartInfo& chart);
    void updateColorValues();
    void updateDensities(eIlluminationMode condition);
    void drawReflectanceCurves();

    void setRow(const QString& name, const QString& caption, const QString& value);
    void setRows(eIlluminationMode condition, const QStringList& rows, const QStringList& captions,
                 const std::optional<PatchValues::Triple>& values, int decimals);

    const std::unique_ptr<Ui::PatchViewerWidgetForm> ui;
    YKCT::Patch _patch;
    YKCT::ColorValue* _target = nullptr; // the patch's
    YKCT::Patch _paperPatch;
    YKCT::IlluminationModeList _measurementConditions;
    double _maxSpectralValue = 1; // the axis never shrinks, so that patches can be compared
};

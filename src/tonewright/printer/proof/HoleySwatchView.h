#pragma once

#include "printer/charts/TestChartPrint.h"
#include "vocabulary/MainFrameEnums.h"
#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class HoleySwatchModel;

namespace Ui {
class HoleySwatchForm;
}

enum eSwatchProcessStep : int {
    SwatchProcessStep_Chart = 0,
    SwatchProcessStep_Compare = 1, // it is printed: the target lies over it
};

// The page of the proof workflow: choose a profile, see which of the target's colours it can't reach, print the chart.
class HoleySwatchView : public QWidget {
    Q_OBJECT

public:
    static constexpr QLatin1String SWATCHBAY_CHART_RESOURCE{":/Swatchbay_Shadow_holes.png"};
    static constexpr QLatin1String DEFAULT_CHART_FILENAME{"NewSwatchbayChart"};

    explicit HoleySwatchView(HoleySwatchModel* model, QWidget* parent = nullptr);
    ~HoleySwatchView() override;

signals:
    void sgEnableWorkflowButton(eWorkflowButton button, bool enable);
    void sgRebuildAssetView(eWorkflowType type);

public slots:
    bool setActiveProfile(const QString& path);    // a refused one changes nothing, and the user is told
    void onIccProfileDropped(const QString& path); // offers to keep it among the assets
    void setProcessStep(eSwatchProcessStep step);

protected:
    void showEvent(QShowEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private slots:
    void on__outOfGamutCkb_clicked();
    void on__btnPrint_clicked();
    void on__btnSaveAs_clicked();

private:
    void followProfile();
    void showProfile();
    void refreshPreviewImage();
    bool saveImage(const QString& path);

    const std::unique_ptr<Ui::HoleySwatchForm> ui;
    HoleySwatchModel* const _model;
    eSwatchProcessStep _step = SwatchProcessStep_Chart;
    TestChartPrint _printer;
};

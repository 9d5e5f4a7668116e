#pragma once

#include "vocabulary/ColorTypes.h"
#include "vocabulary/WorkflowEnums.h"
#include "workflow/AssetType.h"

#include <QFrame>
#include <QList>
#include <QParallelAnimationGroup>
#include <QTimer>

#include <memory>

class ClickableWidget;
class DragIntroWidget;
class QGridLayout;
class WidgetMask;
class WidgetTopLabel;
class WorkflowButton;
class WorkflowModel;
struct WorkflowLayout;

namespace Ui {
class WorkflowViewForm;
}

// The navigator: the steps of the workflow at work as a row of buttons, through which the user goes from page to page.
// It only asks for a step; the main window shows the page and then tells the navigator, by buildWorkflowSteps() and
// virtualClick(). A pointer guides from step to step in basic mode, and while an asset is dragged the steps that take
// it stay bright.
class WorkflowView : public QFrame {
    Q_OBJECT

public:
    explicit WorkflowView(QWidget* parent = nullptr);
    ~WorkflowView() override;

    void setWorkflowModel(WorkflowModel* model);

    // --- Steps. Those that can be seen count, from left to right.
    void buildWorkflowSteps();
    void goNext(); // past the last step the workflow is left
    void goPrevious();
    void goFirst(bool click); // asks for the step, or only marks it
    void virtualClick(eWorkflowStep step);
    bool canGoNext() const;
    bool canGoPrevious() const;
    // Whether the workflow may be left: a basic one not without a word when its profile hasn't been made.
    bool finalizeBasicWorkflow();
    bool isProfilePending() const; // a basic workflow's, all of whose data is there

    // --- Guidance
    void turnEasyMode(bool on);
    void showIntroWidget(bool show);

    // --- Steps whose signals the pages wait for
    WorkflowButton* getPrinterQAReferenceButton() const;
    WorkflowButton* getPrinterQAReportButton() const;
    WorkflowButton* getPatchSetButton() const;
    WorkflowButton* getTestChartButton() const;
    WorkflowButton* getMeasurementButton() const;
    WorkflowButton* getLinearizationButton() const;
    WorkflowButton* getProfileSettingsButton() const;
    WorkflowButton* getOBCParametersButton() const;
    WorkflowButton* getLightingParametersButton() const;
    WorkflowButton* getIccProfileButton() const;
    WorkflowButton* getHoleySwatchButton() const;
    WorkflowButton* getDataSetAButton() const;
    WorkflowButton* getDataSetBButton() const;
    WorkflowButton* getComparisonButton() const;
    WorkflowButton* getDefineMeasurementButton() const;
    WorkflowButton* getDefineChartButton() const;
    WorkflowButton* getDisplayProfileOptionsButton() const;
    WorkflowButton* getDisplayPatchSetButton() const;
    WorkflowButton* getDisplayMeasurementsButton() const;
    WorkflowButton* getDisplayProfileSettingsButton() const;
    WorkflowButton* getIccDisplayProfileButton() const;
    WorkflowButton* getDisplayQAReferenceButton() const;
    WorkflowButton* getPatchSetEditorButton() const;
    WorkflowButton* getSourceProfileButton() const;
    WorkflowButton* getDestinationProfileButton() const;
    WorkflowButton* getDeviceLinkProfileSettingsButton() const;
    WorkflowButton* getDeviceLinkProfileButton() const;

public slots:
    void onWorkFlowTypeChanged(eWorkflowType type, TestChartColorSpace space);
    void onWorkflowStepSetGreen(eWorkflowStep step, bool isGreen);
    void onAnimateUpdate(eWorkflowStep step); // the steps up to this one have new data
    void onEnableIterativeWorkflow(bool enable);
    void onEnableDisplayQAButton(bool enable);
    void onWorkflowSaved(bool success);
    void onWorkflowLoaded(bool success);

    void updateEasyModeIndicator();
    void onLaunchIntroWidget();
    void onHideIntroWidget();
    void onAssetDragged(AssetType type);
    void onAssetReleased();
    void onDropMask(QDropEvent* event); // beside the steps

signals:
    void sgWorkflowButtonPressed(eWorkflowStep step);
    void sgHomeButtonClicked();
    void sgNextWorkflowStep();
    void sgPeviousWorkflowStep();

    // Another workflow is to follow this one
    void sgIterativeProcessButtonClicked();
    void sgIterativeLinearizationProcessButtonClicked();
    void sgHoleySwatchProcessButtonClicked();
    void sgIterativeDisplayQA();
    void sgIterativeDisplay();
    void sgIterativeProjector();

    // Never emitted; the main window has slots for them.
    void sgRefreshAssetView(eWorkflowType type, eWorkflowStep step);
    void sgDisplayWorkflowDropped(const QString& path);
    void sgDisplayQAButtonClicked();
    void sgDisplayButtonClicked();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void initSteps();
    void initLinks();
    void initEasyMode();
    void initMaskWidget();

    void press(WorkflowButton* step);
    void markOnly(const WorkflowButton* step); // null: none
    WorkflowButton* currentStep() const { return _steps.value(_currentStep); }
    WorkflowButton* stepAt(const QPoint& position) const;

    void setWorkflowWidget(eWorkflowType type, const WorkflowLayout* layout);
    void initializeControls(eWorkflowType type);
    static void showSteps(const QGridLayout& row, const QList<WorkflowButton*>& steps);

    void prepareForKeyboard() const;
    void offerIntro();

    const std::unique_ptr<Ui::WorkflowViewForm> ui;
    WorkflowModel* _workflowModel = nullptr;
    QList<WorkflowButton*> _steps;
    int _currentStep = 0;
    bool _isLocked = true; // the steps only show what is going on

    WidgetTopLabel* _pointer = nullptr;
    ClickableWidget* _leftArea = nullptr;
    ClickableWidget* _rightArea = nullptr;
    QParallelAnimationGroup _glide; // of these three

    WidgetMask* _dropMask = nullptr;
    QList<WorkflowButton*> _dropTargets; // the steps that take what is being dragged

    DragIntroWidget* _intro = nullptr;
    QTimer _introTimer;
    bool _isIntroPending = true;
};

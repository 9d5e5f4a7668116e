#pragma once

#include "vocabulary/ColorTypes.h"
#include "vocabulary/WorkflowEnums.h"

#include <QFrame>
#include <QList>
#include <QParallelAnimationGroup>
#include <QPointer>
#include <QTimer>

#include <memory>
#include <vector>

class ClickableWidget;
class DragIntroWidget;
class QLabel;
class WidgetMask;
class WidgetTopLabel;
class WorkflowButton;
class WorkflowModel;
struct WorkflowLayout;
struct WorkflowStepButton;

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
    void setIntroPlace(QWidget* page); // at whose lower end it lies: it must not cover the steps that it explains

    // --- Steps whose signals the pages wait for
    // The button of a step, in this workflow if others have one of their own; null for a step without any.
    WorkflowButton* button(eWorkflowStep step, eWorkflowType type = WorkflowType_Unknown) const;
    QList<WorkflowButton*> buttons() const;

    WorkflowButton* getPrinterQAReferenceButton() const { return button(WorkflowStep_PrinterQAReference); }
    WorkflowButton* getPrinterQAReportButton() const { return button(WorkflowStep_QAReport); }
    WorkflowButton* getPatchSetButton() const { return button(WorkflowStep_PatchSet); }
    WorkflowButton* getTestChartButton() const { return button(WorkflowStep_TestChart); }
    WorkflowButton* getMeasurementButton() const { return button(WorkflowStep_Measurement); }
    WorkflowButton* getLinearizationButton() const { return button(WorkflowStep_Linearization); }
    WorkflowButton* getProfileSettingsButton() const { return button(WorkflowStep_ProfileSettings); }
    WorkflowButton* getOBCParametersButton() const { return button(WorkflowStep_OBC); }
    WorkflowButton* getLightingParametersButton() const { return button(WorkflowStep_LightingParameters); }
    WorkflowButton* getIccProfileButton() const { return button(WorkflowStep_IccProfile); }
    WorkflowButton* getHoleySwatchButton() const { return button(WorkflowStep_Swatchbay); }
    WorkflowButton* getDataSetAButton() const { return button(WorkflowStep_DataSetA); }
    WorkflowButton* getDataSetBButton() const { return button(WorkflowStep_DataSetB); }
    WorkflowButton* getComparisonButton() const { return button(WorkflowStep_Comparison); }
    WorkflowButton* getDefineMeasurementButton() const {
        return button(WorkflowStep_Measurement, WorkflowType_MeasureChart);
    }
    WorkflowButton* getDefineChartButton() const { return button(WorkflowStep_DefineChart); }
    WorkflowButton* getDisplayProfileOptionsButton() const { return button(WorkflowStep_DisplayProfileOptions); }
    WorkflowButton* getDisplayPatchSetButton() const { return button(WorkflowStep_DisplayPatchSet); }
    WorkflowButton* getDisplayMeasurementsButton() const { return button(WorkflowStep_DisplayMeasurement); }
    WorkflowButton* getDisplayProfileSettingsButton() const { return button(WorkflowStep_DisplayProfileSettings); }
    WorkflowButton* getIccDisplayProfileButton() const { return button(WorkflowStep_IccDisplayProfile); }
    WorkflowButton* getDisplayQAReferenceButton() const { return button(WorkflowStep_DisplayQAReference); }
    WorkflowButton* getPatchSetEditorButton() const { return button(WorkflowStep_PatchSetEditor); }
    WorkflowButton* getSourceProfileButton() const { return button(WorkflowStep_SelectSourceProfile); }
    WorkflowButton* getDestinationProfileButton() const { return button(WorkflowStep_SelectDestinationProfile); }
    WorkflowButton* getDeviceLinkProfileSettingsButton() const {
        return button(WorkflowStep_DeviceLinkProfileSettings);
    }
    WorkflowButton* getDeviceLinkProfileButton() const { return button(WorkflowStep_DeviceLinkProfile); }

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
    void onAssetDragged(const QString& path);
    void onAssetReleased();
    void onDropMask(QDropEvent* event); // beside the steps
    void onFileOpened(const QString& path);
    void onFilesChosen(eWorkflowStep step, const QStringList& paths); // for that step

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
    void hideEvent(QHideEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    struct Step {
        const WorkflowStepButton* row;
        WorkflowButton* button;
        QLabel* caption;
    };

    void initSteps();
    void initLinks();
    void initEasyMode();
    void initMaskWidget();

    void press(WorkflowButton* step);
    void markOnly(const WorkflowButton* step); // null: none
    WorkflowButton* currentStep() const { return _steps.value(_currentStep); }
    WorkflowButton* stepAt(const QPoint& position) const;
    WorkflowButton* findStep(eWorkflowStep step) const; // among those that can be seen

    const Step* find(eWorkflowStep step, eWorkflowType type) const;
    void setWorkflowWidget(eWorkflowType type, const WorkflowLayout* layout);
    void clearSteps();
    void showStep(const Step& step);
    void showLinks(eWorkflowType type, const WorkflowLayout& layout);
    void initializeControls(eWorkflowType type);

    void prepareForKeyboard() const;
    void offerIntro();
    void placeIntro();
    void onAreaClicked(const QPoint& position);

    const std::unique_ptr<Ui::WorkflowViewForm> ui;
    WorkflowModel* _workflowModel = nullptr;
    std::vector<Step> _allSteps;
    QList<const Step*> _workflowSteps; // from left to right
    QList<WorkflowButton*> _steps;     // those of them that can be seen
    QList<QLabel*> _arrows;            // between them
    int _currentStep = 0;
    bool _isLocked = true;          // the steps only show what is going on
    bool _isProfileGivenUp = false; // the user leaves the basic workflow without one

    WidgetTopLabel* _pointer = nullptr;
    ClickableWidget* _leftArea = nullptr;
    ClickableWidget* _rightArea = nullptr;
    QParallelAnimationGroup _glide; // of these three

    WidgetMask* _dropMask = nullptr;
    QList<WorkflowButton*> _dropTargets; // the steps that take what is being dragged

    QPointer<DragIntroWidget> _intro; // goes with the page that it lies on
    QTimer _introTimer;
    bool _isIntroPending = true;
};

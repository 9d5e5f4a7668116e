#pragma once

#include "colour/PatchViewer.h"
#include "vocabulary/ColorTypes.h"
#include "vocabulary/MainFrameEnums.h"
#include "vocabulary/WorkflowEnums.h"
#include "workflow/UnsavedWorkKeeper.h"

#include <QEvent>
#include <QMainWindow>
#include <QTimer>

#include <memory>
#include <vector>

class AssetsModel;
class DisplayModelFactory;
class LandingsView;
class LogMessageObserver;
class ModelFactory;
class OutdatedProfiles;
class PageGroups;
class PatchViewerWidget;
class QSessionManager;
class Wire;
class WorkflowModel;
class WorkflowSelector;
class iPhotoButton;
enum class PageData;
struct StepPage;
struct WorkflowStart;

namespace Ui {
class MainFrameForm;
}

// The main window. It shows one page at a time, that of the current workflow step, between the left pane (selector,
// assets, help) and the navigator. The pages come from the groups in shell/pages; this class knows them only through
// their tables. There is one main window, for as long as the program runs.
class MainFrame : public QMainWindow, public PatchViewer, private UnsavedWorkKeeper {
    Q_OBJECT

public:
    MainFrame(ModelFactory& printerModels, DisplayModelFactory& displayModels);
    ~MainFrame() override;

    static inline constinit MainFrame* _mainFrame = nullptr; // none while it is being made

    // Sent to a page before another one takes its place.
    static constexpr QEvent::Type PageLeftEvent = QEvent::Type(QEvent::User + 1);

    void selectWorkflow(eWorkflowType type, TestChartColorSpace space);
    void showHelp(bool show);
    // The pages of a workflow are made when it first begins or a file of it is opened. False: there are none.
    bool makePages(eWorkflowType type);
    const QList<StepPage>& pages() const { return _steps; } // that were made
    // Offers to keep a profile from elsewhere among the assets.
    void offerToCopyProfile(const QString& path);

signals:
    void sgLoadWorkFlow(const QString& path);
    void sgSaveWorkFlow(const QString& path);
    void sgImportButtonPressed(eWorkflowStep step); // every page hears it, the step's own acts
    void sgSaveButtonPressed(eWorkflowStep step);
    void sgRebuildAssetView(eWorkflowType type);
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgColorSpaceChanged(TestChartColorSpace space);
    void sgHelpButtonClicked(bool showsHelp);
    void sgLockButtonToggled(bool checked);

public slots:
    // --- Workflows and their steps
    void startWorkflow(eWorkflowType type, TestChartColorSpace space); // as the user asks; may have a question
    void onWorkFlowTypeChanged(eWorkflowType type, TestChartColorSpace space);
    void onInitializePatches(bool initialize) { _initializeData = initialize; }
    void onWorkflowButtonPressed(eWorkflowStep step);
    void on__nextButton_clicked();
    void on__backButton_clicked();
    void onHomeButtonClicked();
    void onIterativeDisplay();
    void onIterativeDisplayQA();
    void onIterativeProjector();
    void onIterativeProjectorQA();
    void onLoadCalibration();
    void onEnableDisplayQA(bool enable); // the link to it, where there are pages to go to

    // --- Files
    void onFileSelectedForLoading(const QModelIndex& row);
    void onIccProfileDropped(const QString& path);
    void onSaveWorkFlowButtonClicked();
    void onLoadWorkFlowButtonClicked();
    void onEnableWorkflowButton(eWorkflowButton button, bool enable);
    void on__importButton_clicked();
    void on__saveButton_clicked();
    void on_assetsRefresh_clicked();

    // --- The window
    void onModeChanged();
    void onSwitchWorkflowSelectorClicked();
    void onAssetsButtonClicked();
    void onHelpButtonClicked();
    void onMaxButtonClicked();
    void onShowPatchViewerDialog(int index) override;
    void showPatchViewerPage(bool show);
    void onLockUI(bool lock); // while something is measured or built
    void onUpdateWriteProtection(bool locked, bool writeProtected);
    void onSessionEnds(QSessionManager& session);

protected:
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    // --- Construction
    void initPanes();
    void createStatusBar();
    void createPages(DisplayModelFactory& displayModels);
    void connectWires();
    QList<Wire> ownWires();
    void initializeLogStreams();

    // --- Workflows and their steps
    void updateWorkflowType(eWorkflowType type, TestChartColorSpace space);
    void updateButtonState(eWorkflowType type);
    void initLandingsPage();
    void showPage(QWidget* page);
    void showPageData(PageData data);
    static bool hasPageData(eWorkflowType type);
    void checkBackAndPreviousButtonStatus();
    const StepPage* findPage(eWorkflowStep step) const;
    const WorkflowStart* findWorkflow(eWorkflowType type) const;

    // --- Panes
    void showLeftPage(QWidget* page);
    QWidget* plainLeftPage() const;
    bool isWorkflowChosen() const;
    void keepSelector();
    void checkAndHidePatchViewer(eWorkflowStep step);
    void giveBackViewerRoom();
    void layOutInformation();
    QString stepHelpTopic() const;
    void updateHelpForStep();
    void updateHelp();
    void updateHoveredWidget();

    // --- What is in no file. These may ask the user.
    bool hasUnsavedWork() const override;
    bool mayLoseUnsavedWork() override;
    bool mayEndWorkflow();
    void forgetUnsavedWork(); // that the user has given up

    const std::unique_ptr<Ui::MainFrameForm> ui;
    const Provision<PatchViewer> _patchViewer{*this};
    ModelFactory& _printerModels;
    const std::unique_ptr<AssetsModel> _assets;
    std::unique_ptr<LandingsView> _landingsView;
    std::unique_ptr<WorkflowModel> _workflowModel;
    std::unique_ptr<OutdatedProfiles> _outdatedProfiles;
    std::unique_ptr<PageGroups> _pages;
    QList<QMetaObject::Connection> _connections; // of all wires
    WorkflowSelector* _selector = nullptr;
    PatchViewerWidget* _patchViewerWidget = nullptr; // made when first asked for
    int _widthBeforeViewer = 0;                      // of the left pane; 0: it wasn't widened
    int _widthWithViewer = 0;
    std::vector<std::unique_ptr<LogMessageObserver>> _streamObservers;

    // Collected from the groups that were made
    QList<StepPage> _steps;
    QList<WorkflowStart> _workflows;

    eWorkflowStep _currentStep = WorkflowStep_Unknown; // none while no page is shown
    bool _initializeData = true;                       // at the next change of workflow; not after its file was read
    bool _showHelp = false;                            // in the left pane
    bool _scannerEasyModeTemporary = false;            // basic mode ends with the scanner workflow
    Qt::WindowStates _usualState = Qt::WindowNoState;  // to which the window returns from full screen
    bool _maySessionEnd = false;                       // as far as the user of this window is concerned
    bool _hasSessionEnded = false;

    iPhotoButton* _assetsButton = nullptr;
    iPhotoButton* _helpButton = nullptr;
    iPhotoButton* _homeButton = nullptr;
    iPhotoButton* _loadWorkflowButton = nullptr;
    iPhotoButton* _saveWorkflowButton = nullptr;

    QTimer _helpTimer;
    QString _hoveredTopic; // of what is under the pointer
    const Provision<UnsavedWorkKeeper> _forPages{*this};
};

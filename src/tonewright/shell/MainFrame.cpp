/*
 * Assembles the main window and runs what surrounds the page: the left pane, the help topics, the
 * full screen mode and the questions before unsaved work is lost. The constructor lays out panes
 * and status bar, then creates the models and page groups, and publishes itself in _mainFrame
 * after that; the first show event begins the start page. An event filter on the application feeds
 * mouse movements to the help timer and notes on a quit event whether closing may skip its
 * questions. Closing, the end of the session and a change of workflow rest on what the page groups
 * report about unsaved work and profiles being built.
 */
#include "shell/MainFrame.h"

#include "assets/AssetTreeView.h"
#include "assets/AssetsModel.h"
#include "colour/ColorToolsLogger.h"
#include "display/control/MonitorControllers.h"
#include "display/measurement/DisplayStepView.h"
#include "display/measurement/DisplayUtility.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "foundation/WorkflowSettings.h"
#include "printer/viewer/PatchViewerWidget.h"
#include "records/DisplaySelector.h"
#include "shell/LandingsView.h"
#include "shell/LogMessageObserver.h"
#include "shell/OutdatedProfiles.h"
#include "shell/UsbCables.h"
#include "shell/WorkflowSelector.h"
#include "shell/pages/PageGroups.h"
#include "ui_MainFrameForm.h"
#include "widgets/HelpView.h"
#include "widgets/Pictures.h"
#include "widgets/iPhotoButton.h"
#include "workflow/ModelFactory.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"

#include <QAbstractButton>
#include <QCloseEvent>
#include <QCursor>
#include <QScreen>
#include <QSessionManager>
#include <QWindow>

namespace {

// A topic has to stay under the pointer this long before the help pane changes, so that merely
// crossing the window leaves the help alone.
constexpr int HelpDelayMilliseconds = 500;
constexpr int StatusBarHeight = 48;
constexpr int LeftPaneWidth = 230; // at first; leaves most pages all they need
// The least width the left pane should have for the patch viewer. A pane that is already as wide
// keeps its width.
constexpr int PatchViewerWidth = 300;

const QString GeometryKey = QStringLiteral("geometry");
const QString StateKey = QStringLiteral("state");

// Help on a step that isn't called like the step. The first row that fits counts.
struct HelpTopic {
    eWorkflowType type; // Unknown: any
    eWorkflowStep step; // Unknown: any
    const char* topic;
};
// The search stops at the first match, so a row for a single step has to stand before a row of the
// same type with WorkflowStep_Unknown, which would otherwise hide it.
constexpr HelpTopic HelpTopics[] = {
    {WorkflowType_PrinterQA, WorkflowStep_PatchSet, "PrinterQA"},
    {WorkflowType_PrinterProfileLinearization, WorkflowStep_PatchSet, "linearization"},
    {WorkflowType_PrinterProfileLinearization, WorkflowStep_Linearization, "linearization"},
    {WorkflowType_PrinterProfilePro, WorkflowStep_ProfileSettings, "printerprofilesettings"},
    {WorkflowType_PrinterProfileOBC, WorkflowStep_ProfileSettings, "printerprofilesettings"},
    {WorkflowType_PrinterQA, WorkflowStep_TestChart, "controlwedgeWorkflowPage"},
    {WorkflowType_PindlePrinter, WorkflowStep_EasyModePrinterSelect, "pindletestchart"},
    {WorkflowType_PindlePostScriptPrinter, WorkflowStep_EasyModePrinterSelect, "pindletestchart"},
    {WorkflowType_TrellanCalibration, WorkflowStep_EasyModePrinterSelect, "trellancalibration"},
    {WorkflowType_PrinterQA, WorkflowStep_QAReport, "qaresultforprinter"},
    {WorkflowType_PatchSetEditor, WorkflowStep_Unknown, "patchseteditor"},
    {WorkflowType_LoadCalibration, WorkflowStep_Unknown, "loadcalibrationpage"},
    {WorkflowType_AdvancedEditor, WorkflowStep_Unknown, "advancededitorpage"},
};

// The start page and DefineChart are settled before the table is read, so no row can override
// them. After the table the name of the step itself serves as topic. PrinterQA at TestChart, for
// example, finds its row and gives "controlwedgeWorkflowPage"; PrinterQA at a step without a row
// gives the name of that step.
QString helpTopic(eWorkflowType type, eWorkflowStep step) {
    if (step == WorkflowStep_LandingPage) // where the last workflow is over
        return WorkflowModel::workflowStepString(step);
    if (step == WorkflowStep_DefineChart)
        return WorkFlow::getInstance()->whatisthis();
    for (const HelpTopic& row : HelpTopics)
        if (row.type == type && (row.step == WorkflowStep_Unknown || row.step == step))
            return QLatin1String(row.topic);

    const QString name = WorkflowModel::workflowStepString(step);
    const bool isProjector = type == WorkflowType_ProjectorProfile || type == WorkflowType_ProjectorProfileEasy;
    // The condition takes in both operands of &&: only a projector workflow on a step other than
    // DisplayPatchSet gets the prefix "proj", everything else the plain name.
    return isProjector && step != WorkflowStep_DisplayPatchSet ? QStringLiteral("proj") + name : name;
}

bool isBuilding(const PageGroups& pages) {
    return std::ranges::any_of(pages.made(), [](const PageGroup* group) { return group->isBuilding(); });
}

using Unsaved = PageGroup::Unsaved;

// Sleeps until events arrive and handles them, user input included. Other slots can therefore run
// before this returns, and callers have to read afresh whatever state they looked at earlier.
void waitForProfile(const PageGroups& pages) {
    while (isBuilding(pages))
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

// The enumerators are compared by value, so Nothing has to stay the smallest. When groups report
// different kinds of work, the larger one decides which question the user gets.
Unsaved unsavedWork(const PageGroups& pages) {
    Unsaved work = Unsaved::Nothing;
    for (const PageGroup* const group : pages.made())
        work = std::max(work, group->unsavedWork());
    return work;
}

} // namespace

MainFrame::MainFrame(ModelFactory& printerModels, DisplayModelFactory& displayModels)
    : ui(std::make_unique<Ui::MainFrameForm>())
    , _printerModels(printerModels)
    , _assets(std::make_unique<AssetsModel>()) {
    ui->setupUi(this);

    const ChromaforgeSettings* const settings = ChromaforgeSettings::getInstance();
    // An empty array, as when nothing has been stored, leaves the geometry of the form in place.
    restoreGeometry(settings->value(GeometryKey).toByteArray());
    // The stored size may come from a larger screen. A window of 1920x1200 with 1366x728 available
    // is bounded to 1366x728, which differs from its size, so it is shrunk and maximized; one of
    // 1000x700 stays as it is.
    const QSize screen = QGuiApplication::primaryScreen()->availableSize();
    if (size().boundedTo(screen) != size()) {
        resize(size().boundedTo(screen)); // not every desktop maximizes
        setWindowState(Qt::WindowMaximized);
    }
    restoreState(settings->value(StateKey).toByteArray());

    // The order matters: initPanes empties the scroll area before a page can be put there, and
    // createPages makes the selector and the landings view that the lines after it need.
    initPanes();
    createStatusBar();
    createPages(displayModels);
    _selector->createColorSpaceMenu();
    initLandingsPage();
    initializeLogStreams();

    connect(qApp, &QGuiApplication::commitDataRequest, this, &MainFrame::onSessionEnds);
    _mainFrame = this;
    DisplaySelector::getInstance()->readDisplays(); // their records tell from now on that they are connected
    // Whether the monitor has an editor, the edition tells later, or once its cable is plugged in.
    if (Customization::instance()->showAdvancedEditorWorkflow())
        connect(new UsbCables(this), &UsbCables::pluggedIn, this, [this] {
            if (_workflowModel->getActiveWorkflowStep() == WorkflowStep_LandingPage &&
                !_selector->hasAdvancedEditor() && !OutdatedProfiles::isMonitorChanging())
                Customization::instance()->showAdvancedEditorWorkflow();
        });
}

MainFrame::~MainFrame() {
    // Cleared first, so that whatever looks for the main window during the teardown finds none.
    _mainFrame = nullptr;
    ui->_scrollArea->takeWidget(); // whoever made the page deletes it
    // Left to themselves, the members would go in reverse order of declaration, the page groups
    // before the workflow model. These two lines have the model go first, while the groups still
    // exist.
    _workflowModel.reset();
    _pages.reset();
    MonitorControllers::releaseMonitor(); // the edition has looked for one, whether there were pages for it or not
}

void MainFrame::initPanes() {
    // takeWidget hands the ownership to the caller, so without the delete the widget would leak.
    delete ui->_scrollArea->takeWidget(); // the form's placeholder
    ui->_settingsLabel->setToolTip(tr("Load or save page data."));
    ui->_importButton->setToolTip(tr("Load data for this page."));
    ui->_saveButton->setToolTip(tr("Save data from this page."));
    ui->_lblWriteProtect->setPixmap(
        Pictures::load(QStringLiteral(":/z5g2style/rowancheckablebutton/Write-Protected-state-14x14.png")));
    // The write protection label comes back when onUpdateWriteProtection asks for it.
    for (QWidget* const unused : QList<QWidget*>{ui->frame, ui->frame_2, ui->_lockButton, ui->_lblWriteProtect})
        unused->hide();

    // The page and the asset tree grow with the window.
    ui->splitter->setStretchFactor(0, 0);
    ui->splitter->setStretchFactor(1, 1);
    ui->splitter->setChildrenCollapsible(false); // without the selector nothing can be started
    ui->splitter_2->setStretchFactor(0, 1);
    ui->splitter_2->setStretchFactor(1, 0);
    ui->leftAssetStackWidget->setAnimation(QEasingCurve::InOutCubic);
    connect(ui->leftAssetStackWidget, &SlidingStackedWidget::animationFinished, this, &MainFrame::keepSelector);
    // This signal comes with every change of the current page, animated or not, so the width is
    // given back by whichever way the viewer is left.
    connect(ui->leftAssetStackWidget, &QStackedWidget::currentChanged, this, &MainFrame::giveBackViewerRoom);

    _helpTimer.setSingleShot(true);
    _helpTimer.setInterval(HelpDelayMilliseconds);
    connect(&_helpTimer, &QTimer::timeout, this, &MainFrame::updateHelp);
    // From here on the events of all objects in the main thread pass through eventFilter, which
    // therefore has to turn down what it doesn't want quickly.
    qApp->installEventFilter(this);
    for (QWidget* const area : QList<QWidget*>{this, ui->_scrollArea, ui->selectorScrollArea})
        area->setFocusPolicy(Qt::ClickFocus); // to leave a field; the Tab key passes by
}

void MainFrame::createStatusBar() {
    // The slot is a template parameter, so that each button can bring its own member function. The
    // button starts as a child of the window and moves to its group when the row takes it in.
    const auto make = [this](const char* picture, const char* pressed, const QString& caption, auto slot) {
        const QString folder = QStringLiteral(":/z5g2style/BarNavigator/");
        auto* const button =
            new iPhotoButton(this, folder + QLatin1String(picture), folder + QLatin1String(pressed), caption, false);
        connect(button, &iPhotoButton::sgClicked, this, slot);
        return button;
    };
    iPhotoButton* const fullScreenButton = make("Full-screen-mode-32x20.png", "Full-screen-mode-pushed-32x20.png",
                                                tr("Full Screen"), &MainFrame::onMaxButtonClicked);
    _assetsButton = make("Assets-32x20.png", "Assets-pushed32x20.png", tr("Assets"), &MainFrame::onAssetsButtonClicked);
    _helpButton = make("Help-32x20.png", "Help-pushed32x20.png", tr("Help"), &MainFrame::onHelpButtonClicked);
    _helpButton->setFixedWidth(45);
    _homeButton = make("Home-32x20.png", "Home-pushed32x20.png", tr("Home"), &MainFrame::onHomeButtonClicked);
    _loadWorkflowButton = make("Import-workflow-32x20.png", "Import-workflow-pushed32x20.png", tr("Load Workflow"),
                               &MainFrame::onLoadWorkFlowButtonClicked);
    _saveWorkflowButton = make("Save-workflow-32x20.png", "Save-workflow-pushed32x20.png", tr("Save Workflow"),
                               &MainFrame::onSaveWorkFlowButtonClicked);

    // A negative number stands for a stretch, any other for a fixed space in pixels. The stretch
    // pushes the buttons to the opposite side.
    const auto makeGroup = [this](int before, const QList<iPhotoButton*>& buttons, int after) {
        auto* const group = new QWidget(this);
        auto* const row = new QHBoxLayout(group);
        row->setContentsMargins(0, 0, 0, 0);
        row->setSpacing(15);
        before < 0 ? row->addStretch() : row->addSpacing(before);
        for (iPhotoButton* const button : buttons)
            row->addWidget(button);
        after < 0 ? row->addStretch() : row->addSpacing(after);
        return group;
    };
    constexpr int Stretch = -1;
    ui->statusBar->setFixedHeight(StatusBarHeight);
    // With 30 before and a stretch after, these buttons sit at the left edge. The permanent group
    // below has the stretch first and 10 after, which puts it at the right edge. Both have the
    // stretch factor 1 and so share the spare width evenly.
    ui->statusBar->addWidget(makeGroup(30, {fullScreenButton, _assetsButton, _helpButton, _homeButton}, Stretch), 1);
    ui->statusBar->addPermanentWidget(makeGroup(Stretch, {_loadWorkflowButton, _saveWorkflowButton}, 10), 1);
}

void MainFrame::createPages(DisplayModelFactory& displayModels) {
    WorkFlow::newWorkFlow(WorkflowType_ProjectorProfile); // pages count on there being one

    ui->_assetView->setAssetsModel(_assets.get());
    ui->_savedWorkflowView->setAssetsModel(_assets.get());
    ui->_layoutAssetTree->addWidget(ui->_assetView->treeView());
    ui->_layoutSaveWorkflow->addWidget(ui->_savedWorkflowView->treeView());

    _landingsView = std::make_unique<LandingsView>();
    _workflowModel = std::make_unique<WorkflowModel>(_printerModels.printerQA());
    // Both callbacks hold a plain pointer to this window, so the model must not outlive it; the
    // destructor resets the model explicitly.
    _workflowModel->setMakePages(std::bind_front(&MainFrame::makePages, this));
    _workflowModel->setMayEndWorkflow([this] { return mayEndWorkflow(); });
    ui->_workflowFrame->setWorkflowModel(_workflowModel.get());
    ui->_workflowFrame->setIntroPlace(ui->_scrollArea);
    _selector = new WorkflowSelector(*ui, this);
    _outdatedProfiles = std::make_unique<OutdatedProfiles>(*this);
    // The parts are plain pointers and references to objects that live elsewhere, so all of them
    // have to exist by now. The wires come last because they join what was made here.
    _pages = std::make_unique<PageGroups>(WindowParts{.window = this,
                                                      .navigator = ui->_workflowFrame,
                                                      .assetView = ui->_assetView,
                                                      .assets = _assets.get(),
                                                      .saveButton = ui->_saveButton,
                                                      .workflow = _workflowModel.get(),
                                                      .outdatedProfiles = _outdatedProfiles.get(),
                                                      .printerModels = _printerModels,
                                                      .displayModels = displayModels});
    connectWires();
}

void MainFrame::initializeLogStreams() {
    YKCT::ColorToolsLogger::getInstance(); // makes the channels
    // The position in the array is the number of the channel: 0 general, 1 display, 2 link, 3
    // scanner. A new file has to be added at the place of its stream, or messages end up in the
    // wrong log.
    Logger* const files[] = {&Logger::general(), &Logger::display(), &Logger::link(), &Logger::scanner()};
    for (int channel = 0; channel < int(std::size(files)); ++channel)
        _streamObservers.push_back(
            std::make_unique<LogMessageObserver>(YKCT::ColorToolsLogger::getStream(channel), files[channel]));
}

// --- The left pane

void MainFrame::showLeftPage(QWidget* page) {
    ui->leftAssetStackWidget->slideInIdx(ui->leftAssetStackWidget->indexOf(page));
}

bool MainFrame::isWorkflowChosen() const {
    // Unknown lasts until the first show event has begun the start page, so both values mean that
    // the user has no workflow yet.
    const eWorkflowStep step = _workflowModel->getActiveWorkflowStep();
    return step != WorkflowStep_Unknown && step != WorkflowStep_LandingPage;
}

// The page that the left pane shows when the user wants no help.
QWidget* MainFrame::plainLeftPage() const {
    // A chosen workflow goes before everything else; the edition and the basic mode only decide
    // which selector the start page gets.
    if (isWorkflowChosen())
        return ui->assetsPage;
    if (Customization::isTrellan())
        return ui->trellanWorkflowPage;
    return WorkflowSettings::getInstance()->getUseEasyMode() ? ui->basicPage : ui->workflowPage;
}

// While a page slides in, other requests are lost. On the start page that must not cost the user the selector.
void MainFrame::keepSelector() {
    const QWidget* const shown = ui->leftAssetStackWidget->currentWidget();
    if (_showHelp || isWorkflowChosen())
        return;
    // The saved workflows are the other side of workflowPage and may stay only where that page is
    // the plain one. If the user has switched to basic mode during the slide, plainLeftPage is
    // basicPage, and myWorkflowPage gives way to it.
    const bool isSaved = shown == ui->myWorkflowPage && plainLeftPage() == ui->workflowPage;
    if (!isSaved)
        ui->leftAssetStackWidget->setCurrentWidget(plainLeftPage());
}

void MainFrame::showHelp(bool show) {
    // Set before the slide begins, since keepSelector reads it when the animation has finished and
    // would otherwise replace the help on the start page.
    _showHelp = show;
    showLeftPage(show ? ui->helpPage : plainLeftPage());
}

void MainFrame::onAssetsButtonClicked() {
    showHelp(false);
}

void MainFrame::onHelpButtonClicked() {
    showHelp(!_showHelp);
    emit sgHelpButtonClicked(_showHelp);
}

// The start page has stored the new mode already.
void MainFrame::onModeChanged() {
    showHelp(false);
}

void MainFrame::onSwitchWorkflowSelectorClicked() {
    ui->_savedWorkflowView->onRebuildWorkflowSelector(false);
    // From any page other than workflowPage this leads to workflowPage, so pressing again goes
    // back and forth between the two.
    showLeftPage(ui->workflowPage->isVisible() ? ui->myWorkflowPage : ui->workflowPage);
}

void MainFrame::layOutInformation() {
    ui->splitter_2->setSizes({ui->splitter_2->width()}); // as small as it can be, below the assets
}

// --- The patch viewer

void MainFrame::onShowPatchViewerDialog(int index) {
    // Requests in other workflows are ignored altogether, and the left pane stays as it is.
    switch (WorkflowModel::getWorkflowType()) {
    case WorkflowType_PrinterProfilePro:
    case WorkflowType_PrinterProfileOptimization:
    case WorkflowType_PrinterProfileOBC:
    case WorkflowType_PrinterProfileLinearization:
    case WorkflowType_PrinterQA:
    case WorkflowType_DataAnalysis:
    case WorkflowType_MeasureChart:
    case WorkflowType_MeasureReferenceChart:
        break;
    default:
        return;
    }
    MeasurementDocumentModel* const model = WorkFlow::getInstance()->measurementModel();
    // An index outside the chart closes the viewer instead of opening it. With 24 patches 0 to 23
    // are valid; -1 and 24 lead to showPatchViewerPage(false). The same goes for a workflow
    // without a measurement model.
    const bool isThere = model && index >= 0 && index < model->testChartInfo().getTotalNumberOfPatches();
    if (isThere && !_patchViewerWidget) {
        _patchViewerWidget = new PatchViewerWidget(this);
        ui->patchViewerLayout->addWidget(_patchViewerWidget);
    }
    if (isThere) {
        TestChartInfo& chart = model->testChartInfo();
        _patchViewerWidget->setSelectedPatch(chart.getTestChartPatches().at(index), chart);
    }
    showPatchViewerPage(isThere);
}

void MainFrame::showPatchViewerPage(bool show) {
    // A request to hide must not push aside the help or the assets when the viewer isn't open;
    // checkAndHidePatchViewer relies on that.
    if (!show && ui->leftAssetStackWidget->currentWidget() != ui->patchViewerPage)
        return;
    // The viewer takes the place of the help, so the next press of the help button has to open it,
    // not close it.
    _showHelp = false;
    // Say the pane has 230: that is remembered and 300 asked for. If the splitter yields only 260,
    // 40 are missing, and a window 1000 wide grows to 1040, or as far as the screen allows, before
    // 300 is asked for again. A maximized or full screen window makes do with what it got.
    if (const int width = ui->splitter->sizes().first(); show && width < PatchViewerWidth) {
        _widthBeforeViewer = width;
        ui->splitter->setRatio(PatchViewerWidth);
        // A long row of steps leaves too little room in a small window.
        const int missing = PatchViewerWidth - ui->splitter->sizes().first();
        if (missing > 0 && !isMaximized() && !isFullScreen()) {
            resize(std::min(this->width() + missing, screen()->availableSize().width()), height());
            ui->splitter->setRatio(PatchViewerWidth);
        }
        // What the splitter really gave is noted, not what was asked for, because
        // giveBackViewerRoom compares for equality.
        _widthWithViewer = ui->splitter->sizes().first();
    }
    showLeftPage(show ? ui->patchViewerPage : ui->assetsPage);
}

// The steps that follow need it, unless the user has chosen a width meanwhile.
void MainFrame::giveBackViewerRoom() {
    if (_widthBeforeViewer == 0 || ui->leftAssetStackWidget->currentWidget() == ui->patchViewerPage)
        return;
    // The exchange resets the mark, so the width is given back once only. With 230 before and 300
    // with the viewer, a pane still at 300 returns to 230, while one the user has dragged to 350
    // stays there.
    const int width = std::exchange(_widthBeforeViewer, 0);
    if (ui->splitter->sizes().first() == _widthWithViewer)
        ui->splitter->setSizes({width});
}

void MainFrame::checkAndHidePatchViewer(eWorkflowStep step) {
    // On these three steps an open viewer may stay; on others it gives way to the assets.
    if (step != WorkflowStep_PatchSet && step != WorkflowStep_TestChart && step != WorkflowStep_Measurement)
        showPatchViewerPage(false);
}

// --- Help

QString MainFrame::stepHelpTopic() const {
    return helpTopic(WorkflowModel::getWorkflowType(), _workflowModel->getActiveWorkflowStep());
}

void MainFrame::updateHelpForStep() {
    // A topic still waiting for the timer would replace the help of the new step. With the hovered
    // topic cleared, the next movement counts as a new one, even over the same widget.
    _helpTimer.stop();
    _hoveredTopic.clear();
    ui->_helpDockWidget->setHelpContent(stepHelpTopic());
}

void MainFrame::updateHelp() {
    if (_hoveredTopic != ui->_helpDockWidget->topic()) // otherwise it stays where the user has scrolled to
        ui->_helpDockWidget->setHelpContent(_hoveredTopic);
}

// All movements reach a window as the system knows it: this one, or one that a part of it has to itself. Of the widgets
// many keep them to themselves. The toolkit may replace such windows at any time, so the application is watched.
bool MainFrame::eventFilter(QObject* watched, QEvent* event) {
    // Carries the answer from onSessionEnds over to closeEvent, which then asks nothing more. If
    // the end of the session wasn't agreed to, the flag stays false and closeEvent puts its
    // questions as usual.
    if (event->type() == QEvent::Quit)
        _hasSessionEnded = _maySessionEnd;
    // isWindowType is true for a QWindow only, which makes the cast below valid and skips the same
    // movement on its way through the widgets. Dialogs are transient children and don't count as
    // parts of this window.
    if (event->type() == QEvent::MouseMove && watched->isWindowType()) {
        const QWindow* const own = windowHandle();
        if (own && (watched == own || own->isAncestorOf(static_cast<QWindow*>(watched), QWindow::ExcludeTransients)))
            updateHoveredWidget();
    }
    return QMainWindow::eventFilter(watched, event);
}

void MainFrame::updateHoveredWidget() {
    const QWidget* const widget = QApplication::widgetAt(QCursor::pos());
    QString topic = HelpView::topicOf(widget);
    // The help pane is left out, so that reading the help doesn't replace it with the topic of the
    // page. Without a widget under the pointer isAncestorOf is false and the topic keeps what
    // topicOf gave.
    if (topic.isEmpty() && isAncestorOf(widget) && !ui->_helpDockWidget->isAncestorOf(widget))
        topic = stepHelpTopic(); // the page as a whole
    // An unchanged topic lets a running timer go on, so small movements within one widget don't
    // put the help off. Leaving for a place without a topic drops the pending change and keeps the
    // help that is shown.
    if (topic.isEmpty())
        _helpTimer.stop();
    else if (topic != _hoveredTopic)
        _helpTimer.start();
    _hoveredTopic = topic;
    _selector->highlightSwitch(widget == ui->btnSwitchToSavedWorkflow || widget == ui->btnSwitchToPresetWorkflow);
}

// --- The window

void MainFrame::onMaxButtonClicked() {
    if (isFullScreen())
        return setWindowState(_usualState);
    // Noted before the change, so that a maximized window returns to being maximized.
    _usualState = windowState();
    showFullScreen();
}

void MainFrame::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
    case Qt::Key_F1:
        if (isWorkflowChosen()) // the start page has its help beside the buttons that the pane would cover
            _helpButton->fireMouseReleaseEvent();
        return;
    case Qt::Key_F6:
        return;
    case Qt::Key_F7:
        // Outside basic mode the key is swallowed once a printer is chosen; otherwise the base
        // class gets it.
        if (!WorkflowSettings::getInstance()->getUseEasyMode() && _selector->isPrinterChosen())
            return;
        break;
    case Qt::Key_Return:
    case Qt::Key_Enter: // not every desktop lets it press buttons
        // Without a focused widget, or with one that is no button, the cast gives null and the key
        // goes on to the base class.
        if (auto* const button = qobject_cast<QAbstractButton*>(focusWidget()))
            return button->click();
        break;
    default:
        break;
    }
    QMainWindow::keyPressEvent(event);
}

void MainFrame::onLockUI(bool lock) {
    // No count is kept: a single onLockUI(false) frees the parts, however often they were locked.
    for (QWidget* const part :
         QList<QWidget*>{ui->_workflowFrame, ui->_assetView, ui->statusBar, ui->menuBar, ui->_workflowActionFrame})
        part->setDisabled(lock);
}

void MainFrame::onUpdateWriteProtection(bool, bool writeProtected) {
    ui->_lblWriteProtect->setVisible(writeProtected);
}

void MainFrame::showEvent(QShowEvent* event) {
    QMainWindow::showEvent(event);
    // Only the first show finds no step. Later ones, such as after minimizing, must not throw the
    // user out of a running workflow.
    if (_workflowModel->getActiveWorkflowStep() == WorkflowStep_Unknown) {
        ui->splitter->setRatio(LeftPaneWidth);
        onWorkflowButtonPressed(WorkflowStep_LandingPage);
        // Waits until control is back in the event loop, so that the window can appear first. With
        // the object as context nothing is called once it is gone.
        QTimer::singleShot(0, _outdatedProfiles.get(), &OutdatedProfiles::tell);
    }
    layOutInformation();
}

bool MainFrame::hasUnsavedWork() const {
    return unsavedWork(*_pages) != Unsaved::Nothing;
}

// For other patches or measurements, for the start page, for another workflow or for good. Enter loses nothing.
bool MainFrame::mayLoseUnsavedWork() {
    // This only asks. The work stays with its groups until forgetUnsavedWork is called, so a
    // caller that goes no further after a Yes has lost nothing.
    const Unsaved work = unsavedWork(*_pages);
    if (work == Unsaved::Nothing)
        return true;
    // A busy cursor may be set at this moment; the arrow holds until the function returns.
    const OverrideCursor arrow(Qt::ArrowCursor);
    const bool isLost =
        MessageBox::question(this, Customization::instance()->productName(),
                             work == Unsaved::Patches
                                 ? tr("Your patches have not been saved.\nDo you want to give them up?")
                                 : tr("Your measurements have not been saved.\nDo you want to give them up?"),
                             QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
    // Adds one for each refusal; any answer but Yes counts as such.
    _timesKept += !isLost;
    return isLost;
}

void MainFrame::forgetUnsavedWork() {
    for (PageGroup* const group : _pages->made())
        group->forgetUnsavedWork();
}

// Basic workflows end in a profile. Where the user wants to have it made first, whatever follows waits for it.
bool MainFrame::mayEndWorkflow() {
    // While a profile is being built the answer is no, without a question. A caller that can wait
    // has to call waitForProfile first, as onSessionEnds does.
    if (isBuilding(*_pages))
        return false;
    if (!ui->_workflowFrame->isProfilePending())
        return mayLoseUnsavedWork();
    if (ui->_workflowFrame->finalizeBasicWorkflow())
        return true;
    waitForProfile(*_pages);
    // Read afresh after the wait: a profile that is still pending, or work that is still unsaved,
    // keeps the workflow open.
    return !ui->_workflowFrame->isProfilePending() && unsavedWork(*_pages) == Unsaved::Nothing;
}

// The session manager waits for the answer. When the session does end, it is too late to ask.
void MainFrame::onSessionEnds(QSessionManager& session) {
    DisplayStepView* const run = DisplayStepView::current();
    // Only if nothing runs, is built, is pending or is unsaved can the session end without a word
    // to the user.
    const bool isIdle = !run && !isBuilding(*_pages) && !ui->_workflowFrame->isProfilePending() &&
                        unsavedWork(*_pages) == Unsaved::Nothing;
    _maySessionEnd = isIdle;
    // Questions need the permission of the session manager. If it is refused, a busy window
    // cancels the end of the session without asking.
    if (!isIdle && session.allowsInteraction()) {
        waitForProfile(*_pages);
        // A run that the user wants to continue ends the matter there, and no second question
        // follows.
        _maySessionEnd = (!run || run->endRun()) && mayEndWorkflow();
    }
    if (!_maySessionEnd)
        session.cancel();
}

void MainFrame::closeEvent(QCloseEvent* event) {
    if (!_hasSessionEnded && !mayEndWorkflow()) {
        event->ignore();
        return;
    }
    // Nothing is undone before the user has agreed, since an ignored event leaves the window in
    // use.
    DisplayUtility::leaveWorkflow(); // some monitors get their former settings back
    // The user has given the work up by now; forgetting it keeps later steps from asking about it
    // again.
    forgetUnsavedWork();
    if (!_hasSessionEnded && _outdatedProfiles->onWorkflowLeft()) { // else the next start tells
        event->ignore();
        return;
    }
    // Basic mode that came with the scanner workflow only must not remain as the user's own choice
    // at the next start.
    if (std::exchange(_scannerEasyModeTemporary, false))
        WorkflowSettings::getInstance()->setUseEasyMode(false);

    ChromaforgeSettings* const settings = ChromaforgeSettings::getInstance();
    // Stored only once closing is certain, under the keys that the constructor reads.
    settings->setValue(GeometryKey, saveGeometry());
    settings->setValue(StateKey, saveState());
    QMainWindow::closeEvent(event);
}

#include "moc_MainFrame.cpp"

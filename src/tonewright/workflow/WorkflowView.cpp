/*
 * Lays out the steps of a workflow as a row of buttons and moves a mark along them. The buttons
 * are made once, in _allSteps; a change of type shows those that the layout names, in
 * _workflowSteps, and buildWorkflowSteps() takes the visible ones into _steps, which _currentStep
 * counts through. A click on a step leads to press(), which emits the request, and virtualClick()
 * then sets mark and place to the step that is told back. The model's signals start the
 * rebuilding, while reports from the pages only change how buttons look.
 */
#include "workflow/WorkflowView.h"

#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "ui_WorkflowViewForm.h"
#include "vocabulary/BasicWorkflows.h"
#include "widgets/DragIntroWidget.h"
#include "widgets/Pictures.h"
#include "widgets/WidgetMask.h"
#include "workflow/PageModels.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowLayouts.h"
#include "workflow/WorkflowModel.h"

#include <QDragEnterEvent>
#include <algorithm>

using F = Ui::WorkflowViewForm;

namespace {

// Reads the active type anew at each call. The null for other workflows is what makes
// isProfilePending() false there, so that they can be left without a question.
ProfilePage* basicProfilePage() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    if (type == WorkflowType_DisplayProfileEasy || type == WorkflowType_ProjectorProfileEasy)
        return provided<DisplayProfilePage>();
    return isBasicPrinterWorkflow(type) ? provided<PrinterProfilePage>() : nullptr;
}

} // namespace

// initSteps() has to run before a workflow is laid out, since the layout picks from _allSteps.
// There is no model yet at this point, which works because the active type comes from a static
// method.
WorkflowView::WorkflowView(QWidget* parent)
    : QFrame(parent)
    , ui(std::make_unique<Ui::WorkflowViewForm>()) {
    ui->setupUi(this);
    setObjectName(QStringLiteral("_workflowView"));
    setAcceptDrops(true);
    initSteps();
    initLinks();
    initEasyMode();
    onWorkFlowTypeChanged(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
}

// Defined here because the header only declares Ui::WorkflowViewForm, and the unique_ptr needs the
// complete type to delete it.
WorkflowView::~WorkflowView() = default;

void WorkflowView::setWorkflowModel(WorkflowModel* model) {
    _workflowModel = model;
    // The model keeps this lambda and with it a pointer to the view, so it must not ask once the
    // view is gone. It may only ask about steps that have a button.
    model->setIsDone([this](eWorkflowStep step) { return button(step)->isGreen(); });
    connect(model, &WorkflowModel::sgWorkFlowTypeChangedUpdateView, this, &WorkflowView::onWorkFlowTypeChanged);
    connect(model, &WorkflowModel::sgWorkflowSaved, this, &WorkflowView::onWorkflowSaved);
    connect(model, &WorkflowModel::sgWorkflowLoaded, this, &WorkflowView::onWorkflowLoaded);
}

// Makes a button and a caption for each row of the table, hidden until a layout wants them.
// _workflowSteps later holds pointers into _allSteps, so nothing may be added to that vector once
// a workflow has been laid out: growing would move its elements.
void WorkflowView::initSteps() {
    for (const WorkflowStepButton& row : WorkflowStepButton::all()) {
        auto* const button = new WorkflowButton(ui->_stepsWidget);
        button->setObjectName(QLatin1String(row.name));
        button->setStep(row.step);
        button->setUseCheck(row.traits & WorkflowStepButton::Check);
        button->setIsGreen(row.traits & WorkflowStepButton::Done);
        button->setShowMetaInfo(row.traits & WorkflowStepButton::Badge);
        // Buttons with this trait are left unconnected, so a click on them neither moves the mark
        // nor asks for a page.
        if (!(row.traits & WorkflowStepButton::OnlyShown))
            connect(button, &WorkflowButton::clicked, this, [this, button] { press(button); });
        connect(button, &WorkflowButton::sgAnimateUpdate, this, &WorkflowView::onAnimateUpdate);

        auto* const caption = new QLabel(ui->_stepsWidget);
        caption->setStyleSheet(QStringLiteral("workflowlabel"));
        caption->setAlignment(Qt::AlignCenter);
        caption->setFixedHeight(20);
        button->hide();
        caption->hide();
        _allSteps.push_back({&row, button, caption});
    }
}

// The first matching row wins, so the order of the table counts where several rows fit. The
// pointer leads into _allSteps; null means that no row fits.
const WorkflowView::Step* WorkflowView::find(eWorkflowStep step, eWorkflowType type) const {
    const auto found = std::ranges::find_if(_allSteps, [=](const Step& its) { return its.row->isFor(step, type); });
    return found == _allSteps.end() ? nullptr : &*found;
}

WorkflowButton* WorkflowView::button(eWorkflowStep step, eWorkflowType type) const {
    const Step* const found = find(step, type);
    return found ? found->button : nullptr;
}

// Finds the hidden buttons too, so marks and green states also reach steps that the present
// workflow doesn't show.
QList<WorkflowButton*> WorkflowView::buttons() const {
    return findChildren<WorkflowButton*>();
}

void WorkflowView::initLinks() {
    connect(ui->_iterativeProcessButton, &QPushButton::clicked, this, [this] {
        // The type is looked up at the click, because one button serves two purposes;
        // initializeControls() words its label to match.
        if (WorkflowModel::getWorkflowType() == WorkflowType_PrinterProfileLinearization)
            emit sgIterativeLinearizationProcessButtonClicked();
        else
            emit sgIterativeProcessButtonClicked();
    });
    connect(ui->_linkToHoleySwatchButton, &QPushButton::clicked, this,
            &WorkflowView::sgHoleySwatchProcessButtonClicked);
    connect(ui->_displayQAButton, &QPushButton::clicked, this, &WorkflowView::sgIterativeDisplayQA);
    connect(ui->_displayButton, &QPushButton::clicked, this, &WorkflowView::sgIterativeDisplay);
    connect(ui->_projectorButton, &QPushButton::clicked, this, &WorkflowView::sgIterativeProjector);

    for (const WorkflowLink& link : WorkflowLink::all()) {
        (ui.get()->*link.label)->installEventFilter(this);
        (ui.get()->*link.button)->setFocusPolicy(Qt::StrongFocus);
    }

    // Both groups of links start disabled and wait for the slots to enable them. Until then a
    // click on a label has no effect either, as click() does nothing on a disabled button.
    onEnableIterativeWorkflow(false);
    onEnableDisplayQAButton(false);
}

// A click on the text of a link is one on its button.
bool WorkflowView::eventFilter(QObject* watched, QEvent* event) {
    // _intro becomes null when its page is deleted, so it is tested before its parent is asked
    // for.
    if (event->type() == QEvent::Resize && _intro && watched == _intro->parentWidget())
        placeIntro();
    if (event->type() == QEvent::MouseButtonRelease) {
        for (const WorkflowLink& link : WorkflowLink::all())
            if (ui.get()->*link.label == watched)
                (ui.get()->*link.button)->click();
    }
    return QWidget::eventFilter(watched, event);
}

// --- The layout of a workflow

void WorkflowView::onWorkFlowTypeChanged(eWorkflowType type, TestChartColorSpace space) {
    // A refusal to make a profile holds for one workflow only; the next one asks again.
    _isProfileGivenUp = false;
    const WorkflowLayout* const layout = WorkflowLayout::find(type);
    setWorkflowWidget(type, layout);

    const char* icon = layout ? layout->icon : nullptr;
    // Layouts without an icon of their own, and unknown types, get the printer icon of the color
    // space.
    if (!icon)
        icon = space == TestChartColorSpace_RGB ? ":/Printer-RGB-icon-16x16.png" : ":/Printer-CMYK-icon-16x16.png";
    ui->_iconLabel->setPixmap(Pictures::load(QLatin1String(icon)));
    if (layout && layout->title)
        ui->_titleLabel->setText(tr(layout->title));
    _isLocked = !layout || layout->isLocked;

    // The change may come from a workflow that was just dropped on the mask.
    if (_dropMask) {
        _dropMask->hide();
        // Deleting the mask directly could destroy it while its own drop handler is still running.
        // deleteLater() waits for the event loop, which is why the mask is hidden first.
        _dropMask->deleteLater();
    }
    initMaskWidget();

    buildWorkflowSteps();
    // Must follow buildWorkflowSteps(), which clears all marks. It uses _workflowSteps because
    // _steps is empty while the view is hidden.
    if (layout && layout->marksFirstStep)
        markOnly(_workflowSteps.first()->button);
}

// The old row is cleared even for an unknown type, which leaves no steps at all.
// initializeControls() has to come after showStep(), which sets the table's captions and icons and
// would overwrite the new names.
void WorkflowView::setWorkflowWidget(eWorkflowType type, const WorkflowLayout* layout) {
    clearSteps();
    if (!layout) {
        Logger::general().error(sourceLocation(),
                                QStringLiteral("WorkflowView::setWorkflowWidget(): unknown workflow type."));
        return;
    }
    for (const eWorkflowStep step : layout->steps) {
        if (const Step* const found = find(step, type))
            showStep(*found);
    }
    showLinks(type, *layout);
    initializeControls(type);

    // The pointer needs to know at once where the steps are.
    ui->_stepsWidget->layout()->activate();
    // The inner layout goes first, so that this one reckons with its new size. The parameter hides
    // the method, hence "this->".
    this->layout()->activate();
}

void WorkflowView::clearSteps() {
    _workflowSteps.clear();
    // takeAt() hands over the layout item but not its widget, so buttons, captions and link boxes
    // survive, hidden, for the next layout. It returns null when the layout is empty, which ends
    // the loop.
    while (const std::unique_ptr<QLayoutItem> item{ui->_stepsLayout->takeAt(0)})
        item->widget()->hide();
    qDeleteAll(std::exchange(_arrows, {}));
}

// Each step stands above its caption, and behind an arrow if there is one before it.
void WorkflowView::showStep(const Step& step) {
    // Steps take the even columns and arrows the odd ones: with two steps already there, the third
    // goes to column 4 and its arrow to column 3.
    const int column = 2 * _workflowSteps.size();
    if (column > 0) {
        auto* const arrow = new QLabel(ui->_stepsWidget);
        arrow->setPixmap(Pictures::load(QStringLiteral(":/workflownexticon.png")));
        arrow->setAlignment(Qt::AlignCenter);
        arrow->show();
        ui->_stepsLayout->addWidget(arrow, 0, column - 1);
        _arrows.append(arrow);
    }
    const QString icon = QLatin1String(step.row->icon);
    // A leading colon marks a complete resource path; other names are looked up in the folder of
    // the customization. Icon and caption are set at each showing, which undoes what
    // initializeControls() changed for an earlier workflow.
    step.button->setIcon(QIcon(icon.startsWith(':') ? icon : Customization::instance()->resourceWorkflowPath() + icon));
    step.caption->setText(tr(step.row->caption));
    ui->_stepsLayout->addWidget(step.button, 0, column, Qt::AlignHCenter);
    ui->_stepsLayout->addWidget(step.caption, 1, column);
    step.button->show();
    step.caption->show();
    _workflowSteps.append(&step);
}

void WorkflowView::showLinks(eWorkflowType type, const WorkflowLayout& layout) {
    // Begins behind the last step: five steps fill columns 0 to 8, so the two boxes go to 10 and
    // 11. Steps that were skipped for want of a button leave their columns empty.
    int column = 2 * layout.steps.size();
    for (QWidget* const box : {ui->_iterativeLinkWidget, ui->_displayQAWidget})
        ui->_stepsLayout->addWidget(box, 0, column++, Qt::AlignVCenter);
    for (const WorkflowLink& link : WorkflowLink::all()) {
        // One customization gets no projector link in the display QA workflow, even if the layout
        // lists it.
        const bool isOffered =
            layout.links.contains(link.button) &&
            !(Customization::isNorvik() && link.button == &F::_projectorButton && type == WorkflowType_DisplayQA);
        QPushButton* const button = ui.get()->*link.button;
        button->setVisible(isOffered);
        (ui.get()->*link.label)->setVisible(isOffered);
        // clearSteps() has hidden the boxes, so a box only comes back when at least one of its
        // links is offered.
        if (isOffered)
            button->parentWidget()->show();
    }
}

// What steps that several workflows share are called in this one.
void WorkflowView::initializeControls(eWorkflowType type) {
    const auto rename = [this](eWorkflowStep step, const QString& caption, const char* icon = nullptr) {
        const Step& its = *find(step, WorkflowType_Unknown);
        its.caption->setText(caption);
        if (icon)
            its.button->setIcon(QIcon(QLatin1String(icon)));
    };
    if (type == WorkflowType_PrinterQA) {
        const StringsFactory& strings = *StringsFactory::getInstance();
        rename(WorkflowStep_PatchSet, strings.controlWedgeString);
        rename(WorkflowStep_TestChart, strings.wedgeLayoutString, ":/ControlWedge-75x75.png");
    }
    if (isProjectorWorkflow(type)) {
        rename(WorkflowStep_DisplayProfileOptions, tr("Projector Settings"),
               ":/z5g2style/Projector-Profiling-Opt-75x75.png");
        getDisplayMeasurementsButton()->setIcon(QIcon(QStringLiteral(":/z5g2style/Projector-Measurement-75x75.png")));
    }
    ui->_iterativeLabel->setText(type == WorkflowType_PrinterProfileLinearization
                                     ? tr("Create profile\n with linearization")
                                     : tr("2nd iteration\nof profile"));
}

// --- Going through the steps

void WorkflowView::press(WorkflowButton* step) {
    // The mark moves in a locked workflow too; only the request for the page is held back.
    markOnly(step);
    if (!_isLocked)
        emit sgWorkflowButtonPressed(step->step());
}

void WorkflowView::markOnly(const WorkflowButton* step) {
    for (WorkflowButton* const button : buttons())
        button->setChecked(button == step);
}

// isVisible() is false while any parent is hidden, so before the view is shown this leaves _steps
// empty and currentStep() null. The place goes back to the first step and no step is marked; the
// caller or virtualClick() has to mark one.
void WorkflowView::buildWorkflowSteps() {
    _steps.clear();
    _currentStep = 0;
    for (const Step* const step : std::as_const(_workflowSteps)) {
        if (!step->button->isVisible())
            continue;
        // The row keeps the shared step while the button gets the one for the active type. press()
        // sends that one and virtualClick() compares with it.
        if (step->row->step == WorkflowStep_DisplayMeasurement)
            step->button->setStep(displayMeasurementStep(WorkflowModel::getWorkflowType(), step->button->step()));
        _steps.append(step->button);
    }
    markOnly(nullptr);
    prepareForKeyboard();
    updateEasyModeIndicator();
}

void WorkflowView::goNext() {
    if (canGoNext()) {
        // The place changes before the click, so that whatever answers the click already finds the
        // new step.
        ++_currentStep;
        updateEasyModeIndicator();
        currentStep()->click();
    } else {
        emit sgHomeButtonClicked();
    }
}

void WorkflowView::goPrevious() {
    if (!canGoPrevious()) {
        emit sgHomeButtonClicked();
        return;
    }
    --_currentStep;
    updateEasyModeIndicator();
    currentStep()->click();
}

void WorkflowView::goFirst(bool click) {
    _currentStep = 0;
    if (_steps.isEmpty())
        return;
    updateEasyModeIndicator();
    // A single step is only marked: setChecked() doesn't emit clicked(), so no page is asked for.
    if (click && _steps.size() > 1)
        currentStep()->click();
    else
        currentStep()->setChecked(true);
}

// Emits no request, so the main window can answer press() with it without going round in circles.
// For a step that isn't in the row the marks are cleared, but the place stays.
void WorkflowView::virtualClick(eWorkflowStep step) {
    const auto found = std::find_if(_steps.begin(), _steps.end(),
                                    [step](const WorkflowButton* button) { return button->step() == step; });
    if (found != _steps.end())
        _currentStep = int(found - _steps.begin());
    markOnly(found == _steps.end() ? nullptr : *found);
    updateEasyModeIndicator();
    QTimer::singleShot(100, this, &WorkflowView::offerIntro); // once the page's parts have their places
}

bool WorkflowView::canGoNext() const {
    // With four steps, place 2 can go on (3 < 4) and place 3 can't. An empty row can't either.
    return _currentStep + 1 < _steps.size();
}

bool WorkflowView::canGoPrevious() const {
    return _currentStep > 0;
}

bool WorkflowView::isProfilePending() const {
    const ProfilePage* const page = basicProfilePage();
    return page && !_isProfileGivenUp && page->isDataComplete() && !page->isProfileSaved();
}

// True lets the caller leave. "No" is remembered, so a second call returns true without asking.
// "Yes" starts the making of the profile but still returns false, as does Cancel: the user stays
// and sees the result, and the next call asks again only if the profile is still not saved.
bool WorkflowView::finalizeBasicWorkflow() {
    if (!isProfilePending())
        return true;

    const QString question = tr("A profile file has not yet been created from your measurement data.\nDo you want to "
                                "create a profile before leaving this workflow?");
    const auto answer = MessageBox::question(this, Customization::instance()->productName(), question,
                                             QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel);
    if (answer == QMessageBox::Yes) {
        press(_steps.last()); // which shows its name, and how it went
        basicProfilePage()->onCreateAndSaveProfile();
    }
    _isProfileGivenUp = answer == QMessageBox::No; // Esc gives nothing up
    return _isProfileGivenUp;
}

// --- What the pages tell

void WorkflowView::onWorkflowStepSetGreen(eWorkflowStep step, bool isGreen) {
    for (WorkflowButton* const button : buttons())
        if (sharedStep(button->step()) == sharedStep(step))
            button->setIsGreen(isGreen);
}

// The first table entry that contains the shared step decides which buttons run and for how long.
// Without an entry, only the buttons of the step itself run, for 1600 ms.
void WorkflowView::onAnimateUpdate(eWorkflowStep step) {
    const QList<WorkflowAnimation>& animations = WorkflowAnimation::all();
    const auto animation = std::find_if(animations.begin(), animations.end(), [step](const WorkflowAnimation& its) {
        return its.steps.contains(sharedStep(step));
    });
    if (animation != animations.end()) {
        for (const WorkflowAnimation::Run& run : animation->runs)
            button(run.step)->showUpdateAnimation(run.milliseconds);
        return;
    }
    for (WorkflowButton* const button : buttons())
        if (sharedStep(button->step()) == sharedStep(step))
            button->showUpdateAnimation(1600);
}

void WorkflowView::onEnableIterativeWorkflow(bool enable) {
    // The list's type is spelled out because buttons and labels have different pointer types, from
    // which none could be deduced.
    for (QWidget* const widget :
         std::initializer_list<QWidget*>{ui->_iterativeProcessButton, ui->_iterativeLabel, ui->_linkToHoleySwatchButton,
                                         ui->_linkToHoleySwatchLabel})
        widget->setEnabled(enable);
}

void WorkflowView::onEnableDisplayQAButton(bool enable) {
    ui->_displayQAButton->setEnabled(enable);
    ui->_displayQALabel->setEnabled(enable);
}

void WorkflowView::onWorkflowSaved(bool success) {
    if (!success)
        MessageBox::critical(this, tr("Workflow"), tr("Error saving workflow"));
}

void WorkflowView::onWorkflowLoaded(bool success) {
    if (success)
        buildWorkflowSteps();
    else
        MessageBox::critical(this, tr("Workflow"), tr("Error loading workflow"));
}

void WorkflowView::dragEnterEvent(QDragEnterEvent* event) {
    // Qt sends a widget no move or drop events for a drag whose entry it hasn't accepted.
    event->acceptProposedAction();
}

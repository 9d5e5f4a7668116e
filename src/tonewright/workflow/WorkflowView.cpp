#include "workflow/WorkflowView.h"

#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "vocabulary/BasicWorkflows.h"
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

ProfilePage* basicProfilePage() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    if (type == WorkflowType_DisplayProfileEasy || type == WorkflowType_ProjectorProfileEasy)
        return provided<DisplayProfilePage>();
    return isBasicPrinterWorkflow(type) ? provided<PrinterProfilePage>() : nullptr;
}

} // namespace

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

WorkflowView::~WorkflowView() = default;

void WorkflowView::setWorkflowModel(WorkflowModel* model) {
    _workflowModel = model;
    connect(model, &WorkflowModel::sgWorkFlowTypeChangedUpdateView, this, &WorkflowView::onWorkFlowTypeChanged);
    connect(model, &WorkflowModel::sgWorkflowSaved, this, &WorkflowView::onWorkflowSaved);
    connect(model, &WorkflowModel::sgWorkflowLoaded, this, &WorkflowView::onWorkflowLoaded);
}

void WorkflowView::initSteps() {
    for (const WorkflowStepButton& step : WorkflowStepButton::all()) {
        WorkflowButton* const button = ui.get()->*step.button;
        button->setStep(step.step);
        button->setUseCheck(step.useCheck);
        button->setIsGreen(step.isGreen);
        button->setShowMetaInfo(step.showMetaInfo);
        if (step.editionIcon)
            button->setIcon(QIcon(Customization::instance()->resourceWorkflowPath() + QLatin1String(step.editionIcon)));
        if (step.canBePressed)
            connect(button, &WorkflowButton::clicked, this, [this, button] { press(button); });
        connect(button, &WorkflowButton::sgAnimateUpdate, this, &WorkflowView::onAnimateUpdate);
    }
}

void WorkflowView::initLinks() {
    connect(ui->_iterativeProcessButton, &QPushButton::clicked, this, [this] {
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

    onEnableIterativeWorkflow(false);
    onEnableDisplayQAButton(false);
}

// A click on the text of a link is one on its button.
bool WorkflowView::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::MouseButtonRelease) {
        for (const WorkflowLink& link : WorkflowLink::all())
            if (ui.get()->*link.label == watched)
                (ui.get()->*link.button)->click();
    }
    return QWidget::eventFilter(watched, event);
}

// --- The layout of a workflow

void WorkflowView::onWorkFlowTypeChanged(eWorkflowType type, TestChartColorSpace space) {
    const WorkflowLayout* const layout = WorkflowLayout::find(type);
    initializeControls(type);
    setWorkflowWidget(type, layout);

    const char* icon = layout ? layout->icon : nullptr;
    if (!icon)
        icon = space == TestChartColorSpace_RGB ? ":/Printer-RGB-icon-16x16.png" : ":/Printer-CMYK-icon-16x16.png";
    ui->_iconLabel->setPixmap(Pictures::load(QLatin1String(icon)));
    if (layout && layout->title)
        ui->_titleLabel->setText(tr(layout->title));
    _isLocked = !layout || layout->isLocked;

    // The change may come from a workflow that was just dropped on the mask.
    if (_dropMask) {
        _dropMask->hide();
        _dropMask->deleteLater();
    }
    initMaskWidget();

    buildWorkflowSteps();
    if (layout && layout->marksFirstStep)
        markOnly(ui.get()->*layout->steps.first());
}

void WorkflowView::setWorkflowWidget(eWorkflowType type, const WorkflowLayout* layout) {
    for (int i = 0; i < ui->verticalLayout->count(); ++i)
        if (QWidget* const page = ui->verticalLayout->itemAt(i)->widget())
            page->hide();
    if (!layout) {
        Logger::general().error(sourceLocation(),
                                QStringLiteral("WorkflowView::setWorkflowWidget(): unknown workflow type."));
        return;
    }

    QList<WorkflowButton*> steps;
    for (const StepMember step : layout->steps)
        steps.append(ui.get()->*step);
    for (const QGridLayout* const row : {ui->gridLayout, ui->gridLayout_2})
        showSteps(*row, steps);
    for (const WorkflowLink& link : WorkflowLink::all()) {
        const bool isOffered =
            layout->links.contains(link.button) &&
            !(Customization::isNorvik() && link.button == &F::_projectorButton && type == WorkflowType_DisplayQA);
        (ui.get()->*link.button)->setVisible(isOffered);
        (ui.get()->*link.label)->setVisible(isOffered);
    }

    // The pointer needs to know at once where the steps are.
    QWidget* const page = ui.get()->*layout->page;
    page->show();
    page->layout()->activate();
    this->layout()->activate();
}

// Each step stands above its caption; of the arrows between two steps the last one is shown.
void WorkflowView::showSteps(const QGridLayout& row, const QList<WorkflowButton*>& steps) {
    QWidget* arrow = nullptr;
    bool isFirst = true;
    for (int column = 0; column < row.columnCount(); ++column) {
        QLayoutItem* const item = row.itemAtPosition(0, column);
        auto* const step = item ? qobject_cast<WorkflowButton*>(item->widget()) : nullptr;
        if (!step) {
            if (item && qobject_cast<QLabel*>(item->widget())) {
                arrow = item->widget();
                arrow->hide();
            }
            continue;
        }
        const bool isShown = steps.contains(step);
        step->setVisible(isShown);
        row.itemAtPosition(row.rowCount() - 1, column)->widget()->setVisible(isShown);
        if (isShown && !isFirst && arrow)
            arrow->show();
        isFirst &= !isShown;
    }
}

// What steps that several workflows share are called in this one.
void WorkflowView::initializeControls(eWorkflowType type) {
    const bool isPrinterQA = type == WorkflowType_PrinterQA;
    const StringsFactory& strings = *StringsFactory::getInstance();
    ui->_patchSetLabel->setText(isPrinterQA ? strings.controlWedgeString : tr("Patch Set"));
    ui->_testChartLabel->setText(isPrinterQA ? strings.wedgeLayoutString : tr("Test Chart"));
    ui->_testChartButton->setIcon(
        QIcon(isPrinterQA ? QStringLiteral(":/ControlWedge-75x75.png") : QStringLiteral(":/IconTestChart.png")));
    ui->_iterativeLabel->setText(type == WorkflowType_PrinterProfileLinearization
                                     ? tr("Create profile\n with linearization")
                                     : tr("2nd iteration\nof profile"));

    const bool isProjector = isProjectorWorkflow(type);
    const QString folder = Customization::instance()->resourceWorkflowPath();
    ui->_displayProfileOptionsLabel->setText(isProjector ? tr("Projector Settings") : tr("Display Settings"));
    ui->_displayProfileOptionsButton->setIcon(
        QIcon(isProjector ? QStringLiteral(":/z5g2style/Projector-Profiling-Opt-75x75.png")
                          : folder + QLatin1String("Display-Profiling-Opt-75x75.png")));
    ui->_displayPatchesMeasurementButton->setIcon(
        QIcon(isProjector ? QStringLiteral(":/z5g2style/Projector-Measurement-75x75.png")
                          : folder + QLatin1String("Display-Measurement-75x75.png")));
}

// --- Going through the steps

void WorkflowView::press(WorkflowButton* step) {
    markOnly(step);
    if (!_isLocked)
        emit sgWorkflowButtonPressed(step->step());
}

void WorkflowView::markOnly(const WorkflowButton* step) {
    for (WorkflowButton* const button : findChildren<WorkflowButton*>())
        button->setChecked(button == step);
}

// The form has them from left to right.
void WorkflowView::buildWorkflowSteps() {
    _steps.clear();
    _currentStep = 0;
    for (WorkflowButton* const button : findChildren<WorkflowButton*>()) {
        if (!button->isVisible())
            continue;
        if (button == ui->_displayPatchesMeasurementButton)
            button->setStep(displayMeasurementStep(WorkflowModel::getWorkflowType(), button->step()));
        _steps.append(button);
    }
    markOnly(nullptr);
    prepareForKeyboard();
    updateEasyModeIndicator();
}

void WorkflowView::goNext() {
    if (canGoNext()) {
        ++_currentStep;
        updateEasyModeIndicator();
        currentStep()->click();
    } else if (finalizeBasicWorkflow()) {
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
    if (click && _steps.size() > 1)
        currentStep()->click();
    else
        currentStep()->setChecked(true);
}

void WorkflowView::virtualClick(eWorkflowStep step) {
    const auto found = std::find_if(_steps.begin(), _steps.end(),
                                    [step](const WorkflowButton* button) { return button->step() == step; });
    if (found != _steps.end())
        _currentStep = int(found - _steps.begin());
    markOnly(found == _steps.end() ? nullptr : *found);
    updateEasyModeIndicator();
}

bool WorkflowView::canGoNext() const {
    return _currentStep + 1 < _steps.size();
}

bool WorkflowView::canGoPrevious() const {
    return _currentStep > 0;
}

bool WorkflowView::isProfilePending() const {
    const ProfilePage* const page = basicProfilePage();
    return page && page->isDataComplete() && !page->isProfileSaved();
}

bool WorkflowView::finalizeBasicWorkflow() {
    if (!isProfilePending())
        return true;

    const QString question = tr("A profile file has not yet been created from your measurement data.\nDo you want to "
                                "create a profile before leaving this workflow?");
    if (MessageBox::question(this, Customization::instance()->productName(), question) != QMessageBox::Yes)
        return true;
    basicProfilePage()->onCreateAndSaveProfile();
    return false;
}

// --- What the pages tell

void WorkflowView::onWorkflowStepSetGreen(eWorkflowStep step, bool isGreen) {
    for (WorkflowButton* const button : findChildren<WorkflowButton*>())
        if (sharedStep(button->step()) == sharedStep(step))
            button->setIsGreen(isGreen);
}

void WorkflowView::onAnimateUpdate(eWorkflowStep step) {
    const QList<WorkflowAnimation>& animations = WorkflowAnimation::all();
    const auto animation = std::find_if(animations.begin(), animations.end(), [step](const WorkflowAnimation& its) {
        return its.steps.contains(sharedStep(step));
    });
    if (animation != animations.end()) {
        for (const WorkflowAnimation::Run& run : animation->runs)
            (ui.get()->*run.button)->showUpdateAnimation(run.milliseconds);
        return;
    }
    for (WorkflowButton* const button : findChildren<WorkflowButton*>())
        if (sharedStep(button->step()) == sharedStep(step))
            button->showUpdateAnimation(1600);
}

void WorkflowView::onEnableIterativeWorkflow(bool enable) {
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

// --- Steps whose signals the pages wait for

// clang-format off
WorkflowButton* WorkflowView::getPrinterQAReferenceButton() const { return ui->_printerQAReferenceButton; }
WorkflowButton* WorkflowView::getPrinterQAReportButton() const { return ui->_qaReportButton; }
WorkflowButton* WorkflowView::getPatchSetButton() const { return ui->_patchSetButton; }
WorkflowButton* WorkflowView::getTestChartButton() const { return ui->_testChartButton; }
WorkflowButton* WorkflowView::getMeasurementButton() const { return ui->_measurementButton; }
WorkflowButton* WorkflowView::getLinearizationButton() const { return ui->_linearizationButton; }
WorkflowButton* WorkflowView::getProfileSettingsButton() const { return ui->_profileSettingsButton; }
WorkflowButton* WorkflowView::getOBCParametersButton() const { return ui->_obcButton; }
WorkflowButton* WorkflowView::getLightingParametersButton() const { return ui->_lightingButton; }
WorkflowButton* WorkflowView::getIccProfileButton() const { return ui->_iccProfileButton; }
WorkflowButton* WorkflowView::getHoleySwatchButton() const { return ui->_holeySwatchButton; }
WorkflowButton* WorkflowView::getDataSetAButton() const { return ui->_dataSetAButton; }
WorkflowButton* WorkflowView::getDataSetBButton() const { return ui->_dataSetBButton; }
WorkflowButton* WorkflowView::getComparisonButton() const { return ui->_comparisonButton; }
WorkflowButton* WorkflowView::getDefineMeasurementButton() const { return ui->_btnDefineMeasurement; }
WorkflowButton* WorkflowView::getDefineChartButton() const { return ui->_btnDefineChart; }
WorkflowButton* WorkflowView::getDisplayProfileOptionsButton() const { return ui->_displayProfileOptionsButton; }
WorkflowButton* WorkflowView::getDisplayPatchSetButton() const { return ui->_displayPatchSetButton; }
WorkflowButton* WorkflowView::getDisplayMeasurementsButton() const { return ui->_displayPatchesMeasurementButton; }
WorkflowButton* WorkflowView::getDisplayProfileSettingsButton() const { return ui->_displayProfileSettingsButton; }
WorkflowButton* WorkflowView::getIccDisplayProfileButton() const { return ui->_iccDisplayProfileButton; }
WorkflowButton* WorkflowView::getDisplayQAReferenceButton() const { return ui->_displayQAReferenceButton; }
WorkflowButton* WorkflowView::getPatchSetEditorButton() const { return ui->_btnPatchSetEditor; }
WorkflowButton* WorkflowView::getSourceProfileButton() const { return ui->_btnSourceProfile; }
WorkflowButton* WorkflowView::getDestinationProfileButton() const { return ui->_btnDestinationProfile; }
WorkflowButton* WorkflowView::getDeviceLinkProfileSettingsButton() const { return ui->_btnLinkProfileSettings; }
WorkflowButton* WorkflowView::getDeviceLinkProfileButton() const { return ui->_btnICCLinkProfile; }
// clang-format on

void WorkflowView::dragEnterEvent(QDragEnterEvent* event) {
    event->acceptProposedAction();
}

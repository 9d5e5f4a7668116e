/*
 * Lets the user pick one end of a link, source or destination, and edit how its measurements are
 * read and smoothed. A path from the dialog or from a drop goes through onProfileDropped into the
 * workflow, and onUpdateView reads the state back from there to fill the widgets. The settings,
 * both gamuts and the flags that show them live in the workflow, so the page for the other end
 * works on the same data. The page itself remembers just which profile its gamut was last drawn
 * for. The workflow may be null, and the slots that need it then return early.
 */
#include "link/SelectProfilesView.h"

#include "engine/RefraxSDKWrapper.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "gamut/GamutDescription.h"
#include "link/LinkProfileWorkflow.h"
#include "ui_SelectProfilesForm.h"
#include "widgets/FileLists.h"
#include "widgets/PageFiles.h"
#include "widgets/Pictures.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDropEvent>
#include <QFileInfo>
#include <QTimer>

#include <algorithm>

namespace {

// The entries of the list; the one after them is the slider's.
constexpr std::array smoothingPresets{50.0, 0.0, 100.0};
// With three presets this is 3, which is also the index that a search through them gives for any
// other value. The slider's entry must therefore come right after the presets in the form's list.
constexpr int customSmoothing = smoothingPresets.size();

} // namespace

SelectProfilesView::SelectProfilesView(eLinkInput input, QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::SelectProfilesForm>())
    , _input(input)
    , _step(input == LinkInput_Source ? WorkflowStep_SelectSourceProfile : WorkflowStep_SelectDestinationProfile) {
    ui->setupUi(this);
    setAcceptDrops(true);
    ui->label->setPixmap(Pictures::load(":/Profile-icon-16x16.png"));
    ui->label_2->setPixmap(Pictures::load(":/z5g2style/Profile-icon-disabled-75x75.png"));
    ui->gamutWidget->initGamutWindow();
    ui->gamutWidget->showLegend = true;
    ui->gamutWidget->zoom = 80; // higher than wide: else the names of the axes are cut off
    ui->measurementConditionWidget->setFixedDisplay(input);
    ui->measurementConditionWidget->setMeasurementName(tr("Source"));
    ui->measurementConditionWidget->setAnchorName(tr("Destination"));

    // A connection passes on later toggles only; until the first one a section stays as the form
    // has set it.
    for (const auto& [button, section] : {std::pair(ui->measurementsButton, ui->measurementCondWidget),
                                          {ui->printerButton, ui->printerWidget},
                                          {ui->paperButton, ui->paperWidget},
                                          {ui->btnSmoothing, ui->smoothingWidget}})
        connect(button, &QPushButton::toggled, section, &QWidget::setVisible);
    // The signal clicked, unlike toggled, isn't sent by setChecked. So
    // updateGamutListFromWorkflow, which is called from here, can set these buttons without coming
    // back.
    for (const auto& [button, shown] :
         {std::pair(ui->_btnShowSource, LinkInput_Source), {ui->_btnShowDestination, LinkInput_Destination}})
        connect(button, &QPushButton::clicked, this, [this, shown = shown](bool checked) {
            _workflow->showsGamut[shown] = checked; // the button is enabled for a workflow's gamut only
            updateGamutListFromWorkflow();
        });
    connect(ui->illuminationWidget, &IlluminationConditionWidget::sgActiveIllumination, this,
            &SelectProfilesView::onIlluminationChanged);
    // The signal activated comes from the user's choice alone, so showSmoothing can set the index
    // without writing to the workflow.
    connect(ui->cbSmoothingType, qOverload<int>(&QComboBox::activated), this, &SelectProfilesView::onSmoothingChosen);
    connect(ui->sliderSmoothing, &RowanStyleSliderWidget::dataChanged, this, &SelectProfilesView::onSmoothingChosen);
    updateGamutListFromWorkflow();
    // The workflow is looked up at each call, as it may have been exchanged or taken away since.
    keepFileListsFilled(*this, [this] {
        if (_workflow)
            _workflow->followProfiles();
    });
}

// Defined here, where the form's class is complete, as the header only declares it and unique_ptr
// must delete it.
SelectProfilesView::~SelectProfilesView() = default;

void SelectProfilesView::setWorkflow(LinkProfileWorkflow* workflow) {
    _workflow = workflow;
    // Forgotten so that the new workflow gets a gamut of its own even when its profile is the one
    // shown before.
    _shownGamut = {};
    // With null, onUpdateView returns at once. It is this call that takes the former workflow's
    // gamuts out of the view, which has only plain pointers to them.
    updateGamutListFromWorkflow();
    onUpdateView();
}

void SelectProfilesView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (_workflow)
        _workflow->setActiveWorkflowStep(_step);
    onUpdateView();
    // The other page may have switched a gamut on or off while this one was hidden, so the buttons
    // and the list are taken anew.
    updateGamutListFromWorkflow();
}

// --- Choosing

void SelectProfilesView::onImportButtonPressed(eWorkflowStep step) {
    if (step == _step)
        QTimer::singleShot(100, this, &SelectProfilesView::onLaunchImportDialog); // once the button is up again
}

void SelectProfilesView::onLaunchImportDialog() {
    if (!_workflow)
        return;
    const QString path =
        PageFiles::askToOpen(this, tr("Select printer profile"), WorkspaceUtilities::getUserProfilePath(),
                             tr("ICC Profiles (*%1 *%2)").arg(".icm", ".icc"));
    // An empty path counts as missing too, and ends here without a message.
    if (!QFileInfo::exists(path))
        return;
    // Asked before loading so that the user learns the reason. A dropped file of another kind
    // skips this question and gets the general warning of onProfileDropped.
    if (!LinkProfileWorkflow::isPrinterProfile(path)) {
        WorkFlow::msgInfo(_input == LinkInput_Source
                              ? tr("Only regular printer profiles may be selected as source profiles")
                              : tr("Only regular printer profiles may be selected as destination profiles"));
        return;
    }
    emit sgAnimateUpdate(_step);
    onProfileDropped(path);
}

// The dialog and the drop meet here. A load that fails leaves the workflow as it was, so there is
// nothing to show anew.
void SelectProfilesView::onProfileDropped(const QString& path) {
    if (!_workflow || path.isEmpty())
        return;
    if (!_workflow->loadProfile(_input, path))
        MessageBox::warning(this, Customization::instance()->productName(), tr("Cannot load profile"));
}

void SelectProfilesView::dragEnterEvent(QDragEnterEvent* event) {
    event->acceptProposedAction();
}

// The path is copied into the delayed call, which is dropped if the page is destroyed first. The
// workflow may go in the meantime, so onProfileDropped checks it again.
void SelectProfilesView::dropEvent(QDropEvent* event) {
    const QString path = FileUtility::getInstance()->takeFirstNameFromDroppedFileEvent(event);
    if (WorkspaceUtilities::hasProfileExtension(path)) // there may be a question, which shouldn't hold the drag up
        QTimer::singleShot(0, this, [this, path] { onProfileDropped(path); });
}

// The update shows the new selection in the widgets but doesn't draw the gamut again, since
// updateGamutGraph looks at the profile alone.
void SelectProfilesView::onIlluminationChanged(eIlluminationMode mode) {
    if (!_workflow)
        return;
    _workflow->chooseMeasurementCondition(_input, mode);
    onUpdateView();
    emit _workflow->sgClearLinkProfileResults(); // as the settings' page does
}

void SelectProfilesView::onSmoothingChosen() {
    const int choice = ui->cbSmoothingType->currentIndex();
    ui->customSmoothingWidget->setVisible(choice == customSmoothing);
    if (!_workflow)
        return;
    // Entry 1 stores 0.0 and entry 2 stores 100.0, while entry 3 has no preset and must not reach
    // the array: it takes the slider's value.
    _workflow->info().inputs[_input].smoothing =
        choice == customSmoothing ? ui->sliderSmoothing->data() : smoothingPresets[choice];
    emit _workflow->sgClearLinkProfileResults();
}

// --- Showing

void SelectProfilesView::onUpdateView() {
    if (!_workflow)
        return;
    // A profile whose file has gone, or that has no measured color, counts as not loaded: the page
    // goes back to its prompt and the step loses its green mark.
    const bool isLoaded =
        _workflow->hasProfile(_input) && _workflow->testChartInfo(_input).hasAtLeastOneMeasuredColor();
    ui->profileViewStackedWidget->setCurrentWidget(isLoaded ? ui->optionsPage : ui->profilePromptPage);
    ui->_titleLabel->setText(isLoaded ? QFileInfo(_workflow->profileName(_input)).fileName() : tr("Profile Name"));
    showMeasurements(isLoaded);
    showSmoothing();
    if (isLoaded)
        updateGamutGraph();
    const YKColorSpace space = _workflow->info().inputs[_input].colorSpace;
    emit sgUpdateMetaInfo(isLoaded ? RefraxSDKWrapper::getColorSpaceName(space) : QString());
    emit sgWorkflowStepSetGreen(_step, isLoaded);
}

void SelectProfilesView::showMeasurements(bool isLoaded) {
    const TestChartInfo& chart = _workflow->testChartInfo(_input);
    const std::pair<QLabel*, QString> texts[] = {
        {ui->lblMeasGeo, StringsFactory::getInstance()->measurementConditionString},
        {ui->lblPrinterInfo, chart.printerName},
        {ui->lblPrinterType, PrinterTypes::getPrinterTypeMap().value(chart.printerType)},
        {ui->lblPaperInfo, chart.paper},
        {ui->lblPaperType, PrinterTypes::getPaperTypeMap().value(chart.paperType)},
    };
    for (const auto& [label, text] : texts)
        label->setText(isLoaded ? text : QStringLiteral("?"));

    // The condition widget shows both ends, but isLoaded speaks of this page's own profile.
    // Without that one, the other end's calibration is hidden as well.
    const auto calibration = [&](eLinkInput input) {
        return isLoaded ? _workflow->testChartInfo(input).measurementCalibration : CalibrationStandard_Unset;
    };
    ui->measurementConditionWidget->setAnchorCalibration(calibration(LinkInput_Destination));
    ui->measurementConditionWidget->setMeasurementCalibration(calibration(LinkInput_Source));

    YKCT::IlluminationModeList conditions;
    _workflow->measurementConditionChoices(LinkProfileWorkflow::mconditionChoice(_input), conditions);
    ui->illuminationWidget->setMeasurementConditionChoices(conditions);
    ui->illuminationWidget->setMeasurementConditionSelection(isLoaded ? chart.selectedMeasurementCondition
                                                                      : IlluminationMode_Unset);
    if (_workflow->_mismatchText.isEmpty())
        ui->illuminationWidget->clearWarning();
    else
        ui->illuminationWidget->setWarning(_workflow->_mismatchText, _workflow->_labelA + ':',
                                           _workflow->_conditionNameA, _workflow->_labelB + ':',
                                           _workflow->_conditionNameB);
    // Comes last, after the choices, the selection and the warning have been set.
    ui->illuminationWidget->onUpdateWidget();
}

void SelectProfilesView::showSmoothing() {
    const double smoothing = _workflow->info().inputs[_input].smoothing;
    // The comparison can be exact because a preset is stored as the very number in the array.
    // 100.0 gives entry 2 and 30.0 gives 3, the slider's; a slider left at exactly 50 comes back
    // as entry 0.
    const int choice = std::ranges::find(smoothingPresets, smoothing) - smoothingPresets.begin();
    ui->cbSmoothingType->setCurrentIndex(choice);
    ui->sliderSmoothing->setData(smoothing);
    ui->customSmoothingWidget->setVisible(choice == customSmoothing);
}

// The gamut is that of the profile's table, whatever condition is selected.
void SelectProfilesView::updateGamutGraph() {
    const RememberedFile& profile = _workflow->info().inputs[_input].profile;
    // Stores the new profile and compares the one it replaces, so repeated updates for the same
    // profile don't calculate the gamut again.
    if (std::exchange(_shownGamut, profile) == profile)
        return;
    auto& gamuts = _workflow->gamuts;
    // Moving it out leaves this page's place empty for the new gamut, while the old object lives
    // on until the function returns.
    const auto former = std::move(gamuts[_input]); // which the view still lists
    const TestChartInfo& chart = _workflow->testChartInfo(_input);
    ui->gamutWidget->onUpdateGamutGraph(_workflow->profileName(_input), chart.getTestChartPatches(),
                                        chart.hasMeasuredColor(chart.selectedMeasurementCondition),
                                        _input == LinkInput_Source, gamuts[LinkInput_Source],
                                        gamuts[LinkInput_Destination], _workflow->showsGamut[LinkInput_Source],
                                        _workflow->showsGamut[LinkInput_Destination]);
    // The former gamut is destroyed after this, at the end of the function. Slots that are
    // connected directly can thus still exchange a list that points to it.
    emit sgGamutChanged();
}

void SelectProfilesView::updateGamutListFromWorkflow() {
    QList<GamutDescription*> gamuts;
    for (const auto& [button, input] :
         {std::pair(ui->_btnShowSource, LinkInput_Source), {ui->_btnShowDestination, LinkInput_Destination}}) {
        // The workflow keeps the ownership. Without a workflow both buttons are disabled and the
        // view gets an empty list.
        GamutDescription* const gamut = _workflow ? _workflow->gamuts[input].get() : nullptr;
        button->setEnabled(gamut);
        if (!gamut)
            continue;
        // The flag in the workflow is the one that counts; the gamut and the button are merely
        // brought into line with it.
        gamut->visible = _workflow->showsGamut[input];
        button->setChecked(gamut->visible);
        gamuts += gamut;
    }
    ui->gamutWidget->SetGamutList(gamuts);
    ui->gamutWidget->update();
}

#include "moc_SelectProfilesView.cpp"

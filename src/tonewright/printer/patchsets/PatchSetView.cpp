/*
 * Shows the page on which a workflow's patches are chosen, and hands what the user sets to the
 * PatchSetModel. Edits of the patches run through change() or replace(), which let the model ask
 * first; after a refusal onUpdateView() puts the controls back to the model's values. The model's
 * signals lead to the onUpdate slots, which fill the controls and draw the tiles of the selected
 * group. Which sections appear depends on workflow type and colour space; _arrangedFor remembers
 * both, so that the page is arranged anew only when they differ.
 */
#include "printer/patchsets/PatchSetView.h"

#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "patches/BasePatchSetView.h"
#include "patches/PatchSetScene.h"
#include "printer/patchsets/PatchSetModel.h"
#include "ui_PatchSetForm.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "widgets/FileLists.h"
#include "widgets/HeadsUpHelpWidget.h"
#include "widgets/QxtConfirmationMessage.h"
#include "workflow/StringsFactory.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>
#include <QShowEvent>

#include <algorithm>

using YKCT::PatchCollection;

namespace {

constexpr int MostPatches = 6000, MostLinearizationSteps = 100;
constexpr int ManyPatches = 3000;    // beyond, the page warns
constexpr int EvenWeighting = 50;    // the model's dark/light ratio where the slider shows 0
constexpr int HintDuration = 20'000; // ms
constexpr int WarningPause = 20'000; // ms
constexpr QLatin1String optionShowOptimizeGuiHint{"ShowOptimizeGuiHint"};

bool isWorkflow(eWorkflowType type) {
    return WorkflowModel::getWorkflowType() == type;
}

bool isOptimization() {
    return isWorkflow(WorkflowType_PrinterProfileOptimization);
}

bool isProfiling() {
    return isWorkflow(WorkflowType_PrinterProfilePro) || isWorkflow(WorkflowType_PrinterProfileOBC);
}

} // namespace

// --- Sections

void PatchSetView::Section::setShown(bool shown) const {
    heading->setVisible(shown);
    line->setVisible(shown);
    // Last, because setOpen() looks at whether the heading is hidden.
    setOpen(heading->isChecked());
}

void PatchSetView::Section::setOpen(bool open) const {
    heading->setChecked(open);
    // isHidden() is about the heading itself. isVisible() would also be false while the page is
    // off screen, and the body would then stay shut when the page appears.
    body->setVisible(!heading->isHidden() && open);
    // The count stands in for a folded body. The ink limit and linearization sections are set up
    // without one, hence the test.
    if (count)
        count->setVisible(!heading->isHidden() && !open);
}

// A section that the user has folded stays so.
void PatchSetView::Section::setProtected(bool isProtected) const {
    // WA_ForceDisabled tells whether the heading itself was disabled; isEnabled() would also be
    // false under a disabled parent. Without this return, each update of the page would open an
    // unprotected section again.
    if (heading->testAttribute(Qt::WA_ForceDisabled) == isProtected)
        return;
    heading->setDisabled(isProtected);
    setOpen(!isProtected);
}

// --- The page

PatchSetView::PatchSetView(PatchSetModel* model, QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::patchSetForm>())
    , _model(model)
    , _imagePatchScene(new PatchSetScene(this)) {
    ui->setupUi(this);
    setObjectName(QStringLiteral("_patchSetView"));
    // The sections only point to widgets of the form, so they can't be filled before setupUi() has
    // made those.
    _generator = {ui->_numberOfPatchesButton, ui->_numberOfPatchesWidget, ui->lineGeneric, ui->_lblNumberOfPatches};
    _spotColors = {ui->_additionalPatchesButton, ui->_additionalPatchesWidget, ui->lineOptimization,
                   ui->_lblSpotColorTotal};
    _imageColors = {ui->_patchesFromImageBtn, ui->_patchesFromImageWidget, ui->lineImage, ui->_lblImageColorTotal};
    _inkLimit = {ui->_inkLimitingButton, ui->_inkLimitingWidget, ui->lineInkLimiting};
    _linearization = {ui->_linearizationButton, ui->_linearizationWidget, ui->lineLinearization};
    ui->_colorSpaceIndicatorWidget->setModel(model);
    ui->_spotColorSlider->setUpperLimit(MAX_GRANULARITY);

    ui->_reflectionContainerWidget->setWidgetToReflect(ui->_stackWidget);
    for (QGraphicsView* const view : std::initializer_list<QGraphicsView*>{
             ui->_allPatchView, ui->_genPatchView, ui->_spotPatchView, ui->_imgImageView, ui->_imgPatchView}) {
        BasePatchSetView::setColorScene(view == ui->_imgPatchView ? _imagePatchScene : new QGraphicsScene(this), view);
        view->setAcceptDrops(false); // they are for the area around it
        // The resize of a viewport reaches eventFilter(), which fits the scenes to their new room.
        view->viewport()->installEventFilter(this);
    }

    _hint = new HeadsUpHelpWidget(ui->_displayWidget);
    _hint->settingsKey = optionShowOptimizeGuiHint;
    _hint->hide();
    // The hint lies over this widget without a layout, so eventFilter() has to pass each new size
    // on to it.
    ui->_displayWidget->installEventFilter(this);
    _hintTimer.setSingleShot(true);
    connect(&_hintTimer, &QTimer::timeout, _hint, &HintOverlay::hideIntro);

    connect(model, &PatchSetModel::sgWorkFlowTypeChanged, this, &PatchSetView::onWorkFlowTypeChanged);
    connect(model, &PatchSetModel::sgUpdateView, this, &PatchSetView::onUpdateView);
    connect(model, &PatchSetModel::sgUpdateColorPatchesView, this, &PatchSetView::onUpdateColorPatchesView);
    connect(model, &PatchSetModel::sgUpdateColorGroupsView, this, &PatchSetView::onUpdateColorGroupsView);
    connect(model, &PatchSetModel::sgUpdateWriteProtection, this, &PatchSetView::onUpdateWriteProtection);
    connectControls();
    keepFileListsFilled(*this, [this] { listFiles(); });
}

PatchSetView::~PatchSetView() = default;

void PatchSetView::connectControls() {
    // Ties a slider to a setter: "ask" is change() or replace(), "take" the setter, which gets the
    // value cut to a whole number. The inner lambda holds the value by reference, so both must run
    // it before they return.
    const auto onValue = [this](RowanStyleSliderWidget* slider, auto ask, auto take) {
        connect(slider, &RowanStyleSliderWidget::dataChanged, this,
                [=, this](float value) { (this->*ask)([&] { take(int(value)); }); });
    };
    constexpr auto changes = &PatchSetView::change, replaces = &PatchSetView::replace;
    const auto onClick = [this](QAbstractButton* button, auto act) {
        connect(button, &QAbstractButton::clicked, this, act);
    };
    // Of several dropped files only the first is taken; an empty list yields an empty path.
    const auto onFile = [this](DropAreaWidget* area, void (PatchSetView::*take)(const QString&)) {
        connect(area, &DropAreaWidget::filesDropped, this,
                [this, take](const QStringList& paths) { (this->*take)(paths.value(0)); });
    };

    // Settings that generated patches are made from go through replace(). The spot and image
    // colours and the order of the patches leave the rest of the chart in place, so change() is
    // enough for them.
    onValue(ui->_numberPatchesTss, replaces, [this](int count) { onPatchCountEdited(count); });
    // The slider is centred on 0: -20 there is a ratio of 30 in the model, and onUpdateView()
    // subtracts the 50 again.
    onValue(ui->_darkLightRatioTss, replaces,
            [this](int weighting) { _model->setDarkLightRatio(weighting + EvenWeighting); });
    onValue(ui->_inkLimitingTss, replaces, [this](int limit) {
        _model->setInkLimit(limit);
        ui->_inkLimitingTss->setData(_model->getInkLimit()); // charts have a minimum of their own
    });
    onValue(ui->_spotColorSlider, changes,
            [this](int size) { _model->setAmountOfColorCorrectionPatches(SpotColorCorrectionSize(size)); });
    onValue(ui->_imagesSlider, changes, [this](int count) { _model->setNumberImagePatchesToExtract(count); });
    onClick(ui->_scrambleCheckBox, [this](bool on) { change([&] { _model->setScramblePatches(on); }); });
    connect(ui->_linearizationComboBox, &QComboBox::textActivated, this, [this](const QString& name) {
        // The signal also comes when the present entry is picked again, which must not cost the
        // user his patches.
        if (!_model->isLinearMeasurement(name))
            replace([&] { _model->setLinearMeasurement(name); });
    });
    connect(ui->cbSourceProfiles, qOverload<int>(&QComboBox::activated), this, &PatchSetView::onSourceProfileChosen);

    // The lambda copies the pointer, which leads to a member of the page and so outlives the loop.
    for (const Section* const section : {&_generator, &_spotColors, &_imageColors, &_inkLimit, &_linearization})
        onClick(section->heading, [section](bool open) { section->setOpen(open); });
    onClick(ui->_allBtn, [this] { selectGroup(AllPatches); });
    onClick(ui->_genBtn, [this] { selectGroup(GeneratedPatches); });
    onClick(ui->_spotBtn, [this] { selectGroup(SpotPatches); });
    onClick(ui->_imgBtn, [this] { selectGroup(ImagePatches); });

    onClick(ui->_loadSpotBtn, &PatchSetView::chooseSpotColors);
    onClick(ui->_removeSpotBtn, [this] { change([&] { _model->clearSpotColorPatches(); }); });
    onClick(ui->_loadImgBtn, &PatchSetView::chooseImage);
    onClick(ui->_removeImgBtn, [this] { change([&] { _model->clearImagePatches(); }); });
    onFile(ui->_imgDropAreaWidget, &PatchSetView::loadPatchSetFromImage);
    onFile(ui->_spotDropAreaWidget, &PatchSetView::appendSpotColorsFromFile);
    connect(ui->_spotDropAreaWidget, &DropAreaWidget::colorsDropped, this, &PatchSetView::appendSpotColors);

    connect(ui->_colorSpaceIndicatorWidget, &InkSetupPanel::sgFilesDropped, this, &PatchSetView::onFilesDropped);
    // Other inks need no question here: the patches are drawn anew, neither added nor replaced.
    connect(ui->_colorSpaceIndicatorWidget, &InkSetupPanel::sgInkChanged, this, [this] {
        _model->updateCMYKPlusN();
        drawPatches();
    });
}

// Whatever else the chart carries, its readings belong to the patches that it had.
void PatchSetView::change(const std::function<void()>& patches) {
    if (_model->mayChangePatches())
        whileWaiting(patches);
    else
        onUpdateView(); // the controls have moved
}

void PatchSetView::replace(const std::function<void()>& patches) {
    // Unlike change(), this doesn't run the function itself: replacePatches() both asks and runs
    // it, so that the model knows that brought patches may be overwritten meanwhile.
    if (!_model->replacePatches(patches))
        onUpdateView();
}

void PatchSetView::finishEditing() {
    ui->_colorSpaceIndicatorWidget->finishEditing();
}

void PatchSetView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Spontaneous events come from the window system, for instance when a minimised window is
    // restored. The selected group and the focus then stay as the user left them.
    if (event->spontaneous())
        return;
    if (isOptimization()) {
        selectGroup(AllPatches);
        ui->cbSourceProfiles->setFocus();
    } else {
        ui->_numberPatchesTss->setFocus();
    }
    // The hint comes up by itself once in the life of the page, and only if its setting allows it.
    if (isOptimization() && !_wasHintShown && _hint->getHintSetting())
        showHint();
    else
        _hint->hide();
    // Catches up on the tiles, which drawPatches() skips while the page is hidden.
    onUpdateView();
    QTimer::singleShot(100, this, &PatchSetView::warnAboutMeasurements); // over the page, once that is there
}

bool PatchSetView::eventFilter(QObject* watched, QEvent* event) {
    // Serves the viewports and the display widget alike. The event isn't consumed, so its receiver
    // still handles it.
    if (event->type() == QEvent::Resize) {
        _hint->setGeometry(ui->_displayWidget->rect());
        resizeAllViews();
    }
    return QWidget::eventFilter(watched, event);
}

// --- What differs between workflows

void PatchSetView::onWorkFlowTypeChanged() {
    arrangeFor(WorkflowModel::getWorkflowType(), WorkflowModel::getColorSpace());
    // After arrangeFor(), so that an update set off by these calls finds the page arranged for the
    // new workflow already.
    _model->setWriteProtected(false);
    _model->clearImagePatches();
    _model->clearSpotColorPatches();
}

void PatchSetView::arrangeFor(eWorkflowType type, TestChartColorSpace space) {
    // onUpdateView() compares this pair with the workflow's and comes back here only when one of
    // the two has changed.
    _arrangedFor = {type, space};
    showWorkflowControls();
    setRanges();
}

void PatchSetView::showWorkflowControls() {
    // The dark/light ratio, the ink limit and the ramps concern inks, so an RGB profile workflow
    // goes without them.
    const bool choosesInk = isProfiling() && WorkflowModel::getColorSpace() != TestChartColorSpace_RGB;
    ui->sourceProfileWidget->setVisible(isOptimization());
    ui->_selectorWidget->setVisible(isOptimization());
    ui->_colorSpaceIndicatorWidget->setHidden(isOptimization());
    ui->_colorSpaceIndicatorWidget->showColorSpace(isProfiling());
    ui->_darkLightRatioWidget->setVisible(choosesInk);
    ui->_totalNumberOfStepsWidget->setVisible(isWorkflow(WorkflowType_PrinterProfileLinearization));
    _generator.setShown(true);
    _spotColors.setShown(isOptimization());
    _imageColors.setShown(isOptimization());
    _inkLimit.setShown(choosesInk);
    _linearization.setShown(choosesInk);
    selectGroup(AllPatches);
    // After selectGroup(), which folds the generator for AllPatches. Within the loop setOpen() has
    // the last word, because setProtected() opens a section that it frees, while in optimisation
    // all three are to start folded.
    for (const Section* const section : {&_generator, &_inkLimit, &_linearization}) {
        section->setProtected(false);
        section->setOpen(!isOptimization());
    }
}

void PatchSetView::setRanges() {
    const bool countsSteps = isWorkflow(WorkflowType_PrinterProfileLinearization);
    const QString topic = countsSteps ? QStringLiteral("totalnumberofsteps") : QStringLiteral("totalnumberofpatches");
    ui->_numberOfPatchesLabel->setText(countsSteps ? tr("Number of steps per channel:")
                                                   : tr("Number of generated patches:"));
    ui->_numberOfPatchesLabel->setWhatsThis(topic);
    RowanStyleSliderWidget* const count = ui->_numberPatchesTss;
    count->setWhatsThis(topic);
    // Only in optimisation may there be no generated patches at all; the lowest position of the
    // slider then reads as 0.
    count->setUseZeroValueAsFirstValue(isOptimization());
    showPatchCount();
    // 100 percent for each channel: the four of CMYK give 400.
    ui->_inkLimitingTss->setUpperLimit(100 * TestChartColorSpaces::getCoordinateCount(WorkflowModel::getColorSpace()));
}

// How many patches the generator makes
std::pair<int, int> PatchSetView::generatorLimits() const {
    // Optimisation thus allows 50 to 6000 patches, a linearization at most 100 steps per ramp.
    // These bound what is generated; the slider may reach further, as showPatchCount() decides.
    return {isOptimization() ? PatchSetModel::MIN_OPTIMIZATION_PATCHES : _model->getMinNumberOfPatchesSupported(),
            isWorkflow(WorkflowType_PrinterProfileLinearization) ? MostLinearizationSteps : MostPatches};
}

// A chart that was brought may have fewer or more.
void PatchSetView::showPatchCount() {
    auto [fewest, most] = generatorLimits();
    const int count = _model->getNumberOfCorePatches();
    // Widens the slider's range just far enough: a brought chart of 8000 patches moves the upper
    // end from 6000 to 8000. The limits are set before the value, so that it lies within them.
    if (count > 0 && _model->chart().arePatchesBrought()) {
        fewest = std::min(fewest, count);
        most = std::max(most, count);
    }
    // With a minimum of 50 the slider starts at 49, which onPatchCountEdited() takes as the wish
    // for none.
    ui->_numberPatchesTss->setLowerLimit(isOptimization() ? fewest - 1 : fewest); // one step up from none
    ui->_numberPatchesTss->setUpperLimit(most);
    ui->_numberPatchesTss->setData(count);
}

void PatchSetView::listFiles() {
    if (!isOptimization())
        return showLinearizations();
    // Comes first, as it may give the chart new patches when the profile was made anew, which can
    // take a while.
    whileWaiting([this] { _model->followOptimizeProfile(); });
    loadProfileNames();
    // After the names are loaded, since it counts the entries of that list and selects one of
    // them.
    updateOptimizationControls();
}

void PatchSetView::showLinearizations() {
    QComboBox* const ramps = ui->_linearizationComboBox;
    const bool isOffered = WorkflowModel::getColorSpace() == TestChartColorSpace_CMYK;
    ramps->setEnabled(isOffered);
    // Refilling is harmless for the chart: textActivated comes only from the user's choice, not
    // from changes made by code.
    ramps->clear();
    ramps->addItem(StringsFactory::getInstance()->noneString);
    if (!isOffered)
        return;
    const QDir folder(WorkspaceUtilities::getLinearizationResultsPath(TestChartColorSpace_CMYK));
    for (const QFileInfo& file : folder.entryInfoList({"*.rxf"}, QDir::Files))
        ramps->addItem(file.completeBaseName());
    const QString chosen = _model->getLinearMeasurement();
    int place = chosen.isEmpty() ? 0 : ramps->findText(chosen);
    // A chart may name ramps whose file is gone. With "Matte" missing, the list gains "Matte (not
    // found)" and selects it, rather than pretending that none were chosen.
    if (place < 0) {
        place = ramps->count();
        ramps->addItem(tr("%1 (not found)").arg(chosen));
    }
    ramps->setCurrentIndex(place);
}

// --- Following the model

void PatchSetView::onUpdateView() {
    const OverrideCursor wait(Qt::WaitCursor);
    // A workflow that comes from a file doesn't announce its type here.
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const TestChartColorSpace space = WorkflowModel::getColorSpace();
    if (_arrangedFor != std::pair(type, space))
        arrangeFor(type, space);
    // arrangeFor() frees the sections, so the protection that the model has must be put back after
    // it.
    onUpdateWriteProtection();
    ui->_colorSpaceIndicatorWidget->showInks();
    // Not covered by arrangeFor() when the workflow is the same: the count and, for brought
    // patches, the range may have changed with the chart.
    showPatchCount();
    ui->_scrambleCheckBox->setChecked(_model->isScramblePatches());
    ui->_darkLightRatioTss->setData(_model->getDarkLightRatio() - EvenWeighting);
    ui->_inkLimitingTss->setData(_model->getInkLimit());
    updateOptimizationControls();
    onUpdateColorPatchesView();
    if (isVisible()) { // the buttons serve all pages
        emit sgEnableWorkflowButton(WorkflowButton_Load, true);
        emit sgEnableWorkflowButton(WorkflowButton_Save, true);
    }
}

void PatchSetView::updateOptimizationControls() {
    const bool isReady = !isOptimization() || _model->isOptimizeProfileLoaded();
    // Without a loaded profile there is nothing to generate for, so generating, spot colours and
    // the group buttons are all out of reach.
    for (QWidget* const needsProfile : {_generator.body, _spotColors.body, ui->_selectorWidget})
        needsProfile->setEnabled(isReady);
    // The text in place of tiles names the next step. A list with a single entry counts as having
    // no profile to select.
    const QString missing = !isOptimization() ? tr("This chart has no patches yet.")
                            : isReady         ? tr("Generate patches, or take them from spot colors or an image.")
                            : ui->cbSourceProfiles->count() > 1 ? tr("Select the profile that is to be optimized.")
                                                                : tr("Make a profile of the printer first.");
    for (ColorChartView* const view : {ui->_allPatchView, ui->_genPatchView})
        view->setEmptyText(missing);
    if (!isOptimization())
        return;
    selectSourceProfile();
    // The group buttons are disabled now, so the page must not be left on a group that the user
    // couldn't leave.
    if (!isReady)
        selectGroup(AllPatches);

    const bool hasSpots = _model->getNumberOfSpotPatches() > 0, hasImage = _model->getNumberOfImagePatches() > 0;
    ui->_spotColorSlider->setData(_model->getAmountOfColorCorrectionPatches());
    // A file holds the patches around its spot colours, but not the colours as they were chosen: those stay.
    ui->_spotColorSlider->setEnabled(!_model->chart().getBaseSpotPatches().isEmpty());
    ui->_removeSpotBtn->setEnabled(hasSpots);
    ui->_spotStackWidget->setCurrentWidget(hasSpots ? ui->_spotDropDisplay : ui->_spotDropHint);
    ui->_imagesSlider->setData(_model->getNumberImagePatchesToExtract());
    // Taking another number of colours needs the picture itself, removing them only the patches.
    // After the file is gone the button can therefore still work while the slider doesn't.
    ui->_imagesSlider->setEnabled(_model->isImageLoaded());
    ui->_removeImgBtn->setEnabled(hasImage);
    ui->_imgStackWidget->setCurrentWidget(hasImage ? ui->_imgDropDisplay : ui->_imgDropHint);
    showImage();
}

void PatchSetView::onUpdateColorGroupsView() {
    // Forgets which picture was on display before the update reaches showImage(), as the chart may
    // now come with another. The two flags of the signal aren't needed: the update asks the model
    // for the counts.
    _shownImage = {};
    onUpdateView();
}

void PatchSetView::onUpdateWriteProtection() {
    // In optimisation the sections open with the selected group, and setProtected() would fold or
    // open them regardless of it.
    if (isOptimization())
        return;
    for (const Section* const section : {&_generator, &_inkLimit, &_linearization})
        section->setProtected(_model->isWriteProtected());
}

void PatchSetView::onLockButtonToggled(bool checked) {
    // Such a lock comes, for instance, with a CGATS file loaded outside optimisation. The model is
    // left alone then.
    if (_model->isWriteProtectionLocked())
        MessageBox::information(window(), tr("Cannot unlock write protection"),
                                tr("This file is locked against editing"));
    else
        _model->setWriteProtected(checked);
}

void PatchSetView::onUpdateColorPatchesView() {
    const int total = _model->getNumberOfTotalPatches();
    ui->_patchSetLabel->setText(_model->getTitleString());
    // In optimisation spot and image colours are counted in sections of their own, so this label
    // tells the generated ones alone.
    ui->_lblNumberOfPatches->setNum(isOptimization() ? _model->getNumberOfCorePatches() : total);
    ui->_totalNumberOfStepsLabel->setNum(total);
    ui->_lblSpotColorTotal->setNum(_model->getNumberOfSpotPatches());
    ui->_lblImageColorTotal->setNum(_model->getNumberOfImagePatches());
    ui->_patchAmountWarningWidget->setVisible(total > ManyPatches);
    showLinearizations();
    drawPatches();
    emit sgUpdateMetaInfo(QString::number(total));
    // An empty chart is still announced as one page.
    emit sgUpdatePageNumInfo(QString::number(std::max(_model->getNumberOfPages(), 1)));
    updateWorkflowSteps();
}

void PatchSetView::updateWorkflowSteps() {
    const bool hasPatches = _model->getNumberOfTotalPatches() > 0;
    // Readings count only while there are patches that they could belong to.
    const bool isMeasured = hasPatches && _model->hasMeasuredColor();
    emit sgWorkflowStepSetGreen(WorkflowStep_PatchSet, hasPatches);
    emit sgWorkflowStepSetGreen(WorkflowStep_TestChart, hasPatches);
    emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, isMeasured);
    // The linearization step is only ever taken back here: without readings it can't be done, but
    // with them it isn't done yet.
    if (!isMeasured)
        emit sgWorkflowStepSetGreen(WorkflowStep_Linearization, false);
    emit sgWorkflowStepSetGreen(WorkflowStep_OBC, isMeasured);
}

void PatchSetView::onPatchCountEdited(int count) {
    const auto [fewest, most] = generatorLimits();
    // In optimisation 49 clears the generated patches, 120 makes 120, and 9000 is held to 6000.
    // Elsewhere too small a count is raised to the minimum, as those charts can't do without.
    if (isOptimization() && count < fewest)
        _model->clearCorePatches();
    else
        _model->setNumberOfPatches(std::clamp(count, fewest, most));
    // The value was outside what can be generated, for instance on a slider widened for a brought
    // chart, so range and position are set from the chart that came of it.
    if (count < fewest || count > most)
        showPatchCount();
    emit sgPatchCountChosen();
}

// --- The tiles

void PatchSetView::selectGroup(Group group) {
    // A Group is used as index into this array and as page of _stackWidget, and drawPatches()
    // turns the page back into a Group. The enumeration, the array and the pages must keep the
    // same order.
    const std::array<QAbstractButton*, 4> buttons{ui->_allBtn, ui->_genBtn, ui->_spotBtn, ui->_imgBtn};
    buttons[group]->setChecked(true);
    _generator.setOpen(group == GeneratedPatches);
    _spotColors.setOpen(group == SpotPatches);
    _imageColors.setOpen(group == ImagePatches);
    ui->_stackWidget->setCurrentIndex(group);
    // The group just shown may never have been drawn, or be out of date, as only the current page
    // gets its tiles.
    drawPatches();
}

// Only what can be seen: there may be thousands, and the page draws anew when it appears.
void PatchSetView::drawPatches() {
    if (!isVisible())
        return;
    const auto draw = [this](const QString& group, QGraphicsView* view) {
        BasePatchSetView::drawTiles(_model->getPatchCollection(group), view);
    };
    switch (Group(ui->_stackWidget->currentIndex())) {
    case AllPatches:
        draw(PatchCollection::PATCHES_ALL, ui->_allPatchView);
        break;
    case GeneratedPatches:
        draw(PatchCollection::PATCHES_CORE, ui->_genPatchView);
        break;
    case SpotPatches:
        draw(PatchCollection::PATCHES_SPOT, ui->_spotPatchView);
        break;
    case ImagePatches:
        _imagePatchScene->drawPatchesByColumn(_model->getPatchCollection(PatchCollection::PATCHES_IMAGE), 2);
        // Left to itself a scene's rectangle grows but never shrinks, and after a larger set fewer
        // patches would be fitted in as if the old ones were there.
        _imagePatchScene->setSceneRect(_imagePatchScene->itemsBoundingRect());
        break;
    }
    // The scenes may have a new extent, so they are fitted again before the reflection copies what
    // is on show.
    resizeAllViews();
    ui->_reflectionContainerWidget->refreshReflection();
}

void PatchSetView::resizeAllViews() {
    // Finds the views on all pages of the stack, hidden ones too, so that a page is fitted when it
    // is turned to.
    for (QGraphicsView* const view : ui->_stackWidget->findChildren<QGraphicsView*>())
        view->fitInView(view->sceneRect(), Qt::KeepAspectRatio);
}

// --- Hints and warnings

void PatchSetView::onHelpButtonClicked(bool showsHelp) {
    // The first call in optimisation shows the hint even if help is switched off; from then on it
    // takes showsHelp to bring it back.
    if (isOptimization() && isVisible() && (showsHelp || !_wasHintShown))
        showHint();
    else if (_hint->isVisible())
        _hint->hideIntro();
}

void PatchSetView::showHint() {
    _hint->setGeometry(ui->_displayWidget->rect());
    _hint->showIntro();
    // Starting a running timer begins its time anew, so a hint called up again gets its full 20
    // seconds.
    _hintTimer.start(HintDuration);
    _wasHintShown = true;
}

void PatchSetView::warnAboutMeasurements() {
    const bool isPausing = _sinceWarning.isValid() && !_sinceWarning.hasExpired(WarningPause);
    // The call comes 100 ms after the page was shown, which may have been left by then.
    if (!isVisible() || isPausing || !_model->chart().hasAtLeastOneMeasuredColor())
        return;
    // Started before the dialog, whose event loop could let the page appear again and warn a
    // second time, and once more after it, so that the pause counts from its closing.
    _sinceWarning.start();
    QxtConfirmationMessage(
        tr("The workflow contains measured data."),
        tr("Any changes made to the number of patches will result in your measurements being deleted."), window(),
        QMessageBox::Ok)
        .exec();
    _sinceWarning.start();
}

#include "moc_PatchSetView.cpp"

#include "shell/pages/DisplayPages.h"

#include "assets/AssetTreeView.h"
#include "assets/AssetView.h"
#include "assets/AssetsModel.h"
#include "display/measurement/DeviceDisplayMeasurementBase.h"
#include "display/measurement/DisplayDeviceFactory.h"
#include "display/measurement/DisplayMeasurementModel.h"
#include "display/measurement/DisplayMeasurementView.h"
#include "display/measurement/DisplayWorkflowModel.h"
#include "display/measurement/FullScreenStackedWidget.h"
#include "display/measurement/QuitDisplayHandler.h"
#include "display/options/DisplayIccProfileModel.h"
#include "display/options/DisplayIccProfileView.h"
#include "display/options/DisplayModelFactory.h"
#include "display/options/DisplayPatchSetModel.h"
#include "display/options/DisplayPatchSetView.h"
#include "display/options/DisplayProfileOptionsModel.h"
#include "display/options/DisplayProfileOptionsView.h"
#include "display/options/DisplayProfileSettingsModel.h"
#include "display/options/DisplayProfileSettingsView.h"
#include "shell/MainFrame.h"
#include "workflow/PageModels.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkflowView.h"

#include <QCoreApplication>
#include <QPushButton>

DisplayPages::DisplayPages(const WindowParts& parts)
    : _optionsModel(parts.displayModels.createDisplayProfileOptionsModel())
    , _settingsModel(parts.displayModels.createDisplayProfileSettingsModel())
    , _patchSetModel(parts.displayModels.createDisplayPatchSetModel())
    , _measurementModel(parts.displayModels.createDisplayMeasurePatchesModel())
    , _profileModel(parts.displayModels.createDisplayIccProfileModel())
    , _workflowModel(parts.displayModels.createDisplayWorkflowModel(_measurementModel.get()))
    , _fullScreenPages(std::make_unique<DisplayDeviceFactory>(&parts.displayModels))
    , _run(std::make_unique<FullScreenStackedWidget>(parts.displayModels.options(), _fullScreenPages.get()))
    , _optionsView(std::make_unique<DisplayProfileOptionsView>(_optionsModel.get()))
    , _settingsView(std::make_unique<DisplayProfileSettingsView>(_settingsModel.get()))
    , _patchSetView(std::make_unique<DisplayPatchSetView>(_patchSetModel.get()))
    , _measurementView(std::make_unique<DisplayMeasurementView>(_measurementModel.get(), _run.get()))
    , _profileView(std::make_unique<DisplayIccProfileView>(_profileModel.get()))
    , _quitHandler(std::make_unique<QuitDisplayHandler>()) {
    MainPages::displayProfile = _profileView.get();
}

DisplayPages::~DisplayPages() {
    MainPages::displayProfile = nullptr;
}

DisplayWorkflowFiles* DisplayPages::displayFiles() {
    return _workflowModel.get();
}

bool DisplayPages::isBuilding() const {
    return _profileModel->isProfileCreationInProgress();
}

// --- Steps, workflows, files

QList<StepPage> DisplayPages::steps() const {
    const QList<eWorkflowType> projectors{WorkflowType_ProjectorProfile, WorkflowType_ProjectorProfileEasy};
    const QList<eWorkflowStep> optionSteps{WorkflowStep_DisplayProfileOptions, WorkflowStep_ProjectorProfileOptions};
    return {
        {.steps = optionSteps,
         .title = QT_TRANSLATE_NOOP("MainFrame", "Projector Settings"),
         .page = _optionsView.get(),
         .types = projectors},
        {.steps = optionSteps, .title = QT_TRANSLATE_NOOP("MainFrame", "Display Settings"), .page = _optionsView.get()},
        {.steps = {WorkflowStep_DisplayProfileSettings, WorkflowStep_ProjectorProfileSettings},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Profile Settings"),
         .page = _settingsView.get()},
        {.steps = {WorkflowStep_DisplayPatchSet, WorkflowStep_ProjectorPatchSet},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Patch Set"),
         .page = _patchSetView.get()},
        {.steps = {WorkflowStep_DisplayMeasurement, WorkflowStep_ProjectorMeasurement},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Measurement"),
         .page = _measurementView.get()},
        {.steps = {WorkflowStep_IccDisplayProfile, WorkflowStep_IccProjectorProfile},
         .title = QT_TRANSLATE_NOOP("MainFrame", "ICC Profile"),
         .page = _profileView.get(),
         .data = PageData::None},
    };
}

QList<WorkflowStart> DisplayPages::workflows() const {
    const auto prepare = [this](eWorkflowType, TestChartColorSpace, bool initialize) {
        _optionsModel->initiateWorkflow(initialize);
        _patchSetModel->initiateWorkflow(initialize);
        _profileModel->setWorkflowType();
    };
    const auto openProfile = [this](const QString& path) {
        MainFrame::_mainFrame->offerToCopyProfile(path);
        _profileModel->loadProfile(path);
    };
    return {{{WorkflowType_DisplayProfile, WorkflowType_ProjectorProfile, WorkflowType_DisplayProfileEasy,
              WorkflowType_ProjectorProfileEasy},
             WorkflowStep_DisplayProfileOptions,
             prepare,
             openProfile}};
}

QList<FileTarget> DisplayPages::files() const {
    const QStringList profiles{".icc", ".icm"};
    const QList<eWorkflowStep> optionSteps{WorkflowStep_DisplayProfileOptions, WorkflowStep_ProjectorProfileOptions};
    const QList<eWorkflowStep> settingSteps{WorkflowStep_DisplayProfileSettings, WorkflowStep_ProjectorProfileSettings};
    const QList<eWorkflowStep> patchSteps{WorkflowStep_DisplayPatchSet, WorkflowStep_ProjectorPatchSet};
    const QList<eWorkflowStep> measurementSteps{WorkflowStep_DisplayMeasurement, WorkflowStep_ProjectorMeasurement};
    const QList<eWorkflowStep> profileSteps{WorkflowStep_IccDisplayProfile, WorkflowStep_IccProjectorProfile};
    return {
        {profiles, optionSteps, std::bind_front(&DisplayProfileOptionsView::onIccProfileDropped, _optionsView.get())},
        {profiles, settingSteps,
         std::bind_front(&DisplayProfileSettingsView::onIccProfileDropped, _settingsView.get())},
        {profiles, measurementSteps,
         std::bind_front(&DisplayMeasurementView::onIccProfileDropped, _measurementView.get())},
        {profiles, profileSteps, [](const QString& path) { MainFrame::_mainFrame->onIccProfileDropped(path); }},
        {{".dpxf", ".ppxf"},
         optionSteps,
         std::bind_front(&DisplayProfileOptionsView::onDisplayProfileOptionsDropped, _optionsView.get())},
        {{".dpsf", ".ppsf"},
         settingSteps,
         std::bind_front(&DisplayProfileSettingsView::onDisplayProfileSettingsDropped, _settingsView.get())},
        {{".dptf", ".mxf"},
         patchSteps,
         std::bind_front(&DisplayPatchSetView::onDisplayPatchSetDropped, _patchSetView.get())},
        {{".dmxf", ".pmxf"},
         measurementSteps,
         std::bind_front(&DisplayMeasurementView::onDisplayMeasurementsDropped, _measurementView.get())},
    };
}

// --- Wiring

QList<Wire> DisplayPages::wires(const WindowParts& parts) {
    return feedbackWires(parts) + fileWires(parts) + pageWires() + unsavedWorkWires(parts);
}

// What the pages tell the window around them.
QList<Wire> DisplayPages::feedbackWires(const WindowParts& parts) const {
    QObject* const options = _optionsView.get();
    QObject* const settings = _settingsView.get();
    QObject* const patches = _patchSetView.get();
    QObject* const measurement = _measurementView.get();
    QObject* const profile = _profileView.get();
    QObject* const profileButton = parts.navigator->getIccDisplayProfileButton();
    return {
        {{options, settings, patches, measurement, profile},
         SIGNAL(sgRebuildAssetView(eWorkflowType)),
         {parts.assetView},
         SLOT(onRebuildAssetView(eWorkflowType))},
        {{options, settings, patches, measurement, profile},
         SIGNAL(sgWorkflowStepSetGreen(eWorkflowStep, bool)),
         {parts.navigator},
         SLOT(onWorkflowStepSetGreen(eWorkflowStep, bool))},
        {{_optionsModel.get(), _settingsModel.get(), _patchSetModel.get(), patches, _measurementModel.get(),
          _profileModel.get()},
         SIGNAL(sgAnimateUpdate(eWorkflowStep)),
         {parts.navigator},
         SLOT(onAnimateUpdate(eWorkflowStep))},
        {{patches, measurement}, SIGNAL(sgEnableSaveButton(bool)), {parts.saveButton}, SLOT(setEnabled(bool))},
        {{options, settings},
         SIGNAL(sgEnableWorkflowButton(eWorkflowButton, bool)),
         {parts.window},
         SLOT(onEnableWorkflowButton(eWorkflowButton, bool))},
        {{options}, SIGNAL(sgMeasurementInProgress(bool)), {parts.window}, SLOT(onLockUI(bool))},
        {{profile}, SIGNAL(sgRunProgressTimer(bool)), {profileButton}, SLOT(onRunProgressTimer(bool))},
        {{profile}, SIGNAL(sgRunProgressTimer(bool)), {parts.window}, SLOT(onLockUI(bool))},
        {{profile}, SIGNAL(sgUpdateProgressValue(int)), {profileButton}, SLOT(onUpdateProgressValue(int))},
        {{patches},
         SIGNAL(sgUpdateMetaInfo(QString)),
         {parts.navigator->getDisplayPatchSetButton()},
         SLOT(onUpdateMetaInfo(QString))},
    };
}

// Files that are dropped on a step, sent by the asset browser, loaded or saved.
QList<Wire> DisplayPages::fileWires(const WindowParts& parts) const {
    QObject* const options = _optionsView.get();
    QObject* const settings = _settingsView.get();
    QObject* const patches = _patchSetView.get();
    QObject* const measurement = _measurementView.get();
    const WorkflowView& navigator = *parts.navigator;
    QObject* const optionsButton = navigator.getDisplayProfileOptionsButton();
    QObject* const settingsButton = navigator.getDisplayProfileSettingsButton();
    QObject* const patchesButton = navigator.getDisplayPatchSetButton();
    QObject* const measurementButton = navigator.getDisplayMeasurementsButton();
    const char* const profileDropped = SIGNAL(sgIccProfileDropped(QString));
    const char* const takeProfile = SLOT(onIccProfileDropped(QString));
    return {
        {{optionsButton}, profileDropped, {options}, takeProfile},
        {{settingsButton}, profileDropped, {settings}, takeProfile},
        {{patchesButton}, profileDropped, {patches}, takeProfile},
        {{patchesButton}, profileDropped, {measurement}, SLOT(onDisplayPatchSetDropped(QString))},
        {{measurementButton}, profileDropped, {measurement}, takeProfile},
        {{navigator.getIccDisplayProfileButton()},
         profileDropped,
         {parts.window, options, measurement, settings},
         takeProfile},
        {{optionsButton},
         SIGNAL(sgDisplayProfileOptionsDropped(QString)),
         {options},
         SLOT(onDisplayProfileOptionsDropped(QString))},
        {{settingsButton},
         SIGNAL(sgDisplayProfileSettingsDropped(QString)),
         {settings},
         SLOT(onDisplayProfileSettingsDropped(QString))},
        {{patchesButton},
         SIGNAL(sgPatchSetDropped(QString)),
         {patches, measurement},
         SLOT(onDisplayPatchSetDropped(QString))},
        {{measurementButton},
         SIGNAL(sgDisplayMeasurementsDropped(QString)),
         {measurement},
         SLOT(onDisplayMeasurementsDropped(QString))},

        {{parts.assetTree},
         SIGNAL(sgLoadInDisplayProfileOptionsPage(QString)),
         {options},
         SLOT(onLoadInDisplayProfileOptionsPage(QString))},
        {{parts.assetTree},
         SIGNAL(sgLoadInDisplayProfileSettingsPage(QString)),
         {settings},
         SLOT(onLoadInDisplayProfileSettingsPage(QString))},
        {{parts.assetTree},
         SIGNAL(sgLoadInPatchSetPage(QString)),
         {patches},
         SLOT(onLoadInDisplayPatchSetPage(QString))},
        {{parts.assetTree},
         SIGNAL(sgLoadInDisplayPatchSetPage(QString)),
         {patches},
         SLOT(onLoadInDisplayPatchSetPage(QString))},
        {{parts.assetTree},
         SIGNAL(sgLoadInDisplayMeasurementPage(QString)),
         {measurement},
         SLOT(onLoadInDisplayMeasurementPage(QString))},
        {{parts.assetTree},
         SIGNAL(sgLoadInDisplayProfilePage(QString)),
         {options, settings, measurement, parts.window},
         takeProfile},

        {{parts.window},
         SIGNAL(sgImportButtonPressed(eWorkflowStep)),
         {options, settings, patches, measurement},
         SLOT(onImportButtonPressed(eWorkflowStep))},
        {{parts.window},
         SIGNAL(sgSaveButtonPressed(eWorkflowStep)),
         {options, settings, patches, measurement},
         SLOT(onSaveButtonPressed(eWorkflowStep))},
    };
}

// What the pages tell each other.
QList<Wire> DisplayPages::pageWires() const {
    QObject* const options = _optionsView.get();
    QObject* const settings = _settingsView.get();
    QObject* const patches = _patchSetView.get();
    QObject* const measurement = _measurementView.get();
    QObject* const profile = _profileView.get();
    const QObjectList titleSources{_profileModel.get(), _measurementModel.get(), _workflowModel.get()};
    const char* const updated = SIGNAL(sgUpdateView());
    const char* const update = SLOT(onUpdateView());
    const char* const newTitle = SIGNAL(sgUpdateIndependentTitleString(QString));
    return {
        {{_optionsModel.get()}, updated, {measurement, profile}, update},
        {{_settingsModel.get()}, updated, {options, measurement, profile}, update},
        {{_measurementModel.get()}, updated, {options, profile}, update},
        {{_optionsModel.get()}, SIGNAL(sgResetProfile()), {profile}, SLOT(onResetView())},
        {{_optionsModel.get()},
         SIGNAL(sgDisplayNameChanged(QString)),
         {_profileModel.get()},
         SLOT(onDisplayNameChanged(QString))},
        {{_measurementModel.get()},
         SIGNAL(sgDisplayMeasurementsUpdated(QString)),
         {patches, _optionsModel.get(), _profileModel.get()},
         SLOT(onDisplayMeasurementsUpdated(QString))},

        {{_optionsModel.get()},
         SIGNAL(sgSetDisplaySettingsTitleString(QString)),
         {options},
         SLOT(onSetDisplaySettingsTitleString(QString))},
        {{_optionsModel.get()},
         SIGNAL(sgSetDisplayProfileSettingsTitleString(QString)),
         {settings},
         SLOT(onSetDisplayProfileSettingsTitleString(QString))},
        {titleSources, newTitle, {options}, SLOT(onSetDisplaySettingsTitleString(QString))},
        {titleSources, newTitle, {settings}, SLOT(onSetDisplayProfileSettingsTitleString(QString))},
        {titleSources, newTitle, {patches}, SLOT(onSetPageTitle(QString))},
        {{_workflowModel.get()}, newTitle, {measurement}, SLOT(onSetPageTitle(QString))},

        {{_workflowModel.get()}, SIGNAL(sgWorkflowDropped()), {measurement, options}, update},
        {{_workflowModel.get()}, SIGNAL(sgWorkflowDropped()), {patches}, SLOT(onWorkflowDropped())},
        {{_workflowModel.get()}, SIGNAL(sgWorkflowDropped()), {settings, profile}, update},
        {{QCoreApplication::instance()}, SIGNAL(aboutToQuit()), {_quitHandler.get()}, SLOT(aboutToQuit())},
    };
}

QList<Wire> DisplayPages::unsavedWorkWires(const WindowParts& parts) {
    QObject* const work = &_unsavedWork;
    return {
        {{_run.get()}, SIGNAL(sgMeasurementsDone(bool)), {work}, SLOT(onMeasured(bool))},
        {{_measurementView.get()}, SIGNAL(sgRebuildAssetView(eWorkflowType)), {work}, SLOT(onSaved())},
        {{_profileModel.get()}, SIGNAL(sgProfileCreationFinish(bool, QString, int)), {work}, SLOT(onSaved(bool))},
        {{parts.workflow}, SIGNAL(sgWorkflowSaved(bool)), {work}, SLOT(onSaved(bool))},
    };
}

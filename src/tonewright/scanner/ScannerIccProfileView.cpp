/*
 * Shows the profile step of the scanner workflow: the choice of version, the start of a build,
 * then its result with advice about the scan and figures of accuracy. The model reports the end of
 * a build to onBuildFinished, which sets the advice first and then has showProfileResults choose
 * the page, the note and the figures. showEvent takes the same path when the page comes up again.
 * Whether there is a profile is judged by the file name that the model holds.
 */
#include "scanner/ScannerIccProfileView.h"

#include "foundation/NumberText.h"
#include "profile/ui_IccProfileForm.h"
#include "scanner/ScannerProfileWorkflow.h"
#include "vocabulary/Exception.h"
#include "workflow/WorkflowModel.h"

#include <QBoxLayout>
#include <QFileInfo>

ScannerIccProfileView::ScannerIccProfileView(ScannerIccProfileModel* model)
    : HotFolderProfileView(model) {
    ui->chromaticityWidget->hideLumAndWhitePoint();
    ui->compareProfileButton->hide(); // a scanner has no gamut to compare
    ui->lblScanResults->setContentsMargins(0, 0, 20, 0);
    // The cast isn't checked: the form has to give this page a box layout.
    auto* const column = static_cast<QBoxLayout*>(ui->scannerResultsPage->layout());
    column->insertSpacing(1, 20);
    placeSavedNote(column, 1);
    ui->versionComboBox->clear();
    ui->versionComboBox->addItems(IccProfileVersionTypes::getVersionMap().values());
    // The row is taken for the enum value, so the map must list the versions in the order of the
    // enum. Qt sends activated only for a choice by the user, so setCurrentIndex in onUpdateView
    // doesn't write the setting back.
    connect(ui->versionComboBox, QOverload<int>::of(&QComboBox::activated), this, [this](int row) {
        static_cast<ScannerIccProfileModel*>(profileModel())->setProfileVersion(eIccProfileVersion(row));
    });
    // The constructor of a base class can't reach this override, so the connections are made here.
    ScannerIccProfileView::setProfileModel(model);
}

void ScannerIccProfileView::setProfileModel(IccProfileModel* model) {
    // A null model is refused as well. The unchecked cast behind the version box relies on this
    // test.
    auto* const own = qobject_cast<ScannerIccProfileModel*>(model);
    if (!own)
        throw Exception(Exception::Failure, QStringLiteral("The scanner's profile page needs a model of its kind."));
    IccProfileView::setProfileModel(own);
    connect(own, &HotFolderProfileModel::sgUpdateView, this, &IccProfileView::onUpdateView);
    connect(own, &IccProfileModel::sgProfileCreationFinish, this, &ScannerIccProfileView::onBuildFinished);
    clearProfileSaved();
}

void ScannerIccProfileView::showEvent(QShowEvent* event) {
    showDisplayControls(false);
    HotFolderProfileView::showEvent(event);
    // During a build the page stays as it is; onBuildFinished brings the results.
    if (!profileModel()->isProfileCreationInProgress())
        showProfileResults();
}

void ScannerIccProfileView::onUpdateView() {
    HotFolderProfileView::onUpdateView();
    ui->versionComboBox->setCurrentIndex(ScannerIccProfileModel::storedProfileVersion());
    ui->includecxfWidget->setVisible(WorkflowModel::getWorkflowType() != WorkflowType_ScannerProfile);
    selectNameText();
}

// Another crop or reference: the profile that was made says nothing about them.
void ScannerIccProfileView::onResetView() {
    HotFolderProfileView::onResetView();
    emit sgWorkflowStepSetGreen(WorkflowStep_IccScannerProfile, false);
}

void ScannerIccProfileView::followFiles() {
    // The reference is left alone while a build runs. Otherwise its file is looked at before the
    // base class does its part, and readiness is announced last, when both are done.
    if (ScannerProfileWorkflow* const workflow = WorkFlow::getScannerProfileInstance();
        workflow && !profileModel()->isProfileCreationInProgress()) {
        workflow->referenceModel().followFile();
        emit sgWorkflowStepSetGreen(WorkflowStep_ScannerReference, workflow->referenceModel().isLoaded());
    }
    HotFolderProfileView::followFiles();
    profileModel()->notifyReadyToMakeProfile();
}

void ScannerIccProfileView::on_createProfileButton_clicked() {
    onCreateAndSaveProfile();
    // Hidden after the call, so that it is gone even if the call has shown it.
    ui->cancelProfileButton->hide();
}

void ScannerIccProfileView::onBuildFinished(bool result, const QString& lastError, int status) {
    const QFileInfo saved(profileModel()->getLastProfileCreatedFileName());
    const bool isSaved = !saved.filePath().isEmpty();
    emit sgRunProgressTimer(false);
    emit sgUpdateProgressValue(-1);
    profileModel()->notifyReadyToMakeProfile();

    const ScannerProfileWorkflow* const workflow = WorkFlow::getScannerProfileInstance();
    const QString advice = workflow ? workflow->showScanResults() : QString();
    // A profile can be saved and the scan still be poor: then the advice appears and the step
    // doesn't turn green.
    emit sgWorkflowStepSetGreen(WorkflowStep_IccScannerProfile, isSaved && advice.isEmpty());
    ui->lblScanResults->setText(advice);
    // Must come before showProfileResults, which reads from this widget whether the scan was good.
    ui->scanResultsWidget->setVisible(!advice.isEmpty());
    showProfileResults();
    if (isSaved) {
        setNameText(saved.fileName());
        ui->_titleLabel->setText(saved.completeBaseName());
    } else if (!result) { // of a profile that couldn't be saved the model has told
        // Advice about the scan takes the place of the builder's message, as it tells the user
        // what to do.
        giveErrorForStatus(advice.isEmpty() ? lastError : advice, status);
    }
}

void ScannerIccProfileView::showProfileResults() {
    const bool hasProfile = !profileModel()->getLastProfileCreatedFileName().isEmpty();
    ui->createProfileButton->show();
    ui->cancelProfileButton->hide();
    ui->profileViewStackedWidget->setCurrentWidget(hasProfile ? ui->scannerResultsPage : ui->profileNotGenPage);
    // isHidden tells whether the widget itself was hidden. isVisible would also be false while the
    // page around it isn't on the screen, and a poor scan would pass for a good one.
    const bool isScanGood = ui->scanResultsWidget->isHidden();
    showSavedNote(isScanGood ? tr("Assign it in your photo program to scans made with the same settings.") : QString());
    showStatistics();
}

void ScannerIccProfileView::showStatistics() {
    const ScannerProfileWorkflow* const workflow = WorkFlow::getScannerProfileInstance();
    const bool isKnown = workflow && workflow->statistics();
    // Without statistics a default object stands in, so that the table below can be built; its
    // values don't reach the labels, which then show the text for unknown figures.
    const auto figures = isKnown ? *workflow->statistics() : ScannerProfileWorkflow::Statistics();
    const std::tuple<QLabel*, double, const char*> labels[] = {
        {ui->lblDeltaEAll, figures.averageDeltaE, ""},
        {ui->lblDeltaECMC, figures.averageCmcDeltaE, ""},
        {ui->lblInGamut, figures.percentageInGamut, "%"},
        {ui->lblOutGamut, 100 - figures.percentageInGamut, "%"},
        {ui->lblDeltaEInGamut, figures.averageGamutDeltaE, ""},
        {ui->lblDeltaE_CMCInGamut, figures.averageGamutDeltaECMC, ""}};
    // The share outside the gamut is the rest to 100: with 97 inside, the label gets 3.
    for (const auto& [label, value, unit] : labels)
        label->setText(isKnown ? NumberText::fixed(value, 2) + unit : tr("N\\A"));
}

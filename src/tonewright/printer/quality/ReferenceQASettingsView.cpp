/*
 * Shows the reference that a wedge is judged against and lets the user pick one from the list,
 * import a file or drop one. All three ways meet in onMeasurementDropped, which has loadReference
 * hand the document to the model and report a failure. The widgets are filled from the model
 * whenever it signals an update, and also after a failure, so the list falls back to the reference
 * still in force. A file that changed on disk takes a way of its own through followReference,
 * where a failure gives the reference up.
 */
#include "printer/quality/ReferenceQASettingsView.h"

#include "analysis/SampleChart.h"
#include "colour/CmykTargetIndex.h"
#include "files/Cxf3MeasurementFile.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "printer/quality/ReferenceQASettingsModel.h"
#include "ui_ReferenceQASettingsForm.h"
#include "vocabulary/Exception.h"
#include "widgets/ColorSample.h"
#include "widgets/FileLists.h"
#include "widgets/PageFiles.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>

ReferenceQASettingsView::ReferenceQASettingsView(ReferenceQASettingsModel* model)
    : ui(std::make_unique<Ui::ReferenceQASettingsForm>())
    , _model(model) {
    ui->setupUi(this);
    _chart = new SampleChart(ui->_reflectionContainerWidget);
    _chart->setEmptyText(tr("Select a reference measurement from the list, or import one."));
    connect(ui->_referenceDataButton, &QPushButton::toggled, ui->_qaReferenceWidget, &QWidget::setVisible);
    connect(ui->btnMeasurementConditions, &QPushButton::toggled, ui->mConWidget, &QWidget::setVisible);
    connect(ui->_analysisCriteriaBtn, &QPushButton::toggled, ui->_analysisCriteriaWidget, &QWidget::setVisible);
    // The activated signal comes only from the user's choice, not from setCurrentIndex, so
    // refilling the list doesn't load a file.
    connect(ui->_referenceMeasurementComboBox, qOverload<int>(&QComboBox::activated), this,
            &ReferenceQASettingsView::onReferenceChosen);
    // The choice goes straight to the model, whose update signal then brings the page in line.
    connect(ui->illumWidget, &IlluminationConditionWidget::sgActiveIllumination, model,
            &ReferenceQASettingsModel::setSelectedMeasurementCondition);
    connect(model, &ReferenceQASettingsModel::sgUpdateView, this, &ReferenceQASettingsView::onUpdateView);
    keepFileListsFilled(*this, [this] { followReference(); });
}

// Defaulted here because the form's type is complete only with its ui_ header, and the unique_ptr
// needs that to delete it.
ReferenceQASettingsView::~ReferenceQASettingsView() = default;

// --- Files

void ReferenceQASettingsView::followReference() {
    // An empty path means that nothing has to be loaded, and the update below shows a new name if
    // there is one. If loading fails, the model still has the patches from before the change,
    // which no longer are what the file says; hence the reset, where other failures keep the
    // former reference.
    const QString path = _model->followReference();
    const QString occasion = tr("The reference %1 has changed.").arg(_model->referenceFileName()) + "\n\n";
    if (!path.isEmpty() && !whileWaiting([&] { return loadReference(path, occasion); }))
        _model->resetReference(); // nothing of the former one may be judged in its name
    onUpdateView();
}

void ReferenceQASettingsView::onReferenceChosen(int index) {
    // The current one may be a file of that name from elsewhere. Only if there is no other, it is what was meant.
    const QString name = ui->_referenceMeasurementComboBox->itemText(index);
    // The first entry is only the prompt. Here the update puts the list back to the current
    // reference.
    if (index == 0 || !ReferenceQASettingsModel::referenceNames().contains(name))
        return onUpdateView();
    QString ownName;
    // May rename the user's file and write a new one, so the asset view is rebuilt before loading.
    // If it gives no path, loadReference fails to open it and tells the user.
    const QString path = whileWaiting([&] { return ReferenceQASettingsModel::pathOfReference(name, &ownName); });
    emit sgRebuildAssetView(WorkflowType_PrinterQA);
    onMeasurementDropped(path);
    if (!ownName.isEmpty())
        MessageBox::information(window(), Customization::instance()->productName(),
                                tr("%1 is a published printing condition. Your own file of that name is now called %2.")
                                    .arg(name, ownName));
}

void ReferenceQASettingsView::onMeasurementDropped(const QString& path) {
    if (!whileWaiting([&] { return loadReference(path); }))
        return;
    emit sgAnimateUpdate(WorkflowStep_PrinterQAReference);
    // Only now: a file that is no reference must not take the place of one of its name.
    QString folder = ReferenceQASettingsModel::referenceFolder();
    if (WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(WorkflowType_PrinterQA);
}

// True only if the model has taken the reference. The occasion is put in front of any message, for
// a load that the user didn't start. An exception leaves the model's former records in place and
// gets no second message, just the update of the page.
bool ReferenceQASettingsView::loadReference(const QString& path, const QString& occasion) try {
    // Only a trial: the temporary file closes at once. It keeps a file that can't be opened apart
    // from one with the wrong content.
    if (!QFile(path).open(QFile::ReadOnly))
        return handleInvalidReferenceFile(occasion + tr("Unable to open %1 file").arg(path));
    eCxfReleasedVersion release{};
    // Any other ending gives no document and ends as an invalid file. That includes ".rmxf", which
    // is why the import gives such a file a new ending first.
    const auto document =
        path.endsWith(".mxf", Qt::CaseInsensitive) ? Cxf3MeasurementFile::readFactory(path, release) : nullptr;
    switch (document ? _model->loadReference(*document, path) : ReferenceQASettingsModel::NoMeasurement) {
    case ReferenceQASettingsModel::Loaded:
        return true;
    case ReferenceQASettingsModel::LacksColors:
        return handleInvalidReferenceFile(
            occasion +
            tr("The selected reference file does not include all colors found in the selected control wedge."));
    default:
        return handleInvalidReferenceFile(occasion + tr("Invalid measurement file"));
    }
} catch (const Exception&) { // the user has been told, or has given up
    onUpdateView();
    return false;
}

void ReferenceQASettingsView::onImportButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_PrinterQAReference)
        return;
    // A cancelled dialog gives an empty path, which is no file, so the test below covers it too.
    const QFileInfo chosen(PageFiles::askToOpen(
        this, tr("Load reference measurement file"), WorkspaceUtilities::getMeasurementPath(TestChartColorSpace_CMYK),
        tr("Measurement files (*%1)").arg(".mxf") + ";;" + tr("Reference Measurement Files (*%1)").arg(".rmxf")));
    if (!chosen.isFile())
        return;
    // What was measured as a reference chart is such a file under another ending, which the list of references lacks.
    const QString name = chosen.suffix().compare("rmxf", Qt::CaseInsensitive) == 0 ? chosen.completeBaseName() + ".mxf"
                                                                                   : chosen.fileName();
    // "Press.rmxf" is thus looked for, and stored, as "Press.mxf" in the folder of references.
    const QString target = ReferenceQASettingsModel::referenceFolder() + name;
    // Canonical paths see through links and relative parts. That of a missing target is empty and
    // can't equal that of the chosen file, which exists.
    const bool isThere = chosen.canonicalFilePath() == QFileInfo(target).canonicalFilePath();
    // A file already in its place isn't copied onto itself. Otherwise its measurements are tested
    // before the copy, since that may replace another file.
    if (isThere ||
        (whileWaiting([&] { return hasMeasurements(chosen.filePath()); }) && copyReference(chosen.filePath(), target)))
        onMeasurementDropped(target);
}

// The one of its name among the assets may be good.
bool ReferenceQASettingsView::hasMeasurements(const QString& path) try {
    // Reads into a set that is thrown away, so the model isn't touched. Whether the colours
    // suffice for the wedge isn't asked here; the model decides that after the copy.
    eCxfReleasedVersion release{};
    MeasuredDataSet measured;
    const auto document = Cxf3MeasurementFile::readFactory(path, release);
    return (document && document->load(measured)) || handleInvalidReferenceFile(tr("Invalid measurement file"));
} catch (const Exception&) { // the user has been told
    return false;
}

// The old reference of that name stays until the copy is complete.
bool ReferenceQASettingsView::copyReference(const QString& path, const QString& target) {
    // No is the default button, so pressing Enter by habit doesn't overwrite a file.
    const bool mayWrite = !QFileInfo::exists(target) ||
                          MessageBox::question(this, Customization::instance()->productName(),
                                               tr("<%1> already exists.\nOverwite?").arg(QFileInfo(target).fileName()),
                                               QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
    QFile source(path);
    // The whole content is in memory before the target is touched. The error is checked as well,
    // because a read that broke off would leave a shortened but not empty content.
    const QByteArray content = mayWrite && source.open(QFile::ReadOnly) ? FileUtility::contentOf(source) : QByteArray();
    if (content.isEmpty() || source.error() != QFile::NoError ||
        FileUtility::replaceFile(target, content) != FileUtility::Replaced)
        return handleInvalidReferenceFile(tr("Unable to copy file from %1 to %2").arg(path, target));
    emit sgRebuildAssetView(WorkflowType_PrinterQA);
    return true;
}

// The former reference stays, and the list shows it again.
bool ReferenceQASettingsView::handleInvalidReferenceFile(const QString& message) {
    // The list is put right first, so it is correct behind the message. Callers often run under
    // the waiting cursor, hence the arrow. The result is false in every case, which lets them
    // return this call as their own failure.
    onUpdateView();
    const OverrideCursor arrow(Qt::ArrowCursor);
    MessageBox::warning(window(), Customization::instance()->productName(), message);
    return false;
}

// --- What the page shows

void ReferenceQASettingsView::onUpdateView() {
    // A hidden page does nothing, so the model may signal as often as it likes while another page
    // is in front.
    if (!isVisible())
        return;
    ui->_referenceQATitleLabel->setText(_model->testChartInfo().getTitleString());
    initializeReferenceMeasurementComboBox();
    const TestChartInfo& reference = _model->referenceChart();
    // Without a reference all four say N/A, and with one each empty text does so on its own.
    for (const auto& [label, text] : {std::pair{ui->lblPrinterInformation, reference.printerName},
                                      {ui->lblPrinterType, _model->getPrinterType()},
                                      {ui->lblPaperInformation, reference.paper},
                                      {ui->lblPaperType, _model->getPaperType()}})
        label->setText(_model->referencePatches().isEmpty() || text.isEmpty() ? tr("N/A") : text);
    showConditions();

    // The standard that the report judges by
    const ControlWedgeType type = _model->controlWedgeType();
    // Relies on the order of the enumerators: the tests go from the highest group down, and the
    // first limit reached decides. A new wedge type must be placed within the range of its
    // standard, or it is shown under a neighbour's.
    ui->lblAnalysisCriteria->setText(type >= ControlWedgeType_JapanColorProofGantrel
                                         ? tr("Japan Color Proof Equip/Operation Coated")
                                     : type >= ControlWedgeType_JapanColorStripSondor ? tr("Japan Color Control Strip")
                                     : type >= ControlWedgeType_UgraFograV3AED        ? tr("ISO 12647-7")
                                                                                      : tr("IDEAlliance"));
    drawMeasurementFilePatches();
}

void ReferenceQASettingsView::initializeReferenceMeasurementComboBox() {
    QStringList names = ReferenceQASettingsModel::referenceNames();
    const QString& current = _model->referenceFileName();
    // A reference dropped from another folder isn't among the assets, but must be listed to be
    // shown as current.
    if (!current.isEmpty() && !names.contains(current)) // from elsewhere
        names.prepend(current);
    QComboBox* const box = ui->_referenceMeasurementComboBox;
    box->clear();
    box->addItems(QStringList(tr("Select...")) + names);
    // The prompt shifts everything by one: the third name is in row 3. Without a reference indexOf
    // gives -1, which leads to row 0, the prompt itself.
    box->setCurrentIndex(names.indexOf(current) + 1);
}

void ReferenceQASettingsView::showConditions() {
    const TestChartInfo& reference = _model->referenceChart();
    const WorkFlow& workflow = *WorkFlow::getInstance();
    // The first patch speaks for all of them. Without a reference, value(0) gives a default patch
    // instead of reading past the end.
    ui->illumWidget->setMeasurementConditionChoices(_model->referencePatches().value(0).mConditionList());
    ui->illumWidget->setMeasurementConditionSelection(reference.selectedMeasurementCondition);
    ui->illumWidget->setWarning(workflow._mismatchText, workflow._labelA + ':', workflow._conditionNameA,
                                workflow._labelB + ':', workflow._conditionNameB);
    // Without a reference its record is an empty one, which mustn't be reported as a mismatch.
    ui->calWidget->enableCalibrationMismatchMsg(!_model->referencePatches().isEmpty());
    ui->calWidget->setCalibrationState(reference);
}

void ReferenceQASettingsView::drawMeasurementFilePatches() {
    // Built once for the whole chart and then asked for each sample. Patches whose target is in
    // the wedge stand out and the rest fade, so the user sees which part of a larger reference is
    // judged. Position 0 is a hit as well, hence the comparison with >=.
    const YKCT::CmykTargetIndex wedge(_model->wedgePatches());
    _chart->draw(_model->referencePatches(), [&](ColorSample& sample) {
        sample.drawMode = ColorSample::TargetOnly;
        sample.fadeUnhighlighted = true;
        sample.highlighted = wedge.indexOf(sample.patch()) >= 0;
    });
}

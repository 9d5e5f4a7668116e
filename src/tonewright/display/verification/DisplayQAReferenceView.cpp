/*
 * The page keeps one patch set model for each source and hands the colours of the chosen one to
 * the QA model as the reference. Choosing a source goes through onSourceChosen, choosing a chart
 * or condition through loadStandard, and both lead to takeReference. That asks whether unsaved
 * work may go, notes the choice in _taken, passes the patches on and tells the other pages. If the
 * user refuses, putBackReference restores lists, stack and patches from _taken, while
 * _isPuttingBack keeps the models' change signals from being taken as a new choice.
 */
#include "display/verification/DisplayQAReferenceView.h"

#include "colour/ColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "display/verification/DisplayQAModel.h"
#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "records/DisplaySelector.h"
#include "ui_DisplayQAReferenceForm.h"
#include "widgets/ColorChartView.h"
#include "widgets/FileLists.h"
#include "widgets/PageFiles.h"
#include "widgets/Pictures.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>
#include <QScopedValueRollback>

namespace {

bool isOwnStep(eWorkflowStep step) {
    return step == WorkflowStep_DisplayQAReference || step == WorkflowStep_ProjectorQAReference;
}

// Spot colours and those of a picture are targets; a reference has them as measurements.
YKCT::PatchList_t asMeasured(const YKCT::PatchList_t& patches) {
    // The result has as many patches as the input, in the same order. One with neither an L*a*b*
    // nor a spectral target gets a measured colour without values.
    YKCT::PatchList_t measured;
    for (const YKCT::Patch& patch : patches) {
        auto* const color = new YKCT::MeasuredColorValue(IlluminationMode_M2, nullptr); // becomes the patch's
        for (const YKColorSpace space : {YK_LAB, YK_SPECTRAL}) {
            if (YKCT::ColorValue* value = nullptr; patch.targetColor(space, value))
                color->addColorValue(YKCT::ColorValue::colorValueFactory(value));
        }
        // Appended empty and filled in place, so that no patch that already owns its colour has to
        // be copied into the list.
        measured += YKCT::Patch();
        measured.last().addMeasuredColor(color);
    }
    return measured;
}

} // namespace

DisplayQAReferenceView::DisplayQAReferenceView(DisplayQAModel& model)
    : ui(std::make_unique<Ui::DisplayQAReferenceForm>())
    , _model(model) {
    ui->setupUi(this);
    ui->lblQAReferenceIcon->setPixmap(
        Pictures::load(Customization::instance()->resourceWorkflowPath() + "PrinterQA-reference-75x75.png"));
    ui->_stackWidget->setSizePolicy(QSizePolicy::Ignored,
                                    QSizePolicy::Ignored); // its pages ask for more than they need
    // The pages must be added in the order of Source and _sources, since the stack's index picks
    // the model: page 2 is Image, and _sources[2] is &_image.
    ui->_stackWidget->addWidget(new GenericPatchSetView(&_standard, nullptr, BasePatchSetView::Tiles::Measured));
    ui->_stackWidget->addWidget(new SpotColorPatchSetView(&_spots));
    ui->_stackWidget->addWidget(new ImagePatchSetView(&_image));
    ui->_stackWidget->addWidget(new GenericPatchSetView(&_custom, nullptr, BasePatchSetView::Tiles::Measured));
    for (ColorChartView* const chart : ui->_stackWidget->findChildren<ColorChartView*>())
        chart->setEmptyText(tr("Make a profile first."));
    // All four models report changes, but only the one whose page is shown supplies the reference.
    // Clearing _custom while the standard is shown, for example, must not take anything.
    for (BasePatchSetModel* const source : _sources) {
        connect(source, &BasePatchSetModel::sgPatchesChanged, this, [=, this] {
            if (source == _sources[ui->_stackWidget->currentIndex()])
                takeReference();
        });
    }

    const auto activated = qOverload<int>(&QComboBox::activated);
    connect(ui->multipleDisplayWidget, &MultipleDisplaySelectorWidget::displaySelected, this,
            &DisplayQAReferenceView::onDisplaySelected);
    // Asks the record at each call, so the answer follows the readings as they come and go.
    ui->multipleDisplayWidget->waitsForDisplay = [this] { return !_model.record().measuredPatches.isEmpty(); };
    // A look into a list changes nothing.
    connect(ui->_patchSetTypeComboBox, activated, this, [this](int source) {
        // A combo box emits activated even when the user picks the row it already shows. The
        // comparison is with _taken, because the box itself has the new row by now. Without it,
        // opening and closing the list would lead to takeReference and cost the readings.
        if (source != _taken.source)
            onSourceChosen(source);
    });
    connect(ui->_standardComboBox, activated, this, [this](int standard) {
        if (standard != _taken.standard)
            onStandardChosen();
    });
    connect(ui->_referencesComboBox, activated, this, [this] {
        if (ui->_referencesComboBox->currentText() != _taken.condition)
            loadStandard();
    });
    keepFileListsFilled(*this, [this] {
        // Without a chosen display there is no profile whose file could have changed.
        if (_model.record().displayIndex >= 0)
            followProfile(false);
        followReference();
    });
}

DisplayQAReferenceView::~DisplayQAReferenceView() {
    // Members are destroyed before the QWidget base deletes its children, so the patch set views
    // would otherwise outlive the models they point to.
    delete ui->_stackWidget; // the views go before their models
}

void DisplayQAReferenceView::initiateWorkflow() {
    _model.initiateWorkflow();
    for (BasePatchSetModel* const source : _sources)
        source->clearPatchSet(true);
    ui->_standardComboBox->setCurrentIndex(StandardPatchSet_Swatchbay);
    // Comes before the source is chosen, because onSourceChosen ends in takeReference, which notes
    // what the lists and _standard hold by then.
    onStandardChosen();
    onSourceChosen(Standard);
    // It names a display whenever it appears.
    ui->multipleDisplayWidget->hide();
    // show() does nothing to a widget that is already visible, hence the hide() before it.
    ui->multipleDisplayWidget->show();
}

QString DisplayQAReferenceView::standardName() const {
    // For a standard this is the chart that was really loaded. The list may show another one while
    // a load is tried that then fails.
    return ui->_stackWidget->currentIndex() == Standard ? _loadedStandard : ui->_patchSetTypeComboBox->currentText();
}

void DisplayQAReferenceView::warn(const QString& text) {
    MessageBox::warning(this, Customization::instance()->productName(), text);
}

// --- The choices

void DisplayQAReferenceView::onDisplaySelected(const DisplayInfo& display) {
    const DisplayQAReferenceInfo& record = _model.record();
    // The user is asked before the record changes, since setDisplaySelected drops the readings. On
    // a refusal the selector, which has already moved on, is set back to the record's display.
    if (_model.isOther(display) && !mayLoseUnsavedWork()) {
        DisplaySelector::getInstance()->setCurrentDisplayIndex(record.displayIndex);
        return ui->multipleDisplayWidget->showCurrentDisplay();
    }
    const bool wasOther = _model.setDisplaySelected(display);
    followProfile(wasOther);
    if (wasOther) {
        ui->_patchSetTypeWidget->setEnabled(record.canQA);
        ui->_standardWidget->setEnabled(record.canQA);
        // loadStandard does nothing while the display can't be verified, so the standard may still
        // be empty when one that can be verified is chosen.
        if (_standard.getPatches().isEmpty())
            loadStandard();
        // Needed even if no model has changed: spot colours and pictures are made into a reference
        // with the profile of the display, which is another one now.
        takeReference();
    }
    if (!record.canQA)
        MessageBox::critical(this, Customization::instance()->productName(), _model.objection());
}

void DisplayQAReferenceView::followProfile(bool isOther) {
    const QString path = _model.record().displayProfilePath(), title = _model.profileTitle();
    ui->displayQAReferenceTitleLabel->setText(title);
    ui->displayProfileLabel->setText(path.isEmpty() ? title : QFileInfo(path).fileName());
    // The labels are refreshed in any case. The models are only touched for another display or
    // when the profile's path has changed.
    if (!isOther && _standard.getTargetColorProfilePath() == path)
        return;
    // For another display the flag is false, and the models' signals reach takeReference as usual.
    // For the same display under a new profile name it is true, and takeReference returns at once,
    // so the user isn't asked and the readings stay.
    const QScopedValueRollback guard(_isPuttingBack, !isOther); // another name costs nobody their readings
    for (BasePatchSetModel* const source : _sources)
        source->setTargetColorProfilePath(path);
    // The guard is still on here, so restoring the patches that were measured against asks nothing
    // either.
    if (!isOther && _taken.source == Image && _image.image() != _taken.picture)
        putBackReference(); // another picture has its name by now
}

void DisplayQAReferenceView::onSourceChosen(int source) {
    QComboBox* const sources = ui->_patchSetTypeComboBox;
    // The Custom row exists only while a file is the reference. Without it the list has rows 0 to
    // 2 and a count of 3, which equals Custom, so the new row gets index 3. With a count of 4 it
    // is there already.
    if (source != Custom)
        sources->removeItem(Custom);
    else if (sources->count() == Custom)
        sources->addItem(tr("Custom"));
    sources->setCurrentIndex(source);
    ui->_standardWidget->setVisible(source == Standard);
    // Must precede takeReference, which reads the source from the stack. Neither this nor setting
    // the combo box emits activated, so the method doesn't call itself.
    ui->_stackWidget->setCurrentIndex(source);
    takeReference();
}

void DisplayQAReferenceView::showStandard(int chart) {
    // Only fills the lists and loads nothing, so it serves both a new choice and the return to an
    // earlier one. The caller has to select the condition, as refilling starts at the first row.
    const QStringList conditions =
        DisplayStandardPatchSetModel::getReferenceFileTypes(eDisplayQAStandardPatchSetType(chart));
    ui->_standardComboBox->setCurrentIndex(chart);
    ui->_referencesComboBox->clear();
    ui->_referencesComboBox->addItems(conditions);
    ui->_referencesWidget->setVisible(!conditions.isEmpty());
}

// The first printing condition whose colours are there will do.
void DisplayQAReferenceView::onStandardChosen() {
    showStandard(ui->_standardComboBox->currentIndex());
    // All rows but the last are tried in silence; the last goes through loadStandard, which warns
    // if it fails too. With three conditions, rows 0 and 1 are tried in the loop and row 2 after
    // it. A chart without conditions gives -1: the loop is skipped and the chart is loaded with an
    // empty condition.
    const int last = ui->_referencesComboBox->count() - 1;
    for (int row = 0; row < last && _model.record().canQA; ++row) {
        ui->_referencesComboBox->setCurrentIndex(row);
        if (takeStandard())
            return;
    }
    ui->_referencesComboBox->setCurrentIndex(last);
    loadStandard();
}

void DisplayQAReferenceView::loadStandard() {
    if (!_model.record().canQA || takeStandard())
        return;
    QString reason = tr("Cannot accept data set.") + "\n\n" + tr("Its reference colors are missing.");
    // A failed takeStandard leaves the _loaded fields alone, so they still describe what _standard
    // holds, and the lists are turned back to match it.
    if (!_standard.getPatches().isEmpty()) {
        showStandard(_loadedChart);
        ui->_referencesComboBox->setCurrentText(_loadedCondition);
        reason += ' ' + tr("The display is still compared with: %1, %2.").arg(_loadedStandard, _standard.name());
    }
    warn(reason);
}

// The one that the lists show. False when there are no colours for it: the former one stays.
bool DisplayQAReferenceView::takeStandard() {
    const auto chart = eDisplayQAStandardPatchSetType(ui->_standardComboBox->currentIndex());
    // If the load reports new patches, takeReference runs within this call and may turn the lists
    // back. That is why the names are read from the lists only after it.
    const bool isLoaded = whileWaiting([&] {
        return chart == StandardPatchSet_Swatchbay
                   ? _standard.loadDisplaySwatchbayReferencePatches()
                   : _standard.loadDisplayReferencePatchSet(chart, ui->_referencesComboBox->currentText());
    });
    if (!isLoaded)
        return false;
    emit sgAnimateUpdate(WorkflowStep_DisplayQAReference);
    _loadedChart = ui->_standardComboBox->currentIndex(); // the former one, if the user keeps the readings
    _loadedStandard = ui->_standardComboBox->currentText();
    _loadedCondition = ui->_referencesComboBox->currentText();
    return true;
}

void DisplayQAReferenceView::takeReference() {
    // Patches that are being restored are no new choice: taking them would ask again and drop the
    // readings they are restored for.
    if (_isPuttingBack)
        return;
    // Has to come before _taken is overwritten, as putBackReference restores from it.
    if (!mayLoseUnsavedWork())
        return putBackReference();
    const int source = ui->_stackWidget->currentIndex();
    YKCT::PatchList_t patches = _sources[source]->getPatches();
    // Keeps the patches as the model has them, before the conversion below. Otherwise
    // putBackReference would give the spot or image model measurements in place of its targets.
    _taken = {source,
              ui->_standardComboBox->currentIndex(),
              ui->_referencesComboBox->currentText(),
              _loadedStandard,
              _sources[source]->name(),
              patches,
              _image.image()};
    // Standards and files go on as they are. If no reference can be made with the profile, the
    // list is emptied, and the pages are told of 0 patches.
    if ((source == Spot || source == Image) && !patches.isEmpty()) {
        patches = asMeasured(patches);
        if (!ReferencePatchSetModel::makeReference(patches, _model.record().displayProfilePath()))
            patches.clear();
    }
    // The record comes first, because the signals below report what it holds by then.
    _model.setReferencePatches(_sources[source]->name(), patches);
    emit sgUpdateMetaInfo(QString::number(patches.size()));
    emit sgWorkflowStepSetGreen(WorkflowStep_DisplayQAReference, _model.canMeasure());
    emit sgWorkflowStepSetGreen(WorkflowStep_DisplayQAMeasurement, false);
    emit sgReferenceFileSelected(_model.record().referenceFile);
    updateSaveButton();
}

void DisplayQAReferenceView::putBackReference() {
    const QScopedValueRollback guard(_isPuttingBack, true);
    if (ui->_standardComboBox->currentIndex() != _taken.standard)
        showStandard(_taken.standard);
    // Follows showStandard, which refills this list and thereby loses the selection.
    ui->_referencesComboBox->setCurrentText(_taken.condition);
    _loadedStandard = _taken.loadedStandard;
    _sources[_taken.source]->setPatches(_taken.patches, _taken.name);
    if (_taken.source == Image)
        _image.setLastImageFilePath(_taken.picture);
    // Still under the guard, so the takeReference at its end returns at once and only the lists
    // and the stack change.
    onSourceChosen(_taken.source);
}

void DisplayQAReferenceView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // The reference may have changed while the page was hidden, when updateSaveButton says
    // nothing.
    updateSaveButton();
}

void DisplayQAReferenceView::updateSaveButton() {
    if (isVisible()) // other pages share the button
        emit sgEnableSaveButton(!_model.record().referencePatches.isEmpty());
}

// --- Files

void DisplayQAReferenceView::onMeasurementDropped(const QString& path) {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    if (type != WorkflowType_DisplayQA && type != WorkflowType_ProjectorQA)
        return;
    if (!QFileInfo(path).isReadable())
        return warn(tr("Unable to open %1 file").arg(path));
    bool isLoaded = false;
    // While another source is shown, the change signal of _custom is ignored, so onSourceChosen
    // has to take the reference. A file that can't be loaded leaves the shown source as it is.
    const auto load = [&] {
        isLoaded = whileWaiting([&] { return _custom.loadMeasurementFile(path); });
        if (isLoaded)
            onSourceChosen(Custom);
    };
    // Only .mxf files, in upper or lower case, get as far as loading. For any other extension the
    // && skips it, isLoaded stays false and the warning below follows. A refusal to give up
    // unsaved work ends without a message.
    if (path.endsWith(QLatin1String(".mxf"), Qt::CaseInsensitive) && !giveUpUnsavedWork(load))
        return;
    if (!isLoaded)
        return warn(tr("Invalid measurement file"));
    emit sgAnimateUpdate(WorkflowStep_DisplayQAReference);
    QString folder = WorkspaceUtilities::getDisplayQAReferenceMeasurementPath();
    if (WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(type);
}

void DisplayQAReferenceView::followReference() {
    // The order matters: isReferenceAnother also carries a new file name into the record, which
    // must happen even when readings forbid reading the file again.
    if (!isReferenceAnother() || !_model.record().measuredPatches.isEmpty())
        return;
    // Only a standard or a file gets here, since isReferenceAnother is false for spot colours and
    // pictures.
    if (_taken.source == Standard)
        takeStandard();
    else
        _custom.readFileAgain();
}

QString DisplayQAReferenceView::referenceName() {
    // Asked first, because the answer also brings the record's name up to date.
    const bool isAnother = isReferenceAnother();
    const QString& name = _model.record().referenceFile;
    return isAnother ? tr("%1 (before its file was changed)").arg(name) : name;
}

bool DisplayQAReferenceView::isReferenceAnother() {
    if (_taken.source != Custom)
        return _taken.source == Standard && _standard.isFileAnother();
    const bool isAnother = _custom.isFileAnother();
    // The name goes into both places, so that a later putBackReference doesn't bring the old one
    // back.
    _taken.name = _custom.name();
    _model.renameReference(_taken.name);
    return isAnother;
}

void DisplayQAReferenceView::onImportButtonPressed(eWorkflowStep step) {
    if (!isOwnStep(step))
        return;
    const QString path = PageFiles::askToOpen(this, tr("Select Reference File"),
                                              WorkspaceUtilities::getDisplayQAReferenceMeasurementPath(),
                                              tr("Reference Files (*%1)").arg(".mxf"));
    // From here on an imported file is treated like a dropped one, with the same checks and
    // questions.
    if (!path.isEmpty())
        onMeasurementDropped(path);
}

void DisplayQAReferenceView::onSaveButtonPressed(eWorkflowStep step) {
    if (!isOwnStep(step))
        return;
    const QString path = PageFiles::askToSave(this, tr("Save Reference File"),
                                              WorkspaceUtilities::getDisplayQAReferenceMeasurementPath(),
                                              _model.record().referenceFile, tr("Reference files (*%1)").arg(".mxf"));
    if (path.isEmpty())
        return;
    if (!whileWaiting([&] { return _model.saveMeasurements(path); })) {
        MessageBox::information(this, tr("Error"), tr("Unable to save the reference data."));
        return;
    }
    // The user may have written over the very file that the custom reference was loaded from.
    _custom.onSaved(path);
    emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

#include "moc_DisplayQAReferenceView.cpp"

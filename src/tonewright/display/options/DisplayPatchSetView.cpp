/*
 * Keeps the patches on the page in step with those in the record. The standard, spot and picture
 * patches each have a supporting model with a view, and a fourth model shows the sum. Loaded
 * patches go from the record to these models; a change by the user goes the other way, after the
 * question about unsaved work. A flag tells the page's own copying from the user's changes, since
 * both make the models emit signals. Files that are dropped or imported end in the same loading
 * path.
 */
#include "display/options/DisplayPatchSetView.h"

#include "colour/PatchVec.h"
#include "display/options/DisplayPatchSetModel.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "patches/BasePatchSetModel.h"
#include "patches/ImagePatchSet.h"
#include "patches/SpotColorPatchSet.h"
#include "ui_DisplayPatchSetForm.h"
#include "widgets/PageFiles.h"
#include "widgets/Pictures.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QShowEvent>
#include <QStackedWidget>

namespace {

// Serves both as the test of a path's ending and, behind an asterisk, as the filter of the file
// dialogs.
const QLatin1String patchSetSuffix(".dptf");

QString productName() {
    return Customization::instance()->productName();
}

} // namespace

DisplayPatchSetView::DisplayPatchSetView(DisplayPatchSetModel* model, QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::DisplayPatchSetForm>())
    , _model(model)
    , _allModel(std::make_unique<BasePatchSetModel>())
    , _genericModel(std::make_unique<BasePatchSetModel>())
    , _spotModel(std::make_unique<SpotColorPatchSetModel>())
    , _imageModel(std::make_unique<ImagePatchSetModel>()) {
    // Also connects the slots named on_object_signal by their names, so renaming a widget in the
    // form or its slot here breaks the connection without a compile error.
    ui->setupUi(this);
    // Read before anything replaces it, since a workflow that starts anew shows the form's own
    // title again.
    _defaultTitle = ui->displayPatchSetTitleLabel->text();
    ui->lblDisplayPatchSetIcon->setPixmap(
        Pictures::load(Customization::instance()->resourcePath() + "IconPatchSet.png"));
    ui->_defaultOptimizationPatchesComboBox->addItems(DisplayChartTypes::getDisplayChartTypeString().values());

    _allView = new GenericPatchSetView(_allModel.get(), this);
    _genericView = new GenericPatchSetView(_genericModel.get(), this);
    _spotView = new SpotColorPatchSetView(_spotModel.get(), this);
    _imageView = new ImagePatchSetView(_imageModel.get(), this);
    _views = new QStackedWidget(this);
    for (QWidget* const view : std::initializer_list<QWidget*>{_allView, _genericView, _spotView, _imageView})
        _views->addWidget(view); // in the order of eDisplayPatchSetType
    ui->_reflectionContainerWidget->setWidgetToReflect(_views);

    // The order matters: first the record gets its standard patches, then the page copies them,
    // and only then are the signals connected, so that filling the page isn't taken for a change
    // by the user.
    _model->resetDisplayMeasurementInfo();
    copyPatchesFromMainToSupportingModels();
    registerListeners();
}

DisplayPatchSetView::~DisplayPatchSetView() = default;

void DisplayPatchSetView::registerListeners() {
    using View = DisplayPatchSetView;
    connect(_model, &DisplayPatchSetModel::sgWorkflowChanged, this, &View::onWorkflowChanged);
    connect(_model, &DisplayPatchSetModel::sgSetPageTitle, this, &View::onSetPageTitle);
    // The model with all patches is left out. It only shows the sum of the others, and nothing is
    // copied from it into the record.
    for (const BasePatchSetModel* const changeable :
         std::initializer_list<BasePatchSetModel*>{_genericModel.get(), _spotModel.get(), _imageModel.get()}) {
        connect(changeable, &BasePatchSetModel::sgPatchesChanged, this, &View::onIterativePatchesChanged);
        connect(changeable, &BasePatchSetModel::sgPatchesLoaded, this, &View::onIterativePatchesLoaded);
    }
}

// --- The record's patches and those on the page

QList<YKCT::Patch> DisplayPatchSetView::standardPatches() const {
    // The default patches come first, followed by the optimization patches.
    return _model->getDisplayPatches(DisplayPatchType_Default) +
           _model->getDisplayPatches(DisplayPatchType_Optimization);
}

void DisplayPatchSetView::copyPatchesFromMainToSupportingModels() {
    // The former value is put back at the end instead of false, so that a call within another copy
    // doesn't end the outer one's protection.
    const bool wasCopying = std::exchange(_copying, true);
    _genericModel->setPatches(standardPatches(), {});
    _spotModel->setPatches(_model->getDisplayPatches(DisplayPatchType_SpotColor), {});
    _imageModel->setPatches(_model->getDisplayPatches(DisplayPatchType_ImageExtracted));
    showImage();
    showAllPatches();
    _copying = wasCopying;
}

// The record has its present name, too, which is saved.
void DisplayPatchSetView::showImage() {
    RememberedFile image = _model->extractedImage();
    image.look();
    _model->setExtractedImage(image);
    // The picture is handed over only if it is another one than the model has, so showing the page
    // again doesn't load it anew.
    if (!image.isEmpty() && image != _imageModel->image())
        _imageModel->setLastImageFilePath(image);
}

void DisplayPatchSetView::copyPatchesFromSupportingModelsToMain() {
    const auto take = [this](BasePatchSetModel& model, eDisplayPatchType type) {
        YKCT::PatchVec(model.getPatches()).clearMeasurements();
        _model->setDisplayPatches(type, model.getPatches());
    };
    // The standard patches aren't taken back from the page. They come from the engine, by the
    // chart type.
    take(*_spotModel, DisplayPatchType_SpotColor);
    take(*_imageModel, DisplayPatchType_ImageExtracted);
    _model->setExtractedImage(_imageModel->image());
    showAllPatches();
}

void DisplayPatchSetView::showAllPatches() {
    // Standard, spot and picture patches follow each other in this order.
    _allModel->setPatches(standardPatches() + _model->getDisplayPatches(DisplayPatchType_SpotColor) +
                              _model->getDisplayPatches(DisplayPatchType_ImageExtracted),
                          {});
}

void DisplayPatchSetView::onIterativePatchesLoaded() {
    // Set while the page fills its own models, whose signals then mean nothing new.
    if (_copying)
        return;
    copyPatchesFromMainToSupportingModels();
    updateMarks();
    onUpdateView();
    // The save button is enabled only while this page is shown, as patches can also be loaded
    // while the user is on another one.
    if (isVisible())
        emit sgEnableSaveButton(true);
}

void DisplayPatchSetView::onIterativePatchesChanged() {
    if (_copying)
        return;
    if (!mayLoseUnsavedWork()) // the patches that were measured are still in the record
        return copyPatchesFromMainToSupportingModels();
    // The reset comes before the copy: it makes the standard patches anew, and the copy then adds
    // the spot and picture patches of the page. The other way round, the reset would follow what
    // the copy has just written.
    _model->resetDisplayMeasurementInfo();
    copyPatchesFromSupportingModelsToMain();
    updateMarks();
    onUpdateView();
}

// There are other patches now, or other measurements of them. A profile made before isn't made of these.
void DisplayPatchSetView::updateMarks() {
    emit sgWorkflowStepSetGreen(WorkflowStep_DisplayMeasurement, _model->hasMeasuredColor());
    emit sgWorkflowStepSetGreen(WorkflowStep_IccDisplayProfile, false);
}

// --- The page

void DisplayPatchSetView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Spontaneous events come from the window system, for instance when a minimised window is
    // restored. Nothing in the application has changed then.
    if (event->spontaneous())
        return;
    // The patches look as the display shows them. Taking a picture's colours anew for another profile would cost the
    // measurements.
    const QString profile = _model->getDisplayProfilePath();
    const auto use = [&profile](BasePatchSetModel& model) {
        // Setting the same path again would be needless work, so the models are touched only when
        // the profile is another one.
        if (model.getTargetColorProfilePath() != profile)
            model.setTargetColorProfilePath(profile);
    };
    use(*_genericModel);
    if (!_model->hasMeasuredColor())
        use(*_imageModel);
    use(*_spotModel);
    showImage();
    onUpdateView();
}

void DisplayPatchSetView::onUpdateView() {
    const QString size = DisplayChartTypes::getDisplayChartTypeString().value(_model->getDisplayChartType());
    QComboBox* const sizes = ui->_defaultOptimizationPatchesComboBox;
    // findText answers -1 for an unknown text, which becomes 0 here, so the first size is shown
    // instead of an empty box.
    sizes->setCurrentIndex(std::max(0, sizes->findText(size)));
    const int standard = standardPatches().size();
    const int spot = _spotModel->getPatches().size();
    const int image = _imageModel->getPatches().size();
    ui->_defaultOptimizationPatchesLabel->setText(QString::number(standard));
    ui->_lblSpotColorTotal->setText(QString::number(spot));
    ui->_lblImageColorTotal->setText(QString::number(image));
    // With 30 standard, 4 spot and 2 picture patches the number sent is 36.
    emit sgUpdateMetaInfo(QString::number(standard + spot + image));
}

void DisplayPatchSetView::onSetPageTitle(const QString& pageTitle) {
    // The model's name and the label change together. Saving proposes the label's text as the file
    // name.
    _model->setName(pageTitle);
    ui->displayPatchSetTitleLabel->setText(pageTitle);
}

void DisplayPatchSetView::onWorkflowChanged(eWorkflowType, bool initData) {
    // Only a workflow that starts anew empties the spot and picture patches and takes back title
    // and mark. Otherwise just the view with all patches is chosen.
    if (initData) {
        _imageModel->clearPatchSet(true);
        _spotModel->clearPatchSet(true);
        onSetPageTitle(_defaultTitle);
        emit sgWorkflowStepSetGreen(WorkflowStep_DisplayMeasurement, false);
    }
    on__allBtn_clicked(true);
}

void DisplayPatchSetView::on__defaultOptimizationPatchesComboBox_activated(int index) {
    const QString text = ui->_defaultOptimizationPatchesComboBox->itemText(index);
    // A text that isn't in the table counts as the small size.
    const eDisplayChartType size = DisplayChartTypes::getDisplayChartTypeString().key(text, DisplayChartType_Small);
    if (size == _model->getDisplayChartType() && _model->hasMeasuredColor())
        return; // a look into the list costs nobody their measurements
    // The box already shows the new entry. After a refusal the update sets it back to the size in
    // the record, which doesn't lead here again because activated is emitted only for the user's
    // choice.
    if (!mayLoseUnsavedWork())
        return onUpdateView();
    // The record is changed first, since the page then copies its patches from there.
    _model->setDisplayChartType(size);
    copyPatchesFromMainToSupportingModels();
    updateMarks();
    onUpdateView();
}

void DisplayPatchSetView::on_defaultPatchesBtn_clicked(bool checked) {
    ui->patchesTypeWidget->setVisible(checked);
}

void DisplayPatchSetView::selectView(eDisplayPatchSetType type, QAbstractButton* button) {
    button->setChecked(true);
    // The type is used directly as the page's index, so the enumeration and the order in which the
    // constructor adds the views must stay the same.
    _views->setCurrentIndex(type);
}

void DisplayPatchSetView::on__allBtn_clicked(bool) {
    selectView(DisplayPatchSetType_All, ui->_allBtn);
}

void DisplayPatchSetView::on__genBtn_clicked(bool) {
    selectView(DisplayPatchSetType_Generic, ui->_genBtn);
}

void DisplayPatchSetView::on__spotBtn_clicked(bool) {
    selectView(DisplayPatchSetType_SpotColor, ui->_spotBtn);
}

void DisplayPatchSetView::on__imgBtn_clicked(bool) {
    selectView(DisplayPatchSetType_Image, ui->_imgBtn);
}

// --- Files

void DisplayPatchSetView::onDisplayPatchSetDropped(const QString& filePath) {
    // The question comes before the loading, which overwrites the shared record.
    if (!mayLoseUnsavedWork())
        return;
    if (!processDroppedPatchSet(filePath))
        return;
    QString folder = WorkspaceUtilities::getDisplayPatchSetPath();
    if (WorkspaceUtilities::promptCopyExternalFileToAssets(folder, filePath))
        emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
    emit sgAnimateUpdate(WorkflowStep_DisplayPatchSet);
    emit sgAnimateUpdate(WorkflowStep_DisplayMeasurement);
    emit sgWorkflowStepSetGreen(WorkflowStep_DisplayPatchSet, true);
}

bool DisplayPatchSetView::processDroppedPatchSet(QString path) {
    // Makes a path absolute that came without its first slash: Users/a/set.dptf becomes
    // /Users/a/set.dptf.
    if (!path.startsWith('/'))
        path.prepend('/');
    QString failure;
    // The tests go from cheap to costly. A file that can't be opened has a message of its own, and
    // one with another suffix is turned down before the loading could touch the record. The suffix
    // may be in capitals, as in SET.DPTF.
    if (!QFile(path).open(QFile::ReadOnly))
        failure = tr("Unable to open %1 file").arg(path);
    else if (!path.endsWith(patchSetSuffix, Qt::CaseInsensitive) ||
             !whileWaiting([&] { return _model->loadPatchSetFile(path); }))
        failure = tr("Invalid display patch set file");
    if (failure.isEmpty()) {
        onIterativePatchesLoaded();
        return true;
    }
    MessageBox::warning(this, productName(), failure);
    return false;
}

void DisplayPatchSetView::onIccProfileDropped(const QString& profilePath) {
    // An unsuitable profile ends here before the user is asked about unsaved work.
    if (!RefraxSDKWrapper::getInstance()->isProfileValid(profilePath, WorkflowModel::getColorSpace(),
                                                         WorkflowModel::getWorkflowType()) ||
        !mayLoseUnsavedWork())
        return;
    if (whileWaiting([&] { return _model->loadPatchSetFromProfile(profilePath); }))
        onIterativePatchesLoaded();
    else
        MessageBox::warning(this, productName(), tr("Cannot load profile"));
}

void DisplayPatchSetView::onLoadInDisplayPatchSetPage(const QString& path) {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    // The verification workflows don't take patch sets this way, and files with another suffix are
    // ignored.
    const bool isVerification = type == WorkflowType_DisplayQA || type == WorkflowType_ProjectorQA;
    if (!isVerification && path.endsWith(patchSetSuffix, Qt::CaseInsensitive))
        onDisplayPatchSetDropped(path);
}

void DisplayPatchSetView::onSaveButtonPressed(eWorkflowStep workflowStep) {
    // The signal carries the step it is meant for, and other steps are ignored.
    if (workflowStep != WorkflowStep_DisplayPatchSet)
        return;
    const QString path =
        PageFiles::askToSave(this, tr("Save Patch Set File"), WorkspaceUtilities::getDisplayPatchSetPath(),
                             ui->displayPatchSetTitleLabel->text(), tr("Patch Set files (*%1)").arg(patchSetSuffix));
    if (path.isEmpty())
        return;
    if (!whileWaiting([&] { return _model->savePatchSet(path); })) {
        MessageBox::information(this, tr("Error"), tr("Unable to save the patch set data."));
        return;
    }
    emit sgWorkflowStepSetGreen(WorkflowStep_DisplayPatchSet, true);
    emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

void DisplayPatchSetView::onImportButtonPressed(eWorkflowStep workflowStep) {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const bool isOffered = type == WorkflowType_DisplayProfile || type == WorkflowType_ProjectorProfile;
    if (workflowStep != WorkflowStep_DisplayPatchSet || !isOffered)
        return;
    const QString path =
        PageFiles::askToOpen(this, tr("Select Patch Set File"), WorkspaceUtilities::getDisplayPatchSetPath(),
                             tr("Patch Set Files (*%1)").arg(patchSetSuffix));
    // From here on an imported file is treated like a dropped one, with the same question and the
    // same messages.
    if (!path.isEmpty())
        onLoadInDisplayPatchSetPage(path);
}

#include "moc_DisplayPatchSetView.cpp"

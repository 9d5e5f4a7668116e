/*
 * Takes files from a drop, the asset browser or a dialog, checks that they fit the current
 * workflow, and hands them to the model, which does the reading. WorkflowModel's type and colour
 * space are asked anew each time; they decide the folder, the filters and whether a profile is a
 * source of patches or the thing to be optimised. The dialogs end in the same functions as the
 * drops, so a check placed there covers both ways. A cancelled dialog yields an empty path and
 * ends quietly, while a failed load is mostly told in a message box. Beside the model's data the
 * page remembers only the last folders and the picture on show.
 */
#include "printer/patchsets/PatchSetView.h"

#include "engine/RefraxSDKWrapper.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "patches/ImagePatchSet.h"
#include "printer/patchsets/PatchSetModel.h"
#include "ui_PatchSetForm.h"
#include "widgets/PageFiles.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QGraphicsPixmapItem>

// How patch sets, profiles, pictures and spot colours reach the patch-set page, and how its patches are saved.

namespace {

QString productName() {
    return Customization::instance()->productName();
}

// Opening, saving and copying into the assets all use this folder, so that a saved patch set lies
// where the next import dialog begins.
QString patchSetFolder() {
    const TestChartColorSpace space = WorkflowModel::getColorSpace();
    switch (WorkflowModel::getWorkflowType()) {
    case WorkflowType_PrinterProfileLinearization:
        return WorkspaceUtilities::getLinearizationPatchSetPath(space);
    case WorkflowType_PrinterProfileOptimization:
        return WorkspaceUtilities::getOptPatchSetPath(space);
    default:
        return WorkspaceUtilities::getPatchSetPath(space);
    }
}

// The asset browser tells all pages.
bool hasPatchSetPage() {
    // The range leans on the order of eWorkflowType: a value put between these two counts as
    // having the page, one put outside does not.
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    return type >= WorkflowType_PrinterProfilePro && type <= WorkflowType_PrinterProfileLinearization;
}

// Begins where the last file was found.
QString askForFile(QWidget* page, const QString& title, const QString& filter, QString& lastFolder,
                   const QString& usualFolder) {
    // For instance, after /pictures/a.png was chosen the next dialog begins in /pictures, and the
    // usual folder serves only while nothing is remembered.
    const QString path = PageFiles::askToOpen(page, title, lastFolder.isEmpty() ? usualFolder : lastFolder, filter);
    // Cancelling forgets the folder, so the dialog after that begins at the usual one again.
    lastFolder = path.isEmpty() ? QString() : QFileInfo(path).canonicalPath();
    return path;
}

} // namespace

// --- Patch sets

void PatchSetView::onFilesDropped(const QStringList& paths) {
    for (const QString& path : paths) {
        const QString suffix = QFileInfo(path).suffix().toLower();
        // The suffix is in lower case by now, so "Chart.PXF" passes too. Files of other kinds are
        // skipped without a message, and the rest of the drop goes on.
        if (suffix == "pxf" || suffix == "txt" || WorkspaceUtilities::hasProfileExtension(path))
            onLoadInPatchSetPage(path);
    }
}

void PatchSetView::onLoadInPatchSetPage(const QString& path) {
    if (WorkspaceUtilities::hasProfileExtension(path))
        onProfileDropped(path);
    else
        onPatchSetDropped(path);
}

void PatchSetView::onPatchSetDropped(const QString& path) {
    // The workflow is tested first, so that a page without patch sets raises no question about
    // unsaved work.
    if (!hasPatchSetPage() || !mayLoseUnsavedWork())
        return;
    // A failed load ends here, before any copying into the assets.
    if (!whileWaiting([&] { return _model->loadPatchSetFile(path); })) {
        MessageBox::warning(this, productName(), tr("Cannot load patch set file"));
        return;
    }
    // Only now: a file that is no patch set must not take the place of one of its name.
    QString folder = patchSetFolder();
    if (WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path))
        emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

void PatchSetView::onProfileDropped(const QString& path) {
    if (!hasPatchSetPage())
        return;
    // Here the profile is what will be optimised, not a container of patches. That path has its
    // own validity test, so it branches off before the one below.
    if (WorkflowModel::getWorkflowType() == WorkflowType_PrinterProfileOptimization)
        return onOptimizeProfileDropped(path);
    // Validity comes before the question about unsaved work: a profile that doesn't fit is dropped
    // silently and costs the user no decision.
    if (!RefraxSDKWrapper::getInstance()->isProfileValid(path, WorkflowModel::getColorSpace(),
                                                         WorkflowModel::getWorkflowType()) ||
        !mayLoseUnsavedWork())
        return;
    if (!whileWaiting([&] { return _model->loadTestChartInfoFromProfile(path); }))
        MessageBox::warning(this, productName(), tr("Cannot load patch set from profile."));
}

void PatchSetView::onImportButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_PatchSet)
        return;
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const QString title = type == WorkflowType_PrinterProfileLinearization ? tr("Select linearization patch set")
                                                                           : tr("Select patch set");
    // Optimisation offers only pxf, OBC adds cxf, and the others add CGATS text as well. This
    // narrows the dialog alone; onPatchSetDropped does not look at the suffix.
    const QString filters = type == WorkflowType_PrinterProfileOptimization ? tr("Patch sets (*.pxf )")
                            : type == WorkflowType_PrinterProfileOBC
                                ? tr("Patch sets (*.pxf );;Cxf files (*.cxf)")
                                : tr("Patch sets (*.pxf );;CGATS files (*.txt);;Cxf files (*.cxf)");
    if (const QString path = PageFiles::askToOpen(this, title, patchSetFolder(), filters); !path.isEmpty())
        onPatchSetDropped(path);
}

void PatchSetView::onSaveButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_PatchSet)
        return;
    // Must come before the title is read and the file is written, so that an ink still being
    // edited gets into the file.
    finishEditing();
    const QString name = _model->getTitleString().isEmpty() ? tr("My patch set") : _model->getTitleString();
    const auto file = PageFiles::askToSaveAs(this, tr("Save patch set"), patchSetFolder(), name,
                                             tr("Patch set files (*.pxf);;Cxf files (*.cxf);;Chromaforge "
                                                "CGATS(*.txt);;Custom CGATS(*.txt);;Gamutsmith5 CGATS(*.txt)"));
    if (file.path.isEmpty())
        return;
    if (!_model->savePatchSet(file.path, file.filter)) {
        // Giving up also returns false. It was the user's own choice, so only a real failure is
        // reported.
        if (!_model->wasSaveGivenUp())
            MessageBox::information(this, tr("Error"), tr("Unable to save patch set file."));
        return;
    }
    // Read back from the model, not taken from the dialog's path, so that the label shows the
    // title the chart now has.
    ui->_patchSetLabel->setText(_model->getTitleString());
    emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

// --- The profile that is to be optimised

void PatchSetView::loadProfileNames() {
    const QStringList profiles = WorkspaceUtilities::getProfilePaths(
        {WorkspaceUtilities::getProfileDeviceType(WorkflowModel::getWorkflowType(), WorkflowModel::getColorSpace())});
    const QStringList names = WorkspaceUtilities::distinctNames(profiles);
    QComboBox* const list = ui->cbSourceProfiles;
    list->clear();
    // Entry 0 is a heading without a path, so profile i stands at index i + 1: three profiles make
    // four entries. The functions below rely on index 0 meaning that no profile is chosen.
    list->addItem(profiles.isEmpty() ? tr("No profiles found.")
                                     : tr("Select a Profile (%1 found)...").arg(profiles.size()));
    // The names run parallel to the paths. The path goes along as item data, since that is what
    // selection and lookup work with.
    for (int i = 0; i < profiles.size(); ++i)
        list->addItem(names[i], profiles[i]);
}

// The model's, which may be from elsewhere.
void PatchSetView::selectSourceProfile() {
    QComboBox* const list = ui->cbSourceProfiles;
    if (!_model->isOptimizeProfileLoaded())
        return list->setCurrentIndex(0);
    const QFileInfo profile(_model->getOptimizeProfile());
    // The search compares whole strings, so the path must be spelled as the list's entries are.
    const QString path = WorkspaceUtilities::completeNativePath(profile);
    // A profile from another folder is appended under its file name. With four entries it becomes
    // index 4, and later calls find it there instead of adding it twice, until the list is filled
    // anew.
    if (list->findData(path) < 0)
        list->addItem(profile.fileName(), path);
    list->setCurrentIndex(list->findData(path));
}

void PatchSetView::onSourceProfileChosen(int index) {
    // Index 0, the heading, and -1, no selection, both fall through to giving up the loaded
    // profile.
    if (index > 0)
        return onOptimizeProfileDropped(ui->cbSourceProfiles->itemData(index).toString());
    if (!_model->isOptimizeProfileLoaded()) // a look into the list costs no question
        return;
    // The reset runs inside replace, so the user can still decide to keep the present patches.
    replace([this] {
        _model->resetTestChart();
        onUpdateView();
    });
}

void PatchSetView::onOptimizeProfileDropped(const QString& path) {
    if (RefraxSDKWrapper::getInstance()->isProfileValid(path, WorkflowModel::getColorSpace(),
                                                        WorkflowModel::getWorkflowType()))
        whileWaiting([&] { return _model->updatePatchSetWithProfile(path); });
    // Runs whether the profile was taken or not. The list is set from what the model holds now, so
    // after a refusal it returns to the former profile or to the heading.
    selectSourceProfile();
}

// --- Colours of a picture

void PatchSetView::chooseImage() {
    loadPatchSetFromImage(askForFile(this, tr("Select Image"), tr("Image Files (*.jpg *.jpeg *.tif *.TIFF *.png)"),
                                     _lastImageFolder, FileUtility::getInstance()->getUserPicturesPath()));
}

void PatchSetView::loadPatchSetFromImage(const QString& path) {
    // The tests run from left to right, so mayChangePatches is asked only for a picture that could
    // be used.
    if (path.isEmpty() || !ImagePatchSetView::checkImageFormat(this, path) || !_model->mayChangePatches())
        return;
    // Forgotten before loading, so that showImage sees a difference and reads the picture again,
    // even from the file that was already on show.
    _shownImage = {};
    if (!whileWaiting([&] { return _model->createTestChartFromImage(path, int(ui->_imagesSlider->data()), true); }))
        MessageBox::information(this, tr("Error"),
                                tr("Unable to extract color from image %1").arg(QFileInfo(path).fileName()));
}

// Patches that came in a file are shown without their picture when that is gone.
void PatchSetView::showImage() {
    const bool hasPicture = _model->isImageLoaded();
    ui->_imgFilenameLbl->setVisible(hasPicture);
    ui->_imgImageView->setVisible(hasPicture);
    // Reading a large picture is slow and updates are frequent, so nothing is done while the same
    // file is on show.
    if (!hasPicture || _shownImage == _model->image())
        return;
    _shownImage = _model->image();
    const QPixmap picture = ImagePatchSetModel::readPicture(_shownImage);
    QGraphicsScene* const scene = ui->_imgImageView->scene();
    // Clearing the scene also deletes the former pixmap item, which the scene owns.
    scene->clear();
    scene->addPixmap(picture)->setTransformationMode(Qt::SmoothTransformation);
    // Set by hand, because a scene's own rectangle grows but never shrinks: an 800 x 600 picture
    // after one of 4000 x 3000 would otherwise keep the larger area.
    scene->setSceneRect(picture.rect());
    ui->_imgFilenameLbl->setText(QFileInfo(_shownImage.path()).fileName());
}

// --- Spot colours

void PatchSetView::chooseSpotColors() {
    appendSpotColorsFromFile(askForFile(this, tr("Select a CxF File"), tr("CxF Library (*.cxf )"), _lastSpotColorFolder,
                                        WorkspaceUtilities::getSpotColorsFolder()));
}

void PatchSetView::appendSpotColorsFromFile(const QString& path) {
    // Only a load that was tried and failed reaches the message; an empty path or a refused change
    // stops the chain earlier and stays silent.
    if (!path.isEmpty() && _model->mayChangePatches() &&
        !whileWaiting([&] { return _model->appendTestChartFromFile(path); }))
        MessageBox::information(this, tr("Error"),
                                tr("Unable to extract color(s) from file %1").arg(QFileInfo(path).fileName()));
}

void PatchSetView::appendSpotColors(const QVector<_YKColor*>& colors) {
    // The colours are converted to RGB through the loaded profile, so without one nothing happens
    // and nothing is said.
    if (_model->isOptimizeProfileLoaded() && _model->mayChangePatches() && !_model->appendSpotColors(colors))
        MessageBox::critical(this, productName(), tr("Error converting spot colors to RGB using the current profile."));
}

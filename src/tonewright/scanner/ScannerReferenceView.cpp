/*
 * Shows the scan beside the choice of its reference file and keeps the labels and the workflow
 * step in line with what the workflow's reference model holds. The button and loadReference both
 * hand a path to that model, and onUpdateView then reads everything back from it, whether the file
 * was taken or refused. The page stores no reference of its own. It asks for the workflow and the
 * image anew each time, as either may be null.
 */
#include "scanner/ScannerReferenceView.h"

#include "scanner/ImageViewerScene.h"
#include "scanner/ScannerProfileWorkflow.h"
#include "scanner/TargetImage.h"
#include "ui_ScannerReferenceForm.h"
#include "widgets/FileLists.h"
#include "widgets/PageFiles.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>

ScannerReferenceView::ScannerReferenceView(ImageViewerScene& scene)
    : TargetView(scene)
    , ui(std::make_unique<Ui::ScannerReferenceForm>()) {
    ui->setupUi(this);
    ui->imgGraphicsView->setScene(&scene);
    ui->imgGraphicsView->setZoomSlider(ui->zoomSlider);
    connect(ui->imgGraphicsView, &ScanTargetGraphicsView::sgResizeImage, this, &ScannerReferenceView::onResizeImage);
    // The model follows its file before the labels are read from it, or the page would go on
    // showing a file that was replaced or dropped. The view is updated without a workflow too and
    // then shows question marks.
    keepFileListsFilled(*this, [this] {
        if (ScannerProfileWorkflow* const workflow = WorkFlow::getScannerProfileInstance())
            workflow->referenceModel().followFile();
        onUpdateView();
    });
}

ScannerReferenceView::~ScannerReferenceView() = default;

void ScannerReferenceView::showEvent(QShowEvent*) {
    ui->stackedWidget->setCurrentWidget(_scene.hasImage() ? ui->imagePage : ui->loadImagePage);
    _scene.setSceneAvatar(ImageViewerScene::SceneAvatar_Reference);
    ui->imgGraphicsView->resetZoom();
}

void ScannerReferenceView::on_btnSelectReference_clicked() {
    const TargetImage* const image = ScannerProfileWorkflow::currentImage();
    if (!image) {
        WorkFlow::msgError(QStringLiteral("You must first load a scanned target image on the Load Target page."));
        return;
    }
    // The target's type decides both the folder where the dialog starts and the extension it
    // offers, so an image is needed before the user can be asked.
    const eScannerTargetType type = image->target().type;
    const QString path =
        PageFiles::askToOpen(this, tr("Select reference file"), WorkspaceUtilities::getScannerReferenceFilesPath(type),
                             WorkspaceUtilities::getScannerReferenceFilesExtension(type));
    if (!path.isEmpty())
        loadReference(path);
}

void ScannerReferenceView::loadReference(const QString& path) {
    // The workflow is used below without a check of its own, so this relies on there being no
    // image without a workflow.
    if (!ScannerProfileWorkflow::currentImage())
        return;
    ScannerReferenceModel& reference = WorkFlow::getScannerProfileInstance()->referenceModel();
    QString error;
    if (reference.setReferenceFile(path, error))
        reference.keepForNextScan();
    // Looked at apart from the result: a refusal may come without a text, and then nothing is
    // shown.
    if (!error.isEmpty())
        WorkFlow::msgWarning(error);
    onUpdateView(); // a former reference is still there when this one was refused
}

void ScannerReferenceView::onUpdateView() {
    ScannerProfileWorkflow* const workflow = WorkFlow::getScannerProfileInstance();
    const bool isLoaded = workflow && workflow->referenceModel().isLoaded();
    if (isLoaded) {
        const ScannerReferenceModel& reference = workflow->referenceModel();
        const ScannerTarget& target = workflow->targetImage()->target();
        ui->lblReferenceFileName->setText(QFileInfo(reference.referenceFileName()).fileName());
        ui->lblReferenceTargetType->setText(target.targetTypeName());
        ui->lblReferenceTargetName->setText(target.targetName());
        ui->lblReferenceFileDate->setText(reference.productionDate());
    } else {
        for (QLabel* const label : {ui->lblReferenceFileName, ui->lblReferenceTargetType, ui->lblReferenceFileDate})
            label->setText(QStringLiteral("?"));
        ui->lblReferenceTargetName->clear();
    }
    // Only the last suffix is cut off: "batch.7.txt" gives the title "batch.7".
    ui->_scannerReferenceTitleLabel->setText(
        isLoaded ? QFileInfo(workflow->referenceModel().referenceFileName()).completeBaseName()
                 : tr("Please select the reference file"));
    emit sgWorkflowStepSetGreen(WorkflowStep_ScannerReference, isLoaded);
}

// Before there are crop points the lower left corner of the scan is shown. With them it is the
// place of the batch, or the whole scan for a target that has no such place.
void ScannerReferenceView::onResizeImage() {
    const TargetImage* const image = ScannerProfileWorkflow::currentImage();
    if (!image)
        return;
    ScanTargetGraphicsView* const view = ui->imgGraphicsView;
    const ScannerTarget& target = image->target();
    const bool isCropped = !image->cropPoints().isEmpty();
    if (isCropped && target.batchOffset.isNull()) {
        view->fitScene();
        return;
    }
    QPoint origin(0, image->pixmap().height());
    if (isCropped) {
        // The corner serves as index, so crop points must be in the order of eCropMarkPosition. A
        // lower left mark at (400, 3000) with the offset (-50, 130) gives (350, 3130).
        origin = image->cropPoints()[target.batchCorner] + target.batchOffset;
        _scene.addRectangle(origin);
    }
    // One pixel of the scan per pixel of the view. The scale is put back before the centring,
    // which holds for the scale of that moment.
    view->resetTransform();
    view->centerOn(origin);
}

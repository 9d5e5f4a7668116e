/*
 * Lets the user see, find anew, erase or set the crop marks of the loaded scan. Marks found by the
 * program go from the image through addCropMarks to the processing in the base class, whose result
 * decides whether the workflow step turns green. For marks set by hand the page only provides the
 * cross-hair cursor, and the scene reports when one was added.
 */
#include "scanner/ScannerTargetView.h"

#include "scanner/ImageViewerScene.h"
#include "scanner/ScannerProfileWorkflow.h"
#include "scanner/TargetImage.h"
#include "ui_ScannerTargetForm.h"

ScannerTargetView::ScannerTargetView(ImageViewerScene& scene)
    : TargetView(scene)
    , ui(std::make_unique<Ui::ScannerTargetForm>()) {
    ui->setupUi(this);
    ui->imgGraphicsView->setScene(&scene);
    // The view fits the scene at its own signal, so a zoom to the scan's pixels lasts until the
    // next one.
    connect(ui->imgGraphicsView, &ScanTargetGraphicsView::sgResizeImage, ui->imgGraphicsView,
            &ScanTargetGraphicsView::fitScene);
    // The cross-hair is good for one mark; then the arrow is back, which can move marks.
    connect(&scene, &ImageViewerScene::sgCropPointAdded, this, &QWidget::unsetCursor);
}

ScannerTargetView::~ScannerTargetView() = default;

void ScannerTargetView::showEvent(QShowEvent*) {
    TargetImage* const image = ScannerProfileWorkflow::currentImage();
    ui->stackedWidget->setCurrentWidget(image ? ui->imagePage : ui->loadImagePage);
    if (!image)
        return;
    _scene.setSceneAvatar(ImageViewerScene::SceneAvatar_Crop);
    ui->imgGraphicsView->fitScene();
    // Marks that are there already, perhaps moved by hand, are kept when the page is shown again.
    // They are still processed anew below.
    if (image->cropPoints().isEmpty())
        image->autoCrop();
    addCropMarks(*image);
}

void ScannerTargetView::addCropMarks(TargetImage& image) {
    if (image.cropPoints().isEmpty())
        WorkFlow::msgWarning(tr("Failed to automatically detect and mark the crop marks, Please mark each crop mark "
                                "manually by moving the mouse cross-hair over it and clicking the mouse button."));
    // Processing is tried even when no marks were found, so that the step is set in that case too.
    emit sgWorkflowStepSetGreen(WorkflowStep_ScannerTarget, showAndProcessCropPoints(image));
}

void ScannerTargetView::on_autoCropButton_clicked() {
    if (TargetImage* const image = ScannerProfileWorkflow::currentImage()) {
        image->autoCrop();
        addCropMarks(*image);
    }
}

void ScannerTargetView::on_eraseButton_clicked() {
    if (TargetImage* const image = ScannerProfileWorkflow::currentImage())
        eraseCropPoints(*image);
    // Erasing leaves the user ready to set the first new mark.
    on_manualCropButton_clicked();
}

// To the scan's own pixels, and back to the whole of it.
void ScannerTargetView::on_zoomButton_clicked() {
    if (ui->imgGraphicsView->transform().isIdentity())
        ui->imgGraphicsView->fitScene();
    else
        ui->imgGraphicsView->resetTransform();
}

/*
 * Lets the user choose a kind of target, load its scan by dialog or drop, turn it and set its crop
 * marks. loadImage checks the file, starts a new workflow, hands it the image and goes on to auto
 * crop, as does a rotation. Crops found by the program and crops set by hand both end in
 * showAutoCropFailure, which decides whether the loading step turns green. The workflow owns the
 * image, so the slots ask for the current one each time and do nothing to it when there is none.
 */
#include "scanner/ScannerLoadTargetView.h"

#include "foundation/ChromaforgeSettings.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/NumberText.h"
#include "scanner/ImageViewerScene.h"
#include "scanner/ScannerProfileWorkflow.h"
#include "scanner/TargetImage.h"
#include "ui_ScannerLoadTargetForm.h"
#include "widgets/HeadsUpHelpWidget.h"
#include "widgets/PageFiles.h"
#include "widgets/Pictures.h"
#include "widgets/QxtConfirmationMessage.h"

#include <QDropEvent>
#include <QFileInfo>

namespace {

constexpr QLatin1String showScannerHint{"ShowScannerGuiHint"};

// The arrow is needed because a wait cursor may be up: loadImage still holds its own when auto
// crop fails and showAutoCropFailure asks from here.
bool confirm(const QString& text, const QString& details) {
    const OverrideCursor arrow(Qt::ArrowCursor);
    return QxtConfirmationMessage(text, details, QApplication::activeWindow(), QMessageBox::Ok | QMessageBox::Cancel)
               .exec() == QMessageBox::Ok;
}

} // namespace

ScannerLoadTargetView::ScannerLoadTargetView(ImageViewerScene& scene)
    : TargetView(scene)
    , ui(std::make_unique<Ui::ScannerLoadTargetForm>()) {
    ui->setupUi(this);
    setAcceptDrops(true);
    ui->imgGraphicsView->setScene(&scene);
    ui->imgGraphicsView->setZoomSlider(ui->zoomSlider);
    createHeadsUpHelp();

    // Rows are added in the order of allTargetTypes(), and on_cbTargetType_activated indexes that
    // list by row, so the box must not be sorted or given other rows. The type goes along as the
    // row's data, by which showTarget finds it.
    for (const ScannerTarget& target : ScannerTarget::allTargetTypes())
        ui->cbTargetType->addItem(target.targetTypeName(), int(target.type));
    const ScannerTarget* const stored =
        ScannerTarget::find(eScannerTargetType(ChromaforgeSettings::getInstance()->getScannerTargetType()));
    // The stored number may belong to no known target. The lookup then gives null, and the
    // reflective Corvane target takes its place, so _target is set from here on.
    showTarget(stored ? *stored : *ScannerTarget::find(ScannerTargetType_CorvaneReflective));

    connect(&scene, &ImageViewerScene::sgCropPointAdded, this, &ScannerLoadTargetView::onCropPointAdded);
    connect(ui->imgGraphicsView, &ScanTargetGraphicsView::sgResizeImage, ui->imgGraphicsView,
            &ScanTargetGraphicsView::fitScene);
    for (QPushButton* const button : {ui->btnLoadImage1, ui->btnLoadImage2})
        connect(button, &QPushButton::clicked, this, &ScannerLoadTargetView::promptAndLoadImage);
    reset();
}

// Defined here, where the generated form is a complete type; the unique_ptr in the header couldn't
// delete it otherwise.
ScannerLoadTargetView::~ScannerLoadTargetView() = default;

void ScannerLoadTargetView::createHeadsUpHelp() {
    _headsUp = new HeadsUpHelpWidget(ui->_controlWidget);
    for (QLabel* const line : _headsUp->findChildren<QLabel*>())
        line->setWordWrap(true);
    _headsUp->settingsKey = showScannerHint;
    _headsUp->hide();
    _headsUp->showLegend(false);
}

// Empties the page only: the workflow and the chosen kind of target stay as they are. The later
// steps lose their green too, since they rest on the scan that goes.
void ScannerLoadTargetView::reset() {
    _crossHair.reset();
    _scene.clearScene();
    ui->messageWidget->hide();
    ui->stackedWidget->setCurrentWidget(ui->loadImagePage);
    for (const eWorkflowStep step : {WorkflowStep_ScannerLoadTarget, WorkflowStep_ScannerReference,
                                     WorkflowStep_ScannerTarget, WorkflowStep_IccScannerProfile})
        emit sgWorkflowStepSetGreen(step, false);
}

void ScannerLoadTargetView::showEvent(QShowEvent*) {
    _scene.setSceneAvatar(ImageViewerScene::SceneAvatar_Crop);
    ui->imgGraphicsView->resetZoom();
    // The count rises with each showing, so the test holds once in the life of the page: at the
    // second showing, not at the first or third. The help is placed first so that the intro opens
    // at its proper size.
    if (++_showCount == 2 && _headsUp->getHintSetting()) {
        placeHeadsUpHelp();
        _headsUp->showIntro();
    }
}

void ScannerLoadTargetView::hideEvent(QHideEvent*) {
    // An override cursor holds for the whole application, so a crosshair left on would follow the
    // user to the other pages.
    _crossHair.reset();
}

void ScannerLoadTargetView::resizeEvent(QResizeEvent*) {
    placeHeadsUpHelp();
}

// Below the kinds of targets, beside the place for the scan: it must not cover what it explains. In a low window its
// words need the room of the blank lines.
void ScannerLoadTargetView::placeHeadsUpHelp() {
    const QRect whole = ui->_controlWidget->rect();
    // Leaves 10 pixels below the box: if its bottom is at 50, the help starts at 60 and reaches
    // down to the lower edge of the control widget.
    _headsUp->setGeometry(whole.adjusted(0, ui->cbTargetType->geometry().bottom() + 10, 0, 0));
    constexpr int roomForAll = 470;
    // Whether the window is low is read when the lambda is made, so this has to come after
    // setGeometry. Below 470 pixels "A\n\nB\n\n" becomes "A\nB"; from 470 on the text stays as it
    // is.
    const auto fitted = [isLow = _headsUp->height() < roomForAll](QString text) {
        return isLow ? text.replace(QLatin1String("\n\n"), QLatin1String("\n")).trimmed() : text;
    };
    _headsUp->setTexts(
        tr("Load target for scanner profiling"),
        fitted(tr("For best results with Auto Crop, scan the selected target at the following resolution (dots "
                  "per inch):\n\n")),
        fitted(tr("Reflective = 200 ppi\n\n") + tr("Transparency 4x5 = 300 ppi\n\n") +
               tr("Transparency 35mm = 800 ppi\n\n") +
               tr("Corvane Swatchbay 24 and Swatchbay SG do not have resolution requirements, but we "
                  "recommend 150 ppi or higher.\n\n")),
        tr("Image must be in the uncompressed TIFF format."));
}

// --- The kind of target

void ScannerLoadTargetView::showTarget(const ScannerTarget& target) {
    _target = &target;
    ui->cbTargetType->setCurrentIndex(ui->cbTargetType->findData(int(target.type)));
    ui->lblImg->setPixmap(Pictures::load(QLatin1String(target.examplePicture)));
}

void ScannerLoadTargetView::on_cbTargetType_activated(int row) {
    const ScannerTarget& chosen = ScannerTarget::allTargetTypes()[row];
    // Compares addresses, so find() and allTargetTypes() must hand out the same objects. The box
    // also signals when the user picks the row that is already current, and that must not cost
    // them their workflow.
    if (&chosen == _target)
        return;
    // Asks only if there is a scan to lose; without one the switch is made at once.
    if (ScannerProfileWorkflow::currentImage() &&
        !confirm(tr("Selecting this target will reset to a blank workflow."), tr("Press continue to proceed."))) {
        // The box already shows the refused row, so it is put back to the target still in force.
        // Setting the index from code doesn't send activated, so this doesn't come round again.
        showTarget(*_target);
        return;
    }
    WorkFlow::newWorkFlow(WorkflowType_ScannerProfile);
    ChromaforgeSettings::getInstance()->setScannerTargetType(chosen.type);
    showTarget(chosen);
}

// --- Loading

void ScannerLoadTargetView::promptAndLoadImage() {
    const QString folder =
        ChromaforgeSettings::getInstance()->getScannerTargetPath(FileUtility::getInstance()->getUserPicturesPath());
    const QString path = PageFiles::askToOpen(this, tr("Select %1 Image").arg(ui->cbTargetType->currentText()), folder,
                                              tr("Images (*.tif *.tiff)"));
    if (!path.isEmpty())
        loadImage(path);
}

void ScannerLoadTargetView::dragEnterEvent(QDragEnterEvent* event) {
    // Takes any drag, whatever its type. The check waits for the drop, where a wrong file can be
    // answered with a message.
    event->acceptProposedAction();
}

void ScannerLoadTargetView::dropEvent(QDropEvent* event) {
    const QString path = FileUtility::getInstance()->takeFirstNameFromDroppedFileEvent(event);
    // "scan.tif", "scan.TIFF" and the like pass. The suffix only sorts out obvious mistakes;
    // loadImage judges the content.
    if (QFileInfo(path).suffix().contains(QLatin1String("tif"), Qt::CaseInsensitive))
        loadImage(path);
    else if (!path.isEmpty())
        WorkFlow::msgError(
            QStringLiteral(
                "Format of \"%1\" is not supported. Please save your scan as uncompressed TIFF and try again.")
                .arg(QFileInfo(path).fileName()));
}

void ScannerLoadTargetView::loadImage(const QString& path) {
    Logger::scanner().message(QStringLiteral("loading scanner target: %1").arg(path));
    _headsUp->hideIntro();
    const OverrideCursor wait(Qt::WaitCursor);
    // Held here until every check is passed. An early return destroys it and leaves the last scan
    // and its workflow untouched.
    std::unique_ptr<TargetImage> image = TargetImage::factory(path, _target->type);
    // Asked before the pixmap is looked at, so that a compressed file is told apart from a damaged
    // one.
    if (image->isCompressed()) {
        WorkFlow::msgError(
            tr("%1 is a compressed TIFF image.\n\n").arg(path) +
            tr("%1 does not support compressed TIFF images as they do not have sufficient data to be able to make good "
               "scanner profiles. Please re-scan your target, save as uncompressed TIFF and try again. ")
                .arg(QCoreApplication::applicationName()));
        return;
    }
    if (image->pixmap().isNull()) {
        WorkFlow::msgError(QStringLiteral("Failed to create target image\n\n%1.").arg(path) + "\n\n" +
                           tr("The file is damaged, or it is no TIFF image in RGB with 8 or 16 bits."));
        return;
    }
    // Only now: a file that is no scan must not take the last one's place.
    WorkFlow::newWorkFlow(WorkflowType_ScannerProfile);
    ChromaforgeSettings::getInstance()->setScannerTargetPath(QFileInfo(path).absolutePath());
    // The scene takes its pixmap before the move below, after which image is null.
    _scene.setImageItem(image->pixmap());
    // Goes to the workflow that newWorkFlow has just begun; set any earlier, the image would
    // belong to the one before.
    WorkFlow::getScannerProfileInstance()->setTargetImage(std::move(image));
    ui->stackedWidget->setCurrentWidget(ui->imagePage);
    ui->lblFilename->setText(QFileInfo(path).fileName());
    // Needs the image in the workflow already, because it fetches it through currentImage().
    on_btnAutoCrop_clicked();
}

void ScannerLoadTargetView::rotateView(int degrees) {
    TargetImage* const image = ScannerProfileWorkflow::currentImage();
    if (!image)
        return;
    // If turning fails, scene and crop marks stay as they were. If it succeeds, the pixmap is a
    // new one and the marks no longer fit it, so both are renewed below.
    if (!whileWaiting([&] { return image->rotateImage(degrees); })) {
        WorkFlow::msgError(tr("The scan couldn't be turned. There may be no room for its temporary copy."));
        return;
    }
    _scene.setImageItem(image->pixmap());
    on_btnAutoCrop_clicked();
}

// --- Cropping

void ScannerLoadTargetView::on_btnAutoCrop_clicked() {
    _crossHair.reset();
    ui->imgGraphicsView->resetZoom();
    if (TargetImage* const image = ScannerProfileWorkflow::currentImage()) {
        whileWaiting([&] { return image->autoCrop(); });
        // Whether the crop worked is judged by showAndProcessCropPoints, which also puts the marks
        // on the scene, and not by what autoCrop returns.
        showAutoCropFailure(!showAndProcessCropPoints(*image));
    }
}

// Works as a switch: the first click turns the crosshair on, a second one turns it off. The green
// goes either way, and comes back when a crop has been processed with success.
void ScannerLoadTargetView::on_btnManualCrop_clicked() {
    emit sgWorkflowStepSetGreen(WorkflowStep_ScannerLoadTarget, false);
    if (_crossHair)
        _crossHair.reset();
    else if (ScannerProfileWorkflow::currentImage())
        _crossHair.emplace(Qt::CrossCursor);
}

void ScannerLoadTargetView::on_btnEraseCrop_clicked() {
    _crossHair.reset();
    if (TargetImage* const image = ScannerProfileWorkflow::currentImage())
        eraseCropPoints(*image);
    emit sgWorkflowStepSetGreen(WorkflowStep_ScannerLoadTarget, false);
}

void ScannerLoadTargetView::onCropPointAdded() {
    TargetImage* const image = ScannerProfileWorkflow::currentImage();
    if (!image)
        return;
    _crossHair.reset();
    const bool areSet = image->setCropPoints(_scene.getCropPoints());
    const bool failed = !showAndProcessCropPoints(*image);
    // The gray ramp is consulted only if the points were accepted and the patches still failed.
    // Points that were refused, or a crop that worked, count as NoFinding and bring no message
    // box. With accepted points, a failure and Reversed, the user is told to flip the target.
    switch (areSet && failed ? image->grayRampStatus() : GrayRampStatus::NoFinding) {
    case GrayRampStatus::Missing:
        WorkFlow::msgError(
            tr("The loaded scan may be upside down or incorrectly cropped. Use the image rotation control to flip the "
               "image to the proper orientation and make sure the crop marks are placed properly."));
        break;
    case GrayRampStatus::Reversed:
        WorkFlow::msgError(
            tr("The loaded scan may be reversed or incorrectly cropped. If the image appears reversed, flip the target "
               "in the scanner, rescan the image and make sure the crop marks are placed properly."));
        break;
    case GrayRampStatus::NotWhiteToBlack:
        WorkFlow::msgError(
            tr("The gamma of the loaded scan may be too high or the scan may have been incorrectly cropped. Please "
               "check your scanner settings, rescan the image and make sure the crop marks are placed properly."));
        break;
    case GrayRampStatus::NoFinding:
        break;
    }
    showAutoCropFailure(failed);
}

// Common end of automatic and manual cropping, and also called with false to take an earlier
// failure off the page.
void ScannerLoadTargetView::showAutoCropFailure(bool failed) {
    ui->messageWidget->setVisible(failed);
    emit sgWorkflowStepSetGreen(WorkflowStep_ScannerLoadTarget, !failed);
    const TargetImage* const image = ScannerProfileWorkflow::currentImage();
    if (image && !WorkFlow::getScannerProfileInstance()->referenceModel().isLoaded()) // a new crop may have dropped it
        emit sgWorkflowStepSetGreen(WorkflowStep_ScannerReference, false);
    // The order of the tests matters: nothing is asked of the image unless the crop failed and
    // there is one, and x is filled by the last test. The box only informs, so its answer isn't
    // used.
    if (double x = 0, y = 0; failed && image && image->hasUnsuitableResolution() && image->imageResolution(&x, &y))
        confirm(tr("The loaded scan has a resolution of %1 ppi.\n\n").arg(NumberText::plain(x)),
                tr("For best results with Auto Crop, a resolution of %1 ppi is recommended. If Auto Crop does not find "
                   "the crop marks, you can set them manually")
                    .arg(image->target().supportedImageResolution));
}

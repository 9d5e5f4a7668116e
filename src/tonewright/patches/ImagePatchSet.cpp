/*
 * Takes patches from the colours of a picture and shows both. A dropped or chosen file passes
 * checkImageFormat and goes to the model's createTestChartFromImage, which extracts the colours,
 * converts each through the target profile and reports by signal; the view then loads the picture
 * and draws the tiles. The model remembers the picture and the number of colours, so that a new
 * profile makes it extract them again. Patches set from elsewhere, or cleared, make it forget
 * both.
 */
#include "patches/ImagePatchSet.h"

#include "colour/LabColorValue.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "ui_ImagePatchSetForm.h"
#include "widgets/Pictures.h"

#include <picturecheck/picturecheck.h>

#include <QFileDialog>
#include <QImageReader>
#include <QTimer>

namespace {

// Colours are taken from a small copy, which has them all.
QString makeThumbnail(const QString& path) {
    constexpr int width = 8000, height = 80; // only a picture much wider than high reaches that width
    const QPixmap picture = ImagePatchSetModel::readPicture(path);
    if (picture.isNull()) {
        Logger::general().fail(QStringLiteral("Failed to open image to be saved as thumbnail: %1").arg(path));
        return {};
    }
    const QString thumbnail = FileUtility::getTemporaryPath() + "image_temp.png";
    // The default scaling picks existing pixels rather than mixing neighbours, so no new colours
    // arise. The height usually decides: 6000 x 4000 becomes 120 x 80.
    if (picture.scaled(width, height, Qt::KeepAspectRatio).save(thumbnail))
        return thumbnail;
    Logger::general().fail(QStringLiteral("Failed to save thumbnail image to %1.").arg(thumbnail));
    return {};
}

// Such a picture has no thumbnail: the toolkit drops its inks, and the profile that tells what they look like.
bool hasInks(const QString& path) {
    const QString profile = FileUtility::getTemporaryPath() + "image_temp.icc";
    // The profile has to be written out before its colour space can be asked for. A picture
    // without one counts as having no inks.
    const bool isFound = RefraxSDKWrapper::extractProfileFromImage(path, profile) &&
                         YKCT::ColorValue::getProfileColorSpace(profile) == TestChartColorSpace_CMYK;
    QFile::remove(profile);
    return isFound;
}

} // namespace

// --- The patches

// The path may come from a document and name a pipe.
QPixmap ImagePatchSetModel::readPicture(const QString& path) {
    if (!picturecheck::isSound(QFile::encodeName(path).toStdString()))
        return {};
    constexpr qint64 mostPixels = 1 << 29;
    QImageReader reader(path);
    const QSize size = reader.size();
    // The size comes from the reader before the picture is decoded. 20000 x 20000 passes, 30000 x
    // 20000 doesn't; the product is taken in 64 bits because 50000 x 50000 would overflow an int.
    return qint64(size.width()) * size.height() <= mostPixels ? QPixmap::fromImageReader(&reader) : QPixmap();
}

QPixmap ImagePatchSetModel::readPicture(RememberedFile image) {
    return image.isStillThere() ? readPicture(image.path()) : QPixmap();
}

void ImagePatchSetModel::createTestChartFromImage(const QString& path, int count) {
    // The count is zero when no picture is remembered, so a change of profile then ends here and
    // leaves the patches alone.
    if (count <= 0)
        return;
    YKCT::PatchList_t patches;
    bool isExtracted = hasInks(path) && extractImageColors(patches, path, count);
    if (const QString thumbnail = isExtracted ? QString() : makeThumbnail(path); !thumbnail.isEmpty()) {
        // The attempt on the picture itself may have failed halfway and left some patches behind.
        patches.clear();
        isExtracted = extractImageColors(patches, thumbnail, count);
        QFile::remove(thumbnail);
    }
    // With no patches to lose, even a picture that failed is remembered: extraction fails while
    // the profile's colour space is unset, and a later profile then gets another try.
    if (isExtracted || _patches.isEmpty()) { // else the picture before it stays
        _image = RememberedFile(path);
        _colorCount = count;
    }
    if (!isExtracted) {
        Logger::general().fail(QStringLiteral("Error extracting colors from image %1").arg(path));
        emit sgPatchesExtractedFromImage(false, path);
        return;
    }
    _patches = patches;
    _name = QFileInfo(path).baseName();
    // The first signal brings the picture; the second is for those who know only the base model.
    emit sgPatchesExtractedFromImage(true, path);
    emit sgPatchesChanged();
}

bool ImagePatchSetModel::extractImageColors(YKCT::PatchList_t& patches, const QString& path, int count) const {
    if (YKCT::ColorValue::getProfileColorSpace(_targetColorProfilePath) == TestChartColorSpace_Unset)
        return Logger::general().fail(
            QStringLiteral("ImagePatchSetModel::extractImageColors(): colorspace is undefined."));
    if (!RefraxSDKWrapper::extractColorsFromImage(patches, path, count))
        return Logger::general().fail(QStringLiteral("Unable to extract colors from image: %1").arg(path));
    // Each patch keeps its Lab target and gets the device colour beside it. One that can't be
    // converted fails the whole set, and the caller then doesn't take over the list.
    for (YKCT::Patch& patch : patches) {
        YKCT::ColorValue* target = nullptr;
        YKCT::ColorValue* device = nullptr;
        YKCT::LabColorValue* lab = nullptr;
        if (!patch.targetColor(YK_LAB, target) || !target->toLab(lab) ||
            !lab->convertWithProfile(_targetColorProfilePath, device) || !patch.addTargetColor(device))
            return Logger::general().fail(
                QStringLiteral("Failed to convert LAB values to profile color space. Profiler[ %1 ]")
                    .arg(_targetColorProfilePath));
    }
    return true;
}

void ImagePatchSetModel::setPatches(const YKCT::PatchList_t& patches) {
    // Without this, the next change of profile would replace these patches with colours from the
    // former picture.
    _image = {};
    _colorCount = 0;
    setPatches(patches, _name);
}

// A picture that was removed doesn't come back with another profile.
void ImagePatchSetModel::clearPatchSet(bool notify) {
    _image = {};
    _colorCount = 0;
    BasePatchSetModel::clearPatchSet(notify);
}

void ImagePatchSetModel::setLastImageFilePath(const RememberedFile& image) {
    _image = image;
    _image.look();
    // Call this after setPatches, which forgets the picture and supplies the patches counted here.
    // A later profile then has as many colours extracted as the set holds now.
    _colorCount = _patches.size();
    emit sgPatchesExtractedFromImage(true, _image.path());
}

// Patches that came in a file stay when their picture is on another computer, or gone.
void ImagePatchSetModel::onTargetColorProfilePathUpdated() {
    // The path is passed as a copy because createTestChartFromImage assigns _image and goes on
    // using its parameter afterwards.
    if (_image.look() != RememberedFile::State::Missing)
        createTestChartFromImage(QString(_image.path()), _colorCount);
}

// --- The view

ImagePatchSetView::ImagePatchSetView(ImagePatchSetModel* model, QWidget* parent)
    : BasePatchSetView(parent)
    , ui(std::make_unique<Ui::ImagePatchSetForm>())
    , _model(model) {
    // Comes first, as it creates the widgets used below. It also connects the slots named
    // on_<widget>_<signal>, so renaming a widget or such a slot cuts the connection without a
    // compile error.
    ui->setupUi(this);
    ui->label_6->setPixmap(Pictures::load(QStringLiteral(":/DropImageHint_144x39.png")));
    setColorScene(new QGraphicsScene(this), ui->_imgImageView);
    setColorScene(new QGraphicsScene(this), ui->_imgPatchView);
    ui->_imgStackWidget->setCurrentWidget(ui->_imgDropHint);
    connect(_model, &BasePatchSetModel::sgPatchesChanged, this, &ImagePatchSetView::onUpdateView);
    connect(_model, &ImagePatchSetModel::sgPatchesExtractedFromImage, this,
            &ImagePatchSetView::onPatchesExtractedFromImage);
}

// Stands here because deleting the form needs its complete type.
ImagePatchSetView::~ImagePatchSetView() = default;

YKCT::PatchList_t& ImagePatchSetView::getTestChartPatches() {
    return _model->getPatches();
}

void ImagePatchSetView::showEvent(QShowEvent* event) {
    BasePatchSetView::showEvent(event);
    // The model can be cleared without a signal, so the button is brought up to date on showing.
    ui->_removeImgBtn->setEnabled(!_model->getPatches().isEmpty());
}

void ImagePatchSetView::resizeView() {
    ui->_imgImageView->fitInView(ui->_imgImageView->sceneRect(), Qt::KeepAspectRatio);
    // Fits the tiles rather than the whole square, whose last rows may be empty: 9 patches fill
    // only three rows of four.
    ui->_imgPatchView->fitInView(ui->_imgPatchView->scene()->itemsBoundingRect(), Qt::KeepAspectRatio);
}

void ImagePatchSetView::onUpdateView() {
    const bool hasPatches = !_model->getPatches().isEmpty();
    drawPatches(ui->_imgPatchView);
    ui->_imgStackWidget->setCurrentWidget(hasPatches ? ui->_imgDropDisplay : ui->_imgDropHint);
    ui->_removeImgBtn->setEnabled(hasPatches);
    resizeView();
    emit sgViewPatchesChanged(_model->name(), _model->getPatches());
}

void ImagePatchSetView::onPatchesExtractedFromImage(bool success, const QString& imageFilePath) {
    const QString name = QFileInfo(imageFilePath).fileName();
    if (!success) {
        MessageBox::information(this, tr("Error"), tr("Unable to extract color from image %1").arg(name));
        // The earlier picture and patches stay on view. With no patches the code goes on, since
        // the model has then remembered the new picture despite the failure.
        if (!_model->getPatches().isEmpty())
            return;
    }
    QGraphicsScene* const scene = ui->_imgImageView->scene();
    scene->clear();
    const QPixmap picture = ImagePatchSetModel::readPicture(_model->image());
    scene->addPixmap(picture);
    // Replaces the fixed square from setColorScene, in which the picture would be fitted at the
    // wrong scale.
    scene->setSceneRect(picture.rect());
    ui->_imgFilenameLbl->setText(name);
    onUpdateView();
    // Has to follow onUpdateView, which turns to the drop hint when there are no patches.
    ui->_imgStackWidget->setCurrentWidget(ui->_imgDropDisplay);
    QTimer::singleShot(500, this, &ImagePatchSetView::resizeView); // once the layout has settled
}

bool ImagePatchSetView::checkImageFormat(QWidget* page, const QString& path) {
    static const QStringList supported{"jpg", "jpeg", "tif", "tiff", "png"};
    // Takes what follows the last dot, in lower case: scan.v2.TIF gives tif. The content isn't
    // looked at here.
    const QString suffix = QFileInfo(path).suffix().toLower();
    if (supported.contains(suffix))
        return true;
    MessageBox::critical(page, Customization::instance()->productName(),
                         tr("Image file format '%1' not supported. Supported extensions are (%2).")
                             .arg(suffix, supported.join(QStringLiteral(", "))));
    return false;
}

void ImagePatchSetView::loadPatchSetFromImage(const QString& path) {
    if (!checkImageFormat(this, path))
        return;
    const OverrideCursor wait(Qt::WaitCursor);
    _model->createTestChartFromImage(path, ImagePatchSetModel::DEFAULT_MAX_PATCHES_TO_EXTRACT);
}

void ImagePatchSetView::on__loadImgBtn_clicked(bool) {
    if (_lastFolder.isEmpty())
        _lastFolder = FileUtility::getInstance()->getUserPicturesPath();
    const QString path = QFileDialog::getOpenFileName(this, tr("Select Image"), _lastFolder,
                                                      tr("Image Files (*.jpg *.jpeg *.tif *.TIFF *.png)"));
    // Cancelling empties the folder, so the next dialog starts in the user's pictures again.
    _lastFolder = path.isEmpty() ? QString() : QFileInfo(path).canonicalPath();
    if (!path.isEmpty())
        loadPatchSetFromImage(path);
}

void ImagePatchSetView::on__removeImgBtn_clicked(bool) {
    // The signal asked for here leads back to onUpdateView, which shows the drop hint and disables
    // the button.
    _model->clearPatchSet(true);
}

void ImagePatchSetView::on__imgDropAreaWidget_filesDropped(QStringList& files) {
    // Of several files dropped together, the first alone is used; the list may also be empty, when
    // no address was a local file.
    if (!files.isEmpty())
        loadPatchSetFromImage(files.first());
}

#include "moc_ImagePatchSet.cpp"

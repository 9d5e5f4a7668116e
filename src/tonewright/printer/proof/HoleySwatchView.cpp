/*
 * Leads the user from choosing a profile to printing or saving its page. A profile goes through
 * setActiveProfile() to the model, then showProfile() sets the labels and buttons and ends in
 * refreshPreviewImage(), which draws the picture anew from the model and _step. Before a page is
 * written, saveImage() has the model look at the profile's file again. Once it is printed or
 * saved, the step becomes Compare and the target's picture is laid over the chart.
 */
#include "printer/proof/HoleySwatchView.h"

#include "colour/DisplayPicture.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "printer/proof/HoleySwatchModel.h"
#include "printer/settings/SettingsPage.h"
#include "ui_HoleySwatchForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/FileLists.h"
#include "widgets/PageFiles.h"
#include "widgets/ShownColors.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDropEvent>
#include <QFileInfo>
#include <QPainter>

namespace {

constexpr int previewSize = 1400;          // pixels
// Belongs to the picture in the resources: another picture needs its own measure, or the overlay
// gets the wrong scale.
constexpr double targetPatchWidth = 160.0; // in the target's picture

} // namespace

HoleySwatchView::HoleySwatchView(HoleySwatchModel* model, QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::HoleySwatchForm>())
    , _model(model) {
    ui->setupUi(this);
    setAcceptDrops(true);
    keepColorsTrue(*this, [this] { refreshPreviewImage(); });
    keepFileListsFilled(*this, [this] { followProfile(); });
}

HoleySwatchView::~HoleySwatchView() = default;

// --- What is shown

void HoleySwatchView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (event->spontaneous())
        return;
    emit sgEnableWorkflowButton(WorkflowButton_Load, true);
    emit sgEnableWorkflowButton(WorkflowButton_Save, false);
}

void HoleySwatchView::followProfile() {
    // The result isn't needed here, because showProfile() reads from the model whether a profile
    // is left.
    whileWaiting([this] { return _model->followProfile(); });
    showProfile();
}

void HoleySwatchView::showProfile() {
    const bool hasProfile = !_model->profilePath().isEmpty();
    ui->_titleLabel->setText(hasProfile ? QFileInfo(_model->profilePath()).fileName() : tr("Select a profile..."));
    ui->lblProfileColorSpace->setText(hasProfile ? _model->getProfileColorSpaceName() : tr("N/A"));
    ui->_btnPrint->setEnabled(hasProfile);
    ui->_btnSaveAs->setEnabled(hasProfile);
    refreshPreviewImage();
}

void HoleySwatchView::refreshPreviewImage() {
    // The marks are part of the chart and have to be set before it is rendered. Without a profile
    // this changes nothing.
    _model->setPatchGamutWarning(ui->_outOfGamutCkb->isChecked());
    QPixmap page = _model->getPreviewPixmap(previewSize, previewSize);
    if (_step == SwatchProcessStep_Compare && !page.isNull()) {
        const QPixmap target(SWATCHBAY_CHART_RESOURCE);
        // Scales the target until its patches are as wide as those of the page. With a page of 990
        // pixels and a share of 0.125 a patch is 123.75 wide, so the target is drawn at 123.75 /
        // 160, about 0.77 of its size.
        QRectF place(QPointF(), QSizeF(target.size()) * page.width() * _model->patchShare() / targetPatchWidth);
        place.moveCenter(QRectF(page.rect()).center());
        QPainter painter(&page);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawPixmap(place, target, target.rect());
    }
    ui->_previewLabel->setPicture(YKCT::displayPicture(page));
}

void HoleySwatchView::setProcessStep(eSwatchProcessStep step) {
    _step = step;
    refreshPreviewImage();
}

void HoleySwatchView::on__outOfGamutCkb_clicked() {
    refreshPreviewImage();
}

// --- The profile

bool HoleySwatchView::setActiveProfile(const QString& path) {
    if (!whileWaiting([&] { return _model->setActiveProfile(path); })) {
        MessageBox::warning(this, Customization::instance()->productName(), tr("Cannot load profile"));
        return false;
    }
    // Comes before showProfile(), which draws the preview: the chart of a new profile isn't
    // printed yet, so no target may cover it.
    _step = SwatchProcessStep_Chart;
    showProfile();
    return true;
}

void HoleySwatchView::onIccProfileDropped(const QString& path) {
    // The copy is offered only for a profile that could be loaded, and the assets are rebuilt only
    // if offerCopy() returns true.
    if (setActiveProfile(path) && SettingsPage::offerCopy(WorkspaceUtilities::getSystemProfilePath(), path))
        emit sgRebuildAssetView(ActiveWorkflow::type);
}

void HoleySwatchView::dragEnterEvent(QDragEnterEvent* event) {
    // Accepts whatever is dragged in. The file's extension is looked at when it is dropped.
    event->acceptProposedAction();
}

void HoleySwatchView::dropEvent(QDropEvent* event) {
    const QString path = FileUtility::getInstance()->takeFirstNameFromDroppedFileEvent(event);
    // Makes the profile active without offering a copy, unlike onIccProfileDropped().
    if (WorkspaceUtilities::hasProfileExtension(path))
        setActiveProfile(path);
}

// --- The printed page

bool HoleySwatchView::saveImage(const QString& path) {
    // A copy, taken before followProfile() can clear the path, as the message below still has to
    // name it.
    const QString former = _model->profilePath();
    followProfile();
    if (_model->profilePath().isEmpty()) {
        MessageBox::warning(this, tr("Error"), tr("The profile was deleted, or is no use any more:\n%1").arg(former));
        return false;
    }
    if (whileWaiting([&] { return _model->saveTestChart(path, TestChartImageFileFormats::formatOfFile(path)); }))
        return true;
    MessageBox::information(this, tr("Error"), tr("Unable to save images to %1.").arg(path));
    return false;
}

void HoleySwatchView::on__btnPrint_clicked() {
    // Rests on the order of the enum: the spaces after CMYK can't be printed directly. Saving
    // makes the same comparison to propose EPS for them.
    if (_model->colorSpace() > TestChartColorSpace_CMYK) {
        MessageBox::warning(this, Customization::instance()->productName(),
                            tr("Only CMYK and RGB are supported for direct printing.\nFor other colorspaces, save an "
                               "EPS image and print externally."));
        return;
    }
    const QString path = FileUtility::getTemporaryPath() + "swatchbaychart.tif";
    // Nothing is printed unless the file was written, and the target is laid over the chart only
    // after print() has succeeded. The file is removed in either case.
    if (saveImage(path) && _printer.print({path}, _model->colorSpace(), PaperOrientation_Portrait, {}))
        setProcessStep(SwatchProcessStep_Compare);
    QFile::remove(path);
}

void HoleySwatchView::on__btnSaveAs_clicked() {
    // The suffix matters beyond the name: saveImage() works out the image format from the path.
    const QString suffix =
        _model->colorSpace() > TestChartColorSpace_CMYK ? QStringLiteral("eps") : QStringLiteral("tif");
    const QString path = PageFiles::askToSave(this, tr("Save Swatchbay Chart Image as"), ImageFolder::path(),
                                              DEFAULT_CHART_FILENAME, "*." + suffix);
    if (path.isEmpty() || !saveImage(path))
        return;
    // A cancelled dialog or a failed save doesn't get here, so the folder remembered so far stays.
    ImageFolder::keepThatOf(path);
    setProcessStep(SwatchProcessStep_Compare);
}

#include "moc_HoleySwatchView.cpp"

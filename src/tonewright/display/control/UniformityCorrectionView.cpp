/*
 * Shows a black screen with a notice while the monitor applies its uniformity correction, then
 * moves on by itself. begin() paints and sets a timer, and apply() does the work through the model
 * and emits sgChangePage.
 */
#include "display/control/UniformityCorrectionView.h"

#include "display/control/UniformityCorrectionModel.h"
#include "display/measurement/DisplayMeasureTestPatchesView.h"
#include "foundation/Customization.h"
#include "foundation/Delay.h"
#include "foundation/OverrideCursor.h"

UniformityCorrectionView::UniformityCorrectionView(UniformityCorrectionModel* model,
                                                   DisplayMeasureTestPatchesView* next, ScreenPatchesPainter* painter)
    : DisplayStepView(painter)
    , _model(model)
    , _next(next) {}

int UniformityCorrectionView::displayIndex() const {
    return _model->getDisplayIndex();
}

DisplayStepView::Instruction UniformityCorrectionView::instruction() const {
    return {.title = tr("Applying uniformity correction..."), .text = {}, .hasNext = false, .hasBack = false};
}

// Nothing is painted while the monitor is at work, so the text must stand there before.
void UniformityCorrectionView::begin() {
    constexpr int paintedByThen = 1000;
    displayColor(Qt::black);
    QTimer::singleShot(Delay::scaled(paintedByThen), this, &UniformityCorrectionView::apply);
}

void UniformityCorrectionView::apply() {
    // The page may have been left while the timer ran; then nothing is sent and no page is
    // changed.
    if (!isVisible())
        return;
    BaseDisplayController* const monitor = Customization::instance()->getDDCController();
    // The luminance is restored only after a success. A failure costs no more than a warning: the
    // page goes forward either way, and the display is measured as it is.
    if (whileWaiting([=, this] { return _model->applyUniformityCorrection(monitor); }))
        _next->restoreLuminance(monitor);
    else
        showBox(QMessageBox::Warning, tr("The uniformity correction failed."));
    emit sgChangePage(PageAction_Forward);
}

#include "moc_UniformityCorrectionView.cpp"

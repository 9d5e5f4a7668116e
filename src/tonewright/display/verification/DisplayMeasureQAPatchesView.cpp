/*
 * Measures the reference patches in a loop driven by the instrument: showNextPatch() asks for a
 * reading, and readingTaken() stores it and calls showNextPatch() again. The number of readings so
 * far is also the index of the patch on screen, which keeps both lists in step. Once they are
 * equally long, finish() gives the readings to the model, which may still refuse them.
 */
#include "display/verification/DisplayMeasureQAPatchesView.h"

#include "colour/RgbColorValue.h"
#include "display/measurement/Readings.h"
#include "display/verification/DisplayQAModel.h"
#include "foundation/Logger.h"

#include <QProgressBar>

DisplayQAInstructionPageModel::DisplayQAInstructionPageModel(const DisplayQAModel& model,
                                                             DisplayProfileOptionsInfo& options)
    : DisplayInstructionPageModel(options)
    , _model(model) {}

int DisplayQAInstructionPageModel::getDisplayIndex() const {
    return _model.record().displayIndex;
}

DisplayMeasureQAPatchesView::DisplayMeasureQAPatchesView(DisplayQAModel& model, ScreenPatchesPainter* painter)
    : DisplayStepView(painter)
    , _model(model)
    , _progress(new QProgressBar) {
    _progress->setTextVisible(false);
    addToPanel(_progress);
    setCursor(Qt::BlankCursor);
}

int DisplayMeasureQAPatchesView::displayIndex() const {
    return _model.record().displayIndex;
}

int DisplayMeasureQAPatchesView::patchCount() const {
    return _model.record().referencePatches.size();
}

DisplayStepView::Instruction DisplayMeasureQAPatchesView::instruction() const {
    // After the last reading the count would run past the end: with 24 of 24 taken, 25 is held at
    // 24.
    return {.title = tr("Patch %1 of %2").arg(std::min<int>(_readings.size() + 1, patchCount())).arg(patchCount()),
            .text = {},
            .hasNext = false,
            .hasBack = false};
}

void DisplayMeasureQAPatchesView::begin() {
    // A repeated run starts again at the first patch.
    _readings.clear();
    _progress->setRange(0, patchCount());
    showNextPatch();
}

void DisplayMeasureQAPatchesView::showNextPatch() {
    _progress->setValue(_readings.size());
    // Also true at once when there are no patches, so the index below is always within the list.
    if (_readings.size() == patchCount())
        return finish();
    YKCT::ColorValue* target = nullptr;
    YKCT::RgbColorValue* rgb = nullptr;
    if (_model.record().referencePatches[_readings.size()].targetColor(YK_RGB, target) && target->toRgb(rgb))
        return askReading({qRound(rgb->R()), qRound(rgb->G()), qRound(rgb->B())});
    Logger::display().fail(QStringLiteral("Reference patch %1 has no RGB target.").arg(_readings.size()));
    stop();
}

bool DisplayMeasureQAPatchesView::readingTaken(const YKCT::MeasuredColorValue& value) {
    const YKCT::XYZColorValue* const xyz = Readings::xyz(value);
    // Nothing is added, so the same patch remains the current one.
    if (!xyz)
        return false;
    _readings += *xyz;
    showNextPatch();
    return true;
}

void DisplayMeasureQAPatchesView::finish() {
    // An empty text means that the readings were accepted; only then does the page move on.
    const QString failure = _model.setReadings(_readings);
    if (failure.isEmpty()) {
        emit sgChangePage(PageAction_Forward);
        return;
    }
    Logger::display().fail(failure);
    showBox(QMessageBox::Critical, failure);
    stop();
}

#include "moc_DisplayMeasureQAPatchesView.cpp"

/*
 * Runs a measuring loop over the colours that a page model names: each usable reading goes to the
 * model, the status line is refreshed and the next patch is asked for, until the user moves on.
 * The model judges the values, while the view keeps the place in the list, whether a full round is
 * done and whether the user is waiting to leave.
 */
#include "display/measurement/DisplayManualPageView.h"

#include "display/measurement/DisplayManualPageModels.h"
#include "display/measurement/Readings.h"

#include <QLabel>

DisplayManualPageView::DisplayManualPageView(DisplayManualPageModel* model, ScreenPatchesPainter* painter)
    : DisplayStepView(painter)
    , _model(model)
    , _status(addLineToPanel()) {}

int DisplayManualPageView::displayIndex() const {
    return _model->getDisplayIndex();
}

DisplayStepView::Instruction DisplayManualPageView::instruction() const {
    return {.title = _model->title(),
            .text = _model->instruction(),
            .picture = "OnScreen-160x120.png",
            .hasNext = !_isLeaving};
}

void DisplayManualPageView::begin() {
    _model->begin();
    _patch = 0;
    _isKnown = false;
    _isLeaving = false;
    showStatus();
    if (_model->patches().isEmpty())
        displayColor(Qt::white);
    else
        askReading(_model->patches().first());
}

bool DisplayManualPageView::readingTaken(const YKCT::MeasuredColorValue& value) {
    const YKCT::XYZColorValue* const xyz = Readings::xyz(value);
    if (!xyz)
        return false;
    _model->take(_patch, *xyz);
    // Fetched after take(), because a model may change its list in response to a reading. With
    // three patches the index goes 0, 1, 2, 0, and the return to 0 marks the full round before
    // which the status stays hidden.
    const QList<QColor> patches = _model->patches();
    _patch = (_patch + 1) % patches.size();
    _isKnown = _isKnown || _patch == 0;
    showStatus();
    if (_isLeaving)
        leave();
    else
        askReading(patches[_patch]);
    return true;
}

void DisplayManualPageView::showStatus() {
    _status->setText(_isKnown ? _model->status() : QString());
    _status->setVisible(!_status->text().isEmpty());
    _status->setStyleSheet(_model->isReached() ? QStringLiteral("color: rgb(110, 220, 140); font-weight: bold;")
                                               : QStringLiteral("font-weight: bold;"));
}

// The open reading is still worth having, if it can come.
void DisplayManualPageView::onNextPageClicked() {
    _isLeaving = true;
    if (!isReading() || _instrument.state() != DisplayInstrument::Ready)
        return leave();
    // Takes the Next button away, since instruction() derives it from _isLeaving. The pending
    // reading then ends the page through readingTaken().
    updatePanel();
}

void DisplayManualPageView::leave() {
    _model->finish();
    emit sgChangePage(PageAction_Forward);
}

#include "moc_DisplayManualPageView.cpp"

#include "display/measurement/DisplaySetupPageViews.h"

#include "display/measurement/DisplaySetupPageModels.h"
#include "display/measurement/Readings.h"
#include "foundation/NumberText.h"
#include "workflow/WorkflowModel.h"

#include <QPainter>

// --- The instrument on the screen

DisplayInstructionPageView::DisplayInstructionPageView(DisplayInstructionPageModel* model,
                                                       ScreenPatchesPainter* painter)
    : DisplayStepView(painter)
    , _model(model) {}

int DisplayInstructionPageView::displayIndex() const {
    return _model->getDisplayIndex();
}

DisplayStepView::Instruction DisplayInstructionPageView::instruction() const {
    const bool isProjector = WorkflowModel::getWorkflowType() == WorkflowType_ProjectorQA;
    const QString place =
        isProjector ? tr("Point the instrument at the middle of the projected picture, then press Next.")
                    : tr("Put the instrument on the middle of the screen, flat and without a gap, then press Next.");
    return {.title = tr("Place the Instrument"),
            .text = _isMissing ? tr("The instrument does not see the screen. Please check its position.") : place,
            .picture = isProjector ? "Projector-160x120.png" : "OnScreen-160x120.png",
            .hasNext = !isReading()};
}

void DisplayInstructionPageView::begin() {
    _isMissing = false;
    displayColor(Qt::white);
}

void DisplayInstructionPageView::onNextPageClicked() {
    _white.setValue(0, 0, 0);
    askReading(Qt::white);
    updatePanel();
}

bool DisplayInstructionPageView::readingTaken(const YKCT::MeasuredColorValue& value) {
    const YKCT::XYZColorValue* const xyz = Readings::xyz(value);
    if (!xyz)
        return false;
    if (currentColor() == Qt::white) {
        _white.setValue(xyz->X(), xyz->Y(), xyz->Z());
        askReading(Qt::black);
        return true;
    }
    displayColor(Qt::white);
    _isMissing = !_model->setReadings(_white, *xyz);
    if (!_isMissing)
        emit sgChangePage(PageAction_Forward);
    return true;
}

// --- The light in the room

DisplayAmbientPageView::DisplayAmbientPageView(DisplayAmbientPageModel* model, DisplayInstructionPageModel* display,
                                               ScreenPatchesPainter* painter)
    : DisplayStepView(painter)
    , _model(model)
    , _display(display) {
    _instrument.setAmbient(true);
}

int DisplayAmbientPageView::displayIndex() const {
    return _display->getDisplayIndex();
}

DisplayStepView::Instruction DisplayAmbientPageView::instruction() const {
    return {.title = tr("Light in the Room"),
            .text = _isMeasured ? tr("%1 lux").arg(qRound(_model->lux()))
                                : tr("Hold the instrument in front of the screen, facing you, and press Next to "
                                     "measure the light in the room."),
            .picture = "Ambient-160x120.png",
            .hasNext = !isReading()};
}

void DisplayAmbientPageView::begin() {
    _isMeasured = false;
    displayColor(QColor(80, 80, 80));
}

void DisplayAmbientPageView::onNextPageClicked() {
    if (_isMeasured)
        emit sgChangePage(PageAction_Forward);
    else
        askReading(currentColor());
    updatePanel();
}

bool DisplayAmbientPageView::readingTaken(const YKCT::MeasuredColorValue& value) {
    _isMeasured = _model->setReading(value);
    return _isMeasured;
}

// --- The light on the screen

DisplayFlarePageView::DisplayFlarePageView(DisplayFlarePageModel* model, DisplayInstructionPageModel* display,
                                           ScreenPatchesPainter* painter)
    : DisplayStepView(painter)
    , _model(model)
    , _display(display) {}

int DisplayFlarePageView::displayIndex() const {
    return _display->getDisplayIndex();
}

DisplayStepView::Instruction DisplayFlarePageView::instruction() const {
    return {.title = tr("Light on the Screen"),
            .text = tr("Put the instrument where your eyes usually are, point it at the middle of the screen and press "
                       "Next."),
            .picture = "Flare-160x120.png",
            .hasNext = !isReading()};
}

void DisplayFlarePageView::begin() {
    displayColor(Qt::black);
}

void DisplayFlarePageView::onNextPageClicked() {
    askReading(Qt::black);
    updatePanel();
}

bool DisplayFlarePageView::readingTaken(const YKCT::MeasuredColorValue& value) {
    if (!_model->setReading(value))
        return false;
    emit sgChangePage(PageAction_Forward);
    return true;
}

// --- The instrument before a projected picture

Lucern3DisplayProjectorAngleFinderPageView::Lucern3DisplayProjectorAngleFinderPageView(
    DisplayProjectorAngleFinderPageModel* model, DisplayInstructionPageModel* display, ScreenPatchesPainter* painter)
    : DisplayStepView(painter)
    , _model(model)
    , _display(display) {}

int Lucern3DisplayProjectorAngleFinderPageView::displayIndex() const {
    return _display->getDisplayIndex();
}

DisplayStepView::Instruction Lucern3DisplayProjectorAngleFinderPageView::instruction() const {
    return {.title = tr("Aim the Instrument"),
            .text = tr("Turn the instrument until the value is as high as possible: %1 (best %2).")
                        .arg(NumberText::fixed(_model->luminance(), 1), NumberText::fixed(_model->best(), 1)),
            .picture = "Projector-160x120.png",
            .hasNext = !_isLeaving};
}

void Lucern3DisplayProjectorAngleFinderPageView::begin() {
    _isLeaving = false;
    _model->start();
    askReading(Qt::white);
}

void Lucern3DisplayProjectorAngleFinderPageView::onNextPageClicked() {
    _isLeaving = true;
    updatePanel();
}

bool Lucern3DisplayProjectorAngleFinderPageView::readingTaken(const YKCT::MeasuredColorValue& value) {
    const YKCT::XYZColorValue* const white = Readings::xyz(value);
    if (!white || !_model->setReading(*white))
        return false;
    if (_isLeaving && _model->isAimed()) {
        _model->finish();
        emit sgChangePage(PageAction_Forward);
    } else {
        askReading(Qt::white);
    }
    return true;
}

// The cross leaves the middle free: that is where the instrument looks.
void Lucern3DisplayProjectorAngleFinderPageView::paintEvent(QPaintEvent* event) {
    DisplayStepView::paintEvent(event);
    QPainter painter(this);
    painter.setPen(QColor(120, 120, 120));
    const QPoint middle = rect().center();
    const int gap = height() / 8;
    painter.drawLine(middle.x(), 0, middle.x(), middle.y() - gap);
    painter.drawLine(middle.x(), middle.y() + gap, middle.x(), height());
    painter.drawLine(0, middle.y(), middle.x() - gap, middle.y());
    painter.drawLine(middle.x() + gap, middle.y(), width(), middle.y());
}

#include "moc_DisplaySetupPageViews.cpp"

/*
 * Leads the user over a grid that fills the screen and reads the grey levels of each cell in turn.
 * begin lays down the order of the cells and waitAt stands at one of them; Next lists its levels,
 * measureLevel asks for a reading, and readingTaken asks for the next until none is left. Only
 * then does the complete cell go to the model. The cursor and the levels left are shared by
 * buttons, instrument and painting: no levels left at a cell means that the page waits for the
 * user.
 */
#include "display/verification/DisplayUniformityPageView.h"

#include "colour/MeasuredColorValue.h"
#include "colour/RgbColorValue.h"
#include "display/measurement/DisplayMeasurePatchesUtility.h"
#include "display/measurement/Readings.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "workflow/WorkflowModel.h"

#include <QPainter>

#include <algorithm>
#include <limits>

DisplayUniformityPageView::DisplayUniformityPageView(DisplayUniformityModel& model, ScreenPatchesPainter* painter)
    : DisplayStepView(painter)
    , _model(model) {}

DisplayStepView::Instruction DisplayUniformityPageView::instruction() const {
    // Next and Back are offered only while the page waits at a cell. A covered lens then takes
    // Next away and changes the text.
    const bool isWaiting = !isReading() && !isFinished();
    const bool isCovered = isWaiting && _instrument.state() == DisplayInstrument::WrongPosition;
    return {.title = tr("Check My Display For Uniformity"),
            .text = isCovered ? tr("Please turn the diffuser away from the lens.")
                              : tr("Please place the device at the center of the orange ring and press Next."),
            .picture = isCovered ? "DiffuserOff-160x120.png" : nullptr,
            .hasNext = isWaiting && !isCovered,
            .hasBack = isWaiting && Customization::instance()->isUniformityBackButtonEnabled(),
            .task = tr("Uniformity Page"),
            .image = DisplayMeasurePatchesUtility::getInstance()->getMonitorUniformityImage()};
}

// --- The way over the screen

// With a margin of half a cell, unless the monitor is to even out the whole screen.
QRect DisplayUniformityPageView::cellRect(int index) const {
    const int count = _model.gridSize();
    const int margin = WorkflowModel::getWorkflowType() == WorkflowType_DisplayUniformity;
    // On a width of 1920, three cells with the margin are 480 wide and start at 240; without it
    // they are 640 wide and start at 0.
    const int w = width() / (count + margin), h = height() / (count + margin);
    return {margin * w / 2 + index % count * w, margin * h / 2 + index / count * h, w, h};
}

bool DisplayUniformityPageView::isUnderPanel(int index) const {
    // The panel's rect() starts at 0, 0 wherever it stands, so the answer stays the same after
    // waitAt has moved it aside.
    return panel()->rect().intersects(cellRect(index));
}

// To and fro, row by row. The cells under the panel come last, so that it has to make way only once.
void DisplayUniformityPageView::begin() {
    updatePanel(); // for its size
    const int count = _model.gridSize();
    _order.clear();
    // Every other row runs backwards, so the next cell is a neighbour: 0 1 2, 5 4 3, 6 7 8.
    for (int row = 0; row < count; ++row) {
        for (int step = 0; step < count; ++step)
            _order += row * count + (row % 2 ? count - 1 - step : step);
    }
    // Stable, to keep that path within both groups. With only cell 0 under the panel the order is
    // 1 2 5 4 3 6 7 8 0.
    std::stable_partition(_order.begin(), _order.end(), [this](int index) { return !isUnderPanel(index); });
    _isButtonPressed = false;
    waitAt(0);
}

void DisplayUniformityPageView::waitAt(int cursor) {
    _cursor = cursor;
    _levelsLeft.clear();
    // After the last cell the cursor is one past the end of the order, where no cell can be looked
    // up.
    if (!isFinished())
        panel()->move(isUnderPanel(_order[_cursor]) ? width() - panel()->width() : 0, 0);
    updatePanel();
    update();
}

void DisplayUniformityPageView::onPreviousPageClicked() {
    if (_cursor == 0 || isReading()) // the latter only while the instrument is in trouble
        return DisplayStepView::onPreviousPageClicked();
    waitAt(_cursor - 1);
}

// --- Measuring

void DisplayUniformityPageView::onNextPageClicked() {
    if (isReading() || isFinished())
        return;
    // A copy: the model gets it back only when all levels are read and can be told apart.
    _cell = _model.record().uniformityPatches[_order[_cursor]];
    _levelsLeft = _cell.keys();
    measureLevel();
    updatePanel();
}

void DisplayUniformityPageView::measureLevel() {
    YKCT::ColorValue* target = nullptr;
    YKCT::RgbColorValue* rgb = nullptr;
    if (_cell[_levelsLeft.first()].targetColor(YK_RGB, target) && target->toRgb(rgb))
        askReading(rgb->screenColor());
    else
        stop();
}

// The colour temperature comes from XYZ, as it does when the file is read.
bool DisplayUniformityPageView::readingTaken(const YKCT::MeasuredColorValue& value) {
    // Both checks come before takeFirst, so a reading that is turned down leaves its level at the
    // head of the list.
    double kelvin = 0;
    if (!Readings::xyz(value)) {
        Logger::display().message(QStringLiteral("Data measurement data not contain any XYZ or spectral data"));
        return false;
    }
    if (!Readings::xyz(value)->colorTemperature(kelvin))
        return false;
    auto* const measurement = new YKCT::MeasuredColorValue(value); // becomes the patch's
    measurement->setColorTemperature(kelvin);
    _cell[_levelsLeft.takeFirst()].addMeasuredColor(measurement);
    if (!_levelsLeft.isEmpty()) {
        measureLevel();
        return true;
    }
    // The cell isn't stored and the cursor stays, so Next starts it again from its first level.
    // The reading itself still counts as taken.
    if (!seesLevels()) {
        waitAt(_cursor);
        showBox(QMessageBox::Warning, tr("White and gray look the same to the instrument. Please lay it flat on the "
                                         "screen, at the center of the orange ring."));
        return true;
    }
    // Stored before waitAt moves the cursor, which still names this cell here.
    _model.storeCell(_order[_cursor], _cell);
    waitAt(_cursor + 1);
    if (isFinished())
        emit sgChangePage(PageAction_Forward);
    return true;
}

// Wherever else it lies, the instrument sees the same light each time, which would pass for a perfectly even screen.
bool DisplayUniformityPageView::seesLevels() const {
    // Infinity lets the first level pass. Each further one may have at most 90 percent of the one
    // before: after 250 cd/m2, 230 fails because the limit is 225, while 200 passes and sets the
    // next limit to 180.
    double brighter = std::numeric_limits<double>::infinity();
    for (const YKCT::Patch& patch : _cell) { // from white to dark gray
        YKCT::MeasuredColorValue* measurement = nullptr;
        if (!patch.measuredColor(IlluminationMode_Emissive, measurement))
            return false;
        const double luminance = Readings::xyz(*measurement)->Y();
        if (luminance > 0.9 * brighter)
            return false;
        brighter = luminance;
    }
    return true;
}

// The panel is updated in either case, because its text and its Next button depend on the
// instrument's state.
void DisplayUniformityPageView::instrumentStateChanged(DisplayInstrument::eState state) {
    if (state == DisplayInstrument::Offline)
        emit sgChangePage(PageAction_Back);
    else
        DisplayStepView::instrumentStateChanged(state);
    updatePanel();
}

// The instrument's button counts as Next. Its own reading began before the patch was there.
void DisplayUniformityPageView::deviceControllerDidBeginMeasure(Controller*, bool byButton) {
    _isButtonPressed = byButton && !isReading();
}

void DisplayUniformityPageView::deviceControllerDidReceiveMeasurement(
    Controller* controller, const std::vector<CorvaneDevice::Measurement>& measurements) {
    // The flag is cleared as it is read, so one press swallows one measurement and the readings
    // asked for by the page go on to the base class.
    if (!std::exchange(_isButtonPressed, false))
        return DisplayStepView::deviceControllerDidReceiveMeasurement(controller, measurements);
    // Queued, so that the controller's call returns before Next asks for a new reading. The page
    // may be hidden by then.
    QMetaObject::invokeMethod(
        this,
        [this] {
            if (isVisible())
                onNextPageClicked();
        },
        Qt::QueuedConnection);
}

// --- Painting

void DisplayUniformityPageView::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), Qt::gray);
    for (const int index : std::as_const(_order)) {
        const QRect cell = cellRect(index);
        // isFinished comes first, as the cursor is past the end of the order then. Otherwise the
        // current cell shows the ring while waiting and the grey level while measuring.
        if (isFinished() || index != _order[_cursor])
            drawText(painter, index);
        else if (_levelsLeft.isEmpty())
            drawRing(painter, cell);
        else
            painter.fillRect(cell, currentColor());
        painter.setPen(Qt::lightGray);
        painter.drawRect(cell);
    }
}

void DisplayUniformityPageView::drawRing(QPainter& painter, const QRect& cell) const {
    // A cell of 480 x 270 gets a radius of 94.5; the 300 keeps it at 105 or less in large cells.
    const double radius = 0.35 * std::min({cell.width(), cell.height(), 300});
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(255, 140, 0), radius / 7));
    painter.drawEllipse(QRectF(cell).center(), radius, radius);
    painter.restore();
}

void DisplayUniformityPageView::drawText(QPainter& painter, int index) const {
    QStringList blocks;
    for (const eGrayLevels level : _model.record().uniformityPatches[index].keys()) {
        if (const auto light = _model.light(index, level))
            blocks += (tr("Luminance:   %1 cd/m²\n") + tr("White Point:  %2K     "))
                          .arg(qRound(light->luminance))
                          .arg(qRound(light->kelvin));
    }
    const QString text = blocks.join(QStringLiteral("\n\n"));
    const QRect cell = cellRect(index);
    QFont font = painter.font();
    // At least 1, since Qt takes no pixel size of 0. A cell of 480 x 270 gets 19, from its height.
    font.setPixelSize(std::max(std::min(cell.height() / 14, cell.width() / 15), 1));
    painter.setFont(font);
    painter.setPen(Qt::white);
    // The bounding rectangle centres the block as a whole, and its lines are then aligned left
    // within it.
    painter.drawText(painter.boundingRect(cell, Qt::AlignCenter, text), Qt::AlignLeft | Qt::TextDontClip, text);
}

#include "moc_DisplayUniformityPageView.cpp"

/*
 * Offers the connected displays as tiles, keeps DisplaySelector informed of the chosen one and,
 * for the Lucern3 colorimeter, offers calibration matrices for it. A click on a tile and the
 * automatic choice in chooseOne both end in choose, which sets the current display, marks its tile
 * and emits displaySelected. The matrix list comes from the instrument: while the widget listens,
 * the first ready step sends a query, and the answer fills the combo box. Tiles, their ids and
 * _displays belong together, so showTiles must follow each readDisplays.
 */
#include "display/options/MultipleDisplaySelectorWidget.h"

#include "binding/DeviceControllerConstants.h"
#include "binding/MeasurementDevices.h"
#include "colour/DisplayChanges.h"
#include "foundation/Customization.h"
#include "foundation/DeviceSettings.h"
#include "instruments/Lucern3DeviceController.h"
#include "records/CalibrationMatrix.h"
#include "records/DisplaySelector.h"
#include "ui_MultipleDisplaySelectorForm.h"
#include "widgets/Pictures.h"

#include <QButtonGroup>
#include <QShowEvent>
#include <QTimer>
#include <QToolButton>

#include <algorithm>

using CorvaneDevice::Lucern3DeviceController;

namespace {

// Gives null when the shared controller is not a Lucern3DeviceController, so callers test the
// result.
Lucern3DeviceController* colorimeter() {
    return dynamic_cast<Lucern3DeviceController*>(CorvaneDevice::DeviceController::sharedDeviceControllerWithName(
        CorvaneDevice::DeviceControllerConstants::DeviceLucern3));
}

// Builds a matrix from its key alone, which is enough for fillMatrices to ask for its display
// name.
CalibrationMatrix matrixOf(const QString& key) {
    CalibrationMatrix matrix;
    matrix.setInternalKeyName(key);
    return matrix;
}

} // namespace

MultipleDisplaySelectorWidget::MultipleDisplaySelectorWidget(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::MultipleDisplaySelectorForm>())
    , _tiles(new QButtonGroup(this)) {
    ui->setupUi(this);
    ui->matrixWidget->hide();
    readDisplays();
    showTiles();

    // The ids in the group are display ids, not tile positions, so they go straight to
    // setDisplayIndex.
    connect(_tiles, &QButtonGroup::idClicked, this, [this](int displayId) { setDisplayIndex(displayId); });
    connect(DisplayChanges::instance(), &DisplayChanges::changed, this,
            &MultipleDisplaySelectorWidget::onDisplaysChanged);
}

MultipleDisplaySelectorWidget::~MultipleDisplaySelectorWidget() {
    // The controller was given a pointer to this widget, so it has to be taken back before the
    // widget is gone.
    listenToInstrument(false);
}

// --- The displays

void MultipleDisplaySelectorWidget::readDisplays() {
    DisplaySelector::getInstance()->readDisplays();
    // Which ones are offered depends on the workflow.
    _displays.clear();
    Customization::instance()->getSupportedDisplays(_displays);
    // Caps the list at MaximumDisplays; a shorter list stays whole.
    _displays = _displays.mid(0, MaximumDisplays);
}

void MultipleDisplaySelectorWidget::showTiles() {
    constexpr int columns = 2;
    // Deleting a button also takes it out of the group and the layout, so the count used for
    // placing starts again at 0. The mark on the chosen tile is lost and has to be set again.
    qDeleteAll(_tiles->buttons());
    for (const DisplayInfo& display : std::as_const(_displays)) {
        // Read before the tile joins the group, so it is the tile's own position: the third tile
        // has place 2 and lands in row 1, column 0.
        const int place = _tiles->buttons().size();
        auto* const tile = new QToolButton(this);
        // A serial number of "0" is shown as an empty second line.
        const QString serialNumber = display.serialNumber == QLatin1String("0") ? QString() : display.serialNumber;
        tile->setText(display.displayName + '\n' + serialNumber);
        tile->setToolTip(display.displayName);
        tile->setIcon(Pictures::load(":/DisplayTile.png"));
        tile->setIconSize(Pictures::size(Pictures::load(":/DisplayTile.png")));
        tile->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
        tile->setCheckable(true);
        tile->setFixedSize(200, 90);
        tile->setStyleSheet(QStringLiteral("displaytile"));
        _tiles->addButton(tile, display.displayId);
        ui->tilesLayout->addWidget(tile, place / columns, place % columns);
    }
    ui->noDisplaysLabel->setText(Customization::instance()->noDisplayFoundStr());
    ui->noDisplaysLabel->setVisible(_displays.isEmpty());
}

void MultipleDisplaySelectorWidget::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (event->spontaneous())
        return;
    // The displays may have changed while the page was hidden, so list and tiles are made anew on
    // each show from within the program.
    readDisplays();
    showTiles();
    listenToInstrument(true);
    // The page around it shows itself first.
    QTimer::singleShot(0, this, &MultipleDisplaySelectorWidget::chooseOne);
}

void MultipleDisplaySelectorWidget::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    if (!event->spontaneous())
        listenToInstrument(false);
}

// The new tiles start unmarked; chooseOne marks one later, if the widget is visible by then.
void MultipleDisplaySelectorWidget::onDisplaysChanged() {
    readDisplays();
    showTiles();
    QTimer::singleShot(0, this, &MultipleDisplaySelectorWidget::chooseOne);
}

void MultipleDisplaySelectorWidget::chooseOne() {
    const int current = DisplaySelector::getInstance()->getCurrentDisplayIndex();
    const QList<DisplayInfo>& shown = _displays;
    // With current display 3 and tiles for 0 and 1, this is true. A negative index means no listed
    // display was current, so it does not count as gone.
    const bool isGone = current >= 0 && std::ranges::find(shown, current, &DisplayInfo::displayId) == shown.end();
    // The timer may fire after the widget was hidden, hence the visibility test. A display that
    // has gone keeps its place as the current one while waitsForDisplay() holds; otherwise the
    // preferred one takes over.
    if (!isVisible() || current == absentDisplay || (isGone && waitsForDisplay()))
        return;
    // The copy stays valid while choose emits, even if a slot leads to readDisplays, which refills
    // _displays.
    if (const DisplayInfo* const display = DisplaySelector::getInstance()->preferredDisplay(_displays))
        choose(DisplayInfo(*display));
    else
        emit noDisplaysFound();
}

// Only brings the page in line with the selector: it sets no display and emits no displaySelected.
void MultipleDisplaySelectorWidget::showCurrentDisplay() {
    const int current = DisplaySelector::getInstance()->getCurrentDisplayIndex();
    if (QAbstractButton* const marked = _tiles->checkedButton()) { // the current one may be away
        // An exclusive group does not let its checked button be unchecked, so exclusiveness is
        // lifted for that moment.
        _tiles->setExclusive(false);
        marked->setChecked(false);
        _tiles->setExclusive(true);
    }
    for (const DisplayInfo& display : std::as_const(_displays))
        if (display.displayId == current)
            showChosen(display);
}

void MultipleDisplaySelectorWidget::setDisplayIndex(int displayId) {
    const auto display = std::find_if(_displays.cbegin(), _displays.cend(),
                                      [displayId](const DisplayInfo& info) { return info.displayId == displayId; });
    // An id that is no longer in the list is ignored.
    if (display != _displays.cend())
        choose(DisplayInfo(*display));
}

void MultipleDisplaySelectorWidget::choose(const DisplayInfo& display) {
    // Comes first because fillMatrices, reached through showChosen, asks the selector for the
    // matrix of the current display.
    DisplaySelector::getInstance()->setCurrentDisplayIndex(display.displayId);
    showChosen(display);
    emit displaySelected(display);
}

void MultipleDisplaySelectorWidget::showChosen(const DisplayInfo& display) {
    // Checking a tile from code does not emit idClicked, so this does not come back to
    // setDisplayIndex.
    if (QAbstractButton* const tile = _tiles->button(display.displayId))
        tile->setChecked(true);
    showMatrices(display);
}

// --- The colorimeter's corrections

void MultipleDisplaySelectorWidget::showMatrices(const DisplayInfo& display) {
    Customization* const edition = Customization::instance();
    // All three must hold: the Lucern3 is the default instrument, the edition uses matrices, and
    // it shows them for this manufacturer.
    const bool isOffered = DeviceSettings::getInstance()->getDefaultMeasurementDevice() == MeasurementDevice_Lucern3 &&
                           edition->useCalibrationMatrix() && edition->showCalMatrix(display.manufacturerId);
    ui->matrixWidget->setVisible(isOffered);
    if (!isOffered)
        return;
    // Until the instrument names them all, only the chosen one is known.
    if (!_matricesKnown)
        return fillMatrices({display.calibrationMatrix.toStdString()});
    selectMatrix(display.calibrationMatrix);
}

void MultipleDisplaySelectorWidget::fillMatrices(const std::vector<std::string>& keys) {
    ui->cbCalibrationMatrix->clear();
    for (const std::string& key : keys) {
        const CalibrationMatrix matrix = matrixOf(QString::fromStdString(key));
        // Keys without a display name are left out, as the user would see an empty entry.
        if (!matrix.getDisplayName().isEmpty())
            ui->cbCalibrationMatrix->addItem(matrix.getDisplayName(), matrix.getInternalKeyName());
    }
    // Refilling the combo box loses the user's selection, so it is restored from the selector.
    selectMatrix(DisplaySelector::getInstance()->getSelectedCalibrationMatrixForCurrentDisplay());
}

void MultipleDisplaySelectorWidget::selectMatrix(const QString& key) {
    // A key that is not listed gives -1, which leaves nothing selected rather than a wrong matrix.
    ui->cbCalibrationMatrix->setCurrentIndex(ui->cbCalibrationMatrix->findData(key));
}

void MultipleDisplaySelectorWidget::on_cbCalibrationMatrix_activated(int index) {
    const QString key = ui->cbCalibrationMatrix->itemData(index).toString();
    DisplaySelector* const selector = DisplaySelector::getInstance();
    const int current = selector->getCurrentDisplayIndex();
    selector->setSelectedCalibrationMatrix(current, key);
    for (DisplayInfo& display : _displays) {
        if (display.displayId != current)
            continue;
        // The widget's own copy has to follow the selector, because showMatrices selects from it
        // when the tile is chosen again.
        display.calibrationMatrix = key;
        // Sends a copy and returns at once: a slot may cause _displays to be refilled, after which
        // neither the reference nor the loop could be used.
        emit displaySelected(DisplayInfo(display));
        return;
    }
}

void MultipleDisplaySelectorWidget::listenToInstrument(bool listen) {
    // With another default instrument a request to listen turns into one to stop, so a
    // registration left from before is withdrawn.
    listen = listen && DeviceSettings::getInstance()->getDefaultMeasurementDevice() == MeasurementDevice_Lucern3;
    // Show, hide and the destructor may ask for the same state twice; this keeps registering and
    // unregistering in pairs.
    if (listen == _listening)
        return;
    Lucern3DeviceController* const controller = colorimeter();
    // Leaves _listening unchanged, so the next show tries again.
    if (!controller)
        return;
    _listening = listen;
    // Each new registration queries the instrument afresh.
    _matricesKnown = false;
    if (listen)
        controller->registerDeviceControllerObserver(this);
    else
        controller->unRegisterDeviceControllerObserver(this);
}

void MultipleDisplaySelectorWidget::deviceControllerDidChangeStep(CorvaneDevice::DeviceController*, int step) {
    const bool isReady = step == CorvaneDevice::Step_Online || step == CorvaneDevice::Step_MeasureSpots;
    if (_matricesKnown || !isReady)
        return;
    // Set before the query, so further ready steps do not send it again while the answer is
    // awaited.
    _matricesKnown = true;
    if (Lucern3DeviceController* const controller = colorimeter())
        controller->queryCalibrationMatrices();
}

void MultipleDisplaySelectorWidget::deviceCalibrationMatrices(CorvaneDevice::DeviceController*,
                                                              const std::vector<std::string>& matrixKeys) {
    // Replaces the single entry shown until now with the matrices the instrument reports.
    fillMatrices(matrixKeys);
}

#include "moc_MultipleDisplaySelectorWidget.cpp"

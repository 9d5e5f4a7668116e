#include "display/measurement/DisplayStepView.h"

#include "binding/Measurement.h"
#include "colour/DisplayChanges.h"
#include "colour/MeasuredColorValue.h"
#include "display/measurement/DisplayMeasurePatchesUtility.h"
#include "display/measurement/DisplayUtility.h"
#include "display/measurement/MonitorCalibrationIndicatorWindow.h"
#include "foundation/Customization.h"
#include "foundation/Delay.h"
#include "foundation/Logger.h"
#include "instruments/DeviceErrors.h"
#include "records/DisplaySelector.h"
#include "widgets/ScreenPatchesPainter.h"
#include "workflow/WorkflowModel.h"

#include <refrax/qt_screens.h>

#include <QApplication>
#include <QCloseEvent>
#include <QKeyEvent>
#include <QLabel>
#include <QWindow>

#include <xcb/xcb.h>

namespace {

constexpr int SettlingMilliseconds = 250;
constexpr int SilentRepetitions = 2;
constexpr int BoxDistance = 20; // from the panel

// GNOME and KDE don't hide the windows of other workspaces from the X server. GNOME calls them iconic. KDE only numbers
// its workspaces, which says nothing on desktops that show several at once.
bool isShown(const QWidget& page) {
    const bool isExposed = page.windowHandle()->isExposed();
    if (!isExposed || QGuiApplication::platformName() != QLatin1String("xcb"))
        return isExposed;
    constexpr std::uint32_t iconic = 3, all = 0xffffffff;
    xcb_connection_t* const server = qGuiApp->nativeInterface<QNativeInterface::QX11Application>()->connection();
    const auto property = [server](xcb_window_t window, std::string_view name) {
        const QScopedPointer<xcb_intern_atom_reply_t, QScopedPointerPodDeleter> atom(
            xcb_intern_atom_reply(server, xcb_intern_atom(server, false, name.size(), name.data()), nullptr));
        const QScopedPointer<xcb_get_property_reply_t, QScopedPointerPodDeleter> value(xcb_get_property_reply(
            server, xcb_get_property(server, false, window, atom ? atom->atom : XCB_NONE, XCB_ATOM_ANY, 0, 1),
            nullptr));
        return value && value->value_len ? *static_cast<std::uint32_t*>(xcb_get_property_value(value.data())) : all;
    };
    if (property(page.winId(), "WM_STATE") == iconic)
        return false;
    if (!qgetenv("XDG_CURRENT_DESKTOP").split(':').contains("KDE"))
        return true;
    // Under Wayland a window can be on several, of which only one is named. With the focus it is shown in any case.
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(server)).data->root;
    const std::uint32_t workspace = property(page.winId(), "_NET_WM_DESKTOP");
    return workspace == all || workspace == property(root, "_NET_CURRENT_DESKTOP") ||
           page.winId() == property(root, "_NET_ACTIVE_WINDOW");
}

} // namespace

DisplayStepView::DisplayStepView(ScreenPatchesPainter* painter)
    : BaseDeviceView(painter, {})
    , _panel(new MonitorCalibrationIndicatorWindow(this))
    , _text(addLineToPanel()) {
    setWindowFlags(Qt::Window | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint);
    setWindowModality(Qt::ApplicationModal); // the targets must not change meanwhile
    connect(_panel, &MonitorCalibrationIndicatorWindow::sgNextPageClicked, this, &DisplayStepView::next);
    connect(_panel, &MonitorCalibrationIndicatorWindow::sgPreviousPageClicked, this, &DisplayStepView::back);

    _settling.setSingleShot(true);
    connect(&_settling, &QTimer::timeout, this, &DisplayStepView::findPlace);
    connect(DisplayChanges::instance(), &DisplayChanges::changed, this, &DisplayStepView::followDisplay,
            Qt::QueuedConnection);
}

DisplayStepView::~DisplayStepView() = default;

DisplayStepView* DisplayStepView::current() {
    for (QWidget* const window : QApplication::topLevelWidgets()) {
        auto* const page = qobject_cast<DisplayStepView*>(window);
        if (page && page->isVisible())
            return page;
    }
    return nullptr;
}

int DisplayStepView::currentPlace() {
    const DisplayStepView* const page = current();
    if (!page)
        return 1;
    const bool isThere = !page->_isElsewhere && !page->_settling.isActive() && isShown(*page);
    return isThere ? page->_place : 0;
}

// --- The window

void DisplayStepView::showPage(ePageAction) {
    findScreen();
    coverScreen();
    DisplayMeasurePatchesUtility::getInstance()->setWindowPosition(_panel, displayIndex(), true);
    begin();
    updatePanel();
    showFullScreen();
    raise();
    activateWindow();
    connect(windowHandle(), &QWindow::screenChanged, this, &DisplayStepView::noteMove);
    connect(windowHandle(), &QWindow::windowStateChanged, this, &DisplayStepView::noteMove);
    noteMove();
    QMetaObject::invokeMethod(this, &DisplayStepView::stopWithoutScreen, Qt::QueuedConnection);
}

void DisplayStepView::findScreen() {
    _screen = screenOfDisplay(displayIndex());
    if (_screen)
        connect(_screen, &QScreen::geometryChanged, this, &DisplayStepView::coverScreen, Qt::UniqueConnection);
}

// To another socket, say.
void DisplayStepView::followDisplay() {
    if (!isVisible())
        return;
    const QPointer<QScreen> former = _screen;
    findScreen();
    if (!_screen)
        stopWithoutScreen();
    else if (_screen != former)
        coverScreen();
}

// Others that come or go may push it to another place of the desktop.
void DisplayStepView::coverScreen() {
    QScreen* const screen = _screen ? _screen.data() : QGuiApplication::primaryScreen();
    setScreen(screen);
    setGeometry(screen->geometry());
    noteMove();
}

void DisplayStepView::noteMove() {
    ++_place;
    settle();
}

void DisplayStepView::moveEvent(QMoveEvent*) {
    noteMove();
}

void DisplayStepView::resizeEvent(QResizeEvent*) {
    noteMove();
}

// Some desktops put a full-screen window where they like. Under Wayland its screen is true, but its position isn't. It
// may be on any of those that show the same picture.
void DisplayStepView::findPlace() {
    if (!isVisible())
        return;
    const bool isHidden = isMinimized() || !isShown(*this); // on another workspace, say
    const bool isElsewhere = isHidden || (_screen && !screen()->geometry().contains(_screen->geometry().center()));
    if (std::exchange(_isElsewhere, isElsewhere) != isElsewhere) {
        updatePanel();
        settle(); // it may slide in
    }
    if (isHidden)
        return settle(); // nobody tells when that ends
    proceed();
}

// Whatever another display shows must not count as this one's.
void DisplayStepView::stopWithoutScreen() {
    if (!isVisible() || _screen || std::exchange(_isWithoutScreen, true))
        return;
    showBox(QMessageBox::Warning, tr("The display is no longer connected."));
    stop();
}

void DisplayStepView::hidePage() {
    _reading = Reading::None;
    _failures = 0;
    _disturbances = 0;
    _isPaused = false;
    _isWithoutScreen = false;
    _isElsewhere = false;
    _complaint.clear();
    painter()->startPainting(false);
    hide();
    destroy(); // under Wayland a window that is shown again doesn't hear that it is where it was
    setWindowState(Qt::WindowNoState);
    _settling.stop();
}

void DisplayStepView::paintEvent(QPaintEvent*) {
    painter()->paintOnScreen(this, currentColor(), displayIndex(), Customization::instance()->isNPCSupported());
}

void DisplayStepView::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Space:
    case Qt::Key_Right:
        return next();
    case Qt::Key_Left:
        return back();
    case Qt::Key_Escape:
        askToStop();
        return;
    default:
        BaseDeviceView::keyPressEvent(event);
    }
}

void DisplayStepView::closeEvent(QCloseEvent* event) {
    event->ignore();
    askToStop();
}

// --- The panel

QWidget* DisplayStepView::panel() const {
    return _panel;
}

void DisplayStepView::addToPanel(QWidget* widget) {
    _panel->addWidget(widget);
}

QLabel* DisplayStepView::addLineToPanel() {
    auto* const label = new QLabel;
    label->setWordWrap(true);
    addToPanel(label);
    return label;
}

void DisplayStepView::updatePanel() {
    if (_isElsewhere)
        showInstruction(directions());
    else if (!_isPaused)
        showInstruction(instruction());
}

DisplayStepView::Instruction DisplayStepView::directions() const {
    const DisplayInfo* const display = DisplaySelector::getInstance()->find(displayIndex());
    return {.title = tr("Not on This Display"),
            .text =
                tr("This page belongs on the display that is measured: %1. Please move it there and click on it. Then "
                   "it goes on.")
                    .arg(display ? display->displayName : QString()) +
                "\n\n" + tr("If it can't be moved, please stop, move the main window to that display and start there."),
            .hasNext = false,
            .hasBack = instruction().hasBack};
}

void DisplayStepView::showInstruction(const Instruction& instruction) {
    const QString usualTask =
        isProjectorWorkflow(WorkflowModel::getWorkflowType()) ? tr("Projector Measurement") : tr("Display Measurement");
    _panel->setTask(DisplayMeasurePatchesUtility::getInstance()->setCurrentTask(
        instruction.task.isEmpty() ? usualTask : instruction.task));
    _panel->setImage(instruction.picture ? _instrument.picture(instruction.picture) : instruction.image);
    _panel->setTitle(instruction.title);
    _panel->setNextEnable(instruction.hasNext);
    _panel->setBackEnable(instruction.hasBack);
    _panel->setCanStop(canStop());
    _text->setText(instruction.text);
    _text->setVisible(!instruction.text.isEmpty());
    _panel->fitContent();
}

void DisplayStepView::next() {
    if (!_panel->isNextEnabled())
        return;
    if (!_isPaused)
        return onNextPageClicked();
    _complaint.clear();
    if (_instrument.state() == DisplayInstrument::Calibrate) {
        pause(tr("Please wait..."), false);
        return _instrument.calibrate();
    }
    _isPaused = false;
    updatePanel();
    settle();
}

void DisplayStepView::back() {
    if (_panel->isBackEnabled())
        onPreviousPageClicked();
}

void DisplayStepView::onPreviousPageClicked() {
    emit sgChangePage(PageAction_Back);
}

MessageBox::Button DisplayStepView::showBox(QMessageBox::Icon icon, const QString& text, MessageBox::Buttons buttons) {
    _isHeld = true;
    if (_reading == Reading::Sent)
        _reading = Reading::Open;
    QMessageBox box(icon, Customization::instance()->productName(), text, buttons, this);
    box.move(_panel->mapToGlobal(_panel->rect().bottomLeft()) + QPoint(BoxDistance, BoxDistance));
    const auto answer = MessageBox::Button(MessageBox::exec(box));
    _isHeld = false;
    if (_reading == Reading::Open)
        settle();
    return answer;
}

bool DisplayStepView::askToStop() {
    if (_isHeld || !canStop())
        return false;
    const QString question = (tr("Stop measuring?") + "\n\n" + _loss).trimmed();
    if (showBox(QMessageBox::Question, question, QMessageBox::Yes | QMessageBox::No) != QMessageBox::Yes)
        return false;
    stop();
    return true;
}

// A monitor first gets its former settings back.
bool DisplayStepView::endRun() {
    if (!askToStop())
        return false;
    while (current())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return true;
}

void DisplayStepView::stop() {
    _reading = Reading::None;
    emit sgStopped();
}

// --- Readings

// Monitors' own controllers measure it, too.
void DisplayStepView::displayColor(const QColor& color) {
    DisplayUtility::keepCurves(displayIndex());
    BaseDeviceView::displayColor(color);
}

void DisplayStepView::askReading(const QColor& color) {
    _reading = Reading::Open;
    displayColor(color);
    settle();
}

void DisplayStepView::settle() {
    _settling.start(Delay::scaled(SettlingMilliseconds));
}

void DisplayStepView::proceed() {
    if (_reading == Reading::None || _isHeld)
        return;
    switch (_instrument.state()) {
    case DisplayInstrument::Ready:
        _complaint.clear();
        if (_isPaused) {
            pause(tr("Put the instrument back in its place and press Next."), true);
        } else if (_reading == Reading::Open && !_settling.isActive() && !_isElsewhere) {
            _reading = Reading::Sent;
            _readingPlace = _place;
            measureNextPatch();
        }
        break;
    case DisplayInstrument::Offline:
        pause(tr("The instrument is not connected. Please connect it."), false, "Connect-160x120.png");
        break;
    case DisplayInstrument::Calibrate:
        pause(tr("Put the instrument on its white tile and press Next to calibrate it."), true,
              "Calibrate-160x120.png");
        break;
    case DisplayInstrument::WrongPosition:
        if (_instrument.isAmbient())
            pause(tr("Please turn the diffuser in front of the lens."), false, "DiffuserOn-160x120.png");
        else
            pause(tr("Please turn the diffuser away from the lens."), false, "DiffuserOff-160x120.png");
        break;
    default:
        break;
    }
}

void DisplayStepView::pause(const QString& text, bool hasNext, const char* picture) {
    _isPaused = true;
    _reading = Reading::Open;
    Instruction shown = instruction();
    shown.text = _complaint.isEmpty() ? text : _complaint + "\n\n" + text;
    shown.picture = picture ? picture : shown.picture;
    shown.hasNext = hasNext;
    shown.hasBack = true;
    showInstruction(_isElsewhere ? directions() : shown);
}

void DisplayStepView::instrumentStateChanged(DisplayInstrument::eState) {
    proceed();
}

// Once the instrument's own call has returned, so that a page may do whatever it likes.
void DisplayStepView::deviceControllerDidReceiveMeasurement(
    Controller*, const std::vector<CorvaneDevice::Measurement>& measurements) {
    QMetaObject::invokeMethod(
        this,
        [=, this] {
            if (_reading == Reading::Sent)
                take(measurements);
        },
        Qt::QueuedConnection);
}

void DisplayStepView::take(const std::vector<CorvaneDevice::Measurement>& measurements) {
    YKCT::MeasuredColorValue value(_instrument.isAmbient() ? IlluminationMode_Ambient : IlluminationMode_Emissive,
                                   nullptr);
    if (!DisplayUtility::keepCurves(displayIndex())) {
        if (!screenOfDisplay(displayIndex())) { // the toolkit holds on to its last screen
            _screen.clear();
            return stopWithoutScreen();
        }
        _reading = Reading::Open;
        if (bearDisturbance())
            settle();
        return;
    }
    if (_readingPlace != _place || !isShown(*this)) {
        _reading = Reading::Open;
        return settle();
    }
    _reading = Reading::None;
    if (measurements.empty() || !processMeasurements(measurements.front(), value) || !readingTaken(value)) {
        _reading = Reading::Open;
        return repeat({});
    }
    _failures = 0;
    updatePanel();
}

void DisplayStepView::instrumentFailed(int code) {
    Logger::display().error(sourceLocation(), DeviceErrors::decodeError(code));
    // It may also fail on its way to the reading.
    if (_reading != Reading::None && !_isPaused && !_isHeld) {
        _reading = Reading::Open;
        return repeat(DeviceErrors::decodeError(code));
    }
    _complaint = DeviceErrors::decodeError(code); // calibration, most likely
    _instrument.retry();
}

void DisplayStepView::repeat(const QString& reason) {
    if (++_failures > SilentRepetitions) {
        _failures = 0;
        if (!askToGoOn(reason.isEmpty() ? tr("The reading cannot be used.") : reason))
            return;
    }
    _instrument.retry();
    settle();
}

// Once may be by chance. A program that goes on will take the new profile's curves away, too.
bool DisplayStepView::bearDisturbance() {
    if (_isHeld || !canStop() || ++_disturbances <= SilentRepetitions)
        return true;
    _disturbances = 0;
    return askToGoOn(DisplayUtility::disturbance());
}

bool DisplayStepView::askToGoOn(const QString& reason) {
    const bool goesOn =
        showBox(QMessageBox::Warning, reason, QMessageBox::Retry | QMessageBox::Cancel) == QMessageBox::Retry;
    if (!goesOn)
        stop();
    return goesOn;
}

#include "moc_DisplayStepView.cpp"

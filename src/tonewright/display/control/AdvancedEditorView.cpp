/*
 * Lets the user pick a display, connects to it and edits hue and saturation of one of its presets.
 * Control runs from the display selector through the connection page to the load page, and from
 * there a chosen preset fills and enables the sliders. Each change of a slider goes straight to
 * the workflow, which is fetched anew for every action and may be missing. When a value can't be
 * delivered, the page connects again. Hiding the page gives the connection up and returns
 * everything to its first state.
 */
#include "display/control/AdvancedEditorView.h"

#include "display/control/AdvancedEditorWorkflow.h"
#include "display/control/CalibrationReport.h"
#include "foundation/OverrideCursor.h"
#include "ui_AdvancedEditorForm.h"
#include "widgets/Pictures.h"

#include <QHideEvent>
#include <QPointer>

namespace {

using Options = DisplayProfileOptionsInfo;
constexpr int AxisCount = AdvancedEditorWorkflow::AxisCount;

// One value per slider: the hues of all axes, then their saturations.
AdvancedEditorWorkflow::Values defaultHueSaturation() {
    return AdvancedEditorWorkflow::Values(2 * AxisCount, 50);
}

} // namespace

AdvancedEditorView::AdvancedEditorView()
    : ui(std::make_unique<Ui::AdvancedEditorForm>())
    , _testImage(Pictures::load(QStringLiteral(":/TestImageComposition.png"))) {
    ui->setupUi(this);
    ui->cbxCalPreset->addItem(tr("-- Select calibration preset --"), Options::DisplayPreset_None);
    ui->cbxCalPreset->addItem(tr("Calibration 1"), Options::DisplayPreset_Calibration1);
    ui->cbxCalPreset->addItem(tr("Calibration 2"), Options::DisplayPreset_Calibration2);
    // The picture has to be scaled anew when its label changes size, which eventFilter() notices.
    ui->lblTestImage->installEventFilter(this);

    // The position in this list decides what a slider sets: onSliderChanged() derives the axis
    // from it, and loadSliders() takes the value at the same place. Hues must fill the first half,
    // and both halves need the same order of colors.
    _sliders = {ui->tssHueRed,         ui->tssHueGreen,       ui->tssHueBlue,           ui->tssHueCyan,
                ui->tssHueMagenta,     ui->tssHueYellow,      ui->tssSaturationRed,     ui->tssSaturationGreen,
                ui->tssSaturationBlue, ui->tssSaturationCyan, ui->tssSaturationMagenta, ui->tssSaturationYellow};
    for (int index = 0; index < _sliders.size(); ++index)
        connect(_sliders[index], &RowanStyleSliderWidget::dataChanged, this,
                [=, this](float value) { onSliderChanged(index, value); });
    connect(ui->btnHueControls, &QPushButton::toggled, ui->hueWidget, &QWidget::setVisible);
    connect(ui->btnSaturationControls, &QPushButton::toggled, ui->saturationWidget, &QWidget::setVisible);
    // The order matters: clearView() enables the selector, so it has to be locked afterwards. It
    // stays locked until the connection attempt has ended.
    connect(ui->connectionPage, &MonitorConnectionWidget::sgConnecting, this, [this] {
        clearView();
        ui->displaySelectorWidget2->setEnabled(false);
    });
    connect(ui->connectionPage, &MonitorConnectionWidget::sgConnectionFinished, this,
            &AdvancedEditorView::onConnectionFinished);
    clearView();
}

// Defaulted here and not in the header, because the unique_ptr can only delete the form where its
// type is complete.
AdvancedEditorView::~AdvancedEditorView() = default;

// The workflow may be another one by now; the monitor's controls are freed without it.
void AdvancedEditorView::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    // Spontaneous events come from the window system, for example when the window is minimized.
    // The page then keeps its connection and its values.
    if (event->spontaneous())
        return;
    // Default values may still be on their way, since they are sent one by one while events are
    // handled. The rest has to go out before the connection is released below.
    if (_workflow)
        _workflow->finishSending();
    ui->connectionPage->release();
    clearView();
}

// Scales from the original picture each time, so repeated resizing doesn't blur it. The size is
// needed in device pixels: for a picture with ratio 2, a label of 400 x 300 asks for 800 x 600.
// The event is passed on, so the label still handles it.
bool AdvancedEditorView::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::Resize)
        ui->lblTestImage->setPixmap(_testImage.scaled(ui->lblTestImage->size() * _testImage.devicePixelRatio(),
                                                      Qt::KeepAspectRatio, Qt::SmoothTransformation));
    return QWidget::eventFilter(watched, event);
}

void AdvancedEditorView::clearView() {
    ui->stackedWidget->setCurrentWidget(ui->connectionPage);
    ui->displaySelectorWidget2->setEnabled(true);
    // Setting the index in code doesn't emit activated(), so no preset is sent to the monitor by
    // this.
    ui->cbxCalPreset->setCurrentIndex(0);
    ui->cbxCalPreset->setEnabled(false);
    loadSliders(defaultHueSaturation());
    enableSliders(false);
}

void AdvancedEditorView::enableSliders(bool enable) {
    for (QWidget* const control :
         QList<QWidget*>{ui->hueWidget, ui->saturationWidget, ui->btnSetDefaultValues, ui->btnEditingDone})
        control->setEnabled(enable);
}

// Needs a value for every slider; at() throws if the list is shorter.
void AdvancedEditorView::loadSliders(const std::vector<unsigned char>& values) {
    for (int index = 0; index < _sliders.size(); ++index)
        _sliders[index]->setData(values.at(index));
}

// --- The monitor

// The selector chooses one by itself, also whenever a screen comes or goes; among several, the user must.
void AdvancedEditorView::on_displaySelectorWidget2_displaySelected(const DisplayInfo& display) {
    AdvancedEditorWorkflow* const workflow = WorkFlow::getAdvancedEditorInstance();
    if (!workflow)
        return;
    // Connecting again would clear the page and take the chosen preset and its values from view.
    if (ui->stackedWidget->currentWidget() == ui->loadPage && workflow->selectedDisplay &&
        workflow->selectedDisplay->displayId == display.displayId)
        return; // other screens have come or gone
    // The flag falls on the first pass, however many displays there are. With a single one the
    // code goes on and connects; with several, that first choice is only answered with a question,
    // and the next one connects.
    if (std::exchange(workflow->isFirstSelection, false) && ui->displaySelectorWidget2->getNumberDisplays() > 1)
        return ui->connectionPage->askForDisplay();
    ui->connectionPage->letFinish();
    workflow->onSelectDisplay(display);
    ui->connectionPage->connectTo(display);
}

void AdvancedEditorView::onConnectionFinished(bool succeeded) {
    // Needed after a failure too, or the user couldn't choose another display.
    ui->displaySelectorWidget2->setEnabled(true);
    if (!succeeded)
        return;
    const OverrideCursor wait(Qt::WaitCursor);
    const bool isSupported =
        AdvancedEditorWorkflow::supportsAdvancedEditor(Customization::instance()->getDDCController());
    ui->edConnectedDisplay->setText(ui->connectionPage->connectedDisplayName());
    ui->txtSelectedFileData->setHtml(
        CalibrationReport::formatHeading(tr("This display does not support this feature.")));
    // An unsupported display gets the same page, with the message in place of the picture. Its
    // preset box stays disabled, and with it the sliders, which are enabled only after a preset
    // was read.
    ui->txtSelectedFileData->setVisible(!isSupported);
    ui->lblTestImage->setVisible(isSupported);
    ui->cbxCalPreset->setEnabled(isSupported);
    ui->stackedWidget->setCurrentWidget(ui->loadPage);
}

// Sliders must not show what the monitor hasn't got. Connecting anew tells the user what is wrong. It comes after the
// click that led here: a slider that is disabled while it handles one goes on stepping for good.
bool AdvancedEditorView::reached(bool succeeded) {
    // Visibility is checked when the queued call runs, as the page may have been hidden by then.
    // With this object as the context, the call is dropped if the view is destroyed first.
    const auto connectAnew = [this] {
        if (isVisible())
            ui->connectionPage->onConnectToSelectedDisplay();
    };
    if (!succeeded)
        QMetaObject::invokeMethod(this, connectAnew, Qt::QueuedConnection);
    return succeeded;
}

// --- Editing

void AdvancedEditorView::on_cbxCalPreset_activated(int index) {
    const auto preset = Options::eDisplayPreset(ui->cbxCalPreset->itemData(index).toInt());
    AdvancedEditorWorkflow* const workflow = WorkFlow::getAdvancedEditorInstance();
    // Disabled before anything can fail: on each early return the sliders stay locked, and they
    // are released only when they show what the monitor reported.
    enableSliders(false);
    if (!workflow || preset == Options::DisplayPreset_None)
        return loadSliders(defaultHueSaturation());
    const OverrideCursor wait(Qt::WaitCursor);
    repaint(); // the monitor takes seconds
    if (!reached(workflow->onSelectPreset(preset)))
        return;
    loadSliders(workflow->hueSaturation);
    enableSliders(true);
}

void AdvancedEditorView::onSliderChanged(int index, float value) {
    // With six axes, slider 8 gives axis 2 and lies in the second half, so it sets the saturation
    // of blue; slider 2 sets the hue of the same axis.
    const auto axis = Options::eAxisColor(index % AxisCount);
    if (AdvancedEditorWorkflow* const workflow = WorkFlow::getAdvancedEditorInstance())
        reached(index < AxisCount ? workflow->onSetHue(axis, value) : workflow->onSetSaturation(axis, value));
}

// The page stands still meanwhile: a preset chosen halfway would get the other half.
void AdvancedEditorView::on_btnSetDefaultValues_clicked() {
    AdvancedEditorWorkflow* const workflow = WorkFlow::getAdvancedEditorInstance();
    if (!workflow)
        return;
    const OverrideCursor wait(Qt::WaitCursor);
    // Sending runs an event loop in which this view can be destroyed. The pointer is then null,
    // and no member may be touched any more.
    const QPointer<QWidget> controls = ui->controlWidget;
    controls->setEnabled(false);
    // Remembered for hideEvent(), which finishes the sending if the page is hidden meanwhile.
    _workflow = workflow;
    const bool isSent = workflow->onSetHueSaturation(defaultHueSaturation());
    if (!controls)
        return;
    controls->setEnabled(true);
    if (reached(isSent))
        loadSliders(defaultHueSaturation());
}

void AdvancedEditorView::on_btnEditingDone_clicked() {
    if (AdvancedEditorWorkflow* const workflow = WorkFlow::getAdvancedEditorInstance())
        workflow->onEditingDone();
    // Stays disabled until a preset is chosen again and enableSliders() turns it on.
    ui->btnEditingDone->setEnabled(false);
}

#include "moc_AdvancedEditorView.cpp"

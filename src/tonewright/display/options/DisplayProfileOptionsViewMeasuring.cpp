/*
 * Runs a measurement of the white point, the luminance or the black patch inside the options view
 * and puts the result into the model. startMeasuring() picks one of the three prepared requests
 * and embeds a panel for the device. The request or the panel then signals a kept value, a saved
 * file or a cancellation, and those handlers call endMeasuring() before they change the model or
 * refresh the view. _measuring holds the current target and is Target::None when idle, so whoever
 * still needs it must copy it before endMeasuring().
 */
#include "binding/MeasurementDevices.h"
#include "colour/MeasuredColorValue.h"
#include "colour/XYZColorValue.h"
#include "display/measurement/DeviceDisplayMeasurementBase.h"
#include "display/measurement/DisplayPatchMeasureDelegate.h"
#include "display/options/DisplayProfileOptionsModel.h"
#include "display/options/DisplayProfileOptionsView.h"
#include "foundation/Customization.h"
#include "foundation/DeviceSettings.h"
#include "foundation/MessageBox.h"
#include "ui_DisplayProfileOptionsForm.h"
#include "workflow/WorkflowModel.h"

void DisplayProfileOptionsView::initRequests() {
    auto black = std::make_unique<BlackLuminanceMeasureDelegate>();
    black->setInstructionText(tr("Click the Black Patch button and drag the black patch window to the target display. "
                                 "Mount the device in the center of the black patch window and click the Measure "
                                 "button."));
    black->setButtonText(tr("Black Patch..."));
    black->setPatchColorText(QStringLiteral("rgb(0, 0, 0)"));
    black->setOffersSave(false);
    _whiteRequest = std::make_unique<WhitePatchMeasureDelegate>();
    _blackRequest = std::move(black);
    _luminanceRequest = std::make_unique<WhiteLuminanceMeasureDelegate>();
    // The requests are connected once here, because they outlast a single measurement, whereas
    // startMeasuring() connects each new panel itself. The loop goes over addresses, since a
    // unique_ptr can't be copied into the list.
    for (const auto* request : {&_whiteRequest, &_luminanceRequest, &_blackRequest})
        connect(request->get(), &DisplayPatchMeasureDelegate::sgKeepMeasurement, this,
                &DisplayProfileOptionsView::onKeepMeasurement);
}

// --- Begin and end

void DisplayProfileOptionsView::populateMeasureModesCb() {
    for (QComboBox* combo : {ui->cbMeasureModes, ui->cbLumMeasureModes}) {
        combo->clear();
        combo->addItems(ModeTypes::getMeasureModeMap(DisplayPatchMeasureDelegate::isWorkflowEasy()).values());
    }
}

void DisplayProfileOptionsView::on_cbMeasureModes_activated(int index) {
    // The mode is found by the item's text, and a text that the map lacks counts as
    // MeasureMode_Ambient. A choice made during a measurement replaces the panel with one for the
    // new mode.
    const QString name = ui->cbMeasureModes->itemText(index);
    startMeasuring(Target::WhitePoint, ModeTypes::getMeasureModeMap(false).key(name, MeasureMode_Ambient));
}

void DisplayProfileOptionsView::on_cbLumMeasureModes_activated(int index) {
    const QString name = ui->cbLumMeasureModes->itemText(index);
    startMeasuring(Target::Luminance, ModeTypes::getMeasureModeMap(false).key(name, MeasureMode_Ambient));
}

void DisplayProfileOptionsView::startMeasuring(Target target, eMeasureMode mode) {
    // The former panel goes first, so that the new one doesn't join it in the layout.
    removeMeasurement();
    DisplayPatchMeasureDelegate* const request = target == Target::WhitePoint  ? _whiteRequest.get()
                                                 : target == Target::Luminance ? _luminanceRequest.get()
                                                                               : _blackRequest.get();
    const auto device = MeasurementDevice(DeviceSettings::getInstance()->getDefaultMeasurementDevice());
    _measurement = DeviceDisplayMeasurementBase::factory(request, device, mode);
    // Without a panel nothing is announced, and _measuring and _measureMode stay as they were.
    if (!_measurement)
        return;
    // A change of mode passes through here again. The signal is sent only on the step from idle to
    // measuring, and endMeasuring() sends the matching false once.
    const bool wasMeasuring = _measuring != Target::None;
    _measuring = target;
    _measureMode = mode;

    using Measurement = DeviceDisplayMeasurementBase;
    // Connected before init(), so that a signal sent while the panel starts isn't lost.
    connect(_measurement, &Measurement::sgSavedMeasurements, this, &DisplayProfileOptionsView::onSavedMeasurements);
    connect(_measurement, &Measurement::sgCancelled, this, &DisplayProfileOptionsView::onCancelled);
    connect(_measurement, &Measurement::sgDeviceOnline, this, &DisplayProfileOptionsView::onDeviceOnline);
    ui->gridLayout->addWidget(_measurement);
    // The black patch shares its status area with the luminance; showMeasurement() makes the same
    // split.
    QLayout* const status = target == Target::WhitePoint ? ui->verticalLayout_13 : ui->verticalLayout_48;
    status->addWidget(_measurement->statusControl());
    _measurement->statusControl()->show();
    showMeasurement();
    _measurement->init();
    _measurement->show();
    if (!wasMeasuring)
        emit sgMeasurementInProgress(true);
}

void DisplayProfileOptionsView::endMeasuring() {
    removeMeasurement();
    // Takes the target and resets it in one step. A second call, or one while idle, ends here and
    // sends no signal.
    if (std::exchange(_measuring, Target::None) == Target::None)
        return;
    // The lists are built anew, because onDeviceOnline() may have taken the Measure entry out of
    // one of them.
    populateMeasureModesCb();
    populateWhitePointComboBox(WorkflowModel::getWorkflowType());
    populateLuminanceComboBox();
    emit sgMeasurementInProgress(false);
}

void DisplayProfileOptionsView::removeMeasurement() {
    if (!_measurement)
        return;
    // The pointer is cleared right after, so that a later call doesn't retire the same panel
    // twice.
    _measurement->retire(this);
    _measurement.clear();
}

void DisplayProfileOptionsView::showMeasurement() {
    const bool isMeasuring = _measuring != Target::None;
    disableControls(isMeasuring);
    ui->deviceStackedWidget->setCurrentWidget(isMeasuring ? ui->devicePage : ui->shoeSolePage);
    ui->deviceStatusForWhitePoint->setVisible(_measuring == Target::WhitePoint);
    ui->deviceStatusForLuminance->setVisible(isMeasuring && _measuring != Target::WhitePoint);
    // The basic workflow has no words for it.
    const bool isBasic = WorkflowModel::getWorkflowType() == WorkflowType_DisplayProfileEasy;
    ui->sameAsWhiteWidget->setVisible(!isMeasuring && !isBasic);
    // The black patch needs neither page, so with that target both stacks keep theirs.
    if (_measuring == Target::WhitePoint)
        showWhitePointPage(WhitePoint_Measure);
    else if (_measuring == Target::Luminance)
        showLuminancePage(Luminance_Measure);
}

// --- What comes of it

void DisplayProfileOptionsView::onKeepMeasurement(YKCT::MeasuredColorValue& measurement) {
    const Target target = _measuring;
    endMeasuring();
    if (target == Target::WhitePoint) {
        // endMeasuring() doesn't reset _measureMode, so the mode can be stored beside the value it
        // was measured with. followWhitePoint() comes last, since it judges the white point by
        // what the model now holds.
        changeDisplay("onKeepWhitePointMeasurement", [&] {
            _model->setWhiteMeasureMode(_measureMode);
            _model->setLastWhitePointMeasurement(measurement);
            followWhitePoint();
        });
    } else if (target == Target::Luminance) {
        changeDisplay("onKeepWhiteLuminanceMeasurement", [&] {
            _model->setLumMeasureMode(_measureMode);
            _model->setLastWhiteLuminanceMeasurement(measurement);
        });
    } else {
        YKCT::ColorValue* value = nullptr;
        YKCT::XYZColorValue* black = nullptr;
        // Y of an XYZ colour is its luminance. A missing XYZ value, a failed conversion or a Y of
        // 0 or less leaves the black point alone and brings the warning.
        if (measurement.colorValue(YK_XYZ, value) && value->toXYZ(black) && black->Y() > 0)
            changeProfile("onKeepMeasuredBlackLuminance", [&] { _model->setMeasuredBlackLuminance(black->Y()); });
        else
            MessageBox::warning(this, Customization::instance()->productName(),
                                tr("Error processing the measurement. Black point not applied."));
    }
    onUpdateView();
}

void DisplayProfileOptionsView::onSavedMeasurements(const QString& file, bool isWhite) {
    endMeasuring();
    populateAmbientFilenames();
    // Both ways return whether the model took the file, which changeDisplay() receives. The answer
    // for the white point is put aside so that a linked luminance can be adjusted before it is
    // returned.
    changeDisplay("onSavedMeasurements", [&] {
        if (!isWhite)
            return _model->setLuminance(file, LuminanceSourceType_Saved);
        const bool isTaken = _model->setWhitePoint(file);
        followWhitePoint();
        return isTaken;
    });
    onUpdateView();
}

void DisplayProfileOptionsView::onCancelled() {
    endMeasuring();
    onUpdateView();
}

// Without an instrument the other quantity can't be measured either.
void DisplayProfileOptionsView::onDeviceOnline(bool online) {
    // Going offline removes Measure from the luminance list during a white point measurement, and
    // from the white point list during a luminance or black one. Coming back refills the same
    // list.
    if (online && _measuring == Target::WhitePoint)
        populateLuminanceComboBox();
    else if (online)
        populateWhitePointComboBox(WorkflowModel::getWorkflowType());
    else if (_measuring == Target::WhitePoint)
        _luminances.remove(ui->luminanceComboBox, Luminance_Measure);
    else
        _whitePoints.remove(ui->whitePointComboBox, WhitePoint_Measure);
}

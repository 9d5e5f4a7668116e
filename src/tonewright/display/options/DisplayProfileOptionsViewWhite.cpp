/*
 * Keeps the controls for white point and luminance in step with the model, including the link that
 * lets the luminance follow a measured white. _whitePoints and _luminances translate between item
 * texts and keys; they depend on the workflow and the measurements at hand and are rebuilt when a
 * key is missing. A choice runs from its slot through setWhitePoint() or setLuminance() into the
 * model and on to page and diagram, while the show methods start from the model.
 * followWhitePoint() must run after the white point has changed, since it reads the new type.
 */
#include "display/options/DisplayProfileOptionsModel.h"
#include "display/options/DisplayProfileOptionsView.h"
#include "engine/RefraxUtilities.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "foundation/WorkflowSettings.h"
#include "ui_DisplayProfileOptionsForm.h"
#include "workflow/WorkflowModel.h"

#include <QFileInfo>
#include <QSignalBlocker>

namespace {

// Saved measurements are offered by their names.
void selectFile(QComboBox* combo, const QString& path) {
    // Folder and last suffix are dropped, so "lamp.2.txt" is looked up as "lamp.2". A name that
    // isn't listed gives -1 and clears the selection.
    combo->setCurrentIndex(combo->findText(QFileInfo(path).completeBaseName()));
}

void showPage(QStackedWidget* stack, QWidget* page) {
    // A null page means that the choice has nothing to set, and the whole stack is hidden.
    if (page)
        stack->setCurrentWidget(page);
    stack->setVisible(page);
}

// Turns the model's type into a key of the list, the opposite way to takeWhitePoint(). The
// illuminant counts only for types that aren't named here.
eWhitePoint whitePointOf(eWhitePointType type, eCIEIlluminant illuminant) {
    switch (type) {
    case WhitePointType_Temperature:
        return WhitePoint_DaylightTemperature;
    case WhitePointType_xy:
        return WhitePoint_xy;
    case WhitePointType_uv:
        return WhitePoint_uv;
    case WhitePointType_Native:
        return WhitePoint_Native;
    case WhitePointType_Saved:
        return WhitePoint_Saved;
    case WhitePointType_Measured:
        return WhitePoint_FromMeasurement;
    default:
        return WhitePointTypes::convertToWhitePoint(illuminant);
    }
}

} // namespace

// --- White point

void DisplayProfileOptionsView::populateWhitePointComboBox(eWorkflowType type) {
    YKCT::ColorValue* measured = nullptr;
    // The chosen key has to be read while the old map and the old items still match; after the
    // refill it is selected again.
    const eWhitePoint chosen = _whitePoints.key(ui->whitePointComboBox, WhitePoint_D50);
    // The entries depend on whether there are saved measurements and whether the last one yields a
    // Yxy value. Only the answer of colorValue() matters here, not the value itself.
    _whitePoints = WhitePointTypes::getWhitePointMap(type, !_model->getAmbientMeasurementNames().isEmpty(),
                                                     _model->getLastWhiteMeasurement().colorValue(YK_YXY, measured));
    _whitePoints.fill(ui->whitePointComboBox);
    _whitePoints.select(ui->whitePointComboBox, chosen);
}

void DisplayProfileOptionsView::on_whitePointComboBox_activated(int index) {
    const QString text = ui->whitePointComboBox->itemText(index);
    // A text without a key is treated like a separator, and nothing happens.
    const eWhitePoint key = _whitePoints.key(text, WhitePoint_Separator);
    if (key == WhitePoint_Separator)
        return;
    // The white point in the model stays until a result is kept or saved.
    if (key == WhitePoint_Measure)
        return startMeasuring(Target::WhitePoint, MeasureMode_Ambient);
    setWhitePoint(key);
}

void DisplayProfileOptionsView::setWhitePoint(eWhitePoint key) {
    const auto take = [&] {
        // A linked luminance is adjusted within the same change, and only if the white point was
        // taken.
        if (!takeWhitePoint(key))
            return false;
        followWhitePoint();
        return true;
    };
    // Nothing was taken, so the box goes back to the model's white point.
    if (!changeDisplay("setWhitePoint", take))
        return showWhitePoint();
    const bool isDisplay = !isProjectorWorkflow(WorkflowModel::getWorkflowType());
    // The range test relies on the order of the enumeration, with the keys from D55 to D75 side by
    // side. The key is stored as a plain number, so renumbering the enumeration would change what
    // a stored setting means.
    if (isDisplay && key >= WhitePoint_D55 && key <= WhitePoint_D75) // the next display's workflow begins with it
        ChromaforgeSettings::getInstance()->setValue(QStringLiteral("White Point Index"), int(key));
    showWhitePointPage(key);
    onDrawXyPlot();
}

bool DisplayProfileOptionsView::takeWhitePoint(eWhitePoint key) {
    // The argument's type decides which setWhitePoint() runs: an int is a temperature, two doubles
    // are a chromaticity, a string is a file and an eCIEIlluminant a standard light. The casts
    // pick the overload and also cut off a fraction of the temperature. Only a saved measurement
    // can fail; the other cases return true.
    switch (key) {
    case WhitePoint_Native:
        _model->setNativeWhitePoint();
        break;
    case WhitePoint_DaylightTemperature:
        _model->setWhitePoint(int(ui->colorTempSliderTss->data()));
        break;
    case WhitePoint_xy:
        _model->setWhitePoint(double(ui->xTss->data()), double(ui->yTss->data()));
        break;
    case WhitePoint_uv:
        _model->setWhitePointFromUV(ui->uTss->data(), ui->vTss->data());
        break;
    case WhitePoint_Saved:
        return takeSaved(*ui->cbWhitePointMeasurements, _model->getWhitePointType() == WhitePointType_Saved,
                         [this](const QString& file) { return _model->setWhitePoint(file); });
    case WhitePoint_FromMeasurement:
        _model->setWhitePointType(WhitePointType_Measured);
        break;
    default:
        _model->setWhitePoint(WhitePointTypes::convertToCIEIlluminant(key));
    }
    return true;
}

void DisplayProfileOptionsView::showWhitePointPage(eWhitePoint key) {
    const QMap<eWhitePoint, QWidget*> pages{
        {WhitePoint_DaylightTemperature, ui->colorTempPage},
        {WhitePoint_xy, ui->xyPage},
        {WhitePoint_uv, ui->uvPrimePage},
        {WhitePoint_Saved, ui->measureWhitePage},
        {WhitePoint_Measure, ui->takeMeasurementPage},
        {WhitePoint_FromMeasurement, ui->fromMeasurementPage},
    };
    showPage(ui->whitePointStackedWidget, pages.value(key));
    ui->lblFromMeasurementType->setText(ModeTypes::getMeasureModeMap(false).value(_model->getWhiteMeasureMode()));
}

void DisplayProfileOptionsView::showWhitePoint() {
    // A temperature reaches the model in two ways: as such when chosen in the box, or as a
    // chromaticity when set by the slider. Both are shown as a temperature.
    eWhitePoint key = isDaylight() ? WhitePoint_DaylightTemperature
                                   : whitePointOf(_model->getWhitePointType(), _model->getWhitePoint());
    if (!_whitePoints.contains(key)) // it came with other options
        populateWhitePointComboBox(WorkflowModel::getWorkflowType());
    const QList<double> white = _model->getWhitePointYxy();
    // Another kind of workflow had it: the colour remains. While a file is read, its own workflow isn't known yet.
    if (isVisible() && !_whitePoints.contains(key) && white.size() == 3) {
        // Only x and y are carried over, without the Y in front. From {100, 0.3127, 0.329} the
        // model gets 0.3127 and 0.329, and the x, y page is shown.
        _model->setWhitePoint(white[1], white[2]);
        key = WhitePoint_xy;
    }
    _whitePoints.select(ui->whitePointComboBox, key);

    const QList<double> uv = _model->getWhitePointuv();
    // value() gives 0 for a missing element, so an empty list is no problem here.
    double u = uv.value(0), v = uv.value(1);
    // u′ and v′ are worked out from x and y, so that both pages show the same colour. With a white
    // point set in u′, v′ the model's own pair is used instead, and no rounding on the way through
    // x and y can shift it.
    if (white.size() == 3) {
        ui->xTss->setData(float(white[1]));
        ui->yTss->setData(float(white[2]));
        if (key != WhitePoint_uv)
            RGBPrimariesWidget::convertTouvPrime(white[1], white[2], u, v);
    }
    ui->uTss->setData(float(u));
    ui->vTss->setData(float(v));
    ui->colorTempSliderTss->setData(float(_model->getWhitePoint_Temp()));
    if (key == WhitePoint_Saved)
        selectFile(ui->cbWhitePointMeasurements, _model->getWhitePointFilename());
    showWhitePointPage(key);
    onDrawXyPlot();
}

// The temperature that the user sets becomes the chromaticity it stands for. It is shown as what was set.
bool DisplayProfileOptionsView::isDaylight() const {
    // The doubles are compared exactly. That works because the slider's slot stores the result of
    // the same conversion for the same whole temperature. Once the user alters x or y, the lists
    // differ and the white point is shown as x, y.
    return _model->getWhitePointType() == WhitePointType_xy &&
           _model->getWhitePointYxy().mid(1) == RefraxUtilities::convertColorTempTo_xy(_model->getWhitePoint_Temp());
}

void DisplayProfileOptionsView::on_colorTempSliderTss_dataChanged(float kelvin) {
    changeDisplay("on_colorTempSliderTss_dataChanged", [&] {
        // The temperature goes first and its chromaticity second, so that the type ends up as x,
        // y, which isDaylight() expects. Both calls use the temperature without its fraction:
        // 5800.6 counts as 5800 in each.
        _model->setWhitePoint(int(kelvin));
        const QList<double> xy = RefraxUtilities::convertColorTempTo_xy(int(kelvin));
        if (xy.size() == 2) // otherwise the engine has no such daylight, and the temperature stands
            _model->setWhitePoint(xy[0], xy[1]);
    });
    onDrawXyPlot();
}

void DisplayProfileOptionsView::updateWhiteXy() {
    // Both fields are read, whichever of them changed, since a chromaticity is only set as a pair.
    changeDisplay("updateWhiteXy",
                  [this] { _model->setWhitePoint(double(ui->xTss->data()), double(ui->yTss->data())); });
    onDrawXyPlot();
}

void DisplayProfileOptionsView::updateWhiteUv() {
    changeDisplay("updateWhiteUv", [this] { _model->setWhitePointFromUV(ui->uTss->data(), ui->vTss->data()); });
    onDrawXyPlot();
}

void DisplayProfileOptionsView::on_cbWhitePointMeasurements_activated(int) {
    setWhitePoint(WhitePoint_Saved);
}

void DisplayProfileOptionsView::on_rmWhiteMeasureButton_pressed() {
    changeDisplay("on_rmWhiteMeasureButton_pressed", [this] {
        // The true stands for the white point's measurements; the luminance passes false. The
        // white point may be another one afterwards, so a linked luminance has to be checked
        // again.
        _model->removeMeasurementFile(ui->cbWhitePointMeasurements->currentText(), true);
        followWhitePoint();
    });
    onUpdateView();
}

// --- Luminance

void DisplayProfileOptionsView::populateLuminanceComboBox() {
    // An empty box means the first filling, which starts from the stored setting. Later fillings
    // keep what the box shows, even if the setting says something else.
    const bool wasFilled = ui->luminanceComboBox->count() > 0;
    const auto last = eLuminance(WorkflowSettings::getInstance()->getLuminanceTypeSelected());
    const eLuminance chosen = wasFilled ? _luminances.key(ui->luminanceComboBox, Luminance_120) : last;
    // The measured entry is also wanted while the model uses a measured luminance, or the present
    // choice would be missing from the list.
    const bool hasMeasured =
        _model->isLumMeasurementAvailable() || _model->getLuminanceSourceType() == LuminanceSourceType_Measured;
    _luminances =
        LuminanceSourceTypes::getLuminanceMap(!_model->getAmbientMeasurementNames().isEmpty(), hasMeasured,
                                              WorkflowModel::getWorkflowType() == WorkflowType_DisplayProfileEasy);
    _luminances.fill(ui->luminanceComboBox);
    // A choice that the new list no longer offers, such as a saved one after the last file was
    // removed, falls back to Luminance_120.
    _luminances.select(ui->luminanceComboBox, _luminances.contains(chosen) ? chosen : Luminance_120);
}

void DisplayProfileOptionsView::on_luminanceComboBox_activated(int index) {
    const QString text = ui->luminanceComboBox->itemText(index);
    const eLuminance key = _luminances.key(text, Luminance_Separator);
    if (key == Luminance_Separator)
        return;
    if (key == Luminance_Measure)
        return startMeasuring(Target::Luminance, MeasureMode_Ambient);
    if (!changeDisplay("on_luminanceComboBox_activated", [&] { return setLuminance(key); }))
        return;
    // Remembered only after the model has taken the choice. populateLuminanceComboBox() reads the
    // type back when it first fills the box.
    WorkflowSettings* const settings = WorkflowSettings::getInstance();
    settings->setLuminanceValueSelected(_model->getLuminanceCd());
    settings->setLuminanceTypeSelected(key);
    settings->setLuminanceSourceSelected(_model->getLuminanceSourceType());
}

// Puts a luminance into the model and shows its page, or returns false after showing the model's
// luminance again. It doesn't open a change of its own: the slots that call it wrap it in
// changeProfile() or changeDisplay().
bool DisplayProfileOptionsView::setLuminance(eLuminance key) {
    // The other half of the rule in on_cbContrastRatio_activated(): a fixed black point needs a
    // fixed white. The check comes before the switch, so the model isn't touched by a refusal.
    if (key == Luminance_Native && _model->isFixedBlackPoint()) {
        refuse(tr("To select Native luminance, \nyou cannot have a contrast ratio with a fixed black point."));
        showLuminance();
        return false;
    }
    switch (key) {
    case Luminance_Native:
        _model->setNativeLuminance();
        break;
    case Luminance_Custom:
        _model->setLuminance(int(ui->luminanceSliderTss->data()));
        break;
    case Luminance_Saved:
        if (takeSaved(*ui->cbLuminanceMeasurements, _model->getLuminanceSourceType() == LuminanceSourceType_Saved,
                      [this](const QString& file) { return _model->setLuminance(file, LuminanceSourceType_Saved); }))
            break;
        showLuminance();
        return false;
    case Luminance_FromMeasurement:
        _model->setLuminanceSourceType(LuminanceSourceType_Measured);
        break;
    default:
        _model->setLuminance(key);
    }
    showLuminancePage(key);
    onDrawXyPlot();
    return true;
}

void DisplayProfileOptionsView::showLuminancePage(eLuminance key) {
    const QMap<eLuminance, QWidget*> pages{
        {Luminance_Custom, ui->manualLumPage},
        {Luminance_Saved, ui->measureLumPage},
        {Luminance_Measure, ui->takeLumMeasurementPage},
        {Luminance_FromMeasurement, ui->fromMeasurementLumPage},
    };
    showPage(ui->luminanceStackedWidget, pages.value(key));
    ui->lblFromLumMeasurementType->setText(ModeTypes::getMeasureModeMap(false).value(_model->getLumMeasureMode()));
    // The warning starts above 120: 120 itself passes, 121 shows it. A native luminance is left
    // out whatever number the model returns.
    const bool isTooHigh =
        Customization::instance()->isNPCSupported() && !_model->isLuminanceNative() && _model->getLuminanceCd() > 120;
    ui->luminanceWarningWidget->setVisible(isTooHigh);
}

void DisplayProfileOptionsView::showLuminance() {
    // A link that can't hold is resolved before anything is shown. In the basic workflow the
    // luminance is kept as it is; elsewhere, if the white point is no longer from a measurement,
    // the user's own choice takes over.
    const bool isLinked = _model->getLuminanceSourceType() == LuminanceSourceType_FromWhite;
    if (isLinked && WorkflowModel::getWorkflowType() == WorkflowType_DisplayProfileEasy) // nobody could loosen it there
        _model->keepLuminance();
    else if (isLinked && !canFollowWhitePoint()) // remembered from a time when it could
        setLuminance(ownLuminance());

    // While linked, the box shows the user's own choice and not where the number comes from. Types
    // that aren't named count as Custom.
    const eLuminance key = [this] {
        switch (_model->getLuminanceSourceType()) {
        case LuminanceSourceType_Standard:
            return LuminanceSourceTypes::convertFromInt(_model->getLuminanceCd());
        case LuminanceSourceType_Saved:
            return Luminance_Saved;
        case LuminanceSourceType_Native:
            return Luminance_Native;
        case LuminanceSourceType_Measured:
            return Luminance_FromMeasurement;
        case LuminanceSourceType_FromWhite:
            return ownLuminance();
        default:
            return Luminance_Custom;
        }
    }();
    if (!_luminances.contains(key)) // it came with other options
        populateLuminanceComboBox();
    // If even the rebuilt list lacks the key, the box shows Custom, and the slider gets the
    // model's luminance.
    _luminances.select(ui->luminanceComboBox, _luminances.contains(key) ? key : Luminance_Custom);
    ui->luminanceSliderTss->setData(float(_model->getLuminanceCd()));
    if (key == Luminance_Saved)
        selectFile(ui->cbLuminanceMeasurements, _model->getLuminanceFilename());
    // The page goes by what the box now shows and not by the key. When a missing key was replaced
    // by Custom, the slider's page therefore appears.
    showLuminancePage(ownLuminance());
    updateLuminanceLink();
    onDrawXyPlot();
}

void DisplayProfileOptionsView::on_luminanceSliderTss_dataChanged(float luminance) {
    // setLuminance() reads the slider itself; the argument only serves for the setting. Both drop
    // the fraction, so 160.9 gives 160 in the model and in the setting.
    if (changeProfile("on_luminanceSliderTss_dataChanged", [this] { return setLuminance(Luminance_Custom); }))
        WorkflowSettings::getInstance()->setLuminanceValueSelected(int(luminance));
}

void DisplayProfileOptionsView::on_cbLuminanceMeasurements_activated(int) {
    changeProfile("on_cbLuminanceMeasurements_activated", [this] { return setLuminance(Luminance_Saved); });
}

void DisplayProfileOptionsView::on_rmLumMeasureButton_pressed() {
    // Removing a luminance file leaves the white point alone, so the link needs no check here.
    changeProfile("on_rmLumMeasureButton_pressed",
                  [this] { _model->removeMeasurementFile(ui->cbLuminanceMeasurements->currentText(), false); });
    onUpdateView();
}

// --- The luminance can follow the white point while that is from a measurement. The combo box then keeps the user's
// own choice, for later.

eLuminance DisplayProfileOptionsView::ownLuminance() const {
    // Read from the box, because the model's source only says that the luminance is linked. An
    // unknown entry counts as Luminance_120.
    return _luminances.key(ui->luminanceComboBox, Luminance_120);
}

bool DisplayProfileOptionsView::canFollowWhitePoint() const {
    const eWhitePointType white = _model->getWhitePointType();
    return white == WhitePointType_Saved || white == WhitePointType_Measured;
}

void DisplayProfileOptionsView::on_chkSameAsWhite_stateChanged(int state) {
    // Loosening the link brings back what the box has kept all along. If it says Luminance_Custom,
    // the slider's value becomes the luminance.
    changeDisplay("on_chkSameAsWhite_stateChanged", [&] {
        if (state == Qt::Checked)
            _model->setSameAsWhiteLuminance();
        else
            setLuminance(ownLuminance());
    });
    updateLuminanceLink();
    onDrawXyPlot();
}

// After another white point was chosen
void DisplayProfileOptionsView::followWhitePoint() {
    // A linked luminance is taken again from the new measurement. If the user goes from a measured
    // white to D65, there is nothing left to follow, and the box's own choice, for instance
    // Luminance_120, is set. An unlinked luminance isn't changed.
    if (_model->getLuminanceSourceType() == LuminanceSourceType_FromWhite) {
        if (canFollowWhitePoint())
            _model->setSameAsWhiteLuminance();
        else
            setLuminance(ownLuminance());
    }
    updateLuminanceLink();
}

void DisplayProfileOptionsView::updateLuminanceLink() {
    const bool isLinked = _model->getLuminanceSourceType() == LuminanceSourceType_FromWhite;
    // Without the blocker, setChecked() would send stateChanged and start another change through
    // on_chkSameAsWhite_stateChanged().
    const QSignalBlocker blocker(ui->chkSameAsWhite);
    ui->chkSameAsWhite->setChecked(isLinked);
    // The link is offered only for a white point that can be followed. The box needs both
    // conditions, because a running measurement locks it even without a link, whereas its pages
    // are locked only by the link.
    ui->sameAsWhiteWidget->setEnabled(canFollowWhitePoint());
    ui->luminanceComboBox->setEnabled(!isLinked && _measuring == Target::None);
    ui->luminanceStackedWidget->setEnabled(!isLinked);
}

// --- The diagram

void DisplayProfileOptionsView::onDrawXyPlot() {
    // Native comes first because it has no luminance to draw. Otherwise the illuminance is passed
    // along if there is one, and a value of 0 or less leaves the luminance on its own.
    if (_model->isLuminanceNative())
        ui->chromaticityWidget->setNativeLuminance();
    else if (_model->getLux() > 0)
        ui->chromaticityWidget->setLuminance(_model->getLux(), _model->getLuminanceCd());
    else
        ui->chromaticityWidget->setLuminance(_model->getLuminanceCd());

    // The list is ordered Y, x, y, so the point is at 1 and 2. Any other length means that there
    // is no fixed colour, and the white point is drawn as native.
    const QList<double> white = _model->getWhitePointYxy();
    if (white.size() == 3)
        ui->chromaticityWidget->setWhitePoint(white[1], white[2], Qt::black);
    else
        ui->chromaticityWidget->setNativeWhitePoint();
}

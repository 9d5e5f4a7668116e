/*
 * Lets the user set contrast, black luminance, gamma and primaries, and keeps the controls in step
 * with the model. The slots wrap their changes in changeProfile() or changeDisplay(), and many
 * then call a show method that reads the model back, so that a choice which wasn't taken
 * disappears from the controls. A fixed black point and a native white luminance exclude each
 * other, which is checked here and again in setLuminance(). A new colour space is followed by a
 * refresh of white point, gamma and gamut.
 */
#include "display/options/DisplayProfileOptionsModel.h"
#include "display/options/DisplayProfileOptionsView.h"
#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "foundation/NumberText.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "ui_DisplayProfileOptionsForm.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

namespace {

constexpr float standardGamma = 2.2F; // compared in single precision, as sliders give it

QString productName() {
    return Customization::instance()->productName();
}

} // namespace

// Says why something can't be chosen. The caller shows the former choice again.
void DisplayProfileOptionsView::refuse(const QString& reason) {
    MessageBox::critical(this, productName(), reason);
}

// --- Contrast

void DisplayProfileOptionsView::populateContrastRatioComboBox() {
    ui->cbContrastRatio->clear();
    ui->cbContrastRatio->addItems(ContrastRatioTypes::getContrastTypeMap().values());
}

void DisplayProfileOptionsView::on_cbContrastRatio_activated(int index) {
    const QString text = ui->cbContrastRatio->itemText(index);
    // An unknown text counts as Native, which is also where the switch below ends by default.
    const eContrastRatioType type = ContrastRatioTypes::getContrastTypeMap().key(text, ContrastRatioType_Native);
    const bool isFixedBlack =
        type == ContrastRatioType_CustomBlackPoint || type == ContrastRatioType_MeasuredBlackPoint;
    // Refused before anything changes, and showContrast() then puts the box back to the model's
    // type. setLuminance() keeps the rule from the other side: it refuses Native while the black
    // point is fixed.
    if (isFixedBlack && _model->isLuminanceNative()) {
        refuse(
            tr("To select a fixed black point, \nyou must also select a fixed white point (white luminance cannot be "
               "Native)."));
        return showContrast();
    }
    // Nothing is stored yet. The model changes in onKeepMeasurement(), once a black luminance
    // above 0 has been kept.
    if (type == ContrastRatioType_MeasuredBlackPoint)
        return startMeasuring(Target::Black, MeasureMode_SecondDisplay);
    changeProfile("on_cbContrastRatio_activated", [&] {
        switch (type) {
        case ContrastRatioType_Custom:
            return _model->setContrastRatio(int(ui->contrastRatioTss->data()));
        case ContrastRatioType_IccPcs:
            return _model->setISOBlackPoint();
        case ContrastRatioType_PrinterProfile:
            return takeContrastFromProfile();
        case ContrastRatioType_CustomBlackPoint:
            // This calls changeProfile() itself, so the two calls nest and changeProfile() has to
            // bear that.
            return updateCustomBlackLuminance();
        default:
            return _model->setNativeContrastRatio();
        }
    });
    // Shown from the model and not from the chosen text, since a wrong black luminance or an empty
    // profile list may have left another type in force.
    showContrast();
}

void DisplayProfileOptionsView::showContrast() {
    const eContrastRatioType type = _model->getContrastRatioType();
    const QMap<eContrastRatioType, QWidget*> pages{
        {ContrastRatioType_Custom, ui->customRatioPage},
        {ContrastRatioType_PrinterProfile, ui->fromPrinterProfilePage},
        {ContrastRatioType_CustomBlackPoint, ui->customBlackPointPage},
        {ContrastRatioType_MeasuredBlackPoint, ui->measuredBlackPointPage},
    };
    // A type without a page, such as Native, gives a null pointer. That hides the stack and leaves
    // its last page selected.
    QWidget* const page = pages.value(type);
    if (page)
        ui->contrastRatioStackedWidget->setCurrentWidget(page);
    ui->contrastRatioStackedWidget->setVisible(page);
    ui->cbContrastRatio->setCurrentIndex(
        ui->cbContrastRatio->findText(ContrastRatioTypes::getContrastTypeMap().value(type)));

    // The slider is set only for a custom contrast. Otherwise it keeps its last ratio, which a
    // return to Custom takes up again.
    if (type == ContrastRatioType_Custom)
        ui->contrastRatioTss->setData(float(_model->getContrastRatio()));
    ui->lblExtractedContrastRatio->setText(NumberText::plain(_model->getContrastRatio()));
    if (type == ContrastRatioType_PrinterProfile)
        showContrastProfile();
    ui->lblMeasuredBlackPointLuminance->setText(NumberText::fixed(_model->measuredBlackLuminance(), 3) + " cd/m²");
    showCustomBlackLuminance();
}

void DisplayProfileOptionsView::on_contrastRatioTss_dataChanged(float ratio) {
    // The fraction is cut off: 350.8 is stored as 350.
    changeProfile("on_contrastRatioTss_dataChanged", [&] { _model->setContrastRatio(int(ratio)); });
}

// --- A black luminance of the user's own

void DisplayProfileOptionsView::showCustomBlackLuminance() {
    ui->edCustomBlackPointLum->setText(NumberText::fixed(_model->customBlackLuminance(), 3));
}

// Runs after the field was edited and also when the custom black point is chosen in the contrast
// box. An empty field stands for the model's present value, so the choice needs no typing.
// Whatever the outcome, the field ends up with the model's value in three decimals, which wipes
// out a rejected text.
void DisplayProfileOptionsView::updateCustomBlackLuminance() {
    using Options = DisplayProfileOptionsInfo;
    // Luminances are compared in whole steps of 0.0001 with the rest cut off: 0.12345 and 0.12349
    // both give 1234. A value in the same step as a limit is accepted.
    const auto step = [](double luminance) { return int(luminance * 10000); }; // what differs less is the same

    const QString text = ui->edCustomBlackPointLum->text();
    const std::optional<double> luminance = text.isEmpty() ? _model->customBlackLuminance() : NumberText::read(text);
    if (!luminance) {
        MessageBox::warning(this, productName(), tr("Input is not a valid floating-point number: %1").arg(text));
    } else if (step(*luminance) < step(Options::MINIMUM_BLACK_LUMINANCE) ||
               step(*luminance) > step(Options::MAXIMUM_BLACK_LUMINANCE)) {
        MessageBox::warning(this, productName(),
                            tr("Black luminance must be between %1 and %2.")
                                .arg(NumberText::plain(Options::MINIMUM_BLACK_LUMINANCE),
                                     NumberText::plain(Options::MAXIMUM_BLACK_LUMINANCE)));
    } else {
        changeProfile("updateCustomBlackLuminance", [&] { _model->setCustomBlackLuminance(*luminance); });
    }
    showCustomBlackLuminance();
}

// Leaving the field, or the message about a wrong value, also ends the editing.
void DisplayProfileOptionsView::on_edCustomBlackPointLum_returnPressed() {
    // Set before the update, because a message box takes the focus and so ends the editing while
    // the update is still running.
    _returnPressed = true;
    updateCustomBlackLuminance();
}

void DisplayProfileOptionsView::on_edCustomBlackPointLum_editingFinished() {
    // Qt sends editingFinished after returnPressed too. Reading and clearing the flag in one step
    // skips one such signal and lets the next one count.
    if (!std::exchange(_returnPressed, false))
        updateCustomBlackLuminance();
}

// --- The contrast of a printer's profile

void DisplayProfileOptionsView::listContrastProfiles() {
    const QStringList profiles = DisplayProfileOptionsModel::getPrinterProfiles();
    // Names and paths are paired by index, so there must be one name for each profile, in the same
    // order. The path travels as item data, and the other methods go by that and not by the name.
    const QStringList names = WorkspaceUtilities::distinctNames(profiles);
    ui->cbProfileContrastRatio->clear();
    for (int i = 0; i < profiles.size(); ++i)
        ui->cbProfileContrastRatio->addItem(names[i], profiles[i]);
}

void DisplayProfileOptionsView::takeContrastFromProfile() {
    // The list is read anew each time the type is chosen, before its first entry may be needed as
    // a fallback.
    listContrastProfiles();
    const QString last = _model->getLastSelectedProfileForContrastRatio();
    // The last profile is taken again if its file still exists, otherwise the first in the list.
    // With an empty list itemData(0) gives an empty string, and the contrast isn't touched.
    const QString path = QFileInfo::exists(last) ? last : ui->cbProfileContrastRatio->itemData(0).toString();
    if (!path.isEmpty())
        takeContrastFromProfile(path);
}

// The model's, which may be a loaded file's and from elsewhere.
void DisplayProfileOptionsView::showContrastProfile() {
    const QFileInfo profile(_model->getLastSelectedProfileForContrastRatio());
    // A file that no longer exists keeps its path as stored, so that it can still be shown in the
    // list.
    const QString path = profile.exists() ? WorkspaceUtilities::completeNativePath(profile) : profile.filePath();
    QComboBox* const list = ui->cbProfileContrastRatio;
    if (list->count() == 0)
        listContrastProfiles();
    // A profile from outside the list is appended under its file name. Its path goes in as data,
    // so the next call finds it and doesn't add it twice.
    if (!path.isEmpty() && list->findData(path) < 0)
        list->addItem(profile.fileName(), path);
    // An empty path isn't found, and the resulting index of -1 shows no selection.
    list->setCurrentIndex(list->findData(path));
}

bool DisplayProfileOptionsView::takeContrastFromProfile(const QString& path) {
    // The slot for the profile list hands this answer to changeProfile(); the overload without a
    // path drops it.
    if (_model->setContrastRatioFromProfile(path))
        return true;
    MessageBox::warning(this, productName(), tr("Could not calculate contrast ratio from profile: %1").arg(path));
    return false;
}

void DisplayProfileOptionsView::on_cbProfileContrastRatio_activated(int index) {
    const QString path = ui->cbProfileContrastRatio->itemData(index).toString();
    changeProfile("on_cbProfileContrastRatio_activated", [&] { return takeContrastFromProfile(path); });
    // Puts the list back on the profile that the model names, which matters when the chosen one
    // couldn't be used.
    showContrast();
}

// --- Gamma

void DisplayProfileOptionsView::populateGammaComboBox() {
    ui->gammaComboBox->clear();
    ui->gammaComboBox->addItems(GammaTypes::getGammaTypeString().values());
}

void DisplayProfileOptionsView::showGamma() {
    const eGammaType type = _model->getGammaType();
    ui->gammaComboBox->setCurrentIndex(ui->gammaComboBox->findText(GammaTypes::getGammaTypeString().value(type)));
    // Showing can change the model here: a type other than Custom goes with 2.2, and any other
    // value is replaced. The cast is needed because 2.2F widened to double is about 2.20000005,
    // which would differ from a double 2.2.
    if (type != GammaType_Custom && float(_model->getGammaValue()) != standardGamma) // loaded that way
        _model->setGammaValue(standardGamma);
    ui->gammaTss->setData(float(_model->getGammaValue()));
    for (QWidget* widget : std::initializer_list<QWidget*>{ui->gammaTss, ui->gammaLabel})
        widget->setEnabled(type != GammaType_sRGB);
}

void DisplayProfileOptionsView::on_gammaComboBox_activated(int index) {
    changeProfile("on_gammaComboBox_activated", [&] {
        _model->setGammaType(ui->gammaComboBox->itemText(index));
        // Custom starts from the gamma that was in force, while the other types are put to 2.2.
        if (_model->getGammaType() != GammaType_Custom)
            _model->setGammaValue(standardGamma);
    });
    showGamma();
}

void DisplayProfileOptionsView::on_gammaTss_dataChanged(float gamma) {
    changeProfile("on_gammaTss_dataChanged", [&] {
        // The slider alone can change the type: at 2.2 it becomes Standard, at 2.3 Custom.
        // showGamma() then moves the box to match.
        _model->setGammaType(gamma == standardGamma ? GammaType_Standard : GammaType_Custom);
        _model->setGammaValue(gamma);
    });
    showGamma();
}

// --- Primaries

void DisplayProfileOptionsView::on_primariesWidget_sgUseCustomColorSpace(bool isCustom) {
    Customization* const edition = Customization::instance();
    if (!edition->hasRGBPrimaries() || isProjectorWorkflow(WorkflowModel::getWorkflowType()))
        return;
    // Read once, so that the change and the diagram below go by the same colour space.
    const eRGBPrimaries colorSpace = ui->primariesWidget->rgbColorSpace();
    const auto take = [&] { // with the white point and tone curve that belong to it
        _model->setRGBColorSpace(colorSpace);
        storePrimaries();
        followWhitePoint();
    };
    // If the change is turned down, the edition's option, the diagram and the other controls are
    // left alone.
    if (!changeProfile("on_primariesWidget_sgUseCustomColorSpace", take))
        return;
    edition->enableCustomDisplayOption(isCustom);
    if (isCustom) // in the diagram that they are set in
        ui->chromaticityWidget->on_btnUPrimeVPrime_toggled(colorSpace == RGBPrimaries_Custom_uv);
    showWhitePoint();
    showGamma();
    showGamut();
}

// What the user made of a custom colour space
void DisplayProfileOptionsView::storePrimaries() {
    RGBPrimaries::xy red, green, blue;
    const RGBPrimariesWidget& editor = *ui->primariesWidget;
    // All or nothing: if one corner gives no chromaticity, the model keeps its primaries.
    if (editor.redxy(red.first, red.second) && editor.greenxy(green.first, green.second) &&
        editor.bluexy(blue.first, blue.second))
        _model->setPrimaries(red, green, blue);
}

void DisplayProfileOptionsView::showGamut() {
    if (!Customization::instance()->hasRGBPrimaries())
        return;
    if (isProjectorWorkflow(WorkflowModel::getWorkflowType())) // it keeps its own primaries
        return ui->chromaticityWidget->removeGamut();
    // These corners are a copy, so converting them leaves the model's x and y alone. By the CIE
    // 1976 formulas a red at x 0.64, y 0.33 moves to u′ 0.451, v′ 0.523. Each corner is both input
    // and output of the conversion, which therefore has to read both numbers before it writes.
    std::array<RGBPrimaries::xy, 3> corners = _model->getGamutCorners();
    if (ui->chromaticityWidget->isUPrimeVPrime()) {
        for (RGBPrimaries::xy& corner : corners)
            RGBPrimariesWidget::convertTouvPrime(corner.first, corner.second, corner.first, corner.second);
    }
    const auto& [red, green, blue] = corners;
    ui->chromaticityWidget->setGamutCorners(red.first, red.second, green.first, green.second, blue.first, blue.second);
}

void DisplayProfileOptionsView::onShoeSoleViewChanged(bool isUPrimeVPrime) {
    // A custom colour space exists once in x, y and once in u′, v′, and the editor is switched to
    // the form that the diagram now uses. Where editor and diagram already agree, or the colour
    // space isn't custom, only the gamut is drawn again in the new coordinates.
    const eRGBPrimaries colorSpace = ui->primariesWidget->rgbColorSpace();
    if (isUPrimeVPrime && colorSpace == RGBPrimaries_Custom_xy)
        ui->primariesWidget->setRgbColorSpace(RGBPrimaries_Custom_uv);
    else if (!isUPrimeVPrime && colorSpace == RGBPrimaries_Custom_uv)
        ui->primariesWidget->setRgbColorSpace(RGBPrimaries_Custom_xy);
    else
        showGamut();
}

// --- The light around the display

void DisplayProfileOptionsView::on_chkFlare_clicked(bool checked) {
    changeDisplay("on_chkFlare_clicked", [&] { _model->enableGlarestop(checked); });
}

void DisplayProfileOptionsView::on_chkRoomsense_clicked(bool checked) {
    changeDisplay("on_chkRoomsense_clicked", [&] { _model->enableAmbientLightControl(checked); });
}

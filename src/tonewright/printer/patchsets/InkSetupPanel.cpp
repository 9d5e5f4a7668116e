/*
 * Shows the inks as a row of chips and buttons and edits one extra ink at a time. Opening an ink
 * copies its name and Lab values from the model into the controls, where changes wait behind a
 * flag until they are applied or dropped. Applying writes the ink back, shuts the editor,
 * recolours the buttons and tells the listeners. Extra inks count from 1, and 0 means that none is
 * open. The model has to be set before extra inks are shown, since their names and colours are
 * read from it.
 */
#include "printer/patchsets/InkSetupPanel.h"

#include "colour/SpectralColorValue.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Logger.h"
#include "foundation/OverrideCursor.h"
#include "printer/patchsets/PrinterPatchSetModel.h"
#include "ui_InkSetupForm.h"
#include "widgets/ShownColors.h"
#include "workflow/WorkflowModel.h"

#include <QHideEvent>

InkSetupPanel::InkSetupPanel(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::InkSetupForm>()) {
    ui->setupUi(this);
    // LockLabel's own text hides QLabel's function of that name, so the base is named. The copy
    // has to follow setupUi, which fills the labels.
    for (LockLabel* const chip : {ui->lblC, ui->lblM, ui->lblY, ui->lblK})
        chip->text = chip->QLabel::text();
    ui->_plusNColorWidget->showBackgroundPicture = true;
    closeEditor();

    _inkButtons = {ui->_5Button, ui->_6Button, ui->_7Button, ui->_8Button};
    for (int ink = 1; ink <= int(_inkButtons.size()); ++ink)
        connect(_inkButtons[ink - 1], &QAbstractButton::clicked, this, [this, ink] { onInkButtonClicked(ink); });
    for (RowanStyleSliderWidget* const slider : {ui->_LSlider, ui->_ASlider, ui->_BSlider})
        connect(slider, &RowanStyleSliderWidget::dataChanged, this, &InkSetupPanel::onColorEdited);
    // textEdited comes from typing and not from setText, so the name that openInk fills in doesn't
    // count as an edit.
    connect(ui->_plusNColorNameLineEdit, &QLineEdit::textEdited, this, [this] { _isEdited = true; });
    connect(ui->_applyButton, &QAbstractButton::clicked, this, &InkSetupPanel::applyChanges);
    connect(ui->_cancelButton, &QAbstractButton::clicked, this, &InkSetupPanel::closeEditor);
    connect(ui->dropAreaWidget, &DropAreaWidget::colorsDropped, this, &InkSetupPanel::updatePlusNColors);
    connect(ui->dropAreaWidget, &DropAreaWidget::filesDropped, this, &InkSetupPanel::sgFilesDropped);
    keepColorsTrue(*this, [this] { updatePlusNColorButtons(); });
}

InkSetupPanel::~InkSetupPanel() = default;

// --- The row of inks

void InkSetupPanel::showColorSpace(bool isEditable) {
    const bool isRgb = WorkflowModel::getColorSpace() == TestChartColorSpace_RGB;
    for (QLabel* const chip : {ui->lblR, ui->lblG, ui->lblB})
        chip->setVisible(isRgb);
    for (LockLabel* const chip : {ui->lblC, ui->lblM, ui->lblY, ui->lblK}) {
        chip->setHidden(isRgb);
        chip->locked = PrinterPatchSetModel::isCMYKplusNColorSpace();
        chip->update();
    }
    // Zero hides the four buttons and shuts the editor below.
    _inkCount = isEditable ? PrinterPatchSetModel::extraInkCount() : 0;
    updatePlusNColorButtons();
    if (_inkCount > 0)
        openInk(1);
    else
        closeEditor();
}

// Whichever ink was open, the first is opened again and changes not yet applied are dropped. Once
// applyChanges has shut the editor, this only recolours the buttons.
void InkSetupPanel::showInks() {
    updatePlusNColorButtons();
    if (_editedInk > 0)
        openInk(1);
}

// The colours come from the model and not from the sliders, so a button changes only after an edit
// is applied. With two extra inks, _5Button and _6Button show inks 1 and 2, and the model isn't
// asked for 3 and 4.
void InkSetupPanel::updatePlusNColorButtons() {
    for (int ink = 1; ink <= int(_inkButtons.size()); ++ink) {
        YKGlossyButton* const button = _inkButtons[ink - 1];
        button->setVisible(ink <= _inkCount);
        if (ink <= _inkCount)
            button->setColor(_model->getPlusNColor(ink).labValue.displayRGB(YKCT::ColorValue::currentDisplay()));
    }
}

void InkSetupPanel::onInkButtonClicked(int ink) {
    if (ink == _editedInk)
        return;
    // Has to come before openInk, which overwrites the controls and _editedInk. Going from a
    // changed ink 2 to ink 3 first writes the change to 2.
    finishEditing();
    openInk(ink);
    ui->_plusNColorNameLineEdit->selectAll();
    ui->_plusNColorNameLineEdit->setFocus();
}

// --- The editor

void InkSetupPanel::finishEditing() {
    if (_isEdited)
        applyChanges();
}

void InkSetupPanel::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    // A spontaneous event comes from the window system, as when the window is minimised; the
    // editor then stays open with its changes.
    if (!event->spontaneous())
        finishEditing();
}

void InkSetupPanel::openInk(int ink) {
    const PlusNColor color = _model->getPlusNColor(ink);
    _editedInk = ink;
    _isEdited = false;
    ui->_plusNColorNameLineEdit->setText(color.getName());
    ui->_LSlider->setData(float(color.labValue.L()));
    ui->_ASlider->setData(float(color.labValue.a()));
    ui->_BSlider->setData(float(color.labValue.b()));
    updatePlusNColorPatchLabel();
    showDropHint(_model->isOriginalNColor(ink));
    // One picture for each ink, so ink has to be 1 to 4.
    constexpr const char* grounds[] = {":/1.png", ":/2.png", ":/3.png", ":/4.png"};
    ui->_plusNColorWidget->backgroundPicture = grounds[ink - 1];
    ui->_plusNColorWidget->show();
    ui->_plusNColorWidget->update();
}

void InkSetupPanel::closeEditor() {
    _editedInk = 0;
    _isEdited = false;
    ui->_plusNColorWidget->hide();
}

void InkSetupPanel::applyChanges() {
    const OverrideCursor wait(Qt::WaitCursor);
    // Begins with the stored ink, so that an empty name field leaves the old name.
    PlusNColor color = _model->getPlusNColor(_editedInk);
    color.setPlusNColorID(_editedInk);
    // Its plate and its column need a name.
    if (const QString name = ui->_plusNColorNameLineEdit->text().trimmed(); !name.isEmpty())
        color.setName(name);
    color.labValue.setCoordinates({ui->_LSlider->data(), ui->_ASlider->data(), ui->_BSlider->data()});
    _model->setPlusNColor(_editedInk, color);
    // After the model has the ink, since this sets _editedInk to 0, and before the signal, so that
    // listeners find the editor shut.
    closeEditor();
    updatePlusNColorButtons();
    emit sgInkChanged();
}

void InkSetupPanel::onColorEdited() {
    _isEdited = true;
    updatePlusNColorPatchLabel();
    showDropHint(false);
}

// Takes the first of the dropped colours and fills the sliders as an edit by hand would. If a
// conversion fails, that is logged and the sliders stay as they were.
void InkSetupPanel::updatePlusNColors(const QVector<_YKColor*>& colors) {
    if (colors.isEmpty())
        return;
    const std::unique_ptr<YKCT::ColorValue> color(YKCT::ColorValue::colorValueFactory(colors.first()));
    YKCT::SpectralColorValue* spectrum = nullptr;
    YKCT::LabColorValue lab;
    if (!color) {
        Logger::general().fail(QStringLiteral("Failed to convert the dropped colors to standard measurements."));
    } else if (!color->toSpectral(spectrum) || !spectrum->convertTo(lab, lab.illuminant(), lab.observer())) {
        Logger::general().fail(QStringLiteral("Failed to convert the dropped spectrals to labs"));
    } else {
        ui->_LSlider->setData(float(lab.L()));
        ui->_ASlider->setData(float(lab.a()));
        ui->_BSlider->setData(float(lab.b()));
        onColorEdited();
    }
}

void InkSetupPanel::updatePlusNColorPatchLabel() {
    const QColor color =
        RefraxSDKWrapper::convertLab2RGB(ui->_LSlider->data(), ui->_ASlider->data(), ui->_BSlider->data());
    ui->_colorLabel->setStyleSheet(
        QStringLiteral("background-color: rgb(%1, %2, %3);").arg(color.red()).arg(color.green()).arg(color.blue()));
    // The text has to stand out from the patch: at L 51 it is black, at 50 still white.
    const bool isLight = ui->_LSlider->data() > 50;
    ui->dropBoxLabel->setStyleSheet(QStringLiteral("font-size: 9px; color: %1;").arg(isLight ? "black" : "white"));
}

void InkSetupPanel::showDropHint(bool show) {
    ui->dropIconLabel->setVisible(show);
    ui->dropBoxLabel->setVisible(show);
}

#include "moc_InkSetupPanel.cpp"

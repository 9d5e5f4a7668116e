/*
 * Shows a test chart as a page of controls with a preview, and hands what the user changes to the
 * model. Handlers hang on signals such as clicked and textActivated, which come from the user and
 * not from setting a box, so onUpdateView() can fill the controls from the model without setting
 * these handlers off. Most changes go to the model through changeLayout().
 * onUpdateColorPatchesView() renews the picture, the page number and the state of the print and
 * save buttons. The page registers its listeners when it is shown and drops them when it is hidden
 * or deleted.
 */
#include "printer/charts/TestChartView.h"
#include "ui_TestChartForm.h"

#include "colour/DisplayPicture.h"
#include "foundation/NumberText.h"
#include "foundation/OverrideCursor.h"
#include "foundation/WorkflowSettings.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/BasicWorkflows.h"
#include "widgets/Pictures.h"
#include "widgets/QxtConfirmationMessage.h"
#include "widgets/ShownColors.h"

#include <QShowEvent>

namespace {

using Slider = RowanStyleSliderWidget;

bool isPrinterQA() {
    return ActiveWorkflow::type == WorkflowType_PrinterQA;
}

void showIf(bool visible, std::initializer_list<QWidget*> widgets) {
    for (QWidget* widget : widgets)
        widget->setVisible(visible);
}

// Leaves the box alone when it has no such entry.
void select(QComboBox* box, const QString& text) {
    if (const int index = box->findText(text); index >= 0)
        box->setCurrentIndex(index);
}

// The names are asked for by unit, so a name from the box has to be looked up under the unit that
// the box was filled with.
QMap<PaperFormat, QString> paperNames(const TestChartModel& model) {
    return PaperFormats::getPaperFormatString(model.getPageDimensionsUnit() != DimensionUnit_Inch);
}

// A mode that has no button is missing here, and value() then gives null.
QMap<eMeasurementMode, QRadioButton*> modeButtons(const Ui::TestChartForm& ui) {
    return {{MeasurementMode_SingleScan, ui.singleScan},
            {MeasurementMode_DualScan, ui.dualScan},
            {MeasurementMode_SingleSpot, ui.spotMode},
            {MeasurementMode_DualSpot, ui.dualSpotMode}};
}

} // namespace

TestChartView::TestChartView(TestChartModel* model, QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::TestChartForm>())
    , _model(model)
    , _previewLabel(new QLabel(this)) {
    ui->setupUi(this);
    setObjectName(QStringLiteral("_testChartView"));
    setAttribute(Qt::WA_StyledBackground);
    setAcceptDrops(true);
    initPage();
    connectInstrumentControls();
    connectPaperControls();
    connectPatchControls();
    connect(ui->pageBackButton, &QPushButton::clicked, _model, &TestChartModel::decreaseCurrentPageNumber);
    connect(ui->pageForwardButton, &QPushButton::clicked, _model, &TestChartModel::increaseCurrentPageNumber);
    connect(ui->_btnPrint, &QPushButton::clicked, this, &TestChartView::onPrintButton_clicked);
    connect(ui->_btnSaveAs, &QPushButton::clicked, this, &TestChartView::onSaveAsImageButtonPressed);

    // The picture follows the room that it has, never the other way round.
    _previewLabel->setAlignment(Qt::AlignCenter);
    // The label also carries whole sentences when there is no picture.
    _previewLabel->setWordWrap(true);
    // With another policy a new pixmap could resize the label, and the resize would draw the next
    // pixmap through eventFilter().
    _previewLabel->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    _previewLabel->installEventFilter(this);
    keepColorsTrue(*this, [this] { refreshPixmap(); });
    ui->_reflectionContainerWidget->setWidgetToReflect(_previewLabel);
}

TestChartView::~TestChartView() {
    // When QWidget's destructor hides the page, this class's hideEvent() can no longer run. A page
    // that is deleted while it is visible therefore has to unregister here.
    if (isVisible() || _listensForOther)
        TestChartView::unRegisterListeners();
}

void TestChartView::initPage() {
    // The warnings stay hidden until updateWarningLabels() has asked the model.
    showIf(false, {ui->_easyModePrinterSelectWidget, ui->_deviceLabel, ui->_patchWidthWarningIcon,
                   ui->_patchWidthWarningLabel, ui->_patchHeightWarningIcon, ui->_patchHeightWarningLabel});
    TestChartView::initializeDeviceTypeComboBox();
    showCustomPaperControls(false);

    WorkflowSettings* const settings = WorkflowSettings::getInstance();
    // Ties a header button to its panel: the stored state is applied at once, and each click moves
    // the panel and stores the new state.
    const auto section = [&](QPushButton* header, YKShrinkWidget* panel, bool isOpen,
                             void (WorkflowSettings::*store)(bool)) {
        const auto expand = [panel](bool open) { open ? panel->inflate() : panel->shrink(); };
        // setChecked() doesn't emit clicked, so nothing is written back to the settings here.
        header->setChecked(isOpen);
        expand(isOpen);
        // Captured by value, since expand, settings and store are gone when a click comes.
        connect(header, &QPushButton::clicked, this, [=](bool open) {
            expand(open);
            (settings->*store)(open);
        });
    };
    section(ui->deviceSetupButton, ui->deviceSetupWidget, settings->isDeviceNodeExpanded(),
            &WorkflowSettings::setDeviceNodeExpanded);
    section(ui->paperSetupButton, ui->paperSetupWidget, settings->isPaperNodeExpanded(),
            &WorkflowSettings::setPaperNodeExpanded);
    section(ui->patchLayoutButton, ui->patchLayoutWidget, settings->isPatchNodeExpanded(),
            &WorkflowSettings::setPatchNodeExpanded);
}

// --- What the user does

void TestChartView::connectInstrumentControls() {
    connect(ui->deviceTypeComboBox, &QComboBox::textActivated, this, &TestChartView::chooseDevice);
    connect(ui->chbLegacyCharts, &QCheckBox::clicked, this, [this](bool on) {
        changeLayout([=, this] { _model->setUseSondorLegacyTestChart(on, true); });
        // The model is asked again after the change, because the switch may have given the patches
        // another size or minimum.
        updateWarningLabels();
    });
    connect(ui->dscaBarCodeEnabledCheckBox, &QCheckBox::clicked, this,
            [this](bool on) { changeLayout([=, this] { _model->setDSCABarcodeEnabled(on); }); });
    connect(ui->dscaTightMarginsEnabledCheckBox, &QCheckBox::clicked, this,
            [this](bool on) { changeLayout([=, this] { _model->setDSCATightMarginsEnabled(on); }); });
    const auto buttons = modeButtons(*ui);
    for (const eMeasurementMode mode : buttons.keys())
        connect(buttons[mode], &QRadioButton::clicked, this, [this, mode] {
            // A radio button also emits clicked when it is already checked. Without this test the
            // chart would be laid out again for nothing.
            if (_model->testChartInfo().getLayoutMode() != mode)
                changeLayout([=, this] { chooseMeasurementMode(mode); });
        });
}

void TestChartView::connectPaperControls() {
    // The custom entry shows its size, and so has none of the names.
    connect(ui->paperFormatComboBox, &QComboBox::textActivated, this, [this](const QString& name) {
        const PaperFormat format = paperNames(*_model).key(name, PaperFormat_Custom);
        if (format != _model->getPaperFormat())
            changeLayout([&] { _model->setPaperFormat(format); });
    });
    connect(ui->paperDimensionUnitsComboBox, &QComboBox::textActivated, this, [this](const QString& name) {
        _model->setPageDimensionsUnit(DimensionUnits::getDimensionUnits().key(name, DimensionUnit_Inch));
    });
    for (Slider* slider : {ui->_paperWidthSlider, ui->_paperHeightSlider})
        connect(slider, &Slider::dataChanged, this, [this] {
            changeLayout([this] {
                // The model takes both sides at once, so whichever slider moves, the other one's
                // present value goes along.
                _model->setCustomPageDimensions(ui->_paperWidthSlider->data(), ui->_paperHeightSlider->data(), true);
                // The custom entry contains the size in its text and has to be written anew.
                initializePaperFormatComboBox();
            });
        });
    for (Slider* slider :
         {ui->_topMarginSlider, ui->_bottomMarginSlider, ui->_leftMarginSlider, ui->_rightMarginSlider})
        connect(slider, &Slider::dataChanged, this, [this] {
            changeLayout([this] {
                // As with the paper, one moved slider sends all four margins.
                _model->setPrintMargins(ui->_topMarginSlider->data(), ui->_bottomMarginSlider->data(),
                                        ui->_leftMarginSlider->data(), ui->_rightMarginSlider->data());
            });
        });
    for (const auto& [button, orientation] : {std::pair{ui->_portraitButton, PaperOrientation_Portrait},
                                              {ui->_landscapeButton, PaperOrientation_Landscape}})
        connect(button, &QPushButton::clicked, this, [this, orientation = orientation] {
            // Clicking the orientation that is already in use changes nothing.
            if (_model->getPaperOrientation() != orientation)
                changeLayout([=, this] { _model->setPageOrientation(orientation); });
        });
}

void TestChartView::connectPatchControls() {
    connect(ui->patchLayoutDefaultCheckBox, &QCheckBox::clicked, this, [this](bool on) {
        changeLayout([=, this] { _model->setUsePatchLayoutDefaults(on, true); });
        updateWarningLabels();
    });
    // Pairs each slider with the setter that takes its length, so that one handler does for all
    // three.
    for (const auto& [slider, set] : {std::pair{ui->_patchWidthSlider, &TestChartModel::setPatchWidthAbsolute},
                                      {ui->_patchHeightSlider, &TestChartModel::setPatchHeightAbsolute},
                                      {ui->headerLengthTss, &TestChartModel::setHeaderEdgeSizeAbsolute}})
        connect(slider, &Slider::dataChanged, this, [this, set = set](float length) {
            changeLayout([&] {
                (_model->*set)(length);
                // A length set by hand ends the defaults. This only moves the check mark:
                // setChecked() doesn't emit clicked, so setUsePatchLayoutDefaults() is not called
                // from here.
                ui->patchLayoutDefaultCheckBox->setChecked(false);
            });
            updateWarningLabels();
        });
}

void TestChartView::chooseDevice(const QString& name) {
    // A name that this workflow doesn't offer falls back to the Sondor.
    const MeasurementDevice device =
        MeasurementDevices::getMeasurementDevicesForPrinter(ActiveWorkflow::type).key(name, MeasurementDevice_Sondor);
    if (isPrinterQA()) {
        constexpr int patchesOfMediaWedge = 72;
        constexpr MeasurementDevice takeItUpright[] = {MeasurementDevice_Gantrel,
                                                       MeasurementDevice_GantrelCompatibility,
                                                       MeasurementDevice_FeedraXL, MeasurementDevice_Feedra2XL};
        // All three conditions must hold. A Gantrel with the control wedge and 72 patches gets
        // portrait; with 71 patches, or with another device, it gets landscape.
        const bool upright = std::ranges::count(takeItUpright, device) &&
                             _model->testChartInfo().controlWedgeSelected &&
                             _model->getTotalNumberOfPatches() == patchesOfMediaWedge;
        // Stands before the comparison of devices, so choosing the same device again still sets
        // the orientation.
        _model->setPageOrientation(upright ? PaperOrientation_Portrait : PaperOrientation_Landscape);
    }
    if (device == _model->getMeasurementDevice())
        return;
    changeLayout([=, this] {
        // Kept beside the model's value, because initializeDeviceTypeComboBox() selects this one
        // after it has refilled the box.
        _currentDevice = device;
        _model->setMeasurementDevice(device);
    });
    updateWarningLabels();
}

void TestChartView::chooseMeasurementMode(eMeasurementMode mode) {
    // The mode is in place before applyModeOffset() asks the model for its minimums.
    const eMeasurementMode former = std::exchange(_model->testChartInfo().measurementMode, mode);
    // Only entering or leaving dual scan resets the sizes. From single scan to single spot both
    // sides are false, and the patches keep their size.
    if ((former == MeasurementMode_DualScan) != (mode == MeasurementMode_DualScan))
        applyModeOffset();
    // The mode was written straight into the chart's data, so the model has to be told.
    _model->onTestChartInfoUpdated();
}

// Patches become as small as the instrument takes them.
void TestChartView::applyModeOffset() {
    // With a minimum of 6 and an offset of 1, patches become 7 high. updatePatchControls() adds up
    // its lower limit in the same way, so a size set here passes its check.
    _model->setPatchHeightAbsolute(_model->getMinimumPatchHeight() + _model->getMinimumPatchHeightOffset());
    _model->setPatchWidthAbsolute(_model->getMinimumPatchWidth() + _model->getMinimumPatchWidthOffset());
    updateWarningLabels();
}

// A window that comes back from the task bar is as it was left: the instruments don't choose the chart anew.
void TestChartView::showEvent(QShowEvent* event) {
    if (event->spontaneous())
        return;
    // Filled anew at each showing, since the offered devices depend on the active workflow.
    initializeDeviceTypeComboBox();
    // Comes before the model is called below, so that the page is already registered when the
    // model reports its changes.
    registerListeners();
    // The model gets its own value back, so the user's choice stays the same. A layout that may
    // not be adapted is only shown again.
    if (_model->mayAdaptLayout())
        _model->setUsePatchLayoutDefaults(_model->getUsePatchLayoutDefaults(), true);
    else
        _model->onUpdateViewAndControls();
    updateWarningLabels();
}

void TestChartView::hideEvent(QHideEvent* event) {
    // The counterpart of showEvent(): a minimized window stays registered, because its return
    // doesn't register it again.
    if (!event->spontaneous())
        unRegisterListeners();
}

bool TestChartView::eventFilter(QObject* watched, QEvent* event) {
    // The picture is drawn for the label's size and has to be made anew when that changes.
    if (watched == _previewLabel && event->type() == QEvent::Resize && isVisible())
        refreshPixmap();
    // Any other watched object is let go when the program hides it, but not when the window system
    // does.
    if (watched != _previewLabel && event->type() == QEvent::Hide && !event->spontaneous())
        adoptNoMore(watched);
    // Nothing is swallowed; both cases above only look on.
    return QWidget::eventFilter(watched, event);
}

// --- What the page shows

void TestChartView::onUpdateView() {
    ui->_testChartLabel->setText(_model->getTitleString());
    updateInstrumentControls();
    updatePaperControls();
    updateUnitControls();
    // For a chart without patches the page ends here: the page controls, the load and save buttons
    // and the visibility of the print button stay as they were.
    if (!updatePatchControls())
        return;
    updatePageControls();
    emit sgEnableWorkflowButton(WorkflowButton_Load, true);
    emit sgEnableWorkflowButton(WorkflowButton_Save, true);
    const TestChartColorSpace space = ActiveWorkflow::colorSpace;
    // The same two colour spaces that TestChartPrint accepts.
    ui->_btnPrint->setVisible((space == TestChartColorSpace_RGB || space == TestChartColorSpace_CMYK) &&
                              !isPrinterQA());
}

void TestChartView::initializeDeviceTypeComboBox() {
    const MeasurementDeviceMap_t offered = MeasurementDevices::getMeasurementDevicesForPrinter(ActiveWorkflow::type);
    ui->deviceTypeComboBox->clear();
    ui->deviceTypeComboBox->addItems(offered.values());
    // If the workflow doesn't offer the current device, the box keeps the entry that filling it
    // has left.
    select(ui->deviceTypeComboBox, offered.value(_currentDevice));
}

void TestChartView::updateInstrumentControls() {
    const MeasurementDevice device = _model->getMeasurementDevice();
    select(ui->deviceTypeComboBox,
           MeasurementDevices::getMeasurementDevicesForPrinter(ActiveWorkflow::type).value(device));
    ui->MModeWidget->setVisible(device == MeasurementDevice_Gantrel2 && !isPrinterQA());
    // Null for a mode without a button; then the checked one stays.
    if (QRadioButton* button = modeButtons(*ui).value(_model->testChartInfo().getLayoutMode()))
        button->setChecked(true);
    updateShowLegacyMode(device);
    updateLightsWarning();

    const bool reader = _model->isChartReader() && !isBasicPrinterWorkflow(ActiveWorkflow::type);
    showIf(reader,
           {ui->dscaBarCodeEnabledCheckBox, ui->labelBarCodeEnable, ui->labelTightMarginsEnable,
            ui->dscaTightMarginsEnabledCheckBox, ui->lblHeaderLength, ui->headerLengthTss, ui->_unitLabelHeaderLength});
    ui->dscaBarCodeEnabledCheckBox->setChecked(_model->isDSCABarcodeEnabled());
    // Tight margins lock the barcode box, but its mark still shows the model's value.
    ui->dscaBarCodeEnabledCheckBox->setEnabled(!_model->isDSCATightMarginsEnabled());
    ui->dscaTightMarginsEnabledCheckBox->setChecked(_model->isDSCATightMarginsEnabled());
    updateBarcodeWarning();

    // isHidden() tells whether the widget itself was hidden. isVisible() would also be false while
    // the panel or the whole page is closed.
    const bool unfolds = reader || !ui->legacyChartWidget->isHidden();
    // The arrow is borrowed from the paper section. A blank of the same size keeps the header's
    // text in its place when there is nothing to unfold.
    ui->deviceSetupButton->setIcon(unfolds ? ui->paperSetupButton->icon()
                                           : Pictures::blank(ui->deviceSetupButton->iconSize()));
}

// The reader looks the chart up by the name in its barcode.
void TestChartView::updateBarcodeWarning() {
    // All must hold: a chart reader, no basic workflow, the barcode switched on, and a chart that
    // differs from its saved state.
    const bool blocked = _model->isChartReader() && !isBasicPrinterWorkflow(ActiveWorkflow::type) &&
                         _model->isDSCABarcodeEnabled() && !_model->isChartAsSaved();
    showIf(blocked, {ui->barcodeWarningIcon, ui->lblSaveSettings});
    // A chart without patches can't be printed or saved as an image either, but shows no barcode
    // warning for it.
    const bool isReady = !blocked && _model->getTotalNumberOfPatches() > 0;
    ui->_btnPrint->setEnabled(isReady);
    ui->_btnSaveAs->setEnabled(isReady);
}

void TestChartView::showLength(Slider* slider, double value, double least, double most) {
    slider->setLengthUnit(unitName());
    slider->setNumDecimal(_model->getDecimals());
    // The limits go in before the value. updatePaperControls() reads the paper sliders back and
    // counts on getting a size within them.
    slider->setLowerLimit(float(least));
    slider->setUpperLimit(float(most));
    slider->setData(float(value));
}

void TestChartView::showCustomPaperControls(bool show) {
    // Either the size or the orientation is shown: custom paper gets its direction from its two
    // sides.
    showIf(show, {ui->_paperWidthLabel, ui->_paperWidthSlider, ui->_unitLabelWidth, ui->_paperHeightLabel,
                  ui->_paperHeightSlider, ui->_unitLabelHeight});
    showIf(!show, {ui->lblPaperOrientation, ui->_portraitButton, ui->_landscapeButton});
}

void TestChartView::initializePaperFormatComboBox() {
    QMap<PaperFormat, QString> names = paperNames(*_model);
    const bool inch = _model->getPageDimensionsUnit() == DimensionUnit_Inch;
    // A custom size of 210 by 297 in millimetres adds "  210 x 297 mm" to the name, so this entry
    // no longer matches any plain name.
    names[PaperFormat_Custom] +=
        (inch ? tr("  %1 x %2 in") : tr("  %1 x %2 mm"))
            .arg(NumberText::plain(_model->getCustomPageWidth()), NumberText::plain(_model->getCustomPageHeight()));
    ui->paperFormatComboBox->clear();
    ui->paperFormatComboBox->addItems(names.values());
}

void TestChartView::updatePaperControls() {
    const bool custom = _model->getPaperFormat() == PaperFormat_Custom;
    showCustomPaperControls(custom);
    const bool upright = _model->getPaperOrientation() == PaperOrientation_Portrait;
    (upright ? ui->_portraitButton : ui->_landscapeButton)->setChecked(true);
    // One range serves both sides. That is why the check below holds the shorter side against the
    // least and the longer one against the most.
    const double least = _model->getMinimumCustomPageHeight(), most = _model->getMaximumCustomPageHeight();
    const double width = _model->getCustomPageWidth(), height = _model->getCustomPageHeight();
    showLength(ui->_paperWidthSlider, width, least, most);
    showLength(ui->_paperHeightSlider, height, least, most);
    // Only a size that the page can't show is changed by showing it.
    if (custom && _model->mayAdaptLayout() && (std::min(width, height) < least || std::max(width, height) > most))
        _model->setCustomPageDimensions(ui->_paperWidthSlider->data(), ui->_paperHeightSlider->data(), true);
    // Only now, since the size may just have been corrected and the custom entry shows it.
    initializePaperFormatComboBox();
    select(ui->paperFormatComboBox, paperNames(*_model).value(_model->getPaperFormat()));

    const double widest = _model->getPageMaxMargin();
    showLength(ui->_topMarginSlider, _model->getTopPrintMargin(), 0, widest);
    showLength(ui->_leftMarginSlider, _model->getLeftPrintMargin(), 0, widest);
    showLength(ui->_bottomMarginSlider, _model->getBottomPrintMargin(), 0, widest);
    showLength(ui->_rightMarginSlider, _model->getRightPrintMargin(), 0, widest);
}

// False for a chart without patches, whose sizes have no range.
bool TestChartView::updatePatchControls() {
    // A range from 6 to 6.005 is narrower than 0.01 and counts as none. The tolerance forgives
    // rounding: with a least height of 6, a patch of 5.999995 passes and one of 5.9 is enlarged.
    constexpr double narrowestRange = 0.01, tolerance = 1e-5;
    if (!_model->createDefaultTestChart() ||
        _model->getMaximumPatchHeight() - _model->getMinimumPatchHeight() < narrowestRange ||
        _model->getMaximumPatchWidth() - _model->getMinimumPatchWidth() < narrowestRange) {
        // The check mark follows the model even when the sliders are left alone.
        ui->patchLayoutDefaultCheckBox->setChecked(_model->getUsePatchLayoutDefaults());
        return false;
    }
    const double leastHeight = _model->getMinimumPatchHeight() + _model->getMinimumPatchHeightOffset();
    const double leastWidth = _model->getMinimumPatchWidth() + _model->getMinimumPatchWidthOffset();
    // The sizes stay untouched in the printer QA workflow and where the layout may not be adapted,
    // even if they are too small.
    if (!isPrinterQA() && _model->mayAdaptLayout() &&
        (_model->getPatchHeightAbsolute() < leastHeight - tolerance ||
         _model->getPatchWidthAbsolute() < leastWidth - tolerance)) {
        applyModeOffset(); // first, since the page may be refreshed again while the message stands
        // The refresh may run under a waiting cursor, which would be wrong over a message that
        // waits for the user.
        const OverrideCursor notWaiting(Qt::ArrowCursor);
        QxtConfirmationMessage(
            tr("The patch size in the selected test chart is too small."),
            tr("Chromaforge will adjusted the patch size of your test chart to meet the device requirements."),
            QApplication::activeWindow(), QMessageBox::Ok)
            .exec();
    }
    ui->patchLayoutDefaultCheckBox->setChecked(_model->getUsePatchLayoutDefaults());
    // Sizes are read from the model again, because applyModeOffset() may have changed them above.
    showLength(ui->_patchHeightSlider, _model->getPatchHeightAbsolute(), leastHeight, _model->getMaximumPatchHeight());
    showLength(ui->_patchWidthSlider, _model->getPatchWidthAbsolute(), leastWidth, _model->getMaximumPatchWidth());
    showLength(ui->headerLengthTss, _model->getHeaderEdgeSizeAbsolute(), _model->getMinimumHeaderEdgeSize(),
               _model->getMaximumHeaderEdgeSize());
    updateWarningLabels();
    return true;
}

QString TestChartView::unitName() const {
    return DimensionUnits::getDimensionUnits().value(_model->getPageDimensionsUnit(), QStringLiteral("??"));
}

void TestChartView::updateUnitControls() {
    for (QLabel* label :
         {ui->_unitLabelWidth, ui->_unitLabelHeight, ui->_unitLabelTop, ui->_unitLabelLeft, ui->_unitLabelRight,
          ui->_unitLabelBottom, ui->_unitLabePatchWidth, ui->_unitLabePatchHeight, ui->_unitLabelHeaderLength})
        label->setText(unitName());
    // The present unit is added and doubles are removed. A known unit is thus listed once, and an
    // unknown one still has an entry for select() to find.
    QStringList names = DimensionUnits::getDimensionUnits().values() << unitName();
    names.removeDuplicates();
    ui->paperDimensionUnitsComboBox->clear();
    ui->paperDimensionUnitsComboBox->addItems(names);
    select(ui->paperDimensionUnitsComboBox, unitName());
}

void TestChartView::updateWidthWarningLabel(double width) {
    // The model fills this in during the call below, so the text can only be put together
    // afterwards.
    double minimum = 0;
    showIf(_model->doWeNeedThePatchWidthWarning(width, minimum),
           {ui->_patchWidthWarningIcon, ui->_patchWidthWarningLabel});
    ui->_patchWidthWarningLabel->setText(tr("The chosen value is below the recommended minimum patch width of %1 %2. "
                                            "The device will not be able to measure in scan mode.")
                                             .arg(NumberText::plain(minimum), unitName()));
}

void TestChartView::updateHeightWarningLabel(double height) {
    // Passed by reference as for the width, but this text warns of unreliable values and not of a
    // scan that fails.
    double minimum = 0;
    showIf(_model->doWeNeedThePatchHeightWarning(height, minimum),
           {ui->_patchHeightWarningIcon, ui->_patchHeightWarningLabel});
    ui->_patchHeightWarningLabel->setText(
        tr("The chosen value is below the recommended minimum patch height of %1 %2. This setting may have a negative "
           "impact on the reliability of your measurements.")
            .arg(NumberText::plain(minimum), unitName()));
}

void TestChartView::updateWarningLabels() {
    // An endless size lies below no minimum, so a chart without patches gets no warning.
    constexpr double noSize = std::numeric_limits<double>::infinity();
    const bool hasPatches = _model->getTotalNumberOfPatches() > 0;
    updateHeightWarningLabel(hasPatches ? _model->getPatchHeightAbsolute() : noSize);
    updateWidthWarningLabel(hasPatches ? _model->getPatchWidthAbsolute() : noSize);
}

void TestChartView::updatePageControls() {
    // An empty chart still counts as one page. If the former chart was left on page 3, it shows
    // "Page 1 of 1".
    const int pages = std::max(_model->getNumberOfPages(), 1);
    const int page = std::min(_model->getCurrentPageNumber(), pages); // an empty chart keeps the former one's
    ui->pageBackButton->setEnabled(page > 1);
    ui->pageForwardButton->setEnabled(_model->canIncreasePageNumber());
    ui->_pageLabel->setText(tr("Page %1 of %2").arg(page).arg(pages));
    emit sgUpdatePageNumInfo(QString::number(pages));
}

void TestChartView::onUpdateColorPatchesView() {
    const OverrideCursor wait(Qt::WaitCursor);
    refreshPixmap();
    updatePageControls();
    // Whether the chart may be printed or saved depends on its patches and its saved state, which
    // may have changed with the picture.
    updateBarcodeWarning();
}

void TestChartView::refreshPixmap() {
    // Works in device pixels and never with less than 100 by 100. A label of 40 by 300 on a screen
    // with ratio 2 asks for 200 by 600.
    const QSize room = _previewLabel->size().expandedTo({100, 100}) * devicePixelRatioF();
    const QSize size = _model->getTestChartPixMapSize(room.width(), room.height());
    // An empty size means that no page can be drawn, so the model is not asked for one.
    QPixmap page = size.isEmpty()
                       ? QPixmap()
                       : _model->getTestChartPixMap(_model->getCurrentPageNumber(), size.width(), size.height());
    if (page.isNull()) {
        // A page without a picture has one of two reasons, and only the first can be mended by the
        // paper and patch settings.
        _previewLabel->setText(
            _model->getTotalNumberOfPatches() > 0
                ? tr("No patch fits on this page. Choose larger paper, narrower margins or smaller patches.")
                : tr("This chart has no patches yet."));
    } else {
        page = YKCT::displayPicture(page);
        // Set on the converted picture, which is the one shown. With ratio 2, 200 by 600 pixels
        // then cover 100 by 300 on the page.
        page.setDevicePixelRatio(devicePixelRatioF());
        _previewLabel->setPixmap(page);
    }
    // Comes last, since the reflection mirrors the label's new content, be it picture or text.
    ui->_reflectionContainerWidget->refreshReflection();
}

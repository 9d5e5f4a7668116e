#include "printer/patchsets/EasyModePrinterSelectView.h"

#include "desktop/PrinterListUtil.h"
#include "foundation/OverrideCursor.h"
#include "printer/charts/ui_TestChartForm.h"
#include "printer/patchsets/PatchSetModel.h"
#include "widgets/Menus.h"
#include "widgets/Pictures.h"
#include "workflow/WorkflowModel.h"

#include <QShowEvent>

#include <algorithm>

namespace {

constexpr int patchCounts[] = {400, 800, 1600}; // Small, Medium, Large

TestChartColorSpace colorSpaceOf(const QString& printer) {
    return PrinterListUtil::getInstance()->getCmykPrinterList().contains(printer) ? TestChartColorSpace_CMYK
                                                                                  : TestChartColorSpace_RGB;
}

} // namespace

EasyModePrinterSelectView::EasyModePrinterSelectView(PatchSetModel* patchSet, TestChartModel* chart)
    : TestChartView(chart)
    , _patchSet(patchSet) {
    setObjectName(QStringLiteral("_easyModePrinterSelectView"));
    setAcceptDrops(false); // the chart is this page's to make
    ui->_easyModePrinterSelectWidget->show();
    ui->_deviceLabel->show();
    for (QWidget* const expert : std::initializer_list<QWidget*>{
             ui->label_4, ui->paperFormatComboBox, ui->deviceTypeComboBox, ui->paperSetupButton, ui->paperSetupWidget,
             ui->paperSetupLine, ui->enableTightMarginsWidget, ui->enableBarcodeWidget})
        expert->hide();

    fillBeforeOpening(*ui->_printerComboBox, [this] { initializePrinterComboBox(); });
    // A look into the lists costs no question. As long as there is no printer, the list only says so.
    connect(ui->_printerComboBox, &QComboBox::textActivated, this, [this](const QString& name) {
        if (!_printerName.isEmpty() && name != _printerName)
            changePatches([&] { choosePrinter(name); });
    });
    connect(ui->_paperComboBox, qOverload<int>(&QComboBox::activated), this, [this] {
        if (ui->_paperComboBox->currentData().toInt() != _model->getPaperFormat())
            _model->mayChangeLayout() ? choosePaper() : initializePaperFormatComboBox();
    });
    connect(ui->deviceTypeComboBox, &QComboBox::textActivated, this, &EasyModePrinterSelectView::takeChosenDevice);
    connect(ui->_testChartSizeComboBox, qOverload<int>(&QComboBox::activated), this, [this](int size) {
        if (size == sizeOfChart())
            return;
        changePatches([=, this] {
            _chosen.chartSize = _chartSize = size;
            applyChartSize();
            updateDeviceControls();
        });
    });
    for (QPushButton* const button : {ui->_btnPrint, ui->_btnSaveAs})
        connect(button, &QPushButton::clicked, this, [this] { updateDeviceControls(); });
}

// The readings are of the patches that there are.
void EasyModePrinterSelectView::changePatches(const std::function<void()>& change) {
    _patchSet->replacePatches(change);
    ui->_printerComboBox->setCurrentText(_printerName);
    ui->_testChartSizeComboBox->setCurrentIndex(sizeOfChart());
}

// Until somebody has the chart, the page makes it as it finds the printer. A look at the page must not cost a chart
// that was printed, measured or loaded.
bool EasyModePrinterSelectView::mayMakeChart() const {
    const TestChartInfo& chart = _patchSet->chart();
    return !chart.arePatchesBrought() && !chart.isOnPaper() && !chart.hasAtLeastOneMeasuredColor();
}

void EasyModePrinterSelectView::showEvent(QShowEvent* event) {
    if (event->spontaneous())
        return;
    _patchSet->holdUpdates = false;
    _model->blockPatchesViewUpdate = false;
    registerListeners();
    initializePrinterComboBox();
    followColorSpace();
    if (sizeOfChart() >= 0)
        _chartSize = sizeOfChart(); // a file may have brought it
    else if (mayMakeChart())
        applyChartSize();
    _model->onUpdateViewAndControls();
    ui->_testChartSizeComboBox->setCurrentIndex(sizeOfChart());
    updateDeviceControls();
}

void EasyModePrinterSelectView::onUpdateView() {
    TestChartView::onUpdateView();
    ui->_testChartLabel->setText(Customization::instance()->isPindleSupported()
                                     ? QObject::tr("Printer profiling test chart")
                                     : QObject::tr("Create and print profiling test chart"));
}

// --- Printer, paper and size

// A workflow from a file goes on with the printer that its chart is for, whether that is installed here or not. A new
// one begins with what the user chose last.
void EasyModePrinterSelectView::onWorkflowBegun() {
    const TestChartInfo& chart = _patchSet->chart();
    const bool isSettled = !chart.printerName.isEmpty() || !mayMakeChart();
    _printerName = isSettled ? chart.printerName : _chosen.printerName;
    _colorSpace = isSettled ? chart.colorSpace : _chosen.colorSpace;
    _chartSize = sizeOfChart() >= 0 ? sizeOfChart() : _chosen.chartSize;
}

// Those that the system has by now. The chosen one stays, and a chart that was made without one is measured to its end.
void EasyModePrinterSelectView::initializePrinterComboBox() {
    QStringList names;
    if (!_printerName.isEmpty() || _model->mayAdaptLayout()) {
        PrinterListUtil::getInstance()->resetPrinterList();
        names = PrinterListUtil::getInstance()->getPrinterNames();
    }
    const bool isUsersChoice = _printerName == _chosen.printerName && _colorSpace == _chosen.colorSpace; // not a file's
    const bool hasOtherInks = // since somebody has set it to them
        isUsersChoice && mayMakeChart() && names.contains(_printerName) && colorSpaceOf(_printerName) != _colorSpace;
    if (!_printerName.isEmpty() && !names.contains(_printerName))
        names.prepend(_printerName);
    ui->_printerComboBox->clear();
    if (names.isEmpty())
        return ui->_printerComboBox->addItem(QIcon(QStringLiteral(":/No_Device.png")), tr("No Printer connected"));
    ui->_printerComboBox->addItems(names);
    if (_printerName.isEmpty())
        choosePrinter(names.first());
    else if (hasOtherInks)
        choosePrinter(std::exchange(_printerName, {}));
    ui->_printerComboBox->setCurrentText(_printerName);
}

void EasyModePrinterSelectView::choosePrinter(const QString& name) {
    if (name.isEmpty() || name == _printerName)
        return;
    _chosen.printerName = _printerName = name;
    _chosen.colorSpace = _colorSpace = colorSpaceOf(name);
    restartPatchSet(); // what was measured is of another printer
    followColorSpace();
    applyChartSize();
}

// The workflow begins as CMYK, whatever the printer. Coming back to the page costs nobody their measurements.
void EasyModePrinterSelectView::followColorSpace() {
    const bool isFollowed =
        _colorSpace == WorkflowModel::getColorSpace() && workflowType() == WorkflowModel::getWorkflowType();
    if (!isFollowed && mayMakeChart())
        restartPatchSet();
    const bool isCmyk = WorkflowModel::getColorSpace() == TestChartColorSpace_CMYK;
    ui->_colorSpaceLabel->setPixmap(
        Pictures::load(isCmyk ? QStringLiteral(":/CMYK.png") : QStringLiteral(":/RGB.png")));
    _model->setPrinterSelection(_printerName);
}

void EasyModePrinterSelectView::restartPatchSet() {
    const OverrideCursor wait(Qt::WaitCursor);
    WorkflowModel::setWorkflowType(workflowType(), _colorSpace);
    _patchSet->initiateWorkflow(true);
}

int EasyModePrinterSelectView::patchCount() const {
    return patchCounts[_chartSize];
}

// -1 for a chart that isn't from here.
int EasyModePrinterSelectView::sizeOfChart() const {
    const auto* const size = std::ranges::find(patchCounts, _patchSet->getNumberOfTotalPatches());
    return size == std::end(patchCounts) ? -1 : int(size - patchCounts);
}

void EasyModePrinterSelectView::applyChartSize() {
    const OverrideCursor wait(Qt::WaitCursor);
    if (patchCount() != _patchSet->getNumberOfTotalPatches())
        _patchSet->setNumberOfPatches(patchCount());
    _model->onUpdateViewAndControls();
}

void EasyModePrinterSelectView::choosePaper() {
    _model->setPaperFormat(PaperFormat(ui->_paperComboBox->currentData().toInt()));
}

void EasyModePrinterSelectView::initializePaperFormatComboBox() {
    auto names = PaperFormats::getPaperFormatString(_model->getPageDimensionsUnit() == DimensionUnit_Millimeter);
    names.remove(PaperFormat_Custom);
    ui->_paperComboBox->clear();
    for (const PaperFormat format : names.keys())
        ui->_paperComboBox->addItem(names[format], int(format));
    ui->_paperComboBox->setCurrentIndex(ui->_paperComboBox->findData(int(_model->getPaperFormat())));
}

// --- Instruments

void EasyModePrinterSelectView::deviceBecameOnline(DeviceController* controller) {
    const MeasurementDevice device = measurementDevice(controller);
    if (device != MeasurementDevice_None && !_connectedDevices.contains(device))
        _connectedDevices += device;
    updateDeviceControls();
}

void EasyModePrinterSelectView::deviceBecameOffline(DeviceController* controller) {
    TestChartView::deviceBecameOffline(controller);
    updateDeviceControls();
}

void EasyModePrinterSelectView::updateDeviceControls() {
    if (WorkflowModel::getWorkflowType() != WorkflowType_PrinterProfileEasy)
        return;
    const MeasurementDevice device = _connectedDevices.value(_connectedDevices.size() - 1, MeasurementDevice_None);
    _deviceConnected = device != MeasurementDevice_None;
    ui->_deviceLabel->setText(_deviceConnected ? MeasurementDevices::getMeasurementDevices().value(device)
                                               : tr("No instrument detected"));
    // With other sheets in hand the user is asked, but not at every look.
    const auto mayFollow = [&] {
        return _model->mayAdaptLayout() ||
               (std::exchange(_currentDevice, device) != device && _model->mayChangeLayout());
    };
    if (_deviceConnected && device != _model->getMeasurementDevice() && mayFollow()) {
        _model->setMeasurementDevice(device);
        _model->setPaperFormat(_model->getPaperFormat()); // the sheet turns as the instrument wants it
    }
    if (_model->isChartReader() && _model->isDSCABarcodeEnabled() &&
        _model->mayAdaptLayout()) // it names a saved chart, and there is none
        _model->setDSCABarcodeEnabled(false);
    offerDevices();
    emit sgEnableGoNextButton(_deviceConnected);
    reportDone(_deviceConnected);
}

// The chart has it already, unless the user would rather keep the sheets.
void EasyModePrinterSelectView::takeChosenDevice() {
    const MeasurementDevice device = _model->getMeasurementDevice();
    if (_connectedDevices.removeOne(device))
        _connectedDevices += device;
    if (_model->mayAdaptLayout())
        _model->setPaperFormat(_model->getPaperFormat());
    updateDeviceControls();
}

// There is a choice between several, and where a printed chart is for another one than is there.
void EasyModePrinterSelectView::offerDevices() {
    const MeasurementDeviceMap_t names = MeasurementDevices::getMeasurementDevices();
    const MeasurementDevice charts = _model->getMeasurementDevice();
    QList<MeasurementDevice> offered = _connectedDevices;
    if (_deviceConnected && !offered.contains(charts))
        offered += charts;
    std::ranges::sort(offered);
    ui->deviceTypeComboBox->clear();
    for (const MeasurementDevice device : std::as_const(offered))
        ui->deviceTypeComboBox->addItem(names.value(device));
    ui->deviceTypeComboBox->setCurrentText(names.value(charts));
    ui->deviceTypeComboBox->setVisible(offered.size() > 1);
    ui->_deviceLabel->setVisible(offered.size() <= 1);
}

// Whoever has no printer here saves the chart as an image and prints it elsewhere.
void EasyModePrinterSelectView::reportDone(bool hasInstrument) {
    const bool isPrinted = !_model->mayAdaptLayout();
    emit sgWorkflowStepSetGreen(WorkflowStep_EasyModePrinterSelect, hasInstrument && isPrinted);
}

void EasyModePrinterSelectView::onMeasured() {
    emit sgWorkflowStepSetGreen(WorkflowStep_EasyModePrinterSelect, true);
}

#include "moc_EasyModePrinterSelectView.cpp"

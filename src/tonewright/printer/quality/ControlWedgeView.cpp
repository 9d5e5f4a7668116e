/*
 * Fits the general chart page to wedges whose layout is given. The settings model names the
 * wedge's type, and the page count, preview, instruments and file formats are looked up by it anew
 * whenever they are needed, so onUpdateView() has to run after the type has changed. Both the
 * preview and the saved images are drawn by WedgeChart from type and page number. The chart model
 * supplies the current page, the title and the instrument.
 */
#include "printer/quality/ControlWedgeView.h"
#include "printer/charts/ui_TestChartForm.h"

#include "foundation/Logger.h"
#include "printer/quality/ReferenceQASettingsModel.h"
#include "printer/quality/WedgeChart.h"
#include "records/ControlWedges.h"
#include "workflow/WorkFlow.h"

#include <QDir>

namespace {

// The order is kept in getSaveAsFilters(), so the first format of a list is also the first filter.
QList<TestChartImageFileFormat> formatsOf(ControlWedgeType type) {
    constexpr auto tiff = TestChartImageFileFormat_TIFF, pdf = TestChartImageFileFormat_PDF,
                   eps = TestChartImageFileFormat_EPS;
    switch (type) {
    case ControlWedgeType_IDEAlliance2009:
        return {pdf};
    case ControlWedgeType_IDEAlliance2013Sondor:
    case ControlWedgeType_IDEAlliance2013Feedra:
        return {eps, tiff, pdf};
    case ControlWedgeType_P2P25XaFeedra:
    case ControlWedgeType_JapanColorProofFeedra:
        return {tiff};
    case ControlWedgeType_UgraFograV3AED:
        return {tiff, eps};
    case ControlWedgeType_UgraFograV3ED:
        return {eps};
    default:
        return {tiff, pdf};
    }
}

// "chart 1.tif" of "chart.tif"
QString pathOfPage(const QString& path, int page) {
    // Only the last suffix is split off: page 2 of "a.b.tif" becomes "a.b 2.tif". A path without a
    // suffix gets "tif".
    const QFileInfo file(path);
    const QString suffix = file.suffix().isEmpty() ? QStringLiteral("tif") : file.suffix();
    return file.dir().filePath(QStringLiteral("%1 %2.%3").arg(file.completeBaseName(), QString::number(page), suffix));
}

} // namespace

ControlWedgeView::ControlWedgeView(TestChartModel* model, ReferenceQASettingsModel* wedge)
    : TestChartView(model)
    , _wedge(wedge) {
    setObjectName(QStringLiteral("_controlWedgeView"));
    // The signal comes from a choice by the user, not from filling the list or setting its text in
    // code. adoptGeneration() relies on that to tell a wish from a default.
    connect(ui->deviceTypeComboBox, &QComboBox::textActivated, this,
            [this] { _chosen = {_wedge->controlWedgeType(), _model->getMeasurementDevice()}; });
}

// The base class updates first, because the lines after it overrule what it may have shown or
// enabled. Whether the instrument can be chosen is decided by comparing enum values, so the order
// of ControlWedgeType counts: from ControlWedgeType_JapanColorStripGantrel on the list is
// disabled.
void ControlWedgeView::onUpdateView() {
    initializeDeviceTypeComboBox(); // the wedge may be another
    TestChartView::onUpdateView();
    updatePageControls();
    ui->_btnPrint->hide();
    // These wedges are made for one instrument: whichever of its kind is there.
    ui->deviceTypeComboBox->setEnabled(_wedge->controlWedgeType() < ControlWedgeType_JapanColorStripGantrel);
    ui->_btnSaveAs->setEnabled(_model->testChartInfo().controlWedgeSelected);
    // They would tell of a layout that isn't the wedge's.
    for (QWidget* const fixed : std::initializer_list<QWidget*>{ui->paperFormatComboBox, ui->paperSetupWidget,
                                                                ui->patchLayoutDefaultCheckBox, ui->patchLayoutWidget})
        fixed->setEnabled(false);
    for (QWidget* const fixed : std::initializer_list<QWidget*>{ui->legacyChartWidget, ui->dscaBarCodeEnabledCheckBox,
                                                                ui->dscaTightMarginsEnabledCheckBox})
        fixed->setEnabled(false);
}

void ControlWedgeView::updatePageControls() {
    TestChartView::updatePageControls();
    const bool hasPages = ControlWedges::grid(_wedge->controlWedgeType()).pages > 1;
    ui->pageBackButton->setVisible(hasPages);
    ui->pageForwardButton->setVisible(hasPages);
    // The title stands in the middle, also where no buttons are.
    const int right = ui->widget_2->layout()->contentsMargins().right();
    // The right margin is read and set again unchanged, so repeated calls give the same result.
    // Just the left one depends on the buttons.
    ui->widget_2->layout()->setContentsMargins(hasPages ? 60 : right, 0, right, 0);
    if (!hasPages)
        ui->_pageLabel->setText(_model->getTitleString());
}

void ControlWedgeView::refreshPixmap() {
    const ControlWedgeType type = _wedge->controlWedgeType();
    // The model's page number can be higher than this wedge allows, as after a wedge with more
    // pages: page 3 of a wedge with two is drawn as page 2.
    const WedgeChart chart(type, std::min(_model->getCurrentPageNumber(), ControlWedges::grid(type).pages));
    // A label that isn't laid out yet may have next to no size, so at least 100 by 100 is drawn.
    // The size is then turned into device pixels: 300 by 200 at a ratio of 2 is drawn as 600 by
    // 400, and setting the ratio on the pixmap shows it as 300 by 200 again, but sharp.
    QPixmap page =
        QPixmap::fromImage(chart.preview(_previewLabel->size().expandedTo({100, 100}) * devicePixelRatioF()));
    page.setDevicePixelRatio(devicePixelRatioF());
    _previewLabel->setPixmap(page);
    ui->_reflectionContainerWidget->refreshReflection();
}

// --- Instruments

void ControlWedgeView::initializeDeviceTypeComboBox() {
    const MeasurementDeviceMap_t names = MeasurementDevices::getMeasurementDevicesForPrinter(WorkflowType_PrinterQA);
    ui->deviceTypeComboBox->clear();
    for (const MeasurementDevice device : ReferenceQASettingsModel::instrumentsFor(_wedge->controlWedgeType()))
        ui->deviceTypeComboBox->addItem(names.value(device));
    ui->deviceTypeComboBox->setCurrentText(names.value(_model->getMeasurementDevice()));
}

void ControlWedgeView::deviceBecameOnline(DeviceController* controller) {
    // An instrument that can't read this wedge isn't passed on to the base class.
    if (ReferenceQASettingsModel::instrumentsFor(_wedge->controlWedgeType()).contains(measurementDevice(controller)))
        TestChartView::deviceBecameOnline(controller);
}

// A wedge that is chosen brings a kind of instrument, and all generations of it read the same layout. A later one can
// do as the earlier one that the user chose for it; in compatibility mode any can. Readings stay with what took them.
void ControlWedgeView::adoptGeneration(DeviceController* controller) {
    const MeasurementDevice device = _model->getMeasurementDevice(), connected = measurementDevice(controller);
    // The user's choice counts while both the wedge and the instrument are still those it was made
    // for. After a change of wedge the pair no longer matches, and the connected instrument is
    // adopted. The comparison needs an enum that lists later generations after earlier ones.
    const bool isChosen = _chosen == std::pair(_wedge->controlWedgeType(), device) && device < connected &&
                          _connectedDevices.contains(connected);
    if (device == connected || device == MeasurementDevice_GantrelCompatibility || isChosen ||
        _model->testChartInfo().hasAtLeastOneMeasuredColor())
        return;
    deviceBecameOffline(controller); // whichever of its kind was there before
    // The view's field and the model have to name the same instrument, so they change together.
    _currentDevice = connected;
    _model->setMeasurementDevice(connected);
}

// --- Image files

QString ControlWedgeView::getSaveAsFilters() {
    QStringList filters;
    for (const TestChartImageFileFormat format : formatsOf(_wedge->controlWedgeType()))
        filters += TestChartImageFileFormats::getTestChartImageFileFormatNameFilters().value(format);
    return filters.join('\n');
}

bool ControlWedgeView::saveTestChartImage(const QString& path, TestChartImageFileFormat format) {
    const ControlWedgeType type = _wedge->controlWedgeType();
    // Asked before the loop, so that no file is written for a wedge without data.
    if (!ControlWedges::isAvailable(type))
        return Logger::general().fail(QStringLiteral("Unknown control wedge type %1.").arg(type));
    const int pages = ControlWedges::grid(type).pages;
    // Pages count from 1. For a wedge of two pages "chart.tif" yields "chart 1.tif" and "chart
    // 2.tif", but no file of the plain name. The first page that fails ends the loop, and the
    // layout isn't kept then.
    for (int page = 1; page <= pages; ++page)
        if (!WedgeChart(type, page).save(pages > 1 ? pathOfPage(path, page) : path, format))
            return false;
    // The images are written by now, so a layout that can't be kept leads to a warning and the
    // result is still true.
    if (_wedge->keepLayout())
        emit sgRebuildAssetView(WorkflowType_PrinterQA);
    else
        WorkFlow::msgWarning(tr("The image is saved, but the wedge's layout couldn't be kept among the assets."));
    return true;
}

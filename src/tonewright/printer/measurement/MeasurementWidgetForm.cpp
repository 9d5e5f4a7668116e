/*
 * Picks the view that fits the chart's instrument, shows it as the page's content and relays its
 * signals. The factory translates the instrument into the one whose view serves it, and makes each
 * view once. Everything runs through onUpdateDeviceView, which hides the former view, adopts a new
 * one on first use and shows it. The slots for files call view() first, so that the choice is also
 * current while the page is hidden. There may be no view at all, so each use of it is preceded by
 * a test for null.
 */
#include "printer/measurement/MeasurementWidgetForm.h"

#include "binding/DeviceControllerConstants.h"
#include "printer/measurement/FeedraMeasurementView.h"
#include "printer/measurement/GantrelMeasurementView.h"
#include "printer/measurement/MeasurementModel.h"
#include "printer/measurement/PindleMeasurementView.h"
#include "printer/measurement/SondorGen2MeasurementView.h"
#include "printer/measurement/SondorMeasurementView.h"
#include "vocabulary/ActiveWorkflow.h"
#include "workflow/WorkspaceUtilities.h"

#include <QVBoxLayout>

using namespace CorvaneDevice;

namespace {

// Null while there is no such instrument.
template<class Controller>
const Controller* connected(const std::string& name) {
    // The cast gives null both for a missing controller and for one of another type. A controller
    // that is offline counts as missing too, and viewedDevice then goes by the chart alone.
    const auto* const controller = dynamic_cast<Controller*>(DeviceController::sharedDeviceControllerWithName(name));
    return controller && controller->currentStep() != Step_Offline ? controller : nullptr;
}

} // namespace

// --- Which view

// A second-generation instrument is handled as its predecessor when it has no ultraviolet lamp or the chart is of the
// former kind.
MeasurementDevice DeviceControllerFactory::viewedDevice(const TestChartInfo& chart) {
    switch (const MeasurementDevice device = chart.getMeasurementDevice()) {
    // A chart without an instrument gets this view at once; the connected instrument isn't asked.
    case MeasurementDevice_None:
        return MeasurementDevice_Sondor2;
    case MeasurementDevice_Sondor2: {
        const auto* const its = connected<SondorDeviceController>(DeviceControllerConstants::DeviceSondor);
        // With a second-generation instrument that supports dual scans and a chart that isn't
        // legacy, the view stays Sondor2. Set useLegacyTestChart, or take an instrument without
        // dual scan, and it becomes Sondor. With nothing connected it stays Sondor2 even for a
        // legacy chart.
        return its && its->isSondorGen2() && (chart.useLegacyTestChart || !its->supportDualScan())
                   ? MeasurementDevice_Sondor
                   : device;
    }
    case MeasurementDevice_Gantrel2: {
        const auto* const its = connected<GantrelDeviceController>(DeviceControllerConstants::DeviceGantrel);
        // The same rule as for Sondor2, with the Gantrel controller: only a connected instrument
        // can lead to the older view.
        return its && its->isGantrelGen2() && (chart.useLegacyTestChart || !its->supportDualScan())
                   ? MeasurementDevice_Gantrel
                   : device;
    }
    case MeasurementDevice_GantrelCompatibility:
        return MeasurementDevice_Gantrel;
    case MeasurementDevice_FeedraXL:
    // These share one view with the plain Feedra. As they are mapped before the lookup, they also
    // share one entry in the map.
    case MeasurementDevice_Feedra2:
    case MeasurementDevice_Feedra2XL:
        return MeasurementDevice_Feedra;
    default:
        return device;
    }
}

// Expects a device that has been through viewedDevice; the variants mapped there have no case here
// and would give null. The new view has no parent until adopt() puts it into the page's layout.
MeasurementViewBase* DeviceControllerFactory::createView(MeasurementDevice device) const {
    switch (device) {
    case MeasurementDevice_Sondor:
        return new SondorMeasurementView;
    case MeasurementDevice_Sondor2:
        return new SondorGen2MeasurementView;
    case MeasurementDevice_Gantrel:
        return new GantrelMeasurementView;
    case MeasurementDevice_Gantrel2:
        return new GantrelGen2MeasurementView;
    case MeasurementDevice_Feedra:
        return new FeedraMeasurementView(_printerChart);
    case MeasurementDevice_TrellanMeter:
        return new PindleMeasurementView;
    default:
        return nullptr;
    }
}

// The device is worked out anew on each call, so connecting an instrument can change the answer
// for the same chart.
MeasurementViewBase* DeviceControllerFactory::pageForSelectedDevice() {
    const MeasurementDevice device = viewedDevice(MeasurementModel::current().testChartInfo());
    // Tests for the key and not for the pointer, so a null view is remembered as well. Views stay
    // in the map, and coming back to an instrument finds its former view.
    if (!_views.contains(device))
        _views[device] = createView(device);
    return _views[device];
}

// --- The page

MeasurementWidgetForm::MeasurementWidgetForm(const TestChartInfo& printerChart)
    : _factory(printerChart) {
    setObjectName(QStringLiteral("MeasurementWidgetForm"));
    setStyleSheet(QStringLiteral("setuppage"));
    setMouseTracking(true);
    (new QVBoxLayout(this))->setContentsMargins(0, 0, 0, 0);
}

// To be called once for each view. A second call would connect everything again, and each signal
// would then arrive twice.
void MeasurementWidgetForm::adopt(MeasurementViewBase* view) {
    using View = MeasurementViewBase;
    using Page = MeasurementWidgetForm;
    connect(view, &View::sgWorkflowStepSetGreen, this, &Page::sgWorkflowStepSetGreen);
    connect(view, &View::sgRebuildAssetView, this, &Page::sgRebuildAssetView);
    connect(view, &View::sgEnableIterativeWorkflow, this, &Page::sgEnableIterativeWorkflow);
    connect(view, &View::sgMeasurementInProgress, this, &Page::sgMeasurementInProgress);
    connect(view, &View::sgEnableWorkflowButton, this, &Page::sgEnableWorkflowButton);
    connect(view, &View::sgShowPatchViewerPage, this, &Page::sgShowPatchViewerPage);
    connect(view, &View::sgMeasurementTaken, this, &Page::sgMeasurementTaken);
    connect(view, &View::sgReadingsChanged, this, &Page::sgReadingsChanged);
    connect(view, &View::sgMeasurementsStored, this, &Page::sgMeasurementsStored);
    connect(view, &View::sgStoredIn, this, &Page::sgStoredIn);
    // The one signal that is handled here and not passed on. It can make the page replace the very
    // view that sent it.
    connect(view, &View::sgUpdateDeviceView, this, &Page::onUpdateDeviceView);
    // Makes the page the parent of the view, which onUpdateDeviceView takes as the sign that it
    // has been adopted.
    layout()->addWidget(view);
}

void MeasurementWidgetForm::onUpdateDeviceView() {
    MeasurementViewBase* const chosen = _factory.pageForSelectedDevice();
    // The usual case, with nothing to do: the view is neither hidden nor shown again.
    if (chosen == _view)
        return;
    if (_view)
        _view->hide();
    // Null is stored too, so for an instrument without a view the page stays empty and the former
    // view isn't used by mistake.
    _view = chosen;
    if (!_view)
        return;
    if (_view->parent() != this)
        adopt(_view);
    _view->show();
}

// A hidden page skips onUpdateView, so its view may be that of a former chart and is chosen again
// here. While the page is visible, the present view is kept.
MeasurementViewBase* MeasurementWidgetForm::view() {
    if (!isVisible())
        onUpdateDeviceView();
    return _view;
}

bool MeasurementWidgetForm::isReadingSheet() const {
    return _view && _view->isReadingSheet();
}

// Only a view on screen may start listening. disconnectView has no such condition, because the
// view may have been hidden since it registered.
void MeasurementWidgetForm::connectView() {
    if (_view && _view->isVisible())
        _view->registerPrivateListeners();
}

void MeasurementWidgetForm::disconnectView() {
    if (_view)
        _view->unRegisterPrivateListeners();
}

// The chart may be for another instrument now.
void MeasurementWidgetForm::onUpdateView() {
    if (!isVisible())
        return;
    // Comes first, so that the update below reaches the view of the present chart.
    onUpdateDeviceView();
    if (_view)
        _view->onUpdateView();
}

// The workflow for brightened papers tells its pages by itself.
void MeasurementWidgetForm::onWorkflowLoaded() {
    const eWorkflowType type = ActiveWorkflow::type;
    // These two workflows have no printed chart to measure, so neither the model nor the view is
    // told.
    if (type == WorkflowType_DisplayProfile || type == WorkflowType_ProjectorProfile)
        return;
    if (type != WorkflowType_PrinterProfileOBC)
        MeasurementModel::current().notifyLoadWorkflow();
    if (_view)
        _view->goOnWithChart();
}

// --- Files

void MeasurementWidgetForm::onImportButtonPressed(eWorkflowStep step) {
    // The step is tested first, so a button pressed for another step makes no view. view() is
    // called for its effect on _view as well as for the test.
    if (step == WorkflowStep_Measurement && view())
        _view->onImportButtonPressed(step);
}

void MeasurementWidgetForm::onSaveButtonPressed(eWorkflowStep step) {
    if (step == WorkflowStep_Measurement && view())
        _view->onSaveButtonPressed(step);
}

void MeasurementWidgetForm::onMeasurementDropped(const QString& path) {
    if (view())
        _view->onMeasurementDropped(path);
}

void MeasurementWidgetForm::onMeasurementsDropped(const QStringList& paths) {
    if (view())
        _view->onMeasurementsDropped(paths);
}

void MeasurementWidgetForm::onProfileDropped(const QString& path) {
    if (view())
        _view->onProfileDropped(path);
}

void MeasurementWidgetForm::onLoadInMeasurementPage(const QString& path) {
    // The extension alone decides; whether the file is a valid profile is tested by the view.
    WorkspaceUtilities::hasProfileExtension(path) ? onProfileDropped(path) : onMeasurementDropped(path);
}

#include "moc_MeasurementWidgetForm.cpp"

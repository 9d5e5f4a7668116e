/*
 * Leads the user through the pages of a display measurement, one at a time. showPage() starts a
 * run, changePage() looks for the next step that is needed, and show() connects its page and
 * attaches the instrument. Each page answers with signals that lead back to changePage() or to
 * finish(), which cleans up and reports the result. The run's state is the list of steps, the
 * index in it and the page being shown; the conditions are asked again at every change, so what
 * one page finds out can add or drop later ones.
 */
#include "display/measurement/FullScreenStackedWidget.h"

#include "binding/DeviceControllerConstants.h"
#include "display/measurement/DisplayDeviceFactory.h"
#include "display/measurement/DisplayUtility.h"
#include "foundation/DeviceSettings.h"
#include "instruments/Lucern3DeviceController.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "workflow/WorkflowModel.h"

FullScreenStackedWidget::FullScreenStackedWidget(DisplayProfileOptionsInfo& options, DisplayDeviceFactory* factory,
                                                 QWidget* parent)
    : QWidget(parent)
    , _options(&options)
    , _factory(factory) {
    hide();
}

// For a given set of pages: every one is shown in order. The instrument's name is set each time a
// page is reached, so a changed default takes effect within the run.
FullScreenStackedWidget::FullScreenStackedWidget(const std::vector<DisplayStepView*>& pages) {
    for (DisplayStepView* const page : pages) {
        _steps.push_back({[page] {
            page->setInstrumentName(DeviceSettings::getInstance()->getInternalDefaultDisplayDeviceName());
            return page;
        }});
    }
}

// What surrounds the display is measured first, so that the instrument is laid on the screen only once.
std::vector<FullScreenStackedWidget::Step> FullScreenStackedWidget::steps() const {
    DisplayProfileOptionsInfo& options = *_options;
    DisplayDeviceFactory* const pages = _factory;
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const auto manual = [=](eManualPage kind) { return [=] { return pages->DisplayManualPage(kind); }; };
    const bool adjusts = !isProjectorWorkflow(type) && options._performPreCal;
    const bool adjustsContrast = adjusts && options._preCalContrast;
    // Asked when the step is reached, after the clip test page has had its turn. The flags above
    // it are copied and stay as they were when the run began.
    const auto isClipped = [=, &options] { return adjustsContrast && !options._clipTestResult; };
    const auto isUneven = [&options] { return options._uniformityCorrection != UniformityGrid_None; };
    // Kept from the start of the run, so that the second instruction page still comes if the
    // correction has been set to none in the meantime.
    const bool wasUneven = isUneven();

    return {
        {[=] { return pages->DisplayAmbientPage(); },
         [&options] { return options._flareCorrect || options._ambientSmartControl; }, true},
        {[=] { return pages->DisplayFlarePage(); }, [&options] { return options._flareCorrect; }, true},
        {[=] {
             return isProjectorWorkflow(type) ? pages->DisplayProjectorAngleFinderPage()
                                              : pages->DisplayInstructionPage();
         },
         [] { return true; }, true},
        {[=] { return pages->DisplayDDCPage(); }, // once, also for somebody who goes back and forth
         [&options] { return options._performDDC && !options._ddcCalibrationDone; }},
        {manual(ManualPage_ClipTest), [=] { return adjustsContrast; }},
        {manual(ManualPage_MaximumContrast), isClipped},
        {manual(ManualPage_Contrast), isClipped},
        {manual(ManualPage_WhitePoint),
         [=, &options] { return adjusts && options._preCalRgbGains && !options.isNativeWhitePoint(); }},
        // Last, since every other control changes the luminance as well.
        {manual(ManualPage_Brightness),
         [=, &options] { return adjusts && options._preCalBrightness && !options.isNativeLuminance(); }},
        // A monitor that evens out its screen is measured for that, and then as it has become.
        {[=] { return pages->DisplayMeasureTestPatchesPage(); }, isUneven},
        {[=] { return pages->DisplayUniformityPage(); }, isUneven},
        {[=] { return pages->DisplayUniformityCorrectionPage(); }, isUneven},
        {[=] { return pages->DisplayInstructionPage(); }, [=] { return wasUneven; }},
        {[=] { return pages->DisplayMeasureTestPatchesPage(); }},
    };
}

void FullScreenStackedWidget::showPage() {
    if (_page)
        return;
    if (_options)
        _steps = steps();
    // One before the first step, since changePage() moves before it looks.
    _current = -1;
    changePage(PageAction_Forward);
}

void FullScreenStackedWidget::changePage(ePageAction action) {
    const int direction = action == PageAction_Forward ? 1 : -1;
    const int end = int(_steps.size());
    // With no optional step needed, a run goes from -1 past 0 and 1 to step 2, the instructions,
    // and from there straight to 13, the last measurement. Going back from 2 ends at -1. The
    // bounds are tested before the list is accessed.
    do
        _current += direction;
    while (_current >= 0 && _current < end && !_steps[_current].isNeeded());

    // Past the end the run has succeeded; before the beginning the user has backed out of it.
    if (_current < 0 || _current == end)
        return finish(action == PageAction_Forward);
    DisplayStepView* const page = _steps[_current].page();
    leavePage();
    // Comes with every change to such a step, also backwards, so listeners may get it several
    // times in a run.
    if (!_steps[_current].isPreparation)
        emit sgPrepared();
    page->setLoss(_loss);
    show(page, action);
}

// Pages may want to go on while they are being shown. Their wishes wait for the event loop.
void FullScreenStackedWidget::show(DisplayStepView* page, ePageAction action) {
    _page = page;
    connect(
        page, &DisplayStepView::sgChangePage, this,
        [=, this](ePageAction wanted) {
            // A queued wish can still arrive after its page has been left. Without this test it
            // would move the run on from a page that never asked for it.
            if (_page == page)
                changePage(wanted);
        },
        Qt::QueuedConnection);
    connect(
        page, &DisplayStepView::sgStopped, this,
        [=, this] {
            if (_page == page)
                finish(false);
        },
        Qt::QueuedConnection);
    page->showPage(action);
    page->attachInstrument();
}

void FullScreenStackedWidget::leavePage() {
    if (!_page)
        return;
    // Disconnected first, so that nothing the page emits while it is being closed starts another
    // change.
    _page->disconnect(this);
    _page->detachInstrument();
    _page->hidePage();
    _page = nullptr;
}

// Every run ends here, whether completed, backed out of or stopped. The former curves come back
// only without success, and only if the run was made from options; the signals come last, when the
// page is gone and the instrument's light is set.
void FullScreenStackedWidget::finish(bool result) {
    leavePage();
    if (!result && _options)
        DisplayUtility::putBackProfile();
    const std::string instrument = DeviceSettings::getInstance()->getInternalDefaultDisplayDeviceName();
    // The cast relies on this comparison: the controller is looked up by the very name that was
    // tested.
    if (instrument == CorvaneDevice::DeviceControllerConstants::DeviceLucern3) {
        auto* const colorimeter = static_cast<CorvaneDevice::Lucern3DeviceController*>(
            CorvaneDevice::DeviceController::sharedDeviceControllerWithName(instrument));
        result ? colorimeter->setLEDMeasurementDone() : colorimeter->setLEDIdle();
    }
    emit sgMeasurementsDone(result);
    emit sgProcessComplete();
}

#include "moc_FullScreenStackedWidget.cpp"

/*
 * Builds the full-screen measuring pages on demand and hands out the same page again on later
 * requests. Each public method fetches its models from the model factory and passes them, with the
 * slot that keeps the page, to page(), which constructs the view only while that slot is empty.
 * All pages draw through one shared patch painter. The factory owns pages and painter, so the
 * plain pointers it returns are good only as long as it lives.
 */
#include "display/measurement/DisplayDeviceFactory.h"

#include "display/control/DisplayDDCPageView.h"
#include "display/control/UniformityCorrectionModel.h"
#include "display/control/UniformityCorrectionView.h"
#include "display/measurement/DisplayManualPageModels.h"
#include "display/measurement/DisplayManualPageView.h"
#include "display/measurement/DisplayMeasureTestPatchesModel.h"
#include "display/measurement/DisplayMeasureTestPatchesView.h"
#include "display/measurement/DisplaySetupPageModels.h"
#include "display/measurement/DisplaySetupPageViews.h"
#include "display/options/DisplayModelFactory.h"
#include "display/verification/DisplayUniformityPageView.h"
#include "foundation/Customization.h"
#include "foundation/DeviceSettings.h"
#include "foundation/Logger.h"
#include "widgets/ScreenPatchesPainter.h"

DisplayDeviceFactory::DisplayDeviceFactory(DisplayModelFactory* models)
    : _models(models)
    , _painter(ScreenPatchesPainter::factory(&Logger::display())) {}

// Defined here because the header only forward-declares ScreenPatchesPainter, and unique_ptr needs
// the complete type to delete it. Members go in reverse order of declaration, so the pages are
// destroyed before the painter they point to.
DisplayDeviceFactory::~DisplayDeviceFactory() = default;

template<class View, class... Models>
DisplayStepView* DisplayDeviceFactory::page(std::unique_ptr<DisplayStepView>& kept, Models... models) {
    // The models count only on the first call. Later calls still evaluate the arguments, but the
    // kept view stays with those it was built with.
    if (!kept)
        kept = std::make_unique<View>(models..., _painter.get());
    // Outside the condition on purpose: a page made earlier must also learn of an instrument
    // chosen since.
    kept->setInstrumentName(DeviceSettings::getInstance()->getInternalDefaultDisplayDeviceName());
    return kept.get();
}

DisplayStepView* DisplayDeviceFactory::DisplayInstructionPage() {
    return page<DisplayInstructionPageView>(_instruction, _models->createDisplayInstructionPageModel());
}

DisplayStepView* DisplayDeviceFactory::DisplayAmbientPage() {
    return page<DisplayAmbientPageView>(_ambient, _models->createDisplayAmbientPageModel(),
                                        _models->createDisplayInstructionPageModel());
}

DisplayStepView* DisplayDeviceFactory::DisplayFlarePage() {
    return page<DisplayFlarePageView>(_flare, _models->createDisplayFlarePageModel(),
                                      _models->createDisplayInstructionPageModel());
}

DisplayStepView* DisplayDeviceFactory::DisplayProjectorAngleFinderPage() {
    return page<Lucern3DisplayProjectorAngleFinderPageView>(_angleFinder, _models->createProjectorAngleFinder(),
                                                            _models->createDisplayInstructionPageModel());
}

// Each display has a controller of its own.
DisplayStepView* DisplayDeviceFactory::DisplayDDCPage() {
    DisplayDDCPageModel* const model = _models->createDisplayDDCPageModel();
    model->setDDCController(Customization::instance()->getDDCController());
    return page<DisplayDDCPageView>(_ddc, model);
}

DisplayStepView* DisplayDeviceFactory::DisplayMeasureTestPatchesPage() {
    return page<DisplayMeasureTestPatchesView>(_testPatches, _models->createDisplayMeasureTestPatchesModel());
}

DisplayStepView* DisplayDeviceFactory::DisplayUniformityPage() {
    // page() takes its models by value, so std::ref is needed to hand the view the grid itself and
    // not a copy.
    return page<DisplayUniformityPageView>(_uniformity,
                                           std::ref(_models->createUniformityCorrectionModel()->emptyGrid()));
}

DisplayStepView* DisplayDeviceFactory::DisplayUniformityCorrectionPage() {
    // The cast holds because DisplayMeasureTestPatchesPage() fills its slot with this view type
    // alone. The call also creates that page if nobody has asked for it yet.
    return page<UniformityCorrectionView>(_uniformityCorrection, _models->createUniformityCorrectionModel(),
                                          static_cast<DisplayMeasureTestPatchesView*>(DisplayMeasureTestPatchesPage()));
}

DisplayStepView* DisplayDeviceFactory::DisplayManualPage(eManualPage kind) {
    // Only the cases below reach this, so a kind outside the enum never indexes _manual and ends
    // in the null return.
    const auto make = [&](DisplayManualPageModel* model) { return page<DisplayManualPageView>(_manual[kind], model); };
    switch (kind) {
    case ManualPage_ClipTest:
        return make(_models->createDisplayContrastClipTestModel());
    case ManualPage_MaximumContrast:
        return make(_models->createDisplayMaxContrastModel());
    case ManualPage_Contrast:
        return make(_models->createDisplayMeasurePreCalContrastModel());
    case ManualPage_Brightness:
        return make(_models->createDisplayMeasurePreCalBrightnessModel());
    case ManualPage_WhitePoint:
        return make(_models->createDisplayWhitePointModel());
    }
    return nullptr;
}

#include "moc_DisplayDeviceFactory.cpp"

/*
 * Makes the models of the display pages over one set of options and one set of measurements, which
 * is how the pages come to share their data. Models for the main window are made anew on each call
 * and not remembered here. Those for full-screen pages go through single(), which makes one of
 * each type on first use and hands out the same one afterwards. Three helpers for the steps before
 * calibration belong to the factory and are lent to the models that need them.
 */
#include "display/options/DisplayModelFactory.h"

#include "display/control/DisplayDDCPageModel.h"
#include "display/control/UniformityCorrectionModel.h"
#include "display/measurement/DisplayManualPageModels.h"
#include "display/measurement/DisplayMeasureTestPatchesModel.h"
#include "display/measurement/DisplayMeasurementModel.h"
#include "display/measurement/DisplaySetupPageModels.h"
#include "display/measurement/DisplayWorkflowModel.h"
#include "display/measurement/PreCalModels.h"
#include "display/options/DisplayIccProfileModel.h"
#include "display/options/DisplayPatchSetModel.h"
#include "display/options/DisplayProfileOptionsModel.h"
#include "display/options/DisplayProfileSettingsModel.h"

// Keeps references, not copies: options and measurements have to outlive the factory.
DisplayModelFactory::DisplayModelFactory(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements)
    : _options(options)
    , _measurements(measurements)
    , _contrast(std::make_unique<PreCalConstrastModel>())
    , _brightness(std::make_unique<PreCalBrightnessModel>(options))
    , _whitePoint(std::make_unique<PreCalWhitePointModel>(options)) {}

// Defined here because deleting the helpers needs their complete types, which the includes above
// bring in.
DisplayModelFactory::~DisplayModelFactory() = default;

// --- Pages of the main window

DisplayProfileOptionsModel* DisplayModelFactory::createDisplayProfileOptionsModel() {
    // A second call gives a second, independent model; only the data behind it is shared.
    return new DisplayProfileOptionsModel(_options, _measurements);
}

DisplayProfileSettingsModel* DisplayModelFactory::createDisplayProfileSettingsModel() {
    return new DisplayProfileSettingsModel(_options);
}

DisplayPatchSetModel* DisplayModelFactory::createDisplayPatchSetModel() {
    return new DisplayPatchSetModel(_options, _measurements);
}

DisplayIccProfileModel* DisplayModelFactory::createDisplayIccProfileModel() {
    return new DisplayIccProfileModel(_options, _measurements);
}

DisplayMeasurementModel* DisplayModelFactory::createDisplayMeasurePatchesModel() {
    return new DisplayMeasurementModel(_options, _measurements);
}

DisplayWorkflowModel* DisplayModelFactory::createDisplayWorkflowModel(DisplayMeasurementModel* measurementModel) {
    // Works on the measurement model that the caller passes, so it has to be the one whose page is
    // in use.
    return new DisplayWorkflowModel(measurementModel, _options, _measurements);
}

// --- Full-screen pages

template<class Model, class... Arguments>
Model* DisplayModelFactory::single(Arguments&&... arguments) {
    // The address of the meta-object is the key, so each model class needs its own Q_OBJECT.
    // Without it a class would share the entry of its base, and the cast below would be wrong.
    // Being a reference, the new pointer lands in the table.
    QObject*& model = _pageModels[&Model::staticMetaObject];
    // The arguments count on the first call only; later ones are ignored. That does no harm here,
    // as the factory passes the same objects every time.
    if (!model)
        model = new Model(std::forward<Arguments>(arguments)...);
    return static_cast<Model*>(model);
}

DisplayInstructionPageModel* DisplayModelFactory::createDisplayInstructionPageModel() {
    return single<DisplayInstructionPageModel>(_options);
}

DisplayDDCPageModel* DisplayModelFactory::createDisplayDDCPageModel() {
    return single<DisplayDDCPageModel>(_options);
}

DisplayAmbientPageModel* DisplayModelFactory::createDisplayAmbientPageModel() {
    return single<DisplayAmbientPageModel>(_options);
}

DisplayFlarePageModel* DisplayModelFactory::createDisplayFlarePageModel() {
    return single<DisplayFlarePageModel>(_options, _measurements);
}

DisplayProjectorAngleFinderPageModel* DisplayModelFactory::createProjectorAngleFinder() {
    return single<DisplayProjectorAngleFinderPageModel>(_options);
}

UniformityCorrectionModel* DisplayModelFactory::createUniformityCorrectionModel() {
    return single<UniformityCorrectionModel>(_options, _measurements);
}

DisplayMeasureTestPatchesModel* DisplayModelFactory::createDisplayMeasureTestPatchesModel() {
    return single<DisplayMeasureTestPatchesModel>(_options, _measurements);
}

DisplayContrastClipTestModel* DisplayModelFactory::createDisplayContrastClipTestModel() {
    // The same helper goes to createDisplayMeasurePreCalContrastModel(), so clip test and contrast
    // measurement work on one state.
    return single<DisplayContrastClipTestModel>(_options, _contrast.get());
}

DisplayMaxContrastPageModel* DisplayModelFactory::createDisplayMaxContrastModel() {
    return single<DisplayMaxContrastPageModel>(_options);
}

DisplayMeasurePreCalContrastModel* DisplayModelFactory::createDisplayMeasurePreCalContrastModel() {
    return single<DisplayMeasurePreCalContrastModel>(_options, _contrast.get());
}

DisplayMeasurePreCalBrightnessModel* DisplayModelFactory::createDisplayMeasurePreCalBrightnessModel() {
    // A bare pointer to what the factory owns: the model mustn't use it once the factory is gone.
    // The same holds for the contrast and white point helpers.
    return single<DisplayMeasurePreCalBrightnessModel>(_options, _brightness.get());
}

DisplayWhitePointModel* DisplayModelFactory::createDisplayWhitePointModel() {
    return single<DisplayWhitePointModel>(_options, _whitePoint.get());
}

#include "moc_DisplayModelFactory.cpp"

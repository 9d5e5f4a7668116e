#pragma once

#include <QHash>
#include <QObject>

#include <memory>

class DisplayAmbientPageModel;
class DisplayContrastClipTestModel;
class DisplayDDCPageModel;
class DisplayFlarePageModel;
class DisplayIccProfileModel;
class DisplayInstructionPageModel;
class DisplayMaxContrastPageModel;
class DisplayMeasurementInfo;
class DisplayMeasurementModel;
class DisplayMeasurePreCalBrightnessModel;
class DisplayMeasurePreCalContrastModel;
class DisplayMeasureTestPatchesModel;
class DisplayPatchSetModel;
class DisplayProfileOptionsInfo;
class DisplayProfileOptionsModel;
class DisplayProfileSettingsModel;
class DisplayProjectorAngleFinderPageModel;
class DisplayWhitePointModel;
class DisplayWorkflowModel;
class PreCalBrightnessModel;
class PreCalConstrastModel;
class PreCalWhitePointModel;
class UniformityCorrectionModel;

// Makes the models of all display pages over the records that the display workflows share, so that every page reads and
// writes the same data.
class DisplayModelFactory : public QObject {
    Q_OBJECT

public:
    // The records must outlive the models.
    DisplayModelFactory(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements);
    ~DisplayModelFactory() override;

    DisplayProfileOptionsInfo& options() const { return _options; }

    // --- Pages of the main window. Each call makes a new model, which belongs to the caller.
    DisplayProfileOptionsModel* createDisplayProfileOptionsModel();
    DisplayProfileSettingsModel* createDisplayProfileSettingsModel();
    DisplayPatchSetModel* createDisplayPatchSetModel();
    DisplayIccProfileModel* createDisplayIccProfileModel();
    DisplayMeasurementModel* createDisplayMeasurePatchesModel();
    DisplayWorkflowModel* createDisplayWorkflowModel(DisplayMeasurementModel* measurementModel);

    // --- Full-screen pages. The first call makes the model, every later one answers the same. They stay until the
    // program ends, since the pages that hold them go after this factory.
    DisplayInstructionPageModel* createDisplayInstructionPageModel();
    DisplayDDCPageModel* createDisplayDDCPageModel();
    DisplayMaxContrastPageModel* createDisplayMaxContrastModel();
    DisplayContrastClipTestModel* createDisplayContrastClipTestModel();
    DisplayWhitePointModel* createDisplayWhitePointModel();
    DisplayMeasurePreCalBrightnessModel* createDisplayMeasurePreCalBrightnessModel();
    DisplayMeasurePreCalContrastModel* createDisplayMeasurePreCalContrastModel();
    DisplayMeasureTestPatchesModel* createDisplayMeasureTestPatchesModel();
    DisplayFlarePageModel* createDisplayFlarePageModel();
    DisplayAmbientPageModel* createDisplayAmbientPageModel();
    DisplayProjectorAngleFinderPageModel* createProjectorAngleFinder();
    UniformityCorrectionModel* createUniformityCorrectionModel();

private:
    // Made by the first call, answered by all.
    template<class Model, class... Arguments>
    Model* single(Arguments&&... arguments);

    DisplayProfileOptionsInfo& _options;
    DisplayMeasurementInfo& _measurements;
    const std::unique_ptr<PreCalConstrastModel> _contrast;
    const std::unique_ptr<PreCalBrightnessModel> _brightness;
    const std::unique_ptr<PreCalWhitePointModel> _whitePoint;
    QHash<const QMetaObject*, QObject*> _pageModels; // by their class
};

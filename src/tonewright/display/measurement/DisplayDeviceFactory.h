#pragma once

#include "display/measurement/DisplayStepView.h"

#include <QObject>

#include <memory>

class DisplayModelFactory;
class ScreenPatchesPainter;

// The steps of adjusting a monitor with its own controls, in their order.
enum eManualPage : int {
    ManualPage_ClipTest,
    ManualPage_MaximumContrast,
    ManualPage_Contrast,
    ManualPage_Brightness,
    ManualPage_WhitePoint,
};

// Makes each full-screen page when it is first asked for. Every call also tells the page which instrument is chosen
// now.
class DisplayDeviceFactory : public QObject {
    Q_OBJECT

public:
    explicit DisplayDeviceFactory(DisplayModelFactory* models);
    ~DisplayDeviceFactory() override;

    DisplayStepView* DisplayInstructionPage();
    DisplayStepView* DisplayAmbientPage();
    DisplayStepView* DisplayFlarePage();
    DisplayStepView* DisplayProjectorAngleFinderPage();
    DisplayStepView* DisplayDDCPage();
    DisplayStepView* DisplayManualPage(eManualPage kind);
    DisplayStepView* DisplayMeasureTestPatchesPage();
    DisplayStepView* DisplayUniformityPage(); // for a monitor that evens out its screen
    DisplayStepView* DisplayUniformityCorrectionPage();

private:
    template<class View, class... Models>
    DisplayStepView* page(std::unique_ptr<DisplayStepView>& kept, Models... models);

    DisplayModelFactory* const _models;
    const std::unique_ptr<ScreenPatchesPainter> _painter;
    std::unique_ptr<DisplayStepView> _instruction;
    std::unique_ptr<DisplayStepView> _ambient;
    std::unique_ptr<DisplayStepView> _flare;
    std::unique_ptr<DisplayStepView> _angleFinder;
    std::unique_ptr<DisplayStepView> _ddc;
    std::unique_ptr<DisplayStepView> _testPatches;
    std::unique_ptr<DisplayStepView> _uniformity;
    std::unique_ptr<DisplayStepView> _uniformityCorrection;
    std::unique_ptr<DisplayStepView> _manual[ManualPage_WhitePoint + 1];
};

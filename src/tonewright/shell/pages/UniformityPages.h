/*
 * Gathers the model, painter and views for measuring display evenness into one page group, which
 * owns them and also serves lower rooms as their UniformityColorSources for as long as it lives.
 */
#pragma once

#include "foundation/UpperRooms.h"
#include "shell/PageGroup.h"
#include "vocabulary/Provided.h"

class DisplayUniformityMeasurementView;
class DisplayUniformityModel;
class DisplayUniformityPageView;
class DisplayUniformityResultsView;
class DisplayUniformitySelectView;
class FullScreenStackedWidget;
class ScreenPatchesPainter;

// The pages that find out how even a display is.
class UniformityPages : public PageGroup, private UniformityColorSources {
public:
    explicit UniformityPages(const WindowParts& parts);
    // Must be defined where the forward-declared classes are complete, because the unique_ptr
    // members delete them there.
    ~UniformityPages() override;

    QList<StepPage> steps() const override;
    QList<WorkflowStart> workflows() const override;
    QList<Wire> wires(const WindowParts& parts) override;

private:
    UniformityColorSource* makeUniformityColorSource() const override;

    const std::unique_ptr<DisplayUniformityModel> _model;
    const std::unique_ptr<ScreenPatchesPainter> _painter;
    const std::unique_ptr<DisplayUniformityPageView> _gridPage;
    const std::unique_ptr<FullScreenStackedWidget> _run;
    const std::unique_ptr<DisplayUniformitySelectView> _selectView;
    const std::unique_ptr<DisplayUniformityMeasurementView> _measurementView;
    const std::unique_ptr<DisplayUniformityResultsView> _resultsView;
    // Declared last and so destroyed first: the provision is withdrawn before the views and the
    // model go.
    const Provision<UniformityColorSources> _colorSources{*this};
};

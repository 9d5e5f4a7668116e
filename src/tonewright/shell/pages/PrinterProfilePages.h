/*
 * Declares the page group that owns the models and views used between a measured printer chart and
 * the finished profile. The chart pages are held by reference and must outlive the group. Constant
 * unique pointers keep the same models and views for the group's whole life, so a connection made
 * to one of them never has to move to a replacement.
 */
#pragma once

#include "shell/PageGroup.h"
#include "workflow/PageModels.h"

class CreateProfileWorkflowModel;
class HoleySwatchModel;
class HoleySwatchView;
class LightingParametersModel;
class LightingParametersView;
class LinearizationModel;
class LinearizationView;
class OBCParametersModel;
class OBCParametersView;
class PrinterIccProfileModel;
class PrinterIccProfileView;
class PrinterPages;
class PrinterProfileSettingsModel;
class PrinterProfileSettingsView;
struct PrinterRecords;

// The pages that follow on a measured chart, up to the printer's profile and its proof, and the files of printer
// workflows. They go on from the group that makes and measures the chart.
class PrinterProfilePages : public QObject, public PageGroup {
public:
    PrinterProfilePages(const WindowParts& parts, PrinterPages& charts);
    // Has to be defined where the model and view classes are complete, since the unique pointers
    // below cannot delete types that are only forward declared.
    ~PrinterProfilePages() override;

    QList<StepPage> steps() const override;
    QList<WorkflowStart> workflows() const override;
    QList<Wire> wires(const WindowParts& parts) override;
    bool isBuilding() const override;
    Unsaved unsavedWork() const override;
    void forgetUnsavedWork() override;

    // Other groups call this too: TrellanPages does so after preparing the chart, and passes on
    // the type and colour space but not its initialize flag.
    void prepareProfile(eWorkflowType type, TestChartColorSpace space) const; // when a workflow begins

private:
    // Private, so that other code can build the group only from the window's parts and the chart
    // pages, without knowing of the records.
    PrinterProfilePages(const WindowParts& parts, PrinterPages& charts, const PrinterRecords& records);

    QList<Wire> feedbackWires(const WindowParts& parts) const;
    QList<Wire> fileWires(const WindowParts& parts) const;
    QList<Wire> pageWires(const WindowParts& parts);
    QList<Wire> measurementWires();

    void openProfile(const QString& path) const;
    void onStartIterativeProfileWithProfileName(const QString& path, eWorkflowType type);
    void onActiveIllumination(eIlluminationMode condition);
    void onOtherChart();
    void onPrinterWorkflowOpened();
    void onProfileLoaded();

    // Neither this pointer nor the reference after it owns anything.
    MainFrame* const _window;
    PrinterPages& _charts;

    // Views stand behind their models and so go before them.
    const std::unique_ptr<CreateProfileWorkflowModel> _workflowFiles;
    const std::unique_ptr<LinearizationModel> _linearizationModel;
    const std::unique_ptr<OBCParametersModel> _obcModel;
    const std::unique_ptr<LightingParametersModel> _lightingModel;
    const std::unique_ptr<PrinterProfileSettingsModel> _settingsModel;
    const std::unique_ptr<PrinterIccProfileModel> _profileModel;
    const std::unique_ptr<HoleySwatchModel> _proofModel;
    const std::unique_ptr<LinearizationView> _linearizationView;
    const std::unique_ptr<OBCParametersView> _obcView;
    const std::unique_ptr<LightingParametersView> _lightingView;
    const std::unique_ptr<PrinterProfileSettingsView> _settingsView;
    const std::unique_ptr<PrinterIccProfileView> _profileView;
    const std::unique_ptr<HoleySwatchView> _proofView;
    // The provisions come last, so they are destroyed first, while the models and views above
    // still exist.
    const Provision<OBCParametersModel> _forMeasuring;
    const Provision<PrinterWorkflowFiles> _forWorkflowFiles;
    const Provision<PrinterProfilePage> _forWorkflows;
};

/*
 * Declares the group that owns everything needed to profile a display or projector. The public
 * methods give the window its tables and answer whether a build is running or readings are
 * unsaved; the private ones each supply a part of wires(). The order of the members is part of the
 * design, as later ones hold pointers to earlier ones and are destroyed before them.
 */
#pragma once

#include "shell/PageGroup.h"
#include "shell/pages/SharedFile.h"
#include "shell/pages/UnsavedWork.h"
#include "workflow/PageModels.h"

class DisplayDeviceFactory;
class DisplayIccProfileModel;
class DisplayIccProfileView;
class DisplayMeasurementModel;
class DisplayMeasurementView;
class DisplayPatchSetModel;
class DisplayPatchSetView;
class DisplayProfileOptionsModel;
class DisplayProfileOptionsView;
class DisplayProfileSettingsModel;
class DisplayProfileSettingsView;
class DisplayWorkflowModel;
class FullScreenStackedWidget;
class QuitDisplayHandler;

// The pages that profile a display or a projector.
class DisplayPages : public PageGroup {
public:
    explicit DisplayPages(const WindowParts& parts);
    // Must stay out of line: the classes above are only declared here, and unique_ptr can't delete
    // an incomplete type.
    ~DisplayPages() override;

    QList<StepPage> steps() const override;
    QList<WorkflowStart> workflows() const override;
    QList<Wire> wires(const WindowParts& parts) override;
    bool isBuilding() const override;
    Unsaved unsavedWork() const override;
    void forgetUnsavedWork() override;

private:
    QList<Wire> feedbackWires(const WindowParts& parts) const;
    QList<Wire> fileWires(const WindowParts& parts) const;
    QList<Wire> pageWires() const;
    QList<Wire> unsavedWorkWires(const WindowParts& parts);

    // Views stand behind their models and so go before them.
    const std::unique_ptr<DisplayProfileOptionsModel> _optionsModel;
    const std::unique_ptr<DisplayProfileSettingsModel> _settingsModel;
    const std::unique_ptr<DisplayPatchSetModel> _patchSetModel;
    const std::unique_ptr<DisplayMeasurementModel> _measurementModel;
    const std::unique_ptr<DisplayIccProfileModel> _profileModel;
    const std::unique_ptr<DisplayWorkflowModel> _workflowModel;
    const std::unique_ptr<DisplayDeviceFactory> _fullScreenPages;
    // Takes a pointer to _fullScreenPages and is itself passed to _measurementView, so it belongs
    // between them.
    const std::unique_ptr<FullScreenStackedWidget> _run;
    const std::unique_ptr<DisplayProfileOptionsView> _optionsView;
    const std::unique_ptr<DisplayProfileSettingsView> _settingsView;
    const std::unique_ptr<DisplayPatchSetView> _patchSetView;
    const std::unique_ptr<DisplayMeasurementView> _measurementView;
    const std::unique_ptr<DisplayIccProfileView> _profileView;
    const std::unique_ptr<QuitDisplayHandler> _quitHandler;
    // Its handlers point at three of the views above.
    const SharedFile _wholeProfile;
    // Built from *_workflowModel, and the next one from *_profileView, so both must follow those
    // members.
    const Provision<DisplayWorkflowFiles> _files;
    const Provision<DisplayProfilePage> _profilePage;
    UnsavedWork _unsavedWork;
};

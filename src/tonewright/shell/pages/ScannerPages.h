/*
 * Declares the group of scanner pages, which is also the interface through which a scanner
 * workflow reports its beginning and end. The views last as long as the group, while the
 * workflow's model is only borrowed.
 */
#pragma once

#include "scanner/ScannerProfileWorkflow.h"
#include "shell/PageGroup.h"
#include "vocabulary/Provided.h"

class ImageViewerScene;
class ScannerIccProfileView;
class ScannerLoadTargetView;
class ScannerReferenceView;
class ScannerTargetView;

// The pages that profile a scanner.
class ScannerPages : public PageGroup, public ScannerWorkflowPages {
public:
    explicit ScannerPages(const WindowParts& parts);
    ~ScannerPages() override;

    QList<StepPage> steps() const override;
    QList<WorkflowStart> workflows() const override;
    QList<Wire> wires(const WindowParts& parts) override;
    bool isBuilding() const override;

    void workflowBegins(ScannerIccProfileModel& model) override;
    void workflowEnds(ScannerIccProfileModel& model) override;

private:
    // Views stand behind their models and so go before them.
    const std::unique_ptr<ImageViewerScene> _scene;
    // Stands in for a workflow's model so that the profile view has one from its construction on.
    const std::unique_ptr<ScannerIccProfileModel> _idleModel; // between workflows
    const std::unique_ptr<ScannerLoadTargetView> _loadTargetView;
    const std::unique_ptr<ScannerReferenceView> _referenceView;
    const std::unique_ptr<ScannerTargetView> _cropView;
    const std::unique_ptr<ScannerIccProfileView> _profileView;
    // Offers this object as ScannerWorkflowPages. Being declared last, it is destroyed before the
    // views that those calls use.
    const Provision<ScannerWorkflowPages> _provision{*this};
};

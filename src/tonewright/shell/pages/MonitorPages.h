#pragma once

#include "shell/PageGroup.h"

class AdvancedEditorView;
class LoadCalibrationView;

// The pages that work on a monitor of the edition firm without measuring it.
class MonitorPages : public PageGroup {
public:
    explicit MonitorPages(const WindowParts& parts);
    ~MonitorPages() override;

    QList<StepPage> steps() const override;
    QList<WorkflowStart> workflows() const override;
    QList<Wire> wires(const WindowParts& parts) override;

private:
    const std::unique_ptr<LoadCalibrationView> _loadView;
    const std::unique_ptr<AdvancedEditorView> _editorView;
};

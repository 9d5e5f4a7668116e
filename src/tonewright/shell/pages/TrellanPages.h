#pragma once

#include "shell/PageGroup.h"

class PindleTestChartView;
class PrinterPages;
class PrinterProfilePages;
class TrellanCalTestChartView;

// What only the printer maker's edition has: first pages of its own. All else in its workflows is the printer's pages.
class TrellanPages : public PageGroup {
public:
    TrellanPages(const WindowParts& parts, PrinterPages& charts, PrinterProfilePages& profiles);
    ~TrellanPages() override;

    QList<StepPage> steps() const override;
    QList<WorkflowStart> workflows() const override;
    QList<Wire> wires(const WindowParts& parts) override;

private:
    PrinterPages& _charts;
    PrinterProfilePages& _profiles;
    const std::unique_ptr<PindleTestChartView> _pindleView;
    const std::unique_ptr<TrellanCalTestChartView> _calibrationView;
};

#pragma once

#include "workflow/WorkFlow.h"

// Profiling, checking and evening out a display or a projector.
class DisplayWorkflow : public WorkFlow {
    Q_OBJECT

public:
    using WorkFlow::WorkFlow;

    void setEmissive(bool emissive) { _emissive = emissive; }
    bool getEmissive() const { return _emissive; }

private:
    bool _emissive = true;
};

// The monitor maker's.
class NorvikDisplayWorkflow : public DisplayWorkflow {
    Q_OBJECT

public:
    using DisplayWorkflow::DisplayWorkflow;
};

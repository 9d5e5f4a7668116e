#pragma once

#include "vocabulary/ColorTypes.h"
#include "vocabulary/WorkflowEnums.h"

// What the rooms below the workflow framework must know of the workflow at work. The framework alone writes it:
// WorkFlow the object type, WorkflowModel the other two.
struct ActiveWorkflow {
    static inline constinit eWorkflowType objectType = WorkflowType_Unknown; // of the WorkFlow object created last
    static inline constinit eWorkflowType type = WorkflowType_Unknown;       // as selected last
    static inline constinit TestChartColorSpace colorSpace = TestChartColorSpace_Unset;
};

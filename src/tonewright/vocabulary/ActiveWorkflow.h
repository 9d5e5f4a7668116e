#pragma once

#include "vocabulary/ColorTypes.h"
#include "vocabulary/WorkflowEnums.h"

// What the rooms below the workflow framework must know of the workflow at work. The framework alone says it: WorkFlow
// the object type, WorkflowModel the other two. Other rooms ask it to, by WorkflowModel::setWorkflowType().
class ActiveWorkflow {
    friend class WorkFlow;
    friend class WorkflowModel;
    friend struct TestedWorkflow; // as tests/support has it

    static inline constinit eWorkflowType _objectType = WorkflowType_Unknown;
    static inline constinit eWorkflowType _type = WorkflowType_Unknown;
    static inline constinit TestChartColorSpace _colorSpace = TestChartColorSpace_Unset;

public:
    static constexpr const eWorkflowType& objectType = _objectType; // of the WorkFlow object created last
    static constexpr const eWorkflowType& type = _type;             // as selected last
    static constexpr const TestChartColorSpace& colorSpace = _colorSpace;
};

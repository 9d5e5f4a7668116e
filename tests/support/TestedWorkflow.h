#pragma once

#include "vocabulary/ActiveWorkflow.h"

// Says which workflow is at work where there is no framework to do so.
struct TestedWorkflow {
    static constexpr eWorkflowType& objectType = ActiveWorkflow::_objectType;
    static constexpr eWorkflowType& type = ActiveWorkflow::_type;
    static constexpr TestChartColorSpace& colorSpace = ActiveWorkflow::_colorSpace;
};

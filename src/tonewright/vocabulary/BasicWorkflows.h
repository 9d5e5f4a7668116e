#pragma once

#include "vocabulary/WorkflowEnums.h"

// Those with the two charts of the compact instrument.
constexpr bool isPindleWorkflow(eWorkflowType type) {
    return type == WorkflowType_PindlePrinter || type == WorkflowType_PindlePostScriptPrinter;
}

// Printer profiling that asks for little more than the printer: the basic workflow, and the printer maker's own.
constexpr bool isBasicPrinterWorkflow(eWorkflowType type) {
    return type == WorkflowType_PrinterProfileEasy || type == WorkflowType_TrellanCalibration || isPindleWorkflow(type);
}

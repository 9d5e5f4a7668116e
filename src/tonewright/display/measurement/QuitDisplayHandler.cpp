/*
 * When the program quits, stops keeping the computer awake and leaves the workflow, provided that
 * it is one of the display or projector workflows.
 */
#include "display/measurement/QuitDisplayHandler.h"

#include "desktop/Utilities.h"
#include "display/measurement/DisplayUtility.h"
#include "workflow/WorkflowModel.h"

void QuitDisplayHandler::aboutToQuit() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    // Relies on the enumeration keeping these types next to each other.
    if (type < WorkflowType_DisplayProfile || type > WorkflowType_ProjectorProfileEasy)
        return;
    Utilities::getInstance()->keepAwake(false);
    DisplayUtility::leaveWorkflow();
}

#include "moc_QuitDisplayHandler.cpp"

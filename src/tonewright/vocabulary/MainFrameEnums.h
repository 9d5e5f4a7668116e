#pragma once

// The two buttons of the status bar that pages may enable and disable.
enum eWorkflowButton : int {
    WorkflowButton_Load = 1,
    WorkflowButton_Save = 2,
};

// The two profiles that a device link joins.
enum eLinkInput : int {
    LinkInput_Source = 0,
    LinkInput_Destination = 1,
};

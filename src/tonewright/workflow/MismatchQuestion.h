#pragma once

#include "workflow/WorkFlow.h"

// Whether the user is asked what to do about measurement conditions that don't match, as long as this lives. Nobody is
// asked about what they have just chosen.
class MismatchQuestion {
public:
    explicit MismatchQuestion(bool isAsked = false) { use(isAsked); }
    ~MismatchQuestion() { use(true); }
    Q_DISABLE_COPY_MOVE(MismatchQuestion)

private:
    static void use(bool isAsked) { WorkFlow::getInstance()->useDialog(WorkflowDialogType_ResolveMismatch, isAsked); }
};

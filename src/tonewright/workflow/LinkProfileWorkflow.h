#pragma once

#include "workflow/WorkFlow.h"

// Makes a profile that leads from one printing condition straight to another. Its settings and its build come with the
// device-link pages.
class LinkProfileWorkflow : public WorkFlow {
    Q_OBJECT

public:
    using WorkFlow::WorkFlow;
};

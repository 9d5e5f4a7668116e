/*
 * Registers a global test environment during static initialization; its bridge builds workflows
 * through WorkFlow::make and releases the pointer to the caller.
 */
#include "support/ApplicationSetup.h"
#include "workflow/WorkFlow.h"

#include <QApplication>
#include <QFile>
#include <gtest/gtest.h>

namespace {

struct Bridge : PlainRooms {
    WorkFlow* makeWorkFlow(WorkflowClass which, eWorkflowType type) const override {
        return WorkFlow::make(which, type).release();
    }
};

const auto* const program = testing::AddGlobalTestEnvironment(new ApplicationSetup<Bridge>);

} // namespace

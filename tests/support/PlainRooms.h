#pragma once

#include "foundation/UpperRooms.h"

// For programs made of lower rooms: no displays, and nothing to hand out. A test overrides what it needs.
struct PlainRooms : UpperRooms {
    QList<DisplayInfo> displays() const override { return {}; }
    int currentDisplayIndex() const override { return -1; }
    DisplayInfo selectedDisplay() const override { return {}; }
    WorkFlow* makeWorkFlow(WorkflowClass, eWorkflowType) const override { return nullptr; }
    DeviceMatrixSelector* makeMatrixSelector() const override { return nullptr; }
    DeviceMatrixSelector* makeRGPhosphorMatrixSelector() const override { return nullptr; }
    bool isSondorGen2InNormalMode() const override { return false; }

    const Provision<UpperRooms> provision{*this};
};

#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QList>
#include <QString>

#include <functional>
#include <optional>

// A kind of files as the asset tree lists it.
struct AssetCategory {
    QString text;
    std::function<QStringList()> files; // their paths
    const char* picture;
    eWorkflowStep step = WorkflowStep_Unknown; // by which the settings remember whether it is unfolded
    QString hint = {};                         // of the files; empty: how to load them

    // What the workflow can use; nothing for workflows that leave the tree as it is.
    static std::optional<QList<AssetCategory>> of(eWorkflowType type);
};

#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QList>
#include <QStringList>
#include <optional>

class AssetTreeView;

// A page that takes files, and what the navigator shows while it does.
struct AssetPage {
    enum Several { First, None, Together }; // what becomes of several measurements

    QStringList kinds;          // as AssetKind::suffixOf() names them
    QList<eWorkflowStep> steps; // get new data
    void (AssetTreeView::*load)(const QString& path);
    Several several = First;
    bool announcesAlways = false; // after loading, and for files of other kinds, too
};

// An entry of the asset tree's menu. The key does the same, with Alt.
struct AssetAction {
    const char* text; // marked with QT_TRANSLATE_NOOP("AssetTreeView", ...)
    Qt::Key key;
    QList<const AssetPage*> pages; // the first that takes the file gets it

    using List = QList<const AssetAction*>;

    // What a workflow can do with these files; nothing at all when they are of no use in it, not even as files.
    static std::optional<List> offered(eWorkflowType type, const QStringList& paths);
    static const AssetAction* withKey(eWorkflowType type, int key); // null for other keys
};

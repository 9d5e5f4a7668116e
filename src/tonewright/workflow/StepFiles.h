#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QList>
#include <QStringList>

// Which step takes which files. By this table steps light up for a file that is dragged and take it when it is dropped,
// a double click finds its page, and the asset browser has its menu and keys.
struct StepFiles {
    QList<eWorkflowType> types; // none: all that have the step
    eWorkflowStep step;         // displays' steps stand for projectors', too
    QStringList kinds;          // as kindOf() names them
    const char* text = nullptr; // in the menu, marked with QT_TRANSLATE_NOOP("AssetTreeView", ...); none: not there
    Qt::Key key = Qt::Key(0);   // does the same, with Alt
    bool isForSeveral = false;  // then the menu has nothing else; one file alone has no such entry

    static const QList<StepFiles>& all();
    // In small letters without a dot; "icc" for all profiles.
    static QString suffixOf(const QString& path);
    // The suffix, but some workflows tell files of one suffix apart.
    static QString kindOf(eWorkflowType type, const QString& path);
    static QList<StepFiles> uses(eWorkflowType type, const QString& path);   // of such a file in a workflow
    static eWorkflowStep meantStep(eWorkflowType type, const QString& path); // the last one in the menu
    static bool takes(eWorkflowType type, eWorkflowStep step, const QString& path);
};

// The files that whole workflows are kept in. Every step of the workflow takes them.
struct WorkflowFiles {
    QList<eWorkflowType> types;
    const char* suffix;
    const char* filter; // of file dialogs, marked with QT_TRANSLATE_NOOP("MainFrame", ...); %1 stands for the suffix
    const char* text;   // in the asset browser's menu, marked like the others
    eWorkflowStep lastStep;
    QString (*folder)();

    static const WorkflowFiles* of(eWorkflowType type); // null for workflows without any
    static bool areOf(eWorkflowType type, const QString& path);
};

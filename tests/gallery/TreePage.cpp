#include "Pages.h"

#include <QHBoxLayout>
#include <QIcon>
#include <QTreeWidget>

// The lists of files beside the pages: assets on a light ground, saved workflows on a dark one.
QWidget* treesPage() {
    auto* page = new QWidget;
    auto* row = new QHBoxLayout(page);
    for (const char* name : {"_assetTreeView", "workflowAssetTreeView"}) {
        auto* tree = new QTreeWidget;
        tree->setObjectName(QLatin1String(name));
        tree->setFixedSize(240, 80); // too low for all entries
        tree->setHeaderHidden(true);
        for (const char* text : {"Display Settings", "Measurements", "ICC Profiles"}) {
            auto* folder = new QTreeWidgetItem(tree, {QLatin1String(text)});
            folder->setIcon(0, QIcon(QStringLiteral(":/Display-icon-16x16.png")));
            auto* inner = new QTreeWidgetItem(folder, {QStringLiteral("Studio")});
            new QTreeWidgetItem(inner, {QStringLiteral("ProView 241")});
        }
        tree->topLevelItem(1)->setExpanded(true);
        tree->topLevelItem(1)->child(0)->setExpanded(true);
        tree->setCurrentItem(tree->topLevelItem(0));
        row->addWidget(tree);
    }
    return page;
}

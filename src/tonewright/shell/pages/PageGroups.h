#pragma once

#include "shell/PageGroup.h"

#include <memory>
#include <typeinfo>
#include <vector>

// Makes each group of pages when a workflow first needs it. What they bring is in the order of the table in
// PageGroups.cpp, whenever each was made.
class PageGroups {
public:
    explicit PageGroups(const WindowParts& parts);
    ~PageGroups();
    Q_DISABLE_COPY_MOVE(PageGroups)

    static bool hasPagesFor(eWorkflowType type); // made or not

    bool make(eWorkflowType type); // those that the workflow needs; whether one was missing

    // For a group that goes on from the pages of another.
    template<class Group>
    Group& the() {
        return static_cast<Group&>(the(typeid(Group)));
    }

    std::vector<PageGroup*> made() const;
    QList<StepPage> steps() const;
    QList<WorkflowStart> workflows() const;
    QList<Wire> wires() const;

private:
    PageGroup& the(const std::type_info& name);
    template<class Row>
    QList<Row> rows(QList<Row> (PageGroup::*table)() const) const;

    const WindowParts _parts;
    std::vector<std::unique_ptr<PageGroup>> _groups; // one for each row of the table; null: not made yet
};

/*
 * Keeps one table of page groups with the workflows that need each, makes a group when it is first
 * asked for, and gathers the steps, workflow starts and wires of those made. A group's place in
 * _groups is the index of its row in kinds(), so the two must stay parallel. make() walks the
 * table for a workflow and calls the(), which may call itself again for the groups that a new one
 * builds on.
 */
#include "shell/pages/PageGroups.h"

#include "shell/pages/AnalysisPages.h"
#include "shell/pages/DisplayPages.h"
#include "shell/pages/DisplayQAPages.h"
#include "shell/pages/LinkPages.h"
#include "shell/pages/MonitorPages.h"
#include "shell/pages/PrinterPages.h"
#include "shell/pages/PrinterProfilePages.h"
#include "shell/pages/PrinterQualityPages.h"
#include "shell/pages/ScannerPages.h"
#include "shell/pages/TrellanPages.h"
#include "shell/pages/UniformityPages.h"

#include <QBoxLayout>

#include <algorithm>

namespace {

// In pixels. A strut in a horizontal layout sets a least height, so the page can't be squeezed
// below this.
constexpr int LowestPage = 360;

// The reference to the type_info may be kept, as such objects last until the program ends. The
// maker is a plain function pointer, so the lambda that fills it can't capture anything.
struct Kind {
    const std::type_info& name;
    QList<eWorkflowType> types; // the workflows that need such a group
    std::unique_ptr<PageGroup> (*make)(const WindowParts& parts, PageGroups& groups);
};

// Of a group that is made with the ones it goes on from.
template<class Group, class... Others>
Kind kind(const QList<eWorkflowType>& types) {
    // The groups it goes on from are made, or found, before the constructor runs and passed in the
    // order of the template arguments. For TrellanPages, the<PrinterProfilePages>() in turn asks
    // for PrinterPages, which is made just once. Rows mustn't depend on each other in a circle, or
    // this would never end.
    return {typeid(Group), types, [](const WindowParts& parts, PageGroups& groups) -> std::unique_ptr<PageGroup> {
                return std::make_unique<Group>(parts, groups.the<Others>()...);
            }};
}

// Every group has its row here. Where rows of several fit a step, or several hear the same signal, the upper
// group is first.
const std::vector<Kind>& kinds() {
    using Types = QList<eWorkflowType>;
    const Types printerMakers{WorkflowType_TrellanCalibration, WorkflowType_PindlePostScriptPrinter,
                              WorkflowType_PindlePrinter};
    const Types printerProfiles{WorkflowType_PrinterProfileEasy, WorkflowType_PrinterProfilePro,
                                WorkflowType_PrinterProfileOptimization, WorkflowType_PrinterProfileOBC,
                                WorkflowType_PrinterProfileLinearization};
    // That makes 3 + 5 + 1 = 9 workflows; the row of PrinterPages adds 3 for 12, that of
    // PrinterProfilePages 2 for 11.
    const Types printerFiles = printerMakers + printerProfiles + Types{WorkflowType_PrinterQA}; // the last row has them
    // Built at the first call and constant from then on, since row indexes are used to find
    // groups. A workflow may stand in several rows: WorkflowType_PrinterQA is in four.
    static const std::vector<Kind> all{
        kind<TrellanPages, PrinterPages, PrinterProfilePages>(printerMakers),
        kind<PrinterQualityPages, PrinterPages, AnalysisPages>({WorkflowType_PrinterQA}),
        kind<AnalysisPages>(
            {WorkflowType_DataAnalysis, WorkflowType_DisplayQA, WorkflowType_ProjectorQA, WorkflowType_PrinterQA}),
        kind<DisplayPages>({WorkflowType_DisplayProfile, WorkflowType_ProjectorProfile, WorkflowType_DisplayProfileEasy,
                            WorkflowType_ProjectorProfileEasy}),
        kind<DisplayQAPages, AnalysisPages>({WorkflowType_DisplayQA, WorkflowType_ProjectorQA}),
        kind<UniformityPages>({WorkflowType_DisplayUniformity}),
        kind<MonitorPages>({WorkflowType_LoadCalibration, WorkflowType_AdvancedEditor}),
        kind<LinkPages>({WorkflowType_DeviceLinkProfile}),
        kind<ScannerPages>({WorkflowType_ScannerProfile, WorkflowType_ScannerProfileSecond}),
        kind<PrinterPages>(printerFiles + Types{WorkflowType_MeasureChart, WorkflowType_MeasureReferenceChart,
                                                WorkflowType_PatchSetEditor}),
        kind<PrinterProfilePages, PrinterPages>(printerFiles +
                                                Types{WorkflowType_SwatchbayProof, WorkflowType_LightingTool}),
    };
    return all;
}

} // namespace

PageGroups::PageGroups(const WindowParts& parts)
    : _parts(parts)
    , _groups(kinds().size()) {}

PageGroups::~PageGroups() = default;

bool PageGroups::hasPagesFor(eWorkflowType type) {
    return std::ranges::any_of(kinds(), [type](const Kind& kind) { return kind.types.contains(type); });
}

bool PageGroups::make(eWorkflowType type) {
    // Groups are counted because the() may also make others that the new one depends on. For
    // WorkflowType_PrinterProfilePro in a fresh window the count goes from 0 to 2, hence true; a
    // second call finds both and gives false.
    const size_t before = made().size();
    for (const Kind& kind : kinds()) {
        if (kind.types.contains(type))
            the(kind.name);
    }
    return made().size() > before;
}

PageGroup& PageGroups::the(const std::type_info& name) {
    const auto kind = std::ranges::find_if(kinds(), [&](const Kind& its) { return its.name == name; });
    // A type without a row gives an index equal to the size, and at() throws. The reference stays
    // valid while the maker below calls the() again, because the vector is never resized.
    std::unique_ptr<PageGroup>& group = _groups.at(size_t(kind - kinds().begin()));
    if (!group) {
        // The slot is filled only when the maker returns, so whatever the maker asks for must not
        // ask for this group again. The struts are added once, at this moment; pages whose layout
        // isn't a QHBoxLayout are left as they are.
        group = kind->make(_parts, *this);
        // In a low window the page scrolls, or its picture would shrink to nothing beside the settings.
        for (const StepPage& step : group->steps())
            if (auto* const row = qobject_cast<QHBoxLayout*>(step.page->layout()))
                row->addStrut(LowestPage);
    }
    return *group;
}

std::vector<PageGroup*> PageGroups::made() const {
    std::vector<PageGroup*> groups;
    for (const auto& group : _groups) {
        if (group)
            groups.push_back(group.get());
    }
    return groups;
}

// --- What they bring

// A row that names no workflows is for those of its group.
template<class Row>
QList<Row> PageGroups::rows(QList<Row> (PageGroup::*table)() const) const {
    QList<Row> all;
    for (size_t i = 0; i < _groups.size(); ++i) {
        for (Row& row : _groups[i] ? (_groups[i].get()->*table)() : QList<Row>()) {
            // The types are written into a copy of the group's row. The steps of MonitorPages name
            // none, for example, and so get both of its workflows.
            if (row.types.isEmpty())
                row.types = kinds()[i].types;
            all += row;
        }
    }
    return all;
}

QList<StepPage> PageGroups::steps() const {
    return rows(&PageGroup::steps);
}

QList<WorkflowStart> PageGroups::workflows() const {
    return rows(&PageGroup::workflows);
}

QList<Wire> PageGroups::wires() const {
    // Covers every group made so far, not just the latest, so a second call repeats the wires of
    // the first.
    QList<Wire> all;
    for (PageGroup* const group : made())
        all += group->wires(_parts);
    return all;
}

#include "shell/PageGroup.h"

#include "shell/pages/DisplayPages.h"
#include "shell/pages/LinkPages.h"
#include "shell/pages/MonitorPages.h"
#include "shell/pages/PrinterPages.h"

// Every group of pages has its line here, in the order in which they are made and wired.
std::vector<std::unique_ptr<PageGroup>> makePageGroups(const WindowParts& parts) {
    std::vector<std::unique_ptr<PageGroup>> groups;
    groups.push_back(std::make_unique<DisplayPages>(parts));
    groups.push_back(std::make_unique<MonitorPages>());
    groups.push_back(std::make_unique<LinkPages>());
    groups.push_back(std::make_unique<PrinterPages>(parts));
    return groups;
}

#include "shell/PageGroup.h"

#include "foundation/Customization.h"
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

// Every group of pages has its line here, in the order in which they are made and wired.
std::vector<std::unique_ptr<PageGroup>> makePageGroups(const WindowParts& parts) {
    std::vector<std::unique_ptr<PageGroup>> groups;
    groups.push_back(std::make_unique<AnalysisPages>(parts));
    DataAnalysisView& report = static_cast<AnalysisPages&>(*groups.back()).qaReport();
    groups.push_back(std::make_unique<DisplayPages>(parts));
    groups.push_back(std::make_unique<DisplayQAPages>(parts, report));
    groups.push_back(std::make_unique<UniformityPages>());
    groups.push_back(std::make_unique<MonitorPages>());
    groups.push_back(std::make_unique<LinkPages>());
    groups.push_back(std::make_unique<ScannerPages>());
    auto charts = std::make_unique<PrinterPages>(parts);
    auto profiles = std::make_unique<PrinterProfilePages>(parts, *charts);
    // First, since its rows take the place of the printer's own.
    groups.insert(groups.begin(), std::make_unique<PrinterQualityPages>(parts, *charts, report));
    if (Customization::isTrellan())
        groups.insert(groups.begin(), std::make_unique<TrellanPages>(*charts, *profiles));
    groups.push_back(std::move(charts));
    groups.push_back(std::move(profiles));
    return groups;
}

#pragma once

#include "core/Handle.h"

#include <refrax/system.h>

#include <string>
#include <string_view>
#include <vector>

struct PrintQueue {
    std::string name;
    std::string model;   // of the driver
    std::string address; // a URI
    std::string driver;  // its description file (PPD); empty when there is none

    std::string host() const; // empty for local printers
    bool takesInks() const;
    bool takesPostScript() const;
};

// What the print system knows; nothing when there is no print system.
std::vector<PrintQueue> installedPrintQueues();

struct _YKPrinterFinderHandle : Handle<_YKPrinterFinderHandle> {
    explicit _YKPrinterFinderHandle(std::vector<PrintQueue> queues)
        : queues(std::move(queues)) {}
    const PrintQueue& named(const _YKUniString* name) const; // fails with a status when there is none

    const std::vector<PrintQueue> queues;
};

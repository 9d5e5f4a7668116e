#pragma once

#include <cstdint>

// Tells the user about new versions of the program. It only reads the feed and opens the page of a new version in the
// browser; nothing is downloaded or installed.
//
// The feed is an RSS document. Each of its items has a version ("1.2.3") and a link to the page with that version.

struct DuskvaneParameters {
    std::uint32_t size = sizeof(DuskvaneParameters);
    const char* feedAddress = nullptr; // https only; copied
    std::uint32_t reserved[7] = {};
};

#pragma GCC visibility push(default)
extern "C" {

// 0 when the feed can be used; may be called again, for another feed.
std::int32_t DuskvaneInitialize(const DuskvaneParameters* parameters);

// Returns at once; the user hears of the outcome later. One who asked for the check also hears that there is nothing
// new, or why nobody knows. False while another check runs, which then tells him, or without a feed.
bool DuskvaneCheckForUpdates(bool askedByUser);
}
#pragma GCC visibility pop

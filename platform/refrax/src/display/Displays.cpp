/*
 * Lists the connected displays, gives them names and numbers that stay, and answers questions
 * about them. Each listing asks the window system anew and runs in a fixed order: describe,
 * recognise, number, then let monitors be played. The numbers come from a list shared by all
 * calls, so an id holds from one listing to the next, while the objects are made afresh. Handles
 * from YKGetDisplayList belong to the caller until YKDisplayInfoListRelease.
 */
#include "display/Displays.h"

#include "core/Colour.h"
#include "core/Guard.h"
#include "display/Identity.h"
#include "display/Places.h"
#include "display/TablesAside.h"
#include "system/StandIn.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdio>
#include <mutex>

namespace {

// Only letters, digits, "-" and "_", since files bear this name.
std::string plainName(std::string name) {
    // The cast matters: std::isalnum is undefined for negative values, which a plain char can
    // have. "HDMI 1" becomes "HDMI_1".
    for (char& letter : name)
        if (!std::isalnum(static_cast<unsigned char>(letter)) && letter != '-' && letter != '_')
            letter = '_';
    return name;
}

std::string unit(const Edid& edid, const std::string& connector) {
    if (edid.manufacturer.empty())
        return connector;
    // Room for four hexadecimal digits and the final zero: product 0x1A2 becomes "01A2".
    char product[5];
    std::snprintf(product, sizeof product, "%04X", edid.product);
    return plainName(edid.manufacturer + "-" + product + "-" + (edid.serialNumber.empty() ? "0" : edid.serialNumber));
}

Ref<_YKDisplayInfo> describe(const Output& output) {
    const Edid edid = Edid::parse(output.edid);
    auto display = Ref<_YKDisplayInfo>::adopt(new _YKDisplayInfo);
    display->name = edid.name;
    display->manufacturer = edid.manufacturer;
    display->serialNumber = edid.serialNumber.empty() ? "0" : edid.serialNumber;
    display->frequency = int(std::lround(output.refreshRate));
    // In the order in which YKGet_mmod_TagInfo hands them out. Year and week share one number:
    // week 7 of 2019 is 201907.
    display->identity = {edid.manufacturerCode, edid.product, int(edid.serial), edid.year * 100 + edid.week};
    display->output = output;
    return display;
}

// A display that is new gets the next number; so the first ones have 0, 1, 2 and so on, beginning with the primary one.
void giveNumbers(const std::vector<Ref<_YKDisplayInfo>>& displays) {
    static std::mutex mutex;
    // Search and addition must happen under one lock, or two threads could give the same number to
    // different displays.
    const std::lock_guard lock(mutex);
    std::vector<std::string>& numbered = WindowSystem::current().numbered;
    for (const auto& display : displays) {
        const auto place = std::ranges::find(numbered, display->hardwareId);
        // For a new name the search ends behind the list, so its number is the present length:
        // with two names known it gets 2 and is then added. Nothing is removed here, so a display
        // that comes back finds its old number.
        display->id = int(place - numbered.begin());
        if (place == numbered.end())
            numbered.push_back(display->hardwareId);
    }
}

// What is connected but off is no display; yet it tells who the others aren't.
void findIdentities(std::vector<Ref<_YKDisplayInfo>>& displays) {
    std::vector<Identity> identities;
    for (const auto& display : displays) {
        const std::string& connector = display->output.connector;
        const std::string socket = plainName(connector.empty() ? "Screen" : connector);
        identities.push_back({unit(Edid::parse(display->output.edid), socket), socket, {}});
    }
    // Identities and displays go by the same index. Names must be copied back before the displays
    // that are off are erased, as that shifts the indices.
    recognise(identities);
    for (std::size_t i = 0; i < displays.size(); ++i)
        displays[i]->hardwareId = identities[i].hardwareId;
    std::erase_if(displays, [](const auto& display) { return !display->output.isOn; });
    // The first one left counts as primary, which relies on the outputs having been sorted with
    // the primary one in front. If that one is off, the next takes its place.
    for (std::size_t i = 0; i < displays.size(); ++i) {
        displays[i]->position = int(i);
        displays[i]->primary = i == 0;
    }
}

auto withId(const std::vector<Ref<_YKDisplayInfo>>& displays, int id) {
    return std::ranges::find(displays, id, [](const auto& display) { return display->id; });
}

std::vector<refrax::PlayedMonitor> playedMonitors() {
    return standIn() ? standIn()->monitors() : std::vector<refrax::PlayedMonitor>();
}

// Screens that play a monitor take on its identity.
void playMonitors(const std::vector<Ref<_YKDisplayInfo>>& displays) {
    for (const refrax::PlayedMonitor& monitor : playedMonitors()) {
        const auto place = withId(displays, monitor.screen);
        // Once a screen plays a monitor it is marked, so of several monitors for one screen the
        // first wins. A monitor for a screen that isn't there is passed over.
        if (place == displays.end() || (*place)->simulated)
            continue;
        _YKDisplayInfo& display = **place;
        display.name = monitor.name;
        display.manufacturer = monitor.manufacturer;
        display.serialNumber = monitor.serialNumber;
        display.hardwareId = monitor.hardwareId;
        display.identity = {};
        display.simulated = true;
    }
}

// A question about one display of the list.
template<class Result, class Question>
Result ask(_YKDisplayInfo* display, RFStatus* status, Question question) {
    // Without a display the answer is the empty value of its type: null, 0 or false, and the
    // status tells why.
    return guarded<Result>(status, Result(), [&] {
        require(display);
        return question(*display);
    });
}

} // namespace

std::vector<Ref<_YKDisplayInfo>> connectedDisplays() {
    std::vector<Output> outputs = WindowSystem::current().outputs();
    const bool isWindowSystem = !outputs.empty();
    // Without a window system, played monitors still need a screen to play on, so a single output
    // is made up for them.
    if (!isWindowSystem && !playedMonitors().empty()) // one needs none
        outputs.emplace_back().refreshRate = 60;
    // Primary first, the others in their former order: both the numbers of new displays and the
    // choice of the primary one follow from this.
    std::ranges::stable_partition(outputs, &Output::primary);
    std::vector<Ref<_YKDisplayInfo>> displays;
    std::ranges::transform(outputs, std::back_inserter(displays), describe);
    findIdentities(displays);
    giveNumbers(displays);
    if (isWindowSystem)
        settle(displays);
    // Only after the numbers are given, because a played monitor names its screen by id. The
    // display keeps that id, and the list of numbers keeps the name of the real one.
    playMonitors(displays);
    std::ranges::sort(displays, {}, [](const auto& display) { return display->id; });
    return displays;
}

Ref<_YKDisplayInfo> displayAt(int id) {
    const auto displays = connectedDisplays();
    const auto place = withId(displays, id);
    require(place != displays.end(), YK_NO_DISPLAYS_FOUND);
    // The reference keeps the display alive when the list goes at the end of this function.
    return *place;
}

bool areMirrored(const std::vector<Ref<_YKDisplayInfo>>& displays) {
    for (const auto& one : displays)
        for (const auto& other : displays)
            if (one->id < other->id && one->output.area == other->output.area)
                return true;
    return false;
}

_YKDisplayInfo** YKGetDisplayList(int* count, RFStatus* status, int) {
    if (count)
        *count = 0;
    // Kept apart from the guard's status, since mirrored displays are worth a word but no failure:
    // the caller gets both the list and the status.
    RFStatus found = YK_OK;
    auto** list = guarded<_YKDisplayInfo**>(status, nullptr, [&] {
        require(count);
        auto displays = connectedDisplays();
        require(!displays.empty(), YK_NO_DISPLAYS_FOUND);
        restoreAbandonedTables(displays);
        found = areMirrored(displays) ? YK_DISPLAYS_MIRRORED : YK_OK;
        // Allocated before any reference is given up: if it fails, the references still free their
        // displays. It comes from malloc because the release function ends with free.
        auto** array = static_cast<_YKDisplayInfo**>(std::malloc(displays.size() * sizeof(_YKDisplayInfo*)));
        require(array, YK_FAILURE);
        std::ranges::transform(displays, array, &Ref<_YKDisplayInfo>::detach);
        *count = int(displays.size());
        return array;
    });
    return list ? answer(status, found, list) : nullptr;
}

void YKDisplayInfoListRelease(_YKDisplayInfo** displays, int count) {
    // A null list is fine whatever the count; otherwise the count must be the one that came with
    // the list.
    for (int i = 0; displays && i < count; ++i)
        releaseHandle(displays[i]);
    std::free(displays);
}

_YKUniString* YKDisplayInfoGetDisplayName(_YKDisplayInfo* display, RFStatus* status) {
    return ask<_YKUniString*>(display, status, [](const auto& info) { return newText(info.name); });
}

int YKDisplayInfoGetDisplayId(_YKDisplayInfo* display, RFStatus* status) {
    return ask<int>(display, status, [](const auto& info) { return info.id; });
}

_YKUniString* YKDisplayInfoGetSerialNumberCopy(_YKDisplayInfo* display, RFStatus* status) {
    return ask<_YKUniString*>(display, status, [](const auto& info) { return newText(info.serialNumber); });
}

_YKUniString* YKDisplayInfoGetManufacturerId(_YKDisplayInfo* display, RFStatus* status) {
    return ask<_YKUniString*>(display, status, [](const auto& info) { return newText(info.manufacturer); });
}

_YKUniString* YKDisplayInfoGetDisplayHardwareId(_YKDisplayInfo* display, RFStatus* status) {
    return ask<_YKUniString*>(display, status, [](const auto& info) { return newText(info.hardwareId); });
}

bool YKDisplayInfoGetIsPrimary(_YKDisplayInfo* display, RFStatus* status) {
    return ask<bool>(display, status, [](const auto& info) { return info.primary; });
}

bool YKDisplayInfoGetIsAppleDisplay(_YKDisplayInfo* display, RFStatus* status) {
    return ask<bool>(display, status, [](const auto& info) { return info.manufacturer == "APP"; });
}

int YKDisplayInfoGetFrequency(_YKDisplayInfo* display, RFStatus* status) {
    return ask<int>(display, status, [](const auto& info) { return info.frequency; });
}

void YKGet_mmod_TagInfo(int displayIndex, int* manufacturer, int* model, int* serial, int* date, RFStatus* status) {
    guarded(status, [&] {
        const std::array results{manufacturer, model, serial, date};
        // All four places must be given; one null pointer refuses the whole call before anything
        // is written.
        require(std::ranges::find(results, nullptr) == results.end());
        const auto displays = connectedDisplays();
        const auto place = withId(displays, displayIndex);
        // An unknown index is no error here: all four numbers become 0, the same as for a screen
        // that plays a monitor.
        for (std::size_t i = 0; i < results.size(); ++i)
            *results[i] = place == displays.end() ? 0 : (*place)->identity[i];
    });
}

_YKUniString* YKDisplayGetScreen(int displayIndex, int* left, int* top, RFStatus* status) {
    return guarded<_YKUniString*>(status, nullptr, [&] {
        require(left && top);
        // The index is the id of a display, not its place in the list, so it still fits after
        // others were unplugged.
        const auto display = displayAt(displayIndex);
        *left = display->output.area[0];
        *top = display->output.area[1];
        return newText(display->output.connector);
    });
}

int YKDisplayGetIndexOnScreen(const char* name, int left, int top, RFStatus* status) {
    return guarded<int>(status, -1, [&] {
        require(name);
        const auto displays = connectedDisplays();
        // The connector's name decides if one matches; only otherwise does the position of the
        // upper left corner count. Of mirrored displays with the same corner, the one with the
        // lowest id is found, as the list is sorted by id.
        auto place = std::ranges::find(displays, name, [](const auto& display) { return display->output.connector; });
        if (place == displays.end())
            place = std::ranges::find_if(displays, [&](const auto& display) {
                return display->output.area[0] == left && display->output.area[1] == top;
            });
        require(place != displays.end(), YK_NO_DISPLAYS_FOUND);
        return (*place)->id;
    });
}

#include "display/Displays.h"

#include "core/Colour.h"
#include "core/Guard.h"
#include "display/TablesAside.h"
#include "display/VideoTable.h"
#include "system/StandIn.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdio>
#include <map>

namespace {

// Only letters, digits, "-" and "_", since files bear this name.
std::string plainName(std::string name) {
    for (char& letter : name)
        if (!std::isalnum(static_cast<unsigned char>(letter)) && letter != '-' && letter != '_')
            letter = '_';
    return name;
}

std::string hardwareId(const Edid& edid, const Output& output) {
    if (edid.manufacturer.empty())
        return plainName(output.connector.empty() ? "Screen" : output.connector);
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
    display->hardwareId = hardwareId(edid, output);
    display->frequency = int(std::lround(output.refreshRate));
    display->identity = {edid.manufacturerCode, edid.product, int(edid.serial), edid.year * 100 + edid.week};
    display->output = output;
    return display;
}

// Units that say the same about themselves are told apart by where they are connected.
void tellApart(const std::vector<Ref<_YKDisplayInfo>>& displays) {
    std::map<std::string, int> units;
    for (const auto& display : displays)
        ++units[display->hardwareId];
    for (const auto& display : displays)
        if (units[display->hardwareId] > 1)
            display->hardwareId.append("-").append(plainName(display->output.connector));
}

// Screens that play a monitor take on its identity. Without a window system there is only the first of these.
void addSimulatedMonitors(std::vector<Ref<_YKDisplayInfo>>& displays) {
    const auto monitors = standIn() ? standIn()->monitors() : std::vector<refrax::PlayedMonitor>();
    for (const refrax::PlayedMonitor& monitor : monitors) {
        std::size_t screen = std::size_t(monitor.screen);
        if (displays.empty()) {
            Output output;
            output.refreshRate = 60;
            displays.push_back(describe(output));
            screen = 0;
        }
        if (screen >= displays.size() || displays[screen]->simulated)
            continue;
        _YKDisplayInfo& display = *displays[screen];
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
    return guarded<Result>(status, Result(), [&] {
        require(display);
        return question(*display);
    });
}

} // namespace

std::vector<Ref<_YKDisplayInfo>> connectedDisplays() {
    std::vector<Output> outputs = WindowSystem::current().outputs();
    std::ranges::stable_partition(outputs, &Output::primary);
    std::vector<Ref<_YKDisplayInfo>> displays;
    std::ranges::transform(outputs, std::back_inserter(displays), describe);
    tellApart(displays);
    addSimulatedMonitors(displays);
    for (std::size_t i = 0; i < displays.size(); ++i) {
        displays[i]->id = int(i);
        displays[i]->primary = i == 0;
    }
    return displays;
}

Ref<_YKDisplayInfo> displayAt(int index) {
    const auto displays = connectedDisplays();
    require(index >= 0 && std::size_t(index) < displays.size(), YK_NO_DISPLAYS_FOUND);
    return displays[std::size_t(index)];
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
    RFStatus found = YK_OK;
    auto** list = guarded<_YKDisplayInfo**>(status, nullptr, [&] {
        require(count);
        auto displays = connectedDisplays();
        require(!displays.empty(), YK_NO_DISPLAYS_FOUND);
        reactivateProfiles(displays);
        restoreAbandonedTables(displays);
        found = areMirrored(displays) ? YK_DISPLAYS_MIRRORED : YK_OK;
        auto** array = static_cast<_YKDisplayInfo**>(std::malloc(displays.size() * sizeof(_YKDisplayInfo*)));
        require(array, YK_FAILURE);
        std::ranges::transform(displays, array, &Ref<_YKDisplayInfo>::detach);
        *count = int(displays.size());
        return array;
    });
    return list ? answer(status, found, list) : nullptr;
}

void YKDisplayInfoListRelease(_YKDisplayInfo** displays, int count) {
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
        require(std::ranges::find(results, nullptr) == results.end());
        const auto displays = connectedDisplays();
        const bool known = displayIndex >= 0 && std::size_t(displayIndex) < displays.size();
        for (std::size_t i = 0; i < results.size(); ++i)
            *results[i] = known ? displays[std::size_t(displayIndex)]->identity[i] : 0;
    });
}

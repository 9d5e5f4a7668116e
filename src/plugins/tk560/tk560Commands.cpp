#include "tk560.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>
#include <utility>

using namespace CorvaneDevice;

namespace {

constexpr double julianDateOf1970 = 2440587.5;

long numberOf(const Command& command, const char* key) {
    return std::strtol(command.argumentForKey(key).c_str(), nullptr, 10);
}

Measurement measurementOf(const BQ_RecordData& record) {
    Measurement measurement(MeasurementModeReflective);
    ColorRepresentation match("ColorInfo");
    match.setAttributeForKey(record.DeviceFileID, "DeviceFileID");
    match.setAttributeForKey(record.ColorId, "ColorId");
    match.setAttributeForKey(std::to_string(record.JulianDate), "Date");
    match.setAttributeForKey(std::to_string((record.JulianDate - julianDateOf1970) * 86400), "DateSince1970");
    for (const auto& [key, text] : {std::pair{"TextTag", record.TextTag}, {"AudioFileName", record.AudioFileName}})
        if (*text)
            match.setAttributeForKey(text, key);
    measurement.addColorRepresentation(match);

    for (const auto& [rgb, illuminant, observer] : {std::tuple{record.RgbA, "A", "10"}, {record.RgbD65, "D65", "2"}}) {
        ColorRepresentation color("sRGB", std::vector<double>(rgb, rgb + 3));
        color.setAttributeForKey(illuminant, "Ill");
        color.setAttributeForKey(observer, "Obs");
        measurement.addColorRepresentation(color);
    }
    return measurement;
}

} // namespace

// --- The table

struct tk560::OwnCommand {
    std::string name;
    Error (tk560::*serve)(const Command&, MutableResponse&);
    std::vector<const char*> arguments = {};
    bool isAnnounced = true;
};

auto tk560::ownCommands() -> const std::vector<OwnCommand>& {
    constexpr auto deltaEKeys = std::views::keys(deltaESettings);
    static const std::vector<OwnCommand> commands{
        {"Reboot", &tk560::reboot},
        {"BeginSync", &tk560::changeSync},
        {"EndSync", &tk560::changeSync},
        {"SetSyncImage", &tk560::setSyncImage},
        {"EnableFandeck", &tk560::enableFandeck, {"DeviceFileID"}},
        {"SetClock", &tk560::setClock, {"Year", "Month", "Day", "Hour", "Minute", "Second"}},
        {"DisableFandeck", &tk560::enableFandeck, {"DeviceFileID"}},
        {"Download", &tk560::download, {"filename"}},
        {"Upload",
         &tk560::upload,
         {"SKU", "Description", "VersionString", "Edition", "Supplier", "FileID", "FileType"}},
        {"GetMeasurements", &tk560::getMeasurements},
        {"GetFiles", &tk560::getFiles},
        {"DeleteAllMeasurements", &tk560::deleteMeasurements},
        {"DeleteMeasurementAtIndex", &tk560::deleteMeasurements, {"index"}},
        {"DeleteFile", &tk560::deleteFile, {"FileID", "DeviceFileID"}},
        {"GetPreferredFandeck", &tk560::getPreferredFandeck},
        {"SetPreferredFandeck", &tk560::setPreferredFandeck, {"DeviceFileID"}},
        {"SetDeltaE", &tk560::setDeltaE},
        // Clients learn the arguments of "SetDeltaE" under this name, and may send either.
        {"SetDeviceSettings", &tk560::setDeltaE, {deltaEKeys.begin(), deltaEKeys.end()}},
        {"GetMeasurementImageAtIndex", &tk560::getMeasurementImage, {"index"}},
        {"HiddenClean", &tk560::hiddenClean, {}, false},
    };
    return commands;
}

void tk560::registerOwnCommands() {
    for (const OwnCommand& command : ownCommands()) {
        if (command.isAnnounced)
            registerCommand(command.name);
        for (const char* argument : command.arguments)
            registerCommandArgument(command.name, argument);
    }
}

bool tk560::processCommand(const Command& command, MutableResponse& response) {
    const std::string name = command.name();
    YKLogInfo("BrightfangDeviceService::processCommand() %s, device Handle: %d\n", name.c_str(), int(_deviceHandle));
    const auto own = std::ranges::find(ownCommands(), name, &OwnCommand::name);
    if (own == ownCommands().end())
        return false;
    response.setCode((this->*own->serve)(command, response));
    return true;
}

// --- The instrument and its settings

Error tk560::reboot(const Command&, MutableResponse&) {
    YKLogInfo("Rebooting device...\n");
    return SDK_CALL(BQ_Reboot, _deviceHandle);
}

Error tk560::changeSync(const Command& command, MutableResponse&) {
    const bool begins = command.name() == "BeginSync";
    const Error result = SDK_CALL(BQ_SetDeviceMode, _deviceHandle, begins ? BQ_ModeSync : BQ_ModeGeneral);
    _isInSync = begins && result == BQ_Success;
    updateCalibration();
    setFlag("IsInSync", _isInSync);
    announceStatus();
    return result;
}

Error tk560::setClock(const Command& command, MutableResponse&) {
    const auto byte = [&](const char* key) { return std::uint8_t(numberOf(command, key)); };
    const BQ_Clock clock{std::uint16_t(numberOf(command, "Year")),
                         byte("Month"),
                         byte("Day"),
                         byte("Hour"),
                         byte("Minute"),
                         byte("Second")};
    return SDK_CALL(BQ_SetClock, _deviceHandle, clock);
}

Error tk560::setDeltaE(const Command& command, MutableResponse&) {
    BQ_DeltaESettings settings{};
    for (const auto& [key, setting] : deltaESettings)
        settings.*setting = std::strtof(command.argumentForKey(key).c_str(), nullptr);
    const Error result = SDK_CALL(BQ_SetDeltaE, _deviceHandle, settings);
    updateDeltaEInDevice();
    return result;
}

// --- Fandecks

Error tk560::enableFandeck(const Command& command, MutableResponse&) {
    const std::string fandeck = command.argumentForKey("DeviceFileID");
    YKLogInfo("%s, DeviceFileID=%s\n", command.name().c_str(), fandeck.c_str());
    return SDK_CALL(BQ_EnableFandeck, _deviceHandle, fandeck.c_str(), command.name() == "EnableFandeck");
}

Error tk560::getPreferredFandeck(const Command&, MutableResponse& response) {
    char name[BQ_TEXT_SIZE];
    const Error result = SDK_CALL(BQ_GetPreferredFandeck, _deviceHandle, name);
    if (result == BQ_Success)
        response.setData(Data::encoded(String(name).get()));
    return result;
}

Error tk560::setPreferredFandeck(const Command& command, MutableResponse&) {
    const std::string fandeck = command.argumentForKey("DeviceFileID");
    YKLogInfo("SetPreferredFandeck, DeviceFileID=%s\n", fandeck.c_str());
    return SDK_CALL(BQ_SetPreferredFandeck, _deviceHandle, fandeck.c_str());
}

// --- Stored measurements

Error tk560::countRecords(long& count) {
    std::string text;
    const Error result = readInfo("GetNbrOfEntries", text, _deviceHandle);
    count = std::atol(text.c_str());
    YKLogInfo("BQE_GetInfo:BQ_GET_NBR_OF_ENTRIES count: %d, error: %d\n", int(count), result);
    return result;
}

// A record that can't be read is left out; but what was read before the instrument went is not all that it has.
Error tk560::getMeasurements(const Command&, MutableResponse& response) {
    long count = 0;
    if (const Error failure = countRecords(count))
        return failure;
    MutableMeasurementSet set;
    BQ_RecordData record;
    for (long index = 0; index < count; ++index)
        if (const Error result = SDK_CALL(BQ_GetRecordData, _deviceHandle, index, &record); result == BQ_Success)
            set.addMeasurement(measurementOf(record));
        else if (result == BQ_NotConnected || result == BQ_CommunicationError)
            return result;
    response.setMeasurementSet(set);
    return ErrorNone;
}

Error tk560::getMeasurementImage(const Command& command, MutableResponse& response) {
    const long index = numberOf(command, "index");
    long count = 0;
    countRecords(count);
    if (index < 0 || index >= count)
        return ErrorNoData;
    BQ_RecordData record;
    const Error result = SDK_CALL(BQ_GetRecordData, _deviceHandle, index, &record);
    if (result == BQ_Success)
        response.setData(Data::dataWithBytes(record.Image, sizeof record.Image));
    return result;
}

Error tk560::deleteMeasurements(const Command& command, MutableResponse&) {
    std::uint16_t unused = 0;
    const bool all = command.name() == "DeleteAllMeasurements";
    const std::string text = command.argumentForKey("index");
    char* end = nullptr;
    const long index = std::strtol(text.c_str(), &end, 10);
    if (!all && (end == text.c_str() || !std::in_range<std::uint16_t>(index))) // or another record would go
        return BQ_InvalidArgument;
    return SDK_CALL(BQ_DeleteRecordData, _deviceHandle, index, all, &unused);
}

// The fandecks on the instrument. They get there as files.

#include "Fandecks.h"

#include "VersionFile.h"

using namespace OstwickPellam::DeviceDriver::Brightfang;
using namespace SDK;

static_assert(sizeof(SelectedFandeck) == 261);

namespace {

constexpr std::size_t longestName = 129; // code units

FandeckRecord DecodeFandeck(ByteReader& reader) {
    FandeckRecord fandeck;
    fandeck.name = ReadText(reader);
    fandeck.state = reader.ReadUInt8();
    fandeck.version = ReadText(reader);
    for (int dropped = 0; dropped < 3; ++dropped)
        ReadText(reader);
    for (std::string* text : {&fandeck.fileId, &fandeck.sku, &fandeck.fileReference})
        *text = ReadText(reader);
    fandeck.length = reader.ReadUInt32();
    return fandeck;
}

BQ_ResultType ReadFandeckList(BrightfangDevice& device, std::vector<FandeckRecord>& fandecks) {
    return Deliver(device.Send(Commands::GetFandeckList), fandecks, [](ByteReader& reader) {
        reader.ReadUInt16();
        return ReadList(reader, DecodeFandeck);
    });
}

BQ_ResultType ToFandeckName(const char* xFandeck, std::u16string& name) {
    RequireArgument(xFandeck, "xFandeck");
    try {
        name = ToUtf16(xFandeck);
    } catch (const std::invalid_argument&) {
        return BQ_InvalidUtf8;
    }
    if (name.size() > longestName)
        throw BrightfangException(BadArgument, "xFandeck is too long");
    return BQ_Success;
}

BQ_ResultType SetState(BrightfangDevice& device, const char* xFandeck, LowLevel::FandeckState state) {
    std::u16string name;
    if (const BQ_ResultType invalid = ToFandeckName(xFandeck, name))
        return invalid;
    return device.Send(Commands::SetFandeckStatus, name, state).Result();
}

} // namespace

BQ_ResultType SDK::BQ_GetFandeckVersion(BQ_deviceHandleType deviceHandle, std::vector<FandeckRecord>& fandecks) {
    return Call(__func__).OnSelected(deviceHandle,
                                     [&](BrightfangDevice& device) { return ReadFandeckList(device, fandecks); });
}

BQ_ResultType BQ_GetPreferredFandeck(BQ_deviceHandleType deviceHandle, char* name) {
    if (name)
        *name = '\0';
    return Call(__func__).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        RequireArgument(name, "name");
        std::vector<FandeckRecord> fandecks;
        const BQ_ResultType result = ReadFandeckList(device, fandecks);
        for (const FandeckRecord& fandeck : fandecks)
            if (fandeck.state == LowLevel::Preferred)
                CopyText(fandeck.name, {name, BQ_TEXT_SIZE});
        return result;
    });
}

BQ_ResultType BQ_GetSelectedFandeck(BQ_deviceHandleType deviceHandle, std::uint32_t* count, SelectedFandeck* records) {
    return Call(__func__).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        std::vector<FandeckRecord> fandecks;
        if (const BQ_ResultType failure = ReadFandeckList(device, fandecks))
            return failure;
        std::vector<SelectedFandeck> list;
        for (const FandeckRecord& fandeck : fandecks) {
            list.push_back({"", fandeck.state != LowLevel::Disabled});
            CopyText(fandeck.name, list.back().Name);
        }
        return DeliverList(list, Required(count, "count"), records);
    });
}

BQ_ResultType BQ_SetPreferredFandeck(BQ_deviceHandleType deviceHandle, const char* xFandeck) {
    return Call(__func__, {{"xFandeck", xFandeck}}).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        return SetState(device, xFandeck, LowLevel::Preferred);
    });
}

BQ_ResultType BQ_EnableFandeck(BQ_deviceHandleType deviceHandle, const char* xFandeck, bool xStatus) {
    return Call(__func__, {{"xFandeck", xFandeck}, {"xStatus", xStatus}})
        .OnSelected(deviceHandle, [&](BrightfangDevice& device) {
            return SetState(device, xFandeck, xStatus ? LowLevel::Enabled : LowLevel::Disabled);
        });
}

BQ_ResultType BQ_DeleteFandeck(BQ_deviceHandleType deviceHandle, const char* xFandeck, const char* fileID) {
    return Call(__func__, {{"xFandeck", xFandeck}}).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        RequireArgument(fileID, "fileID");
        std::u16string name;
        if (const BQ_ResultType invalid = ToFandeckName(xFandeck, name))
            return invalid;
        if (const BQ_ResultType refusal = device.Send(Commands::DeleteFandeck, name).Result())
            return refusal;
        return RemoveFandeckRecords(fileID);
    });
}

BQ_ResultType BQ_ReadFandeckInformation(BQ_deviceHandleType, BQ_FandeckInformationCallback, void*) {
    return Call(__func__).Run([] { return BQ_Success; });
}

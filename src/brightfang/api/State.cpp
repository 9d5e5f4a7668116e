// The instrument's mode, its restart, battery and storage.

#include "Restart.h"
#include "device/BrightfangDeviceManager.h"

#include <sstream>

using namespace OstwickPellam::DeviceDriver::Brightfang;
using namespace SDK;

static_assert(sizeof(BQ_BatteryState) == 12);

namespace {

// Stands in where the instrument tells none.
constexpr BQ_DiskSpace usualDiskSpace{193'331'200, 10'027'008, 182'779'904};

BQ_BatteryState DecodeBatteryState(ByteReader& reader) {
    // The answer takes 1 + 4 + 1 = 6 bytes and the struct 12, so it is read number by number and
    // can't be copied in one piece. The braces keep the reads in order.
    return {reader.ReadUInt8(), reader.ReadUInt32(), reader.ReadUInt8()};
}

// The last three of six texts read like "Total 64000000". A figure that is missing there stays as it was.
BQ_DiskSpace DecodeDiskSpace(ByteReader& reader, BQ_DiskSpace space) {
    // With any other count the meaning of the texts is unknown, so all three figures are replaced
    // and no text is read.
    if (reader.ReadUInt32() != 6)
        return usualDiskSpace;
    for (int skipped = 0; skipped < 3; ++skipped)
        reader.ReadString();
    // From "Total 64000000" the word takes "Total" and the number 64000000. A text without a
    // number, or with one too large for 32 bits such as 3000000000, fails the extraction and
    // leaves its figure alone.
    for (std::int32_t* figure : {&space.total, &space.used, &space.free}) {
        std::istringstream text(reader.ReadString());
        // A stream starts with the program's global locale, whose grouping of digits could change
        // how the number is read.
        text.imbue(std::locale::classic());
        std::string word;
        if (std::int32_t number = 0; text >> word >> number)
            *figure = number;
    }
    return space;
}

} // namespace

BQ_ResultType BQ_SetDeviceMode(BQ_deviceHandleType deviceHandle, BQ_DeviceMode mode) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).OnActive(deviceHandle, [&](BrightfangDevice& device) {
        return device.Send(Commands::SetDeviceMode, mode).Result();
    });
}

// Any answer will do, whatever its status: this is how a restarting instrument is asked whether it is back.
BQ_ResultType BQ_GetDeviceMode(BQ_deviceHandleType deviceHandle, BQ_DeviceMode* mode) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).Run(deviceHandle, [&]() -> BQ_ResultType {
        // Set before anything can fail, so that the caller never takes an old value for the
        // present mode.
        Required(mode, "mode") = BQ_ModeUndefined;
        if (const BQ_ResultType absent = BrightfangDeviceManager::Instance()->OpenActiveDevice())
            return absent;
        const Answer answer = ActiveDevice()->Send(Commands::GetDeviceMode);
        // An answer without data is still a success and leaves BQ_ModeUndefined, so the mode must
        // be looked at along with the result.
        if (!answer.data.empty())
            *mode = answer.data.front();
        return answer.arrived ? BQ_Success : BQ_CommunicationError;
    });
}

BQ_ResultType BQ_Reboot(BQ_deviceHandleType deviceHandle) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).Run(deviceHandle, [&] {
        BQ_DeviceMode mode = BQ_ModeUndefined;
        if (const BQ_ResultType failure = BQ_GetDeviceMode(deviceHandle, &mode))
            return failure;
        // Announce takes the serial number from the active instrument, so it has to come before
        // the restart makes that unreachable.
        if (mode == BQ_ModeBootLoader)
            Announce(LowLevel::LeaveBootLoaderEvent);
        return Restart(deviceHandle, "RebootDevice", mode);
    });
}

BQ_ResultType BQ_GetBatteryState(BQ_deviceHandleType deviceHandle, BQ_BatteryState* state) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).OnActive(deviceHandle, [&](BrightfangDevice& device) {
        return DeliverOrZero(device.Send(Commands::GetBatteryState), Required(state, "state"), DecodeBatteryState);
    });
}

BQ_ResultType BQ_GetDiskSpace(BQ_deviceHandleType deviceHandle, BQ_DiskSpace* space) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).OnActive(deviceHandle, [&](BrightfangDevice& device) {
        RequireArgument(space, "space");
        const Answer answer = device.Send(Commands::GetDiskSpace);
        if (answer.Result() != BQ_Success)
            *space = usualDiskSpace;
        // The struct goes into the decoder by value, so after a successful answer a missing figure
        // keeps what the caller had put there.
        return Deliver(answer, *space, [&](ByteReader& reader) { return DecodeDiskSpace(reader, *space); });
    });
}

// What the instrument is set to, and its screen.

#include "Call.h"

using namespace OstwickPellam::DeviceDriver::Brightfang;
using namespace SDK;

// BQ_DeltaESettings is five floats of 4 bytes, 20 in all, with no gaps. Callers pass these structs
// by value or as arrays, so a change of size would break those already compiled.
static_assert(sizeof(BQ_LanguageEntry) == 262 && sizeof(BQ_Clock) == 8 && sizeof(BQ_DeltaESettings) == 20);

namespace {

// Sent with both commands, the one that enables the refresh and the one that disables it.
constexpr std::uint32_t refreshValue = 4096;

BQ_DeltaESettings DecodeDeltaE(ByteReader& reader) {
    // Braces evaluate their values from left to right, so the five reads fill the fields in the
    // order of the answer. As arguments of an ordinary function call they could run in any order.
    return {reader.ReadFloat(), reader.ReadFloat(), reader.ReadFloat(), reader.ReadFloat(), reader.ReadFloat()};
}

BQ_LanguageEntry DecodeLanguage(ByteReader& reader) {
    // The number is read inside the braces and the name after it, in the order in which each list
    // entry holds them.
    BQ_LanguageEntry language{reader.ReadUInt16(), ""};
    CopyText(ReadText(reader), language.Name);
    return language;
}

} // namespace

BQ_ResultType BQ_SetAperture(BQ_deviceHandleType deviceHandle, BQ_ApertureType aperture) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).OnActive(deviceHandle, [&](BrightfangDevice& device) {
        // The aperture goes out unchecked. Whether the instrument takes it shows only in the
        // status of its answer.
        return device.Send(Commands::SetAperture, aperture).Result();
    });
}

BQ_ResultType BQ_GetAperture(BQ_deviceHandleType deviceHandle, BQ_ApertureType* aperture) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).OnActive(deviceHandle, [&](BrightfangDevice& device) {
        return DeliverOrZero(device.Send(Commands::GetAperture), Required(aperture, "aperture"),
                             &ByteReader::ReadUInt8);
    });
}

BQ_ResultType BQ_SetDeltaE(BQ_deviceHandleType deviceHandle, BQ_DeltaESettings settings) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).OnActive(deviceHandle, [&](BrightfangDevice& device) {
        // The names are bound by position, not by name. A field added to the struct stops the
        // build here, but two floats that change places would go out swapped without any error.
        // The order sent is the one in which DecodeDeltaE reads.
        const auto [tolerance, offset, weightL, weightC, weightH] = settings;
        return device.Send(Commands::SetDeltaE, tolerance, offset, weightL, weightC, weightH).Result();
    });
}

BQ_ResultType BQ_GetDeltaE(BQ_deviceHandleType deviceHandle, BQ_DeltaESettings* settings) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).OnActive(deviceHandle, [&](BrightfangDevice& device) {
        return DeliverOrZero(device.Send(Commands::GetDeltaE), Required(settings, "settings"), DecodeDeltaE);
    });
}

BQ_ResultType BQ_SetClock(BQ_deviceHandleType deviceHandle, BQ_Clock clock) {
    return Call(__func__).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        // The fields go out as the caller gave them, without a check of their ranges or a
        // conversion between time zones. As above, they are bound by position.
        const auto [year, month, day, hour, minute, second] = clock;
        return device.Send(Commands::SetClock, year, month, day, hour, minute, second).Result();
    });
}

BQ_ResultType BQ_GetClock(BQ_deviceHandleType deviceHandle, BQ_Clock* clock) {
    return Call(__func__).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        // ReadClock also reads the date of a stored record in Measurement.cpp, so a change to it
        // shows in JulianDate as well.
        return Deliver(device.Send(Commands::GetClock), Required(clock, "clock"), ReadClock);
    });
}

BQ_ResultType BQ_SetLanguage(BQ_deviceHandleType deviceHandle, std::uint16_t index) {
    return Call(__func__, {{"index", index}}).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        return device.Send(Commands::SetLanguage, index).Result();
    });
}

BQ_ResultType BQ_GetLanguages(BQ_deviceHandleType deviceHandle, std::uint16_t* count, BQ_LanguageEntry* entries) {
    return Call(__func__).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        const Answer answer = device.Send(Commands::GetLanguages);
        // A failure returns before count is looked at, which leaves count and entries as they
        // were. It also means that a missing count is noticed only after a successful exchange.
        if (answer.Result() != BQ_Success)
            return answer.Result();
        ByteReader reader = answer.Reader();
        return DeliverList(ReadList(reader, DecodeLanguage), Required(count, "count"), entries);
    });
}

BQ_ResultType BQ_EnableRefresh(BQ_deviceHandleType deviceHandle, bool status) {
    return Call(__func__, {{"Status", status}}).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        // Here status picks one of two commands and isn't sent itself, while BQ_EnablePreview has
        // one command that carries it.
        return device.Send(status ? Commands::EnableRefresh : Commands::DisableRefresh, refreshValue).Result();
    });
}

BQ_ResultType BQ_DisplayImage(BQ_deviceHandleType deviceHandle, const void* image) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).OnActive(deviceHandle, [&](BrightfangDevice& device) {
        // The pointer brings no length with it: the caller must provide at least
        // BQ_SCREEN_IMAGE_SIZE bytes, and that many are taken from it. The check has to come
        // before BytesOf uses the pointer.
        RequireArgument(image, "image");
        return device.Send(Commands::DisplayImage, BytesOf(image, BQ_SCREEN_IMAGE_SIZE)).Result();
    });
}

BQ_ResultType BQ_EnablePreview(BQ_deviceHandleType deviceHandle, bool status) {
    return Call(__func__, {{"Status", status}}).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        return device.Send(Commands::EnablePreview, status).Result();
    });
}

BQ_ResultType BQ_GetPreview(BQ_deviceHandleType deviceHandle, void* preview) {
    // The copy below has no limit of its own, it writes as many bytes as the answer holds. This
    // ties the command's capacity to the size of the buffer that callers are told to provide, so
    // one can't grow alone.
    static_assert(Commands::GetPreview.capacity == 4 + BQ_PREVIEW_SIZE);
    return Call(__func__).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        RequireArgument(preview, "preview");
        const Answer answer = device.Send(Commands::GetPreview);
        // A shorter answer fills only the start of the buffer and leaves the rest as it was. After
        // a failure nothing is written.
        if (answer.Result() == BQ_Success)
            std::ranges::copy(answer.data, static_cast<std::uint8_t*>(preview));
        return answer.Result();
    });
}

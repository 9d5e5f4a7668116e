// Calibrating, measuring, and the records that the instrument has stored.

#include "Call.h"

#include <cmath>

using namespace OstwickPellam::DeviceDriver::Brightfang;
using namespace SDK;

// Callers hold these structs in their own memory, so the layout is part of the interface. A
// changed field or packing stops the build here, before a compiled caller reads shifted fields.
static_assert(sizeof(BQ_MultiColorEntry) == 527);
static_assert(sizeof(BQ_RecordData) == 21059 && offsetof(BQ_RecordData, JulianDate) == 4);

namespace {

constexpr std::size_t longestMultiColorList = 32768; // bytes
// By integer division (32768 - 4) / 17 = 1927, so neither the byte limit nor the public constant
// can change without the other.
static_assert(BQ_MOST_MULTI_COLORS == (longestMultiColorList - 4) / 17);

struct Reading {
    std::array<float, 3> labA, labD65;
    BQ_ApertureType aperture;
};

Reading DecodeReading(ByteReader& reader) {
    Reading reading{};
    // Six floats arrive, labA's three first. Each is stored and then checked, and NaN or an
    // infinity ends the decoding before the aperture is read.
    for (auto* lab : {&reading.labA, &reading.labD65})
        for (float& value : *lab)
            if (!std::isfinite(value = reader.ReadFloat()))
                throw std::range_error("The instrument's reading is no number");
    reading.aperture = reader.ReadUInt8();
    return reading;
}

// Five texts, of which the fandeck and the colour's name are handed on.
void DecodeMatch(ByteReader& reader, std::span<char> deviceFileId, std::span<char> colorId) {
    CopyText(ReadText(reader), deviceFileId);
    CopyText(ReadText(reader), colorId);
    // The last three texts must be read though nobody wants them, as the reader only gets past
    // them that way and the next field would start in the wrong place.
    for (int dropped = 0; dropped < 3; ++dropped)
        ReadText(reader);
}

BQ_MultiColorEntry DecodeMultiColorEntry(ByteReader& reader) {
    BQ_MultiColorEntry entry{};
    reader.ReadInto(entry.Colors);
    DecodeMatch(reader, entry.DeviceFileID, entry.ColorId);
    entry.Flag = reader.ReadUInt8();
    return entry;
}

// The Julian day number of a Gregorian date (after Fliegel and Van Flandern), with the time since noon.
double JulianDateFromDateTime(const BQ_Clock& time) {
    // Years are counted from March, which puts the leap day last: January and February give a = 1
    // and belong to the year before. For 1 January 2000, a = 1, year = 6799 and month = 10.
    const int a = (14 - time.month) / 12, year = time.year + 4800 - a, month = time.month + 12 * a - 3;
    // For 1 January 2000 this is 1 + 306 + 2481635 + 1699 - 67 + 16 - 32045 = 2451545. The
    // divisions must stay integer divisions.
    const int day = time.day + (153 * month + 2) / 5 + 365 * year + year / 4 - year / 100 + year / 400 - 32045;
    // Julian days begin at noon, so 12:00 adds nothing, 18:00 adds 0.25 and midnight takes off
    // 0.5. The divisors are floating point to keep these fractions.
    return day + (time.hour - 12) / 24.0 + time.minute / 1440.0 + time.second / 86400.0;
}

// The fields come in the order of the answer, so a read that is moved or left out shifts all that
// follow it.
BQ_RecordData DecodeRecord(ByteReader& reader) {
    BQ_RecordData record{};
    record.Number = reader.ReadUInt16();
    record.JulianDate = JulianDateFromDateTime(ReadClock(reader));
    reader.ReadInto(record.RgbA);
    reader.ReadInto(record.RgbD65);
    DecodeMatch(reader, record.DeviceFileID, record.ColorId);
    for (int skipped = 0; skipped < 4; ++skipped)
        reader.ReadUtf16String();
    CopyText(ReadText(reader), record.TextTag);
    // A sound "memo" is handed on as "memo.wav". Without one, the field keeps the zeros of
    // record{} and doesn't become a bare ".wav".
    if (const std::string sound = reader.ReadString(); !sound.empty())
        CopyText(sound + ".wav", record.AudioFileName);
    record.Flag = reader.ReadUInt8();
    reader.ReadInto(record.Image);
    return record;
}

} // namespace

BQ_ResultType BQ_CalibrateDevice(BQ_deviceHandleType deviceHandle) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).OnActive(deviceHandle, [](BrightfangDevice& device) {
        return device.Send(Commands::Calibrate).Result();
    });
}

BQ_ResultType BQ_GetCalibrationStatus(BQ_deviceHandleType deviceHandle, std::uint8_t* calibrated) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).OnActive(deviceHandle, [&](BrightfangDevice& device) {
        // Any byte but 0 counts as calibrated, so the caller gets 0 or 1 and not the instrument's
        // own value.
        return DeliverOrZero(device.Send(Commands::GetCalibrationStatus), Required(calibrated, "calibrated"),
                             [](ByteReader& reader) { return reader.ReadUInt8() != 0; });
    });
}

BQ_ResultType BQ_GetTimeToCalibrate(BQ_deviceHandleType deviceHandle, std::int32_t* time) {
    return Call(__func__, {{"deviceHandle", deviceHandle}}).OnActive(deviceHandle, [&](BrightfangDevice& device) {
        // Four bytes are read as unsigned and end in a signed result, so 0xFFFFFFFF reaches the
        // caller as -1.
        return Deliver(device.Send(Commands::GetTimeToCalibrate), Required(time, "time"), &ByteReader::ReadUInt32);
    });
}

BQ_ResultType BQ_TriggerMeasurement(BQ_deviceHandleType deviceHandle, BQ_ApertureType aperture) {
    return Call(__func__).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        // Only the status comes back from here. The values are fetched by BQ_GetLab with a command
        // of its own.
        return device.Send(Commands::TriggerMeasurement, aperture).Result();
    });
}

BQ_ResultType BQ_GetLab(BQ_deviceHandleType deviceHandle, float* xLabA, float* xLabD65, BQ_ApertureType* aperture) {
    constexpr auto out = Utilities::ParameterDirection::Out;
    return Call(__func__, {{"xLabA", xLabA, out, 3}, {"xLabD65", xLabD65, out, 3}})
        .KeepingLastError(!IsHandle(deviceHandle))
        .Run(deviceHandle, [&]() -> BQ_ResultType {
            // Whatever the reason for which selecting fails, the caller sees BQ_InvalidHandle.
            // This comes before the pointer checks, so a bad handle is told before a missing
            // pointer.
            if (Select(deviceHandle) != BQ_Success)
                return BQ_InvalidHandle;
            RequireArgument(xLabA, "xLabA");
            RequireArgument(xLabD65, "xLabD65");
            RequireArgument(aperture, "aperture");
            // Decoding goes into a local first. If it fails halfway, say at the fifth float, none
            // of the caller's three results has been touched.
            Reading reading{};
            if (const BQ_ResultType failure = Deliver(ActiveDevice()->Send(Commands::GetLab), reading, DecodeReading))
                return failure;
            std::ranges::copy(reading.labA, xLabA);
            std::ranges::copy(reading.labD65, xLabD65);
            *aperture = reading.aperture;
            return BQ_Success;
        });
}

BQ_ResultType BQ_GetMultiColorData(BQ_deviceHandleType deviceHandle, std::uint32_t* count,
                                   BQ_MultiColorEntry* entries) {
    return Call(__func__).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        const Answer answer = device.Send(Commands::GetMultiColorData);
        if (answer.Result() != BQ_Success)
            return answer.Result();
        // first() must not be asked for more bytes than there are, hence the minimum: of 40000
        // bytes 32768 are read, of 100 all.
        ByteReader reader(ByteSpan(answer.data).first(std::min(answer.data.size(), longestMultiColorList)));
        // Two bytes stand before the list and are dropped, so that ReadList starts at the list
        // itself.
        reader.ReadUInt16();
        return DeliverList(ReadList(reader, DecodeMultiColorEntry), Required(count, "count"), entries);
    });
}

BQ_ResultType BQ_GetRecordData(BQ_deviceHandleType deviceHandle, std::uint32_t xIndex, BQ_RecordData* record) {
    return Call(__func__, {{"xIndex", xIndex}}).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        return Deliver(device.Send(Commands::GetRecordData, xIndex), Required(record, "record"), DecodeRecord);
    });
}

BQ_ResultType BQ_DeleteRecordData(BQ_deviceHandleType deviceHandle, std::uint32_t index, bool all,
                                  std::uint16_t* value) {
    return Call(__func__, {{"Index", index}}).OnSelected(deviceHandle, [&](BrightfangDevice& device) {
        RequireArgument(value, "value");
        if (!all && index > UINT16_MAX) // cut to the command's 16 bits, it would name another record
            throw BrightfangException(BadArgument, "index is too large");
        // With all set, index is neither checked nor sent: 0 goes out along with the confirmation.
        // For a single record the confirmation's place holds 0, and 65535 is the highest index
        // that gets this far.
        const Answer answer = all ? device.Send(Commands::DeleteRecordData, 0, LowLevel::deleteAllConfirmation)
                                  : device.Send(Commands::DeleteRecordData, index, 0);
        // The value is written whenever an answer arrived, even one with a failure status. Fewer
        // than two bytes give 0, and without an answer the caller's value stays as it was.
        if (answer.arrived)
            *value = answer.data.size() < sizeof *value ? 0 : answer.Reader().ReadUInt16();
        return answer.Result();
    });
}

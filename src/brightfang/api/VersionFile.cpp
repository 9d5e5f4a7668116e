/*
 * Keeps the list of records in a file on the active instrument, which must be open already. In the
 * file each record follows its length of four bytes; inside it, numbers are little-endian and each
 * text follows a length of two bytes. To change the list, the file is read in blocks and split
 * into records, the matching ones are dropped, a new one may be added, and everything is written
 * back. Records are decoded only to compare them, and their bytes are kept as they came. Reading
 * closes the file before writing opens it again.
 */
#include "VersionFile.h"

#include "Call.h"

#include <cstring>

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {
namespace {

constexpr std::string_view fileName = "Versions.dat";
constexpr std::size_t chunkSize = 32768;
constexpr std::size_t longestFile = 4 << 20; // thousands of records; an instrument that sends more never stops

std::uint32_t ReadRecordNumber(ByteReader& record, std::size_t size) {
    // The rest is used up on purpose: with 3 bytes left of 4, they are dropped and the reader
    // stands at the end, so that all later fields come out as 0 or empty too.
    if (record.Left() < size) {
        record.ReadBytes(record.Left());
        return 0;
    }
    return size == 2 ? record.ReadUInt16() : record.ReadUInt32();
}

void ReadRecordText(ByteReader& record, std::span<char> field) {
    const std::size_t length = ReadRecordNumber(record, 2);
    // The stored length isn't relied on: if it says 500 and 20 bytes are left, the text gets 20.
    const ByteSpan text = record.ReadBytes(std::min(length, record.Left()));
    CopyText({reinterpret_cast<const char*>(text.data()), text.size()}, field);
}

void AppendText(ByteVector& record, std::string_view text) {
    // The counterpart of ReadRecordText. A text must stay below 65536 bytes, or its length would
    // wrap in the two bytes.
    AppendUInt16(record, std::uint16_t(text.size()));
    AppendBytes(record, BytesOf(text));
}

void RemoveRecords(VersionRecords& records, std::uint32_t type, std::string_view fileId) {
    std::erase_if(records, [&](const ByteVector& record) {
        const sFileMetaData file = DecodeVersionRecord(record);
        // Fandecks have a record each, told apart by FileID. For the other types fileId isn't
        // looked at and every record of the type goes.
        return file.FileType == type && (type != BQ_FileFandeck || TextOf(file.FileID) == fileId);
    });
}

// The file is closed after a failure too, since the instrument has room for only one.
BQ_ResultType CloseAfter(BrightfangDevice& device, BQ_ResultType result) {
    // After a success the result of closing counts, as that can still fail. After a failure the
    // first result is kept, whatever becomes of the closing.
    if (result == BQ_Success)
        return device.Send(Commands::CloseFile).FileResult();
    IgnoringExceptions([&] { device.Send(Commands::CloseFile); });
    return result;
}

} // namespace

VersionRecords SplitVersionFile(ByteSpan file) {
    VersionRecords records;
    ByteReader reader(file, std::endian::little);
    // A length of 0 ends the loop, and so does the end of the file, where ReadRecordNumber gives
    // 0. The length is compared with what is left after its own four bytes: a 5 followed by three
    // bytes yields no record.
    for (std::size_t length; (length = ReadRecordNumber(reader, 4)) > 0 && length <= reader.Left();) {
        const ByteSpan record = reader.ReadBytes(length);
        // Copied, because the span points into the file's buffer, which ReadVersionFile gives up
        // when it returns.
        records.emplace_back(record.begin(), record.end());
    }
    return records;
}

sFileMetaData DecodeVersionRecord(ByteSpan record) {
    ByteReader reader(record, std::endian::little);
    sFileMetaData file{};
    file.FileType = ReadRecordNumber(reader, 2);
    // The order must match EncodeVersionRecord. Bytes after the last known field are ignored here.
    for (auto* field : {&file.FileID, &file.DeviceFileID, &file.SKU, &file.Description, &file.VersionString})
        ReadRecordText(reader, *field);
    file.ByteLength = ReadRecordNumber(reader, 4);
    ReadRecordText(reader, file.FileURL);
    return file;
}

ByteVector EncodeVersionRecord(const sFileMetaData& file) {
    ByteVector record;
    AppendUInt16(record, std::uint16_t(file.FileType));
    for (const auto* field : {&file.FileID, &file.DeviceFileID, &file.SKU, &file.Description, &file.VersionString})
        AppendText(record, TextOf(*field));
    AppendUInt32(record, file.ByteLength);
    AppendText(record, TextOf(file.FileURL));
    return record;
}

std::string_view TextOf(const char (&field)[BQ_TEXT_SIZE]) {
    // A field without its zero gives BQ_TEXT_SIZE - 1 characters. The view points into the field,
    // which has to outlive it.
    return {field, strnlen(field, BQ_TEXT_SIZE - 1)};
}

BQ_ResultType ReadVersionFile(VersionRecords& records) {
    records.clear();
    const auto device = ActiveDevice();
    if (const BQ_ResultType refusal = device->Send(Commands::OpenFile, LowLevel::ForReading, fileName).FileResult())
        return refusal == BQ_FileNotFound ? BQ_Success : refusal;
    // The size is checked before each block, so the limit may be passed by one block: 128 full
    // ones make exactly 4 MiB, and the 129th ends the loop with an error and no records.
    for (ByteVector file; file.size() <= longestFile;) {
        const Answer block = device->ReadFileBlock(chunkSize);
        // An empty block is the normal end. After a failed one, records hold what came before it,
        // but the failure is returned, so a caller must not write them back.
        if (block.FileResult() != BQ_Success || block.data.empty()) {
            records = SplitVersionFile(file);
            return CloseAfter(*device, block.FileResult());
        }
        AppendBytes(file, block.data);
    }
    return CloseAfter(*device, BQ_UnknownError);
}

BQ_ResultType WriteVersionFile(const VersionRecords& records) {
    if (records.empty())
        return BQ_Success;
    ByteVector file;
    for (const ByteVector& record : records)
        AppendBlock(file, record);
    const auto device = ActiveDevice();
    if (const BQ_ResultType refusal = device->Send(Commands::OpenFile, LowLevel::ForWriting, fileName).FileResult())
        return refusal;
    return CloseAfter(*device, device->WriteFileBlock(file).FileResult());
}

// What is left empty here, BQ_GetVersionInfo fills in.
BQ_ResultType ReplaceVersionRecord(std::uint32_t type, const sFileMetaData& file) {
    VersionRecords records;
    // Going on after a failed read would write back a list that lacks the records which weren't
    // read.
    if (const BQ_ResultType failure = ReadVersionFile(records))
        return failure;
    RemoveRecords(records, type, TextOf(file.FileID));
    sFileMetaData recorded = file;
    recorded.FileType = type;
    // A zero in the first place is enough to empty a field, as TextOf stops there when the record
    // is encoded.
    recorded.DeviceFileID[0] = recorded.FileURL[0] = '\0';
    recorded.ByteLength = lengthNotRecorded;
    records.push_back(EncodeVersionRecord(recorded));
    return WriteVersionFile(records);
}

BQ_ResultType RemoveFandeckRecords(std::string_view fileId) {
    VersionRecords records;
    if (const BQ_ResultType failure = ReadVersionFile(records))
        return failure;
    RemoveRecords(records, BQ_FileFandeck, fileId);
    return WriteVersionFile(records);
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK

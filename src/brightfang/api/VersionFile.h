#pragma once

#include "support/Bytes.h"

#include <brightfang/brightfang.h>

// "Versions.dat", in which the SDK keeps a record of every file it has put on the instrument. The instrument only
// stores it: it is read whole, changed in memory and written back whole.
namespace OstwickPellam::DeviceDriver::Brightfang::SDK {

// Records stay as their bytes, so that those of a later SDK come back unchanged.
using VersionRecords = std::vector<ByteVector>;

inline constexpr std::uint32_t lengthNotRecorded = 0xFFFFFFFF;

// Up to the first record that is empty or runs past the end.
VersionRecords SplitVersionFile(ByteSpan file);
// A text gets the bytes that are left, a number without all its bytes is 0.
sFileMetaData DecodeVersionRecord(ByteSpan record);
ByteVector EncodeVersionRecord(const sFileMetaData& file);

// A field of the caller's, which may lack its zero.
std::string_view TextOf(const char (&field)[BQ_TEXT_SIZE]);

// On the active instrument. A file that isn't there has no records; no records leave the file as it is.
BQ_ResultType ReadVersionFile(VersionRecords& records);
BQ_ResultType WriteVersionFile(const VersionRecords& records);

// The first puts this file's record in place of that of its type; for fandecks, of that with its FileID.
BQ_ResultType ReplaceVersionRecord(std::uint32_t type, const sFileMetaData& file);
BQ_ResultType RemoveFandeckRecords(std::string_view fileId);

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK

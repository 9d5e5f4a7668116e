// The list of the instrument's files: its version file, brought up to date with what the instrument itself knows.

#include "Fandecks.h"
#include "FileKinds.h"
#include "VersionFile.h"

#include <set>

using namespace OstwickPellam::DeviceDriver::Brightfang;
using namespace SDK;

namespace {

// False when the instrument should know the file's version and doesn't tell.
bool AskVersion(BQ_deviceHandleType handle, const FileKind& kind, sFileMetaData& file) {
    // A kind without a version key counts as a success: the instrument isn't asked, and
    // VersionString stays as it came in.
    return !kind.versionKey || BQ_GetInfo(handle, kind.versionKey, file.VersionString) == BQ_Success;
}

// The instrument's list has all but the descriptions given at upload. When it can't be read, the old records stay:
// those descriptions exist nowhere else.
void AppendFandecks(BQ_deviceHandleType handle, const VersionRecords& old, VersionRecords& records) {
    std::vector<FandeckRecord> fandecks;
    if (BQ_GetFandeckVersion(handle, fandecks) != BQ_Success) {
        // The fandecks' records go back byte for byte, without being decoded.
        records.insert(records.end(), old.begin(), old.end());
        return;
    }
    std::map<std::string, std::string, std::less<>> descriptions;
    for (const ByteVector& record : old) {
        const sFileMetaData file = DecodeVersionRecord(record);
        // Of two old records with one FileID the first gives the description, since emplace leaves
        // an existing entry alone.
        descriptions.emplace(file.FileID, file.Description);
    }
    for (const FandeckRecord& fandeck : fandecks) {
        sFileMetaData file{};
        file.FileType = BQ_FileFandeck;
        CopyText(fandeck.fileId, file.FileID);
        CopyText(fandeck.name, file.DeviceFileID);
        CopyText(fandeck.sku, file.SKU);
        const auto described = descriptions.find(TextOf(file.FileID));
        // The key is read back from the FileID field, as it was for the old records, so both sides
        // are compared in the same form. A fandeck without an old record gets its file reference
        // as description; an old description that is empty stays empty.
        CopyText(described != descriptions.end() ? described->second : fandeck.fileReference, file.Description);
        CopyText(fandeck.version, file.VersionString);
        file.ByteLength = fandeck.length;
        CopyText(fandeck.fileReference, file.FileURL);
        records.push_back(EncodeVersionRecord(file));
    }
}

// Refreshes the records of known kinds where they stand, passes unknown ones through unchanged,
// adds the known kinds that are missing, and puts the fandecks last.
VersionRecords Rebuilt(BQ_deviceHandleType handle, const VersionRecords& old) {
    VersionRecords records, fandecks;
    std::set<std::uint32_t> present;
    const auto appendOwnFile = [&](const FileKind& kind, sFileMetaData file) {
        // A file whose version can't be had drops out of the list. Its kind isn't marked as
        // present either, so the loop over fileKinds asks for it once more, with a fresh record.
        if (!AskVersion(handle, kind, file))
            return;
        CopyText(kind.name, file.DeviceFileID);
        CopyText(kind.name, file.FileURL);
        records.push_back(EncodeVersionRecord(file));
        present.insert(kind.type);
    };

    for (const ByteVector& record : old) {
        const sFileMetaData file = DecodeVersionRecord(record);
        if (const FileKind kind = KindOfType(file.FileType); !kind.description.empty())
            appendOwnFile(kind, file);
        else
            (file.FileType == BQ_FileFandeck ? fandecks : records).push_back(record);
    }
    for (const FileKind& kind : fileKinds) {
        if (kind.description.empty() || present.contains(kind.type))
            continue;
        sFileMetaData file{};
        file.FileType = kind.type;
        file.ByteLength = lengthNotRecorded;
        CopyText(kind.description, file.Description);
        appendOwnFile(kind, file);
    }
    AppendFandecks(handle, fandecks, records);
    return records;
}

// Without fandecks, and without firmware and boot loaders that the instrument no longer runs.
VersionRecords Cleaned(BQ_deviceHandleType handle, VersionRecords records) {
    // A record stays if the instrument still reports the version that it holds.
    std::erase_if(records, [&](const ByteVector& record) {
        const sFileMetaData recorded = DecodeVersionRecord(record);
        // AskVersion overwrites the version in this copy. For a kind without a version key the
        // copy stays equal to the record, which is therefore kept.
        sFileMetaData actual = recorded;
        return recorded.FileType == BQ_FileFandeck || !AskVersion(handle, KindOfType(recorded.FileType), actual) ||
               TextOf(actual.VersionString) != TextOf(recorded.VersionString);
    });
    return records;
}

} // namespace

BQ_ResultType BQ_GetVersionInfo(BQ_deviceHandleType deviceHandle, std::uint32_t* count, sFileMetaData* records) {
    return Call(__func__).Run(deviceHandle, [&] {
        VersionRecords stored;
        // Success is zero, so the branch is taken for failures alone.
        if (const BQ_ResultType failure = ReadVersionFile(stored))
            return failure;
        // A null count turns the call into a clean-up: the shortened list is written, and nothing
        // is delivered to the caller.
        if (!count)
            return WriteVersionFile(Cleaned(deviceHandle, stored));
        if (const BQ_ResultType failure = WriteVersionFile(Rebuilt(deviceHandle, stored)))
            return failure;
        // The caller is given what the file now holds, not the list that was handed over for
        // writing.
        if (const BQ_ResultType failure = ReadVersionFile(stored))
            return failure;
        std::vector<sFileMetaData> files;
        std::ranges::transform(stored, std::back_inserter(files), DecodeVersionRecord);
        return DeliverList(files, *count, records);
    });
}

// Whole files, moved in chunks: plainly, through the boot loader, or as a fandeck that is converted on its way.

#include "FileKinds.h"
#include "Restart.h"
#include "VersionFile.h"
#include "fandeck/Converter.h"

#include <cstdlib>
#include <utility>

using namespace OstwickPellam::DeviceDriver::Brightfang;
using namespace SDK;
using Reading = FileKind::Reading;
using Writing = FileKind::Writing;

static_assert(sizeof(sFileMetaData) == 1568 && sizeof(BQ_FileHandle) == 1596);

namespace {

constexpr std::size_t extensionLength = 3;
constexpr std::uint32_t messageOverhead = 20;
constexpr std::uint32_t largestBuffer = 16 << 20; // callers allocate it; no instrument has more

// The instrument has one file open at a time, and so has the SDK.
std::string FandeckCxfText; // what has been written of a fandeck's document
std::string fandeckName;    // of the instrument's file that it is to become
BQ_FileHandle latest{};     // the transfer that was opened last, as it stands

// What failed to be written. A file with a gap must not be closed as if it were whole.
struct Gap {
    BQ_ResultType cause = BQ_Success;
    ByteVector bytes; // that must come next; none, with a cause, when others have come in their place

    void Opens(BQ_ResultType failure, ByteSpan chunk) {
        if (cause == BQ_Success && !chunk.empty())
            *this = {failure, {chunk.begin(), chunk.end()}};
    }
    void Fill(ByteSpan written) {
        const auto [missing, rest] = std::ranges::mismatch(bytes, written);
        if (!bytes.empty() && missing == bytes.end())
            cause = BQ_Success;
        bytes.erase(bytes.begin(), rest == written.end() ? missing : bytes.end());
    }
} gap;

// An earlier transfer's bytes would go into the later one's file.
bool IsLatest(const BQ_FileHandle& transfer) {
    return transfer.fileType == latest.fileType && transfer.mode == latest.mode && transfer.total == latest.total;
}

std::string_view ExtensionOf(std::string_view name) {
    return name.size() < extensionLength ? "" : name.substr(name.size() - extensionLength);
}

// A named file goes before its extension.
const FileKind* KindOfName(std::string_view name) {
    std::string extension = ".";
    for (const char letter : ExtensionOf(name))
        extension += letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter;
    for (const FileKind& kind : fileKinds)
        if (kind.name == name || kind.name == extension)
            return &kind;
    return nullptr;
}

std::string_view FileName(const char* argument, const char* argumentName) {
    const std::string_view name = &Required(argument, argumentName);
    if (name.size() >= BQ_TEXT_SIZE)
        throw BrightfangException(BadArgument, std::string(argumentName) + " is too long");
    return name;
}

BQ_ResultType AskChunkSize(BQ_deviceHandleType handle, BQ_FileMode mode, std::uint32_t& chunkSize) {
    char text[BQ_TEXT_SIZE];
    if (const BQ_ResultType failure = BQ_GetInfo(handle, "GetBufferSize", text))
        return failure;
    const unsigned long size = std::strtoul(text, nullptr, 16);
    if (size <= messageOverhead || size > largestBuffer)
        throw std::range_error("The instrument's buffer size makes no sense");
    chunkSize = mode == BQ_FileModeWrite ? size - messageOverhead : size + messageOverhead;
    return BQ_Success;
}

// The boot loader keeps no files, so the record is made beforehand.
BQ_ResultType EnterBootLoader(const BQ_FileHandle& transfer) {
    BQ_DeviceMode mode = BQ_ModeUndefined;
    if (const BQ_ResultType failure = BQ_GetDeviceMode(transfer.deviceHandle, &mode);
        failure || mode == BQ_ModeBootLoader)
        return failure;
    if (const BQ_ResultType failure = ReplaceVersionRecord(transfer.fileType, transfer.metaData))
        return failure;
    GiveInstrumentTime();
    Announce(LowLevel::EnterBootLoaderEvent);
    if (const BQ_ResultType failure = Restart(transfer.deviceHandle, "EnterBootLoader", mode))
        return failure;
    return mode == BQ_ModeBootLoader ? BQ_Success : BQ_NotInBootLoader;
}

bool IsAllowed(const FileKind& kind, BQ_FileMode mode) {
    return mode == BQ_FileModeWrite ? kind.writing != Writing::Refused
                                    : mode == BQ_FileModeRead && kind.reading != Reading::Refused;
}

BQ_ResultType OpenOnInstrument(const FileKind& kind, std::string name, const BQ_FileHandle& transfer) {
    if (transfer.mode == BQ_FileModeRead)
        return ActiveDevice()->Send(Commands::OpenFile, LowLevel::ForReading, name).FileResult();
    if (kind.writing == Writing::BootLoader)
        return EnterBootLoader(transfer);
    if (kind.writing == Writing::Converted) { // opened only when there is something to take the earlier one's place
        FandeckCxfText.clear();
        fandeckName = name.replace(name.size() - extensionLength, extensionLength, "fdk");
        return BQ_Success;
    }
    return ActiveDevice()->Send(Commands::OpenFile, LowLevel::ForWriting, name).FileResult();
}

BQ_ResultType WriteChunk(Writing writing, std::uint32_t offset, ByteSpan chunk) {
    if (writing == Writing::Converted) {
        FandeckCxfText.append(chunk.begin(), chunk.end());
        return BQ_Success;
    }
    if (writing == Writing::BootLoader)
        return ActiveDevice()->Send(Commands::WriteFileAt, offset, chunk.size(), chunk).FileResult();
    return ActiveDevice()->WriteFileBlock(chunk).FileResult();
}

// The document is gone afterwards, so the caller can't try a failed opening again as he does with other files.
BQ_ResultType ConvertAndOpenFandeck(const BQ_FileHandle& transfer, ByteVector& file) {
    file = ConvertFandeckToDeviceFormat(std::exchange(FandeckCxfText, {}), TextOf(transfer.metaData.SKU));
    if (file.empty() || transfer.bufferSize == 0)
        return BQ_InvalidArgument;
    if (const BQ_ResultType failure = Select(transfer.deviceHandle))
        return failure;
    const auto open = [device = ActiveDevice()] {
        return device->Send(Commands::OpenFile, LowLevel::ForWriting, fandeckName).FileResult();
    };
    return open() == BQ_Success ? BQ_Success : open();
}

BQ_ResultType WriteInChunks(ByteSpan rest, std::size_t chunkSize) {
    while (!rest.empty()) {
        const ByteSpan chunk = rest.first(std::min(rest.size(), chunkSize));
        if (const BQ_ResultType failure = ActiveDevice()->WriteFileBlock(chunk).FileResult())
            return failure;
        rest = rest.subspan(chunk.size());
    }
    return BQ_Success;
}

BQ_ResultType CloseOnInstrument(const BQ_FileHandle& transfer) {
    Select(transfer.deviceHandle);
    return ActiveDevice()->Send(Commands::CloseFile).FileResult();
}

// The instrument's file, once open, is closed whatever happens; it is recorded only when all of it has arrived.
BQ_ResultType FinishWriting(const BQ_FileHandle& transfer, Writing writing) {
    if (writing == Writing::BootLoader) {
        if (gap.cause != BQ_Success || transfer.total == 0)
            return gap.cause != BQ_Success ? gap.cause : BQ_InvalidArgument;
        return ActiveDevice()->Send(Commands::CommitFile, transfer.fileType, transfer.total).FileResult();
    }

    ByteVector fandeck;
    if (writing == Writing::Converted) {
        if (gap.cause == BQ_Success)
            gap.cause = ConvertAndOpenFandeck(transfer, fandeck);
        if (gap.cause != BQ_Success)
            return gap.cause;
    }

    const auto giveUp = [&] { IgnoringExceptions([&] { CloseOnInstrument(transfer); }); };
    try {
        if (gap.cause == BQ_Success)
            gap.cause = WriteInChunks(fandeck, transfer.bufferSize);
    } catch (...) {
        giveUp();
        throw;
    }
    if (gap.cause != BQ_Success) {
        giveUp();
        return gap.cause;
    }
    if (const BQ_ResultType failure = CloseOnInstrument(transfer); failure || transfer.fileType == BQ_FileSyncImage)
        return failure;
    return ReplaceVersionRecord(transfer.fileType, transfer.metaData);
}

} // namespace

BQ_ResultType BQ_FileOpen(BQ_deviceHandleType devHandle, const char* xName, BQ_FileMode fmode, std::uint32_t* bufSize,
                          BQ_FileHandle* handle) {
    constexpr auto inOut = Utilities::ParameterDirection::InOut;
    return Call(__func__, {{"devHandle", devHandle}, {"xName", xName}, {"fmode", fmode}, {"bufSize", bufSize, inOut}})
        .Run(devHandle, [&]() -> BQ_ResultType {
            if (Select(devHandle) != BQ_Success)
                return BQ_InvalidHandle;
            const std::string_view name = FileName(xName, "xName");
            RequireArgument(bufSize, "bufSize");
            RequireArgument(handle, "handle");
            const FileKind* kind = KindOfName(name);
            if (!kind)
                return BQ_UnsupportedFile;

            BQ_FileHandle transfer{0, 0, std::uint32_t(fmode), "", kind->type, devHandle, BQ_Success, handle->metaData};
            ExtensionOf(name).copy(transfer.extension, extensionLength);
            if (const BQ_ResultType failure = AskChunkSize(devHandle, fmode, transfer.bufferSize))
                return failure;
            *bufSize = transfer.bufferSize;

            if (!IsAllowed(*kind, fmode))
                transfer.openResult = BQ_UnsupportedFile;
            else if (const BQ_ResultType refusal = OpenOnInstrument(*kind, std::string(name), transfer))
                return refusal;
            *handle = transfer;
            if (transfer.openResult == BQ_Success) {
                latest = transfer;
                gap = {};
            }
            return transfer.openResult;
        });
}

BQ_ResultType BQ_FileRead(BQ_FileHandle* handle, void* buffer, std::uint32_t* xBytes) {
    return Call(__func__, {{"xBytes", xBytes}}).Run([&]() -> BQ_ResultType {
        BQ_FileHandle& transfer = Required(handle, "handle");
        RequireArgument(buffer, "buffer");
        RequireArgument(xBytes, "xBytes");
        if (KindOfType(transfer.fileType).reading != Reading::Chunks || transfer.mode != BQ_FileModeRead)
            return BQ_UnsupportedFile;
        if (!IsHandle(transfer.deviceHandle))
            return BQ_InvalidHandle;
        if (!IsLatest(transfer))
            return BQ_NoTransfer;

        const Answer block = ActiveDevice()->ReadFileBlock(*xBytes);
        if (block.FileResult() == BQ_Success) {
            std::ranges::copy(block.data, static_cast<std::uint8_t*>(buffer));
            *xBytes = std::uint32_t(block.data.size());
            latest.total = transfer.total += *xBytes;
        }
        return block.FileResult();
    });
}

BQ_ResultType BQ_FileWrite(BQ_FileHandle* handle, const void* data, std::uint32_t* xBytes) {
    return Call(__func__, {{"xBytes", xBytes}}).Run([&]() -> BQ_ResultType {
        BQ_FileHandle& transfer = Required(handle, "handle");
        RequireArgument(data, "data");
        RequireArgument(xBytes, "xBytes");
        const Writing writing = KindOfType(transfer.fileType).writing;
        if (transfer.mode != BQ_FileModeWrite)
            return BQ_NotOpenForWriting;
        if (writing == Writing::Refused)
            return BQ_UnsupportedFile;
        if (!IsHandle(transfer.deviceHandle))
            return BQ_InvalidHandle;
        if (!IsLatest(transfer))
            return BQ_NoTransfer;

        const ByteSpan chunk = BytesOf(data, *xBytes);
        try {
            if (const BQ_ResultType failure = WriteChunk(writing, transfer.total, chunk)) {
                gap.Opens(failure, chunk);
                return failure;
            }
        } catch (...) {
            gap.Opens(BQ_CommunicationError, chunk);
            throw;
        }
        gap.Fill(chunk);
        latest.total = transfer.total += *xBytes;
        return BQ_Success;
    });
}

BQ_ResultType BQ_FileClose(BQ_FileHandle* handle) {
    return Call(__func__).Run([&]() -> BQ_ResultType {
        BQ_FileHandle& transfer = Required(handle, "handle");
        const FileKind kind = KindOfType(transfer.fileType);
        if (!IsAllowed(kind, transfer.mode))
            return BQ_NoTransfer;
        if (!IsHandle(transfer.deviceHandle))
            return BQ_InvalidHandle;
        if (!IsLatest(transfer))
            return BQ_NoTransfer;

        const BQ_ResultType result =
            transfer.mode == BQ_FileModeWrite ? FinishWriting(transfer, kind.writing) : CloseOnInstrument(transfer);
        if (result == BQ_Success)
            transfer.deviceHandle = 0;
        return result;
    });
}

BQ_ResultType BQ_DeleteCSVFile(BQ_deviceHandleType devHandle, const char* xCSVFile) {
    return Call(__func__, {{"xCSVFile", xCSVFile}})
        .OnSelected(devHandle, [&](BrightfangDevice& device) -> BQ_ResultType {
            const std::string_view name = FileName(xCSVFile, "xCSVFile");
            if (const FileKind* kind = KindOfName(name); !kind || kind->type != BQ_FileCSV)
                return BQ_UnsupportedFile;
            return device.Send(Commands::DeleteCSVFile, name).FileResult();
        });
}

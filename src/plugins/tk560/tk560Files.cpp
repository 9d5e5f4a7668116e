#include "tk560.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>

using namespace CorvaneDevice;

namespace {

constexpr Error noUploadData = -1, noSyncImage = -2;
constexpr std::size_t longestDownload = 256 << 20; // more than any instrument holds

// The types of files by the names that clients know.
struct FileType {
    std::uint32_t type;
    std::string_view name;
    std::string_view uploadedAs = {}; // a fandeck has its SKU in front
    bool isListed = true;
};

constexpr FileType fileTypes[] = {
    {BQ_FileBootloader, "Bootloader", "Bootloader.bin"},
    {BQ_FileFirmware, "Firmware", "Firmware.bin"},
    {BQ_FileWelcomeScreen, "WelcomeScreen", "Welcome.bmp"},
    {BQ_FileFandeck, "Fandeck", ".cxf"},
    {BQ_FileFandeck, "Fan deck", ".cxf"},
    {8, "DataFile", {}, false},
    {9, "Preview", {}, false},
    {BQ_FileSound, "Sound", {}, false},
    {BQ_FileEncryptedData, "EncryptedData", {}, false},
    {BQ_FileWallpaper, "MeasurementScreen", "Wallpaper.bmp"},
    {BQ_FileStartSound, "StartSound", "StartSound.wav"},
    {BQ_FileEndSound, "EndSound", "EndSound.wav"},
    {BQ_FileMulticolorSound, "MulticolorSound", "Multicolor.wav"},
    {BQ_FileBinaryFandeck, "BinaryFandeck", {}, false},
    {BQ_FileSyncImage, "SyncImage", {}, false},
    {BQ_FileDeviceSettings, "DeviceSettings", "DeviceConfig.dat"},
    {BQ_FileInversionMatrix, "InversionMatrix", "InvMatrix_complete.dat"},
    {BQ_FileCSV, "CSVFile"},
};

template<class Field>
FileType findFileType(Field FileType::* field, const std::type_identity_t<Field>& value) {
    const auto found = std::ranges::find(fileTypes, value, field);
    return found == std::end(fileTypes) ? FileType{~0u, "Unknown"} : *found;
}

bool goesToBootLoader(std::uint32_t type) {
    return type == BQ_FileBootloader || type == BQ_FileFirmware || type == BQ_FileWelcomeScreen;
}

// "2.10" of "Version 2.10 beta".
std::string versionNumberOf(const char* version) {
    std::istringstream pieces(version);
    for (std::string piece; std::getline(pieces, piece, ' ');)
        if (std::atof(piece.c_str()) != 0)
            return piece;
    return {};
}

Object<YKDictionaryRef> dictionaryOf(const sFileMetaData& file, std::string_view typeName) {
    const auto entry = adopt(YKDictionaryCreate());
    const auto set = [&](const char* key, const std::string& value) {
        YKDictionarySetValue(entry.get(), String(key), String(value).get());
    };
    for (const auto& [key, text] : {std::pair{"SKU", file.SKU},
                                    {"DeviceFileID", file.DeviceFileID},
                                    {"Description", file.Description},
                                    {"VersionString", file.VersionString},
                                    {"FileID", file.FileID},
                                    {"FileURL", file.FileURL}})
        if (*text)
            set(key, text == file.VersionString ? versionNumberOf(text) : text);
    set("FileType", std::string(typeName));
    set("ByteLength", std::to_string(std::int32_t(file.ByteLength)));
    return entry;
}

} // namespace

// --- Transfers. The first chunk that fails decides; closing can't make up for it.

BQ_ResultType tk560::writeAndClose(BQ_FileHandle& transfer, const Data& data) {
    BQ_ResultType result = BQ_Success;
    while (result == BQ_Success && transfer.total < data.length()) {
        std::uint32_t count = std::min<std::size_t>(data.length() - transfer.total, transfer.bufferSize);
        result =
            count == 0 ? BQ_UnknownError : SDK_CALL(BQ_FileWrite, &transfer, data.bytes() + transfer.total, &count);
        YKLogInfo("BQ_FileWrite wrote %d bytes with error: %d\n", int(count), result);
    }
    // Closing would declare the shortened image complete. The instrument stays in its boot loader for the next try.
    if (result != BQ_Success && goesToBootLoader(transfer.fileType))
        return result;
    const BQ_ResultType closed = SDK_CALL(BQ_FileClose, &transfer);
    return result != BQ_Success ? result : closed;
}

BQ_ResultType tk560::writeFile(const sFileMetaData& about, const Data& data) {
    std::string name(findFileType(&FileType::type, about.FileType).uploadedAs);
    if (name.empty() || (goesToBootLoader(about.FileType) && data.length() == 0))
        return BQ_InvalidArgument;
    if (about.FileType == BQ_FileFandeck)
        name.insert(0, about.SKU);

    BQ_FileHandle transfer{};
    transfer.metaData = about;
    std::uint32_t chunk = 0;
    const auto open = [&] {
        return SDK_CALL(BQ_FileOpen, _deviceHandle, name.c_str(), BQ_FileModeWrite, &chunk, &transfer);
    };
    if (const BQ_ResultType failure = open() == BQ_Success ? BQ_Success : open())
        return failure;
    return writeAndClose(transfer, data);
}

BQ_ResultType tk560::readFile(const std::string& name, Data& data) {
    BQ_FileHandle transfer{};
    std::uint32_t count = 0;
    if (const Error failure = SDK_CALL(BQ_FileOpen, _deviceHandle, name.c_str(), BQ_FileModeRead, &count, &transfer))
        return failure;
    std::vector<std::uint8_t> chunk(count);
    BQ_ResultType result = BQ_Success;
    while (result == BQ_Success && count > 0) {
        count = chunk.size();
        result = data.length() > longestDownload ? BQ_UnknownError : BQ_FileRead(&transfer, chunk.data(), &count);
        YKLogInfo("BQ_FileRead read %d bytes with error: %d\n", int(count), result);
        if (result == BQ_Success)
            data.appendBytes(chunk.data(), count);
    }
    const BQ_ResultType closed = SDK_CALL(BQ_FileClose, &transfer);
    return result != BQ_Success ? result : closed;
}

Error tk560::upload(const Command& command, MutableResponse&) {
    const FileType type = findFileType(&FileType::name, command.argumentForKey("FileType"));
    YKLogInfo("Upload: %s\n", std::string(type.name).c_str());
    sFileMetaData about{};
    about.FileType = type.type;
    for (const auto& [key, field] : {std::pair{"Description", about.Description},
                                     {"VersionString", about.VersionString},
                                     {"FileID", about.FileID},
                                     {"SKU", about.SKU}}) {
        command.argumentForKey(key).copy(field, BQ_TEXT_SIZE - 1);
        YKLogInfo("%s: %s\n", key, field);
    }
    about.ByteLength = std::strtol(command.argumentForKey("ByteLength").c_str(), nullptr, 10);
    YKLogInfo("ByteLength: %d\n", int(about.ByteLength));

    if (!command.data())
        return noUploadData;
    const Error result = checked("writeFile", writeFile(about, command.data()));
    if (result == BQ_Success)
        updateDiskSpace();
    return result;
}

Error tk560::download(const Command& command, MutableResponse& response) {
    const std::string name = command.argumentForKey("filename");
    YKLogInfo("Download { filename: %s }\n", name.c_str());
    Data data = Data::dataWithBytes("", 0);
    const Error result = checked("readFile", readFile(name, data));
    if (result == BQ_Success)
        response.setData(data);
    return result;
}

Error tk560::setSyncImage(const Command& command, MutableResponse&) {
    const Data image = command.data();
    if (!image || image.length() == 0)
        return noSyncImage;
    BQ_FileHandle transfer{};
    std::uint32_t chunk = 0;
    if (const Error failure = SDK_CALL(BQ_FileOpen, _deviceHandle, "SyncMode.bmp", BQ_FileModeWrite, &chunk, &transfer))
        return failure;
    const Error result = checked("writeSyncImageFromBuffer", writeAndClose(transfer, image));
    if (_isInSync) // to show the new picture
        BQ_SetDeviceMode(_deviceHandle, BQ_ModeSync);
    return result;
}

// --- What the instrument holds

Error tk560::listFiles(std::vector<sFileMetaData>& files) {
    std::uint32_t count = 0;
    if (const Error failure = SDK_CALL(BQ_GetVersionInfo, _deviceHandle, &count, nullptr))
        return failure;
    files.resize(count);
    const Error result = SDK_CALL(BQ_GetVersionInfo, _deviceHandle, &count, files.data());
    files.resize(result == BQ_Success ? std::min<std::size_t>(count, files.size()) : 0);
    return result;
}

Error tk560::getFiles(const Command&, MutableResponse& response) {
    std::vector<sFileMetaData> files;
    if (const Error failure = listFiles(files))
        return failure;
    const auto list = arrayOf({});
    for (const sFileMetaData& file : files)
        if (const FileType type = findFileType(&FileType::type, file.FileType); type.isListed)
            YKArrayAppendValue(list.get(), dictionaryOf(file, type.name).get());
    response.setData(Data::encoded(list.get()));
    return ErrorNone;
}

Error tk560::removeFandeck(const char* deviceFileId, const char* fileId) {
    SDK_CALL(BQ_EnableFandeck, _deviceHandle, deviceFileId, false);
    return SDK_CALL(BQ_DeleteFandeck, _deviceHandle, deviceFileId, fileId);
}

Error tk560::deleteFile(const Command& command, MutableResponse&) {
    const std::string fileId = command.argumentForKey("FileID"), deviceFileId = command.argumentForKey("DeviceFileID");
    YKLogInfo("DeleteFile, FileID=%s DeviceFileID=%s\n", fileId.c_str(), deviceFileId.c_str());
    return removeFandeck(deviceFileId.c_str(), fileId.c_str());
}

// Takes away all that users have put on the instrument, as far as it goes.
Error tk560::hiddenClean(const Command&, MutableResponse&) {
    if (_isInSync)
        return ErrorUnknownCommand;
    YKLogInfo("Cleaning device...\n");
    std::vector<sFileMetaData> files;
    listFiles(files);
    for (const sFileMetaData& file : files)
        if (file.FileType == BQ_FileFandeck)
            removeFandeck(file.DeviceFileID, file.FileID);
    SDK_CALL(BQ_DeleteCSVFile, _deviceHandle, "MeasurementRecorder.csv");
    SDK_CALL(BQ_GetVersionInfo, _deviceHandle, nullptr, nullptr);
    return ErrorNone;
}

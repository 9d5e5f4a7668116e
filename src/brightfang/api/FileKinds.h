#pragma once

#include <brightfang/brightfang.h>

#include <cstdint>
#include <string_view>

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {

// What can be done with the files of one type.
struct FileKind {
    enum class Reading { Refused, OpenedOnly, Chunks };
    enum class Writing { Refused, Plain, BootLoader, Converted };

    std::uint32_t type;
    std::string_view name; // of the one file of this type, or ".EXT"
    Reading reading;
    Writing writing;
    std::string_view description = {}; // of a file that every instrument has
    const char* versionKey = nullptr;  // where the instrument knows the file's version itself
};

// In the order in which the version file lists them.
inline constexpr FileKind fileKinds[] = {
    // clang-format off
    {BQ_FileBootloader,      "Bootloader.bin",         FileKind::Reading::Refused,    FileKind::Writing::BootLoader,
     "Bootloader", "BootloaderVersion"},
    {BQ_FileFirmware,        "Firmware.bin",           FileKind::Reading::Refused,    FileKind::Writing::BootLoader,
     "Firmware", "FirmwareVersion"},
    {BQ_FileWelcomeScreen,   "Welcome.bmp",            FileKind::Reading::Refused,    FileKind::Writing::BootLoader,
     "Welcome"},
    {BQ_FileWallpaper,       "Wallpaper.bmp",          FileKind::Reading::OpenedOnly, FileKind::Writing::Plain,
     "Wallpaper"},
    {BQ_FileStartSound,      "StartSound.wav",         FileKind::Reading::OpenedOnly, FileKind::Writing::Plain,
     "StartSound"},
    {BQ_FileEndSound,        "EndSound.wav",           FileKind::Reading::OpenedOnly, FileKind::Writing::Plain,
     "EndSound"},
    {BQ_FileDeviceSettings,  "DeviceConfig.dat",       FileKind::Reading::OpenedOnly, FileKind::Writing::Plain,
     "DeviceConfig"},
    {BQ_FileMulticolorSound, "Multicolor.wav",         FileKind::Reading::OpenedOnly, FileKind::Writing::Plain,
     "Multicolor"},
    {BQ_FileInversionMatrix, "InvMatrix_complete.dat", FileKind::Reading::OpenedOnly, FileKind::Writing::Plain,
     "InversionMatrix"},
    {BQ_FileSyncImage,       "SyncMode.bmp",           FileKind::Reading::OpenedOnly, FileKind::Writing::Plain},
    {BQ_FileDeviceRights,    "DeviceRights.enc",       FileKind::Reading::Refused,    FileKind::Writing::Refused},
    {BQ_FileFandeck,         ".CXF",                   FileKind::Reading::Refused,    FileKind::Writing::Converted},
    {BQ_FileBinaryFandeck,   ".FDK",                   FileKind::Reading::Chunks,     FileKind::Writing::Plain},
    {BQ_FileSound,           ".WAV",                   FileKind::Reading::Chunks,     FileKind::Writing::Refused},
    {BQ_FileCSV,             ".CSV",                   FileKind::Reading::Chunks,     FileKind::Writing::Refused},
    {BQ_FileEncryptedData,   ".ENC",                   FileKind::Reading::Refused,    FileKind::Writing::Refused},
    // clang-format on
};

// Of a type that isn't in the table nothing can be read or written.
constexpr FileKind KindOfType(std::uint32_t type) {
    for (const FileKind& kind : fileKinds)
        if (kind.type == type)
            return kind;
    return {type, {}, FileKind::Reading::Refused, FileKind::Writing::Refused};
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK

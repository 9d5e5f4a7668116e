#pragma once

#include "support/Bytes.h"

// The instrument's commands. A message is the command's code and its parameters; an answer is two bytes that mean
// nothing, a status word and the data. Numbers are big-endian.
namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel {

template<class... Parameters>
struct Command {
    std::uint16_t code;
    std::size_t capacity = 65000; // a longer answer counts as none
};

// The firmware wants to see these before it does what can't be undone. The values are ours, not the firmware's, which
// we haven't been told: an instrument that checks them refuses both requests.
inline constexpr std::uint32_t deleteAllConfirmation = 0xDE1E7EA1;
inline constexpr std::uint32_t bootLoaderConfirmation = 0xB007B007;

enum FileAccess : std::uint8_t { ForReading = 1, ForWriting = 2 };
enum FandeckState : std::uint8_t { Disabled = 0, Enabled = 1, Preferred = 2 };

namespace Commands {

using u8 = std::uint8_t;
using u16 = std::uint16_t;
using u32 = std::uint32_t;
using Text = std::string_view;        // bytes and a zero
using WideText = std::u16string_view; // UTF-16, low byte first, and a zero unit

// clang-format off
//                       parameters                                      code   capacity
// Measuring
inline constexpr Command<u8>                     TriggerMeasurement   {0x7835};        // aperture
inline constexpr Command<>                       GetLab               {0x7817, 64};
inline constexpr Command<>                       GetMultiColorData    {0x7823};
inline constexpr Command<>                       Calibrate            {0x7818};
inline constexpr Command<>                       GetCalibrationStatus {0x7828};
inline constexpr Command<>                       GetTimeToCalibrate   {0x782E};
inline constexpr Command<u16>                    GetRecordData        {0x7820};        // index
inline constexpr Command<u16, u32>               DeleteRecordData     {0x7833, 16};    // index, 0; or 0, confirmation
// Settings and screen
inline constexpr Command<u8>                     SetAperture          {0x7824};
inline constexpr Command<>                       GetAperture          {0x7825};
inline constexpr Command<u8>                     SetDeviceMode        {0x7829};
inline constexpr Command<>                       GetDeviceMode        {0x782A};
inline constexpr Command<float, float, float, float, float> SetDeltaE {0x7836};
inline constexpr Command<>                       GetDeltaE            {0x7837};
inline constexpr Command<>                       GetLanguages         {0x7830};
inline constexpr Command<u16>                    SetLanguage          {0x7831};
inline constexpr Command<u16, u8, u8, u8, u8, u8> SetClock            {0x7904};        // year to second
inline constexpr Command<>                       GetClock             {0x970A};        // not 0x790A
inline constexpr Command<u8>                     EnablePreview        {0x7834};
inline constexpr Command<>                       GetPreview           {0x7816};
inline constexpr Command<u32>                    DisableRefresh       {0x7900};
inline constexpr Command<u32>                    EnableRefresh        {0x7901};
inline constexpr Command<ByteSpan>               DisplayImage         {0x7903};
inline constexpr Command<>                       GetBatteryState      {0x7905};
inline constexpr Command<>                       GetDiskSpace         {0x7812};
inline constexpr Command<u16>                    SendReset            {0x7815, 64};
// Fandecks
inline constexpr Command<>                       GetFandeckList       {0x7821};
inline constexpr Command<WideText, FandeckState> SetFandeckStatus     {0x7822};
inline constexpr Command<WideText>               DeleteFandeck        {0x7832};
// Files. The instrument has one open at a time.
inline constexpr Command<FileAccess, Text>       OpenFile             {0x7720, 64};
inline constexpr Command<>                       CloseFile            {0x7721, 64};
inline constexpr Command<>                       ReadFileBlock        {0x7722, 0x20000};
inline constexpr Command<u32, ByteSpan>          WriteFileBlock       {0x7723, 64};    // length, block
inline constexpr Command<Text>                   DeleteCSVFile        {0x7725, 64};
// Files for the boot loader
inline constexpr Command<u32, u32, ByteSpan>     WriteFileAt          {0x7712, 64};    // offset, length, block
inline constexpr Command<u8, u32>                CommitFile           {0x7713, 64};    // file type, whole length
// clang-format on

} // namespace Commands
} // namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel

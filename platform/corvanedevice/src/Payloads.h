#pragma once

#include "Command.h"
#include "Device.h"

#include <optional>
#include <span>

namespace corvane {

// Records, commands and responses as they travel in packets. Anybody on the machine may have written a payload: what
// is damaged, incomplete or of no sane size gives nothing.
std::vector<std::uint8_t> toPayload(const DeviceRecord& record);
std::vector<std::uint8_t> toPayload(const Command& command);
std::vector<std::uint8_t> toPayload(const CommandResponse& response);

std::optional<DeviceRecord> recordFrom(std::span<const std::uint8_t> payload);
Ref<const Command> commandFrom(std::span<const std::uint8_t> payload);
Ref<const CommandResponse> responseFrom(std::span<const std::uint8_t> payload);

} // namespace corvane

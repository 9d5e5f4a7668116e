#pragma once

#include "protocol/LowLevelInterface.h"

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {

using Utilities::Configuration::Properties;

// An opened instrument with its options, as the C interface sees it.
class BrightfangDevice : public Properties {
public:
    explicit BrightfangDevice(std::shared_ptr<LowLevel::LowLevelInterface> lowLevel)
        : Properties(lowLevel.get(), "BrightfangDevice")
        , _lowLevel(std::move(lowLevel)) {
        AddProperty("SerialNumber", "", false);
    }

    // Once it has been marked, it is replaced the next time it is asked for.
    bool IsDisconnected() const { return _disconnected; }
    void MarkDisconnected() { _disconnected = true; }

    // The operations are the rows of LowLevel::Commands.
    template<class... Parameters>
    LowLevel::Answer Send(const LowLevel::Command<Parameters...>& command,
                          std::type_identity_t<Parameters>... parameters) {
        return _lowLevel->Protocol().Send(command, parameters...);
    }
    std::uint16_t GetInfo(std::string_view key, std::string& value) {
        return _lowLevel->Protocol().GetInfo(key, value);
    }
    LowLevel::Answer ReadFileBlock(std::size_t wanted) { return _lowLevel->Protocol().ReadFileBlock(wanted); }
    LowLevel::Answer WriteFileBlock(ByteSpan block) {
        return Send(LowLevel::Commands::WriteFileBlock, std::uint32_t(block.size()), block);
    }

private:
    const std::shared_ptr<LowLevel::LowLevelInterface> _lowLevel;
    std::atomic<bool> _disconnected = false;
};

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK

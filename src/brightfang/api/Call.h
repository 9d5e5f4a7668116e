#pragma once

#include "device/BrightfangDevice.h"
#include "support/InterfaceLogger.h"

#include <algorithm>
#include <array>
#include <typeindex>

// The frame in which every function of the C interface runs, and what they all share. Nothing here has a lock: the
// interface is called from one thread at a time.
namespace OstwickPellam::DeviceDriver::Brightfang::SDK {

namespace Commands = LowLevel::Commands;
using LowLevel::Answer;
using LowLevel::ResultForInstrumentStatus;

// An argument as the interface logger is told it.
struct Argument {
    template<class T>
    Argument(const char* name, const T& variable, Utilities::ParameterDirection direction = {}, unsigned count = 1)
        : name(name)
        , direction(direction) {
        IgnoringExceptions([&] { record = Utilities::MakeFunctionParameter(variable, count); });
    }

    const char* name;
    Utilities::ParameterDirection direction;
    std::shared_ptr<Utilities::FunctionParameterBase> record;
};

// One call: it clears the last error, runs the body and turns whatever that throws into a result.
//
//     return Call(__func__, {{"xIndex", xIndex}}).OnSelected(deviceHandle, [&](BrightfangDevice& device) { ... });
class Call {
public:
    using Body = std::function<BQ_ResultType()>;
    using Request = std::function<BQ_ResultType(BrightfangDevice&)>;

    explicit Call(const char* function, std::initializer_list<Argument> arguments = {})
        : _function(function)
        , _arguments(arguments) {}

    Call& KeepingLastError(bool keep) {
        _keepsLastError = keep;
        return *this;
    }

    BQ_ResultType Run(const Body& body) const;
    // These check the handle first. The last makes its instrument the active one; the others take the active one.
    BQ_ResultType Run(BQ_deviceHandleType handle, const Body& body) const;
    BQ_ResultType OnActive(BQ_deviceHandleType handle, const Request& request) const;
    BQ_ResultType OnSelected(BQ_deviceHandleType handle, const Request& request) const;

private:
    const char* _function;
    std::span<const Argument> _arguments;
    bool _keepsLastError = false;
};

// Behind the handles: the "DeviceType" of each, or nothing while it isn't open.
using Slots = std::array<std::string, 10>;
Slots& DeviceSlots();
bool IsHandle(BQ_deviceHandleType handle);
BQ_ResultType Select(BQ_deviceHandleType handle);
std::shared_ptr<BrightfangDevice> ActiveDevice();

template<class T>
T& Required(T* argument, const char* name) {
    RequireArgument(argument, name);
    return *argument;
}

// Decodes the answer's data into the caller's variable: all of them, and only after a success.
template<class T, class Decode>
BQ_ResultType Deliver(const Answer& answer, T& output, Decode decode) {
    if (answer.Result() == BQ_Success) {
        ByteReader reader = answer.Reader();
        output = std::invoke(decode, reader);
    }
    return answer.Result();
}

// The same for outputs that are zero after a failure.
template<class T, class Decode>
BQ_ResultType DeliverOrZero(const Answer& answer, T& output, Decode decode) {
    output = {};
    return Deliver(answer, output, decode);
}

// Arrays come without their size. All that is known of it is what the last counting call for such a list has reported.
void CheckRoom(std::type_index kind, std::size_t length, bool isCounting);
void ForgetCounts();

template<class Entry, class Count>
BQ_ResultType DeliverList(const std::vector<Entry>& list, Count& count, Entry* entries) {
    CheckRoom(typeid(Entry), list.size(), entries == nullptr);
    if (entries)
        std::ranges::copy(list, entries);
    count = Count(list.size());
    return BQ_Success;
}

// A list of the instrument's: a count of 16 bits and that many entries.
template<class Decode>
auto ReadList(ByteReader& reader, Decode decode) {
    std::vector<decltype(decode(reader))> list;
    for (unsigned left = reader.ReadUInt16(); left > 0; --left)
        list.push_back(decode(reader));
    return list;
}

inline BQ_Clock ReadClock(ByteReader& reader) {
    return {reader.ReadUInt16(), reader.ReadUInt8(), reader.ReadUInt8(),
            reader.ReadUInt8(),  reader.ReadUInt8(), reader.ReadUInt8()};
}

inline std::string ReadText(ByteReader& reader) {
    return ToUtf8(reader.ReadUtf16String());
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK

#pragma once

#include "support/Bytes.h"

#include <brightfang/brightfang.h>

namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel {

enum InstrumentStatus : std::uint16_t {
    StatusSuccess = 0x3301,
    StatusAlsoSuccess = 0x3327, // for all but the file commands
    StatusNoAnswer = 0x33FF,
};

BQ_ResultType ResultForInstrumentStatus(std::uint16_t status);

struct Answer {
    std::uint16_t status = StatusNoAnswer;
    ByteVector data = {};
    bool arrived = false;

    BQ_ResultType Result() const { return status == StatusAlsoSuccess ? BQ_Success : FileResult(); }
    BQ_ResultType FileResult() const { return ResultForInstrumentStatus(status); }
    ByteReader Reader() const& { return ByteReader(data); }
    ByteReader Reader() const&& = delete;
};

} // namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel

#include "Answer.h"

namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel {

BQ_ResultType ResultForInstrumentStatus(std::uint16_t status) {
    // Runs of statuses, with the result of the first; each next status has the next result.
    constexpr struct {
        std::uint16_t first, last;
        BQ_ResultType result;
    } runs[] = {
        {StatusSuccess, StatusSuccess, BQ_Success},
        {0x3302, 0x330A, 21},
        {0x330B, 0x330B, BQ_FileNotFound},
        {0x3310, 0x3313, 30},
        {0x3314, 0x3316, 35},
        {0x3317, 0x3322, 44},
        {0x3323, 0x3323, BQ_Refused},
        {0x3324, 0x3325, 56},
        {StatusNoAnswer, StatusNoAnswer, BQ_CommunicationError},
    };
    for (const auto& run : runs)
        if (status >= run.first && status <= run.last)
            return run.result + (status - run.first);
    return BQ_UnknownError;
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel

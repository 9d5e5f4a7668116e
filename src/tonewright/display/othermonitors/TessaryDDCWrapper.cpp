#include "display/othermonitors/TessaryDDCWrapper.h"

#include "foundation/Delay.h"

#include <iterator>

// The window repaints on its own thread, and the monitor takes a moment, too.
void CalTargetDisplayBulwark::DisplayPatchColor(bool) {
    emit sgDisplayPatchForDDC(block.red, block.green, block.blue);
    Delay::sleep(500);
}

int TessaryDDCWrapper::getResult(TessaryDDC_Status_e status) {
    constexpr int codes[] = {Status_None, 1, 2, 3, Status_NoReading, 4, 5, 6, Status_OffScreen, 8, 9, 10};
    return status > 0 && status < int(std::size(codes)) ? codes[status] : Status_None;
}

#include "moc_TessaryDDCWrapper.cpp"

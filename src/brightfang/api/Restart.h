#pragma once

#include "Call.h"

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {

void GiveInstrumentTime(); // half a second

// Tells the message handlers of an event of the active instrument.
void Announce(LowLevel::EventCode code);

// Sends the active instrument a request that restarts it, waits until it is back and selects the handle again.
BQ_ResultType Restart(BQ_deviceHandleType handle, const char* request, BQ_DeviceMode& modeAfterwards);

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK

#pragma once

#include "printer/ForwardModel.h"
#include "profile/ProfileWriter.h"
#include "system/Progress.h"

struct PrinterParams;

// The whole profile of a printer but for its name, date and what the caller puts in beside the colours. Progress moves
// on to 90 %.
ProfileWriter printerProfile(const ForwardModel& model, const PrinterParams& params, Progress& progress);

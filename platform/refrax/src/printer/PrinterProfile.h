#pragma once

#include "printer/ForwardModel.h"
#include "profile/ProfileWriter.h"
#include "system/Progress.h"

#include <span>
#include <string>

struct PrinterParams;

// Only of printers with more inks than CMYK. Those without a name get their number.
void nameInks(ProfileWriter& writer, const ForwardModel& model, std::span<const std::string> extraNames,
              ProfileWriter::InkSide side);

// The whole profile of a printer but for its name, date and what the caller puts in beside the colours. Progress moves
// on to 90 %.
ProfileWriter printerProfile(const ForwardModel& model, const PrinterParams& params, Progress& progress);

// A profile for inks of which only the colours are known (Lab): paper, cyan, magenta, yellow, black and one to four
// more.
ProfileWriter plainInkProfile(std::span<const Triple> colours, std::vector<std::string> extraInkNames = {});

#pragma once

#include "foundation/Logger.h"

// For steps in a row, each of which needs the former ones: step(a(), "a failed.") && step(b(), "b failed."). The
// display's log says which one failed.
inline bool step(bool succeeded, const char* otherwise,
                 const std::source_location& where = std::source_location::current()) {
    return succeeded || Logger::display().fail(QLatin1String(otherwise), where);
}

#pragma once

#include "core/Guard.h"

#include <string>

constexpr RFStatus unwritableDocument = 12, colorSpaceNotSupported = 19, unreadableDocument = 44, sizeMismatch = 87,
                   noDocumentData = 95, unknownCondition = 112, unknownGroup = 113;

// Failures that a caller can be told more about than their number.
struct DocumentError : StatusError {
    DocumentError(RFStatus code, std::string text)
        : StatusError(code)
        , text(std::move(text)) {}
    std::string text;
};

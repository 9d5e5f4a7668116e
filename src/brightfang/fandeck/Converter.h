#pragma once

#include "support/Bytes.h"

namespace OstwickPellam::DeviceDriver::Brightfang {

// The instrument's fandeck file for a CxF3 document; nothing when the document can't be read. Of the fandeck inside it,
// as much is used as can be read: a later schema may have parts that this one doesn't know. Throws when the SKU isn't
// UTF-8 or a text is too long for the file.
ByteVector ConvertFandeckToDeviceFormat(const std::string& document, std::string_view sku);

} // namespace OstwickPellam::DeviceDriver::Brightfang

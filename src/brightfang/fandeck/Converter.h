#pragma once

#include "support/Bytes.h"

namespace OstwickPellam::DeviceDriver::Brightfang {

// The instrument's fandeck file for a CxF3 document; nothing when the document, or the fandeck inside it, can't be
// read to its end. What a later schema may have added to the fandeck is passed over. Throws when the SKU isn't UTF-8 or
// a text is too long for the file.
ByteVector ConvertFandeckToDeviceFormat(const std::string& document, std::string_view sku);

} // namespace OstwickPellam::DeviceDriver::Brightfang

#pragma once

#include <usbplatform/usbplatform.h>

namespace usb {

// The machine's own bus; an empty one where libusb can't start.
std::shared_ptr<USBPlatform> makeLibusbPlatform();

} // namespace usb

/*
 * Only hands the instrument's device name to the common base class.
 */
#include "instruments/LucernDeviceController.h"

#include "binding/DeviceControllerConstants.h"

namespace CorvaneDevice {

LucernDeviceController::LucernDeviceController()
    : DeviceController(DeviceControllerConstants::DeviceLucern) {}

} // namespace CorvaneDevice

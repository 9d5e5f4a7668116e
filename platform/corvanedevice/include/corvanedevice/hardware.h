#pragma once

#include <corvanedevice/types.h>

using YKHardwareCallback = void (*)(YKHardwareManagerRef manager, YKHardwareDeviceRef device, void* context);

#pragma GCC visibility push(default)
extern "C" {

// --- Attached hardware. Criteria are dictionaries with any of the kYKHardware... keys.
YKHardwareManagerRef YKHardwareManagerCreate();
void YKHardwareManagerSetDeviceMatchingCriteria(YKHardwareManagerRef manager, YKDictionaryRef criteria);
void YKHardwareManagerSetDeviceMultipleMatchingCriteria(YKHardwareManagerRef manager, YKArrayRef criteria);
void YKHardwareManagerRegisterCallbacks(YKHardwareManagerRef manager, YKHardwareCallback matched,
                                        YKHardwareCallback removed, void* context);
void YKHardwareManagerOpen(YKHardwareManagerRef manager); // reports every match anew, from the run loop
void YKHardwareManagerClose(YKHardwareManagerRef manager);
YKHardwareDeviceRef YKHardwareManagerGetDeviceByPath(YKHardwareManagerRef manager, YKStringRef path);
YKArrayRef YKHardwareManagerCopyDevices(YKHardwareManagerRef manager);

YKHardwareDeviceRef YKHardwareDeviceCreateWithPath(YKStringRef path); // null when nothing is attached there
YKStringRef YKHardwareDeviceGetPath(YKHardwareDeviceRef device);
YKStringRef YKHardwareDeviceGetName(YKHardwareDeviceRef device);
int YKHardwareDeviceGetVendorID(YKHardwareDeviceRef device);
int YKHardwareDeviceGetProductID(YKHardwareDeviceRef device);
YKStringRef YKHardwareDeviceGetDeviceClass(YKHardwareDeviceRef device);
bool YKHardwareDeviceHasSibling(YKHardwareDeviceRef device, int vendorId, int productId); // on the same hub

// --- Plug-in bundles
YKLibraryRef YKLibraryCreate(YKStringRef bundlePath);
YKTypeRef YKLibraryCopyPropertyForKey(YKLibraryRef library, YKStringRef key);
void* YKLibraryGetFunctionPtr(YKLibraryRef library, YKStringRef symbol);
YKArrayRef YKLibraryCreateLibrariesFromDirectory(YKStringRef folder, YKStringRef extension);
YKStringRef YKLibraryGetPath(YKLibraryRef library);
YKStringRef YKFrameworkCopyBundlePath();                  // the framework's own folder
YKTypeRef YKPropertyListCreateWithFile(YKStringRef path); // XML form; null for a missing or damaged one
}
#pragma GCC visibility pop

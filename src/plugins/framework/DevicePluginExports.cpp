#include "DevicePlugin.h"

namespace CorvaneDevice {

// The plug-in lives as long as the process: its threads and, without a run loop of its own, the caller's loop use it.
int runPlugin(PluginMaker make, int count, const char* const* arguments) {
    if (count < 2)
        return 1;
    DevicePlugin* plugin = make(String(arguments[0]), String(arguments[1]));
    const int code = __InternalDevicePluginRunWithInstance(plugin, count, arguments);
    YKLogInfo("[DevicePluginEntry] - Exiting with code %d\n", code);
    return code;
}

YKDictionaryRef copyPluginInfo(PluginMaker make) {
    DevicePlugin* plugin = make(nullptr, nullptr);
    const YKDictionaryRef info = plugin->copyDeviceInfo();
    plugin->release();
    return info;
}

} // namespace CorvaneDevice

int __InternalDevicePluginRunWithInstance(CorvaneDevice::DevicePlugin* plugin, int count,
                                          const char* const* arguments) {
    if (count == 3 && CorvaneDevice::equalIgnoringCase(arguments[2], "-norunloop"))
        plugin->startWithoutRunLoop();
    else
        plugin->start();
    return plugin->exitCode();
}

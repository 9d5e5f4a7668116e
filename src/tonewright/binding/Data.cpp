#include "binding/Data.h"

namespace CorvaneDevice {
namespace {

YKTypeRef required(YKTypeRef object, YKTypeID type) {
    if (!object || YKGetTypeID(object) != type)
        throw DeviceException("NULL value");
    return object;
}

std::string requiredText(YKTypeRef object) {
    return text(static_cast<YKStringRef>(required(object, YKStringGetTypeID())));
}

} // namespace

Data Data::dataWithBytes(const void* bytes, YKIndex length) {
    return Data(YKDataCreateWithBytes(bytes, length), true);
}

std::string Data::bytes() const {
    const auto data = object<YKDataRef>();
    return std::string(reinterpret_cast<const char*>(YKDataGetBytes(data)), YKDataGetLength(data));
}

std::vector<std::map<std::string, std::string>> Data::arrayFromData() const {
    const Owned<YKTypeRef> decoded(YKCoderCopyDecodedObjectFromData(object<YKDataRef>()));
    const auto array = static_cast<YKArrayRef>(required(decoded.get(), YKArrayGetTypeID()));

    std::vector<std::map<std::string, std::string>> entries(YKArrayGetCount(array));
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const YKTypeRef element = required(YKArrayGetValueAtIndex(array, YKIndex(i)), YKDictionaryGetTypeID());
        const auto dictionary = static_cast<YKDictionaryRef>(element);
        for (YKIndex j = 0; j < YKDictionaryGetCount(dictionary); ++j)
            entries[i][text(YKDictionaryGetKeyAtIndex(dictionary, j))] =
                requiredText(YKDictionaryGetValueAtIndex(dictionary, j));
    }
    return entries;
}

} // namespace CorvaneDevice

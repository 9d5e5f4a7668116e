/*
 * Converts between the device framework's references and standard C++ strings and vectors. The
 * casts compare type IDs first and give null on a mismatch; textsOf relies on that to pass over
 * the elements of a list that are not strings.
 */
#include "Object.h"

#include <strings.h>

namespace CorvaneDevice {

YKStringRef asString(YKTypeRef object) {
    return YKGetTypeID(object) == YKStringGetTypeID() ? static_cast<YKStringRef>(object) : nullptr;
}

YKNumberRef asNumber(YKTypeRef object) {
    return YKGetTypeID(object) == YKNumberGetTypeID() ? static_cast<YKNumberRef>(object) : nullptr;
}

YKArrayRef asArray(YKTypeRef object) {
    return YKGetTypeID(object) == YKArrayGetTypeID() ? static_cast<YKArrayRef>(object) : nullptr;
}

YKDictionaryRef asDictionary(YKTypeRef object) {
    return YKGetTypeID(object) == YKDictionaryGetTypeID() ? static_cast<YKDictionaryRef>(object) : nullptr;
}

std::string textOf(YKTypeRef object) {
    return YKStringGetCString(asString(object));
}

std::vector<std::string> textsOf(YKArrayRef array) {
    std::vector<std::string> texts;
    // Order is kept but positions are not: an array of "a", a number and "b" gives the two texts
    // "a" and "b".
    for (YKIndex i = 0; i < YKArrayGetCount(array); ++i)
        if (const YKStringRef string = asString(YKArrayGetValueAtIndex(array, i)))
            texts.push_back(textOf(string));
    return texts;
}

Object<YKArrayRef> arrayOf(const std::vector<std::string>& texts) {
    const auto array = adopt(YKArrayCreate());
    for (const std::string& text : texts)
        YKArrayAppendValue(array.get(), String(text).get());
    return array;
}

bool equalIgnoringCase(const std::string& first, const std::string& second) {
    // strcasecmp gives 0 for equal texts, so "Poll" matches "poll". Both are compared only up to
    // their first null character.
    return strcasecmp(first.c_str(), second.c_str()) == 0;
}

} // namespace CorvaneDevice

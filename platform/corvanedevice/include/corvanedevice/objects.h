#pragma once

#include <corvanedevice/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- Any object
YKTypeRef YKRetain(YKTypeRef object);
void YKRelease(YKTypeRef object);
YKTypeRef YKCopy(YKTypeRef object); // independent copy
// By value for strings, numbers, data, arrays, dictionaries and receipts, else by identity. Null equals only null.
bool YKEqual(YKTypeRef first, YKTypeRef second);
std::int32_t YKHash(YKTypeRef object); // of a string: the same in every process
YKTypeID YKGetTypeID(YKTypeRef object);
YKTypeID YKStringGetTypeID();
YKTypeID YKNumberGetTypeID();
YKTypeID YKArrayGetTypeID();
YKTypeID YKDictionaryGetTypeID();
YKTypeID YKDataGetTypeID();
// The object when it is of the named type ("YKDeviceRef", "YKStringRef", ...), else null.
YKTypeRef __YKDynamicCastHelper(YKTypeRef object, const char* typeName);
// While the pool lives it gathers this thread's self-releasing results; releasing it releases them.
YKAutoreleasePoolRef YKAutoreleasePoolCreate();

// --- Strings, UTF-8 (encoding 0). Numbers in them never follow the locale.
YKStringRef YKConstStringCreateWithCString(const char* text); // one object per text, never released
YKStringRef YKStringCreateWithCString(const char* text, int encoding = 0);
YKStringRef YKStringCreateWithDouble(double value); // reads back as the same number
const char* YKStringGetCString(YKStringRef string);
int YKStringGetIntValue(YKStringRef string);
double YKStringGetDoubleValue(YKStringRef string);
bool YKStringGetBoolValue(YKStringRef string);                          // "true", "yes", "t...", "y..." in any case
int YKStringCompare(YKStringRef first, YKStringRef second, int option); // 0 equal; option 1 ignores case

// --- Numbers. The two makers' results release themselves.
YKNumberRef YKNumberWithInteger(YKIndex value);
YKNumberRef YKNumberWithDouble(double value);
YKIndex YKNumberGetIntValue(YKNumberRef number);
double YKNumberGetDoubleValue(YKNumberRef number);
bool YKNumberGetBoolValue(YKNumberRef number);

// --- Containers. They retain what they hold; change them only before sharing them.
YKArrayRef YKArrayCreate();
void YKArrayAppendValue(YKArrayRef array, YKTypeRef value);
YKIndex YKArrayGetCount(YKArrayRef array);
YKTypeRef YKArrayGetValueAtIndex(YKArrayRef array, YKIndex index);

YKDictionaryRef YKDictionaryCreate();
void YKDictionarySetValue(YKDictionaryRef dictionary, YKStringRef key, YKTypeRef value);
YKTypeRef YKDictionaryGetValue(YKDictionaryRef dictionary, YKStringRef key);
YKIndex YKDictionaryGetCount(YKDictionaryRef dictionary);
YKStringRef YKDictionaryGetKeyAtIndex(YKDictionaryRef dictionary, YKIndex index); // in order of insertion
YKTypeRef YKDictionaryGetValueAtIndex(YKDictionaryRef dictionary, YKIndex index);

// --- Bytes
YKDataRef YKDataCreateWithBytes(const void* bytes, YKIndex length);
const std::uint8_t* YKDataGetBytes(YKDataRef data);
YKIndex YKDataGetLength(YKDataRef data);
void YKDataAppendBytes(YKDataRef data, const void* bytes, YKIndex length);

// --- Object graphs as bytes, and back. Damaged bytes give null.
YKDataRef YKCoderCopyEncodedDataWithRootObject(YKTypeRef object);
YKTypeRef YKCoderCopyDecodedObjectFromData(YKDataRef data);
}
#pragma GCC visibility pop

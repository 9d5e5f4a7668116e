#include "Values.h"

#include <corvanedevice/objects.h>

#include <charconv>
#include <cstring>
#include <limits>
#include <mutex>
#include <strings.h>
#include <unordered_map>

using namespace corvane;

namespace {

// Leading decimal number of a text as the C conversions read it, but with a point whatever the locale says.
template<class T>
T leadingNumber(std::string_view text) {
    const std::size_t start = text.find_first_not_of(" \t\r\n\f\v");
    if (start == text.npos)
        return 0;
    text.remove_prefix(start);
    const bool negative = text.front() == '-';
    const std::size_t digit = negative || text.front() == '+' ? 1 : 0;
    if (text.find_first_of("0123456789.", digit) != digit)
        return 0;
    text.remove_prefix(text.front() == '+' ? 1 : 0);
    T value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc::result_out_of_range)
        return value;
    const std::string_view number(text.data(), end);
    if (number.find("e-") != number.npos || number.find("E-") != number.npos)
        return 0; // closer to it than a number can be
    return negative ? std::numeric_limits<T>::lowest() : std::numeric_limits<T>::max();
}

} // namespace

// --- Strings

__YKString::__YKString(std::string_view text, Life life)
    : Object(Type::String, life)
    , _owned(new char[text.size() + 1])
    , _text(_owned.get())
    , _length(text.size()) {
    std::copy(text.begin(), text.end(), _owned.get());
    _owned[_length] = 0;
}

bool __YKString::equals(const Object& other) const {
    return view() == static_cast<const String&>(other).view();
}

namespace corvane {

Ref<const String> text(std::string_view characters) {
    return make<const String>(characters);
}

Ref<const Array> texts(const std::vector<std::string>& strings) {
    auto array = make<Array>();
    for (const std::string& string : strings)
        array->values.push_back(text(string));
    return array;
}

std::string decimal(double value) {
    char buffer[40];
    const auto end = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::general, 17).ptr;
    return {buffer, end};
}

const String* textOf(const Object* object) {
    if (!object || object->type() != Type::Number)
        return asString(object);
    const auto& number = static_cast<const Number&>(*object);
    return autorelease(text(number.isInteger() ? std::to_string(number.integer()) : decimal(number.real())));
}

} // namespace corvane

YKStringRef YKConstStringCreateWithCString(const char* text) {
    if (!text)
        return nullptr;
    // Asked before main and after it: table and strings are never destroyed.
    static auto& mutex = *new std::mutex;
    static auto& strings = *new std::unordered_map<std::string_view, const String*>;
    const std::lock_guard lock(mutex);
    if (const auto found = strings.find(text); found != strings.end())
        return found->second;
    const auto* string = new String(std::string_view(text), Object::Life::Endless);
    strings.emplace(string->view(), string);
    return string;
}

YKStringRef YKStringCreateWithCString(const char* text, int) {
    return text ? corvane::text(text).detach() : nullptr;
}

YKStringRef YKStringCreateWithDouble(double value) {
    return text(decimal(value)).detach();
}

const char* YKStringGetCString(YKStringRef string) {
    return string ? string->cString() : "";
}

int YKStringGetIntValue(YKStringRef string) {
    return leadingNumber<int>(view(string));
}

double YKStringGetDoubleValue(YKStringRef string) {
    return leadingNumber<double>(view(string));
}

bool YKStringGetBoolValue(YKStringRef string) {
    const std::string_view text = view(string);
    return !text.empty() && std::strchr("tTyY", text.front());
}

int YKStringCompare(YKStringRef first, YKStringRef second, int option) {
    const char* a = YKStringGetCString(first);
    const char* b = YKStringGetCString(second);
    return option == 1 ? strcasecmp(a, b) : std::strcmp(a, b);
}

std::int32_t YKHash(YKTypeRef object) {
    const String* string = asString(toObject(object));
    if (!string)
        return static_cast<std::int32_t>(reinterpret_cast<std::uintptr_t>(object) >> 4);
    std::uint32_t hash = 2166136261u; // FNV-1a
    for (const char c : string->view())
        hash = (hash ^ static_cast<std::uint8_t>(c)) * 16777619u;
    return static_cast<std::int32_t>(hash);
}

// --- Numbers

YKIndex __YKNumber::integer() const {
    if (const auto* whole = std::get_if<YKIndex>(&_value))
        return *whole;
    const double number = std::get<double>(_value);
    constexpr double limit = 9223372036854775808.0; // 2^63
    if (number != number)
        return 0;
    if (number >= limit || number < -limit)
        return number > 0 ? std::numeric_limits<YKIndex>::max() : std::numeric_limits<YKIndex>::min();
    return static_cast<YKIndex>(number);
}

double __YKNumber::real() const {
    return std::visit([](auto number) { return static_cast<double>(number); }, _value);
}

bool __YKNumber::equals(const Object& other) const {
    const auto& number = static_cast<const Number&>(other);
    return isInteger() && number.isInteger() ? integer() == number.integer() : real() == number.real();
}

YKNumberRef YKNumberWithInteger(YKIndex value) {
    return autorelease(make<Number>(value));
}

YKNumberRef YKNumberWithDouble(double value) {
    return autorelease(make<Number>(value));
}

YKIndex YKNumberGetIntValue(YKNumberRef number) {
    return number ? number->integer() : 0;
}

double YKNumberGetDoubleValue(YKNumberRef number) {
    return number ? number->real() : 0;
}

bool YKNumberGetBoolValue(YKNumberRef number) {
    return number && number->real() != 0;
}

// --- Arrays

bool __YKArray::equals(const Object& other) const {
    const auto& array = static_cast<const Array&>(other);
    return std::equal(values.begin(), values.end(), array.values.begin(), array.values.end(),
                      [](const auto& a, const auto& b) { return equal(a.get(), b.get()); });
}

Ref<const Object> __YKArray::copy() const {
    auto result = make<Array>();
    for (const auto& value : values)
        result->values.push_back(value ? value->copy() : nullptr);
    return result;
}

YKArrayRef YKArrayCreate() {
    return make<Array>().detach();
}

void YKArrayAppendValue(YKArrayRef array, YKTypeRef value) {
    if (array && value)
        edit(array)->values.emplace_back(toObject(value));
}

YKIndex YKArrayGetCount(YKArrayRef array) {
    return array ? static_cast<YKIndex>(array->values.size()) : 0;
}

YKTypeRef YKArrayGetValueAtIndex(YKArrayRef array, YKIndex index) {
    return index >= 0 && index < YKArrayGetCount(array) ? array->values[index].get() : nullptr;
}

// --- Dictionaries

const Object* __YKDictionary::value(std::string_view key) const {
    for (const Entry& entry : entries)
        if (entry.key->view() == key)
            return entry.value.get();
    return nullptr;
}

void __YKDictionary::set(const String* key, const Object* value) {
    const auto found = std::find_if(entries.begin(), entries.end(),
                                    [&](const Entry& entry) { return entry.key->view() == key->view(); });
    if (!value) {
        if (found != entries.end())
            entries.erase(found);
    } else if (found != entries.end()) {
        found->value = Ref<const Object>(value);
    } else {
        entries.push_back({Ref<const String>(key), Ref<const Object>(value)});
    }
}

bool __YKDictionary::equals(const Object& other) const {
    const auto& dictionary = static_cast<const Dictionary&>(other);
    return entries.size() == dictionary.entries.size() && std::all_of(entries.begin(), entries.end(), [&](auto& entry) {
               return equal(entry.value.get(), dictionary.value(entry.key->view()));
           });
}

Ref<const Object> __YKDictionary::copy() const {
    auto result = make<Dictionary>();
    for (const Entry& entry : entries)
        result->entries.push_back({entry.key, entry.value->copy()});
    return result;
}

YKDictionaryRef YKDictionaryCreate() {
    return make<Dictionary>().detach();
}

void YKDictionarySetValue(YKDictionaryRef dictionary, YKStringRef key, YKTypeRef value) {
    if (dictionary && key)
        edit(dictionary)->set(key, toObject(value));
}

YKTypeRef YKDictionaryGetValue(YKDictionaryRef dictionary, YKStringRef key) {
    return dictionary && key ? dictionary->value(key->view()) : nullptr;
}

YKIndex YKDictionaryGetCount(YKDictionaryRef dictionary) {
    return dictionary ? static_cast<YKIndex>(dictionary->entries.size()) : 0;
}

YKStringRef YKDictionaryGetKeyAtIndex(YKDictionaryRef dictionary, YKIndex index) {
    return index >= 0 && index < YKDictionaryGetCount(dictionary) ? dictionary->entries[index].key.get() : nullptr;
}

YKTypeRef YKDictionaryGetValueAtIndex(YKDictionaryRef dictionary, YKIndex index) {
    return index >= 0 && index < YKDictionaryGetCount(dictionary) ? dictionary->entries[index].value.get() : nullptr;
}

// --- Data

bool __YKData::equals(const Object& other) const {
    return bytes == static_cast<const Data&>(other).bytes;
}

Ref<const Object> __YKData::copy() const {
    auto result = make<Data>();
    result->bytes = bytes;
    return result;
}

YKDataRef YKDataCreateWithBytes(const void* bytes, YKIndex length) {
    auto data = make<Data>();
    YKDataAppendBytes(data.get(), bytes, length);
    return data.detach();
}

const std::uint8_t* YKDataGetBytes(YKDataRef data) {
    return data ? data->bytes.data() : nullptr;
}

YKIndex YKDataGetLength(YKDataRef data) {
    return data ? static_cast<YKIndex>(data->bytes.size()) : 0;
}

void YKDataAppendBytes(YKDataRef data, const void* bytes, YKIndex length) {
    if (!data || !bytes || length <= 0)
        return;
    const auto* first = static_cast<const std::uint8_t*>(bytes);
    edit(data)->bytes.insert(data->bytes.end(), first, first + length);
}

// --- Type ids

YKTypeID YKStringGetTypeID() {
    return static_cast<YKTypeID>(Type::String);
}

YKTypeID YKNumberGetTypeID() {
    return static_cast<YKTypeID>(Type::Number);
}

YKTypeID YKArrayGetTypeID() {
    return static_cast<YKTypeID>(Type::Array);
}

YKTypeID YKDictionaryGetTypeID() {
    return static_cast<YKTypeID>(Type::Dictionary);
}

YKTypeID YKDataGetTypeID() {
    return static_cast<YKTypeID>(Type::Data);
}

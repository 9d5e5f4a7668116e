/*
 * Holds the reference-counted values of the interface: text, numbers, lists, keyed entries and
 * bytes, each a final subclass of Object with its own type tag. castTo() goes by that tag to get
 * from a plain Object pointer back to the concrete type. Arrays and dictionaries hold their
 * members through Ref, so a member lives at least as long as its entry. Strings and numbers keep
 * the base copy(), while the array, dictionary and data types, whose contents are open to change,
 * override it.
 */
#pragma once

#include "Object.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// UTF-8 text that never changes.
struct __YKString final : corvane::Object {
    struct Literal {
        const char* text;
    };
    // Points at the literal without copying it, so the characters must live as long as the object,
    // and _owned stays null. The length ends at the first zero byte.
    constexpr explicit __YKString(Literal literal)
        : Object(corvane::Type::String, Life::Endless)
        , _text(literal.text)
        , _length(std::char_traits<char>::length(literal.text)) {}
    explicit __YKString(std::string_view text, Life life = Life::Counted);

    const char* cString() const { return _text; }
    std::string_view view() const { return {_text, _length}; }
    bool equals(const Object& other) const override;

private:
    std::unique_ptr<char[]> _owned;
    const char* _text;
    std::size_t _length;
};

struct __YKNumber final : corvane::Object {
    explicit __YKNumber(YKIndex value)
        : Object(corvane::Type::Number)
        , _value(value) {}
    // The argument's type picks the alternative: 3.0 is held as a double, and isInteger() then
    // answers false although there is no fraction.
    explicit __YKNumber(double value)
        : Object(corvane::Type::Number)
        , _value(value) {}

    bool isInteger() const { return std::holds_alternative<YKIndex>(_value); }
    YKIndex integer() const;
    double real() const;
    bool equals(const Object& other) const override;

private:
    std::variant<YKIndex, double> _value;
};

struct __YKArray final : corvane::Object {
    std::vector<corvane::Ref<const corvane::Object>> values;

    __YKArray()
        : Object(corvane::Type::Array) {}
    bool equals(const Object& other) const override;
    corvane::Ref<const Object> copy() const override;
};

// Keeps the order of insertion.
struct __YKDictionary final : corvane::Object {
    struct Entry {
        corvane::Ref<const __YKString> key;
        corvane::Ref<const corvane::Object> value;
    };
    std::vector<Entry> entries;

    __YKDictionary()
        : Object(corvane::Type::Dictionary) {}
    const Object* value(std::string_view key) const;
    void set(const __YKString* key, const Object* value); // a null value removes the key
    bool equals(const Object& other) const override;
    corvane::Ref<const Object> copy() const override;
};

struct __YKData final : corvane::Object {
    std::vector<std::uint8_t> bytes;

    __YKData()
        : Object(corvane::Type::Data) {}
    bool equals(const Object& other) const override;
    corvane::Ref<const Object> copy() const override;
};

namespace corvane {

using String = __YKString;
using Number = __YKNumber;
using Array = __YKArray;
using Dictionary = __YKDictionary;
using Data = __YKData;

// The object as a T, or null when it is of another type.
template<class T, Type type>
const T* castTo(const Object* object) {
    // The tag check is what makes the static_cast valid, so T and Type must be a matching pair. A
    // Number carries tag 2 and asString() wants 1, which gives null.
    return object && object->type() == type ? static_cast<const T*>(object) : nullptr;
}
inline const String* asString(const Object* object) {
    return castTo<String, Type::String>(object);
}
inline const Array* asArray(const Object* object) {
    return castTo<Array, Type::Array>(object);
}

inline std::string_view view(const String* string) {
    // Null and empty text look the same to the caller. The view borrows its characters and must
    // not outlive the string.
    return string ? string->view() : std::string_view();
}

// Text of a string or a number; null for anything else. A number's text releases itself.
const String* textOf(const Object* object);

Ref<const String> text(std::string_view characters);
Ref<const Array> texts(const std::vector<std::string>& strings);
std::string decimal(double value); // reads back as the same number

} // namespace corvane

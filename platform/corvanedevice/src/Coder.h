#pragma once

#include "Values.h"

#include <limits>

namespace corvane {

// Object graphs as bytes: a version byte, then one object as a tag with its big-endian fields.
std::vector<std::uint8_t> encode(const Object* root);

// A byte can make an object, and each key of a dictionary is held against all before it.
struct DecodingLimits {
    std::size_t objects = std::numeric_limits<std::size_t>::max();
    std::size_t entries = std::numeric_limits<std::size_t>::max(); // of one dictionary
};
// Null for damaged bytes, and beyond the limits.
Ref<const Object> decode(const std::uint8_t* bytes, std::size_t length, DecodingLimits limits = {});

// Writes the same form piece by piece. A container's elements follow its beginning; a dictionary's with their keys.
class Encoder {
public:
    Encoder();

    void object(const Object* object);
    void string(std::string_view characters) { block('S', characters); }
    void whole(YKIndex value);
    void flag(bool value) { tag(value ? 'T' : 'F'); }
    void beginArray(std::size_t count) { begin('A', count); }
    void beginDictionary(std::size_t count) { begin('M', count); }
    Encoder& key(std::string_view name) {
        string(name);
        return *this;
    }

    std::vector<std::uint8_t> bytes;

private:
    void tag(char letter) { bytes.push_back(static_cast<std::uint8_t>(letter)); }
    void begin(char letter, std::size_t count);
    void block(char letter, std::string_view content);
    void number(const Number& number);
    template<class T>
    void integer(T value);
};

} // namespace corvane

/*
 * Turns graphs of data objects into bytes and back. Encoder appends to one buffer, depth first, a
 * tag and then the fields of each value; Reader walks the same form with a position that moves
 * forward only, and calls itself for the elements of containers. Both sides have to agree on tags,
 * field widths and byte order, so a change to one needs the same change to the other. The two
 * YKCoder functions at the end wrap encode() and decode() for callers that hold handles.
 */
#include "Coder.h"

#include <corvanedevice/objects.h>

#include <bit>
#include <optional>

namespace corvane {
namespace {

// The first byte of every encoding. Reader refuses any other value.
constexpr std::uint8_t version = 1;
// Bounds the recursion of Reader, and with it the stack that foreign bytes can use up. The root
// has depth 0, so a value inside 16 nested containers is still read and one inside 17 makes the
// whole decoding fail.
constexpr int deepest = 16;

// Every step answers nothing as soon as the bytes don't hold what they announce.
class Reader {
public:
    Reader(const std::uint8_t* bytes, std::size_t length, DecodingLimits limits)
        : _next(bytes)
        , _end(bytes + length)
        , _limits(limits) {}

    using Result = std::optional<Ref<const Object>>;

    // The bytes must hold exactly one object: if any are left behind it, the result is dropped as
    // damaged.
    Result root() {
        // Without a first byte the empty optional also differs from the version, so an empty
        // buffer ends here.
        if (integer<std::uint8_t>() != version)
            return {};
        Result result = object(0);
        return _next == _end ? result : Result();
    }

private:
    std::size_t left() const { return _end - _next; }

    // Big-endian: the bytes 0, 0, 1, 2 read as 32 bits give 258. When too few bytes are left, the
    // position stays where it was.
    template<class T>
    std::optional<T> integer() {
        if (left() < sizeof(T))
            return {};
        std::uint64_t value = 0;
        for (std::size_t i = 0; i < sizeof(T); ++i)
            value = value << 8 | *_next++;
        return static_cast<T>(value);
    }
    // The view points into the input and isn't a copy, so it is valid only as long as those bytes
    // are.
    std::optional<std::string_view> block() {
        const auto length = integer<std::uint32_t>();
        if (!length || *length > left())
            return {};
        const std::string_view result(reinterpret_cast<const char*>(_next), *length);
        _next += *length;
        return result;
    }
    // Every element takes at least one byte, so a count beyond the bytes left is damage, not a reason to reserve.
    std::optional<std::uint32_t> count() {
        const auto count = integer<std::uint32_t>();
        return count && *count <= left() ? count : std::nullopt;
    }

    // Two kinds of nothing must be kept apart: an empty optional means damage or a limit, while an
    // optional with a null reference is a properly read 'N'. Callers therefore test the optional,
    // not the reference. Nulls count towards the limit of objects too, but the keys of
    // dictionaries don't, as they are read without this method.
    Result object(int depth) {
        if (depth > deepest || ++_objects > _limits.objects)
            return {};
        const auto tag = integer<std::uint8_t>();
        if (!tag)
            return {};
        switch (*tag) {
        case 'N':
            return Ref<const Object>();
        // Flags come back as the numbers 1 and 0.
        case 'T':
        case 'F':
            return make<const Number>(YKIndex(*tag == 'T'));
        case 'I':
            if (const auto value = integer<std::int64_t>())
                return make<const Number>(YKIndex(*value));
            return {};
        case 'D':
            // The bit pattern travels as an integer, so the value returns exactly, without
            // rounding.
            if (const auto value = integer<std::uint64_t>())
                return make<const Number>(std::bit_cast<double>(*value));
            return {};
        case 'S':
            if (const auto characters = block())
                return text(*characters);
            return {};
        case 'B':
            return data();
        case 'A':
            return array(depth);
        case 'M':
            return dictionary(depth);
        default:
            return {};
        }
    }
    Result data() {
        const auto bytes = block();
        if (!bytes)
            return {};
        auto data = make<Data>();
        data->bytes.assign(bytes->begin(), bytes->end());
        return data;
    }
    // One bad element discards the whole array. 'A', the count 2, then 'T' and 'N' give two
    // elements, the second a null reference.
    Result array(int depth) {
        const auto size = count();
        if (!size)
            return {};
        auto array = make<Array>();
        for (std::uint32_t i = 0; i < *size; ++i) {
            auto value = object(depth + 1);
            if (!value)
                return {};
            array->values.push_back(std::move(*value));
        }
        return array;
    }
    Result dictionary(int depth) {
        const auto size = count();
        // Checked before the first entry is read, so an oversized dictionary costs no key
        // comparisons.
        if (!size || *size > _limits.entries)
            return {};
        auto dictionary = make<Dictionary>();
        for (std::uint32_t i = 0; i < *size; ++i) {
            if (integer<std::uint8_t>() != 'S')
                return {};
            const auto key = block();
            if (!key)
                return {};
            auto value = object(depth + 1);
            if (!value)
                return {};
            // The key's object is a temporary that ends with this statement.
            dictionary->set(text(*key).get(), value->get());
        }
        return dictionary;
    }

    const std::uint8_t* _next;
    const std::uint8_t* _end;
    const DecodingLimits _limits;
    std::size_t _objects = 0;
};

} // namespace

// With the version already in place, the buffer is a complete encoding as soon as one root object
// has been written, and no longer one after a second.
Encoder::Encoder() {
    bytes.reserve(1024);
    bytes.push_back(version);
}

// The highest byte goes first: 258 in 32 bits takes the shifts 24, 16, 8, 0 and gives 0, 0, 1, 2.
// The shift is signed because the loop ends when it falls below zero.
template<class T>
void Encoder::integer(T value) {
    for (int shift = (sizeof(T) - 1) * 8; shift >= 0; shift -= 8)
        bytes.push_back(static_cast<std::uint8_t>(value >> shift));
}

// Exactly as many elements or bytes as announced have to follow; nothing here checks that. The
// count must fit into 32 bits.
void Encoder::begin(char letter, std::size_t count) {
    tag(letter);
    integer(static_cast<std::uint32_t>(count));
}

void Encoder::block(char letter, std::string_view content) {
    begin(letter, content.size());
    const auto* first = reinterpret_cast<const std::uint8_t*>(content.data());
    bytes.insert(bytes.end(), first, first + content.size());
}

// Negative values keep their two's complement: -1 becomes eight bytes 0xFF, which Reader casts
// back.
void Encoder::whole(YKIndex value) {
    tag('I');
    integer(static_cast<std::uint64_t>(value));
}

// Whole and real numbers have separate tags, so a real 2.0 doesn't return as an integer.
void Encoder::number(const Number& number) {
    if (number.isInteger())
        return whole(number.integer());
    tag('D');
    integer(std::bit_cast<std::uint64_t>(number.real()));
}

void Encoder::object(const Object* object) {
    if (const String* characters = asString(object)) {
        string(characters->view());
    } else if (const auto* value = castTo<Number, Type::Number>(object)) {
        number(*value);
    } else if (const auto* data = castTo<Data, Type::Data>(object)) {
        block('B', {reinterpret_cast<const char*>(data->bytes.data()), data->bytes.size()});
    } else if (const Array* array = asArray(object)) {
        beginArray(array->values.size());
        for (const auto& element : array->values)
            this->object(element.get());
    } else if (const auto* dictionary = castTo<Dictionary, Type::Dictionary>(object)) {
        beginDictionary(dictionary->entries.size());
        for (const auto& entry : dictionary->entries)
            key(entry.key->view()).object(entry.value.get());
    } else {
        tag('N'); // instruments, commands and the like are no data
    }
}

std::vector<std::uint8_t> encode(const Object* root) {
    Encoder encoder;
    encoder.object(root);
    // A member isn't moved on return by itself; without std::move the buffer would be copied.
    return std::move(encoder.bytes);
}

// Here the two kinds of nothing fall together: an encoded null and damaged bytes both give null.
Ref<const Object> decode(const std::uint8_t* bytes, std::size_t length, DecodingLimits limits) {
    auto result = Reader(bytes, length, limits).root();
    return result ? std::move(*result) : Ref<const Object>();
}

} // namespace corvane

using namespace corvane;

// The caller owns the returned data.
YKDataRef YKCoderCopyEncodedDataWithRootObject(YKTypeRef object) {
    auto data = make<Data>();
    data->bytes = encode(toObject(object));
    return data.detach();
}

YKTypeRef YKCoderCopyDecodedObjectFromData(YKDataRef data) {
    return data ? decode(data->bytes.data(), data->bytes.size()).detach() : nullptr;
}
